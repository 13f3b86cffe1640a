/*
 * Turns an edited text into what it defines in the workspace. ed_fix_object calls fix, which
 * tidies the text, shows its lines to a callback, settles the linked file and then has fix_text
 * choose by kind: a single function, an array to assign, or a script. A failure travels back as a
 * fix_problem; the file gets its old contents again and the user is led to the fault. Questions
 * and callbacks may close the document, so its id is kept and looked up again before the reference
 * is used. The interpreter's registers and modes are put aside meanwhile.
 */
#include "ide/documents/fixing.h"

#include "classes/script/fix_script.h"
#include "codes/messages/general_messages.h"
#include "core/assign.h"
#include "core/errors/error_words.h"
#include "core/errors/status_about.h"
#include "core/functions/dfn.h"
#include "core/functions/function.h"
#include "core/functions/siwalk.h"
#include "core/threads/scheduler.h"
#include "data/source/script_source.h"
#include "data/source/source_kind.h"
#include "data/source/source_links.h"
#include "gui/classes/codes/session_codes.h"
#include "gui/events/qdq.h"
#include "ide/documents/code/code_commands.h"
#include "ide/documents/editor_events.h"
#include "ide/documents/files/file_questions.h"
#include "ide/documents/files/linked_files.h"
#include "ide/documents/look/document_captions.h"
#include "ide/documents/look/document_colours.h"
#include "ide/documents/look/document_marks.h"
#include "ide/documents/look/document_outline.h"
#include "ide/documents/newer_values.h"
#include "ide/documents/object_values.h"
#include "ide/documents/opening.h"
#include "ide/documents/quad_ed.h"
#include "ide/documents/text_at_work.h"
#include "ide/source/declared_names.h"
#include "ide/source/indentation.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "runtime/settings/cmdline.h"
#include "runtime/settings/session_options.h"
#include "runtime/text/casemap.h"
#include "runtime/text/utf.h"
#include "session/editor/calls_in_edited_text.h"
#include "session/text/line_values.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <queue>

namespace zalvor {

namespace {

constexpr int named_kinds = script_kinds | int(source_kind::function);
constexpr int array_kinds = int(source_kind::character_array) | int(source_kind::text) | int(source_kind::markup);

// The registers belong to whoever asked for the fix.
class registers_aside {
    // The values are moved out, not shared, so the registers are free for the fix. The destructor
    // brings them back on every way out, an exception included.
    temp_entry left_{reg.left.give()}, right_{reg.right.give()}, result_{reg.result.give()};
    const exec_modes modes_ = exec.modes;

