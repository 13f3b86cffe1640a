/*
 * Finds out why a name in the namespace of an OLEServer can or can't be exported, and prints the
 * answer to the Status window. ole_report_members first walks the defined names of that namespace,
 * keeps the functions and variables that the export lists include and prints what ole_refusal_of
 * says of each. It then goes through the lists for names without a value, and ends with the
 * events. The DISPIDs come from the same description that served_members gives when the type
 * library is written. Each walk switches the current namespace under a space_guard, so the
 * caller's is back afterwards.
 */
#include "com/server/export_refusals.h"

#include "com/server/served_types.h"
#include "core/doors/external.h"
#include "core/errors/status_output.h"
#include "memory/values/fsup.h"
#include "memory/values/heldlist.h"
#include "memory/values/pockutil.h"
#include "spaces/levels.h"
#include "spaces/stack.h"

namespace zalvor {

namespace {

// In the order of export_refusal.
constexpr std::u16string_view reasons[] = {u"",
                                           u"dyadic functions cannot be exported",
                                           u"external functions cannot be exported",
                                           u"derived functions cannot be exported",
                                           u"dfns cannot be exported",
                                           u"external variables cannot be exported",
                                           u"shared variables cannot be exported",
                                           u"Object does not exist",
                                           u"Unknown Error",
                                           u"Name too long"};

// The tests go from the known kinds to the rest: what is neither a tfn nor a dfn nor external is
// taken to be derived, so a new kind of function needs its own test before the last line.
export_refusal refusal_of_function(held value) {
    if (is_tfn(value)) {
        const std::uint32_t flags = value.as<function_object>()->header_flags();
        // A function whose left argument is optional has both bits set and passes; with
        // header::left alone it is refused as dyadic.
        const bool needs_left = flags & header::left && !(flags & header::left_optional);
        return needs_left ? export_refusal::dyadic : export_refusal::none;
    }
    if (is_dfn(value)) return export_refusal::dfn;
    return exec_external_function(value) ? export_refusal::external_function : export_refusal::derived;
}

// The refusal is also the index into reasons: dfn is 4 and picks "dfns cannot be exported". The
// empty text at 0 is never printed, as none takes the other branch.
void ole_report_member(std::u16string_view kind, const std::u16string& name, export_refusal why, std::int32_t id) {
    const std::u16string subject = std::u16string(kind) + u" " + name;
    if (why == export_refusal::none)
        ide_status_printf<status_category::information>(u"Exported %ls (DISPID: %i).", subject, id);
    else
        ide_status_printf<status_category::warning>(u"Can't export %ls (DISPID: %i) (%ls).", subject, id,
                                                    std::u16string(reasons[unsigned(why)]));
}

void report_missing(object_number server, export_kind kind, std::u16string_view text) {
    const temp_entry list{export_list_value(server, kind)};
    // A list that is just 1 or 0 names nothing, so nothing can be missing from it.
    if (!list->is_nested()) return;
    const space_guard back;
    ns_switch_to_space(gui_object_space(server));
    for (word i = 0; i < list->item_count(); ++i) {
        const std::u16string name = pock_to_u16(list->items()[i].get());
        // The lookup must not add an entry, or reporting a missing name would create it in the
        // server's namespace. Missing names have no DISPID and show -1.
        const symtab_entry* const entry = sym_lookup(name, insert::no);
        if (!entry || entry->classified() == name_class::undefined)
            ole_report_member(text, name, export_refusal::missing, -1);
    }
}

} // namespace

// Length is tested first, so a name that is too long is refused as such whatever it stands for; a
// size of 128 still passes, 129 doesn't. A variable whose value is a cell is refused as shared or
// external, by the subtype of the cell.
export_refusal ole_refusal_of(const symtab_entry* entry) {
    if (entry->text().size() > longest_exported_name) return export_refusal::long_name;
    if (entry->classified() == name_class::function) return refusal_of_function(entry->value);
    if (entry->classified() != name_class::variable) return export_refusal::unknown;
    if (!exec_is_cell(entry->value)) return export_refusal::none;
    const bool is_shared = entry->value->subtype() == indirect::shared_variable;
    return is_shared ? export_refusal::shared_variable : export_refusal::external_variable;
}

void ole_report_members(object_number server) {
    const temp_entry space{pock_share(gui_object_space(server))};
    tlib_library described;
    // It reads described when it is called, not here, so it may only be used once described has
    // been filled below. A name without a member in the interface gives -1.
    const auto id_of = [&](const std::u16string& name) {
        const tlib_found found = tlib_lookup_member(described.interfaces.front(), name);
        return found ? found.any()->id : -1;
    };
    {
        // The guard ends with this block, before report_missing does its own switching.
        const space_guard back;
        ns_switch_to_space(space.value);
        described = served_members(server).describe({});
        held_list entries;
        sym_list_defined(reg.current_table, entries);
        for (word i = 0; i < entries.size(); ++i) {
            const auto entry = entries[i].as<symtab_entry>();
            const bool is_function = entry->classified() == name_class::function;
            if (!is_function && entry->classified() != name_class::variable) continue;
            const export_kind kind = is_function ? export_kind::function : export_kind::variable;
            const std::u16string name(entry->text());
            // Names that nobody asked to export are passed over silently; a refusal is only worth
            // a line for a name that the list includes.
            if (!export_includes(server, kind, name)) continue;
            ole_report_member(is_function ? u"function" : u"variable", name, ole_refusal_of(entry), id_of(name));
        }
    }
    // The walk above skips entries that are neither function nor variable, so names that are
    // listed but undefined turn up only here.
    report_missing(server, export_kind::function, u"function");
    report_missing(server, export_kind::variable, u"variable");
    for (const tlib_member& event : described.events.front().methods)
        ole_report_member(u"event", event.name, export_refusal::none, event.id);
}

} // namespace zalvor
