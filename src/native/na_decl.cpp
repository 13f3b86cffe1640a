#include "native/na_decl.h"

#include "codes/err.h"
#include "codes/messages/exchange_messages.h"

#include <algorithm>
#include <limits>

namespace zalvor {

namespace {

using text = std::u16string_view;
constexpr auto none = text::npos;
constexpr text bars = u"|∣";
constexpr unsigned deepest_structure = 64;

bool is_digit(char16_t c) { return c >= u'0' && c <= u'9'; }
char16_t upper(char16_t c) { return c >= u'a' && c <= u'z' ? c - u'a' + u'A' : c; }
bool is_bar(char16_t c) { return bars.find(c) != none; }
bool has_extension(text file) { return file.find(u'.', file.rfind(u'/') + 1) != none; }

bool in_proc_name(char16_t c) {
    return (upper(c) >= u'A' && upper(c) <= u'Z') || is_digit(c) || text(u"./:@\\_").find(c) != none;
}

struct cursor { // what is left of a stretch of the declaration
    text rest;

    bool ended() const { return rest.empty(); }
    char16_t peek() const { return ended() ? 0 : rest[0]; }
    text take(std::size_t count) { return std::exchange(rest, rest.substr(count)).substr(0, count); }
    void skip_blanks() { take(std::min(rest.find_first_not_of(u' '), rest.size())); }

    bool accept(text upper_case) {
        const bool found = std::ranges::equal(rest.substr(0, upper_case.size()), upper_case, {}, upper);
        if (found) take(upper_case.size());
        return found;
    }
    char16_t accept_one_of(text choices) { return !ended() && choices.find(peek()) != none ? take(1)[0] : 0; }

    std::uint32_t number() {
        std::uint64_t n = 0;
        while (is_digit(peek()))
            if ((n = n * 10 + take(1)[0] - u'0') > std::numeric_limits<std::uint32_t>::max()) err_signal(err::limit);
        return std::uint32_t(n);
    }

    // After an opening bracket: what stands before its partner, which is passed too.
    std::optional<text> enclosed(char16_t open, char16_t close) {
        for (std::size_t i = 0, depth = 1; i < rest.size(); ++i)
            if ((depth += (rest[i] == open) - (rest[i] == close)) == 0) return take(i + 1).substr(0, i);
        return {};
    }
};

struct type_letters {
    text letters;
    na_type type;
    std::uint32_t default_width;
    std::uint32_t widths; // those that may be written, added up
};
constexpr type_letters types[] = {
    // the longer spellings first
    {u"UTF", na_type::text, 0, 8 + 16},       {u"PP", na_type::array_slot, 0, 0},
    {u"DD", na_type::decimal, 16, 16},        {u"A", na_type::serialised, 0, 0},
    {u"C", na_type::character, 1, 1 + 2 + 4}, {u"D", na_type::decimal, 16, 16},
    {u"F", na_type::floating, 8, 4 + 8},      {u"I", na_type::integer, 4, 1 + 2 + 4 + 8},
    {u"J", na_type::complex, 16, 16},         {u"P", na_type::pointer, 8, 0},
    {u"T", na_type::character, 2, 1 + 2 + 4}, {u"U", na_type::unsigned_integer, 4, 1 + 2 + 4 + 8},
    {u"Z", na_type::transfer, 0, 0},          {u"∇", na_type::callback, 0, 0},
};

std::uint32_t written_width(cursor& at) { // 0: none
    if (at.accept(u"16")) return 16;
    const char16_t digit = at.accept_one_of(u"1248");
    return digit ? digit - u'0' : 0;
}

void na_parse_convention(cursor& at) { // there is only one, whatever it is called
    at.skip_blanks();
    at.accept(u"C");
    at.skip_blanks();
    at.accept(u"16") || at.accept(u"32") || at.accept(u"64");
    at.skip_blanks();
}

// Where the name of a library ends that has no quotes: before its convention, if it names one.
std::size_t unquoted_length(text library) {
    const std::size_t dot = library.rfind(u'.');
    if (dot == none || dot == 0) return library.size();
    cursor suffix{library.substr(dot + 1)};
    const bool is_version = is_digit(suffix.peek()) && library.find(u".so.") < dot;
    na_parse_convention(suffix);
    return suffix.ended() && !is_version ? dot : library.size();
}

class parser {
  public:
    explicit parser(text declaration) : whole_(declaration) {}

