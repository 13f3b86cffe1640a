// Statements, fields and functions in the body of a definition.
#include "arrays/mixed.h"
#include "classes/oo_instance.h"
#include "classes/oo_lookup.h"
#include "classes/script/fix_frame.h"
#include "codes/messages/class_messages.h"
#include "core/doors/callin.h"
#include "core/errors/qem.h"
#include "core/functions/function.h"
#include "core/quadsym.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "spaces/doors/net_doors.h"
#include "spaces/shadow.h"

namespace zalvor {

namespace {

using namespace member_flag;

// In a loop of its own: no trap outside hears of an error, nothing is shown and nothing is suspended.
std::uint32_t oo_fix_execute_line(std::u32string_view code, slot* value = nullptr) {
    const temp_entry text{pock_from_u32str(code)};
    const call_options how{.result_expected = value != nullptr, .quiet = true};
    const std::uint32_t error = exec_call_from_outside(how, nullptr, &text, {held::immediate(token::execute)}, value);
    // An interrupt is signalled anew instead of returned, so it ends the whole fix. Returned as a
    // number, it would pass for an error in the script's line.
    if (err_is_interrupt(error)) err_signal(err::interrupt);
    if (error == err::ws_full) err_signal(error); // no fault of the script
    return error;
}

field_cell* oo_shared_field(const space_record* of_class, std::u16string_view name) { // null: it has no value there
    const symtab_entry* const entry = sym_defined_in(oo_class_member_table(of_class), name);
    field_cell* const field = entry ? oo_cell<field_cell>(entry->value) : nullptr;
    return field && field->flags & shared && field->value ? field : nullptr;
}

void run_or_report(fix_frame& fix, slot* value = nullptr) {
    if (const std::uint32_t error = oo_fix_execute_line(fix.code(), value))
        oo_fix_error(fix, why::error_executing_line, sysfn_error_message(error));
}

void oo_fix_field_initialiser(fix_frame& fix, const slot& field) {
    if (fix.at_end()) return oo_fix_error(fix, why::empty_field_initializer_was_encountered);
    temp_entry value;
    const bool failed = oo_fix_execute_line(fix.code(), &value) != 0 || !value;
    if (failed || !(value->is_array() || ns_is_reference(value.value)))
        return oo_fix_error(fix, why::error_initializing_field);
    pock_install(field.value.as<field_cell>()->value, value.value);
}

// Quoted braces don't count. With `to_zero` the cursor stops after the brace that closes the last open one.
int oo_fix_brace_depth(fix_cursor& at, int depth, bool to_zero = false) {
    // Quoting starts afresh on each call, while the caller carries `depth` from line to line, so a
    // block can span lines. A doubled quote flips the flag twice and changes nothing. From depth
    // 0, `{'}'}` goes to 1, skips the quoted brace and ends at 0.
    bool quoted = false;
    for (const char32_t c : at.code()) {
        ++at.column;
        quoted ^= c == U'\'';
        if (!quoted) depth += (c == U'{') - (c == U'}');
        if (to_zero && depth == 0) break;
    }
    return depth;
}

// For `  [12]` open is 2 and close is 5, so the length is 6. `[]` gives 0, since at least one
// digit must stand between the brackets.
std::size_t line_number_length(std::u32string_view line) { // of "  [12]"; 0: there is none
    const std::size_t open = line.find_first_not_of(U" \t");
    if (open == line.npos || line[open] != U'[') return 0;
    const std::size_t close = line.find_first_not_of(U"0123456789", open + 1);
    return close != line.npos && close > open + 1 && line[close] == U']' ? close + 1 : 0;
}

} // namespace

void oo_fix_blank_line_number(std::u32string& line) {
    line.replace(0, line_number_length(line), line_number_length(line), U' ');
}

namespace {

script_lines function_lines(const fix_frame& fix, std::size_t first, std::size_t end) {
    script_lines lines(fix.lines.begin() + std::ptrdiff_t(first), fix.lines.begin() + std::ptrdiff_t(end));
    std::ranges::for_each(lines, oo_fix_blank_line_number);
    return lines;
}

// The name is looked up from the current class and then from its parent. Finding a space is not
// enough: the class's own interface list must have a link that leads to that same space, so an
// interface the class does not declare gives null.
space_record* oo_find_declared_interface(std::u16string_view name) {
    const space_record* named = oo_class_of_entry(ns_lookup_dotted(name));
    if (!named) {
        const space_guard guard;
        oo_switch_to_ref_space(ns_current_space()->parent);
        named = oo_class_of_entry(ns_lookup_dotted(name));
    }
    if (!ns_current_space()->class_info) return nullptr;
    for (auto link = oo_info(ns_current_space())->interfaces.as<class_link>(); link; link = link->link.as<class_link>())
        if (ns_deref_space(link->target) == named) return ns_deref_space(link->target);
    return nullptr;
}

// A member missing from the interface's own table is looked for through net_interface_has. For one
// that is there, an implementation that is_tfn accepts must agree in syntax; any other
// implementation needs a declaration that is_tfn rejects.
bool oo_interface_has_member(const space_record* interface, std::u16string_view member, held implementation) {
    const symtab_entry* const declared = sym_defined_in(oo_class_member_table(interface), member);
    if (!declared) return net_interface_has(interface, member);
    return is_tfn(implementation) ? oo_same_syntax(declared->value, implementation) : !is_tfn(declared->value);
}

// The walk starts at the base, not at the class itself. A base whose body comes later in the
// script does not have its functions yet, so check_function cannot tell whether there is something
// to override.
bool has_unread_base(const fix_frame& fix) {
    for (const space_record* at = ns_current_space(); (at = oo_base_class(at));)
        if (fix.is_unread(at)) return true;
    return false;
}

void check_function(fix_frame& fix, std::size_t line, const slot& function, const member_statements& member) {
    const auto refuse = [&](bool fault, std::uint32_t message) {
        if (fault) oo_fix_error_at(fix, line, message);
    };
    const std::uint32_t form = function.value.as<function_object>()->header_flags();
    const word flags = member.flags;
    refuse(member.has_access && (flags & method || oo_fix_in_interface()),
           why::access_is_not_permitted_in_this_function);
    refuse(flags & is_public && form & header::left_operand, why::public_operators_are_not_permitted);
    if (flags & (constructor | destructor)) {
        refuse(form & header::result, why::this_function_cannot_return_result);
        refuse(form & header::left, why::this_function_cannot_take_left_argument);
    }
    if (flags & constructor) {
        refuse(flags & shared, why::constructor_cannot_be_shared);
        refuse(!(flags & is_public), why::constructor_cannot_be_private);
    } else if (flags & destructor) {
        refuse(form & header::right, why::this_function_cannot_take_argument);
        refuse(flags & shared, why::destructor_cannot_be_shared);
        refuse(flags & is_public, why::destructor_cannot_be_public);
    }
    const std::u16string name = si_function_name(function.value);
    // This is more than a test: when the member is found, oo_record_implements also adds the tie
    // to the class. A second call would add a second tie.
    if (flags & method) refuse(!oo_record_implements(fix, member.implemented, name), why::interface_member_not_found);
    if (flags & override && !has_unread_base(fix))
        refuse(!oo_next_overridable_base(ns_current_space(), name, function.value), why::no_method_to_override);
}

} // namespace

void oo_fix_statement_line(fix_frame& fix) {
    if (fix.depth == 0) return oo_fix_error(fix, why::assignment_outside_of_class_or_namespace);
    if (oo_fix_in_interface()) return oo_fix_error(fix, why::statement_not_permitted_in_interface);
    if (fix.kept.empty()) run_or_report(fix); // else only functions are replaced, and variables keep their values
}

void oo_fix_attribute_arguments(fix_frame& fix, const slot& attribute) {
    if (fix.at_end()) return;
    temp_entry value;
    run_or_report(fix, &value);
    // A character vector is enclosed so that it counts as one argument: `'Old'` is then one text
    // and not three letters.
    if (value && value->is_character() && value->rank() == 1) prim_enclose_in_slot(value);
    attribute.value.as<attribute_record>()->arguments = value.give();
}

// True tells the caller to leave the existing value alone. That happens for a required file,
// outside of its definitions, when the name is already in the current table. It is a warning and
// not an error.
bool oo_fix_require_conflict(fix_frame& fix, std::u16string_view name, std::size_t line) {
    if (!fix.flags.required_file || fix.depth > 0 || !sym_defined_in(reg.current_table, name)) return false;
    oo_fix_warning_at(fix, line, why::require_would_overwrite_value, name);
    return true;
}

// Makes room for a definition by erasing what the name holds. False means that the caller must not
// define it. True can also follow a reported error: the old value is then erased all the same and
// reading goes on.
bool oo_fix_check_new_name(fix_frame& fix, std::u16string_view name, std::size_t line) {
    symtab_entry* const entry = sym_defined_in(reg.current_table, name);
    if (!entry) return true;
    if (oo_fix_require_conflict(fix, name, line)) return false;
    const field_cell* const field = oo_cell<field_cell>(entry->value);
    // Nothing is defined here yet: the name comes from :Include, from another definition of the script or from a call
    // that ⎕CS has moved here, or a trigger waits for the field.
    const bool only_known = entry->type & entry_mark::included || entry->classified() == name_class::alias ||
                            (field && field->flags & (class_name | trigger));
    if (!only_known && fix.depth == 0) return true; // ⎕FX's rules hold: functions are replaced, anything else stays
    if (!only_known && entry->classified() != name_class::type_path_space)
        oo_fix_error_at(fix, line, why::name_already_has_value, name);
    entry->type &= ~word(entry_mark::all);
    sysfn_expunge_symbol(entry);
    return true;
}

void oo_fix_field_statement(fix_frame& fix) {
    const word flags = oo_normalise_access(oo_parse_keyword_bits(fix));
    std::u16string name = fix.take_type();
    // take_type gives the first word, and a second name after it makes that word the type. `Int32
    // Count←0` yields type Int32 and name Count; `Count←0` yields an empty type.
    const std::u16string type = fix.name().empty() ? u"" : std::exchange(name, fix.take(fix.name()));
    oo_fix_check_type(fix, type);
    if (!ns_is_name(name)) return oo_fix_error(fix, why::field_must_have_name);
    const symtab_entry* const before = sym_defined_in(reg.current_table, name);
    const field_cell* const watched = before ? oo_cell<field_cell>(before->value) : nullptr; // by an earlier trigger
    // The trigger is shared before the next line can erase the old cell, and is handed to the new
    // cell below.
    temp_entry trigger_name{pock_share(watched ? watched->trigger : held{})};
    oo_fix_check_new_name(fix, name, fix.line);
    const temp_entry field{pock_share(oo_fix_member_cell(name, flags)->value)};
    const held type_name = type.empty() ? held{} : pock_from_wstr(type);
    field.value.as<field_cell>()->type_name = type_name;
    field.value.as<field_cell>()->trigger = trigger_name.give();
    // A shared value of the kept class wins over the initialiser, which is then not even run. If
    // Count stands at 7 there, `:Field Shared Count←0` leaves it at 7.
    if (const space_record* const before = flags & shared ? oo_fix_kept_class(fix) : nullptr;
        before && oo_shared_field(before, name))
        pock_install(field.value.as<field_cell>()->value, oo_shared_field(before, name)->value);
    else if (fix.take(U'←'))
        oo_fix_field_initialiser(fix, field);
    else if (!fix.at_end())
        oo_fix_error(fix, why::only_initializer_after_field_name);
}

// Reads `Name←{...}` over as many lines as the braces need. It is a function only if no code
// follows the closing brace: `F←{⍵+1}` is fixed, but `X←{⍵+1}3` gives false and is left to the
// caller as a statement.
bool oo_fix_dfn_statement(fix_frame& fix) {
    const std::size_t first = fix.line;
    if (!fix.take(fix.name()).empty() && fix.take(U'←') && fix.take(U'{')) {
        for (int depth = 1; !fix.past_last_line() && (depth = oo_fix_brace_depth(fix, depth, true)) != 0;)
            fix.next_line();
        fix.skip(0);
        if (!fix.past_last_line() && fix.at_end()) {
            if (oo_fix_in_interface()) oo_fix_error_at(fix, first, why::statement_not_permitted_in_interface);
            oo_fix_function(fix, function_lines(fix, first, fix.line + 1), first, nullptr);
            return true;
        }
    }
    fix.set_line(first);
    return false;
}

// Reads a function from its opening ∇ to the closing one and leaves the cursor on that last line.
// If `other_header` is not empty, it replaces the text after the opening ∇. The result is the
// function's name, or empty if it was not fixed.
std::u16string oo_fix_del_block(fix_frame& fix, std::u32string_view other_header, word property_flags) {
    constexpr word access = is_public | is_private | instance | shared;
    const std::size_t first = fix.line;
    const std::u32string header(other_header.empty() ? fix.rest().substr(1) : other_header);
    member_statements member;
    int braces = 0;
    for (fix.next_line(); !fix.past_last_line() && (braces > 0 || fix.peek() != U'∇'); fix.next_line()) {
        fix.skip(line_number_length(fix.rest()));
        if (fix.peek() == U':' && braces <= 0) {
            const bool is_attribute = oo_fix_same_word(fix.word(), U":ATTRIBUTE");
            if (!oo_fix_function_keyword_line(fix, member)) oo_fix_error(fix, why::unrecognised_keyword_encountered);
            if (is_attribute) oo_fix_attribute_arguments(fix, member.attributes);
        } else if (!fix.at_end() && oo_fix_in_interface()) {
            oo_fix_error(fix, why::implementation_in_interface_is_not_allowed);
        }
        braces = oo_fix_brace_depth(fix, braces);
    }
    if (!fix.take(U'∇')) {
        oo_fix_error_at(fix, first, why::function_not_terminated);
        return {};
    }
    fix.expect_end();
    // An `:Access` of the accessor's own replaces that of the property, and the other property
    // flags stay. With a public property and a private accessor, is_public is dropped here and
    // is_private remains.
    member.flags |= member.has_access ? property_flags & ~access : property_flags;
    member.any |= property_flags != 0 || oo_fix_in_interface();
    script_lines lines = function_lines(fix, first, fix.line);
    lines[0] = header;
    return oo_fix_function(fix, lines, first, &member);
}

namespace {

// Interface.Member as a function's own name. While its lines are read, a name without dots stands in its place.
class dotted_name {
    std::u16string name_;

