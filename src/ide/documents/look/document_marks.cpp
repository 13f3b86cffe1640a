#include "ide/documents/look/document_marks.h"

#include "ide/documents/look/document_outline.h"
#include "system/names/linemarks.h"

#include <algorithm>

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

void marks_were_set(document& shown, line_range lines) {
    shown.marks_changed = true;
    if (shown.role == window_role::trace) ed_store_markers(shown);
    ed_tell_faces(shown, [=](document_face& face) { face.lines_changed(lines, lines.count); });
}

} // namespace

void ed_load_markers(document& shown) {
    ed_for_each_script_function(shown, [&](const symtab_entry* entry, line_range lines) {
        const std::vector<std::uint32_t> marks = sysfn_line_marks(entry->value);
        for (int i = 0; i < std::min(lines.count, int(marks.size())); ++i)
            shown.text.lines.set_marks(lines.first + i, shown_marks(marks[std::size_t(i)]));
    });
    shown.marks_changed = false;
}

void ed_store_markers(document& shown) {
    ed_for_each_script_function(shown, [&](symtab_entry* entry, line_range lines) {
        std::vector<std::uint32_t> marks(sysfn_line_marks(entry->value).size());
        for (int i = 0; i < std::min(lines.count, int(marks.size())); ++i)
            marks[std::size_t(i)] = kept_marks(shown.text.lines[lines.first + i].marks);
        sysfn_set_line_marks(entry, marks);
    });
    shown.marks_changed = false;
}

void ed_set_line_markers(document& shown, int line, std::uint8_t marks) {
    if (line < 0 || line >= shown.text.lines.count()) return;
    shown.text.lines.set_marks(line, marks);
    marks_were_set(shown, {line, 1});
}

void ed_set_markers(document& shown, std::span<const std::uint8_t> marks) {
    const int count = std::min(shown.text.lines.count(), int(marks.size()));
    line_range changed;
    for (int line = 0; line < count; ++line) {
        const std::uint8_t wanted = marks[std::size_t(line)];
        if (shown.text.lines[line].marks == wanted) continue;
        shown.text.lines.set_marks(line, wanted);
        if (changed.count == 0) changed.first = line;
        changed.count = line + 1 - changed.first;
    }
    if (changed.count != 0) marks_were_set(shown, changed);
}

void ed_clear_markers(document& shown) {
    ed_set_markers(shown, std::vector<std::uint8_t>(std::size_t(shown.text.lines.count())));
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
bool ed_call_has_ended(const document& shown) { return ed_localisations(shown) < shown.localised; }

void ed_mark_shadowed() {
    for (const auto& one : ed_windows()) {
        if (one->role != window_role::edit) continue;
        const unsigned before = one->locked;
        const bool waits = ed_is_shadowed(*one) && !ed_call_has_ended(*one); // else it may get another name
        one->locked = (before & ~view_only::is_shadowed) | (waits ? view_only::is_shadowed : 0);
        if (one->locked != before) ed_tell_faces(*one, [](document_face& face) { face.kind_changed(); });
    }
}

} // namespace zalvor
