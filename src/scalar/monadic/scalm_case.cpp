// Characters mapped to another case, as a monadic scalar function.
#include "codes/err.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "runtime/text/casemap.h"
#include "scalar/monadic/scalm_arrays.h"

namespace zalvor {

namespace {

using enum element_type;
using mapping = char32_t (*)(char32_t);

constexpr mapping mapping_of(unsigned code) {
    switch (code) {
    case scal_upper_case:
    case scal_upper_text: return case_upper;
    case scal_fold_case: return case_fold;
    default: return case_lower;
    }
}

// False at the first character that needs a wider type.
template <class Out, class In> bool map_text(Out* out, const In* in, word count, mapping map) {
    for (word i = 0; i < count; ++i) {
        const char32_t c = map(in[i]);
        if (c != Out(c)) return false;
        out[i] = Out(c);
    }
    return true;
}

} // namespace

void scal_map_case(unsigned code) {
    if (!reg.right->is_character()) {
        if (code == scal_upper_text || code == scal_lower_text) err_signal(err::domain, msg::invalid_right_argument);
        return reg.result.take(reg.right);
    }
    const mapping map = mapping_of(code);
    const word count = reg.right->item_count();
    const element_type type = reg.right->element();
    pocket* made = pock_new_like(reg.result, type == char8 ? wchar8 : type, reg.right);
    const pocket* text = reg.right.get();
    switch (type) {
    case wchar32: map_text(made->data<char32_t>(), text->data<char32_t>(), count, map); return;
    case wchar16: map_text(made->data<char16_t>(), text->data<char16_t>(), count, map); return;
    default: break;
    }
    if (map_text(made->data(), text->data(), count, map)) return;
    made = pock_new_like(reg.result, wchar16, reg.right);
    map_text(made->data<char16_t>(), reg.right->data(), count, map);
}

} // namespace zalvor
