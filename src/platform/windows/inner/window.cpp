/*
 * Keeps all living windows in one table, together with their tree and stacking, and brings
 * messages to their procedures. os_create_window enters a record, which has a peer in Qt unless it
 * is a mailbox. os_send_message then starts at the topmost procedure, and message::pass goes down
 * layer by layer to the default one. Procedures may destroy windows, their own included, so code
 * here looks a window up again by its number after they could have run. What is removed meanwhile
 * is buried, and freed only when no keep_the_dead is left that needs it.
 */
#include "platform/windows/window.h"

#include "platform/windows/desktop/stacking.h"
#include "platform/windows/window_record.h"

#include <unordered_map>
#include <utility>

namespace zalvor {

namespace {

struct window_table {
    std::unordered_map<window_id, std::shared_ptr<window_record>> living;
    std::vector<window_id> top_level;          // from back to front
    std::vector<std::shared_ptr<void>> buried; // what somebody up the stack may still refer to
    std::uint32_t last_window = 0;             // comes round, since each socket takes one
    // Only rises, so the layers of a window are always sorted by age, and a number is never given
    // twice.
    std::uint64_t last_layer = 0;
    int keepers = 0;
};
window_table& table = *new window_table; // never destroyed: used until the very end

constexpr int deepest_nesting = 100; // we and Qt walk the tree by recursion

void bury(std::shared_ptr<void> dead) {
    // Without a keeper nobody up the stack can refer to it, and it is freed as this function
    // returns.
    if (table.keepers > 0) table.buried.push_back(std::move(dead));
}

class dark_while_served { // as colours_of_window, but without a search for the window: each message comes by here
  public:
    explicit dark_while_served(bool now) : before(std::exchange(dark_now, now)) {}
    ~dark_while_served() { dark_now = before; }

