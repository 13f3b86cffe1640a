// Where the layer's two halves meet; for them alone. Qt's half is a shared object that sees none of our symbols: all
// goes through these classes.
#pragma once

#include "platform/windows/controls/controls.h"
#include "platform/windows/desktop/clipboard.h"
#include "platform/windows/desktop/dialog.h"
#include "platform/windows/desktop/gesture.h"
#include "platform/windows/desktop/printer.h"
#include "platform/windows/desktop/spoken_text.h"
#include "platform/windows/desktop/tray.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/menu.h"
#include "platform/windows/pump.h"
#include "platform/windows/screen.h"
#include "platform/windows/typed_ahead.h"
#include "platform/windows/window.h"

#include <variant>

struct pollfd;

namespace zalvor {

// What the user or the desktop did, before it has a target. The points inside the messages are filled in then.
struct raw_input {
    struct pointer_gone {};
    struct placed {}; // ask the peer where, and in what state
    struct activated {
        window_id now = window_id::none; // none: one of Qt's dialogs, or nothing of ours
        bool was_asked = false;          // by us
        bool in_another_program = false;
    };
    struct torn_down {}; // another program has destroyed it
    struct deferred {};  // Qt keeps it, for one of its menus, dialogs or frames
    // For press_in_guest and presses_told see guest.h.
    struct press_in_guest {
        window_id host;
    };
    struct presses_told {
        window_id host;
        int asked_about;
    };

    window_id top_level = window_id::none;
    std::variant<msg::key_down, msg::key_up, msg::mouse_down, msg::mouse_up, msg::mouse_move, msg::mouse_wheel,
                 msg::files_dropped, msg::text_over, msg::text_dropped, msg::close_asked, touch, pointer_gone, placed,
                 activated, torn_down, deferred, press_in_guest, presses_told>
        what;
    point in_frame = {}, on_screen = {};
    int held = 0; // mouse buttons, afterwards
    place_id place = place_id::none;
    shown_log log = {}; // as it was painted when this came
};

// Qt's way up. What a procedure throws is kept for the next os_next_message.
class backend_host {
  public:
    virtual void queue(raw_input input) noexcept = 0;
    virtual void post(queued_message posted) noexcept = 0;
    virtual reply send(message sent) noexcept = 0;
    virtual window_id parent_of(window_id window) noexcept = 0;          // none while it is being made, or dying
    virtual bool menus_open_meanwhile(window_id top_level) noexcept = 0; // see meanwhile.h
    virtual bool chosen_meanwhile(int menu_item) noexcept = 0;           // true: nobody else is to hear of it
    virtual void wake() noexcept = 0; // os_next_message returns: its caller may have something to look at
    virtual void screens_changed() noexcept = 0;
    virtual bool may_log_out() noexcept = 0; // what is unsaved is saved by then
    virtual void logged_out() noexcept = 0;
    virtual void shade_changed() noexcept = 0; // the desktop is dark now, or light
    virtual colour colour_of(system_colour which) noexcept = 0;
    virtual bool right_alt_types_symbols() noexcept = 0;
    virtual bool is_of_a_program(window_id window) noexcept = 0; // and not of the session
    virtual bool allows_threads(int more) noexcept = 0;          // the system
    virtual bool button_is_down() noexcept = 0;                  // as far as the input goes that has been played
    virtual bool answers_user() noexcept = 0;                    // what runs now, see os_act

  protected:
    ~backend_host() = default;
};

// All but `outer` count from the frame's corner. What is not there is empty.
struct frame_layout {
    rect outer, client, menu_bar, horizontal_bar, vertical_bar;
};

enum class window_layer { frame, client };

// A window's widgets. It does as it is told, and decides nothing.
class window_peer {
  public:
    virtual ~window_peer() = default;
    virtual void retire() = 0; // hidden, and silent from now on

    virtual void set_parent(window_peer* parent, bool top_level) = 0;
    virtual void set_kind(window_kind kind) = 0; // of a stock control
    virtual void set_style(const window_style& style) = 0;
    virtual void place(const frame_layout& layout) = 0;
    virtual void set_size_limits(extent least, extent most) = 0;
    virtual void set_state(window_state state) = 0;
    virtual rect rect_on_desktop() = 0;
    virtual window_state state_on_desktop() = 0;
    virtual void restack(bool to_front) = 0;
    virtual void keep_before(window_peer* other) = 0; // null: only its parent
    virtual void show(bool visible, bool activate) = 0;
    virtual void enable(bool enabled) = 0;
    virtual void activate() = 0;
    virtual void take_focus() = 0;
    virtual void take_all_input() = 0;

    virtual void set_text(std::u32string_view text) = 0;
    virtual std::optional<std::u32string> edited_text() = 0; // nothing: the user cannot change it
    virtual void take_shade() = 0;                           // of a top-level window: the system colours are others now
    virtual void set_colours(std::optional<colour> ink, std::optional<colour> ground) = 0;
    virtual void set_font(const font& face) = 0;
    virtual void set_icon(const image& icon) = 0;
    virtual void set_opacity(double part) = 0;
    virtual void set_shape(const image& shape) = 0; // the window ends where that is clear
    virtual void set_hole_colour(std::optional<colour> hole) = 0;
    virtual void show_part(std::optional<rect> part, point shift) = 0;
    virtual void set_tip(std::u32string_view text) = 0;
    virtual void set_spoken_name(std::u32string_view text) = 0;
    virtual void set_spoken_text(std::shared_ptr<const spoken_text> text) = 0; // of a plain window
    virtual void speak_printed(std::u32string_view text) = 0;
    virtual void set_cursor(window_layer over, const cursor& shown) = 0;
    virtual void set_caret(rect place) = 0;

