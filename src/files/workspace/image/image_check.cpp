/*
 * Checks an image just read into memory and turns the addresses saved in it into addresses of this
 * process. The first pass follows the block lengths, sums what it finds and marks where blocks in
 * use begin. The roots, and then the pointers inside blocks, are looked up against those marks, so
 * the passes cannot change places. Whether the checksum was right decides what follows: an image
 * with a right one has its contents judged unless it is a core file, and one that is not intact in
 * the end is searched for circles.
 */
#include "files/workspace/image/image_check.h"

#include "core/errors/status_output.h"
#include "data/serial/vetting.h"
#include "files/workspace/image/image_contents.h"
#include "files/workspace/refusal.h"
#include "memory/heap/long_work.h"
#include "runtime/text/utf.h"
#include "spaces/stack.h"

#include <algorithm>

namespace zalvor {

namespace {

// Functions of older files end earlier. Some say layout 0 or 1 but have layout 2, as their length shows.
void ws_walk_fn_object_old(slot_visitor visit, pocket* p, bool) {
    constexpr word first_longer = 10;
    const auto f = static_cast<function_object*>(p);
    // A block that says layout 1 but has 10 words is walked as layout 2, so `locals` is visited.
    // With 9 words it stays at 1, and the walk ends before that field.
    const unsigned layout = f->layout() < 2 && word(p->block_words()) >= first_longer ? 2 : f->layout();
    for (held* part : {&f->names, &f->code, &f->monitor}) visit(*part);
    if (p->type & function_object::has_space) visit(f->space);
    if (p->type & function_object::has_attached) visit(f->attached);
    if (layout >= 2) visit(f->locals);
    if (layout >= 3) visit(f->compiled);
    if (layout >= 4) visit(f->stamp);
}

void ws_walk_cell_old(slot_visitor visit, pocket* p, bool) { visit(static_cast<record_head*>(p)->link); }

class checker {
  public:
    checker(heap_image& image, std::vector<image_segment> segments, counting counts)
        : image_(image), segments_(std::move(segments)), recount_(counts == counting::recount),
          starts_(image.bytes() / sizeof(word)) {
        // block_at finds the segment by bisection, which needs this order.
        std::ranges::sort(segments_, {}, &image_segment::saved_base);
    }

    void run() {
        follow_chain();
        register_block& roots = image_.roots;
        // Only the register `code` keeps its companion, the pointer to the next token. That moves with the code.
        const word token_offset = roots.code.companion - roots.code.value.as<std::uint8_t>();
        roots.last_entry = {};
        each_root(roots, [this](held& root) { relocate(root); });
        // The block's length can be read only now that `code` is relocated. If the distance falls
        // outside the block, the companion did not point into this code, and it stays cleared.
        const bool in_line = roots.code.is_pocket() && token_offset < roots.code->block_words() * sizeof(word);
        for (slot* s = &roots.code; s != &roots.code + register_count; ++s) *s = {s->value};
        if (in_line) roots.code.companion = roots.code.value.as<std::uint8_t>() + token_offset;
        contents_.look_at_roots(roots);
        image_.each_block([this](pocket* p) { check_pointers(p); });
        // are_sound can take `intact` back, so an image with a right checksum may still come to
        // the search for circles.
        if (image_.intact && image_.kind != file_kind_byte::core) check_contents();
        if (!image_.intact) check_structures();
    }

  private:
    heap_image& image_;
    std::vector<image_segment> segments_;
    const bool recount_;
    word_marks starts_;
    contents_check contents_;

    // Sums the blocks and roots as they were saved, so it has to run before a root or a pointer is
    // changed.
    void follow_chain() {
        image_checksum checksum;
        long_array_checksum items;
        const word items_sum = long_array_checksum::kept_in(image_.roots);
        for (pocket* b = image_.start; b != image_.top; b = ws_after(b, b->block_words())) {
            ws_work_on();
            const std::int64_t room = ws_distance(b, image_.top);
            // A length of 0 would keep the loop on one block for ever, and one beyond the room
            // would lead out of the image. With 12 words left, 12 and -12 pass, 13 and -13 do not.
            ws_require(b->length != 0 && b->length <= room && b->length >= -room);
            // A positive length is a free block. It gets no mark in starts_, so block_at finds
            // nothing there.
            if (b->length > 0) continue;
            ws_require(-b->length >= words_in<pocket> && b->kind() != pocket_class::roots);
            if (b->is_array()) check_array(b);
            checksum.add(b);
            if (image_checksum::is_long(b, -b->length)) {
                // If the roots hold no sum of items, the items of long arrays are left unsummed,
                // and the image is noted as such.
                image_.is_summed = items_sum != 0;
                if (image_.is_summed) sum_items(items, b);
            }
            // relocate adds one for each reference it resolves, so the count has to start from
            // nothing.
            if (recount_) b->count = 0;
            starts_.set(ws_distance(image_.start, b));
        }
        image_.intact = checksum.with_roots(image_.roots) == image_.roots.checksum && items.value() == items_sum;
    }

