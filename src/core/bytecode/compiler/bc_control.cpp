// How the compiler of 400⌶ (see bc_nodes.h) reads bodies: guards of direct functions; header, lines, branches and
// control structures of defined ones.
#include "core/bytecode/compiler/bc_nodes.h"
#include "memory/values/items.h"
#include "spaces/shadow.h"
#include "spaces/space.h"
#include "syntax/ctrl_match.h"
#include "syntax/keywords.h"

#include <algorithm>

namespace zalvor {

namespace {

using kind = bc_node::kind;
using namespace control;

// Shared ground of the two readers below: steps through the tokens in c.code and appends nodes to
// unit.nodes. Both work on the compilation by reference, so the order in which the helpers are
// called is the order of the nodes.
class body_compiler {
  protected:
    bc_compilation& c;
    // Bound when the compiler is made, so c.unit has to point at the unit to be compiled by then.
    bc_unit& unit = *c.unit;

    // The place that the token at `keyword` is linked to: the next delimiter or keyword of its
    // structure. Callers take 0 as "has no partner" and report it.
    word link_of(word keyword) const { return ctrl_link(&c.code[keyword]); }
    // A token is addressed by its last cell, so taking off its length gives the last cell of the
    // one before. A control token ends in token::control with its code one cell earlier; given the
    // place of a code, as `keyword` and `delimiter` are, it is before(keyword + 1) that steps over
    // the whole token.
    word before(word token) const { return token - tok_token_bytes(&c.code[token]); }
    // A range test, which holds only as long as the closing codes stay together between these two.
    bool closes(word keyword) const {
        return c.code[keyword] >= close_brace && c.code[keyword] <= close_dyadic_operator;
    }

    bc_node* new_label() { return c.make({kind::label}); }
    // A label may be reached from elsewhere, where ⎕IO can have another value, so what the
    // straight road knew of the origin is dropped here. Whoever needs it kept must put it back
    // afterwards, as guard does.
    void place(bc_node* label) {
        unit.nodes.push_back(label);
        unit.origin = nullptr;
    }
    void jump_to(bc_node* label) { c.add({.is = kind::jump, .other = label}); }
    // Keeps a value under a number that no source name has: bc_compile_unit starts unit.variables
    // at c.name_count, and each call takes the next one.
    std::uint32_t hidden(bc_node* value) { return bc_store(c, unit.variables++, value)->number; }

    // Fails at the end of the statement if it gave no value, so callers use the result without a
    // test for null.
    bc_node* array_of(const bc_parsed& p) {
        if (!p.value) c.bc_fail(err::syntax, p.end, u"Expected array-valued expression");
        return p.value;
    }

  public:
    explicit body_compiler(bc_compilation& compilation) : c(compilation) {}
};

// Bodies in braces. Statements are parsed from their ends, so the methods pass places of
// delimiters around, not of beginnings.
class direct_compiler : body_compiler {
    // False for a colon and for the arrow of ⍺←, which is how run tells these from a plain
    // statement.
    bool ends_statement(word delimiter) const {
        return closes(delimiter) || c.code[delimiter] == diamond || c.code[delimiter] == line_end;
    }
    // The statement in front of a delimiter: delimiter + 1 is the last cell of the delimiter's own
    // token, and the one before it ends the statement.
    bc_parsed parse(word delimiter) { return bc_parse_statement(c, before(delimiter + 1)); }

    // A bare function is refused as a result, but one that is assigned passes, since such a
    // statement only names it.
    bc_parsed parse_value(word end) {
        const bc_parsed p = parse(end);
        if (p.is_function && !p.assigned) c.bc_fail(err::syntax, p.end, u"Dfn cannot return a function or operator");
        return p;
    }
    // {(f ⍵)} asks f for a result in any case, {f ⍵} only if it is asked for one itself.
    void give(const bc_parsed& p) {
        // The flag means what it does in give_result, where a shy header sets it: here it marks a
        // value that was just assigned, or none at all.
        c.add({.is = kind::ret,
               .operands = {p.value},
               .number = p.value && p.value->is == kind::application && !p.applied && !p.assigned,
               .flag = p.assigned || !p.value});
    }

