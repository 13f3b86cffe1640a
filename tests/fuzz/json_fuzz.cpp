// Any text to ⎕JSON. What it takes is written, and reads back the same.
#include "typing.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    return zalvor::fuzz::type_lines_about(data, size, UR"apl(
same←{0::⍬ ⋄ v←0 ⍺⍺ ⍵ ⋄ w←1 ⍺⍺ v ⋄ w≢1 ⍺⍺ 0 ⍺⍺ w:⎕←'WRONG' ⋄ ⍬}
⎕JSON same t
(⎕JSON⍠'M')same t
(⎕JSON⍠('Dialect' 'JSON5')('Compact' 0)('Null' ⎕NULL)('FoldNames' 1)('Hierarchy' 0))same t
'WRONG'/⍨t≢1(7162⌶)0(7162⌶)t
)apl");
}
