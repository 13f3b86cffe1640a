// x f←v: what x stands for, f v, is assigned to it. So it is for the items of a selection, one after the other, and for
// the names of a strand.
#include "arrays/cat.h"
#include "arrays/mixed.h"
#include "arrays/search/hashedarray.h"
#include "arrays/select/index.h"
#include "arrays/select/selassi.h"
#include "arrays/select/store.h"
#include "classes/oo_lookup.h"
#include "codes/messages/general_messages.h"
#include "core/assign.h"
#include "core/parse.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "operators/fast/scatter_add.h"
#include "operators/op.h"
#include "operators/operands/whole_arrays.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

namespace {

// What the frame waits for: the function's answer for the whole value or selection, the assignment to one name of a
// strand, the answer for one selected item, or the final assignment.
enum class phase : word { whole, names, items, storing };

struct modassign_frame : slots_frame {
    held cell, target, value; // words 5-7
    held array;               // 8   its selected items change one after the other, and are assigned when all are done
    held places, values;      // 9, 10
    word index;               // 11
    phase doing;              // 12
    word result_expected;     // 13
    static constexpr unsigned held_words = 6;
};
modassign_frame* frame() { return si_top<modassign_frame>(); }

// The function register's cell and both arguments go to the frame.
void push_frame(phase doing) {
    pock_push_frame<modassign_frame>(token::assign);
    frame()->cell = std::exchange(reg.function, held{});
    frame()->target = reg.left.give();
    frame()->value = reg.right.give();
    frame()->doing = doing;
    frame()->result_expected = exec.modes.result_expected;
}

held operand() { return pock_share(frame()->cell.as<code_cell>()->left); }

action apply_operand() {
    exec.modes.result_expected = 1;
    reg.function = operand();
    return exec_apply_function(false);
}

action apply_operand_to_each() {
    reg.function = op_each_of(frame()->cell.as<code_cell>()->left);
    exec.modes.result_expected = 1;
    return exec_apply_function(false);
}

action finish() {
    reg.left.release();
    reg.right.release();
    exec.modes.result_expected = std::uint8_t(frame()->result_expected);
    if (exec.modes.result_expected)
        reg.result.share(frame()->value);
    else
        reg.result.release();
    si_drop_top();
    return action::act_none;
}

// The function's answer becomes the value of the target.
action assign_answer() {
    reg.right.take(reg.result);
    reg.left.take(frame()->target);
    frame()->doing = phase::storing;
    exec.modes.result_expected = 0;
    PASS_ON(idx_indexed_assign());
    return finish();
}

// A name's value.
void fetch(held name, slot& value) {
    if (name->kind() == pocket_class::code_cell) name = name.as<code_cell>()->left;
    if (!name.is(pocket_class::name)) err_signal(err::syntax);
    const auto entry = name.as<symtab_entry>();
    if (entry->classified() == name_class::system)
        value.set(sysfn_sysvar_value(entry->system_slot()));
    else if (entry->value.empty())
        err_value_error_name(entry);
    else
        value.share(entry->value);
    if (exec_is_cell(value.value)) exec.modes.deep_resolution = 1; // it is fetched as the operand's argument
}

// (a b) f←v

void check_strand() {
    const pocket* const value = reg.right.get();
    if (!value->is_array()) return;
    if (value->rank() > 1) err_signal(err::rank);
    if (value->item_count() != 1 && value->item_count() != reg.left->item_count()) err_signal(err::length);
}

action assign_names() {
    while (frame()->index < frame()->target->item_count()) {
        const word i = frame()->index++;
        reg.left.share(frame()->target);
        reg.left.set(pock_item_at(reg.left, i));
        reg.right.share(frame()->value);
        reg.right.set(pock_item_at(reg.right, i));
        reg.function = pock_share(frame()->cell);
        exec.modes.result_expected = 0;
        PASS_ON(exec_apply_function(false));
        reg.result.release();
    }
    return finish();
}

// (S x) f←v

selassi_proxy* selected_place() { return reg.left.value.as<selassi_proxy>(); }
const selassi_proxy* proxy() { return frame()->target.as<selassi_proxy>(); }

bool op_modassign_positions_distinct(const pocket* positions, word size) { // and none is 0
    const word *const p = positions->data<word>(), count = positions->item_count();
    if (std::find(p, p + count, word(0)) != p + count) return false;
    if (std::adjacent_find(p, p + count, std::greater_equal<>()) == p + count) return true;
    std::vector<bool> seen(size + 1);
    return std::all_of(p, p + count, [&](word at) {
        const bool first = !seen[at];
        seen[at] = true;
        return first;
    });
}

// The value in the shape of the positions; a single item goes with all of them.
void shape_value(array_shape wanted) {
    const pocket* const value = reg.right.get();
    const word* const end = wanted.lengths + wanted.rank;
    if (!value->is_array() || value->item_count() == 1) return;
    if (std::equal(wanted.lengths, end, value->shape(), value->shape() + value->rank())) return;
    word shape[max_rank];
    std::copy(wanted.lengths, end, shape);
    temp_entry result;
    result.take(reg.result);
    prim_reshape_keep_items(wanted.rank, shape);
    reg.right.take(reg.result);
    reg.result.take(result);
}

bool leads_nowhere(const std::vector<std::int64_t>& steps) { return std::ranges::count(steps, 0) != 0; }

// The next item with its value as arguments; false when there is none.
bool next_item() {
    while (frame()->index < frame()->places->item_count()) {
        temp_entry places{pock_share(frame()->places)};
        temp_entry path{pock_item_at(places, frame()->index)};
        const auto steps = pock_ints(path);
        if (leads_nowhere(steps)) {
            ++frame()->index;
            continue;
        }
        reg.left.share(frame()->array);
        reg.left.set(iass_item_at_path(reg.left, steps.data(), steps.size()));
        reg.right.share(frame()->values);
        reg.right.set(pock_item_at(reg.right, frame()->index));
        return true;
    }
    return false;
}

void store_item() {
    temp_entry places{pock_share(frame()->places)}, array;
    temp_entry path{pock_item_at(places, frame()->index++)};
    const auto steps = pock_ints(path);
    array.take(frame()->array);
    iass_store_at_path(array, steps.data(), steps.size(), reg.result);
    frame()->array = array.give();
    reg.result.release();
}

// What the items have become, in the shape of their places.
void gather_changed_items() {
    temp_entry places{pock_share(frame()->places)}, array;
    array.take(frame()->array);
    pock_new_like(reg.result, element_type::nested, places);
    const word count = places->item_count();
    if (count == 0) reg.result->items()[0] = pock_bool_zero();
    for (word i = 0; i < count; ++i) {
        temp_entry path{pock_item_at(places, i)};
        const auto steps = pock_ints(path);
        const held item =
            leads_nowhere(steps) ? pock_bool_zero() : iass_item_at_path(array, steps.data(), steps.size());
        reg.result->items()[i] = item;
    }
    pock_simplify(reg.result);
}

action assign_selected_items(bool applied) {
    if (applied) store_item();
    while (next_item()) {
        PASS_ON(apply_operand());
        store_item();
    }
    // The rest of the array may have changed meanwhile.
    gather_changed_items();
    std::swap(frame()->target.as<selassi_proxy>()->positions, frame()->places);
    return assign_answer();
}

// The sums are made in the variable's own array when nothing but its name and the proxy hold it. The proxy then stands
// for the whole array, which is in the result register.
bool add_at_positions(const slot& positions) {
    const auto entry = selected_place()->target.as<symtab_entry>();
    const bool in_place =
        iass_takes_plain_store(entry) && entry->value == selected_place()->value && entry->value->count == 2;
    temp_entry array{pock_share(selected_place()->value)};
    if (!op_modassign_scatter_add(array, in_place, positions, reg.right)) return false;
    reg.result.take(array);
    return true;
}

// x,←v and x↓⍨←n change the variable's array where it lies, (i⊃x),←v the one in it.

// The variable that the target names, in whatever space, or the cell of a shared field; not counted.
held plain_variable(held name) {
    if (name->kind() == pocket_class::code_cell) name = name.as<code_cell>()->left;
    if (name->kind() != pocket_class::name) return {};
    const auto entry = name.as<symtab_entry>();
    return iass_takes_plain_store(entry) && entry->value ? name : held(oo_unwatched_field(name));
}

// A hashed array that can't change in place gets the function's answer, and stays a hashed one.
bool replace_hashed(hashed_array_upkeep& upkeep, slot& array, handler function, bool commuted) {
    if (!upkeep.is_hashed()) return false;
    upkeep.will_shrink_to(0);
    temp_entry target, value;
    target.take(reg.left);
    value.take(reg.right);
    reg.left.share(commuted ? value.value : array.value);
    reg.right.share(commuted ? array.value : value.value);
    static_cast<void>(function()); // runs no APL code
    array.take(reg.result);
    reg.left.take(target);
    reg.right.take(value);
    pock_unshare(array); // it may be the value itself, and others who hold that mustn't get the mark
    return true;
}

// Meanwhile the proxy doesn't hold what was picked.
template <class Change> bool change_picked(slot& array, Change change) {
    temp_entry path{pock_share(selected_place()->path)}, picked;
    const std::vector<std::int64_t> steps = path ? pock_ints(path) : std::vector<std::int64_t>();
    picked.take(selected_place()->value);
    picked.release();
    bool done = false;
    iass_change_at_path(array, steps.data(), steps.size(), [&](slot& item) { done = change(item); });
    if (!done) selected_place()->value = iass_item_at_path(array, steps.data(), steps.size());
    return done;
}

bool change_in_place() {
    const held function = reg.function.as<code_cell>()->left;
    const bool rows = function == held::immediate(token::table),
               appends = rows || function == held::immediate(token::comma);
    const bool prepends = op_is_commuted(function, token::comma);
    if (!appends && !prepends && !op_is_commuted(function, token::down)) return false;
    const bool is_picked = selassi_is_proxy(reg.left);
    temp_entry name{pock_share(plain_variable(is_picked ? selected_place()->target : reg.left.value))};
    if (name.empty()) return false;
    field_cell* const field = oo_cell<field_cell>(name.value);
    lent_value array(name, field ? &field->value : &name.value.as<symtab_entry>()->value);
    const auto change = [&](slot& place) {
        if (prepends) return iass_prepend(place, reg.right);
        return appends ? op_catenate_assign(place, rows) : op_drop_assign(place);
    };
    return is_picked ? change_picked(array.value, change) : change(array.value);
}

action changed_in_place() {
    if (exec.modes.result_expected) reg.result.take(reg.right);
    return action::act_none;
}

bool applies_at_once(held function) {
    return op_is_scalar_dyadic(function) || function == held::immediate(token::right_tack);
}

// The items are in the result register, and what they become goes to the frame's target.
action modify_gathered(array_shape shape, bool at_once) {
    reg.left.take(reg.result);
    reg.right.share(frame()->value);
    shape_value(shape);
    PASS_ON(at_once ? apply_operand() : apply_operand_to_each());
    return assign_answer();
}

action modify_evenly(const even_places& places) {
    iass_check_conform(places.rank, places.shape, reg.right);
    const bool at_once = applies_at_once(exec_unwrapped(reg.function.as<code_cell>()->left));
    push_frame(phase::whole);
    reg.left.share(proxy()->value);
    idx_gather(places);
    return modify_gathered({places.rank, places.shape}, at_once);
}

action start_selection() {
    even_places evenly;
    if (selected_place()->positions && selassi_lies_evenly(reg.left, evenly) && evenly.count() != 0)
        return modify_evenly(evenly);
    selassi_list_places(reg.left);
    pock_unshare(reg.left);
    temp_entry places;
    places.take(selected_place()->positions);
    selassi_require_int64(places);
    if (places.empty()) {
        if (change_in_place()) return changed_in_place();
        push_frame(phase::whole);
        reg.left.share(proxy()->value);
        reg.right.share(frame()->value);
        PASS_ON(apply_operand());
        return assign_answer();
    }
    iass_check_conform(places->rank(), places->shape(), reg.right);
    const held base = selected_place()->value, function = exec_unwrapped(reg.function.as<code_cell>()->left);
    const word size = base->is_array() ? base->item_count() : 1;
    const bool simple = !places->is_nested() && base->is_array();
    const bool at_once = applies_at_once(function);
    // Items at distinct positions can change together. Others change one after the other, such as one that comes twice
    // or lies deeper; but + may sum those that come twice at once.
    if (simple && (at_once || places->item_count() != 0) && op_modassign_positions_distinct(places.get(), size)) {
        push_frame(phase::whole);
        reg.left.share(proxy()->value);
        idx_gather(places);
        const array_shape shape(places.value);
        frame()->target.as<selassi_proxy>()->positions = places.give();
        return modify_gathered(shape, at_once);
    }
    if (simple && function == held::immediate(token::plus) && add_at_positions(places)) {
        push_frame(phase::whole);
        return assign_answer();
    }
    temp_entry values{pock_share(reg.right.value)};
    if (places->is_nested()) iass_flatten_paths(places, values);
    push_frame(phase::items);
    frame()->places = places.give();
    frame()->values = values.give();
    frame()->array = std::exchange(frame()->target.as<selassi_proxy>()->value, held{});
    return assign_selected_items(false);
}

} // namespace