    // A failing condition jumps over the ret to `otherwise`. In {⍵>0:1 ⋄ 2} the colon comes in as
    // `colon` and the ⋄ as `end`; the code for 2 then follows the label.
    void guard(word colon, word end) {
        // The colon's link led to an arrow, so ⍺← stands where the guard's result should be.
        if (c.code[end] == control::default_left) c.bc_fail(err::syntax, end, u"Invalid alpha assignment");
        if (!ends_statement(end)) c.bc_fail(err::syntax, end, u"Invalid guard");
        bc_node* const otherwise = new_label();
        const bc_parsed condition = parse(colon);
        bc_jump_when(c, array_of(condition), false, otherwise, condition.first);
        bc_node* const origin = unit.origin; // what the other road assigns doesn't count here
        give(parse_value(end));
        place(otherwise);
        // Has to follow place, which clears the origin. The label is reached from the condition
        // alone, so what held right after the condition holds here too.
        unit.origin = origin;
    }

    // Jumps over the expression if there is a left argument; otherwise evaluates it and stores it
    // in the variable of ⍺. What the expression does therefore happens only when ⍺ is missing.
    void default_left(word arrow, word end) {
        const word first = before(arrow + 1);
        // ⍺← must open its statement: in front of it may stand the start of a line, the opening
        // brace or a ⋄, and nothing else.
        const bool at_start =
            c.code[first] == token::line_start ||
            (c.code[first] == token::control && (c.code[first - 1] == open_brace || c.code[first - 1] == diamond));
        if (!at_start || !ends_statement(end)) c.bc_fail(err::syntax, arrow, u"Invalid alpha assignment");
        bc_node* const given = new_label();
        // Without its flag the test is true when the argument was given; match_argument_test in
        // bc_fold.cpp sets the flag for the opposite question.
        bc_jump_when(c, c.add({.is = kind::argument_test, .operands = {bc_variable(c, unit.alpha)}}), true, given);
        const bc_parsed p = parse(end);
        if (p.is_function) c.bc_fail(err::nonce, arrow, u"Alpha assign function");
        if (!p.value) c.bc_fail(err::syntax, arrow, u"Assignment requires a right argument");
        bc_store(c, unit.alpha, p.value);
        // Both roads meet here, with the variable of ⍺ filled on either.
        place(given);
    }

  public:
    using body_compiler::body_compiler;

    // Behind each statement and condition stands a delimiter, which links to the next one: in {⍵>0:1 ⋄ 2} the colon to
    // the ⋄, and that to the closing brace. `unit.body` is the first.
    void run() {
        // ⍺ lives in a hidden variable from the start, so that default_left can store into it and
        // later reads find the given or the default value alike.
        unit.alpha = hidden(unit.left);
        for (word delimiter = unit.body;;) {
            // A plain statement is ended by the delimiter itself; for a guard or ⍺← the delimiter
            // stands in the middle, and its link leads to the end.
            const word end = ends_statement(delimiter) ? delimiter : link_of(delimiter);
            if (end == 0) c.bc_fail(err::syntax, delimiter, u"Mismatched braces");
            if (end == delimiter) {
                const bc_parsed p = parse_value(end);
                // Before a closing brace whatever was parsed is the result, even nothing. Before a
                // ⋄ or line end only an unassigned value is, and what follows it is then not
                // compiled at all; an assignment or an empty statement goes on to the next.
                if (closes(end) || (p.value && !p.assigned)) return give(p);
            } else if (c.code[delimiter] == error_guard) {
                c.bc_fail(err::nonce, delimiter, u"Dfn error guard");
            } else {
                c.code[delimiter] == control::guard ? guard(delimiter, end) : default_left(delimiter, end);
            }
            // The last statement was a guard or ⍺←, as in {⍵>0:1}: if its condition fails, the
            // function ends without a value.
            if (closes(end)) return give({});
            delimiter = link_of(end);
        }
    }
};

// Bodies with a header and numbered lines. The header's names are set up first, then the lines are
// compiled in order while `blocks` holds the open structures; `ways` and `loops_around` only
// gather what the check of branches needs after the last line.
class defined_compiler : body_compiler {
    // An open control structure. Its labels are made when something first may jump to them and
    // placed when their spot is reached; place_pending sets those to null that have been placed.
    struct block {
        unsigned opener;
        // `head` is set for loops alone, which is how leave_loop and until_condition recognise
        // one.
        bc_node *end, *head = nullptr, *next = nullptr; // next: where :Continue leads
        bc_node *otherwise = nullptr,
                *body = nullptr; // where a condition leads that fails; one that holds before :OrIf
        // Holds what :Select chose, to be read again by each :Case. Other structures leave it at
        // 0.
        std::uint32_t value = 0; // the hidden variable
    };
    struct way { // of a branch
        const bc_node* target;
        std::size_t line;
        // A loop is known by its end label, which stays the same node even after its block is
        // gone.
        std::vector<const bc_node*> loops; // the ends of those that it stands in
    };
    std::vector<block> blocks;
    std::vector<way> ways;
    std::vector<std::vector<const bc_node*>> loops_around{{}}; // each line
    std::vector<unsigned> results;
    // Place of the code of the keyword being compiled, or 0 in a statement without one. Errors are
    // shown there and links are read from it.
    word keyword = 0;