  public:
    ~registers_aside() {
        reg.left.take(left_);
        reg.right.take(right_);
        reg.result.take(result_);
        exec.modes = modes_;
    }
};

// What is wrong with the text, as far as that is known.
struct fix_problem {
    std::optional<text_place> at = {};
    std::u32string message = {};
};

fix_problem problem_in_script(const fix_fault& fault) {
    return {text_place{int(fault.line), int(fault.column)}, utf32_from_utf8(fault.message)};
}

fix_problem problem_in_header(const document& shown) {
    const auto fault = ed_header_fault(shown.text.lines.text(0));
    // The header was refused, yet the check here finds nothing in it, so the message is a general
    // one and points to the start.
    if (!fault) return {text_place{0, 0}, U"the first line is no header"};
    return {text_place{0, int(fault->column)}, fault->message};
}

fix_problem problem_at(int line, const line_fault& fault) {
    std::u32string message(fault.message);
    message[0] = case_lower(message[0]); // it follows a colon
    return {text_place{line, fault.column}, std::move(message)};
}

fix_problem problem_in_braces(document& shown) { // of a direct function
    // Keywords are paired before the lines are asked for faults. If no line has one, the text
    // after the last brace is left as the cause.
    shown.code.pair_keywords();
    for (int line = 0; line < shown.text.lines.count(); ++line)
        if (const auto fault = ed_fault_in(shown, line)) return problem_at(line, *fault);
    return {text_place{shown.text.last_line(), 0}, U"only a comment may follow the function's last brace"};
}

bool is_name_of_something_else(const document& shown) {
    const symtab_entry* const entry = sym_lookup(utf16_from_utf32(ed_declared_name(shown)), insert::no);
    if (!entry || !entry->value) return false;
    // A name that is undefined, a function or an operator may be defined anew, so it is no
    // obstacle.
    const name_class is = entry->classified();
    return is != name_class::undefined && is != name_class::function && is != name_class::op;
}

fix_problem problem_in_function(document& shown, int line) {
    // The order matters: a name that is taken is reported before the header is looked at, since
    // such a header may itself be without fault.
    if (line == 0 && is_name_of_something_else(shown))
        return {text_place{0, 0}, U"the name has a value that is no function"};
    if (ed_is_direct_function(shown.text.lines.text(0))) return problem_in_braces(shown);
    if (line == 0) return problem_in_header(shown);
    const std::u32string& text = shown.text.lines.text(line);
    if (const std::size_t del = text.find(U'∇'); del != text.npos)
        return {text_place{line, int(del)}, U"where the header has a ∇, the next one must be the last line"};
    // A line that begins with a semicolon goes on with the local names and passes on to the check
    // below.
    if (text.find_first_not_of(U' ') != text.find(U';'))
        return {text_place{line, 0}, U"here there are more than 4095 different names, constants and comments"};
    // The "f" in front makes the line look like a header and moves each column by one: a fault at
    // column 4 of "f;a;1" is at column 3 of ";a;1".
    const auto fault = ed_header_fault(U"f" + text); // the header's local names go on here
    return {text_place{line, fault ? int(fault->column) - 1 : 0}, fault ? fault->message : U""};
}

std::optional<int> line_of_second_function(document& shown) { // a function may define others in its own lines
    const bool is_direct = ed_is_direct_function(shown.text.lines.text(0));
    for (int line = 1; line < shown.text.lines.count(); ++line) {
        const line_facts& said = shown.code.facts(line);
        // With no brace open before the line, it lies outside the first direct function. One that
        // begins within the braces is part of it and is allowed.
        const bool stands_beside = is_direct && said.before.braces() == 0;
        if (said.role == line_role::header || (stands_beside && ed_is_direct_function(shown.text.lines.text(line))))
            return line;
    }
    return {};
}

bool fix_function(document& shown, const std::vector<std::u32string>& lines, fix_problem& problem) {
    if (const auto second = line_of_second_function(shown)) {
        problem = {text_place{*second, 0}, U"this text holds one function, and another one begins here"};
        return false;
    }
    reg.right.set(pock_from_texts(lines));
    // The text goes in by the right register, and the answer comes in the result: characters if
    // the function was fixed, otherwise the number of the line at fault.
    if (exec_fix_function() != action::act_none) return false;
    if (reg.result->is_character()) return true;
    const std::int32_t line = pock_require_numeric_singleton(reg.result.value, 0, INT32_MAX, 0) - quad_io();
    problem = problem_in_function(shown, std::min(line, shown.text.last_line()));
    return false;
}

const space_record* space_of(const document& shown) {
    // The name is looked up where the document belongs, not where the session stands at the
    // moment.
    const document_home home(shown);
    const symtab_entry* const entry = sym_lookup(shown.name, insert::no);
    return entry && ns_is_space(entry->value) ? ns_deref_space(entry->value) : nullptr;
}

// By a call that is under way or has stopped, or by a ⎕DQ: then variables and windows are still wanted.
bool ed_space_is_in_use(const document& shown) {
    const space_record* const space = space_of(shown);
    if (!space) return false;
    const auto runs_there = [space](const si_level& level) {
        const space_record* const at = si_home_space(level.function);
        return at && ns_is_within(at, space);
    };
    // The stacks of all threads are searched, and a function in a space nested within this one
    // counts as well.
    for (const apl_thread* const thread : thr_all())
        if (std::ranges::any_of(si_levels_of(*thread), runs_there)) return true;
    return evt_serves_within(space);
}

const source_reference* source_under(std::u32string_view name) { // null: it has none
    const symtab_entry* const entry = sym_lookup(utf16_from_utf32(name), insert::no);
    return entry && entry->value ? src_reference_of(entry->value) : nullptr;
}

// A text of several things is found again by the name that it was opened for, or by the first one that it defines.
void take_name_of_first(document& shown, const script_lines& made) {
    // The old name stays as long as the text still defines it; else the document could not be
    // found again by it.
    if (made.empty() || std::ranges::find(made, utf32_from_utf16(shown.name)) != made.end()) return;
    shown.name = utf16_from_utf32(made.back()); // the latest comes first
}

// Whether a script with errors is kept all the same, and what the user has said about it.
class kept_errors {
    // The fixer calls ask by way of a callback, in the middle of its work. What was said is kept
    // here, because fix_or_tell needs it afterwards to tell a refusal from another failure.
    document& shown_;
    file_on_trial& file_;
    const int id_ = shown_.id;

