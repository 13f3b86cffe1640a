/*
 * Makes an HTMLRenderer out of two windows, a container that belongs to the object and a browser
 * site that fills it, and connects the site to a page of the engine. Fresh input at the site is
 * sent to the container first, so that the object's events see it, and comes back wrapped as
 * released input that the page may have. Changed properties are read from the store and passed to
 * the page, which shows either HTML or a URL, whichever the kept mark names. The page must be
 * reached through page_of, since its window can go before the object does.
 */
#include "gui/web/html_renderer_class.h"

#include "codes/messages/general_messages.h"
#include "gui/classes/codes/net_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/signalling.h"
#include "gui/forms/frame_class.h"
#include "gui/input/dialog_keys.h"
#include "gui/input/key_events.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/html_values.h"
#include "gui/properties/values/text_values.h"
#include "gui/web/html_events.h"
#include "gui/web/html_methods.h"
#include "gui/windows/object_look.h"
#include "memory/values/heldlist.h"
#include "memory/values/pockutil.h"
#include "platform/process.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/screen.h"
#include "platform/windows/typed_ahead.h"
#include "runtime/exits.h"
#include "runtime/settings/cmdline.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

constexpr prop::code url_came_last = prop::code(kept::first_private); // after HTML: it is what a saved object shows

struct renderer {
    window_id site = window_id::none;
    std::unique_ptr<browser_page> page; // good while its site lives
};

window_id site_of(object_number object) { return gui_native<renderer>(object).site; }
// Null before the site is made and after its window has gone, even if the pointer is still stored.
// Callers have to test it each time.
browser_page* page_of(object_number object) {
    return os_is_window(site_of(object)) ? gui_native<renderer>(object).page.get() : nullptr;
}

// Either gives a working engine or signals: the engine's own words on what hinders it become the
// text of the LIMIT ERROR.
browser_engine& the_engine() {
    if (!os_can_make_windows()) gui_creation_failed();
    const auto [engine, hindrance] = html_engine_start(rt_arguments.browser_switches);
    if (!engine) err_signal(err::limit, why::text_alone, utf16_from_utf8(hindrance));
    return *engine;
}

// Windows.

void follow_title(object_number object, const std::string& title) {
    // A caption set from APL wins over the page's title. The title goes to the window and not into
    // the store, so the next title can still replace it.
    if (gui_stored_text(object, prop::html_caption).empty())
        os_set_text(gui_object_hwnd(object), utf32_from_utf8(title));
}

// Only a renderer that is a child lets the focus move on to a neighbour; for one with a window of
// its own this is false.
bool tab_out(object_number object, bool forward) {
    return pock_object_record(object).settings.as_child &&
           swin_tab_to_next(object, forward ? focus_direction::forward : focus_direction::backward);
}

// Input that joined the queue is the object's, as with other controls, until it is played to the page.
template <class... Input> std::optional<reply> take_queued_input(message& m) {
    std::optional<reply> answer;
    const auto take = [&]<class M>(M* input) {
        if (input) answer = os_send(os_parent(m.to), M(*input));
    };
    (take(m.as<Input>()), ...);
    return answer;
}

// The wrapping tells the site that the object has had this input already. Sent plainly, a press
// would go from site to container and back without end.
template <class M> void play_to_page(object_number object, const M& input) {
    os_send(site_of(object), msg::released<M>{input});
}

// A page that has no use for it offers it to the windows around.
reply turn_wheel_over_page(object_number object, message& m, const msg::mouse_wheel& turn) {
    // Set while the page has the turn. If the page does not use it, the turn comes up to the
    // container again before play_to_page returns, and is then passed on to the windows around
    // instead of being played once more.
    static bool is_offered_back = false;
    if (is_offered_back) return m.pass();
    // A destructor clears the mark, so that an error on the way cannot leave it set and keep later
    // turns from the page.
    struct meanwhile {
        meanwhile() { is_offered_back = true; }
        ~meanwhile() { is_offered_back = false; }
    } scope;
    play_to_page(object, turn);
    return true;
}

bool play_key(object_number object, const msg::key_down& press) {
    play_to_page(object, press);
    // The release follows at once, because the site drops the real one. The page thus gets both in
    // order, even if the press waited in the queue long after the key came up.
    play_to_page(object, msg::key_up{press.code, press.shift});
    return true;
}

