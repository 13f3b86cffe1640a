// What )SI, )SINL and ⎕STACK tell about the execution stack.
#include "codes/err.h"
#include "core/doors/callin.h"
#include "core/functions/siwalk.h"
#include "core/threads/view.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "spaces/doors/screen_doors.h"
#include "spaces/space.h"

#include <algorithm>

namespace zalvor {

namespace {

struct described {
    unsigned entry_type;
    std::u16string_view text;
};
// text_of_frame searches this table from the top and takes the first row whose entry type matches.
// A type without a row yields empty text, so the listings leave such a frame out unless another of
// their branches knows it.
constexpr described other_frames[] = {
    {token::each, u"¨"},
    {token::open_bracket, u"["},
    {token::assign, u"←"},
    {token::jot, u"∘"},
    {token::product_dot, u"."},
    {token::commute, u"⍨"},
    {token::slash, u"/"},
    {token::slash_first, u"⌿"},
    {token::backslash, u"\\"},
    {token::backslash_first, u"⍀"},
    {token::rank_operator, u"⍤"},
    {token::over, u"⍥"},
    {token::key, u"⌸"},
    {249, u"⎕R"}, // cell_code::quad_replace, and quad_search
    {250, u"⎕S"},
    {146, u"⎕FIX"},
    {entry::destructor, u"[destructor]"},
    {entry::dq, u"⎕DQ"},
    {entry::nq, u"⎕NQ"},
    {screen_read_entry, u"⎕SR"},
    {entry::trigger, u"[trigger]"},
    {entry::thread_base, u"&"},
};

std::u16string_view text_of_caller(caller_kind kind) {
    switch (kind) {
    case caller_kind::com_event: return u"[OLE]";
    case caller_kind::dotnet: return u"[DNET]";
    case caller_kind::native_library: return u";NA";
    default: return {};
    }
}

// Defined functions and dfns get no text here, because the walkers print them from their si_level.
// A context frame shows as ⍎ only while nothing is parked in it. A call_in frame has to be a
// reentry_frame, since its kind is read through an unchecked cast.
std::u16string_view text_of_frame(const si_frame* f) { // empty: it shows as nothing
    const unsigned e = f->entry_type();
    if (f->frame_class() == frame_kind::context) {
        if (e == entry::execute && static_cast<const context_frame*>(f)->parked.empty()) return u"⍎";
        return e == entry::evaluated_input ? u"⎕" : u"";
    }
    if (f->frame_class() != frame_kind::other || is_dfn(f)) return {};
    if (e == entry::call_in) return text_of_caller(static_cast<const reentry_frame*>(f)->kind);
    for (const described& d : other_frames)
        if (d.entry_type == e) return d.text;
    return {};
}

// A function at home in #.a whose frame stands in #.b gives "[#.b] #.a."; if the frame stands in
// #.a as well, just "#.a.". The test for a dfn has to come first, because the cast below holds for
// the other level frames only.
std::u16string space_prefix(const si_level& level) {
    space_record* home = si_home_space(level.function);
    const std::u16string own = ns_full_name(home) + u'.';
    if (is_dfn(level.frame)) return own;
    space_record* called_from = static_cast<context_frame*>(level.frame)->space.as<space_record>();
    return called_from == home ? own : u"[" + ns_full_name(called_from) + u"] " + own;
}

std::u16string level_text(const si_level& level) {
    std::u16string name = si_function_name(level.function);
    const std::string line = std::to_string(level.line);
    return space_prefix(level) + (name.empty() ? u"{}" : name) + u"[" + std::u16string(line.begin(), line.end()) +
           u"]" + (level.suspended ? u"*" : u"");
}

// The names that a level localises stand in columns behind it.
void si_list_locals(si_frame* level, std::u16string& line) {
    constexpr unsigned column_width = 8;
    // The locals are looked for directly below the level's own frame; the first frame of another
    // class ends the list.
    for (si_frame* f = level->below(); f && f->frame_class() == frame_kind::locals; f = f->below()) {
        auto names = static_cast<local_frame*>(f);
        // The test sees the pointer before it is lowered, so the body reaches the first entry too,
        // and a frame without entries is passed over.
        for (local_entry* e = names->end(); e-- != names->begin();) {
            if (!e->name) continue;
            // Pads to the next multiple of eight and by at least one blank: a line of 10
            // characters grows to 16, one of 16 to 24, so two names never run together.
            line.append(column_width - line.size() % column_width, u' ').append(e->name.as<symtab_entry>()->text());
        }
    }
}

unsigned generation_of(const apl_thread* thread) {
    unsigned ancestors = 0;
    while ((thread = thread->parent)) ++ancestors;
    return ancestors;
}

std::u16string indented(unsigned steps, std::u16string_view text) {
    std::u16string line;
    while (steps-- > 0) line += u"·   ";
    return line.append(text);
}

// Of the running thread.
void si_list(std::vector<si_line>& lines, bool with_names, bool with_ancestors, std::size_t most = SIZE_MAX) {
    // The levels and the frames are walked in step: the iterator moves on only when the walk meets
    // the frame of the level it points to. Both must therefore run from the innermost outwards, or
    // the remaining levels would not be listed.
    const std::vector<si_level> levels = si_levels(most);
    auto level = levels.begin();
    const apl_thread* thread = &thr_self();
    unsigned steps = generation_of(thread);
    const auto add = [&](std::u16string_view text, held function = {}) {
        lines.push_back({indented(steps, text), function});
    };
    for (si_frame* f = si_top(); f && lines.size() < most; f = f->below()) {
        if (level != levels.end() && f == level->frame) {
            add(level_text(*level), level->function);
            if (with_names) si_list_locals(f, lines.back().text);
            ++level;
        } else if (si_is_thread_base(f)) {
            // The line of a thread base belongs to the depth of the parent: with two ancestors the
            // levels are indented by two steps and the & line by one. The lambda holds steps by
            // reference, so later lines follow. The count is unsigned, which requires that a
            // thread without a parent has no such frame.
            --steps;
            add(u"&" + utf16_digits(thread->number));
            if (!with_ancestors) return;
            thread = thread->parent;
        } else if (const std::u16string_view text = text_of_frame(f); !text.empty()) {
            add(text);
        } else if (f->is(entry::reentry)) {
            add(pock_to_u16(static_cast<reentry_frame*>(f)->label.get()));
        }
    }
}

} // namespace

std::vector<std::u16string> thr_si_display(bool with_names, apl_thread* only) {
    std::vector<apl_thread*> threads = only ? std::vector{only} : thr_all();
    // A pending thread is left out of the full list, but stays when it is the one asked for.
    if (!only) std::erase_if(threads, [](const apl_thread* t) { return t->state() == thread_state::pending; });
    // To switch to an exiting thread and back would end it.
    std::erase_if(threads, [](const apl_thread* t) { return t->state() == thread_state::exiting; });
    std::ranges::reverse(threads);
    // Descendants come before their ancestors, and the reversal above decides among equals. If
    // thr_all gives 0, 1, 2, 3, where 2 is a child of 1 and both 1 and 3 are children of 0, the
    // order becomes 2, 3, 1, 0.
    std::ranges::stable_sort(threads, std::greater(), generation_of);
    std::vector<si_line> lines;
    apl_thread& self = thr_self();
    for (apl_thread* thread : threads) {
        // si_list reads the stack of the running thread, hence the switch. The caller's thread was
        // noted before the loop, as thr_self answers differently from here on.
        thr_switch_to_thread(*thread);
        // Among all threads each list stops at its own base, since the ancestors are listed for
        // themselves; a single thread is followed into its ancestors.
        si_list(lines, with_names, only != nullptr);
    }
    thr_switch_to_thread(self);
    std::vector<std::u16string> texts;
    for (si_line& line : lines) texts.push_back(std::move(line.text));
    return texts;
}

std::vector<si_line> thr_si_lines(apl_thread& of, std::size_t most) {
    std::vector<si_line> lines;
    if (of.state() == thread_state::exiting) return lines;
    apl_thread& self = thr_self();
    thr_switch_to_thread(of);
    si_list(lines, false, true, most);
    thr_switch_to_thread(self);
    return lines;
}

std::u16string thr_innermost_line(const apl_thread& of) {
    if (of.state() == thread_state::exiting) return {};
    // One level is enough: a level has text in any case, so the walk below ends at the first one
    // at the latest. No switch is needed, as both the levels and the top frame are asked of the
    // given thread.
    const std::vector<si_level> levels = si_levels_of(of, 1);
    for (si_frame* f = thr_top(of); f; f = f->below()) {
        // Later tests overwrite earlier ones. A thread base first gets the plain & of the table
        // and then the & with the thread's number.
        std::u16string text(text_of_frame(f));
        if (!levels.empty() && f == levels.front().frame) text = level_text(levels.front());
        if (f->is(entry::reentry)) text = pock_to_u16(static_cast<reentry_frame*>(f)->label.get());
        if (si_is_thread_base(f)) text = u"&" + utf16_digits(of.number);
        if (!text.empty()) return indented(generation_of(&of) - si_is_thread_base(f), text);
    }
    return {};
}

namespace {

struct stack_row { // good until the next allocation
    held value;
    std::u16string_view mark;
    char16_t kind = u' '; // T: a defined function, D: a direct one that isn't called by itself
};

std::vector<stack_row> stack_rows() {
    std::vector<stack_row> rows;
    const std::vector<si_level> levels = si_levels();
    auto level = levels.begin();
    for (si_frame* f = si_top(); f; f = f->below()) {
        if (f->frame_class() == frame_kind::bottom) {
            rows.push_back({{}, u"*"});
        } else if (level != levels.end() && f == level->frame) {
            if (level->suspended) rows.push_back({{}, u"*"});
            const auto caller = level + 1;
            // The next level is the caller. A dfn that has called itself twice gives the kinds
            // blank, blank and D from the top down, so D marks the outermost of the run.
            const bool by_itself = caller != levels.end() && caller->function == level->function;
            if (!is_dfn(f))
                rows.push_back({level->function, u" ", u'T'});
            else
                rows.push_back({held(f), u" ", by_itself ? u' ' : u'D'});
            ++level;
        } else if (const std::u16string_view text = text_of_frame(f); !text.empty()) {
            rows.push_back({{}, text});
        }
    }
    return rows;
}

action stack_table(unsigned columns) {
    // The rows are collected twice, because they do not outlive an allocation: first only to count
    // them, then again once the table exists. The number of rows must be the same both times.
    temp_entry table{pock_new_matrix(element_type::nested, stack_rows().size(), columns)};
    const std::vector<stack_row> rows = stack_rows();
    held* item = table->items();
    // The values go into the table before the second loop allocates the marks. After that
    // row.value is no longer read; the marks are views of literals and the kinds plain characters,
    // which allocations leave alone.
    for (const stack_row& row : rows) {
        *item = row.value ? pock_share(row.value) : pock_empty_numeric();
        item += columns;
    }
    for (std::size_t i = 0; i < rows.size(); ++i) {
        const std::u16string_view mark = rows[i].mark;
        const held text = mark.size() == 1 ? pock_char(mark[0]) : pock_from_wstr(mark);
        // The items are fetched anew after the text has been made, not kept from before, as that
        // allocation may invalidate an older address.
        table->items()[columns * i + 1] = text;
        if (columns < 3) continue;
        const held kind = pock_char(rows[i].kind);
        table->items()[columns * i + 2] = kind;
    }
    reg.result.take(table);
    return action::act_none;
}

} // namespace

action si_quad_stack() { return stack_table(2); }

action si_stack_with_kinds() {
    if (reg.right.value != reg.empty_numeric) err_signal(err::domain);
    return stack_table(3);
}

} // namespace zalvor
