// What spaces lead to, and whether anything else leads there: so those that only hold each other are known.
#pragma once

#include "memory/layouts.h"

#include <span>
#include <unordered_map>
#include <vector>

namespace zalvor {

// A name in the space around it leads there, and so on up to the top: it lives, whoever else refers to it.
bool ns_is_led_to_by_names(const space_record* space);

class space_contents {
  public:
    explicit space_contents(space_record* space); // with what lies in it

    // These spaces, each of which the caller holds once, and all spaces to which they refer and no name leads. Beyond
    // so many pockets the walk gives up, and nothing counts as garbage.
    space_contents(std::span<space_record* const> spaces, std::int64_t most_pockets);

    std::int64_t size() const { return std::int64_t(outside_.size()); }
    // What leads to the space and is referred to from elsewhere; null: it is garbage. Not for walks that may give up.
    pocket* use_of(space_record* space);
    word references_within(pocket* p) { return p->count - word(outside_[p]); }
    bool is_only_data() const { return is_only_data_; } // nobody notices when it goes; for walks through one space
    std::vector<space_record*> garbage();               // all of which that is true

  private:
    using meeting = bool (*)(space_contents&, pocket*); // true: it is to be entered
    static inline space_contents* walking;              // walkers carry no argument

    space_record* const around_ = nullptr; // null: spaces that no name leads to belong here
    const std::int64_t most_pockets_;
    // How often each pocket is referred to from elsewhere. After find_living() all that live have more than 0.
    std::unordered_map<pocket*, std::int64_t> outside_;
    std::vector<pocket*> waiting_;
    meeting meet_ = nullptr;
    bool knows_living_ = false, is_only_data_ = true;

    void add(space_record* space, word references_of_caller);
    void count_references();
    // What is referred to from elsewhere, and all that this leads to. It ends with whatever leads to `sought`.
    pocket* find_living(space_record* sought);
    void follow(meeting meet, std::size_t waiting_before = 0);
    bool belongs(held value);
    static void pointer(held& value);
    static void enter(pocket* p);
    static void enter_table(held sentinel);
};

} // namespace zalvor
