// Maps the bytes as a file that describes its own array, and as items of each type; then looks at every item.
// Whatever they are, the answer is a value or an APL error. The first two bytes choose the shape and the offset.
//
//     build/fuzz/mapped_fuzz -max_len=4400 corpus        (put a file with a header in its first page into the corpus)
#include "typing.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    return zalvor::fuzz::type_lines_about(data, size, UR"apl(
use←{x←,⍵ ⋄ y←(⍴⍵)(⍉⍵)(⍋x)(∪x)(⍕9↑⌽x) ⋄ ⍵≢0(220⌶)1(220⌶)⍵:⎕←'WRONG' ⋄ ⌈/|x}
{}use ⎕MAP f
m←⎕MAP f 'W' ⋄ m[]←⊖m ⋄ {}⎕EX 'm'
k←256|2↑b ⋄ shape←(¯1,(3|⊃k)⍴1+⌊(⊃k)÷32) ⋄ offset←8×⊃⌽k
{}{0::0 ⋄ use (⍵,shape) ⎕MAP f 'R' offset}¨11 80 82 83 160 163 320 323 645 1287 1289
)apl");
}
