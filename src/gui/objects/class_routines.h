// How a class brings its own behaviour. It defines one `class_routines` in a file of its own and has a row in
// class_table.cpp. The core parses, keeps and reads back every property by itself; a routine is needed only where
// something outside the record must follow. Routines that a class doesn't need stay null. They fail by err_signal.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/geometry.h"

#include <optional>

namespace zalvor {

class canvas;
struct gui_desc;
struct method_call;

struct creation {
    object_number object;      // its record has the settings, the arrays and the parent
    const gui_desc* given;     // null: it comes back from a file or a copy, and is not new
    bool joins_parent = false; // such a copy, where its parent was there before
};

struct property_change {
    object_number object;
    prop::code code;
    const gui_desc& given;      // all that this ⎕WS sets
    const gui_settings& before; // that the object had
};

struct property_request {
    object_number object;
    prop::code code;
    const slot& arguments; // a nested vector: what follows the name in ('TextSize' text font); mostly empty
};

struct point_query {
    object_number object;
    point at; // in its parent's pixels
};

struct cell_query {
    object_number grid;
    direction along;
    double at;
    enum { to_pixel, to_cell } wanted;
};

enum class child_change { added, removed, activated }; // the last: an MDIClient has another active document

struct class_routines {
    const class_routines* base = nullptr; // what it shares with other classes

    void (*judge)(prop::code, held value) = nullptr; // refuses a value as it is read, so that its position is told

    // These run for the base first, then for the class.
    void (*prepare)(gui_desc&) = nullptr;            // ⎕WC's last checks and defaults; nothing has changed yet
    void (*create)(const creation&) = nullptr;       // makes the window, font or socket
    void (*realised)(const creation&) = nullptr;     // it is among its siblings and Create is queued: fills it
    void (*check)(const property_change&) = nullptr; // refuses; runs for all of a ⎕WS before anything is changed
    void (*finish)(object_number, const gui_desc&) = nullptr; // after the last `apply` of a ⎕WS
    void (*store)(object_number) = nullptr;                   // before a save: what only the window knows
    void (*child_changed)(object_number, gui_class, child_change) = nullptr; // of that class
    void (*adopted)(object_number) = nullptr;                                // it has another parent now
    void (*entered)(object_number) = nullptr; // docking has turned it from another class into this; `create` follows
    void (*left)(object_number) = nullptr;    // docking has turned it from this class into another
    void (*resource_changed)(object_number, object_number font_or_picture) = nullptr; // which it may use; may be dying
    void (*show)(object_number, bool) = nullptr;    // as Visible says, some time after gui_queue_visibility
    void (*enable)(object_number, bool) = nullptr;  // as Active and the running ⎕DQ say
    void (*tick_taken)(object_number) = nullptr;    // see tick_waits in its record; must not allocate
    void (*tick_lost)(object_number) = nullptr;     // its event has gone with the workspace
    void (*draw)(object_number, canvas&) = nullptr; // a visible object without a window, when its parent is painted
    void (*parent_resized)(object_number, extent from, extent to) = nullptr; // from = to: its units have changed
    void (*coord_changed)(object_number, gui_coord_mode from) = nullptr;     // its own, or the one that it inherits
    void (*moved)(object_number) = nullptr;                                  // it has another place, or size
    void (*font_changed)(object_number) = nullptr; // its window, if any, has the new one already

    // These run for the class first, then for the base. Its children have gone before an object is destroyed; so may
    // its namespace and arrays, and `create` may have failed half way.
    void (*dying)(object_number) = nullptr; // before its children: the moment to hide
    void (*destroy)(object_number) = nullptr;

    // These are asked for the class first, then for the base; the first that answers ends the search.
    held (*get)(const property_request&) = nullptr;    // one reference; empty from all: what the record has
    bool (*apply)(const property_change&) = nullptr;   // the record has the new value, and loses it again at an error
    bool (*method)(method_call&) = nullptr;            // a method, or what an event does by default
    bool (*refused)(method_call&) = nullptr;           // instead of `method`, when a callback has said no
    bool (*run_modal)(const object_number&) = nullptr; // a box or a menu: a ⎕DQ that names it has begun
    bool (*hit)(const point_query&) = nullptr;         // an object without a window lies there
    std::optional<extent> (*usual_size)(const object_number&) = nullptr;   // of a new one, if its class knows better
    std::optional<rect> (*page_area)(const object_number& page) = nullptr; // that it gives a page, in the page's parent
    std::optional<rect> (*surface)(const object_number&) = nullptr;        // on which shapes in it are drawn, in pixels
    std::optional<double> (*cell_place)(const cell_query&) = nullptr;      // of a Grid: its cells are units
};

const class_routines* gui_routines_of(gui_class of); // null: no such object can be made yet

// LIMIT ERROR: The object could not be created. The first is for what needs a display, and tells what is missing there.
[[noreturn]] void gui_creation_failed();
[[noreturn]] void gui_creation_failed(const std::string& reason); // empty: nothing more is known

template <class Routine, class... Arguments>
void gui_run_base_first(const class_routines* of, Routine class_routines::* routine, Arguments&&... arguments) {
    if (!of) return;
    gui_run_base_first(of->base, routine, arguments...);
    if (of->*routine) (of->*routine)(arguments...);
}

template <class Routine, class... Arguments> // nothing for a dead object
void gui_run_routine(object_number object, Routine class_routines::* routine, Arguments&&... arguments) {
    if (const gui_record* const record = pock_object_record_or_null(object))
        gui_run_base_first(gui_routines_of(record->class_code), routine, object, arguments...);
}

template <class Answer, class Argument>
Answer gui_first_answer(object_number object, Answer (*class_routines::*routine)(Argument&), Argument& argument) {
    const gui_record* const record = pock_object_record_or_null(object);
    for (const class_routines* of = record ? gui_routines_of(record->class_code) : nullptr; of; of = of->base)
        if (of->*routine)
            if (const Answer answer = (of->*routine)(argument)) return answer;
    return {};
}

} // namespace zalvor