    code_pocket* lines() const { return c.function.value.as<function_object>()->lines(); }
    // Notes the error and lets compiling go on, so that later lines can still be read. Where
    // nothing sensible could follow, c.bc_fail is used instead.
    void refuse(std::uint32_t error, std::u16string message) { c.bc_error(error, keyword, std::move(message)); }

    // Expects a name that is in the list; the search has no other answer than the size of the list
    // for one that isn't.
    unsigned index_of(held name) const {
        pocket_list& names = *c.names.value.as<pocket_list>();
        return unsigned(std::find(names.begin(), names.end(), name) - names.begin());
    }

    // The class goes with the store: give_result looks at it to refuse names that hold functions.
    void set(unsigned name, bc_node* value, bc_class is = bc_class::array) {
        bc_store(c, name, value);
        unit.names[name].is = is;
    }

    // `which` is 1 for the left operand and 2 for the right one; the unit tells whether it was
    // bound to a function or an array.
    void set_operand(unsigned name, unsigned which, name_class is) {
        set(name, c.operand(bc_kind::of_call, which),
            is == name_class::function ? bc_class::function : bc_class::array);
    }

    // Walks the entries of the frame template that the interpreter lays out for this function, and
    // gives the names their first values and classes.
    void header() {
        const temp_entry plan{shadow_build_template(c.function)};
        const auto planned = [&](word i) { return plan.value.as<local_frame>()->begin()[i]; };
        std::vector<unsigned> arguments;
        for (word i = 0; i < plan.value.as<local_frame>()->entries; ++i) {
            const auto is = local_kind(planned(i).flags);
            if (is == local_kind::system) {
                bc_localise_system_variable(c, planned(i).name.as<symtab_entry>()->system_slot(), 0);
                continue;
            }
            const unsigned name = index_of(planned(i).name);
            unit.names[name].local = true;
            switch (is) {
            case local_kind::label:
                // A label is its line number, known here. As a constant it lets branch make a
                // plain jump of →big.
                unit.names[name] = {bc_class::array, true, false,
                                    c.number(pock_item_int(planned(i).value.get(), 0, 0))};
                break;
            // unit.alpha is kept for match_argument_test, which compares it with the name in ⎕NC.
            // It stays ~0u if the header has no left argument.
            case local_kind::left: set(unit.alpha = name, unit.left); break;
            case local_kind::right: arguments.push_back(name); break;
            case local_kind::left_operand: set_operand(name, 1, unit.left_operand); break;
            case local_kind::right_operand: set_operand(name, 2, unit.right_operand); break;
            case local_kind::result: results.push_back(name); break;
            default: break;
            }
        }
        // Set after the walk, since an item can't be taken before the number of names is known.
        // With a header such as f(a b c) the count is 3, and b gets the item with index 1; without
        // parentheses the name gets the whole argument.
        const auto count = unsigned(arguments.size());
        for (unsigned i = 0; i < count; ++i)
            set(arguments[i], unit.flags & header::right_strand ? bc_new_item(c, unit.right, i, count, 0) : unit.right);
    }

    // Compiled once, behind the exit label, so the result is whatever the result names hold when
    // the function is left.
    void give_result() {
        std::vector<bc_node*> values;
        for (const unsigned name : results) {
            if (unit.names[name].is > bc_class::array) c.bc_fail(err::nonce, 0, u"Function returning function");
            values.push_back(bc_variable(c, name));
        }
        bc_node* value = values.empty() ? nullptr : values[0];
        // Each name counts as a single item, whatever its shape: (a b) gives two items even if a
        // is a vector.
        if (unit.flags & header::result_strand)
            value = bc_fold_strand(c, values, std::vector<bool>(values.size(), true));
        c.add({.is = kind::ret, .operands = {value}, .flag = (unit.flags & header::shy) != 0});
    }

