// What the core asks, for objects of any class, of those that stand above it. program/tables/object_services.cpp says
// who they are.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

struct object_services {
    bool (*method)(method_call& call); // one that needs no class; false: it is none of these

    void (*give_font)(object_number made);              // its window gets the one that its FontObj says
    void (*font_set)(object_number object);             // that is another now
    void (*font_changed)(object_number font);           // whoever uses it hears of that
    held (*font_value)(const property_request& wanted); // FontObj, FontList or TextSize; empty: what is recorded

    void (*store_layout)(object_number object);   // of what is docked in it, before a save
    void (*restore_layout)(object_number object); // all objects of its file are back
};
extern const object_services gui_services;

} // namespace zalvor
