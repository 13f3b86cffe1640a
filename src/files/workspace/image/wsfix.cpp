/*
 * Turns foreign images into blocks of native 64-bit words and then brings older contents up to
 * date. An image that differs only in byte order is swapped where it lies; one of 32-bit words is
 * rebuilt block by block, with segments that tell where each old address went. wsfix_upgrade()
 * runs later, on checked and relocated blocks, and learns from narrow_offsets, set while widening,
 * whether offsets into code must move.
 */
#include "files/workspace/image/wsfix.h"

#include "files/workspace/image/stored_format.h"
#include "files/workspace/refusal.h"
#include "spaces/stack.h"
#include "syntax/code_check.h"

#include <algorithm>
#include <cstring>
#include <span>

namespace zalvor {

namespace {

using half = std::uint32_t;
constexpr word header_words = words_in<pocket>;

// Errors of these three numbers come from contents that cannot be converted, so they count as a
// failed requirement. All others pass through unchanged.
template <class F> void or_not_a_workspace(F convert) {
    try {
        convert();
    } catch (const apl_error& error) {
        if (error.number != err::domain && error.number != err::limit && error.number != err::nonce) throw;
        ws_require(false);
    }
}

// Only the words that a record counts as pointers have been checked and relocated.
bool has_code(const pocket* p) {
    // The cast reads nothing yet. The tests go from kind to size to fields, so a block too short
    // for a frame is not read past its end.
    const auto f = static_cast<const dfn_frame*>(p);
    return is_dfn(p) && p->block_words() >= words_in<dfn_frame> && f->slots == dfn_frame::held_words &&
           f->code.is_pocket();
}

// One block of 32-bit words on its way into a pocket.
class widener {
  public:
    widener(std::span<const half> block, bool swap, pocket* into)
        : from_(block), swap_(swap), to_(into), end_(into->words()) {}

    // The header goes first, since its type word decides how the rest is split into words and
    // bytes. Its length still counts halves and is replaced once all is written; code lines are
    // swapped only after that.
    word run() { // words of the pocket
        widen(header_words);
        if (swap_) to_->type = wsfile_native_type_word(half(to_->type));
        switch (to_->kind()) {
        case pocket_class::name: name(); break;
        case pocket_class::record: record(); break;
        case pocket_class::code: pack(from_.size()); break;
        case pocket_class::plain: array(); break;
        default: widen(from_.size());
        }
        to_->length = to_->words() - end_;
        if (swap_ && to_->kind() == pocket_class::code) wsfile_swap_code_lines(to_);
        return -to_->length;
    }

  private:
    std::span<const half> from_;
    const bool swap_;
    pocket* const to_;
    word* end_;

    void widen(word count) {
        ws_require(count <= from_.size());
        // Halves are unsigned, so the upper part of the new word becomes 0: 0xFFFFFFFF turns into
        // 0x00000000FFFFFFFF, not into -1.
        for (const half h : from_.first(count)) *end_++ = swap_ ? __builtin_bswap32(h) : h;
        from_ = from_.subspan(count);
    }
    word* pack(word count) { // bytes stay as they are
        ws_require(count <= from_.size());
        std::memcpy(end_, from_.data(), count * sizeof(half));
        from_ = from_.subspan(count);
        // Two halves share a word, so 5 of them take 3 words, and the second half of the last word
        // is not written here.
        return std::exchange(end_, end_ + (count + 1) / 2);
    }

    void name() {
        constexpr word links = 3;
        widen(links);
        if (from_.empty()) return;
        widen(to_->type & symtab_entry::has_owner ? 1 : 0);
        const word characters = from_.size() * sizeof(half) / sizeof(char16_t);
        word* const text = pack(from_.size());
        if (swap_ && to_->type & symtab_entry::wide_name) wsfile_swap_items(element_type::wchar16, text, characters);
    }

    void array() {
        widen(to_->rank());
        // This counts the filler behind the last item as well; swapping it does no harm to the
        // items.
        const word bytes = from_.size() * sizeof(half);
        word* const items = pack(from_.size());
        ws_require(unsigned(to_->element()) < element_type_count);
        if (const word each = info_of(to_->element()).bytes; swap_ && each != 0)
            wsfile_swap_items(to_->element(), items, bytes / each);
    }

