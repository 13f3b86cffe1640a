/*
 * Reaches Qt through a companion library that is loaded only when the_backend is first asked for,
 * and answers questions about the display and its screens. Calls from Qt come in through the one
 * `host` object, which turns them into queued input, posted messages or messages sent at once.
 * Three flags tell why there may be no display: `tried` guards the loading, `too_limited` notes a
 * shortage, and `lost` stays set once the display has gone. lose_display then ends open dialogs
 * and windows, after which loaded_backend gives null though `qt` may still be set.
 */
#include "platform/windows/screen.h"

#include "platform/paths.h"
#include "platform/process.h"
#include "platform/windows/companions.h"
#include "platform/windows/desktop/display_end.h"
#include "platform/windows/typed_ahead.h"
#include "platform/windows/window_record.h"

#include <csignal>
#include <cstdlib>
#include <dlfcn.h>
#include <sys/eventfd.h>
#include <unistd.h>
#include <utility>

namespace zalvor {

namespace {

window_id screens_observer = window_id::none;
struct screens_have_changed {};

// Qt tells what the user does to its menus, bars and dialogs. Such an act has its place where he is now, unless we are
// answering another one already: see typed_ahead.h.
place_id act_of_qt() { return os_act == place_id::none ? os_here() : os_act; }

// What Qt's half calls in this one. While the interpreter computes nobody can be served: what still works then is in
// meanwhile.h.
class host final : public backend_host {
    void queue(raw_input input) noexcept override { queue_input(std::move(input)); }
    void post(queued_message posted) noexcept override {
        const os_answering its_act(act_of_qt());
        os_post_message(std::move(posted));
    }
    bool menus_open_meanwhile(window_id top_level) noexcept override { return zalvor::menus_open_meanwhile(top_level); }
    bool chosen_meanwhile(int menu_item) noexcept override { return zalvor::chosen_meanwhile(menu_item); }
    window_id parent_of(window_id window) noexcept override {
        const window_record* const control = find_real_window(window);
        // A window that is being destroyed, or has no peer, is told to have no parent, so Qt's
        // half doesn't climb into a tree that is coming apart.
        return control && !control->dying ? os_parent(window) : window_id::none;
    }
    void wake() noexcept override { pump_wake(); }
    void screens_changed() noexcept override { os_post(screens_observer, screens_have_changed{}); }
    bool may_log_out() noexcept override {
        if (!is_served_now({})) return false; // nobody can be asked
        // True means that Qt is further up the stack: when this keeper ends, the dead windows stay
        // buried, since Qt may still be using their peers.
        const keep_the_dead keeper(true);
        try {
            return !os_may_log_out || os_may_log_out();
        } catch (...) {
            // An exception must not leave a noexcept function, which would end the process. So it
            // is kept for the pump, and the answer is no.
            pump_keep_error(std::current_exception());
            return false;
        }
    }
    void logged_out() noexcept override {
        if (os_logged_out) os_logged_out();
    }
    void shade_changed() noexcept override { follow_shade_later(); }
    colour colour_of(system_colour which) noexcept override { return os_system_colour(which); }
    bool right_alt_types_symbols() noexcept override { return os_right_alt_types_symbols; }
    bool is_of_a_program(window_id window) noexcept override {
        return os_is_of_a_program && os_is_of_a_program(window);
    }
    bool allows_threads(int more) noexcept override { return os_allows_threads(more); }
    bool button_is_down() noexcept override { return os_buttons_held() != 0; }
    bool answers_user() noexcept override { return os_act != place_id::none && !os_user_has_gone_on(); }

