#include "gui/making/saved/object_rebuild.h"

#include "classes/oo_core.h"
#include "core/doors/callin.h"
#include "core/errors/status_output.h"
#include "gui/making/object_create.h"
#include "gui/making/object_life.h"
#include "gui/making/object_members.h"
#include "gui/making/root_record.h"
#include "gui/making/saved/object_descriptions.h"
#include "gui/objects/class_routines.h"
#include "gui/objects/object_services.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/saved_record.h"
#include "gui/properties/prop_list.h"
#include "gui/properties/values/usual_settings.h"
#include "memory/values/pockutil.h"
#include "platform/process.h"
#include "platform/windows/companions.h"
#include "platform/windows/desktop/display_end.h"
#include "platform/windows/message.h"
#include "runtime/text/utf.h"
#include "spaces/doors/object_doors.h"

#include <cstring>
#include <numeric>
#include <ranges>
#include <set>

namespace zalvor {

namespace {

bool is_readable(const saved_object* saved) {
    constexpr std::int64_t head_words =
        saved_object::words_long - (sizeof(gui_settings) + sizeof(word) - 1) / sizeof(word);
    return saved->whole_type() == object_pocket::type_word && saved->block_words() >= head_words &&
           saved->class_code < gui_class_count &&
           saved->settings_bytes <= word(saved->block_words() - head_words) * sizeof(word);
}

// Frames and events that came along know the object by its pocket. So that stays, unless it is shorter than today's.
void renew_pocket(slot& space) {
    const temp_entry old{pock_share(saved_in(space.value))};
    const auto saved = [&] { return old.value.as<saved_object>(); };
    if (saved()->block_words() >= saved_object::words_long) return pock_release(saved()->origin);
    pock_new_object(space);
    saved_in(space.value)->values = std::exchange(saved()->values, held{});
    saved_in(space.value)->bindings = pock_share(saved()->bindings);
}

gui_record& enter_again(slot& space, object_number parent) {
    const temp_entry old{pock_share(saved_in(space.value))};
    const auto saved = [&] { return old.value.as<saved_object>(); };
    const auto of = gui_class(saved()->class_code);
    // An object without settings is made from its description.
    if (saved()->settings_bytes != 0) gui_drop_description(space);
    net_expunge_object_members(space);
    renew_pocket(space);

    gui_record& record = gui_enter_object(space.value.as<space_record>(), of);
    record.name = naming(saved()->name);
    record.settings = gui_saved_settings(*saved(), parent);
    if (parent) gui_link_last_child(parent, record.number);
    gui_claim_object_for_thread(record.number);
    record.settings.docked |= gui_is_described_as_docked(record.number);
    gui_store_record(record.number);
    return record;
}

class failure_notes {
  public:
    void add(const slot& space, std::u16string_view reason) {
        constexpr std::size_t name_width = 48, kept_of_long_name = 44;
        std::u16string name = ns_full_name(space.value.as<space_record>());
        if (name.size() > name_width) name = name.substr(0, kept_of_long_name) + u"...";
        name.resize(name_width, u' ');
        lines_.push_back(
            name.append(u" (").append(gui_object_type_name(ns_deref_space(space.value))).append(u"). ").append(reason));
    }
    void report() const {
        if (!lines_.empty()) gui_tell_of_rebuild_failures(lines_);
    }

  private:
    std::vector<std::u16string> lines_;
};

std::u16string why_not_rebuilt(std::uint32_t error) {
    const std::u16string told = u"Could not rebuild object";
    const std::string missing = error == err::limit ? os_missing_for_windows() : "";
    return missing.empty() ? told : told + u": " + utf16_from_utf8(missing);
}

// What could not be made, for want of a display above all, keeps its record, which is saved with the workspace. When
// that is loaded, the object is tried again. Until then it isn't: its record has this in place of an object's number.
word tried_here = 0; // another one for each workspace

// Copies of records, from before their objects are made or destroyed. Namespaces that end up without an object get
// them.
class records_in_reserve {
  public:
    void add(const slot& space) {
        temp_entry record{pock_share(saved_in(space.value))};
        pock_copy_object(record, unnamed_children::listed);
        record.value.as<saved_object>()->number = tried_here;
        records_.push(record.give());
        pockets_.push_shared(saved_in(space.value));
        spaces_.push_shared(space.value);
    }
    void give_back() {
        for (word i = 0; i < spaces_.size(); ++i)
            if (const auto space = spaces_[i].as<space_record>(); !pock_object_handle_of(space)) {
                exchange_contents(pockets_[i].get(), records_[i].get());
                pock_install(space->interface_info, pockets_[i]);
            }
    }

