/*
 * Answers .NET when it uses members of types that were made from APL classes.
 * net_serve_hosted_call reads the kind of request; a method called on a foreign thread gets an APL
 * thread of its own, and the rest is posted to serve, which finds the instance or the class and
 * runs the member. An APL error inside travels up as failed_call, and its text goes into the
 * answer. The map of places ties assemblies to the namespaces that hold their classes:
 * net_bring_workspace fills it, and class_named and net_hosted_type translate names by it, one in
 * each direction.
 */
#include "dotnet/types/hosted_types.h"

#include "arrays/mixed.h"
#include "classes/oo_core.h"
#include "classes/oo_instance.h"
#include "codes/err.h"
#include "core/doors/callin.h"
#include "core/threads/sync.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/bridge/net_workers.h"
#include "dotnet/net_callbacks.h"
#include "dotnet/objects/net_objects.h"
#include "dotnet/types/class_types.h"
#include "dotnet/types/type_instances.h"
#include "memory/values/items.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "spaces/levels.h"

#include <algorithm>
#include <map>

namespace zalvor {

namespace {

enum class hosted_call { method, constructor, get, set }; // as Hosted.cs has them

// Where the classes of each assembly are: "Shapes/" leads to "#.AppDomain_Host.Assembly_Shapes.", for example.
std::map<std::u16string, std::u16string> places;

// With the place above, "Shapes/Outer+Class" is cut after the slash at 7, and becomes
// "#.AppDomain_Host.Assembly_Shapes.Outer.Class". Without a slash, npos + 1 is 0: the key is empty
// and the whole name is looked up from the root. VALUE ERROR when the name leads to no class and
// to no NetType that describes a type.
held class_named(const std::u16string& written) { // perhaps Assembly/Outer+Class; not counted
    const std::size_t slash = written.find(u'/') + 1;
    const auto place = places.find(written.substr(0, slash));
    std::u16string name = (place == places.end() ? u"" : place->second) + written.substr(slash);
    std::ranges::replace(name, u'+', u'.');
    const space_guard back;
    ns_switch_to_space(reg.root_space);
    space_record* const found = oo_class_of_entry(ns_lookup_dotted(name));
    if (!found || !(found->flags & space_flag::is_class || net_is_type_template(found))) err_signal(err::value);
    return found;
}

// The class of the instance that has become the type of that name; else whatever has the name.
held class_of_member(held instance, const std::u16string& name) { // not counted
    // The levels of the instance come first, as the type's name was recorded with the class
    // itself: this finds the class even where its name no longer leads to it.
    for (const class_level* level = oo_first_level(ns_deref_space(instance)); level; level = level->next())
        if (const net_place* const type = net_recorded_place(level->space); type && type->name == name)
            return level->space;
    return class_named(name);
}

held instance_of(word object) { // not counted. VALUE ERROR: its workspace has gone
    const held instance = net_known_space(object);
    if (!instance || !gui_is(pock_object_handle_of(instance), gui_class::net_type)) err_signal(err::value);
    return instance;
}

// Noted by the listener while the error is being reported, and taken by check right after the
// call.
net_failure latest_failure; // of a member
const failure_listener report_failure = [] { latest_failure.note(); };
const call_options as_member{
    .kind = caller_kind::dotnet, .result_expected = false, .quiet = true, .failed = &report_failure};

// Carries an APL error through the C++ frames up to net_serve_hosted_call, along with what was
// noted of it.
struct failed_call {
    std::uint32_t number;
    net_failure failure;
};
void check(std::uint32_t error) {
    // The exchange leaves an empty failure behind, so that a later error can't show the text of
    // this one.
    if (error != 0) throw failed_call{error, std::exchange(latest_failure, {})};
}

struct member_in_place {
    held function, place; // not counted
};

// An instance is searched only in the level of the given class, and one without that level gives
// VALUE ERROR, even if another level has the name. A space with no levels at all is searched in
// its own table.
member_in_place find_method(const slot& target, const slot& of_class, const std::u16string& name) {
    const space_record* const space = oo_space_in(target);
    const class_level* const level = oo_find_class_level(space, of_class.value);
    const bool has_levels = oo_first_level(space); // a NetType has none
    const symtab_entry* const entry =
        level || !has_levels ? sym_defined_in(level ? level->table : space->table, name) : nullptr;
    if (!entry) err_signal(err::value);
    if (!level) return {entry->value, space};
    // For an override, the binding has both the function that runs and the place where it runs,
    // which may be another level than the one searched.
    if (const code_cell* const binding = oo_override_binding(entry->value)) return {binding->left, binding->right};
    return {entry->value, level->place()};
}

// A method that names one argument takes it as it is; a list of names wants a vector.
held argument_for(std::uint32_t flags, const slot& arguments) {
    // A function without a right argument gets none, whatever .NET has passed.
    if (!(flags & header::right)) return {};
    // One argument of 5 reaches a function that names its argument as 5, and one with a list of
    // names as a vector of one item. With no arguments or several, both get the whole vector.
    if (flags & header::right_strand || arguments->item_count() != 1) return pock_share(arguments.value);
    return pock_item_at(arguments, 0);
}

// Members are read and set as APL code would, so that accessors, triggers and checks have their say.
void use_property(std::string_view how, const slot& target, const std::u16string& name, held arguments, slot& result) {
    // Takes over the caller's reference to the arguments. The APL text gets three items: the
    // target, the name and the arguments.
    const temp_entry given{arguments};
    const temp_entry request{pock_strand([&] { return pock_share(target.value); }, [&] { return pock_from_wstr(name); },
                                         [&] { return pock_share(given.value); })};
    check(exec_call_text_function(how, as_member, nullptr, &request, &result));
}

// What stands in brackets: a text is one key.
held with_keys(const slot& arguments, word keys) { // one reference
    return pock_vector_of(arguments->item_count(), [&](word i) {
        temp_entry item{pock_item_at(arguments, i)};
        // 'abc' as a key is enclosed, or the brackets would take it for three indices. A single
        // character of rank 0 is one key already. Items from `keys` on are left as they are: with
        // set, that is the new value.
        const bool is_text = i < keys && item->is_array() && item->is_character() && item->rank() != 0;
        if (is_text) prim_enclose_in_slot(item);
        return item.give();
    });
}

// Whose member the name is, where it is one such as "Shape.Area". Null: it isn't.
const implements_record* implemented_under(const slot& instance, const std::u16string& name) {
    // Without a dot it can't be the name of an interface's member, which spares the walk through
    // all levels and their records.
    if (name.find(u'.') == name.npos) return nullptr;
    for (const class_level* level = oo_first_level(oo_space_in(instance)); level; level = level->next())
        for (auto tie = oo_info(ns_deref_space(level->space))->implements.as<implements_record>(); tie;
             tie = tie->link.as<implements_record>())
            if (pock_to_u16(tie->implementation.get()) == name) return tie;
    return nullptr;
}

// Such a member is seen only by whoever takes the instance for a Shape.
struct seen_member {
    temp_entry target;
    std::u16string name;