    // From the outermost to the innermost; refuse_ways_into_loops relies on the last one being the
    // innermost.
    std::vector<const bc_node*> open_for_loops() const {
        std::vector<const bc_node*> loops;
        for (const block& b : blocks)
            if (b.opener == for_) loops.push_back(b.end);
        return loops;
    }

    // Whether it gives 0 and 1 alone, or ⍳ of these: →big×x>3 and →big×⍳x>3 lead to `big` or to none.
    static bool is_condition(const bc_node* node) {
        if (node->is != kind::application || !node->operands[bc_node::right]) return false;
        const bc_node *const left = node->operands[bc_node::left], *const right = node->operands[bc_node::right],
                             *const f = node->operands[bc_node::function];
        // ~ gives 0 and 1 whatever it is applied to, so its argument needs no look; ⍳ passes only
        // if its own argument does.
        if (!left) return f->is_code(token::tilde) || (f->is_code(token::iota) && is_condition(right));
        // On other numbers these are the least common multiple and greatest common divisor, 4∧6
        // being 12, so both sides have to be conditions themselves.
        if (f->is_code(token::and_) || f->is_code(token::or_)) return is_condition(left) && is_condition(right);
        return f->is == kind::code && f->number >= token::less && f->number <= token::not_equal;
    }

    // The target may be chosen from some, as in →(x>3)/big and →(big,small)[i].
    bool may_lead_to(const bc_node* target, std::int32_t line) const {
        for (std::vector<const bc_node*> waiting{target}; !waiting.empty();) {
            const bc_node* const node = waiting.back();
            waiting.pop_back();
            if (const held lines = c.value_of(node)) {
                // Any item may be the one chosen, so all are compared. A constant that isn't
                // numeric leads to no line.
                for (word i = 0; lines->is_numeric() && i < lines->item_count(); ++i)
                    if (pock_item_int(lines.get(), i, 0) == line) return true;
            } else if (node->is == kind::index) {
                waiting.push_back(node->operands[0]);
            } else if (node->is == kind::application && node->operands[bc_node::right]) {
                const bc_node *const left = node->operands[bc_node::left],
                                     *const right = node->operands[bc_node::right],
                                     *const f = node->operands[bc_node::function];
                const bool multiplies = left && f->is_code(token::times);
                // In big×x>3 the product is big or 0. The 0 needs no care, as the caller asks
                // about lines from 1 on.
                if (multiplies && is_condition(right))
                    waiting.push_back(left);
                else if ((multiplies && is_condition(left)) || bc_is_selection(f, left))
                    waiting.push_back(right);
                else if (left && f->is_code(token::comma))
                    waiting.insert(waiting.end(), {left, right});
                else
                    return true;
            } else {
                return true;
            }
        }
        return false;
    }

    // A :For that hasn't begun has no next item.
    void refuse_ways_into_loops() {
        // Runs after the last line, because a branch may lead to a line further down. Looking at
        // the innermost loop is enough: a branch inside it is inside the outer ones too. A line's
        // loops were noted before its statements were compiled, so the :For line itself still
        // counts as outside. The first hit ends the search.
        for (const way& w : ways)
            for (std::size_t line = 1; line < loops_around.size(); ++line)
                if (const auto& loops = loops_around[line]; !loops.empty() &&
                                                            std::ranges::find(w.loops, loops.back()) == w.loops.end() &&
                                                            may_lead_to(w.target, std::int32_t(line)))
                    return c.bc_error(err::nonce, lines()->lines()[w.line].offset(), u"Branch into :For");
    }

    // Makes a plain jump where the target is a constant whole number, or a vector of them, and
    // leaves other targets to be worked out when it runs. The way is noted in either case for the
    // check at the end.
    void branch(bc_node* target) {
        ways.push_back({target, loops_around.size() - 1, open_for_loops()});
        const held constant = c.value_of(target);
        if (!constant || !constant->is_numeric() || constant->rank() > 1 || info_of(constant->element()).floating) {
            // Also for constants that don't fit, such as text, matrices and fractions: what they
            // do is settled at run time.
            c.add({.is = kind::branch, .operands = {target}});
        } else if (constant->item_count() != 0) {
            const word line = word(pock_item_int(constant.get(), 0, 0));
            jump_to(unit.lines[line < unit.lines.size() ? line : 0]);
        }
    }

