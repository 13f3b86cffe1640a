/*
 * Answers what colour each character of a source line has, doing the work in stages when asked.
 * Reading comes first: each line is read with the brackets that the line above leaves open, and
 * its facts are kept in the notes of that line. codes() then colours the line with the local names
 * of the function around it, and keeps the result under the hash of those names. Pairing keywords
 * is a separate pass over all facts, and feeds back through the `unmatched` flags. A change raises
 * revision_, by which the cached function and the pairing are known to be out of date.
 */
#include "session/colouring/source_colours.h"

#include "session/colouring/line_colours.h"
#include "syntax/ctrl_match.h"
#include "syntax/keywords.h"

#include <algorithm>
#include <utility>

namespace zalvor {

namespace {

// True for the first and last lines of classes, interfaces and namespaces. pair_keywords() also
// gives up an open property at these, since none of them can stand within one.
bool holds_members(unsigned keyword) { // or ends what does
    using namespace control;
    constexpr unsigned definitions[] = {class_, end_class, interface, end_interface, namespace_, end_namespace};
    return std::ranges::find(definitions, keyword) != std::end(definitions);
}

bool stands_between_functions(unsigned keyword) {
    using namespace control;
    return holds_members(keyword) || keyword == property || keyword == end_property || keyword == field;
}

// No direct function holds such a line: one that is open there has no end yet.
bool stands_between_functions(std::u32string_view line) {
    // The text is scanned here because read_up_to() asks before the line has notes: the answer
    // decides with which brackets it is read. A blank line answers false, so an open brace lasts
    // across it.
    const std::size_t start = line.find_first_not_of(U' ');
    if (start == line.npos || line[start] != U':') return false;
    scan_state state(line.substr(start));
    scan_line_start(state);
    const scan_token first = scan_step(state);
    return first.kind == scan_token_kind::keyword && stands_between_functions(unsigned(first.value));
}

} // namespace

// What is kept with a line. `facts` depends on the text, the kind, the brackets before it and
// whether it is the first line; `codes` also on the local names, so it has a key of its own.
struct source_colours::notes : line_notes {
    line_facts facts;
    std::vector<colour_code> codes;
    std::size_t coloured_with = not_coloured; // hash of the local names

