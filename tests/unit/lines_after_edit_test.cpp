/*
 * Checks how the lines of a function find their places again in its edited text, and where calls
 * stopped in it go on. The tables write a text as a string with one letter for a line, so a
 * letter's index is also its line number, and the place of X before and after can be read off.
 * Other tests use real lines that were only partly changed, and random texts measured against the
 * longest common subsequence.
 */
#include "session/editor/lines_after_edit.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <random>

namespace zalvor {

namespace {

std::vector<std::u32string> lines_of_letters(std::u32string_view letters) {
    std::vector<std::u32string> lines;
    for (const char32_t letter : letters) lines.emplace_back(1, letter);
    return lines;
}

struct edit {
    const char* what;
    std::u32string_view before, now; // each letter is a line, the first one the header, and X the one asked for
    int place;
};

// A line that is gone gets the place of the next one that is left: in fpabcXdeqr the q behind X is
// at 2 in fpqrs. With none left behind it the place is the number of lines, one past the last, as
// 2 for fa.
constexpr edit edits[] = {
    {"between equal lines", U"f...X..", U"f.....X.....", 6},
    {"equal lines in all changes", U"fia.iX.ib.", U"fiia..icX.id.", 8},
    {"moved down", U"faXbc", U"fabcX", 4},
    {"moved up", U"fabcX", U"fXabc", 1},
    {"its equals were moved", U"f>Xa", U"fg>XaX", 3},
    {"changed", U"faXbc", U"fnaYbd", 3},
    {"gone, with others that were not at either end", U"fpabcXdeqr", U"fpqrs", 2},
    {"gone from the end", U"gaX", U"fa", 2},
    {"behind another header", U"fXa", U"gXa", 1},
    {"nothing is left", U"fXa", U"g", 1},
};

// A call goes on at the first of the lines newly put in directly above its own: faXb to fabcXdb
// gives 2, the b, though X is at 4. A line that only took the place of the one above doesn't
// count, so fcdXb gives 3, X itself.
constexpr edit stopped_calls[] = {
    {"lines above it", U"faXb", U"fabcXdb", 2},
    {"a line above the first one", U"fXa", U"fbXa", 1},
    {"the line above has become two", U"faXb", U"fcdXb", 3},
    {"lines further up and behind", U"fabXc", U"fadbXec", 4},
    {"it has become two itself", U"faXb", U"facdb", 2},
    {"the line above stands below now", U"faXb", U"fcXab", 1},
    {"one above has moved down to it, with a new one", U"fabX", U"fbcaX", 4},
    {"a new one behind that", U"fabX", U"fbacX", 3},
    {"the header has a new name", U"fXa", U"gbXa", 1},
    {"lines above have changed places", U"fabXc", U"fbaXc", 3},
    {"a line from below", U"faXbc", U"fabXc", 2},
};

// Row i and column j hold the answer for the first i lines of a and the first j of b; the extra
// row and column of zeros stand for empty beginnings, so the loops need no special case at the
// edges.
std::size_t longest_in_common(const std::vector<std::u32string>& a, const std::vector<std::u32string>& b) {
    std::vector counts(a.size() + 1, std::vector<std::size_t>(b.size() + 1));
    for (std::size_t i = 0; i < a.size(); ++i)
        for (std::size_t j = 0; j < b.size(); ++j)
            counts[i + 1][j + 1] = a[i] == b[j] ? counts[i][j] + 1 : std::max(counts[i][j + 1], counts[i + 1][j]);
    return counts.back().back();
}

} // namespace

TEST(lines_after_edit, follows_a_line) {
    for (const edit& e : edits)
        EXPECT_EQ(lines_after_edit(lines_of_letters(e.before), lines_of_letters(e.now))[e.before.find(U'X')], e.place)
            << e.what;
}

TEST(lines_after_edit, goes_on_at_what_was_put_in_above_a_call) {
    for (const edit& e : stopped_calls) {
        const auto before = lines_of_letters(e.before), now = lines_of_letters(e.now);
        EXPECT_EQ(calls_after_edit(before, now, lines_after_edit(before, now))[e.before.find(U'X')], e.place) << e.what;
    }
}

TEST(lines_after_edit, finds_a_mended_line) {
    using lines = std::vector<std::u32string>;
    const lines before{U"f", U"n←⍴names", U"total←total÷n", U"row←total", U"⎕←row"};
    EXPECT_EQ(lines_after_edit(before, {U"f", U"total←total÷1⌈n", U"row←total,n", U"⎕←row"})[2], 1)
        << "its neighbours too";
    EXPECT_EQ(lines_after_edit(before, {U"f", U"n←⍴names", U"all←+/total", U"total←all÷n", U"row←total", U"⎕←row"})[2],
              2)
        << "it is two now";
    EXPECT_EQ(
        lines_after_edit(before, {U"f", U"extra←1", U"n←extra+⍴names", U"total←total÷1⌈n", U"row←total", U"⎕←row"})[2],
        3)
        << "a line has come above";
    EXPECT_EQ(lines_after_edit({U"f", U"c←0", U":If 1", U"c←÷0", U":EndIf", U"⎕←c"}, {U"f", U"c←0", U"c←5", U"⎕←c"})[3],
              2)
        << "the structure around it is gone";
}

TEST(lines_after_edit, finds_as_many_lines_as_there_are) {
    // Without a seed the generator gives the same texts in each run, so a failure can be repeated
    // by its number.
    std::mt19937 random;
    const auto text = [&] {
        std::u32string letters = U"f";
        for (auto length = random() % 300; length-- > 0;) letters += U"abcdefgh"[random() % 8];
        return lines_of_letters(letters);
    };
    for (int i = 0; i < 200; ++i) {
        const auto before = text(), now = text();
        const std::vector<int> places = lines_after_edit(before, now);
        // A place may be one past the end, so it is compared with the size before it is used as an
        // index. Moved lines count as well, which is why more than the common subsequence may be
        // found.
        std::size_t found = 0;
        for (std::size_t line = 0; line < before.size(); ++line)
            found += places[line] < int(now.size()) && before[line] == now[places[line]];
        EXPECT_GE(found, longest_in_common(before, now)) << "texts " << i;
    }
}

} // namespace zalvor
