// Where the tools of a ToolControl lie. An upright one is worked out as if it lay flat.
#include "gui/fonts/object_fonts.h"
#include "gui/menus/menu_display.h"
#include "gui/menus/menu_entries.h"
#include "gui/objects/object_tree.h"
#include "gui/properties/style_words.h"
#include "gui/toolbars/cool_bands.h"
#include "gui/toolbars/edge_bars.h"
#include "gui/toolbars/tool_strip.h"
#include "gui/windows/edges.h"
#include "gui/windows/placement.h"
#include "gui/windows/window_class.h"
#include "platform/windows/look.h"

namespace zalvor {

namespace {

constexpr int margin = 1, separator_length = 8, arrow_width = 14, title_padding = 8, control_gap = 2;

struct button_facts {
    std::optional<tool_kind> kind; // once it has been made: after a load its record is there before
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
    if (ctl_is_settling(control)) return answer;
    gui_native<control_facts>(child).wanted = os_window_rect(m.to).size();
    ctl_toolcontrol_autosize(control);
    return answer;
}

tool ctl_toolcontrol_add_child_slot(const gui_record& child) {
    if (std::optional<extent>& wanted = gui_native<control_facts>(child.number).wanted; !wanted) {
        wanted = os_window_rect(child.window).size();
        os_push_procedure(child.window, ctl_toolcontrol_child_moved);
    }
    return {child.number, tool_kind::control};
}

void ctl_menubar_build(object_number bar, std::vector<tool>& tools) {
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
        if (record.class_code == gui_class::tool_button)
            tools.push_back({child, *gui_native<button_facts>(child).kind});
    }
    return tools;
}

bool is_button(const tool& one) { return one.kind <= tool_kind::drop_down; }
bool is_shown(const tool& one) { return one.kind == tool_kind::control || settings_of(one.object).visible; }
extent largest(extent a, extent b) { return {std::max(a.width, b.width), std::max(a.height, b.height)}; }

extent picture_size(const tool& button) {
    const image shown = ctl_toolbutton_picture(button.object, tool_look::normal);
    return shown ? shown->size() : extent{};
}

class tool_measures {
  public:
    tool_measures(object_number control, std::span<const tool> tools) : control(control) {
        for (const tool& one : tools)
            if (is_button(one)) picture = largest(picture, picture_size(one));
        const int least = std::max(os_metric(metric::small_icon_size), face->metrics().height) + 2 * tool_padding;
        button = {least, least};
        for (const tool& one : tools)
            if (is_button(one) && is_shown(one)) button = largest(button, own_size(one));
    }

    extent picture;
    extent button; // all have one size, save those whose captions stand beside their pictures

    bool is_split(const tool& one) const { return one.kind == tool_kind::drop_down && shows_arrows; }

    bool stay_as_they_are_with(const tool& another) const {
        return !is_button(another) ||
               (largest(picture, picture_size(another)) == picture && largest(button, own_size(another)) == button);
    }

    extent size_of(const tool& one) const {
        if (one.kind == tool_kind::control)
            return {gui_native<control_facts>(one.object).wanted->width + 2 * control_gap, button.height};
        if (one.kind == tool_kind::menu_title) return {measure_caption(one).width + 2 * title_padding, button.height};
        const int width = beside && !ctl_bar_is_upright(control) ? own_size(one).width : button.width;
        return {width + (is_split(one) ? arrow_width : 0), button.height};
    }

  private:
    const object_number control;
    const font face = win_font_or_usual(control);
    const gui_settings& settings = settings_of(control);
    const bool beside = ctl_captions_stand_beside(control),
               shows_arrows = win_style_flag(settings, prop::show_drop_down);

    extent measure_caption(const tool& one) const {
        const std::u32string caption = ctl_tool_caption(control, one);
        return caption.empty() ? extent{} : face->measure(caption, {.mnemonics = true});
    }

    extent caption_size(const tool& one) const {
        if (!settings.show_captions) return {};
        button_facts& facts = gui_native<button_facts>(one.object);
        if (std::exchange(facts.measured_in, face) != face) facts.caption = measure_caption(one);
        return facts.caption;
    }

    extent own_size(const tool& one) const {
        const extent text = caption_size(one);
        const int gap = text.width > 0 && picture.width > 0 ? tool_caption_gap : 0;
        const extent contents = largest(largest(text, picture), beside ? extent{picture.width + gap + text.width, 0}
                                                                       : extent{0, picture.height + gap + text.height});
        return {contents.width + 2 * tool_padding, contents.height + 2 * tool_padding};
    }
};

// Puts the tools one behind another, in lines of one thickness.
class tool_flow {
  public:
    tool_flow(object_number control, tool_strip& strip)
        : control(control), strip(strip), measures(control, strip.tools) {
        for (const tool& one : strip.tools) line = std::max(line, line_for(one));
        strip.picture_size = measures.picture;
        strip.length = 2 * margin;
        for (tool& one : strip.tools) place(one);
    }

