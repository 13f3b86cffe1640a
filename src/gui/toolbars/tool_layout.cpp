// Where the tools of a ToolControl lie. An upright one is worked out as if it lay flat.
#include "gui/bars/edge_bars.h"
#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/session_events.h"
#include "gui/fonts/object_fonts.h"
#include "gui/menus/menu_display.h"
#include "gui/menus/menu_entries.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "gui/places/edges.h"
#include "gui/places/places.h"
#include "gui/properties/session_actions.h"
#include "gui/properties/style_words.h"
#include "gui/toolbars/cool_bands.h"
#include "gui/toolbars/shown_tools.h"
#include "gui/windows/placement.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

struct button_facts {
    std::optional<tool_kind> kind; // once it has been made: after a load its record is there before
    // The font that caption was measured in; null makes caption_of_button measure again.
    font measured_in;
    extent caption;
};

// A control may be squeezed to fit, so its window doesn't tell what it was given.
struct control_facts {
    std::optional<extent> wanted;
};

reply ctl_toolcontrol_child_moved(message& m) {
    const reply answer = m.pass();
    const object_number child = win_window_object(m.to), control = gui_parent_handle(child);
    if (!(m.is<msg::moved>() || m.is<msg::sized>()) || !gui_is(control, gui_class::tool_control)) return answer;
    // These moves are the layout's own. Taken as wishes, they would make a squeeze permanent: a
    // control of 200 pressed into 120 would want 120 from then on.
    if (ctl_is_settling(control)) return answer;
    gui_native<control_facts>(child).wanted = os_window_rect(m.to).size();
    ctl_toolcontrol_autosize(control);
    return answer;
}

tool ctl_toolcontrol_add_child_slot(const gui_record& child) {
    // No size yet means that the control is new here. Its size is taken before the layout first
    // moves it, and its procedure is pushed just once.
    if (std::optional<extent>& wanted = gui_native<control_facts>(child.number).wanted; !wanted) {
        wanted = os_window_rect(child.window).size();
        os_push_procedure(child.window, ctl_toolcontrol_child_moved);
    }
    return {child.number, tool_kind::control};
}

void ctl_menubar_build(object_number bar, std::vector<tool>& tools) {
    // The entries of the MenuBar stand in the strip as tools of their own, at the place that the
    // MenuBar has among the children.
    for (const object_number entry : menu_entries(bar))
        tools.push_back({entry, gui_is(entry, gui_class::separator) ? tool_kind::separator : tool_kind::menu_title});
}

std::vector<tool> tools_in(object_number control) {
    std::vector<tool> tools;
    const object_number menu_bar = menu_own_bar(control);
    for (const object_number child : gui_children(control)) {
        const gui_record& record = pock_object_record(child);
        if (record.dying) continue;
        if (child == menu_bar) ctl_menubar_build(child, tools);
        if (record.window != window_id::none) tools.push_back(ctl_toolcontrol_add_child_slot(record));
        // The kind must have been set; lay_out_tools makes sure of it with awaits_buttons, which
        // skips dying buttons just as this loop does.
        if (record.class_code == gui_class::tool_button)
            tools.push_back({child, *gui_native<button_facts>(child).kind});
    }
    return tools;
}

// What the flow needs to know of each tool. Captions are measured once.
class tool_measures {
  public:
    explicit tool_measures(object_number control) : control(control) {}

    tool_size operator()(const tool& one) const {
        switch (one.kind) {
        // tools_in has noted the wanted size by now, so there is a value to read.
        case tool_kind::control: return {one.kind, true, {}, *gui_native<control_facts>(one.object).wanted};
        case tool_kind::menu_title: return {one.kind, is_shown(one), measure_caption(one)};
        case tool_kind::separator: return {one.kind, is_shown(one)};
        default: return {one.kind, is_shown(one), caption_of_button(one), picture_of(one)};
        }
    }

