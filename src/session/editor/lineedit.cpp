#include "session/editor/lineedit.h"

#include "codes/err.h"
#include "core/errors/qem.h"
#include "core/functions/function.h"
#include "core/functions/siwalk.h"
#include "core/quadsym.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "runtime/core_names.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"
#include "session/display/source_text.h"
#include "session/editor/calls_in_edited_text.h"
#include "session/editor/linecmd.h"
#include "session/error_output.h"
#include "session/interrupt.h"
#include "session/streams/session_stream.h"
#include "session/terminal/console.h"
#include "session/text/input_line.h"
#include "spaces/doors/mark_doors.h"
#include "spaces/sysvars/quadvar.h"
#include "syntax/scan.h"

#include <algorithm>
#include <map>
#include <string>

namespace zalvor {

namespace {

using text = std::u32string;
using text_piece = std::u32string_view;

constexpr text_piece blanks = U" \t", whole_listing = U"[⎕]";

text_piece trimmed(text_piece line) { return rt_trim_blanks(line, blanks); }

// The line ends with ∇, and is no comment of that alone: so ends a function that was commented out.
bool closes_definition(text_piece line) {
    const bool is_comment = trimmed(line).starts_with(U'⍝');
    return line.ends_with(U'∇') && !(is_comment && line.find_first_not_of(U"⍝ \t") == line.size() - 1);
}

// Where nobody can type a better line, the one at fault is shown and the session may end.
void complain(text_piece message, text_piece line) {
    {
        const error_output report;
        io_write(text(message) + U'\n');
        if (io_input_redirected()) io_write(text(line) + U'\n');
    }
    if (io_input_redirected()) io_line_failed();
}

void warn(text_piece of) {
    const error_output report;
    io_write(U"warning " + text(of) + U'\n');
}

bool is_running(held function) {
    const std::vector<si_level> levels = si_levels();
    return std::any_of(levels.begin(), levels.end(), [&](const si_level& level) {
        const held runs = level.function;
        return runs == function || (is_dfn(runs) && runs.as<dfn_frame>()->closure == function);
    });
}
void warn_if_running(held function) {
    if (is_running(function)) warn(U"pendent operation");
}

bool is_unmatched(const std::vector<std::uint8_t>& tokens, std::uint8_t open, std::uint8_t close) {
    int waiting = 0; // closing ones whose opening one lies further left
    for (const std::uint8_t* at = &tokens.back(); at > tokens.data() && waiting >= 0; at -= tok_token_bytes(at))
        waiting += (*at == close) - (*at == open);
    return waiting != 0;
}

symtab_entry* name_in_table(unsigned index) { return (*reg.name_table.as<pocket_list>())[index].as<symtab_entry>(); }

// The entry of the name that a header defines; null when it is none.
symtab_entry* name_of_header(text_piece line) {
    scan_carry carry;
    scanned_line scanned;
    sym_new_line_table();
    if (tok_scan(line, carry, scanned) != scan_result::done) return nullptr;
    const header_analysis header = sym_analyse_header(scanned.tokens);
    if (header.flags == 0) return nullptr;
    // The header of a direct function, such as f←{⍵}, has no name_token: its name is the line's first.
    return ns_resolve_alias(name_in_table(header.name_token == 0 ? 0 : header.name_token - token::first_name));
}

class line_editor {
  public:
    line_editor() = default;
    explicit line_editor(held function) {
        for (text& line : disp_function_lines(function)) append(std::move(line));
        line_number number = 0;
        for (const std::uint32_t marks : sysfn_line_marks(function)) {
            marks_[number] = marks;
            number = le_next_number(number);
        }
    }

    // False: it was left, and nothing is fixed. The line behind the first may have been read already.
    bool run(text line, std::optional<line_read> second = {});

    std::string text_to_keep() const { // none if nothing was changed
        std::string all;
        if (!changed_) return all;
        for (const auto& [number, line] : lines_) all += utf8_from_utf32(line) + '\n';
        return "⍝ ---- " + all.substr(0, all.find('\n') + 1) + all;
    }

  private:
    std::map<line_number, text> lines_;
    std::map<line_number, std::uint32_t> marks_; // that the function's lines had, such as stops
    line_number current_ = 0;
    bool changed_ = false;
    bool given_up_ = false;
    std::optional<marked_line> prepared_; // comes before what is typed next

