// What windows are told. Each kind of message is a struct; a module that needs another declares it in its own header.
// A window has a stack of procedures. The uppermost gets the message, and answers it or passes it down:
//
//     reply counter(message& m) {
//         return m.handle([&](msg::mouse_down&) { ++clicks; os_invalidate(m.to); },
//                         [&](msg::paint& p) { p.on.text({}, caption); });
//     }
//
// Any message may destroy any window and move the heap.
#pragma once

#include "platform/keystroke.h"
#include "platform/windows/geometry.h"

#include <cstdint>
#include <functional>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <vector>

namespace zalvor {

class canvas;

enum class window_id : std::uint32_t { none }; // used again only after all others; a dead one is harmless
enum class layer_id : std::uint64_t { none };  // one procedure of a window's stack; never used again
using reply = std::int64_t;

struct message {
    window_id to;
    const std::type_info* kind;
    void* body;
    layer_id layer = layer_id::none; // that has it now

    template <class M> M* as() { return *kind == typeid(M) ? static_cast<M*>(body) : nullptr; } // null: another kind
    template <class M> bool is() const { return *kind == typeid(M); }

    // Gives it to the procedure below; below the last are the stock control and the default.
    reply pass();
    // The same for another message: how an input that was held back takes effect.
    template <class M> reply pass(M&& other) { return message{to, &typeid(M), &other, layer}.pass(); }

    // Calls the lambda that takes this kind; one that returns nothing answers 0. If none takes it: pass().
    reply handle(auto&&... on) {
        reply given = 0;
        return (offer(on, &std::remove_reference_t<decltype(on)>::operator(), given) || ...) ? given : pass();
    }

  private:
    template <class F, class R, class C, class M> bool offer(F& taker, R (C::*)(M&) const, reply& given) {
        M* const contents = as<M>();
        if (!contents) return false;
        if constexpr (std::is_void_v<R>)
            taker(*contents);
        else
            given = reply(taker(*contents));
        return true;
    }
};

using procedure = std::function<reply(message&)>;

enum class button : std::uint8_t { none = 0, left = 1, right = 2, middle = 4 }; // those that are held are their sum

enum class window_state { normal, minimised, maximised };

// Where in a window a point lies.
enum class zone {
    see_through, // whatever lies behind gets the mouse
    client,
    frame, // a part of it that does nothing
    caption,
    window_menu,
    minimise_button,
    maximise_button,
    close_button,
    left,
    right,
    top,
    bottom,
    top_left,
    top_right,
    bottom_left,
    bottom_right,
};

// clang-format off
namespace msg {

// A window's life. These are sent at once, inside the call that causes them.
struct created {};
struct placing { rect to; bool refused = false; bool by_user = false; }; // the receiver may change or refuse it
struct moved { point to; };                                              // as os_window_rect has it
struct sized { extent to; };                                             // of the client area
struct shown { bool now; };
struct enabled { bool now; };
struct text_set {};                      // by os_set_text
struct activated { bool now; };          // a top-level window; the default gives the focus back to who had it
struct focus_gained { window_id from; };
struct focus_lost { window_id to; };
struct destroying {};                    // its children still live
struct gone {};                          // the last message; os_data is still there

// What the user does through the desktop. These are queued.
struct close_asked {};                                 // the default destroys the window
struct state_changed { window_state from, to; };       // done already: os_set_state(from) undoes it
struct files_dropped { std::vector<std::u32string> names; point at; shift_state shift; };
struct text_over { point at; bool gone = false; };     // dragged there, and about to be dropped or to leave again
struct text_dropped { std::u32string text; point at; shift_state shift; };

// Input is queued. A stock control sees it only when it is passed all the way down. Points are in client coordinates.
struct key_down { key code; std::u32string text = {}; shift_state shift = {}; bool repeated = false; };
struct key_up { key code; shift_state shift = {}; };
struct mouse_down { point at; button which = button::left; shift_state shift = {}; bool twice = false; };
struct mouse_up { point at; button which = button::left; shift_state shift = {}; };
struct mouse_move { point at; shift_state shift = {}; int held = 0; };
struct mouse_wheel { // the default offers it to the parent
    static constexpr int notch = 120;
    point at; int turned; shift_state shift = {}; direction along = direction::vertical; // positive: up or left
};
struct mouse_entered { window_id from; };
struct mouse_left { window_id to; };
struct capture_lost { window_id to; };
// The default of the right button's release and of the menu key sends it; its own offers it to the parent.
struct context_menu { window_id over; point on_screen; bool by_key; };
struct help_asked { window_id about; }; // likewise for F1

// An input that was held back for a callback. Its handler says m.pass(it.input).
template <class M> struct released { M input; };

// Drawing. `paint` comes when nothing else waits; its canvas is clipped to the area and filled with the background.
struct paint { canvas& on; const region& area; };

// The frame: what lies round the client area, besides menu bar and scroll bars. Its corner is (0, 0) here.
struct measure_frame { margins widths; }; // comes with those of the style's border; add to them
struct paint_frame { canvas& on; rect outer; };
struct hit_test { point at; zone is; };   // comes with `client` or `frame`
// The default of a left press on the caption or an edge lets the user move or size the window.
struct frame_mouse_down { zone in; point on_screen; button which; bool twice; };
struct frame_mouse_up { zone in; point on_screen; button which; };
struct user_placing { bool begins; };     // before and after such a drag

// See pump.h.
struct timer { int id; };
struct descriptor_ready { int descriptor; bool readable, writable; }; // an end or a failure counts as what was awaited

} // namespace msg
// clang-format on

} // namespace zalvor
