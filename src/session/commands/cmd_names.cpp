// Lists of names, and )ERASE. They see the values that names have when no function is active.
#include "classes/siblings.h"
#include "core/quadsym.h"
#include "memory/heap/memory1.h"
#include "runtime/text/utf.h"
#include "session/commands/command.h"
#include "session/io.h"
#include "spaces/levels.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

namespace {

// Names start at multiples of this, counted from the indent.
constexpr std::size_t tab = 8;

// 0 for a blank text, which is below all letters, so that nothing is left out.
char32_t first_letter(std::u32string_view text) {
    const std::size_t at = text.find_first_not_of(U' ');
    return at == text.npos ? 0 : text[at];
}

bool is_class(const symtab_entry* entry) {
    const space_record* space = ns_deref_space(entry->value);
    return space && space->flags & space_record::is_class;
}

// Letters are compared by their codes, where capitals stand before small letters: with `a` (97) as
// the lowest, Zed (90) is left out. The names come in the order of the symbol table, unsorted.
after_command list_names(name_class wanted, std::u32string_view text, bool classes_only = false) {
    const char32_t lowest = first_letter(text);
    io_list_output list;
    // The list ends its last line when it goes out of scope, so there is no newline to write here.
    const global_view now;
    oo_make_all_sibling_cells();
    for (symtab_entry* entry = sym_next_entry(nullptr); entry; entry = sym_next_entry(entry)) {
        ws_meet_interrupt();
        if (ns_class_seen(entry) == wanted && entry->text()[0] >= lowest && (!classes_only || is_class(entry)))
            list.add(utf32_from_utf16(entry->text()));
    }
    return after_command::next_line;
}

} // namespace

io_list_output::io_list_output(std::size_t indent) : indent_(indent), width_(io_print_width() - indent) {
    io_end_pending_line();
}
// Writes a newline for an empty list too.
io_list_output::~io_list_output() { io_write(U"\n"); }

void io_list_output::add(std::u32string_view text) {
    // A name that is too long for a whole line is not moved again when it already starts one.
    if (column_ + text.size() > width_ && column_ != 0) {
        io_write(U"\n");
        column_ = 0;
    }
    if (column_ == 0) io_write(std::u32string(indent_, U' '));
    // Cuts a name that is wider than the line. Its full length is counted below, which puts
    // column_ beyond the width, so the next name starts a line.
    io_write(text.substr(0, width_));
    column_ += text.size();
    // From 1 to 8, so names never touch: after 3 characters the pad is 5, after 8 it is 8 and the
    // next name starts at 16.
    const std::size_t pad = tab - column_ % tab;
    if (column_ + pad <= width_) {
        io_write(std::u32string(pad, U' '));
        column_ += pad;
    } else {
        column_ = width_; // the next name starts a line
    }
}

after_command cmd_fns(std::u32string_view text) { return list_names(name_class::function, text); }
after_command cmd_ops(std::u32string_view text) { return list_names(name_class::op, text); }
after_command cmd_vars(std::u32string_view text) { return list_names(name_class::variable, text); }
after_command cmd_objects(std::u32string_view text) { return list_names(name_class::space, text); }
// Classes share the name class of other spaces, and only the flag of the space tells them apart.
after_command cmd_classes(std::u32string_view text) { return list_names(name_class::space, text, true); }
// For names that don't come from the symbol table walk. Taken by value, since they are sorted
// here.
after_command cmd_list_sorted(std::vector<std::u16string> names, std::u32string_view from_letter) {
    const char32_t lowest = first_letter(from_letter);
    std::ranges::sort(names);
    io_list_output list;
    for (const std::u16string& name : names)
        if (name[0] >= lowest) list.add(utf32_from_utf16(name));
    return after_command::next_line;
}

after_command cmd_erase(std::u32string_view text) {
    const global_view now;
    // Without a name the search gives npos and nothing is done.
    for (std::size_t from = text.find_first_not_of(U' '); from < text.size();
         from = text.find_first_not_of(U' ', from)) {
        const std::size_t to = std::min(text.find(U' ', from), text.size());
        const std::u32string_view name = text.substr(from, to - from);
        // Moved on before the name is judged, so that one which can't be erased doesn't keep the
        // others from their turn.
        from = to;
        symtab_entry* entry = ns_lookup_dotted(utf16_from_utf32(name));
        const name_class is = entry ? entry->classified() : name_class::undefined;
        // Labels are refused, and system names are reported as if they weren't there. What is
        // erased is not reported.
        if (is == name_class::label)
            io_write(U"not erased " + std::u32string(name) + U"\n");
        else if (is == name_class::undefined || is == name_class::system)
            io_write(U"not found " + std::u32string(name) + U"\n");
        else
            sysfn_erase_name(entry);
    }
    return after_command::next_line;
}

} // namespace zalvor