  public:
    explicit dotted_name(std::u32string* line) { // null: the function is defined by ←
        if (!line) return;
        std::u32string& header = *line;
        const auto is_part = [](char32_t c) { return c == U'.' || ns_is_name(std::u16string{u'a', char16_t(c)}); };
        // A dot after the first `;` or `⍝` is among the locals or in a comment and does not count.
        // If the header has none of these characters, both searches give npos and the next line
        // returns.
        const std::size_t dot = std::min(header.find(U'.'), header.find_first_of(U";⍝"));
        if (dot >= header.size() || header[dot] != U'.') return;
        const auto end = std::find_if_not(header.begin() + std::ptrdiff_t(dot), header.end(), is_part);
        auto first = header.begin() + std::ptrdiff_t(dot);
        while (first != header.begin() && is_part(first[-1])) --first;
        if (*first == U'.' || end[-1] == U'.') return;
        // `R←IShape.Area X` keeps IShape.Area in name_ and becomes `R←IShape∆Area X`. The length
        // is unchanged.
        name_ = utf16_from_utf32(std::u32string(first, end));
        std::replace(first, end, U'.', U'∆');
    }
    explicit operator bool() const { return !name_.empty(); }
    void give_to(const slot& function) const {
        if (name_.empty() || !is_tfn(function.value)) return;
        const temp_entry entry{pock_share(sym_lookup(name_, insert::yes))};
        tfn_rename(function.value, entry.value.as<symtab_entry>());
    }
};

} // namespace

std::u16string oo_fix_function(fix_frame& fix, const script_lines& written, std::size_t first_line,
                               const member_statements* statements) {
    script_lines lines = written;
    const dotted_name interface_member(statements ? &lines[0] : nullptr);
    const auto failed = [&]() -> std::u16string {
        oo_fix_error_at(fix, first_line, why::could_not_fix_function);
        return {};
    };
    try {
        if (tfn_build_from_lines(lines) != definition_built) return failed();
    } catch (const apl_error& error) {
        if (error.number != err::limit) throw;
        oo_fix_error_at(fix, first_line, error.message, error.text); // it is too large
        return {};
    }
    const temp_entry function{reg.result.give()};
    // The dotted name must be back before the name is read, or the checks and the table would get
    // the one with ∆.
    interface_member.give_to(function);
    const std::u16string name = si_function_name(function.value);
    if (fix.depth == 0) fix.before.note_name(name);
    if (!oo_fix_check_new_name(fix, name, first_line)) return {};
    if (statements && is_dfn(function.value)) oo_fix_error_at(fix, first_line, why::dfn_cannot_be_declared_within_dels);
    const bool has_statements = statements && is_tfn(function.value);
    if (has_statements) oo_attach_attributes(function, *statements);
    reg.right.share(function.value);
    static_cast<void>(exec_fix_function()); // runs no APL code
    // ⎕FX answers with the function's name as text; a number is the line it refused.
    if (!temp_entry { reg.result.give() } -> is_character()) return failed();
    // This waits until the function is in the table, because oo_record_implements looks its value
    // up there by name.
    if (has_statements) check_function(fix, first_line, function, *statements);
    if (interface_member && !oo_record_implements(fix, name, name))
        oo_fix_error_at(fix, first_line, why::interface_member_not_found);
    if (fix.depth == 0) fix.created.push_back(name);
    // The closing ∇ is not in `lines`, so it is added: a header and two lines between dels make 3
    // + 1 = 4.
    const word line_count = lines.size() + (statements ? 1 : 0);
    fix.source.function_fixed(function, first_line, line_count);
    for (std::size_t in = 0; in < fix.definitions.size(); ++in)
        if (fix.space(in) == ns_current_space()) fix.functions.push_back({in, name, first_line, line_count});
    return name;
}

// Splits at the last dot: `System.IDisposable.Dispose` is member Dispose of System.IDisposable.
// `name` must already be defined in the current table, as its value is compared with the
// declaration.
bool oo_record_implements(fix_frame& fix, std::u16string_view interface_member, std::u16string_view name) {
    const std::size_t dot = interface_member.rfind(u'.');
    if (dot == interface_member.npos) return false;
    const std::u16string_view member = interface_member.substr(dot + 1);
    temp_entry interface{pock_share(oo_find_declared_interface(interface_member.substr(0, dot)))};
    if (!interface) return false;
    const space_record* const declaring = interface.value.as<space_record>();
    // An interface whose body is still unread may lack members that the script gives it later, so
    // the tie is recorded without a check.
    if (!fix.is_unread(declaring) &&
        !oo_interface_has_member(declaring, member, sym_defined_in(reg.current_table, name)->value))
        return false;
    temp_entry member_text{pock_from_wstr(member)}, name_text{pock_from_wstr(name)};
    const auto tie = oo_new_record<implements_record>();
    tie->interface = interface.give();
    tie->member = member_text.give();
    tie->implementation = name_text.give();
    tie->link = std::exchange(oo_info(ns_current_space())->implements, tie);
    return true;
}

} // namespace zalvor
