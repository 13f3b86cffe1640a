/*
 * Looks for the session's one pattern in the lines of a text and replaces what it finds.
 * ed_set_search_string makes the pattern from the wanted text and the options and then calls the
 * observers; while the pattern has no find, the searches and replacements over a text do nothing.
 * Searching goes line by line through ed_find_in_line, so no match spans two lines. Replacing
 * works out the new text first and only then opens an undo step.
 */
#include "session/text/text_search.h"

#include "core/exec.h"
#include "memory/heap/memory1.h"
#include "memory/interrupts.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/session_options.h"
#include "runtime/text/casemap.h"
#include "runtime/text/name_text.h"
#include "session/interrupt.h"
#include "session/io.h"

#include <algorithm>
#include <cstdlib>

namespace zalvor {

text_search ed_search;

namespace {

constexpr const char* options_setting = "Search\\Flags";

std::vector<void (*)()> observers;

bool has(unsigned option) { return ed_search.options & option; }

// True when word characters stand on both sides of the column. At either end of the line nothing
// can be divided, so a match there passes.
bool divides_a_name(std::u32string_view line, std::size_t at) {
    return at > 0 && at < line.size() && trans_is_word_char(line[at - 1], name_dots::separate) &&
           trans_is_word_char(line[at], name_dots::separate);
}

// Plain text is looked for here, character by character in both cases: many times faster than an expression.
class plain_matcher {
    std::u32string lower_, upper_;
    bool whole_words_;

    bool stands_at(const char32_t* at) const {
        for (std::size_t i = 0; i < lower_.size(); ++i)
            if (at[i] != lower_[i] && at[i] != upper_[i]) return false;
        return true;
    }
    bool counts(std::u32string_view line, std::size_t at) const {
        return !whole_words_ || (!divides_a_name(line, at) && !divides_a_name(line, at + lower_.size()));
    }

  public:
    plain_matcher(std::u32string_view wanted, unsigned options)
        : lower_(wanted), upper_(wanted), whole_words_(options & search_option::whole_words) {
        // Both copies stay as they were wanted, so that comparing with either is an exact
        // comparison.
        if (options & search_option::match_case) return;
        for (char32_t& c : lower_) c = case_lower(c);
        for (char32_t& c : upper_) c = case_upper(c);
    }

