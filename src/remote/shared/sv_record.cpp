/*
 * Keeps two structures in step for the shared variables: a chain of cells in the workspace, which
 * hold the values, and a static list of records, which hold server, item and coupling. A key joins
 * them. Creating a record slips a cell between a name and its value; removing it, or losing the
 * last name, takes the cell off the chain, drops the record and tells the partner. Uncoupling
 * alone leaves both in place, as an offer.
 */
#include "remote/shared/sv_record.h"

#include "files/workspace/obstacles.h"
#include "gui/events/event_queue.h"
#include "memory/cell_words.h"
#include "memory/heap/release.h"
#include "memory/layouts.h"
#include "platform/process.h"
#include "runtime/text/text.h"
#include "spaces/space.h"
#include "system/names/descriptions.h"

#include <algorithm>

namespace zalvor {

namespace {

struct sv_cell : pocket {
    held value; // 3
    held next;  // 4  the chain counts them
    held unused[2];
    word key;
};
static_assert(offsetof(sv_cell, next) == cell_word::second * sizeof(word));
static_assert(offsetof(sv_cell, key) == cell_word::number * sizeof(word));

std::vector<sv_variable> variables;

held* link_to(word key) { // the empty end of the chain when there is none
    held* link = &reg.shared_variables;
    while (*link && link->as<sv_cell>()->key != key) link = &link->as<sv_cell>()->next;
    return link;
}

// Of a cell in the chain, whose reference passes to the caller.
held retract(held* link) {
    const auto cell = link->as<sv_cell>();
    *link = std::exchange(cell->next, held{});
    if (const sv_variable variable = sv_variable_in(cell)) {
        sv_leave_partner(*variable);
        std::erase(variables, variable);
    }
    return cell;
}

// Called when one reference is left, mostly the chain's, and when none is.
pocket* sv_release_cell(pocket* cell) {
    // With one reference left and that the chain's, the cell is unhooked and its count goes from 1
    // to 0, which hands it back. If the last reference is somebody else's, the result is null and
    // the cell stays.
    if (held* const link = link_to(static_cast<sv_cell*>(cell)->key); *link == cell) --retract(link)->count;
    return cell->count == 0 ? cell : nullptr;
}

// Names in a ring of namespaces go without a release.
void retract_the_nameless() {
    // A count of 1 is the chain's own reference. After a retraction link already shows the next
    // cell, so it moves on only in the other case.
    for (held* link = &reg.shared_variables; *link;)
        if ((*link)->count == 1)
            const temp_entry gone{retract(link)};
        else
            link = &link->as<sv_cell>()->next;
}

} // namespace

bool sv_record::is_named(std::u16string_view name) const { return rt_wcsicmp(item, name) == 0; }

held sv_record::value() const {
    const held cell = *link_to(key);
    return cell ? cell.as<sv_cell>()->value : held{};
}

void sv_record::set_value(held owned) {
    temp_entry other{owned};
    // Ownership passes in. The old value ends up in other and goes with it; if the cell is gone,
    // so does the new one.
    if (const held cell = *link_to(key)) std::swap(cell.as<sv_cell>()->value, other.value);
}

const std::vector<sv_variable>& sv_variables() { return variables; }

sv_variable sv_variable_in(held value) {
    if (!exec_is_cell(value) || value->subtype() != indirect::shared_variable) return nullptr;
    const auto found = std::ranges::find(variables, value.as<sv_cell>()->key, &sv_record::key);
    return found == variables.end() ? nullptr : *found;
}

std::u16string sym_describe_shared_variable(held value) {
    const sv_variable variable = sv_variable_in(value);
    return variable ? variable->server.application + u'|' + variable->server.topic + u'!' + variable->item : u"";
}

sv_variable sv_create_record(const slot& entry, dde_address server, std::u16string item) {
    static word next_key = word(os_system_time()); // a cell out of a core file finds no record
    const sv_variable variable = std::make_shared<sv_record>();
    variable->server = std::move(server);
    variable->item = std::move(item);
    sv_cell* const cell = exec_new_cell<sv_cell>(indirect::shared_variable);
    const auto named = entry.value.as<symtab_entry>();
    cell->key = variable->key = next_key++;
    // The chain takes a reference of its own beside the name's, which is why sv_release_cell has
    // to act at a count of 1. The name's former value moves into the cell.
    cell->next = std::exchange(reg.shared_variables, pock_share(cell));
    cell->value = std::exchange(named->value, cell);
    named->classify(name_class::variable);
    variables.push_back(variable);
    return variable;
}

void sv_remove_record(const slot& entry) {
    const auto named = entry.value.as<symtab_entry>();
    // The name must hold a cell of the chain. The cell is kept until its value has been shared
    // with the name.
    const temp_entry cell{retract(link_to(named->value.as<sv_cell>()->key))};
    const held value = cell.value.as<sv_cell>()->value;
    const temp_entry before{std::exchange(named->value, pock_share(value))};
    named->classify(value.empty() ? name_class::undefined : ns_value_class(value));
}

void sv_decouple(sv_record& variable) {
    const dde_partner partner = variable.partner;
    if (!partner) return;
    // Reset before the count below, which would otherwise include this variable. A conversation in
    // which we are the client ends with its last variable.
    static_cast<sv_coupling&>(variable) = {};
    if (partner->is_client() && std::ranges::count(variables, partner, &sv_record::partner) == 0)
        dde_terminate(partner);
    evt_note_shared_variable_change();
}

void sv_leave_partner(sv_record& variable) {
    const dde_message word_of_leave = variable.link == sv_link::advised ? dde_message::unadvise : dde_message::retract;
    dde_send(variable.partner, {word_of_leave, variable.item});
    sv_decouple(variable);
}

void sv_ws_event(ws_event event) {
    if (event == ws_event::initialised) {
        pock_set_cell_finaliser(indirect::shared_variable, 1, sv_release_cell);
        ws_set_obstacle_test(ws_obstacle::shared_variables, [] { return !variables.empty(); });
    }
    if (event == ws_event::after_line) retract_the_nameless();
    if (event == ws_event::teardown) {
        // Here partners get no retract frame for each variable; the list is emptied, the couplings
        // are dropped, and then DDE as a whole is stopped.
        for (const sv_variable& variable : std::exchange(variables, {})) static_cast<sv_coupling&>(*variable) = {};
        dde_stop();
    }
}

} // namespace zalvor