  private:
    static void exchange_contents(pocket* a, pocket* b) { // one is a copy of the other
        std::swap_ranges(a->words() + words_in<record_head>, a->words() + a->block_words(),
                         b->words() + words_in<record_head>);
    }
    held_list spaces_, pockets_, records_;
};

// Parents before their children, and those in the order that they had.
std::vector<word> order_of(const held_list& spaces) {
    std::vector<std::pair<unsigned, word>> keys(spaces.size());
    for (word i = 0; i < spaces.size(); ++i) {
        for (const space_record* at = ns_deref_space(spaces[i]); at; at = ns_deref_space(at->parent))
            keys[i].first += pock_object_in(at) != nullptr;
        keys[i].second = is_readable(saved_in(spaces[i])) ? saved_in(spaces[i])->position : 0;
    }
    std::vector<word> order(spaces.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, {}, [&](word i) { return keys[i]; });
    return order;
}

// The objects of ⎕SE have outlived the workspace, windows and all. They find their namespaces again. The answer is
// those whose event waited in the workspace.
std::vector<object_number> take_back_session_objects() {
    held_list spaces;
    oo_gather_spaces(spaces, [](const space_record* space) {
        return space->interface_info && !ns_is_within(space, reg.root_space.as<space_record>()) &&
               !pock_object_handle_of(space);
    });
    std::vector<object_number> without_event;
    for (word i = 0; i < spaces.size(); ++i) {
        space_record* const space = ns_deref_space(spaces[i]);
        if (!pock_object_space_came(space)) continue;
        const object_number object = pock_object_handle_of(space);
        if (std::exchange(pock_object_record(object).tick_waits, false)) without_event.push_back(object);
        if (!pock_object_record(object).parent) gui_link_last_child(root_object, object);
        gui_claim_object_for_thread(object);
    }
    pock_forget_awaited_objects();
    return without_event;
}

void gui_store_all_records() { // before the workspace or ⎕SE is packed
    pock_run_deferred_calls();
    gui_refresh_stored_record(root_object, 0);
    for (const object_number parent : gui_all_objects())
        for (unsigned position = 0; const object_number child : gui_children(parent))
            gui_refresh_stored_record(child, position++);
}

void gui_make_root() { // with a new table; a Root that came with the workspace keeps its properties
    tried_here = word(os_steady_time());
    pock_new_object_table();
    temp_entry root{pock_share(reg.root_space)};
    if (reg.gui_objects && is_readable(saved_in(root.value))) return void(enter_again(root, 0));
    pock_new_object(root);
    gui_enter_object(root.value.as<space_record>(), gui_class::root);
    gui_init_root_record();
    gui_store_record(root_object);
}

// The display goes. What has a window becomes a plain namespace with all that it holds, and is made again when the
// workspace is loaded where there is a display.
void gui_outlive_display() {
    const exec_context aside;
    const ws_uninterrupted whole;
    records_in_reserve reserve;
    const auto goes = [](object_number top) {
        const space_record* const space = pock_object_space(top);
        return gui_object_hwnd(top) != window_id::none && space &&
               ns_is_within(space, reg.root_space.as<space_record>());
    };
    err_guard([&] { // in a full workspace only the namespaces stay
        gui_store_all_records();
        for (const object_number top : gui_children(root_object) | std::views::filter(goes))
            for (const object_number object : gui_tree_of(top))
                if (const temp_entry space{pock_share(pock_object_space(object))}; space) reserve.add(space);
    });
    for (const object_number top : gui_children(root_object))
        if (goes(top)) gui_destroy_object_tree(top);
    reserve.give_back();
}

} // namespace

gui_settings gui_saved_settings(const saved_object& saved, object_number parent) {
    gui_settings settings = gui_default_settings(gui_class(saved.class_code), parent);
    std::memcpy(static_cast<void*>(&settings), &saved.settings, std::min<word>(saved.settings_bytes, sizeof settings));
    settings.class_code = gui_class(saved.class_code);
    return settings;
}

void gui_tell_of_rebuild_failures(const std::vector<std::u16string>& lines) {
    if (gui_rebuild_failures_shown) return gui_rebuild_failures_shown(lines);
    for (const std::u16string& line : lines) ide_status_write_line(line, status_category::error);
}

// All get their records first: one may use a font or a picture that comes later.
void pock_rebuild_objects(const held_list& spaces, const std::function<void(object_number)>& adjust) {
    const ws_uninterrupted whole;
    failure_notes failures;
    records_in_reserve reserve;
    std::vector<object_number> entered;
    for (const word i : order_of(spaces)) {
        temp_entry space{pock_share(spaces[i])};
        const saved_object* const saved = saved_in(space.value);
        const bool readable = is_readable(saved);
        const gui_class of_class = readable ? gui_class(saved->class_code) : gui_class{};
        const object_number parent = pock_space_object_handle(space.value.as<space_record>()->parent);
        if (readable) reserve.add(space); // this moves what was saved
        const bool supported = readable && gui_routines_of(of_class);
        const auto enter = [&] { entered.push_back(enter_again(space, parent).number); };
        if (supported && gui_may_own(parent, of_class) && !err_guard(enter)) continue;
        failures.add(space, supported ? u"Could not rebuild object" : u"Unsupported object type");
        net_expunge_object_members(space);
        pock_release(space.value.as<space_record>()->interface_info);
    }
    if (adjust) std::ranges::for_each(entered, adjust);
    const std::set<object_number> all(entered.begin(), entered.end());
    for (const object_number object : entered) {
        const temp_entry space{pock_share(pock_object_space(object))};
        const auto make = [&] {
            gui_follow_description(object, adjust);
            gui_create_object({object, nullptr, !all.contains(gui_parent_handle(object))});
        };
        const std::uint32_t error = space ? err_guard(make) : 0;
        if (!error) continue;
        if (gui_is_live(object)) failures.add(space, why_not_rebuilt(error));
        gui_destroy_object_tree(object);
    }
    for (const object_number object : entered) err_guard([object] { gui_services.restore_layout(object); });
    reserve.give_back();
    failures.report();
}

void gui_refresh_stored_record(object_number object, unsigned position) {
    if (const gui_record* const record = pock_object_record_or_null(object))
        gui_run_base_first(gui_routines_of(record->class_code), &class_routines::store, object);
    gui_services.store_layout(object);
    if (const temp_entry space{pock_share(pock_object_space(object))}; space) gui_drop_description(space);
    if (gui_is_live(object)) gui_store_record(object, position);
}

void gui_settle_arrived_objects(const std::function<void(object_number)>& adjust) {
    const std::vector<object_number> without_event = take_back_session_objects();
    pock_run_deferred_calls();
    held_list arrived;
    oo_gather_spaces(arrived, [](const space_record* space) {
        return space->interface_info && !(space->flags & space_record::is_class) && !pock_object_handle_of(space) &&
               !pock_object_in(space)->origin && // gui_settle_copy makes the copies
               pock_object_in(space)->number != tried_here;
    });
    pock_rebuild_objects(arrived, adjust);
    for (const object_number object : without_event) // last, and with what room is left: the workspace comes first
        err_guard([object] { gui_run_routine(object, &class_routines::tick_lost); });
}

std::u16string_view gui_object_type_name(const space_record* space) {
    const saved_object* const saved = saved_in(space);
    return saved && is_readable(saved) ? gui_class_name(gui_class(saved->class_code)) : u"Unrecognised object type";
}

void gui_ws_event(ws_event event) {
    switch (event) {
    case ws_event::teardown: return gui_teardown_objects();
    case ws_event::cleared:
        pock_destroy_orphan = gui_destroy_object_tree;
        os_display_leaves = gui_outlive_display;
        return gui_make_root();
    case ws_event::saving:
    case ws_event::saving_session: return gui_store_all_records();
    case ws_event::loaded:
    case ws_event::session_restored: return gui_settle_arrived_objects();
    case ws_event::after_line:
    case ws_event::idle: return gui_free_lost_objects();
    default: break;
    }
}

} // namespace zalvor
