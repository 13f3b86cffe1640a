/*
 * Matches control keywords and links each structure into a cycle, from its opener through its
 * clauses to its closer and back. A table built at compile time says for each state and keyword
 * whether the keyword opens something, continues the structure, closes it or doesn't fit. The
 * matcher keeps the open structures on a stack and must be given keywords in reading order, with
 * finish() at the end for conditions behind :Until. It works alike on keywords in code and in a
 * list; a link of 0 means unmatched.
 */
#include "syntax/ctrl_match.h"

#include "codes/token_codes.h"
#include "syntax/keywords.h"

#include <algorithm>
#include <array>
#include <initializer_list>
#include <ranges>
#include <utility>

namespace zalvor {

namespace {

using namespace control;

// clang-format off
enum state : std::uint8_t {
    // mismatch has to stay first: cells of the table that no rule sets are 0.
    mismatch, nested, closes,   // not states but answers: a structure of its own stands here; this one ends here
    between, if_clause, if_after_and, if_after_or, else_if_head, if_rest,
    while_body, while_after_and, while_after_or, repeat_body, until_clause, until_after_and, until_after_or,
    for_names, for_body, select_value, case_head, case_clause, select_rest, trap_body, trap_case_head, trap_case_clause,
    trap_rest, hold_body, hold_rest, with_body, disposable_body, brace_body,
    class_body, interface_body, namespace_body, property_body, definition_body, section_body, state_count,
};
// clang-format on

struct grammar {
    std::uint8_t next[state_count][control::count]{};

    // A later rule overwrites an earlier one. The states for braces and definitions rely on this
    // to take back the :End that body() has allowed.
    constexpr void on(state in, std::initializer_list<unsigned> codes, state to) {
        for (const unsigned code : codes) next[in][code] = to;
    }
    // A clause that holds statements and is closed by the given keyword or :End.
    constexpr void body(state in, unsigned closer) {
        on(in,
           {if_, while_, repeat, for_, select, go_to, return_, continue_, leave, open_brace, trap, hold, with, section,
            disposable},
           nested);
        on(in, {end, closer}, closes);
    }

