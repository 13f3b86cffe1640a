// Any bytes as compressed data, with a header and without.
#include "typing.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    return zalvor::fuzz::type_lines_about(data, size, UR"apl(
{0::⍬ ⋄ ⍵(219⌶)b}¨¯1 ¯2 ¯3 (¯1 40) (¯2 40)
0(219⌶)(8 ¯55,6↑b)(6↓b)
{'WRONG'/⍨b≢0(219⌶)⍵(219⌶)b}1+3|≢b
)apl");
}
