/*
 * Finds out what a name in APL code, or the written name of a type, stands for in .NET. A name is
 * looked for among the members of the current object or type first, then in the current namespace
 * or through the entries of ⎕USING, and what is found is put into the symbol itself. Names with
 * brackets are taken apart and built up again from their parts by recursion. Because found types
 * belong to one domain and one session, other functions here expunge them from the workspace, so
 * that their next use finds them anew.
 */
#include "dotnet/net_names.h"
#include "dotnet/bridge/net_places.h"

#include "classes/oo_core.h"
#include "core/quadsym.h"
#include "dotnet/binding/data_bindings.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/calls/net_members.h"
#include "dotnet/net_callbacks.h"
#include "dotnet/net_domains.h"
#include "dotnet/objects/kept_instances.h"
#include "dotnet/objects/net_objects.h"
#include "dotnet/types/class_types.h"
#include "dotnet/types/net_signatures.h"
#include "memory/values/pockutil.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"
#include "spaces/doors/net_doors.h"
#include "spaces/doors/object_doors.h"
#include "spaces/levels.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <optional>

namespace zalvor {

namespace {

struct net_using { // an entry of ⎕USING: "System.Drawing,System.Drawing.dll"
    std::u16string place, assembly;
};

std::vector<net_using> using_entries() {
    std::vector<net_using> entries;
    const temp_entry list{sysfn_sysvar_value(sysvar::using_)};
    for (word i = 0; list->is_nested() && i < list->item_count(); ++i) {
        const std::u16string text = pock_to_u16(list->items()[i].get());
        // Only the first comma divides: A,b,c gives the place A and the assembly b,c. Without a
        // comma the whole text is the place. A ⎕USING that is not nested has no entries.
        const std::size_t comma = text.find(u',');
        entries.push_back({text.substr(0, comma), comma == text.npos ? u"" : text.substr(comma + 1)});
    }
    return entries;
}

// The full names that the name may stand for, in the order of ⎕USING. System.Int32, for example, is only looked for
// where an entry names no place, as ⎕USING←'' does.
std::vector<std::u16string> net_candidates(const std::vector<net_using>& entries, const std::u16string& name) {
    std::vector<std::u16string> names;
    const bool of_system = name == u"System" || name.starts_with(u"System.");
    for (const net_using& entry : entries) {
        if (of_system && !entry.place.empty()) continue;
        // For the entries '' and System.IO, the name File gives File and then System.IO.File.
        names.push_back(entry.place.empty() ? name : entry.place + u"." + name);
    }
    return names;
}

enum class found { nothing, type, space };
struct answer_about_name {
    found what;
    word type;
};

std::vector<std::u16string> assemblies_of(const std::vector<net_using>& entries) {
    std::vector<std::u16string> assemblies;
    for (const net_using& entry : entries)
        if (!entry.assembly.empty()) assemblies.push_back(entry.assembly);
    return assemblies;
}

answer_about_name look_up(const std::vector<net_using>& entries, const std::u16string& full_name) {
    net_message request, answer;
    // All the assemblies go along with each name, whichever entry the name was made from.
    request.text(full_name).texts(assemblies_of(entries));
    net_call(clr_operation::find_name, request, answer);
    // next_object leaves an answer that is no object unread, so the flag can be taken from the
    // same place; it says whether the name is a namespace.
    if (const word type = answer.next_object()) return {found::type, type};
    return {answer.next_flag() ? found::space : found::nothing, 0};
}

// Zalvor.GUI holds the interpreter's own objects: then Form is what ⎕NEW'Form' takes.
bool resolve_own_type(slot& name, std::u16string_view candidate) {
    constexpr std::u16string_view own_place = u"Zalvor.GUI.";
    // The comparison ignores case, and the part after the prefix is what names the interpreter's
    // own class.
    if (rt_wcsicmp(candidate.substr(0, own_place.size()), own_place) != 0) return false;
    temp_entry type{oo_fix_gui_base_class(candidate.substr(own_place.size()))};
    if (!type) return false;
    name.value.as<symtab_entry>()->value = type.give();
    name.value.as<symtab_entry>()->classify(name_class::type_path_space);
    return true;
}

bool net_resolve_with_using(slot& name, const std::vector<std::u16string>& candidates,
                            const std::vector<net_using>& entries) {
    // A type wins over a namespace, even over one found earlier, so the first namespace is only
    // remembered until every candidate has been tried.
    const std::u16string* space = nullptr;
    for (const std::u16string& candidate : candidates) {
        if (resolve_own_type(name, candidate)) return true;
        // Asked after the interpreter's own types, which can be resolved without the bridge.
        if (!net_load_bridge_library()) continue;
        const answer_about_name answer = look_up(entries, candidate);
        if (answer.what == found::space && !space) space = &candidate;
        if (answer.what == found::type) {
            net_make_place(name, {candidate, answer.type});
            return true;
        }
    }
    if (space) net_make_place(name, {*space});
    return space;
}

word find_plain_type(const std::u16string& name) {
    const std::vector<net_using> entries = using_entries();
    std::vector<std::u16string> candidates = net_candidates(entries, name);
    // The name as it is written comes after those made from ⎕USING, and the interpreter's own
    // types come last.
    candidates.push_back(name);
    for (const std::u16string& candidate : candidates)
        if (const word type = look_up(entries, candidate).type) return type;
    const temp_entry ours{pock_share(net_own_type(name))};
    return ours ? net_class_type(ours) : 0;
}

} // namespace

std::optional<net_composition> net_take_apart(const std::u16string& name) {
    if (!name.ends_with(u']')) return {};
    const std::size_t last = name.rfind(u'['), first = name.find(u'[');
    if (last == name.npos) return {};
    // Only commas between the last brackets mean an array: Int32[,] gives Int32 and rank 2.
    // String[][] gives String[] and rank 1, and the recursion in net_find_type does the rest.
    if (name.find_first_not_of(u',', last + 1) == name.size() - 1)
        return net_composition{.of = name.substr(0, last), .arguments = {}, .rank = int(name.size() - last - 1)};
    net_composition parts{.of = name.substr(0, first), .arguments = {u""}};
    // Commas divide only outside inner brackets. Dictionary[String,List[Int32]] gives the
    // arguments String and List[Int32], and the name becomes Dictionary`2 unless a number of
    // arguments was written already.
    int depth = 0;
    for (const char16_t c : name.substr(first + 1, name.size() - first - 2)) {
        depth += (c == u'[') - (c == u']');
        if (c == u',' && depth == 0)
            parts.arguments.emplace_back();
        else if (c != u' ')
            parts.arguments.back() += c;
    }
    if (parts.of.find(u'`') == name.npos) parts.of += u'`' + utf16_digits(parts.arguments.size());
    return parts;
}

word net_find_type(const std::u16string& name) {
    const std::optional<net_composition> parts = net_take_apart(name);
    if (!parts) return find_plain_type(name);
    // With braces the handle is the first item, not a length. If any part is not found its 0 is in
    // this list, and the whole type is given up without asking .NET to build it.
    std::vector<word> types{net_find_type(parts->of)};
    for (const std::u16string& argument : parts->arguments) types.push_back(net_find_type(argument));
    if (std::ranges::count(types, word(0)) != 0) return 0;
    net_message request, answer;
    request.object(types[0]);
    if (parts->rank != 0) {
        net_call(clr_operation::make_array, request.number(parts->rank), answer);
        return answer.next_object();
    }
    request.begin_list(types.size() - 1);
    for (std::size_t i = 1; i < types.size(); ++i) request.object(types[i]);
    net_call(clr_operation::make_generic, request, answer);
    return answer.next_object();
}

word net_find_type_again(const slot& space) {
    // Only a space that is marked as a type path and has no recorded place is looked up again, as
    // after net_forget_places. Its name survives in its display form.
    if (!ns_has_flag(space.value, space_record::type_path) || net_place_of(space.value)) return 0;
    const std::u16string shown = pock_to_u16(ns_deref_space(space.value)->display_form.get());
    const std::u16string name = shown.substr(1, shown.size() - 2); // without its parentheses
    const word type = net_find_type(name);
    net_record_place(space, {name, type});
    return type;
}

namespace {

bool is_found_type(const symtab_entry* entry) { // T←DateTime is the user's own name
    if (entry->classified() != name_class::type_path_space) return false;
    const held own_name = ns_is_space(entry->value) ? ns_deref_space(entry->value)->own_name : held{};
    // T←DateTime leaves T with a value whose own name is DateTime, so the two differ and T stays.
    // A value without an own name counts as found.
    return own_name.empty() || own_name.as<symtab_entry>()->text() == entry->text();
}

} // namespace

void net_expunge_resolved_names(const slot& space) {
    held_list names;
    // Gathered into a list first, so that the table is not walked while names are being taken out
    // of it.
    sym_list_defined(ns_deref_space(space.value)->table, names);
    for (word i = 0; i < names.size(); ++i)
        if (const auto entry = names[i].as<symtab_entry>(); is_found_type(entry)) sysfn_expunge_symbol(entry);
}

void net_ws_event(ws_event event) {
    db_ws_event(event);
    if (event == ws_event::cleared) net_forget_functions();
    // Loading and clearing both forget instances and places. Only loading goes on to expunge
    // types, because a loaded workspace brings names that were resolved elsewhere.
    if (event != ws_event::cleared && event != ws_event::loaded) return;
    net_forget_instances();
    net_forget_places();
    if (event == ws_event::loaded) net_expunge_all_types();
}

void net_expunge_all_types() {
    held_list names;
    // Goes through the blocks of the workspace and not through one table, so names in other spaces
    // are met too.
    ws_gather_blocks(names, [](const pocket* block) {
        return block->kind() == pocket_class::name && is_found_type(static_cast<const symtab_entry*>(block));
    });
    for (word i = 0; i < names.size(); ++i) sysfn_expunge_symbol(names[i].as<symtab_entry>());
}

bool net_resolve_name_via_using(slot& name) {
    constexpr std::size_t longest = 511;
    const std::u16string text(name.value.as<symtab_entry>()->text());
    if (text.size() > longest || text.starts_with(u' ')) return false; // a blank begins the system's hidden names
    word handle = net_handle_of_value(reg.current_space);
    if (!handle) handle = net_find_type_again(temp_entry{pock_share(reg.current_space)});
    if (handle) {
        if (net_declares_field(pock_object_handle_of(reg.current_space), text))
            return false; // .NET would ask for it here
        // Code that runs in an instance asks as an heir of the .NET class; all others ask as users
        // of the object.
        const bool from_within = ns_has_flag(reg.current_space, space_flag::is_instance) && reg.previous_space;
        if (from_within ? net_resolve_member_for_heir(name, handle) : net_resolve_member(name, handle)) return true;
        if (net_place_of(reg.current_space)) return false; // a type has no names but its members'
    }
    const net_place* const within = net_place_of(reg.current_space);
    const std::vector<net_using> entries = using_entries();
    // Past this point within can only be a namespace, as types have returned above. There ⎕USING
    // may be empty, since the single candidate is the name of the namespace with the text after
    // it: File in System.IO is System.IO.File.
    if (entries.empty() && !within) return false;
    return net_resolve_with_using(
        name, within ? std::vector{within->name + u"." + text} : net_candidates(entries, text), entries);
}

std::u16string net_missing_assembly() {
    for (const std::u16string& assembly : assemblies_of(using_entries())) {
        net_message request, answer;
        // Asked inside the loop, so that the bridge is not loaded when no entry names an assembly.
        // An empty result means that none is missing, or that the bridge does not run.
        if (!net_load_bridge_library()) return {};
        net_call(clr_operation::load_assembly, request.text(assembly), answer);
        if (!answer.next_flag()) return assembly;
    }
    return {};
}

std::vector<std::u16string> net_completion_names(std::u16string_view beginning) {
    const net_place* const within = net_place_of(reg.current_space);
    const std::vector<net_using> entries = using_entries();
    const bool is_object = net_handle_of_value(reg.current_space) != 0; // whose members others know
    // The bridge is asked for last, after the cases that need no answer from .NET. Outside a
    // namespace an empty beginning gives no names; inside one it is allowed.
    if (is_object || (!within && (entries.empty() || beginning.empty())) || !net_load_bridge_library()) return {};
    std::vector<std::u16string> places;
    if (within)
        places.push_back(within->name);
    else
        for (const net_using& entry : entries) places.push_back(entry.place);
    net_message request, answer;
    request.texts(places).texts(assemblies_of(entries)).text(beginning);
    net_call(clr_operation::complete_name, request, answer);
    return answer.next_texts();
}

} // namespace zalvor
