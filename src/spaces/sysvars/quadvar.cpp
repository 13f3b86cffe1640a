/*
 * Gives the system variables their values and reads them back. An assignment takes its value from
 * reg.right, where empty means the default; new_value sends it to the function for that kind of
 * variable, which checks and converts it, and sysfn_sysvar_assign puts the result in the slot.
 * Kept values take the same way through sysfn_assign_kept. The quad_ functions at the end read the
 * stored pockets without asking for their type, so a new value must have the element type they
 * expect.
 */
#include "spaces/sysvars/quadvar.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "codes/sysname.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "runtime/files/file_names.h"
#include "runtime/settings/evext.h"
#include "runtime/settings/settings.h"
#include "runtime/text/casemap.h"
#include "spaces/doors/frame_doors.h"
#include "spaces/doors/net_doors.h"
#include "spaces/doors/screen_doors.h"
#include "spaces/space.h"
#include "spaces/stack.h"
#include "spaces/sysvars/quadavu.h"
#include "spaces/sysvars/random.h"
#include "spaces/thread.h"
#include "spaces/trap.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace zalvor {

namespace {

struct integer_default {
    unsigned code;
    const char* setting;
    std::int32_t value, low, high;
};
integer_default integer_defaults[] = {
    {sysvar::div, "DEFAULT_DIV", 0, 0, 1},     {sysvar::io, "DEFAULT_IO", 1, 0, 1},
    {sysvar::pp, "DEFAULT_PP", 10, 1, 34},     {sysvar::pw, "DEFAULT_PW", 76, 42, 32767},
    {sysvar::rtl, "DEFAULT_RTL", 0, 0, 32767}, {sysvar::ml, "DEFAULT_ML", 1, 0, 3},
    {sysvar::wx, "DEFAULT_WX", 3, 0, 3},       {sysvar::fr, "DEFAULT_FR", binary_floats, binary_floats, decimal_floats},
};

// ⎕FR takes one of its two ends and nothing between them. The others take a range with both ends:
// ⎕PP may be 1 or 34, but not 35.
bool accepts(const integer_default& row, std::int32_t value) {
    if (row.code == sysvar::fr) return value == row.low || value == row.high;
    return value >= row.low && value <= row.high;
}

// The settings are read when the first variable gets its value; a value out of range leaves the built-in default.
void read_defaults() {
    // Set before the loop, so the settings are read once, and a later change to them has no effect
    // here.
    static bool done = false;
    if (std::exchange(done, true)) return;
    for (integer_default& row : integer_defaults) {
        // With DEFAULT_PP at 40 the row keeps its 10; with 34 it changes.
        const std::int32_t value = cfg_get_int(row.setting, row.value);
        if (accepts(row, value)) row.value = value;
    }
}

// The code must have a row, as the result of the search isn't tested. That is why new_value passes
// fr for workspace_fr.
const integer_default& default_of(unsigned code) {
    return *std::find_if(std::begin(integer_defaults), std::end(integer_defaults),
                         [=](const integer_default& row) { return row.code == code; });
}

// The one item of the value in reg.right, converted.
pock_acc& single_item(value_type wanted) {
    pock_require_array(reg.right);
    if (reg.right->item_count() != 1) err_signal(err::length);
    // The answer is acc_right itself, which the next call overwrites: callers read the member they
    // want at once.
    pock_acc_open_array(acc_right, reg.right, wanted);
    return acc_right;
}

// The flag is set in the pocket itself, not in a copy, so the pocket must be one that nobody else
// uses yet.
held kept(held fresh) { // arrays whose element type readers rely on
    fresh->type |= type_flag::keep_type;
    return fresh;
}
held kept_int(std::int32_t value) {
    pocket* p = pock_new(element_type::int32, 0, 1);
    *p->data<std::int32_t>() = value;
    return kept(p);
}
held kept_float(double value) {
    pocket* p = pock_new(element_type::float64, 0, 1);
    *p->data<double>() = value;
    return kept(p);
}
held kept_decimal(decimal_value value) {
    pocket* p = pock_new(element_type::decf_bid, 0, 1);
    *p->data<decimal_value>() = value;
    return kept(p);
}

std::u32string text_argument() {
    pock_require_array(reg.right);
    if (reg.right->rank() > 1) err_signal(err::rank);
    // An empty array of any type passes as an empty text.
    if (!reg.right->is_character() && reg.right->item_count() != 0) err_signal(err::domain);
    return pock_to_u32(reg.right.get());
}

// The new value of each kind of variable.
held tolerance_value() {
    if (reg.right.empty()) return kept_float(1e-14);
    const double value = single_item(value_type::float64).float64;
    // Written as a negation so that a NaN, which fails both comparisons, is refused too.
    if (!(value >= 0 && value <= largest_tolerance)) err_signal(err::domain);
    return kept_float(value);
}

held decimal_tolerance_value() {
    constexpr double smallest_default = 1e-28;
    if (reg.right.empty()) {
        // The default goes through reg.right to be converted like a given value. The release
        // leaves reg.right empty, as it came.
        reg.right.set(pock_from_float(smallest_default));
        const decimal_value value = single_item(value_type::decf_bid).decf_bid;
        reg.right.release();
        return kept_decimal(value);
    }
    // The item is read twice: as a double for the range test, then as a decimal for the value, so
    // digits that a double can't hold are kept.
    const double magnitude = single_item(value_type::float64).float64;
    if (!(magnitude >= 0 && magnitude <= largest_tolerance)) err_signal(err::domain);
    return kept_decimal(single_item(value_type::decf_bid).decf_bid);
}

held boolean_value(unsigned code) {
    if (reg.right.empty()) return pock_bool(default_of(code).value != 0);
    // quad_io and quad_div compare the stored pocket with reg.scalar_one instead of reading it, so
    // a 1 must be that very pocket. These two scalars need no conversion and are shared as they
    // are.
    if (reg.right.value == reg.scalar_zero || reg.right.value == reg.scalar_one) return pock_share(reg.right.value);
    return pock_bool(single_item(value_type::boolean).boolean);
}

held integer_value(unsigned code) {
    const integer_default& row = default_of(code);
    if (reg.right.empty()) return kept_int(row.value);
    const std::int32_t value = single_item(value_type::int32).int32;
    // A 2 for ⎕WX lies within its row, so DEFAULT_WX may be 2, but an assignment of it is refused.
    if (!accepts(row, value) || (code == sysvar::wx && value == 2)) err_signal(err::domain);
    return kept_int(value);
}

held workspace_name_value() {
    if (reg.right.empty()) return kept(pock_from_u32str(clear_workspace_name));
    const std::u32string given = text_argument();
    const std::u32string name = sysfn_with_default_extension(sysfn_ws_extensions(), given);
    // The limit counts the extension too, even one that was added here.
    if (name.size() >= file_name_limit) err_signal(err::length, why::file_name_is_too_long);
    temp_entry text{kept(pock_from_u32str(name))};
    // If .abc is the extension added, 'work' is stored as the plain text 'work.abc', while a given
    // 'work.abc' gets a scalar around it.
    if (name != given || name.empty()) return text.give();
    // A name given with its extension is shown with it: the enclosing scalar tells the difference.
    pocket* enclosed = pock_new(element_type::nested, 0, 1);
    *enclosed->items() = text.give();
    return enclosed;
}

held search_path_value() {
    if (reg.right.empty()) return pock_empty_text();
    const std::u32string path = text_argument();
    if (path.empty()) return pock_empty_text();
    // The conversion below cuts each character to 16 bits, so larger ones must be refused first.
    if (std::any_of(path.begin(), path.end(), [](char32_t c) { return c > 0xFFFF; })) err_signal(err::domain);
    return kept(pock_from_wstr(std::u16string(path.begin(), path.end())));
}

held thread_name_value() {
    if (reg.right.empty()) return pock_empty_text();
    // Unlike text_argument, this refuses an empty numeric vector. A scalar passes and stays a
    // scalar, because the value is shared and not rebuilt.
    if (!reg.right->is_character()) err_signal(err::domain);
    if (reg.right->rank() > 1) err_signal(err::rank);
    return pock_share(reg.right.value);
}

// ⎕SE comes to life once, as a space without a parent; nobody may replace it.
void install_session_space() {
    if (!reg.right.empty()) err_signal(err::syntax);
    auto names = reg.system_names.as<pocket_list>();
    temp_entry space{ns_create_space((*names)[sysvar::se].as<symtab_entry>())};
    auto record = static_cast<space_record*>(space.get());
    record->flags |= space_record::top_level;
    pock_release(record->parent);
}

// Where types are looked for: a vector of texts.
held net_using_assign() {
    net_expunge_resolved_names(temp_entry{pock_share(reg.current_space)});
    if (reg.right.empty()) return pock_from_texts(std::span<const std::u32string>());
    if (!reg.right->is_array() || reg.right->rank() != 1) err_signal(err::rank);
    if (reg.right->is_character()) return pock_from_texts(std::vector{pock_to_u32(reg.right.get())});
    if (!reg.right->is_nested()) err_signal(err::domain);
    // The list is stored as given, so each item must already be a character vector.
    for (word i = reg.right->item_count(); i-- > 0;) {
        const held item = reg.right->items()[i];
        if (!item->is_array() || !item->is_character()) err_signal(err::domain);
        if (item->rank() != 1) err_signal(err::rank);
    }
    return pock_share(reg.right.value);
}

held new_value(unsigned code) {
    switch (code) {
    case sysvar::ct: return tolerance_value();
    case sysvar::dct:
    case sysvar::workspace_dct: return decimal_tolerance_value();
    case sysvar::div:
    case sysvar::io: return boolean_value(code);
    case sysvar::pp:
    case sysvar::pw:
    case sysvar::rtl:
    case sysvar::ml:
    case sysvar::wx:
    case sysvar::fr: return integer_value(code);
    case sysvar::workspace_fr: return integer_value(sysvar::fr);
    case sysvar::lx: return pock_from_u32str(reg.right.empty() ? std::u32string() : text_argument());
    case sysvar::wsid: return workspace_name_value();
    case sysvar::path: return search_path_value();
    case sysvar::tname: return thread_name_value();
    // Only a reset comes here: sysfn_sysvar_assign hands a given value to rnd_assign_link.
    case sysvar::rl: return pock_bool_zero(); // its state comes with the first draw
    case sysvar::trap:
        if (reg.right.empty()) return trap_default_value();
        trap_validate_spec();
        return reg.work.give();
    case sysvar::sm: return screen_doors.assign_sm();
    case sysvar::using_: return net_using_assign();
    case sysvar::avu: return avu_new_value();
    default: return {};
    }
}

// A name given without its extension shows without the one that was added.
held workspace_name_shown() {
    const held stored = *sysfn_sysvar_slot(sysvar::wsid);
    if (stored->is_nested()) return pock_share(stored->items()[0]);
    const std::u32string name = pock_to_u32(stored.get());
    // Only the last dot counts, and the comparison includes it. With .abc among the extensions,
    // 'a.b.ABC' shows as 'a.b', but 'a.xyz' shows in full if .xyz is none of them.
    const std::size_t dot = name.rfind(U'.');
    if (dot == name.npos) return pock_share(stored);
    const auto same_letter = [](char32_t a, char32_t b) { return case_lower(a) == case_lower(b); };
    for (const std::u32string& extension : sysfn_ws_extensions())
        if (std::ranges::equal(name.substr(dot), extension, same_letter)) return pock_from_u32str(name.substr(0, dot));
    return pock_share(stored);
}

// Goes straight to the current space's block by item number, so the code must be that of a
// variable kept there.
held in_space(unsigned code) { return reg.space_variables->items()[variable_places[code].item]; }
template <class T> T stored(unsigned code) { return *in_space(code)->data<T>(); }

} // namespace

