// ⎕FX: a definition as text becomes a function under its name.
#include "classes/oo_register.h"
#include "codes/err.h"
#include "codes/ide_notices.h"
#include "core/doors/dfn_compile.h"
#include "core/doors/external.h"
#include "core/doors/triggers.h"
#include "core/functions/fnattr.h"
#include "core/functions/function.h"
#include "memory/heap/memory1.h"
#include "memory/tables/pool.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "runtime/settings/session_options.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <optional>
#include <string>
#include <utility>

namespace zalvor {

namespace {

using text = std::u32string;
using text_view = std::u32string_view;

bool is_blank(char32_t c) { return c == U' ' || c == U'\t'; }
bool is_line_end(char32_t c) { return c == U'\r' || c == 0x85; }

std::size_t skip_blanks(text_view line, std::size_t from = 0) {
    while (from < line.size() && is_blank(line[from])) ++from;
    return from;
}

// The lines of a definition; `faulty` is the first one that cannot be, if any.
struct definition {
    std::vector<text> lines;
    // Counts from 0, the header. tfn_build_from_lines reports on the same scale with the same
    // definition_built, so exec_fix_function treats both kinds of fault alike.
    int faulty = definition_built;

    definition at_fault(int line) && {
        faulty = line;
        return std::move(*this);
    }
};

std::vector<text> rows_of(const pocket* matrix) {
    const text all = pock_to_u32(matrix);
    const word rows = matrix->shape()[0], columns = matrix->shape()[1];
    std::vector<text> lines;
    for (word i = 0; i < rows; ++i) lines.push_back(all.substr(i * columns, columns));
    return lines;
}

std::vector<text> items_of(const pocket* vector) {
    std::vector<text> lines;
    const held* const items = vector->items();
    for (word i = 0, n = vector->item_count(); i < n; ++i) {
        const pocket* const item = items[i].get();
        // A plain empty item of whatever type counts as an empty line. The type is tested before
        // the rank, so a numeric matrix gives a domain error.
        if (!item->is_plain() || (!item->is_character() && item->item_count() != 0)) err_signal(err::domain);
        if (item->rank() > 1) err_signal(err::rank);
        lines.push_back(item->item_count() == 0 ? text() : pock_to_u32(item));
    }
    return lines;
}

// ∇ at the start of the header promises one on a last line of its own.
definition without_dels(std::vector<text> lines) {
    definition d{std::move(lines)};
    if (d.lines.empty()) return d;
    text& header = d.lines[0];
    const std::size_t first = skip_blanks(header);
    // Without a leading ∇ the lines pass unchanged, so a ∇ further on, as in a direct function
    // that calls itself, is no fault here.
    if (first == header.size() || header[first] != U'∇') return d;
    header.erase(0, first + 1);
    for (std::size_t i = 1; i < d.lines.size(); ++i) {
        const text& line = d.lines[i];
        const std::size_t del = line.find(U'∇');
        if (del == line.npos) continue;
        // Blanks may surround the closing ∇, but no line may follow it. Of four lines, a ∇ alone
        // at index 2 is fault 2; at index 3 its line is dropped and the loop ends.
        const bool alone = skip_blanks(line) == del && skip_blanks(line, del + 1) == line.size();
        if (!alone || i + 1 < d.lines.size()) return std::move(d).at_fault(int(i));
        d.lines.pop_back();
    }
    return d;
}

// "[12]", or 0 when the line doesn't start with its number.
std::size_t number_length(text_view line, std::size_t number) {
    const std::string digits = std::to_string(number);
    const text expected = U'[' + text(digits.begin(), digits.end()) + U']';
    return line.starts_with(expected) ? expected.size() : 0;
}

// The form in which functions are displayed: ∇ header, numbered lines, ∇.
definition from_display(text_view shown) {
    constexpr std::size_t indentation = 6;
    definition d;
    std::size_t end = shown.size();
    while (end > 0 && is_blank(shown[end - 1])) --end;
    const std::size_t start = skip_blanks(shown);
    if (start >= end || shown[start] != U'∇' || shown[end - 1] != U'∇') return std::move(d).at_fault(0);
    for (--end; end > 0 && is_blank(shown[end - 1]);) --end;
    // The line end before the closing ∇ stays in `rest`, so the search below finds an end for each
    // line and remove_prefix(length + 1) can't run past the text.
    if (end <= start + 1 || !is_line_end(shown[end - 1])) return std::move(d).at_fault(0);

    text_view rest = shown.substr(start + 1, end - start - 1);
    while (!rest.empty()) {
        const std::size_t length = std::find_if(rest.begin(), rest.end(), is_line_end) - rest.begin();
        text_view line = rest.substr(0, length);
        rest.remove_prefix(length + 1);
        const std::size_t number = d.lines.size();
        const std::size_t prefix = number == 0 ? 0 : number_length(line, number);
        if (number > 0 && prefix == 0) return std::move(d).at_fault(int(number));
        line.remove_prefix(std::max(prefix, std::min(skip_blanks(line, prefix), indentation)));
        d.lines.emplace_back(line);
    }
    return d;
}

definition read_definition() {
    const pocket* const p = reg.right.get();
    if (!p->is_array()) err_signal(err::domain); // a derived function has no name
    if (p->is_nested()) {
        if (p->rank() != 1) err_signal(err::rank);
        return without_dels(items_of(p));
    }
    if (!p->is_character()) err_signal(err::domain);
    if (p->rank() == 2) return without_dels(rows_of(p));
    if (p->rank() != 1) err_signal(err::rank);
    const text all = pock_to_u32(p);
    // Line ends mark the displayed form. Without them the vector is a list of one-character lines,
    // so 'abc' gives three.
    if (std::any_of(all.begin(), all.end(), is_line_end)) return from_display(all);
    std::vector<text> lines;
    for (const char32_t c : all) lines.emplace_back(1, c);
    return without_dels(lines);
}

bool is_function(held value) { return value->kind() == pocket_class::function || is_dfn(value); }

// For a function object the left operand decides, since an operator with a right operand has a
// left one too.
bool is_operator(held function) {
    if (exec_external_function(function)) return false;
    if (is_dfn(function)) return function.as<dfn_frame>()->kind_of() != dfn_frame::function;
    return function.as<function_object>()->header_flags() & header::left_operand;
}

void answer_line(int line) { reg.result.set(pock_from_int(line + quad_io())); }

// The function in the result register takes its name in the current space. False: the name stands for something else.
bool take_name() {
    symtab_entry* entry = tfn_own_name(reg.result.value);
    if (!entry) err_signal(err::domain);
    // The share keeps the entry alive and reachable through `name` should the calls below move it,
    // so its text is read from name.value at the end and not from `entry`.
    temp_entry name{pock_share(held(ns_rebind_entry(entry)))};
    entry = name.value.as<symtab_entry>();
    switch (entry->classified()) {
    case name_class::undefined:
    case name_class::function:
    case name_class::op: break;
    default: return false;
    }
    // The old value is held until the end, because the moving of calls and the registration below
    // still need it.
    temp_entry old{std::exchange(entry->value, pock_share(reg.result.value))};
    entry->classify(is_operator(reg.result.value) ? name_class::op : name_class::function);
    // Calls need the names that they have made local. Who fixes behind these moves the calls afterwards.
    if (!si_shows_global() && old.is_pocket() && is_function(old.value) && is_function(reg.result.value))
        tfn_replace_functions(old, reg.result);
    oo_fix_register_function(name, old);
    ide_notice(notice::name_fixed);
    // This drops the function from the result register; the entry keeps it by its own share.
    reg.result.set(pock_from_wstr(std::u16string(name.value.as<symtab_entry>()->text())));
    return true;
}

} // namespace

// Makes the function belong to the current space: it gets its own copy, whose list of names is
// rebuilt with the entries of the same text there. A value that is no function is left after the
// unsharing.
void tfn_rehome(slot& function) {
    pock_unshare(function);
    const bool direct = is_dfn(function.value);
    if (!direct && function->kind() != pocket_class::function) return;
    const auto names_word = [&]() -> held& {
        return direct ? function.value.as<dfn_frame>()->names : function.value.as<function_object>()->names;
    };
    const unsigned count = names_word().as<pocket_list>()->size();
    temp_entry names{ws_alloc(3 + std::int64_t(count))};
    names->count = 1;
    names->type = names_word()->type;
    const auto list = [&] { return static_cast<pocket_list*>(names.get()); };
    // Empty items come first, as sym_lookup may allocate while the list is still half filled.
    std::fill_n(list()->begin(), count, held{});
    for (unsigned i = 0; i < count; ++i) {
        held item = (*names_word().as<pocket_list>())[i];
        // Pool nodes and system names are kept as they stand; other names are looked up by text
        // and inserted where the space lacks them.
        if (!pool_is_node(item) && item.as<symtab_entry>()->classified() != name_class::system)
            item = sym_lookup(std::u16string(item.as<symtab_entry>()->text()), insert::yes);
        (*list())[i] = pock_share(item);
    }
    std::swap(names_word(), names.value);
    if (direct) return;
    auto f = function.value.as<function_object>();
    held old_space = std::exchange(f->space, pock_share(reg.current_space.as<space_record>()->reference));
    pock_release(old_space);
    pock_release(f->locals); // made again at the next call
    pock_release(f->compiled);
}

// Replaces a nested scalar by the function or code cell in it, so the caller can test the value
// directly. Other nested scalars stay and meet the rank error in read_definition.
void tfn_disclose_representation(slot& value) {
    if (!value->is_nested() || value->rank() != 0) return;
    if (const held item = value->items()[0];
        is_function(item) || item->kind() == pocket_class::code_cell || exec_external_function(item))
        value.share(item);
}

// An external function is named at once; an existing function is rehomed and text is built, and
// both are then stamped, perhaps compiled, and named. On success the result is the name, on
// failure a line number.
action exec_fix_function() {
    std::vector<std::u32string> lines; // as they were typed
    tfn_disclose_representation(reg.right);
    if (exec_external_function(reg.right.value)) {
        reg.result.take(reg.right);
        if (!take_name()) answer_line(0);
        return action::act_none;
    }
    if (reg.right.is_pocket() && is_function(reg.right.value)) {
        reg.result.take(reg.right);
        tfn_rehome(reg.result);
    } else {
        definition d = read_definition();
        const int failed = d.faulty != definition_built ? d.faulty : tfn_build_from_lines(d.lines);
        if (failed != definition_built) {
            answer_line(failed);
            return action::act_none;
        }
        lines = std::move(d.lines);
    }
    // The stamp comes first: io_keep_layout extends an existing one, and stamping afterwards would
    // replace it with one that has no layout.
    io_stamp_function(reg.result);
    if (!cfg_options.auto_format && !lines.empty()) io_keep_layout(reg.result, lines);
    if (bc_compiles_when(bc_automatic::fixed)) dfn_compile(reg.result);
    // Read before take_name, which puts the name where the function was. A refused trigger ends
    // the condition below early, so the name keeps its former value.
    const bool is_trigger = oo_function_flags(reg.result.value) & member_flag::trigger;
    if ((is_trigger && !trig_may_be_trigger(reg.result.value)) || !take_name()) answer_line(0);
    return action::act_none;
}

action exec_fix_function_default() {
    PASS_ON(exec_fix_function());
    // An unwanted name is dropped, but the number of a faulty line stays, so a failure still
    // shows.
    if (reg.result->is_character() && !exec.modes.result_expected) reg.result.release();
    return action::act_none;
}

} // namespace zalvor
