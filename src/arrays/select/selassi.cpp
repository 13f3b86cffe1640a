/*
 * Keeps track of where a selection lies until a value is stored there. A proxy holds the target
 * name, its value, the path of picks into that value, and the positions selected at the end of
 * that path, kept as a list or as an even pattern. A name is first turned into a proxy, picks and
 * enlist then move or narrow it, and the store takes it apart and writes through path and
 * positions. A proxy without positions stands for the whole value reached so far.
 */
#include "arrays/select/selassi.h"

#include "arrays/mixed.h"
#include "arrays/select/index.h"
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
#include <cstdlib>
#include <vector>

namespace zalvor {

namespace {

using enum element_type;

selassi_proxy* proxy_in(const slot& s) { return s.value.as<selassi_proxy>(); }
bool is_even(const selassi_proxy* proxy) { return proxy->type & selassi_proxy::lies_evenly; }

// How even_places lie in the heap: these words, the shape, the steps, and the picked places.
struct kept_places {
    word first, rank, uneven_axis, turn;

    word* shape() { return &turn + 1; }
    // Rank 2 with 3 picked places takes 4 + 2 × 2 + 3 = 11 words.
    static constexpr word size(word rank, word picked) { return words_in<kept_places> + 2 * rank + picked; }
};
// Holds only while the proxy is marked as lying evenly; otherwise the same pocket is a list of
// positions.
kept_places* kept_in(const selassi_proxy* proxy) { return proxy->positions->data<kept_places>(); }

even_places places_of(const selassi_proxy* proxy) {
    kept_places* const kept = kept_in(proxy);
    word *const shape = kept->shape(), *const steps = shape + kept->rank, *const picked = steps + kept->rank;
    even_places places;
    places.first = kept->first;
    places.rank = unsigned(kept->rank);
    places.uneven_axis = unsigned(kept->uneven_axis);
    places.turn = kept->turn;
    std::copy(shape, steps, places.shape);
    std::copy(steps, picked, places.step);
    // The number of picked places is not kept: they are whatever follows the steps up to the end
    // of the pocket. Everything is copied, so the caller may drop the pocket afterwards.
    places.picked.assign(picked, proxy->positions->data<word>() + proxy->positions->item_count());
    return places;
}

// A debug setting that switches every shortcut off. Here all selections go the general road.
const bool always_lists = std::getenv("ZALVOR_RESUME") != nullptr;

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
    // Path 2 with 3 1 behind it becomes 2 3 1. Both are copied as words, so `more` must already be
    // int64.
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
    if (count == 0) { // what is taken beyond the end leads nowhere. An empty path would lead to the whole array
        // Real positions count from 1, which leaves 0 free; selassi_pick answers it with an INDEX
        // ERROR.
        constexpr std::int64_t nowhere = 0;
        const held prototype = pock_from_vector(int64, &nowhere, 1);
        made->items()[0] = prototype;
    }
    for (word i = 0; i < count; ++i) {
        temp_entry item{pock_item_at(positions, i)};
        // Path 2 turns positions 3 4 into (2 3)(2 4), while a nested entry is worked through one
        // level down and keeps its depth.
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
    // Paths 1 and 2 3 lie here as steps 1 2 3 with ends 1 3.
    std::vector<std::int64_t> steps;
    std::vector<word> ends;

    void add(const std::vector<std::int64_t>& path) {
        steps.insert(steps.end(), path.begin(), path.end());
        ends.push_back(steps.size());
    }
    // All of length 1 are positions.
    void store(slot& into) const {
        // Nothing found ends up here too, as both lengths are 0, and becomes an empty vector.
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
    // A stack of its own replaces recursion, so the depth of the data does not burden the call
    // stack. For (10 20) 30 the paths found are 1 1, 1 2 and 2; an empty array has no leaves and
    // adds none.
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
            // The step that led into this level goes with it. The root has none: what its path
            // holds came from the caller.
            if (!levels.empty()) path.pop_back();
            continue;
        }
        path.push_back(std::int64_t(++l.next));
        if (l.array->is_nested()) {
            const held item = l.array->items()[l.next - 1];
            const std::size_t depth = levels.size();
            visit(item);
            // A new level keeps the step in the path until it is done. Pushing it may have moved
            // the levels, so l must not be used after visit.
            if (levels.size() != depth) continue;
        } else {
            found.add(path);
        }
        path.pop_back();
    }
}

// The item is borrowed, so it lasts only as long as its array, and the position counts from 1.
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
    // The value is fetched and the pocket allocated before the slot gives up its name, so an error
    // on the way leaves the name in place.
    temp_entry value;
    fetch_value(place, value);
    auto proxy = static_cast<selassi_proxy*>(ws_alloc(words_in<selassi_proxy>));
    proxy->count = 1;
    proxy->type = word(pocket_class::context);
    proxy->target = place.give();
    proxy->value = value.give();
    proxy->positions = proxy->path = {};
    place.value = proxy;
}

