// Any pattern, transformation and text to ⎕R and ⎕S; a backquote parts them.
#include "typing.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    return zalvor::fuzz::type_lines_about(data, size, UR"apl(
p r x←3↑(1↓¨(1,t='`')⊂'`',t),3⍴⊂''
(p ⎕R r)x
(p r ⎕S {⍵.(Offsets Names)}⍠('Mode' 'M')('OM' 1)('UCP' 1)('IC' 1))x r
g←{(p r ⎕R r p⍠('Regex' 0)('Mode' 'D')('Optimise' ⍵))x} ⋄ 'WRONG'/⍨(g 0)≢g 1
{x(4455⌶)p ⍵}¨2 4 14
)apl");
}
