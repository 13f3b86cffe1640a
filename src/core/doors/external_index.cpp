/*
 * Turns brackets on foreign objects into single calls. An index is either kept as a cell of owner
 * and keys, to be read or assigned later, or worked off at once: the keys are split into
 * combinations, and a callback gets or puts one item for each. Reading and assigning step through
 * the combinations in the same order, so item i of a value belongs to call i. Owners that
 * net_takes_keys accepts go to the .NET routines instead.
 */
#include "core/doors/external_index.h"

#include "arrays/select/store.h"
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/heap/memory1.h"
#include "memory/values/acc.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "spaces/doors/foreign_doors.h"
#include "spaces/doors/net_doors.h"

#include <vector>

namespace zalvor {

namespace {

// Such a key adds no axis to the result: an elided one, a single item, or a text of whatever rank.
bool is_one_key(held key) { return !key || !key->is_array() || key->rank() == 0 || key->is_character(); }

// Every combination of the keys, the last axis fastest.
class combinations {
  public:
    // Keys of shape 2 3, a text and a vector of 4 give rank 3, shape 2 3 4 and counts_ 6 1 4,
    // which makes 24 calls.
    explicit combinations(const slot& keys) : keys_(keys), counts_(keys->item_count(), 1), at_(counts_.size()) {
        for (word axis = 0; axis < counts_.size(); ++axis) {
            const held key = keys_->items()[axis];
            if (is_one_key(key)) continue;
            if (rank + key->rank() > max_rank) err_signal(err::limit, why::rank_of_result_would_exceed_maximum);
            std::copy_n(key->shape(), key->rank(), shape + rank);
            rank += key->rank();
            counts_[axis] = key->item_count();
        }
        count = pock_shape_count(rank, shape);
    }

    // The arguments of the next call, with room for a value behind them.
    held next(word room) {
        ws_meet_interrupt();
        const word axes = counts_.size();
        temp_entry arguments{pock_new(element_type::nested, 1, axes + room)};
        // An array without items still has room for one, which must be filled too. Empty items
        // also keep the array valid if an error ends the loop below halfway.
        std::fill_n(arguments->items(), std::max<word>(axes + room, 1), held{});
        for (word axis = 0; axis < axes; ++axis) {
            temp_entry key{pock_share(keys_->items()[axis])};
            const bool whole = !key || !key->is_array() || (key->is_character() && key->rank() != 0);
            const held one = whole ? key.give() : pock_item_at(key, at_[axis]);
            arguments->items()[axis] = one;
        }
        // Counts like an odometer: an axis that reaches its end goes back to 0 and the one before
        // it steps. With counts 2 1 3, the places 0 0 2 are followed by 1 0 0.
        for (word axis = axes; axis-- != 0 && ++at_[axis] == counts_[axis];) at_[axis] = 0;
        return arguments.give();
    }

    unsigned rank = 0;
    word shape[max_rank], count = 0;

  private:
    const slot& keys_;
    std::vector<word> counts_, at_;
};

} // namespace

held idx_external_place(slot& owner, slot& keys) {
    const auto cell = exec_new_cell<external_item>(indirect::external_item);
    cell->latest = cell->free_5 = {};
    cell->owner = owner.give();
    cell->keys = keys.give();
    return cell;
}

held idx_external_item(slot& cell) {
    // Keys and owner get references of their own before the left register is emptied, since the
    // cell may go with it.
    const temp_entry keys{pock_share(cell.value.as<external_item>()->keys)};
    temp_entry owner{pock_share(cell.value.as<external_item>()->owner)}, left, result;
    left.take(reg.left); // the cell may lie there itself
    result.take(reg.result);
    // idx_index_object finds the object in the left register and leaves the item in the result
    // register, so what both held is put aside and brought back.
    reg.left.take(owner);
    if (!idx_index_object(keys)) err_signal(err::domain);
    temp_entry item;
    item.take(reg.result);
    reg.left.take(left);
    reg.result.take(result);
    return item.give();
}

action idx_fetch_external_item() {
    if (net_takes_keys(reg.right.value.as<external_item>()->owner)) return net_fetch_items();
    return give(idx_external_item(reg.right));
}

action idx_assign_external_item() {
    if (net_takes_keys(reg.left.value.as<external_item>()->owner)) return net_assign_items();
    const temp_entry keys{pock_share(reg.left.value.as<external_item>()->keys)},
        owner{pock_share(reg.left.value.as<external_item>()->owner)}, value{pock_share(reg.right.value)};
    if (!idx_assign_to_object(owner, keys, value)) err_signal(err::domain);
    return action::act_none;
}

held idx_index_external(const slot& keys, const external_get& get) {
    combinations calls(keys);
    // With single keys only, the answer is passed on as it came, not wrapped in an array.
    if (calls.rank == 0) {
        temp_entry arguments{calls.next(0)};
        return get(arguments);
    }
    if (calls.count == 0) return pock_empty_numeric();
    temp_entry found;
    pock_new_shaped(found, element_type::nested, calls.rank, calls.shape);
    // Each item holds a proper value before the first call, so the array can be released if a call
    // fails.
    for (word i = 0; i < calls.count; ++i) found->items()[i] = pock_bool_zero();
    for (word i = 0; i < calls.count; ++i) {
        temp_entry arguments{calls.next(0)}, item{get(arguments)};
        std::swap(found->items()[i], item.value);
    }
    pock_simplify(found);
    return found.give();
}

void idx_assign_external(const slot& keys, const slot& values, const external_put& put) {
    combinations calls(keys);
    const bool one_for_all = calls.rank == 0 || !values->is_array() || values->item_count() == 1;
    // Checked before the first put, so a value of the wrong shape changes nothing.
    if (!one_for_all) iass_check_conform(calls.rank, calls.shape, values);
    const word place = keys->item_count();
    for (word i = 0; i < calls.count; ++i) {
        temp_entry arguments{calls.next(1)}, from{pock_share(values.value)};
        // With single keys only, an array such as 7 8 9 is put as one value. Otherwise each call
        // gets one item: for keys 1 2, the value 7 8 gives 7 and then 8, while a lone 5 is put
        // twice.
        const bool whole = !from->is_array() || (calls.rank == 0 && from->rank() != 0);
        const held item = whole ? from.give() : pock_item_at(from, one_for_all ? 0 : i);
        arguments->items()[place] = item;
        put(arguments);
    }
}

} // namespace zalvor
