/*
 * Builds the Qt widgets behind one window and passes the window layer's calls on to them. A peer
 * has an outer frame and in it a client, which is either a stock control or a surface that we draw
 * on; scroll bars, a menu bar and a guest are added when asked for. What we ask of the desktop
 * comes true later, so position and state are answered as asked until the echoes are over. The
 * free functions at the end sort changes of activation into those that we caused and the user's,
 * and queue them for the host.
 */
#include "platform/qt/qt_window.h"

#include "platform/qt/controls/qt_browser.h"
#include "platform/qt/controls/qt_control.h"
#include "platform/qt/desktop/qt_manager.h"
#include "platform/qt/drawing/qt_font.h"
#include "platform/qt/drawing/qt_look.h"
#include "platform/qt/qt_guest.h"
#include "platform/qt/qt_input.h"
#include "platform/qt/qt_menu.h"
#include "platform/qt/qt_spoken_text.h"
#include "platform/qt/qt_surface.h"

#include <QApplication>
#include <QBitmap>
#include <QPointer>
#include <QTimer>
#include <QWindow>

namespace zalvor::qt {

namespace {

// Null for a mailbox or a plain window: it has no stock control, and qt_peer then makes a surface
// to draw on.
std::unique_ptr<qt_control> make_control(window_kind kind, window_id id, QWidget* frame) {
    switch (kind) {
    case window_kind::mailbox:
    case window_kind::plain: break;
    case window_kind::push_button:
    case window_kind::command_link:
    case window_kind::check_box:
    case window_kind::radio_button: return make_button(kind, id, frame);
    case window_kind::line_edit: return make_line_edit(id, frame);
    case window_kind::text_edit: return make_text_edit(id, frame);
    case window_kind::rich_edit: return make_rich_edit(id, frame);
    case window_kind::list: return make_list(id, frame);
    case window_kind::tree_view: return make_tree_view(id, frame);
    case window_kind::list_view: return make_list_view(id, frame);
    case window_kind::browser: return make_browser_site(id, frame);
    case window_kind::drop_list:
    case window_kind::drop_edit: return make_drop_combo(kind, id, frame);
    case window_kind::edit_with_list: return make_edit_with_list(id, frame);
    case window_kind::scroll_bar: return make_scroll_bar(id, frame);
    case window_kind::track_bar: return make_track_bar(id, frame);
    case window_kind::progress_bar: return make_progress_bar(id, frame);
    }
    return nullptr;
}

Qt::WindowState to_qt_state(window_state state) {
    if (state == window_state::minimised) return Qt::WindowMinimized;
    return state == window_state::maximised ? Qt::WindowMaximized : Qt::WindowNoState;
}
window_state state_of(const QWidget& frame) {
    // Asked first, for Qt can have a window both minimised and maximised, and such a one counts as
    // minimised.
    if (frame.isMinimized()) return window_state::minimised;
    return frame.isMaximized() ? window_state::maximised : window_state::normal;
}

// Qt asks the desktop to keep a window in front of its owner only if it is a tool or a dialog.
Qt::WindowFlags flags_of(const window_style& style, bool has_owner) {
    if (style.pop_up) return Qt::ToolTip | (style.ignores_mouse ? Qt::WindowTransparentForInput : Qt::Widget);
    Qt::WindowFlags flags = style.dialog || has_owner ? Qt::Dialog : Qt::Window;
    if (style.tool) flags = Qt::Tool;
    flags.setFlag(Qt::WindowStaysOnTopHint, style.on_top);
    if (!style.title_bar) return flags | Qt::FramelessWindowHint;
    // With CustomizeWindowHint Qt adds no buttons of its own accord, so the title bar has just
    // those that the style names.
    flags |= Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint;
    return flags.setFlag(Qt::WindowCloseButtonHint, style.close_button)
        .setFlag(Qt::WindowMinimizeButtonHint, style.minimise_button)
        .setFlag(Qt::WindowMaximizeButtonHint, style.maximise_button)
        .setFlag(Qt::WindowContextHelpButtonHint, style.help_button);
}

// The desktop makes a window active some time after we have asked for it. Until it has, and at most until this time,
// what it reports is an echo of our wish (as in frame_surface::expect_echoes). The next change is the user's.
QDeadlineTimer activation_quiet_until;
QPointer<QWidget> asked_before; // the one before activation_asked: a slow desktop may make it active only now
// Whether activation_asked has got the keyboard. Qt calls a window active as soon as the window manager promises it the
// keyboard, but the window that we had asked for before may still get it in between.
bool asked_has_keyboard = false;

} // namespace

void await_activation(QWidget& window) {
    // Asking again for the same window must not push out the earlier one, which activation_changed
    // needs to know a late echo.
    if (activation_asked != &window) asked_before = activation_asked;
    activation_quiet_until.setRemainingTime(echo_milliseconds);
    activation_asked = &window;
    asked_has_keyboard = false;
}

namespace {

class qt_peer final : public window_peer {
  public:
    // The order counts: set_parent needs the frame, a control is made inside it, and set_style and
    // set_text need to know whether there is a control or a surface.
    qt_peer(window_id id, const window_plan& plan, qt_peer* parent) : style(plan.style), top_level(plan.top_level) {
        const bool opaque = plan.kind == window_kind::plain && !style.see_through;
        frame = new frame_surface(id, nullptr, opaque);
        set_parent(parent, top_level);
        stock = make_control(plan.kind, id, frame);
        if (!stock) drawn = new surface(frame, opaque);
        frame->client = stock ? stock->widget() : drawn;
        if (plan.follows_shade) frame->setWindowRole("session"); // where Ctrl+C interrupts
        if (top_level) take_shade();
        if (drawn) drawn->setAttribute(Qt::WA_InputMethodEnabled);
        if (top_level) frame->client->setFocus(); // or Qt would choose
        set_style(style);
        // A drawn window gets even an empty text, for set_text then gives it a blank title instead
        // of the program's name.
        if (drawn || !plan.text.empty()) set_text(plan.text);
        if (!plan.enabled) enable(false);
    }
    ~qt_peer() override {
        guest.reset(); // or it would go too
        if (frame && was_typed_into)
            frame->deleteLater(); // keys that the display has sent there are yet to come
        else
            delete frame;
    }