    constexpr grammar() {
        // No keyword has the code 46. If stored code has it, it counts as one that opens nothing, like :Require.
        on(between,
           {if_,       while_,     repeat,   for_,       select,  trap,       hold,      open_brace, with,      class_,
            interface, namespace_, property, definition, section, disposable, go_to,     return_,    continue_, leave,
            access,    implements, require,  46,         pragma,  signature,  attribute, field,      include,   using_},
           nested);

        for (const state s : {if_clause, if_after_and, if_after_or}) {
            body(s, end_if);
            // One clause can't mix :AndIf and :OrIf: after the first of them the other finds no
            // rule. An :ElseIf starts afresh, because its clause_end leads back to if_clause.
            if (s != if_after_or) on(s, {and_if}, if_after_and);
            if (s != if_after_and) on(s, {or_if}, if_after_or);
            on(s, {else_if}, else_if_head);
            on(s, {else_}, if_rest);
        }
        on(else_if_head, {clause_end}, if_clause);
        body(if_rest, end_if);

        for (const state s : {while_body, while_after_and, while_after_or}) {
            body(s, end_while);
            if (s != while_after_or) on(s, {and_if}, while_after_and);
            if (s != while_after_and) on(s, {or_if}, while_after_or);
            // A :While may end with :Until in place of its closing keyword.
            on(s, {until}, until_clause);
        }
        body(repeat_body, end_repeat);
        on(repeat_body, {until}, until_clause);
        // No rule here leads to closes. Such a structure ends when a keyword comes that doesn't
        // fit, or at the end of the code.
        on(until_clause, {and_if}, until_after_and);
        on(until_clause, {or_if}, until_after_or);
        on(until_after_and, {and_if}, until_after_and);
        on(until_after_or, {or_if}, until_after_or);

        // Until :In or :InEach comes, nothing else fits, not even a closing keyword. So a :For
        // that gets closed has always had one of them.
        on(for_names, {in, in_each}, for_body);
        body(for_body, end_for);

        // Before the first :Case there is no place for statements; apart from a direct function in
        // the value, just a case, :Else or an end is accepted.
        on(select_value, {case_, case_list}, case_head);
        on(select_value, {else_}, select_rest);
        on(select_value, {end_select, end}, closes);
        on(case_head, {clause_end}, case_clause);
        body(case_clause, end_select);
        on(case_clause, {case_, case_list}, case_head);
        on(case_clause, {else_}, select_rest);
        body(select_rest, end_select);

        for (const state s : {trap_body, trap_case_clause}) {
            body(s, end_trap);
            on(s, {case_, case_list}, trap_case_head);
            on(s, {else_}, trap_rest);
        }
        on(trap_case_head, {clause_end}, trap_case_clause);
        body(trap_rest, end_trap);
        body(hold_body, end_hold);
        on(hold_body, {else_}, hold_rest);
        body(hold_rest, end_hold);

        body(with_body, end_with);
        body(disposable_body, end_disposable);
        // Conditions and values are expressions, so a direct function may stand in them, though no
        // other structure.
        for (const state s :
             {else_if_head, until_clause, until_after_and, until_after_or, select_value, case_head, trap_case_head})
            on(s, {open_brace}, nested);

        body(brace_body, close_brace);
        on(brace_body, {guard, diamond, default_left, error_guard, line_end}, brace_body);
        // Braces are closed by a brace, never by the :End that body() allows.
        on(brace_body, {end}, mismatch);
        on(brace_body, {close_monadic_operator, close_dyadic_operator}, closes);

        on(class_body,
           {open_brace, access, require, pragma, attribute, class_, interface, namespace_, property, field, definition,
            include, using_, section},
           nested);
        on(class_body, {end_class}, closes);
        on(interface_body, {access, pragma, attribute, property, field, definition, using_}, nested);
        on(interface_body, {end_interface}, closes);
        on(namespace_body, {open_brace, pragma, class_, interface, namespace_, definition, using_, section}, nested);
        on(namespace_body, {end_namespace}, closes);
        on(property_body, {access, implements, definition, using_}, nested);
        on(property_body, {end_property}, closes);
        // The same keyword opens a definition outside and closes it inside.
        body(definition_body, definition);
        on(definition_body, {access, implements, pragma, signature, attribute, using_}, nested);
        on(definition_body, {end}, mismatch);
        // A section accepts whatever may stand outside of structures. This copies the row of
        // `between`, so that must be filled in before.
        for (unsigned code = 0; code < control::count; ++code)
            if (next[between][code] != mismatch) next[section_body][code] = nested;
        on(section_body, {end, end_section}, closes);
    }
};
constexpr grammar rules;

state body_of(unsigned opener) {
    switch (opener) {
    case if_: return if_clause;
    case while_: return while_body;
    case repeat: return repeat_body;
    case for_: return for_names;
    case select: return select_value;
    case trap: return trap_body;
    case hold: return hold_body;
    case with: return with_body;
    case disposable: return disposable_body;
    case open_brace: return brace_body;
    case class_: return class_body;
    case interface: return interface_body;
    case namespace_: return namespace_body;
    case property: return property_body;
    case definition: return definition_body;
    case section: return section_body;
    default: return between; // a statement by itself
    }
}

// One open structure. Keywords are named as the KEYWORDS class names them, by offset or by number,
// and 0 stands for none.
struct structure {
    unsigned opener;
    unsigned last; // the latest keyword of its cycle, and the one before it
    unsigned previous;
    state where;
    unsigned loop; // what :Leave and :Continue refer to
};

// Depths are bytes, and the frames of structures know theirs by it. Only :If does without a frame.
constexpr std::size_t deepest = 255;

// Where keywords lie: as control tokens in code, named by the offsets of their code bytes, or in a list.
struct keywords_in_code {
    // The two bytes before the code byte are the link, high byte first, and the byte before those
    // is the depth.
    std::uint8_t* base;

    std::uint8_t& code(unsigned keyword) const { return base[keyword]; }
    void link(unsigned from, unsigned to) const {
        base[from - 2] = std::uint8_t(to >> 8);
        base[from - 1] = std::uint8_t(to);
    }
    void set_depth(unsigned keyword, std::uint8_t depth) const { base[keyword - 3] = depth; }
};
struct keywords_in_list {
    // Numbered from 1, which keeps 0 free to mean that there is no link.
    std::span<ctrl_keyword> list;