    virtual void show_pixels(window_layer layer, const image& pixels, point corner) = 0;
    virtual void pixels_changed(window_layer layer, rect area) = 0;
    virtual void freeze(bool frozen) = 0;
    virtual image snapshot() = 0;
    virtual bool embed(std::uint64_t guest) = 0; // see guest.h
    virtual void ask_whether_presses_are_told(int about) = 0;

    virtual stock_control* control() = 0;
    virtual bool play(message& input) = 0; // to the stock control; false: it had no use for it
    virtual range_control* scroll_bar(direction along) = 0;
    virtual void set_menu_bar(const menu& bar) = 0;
    virtual bool open_menu_bar(char32_t mnemonic) = 0; // 0: its first menu
};

class backend {
  public:
    virtual display kind() = 0;
    virtual bool close() = 0; // false: it cannot

    // Qt's turn. It sleeps until something happens, at most for the seconds unless they are negative.
    // False: the display is lost.
    virtual bool wait(std::span<const pollfd> descriptors, double seconds) = 0;
    virtual bool wait_meanwhile(std::span<const pollfd> descriptors, double seconds) = 0; // see meanwhile.h
    virtual void play_deferred_input() = 0;                                               // the first that Qt keeps
    virtual void flush() = 0;              // shows what has changed, and does nothing else
    virtual bool has_window_to_come() = 0; // the desktop has been asked to show one, and hasn't yet

    virtual std::unique_ptr<window_peer> make_peer(window_id window, const window_plan& plan, window_peer* parent) = 0;
    virtual window_id active_window() = 0;
    virtual void pop_up_menu(window_id owner, const menu& shown, point on_screen, alignment across) = 0;
    virtual bool pop_up_is_open() = 0;
    virtual bool box_is_open() = 0; // or a pop-up
    virtual void close_pop_ups() = 0;
    virtual bool keeps_key(const msg::key_down& press) = 0; // an open menu, list or dialog has taken it

    virtual std::vector<screen_facts> screens() = 0;
    virtual point pointer() = 0;
    virtual int buttons_held() = 0; // also by presses that went to no window of ours
    virtual void move_pointer(point to) = 0;
    virtual bool key_is_locked(key code) = 0;
    virtual void end_letter_search() = 0;
    virtual std::u32string key_for_character(char32_t c) = 0; // empty: none types it
    virtual void set_overriding_cursor(const cursor& shown) = 0;
    virtual void show_tip(point on_screen, std::u32string_view text) = 0;
    virtual std::unique_ptr<tray_icon> make_tray_icon(window_id told) = 0;
    virtual void beep() = 0;
    virtual bool has_reader() = 0; // of the screen, aloud
    virtual void watch_interrupt_key(void (*pressed)()) = 0;
    virtual void watch_ctrl_c(void (*pressed)(), void (*display_has_gone)()) = 0;
    virtual int menu_bar_height() = 0;
    virtual bool desktop_is_dark() = 0;

    virtual font make_font(const font_plan& plan) = 0;
    virtual std::vector<font_plan> font_faces() = 0;
    virtual bool add_font_file(std::u32string_view path) = 0;
    virtual std::unique_ptr<canvas> draw_on(const image& pixels) = 0;
    virtual image scale(const image& from, extent to) = 0;
    virtual image decode(std::string_view bytes) = 0;
    virtual std::string encode(const image& picture, image_format format) = 0;

    virtual dialog<box_choice> message_box(window_peer* owner, const message_box_plan& plan) = 0;
    virtual dialog<file_choice> file_box(window_peer* owner, const file_box_plan& plan) = 0;
    virtual dialog<colour> colour_box(window_peer* owner, colour first, shared_colours own) = 0;
    virtual dialog<font_choice> font_box(window_peer* owner, const font_choice& first, font_filter offered) = 0;

    virtual std::vector<std::u32string> printers() = 0;
    virtual std::optional<printer_facts> facts_of(const printer_address& printer) = 0;
    virtual page_metrics measure_page(const print_settings& settings) = 0;
    virtual std::unique_ptr<print_job> start_print_job(const print_settings& settings, std::u32string_view title) = 0;
    virtual dialog<print_choice> print_box(window_peer* owner, const print_choice& first) = 0;

    virtual void watch_clipboard(window_id observer) = 0;
    virtual void set_clipboard(const clipboard_contents& contents) = 0;
    virtual std::optional<std::u32string> clipboard_text() = 0;
    virtual image clipboard_picture() = 0;
    virtual std::optional<std::string> clipboard_bytes(const std::string& media_type) = 0;
    virtual std::vector<std::string> clipboard_types() = 0;
    virtual void set_selected_text(std::u32string_view text) = 0;
    virtual std::u32string selected_text() = 0;
    virtual void drag_text(std::u32string_view text) = 0;

  protected:
    ~backend() = default;
};

// The one function that libzalvor-qt.so exports.
extern "C" backend* zalvor_open_backend(backend_host& host); // null: the system refuses it threads or memory

} // namespace zalvor
