/*
 * Builds the page of options for finding objects, fills it from the settings, stores it there
 * again, and turns it into search_criteria. The number of an option is a bit in the saved flags
 * and, with option_base added, the id of its box, so loading, saving and reading run over the same
 * tables. Nothing is remembered here between calls: the state is in the items of the dialog, the
 * settings and ed_search. fobj_enable_options has to follow a change of a box or of the text
 * sought.
 */
#include "ide/find_objects/find_options.h"

#include "gui/fields/field_types.h"
#include "ide/find/search_history.h"
#include "memory/values/pockutil.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/look.h"
#include "runtime/day_numbers.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"
#include "session/text/text_search.h"

#include <cstdlib>
#include <ctime>

namespace zalvor {

namespace {

// clang-format off
enum item_id : int {
    named = 100, look_in = 102, owner, first_day, last_day = 106, least_size, greatest_size,
    months = 110, days = 114, containing = 4100,
    date_rows = 130, size_fields = 131, // what shows only when it is asked for
    of_variables = 4, of_functions = 8, of_operators = 16, of_spaces = 512, // as in a class_mask
    // Without it regular_expression and of_variables would both have the id 4; with it the box of
    // the former is 204.
    option_base = 200, // the box of an option has this number more
};
// Kept as a setting. The first three are those of search_option and search_flag.
namespace find_option {
enum : int {
    // Single bits, stored together as one integer, so a changed number would give settings already
    // saved another meaning.
    match_case = 1, whole_words = 2, regular_expression = 4, names_used = 16, in_session = 256,
    last_months = 512, last_days = 1024, by_modification = 2048, between = 4096, at_any_time = 8192,
    by_size = 16384, nested = 32768,
};
} // namespace find_option
// clang-format on

using namespace find_option;

constexpr int all_options[] = {match_case,  whole_words, regular_expression, names_used, in_session,
                               last_months, last_days,   by_modification,    between,    at_any_time,
                               by_size,     nested};
constexpr int class_boxes[] = {of_variables, of_functions, of_operators, of_spaces};
constexpr int usual_options = match_case | whole_words | at_any_time | nested;
constexpr int usual_classes = of_variables | of_functions | of_operators | of_spaces;
constexpr const char *flags_setting = "Search\\ObjectFlags", *classes_setting = "Search\\Classes";

constexpr int box_of(int option) { return option_base + option; }

struct kept_field {
    const char* name;
    int id;
    std::u32string_view usual;
};
// The third part also replaces a text that was saved empty: an emptied Months field comes back as
// 1.
constexpr kept_field kept_fields[] = {
    {"Named", named, U""}, {"LookIn", look_in, U""}, {"MinSize", least_size, U"0"}, {"MaxSize", greatest_size, U"0"},
    {"Owner", owner, U""}, {"Months", months, U"1"}, {"Days", days, U"1"},
};
std::string setting_of(const kept_field& field) { return std::string("Search\\") + field.name; }

bool has(window_id dialog, int option) { return dlg_checked(dialog, box_of(option)); }

// Text that does not begin with a number gives 0, so an empty field is the same as a typed 0.
int number_in(window_id dialog, int id) { return std::atoi(utf8_from_utf32(dlg_text(dialog, id)).c_str()); }

int kept_number(const char* setting, int usual) {
    const std::string kept = cfg_get_text(setting);
    return kept.empty() ? usual : std::atoi(kept.c_str());
}

dialog_item box(int option, std::u32string caption) {
    return item::of(item_kind::check_box, box_of(option), std::move(caption));
}
dialog_item choice_of(int option, std::u32string caption) {
    return item::of(item_kind::radio_button, box_of(option), std::move(caption));
}
dialog_item short_field(int id, int characters = 8) {
    dialog_item made = item::of(item_kind::field, id).sized(characters);
    made.keeps_width = true;
    return made;
}

// Dates.

std::int32_t today() { return ctl_time_to_day_number(std::time(nullptr)); }

std::u32string date_text(std::int32_t day) {
    num_record number;
    number.re = day;
    return ctl_field_format_value(number, {.type = gui_field_type::date}).value_or(U"");
}

std::optional<std::int32_t> day_in(window_id dialog, int id) {
    num_record value;
    if (ctl_validate_field(dlg_text(dialog, id), {.type = gui_field_type::date}, value) != field_text::valid) return {};
    temp_entry number{pock_from_number_desc(value)};
    return std::int32_t(pock_ints(number).front());
}

std::int64_t start_of_day(std::int32_t day) { // in local time
    const calendar_date date = julian_day_date(julian_day_zero + day);
    constexpr int first_year = 1900;
    std::tm midnight{};
    // A std::tm counts years from 1900 and months from 0, so March 2025 becomes 125 and 2.
    midnight.tm_year = int(date.year) - first_year;
    midnight.tm_mon = date.month - 1;
    midnight.tm_mday = date.day;
    // Lets mktime find out whether summer time holds on that day; a fixed 0 would put the start of
    // a summer day an hour off.
    midnight.tm_isdst = -1;
    return std::mktime(&midnight);
}

// False: what has been typed is no date.
bool fobj_read_date_range(window_id dialog, search_criteria& wanted) {
    // Without a wish for dates saved_between is left alone: true means that nothing was mistyped,
    // not that a range was set.
    if (!has(dialog, by_modification) || has(dialog, at_any_time)) return true;
    std::optional<std::int32_t> from, to = today();
    if (has(dialog, between)) {
        from = day_in(dialog, first_day);
        to = day_in(dialog, last_day);
    } else if (has(dialog, last_months)) {
        from = fobj_months_before(*to, number_in(dialog, months));
    } else {
        // Also taken when no radio button is set. With 1 day the range runs from the start of
        // yesterday to the end of today.
        from = *to - number_in(dialog, days);
    }
    if (!from || !to) return false;
    // Dates typed in the wrong order are exchanged. The end is the last second of the later day,
    // found from the start of the day after it, as a day on which summer time begins or ends does
    // not have 24 hours: days 10 to 12 give start_of_day(10) to start_of_day(13) - 1.
    wanted.saved_between = {start_of_day(std::min(*from, *to)), start_of_day(std::max(*from, *to) + 1) - 1};
    return true;
}

} // namespace

dialog_item fobj_options_page() {
    constexpr int characters = 30, characters_of_date = 11;
    const auto field = [](int id) { return item::of(item_kind::apl_field, id).sized(characters); };
    const auto class_box = [](int id, std::u32string caption) {
        return item::of(item_kind::check_box, id, std::move(caption));
    };
    const dialog_item text = item::of(item_kind::drop_edit, containing).sized(characters);
    dialog_item dates =
        item::column({item::row({choice_of(at_any_time, U"at any time"), item::pair(U"by:", short_field(owner, 14))}),
                      item::row({choice_of(last_months, U"in the last months:"), short_field(months, 4),
                                 choice_of(last_days, U"in the last days:"), short_field(days, 4)}),
                      item::row({choice_of(between, U"between"), short_field(first_day, characters_of_date),
                                 item::label(U"and"), short_field(last_day, characters_of_date)})});
    // An id for the whole column, so that one call in fobj_enable_options shows or hides the radio
    // buttons, the fields and the owner together.
    dates.id = date_rows;
    dialog_item sizes = item::row({short_field(least_size), item::label(U"to"), short_field(greatest_size)});
    sizes.id = size_fields;
    return item::column(
        {item::grid({item::pair(U"Na&med:", field(named)), item::pair(U"Containing &text:", text),
                     item::pair(U"&Look in:", field(look_in))}),
         item::grid({item::row({class_box(of_variables, U"Varia&bles"), class_box(of_functions, U"&Functions"),
                                class_box(of_operators, U"Operators"), class_box(of_spaces, U"Namespaces")}),
                     item::row({box(match_case, U"Match case"), box(whole_words, U"Whole words"),
                                box(regular_expression, U"Regular expression")})}),
         item::row({box(names_used, U"As a name used"), box(nested, U"In nested namespaces"),
                    box(in_session, U"In the session (⎕SE)")}),
         box(by_modification, U"Only functions and operators that were modified"), dates,
         item::row({box(by_size, U"Only of some size, in KB"), sizes})});
}

namespace {

// Log and editor search with them, too.
void fobj_show_search_flags(window_id dialog) {
    // Taken from ed_search, over what the saved flags have just put there, so what the other
    // searches use shows here.
    for (const int option : {match_case, whole_words, regular_expression})
        dlg_check(dialog, box_of(option), ed_search.options & unsigned(option));
    fobj_enable_options(dialog);
}

} // namespace

void fobj_load_options(window_id dialog) {
    const int options = kept_number(flags_setting, usual_options),
              classes = kept_number(classes_setting, usual_classes);
    for (const int option : all_options) dlg_check(dialog, box_of(option), options & option);
    for (const int id : class_boxes) dlg_check(dialog, id, classes & id);
    for (const kept_field& field : kept_fields) {
        const std::u32string kept = utf32_from_utf8(cfg_get_text(setting_of(field)));
        const std::u32string text = kept.empty() ? std::u32string(field.usual) : kept;
        if (!text.empty()) dlg_set_text(dialog, field.id, text);
    }
    os_set_tip(dlg_item(dialog, named), U"A pattern for the whole name: t.* finds total");
    constexpr int usual_range = 30; // days
    dlg_set_text(dialog, first_day, date_text(today() - usual_range));
    dlg_set_text(dialog, last_day, date_text(today()));
    os_control<combo_control>(dlg_item(dialog, containing))->set_items(swin_searched().texts());
    dlg_set_text(dialog, containing, ed_search.wanted);
    // Has to come last: it overwrites three of the boxes set above, and the enabling at its end
    // reads the boxes and the text sought.
    fobj_show_search_flags(dialog);
}

// Reads disabled and hidden items as well, so choices that mean nothing at the moment are kept
// too. The items must still exist when it is called.
void fobj_save_options(window_id dialog) {
    int options = 0, classes = 0;
    for (const int option : all_options) options |= has(dialog, option) ? option : 0;
    for (const int id : class_boxes) classes |= dlg_checked(dialog, id) ? id : 0;
    cfg_set_int(flags_setting, options);
    cfg_set_int(classes_setting, classes);
    for (const kept_field& field : kept_fields)
        cfg_set_string(setting_of(field), utf8_from_utf32(dlg_text(dialog, field.id)));
}

void fobj_enable_options(window_id dialog) {
    const bool has_text = !dlg_text(dialog, containing).empty();
    const bool in_functions = dlg_checked(dialog, of_functions) || dlg_checked(dialog, of_operators);
    for (const int option : {match_case, whole_words, regular_expression})
        dlg_enable_item(dialog, box_of(option), has_text);
    dlg_enable_item(dialog, box_of(names_used), has_text && in_functions);
    // The boxes of functions and operators are never disabled here, so when both are cleared while
    // names_used is checked, checking one of them again brings names_used back within reach.
    const bool only_functions = has_text && has(dialog, names_used);
    dlg_enable_item(dialog, of_variables, !only_functions);
    dlg_enable_item(dialog, of_spaces, !only_functions);

    // Showing or hiding a row changes the natural height of the dialog, so the window has to be
    // fitted afterwards.
    dlg_show_item(dialog, date_rows, has(dialog, by_modification));
    dlg_show_item(dialog, size_fields, has(dialog, by_size));
    dlg_enable_item(dialog, months, has(dialog, last_months));
    dlg_enable_item(dialog, days, has(dialog, last_days));
    dlg_enable_item(dialog, first_day, has(dialog, between));
    dlg_enable_item(dialog, last_day, has(dialog, between));
}

bool fobj_option_clicked(int id) {
    // Options are compared with the base added, class boxes by their plain id: 204 is the regular
    // expression, 4 the variables. The window takes an id that is neither for an object command.
    const auto is_option = [id](int option) { return box_of(option) == id; };
    return std::ranges::any_of(all_options, is_option) || std::ranges::count(class_boxes, id) != 0;
}

std::optional<search_criteria> fobj_criteria(window_id dialog) {
    // The owner counts only together with by_modification, since its field is hidden otherwise and
    // may hold an old text.
    search_criteria wanted{.look_in = dlg_text(dialog, look_in),
                           .named = dlg_text(dialog, named),
                           .containing = dlg_text(dialog, containing),
                           .modified_by = has(dialog, by_modification) ? dlg_text(dialog, owner) : std::u32string(),
                           .flags = 0,
                           .by_names_used = has(dialog, names_used),
                           .classes = 0,
                           .with_session = has(dialog, in_session),
                           .in_nested_spaces = has(dialog, nested)};
    for (const int option : {match_case, whole_words, regular_expression})
        if (has(dialog, option)) wanted.flags |= unsigned(option);
    for (const int id : class_boxes)
        if (dlg_checked(dialog, id)) wanted.classes |= unsigned(id);
    constexpr std::int64_t kilobyte = 1024;
    // A greatest size of 0, or an empty field, means no limit at all, whatever the least size is.
    // From 2 to 5 gives 2048 to 5120 bytes; the 64-bit kilobyte keeps the products from
    // overflowing an int.
    if (has(dialog, by_size) && number_in(dialog, greatest_size) > 0)
        wanted.sized_between = {number_in(dialog, least_size) * kilobyte, number_in(dialog, greatest_size) * kilobyte};
    if (!fobj_read_date_range(dialog, wanted)) return {};
    return wanted;
}

std::int32_t fobj_months_before(std::int32_t day, int months) {
    const calendar_date from = julian_day_date(julian_day_zero + day);
    // Months are counted through from year 0, with January as 0, so going back across a year needs
    // no special case: two months before 15 January 2025 is 2025 * 12 + 0 - 2 = 24298, which is
    // year 2024 and month 10 + 1 = 11.
    const std::int64_t month = from.year * months_in_year + from.month - 1 - months;
    return std::int32_t(julian_day(month / months_in_year, month % months_in_year + 1, from.day) - julian_day_zero);
}

} // namespace zalvor
