// The forms of those properties that are kept as arrays.
#pragma once

#include "memory/regs.h"

namespace zalvor {

class gui_desc;

struct array_form {
    void (*check)(gui_desc& desc, slot& value); // and makes it what is kept; an emptied slot clears the property
    held (*unset)() = pock_empty_text;          // what an object without a value answers
    void (*restore)(slot& kept) = nullptr;      // to the form that it was given in
};

// What most of them take is told at the end of array_forms.cpp.
namespace form {

extern const array_form anything, any_text, any_matrix, field_value;

// Texts.
extern const array_form one_row, text_vector, rows, row_vector, caption, shown_text, list_items, spinner_items, titles,
    format_texts, class_name, class_id, interface_names, url, rtf_text, button_words, paper_size, paper_source;
extern const array_form html, intercepted_urls;
extern const array_form named_handlers; // see bindings.h
extern const array_form directory, file, file_filters;

// Other objects, by name or by reference.
extern const array_form object, object_or_any, objects, picture, button_pictures, cursor, font, cell_fonts, cell_inputs;

// Numbers.
extern const array_form numbers, numbers_or_zero, flags, flag_matrix, counts, depths, title_depths, indexes,
    index_vector, index_matrix, cell_types, byte_pair, alignments;
extern const array_form one_colour, enclosed_colour, shape_colours, fill_colours, colour_list, line_colours,
    colour_matrix, custom_colours, calendar_colours;
extern const array_form date_time; // kept as day number, hour, minute and second; empty for no date

extern const array_form item_selection, text_selection, characters_format, paragraph_format;

} // namespace form

} // namespace zalvor