    static void sum_items(long_array_checksum& sum, const pocket* p) { // in two pieces, as they were written
        // For a block of 100 words whose items begin at word 4, the pieces are the 95 words from 4
        // to 98, and then word 99.
        const word words = -p->length, first = words_in<pocket> + p->rank();
        sum.add(p->words() + first, words - first - 1);
        sum.add(p->words() + words - 1, 1);
    }

    static void check_array(const pocket* p) {
        // The length comes first: the shape must lie within the block before the items are counted
        // from it.
        ws_require(-p->length >= words_in<pocket> + p->rank() && vet_array_type(p));
        const std::optional<word> count = vet_item_count({p->shape(), p->rank()});
        ws_require(count && pock_words_needed(p->element(), p->rank(), *count) <= -p->length);
    }

    void check_pointers(pocket* p) {
        if (p->is_plain()) return;
        const auto check = [this, p](held& pointer) {
            // The visited word's index in its own block. A damaged field can lead the walk past
            // the end, where relocate would change a word of some other block.
            const word number = &pointer.bits - p->words();
            ws_require(number >= word(words_in<pocket>) && number < word(-p->length));
            relocate(pointer);
        };
        each_pointer(p, check, wsfile_walker_for(image_, p));
        if (image_.intact) contents_.look_at(p);
    }

    void check_contents() {
        // With kept counts nothing is filled, as that would write to the image. An array that
        // lacks items then makes it unsound, unless it is a table.
        if (const word missing = recount_ ? contents_.fill_missing_items(image_.roots.empty_numeric) : 0)
            ide_status_printf(u"Items of arrays that were missing in the workspace, and are ⍬ now: %ls",
                              utf16_digits(missing));
        image_.intact = contents_.are_sound();
    }

    // Circles in what is to be walked through.
    void check_structures() const {
        std::vector<const pocket*> holders;
        image_.each_block([&](const pocket* p) {
            if (p->is_plain()) return;
            if (is_dfn(p)) check_kept_frames(static_cast<const dfn_frame*>(p));
            holders.push_back(p);
        });
        ws_require(!vet_circle_exists(holders));
    }

    // A call takes these for what they should be.
    static void check_kept_frames(const dfn_frame* function) {
        for (const held kept : {function->spare, function->closure}) ws_require(kept.empty() || is_dfn(kept));
    }

    pocket* block_at(word address) const {
        // Finds the last segment that begins at or before the address. Take segments of 0x100
        // bytes from 0x1000 and of 0x80 bytes from 0x5000, the second at offset 0x100: 0x5010
        // gives offset 0x110, word 34, while 0x1100 lies just past the first and gives null.
        const auto after = std::ranges::upper_bound(segments_, address, {}, &image_segment::saved_base);
        if (after == segments_.begin() || address - after[-1].saved_base >= after[-1].bytes) return nullptr;
        const word offset = address - after[-1].saved_base + after[-1].offset;
        return offset % sizeof(word) == 0 && starts_[offset / sizeof(word)]
                   ? ws_after(image_.start, offset / sizeof(word))
                   : nullptr;
    }

    void relocate(held& pointer) const {
        if (!pointer.is_pocket()) return;
        pocket* const target = block_at(pointer.bits);
        ws_require(target || image_.kind == file_kind_byte::core); // that may point to whatever else the process had
        // Stored only if it differs, so a page stays unwritten when its pointers are right
        // already. In a core file, an address that leads nowhere becomes null here.
        if (pointer != target) pointer = target;
        if (target && recount_) ++target->count;
    }
};

} // namespace

void wsfile_check_image(heap_image& image, std::vector<image_segment> segments, counting counts) {
    checker(image, std::move(segments), counts).run();
}

walker wsfile_walker_for(const heap_image& image, const pocket* p) {
    constexpr word old_cell = 0x16, old_cell_words = 5; // indirect::diagnostic, when it had no owner yet
    // The answer depends on `intact`, so follow_chain must have settled that before the first
    // pointer is visited.
    if (image.intact) return nullptr;
    if (p->kind() == pocket_class::function) return ws_walk_fn_object_old;
    // Subtype and length must both fit: with 5 words only the link is visited, with 6 the cell is
    // walked as usual.
    const bool is_old_cell =
        p->kind() == pocket_class::cell && p->subtype() == old_cell && p->block_words() == old_cell_words;
    return is_old_cell ? ws_walk_cell_old : nullptr;
}

} // namespace zalvor
