/*
 * Keeps one array in a file as a tree of blocks, with its root in the header's `index_root`. A
 * large nested array becomes a node with the offsets of its items' blocks, and other values become
 * leaves in the form of components. A write compares the new value with the former one by
 * identity, keeps the blocks of shared items and writes the others to free space. It commits the
 * new root before it releases what was replaced, and then commits again.
 */
#include "files/component/engine/cf_xa.h"

#include "codes/messages/component_messages.h"
#include "data/serial/partner.h"
#include "files/component/engine/cf_block.h"
#include "files/component/engine/cf_check.h"
#include "files/component/engine/cf_journal.h"
#include "files/component/engine/cf_space.h"
#include "memory/heap/long_work.h"
#include "memory/layouts.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"

#include <unordered_set>

namespace zalvor {

namespace {

constexpr word least_split_bytes = 8197; // serialised; a nested array that takes less is stored in one piece
// Below the first limit a nested array is stored in one piece, whatever its size. The second, far
// higher one bounds the recursion when reading.
constexpr unsigned deepest_split = 16, deepest_read = 256;

// As stored: minus the number of slots, the rank, the slots, the shape.
struct array_node {
    std::vector<std::uint32_t> slots; // one, without an offset, when there are no items
    std::vector<word> shape;

    static constexpr unsigned head_fields = 2, field_bytes = 4;
    // A 2 by 3 array has six slots and two lengths, so it takes 4 * (2 + 6 + 2) = 40 bytes.
    std::uint64_t size() const { return field_bytes * (head_fields + slots.size() + shape.size()); }
    word item_count() const { return pock_shape_count(unsigned(shape.size()), shape.data()); }
};

// One reader serves one pass over a tree: it remembers each block it visits, and meeting one again
// counts as damage.
class tree_reader {
  public:
    explicit tree_reader(cf_tie_record& f) : f(f), file_size(cf_file_size(f)) {}

    void read(file_offset block, slot& value, unsigned depth = 0) {
        const std::optional<array_node> node = visit(block, depth);
        if (!node) return cf_component_read(f, block, value);
        temp_entry array, item;
        pock_new_shaped(array, element_type::nested, unsigned(node->shape.size()), node->shape.data());
        for (word i = 0; i < node->slots.size(); ++i) {
            // The single slot of an empty array holds no offset and must not be followed.
            if (node->item_count() == 0)
                item.set(pock_empty_numeric());
            else
                read(node->slots[i], item, depth + 1);
            if (!item.is_pocket() || !(item->is_array() || item->whole_type() == null_type_word)) damaged();
            array->items()[i] = item.give();
        }
        pock_simplify(array);
        value.take(array);
    }

    // The items come before their node, whose slots have already been copied to memory, so `tell`
    // may release each block it is given.
    void walk(file_offset block, const cf_xa_visitor& tell, unsigned depth = 0) {
        const std::optional<array_node> node = visit(block, depth);
        if (node && node->item_count() != 0)
            for (const file_offset item : node->slots) walk(item, tell, depth + 1);
        tell(block, cf_block_size(f, node ? node->size() : leaf_size(block)), !node);
    }

    // Nothing for a leaf, which begins with its length.
    std::optional<array_node> visit(file_offset block, unsigned depth) {
        ws_work_on();
        if (depth == deepest_read || !visited.insert(block).second) damaged();
        std::int32_t head[array_node::head_fields];
        cf_file_read_near(f, block, head, sizeof head);
        // The sign tells the two kinds of block apart: a node begins with its negated number of
        // slots.
        if (head[0] >= 0) return {};
        // Widened before the negation, as the lowest 32-bit value has no positive counterpart in
        // 32 bits.
        const word slots = word(-std::int64_t(head[0])), rank = std::uint32_t(head[1]);
        // Tested before the vector is made, so that a damaged count can't ask for more slots than
        // the file could hold.
        if (rank > max_rank || slots > file_size / array_node::field_bytes) damaged();
        std::vector<std::uint32_t> fields(slots + rank);
        cf_file_read(f, block + sizeof head, fields.data(), fields.size() * array_node::field_bytes);
        const array_node node{{fields.begin(), fields.begin() + slots}, {fields.begin() + slots, fields.end()}};
        // The shape must account for the slots, with one slot for no items; read and replace index
        // by slot and rely on it.
        if (std::max<word>(node.item_count(), 1) != slots) damaged();
        return node;
    }

  private:
    [[noreturn]] void damaged() const { cf_error(f, err::file_damaged, why::damaged_component_tree); }

    std::uint64_t leaf_size(file_offset block) {
        std::uint32_t length;
        cf_file_read_near(f, block, &length, sizeof length);
        if (length % cf_offset_unit != 0) damaged();
        return f.layout.component_header() + length;
    }

    cf_tie_record& f;
    const std::uint64_t file_size;
    std::unordered_set<file_offset> visited;
};

file_offset cf_xa_write_node(cf_tie_record& f, const array_node& node) {
    // Rounded up to the least block size, so that there are enough bytes for the part held back
    // below.
    byte_run bytes(cf_block_size(f, node.size()));
    field_writer out(bytes.data(), false);
    out.put(-node.slots.size(), array_node::field_bytes);
    out.put(node.shape.size(), array_node::field_bytes);
    for (const file_offset item : node.slots) out.put(item, array_node::field_bytes);
    for (const word length : node.shape) out.put(length, array_node::field_bytes);

    const file_offset block = cf_space_alloc(f, bytes.size());
    const unsigned kept = f.layout.node(); // the first bytes are written at the commit: see pending_starts
    cf_file_write(f, block + kept, bytes.data() + kept, bytes.size() - kept);
    cf_block_start start{};
    std::copy_n(bytes.begin(), kept, start.begin());
    f.pending_starts.emplace_back(block, start);
    return block;
}

// Collects the blocks that the new tree no longer uses, but frees none until release_replaced is
// called.
class tree_update {
  public:
    tree_update(cf_tie_record& f, const cf_stamp& stamp) : f(f), stamp(stamp), old_tree(f) {}

