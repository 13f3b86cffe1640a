/*
 * Hands out and takes back the unused ranges of a component file. The free blocks are nodes of two
 * AVL trees whose roots are in the header, and blocks of equal size hang in a chain from the one
 * of them that is in the tree by size. Allocation searches by size and cuts the front off a block;
 * release searches by offset and merges the range with free neighbours that touch it. A block is
 * found in the tree by size through its size, so it must leave that tree before the size changes
 * and enter it again afterwards.
 */
#include "files/component/engine/cf_space.h"

#include "codes/messages/component_messages.h"

namespace zalvor {

namespace {

using enum cf_tree_links::side;
// A chained block isn't itself in the tree by size, so its two child fields there are free to link
// it to its neighbours in the chain.
constexpr unsigned previous = left, next = right; // in a chain
// The bound also ends a descent where damaged links lead in a circle.
constexpr unsigned deepest = 64;                  // no balanced tree comes near it

[[noreturn]] void damaged(const cf_tie_record& f) { cf_error(f, err::file_damaged, why::damaged_free_tree); }

struct tree_search {
    file_offset equal = 0, below = 0, above = 0; // the nearest on each side are known when none is equal
    file_offset parent = 0;                      // of the equal one
};

// One of the two AVL trees.
class free_tree {
  public:
    static free_tree by_offset(cf_tie_record& f) { return {f, f.header.free_by_offset, &cf_free_node::by_offset}; }
    static free_tree by_size(cf_tie_record& f) { return {f, f.header.free_by_size, &cf_free_node::by_size}; }

    tree_search search(std::uint64_t sought) const {
        tree_search found;
        for (file_offset at = root, depth = 0; at != 0; ++depth) {
            if (depth == deepest) damaged(f);
            if (key(at) == sought) {
                found.equal = at;
                return found;
            }
            // Each step narrows one side. For 70 in a tree with 50 on top, 90 to its right and 60
            // to the left of 90: `below` is 50, `above` is 90, then `below` is 60, and the search
            // ends with 60 and 90.
            const unsigned side = side_of(sought, at);
            found.parent = (side == left ? found.above : found.below) = at;
            at = links(at).child[side];
        }
        return found;
    }

    // The key mustn't be in the tree yet: side_of sends an equal one to the right, and search
    // would then find only the upper of the two.
    void insert(file_offset block) {
        change(block) = {};
        root = insert(root, block, 0).top;
    }

    void erase(file_offset block) { root = erase(root, key(block), 0).top; }

    // Another block, whose key sorts the same, takes over the place of one.
    void replace(file_offset old, file_offset block) {
        // The links are copied with their balance, so nothing has to be rotated. Where the search
        // by its key ends at another block or at none, `old` has no place in this tree that could
        // be taken over.
        const tree_search found = search(key(old));
        if (found.equal != old) damaged(f);
        change(block) = links(old);
        (found.parent ? change(found.parent).child[side_of(key(old), found.parent)] : root) = block;
    }

  private:
    // What a recursive step hands back: the caller must link `top` into the parent, since a
    // rotation may have changed it. The height differs by one at most, up after an insertion and
    // down after a loss.
    struct subtree {
        file_offset top;
        bool height_changed;
    };

    free_tree(cf_tie_record& f, file_offset& root, cf_tree_links cf_free_node::* member)
        : f(f), root(root), member(member) {}

    const cf_tree_links& links(file_offset at) const { return cf_free_node_at(f, at).*member; }
    // Callers hold such references while they look up other nodes, so an entry of the cache has to
    // stay in its place when more are loaded.
    cf_tree_links& change(file_offset at) { return cf_free_node_to_change(f, at).*member; }
    // By offset a block is its own key, so that tree stays in order when a size changes; the tree
    // by size doesn't.
    std::uint64_t key(file_offset at) const {
        return member == &cf_free_node::by_offset ? at : cf_free_node_at(f, at).size;
    }
    unsigned side_of(std::uint64_t sought, file_offset at) const { return sought < key(at) ? left : right; }
    static unsigned other(unsigned side) { return side ^ 1; }

