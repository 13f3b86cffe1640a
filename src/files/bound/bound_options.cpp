/*
 * Keeps the choices of the latest build as one nested vector in reg.bound_program and converts
 * between that record and a bound_options. Reading trusts neither the shape nor the types:
 * bind_latest_options first checks the whole, then the helpers check each item and put empty text,
 * 0 or no rows for what does not suit. bind_options_get falls back to defaults and the name of the
 * workspace when there is no usable record. Writing makes a complete new record before it replaces
 * the former one.
 */
#include "files/bound/bound_options.h"

#include "memory/values/items.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "runtime/settings/evext.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <iterator>

namespace zalvor {

namespace {

// bind_kind_from_name casts the position found here to a bound_kind, so the names must keep step
// with the enumerators: "Library" is at 2, which is bound_kind::library.
constexpr std::u16string_view kind_names[] = { // in the order of their codes
    u"ActiveXControl", u"InProcessServer", u"Library", u"NativeExe", u"OutOfProcessServer", u"StandaloneNativeExe"};

constexpr std::pair<std::u32string_view, std::u32string_view> usual_version[] = {
    {U"Comments", U"Your comments here"},
    {U"CompanyName", U"Your Company Name"},
    {U"FileDescription", U"Your File Description"},
    {U"FileVersion", U"1.0.0.0"},
    {U"ProductVersion", U"1.0.0.0"},
    {U"ProductName", U""},
    {U"InternalName", U"Your Internal Filename"},
    {U"LegalCopyright", U"Copyright (C) 2011"},
    {U"LegalTrademarks", U"Your Legal Trademarks"},
    {U"PrivateBuild", U""},
    {U"SpecialBuild", U""},
};

constexpr std::pair<std::u32string_view, std::u32string_view> usual_version_of_assembly[] = {
    {U"AssemblyCompanyAttribute", U"Your Company Name"},
    {U"AssemblyCopyrightAttribute", U"Copyright (C) 2011"},
    {U"AssemblyDescriptionAttribute", U"Provides a text description for an assembly."},
    {U"AssemblyFileVersionAttribute", U"1.0.0.0"},
    {U"AssemblyProductAttribute", U"Your Product Name"},
    {U"AssemblyTitleAttribute", U"Your Assembly Title"},
    {U"AssemblyTrademarkAttribute", U"Your Legal Trademarks"},
    {U"AssemblyVersionAttribute", U"1.0.0.0"},
};

// The order is that of the items which bind_keep_options strands. record_items comes last and so
// is their number, 7; a record with any other count is not read, so one more item here makes
// records saved before it unreadable.
enum record_item : word { target, kind, flags, command_line, icon, version, key_file, record_items };

// The record comes with a workspace, and its file may be anybody's.
bool is_nested(held value, unsigned rank) {
    // The tests run from left to right, and the first must come first: only a pocket can be asked
    // about its array.
    return value.is_pocket() && value->is_array() && value->is_nested() && value->rank() == rank;
}

// Whatever is not a character array becomes empty text. The index is not checked, so the caller
// must know that the item exists.
std::u32string text_at(held nested, word i) {
    const held item = nested->items()[i];
    const bool is_text = item.is_pocket() && item->is_array() && item->is_character();
    return is_text ? pock_to_u32(item.get()) : std::u32string();
}

// The substitute 0 matters for the kind: it is activex_control, which bind_can_build refuses, so a
// record without a number there is dropped as a whole.
std::int32_t number_at(held nested, word i) {
    const held item = nested->items()[i];
    return item.is_pocket() && item->is_array() && item->is_numeric() ? pock_item_int(item.get(), 0, 0) : 0;
}

std::vector<version_row> version_at(held nested, word i) {
    const held matrix = nested->items()[i];
    std::vector<version_row> rows;
    if (!is_nested(matrix, 2) || matrix->shape()[1] != 2) return rows;
    // Items lie row by row, name before value: the second row is at 2 and 3. The check for two
    // columns makes the number of items even, so next + 1 exists.
    for (word next = 0; next < matrix->item_count(); next += 2)
        rows.push_back({text_at(matrix, next), text_at(matrix, next + 1)});
    return rows;
}

std::u32string without_workspace_extension(std::u32string name) {
    // The first extension that matches is cut, and only one. A name that consists of nothing but
    // the extension stays whole, since the target would otherwise be empty.
    for (const std::u32string& extension : sysfn_ws_extensions())
        if (!extension.empty() && name.size() > extension.size() && name.ends_with(extension))
            return name.substr(0, name.size() - extension.size());
    return name;
}

// The counterpart of version_at: one row for each entry, name in the first column and value in the
// second.
held matrix_of(const std::vector<version_row>& rows) {
    const word shape[] = {rows.size(), 2};
    temp_entry matrix;
    pock_new_shaped(matrix, element_type::nested, std::size(shape), shape);
    // A nested array without rows still has one item as its prototype, which the loop below would
    // leave unset.
    if (rows.empty()) *matrix->items() = pock_empty_text();
    word next = 0;
    for (const version_row& row : rows)
        for (const std::u32string* text : {&row.name, &row.value}) {
            const held made = pock_from_u32str(*text);
            matrix->items()[next++] = made;
        }
    return matrix.give();
}

} // namespace

std::optional<bound_kind> bind_kind_from_name(std::u32string_view name) {
    const std::u16string wanted = utf16_from_utf32(name);
    const auto found = std::ranges::find_if(kind_names, [&](auto known) { return rt_wcsicmp(known, wanted) == 0; });
    if (found == std::end(kind_names)) return {};
    return bound_kind(found - kind_names);
}

// The codes 1 to 5 pass. Besides activex_control, which is 0, this refuses numbers that are no
// enumerator at all, such as -1 or 6, since a cast from the record lets them through.
bool bind_can_build(bound_kind kind) { // it may come from a file
    return kind > bound_kind::activex_control && kind <= bound_kind::standalone_exe;
}

bool bind_serves_objects(bound_kind kind) {
    return kind == bound_kind::in_process_server || kind == bound_kind::out_of_process_server;
}

std::vector<version_row> bind_usual_version(bound_kind kind) {
    using row = std::pair<std::u32string_view, std::u32string_view>;
    std::vector<version_row> rows;
    // The tables differ in length and so in type; as spans they can be the two results of one
    // choice. Rows with an empty value are copied too, so their names are there to be filled in.
    for (const auto& [name, value] : kind == bound_kind::library ? std::span<const row>(usual_version_of_assembly)
                                                                 : std::span<const row>(usual_version))
        rows.push_back({std::u32string(name), std::u32string(value)});
    return rows;
}

std::optional<bound_options> bind_latest_options() {
    const held kept = reg.bound_program;
    // This must precede the helpers, which index the items without asking how many there are.
    if (!is_nested(kept, 1) || kept->item_count() != record_items) return {};
    // The record holds the bare number of the kind, so renumbering bound_kind would change the
    // meaning of workspaces already saved.
    const auto kept_kind = bound_kind(number_at(kept, kind));
    if (!bind_can_build(kept_kind)) return {};
    return bound_options{.target = text_at(kept, target),
                         .kind = kept_kind,
                         .flags = std::uint32_t(number_at(kept, flags)),
                         .command_line = text_at(kept, command_line),
                         .icon = text_at(kept, icon),
                         .version = version_at(kept, version),
                         .key_file = text_at(kept, key_file)};
}

bound_options bind_options_get() {
    if (const auto latest = bind_latest_options()) return *latest;
    const std::u32string name = sysfn_wsid_text();
    // A clear workspace has no name to offer, so the target stays empty. The other members take
    // their defaults from bound_options: a native_exe with the runtime flag and the usual version.
    return {.target = name == clear_workspace_name ? U"" : without_workspace_extension(name)};
}

void bind_keep_options(const bound_options& options) {
    // The items must follow the order of record_item. If making one of them fails, the former
    // record is still in place, because the swap comes last.
    temp_entry record{pock_strand(
        [&] { return pock_from_u32str(options.target); }, [&] { return pock_from_int(std::int32_t(options.kind)); },
        [&] { return pock_from_int(std::int32_t(options.flags)); },
        [&] { return pock_from_u32str(options.command_line); }, [&] { return pock_from_u32str(options.icon); },
        [&] { return matrix_of(options.version); }, [&] { return pock_from_u32str(options.key_file); })};
    std::swap(reg.bound_program, record.value);
}

void bind_release() { pock_release(reg.bound_program); }

} // namespace zalvor
