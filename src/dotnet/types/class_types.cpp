/*
 * Makes types of .NET from APL classes and NetTypes. net_class_type answers a known type at once;
 * otherwise it gathers the class with all that it needs, has plan_writer put them into a request,
 * lets .NET build them and records the handles that come back. Gathering uses the same writer on a
 * trial message that is thrown away, just to learn which classes are mentioned but are neither
 * types nor planned. The answer is matched to the classes by position, so their list must not
 * change between writing and recording.
 */
#include "dotnet/types/class_types.h"

#include "classes/oo_core.h"
#include "classes/oo_lookup.h"
#include "codes/err.h"
#include "core/errors/status_output.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/net_names.h"
#include "dotnet/objects/net_objects.h"
#include "dotnet/types/class_order.h"
#include "dotnet/types/class_plans.h"
#include "dotnet/types/foreign_bases.h"
#include "dotnet/types/hosted_types.h"
#include "gui/classes/codes/foreign_codes.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "session/io.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

namespace {

bool stands_for_type(const space_record* space) { return space->flags & space_record::type_path; }

// The class itself counts as well as its bases; at the end of the chain the null pointer gives
// false.
bool derives_from_dotnet(const space_record* of_class) {
    while (of_class && !stands_for_type(of_class)) of_class = oo_base_class(of_class);
    return of_class;
}

bool is_among(const held_list& classes, const space_record* wanted) {
    for (word i = 0; i < classes.size(); ++i)
        if (ns_deref_space(classes[i]) == wanted) return true;
    return false;
}

// Where it was looked for, as ⎕USING has it.
void net_report_type_not_found(const std::u16string& name) {
    std::u16string report = u"Type \"" + name + u"\" not found.";
    const temp_entry searched{sysfn_sysvar_value(sysvar::using_)};
    const bool any = searched->is_nested() && searched->item_count() != 0;
    report += any ? u"\nLooked In:\n\n" : u"\n";
    for (word i = 0; any && i < searched->item_count(); ++i) {
        const std::u16string entry = pock_to_u16(searched->items()[i].get());
        // Only the part before the comma is shown: "System.IO,some.dll" is listed as System.IO.
        // Without a comma, find gives npos and the whole entry stays.
        report += entry.substr(0, entry.find(u',')) + u'\n';
    }
    io_write(report);
}

word known_type(const slot& of_class) { // 0: it is none yet
    const net_place* const known = net_recorded_place(of_class.value);
    // A recorded place may have type 0, as a namespace has; then the hosted types are asked.
    return known && known->type ? known->type : net_hosted_type(of_class);
}

// Perhaps within "Item[]" or "List[Item]".
bool names_own_type(const std::u16string& name) {
    if (net_own_type(name)) return true;
    const std::optional<net_composition> parts = net_take_apart(name);
    // "List[Item]" is no class of ours as a whole, so List and Item are each asked in turn, to any
    // depth.
    return parts && (names_own_type(parts->of) || std::ranges::any_of(parts->arguments, names_own_type));
}

// Writes types, members and classes in the form that PlannedTypes.cs reads.
class plan_writer {
  public:
    // Classes that are no types yet, but mentioned, are added to `missing`, or refused without it.
    plan_writer(net_message& to, const held_list& planned, held_list* missing = nullptr)
        : to_(to), planned_(planned), missing_(missing) {}

    void write(const slot& of_class) {
        const space_guard back;
        oo_switch_to_ref_space(of_class.value); // names mean there what they mean in the class
        const space_record* const of = oo_space_in(of_class);
        const bool is_template = net_is_type_template(of);
        // The parts are the name, the mark of an interface, the parent, the interfaces, the
        // attributes and the members. This number must agree with what is written below.
        constexpr word parts = 6;
        to_.begin_list(parts).text(net_class_name(of)).number(of->flags & space_flag::is_interface ? 1 : 0);
        is_template ? template_parent(of_class) : parent(of_class);
        held_list interfaces;
        // This has to come before net_plan_members, which stores places in `interfaces`. For a
        // NetType the list stays empty, so none of its members is tied to an interface.
        is_template ? template_interfaces(of_class) : class_interfaces(of_class, interfaces);
        attributes(oo_space_in(of_class)->class_info ? oo_info(oo_space_in(of_class))->attributes : held{});
        const std::vector<planned_member> members = net_plan_members(of_class, interfaces);
        to_.begin_list(members.size());
        for (const planned_member& each : members) member(of_class, each);
    }

  private:
    bool is_planned(const space_record* of_class) const { return is_among(planned_, of_class); }