    void record() { // the executor's modes are bytes, 20 of them
        constexpr word mode_halves = 5;
        const unsigned frame_class = record_class(to_);
        ws_require(frame_class <= frame_kind::bare);
        if (frame_class == frame_kind::statements) return void(pack(from_.size()));
        if (frame_class == frame_kind::context || frame_class == frame_kind::arguments || is_dfn(to_)) {
            const bool context = frame_class == frame_kind::context;
            // If fewer than five halves are left, the unsigned difference wraps round to a huge
            // count, which widen() refuses.
            widen(context ? offsetof(context_frame, modes) / sizeof(word) - header_words : from_.size() - mode_halves);
            pack(mode_halves);
        }
        widen(from_.size());
    }
};

} // namespace

void wsfile_swap_image(heap_image& image) {
    wsfile_swap_words(&image.roots, words_in<register_block>);
    or_not_a_workspace([&image] {
        for (pocket* b = image.start; b != image.top; b = ws_after(b, b->block_words())) {
            wsfile_swap_word64(b->words()[0]);
            const std::int64_t room = ws_distance(b, image.top);
            // A length of 0 would keep the walk on the spot, and one beyond the room would lead it
            // out of the image. Both are ruled out before the block itself is swapped. Free blocks
            // only get their length swapped.
            ws_require(b->length != 0 && b->length <= room && b->length >= -room);
            if (b->length < 0) wsfile_swap_pocket(b);
        }
    });
}

heap_image wsfile_widen_image(const heap_image& narrow, word bytes, bool swap, std::vector<image_segment>& segments) {
    const auto native = [swap](half h) { return swap ? __builtin_bswap32(h) : h; };
    const word base = segments.front().saved_base;
    const std::span<const half> all(reinterpret_cast<const half*>(narrow.start), bytes / sizeof(half));
    // A half becomes at most one word, so twice the bytes are always enough.
    heap_image wide(2 * bytes);
    for (int i = 0; i < words_in<register_block> - 1; ++i) // all but `end`, which stays 0
        wide.roots.words()[i] = native(reinterpret_cast<const half*>(&narrow.roots)[i]);
    segments.clear();
    or_not_a_workspace([&] {
        for (word at = 0, words; at < all.size(); at += words) {
            // Read as signed 32 bits, 0xFFFFFFFA is -6: a block in use, of six halves. Free blocks
            // have positive lengths and are left out.
            const std::int64_t length = std::int32_t(native(all[at]));
            words = std::abs(length);
            ws_require(words != 0 && words <= all.size() - at);
            if (length > 0) continue;
            segments.push_back({base + at * sizeof(half), 1, wide.bytes()}); // 1 byte: pointers lead to its start
            wide.end_at(wide.bytes() + widener(all.subspan(at, words), swap, wide.top).run() * sizeof(word));
        }
    });
    wide.narrow_offsets = true;
    return wide;
}

std::uint16_t wsfix_format_meant(std::uint16_t written) {
    constexpr std::uint16_t misnumbered = 0x1300, meant = 0x1210;
    // 0x1301 becomes 0x1211, while 0x1302 is not touched.
    return written == misnumbered || written == misnumbered + 1 ? written - misnumbered + meant : written;
}

bool wsfix_format_is_known(std::uint16_t format) {
    // Both ends of a range belong to it, and numbers between ranges, such as 0x1205, are unknown.
    constexpr std::pair<std::uint16_t, std::uint16_t> known[] = {
        {0x0B00, 0x0B0D}, {0x0B10, 0x0B10}, {0x0C00, 0x0C05}, {0x0D00, 0x0D0A},
        {0x0E00, 0x0E04}, {0x0F00, 0x0F02}, {0x1000, 0x1003}, {0x1100, 0x1108},
        {0x1110, 0x1110}, {0x1200, 0x1204}, {0x1210, 0x1211}, {0x1220, newest_format}};
    return std::ranges::any_of(known, [format](auto range) { return format >= range.first && format <= range.second; });
}

void wsfix_upgrade(heap_image& image) {
    if (image.intact) return;
    constexpr word reported_as_unnamed = 0x600; // flags of a namespace that files may have; nothing here uses them
    std::vector<dfn_frame*> direct;
    std::vector<pocket*> code;
    image.each_block([&](pocket* p) {
        if (const space_record* space = heap_image::space_in(p); space == p)
            static_cast<space_record*>(p)->flags &= ~reported_as_unnamed;
        if (p->kind() == pocket_class::code) code.push_back(p);
        if (has_code(p)) direct.push_back(static_cast<dfn_frame*>(p));
    });
    for (dfn_frame* f : direct) {
        if (image.narrow_offsets) f->body += tok_narrow_difference(f->code.get());
        if (!f->code->is_plain()) continue;
        code.push_back(f->code.get());
        if (f->code->element() == element_type::char8) // tokens, not characters of the other edition
            f->code->type = array_type_word(element_type::wchar8, f->code->rank());
    }
    if (!image.narrow_offsets) return;
    // Several frames can share one code, and a shift adds to what is there. Sorting brings equal
    // pointers together, so that each code is shifted once.
    std::ranges::sort(code);
    code.erase(std::unique(code.begin(), code.end()), code.end());
    for (pocket* p : code) tok_shift_offsets(p, tok_narrow_difference(p));
}

} // namespace zalvor
