/*
 * Turns a script source into spaces and functions, and returns the first space or, with `collect`,
 * the names created. One fix_frame carries the cursor, depth, error count and undo data through
 * the passes: dels and quotes are checked, definitions are declared, and bodies are read only if
 * both went without errors. Body reading is recursive: a line goes to the handler for its kind,
 * and a nested definition re-enters the body reader one depth further in. Script errors are mostly
 * counted while reading goes on; whether the result is kept or the old state put back is settled
 * after the passes.
 */
#include "classes/oo_refix.h"
#include "classes/script/fix_frame.h"
#include "codes/ide_notices.h"
#include "codes/messages/class_messages.h"
#include "memory/values/pockutil.h"

namespace zalvor {

namespace {

// A count and not a flag: a line executed during a fix may start another one, and the end of the
// inner fix must not make oo_fixing_class false for the outer. The destructor lowers it on an
// exception too.
unsigned fixes_under_way = 0;

struct counted_fix {
    counted_fix() { ++fixes_under_way; }
    ~counted_fix() { --fixes_under_way; }
};

// Dels, quotes and diamonds, which must be in order before anything is made.
class oo_fix_prescan {
  public:
    explicit oo_fix_prescan(fix_frame& fix) : fix_(fix) {
        for (fix.set_line(0); !fix.past_last_line(); fix.next_line()) scan_line();
        if (in_function_) oo_fix_error_at(fix, function_line_, why::function_not_terminated);
    }

  private:
    fix_frame& fix_;
    // Carried from line to line, as a dfn can span several. The test before the decrement keeps
    // this unsigned count from wrapping round on a stray `}`.
    unsigned braces_ = 0;
    bool in_function_ = false;
    std::size_t function_line_ = 0;

    void scan_line() {
        bool one_expression = false;
        while (!fix_.at_end() && fix_.peek() != U'⍝') {
            const char32_t c = fix_.peek();
            ++fix_.column;
            if (c == U'{') ++braces_;
            if (c == U'}' && braces_ > 0) --braces_;
            if (c == U'\'') skip_quoted();
            if (c == U'⋄' && one_expression) oo_fix_error(fix_, why::diamonds_are_not_permitted_here);
            // Within braces a colon or ∇ belongs to a dfn and says nothing of the script's
            // structure.
            if (braces_ > 0) continue;
            if (c == U':')
                one_expression |= oo_fix_same_word(fix_.name(), U"BASE") || oo_fix_same_word(fix_.name(), U"FIELD");
            if (c == U'∇') meet_del();
        }
    }

    // Starts behind the opening quote. A doubled quote is read as the end of one text and the
    // start of another, so `'it''s'` passes as two. Without a closing quote the rest of the line
    // is dropped, which avoids further errors from it.
    void skip_quoted() {
        const std::size_t end = fix_.rest().find(U'\'');
        if (end != std::u32string_view::npos) return void(fix_.column += end + 1);
        oo_fix_error(fix_, why::unbalanced_quotes_detected);
        fix_.skip_line();
    }

