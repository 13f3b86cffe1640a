/*
 * Rewrites a pattern in one pass: each step takes a piece off the front of rest_ and appends it,
 * changed or not, to text_. Whether a bracketed class is open decides which reader takes the next
 * piece, and both leave escapes to the same method. Comments, quotations and braced escapes are
 * copied whole, so that a bracket or hash inside them does not change the state. A literal pattern
 * skips all this and is quoted instead.
 */
#include "data/regex/rx_dialect.h"

#include <algorithm>

namespace zalvor {

namespace {

class translator {
  public:
    translator(std::string_view pattern, bool any_case) : rest_(pattern), any_case_(any_case) {}

    std::string run() {
        while (!rest_.empty()) in_class_ ? read_in_class() : read_outside();
        return std::move(text_);
    }

  private:
    // False past the end, also for npos, so callers may look ahead without checking the length.
    bool next_is(std::string_view characters, std::size_t place = 0) const {
        return place < rest_.size() && characters.find(rest_[place]) != characters.npos;
    }

    void copy(std::size_t size) {
        text_ += rest_.substr(0, size);
        rest_.remove_prefix(std::min(size, rest_.size()));
    }

    void copy_through(std::string_view end) {
        const std::size_t at = rest_.find(end);
        copy(at == rest_.npos ? at : at + end.size());
    }

    void read_outside() {
        if (next_is("\\")) return read_escape();
        if (rest_.starts_with("(?#")) return copy_through(")");
        if (next_is("#") && has_comments_) return copy_through("\n");
        if (rest_.starts_with("(?")) has_comments_ |= next_is("x", rest_.find_first_not_of("imsJU", 2));
        if (next_is("{") && is_literal_brace()) text_ += '\\';
        in_class_ = next_is("[");
        copy(1);
        // A ] directly after [ or [^ is a member: in []a] it is copied here, or read_in_class
        // would close the class on it.
        if (in_class_) copy(next_is("^") + next_is("]", next_is("^")));
    }

    // Newer versions take {,3} and { 1, 2 } for repetitions.
    bool is_literal_brace() const {
        // For {,3} this is ,3 and the brace gets a backslash; {2,3} has no leading comma and no
        // blank and stays a repetition.
        const std::string_view within = rest_.substr(1, rest_.find('}') - 1);
        return within.find_first_not_of("0123456789, \t") == within.npos &&
               (within.starts_with(',') || within.find_first_of(" \t") != within.npos);
    }

    void read_in_class() {
        // Found out first, since the readers move rest_ on. [\d-z] becomes [\d\-z], but in [\d-]
        // the hyphen is last and stays as it is.
        const bool is_set = next_is("\\") ? next_is("DHPSVWdhpsvw", 1) : is_named_set();
        if (next_is("\\"))
            read_escape();
        else if (is_set)
            read_named_set();
        else {
            in_class_ = !next_is("]");
            copy(1);
        }
        if (is_set && next_is("-") && !next_is("]", 1)) text_ += '\\'; // no range begins with a set
    }

    bool is_named_set() const { // like [:alpha:]
        const std::size_t end = rest_.find_first_of("[]:", 2);
        return rest_.starts_with("[:") && next_is(":", end) && next_is("]", end + 1);
    }

    void read_named_set() {
        const std::size_t name = next_is("^", 2) ? 3 : 2;
        const std::string_view set = rest_.substr(name);
        if (any_case_ && (set.starts_with("upper:") || set.starts_with("lower:"))) { // then each has all letters
            copy(name);
            text_ += "alpha";
            rest_.remove_prefix(5);
        }
        copy_through("]");
    }

    void read_escape() {
        if (next_is("Q", 1)) return copy_through("\\E");
        if (next_is("NPgkopx", 1) && next_is("{", 2)) return copy_through("}");
        // The character after \c or \p belongs to the escape; the bracket of \c[ must not open a
        // class.
        if (next_is("Pcp", 1)) return copy(3);
        // Newer versions refuse these letters: \y is a y, and in a class [\A] an A.
        const bool has_meaning = !next_is("FIJMOTYijmqy", 1) && !(in_class_ && next_is("ABCGKRXZkz", 1));
        if (!has_meaning) rest_.remove_prefix(1); // the letter stands for itself
        copy(has_meaning ? 2 : 1);
    }

    std::string_view rest_;
    std::string text_;
    const bool any_case_;
    bool in_class_ = false, has_comments_ = false;
};

std::string quoted(std::string_view pattern) {
    std::string text = "\\Q";
    // A backslash goes outside the quotation, or a \E in the pattern would end it: a\b becomes
    // \Qa\E\\\Qb\E.
    for (const char byte : pattern) text += byte == '\\' ? "\\E\\\\\\Q" : std::string(1, byte);
    return text + "\\E";
}

} // namespace

std::string rx_library_text(std::string_view pattern, rx_syntax syntax) {
    return syntax.literal ? quoted(pattern)
                          : translator(pattern, syntax.ignore_case && syntax.unicode_properties).run();
}

} // namespace zalvor
