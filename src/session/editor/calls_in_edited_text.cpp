#include "session/editor/calls_in_edited_text.h"

#include "core/functions/function.h"
#include "session/display/source_text.h"

#include <algorithm>
#include <ranges>

namespace zalvor {

namespace {

unsigned line_after_edit(held old_function, held new_function, unsigned line) {
    const std::vector<std::u32string> before = disp_function_lines(old_function),
                                      now = disp_function_lines(new_function);
    if (line == 0 || line >= before.size() || now.empty()) return line;
    const auto backwards = [](auto from, auto to) { return std::ranges::subrange(from, to) | std::views::reverse; };
    const auto first = std::ranges::mismatch(before, now);
    const auto last = std::ranges::mismatch(backwards(first.in1, before.end()), backwards(first.in2, now.end()));

    const int was_at = int(line), changed_from = int(first.in1 - before.begin()),
              changed_to = int(last.in1.base() - before.begin()), changed_to_now = int(last.in2.base() - now.begin());
    if (was_at < changed_from) return line;
    const int counted_from_end = was_at + changed_to_now - changed_to;
    if (was_at >= changed_to) return unsigned(counted_from_end);
    const bool is_nearer_to_start = was_at - changed_from < changed_to - was_at;
    constexpr int behind_header = 1;
    return unsigned(std::clamp(is_nearer_to_start ? was_at : counted_from_end, std::max(changed_from, behind_header),
                               std::max(changed_to_now, behind_header)));
}

} // namespace

calls_keep_their_lines::calls_keep_their_lines() { tfn_line_after_edit = line_after_edit; }
calls_keep_their_lines::~calls_keep_their_lines() { tfn_line_after_edit = nullptr; }

} // namespace zalvor