    QPointer<frame_surface> frame; // its parent's may have gone first

    // The keyboard is handed on before the frame is hidden, for give_up_keyboard does nothing once
    // the window is no longer active.
    void retire() override {
        if (drawn) drawn->spoken.reset();
        give_up_keyboard();
        frame->hide();
        uncover_guests();
    }

    void set_parent(window_peer* parent, bool now_top_level) override {
        top_level = now_top_level;
        const frame_surface* const above = parent ? static_cast<qt_peer*>(parent)->frame.data() : nullptr;
        // Qt looks at this when it makes the window on the desktop, so it comes before setParent
        // and its flags.
        if (top_level) frame->setAttribute(Qt::WA_TranslucentBackground, style.see_through);
        // Walks up the parents that the frame still has, so it must come before setParent.
        withdraw_from_focus_of_ancestors();
        if (frame->isWindow() && !top_level) withdraw_from_desktop(*frame);
        frame->setParent(above ? above->client : nullptr, top_level ? flags_of(style, above) : Qt::Widget);
        frame->hide(); // for good, and not only until its parent shows
        limit_size(frame->size());
    }

    // Puts another control in place of the present one; there must be one already, and the new
    // kind must have one too. The old widget lives until the end of the method, so that the
    // windows in it can move over and its geometry and font can be read. What is not a
    // frame_surface goes with it.
    void set_kind(window_kind kind) override {
        const std::unique_ptr<QWidget> old(stock->widget());
        stock = make_control(kind, frame->id, frame);
        QWidget* const now = frame->client = stock->widget();
        for (QObject* const child : QObjectList(old->children()))
            if (auto* const window = dynamic_cast<frame_surface*>(child)) {
                // setParent hides a widget, so what it was is noted first. isHidden tells of the
                // window's own state, where isVisible would also be false under a hidden parent.
                const bool visible = !window->isHidden();
                window->setParent(now, window->windowFlags());
                window->setVisible(visible);
            }
        now->setGeometry(old->geometry());
        now->setFont(old->font());
        now->setEnabled(frame->enabled);
        now->show();
    }

