/*
 * Moves each added text to the front of a list without duplicates, and holds one such list for
 * searches and another for replacements, both created at first use.
 */
#include "ide/find/search_history.h"

#include <algorithm>

namespace zalvor {

std::vector<std::u32string> search_history::texts() const {
    std::vector<std::u32string> texts;
    for (const searched_text& one : entries_) texts.push_back(one.text);
    return texts;
}

void search_history::swin_find_history_add(std::u32string_view text, unsigned options) {
    if (text.empty()) return;
    searched_text latest{std::u32string(text), options};
    // Only the text is compared, so searching it again with other options replaces the old entry.
    std::erase_if(entries_, [&](const searched_text& known) { return known.text == latest.text; });
    entries_.insert(entries_.begin(), std::move(latest));
    entries_.resize(std::min(entries_.size(), longest));
}

search_history& swin_searched() {
    static search_history history;
    return history;
}

search_history& swin_replacements() {
    static search_history history;
    return history;
}

} // namespace zalvor
