/*
 * Joins the APL half of an instance to its .NET object, whichever side asked for it first. When
 * .NET has made the object, make_instance leaves its number in a `construction` and runs ⎕NEW,
 * during which net_create_instance_object can pick the number up; a NetType template is cloned
 * instead. When APL comes first, an object is allocated in .NET and tied to the instance before
 * the base constructor runs on it. Events raised by an instance are sent to .NET from here as
 * well.
 */
#include "dotnet/types/type_instances.h"

#include "classes/oo_core.h"
#include "codes/err.h"
#include "codes/function_codes.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/objects/kept_instances.h"
#include "dotnet/objects/net_objects.h"
#include "dotnet/types/class_types.h"
#include "dotnet/types/hosted_types.h"
#include "memory/values/items.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "spaces/doors/net_doors.h"
#include "spaces/doors/object_doors.h"
#include "spaces/levels.h"
#include "system/names/space_copies.h"

namespace zalvor {

namespace {

// What .NET is constructing: the next instance of the class is to be its other half.
struct construction {
    // Becomes 0 once an instance has taken it, which is how make_instance learns whether that
    // happened.
    word object;
    const slot& of_class;
    // Constructions nest, because a constructor may cause another object to be made. Each one
    // remembers the one around it and the destructor makes that the innermost again.
    construction* const outer = std::exchange(innermost, this);

    construction(word object, const slot& of_class) : object(object), of_class(of_class) {}
    ~construction() { innermost = outer; }
    construction(const construction&) = delete;

    static construction* innermost;
};
construction* construction::innermost = nullptr;

void make_instance(word object, const slot& of_class, const slot& arguments) {
    construction scope(object, of_class); // net_create_instance_object takes the object out of it
    const word count = arguments->item_count();
    // One argument is passed as itself, not as a vector of one item. So ⎕NEW gets the class alone
    // for none, the class and the item for one, and the class and the whole vector for two or
    // more.
    const temp_entry argument{count == 1 ? pock_item_at(arguments, 0) : pock_share(arguments.value)};
    const temp_entry request{count == 0 ? pock_share(of_class.value)
                                        : pock_strand([&] { return pock_share(of_class.value); },
                                                      [&] { return pock_share(argument.value); })};
    const slot quad_new{held::immediate(sysfn_function_code(u"NEW"))};
    temp_entry instance;
    {
        const space_guard back; // the call may come from anywhere
        oo_switch_to_ref_space(oo_space_in(of_class)->parent);
        net_call_apl(nullptr, &request, quad_new, instance);
    }
    // Nobody has taken it if the class derives from no type of .NET.
    if (scope.object) net_make_object(instance, gui_class::net_type, root_object, object);
    net_keep_instance(instance);
}

// The base's constructor without arguments runs before that of the NetType, which may call another one of the base by
// the method BaseConstructor.
void make_copy(word object, const slot& net_type, const std::u16string& constructor, const slot& arguments) {
    temp_entry copy;
    {
        const space_guard back;
        ns_switch_to_space(oo_space_in(net_type)->parent);
        // The clone gives each object a space of its own, so that instances don't share the
        // variables of the template.
        copy.set(ns_clone_space(net_type.value));
        gui_settle_copy(copy);
    }
    net_take_object(pock_object_handle_of(copy.value), object);
    net_keep_instance(copy);
    // With a named constructor the arguments are kept for that function, and the empty slot makes
    // the base run its constructor without arguments. With no name the arguments go to the base
    // itself, and nothing is called after it.
    temp_entry given{constructor.empty() ? pock_share(arguments.value) : held{}}, nothing;
    net_base_constructor(object, given);
    if (!constructor.empty()) net_call_method(copy, net_type, constructor, arguments, nothing);
}

} // namespace

void net_instance_for_dotnet(word object, const slot& of_class, const std::u16string& constructor,
                             const slot& arguments) {
    if (net_is_type_template(oo_space_in(of_class)))
        make_copy(object, of_class, constructor, arguments);
    else
        make_instance(object, of_class, arguments);
}

void net_base_constructor(word object, slot& arguments) {
    net_message request, answer;
    request.object(object);
    // An empty slot and an empty vector are sent differently: the first as nothing, the second as
    // a list of arguments.
    arguments ? request.arguments(arguments) : request.nothing();
    net_call(clr_operation::construct_base, request, answer);
}

namespace {

word allocate(word type) {
    net_message request, answer;
    net_call(clr_operation::allocate, request.object(type), answer);
    return answer.next_object();
}

} // namespace

word net_object_for_instance(slot& instance) {
    const temp_entry of_class{pock_share(oo_class_of_space(oo_space_in(instance)))};
    // A class without a type in .NET gives 0 here, and the instance is left untouched.
    const word type = net_class_type(of_class), object = type ? allocate(type) : 0;
    if (!object) return 0;
    const object_number known = pock_object_handle_of(instance.value); // not 0: its object went with an AppDomain
    // An instance that still has a handle keeps it and gets the new object under it; otherwise a
    // handle is made.
    known ? net_take_object(known, object) : net_make_object(instance, gui_class::net_type, root_object, object);
    return object;
}

void net_create_instance_object(slot& instance, const slot& arguments) {
    const temp_entry of_class{pock_share(oo_class_of_space(oo_space_in(instance)))};
    construction* const waiting = construction::innermost;
    // Only an instance of the very class that .NET is constructing may claim the waiting object.
    // One of another class, made by the way, fails the comparison and gets its own. The exchange
    // leaves 0, so a second instance of the same class can't claim the object again.
    word object = waiting && waiting->of_class.value == of_class.value ? std::exchange(waiting->object, 0) : 0;
    if (!object) object = allocate(net_class_type(of_class));
    // The tie has to exist before the base constructor runs, since code called from there may
    // already look for the APL half.
    net_make_object(instance, gui_class::net_type, root_object, object); // it lives as long as somebody refers to it
    // Missing arguments become an empty vector, so net_base_constructor sends a list and not
    // nothing.
    temp_entry given{arguments ? pock_share(arguments.value) : pock_empty_numeric()};
    net_base_constructor(object, given);
}

void net_raise_event(held instance) {
    enum : word { event_name = 1, first_argument };
    const word object = net_handle_of_value(instance), count = reg.right->item_count();
    // The name is item 1 and the arguments start at item 2. Four items send items 2 and 3, two
    // items send an empty list, and fewer than two are a LENGTH ERROR.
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

} // namespace zalvor