    void append(text line) {
        const bool is_new = lines_.insert_or_assign(current_, std::move(line)).second;
        const line_number next = le_next_number(current_);
        // What is typed on behind a new line between others comes there, too, and replaces none of them. Once it needs
        // the finest numbers, it goes on with them: there are enough for a long text.
        const bool is_finest = lines_.contains(next) || lines_.contains(current_ - le_finest_step);
        current_ = is_new && is_finest ? current_ + le_finest_step : next;
    }
    static text prompt_of(line_number n) {
        if (io.no_prompt) return {};
        return le_mode_setting() ? le_blank_prompt() : le_prompt_text(n);
    }
    static std::size_t width() { return std::size_t(std::min(quad_pw(), 255)); }

    bool process_line(text_piece line, bool is_blank_line);
    void carry_out(const bracket_commands& commands);
    void display_lines(line_number from);
    void print(line_number n, text_piece line) const;
    void delete_lines(unsigned count);
    void display_or_edit_line(std::optional<unsigned> count);
    void edit_line_at_column(text shown, std::size_t column);
    bool enter_line(text_piece line);
    text fault_of(text_piece line) const;
    bool fix();
    bool scan_labels();
    std::map<line_number, text> formatted() const;
    void reject(text_piece message, text_piece line);
};

// Lines in which nothing was fixed yet when their editor was left.
std::optional<line_editor> left_open;

bool line_editor::run(text line, std::optional<line_read> second) {
    given_up_ = false;
    for (bool is_blank_line = false;;) {
        bool closes = false, fixed = false;
        if (const std::uint32_t failed =
                err_guard([&] { fixed = (closes = process_line(line, is_blank_line)) && fix(); }))
            reject(utf32_from_utf16(sysfn_error_message(failed)), line);
        reg.right.release();
        if (fixed) return true;
        if (closes && io_input_redirected()) return false; // what comes next was not meant for this definition
        if (given_up_) return false;

        const text prompt = prompt_of(current_);
        marked_line next{prompt, prompt.size(), marked_line::typed_on};
        if (prepared_) next = *std::exchange(prepared_, {});
        if (next.next == marked_line::finished) {
            line = std::move(next.text);
            is_blank_line = false;
            continue;
        }
        const std::size_t margin = next.text.starts_with(prompt) && next.cursor >= prompt.size() ? prompt.size() : 0;
        const text_piece all = next.text;
        line_read read = second ? *std::exchange(second, {})
                                : le_read_line(all.substr(0, margin), all.substr(margin), next.cursor - margin);
        if (read.status == line_status::none && io_input_redirected())
            complain(U"defn error", U"∇" + text(trimmed(lines_[0])));
        if (read.status != line_status::line) return false;
        line = std::move(read.text);
        const bool belongs_to_text = io.script || read.is_followed; // else somebody has pressed Enter once more
        is_blank_line =
            belongs_to_text && trimmed(text_piece(line).substr(line.starts_with(prompt) * prompt.size())).empty();
    }
}

// True when the definition is to be closed. A blank line of a text keeps its number.
bool line_editor::process_line(text_piece line, bool is_blank_line) {
    const std::size_t length = line.find_last_not_of(blanks) + 1;
    text_piece rest = line = line.substr(0, length);
    const std::optional<bracket_commands> commands = le_parse_brackets(rest);
    if (!commands) return false;
    const bool closes = closes_definition(rest);
    if (closes) rest.remove_suffix(1);
    if (commands->given) carry_out(*commands);
    const std::size_t margin = commands->given ? le_prompt_text(current_).size() : le_blank_prompt().size();
    const std::size_t at = line.size() - rest.size() - closes;
    rest = le_without_blanks(rest, margin - std::min(margin, at));
    if ((is_blank_line || !trimmed(rest).empty()) && !enter_line(rest)) return false;
    return closes;
}

void line_editor::carry_out(const bracket_commands& commands) {
    const bool moved = std::exchange(current_, commands.number) != commands.number;
    const bracket_command& c = commands.last;
    if (c.display_all)
        display_lines(c.number.value_or(0));
    else if (c.remove)
        delete_lines(c.count.value_or(1));
    else if (c.display_from)
        display_or_edit_line(c.count);
    if (moved && le_mode_setting()) io_write(U"line number changed\n");
}

// As listings show them. A line that cannot be formatted stays as it was typed.
std::map<line_number, text> line_editor::formatted() const {
    std::map<line_number, text> shown;
    scan_carry carry;
    render_options options;
    sym_new_line_table();
    for (const auto& [number, line] : lines_) {
        text& to = shown[number] = U' ' + text(trimmed(line));
        err_guard([&, &line = line] {
            scanned_line scanned;
            if (tok_scan(line, carry, scanned) != scan_result::done) return;
            const temp_entry code{tok_line_pocket(scanned)};
            to = disp_tokens_to_text(code.value, reg.name_table, disp_last_token(code.value), options).text;
        });
    }
    sym_free_line_table();
    return shown;
}

void line_editor::print(line_number n, text_piece line) const {
    const bool as_header = n == 0 && le_mode_setting();
    io_write((as_header ? U"      ∇" : prompt_of(n)) + text(line) + U'\n');
}

void line_editor::display_lines(line_number from) {
    const std::map<line_number, text> shown = formatted();
    line_number last = shown.empty() ? current_ : shown.rbegin()->first;
    for (auto line = shown.lower_bound(from); line != shown.end(); ++line) {
        print(line->first, line->second);
        io_flush();
        if (!ws_interrupt_pending) continue;
        ws_interrupt_pending = false;
        io_write(U"...\n");
        last = line->first;
        break;
    }
    if (!shown.empty()) current_ = le_next_number(last);
}

void line_editor::delete_lines(unsigned count) {
    do {
        if (current_ == 0) return; // there is no function without its header
        changed_ |= lines_.erase(current_) != 0;
        marks_.erase(current_);
        current_ = le_next_number(current_);
    } while (count-- > 1);
}

void line_editor::display_or_edit_line(std::optional<unsigned> count) {
    if (!lines_.contains(current_)) return;
    const text line = formatted()[current_];
    const text shown = le_prompt_text(current_) + line;
    if (count == 0u)
        prepared_ = marked_line{shown, shown.size(), marked_line::typed_on};
    else if (count && *count <= width() && shown.size() <= width())
        edit_line_at_column(shown, *count);
    else
        print(current_, line);
}

void line_editor::edit_line_at_column(text shown, std::size_t column) {
    for (;;) {
        io_write(shown + U'\n');
        const line_read marks = le_read_line(text(column - 1, U' '));
        if (marks.status != line_status::line) return;
        std::optional<marked_line> made = le_apply_marks(shown, marks.text, width());
        if (!made) return;
        if (made->next != marked_line::marked_again) {
            prepared_ = std::move(made);
            return;
        }
        shown = std::move(made->text);
        column = made->cursor + 1;
    }
}

// What speaks against the line, if anything; less is only warned of.
text line_editor::fault_of(text_piece line) const {
    scan_carry carry;
    scanned_line scanned;
    sym_new_line_table();
    if (tok_scan(line, carry, scanned) != scan_result::done) return U"too many names";
    bool repeated = false;
    if (current_ == 0) {
        const std::uint32_t flags = sym_analyse_header(scanned.tokens).flags;
        if (flags == 0) return U"defn error";
        repeated = flags & header::locals_out_of_order;
    } else if (trimmed(line).starts_with(U';')) {
        const local_line names = sym_check_local_line(scanned.tokens);
        if (names == local_line::no) return U"defn error";
        repeated = names == local_line::repeated;
    }
    if (repeated) warn(U"duplicate name");
    if (is_unmatched(scanned.tokens, token::open_parenthesis, token::close_parenthesis)) warn(U"unmatched parentheses");
    if (is_unmatched(scanned.tokens, token::open_bracket, token::close_bracket)) warn(U"unmatched brackets");
    return {};
}

bool line_editor::enter_line(text_piece line) {
    const text fault = fault_of(line);
    if (!fault.empty()) {
        reject(fault, prompt_of(current_) + text(line));
        if (!io_input_redirected()) return false;
    } // without somebody to correct it, it stays and keeps the definition from being fixed
    append(text(line));
    changed_ = true;
    return true;
}

void line_editor::reject(text_piece message, text_piece line) {
    complain(message, line);
    if (io_lines_are_edited() && !io_input_redirected())
        prepared_ = marked_line{text(line), line.size(), marked_line::typed_on};
    given_up_ = le_mode_setting() && message == U"defn error";
}

// Tells of labels that are names of the header. True when two labels are the same.
bool line_editor::scan_labels() {
    scan_carry carry;
    unsigned header_names = 0;
    std::vector<unsigned> labels;
    sym_new_line_table();
    for (const auto& [number, line] : lines_) {
        scanned_line scanned;
        if (tok_scan(line, carry, scanned) != scan_result::done) return false;
        if (number == 0)
            header_names = reg.name_table.as<pocket_list>()->size();
        else if (scanned.header.label != line_header::no_label)
            labels.push_back(scanned.header.label);
    }
    std::sort(labels.begin(), labels.end());
    if (!labels.empty() && labels[0] < header_names) warn(U"label name present in line 0");
    return std::adjacent_find(labels.begin(), labels.end()) != labels.end();
}

bool line_editor::fix() {
    if (!changed_) return true;
    const bool repeated_label = scan_labels();
    temp_entry name, old;
    if (symtab_entry* const entry = name_of_header(lines_[0])) {
        name.share(held(entry));
        old.share(entry->value);
    }
    sym_free_line_table();

    std::vector<text> all;
    std::vector<std::uint32_t> marks;
    for (const auto& [number, line] : lines_) {
        all.push_back(line);
        marks.push_back(marks_[number]);
    }
    reg.right.set(pock_from_texts(all));
    const calls_keep_their_lines moving;
    const action fixed = exec_fix_function();
    const bool done = fixed == action::act_none && reg.result->is_character(); // else it is the number of a line
    reg.result.release();
    if (!done) {
        complain(U"defn error", U"∇" + text(trimmed(lines_[0])));
        return false;
    }
    if (name) sysfn_set_line_marks(name.value.as<symtab_entry>(), marks);
    if (repeated_label) warn(U"duplicate label");
    if (old) warn_if_running(old.value);
    return true;
}

// Functions and operators that have lines to edit. A direct one has none if a line of the session has assigned it, as
// f←{⍵} does.
bool is_editable(held function) {
    if (!function.is_pocket()) return false;
    if (is_dfn(function)) return function.as<dfn_frame>()->code->kind() == pocket_class::code;
    return function->kind() == pocket_class::function;
}

held function_named(text_piece name) { // not counted
    symtab_entry* entry = ns_lookup_dotted(utf16_from_utf32(name));
    if (!entry) return {};
    entry = ns_resolve_alias(entry);
    const bool has_one = entry->classified() == name_class::function || entry->classified() == name_class::op;
    return has_one ? sysfn_function_of_name(entry->value) : held{};
}

held suspended_function() {
    const std::vector<si_level> levels = si_levels();
    const auto level = std::find_if(levels.begin(), levels.end(), [](const si_level& l) { return l.suspended; });
    return level == levels.end() ? held{} : level->function;
}

void run(line_editor editor, text_piece first_line, std::optional<line_read> second = {}) {
    left_open.reset();
    try {
        if (editor.run(text(first_line), std::move(second))) return;
    } catch (...) { // the terminal is gone, say
        left_open = std::move(editor);
        throw;
    }
    left_open = std::move(editor);
}

bool edit_function(held function, text_piece commands) {
    if (!is_editable(function)) return false;
    warn_if_running(function);
    run(line_editor(function), commands);
    return true;
}

// ∇f asks for the editor, or is the pasted header of a new f without arguments. The next line tells: if it begins with
// [ or ∇ it is for the editor, else it is the first one of the new function.
bool replace_or_edit(held function, text_piece name) {
    if (!is_editable(function)) return false;
    temp_entry old;
    old.share(function);
    line_read second = le_read_line(le_blank_prompt());
    const text_piece typed = trimmed(second.text);
    if (second.status != line_status::line || typed.starts_with(U'[') || typed.starts_with(U'∇'))
        return edit_function(old.value, typed.empty() ? whole_listing : typed);
    run({}, name, std::move(second));
    return true;
}

bool show_function(held function) {
    if (function.empty()) return false;
    reg.right.share(function);
    return io_display_value() == action::act_none;
}

// What follows the ∇ that opens the editor. False: it says nothing that can be edited.
bool open(text_piece asked, bool is_followed) {
    if (asked.empty()) {
        if (!left_open) return edit_function(suspended_function(), whole_listing);
        run(*std::exchange(left_open, {}), whole_listing);
        return true;
    }
    const std::size_t length = tok_name_length(asked);
    const text_piece name = asked.substr(0, length), more = trimmed(asked.substr(length));
    if (more == U"∇") return show_function(name.empty() ? suspended_function() : function_named(name));
    if (!name.empty() && (more.empty() || more.starts_with(U'[')))
        if (const held function = function_named(name); !function.empty()) {
            if (is_followed && more.empty()) return replace_or_edit(function, name);
            return edit_function(function, more.empty() ? whole_listing : more);
        }

    const symtab_entry* defined = name_of_header(asked.substr(0, asked.size() - asked.ends_with(U'∇')));
    if (!defined) return false;
    const name_class held_now = defined->classified();
    const bool is_replaced = is_followed && (held_now == name_class::function || held_now == name_class::op);
    if (held_now != name_class::undefined && !is_replaced) return false;
    run({}, asked);
    return true;
}

// Lines that were pasted with a header that is refused belong to its function, and must not run by themselves.
void pass_over_definition() {
    line_read read;
    do read = le_read_line(le_blank_prompt());
    while (read.status == line_status::line && read.is_followed && !closes_definition(trimmed(read.text)));
}

void open_or_complain(text_piece asked, bool is_followed = false) { // from the ∇ on
    bool opened = false;
    if (const std::uint32_t failed = err_guard([&] { opened = open(trimmed(asked.substr(1)), is_followed); }))
        complain(utf32_from_utf16(sysfn_error_message(failed)), asked);
    else if (!opened) {
        complain(U"defn error", asked);
        if (is_followed && asked.size() > 1 && !asked.ends_with(U'∇')) pass_over_definition();
    }
    sym_free_line_table();
}

// While it lives, the session reads the given lines and writes into a text, and no failing line ends it.
class scripted_session {
  public:
    explicit scripted_session(std::span<const text> typed) {
        lines = typed;
        io.quit_on_input_error = io.end_on_failing_line = false;
    }
    ~scripted_session() {
        io_input_hook = input_;
        le_mode_setting() = mode_;
        io.quit_on_input_error = settings_.quit_on_input_error;
        io.end_on_failing_line = settings_.end_on_failing_line;
    }

