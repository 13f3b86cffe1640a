#include "system/names/linemarks.h"

#include "classes/oo_core.h"
#include "codes/err.h"
#include "codes/ide_notices.h"
#include "codes/messages/general_messages.h"
#include "core/doors/bytecode.h"
#include "core/functions/function.h"
#include "core/functions/function_links.h"
#include "core/parse.h"
#include "core/quadsym.h"
#include "core/watch/monitor.h"
#include "memory/heap/memory1.h"
#include "memory/tables/pool.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "spaces/space.h"
#include "syntax/ctrl_match.h"

#include <algorithm>
#include <set>
#include <span>

namespace zalvor {

namespace {

using function_line = code_pocket::line;

marks_version version_of_marks;

void note_marks_changed() {
    ++version_of_marks.changed;
    ide_notice(notice::name_fixed);
}

// The function or operator that the right argument names.
symtab_entry* function_to_mark() {
    const std::u16string name = sysfn_text_argument();
    symtab_entry* entry = ns_lookup_dotted(name);
    if (entry) entry = ns_resolve_alias(entry);
    const name_class found = entry ? entry->classified() : name_class::undefined;
    if (found == name_class::undefined) err_signal(err::domain, why::undefined_name, name);
    if (found != name_class::function && found != name_class::op) err_signal(err::domain, why::invalid_right_argument);
    return entry;
}

held& code_of(held function) {
    return is_dfn(function) ? function.as<dfn_frame>()->code : function.as<function_object>()->code;
}

bool is_hidden(held function) {
    return is_tfn(function) && function.as<function_object>()->lock() & function_object::hidden;
}

// A direct function shares its table of names with the whole text that it stands in: only its tokens tell its own.
template <class Action> void for_names_in_braces(const dfn_frame* f, Action action) {
    const auto code = f->code.as<std::uint8_t>();
    pocket_list& names = *f->names.as<pocket_list>();
    const word closing = ctrl_closing_brace(code, unsigned(f->body)), opening = ctrl_link(code + closing);
    for (word at = closing + 1; at > opening; at -= tok_token_bytes(code + at)) {
        if (code[at] >= token::first_name) action(names[code[at] - token::first_name]);
        if (code[at] == token::extension && code[at - 3] == token::first_name)
            action(names[code[at - 2] << 8 | code[at - 1]]);
    }
}

bool takes(held function, std::uint32_t mark) {
    if (is_tfn(function)) return !is_hidden(function);
    return mark == function_line::stop && is_dfn(function) && code_of(function)->kind() == pocket_class::code;
}

std::span<function_line> lines_of(held function) { // those of its text
    const own_lines own = tfn_own_lines(function);
    return {code_of(function).as<code_pocket>()->lines() + own.first, own.last - own.first + 1};
}

std::vector<std::int32_t> marked_lines(held function, std::uint32_t mark) {
    std::vector<std::int32_t> marked;
    const std::span lines = lines_of(function);
    for (std::size_t i = 0; i < lines.size(); ++i)
        if (lines[i].bits & mark) marked.push_back(std::int32_t(i));
    return marked;
}

void put_in_place(held& where, held old, held with) {
    if (where != old) return;
    held gone = std::exchange(where, pock_share(with));
    pock_release(gone);
}

// Calls that run go on in the changed copy.
void carry_over(const slot& old_function, const slot& function, const slot& old_code) {
    const held code = code_of(function.value);
    for (si_frame* f = si_top(); f; f = f->below()) {
        if (f->frame_class() == frame_kind::context) {
            put_in_place(static_cast<context_frame*>(f)->function, old_function.value, function.value);
            put_in_place(static_cast<context_frame*>(f)->code, old_code.value, code);
        } else if (is_dfn(held(f))) {
            auto frame = static_cast<dfn_frame*>(f);
            put_in_place(frame->code, old_code.value, code);
            put_in_place(frame->caller_code, old_code.value, code);
        }
    }
    if (reg.code.value != old_code.value) return;
    const std::ptrdiff_t offset = token_pointer() - code_start();
    reg.code.share(code);
    token_pointer() = code_start() + offset;
}

// Changes a function and the marks of its lines under one name; whoever else holds it keeps it as it was.
template <class Change> void change_function(symtab_entry* entry, Change change) {
    const temp_entry name{pock_share(held(entry))};
    temp_entry old_function{pock_share(entry->value)}, old_code{pock_share(code_of(entry->value))};
    temp_entry function{pock_share(entry->value)}, code{pock_share(old_code.value)};
    pock_unshare(function);
    pock_unshare(code);
    std::swap(code_of(function.value), code.value);
    if (const function_link* const link = tfn_link_of(old_code.value); link && link->source)
        tfn_add_link(temp_entry{pock_share(code_of(function.value))}, temp_entry{pock_share(link->source)});
    if (is_dfn(function.value)) { // frames kept for the next calls hold the old code
        pock_release(function.value.as<dfn_frame>()->spare);
        function.value.as<dfn_frame>()->spares = 0;
    }
    change(function);
    carry_over(old_function, function, old_code);
    std::swap(static_cast<symtab_entry*>(name.get())->value, function.value);
}

// A class and its instances hold the same method: whoever marks its text means all of them.
void change_in_family(const slot& old_function, const slot& name) {
    const auto changed = [&] { return name.value.as<symtab_entry>(); };
    const auto is_member = [](const symtab_entry* entry) {
        const space_record* const space =
            entry->type & symtab_entry::has_owner ? ns_deref_space(entry->owner) : nullptr;
        return space && space->flags & space_flag::has_members;
    };
    if (changed()->value == old_function.value || !is_member(changed())) return;
    ws_each_block_in_use([&](pocket* block) {
        if (block->kind() != pocket_class::name) return;
        const auto entry = static_cast<symtab_entry*>(block);
        if (entry->value == old_function.value && entry->text() == changed()->text() && is_member(entry))
            put_in_place(entry->value, old_function.value, changed()->value);
    });
}

void mark_lines(slot& function, std::uint32_t mark, const std::vector<std::int64_t>& wanted) {
    bc_forget_translations();
    note_marks_changed();
    const std::span lines = lines_of(function.value);
    for (function_line& l : lines) l.bits &= ~mark;
    for (const std::int64_t i : wanted)
        if (i >= 0 && std::size_t(i) < lines.size()) lines[std::size_t(i)].bits |= mark;
    if (!is_dfn(function.value)) return;
    word& flags = function.value.as<dfn_frame>()->flags;
    flags = wanted.empty() ? flags & ~word(dfn_frame::has_stops) : flags | dfn_frame::has_stops;
}

std::vector<std::int64_t> line_numbers() {
    const std::vector<std::int64_t> lines = pock_ints(reg.left);
    const auto fits = [](std::int64_t i) { return i == std::int16_t(i); };
    if (!std::all_of(lines.begin(), lines.end(), fits)) err_signal(err::domain);
    return lines;
}

void new_counters(slot& function) {
    const word monitored = marked_lines(function.value, function_line::monitor).size();
    temp_entry counters;
    if (monitored != 0) counters.set(si_new_monitor_data(monitored));
    std::swap(function.value.as<function_object>()->monitor, counters.value);
}

// What all three functions do; the lines that carry the mark afterwards.
std::vector<std::int32_t> set_and_report(std::uint32_t mark) {
    symtab_entry* const entry = function_to_mark();
    if (!takes(entry->value, mark)) return {};
    const temp_entry name{pock_share(held(entry))};
    if (!reg.left.empty()) {
        const std::vector<std::int64_t> lines = line_numbers();
        change_function(entry, [&](slot& function) {
            mark_lines(function, mark, lines);
            if (mark == function_line::monitor) new_counters(function);
        });
    }
    return marked_lines(static_cast<const symtab_entry*>(name.get())->value, mark);
}

action set_marks(std::uint32_t mark) {
    const std::vector<std::int32_t> lines = set_and_report(mark);
    if (reg.left.empty() || exec.modes.result_expected)
        reg.result.set(pock_from_vector(element_type::int32, lines.data(), lines.size()));
    return action::act_none;
}

} // namespace

action sysfn_stop() { return set_marks(function_line::stop); }
action sysfn_trace() { return set_marks(function_line::trace); }

action sysfn_monitor() {
    if (!reg.left.empty()) return set_marks(function_line::monitor);
    constexpr word counters = 4;
    const auto data_of_function = [] { return function_to_mark()->value.as<function_object>()->monitor; };
    std::vector<std::int32_t> lines = set_and_report(function_line::monitor);
    if (!lines.empty() && data_of_function().empty()) lines.clear(); // marks go into files, counters don't
    pocket* const table = pock_new_matrix(element_type::int32, lines.size(), 1 + counters);
    reg.result.set(table);
    if (lines.empty()) return action::act_none;
    const held data = data_of_function();
    std::int32_t* to = table->data<std::int32_t>();
    for (std::size_t i = 0; i < lines.size(); ++i) {
        *to++ = lines[i];
        to = std::copy_n(data->data<std::int32_t>() + counters * i, counters, to);
    }
    return action::act_none;
}

action sysfn_lock() {
    std::int64_t code = function_object::hidden | function_object::never_suspended;
    if (!reg.left.empty()) {
        const std::vector<std::int64_t> given = pock_ints(reg.left);
        if (given.size() != 1) err_signal(err::length);
        if (given[0] < 0 || given[0] > code) err_signal(err::domain);
        code = given[0];
    }
    symtab_entry* const entry = function_to_mark();
    if (is_tfn(entry->value)) {
        code |= entry->value.as<function_object>()->lock();
        change_function(entry, [&](slot& function) {
            mark_lines(function, function_line::stop | function_line::trace | function_line::monitor, {});
            new_counters(function);
            constexpr word both = word(3) << function_object::lock_position; // bits of the lock code, stored inverted
            function->type = (function->type & ~both) | (~word(code) << function_object::lock_position & both) |
                             function_object::locked;
        });
    } else {
        code = 0;
    }
    if (exec.modes.result_expected) reg.result.set(pock_from_int(std::int32_t(code)));
    return action::act_none;
}

std::vector<std::u16string> sysfn_names_used(held function) {
    std::set<std::u16string> names;
    const auto add = [&](held item) {
        if (!pool_is_node(item)) names.emplace(ns_resolve_alias(item.as<symtab_entry>())->text());
    };
    if (is_dfn(function)) {
        for_names_in_braces(function.as<dfn_frame>(), add);
        if (const symtab_entry* own = tfn_own_name(function)) names.emplace(own->text());
    } else if (is_tfn(function) && !is_hidden(function)) {
        std::ranges::for_each(*function.as<function_object>()->names.as<pocket_list>(), add);
    }
    return {names.begin(), names.end()};
}

action sysfn_refs() {
    const held function = reg.right->is_array() ? sysfn_function_of_name(function_to_mark()->value) : reg.right.value;
    const bool derived = !function.is_pocket() || function->kind() == pocket_class::code_cell;
    std::vector<std::u16string> names;
    if (is_hidden(function)) {
        names.emplace_back(tfn_own_name(function)->text());
    } else if (is_tfn(function) || is_dfn(function)) {
        names = sysfn_names_used(function);
    } else if (!derived) {
        err_signal(err::domain);
    }
    reg.result.set(pock_text_matrix(names));
    return action::act_none;
}

std::vector<std::uint32_t> sysfn_line_marks(held function) {
    if (!takes(function, function_line::stop)) return {};
    std::vector<std::uint32_t> marks;
    for (const function_line l : lines_of(function))
        marks.push_back(l.bits & (function_line::stop | function_line::trace | function_line::monitor));
    return marks;
}

void sysfn_set_line_marks(symtab_entry* entry, const std::vector<std::uint32_t>& marks) {
    std::vector<std::uint32_t> now = sysfn_line_marks(entry->value);
    if (now.empty() || std::equal(now.begin(), now.end(), marks.begin(), marks.end())) return;
    const temp_entry name{pock_share(held(entry))}, before{pock_share(entry->value)};
    change_function(entry, [&](slot& function) {
        for (const std::uint32_t mark : {function_line::stop, function_line::trace, function_line::monitor}) {
            if (!takes(function.value, mark)) continue;
            std::vector<std::int64_t> wanted;
            for (std::size_t i = 0; i < marks.size(); ++i)
                if (marks[i] & mark) wanted.push_back(std::int64_t(i));
            mark_lines(function, mark, wanted);
        }
        if (is_tfn(function.value)) new_counters(function);
    });
    change_in_family(before, name);
}

void sysfn_reset_counts(symtab_entry* entry) {
    if (takes(entry->value, function_line::monitor)) change_function(entry, new_counters);
}

marks_version sysfn_marks_version() { return version_of_marks; }

cleared_marks sysfn_clear_stop_trace_monitor() {
    static cleared_marks cleared;
    cleared = {};
    ++version_of_marks.cleared;
    note_marks_changed();
    ws_for_each_block([](pocket* p) {
        if (is_tfn(p)) pock_release(static_cast<function_object*>(p)->monitor);
        if (is_dfn(p)) static_cast<dfn_frame*>(p)->flags &= ~word(dfn_frame::has_stops);
        if (p->kind() == pocket_class::code)
            for (function_line& l :
                 std::span(static_cast<code_pocket*>(p)->lines(), static_cast<code_pocket*>(p)->line_count())) {
                cleared.trace += (l.bits & function_line::trace) != 0;
                cleared.stop += (l.bits & function_line::stop) != 0;
                cleared.monitor += (l.bits & function_line::monitor) != 0;
                l.bits &= ~(function_line::trace | function_line::stop | function_line::monitor);
            }
        return ws_after(p, p->block_words());
    });
    return cleared;
}

} // namespace zalvor
