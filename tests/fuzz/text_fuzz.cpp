// Any bytes to ⎕NGET, and to ⎕S from a tie.
#include "typing.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    return zalvor::fuzz::type_lines_about(data, size, UR"apl(
x←⊃⎕NGET f ⋄ 'WRONG'/⍨x≢'',∊(⊃⎕NGET f 1),¨⎕UCS 10
{0::⍬ ⋄ ⍵ ⎕NGET f 1}¨'UTF-8' 'UTF-16' 'UTF-16BE' 'UTF-32' 'ASCII' 'ANSI'
n←f ⎕NTIE ¯1 0 ⋄ ('.$' ⎕S 0 2)n
⎕NUNTIE ⎕NNUMS
)apl");
}
