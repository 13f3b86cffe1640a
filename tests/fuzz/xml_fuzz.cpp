// Any text to ⎕XML. What it takes is written, and reads back the same.
#include "typing.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    return zalvor::fuzz::type_lines_about(data, size, UR"apl(
same←{0::⍬ ⋄ w←⍺⍺ ⍺⍺ ⍵ ⋄ w≢⍺⍺ ⍺⍺ w:⎕←'WRONG' ⋄ ⍬}
(⎕XML⍠'Whitespace' 'Preserve')same t
⎕XML ⎕XML t
g←⎕XML⍠('Whitespace' 'Trim')('Markup' 'Preserve')('UnknownEntity' 'Preserve')('Format' 'I') ⋄ g g t
)apl");
}
