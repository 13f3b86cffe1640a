// Translates a statement by going through its tokens as the token executor would, with cells in place of values. What
// that one would have in its registers is known at every token; it is noted wherever an instruction may decline. Where
// a routine does what one of the token executor's does, its comment names that one.
#include "codes/idiom_rows.h"
#include "core/bytecode/translation/bc_application.h"
#include "core/bytecode/translation/bc_assignments.h"
#include "core/bytecode/translation/bc_fetcher.h"
#include "core/bytecode/translation/bc_form_kinds.h"
#include "core/bytecode/translation/bc_registers.h"

namespace zalvor {

namespace {

using opening = bc_level::opening;

class phrase_translator {
    bc_writer w;
    bc_fetcher tokens;
    bc_registers r;
    const bc_ending ending;
    bc_assignments assignments;

    word idiom_marker = 0; // stands before the function that comes

    bool is_direct() const { return tokens.t.direct(); }
    unsigned code(word offset) const { return tokens.code(offset); }
    void mark_next() { w.mark(r.level, idiom_marker ? idiom_marker : r.at); }

    bc_wanted result_wanted(bool branch = false) const { // of a call that ends the phrase, which `at` has reached
        if (ending == bc_ending::result) return bc_wanted::as_by_caller;
        return ending == bc_ending::shown && !tokens.is_keyword(r.at) && !branch ? bc_wanted::no : bc_wanted::yes;
    }

    // Values.

    void meet_value() {
        const bool is_first = !r.level.function && r.level.left.empty();
        if (tokens.is_named(r.at) && tokens.role_at(r.at) == bc_role::niladic) return join(call_niladic(is_first));
        if (tokens.is_literal(r.at) && is_first) tokens.note_literal(r.at);
        join(tokens.fetch_value(r.at));
    }

    bc_list_item call_niladic(bool is_first) {
        // x.f⍬: if f is a method of .NET that takes no argument, the ⍬ is dropped (exec_drop_needless_argument).
        if (code(r.at) == token::reference_end && code(r.at + 1) == token::zilde) throw bc_gives_up{};
        bc_instruction call = w.instruction(bc_op::call);
        call.f = w.emit_value(tokens.about_subject(bc_op::niladic_name, r.at)).operand;
        if (is_first && r.depth == 0 && tokens.ends_phrase(r.at)) call.wanted = result_wanted();
        return bc_finish_application(w, call, {});
    }

    void join(const bc_list_item& value) {
        r.join(value);
        if (r.level.function.is_code(token::open_bracket)) index();
    }

    // Parentheses and brackets, from the right: the closing ones come first.

    void meet_open_parenthesis() { // exec_close_group
        if (r.level.selects) return assignments.assign_selected();
        r.finish_pending();
        if (r.level.by != opening::parenthesis || r.level.left.empty()) throw bc_gives_up{};
        bc_list_item value = r.take_left();
        value.single = true;
        r.back_to_outer();
        --r.at;
        join(value);
    }

    void meet_semicolon() { // exec_index_item
        r.finish_pending();
        if (!r.in_brackets()) throw bc_gives_up{};
        r.open(opening::semicolon);
    }

    // They wait like a function, with the last index as its right argument, for the array on their left.
    void meet_open_bracket() { // exec_bracket_start
        r.finish_pending();
        if (!r.in_brackets()) throw bc_gives_up{};
        if (r.is_target()) return assignments.assign_items();
        if (!ends_argument(r.at - 1)) throw bc_gives_up{};
        r.level.right = r.take_left();
        r.level.function = bc_form::primitive(token::open_bracket);
        r.level.statement_offset = std::uint16_t(r.at--);
    }

    // Whether an array ends at this token. At ] that is so in x[1], but not in +/[1], which is a function.
    bool ends_argument(word token) const {
        return tokens.what_is(token) == (code(token) == token::close_bracket ? token_is::other : token_is::value);
    }

    // The brackets apply to this value alone if no other follows it.
    void index() {
        r.mark();
        tokens.require_no_strand(r.at);
        bc_instruction in = w.instruction(bc_op::index);
        bc_list_item array = r.take_left();
        w.give_left(in, array);
        const std::vector<bc_list_item> indices = r.take_indices(r.level.right);
        in.list = w.keep_list(indices);
        const bc_list_item value = w.emit_value(in);
        w.free_cell(array.operand);
        for (const bc_list_item& i : indices) w.free_cell(i.operand);
        join(value);
    }

    // Functions.

    // The function that waits is applied once the first token of this one has been read, or its first group.
    void meet_function() { // exec_meet_function
        std::optional<written_function> f = tokens.read_function(r.at);
        const bc_form& waits = r.level.function;
        if (!f || (!waits && r.level.left.empty())) throw bc_gives_up{};
        if (bc_has_open_slash(f->form) && !ends_argument(f->end) && !f->form.is_derived_by(token::commute))
            throw bc_gives_up{};
        if (bc_has_open_slash(waits) && r.level.left.empty()) throw bc_gives_up{};
        const bool only_shows = f->form.is_code(token::right_tack) && tokens.ends_phrase(f->end);
        if (only_shows && is_direct() && bc_is_called(waits))
            throw bc_gives_up{}; // a tail call, though it doesn't look like one
        r.form_strand();
        const bool calls = waits.has(bc_is_call) || bc_is_new(waits) || waits.is_code(token::execute);
        calls ? fetch_first_name(*f) : tokens.fetch_function(*f);
        if (waits) {
            r.apply(bc_wanted::yes);
            mark_next();
        }
        if (calls) tokens.fetch_function(*f);
        let_wait(*f);
    }