held sysfn_sysvar_value(unsigned code) {
    switch (code) {
    case sysvar::trap: return ctrl_trap_visible_value(*sysfn_sysvar_slot(sysvar::trap));
    case sysvar::wsid: return workspace_name_shown();
    case sysvar::dmx: return dmx_value();
    case sysvar::rl: return rnd_link_value();
    case sysvar::avu: return pock_share((*sysfn_sysvar_slot(code))->items()[0]);
    default: return pock_share(*sysfn_sysvar_slot(code));
    }
}

void sysfn_sysvar_assign(unsigned code) {
    // Codes without a place, and those for output, are ignored without an error.
    if (code >= sysvar::count || variable_places[code].where == variable_place::none ||
        variable_places[code].where == variable_place::output)
        return;
    read_defaults();
    if (code == sysvar::se) return install_session_space();
    if (code == sysvar::rl && !reg.right.empty()) return rnd_assign_link();
    if (code == sysvar::dmx) {
        if (!reg.right.empty()) err_signal(err::nonce);
        return;
    }
    // The value is finished before the slot is touched, so an error in new_value leaves the old
    // one in force.
    temp_entry value{new_value(code)};
    // Comes before the slot is looked up, since the space may get variables of its own here.
    if (sysfn_sysvar_scope(code) == sysvar::scope::space) ns_private_sysvars();
    // The slot has its new value before the old one is released, so it never leads to a pocket
    // that is gone.
    held old = std::exchange(*sysfn_sysvar_slot(code), value.give());
    pock_release(old);
    if (code != sysvar::sm) return;
    screen_doors.sm_changed();
    screen_doors.show_changes();
}

