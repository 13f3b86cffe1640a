// The lines that open definitions, and the statements that tell what else a definition needs.
#include "classes/oo_core.h"
#include "classes/oo_include.h"
#include "classes/oo_lookup.h"
#include "classes/script/fix_frame.h"
#include "classes/siblings.h"
#include "codes/messages/class_messages.h"
#include "codes/sysname.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "spaces/doors/net_doors.h"
#include "spaces/doors/object_doors.h"
#include "spaces/sysvars/quadvar.h"

#include <map>
#include <optional>

namespace zalvor {

namespace {

constexpr std::size_t none = definition_record::none;

class_info* current_info() { return oo_info(ns_current_space()); }

// The cursor stands behind the header keyword, and the place around the definition is current. A
// bad name is reported but the definition is made all the same, so that indexes and nesting stay
// right for the lines that follow. The new space is left current.
void oo_fix_declare_definition(fix_frame& fix, definition_kind kind, std::size_t outer) {
    const std::u16string name = fix.take(fix.name());
    if (name.empty() && fix.flags.collect) {
        oo_fix_error(fix, why::unnamed_namespace_among_several_objects);
        fix.met_unnamed = true;
    }
    if (name.empty() && outer != none) oo_fix_error(fix, why::nested_class_cannot_be_unnamed);
    const bool in_class = outer != none && fix.definitions[outer].kind == definition_kind::a_class;
    const temp_entry made{ns_create_space(nullptr)};
    oo_give_class_info(made);
    fix.spaces.push_shared(made.value);
    fix.definitions.push_back({fix.line, name, kind, outer});
    ns_switch_to_space(made.value);
    // The values of definition_kind are the space flags themselves. A namespace is 0 and so sets
    // none.
    ns_current_space()->flags |= word(kind);
    if (outer != none) ns_current_space()->flags |= space_flag::nested_definition;
    // A class directly inside a class starts out private, until an :ACCESS PUBLIC below its header
    // clears the flag. Interfaces and namespaces inside a class do not get it.
    if (in_class && kind == definition_kind::a_class) ns_current_space()->flags |= space_flag::private_class;
    if (!name.empty()) {
        const held own_name = pock_share(sym_lookup(name, insert::yes));
        ns_current_space()->own_name = own_name;
    }
    if (kind != definition_kind::name_space) temp_entry{oo_add_class_level(made, made, reg.space_variables)};
}

// The cursor is on the definition's last line.
void oo_fix_predeclare_end(fix_frame& fix, std::size_t index) {
    const auto source = oo_new_record<source_reference>();
    source->script = pock_share(fix.source.record.value);
    if (const definition_record& record = fix.definitions[index]; record.outer != none || fix.flags.collect) {
        source->first_line = record.first_line;
        source->line_count = fix.line - record.first_line + 1;
    }
    oo_info(fix.space(index))->source = source;
}

void introduce_siblings(fix_frame& fix) {
    // The outermost definitions form a group of their own under the key none. Unnamed ones are
    // left out, as nothing could refer to them.
    std::map<std::size_t, std::vector<std::size_t>> beside; // by the definition around them
    for (std::size_t d = 0; d < fix.definitions.size(); ++d)
        if (!fix.definitions[d].name.empty()) beside[fix.definitions[d].outer].push_back(d);
    for (const auto& [outer, siblings] : beside) {
        if (siblings.size() == 1) continue;
        held_list spaces;
        std::vector<std::u16string> names;
        for (const std::size_t d : siblings) {
            spaces.push_shared(fix.spaces[d]);
            names.push_back(fix.definitions[d].name);
        }
        oo_introduce_siblings(spaces, names);
    }
}

// Makes the names by which definitions know each other. Of namesakes a definition knows the first in this order: those
// that it contains, those beside it, then (only a class) itself and those around it, and last those deeper inside.
void oo_fix_link_definition_names(fix_frame& fix) {
    const std::vector<definition_record>& all = fix.definitions;
    // Gives the space of one definition a cell with the name of another. The order of the loops
    // below is the order of precedence, so they cannot be swapped freely.
    const auto link = [&](std::size_t in, std::size_t to) {
        oo_switch_to_ref_space(fix.spaces[in]);
        oo_make_definition_cell(all[to].name, fix.spaces[to]);
    };
    for (std::size_t d = 0; d < all.size(); ++d)
        if (all[d].outer != none) link(all[d].outer, d);
    introduce_siblings(fix);
    // Starts at d itself, so that a class knows its own name before the names of those around it.
    for (std::size_t d = 0; d < all.size(); ++d)
        if (all[d].kind == definition_kind::a_class)
            for (std::size_t around = d; around != none; around = all[around].outer) link(d, around);
    // Climbs from each nested definition to the outermost one. With C in B in A, C is linked into
    // B, where the first loop has put it already, and then into A, which is the new link.
    for (std::size_t d = 0; d < all.size(); ++d)
        for (std::size_t around = all[d].outer; around != none; around = all[around].outer) link(around, d);
}

// Looks from the current space, so the definition concerned must be current. The pointer comes
// without a reference: share it before doing anything that could release the space.
space_record* oo_fix_lookup_base(std::u16string_view name) {
    return oo_resolve_base_name(temp_entry{pock_share(reg.current_space)}, name);
}

held base_or_interface(std::u16string_view name) { // one reference; ours come before .NET's
    space_record* const known = oo_fix_lookup_base(name);
    // A space that only stands for part of a .NET name, and is no class or interface, does not
    // count as found. The whole name is then looked up in .NET.
    const bool is_mere_type =
        known && known->flags & space_record::type_path && !(known->flags & space_flag::class_or_interface);
    if (known && !is_mere_type) return pock_share(known);
    return name.empty() ? held{} : net_base_class(name);
}

// With `:Class A: #.tools.Base` in a script, the functions of all its classes know that class as Base.
void oo_fix_publish_base_name(fix_frame& fix, const slot& space) {
    if (!ns_deref_space(space.value)->own_name) return;
    const std::u16string name = ns_own_name(ns_deref_space(space.value));
    // The loop below switches spaces, and the caller still needs the class whose header it is
    // reading.
    const space_guard guard;
    std::size_t own = 0;
    while (own < fix.definitions.size() && held(fix.space(own)) != held(ns_deref_space(space.value))) ++own;
    // If the base is not from this script, own has run to the end of the list and nothing counts
    // as a sibling. Otherwise the base itself and those beside it are passed over, since
    // introduce_siblings has dealt with them.
    const auto is_sibling = [&](std::size_t d) {
        return own < fix.definitions.size() && fix.definitions[d].outer == fix.definitions[own].outer;
    };
    for (std::size_t d = 0; d < fix.definitions.size(); ++d) {
        if (fix.definitions[d].kind == definition_kind::name_space || is_sibling(d)) continue;
        oo_switch_to_ref_space(fix.spaces[d]);
        oo_make_definition_cell(name, space.value);
    }
}

void declare_interface(fix_frame& fix, const slot& interface) {
    const temp_entry info{pock_share(current_info())};
    oo_push_link(info, &current_info()->interfaces, interface.value);
    oo_fix_publish_base_name(fix, interface);
}

void take_gui_base(fix_frame& fix) { // behind its first quote
    const temp_entry base{oo_fix_gui_base_class(fix.take(fix.word()))};
    if (base && fix.take(U'\'')) return pock_install(current_info()->base, base.value);
    oo_fix_error(fix, why::invalid_gui_base_class_specified);
    // With the rest of the line skipped, the loop in oo_fix_base_clause ends without reporting a
    // second error for the same text.
    fix.skip_line();
}

// Takes the first item behind the colon, which may be a quoted GUI class, a base class or an
// interface. Apart from the quoted and the empty case, the cursor moves past the name even after
// an error, so the interfaces behind it are still read.
void take_base(fix_frame& fix) {
    if (fix.take(U'\'')) return take_gui_base(fix);
    const std::u16string name = utf16_from_utf32(fix.base_name());
    const temp_entry base{base_or_interface(name)};
    if (name.empty()) {
        oo_fix_error(fix, why::invalid_base_class_or_interface);
        return fix.skip_line();
    }
    if (!base && !fix.flags.late_binding) {
        oo_fix_error(fix, why::cannot_find_type);
    } else if (!base) {
        // With late binding the base is kept as text until it can be found. Code that reads base
        // must therefore expect a name as well as a space.
        const held text = pock_from_wstr(name);
        current_info()->base = text;
    } else if (ns_has_flag(base.value, space_flag::is_interface)) {
        // An interface in first place leaves the base empty.
        declare_interface(fix, base);
    } else if (!ns_has_flag(base.value, space_flag::is_class)) {
        oo_fix_error(fix, why::base_class_is_not_class);
    } else if (net_is_sealed(base.value)) {
        oo_fix_error(fix, why::base_class_is_sealed);
    } else if (oo_derives_from(ns_deref_space(base.value), ns_current_space())) {
        // Headers are read one after another, so a ring shows at the header that would close it.
        // If A: B has been read, then at B: A the base A already derives from B, and the link is
        // refused.
        oo_fix_error(fix, why::recursive_class_definitions_not_permitted);
    } else {
        current_info()->base = pock_share(base.value);
        oo_fix_publish_base_name(fix, base);
    }
    fix.take(fix.base_name());
}

// To have an interface of .NET is to be an object of .NET.
void derive_from_object_if_needed() {
    // Stops at the first interface that is a .NET type; link is null if there is none.
    auto link = current_info()->interfaces.as<class_link>();
    while (link && !ns_has_flag(link->target, space_record::type_path)) link = link->link.as<class_link>();
    // A base that is already there stays, even one that is still only a name.
    if (!link || current_info()->base) return;
    const temp_entry object{net_base_class(u"System.Object")};
    pock_install(current_info()->base, object.value);
}

void oo_fix_base_clause(fix_frame& fix) {
    if (!fix.take(U':')) return oo_fix_error(fix, why::invalid_base_class_or_interface);
    // The names are read without moving the cursor, and the loop step moves past them. For Base,
    // I1, I2, take_base takes Base; each round then takes a comma and looks up the name behind it,
    // and the step passes that name.
    for (take_base(fix); !fix.at_end(); fix.take(fix.base_name())) {
        if (!fix.take(U',')) return oo_fix_error(fix, why::invalid_base_class_or_interface);
        const temp_entry interface{base_or_interface(utf16_from_utf32(fix.base_name()))};
        if (!ns_has_flag(interface.value, space_flag::is_interface))
            return oo_fix_error(fix, why::only_interfaces_after_base_class);
        declare_interface(fix, interface);
    }
    // Comes last because it needs the complete list of interfaces and must know whether a base was
    // given.
    derive_from_object_if_needed();
}

void oo_fix_using_statement(fix_frame& fix) {
    const auto operand = oo_fix_source_operand(fix, U"⍝");
    if (!operand) return oo_fix_error(fix, why::invalid_using_expression);
    held_list items;
    // An empty operand leaves the list empty, so the assignment clears ⎕USING. Otherwise the
    // operand goes behind the items already there: two items and one :USING make three.
    if (!operand->empty()) {
        const temp_entry before{sysfn_sysvar_value(sysvar::using_)};
        for (word i = 0; before->is_nested() && i < before->item_count(); ++i) items.push_shared(before->items()[i]);
        items.push(pock_from_u32str(*operand));
    }
    // The assignment finds its value in the right argument register, which is released afterwards
    // so that it does not hold on to the list.
    reg.right.set(items.finish());
    sysfn_sysvar_assign(sysvar::using_);
    reg.right.release();
}

// A bare :ACCESS changes nothing and is no error. Text left over behind the keyword is reported,
// but the flag has then been changed already.
void class_access_statement(fix_frame& fix) {
    if (fix.take_keyword(U"PUBLIC"))
        ns_current_space()->flags &= ~space_flag::private_class;
    else if (fix.take_keyword(U"PRIVATE"))
        ns_current_space()->flags |= space_flag::private_class;
    if (!fix.at_end()) oo_fix_error(fix, why::unexpected_access_statement_encountered);
}

// Begins on the header line and stops at the first line that is none of these statements, leaving
// the cursor there. Only the first :ACCESS has an effect; later ones are reported and not read.
void oo_fix_header_statements(fix_frame& fix) {
    for (bool had_access = false;;) {
        fix.next_line();
        fix.skip_empty_lines();
        if (fix.take_keyword(U":USING"))
            oo_fix_using_statement(fix);
        else if (fix.take_keyword(U":PRAGMA"))
            oo_fix_pragma_statement(fix);
        else if (!fix.take_keyword(U":ACCESS"))
            return;
        else if (std::exchange(had_access, true))
            oo_fix_error(fix, why::duplicate_access_statements);
        else
            class_access_statement(fix);
    }
}

std::optional<word> take_number(fix_cursor& at) {
    constexpr word base = 10;
    // If digits fill the rest of the line, the search gives npos and substr takes everything.
    // Without a digit the cursor stays where it is and the answer is empty, which differs from a
    // number 0.
    const std::u16string digits = at.take(at.rest().substr(0, at.rest().find_first_not_of(U"0123456789")));
    if (digits.empty()) return {};
    word number = 0;
    for (const char16_t digit : digits) number = number * base + word(digit - u'0');
    return number;
}

line_pragma_record* pragma_at(const fix_frame& fix, word index) {
    return fix.line_pragmas[index].as<line_pragma_record>();
}

void oo_check_pragma_files(fix_frame& fix, std::u32string_view file) {
    if (!fix.line_pragmas.empty() && pock_to_u32(pragma_at(fix, 0)->file.get()) != file)
        oo_fix_error(fix, why::all_line_pragmas_must_refer_to_same_file);
}

void oo_add_line_pragma(fix_frame& fix, word source_line, std::u32string_view file) {
    oo_check_pragma_files(fix, file);
    temp_entry name{pock_from_u32str(file)};
    const auto pragma = oo_new_record<line_pragma_record>();
    pragma->file = name.give();
    pragma->script_line = fix.line;
    pragma->end_line = line_pragma_record::not_ended;
    pragma->source_line = source_line;
    fix.line_pragmas.push(pragma);
}

void end_line_pragma(fix_frame& fix, word line_count, std::u32string_view file) {
    const temp_entry name{pock_from_u32str(file)};
    if (current_info() && !current_info()->source_file) current_info()->source_file = pock_share(name.value);
    if (fix.line_pragmas.empty()) return;
    line_pragma_record* const latest = pragma_at(fix, fix.line_pragmas.size() - 1);
    latest->end_line = fix.line;
    latest->line_count = line_count;
}

bool has_valid_types(const fix_frame& fix, const slot& signature) {
    // A quiet cursor of its own counts the errors, so that the caller can report a single one with
    // the function's name.
    fix_cursor silent(fix.lines, true);
    const auto check = [&](held type) { oo_fix_check_type(silent, type ? pock_to_u16(type.get()) : u""); };
    const auto parameters = [&] { return signature.value.as<signature_record>()->parameters; };
    check(signature.value.as<signature_record>()->result_type);
    // The types stand at the odd positions: of six items, those at 1, 3 and 5 are checked.
    for (word i = 1; parameters() && i < parameters()->item_count(); i += 2) check(parameters()->items()[i]);
    return silent.errors == 0;
}

// What an included function says of itself must hold in this class.
void oo_fix_check_included_statement(fix_frame& fix, const slot& entry) {
    const std::u16string name(entry.value.as<symtab_entry>()->text());
    const temp_entry kept{pock_share(oo_attributes(entry.value.as<symtab_entry>()->value))};
    if (!kept) return;
    const auto attributes = [&] { return kept.value.as<member_attributes>(); };
    // A function can have several signatures, linked in a chain. Each bad one gives its own error.
    for (temp_entry at{pock_share(attributes()->signatures)}; at; at.share(at.value.as<signature_record>()->link))
        if (!has_valid_types(fix, at)) oo_fix_error(fix, why::included_function_has_invalid_signature, name);
    if (!(attributes()->flags & member_flag::method) || !attributes()->implemented) return;
    // This is more than a check: it records in the current class that the function implements the
    // interface member.
    if (!oo_record_implements(fix, pock_to_u16(attributes()->implemented.get()), name))
        oo_fix_error(fix, why::included_function_has_invalid_implements, name);
}

void include_at_once(fix_frame& fix, const slot& source) {
    for (const std::u16string& overwritten : oo_fix_include_space(source))
        oo_fix_warning(fix, why::include_overwrites_existing_name, overwritten);
    held_list members;
    sym_list_defined(reg.current_table, members);
    while (!members.empty()) {
        const temp_entry member{members.pop()};
        const auto entry = member.value.as<symtab_entry>();
        const symtab_entry* const original = sym_defined_in(ns_deref_space(source.value)->table, entry->text());
        // The table also lists the class's own members. Only an entry with the very value that the
        // source has under that name came from the include.
        if (original && original->value == entry->value) oo_fix_check_included_statement(fix, member);
    }
}

} // namespace

// Taking the keyword is the test itself, so on a match the cursor is already behind it. Without a
// match kind is left unset.
bool oo_fix_take_header_keyword(fix_frame& fix, definition_kind& kind) {
    const auto taken = std::ranges::find_if(
        definition_keyword_table, [&](const definition_keywords& row) { return fix.take_keyword(row.header); });
    if (taken == std::end(definition_keyword_table)) return false;
    kind = taken->kind;
    return true;
}

void oo_fix_predeclare(fix_frame& fix) {
    const space_guard guard;
    const temp_entry outermost{pock_share(ns_current_place())};
    // The innermost definition still open. The outer indexes serve as the stack: for B inside A it
    // goes from none to 0 to 1, back to 0 at the end of B and to none at the end of A.
    std::size_t open = none;
    const auto close = [&] {
        oo_fix_predeclare_end(fix, open);
        open = fix.definitions[open].outer;
    };
    for (fix.set_line(0); fix.skip_empty_lines(), !fix.past_last_line(); fix.next_line()) {
        // Unless several definitions are collected, nothing may follow the end of the first
        // outermost one. This return also leaves out the linking of names.
        if (open == none && !fix.definitions.empty() && !fix.flags.collect)
            return oo_fix_error(fix, why::statement_outside_of_definition);
        if (definition_kind kind; oo_fix_take_header_keyword(fix, kind)) {
            // The new space must be made within the definition around it, or where the script is
            // being fixed if there is none.
            ns_enter_place(open == none ? outermost.value : fix.spaces[open]);
            oo_fix_declare_definition(fix, kind, open);
            open = fix.definitions.size() - 1;
        } else if (open != none && oo_definitions_opened(fix) < 0) {
            close();
        }
    }
    while (open != none) close();
    // Has to wait until all definitions are declared, as it links them in both directions, to
    // earlier and later ones.
    oo_fix_link_definition_names(fix);
}

// Expects the cursor behind the header keyword, and ends on the first line that belongs to the
// body.
void oo_fix_header(fix_frame& fix, std::size_t index) {
    // ⎕IO, ⎕ML and the like begin as they are around the definition. A class has them twice: as a space, and in the
    // level where its members live.
    const temp_entry variables_around{pock_share(reg.space_variables)};
    ns_enter_place(fix.spaces[index]);
    ns_set_variables(variables_around.value);
    oo_switch_to_ref_space(fix.spaces[index]);
    ns_set_variables(variables_around.value);
    fix.take(fix.name());
    // Remembers the place behind the name, since the lines below are read before the rest of this
    // one.
    const std::size_t header = fix.line, behind_name = fix.column;
    oo_fix_header_statements(fix); // :Using first: the base may be a type of .NET
    const std::size_t body = fix.line, first_column = fix.column;
    fix.line = header;
    fix.column = behind_name;
    if (fix.definitions[index].kind != definition_kind::a_class)
        fix.expect_end();
    else if (!fix.at_end())
        oo_fix_base_clause(fix);
    // Back to where the header statements stopped; otherwise the caller would read them a second
    // time.
    fix.line = body;
    fix.column = first_column;
}

// LINE 7 "file", or LINE END 9 (2) "file", where 2 is the number of lines. A word may follow that: (2 lines).
void oo_fix_pragma_statement(fix_frame& fix) {
    if (!fix.take_keyword(U"LINE")) return oo_fix_error(fix, why::unrecognised_pragma);
    const bool is_end = fix.take_keyword(U"END");
    const std::optional<word> source_line = take_number(fix);
    if (!source_line) oo_fix_error(fix, why::line_pragma_must_include_line_number);
    const std::optional<word> count = is_end && fix.take(U'(') ? take_number(fix) : std::nullopt;
    if (is_end) {
        fix.take(fix.name());
        if (!fix.take(U')') || !count) oo_fix_error(fix, why::line_end_pragma_must_include_line_count);
    }
    if (fix.at_end()) return oo_fix_error(fix, why::filename_not_given_in_line_pragma);
    const auto file = fix.peek() == U'"' ? oo_fix_source_operand(fix, {}) : std::nullopt;
    if (!file) return oo_fix_error(fix, why::filename_must_be_enclosed_in_double_quotes);
    is_end ? end_line_pragma(fix, count.value_or(0), *file) : oo_add_line_pragma(fix, source_line.value_or(0), *file);
    // The cursor is still on the opening quote, so the search for the closing one starts at 1. For
    // "a.c" it is found at 4, and 5 characters are skipped.
    fix.skip(fix.rest().find(U'"', 1) + 1);
    fix.expect_end();
}

void oo_sort_line_pragmas(fix_frame& fix) {
    if (fix.line_pragmas.empty()) return;
    // Taking the address of the first element needs a list that is not empty, which the return
    // above ensures.
    const std::span<held> pragmas(&fix.line_pragmas[0], fix.line_pragmas.size());
    std::ranges::stable_sort(pragmas, {}, [](held pragma) { return pragma.as<line_pragma_record>()->source_line; });
    for (held& list = fix.source.record.value.as<script_record>()->line_pragmas; !fix.line_pragmas.empty();) {
        const held last = fix.line_pragmas.pop();
        last.as<line_pragma_record>()->link = std::exchange(list, last);
    }
}

void oo_fix_require_statement(fix_frame& fix) {
    constexpr std::u32string_view prefix = U"file://";
    const auto operand = oo_fix_source_operand(fix, U" ⍝");
    try {
        if (operand && operand->starts_with(prefix)) return fix.source.require(operand->substr(prefix.size()));
    } catch (const apl_error& error) {
        if (error.number > err::stop_at_line) throw; // an interrupt, say
    }
    // Reached by a missing operand, another prefix and a failed read alike.
    oo_fix_error(fix, why::cannot_read_required_file);
}

void oo_fix_include_statement(fix_frame& fix) {
    const std::u16string name = utf16_from_utf32(fix.dotted_name());
    if (name.empty()) return oo_fix_error(fix, why::no_include_target_specified);
    const temp_entry target{pock_share(oo_fix_lookup_base(name))};
    // A target not found can be noted by name if binding is late. One that stands later in this
    // script is noted as well, because its space exists but its functions have not been fixed yet.
    // Classes and interfaces are refused before that test, whether read or not.
    if (!target && fix.flags.late_binding)
        oo_fix_include_by_name(name);
    else if (!target || ns_has_flag(target.value, space_flag::object_oriented))
        oo_fix_error(fix, why::include_target_can_only_be_namespace);
    else if (fix.is_unread(ns_deref_space(target.value)))
        oo_fix_include_by_name(name);
    else
        include_at_once(fix, target);
    fix.take(fix.dotted_name());
    fix.expect_end();
}

} // namespace zalvor
