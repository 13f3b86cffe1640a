#include "files/workspace/image/image_plan.h"

#include "codes/messages/workspace_messages.h"
#include "files/workspace/refusal.h"
#include "memory/compact.h"
#include "memory/heap/mapped.h"
#include "memory/tables/hashed.h"
#include "memory/tables/pool.h"
#include "spaces/space.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <numeric>

namespace zalvor {

namespace {

constexpr std::uint32_t no_step = ~0u;

bool is_name(const pocket* p) { return p->kind() == pocket_class::name; }
bool is_constant(const pocket* p) { return is_name(p) && pool_is_node(p); }
bool is_space_record(const pocket* p) { return p->whole_type() == space_record::type_word; }

// The pool's tree would bring every constant along; whoever loads an image builds it again.
bool is_pool_link(const pocket* p, const held& pointer) {
    return is_constant(p) && &pointer != &static_cast<const pool_node*>(p)->value;
}

bool is_table_link(const pocket* p, const held& pointer) {
    return is_space_record(p) || (is_name(p) && &pointer != &static_cast<const symtab_entry*>(p)->value);
}

std::int64_t words_of(const pocket* p) {
    return p->is_array() ? pock_words_needed(p->element(), p->rank(), p->item_count()) : p->block_words();
}

// Decimal numbers are read two words at a time. What lies before them then is a free block, which is its own length.
constexpr word free_block_of_one = 1;
// The items follow header and shape and have to start on their alignment. With an alignment of 2
// words, and offset, header and rank adding up to 7, the gap is -7 & 1 = 1; for 8 it is 0. emit()
// fills a gap with a single word, so this relies on alignments of at most 2 words.
word gap_before(const pocket* p, word offset) {
    return p->is_plain() ? -(offset + words_in<pocket> + p->rank()) & (info_of(p->element()).alignment - 1) : 0;
}

// Ten items of one bit give used = 10: the mask has its upper 10 bits set, and the byte swap lays
// them in memory as FF C0, as items begin at the highest bit of the first byte. A full word gives
// 0 and is skipped, since a shift by 64 is undefined.
void clear_spare_bits(const pocket* array, word& last_word) {
    const word used = (array->item_count() << info_of(array->element()).log2_bits) % 64;
    if (used != 0) last_word &= __builtin_bswap64(~word(0) << (64 - used));
}

auto kind_and_size(const pocket* p) {
    if (is_name(p)) return std::pair(p->kind(), word(static_cast<const symtab_entry*>(p)->classified()));
    return std::pair(p->kind(), p->kind() == pocket_class::record ? p->subtype() : word(p->block_words()));
}

// Small blocks on their way out.
class block_buffer {
    static constexpr word gathered = 1 << 16;
    const image_plan::sink& put_;
    std::vector<word> words_;
    word used_ = 0;