    std::optional<text_match> operator()(std::u32string_view line, int from, int to, bool last) const {
        const int length = int(lower_.size());
        // The last column where a match still ends by `to`. For "ab" in "xabab" with `to` at 4
        // this is 2, so the last match is the one at 1, not the one at 3. It is negative when the
        // line is too short, and then neither loop runs.
        const int end = std::min(to, int(line.size())) - length;
        const char32_t first_lower = lower_[0], first_upper = upper_[0], *const text = line.data();
        const auto matches = [&](int at) {
            return (text[at] == first_lower || text[at] == first_upper) && stands_at(text + at) &&
                   counts(line, std::size_t(at));
        };
        if (last) {
            for (int at = end; at >= from; --at)
                if (matches(at)) return text_match{at, length};
        } else {
            for (int at = from; at <= end; ++at)
                if (matches(at)) return text_match{at, length};
        }
        return {};
    }
};

// A line with all its matches replaced; nothing when there are none.
std::optional<std::u32string> replaced_in(const std::u32string& line, int& replaced) {
    const search_pattern& pattern = ed_search.pattern;
    // A match that counts only at the start of the line is left to the loop below, as replace_all
    // isn't told of that condition.
    if (pattern.replace_all && !pattern.at_line_start)
        return pattern.replace_all(line, ed_search.replacement, replaced);
    std::u32string changed;
    int at = 0;
    const int length = int(line.size());
    while (const auto match = ed_find_in_line(line, at, length, false)) {
        // The search goes on in the old line, so what was put in is never searched itself: "a"
        // replaced by "aa" turns "banana" into "baanaanaa".
        changed.append(line, std::size_t(at), std::size_t(match->column - at)) += ed_replacement_of(line, *match);
        at = match->column + match->length;
        ++replaced;
    }
    if (at == 0) return {};
    return changed.append(line, std::size_t(at));
}

} // namespace

std::optional<text_match> ed_find_in_line(std::u32string_view line, int from, int to, bool last) {
    const search_pattern& pattern = ed_search.pattern;
    if (!pattern.at_line_start) return pattern.find(line, from, to, last);
    if (from > 0) return {};
    // The first match is asked for even when the last is wanted, since only the first can stand at
    // column 0.
    const auto match = pattern.find(line, 0, to, false);
    return match && match->column == 0 ? match : std::nullopt;
}

line_matcher ed_match_text(std::u32string_view wanted, unsigned options) { return plain_matcher(wanted, options); }

std::u32string ed_set_search_string(std::u32string_view wanted) {
    ed_search.wanted = wanted;
    ed_search.pattern = {};
    if (!wanted.empty() && has(search_option::regular_expression))
        ed_search.pattern = ed_compile_pattern(wanted, ed_search.options);
    else if (!wanted.empty())
        ed_search.pattern.find = ed_match_text(wanted, ed_search.options);
    // Also after an expression that failed to compile; its complaint stays in the pattern and is
    // answered below.
    if (!ed_search.pattern.find) ed_search.wanted.clear();
    for (void (*const changed)() : observers) changed();
    return ed_search.pattern.complaint;
}

std::u32string ed_replacement_of(std::u32string_view line, text_match match) {
    const auto& fill = ed_search.pattern.fill;
    return fill ? fill(line, match, ed_search.replacement) : ed_search.replacement;
}

void ed_set_replace_string(std::u32string_view replacement) { ed_search.replacement = replacement; }

void ed_set_search_flags(unsigned set, unsigned clear) {
    // Clearing comes first, so an option in both arguments ends up set.
    ed_search.options = (ed_search.options & ~clear) | set;
    cfg_set_int(options_setting, std::int32_t(ed_search.options));
    // A copy, because the callee assigns to the very string that a view would point into.
    ed_set_search_string(std::u32string(ed_search.wanted)); // it is compiled for them
}

void ed_observe_search(void (*changed)()) { observers.push_back(changed); }

void ed_load_search_flags() {
    const std::string kept = cfg_read_store(settings_store::user, options_setting);
    const unsigned usual = cfg_options.wrap_search ? search_option::wraps : 0;
    ed_search.options = kept.empty() ? usual : unsigned(std::strtoul(kept.c_str(), nullptr, 10));
}

// An interrupt that is there already is for the prompt.
interruptible_search::interruptible_search()
    : at_prompt_(!exec.running && !ws_interrupts_armed && !ws_interrupt_pending) {
    // Interrupts that are armed already stay so. A search inside another one finds them armed,
    // keeps at_prompt_ false and leaves the disarming to the outer one.
    ws_interrupts_armed |= at_prompt_;
}
interruptible_search::~interruptible_search() {
    if (!at_prompt_) return;
    ws_interrupts_armed = false;
    ws_interrupt_arrived();
    if (!io.exit_requested) rt_signals_reset(); // a request to end the session is left for the prompt
}

search_result ed_search_lines(const text_lines& lines, const text_folds& folds, text_place from, bool upwards) {
    if (!ed_search.pattern.find) return {};
    const interruptible_search search;
    const int count = lines.count(), step = upwards ? -1 : 1;
    const bool wraps = has(search_option::wraps), looks_into_folds = has(search_option::looks_into_folds);
    search_result result;
    const auto look = [&](int line, int first, int last) {
        if (!looks_into_folds && folds.is_hidden(line)) return false;
        const auto match = ed_find_in_line(lines.text(line), first, last, upwards);
        if (match) result = {result.outcome, {line, match->column}, match->length};
        return match.has_value();
    };

    result.outcome = search_outcome::found;
    // Upwards the cursor's column is the end of the range, so a match must end at or before it.
    if (look(from.line, upwards ? 0 : from.column, upwards ? from.column : INT32_MAX)) return result;
    for (int visited = 0, line = from.line + step; visited < count; ++visited, line += step) {
        if (line < 0 || line == count) {
            if (!wraps) break;
            line = upwards ? count - 1 : 0;
            result.outcome = search_outcome::wrapped;
        }
        ws_meet_interrupt();
        if (look(line, 0, INT32_MAX)) return result;
    }
    return {};
}

search_result ed_find_next(edited_text& text, bool upwards) {
    text_place from = text.cursor;
    const bool stands_on_match = !text.selection.empty() && text.selection.from() == from;
    // Otherwise the selected match would be found again. One column is enough, so matches may
    // overlap: in "aaa" the second "aa" is found at column 1.
    if (stands_on_match && !upwards) ++from.column;
    const search_result found = ed_search_lines(text.lines, text.view.folds, from, upwards);
    if (found.outcome == search_outcome::none || found.length == 0) return {};
    const text_place end{found.place.line, found.place.column + found.length};
    // The cursor visits both ends of the match to bring them into view. It finishes at the start,
    // where ed_replace_one expects it and where the next search recognises the selected match.
    ed_set_cursor(text, end);
    ed_show_cursor(text, true); // the whole of it
    ed_select(text, {end, found.place});
    ed_show_cursor(text, true);
    return found;
}

std::optional<int> ed_replace_one(edited_text& text) {
    if (!ed_search.pattern.find) return {};
    const text_place at = text.cursor;
    const std::u32string& line = text.lines.text(at.line);
    const auto match = ed_find_in_line(line, at.column, int(line.size()), false);
    if (!match || match->column != at.column) return {};
    // Worked out before anything changes, since `line` refers to the text that is about to be
    // edited.
    const std::u32string replacement = ed_replacement_of(line, *match);
    edit_step step(text);
    const text_place end{at.line, at.column + match->length};
    ed_select(text, {end, at});
    if (replacement.empty())
        ed_delete_selection(text);
    else
        ed_paste(text, replacement);
    ed_set_cursor(text, at);
    // Zero means that the match was replaced by nothing, while no value means that none began at
    // the cursor.
    return int(replacement.size());
}

int ed_replace_all(edited_text& text) {
    if (!ed_search.pattern.find) return 0;
    int replaced = 0;
    // The new lines are only gathered here; the text is first touched after the search object is
    // gone.
    std::vector<std::pair<int, std::u32string>> changed; // all of them, or none when this is interrupted
    {
        const interruptible_search search;
        for (int line = 0; line < text.lines.count(); ++line) {
            if (!has(search_option::looks_into_folds) && text.view.folds.is_hidden(line)) continue;
            ws_meet_interrupt();
            if (auto now = replaced_in(text.lines.text(line), replaced)) changed.emplace_back(line, std::move(*now));
        }
    }
    // Without a match there is no undo step, and the selection stays.
    if (changed.empty()) return 0;
    edit_step step(text);
    ed_select_nothing(text);
    // Each change keeps to its own line, so the gathered line numbers still hold. The answer
    // counts matches, not lines: "banana" with "a" replaced adds 3.
    for (auto& [line, now] : changed) ed_change_line(text, line, std::move(now));
    return replaced;
}

} // namespace zalvor