    // A ∇ with something after it opens a function, and a bare one closes it. The state follows
    // the last ∇ even after an error: in `∇A`, `∇B`, `∇` the second is reported and the third
    // closes as usual.
    void meet_del() {
        fix_.skip(0);
        const bool opens = !fix_.at_end();
        if (opens == in_function_) oo_fix_error(fix_, why::mismatched_dels_in_definition);
        in_function_ = opens;
        function_line_ = fix_.line;
    }
};

// An end keyword of the wrong kind is reported but still ends the body.
bool take_end(fix_frame& fix, definition_kind kind) {
    for (const definition_keywords& row : definition_keyword_table) {
        if (!oo_fix_same_word(fix.word(), row.end)) continue;
        if (kind != row.kind) oo_fix_error(fix, row.end_misplaced);
        fix.skip(row.end.size());
        fix.expect_end();
        return true;
    }
    return false;
}

void oo_fix_parse_body(fix_frame& fix, definition_kind kind);

void oo_fix_nested_definition(fix_frame& fix) {
    // The search needs the definitions in order of first_line. `record` is used again after the
    // body, so the list must not grow while bodies are read.
    const auto record = std::ranges::lower_bound(fix.definitions, fix.line, {}, &definition_record::first_line);
    if (record == fix.definitions.end() || record->first_line != fix.line) return;
    const std::size_t index = std::size_t(record - fix.definitions.begin());
    const unsigned errors_before = fix.errors;
    {
        const space_guard enclosing;
        oo_fix_header(fix, index);
        ++fix.depth;
        oo_fix_parse_body(fix, record->kind);
        --fix.depth;
    }
    record->is_read = true;
    // The count is compared with that at the start, so an error earlier in the script does not
    // keep this definition from being completed.
    if (fix.errors == errors_before || fix.may_keep_errors()) oo_fix_complete_definition(fix, index);
}

void class_attribute_statement(fix_frame& fix) {
    temp_entry attributes{pock_share(oo_info(ns_current_space())->attributes)};
    oo_parse_attribute_statement(fix, attributes);
    pock_install(oo_info(ns_current_space())->attributes, attributes.value);
    oo_fix_attribute_arguments(fix, attributes);
}

// It is only checked: a class gets its events through ⎕NQ.
void oo_fix_event_statement(fix_frame& fix) {
    member_statements dropped;
    oo_parse_keyword_bits(fix);
    oo_parse_signature_statement(fix, dropped);
}

void keyword_statement(fix_frame& fix, definition_kind kind, unsigned& sections) {
    const bool in_class = kind == definition_kind::a_class, in_namespace = kind == definition_kind::name_space;
    const auto misplaced = [&] { oo_fix_error(fix, why::statement_not_expected_at_this_location); };
    if (definition_kind nested; oo_fix_take_header_keyword(fix, nested)) {
        if (kind == definition_kind::interface) oo_fix_error(fix, why::item_not_permitted_in_interface);
        oo_fix_nested_definition(fix);
    } else if (fix.take_keyword(U":FIELD")) {
        in_class ? oo_fix_field_statement(fix) : misplaced();
    } else if (fix.take_keyword(U":PROPERTY")) {
        if (in_namespace) misplaced();
        // In a namespace the property is reported but read all the same, so that its functions and
        // :EndProperty are not met as lines of the namespace.
        oo_fix_property_statement(fix);
    } else if (fix.take_keyword(U":INCLUDE")) {
        in_class ? oo_fix_include_statement(fix) : oo_fix_error(fix, why::include_outside_of_class_definition);
    } else if (fix.take_keyword(U":ATTRIBUTE")) {
        in_namespace ? misplaced() : class_attribute_statement(fix);
    } else if (fix.take_keyword(U":EVENT")) {
        oo_fix_event_statement(fix);
    } else if (fix.take_keyword(U":PRAGMA")) {
        oo_fix_pragma_statement(fix);
    } else if (fix.take_keyword(U":SECTION")) {
        ++sections;
    } else if (fix.take_keyword(U":ENDSECTION")) {
        sections > 0 ? void(--sections) : oo_fix_error(fix, why::definition_does_not_end_with_endsection);
    } else if (fix.take_keyword(U":END")) {
        oo_fix_error(fix, why::definition_does_not_end_with_end);
    } else if (fix.take_keyword(U":USING") || fix.take_keyword(U":ACCESS")) {
        oo_fix_error(fix, why::using_and_access_must_come_first);
    } else {
        oo_fix_error(fix, why::unrecognised_keyword_encountered);
    }
}

// Ends with the cursor on the line that ends the definition.
void oo_fix_parse_body(fix_frame& fix, definition_kind kind) {
    unsigned sections = 0;
    bool may_require = fix.depth == 0;
    for (; fix.skip_empty_lines(), !fix.past_last_line(); fix.next_line()) {
        ws_meet_interrupt();
        if (const std::size_t length = fix.require_length()) {
            fix.skip(length);
            may_require ? oo_fix_require_statement(fix)
                        : oo_fix_error(fix, why::require_not_permitted_at_this_location);
            continue;
        }
        may_require = false;
        // Tested before keyword_statement, which has no branch for the end of a definition.
        if (take_end(fix, kind)) return;
        if (fix.peek() == U':')
            keyword_statement(fix, kind, sections);
        else if (fix.depth == 0 && !fix.flags.collect)
            oo_fix_error(fix, why::statement_not_expected_at_this_location);
        else if (fix.peek() == U'∇')
            oo_fix_del_block(fix);
        else if (!oo_fix_dfn_statement(fix))
            oo_fix_statement_line(fix);
    }
    // 2 ⎕FIX needs no :EndNamespace or :EndClass at the end of the source.
    if (fix.depth > 0 && !fix.flags.collect) oo_fix_error(fix, why::namespace_class_or_interface_not_terminated);
}

// A source that is one function needs no dels.
void fix_lone_function(fix_frame& fix) {
    if (!fix.flags.collect) err_signal(err::domain, why::functions_need_fix_of_several);
    fix.set_line(0);
    fix.skip_empty_lines();
    if (fix.peek() == U'∇') return oo_fix_parse_body(fix, definition_kind::name_space);
    // Blank lines before and after the function are left out, while fix.line still gives its true
    // first line for messages and records.
    script_lines lines(fix.lines.begin() + std::ptrdiff_t(fix.line), fix.lines.end());
    while (lines.back().find_first_not_of(U' ') == std::u32string::npos) lines.pop_back();
    oo_fix_function(fix, lines, fix.line, nullptr);
}

void run_passes(fix_frame& fix) {
    if (fix.source.is_function) return fix_lone_function(fix);
    // The constructor does the whole scan, and its one outcome is the error count. It leaves the
    // cursor past the last line, hence the set_line(0) before the body is read.
    oo_fix_prescan{fix};
    if (fix.errors == 0) oo_fix_predeclare(fix);
    if (fix.errors != 0) return;
    if (fix.flags.only_functions) oo_fix_find_kept(fix);
    fix.set_line(0);
    oo_fix_parse_body(fix, definition_kind::name_space);
}

} // namespace

// False for a space that is not from this script, so callers treat its members as complete.
bool fix_frame::is_unread(const space_record* wanted) const {
    for (std::size_t i = 0; i < definitions.size(); ++i)
        if (space(i) == wanted) return !definitions[i].is_read;
    return false;
}

int oo_definitions_opened(const fix_cursor& at) {
    for (const definition_keywords& row : definition_keyword_table) {
        if (oo_fix_same_word(at.word(), row.header)) return 1;
        if (oo_fix_same_word(at.word(), row.end)) return -1;
    }
    return 0;
}

bool oo_fixing_class() { return fixes_under_way > 0; }

held oo_fix_script(script_source& source, const fix_flags& flags) {
    const counted_fix counted;
    fix_frame fix(source, flags);
    try {
        // The guard ends before the handler below runs, so put_back does its work in the space
        // where the fix was asked for.
        const space_guard where_it_was_asked;
        run_passes(fix);
    } catch (...) {
        fix.before.put_back();
        throw;
    }
    oo_sort_line_pragmas(fix);
    oo_fix_show_error_count(fix);
    const bool anything_read = !fix.definitions.empty() && fix.definitions[0].is_read;
    const bool can_be_kept = !fix.met_unnamed && anything_read;
    bool forgiven = flags.with_errors && can_be_kept;
    try {
        const bool is_asked = fix.errors != 0 && flags.asks_to_keep_errors;
        // The answer takes the place of flags.with_errors, but the question is put only if there
        // is something that can be kept.
        if (is_asked) forgiven = can_be_kept && flags.asks_to_keep_errors();
        if (fix.errors != 0 && forgiven)
            for (std::size_t i = 0; i < fix.definitions.size(); ++i)
                fix.space(i)->flags |= space_flag::fixed_with_errors;
        if (is_asked && !forgiven) {
            fix.before.put_back();
        } else {
            oo_refix_classes(fix.replaced, fix.merged);
            oo_fix_uncover_functions(fix);
        }
    } catch (...) {
        fix.before.put_back();
        throw;
    }
    ide_notice(notice::name_fixed);
    if (oo_fix_reported) std::ranges::for_each(fix.reports, oo_fix_reported);
    // With `collect` a source may hold functions and no definition, so anything_read counts just
    // without it. The signal waits until the reports have been handed over.
    if ((fix.errors != 0 && !forgiven) || (!flags.collect && !anything_read))
        err_signal(err::domain, fix.first_message ? fix.first_message : why::there_were_errors_processing_script);
    if (!flags.collect) return pock_share(fix.spaces[0]);
    // Names were added in the order of reading and are returned last first.
    std::ranges::reverse(fix.created);
    return pock_from_texts(fix.created);
}

} // namespace zalvor
