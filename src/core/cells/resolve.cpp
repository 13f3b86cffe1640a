/*
 * Replaces cells in the registers by the values they stand for, before the executor uses them.
 * exec_resolve_register deals with the register itself, and idx_traverse_slot_value goes on to the
 * items of a nested array. Either may finish at once or transfer to other code from a detour, so
 * callers name the action that resumes them, and PASS_ON leaves as soon as there is a transfer. A
 * register once settled holds nothing more to fetch, so going over it again does no harm.
 */
#include "core/cells/resolve.h"

#include "arrays/select/selassi.h"
#include "codes/handlers.h"
#include "core/cells/futures.h"
#include "core/doors/detour.h"
#include "core/threads/scheduler.h"
#include "memory/values/fsup.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/trav.h"
#include "memory/values/unshare.h"
#include "spaces/doors/member_doors.h"
#include "spaces/doors/net_doors.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <array>

namespace zalvor {

bool exec_deep_resolution = false;

namespace {

constexpr word into_nested = traverse_flag::class_bit(pocket_class::nested);

bool to_be_resolved(const slot& s, futures which) {
    // Under keep a future counts as an ordinary value, while cells of other kinds are still
    // fetched.
    return exec_is_cell(s.value) && !(which == futures::keep && exec_kind_of(s.value).is_future);
}

// A handler that ends at once has made no detour after all.
action run_in_detour(handler run) {
    PASS_ON(run());
    // Reached only without a transfer; otherwise the frame must stay for the resumption. The
    // resume action is dropped because act_none tells the caller to carry on in line.
    static_cast<void>(exec_end_detour());
    return action::act_none;
}

// A walk is given the address of one of these, and still knows it when it goes on after a transfer.
futures waiting_walk = futures::wait, keeping_walk = futures::keep;

answer<word> iass_resolve_cells_visitor(slot& s, word depth, word flags, void* walk) {
    const futures which = *static_cast<futures*>(walk);
    if (!to_be_resolved(s, which)) return flags;
    // Must precede the replacement: s lies in an array that others may hold, and they are to keep
    // the cell. Items that need no fetching have left above, so an array without cells isn't
    // copied.
    iass_unshare_walk_frames(depth);
    if (const action go = exec_resolve_register(s, action::act_resume_value_walk, which); go != action::act_none)
        return go;
    return flags;
}

answer<word> iass_simplify_visitor(slot& s, word, word, void*) {
    // Once cells are replaced, a nested array may hold nothing but simple scalars, as when three
    // of them gave 1, 2 and 3.
    if (s.is_pocket() && s->is_nested()) pock_simplify(s);
    return word(0);
}

action walk(word flags, void* which) {
    return ws_traverse(iass_resolve_cells_visitor, iass_simplify_visitor, reg.result, flags, which);
}

// A handler has no parameters, so the kind of walk is a template argument. It refers to a static
// variable because the walk keeps the address across transfers, when a local one would be gone.
template <futures& which> action walk_right_argument() {
    reg.result.take(reg.right);
    return walk(into_nested, &which);
}

// In which of its arguments each function looks at the items, so that cells among them must be fetched. Structural
// functions only move items about.
enum role : std::uint8_t { monadic_right = 1, left = 2, dyadic_right = 4, all = 7 };
constexpr auto argument_resolution_table = [] {
    using namespace token;
    std::array<std::uint8_t, handler_count> roles{};
    // A function not named below has the items of all its arguments fetched. For 2 3⍴x the entry
    // is left: the shape is read, but cells among the items of x are only moved and may stay.
    // Monadic ≢ just counts, while dyadic ≢ compares items, hence the two bits of tally.
    roles.fill(all);
    for (const unsigned code : {comma, table, left_tack, right_tack}) roles[code] = 0;
    for (const unsigned code : {rho, up, disclose, enclose, transpose, squad, reverse, reverse_first, slash,
                                slash_first, backslash, backslash_first})
        roles[code] = left;
    roles[down] = roles[nest] = left | monadic_right;
    roles[tally] = left | dyadic_right;
    roles[assign] = roles[open_bracket] = dyadic_right;
    return roles;
}();

// Nobody knows what fills an array of cells before they have been fetched.
bool needs_fill(word function) {
    if (function == token::backslash || function == token::backslash_first) return true;
    if (function != token::up || !reg.right->is_nested()) return false;
    // A left argument that can't be compared axis by axis counts as needing the fill. Otherwise
    // only overtaking does: with three items on the right, 5↑ needs it and ¯2↑ doesn't.
    if (!reg.left->is_numeric() || reg.axis || reg.left->item_count() > reg.right->rank()) return true;
    for (word axis = 0; axis < reg.left->item_count(); ++axis)
        if (std::abs(pock_item_float(reg.left.get(), axis, 0)) > double(reg.right->shape()[axis])) return true;
    return false;
}

// Mix joins the contents of the items and so must know them, though the table has no monadic entry
// for ↑ and ⊃, whose meaning depends on the migration level.
bool is_mix(word function) {
    constexpr int glyphs_swapped = 2; // from this migration level on
    return function == (quad_ml() < glyphs_swapped ? token::up : token::disclose);
}

// 2⊃x only moves an item out, but 2 1⊃x goes on into what that item holds.
bool picks_within_items(word function) { return function == token::disclose && reg.left->item_count() > 1; }

bool is_system_name(held place) {
    return place->kind() == pocket_class::name && place.as<symtab_entry>()->classified() == name_class::system;
}

// A future is stored as it is under a name or as one item. Several places need to know its items.
action resolve_assigned_value() {
    constexpr action again = action::act_apply_then_resume;
    const held place = reg.left.value;
    if (!place.is_pocket()) return idx_traverse_slot_value(reg.right, again, futures::keep);
    const auto needs_items = [](held target) { return target->is_nested() || is_system_name(target); };
    const bool is_strand = place->is_nested();
    // A strand within the strand, as in ((a b) c)←v, takes the items of v apart, and a system name
    // needs the values themselves. Both wait for futures at any depth.
    if (is_strand ? std::any_of(place->items(), place->items() + place->item_count(), needs_items) : needs_items(place))
        return idx_traverse_slot_value(reg.right, again);
    // (a b)←v must wait if v is itself a future, since it has to be split. Futures that are items
    // of v are then stored as they are.
    if (is_strand || (selassi_is_proxy(reg.left) && !selassi_is_one_item(reg.left)))
        PASS_ON(exec_resolve_register(reg.right, again));
    return idx_traverse_slot_value(reg.right, again, futures::keep);
}

// A primitive operator looks into an array that is its operand.
action resolve_operands() {
    if (!reg.function.is_pocket() || reg.function->kind() != pocket_class::code_cell) return action::act_none;
    const auto derived = reg.function.as<code_cell>();
    // If code is a pocket the operator isn't a primitive, and its operands are left alone.
    if (derived->code.is_pocket() || !(fut_are_within(derived->left) || fut_are_within(derived->right)))
        return action::act_none;
    exec_begin_detour(entry::detour, action::act_apply_then_resume);
    return run_in_detour(fut_settle_operands);
}

action resolve_argument(slot& argument, role as) {
    constexpr action again = action::act_apply_then_resume;
    const word function = reg.function.bits;
    const bool looks_inside =
        function >= handler_count || argument_resolution_table[function] & as ||
        (as == monadic_right && is_mix(function)) ||
        (as == dyadic_right && reg.left->is_array() && (needs_fill(function) || picks_within_items(function)));
    return looks_inside ? idx_traverse_slot_value(argument, again) : exec_resolve_register(argument, again);
}

} // namespace

action exec_fetch(slot& in_register, handler get, action resume) {
    temp_entry wanted{pock_share(in_register.value)};
    auto frame = exec_begin_detour(entry::detour, resume, &in_register);
    // target counts from 1. The answer will replace what the frame keeps for this register, so
    // that reference is dropped now; otherwise the array would count as shared and a walk would
    // have to copy it.
    pock_release(frame->registers[frame->target - 1]);
    reg.right.take(wanted);
    return run_in_detour(get);
}

action exec_resolve_register(slot& in_register, action resume, futures which) {
    if (!to_be_resolved(in_register, which)) return action::act_none;
    // Such a member, like a kind without a fetch handler, is resolved in place and needs no
    // detour.
    const bool at_once = in_register->subtype() == indirect::net_member && net_is_read_at_once(in_register.value);
    if (const handler get = exec_kind_of(in_register.value).fetch; get && !at_once)
        return exec_fetch(in_register, get, resume);
    exec_resolve_cell(in_register);
    return action::act_none;
}

action idx_traverse_slot_value(slot& in_register, action resume, futures which) {
    // The register comes first, because the value fetched may be a nested array with further
    // cells. After a transfer here, resume has to lead back to this function, or the items go
    // unvisited.
    PASS_ON(exec_resolve_register(in_register, resume, which));
    if (!in_register.is_pocket() || !in_register->is_nested()) return action::act_none;
    const handler get = which == futures::wait ? walk_right_argument<waiting_walk> : walk_right_argument<keeping_walk>;
    return exec_fetch(in_register, get, resume);
}

action idx_resume_value_walk() {
    // ws_traverse_user hands back the pointer given at the start, so the walk still knows whether
    // to wait for futures. The detour that run_in_detour left open is closed only when the walk is
    // complete.
    PASS_ON(walk(traverse_flag::resume, ws_traverse_user()));
    return exec_end_detour();
}

action exec_resolve_arguments() {
    PASS_ON(resolve_operands());
    if (reg.left.empty()) return resolve_argument(reg.right, monadic_right);
    // Assignment goes its own way because reg.left holds a place there, whose cell must not be
    // replaced by its value.
    if (reg.function.bits == token::assign) return resolve_assigned_value();
    PASS_ON(resolve_argument(reg.right, dyadic_right));
    return resolve_argument(reg.left, left);
}

action exec_resolve_neighbours() {
    // Indexing needs the actual values, whereas a strand only puts two values side by side and can
    // hold futures.
    const futures which = reg.function.bits == token::open_bracket ? futures::wait : futures::keep;
    if (which == futures::wait) PASS_ON(idx_traverse_slot_value(reg.right, action::act_resume_left_value));
    PASS_ON(exec_resolve_register(reg.left, action::act_resume_left_value, which));
    if (which == futures::wait && reg.right && reg.right->is_nested()) // paths lead into the items
        return idx_traverse_slot_value(reg.result, action::act_resume_result_value);
    return exec_resolve_register(reg.result, action::act_resume_result_value, which);
}

action exec_assign_cell() {
    const handler store = exec_kind_of(reg.left.value).store;
    if (!store) err_signal(err::domain);
    temp_entry cell, value;
    // The cell, the value and the function leave their registers before the detour puts those
    // aside, so they don't return when it ends. The handler gets the first two back inside it.
    cell.take(reg.left);
    value.take(reg.right);
    pock_release(reg.function);
    exec_begin_detour(entry::detour, action::act_check_result);
    reg.left.take(cell);
    reg.right.take(value);
    return run_in_detour(store);
}

} // namespace zalvor
