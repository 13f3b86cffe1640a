/*
 * Runs a strip of buttons, menu titles and controls as a child window, and sends the parent the id
 * of what the user chose. A new list, a tool shown or hidden, or a new size goes through
 * lay_out_tools, which has a tool_flow find the places that painting and the mouse then use. The
 * mouse and keyboard handlers move a few positions in the list, and state_of turns these into how
 * a tool looks. The parent may change the strip while it handles a message, so the order of steps
 * around sending matters.
 */
#include "parts/strips/tool_strip.h"

#include "parts/strips/tool_painting.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"

#include <utility>

namespace zalvor {

namespace {

constexpr int none = -1;

// places has an entry for each tool, in the same order. The positions mean something only for the
// present list, which is why strip_set_tools resets them.
struct tool_strip {
    std::vector<strip_tool> tools;
    tool_strip_looks looks;
    std::vector<tool_place> places = {};
    extent picture_size = {};
    int hot = none, pressed = none, current = none, open = none; // positions; the third is the keyboard's
    window_id focus_before = window_id::none;
};

tool_strip& strip_of(window_id window) { return os_data<tool_strip>(window); }

// Layout.

tool_flow flow_of(window_id window, int length) {
    const tool_strip& strip = strip_of(window);
    const font face = os_text_style(window).face;
    std::vector<tool_size> sizes;
    for (const strip_tool& one : strip.tools) {
        const extent caption = one.caption.empty() ? extent{} : face->measure(one.caption, {.mnemonics = true});
        extent contents = one.picture ? one.picture->size() : extent{};
        if (one.kind == tool_kind::control) contents = os_window_rect(one.control).size();
        sizes.push_back({one.kind, one.shown, caption, contents});
    }
    // Where captions stand must be told here just as in paint, or the contents would be drawn for
    // other sizes. The flow keeps no view of sizes, which end with this call.
    return {{.length = length,
             .text_height = face->metrics().height,
             .upright = strip.looks.upright,
             .wraps = true,
             .captions_beside = strip.looks.captions_beside,
             .lines_up_captions = !strip.looks.captions_beside},
            sizes};
}

void lay_out_tools(window_id window) {
    const extent room = os_client_rect(window).size();
    tool_strip& strip = strip_of(window);
    const tool_flow flow = flow_of(window, strip.looks.upright ? room.height : room.width);
    strip.places = flow.places();
    strip.picture_size = flow.picture_size();
    os_invalidate(window);
    for (std::size_t i = 0; i < strip.tools.size(); ++i) {
        const strip_tool& one = strip.tools[i];
        if (one.kind != tool_kind::control) continue;
        if (one.shown) { // else it has no place, and keeps its size for when it has one
            const extent wanted = os_window_rect(one.control).size();
            os_place_window(one.control, tool_control_rect(strip.places[i].place, wanted));
        }
        one.shown ? os_show_window(one.control) : os_hide_window(one.control);
    }
}

// Painting.

look_state state_of(window_id window, int at) {
    const tool_strip& strip = strip_of(window);
    const strip_tool& one = strip.tools[at];
    const bool has_keyboard = strip.current == at && os_focus() == window;
    // The pressed tool looks pressed only while the pointer is on it: dragged off, it rises, and
    // back on it, it sinks again. An open menu or the keyboard lights a tool up as the pointer
    // does.
    return {.disabled = !one.enabled || !os_is_enabled(window),
            .pressed = strip.pressed == at && strip.hot == at,
            .checked = one.down,
            .hot = strip.hot == at || strip.open == at || has_keyboard,
            .focused = has_keyboard};
}

void paint(window_id window, canvas& on, const region& area) {
    const tool_strip& strip = strip_of(window);
    const tool_painting how{.picture_size = strip.picture_size,
                            .captions = os_text_style(window),
                            .upright = strip.looks.upright,
                            .captions_beside = strip.looks.captions_beside,
                            .lines_up_captions = !strip.looks.captions_beside};
    for (int at = 0; at < std::ssize(strip.tools); ++at) {
        const strip_tool& one = strip.tools[at];
        if (strip.places[at].place.empty() || !area.touches(strip.places[at].place)) continue;
        const look_state state = state_of(window, at);
        tool_paint(on,
                   {{strip.places[at]},
                    one.kind,
                    one.caption,
                    state.disabled ? tool_greyed(one.picture) : one.picture,
                    state,
                    strip.open == at},
                   how);
    }
}

// What the user does.

bool can_press(const strip_tool& one) {
    return one.shown && one.enabled && one.kind != tool_kind::separator && one.kind != tool_kind::control;
}

int tool_at(window_id window, point at) {
    const tool_strip& strip = strip_of(window);
    for (int i = 0; i < std::ssize(strip.tools); ++i)
        if (strip.places[i].place.contains(at) && can_press(strip.tools[i])) return i;
    return none;
}

void choose(window_id window, int id) { os_send(os_parent(window), strip_msg::tool_chosen{window, id}); }

void drop_menu(window_id window, int at, bool by_key) {
    tool_strip& strip = strip_of(window);
    const rect place = strip.places[at].place;
    const point corner = strip.looks.upright ? point{place.right, place.top} : point{place.left, place.bottom};
    strip.tools[at].drops->highlights_first = by_key;
    // Opening can run the parent's menu_opening handler, which may close the strip. So the window
    // is checked and its data fetched again before the tool is marked; menu_closed takes the mark
    // away.
    if (os_pop_up_menu(window, strip.tools[at].drops, os_to_screen(window, corner)) && os_is_window(window))
        strip_of(window).open = at;
    os_invalidate(window);
}

void act(window_id window, int at, bool on_arrow, bool by_key) {
    const strip_tool& one = strip_of(window).tools[at];
    // An id of 0 marks a tool that has nothing but its menu. One with both chooses its id unless
    // the arrow was meant; from the keyboard its menu opens with Down.
    if (one.drops && (on_arrow || one.id == 0)) return drop_menu(window, at, by_key);
    choose(window, one.id);
}

void set_hot(window_id window, int hot) {
    tool_strip& strip = strip_of(window);
    if (std::exchange(strip.hot, hot) == hot) return;
    os_set_tip(window, hot == none ? U"" : strip.tools[hot].tip);
    os_invalidate(window);
}

void press_mouse(window_id window, point at) {
    tool_strip& strip = strip_of(window);
    const int under = tool_at(window, at);
    if (under == none) return;
    // Menus open on the press, while other tools act on the release.
    if (strip.tools[under].drops && (strip.tools[under].id == 0 || strip.places[under].arrow.contains(at)))
        return drop_menu(window, under, false);
    // hot is set as well, since a tool looks pressed only where both agree. The capture brings the
    // release here even if the pointer has left the window by then.
    strip.pressed = strip.hot = under;
    os_set_capture(window);
    os_invalidate(window);
}

void release_mouse(window_id window, point at) {
    // pressed is taken out first, as giving up the capture can bring capture_lost, which clears it
    // too. The tool acts last, because the parent may then replace the tools or close the window.
    const int pressed = std::exchange(strip_of(window).pressed, none);
    if (pressed == none) return;
    os_set_capture(window_id::none);
    os_invalidate(window);
    if (tool_at(window, at) == pressed) act(window, pressed, false, false);
}

// The keyboard comes here only when its window gives the strip the focus; Escape gives it back.

void move_current(window_id window, bool forwards) {
    tool_strip& strip = strip_of(window);
    // Going back is count - 1 steps forwards, which keeps the remainder from being negative: with
    // 5 tools, 2 becomes (2 + 4) % 5 = 1.
    const int count = int(strip.tools.size()), step = forwards ? 1 : count - 1;
    int next = strip.current;
    if (next == none) next = forwards ? count - 1 : 0; // one step before the first, or behind the last
    // At most one full round, ending at the tool it began with, so if nothing can be pressed,
    // current stays as it is. An empty strip skips the loop and with it a division by 0.
    for (int tried = 0; tried < count; ++tried)
        if (next = (next + step) % count; can_press(strip.tools[next])) {
            strip.current = next;
            return os_invalidate(window);
        }
}

bool take_key(window_id window, const msg::key_down& press) {
    const int current = strip_of(window).current;
    if (press.shift != shift_state{}) return false;
    switch (press.code) {
    case key::left:
    case key::up: move_current(window, false); return true;
    case key::right: move_current(window, true); return true;
    case key::escape: os_set_focus(strip_of(window).focus_before); return true;
    case key::down:
        if (current == none || !strip_of(window).tools[current].drops) {
            move_current(window, true);
            return true;
        }
        drop_menu(window, current, true);
        return true;
    case key::enter:
    // The comma yields true once the tool has acted; without a current tool the key is passed on.
    case key::space: return current != none && (act(window, current, false, true), true);
    default: return false;
    }
}

void gain_focus(window_id window, window_id from) {
    // current outlives the loss of the focus, so the keyboard comes back to the tool where it was.
    // Only a strip without one starts at the first that can be pressed.
    strip_of(window).focus_before = from;
    if (strip_of(window).current == none) move_current(window, true);
    os_invalidate(window);
}

reply tool_strip_procedure(message& m) {
    const window_id window = m.to;
    return m.handle([&](msg::paint& wanted) { paint(window, wanted.on, wanted.area); },
                    [&](msg::sized&) { lay_out_tools(window); }, [&](msg::enabled&) { os_invalidate(window); },
                    [&](msg::mouse_move& move) { set_hot(window, tool_at(window, move.at)); },
                    [&](msg::mouse_left&) { set_hot(window, none); },
                    [&](msg::mouse_down& press) {
                        if (press.which == button::left) press_mouse(window, press.at);
                    },
                    [&](msg::mouse_up& release) {
                        if (release.which == button::left) {
                            release_mouse(window, release.at);
                            return reply(true);
                        }
                        return m.pass();
                    },
                    [&](msg::capture_lost&) {
                        strip_of(window).pressed = none;
                        os_invalidate(window);
                    },
                    [&](msg::key_down& press) { return take_key(window, press) ? true : m.pass(); },
                    [&](msg::focus_gained& gained) { gain_focus(window, gained.from); },
                    [&](msg::focus_lost&) { os_invalidate(window); },
                    [&](msg::menu_opening& opening) { return os_send(os_parent(window), opening); },
                    [&](msg::menu_chosen& chosen) { choose(window, chosen.id); },
                    [&](msg::menu_closed&) {
                        strip_of(window).open = none;
                        os_invalidate(window);
                    });
}

// Leaves a window that is no tool strip alone. It repaints but doesn't lay out, so a change that
// moves tools needs lay_out_tools after it.
template <class Change> void change_tool(window_id window, int id, Change change) {
    if (!os_find_data<tool_strip>(window)) return;
    const auto found = std::ranges::find(strip_of(window).tools, id, &strip_tool::id);
    if (found != strip_of(window).tools.end()) change(*found);
    os_invalidate(window);
}

} // namespace

window_id strip_create_tools(window_id parent, std::vector<strip_tool> tools, tool_strip_looks looks) {
    const window_id strip =
        os_create_window({.kind = window_kind::plain, .parent = parent, .visible = true}, tool_strip_procedure);
    if (strip == window_id::none) return strip;
    // The looks come first, because strip_set_tools lays the tools out by them.
    strip_of(strip).looks = looks;
    strip_set_tools(strip, std::move(tools));
    return strip;
}

void strip_set_tools(window_id window, std::vector<strip_tool> tools) {
    if (!os_is_window(window)) return;
    tool_strip& strip = strip_of(window);
    for (const strip_tool& one : tools)
        if (one.kind == tool_kind::control) os_set_parent(one.control, window);
    // The positions fall back to none, as they counted in the old list. The looks stay, and so
    // does the window that Escape gives the focus back to.
    strip = {.tools = std::move(tools), .looks = strip.looks, .focus_before = strip.focus_before};
    lay_out_tools(window);
}

// Works out the same flow as the layout but moves nothing, so a parent can learn the thickness
// before it places the strip.
int strip_thickness(window_id strip, int length) {
    return os_is_window(strip) ? flow_of(strip, length).thickness() : 0;
}

// A click on a check or radio tool only sends its id and leaves down as it was; the parent changes
// it by calling this.
void strip_press_tool(window_id strip, int id, bool down) {
    change_tool(strip, id, [=](strip_tool& one) { one.down = down; });
}

void strip_open_menu(window_id strip) {
    const std::vector<strip_tool>& tools = strip_of(strip).tools;
    const auto at = std::ranges::find_if(tools, [](const strip_tool& one) { return one.shown && one.drops; });
    if (at != tools.end()) drop_menu(strip, int(at - tools.begin()), true);
}

// The strip keeps its own size here. If the tools now fill more or fewer lines, the parent has to
// ask strip_thickness and place it again.
void strip_show_tool(window_id strip, int id, bool shown) {
    change_tool(strip, id, [=](strip_tool& one) { one.shown = shown; });
    if (os_is_window(strip)) lay_out_tools(strip);
}

} // namespace zalvor