    // Control structures.

    block& innermost() {
        // Fails when no structure is open, so callers can use the block without a test.
        if (blocks.empty()) c.bc_fail(err::syntax, keyword, u"Invalid keyword");
        return blocks.back();
    }
    // The reference points into the vector and is good only until another structure is opened.
    block& open(unsigned opener) { return blocks.emplace_back(block{opener, new_label()}); }
    void open_loop(unsigned opener) {
        block& b = open(opener);
        // Placed at once, so the jump back repeats whatever is compiled after this. `next` has no
        // place yet; :Until or the end of the loop gives it one.
        place(b.head = new_label());
        b.next = new_label();
    }

    // Sets the label to null as it places it, so a second call for the same one does nothing.
    void place_pending(bc_node*& label) {
        if (label) place(std::exchange(label, nullptr));
    }

    // The link tells whether an alternative follows. In :If a with :OrIf b, a true a jumps to
    // `body` and a false one falls into b; a false b jumps to `otherwise`, and `body` is placed
    // right after it. Without an alternative a false condition jumps straight to `otherwise`.
    void condition(bc_node* value, bc_node* otherwise) {
        block& b = innermost();
        if (const unsigned next = c.code[link_of(keyword)]; next == or_if || next == until_or) {
            if (!b.body) b.body = new_label();
            return bc_jump_when(c, value, true, b.body, keyword);
        }
        bc_jump_when(c, value, false, otherwise, keyword);
        place_pending(b.body);
    }
    // A :While that fails leaves the loop. Other structures go to the next clause, through a label
    // that the conditions of one clause share, so a failing :AndIf leads where its :If does.
    void clause_condition(bc_node* value) {
        block& b = innermost();
        if (b.opener != while_ && !b.otherwise) b.otherwise = new_label();
        condition(value, b.opener == while_ ? b.end : b.otherwise);
    }

    // The jump comes first, as the clause above must not run into this one; then the label is
    // placed to which that clause's failing condition leads.
    void next_clause() {
        block& b = innermost();
        jump_to(b.end);
        place_pending(b.otherwise);
    }

    // A condition that failed with no further clause behind it ends up here, just in front of
    // `end`.
    void close() {
        block& b = innermost();
        place_pending(b.otherwise);
        place(b.end);
        blocks.pop_back();
    }

    // For loops :Continue lands here and the jump goes back to the head; an :If or :Select has
    // neither label and is merely closed.
    void close_any() {
        block& b = innermost();
        place_pending(b.next);
        if (b.head) jump_to(b.head);
        close();
    }

    // A false condition goes back to the head and a true one falls out of the loop. The block
    // stays open while :AndIf or :OrIf follow, since these still need its labels.
    void until_condition(bc_node* value) {
        if (!innermost().head) c.bc_fail(err::syntax, keyword, u"Invalid keyword");
        condition(value, innermost().head);
        if (const unsigned next = c.code[link_of(keyword)]; next != until_and && next != until_or) close();
    }

    // The array is kept and the loop started in front of the head, so both happen once. What
    // repeats is the test for a further item, the taking of that item and its assignment; test and
    // item find the state of the loop through `start`.
    void for_loop(bc_node* array, bool each) {
        const std::uint32_t kept = hidden(array);
        // Errors of :In are shown where its token begins, at keyword - 3.
        bc_node* const start =
            c.add({.is = kind::for_start, .operands = {bc_variable(c, kept)}, .flag = each, .offset = keyword - 3});
        open_loop(for_);
        bc_jump_when(c, c.add({.is = kind::for_condition, .other = start}), false, innermost().end);
        bc_node* const item = c.add({.is = kind::for_item, .operands = {bc_variable(c, kept)}, .other = start});
        // The names stand in front of :In, so they are read only now, as targets, after the array
        // behind it has been compiled.
        const bc_parsed names = bc_parse_statement(c, before(keyword + 1), bc_reading::targets);
        if (!names.value) c.bc_fail(err::syntax, keyword, u"Expected control variable");
        bc_compile_assign(c, names.value, item, names.end);
    }

