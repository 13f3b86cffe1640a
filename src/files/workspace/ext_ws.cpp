/*
 * Maps workspace files at fixed addresses and brings their names into the root space, where values
 * can go on lying in the mapped file. The list of mapped files is the state shared by loading,
 * unloading, the queries and the clearing event. Loading reads its arguments, drops the names of
 * the earlier files, copies in what is still referred to, unmaps, and then maps and checks the new
 * files in turn. Saving works the other way round: it plans an image from the roots, possibly with
 * names hidden, and writes it for the address of the chosen slot.
 */
#include "files/workspace/ext_ws.h"

#include "classes/oo_instance.h"
#include "codes/messages/general_messages.h"
#include "codes/messages/workspace_messages.h"
#include "core/quadsym.h"
#include "data/serial/vetting.h"
#include "files/workspace/image/image_check.h"
#include "files/workspace/image/image_file.h"
#include "files/workspace/image/stored_format.h"
#include "files/workspace/obstacles.h"
#include "files/workspace/wsmove.h"
#include "memory/compact.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "platform/memory/mapping.h"
#include "platform/memory/memory.h"
#include "runtime/files/file_names.h"
#include "runtime/settings/settings.h"
#include "runtime/text/name_text.h"
#include "runtime/text/text.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <set>

namespace zalvor {

namespace {

// Slots count from 1: a file for address 0 is refused in usable_header, and xws_save takes 1 to 8.
constexpr std::int32_t slot_count = 8;
// Slot 3 begins at 3 << 40, so neighbouring slots lie 1 TiB apart.
constexpr unsigned slot_shift = 40; // a file is written for the address of its slot, and needs no change to lie there

struct external_workspace {
    std::int32_t slot;
    std::u32string name;
    heap_image image;
};
// In the order of loading. An element owns its mapping, so removing it unmaps the file and leaves
// any pointer into it dangling.
std::vector<external_workspace> loaded;

// Registers the test during static initialisation. The comma expression merely gives the constant
// a value.
[[maybe_unused]] const bool stands_in_the_way =
    (ws_set_obstacle_test(ws_obstacle::external_workspace, [] { return !loaded.empty(); }), true);

bool is_external(held value) {
    return std::ranges::any_of(loaded, [value](const external_workspace& w) { return w.image.contains(value); });
}

// The extension is added before the length is tested, so the limit applies to the name as it will
// be used.
std::u32string xws_file_arg(held item) {
    if (!item->is_array() || item->rank() != 1) err_signal(err::rank, why::filename_should_be_vector);
    if (!item->is_character()) err_signal(err::domain, why::filename_should_be_vector);
    std::u32string name = pock_to_u32(item.get());
    name += text_extension_to_add(name, U".zwx");
    if (name.size() > file_name_limit) err_signal(err::length, why::file_name_is_too_long);
    return name;
}

// Unloading.

bool is_made_of_external(held value) {
    // A function can be a pocket of the workspace while its code still lies in a file, so the code
    // is looked at as well.
    if (is_external(value)) return true;
    if (is_tfn(value)) return is_external(value.as<function_object>()->code);
    return is_dfn(value) && is_external(value.as<dfn_frame>()->code);
}

// True for a code cell if it has pocket parts and all of them come from external files. Two
// external parts give true; one external and one of the workspace's own give false, and so does a
// cell without any pocket, for which some stays false. Immediates don't count either way.
bool is_derived_from_external(held value) {
    if (value->kind() != pocket_class::code_cell) return false;
    bool some = false, all = true;
    each_pointer(value.get(), [&](held part) {
        if (part.is_pocket()) is_made_of_external(part) ? some = true : all = false;
    });
    return some && all;
}

// Works in two passes: the entries are collected first and expunged afterwards, so that the symbol
// table doesn't change under the walk.
void xws_drop_external_names() {
    held_list names;
    const space_guard guard;
    ns_switch_to_space(reg.root_space);
    for (symtab_entry* e = sym_next_entry(nullptr); e; e = sym_next_entry(e))
        if (e->value.is_pocket() && (is_made_of_external(e->value) || is_derived_from_external(e->value))) {
            names.push_shared(e);
            // The walk goes on from the list's pointer, which holds good even if the push has
            // moved the entry.
            e = names.back().as<symtab_entry>();
        }
    for (word i = 0; i < names.size(); ++i) sysfn_expunge_symbol(names[i].as<symtab_entry>());
}

// Calls f with a reference to the pointer itself, so that f may replace it. The roots come first,
// then the blocks in use, which are those with a negative length. A pocket referred to from
// several places is met once for each of them.
template <class F> void each_external_pointer(F f) {
    auto visit = [&f](held& pointer) {
        if (pointer.is_pocket() && !ws_in_heap(pointer.get()) && is_external(pointer)) f(pointer);
    };
    visit_with(visit, [](slot_visitor v) { ws_walk_roots(v, &reg, false); });
    for (pocket* b = ws_heap.start; b != ws_heap.top; b = ws_after(b, b->block_words()))
        if (b->length < 0) each_pointer(b, visit);
}

// What the workspace still refers to is copied in; a full workspace leaves everything loaded.
void xws_unload_all() {
    // Three passes: find the external pockets, copy them, redirect the pointers. Nothing is
    // redirected until the last copy exists, so a failure while copying leaves the old pointers
    // and their mappings as they were.
    if (loaded.empty()) return;
    ws_compact();
    // From the address of an external pocket to the index of its copy. Those addresses are stable
    // keys, as pockets in an image don't move. An index, unlike an address, stays right if a copy
    // moves while later ones are made.
    std::unordered_map<const pocket*, word> places;
    // A pocket met again is not entered twice, so ten references to one array still share a single
    // copy afterwards.
    each_external_pointer([&places](held pointer) { places.try_emplace(pointer.get()); });
    held_list copies;
    for (auto& [p, place] : places) {
        temp_entry copy{pock_share(p)};
        pock_unshare(copy);
        place = copies.size();
        copies.push(copy);
    }
    // The companion points into the code pocket and is no pocket pointer itself, so it is shifted
    // by the distance from the original to the copy: 64 bytes into the one becomes 64 bytes into
    // the other. This must come before the next walk, which can overwrite the old address in
    // reg.code.
    if (is_external(reg.code.value) && reg.code.companion)
        reg.code.companion += copies[places.at(reg.code.get())].bits - reg.code.value.bits;
    each_external_pointer([&](held& pointer) { pointer = pock_share(copies[places.at(pointer.get())]); });
    // Unmaps the files, so it has to wait until the pointers have been redirected.
    loaded.clear();
}

// Loading.

using class_set = unsigned;

// Bit n stands for name class n: 3 and 4 give 8 | 16 = 24, and repetitions change nothing. No left
// argument selects all four classes, but an array without items gives 0, with which a file is
// loaded and none of its names is defined.
class_set xws_class_mask() {
    using enum name_class;
    const auto bit = [](name_class c) { return 1u << unsigned(c); };
    if (reg.left.empty()) return bit(variable) | bit(function) | bit(op) | bit(space);
    pock_require_array(reg.left);
    if (reg.left->rank() > 1) err_signal(err::rank);
    class_set classes = 0;
    for (const std::int64_t c : pock_ints(reg.left)) {
        if (c < std::int64_t(variable) || c > std::int64_t(space)) err_signal(err::domain);
        classes |= bit(name_class(c));
    }
    return classes;
}

// Compares the header with one that this build would write for an external workspace; the bytes
// before writer_mark must be equal. The steps depend on their order: the length and the format are
// tested before decoding, and the comparison needs the decoded header.
ws_file_header usable_header(int file) {
    constexpr auto unusable = why::external_workspace_unusable;
    constexpr std::uint16_t oldest_format = 0x0F02;
    ws_file_header ours{.kind = file_kind_byte::external}, header;
    if (os_read_at(file, &header, sizeof header, 0) != sizeof header || header.format() < oldest_format ||
        !ws_decode_header(header, true))
        err_signal(err::length, unusable);
    // A format newer than our own but still known is accepted by putting its number into the
    // expected header, so that the comparison below doesn't fail on it.
    if (header.format() > workspace_format && header.format() <= newest_format) ours.set_format(header.format());
    if (std::memcmp(&header, &ours, offsetof(ws_file_header, writer_mark)) != 0 ||
        header.architecture != ours.architecture || header.layouts != ours.layouts)
        err_signal(err::nonce, unusable);
    // The caller subtracts the offset from start. Equality would give address 0, which is no slot,
    // and a smaller start would wrap round.
    if (header.start <= external_heap_offset || header.bytes == 0)
        err_signal(err::index, why::external_workspace_at_unsuitable_address);
    return header;
}

// The slot that the file is for must be free, or with `shared` hold the same workspace.
external_workspace xws_map_file(const std::u32string& name, bool shared) {
    const open_file file(os_open(nf_system_path(name), open_for::reading));
    const auto status = file ? os_status(file) : std::nullopt;
    if (!status) err_signal(err::domain, why::vector_of_file_names_expected);
    const ws_file_header header = usable_header(file);
    // With start at (3 << 40) + external_heap_offset, address is 3 << 40 and slot is 3.
    const word address = header.start - external_heap_offset, slot = address >> slot_shift;
    const auto earlier = std::ranges::find(loaded, slot, [](const external_workspace& w) { return word(w.slot); });
    if (earlier != loaded.end() && !shared) err_signal(err::index, why::external_workspace_at_unsuitable_address);
    // The blocks must lie within the file and consist of whole words. Shifting the slot back finds
    // addresses that are off a boundary: (3 << 40) + 4096 also gives slot 3, but 3 << 40 is not
    // that address.
    if (header.bytes + external_heap_offset > word(status->size) || header.bytes % sizeof(word) != 0 ||
        slot << slot_shift != address || slot > slot_count)
        err_signal(err::domain, why::external_workspace_failed_to_map);

    heap_image image(file, external_heap_offset + header.bytes, address);
    os_read_at(file, &image.roots, sizeof image.roots, sizeof header);
    // The same slot may be used twice if the root checksums agree, which is how the same workspace
    // is recognised.
    if (earlier != loaded.end() && earlier->image.roots.checksum != image.roots.checksum)
        err_signal(err::domain, why::other_external_workspace_already_loaded);
    // The image is checked before any of its names is used. A failure here destroys it, and with
    // it the mapping, before it gets into the loaded list.
    const auto check = [&] { wsfile_check_image(image, {{header.start, image.bytes(), 0}}, counting::keep); };
    if (!vet_accepts(check) || !image.intact || !image.root_space())
        err_signal(err::domain, why::external_workspace_unusable);
    return {std::int32_t(slot), name, std::move(image)};
}

void xws_bring_in_names(const heap_image& image, class_set classes) { // into the current space, where they are free
    // With shared leaves, pockets without pointers stay in the mapped file, while those that hold
    // them are made anew in the workspace.
    image_mover mover(image, image_mover::leaves::shared);
    for (const symtab_entry* entry : mover.names_of(image.root_space())) {
        // The lookup doesn't insert, so a name that is passed over leaves no entry behind. A name
        // that has a value is kept, so when two files define the same one, the file named first
        // wins.
        const symtab_entry* const ours = sym_lookup(entry->text(), insert::no);
        if (classes >> unsigned(entry->classified()) & 1 && (!ours || ours->value.empty())) mover.define(entry);
    }
    mover.finish();
}

// A character argument is one file name; a nested vector holds up to eight. The order is kept, as
// it decides which file wins a name.
std::vector<std::u32string> files_to_load() {
    constexpr auto wrong = why::vector_of_file_names_expected;
    if (reg.right->is_character()) return {xws_file_arg(reg.right.value)};
    if (!reg.right->is_nested()) err_signal(err::domain, wrong);
    if (reg.right->rank() != 1) err_signal(err::rank, wrong);
    if (reg.right->item_count() > slot_count) err_signal(err::length, why::more_filenames_than_are_supported);
    std::vector<std::u32string> names;
    for (const held item : pock_span<held>(reg.right.get())) names.push_back(xws_file_arg(item));
    return names;
}

held two_columns(word rows, auto first, auto second) {
    temp_entry table{pock_new_matrix(element_type::nested, rows, 2)};
    // An empty nested table still has one item, its prototype, here a zero.
    if (rows == 0) table->items()[0] = pock_bool_zero();
    // Items lie row by row: i = 5 is the second column of row 2, counted from 0. The item is made
    // before items() is called, so the address is fetched after any allocation that making it
    // needs.
    for (word i = 0; i < 2 * rows; ++i) {
        const held item = i % 2 == 0 ? first(i / 2) : second(i / 2);
        table->items()[i] = item;
    }
    return table.give();
}

held listing() {
    return two_columns(
        loaded.size(), [](word i) { return pock_from_int(loaded[i].slot); },
        [](word i) { return pock_from_u32str(loaded[i].name); });
}

action load(bool shared) {
    if (cfg_get_int("ZALVOR_SCF_ENABLE", 1) == 0)
        err_signal(err::domain, why::external_workspaces_failed_to_initialize);
    // With a left argument ⎕NULL is not taken as a request to unload; it goes to files_to_load,
    // which refuses what is neither character nor nested.
    const bool unload_only = reg.right->whole_type() == null_type_word && reg.left.empty();
    // Both arguments are turned into C++ values before the registers are cleared. An error in them
    // is thus found while the earlier files are still loaded.
    const std::vector<std::u32string> names = unload_only ? std::vector<std::u32string>() : files_to_load();
    const class_set classes = xws_class_mask();
    ws_clear_registers();
    // Names from the earlier files make room for the new ones. If ⍵ is ⎕NULL they stay, with copies of their values.
    if (!unload_only && !loaded.empty()) xws_drop_external_names();
    xws_unload_all();
    const space_guard guard;
    ns_switch_to_space(reg.root_space);
    // Files are taken one at a time. If the second of two fails, the first stays loaded with its
    // names, and the earlier files are gone already.
    for (const std::u32string& name : names) {
        // The list owns the mapping before any name refers to it, so a failure while names are
        // brought in can't unmap what is already in use.
        loaded.push_back(xws_map_file(name, shared));
        oo_has_destructors = true; // its instances may
        xws_bring_in_names(loaded.back().image, classes);
    }
    return exec.modes.result_expected ? give(listing()) : action::act_none;
}

// Questions.

held xws_stats(const heap_image& image) {
    // Goes back from the first block to the start of the mapping, so that the pages before the
    // blocks are counted, too.
    const auto first = reinterpret_cast<const volatile std::uint8_t*>(image.start) - external_heap_offset;
    // The word at the top lies just after the counted bytes, hence the + 1. With pages of 4096 and
    // 8192 bytes before it, that word begins the third page: 8192 / 4096 + 1 = 3.
    const word page = os_page_size(), pages = (external_heap_offset + image.bytes()) / page + 1;
    // Reads one byte of each page, to have it in memory before the system is asked about it.
    // Volatile keeps the compiler from dropping the reads.
    for (word i = 0; i < pages; ++i) static_cast<void>(first[i * page]);
    const auto copied = os_copied_pages(const_cast<const std::uint8_t*>(first), pages);
    if (!copied) err_signal(err::limit, why::no_memory_statistics);
    const word dirty = std::count(copied->begin(), copied->end(), true);
    const std::pair<const char*, word> rows[] = {
        {"Pagesize", page}, {"Dirty pages", dirty}, {"Clean pages", pages - dirty}};
    return two_columns(
        std::size(rows), [&](word i) { return pock_from_bytes(rows[i].first); },
        [&](word i) { return pock_from_float(double(rows[i].second)); });
}

// Defines the names in a new space, where none is taken yet, and has sysfn_nl list that space. The
// right argument stays in its register for it; the left one, a slot number, must go first or it
// would be taken for an argument of the listing.
action list_names(const heap_image& image) {
    const space_guard guard;
    const temp_entry all{ns_create_space(nullptr)};
    ns_switch_to_space(all.value);
    xws_bring_in_names(image, ~class_set());
    reg.left.release();
    return sysfn_nl();
}

// Writing.

std::set<std::u16string> xws_name_list() {
    constexpr auto wrong = why::list_of_names_must_be_vectors_or_matrix;
    if (!reg.left->is_array()) err_signal(err::domain, wrong);
    if (reg.left->rank() != 1 && reg.left->rank() != 2) err_signal(err::rank, wrong);
    if (reg.left->rank() == 1 && !reg.left->is_nested()) err_signal(err::domain, wrong);
    if (reg.left->rank() == 2 && !reg.left->is_character())
        err_signal(err::domain, why::list_of_names_must_be_character);
    if (reg.left->is_nested())
        for (const held item : pock_span<held>(reg.left.get())) {
            if (!item->is_character()) err_signal(err::domain, why::list_of_names_must_be_character);
            if (item->rank() != 1) err_signal(err::rank, wrong);
        }
    // sysfn_names_argument is given the list in the right register. What was there is lost, so
    // xws_save fetches the slot and the path before it calls this.
    reg.right.take(reg.left);
    std::set<std::u16string> names;
    for (const std::u16string& given : sysfn_names_argument()) {
        // Rows of a matrix are padded, so 'ab  ' counts as ab. A blank that remains inside, as in
        // 'a b', is an error.
        const std::u16string_view name = rt_trim_blanks(given);
        if (name.empty() || name.find(u' ') != name.npos)
            err_signal(err::domain, why::list_of_names_contains_invalid_name);
        names.emplace(name);
    }
    return names;
}

// While it lives, the root space has only the listed names. Nothing may be allocated meanwhile.
class only_names {
    struct hidden {
        symtab_entry* entry;
        held value;
    };
    // Plain pointers in a C++ vector, which no walk over the workspace reaches, so they would not
    // follow a pocket that moved.
    std::vector<hidden> hidden_;