bool op_is_scalar_dyadic(held function) {
    return (function.bits >= token::plus && function.bits <= token::circle) ||
           (function.bits >= token::or_ && function.bits <= token::not_equal);
}

bool op_catenate_assign(slot& array, bool rows) {
    hashed_array_upkeep upkeep(array);
    return iass_append(array, reg.right, rows) ||
           replace_hashed(upkeep, array, rows ? prim_catenate_first : prim_catenate, false);
}

bool op_drop_assign(slot& array) {
    hashed_array_upkeep upkeep(array);
    const word cells_left = iass_cells_left(array, reg.right);
    if (cells_left == 0 && !upkeep.is_hashed() && iass_drop_first(array, reg.right)) return true;
    if (cells_left == 0)
        return reg.right->is_array() && replace_hashed(upkeep, array, handler_table[token::down].dyadic, true);
    upkeep.will_shrink_to(cells_left);
    iass_chop(array, cells_left);
    return true;
}

bool exec_assigns_joined() {
    if (!si_top()->is(token::assign) || frame()->doing != phase::storing) return false;
    const held function = frame()->cell.as<code_cell>()->left;
    return function == held::immediate(token::comma) || function == held::immediate(token::table);
}

action op_modified_assign() {
    exec_leave_target();
    if (reg.left.empty()) err_signal(err::syntax, why::nameclass_changed_by_modified_assignment);
    if (exec.modes.function_expression || exec.returned)
        err_signal(err::syntax, why::cant_change_nameclass_on_assignment);
    if (reg.left->kind() == pocket_class::code_cell && reg.left.value.as<code_cell>()->left.is(pocket_class::nested))
        reg.left.share(reg.left.value.as<code_cell>()->left); // space.(a b): these are the names of that space
    if (selassi_is_proxy(reg.left)) return start_selection();
    if (reg.left->is_nested()) {
        check_strand();
        push_frame(phase::names);
        return assign_names();
    }
    if (change_in_place()) return changed_in_place();
    temp_entry current;
    fetch(reg.left.value, current);
    push_frame(phase::whole);
    reg.left.take(current);
    reg.right.share(frame()->value);
    PASS_ON(apply_operand());
    return assign_answer();
}

action op_modified_assign_resume() {
    switch (frame()->doing) {
    case phase::whole: return assign_answer();
    case phase::names: reg.result.release(); return assign_names();
    case phase::storing: return finish();
    case phase::items: return assign_selected_items(true);
    }
    err_signal(err::syntax);
}

} // namespace zalvor
