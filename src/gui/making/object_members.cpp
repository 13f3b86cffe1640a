/*
 * Lets programs use an object's properties, events and methods as names inside its namespace.
 * gui_resolve_member is given an unknown name and fills its symbol with a cell for a property or
 * event, or with a function for a method. Later reads, assignments and calls arrive at the
 * gui_member functions, which find the object through the namespace kept in that cell or function.
 * Whether members show at all depends on ⎕WX, on a setting of the Root and on a flag for the
 * session.
 */
#include "gui/making/object_members.h"

#include "core/doors/external.h"
#include "core/quadsym.h"
#include "gui/classes/class_lists.h"
#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/foreign_codes.h"
#include "gui/classes/codes/frame_codes.h"
#include "gui/classes/codes/media_codes.h"
#include "gui/classes/codes/net_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/picker_codes.h"
#include "gui/classes/codes/print_codes.h"
#include "gui/classes/codes/scroll_codes.h"
#include "gui/classes/codes/session_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/classes/event_names.h"
#include "gui/events/qnq.h"
#include "gui/making/callers_space.h"
#include "gui/making/object_get.h"
#include "gui/making/object_set.h"
#include "gui/properties/bindings.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "runtime/settings/settings.h"
#include "spaces/doors/foreign_doors.h"
#include "spaces/doors/member_doors.h"
#include "spaces/doors/net_doors.h"
#include "spaces/doors/sibling_doors.h"
#include "spaces/levels.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

struct member_cell : value_cell { // its owner is the object's namespace
    word member;                  // 6  a property's code or an event's number
};
// The number must lie at the word that cell_word names, or code that reads cells by word index
// would pick up something else.
static_assert(offsetof(member_cell, member) == cell_word::member * sizeof(word));

struct method_function : external_function {
    held space;  // 5  the object's
    word method; // 6
};

// A name that starts so is tried as an event: onSelect is looked up as Select.
constexpr std::u16string_view event_prefix = u"on";

// clang-format off
constexpr event_row without_argument = [] {
    using namespace gui_event;
    // These methods take no right argument. A method in neither this row nor the next must be
    // given one.
    return event_row{
        select, gui_event::close, detach, gui_event::wait, flush, get_focus, get_focus_obj, get_command_line,
        get_command_line_args, get_service_state, mdi_cascade, mdi_arrange, print, setup, new_page, gui_event::abort,
        make_png, make_gif, get_visible_range, get_min_size, progress_step, anim_close, anim_stop, cancel_to_close,
        page_apply, page_back, page_next, page_finish, tcp_close, tcp_get_host_id, get_zoom_level, list_type_libs,
        ole_unregister, ole_list_event_sinks, show_properties, msg_btn1, msg_btn2, msg_btn3, drop_down, close_up,
        gui_event::timer, idle, clip_change, get_all_events};
}();
constexpr event_row with_or_without_argument = [] {
    using namespace gui_event;
    // These methods can be called either way. They must not stand in the row above as well, or the
    // function would lack the flag for a right argument but have the one that makes it optional.
    return event_row{file_read, file_write, choose_font, show_sip, show_dev_tools};
}();
// clang-format on

// Null unless the current space is an object's, and shows its members.
const gui_record* exposed_object() {
    if (!gui_exposes_members(reg.current_space)) return nullptr;
    // ⎕WX of 0 hides the members of the current space. The Root is exempt, as its own setting has
    // already decided in gui_exposes_members.
    const bool hidden =
        reg.current_space != reg.root_space && pock_item_int(sysfn_sysvar_slot(sysvar::wx)->get(), 0, 0) == 0;
    return hidden ? nullptr : pock_object_record_or_null(pock_object_handle_of(reg.current_space));
}

// The cell keeps the namespace and not the object's number. The object is therefore looked up at
// each use, and a cell that outlives it does not act on another object.
held make_cell(unsigned subtype, word member) {
    const auto cell = exec_new_cell<member_cell>(subtype);
    cell->owner = pock_share(ns_current_space()->reference);
    cell->member = member;
    return cell;
}

} // namespace

