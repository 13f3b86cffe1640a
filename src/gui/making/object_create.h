// How objects come into being: from a description to a record, and from there to what their class makes of them.
#pragma once

#include "gui/objects/class_routines.h"
#include "gui/properties/values/gui_desc.h"

namespace zalvor {

// Reads a property list, or a lone class name, into the description and checks it. Nothing has changed afterwards.
void gui_describe_object(gui_desc& desc, slot& list);
void gui_finish_description(gui_desc& desc); // the last step of that: defaults, and checks of the whole
void gui_store_arrays(object_number object, const gui_desc& desc);

// The namespace, which has no object, becomes the one that is described. At an error it is a plain one again.
object_number gui_wc_make_object(slot& space, const gui_desc& desc, naming name = naming::own);

// A namespace without a name, in that of its parent, that is an object of the class. One reference.
held gui_make_unnamed_object(std::u16string_view class_name, object_number parent = root_object);
// The name in reg.left, as ⎕WC would take it, stands for the object's namespace from now on.
void gui_name_object(slot& space);

// Its class makes it real. An error leaves it to the caller to destroy the object.
void gui_create_object(const creation& made);

// Every object that may use this font or picture hears that it is new, changed, or going.
void gui_refresh_resource_users(object_number resource);

action gui_sysfn_wc();

} // namespace zalvor