reply site_procedure(message& m) {
    const object_number object = win_window_object(os_parent(m.to));
    // A window without an object, as may be while things are made or taken down, gets the usual
    // treatment.
    if (object == 0) return m.pass();
    if (html_raise_event(object, m)) return 0;
    // Comes before the handlers below, which know just the released forms of these four. An input
    // goes from here to the container, then returns as msg::released and is passed to the window's
    // own procedure.
    if (const auto answer = take_queued_input<msg::key_down, msg::mouse_down, msg::mouse_up, msg::mouse_wheel>(m))
        return *answer;
    return m.handle([&](msg::released<msg::key_down>& it) { return m.pass(it.input); },
                    [&](msg::released<msg::key_up>& it) { return m.pass(it.input); },
                    [&](msg::released<msg::mouse_down>& it) { return m.pass(it.input); },
                    [&](msg::released<msg::mouse_up>& it) { return m.pass(it.input); },
                    [&](msg::released<msg::mouse_wheel>& it) { return m.pass(it.input); },
                    [&](msg::key_up&) {},       // played with its press
                    [&](msg::context_menu&) {}, // the page has its own
                    [&](msg::earlier_input_waits&) { return os_press_waits() || evt_keys_wait_before(object); },
                    [&](msg::page_titled& now) { follow_title(object, now.title); },
                    [&](msg::page_close_asked&) { gui_ask_close(object); },
                    [&](msg::page_pressed&) { os_set_focus(m.to); },
                    [&](msg::page_tabbed_out& tab) { return tab_out(object, tab.forward); },
                    [&](msg::page_key& press) { return swin_key_accelerator(object, press.code, press.shift); });
}

// Gets the object's input after its events have been dealt with, and plays it to the page. It also
// keeps the site as large as itself and hands the focus on to it.
reply container_procedure(object_number object, message& m) {
    return m.handle([&](msg::sized& now) { os_place_window(site_of(object), rect::of(now.to)); },
                    [&](msg::focus_gained&) { os_set_focus(site_of(object)); },
                    [&](msg::offered_key& it) { return play_key(object, it.press); },
                    [&](msg::mouse_down& press) { play_to_page(object, press); },
                    [&](msg::mouse_up& release) { play_to_page(object, release); },
                    [&](msg::mouse_wheel& turn) { return turn_wheel_over_page(object, m, turn); },
                    [&](msg::close_asked&) { gui_ask_close(object); },
                    [&](msg::placing& asked) {
                        // A user's move leaves the size as it is, and that is how it is known: 400
                        // by 300 to the same size elsewhere is refused, while 420 by 300 is a
                        // resizing and allowed. Moves by the program are not held up.
                        asked.refused = asked.by_user && !pock_object_record(object).settings.moveable &&
                                        asked.to.size() == os_window_rect(m.to).size();
                    });
}

window_style style_of(const gui_settings& of) {
    return {.edge = border::none,
            .title_bar = gui_has_title_bar(of),
            .sizeable = of.sizeable,
            .close_button = of.sys_menu,
            .minimise_button = of.min_button,
            .maximise_button = of.max_button};
}

// Properties.

void show_contents(object_number object, browser_page& page) {
    // HTML is shown if there is some and the mark does not say that the URL came later. In all
    // other cases the URL is shown, or an empty address if there is none.
    if (temp_entry html{pock_share(gui_stored(object, prop::html))}; html && !gui_stored(object, url_came_last))
        return page.window_sethtml(html_content_bytes(html));
    const held url = gui_stored(object, prop::url);
    page.window_seturl(url ? html_text_bytes(url) : "");
}

// Keeps which of the two was given last, as a mark that is there for the URL and absent for HTML.
// Given together, HTML wins unless it is empty: HTML '' with a URL shows the URL. Callers store
// the mark before show_contents reads it.
void note_what_to_show(object_number object, const gui_desc& given) {
    const bool has_html =
        given.given(prop::html) && given.value(prop::html) && given.value(prop::html)->item_count() > 0;
    temp_entry mark{given.given(prop::url) && !has_html ? pock_from_int(true) : held{}};
    gui_store(object, url_came_last, mark);
}

// Passes one stored property to the page or its window, so the new value must be in the store
// first. HTML and URL are not among them, as they have to be weighed together. False if there is
// no page or the property is another one.
bool pane_html_property(object_number object, prop::code code) {
    browser_page* const page = page_of(object);
    if (!page) return false;
    const window_id window = gui_object_hwnd(object);
    switch (code) {
    case prop::intercepted_urls:
        page->set_intercept_maps(html_parse_intercepted_urls(temp_entry{pock_share(gui_stored(object, code))}));
        return true;
    case prop::allow_context_menu:
        page->allowcontextmenu(pock_object_record(object).settings.allow_context_menu);
        return true;
    case prop::html_caption: os_set_text(window, gui_stored_text(object, code)); return true;
    case prop::icon_obj: os_set_icon(window, gui_image_of(gui_stored(object, code))); return true;
    default: return false;
    }
}

