/*
 * Works out what lists and tips show of a symbol table entry: its picture, its size, when and by
 * whom it was saved, and a text for each column. expl_fact picks the function for a column, while
 * expl_describe_object joins several of the same facts into one text. Save times and users are
 * asked for just functions, operators and methods; other names give 0 or an empty text. Where an
 * entry is used across several calls, a temporary reference holds it meanwhile.
 */
#include "ide/workspace_view/name_facts.h"

#include "core/functions/fnattr.h"
#include "ide/workspace_view/member_kinds.h"
#include "memory/values/pockutil.h"
#include "parts/dates/date_patterns.h"
#include "parts/resources/img_resources.h"
#include "parts/scaling.h"
#include "runtime/text/utf.h"
#include "spaces/records/class_records.h"
#include "spaces/space.h"
#include "system/names/descriptions.h"

#include <array>
#include <cstdio>
#include <ctime>

namespace zalvor {

namespace {

// Turns the entry's class into its single bit, so that one test covers three classes.
bool is_function(const symtab_entry* entry) {
    return mask_of(entry->classified()) & (functions | operators | mask_of(name_class::method));
}

// The order of the tests decides when several apply: a space with interface information shows as a
// GUI object even if its class flag is set. Only a space whose class has a source counts as
// scripted, and class_info is tested first because oo_info needs it.
int image_of_space(held value) {
    const space_record* const space = ns_deref_space(value);
    if (!space) return object_picture::space;
    if (space->interface_info) return object_picture::gui_object;
    if (space->flags & space_flag::class_or_interface) return object_picture::a_class;
    return space->class_info && oo_info(space)->source ? object_picture::scripted : object_picture::space;
}

// Keeps the last two digits, with a leading zero: 7 gives "07".
std::u32string two_digits(int number) {
    constexpr char32_t digits[] = U"0123456789";
    return {digits[number / 10 % 10], digits[number % 10]};
}

} // namespace

int expl_object_image(const symtab_entry* entry) {
    if (!entry) return object_picture::none;
    switch (entry->classified()) {
    case name_class::variable: return object_picture::variable;
    case name_class::function: return object_picture::function;
    case name_class::op: return object_picture::op;
    case name_class::method: return object_picture::method;
    case name_class::property: return object_picture::property;
    case name_class::space: return image_of_space(entry->value);
    case name_class::type_path_space: return object_picture::a_class;
    case name_class::system: return object_picture::gui_object;
    default: return object_picture::none;
    }
}

const std::vector<image>& expl_object_images(bool large) {
    constexpr int small_size = 16, large_size = 32;
    static std::array<std::vector<image>, 2> pictures;
    static int drawn_for = 0;
    // Both sizes are loaded on the first call and again when the screen's scale has changed.
    // Callers get a reference to the stored list, whose pictures are replaced by such a reload, so
    // they shouldn't hold on to single images across it.
    if (drawn_for != win_dpi_percentage()) {
        drawn_for = win_dpi_percentage();
        pictures = {img_load_resource_imagelist(u"CLASSES", small_size),
                    img_load_resource_imagelist(u"CLASSES", large_size)};
    }
    return pictures[large];
}

std::int64_t expl_value_size(symtab_entry* entry) {
    const temp_entry name{pock_share(held(entry))};
    return sym_value_size(name);
}

std::int64_t expl_saved_time(const symtab_entry* entry) {
    // A function without a recorded time gives 0 too, so callers have one value to test for.
    return is_function(entry) ? io_function_saved_time(entry->value).value_or(0) : 0;
}

std::u32string expl_saved_by(const symtab_entry* entry) {
    if (!is_function(entry)) return {};
    const temp_entry user{io_function_saved_by(entry->value)};
    return pock_to_u32(user.get());
}

namespace {

std::u16string description_of(symtab_entry* entry) {
    const temp_entry name{pock_share(held(entry))};
    const std::u16string kind = net_member_kind_text(entry);
    // Finding the kind may allocate, so the entry is reached through the held reference here and
    // not through the raw pointer.
    return kind.empty() ? sym_describe_value(name.value.as<symtab_entry>()) : kind;
}

} // namespace

std::u32string expl_fact(symtab_entry* entry, object_column of) {
    switch (of) {
    case object_column::name: return utf32_from_utf16(entry->text());
    case object_column::type: return utf32_from_utf16(sym_class_word(entry));
    case object_column::description: return utf32_from_utf16(description_of(entry));
    case object_column::size: return props_format_bytes(expl_value_size(entry));
    case object_column::modified_on: return objlist_date_text(expl_saved_time(entry));
    case object_column::modified_by: return expl_saved_by(entry);
    default: return {};
    }
}

// A negative size stands for one that couldn't be counted. 1536 is divided once and gives "1.5Kb";
// with the count it becomes "1.5Kb (1536 bytes)".
std::u32string props_format_bytes(std::int64_t bytes, bool with_count) {
    if (bytes < 0) return U"N/A";
    constexpr double step = 1024;
    constexpr std::u32string_view units[] = {U"b", U"Kb", U"Mb", U"Gb", U"Tb", U"Pb", U"Eb"};
    double rounded = double(bytes);
    unsigned unit = 0;
    // Exactly 1024 isn't divided and shows as "1024b". The largest 64-bit count comes to 8 after
    // six divisions, so the unit can't run past "Eb".
    for (; rounded > step; ++unit) rounded /= step;
    std::array<char, 32> digits{};
    std::snprintf(digits.data(), digits.size(), "%.4g", rounded);
    std::u32string text = utf32_from_utf8(digits.data()) + std::u32string(units[unit]);
    if (with_count) text += U" (" + utf32_digits(bytes) + U" bytes)";
    return text;
}

std::u32string objlist_date_text(std::int64_t seconds, date_shape shape) {
    if (seconds == 0) return {};
    const std::time_t moment = seconds;
    std::tm local{};
    localtime_r(&moment, &local);
    const date_time shown{ctl_time_to_day_number(seconds), local.tm_hour, local.tm_min, local.tm_sec};
    std::u32string text =
        ctl_format_date_time(ctl_date_pattern(shape.is_long ? gui_date_field::long_date : gui_date_field::date), shown);
    // Seconds appear just when the time does. 9:05:03 is added as " 09:05", or as " 09:05:03" if
    // seconds are wanted.
    if (shape.has_time) text += U" " + two_digits(shown.hour) + U":" + two_digits(shown.minute);
    if (shape.has_time && shape.has_seconds) text += U":" + two_digits(shown.second);
    return text;
}

std::u32string expl_describe_object(symtab_entry* entry) {
    const temp_entry keep{pock_share(held(entry))};
    // Fetches the entry from the held reference for each use, so that no call depends on a raw
    // pointer taken before an earlier one.
    const auto name = [&] { return static_cast<symtab_entry*>(keep.get()); };
    std::u32string text =
        utf32_from_utf16(sym_class_word(name())) + U": (size " + props_format_bytes(sym_value_size(keep)) + U")";
    constexpr date_shape in_full{.is_long = true, .has_seconds = true};
    // A time of 0 leaves out the line about the change.
    if (const std::int64_t saved = expl_saved_time(name()))
        text += U"\nModified on " + objlist_date_text(saved, in_full);
    const std::u32string user = expl_saved_by(name());
    return user.empty() ? text : text + U" by " + user;
}

} // namespace zalvor
