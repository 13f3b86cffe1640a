// The keywords that properties take. They match whatever their case; a code reads back as its first keyword.
#pragma once

#include "gui/classes/gui_choices.h"
#include "gui/classes/gui_codes.h"
#include "memory/regs.h"

#include <initializer_list>
#include <optional>
#include <string_view>

namespace zalvor {

struct gui_keyword {
    constexpr gui_keyword(std::u16string_view text, auto meaning) : name(text), code(int(meaning)) {}
    std::u16string_view name;
    int code;
};

struct keyword_list {
    std::u16string_view complaint;
    std::initializer_list<gui_keyword> words; // an empty name says what an empty value means

    std::optional<int> find(std::u16string_view name) const;
    int parse(held value) const; // DOMAIN ERROR with the complaint
    std::u16string_view name_of(int code) const;
};

extern const keyword_list gui_style_names, coord_words, align_words, justify_words, edge_style_words, translate_words,
    vertical_attach_words, horizontal_attach_words, file_mode_words, field_type_words, date_field_words, view_words,
    dockable_words, input_mode_words, tree_style_words, cell_select_words, instance_mode_words;

gui_class gui_parse_type(held value);

gui_style gui_default_style(gui_class of);
gui_style gui_parse_style(gui_class of, held value); // one of those that the class knows; empty: its default

gui_button_set gui_msgbox_buttons(held words);

std::uint16_t gui_parse_cell_select(const slot& words); // one, or several
held gui_cell_select_names(std::uint16_t code);

void gui_parse_align_list(slot& words); // one or several, into their codes
void gui_align_names(slot& codes);      // and back

} // namespace zalvor