    // The call that comes may give the name another meaning.
    void fetch_first_name(written_function& f) {
        const auto has_name = [&](const bc_form& part) { return bc_is_fetched(part) && !tokens.is_literal(part.code); };
        if (tokens.is_closing_group(r.at) && f.form.has(has_name)) throw bc_gives_up{};
        if (!tokens.is_named(r.at)) return;
        if (tokens.is_monadic_operator(r.at)) throw bc_gives_up{};
        bc_form* first = &f.form;
        while (!first->parts.empty()) first = &first->parts.back();
        tokens.fetch_parts(*first);
        w.here().pending = first->value.operand.cell;
        w.here().behind_pending = std::uint16_t(f.first_read);
    }

    // f⍤1⊢y: the value that was read last is the right operand, so the function that waits has no left argument.
    void meet_dyadic_operator() { // exec_bind_dyadic_operator
        if (r.level.left.empty() || r.level.function.is != bc_form::kind::code ||
            !bc_is_primitive(r.level.function.code))
            throw bc_gives_up{};
        r.form_strand();
        std::optional<written_function> f = tokens.read_with_operand(r.at, r.level.left[0]);
        if (!f) throw bc_gives_up{};
        tokens.fetch_function(*f);
        r.level.left.clear();
        r.apply(bc_wanted::yes);
        let_wait(*f);
    }

    void let_wait(written_function& f) { // exec_let_function_wait
        if (idiom_marker) {
            const bool takes_last = idiom(code(idiom_marker - 1)) == idiom::upper_right_pick;
            w.mark(r.level, std::exchange(idiom_marker, 0));
            bc_instruction in = w.instruction(bc_op::need_small, bc_kept(r.level.left[0]));
            in.flag = takes_last;
            w.emit(in);
        }
        r.level.right = r.take_left();
        r.level.function = std::move(f.form);
        r.level.statement_offset = std::uint16_t(f.first_read + 1);
        r.at = f.end;
        r.assigned = false;
    }

    void meet_idiom() {
        const unsigned number = code(r.at - 1);
        if (number >= idiom_count || idiom(number) == idiom::euler) throw bc_gives_up{};
        if (idiom_rows[number].use == idiom_use::body) {
            bc_instruction in = w.instruction(bc_op::need_small, {{bc_window::omega}});
            in.x = {bc_window::alpha};
            w.emit(in);
        } else if (code(tokens.before(r.at)) != token::assign) {
            idiom_marker = r.at;
        }
        r.at = tokens.before(r.at);
    }

    // The phrase as a whole.

    bool may_end_in_branch() const {
        return !is_direct() && code(r.at - 1) != token::control && tokens.ends_phrase(r.at - 1) &&
               (r.level.function || !r.level.left.empty());
    }

    bc_phrase end(bool branch) { // exec_end_of_statement
        if (r.depth != 0) throw bc_gives_up{};
        r.form_strand();
        if (ending == bc_ending::guard) {
            w.here().for_guard = true;
            w.here().failing = std::uint16_t(r.at + 1);
        }
        r.finish_pending(result_wanted(branch));
        using kind = bc_phrase::kind;
        const bool as_value = tokens.is_keyword(r.at) || ending == bc_ending::guard || ending == bc_ending::value;
        kind is = r.level.left.empty() ? kind::empty : kind::value;
        if (r.assigned && !as_value) is = kind::assignment;
        if (branch) is = kind::branch;
        return {is, w.instruction(bc_op::leave, r.level.left.empty() ? bc_list_item{} : r.level.left[0]), r.at};
    }

    bc_phrase read_tokens() {
        for (;;) {
            mark_next();
            if (idiom_marker && tokens.what_is(r.at) != token_is::function) idiom_marker = 0;
            if (tokens.ends_phrase(r.at)) return end(false);
            switch (code(r.at)) {
            case token::comment:
            case token::comment_blanks:
            case token::keyword_text: r.at = tokens.before(r.at); continue;
            case token::idiom: meet_idiom(); continue;
            case token::close_parenthesis:
            case token::close_bracket:
                if (tokens.what_is(r.at) == token_is::function) break;
                r.open(code(r.at) == token::close_bracket ? opening::bracket : opening::parenthesis);
                continue;
            case token::open_parenthesis: meet_open_parenthesis(); continue;
            case token::open_bracket: meet_open_bracket(); continue;
            case token::semicolon: meet_semicolon(); continue;
            case token::assign: assignments.assign(); continue;
            case token::branch:
                if (!may_end_in_branch()) throw bc_gives_up{};
                return end(true);
            }
            const bool begins = r.depth == 0 && !r.level.function && r.level.left.empty();
            if (begins && assignments.define_function()) continue;
            switch (tokens.what_is(r.at)) {
            case token_is::value: meet_value(); break;
            case token_is::function: meet_function(); break;
            case token_is::other: meet_dyadic_operator(); break;
            }
        }
    }

  public:
    phrase_translator(bc_translation& t, word first_token, bc_ending how, bool takes_assigned)
        : w(t), tokens(t, w), r(w, first_token), ending(how), assignments(tokens, w, r, how, takes_assigned) {}

    bc_phrase run() {
        try {
            return read_tokens();
        } catch (bc_gives_up) {
            assignments.give_up();
            w.emit(w.instruction(bc_op::leave));
            return {bc_phrase::kind::untranslated, {}, r.at};
        }
    }
};

} // namespace

bc_phrase bc_translate_phrase(bc_translation& t, word first_token, bc_ending ending, bool takes_assigned) {
    return phrase_translator(t, first_token, ending, takes_assigned).run();
}

} // namespace zalvor