  private:
    const bool before;
};

// Runs the topmost layer whose number is below `above`. With layers 3, 7 and 9 a new message goes
// to 9, and when that passes it on, to 7. Numbers are compared, not positions, so if 9 has dropped
// 7 before passing, 3 gets it, and a layer pushed meanwhile is too high to see it. Below the last
// layer a real window has the default procedure, and a mailbox answers 0.
reply deliver_below(message sent, layer_id above) {
    window_record* const window = find_window(sent.to);
    if (!window) return 0;
    const keep_the_dead keeper;
    const dark_while_served its_own(window->dark);
    for (auto layer = window->layers.rbegin(); layer != window->layers.rend(); ++layer)
        if (layer->id < above) {
            sent.layer = layer->id;
            // The procedure may push or drop layers, or destroy the window. It lies in memory of
            // its own, not in the vector, and the keeper above holds whatever is buried, so it can
            // finish in any case.
            return (*layer->run)(sent);
        }
    return window->peer ? default_procedure(*window, sent) : 0;
}

auto find_data(window_record& window, const std::type_info& type) {
    // Compares the types themselves, not their addresses: with several libraries in the process
    // one type may have more than one type_info.
    return std::ranges::find_if(window.data, [&](const auto& entry) { return *entry.first == type; });
}

// False also if the parent is `moved` itself, or below it.
bool may_have_children(window_id parent, window_id moved = window_id::none) {
    for (int depth = 0; parent != window_id::none; ++depth) {
        const window_record* const above = find_window(parent);
        // Nothing may be added below a dying window, at whatever height: os_destroy_window goes
        // through copies of its lists, and would miss a newcomer. Owners count as steps here just
        // like parents, so at most 100 windows lie above a new one.
        if (!above || above->dying || parent == moved || depth == deepest_nesting) return false;
        parent = above->plan.parent;
    }
    return true;
}

// A top-level window that has an owner is in two lists, the table's and the owner's. Being added
// at the end puts it in front.
void link(const window_record& window) {
    if (window.plan.top_level) table.top_level.push_back(window.id);
    if (window_record* const parent = find_window(window.plan.parent))
        (window.plan.top_level ? parent->owned : parent->children).push_back(window.id);
}

// Finds the lists by the plan, so it has to run before the parent or `top_level` in there changes.
void unlink(const window_record& window) {
    if (window.plan.top_level) std::erase(table.top_level, window.id);
    if (window_record* const parent = find_window(window.plan.parent))
        std::erase(window.plan.top_level ? parent->owned : parent->children, window.id);
}

window_peer* peer_of(window_id id) {
    const window_record* const window = find_window(id);
    return window ? window->peer.get() : nullptr;
}

// Once the count has come round, a number may still belong to a living window. Those are passed
// over, and so is none.
window_id next_free_number() {
    window_id next = window_id::none;
    while (next == window_id::none || find_window(next)) next = window_id{++table.last_window};
    return next;
}

window_record& enter_window(const window_plan& plan) {
    const window_id id = next_free_number();
    window_record& window = *table.living.emplace(id, std::make_shared<window_record>(id, plan)).first->second;
    // Hidden in the record until os_show_window, whatever the caller wants: os_create_window looks
    // at the caller's own plan for that, after msg::created.
    window.plan.visible = false;
    window.normal_place = plan.place;
    const bool real = plan.kind != window_kind::mailbox;
    // A real window whose parent is none or a mailbox has nothing to lie in, and becomes top-level
    // even if the plan doesn't say so. A mailbox never is.
    window.plan.top_level = real && (plan.top_level || !peer_of(plan.parent));
    const window_record* const around = find_window(plan.parent);
    // Follows the shade if the window around it does, and takes that one's present shade, not the
    // desktop's, so that both agree.
    if (around && around->plan.follows_shade)
        window.plan.follows_shade = true, window.dark = around->dark;
    else if (plan.follows_shade)
        window.dark = os_desktop_is_dark();
    // Set before the peer is made, which can then take the right colours from the start.
    const dark_while_served its_own(window.dark);
    // No test for null here: os_create_window has asked os_can_make_windows before.
    if (real) window.peer = the_backend()->make_peer(id, window.plan, peer_of(plan.parent));
    if (real) keep_windows_in_sight();
    link(window);
    return window;
}

void restack(window_id id, bool to_front) {
    const window_record* const window = find_real_window(id);
    window_record* const parent = find_window(os_parent(id));
    if (!window || (!parent && !window->plan.top_level)) return;
    // os_parent gives none for a top-level window, so one with an owner is moved among all
    // top-level windows, not in the owner's list.
    std::vector<window_id>& siblings = parent ? parent->children : table.top_level;
    std::erase(siblings, id);
    siblings.insert(to_front ? siblings.end() : siblings.begin(), id);
    window->peer->restack(to_front);
}

void move_below(window_id id, window_id parent, bool top_level) {
    if (!find_real_window(id) || !may_have_children(parent, id)) return;
    // This may let procedures run, which can destroy the window or rearrange the tree. Hence the
    // window is looked up, and the parent checked, once more.
    give_up_input(id);
    window_record* const window = find_window(id);
    if (!window || !may_have_children(parent, id)) return;
    unlink(*window);
    window->plan.parent = parent;
    window->plan.top_level = top_level || !peer_of(parent);
    link(*window);
    window->peer->set_parent(peer_of(parent), window->plan.top_level);
    if (window->plan.top_level) { // the window around it no longer lends its colours
        const dark_while_served its_own(window->dark);
        window->peer->take_shade();
    }
    // A new parent can cost the peer its place and hide it. The record still has both, and they
    // are set again from there.
    window->peer->place(window->layout);
    window->peer->show(window->plan.visible, false);
    pixels_follow_places();
    paint_when_showing(id);
}

} // namespace

// Keepers nest, and only the end of the last one frees the dead. When Qt sends a message,
// host::send makes a keeper and deliver_below another: the count falls from 2 to 1, then to 0, but
// the outer one is under Qt and leaves them buried. They go when a later keeper is the last and
// isn't under Qt.
keep_the_dead::keep_the_dead(bool under_qt) : under_qt(under_qt) { ++table.keepers; }
keep_the_dead::~keep_the_dead() {
    // The list is taken out before it is freed, so destructors that come back here find an empty
    // one, not one that is being cleared.
    if (--table.keepers == 0 && !under_qt && !table.buried.empty()) std::exchange(table.buried, {});
}

// The pointer survives changes to the table, as each record is allocated by itself. It is good
// until the window is destroyed, or with a keeper until that ends. Dying windows are still found.
window_record* find_window(window_id window) {
    const auto found = table.living.find(window);
    return found == table.living.end() ? nullptr : found->second.get();
}

window_record* find_real_window(window_id id) {
    window_record* const window = find_window(id);
    return window && window->peer ? window : nullptr;
}

window_id os_create_window(const window_plan& plan, procedure first) {
    if (!may_have_children(plan.parent) || (plan.kind != window_kind::mailbox && !os_can_make_windows()))
        return window_id::none;
    pump_open();
    const window_id id = enter_window(plan).id;
    // Before the layout and msg::created, so that the first procedure gets these messages too.
    if (first) os_push_procedure(id, std::move(first));
    try {
        lay_out_new_window(id);
        os_send(id, msg::created{});
        if (plan.visible) os_show_window(id);
    } catch (...) {
        os_destroy_window(id);
        throw;
    }
    // Its own procedures may have destroyed it by now.
    return os_is_window(id) ? id : window_id::none;
}

void os_destroy_window(window_id id) {
    window_record* const window = find_window(id);
    // The mark comes first, so a procedure that destroys the window again while it is going does
    // nothing, and each step below happens once.
    if (!window || std::exchange(window->dying, true)) return;
    const keep_the_dead keeper;
    std::exception_ptr first_error; // it must go, whatever its procedures throw
    const auto step = [&](auto&& work) {
        try {
            work();
        } catch (...) {
            if (!first_error) first_error = std::current_exception();
        }
    };
    step([&] { os_send(id, msg::destroying{}); });
    if (window->peer) {
        step([&] { give_up_input(id); });
        window->peer->retire();
    }
    // Both lists are copied, since each dependant takes itself out of the original as it goes.
    // What an earlier one has taken along is simply not found any more.
    for (const std::vector<window_id>& dependants : {window->owned, window->children})
        for (const window_id dependant : dependants) step([&] { os_destroy_window(dependant); });
    // The last message: all that the window owned or contained has gone, but it can still be found
    // itself.
    step([&] { os_send(id, msg::gone{}); });
    pump_forget(id);
    pixels_forget(id);
    unlink(*window);
    bury(std::move(table.living.extract(id).mapped()));
    // Thrown only when everything is done. An error from a child's procedure comes out of the
    // inner call, is caught by the step around it, and so reaches the first caller without
    // stopping the rest.
    if (first_error) std::rethrow_exception(first_error);
}

window_kind os_window_kind(window_id id) {
    const window_record* const window = find_window(id);
    return window ? window->plan.kind : window_kind::mailbox;
}

bool os_is_window(window_id window) { return find_window(window); }

layer_id os_push_procedure(window_id id, procedure above) {
    window_record* const window = find_window(id);
    if (!window) return layer_id::none;
    return window->layers.emplace_back(layer_id{++table.last_layer}, std::make_shared<procedure>(std::move(above))).id;
}

void os_drop_procedure(window_id id, layer_id layer) {
    window_record* const window = find_window(id);
    if (!window) return;
    const auto found = std::ranges::find(window->layers, layer, &window_record::layer::id);
    if (found == window->layers.end()) return;
    // The procedure that is dropped may be the one now running, so it is buried before its layer
    // is erased.
    bury(found->run);
    window->layers.erase(found);
}

// The highest number there is, so the search starts at the top layer.
reply os_send_message(message sent) { return deliver_below(sent, layer_id{UINT64_MAX}); }
// `layer` was noted by deliver_below in the copy that the procedure got, so the message goes on
// just below that one.
reply message::pass() { return deliver_below(*this, layer); }

std::shared_ptr<void>& os_data_place(window_id id, const std::type_info& type) {
    // Stands in for any window that has gone, so callers always get a place to write to.
    static auto& nobody = *new window_record{};
    window_record* const window = find_window(id);
    window_record& holder = window ? *window : nobody;
    const auto found = find_data(holder, type);
    // A new place holds null, and the caller has to fill it.
    if (found == holder.data.end()) return holder.data.emplace_back(&type, nullptr).second;
    if (!window) bury(std::exchange(found->second, nullptr)); // a dead window's is new each time
    return found->second;
}

// Unlike os_data_place it adds nothing, and gives null if the window or the data is missing.
void* os_find_data(window_id id, const std::type_info& type) {
    window_record* const window = find_window(id);
    if (!window) return nullptr;
    const auto found = find_data(*window, type);
    return found == window->data.end() ? nullptr : found->second.get();
}

void os_drop_data(window_id id, const std::type_info& type) {
    window_record* const window = find_window(id);
    if (!window) return;
    const auto found = find_data(*window, type);
    if (found == window->data.end()) return;
    // Taken out before the entry is erased, so that its destructor, which might look for data
    // here, doesn't run in the middle of the erasing.
    const std::shared_ptr<void> dropped = std::move(found->second);
    window->data.erase(found);
    bury(dropped);
}

// One field holds either parent or owner, and `top_level` tells which. So a climb by os_parent
// ends at the top-level window and never goes on to its owner.
window_id os_parent(window_id id) {
    const window_record* const window = find_window(id);
    return window && !window->plan.top_level ? window->plan.parent : window_id::none;
}

window_id os_owner(window_id id) {
    const window_record* const window = find_window(id);
    return window && window->plan.top_level ? window->plan.parent : window_id::none;
}

window_id os_top_level(window_id window) {
    while (os_parent(window) != window_id::none) window = os_parent(window);
    return os_is_window(window) ? window : window_id::none;
}

// A window contains itself, but not the windows it owns. If both numbers are the same and the
// window has gone, the last line still makes it false.
bool os_contains(window_id outer, window_id inner) {
    while (inner != outer && inner != window_id::none) inner = os_parent(inner);
    return os_is_window(inner);
}

// A copy, so the caller may destroy or move children while going through it.
std::vector<window_id> os_children(window_id id) {
    const window_record* const window = find_window(id);
    return window ? window->children : std::vector<window_id>{};
}

std::vector<window_id> os_top_level_windows() { return table.top_level; }

int os_window_number(window_id id) {
    const window_record* const window = find_window(id);
    return window ? window->plan.id : 0;
}

void os_set_parent(window_id window, window_id parent) { move_below(window, parent, false); }
void os_set_owner(window_id window, window_id owner) { move_below(window, owner, true); }

void os_keep_before(window_id id, window_id other) {
    const window_record* const window = find_real_window(id);
    const window_record* const behind = find_real_window(other);
    // If `other` has gone or is a mailbox the peer is given null. Windows that aren't top-level
    // are left alone.
    if (window && window->plan.top_level) window->peer->keep_before(behind ? behind->peer.get() : nullptr);
}

void os_raise_window(window_id window) { restack(window, true); }
void os_lower_window(window_id window) { restack(window, false); }

} // namespace zalvor