std::u32string sysfn_wsid_text() {
    const held stored = *sysfn_sysvar_slot(sysvar::wsid);
    return pock_to_u32(stored->is_nested() ? stored->items()[0].get() : stored.get());
}

void sysfn_set_wsid_text(std::u32string_view name) {
    // Goes round new_value: nothing is added or checked, and no scalar encloses the text. So
    // 'work.abc' will show as 'work' if .abc is a known extension.
    temp_entry text{kept(pock_from_u32str(name))};
    std::swap(*sysfn_sysvar_slot(sysvar::wsid), text.value);
}

void sysfn_assign_kept(unsigned code, held kept) {
    if (!kept.is_pocket() || !kept->is_array()) err_signal(err::domain);
    // The caller's argument is put aside, because the assignment reads reg.right.
    temp_entry argument{reg.right.give()};
    reg.right.share(kept);
    // Only the characters are taken from a pair: avu_new_value builds the index anew.
    if (code == sysvar::avu && kept->is_nested()) reg.right.share(kept->items()[0]);
    // The error is caught so that reg.right gets its old value back, and only then signalled
    // again.
    const std::uint32_t error = err_guard([code] {
        if (code == sysvar::rl) rnd_kept_to_link();
        sysfn_sysvar_assign(code);
    });
    reg.right.take(argument);
    if (error != 0) err_signal(error);
}

