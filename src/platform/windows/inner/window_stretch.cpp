// A window that the user sizes while nobody is served can't be laid out: that is up to its procedures. Until they are
// asked, it is cut through the middle of its largest child, and the pieces are moved apart, or together. So bars go on
// to the edges, and what had most of the room gets the new one.
#include "platform/windows/window_record.h"

#include <bit>
#include <map>
#include <utility>

namespace zalvor {

namespace {

auto& stretched = *new std::map<window_id, rect>; // where they lie for now; their records know better

int moved_apart(int at, int cut, int more) { return at > cut ? std::max(cut, at + more) : at; }

point middle_of_largest(const std::vector<window_record*>& windows) {
    const auto area = [](const window_record* one) {
        const extent size = one->plan.place.size();
        return std::int64_t(size.width) * size.height;
    };
    return (*std::ranges::max_element(windows, {}, area))->plan.place.centre();
}

// The colour that most of its right edge has goes on behind it.
image continued(pixel_grid& picture, extent size) {
    std::map<std::uint32_t, int> found;
    for (int y = 0; y < picture.size().height; ++y) ++found[std::bit_cast<std::uint32_t>(picture.row(y).back())];
    const auto most = std::ranges::max_element(found, {}, [](const auto& one) { return one.second; });
    auto larger = std::make_shared<pixel_grid>(size, std::bit_cast<colour>(most->first), picture.translucent);
    larger->premultiplied = picture.premultiplied;
    os_copy_pixels(*larger, {}, picture, rect::of(picture.size()) & rect::of(size));
    return larger;
}

void stretch(window_record& window, rect to) {
    stretched[window.id] = to;
    if (lives_meanwhile(window.id)) return lay_out_and_tell(window, to);
    const frame_layout now = layout_at(window, to);
    window.peer->place(now);
    if (window.pixels && os_is_possible_image(now.client.size()))
        window.peer->show_pixels(window_layer::client, continued(*window.pixels, now.client.size()),
                                 window.kept.corner());
    std::vector<window_record*> inside;
    for (const window_id child : window.children)
        if (window_record* const record = find_real_window(child); record && record->plan.visible)
            inside.push_back(record);
    if (inside.empty()) return;
    const extent before = window.layout.client.size(), size = now.client.size();
    const point cut = middle_of_largest(inside);
    const auto across = [&](int x) { return moved_apart(x, cut.x, size.width - before.width); };
    const auto down = [&](int y) { return moved_apart(y, cut.y, size.height - before.height); };
    for (window_record* const child : inside) {
        const rect place = child->plan.place;
        stretch(*child, {across(place.left), down(place.top), across(place.right), down(place.bottom)});
    }
}

} // namespace

void stretch_to_desktop() {
    const keep_the_dead keeper;
    for (const window_id id : os_top_level_windows()) {
        window_record* const window = find_real_window(id);
        if (!window || !window->plan.visible || window->peer->state_on_desktop() == window_state::minimised) continue;
        const auto shown = stretched.find(id);
        const rect there = window->peer->rect_on_desktop();
        if (there.size() != (shown == stretched.end() ? window->plan.place : shown->second).size())
            stretch(*window, there);
    }
}

void end_stretch() {
    const keep_the_dead keeper;
    for (const auto& [id, place] : std::exchange(stretched, {})) {
        window_record* const window = find_real_window(id);
        if (!window) continue;
        if (lives_meanwhile(id)) {
            lay_out_and_tell(*window, window->plan.place);
            continue;
        }
        if (!window->plan.top_level) window->peer->place(window->layout); // there the desktop has the say
        if (window->pixels) window->peer->show_pixels(window_layer::client, window->pixels, window->kept.corner());
    }
}

} // namespace zalvor