    seen_member(const slot& instance, const std::u16string& given) : target(pock_share(instance.value)), name(given) {
        const implements_record* const tie = implemented_under(instance, name);
        if (!tie) return;
        // "Shape.Area" becomes "Area", and the target is replaced by the instance as seen through
        // the interface. When no record has the name, both stay as they were given.
        name = pock_to_u16(tie->member.get());
        const temp_entry interface{pock_share(tie->interface)};
        check(exec_call_text_function("{⍺ ⎕CLASS ⍵}", as_member, &interface, &instance, &target));
    }
};

// The beginning of a request: whose member is used, and which.
struct used_member {
    // Members are initialised in the order of their declaration, and each initialiser reads on in
    // the request. So these must stay in the order in which the message has them: class, name,
    // object.
    std::u16string class_name, name;
    word object; // 0: it is the class's own

    explicit used_member(net_message& request)
        : class_name(request.next_text()), name(request.next_text()), object(request.next_object()) {
        // Where the object is missing, an empty value stands in its place. It has to be read, or
        // the arguments that follow would be read from the wrong position.
        if (!object) const temp_entry no_object{request.next_value()};
    }
    held target() const { return pock_share(object ? instance_of(object) : class_named(class_name)); }
    held class_in(const slot& target) const {
        return pock_share(object ? class_of_member(target.value, class_name) : target.value);
    }
};

void serve(hosted_call kind, net_message& request, net_message& answer) {
    const used_member member(request);
    const temp_entry arguments{request.next_value()};
    // Here the object has no instance yet, so this must come before target(), which would end in
    // VALUE ERROR.
    if (kind == hosted_call::constructor) {
        net_instance_for_dotnet(member.object, temp_entry{pock_share(class_named(member.class_name))}, member.name,
                                arguments);
        return void(answer.nothing());
    }
    const temp_entry target{member.target()}, of_class{member.class_in(target)};
    temp_entry result;
    // A method gets an empty name here, which has no dot, so its target stays as it is.
    const seen_member property(target, kind == hosted_call::method ? u"" : member.name);
    switch (kind) {
    case hosted_call::get:
        // Without keys the name is simply executed in the target. With two keys and the name Item,
        // the text built is "Item[(⍺⊃⍨1);(⍺⊃⍨2)]": each index gives a piece with a semicolon
        // before it, and 1↓ drops the first semicolon. The keys are picked from ⍺ and never turned
        // into text.
        use_property("{s n k←⍵ ⋄ 0=≢k:s⍎n ⋄ k s.{⍎⍵,'[',(1↓∊{';(⍺⊃⍨',⍵,')'}∘⍕¨⍳≢⍺),']'}n}", property.target,
                     property.name, with_keys(arguments, arguments->item_count()), result);
        break;
    case hosted_call::set:
        // The value is the last argument. If it is the only one, "Area←⍺" is executed; with one
        // key before it, the text is "Item[(⍺⊃⍨1)]←⊃⌽⍺", as ¯1↓ leaves the value out of the
        // indices.
        use_property("{s n a←⍵ ⋄ 1=≢a:(⊃a)s.{⍎⍵,'←⍺'}n ⋄ a s.{⍎⍵,'[',(1↓∊{';(⍺⊃⍨',⍵,')'}∘⍕¨¯1↓⍳≢⍺),']←⊃⌽⍺'}n}",
                     property.target, property.name, with_keys(arguments, arguments->item_count() - 1), result);
        break;
    default: net_call_method(target, of_class, member.name, arguments, result);
    }
    // A function that gives no result leaves the slot empty, and .NET has to be told so.
    if (result)
        answer.value(result);
    else
        answer.nothing();
}

} // namespace

// An error comes out as the exception failed_call, so callers must run within a request that
// catches it.
void net_call_apl(const slot* left, const slot* right, const slot& function, slot& result) {
    check(sync_call_while_waiting(as_member, left, right, function, &result));
}

void net_call_method(const slot& target, const slot& of_class, const std::u16string& name, const slot& arguments,
                     slot& result) {
    const member_in_place found = find_method(target, of_class, name);
    // find_method counts nothing, and the code that runs may redefine or erase its own function.
    // These references keep the function and its place until the call is over.
    const temp_entry function{pock_share(found.function)}, place{pock_share(found.place)};
    const temp_entry argument{argument_for(function.value.as<function_object>()->header_flags(), arguments)};
    const space_guard back;
    ns_enter_place(place.value);
    net_call_apl(nullptr, argument ? &argument : nullptr, function, result);
}

namespace {

// .NET's other threads have an APL thread each for the methods that they call: one that waits holds up nobody.
std::int32_t call_on_thread_of_its_own(net_message& request, net_message& answer, clr_job job) {
    std::uint32_t syntax = 0;
    // Each call has a failure of its own, as several of these threads may be busy at once;
    // latest_failure is for the posted requests.
    net_failure failure;
    const auto find = [&] {
        const used_member member(request);
        const temp_entry target{member.target()}, of_class{member.class_in(target)};
        const member_in_place found = find_method(target, of_class, member.name);
        const temp_entry function{pock_share(found.function)}, place{pock_share(found.place)};
        ns_enter_place(place.value);
        // The lambda for the argument depends on this one: it needs the header's flags, and it
        // reads the request on from where the member ended. So `find` has to run first.
        syntax = function.value.as<function_object>()->header_flags();
        return pock_share(function.value);
    };
    const auto argument = [&] {
        const temp_entry arguments{request.next_value()};
        return argument_for(syntax, arguments);
    };
    const std::int32_t status = sync_native_callback({.name = {},
                                                      .find = find,
                                                      .kind = caller_kind::dotnet,
                                                      .argument = argument,
                                                      .result = [&](slot& result) { answer.value(result); },
                                                      .failed = [&] { failure.note(); },
                                                      .quiet = true,
                                                      .is_unwanted = net_end_of(job)});
    if (status != 0) failure.tell(answer);
    // A negative status is no number of an APL error; .NET gets that of an interrupt instead.
    return status < 0 ? std::int32_t(err::interrupt) : status;
}

} // namespace

std::int32_t net_serve_hosted_call(net_message& request, net_message& answer, clr_job job) {
    const auto kind = hosted_call(request.next_number());
    // Only methods get a thread of their own. Properties and constructors are posted from
    // whichever thread they come.
    if (kind == hosted_call::method && !sync_is_own_thread()) return call_on_thread_of_its_own(request, answer, job);
    return sync_post_request([&] {
        try {
            serve(kind, request, answer);
        } catch (const failed_call& call) {
            // The text has to be in the answer before the error is signalled again, since
            // err_signal leaves this block.
            call.failure.tell(answer);
            err_signal(call.number);
        }
    });
}

held net_hosted_class(const std::u16string& place) { return class_named(place); }

bool net_is_of_assembly(const space_record* of_class) {
    const std::u16string name = ns_full_name(of_class);
    // Each place ends with a dot, so a class in "Assembly_Shapes2" isn't taken for one in
    // "Assembly_Shapes".
    return std::ranges::any_of(places, [&](const auto& each) { return name.starts_with(each.second); });
}

word net_hosted_type(const slot& of_class) {
    // No assembly has brought its classes and .NET isn't our host, so there can be no such type,
    // and .NET needn't be asked.
    if (places.empty() && !clr_is_hosted()) return 0;
    std::u16string name = net_class_name(oo_space_in(of_class)), assembly;
    for (const auto& [known, place] : places) {
        // "#.AppDomain_Host.Assembly_Shapes." is compared as "AppDomain_Host.Assembly_Shapes.". A
        // class under it is then asked for by the rest of its name, with the assembly "Shapes",
        // whose slash is cut off. If no place fits, the assembly stays empty and the name whole.
        const std::u16string path = place.substr(place.find(u'.') + 1); // without the root
        if (!name.starts_with(path)) continue;
        name.erase(0, path.size());
        assembly = known.substr(0, known.size() - 1);
        break;
    }
    net_message request, answer;
    net_call(clr_operation::hosted_type, request.text(assembly).text(name), answer);
    const temp_entry found{answer.next_value()};
    // The number follows in the answer only where a name came before it, so it mustn't be read
    // otherwise.
    const word type = found ? answer.next_object() : 0;
    if (type) net_record_place(of_class, {pock_to_u16(found.value.get()), type});
    return type;
}

namespace {

// The full name of an assembly's namespace that is there already: a workspace whose classes derive from those of the
// assembly Shapes has brought Assembly_Shapes along.
std::u16string place_with(const std::u16string& name) { // empty: there is none
    // Namespaces that nothing reaches any more must go first, or one of them could be taken for
    // the assembly's.
    oo_sweep_unreachable();
    held_list found;
    oo_gather_spaces(found, [&](const space_record* space) {
        return space->own_name && !(space->flags & space_flag::class_or_interface) && ns_own_name(space) == name;
    });
    return found.empty() ? std::u16string() : ns_full_name(ns_deref_space(found[0]));
}

} // namespace

void net_bring_workspace(net_message& request) {
    const std::u16string domain = request.next_text(), assembly = request.next_text(), file = request.next_text();
    const auto as_name = [](std::u16string text) {
        // Each character is tested behind an x, so that digits pass although no name begins with
        // one: "My-Shapes.2" becomes "My_Shapes_2".
        std::ranges::replace_if(text, [](char16_t c) { return !ns_is_name(std::u16string(u"x") + c); }, u'_');
        return text;
    };
    const std::u16string own_name = u"Assembly_" + as_name(assembly);
    if (const std::u16string known = place_with(own_name); !known.empty()) { // another assembly needs it as well
        // The classes are here already, so the assembly only gets its entry; the file isn't copied
        // a second time.
        places[assembly + u"/"] = known + u".";
        return;
    }
    const std::u16string place = u"#.AppDomain_" + as_name(domain) + u"." + own_name;
    const std::u16string pair[] = {place, file};
    const temp_entry argument{pock_from_texts(pair)};
    temp_entry nothing;
    // The namespace is made first, as ⎕CY runs inside it and copies the workspace there. The first
    // item is the place, the last one the file.
    constexpr std::string_view copy = "{_←(⊃⍵)⎕NS'' ⋄ (⍎⊃⍵).⎕CY⊃⌽⍵}";
    if (const std::uint32_t error = exec_call_text_function(copy, {.quiet = true}, nullptr, &argument, &nothing))
        err_signal(error);
    // Entered only after the copy has succeeded: a failed one leaves no place that leads to
    // missing classes.
    places[assembly + u"/"] = place + u".";
}

} // namespace zalvor
