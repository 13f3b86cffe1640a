/*
 * Fills, sorts, measures and prunes a list of names in the workspace. A row holds a name and the
 * index of its namespace's path, not a pointer to the symbol, so work on values enters the
 * workspace, switches to the namespace and looks the name up again; rows whose name has gone are
 * passed over. Sorting and pruning first gather keys or flags by row number and rearrange the rows
 * only after the visit, because the numbers must stay valid during it.
 */
#include "ide/workspace_view/object_list.h"

#include "core/structures/move_call.h"
#include "ide/workspace_view/sorting.h"

#include "runtime/text/casemap.h"
#include "runtime/text/utf.h"
#include "spaces/symtab.h"

#include <algorithm>
#include <numeric>

namespace zalvor {

namespace {

// Runs for each row whose name still has a value. Rows of one namespace usually follow each other: it is entered once.
template <class Rows, class Visit> void each_existing(const object_list& list, const Rows& rows, Visit visit) {
    // No place has the number -1, so the first row switches in any case.
    int inside = -1;
    bool is_there = false;
    for (const int row : rows) {
        const listed_object& object = list.rows[row];
        // Places 0, 0, 1, 0 take three switches. If a path can't be entered, the result is
        // remembered and the following rows of that place are skipped without another try.
        if (object.place != inside) is_there = expl_switch_to_path(list.places[inside = object.place]);
        if (symtab_entry* const entry = is_there ? expl_existing_name(object.name) : nullptr) visit(row, entry);
    }
}

std::vector<int> all_rows(const object_list& list) {
    std::vector<int> rows(list.rows.size());
    std::iota(rows.begin(), rows.end(), 0);
    return rows;
}

// Needs one key for each row, in the order of the rows.
template <class Key> void sort_by(object_list& list, const std::vector<Key>& keys) {
    expl_arrange(list.rows, expl_order_of(keys, list.order.descending));
}

// Rows that aren't visited, because their name has gone or the visit broke off, keep the missing
// value and are sorted by it.
template <class Key, class Make> std::vector<Key> keys_of_existing(const object_list& list, Key missing, Make make) {
    std::vector<Key> keys(list.rows.size(), missing);
    expl_in_workspace(list.scope, [&] {
        each_existing(list, all_rows(list), [&](int row, symtab_entry* entry) { keys[row] = make(entry); });
    });
    return keys;
}

template <class Make> std::vector<std::u32string> texts_of_rows(const object_list& list, Make make) {
    std::vector<std::u32string> texts;
    texts.reserve(list.rows.size());
    for (const listed_object& row : list.rows) texts.push_back(expl_without_case(make(row)));
    return texts;
}

} // namespace

// Folds character by character, so that texts compare without regard to case and keep their
// length.
std::u32string expl_without_case(std::u32string text) {
    for (char32_t& c : text) c = case_fold(c);
    return text;
}

// Compares with the last path alone, which suits rows added namespace by namespace. Adding A, A,
// B, A returns 0, 0, 1, 2, so a path may be stored twice.
int object_list::add_place(std::u16string_view path) {
    if (places.empty() || places.back() != path) places.emplace_back(path);
    return int(places.size()) - 1;
}

void object_list::sort() {
    // Names, locations and messages are sorted from what the rows hold. The other columns need the
    // values, so those cases go through the workspace.
    switch (order.by) {
    case object_column::name:
        return expl_arrange(rows, expl_order_by(rows.size(), order.descending, [this](int a, int b) {
                                return expl_precedes(rows[a].name, rows[b].name);
                            }));
    case object_column::location:
        return sort_by(*this, texts_of_rows(*this, [this](const listed_object& row) {
            return utf32_from_utf16(places[row.place]);
        }));
    case object_column::message:
        return sort_by(*this, texts_of_rows(*this, [](const listed_object& row) { return row.message; }));
    case object_column::size: return sort_by(*this, keys_of_existing(*this, unknown_size, expl_value_size));
    case object_column::modified_on: return sort_by(*this, keys_of_existing(*this, std::int64_t(0), expl_saved_time));
    default:
        return sort_by(*this, keys_of_existing(*this, std::u32string(), [this](symtab_entry* entry) {
            return expl_without_case(expl_fact(entry, order.by));
        }));
    }
}

void expl_list_fill(object_list& list, std::u16string_view path, class_mask wanted) {
    list.rows.clear();
    list.places.assign(1, std::u16string(path));
    expl_in_workspace(list.scope, [&] {
        // If the path can't be entered, the list stays empty; the old rows are gone by then.
        if (!expl_switch_to_path(path)) return;
        // An alias is judged by what it stands for: class and picture come from the target, but
        // the row keeps the alias's own name, under which it will be looked up later.
        for (symtab_entry* entry = sym_next_entry(nullptr); entry; entry = sym_next_entry(entry))
            if (const symtab_entry* const meant = ns_resolve_alias(entry);
                ns_is_own_name(entry) && wanted & mask_of(meant->classified()))
                list.rows.push_back({.name = std::u16string(entry->text()), .picture = expl_object_image(meant)});
    });
    list.sort();
}

std::int64_t expl_listed_size(const object_list& list, const std::vector<int>& rows) {
    std::int64_t bytes = 0;
    const std::uint32_t error = expl_in_workspace(list.scope, [&] {
        each_existing(list, rows, [&](int, symtab_entry* entry) {
            const std::int64_t own = expl_value_size(entry);
            // One size that can't be counted makes the whole sum unknown, and later rows can't
            // undo that: 100 and 40 give 140, but 100, -1 and 40 give unknown_size. Names that
            // have gone add nothing.
            bytes = own < 0 || bytes < 0 ? unknown_size : bytes + own;
        });
    });
    return error == 0 ? bytes : unknown_size;
}

std::int64_t expl_listed_size(const object_list& list) { return expl_listed_size(list, all_rows(list)); }

std::vector<std::vector<std::u32string>> objlist_display_texts(const object_list& list, const std::vector<int>& rows) {
    // The name column is left out, so each column's text is at its number less one: message at 0,
    // type at 2, modified_by at 6.
    constexpr int columns = int(object_column::count) - 1;
    std::vector<std::vector<std::u32string>> texts(list.rows.size() ? rows.size() : 0,
                                                   std::vector<std::u32string>(columns));
    // Message and location come from the row itself and are filled in even if the name no longer
    // exists.
    for (std::size_t i = 0; i < texts.size(); ++i) {
        texts[i][int(object_column::message) - 1] = list.rows[rows[i]].message;
        texts[i][int(object_column::location) - 1] = utf32_from_utf16(list.places[list.rows[rows[i]].place]);
    }
    expl_in_workspace(list.scope, [&] {
        // The visitor is told the row's number, not its position in rows, so this index moves
        // along until they agree. It relies on visits coming in the order of rows: for 5, 2, 9
        // with 2 gone, it goes from 0 to 2 and leaves the texts at 1 blank.
        std::size_t at = 0;
        each_existing(list, rows, [&](int row, symtab_entry* entry) {
            while (rows[at] != row) ++at;
            // Holds the entry while several facts are asked of it, since finding the description
            // may allocate.
            const temp_entry keep{pock_share(held(entry))};
            for (int column = int(object_column::type); column <= columns; ++column)
                texts[at][column - 1] = expl_fact(static_cast<symtab_entry*>(keep.get()), object_column(column));
        });
    });
    return texts;
}

std::u32string objlist_tip(const object_list& list, int row) {
    constexpr date_shape in_full{.is_long = true, .has_seconds = true};
    std::u32string tip;
    expl_in_workspace(list.scope, [&] {
        each_existing(list, std::vector{row}, [&](int, symtab_entry* entry) {
            const std::int64_t saved = expl_saved_time(entry);
            // A name without a save time gets no tip, just like one that has gone.
            if (saved == 0) return;
            const std::u32string when = objlist_date_text(saved, in_full);
            tip = utf32_from_utf16(list.full_name(row)) + U"\n\nLast saved by: " + expl_saved_by(entry) + U' ' + when;
        });
    });
    return tip;
}

// Doesn't enter the workspace itself, so the caller must already be inside a view of it. It also
// doesn't switch back from the last row's namespace.
void objlist_for_each_item(const object_list& list, const std::function<void(int row, symtab_entry* entry)>& visit) {
    each_existing(list, all_rows(list), visit);
}

void objlist_drop_missing(object_list& list) {
    std::vector<char> is_there(list.rows.size());
    const std::uint32_t error = expl_in_workspace(list.scope, [&] {
        each_existing(list, all_rows(list), [&](int row, symtab_entry*) { is_there[row] = true; });
    });
    // After an error the flags may be incomplete, and rows that still exist would be dropped, so
    // the list is left as it is.
    if (error != 0) return;
    std::size_t next = 0;
    // The counter pairs flags with rows because the test runs once for each row, from first to
    // last: flags 1, 0, 1 keep the first and third.
    std::erase_if(list.rows, [&](const listed_object&) { return !is_there[next++]; });
}

} // namespace zalvor
