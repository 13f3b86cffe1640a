// Upper and lower case of single characters, one to one. What has no other case stays as it is.
#pragma once

namespace zalvor {

char32_t case_upper(char32_t c);
char32_t case_lower(char32_t c);
char32_t case_fold(char32_t c); // texts that differ in case alone become the same

} // namespace zalvor