    // The block that is to stand for the value, in place of the one that holds `before`.
    file_offset replace(file_offset block, const slot& before, slot& value, unsigned depth = 0) {
        // Identity decides, not content: an equal value in another place in memory is written
        // again.
        if (value.value == before.value) return block;
        std::optional<array_node> node = may_share_items(before, value) ? old_tree.visit(block, depth) : std::nullopt;
        if (!node || node->item_count() != value->item_count()) {
            // Nothing below this block can be kept, so the whole subtree is noted for release.
            old_subtrees.push_back(block);
            return write(value, depth);
        }
        // Only the node itself is replaced here; each item decides about its own block.
        old_nodes.emplace_back(block, cf_block_size(f, node->size()));
        for (word i = 0; i < node->slots.size(); ++i) {
            if (value->items()[i] == before->items()[i]) continue;
            temp_entry old{pock_share(before->items()[i])}, item{pock_share(value->items()[i])};
            node->slots[i] = std::uint32_t(replace(node->slots[i], old, item, depth + 1));
        }
        // The number of items is the same, but the shape may differ: turning 2 by 3 into 3 by 2
        // with the same items writes just one node.
        node->shape.assign(value->shape(), value->shape() + value->rank());
        return cf_xa_write_node(f, *node);
    }

    void release_replaced() {
        // cf_xa_walk makes a new reader, which it must: `old_tree` may have visited these roots
        // already and would report damage.
        for (const file_offset root : old_subtrees)
            cf_xa_walk(f, root,
                       [this](file_offset block, std::uint64_t size, bool) { cf_space_release(f, block, size); });
        for (const auto& [block, size] : old_nodes) cf_space_release(f, block, size);
    }

  private:
    static bool may_share_items(const slot& before, const slot& value) {
        return before && before->is_nested() && value->is_nested() && value->item_count() != 0 &&
               before->item_count() == value->item_count();
    }

    file_offset write(slot& value, unsigned depth) {
        // Each level is measured anew: a nested array of 8196 bytes becomes one leaf, while one of
        // 8197 is split and its items are judged in turn.
        const bool splits = value->is_nested() && value->item_count() != 0 && depth < deepest_split &&
                            wsfile_partner_measure_value(value).bytes >= least_split_bytes;
        if (!splits) return cf_component_write_new(f, value, {cf_external_leaf, stamp});
        // The count is stored negated in a signed field of four bytes.
        if (value->item_count() > INT32_MAX) err_signal(err::limit);
        array_node node{std::vector<std::uint32_t>(value->item_count()),
                        {value->shape(), value->shape() + value->rank()}};
        for (word i = 0; i < node.slots.size(); ++i) {
            temp_entry item{pock_share(value->items()[i])};
            node.slots[i] = std::uint32_t(write(item, depth + 1));
        }
        return cf_xa_write_node(f, node);
    }

    cf_tie_record& f;
    const cf_stamp stamp;
    tree_reader old_tree;
    std::vector<file_offset> old_subtrees;
    std::vector<std::pair<file_offset, std::uint64_t>> old_nodes; // with their sizes
};

// There is no journal: a kill or a failed write leaves lists of free places that name used ones. The tree is whole, and
// what it doesn't use is free.
void reckon_free_space(cf_tie_record& f) {
    const cf_findings found = cf_check(f, cf_check_depth::structure);
    // With a damaged index the used blocks aren't all known, and calling the rest free could give
    // away data.
    if (!found.sound() && !found.problems[cf_findings::index]) {
        std::vector<std::pair<file_offset, file_offset>> gaps;
        file_offset reached = 0;
        for (const cf_extent& e : found.extents) {
            if (e.kind == cf_extent::free_block) continue;
            // If nodes took 32 bytes and 0 to 512, 640 to 704 and 720 to 800 were in use, 512 to
            // 640 would become a gap, the 16 bytes at 704 would stay unlisted, and the tail would
            // begin at 800.
            if (e.start >= reached + f.layout.node()) gaps.emplace_back(reached, e.start);
            // The maximum keeps `reached` from going back where one extent lies within another.
            reached = std::max(reached, e.end);
        }
        cf_free_space_init(f, reached, gaps);
        cf_commit(f);
    }
    f.space_reckoned = true;
}

} // namespace

void cf_xa_read(cf_tie_record& f, slot& value) {
    if (f.header.index_root == 0) err_signal(err::value);
    tree_reader(f).read(f.header.index_root, value);
}

// `before` must be the value that the stored root stands for, since its shared items decide which
// blocks are kept.
void cf_xa_write(cf_tie_record& f, slot& value, const slot& before, const cf_stamp& stamp) {
    if (!f.space_reckoned) reckon_free_space(f);
    tree_update update(f, stamp);
    const file_offset root = update.replace(f.header.index_root, before, value);
    f.header.index_root = root;
    cf_commit(f);
    // Until the commit above, the stored root leads to the old tree, so its blocks may be given up
    // only now. The second commit stores the lists that name them as free.
    update.release_replaced();
    cf_commit(f);
}

void cf_xa_walk(cf_tie_record& f, file_offset root, const cf_xa_visitor& visit) {
    // A file without a value has root 0, which a first write also notes as replaced; there is
    // nothing to visit then.
    if (root != 0) tree_reader(f).walk(root, visit);
}

} // namespace zalvor
