/*
 * Turns bracket indexing and indexed assignment on .NET objects into get and set calls over the
 * bridge. Everything starts from the indexer found for a value: an object is asked for its own, a
 * keyed property brings object and name with it. The bool functions make their calls at once,
 * while the two actions work on a cell with owner and keys and may queue a message per item for a
 * worker. A finishing action then takes up the answers, which must come in the order of the
 * requests.
 */
#include "dotnet/calls/net_indexers.h"

#include "codes/err.h"
#include "core/doors/external_index.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/bridge/net_workers.h"
#include "dotnet/calls/net_members.h"
#include "memory/values/pockutil.h"
#include "spaces/doors/member_doors.h"
#include "spaces/doors/net_doors.h"

namespace zalvor {

namespace {

struct net_indexer {
    word object;
    std::u16string name;
    bool may_wait; // for others, so that a worker makes the call: see net_has_worker
};

// The property that brackets mean: of an object its indexer. Nothing: it has none.
std::optional<net_indexer> indexed_property(held value) {
    if (!net_is_object(value)) {
        const std::optional<net_property> keyed = net_keyed_property(value);
        // The cell of a keyed property has no record of waiting, so the flag is false and
        // net_has_worker must decide without it.
        return keyed ? std::optional<net_indexer>({keyed->object, keyed->name, false}) : std::nullopt;
    }
    const word object = net_handle_of_value(value);
    net_message request, answer;
    net_call(clr_operation::indexer, request.object(object), answer);
    const std::u16string name = answer.next_text();
    // An empty name means that the object has no indexer. The flag stands behind the name in the
    // answer, so it is read second, and not at all if the name is empty.
    return name.empty() ? std::nullopt : std::optional<net_indexer>({object, name, answer.next_flag()});
}

net_indexer need_indexer(held value) {
    const std::optional<net_indexer> indexer = indexed_property(value);
    // The comma expression gives both branches one type; a value without an indexer is a DOMAIN
    // ERROR.
    return indexer ? *indexer : (err_signal(err::domain), *indexer);
}

// Get and set share these words in this order: object, name, arguments. A set then adds one more
// entry.
net_message& request_of(net_message& request, const net_indexer& indexer, slot& arguments) {
    return request.object(indexer.object).text(indexer.name).arguments(arguments);
}

held item_of(const net_indexer& indexer, slot& arguments) {
    net_message request, answer;
    net_call(clr_operation::get, request_of(request, indexer, arguments), answer);
    return answer.next_value();
}

// The arguments end with the new item. So `nothing` follows them, where other properties have their new value.
void set_item(const net_indexer& indexer, slot& arguments) {
    net_message request, answer;
    net_call(clr_operation::set, request_of(request, indexer, arguments).nothing(), answer);
}

} // namespace

bool net_takes_keys(held value) {
    return net_is_object(value) || (value.is(pocket_class::cell) && value->subtype() == indirect::net_keyed);
}

// Unlike net_takes_keys, this calls .NET for an object. For a keyed property whose object has gone
// it can signal a VALUE ERROR.
bool net_has_indexer(held value) { return net_takes_keys(value) && indexed_property(value); }

bool net_index_object(const slot& keys) {
    const std::optional<net_indexer> indexer = indexed_property(reg.left.value);
    if (!indexer) return false;
    // The lambda makes one call to .NET for each set of arguments that the walk over the keys
    // yields.
    reg.result.set(idx_index_external(keys, [&](slot& arguments) { return item_of(*indexer, arguments); }));
    return true;
}

bool net_assign_to_object(const slot& object, const slot& keys, const slot& value) {
    const std::optional<net_indexer> indexer = indexed_property(object.value);
    if (!indexer) return false;
    idx_assign_external(keys, value, [&](slot& arguments) { set_item(*indexer, arguments); });
    return true;
}

namespace {

// It holds its own shares of both parts, so they last through the calls whatever becomes of the
// cell.
struct item_places { // of the cell that stands for x[keys]: see core/doors/external_index.h
    temp_entry owner, keys;
    explicit item_places(const slot& cell)
        : owner(pock_share(cell.value.as<external_item>()->owner)),
          keys(pock_share(cell.value.as<external_item>()->keys)) {}
};

action finish_fetch() {
    net_messages answers = net_answers_of_worker();
    const item_places items(reg.right);
    return give(idx_index_external(items.keys, [&](slot&) {
        const held item = answers.front().next_value();
        answers.pop_front();
        return item;
    }));
}

action finish_assignment() {
    net_answers_of_worker();
    return action::act_none;
}

} // namespace

action net_fetch_items() {
    const item_places items(reg.right);
    const net_indexer indexer = need_indexer(items.owner.value);
    if (!net_has_worker(items.owner.value, indexer.may_wait))
        return give(idx_index_external(items.keys, [&](slot& arguments) { return item_of(indexer, arguments); }));
    net_messages requests;
    // This walk only collects requests. Its zeros are placeholders, and what it builds from them
    // is dropped as soon as there is one request.
    temp_entry none{idx_index_external(items.keys, [&](slot& arguments) {
        request_of(requests.emplace_back(), indexer, arguments);
        return pock_bool_zero();
    })};
    // Keys that select no items leave no requests. Then no placeholder was used, and the walk's
    // own result is already the answer.
    if (requests.empty()) return give(none.give());
    return net_calls_on_worker(clr_operation::get, requests, thread_state::dotnet_property, finish_fetch);
}

action net_assign_items() {
    const item_places items(reg.left);
    const temp_entry values{pock_share(reg.right.value)};
    const net_indexer indexer = need_indexer(items.owner.value);
    // Decided once before the walk, so that all items go the same way.
    const bool has_worker = net_has_worker(items.owner.value, indexer.may_wait);
    net_messages requests;
    idx_assign_external(items.keys, values, [&](slot& arguments) {
        if (has_worker)
            request_of(requests.emplace_back(), indexer, arguments).nothing();
        else
            set_item(indexer, arguments);
    });
    // Also the way out when there is no worker: the walk has then made its calls itself and queued
    // nothing.
    if (requests.empty()) return action::act_none;
    return net_calls_on_worker(clr_operation::set, requests, thread_state::dotnet_property, finish_assignment);
}

} // namespace zalvor
