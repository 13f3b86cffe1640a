#include "files/workspace/image/stored_format.h"

#include "core/doors/triggers.h"
#include "memory/tables/pool.h"
#include "spaces/records/class_records.h"

#include <algorithm>
#include <iterator>

namespace zalvor {

namespace {

bool watches_variable(const pocket* p) {
    if (p->kind() != pocket_class::name || pool_is_node(p)) return false;
    const auto name = static_cast<const symtab_entry*>(p);
    return name->value && trig_is_watch(name->text());
}

// The script of a namespace that was copied out of a larger script: it refers to its lines there.
bool is_script_of_copy(const pocket* p) {
    if (p->whole_type() != script_record::type_word) return false;
    const held source = static_cast<const script_record*>(p)->source;
    return source && source->whole_type() == source_reference::type_word;
}

constexpr struct {
    std::uint16_t format; // the first that knows it
    bool (*is_it)(const pocket*);
} later_things[] = {
    {0x1222, watches_variable},
    {0x1222, is_script_of_copy},
};
static_assert(std::rbegin(later_things)->format == newest_format);

} // namespace

std::uint16_t wsfile_format_needed(const std::vector<const pocket*>& stored) {
    std::uint16_t needed = workspace_format;
    for (const auto& [format, is_it] : later_things)
        if (format > needed && std::ranges::any_of(stored, is_it)) needed = format;
    return needed;
}

} // namespace zalvor
