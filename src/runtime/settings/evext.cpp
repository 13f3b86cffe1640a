/*
 * Splits the settings WSEXT and CFEXT at their colons into lists, once each at first use, and
 * applies such a list to a name that lacks an extension.
 */
#include "runtime/settings/evext.h"

#include "runtime/settings/settings.h"
#include "runtime/text/name_text.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

extension_list from_setting(const char* setting) {
    // Starting with one empty item keeps the list from being empty, which front() relies on below.
    extension_list list(1);
    for (const char32_t c : utf32_from_utf8(cfg_get_text(setting))) {
        if (c == U':')
            list.emplace_back();
        else
            list.back() += c;
    }
    return list;
}

} // namespace

// Built once, so a later change of the setting does not reach it; callers change the list through
// the reference.
extension_list& sysfn_ws_extensions() {
    static extension_list list = from_setting("WSEXT");
    return list;
}

extension_list& sysfn_cf_extensions() {
    static extension_list list = from_setting("CFEXT");
    return list;
}

std::u32string sysfn_with_default_extension(const extension_list& list, std::u32string_view name) {
    return std::u32string(name).append(text_extension_to_add(name, list.front()));
}

std::vector<std::u32string> sysfn_try_extensions(const extension_list& list, std::u32string_view name) {
    // The "." is just a probe for whether the name takes an extension.
    if (text_extension_to_add(name, U".").empty()) return {std::u32string(name)};
    std::vector<std::u32string> names;
    for (const std::u32string& extension : list) names.push_back(std::u32string(name) + extension);
    return names;
}

} // namespace zalvor
