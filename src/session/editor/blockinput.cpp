// Session input of several lines that run as one.
#include "classes/script/fix_script.h"
#include "codes/err.h"
#include "codes/function_codes.h"
#include "core/doors/callin.h"
#include "core/functions/function.h"
#include "core/quadsym.h"
#include "memory/values/pockutil.h"
#include "runtime/settings/session_options.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"
#include "session/colouring/source_check.h"
#include "session/editor/lineedit.h"
#include "session/error_output.h"
#include "session/log/session_log.h"
#include "session/text/input_line.h"
#include "spaces/symtab.h"
#include "syntax/keywords.h"
#include "syntax/scan.h"

#include <algorithm>
#include <cctype>

namespace zalvor {

namespace {

// True while typed_block_name holds a function made from typed lines: fix_as_function sets it, and
// le_forget_block clears it and removes the name.
bool block_is_named = false;

// Where nobody can type a better one, the line with which it began is shown, and the session may end.
void refuse_block(const std::u32string& first_line) {
    {
        const error_output report;
        io_write(U"don't know how to fix this\n");
        if (io_input_redirected()) io_write(first_line + U'\n');
    }
    if (io_input_redirected()) io_line_failed();
}

// Only such a line can end what is open. To look at the whole of a long text after each line would take too long.
bool may_close(std::u32string_view line, typed_source typed) {
    // Outside a script a brace or colon anywhere is reason enough to check. In a script the line
    // must begin with a colon and one of the four ending keywords, so an inner :If costs no check.
    if (typed != typed_source::script) return line.find_first_of(U"}:") != line.npos;
    const std::size_t colon = line.find_first_not_of(U" \t");
    if (colon == line.npos || line[colon] != U':') return false;
    const std::u32string_view rest = line.substr(colon + 1);
    const auto is_letter = [](char32_t c) { return c < 0x80 && std::isalpha(int(c)); };
    const keyword_row* const word = tok_keyword_by_text({rest.begin(), std::ranges::find_if_not(rest, is_letter)});
    constexpr control::keyword ends[] = {control::end, control::end_class, control::end_interface,
                                         control::end_namespace};
    return word && std::ranges::find(ends, word->code) != std::end(ends);
}

// Asks for lines until nothing is open, or a keyword is wrong. False when the input ends or is interrupted before.
bool collect(std::vector<std::u32string>& lines, typed_source typed) {
    const auto is_open = [&] {
        const open_block open = sess_check_source_state(lines, typed);
        return typed == typed_source::script ? open == open_block::script : open != open_block::none;
    };
    reg.right.set(pock_empty_text());
    session_log* const log = sess_log();
    if (log) sess_group_control(*log, group_control::start | group_control::with_latest_line);
    bool open = true;
    std::optional<wrong_keyword_search> search;
    // Starts a new search over all lines, since the old one has already taken in lines that may
    // have changed.
    const auto read_all = [&] {
        search.emplace(typed);
        for (const std::u32string& line : lines) search->read(line);
    };
    read_all();
    std::u32string wrong = search->found();
    while (open && wrong.empty()) {
        const std::u32string prompt = le_blank_prompt();
        const line_read read = le_read_line(prompt);
        if (read.status != line_status::line) break;
        lines.emplace_back(le_without_blanks(read.text, prompt.size()));
        const bool was_mended = log && std::exchange(log->block_was_mended, false);
        bool may_end = true;
        // The log can hand back a block whose earlier lines were changed, so what was collected
        // and searched is replaced, and may_close, which sees just the last line, does not decide.
        if (was_mended) {
            lines = sess_lines_of_block(*log);
            for (std::u32string& line : lines) line = std::u32string(le_without_blanks(line, prompt.size()));
            read_all();
        } else {
            may_end = search->read(lines.back());
        }
        if (!was_mended && !may_close(lines.back(), typed)) continue;
        wrong = search->found();
        // is_open goes through all the text and so comes last, when the cheaper tests allow an
        // end. A wrong keyword leaves open set and ends the loop through wrong instead.
        open = !wrong.empty() || !may_end || is_open();
    }
    // Comes before the error below, so the group in the log is closed also when a keyword is
    // wrong.
    if (log) sess_group_control(*log, group_control::stop | group_control::with_latest_line);
    if (!wrong.empty()) err_signal(err::syntax, 0, u"Unmatched control structure: \"" + utf16_from_utf32(wrong) + u'"');
    if (open && io_input_redirected()) refuse_block(lines[0]);
    return !open;
}

void fix_as_script(const std::vector<std::u32string>& lines) {
    const temp_entry script{pock_from_texts(lines)};
    const slot quad_fix{held::immediate(sysfn_function_code(u"FIX"))};
    if (exec_call_from_outside({.result_expected = false}, nullptr, &script, quad_fix, nullptr)) io_line_failed();
}

void fix_as_function(std::vector<std::u32string> lines) {
    // A name that already has a value is refused before anything is fixed, so that value is not
    // replaced.
    if (const symtab_entry* entry = sym_lookup(typed_block_name, insert::no); entry && entry->value)
        err_signal(err::nonce, 0, std::u16string(typed_block_name) + u" is in use");
    // The name becomes the header, which moves the line typed first to lines[1].
    lines.emplace(lines.begin(), typed_block_name.begin(), typed_block_name.end());
    reg.right.set(pock_from_texts(lines));
    const action fixed = exec_fix_function();
    block_is_named = fixed == action::act_none && reg.result->is_character();
    reg.result.release();
    // The name in reg.right is what le_run_block executes, as a call of the block; after a failure
    // an empty text stands there.
    reg.right.set(block_is_named ? pock_from_wstr(typed_block_name) : pock_empty_text());
    if (!block_is_named) refuse_block(lines[1]);
}

} // namespace

std::u32string_view le_without_blanks(std::u32string_view line, std::size_t most) {
    // Takes off leading blanks up to the given number: with most 6, a line indented by 8 keeps 2.
    // On a line of blanks the search gives npos, and the line's size then keeps substr in range.
    return line.substr(std::min({most, line.size(), line.find_first_not_of(U' ')}));
}

std::int32_t& le_mode_setting() { return cfg_options.line_editor; }

bool le_gathers_lines() {
    // Looked up once, at the first call. Defaults are left out, so it is true if nobody has set
    // the mode; then a script or a terminal without a log gathers lines.
    static const bool is_unsaid = !cfg_get_setting("ZALVOR_LINEEDITOR_MODE", cfg_usual_sources & ~cfg::defaults);
    const bool is_terminal = !io_input_redirected() && !sess_log();
    return le_mode_setting() || (is_unsaid && (io.script || is_terminal));
}

void le_collect_block() {
    std::vector<std::u32string> lines{pock_to_u32(reg.right.get())};
    const open_block opened = sess_check_source_state(lines, typed_source::any);
    if (opened == open_block::none) return;
    const bool is_script = opened == open_block::script;
    if (!collect(lines, is_script ? typed_source::script : typed_source::any)) return;
    is_script ? fix_as_script(lines) : fix_as_function(std::move(lines));
}

bool le_run_block(std::vector<std::u32string> lines) {
    // The first line alone decides whether a block begins. False means that nothing was run.
    const open_block opened = sess_check_source_state({lines.data(), 1}, typed_source::any);
    if (opened == open_block::none) return false;
    if (opened == open_block::script) {
        fix_as_script(lines);
        return true;
    }
    fix_as_function(std::move(lines));
    // The name leaves the register and is held here as the argument of the call; the function is
    // forgotten after the call has returned.
    const temp_entry call{reg.right.give()};
    const slot execute{held::immediate(token::execute)};
    if (exec_call_from_outside({.result_expected = false}, nullptr, &call, execute, nullptr)) io_line_failed();
    le_forget_block();
    return true;
}

void le_forget_block() {
    // The flag is cleared in the same step, so a second call does nothing, and a name not made
    // here is left alone.
    if (!std::exchange(block_is_named, false)) return;
    if (symtab_entry* entry = sym_lookup(typed_block_name, insert::no)) sysfn_expunge_symbol(entry);
}

} // namespace zalvor
