#include "platform/qt/qt_input.h"

#include "platform/qt/controls/qt_browser.h"
#include "platform/qt/keys/qt_dead_keys.h"
#include "platform/qt/keys/qt_held_keys.h"
#include "platform/qt/keys/qt_interrupt_key.h"
#include "platform/qt/keys/qt_keymap.h"
#include "platform/qt/keys/qt_list_keys.h"
#include "platform/qt/qt_guest.h"
#include "platform/qt/qt_right_alt.h"
#include "platform/qt/qt_surface.h"
#include "platform/windows/controls/browser.h"

#include <QApplication>
#include <QComboBox>
#include <QKeyEvent>
#include <QListWidget>
#include <QMenuBar>
#include <QScrollBar>
#include <QWindow>
#include <deque>

namespace zalvor::qt {

namespace {

// clang-format off
constexpr std::pair<int, key> named_keys[] = {
    {Qt::Key_Backspace, key::backspace}, {Qt::Key_Tab, key::tab}, {Qt::Key_Backtab, key::tab}, {Qt::Key_Clear, key::clear},
    {Qt::Key_Return, key::enter}, {Qt::Key_Enter, key::enter}, {Qt::Key_Shift, key::shift}, {Qt::Key_Control, key::control},
    {Qt::Key_Alt, key::alt}, {Qt::Key_Pause, key::pause}, {Qt::Key_Cancel, key::cancel}, {Qt::Key_CapsLock, key::caps_lock},
    {Qt::Key_Escape, key::escape}, {Qt::Key_Space, key::space}, {Qt::Key_PageUp, key::page_up},
    {Qt::Key_PageDown, key::page_down}, {Qt::Key_End, key::end}, {Qt::Key_Home, key::home}, {Qt::Key_Left, key::left},
    {Qt::Key_Up, key::up}, {Qt::Key_Right, key::right}, {Qt::Key_Down, key::down}, {Qt::Key_Print, key::print_screen},
    {Qt::Key_Insert, key::insert}, {Qt::Key_Delete, key::del}, {Qt::Key_Help, key::help}, {Qt::Key_Meta, key::left_system},
    {Qt::Key_Super_L, key::left_system}, {Qt::Key_Super_R, key::right_system}, {Qt::Key_Menu, key::context_menu},
    {Qt::Key_NumLock, key::num_lock}, {Qt::Key_ScrollLock, key::scroll_lock}};
constexpr std::pair<int, key> pad_keys[] = {
    {'*', key::pad_times}, {'+', key::pad_plus}, {'-', key::pad_minus}, {'.', key::pad_point}, {',', key::pad_point},
    {'/', key::pad_divide}};
constexpr std::pair<int, key> punctuation_keys[] = {
    {';', key::semicolon}, {'=', key::equals}, {'+', key::equals}, {',', key::comma}, {'-', key::minus}, {'.', key::period}, {'/', key::slash},
    {'`', key::backquote}, {'[', key::left_bracket}, {'\\', key::backslash}, {']', key::right_bracket}, {'\'', key::quote}};
// clang-format on

template <std::size_t n> key look_up(const std::pair<int, key> (&table)[n], int qt_key) {
    const auto found = std::ranges::find(table, qt_key, &std::pair<int, key>::first);
    return found == std::end(table) ? key::none : found->second;
}

bool is_digit(int c) { return c >= '0' && c <= '9'; }
bool is_letter_or_digit(int c) { return is_digit(c) || (c >= 'A' && c <= 'Z'); }
key key_for_character(int c) { return is_letter_or_digit(c) ? key(c) : look_up(punctuation_keys, c); }

// Shift+1 comes as "!", and a glyph of APL as itself: such a key is known by where it lies.
key key_at(quint32 scan_code) {
    constexpr quint32 first = 10, left_of_z = 94;
    constexpr std::string_view caps = "1234567890-=  QWERTYUIOP[]  ASDFGHJKL;'` \\ZXCVBNM,./";
    if (scan_code == left_of_z) return key::angle_bracket;
    return scan_code - first < caps.size() ? key_for_character(caps[scan_code - first]) : key::none;
}

int qt_key_of(key code, shift_state shift) {
    if (code == key::tab && shift.shift) return Qt::Key_Backtab;
    if (is_letter_or_digit(int(code))) return int(code);
    if (code >= key::f1 && code <= key::f24) return Qt::Key_F1 + int(code) - int(key::f1);
    const auto found = std::ranges::find(named_keys, code, &std::pair<int, key>::second);
    return found == std::end(named_keys) ? Qt::Key_unknown : found->first;
}

std::u32string text_of(const QKeyEvent& event) {
    if (event.key() == Qt::Key_Backtab) return U"\t";
    return event.key() == Qt::Key_Delete ? U"" : from_qt(event.text());
}

Qt::KeyboardModifiers modifiers_of(shift_state held) {
    return Qt::KeyboardModifiers()
        .setFlag(Qt::ShiftModifier, held.shift)
        .setFlag(Qt::ControlModifier, held.control)
        .setFlag(Qt::AltModifier, held.alt);
}

static_assert(int(button::left) == Qt::LeftButton && int(button::right) == Qt::RightButton &&
              int(button::middle) == Qt::MiddleButton);
constexpr int our_buttons = int(button::left) | int(button::right) | int(button::middle);

quint32 native_modifiers = 0; // at the last key

void queue_key(QWidget& receiver, const QKeyEvent& event) {
    native_modifiers = event.nativeModifiers();
    const shift_state shift = shift_of(event.modifiers());
    receiver.window()->setAttribute(Qt::WA_KeyboardFocusChange); // from now on the focus is marked
    if (event.type() == QEvent::KeyPress)
        queue_input(receiver, {.what = press_of(event)});
    else
        queue_input(receiver, {.what = msg::key_up{code_of(event), shift}});
}

// Text that is still being composed is shown by the widget itself.
bool take_composed_text(QWidget& receiver, const QInputMethodEvent& event) {
    if (event.commitString().isEmpty()) return false;
    for (const char32_t c : from_qt(event.commitString()))
        queue_input(receiver, {.what = msg::key_down{key::none, {c}}});
    QInputMethodEvent still_composed(event.preeditString(), event.attributes());
    QApplication::sendEvent(&receiver, &still_composed);
    return true;
}

// Where there is no text to type into, as in an open list, what an input method gives is a key.
bool take_as_key(QWidget& receiver, const QEvent& event) {
    if (event.type() != QEvent::InputMethod || receiver.inputMethodQuery(Qt::ImSurroundingText).isValid()) return false;
    const QString& text = static_cast<const QInputMethodEvent&>(event).commitString();
    if (text.isEmpty()) return false;
    QKeyEvent press(QEvent::KeyPress, Qt::Key_unknown, Qt::NoModifier, text);
    QApplication::sendEvent(&receiver, &press);
    return true;
}

void queue_at(QWidget& receiver, const QSinglePointEvent& event, decltype(raw_input::what) what) {
    const QPoint in_frame = receiver.mapTo(receiver.window(), event.position().toPoint());
    queue_input(receiver, {.what = std::move(what),
                           .in_frame = from_qt(in_frame),
                           .on_screen = from_qt(event.globalPosition().toPoint()),
                           .held = int(event.buttons()) & our_buttons});
}

// Qt sees a move without buttons too: it does no harm, and brings tips and the look of what lies under the pointer.
bool take_mouse(QWidget& receiver, const QMouseEvent& event) {
    const shift_state shift = shift_of(event.modifiers());
    const button which = button(event.button() & our_buttons);
    if (event.type() == QEvent::MouseMove) {
        queue_at(receiver, event, msg::mouse_move{{}, shift});
        return event.buttons() != Qt::NoButton;
    }
    if (which == button::none) return true;
    if (event.type() != QEvent::MouseButtonRelease) end_search();
    if (event.type() == QEvent::MouseButtonRelease)
        queue_at(receiver, event, msg::mouse_up{{}, which, shift});
    else
        queue_at(receiver, event, msg::mouse_down{{}, which, shift, event.type() == QEvent::MouseButtonDblClick});
    return true;
}

void queue_wheel(QWidget& receiver, const QWheelEvent& event) {
    const QPoint turned = event.angleDelta();
    const shift_state shift = shift_of(event.modifiers());
    if (turned.y()) queue_at(receiver, event, msg::mouse_wheel{{}, turned.y(), shift, direction::vertical});
    if (turned.x()) queue_at(receiver, event, msg::mouse_wheel{{}, turned.x(), shift, direction::horizontal});
}

bool take_from_page(window_id browser, const QEvent& event) {
    if (event.type() == QEvent::MouseButtonPress) tell(browser, msg::page_pressed{});
    if (event.type() != QEvent::KeyPress) return false;
    const auto& press = static_cast<const QKeyEvent&>(event);
    return tell(browser, msg::page_key{code_of(press), shift_of(press.modifiers())});
}

bool is_input(QEvent::Type type) {
    switch (type) {
    case QEvent::KeyPress:
    case QEvent::KeyRelease:
    case QEvent::ShortcutOverride:
    case QEvent::InputMethod:
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove:
    case QEvent::Wheel:
    case QEvent::ContextMenu: return true;
    default: return false;
    }
}

// A page hands on a turn of the wheel that it has no use for, as if the user had made it again, but at no time.
bool comes_back_from_page(const QEvent& event) {
    return event.type() == QEvent::Wheel && static_cast<const QWheelEvent&>(event).timestamp() == 0;
}

bool deliver(QWidget& to, QEvent& event) {
    const bool ends_choice =
        event.type() == QEvent::MouseButtonRelease && qobject_cast<const QListWidget*>(to.parentWidget());
    if (!to.isEnabled() && !ends_choice) return false;
    return QApplication::sendEvent(&to, &event) && event.isAccepted();
}

// Menus, dialogs, frames and pages keep their own.
bool is_queued_from(const QWidget& widget) {
    return dynamic_cast<const frame_surface*>(widget.window()) && !QApplication::activePopupWidget() &&
           !is_part_of_a_frame(widget) && browser_around(widget) == window_id::none;
}

struct deferred_event {
    QPointer<QWidget> receiver;
    std::unique_ptr<QEvent> event;
};
std::deque<deferred_event> deferred; // each has its place among the input that is queued
std::uint32_t latest_key = 0;        // when it was pressed
bool is_returned_key = false;        // the next one: see watch_keys

bool is_menu_that_opens_meanwhile(const QWidget& receiver) {
    if (!qobject_cast<const QMenuBar*>(&receiver) && !qobject_cast<const QMenu*>(&receiver)) return false;
    const QWidget* around = &receiver;
    while (around && !dynamic_cast<const frame_surface*>(around)) around = around->parentWidget();
    return around && host->menus_open_meanwhile(static_cast<const frame_surface*>(around)->id);
}

bool is_held(const QEvent& event) {
    const bool is_press = event.type() == QEvent::KeyPress || event.type() == QEvent::ShortcutOverride;
    return is_press && is_repeated(static_cast<const QKeyEvent&>(event).nativeModifiers());
}

// He has clicked beside the open list, and goes on there, or in what it covers. It is still open, for what he has done
// in it before.
bool list_is_to_close() {
    return std::ranges::any_of(deferred, [](const deferred_event& one) { return one.event->type() == QEvent::Hide; });
}

// An open menu or list, while nobody is served: who gets what is typed now is found later. But a key that is held goes
// on in there alone.
bool may_close_before_its_turn(const QWidget& receiver, const QEvent& event) {
    return nobody_is_served() && QApplication::activePopupWidget() && !QApplication::activeModalWidget() &&
           !is_menu_that_opens_meanwhile(receiver) && (!is_held(event) || list_is_to_close());
}

// False: a scroll bar only proposes, and may do that at any time.
bool defer(QWidget& receiver, const QEvent& event) {
    if (qobject_cast<const QScrollBar*>(&receiver) || is_menu_that_opens_meanwhile(receiver)) return false;
    deferred.push_back({&receiver, std::unique_ptr<QEvent>(event.clone())});
    queue_input(receiver, {.what = raw_input::deferred{}});
    return true;
}

// What he has done in the list has its turn first: a combo that is told that it hides closes its list. But other
// programs are to have the mouse at once.
void close_at_its_turn(QComboBox& combo, const QWidget& list) {
    defer(combo, QHideEvent());
    list.windowHandle()->setMouseGrabEnabled(false);
    list.windowHandle()->setKeyboardGrabEnabled(false);
}

// It closes the list, and is a click where it is made. The window system keeps its release to itself.
bool take_press_beside_list(const QMouseEvent& press) {
    QWidget* const list = QApplication::activePopupWidget();
    auto* const combo = qobject_cast<QComboBox*>(list ? list->parentWidget() : nullptr);
    const QPoint at = press.globalPosition().toPoint();
    const auto* const around = combo ? dynamic_cast<const frame_surface*>(combo->window()) : nullptr;
    if (!around) return false;
    const bool is_over_list = list->geometry().contains(at);
    if ((is_over_list || combo->rect().contains(combo->mapFromGlobal(at))) && !list_is_to_close()) return false;
    nobody_is_served() ? close_at_its_turn(*combo, *list) : combo->hidePopup();
    QWidget* const there = is_over_list ? around->childAt(around->mapFromGlobal(at)) : QApplication::widgetAt(at);
    const auto* const top = there ? dynamic_cast<const frame_surface*>(there->window()) : nullptr;
    if (!top || !top->enabled) return true;
    for (const QEvent::Type type : {press.type(), QEvent::MouseButtonRelease}) {
        const bool is_down = type != QEvent::MouseButtonRelease;
        QMouseEvent half(type, there->mapFromGlobal(press.globalPosition()), press.globalPosition(), press.button(),
                         is_down ? press.buttons() : Qt::NoButton, press.modifiers());
        if (!is_part_of_a_frame(*there) && (nobody_is_served() || browser_around(*there) == window_id::none))
            take_mouse(*there, half);
        else if (!nobody_is_served() || !defer(*there, half))
            QApplication::sendEvent(there, &half);
    }
    return true;
}

QWidget& innermost(QWidget& control, point at) {
    QWidget* const inner = control.childAt(to_qt(at));
    return inner ? *inner : control;
}

} // namespace

key code_of(const QKeyEvent& event) {
    constexpr quint32 pause_scan_code = 127; // with Ctrl it types Break, which Qt doesn't know
    if (event.nativeScanCode() == pause_scan_code)
        return event.modifiers() & Qt::ControlModifier ? key::cancel : key::pause;
    const int given = event.key();
    if (event.modifiers() & Qt::KeypadModifier) {
        if (is_digit(given)) return key(int(key::pad_0) + given - '0');
        if (const key on_pad = look_up(pad_keys, given); on_pad != key::none) return on_pad;
    }
    if (given >= Qt::Key_F1 && given <= Qt::Key_F24) return key(int(key::f1) + given - Qt::Key_F1);
    if (const key named = look_up(named_keys, given); named != key::none) return named;
    const key by_character = key_for_character(given);
    if (by_character != key::none) return by_character;
    const char latin = is_of_another_script(event) ? latin_letter_on(int(event.nativeScanCode())) : 0;
    return latin ? key_of(latin) : key_at(event.nativeScanCode());
}

bool is_of_another_script(const QKeyEvent& event) { return QChar::script(char32_t(event.key())) > QChar::Script_Latin; }

msg::key_down press_of(const QKeyEvent& event) {
    // Qt takes two fast strokes of a key for a repeated one.
    return {code_of(event), text_of(event), shift_of(event.modifiers()), is_repeated(event.nativeModifiers())};
}

shift_state shift_of(Qt::KeyboardModifiers held) {
    return {held.testFlag(Qt::ShiftModifier), held.testFlag(Qt::ControlModifier), held.testFlag(Qt::AltModifier)};
}

QWidget* active_or_awaited() {
    QWidget* active = QApplication::activeWindow();
    while (active && !active->isVisible() && !dynamic_cast<frame_surface*>(active)) // a menu or a box that has closed
        active = active->parentWidget() ? active->parentWidget()->window() : nullptr;
    return active ? active : activation_asked.data();
}

void queue_input(const QWidget& inside, raw_input input) {
    const auto* const top = dynamic_cast<const frame_surface*>(inside.window());
    input.top_level = top ? top->id : window_id::none;
    host->queue(std::move(input));
    stop_waiting();
}

bool take_input(QWidget& receiver, QEvent& event) {
    const QEvent::Type type = event.type();
    if (!is_input(type) || comes_back_from_page(event)) return false;
    const bool is_key = type == QEvent::KeyPress || type == QEvent::KeyRelease;
    const bool is_users = event.spontaneous() || (is_key && std::exchange(is_returned_key, false));
    if (event.spontaneous() && event.isInputEvent())
        tell_of_guest_presses(std::uint32_t(static_cast<const QInputEvent&>(event).timestamp()));
    if (type == QEvent::KeyPress && is_users) {
        if (!nobody_is_served()) note_key_taken(latest_key);
        const auto& press = static_cast<const QKeyEvent&>(event);
        const bool is_for_page = browser_around(receiver) != window_id::none; // which is told of dead keys, too
        if (deliver_symbol(receiver, press) || (!is_for_page && deliver_accented(receiver, press))) return true;
    }
    if (!is_users && type != QEvent::InputMethod && type != QEvent::ShortcutOverride) return false;
    const auto* const top = dynamic_cast<const frame_surface*>(receiver.window());
    if (type == QEvent::ShortcutOverride) // but a Tab goes on to the form
        is_kept_by_list =
            QApplication::activePopupWidget() && code_of(static_cast<const QKeyEvent&>(event)) != key::tab;
    const bool is_press = type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick;
    if (is_press && take_press_beside_list(static_cast<const QMouseEvent&>(event))) return true;
    // What is typed as a menu or a box closes may still be addressed to that. Lists in a box know what to do with it.
    const bool has_closed = !top && !receiver.window()->isVisible() && !QApplication::activeModalWidget();
    const bool may_close = may_close_before_its_turn(receiver, event);
    if (type == QEvent::ShortcutOverride && may_close) return true; // the list is asked at the key's turn
    if ((is_key || type == QEvent::InputMethod) && (has_closed || may_close)) {
        QWidget* const next = active_or_awaited();
        QWidget& typed_for = next ? *next : receiver;
        if (!is_key) return take_composed_text(typed_for, static_cast<QInputMethodEvent&>(event));
        const bool has_closed_list = has_closed && type == QEvent::KeyPress && std::exchange(is_kept_by_list, false);
        if (!has_closed_list && (may_close || !is_held(event)))
            queue_key(typed_for, static_cast<const QKeyEvent&>(event));
        return true;
    }
    // Menus, dialogs, frames and pages get their input from Qt: now, or later if nobody is served. All other input is
    // queued as messages, and so is a page's while earlier input waits.
    const window_id browser = top && !QApplication::activePopupWidget() ? browser_around(receiver) : window_id::none;
    if (browser == window_id::none || !page_input_waits(browser, event)) {
        if (nobody_is_served() && !is_queued_from(receiver)) return defer(receiver, event);
        if (!top || QApplication::activePopupWidget()) return take_as_key(receiver, event);
        if (is_part_of_a_frame(receiver)) return !top->enabled;
        if (browser != window_id::none) return !top->enabled || take_from_page(browser, event);
    }
    event.accept(); // for an override, this keeps Qt's shortcuts from the key
    switch (type) {
    case QEvent::KeyPress:
    case QEvent::KeyRelease: queue_key(receiver, static_cast<QKeyEvent&>(event)); return true;
    case QEvent::InputMethod: return take_composed_text(receiver, static_cast<QInputMethodEvent&>(event));
    case QEvent::Wheel: queue_wheel(receiver, static_cast<QWheelEvent&>(event)); return true;
    case QEvent::ShortcutOverride:
    case QEvent::ContextMenu: return true;
    default: return take_mouse(receiver, static_cast<QMouseEvent&>(event));
    }
}

void play_deferred_input() {
    if (deferred.empty()) return;
    const deferred_event first = std::move(deferred.front());
    deferred.pop_front();
    const bool is_for_closed_list = first.receiver && !first.receiver->isVisible() && is_held(*first.event);
    if (first.receiver && !is_for_closed_list) QApplication::sendEvent(first.receiver, first.event.get());
}

void note_keys_served() { note_key_taken(latest_key); }

// A screen reader has each key first. One that it leaves to us comes again, as if the program had sent it.
void watch_keys(const QEvent& event) {
    if (event.type() != QEvent::KeyPress && event.type() != QEvent::KeyRelease) return;
    is_returned_key = !event.spontaneous();
    if (event.type() == QEvent::KeyPress && event.spontaneous())
        latest_key = std::uint32_t(static_cast<const QKeyEvent&>(event).timestamp());
}

void watch_fingers(QWindow& touched, const QEvent& event) {
    const QEvent::Type type = event.type();
    if (type != QEvent::TouchBegin && type != QEvent::TouchUpdate && type != QEvent::TouchEnd &&
        type != QEvent::TouchCancel)
        return;
    const auto& report = static_cast<const QTouchEvent&>(event);
    const QWidget* const top = QWidget::find(touched.winId());
    if (!top || report.deviceType() != QInputDevice::DeviceType::TouchScreen) return;
    QList<QEventPoint> points = report.points();
    std::ranges::stable_sort(points, {}, &QEventPoint::pressTimestamp);
    touch now{.milliseconds = std::int64_t(report.timestamp())};
    for (const QEventPoint& finger : points)
        if (type != QEvent::TouchCancel && finger.state() != QEventPoint::Released)
            now.fingers.push_back(from_qt(touched.mapFromGlobal(finger.globalPosition()).toPoint()));
    queue_input(*top, {.what = std::move(now)});
}

bool key_is_locked(key code) {
    constexpr quint32 caps_lock = 0x2, num_lock = 0x10;
    if (code == key::caps_lock) return native_modifiers & caps_lock;
    return code == key::num_lock && native_modifiers & num_lock;
}

bool play_key(QWidget& to, const msg::key_down& press) {
    // Alt Gr alone has neither a name nor a text, and would end the search in a list.
    if (press.text.empty() && qt_key_of(press.code, press.shift) == Qt::Key_unknown) return false;
    const auto event = [&](QEvent::Type type) {
        return QKeyEvent(type, qt_key_of(press.code, press.shift), modifiers_of(press.shift), to_qt(press.text),
                         press.repeated);
    };
    QKeyEvent question = event(QEvent::ShortcutOverride), answer = event(QEvent::KeyPress);
    if (!QApplication::activePopupWidget()) note_letter(to, answer); // an open list does that itself
    static_cast<QObject&>(to).event(&question); // a page finds its editing commands when it is asked
    return deliver(to, answer);
}

// Qt keeps the time of the last press with the device: played on the real one, a press would spoil each double click.
const QPointingDevice* played_mouse() {
    constexpr int id = -1, fingers = 1, buttons = 3;
    static const auto* const device =
        new QPointingDevice("played", id, QInputDevice::DeviceType::Mouse, QPointingDevice::PointerType::Generic,
                            QInputDevice::Capability::Position, fingers, buttons, {}, {}, qApp);
    return device;
}

// By this a page finds double clicks. What it is played has come at other times; and it may see real clicks in between.
quint64 time_to_play(QEvent::Type type) {
    static quint64 now = quint64(1) << 40;
    if (type == QEvent::MouseButtonPress) now += quint64(2 * QApplication::doubleClickInterval());
    return now;
}

bool input_player::play_mouse(QWidget& control, QEvent::Type type, point at, button which, shift_state shift) {
    const auto changed = Qt::MouseButton(which);
    const bool is_press = type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick;
    if (is_press) pressed = &innermost(control, at);
    if (!pressed) return false;
    if (is_press) held = changed;
    if (type == QEvent::MouseButtonRelease) held.setFlag(changed, false);
    QWidget& target = *pressed;
    if (!held) pressed = nullptr;
    QMouseEvent event(type, target.mapFrom(&control, to_qt(at)), control.mapToGlobal(to_qt(at)), changed, held,
                      modifiers_of(shift), played_mouse());
    event.setTimestamp(time_to_play(type));
    return deliver(target, event);
}

bool input_player::play(QWidget& control, QWidget& typed_into, message& input) {
    if (const auto* press = input.as<msg::key_down>()) return play_key(typed_into, *press);
    if (const auto* release = input.as<msg::key_up>()) {
        QKeyEvent event(QEvent::KeyRelease, qt_key_of(release->code, release->shift), modifiers_of(release->shift));
        return deliver(typed_into, event);
    }
    if (const auto* press = input.as<msg::mouse_down>())
        return play_mouse(control, press->twice ? QEvent::MouseButtonDblClick : QEvent::MouseButtonPress, press->at,
                          press->which, press->shift);
    if (const auto* release = input.as<msg::mouse_up>())
        return play_mouse(control, QEvent::MouseButtonRelease, release->at, release->which, release->shift);
    if (const auto* move = input.as<msg::mouse_move>())
        return move->held && play_mouse(control, QEvent::MouseMove, move->at, button::none, move->shift);
    if (const auto* wheel = input.as<msg::mouse_wheel>()) {
        QWidget& target = innermost(control, wheel->at);
        const QPoint turned = wheel->along == direction::vertical ? QPoint(0, wheel->turned) : QPoint(wheel->turned, 0);
        QWheelEvent event(target.mapFrom(&control, to_qt(wheel->at)), control.mapToGlobal(to_qt(wheel->at)), {}, turned,
                          Qt::NoButton, modifiers_of(wheel->shift), Qt::NoScrollPhase, false);
        return deliver(target, event);
    }
    if (const auto* asked = input.as<msg::context_menu>()) {
        const QPoint on_screen = to_qt(asked->on_screen);
        QContextMenuEvent event(QContextMenuEvent::Keyboard, typed_into.mapFromGlobal(on_screen), on_screen);
        deliver(typed_into, event);
        return QApplication::activePopupWidget();
    }
    return false;
}

} // namespace zalvor::qt