  public:
    // If a constructor fails, its destructor doesn't run. Therefore the names are checked and the
    // hidden values noted first, and the entries are emptied in a loop of their own at the end.
    explicit only_names(const std::set<std::u16string>& names) {
        const auto root = reg.root_space.as<space_record>();
        for (const std::u16string& name : names)
            if (const symtab_entry* e = sym_lookup_in_table(root->table.as<symtab_entry>(), name, true);
                !e || !e->value)
                err_signal(err::value, why::list_of_names_contains_invalid_name);
        for (symtab_entry* e = sym_first_entry(root); e; e = sym_next_entry(e))
            if (!names.contains(std::u16string(e->text()))) hidden_.push_back({e, e->value});
        for (const hidden& h : hidden_) h.entry->value = {};
    }
    ~only_names() {
        for (const hidden& h : hidden_) h.entry->value = h.value;
    }
};

// A pocket of a kind that isn't in this list makes xws_save give up before it writes anything.
bool xws_check_pocket(const pocket* p) {
    using enum pocket_class;
    constexpr pocket_class accepted[] = {name, list, function, record, nested, code_cell, cell, code, plain};
    return std::ranges::count(accepted, p->kind()) != 0;
}

} // namespace

action xws_ibeam_8666() { return load(false); }
action xws_ibeam_8668() { return load(true); }

action xws_save() {
    constexpr auto wrong = why::slot_and_file_name_expected;
    pock_require_array(reg.right, wrong);
    if (reg.right->rank() != 1) err_signal(err::rank, wrong);
    if (reg.right->item_count() != 2) err_signal(err::length, wrong);
    // Both items are taken out now, because reading the list of names replaces the right register.
    const temp_entry first{pock_item_at(reg.right, 0)}, second{pock_item_at(reg.right, 1)};
    if (first->is_array() && first->item_count() != 1) err_signal(err::length, wrong);
    const word slot = pock_require_numeric_singleton(first.value, 1, slot_count, wrong);
    const std::string path = nf_system_path(xws_file_arg(second.value));
    const auto names = reg.left ? std::optional(xws_name_list()) : std::nullopt;

    const global_view globals;
    ws_drop_caches();
    ws_squeeze_pass();
    // Names are hidden after the caches are dropped and the heap is squeezed, as the entries must
    // stay where they are from here on. The plan is made while they are hidden and so leaves their
    // values out; they come back when this function is left.
    std::optional<only_names> listed;
    if (names) listed.emplace(*names);
    image_plan plan(ws_name_roots(), ns_deref_space(*sysfn_sysvar_slot(sysvar::se)));
    if (!std::ranges::all_of(plan.pockets(), xws_check_pocket)) err_signal(err::domain, why::unexpected_data);
    // The reverse of the sum in xws_map_file: slot 3 gives (3 << 40) + external_heap_offset, from
    // which loading gets 3 again.
    wsfile_write_image(path, plan, file_kind_byte::external, overwriting::nothing,
                       (slot << slot_shift) + external_heap_offset);
    return action::act_none;
}

action xws_ibeam_8659() {
    if (reg.left.empty()) {
        constexpr auto wrong = why::monadic_use_needs_empty_vector;
        if (!reg.right->is_array() || reg.right->rank() != 1) err_signal(err::rank, wrong);
        if (reg.right->item_count() != 0) err_signal(err::length, wrong);
        return give(listing());
    }
    constexpr auto wrong = why::left_argument_should_be_slot_identifier;
    pock_require_array(reg.left, wrong);
    if (reg.left->item_count() != 1) err_signal(err::length, wrong);
    // If a slot was loaded twice, the first of its entries answers.
    const auto found = std::ranges::find(loaded, pock_ints(reg.left, wrong)[0], &external_workspace::slot);
    if (found == loaded.end()) err_signal(err::index, wrong);
    // The scalar 'M' asks for page counts. Anything else is left in the right register as the
    // argument of the name listing.
    const bool memory = reg.right->is_character() && reg.right->rank() == 0 && pock_to_u32(reg.right.get()) == U"M";
    return memory ? give(xws_stats(found->image)) : list_names(found->image);
}

// Unlike xws_unload_all this copies nothing before unmapping, so it must not run while pointers
// into the files are still in use.
void xws_workspace_event(ws_event event) {
    if (event == ws_event::cleared) loaded.clear(); // the workspace that referred to them has gone
}

} // namespace zalvor
