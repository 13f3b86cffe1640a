/*
 * Resolves names in the namespaces of .NET objects and types, then reads, assigns and invokes what
 * they stand for. net_resolve_member asks .NET what a name is and puts a member cell, a method or
 * the place of a nested type into the symbol table entry. Later actions take the space and member
 * name from that value, look up the handle afresh and send a request. net_has_worker decides
 * whether the call is made at once or by a worker, whose finishing action delivers the result.
 */
#include "dotnet/calls/net_members.h"

#include "codes/err.h"
#include "core/doors/external.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/bridge/net_workers.h"
#include "dotnet/net_callbacks.h"
#include "dotnet/net_names.h"
#include "dotnet/objects/net_objects.h"
#include "gui/making/callers_space.h"
#include "memory/values/fsup.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "operators/variant.h"
#include "spaces/doors/member_doors.h"
#include "spaces/doors/net_doors.h"
#include "spaces/levels.h"

namespace zalvor {

namespace {

// .NET's answer is cast straight to this type, so the order must stay in step with the other side.
// The kind known only here comes last and so shifts none of the others.
enum class net_member { // as Members.cs has them
    none,
    property,
    field,
    method,
    event,
    nested_type,
    niladic_method,
    keyed_property,
    awaited_property // which only this side tells from others
};

struct member_cell : pocket {
    held latest, space; // 3, 4  always empty; whose member it is
    held kind;          // 5     an immediate net_member
    held name;          // 6
};
static_assert(offsetof(member_cell, name) == cell_word::fourth * sizeof(word));

// It keeps the space and not a handle, so that handle_of can look for the handle at each call. The
// flag is stored because .NET tells it only when the name is resolved.
struct net_method : external_function {
    held space, member; // 5, 6  whose method, and its name
    word may_wait;      // 7     for others
};

held new_member_cell(const std::u16string& name, net_member kind) {
    // The text is made first and held by a temp_entry, so that it need not be made while the raw
    // pointer to the new cell is in use.
    temp_entry text{pock_from_wstr(name)};
    const auto cell =
        exec_new_cell<member_cell>(kind == net_member::keyed_property ? indirect::net_keyed : indirect::net_member);
    cell->latest = {};
    cell->kind = held::immediate(word(kind));
    cell->space = pock_share(ns_current_space()->reference);
    cell->name = text.give();
    return cell;
}

held new_method(const slot& entry, const std::u16string& name, bool niladic, bool may_wait) {
    using namespace header;
    // Each method is marked as giving a result; only a niladic one lacks the right argument. So a
    // method that takes arguments has valid, result and right, a niladic one valid and result.
    const std::uint32_t flags = valid | result | (niladic ? 0u : std::uint32_t(right));
    temp_entry text{pock_from_wstr(name)};
    const auto function = pock_new_object<net_method>(external_function::type_word(external_kind::dotnet, flags));
    function->name = pock_share(entry.value);
    function->space = pock_share(ns_current_space()->reference);
    function->member = text.give();
    function->may_wait = may_wait;
    return function;
}

// The entry takes over the reference that comes with the value; no further share is made here.
void enter(const slot& name, held value, name_class is) {
    const auto entry = name.value.as<symtab_entry>();
    entry->value = value;
    entry->classify(is);
}

word handle_of(held space) { // VALUE ERROR: it has gone, or comes from a file
    word handle = net_handle_of_value(space);
    // A space without a handle may still be that of a type, which can be looked up again. Only if
    // this gives 0 too is there an error.
    if (!handle) handle = net_find_type_again(temp_entry{pock_share(space)});
    return handle ? handle : (err_signal(err::value), handle);
}

// The request's first words: whose member, and which. A list of keys comes next, which is empty for these members.
net_message& about(net_message& request, const slot& cell) {
    const auto member = cell.value.as<member_cell>();
    return request.object(handle_of(member->space)).text(pock_to_u16(member->name.get()));
}

} // namespace

// An entry is changed only when a member is found, so a caller may try again with another name
// after false.
bool net_resolve_member(slot& name, word handle, std::u16string_view as) {
    net_message request, answer;
    // This text is also what the member cell or method keeps, so later requests ask for the member
    // under the same name as here.
    const std::u16string text(as.empty() ? name.value.as<symtab_entry>()->text() : as);
    request.object(handle).text(text);
    net_call(clr_operation::find_member, request, answer);
    const temp_entry kind{answer.next_value()};
    const auto found = net_member(pock_item_int(kind.get(), 0, 0));
    const bool may_wait = answer.next_flag();
    switch (found) {
    case net_member::none: return false;
    case net_member::property:
        // The flag is folded into the kind, so that net_is_read_at_once can tell from the cell
        // alone whether a read may wait.
        enter(name, new_member_cell(text, may_wait ? net_member::awaited_property : found), name_class::property);
        return true;
    // Events are classed as properties as well. The kind in the cell lets net_assign_member treat
    // the new value as a handler.
    case net_member::event:
    case net_member::keyed_property:
    case net_member::awaited_property:
    case net_member::field: enter(name, new_member_cell(text, found), name_class::property); return true;
    case net_member::method:
    case net_member::niladic_method:
        enter(name, new_method(name, text, found == net_member::niladic_method, may_wait), name_class::method);
        return true;
    case net_member::nested_type: {
        const net_place* const within = net_place_of(reg.current_space);
        // .NET joins the names of nested types with a plus sign: Inner within Outer becomes
        // Outer+Inner. Without a surrounding place the name stands alone.
        const std::u16string outer = within ? within->name + u"+" : u"";
        net_make_place(name, {outer + text, answer.next_object()});
        return true;
    }
    }
    // Each kind returns above, so only a number outside the enumeration gets here.
    return false;
}

bool net_resolve_member_for_heir(slot& name, word handle) {
    const std::u16string as = u"protected." + std::u16string(name.value.as<symtab_entry>()->text()); // see Members.cs
    // The prefixed name is tried first. If it is found, the prefix stays in the stored member name
    // and so goes along with each later request. Otherwise the plain name is asked for in a second
    // call.
    return net_resolve_member(name, handle, as) || net_resolve_member(name, handle);
}

std::optional<net_property> net_keyed_property(held value) {
    if (!value.is(pocket_class::cell) || value->subtype() != indirect::net_keyed) return {};
    const auto member = value.as<member_cell>();
    return net_property{handle_of(member->space), pock_to_u16(member->name.get())};
}

std::vector<std::u16string> net_member_names(word handle, member_kind kind) {
    enum : std::int32_t { events = 2, fields = 4, methods = 8, properties = 16 }; // as .NET numbers them
    // Any kind but method and property asks for events. Properties ask for fields too, as both are
    // used alike from here: 4 | 16 is 20.
    std::int32_t kinds = kind == member_kind::method ? methods : events;
    if (kind == member_kind::property) kinds = fields | properties;
    net_message request, answer;
    net_call(clr_operation::member_names, request.object(handle).number(kinds), answer);
    return answer.next_texts();
}

std::optional<net_property> net_method_in(held value) {
    if (!exec_is_external(value, external_kind::dotnet)) return {};
    const auto method = value.as<net_method>();
    return net_property{handle_of(method->space), pock_to_u16(method->member.get())};
}

// Gives an empty value if the function is not a .NET method.
held net_method_signatures(held function) {
    const std::optional<net_property> method = net_method_in(function);
    if (!method) return {};
    net_message request, answer;
    net_call(clr_operation::signatures, request.object(method->object).text(method->name), answer);
    return pock_text_matrix(answer.next_texts());
}

held net_property_value(slot& cell) {
    net_message request, answer;
    // The list of keys must be there even when it is empty, since get takes the same words as for
    // an indexer.
    about(request, cell).begin_list(0);
    net_call(clr_operation::get, request, answer);
    return answer.next_value();
}

namespace {

// Runs once the worker has answered, and gives what net_property_value would have given directly.
action net_finish_property() { return give(net_answer_of_worker().next_value()); }
action net_finish_assignment() {
    net_answer_of_worker();
    return action::act_none;
}

} // namespace

bool net_is_read_at_once(held member) {
    const auto cell = member.as<member_cell>();
    // The kind is an immediate value, so comparing it needs no access to another pocket. A plain
    // property can still need a worker on account of its space.
    return !net_has_worker(cell->space, cell->kind == held::immediate(word(net_member::awaited_property)));
}

action net_fetch_property() {
    if (net_is_read_at_once(reg.right.value)) return give(net_property_value(reg.right));
    net_message request;
    about(request, reg.right).begin_list(0);
    return net_call_on_worker(clr_operation::get, request, thread_state::dotnet_property, net_finish_property);
}

namespace {

void add_event_handler(net_message& request, const slot& value) { // a function's name; empty or 0: none any more
    // Only a single numeric 0 counts as zero. An empty vector, numeric or character, is caught by
    // the next test, while a 5 falls through to the DOMAIN ERROR.
    const bool zero = value->is_numeric() && value->item_count() == 1 && pock_item_int(value.get(), 0, 1) == 0;
    if (zero || (value->is_array() && value->item_count() == 0)) {
        request.nothing();
        return;
    }
    // A character scalar passes, as a name of one letter; a character matrix does not.
    if (!value->is_character() || value->rank() > 1) err_signal(err::domain);
    request.function(net_future_function(pock_to_u16(value.get())));
}

} // namespace

action net_assign_member() {
    net_message request, answer;
    const bool of_event = reg.left.value.as<member_cell>()->kind.bits == word(net_member::event);
    about(request, reg.left).begin_list(0);
    if (of_event) {
        add_event_handler(request, reg.right);
    } else {
        // Names met while the value is turned into a message belong to the caller's space. The
        // block ends this before any call to .NET.
        const in_callers_space names(below_assignment());
        request.value(reg.right);
    }
    // Asked only after the value is in the request, because its contents can be a reason to wait.
    if (net_has_worker(reg.left.value.as<member_cell>()->space, request.may_wait()))
        return net_call_on_worker(clr_operation::set, request, thread_state::dotnet_property, net_finish_assignment);
    net_call(clr_operation::set, request, answer);
    return action::act_none;
}

namespace {

enum class call_option { overload_types, cast_to_types = 2 }; // the first is the principal one
constexpr option_keyword_row<call_option> net_call_options[] = {
    {call_option::overload_types, U"OverloadTypes"},
    {call_option::cast_to_types, U"CastToTypes"},
};

// What the user says of the method's arguments: types to see them as, and types that choose among several methods.
void net_collect_call_types(net_message& request) {
    temp_entry casts, overload;
    // A value given without a keyword is taken as that of the principal option, the overload
    // types.
    op_variant_options_each(net_call_options, principal_option::allowed, [&](call_option option, slot& value) {
        // Types may come enclosed as one item. A nested scalar is opened, so that its items are
        // counted and not the scalar: two enclosed types count as 2.
        const bool enclosed = value->is_array() && value->is_nested() && value->rank() == 0;
        temp_entry types{enclosed ? pock_item_at(value, 0) : pock_share(value.value)};
        (option == call_option::cast_to_types ? casts : overload).take(types);
    });
    // Casts go before overload types, and a missing list is sent as nothing, so that .NET finds
    // each at its fixed place.
    for (temp_entry* const types : {&casts, &overload}) {
        // There must be one type for each argument: two arguments with one type are a DOMAIN
        // ERROR.
        if (*types && net_argument_count(*types) != net_argument_count(reg.right)) err_signal(err::domain);
        *types ? request.arguments(*types) : request.nothing();
    }
}

// A worker has made the call. A method is an external function, and must be left like one; ⎕NEW only gives its result.
action net_finish_method() {
    reg.result.set(net_answer_of_worker().next_value());
    return si_leave_external_function();
}
action net_finish_new_object() { return give(net_answer_of_worker().next_value()); }

} // namespace

action net_invoke_method() {
    const auto method = [] { return reg.function.as<net_method>(); }; // it may move
    net_message request, answer;
    request.object(handle_of(method()->space)).text(pock_to_u16(method()->member.get())).arguments(reg.right);
    net_collect_call_types(request);
    // Either is reason enough to wait: the method itself, as .NET told when the name was resolved,
    // or something among the arguments.
    if (net_has_worker(method()->space, method()->may_wait || request.may_wait()))
        return net_call_on_worker(clr_operation::invoke, request, thread_state::dotnet_method, net_finish_method);
    net_call(clr_operation::invoke, request, answer);
    return give(answer.next_value());
}

namespace {

// This costs a call to .NET of its own. net_new_dotnet_object therefore makes it only if the
// request does not already call for waiting.
bool constructor_may_wait(word type) {
    net_message request, answer;
    net_call(clr_operation::may_wait, request.object(type), answer);
    return answer.next_flag();
}

} // namespace

action net_new_dotnet_object(const slot& type) {
    net_message request, answer;
    // Taken before the request is filled, so a type that cannot be found again is reported before
    // the arguments are converted.
    const word handle = handle_of(type.value);
    request.object(handle).arguments(reg.right);
    net_collect_call_types(request);
    if (net_has_worker(type.value, request.may_wait() || constructor_may_wait(handle)))
        return net_call_on_worker(clr_operation::create, request, thread_state::dotnet_method, net_finish_new_object);
    net_call(clr_operation::create, request, answer);
    return give(answer.next_value());
}

} // namespace zalvor
