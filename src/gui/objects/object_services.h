// What gui/making and gui/events ask, for objects of any class, of modules that are built on them: fonts, docking and
// common methods. program/tables/object_services.cpp names the routines.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

struct object_services {
    bool (*method)(method_call& call); // runs a method that all objects have, or the Root; false: it is another one

    void (*give_font)(object_number made);    // a new object: its window gets the font that FontObj says
    void (*font_set)(object_number object);   // FontObj has been set: the object and those below it get the new font
    void (*font_changed)(object_number font); // a Font has changed: all objects that use it get the new one
    // The value of FontObj, FontList or TextSize. Empty: it is the one in the object's record.
    held (*font_value)(const property_request& wanted);

    void (*store_layout)(object_number object);   // before a save: notes what is docked in the object
    void (*restore_layout)(object_number object); // puts that back, once all objects of the file are there
};
extern const object_services gui_services;

} // namespace zalvor