    // Reserved values of coloured_with. finish() never gives a hash below 2, so neither can be
    // taken for the names of a function.
    static constexpr std::size_t not_coloured = 0, without_locals = 1;
};

// The kind takes part in reading a line, so no old notes may stay. Without notes, read_up_to()
// can't find that a line hears the same, and reads it afresh.
void source_colours::set_kind(source_kind kind) {
    kind_ = kind;
    for (int line = 0; line < lines_.count(); ++line) lines_.set_notes(line, nullptr);
    lines_changed({0, lines_.count()}, lines_.count());
}

// ---- what lines say to each other

source_colours::notes& source_colours::notes_of(int line) { return static_cast<notes&>(*lines_[line].notes); }

void reading_progress::lines_changed(line_range was, int now) {
    // If reading had gone beyond the change, all lines up to next_ were right and those behind the
    // change can be saved. Otherwise an earlier change has cut some off already, and only what is
    // left of these counts.
    const line_range right = next_ > was.end() ? line_range{0, next_} : cut_off_;
    const bool first_is_another = was.first == 0; // and is read in its own way
    const int first = std::max(right.first, was.end() + first_is_another), moved_by = now - was.count;
    cut_off_ = {first + moved_by, std::max(right.end() - first, 0)};
    next_ = std::min(next_, was.first);
}

void source_colours::lines_changed(line_range was, int now) {
    reading_.lines_changed(was, now);
    ++revision_;
    // read_up_to() compares only the brackets before a line, so it wouldn't notice that a line has
    // become the first or ceased to be. Dropping the notes forces the reading.
    if (was.first == 0 && now < lines_.count()) lines_.set_notes(now, nullptr); // it was the first line, or is now
}

// Makes the notes of all lines up to `line` right. Only lines from next() on get new notes, so a
// reference to the facts of a line already read stays good while later lines are read.
void source_colours::read_up_to(int line) {
    while (reading_.next() <= line) {
        const int next = reading_.next();
        open_brackets before = next == 0 ? open_brackets() : notes_of(next - 1).facts.after;
        // All open brackets are dropped here, not just the braces. So a direct function without
        // its closing brace doesn't colour the members that follow as its body.
        if (before.braces() > 0 && stands_between_functions(lines_.text(next))) before = {};
        const bool hears_the_same = lines_[next].notes && notes_of(next).facts.before == before;
        if (!hears_the_same) {
            auto fresh = std::make_unique<notes>();
            fresh->facts = sess_read_line(lines_.text(next), before, kind_, next == 0);
            lines_.set_notes(next, std::move(fresh));
        }
        // Must come after the notes are set, since it may jump over the lines that were cut off,
        // whose notes are then taken as they are.
        reading_.go_on(hears_the_same);
    }
}

const line_facts& source_colours::facts(int line) {
    read_up_to(line);
    return notes_of(line).facts;
}

// ---- functions and their local names

line_range source_colours::function_around(int line) {
    // Reads as far as it is asked to, so the walk downwards below may read to the end of the
    // function.
    const auto role = [this](int at) { return facts(at).role; };
    if (kind_ == source_kind::function)
        return role(0) == line_role::header ? line_range{0, lines_.count()} : line_range{};
    // Upwards to the header. The end of another definition on the way means that the line stands
    // between functions; but if the line itself is such an end, it still belongs to the function
    // above it.
    int first = line;
    while (first >= 0 && role(first) != line_role::header &&
           (first == line || role(first) != line_role::definition_end))
        --first;
    if (first < 0 || role(first) != line_role::header) return {};
    int last = std::max(line, first + 1);
    while (last < lines_.count() && role(last) != line_role::definition_end && role(last) != line_role::header) ++last;
    return {first, last - first};
}

namespace {

// Lets the colouring of a header find the local names instead of parsing it a second time. The
// line is coloured as a header whatever its role, and each run of equal codes is one piece of
// text.
void add_header_names(std::u32string_view line, local_names& locals) {
    line_facts facts;
    facts.role = line_role::header;
    const auto codes = sess_colour_line(line, facts, {}, [](std::u32string_view) { return colour_code::name; });
    for (std::size_t at = 0; at < line.size();) {
        const colour_code code = codes[at];
        const std::size_t end =
            std::find_if(codes.begin() + at, codes.end(), [=](colour_code c) { return c != code; }) - codes.begin();
        if (code == colour_code::local_name) locals.names.emplace_back(line.substr(at, end - at));
        // System names are kept in upper case, so that different spellings of one become a single
        // entry.
        if (code == colour_code::local_system_variable)
            locals.names.push_back(scan_upper_case(line.substr(at, end - at)));
        at = end;
    }
}

// Sorts both lists, which holds() relies on, and makes the hash by which codes() knows whether a
// line must be coloured again.
void finish(local_names& locals) {
    std::size_t hash = 2;
    for (auto* const list : {&locals.names, &locals.labels}) {
        std::ranges::sort(*list);
        list->erase(std::unique(list->begin(), list->end()), list->end());
        for (const std::u32string& name : *list) hash = hash * 31 + std::hash<std::u32string>()(name);
        // Marks where a list ends, so that a name which moves from the names to the labels changes
        // the hash. A function without any has (2 × 31 + 1) × 31 + 1 = 1954, which differs from
        // without_locals.
        hash = hash * 31 + 1;
    }
    locals.hash = std::max<std::size_t>(hash, 2); // 0 and 1 are not_coloured and without_locals
}

bool holds(const std::vector<std::u32string>& sorted, std::u32string_view name) {
    return std::binary_search(sorted.begin(), sorted.end(), name);
}

} // namespace

// The names of the latest function are kept, so colouring its lines one after another collects
// them once. The pointer is good until a call collects names anew.
const local_names* source_colours::locals_at(int line) {
    if (function_.revision == revision_ && function_.lines.contains(line)) return function_.names.get();
    const line_range lines = function_around(line);
    if (lines.count == 0) return nullptr;
    auto names = std::make_shared<local_names>();
    for (int at = lines.first; at < lines.end(); ++at) {
        const line_facts& said = facts(at);
        const std::u32string& text = lines_.text(at);
        // Lines other than the header can have a role too, and their names are added in the same
        // way.
        if (said.role != line_role::plain) add_header_names(text, *names);
        if (said.label_length > 0) names->labels.push_back(text.substr(said.label_at, said.label_length));
    }
    finish(*names);
    function_ = {revision_, lines, std::move(names)};
    return function_.names.get();
}

const std::vector<colour_code>& source_colours::codes(int line) {
    const line_facts& said = facts(line);
    const local_names* const locals = locals_at(line);
    const std::size_t hash = locals ? locals->hash : notes::without_locals;
    notes& kept = notes_of(line);
    // An edit elsewhere in the function keeps these colours as long as the set of local names and
    // labels stays the same.
    if (kept.coloured_with == hash) return kept.codes;

    const auto judge = [this, locals](std::u32string_view name) {
        const bool is_system_name = name[0] == U'⎕';
        // Labels go first: a name that is in both lists is shown as a label.
        if (locals && holds(locals->labels, name)) return colour_code::label;
        if (locals && holds(locals->names, name))
            return is_system_name ? colour_code::local_system_variable : colour_code::local_name;
        if (is_system_name) return colour_code::system_variable;
        return member_code ? member_code(name) : colour_code::name;
    };
    kept.codes = sess_colour_line(lines_.text(line), said, {kind_, line == 0}, judge);
    kept.coloured_with = hash;
    // Unmatched keywords have codes in the same order as the plain ones, so the same offset serves
    // both. Text that the colouring gave another code is left as it is.
    for (const line_keyword& keyword : said.keywords) {
        const auto plain = colour_code(unsigned(colour_code::first_keyword) + keyword.code);
        const auto unmatched = colour_code(unsigned(colour_code::first_unmatched) + keyword.code);
        if (keyword.unmatched && keyword.length > 0 && kept.codes[keyword.column] == plain)
            std::fill_n(kept.codes.begin() + keyword.column, keyword.length, unmatched);
    }
    return kept.codes;
}

// ---- control structures

namespace {

// Keywords that are matched by themselves, as positions in the list of all.
void match(std::vector<placed_keyword>& all, const std::vector<int>& together, bool in_parts) {
    std::vector<ctrl_keyword> keywords;
    keywords.reserve(together.size());
    for (const int i : together) keywords.push_back({all[i].keyword.code});
    in_parts ? ctrl_match_parts(keywords) : ctrl_match(keywords);
    for (std::size_t i = 0; i < together.size(); ++i) {
        placed_keyword& placed = all[together[i]];
        placed.depth = keywords[i].depth;
        // Links count from 1 within `keywords`, and 0 is none. If `together` is {4, 7, 9}, a link
        // of 3 becomes 9, the position in the whole list.
        placed.next = keywords[i].link == 0 ? placed_keyword::none : together[keywords[i].link - 1];
    }
}

// The places of keywords that may prove to have no end, among those that are matched together.
class open_members {
    std::vector<std::size_t> at_; // the innermost one stands last

