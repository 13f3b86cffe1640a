// Any text to ⎕CSV, from an array, a file and a tie. What it takes is written, and reads back the same;
// written without Trim, which would take the blanks that quotes have kept.
#include "typing.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    return zalvor::fuzz::type_lines_about(data, size, UR"apl(
same←{0::⍬ ⋄ v←⍺⍺ ⍵ 'S' ⋄ v≢⍺⍺(v(⍺⍺⍠'Trim' 0)'')'S':⎕←'WRONG' ⋄ ⍬}
⎕CSV same t
(⎕CSV⍠('Trim' 0)('EscapeChar' '\')('DoubleQuote' 0)('Separator' '⍳'))same t
(⎕CSV⍠('Ragged' 1)('Thousands' '.')('Decimal' ',')('Separator' ';'))t 'S' (4 3 0 1) 1
(⎕CSV⍠('Ragged' 1)('Widths' (2 3))('Invert' 1))t 'S' (1 3)
⎕CSV f ⍬ 4
n←f ⎕NTIE ¯1 0 ⋄ (⎕CSV⍠'Records' 1)n ⋄ ⎕CSV n 'UTF-16'
⎕NUNTIE ⎕NNUMS
)apl");
}