    int thickness() const { return next.y + line + margin; }

    bool append(tool one) { // false: the others would have to change
        if (!measures.stay_as_they_are_with(one) || line_for(one) > line) return false;
        place(strip.tools.emplace_back(one));
        return true;
    }

  private:
    const object_number control;
    tool_strip& strip;
    const tool_measures measures;
    const bool wraps = win_style_flag(settings_of(control), prop::multi_line);
    const int room = flat(gui_get_rect(control)).width();
    int line = flat(rect::of(measures.button)).height();
    point next{margin, margin + (win_style_flag(settings_of(control), prop::divider) ? etched_line_width : 0)};

    rect flat(rect area) const { return ctl_bar_turned(control, area); }

    int line_for(const tool& one) const {
        return one.kind == tool_kind::separator || !is_shown(one) ? 0 : flat(rect::of(measures.size_of(one))).height();
    }

    void place(tool& one) {
        if (!is_shown(one)) return;
        const bool separates = one.kind == tool_kind::separator;
        const int length = separates ? separator_length : flat(rect::of(measures.size_of(one))).width();
        if (wraps && !separates && next.x > margin && next.x + length > room) next = {margin, next.y + line};
        one.place = flat(rect::at(next, {length, line}));
        if (measures.is_split(one)) one.arrow = one.place.shrunk({.left = one.place.width() - arrow_width});
        next.x += length;
        strip.length += length;
    }
};

std::optional<tool_flow>& flow_of(object_number control) { return gui_native<std::optional<tool_flow>>(control); }

rect place_of_control(const tool& one) {
    const extent wanted = *gui_native<control_facts>(one.object).wanted;
    const int height = std::min(wanted.height, one.place.height());
    return rect::at(one.place.corner() + point{control_gap, (one.place.height() - height) / 2}, {wanted.width, height});
}

void ctl_toolcontrol_place_children(object_number control) {
    for (const tool& one : std::vector(ctl_tools_of(control).tools)) {
        if (gui_parent_handle(one.object) != control) continue; // a menu title, or gone by now
        const rect to = one.kind == tool_kind::control ? place_of_control(one) : one.place;
        if (to != gui_object_pixel_rect(one.object)) gui_move_object(one.object, to);
    }
}

bool awaits_buttons(object_number control) {
    return gui_find_child(control, [](const gui_record& child) {
        return child.class_code == gui_class::tool_button && !child.dying &&
               !gui_native<button_facts>(child.number).kind;
    });
}

void lay_out(object_number control) {
    flow_of(control).reset();
    if (ctl_awaits_windows(control) || awaits_buttons(control)) return;
    tool_strip& strip = ctl_tools_of(control);
    strip.tools = tools_in(control);
    const int thickness = flow_of(control).emplace(control, strip).thickness();
    const bool is_empty = strip.tools.empty();
    os_invalidate(gui_object_hwnd(control));
    ctl_toolcontrol_place_children(control);
    if (!is_empty && gui_is_live(control)) ctl_bar_set_thickness(control, thickness);
}

} // namespace

void ctl_toolcontrol_autosize(object_number control) {
    if (!gui_is(control, gui_class::tool_control)) return;
    ctl_settle(control, lay_out);
    ctl_coolband_fit_child(control);
}

// Most new buttons change nothing for the others.
void ctl_toolbutton_add(object_number button) {
    const object_number control = gui_parent_handle(button);
    const tool_kind kind = gui_native<button_facts>(button).kind.emplace(ctl_toolbutton_style(button));
    std::optional<tool_flow>& flow = flow_of(control);
    if (!flow || ctl_is_settling(control) || gui_last_child(control) != button || !flow->append({button, kind}))
        return ctl_toolcontrol_autosize(control);
    gui_move_object(button, ctl_tools_of(control).tools.back().place);
    ctl_bar_set_thickness(control, flow->thickness());
    ctl_coolband_fit_child(control);
}

void ctl_toolbutton_rebuild(object_number button) {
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
    return push;
}

std::optional<tool> ctl_find_tool(object_number control, object_number object) {
    if (!gui_is(control, gui_class::tool_control) || !gui_is_live(object)) return {};
    const std::vector<tool>& tools = ctl_tools_of(control).tools;
    const auto found = std::ranges::find(tools, object, &tool::object);
    return found == tools.end() ? std::nullopt : std::optional(*found);
}

std::optional<tool> ctl_tool_at(object_number control, point at) {
    for (const tool& one : ctl_tools_of(control).tools)
        if (one.place.contains(at) && ctl_tool_is_active(one)) return one;
    return {};
}

bool ctl_tool_is_active(const tool& one) {
    const gui_record* const record = pock_object_record_or_null(one.object);
    if (!record || one.kind == tool_kind::separator || one.kind == tool_kind::control) return false;
    return record->settings.active && gui_parent_record(*record)->settings.active && !one.place.empty();
}

} // namespace zalvor
