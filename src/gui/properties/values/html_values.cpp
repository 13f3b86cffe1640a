#include "gui/properties/values/html_values.h"

#include "gui/properties/values/array_forms.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"

namespace zalvor {

constexpr word rule_columns = 2; // pattern, action

std::string html_data_bytes(slot& value) {
    if (value->is_character()) return pock_to_utf8(value.get());
    gui_require(value->is_numeric());
    std::string bytes;
    for (const std::int64_t number : pock_ints(value)) {
        gui_require(number >= INT8_MIN && number <= UINT8_MAX);
        bytes.push_back(char(number));
    }
    return bytes;
}

std::string html_content_bytes(slot& value) {
    constexpr char byte_order_mark[] = "\xEF\xBB\xBF";
    const bool is_marked = value->is_character() && value->item_count() > 0;
    return (is_marked ? byte_order_mark : "") + html_data_bytes(value);
}

std::string html_text_bytes(held text) {
    const std::u32string characters = pock_to_u32(text.get());
    const bool is_narrow = std::ranges::all_of(characters, [](char32_t c) { return c <= UINT8_MAX; });
    return is_narrow ? std::string(characters.begin(), characters.end()) : pock_to_utf8(text.get());
}

std::vector<url_rule> html_parse_intercepted_urls(const slot& matrix) {
    constexpr int to_network = 0, last_action = 2; // 1 and 2 do the same: APL answers
    if (matrix.empty()) return {};
    gui_require(matrix->is_nested());
    gui_require(matrix->rank() == 2, err::rank);
    gui_require(matrix->shape()[1] == rule_columns, err::length);
    std::vector<url_rule> rules;
    for (word i = 0; i < matrix->item_count(); i += rule_columns) {
        const int action = pock_require_numeric_singleton(matrix->items()[i + 1], to_network, last_action, 0);
        const held pattern = matrix->items()[i];
        gui_require(pattern->is_character() && pattern->rank() <= 1);
        rules.push_back({pock_to_utf8(pattern.get()), action != to_network});
    }
    return rules;
}

namespace {

void check_html(gui_desc&, slot& value) {
    if (value.empty()) return;
    if (!value->is_character()) html_data_bytes(value);
    gui_require_rank(value.value, 0, 1);
}

held no_rules() {
    temp_entry none{pock_new_matrix(element_type::nested, 0, rule_columns)};
    *none->items() = pock_empty_text();
    return none.give();
}

} // namespace

const array_form form::html{check_html};
const array_form form::intercepted_urls{[](gui_desc&, slot& value) { html_parse_intercepted_urls(value); }, no_rules};

} // namespace zalvor
