/*
 * Gives each character of one line of source its colour code. sess_colour_line makes a
 * line_colourer for the line, and colour() paints the prompt, settles lines that are a command or
 * a #! mark, and has scan_line hand the tokens to take. There the rules of the current reading_
 * come first and take_code is the fallback, where a keyword can choose the next reading. All of
 * them write to the shared codes_, and later paint covers earlier paint: that is how names of
 * direct functions and unclosed brackets get their final colour once more of the line is known.
 */
#include "session/colouring/line_colours.h"

#include "classes/statements/fix_statements.h"
#include "codes/token_codes.h"
#include "runtime/text/text.h"
#include "syntax/keywords.h"
#include "syntax/source/source_header.h"

#include <algorithm>
#include <optional>

namespace zalvor {

namespace {

constexpr auto executable_mark = colour_code(137); // of the whole line that begins with #!

// Keeps references to the facts, the context and the judge, and only a view of the text, so it
// must not outlive the call that made it. codes_ has one entry for each character from the start,
// which lets later steps repaint any column.
class line_colourer {
  public:
    line_colourer(std::u32string_view text, const line_facts& facts, const line_context& context,
                  const name_judge& judge)
        : text_(text), facts_(facts), context_(context), judge_(judge), open_(facts.before), codes_(text.size()) {}

    // To be called once: it moves codes_ out and uses up the lists of brackets and functions.
    std::vector<colour_code> colour();

  private:
    // How the rest of the line is read. After some keywords it has rules of its own.
    enum class reading {
        // The usual reading. Except from a header, take comes back to it as soon as a token does
        // not fit the rules of another one.
        code,
        // Holds to the end of the line, even behind a token that its rules turn down.
        header,
        access,
        field,
        // Waits for the word that decides between the next three readings and plain code.
        implements,
        implemented_names,
        implemented_member,
        base_call,
        // Holds for one name only, after which base_classes takes over.
        class_name,
        base_classes,
    };
    struct direct_function { // from name←{ on
        // Empty when the brace did not come directly behind a name and its ←. Nothing is painted
        // then.
        std::optional<scan_token> name;
        bool uses_left_operand = false, uses_right_operand = false;
    };
    struct opened_bracket {
        char32_t bracket;
        std::size_t column;
    };

    std::u32string_view text_;
    const line_facts& facts_;
    const line_context& context_;
    const name_judge& judge_;
    // Starts with what the lines above left open, so a } here can close a brace of an earlier
    // line. brackets_ knows only this line and may be shorter.
    open_brackets open_;
    std::vector<colour_code> codes_;
    reading reading_ = reading::code;
    bool implements_trigger_ = false;
    // Empty until the first name of a header asks for it, so the line is scanned for its header
    // once at most.
    std::optional<scanned_header> header_;

    std::optional<scan_token> name_, previous_; // the latest name, and the latest token but for blanks
    bool name_is_assigned_ = false;
    std::vector<direct_function> functions_;  // that are open
    std::optional<direct_function> finished_; // the latest token closed it
    std::vector<opened_bracket> brackets_;    // opened on this line

    std::u32string_view spelt(const scan_token& token) const { return text_.substr(token.start, token.length); }
    void paint(std::size_t from, std::size_t to, colour_code code) {
        std::fill(codes_.begin() + from, codes_.begin() + to, code);
    }
    void paint(const scan_token& token, colour_code code) { paint(token.start, token.end(), code); }
    // Also moves the position to the end, so that no token is scanned from what has just been
    // painted.
    void paint_rest(scan_state& state, colour_code code) {
        paint(state.position, text_.size(), code);
        state.position = text_.size();
    }

