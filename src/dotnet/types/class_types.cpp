#include "dotnet/types/class_types.h"

#include "classes/oo_core.h"
#include "classes/oo_lookup.h"
#include "codes/err.h"
#include "core/errors/status_output.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/objects/net_names.h"
#include "dotnet/objects/net_objects.h"
#include "dotnet/types/class_plans.h"
#include "memory/values/pockutil.h"
#include "session/io.h"
#include "spaces/object_doors.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

namespace {

bool stands_for_type(const space_record* space) { return space->flags & space_record::type_path; }

bool derives_from_dotnet(const space_record* of_class) {
    for (const space_record* at = of_class; at; at = oo_base_class(at))
        if (stands_for_type(at)) return true;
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
        report += entry.substr(0, entry.find(u',')) + u'\n';
    }
    io_write(report);
}

word net_require_type(const std::u16string& name) {
    const word type = net_find_type(name);
    if (!type) {
        net_report_type_not_found(name);
        err_signal(err::domain);
    }
    return type;
}

// A base or an interface that came with a workspace has lost its type, but not the name that it shows.
word type_of_foreign(const slot& base) {
    if (const word type = net_handle_of_value(base.value)) return type;
    const std::u16string shown = pock_to_u16(ns_deref_space(base.value)->display_form.get());
    const std::u16string name = shown.substr(1, shown.size() - 2); // without its parentheses
    const word type = net_require_type(name);
    net_record_place(base, {name, type});
    return type;
}

// Writes types, members and classes in the form that Builder.cs reads.
class plan_writer {
  public:
    plan_writer(net_message& to, const held_list& planned) : to_(to), planned_(planned) {}

    void write(const slot& of_class) {
        const space_guard back;
        oo_switch_to_ref_space(of_class.value); // names mean there what they mean in the class
        constexpr word parts = 4;
        to_.begin_list(parts).text(net_class_name(oo_space_in(of_class)));
        parent(of_class);
        interfaces(of_class);
        const std::vector<planned_member> members = net_plan_members(of_class);
        to_.begin_list(members.size());
        for (const planned_member& each : members) member(each);
    }

  private:
    bool is_planned(const space_record* of_class) const {
        for (word i = 0; i < planned_.size(); ++i)
            if (ns_deref_space(planned_[i]) == of_class) return true;
        return false;
    }

    void class_type(const slot& of_class, const std::u16string& suffix = {}) {
        if (stands_for_type(oo_space_in(of_class))) return void(to_.object(type_of_foreign(of_class)));
        if (is_planned(oo_space_in(of_class))) return void(to_.text(net_class_name(oo_space_in(of_class)) + suffix));
        const word type = suffix.empty() ? net_class_type(of_class) : 0;
        if (!type) err_signal(err::domain);
        to_.object(type);
    }

    void type(const std::u16string& name) {
        if (name.empty()) return void(to_.text(u"")); // any object
        const std::size_t end = std::min(name.find(u'['), name.size());
        const temp_entry ours{pock_share(oo_class_of_entry(ns_lookup_dotted(name.substr(0, end))))};
        if (ns_has_flag(ours.value, space_flag::is_class)) return class_type(ours, name.substr(end));
        to_.object(net_require_type(name));
    }

    void parent(const slot& of_class) {
        const temp_entry base{pock_share(oo_base_class(oo_space_in(of_class)))};
        base ? class_type(base) : void(to_.text(u""));
    }

    void interfaces(const slot& of_class) { // only .NET's own: the others have no type
        held_list found;
        for (temp_entry link{pock_share(oo_info(oo_space_in(of_class))->interfaces)}; link;
             link.share(link.value.as<class_link>()->link))
            if (const held target = link.value.as<class_link>()->target; ns_has_flag(target, space_record::type_path))
                found.push_shared(target);
        to_.begin_list(found.size());
        for (word i = 0; i < found.size(); ++i) to_.object(type_of_foreign(temp_entry{pock_share(found[i])}));
    }

    void member(const planned_member& member) {
        constexpr word parts = 7;
        to_.begin_list(parts).number(std::int32_t(member.kind)).text(member.name).text(member.apl_name);
        to_.number(member.flags);
        member.result ? type(*member.result) : void(to_.nothing());
        to_.begin_list(member.parameters.size());
        for (const planned_parameter& each : member.parameters) to_.text(each.name);
        if (!member.has_signature) return void(to_.nothing());
        to_.begin_list(member.parameters.size());
        for (const planned_parameter& each : member.parameters) type(each.type);
    }

    net_message& to_;
    const held_list& planned_;
};

} // namespace

std::u16string net_class_name(const space_record* of_class) {
    constexpr std::u16string_view root = u"#.";
    const std::u16string name = ns_full_name(of_class);
    return name.starts_with(root) ? name.substr(root.size()) : name;
}

void net_put_classes(net_message& to, const held_list& classes) {
    plan_writer writer(to, classes);
    to.begin_list(classes.size());
    for (word i = 0; i < classes.size(); ++i) writer.write(temp_entry{pock_share(classes[i])});
}

word net_class_type(const slot& of_class) {
    if (!derives_from_dotnet(ns_deref_space(of_class.value))) return 0;
    if (const net_place* const known = net_recorded_place(of_class.value); known && known->type) return known->type;
    held_list alone;
    alone.push_shared(of_class.value);
    net_message request, answer;
    const std::u16string name = net_class_name(ns_deref_space(of_class.value));
    net_put_classes(request.text(name), alone);
    net_call(clr_operation::build_types, request, answer);
    const word type = answer.next_object();
    net_record_place(of_class, {name, type});
    return type;
}

} // namespace zalvor
