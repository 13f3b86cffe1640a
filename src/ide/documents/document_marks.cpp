#include "ide/documents/document_marks.h"

#include "ide/documents/declared_names.h"
#include "runtime/text/utf.h"
#include "system/names/linemarks.h"

#include <functional>

namespace zalvor {

namespace {

constexpr struct {
    std::uint8_t shown;
    std::uint32_t kept;
} pairs[] = {{line_mark::stop, code_pocket::line::stop},
             {line_mark::trace, code_pocket::line::trace},
             {line_mark::monitor, code_pocket::line::monitor}};

std::uint8_t shown_marks(std::uint32_t kept) {
    std::uint8_t marks = 0;
    for (const auto& pair : pairs) marks |= kept & pair.kept ? pair.shown : 0;
    return marks;
}

std::uint32_t kept_marks(std::uint8_t shown) {
    std::uint32_t marks = 0;
    for (const auto& pair : pairs) marks |= shown & pair.shown ? pair.kept : 0;
    return marks;
}

bool is_function(const symtab_entry* entry) {
    return entry && (entry->classified() == name_class::function || entry->classified() == name_class::op);
}

// The functions that a text defines, each with the line of its header. The object itself, or those of a script.
void each_function(const document& shown, const std::function<void(symtab_entry*, int first_line)>& visit) {
    const document_home home(shown);
    symtab_entry* const entry = sym_lookup(shown.name, insert::no);
    if (!entry) return;
    if (!is_one_of(shown.kind, script_kinds)) {
        if (is_function(entry)) visit(entry, shown.own_lines.first);
        return;
    }
    if (!ns_is_space(entry->value)) return;
    oo_switch_to_ref_space(entry->value);
    for (int line = 0; line < shown.text.lines.count(); ++line) {
        const std::u32string& text = shown.text.lines.text(line);
        if (text.find_first_of(U"∇{") == text.npos) continue;
        const std::u32string name = ed_header_name(text);
        symtab_entry* const member = name.empty() ? nullptr : sym_lookup(utf16_from_utf32(name), insert::no);
        if (is_function(member)) visit(member, line);
    }
}

void tell_marks_changed(const document& shown, int line) {
    ed_tell_faces(shown, [line](document_face& face) { face.lines_changed({line, 1}, 1); });
}

} // namespace

void ed_load_markers(document& shown) {
    each_function(shown, [&](const symtab_entry* entry, int first_line) {
        const std::vector<std::uint32_t> marks = sysfn_line_marks(entry->value);
        for (std::size_t i = 0; i < marks.size() && first_line + int(i) < shown.text.lines.count(); ++i)
            shown.text.lines.set_marks(first_line + int(i), shown_marks(marks[i]));
    });
    shown.marks_changed = false;
}

void ed_store_markers(document& shown) {
    each_function(shown, [&](symtab_entry* entry, int first_line) {
        std::vector<std::uint32_t> marks(sysfn_line_marks(entry->value).size());
        for (std::size_t i = 0; i < marks.size() && first_line + int(i) < shown.text.lines.count(); ++i)
            marks[i] = kept_marks(shown.text.lines[first_line + int(i)].marks);
        sysfn_set_line_marks(entry, marks);
    });
    shown.marks_changed = false;
}

void ed_set_line_markers(document& shown, int line, std::uint8_t marks) {
    if (line < 0 || line >= shown.text.lines.count()) return;
    shown.text.lines.set_marks(line, marks);
    shown.marks_changed = true;
    if (shown.role == window_role::trace) ed_store_markers(shown);
    tell_marks_changed(shown, line);
}

void ed_clear_markers(document& shown) {
    for (int line = 0; line < shown.text.lines.count(); ++line)
        if (shown.text.lines[line].marks != 0) ed_set_line_markers(shown, line, 0);
}

unsigned ed_localisations(const document& of) {
    const document_home home(of);
    const symtab_entry* const entry = sym_lookup(of.name, insert::no);
    unsigned found = 0;
    if (!entry || !(entry->type & symtab_entry::localised)) return 0;
    for (const si_frame* frame = si_top(); frame; frame = frame->below()) {
        if (frame->frame_class() != frame_kind::locals) continue;
        const auto names = static_cast<const local_frame*>(frame);
        const auto* const entries = reinterpret_cast<const local_entry*>(names + 1);
        for (word i = 0; i < names->entries; ++i) found += entries[i].name == held(entry);
    }
    return found;
}

bool ed_is_shadowed(const document& shown) { return ed_localisations(shown) != shown.localised; }

} // namespace zalvor