held gui_make_event_cell(gui_event::number event) { return make_cell(indirect::gui_event, word(event)); }

namespace {

held gui_make_method_cell(gui_event::number method) {
    // The flags follow from the two rows. Flush gets neither flag for a right argument, ShowSIP
    // gets both, and a method in neither row gets header::right alone.
    std::uint32_t flags = header::valid | header::result;
    if (!without_argument.has(method)) flags |= header::right;
    if (with_or_without_argument.has(method)) flags |= external_function::right_optional;
    const auto function = static_cast<method_function*>(ws_alloc(words_in<method_function>));
    function->count = 1;
    function->type = external_function::type_word(external_kind::gui_method, flags);
    function->name = function->owner = {};
    function->space = pock_share(ns_current_space()->reference);
    function->method = word(method);
    return function;
}

// A property wins over a method of the same name, and a method over an event. A hidden property is
// passed over, so its name can still be found as one of the others.
held make_member(std::u16string_view name, gui_class of) { // empty: the class has none of that name
    const std::optional<prop::code> code = gui_find_exact_property(name, of);
    // The cell for Event carries the code for all events, which gui_get_property does not
    // translate. Code that checks access has to map it back to Event.
    if (code && !(gui_class_props(*code, of) & access_bit::hidden))
        return make_cell(indirect::gui_property, *code == prop::event ? prop::all_events : *code);
    if (const auto method = evt_member_number(name, of, or_events::yes)) return gui_make_method_cell(*method);
    if (!name.starts_with(event_prefix)) return {};
    const std::optional<found_event> event = evt_find_class_event(name.substr(event_prefix.size()), of);
    return event ? make_cell(indirect::gui_event, word(event->number)) : held{};
}

struct member_of_object {
    object_number object;
    word member;
};
// The number is read from the record and not taken from the handle, so that a handle without an
// object is caught here, before a caller uses it.
member_of_object member_in(const slot& cell) { // VALUE ERROR when the object has gone
    const auto found = cell.value.as<member_cell>();
    return {pock_object_record(pock_object_handle_of(found->owner)).number, found->member};
}

// The configuration is read once, at the first call. After that the flag lives in memory, and the
// reference lets gui_toggle_expose change it.
bool& session_exposes() {
    static bool does = cfg_get_int("PropertyExposeSE", 0) != 0;
    return does;
}

// The slot of ⎕WX is that of the current space, so the space is switched for the reading and
// switched back by the guard.
bool wx_in(held space) {
    const space_guard back;
    ns_switch_to_space(space);
    return pock_item_int(sysfn_sysvar_slot(sysvar::wx)->get(), 0, 0) != 0;
}

void set_wx_in(held space, bool wanted) {
    const space_guard back;
    ns_switch_to_space(space);
    // The assignment takes its value from reg.right, so what the caller had there is put aside and
    // brought back afterwards.
    temp_entry right;
    right.take(reg.right);
    reg.right.set(pock_bool(wanted));
    sysfn_sysvar_assign(sysvar::wx);
    reg.right.take(right);
}

// A control of Windows Forms has such properties too, but its window is one of ours.
bool is_place(const slot& name) {
    const std::u16string_view text = name.value.as<symtab_entry>()->text();
    return text == u"Size" || text == u"Posn";
}

} // namespace

unsigned gui_expose_state() {
    // The session counts as exposed when both its flag and ⎕WX in ⎕SE are on. The other two bits
    // each rest on a single setting.
    return (session_exposes() && wx_in(*sysfn_sysvar_slot(sysvar::se)) ? expose_flag::session : 0u) |
           (pock_object_record(root_object).settings.expose_root ? expose_flag::root : 0u) |
           (wx_in(reg.root_space) ? expose_flag::gui : 0u);
}

