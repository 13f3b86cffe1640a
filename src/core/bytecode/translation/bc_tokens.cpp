/*
 * Reads tokens from right to left to tell values from functions, and to take in a whole function
 * with its operands, axis or tines. what_is sorts a single token or group; read_operand does the
 * main reading, through read_simple, read_derived, read_train and read_axis, which come back to it
 * with a greater nesting. A function that was read carries `end`, the token where reading goes on
 * to its left. An empty answer means that there is no such thing here, or none that can be
 * translated. Where a token is passed by reference, it may have moved even if the reading failed.
 */
#include "core/bytecode/translation/bc_tokens.h"

#include "codes/function_codes.h"
#include "core/bytecode/arrays/bc_functions.h"
#include "core/bytecode/bc_variables.h"
#include "memory/values/pockutil.h"

namespace zalvor {

namespace {

using form_kind = bc_form::kind;
using reading = std::optional<written_function>;

// Of operators and groups within each other. A slash makes the reading look ahead, which may double it at each.
constexpr unsigned deepest_function = 6, most_tines = 7;

// Of the niladic system names, what_is takes only these two for values, because what they hold is
// constant.
bool is_alphabet(unsigned niladic) {
    const std::u16string name = sysfn_name_by_code(std::uint8_t(niladic), sysname_kind::niladic);
    return name == u"⎕A" || name == u"⎕D";
}

// The tines are given from the right. Arrays can only be the left ones of forks.
std::optional<bc_form> train_of(std::vector<bc_form> tines) {
    // There has to be at least one tine. A single one, as in (f), is the answer itself.
    bc_form train = std::move(tines[0]);
    if (train.is == form_kind::array) return {};
    for (std::size_t i = 1; i < tines.size(); i += 2) {
        if (tines[i].is == form_kind::array) return {};
        // Takes two more tines at a time. From e f g h, given as h g f e, first comes f g h as a
        // fork, then e atop of it. An array in the place of g or e would have to be a function,
        // and is refused above.
        train = {.is = form_kind::train, .parts = {std::move(tines[i]), std::move(train)}};
        if (i + 1 < tines.size()) train.parts.insert(train.parts.begin(), std::move(tines[i + 1]));
    }
    train.complete = true;
    return train;
}

} // namespace

bool bc_token_reader::is_monadic_operator(word offset) const {
    if (name_at(offset)) return role_at(offset) == bc_role::monadic_operator;
    return code(offset) == token::each || code(offset) == token::commute || code(offset) == token::key;
}

bool bc_token_reader::is_dyadic_operator(word offset) const {
    switch (code(offset)) {
    case token::jot:
    case token::over:
    case token::at:
    case token::product_dot:
    case token::rank_operator:
    case token::power_operator: return true;
    default: return name_at(offset) && role_at(offset) == bc_role::dyadic_operator;
    }
}

bool bc_token_reader::ends_phrase(word offset) const {
    if (code(offset) != token::control) return exec_at_statement_start(t.code + offset);
    // Closing braces of functions are control tokens, too, but belong to the phrase. The test
    // relies on their codes lying next to each other, from close_brace to close_dyadic_operator.
    return code(offset - 1) < control::close_brace || code(offset - 1) > control::close_dyadic_operator;
}

// Reads what stands to the left of a member's name, and leaves the token before all of it. For
// a.b.c it starts at c, puts b into the names and ends with a as the first; read_paths then adds c
// behind b.
bool bc_token_reader::read_way(word& token, bc_path& path) const {
    if (code(before(token)) != token::reference_dot) return false;
    for (token = before(before(token)); code(before(token)) == token::reference_dot; token = before(before(token))) {
        if (!name_at(token)) return false;
        path.names.insert(path.names.begin(), std::uint16_t(*name_at(token)));
    }
    if (name_at(token)) {
        path.first = std::uint16_t(*name_at(token));
    } else if (code(token) == token::root_space || code(token) == token::parent_space) {
        path.from = code(token) == token::root_space ? bc_path::start::root : bc_path::start::parent;
    } else if (t.direct() && (is_special(token, special::alpha) || is_special(token, special::omega))) {
        path.from = bc_path::start::cell;
        path.first = is_special(token, special::alpha) ? bc_window::alpha : bc_window::omega;
    } else if (const word first = first_of_pick(token)) {
        path.from = bc_path::start::pick;
        // The path remembers where the pick ends, on its right, while the token goes on to where
        // it begins.
        path.first = std::uint16_t(std::exchange(token, first));
    } else {
        return false;
    }
    token = before(token);
    return code(token) != token::reference_dot; // a.(⊃x).b
}

std::vector<bc_path> bc_token_reader::read_paths(word& token) const {
    token = before(token);
    std::vector<std::uint16_t> names;
    if (name_at(token)) {
        names.push_back(std::uint16_t(*name_at(token)));
    } else if (code(token) == token::close_parenthesis) {
        // The names are met from the right, so a.(b c) gives a.c first and a.b second. Whoever
        // pairs the paths with values has to keep to that order.
        for (token = before(token); name_at(token); token = before(token))
            names.push_back(std::uint16_t(*name_at(token)));
        if (names.size() < 2 || code(token) != token::open_parenthesis) return {};
    }
    bc_path way;
    if (names.empty() || !read_way(token, way)) return {};
    std::vector<bc_path> paths(names.size(), way);
    for (std::size_t i = 0; i < names.size(); ++i) paths[i].names.push_back(names[i]);
    return paths;
}

std::optional<bc_path> bc_token_reader::read_path(word& token) const {
    const std::vector<bc_path> paths = read_paths(token);
    return paths.size() == 1 ? std::optional(paths[0]) : std::nullopt;
}

bc_role bc_token_reader::role_of(const bc_path& path) const {
    // A role that the program has already noted comes before the one in the name table, here as
    // well as in role_at.
    if (const auto known = t.program.roles.find(path.key()); known != t.program.roles.end()) return known->second;
    return bc_role_of(bc_find_member(reg.name_table, path, nullptr));
}

bc_role bc_token_reader::role_at(word offset) const {
    const std::optional<unsigned> name = name_at(offset);
    if (!name) {
        // read_path moves the offset, which is a copy here, so the caller's token stays where it
        // is.
        const std::optional<bc_path> path = read_path(offset);
        return path ? role_of(*path) : bc_role::value; // a.(b c), or its translation gives up
    }
    if (const auto known = t.program.roles.find(*name); known != t.program.roles.end()) return known->second;
    return bc_role_of(bc_look_up(reg.name_table, *name));
}

// ⎕NC looks at no more than a name, if that is written out.
bool bc_token_reader::is_pure_system_function(word offset) const {
    const unsigned function = system_function_code(code(offset - 1));
    if (bc_is_pure_system_function(function)) return true;
    const word argument = offset + 2; // its code stands behind its operand
    // The name can be judged only if the argument is the literal that was read last; for a
    // computed one ⎕NC isn't taken as pure.
    if (function != sysfn_function_code(u"NC") || argument != latest_literal) return false;
    return asks_for_alpha(function) || ns_is_name(latest_text());
}

std::u16string bc_token_reader::latest_text() const {
    const pocket* const literal = entry(code(latest_literal - 1))->value.get();
    return literal->is_character() ? pock_to_u16(literal) : u"";
}

// In a direct function, ⎕NC '⍺' asks whether there is a left argument. read_simple notes that in
// the form, which otherwise holds no more than the function's code.
bool bc_token_reader::asks_for_alpha(unsigned function) const {
    return function == sysfn_function_code(u"NC") && t.direct() && latest_text() == u"⍺";
}

token_is bc_token_reader::operand_is(word offset) const {
    // What ⍺⍺ or ⍵⍵ is can be seen only in the frame of the direct function that is running, so
    // routines other than the first get no answer. The answer holds for the operand that is bound
    // there now.
    if (t.routine != 0 || !t.direct()) return token_is::other;
    const auto frame = si_top<dfn_frame>();
    const held operand = is_special(offset, special::alpha_alpha) ? frame->alpha_alpha : frame->omega_omega;
    if (operand.empty()) return token_is::other;
    return exec_is_function(operand) ? token_is::function : token_is::value;
}

token_is bc_token_reader::what_is(word offset, unsigned nesting) const {
    using enum token_is;
    // Comes before the question for names, because f.g is written with the same tokens as a member
    // of a namespace.
    if (read_product(offset)) return function;
    if (is_named(offset)) {
        const bc_role role = role_at(offset);
        if (role == bc_role::value || role == bc_role::niladic) return value;
        // A monadic operator counts as a function, as it is the first token met of a derived one:
        // in f¨x, read from the right, ¨ follows x. A dyadic operator can't be met first, and is
        // something else.
        return role == bc_role::function || is_monadic_operator(offset) ? function : other;
    }
    if (is_operand(offset)) return operand_is(offset);
    if (bc_is_primitive(code(offset)) || bc_is_slash(code(offset)) || is_closing_brace(offset)) return function;
    switch (code(offset)) {
    case token::execute:
    case token::each:
    case token::commute:
    case token::key: return function;
    case token::system_function:
        return is_pure_system_function(offset) || bc_has_own_op(system_function_code(code(offset - 1))) ? function
                                                                                                        : other;
    case token::niladic_name: return is_alphabet(code(offset - 1)) ? value : other;
    case token::special_name:
        if (!t.direct()) return other;
        if (is_special(offset, special::alpha) || is_special(offset, special::omega)) return value;
        return is_special(offset, special::del) ? function : other;
    case token::constant:
    case token::numeric_vector:
    case token::zilde:
    case token::system_variable: return value;
    // Parentheses are a function only if a whole train can be read in them; whatever else they
    // hold is taken for a value.
    case token::close_parenthesis: return read_train(offset, nesting) ? function : value;
    // A function with an axis, as in +/[1]. The brackets of x[i] are neither value nor function
    // here.
    case token::close_bracket: return read_axis(offset, nesting) ? function : other;
    default: return other;
    }
}

bool bc_token_reader::cannot_join_strand(word offset) const {
    switch (code(offset)) {
    case token::open_parenthesis:
    case token::open_bracket:
    case token::semicolon:
    case token::assign:
    case token::idiom:
    case token::branch: return true;
    // Closing groups aren't looked into and count as something that may join. what_is would read
    // them without the caller's nesting, and so begin the count anew.
    default: return ends_phrase(offset) || (!is_closing_group(offset) && what_is(offset) == token_is::function);
    }
}

bool bc_token_reader::skip_reverse(word& token) const {
    // The token of the idiom is passed even if no ⌽ follows, so the caller finds the function
    // itself in either case.
    if (code(token) == token::idiom) token = before(token); // ⊃⌽ is an idiom, with this token behind it
    const bool is_there = code(token) == token::reverse;
    if (is_there) token = before(token);
    return is_there;
}

reading bc_token_reader::read_array(word token) const {
    // Groups are refused before what_is is asked, since it would read a train in them with a
    // nesting that starts afresh. So an array is one token here, and never a member of a
    // namespace.
    if (is_closing_group(token) || code(token) == token::reference_end || what_is(token) != token_is::value) return {};
    // what_is calls a niladic function a value, but it would have to be run to get one.
    if (name_at(token) && role_at(token) != bc_role::value) return {};
    return written_function{{form_kind::array, std::uint16_t(token)}, before(token), before(token)};
}

// (i j) as an operand.
reading bc_token_reader::read_strand(word token) const {
    // Each part has to be a single token. In (i j) the loop reads j, then i, and stops at the
    // parenthesis with two parts; with one part there is no strand.
    word end = token - 1;
    unsigned parts = 0;
    for (; code(end) != token::open_parenthesis; ++parts) {
        const reading part = read_array(end);
        if (!part) return {};
        end = part->end;
    }
    return parts > 1 ? written_function{{form_kind::array, std::uint16_t(token)}, end - 1, end - 1} : reading{};
}

// (i⊃x), (⊃x), (⊃⌽x) or x[i]. What is read first, `right`, is x, but in x[i] it is i.
word bc_token_reader::first_of_pick(word token) const {
    // Answers the leftmost token of the pick, or 0 if it is none. In (i⊃x) right is x, left is i,
    // and the answer is the parenthesis before i. In x[i] right is i, and the answer is x itself.
    // (i⊃⌽x) gives 0, as ⌽ is allowed only without a left argument.
    if (!is_closing_group(token)) return 0;
    const bool in_brackets = code(token) == token::close_bracket;
    const unsigned between = in_brackets ? token::open_bracket : token::disclose;
    const reading right = read_array(before(token));
    word function = right ? right->end : 0;
    const bool takes_last = right && !in_brackets && skip_reverse(function);
    const word left = right && code(function) == between ? before(function) : 0;
    if (left && !in_brackets && code(left) == token::open_parenthesis) return left;
    const reading all = left && !takes_last ? read_array(left) : reading{};
    if (!all || in_brackets) return all ? left : 0;
    return code(all->end) == token::open_parenthesis ? all->end : 0;
}

// f.g or f.× looks like a reference, where f is a name.
reading bc_token_reader::read_product(word token) const {
    if (code(token) != token::reference_end) return {};
    const word g = before(token), f = before(before(g));
    const auto is_function = [&](word name) { return name_at(name) && role_at(name) == bc_role::function; };
    // Only the roles tell a product from a reference, so both sides must be known as functions, or
    // the right one be a primitive. With another dot before f, as in a.f.g, it is a longer path.
    if (code(before(g)) != token::reference_dot || code(before(f)) == token::reference_dot || !is_function(f) ||
        !(is_function(g) || bc_is_primitive(code(g))))
        return {};
    const bc_form left{form_kind::cell, std::uint16_t(f)};
    const bc_form right = name_at(g) ? bc_form{form_kind::cell, std::uint16_t(g)} : bc_form::primitive(code(g));
    bc_form product = bc_form::derived(token::product_dot, left, right);
    product.complete = true;
    return written_function{product, before(f), before(f)};
}

// What may be a right operand.
reading bc_token_reader::read_simple(word token, unsigned nesting) const {
    // Products come first, because their last token also ends a path and would be read as one
    // below.
    if (reading product = read_product(token)) return product;
    if (code(token) == token::close_parenthesis) {
        reading train = read_train(token, nesting);
        return train ? train : read_strand(token);
    }
    if (what_is(token, nesting) != token_is::function) return read_array(token);
    bc_form form = bc_form::primitive(code(token));
    word end = before(token);
    if (is_named(token) || is_operand(token)) {
        form = {form_kind::cell, std::uint16_t(token)};
        // A path moves `end` to what stands before its first name. One with several names, a.(b
        // c), is no function that could be read.
        if (code(token) == token::reference_end && !read_path(end = token)) return {};
    } else if (is_closing_brace(token)) {
        // The link leads to the opening brace at once, and the body isn't read here. 0 means that
        // there is no link to follow.
        const word opening = ctrl_link(t.code + token - 1);
        if (opening == 0) return {};
        form = {form_kind::braces, std::uint16_t(token - 1)};
        end = before(opening + 1);
    } else if (code(token) == token::special_name) {
        // Among special names it can only be ∇: what_is calls no other one a function, and
        // operands were dealt with above.
        form = {form_kind::self};
    } else if (code(token) == token::system_function) {
        form = bc_form::primitive(system_function_code(code(token - 1)));
        form.asks_for_alpha = asks_for_alpha(form.code);
    }
    return written_function{form, end, end};
}

reading bc_token_reader::read_train(word token, unsigned nesting) const {
    std::vector<bc_form> tines;
    for (--token; code(token) != token::open_parenthesis;) {
        // One tine more than most_tines leaves the reading empty, and with it the whole train.
        reading tine = tines.size() < most_tines ? read_operand(token, nesting + 1) : reading{};
        if (!tine || bc_has_open_slash(tine->form)) return {};
        token = tine->end;
        // An array tine is read as one token. If its left neighbour could join it, as b in (b
        // a+f), the tine would be a strand, and the train is refused.
        if (tine->form.leftmost().is == form_kind::array && !cannot_join_strand(token)) return {};
        tines.push_back(std::move(tine->form));
    }
    const std::optional<bc_form> train = tines.empty() ? std::nullopt : train_of(std::move(tines));
    return train ? written_function{*train, token - 1, token - 1} : reading{};
}

// Of a primitive, a reduction or a scan.
reading bc_token_reader::read_axis(word token, unsigned nesting) const {
    const reading axis = read_array(token - 1);
    if (!axis || code(axis->end) != token::open_bracket) return {};
    const word last = axis->end - 1;
    reading f = bc_is_primitive(code(last)) || bc_is_slash(code(last)) ? read_operand(last, nesting + 1) : reading{};
    // A primitive has no parts and a reduction has one, its function. Two parts mean a dyadic
    // operator, to which an axis doesn't belong.
    if (!f || f->form.complete || f->form.parts.size() > 1) return {};
    f->form = bc_form::derived(token::open_bracket, f->form, axis->form);
    return f;
}

// The token is the operator's.
reading bc_token_reader::read_derived(word token, bc_form right, unsigned nesting) const {
    // In ∘.f the jot is no function to be read but the sign of an outer product, so it is taken as
    // it stands, and reading goes on two tokens further left.
    const bool is_outer_product = code(token) == token::product_dot && code(token - 1) == token::jot;
    reading f = is_outer_product ? written_function{bc_form::primitive(token::jot), token - 2, 0}
                                 : read_operand(before(token), nesting + 1);
    if (!f || ((right || name_at(token)) && (bc_has_open_slash(f->form) || bc_has_open_slash(right)))) return {};
    // Asked here because the form is replaced by the derived one below, and with it the kind of
    // its left operand.
    const bool complete = is_outer_product || f->form.is == form_kind::array;
    // The parts are the left operand, then the operator's cell if it has a name, then the right
    // operand if there is one.
    if (name_at(token))
        f->form = {.is = form_kind::operated, .parts = {f->form, {form_kind::cell, std::uint16_t(token)}}};
    else
        f->form = bc_form::derived(code(token), f->form);
    if (right) f->form.parts.push_back(right);
    f->form.complete = complete;
    f->first_read = before(token);
    return f;
}

// What may be a left operand: an array, or a function with all that its operators reach for.
reading bc_token_reader::read_operand(word token, unsigned nesting) const {
    // Each operand, axis and train adds one to the nesting, so this ends the recursion, however
    // deep the code is nested.
    if (nesting > deepest_function) return {};
    if (code(token) == token::close_bracket) return read_axis(token, nesting);
    // With a function to its left a slash is an operator, as in +/x. Otherwise, as in b/x, it goes
    // to read_simple as a function of its own.
    if (is_monadic_operator(token) ||
        (bc_is_slash(code(token)) && what_is(token - 1, nesting + 1) == token_is::function))
        return read_derived(token, {}, nesting);
    const reading right = read_simple(token, nesting);
    // A dot to the left means that what was read is only the end of a reference, so it can't stand
    // for the whole.
    if (!right || code(right->end) == token::reference_dot) return {};
    if (!is_dyadic_operator(right->end)) return right;
    reading f = read_derived(right->end, right->form, nesting);
    // In f⍤g the reading starts with g, so first_read is what stands before g, and not what stands
    // before the operator as read_derived has it.
    if (f) f->first_read = right->first_read;
    return f;
}

reading bc_token_reader::read_function(word token) const { return read_operand(token, 0); }

// For a right operand that is already there as a value, so the token is the operator's, and only
// the left operand remains to be read.
reading bc_token_reader::read_with_operand(word token, const bc_list_item& right) const {
    return is_dyadic_operator(token) ? read_derived(token, {.is = form_kind::array, .value = right}, 0) : reading{};
}

} // namespace zalvor
