#include "system/measure/xref.h"

#include "memory/constants.h"
#include "memory/heap/long_work.h"
#include "memory/heap/release.h"
#include "memory/layouts.h"
#include "memory/values/heldlist.h"
#include "memory/values/pockutil.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace zalvor {

namespace {

constexpr word bits_in_word = 64;

enum class shown_words : std::int64_t { type = -3, head = -2, head_and_shape = -1, all = 0 };
enum class reference_form : std::int64_t { none = -1, matrix = 0, lists = 1 };

struct options {
    shown_words words = shown_words::all;
    reference_form references = reference_form::matrix;
};

options xref_options() {
    pock_require_array(reg.right);
    if (reg.right->rank() != 1) err_signal(err::rank);
    if (reg.right->item_count() == 0 && reg.right->is_numeric()) return {};
    if (reg.right->item_count() != 2) err_signal(err::length);
    const std::vector<std::int64_t> given = pock_ints(reg.right);
    const options chosen{shown_words(given[0]), reference_form(given[1])};
    if (chosen.words < shown_words::type || chosen.words > shown_words::all) err_signal(err::domain);
    if (chosen.references < reference_form::none || chosen.references > reference_form::lists) err_signal(err::domain);
    return chosen;
}

struct block_description {
    std::vector<word> words;
    std::vector<std::int32_t> targets;
};

// Taken outside the heap, so that nothing changes while it is described. Block 0 is that of the registers.
class heap_picture {
  public:
    std::vector<block_description> described;

    explicit heap_picture(options chosen) : chosen_(chosen), origin_(quad_io()) {
        for (pocket* p = ws_heap.start; p->length != 0; p = ws_after(p, p->block_words()))
            if (p->length < 0) blocks_.push_back(p);
        if (blocks_.size() >= INT32_MAX) err_signal(err::limit);
        taking = this;
        describe(&reg, words_in<register_block>);
        for (pocket* p : blocks_) {
            ws_work_on();
            describe(p, p->block_words());
        }
    }

  private:
    static inline heap_picture* taking; // walkers carry no argument
    const options chosen_;
    const word origin_;
    std::vector<pocket*> blocks_;

    void describe(pocket* p, word length) {
        const word* first = p->words();
        switch (chosen_.words) {
        case shown_words::type: first = &p->type, length = 1; break;
        case shown_words::head: length = words_in<pocket>; break;
        case shown_words::head_and_shape: length = words_in<pocket> + (p->is_array() ? p->rank() : 0); break;
        case shown_words::all: break;
        }
        described.push_back({{first, first + length}, {}});
        if (chosen_.references == reference_form::none) return;
        // A whole block shows the numbers of the others in place of their addresses.
        pocket* const walked =
            chosen_.words == shown_words::all ? reinterpret_cast<pocket*>(described.back().words.data()) : p;
        if (p == &reg)
            ws_walk_root_block(note_reference, *static_cast<register_block*>(walked));
        else
            ws_walk_pocket(note_reference, walked);
    }

    static void note_reference(held& pointer) {
        const std::vector<pocket*>& blocks = taking->blocks_;
        const auto found = std::ranges::lower_bound(blocks, pointer.get());
        if (found == blocks.end() || *found != pointer.get()) return;
        const auto number = std::int32_t(found - blocks.begin() + 1);
        taking->described.back().targets.push_back(number);
        if (taking->chosen_.words == shown_words::all) pointer.bits = taking->origin_ + number;
    }
};

held xref_block_words(const std::vector<block_description>& blocks) {
    held_list all;
    for (const block_description& block : blocks) {
        pocket* const bits = pock_new_matrix(element_type::boolean, block.words.size(), bits_in_word);
        std::memcpy(bits->data(), block.words.data(), block.words.size() * sizeof(word));
        all.push(bits);
    }
    return all.finish();
}

held reference_lists(const std::vector<block_description>& blocks) {
    held_list all;
    for (const block_description& block : blocks)
        all.push(pock_from_vector(element_type::int32, block.targets.data(), block.targets.size()));
    return all.finish();
}

held reference_matrix(const std::vector<block_description>& blocks) {
    const word side = blocks.size();
    pocket* const bits = pock_new_matrix(element_type::boolean, side, side);
    pock_fill_bits(bits->data(), 0, false, side * side);
    for (word from = 0; from < side; ++from)
        for (const std::int32_t to : blocks[from].targets) set_bit_at(bits->data(), from * side + to, true);
    return bits;
}

} // namespace

action xref_workspace() {
    const options chosen = xref_options();
    const heap_picture picture(chosen);
    held_list both;
    both.push(xref_block_words(picture.described));
    switch (chosen.references) {
    case reference_form::none: both.push(ws_constant(constant::empty_reference)); break;
    case reference_form::matrix: both.push(reference_matrix(picture.described)); break;
    case reference_form::lists: both.push(reference_lists(picture.described)); break;
    }
    return give(both.finish());
}

} // namespace zalvor