  public:
    kept_errors(document& shown, file_on_trial& file) : shown_(shown), file_(file) {}

    bool was_asked = false, answer = false;
    fix_problem first{text_place{0, 0}};

    bool ask() {
        if (oo_latest_fix_fault) first = problem_in_script(*oo_latest_fix_fault);
        const bool had_file = file_.put_back(); // the user may take his time
        const std::optional<bool> said = src_ask_keep_errors(&shown_, first.message);
        was_asked = said.has_value();
        // A yes counts only if the document is still open and, where the file had been written,
        // writing it again succeeds. Otherwise the script is given up like after a no.
        answer = said.value_or(false) && ed_window_by_id(id_) && (!had_file || file_.write_again(shown_));
        return answer;
    }
};

// Functions and scripts of a file know it afterwards, so that both stay the same.
bool fix_script(document& shown, std::vector<std::u32string> lines, key_code command, kept_errors& errors) {
    // The link is held here for the whole fix, whatever happens to the document's own meanwhile.
    const temp_entry file{pock_share(shown.record()->file)};
    const bool is_script = is_one_of(shown.kind, script_kinds);
    fix_flags flags{.collect = !is_script, .only_functions = !ed_fixes_whole_script(shown, command)};
    flags.asks_to_keep_errors = [&errors] { return errors.ask(); }; // else functions above a faulty line would stay
    const temp_entry made{src_fix_lines(std::move(lines), file, flags)};
    if (shown.kind == source_kind::several) take_name_of_first(shown, src_lines_of(made.get()));
    const source_reference* const under_name = source_under(ed_declared_name(shown));
    const source_reference* const source = is_script ? src_reference_of(made.value) : under_name;
    // Where errors were let through, the name may still stand for something else. Then this is a
    // failure without a message, for which fix_or_tell has one.
    if (errors.answer && !(under_name && under_name->script == source->script)) return false;
    if (source) pock_install(shown.record()->script, source->script);
    return true;
}

// A line doesn't tell a character from a text of one. What has been there stays what it was.
void keep_items(const slot& texts, const std::vector<std::u32string>& lines, const slot& before) {
    const auto is_character = [](const std::u32string& line) { return line.size() == 1; };
    if (!before || !before->is_array() || !before->is_nested() || !ed_is_text_array(before.value)) return;
    if (std::ranges::all_of(lines, is_character)) return; // these would no longer be texts but one
    // Each line has a queue of the places where it stood, so equal lines are matched in order. If
    // "a" stood at 0 and 2, the first two lines "a" get those items, and a third one keeps its new
    // value.
    std::map<std::u32string, std::queue<word>> places;
    for (word place = 0; const std::u32string& line : ed_texts_from_value(before)) places[line].push(place++);
    for (word i = 0; i < lines.size(); ++i) {
        std::queue<word>& same = places[lines[i]];
        if (same.empty()) continue;
        pock_install(texts->items()[i], before->items()[same.front()]);
        same.pop();
    }
}

bool assign_array(const document& shown, const std::vector<std::u32string>& lines, std::u16string_view name) {
    switch (shown.kind) {
    case source_kind::character_array: reg.right.set(pock_text_matrix(lines)); break;
    case source_kind::markup: reg.right.set(pock_from_u32str(ed_joined_text(lines, shown.separator))); break;
    default: reg.right.set(pock_from_texts(lines)); keep_items(reg.right, lines, temp_entry{ed_value_of(shown, name)});
    }
    // System variables are assigned by their code. Other names go on below, where the name is
    // entered after the value is made, so an error in making it enters none.
    if (const auto code = ed_system_variable(name)) {
        sysfn_sysvar_assign(*code);
        return true;
    }
    reg.left.share(sym_lookup(name, insert::yes));
    exec.modes.result_expected = 0;
    return idx_indexed_assign() == action::act_none;
}

// Lines don't tell all of an array: one character looks like a text of one, and a matrix without rows has columns.
bool is_shown_by(const document& shown, const std::vector<std::u32string>& lines) {
    // If this holds, fix_text leaves the value as it is, and what the lines can't show is not
    // lost. Markup is left out, as it is joined from the lines with a separator of its own.
    const temp_entry now{ed_value_of(shown)};
    return now && now->is_array() && ed_is_text_array(now.value) && ed_kind_of_array(now.value) == shown.kind &&
           shown.kind != source_kind::markup && ed_texts_from_value(now) == lines;
}

bool may_be_assigned(std::u16string_view name) {
    // A system variable gives a null entry here and so passes, just like a name that is not in
    // use.
    const symtab_entry* const entry = ed_system_variable(name) ? nullptr : sym_lookup(name, insert::no);
    if (!entry) return true;
    return entry->classified() == name_class::undefined || entry->classified() == name_class::variable ||
           entry->classified() == name_class::property;
}

// Among several definitions, one without an end would take in the next unnoticed.
std::optional<fix_problem> problem_in_definitions(document& shown, const script_lines& lines) {
    // The pairs must be known before ed_fault_in is asked below. Only lines that open a definition
    // are checked; other faults are left to the fixer.
    shown.code.pair_keywords();
    fix_cursor at(lines, true);
    at.set_line(0);
    at.skip_empty_lines();
    if (at.past_last_line()) return fix_problem{text_place{0, 0}, U"nothing is defined here"};
    for (at.set_line(0); !at.past_last_line() && int(at.line) < shown.text.lines.count(); at.next_line())
        if (oo_definitions_opened(at) != 0)
            if (const auto fault = ed_fault_in(shown, int(at.line))) return problem_at(int(at.line), *fault);
    return {};
}

bool fix_text(document& shown, const std::vector<std::u32string>& lines, key_code command, kept_errors& errors,
              fix_problem& problem) {
    const registers_aside kept;
    // The text is fixed in the space that it belongs to. This and its neighbours undo themselves
    // at the end, also when an error is thrown.
    const document_home home(shown);
    const calls_keep_their_lines moving;
    // A linked function takes the way of the scripts below, which gives it the link to its file.
    if (shown.kind == source_kind::function && !shown.is_linked()) return fix_function(shown, lines, problem);
    if (is_one_of(shown.kind, array_kinds)) {
        // This comes before the question of the name class, so an array that is there already
        // counts as fixed without being assigned.
        if (is_shown_by(shown, lines)) return true;
        if (may_be_assigned(shown.name)) return assign_array(shown, lines, shown.name);
        problem.message = U"the name has become that of a function or a space";
        return false;
    }
    if (shown.kind == source_kind::several)
        if (const auto unpaired = problem_in_definitions(shown, lines)) {
            problem = *unpaired;
            return false;
        }
    // A kind that is neither array nor code has nothing to define, and counts as fixed.
    return !is_one_of(shown.kind, code_kinds) || fix_script(shown, lines, command, errors);
}

bool try_to_fix(document& shown, const std::vector<std::u32string>& lines, key_code command, kept_errors& errors,
                fix_problem& problem) {
    // A fault from an earlier fix must go, for ask and tell_problem take what they find there as
    // that of this text.
    oo_latest_fix_fault.reset();
    try {
        const status_about this_text(shown.id);
        return fix_text(shown, lines, command, errors, problem);
    } catch (const apl_error& error) {
        // A request is meant for those further out and is passed on; other errors become the
        // problem of this text.
        if (error.is_request()) throw;
        // A message that is set already knows more about the place than the words of the error.
        if (problem.message.empty()) problem.message = utf32_from_utf16(dmx_words_of(error));
        return false;
    }
}

void tell_unfixed(const document& shown, std::u32string_view what) {
    // The value is looked up after the failure, so the user hears whether an older definition is
    // still there.
    const temp_entry before{ed_value_of(shown)};
    const std::u32string name = utf32_from_utf16(shown.name);
    ed_tell_failure(shown, what,
                    before ? U"The text stays here, and \"" + name + U"\" is what it was."
                           : U"The text stays here, and nothing has been defined.");
}

// The user is led to the fault. That of a script stands in the status window, too.
void tell_problem(document& shown, fix_problem problem) {
    if (!problem.at && oo_latest_fix_fault) problem = problem_in_script(*oo_latest_fix_fault);
    // The user is led there before the words are put together, because the number in the brackets
    // is read from the cursor.
    if (problem.at) ed_lead_to_fault(shown, *problem.at);
    std::u32string what = U"Can't Fix";
    if (!shown.name.empty()) what += U' ' + utf32_from_utf16(shown.name);
    if (!shown.name.empty() && problem.at) what += U'[' + utf32_digits(shown.text.cursor.line) + U']';
    tell_unfixed(shown, problem.message.empty() ? what : what + U": " + problem.message);
}

void tell_nameless(document& shown) {
    const std::u32string& first = shown.text.lines.text(0);
    // A first line with something in it is a faulty header and gets that message. An empty one, or
    // another kind of text, just lacks a name.
    if (shown.kind == source_kind::function && first.find_first_not_of(U' ') != first.npos)
        return tell_problem(shown, problem_in_header(shown));
    ed_lead_to_fault(shown, {0, int(first.size())});
    tell_unfixed(shown, U"Cannot fix object without a name");
}

bool keep_as_variable(document& shown, std::u32string_view name) {
    const registers_aside kept;
    const document_home home(shown);
    const std::u16string variable = utf16_from_utf32(name);
    const source_kind before = shown.kind;
    const auto error = dmx_guard([&] {
        if (!may_be_assigned(variable)) err_signal(err::syntax, why::cant_change_nameclass_on_assignment);
        // As markup the lines are joined into one text. The kind is changed within the guard and
        // set back below if the assignment fails.
        shown.kind = source_kind::markup;
        (void)assign_array(shown, texts_of_lines(shown.text.lines), variable);
    });
    if (!error) return true;
    shown.kind = before;
    ed_message(&shown,
               U'"' + std::u32string(name) + U"\" has not been saved: " + utf32_from_utf16(dmx_words_of(*error)));
    return false;
}

// The value that the name has outside a call is never replaced unasked.
bool take_name_of_its_own(document& shown) {
    // While the call runs, the name has the value that the call gave it, so the text is refused
    // for now and can be fixed later.
    if (!ed_call_has_ended(shown)) {
        tell_unfixed(shown, U"Can't Fix: a call that is under way has given the name another value");
        return false;
    }
    const bool says_its_name = is_one_of(shown.kind, named_kinds);
    const std::u32string name =
        says_its_name ? ed_declared_name(shown) : src_ask_variable_name(shown, U"The Call Is Over");
    // An empty name, as when the user gives none, changes nothing; the document is then still
    // shadowed and is refused below.
    if (!name.empty()) ed_change_kind(shown, name, shown.kind);
    if (!ed_is_shadowed(shown)) return true;
    tell_unfixed(shown, says_its_name ? U"Can't Fix: the call is over; write another name into the first line"
                                      : U"Can't Fix: the call is over, and the text needs another name");
    return false;
}

// Of a function that was pasted as it is listed: there each line has one, but for the header and the last ∇.
void drop_line_numbers(edited_text& text) {
    const std::vector<std::u32string> listed = texts_of_lines(text.lines);
    // The numbers are taken out of a copy first. The text is changed only if every line after the
    // first has lost one, or is blank or has just a ∇; one other line shows that this is no
    // listing, and nothing is touched.
    std::vector<std::u32string> plain = listed;
    std::ranges::for_each(plain, oo_fix_blank_line_number);
    for (std::size_t line = 1; line < listed.size(); ++line)
        if (plain[line] == listed[line] && listed[line].find_first_not_of(U" ∇") != std::u32string::npos) return;
    const edit_step step(text);
    for (std::size_t line = 0; line < listed.size(); ++line)
        if (plain[line] != listed[line]) ed_change_line(text, int(line), std::move(plain[line]));
}

void note_fixed(document& shown, const std::u32string& name, key_code command) {
    // This is worked out before `unchanged` is overwritten: a linked text without a state of its
    // own for the file falls back to the former one. If the text has no file, the current state is
    // taken.
    const std::uint64_t in_file = shown.is_linked() ? shown.in_file.value_or(shown.unchanged) : shown.text.state;
    shown.name = utf16_from_utf32(name);
    shown.unchanged = shown.text.state;
    shown.in_file = in_file; // which may have been left as it was
    const bool stays_open = command == keycmd::fix || command == keycmd::fix_and_stay;
    // A command that ends the editing passes the new name on to the caller; one that stays does
    // not.
    if (!stays_open) ed_note_fixed_for_caller(shown, name);
    ed_update_caption(shown);
}

// What becomes of a changed text, and of its file. All questions come before anything is done. Nothing: the text is to
// be fixed, and the file has it already.
std::optional<bool> settle_file(document& shown, file_on_trial& file) {
    std::u32string variable;
    const int id = shown.id;
    // The callback runs after the answer and before the file is written, so a no to a further
    // question leaves the file untouched.
    const int choice = src_save_check(shown, file, [&](int wanted) {
        if (!ed_window_by_id(id)) return false;
        if (wanted & save_choice::becomes_variable) variable = src_ask_variable_name(shown);
        const bool is_meant = wanted & save_choice::becomes_variable
                                  ? !variable.empty() && ed_may_replace_variable(shown, variable)
                                  : !(wanted & save_choice::fixes) || ed_may_replace_values(shown);
        // The questions just asked may have closed the document, so it is looked up once more.
        return is_meant && ed_window_by_id(id);
    });
    if (choice & save_choice::cancels) return false;
    // Where the file has been written by now, it is still on trial; when that object ends, the old
    // contents go back.
    if (choice & save_choice::becomes_variable && !keep_as_variable(shown, variable)) return false;
    // The trial goes on here, too: if the fix fails, the file must be put back.
    if (choice & save_choice::fixes) return {};
    if (choice & save_choice::writes) {
        shown.unchanged = shown.text.state;
        ed_leave_value(shown);
    }
    ed_update_caption(shown);
    file.stays();
    return true;
}

// A direct function that a definition has brought goes on with the lines of that one, whatever its name has got since.
bool has_call_within(held definition) {
    // Calls are compared by the code that they run and not by name, so one under another name is
    // found.
    const held code = tfn_code(definition);
    return code && std::ranges::any_of(si_levels(), [code](const si_level& level) {
               return is_dfn(level.frame) && static_cast<const dfn_frame*>(level.frame)->code == code;
           });
}

void tell_of_old_call(const document& shown, held before) {
    const temp_entry now{ed_value_of(shown)};
    // Nothing is said if the name had no value, if the same value is still there, or if no call
    // runs the old code.
    if (!before || now.value == before || !has_call_within(before)) return;
    ed_message(&shown, U"What has stopped goes on with the old text. Call \"" + utf32_from_utf16(shown.name) +
                           U"\" anew to run the new one");
}

class being_fixed {
    const int id_;

