/*
 * Holds the table of living windows, and carries messages down each window's stack of procedures.
 * A message enters above the uppermost layer, and each pass looks for the next lower layer number.
 * Since a procedure may drop itself, its data or its whole window while it runs, what is removed
 * is buried first and released only when the outermost run has ended. Windows are found by id each
 * time, so a dead id leads to an empty answer and not to a dangling pointer.
 */
#include "platform/windows/window.h"

#include "platform/windows/inner/window_record.h"

#include <unordered_map>
#include <utility>

namespace zalvor {

namespace {

struct window_table {
    // Records are held by pointer, so a record's address stays the same when the map grows.
    std::unordered_map<window_id, std::shared_ptr<window_record>> living;
    std::vector<std::shared_ptr<void>> buried; // what a running procedure may still refer to
    // Both are raised before use, so the first number given is 1 and 0 stays free for `none`.
    std::uint32_t last_window = 0, last_layer = 0;
    // The depth of nested runs; a destruction in progress counts as one too.
    int running_procedures = 0;
};
window_table& table = *new window_table; // never destroyed: used until the very end

struct procedure_runs {
    procedure_runs() { ++table.running_procedures; }
    ~procedure_runs() {
        // The list is emptied before its contents die, so a destructor that buries something more
        // does not change the list being cleared.
        if (--table.running_procedures == 0 && !table.buried.empty()) std::exchange(table.buried, {});
    }
};

// With no procedure running, the object is let go on return, unless someone else still holds it.
void bury(std::shared_ptr<void> dead) {
    if (table.running_procedures > 0) table.buried.push_back(std::move(dead));
}

// Layers are compared by number and not by position, so a procedure that has dropped itself can
// still pass. With layers 3, 5 and 8, a pass from 5 reaches 3 whether or not 5 is still there. The
// message is a copy, so the caller's own `layer` stays as it was.
answer deliver_below(message sent, layer_id above) {
    const window_record* const window = find_window(sent.to);
    if (!window) return 0;
    const procedure_runs runs;
    for (auto layer = window->layers.rbegin(); layer != window->layers.rend(); ++layer)
        if (layer->id < above) {
            sent.layer = layer->id;
            // The loop must end here: the call may push or drop layers, which makes the iterator
            // invalid.
            return (*layer->run)(sent);
        }
    return 0;
}

auto find_data(window_record& window, const std::type_info& type) {
    // Compares the types themselves, as one type may have several type_info objects at different
    // addresses.
    return std::ranges::find_if(window.data, [&](const auto& entry) { return *entry.first == type; });
}

} // namespace

window_record* find_window(window_id window) {
    const auto found = table.living.find(window);
    return found == table.living.end() ? nullptr : found->second.get();
}

window_id os_create_window(const window_plan& plan, procedure first) {
    window_record* const parent = find_window(plan.parent);
    // Only mailboxes are made here. A dying parent is refused because its list of children may
    // already have been gone through, and a new child would outlive it.
    if (plan.kind != window_kind::mailbox || (plan.parent != window_id::none && (!parent || parent->dying)))
        return window_id::none;
    pump_open();
    const window_id id{++table.last_window};
    table.living.emplace(id, std::make_shared<window_record>(id, plan));
    if (parent) parent->children.push_back(id);
    // The procedure goes in before `created` is sent, or it would miss that message.
    if (first) os_push_procedure(id, std::move(first));
    os_send(id, msg::created{});
    // The handler of `created` may have destroyed the window again.
    return os_is_window(id) ? id : window_id::none;
}

void os_destroy_window(window_id id) {
    window_record* const window = find_window(id);
    // The flag makes a second call, as from a handler of `destroying`, return at once. The window
    // can still be found until the end, so its procedures get both messages.
    if (!window || std::exchange(window->dying, true)) return;
    const procedure_runs runs;
    os_send(id, msg::destroying{});
    // Goes through a copy of the list, since each child erases itself from the parent's.
    for (const window_id child : os_children(id)) os_destroy_window(child);
    os_send(id, msg::gone{});
    pump_forget(id);
    // The parent is looked up only now, since the handlers may have destroyed it meanwhile.
    if (window_record* const parent = find_window(window->plan.parent)) std::erase(parent->children, id);
    bury(std::move(table.living.extract(id).mapped()));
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
    // A procedure may be dropping itself, so the function it runs in must outlive the erased
    // layer.
    bury(found->run);
    window->layers.erase(found);
}

// Starts above the numbers of all layers, so the uppermost one gets the message first.
answer os_send_message(message sent) { return deliver_below(sent, layer_id{UINT32_MAX}); }
answer message::pass() { return deliver_below(*this, layer); }

// Makes an empty place at the first request for a type. Dead windows share one spare record, whose
// place is emptied at each request, so nothing stored for one dead id reaches another.
std::shared_ptr<void>& os_data_place(window_id id, const std::type_info& type) {
    static auto& nobody = *new window_record{};
    window_record* const window = find_window(id);
    window_record& holder = window ? *window : nobody;
    const auto found = find_data(holder, type);
    if (found == holder.data.end()) return holder.data.emplace_back(&type, nullptr).second;
    if (!window) bury(std::move(found->second)); // a dead window's is new each time
    if (!window) found->second.reset();
    return found->second;
}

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
    // Taken out before the entry is erased, so when the data dies its destructor no longer finds
    // it in the window.
    const std::shared_ptr<void> dropped = std::move(found->second);
    window->data.erase(found);
    bury(dropped);
}

window_id os_parent(window_id id) {
    const window_record* const window = find_window(id);
    return window ? window->plan.parent : window_id::none;
}

std::vector<window_id> os_children(window_id id) {
    const window_record* const window = find_window(id);
    return window ? window->children : std::vector<window_id>{};
}

} // namespace zalvor
