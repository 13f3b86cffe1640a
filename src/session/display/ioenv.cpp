// What a user sees of an error: its name and message, the line, and the caret under the point of failure.
#include "codes/err.h"
#include "core/errors/dmx.h"
#include "core/errors/qem.h"
#include "core/errors/unwind.h"
#include "core/exec.h"
#include "core/functions/function.h"
#include "memory/values/pockutil.h"
#include "platform/terminal.h"
#include "runtime/text/utf.h"
#include "session/display/source_text.h"
#include "session/error_output.h"
#include "session/io.h"
#include "session/session_face.h"
#include "spaces/stack.h"
#include "spaces/sysvars/quadvar.h"
#include "spaces/thread.h"

#include <numeric>

namespace zalvor {

namespace {

struct failing_line {
    std::u32string text;
    std::size_t caret;
};

// A function's name followed by [line], or the blanks under which a typed line stands.
std::u32string line_prefix(const context_frame* location) {
    if (location->function.is_pocket()) {
        const std::string line = "[" + std::to_string(location->line) + "]";
        return utf32_from_utf16(si_function_name(location->function)) + utf32_from_utf8(line);
    }
    return io.no_prompt ? U"" : U"     "; // one blank less than the prompt: its text begins with one
}

failing_line line_of(held record) {
    const auto location = record.as<context_frame>();
    std::u32string text = line_prefix(location);
    render_options options;
    options.caret_token = location->token;
    const unsigned line_of_code = tfn_own_lines(location->function).first + unsigned(location->line);
    const word last = disp_last_token(location->code, line_of_code);
    const rendered_line line = disp_tokens_to_text(location->code, location->names, last, options);
    const std::size_t caret = text.size() + line.caret;
    return {text + line.text, caret};
}

bool in_execute(held record) { return record.as<context_frame>()->entry_type() == entry::execute; }
bool has_line(held record) { return record.is_pocket() && record.as<context_frame>()->code.is_pocket(); }

std::size_t columns_of(std::u32string_view text) {
    return std::accumulate(text.begin(), text.end(), std::size_t{0},
                           [](std::size_t n, char32_t c) { return n + os_character_columns(c); });
}

// Of a line that a program has made, perhaps a million characters long, how it begins and where it failed.
failing_line excerpt_of(const failing_line& line) {
    constexpr std::size_t longest = 2000, around = 150;
    const std::u32string& all = line.text;
    if (all.size() <= longest) return line;
    const std::size_t first = line.caret > 2 * around ? line.caret - around : 0, end = line.caret + around;
    const std::u32string beginning = first == 0 ? U"" : all.substr(0, around) + U" … ";
    return {beginning + all.substr(first, end - first) + (end < all.size() ? U" …" : U""),
            beginning.size() + line.caret - first};
}

// Lines longer than ⎕PW, or than the session is wide, go on below, indented. The caret comes last, in the column of
// what it points at.
void write_folded(const failing_line& line) {
    const std::u32string_view text = line.text;
    constexpr std::size_t least = 2 * io_continuation_indent; // of a window that is hardly there
    const std::size_t width = std::max(least, std::size_t(sess_line_width(quad_pw())));
    std::size_t caret = 0;
    for (std::size_t start = 0, indent = 0; start == 0 || start < text.size();) {
        const std::u32string_view part = text.substr(start, width - indent);
        io_write(std::u32string(indent, U' ') + std::u32string(part) + U"\n");
        if (line.caret >= start) caret = indent + columns_of(part.substr(0, line.caret - start));
        start += width - indent;
        indent = io_continuation_indent;
    }
    io_write(std::u32string(caret, U' ') + U"∧\n");
}

} // namespace

bool io_show_error(std::uint32_t number) {
    const error_output report;
    const held record = reg.error_location;
    const bool located = has_line(record) && number != err::input_interrupt && number != err::eof_interrupt;
    if (thr_running()->number != 0) io_write(std::to_string(thr_running()->number) + ":");
    if (located && in_execute(record)) io_write(U"⍎");
    io_write(dmx_error_text());
    dmx_output_on_error();
    io_write(U"\n");
    bool in_function = false;
    if (located) {
        in_function = record.as<context_frame>()->function.is_pocket();
        if (number == err::stop_at_line || number == err::interrupt_at_line || number == err::step_stop)
            io_write(line_prefix(record.as<context_frame>()) + U"\n");
        else
            write_folded(excerpt_of(line_of(record)));
    }
    return !in_function && err_is_plain(number);
}

std::u32string io_error_in_words() {
    std::u32string text = utf32_from_utf16(dmx_error_text());
    if (const std::u16string reason = dmx_reason(); !reason.empty()) text += U": " + utf32_from_utf16(reason);
    if (has_line(reg.error_location)) text += U"\n" + excerpt_of(line_of(reg.error_location)).text;
    return text;
}

held io_error_record_text(held record, std::u16string_view name) {
    std::u32string texts[3];
    if (record.is_pocket() && in_execute(record)) texts[0] = U"⍎";
    texts[0] += utf32_from_utf16(name);
    if (has_line(record)) {
        const failing_line line = line_of(record);
        texts[1] = line.text;
        texts[2] = std::u32string(line.caret, U' ') + U"∧";
    }
    temp_entry lines{pock_new(element_type::nested, 1, std::size(texts))};
    for (std::size_t i = 0; i < std::size(texts); ++i) {
        const held text = pock_from_u32str(texts[i]); // may move the vector: its items are asked for afterwards
        lines->items()[i] = text;
    }
    return lines.give();
}

} // namespace zalvor