    void set_style(const window_style& now) override {
        style = now;
        if (stock) stock->set_border(style.edge);
        frame->accept_drops(style.accepts_files, style.accepts_text);
        frame->setAttribute(Qt::WA_TransparentForMouseEvents, style.ignores_mouse && !top_level);
        limit_size(frame->size());
        // The bits that differ are what counts. If that is the stay-on-top flag alone and the
        // window has been made, it is told directly; another change to a top-level window goes the
        // long way below.
        const Qt::WindowFlags flags = flags_of(style, frame->parentWidget()), changed = frame->windowFlags() ^ flags;
        if (!top_level || !changed) return;
        if (QWindow* const made = frame->windowHandle(); made && changed == Qt::WindowStaysOnTopHint) {
            frame->overrideWindowFlags(flags);
            return made->setFlags(flags); // the widget itself would make the window anew, without the keyboard
        }
        // setWindowFlags hides the window, so it gets its place again and is shown without being
        // made active.
        const bool visible = frame->isVisible();
        frame->setWindowFlags(flags);
        frame->setGeometry(asked);
        if (visible) show(true, false);
    }

    void place(const frame_layout& layout) override {
        constexpr QSize largest_on_desktop{8192, 8192}; // Qt keeps all pixels of such a window
        asked = to_qt(layout.outer);
        // A window of 10000 by 600 is asked for as 8192 by 600. Children keep their full size.
        if (top_level) asked.setSize(asked.size().boundedTo(largest_on_desktop));
        if (frame->geometry() != asked && !frame->isMaximized()) {
            // The limits give way first, or Qt would cut the new size down to the old ones.
            limit_size(asked.size());
            frame->setGeometry(asked);
            if (top_level) frame->expect_echoes();
        }
        frame->client->setGeometry(to_qt(layout.client));
        move_guests(*frame);
        if (guest) guest->fill();
        if (menus) menus->place(layout.menu_bar);
        place_bar(direction::horizontal, layout.horizontal_bar);
        place_bar(direction::vertical, layout.vertical_bar);
        if (top_level && frame->isMaximized()) QTimer::singleShot(0, frame, [this] { paint_all_anew(); });
    }

    // Where the desktop has made the window larger, Qt passes over opaque widgets that have only moved.
    void paint_all_anew() {
        for (QWidget* const inside : frame->findChildren<QWidget*>()) inside->update();
    }

    void set_size_limits(extent least, extent most) override {
        least_size = to_qt(least);
        // Nought stands for no limit: 0 by 600 leaves the width free and limits the height to 600.
        most_size = {most.width ? most.width : QWIDGETSIZE_MAX, most.height ? most.height : QWIDGETSIZE_MAX};
        limit_size(frame->size());
    }

    // The echoes are expected before the state changes, and the limits come last, for a window of
    // fixed size is let loose while it is maximised.
    void set_state(window_state state) override {
        if (!on_desktop()) return;
        frame->expect_echoes();
        frame->setWindowState(to_qt_state(state));
        state_asked = state;
        limit_size(frame->size());
    }

    // Until the echoes are over the answer is the rectangle that place asked for, not one that the
    // desktop may still be changing.
    rect rect_on_desktop() override { return from_qt(frame->awaits_echoes() ? asked : frame->geometry()); }

    // Some desktops keep a new window as an icon until it comes.
    window_state state_on_desktop() override {
        // The desktop's word is taken only when neither an echo nor the window itself is awaited.
        // Else the last known state stands.
        if (!frame->awaits_echoes() && !is_expected(*frame)) state_asked = state_of(*frame);
        return state_asked;
    }

    void restack(bool to_front) override {
        to_front ? frame->raise() : frame->lower();
        if (top_level && to_front) note_raised(*frame);
        uncover_guests();
    }

    void show(bool visible, bool activate) override {
        if (top_level) {
            frame->expect_echoes();
            frame->setAttribute(Qt::WA_ShowWithoutActivating, !activate);
            if (QWindow* const made_before = frame->windowHandle()) // by a guest in it: Qt looks only when it makes one
                made_before->setProperty("_q_showWithoutActivating", !activate);
        }
        if (visible && top_level) keep_covered_pixels(*frame);
        if (visible && top_level && !style.pop_up && !frame->isVisible()) expect_window(*frame);
        if (!visible) give_up_keyboard();
        frame->setVisible(visible);
        uncover_guests();
        // keep_before says nothing to the desktop while the window is hidden, so it is made up for
        // here.
        if (visible && kept_before) tell_whom_it_is_before(*frame, kept_before);
    }

