// Balanced binary trees over pockets that carry their own links. A user of the tree says where these stand:
//   struct links {
//       static held& child(pocket* node, bool right);
//       static int balance(const pocket* node);          // height of the right subtree minus the left
//       static void set_balance(pocket* node, int b);    // -1, 0 or 1
//   };
// Nothing here allocates or counts references: the tree holds each node by exactly one link.
#pragma once

#include "memory/pocket.h"

namespace zalvor {

// An avl_tree is made for one `insert` or `remove`, whose way down it keeps. What lasts is the root link.
template <class Links> class avl_tree {
    static constexpr unsigned max_depth = 96; // more than any heap of words can reach

    held& root;
    held* path[max_depth]; // from the root down: the link to each node passed, and the side taken there
    bool side[max_depth];
    unsigned depth = 0;

    static held& child(pocket* p, bool right) { return Links::child(p, right); }

    // A node out of balance by 2 towards one side; true when the subtree became lower.
    static bool rotate(held& link, int excess) {
        pocket* p = link.get();
        const bool s = excess > 0;
        const int lean = s ? 1 : -1;
        pocket* q = child(p, s).get();
        const int balance = Links::balance(q);
        if (balance == -lean) {
            pocket* r = child(q, !s).get();
            child(q, !s) = child(r, s);
            child(r, s) = q;
            child(p, s) = child(r, !s);
            child(r, !s) = p;
            const int b = Links::balance(r);
            Links::set_balance(p, b == lean ? -lean : 0);
            Links::set_balance(q, b == -lean ? lean : 0);
            Links::set_balance(r, 0);
            link = r;
            return true;
        }
        child(p, s) = child(q, !s);
        child(q, !s) = p;
        link = q;
        Links::set_balance(p, balance == 0 ? lean : 0);
        Links::set_balance(q, balance == 0 ? -lean : 0);
        return balance != 0;
    }

    void step(held& link, bool right) {
        path[depth] = &link;
        side[depth++] = right;
    }

    // order(node) is below, at or above 0 as the wanted place lies left of, at or right of the node.
    template <class Order> held* descend(Order order) {
        held* link = &root;
        while (link->is_pocket()) {
            const int c = order(link->get());
            if (c == 0) return link;
            step(*link, c > 0);
            link = &child(link->get(), c > 0);
        }
        return link;
    }

  public:
    explicit avl_tree(held& root_link) : root(root_link) {}

    template <class Order> static pocket* find(held from, Order order) {
        while (from.is_pocket()) {
            const int c = order(from.get());
            if (c == 0) return from.get();
            from = child(from.get(), c > 0);
        }
        return nullptr;
    }

    // The node that already stands in the new one's place, or the new one.
    template <class Order> pocket* insert(pocket* node, Order order) {
        held* link = descend(order);
        if (link->is_pocket()) return link->get();
        child(node, false) = child(node, true) = {};
        Links::set_balance(node, 0);
        *link = node;
        while (depth-- > 0) {
            pocket* p = path[depth]->get();
            const int b = Links::balance(p) + (side[depth] ? 1 : -1);
            if (b == 2 || b == -2) {
                rotate(*path[depth], b);
                break;
            }
            Links::set_balance(p, b);
            if (b == 0) break;
        }
        return node;
    }

    // Takes a node out of the tree and returns it; null when none is at the place.
    template <class Order> pocket* remove(Order order) {
        held* link = descend(order);
        if (!link->is_pocket()) return nullptr;
        pocket* node = link->get();
        if (child(node, false).empty() || child(node, true).empty()) {
            *link = child(node, child(node, false).empty());
        } else { // the next node in order takes its place
            const unsigned at = depth;
            step(*link, true);
            held* last = &child(node, true);
            while (!child(last->get(), false).empty()) {
                step(*last, false);
                last = &child(last->get(), false);
            }
            pocket* next = last->get();
            *last = child(next, true);
            child(next, false) = child(node, false);
            child(next, true) = child(node, true);
            Links::set_balance(next, Links::balance(node));
            *link = next;
            if (depth > at + 1) path[at + 1] = &child(next, true);
        }
        while (depth-- > 0) {
            pocket* p = path[depth]->get();
            const int b = Links::balance(p) - (side[depth] ? 1 : -1);
            if (b == 2 || b == -2) {
                if (!rotate(*path[depth], b)) break;
                continue;
            }
            Links::set_balance(p, b);
            if (b != 0) break;
        }
        child(node, false) = child(node, true) = {};
        return node;
    }

    // Visits the nodes in order; the visitor may not change the tree.
    template <class Visit> static void each(held from, Visit visit) {
        pocket* above[max_depth];
        unsigned n = 0;
        while (from.is_pocket() || n > 0) {
            while (from.is_pocket()) {
                above[n++] = from.get();
                from = child(from.get(), false);
            }
            pocket* p = above[--n];
            from = child(p, true);
            visit(p);
        }
    }
};

} // namespace zalvor