  public:
    explicit operator bool() const { return !at_.empty(); }
    void begin(const std::vector<int>& among) { at_.push_back(among.size()); }
    void end() {
        if (!at_.empty()) at_.pop_back();
    }
    void give_up(std::vector<int>& among) {
        // From the innermost outwards, since erasing at a place moves what stands behind it. Only
        // the opening keyword goes; what followed it stays.
        for (; !at_.empty(); at_.pop_back()) among.erase(among.begin() + std::ptrdiff_t(at_.back()));
    }
};

} // namespace

std::vector<placed_keyword> source_colours::all_keywords() {
    std::vector<placed_keyword> all;
    all.reserve(structure_.size());
    if (lines_.count() > 0) read_up_to(lines_.count() - 1);
    for (int line = 0; line < lines_.count(); ++line)
        for (const line_keyword& keyword : notes_of(line).facts.keywords) all.push_back({line, keyword});
    return all;
}

// The functions of a script are matched one by one, as they are fixed: a fault in one leaves the others alone. So does
// one, or a property, that has no end yet, while it is being written: the script around it is whole.
line_range source_colours::pair_keywords() {
    if (is_paired()) return {};
    structure_ = all_keywords();
    // A keyword that is given up is in neither list when they are matched. Its `next` stays
    // `none`, so it is marked as unmatched.
    std::vector<int> outside, within; // keywords of the script, and of the function that has begun
    open_members function, property, braces;
    for (int i = 0; i < int(structure_.size()); ++i) {
        const placed_keyword& placed = structure_[i];
        const unsigned code = placed.keyword.code;
        const bool is_del = code == control::definition;
        if (!is_del && !stands_between_functions(code)) {
            if (!function && code == control::open_brace) braces.begin(outside);
            if (!function && code == control::close_brace) braces.end();
            (function ? within : outside).push_back(i);
            continue;
        }
        // What stands between functions ends each open brace, and the keywords collected in a
        // function are matched before the next one begins.
        braces.give_up(outside);
        match(structure_, within, is_being_written);
        within.clear();
        const bool is_header = is_del && notes_of(placed.line).facts.role == line_role::header;
        // A closing ∇ ends the function. A header or a member keyword shows instead that the
        // function before it has no end.
        is_del && !is_header ? function.end() : function.give_up(outside);
        if (is_header) function.begin(outside);
        if (code == control::end_property) property.end();
        // After function.give_up(), because a function within a property stands behind it in
        // `outside`: the place kept for the property is still right.
        if (holds_members(code) || code == control::property) property.give_up(outside);
        if (code == control::property) property.begin(outside);
        outside.push_back(i);
    }
    match(structure_, within, is_being_written);
    match(structure_, outside, is_being_written);
    structure_revision_ = revision_;

    line_range changed;
    std::size_t nth = 0; // keyword of its line
    for (std::size_t i = 0; i < structure_.size(); ++i) {
        const placed_keyword& placed = structure_[i];
        nth = i > 0 && structure_[i - 1].line == placed.line ? nth + 1 : 0;
        notes& kept = notes_of(placed.line);
        const bool unmatched = placed.next == placed_keyword::none;
        // Counts nth in the order in which all_keywords() took them from the line. Only lines
        // where a flag turns over lose their colours.
        if (std::exchange(kept.facts.keywords[nth].unmatched, unmatched) == unmatched) continue;
        kept.coloured_with = notes::not_coloured;
        const int first = changed.count == 0 ? placed.line : changed.first;
        changed = {first, placed.line + 1 - first};
    }
    return changed;
}

// The reference is good until the keywords are paired again after a change.
const std::vector<placed_keyword>& source_colours::structure() {
    pair_keywords();
    return structure_;
}

} // namespace zalvor
