/*
 * Manages heaps that lie outside the workspace: reserves memory for them or maps a file, and finds
 * spaces, stacks and global values in them. The workspace itself can be moved into such an image
 * and back, by pages where the system allows it. Its pointers are left unchanged on the way out
 * and are corrected on the way back, from the start address that the image remembers. The
 * checksums at the end use running sums that depend on the order of the words.
 */
#include "files/workspace/image/image.h"

#include "codes/messages/workspace_messages.h"
#include "files/workspace/refusal.h"
#include "memory/heap/batch.h"
#include "memory/heap/guard.h"
#include "memory/heap/region.h"
#include "memory/heap/weak_references.h"
#include "platform/memory/mapping.h"
#include "platform/memory/memory.h"
#include "spaces/shadow.h"
#include "spaces/sysvars/quadvar.h"

#include <bit>
#include <cstring>

namespace zalvor {

namespace {

// A walker that is led astray by a forged count reads at most this far beyond a block before it is stopped.
constexpr word readable_margin = 4 << 20;
constexpr word large_page = 2 << 20;

// Works for units that are no power of two as well. 5000 in units of 4096 gives 8192, and 8192
// stays 8192.
word rounded_up(word bytes, word unit) { return (bytes + unit - 1) / unit * unit; }
std::uint8_t* bytes_of(pocket* p) { return reinterpret_cast<std::uint8_t*>(p); }

// Takes the zero word at the top along. Moving pages empties the source and copying doesn't, so
// callers have to treat the source as gone either way.
void move_heap(pocket* from, pocket* to, word bytes) {
    bytes += sizeof(word);
    ws_show(from, bytes / sizeof(word));
    ws_show(to, bytes / sizeof(word));
    if (!os_move_pages(bytes_of(from), bytes_of(to), rounded_up(bytes, os_page_size()))) std::memcpy(to, from, bytes);
}

// Needs the new top of the heap and the new root block in place, since it walks both. The blocks
// are stepped through by their lengths, which don't depend on the pointers being corrected.
void relocate_workspace(const pocket* old_start) {
    const word old = reinterpret_cast<word>(old_start), distance = reinterpret_cast<word>(ws_heap.start) - old;
    if (distance == 0) return;
    const word bytes = ws_distance(ws_heap.start, ws_heap.top) * sizeof(word);
    // Words are unsigned, so one comparison tests both ends. With old = 1000 and bytes = 500, 1200
    // gives 200 and is moved; 900 wraps to a huge number and stays, as does 0.
    const auto move = [=](held& pointer) { pointer.bits += pointer.bits - old < bytes ? distance : 0; };
    // The companion is judged by the old address of its code, so it comes before the roots are
    // changed.
    if (reg.code.companion && reg.code.value.bits - old < bytes) reg.code.companion += distance;
    each_root(reg, move);
    for (pocket* b = ws_heap.start; b != ws_heap.top; b = ws_after(b, b->block_words()))
        if (b->length < 0) each_pointer(b, move);
}

// Both the type and the length must fit before a caller reads the fields of the structure.
bool is_whole(held value, word type, word words) {
    return value.is_pocket() && value->whole_type() == type && word(value->block_words()) >= words;
}

} // namespace

void heap_image::unmap::operator()(std::uint8_t* range) const { os_release(range, bytes); }

// The additional large page leaves room to align the start, and the margin lies behind the blocks:
// 10 MiB of heap reserve 16 MiB. The deleter gets the size together with the range, so a failed
// commit still releases all of it.
void heap_image::reserve(word bytes, word where) {
    bytes = rounded_up(bytes + large_page + readable_margin, os_page_size());
    range_ = {os_reserve(bytes, where), unmap{bytes}};
    if (!range_ || !os_commit(range_.get(), bytes)) ws_refuse(why::workspace_too_large);
}

heap_image::heap_image(word bytes) {
    if (!os_can_spare(bytes)) ws_refuse(why::workspace_too_large);
    reserve(bytes, 0);
    os_prefer_large_pages(range_.get(), range_.get_deleter().bytes);
    start = top = reinterpret_cast<pocket*>(rounded_up(reinterpret_cast<word>(range_.get()), large_page));
}

// Here bytes counts from the beginning of the file, so it includes external_heap_offset. The file
// covers the front of the range, and the last of its words becomes the top.
heap_image::heap_image(int file, word bytes, word where) {
    reserve(bytes, where);
    if (!os_map_file(range_.get(), rounded_up(bytes, os_page_size()), file, 0, view_changes::stay_private))
        err_signal(err::domain, why::external_workspace_failed_to_map);
    start = reinterpret_cast<pocket*>(range_.get() + external_heap_offset);
    top = reinterpret_cast<pocket*>(range_.get() + bytes - sizeof(word));
}

// Writes one word beyond the given bytes, for which reserve has left room.
void heap_image::end_at(word bytes) {
    top = ws_after(start, bytes / sizeof(word));
    top->length = 0;
}

// Follows a reference one step and then tests the record itself, so a reference to something that
// is no whole namespace gives null, too.
const space_record* heap_image::space_in(held value) {
    if (is_whole(value, space_ref::type_word, words_in<space_ref>)) value = value.as<space_ref>()->record;
    return is_whole(value, space_record::type_word, words_in<space_record>) && value.as<space_record>()->slots >= 2
               ? value.as<space_record>()
               : nullptr;
}

const space_record* heap_image::session_space() const {
    const held* const place = sysfn_slot_in({.session = roots.session_variables}, sysvar::se);
    return place ? space_in(*place) : nullptr;
}

// A bottom frame alone is no stack. A pocket that isn't a frame record at all does count as one.
bool heap_image::has_stack() const {
    const held frame = roots.si_top;
    return frame.is_pocket() &&
           (frame->kind() != pocket_class::record || record_class(frame.get()) != frame_kind::bottom);
}

// Each saved entry holds the value that its frame has hidden. Going from the innermost frame
// outwards, the outermost is written last and wins: if g, called by f, has saved 2 for X and f has
// saved 1, X becomes 2 and then 1, the global value.
void heap_image::show_global_values() {
    // A frame takes at least a word, so a proper stack has fewer frames than the image has words.
    word steps = bytes() / sizeof(word); // a forged stack may be a circle
    for (held at = roots.si_top; at.is(pocket_class::record) && steps-- > 0; at = at.as<si_frame>()->link) {
        if (!shadow_hides_values(at.as<si_frame>())) continue;
        const auto frame = at.as<local_frame>();
        const space_record* const space = space_in(frame->space);
        for (local_entry* e = frame->end(); e-- != frame->begin();) {
            if (!e->name.is_pocket() || e->name->kind() != pocket_class::name) continue;
            const auto name = e->name.as<symtab_entry>();
            if (name->classified() != name_class::system) {
                name->value = e->value;
                // The low four bits of the flags hold the class that goes with the saved value.
                name->classify(name_class(e->flags & 15));
                continue;
            }
            // System variables have their values in blocks of the workspace or of a space, not in
            // the name's entry, so the place has to be looked up.
            const variable_blocks blocks{.workspace = roots.workspace_variables,
                                         .space = space ? space->variables : held{}};
            // A localised ⎕TRAP is kept in a pair with the ⎕DMX of that time: see spaces/trap.h.
            const bool with_diagnostics =
                name->system_slot() == sysvar::trap && e->value.is_pocket() && e->value->is_nested();
            if (held* place = sysfn_slot_in(blocks, name->system_slot()))
                *place = with_diagnostics ? e->value->items()[0] : e->value;
        }
    }
}

heap_image ws_take_heap() {
    const word bytes = ws_distance(ws_heap.start, ws_heap.top) * sizeof(word);
    // Memory is reserved before anything moves, so a refusal leaves the workspace as it was.
    heap_image taken(bytes);
    move_heap(ws_heap.start, taken.start, bytes);
    taken.end_at(bytes);
    // The pointers inside still hold workspace addresses; ws_install_heap corrects them from this
    // start.
    taken.pointers_from_ = ws_heap.start;
    taken.roots = reg;
    return taken;
}

void ws_install_heap(heap_image image) {
    // The last step that may refuse before the present heap is overwritten.
    if (!ws_region_commit(image.bytes() + sizeof(word))) ws_refuse(why::workspace_too_large);
    move_heap(image.start, ws_heap.start, image.bytes());
    ws_heap.rover = ws_heap.top = ws_after(ws_heap.start, image.bytes() / sizeof(word));
    ws_heap.lowest_free = ws_heap.start;
    ws_vacated = nullptr;
    weak_uses = {};
    ws_heap.high_water = std::max(ws_heap.high_water, ws_heap.top);
    reg = image.roots;
    // Comes after the top and reg are set, as it relies on both. An image that goes back to the
    // address it was taken from needs no change.
    relocate_workspace(image.pointers_from_ ? image.pointers_from_ : image.start);
    ws_extend(0, ws_growth_step(0));
}

// The + 1 gives the word just past the end a bit as well: 64 words need two groups, as number 64
// falls into the second.
word_marks::word_marks(word words)
    : bits_(static_cast<word*>(std::calloc(words / group + 1, sizeof(word))), std::free), groups(words / group + 1) {
    if (!bits_) ws_refuse(why::insufficient_resources);
}

void long_array_checksum::add(const word* words, word count) {
    // Ten words make two rounds of four, and the last two go into lanes 0 and 1 below. Adding up
    // the running sums makes the order of the words count.
    for (; count >= lanes; words += lanes, count -= lanes)
        for (word lane = 0; lane < lanes; ++lane) sums_of_sums_[lane] += sums_[lane] += words[lane];
    // The last word of each array comes alone, so at least that gets here. The + 1 keeps the sum of zeros from being 0,
    // which means that there was nothing to sum.
    for (word lane = 0; lane < count; ++lane) sums_of_sums_[lane] += sums_[lane] += words[lane] + 1;
}

word long_array_checksum::value() const {
    word all = 0;
    for (word lane = 0; lane < lanes; ++lane)
        all = std::rotl(all, 13) ^ sums_[lane] ^ std::rotl(sums_of_sums_[lane], 31);
    return all;
}

// Works on a copy with the checksum field cleared, as the result is itself kept in that block. It
// adds to the running sums, so it is called once, after the blocks.
word image_checksum::with_roots(register_block roots) {
    roots.checksum = 0;
    add(roots.words(), words_in<register_block>);
    return std::max<word>(sum_ ^ std::rotl(sum_of_sums_, 31), 1);
}

} // namespace zalvor
