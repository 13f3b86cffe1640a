// A list of named objects, as explorer and finder show it: plain names, sorted as the user has chosen. What else is
// known of an object is looked up when its row shows.
#pragma once

#include "ide/workspace_view/name_facts.h"
#include "ide/workspace_view/workspace_view.h"

#include <functional>

namespace zalvor {

struct listed_object {
    std::u16string name;
    int place = 0; // in object_list::places
    int picture = 0;
    std::u32string message = {};
    bool operator==(const listed_object&) const = default;
};

struct object_order {
    object_column by = object_column::name;
    bool descending = false;
    bool operator==(const object_order&) const = default;
};

struct object_list {
    std::vector<listed_object> rows;
    std::vector<std::u16string> places; // full names of the namespaces that the rows lie in
    object_order order;
    name_scope scope = name_scope::global;

    std::u16string full_name(int row) const { return places[rows[row].place] + u'.' + rows[row].name; }
    int add_place(std::u16string_view path); // its index; a path that is the latest isn't added again

    void sort(); // the whole list, by keys that are made once
};

constexpr std::int64_t unknown_size = -1;

// All names in a namespace whose class is in the mask. An error ends the walk there.
void expl_list_fill(object_list& list, std::u16string_view path, class_mask wanted);
std::int64_t expl_listed_size(const object_list& list, const std::vector<int>& rows); // or unknown_size
std::int64_t expl_listed_size(const object_list& list);

// The texts of the columns behind the name, for some rows.
std::vector<std::vector<std::u32string>> objlist_display_texts(const object_list& list, const std::vector<int>& rows);

std::u32string objlist_tip(const object_list& list, int row); // who has changed a function, and when; else nothing

// For use within expl_in_workspace: visits each row whose object is still there.
void objlist_for_each_item(const object_list& list, const std::function<void(int row, symtab_entry* entry)>& visit);

void objlist_drop_missing(object_list& list); // rows whose objects have gone

} // namespace zalvor
