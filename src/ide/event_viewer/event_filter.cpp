/*
 * Decides whether an event is recorded, and loads and saves the choices behind that decision. They
 * are all in the shared spy, which the options and the viewer change directly, so a change counts
 * from the next event on. The filter takes the cheap tests first: pause, moment and event number,
 * then the object.
 */
#include "ide/event_viewer/event_filter.h"

#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/settings.h"

#include <algorithm>

namespace zalvor {

namespace {

// As the settings store them: a bit for each event, a byte for each class.
template <std::size_t size> std::string bits_as_bytes(const std::bitset<size>& bits) {
    // The size must be a multiple of 8, or the last bits would have no byte. Event 13 is bit 5 of
    // byte 1, so it adds 32 there.
    std::string bytes(size / 8, '\0');
    for (std::size_t i = 0; i < size; ++i)
        if (bits[i]) bytes[i / 8] = char(bytes[i / 8] | 1 << i % 8);
    return bytes;
}

template <std::size_t size> void take_bits(std::bitset<size>& bits, const std::string& bytes) {
    // A shorter string leaves the bits beyond it as they were.
    for (std::size_t i = 0; i < std::min(size, bytes.size() * 8); ++i) bits[i] = bytes[i / 8] >> i % 8 & 1;
}

bool is_watched(object_number object) {
    // Looked up by name each time, so a new object of the same name is watched as the old one was.
    const object_number watched = spy.watched.empty() ? 0 : pock_lookup_object_name(spy.watched);
    if (watched == 0 || object == watched) return watched != 0;
    if (spy.flags & spy_settings::parent && object == gui_parent_handle(watched)) return true;
    if (spy.flags & spy_settings::descendants && gui_is_descendant(watched, object)) return true;
    return spy.flags & spy_settings::same_thread && gui_object_thread(object) == gui_object_thread(watched);
}

} // namespace

void spy_load_settings() {
    spy.apl_font = cfg_get_int("Event Viewer\\aplfont", 1);
    spy.paused = cfg_get_int("Event Viewer\\paused", 0);
    spy.on_top = cfg_get_int("Event Viewer\\topmost", 0);
    spy.flags = unsigned(cfg_get_int("Event Viewer\\flags", spy_settings::all_objects));
    spy.mode = event_moment(cfg_get_int("Event Viewer\\mode", int(event_moment::raised)));
    // At least one row; a negative number would turn into a huge size.
    spy.most_rows = std::size_t(std::max(1, cfg_get_int("Event Viewer\\maxentries", 500)));
    if (const auto events = cfg_get_setting("Event Viewer\\events")) take_bits(spy.events, *events);
    if (const auto types = cfg_get_setting("Event Viewer\\types"))
        for (std::size_t i = 0; i < std::min(spy.classes.size(), types->size()); ++i) spy.classes[i] = (*types)[i] != 0;
}

void spy_save_settings() {
    cfg_set_int("Event Viewer\\aplfont", spy.apl_font);
    cfg_set_int("Event Viewer\\paused", spy.paused);
    cfg_set_int("Event Viewer\\topmost", spy.on_top);
    cfg_set_int("Event Viewer\\flags", std::int32_t(spy.flags));
    cfg_set_int("Event Viewer\\mode", std::int32_t(spy.mode));
    cfg_set_string("Event Viewer\\events", bits_as_bytes(spy.events));
    std::string types;
    for (std::size_t i = 0; i < spy.classes.size(); ++i) types += char(spy.classes[i]);
    cfg_set_string("Event Viewer\\types", types);
}

bool spy_event_enabled(gui_event::number event) {
    // Numbers from 1000 on hang on one flag, though the bits reach to 1023. What is left, without
    // the negative ones, is a valid index.
    if (event >= std::int32_t(spy_settings::first_large_number)) return spy.flags & spy_settings::large_numbers;
    return event >= 0 && spy.events[std::size_t(event)];
}

bool spy_capture_filter(object_number object, gui_event::number event, event_moment when) {
    if (spy.paused || !(unsigned(spy.mode) & unsigned(when)) || !spy_event_enabled(event)) return false;
    if (spy.flags & spy_settings::all_objects) return true;
    const gui_record* const record = pock_object_record_or_null(object);
    // An object without a record has no class to test, but may still count through the watched
    // one.
    if (spy.flags & spy_settings::by_class && record && spy.classes[std::size_t(record->class_code)]) return true;
    return is_watched(object);
}

} // namespace zalvor
