#include "arrays/select/selassi.h"

#include "arrays/mixed.h"
#include "arrays/select/store.h"
#include "core/assign.h"
#include "core/exec.h"
#include "core/parse.h"
#include "memory/heap/long_work.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <numeric>
#include <vector>

namespace zalvor {

namespace {

using enum element_type;

selassi_proxy* proxy_in(const slot& s) { return s.value.as<selassi_proxy>(); }

void check_has_items(const symtab_entry* entry) {
    switch (entry->classified()) {
    case name_class::undefined: err_value_error_name(entry);
    case name_class::variable:
    case name_class::property:
    case name_class::system: return;
    case name_class::space:
    case name_class::type_path_space: err_signal(err::domain);
    default: err_signal(err::syntax);
    }
}

// What the name in the slot stands for.
void fetch_value(const slot& place, temp_entry& value) {
    const auto entry = place.value.as<symtab_entry>();
    check_has_items(entry);
    if (entry->classified() == name_class::system)
        value.set(sysfn_sysvar_value(entry->system_slot()));
    else
        value.share(entry->value);
    exec_resolve_cell_to_change(value);
}

// The path with more steps behind it; both are vectors of int64, a single position may be a scalar.
held longer_path(const slot& path, const slot& more) {
    const word before = path.empty() ? 0 : path->item_count(), count = more->item_count();
    pocket* const made = pock_new(int64, 1, before + count);
    made->type |= type_flag::keep_type;
    if (before != 0) std::copy_n(path->data<word>(), before, made->data<word>());
    std::copy_n(more->data<word>(), count, made->data<word>() + before);
    return made;
}

// Positions in the item that the path leads to become paths in the whole array. They lie as deep as ¨ stands in the
// expression, whatever the data.
void extend_paths(const slot& path, slot& positions) {
    temp_entry made;
    pock_new_like(made, nested, positions);
    const word count = positions->item_count();
    if (count == 0) made->items()[0] = pock_empty_numeric();
    for (word i = 0; i < count; ++i) {
        temp_entry item{pock_item_at(positions, i)};
        if (item->is_nested()) {
            extend_paths(path, item);
        } else {
            selassi_require_int64(item);
            item.set(longer_path(path, item));
        }
        made->items()[i] = item.give();
    }
    positions.take(made);
}

// Paths outside the heap, one after the other.
struct path_list {
    std::vector<std::int64_t> steps;
    std::vector<word> ends;