    // One side of `top` is deeper by two. The height has changed unless the deeper child was even.
    subtree rotate(file_offset top, unsigned deep) {
        const unsigned shallow = other(deep);
        cf_tree_links& upper = change(top);
        const file_offset child = upper.child[deep];
        cf_tree_links& middle = change(child);
        // Single rotation: the child comes up, and its inner subtree passes to the old top. An
        // even child occurs only after a loss; then both nodes still lean and the height stays as
        // it was.
        if (middle.balance != shallow) {
            const bool was_even = middle.balance == even;
            upper.child[deep] = std::exchange(middle.child[shallow], top);
            upper.balance = was_even ? deep : +even;
            middle.balance = was_even ? shallow : +even;
            return {child, !was_even};
        }
        // Double rotation, as the child leans inwards: with 10 on top, 30 to its right and 20 to
        // the left of 30, 20 comes up between the two. Its own subtrees are shared out to them,
        // and the node that gets the shorter one leans away from it.
        const file_offset grandchild = middle.child[shallow];
        cf_tree_links& lower = change(grandchild);
        middle.child[shallow] = std::exchange(lower.child[deep], child);
        upper.child[deep] = std::exchange(lower.child[shallow], top);
        upper.balance = lower.balance == deep ? shallow : +even;
        middle.balance = lower.balance == shallow ? deep : +even;
        lower.balance = even;
        return {grandchild, true};
    }

    // A rotation brings the subtree back to its height before the insertion, so the nodes further
    // up keep their balance.
    subtree after_growth(file_offset top, unsigned side, subtree grown) {
        cf_tree_links& node = change(top);
        node.child[side] = grown.top;
        if (!grown.height_changed) return {top, false};
        if (node.balance == side) return {rotate(top, side).top, false};
        node.balance = node.balance == even ? side : +even;
        return {top, node.balance != even};
    }

    // A node that was even now leans and keeps its height; one that leaned to the shrunk side
    // becomes even and lower. A rotation may leave the subtree lower too, so its answer goes up
    // unchanged.
    subtree after_loss(file_offset top, unsigned side, subtree shrunk) {
        cf_tree_links& node = change(top);
        node.child[side] = shrunk.top;
        if (!shrunk.height_changed) return {top, false};
        if (node.balance == other(side)) return rotate(top, other(side));
        node.balance = node.balance == even ? other(side) : +even;
        return {top, node.balance == even};
    }

    subtree insert(file_offset top, file_offset block, unsigned depth) {
        if (top == 0) return {block, true};
        if (depth == deepest) cf_error(f, err::file_damaged, why::damaged_component_tree);
        const unsigned side = side_of(key(block), top);
        return after_growth(top, side, insert(links(top).child[side], block, depth + 1));
    }

    subtree erase_leftmost(file_offset top, file_offset& erased, unsigned depth) {
        if (depth >= deepest) damaged(f);
        if (const file_offset lower = links(top).child[left])
            return after_loss(top, left, erase_leftmost(lower, erased, depth + 1));
        erased = top;
        return {links(top).child[right], true};
    }

    subtree erase(file_offset top, std::uint64_t sought, unsigned depth) {
        if (top == 0 || depth == deepest) damaged(f);
        const cf_tree_links node = links(top);
        if (key(top) != sought) {
            const unsigned side = side_of(sought, top);
            return after_loss(top, side, erase(node.child[side], sought, depth + 1));
        }
        // At least one of the two is 0, so the OR gives the other, or 0 where no child is left.
        if (node.child[left] == 0 || node.child[right] == 0) return {node.child[left] | node.child[right], true};
        // With two children, the next higher block takes over the links and the balance. They
        // still name the old right subtree, which after_loss exchanges for the rest of it.
        file_offset successor = 0;
        const subtree rest = erase_leftmost(node.child[right], successor, depth + 1);
        change(successor) = node;
        return after_loss(successor, right, rest);
    }

