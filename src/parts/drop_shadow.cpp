/*
 * Gives a window a shadow made of two black strips, which are windows of their own with the same
 * parent. Their ids are kept as data on the window, and a procedure pushed onto it places them
 * again after changes and destroys them with it.
 */
#include "parts/drop_shadow.h"

#include "platform/windows/look.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

constexpr int depth = 2;

struct drop_shadow {
    window_id right, bottom;
};

window_id make_strip(window_id beside) {
    const window_style style{.ignores_mouse = true, .pop_up = os_parent(beside) == window_id::none};
    const window_id strip =
        os_create_window({.kind = window_kind::plain, .parent = os_parent(beside), .style = style}, {});
    os_set_background(strip, brush{colours::black});
    return strip;
}

reply follow_window(message& m) {
    if (m.is<msg::moved>() || m.is<msg::sized>() || m.is<msg::shown>()) win_move_drop_shadow(m.to);
    if (m.is<msg::destroying>()) {
        const drop_shadow shadow = os_data<drop_shadow>(m.to);
        os_destroy_window(shadow.right);
        os_destroy_window(shadow.bottom);
    }
    return m.pass();
}

} // namespace

void win_add_drop_shadow(window_id window) {
    // A second call does nothing, or the first pair of strips would be lost.
    if (!os_is_window(window) || os_find_data<drop_shadow>(window)) return;
    os_data<drop_shadow>(window) = {make_strip(window), make_strip(window)};
    os_push_procedure(window, follow_window);
    win_move_drop_shadow(window);
}

void win_move_drop_shadow(window_id window) {
    const drop_shadow* const shadow = os_find_data<drop_shadow>(window);
    if (!shadow) return;
    // A window at 100, 50 to 300, 150 casts its shadow at 102, 52 to 302, 152. The right strip is
    // then 300, 52 to 302, 152 and the lower one 102, 150 to 302, 152.
    const rect box = os_window_rect(window), cast = box.moved({depth, depth});
    for (const auto& [strip, place] : {std::pair{shadow->right, rect{box.right, cast.top, cast.right, cast.bottom}},
                                       {shadow->bottom, {cast.left, box.bottom, cast.right, cast.bottom}}}) {
        os_place_window(strip, place);
        os_raise_window(strip);
        os_is_visible(window) ? os_show_window(strip, false) : os_hide_window(strip);
    }
}

} // namespace zalvor
