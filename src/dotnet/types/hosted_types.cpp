#include "dotnet/types/hosted_types.h"

#include "classes/oo_core.h"
#include "classes/oo_instance.h"
#include "codes/err.h"
#include "codes/function_codes.h"
#include "core/doors/callin.h"
#include "core/errors/qem.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/calls/net_members.h"
#include "dotnet/objects/net_names.h"
#include "dotnet/objects/net_objects.h"
#include "dotnet/types/class_types.h"
#include "dotnet/types/kept_instances.h"
#include "memory/values/constants.h"
#include "memory/values/items.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "operators/op.h"
#include "spaces/levels.h"
#include "spaces/object_doors.h"

#include <algorithm>
#include <map>

namespace zalvor {

namespace {

enum class hosted_call { method, constructor, get, set }; // as Hosted.cs has them

// What .NET is constructing: the next instance of the class is to be its other half.
struct construction {
    word object;
    const slot& of_class;
    construction* const outer = std::exchange(innermost, this);

    construction(word object, const slot& of_class) : object(object), of_class(of_class) {}
    ~construction() { innermost = outer; }
    construction(const construction&) = delete;

    static construction* innermost;
};
construction* construction::innermost = nullptr;

std::map<std::u16string, std::u16string> places; // of assemblies: their namespaces, with a dot behind

held class_named(const std::u16string& written) { // perhaps Assembly/Class; not counted
    const std::size_t slash = written.find(u'/') + 1;
    const auto place = places.find(written.substr(0, slash));
    const std::u16string name = (place == places.end() ? u"" : place->second) + written.substr(slash);
    const space_guard back;
    ns_switch_to_space(reg.root_space);
    space_record* const found = oo_class_of_entry(ns_lookup_dotted(name));
    if (!found || !(found->flags & space_flag::is_class)) err_signal(err::value);
    return found;
}

// The class of the instance that has become the type of that name; else whatever has the name.
held class_of_member(held instance, const std::u16string& name) { // not counted
    for (const class_level* level = oo_first_level(ns_deref_space(instance)); level; level = level->next())
        if (const net_place* const type = net_recorded_place(level->space); type && type->name == name)
            return level->space;
    return class_named(name);
}

held instance_of(word object) { // not counted. VALUE ERROR: its workspace has gone
    const held instance = net_known_space(object);
    if (!instance) err_signal(err::value);
    return instance;
}

// What ⎕DM says of a call that failed, for whoever sees the exception.
std::u16string text_of_error(std::uint32_t number) {
    const temp_entry lines{exec_execute_c_string("⎕DM")};
    std::u16string text = sysfn_error_message(number);
    for (word i = 1; lines && lines->is_nested() && i < lines->item_count(); ++i)
        text += u'\n' + pock_to_u16(lines->items()[i].get());
    return text;
}

struct failed_call {
    std::uint32_t number;
    std::u16string text;
};
void check(std::uint32_t error) {
    if (error != 0) throw failed_call{error, text_of_error(error)};
}

void construct(word object, const slot& of_class, const slot& arguments) {
    construction scope(object, of_class); // whoever makes the instance takes the object out of it
    const word count = arguments->item_count();
    const temp_entry argument{count == 1 ? pock_item_at(arguments, 0) : pock_share(arguments.value)};
    const temp_entry request{count == 0 ? pock_share(of_class.value)
                                        : pock_strand([&] { return pock_share(of_class.value); },
                                                      [&] { return pock_share(argument.value); })};
    const slot quad_new{held::immediate(sysfn_function_code(u"NEW"))};
    temp_entry instance;
    check(exec_call_from_outside({.kind = caller_kind::dotnet, .quiet = true}, nullptr, &request, quad_new, &instance));
    if (scope.object) net_make_object(instance, gui_class::net_type, root_object, object); // its class knows no .NET
    net_keep_instance(instance);
}

struct member_in_place {
    held function, place; // not counted
};

member_in_place find_method(const slot& target, const slot& of_class, const std::u16string& name) {
    const class_level* const level = oo_find_class_level(oo_space_in(target), of_class.value);
    const symtab_entry* const entry = level ? sym_defined_in(level->table, name) : nullptr;
    if (!entry) err_signal(err::value);
    if (const code_cell* const binding = oo_override_binding(entry->value)) return {binding->left, binding->right};
    return {entry->value, level->place()};
}

// A method that names one argument takes it as it is; a list of names wants a vector.
held argument_for(const function_object* function, const slot& arguments) {
    const std::uint32_t flags = function->header_flags();
    if (!(flags & header::right)) return {};
    if (flags & header::right_strand || arguments->item_count() != 1) return pock_share(arguments.value);
    return pock_item_at(arguments, 0);
}

void call_method(const slot& target, const slot& of_class, const std::u16string& name, const slot& arguments,
                 slot& result) {
    const member_in_place found = find_method(target, of_class, name);
    const temp_entry function{pock_share(found.function)}, place{pock_share(found.place)};
    const temp_entry argument{argument_for(function.value.as<function_object>(), arguments)};
    const space_guard back;
    ns_enter_place(place.value);
    check(exec_call_from_outside({.kind = caller_kind::dotnet, .result_expected = false, .quiet = true}, nullptr,
                                 argument ? &argument : nullptr, function, &result));
}

// Members are read and set as APL code would, so that accessors, triggers and checks have their say.
void use_property(std::string_view how, const slot& target, const std::u16string& name, const slot& arguments,
                  slot& result) {
    const temp_entry request{pock_strand([&] { return pock_share(target.value); }, [&] { return pock_from_wstr(name); },
                                         [&] { return pock_share(arguments.value); })};
    check(exec_call_text_function(how, {.kind = caller_kind::dotnet, .result_expected = false, .quiet = true}, nullptr,
                                  &request, &result));
}

void serve(net_message& request, net_message& answer) {
    const temp_entry how{request.next_value()}, class_name{request.next_value()}, name{request.next_value()};
    const word object = request.next_object();
    if (!object) const temp_entry no_object{request.next_value()};
    const temp_entry arguments{request.next_value()};
    const std::u16string class_text = pock_to_u16(class_name.get()), member = pock_to_u16(name.get());
    const auto kind = hosted_call(pock_item_int(how.get(), 0, 0));
    if (kind == hosted_call::constructor) {
        construct(object, temp_entry{pock_share(class_named(class_text))}, arguments);
        return void(answer.nothing());
    }
    const temp_entry target{pock_share(object ? instance_of(object) : class_named(class_text))};
    const temp_entry of_class{pock_share(object ? class_of_member(target.value, class_text) : target.value)};
    temp_entry result;
    switch (kind) {
    case hosted_call::get:
        use_property("{s n i←⍵ ⋄ 0=≢i:s⍎n ⋄ i s.{⍎⍵,'[⍺]'}n}", target, member, arguments, result);
        break;
    case hosted_call::set:
        use_property("{s n a←⍵ ⋄ 1=≢a:(⊃a)s.{⍎⍵,'←⍺'}n ⋄ a s.{⍎⍵,'[⊃⍺]←⊃⌽⍺'}n}", target, member, arguments, result);
        break;
    default: call_method(target, of_class, member, arguments, result);
    }
    if (result)
        answer.value(result);
    else
        answer.nothing();
}

} // namespace

void net_serve_hosted_call(net_message& request, net_message& answer) {
    try {
        serve(request, answer);
    } catch (const failed_call& failure) {
        answer.size = 0;
        answer.text(failure.text);
        err_signal(failure.number);
    }
}

namespace {

enum trait : std::int32_t { is_interface = 1, is_sealed = 2 }; // as HostedOperations.cs has them

struct type_description {
    std::u16string full_name;
    std::int32_t traits;
};
type_description describe(word type) {
    net_message request, answer;
    net_call(clr_operation::describe_type, request.object(type), answer);
    std::u16string name = answer.next_text();
    const temp_entry traits{answer.next_value()};
    return {std::move(name), std::int32_t(pock_item_int(traits.get(), 0, 0))};
}

} // namespace

bool net_is_sealed(held base) {
    const word type = net_handle_of_value(base);
    return type && describe(type).traits & is_sealed;
}

held net_base_class(std::u16string_view name) {
    const word type = net_find_type(std::u16string(name));
    if (!type) return {};
    const type_description known = describe(type);
    const space_guard back;
    ns_switch_to_space(reg.root_space);
    const temp_entry made{ns_create_space(nullptr)};
    oo_give_class_info(made);
    ns_switch_to_space(made.value);
    ns_current_space()->flags |=
        known.traits & is_interface ? word(space_flag::is_interface) : word(space_flag::is_class);
    const std::size_t dot = name.rfind(u'.');
    const held own_name = pock_share(sym_lookup(dot == name.npos ? name : name.substr(dot + 1), insert::yes));
    ns_current_space()->own_name = own_name;
    temp_entry{oo_add_class_level(made, made, reg.space_variables)};
    net_stand_for(made, {known.full_name, type});
    return pock_share(made.value);
}

void net_create_instance_object(slot& instance, const slot& arguments) {
    const temp_entry of_class{pock_share(oo_class_of_space(oo_space_in(instance)))};
    net_message request, answer, constructed;
    construction* const waiting = construction::innermost;
    word object = waiting && waiting->of_class.value == of_class.value ? std::exchange(waiting->object, 0) : 0;
    if (!object) {
        net_call(clr_operation::allocate, request.object(net_class_type(of_class)), answer);
        object = answer.next_object();
    }
    net_make_object(instance, gui_class::net_type, pock_space_object_handle(oo_space_in(instance)->parent), object);
    temp_entry given{pock_share(arguments.value)};
    net_message construction;
    net_call(clr_operation::construct_base, construction.object(object).arguments(given), constructed);
}

void net_raise_event(held instance) {
    enum : word { event_name = 1, first_argument };
    const word object = net_handle_of_value(instance), count = reg.right->item_count();
    if (count <= event_name) err_signal(err::length);
    const held name = reg.right->items()[event_name];
    if (!name->is_character()) err_signal(err::domain);
    net_message request, answer;
    request.object(object).text(pock_to_u16(name.get())).begin_list(count - first_argument);
    for (word i = first_argument; i < count; ++i) {
        temp_entry argument{pock_share(reg.right->items()[i])};
        request.value(argument);
    }
    net_call(clr_operation::raise_event, request, answer);
}

void net_bring_workspace(net_message& request) {
    const std::u16string domain = request.next_text(), assembly = request.next_text(), file = request.next_text();
    const auto as_name = [](std::u16string text) {
        std::ranges::replace_if(
            text, [](char16_t c) { return !ns_is_name(std::u16string(1, c) + u"x"); }, u'_');
        return text;
    };
    const std::u16string place = u"#.AppDomain_" + as_name(domain) + u".Assembly_" + as_name(assembly);
    const std::u16string pair[] = {place, file};
    const temp_entry argument{pock_from_texts(pair)};
    temp_entry nothing;
    constexpr std::string_view copy = "{_←(⊃⍵)⎕NS'' ⋄ (⍎⊃⍵).⎕CY⊃⌽⍵}";
    if (const std::uint32_t error = exec_call_text_function(copy, {.quiet = true}, nullptr, &argument, &nothing))
        err_signal(error);
    places[assembly + u"/"] = place + u".";
}

symtab_entry* net_base_member(std::u16string_view given) {
    const std::u16string name(given); // which may lie in a pocket
    const word object = net_handle_of_value(reg.current_space);
    const class_level* level = object ? oo_first_level(ns_current_space()) : nullptr;
    while (level && !ns_has_flag(level->space, space_record::type_path)) level = level->next();
    if (!level) return nullptr;
    const space_guard back;
    ns_enter_place(level->place());
    temp_entry entry{pock_share(sym_lookup(name, insert::yes))};
    const std::u16string overridden = u"base." + name; // as Builder.cs calls it
    const bool known = entry.value.as<symtab_entry>()->value || net_resolve_member(entry, object, overridden) ||
                       net_resolve_member(entry, object);
    return known ? entry.value.as<symtab_entry>() : nullptr;
}

bool net_is_type(std::u16string_view name) { return net_find_type(std::u16string(name)) != 0; }

} // namespace zalvor
