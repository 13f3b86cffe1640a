/*
 * Parses the statements about a class member, which are :Access, :Implements, :Signature and
 * :Attribute, and attaches what they say to its function. oo_fix_function_keyword_line recognises
 * the keyword and passes the line to a parser, which reads with the cursor and adds to the
 * member_statements. After most errors a parser carries on, so that one pass can find several.
 * Once the lines are read, oo_attach_attributes turns what has gathered into one record.
 */
#include "classes/statements/fix_statements.h"

#include "classes/oo_core.h"
#include "codes/messages/class_messages.h"
#include "codes/sysname.h"
#include "memory/values/pockutil.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"
#include "spaces/doors/net_doors.h"
#include "spaces/sysvars/quadvar.h"
#include "syntax/keywords.h"

namespace zalvor {

namespace {

using namespace member_flag;

// `conflicts` has the bits that can't stand beside this one. One row of a pair is enough:
// Overridable names Shared, but Shared doesn't name Overridable, and the message has Overridable
// first.
struct keyword_bit {
    std::u16string_view shown;
    word bit, conflicts = 0;
};

constexpr keyword_bit access_keywords[] = {
    {u"Public", is_public, is_private},
    {u"Private", is_private, is_public},
    {u"Shared", shared, instance},
    {u"Instance", instance, shared},
    {u"Overridable", overridable, indexer | shared},
    {u"Indexer", indexer},
    {u"Protected", is_protected, indexer},
    {u"Override", override, indexer},
    {u"Final", final, indexer},
    {u"Readonly", read_only},
    {u"WebMethod", web_method},
};

constexpr keyword_bit implements_kinds[] = {
    {u"PropertyGet", property_get},
    {u"PropertySet", property_set},
    {u"PropertyShape", property_shape},
    {u"Constructor", constructor},
    {u"ClassConstructor", class_constructor},
    {u"Destructor", destructor},
    {u"Validator", validator},
    {u"Trigger", trigger},
    {u"Method", method},
    {u"Property", property},
};

constexpr word all_bits(std::span<const keyword_bit> table) {
    word bits = 0;
    for (const keyword_bit& row : table) bits |= row.bit;
    return bits;
}

// As 0 means that nothing was found, no row may have 0 as its bit.
word bit_of(std::span<const keyword_bit> table, std::u32string_view name) { // 0: it is none of them
    const std::u16string text = utf16_from_utf32(name);
    const auto row = std::ranges::find_if(table, [&](const keyword_bit& r) { return rt_wcsicmp(r.shown, text) == 0; });
    return row == table.end() ? 0 : row->bit;
}

void oo_check_access_conflicts(fix_cursor& at, word bits) {
    for (const keyword_bit& one : access_keywords)
        for (const keyword_bit& other : access_keywords)
            if (bits & one.bit && bits & other.bit & one.conflicts)
                oo_fix_error(at, why::conflicting_attributes, err_arguments({one.shown, other.shown}));
}

void parse_access(fix_cursor& at, member_statements& member) {
    const word bits = oo_normalise_access(oo_parse_keyword_bits(at)) & ~word(final); // Final has no effect
    if (!at.at_end()) oo_fix_error(at, why::bad_access_type);
    // A later :Access replaces an earlier one, while bits outside the table stay as they are.
    member.flags = (member.flags & ~all_bits(access_keywords)) | bits;
    member.has_access = true;
    oo_check_access_conflicts(at, member.flags);
}

// The text "A, B" comes back as "A,B", the form that oo_listed_names takes apart. Behind a name
// there must be the end or a comma; otherwise the rest is dropped, which also ends the loop.
std::u16string take_name_list(fix_cursor& at, std::uint32_t when_empty) {
    std::u16string list;
    if (at.name().empty()) oo_fix_error(at, when_empty);
    while (!at.name().empty()) {
        const symtab_entry* const entry = sym_defined_in(reg.current_table, utf16_from_utf32(at.name()));
        // A name that isn't in the table passes, whatever it may become later.
        if (entry && entry->classified() != name_class::variable && entry->classified() != name_class::property)
            oo_fix_error(at, why::this_name_or_class_is_not_permitted_here);
        list += (list.empty() ? u"" : u",") + at.take(at.name());
        if (at.at_end() || at.take(U',')) continue;
        oo_fix_error(at, why::invalid_name_list);
        at.skip_line();
    }
    return list;
}

void take_base_text(fix_cursor& at, member_statements& member) {
    constexpr std::u32string_view keyword = U"BASE";
    // Cleared first, so that a second statement without a base doesn't keep the text of the first.
    member.base_text.clear();
    if (at.at_end()) return;
    const std::u32string_view word = at.peek() == U':' && at.take(U':') ? at.name() : std::u32string_view();
    // Any beginning of the word will do, so :B and :Ba are taken. Bases is refused, as substr
    // gives no more than the four letters of BASE.
    if (word.empty() || !oo_fix_same_word(word, keyword.substr(0, word.size())))
        oo_fix_error(at, why::base_expected_after_colon);
    at.skip(word.size());
    member.base_text = at.code();
    at.skip_line();
}

void parse_implements(fix_cursor& at, member_statements& member) {
    const word kind = oo_implements_bit(at.name());
    if (kind == 0) oo_fix_error(at, why::bad_implements_type);
    at.skip(at.name().size());
    if (kind & accessor) {
        member.implemented = take_name_list(at, why::invalid_property_name);
    } else if (kind == constructor) {
        take_base_text(at, member);
    } else if (kind == trigger) {
        if (!at.take(U'*'))
            member.implemented = take_name_list(at, why::invalid_trigger_target_name);
        else if (!at.at_end())
            oo_fix_error(at, why::invalid_trigger_target_name);
        // The rest of a bad target is dropped here, or expect_end would report the same line
        // again.
        at.skip_line();
    } else if (kind == method || kind == property) {
        member.implemented = at.take(at.dotted_name());
    }
    member.flags = (member.flags & ~all_bits(implements_kinds)) | kind;
    at.expect_end();
}

held text_or_nothing(std::u16string_view text) { return text.empty() ? held{} : pock_from_wstr(text); }

// The type stands before the name in the script but after it in the pairs: "Int32 n, String" gives
// n with Int32, then an empty name with String. The first error of form ends the reading, and the
// answer is nothing, without the pairs read so far.
held oo_parse_parameter_list(fix_cursor& at) {
    const auto refused = [&](std::uint32_t message) {
        oo_fix_error(at, message);
        return held{};
    };
    std::vector<std::u16string> pairs;
    while (!at.at_end()) {
        const std::u16string type = at.take_type();
        if (type.empty()) return refused(why::type_must_be_specified);
        oo_fix_check_type(at, type);
        pairs.insert(pairs.end(), {at.take(at.name()), type});
        if (!at.at_end() && !at.take(U',')) return refused(why::invalid_character_in_script);
    }
    return oo_parameter_matrix(pairs);
}

bool searches_for_types() {
    const temp_entry path{sysfn_sysvar_value(sysvar::using_)};
    return path->item_count() != 0;
}

} // namespace

word oo_access_bit(std::u32string_view word) { return bit_of(access_keywords, word); }

word oo_implements_bit(std::u32string_view word) { return bit_of(implements_kinds, word); }

word oo_parse_keyword_bits(fix_cursor& at) {
    word bits = 0;
    // Ends at the first name that is no access keyword and leaves the cursor there, so that a
    // caller can tell by at_end whether anything is left over.
    while (const word bit = oo_access_bit(at.name())) {
        if (bits & bit) oo_fix_error(at, why::access_types_can_only_be_specified_once);
        bits |= bit;
        at.skip(at.name().size());
    }
    return bits;
}

// WebMethod overrides Private and makes the member public and of the instance; if Shared is there
// too, parse_access then reports a conflict. Otherwise what is missing is filled in: no keyword at
// all gives Instance and Private, and Public alone gives Public and Instance.
word oo_normalise_access(word bits) {
    if (bits & web_method) return (bits & ~word(is_private)) | is_public | instance;
    if (!(bits & (instance | shared))) bits |= instance;
    return bits & (is_public | is_private) ? bits : bits | is_private;
}

// Without a ⎕USING, any name may be that of a type.
void oo_fix_check_type(fix_cursor& at, std::u16string_view type) {
    if (type.empty()) return;
    // Brackets and & are cut off for this lookup, so List[Int32]& is looked up as List;
    // net_is_type gets the whole text.
    const space_record* const named = oo_class_in_sight(type.substr(0, type.find_first_of(u"[&")));
    if (named && named->flags & space_flag::private_class)
        oo_fix_error(at, why::private_class_cannot_be_used_in_signature);
    if (!named && searches_for_types() && !net_is_type(type)) oo_fix_error(at, why::cannot_find_type);
}

held oo_parameter_matrix(const std::vector<std::u16string>& names_and_types) {
    if (names_and_types.empty()) return {};
    // Four texts make two rows of a name and its type, so the number of texts has to be even.
    const word shape[] = {names_and_types.size() / 2, 2};
    temp_entry matrix;
    pock_new_shaped(matrix, element_type::nested, std::size(shape), shape);
    for (word i = 0; i < names_and_types.size(); ++i) {
        // The text is made before the item's address is taken, so the address needn't outlast the
        // making of a pocket.
        const held text = pock_from_wstr(names_and_types[i]);
        matrix->items()[i] = text;
    }
    return matrix.give();
}

void oo_parse_signature_statement(fix_cursor& at, member_statements& member) {
    std::u16string result;
    // An arrow anywhere in the code means that the type of the result comes first: "Int32←Area
    // Int32 n" has the result Int32, the name Area and one parameter n. If the arrow isn't right
    // behind the type, no signature is recorded.
    if (at.code().find(U'←') != std::u32string_view::npos) {
        result = at.take_type();
        if (result.empty()) oo_fix_error(at, why::return_type_not_specified);
        oo_fix_check_type(at, result);
        if (!at.take(U'←')) return oo_fix_error(at, why::invalid_statement_for_return_type);
    }
    const std::u16string name = at.take(U'∇') ? std::u16string() : at.take(at.dotted_name());
    temp_entry parameters{oo_parse_parameter_list(at)}, result_type{text_or_nothing(result)};
    temp_entry function_name{text_or_nothing(name)};
    const auto signature = oo_new_record<signature_record>();
    signature->result_type = result_type.give();
    signature->parameters = parameters.give();
    signature->name = function_name.give();
    // The earlier signature points to the new one, so the first leads to all in their order.
    // oo_attach_attributes relies on this and keeps just the first.
    if (!member.signatures.empty()) member.signatures.back().as<signature_record>()->link = pock_share(signature);
    member.signatures.push(signature);
    // A name with a dot, such as IShape.Area, makes the member a method that implements it, unless
    // an earlier statement has named something.
    if (!member.implemented.empty() || name.find(u'.') == name.npos) return;
    member.flags |= method;
    member.implemented = name;
}

void oo_parse_attribute_statement(fix_cursor& at, slot& attributes) {
    std::u16string target;
    if (at.peek() == U'<') {
        if (at.rest().find(U'>') == std::u32string_view::npos)
            oo_fix_error(at, why::attribute_target_must_end_with_bracket);
        at.skip(1);
        target = at.take(at.name());
        if (target.empty()) oo_fix_error(at, why::attribute_target_must_be_named);
        if (!at.take(U'>')) oo_fix_error(at, why::invalid_sub_target_for_attribute);
    }
    const std::u16string type = at.take_type();
    if (type.empty()) oo_fix_error(at, why::type_must_be_specified);
    oo_fix_check_type(at, type);
    temp_entry type_name{text_or_nothing(type)}, target_name{text_or_nothing(target)};
    const auto attribute = oo_new_record<attribute_record>();
    attribute->type_name = type_name.give();
    attribute->target = target_name.give();
    // The new record takes over the chain so far before it becomes its head, so the latest
    // attribute comes first.
    attribute->link = attributes.give();
    attributes.set(attribute);
}

void oo_parse_member_statement(fix_cursor& at, unsigned keyword, member_statements& member) {
    member.any = true;
    switch (keyword) {
    case control::access: return parse_access(at, member);
    case control::implements: return parse_implements(at, member);
    case control::signature: return oo_parse_signature_statement(at, member);
    case control::attribute: return oo_parse_attribute_statement(at, member.attributes);
    }
}

// The cursor has to be at the colon, and blanks behind that aren't passed over. The answer is true
// for any keyword, also for one that is no member statement and is left unread.
bool oo_fix_function_keyword_line(fix_cursor& at, member_statements& member) {
    ++at.column;
    const keyword_row* const row = tok_keyword_by_text(at.name());
    if (!row) return false;
    at.skip(at.name().size());
    if (row->code >= control::access && row->code <= control::attribute)
        oo_parse_member_statement(at, row->code, member);
    return true;
}

void oo_attach_attributes(const slot& function, const member_statements& member) {
    temp_entry made;
    if (member.any) {
        temp_entry base_text{member.base_text.empty() ? held{} : pock_from_u32str(member.base_text)};
        temp_entry implemented{text_or_nothing(member.implemented)};
        const auto attributes = oo_new_record<member_attributes>();
        attributes->base_text = base_text.give();
        attributes->implemented = implemented.give();
        attributes->signatures = member.signatures.empty() ? held{} : pock_share(member.signatures[0]);
        attributes->attributes = pock_share(member.attributes.value);
        attributes->flags = member.flags;
        made.set(attributes);
    }
    // The swap leaves the former record in the temporary, to be given up at the end. Where there
    // was no statement, `made` is empty and the function loses its record.
    std::swap(function.value.as<function_object>()->attached, made.value);
}

void oo_read_attributes(const slot& function, const script_lines& lines) {
    member_statements member;
    // This cursor is quiet, so errors aren't shown; reading starts behind the function's first
    // line.
    fix_cursor at(lines, true);
    for (at.set_line(1); !at.past_last_line(); at.next_line())
        if (at.peek() == U':') oo_fix_function_keyword_line(at, member);
    oo_attach_attributes(function, member);
}

// For "A,B" the names run from 0 to 1 and from 2 to 3, and then 4 is past the end. An empty list
// gives no names, and a comma at the end adds none.
std::vector<std::u16string> oo_listed_names(std::u16string_view list) {
    std::vector<std::u16string> names;
    for (std::size_t from = 0; from < list.size();) {
        const std::size_t end = std::min(list.find(u',', from), list.size());
        names.emplace_back(list.substr(from, end - from));
        from = end + 1;
    }
    return names;
}

} // namespace zalvor
