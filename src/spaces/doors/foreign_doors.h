// Objects of other worlds: those of other programs, and what these share with .NET's.
#pragma once

#include "codes/action.h"
#include "spaces/doors/member_doors.h"

namespace zalvor {

// program/tables/foreign_table.cpp asks other programs and .NET.
bool prim_net_object_to_array(slot& value); // one that has items becomes the vector of them; false: it has none
bool idx_index_object(const slot& keys);    // reg.left[…] into reg.result; a key for each axis; false: it takes none
bool idx_assign_to_object(const slot& target, const slot& keys, const slot& value);

// As gui_resolve_member, but only for objects of other programs.
bool com_resolve_member(slot& name);
// A space that came from a file finds its object when a member is first used. This finds that of the current space now,
// so that its members can be listed.
void com_find_object();
std::vector<std::u16string> com_member_names(member_kind kind); // of the current space's
action com_invoke_by_name(std::int32_t object); // 3 ⎕NQ object name arguments, in reg.right; names in any letter case
action com_fire_event(std::int32_t object);     // 4 ⎕NQ object event arguments, in reg.right: to all who listen
// Its events have numbers from 600 on. 0, or empty: it has no such event, or is no such object.
constexpr std::int32_t first_com_event = 600;
std::int32_t com_event_number(std::int32_t object, std::u16string_view name);
std::u16string com_event_name(std::int32_t object, std::int32_t number);

} // namespace zalvor
