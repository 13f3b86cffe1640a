#include "dotnet/binding/data_bindings.h"

#include "codes/err.h"
#include "codes/messages.h"
#include "core/doors/callin.h"
#include "core/threads/sync.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/objects/net_objects.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "spaces/levels.h"
#include "spaces/object_doors.h"

#include <algorithm>
#include <vector>

namespace zalvor {

namespace {

struct binding {
    std::u16string name;                      // in full
    word number = 0;                          // of its source, with that of the AppDomain above it, as objects have
    word component = 0;                       // the object that components take
    std::vector<std::u16string> members = {}; // of a namespace
};
std::vector<binding>& bindings = *new std::vector<binding>;

symtab_entry* entry_of(const std::u16string& name) { // null: it has gone
    const space_guard back;
    ns_switch_to_space(reg.root_space);
    return ns_lookup_dotted(name);
}

std::u16string full_name(symtab_entry* entry) {
    return ns_full_name(ns_owner_space(entry)) + u'.' + std::u16string(entry->text());
}

// What a left argument says of the columns, or of the one value.
struct column_types {
    std::vector<std::u16string> names;
    std::vector<word> types;
};

word type_in(held value) {
    const word type = ns_is_space(value) ? net_handle_of_value(value) : 0;
    return type ? type : (err_signal(err::domain), type);
}

column_types given_types() {
    column_types given;
    if (reg.left.empty()) return given;
    if (!reg.left->is_array()) return {{}, {type_in(reg.left.value)}};
    if (!reg.left->is_nested()) err_signal(err::domain);
    if (reg.left->rank() != 2) err_signal(err::rank);
    if (reg.left->shape()[1] != 2) err_signal(err::length);
    for (word i = 0; i < reg.left->item_count(); i += 2) {
        const held name = reg.left->items()[i];
        if (!name->is_character()) err_signal(err::domain);
        if (name->rank() > 1) err_signal(err::rank);
        given.names.push_back(pock_to_u16(name.get()));
        given.types.push_back(type_in(reg.left->items()[i + 1]));
    }
    return given;
}

std::vector<std::u16string> variables_of(held space) {
    std::vector<std::u16string> names;
    sym_each_defined(ns_deref_space(space)->table, [&](const symtab_entry* entry) {
        if (entry->classified() == name_class::variable) names.emplace_back(entry->text());
    });
    return names;
}

symtab_entry* member_of(held space, const std::u16string& name) {
    return sym_defined_in(ns_deref_space(space)->table, name);
}

net_message& put_texts(net_message& request, const std::vector<std::u16string>& texts) {
    request.begin_list(texts.size());
    for (const std::u16string& text : texts) request.text(text);
    return request;
}

// The value as its source takes it: all members of a namespace.
void put_value(net_message& request, const binding& of, slot& value) {
    if (!ns_is_space(value.value)) return void(request.value(value));
    request.begin_list(of.members.size());
    for (const std::u16string& name : of.members) {
        const symtab_entry* const member = member_of(value.value, name);
        temp_entry item{member ? pock_share(member->value) : held{}};
        item ? request.value(item) : request.nothing();
    }
}

void watch(symtab_entry* entry, const binding& of) {
    entry->type |= symtab_entry::may_trigger;
    for (const std::u16string& name : of.members)
        if (symtab_entry* const member = member_of(entry->value, name)) member->type |= symtab_entry::may_trigger;
}

bool is_vector(const slot& value) { return value->is_array() && value->rank() == 1 && !value->is_character(); }

void make_source(binding& made, slot& value, column_types given, const std::u16string& own_name) {
    net_message request, answer;
    if (is_vector(value)) {
        net_call(clr_operation::bind_list, request.value(value), answer);
    } else {
        const bool one_row = !value->is_array() || value->rank() != 2;
        const word items = one_row ? 1 : value->shape()[1];
        const word columns = ns_is_space(value.value) ? made.members.size() : items;
        if (given.names.empty()) given.names = made.members;
        for (word i = given.names.size(); i < columns; ++i)
            given.names.push_back(columns == 1 ? own_name : own_name + u"_" + utf16_from_utf8(std::to_string(i + 1)));
        if (given.names.size() != columns || (!given.types.empty() && given.types.size() != columns))
            err_signal(err::length);
        put_texts(request.text(own_name), given.names);
        if (given.types.empty()) {
            request.nothing();
        } else {
            request.begin_list(columns);
            for (const word type : given.types) request.object(type);
        }
        put_value(request, made, value);
        net_call(clr_operation::bind_table, request.number(one_row), answer);
    }
    made.number = answer.next_number();
    made.component = answer.next_object();
}

void forget(const binding& gone) {
    net_message request, nothing;
    net_call(clr_operation::unbind, request.number(std::int32_t(gone.number)).in_domain(clr_domain_of(gone.number)),
             nothing);
    if (symtab_entry* const entry = entry_of(gone.name)) entry->type &= ~symtab_entry::may_trigger;
}

void check_value(const slot& value) {
    if (net_is_object(value.value)) return;
    if (!value->is_array() && !ns_is_space(value.value)) err_signal(err::domain);
    if (value->is_array() && value->rank() > 2) err_signal(err::domain, why::databound_array_has_rank_above_two);
}

// What a component has changed: the row, the column and the value are to the left.
constexpr std::string_view changes[] = {
    "{⎕IO←0 ⋄ r c v←⍺ ⋄ w←⍵ ⋄ 2=≢⍴w:w⊣w[r;c]←⊂v ⋄ 0=≢⍴w:v ⋄ w⊣w[r]←⊂v}", // an item
    "{⎕IO←0 ⋄ r c v←⍺ ⋄ 2=≢⍴⍵:(r↑⍵)⍪v⍪r↓⍵ ⋄ (r↑⍵),(⊂v),r↓⍵}",            // a new row
    "{⎕IO←0 ⋄ r c v←⍺ ⋄ (r≠⍳≢⍵)⌿⍵}",                                     // one that has gone
};

struct change {
    word number, kind, row, column;
    temp_entry value;
};

// Nobody is told: the source knows, and triggers are for assignments.
void store(symtab_entry* entry, slot& value) { std::swap(entry->value, value.value); }

void apply(change& what) {
    const auto of = std::ranges::find(bindings, what.number, &binding::number);
    symtab_entry* const entry = of == bindings.end() ? nullptr : entry_of(of->name);
    if (!entry || !entry->value) return;
    if (ns_is_space(entry->value)) {
        symtab_entry* const member = member_of(entry->value, of->members[what.column]);
        return member ? store(member, what.value) : void();
    }
    const temp_entry name{pock_share(entry)}, old{pock_share(entry->value)};
    temp_entry place{pock_new(element_type::nested, 1, 3)}, changed;
    std::fill_n(place->items(), 3, held{});
    for (const auto& [i, number] : {std::pair{0, what.row}, {1, what.column}}) {
        const held made = pock_from_u64(number);
        place->items()[i] = made;
    }
    place->items()[2] = what.value.give();
    const call_options how{.label = u"[DATABINDING]", .quiet = true};
    if (const std::uint32_t error = exec_call_text_function(changes[what.kind], how, &place, &old, &changed))
        err_signal(error);
    store(name.value.as<symtab_entry>(), changed);
}

void unbind(std::vector<binding>::iterator which) {
    const binding gone = *which;
    bindings.erase(which);
    forget(gone);
}

std::u16string name_argument(slot& entry) {
    const symtab_entry* const found = ns_lookup_dotted(pock_to_u16(reg.right.get()));
    if (!found) err_signal(err::domain);
    entry.share(found);
    return full_name(entry.value.as<symtab_entry>());
}

} // namespace

action db_ibeam_bind() {
    if (!reg.right->is_character()) err_signal(err::domain);
    temp_entry entry;
    binding made{.name = name_argument(entry)};
    const auto name = [&] { return entry.value.as<symtab_entry>(); };
    if (const auto known = std::ranges::find(bindings, made.name, &binding::name); known != bindings.end()) {
        if (!reg.left.empty()) err_signal(err::domain, why::binding_types_cannot_be_redefined);
        return give(net_wrap_handle(known->component));
    }
    if (!name()->value) err_signal(err::domain);
    temp_entry value{pock_share(name()->value)};
    check_value(value);
    const bool with_members = ns_is_space(value.value) && !net_is_object(value.value);
    if (with_members) made.members = variables_of(value.value);
    make_source(made, value, given_types(), std::u16string(name()->text()));
    watch(name(), made);
    bindings.push_back(made);
    return give(net_wrap_handle(made.component));
}

action db_ibeam_unbind() {
    if (reg.right->is_character()) {
        temp_entry entry;
        const auto which = std::ranges::find(bindings, name_argument(entry), &binding::name);
        if (which != bindings.end()) unbind(which);
    } else {
        while (!bindings.empty()) unbind(bindings.end() - 1);
    }
    return give(pock_bool_one());
}

action db_ibeam_list() {
    held_list values;
    for (const binding& each : bindings)
        if (const symtab_entry* const entry = entry_of(each.name); entry && entry->value)
            values.push_shared(entry->value);
    return give(values.finish());
}

void db_check_assignment(const symtab_entry* entry, held value) {
    if (bindings.empty() || !entry->value || !entry->value->is_array() || entry->value->rank() != 2) return;
    if (std::ranges::find(bindings, full_name(const_cast<symtab_entry*>(entry)), &binding::name) == bindings.end())
        return;
    if (!value->is_array() || value->rank() != 2) err_signal(err::domain, why::databound_array_keeps_its_rank);
    if (value->shape()[1] != entry->value->shape()[1]) err_signal(err::domain, why::databound_matrix_keeps_its_columns);
}

void db_notify_change(const slot& assigned) {
    if (bindings.empty()) return;
    const space_record* const within = ns_owner_space(assigned.value.as<symtab_entry>());
    const auto concerns = [&](const binding& each) { // the variable, or one in the namespace
        const symtab_entry* const bound = entry_of(each.name);
        return bound && bound->value &&
               (bound == assigned.value.get() || (ns_is_space(bound->value) && ns_deref_space(bound->value) == within));
    };
    const auto of = std::ranges::find_if(bindings, concerns);
    if (of == bindings.end()) return;
    temp_entry value{pock_share(entry_of(of->name)->value)};
    net_message request, nothing;
    put_value(request.number(std::int32_t(of->number)).in_domain(clr_domain_of(of->number)), *of, value);
    net_call(clr_operation::binding_changed, request, nothing);
}

std::int32_t db_change_from_dotnet(net_message& told) {
    return sync_post_request([&] {
        change what;
        for (word* const number : {&what.number, &what.kind, &what.row, &what.column}) *number = told.next_number();
        what.value.set(told.next_value());
        apply(what);
    });
}

void db_forget_domain(clr_domain domain) {
    for (std::size_t i = bindings.size(); i-- != 0;)
        if (clr_domain_of(bindings[i].number) == domain) unbind(bindings.begin() + std::ptrdiff_t(i));
}

void db_ws_event(ws_event event) {
    if (event == ws_event::cleared)
        while (!bindings.empty()) unbind(bindings.end() - 1);
}

} // namespace zalvor