    cf_tie_record& f;
    file_offset& root;
    cf_tree_links cf_free_node::* member;
};

void set_previous(cf_tie_record& f, file_offset block, file_offset before) {
    if (block != 0) cf_free_node_to_change(f, block).by_size.child[previous] = before;
}

// A block of a size that the tree has takes the place of the one there, which becomes the first of the chain.
void enter_by_size(cf_tie_record& f, file_offset block) {
    // If A, B and C of one size are entered in this order, C is in the tree, its `chain` names B,
    // and B links back to C and on to A.
    free_tree sizes = free_tree::by_size(f);
    cf_free_node& node = cf_free_node_to_change(f, block);
    node.chain = sizes.search(node.size).equal;
    if (node.chain == 0) return sizes.insert(block);
    sizes.replace(node.chain, block);
    cf_free_node& old = cf_free_node_to_change(f, node.chain);
    set_previous(f, old.chain, node.chain);
    // `old.chain` still names the next block here; the marker may overwrite it only after it has
    // been copied.
    old.by_size = {{block, old.chain}, 0};
    old.chain = cf_free_node::chained;
}

void remove_by_size(cf_tie_record& f, file_offset block) {
    const cf_free_node node = cf_free_node_at(f, block);
    if (node.chain == cf_free_node::chained) {
        const file_offset before = node.by_size.child[previous], after = node.by_size.child[next];
        // The first of a chain needs its child fields for the tree, so its successor is in `chain`
        // and not in child[next].
        cf_free_node& earlier = cf_free_node_to_change(f, before);
        (earlier.chain == cf_free_node::chained ? earlier.by_size.child[next] : earlier.chain) = after;
        set_previous(f, after, before);
    } else if (node.chain != 0) {
        cf_free_node& heir = cf_free_node_to_change(f, node.chain);
        // This must come before replace, which overwrites the heir's chain links with the tree
        // links of the block.
        heir.chain = heir.by_size.child[next];
        free_tree::by_size(f).replace(block, node.chain);
    } else {
        free_tree::by_size(f).erase(block);
    }
}

// Answers its size.
std::uint64_t remove_block(cf_tie_record& f, file_offset block) {
    // The node is dropped last, because both removals still read it.
    const std::uint64_t size = cf_free_node_at(f, block).size;
    remove_by_size(f, block);
    free_tree::by_offset(f).erase(block);
    cf_cache_drop(f.free_nodes, block);
    return size;
}

void add_block(cf_tie_record& f, file_offset block, std::uint64_t size) {
    cf_cache_new(f.free_nodes, block, {size, {}, {}});
    enter_by_size(f, block);
    free_tree::by_offset(f).insert(block);
}

// The journal is written past the tail, and an abandoned update is cut off there: it must really be the tail.
void note_stored_tail(cf_tie_record& f) {
    // Noted once, before the first change to the trees: afterwards cf_tail may give another block.
    if (f.stored_tail != 0) return;
    const file_offset tail = cf_tail(f);
    if (cf_free_node_at(f, tail).size != f.layout.end_of_space() - tail) damaged(f);
    f.stored_tail = tail;
}

} // namespace

file_offset cf_tree_extreme(cf_tie_record& f, cf_tree_links::side side) {
    file_offset at = f.header.free_by_offset;
    for (unsigned depth = 0; depth < deepest; ++depth) {
        const file_offset further = cf_free_node_at(f, at).by_offset.child[side];
        if (further == 0) return at;
        at = further;
    }
    damaged(f);
}

bool cf_space_fits(cf_tie_record& f, file_offset block, std::uint64_t bytes) {
    const std::uint64_t size = cf_free_node_at(f, block).size;
    // A remainder too small for a node couldn't be listed as free. If a node took 32 bytes, a
    // block of 96 would fit 96 or at most 64, but not 80.
    return size == bytes || (size > bytes && size - bytes >= f.layout.node());
}

void cf_space_take(cf_tie_record& f, file_offset block, std::uint64_t bytes) {
    note_stored_tail(f);
    const std::uint64_t size = cf_free_node_at(f, block).size;
    const bool is_tail = block + size == f.layout.end_of_space();
    if (!cf_space_fits(f, block, bytes)) cf_error(f, err::file_full, why::insufficient_space_in_file);
    // Any other block must end at or before the tail; a size that reaches further comes from
    // damaged lists.
    if (!is_tail && (block > f.layout.end_of_space() - size || block + size > cf_tail(f))) damaged(f);
    if (size == bytes) return void(remove_block(f, block));

    const file_offset rest = block + bytes;
    // The node of the new tail must lie within the limit as well. This is tested before the trees
    // change, so a refusal leaves them as they were.
    if (is_tail && f.layout.large && f.header.size_limit != 0 && rest + f.layout.node() > f.header.size_limit)
        cf_error(f, err::file_full, why::file_size_limit_reached);
    // The rest lies between the same neighbours as the whole block did, so by offset a replacement
    // is enough. Its size is new, so by size it has to be entered afresh.
    remove_by_size(f, block);
    cf_cache_new(f.free_nodes, rest, {size - bytes, {}, {}});
    free_tree::by_offset(f).replace(block, rest);
    cf_cache_drop(f.free_nodes, block);
    enter_by_size(f, rest);
}

file_offset cf_space_alloc(cf_tie_record& f, std::uint64_t bytes) {
    bytes = cf_block_size(f, bytes);
    const free_tree sizes = free_tree::by_size(f);
    file_offset block = sizes.search(bytes).equal;
    if (block == 0) {
        // Without an exact match, the remainder must hold a node. With nodes of 32 bytes, a
        // request for 64 passes over a free block of 80 and takes one of 96 or the next larger.
        const tree_search roomy = sizes.search(bytes + f.layout.node());
        block = roomy.equal ? roomy.equal : roomy.above;
    }
    if (block == 0) cf_error(f, err::file_full, why::insufficient_space_in_file);
    cf_space_take(f, block, bytes);
    return block;
}

void cf_space_release(cf_tie_record& f, file_offset offset, std::uint64_t bytes) {
    note_stored_tail(f);
    bytes = cf_block_size(f, bytes);
    // The range must not touch used bookkeeping: a start that is already free, an overlap with a
    // free neighbour, or no free block above it, where at least the tail should be, is refused
    // before anything changes.
    const tree_search near = free_tree::by_offset(f).search(offset);
    const file_offset end_below = near.below ? near.below + cf_free_node_at(f, near.below).size : 0;
    if (!cf_is_block_offset(f, offset) || bytes % cf_offset_unit != 0 || near.equal || near.above == 0 ||
        near.above - offset < bytes || end_below > offset)
        cf_error(f, err::file_damaged, why::unable_to_free_space_within_file);
    // With 256 to 320 and 384 to 512 free, releasing 64 bytes at 320 first absorbs the upper
    // block, which makes 192, and then grows the lower one from 64 to 256 bytes.
    if (near.above == offset + bytes) bytes += remove_block(f, near.above);
    if (end_below != offset) return add_block(f, offset, bytes);
    remove_by_size(f, near.below);
    cf_free_node_to_change(f, near.below).size += bytes;
    enter_by_size(f, near.below);
}

void cf_free_space_init(cf_tie_record& f, file_offset tail,
                        const std::vector<std::pair<file_offset, file_offset>>& gaps) {
    f.free_nodes = {};
    f.header.free_by_offset = f.header.free_by_size = 0;
    // The tail comes first, because cf_space_release insists on a free block above. Each gap must
    // have room for a node: a smaller one would be rounded up into what follows it.
    add_block(f, tail, f.layout.end_of_space() - tail);
    for (const auto& [start, end] : gaps) cf_space_release(f, start, end - start);
}

} // namespace zalvor
