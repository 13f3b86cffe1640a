// TabControl and TabButton. The control shows its buttons in a tab_row, and keeps its pages inside that row's pane.
#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/common/window_class.h"
#include "gui/events/lost_control.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/fonts/object_fonts.h"
#include "gui/graphics/images/image_list_class.h"
#include "gui/input/dialog_keys.h"
#include "gui/input/focus_events.h"
#include "gui/input/hints.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/tab_links.h"
#include "gui/places/places.h"
#include "gui/properties/style_words.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/text_values.h"
#include "gui/properties/values/value_makers.h"
#include "gui/tabs/tab_classes.h"
#include "gui/tabs/tab_pages.h"
#include "gui/windows/placement.h"
#include "parts/tabs/tab_row.h"
#include "platform/windows/input.h"

namespace zalvor {

namespace {

using c = gui_class;

struct control_state {
    window_id shown_page = window_id::none; // it stays while a tab without a page is chosen
};

tab_row& row_of(object_number control) { return gui_native<tab_row>(control); }

bool has_keyword(object_number control, prop::code code, std::u16string_view word) {
    return win_style_keyword(settings_of(control), code) == word;
}

// From the properties to the row.

std::optional<extent> fixed_tab_size(object_number control) {
    constexpr double not_fixed = -1;
    const gui_settings& of = settings_of(control);
    if (of.tab_width == not_fixed || of.tab_height == not_fixed) return {};
    const rect pixels =
        gui_user_to_pixel_extent(gui_units_of(control), {0, 0, float(of.tab_width), float(of.tab_height)});
    const auto possible = [](int length) { return std::clamp(std::abs(length), 1, INT16_MAX); };
    return extent{possible(pixels.width()), possible(pixels.height())};
}

template <class Choice>
Choice choice_of(object_number control, prop::code code, Choice otherwise,
                 std::initializer_list<std::pair<std::u16string_view, Choice>> choices) {
    for (const auto& [word, choice] : choices)
        if (has_keyword(control, code, word)) return choice;
    return otherwise;
}

tab_row_plan plan_of(object_number control) {
    const gui_settings& of = settings_of(control);
    return {.bounds = gui_get_rect(control),
            .face = win_font_or_usual(control),
            .side = choice_of(control, prop::tabs_align, box_side::top,
                              {{u"Left", box_side::left}, {u"Right", box_side::right}, {u"Bottom", box_side::bottom}}),
            .look = choice_of(control, prop::control_style, tab_look::tabs,
                              {{u"FlatTabs", tab_look::flat_tabs},
                               {u"Buttons", tab_look::buttons},
                               {u"FlatButtons", tab_look::flat_buttons}}),
            .label = choice_of(control, prop::tab_justify, tab_label::centred,
                               {{u"IconEdge", tab_label::picture_at_edge}, {u"Edge", tab_label::at_edge}}),
            .tab_size = fixed_tab_size(control),
            .several_rows = win_style_flag(of, prop::multi_line),
            .fills_rows = has_keyword(control, prop::tabs_justify, u"Right"),
            .opposite = win_style_flag(of, prop::scroll_opposite),
            .hot_track = win_style_flag(of, prop::hot_track),
            .separators = win_style_flag(of, prop::flat_separators)};
}

std::vector<tab_face> faces_of(object_number control) {
    std::vector<tab_face> faces;
    for (const object_number tab : gui_children(control)) {
        if (!gui_is(tab, c::tab_button) || !settings_of(tab).visible || pock_object_record(tab).dying) continue;
        faces.push_back(
            {tab, gui_stored_text(tab, prop::caption), img_indexed_picture(tab), settings_of(tab).state != 0});
    }
    return faces;
}

void ctl_tabcontrol_fit_page(object_number page, rect area) {
    const window_id window = gui_object_hwnd(page);
    if (window != window_id::none && os_window_rect(window) != area)
        swin_configure_child(page, gui_window_to_client_rect(page, area));
}

void fit_pages(object_number control) {
    if (gui_object_hwnd(control) == window_id::none || gui_get_rect(control).empty()) return;
    for (const object_number child : gui_children(control))
        if (gui_is(child, c::sub_form) && gui_is_live(control))
            ctl_tabcontrol_fit_page(child, row_of(control).page_area());
}

void ctl_tabcontrol_layout_pages(object_number control) {
    if (gui_object_hwnd(control) == window_id::none || pock_object_record(control).dying) return;
    row_of(control).arrange(plan_of(control), faces_of(control), ctl_tab_selection(control));
    os_invalidate(gui_object_hwnd(control));
    fit_pages(control);
}

// Choosing.

void ctl_tabcontrol_show_page(object_number control, object_number page) {
    const window_id window = gui_object_hwnd(page);
    if (window == window_id::none || !gui_is_live(control)) return;
    gui_native<control_state>(control).shown_page = window;
    os_raise_window(window);
    os_show_window(window, false);
    if (!gui_is_descendant(control, page)) return; // pages outside the control cover each other, and aren't hidden
    for (const object_number other : gui_tree_of(control)) {
        const bool is_its_page =
            gui_parent_handle(other) == control || gui_parent_handle(ctl_page_tab_of(other)) == control;
        if (!gui_is(other, c::sub_form) || !is_its_page || gui_is_descendant(other, page)) continue;
        evt_note_loss(other);
        os_hide_window(gui_object_hwnd(other));
    }
}

void press_only(object_number control, object_number tab) {
    ctl_note_selection(control, tab);
    for (const object_number other : gui_children(control))
        if (gui_is(other, c::tab_button)) settings_of(other).state = other == tab;
}

// The focus is left alone.
void choose_tab(object_number control, object_number tab) {
    press_only(control, tab);
    ctl_tabcontrol_layout_pages(control);
    if (const object_number page = ctl_tab_page_of(tab); page && settings_of(page).visible)
        ctl_tabcontrol_show_page(control, page);
}

void focus_page(object_number control, object_number page) {
    const bool takes_focus = gui_can_take_focus(control);
    if (takes_focus && os_focus() == gui_object_hwnd(control)) return;
    const object_number first = swin_next_stop(page, focus_direction::forward);
    const object_number otherwise = takes_focus ? control : page;
    swin_lead_to(gui_is_descendant(page, first) ? first : otherwise);
}

void user_chooses(object_number control, object_number tab) {
    if (tab == 0 || tab == ctl_tab_selection(control)) return;
    ctl_tabcontrol_select(control, tab);
    evt_signal_event({gui_event::select, tab});
}

bool selects_several(object_number control) {
    return row_of(control).plan().has_buttons() && win_style_flag(settings_of(control), prop::multi_select);
}

void press_tab(object_number control, const msg::mouse_down& press) {
    const object_number tab = press.which == button::left ? row_of(control).tab_at(press.at) : 0;
    if (tab == 0) return;
    const bool is_chosen = tab == ctl_tab_selection(control);
    if (is_chosen || has_keyword(control, prop::tab_focus, u"ButtonDown")) swin_give_focus(control);
    if (!gui_is_live(tab)) return;
    if (!press.shift.control || !selects_several(control)) {
        if (is_chosen) choose_tab(control, tab); // the other buttons that are down come up
        return user_chooses(control, tab);
    }
    settings_of(tab).state = !settings_of(tab).state;
    ctl_tabcontrol_layout_pages(control);
}

reply ctl_tabcontrol_wndproc(object_number control, message& m) {
    if (row_of(control).serve(m)) return 0;
    return m.handle([&](msg::sized&) { ctl_tabcontrol_layout_pages(control); },
                    [&](msg::mouse_down& press) { press_tab(control, press); },
                    [&](msg::mouse_move& move) { gui_offer_tip(m.to, row_of(control).tab_at(move.at)); },
                    [&](msg::mouse_left&) { gui_offer_tip(m.to, 0); },
                    [&](msg::key_down& press) {
                        const object_number tab = row_of(control).tab_for_key(press.code);
                        return tab ? (user_chooses(control, tab), reply(true)) : m.pass();
                    },
                    [&](msg::turn_page& turn) {
                        ctl_tabbar_cycle(ctl_tab_selection(control), turn.way);
                        return true;
                    });
}

// The routines of the control.

void create_control(const creation& made) {
    gui_create_window(made.object, {.style = {.edge = border::none}}, ctl_tabcontrol_wndproc);
    ctl_tabcontrol_layout_pages(made.object);
}

void tab_control_child_changed(object_number control, gui_class of, child_change change) {
    if (of == c::tab_button && change == child_change::removed && ctl_tab_selection(control) == 0)
        return choose_tab(control, gui_child_of_class(control, c::tab_button));
    of == c::sub_form ? fit_pages(control) : ctl_tabcontrol_layout_pages(control);
}

void tab_control_resource_changed(object_number control, object_number resource) {
    if (gui_is(resource, c::image_list) || gui_parent_is(resource, c::image_list)) ctl_tabcontrol_layout_pages(control);
}

held ctl_tabcontrol_get_tab_size(object_number control) { // empty: as it was given
    const std::optional<extent> size = fixed_tab_size(control);
    if (!size || !gui_child_of_class(control, c::tab_button)) return {};
    const gui_place place = gui_pixels_to_user(gui_units_of(control), rect::of(*size));
    return gui_double_pair(place.height, place.width);
}

held get_of_control(const property_request& request) {
    return request.code == prop::tab_size ? ctl_tabcontrol_get_tab_size(request.object) : ctl_tab_get_tabobj(request);
}

// The routines of a button.

void ctl_tabbutton_insert(const creation& made) {
    const object_number control = gui_parent_handle(made.object);
    const bool is_pressed = settings_of(made.object).state;
    if (!made.given) { // all have the State that they were saved with
        if (ctl_starts_selected(made)) ctl_note_selection(control, made.object);
    } else if (ctl_starts_selected(made) || (is_pressed && !selects_several(control))) {
        choose_tab(control, made.object);
    } else if (const object_number page = ctl_tab_page_of(made.object)) {
        ctl_tabcontrol_page_shown(control, page);
    }
}

void finish_button(object_number tab, const gui_desc& given) {
    const object_number control = gui_parent_handle(tab);
    if (given.given(prop::state) && given.state && !selects_several(control)) return choose_tab(control, tab);
    ctl_tabcontrol_layout_pages(control);
}

held get_of_button(const property_request& request) {
    if (request.code != prop::posn && request.code != prop::size) return ctl_tab_get_tabobj(request);
    const rect pixels = row_of(gui_parent_handle(request.object)).place_of(request.object);
    const gui_place place = gui_pixels_to_user(gui_units_of(request.object), pixels);
    return request.code == prop::posn ? gui_double_pair(place.y, place.x) : gui_double_pair(place.height, place.width);
}

bool button_method(method_call& call) {
    if (call.number == gui_event::select) ctl_tabcontrol_select(gui_parent_handle(call.object), call.object);
    return call.number == gui_event::select;
}

std::optional<rect> ctl_tabcontrol_display_area(const object_number& page) {
    const object_number parent = gui_parent_handle(page), tab = ctl_page_tab_of(page);
    const object_number control = gui_is(parent, c::tab_control) ? parent : gui_parent_handle(tab);
    if (!gui_is_descendant(parent, control)) return {};
    return row_of(control).page_area().moved(
        os_from_screen(gui_object_hwnd(parent), os_to_screen(gui_object_hwnd(control), {})));
}

} // namespace

const class_routines tab_control_routines{
    .base = &window_routines,
    .prepare =
        [](gui_desc& control) { control.bcol.mode = colour_spec::no_colour; }, // its parent shows beside the tabs
    .create = create_control,
    .finish = [](object_number control, const gui_desc&) { ctl_tabcontrol_layout_pages(control); },
    .store = ctl_store_selection,
    .child_changed = tab_control_child_changed,
    .resource_changed = tab_control_resource_changed,
    .font_changed = ctl_tabcontrol_layout_pages,
    .get = get_of_control,
    .page_area = ctl_tabcontrol_display_area};

const class_routines tab_button_routines{
    .create = ctl_tabbutton_insert, .finish = finish_button, .get = get_of_button, .method = button_method};

// The focus moves before the former page is hidden, so that it goes to the new one directly.
void ctl_tabcontrol_select(object_number control, object_number tab) {
    if (const object_number page = ctl_tab_page_of(tab)) {
        settings_of(page).visible = true;
        ctl_note_selection(control, tab);
        if (!os_contains(gui_object_hwnd(page), os_focus()) && !ctl_user_stays_beside(page)) focus_page(control, page);
    }
    if (gui_is_live(tab)) choose_tab(control, tab);
}

void ctl_tabcontrol_page_shown(object_number control, object_number page) {
    const object_number tab = ctl_page_tab_of(page);
    const window_id window = gui_object_hwnd(page), in_front = gui_native<control_state>(control).shown_page;
    if (!settings_of(page).visible) return;
    if (window == in_front || (tab && tab == ctl_tab_selection(control)))
        return ctl_tabcontrol_show_page(control, page);
    if (!gui_is_descendant(control, page))
        os_raise_window(in_front);
    else if (tab || os_is_window(in_front))
        os_hide_window(window);
}

} // namespace zalvor
