// What objects have, do and report that come from other programs or .NET, or are made for them.
#pragma once

#include "gui/classes/gui_codes.h"

namespace zalvor {

namespace prop {
// Having a code gives a property to no class. A class has it once its row sets a bit at that
// subscript, here access[10]; with 0 there, gui_class_has answers false.
constexpr code base_class{10};
constexpr code class_name{11};
constexpr code constructor_args{12};
constexpr code interfaces{13};
constexpr code exported_fns{319};
constexpr code exported_vars{320};
constexpr code exported_events{321};
constexpr code class_id{322};
constexpr code container{323};
constexpr code ole_controls{325};
constexpr code ole_servers{326};
constexpr code verb_list{327};
constexpr code type_list{328};
constexpr code help_file{329};
constexpr code toolbox_bitmap{330};
// This code is separate from class_id at 322, so the bits a class sets for one say nothing about
// the other.
constexpr code unused_class_id{332};
constexpr code object_name{333};
constexpr code user_id{334};
constexpr code moniker{335};
constexpr code type_lib_id{336};
constexpr code type_lib_file{337};
constexpr code auto_inc_server_version{338};
constexpr code server_version{339};
constexpr code last_error{340};
constexpr code run_mode{341};
constexpr code show_session{342};
constexpr code locale{343};
constexpr code auto_browse{346};
constexpr code queue_events{347};
constexpr code instance_mode{420};
constexpr code base{422};
constexpr code late_bind{444};
} // namespace prop

namespace gui_event {
// gui_is_method_number answers true for one of these numbers when at least one class lists it
// among its methods. Being listed among events doesn't count.
constexpr number list_type_libs{520};
constexpr number delete_type_lib{521};
constexpr number ole_register{530};
constexpr number ole_unregister{531};
constexpr number ambient_changed{533};
constexpr number pre_create{534};
constexpr number ole_add_event_sink{540};
constexpr number ole_delete_event_sink{541};
constexpr number ole_list_event_sinks{542};
constexpr number ole_query_interface{543};
constexpr number set_fn_info{545};
constexpr number set_var_info{546};
constexpr number set_event_info{547};
constexpr number get_all_events{548};
constexpr number get_property_info{550};
constexpr number get_event_info{551};
constexpr number get_method_info{552};
constexpr number get_type_info{553};
constexpr number set_property_info{554};
constexpr number internal_set_event_info{555};
constexpr number set_method_info{556};
constexpr number show_properties{560};
constexpr number show_verb_menu{570};
constexpr number show_help{580};
constexpr number browse{585};
constexpr number delete_property_info{590};
constexpr number delete_event_info{591};
constexpr number delete_method_info{592};
// Numbers this high cost no space: an event takes one of the 64 places in an event_row whatever
// its value, while a property code of 800 would need an access table of at least 801 bytes in each
// class row.
constexpr number bind{800};
constexpr number base_constructor{801};
constexpr number set_field_info{803};
constexpr number get_field_info{804};
} // namespace gui_event

} // namespace zalvor
