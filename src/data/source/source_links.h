// What was fixed from a file remembers it: name, encoding, line ending, checksum and time as they were then.
#pragma once

#include "classes/statements/fix_cursor.h"
#include "codes/action.h"
#include "data/text/textfile.h"
#include "spaces/levels.h"

namespace zalvor {

struct file_link : record_head {
    held name;
    held encoding; // its name
    word line_ending;
    text_checksum checksum;
    std::int64_t written; // milliseconds since 1970

    static constexpr word type_word = 0x5565, held_words = 2;
};

held src_new_link(std::u32string_view name, const text_facts& facts);           // one reference for the caller
script_lines src_read_file(std::u32string_view name, slot& link);               // the slot gets a file_link
std::u32string src_prefix_link_dir(const slot& link, std::u32string_view name); // unless it is a whole path
std::string src_full_path(std::u32string_view name);

// A link with a relative name means a file in the current folder. When a workspace has come from another folder, its
// links are made to mean the files beside it, unless the current folder has the same ones. `here_before` are the links
// that were gathered before it came: they stay as they are.
void src_gather_file_links(held_list& found);
void src_find_files_beside(const std::string& workspace, const held_list& here_before);

void src_attach_source_reference(const slot& function, const slot& script, word first_line, word line_count);
const file_link* src_link_of(held item);             // of a function or a space; null: it has none
const source_reference* src_reference_of(held item); // null: it has none; also where the text is in the workspace
held src_checksum_text(const file_link* link);       // blanks for no link
held src_line_ending(const file_link* link);         // as code points

action ibeam_list_items_of_file();
action ibeam_list_file_links();
action ibeam_list_linked_items();
action ibeam_unlink_item();
action ibeam_link_info();

} // namespace zalvor