    void keep_before(window_peer* other) override {
        frame_surface* const behind = other ? static_cast<qt_peer*>(other)->frame.data() : nullptr;
        if (kept_before == behind) return;
        kept_before = behind;
        if (frame->isVisible()) tell_whom_it_is_before(*frame, behind ? behind : frame->parentWidget());
    }

    // Children keep their looks: a form behind a dialog does not turn grey.
    void enable(bool enabled) override {
        frame->enabled = enabled;
        if (stock) stock->widget()->setEnabled(enabled);
    }

    void activate() override {
        // A window that is already active, with no quiet time running, brings no change that could
        // be an echo, so none is awaited.
        if (!activation_quiet_until.hasExpired() || !frame->isActiveWindow()) await_activation(*frame);
        if (!is_expected(*frame)) frame->activateWindow(); // else when it has come
    }

    void take_focus() override { (stock ? stock->typed_into() : drawn)->setFocus(Qt::ActiveWindowFocusReason); }

    void take_all_input() override {
        frame->client->grabMouse();
        frame->client->grabKeyboard();
    }

    void set_text(std::u32string_view text) override {
        if (stock) return stock->set_text(to_qt(text));
        drawn->setAccessibleName(to_qt(text)); // of what we draw a screen reader sees nothing else
        // Qt has a meaning for [*], and puts the program's name in place of nothing.
        frame->setWindowTitle(text.empty() ? " " : to_qt(text).replace("[*]", "[*][*]"));
    }

    std::optional<std::u32string> edited_text() override {
        const std::optional<QString> text = stock ? stock->edited_text() : std::nullopt;
        return text ? std::optional(from_qt(*text)) : std::nullopt;
    }

    void take_shade() override {
        frame->setPalette(palette_now());
        frame->set_ground(qt_colour(system_colour::button_face)); // between two scroll bars
    }

    void set_colours(std::optional<colour> ink, std::optional<colour> ground) override {
        if (stock) return qt::set_colours(*stock->widget(), ink, ground);
        drawn->set_ground(ground ? to_qt(*ground) : qt_colour(system_colour::button_face));
        drawn->set_ink(ink ? to_qt(*ink) : qt_colour(system_colour::window_text));
    }

    void set_font(const font& face) override { (stock ? stock->widget() : drawn)->setFont(typeface_of(face).face); }

    void set_icon(const image& icon) override { frame->setWindowIcon(QPixmap::fromImage(to_qt(icon))); }
    void set_opacity(double part) override { frame->setWindowOpacity(part); }
    void set_shape(const image& shape) override { frame->setMask(QPixmap::fromImage(view_of(shape)).mask()); }
    void set_hole_colour(std::optional<colour> hole) override { frame->set_hole_colour(hole); }
    void show_part(std::optional<rect> part, point shift) override {
        frame->show_part(part);
        if (top_level) return;
        // Counted from the place asked for, so shifts do not add up: from (100, 50), a shift of
        // (0, -10) given twice leaves the window at (100, 40).
        frame->move(asked.topLeft() + to_qt(shift));
        move_guests(*frame);
    }
    void set_tip(std::u32string_view text) override { frame->client->setToolTip(tip_text(text)); }
    void set_spoken_name(std::u32string_view text) override {
        (stock ? stock->typed_into() : drawn)->setAccessibleName(to_qt(text));
    }
    void set_spoken_text(std::shared_ptr<const spoken_text> text) override { drawn->spoken = std::move(text); }
    void speak_printed(std::u32string_view text) override { tell_reader_of_print(*drawn, text); }

    void set_cursor(window_layer over, const cursor& shown) override {
        QWidget* const widget = over == window_layer::frame ? frame : frame->client;
        if (shown.picture || shown.shape != cursor_shape::inherited)
            widget->setCursor(to_qt(shown));
        else if (widget->inherits("QLineEdit"))
            widget->setCursor(Qt::IBeamCursor);
        else
            widget->unsetCursor();
    }

