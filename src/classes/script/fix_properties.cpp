// :Property ... :EndProperty. Each accessor is fixed as a function of the class, under a name such as get_Size.
#include "classes/oo_register.h"
#include "classes/script/fix_frame.h"
#include "codes/messages/class_messages.h"
#include "runtime/text/utf.h"
#include "spaces/stack.h"
#include "syntax/keywords.h"

namespace zalvor {

namespace {

using namespace member_flag;

// A property can have one of these. is_default stands apart and can go with one of them.
constexpr word exclusive_kinds = keyed | numbered | simple | dependency;

// The order matters, since take_kinds takes the first row that begins with the written letters: DE
// means DEFAULT, and DEPENDENCY needs at least DEP.
constexpr struct {
    std::u32string_view word;
    zalvor::word bit;
} kinds[] = {{U"KEYED", keyed},
             {U"NUMBERED", numbered},
             {U"SIMPLE", simple},
             {U"DEFAULT", is_default},
             {U"DEPENDENCY", dependency}};

constexpr struct accessor_role {
    std::u32string_view word, prefix;
    zalvor::word bit;
    bool has_result;
} roles[] = {
    {U"GET", U"get_", property_get, true},
    {U"SHAPE", U"shape_", property_shape, true},
    {U"INIT", U"init_", property_init, true},
    {U"COERCE", U"coerce_", property_coerce, true},
    {U"VALIDATE", U"validate_", validator, true},
    {U"SET", U"set_", property_set, false},
    {U"CHANGED", U"change_", property_changed, false},
};

struct property_block {
    std::vector<std::u16string> names;
    word flags = 0, roles_seen = 0;
    std::u16string implemented;
};

// Looks ahead on a copy, so the real cursor stays put. In `Keyed Item` the first word has a name
// behind it and is a kind; Item has none and is the property's name.
bool another_name_follows(const fix_cursor& at) {
    fix_cursor ahead = at;
    return !ahead.take(ahead.dotted_name()).empty() && !ahead.name().empty();
}

// In `:Property Keyed Default Item` all words but the last are kinds. They may be shortened: `:Property Key Def Item`.
word take_kinds(fix_frame& fix) {
    word given = 0;
    while (another_name_follows(fix)) {
        const std::u32string_view written = fix.dotted_name();
        const auto kind = std::ranges::find_if(
            kinds, [&](const auto& row) { return oo_fix_same_word(written, row.word.substr(0, written.size())); });
        if (kind == std::end(kinds))
            oo_fix_error(fix, why::unrecognized_property_type);
        else if (given & kind->bit)
            oo_fix_error(fix, why::duplicate_property_type_specified);
        else if (given & exclusive_kinds && kind->bit & exclusive_kinds)
            oo_fix_error(fix, why::contradictory_property_type_specified);
        else
            given |= kind->bit;
        // The word is passed over after an error too, or the loop would meet it again without end.
        fix.skip(written.size());
    }
    // Without an exclusive kind the property is simple: `Default` alone gives is_default together
    // with simple.
    return given & exclusive_kinds ? given : given | simple;
}

void oo_fix_property_header(fix_frame& fix, property_block& block) {
    if (fix.at_end()) oo_fix_error(fix, why::incomplete_property_declaration);
    block.flags = take_kinds(fix);
    do {
        // Only the first name may have dots. With them it names the interface member that the
        // property implements.
        const std::u16string name = fix.take(block.names.empty() ? fix.dotted_name() : fix.name());
        if (name.empty()) return oo_fix_error(fix, why::property_must_have_name);
        oo_fix_check_new_name(fix, name, fix.line);
        block.names.push_back(name);
    } while (fix.take(U','));
    if (block.names[0].find(u'.') != std::u16string::npos) block.implemented = block.names[0];
    if (fix.take(U':')) {
        const std::u16string type = fix.take_type();
        if (type.empty()) oo_fix_error(fix, why::type_must_be_specified);
        oo_fix_check_type(fix, type);
        fix.expect_end();
    } else if (!fix.at_end()) {
        oo_fix_error(fix, why::invalid_character_in_script);
    }
}

void next_statement(fix_frame& fix) {
    fix.next_line();
    fix.skip_empty_lines();
}

void leading_statements(fix_frame& fix, property_block& block) {
    member_statements statements;
    word access = 0;
    bool had_access = false;
    for (; fix.peek() == U':' && !oo_fix_same_word(fix.word(), U":ENDPROPERTY"); next_statement(fix)) {
        if (fix.take_keyword(U":ACCESS")) {
            if (std::exchange(had_access, true)) oo_fix_error(fix, why::duplicate_access_statements);
            access = oo_parse_keyword_bits(fix);
            fix.expect_end();
        } else if (fix.take_keyword(U":IMPLEMENTS")) {
            if (statements.any) oo_fix_error(fix, why::duplicate_implements_statements);
            oo_parse_member_statement(fix, control::implements, statements);
        }
    }
    if (statements.flags & property) block.implemented = statements.implemented;
    // What implements an interface member, or stands in an interface, is public and not shared,
    // whatever `:Access` says. `:Access Private Shared` ends up here as is_public.
    if (!block.implemented.empty() || oo_fix_in_interface()) access = (access & ~word(is_private | shared)) | is_public;
    block.flags |= oo_normalise_access(access);
}

// The role that the header at the cursor names, and the header under the accessor's real name.
const accessor_role* oo_fix_rename_accessor_header(const fix_frame& fix, const property_block& block,
                                                   std::u32string& renamed) {
    // A copy, so that the caller can still read the function from its opening ∇.
    fix_cursor at = fix;
    at.skip(1);
    const std::u32string_view header = at.rest();
    const std::size_t arrow = at.code().find(U'←');
    if (arrow != header.npos) at.skip(arrow + 1);
    // A role must match in form as well as in word: Get needs a ← in the header, and Set must have
    // none.
    const auto role = std::ranges::find_if(roles, [&](const accessor_role& row) {
        return row.has_result == (arrow != header.npos) && oo_fix_same_word(at.name(), row.word);
    });
    if (role == std::end(roles) || block.names.empty()) return nullptr;
    // Several names share one accessor, which is called after the first of them. The characters
    // replaced below cannot stand in a function's name: IShape.Area gives get_IShape_Area.
    std::u32string property_name = utf32_from_utf16(block.names[0]);
    std::ranges::replace_if(property_name, [](char32_t c) { return c == U'.' || c == U'#' || c == U'⎕'; }, U'_');
    // The length left at the cursor gives the place of the role word. For `R←Get` that is 5 - 3 =
    // 2, so with property Size the header becomes `R←get_Size`.
    renamed.assign(header).replace(header.size() - at.rest().size(), role->word.size(),
                                   std::u32string(role->prefix) + property_name);
    return role;
}

void oo_fix_property_accessor(fix_frame& fix, property_block& block) {
    std::u32string header;
    const std::size_t line = fix.line;
    const accessor_role* const role = oo_fix_rename_accessor_header(fix, block, header);
    if (!role) oo_fix_error(fix, why::invalid_property_function_header);
    // Without a role the block is still read, under its own header, so that the cursor gets past
    // it. It is then attached to no property.
    const std::u16string name = oo_fix_del_block(fix, header, role ? block.flags | role->bit : 0);
    if (!role || name.empty()) return;
    block.roles_seen |= role->bit;
    const temp_entry function{pock_share(sym_defined_in(reg.current_table, name)->value)};
    if (!is_tfn(function.value)) return;
    // Coerce needs an argument whatever the kind of property, Get and Set just for keyed and
    // numbered ones.
    const bool needs_argument =
        role->bit == property_coerce || (role->bit & (property_get | property_set) && block.flags & (keyed | numbered));
    if (needs_argument && !(function.value.as<function_object>()->header_flags() & header::right))
        oo_fix_error_at(fix, line, why::this_function_needs_to_take_argument);
    for (const std::u16string& property_name : block.names) oo_fix_attach_accessor(property_name, function);
}

void check_block(fix_frame& fix, const property_block& block) {
    const bool has_shape = block.roles_seen & property_shape, several = block.names.size() > 1;
    if (block.flags & numbered && !has_shape) oo_fix_error(fix, why::property_type_needs_shape_function);
    // take_kinds makes a property simple if no exclusive kind is given, so one without a stated
    // kind is refused a Shape function too.
    if (block.flags & (keyed | simple) && has_shape) oo_fix_error(fix, why::property_type_takes_no_shape_function);
    if (block.flags & is_default && several) oo_fix_error(fix, why::default_property_can_implement_only_one);
    if (block.implemented.empty() || block.names.empty()) return;
    if (several) oo_fix_error(fix, why::implementing_property_can_define_only_one);
    // The property cell made earlier under names[0] is what gets compared with the interface's
    // declaration. The message depends on whether the property's own name was the dotted one or
    // `:Implements` gave the member.
    if (!oo_record_implements(fix, block.implemented, block.names[0]))
        oo_fix_error(fix, block.implemented == block.names[0] ? why::specified_interface_is_not_implemented
                                                              : why::interface_member_not_found);
}

} // namespace

void oo_fix_property_statement(fix_frame& fix) {
    constexpr unsigned most_accessors = 4; // a fifth one counts as a missing :EndProperty
    property_block block;
    oo_fix_property_header(fix, block);
    next_statement(fix);
    leading_statements(fix, block);
    // The cells come after the leading statements, which complete the flags, and before the
    // accessors, which are attached by property name.
    for (const std::u16string& name : block.names) oo_fix_property_cell(name, block.flags);
    if (fix.peek() != U'∇') oo_fix_error(fix, why::invalid_or_empty_property_declaration);
    for (unsigned count = 0; count < most_accessors && fix.peek() == U'∇'; ++count) {
        oo_fix_property_accessor(fix, block);
        next_statement(fix);
    }
    if (fix.take_keyword(U":ENDPROPERTY")) {
        fix.expect_end();
    } else {
        oo_fix_error(fix, why::property_not_terminated);
        // The loop in oo_fix_parse_body moves on one line after a statement, so stepping back here
        // makes it read this line next.
        fix.set_line(fix.line - 1); // that line is the definition's
    }
    check_block(fix, block);
}

} // namespace zalvor