  public:
    explicit being_fixed(document& shown) : id_(shown.id) { shown.is_being_fixed = true; }
    ~being_fixed() {
        // The document may be gone when the fix ends, so it is found by its id and not kept as a
        // reference.
        if (document* const shown = ed_window_by_id(id_)) shown->is_being_fixed = false;
    }
};

enum class outcome { not_fixed, with_errors, whole };

outcome fix_or_tell(document& shown, const std::vector<std::u32string>& lines, key_code command, file_on_trial& file) {
    fix_problem problem;
    kept_errors errors(shown, file);
    const int id = shown.id;
    if (try_to_fix(shown, lines, command, errors, problem)) {
        // From here on the destructor no longer puts the old contents back.
        file.stays();
        return errors.answer ? outcome::with_errors : outcome::whole;
    }
    // The file comes first, before the user is told anything. If ask has put it back already and
    // not written it again, this does nothing.
    file.put_back();
    if (!ed_window_by_id(id)) return outcome::not_fixed;
    // The user has just declined with the message before him, so he is led to the fault and not
    // told again.
    if (errors.was_asked && !errors.answer) {
        ed_lead_to_fault(shown, *errors.first.at);
        return outcome::not_fixed;
    }
    if (errors.answer && problem.message.empty()) problem = {text_place{0, 0}, U"the script cannot take this name"};
    tell_problem(shown, problem);
    return outcome::not_fixed;
}

bool fix(document& shown, key_code command) {
    // A text that is locked for another reason than being shadowed has nothing to fix, and this
    // counts as success so that it can be closed.
    if ((shown.locked & ~view_only::is_shadowed) != 0) return true;
    // The name of a text without changes may have got a newer definition elsewhere, or have been erased.
    if (!shown.is_changed() && command != keycmd::fix) {
        // A text that was edited earlier and has no changes now still tells its caller the name.
        // Its markers and folds are kept without a fix.
        if (shown.text.history.can_undo()) ed_note_fixed_for_caller(shown, ed_declared_name(shown));
        if (shown.marks_changed) ed_store_markers(shown);
        ed_keep_folds(shown);
        return true;
    }
    // With the editor alone there is no workspace to define anything in: the text goes to its
    // file, and a choice to fix counts as done.
    if (rt_switches.opens == first_window::editor && shown.is_linked()) {
        ed_commit_line(shown.text);
        file_on_trial file(shown);
        return !shown.is_changed() || settle_file(shown, file).value_or(true);
    }
    if (!ed_has_home(shown)) {
        if (shown.is_changed()) tell_unfixed(shown, U"Can't Fix: the namespace that it belongs to has gone");
        // Without its namespace a changed text can't be fixed and is held back; one without
        // changes may go.
        return !shown.is_changed();
    }
    if (ed_is_shadowed(shown) && !take_name_of_its_own(shown)) return false;
    // The steps below rewrite the text. The state from before tells afterwards whether they did,
    // and whether the selection still fits.
    const std::uint64_t typed = shown.text.state;
    // The numbers go before the name is read, since the header may stand differently in a listing.
    if (shown.kind == source_kind::function) drop_line_numbers(shown.text);
    ed_follow_definitions(shown);
    const std::u32string name = ed_declared_name(shown);
    if (name.empty() && is_one_of(shown.kind, named_kinds)) {
        tell_nameless(shown);
        return false;
    }
    ed_drop_phantom_line(shown.text);
    ed_commit_line(shown.text);
    if (is_one_of(shown.kind, definition_kinds)) {
        if (cfg_options.auto_indent) src_end_typing(shown.text, shown.code);
        ed_format_script(shown);
    }
    if (shown.text.state != typed) ed_clear_selection_and_block(shown.text); // other characters may stand there now
    const bool is_function = shown.kind == source_kind::function;
    const int lines_with_text = is_function ? ed_strip_trailing_blanks(shown.text) : shown.text.lines.count();

    // A copy, for the callback may answer with other lines. Those are fixed instead, while the
    // text in the window stays as it is.
    std::vector<std::u32string> lines = texts_of_lines(shown.text.lines, lines_with_text);
    const int id = shown.id;
    const editor_verdict verdict = evt_editor_event(shown, gui_event::fix, lines);
    if (!verdict.goes_on || !ed_window_by_id(id)) return false;
    if (verdict.lines) lines = *verdict.lines;

    // From here on, each return without `stays` puts a written file back when this object ends.
    file_on_trial file(shown);
    if (shown.is_linked() && shown.is_changed()) {
        // An answer here means that all is done or given up; none means that the text is to be
        // fixed. Whether values may be replaced has then been asked already, so the other branch
        // asks it only for texts that did not come this way.
        if (const std::optional<bool> settled = settle_file(shown, file)) return *settled;
    } else if (!ed_may_replace_values(shown) || !ed_window_by_id(id)) {
        return false;
    }
    if (name.empty() && !is_one_of(shown.kind, code_kinds)) { // nothing in the workspace stands for it
        file.stays();
        return true;
    }
    // The old function is held until the end, so its address can't be taken by the new one and
    // comparing the two later is meaningful.
    const temp_entry before{is_function ? ed_value_of(shown) : held{}};
    const outcome fixed = fix_or_tell(shown, lines, command, file);
    if (fixed == outcome::not_fixed) return false;
    // A script that was kept with errors is not settled, so this is left out for it.
    if (fixed == outcome::whole) ide_status_settled_hook(id);
    // The name is set here before tell_of_old_call looks up the value by it.
    note_fixed(shown, ed_declared_name(shown), command);
    if (is_one_of(shown.kind, code_kinds)) ed_store_markers(shown); // the new function has none yet
    ed_keep_folds(shown);
    tell_of_old_call(shown, before.value);
    ed_note_fixed_values(shown);
    return evt_editor_event(shown, gui_event::after_fix, lines).goes_on; // a callback's 0 counts as a failed fix
}

} // namespace

bool ed_fixes_whole_script(const document& shown, key_code command) {
    if (shown.kind == source_kind::several) return true;
    const bool usually =
        ed_space_is_in_use(shown) ? cfg_options.full_script_suspended != 0 : cfg_options.full_script_normal != 0;
    // These two commands do the opposite of the option: if it says the whole script, a plain fix
    // takes all of it and these fix the functions only. A text of several definitions is taken
    // whole in either case.
    return (command == keycmd::fix_and_exit || command == keycmd::fix_and_stay) ? !usually : usually;
}

bool ed_fix_drops_values(const document& shown) {
    const space_record* const space = space_of(shown);
    if (!space || !is_one_of(shown.kind, kinds_with_variables) || !ed_fixes_whole_script(shown, keycmd::fix))
        return false;
    // One variable is enough. Fixing the whole script would make the space anew, while fixing the
    // functions leaves the variables.
    for (symtab_entry* name = sym_first_entry(space); name; name = sym_next_entry(name))
        if (name->classified() == name_class::variable) return true;
    return false;
}

bool ed_fix_object(document& shown, key_code command) {
    // The mark holds until this function returns, so it is still set while the faces hear the
    // result.
    const being_fixed meanwhile(shown);
    const int id = shown.id;
    const bool fixed = fix(shown, command);
    if (fixed && ed_window_by_id(id)) ed_follow_file_of(shown);
    if (!fixed) ed_hold_lines_typed_since(); // they were meant for the new text
    // He has his own text again while the faces tell him how it went.
    const user_has_text again(user_has_text::at_once);
    // The faces are told of a failure as well as of success, if the document is still open.
    if (ed_window_by_id(id)) ed_tell_faces(shown, [&](document_face& face) { face.fixed(fixed); });
    return fixed;
}

} // namespace zalvor
