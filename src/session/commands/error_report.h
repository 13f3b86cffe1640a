// What a program outside is told when an APL function that it has called fails. It is made while the function still
// stands on the stack.
#pragma once

#include <string>

namespace zalvor {

struct err_report {
    std::u16string message; // Function "f" caused a "DOMAIN ERROR" on line 3
    std::u16string stack;   // a line for each call, like #.space.f[3], the latest first
    std::u16string source;  // of the function
    std::u16string name;    // DOMAIN ERROR, or the text that was signalled in its place
    std::u16string reason;  // Divide by zero
};
void err_report_fill(err_report& report); // of the latest error

} // namespace zalvor
