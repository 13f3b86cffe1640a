/*
 * Rewrites the text of a document in place. Reformatting takes the lines out, has them listed or
 * indented in a temporary space, and puts them back with the cursor at the same character.
 * Commenting and localising work on single lines instead. Each change is held together by an
 * edit_step, and columns are worked out on the text before it is replaced, since they mean nothing
 * in the new one.
 */
#include "ide/documents/code/code_commands.h"

#include "codes/sysname.h"
#include "codes/token_codes.h"
#include "core/functions/function.h"
#include "gui/classes/codes/session_codes.h"
#include "ide/documents/editor_events.h"
#include "ide/documents/look/document_outline.h"
#include "ide/source/declared_names.h"
#include "ide/source/markup.h"
#include "ide/source/script_format.h"
#include "memory/values/pockutil.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/settings.h"
#include "runtime/text/casemap.h"
#include "runtime/text/name_text.h"
#include "runtime/text/utf.h"
#include "session/completion/value_tips.h"
#include "session/display/source_text.h"
#include "session/text/line_values.h"
#include "spaces/sysvars/quadvar.h"
#include "syntax/keywords.h"
#include "syntax/scan.h"

#include <algorithm>

namespace zalvor {

namespace {

using text_view = std::u32string_view;

constexpr char formats_scripts[] = "AutoFormatScripts";

// ---- the usual form

// While functions are built to be listed. In their space numbers keep all digits, whatever ⎕FR the code will have.
class listing {
    const space_guard back_;
    const line_table_aside names_;
    temp_entry result_;