void gui_toggle_expose(unsigned flag) {
    // The new state is the opposite of the reported one, and one flag is changed in each call. If
    // the session's flag is on but ⎕WX in ⎕SE is 0, the session is reported as off, so both are
    // set to 1.
    const bool now = !(gui_expose_state() & flag);
    if (flag == expose_flag::root) pock_object_record(root_object).settings.expose_root = now;
    if (flag == expose_flag::gui) set_wx_in(reg.root_space, now);
    if (flag != expose_flag::session) return;
    session_exposes() = now;
    set_wx_in(*sysfn_sysvar_slot(sysvar::se), now);
}

// Tells whether gui_resolve_member is worth calling for names in this space. A space without an
// object can still qualify, as one with siblings or as part of a type's path. The session and the
// Root have their own switches, and other objects qualify always. ⎕WX is left to exposed_object.
bool gui_exposes_members(held space) {
    if (oo_may_make_sibling_cell(space)) return true; // gui_resolve_member knows those too
    if (ns_has_flag(space, space_record::type_path)) return true;
    const gui_record* const record = pock_object_record_or_null(pock_object_handle_of(space));
    if (!record) return false;
    if (record->class_code == gui_class::session) return session_exposes();
    return record->number != root_object || record->settings.expose_root;
}

// True means that the name has been given a meaning. The order sets which meaning wins: a sibling,
// then a COM member, then .NET, and last the object's own members.
bool gui_resolve_member(slot& name) {
    if (oo_make_sibling_cell(name.value.as<symtab_entry>()->text())) return true;
    if (com_resolve_member(name)) return true;
    const bool of_type = ns_current_space()->flags & space_record::type_path;
    const object_number object = pock_object_handle_of(reg.current_space);
    // For a control of Windows Forms, Size and Posn skip the .NET lookup and reach the object's
    // own properties below.
    const bool of_dotnet = of_type || gui_is(object, gui_class::net_client) || gui_is(object, gui_class::net_type) ||
                           (gui_is(object, gui_class::net_control) && !is_place(name));
    if (of_dotnet && net_resolve_name_via_using(name)) return true;
    // A space on the path of a type has no GUI members to try, so the search ends here.
    if (of_type) return false;
    const gui_record* const record = exposed_object();
    if (!record) return false;
    // The name is copied for the lookup, and the symbol is fetched from its slot again below, so
    // no view into the symbol is held while the member is made.
    const held member = make_member(std::u16string(name.value.as<symtab_entry>()->text()), record->class_code);
    if (!member) return false;
    const auto entry = name.value.as<symtab_entry>();
    entry->value = member;
    // Cells for events are classed as properties too, since they are also read and assigned. Only
    // a function is classed as a method.
    entry->classify(exec_is_cell(member) ? name_class::property : name_class::method);
    return true;
}

namespace {

std::vector<std::u16string> known_member_names(member_kind kind) {
    // A space with a .NET handle gives the names of .NET alone. Otherwise the COM names come first
    // and those of the GUI class after them, unless the members are hidden, which gives an empty
    // list.
    if (const word handle = net_handle_of_value(reg.current_space)) return net_member_names(handle, kind);
    const gui_record* const record = exposed_object();
    if (!record) return {};
    std::vector<std::u16string> names = com_member_names(kind);
    std::vector<std::u16string> own;
    switch (kind) {
    case member_kind::property: own = gui_prop_names(record->class_code); break;
    case member_kind::method: own = evt_method_names(record->class_code); break;
    case member_kind::event: own = evt_event_names(record->class_code); break;
    }
    names.insert(names.end(), own.begin(), own.end());
    return names;
}

} // namespace

std::vector<std::u16string> gui_member_names(member_kind kind) {
    // The COM object is looked for first, so that its names can be in the list. The other overload
    // leaves this step out.
    com_find_object();
    return known_member_names(kind);
}

void net_expunge_object_members(const slot& space) {
    const auto expunge_in = [](held table) {
        // The symbols are collected before the first is erased, because erasing changes the table
        // that is being walked.
        std::vector<symtab_entry*> members;
        sym_each_defined(table, [&](symtab_entry* entry) {
            if (gui_is_member(entry)) members.push_back(entry);
        });
        for (symtab_entry* const entry : members) sysfn_expunge_symbol(entry);
    };
    const space_record* const record = ns_deref_space(space.value);
    expunge_in(record->table);
    // Members may have been resolved in the table of a class level as well as in the space itself,
    // so each level is cleared too. What the program defined itself stays.
    for (const class_level* level = oo_first_level(record); level; level = level->next()) expunge_in(level->table);
}