void sysfn_adopt_variables(const slot& block) {
    const auto same = [](unsigned code, held a, held b) {
        if (!a.is_pocket()) return false;
        // Equal only when both lists are empty; otherwise ⎕USING is assigned again.
        if (code == sysvar::using_) return a->is_array() && a->item_count() == 0 && b->item_count() == 0;
        // The index follows from the characters, so they alone are compared.
        if (code == sysvar::avu && a->is_nested()) a = a->items()[0], b = b->items()[0];
        if (!a.is_pocket() || !a->is_plain() || !b->is_plain() || a->rank() != b->rank()) return false;
        const word count = a->item_count();
        if (count == 0) return b->item_count() == 0;
        return a->element() == b->element() && count == b->item_count() &&
               std::memcmp(a->data(), b->data(), (count << info_of(a->element()).log2_bits) / 8) == 0;
    };
    for (unsigned code = 0; code < sysvar::count; ++code) {
        const variable_place p = variable_places[code];
        // The block may have fewer items than there are variables; those beyond its end are left
        // as they are.
        if (p.where != variable_place::space || p.item >= block->item_count()) continue;
        if (const held value = block->items()[p.item]; !same(code, value, in_space(code)))
            sysfn_assign_kept(code, value);
    }
}

std::int32_t sysfn_default_integer(unsigned code) { return default_of(code).value; }

std::int32_t quad_io() { return in_space(sysvar::io) == reg.scalar_one; }
bool quad_div() { return in_space(sysvar::div) == reg.scalar_one; }
double quad_ct() { return stored<double>(sysvar::ct); }
std::int32_t quad_ml() { return stored<std::int32_t>(sysvar::ml); }
std::int32_t quad_pp() { return stored<std::int32_t>(sysvar::pp); }
std::int32_t quad_rtl() { return stored<std::int32_t>(sysvar::rtl); }
decimal_value quad_dct() { return stored<decimal_value>(sysvar::dct); }
std::int32_t quad_fr() { return stored<std::int32_t>(sysvar::fr); }
// ⎕PW lies in session_variables and not with the space, so in_space doesn't serve here.
std::int32_t quad_pw() {
    return *reg.session_variables->items()[variable_places[sysvar::pw].item]->data<std::int32_t>();
}

} // namespace zalvor
