// A name becomes a document that shows what it stands for.
#pragma once

#include "ide/documents/document.h"

namespace zalvor {

struct window_options {
    int line = 0, column = 0;
    source_kind new_kind = source_kind::function; // of a name without a value
    bool read_only = false;
    name_editing editing = name_editing::usual;
    bool is_inside_a_tool = false; // see document: it is a new one, even if the object is open already
    bool is_global = false;        // the value that the name has below suspended calls
    bool takes_focus = true;
    std::optional<thread_id> awaited_by = {}; // see document
};

// Null: it was refused, and the user has been told. A name is looked up from the current space.
document* ed_open_window(std::u32string_view name, const window_options& options = {});
document* ed_open_space(std::u32string_view name, const window_options& options = {}); // with the cursor at its header
document* ed_open_file(std::u32string_view file, const window_options& options = {});
document* ed_editor_of_call(const document& traced); // where its function is open for changes; null: nowhere

// The same text is to become something else, or to get another name. A name that leads nowhere, or that another
// document stands for, is not taken.
void ed_change_kind(document& shown, std::u32string_view name, source_kind kind);

// What the text begins with says what it becomes: a class, a namespace, an interface or a function.
void ed_follow_first_line(document& shown);
void ed_follow_definitions(document& shown); // likewise, but from all lines: it may define several things

void ed_colour_as(document& shown, code_class what);

// Other text in a document: what its object is now, or any value.
void ed_reload_window(document& shown);
void ed_load_value(document& shown, const slot& value);

} // namespace zalvor
