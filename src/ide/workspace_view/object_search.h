// Finding objects by what is known of them and by what they contain. The search goes on in short steps and keeps only
// names in between: meanwhile the workspace may change, or be another one.
#pragma once

#include "data/regex/ss.h"
#include "ide/workspace_view/object_list.h"
#include "memory/heap/weak_references.h"

#include <deque>
#include <functional>
#include <set>

namespace zalvor {

struct search_criteria {
    std::u32string look_in = {}; // empty: the root
    std::u32string named = {}, containing = {}, modified_by = {};
    unsigned flags = search_flag::match_case | search_flag::whole_words; // of the text that they contain
    bool by_names_used = false; // `containing` is sought among the names that functions use, and in no text
    class_mask classes = all_objects;
    bool with_session = false; // ⎕SE too, when the root is searched
    bool in_nested_spaces = true;
    std::optional<std::pair<std::int64_t, std::int64_t>> saved_between = {}; // seconds since 1970, both included
    std::optional<std::pair<std::int64_t, std::int64_t>> sized_between = {}; // bytes, both included
};

class object_search {
  public:
    object_search(search_criteria wanted, name_scope scope);

    // What the user is told if it can't begin; empty: all is well.
    const std::u32string& complaint() const { return complaint_; }

    // For about so long. False: it has ended. Hits, and objects that could not be examined, are added to the list.
    bool srch_step(double seconds, object_list& found);
    std::u16string searched_space() const { return waiting_.empty() ? std::u16string() : waiting_.front().path; }

  private:
    struct place {
        std::u16string path;
        std::vector<std::u16string> names = {}; // that are still to be examined, the next one last
        // Where the search began; 0: here. References that lead out of there are not followed.
        weak_handle outermost = 0;
        bool entered = false;
    };

    search_criteria wanted_;
    name_scope scope_;
    rx_search name_, content_, user_;
    std::u32string complaint_;
    std::deque<place> waiting_;
    std::set<weak_handle> searched_; // a namespace may be reached in several ways

    bool is_searched(std::u16string_view path) const;
    void enter(place& next, object_list& found);
    void examine(const place& in, const std::u16string& name, object_list& found);
    bool matches(const slot& entry) const;
    bool content_matches(const slot& entry) const;
    bool srch_function_matches(const slot& entry) const;
};

} // namespace zalvor
