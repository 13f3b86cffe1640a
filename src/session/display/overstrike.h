// Characters built the old way: one, a backspace, and a second one struck over it.
#pragma once

namespace zalvor {

char32_t sess_overstrike_combine(char32_t a, char32_t b); // what shows when b is struck over a; 0: nothing known

} // namespace zalvor
