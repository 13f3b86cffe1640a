#include "platform/qt/qt_guest.h"

#include "platform/qt/qt_input.h"
#include "platform/qt/qt_mouse_event.h"
#include "platform/qt/qt_surface.h"
#include "platform/qt/qt_values.h"

#include <QAbstractNativeEventFilter>
#include <QApplication>
#include <algorithm>
#include <map>
#include <set>
#include <vector>
#include <xcb/xcb.h>

namespace zalvor::qt {

namespace {

std::set<const guest_window*> guests;

// The desktop gives a key to the window under the pointer if that lies in the one with the focus, and guests take it.
// So where there are some, a top-level window has a tiny one that gets the focus in its place.
std::map<xcb_window_t, xcb_window_t> key_windows; // by the top-level one

void take_keys(xcb_window_t top_level) {
    const auto own = key_windows.find(top_level);
    if (own == key_windows.end()) return;
    xcb_set_input_focus(x_server(), XCB_INPUT_FOCUS_PARENT, own->second, XCB_CURRENT_TIME);
    xcb_flush(x_server());
}

struct guest_press {
    const guest_window* in;
    std::uint32_t when; // as in tell_of_guest_presses
};
std::vector<guest_press> presses; // that nobody has been told of

// A question goes by the display. When it comes back, so has all that a guest had heard of when it was asked.
struct guest_question {
    const guest_window* to;
    int about;
};
std::vector<guest_question> questions_back;

bool take_question(const xcb_client_message_event_t& event) {
    if (event.type != XCB_ATOM_NOTICE) return false;
    for (const guest_window* const each : guests)
        if (each->lives_in(event.window)) questions_back.push_back({each, int(event.data.data32[0])});
    stop_waiting();
    return true;
}

// The guest gets its clicks on a connection of its own. Qt gets them, too, and drops them; but among the keys they tell
// what came first. Those that came with them are still on their way through Qt.
void note_press(const xcb_ge_generic_event_t& event) {
    const xcb_input_button_press_event_t* const press = mouse_event_in(event);
    if (!press || press->event_type != XCB_INPUT_BUTTON_PRESS) return;
    for (const guest_window* const each : guests)
        if (each->lives_in(press->event)) presses.push_back({each, press->time});
    if (!presses.empty()) stop_waiting();
}

class input_listener final : public QAbstractNativeEventFilter {
  public:
    bool nativeEventFilter(const QByteArray&, void* event, qintptr*) override {
        constexpr int sent_by_a_program = 0x80;
        switch (static_cast<const xcb_generic_event_t*>(event)->response_type & ~sent_by_a_program) {
        case XCB_GE_GENERIC: note_press(*static_cast<const xcb_ge_generic_event_t*>(event)); return false;
        case XCB_CLIENT_MESSAGE: return take_question(*static_cast<const xcb_client_message_event_t*>(event));
        case XCB_KEY_PRESS:
        case XCB_KEY_RELEASE: hand_up(*static_cast<xcb_key_press_event_t*>(event)); return false;
        case XCB_FOCUS_IN: take_keys(static_cast<const xcb_focus_in_event_t*>(event)->event); return false;
        case XCB_FOCUS_OUT: return stays_within(*static_cast<const xcb_focus_out_event_t*>(event));
        case XCB_DESTROY_NOTIFY:
            key_windows.erase(static_cast<const xcb_destroy_notify_event_t*>(event)->window);
            return false;
        default: return false;
        }
    }

