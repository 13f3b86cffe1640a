/*
 * Wraps a namespace in a counted object with a table of functions, through which other programs
 * describe it, call its members and listen to its events. ole_dispatch_of_space finds the object
 * in all_served or makes it. Calls make the namespace the current one in `within`, look the member
 * up in served_members and go on to srv_invoke_member. Events go the other way, from
 * com_fire_event through ole_fire_event to the listeners' sinks. When the workspace or a control
 * goes, its objects stay, with `lives` false, until their last holder releases them.
 */
#include "com/server/served_object.h"

#include "codes/err.h"
#include "com/client/last_error.h"
#include "com/home_thread.h"
#include "com/server/served_call.h"
#include "com/server/stock_properties.h"
#include "com/types/component_files.h"
#include "com/types/type_writer.h"
#include "com/values/from_value.h"
#include "com/values/status_names.h"
#include "com/values/to_value.h"
#include "core/errors/status_output.h"
#include "memory/heap/memory1.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "runtime/text/utf.h"
#include "spaces/doors/foreign_doors.h"
#include "spaces/levels.h"

#include <algorithm>
#include <set>

namespace zalvor {

namespace {

// The namespaces that are being served, in a vector of the workspace: their objects know their places there.
namespace spaces {

held& root() { return reg.com_served_spaces; }

// Takes the first empty place, or doubles the vector if there is none: 0 places become 8, and 8
// become 16. The old items keep their places, since served objects have stored these, and the new
// one goes to `room`, the first place behind them.
word keep(held space) {
    temp_entry kept{pock_share(space)};
    const word room = root() ? root()->item_count() : 0;
    for (word i = 0; i < room; ++i)
        if (!root()->items()[i]) {
            root()->items()[i] = kept.give();
            return i;
        }
    constexpr word fewest = 8;
    pocket* const larger = pock_new(element_type::nested, 1, std::max(2 * room, fewest));
    std::fill_n(larger->items(), larger->item_count(), held{});
    for (word i = 0; i < room; ++i) std::swap(larger->items()[i], root()->items()[i]);
    held before = std::exchange(root(), held(larger));
    pock_release(before);
    root()->items()[room] = kept.give();
    return room;
}

// Empties the place before the release, so the vector no longer refers to the namespace by then.
// The vector isn't shortened, which would upset the places of others.
void drop(word place) {
    held space = std::exchange(root()->items()[place], held{});
    pock_release(space);
}

} // namespace spaces

constexpr std::int32_t disconnected = com_nobody_at_home; // its workspace has gone

struct listener {
    std::uint32_t cookie;
    com_object sink;
};

struct served_object : zalvor_object {
    object_number control = 0; // an ActiveXControl, which lasts as long as its form, whoever has it
    word place = 0;            // else that of its namespace, which is kept
    bool lives = true;
    std::uint32_t latest_cookie = 0;
    com_references references{1};
    // Filled only after `control` or `place` is set, since server() needs one of them.
    std::optional<served_members> members;
    std::set<std::string> descriptions; // all that have been asked for: these are good as long as the object
    std::vector<listener> listeners;    // the latest first

