#include "platform/windows/drawing/canvas.h"

#include "platform/process.h"
#include "platform/windows/desktop/early_windows.h"
#include "platform/windows/show_now.h"
#include "platform/windows/window_record.h"

#include <set>
#include <utility>

namespace zalvor {

namespace {

auto& unpainted = *new std::set<window_id>; // parents come before their children
auto& huge = *new std::set<window_id>;      // these keep only the pixels that can show

int paints_under_way = 0;
struct painting {
    painting() { ++paints_under_way; }
    ~painting() { --paints_under_way; }
};

constexpr int largest_kept = 2048; // in either direction

bool is_huge(extent size) { return std::int64_t(size.width) * size.height > largest_kept * largest_kept; }

// The part of its client area that its parents, and the screens, leave to be seen.
rect part_that_can_show(const window_record& window) {
    rect seen;
    for (const screen_facts& screen : os_screens()) seen = seen | screen.area;
    for (window_id id = window.id; id != window_id::none; id = os_parent(id))
        seen = seen & os_client_rect(id).moved(os_to_screen(id, {}));
    return seen.moved(-os_to_screen(window.id, {}));
}

void mark_unpainted(const window_record& window) {
    if ((window.frame_invalid || !window.invalid.empty()) && os_is_showing(window.id)) unpainted.insert(window.id);
}

// What has been hidden since waits until it shows again, and needs no pixels meanwhile.
void forget_hidden() {
    std::erase_if(unpainted, [](window_id id) { return !os_is_showing(id); });
}

image blank_pixels(const window_record& window, extent size) {
    const colour ground = window.plan.style.see_through ? colours::clear : os_background(window.id).ink;
    return os_make_image(size, ground);
}

// What was kept before stays; the rest becomes invalid.
void keep_pixels(window_record& window) {
    const rect part = is_huge(window.client().size()) ? part_that_can_show(window) : window.client();
    if (part == window.kept) return;
    region fresh = part;
    fresh.remove(window.kept);
    if (window.pixels) {
        const image pixels = blank_pixels(window, part.size());
        if (pixels)
            os_copy_pixels(*pixels, window.kept.corner() - part.corner(), *window.pixels, rect::of(window.kept.size()));
        window.peer->show_pixels(window_layer::client, window.pixels = pixels, part.corner());
    }
    window.kept = part;
    window.invalid.keep(part);
    for (const rect& piece : fresh.rects()) os_invalidate(window.id, piece);
}

std::unique_ptr<canvas> open_canvas(window_record& window) {
    if (!window.pixels && (window.pixels = blank_pixels(window, window.kept.size())))
        window.peer->show_pixels(window_layer::client, window.pixels, window.kept.corner());
    std::unique_ptr<canvas> on = os_draw(window.pixels);
    if (on) on->translate(-window.kept.corner());
    return on;
}

void lay_background(window_record& window, canvas& on, const region& area) {
    const bool see_through = window.plan.style.see_through;
    for (const rect& piece : area.rects()) {
        const rect inside = piece.moved(-window.kept.corner());
        for (int y = inside.top; see_through && y < inside.bottom; ++y)
            std::ranges::fill(window.pixels->row(y).subspan(inside.left, inside.width()), colours::clear);
        if (!see_through || window.background) on.fill(piece, os_background(window.id));
    }
}

// The desktop is told behind the drawing: in its midst Qt may get a turn, and would show half of it for good.
struct client_change {
    const window_record& window;
    const rect area;
    ~client_change() {
        if (!window.dying) window.peer->pixels_changed(window_layer::client, area);
    }
};

void paint_client(window_record& window) {
    const region area = std::exchange(window.invalid, {});
    const std::unique_ptr<canvas> on = area.empty() ? nullptr : open_canvas(window);
    if (!on) return;
    const client_change change{window, area.bounds()};
    on->clip(area);
    lay_background(window, *on, area);
    os_send(window.id, msg::paint{*on, area});
}

void paint_frame(window_record& window) {
    if (!std::exchange(window.frame_invalid, false)) return;
    const colours_of_window its_own(window.id);
    const extent size = window.plan.place.size();
    const bool drawn = window.drawn_frame != margins{} && !is_huge(size);
    const colour ground = window.plan.style.see_through ? colours::clear : os_system_colour(system_colour::button_face);
    const image pixels = drawn ? os_make_image(size, ground) : nullptr;
    window.frame_painted = bool(pixels);
    if (pixels) os_send(window.id, msg::paint_frame{*os_draw(pixels), rect::of(size)});
    if (!window.dying) window.peer->show_pixels(window_layer::frame, pixels, {});
}

void paint_tree(window_id window, bool hidden_too) {
    paint_window(window);
    for (const window_id child : os_children(window))
        if (hidden_too || os_is_visible(child)) paint_tree(child, hidden_too);
}

// A loop that draws is not to spend its time in showing. The pump shows the rest.
void flush_once_a_frame() {
    constexpr std::int64_t frame = 160'000; // as os_steady_time counts
    static std::int64_t last = 0;
    if (os_steady_time() - last < frame || !loaded_backend()) return;
    loaded_backend()->flush();
    last = os_steady_time();
}

window_record* find_plain_window(window_id id) {
    window_record* const window = find_window(id);
    return window && window->is_plain() ? window : nullptr;
}

} // namespace

void pixels_follow_size(window_record& window) {
    if (!window.is_plain()) return;
    if (is_huge(window.client().size()))
        huge.insert(window.id);
    else
        huge.erase(window.id);
    // One that is resized again and again gets its new pixels when it is painted; until then the old ones show.
    if (!window.plan.style.keeps_picture && window.invalid.rects() == std::vector{window.kept}) window.pixels = nullptr;
    keep_pixels(window);
    if (!window.plan.style.keeps_picture) os_invalidate(window.id);
}

void pixels_follow_places() {
    std::erase_if(huge, [](window_id id) { return !os_is_window(id); });
    for (const window_id id : huge) keep_pixels(*find_window(id));
}

void paint_when_showing(window_id id) {
    const window_record* const window = find_real_window(id);
    if (!window || !window->plan.visible) return;
    mark_unpainted(*window);
    for (const window_id child : window->children) paint_when_showing(child);
}

void pixels_forget(window_id window) { unpainted.erase(window); }
bool windows_wait_for_paint() { return !unpainted.empty(); }

std::vector<window_id> take_windows_to_paint() {
    forget_hidden();
    const std::set<window_id> taken = std::exchange(unpainted, {});
    return {taken.rbegin(), taken.rend()}; // the pump begins with the last one
}

void paint_window(window_id id) {
    window_record* const window = find_real_window(id);
    if (!window) return;
    const keep_the_dead keeper;
    const painting counted;
    unpainted.erase(id);
    paint_frame(*window);
    if (!window->dying) paint_client(*window);
}

// For a form that comes onto the desktop while the program that made it still computes: it shows what can be drawn
// without the workspace, and is still to be painted.
void sketch_window(window_record& window) {
    const std::unique_ptr<canvas> on = window.is_plain() ? open_canvas(window) : nullptr;
    if (!on) return;
    const client_change change{window, window.kept};
    lay_background(window, *on, window.kept);
    os_send(window.id, msg::sketch{*on});
}

window_canvas os_draw(window_id id) {
    // A paint that is still due would wipe out what is drawn now.
    if (const window_record* const window = find_plain_window(id);
        window && !window->invalid.empty() && paints_under_way == 0)
        paint_window(id);
    window_record* const window = find_plain_window(id);
    return {id, window ? open_canvas(*window) : nullptr};
}

window_canvas::~window_canvas() {
    const window_record* const drawn = on ? find_window(window) : nullptr;
    if (!drawn) return;
    on.reset();
    drawn->peer->pixels_changed(window_layer::client, drawn->kept);
    flush_once_a_frame();
}

std::unique_ptr<canvas> os_draw(const image& on) { return on && the_backend() ? the_backend()->draw_on(on) : nullptr; }

void os_invalidate(window_id window) { os_invalidate(window, os_client_rect(window)); }

void os_invalidate(window_id id, rect area) {
    constexpr std::size_t most_pieces = 32;
    window_record* const window = find_plain_window(id);
    if (!window) return;
    window->invalid.add(area & window->kept);
    if (window->invalid.rects().size() > most_pieces) window->invalid = window->invalid.bounds();
    mark_unpainted(*window);
}

void os_invalidate_frame(window_id id) {
    window_record* const window = find_real_window(id);
    if (!window || (window->drawn_frame == margins{} && !window->frame_painted)) return;
    window->frame_invalid = true;
    mark_unpainted(*window);
}

void os_freeze(window_id id, bool frozen) {
    if (const window_record* const window = find_real_window(id)) window->peer->freeze(frozen);
}

void os_update(window_id window) {
    if (!os_is_showing(window)) return;
    paint_tree(window, false);
    flush_once_a_frame();
}

void os_show_now() {
    forget_hidden();
    const std::set<window_id> waiting = unpainted; // a window that invalidates itself as it is painted waits again
    std::ranges::for_each(waiting, paint_window);
    if (!waiting.empty() && loaded_backend()) loaded_backend()->flush();
}

image os_snapshot(window_id id) {
    paint_tree(id, true);
    const window_record* const window = find_real_window(id);
    return window && !is_huge(window->plan.place.size()) ? window->peer->snapshot() : nullptr;
}

} // namespace zalvor
