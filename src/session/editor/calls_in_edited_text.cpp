#include "session/editor/calls_in_edited_text.h"

#include "core/functions/function.h"
#include "runtime/text/text.h"
#include "session/display/source_text.h"

#include <algorithm>
#include <ranges>

namespace zalvor {

namespace {

using text_line = std::u32string;
using text_lines = std::vector<text_line>;

text_lines lines_of(held function) {
    text_lines lines = disp_function_lines(function);
    for (text_line& line : lines) line = text_line(rt_trim_blanks(line)); // a new structure around a line indents it
    return lines;
}

struct piece { // of a text
    int from, to;
    int size() const { return to - from; }
};

// How many lines two pieces have in common, in the same order, from any place in both on.
class common_lines {
  public:
    common_lines(const text_lines& before, piece old, const text_lines& now, piece fresh) : old_(old), fresh_(fresh) {
        counts_.resize(std::size_t(old.size() + 1) * (fresh.size() + 1));
        for (int i = old.to; i-- > old.from;)
            for (int j = fresh.to; j-- > fresh.from;)
                at(i, j) = before[i] == now[j] ? at(i + 1, j + 1) + 1 : std::max(at(i + 1, j), at(i, j + 1));
    }
    int& at(int i, int j) { return counts_[std::size_t(i - old_.from) * (fresh_.size() + 1) + (j - fresh_.from)]; }

  private:
    piece old_, fresh_;
    std::vector<int> counts_;
};

unsigned line_after_edit(held old_function, held new_function, unsigned line) {
    const text_lines before = lines_of(old_function), now = lines_of(new_function);
    if (line == 0 || line >= before.size() || now.empty()) return line;
    const auto backwards = [](auto from, auto to) { return std::ranges::subrange(from, to) | std::views::reverse; };
    const auto first = std::ranges::mismatch(before, now);
    const auto last = std::ranges::mismatch(backwards(first.in1, before.end()), backwards(first.in2, now.end()));

    const int was_at = int(line);
    piece old{int(first.in1 - before.begin()), int(last.in1.base() - before.begin())};
    piece fresh{int(first.in2 - now.begin()), int(last.in2.base() - now.begin())};
    if (was_at < old.from) return line;
    if (was_at >= old.to) return unsigned(was_at + fresh.to - old.to);

    constexpr double most_compared = 1 << 24; // pairs; a longer change is taken as a whole
    if (double(old.size()) * fresh.size() <= most_compared) {
        common_lines common(before, old, now, fresh);
        for (int i = old.from, j = fresh.from; i < old.to && j < fresh.to;) {
            if (before[i] != now[j]) {
                ++(common.at(i + 1, j) >= common.at(i, j + 1) ? i : j);
            } else if (i < was_at) {
                old.from = ++i;
                fresh.from = ++j;
            } else {
                old.to = i;
                fresh.to = j;
            }
        }
    }
    if (was_at == old.to) return unsigned(fresh.to);
    const bool is_nearer_to_start = was_at - old.from < old.to - was_at;
    const int at = is_nearer_to_start ? fresh.from + was_at - old.from : fresh.to + was_at - old.to;
    constexpr int behind_header = 1;
    return unsigned(std::clamp(at, std::max(fresh.from, behind_header), std::max(fresh.to, behind_header)));
}

} // namespace

calls_keep_their_lines::calls_keep_their_lines() { tfn_line_after_edit = line_after_edit; }
calls_keep_their_lines::~calls_keep_their_lines() { tfn_line_after_edit = nullptr; }

} // namespace zalvor
