// Services of ⌶ about the settings: their values and sources, and the choices of behaviour that may change at run time.
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "core/exec.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "platform/process.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/choices.h"
#include "runtime/settings/config_files.h"
#include "runtime/settings/evext.h"
#include "runtime/settings/session_options.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"
#include "system/ibeam/ibeam.h"

#include <cmath>
#include <utility>

namespace zalvor {

namespace {

std::int32_t whole_number(const slot& argument, std::int32_t low, std::int32_t high, std::uint32_t message) {
    return pock_require_numeric_singleton(argument.value, low, high, message);
}

// The answer is what it was.
action change(std::int32_t& choice, std::int32_t highest, std::uint32_t message = why::invalid_right_argument) {
    // The number is checked before it is stored, so a wrong one leaves the choice as it was. The
    // old value becomes a result only where one is expected.
    const std::int32_t wanted = whole_number(reg.right, 0, highest, message);
    const std::int32_t before = std::exchange(choice, wanted);
    return exec.modes.result_expected ? give(pock_from_int(before)) : action::act_none;
}

// Takes a nested vector whose items are character scalars or vectors. An empty one is a LENGTH
// ERROR, so a list cannot be cleared this way.
extension_list extensions_given() {
    pock_require_array(reg.left);
    if (reg.left->rank() != 1) err_signal(err::rank);
    if (!reg.left->is_nested()) err_signal(err::domain);
    if (reg.left->item_count() == 0) err_signal(err::length);
    extension_list list;
    for (const held item : pock_span<held>(reg.left.get())) {
        if (item->is_array() && item->rank() > 1) err_signal(err::rank);
        if (!item->is_character()) err_signal(err::domain);
        list.push_back(pock_to_u32(item.get()));
    }
    return list;
}

action exchange_extensions(extension_list& list) {
    pock_require_array(reg.right, why::invalid_right_argument);
    if (reg.right->rank() != 0) err_signal(err::rank, why::invalid_right_argument);
    whole_number(reg.right, 0, 0, why::invalid_right_argument);
    // The new list is read and checked in full before the exchange, so an error at a late item
    // leaves the old list in force. Without ⍺ the list is only reported.
    return give(pock_from_texts(reg.left ? std::exchange(list, extensions_given()) : list));
}

} // namespace

action sysfn_wsext_candidates() { return exchange_extensions(sysfn_ws_extensions()); }
action sysfn_cfext_candidates() { return exchange_extensions(sysfn_cf_extensions()); }

action ibeam_setting() {
    if (!reg.right->is_character()) err_signal(err::domain, why::invalid_right_argument);
    constexpr word longest_name = 1023;
    if (reg.right->rank() > 1) err_signal(err::rank, why::invalid_right_argument);
    if (const word length = reg.right->item_count(); length == 0 || length > longest_name)
        err_signal(err::length, why::invalid_right_argument);
    std::string source;
    // The answer pairs the value with its source. A setting that is not found gives an empty first
    // text, just like one whose value is empty.
    const auto value = cfg_get_setting(pock_to_utf8(reg.right.get()), cfg_usual_sources, &source);
    const std::u32string both[] = {utf32_from_utf8(value.value_or("")), utf32_from_utf8(source)};
    return give(pock_from_texts(both));
}

action ibeam_configured_settings() {
    whole_number(reg.right, INT32_MIN, INT32_MAX, why::invalid_right_argument); // any will do
    const std::vector<config_row> rows = cfg_list_config();
    constexpr unsigned columns = 5;
    temp_entry table{pock_new_matrix(element_type::nested, rows.size(), columns)};
    // A nested matrix without rows still has one item, its prototype, and that has to be filled as
    // well.
    if (rows.empty()) *table->items() = pock_empty_text();
    for (std::size_t i = 0; i < rows.size(); ++i) {
        // The item is already made when put runs, so the address of the table's items is asked for
        // anew after each allocation. Allocating may move blocks, and an address kept across the
        // loop could go stale.
        const auto put = [&](unsigned column, held made) { table->items()[i * columns + column] = made; };
        put(0, pock_from_utf8(rows[i].name));
        put(1, pock_bool_zero()); // every setting is of one scope
        put(2, pock_from_int(std::int32_t(rows[i].layer)));
        put(3, pock_from_utf8(rows[i].file));
        put(4, pock_from_utf8(rows[i].value));
    }
    return give(table.give());
}

action ibeam_settings_places() {
    const std::u32string both[] = {utf32_from_utf8(cfg_user_store_file()), utf32_from_utf8(os_user_settings_folder())};
    return give(pock_from_texts(both));
}

action ibeam_change_switch() {
    environment_choices& e = exec_environment;
    // The left number picks the choice and its upper limit, and change does the rest: 18330 with 1
    // on the right stores 1 and answers what was there. An unknown number is a DOMAIN ERROR.
    switch (whole_number(reg.left, INT32_MIN, INT32_MAX, why::invalid_left_argument)) {
    case 5977: return change(e.iota_of_empty, 2); // what ⍳⍬ is; 5977⌶ does the same
    case 12021: return change(e.switch_12021, 1); // this and the next are kept for programs, and change nothing
    case 18330: return change(e.switch_18330, 1);
    default: err_signal(err::domain, why::invalid_left_argument);
    }
}

action scal_par_ibeam_threads() {
    pock_require_array(reg.right);
    // ⍬ answers the number of processors, not the limit in force, and sets nothing. Otherwise the
    // first item, at least 1, becomes the limit and the former limit is the answer; further items
    // are ignored.
    if (reg.right->rank() == 1 && reg.right->item_count() == 0) return give(pock_from_int(int(os_processors())));
    local_acc first(reg.right, value_type::int32);
    first.next();
    if (first.int32 < 1) err_signal(err::domain);
    return give(pock_from_int(int(std::exchange(exec_environment.most_threads, first.int32))));
}

action scal_par_ibeam_min_size() {
    local_acc first(reg.right, value_type::float64);
    first.next();
    const double size = first.float64;
    // The size is read as a floating number, so it may go far beyond int32, but it has to stay
    // below 2 to the power 64 to fit a word. NaN gets past the first two tests and fails the
    // third, because it differs from itself.
    if (size < 1 || size >= 0x1p64 || size != std::floor(size)) err_signal(err::domain);
    return give(pock_from_float(double(std::exchange(exec_environment.least_parallel, word(size)))));
}

action darith_ibeam_complex_switch() {
    pock_require_array(reg.right);
    if (reg.right->item_count() != 1) err_signal(err::length);
    return change(rt_complex_as_v12, 1, 0);
}

action ibeam_rover_switch() { return change(exec_environment.rover_moves_back, 1); }

action ibeam_show_status_switch() {
    // Unlike change, this answers the former value even where no result is expected. The argument
    // is checked before the exchange takes place.
    return give(pock_from_int(std::exchange(cfg_options.show_status_on_error, whole_number(reg.right, 0, 1, 0))));
}

action ibeam_empty_lengths() { return change(exec_environment.iota_of_empty, 2); }

} // namespace zalvor
