// Names as data: what they are, which there are, and how they go.
#pragma once

#include "codes/action.h"
#include "memory/layouts.h"
#include "spaces/doors/member_doors.h"

#include <string>
#include <utility>
#include <vector>

namespace zalvor {

void sysfn_expunge_symbol(symtab_entry* entry); // the name loses its value and its class
void sysfn_erase_name(symtab_entry* entry);     // for the user: classes that include its space hear of it

// Refined name classes: the class times ten plus what kind of it. 21 variable, 31 defined function, 32 direct function,
// 33 derived function, 41 to 43 operators likewise, 91 namespace; 0 no value.
constexpr int not_a_name = -10;                                     // system names too
constexpr std::pair<int, member_kind> external_member_classes[] = { // of objects whose members are no names of ours
    {26, member_kind::property},
    {36, member_kind::method},
    {86, member_kind::event}};
int sysfn_entry_class(const symtab_entry* entry);
int sysfn_name_class(std::u16string_view name);  // of any text, special names of direct functions among them
held sysfn_name_value(std::u16string_view name); // likewise; not counted

held dfn_special_value(std::u16string_view name); // of ⍵ and its kin in the running direct function; not counted
held sysfn_function_of_name(held value); // what the value of a function's or operator's name stands for; not counted
double sysfn_value_size(held value);     // bytes of workspace, each block counted once

// The names that reg.right lists: a matrix has one in each row, nested arrays one in each item.
std::vector<std::u16string> sysfn_names_argument();
std::u16string sysfn_text_argument(); // reg.right, which must be one text

action sysfn_nc();   // ⎕NC
action sysfn_nl();   // ⎕NL
action sysfn_ex();   // ⎕EX
action sysfn_size(); // ⎕SIZE

} // namespace zalvor