    std::uint8_t& code(unsigned keyword) const { return list[keyword - 1].code; }
    void link(unsigned from, unsigned to) const { list[from - 1].link = to; }
    void set_depth(unsigned keyword, std::uint8_t depth) const { list[keyword - 1].depth = depth; }
};

// Holds the stack of open structures while keywords are taken one by one. Links and depths are
// written straight into the keywords, so a misfit leaves those of the keywords before it in place;
// callers clear the ones that don't count.
template <class KEYWORDS> class matcher {
  public:
    explicit matcher(KEYWORDS keywords) : keywords_(keywords) {}

    // False when the keyword doesn't fit; outermost() then tells where the trouble starts.
    bool take(unsigned keyword) {
        // Repeats only after closing an :Until. In :If, :Repeat, :Until, :EndIf the last keyword
        // doesn't fit the until_clause, so that cycle is closed and :EndIf is tried again on the
        // :If. Each repetition takes one structure off the stack, so the loop ends.
        for (;;) {
            const state to = state(rules.next[open_.empty() ? between : open_.back().where][keywords_.code(keyword)]);
            if (to == mismatch) {
                if (open_.empty() || !is_until(open_.back().where)) return false;
                close_cycle(open_.back().last); // the conditions after :Until have no closing keyword
                continue;
            }
            if (to == nested) return start(keyword);
            // The same depth as the opener got, which was set before its structure was pushed.
            // This must precede add(), which may take the structure off.
            set_depth(keyword, open_.size() - 1);
            add(keyword, to);
            return true;
        }
    }

    bool finish() {
        while (!open_.empty() && is_until(open_.back().where)) close_cycle(open_.back().last);
        return open_.empty();
    }

    // A misfit inside open structures makes the outermost of them doubtful, so the trouble starts
    // at its opener. With nothing open, it starts at the misfit itself.
    unsigned outermost(unsigned otherwise) const { return open_.empty() ? otherwise : open_[0].opener; }
    std::vector<unsigned> openers_left() const {
        std::vector<unsigned> openers;
        for (const structure& s : open_) openers.push_back(s.opener);
        return openers;
    }
    bool is_too_deep() const { return is_too_deep_; }

  private:
    KEYWORDS keywords_;
    bool is_too_deep_ = false;
    std::vector<structure> open_;

    static bool is_until(state s) { return s == until_clause || s == until_after_and || s == until_after_or; }

    void link(unsigned from, unsigned to) { keywords_.link(from, to); }

    void set_depth(unsigned keyword, std::size_t depth) {
        keywords_.set_depth(keyword, std::uint8_t(std::min<std::size_t>(depth, deepest)));
    }

    bool start(unsigned keyword) {
        set_depth(keyword, open_.size());
        const unsigned code = keywords_.code(keyword), loop = open_.empty() ? 0 : open_.back().loop;
        const state where = body_of(code);
        if (where == between) {
            // A statement by itself is linked to itself, as 0 would say that it is unmatched.
            // :Leave and :Continue get their loop, which is 0 when there is none around them.
            link(keyword, code == leave || code == continue_ ? loop : keyword);
            return true;
        }
        // With 256 structures open, the next would have depth 256, which doesn't fit its byte. An
        // :If may still go deeper, its depth then being stored as 255.
        if (open_.size() > deepest && code != if_) {
            is_too_deep_ = true;
            return false;
        }
        // Other structures inherit the loop around them. A :For does so too until its :In arrives,
        // since that is the keyword to return to.
        open_.push_back({keyword, keyword, 0, where, code == while_ || code == repeat ? keyword : loop});
        return true;
    }

    void add(unsigned keyword, state to) {
        structure& s = open_.back();
        const unsigned code = keywords_.code(keyword);
        if (code == clause_end) { // the end of the condition is reached first, and comes first in the cycle
            // Take :If 1, :ElseIf 2, clause_end 3, :EndIf 4. Keyword 2 gives 1→2; then 3 puts
            // itself in between, 1→3→2, and `last` stays at 2. Keyword 4 adds 2→4 and closes with
            // 4→1.
            link(s.previous, keyword);
            link(keyword, s.last);
            s.previous = keyword;
        } else {
            link(s.last, keyword);
            s.previous = std::exchange(s.last, keyword);
        }
        // The code itself is changed, so that the condition can be told from one of :If or :While.
        // tok_code_is_sound undoes this before it matches again.
        if (to == until_after_and) keywords_.code(keyword) = until_and;
        if (to == until_after_or) keywords_.code(keyword) = until_or;
        // The structure that s refers to is gone after this, so nothing may follow.
        if (to == closes) return close_cycle(keyword);
        s.where = to;
        if (code == in || code == in_each) s.loop = keyword;
    }

    void close_cycle(unsigned closer) {
        const structure s = open_.back();
        open_.pop_back();
        if (keywords_.code(s.opener) == for_) {
            // A :For runs the other way round: with :For 1, :In 2 and :EndFor 3 the links become
            // 1→3, 3→2 and 2→1. The end thus leads back to :In, and :For straight to the end.
            // These replace what add() has linked.
            link(s.opener, closer);
            link(closer, s.loop);
            link(s.loop, s.opener);
        } else {
            link(closer, s.opener);
        }
    }
};

struct match_result {
    unsigned wrong_from = 0; // nothing matches from this keyword on; 0: all do
    bool is_too_deep = false;
};
template <class KEYWORDS, class POSITIONS> match_result match_all(KEYWORDS keywords, const POSITIONS& positions) {
    matcher m(keywords);
    for (const unsigned keyword : positions)
        if (!m.take(keyword)) return {m.outermost(keyword), m.is_too_deep()};
    // When finish() fails something is still open, so the opener given here is never 0.
    return {m.finish() ? 0 : m.outermost(0)};
}

} // namespace

// Before matching, the links form a chain from the last keyword back to the first, which ends with
// 0. ctrl_match overwrites these links, so the list has to be taken before.
std::vector<unsigned> ctrl_keywords(const std::uint8_t* base, unsigned last) {
    std::vector<unsigned> keywords;
    for (unsigned at = last; at != 0; at = ctrl_link(base + at)) keywords.push_back(at);
    std::reverse(keywords.begin(), keywords.end());
    return keywords;
}

// Returns false only for structures that are nested too deeply. Other misfits give true, and show
// in links of 0 from the doubtful keyword on. If an :If at 50 is never closed, structures
// completed before 50 keep their links.
bool ctrl_match(std::uint8_t* base, const std::vector<unsigned>& keywords) {
    const auto [wrong_from, is_too_deep] = match_all(keywords_in_code{base}, keywords);
    if (wrong_from == 0) return true;
    for (const unsigned keyword : keywords)
        if (keyword >= wrong_from) keywords_in_code{base}.link(keyword, 0);
    return !is_too_deep;
}

void ctrl_match(std::span<ctrl_keyword> keywords) {
    const auto positions = std::views::iota(1u, unsigned(keywords.size()) + 1);
    const unsigned wrong_from = match_all(keywords_in_list{keywords}, positions).wrong_from;
    if (wrong_from == 0) return;
    for (ctrl_keyword& keyword : keywords.subspan(wrong_from - 1)) keyword.link = 0;
}

// Unlike ctrl_match, this passes over keywords that don't fit and goes on, so complete structures
// behind a misfit are linked as well.
void ctrl_match_parts(std::span<ctrl_keyword> keywords) {
    matcher m(keywords_in_list{keywords});
    for (unsigned keyword = 1; keyword <= keywords.size() && !m.is_too_deep(); ++keyword) m.take(keyword);
    m.finish();
    for (unsigned at : m.openers_left())
        while (at != 0) at = std::exchange(keywords[at - 1].link, 0);
}

// The first keyword that doesn't fit where it stands. Structures that are merely left open don't
// count, as finish() isn't asked; a null also comes back when the nesting is too deep. Links and
// depths in the list are written along the way.
const ctrl_keyword* ctrl_misfit(std::span<ctrl_keyword> keywords) {
    matcher m(keywords_in_list{keywords});
    for (unsigned keyword = 1; keyword <= keywords.size(); ++keyword)
        if (!m.take(keyword)) return m.is_too_deep() ? nullptr : &keywords[keyword - 1];
    return nullptr;
}

void ctrl_link_open_lines(std::uint8_t* base, const std::vector<unsigned>& ends) {
    constexpr unsigned separator_bytes = 3;
    unsigned next = 0;
    // Goes backwards, so `next` is the end of the nearest later line that doesn't itself end
    // within braces. With ends at 50, 80 and 120, the first two being a line_end, both get 120.
    // When no such line follows, the link is 0.
    for (std::size_t i = ends.size(); i-- > 0;) {
        std::uint8_t* last = base + ends[i];
        // A separator may be the very last token, and the line_end then stands just before it.
        if (*last == token::separator) last -= separator_bytes;
        if (*last == token::control && last[-1] == control::line_end) {
            // A line_end has a second link, left of its depth: [hi][lo][depth][hi][lo][keyword][control].
            last[-6] = std::uint8_t(next >> 8);
            last[-5] = std::uint8_t(next);
        } else {
            next = ends[i];
        }
    }
}

} // namespace zalvor