    // :Case v asks selected≡v, and :CaseList v asks (⊂selected)∊v, so there each item of v is
    // compared with the whole value.
    void case_clause(bc_node* value, bool list) {
        bc_node* selected = bc_variable(c, innermost().value);
        if (list) selected = bc_new_apply(c, nullptr, c.function_code(token::enclose), selected, keyword);
        clause_condition(
            bc_new_apply(c, selected, c.function_code(list ? token::epsilon : token::depth), value, keyword));
    }

    void leave_loop(bool for_good) {
        // From the inside out, passing structures that have no head, such as an :If within the
        // loop.
        const auto loop = std::find_if(blocks.rbegin(), blocks.rend(), [](const block& b) { return b.head; });
        if (loop == blocks.rend()) return refuse(err::syntax, u":Continue or :Leave not inside a loop");
        if (for_good) return jump_to(loop->end);
        // `next` is null once it has been placed, which :Until does in front of its condition; the
        // head is then what is left.
        jump_to(loop->next ? loop->next : loop->head);
    }

    // What comes before the keyword's expression is evaluated.
    void before_expression(unsigned code) {
        // Parsing adds nodes, so labels that must stand in front of an expression are placed here:
        // the head of :While, to test anew each time round; the start of a clause, so that its
        // condition runs only after the last one failed; and the goal of :Continue in front of
        // :Until.
        switch (code) {
        case while_: return open_loop(while_);
        case else_if:
        case case_:
        case case_list: return next_clause();
        case until: return place_pending(innermost().next);
        }
    }

    void after_expression(unsigned code, const bc_parsed& p) {
        const keyword_row* const row = tok_keyword_row(code);
        if (row && row->ends_statement && (p.value || p.is_function))
            c.bc_fail(err::syntax, keyword, u"Junk after keyword");
        switch (code) {
        // Opened only after its expression, which runs once and needs no label in front.
        case if_: open(if_); [[fallthrough]];
        case while_:
        case and_if:
        case or_if:
        case else_if: return clause_condition(array_of(p));
        case else_: return next_clause();
        case repeat: return open_loop(repeat);
        case until:
        case until_and:
        case until_or: return until_condition(array_of(p));
        case in:
        case in_each: return for_loop(array_of(p), code == in_each);
        // With an :In on the line, that would have been read first and have taken the names along,
        // so a :For gets here only without one.
        case for_: c.bc_fail(err::syntax, keyword, u"Invalid keyword");
        case select: {
            block& b = open(select);
            b.value = hidden(array_of(p));
            return jump_to(b.otherwise = new_label()); // whoever comes to the first clause in another way leaves it
        }
        case case_:
        case case_list: return case_clause(array_of(p), code == case_list);
        case end_if:
        case end_while:
        case end_repeat:
        case end_for:
        case end_select:
        case end:
        case end_trap:
        case end_hold:
        case end_with:
        case end_disposable: return close_any();
        case go_to: return branch(array_of(p));
        // lines[0] is the label in front of give_result, the same exit as for →0.
        case return_: return jump_to(unit.lines[0]);
        case continue_:
        case leave: return leave_loop(code == leave);
        case trap:
        case hold:
        case with:
        // Opened although it is refused, so that the matching end keyword finds a block to close
        // and isn't reported as well.
        case disposable: open(code); [[fallthrough]];
        case implements: return refuse(err::nonce, u"Unsupported keyword: " + std::u16string(row->display));
        case class_:
        case interface:
        case namespace_:
        case property:
        case include:
        case using_: return refuse(err::syntax, u"Invalid keyword");
        case open_brace ... line_end: c.bc_fail(err::syntax, keyword, u"Invalid token in tradfn");
        }
    }

    // Lines.

    struct statement {
        word last, keyword; // keyword: the one that is read first, or 0
    };

    // From the left. Braces are passed, also when they began on an earlier line.
    std::vector<statement> statements_ending_at(word at) const {
        // Collects from the right, as tokens can only be stepped through backwards, and turns the
        // list round at the end. In a statement the rightmost control token is met first and kept:
        // in :For i :In x it is :In.
        std::vector<statement> found{{at, 0}};
        for (; c.code[at] != token::line_start && c.code[at] != token::label_end; at = before(at)) {
            if (c.code[at] == token::separator || (c.code[at] == token::control && c.code[at - 1] == clause_end)) {
                found.push_back({before(at), 0});
            } else if (c.code[at] == token::control && closes(at - 1) && link_of(at - 1) != 0) {
                // Goes to the opening brace, and the step of the loop then passes that too. A
                // closing brace without a link isn't skipped but taken as the keyword, which makes
                // compile_statement report it.
                at = link_of(at - 1) + 1;
            } else if (c.code[at] == token::control && found.back().keyword == 0) {
                found.back().keyword = at - 1;
            }
        }
        return {found.rbegin(), found.rend()};
    }