  public:
    block_buffer(const image_plan::sink& put, word all) : put_(put), words_(std::min(all, gathered)) {}
    void flush() { put_(words_.data(), std::exchange(used_, 0) * sizeof(word)); }
    // The copy may be changed through the answer, but only until the next append() or flush(). A
    // block larger than the whole buffer makes it grow, after a flush that may hand the sink zero
    // bytes.
    word* append(const word* from, word count) {
        if (count > words_.size() - used_) flush();
        if (count > words_.size()) words_.resize(count);
        word* const to = words_.data() + std::exchange(used_, used_ + count);
        std::copy_n(from, count, to);
        return to;
    }
};

register_block bare_roots() { // the values of ⎕IO and ⎕DIV are told by the addresses of these two
    register_block roots{};
    roots.scalar_zero = reg.scalar_zero;
    roots.scalar_one = reg.scalar_one;
    return roots;
}

} // namespace

register_block ws_name_roots() {
    register_block roots = bare_roots();
    roots.root_space = reg.root_space;
    return roots;
}

register_block ws_session_roots() {
    register_block roots = bare_roots();
    roots.session_variables = reg.session_variables;
    return roots;
}

void ws_drop_common_caches() {
    pock_release(reg.builtin_sources);
    ws_drop_kept_values();
    hash_array_forget_unused();
    hash_array_drop_tables();
}

bool ws_has_cache(const pocket* p) {
    if (is_dfn(p)) return static_cast<const dfn_frame*>(p)->spares != 0;
    return p->kind() == pocket_class::code_cell && p->type & code_cell::with_search_table;
}

// Only for pockets that ws_has_cache() accepts: whatever is no dfn is taken for a code cell
// without another test.
void ws_drop_cache_of(pocket* p) {
    if (!is_dfn(p)) return pock_release(static_cast<code_cell*>(p)->right);
    pock_release(static_cast<dfn_frame*>(p)->spare);
    static_cast<dfn_frame*>(p)->spares = 0;
}

void ws_drop_caches() {
    ws_drop_common_caches();
    ws_for_each_block([](pocket* p) {
        if (ws_has_cache(p)) ws_drop_cache_of(p);
        return ws_after(p, p->block_words());
    });
}

image_plan::image_plan(const register_block& roots, const space_record* left_out) : image_plan(roots, left_out, {}) {}
image_plan::image_plan(const register_block& roots, staying stays) : image_plan(roots, nullptr, std::move(stays)) {}

image_plan::image_plan(const register_block& roots, const space_record* left_out, staying stays)
    : roots_(roots), left_out_(left_out), stays_(std::move(stays)), marks_(ws_distance(ws_heap.start, ws_heap.top)) {
    roots_.last_entry = {};
    if (roots.si_top.empty())
        for (const si_frame* f = si_top(); f; f = f->below()) stack_.insert(f);
    each_root(roots_, [this](held root) { reach(root, no_step); });
    while (!waiting_.empty()) {
        const waiting next = waiting_.back();
        waiting_.pop_back();
        enter(next);
    }
    // This has to wait for the end of the walk: mark() answers true only for names that nothing
    // else has reached, and just those are emptied. A name reached in another way keeps its
    // contents.
    for (const pocket* name : mentioned_)
        if (mark(name)) emptied_.insert(name);
}

// `pointer` has to be a field inside `p`, since pool links are told by address, and must still
// hold its original value, which is looked up among the stack frames. translate() therefore asks
// before it rewrites the field.
bool image_plan::is_cut(const pocket* p, const held& pointer) const {
    return is_pool_link(p, pointer) || (p->kind() == pocket_class::record && stack_.contains(pointer.get()));
}

// A stand-in is empty but for the way between a namespace and its reference.
bool image_plan::is_kept_in_stand_in(const pocket* p, const held& pointer) const {
    if (is_space_record(p)) return left_out_ && pointer == left_out_->reference;
    return p->whole_type() == space_ref::type_word && &pointer == &static_cast<const space_ref*>(p)->record;
}

bool image_plan::mark(const pocket* p) { // true: for the first time
    if (!ws_in_heap(p)) return outside_.try_emplace(p).second;
    const word at = ws_distance(ws_heap.start, p);
    if (marks_[at]) return false;
    marks_.set(at);
    return true;
}

bool image_plan::is_left_out(held space) const {
    return left_out_ && ns_is_space(space) && ns_is_within(ns_deref_space(space), left_out_);
}

// Marking comes before following, so cycles end and a shared pocket is entered once. Of the tree
// that is left out only the top record is emptied here; a namespace below it that is referred to
// is walked like others.
void image_plan::reach(held value, std::uint32_t via) {
    if (!value.is_pocket() || !mark(value.get()) || value->is_plain()) return;
    if (stays_ && stays_(value.get())) {
        left_behind_.push_back(value.get());
        emptied_.insert(value.get());
        if (value->whole_type() == space_ref::type_word) reach(value.as<space_ref>()->record, via);
        return;
    }
    if (is_left_out(value) && !crossed_at_) crossed_at_ = via;
    if (value.get() == left_out_) {
        emptied_.insert(left_out_);
        return reach(left_out_->reference, via);
    }
    if (is_space_record(value.get())) {
        steps_.push_back({value.as<space_record>(), via});
        via = std::uint32_t(steps_.size() - 1);
    }
    waiting_.push_back({value.get(), via});
}

void image_plan::enter(waiting at) {
    each_pointer(at.p, [&](held& pointer) {
        if (!pointer.is_pocket() || is_cut(at.p, pointer)) return;
        const bool mentions_name = is_name(pointer.get()) && !pool_is_node(pointer) && !is_table_link(at.p, pointer);
        if (mentions_name && is_left_out(pointer.as<symtab_entry>()->owner))
            mentioned_.push_back(pointer.get());
        else
            reach(pointer, at.via);
    });
}

// Follows the steps backwards and then turns them round. If # led to A and A to B, where the
// reference was found, the loop collects B and A, `from` (#) is added, and the answer is #, A, B.
// `from` is added even when the chain ends without meeting it.
std::optional<std::vector<const space_record*>> image_plan::crossing(const space_record* from) const {
    if (!crossed_at_) return {};
    std::vector<const space_record*> path;
    for (std::uint32_t at = *crossed_at_; at != no_step && steps_[at].space != from; at = steps_[at].before)
        path.push_back(steps_[at].space);
    path.push_back(from);
    std::reverse(path.begin(), path.end());
    return path;
}

bool image_plan::reaches_mapped_file() const {
    return std::ranges::any_of(outside_, [](const auto& outer) {
        const mapping_record* const record = map_record_of(outer.first);
        return record && record->use != mapping_record::kind::externalised;
    });
}

// The first call does the numbering, and before_group_ shows that it is done. Pockets in the heap
// are numbered by address; those outside follow in the order of the map, which keeps each number.
// Groups without marks are not written and stay 0.
const std::vector<const pocket*>& image_plan::pockets() {
    if (before_group_) return pockets_;
    before_group_.reset(static_cast<word*>(std::calloc(marks_.groups, sizeof(word))));
    if (!before_group_) ws_refuse(why::insufficient_resources);
    for (word group = 0; group < marks_.groups; ++group) {
        word bits = marks_.bits_of(group);
        if (bits != 0) before_group_[group] = pockets_.size();
        for (; bits != 0; bits &= bits - 1)
            pockets_.push_back(ws_after(ws_heap.start, group * word_marks::group + std::countr_zero(bits)));
    }
    for (auto& [p, number] : outside_) {
        number = pockets_.size();
        pockets_.push_back(p);
    }
    return pockets_;
}

// If 7 pockets lie before the group and its marks are 10110 in binary, the pocket at bit 4 has two
// marks below it and gets number 9. An unmarked pocket of the heap would silently get the number
// of another.
word image_plan::number_of(const pocket* p) const {
    if (!ws_in_heap(p)) return outside_.at(p);
    const word at = ws_distance(ws_heap.start, p), group = at / word_marks::group;
    return before_group_[group] + std::popcount(marks_.bits_of(group) & ((word(1) << at % word_marks::group) - 1));
}

word image_plan::lay_out(use purpose) {
    purpose_ = purpose;
    offsets_.resize(pockets().size());
    if (purpose == use::shared) {
        order_.resize(pockets_.size());
        std::iota(order_.begin(), order_.end(), 0);
        std::ranges::stable_sort(order_, {}, [this](word number) { return kind_and_size(pockets_[number]); });
    }
    word end = 0;
    for (word i = 0; i < pockets_.size(); ++i) {
        const word number = order_.empty() ? i : order_[i];
        offsets_[number] = end + gap_before(pockets_[number], end);
        end = offsets_[number] + words_of(pockets_[number]);
    }
    end_ = end;
    return end * sizeof(word);
}

held image_plan::address_of(held value, word base) const {
    return value.is_pocket() ? held::immediate(base + offsets_[number_of(value.get())] * sizeof(word)) : value;
}

void image_plan::prepare_head(pocket* copy, std::int64_t words) const {
    // A negative length says that the block is in use; a positive one would make it free. It is
    // the length that lay_out() counted, which for an array can differ from that of its block.
    copy->length = -words;
    if (copy->is_plain()) copy->type &= ~type_flag::mapped;
    if (purpose_ != use::shared) return;
    copy->count += pinned_count;
    // Nobody may narrow a shared array where it lies.
    if (copy->is_plain() && !(copy->type & type_flag::squeezed)) copy->type |= type_flag::keep_type;
}

void image_plan::translate(pocket* copy, const pocket* original, word base) const {
    // The last word is found through the new length, so prepare_head() must have run before.
    if (original->is_plain()) return clear_spare_bits(original, copy->words()[-copy->length - 1]);
    const bool emptied = !emptied_.empty() && emptied_.contains(original);
    each_pointer(copy, [&](held& pointer) {
        const bool stays = emptied ? is_kept_in_stand_in(copy, pointer) : !is_cut(copy, pointer);
        pointer = stays ? address_of(pointer, base) : held{};
    });
    if (!emptied || !is_name(copy)) return;
    static_cast<symtab_entry*>(copy)->classify(name_class::undefined);
    copy->type &= ~(symtab_entry::threaded | symtab_entry::localised);
}

const pocket* image_plan::place_in(const heap_image& image, const pocket* p) const {
    return ws_after(image.start, offsets_[number_of(p)]);
}

register_block image_plan::emit(word base, const sink& put) const {
    block_buffer buffer(put, end_);
    image_checksum checksum;
    long_array_checksum items;
    word end = 0;
    for (word i = 0; i < pockets_.size(); ++i) {
        const word number = order_.empty() ? i : order_[i];
        const pocket* const p = pockets_[number];
        if (offsets_[number] != end) buffer.append(&free_block_of_one, 1);
        const std::int64_t words = words_of(p);
        const bool in_pieces = image_checksum::is_long(p, words);
        const word first_piece = in_pieces ? words_in<pocket> + p->rank() : words;
        const auto copy = reinterpret_cast<pocket*>(buffer.append(p->words(), first_piece));
        prepare_head(copy, words);
        if (!in_pieces) translate(copy, p, base);
        checksum.add(copy);
        // The middle of a long array goes to the sink straight from the workspace. Of 1000 words
        // with 4 for header and shape, 4 are buffered, 995 go directly, and the last is copied,
        // because its spare bits are cleared and the original must not change. The flush keeps the
        // bytes in order.
        if (in_pieces) {
            buffer.flush();
            const word middle = words - first_piece - 1;
            items.add(p->words() + first_piece, middle);
            put(p->data(), middle * sizeof(word));
            word* const last = buffer.append(p->words() + words - 1, 1);
            clear_spare_bits(p, *last);
            items.add(last, 1);
        }
        end = offsets_[number] + words;
    }
    buffer.flush();

    register_block roots = roots_;
    each_root(roots, [&](held& root) { root = address_of(root, base); });
    // Slots keep their values only. The companion of `code` points into the same pocket, so it is
    // put back at its old distance from the value's new address.
    for (slot* s = &roots.code; s != &roots.code + register_count; ++s) *s = {s->value};
    if (roots_.code.is_pocket() && roots_.code.companion)
        roots.code.companion =
            roots.code.value.as<std::uint8_t>() + (roots_.code.companion - roots_.code.value.as<std::uint8_t>());
    roots.length = reg.length;
    long_array_checksum::kept_in(roots) = items.value();
    // This comes last, as it covers the other roots and the checksum of the long arrays among
    // them.
    roots.checksum = checksum.with_roots(roots);
    return roots;
}

heap_image image_plan::to_image() {
    const word bytes = lay_out();
    heap_image image(bytes);
    auto to = reinterpret_cast<std::uint8_t*>(image.start);
    // The base is the image's own memory, so its pointers are valid where they lie. emit() gives
    // the bytes without holes, which lets `to` simply move on.
    image.roots = emit(reinterpret_cast<word>(image.start), [&to](const void* from, word count) {
        std::memcpy(std::exchange(to, to + count), from, count);
    });
    image.end_at(bytes);
    return image;
}

} // namespace zalvor
