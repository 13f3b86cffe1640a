#include "files/native/glob.h"

#include "runtime/files/file_names.h"
#include "runtime/text/casemap.h"

#include <algorithm>

namespace zalvor {

namespace {

// When the rest fails only the latest * needs to take one more character: earlier ones could gain nothing by it.
bool matches(std::u32string_view pattern, std::u32string_view name) {
    std::size_t p = 0, n = 0, star = pattern.npos, taken_to = 0;
    while (n < name.size()) {
        if (p < pattern.size() && pattern[p] == U'*') {
            star = p++;
            taken_to = n;
        } else if (p < pattern.size() && (pattern[p] == U'?' || pattern[p] == name[n])) {
            ++p;
            ++n;
        } else if (star != pattern.npos) {
            p = star + 1;
            n = ++taken_to;
        } else {
            return false;
        }
    }
    return pattern.find_first_not_of(U'*', p) == pattern.npos;
}

} // namespace

glob_pattern glob_compile(std::string_view leaf, bool wildcards) {
    std::u32string text = nf_apl_name(leaf);
    if (wildcards) std::ranges::transform(text, text.begin(), case_fold);
    return {text, wildcards};
}

bool pff_match_leaf(const glob_pattern& pattern, std::string_view name) {
    const std::u32string text = glob_compile(name, pattern.wildcards).text;
    return pattern.wildcards ? matches(pattern.text, text) : pattern.text == text;
}

} // namespace zalvor