    reply send(message sent) noexcept override {
        // When nobody can be served the message is answered with 0. Only the opening of a menu
        // still gets something done.
        if (!is_served_now(sent)) {
            if (auto* const opening = sent.as<msg::menu_opening>()) open_menu_meanwhile(*opening->which);
            return 0;
        }
        const keep_the_dead keeper(true);
        const os_answering its_act(act_of_qt());
        try {
            return os_send_message(sent);
        } catch (...) {
            pump_keep_error(std::current_exception());
            return 0;
        }
    }
};

backend* qt = nullptr;
// `tried` goes back to false if files were short, so that loading is attempted again. `lost` is
// never taken back.
bool tried = false, lost = false, too_limited = false;
std::string& companion_fault = *new std::string; // in the words of the system
// Weak, so that this list keeps no flag alive after its dialog is over.
auto& open_dialogs = *new std::vector<std::weak_ptr<bool>>;

backend* load_backend() {
    // Static, because the backend may call it for as long as the process runs.
    static host our_half;
    constexpr int files_of_qt = 20;            // its wires to the display and to its own threads, and a font
    tried = os_allows_open_files(files_of_qt); // if not, the next call tries again: files may be closed by then
    void* const open = tried ? load_companion(qt_companion, "zalvor_open_backend") : nullptr;
    // The type comes from the declaration alone. decltype doesn't use the function, so nothing has
    // to be linked against the companion.
    backend* const opened = open ? reinterpret_cast<decltype(&zalvor_open_backend)>(open)(our_half) : nullptr;
    // True if files were short, or if the companion was loaded but opened no backend. A companion
    // that couldn't be loaded at all leaves it false, and os_missing_for_windows goes on to other
    // reasons.
    too_limited = !tried || (open && !opened);
    return opened;
}

// The way along x plus the way along y, and 0 inside or on an edge. From {0, 0, 1920, 1080} to the
// point 2000, 1100 it is 80 + 20 = 100.
int distance(rect area, point to) {
    return std::abs(to.x - std::clamp(to.x, area.left, area.right)) +
           std::abs(to.y - std::clamp(to.y, area.top, area.bottom));
}

} // namespace

// It lies beside the library that we are in, or else beside the program.
void* load_companion(const char* file, const char* function) {
    if (os_library_is_replaced()) return nullptr; // that one is of the new version, and wouldn't fit
    const std::string elsewhere = os_companion_folder ? os_companion_folder() : "";
    for (const std::string& neighbour : {os_library_path(), os_program_path(), elsewhere}) {
        if (!neighbour.starts_with('/')) continue;
        const std::string path = os_folder_of(neighbour) + file;
        if (access(path.c_str(), R_OK) != 0 || (os_companion_fits && !os_companion_fits(path))) continue;
        // The first library that loads decides: if it lacks the function the result is null, and
        // the other folders aren't tried.
        if (void* const library = dlopen(path.c_str(), RTLD_LAZY | RTLD_LOCAL)) return dlsym(library, function);
        // dlerror tells of the latest failure only, so it is read at once. A file that was passed
        // over above leaves no fault, and os_missing_for_windows takes an empty one to mean that
        // the file is missing.
        companion_fault = dlerror();
    }
    return nullptr;
}

bool os_lacks_xwayland() {
    const auto is_set = [](const char* name) { return !os_environment(name).value_or("").empty(); };
    return is_set("WAYLAND_DISPLAY") && !is_set("DISPLAY");
}

// Finds out by really opening files, up to the first failure. If 20 are wanted and 5 are left, it
// opens five, gets -1, closes the five and returns false. `more` has to be at least 1, or there is
// no last one to look at.
bool os_allows_open_files(int more) {
    std::vector<int> opened;
    while (int(opened.size()) < more && (opened.empty() || opened.back() >= 0))
        opened.push_back(eventfd(0, EFD_CLOEXEC));
    const bool enough = opened.back() >= 0;
    for (const int file : opened)
        if (file >= 0) close(file);
    return enough;
}

bool os_is_too_limited() { return too_limited; }

// Empty if windows can be made. Otherwise the order matters: a shortage or a replaced library
// would also look like a missing companion, so they are asked about first.
std::string os_missing_for_windows() {
    if (os_can_make_windows()) return {};
    if (too_limited) return is_too_limited;
    if (os_library_is_replaced())
        return "this session began before the program was upgraded; new ones can make windows";
    if (os_display() == display::none && os_lacks_xwayland()) return xwayland_is_missing;
    if (os_display() == display::none) return "there is no display, or Debian's package qt6-qpa-plugins is missing";
    std::string missing = companion_fault.empty() ? qt_companion : "Qt 6 is missing, Debian's packages ";
    if (companion_fault.empty()) return missing.append(" is missing, which belongs beside the program");
    return missing.append(qt_packages).append(" (").append(companion_fault).append(")");
}

backend* the_backend() {
    // `tried` is set before the loading starts, so a call from within it gets null and doesn't
    // load a second time.
    if (!std::exchange(tried, true)) qt = load_backend();
    return qt;
}

backend* loaded_backend() { return lost ? nullptr : qt; }

void end_with_the_display(std::weak_ptr<bool> dialog_ended) {
    std::erase_if(open_dialogs, [](const auto& dialog) { return dialog.expired(); });
    open_dialogs.push_back(std::move(dialog_ended));
}

// Whoever waits for a window or a dialog learns of it by their end.
void lose_display() {
    // Called while `lost` is still false, so loaded_backend still gives the backend to whoever is
    // told here.
    if (os_display_leaves) os_display_leaves();
    lost = true;
    pump_wake();
    for (const auto& dialog : open_dialogs)
        if (const auto ended = dialog.lock()) *ended = true;
    // Goes through a copy of the list, as each window takes itself out of the real one. A window
    // that went with its owner is no longer found, and os_destroy_window ignores it.
    for (const window_id window : os_top_level_windows()) os_destroy_window(window);
    if (os_display_lost) os_display_lost();
}

void os_ask_to_end() { kill(getpid(), SIGTERM); }

display os_display() {
    if (!the_backend()) return display::no_qt;
    return lost ? display::none : qt->kind();
}

// Never empty: without a desktop, or if Qt names no screen, there is a made-up one.
// os_screen_nearest and os_screen_dpi rely on that, since neither the least nor the front of an
// empty list exists.
std::vector<screen_facts> os_screens() {
    constexpr rect area{0, 0, 1920, 1080};
    constexpr screen_facts made_up{area, area, {508, 286}, 96, 24};
    std::vector<screen_facts> screens = os_display() == display::desktop ? qt->screens() : std::vector<screen_facts>{};
    if (screens.empty()) screens.push_back(made_up);
    return screens;
}

screen_facts os_screen_nearest(point on_screen) {
    // Of screens equally near, as at an edge that two share, the first is taken.
    return std::ranges::min(os_screens(), {},
                            [&](const screen_facts& screen) { return distance(screen.area, on_screen); });
}

int os_screen_dpi() { return os_screens().front().dpi; }

void os_observe_screens(void (*changed)()) {
    // The old observer goes first, so there is one at most, and a change is told once.
    os_destroy_window(screens_observer);
    screens_observer =
        os_create_window({}, [=](message& m) { return m.handle([=](screens_have_changed&) { changed(); }); });
}

void os_beep() {
    // Doesn't load Qt just for a beep.
    if (loaded_backend()) qt->beep();
}

// `qt` is null before close runs, so nothing called from there finds a backend that is half
// closed. With no backend there is nothing to close, which counts as success.
bool os_close_display() { return !qt || std::exchange(qt, nullptr)->close(); }

} // namespace zalvor
