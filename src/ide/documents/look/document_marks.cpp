/*
 * Carries stops, traces and monitors between a text and the functions it holds, and counts how
 * often a document's name is localised on the stack. A line's byte has two copies of its marks:
 * those shown, and those its function had when last compared. Loading merges both with the
 * function's present marks; storing writes the shown ones and reads back what was taken. Changes
 * by the user replace only the shown copy, then pass through marks_were_set. The stack count,
 * compared with the one noted in the document, decides whether a text is locked.
 */
#include "ide/documents/look/document_marks.h"

#include "ide/documents/look/document_outline.h"
#include "memory/values/pockutil.h"
#include "session/display/source_text.h"

#include <algorithm>

namespace zalvor {

namespace {

// Both conversions walk this table, so a mark added here is translated in either direction, and a
// bit that no row names is dropped.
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

void set_shown_marks(text_lines& lines, int line, std::uint8_t marks) {
    lines.set_marks(line, (marks & line_mark::shown) | (lines[line].marks & line_mark::kept));
}

// The flag has to be set before the store, because ed_store_markers resets it: in a tracer window
// it ends up false, in an editor it stays true until the marks are stored.
void marks_were_set(document& shown, line_range lines) {
    shown.marks_changed = true;
    if (shown.role == window_role::trace) ed_store_markers(shown);
    ed_tell_faces(shown, [=](document_face& face) { face.lines_changed(lines, lines.count); });
}

std::uint8_t kept_beside(std::uint8_t shown) { return shown >> line_mark::above_kept; }

// The marks of a line, once its function has those in `of_function`. Beside what the text shows, `marks` tell what the
// function had when we last looked. A mark that it has got or lost since then changes in the text, too; the others stay
// as the user has set them here.
std::uint8_t marks_after(std::uint8_t marks, std::uint8_t of_function) {
    // The shift lifts the kept bits onto the shown ones. Say the user has set a stop that isn't
    // stored yet, and the function has got a trace meanwhile: `other` is the trace alone, so the
    // stop stays from `marks`, the trace comes from `of_function`, and only the trace is kept.
    const std::uint8_t other = (marks << line_mark::above_kept ^ of_function) & line_mark::shown;
    return (marks & line_mark::shown & ~other) | (of_function & other) | kept_beside(of_function);
}

std::u32string without_blanks(std::u32string_view line) {
    std::u32string rest(line);
    std::erase(rest, U' ');
    return rest;
}

// Where the function's lines stand in its text, when that has been changed: those above the change and those below it.
class lines_in_text {
    line_range place_;
    int count_, above_ = 0, below_ = 0;

  public:
    lines_in_text(const document& shown, held function, line_range place, int count) : place_(place), count_(count) {
        if (!shown.is_changed()) {
            above_ = std::min(count, place.count);
            return;
        }
        const std::vector<std::u32string> before = disp_function_lines(function);
        count_ = int(before.size());
        const int most = std::min(count_, place.count);
        const auto is_same = [&](int was, int now) {
            return without_blanks(before[std::size_t(was)]) == without_blanks(shown.text.lines.text(place.first + now));
        };
        while (above_ < most && is_same(above_, above_)) ++above_;
        while (below_ < most - above_ && is_same(count_ - 1 - below_, place.count - 1 - below_)) ++below_;
    }

    std::optional<int> operator[](int line) const {
        if (line < above_) return place_.first + line;
        if (line >= count_ - below_) return place_.end() - (count_ - line);
        return {};
    }
};

} // namespace

void ed_load_markers(document& shown) {
    const marks_version now = sysfn_marks_version();
    text_lines& lines = shown.text.lines;
    int first = lines.count(), end = 0; // of those that change
    const auto set = [&](int line, std::uint8_t marks) {
        if (lines[line].marks == marks) return;
        lines.set_marks(line, marks);
        first = std::min(first, line);
        end = std::max(end, line + 1);
    };
    // Zero removes the kept copy as well, and with it marks that the user has set but not stored.
    // After that marks_after takes over just what the function has.
    if (shown.marks_seen.cleared != now.cleared)
        for (int line = 0; line < lines.count(); ++line) set(line, 0);
    shown.marks_seen = now;
    ed_for_each_script_function(shown, [&](const symtab_entry* entry, line_range place) {
        const std::vector<std::uint32_t> marks = sysfn_line_marks(entry->value);
        if (marks.empty()) return; // derived from others, it has no lines
        const lines_in_text in_text(shown, entry->value, place, int(marks.size()));
        // A line inside the changed part has no place in the text, so its mark is left out.
        for (int i = 0; i < int(marks.size()); ++i)
            if (const auto line = in_text[i])
                set(*line, marks_after(lines[*line].marks, shown_marks(marks[std::size_t(i)])));
    });
    if (first >= end) return;
    ed_tell_faces(shown, [=](document_face& face) { face.lines_changed({first, end - first}, end - first); });
}

void ed_store_markers(document& shown) {
    ed_for_each_script_function(shown, [&](symtab_entry* entry, line_range lines) {
        // The size is that of the function, not of the text: lines of the function beyond the
        // text's end lose their marks. Lines are paired by number alone, without the search that
        // loading does in a changed text.
        std::vector<std::uint32_t> marks(sysfn_line_marks(entry->value).size());
        for (int i = 0; i < std::min(lines.count, int(marks.size())); ++i)
            marks[std::size_t(i)] = kept_marks(shown.text.lines[lines.first + i].marks);
        const temp_entry name{pock_share(held(entry))};
        sysfn_set_line_marks(entry, marks);
        marks = sysfn_line_marks(name.value.as<symtab_entry>()->value); // not every function takes all three
        // Only the kept copy is corrected. A mark that the function refused stays visible, and the
        // next load doesn't take it for one that the function has lost.
        for (int i = 0; i < std::min(lines.count, int(marks.size())); ++i) {
            const std::uint8_t now = shown.text.lines[lines.first + i].marks & line_mark::shown;
            shown.text.lines.set_marks(lines.first + i, now | kept_beside(shown_marks(marks[std::size_t(i)])));
        }
    });
    shown.marks_changed = false;
}

void ed_set_line_markers(document& shown, int line, std::uint8_t marks) {
    if (line < 0 || line >= shown.text.lines.count()) return;
    set_shown_marks(shown.text.lines, line, marks);
    marks_were_set(shown, {line, 1});
}

void ed_set_markers(document& shown, std::span<const std::uint8_t> marks) {
    const int count = std::min(shown.text.lines.count(), int(marks.size()));
    line_range changed;
    for (int line = 0; line < count; ++line) {
        const std::uint8_t wanted = marks[std::size_t(line)];
        if ((shown.text.lines[line].marks & line_mark::shown) == wanted) continue;
        set_shown_marks(shown.text.lines, line, wanted);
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
        // The entries lie in memory directly behind the frame's header.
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
        // With a count of 1 at opening, 2 now locks the text, and 1 again unlocks it. At 0 the
        // call is over and the lock is lifted too.
        const bool waits = ed_is_shadowed(*one) && !ed_call_has_ended(*one); // else it may be fixed under another name
        one->locked = (before & ~view_only::is_shadowed) | (waits ? view_only::is_shadowed : 0);
        if (one->locked != before) ed_tell_faces(*one, [](document_face& face) { face.kind_changed(); });
    }
}

} // namespace zalvor
