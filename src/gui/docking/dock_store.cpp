#include "gui/docking/dock_store.h"

#include "gui/docking/dock_objects.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "gui/splitters/splitter_class.h"
#include "memory/values/pockutil.h"
#include "parts/docking/dock_site.h"
#include "parts/splits/split_layout.h"
#include "parts/splits/split_saving.h"

#include <cstring>
#include <map>

namespace zalvor {

namespace {

// Where the object keeps its docking. Programs see no such property.
constexpr prop::code saved_docking = prop::code(prop::code_limit - 1);
constexpr dock_id the_owner = UINT32_MAX; // its number changes

struct saved_entry { // its layout follows
    enum : std::uint32_t { has_place = 1, has_flags = 2 };
    dock_id key;
    std::uint32_t has, flags, state, layout_bytes;
    rect floating;
};

struct dock_store {
    std::map<dock_id, dock_entry> entries;
    bool is_read = false;
};

void read_entries(std::string_view bytes, dock_store& into) {
    constexpr rect plausible{-(1 << 20), -(1 << 20), 1 << 20, 1 << 20};
    for (saved_entry saved; bytes.size() >= sizeof saved; bytes.remove_prefix(saved.layout_bytes)) {
        std::memcpy(&saved, bytes.data(), sizeof saved);
        bytes.remove_prefix(sizeof saved);
        if (saved.layout_bytes > bytes.size() || saved.state > unsigned(window_state::maximised)) return;
        dock_entry& entry = into.entries[saved.key];
        if (saved.has & saved.has_place) entry.floating = saved.floating & plausible;
        if (saved.has & saved.has_flags) entry.flags = saved.flags;
        entry.state = window_state(saved.state);
        entry.layout = bytes.substr(0, saved.layout_bytes);
    }
}

std::map<dock_id, dock_entry>& entries_of(object_number owner) {
    dock_store& store = gui_native<dock_store>(owner);
    const held bytes = gui_stored(owner, saved_docking);
    if (!std::exchange(store.is_read, true) && bytes && bytes->is_array() && bytes->element() == element_type::wchar8)
        read_entries({bytes->data<char>(), std::size_t(bytes->item_count())}, store);
    return store.entries;
}

void write_entries(object_number owner) {
    std::string bytes;
    for (const auto& [key, entry] : entries_of(owner)) {
        const saved_entry saved{key,
                                entry.floating.has_value() * saved.has_place |
                                    entry.flags.has_value() * saved.has_flags,
                                entry.flags.value_or(0),
                                std::uint32_t(entry.state),
                                std::uint32_t(entry.layout.size()),
                                entry.floating.value_or(rect{})};
        bytes.append(reinterpret_cast<const char*>(&saved), sizeof saved).append(entry.layout);
    }
    temp_entry value{bytes.empty() ? held{} : pock_from_bytes(bytes)};
    gui_store(owner, saved_docking, value);
}

// In a layout a child goes by its place among these, counted from 1: numbers change, and copies lose the unnamed.
std::vector<object_number> named_children(object_number object) {
    std::vector<object_number> children = gui_children(object);
    std::erase_if(children, [](object_number child) { return pock_object_record(child).name == naming::none; });
    return children;
}

// A window without an object keeps its docking in ⎕SE: that is what gui_current_form answers.
object_number ctl_dock_store_owner(window_id window) {
    if (const object_number own = win_window_object(window)) return own;
    return gui_is_live(gui_current_form()) ? gui_current_form() : root_object;
}

bool has_a_store(object_number object) {
    const gui_record* const record = pock_object_record_or_null(object);
    return record && record->kind <= record_kind::window;
}

} // namespace

dock_entry* win_dock_entry(object_number owner, dock_id key) {
    if (!gui_is_live(owner)) return nullptr;
    const auto found = entries_of(owner).find(key == dock_id(owner) ? the_owner : key);
    return found == entries_of(owner).end() ? nullptr : &found->second;
}

dock_entry& win_dock_entry_make(object_number owner, dock_id key) {
    return entries_of(owner)[key == dock_id(owner) ? the_owner : key];
}

void win_dock_clear(object_number owner) { entries_of(owner).clear(); }

dock_entry* ctl_dock_kept_entry(window_id window, dock_id key, dock_entry_missing if_missing) {
    const object_number owner = ctl_dock_store_owner(window);
    if (!gui_is_live(owner)) return nullptr;
    return if_missing == dock_entry_missing::is_made ? &win_dock_entry_make(owner, key) : win_dock_entry(owner, key);
}

void win_dock_save_object_layout(object_number object) {
    if (!has_a_store(object)) return;
    if (const window_id window = gui_object_hwnd(object); split_has_layout(window) || win_dock_entry(object, object)) {
        const std::vector<object_number> children = named_children(object);
        const auto name_of = [&](object_number child) {
            const auto found = std::ranges::find(children, child);
            return std::uint32_t(found == children.end() ? 0 : found - children.begin() + 1);
        };
        win_dock_entry_make(object, object).layout =
            split_save_layout(window, {[&](window_id pane) { return name_of(win_window_object(pane)); }, name_of});
    }
    if (object == gui_current_form()) win_dock_save_layout(ctl_dock_session_frame);
    write_entries(object);
}

void win_dock_restore_object_layout(object_number object) {
    gui_restore_splitter(object);
    gui_restore_docked(object);
    const dock_entry* const entry =
        has_a_store(object) && gui_stored(object, saved_docking) ? win_dock_entry(object, object) : nullptr;
    if (!entry || entry->layout.empty()) return;
    const std::vector<object_number> children = named_children(object);
    const auto child = [&](std::uint32_t name) { return name <= children.size() ? children[name - 1] : 0; };
    gui_install_layout(object);
    split_restore_layout(
        gui_object_hwnd(object), std::string(entry->layout),
        {[&](std::uint32_t name) { return name ? gui_object_hwnd(child(name)) : window_id::none; },
         [&](std::uint32_t name) { return gui_is(child(name), gui_class::splitter) ? child(name) : 0; }});
}

} // namespace zalvor