  private:
    static void hand_up(xcb_key_press_event_t& key) {
        const auto owner = std::ranges::find(key_windows, key.event, [](const auto& each) { return each.second; });
        if (owner != key_windows.end()) key.event = owner->first;
    }
    static bool stays_within(const xcb_focus_out_event_t& left) { // for Qt the window is still the active one
        return left.detail == XCB_NOTIFY_DETAIL_INFERIOR && key_windows.contains(left.event);
    }
};

void make_key_window(xcb_window_t top_level) {
    static input_listener listener;
    if (key_windows.empty()) qApp->installNativeEventFilter(&listener);
    if (key_windows.contains(top_level)) return;
    const xcb_window_t made = key_windows[top_level] = xcb_generate_id(x_server());
    constexpr std::uint32_t events = XCB_EVENT_MASK_KEY_PRESS | XCB_EVENT_MASK_KEY_RELEASE;
    constexpr int outside = -1, size = 1, border = 0;
    xcb_create_window(x_server(), XCB_COPY_FROM_PARENT, made, top_level, outside, outside, size, size, border,
                      XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT, XCB_CW_EVENT_MASK, &events);
    xcb_map_window(x_server(), made);
}

bool hides_what_is_behind(const QObject* other) {
    const auto* const widget = qobject_cast<const QWidget*>(other);
    return widget && !widget->isWindow() && !widget->isHidden() && widget->testAttribute(Qt::WA_OpaquePaintEvent);
}

// What a painted window would show in this place: nothing outside those around it, or behind those that came later.
QRegion uncovered_part(const QWidget& of) {
    QRegion part = of.rect();
    for (const QWidget* at = &of; !at->isWindow(); at = at->parentWidget()) {
        const QWidget& around = *at->parentWidget();
        const QPoint corner = of.mapFrom(&around, QPoint());
        part &= around.rect().translated(corner);
        const QObjectList& all = around.children();
        for (qsizetype i = all.indexOf(at) + 1; i < all.size(); ++i)
            if (hides_what_is_behind(all[i])) part -= static_cast<QWidget*>(all[i])->geometry().translated(corner);
    }
    return part;
}

} // namespace

guest_window::guest_window(QWidget& host, WId number) : host(&host), window(QWindow::fromWinId(number)) {
    host.setAttribute(Qt::WA_DontCreateNativeAncestors); // Qt's own container would put it into the top-level window
    host.winId();
    window->setParent(host.windowHandle());
    fill();
    window->show();
    guests.insert(this);
    const auto top_level = xcb_window_t(host.window()->winId());
    make_key_window(top_level);
    if (host.isActiveWindow()) take_keys(top_level);
}

guest_window::~guest_window() {
    guests.erase(this);
    std::erase_if(presses, [&](const guest_press& press) { return press.in == this; });
    std::erase_if(questions_back, [&](const guest_question& question) { return question.to == this; });
    window->setParent(nullptr);
}

bool guest_window::lives_in(WId number) const { return host && host->internalWinId() == number; }
void guest_window::tell_of_press() const {
    if (const auto* const frame = dynamic_cast<const frame_surface*>(host->parentWidget()))
        queue_input(*frame, {.what = raw_input::press_in_guest{frame->id}});
}

void guest_window::ask_whether_presses_are_told(int about) const {
    if (!host || !host->internalWinId()) return;
    constexpr std::uint8_t bits = 32, to_all = 0;
    xcb_client_message_event_t question{};
    question.response_type = XCB_CLIENT_MESSAGE;
    question.format = bits;
    question.window = xcb_window_t(host->internalWinId());
    question.type = XCB_ATOM_NOTICE;
    question.data.data32[0] = std::uint32_t(about);
    xcb_send_event(x_server(), to_all, question.window, XCB_EVENT_MASK_NO_EVENT,
                   reinterpret_cast<const char*>(&question));
    xcb_flush(x_server());
}

void guest_window::answer(int asked_about) const {
    if (const auto* const frame = dynamic_cast<const frame_surface*>(host->parentWidget()))
        queue_input(*frame, {.what = raw_input::presses_told{frame->id, asked_about}});
}

void guest_window::move_with(const QWidget& around) const {
    if (host && host->windowHandle() && around.isAncestorOf(host))
        host->windowHandle()->setPosition(host->mapTo(host->nativeParentWidget(), QPoint()));
}

void guest_window::show_uncovered_part() const {
    if (!host || !host->windowHandle()) return;
    const QRegion outside(-2, -2, 1, 1), none; // Qt takes an empty mask for none
    QRegion part = uncovered_part(*host);
    if (part.isEmpty()) part = outside;
    if (part == host->rect()) part = none;
    host->windowHandle()->setMask(part);
}

void tell_of_guest_presses(std::optional<std::uint32_t> before) {
    const auto is_later = [&](const guest_press& press) { return before && std::int32_t(*before - press.when) <= 0; };
    const auto later = std::ranges::find_if(presses, is_later);
    for (auto press = presses.begin(); press != later; ++press) press->in->tell_of_press();
    presses.erase(presses.begin(), later);
    if (before) return;
    for (const guest_question& question : std::exchange(questions_back, {})) question.to->answer(question.about);
}

void move_guests(const QWidget& around) {
    for (const guest_window* const each : guests) each->move_with(around);
    uncover_guests();
}

void uncover_guests() {
    for (const guest_window* const each : guests) each->show_uncovered_part();
}

} // namespace zalvor::qt
