// A heap outside the workspace, with its own root block: read from a file, or put aside for a while. Nothing is ever
// allocated in it, so its pockets stay where they are.
#pragma once

#include "data/serial/swap.h"
#include "memory/heap/memory1.h"
#include "memory/heap/release.h"
#include "memory/heap/wsimage.h"
#include "memory/layouts.h"

#include <memory>

namespace zalvor {

class heap_image {
  public:
    register_block roots{};
    pocket *start = nullptr, *top = nullptr; // the word at the top is 0

    // Where it comes from decides how far it is believed.
    bool intact = true;    // as this program wrote it; else every pocket is looked at before it is used
    bool is_summed = true; // the checksums cover its long arrays, too; those of older files don't
    bool current = true;   // and with the layouts of this build, so that its stack and its bytecode can run
    std::uint16_t format = workspace_format;
    file_kind_byte kind = file_kind_byte::workspace;
    bool narrow_offsets = false; // places in its code still count from pockets of 32-bit words

    explicit heap_image(word bytes);              // room for blocks; refuses as too large when there is none
    heap_image(int file, word bytes, word where); // a private view of a file; its blocks begin at external_heap_offset

    bool contains(held value) const { return value.get() >= start && value.get() < top; }
    word bytes() const { return ws_distance(start, top) * sizeof(word); }
    void end_at(word bytes);

    template <class F> void each_block(F f) const { // of those in use
        for (pocket* b = start; b != top; b = ws_after(b, b->block_words()))
            if (b->length < 0) f(b);
    }

    const space_record* root_space() const { return space_in(roots.root_space); }
    const space_record* session_space() const;
    static const space_record* space_in(held value); // null unless it is a whole namespace or a reference to one
    bool has_stack() const;
    void show_global_values(); // of the names that its stack has localised

  private:
    struct unmap {
        word bytes;
        void operator()(std::uint8_t* range) const;
    };
    std::unique_ptr<std::uint8_t, unmap> range_;
    void reserve(word bytes, word where);

    friend heap_image ws_take_heap();
    friend void ws_install_heap(heap_image image);
    const pocket* pointers_from_ = nullptr; // the start that its pointers count from, when that is not its own
};

// The workspace changes places with an image by moving pages. No temp_entry may be alive. What was taken can only be
// installed again; meanwhile the workspace must be made anew.
heap_image ws_take_heap();
void ws_install_heap(heap_image image);

// The walk table for visitors that have a state. Immediates and 0 may be among the words.
template <class F> void visit_with(F& f, auto walk) {
    static F* visiting;
    F* const outer = std::exchange(visiting, &f);
    walk([](held& pointer) { (*visiting)(pointer); });
    visiting = outer;
}
template <class F> void each_pointer(const pocket* p, F f, walker walk = nullptr) {
    if (p->is_plain()) return;
    visit_with(f,
               [&](slot_visitor v) { (walk ? walk : ws_walk_table[p->type & 15])(v, const_cast<pocket*>(p), true); });
}
template <class F> void each_root(register_block& roots, F f) {
    visit_with(f, [&](slot_visitor v) { ws_walk_root_block(v, roots); });
}

// One bit for each word of a heap; only the pages that are used cost anything.
class word_marks {
    std::unique_ptr<word[], decltype(&std::free)> bits_;

  public:
    static constexpr word group = 64;
    const word groups;

    explicit word_marks(word words);
    bool operator[](word at) const { return bits_[at / group] >> at % group & 1; }
    void set(word at) { bits_[at / group] |= word(1) << at % group; }
    word bits_of(word number) const { return bits_[number]; }
};

// Of the structure of an image: its roots and its blocks, but not the items of long simple arrays.
class image_checksum {
    word sum_ = 1, sum_of_sums_ = 0;

  public:
    static constexpr std::int64_t longest_summed = 8192; // words; every line of code is shorter
    static bool is_long(const pocket* p, std::int64_t words) { return p->is_plain() && words > longest_summed; }

    void add(const word* words, word count) {
        for (word i = 0; i < count; ++i) sum_of_sums_ += sum_ += words[i];
    }
    void add(const pocket* p) {
        add(p->words(), is_long(p, -p->length) ? p->shape() + p->rank() - p->words() : -p->length);
    }
    word with_roots(register_block roots); // never 0
};

// Of the items that the other leaves out. There may be gigabytes of them, so four sums go on side by side.
class long_array_checksum {
    static constexpr word lanes = 4;
    std::array<word, lanes> sums_{}, sums_of_sums_{};

  public:
    void add(const word* words, word count);
    word value() const; // 0: there was nothing to sum

    // Its place in the root block. Older files have 0 there.
    static word& kept_in(register_block& roots) { return roots.unvisited_98; }
};

} // namespace zalvor