    bool colour_command(scan_state& state);
    void take(const scan_token& token, scan_state& state);
    bool take_by_rule(const scan_token& token, scan_state& state);
    bool take_in_header(const scan_token& token);
    bool take_field(const scan_token& token);
    bool take_implements(const scan_token& token);
    bool take_class(const scan_token& token, scan_state& state);
    void take_code(const scan_token& token, scan_state& state);
    void take_keyword(const scan_token& token, scan_state& state);
    void take_source_operand(scan_state& state, bool any_place);
    void follow_direct_functions(const scan_token& token);
    void paint_name(const direct_function& function);
    void name_finished_function();
    void pair_bracket(const scan_token& token);
};

// any_of is a set of characters, and only the first character of the token is looked up in it.
bool is_symbol(const scan_token& token, std::u32string_view spelt, std::u32string_view any_of) {
    return token.kind == scan_token_kind::symbol && any_of.find(spelt[0]) != any_of.npos;
}

std::vector<colour_code> line_colourer::colour() {
    scan_state state(text_);
    state.position = std::min(context_.prompt_length, text_.size());
    state.braces = facts_.before.braces();
    paint(0, state.position, colour_code::prompt);
    if (context_.kind == source_kind::executable && context_.is_first_line && state.rest().starts_with(U"#!")) {
        paint_rest(state, executable_mark);
        return std::move(codes_);
    }
    // Within open braces a leading ) or ] belongs to the code, so a command is looked for only
    // when none are open.
    if (context_.kind == source_kind::session && state.braces == 0 && colour_command(state)) return std::move(codes_);
    if (facts_.role == line_role::header || facts_.role == line_role::more_local_names) reading_ = reading::header;

    scan_line(state, [this](const scan_token& token, scan_state& next) { take(token, next); });
    // A direct function that the last token closed has had no token behind it to settle its name,
    // so that is done here. Those still open are judged by the operands seen so far.
    name_finished_function();
    for (const direct_function& unfinished : functions_) paint_name(unfinished);
    // end_line answers how many of the innermost brackets end with the line. For ({( that is 1,
    // and only the last ( becomes an error. A bracket of an earlier line can be counted too: when
    // } closes the brace of an earlier ({ the ( is left over, but brackets_ is empty and nothing
    // is marked.
    for (std::size_t unclosed = open_.end_line(); unclosed > 0 && !brackets_.empty(); --unclosed) {
        codes_[brackets_.back().column] = colour_code::error;
        brackets_.pop_back();
    }
    return std::move(codes_);
}

// A system command may have a comment behind it.
bool line_colourer::colour_command(scan_state& state) {
    const std::size_t start = sess_command_at(text_, state.position);
    if (start == text_.npos) return false;
    paint(state.position, start, colour_code::blank);
    state.position = start;
    // A user command takes the whole rest of the line, even a ⍝.
    if (text_[start] == U']') {
        paint_rest(state, colour_code::user_command);
        return true;
    }
    // A ⍝ between quotes belongs to the command. Each quote flips the state, so a doubled one
    // leaves it as it was. In )x '⍝' ⍝ the comment begins at column 7, not at 4.
    bool quoted = false;
    std::size_t end = start;
    for (; end < text_.size() && (quoted || text_[end] != U'⍝'); ++end) quoted ^= text_[end] == U'\'';
    paint(start, end, colour_code::system_command);
    if (end < text_.size()) {
        paint(end, text_.size(), colour_code::comment);
        codes_[end] = colour_code::lamp;
    }
    return true;
}

// Blanks, comments and idioms return early: they neither end a reading nor become previous_, so
// rules about neighbouring tokens look past them.
void line_colourer::take(const scan_token& token, scan_state& state) {
    using enum scan_token_kind;
    switch (token.kind) {
    case blanks: return paint(token, colour_code::blank);
    case comment:
        paint(token, colour_code::comment);
        codes_[token.start] = colour_code::lamp;
        return;
    case idiom:
        if (reading_ == reading::code) paint(token, colour_code::idiom);
        return;
    default: break;
    }
    if (!take_by_rule(token, state)) {
        // The reading must be reset before take_code, since a keyword may set a new one there.
        if (reading_ != reading::header) reading_ = reading::code;
        take_code(token, state);
    }
    // Set last, because the rules and follow_direct_functions still need the token before this
    // one.
    previous_ = token;
}

// False passes the token on to take_code. Nothing has been painted and no reading changed by then.
bool line_colourer::take_by_rule(const scan_token& token, scan_state& state) {
    switch (reading_) {
    case reading::code: return false;
    case reading::header: return take_in_header(token);
    case reading::access:
        if (token.kind != scan_token_kind::name || oo_access_bit(spelt(token)) == 0) return false;
        paint(token, colour_code::script_attribute);
        return true;
    case reading::field: return take_field(token);
    case reading::class_name:
    case reading::base_classes: return take_class(token, state);
    default: return take_implements(token);
    }
}

bool line_colourer::take_in_header(const scan_token& token) {
    const std::u32string_view text = spelt(token);
    if (token.kind == scan_token_kind::name) {
        if (!header_) header_ = scan_header(text_);
        const bool is_function = *header_ && header_->name_at == token.start;
        paint(token, is_function ? colour_code::function_name : colour_code::local_name);
        return true;
    }
    if (token.kind == scan_token_kind::system_variable) {
        paint(token, colour_code::local_system_variable);
        return true;
    }
    if (token.kind != scan_token_kind::symbol) return false;
    // A ; or ← behind another of the two is an error, even with blanks between them: in R←;X it is
    // the ; that is marked.
    const bool repeats = is_symbol(token, text, U";←") && previous_ && is_symbol(*previous_, spelt(*previous_), U";←");
    const std::size_t next = text_.find_first_not_of(U" \t", token.end());
    // Only ) may be the last thing before the end or a comment, as the other symbols need
    // something behind them. In F;A; the ; at column 3 is an error.
    const bool ends_header = text != U")" && (next == text_.npos || text_[next] == U'⍝');
    const bool fits = is_symbol(token, text, U"();←") && !repeats && !ends_header;
    paint(token, fits ? colour_code::primitive : colour_code::error);
    // Comes after the paint, as it may still turn a ) without a partner into an error.
    if (fits) pair_bracket(token);
    return true;
}

// Access words, perhaps a type, and the name of the field.
bool line_colourer::take_field(const scan_token& token) {
    // The latest name counts as the field until another one follows, and is then repainted as part
    // of the type. With A.B X first A, then B and at last X has the colour of a member, and A.B
    // ends up as plain names.
    if (token.kind == scan_token_kind::symbol && spelt(token) == U"." && name_) {
        paint(token, colour_code::name);
        return true;
    }
    if (token.kind != scan_token_kind::name) return false;
    // Access words count only before the first name. Behind it the same word is a type or the
    // field itself.
    if (!name_ && oo_access_bit(spelt(token)) != 0) {
        paint(token, colour_code::script_attribute);
        return true;
    }
    if (name_) paint(*name_, colour_code::name);
    paint(token, colour_code::script_member);
    name_ = token;
    return true;
}

// The first word picks the reading, and the later tokens are checked against it. A symbol that
// does not fit is painted as an error and sends the rest of the line back to code, while any other
// misfit is left to take_code.
bool line_colourer::take_implements(const scan_token& token) {
    const std::u32string_view text = spelt(token);
    const bool is_name = token.kind == scan_token_kind::name;
    bool fits = is_name;
    switch (reading_) {
    case reading::implements: {
        const word kind = is_name ? oo_implements_bit(text) : 0;
        if (kind == 0) return false;
        using namespace member_flag;
        implements_trigger_ = kind == trigger;
        if (kind & (trigger | property_get | property_set | property_shape))
            reading_ = reading::implemented_names;
        else if (kind == constructor)
            reading_ = reading::base_call;
        else
            reading_ = kind & (method | property) ? reading::implemented_member : reading::code;
        break;
    }
    // A trigger may also be given * in place of names.
    case reading::implemented_names: fits |= is_symbol(token, text, implements_trigger_ ? U",*" : U","); break;
    // A dot needs something before it that is not a dot, so the second of two is an error.
    case reading::implemented_member: fits |= text == U"." && previous_ && spelt(*previous_) != U"."; break;
    default: // :Base, in one token if nothing parts it
        fits = (token.kind == scan_token_kind::bad_keyword && (text == U":" || oo_fix_same_word(text, U":BASE"))) ||
               oo_fix_same_word(text, U"BASE");
        // A lone : keeps the reading, so that BASE can still come as the next token.
        if (fits && text != U":") reading_ = reading::code;
    }
    if (!fits && token.kind != scan_token_kind::symbol) return false;
    paint(token, fits ? colour_code::script_attribute : colour_code::error);
    if (!fits) reading_ = reading::code;
    return true;
}

// Name: base class, interface, interface
bool line_colourer::take_class(const scan_token& token, scan_state& state) {
    const std::u32string_view text = spelt(token);
    if (reading_ == reading::class_name) {
        if (token.kind != scan_token_kind::name) return false;
        paint(token, colour_code::script_member);
        reading_ = reading::base_classes;
        return true;
    }
    if (text[0] == U':') {
        // The position goes to just behind the colon, so whatever the scanner took along with it
        // is scanned again by itself.
        state.position = token.start + 1; // what follows is a name
        codes_[token.start] = colour_code::script_attribute;
        return true;
    }
    if (token.kind == scan_token_kind::name)
        paint(token, judge_(text));
    else if (token.kind == scan_token_kind::space || text == U".")
        paint(token, colour_code::name);
    else if (text == U",")
        paint(token, colour_code::script_attribute);
    else
        return false;
    return true;
}

void line_colourer::take_keyword(const scan_token& token, scan_state& state) {
    // Keyword colours follow the numbers of the keywords, so the code is first_keyword plus the
    // token's value. The reading set below applies from the next token on.
    paint(token, colour_code(unsigned(colour_code::first_keyword) + token.value));
    switch (token.value) {
    case control::access: reading_ = reading::access; break;
    case control::field: reading_ = reading::field; break;
    case control::implements: reading_ = reading::implements; break;
    case control::class_: reading_ = reading::class_name; break;
    case control::section: return paint_rest(state, colour_code::comment);
    case control::using_: return take_source_operand(state, true);
    case control::require: return take_source_operand(state, false);
    default: break;
    }
}

// A place that a script takes its code from. What is no such place is wrong.
void line_colourer::take_source_operand(scan_state& state, bool any_place) {
    const std::size_t start = std::min(text_.find_first_not_of(U" \t", state.position), text_.size());
    const script_lines rest{std::u32string(text_.substr(start))};
    for (; !state.at_end(); ++state.position)
        codes_[state.position] = tok_is_blank(state.peek()) ? colour_code::blank : colour_code::bad_character;

    fix_cursor at(rest, true);
    at.set_line(0);
    const auto operand = oo_fix_source_operand(at, any_place ? U"⍝" : U" ⍝");
    std::size_t end = start;
    if (operand && !operand->empty() && (any_place || operand->starts_with(U"file://"))) {
        const std::size_t quotes = rest[0][0] == U'"' ? 2 : 0;
        end = start + operand->size() + quotes;
        paint(start, end, colour_code::operand);
    }
    // Searched from the end of the operand on, so a ⍝ within it does not start the comment.
    const std::size_t lamp = text_.find(U'⍝', end);
    if (lamp == text_.npos) return;
    paint(lamp, text_.size(), colour_code::comment);
    codes_[lamp] = colour_code::lamp;
}

void line_colourer::take_code(const scan_token& token, scan_state& state) {
    using kind = scan_token_kind;
    follow_direct_functions(token);
    const std::u32string_view text = spelt(token);
    switch (token.kind) {
    case kind::keyword: take_keyword(token, state); break;
    case kind::name: paint(token, judge_(text)); break;
    case kind::system_variable:
        // A lone ⎕ has a fixed colour. Longer names go to the judge in upper case, as it expects
        // them.
        paint(token, text.size() > 1 ? judge_(scan_upper_case(text)) : colour_code::system_variable);
        break;
    case kind::label: paint(token, context_.kind == source_kind::session ? judge_(text) : colour_code::label); break;
    case kind::label_colon: paint(token, colour_code::label); break;
    case kind::symbol: {
        // A dot that touches the name before it takes the colour just given to that name. With a
        // blank between them it is a primitive.
        const bool joins_names = text == U"." && token.start > 0 && previous_ && previous_->kind == kind::name &&
                                 previous_->end() == token.start;
        paint(token, joins_names ? codes_[token.start - 1] : colour_code::primitive);
        break;
    }
    default: paint(token, colour_code(token.kind)); // each kind of token has the number of its colour
    }
    // Must follow the paint above, which would otherwise cover the error colour of a bracket
    // without a partner.
    pair_bracket(token);
}

// Only when a direct function is complete is it known whether its name stands for it, or for what it has returned.
void line_colourer::follow_direct_functions(const scan_token& token) {
    const std::u32string_view text = spelt(token);
    const char32_t first = text[0];
    const bool ends_statement = token.kind == scan_token_kind::separator || first == U'}';
    // In F←{⍵} the name stands for the function if the statement ends here, and is painted so. In
    // F←{⍵}3 the next token is 3, so finished_ is dropped below and F keeps the colour it had.
    if (ends_statement) name_finished_function();
    finished_.reset();
    if (first == U'{') {
        functions_.push_back({name_is_assigned_ ? name_ : std::nullopt});
    } else if (first == U'}') {
        // The brace was opened on an earlier line, or not at all, so there is no name on this line
        // to paint.
        if (functions_.empty()) return;
        finished_ = functions_.back();
        functions_.pop_back();
    } else if (!functions_.empty()) {
        // Operands count for the innermost function only, not for those around it.
        functions_.back().uses_left_operand |= text == U"⍺⍺";
        functions_.back().uses_right_operand |= text == U"⍵⍵";
    }
    name_is_assigned_ = first == U'←' && previous_ && previous_->kind == scan_token_kind::name;
    if (token.kind == scan_token_kind::name) name_ = token;
}

void line_colourer::paint_name(const direct_function& function) {
    if (!function.name) return;
    // ⍵⍵ alone is enough for a dyadic operator, and ⍺⍺ without it makes a monadic one.
    const colour_code operator_code =
        function.uses_right_operand ? colour_code::dyadic_direct_operator : colour_code::monadic_direct_operator;
    const bool is_operator = function.uses_left_operand || function.uses_right_operand;
    paint(*function.name, is_operator ? operator_code : colour_code::called_direct_function);
}

void line_colourer::name_finished_function() {
    if (finished_) paint_name(*finished_);
    finished_.reset();
}

// Keeps open_ and brackets_ in step: the first knows what is open across lines, the second the
// columns of this line, so that errors can be painted where they belong.
void line_colourer::pair_bracket(const scan_token& token) {
    const char32_t c = text_[token.start];
    const bool is_brace = c == U'{' || c == U'}';
    if (!is_brace && !is_symbol(token, spelt(token), U"()[]")) return;
    if (c == U'(' || c == U'[' || c == U'{') {
        open_.open(c);
        brackets_.push_back({c, token.start});
        return;
    }
    const bool closes = open_.close(c);
    // A } without a partner keeps its keyword colour, since only the whole source can tell whether
    // it has one.
    if (!closes && !is_brace) codes_[token.start] = colour_code::error;
    if (!closes) return;
    constexpr std::u32string_view openers = U"({[", closers = U")}]";
    const char32_t opener = openers[closers.find(c)];
    // The loop pops the partner too, and marks whatever was left open inside it. For ({(} the
    // second ( becomes an error, the { goes with its }, and the first ( stays open. If the {
    // stands on an earlier line, every bracket still open on this one is marked.
    for (bool found = false; !found && !brackets_.empty(); brackets_.pop_back()) {
        found = brackets_.back().bracket == opener;
        if (!found) codes_[brackets_.back().column] = colour_code::error;
    }
}

} // namespace

std::size_t sess_command_at(std::u32string_view text, std::size_t prompt_length) {
    // A prompt longer than the text finds nothing, which gives npos.
    const std::size_t start = text.find_first_not_of(U" \t", prompt_length);
    return start != text.npos && (text[start] == U')' || text[start] == U']') ? start : text.npos;
}

std::vector<colour_code> sess_colour_line(std::u32string_view text, const line_facts& facts,
                                          const line_context& context, const name_judge& judge) {
    return line_colourer(text, facts, context, judge).colour();
}

} // namespace zalvor
