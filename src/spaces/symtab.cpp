#include "spaces/symtab.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "codes/sysname.h"
#include "memory/heap/memory1.h"
#include "memory/heap/release.h"
#include "memory/heap/thresholds.h"
#include "memory/values/pockutil.h"
#include "spaces/levels.h"
#include "spaces/space.h"
#include "spaces/space_parts.h"

#include <bit>
#include <cstring>
#include <limits>
#include <string>

namespace zalvor {

namespace {

constexpr unsigned longest_search = 64;
constexpr char16_t after_all_names = u'\uFFFF';
constexpr word new_entry_type = word(pocket_class::name) | symtab_entry::wide_name | symtab_entry::has_owner;

symtab_entry* entry_at(held h) { return h.as<symtab_entry>(); }
bool is_threaded(const symtab_entry* e) { return e->type & symtab_entry::threaded; }

symtab_entry* leftmost(symtab_entry* e) {
    while (!e->left.empty()) e = entry_at(e->left);
    return e;
}

// The last entry of the subtree: its thread leads out of it.
symtab_entry* rightmost(symtab_entry* e) {
    while (!is_threaded(e)) e = entry_at(e->right);
    return e;
}

symtab_entry* first_below(symtab_entry* sentinel) { return sentinel && sentinel->left ? leftmost(sentinel) : nullptr; }
symtab_entry* successor(symtab_entry* e) { return is_threaded(e) ? entry_at(e->right) : leftmost(entry_at(e->right)); }

// References that the tree itself holds.
word tree_references(const symtab_entry* e) { return e->left.empty() ? 1 : 2; }

void set_child(symtab_entry* parent, symtab_entry* child) {
    parent->right = child;
    parent->type &= ~symtab_entry::threaded;
}
void set_thread(symtab_entry* e, symtab_entry* next) {
    e->right = next;
    e->type |= symtab_entry::threaded;
}

symtab_entry* forgotten(symtab_entry* e) {
    if (reg.last_entry == held(e)) reg.last_entry = {};
    return e;
}
void free_entry(symtab_entry* e) { ws_free(forgotten(e)); }

// Neighbours share their owner, which saves it from being asked each time whether it may go.
void release_owner(symtab_entry* e) {
    const symtab_entry* const neighbour = entry_at(e->right);
    if (neighbour && e->owner && neighbour->owner == e->owner) {
        --e->owner->count;
        e->owner = {};
    } else {
        pock_release(e->owner);
    }
}

// Takes an entry out of its tree and frees it.
void remove_entry(symtab_entry* x) {
    symtab_entry* const above = entry_at(rightmost(x)->right); // the nearest entry whose left subtree holds x
    symtab_entry* replacement = entry_at(x->left);
    if (!is_threaded(x)) {
        replacement = entry_at(x->right);
        if (!x->left.empty()) {
            symtab_entry* const next = leftmost(replacement);
            next->left = x->left;
            set_thread(rightmost(entry_at(x->left)), next);
            ++next->count;
        }
    } else if (replacement) {
        set_thread(rightmost(replacement), above);
    }

    if (entry_at(above->left) == x) {
        above->left = replacement;
        if (!replacement) --above->count;
    } else {
        symtab_entry* parent = entry_at(above->left);
        while (entry_at(parent->right) != x) parent = entry_at(parent->right);
        if (replacement)
            set_child(parent, replacement);
        else
            set_thread(parent, above);
    }
    release_owner(x);
    free_entry(x);
}

template <class Visit> void each_in_subtree(symtab_entry* top, Visit visit) {
    if (!top) return;
    const symtab_entry* const after = entry_at(rightmost(top)->right);
    for (symtab_entry* e = leftmost(top); e != after; e = successor(e)) visit(e);
}

// So many entries, which are a chain of threads from `next` on, become a balanced subtree. `next` goes on behind them.
symtab_entry* link_balanced(symtab_entry*& next, word count) {
    const auto subtree = [&](word size) {
        return size == 1 ? std::exchange(next, entry_at(next->right)) : link_balanced(next, size);
    };
    const word before = count / 2, after = count - before - 1;
    symtab_entry* const left = before != 0 ? subtree(before) : nullptr;
    symtab_entry* const root = std::exchange(next, entry_at(next->right));
    root->left = left;
    root->count += left != nullptr;
    if (after != 0) set_child(root, subtree(after));
    return root;
}

void rebalance(symtab_entry* parent, symtab_entry* top) {
    held& link = entry_at(parent->left) == top ? parent->left : parent->right;
    symtab_entry *first = leftmost(top), *const after = entry_at(rightmost(top)->right);
    word count = 0;
    for (symtab_entry* e = first; e != after; e = entry_at(e->right), ++count) {
        e->count -= !std::exchange(e->left, held{}).empty();
        set_thread(e, successor(e));
    }
    link = link_balanced(first, count);
}

// The way to the name has become too long. Only the lowest subtree on it that is too high for its size is balanced:
// names that come in order would otherwise have the whole table rebuilt again and again.
[[gnu::noinline]] void shorten_way_to(std::u16string_view name, symtab_entry* sentinel) {
    constexpr std::size_t worth_balancing = 256;
    symtab_entry* way[longest_search + 1] = {sentinel, entry_at(sentinel->left)};
    for (unsigned i = 1; i < longest_search; ++i)
        way[i + 1] = entry_at(name < way[i]->text() ? way[i]->left : way[i]->right);

    std::size_t size = 0;
    const auto count = [&](symtab_entry* top) { each_in_subtree(top, [&](symtab_entry*) { ++size; }); };
    unsigned top = longest_search;
    count(way[top]);
    while (top > 1 && (size < worth_balancing || longest_search - top <= 2u * std::bit_width(size))) {
        const symtab_entry* const parent = way[--top];
        ++size;
        if (entry_at(parent->left) != way[top + 1])
            count(entry_at(parent->left));
        else if (!is_threaded(parent))
            count(entry_at(parent->right));
    }
    rebalance(way[top - 1], way[top]);
}

struct place {
    symtab_entry* entry;
    int side;
}; // side 0: found; else where below the entry the name belongs

place search(symtab_entry* sentinel, std::u16string_view name) {
    for (;;) {
        if (sentinel->left.empty()) return {sentinel, -1};
        symtab_entry* e = entry_at(sentinel->left);
        for (unsigned step = 0; step < longest_search; ++step) {
            const int side = name.compare(e->text());
            if (side == 0) return {e, 0};
            if (side < 0 ? e->left.empty() : is_threaded(e)) return {e, side};
            e = entry_at(side < 0 ? e->left : e->right);
        }
        shorten_way_to(name, sentinel);
    }
}

symtab_entry* new_entry(std::u16string_view name) {
    const std::int64_t words = 8 + std::int64_t(2 * name.size() / 8);
    auto e = static_cast<symtab_entry*>(ws_alloc(words));
    e->count = 1;
    e->type = new_entry_type;
    e->left = e->right = e->value = e->owner = {};
    std::memcpy(e->name, name.data(), 2 * name.size());
    e->name[name.size()] = 0;
    return e;
}

symtab_entry* insert_entry(const held& table, place at, std::u16string_view name) { // the heap knows the table's word
    if (name.size() > std::size_t(std::numeric_limits<std::int32_t>::max()))
        err_signal(err::limit, why::name_is_too_long);
    const std::u16string kept(name); // the name may lie in a pocket, and the allocation moves those
    temp_entry protection(pock_share(at.entry));
    symtab_entry* const e = new_entry(kept);
    symtab_entry* const parent = entry_at(protection.give());
    --parent->count; // not by a release: it may have no other reference yet

    e->type |= entry_at(table)->type & symtab_entry::may_trigger;
    e->owner = pock_share(entry_at(table)->owner);
    if (at.side < 0) {
        set_thread(e, parent);
        ++parent->count;
        parent->left = e;
    } else {
        set_thread(e, entry_at(parent->right));
        set_child(parent, e);
    }
    return e;
}

symtab_entry* follow_aliases(symtab_entry* e) {
    while (e->classified() == name_class::alias && e->value.is_pocket()) {
        if (e->value->kind() != pocket_class::name) break;
        e = entry_at(e->value);
    }
    return e;
}

// False: more would go with it, and it is still held.
inline bool let_go_of_value(symtab_entry* e) {
    if (!e->value.is_pocket()) return true;
    if (pock_is_held_elsewhere(e->value.get())) {
        --e->value->count;
        return true;
    }
    if (!e->value->is_plain()) return false;
    pock_release(e->value);
    return true;
}

// Entries that code or frames still refer to live on alone. A value may take such references with it, so those that
// cannot go at once leave the tree first, for a chain that keeps them.
void release_entries(symtab_entry* sentinel) {
    constexpr word kept = 3; // no release asks an entry with so many references whether it may go
    const held owner = sentinel->owner;
    held first, *link = &first;
    sym_each_entry(sentinel, [&](symtab_entry* e) {
        const word others = e->count - tree_references(e);
        if (owner && e->owner == owner) --std::exchange(e->owner, held{})->count;
        if (others == 0 && !e->owner && let_go_of_value(e)) return ws_free_in_batch(forgotten(e));
        e->count = others + kept;
        e->type &= ~(symtab_entry::threaded | symtab_entry::class_bits);
        e->left = e->right = {};
        *std::exchange(link, &e->right) = e;
    });
    sentinel->left = {};
    for (symtab_entry *e = entry_at(first), *next; e; e = next) {
        next = entry_at(std::exchange(e->right, held{}));
        pock_release(e->owner);
        pock_release(e->value);
        if ((e->count -= kept) == 0) ws_free_in_batch(forgotten(e));
    }
}

// The whole table goes with its sentinel.
void release_table(symtab_entry* sentinel) {
    release_entries(sentinel);
    pock_release(sentinel->value);
    release_owner(sentinel);
    free_entry(sentinel);
}

} // namespace

symtab_entry* sym_lookup(std::u16string_view name, insert mode) {
    const place at = search(entry_at(reg.current_table), name);
    symtab_entry* e = at.entry;
    if (at.side != 0) e = mode == insert::yes ? insert_entry(reg.current_table, at, name) : nullptr;
    reg.last_entry = e;
    return e ? follow_aliases(e) : nullptr;
}

symtab_entry* sym_enter_in_table(const slot& table, std::u16string_view name) {
    const place at = search(entry_at(table.value), name);
    return at.side == 0 ? at.entry : insert_entry(table.value, at, name);
}

symtab_entry* sym_lookup_in_table(symtab_entry* sentinel, std::u16string_view name, bool force) {
    const place at = search(sentinel, name);
    if (at.side != 0) return nullptr;
    symtab_entry* const e = follow_aliases(at.entry);
    return force || (e->type & symtab_entry::is_public) ? e : nullptr;
}

// A name that lies deeper than longest_search is missed until sym_lookup has shortened the way to it.
symtab_entry* sym_find_plain(const symtab_entry* sentinel, const symtab_entry* same_name) {
    symtab_entry* e = entry_at(sentinel->left);
    for (unsigned step = 0; e && step < longest_search; ++step) {
        const char16_t *wanted = same_name->name, *here = e->name;
        for (; *wanted == *here; ++wanted, ++here)
            if (*wanted == 0) return e;
        if (*wanted > *here && is_threaded(e)) break;
        e = entry_at(*wanted < *here ? e->left : e->right);
    }
    return nullptr;
}

symtab_entry* sym_relookup_entry(symtab_entry* entry) {
    constexpr word access = symtab_entry::is_public | symtab_entry::access_flag;
    // The name found becomes public or shared as the given one is. Within a class, its own statements say that.
    const bool has_class = entry->classified() != name_class::undefined && !reg.previous_space;
    const word flags = entry->type & access;
    symtab_entry* const found = sym_lookup(entry->text(), insert::yes);
    if (has_class) found->type = (found->type & ~access) | flags;
    return found;
}

symtab_entry* sym_lookup_text(std::u16string_view name) {
    while (name.starts_with(u' ')) name.remove_prefix(1);
    while (name.ends_with(u' ')) name.remove_suffix(1);
    if (name.empty()) return nullptr;
    if (!name.starts_with(u'⎕')) return sym_lookup(name, insert::no);
    const int index = tok_sysvar_index(name.substr(1));
    const auto names = reg.system_names.as<pocket_list>();
    return index < 0 || unsigned(index) >= names->size() ? nullptr : entry_at((*names)[index]);
}

symtab_entry* sym_next_entry(symtab_entry* entry) {
    if (!entry) return first_below(entry_at(reg.current_table));
    symtab_entry* const next = successor(entry);
    return next->is_sentinel() ? nullptr : next;
}

symtab_entry* sym_first_entry(const space_record* space) { return first_below(entry_at(space->table)); }

symtab_entry* sym_new_table(ws_batch& batch, held owner) {
    const auto sentinel = batch.take<symtab_entry>(new_entry_type, sym_table_words);
    sentinel->classify(name_class::label);
    sentinel->owner = owner;
    sentinel->name[0] = after_all_names;
    return sentinel;
}

symtab_entry* sym_new_table() {
    ws_batch batch(sym_table_words);
    symtab_entry* const sentinel = sym_new_table(batch, {});
    sentinel->count = 0;
    return sentinel;
}

void sym_release_table(held& table) {
    symtab_entry* const sentinel = entry_at(table);
    if (sentinel->count != tree_references(sentinel) || sentinel->value) return pock_release(table);
    table = {};
    if (sentinel->left) release_entries(sentinel);
    --sentinel->owner->count;
    ws_free_in_batch(forgotten(sentinel));
}

sym_table_filler::~sym_table_filler() {
    if (count_ == 0) return;
    *last_link_ = table_;
    table_->owner->count += count_;
    symtab_entry* first = entry_at(table_->left);
    table_->left = link_balanced(first, count_);
    ++table_->count;
}

namespace {

// The count of an entry has fallen to what its tree may hold.
pocket* sym_release_entry(pocket* released) {
    const auto e = static_cast<symtab_entry*>(released);
    if (e->is_sentinel()) {
        if (e->left.empty()) { // detached from its table, or the sentinel of an empty one
            if (e->count == 0) {
                pock_release(e->value);
                release_owner(e);
                free_entry(e);
            }
        } else if (e->count == 1) {
            release_table(e);
        }
        return nullptr;
    }
    if (e->count != tree_references(e)) return nullptr;
    if (!e->value.empty()) {
        if (e->classified() != name_class::alias) return nullptr;
        e->classify(name_class::undefined);
        pock_release(e->value);
    }
    remove_entry(e);
    return nullptr;
}

[[maybe_unused]] const bool release_hook_installed = (sym_name_release_hook = sym_release_entry, true);

} // namespace

} // namespace zalvor