    na_decl_state parse() {
        cursor at{whole_};
        na_parse_result(at);
        na_parse_library(at);
        na_parse_convention(at);
        require(at.accept_one_of(bars), u"| expected sooner");
        na_parse_proc(at);
        at.skip_blanks();
        state_.asynchronous = at.accept(u"&");
        state_.arguments = na_parse_spec_list(at);
        return std::move(state_);
    }

  private:
    void require(bool holds, text message) const {
        if (!holds) na_parse_fail(whole_, message);
    }

    void na_parse_result(cursor& at) {
        const std::size_t blank = at.rest.find(u' '), library_sign = at.rest.find_first_of(u"\"|∣.");
        if (blank == none) return;
        require(library_sign != none, u"the | is absent");
        if (library_sign < blank || is_bar(at.rest[at.rest.find_first_not_of(u' ', blank)])) return;
        cursor word{at.take(blank)};
        na_spec result = na_parse_spec(word);
        require(word.ended(), u"invalid result specification");
        require(result.direction == na_direction::by_value, u"result specification can't use <=>");
        require(!result.is_array, u"result specification can't use []");
        require(result.type != na_type::callback, u"invalid result specification");
        state_.result = std::move(result);
    }

    void na_parse_library(cursor& at) {
        const std::size_t bar = at.rest.find_last_of(bars);
        require(bar != none && bar != 0, u"no |");
        at.skip_blanks();
        const bool quoted = at.accept(u"\"");
        at.skip_blanks();
        const text before_bar = at.rest.substr(0, at.rest.find_last_of(bars));
        const std::size_t length = quoted ? before_bar.find(u'"') : unquoted_length(before_bar);
        require(length != none, u"mismatched \"\"");
        text name = at.take(length);
        at.accept(u"\"");
        at.skip_blanks();
        at.accept(u".");
        name = name.substr(0, name.find_last_not_of(u' ') + 1);
        require(!name.empty() && name.find(u'\0') == none, u"no dll name");
        state_.library = std::u16string(name) + (has_extension(name) ? u"" : u".so");
    }

    void na_parse_proc(cursor& at) {
        at.skip_blanks();
        require(!at.ended(), u"no function name");
        if (is_digit(at.peek())) return void(at.number());
        state_.function = at.take(std::ranges::find_if_not(at.rest, in_proc_name) - at.rest.begin());
        require(!state_.function.empty(), u"invalid function name");
        state_.wide = at.accept(u"*");
    }

    std::vector<na_spec> na_parse_spec_list(cursor at) {
        std::vector<na_spec> list;
        for (at.skip_blanks(); !at.ended(); at.skip_blanks()) list.push_back(na_parse_spec(at));
        return list;
    }

    na_spec na_parse_spec(cursor& at) {
        na_spec spec;
        spec.direction = na_direction(at.accept_one_of(u"<=>"));
        spec.marker = na_marker(at.accept_one_of(u"0#"));
        require(spec.marker == na_marker::none || spec.direction != na_direction::by_value,
                u"0 or # must be preceded by one of <=>");
        at.accept(u"{") ? parse_structure(at, spec) : na_parse_type(at, spec);
        if (at.accept(u"[")) na_parse_array(at, spec);
        require(spec.type == na_type::structure || at.ended() || at.peek() == u' ' || at.peek() == u'}',
                u"invalid specification");
        return spec;
    }

    void na_parse_type(cursor& at, na_spec& spec) {
        const auto row = std::ranges::find_if(types, [&](const type_letters& t) { return at.accept(t.letters); });
        require(row != std::end(types), u"invalid type letter");
        spec.type = row->type;
        const std::uint32_t written = written_width(at);
        const bool by_value = spec.direction == na_direction::by_value;
        require(!written || !(spec.is_whole_array() || spec.type == na_type::pointer),
                u"A or P or Z or PP must not specify a width");
        require(!written || row->widths & written, u"invalid width");
        spec.width = written ? written : row->default_width;

        if (spec.type == na_type::text) {
            require(!by_value, u"UTF needs <=>");
            require(written, u"UTF must specify a width");
        } else if (spec.is_whole_array()) {
            require(!by_value, u"A or Z or PP needs <=>");
            require(spec.marker == na_marker::none, u"A or Z or PP can't use 0 or #");
            require(spec.type != na_type::array_slot || !state_.asynchronous, u"PP cannot be asynchronous");
        } else if (spec.type == na_type::callback) {
            require(!state_.asynchronous, u"∇ cannot be asyncronous");
            require(spec.marker == na_marker::none, u"∇ cannot use 0 or #");
            require(by_value, u"∇ cannot use <=>");
            require(at.peek() != u'[', u"∇ can't take []");
            na_note_callback(at, spec);
        }
    }