    // A type of .NET and a class built earlier are written as handles. One that is planned in the
    // same request has no handle yet, so its name stands for it.
    void class_type(const slot& of_class) {
        const space_record* const space = oo_space_in(of_class);
        if (stands_for_type(space)) return void(to_.object(net_type_of_foreign(of_class)));
        if (is_planned(space)) return void(to_.text(net_class_name(space)));
        if (const word type = known_type(of_class)) return void(to_.object(type));
        if (!missing_ || net_derives_from_object_type(space)) err_signal(err::domain);
        missing_->push_shared(space);
        // An empty text keeps the message in form. It is written only while classes are being
        // collected, and gather_needed doesn't send that message.
        to_.text(u"");
    }

    // If Item is a class of ours, "Item[]" and "List[Item]" are written in parts, which Builder.cs puts together.
    void type(const std::u16string& name) {
        if (name.empty()) return void(to_.text(u"")); // any object
        if (const temp_entry ours{pock_share(net_own_type(name))}) return class_type(ours);
        const std::optional<net_composition> parts = names_own_type(name) ? net_take_apart(name) : std::nullopt;
        if (!parts) return void(to_.object(net_require_type(name)));
        // "Item[]" gives two parts, the element and the rank; "List[Item]" gives List and then its
        // arguments, so two arguments make three parts.
        to_.begin_list(parts->rank != 0 ? 2 : 1 + parts->arguments.size());
        type(parts->of);
        if (parts->rank != 0) to_.number(parts->rank);
        for (const std::u16string& argument : parts->arguments) type(argument);
    }

    void parent(const slot& of_class) {
        const temp_entry base{pock_share(oo_base_class(oo_space_in(of_class)))};
        base ? class_type(base) : void(to_.text(u""));
    }

    // Ours count where they are types, or become such at the same time.
    bool has_type(held interface) const {
        if (ns_has_flag(interface, space_record::type_path) || is_planned(ns_deref_space(interface))) return true;
        const net_place* const known = net_recorded_place(interface);
        return known && known->type;
    }
    // An interface that neither is a type nor becomes one now is left out without an error. The
    // list is filled first, because its length must be written ahead of its items.
    void class_interfaces(const slot& of_class, held_list& interfaces) {
        for (temp_entry link{pock_share(oo_info(oo_space_in(of_class))->interfaces)}; link;
             link.share(link.value.as<class_link>()->link))
            if (has_type(link.value.as<class_link>()->target))
                interfaces.push_shared(link.value.as<class_link>()->target);
        to_.begin_list(interfaces.size());
        for (word i = 0; i < interfaces.size(); ++i) class_type(temp_entry{pock_share(interfaces[i])});
    }

    void template_parent(const slot& net_type) {
        const held name = gui_stored(pock_object_handle_of(net_type.value), prop::base_class);
        name && name->item_count() != 0 ? type(pock_to_u16(name.get())) : void(to_.text(u""));
    }
    void template_interfaces(const slot& net_type) {
        temp_entry names{pock_share(gui_stored(pock_object_handle_of(net_type.value), prop::interfaces))};
        if (!names || names->item_count() == 0) return void(to_.begin_list(0));
        // A single name may be given as a simple text. Wrapped, "IDisposable" is one item;
        // otherwise the loop would take its 11 characters for names.
        if (names->is_character()) names.set(pock_strand([&] { return pock_share(names.value); }));
        to_.begin_list(names->item_count());
        for (word i = 0; i < names->item_count(); ++i) type(pock_to_u16(names->items()[i].get()));
    }

    // The chain starts with the newest attribute. Pushing them all and then popping from the end
    // writes the oldest first. The number has to be written before the loop empties the list.
    void attributes(held newest) {
        held_list all;
        for (temp_entry at{pock_share(newest)}; at; at.share(at.value.as<attribute_record>()->link))
            all.push_shared(at.value);
        to_.begin_list(all.size());
        while (!all.empty()) {
            const temp_entry each{all.pop()};
            // The record is reached through `each` anew for every part, as a pointer kept from
            // before might be out of date once type() has made new values.
            const auto attribute = [&] { return each.value.as<attribute_record>(); };
            const auto text = [](held given) { return given ? pock_to_u16(given.get()) : std::u16string(); };
            constexpr word parts = 3;
            to_.begin_list(parts);
            type(text(attribute()->type_name));
            temp_entry arguments{pock_share(attribute()->arguments)};
            to_.arguments(arguments).text(text(attribute()->target));
        }
    }

