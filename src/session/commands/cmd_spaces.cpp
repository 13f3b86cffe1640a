// )CS goes to another space, )NS makes one.
#include "codes/err.h"
#include "memory/heap/memory1.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"
#include "session/commands/command.h"
#include "session/error_output.h"
#include "session/io.h"
#include "spaces/levels.h"
#include "spaces/space.h"
#include "spaces/symtab.h"

namespace zalvor {

namespace {

std::u16string space_left = u"#"; // where )CS - goes back to

void write_line(std::u16string_view text) { io_write(std::u16string(text) + u"\n"); }

bool well_formed(const std::vector<std::u16string>& path) {
    for (const std::u16string& segment : path)
        if (ns_segment_kind(segment) == path_segment::invalid) {
            io_write(U"unacceptable char\n");
            return false;
        }
    return true;
}

// A name that is free or a variable becomes a space; functions and labels stay what they are.
bool make_segment(const std::u16string& segment) {
    if (ns_segment_kind(segment) != path_segment::name) return false;
    symtab_entry* entry = sym_lookup(segment, insert::yes);
    const name_class is = entry->classified();
    if (is != name_class::undefined && is != name_class::variable && is != name_class::property) return false;
    temp_entry space{ns_create_space(entry)};
    ns_switch_to_space(space.value);
    return true;
}

} // namespace

after_command cmd_ns(std::u32string_view text) {
    const std::u16string name = utf16_from_utf32(rt_trim_blanks(text));
    std::u16string reached = ns_full_name(ns_current_space());
    if (!name.empty()) {
        const auto path = ns_split_path(name);
        if (!well_formed(path)) return after_command::next_line;
        const space_guard back;
        for (const std::u16string& segment : path)
            if (!ns_enter_segment(segment) && !make_segment(segment)) {
                io_write(U"Name already exists\n");
                return after_command::next_line;
            }
        reached = ns_full_name(ns_current_space());
    }
    write_line(reached);
    return after_command::next_line;
}

after_command cmd_cs(std::u32string_view text) {
    std::u16string name = utf16_from_utf32(rt_trim_blanks(text));
    if (name.empty()) name = u'#';
    if (name == u"-") name = space_left;
    const auto path = ns_split_path(name);
    if (!well_formed(path)) return after_command::next_line;
    std::u16string left = ns_full_name(ns_current_space());
    temp_entry reached;
    {
        const space_guard back;
        for (const std::u16string& segment : path)
            if (!ns_enter_segment(segment)) {
                const error_output report;
                io_write(U"Namespace does not exist\n");
                return after_command::refused; // what follows is meant for that space
            }
        reached.share(reg.current_space);
    }
    ns_switch_with_previous(reached.value, {});
    space_left = std::move(left);
    write_line(ns_full_name(ns_current_space()));
    return after_command::next_line;
}

} // namespace zalvor