held engine_version() {
    constexpr int hash_count = 3; // this engine has none, so nothing follows the g below
    const std::array numbers = the_engine().get_version();
    const auto digits = [&](int i) { return std::to_string(numbers[i]); };
    held_list items;
    // Takes the numbers at 0, 4 and 1, in that order: 1 2 3 4 5 gives "1.5.2.g". All the numbers
    // follow one by one, then the empty texts in place of hashes.
    items.push(pock_from_bytes(digits(0) + '.' + digits(4) + '.' + digits(1) + ".g"));
    for (const int number : numbers) items.push(pock_from_int(number));
    for (int i = 0; i < hash_count; ++i) items.push(pock_empty_text());
    return items.finish();
}

// The routines.

void prepare_renderer(gui_desc& desc) {
    // A child needs a window to live in, so the root or the current form given as its parent is a
    // DOMAIN ERROR.
    if (desc.as_child && (desc.parent == root_object || desc.parent == gui_current_form())) err_signal(err::domain);
    // Called for its errors alone: an engine that cannot start is reported before any window is
    // made.
    the_engine();
}

void create_renderer(const creation& made) {
    const object_number object = made.object;
    browser_engine& engine = the_engine();
    const gui_settings& settings = pock_object_record(object).settings;
    // A child gets a plain window. Otherwise the container is a top-level window, with a frame and
    // buttons that follow the settings.
    const window_id container = gui_create_window(
        object, settings.as_child ? window_recipe{} : window_recipe{.style = style_of(settings), .top_level = true},
        container_procedure);
    const window_id site = os_create_window(
        {.kind = window_kind::browser, .parent = container, .place = os_client_rect(container), .visible = true},
        site_procedure);
    if (site == window_id::none) gui_creation_failed();
    // Stored before the properties are applied, since page_of and site_of read it from here.
    gui_native<renderer>(object) = {site, engine.connect_to_page(*os_control<browser_site>(site))};
    if (!page_of(object)) gui_creation_failed();
    // The page learns which addresses to intercept before it loads anything; otherwise its first
    // requests could go past the callbacks.
    for (const prop::code code : {prop::intercepted_urls, prop::allow_context_menu, prop::html_caption, prop::icon_obj})
        pane_html_property(object, code);
    // Without a description the stored mark stands, so an object that is made again shows what it
    // showed before.
    if (made.given) note_what_to_show(object, *made.given);
    show_contents(object, *page_of(object));
}

void check_renderer(const property_change& change) {
    // These two are fixed when the object is made; a later change is a NONCE ERROR.
    if (change.code == prop::sizeable || change.code == prop::moveable) err_signal(err::nonce);
}

void finish_renderer(object_number object, const gui_desc& given) {
    // Other changes must not load the page again, as that would lose its state.
    if (!given.given(prop::html) && !given.given(prop::url)) return;
    note_what_to_show(object, given);
    if (browser_page* const page = page_of(object)) show_contents(object, *page);
}

void renderer_resource_changed(object_number object, object_number resource) {
    // Whichever icon has changed, the object's own is read and set anew.
    if (gui_is(resource, gui_class::icon)) pane_html_property(object, prop::icon_obj);
}

held get_of_renderer(const property_request& request) {
    if (request.code == prop::cef_version) return engine_version();
    if (request.code != prop::html_caption) return {};
    // Read from the window and not from the store, because the title of the page may stand there.
    return pock_from_utf8(utf8_from_utf32(os_text(gui_object_hwnd(request.object))));
}

bool apply_to_renderer(const property_change& change) { return pane_html_property(change.object, change.code); }

// Nothing else happens until it has been printed, unless the user interrupts that, or has ended the script so.
void finish_prints(object_number object) {
    constexpr double glance = 0.01;
    browser_page* const page = page_of(object);
    while (page && rt_exit_signal == 0 && os_can_make_windows() && page->prints_before_it_goes())
        if (os_wait_readable(std::array{os_interrupt_event()}, glance) >= 0) return;
}

bool renderer_method(method_call& call) {
    browser_page* const page = page_of(call.object);
    // Without a page no method is carried out, and the answer is the same as for an unknown one.
    return page && html_method(call, *page);
}

} // namespace

// Adds to the routines of windows. A single property goes through apply, while finish sees all
// that was given together, which the choice between HTML and URL needs.
const class_routines html_renderer_routines{.base = &window_routines,
                                            .prepare = prepare_renderer,
                                            .create = create_renderer,
                                            .check = check_renderer,
                                            .finish = finish_renderer,
                                            .resource_changed = renderer_resource_changed,
                                            .destroy = finish_prints,
                                            .get = get_of_renderer,
                                            .apply = apply_to_renderer,
                                            .method = renderer_method};

} // namespace zalvor
