// The colours of a whole source. A line is coloured when it is first asked for. What it says to the lines around it is
// read again only from a changed line on, and no further than until it says the same as before; so a change in a
// hundred thousand lines costs what the lines that show cost.
#pragma once

#include "session/coloured_line.h"
#include "session/colouring/line_facts.h"
#include "session/text/text_edit.h"

#include <functional>
#include <memory>
#include <utility>

namespace zalvor {

struct local_names { // of a traditional function, in order
    std::vector<std::u32string> names, labels;
    std::size_t hash = 0;
};

// The keywords of one control structure follow each other in a ring, from the first one to the last and back.
struct placed_keyword {
    int line;
    line_keyword keyword;
    std::uint8_t depth = 0;
    int next = none; // in the list of all keywords

    static constexpr int none = -1; // it has no partner
};

// How far the lines have been read, each with what the line above says to it. All lines before next() are right. When
// line 10 of a hundred changes, those behind it are cut off: next() is 10, and that line is read again. If it says the
// same as before to line 11, all the others are right again at once; else line 11 is read again, and so on.
class reading_progress {
    int next_ = 0;
    line_range cut_off_ = {};

  public:
    int next() const { return next_; }
    void go_on(bool next_hears_the_same) { // the line next() is right: it hears the same, or has been read again
        next_ = next_hears_the_same && cut_off_.contains(next_) ? std::exchange(cut_off_, {}).end() : next_ + 1;
    }
    void lines_changed(line_range was, int now);
};

class source_colours : public text_watcher {
    text_lines& lines_; // their notes say what was read, and go when a text changes
    source_kind kind_;
    reading_progress reading_;

    // What is made of many lines is good as long as the text has the revision of which it was made.
    std::uint64_t revision_ = 1, structure_revision_ = 0;
    std::vector<placed_keyword> structure_;
    struct {
        std::uint64_t revision = 0;
        line_range lines = {};
        std::shared_ptr<const local_names> names;
    } function_; // the latest one that was asked for

  public:
    source_colours(text_lines& lines, source_kind kind) : lines_(lines), kind_(kind) {}

    source_kind kind() const { return kind_; }

    // What a name is that is not local, when the source belongs to an object: one of its members, or `name`.
    std::function<colour_code(std::u32string_view name)> member_code;

    // Who writes from the top is shown what he has yet to close, and that alone. Else all that fails is marked:
    // whatever follows the first keyword without a partner.
    bool is_being_written = false;

    void set_kind(source_kind kind);

    const std::vector<colour_code>& codes(int line);
    const line_facts& facts(int line);
    const local_names* locals_at(int line); // null: no traditional function stands there

    // Pairs the keywords of the whole source, which is best done when nothing else is to do. Answers the lines between
    // which colours have changed by it.
    line_range pair_keywords();
    bool is_paired() const { return structure_revision_ == revision_; }
    const std::vector<placed_keyword>& structure(); // in order

    void lines_changed(line_range was, int now) override;

  private:
    struct notes;
    notes& notes_of(int line);
    void read_up_to(int line);
    line_range function_around(int line);
    std::vector<placed_keyword> all_keywords();
};

} // namespace zalvor
