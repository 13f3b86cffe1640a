/*
 * Turns the levels of a thread's stack into text made of the name, the line number, a star for
 * suspension and the source. sirep_level_line joins these parts, sirep_thread_levels does so for
 * each level of a thread, and sirep_all_threads sets the results under the label of each thread.
 * sirep_thread_location asks for the latest level only and joins the parts in its own order.
 */
#include "session/commands/stack_report.h"

#include "core/threads/queries.h"
#include "core/threads/scheduler.h"
#include "runtime/text/utf.h"
#include "session/display/source_text.h"

namespace zalvor {

namespace {

constexpr std::u32string_view no_stack = U"(no stack)";

std::u32string name_of(const si_level& level, level_names names) {
    return utf32_from_utf16(sirep_level_name(level, names));
}

// The line that the level is at. Of a locked function none is shown.
std::u32string source_line(const si_level& level) {
    const bool is_direct = is_dfn(level.frame);
    // A dfn whose code is not of the class code has no tokens to render here, so the first of its
    // displayed lines stands in.
    if (is_direct && static_cast<dfn_frame*>(level.frame)->code->kind() != pocket_class::code)
        return disp_function_lines(level.frame, false)[0];
    held code, names;
    if (is_direct) {
        code = static_cast<dfn_frame*>(level.frame)->code;
        names = static_cast<dfn_frame*>(level.frame)->names;
    } else {
        const auto function = level.function.as<function_object>();
        // An empty result makes the line end after the name and number.
        if (function->lock() & function_object::hidden || si_is_behind_lines(level)) return {};
        code = function->code;
        names = function->names;
    }
    render_options options;
    const std::u32string text = disp_tokens_to_text(code, names, disp_last_token(code, level.line), options).text;
    // A text of blanks makes the search answer npos, which the minimum turns into the size; substr
    // then gives an empty text instead of throwing.
    return text.substr(std::min(text.size(), text.find_first_not_of(U' ')));
}

std::u32string line_number(const si_level& level) { return U"[" + utf32_digits(level.line) + U"]"; }

} // namespace

std::u16string sirep_level_name(const si_level& level, level_names names) {
    // A function without a name shows as {}, also behind its space: #.a.{}.
    const std::u16string name = si_function_name(level.function), shown = name.empty() ? u"{}" : name;
    return names == level_names::plain ? shown : ns_full_name(si_home_space(level.function)) + u'.' + shown;
}

std::u32string sirep_level_line(const si_level& level, level_names names) {
    return name_of(level, names) + line_number(level) + (level.suspended ? U"* " : U"  ") + source_line(level);
}

std::vector<std::u32string> sirep_thread_levels(const apl_thread& thread, level_names names) {
    std::vector<std::u32string> lines;
    for (const si_level& level : si_levels_of(thread)) lines.push_back(sirep_level_line(level, names));
    return lines;
}

std::u32string sirep_thread_location(const apl_thread& thread) {
    // This is settled before the levels are asked for, so such a thread is not reported as having
    // no stack.
    if (thread.state() == thread_state::pending || thread.state() == thread_state::initialising)
        return U"--Not Yet Started--";
    const std::vector<si_level> latest = si_levels_of(thread, 1);
    if (latest.empty()) return std::u32string(no_stack);
    return (latest[0].suspended ? U"*" : U" ") + name_of(latest[0], level_names::plain) + line_number(latest[0]) +
           U" " + source_line(latest[0]);
}

std::vector<std::u32string> sirep_all_threads() {
    std::vector<std::u32string> lines;
    for (const apl_thread* thread : thr_all()) {
        lines.push_back(utf32_from_utf16(thr_label(*thread)));
        const std::vector<std::u32string> levels = sirep_thread_levels(*thread, level_names::qualified);
        for (const std::u32string& level : levels) lines.push_back(U"    " + level);
        if (levels.empty()) lines.push_back(U"    " + std::u32string(no_stack));
    }
    return lines;
}

} // namespace zalvor
