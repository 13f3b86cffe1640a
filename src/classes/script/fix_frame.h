// What the parts of the script fixer share.
#pragma once

#include "classes/script/fix_script.h"
#include "classes/script/values_before.h"
#include "classes/statements/fix_statements.h"
#include "codes/messages/class_messages.h"

namespace zalvor {

enum class definition_kind : word {
    name_space = 0,
    a_class = space_flag::is_class,
    interface = space_flag::is_interface
};

struct definition_keywords {
    definition_kind kind;
    std::u32string_view header, end;
    std::uint32_t end_misplaced;
};
inline constexpr definition_keywords definition_keyword_table[] = {
    {definition_kind::name_space, U":NAMESPACE", U":ENDNAMESPACE", why::definition_does_not_end_with_endnamespace},
    {definition_kind::a_class, U":CLASS", U":ENDCLASS", why::definition_does_not_end_with_endclass},
    {definition_kind::interface, U":INTERFACE", U":ENDINTERFACE", why::definition_does_not_end_with_endinterface},
};

struct definition_record {
    std::size_t first_line;
    std::u16string name;
    definition_kind kind;
    std::size_t outer; // index of the definition around it
    bool is_read = false;

    static constexpr std::size_t none = ~std::size_t(0);
};

struct fixed_function {
    std::size_t in; // that definition
    std::u16string name;
    word first_line, line_count;
};

struct fix_frame : fix_cursor {
    fix_frame(script_source& source, const fix_flags& flags)
        : fix_cursor(source.lines, flags.quiet), source(source), flags(flags) {}

    script_source& source;
    const fix_flags flags;
    std::vector<definition_record> definitions;
    held_list spaces;                    // one for each of them
    held_list replaced, merged;          // pairs of spaces: see oo_refix_classes
    values_before before;                // of what the script has changed outside its own definitions
    std::vector<std::u16string> created; // outside any definition
    unsigned depth = 0;                  // of the definition that is being read
    held_list line_pragmas;
    bool met_unnamed = false;
    // Empty, unless only functions are to be replaced. Then it has for each definition the namespace or class that has
    // its name already: variables and shared fields keep their values, and no statement runs.
    held_list kept;
    std::vector<fixed_function> functions;

    space_record* space(std::size_t index) const { return spaces[index].as<space_record>(); }
    bool is_unread(const space_record* space) const; // it stands later in the script
    bool may_keep_errors() const { return flags.with_errors || flags.asks_to_keep_errors; }
};

inline bool oo_fix_in_interface() { return ns_current_space()->flags & space_flag::is_interface; }

// fix_headers.cpp
bool oo_fix_take_header_keyword(fix_frame& fix, definition_kind& kind);
void oo_fix_predeclare(fix_frame& fix);
void oo_fix_header(fix_frame& fix, std::size_t index); // and the statements after it; leaves the space current
void oo_fix_pragma_statement(fix_frame& fix);
void oo_sort_line_pragmas(fix_frame& fix); // into the script record
void oo_fix_require_statement(fix_frame& fix);
void oo_fix_include_statement(fix_frame& fix);

// fix_members.cpp
void oo_fix_statement_line(fix_frame& fix);
void oo_fix_attribute_arguments(fix_frame& fix, const slot& attribute); // executes the rest of the line for them
void oo_fix_field_statement(fix_frame& fix);
// True, with a warning: the file of a :Require would define a name that is in use, and may not.
bool oo_fix_require_conflict(fix_frame& fix, std::u16string_view name, std::size_t line);
// Makes way for a function, field or property of that name. False: what has the name already must stay.
bool oo_fix_check_new_name(fix_frame& fix, std::u16string_view name, std::size_t line);
bool oo_fix_dfn_statement(fix_frame& fix); // false: the line is no direct function
// Leaves the cursor on the closing line. Answers the function's name; empty: it was not fixed. An accessor gets
// another header, and the flags of its property.
std::u16string oo_fix_del_block(fix_frame& fix, std::u32string_view other_header = {}, word property_flags = 0);
std::u16string oo_fix_function(fix_frame& fix, const script_lines& lines, std::size_t first_line,
                               const member_statements* statements);
// The member of that name implements Interface.Member; false: the class declares no such thing.
bool oo_record_implements(fix_frame& fix, std::u16string_view interface_member, std::u16string_view name);

// fix_properties.cpp
void oo_fix_property_statement(fix_frame& fix);

// fix_completion.cpp; the space around the definition is current
void oo_fix_complete_definition(fix_frame& fix, std::size_t index);
void oo_fix_find_kept(fix_frame& fix);
void oo_fix_uncover_functions(const fix_frame& fix);   // that calls no longer hide, once the script is to stay
space_record* oo_fix_kept_class(const fix_frame& fix); // whose new definition is being read; null: none

} // namespace zalvor