held gui_member_get_property(slot& cell) {
    const auto [object, member] = member_in(cell);
    const gui_class of = pock_object_record(object).class_code;
    const auto code = prop::code(member);
    // The class must have the property before gui_get_property is called, so the access is checked
    // here. The cell's code for all events has to be checked as Event.
    if (!(gui_class_props(code == prop::all_events ? prop::event : code, of) & access_bit::readable))
        err_signal(err::domain);
    const in_callers_space names(si_top());
    return gui_get_property(object, code);
}

// The cell is in reg.left and the new value in reg.right. Access is not tested here, unlike for
// reading, so a refusal has to come from gui_set_one_property.
action gui_member_set_property() {
    const auto [object, code] = member_in(reg.left);
    const in_callers_space names(below_assignment());
    gui_set_one_property(object, prop::code(code), reg.right);
    return action::act_none;
}

held gui_member_get_event(slot& cell) {
    const auto [object, event] = member_in(cell);
    const in_callers_space names(si_top());
    return gui_event_row(temp_entry{pock_share(gui_bindings(object))}, std::int32_t(event));
}

action gui_member_set_event() {
    const auto [object, event] = member_in(reg.left);
    const in_callers_space names(below_assignment());
    // The work is done on a local entry, and the object gets the list back only after the binding
    // has been accepted. An error leaves before gui_change_bindings, so the class does not hear of
    // a change that failed.
    temp_entry list{pock_share(gui_bindings(object))};
    try {
        gui_set_event_binding(list, std::int32_t(event), reg.right);
    } catch (apl_error& error) {
        // The error names the event as the program wrote it, with the prefix in front.
        gui_give_reason(error, std::u16string(u"on").append(gui_event_name(std::int32_t(event))), reg.right);
        throw;
    }
    gui_change_bindings(object, list);
    return action::act_none;
}

action gui_member_call_method() {
    const auto function = reg.function.as<method_function>();
    // The function holds its namespace, so the object is looked up at each call. A function that
    // was kept after its object went gives an error here and does not run.
    const object_number object = pock_object_record(pock_object_handle_of(function->space)).number;
    const auto method = gui_event::number(function->method);
    if (method == gui_event::wait) return evt_call_method_syntax(object, method); // it goes on when we have returned
    // The guard lasts until this function returns. That suits methods that finish within the call,
    // which is why Wait has been handled before it.
    const in_callers_space names(si_top());
    return evt_call_method_syntax(object, method);
}

action ibeam_expose_root() {
    if (!reg.right->is_numeric() || reg.right->item_count() != 1) err_signal(err::domain);
    // Just 0 and 1 are accepted. The result is the setting as it was before, so a program can put
    // it back later.
    const std::int64_t wanted = pock_item_int(reg.right.get(), 0, 0);
    if (wanted != 0 && wanted != 1) err_signal(err::domain);
    // Names already resolved would go on working after the Root is hidden, so they are erased from
    // its space when the setting is turned off.
    if (!wanted) net_expunge_object_members(temp_entry{pock_share(reg.root_space)});
    return give(pock_bool(std::exchange(pock_object_record(root_object).settings.expose_root, wanted)));
}

// While a name is typed, no program is started to ask it for more.
name_list gui_member_names(std::u16string_view) {
    name_list names;
    // The text typed so far is not used: the list holds the names of all three kinds, in this
    // order, unsorted and with possible duplicates, and narrowing it is left to the caller.
    for (const member_kind kind : {member_kind::property, member_kind::event, member_kind::method}) {
        const name_list more = known_member_names(kind);
        names.insert(names.end(), more.begin(), more.end());
    }
    return names;
}

} // namespace zalvor