    void set_caret(rect place) override {
        if (!drawn) return;
        drawn->set_caret(to_qt(place));
        tell_reader_of_caret(*drawn);
    }

    void show_pixels(window_layer layer, const image& pixels, point corner) override {
        surface_of(layer).show_pixels(pixels, corner);
    }
    void pixels_changed(window_layer layer, rect area) override { surface_of(layer).update(to_qt(area)); }
    void freeze(bool frozen) override { frame->setUpdatesEnabled(!frozen); }
    image snapshot() override { return from_qt(frame->grab().toImage()); }

    // The number is a window of the X server, so on any other platform the answer is false and
    // nothing is made.
    bool embed(std::uint64_t window) override {
        if (QGuiApplication::platformName() != "xcb") return false;
        guest = std::make_unique<guest_window>(*frame->client, WId(window));
        return true;
    }

    void ask_whether_presses_are_told(int about) override {
        if (guest) guest->ask_whether_presses_are_told(about);
    }

    stock_control* control() override { return stock ? stock->facade() : nullptr; }
    bool play(message& input) override { return stock && player.play(*stock->widget(), *stock->typed_into(), input); }

    range_control* scroll_bar(direction along) override { return static_cast<range_control*>(bar(along).facade()); }

    void set_menu_bar(const menu& model) override {
        if (!menus) menus = make_menu_bar(frame->id, frame);
        menus->set(model);
    }
    bool open_menu_bar(char32_t mnemonic) override { return menus && menus->open(mnemonic); }

  private:
    window_style style;
    bool top_level;
    bool was_typed_into = false; // when it was hidden
    // Belongs to the frame as its child. Null when there is a stock control, so set_spoken_text
    // and speak_printed are for drawn windows only.
    surface* drawn = nullptr;    // or else
    std::unique_ptr<qt_control> stock;
    std::unique_ptr<qt_control> bars[2];
    std::unique_ptr<menu_bar> menus;
    input_player player;
    // What place was last told, with the size cut for the desktop. Where the window really is may
    // differ.
    QRect asked;
    window_state state_asked = window_state::normal;
    QPointer<frame_surface> kept_before;
    std::unique_ptr<guest_window> guest; // of another library
    QSize least_size{0, 0}, most_size{QWIDGETSIZE_MAX, QWIDGETSIZE_MAX};

    // Only the active window has a keyboard to give. It goes to the window that we have asked for,
    // if that is another one, or else to the one that this is kept before. With neither, nothing
    // is handed on.
    void give_up_keyboard() {
        if (!frame->isWindow() || !frame->isActiveWindow()) return;
        was_typed_into = true;
        QWidget* const asked = activation_asked == frame ? nullptr : activation_asked.data();
        if (QWidget* const next = asked ? asked : kept_before.data()) hand_keyboard_on(*frame, *next);
    }

    surface& surface_of(window_layer layer) { return layer == window_layer::frame ? *frame : *drawn; }

    // Each widget notes which one in it had the focus last. Qt would keep that note after this one has left, and gone.
    void withdraw_from_focus_of_ancestors() {
        for (QWidget* above = frame->parentWidget(); above; above = above->parentWidget())
            if (QWidget* const noted = above->focusWidget(); frame->isAncestorOf(noted)) noted->clearFocus();
    }

    qt_control& bar(direction along) {
        std::unique_ptr<qt_control>& bar = bars[int(along)];
        if (!bar) bar = make_frame_bar(frame->id, frame, along);
        return *bar;
    }

    void place_bar(direction along, rect place) {
        // An empty place makes no bar, but hides one that is there.
        if (place.empty() && !bars[int(along)]) return;
        bar(along).widget()->setGeometry(to_qt(place));
        bar(along).widget()->setVisible(!place.empty());
    }