    const text& written() const { return output_.text(); }

  private:
    static line_read read(const line_request& asked) {
        if (lines.empty()) return {line_status::none, {}};
        return {line_status::line, text(asked.prompt) + std::exchange(lines, lines.subspan(1)).front()};
    }

    static inline std::span<const text> lines;
    const io_settings settings_ = io;
    const decltype(io_input_hook) input_ = std::exchange(io_input_hook, read);
    const captured_output output_;
    const bool mode_ = std::exchange(le_mode_setting(), true);
};

bool runs_direct_function() {
    const std::vector<si_level> levels = si_levels(1);
    return !levels.empty() && is_dfn(levels[0].function);
}

} // namespace

line_read le_read_line(text_piece prompt, text_piece offered, std::size_t cursor) {
    const bool changeable = io_lines_are_edited();
    const text shown = changeable ? text(prompt) : text(prompt) + text(offered);
    const std::size_t back = changeable ? 0 : offered.size() - std::min(cursor, offered.size());
    if (!io.script) io_end_pending_line(); // which has no prompts
    io_write(shown);
    if (back != 0) io_write_raw(text(back, U'\b'));
    line_read read;
    do read = changeable ? io_ask({prompt, offered, cursor}) : io_ask({});
    while (read.status == line_status::again && !ws_interrupt_pending);
    rt_line_was_read();
    if (!changeable) read.text = text(shown).replace(shown.size() - back, read.text.size(), read.text);
    return read;
}

bool le_start(bool is_followed) {
    const text line = pock_to_u32(reg.right.get());
    const text_piece asked = trimmed(line);
    if (!asked.starts_with(U'∇') || runs_direct_function()) {
        if (le_gathers_lines()) le_collect_block();
        return false;
    }
    reg.right.release();
    open_or_complain(asked, is_followed);
    return true;
}

void le_keep_open_definition() {
    const auto left = std::exchange(left_open, {});
    const std::string lines = left && !io_input_redirected() ? left->text_to_keep() : "";
    // The file is named after the core file that a crash would write: dizoduv.texts.
    const std::string file = lines.empty() ? "" : fatal_write_texts(fatal_dizoduv_name(), lines);
    if (!file.empty()) err_guard([&] { io_tell_of_kept_texts(file); }); // if somebody still reads it
}

std::vector<text> le_lines_argument() {
    pock_require_array(reg.right);
    if (reg.right->rank() != 1) err_signal(err::rank);
    if (!reg.right->is_nested()) err_signal(err::domain);
    std::vector<text> lines;
    for (const held item : pock_span<held>(reg.right.get())) {
        if (!item->is_character()) err_signal(err::domain);
        if (item->rank() > 1) err_signal(err::rank);
        lines.push_back(pock_to_u32(item.get()));
    }
    return lines;
}

action ibeam_line_editor() {
    const std::vector<text> lines = le_lines_argument();
    if (lines.empty()) err_signal(err::domain);
    const line_table_aside own_names;
    const scripted_session session({lines.begin() + 1, lines.end()});
    if (trimmed(lines[0]).starts_with(U'∇'))
        open_or_complain(trimmed(lines[0]));
    else if (!le_run_block(lines))
        err_signal(err::domain);
    return give(pock_from_u32str(session.written()));
}

} // namespace zalvor
