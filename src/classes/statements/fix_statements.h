// :Access, :Implements, :Signature and :Attribute: what a member says of itself.
#pragma once

#include "classes/statements/fix_cursor.h"
#include "spaces/levels.h"

namespace zalvor {

struct member_statements {
    word flags = 0;             // member_flag
    std::u32string base_text;   // the 1 2 of `:Implements Constructor :Base 1 2`
    std::u16string implemented; // what the member implements: "Size,Place" for a getter of both, "Interface.Member"
    bool has_access = false, any = false; // an :Access was read; there is something for oo_attach_attributes
    held_list signatures;                 // signature_records
    temp_entry attributes;                // attribute_records, the last first
};

word oo_access_bit(std::u32string_view word);     // 0: it is no access word
word oo_implements_bit(std::u32string_view word); // what :Implements may name; 0: not this
word oo_parse_keyword_bits(fix_cursor& at);       // of access words, as they stand
word oo_normalise_access(word bits);              // private and of the instance unless they say otherwise
void oo_parse_member_statement(fix_cursor& at, unsigned keyword, member_statements& member); // after the keyword
void oo_parse_signature_statement(fix_cursor& at, member_statements& member);
void oo_parse_attribute_statement(fix_cursor& at, slot& attributes); // its arguments are left at the cursor
void oo_fix_check_type(fix_cursor& at, std::u16string_view type);
held oo_parameter_matrix(const std::vector<std::u16string>& names_and_types); // as a signature_record has it

// A line of a function that begins with a colon; false when what follows is no keyword.
bool oo_fix_function_keyword_line(fix_cursor& at, member_statements& member);

void oo_attach_attributes(const slot& function, const member_statements& member);
void oo_read_attributes(const slot& function, const script_lines& lines); // outside a script: faults are passed over

std::vector<std::u16string> oo_listed_names(std::u16string_view list);

} // namespace zalvor