bool selassi_lies_evenly(const slot& s, even_places& places) {
    if (!selassi_is_proxy(s)) return false;
    const selassi_proxy* const proxy = proxy_in(s);
    // Nothing selected yet means the whole array, which is an even pattern too; a value that is no
    // array has no shape to describe.
    if (proxy->positions.empty()) {
        if (always_lists || !proxy->value->is_array()) return false;
        places = even_places::all_of(proxy->value->rank(), proxy->value->shape());
        return true;
    }
    if (!is_even(proxy)) return false;
    places = places_of(proxy);
    return places.is_even();
}

void selassi_keep_even(slot& s, const even_places& places) {
    pock_unshare(s);
    pocket* const made = pock_new(int64, 1, kept_places::size(places.rank, places.picked.size()));
    made->type |= type_flag::keep_type;
    kept_places* const kept = made->data<kept_places>();
    *kept = {places.first, places.rank, places.uneven_axis, places.turn};
    word* const steps = std::copy_n(places.shape, places.rank, kept->shape());
    std::copy(places.picked.begin(), places.picked.end(), std::copy_n(places.step, places.rank, steps));
    held old = std::exchange(proxy_in(s)->positions, made);
    pock_release(old);
    // The mark has to go with the new pocket, since it decides whether the words are read as a
    // pattern or as a list.
    proxy_in(s)->type |= selassi_proxy::lies_evenly;
}

void selassi_list_places(slot& s) {
    if (!is_even(proxy_in(s))) return;
    const even_places places = places_of(proxy_in(s));
    pock_unshare(s);
    temp_entry positions;
    idx_list_places(positions, places);
    std::swap(proxy_in(s)->positions, positions.value);
    proxy_in(s)->type &= ~selassi_proxy::lies_evenly;
}

void selassi_need_positions(slot& s) {
    if (!proxy_in(s)->positions.empty()) return selassi_list_places(s);
    // From here on the whole value is written out: shape 2 3 gives the positions 1 to 6 in that
    // shape.
    const array_shape all(proxy_in(s)->value);
    temp_entry positions;
    idx_list_places(positions, even_places::all_of(all.rank, all.lengths));
    proxy_in(s)->positions = positions.give();
}

void selassi_open_proxy(temp_entry& proxy) {
    selassi_need_positions(reg.right);
    pock_unshare(reg.right);
    proxy.take(reg.right);
    // The right register now holds the list of positions, which a function can rearrange like
    // data. Until positions are put back, the proxy reads as the whole value.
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
    // Positions arrive counted from 0, while paths count from 1: position 3 behind path 2 makes 2
    // 4.
    path->data<word>()[length] = position + 1;
    std::swap(proxy_in(s)->path, path.value);
    const held item = value->is_array() ? pock_item_at(value, position) : pock_share(value.value);
    proxy_in(s)->value = item;
}

} // namespace

held selassi_shown(slot& s) {
    // A pattern's pocket holds raw words and not the shape of the selection, so it has to become a
    // list before it is shown.
    selassi_list_places(s);
    return proxy_in(s)->positions.empty() ? proxy_in(s)->value : proxy_in(s)->positions;
}

array_shape selassi_shape(const slot& s) {
    const selassi_proxy* const proxy = proxy_in(s);
    if (is_even(proxy)) return {unsigned(kept_in(proxy)->rank), kept_in(proxy)->shape()};
    return array_shape(proxy->positions.empty() ? proxy->value : proxy->positions);
}

bool selassi_is_one_item(const slot& s) {
    // An untouched name does not count as one item even if its value is a scalar; without
    // positions only a pick, which leaves a path, makes it so.
    return proxy_in(s)->positions ? selassi_shape(s).rank == 0 : !proxy_in(s)->path.empty();
}

void selassi_pick(slot& s, word position) {
    const bool evenly = is_even(proxy_in(s));
    if (evenly) position = places_of(proxy_in(s)).at(position);
    pock_unshare(s);
    temp_entry positions;
    positions.take(proxy_in(s)->positions);
    proxy_in(s)->type &= ~selassi_proxy::lies_evenly;
    if (evenly || positions.empty()) return pick_item(s, position);
    temp_entry item{pock_item_at(positions, position)};
    // A nested entry is a list that ¨ has left: it becomes the selection, and value and path stay.
    // Otherwise the entry leads into the value step by step: picking position 1 of the list 3 4
    // finds 4 and enters position 3.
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
    if (selassi_shape(reg.right).count() == 0) err_signal(err::index);
    selassi_pick(reg.right, 0);
    reg.result.take(reg.right);
}