    void add(const std::vector<std::int64_t>& path) {
        steps.insert(steps.end(), path.begin(), path.end());
        ends.push_back(steps.size());
    }
    // All of length 1 are positions.
    void store(slot& into) const {
        if (steps.size() == ends.size()) {
            pocket* const made = pock_new(int64, 1, steps.size());
            std::copy(steps.begin(), steps.end(), made->data<std::int64_t>());
            return into.set(made);
        }
        into.set(pock_new(nested, 1, ends.size()));
        for (word i = 0, start = 0; i < ends.size(); start = ends[i++]) {
            const held path = pock_from_vector(int64, steps.data() + start, ends[i] - start);
            path->type |= type_flag::keep_type;
            into->items()[i] = path;
        }
    }
};

// A path to every simple item at any depth below the one that the given path leads to.
void add_leaves(held root, std::vector<std::int64_t> path, path_list& found) {
    struct level {
        held array;
        word next;
    };
    std::vector<level> levels;
    const auto visit = [&](held item) {
        if (!item->is_array() || item->is_simple_scalar())
            found.add(path);
        else
            levels.push_back({item, 0});
    };
    visit(root);
    while (!levels.empty()) {
        ws_work_on();
        level& l = levels.back();
        if (l.next == l.array->item_count()) {
            levels.pop_back();
            if (!levels.empty()) path.pop_back();
            continue;
        }
        path.push_back(std::int64_t(++l.next));
        if (l.array->is_nested()) {
            const held item = l.array->items()[l.next - 1];
            const std::size_t depth = levels.size();
            visit(item);
            if (levels.size() != depth) continue;
        } else {
            found.add(path);
        }
        path.pop_back();
    }
}

held item_at(held array, std::int64_t position) {
    if (!array->is_array() || !array->is_nested()) return {}; // a simple item
    return array->items()[position - 1];
}

} // namespace

void selassi_take_place(slot& place) {
    if (selassi_is_proxy(place)) return;
    if (place.is(pocket_class::code_cell)) { // a name in another space
        const auto cell = place.value.as<code_cell>();
        if (cell->code == held::immediate(cell_code::in_space)) place.share(cell->left);
    }
    if (!place.is_pocket() || place->kind() != pocket_class::name) err_signal(err::syntax);
    temp_entry value;
    fetch_value(place, value);
    auto proxy = static_cast<selassi_proxy*>(ws_alloc(sizeof(selassi_proxy) / 8));
    proxy->count = 1;
    proxy->type = word(pocket_class::context);
    proxy->target = place.give();
    proxy->value = value.give();
    proxy->positions = proxy->path = {};
    place.value = proxy;
}

void selassi_need_positions(slot& s) {
    if (!proxy_in(s)->positions.empty()) return;
    temp_entry value{pock_share(proxy_in(s)->value)}, positions;
    if (value->is_array())
        pock_new_like(positions, int64, value);
    else
        positions.set(pock_new(int64, 0, 1));
    word* const items = positions->data<word>();
    std::iota(items, items + positions->item_count(), word(1));
    positions->type |= type_flag::keep_type;
    proxy_in(s)->positions = positions.give();
}

const pocket* selassi_whole_array(const slot& s) {
    const bool whole = selassi_is_proxy(s) && proxy_in(s)->positions.empty() && proxy_in(s)->value->is_array();
    return whole ? proxy_in(s)->value.get() : nullptr;
}

void selassi_select_block(const word* first, const word* shape) {
    pock_unshare(reg.right);
    const unsigned rank = proxy_in(reg.right)->value->rank(), last = rank - 1;
    temp_entry positions;
    word* out = pock_new_shaped(positions, int64, rank, shape)->data<word>();
    positions->type |= type_flag::keep_type;
    const word* const lengths = proxy_in(reg.right)->value->shape();
    word row[max_rank] = {};
    for (const word* const end = out + positions->item_count(); out != end; out += shape[last]) {
        word start = 0;
        for (unsigned axis = 0; axis < rank; ++axis) start = start * lengths[axis] + first[axis] + row[axis];
        std::iota(out, out + shape[last], start + 1);
        for (unsigned axis = last; axis-- != 0 && ++row[axis] == shape[axis];) row[axis] = 0;
    }
    proxy_in(reg.right)->positions = positions.give();
    reg.result.take(reg.right);
}

void selassi_open_proxy(temp_entry& proxy) {
    selassi_need_positions(reg.right);
    pock_unshare(reg.right);
    proxy.take(reg.right);
    reg.right.take(proxy_in(proxy)->positions);
}

namespace {

// The item becomes what the proxy stands for.
void pick_item(slot& s, word position) {
    temp_entry value, path;
    value.take(proxy_in(s)->value);
    const word length = proxy_in(s)->path.empty() ? 0 : proxy_in(s)->path->item_count();
    path.set(pock_new(int64, 1, length + 1));
    path->type |= type_flag::keep_type;
    if (length != 0) std::copy_n(proxy_in(s)->path->data<word>(), length, path->data<word>());
    path->data<word>()[length] = position + 1;
    std::swap(proxy_in(s)->path, path.value);
    const held item = value->is_array() ? pock_item_at(value, position) : pock_share(value.value);
    proxy_in(s)->value = item;
}

} // namespace

held selassi_shown(const slot& proxy) {
    return proxy_in(proxy)->positions.empty() ? proxy_in(proxy)->value : proxy_in(proxy)->positions;
}

void selassi_pick(slot& s, word position) {
    pock_unshare(s);
    temp_entry positions;
    positions.take(proxy_in(s)->positions);
    if (positions.empty()) return pick_item(s, position);
    temp_entry item{pock_item_at(positions, position)};
    if (item->is_nested()) {
        proxy_in(s)->positions = item.give();
        return;
    }
    for (const std::int64_t p : pock_ints(item)) {
        if (p == 0) err_signal(err::index);
        pick_item(s, word(p) - 1);
    }
}

void selassi_first() {
    const held shown = selassi_shown(reg.right);
    if (shown->is_array() && shown->item_count() == 0) err_signal(err::index);
    selassi_pick(reg.right, 0);
    reg.result.take(reg.right);
}

void selassi_begin_paths(slot& proxy, held source) {
    proxy.share(source);
    pock_unshare(proxy);
    pock_release(proxy_in(proxy)->path);
}

held selassi_paths(const slot& proxy) {
    temp_entry path{pock_share(proxy_in(proxy)->path)}, positions{pock_share(proxy_in(proxy)->positions)};
    if (!positions) return path ? path.give() : pock_empty_numeric();
    extend_paths(path, positions);
    return positions.give();
}

namespace {

// Paths to all leaves below what has been selected from the value. Each ¨ of the expression has made a level of lists.
void add_selected_leaves(const slot& value, const slot& positions, path_list& found) {
    for (word i = 0, n = positions->item_count(); i < n; ++i) {
        temp_entry start{pock_item_at(positions, i)};
        if (start->is_nested()) {
            add_selected_leaves(value, start, found);
            continue;
        }
        const auto path = pock_ints(start);
        held item = value.value;
        for (const std::int64_t p : path)
            if (item && p != 0) item = item_at(item, p);
        if (item)
            add_leaves(item, path, found);
        else
            found.add(path);
    }
}

} // namespace

void selassi_enlist() {
    temp_entry value{pock_share(proxy_in(reg.right)->value)};
    temp_entry positions{pock_share(proxy_in(reg.right)->positions)};
    path_list found;
    if (positions) {
        add_selected_leaves(value, positions, found);
    } else {
        add_leaves(value.value, {}, found);
        if (!value->is_array() || value->is_simple_scalar()) found.steps = {1}, found.ends = {1};
    }
    pock_unshare(reg.right);
    found.store(positions);
    std::swap(proxy_in(reg.right)->positions, positions.value);
    reg.result.take(reg.right);
}

namespace {

// Stores the value where the proxy points to in the array.
void store_in(slot& array, const slot& path_slot, slot& positions, slot& value) {
    std::vector<std::int64_t> path;
    if (path_slot) {
        temp_entry steps{pock_share(path_slot.value)};
        path = pock_ints(steps);
    }
    if (positions.empty()) return iass_store_at_path(array, path.data(), path.size(), value);
    iass_change_at_path(array, path.data(), path.size(), [&](slot& item) {
        if (positions->is_nested())
            iass_store_paths(item, positions, value);
        else
            iass_store_positions(item, positions, value);
    });
}

} // namespace

void selassi_require_int64(slot& positions) {
    if (positions.empty() || positions->is_nested() || positions->element() == int64) return;
    temp_entry made;
    pock_new_like(made, int64, positions);
    std::copy_n(pock_ints(positions).begin(), positions->item_count(), made->data<std::int64_t>());
    positions.take(made);
}

void selassi_store(slot* instead) {
    temp_entry proxy, positions, path;
    proxy.take(reg.left);
    pock_unshare(proxy);
    positions.take(proxy_in(proxy)->positions);
    path.take(proxy_in(proxy)->path);
    reg.left.share(proxy_in(proxy)->target);
    proxy.release(); // with it goes its hold on the value
    selassi_require_int64(positions);
    if (instead) return store_in(*instead, path, positions, reg.right);

    const auto entry = reg.left.value.as<symtab_entry>();
    check_has_items(entry); // the function of f← may have erased it
    if (entry->classified() != name_class::system) {
        lent_value array(reg.left, &entry->value);
        return store_in(array.value, path, positions, reg.right);
    }
    const unsigned code = entry->system_slot();
    temp_entry array{sysfn_sysvar_value(code)}, value;
    store_in(array, path, positions, reg.right);
    value.take(reg.right);
    reg.right.take(array);
    sysfn_sysvar_assign(code);
    reg.right.take(value);
}

} // namespace zalvor