  public:
    // Building a function leaves it in reg.result, so what was there is put aside first. The
    // destructor gives it back before the members restore the names and the space, which they do
    // in the reverse of their order.
    listing() {
        ns_switch_to_space(temp_entry{ns_create_space(nullptr)}.value);
        sysfn_assign_kept(sysvar::fr, temp_entry{pock_from_int(decimal_floats)}.value);
        result_.take(reg.result);
    }
    ~listing() { reg.result.take(result_); }
};

// As a function is listed; nothing when it has a faulty line.
std::vector<std::u32string> listed_function(const std::vector<std::u32string>& lines) {
    // Declared outside the guard, so an error while building leaves it empty, which ed_reformat
    // takes as a failure.
    std::vector<std::u32string> listed;
    err_guard([&] {
        const listing aside;
        if (tfn_build_from_lines(lines) == definition_built) listed = disp_function_lines(reg.result.value);
    });
    return listed;
}

std::vector<std::u32string> usual_form(const document& shown, const std::vector<std::u32string>& lines) {
    // JSON is told by its colours, not by its kind, so this test comes first and needs no space of
    // its own. What is neither JSON nor a function is treated as a script.
    if (shown.colours == code_class::json) return json_indented(lines);
    if (shown.kind == source_kind::function) return listed_function(lines);
    const listing aside;
    return oo_script_autoformat(lines);
}

// Counts what isn't a blank from the column to the end, as reformatting changes only blanks: in
// "a+ b" from column 1 it is 2. A column behind the end gives 0.
int characters_from(text_view line, int column) {
    const text_view rest = line.substr(std::min(std::size_t(column), line.size()));
    return int(rest.size() - std::size_t(std::ranges::count(rest, U' ')));
}

// Where as many characters follow in a line that has other blanks.
int column_before(text_view line, int characters) {
    // Goes back from the end until the count is used up: for 2 characters in "  a + b" it passes
    // the b and stops at the +, column 4. For none it is the end of the line.
    std::size_t column = line.size();
    while (column > 0 && characters > 0) characters -= line[--column] != U' ';
    return int(column);
}

// In one step. Marks and folds stay, and so does the character at the cursor.
void show_formatted(edited_text& text, const std::vector<std::u32string>& now) {
    edit_step step(text);
    const text_place cursor = text.cursor;
    // Must be counted before the lines are replaced; afterwards the old column would point at
    // another character.
    const int behind_cursor = characters_from(text.lines.text(cursor.line), cursor.column);
    const text_folds folds = text.view.folds;
    const int old_count = text.lines.count();
    line_list lines = lines_of_texts(now);
    // Marks go over by the number of the line, as far as both texts reach.
    for (int line = 0; line < std::min(old_count, int(lines.size())); ++line)
        lines[std::size_t(line)]->marks = text.lines[line].marks;
    ed_replace_lines(text, {0, old_count, std::move(lines)});
    // Folds are kept by line, so they are put back only when the number of lines is the same.
    if (std::ssize(now) == old_count) text.view.folds = folds;
    const int line = std::min(cursor.line, text.last_line());
    ed_set_cursor(text, {line, column_before(text.lines.text(line), behind_cursor)});
}

// ---- local names

bool is_same_name(text_view a, text_view b) {
    // System names are compared without regard to case, others exactly: ⎕io is ⎕IO, but foo isn't
    // Foo.
    if (!a.starts_with(U'⎕')) return a == b;
    return std::ranges::equal(a, b, {}, case_upper, case_upper);
}

text_view code_of(text_view line) { return line.substr(0, line.find(U'⍝')); }

bool is_blank_or_comment(text_view line) {
    const std::size_t first = line.find_first_not_of(U' ');
    return first == line.npos || line[first] == U'⍝';
}

struct span_in_line {
    std::size_t start = 0, end = 0; // of the name, with the ; before it
};

// Among the names that stand behind semicolons.
std::optional<span_in_line> find_local(text_view line, text_view name) {
    const text_view code = code_of(line);
    // Whole names are compared, so b isn't found in bc. In "r←foo x;a;bc" the name bc gives the
    // span 9 to 12, which takes its semicolon along when it is erased.
    for (std::size_t semicolon = code.find(U';'); semicolon != code.npos; semicolon = code.find(U';', semicolon + 1)) {
        // With nothing but blanks behind the semicolon the start is the end of the code, and the
        // empty name is passed over below.
        const std::size_t start = std::min(code.find_first_not_of(U' ', semicolon + 1), code.size());
        std::size_t end = start;
        while (end < code.size() && trans_is_name_char(code[end], name_dots::separate)) ++end;
        if (end > start && is_same_name(code.substr(start, end - start), name)) return span_in_line{semicolon, end};
    }
    return {};
}

bool stands_in_header(text_view header, text_view name) {
    const text_view before_locals = header.substr(0, header.find(U';'));
    // A hit inside a longer name doesn't count: in "r←foo x" the text oo is found, but f stands
    // before it, so the search goes on one character later.
    for (std::size_t at = before_locals.find(name); at != header.npos; at = before_locals.find(name, at + 1)) {
        const std::size_t end = at + name.size();
        const auto goes_on = [&](std::size_t i) {
            return i < before_locals.size() && trans_is_name_char(before_locals[i], name_dots::separate);
        };
        if (!(at > 0 && goes_on(at - 1)) && !goes_on(end)) return true;
    }
    return false;
}

// What can be local: names, and the system variables that belong to a call.
bool can_be_local(text_view name) {
    if (name.empty()) return false;
    if (name[0] != U'⎕') return ns_is_name(utf16_from_utf32(name));
    // The table is asked without the ⎕. System functions are found there too, but are no variables
    // and so are refused.
    const sysname_row* const row = sysfn_find_name(utf16_from_utf32(name.substr(1)), true);
    return row && row->kind == sysname_kind::variable;
}

std::u32string name_at_cursor(const document& shown) {
    const text_place at = shown.text.cursor;
    const std::u32string& line = shown.text.lines.text(at.line);
    const std::optional<column_span> found = sess_variable_at_caret(line, std::size_t(at.column));
    if (!found) return {};
    const std::u32string name = line.substr(found->start, found->end - found->start);
    return name.substr(0, name.rfind(U'.')); // in a.b it is a that can be local
}

int header_line(document& shown) { // -1: there is none
    if (shown.kind == source_kind::function) return 0;
    // In a script it is the innermost definition around the cursor, so in nested ones the inner
    // header is changed.
    const outline_block* const around =
        oo_outline_innermost(ed_outline(shown), shown.text.cursor.line, control::definition);
    return around ? around->first_line() : -1;
}

} // namespace

void ed_reformat(document& shown) {
    const bool is_json = shown.colours == code_class::json;
    if (shown.locked != 0 || !(is_json || is_one_of(shown.kind, code_kinds | int(source_kind::executable)))) return;
    edited_text& text = shown.text;
    ed_drop_phantom_line(text);
    const bool is_function = shown.kind == source_kind::function;
    std::vector<std::u32string> lines =
        texts_of_lines(text.lines, is_function ? ed_strip_trailing_blanks(text) : text.lines.count());
    const int id = shown.id;
    // The callback may close the document or give other lines to format; hence the id is kept and
    // looked up before `shown` is used again.
    const editor_verdict verdict = evt_editor_event(shown, gui_event::format, lines);
    if (!verdict.goes_on || !ed_window_by_id(id)) return;
    if (verdict.lines) lines = *verdict.lines;
    const std::vector<std::u32string> now = usual_form(shown, lines);
    if (now.empty()) return ed_message(&shown, U"Can't Reformat");
    show_formatted(text, now);
}

bool ed_formats_scripts() { return cfg_get_int(formats_scripts, 0) > 0; }

void ed_format_script(document& shown) {
    if (!ed_formats_scripts()) return;
    const std::vector<std::u32string> old = texts_of_lines(shown.text.lines);
    const std::vector<std::u32string> now = usual_form(shown, old);
    // A script that has its usual form already is left alone, so no edit step is opened for it.
    if (now != old) show_formatted(shown.text, now);
}

void ed_toggle_script_format() { cfg_set_int(formats_scripts, !ed_formats_scripts()); }

void ed_comment_lines(document& shown, bool comments) {
    edited_text& text = shown.text;
    const line_range lines = ed_selected_lines(text);
    const text_selection selected = text.selection;
    const auto first_column = std::size_t(selected.empty() ? 0 : selected.from().column);
    edit_step step(text);
    for (int line = lines.first; line < lines.end(); ++line) {
        std::u32string now = text.lines.text(line);
        // A selection that runs through the text begins at its column only in the first line and
        // at 0 in the others; one in columns begins at the same column in each.
        const std::size_t column = line == lines.first || selected.in_columns ? first_column : 0;
        if (comments) {
            // A line that ends before the column is filled up, so the signs stand below each
            // other: "ab" at column 4 becomes "ab  ⍝".
            if (now.size() < column) now.resize(column, U' ');
            now.insert(column, 1, U'⍝');
        } else {
            // Only a ⍝ with nothing but blanks between the column and it is taken away; one behind
            // code stays.
            const std::size_t sign = now.find_first_not_of(U' ', column);
            if (sign == now.npos || now[sign] != U'⍝') continue;
            now.erase(sign, 1);
        }
        ed_change_line(text, line, std::move(now));
    }
    // Changing the lines may move the selection, so it is put back as it was and the command can
    // be given again for the same lines.
    text.selection = selected;
}

bool ed_toggle_localisation(document& shown) {
    edited_text& text = shown.text;
    const std::u32string name = name_at_cursor(shown);
    const int header = header_line(shown);
    if (shown.locked != 0 || header < 0 || !can_be_local(name)) return false;
    if (ed_is_direct_function(text.lines.text(header))) return false; // its names are local by themselves

    // The list of local names may go on in lines that begin with a semicolon.
    int line = header;
    std::optional<span_in_line> found = find_local(text.lines.text(line), name);
    for (int next = header + 1; !found && next < text.lines.count(); ++next) {
        const std::u32string& more = text.lines.text(next);
        if (is_blank_or_comment(more)) continue;
        if (more[more.find_first_not_of(U' ')] != U';') break;
        found = find_local(more, name);
        // When no line has the name, this stays the header, and the new name is added there, not
        // in a later line of the list.
        line = found ? next : line;
    }
    // A result, an argument or the function's own name can't be added as a local one.
    if (!found && stands_in_header(text.lines.text(header), name)) return false;

    std::u32string now = text.lines.text(line);
    // A new name goes behind the last character of the code and before a comment: "foo x ⍝ c" gets
    // it at column 5 and becomes "foo x;a ⍝ c".
    const std::size_t place = found ? found->start : code_of(now).find_last_not_of(U' ') + 1;
    const text_place cursor = text.cursor;
    int moved = 0;
    if (found) {
        now.erase(place, found->end - place);
        moved = -int(found->end - place);
    } else {
        now.insert(place, U";" + name);
        moved = int(name.size()) + 1;
    }
    edit_step step(text);
    ed_change_line(text, line, std::move(now));
    // A cursor behind the place moves with its text. One inside the name that is taken away lands
    // on the place: with ;bc erased at 9, column 11 would become 8 and is held at 9.
    if (cursor.line == line && cursor.column > int(place))
        ed_set_cursor(text, {line, std::max(int(place), cursor.column + moved)});
    return true;
}

} // namespace zalvor