    // A value that nobody takes is shown.
    void show(bc_node* value, bool applied) {
        // A bare f x may turn out to give no result, and then there is nothing to show. Both nodes
        // are flagged for that, provided that the call is the newest node and the display follows
        // it directly.
        const bool may_lack = applied && value->is == kind::application && value == unit.nodes.back();
        if (may_lack) value->flag = true;
        c.add({.is = kind::set_system_variable, .operands = {value}, .number = sysvar::quad, .flag = may_lack});
    }

    void compile_statement(statement s) {
        // The mark itself was taken as a statement's end, because it is the last token of the
        // line; the real statement in front of it has an entry of its own.
        if (c.code[s.last] == token::control && c.code[s.last - 1] == clause_end) return;
        keyword = s.keyword;
        const unsigned code = c.code[keyword];
        // These codes take no expression and need no link, so nothing is parsed for them.
        if (keyword != 0 && code >= access && code <= end_section) return after_expression(code, {});
        if (keyword != 0 && link_of(keyword) == 0)
            c.bc_fail(err::syntax, keyword,
                      closes(keyword) || code == open_brace ? u"Mismatched braces" : u"Invalid keyword");
        // The order matters, since all three steps add nodes: labels in front of the expression,
        // then the expression, then the jumps that use its value.
        if (keyword != 0) before_expression(code);
        const bc_parsed p = bc_parse_statement(c, s.last);
        if (keyword != 0) return after_expression(code, p);
        if (p.is_function && !p.assigned) c.bc_fail(err::nonce, p.end, u"Function returning function");
        // An assigned value isn't shown. One that is both assigned and a target, as in →x←5, still
        // branches.
        if (p.value && !p.assigned) p.branch ? branch(p.value) : show(p.value, p.applied);
        if (p.value && p.assigned && p.branch) branch(p.value);
    }

    // The line stops inside a direct function that goes on below. run passes over it, and the line
    // with the closing brace brings it in, as statements_ending_at steps back across lines.
    bool ends_within_braces(word last) const {
        if (c.code[last] == token::separator) last = before(last);
        return c.code[last] == token::control && c.code[last - 1] == line_end;
    }

  public:
    using body_compiler::body_compiler;

    void run() {
        header();
        const unsigned count = lines()->line_count();
        // Made in advance, so that a branch can lead to lines not yet compiled.
        std::generate_n(std::back_inserter(unit.lines), count, [&] { return new_label(); });
        for (unsigned number = 1; number < count; ++number) {
            place(unit.lines[number]);
            loops_around.push_back(open_for_loops());
            const code_pocket::line line = lines()->lines()[number];
            // Such a line still has its label and its entry in loops_around by now. The last line
            // is compiled even if it stops within braces, so a brace left open is met there.
            if (line.bits & code_pocket::line::no_statement ||
                (ends_within_braces(line.offset()) && number + 1 < count))
                continue;
            for (const statement s : statements_ending_at(line.offset())) compile_statement(s);
        }
        if (!blocks.empty()) c.bc_fail(err::syntax, keyword, u"Invalid keyword");
        refuse_ways_into_loops();
        // Falling off the last line, →0 and :Return meet here.
        place(unit.lines[0]);
        give_result();
    }
};

} // namespace

// Makes the nodes of the arguments first, since both compilers store them into variables before
// they read the body.
void bc_compile_unit(bc_compilation& c) {
    bc_unit& unit = *c.unit;
    unit.variables = c.name_count;
    // No variable has this number; it stands until a compiler finds the left argument's name.
    unit.alpha = ~0u;
    if (unit.flags & header::left) unit.left = c.add({kind::left_argument});
    if (unit.flags & header::right) unit.right = c.add({kind::right_argument});
    unit.direct() ? direct_compiler(c).run() : defined_compiler(c).run();
}

} // namespace zalvor