    void na_note_callback(cursor& at, na_spec& spec) {
        require(++callbacks_ <= na_most_callbacks, u"Too many callbacks");
        require(at.rest.find(u'(') != none, u"Callback with no (");
        require(at.accept(u"("), u"invalid callback");
        const std::optional<text> arguments = at.enclosed(u'(', u')');
        require(arguments.has_value(), u"Callback with no )");
        spec.members = na_parse_spec_list({*arguments});

        const auto is = [](const na_spec& s, na_type type, na_direction direction) {
            return s.type == type && s.direction == direction && !s.is_array;
        };
        const auto is_number = [&](const na_spec& s) { return is(s, na_type::pointer, na_direction::by_value); };
        const std::vector<na_spec>& list = spec.members;
        const bool arrays = list.size() == 2 && is(list[0], na_type::array_slot, na_direction::in) &&
                            is(list[1], na_type::array_slot, na_direction::out);
        const bool numbers =
            !list.empty() && list.size() <= na_most_callback_arguments && std::ranges::all_of(list, is_number);
        require(arrays || numbers, u"unsupported callback syntax");
    }

    void parse_structure(cursor& at, na_spec& spec) {
        if (++depth_ > deepest_structure) err_signal(err::limit);
        const std::optional<text> members = at.enclosed(u'{', u'}');
        require(members.has_value(), u"mismatched {}");
        spec.type = na_type::structure;
        spec.members = na_parse_spec_list({*members});
        --depth_;
        na_check_struct(spec);
    }

    void na_check_struct(na_spec& structure) const {
        std::uint64_t width = 0;
        for (const na_spec& member : structure.members) {
            require(member.direction == na_direction::by_value, u"<=> inside of a structure specification");
            require(member.marker == na_marker::none, u"0 0r # inside of a structure specification");
            require(member.member_items() != 0, u"[] inside of a structure specification");
            require(member.type != na_type::text, u"UTF type inside of a structure specification");
            require(member.type != na_type::callback, u"invalid specification");
            width += std::uint64_t(member.width) * member.member_items();
            if (width > std::numeric_limits<std::uint32_t>::max()) err_signal(err::domain);
        }
        require(width != 0, u"Empty structure");
        structure.width = std::uint32_t(width);
    }

    void na_parse_array(cursor& at, na_spec& spec) const {
        require(!spec.is_whole_array(), u"A or Z or PP can't take []");
        require(spec.type != na_type::callback, u"∇ can't take []");
        at.skip_blanks();
        const bool counted = is_digit(at.peek());
        spec.is_array = true;
        spec.count = at.number();
        require(!at.ended(), u"mismatched []");
        require(!counted || spec.count != 0, u"zero dimensioned array invalid");
        at.skip_blanks();
        require(at.accept(u"]"), u"too much between []");
    }

    const text whole_;
    na_decl_state state_;
    unsigned depth_ = 0, callbacks_ = 0;
};

} // namespace

na_decl_state na_parse_decl(std::u16string_view declaration) {
    cursor start{declaration};
    start.skip_blanks();
    return parser(start.rest).parse();
}

void na_parse_fail(std::u16string_view quoted, std::u16string_view message) {
    constexpr std::size_t room = 109; // for the message and half the quotation
    if (quoted.empty()) err_signal(err::domain);
    std::u16string report = u"⎕NA errored at ";
    report.append(quoted.substr(0, std::min(quoted.find(u'\0'), 2 * (room - message.size()))));
    err_signal(err::domain, why::bad_parameter_specification, report.append(u" - ").append(message));
}

} // namespace zalvor