    tool_flow_plan plan() const {
        const gui_settings& of = settings_of(control);
        // The length along the bar, also for an upright one, whose rectangle is turned first.
        return {.length = ctl_bar_turned(control, gui_get_rect(control)).width(),
                .text_height = face->metrics().height,
                .before = win_style_flag(of, prop::divider) ? etched_line_width : 0,
                .upright = ctl_bar_is_upright(control),
                .wraps = win_style_flag(of, prop::multi_line),
                .captions_beside = ctl_captions_stand_beside(control),
                .splits_arrows = win_style_flag(of, prop::show_drop_down)};
    }

  private:
    const object_number control;
    const font face = win_font_or_usual(control);

    static bool is_shown(const tool& one) { return settings_of(one.object).visible; }

    static extent picture_of(const tool& button) {
        // The picture for the normal look stands for all looks in the layout, so moving the mouse
        // over a button doesn't shift its neighbours.
        const image shown = ctl_toolbutton_picture(button.object, tool_look::normal);
        return shown ? shown->size() : extent{};
    }

    extent measure_caption(const tool& one) const {
        const std::u32string caption = ctl_tool_caption(control, one);
        return caption.empty() ? extent{} : face->measure(caption, {.mnemonics = true});
    }

    extent caption_of_button(const tool& one) const {
        // Leaves the stored measurement untouched, so it can be used again when captions come
        // back.
        if (!settings_of(control).show_captions) return {};
        button_facts& facts = gui_native<button_facts>(one.object);
        // Notes the new font and compares it with the old in one step. A changed text doesn't show
        // here, which is why ctl_toolbutton_rebuild clears the font.
        if (std::exchange(facts.measured_in, face) != face) facts.caption = measure_caption(one);
        return facts.caption;
    }
};

// The flow of the last layout, kept so that ctl_toolbutton_add can go on from it. While it is
// empty a new button causes a full layout.
std::optional<tool_flow>& flow_of(object_number control) { return gui_native<std::optional<tool_flow>>(control); }

rect place_of_control(const tool& one) {
    return tool_control_rect(one.place, *gui_native<control_facts>(one.object).wanted);
}

void ctl_toolcontrol_place_children(object_number control) {
    // Goes through a copy, because moving an object can run callbacks that lay out again and
    // replace the list.
    for (const tool& one : std::vector(ctl_tools_of(control).tools)) {
        if (gui_parent_handle(one.object) != control) continue; // a menu title, or gone by now
        const rect to = one.kind == tool_kind::control ? place_of_control(one) : one.place;
        if (to != gui_object_pixel_rect(one.object)) gui_move_object(one.object, to);
    }
}

bool awaits_buttons(object_number control) {
    // While a load is under way, buttons can have records before ctl_toolbutton_add has given them
    // a kind.
    return gui_find_child(control, [](const gui_record& child) {
        return child.class_code == gui_class::tool_button && !child.dying &&
               !gui_native<button_facts>(child.number).kind;
    });
}

void lay_out_tools(object_number control) {
    // Dropped first, so that no button is appended to an outdated flow if the layout stops at the
    // next line.
    flow_of(control).reset();
    if (ctl_awaits_windows(control) || awaits_buttons(control)) return;
    shown_tools& strip = ctl_tools_of(control);
    strip.tools = tools_in(control);
    const tool_measures measure(control);
    std::vector<tool_size> sizes;
    std::ranges::transform(strip.tools, std::back_inserter(sizes), measure);
    const tool_flow& flow = flow_of(control).emplace(measure.plan(), sizes);
    // Copies just the tool_place part; object and kind stay. The flow's places are in the order of
    // the sizes, and so of the tools.
    for (std::size_t i = 0; i < strip.tools.size(); ++i) static_cast<tool_place&>(strip.tools[i]) = flow.places()[i];
    strip.picture_size = flow.picture_size();
    strip.length = flow.length();
    // Both values are read before the children move: a callback may then start a layout that
    // replaces the flow and the list behind these references.
    const int thickness = flow.thickness();
    const bool is_empty = strip.tools.empty();
    os_invalidate(gui_object_hwnd(control));
    ctl_toolcontrol_place_children(control);
    // A ToolControl without tools keeps the thickness it has.
    if (!is_empty && gui_is_live(control)) ctl_bar_set_thickness(control, thickness);
}

} // namespace

