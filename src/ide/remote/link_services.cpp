// What APL code can ask of a remote editor, and how messages are tried out without one.
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "data/json/json.h"
#include "gui/boxes/box_classes.h"
#include "gui/properties/values/keyword_lists.h"
#include "ide/remote/link_messages.h"
#include "ide/remote/link_questions.h"
#include "ide/remote/link_start.h"
#include "ide/remote/link_status.h"
#include "ide/remote/link_transport.h"
#include "memory/values/acc.h"
#include "memory/values/items.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "spaces/space.h"
#include "spaces/symtab.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <ranges>

namespace zalvor {

namespace {

constexpr int wrong_kind = -5, missing = -3, not_allowed = -4, no_text = -6;

// The kinds of fields, as the services number them.
enum class field : int {
    integer = 1,
    integers,
    real,
    reals,
    text,
    texts,
    utf16_text,
    value,
    json,
    json_list,
    utf32_text,
    object,
    objects
};

std::string json_of(held value) {
    text_buffer text;
    json_export(value, text);
    return std::string(text.view());
}

held text_value(std::string_view utf8) { return pock_from_utf8(utf8); }

std::u32string text_of(const slot& value) {
    if (!value->is_array() || !value->is_character() || value->rank() != 1) err_signal(err::domain);
    return pock_to_u32(value.get());
}

template <class Condition> bool each_item(const slot& value, Condition condition) {
    if (!value->is_array() || value->rank() != 1 || !value->is_nested()) return false;
    return std::all_of(value->items(), value->items() + value->item_count(), condition);
}
bool is_text(held value) { return value->is_array() && value->is_character() && value->rank() == 1; }
bool is_number(const slot& value) { return value->is_array() && value->is_numeric(); }

bool is_integral(const slot& value) { // within 32 bits
    for (word i = 0; i < value->item_count(); ++i)
        if (const double item = pock_item_float(value.get(), i, 0.5);
            !(item >= INT32_MIN && item <= INT32_MAX) || item != std::trunc(item))
            return false;
    return true;
}

// Whether an APL value can be a field of that kind; 0: it can.
int misfit(const slot& value, field kind) {
    const auto judge = [](bool fits) { return fits ? 0 : wrong_kind; };
    switch (kind) {
    case field::integer:
        return judge(is_number(value) && value->rank() == 0 && !info_of(value->element()).floating &&
                     is_integral(value));
    case field::real: return judge(is_number(value) && value->rank() == 0);
    case field::integers: return judge(is_number(value) && value->rank() == 1 && is_integral(value));
    case field::reals: return judge(is_number(value) && value->rank() == 1);
    case field::text:
    case field::utf16_text:
    case field::utf32_text: return judge(is_text(value.value));
    case field::texts: return judge(each_item(value, is_text));
    case field::value: return 0;
    case field::object: return judge(ns_is_space(value.value));
    case field::objects: return judge(each_item(value, ns_is_space));
    default: return not_allowed;
    }
}

// A variable or a namespace in a namespace, or what a path leads to from there; not counted. Null: there is none.
held member_of(held space, std::string_view name) {
    if (!ns_is_space(space)) return {};
    const space_guard back;
    ns_switch_to_space(ns_deref_space(space));
    const symtab_entry* const entry = sym_lookup(utf16_from_utf8(name), insert::no);
    const held value = entry ? entry->value : held{};
    return value.is_pocket() && (value->is_array() || ns_is_space(value)) ? value : held{};
}
held value_at(held space, std::string_view path) {
    const std::optional<path_step> step = vimo_take_step(path);
    held found = step ? member_of(space, step->name) : held{};
    if (found && step->index) {
        const bool is_there = found->is_array() && found->is_nested() && *step->index < found->item_count();
        found = is_there ? found->items()[*step->index] : held{};
    }
    return !found || path.empty() ? found : value_at(found, path);
}

// Messages write real numbers in a way of their own: 1e+20.
std::string field_text(const slot& value, field kind) {
    const auto item = [&](word i) { return vimo_json_text({pock_item_float(value.get(), i, 0)}); };
    if (kind == field::real) return item(0);
    return kind == field::reals ? vimo_json_list(std::views::iota(word(0), value->item_count()), item)
                                : json_of(value.value);
}

} // namespace

action vimo_ibeam_show_html() { // with a title the page must be a vector, without one it may be a scalar
    if (reg.left && (!reg.left->is_character() || reg.right->rank() != 1)) err_signal(err::domain);
    if (!reg.right->is_array() || !reg.right->is_character() || reg.right->rank() > 1) err_signal(err::domain);
    if (!vimo_is_connected()) return give(pock_from_int(-1));
    constexpr std::size_t longest_title = 256;
    const std::u32string title = reg.left ? pock_to_u32(reg.left.get()).substr(0, longest_title) : U"";
    vimo_send(
        link_message("ShowHTML").with("title", std::u32string_view(title)).with("html", pock_to_u32(reg.right.get())));
    return give(pock_bool_zero());
}

action vimo_ibeam_user_token() {
    if (!reg.right->is_array() || reg.right->rank() != 1) err_signal(err::rank);
    vimo_set_user_token(text_of(reg.right));
    return give(pock_bool_zero());
}

action vimo_ibeam_msgbox() {
    enum item : word { caption, text, style, buttons, usual };
    constexpr int first_button_event = 61;
    if (!reg.right->is_array() || !reg.right->is_nested()) err_signal(err::domain);
    if (reg.right->rank() != 1) err_signal(err::rank);
    if (reg.right->item_count() < 2) err_signal(err::length);
    const auto given = [&](word which) { return which < reg.right->item_count() ? reg.right->items()[which] : held{}; };
    const auto has = [&](word which) { return given(which) && given(which)->item_count() != 0; };

    box_question question{.caption = pock_to_u32(given(caption).get()), .text = pock_to_u32(given(text).get())};
    if (has(style)) question.icon = gui_box_icon(gui_parse_style(gui_class::msg_box, given(style)));
    if (has(buttons)) question.buttons = gui_box_buttons(gui_msgbox_buttons(given(buttons)));
    if (has(usual)) {
        temp_entry number{pock_share(given(usual))};
        const std::int64_t place = pock_int(number);
        if (place < 1 || place > 3) err_signal(err::domain);
        question.default_button = int(place - 1);
    }
    const auto ask_client = [&] {
        const message_box_plan plan = dlg_plan_of(question);
        return vimo_options_dialog(plan).value_or(plan.default_button);
    };
    const auto ask_here = [&] {
        const std::span<const box_result> all = dlg_buttons_of(question.buttons);
        return int(std::ranges::find(all, dlg_message_box(window_id::none, question)) - all.begin());
    };
    return give(pock_from_int(first_button_event + (vimo_is_connected() ? ask_client() : ask_here())));
}

action vimo_ibeam_parse() {
    if (!reg.right->is_character()) err_signal(err::domain);
    std::string text = pock_to_utf8(reg.right.get());
    text.resize(std::min(text.find('\0'), text.size()));
    const std::optional<received_message> message = vimo_parse_message(text);
    constexpr int no_message = -2;
    temp_entry whole;
    const std::uint32_t error = err_guard([&] { whole.set(json_import(text)); });
    if (error != 0 || !message) return give(pock_from_int(error != 0 ? int(error) : no_message));
    return give(pock_strand([&] { return text_value(message->name); }, [&] { return pock_share(whole->items()[1]); }));
}

action vimo_ibeam_fetch() {
    if (reg.left->rank() != 1) err_signal(err::rank, why::invalid_left_argument);
    if (reg.left->item_count() != 2) err_signal(err::length, why::invalid_left_argument);
    const temp_entry key{pock_item_at(reg.left, 0)};
    temp_entry code{pock_item_at(reg.left, 1)};
    const auto kind = field(pock_int(code, why::invalid_left_argument));
    const temp_entry value{pock_share(value_at(reg.right.value, utf8_from_utf32(text_of(key))))};
    const int wrong = value ? misfit(value, kind) : missing;
    if (wrong != 0) return give(pock_from_int(wrong));
    if (kind != field::object && kind != field::objects) return give(pock_share(value.value));
    const auto n_of = [](held object) { // of objects the answer is only the sum of their members n
        const held n = member_of(object, "n");
        return n && n->is_array() ? pock_item_float(n.get(), 0, 0) : 0;
    };
    double sum = kind == field::object ? n_of(value.value) : 0;
    for (word i = 0; kind == field::objects && i < value->item_count(); ++i) sum += n_of(value->items()[i]);
    return give(pock_from_float(sum));
}

action vimo_ibeam_build() {
    constexpr word in_a_field = 3, most = 9;
    if (!reg.right->is_character() || reg.right->rank() != 1) err_signal(err::domain, why::invalid_right_argument);
    link_message message(pock_to_utf8(reg.right.get()));
    if (!reg.left) return give(text_value(message.text()));
    if (reg.left->rank() != 1) err_signal(err::rank, why::invalid_left_argument);
    const word count = reg.left->item_count();
    if (count > most || count % in_a_field != 0) err_signal(err::length, why::invalid_left_argument);
    for (word i = 0; i < count; i += in_a_field) {
        const temp_entry key{pock_item_at(reg.left, i)}, value{pock_item_at(reg.left, i + 2)};
        temp_entry code{pock_item_at(reg.left, i + 1)};
        const auto kind = field(pock_int(code, why::invalid_left_argument));
        if (misfit(value, kind) != 0) err_signal(err::domain, why::invalid_left_argument);
        const std::string name = utf8_from_utf32(text_of(key));
        const std::uint32_t error = err_guard([&] { message.with_json(name, field_text(value, kind)); });
        if (error != 0) return give(pock_from_int(int(error)));
    }
    return give(text_value(message.text()));
}

// A message with fields that are given as JSON text: one object for kind 0 and 2, a list of three for 1 and 3, and for
// 2 and 3 a number as well. For 4 there is no text, and the answer is an error number.
action vimo_ibeam_raw_fields() {
    constexpr int last = 4;
    if (reg.right->rank() != 0) err_signal(err::rank, why::invalid_right_argument);
    const std::int64_t kind = pock_int(reg.right, why::invalid_right_argument);
    if (kind < 0 || kind > last) err_signal(err::domain, why::invalid_right_argument);
    if (kind == last) return give(pock_from_int(no_text));
    constexpr std::string_view object = R"({"n":-1})", three_objects = R"([{"n":-1},{"n":-1},{"n":-1}])";
    link_message message("test");
    message.with_json("n1", kind % 2 == 0 ? object : three_objects);
    if (kind >= 2) message.with("n2", 1.2);
    return give(text_value(message.text()));
}

} // namespace zalvor