    void member(const slot& of_class, const planned_member& member) {
        // The eight parts end with the list of parameters and that of attributes; both are written
        // even if empty.
        constexpr word parts = 8, parts_of_parameter = 3;
        to_.begin_list(parts).number(std::int32_t(member.kind)).text(member.name).text(member.apl_name);
        to_.number(member.flags);
        // Nothing means that there is no result, whereas an empty text, written by type(), means a
        // result of any type.
        member.result ? type(*member.result) : void(to_.nothing());
        // Places start at 0, so -1 marks a member that belongs to no interface of the list.
        to_.number(member.interface ? std::int32_t(*member.interface) : -1);
        to_.begin_list(member.parameters.size());
        for (const net_parameter& each : member.parameters) {
            to_.begin_list(parts_of_parameter).text(each.name);
            type(each.type);
            to_.number(each.passing);
        }
        attributes(net_planned_attributes(of_class, member));
    }

    net_message& to_;
    const held_list& planned_;
    held_list* const missing_;
};

} // namespace

std::u16string net_class_name(const space_record* of_class) {
    constexpr std::u16string_view root = u"#.";
    std::u16string name = ns_full_name(of_class);
    if (name.starts_with(root)) name.erase(0, root.size());
    std::size_t own = name.rfind(u'.');
    for (auto around = ns_deref_space(of_class->parent);
         own != name.npos && around->flags & space_flag::class_or_interface; around = ns_deref_space(around->parent)) {
        name[own] = u'+';
        own = name.rfind(u'.', own);
    }
    return name;
}

// True for a NetType that describes a type to be made, not for a class or for a space that stands
// for a finished type.
bool net_is_type_template(const space_record* space) {
    return !(space->flags & (word(space_flag::object_oriented) | space_record::type_path)) &&
           gui_is(pock_object_handle_of(space), gui_class::net_type);
}

// Null also where the name leads to a type of .NET, so that callers go on to look it up there.
space_record* net_own_type(std::u16string_view name) {
    space_record* const found = oo_class_in_sight(name);
    const bool is_type = found && !stands_for_type(found) &&
                         (found->flags & space_flag::class_or_interface || net_is_type_template(found));
    return is_type ? found : nullptr;
}

// A type that isn't found is reported in the session before the error is signalled, so a caller
// that gets an answer has a handle other than 0.
word net_require_type(const std::u16string& name) {
    const word type = net_find_type(name);
    if (type) return type;
    net_report_type_not_found(name);
    err_signal(err::domain);
}

// The writer gets no list to collect in, so a mention of a class that is neither a type nor among
// `classes` is a DOMAIN ERROR.
void net_put_classes(net_message& to, const held_list& classes) {
    plan_writer writer(to, classes);
    to.begin_list(classes.size());
    for (word i = 0; i < classes.size(); ++i) writer.write(temp_entry{pock_share(classes[i])});
}

// Writes the plan into a message that is dropped, and takes any error on the way as a no. Classes
// that it mentions must be types already or be in `classes`.
bool net_can_be_planned(const slot& of_class, const held_list& classes) {
    net_message trial;
    return err_guard([&] { plan_writer(trial, classes).write(of_class); }) == 0;
}

namespace {

// The class, and all that it needs: what its members name becomes a type together with it.
void gather_needed(const slot& of_class, held_list& classes) {
    held_list missing;
    missing.push_shared(of_class.value);
    while (!missing.empty()) {
        while (!missing.empty()) {
            const temp_entry found{missing.pop()};
            // One pass can find the same class several times, but it goes into the list once.
            if (!is_among(classes, oo_space_in(found))) classes.push_shared(found.value);
        }
        net_message trial;
        plan_writer writer(trial, classes, &missing);
        // If A names B and B names C, the first pass finds B, the second C, and the third finds
        // nothing, which ends the loop.
        for (word i = 0; i < classes.size(); ++i) writer.write(temp_entry{pock_share(classes[i])});
    }
    net_put_in_order(classes);
}

} // namespace

word net_class_type(const slot& of_class) {
    if (const word type = known_type(of_class)) return type;
    // A class without a type of .NET among its bases gets 0, and nothing is built for it.
    if (!derives_from_dotnet(ns_deref_space(of_class.value))) return 0;
    held_list classes;
    gather_needed(of_class, classes);
    net_message request, answer;
    // The request consists of the name of the wanted class, the plans and the number below, in
    // this order.
    net_put_classes(request.text(net_class_name(oo_space_in(of_class))), classes);
    request.number(0); // a class that can't be a type is an error; 1: the answer names it
    net_call(clr_operation::build_types, request, answer);
    net_record_types(classes, answer);
    // The handle is now in the records, which net_record_types has just filled from the answer.
    return known_type(of_class);
}

void net_record_types(const held_list& classes, net_message& answer) {
    for (word i = 0; i < classes.size(); ++i) {
        // One handle is read for each class, in the order in which net_put_classes wrote them.
        const word type = answer.next_object();
        net_record_place(temp_entry{pock_share(classes[i])}, {net_class_name(ns_deref_space(classes[i])), type});
    }
}

} // namespace zalvor