void ctl_toolcontrol_autosize(object_number control) {
    if (!gui_is(control, gui_class::tool_control)) return;
    ctl_settle(control, lay_out_tools);
    // After the layout, since a CoolBar takes the control's length from shown_tools, where
    // lay_out_tools has just put it.
    ctl_coolband_fit_child(control);
}

// Most new buttons change nothing for the others.
void ctl_toolbutton_add(object_number button) {
    const object_number control = gui_parent_handle(button);
    // Set before anything else, because awaits_buttons holds up the layout until each button has
    // its kind.
    const tool_kind kind = gui_native<button_facts>(button).kind.emplace(ctl_toolbutton_style(button));
    std::optional<tool_flow>& flow = flow_of(control);
    tool added{button, kind};
    // The short way is for a button at the very end, outside a running layout, that the flow
    // accepts. One put between others would shift them, so all is laid out anew.
    if (!flow || ctl_is_settling(control) || gui_last_child(control) != button ||
        !flow->append(tool_measures(control)(added)))
        return ctl_toolcontrol_autosize(control);
    static_cast<tool_place&>(added) = flow->places().back();
    // From here on does by hand what lay_out_tools would have done for the new button, and leaves
    // the others where they are.
    ctl_tools_of(control).tools.push_back(added);
    ctl_tools_of(control).length = flow->length();
    gui_move_object(button, added.place);
    ctl_bar_set_thickness(control, flow->thickness());
    ctl_coolband_fit_child(control);
}

void ctl_toolbutton_rebuild(object_number button) {
    // A null font forces a new measurement even if the control's font is the same, as the caption
    // may have changed.
    gui_native<button_facts>(button) = {ctl_toolbutton_style(button), nullptr, {}};
    ctl_toolcontrol_autosize(gui_parent_handle(button));
}

tool_kind ctl_toolbutton_style(object_number button) {
    using enum tool_kind;
    constexpr std::pair<std::u16string_view, tool_kind> kinds[] = {
        {u"Check", check}, {u"Radio", radio}, {u"DropDown", drop_down}, {u"Separator", separator}};
    const std::u16string_view style = win_style_keyword(settings_of(button), prop::control_style);
    for (const auto& [name, kind] : kinds)
        if (name == style) return kind;
    // Any other keyword gives an ordinary push button.
    return push;
}

std::optional<tool> ctl_find_tool(object_number control, object_number object) {
    if (!gui_is(control, gui_class::tool_control) || !gui_is_live(object)) return {};
    const std::vector<tool>& tools = ctl_tools_of(control).tools;
    const auto found = std::ranges::find(tools, object, &tool::object);
    // Handed out as a copy, which stays valid when a callback changes the list.
    return found == tools.end() ? std::nullopt : std::optional(*found);
}

std::optional<tool> ctl_tool_at(object_number control, point at) {
    // Places are those of the last layout, while the active setting is read afresh at each call.
    for (const tool& one : ctl_tools_of(control).tools)
        if (one.place.contains(at) && ctl_tool_is_active(one)) return one;
    return {};
}

bool ctl_tool_is_active(const tool& one) {
    const gui_record* const record = pock_object_record_or_null(one.object);
    if (!record || one.kind == tool_kind::separator || one.kind == tool_kind::control) return false;
    // The hook may be unset; then no session action is looked up, and the settings alone decide.
    const session_action* const command = gui_session_command_rests ? gui_object_action(one.object) : nullptr;
    if (command && gui_session_command_rests(command->name)) return false;
    // The parent counts too: an inactive ToolControl makes its buttons inactive, and an inactive
    // MenuBar its titles. A tool with an empty place can't be used either.
    return record->settings.active && gui_parent_record(*record)->settings.active && !one.place.empty();
}

} // namespace zalvor