    // The limits are for the user: the size that we give is always allowed.
    void limit_size(QSize given) {
        QSize least(0, 0), most(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
        if (top_level && !style.sizeable && !frame->isMaximized()) {
            least = most = given;
        } else if (top_level) {
            // With a least size of 300 by 200, a given 250 by 400 lowers it to 250 by 200. With a
            // most of 800 by 600, a given 1000 by 500 raises it to 1000 by 600.
            least = least_size.boundedTo(given);
            most = most_size.expandedTo(given);
        }
        frame->setMinimumSize(least);
        frame->setMaximumSize(most);
    }
};

} // namespace

// The parent must have come from here too, for it is cast without a check.
std::unique_ptr<window_peer> make_peer(window_id window, const window_plan& plan, window_peer* parent) {
    return std::make_unique<qt_peer>(window, plan, static_cast<qt_peer*>(parent));
}

QWidget* frame_of(window_peer* peer) { return peer ? static_cast<qt_peer*>(peer)->frame.data() : nullptr; }

QCursor to_qt(const cursor& given) {
    // clang-format off
    constexpr Qt::CursorShape shapes[] = {
        Qt::ArrowCursor, Qt::ArrowCursor, Qt::IBeamCursor, Qt::WaitCursor, Qt::BusyCursor, Qt::CrossCursor,
        Qt::UpArrowCursor, Qt::PointingHandCursor, Qt::WhatsThisCursor, Qt::ForbiddenCursor, Qt::BlankCursor,
        Qt::SizeAllCursor, Qt::SizeHorCursor, Qt::SizeVerCursor, Qt::SizeFDiagCursor, Qt::SizeBDiagCursor,
        Qt::SplitHCursor, Qt::SplitVCursor};
    // clang-format on
    static_assert(std::size(shapes) == std::size_t(cursor_shape::split_down) + 1);
    if (given.picture) return QCursor(QPixmap::fromImage(to_qt(given.picture)), given.hot_spot.x, given.hot_spot.y);
    // The table follows the order of cursor_shape. The assertion above checks just its length (18,
    // with split_down as 17), so a shape put in the middle needs its entry in the same place.
    return shapes[int(given.shape)];
}

// Qt shows a tip that looks like HTML as HTML, so the text is escaped and put into a paragraph
// that keeps its spaces and line breaks. Empty text stays empty, which takes the tip away.
QString tip_text(std::u32string_view text) {
    return text.empty() ? QString() : "<p style='white-space:pre'>" + to_qt(text).toHtmlEscaped() + "</p>";
}

window_id active_window() {
    const auto* const frame = dynamic_cast<const frame_surface*>(QApplication::activeWindow());
    return frame ? frame->id : window_id::none;
}

void window_has_come(QWidget& window) {
    // Another window may have been asked for in the meantime, or this one hidden. Then it must not
    // take the keyboard.
    const bool is_wanted = activation_asked == &window && window.isVisible(); // still
    if (is_wanted) window.activateWindow();
}

void keyboard_has_come(QWidget& window) {
    asked_has_keyboard |= activation_asked == &window;
    if (window.isActiveWindow()) QTimer::singleShot(0, qApp, activation_changed); // Qt has told that already
}

// Tells the host which window is active and whether we caused that. While the quiet time runs, an
// unconfirmed change is put off and looked at afresh later, so that brief steps in between are not
// told. An echo ends the quiet time at once.
void activation_changed() {
    if (!on_desktop()) return;
    // If the window that we asked for is active but has no keyboard yet, it is no echo until the
    // time is over: it may be only a promise.
    const bool is_echo = activation_asked && activation_asked == QApplication::activeWindow() &&
                         (asked_has_keyboard || activation_quiet_until.hasExpired());
    if (is_echo) {
        // Some refuse when a key has been pressed since we asked, and Qt doesn't notice.
        if (!asked_has_keyboard) activation_asked->activateWindow();
        activation_asked.clear();
        activation_quiet_until.setRemainingTime(0);
    }
    // One millisecond more, so that the time is over by then: with 120 left it runs after 121.
    if (!activation_quiet_until.hasExpired())
        return QTimer::singleShot(int(activation_quiet_until.remainingTime()) + 1, qApp, activation_changed);
    if (const QWidget* const active = QApplication::activeWindow(); active && !is_echo && has_moved_on_from(*active))
        return;
    // activation_asked is left as it is here, for its own echo may still follow.
    const bool is_late_echo = activation_asked && asked_before && asked_before == QApplication::activeWindow();
    const bool is_elsewhere = !QApplication::activeWindow() && keyboard_is_elsewhere();
    host->queue({.what = raw_input::activated{active_window(), is_echo || is_late_echo, is_elsewhere}});
    stop_waiting();
}

} // namespace zalvor::qt
