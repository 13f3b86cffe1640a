/*
 * Follows a stream of symbols down a tree built once from the idiom rows, so that an idiom is
 * known at its last symbol without looking back. Each symbol moves the partial matches one node
 * down and drops those with no such child. The tree is shared, while a tracker holds nodes and
 * starts only.
 */
#include "syntax/source/source_idioms.h"

#include "codes/idiom_rows.h"

#include <vector>

namespace zalvor {

namespace {

// All idioms as a tree of their symbols. The first node stands before them.
class idiom_tree {
    // Nodes link by index. The root, 0, is nobody's child or sibling, so 0 can end both lists.
    struct node {
        char16_t symbol;
        bool ends_idiom = false;
        std::uint16_t child = 0, sibling = 0;
    };
    std::vector<node> nodes_{{0}};

  public:
    idiom_tree() {
        for (const idiom_row& row : idiom_rows) {
            std::uint16_t at = 0;
            for (std::u16string_view rest = row.text; !rest.empty();) {
                constexpr std::u16string_view half = u"0.5";
                const bool is_half = rest.starts_with(half);
                at = add(at, is_half ? idiom_tracker::half : rest[0]);
                rest.remove_prefix(is_half ? half.size() : 1);
            }
            if (at != 0) nodes_[at].ends_idiom = true;
        }
    }

    std::uint16_t find(std::uint16_t parent, char16_t symbol) const {
        std::uint16_t at = nodes_[parent].child;
        while (at != 0 && nodes_[at].symbol != symbol) at = nodes_[at].sibling;
        return at;
    }
    bool ends_idiom(std::uint16_t at) const { return nodes_[at].ends_idiom; }

  private:
    std::uint16_t add(std::uint16_t parent, char16_t symbol) {
        if (const std::uint16_t known = find(parent, symbol)) return known;
        // The new node goes before its siblings: it takes over the parent's first child as its
        // sibling.
        nodes_.push_back({symbol, false, 0, nodes_[parent].child});
        return nodes_[parent].child = std::uint16_t(nodes_.size() - 1);
    }
};

const idiom_tree& idioms() {
    static const idiom_tree tree;
    return tree;
}

char16_t as_in_idioms(char16_t symbol) {
    if (symbol == u'^') return u'∧';
    return symbol == u'∣' ? u'|' : symbol;
}

} // namespace

void idiom_tracker::feed(char16_t symbol, std::size_t token_start) {
    symbol = as_in_idioms(symbol);
    // Each symbol may begin an idiom, so a match at the root joins before all are moved on.
    if (count_ < matches_.size()) matches_[count_++] = {0, token_start};
    std::uint8_t kept = 0;
    for (std::uint8_t i = 0; i < count_; ++i)
        if (const std::uint16_t next = idioms().find(matches_[i].node, symbol))
            matches_[kept++] = {next, matches_[i].start};
    count_ = kept;
}

std::optional<std::size_t> idiom_tracker::completed() const {
    // The oldest match stands first, so the longest idiom wins when several end together.
    for (std::uint8_t i = 0; i < count_; ++i)
        if (idioms().ends_idiom(matches_[i].node)) return matches_[i].start;
    return {};
}

} // namespace zalvor
