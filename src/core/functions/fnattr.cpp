/*
 * Answers and changes what is recorded about functions: their calling form, time of saving, lock
 * and user. The time and user live in a stamp, a nested vector hanging from the function, which
 * may carry the starting columns of its lines as a third item. Fixing a function first calls
 * io_stamp_function and then, if the layout is to be kept, io_keep_layout. io_quad_at reads the
 * attributes through `attribute`, while io_set_stamps writes time and user through set_stamp. Both
 * use rows of four columns in the same order. A hidden function shows no time or user and refuses
 * a new stamp.
 */
#include "core/functions/fnattr.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "core/doors/external.h"
#include "core/exec.h"
#include "core/quadsym.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "platform/process.h"
#include "runtime/day_numbers.h"
#include "runtime/text/name_text.h"
#include "runtime/text/text.h"
#include "spaces/space.h"

#include <algorithm>
#include <array>

namespace zalvor {

namespace {

constexpr std::int64_t clock_ticks = 10'000'000; // of the system's clock, in a second

// Seconds since 1970, the user's name, and perhaps the columns at which its lines begin.
constexpr word stamp_items = 2;
// Gives a reference so that callers can swap in a new stamp. The value must be a direct function
// or a function object, because the second cast isn't checked.
held& stamp_of(held function) {
    return is_dfn(function) ? function.as<dfn_frame>()->stamp : function.as<function_object>()->stamp;
}
unsigned lock_of(held function) { return is_tfn(function) ? function.as<function_object>()->lock() : 0; }
bool shows_stamp(held function) {
    return (is_tfn(function) || is_dfn(function)) && !(lock_of(function) & function_object::hidden) &&
           stamp_of(function);
}

// Replaces the whole stamp by one of two items, so a layout has to be added afterwards. The user's
// text is handed over from its slot.
void put_stamp(slot& function, std::int64_t seconds, slot& user) {
    temp_entry stamp{pock_new(element_type::nested, 1, stamp_items)};
    // Made before stamp->items() is read, since this allocation may move the stamp.
    const held time = pock_from_float(double(seconds));
    stamp->items()[0] = time;
    stamp->items()[1] = user.give();
    std::swap(stamp_of(function.value), stamp.value);
}

// In "  lab: x←1" the name runs from 2 to 5, where the colon makes it a label, so the answer is 7.
// Without a label it is the first character that isn't blank, and for a blank line its length.
std::int32_t column_of_statement(std::u32string_view line) {
    constexpr std::u32string_view blanks = U" \t";
    const std::size_t start = std::min(line.find_first_not_of(blanks), line.size());
    std::size_t behind = start;
    while (behind < line.size() && trans_is_name_char(line[behind], name_dots::separate)) ++behind;
    const bool has_label = behind > start && behind < line.size() && line[behind] == U':';
    if (!has_label) return std::int32_t(start);
    return std::int32_t(std::min(line.find_first_not_of(blanks, behind + 1), line.size()));
}

template <std::size_t N> held numbers(const std::array<std::int32_t, N>& items) {
    return pock_from_vector(element_type::int32, items.data(), N);
}

constexpr unsigned columns = 4;
// Column 0 tests for the empty function itself, because io_function_calling_form answers {1, -2,
// 0} for a value it doesn't recognise.
held attribute(held function, unsigned column) { // all zero when there is no function
    switch (column) {
    case 0: return numbers(function.empty() ? std::array<std::int32_t, 3>{} : io_function_calling_form(function));
    case 1: return io_function_time_stamp(function);
    case 2: return pock_from_int(std::int32_t(lock_of(function)));
    default: return io_function_saved_by(function);
    }
}

symtab_entry* function_entry(const std::u16string& name) {
    symtab_entry* entry = ns_lookup_dotted(name);
    if (entry) entry = ns_resolve_alias(entry);
    const bool is_function =
        entry && (entry->classified() == name_class::function || entry->classified() == name_class::op);
    return is_function ? entry : nullptr;
}
held function_named(const std::u16string& name) {
    const symtab_entry* const entry = function_entry(name);
    return entry ? sysfn_function_of_name(entry->value) : held{};
}

// A simple scalar or vector is a single name. A matrix or nested argument counts as a list, even
// with one name in it, and that decides the shape of results.
bool names_one() { return !reg.right->is_nested() && reg.right->rank() < 2; }

[[noreturn]] void refuse_time() { err_signal(err::domain, why::invalid_date_time); }

std::int64_t seconds_argument(slot& parts) {
    const std::vector<std::int64_t> t = pock_ints(parts, why::invalid_date_time);
    if (t.size() != 7) refuse_time();
    // The ranges are checked before the values are narrowed to int. 2023 2 30 passes them and is
    // refused by the test for the day of the month.
    const auto within = [](std::int64_t x, std::int64_t low, std::int64_t high) {
        if (x < low || x > high) refuse_time();
    };
    within(t[0], 1970, 9999);
    within(t[1], 1, 12);
    within(t[2], 1, 31);
    if (!ctl_is_valid_day_of_month({t[0], int(t[1]), int(t[2])})) refuse_time();
    within(t[3], 0, 23);
    within(t[4], 0, 59);
    within(t[5], 0, 59);
    within(t[6], 0, 0);
    const std::int64_t seconds =
        os_system_time({int(t[0]), int(t[1]), int(t[2]), int(t[3]), int(t[4]), int(t[5]), 0}) / clock_ticks;
    // Early on 1 January 1970 the system's time may come out as zero or less, depending on the
    // time zone.
    if (seconds < 1) refuse_time();
    return seconds;
}

// The stamp in a row of the left argument; false when there is no function that may take it.
bool set_stamp(const std::u16string& name, word row) {
    // Row 2 begins at item 8, so its time is item 9 and its user item 11. The calling form and
    // lock in the row are ignored.
    const held* const items = reg.left->items() + row * columns;
    temp_entry time{pock_share(items[1])}, user{pock_share(items[3])};
    if (!function_entry(name)) return false;
    const std::int64_t seconds = seconds_argument(time);
    if (!user->is_character()) err_signal(err::domain);
    if (user->item_count() == 0) err_signal(err::length);
    if (user->rank() > 1) err_signal(err::rank);
    // Looked up again, as reading the time may have moved the entry; `value` goes through the held
    // share for the same reason.
    const temp_entry entry{pock_share(held(function_entry(name)))};
    const auto value = [&]() -> held& { return static_cast<symtab_entry*>(entry.get())->value; };
    if ((!is_tfn(value()) && !is_dfn(value())) || lock_of(value()) & function_object::hidden) return false;
    temp_entry function{pock_share(value())};
    put_stamp(function, seconds, user);
    return true;
}

} // namespace

// Builds a longer stamp from the old one, sharing its time and user. Without a stamp there is
// nothing to extend, and the layout is dropped.
void io_keep_layout(slot& function, const std::vector<std::u32string>& lines) {
    std::vector<std::int32_t> layout;
    for (const std::u32string& line : lines) layout.push_back(column_of_statement(line));
    const temp_entry old{pock_share(stamp_of(function.value))};
    if (!old) return;
    temp_entry kept{pock_from_vector(element_type::int32, layout.data(), layout.size())};
    temp_entry stamp{pock_new(element_type::nested, 1, stamp_items + 1)};
    for (word i = 0; i < stamp_items; ++i) stamp->items()[i] = pock_share(old->items()[i]);
    stamp->items()[stamp_items] = kept.give();
    std::swap(stamp_of(function.value), stamp.value);
}

// The result is empty when no layout was kept, which a stamp of two items shows.
std::vector<std::int32_t> io_function_layout(held function) {
    const held stamp = is_tfn(function) || is_dfn(function) ? stamp_of(function) : held{};
    if (!stamp || stamp->item_count() <= stamp_items) return {};
    const held layout = stamp->items()[stamp_items];
    if (!layout.is_pocket() || !pock_holds(element_type::int32, layout->element())) return {};
    std::vector<std::int32_t> starts(layout->item_count()); // a compaction has squeezed them, perhaps
    for (word i = 0; i < starts.size(); ++i) starts[i] = pock_item_int(layout.get(), i, 0);
    return starts;
}

namespace {

// Stands for a left argument that may be omitted.
constexpr std::int32_t ambivalent = -2;

std::int32_t result_of_header(std::uint32_t flags) {
    if (!(flags & header::result)) return 0;
    return flags & header::shy ? -1 : 1;
}

// Without a right argument the function is niladic. For r←{a} f b the right, left and optional
// flags are set and the answer is -2; for r←a f b it is 2.
std::int32_t valence_of_header(std::uint32_t flags) {
    if (!(flags & header::right)) return 0;
    if (!(flags & header::left)) return 1;
    return flags & header::left_optional ? ambivalent : 2;
}

std::int32_t operands_of_header(std::uint32_t flags) {
    // The right operand is tested first, since an operator that takes two has the left flag as
    // well.
    if (flags & header::right_operand) return 2;
    return flags & header::left_operand ? 1 : 0;
}

std::int32_t operands_of_dfn(unsigned kind) {
    if (kind == dfn_frame::function) return 0;
    return kind == dfn_frame::monadic_operator ? 1 : 2;
}

} // namespace

// Gives result, valence and operands. Direct functions have no header to read, so their first two
// numbers are fixed and the operands come from their kind.
std::array<std::int32_t, 3> io_function_calling_form(held function) {
    if (is_dfn(function)) return {1, ambivalent, operands_of_dfn(function.as<dfn_frame>()->kind_of())};
    const external_function* const external = exec_external_function(function);
    if (!external && !is_tfn(function)) return {1, ambivalent, 0};
    const std::uint32_t flags = external ? external->header_flags() : function.as<function_object>()->header_flags();
    return {result_of_header(flags), valence_of_header(flags), operands_of_header(flags)};
}

std::optional<std::int64_t> io_function_saved_time(held function) {
    if (!shows_stamp(function)) return {};
    return std::int64_t(pock_item_float(stamp_of(function)->items()[0].get(), 0, 0));
}

held io_function_time_stamp(held function) {
    const std::optional<std::int64_t> seconds = io_function_saved_time(function);
    const local_time t = seconds ? os_local_time(*seconds * clock_ticks) : local_time{};
    // The seventh number, the milliseconds, is 0 because stamps hold whole seconds;
    // seconds_argument accepts no other value there.
    return numbers(std::array{t.year, t.month, t.day, t.hour, t.minute, t.second, 0});
}

held io_function_saved_by(held function) {
    return shows_stamp(function) ? pock_share(stamp_of(function)->items()[1]) : pock_empty_text();
}

void io_stamp_function(slot& function) {
    // The user's name is asked for once and kept for the life of the process.
    static const std::string name = os_user_name();
    temp_entry user{pock_from_utf8(name)};
    put_stamp(function, os_system_time() / clock_ticks, user);
}

// The left argument picks one column, counted from 1 whatever the index origin; without it the
// answer has all four.
action io_quad_at() {
    unsigned first = 0, count = columns;
    if (!reg.left.empty()) {
        const std::vector<std::int64_t> column = pock_ints(reg.left);
        if (column.size() != 1) err_signal(err::length);
        if (column[0] < 1 || column[0] > columns) err_signal(err::domain);
        first = unsigned(column[0] - 1);
        count = 1;
    }
    const bool one = names_one();
    const std::vector<std::u16string> names = sysfn_names_argument();
    if (one && count == 1) {
        reg.result.set(attribute(function_named(names[0]), first));
        return action::act_none;
    }
    // One name gives a vector of four items, one column a vector with an item per name, and
    // otherwise there is a row per name.
    const word all[] = {names.size(), count}, row_only[] = {count};
    temp_entry table;
    pock_new_shaped(table, element_type::nested, one || count == 1 ? 1 : 2, one ? row_only : all);
    // A table without rows still carries a prototype, which is set here because the loop below
    // doesn't run.
    if (names.empty()) *table->items() = pock_empty_numeric();
    for (std::size_t row = 0; row < names.size(); ++row)
        for (unsigned column = 0; column < count; ++column) {
            const held item = attribute(function_named(names[row]), first + column); // may move the table
            table->items()[row * count + column] = item;
        }
    reg.result.take(table);
    return action::act_none;
}

action io_set_stamps() {
    const bool one = names_one();
    const std::vector<std::u16string> names = sysfn_names_argument();
    pock_require_array(reg.left);
    const unsigned rank = reg.left->rank();
    if (rank < 1 || rank > 2) err_signal(err::rank);
    const word rows = rank == 1 ? 1 : reg.left->shape()[0];
    // A vector of four goes with a single name; a list of names needs a matrix with a row for
    // each, even when it holds one name.
    if (reg.left->shape()[rank - 1] != columns || rows != names.size() || (rank == 1 && !one)) err_signal(err::length);
    if (!reg.left->is_nested()) err_signal(err::domain);
    std::vector<std::int8_t> updated;
    // Yields 1 where the stamp was set and 0 where the name has no function that may take it;
    // invalid times or users signal an error instead.
    for (std::size_t i = 0; i < names.size(); ++i) updated.push_back(set_stamp(names[i], i));
    if (exec.modes.result_expected)
        reg.result.set(pock_from_vector(element_type::int8, updated.data(), updated.size()));
    return action::act_none;
}

} // namespace zalvor