void selassi_begin_paths(slot& proxy, held source) {
    proxy.share(source);
    // The proxy gets a pocket of its own, so dropping the path here leaves the source's path
    // alone. Later steps then count from the value reached so far.
    pock_unshare(proxy);
    pock_release(proxy_in(proxy)->path);
}

held selassi_paths(slot& proxy) {
    selassi_list_places(proxy);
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
            if (item) item = p == 0 ? held{} : item_at(item, p);
        // The walk ends with no item at an entry of a simple array or at 0, which leads nowhere.
        // The path itself is then added, so the place keeps its turn in the list.
        if (item)
            add_leaves(item, path, found);
        else
            found.add(path);
    }
}

} // namespace

bool selassi_is_simple(const slot& s) {
    const selassi_proxy* const proxy = proxy_in(s);
    return proxy->value->is_plain() && (proxy->positions.empty() || !proxy->positions->is_nested());
}

void selassi_enlist() {
    selassi_list_places(reg.right);
    temp_entry value{pock_share(proxy_in(reg.right)->value)};
    temp_entry positions{pock_share(proxy_in(reg.right)->positions)};
    path_list found;
    if (positions) {
        add_selected_leaves(value, positions, found);
    } else {
        add_leaves(value.value, {}, found);
        // A scalar as a whole gives one leaf with an empty path, which store would not take for a
        // position. It becomes position 1, so a vector of one item is selected.
        if (!value->is_array() || value->is_simple_scalar()) found.steps = {1}, found.ends = {1};
    }
    pock_unshare(reg.right);
    found.store(positions);
    std::swap(proxy_in(reg.right)->positions, positions.value);
    reg.result.take(reg.right);
}

namespace {

// Where a proxy points to.
struct destination {
    temp_entry positions, path;
    even_places places; // in place of positions
    bool lies_evenly;

    explicit destination(slot& proxy) : lies_evenly(is_even(proxy_in(proxy))) {
        if (lies_evenly) places = places_of(proxy_in(proxy));
        pock_unshare(proxy);
        positions.take(proxy_in(proxy)->positions);
        path.take(proxy_in(proxy)->path);
        selassi_require_int64(positions);
    }
    void store(slot& array, slot& value) {
        std::vector<std::int64_t> steps;
        if (path) steps = pock_ints(path);
        // A pattern leaves its words in positions, so only a proxy without any selection replaces
        // the whole item at the path.
        if (positions.empty()) return iass_store_at_path(array, steps.data(), steps.size(), value);
        iass_change_at_path(array, steps.data(), steps.size(), [&](slot& item) {
            if (lies_evenly)
                idx_store_places(item, places, value);
            else if (positions->is_nested())
                iass_store_paths(item, positions, value);
            else
                iass_store_positions(item, positions, value);
        });
    }
};

} // namespace

void selassi_require_int64(slot& positions) {
    if (positions.empty() || positions->is_nested() || positions->element() == int64) return;
    // longer_path reads its input as 64-bit words whatever the type, so other integer lists are
    // copied into int64 in the same shape.
    temp_entry made;
    pock_new_like(made, int64, positions);
    std::copy_n(pock_ints(positions).begin(), positions->item_count(), made->data<std::int64_t>());
    positions.take(made);
}

void selassi_store(slot* instead) {
    temp_entry proxy;
    proxy.take(reg.left);
    destination to(proxy);
    reg.left.share(proxy_in(proxy)->target);
    proxy.release(); // with it goes its hold on the value
    if (instead) return to.store(*instead, reg.right);

    const auto entry = reg.left.value.as<symtab_entry>();
    check_has_items(entry); // the function of f← may have erased it
    if (entry->classified() != name_class::system) {
        lent_value array(reg.left, &entry->value);
        return to.store(array.value, reg.right);
    }
    const unsigned code = entry->system_slot();
    temp_entry array{sysfn_sysvar_value(code)}, value;
    to.store(array, reg.right);
    // The assignment finds the changed array in the right register, so the value there is put
    // aside and comes back afterwards.
    value.take(reg.right);
    reg.right.take(array);
    sysfn_sysvar_assign(code);
    reg.right.take(value);
}

} // namespace zalvor
