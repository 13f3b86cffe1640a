/*
 * Ties functions and spaces to the text they were fixed from, and that text to its file. An item
 * leads to a source_reference, which names a script_record and a range of lines; the script's
 * source may in turn be a file_link. The listings walk the heap for such links or linked items and
 * describe each, while unlinking cuts the chain. Blocks can move when something is allocated, so
 * pointers are fetched anew through small lambdas, and slots or lists hold what must outlive an
 * allocation.
 */
#include "data/source/source_links.h"

#include "classes/oo_core.h"
#include "core/functions/function.h"
#include "core/functions/function_links.h"
#include "data/source/script_source.h"
#include "data/source/source_kind.h"
#include "data/text/textfile.h"
#include "memory/compact.h"
#include "memory/tables/pool.h"
#include "memory/values/pockutil.h"
#include "platform/folders.h"
#include "platform/paths.h"
#include "platform/process.h"
#include "runtime/files/file_names.h"
#include "spaces/stack.h"

#include <cstdio>
#include <unordered_set>

namespace zalvor {

namespace {

// A code count of 1 means that no one but this list holds the function, so its link goes, as does
// one without code or source. After a removal `at` stays where it is, because the next link has
// moved up into that place.
void forget_lost_functions() {
    for (held* at = &reg.function_links; *at;) {
        const auto link = at->as<function_link>();
        if (link->code && link->code->count > 1 && link->source)
            at = &link->link;
        else
            pock_install(*at, link->link);
    }
}

// Answers the address of the word, not its value, so that ibeam_unlink_item can release the
// reference in place. A word that exists may still be empty.
held* source_word(held item) { // null: it has none
    if (ns_is_space(item)) return ns_deref_space(item)->class_info ? &oo_info(ns_deref_space(item))->source : nullptr;
    function_link* const link = tfn_link_of(tfn_code(item));
    return link ? &link->source : nullptr;
}

// `written` counts milliseconds and the clock wants ticks, 10'000 to each: 1500 becomes 15'000'000
// ticks, and the seventh item is 1500 % 1000 = 500. No link gives seven zeros.
held time_stamp(const file_link* link) {
    constexpr std::int64_t ticks_in_millisecond = 10'000;
    std::array<std::int32_t, 7> parts{};
    if (link) {
        const local_time t = os_local_time(link->written * ticks_in_millisecond);
        parts = {t.year, t.month, t.day, t.hour, t.minute, t.second, std::int32_t(link->written % 1000)};
    }
    return pock_from_vector(element_type::int32, parts.data(), parts.size());
}

// Of a space, or of the function under a name.
held src_linked_item_info(const slot& item) {
    const bool is_name = item && item->kind() == pocket_class::name;
    const auto entry = [&] { return item.value.as<symtab_entry>(); };
    const temp_entry value{pock_share(is_name ? entry()->value : item.value)};
    const temp_entry held_link{pock_share(src_link_of(value.value))};
    const auto link = [&] { return held_link.value.as<file_link>(); };
    held_list items;
    const auto source = link() ? src_reference_of(value.value) : nullptr;
    // Copied as numbers now: `source` is a bare pointer, and the pushes below allocate.
    const word first_line = source ? source->first_line : 0, line_count = source ? source->line_count : 0;
    if (!link()) {
        items.push(pock_empty_text());
        items.push(pock_empty_numeric());
        items.push(pock_bool_zero());
    } else if (ns_is_space(value.value)) {
        items.push_shared(ns_deref_space(value.value));
        items.push_shared(ns_deref_space(ns_deref_space(value.value)->parent));
        items.push(pock_from_int(int(name_class::space)));
    } else {
        items.push(pock_from_wstr(std::u16string(entry()->text())));
        items.push_shared(ns_owner_space(entry()));
        items.push(pock_from_int(int(entry()->classified())));
    }
    items.push(link() ? pock_share(link()->name) : pock_empty_text());
    items.push(pock_from_u64(first_line));
    items.push(pock_from_u64(line_count));
    items.push(src_checksum_text(link()));
    items.push(time_stamp(link()));
    return items.finish();
}

held src_file_link_info(const slot& held_link) {
    const auto link = [&] { return held_link.value.as<file_link>(); };
    held_list items;
    items.push(link() ? pock_share(link()->name) : pock_empty_text());
    items.push(link() ? pock_share(link()->encoding) : pock_empty_text());
    items.push(src_checksum_text(link()));
    items.push(src_line_ending(link()));
    items.push(pock_bool_zero()); // always 0, but 5176⌶ answers five items for each file
    return items.finish();
}

// The living blocks that pass the test, described; the latest in the heap first.
template <class Test> action list_blocks(Test passes, held (*describe)(const slot&)) {
    // Both go before the gathering, so that lost functions and unreachable spaces are not listed.
    forget_lost_functions();
    ws_sweep_unreachable();
    held_list found, descriptions;
    ws_gather_blocks(found, passes);
    while (!found.empty()) descriptions.push(describe(temp_entry{found.pop()}));
    reg.result.set(descriptions.finish());
    if (reg.result->item_count() != 0) return action::act_none;
    // An empty result still has a first item as its prototype, here the description of nothing,
    // which shows the shape of a row. The swap leaves the former prototype to the temp_entry.
    temp_entry prototype{describe({})};
    std::swap(*reg.result->items(), prototype.value);
    return action::act_none;
}

// Functions are found through their names, since the description needs one. Pool nodes, members
// and included names are passed over.
const file_link* link_of_block(const pocket* block) {
    if (block->whole_type() == space_record::type_word) return src_link_of(block);
    if (block->kind() != pocket_class::name || pool_is_node(block) || block->type & entry_mark::member) return nullptr;
    const auto entry = static_cast<const symtab_entry*>(block);
    return tfn_code(entry->value) && !(block->type & entry_mark::included) ? src_link_of(entry->value) : nullptr;
}

// What has come from the file's text with a space, and stands in it, keeps that text without the file.
void unlink_space(const slot& space) {
    const auto own = [&] { return src_reference_of(space.value); };
    const temp_entry linked{pock_share(own()->script)};
    script_lines lines = src_fixed_lines(linked);
    if (lines.empty()) lines = src_script_lines(linked); // an older workspace lacks them, and the file may have shrunk
    const word first = own()->first_line, count = own()->line_count, behind = count ? first + count : lines.size();
    const word end = std::min<word>(behind, lines.size());
    const temp_entry script{src_new_script({lines.begin() + std::min(first, end), lines.begin() + end}, {})};
    held_list parts;
    ws_gather_blocks(parts, [&](const pocket* block) {
        if (block->whole_type() != source_reference::type_word) return false;
        const auto part = static_cast<const source_reference*>(block);
        return part->script == linked.value && part->first_line >= first && part->first_line < behind;
    });
    for (word i = 0; i < parts.size(); ++i) {
        const auto part = parts[i].as<source_reference>();
        part->first_line -= first;
        pock_install(part->script, script.value);
    }
}

held item_argument() { // a space, or a name; not counted
    if (ns_is_space(reg.right.value)) return reg.right.value;
    if (!reg.right->is_character()) err_signal(err::domain);
    return ns_lookup_dotted(pock_to_u16(reg.right.get()));
}

} // namespace

held src_new_link(std::u32string_view name, const text_facts& facts) {
    temp_entry name_text{pock_from_u32str(name)}, encoding{tf_encoding_name(facts.encoding)};
    // Both texts are made before the record, so nothing is allocated between making it and filling
    // it through a bare pointer.
    const auto made = oo_new_record<file_link>();
    made->name = name_text.give();
    made->encoding = encoding.give();
    made->line_ending = word(facts.first_ending);
    made->checksum = facts.checksum;
    made->written = facts.written;
    return made;
}

script_lines src_read_file(std::u32string_view name, slot& link) {
    temp_entry content;
    // The link is set once the reading has succeeded; an error leaves the slot as it was.
    link.set(src_new_link(name, tf_read_text(name, text_content::lines, {}, content)));
    return src_lines_of(content.get());
}

std::u32string src_prefix_link_dir(const slot& link, std::u32string_view name) {
    if (!link || name.starts_with(U'/') || name.starts_with(U'\\')) return std::u32string(name);
    const std::u32string own = pock_to_u32(link.value.as<file_link>()->name.get());
    // For a link to src/a.aplc, b.aplf becomes src/b.aplf. A link without a folder finds npos, and
    // npos + 1 is 0, so the prefix is empty.
    return own.substr(0, own.find_last_of(U"/\\") + 1).append(name);
}

std::string src_full_path(std::u32string_view name) {
    const std::string path = nf_system_path(name);
    return os_full_path(path).value_or(path);
}

void src_gather_file_links(held_list& found) {
    ws_gather_blocks(found, [](const pocket* block) { return block->whole_type() == file_link::type_word; });
}

void src_find_files_beside(const std::string& workspace, const held_list& here_before) {
    const std::string folder = os_folder_of(os_full_path(workspace).value_or(workspace));
    // Relative names mean the right files already when the workspace lies in the current folder.
    if (folder == os_current_folder().value_or("") + '/') return;
    held_list links;
    src_gather_file_links(links);
    std::unordered_set<const pocket*> known; // all have their places until the next allocation
    for (word i = 0; i < here_before.size(); ++i) known.insert(here_before[i].get());
    // Places in the list, not pointers: the new names made below can move the links.
    std::vector<word> arrived;
    for (word i = 0; i < links.size(); ++i)
        if (!known.contains(links[i].get())) arrived.push_back(i);
    for (const word i : arrived) {
        const auto link = [&] { return links[i].as<file_link>(); };
        const std::u32string name = pock_to_u32(link()->name.get());
        if (name.starts_with(U'/') || name.starts_with(U'\\')) continue;
        const auto here = tf_file_checksum(name);
        // A file here with the same checksum keeps the link relative. Otherwise it is enough that
        // a file of that name exists beside the workspace; its checksum may differ from the
        // link's.
        if (here && here->is_same(link()->checksum)) continue;
        const std::u32string there = nf_apl_name(folder) + name;
        if (!tf_file_checksum(there)) continue;
        const bool has_room = !err_guard([&] {
            temp_entry full{pock_from_u32str(there)};
            std::swap(link()->name, full.value);
        });
        // Without room for the new name the search ends quietly: links changed so far keep their
        // whole paths, the rest stay relative.
        if (!has_room) return;
    }
}

// Clears out lost links before adding one. The script is shared, not copied, which lets
// unlink_space find all parts of a text by comparing scripts.
void src_attach_source_reference(const slot& function, const slot& script, word first_line, word line_count) {
    forget_lost_functions();
    temp_entry source{oo_new_record<source_reference>()};
    const auto reference = source.value.as<source_reference>();
    reference->script = pock_share(script.value);
    reference->first_line = first_line;
    reference->line_count = line_count;
    tfn_add_link(temp_entry{pock_share(tfn_code(function.value))}, source);
}

const source_reference* src_reference_of(held item) {
    const held* const source = source_word(item);
    return source ? source->as<source_reference>() : nullptr;
}

held src_checksum_text(const file_link* link) {
    char digits[9] = "        ";
    // Padded to eight digits, as wide as the blanks: 0x1a2b gives 00001a2b.
    if (link) std::snprintf(digits, sizeof digits, "%08x", link->checksum.shown);
    return pock_from_bytes(digits);
}

held src_line_ending(const file_link* link) {
    return link ? tf_line_ending_vector(line_ending(link->line_ending)) : pock_empty_numeric();
}

const file_link* src_link_of(held item) {
    const source_reference* const source = src_reference_of(item);
    if (!source) return nullptr;
    const held kept = source->script.as<script_record>()->source;
    // The source need not be a file_link, so its type is tested before the cast.
    return kept->whole_type() == file_link::type_word ? kept.as<file_link>() : nullptr;
}

// Whole paths are compared, so a relative link matches a whole name for the same file. Relative
// names are resolved against the current folder at the time of the call.
action ibeam_list_items_of_file() {
    const std::string path = src_full_path(tf_file_name(reg.right.value));
    return list_blocks(
        [&](const pocket* block) {
            const file_link* const link = link_of_block(block);
            return link && src_full_path(pock_to_u32(link->name.get())) == path;
        },
        src_linked_item_info);
}

// One row for each link record, not for each file: src_read_file makes a new link at every
// reading.
action ibeam_list_file_links() {
    return list_blocks([](const pocket* block) { return block->whole_type() == file_link::type_word; },
                       src_file_link_info);
}

action ibeam_list_linked_items() { return list_blocks(link_of_block, src_linked_item_info); }

// Answers whether the item was linked, so `linked` is read before the chain is cut. A space first
// needs its text copied, as its parts refer to the same script.
action ibeam_unlink_item() {
    temp_entry item{pock_share(item_argument())};
    if (item && item->kind() == pocket_class::name) item.share(item.value.as<symtab_entry>()->value);
    const bool linked = src_link_of(item.value);
    if (linked && ns_is_space(item.value))
        unlink_space(item);
    else if (linked)
        pock_release(*source_word(item.value)); // a function has its own lines
    return give(pock_bool(linked));
}

action ibeam_link_info() { return give(src_linked_item_info(temp_entry{pock_share(item_argument())})); }

} // namespace zalvor
