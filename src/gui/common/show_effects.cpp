#include "gui/common/show_effects.h"

#include "gui/events/activation.h"
#include "gui/events/box_waiting.h"
#include "gui/events/methods.h"
#include "gui/objects/class_routines.h"
#include "gui/windows/object_look.h"
#include "memory/values/pockutil.h"
#include "platform/windows/look.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "runtime/clocks.h"

namespace zalvor {

namespace {

namespace effect_bit {
enum : std::int32_t {
    rightwards = 1,
    leftwards = 2,
    downwards = 4,
    upwards = 8,
    centre = 0x10,
    slide = 0x40000,
    blend = 0x80000
};
}

// Leaves the window whole when it ends.
class effect {
  public:
    effect(object_number object, std::int32_t bits, bool showing)
        : window(gui_object_hwnd(object)), is_child(os_parent(window) != window_id::none), showing(showing),
          opacity(gui_opacity_of(object)), slides(is_child && bits & effect_bit::slide) {
        using namespace effect_bit;
        if (!(bits & centre)) way = {sign(bits, rightwards, leftwards), sign(bits, downwards, upwards)};
        fades = !is_child && (bits & blend || (way == point{} && !(bits & centre)));
    }
    effect(const effect&) = delete;
    ~effect() { fades ? os_set_opacity(window, opacity) : os_show_part(window, {}); }

    void show_stage(double progress) const {
        const double share = showing ? progress : 1 - progress;
        if (fades) return os_set_opacity(window, opacity * share);
        const rect whole = rect::of(os_window_rect(window).size());
        const point missing{int(whole.width() * (1 - share)), int(whole.height() * (1 - share))};
        if (way == point{})
            return os_show_part(window, whole.shrunk({missing.x / 2, missing.y / 2, missing.x / 2, missing.y / 2}));
        const point ahead{way.x * missing.x, way.y * missing.y}, shift = showing ? -ahead : ahead;
        if (slides) return os_show_part(window, whole & whole.moved(-shift), shift);
        os_show_part(window, whole & whole.moved(shift));
    }

  private:
    const window_id window;
    const bool is_child, showing;
    const double opacity;
    const bool slides; // else it rolls: the desktop would take a slide for a move
    bool fades = false;
    point way = {}; // none: from the centre, or to it

    static int sign(std::int32_t bits, std::int32_t on, std::int32_t back) {
        if (bits & on) return 1;
        return bits & back ? -1 : 0;
    }
};

void play(const effect& shown, double milliseconds) {
    constexpr double frame_seconds = 0.015;
    const struct waker {
        window_id mailbox = os_create_window({}, nullptr);
        ~waker() { os_destroy_window(mailbox); }
    } each_frame;
    os_set_timer(each_frame.mailbox, 0, frame_seconds);
    evt_pump_until([&, start = rt_elapsed_ms()] {
        const double progress = std::min(1.0, (rt_elapsed_ms() - start) / milliseconds);
        shown.show_stage(progress);
        return progress == 1;
    });
}

void show_now(object_number object, bool visible) {
    if (gui_record* const record = pock_object_record_or_null(object)) record->settings.visible = visible;
    gui_run_routine(object, &class_routines::show, visible);
}

} // namespace

void gui_animate_method(method_call& call) {
    enum : word { bits_item = 3, time_item, show_item };
    constexpr int usual_milliseconds = 200;
    const bool was_visible = pock_object_record(call.object).settings.visible;
    const bool showing = evt_message_int(call, show_item, !was_visible) != 0;
    const int bits = evt_message_int(call, bits_item, 0), time = evt_message_int(call, time_item, usual_milliseconds);
    ide_flush_pending_gui_updates();
    call.answer(pock_from_int(1));
    if (showing == was_visible || time <= 0 || !gui_user_is_there()) return show_now(call.object, showing);
    const effect shown(call.object, bits, showing);
    shown.show_stage(0);
    show_now(call.object, true);
    play(shown, time);
    if (evt_item_object(call.item) == call.object) show_now(call.object, showing); // else it has gone meanwhile
}

} // namespace zalvor
