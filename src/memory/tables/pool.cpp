#include "memory/tables/pool.h"

#include "memory/constants.h"
#include "memory/heap/memory1.h"
#include "memory/heap/release.h"
#include "memory/tables/avl.h"
#include "memory/values/fsup.h"
#include "memory/values/squeeze.h"
#include "runtime/syserror.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace zalvor {

namespace {

constexpr word node_type = 0xC001; // a pocket for names, with a name class that no name has
constexpr unsigned balance_shift = 25;
constexpr unsigned outside_tree = 2; // a balance of its own for the root record and for nodes under way

unsigned balance_bits(const pocket* p) { return p->type >> balance_shift & 3; }

struct pool_links {
    static held& child(pocket* p, bool right) {
        auto node = static_cast<pool_node*>(p);
        return right ? node->right : node->left;
    }
    static int balance(const pocket* p) { return balance_bits(p) == 3 ? -1 : int(balance_bits(p)); }
    static void set_balance(pocket* p, int b) {
        p->type = (p->type & ~(word(3) << balance_shift)) | word(b & 3) << balance_shift;
    }
};
using tree = avl_tree<pool_links>;

held& tree_root() { return reg.pool.as<pool_node>()->left; }

// The pocket that a cell stands for.
const pocket* behind_cells(const pocket* p) {
    while (p && p->kind() == pocket_class::cell) p = static_cast<const short_cell*>(p)->value.get();
    return p;
}

int compare(const pocket* a, const pocket* b) {
    a = behind_cells(a);
    b = behind_cells(b);
    if (a == b) return 0;
    if (!a || !b) return a ? 1 : -1;
    const std::int64_t words = a->block_words();
    if (words != b->block_words()) return words > b->block_words() ? 1 : -1;
    const word type_a = a->type & ~type_flag::held, type_b = b->type & ~type_flag::held;
    if (type_a != type_b) return type_a > type_b ? 1 : -1;
    for (std::int64_t i = 3; i < words; ++i)
        if (a->words()[i] != b->words()[i]) return a->words()[i] > b->words()[i] ? 1 : -1;
    return 0;
}

auto order_of(const pocket* value) {
    return [value](const pocket* node) { return compare(value, static_cast<const pool_node*>(node)->value.get()); };
}

// Equal values must be equal word by word: narrowest type, and nothing behind the last item.
void make_canonical(pocket* p) {
    if (!p->is_plain() || p->type & type_flag::mapped) return;
    pock_squeeze(p);
    const element_info& info = info_of(p->element());
    const word bits = p->item_count() << info.log2_bits;
    std::uint8_t* const data = p->data();
    const auto end = reinterpret_cast<std::uint8_t*>(p->words() + p->block_words());
    std::uint8_t* tail = data + bits / 8;
    if (bits % 8 != 0) *tail++ &= 0xFF00 >> (bits % 8);
    std::memset(tail, 0, end - tail);
}

void free_node(pool_node* node) {
    if (!node->left.empty() || !node->right.empty()) fatal_syserror(syserror::pool_node_linked);
    pock_release(node->value);
    ws_free(node);
}

} // namespace

void pool_init() {
    const word type = word(pocket_class::name) | word(outside_tree) << balance_shift;
    pocket* const root = ws_new_record(pool_node::words_long, type);
    pock_release(reg.pool);
    reg.pool = root;
    pool_node_prerelease = pool_node_release;
}

pool_node* pool_intern(pool_mode mode, slot& value) {
    make_canonical(value.get());
    if (mode == pool_mode::find) return static_cast<pool_node*>(tree::find(tree_root(), order_of(value.get())));

    auto node = static_cast<pool_node*>(ws_alloc(pool_node::words_long)); // now: nothing may move during the descent
    node->type = node_type;
    node->count = 1; // the tree's link
    node->value = {};
    auto found = static_cast<pool_node*>(tree(tree_root()).insert(node, order_of(value.get())));
    if (found == node)
        node->value = pock_share(value.value);
    else
        ws_free(node);
    return found;
}

held pool_loose_node(slot& value) {
    const auto node = static_cast<pool_node*>(ws_alloc(pool_node::words_long));
    node->type = node_type | word(outside_tree) << balance_shift;
    node->count = 1;
    node->left = node->right = {};
    node->value = value.give();
    return node;
}

void pool_take_in() {
    if (tree_root()) return;
    ws_for_each_block([](pocket* p) {
        const auto node = static_cast<pool_node*>(p);
        if (p->kind() == pocket_class::name && pool_is_node(p) && node->value && balance_bits(p) != outside_tree) {
            if (tree(tree_root()).insert(node, order_of(node->value.get())) == node)
                ++node->count;
            else
                node->type = node_type | word(outside_tree) << balance_shift;
        }
        return ws_after(p, p->block_words());
    });
}

// Called when a node's count has fallen to 1 or 0. A node in the tree goes at 1, since only the tree refers to it then,
// and any other at 0. It is freed here, so the answer is null. The caller frees only the root record, which has no
// value and lets go of the whole tree.
pocket* pool_node_release(pocket* p) {
    auto node = static_cast<pool_node*>(p);
    if (held(node) == reg.pool || node->value.empty()) {
        if (node->count != 0) return nullptr;
        std::vector<pool_node*> nodes;
        tree::each(node->left, [&](pocket* n) { nodes.push_back(static_cast<pool_node*>(n)); });
        node->left = {};
        for (pool_node* n : nodes) {
            n->left = n->right = {};
            n->type = node_type | word(outside_tree) << balance_shift;
            if (--n->count == 0) free_node(n);
        }
        return node;
    }
    if (balance_bits(node) != outside_tree) {
        if (tree(tree_root()).remove(order_of(node->value.get())) != node) fatal_syserror(syserror::not_in_pool);
    } else if (node->count != 0) {
        return nullptr;
    }
    free_node(node);
    return nullptr;
}

void pool_check_order() {
    const pocket* before = nullptr;
    tree::each(tree_root(), [&](pocket* p) {
        const pocket* value = static_cast<pool_node*>(p)->value.get();
        if (before && compare(before, value) >= 0) fatal_syserror(syserror::pool_out_of_order);
        before = value;
    });
}

word pool_bytes() {
    word bytes = sizeof(pool_node);
    tree::each(tree_root(), [&](pocket*) { bytes += sizeof(pool_node); });
    return bytes;
}

void pool_values() {
    const word count = pool_bytes() / sizeof(pool_node) - 1;
    if (count == 0) return reg.result.set(pock_empty_numeric());
    reg.result.set(pock_new(element_type::nested, 1, count));
    held* item = reg.result->items();
    tree::each(tree_root(), [&](pocket* p) { *item++ = pock_share(static_cast<pool_node*>(p)->value); });
}

} // namespace zalvor