    // Ask only while `lives` is true: teardown releases the vector that is read here.
    held space() const { return control ? gui_object_space(control) : spaces::root()->items()[place]; }
    object_number server() const {
        const object_number number = pock_object_handle_of(space());
        return ole_is_server(number) ? number : 0;
    }
};

// Made on the heap and not deleted, so no static destructor takes it away from an object that is
// released late in the program's exit.
std::vector<served_object*>& all_served = *new std::vector<served_object*>;

served_object& served(zalvor_object* object) { return *static_cast<served_object*>(object); }

// What a function of the interface does with the namespace as the current one. No exception leaves it.
template <class Act> std::int32_t within(served_object& object, Act act) {
    if (!object.lives || !object.space()) return disconnected;
    try {
        const space_guard back;
        ns_switch_to_space(object.space());
        return act();
    } catch (...) {
        return com_status_from_exception();
    }
}

std::u16string name_of(const served_object& object) {
    const object_number server = object.server();
    return server ? ole_progid_text(server) : u"Namespace";
}

std::uint32_t hold(zalvor_object* object) { return served(object).references.hold(); }

std::uint32_t release(zalvor_object* object) {
    return served(object).references.release([own = &served(object)] {
        std::erase(all_served, own);
        // A control has taken no place, and after teardown there is no vector to clear.
        if (own->lives && !own->control) spaces::drop(own->place);
        delete own;
    });
}

// An object whose namespace has gone answers only to the two general ids, since name_of needs the
// namespace. The third id is computed as served_members::describe does it, so the one in the
// description is accepted here.
std::int32_t query(zalvor_object* object, const char* id, void** found) {
    const std::string_view wanted(id);
    bool known = wanted == ZALVOR_ID_UNKNOWN || wanted == ZALVOR_ID_DISPATCH;
    *found = nullptr;
    if (!known && served(object).lives) known = wanted == com_id_of_name(name_of(served(object)) + u"Disp");
    if (!known) return ZALVOR_E_NOINTERFACE;
    hold(object);
    *found = object;
    return ZALVOR_S_OK;
}

// Null if the namespace has gone or describing it fails. A set doesn't move its strings when
// others are added, so earlier pointers stay good, and an unchanged description gives the same
// pointer again.
const char* types(zalvor_object* object) {
    served_object& own = served(object);
    const char* description = nullptr;
    within(own, [&] {
        description = own.descriptions.insert(tlib_write_text(own.members->describe(name_of(own)))).first->c_str();
        return ZALVOR_S_OK;
    });
    return description;
}

std::int32_t find(zalvor_object* object, const char* name, std::int32_t* number) {
    served_object& own = served(object);
    return within(own, [&] {
        const std::optional<std::int32_t> found = own.members->number_of(utf16_from_utf8(name));
        *number = found.value_or(0);
        return found ? ZALVOR_S_OK : ZALVOR_UNKNOWN_NAME;
    });
}

std::int32_t invoke(zalvor_object* object, zalvor_call* call) {
    served_object& own = served(object);
    // The called code may release the last reference to this object, which must last until
    // `within` is done with it.
    const com_object held_meanwhile = com_object::held(object);
    return within(own, [&] {
        const std::shared_ptr<const served_member> member = own.members->member_of(call->member, call->how);
        if (member) return srv_invoke_member(own.server(), *member, *call);
        // Stock properties come second, so a member that the control declares under the same
        // number wins.
        return own.control ? ocx_stock_property(own.control, *call) : std::int32_t(ZALVOR_MEMBER_NOT_FOUND);
    });
}

// The interface asked for isn't looked at: each sink gets all events. Cookies count up from 1.
std::int32_t connect(zalvor_object* object, const char*, zalvor_object* sink, std::uint32_t* cookie) {
    served_object& own = served(object);
    if (!own.lives) return disconnected;
    *cookie = ++own.latest_cookie;
    own.listeners.insert(own.listeners.begin(), {*cookie, com_object::held(sink)});
    return ZALVOR_S_OK;
}

// Doesn't ask whether the object still lives, so a listener can leave after the namespace has
// gone.
std::int32_t disconnect(zalvor_object* object, std::uint32_t cookie) {
    constexpr auto no_connection = std::int32_t(0x80040200);
    std::vector<listener>& all = served(object).listeners;
    const auto found = std::ranges::find(all, cookie, &listener::cookie);
    if (found == all.end()) return no_connection;
    const com_object sink = std::move(found->sink); // whose release may come back here
    all.erase(found);
    return ZALVOR_S_OK;
}

// Its address also marks an object as one of ours: ole_is_served compares it.
constexpr zalvor_methods methods = com_methods_at_home<query, hold, release, types, find, invoke, connect, disconnect>;

// Compares the namespaces behind the references, so two references to one namespace find the same
// object. Dead objects are passed over, and a new one is made in their stead.
served_object* served_already(held space) {
    for (served_object* const one : all_served)
        if (one->lives && one->space() && ns_deref_space(one->space()) == ns_deref_space(space)) return one;
    return nullptr;
}

} // namespace

com_object ole_dispatch_of_space(held space) {
    if (served_object* const known = served_already(space)) return com_object::held(known);
    auto made = std::make_unique<served_object>();
    made->methods = &methods;
    if (const object_number object = pock_object_handle_of(space); gui_is(object, gui_class::active_x_control))
        made->control = object;
    else
        made->place = spaces::keep(ns_deref_space(space)->reference);
    made->members.emplace(made->server());
    all_served.push_back(made.get());
    // Takes over the one reference that the object was made with, so there is no hold here.
    return com_object(made.release());
}

bool ole_is_served(const zalvor_object* object) { return object->methods == &methods; }

std::int32_t ole_fire_event(held space, std::u16string_view event, slot& arguments) {
    served_object* const source = served_already(space);
    const object_number server = pock_object_handle_of(space);
    const std::vector<declared_export> declared = export_declarations(server);
    const declared_export* const about = export_find(declared, export_kind::event, event);
    // Comes before the test for listeners, so an undeclared event is a DOMAIN ERROR even if nobody
    // listens.
    if (!about) err_signal(err::domain);
    if (!source) return ZALVOR_S_OK; // nobody listens

    const word count = arguments->item_count();
    const auto type_of = [&](word i) {
        return i < about->member.parameters.size() ? about->member.parameters[i].type
                                                   : tlib_type{.code = ZALVOR_VT_VARIANT};
    };
    std::vector<com_variant> values;
    for (word i = 0; i < count; ++i) {
        temp_entry item{pock_item_at(arguments, i)};
        values.push_back(com_array_to_variant(item, type_of(i)));
    }
    std::vector<zalvor_value> given(values.begin(), values.end());
    // A second pass, because push_back may move the values while they are being gathered, and
    // `place` has to point at their final position. All listeners get the same values, so each
    // sees what the one before it has changed.
    for (word i = 0; i < count; ++i) {
        if (!(type_of(i).code & ZALVOR_VT_BYREF)) continue;
        given[i].type = std::uint16_t(ZALVOR_VT_BYREF | values[i].type);
        given[i].place = &values[i];
    }
    std::int32_t id = about->member.id, status = ZALVOR_S_OK;
    // Counts events with an id of their own too, as served_members::describe does. The two must
    // agree, or listeners would get numbers that the description doesn't have.
    if (!about->has_id) { // its place among the events
        id = first_event_id;
        for (const declared_export* one = declared.data(); one != about; ++one) id += one->kind == export_kind::event;
    }
    const com_object held_meanwhile = com_object::held(source);
    // Goes through a copy, since a listener may connect or disconnect during its call. One that is
    // disconnected meanwhile is still called in this round.
    for (const listener& one : std::vector(source->listeners)) {
        com_fault fault;
        zalvor_call call{id, ZALVOR_CALL, std::uint32_t(given.size()), given.data(), nullptr, &fault};
        // The latest listener is called first, so the status that remains is that of the one that
        // connected first.
        status = one.sink->invoke(one.sink.get(), &call);
        ws_meet_interrupt();
        if (fault.description && *fault.description) ide_status_printf(u"%ls", com_wide_text(fault.description));
    }
    for (word i = 0; i < count; ++i) {
        if (!(given[i].type & ZALVOR_VT_BYREF)) continue;
        held now = com_variant_to_array(values[i], nullptr); // may move the arguments
        std::swap(arguments->items()[i], now);
        pock_release(now);
    }
    return status;
}

// The right argument holds the event's name in item 1 and its arguments from item 2 on: 4 items
// make 2 arguments. Item 0 isn't read here. The result is the arguments as the listeners leave
// them; the status is dropped.
action com_fire_event(object_number object) {
    constexpr word name_item = 1, first_argument = 2;
    if (!ole_is_server(object)) return action::act_none;
    const temp_entry message{pock_share(reg.right.value)}, space{pock_share(gui_object_space(object))};
    if (message->item_count() < first_argument) err_signal(err::length);
    if (!message->items()[name_item]->is_character()) err_signal(err::domain);
    temp_entry arguments{pock_vector_of(message->item_count() - first_argument,
                                        [&](word i) { return pock_share(message->items()[first_argument + i]); })};
    ole_fire_event(space.value, pock_to_u16(message->items()[name_item].get()), arguments);
    if (arguments->item_count()) pock_simplify(arguments);
    reg.result.set(arguments.give());
    return action::act_none;
}

// Only marks the objects. Other programs may still hold them, so they are deleted by their last
// release.
void ole_control_gone(object_number control) {
    for (served_object* const one : all_served)
        if (one->control == control) one->lives = false;
}

void srv_ws_event(ws_event event) {
    if (event != ws_event::teardown) return;
    // Must come before the vector is released: a later release of an object then leaves its place
    // alone.
    for (served_object* const one : all_served) one->lives = false;
    pock_release(spaces::root());
}

} // namespace zalvor
