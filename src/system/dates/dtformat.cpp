/*
 * Turns an array of day numbers into an array of texts of the same shape, following a pattern. One
 * formatter serves the whole array: it reads the options once, then for each number splits the
 * moment into fields and walks through the pattern with a pattern_reader, appending to a shared
 * output text. Named patterns go through the same walk, one level deep. The loaded language and
 * the knowledge that the pattern shows microseconds carry over from one number to the next.
 */
#include "system/dates/dtformat.h"

#include "codes/messages/general_messages.h"
#include "memory/heap/long_work.h"
#include "memory/values/chars.h"
#include "memory/values/pockutil.h"
#include "operators/variant.h"
#include "runtime/text/casemap.h"
#include "runtime/text/utf.h"
#include "system/dates/dtcodes.h"
#include "system/dates/dtdictionary.h"

#include <unordered_map>

namespace zalvor {

namespace {

// Fields. How one is spelled also tells how it is written: its length is the width of a number, an underscore fills
// with blanks or keeps the initials of a name, and names take the case of its letters.

enum class field {
    day,
    // By ISO: 1 is Monday, 7 is Sunday.
    weekday,
    day_of_year,
    week,
    month,
    year,
    short_year,
    // The year that the ISO week belongs to, which near New Year can differ from the calendar
    // year.
    week_year,
    short_week_year,
    hour,
    hour_of_twelve,
    minute,
    second,
    fraction,
    weekday_name,
    short_weekday_name,
    month_name,
    short_month_name,
    // The suffix of the day of the month, without the number.
    ordinal,
    half_of_day,
    roman_day,
    roman_month,
    roman_year,
};

// Upper and lower case differ: MM is the month, mm the minute. The underscore stands in place of
// the first letter, so _D is as wide as DD. A spelling may occur once in the table, because the
// map built from it keeps the first.
constexpr std::pair<field, std::u32string_view> spellings[] = {
    {field::day, U"D DD _D"},
    {field::weekday, U"d"},
    {field::day_of_year, U"y yy _y"},
    {field::week, U"w ww _w"},
    {field::month, U"M MM _M"},
    {field::year, U"YYYY"},
    {field::short_year, U"YY"},
    {field::week_year, U"WWWW"},
    {field::short_week_year, U"WW"},
    {field::hour, U"h hh _h"},
    {field::hour_of_twelve, U"t tt _t"},
    {field::minute, U"m mm _m"},
    {field::second, U"s ss _s"},
    {field::fraction, U"f ff fff ffff fffff ffffff"},
    {field::weekday_name, U"dddd DDDD Dddd _ddd"},
    {field::short_weekday_name, U"ddd DDD Ddd _dd"},
    {field::month_name, U"mmmm MMMM Mmmm _mmm"},
    {field::short_month_name, U"mmm MMM Mmm _mm"},
    {field::ordinal, U"o O oo OO Oo _o _O"},
    {field::half_of_day, U"p P pp PP Pp _p _P"},
    {field::roman_day, U"r R"},
    {field::roman_month, U"rr RR"},
    {field::roman_year, U"rrrr RRRR"},
};

std::optional<field> field_spelled(std::u32string_view run) {
    static const auto fields = [] {
        // The keys are views of the literals above, which last as long as the program.
        std::unordered_map<std::u32string_view, field> all;
        for (const auto& [what, list] : spellings)
            for (std::size_t at = 0, end; at < list.size(); at = end + 1) {
                // The last spelling has no blank after it, so the end of the list closes it.
                end = std::min(list.find(U' ', at), list.size());
                all.emplace(list.substr(at, end - at), what);
            }
        return all;
    }();
    const auto found = fields.find(run);
    return found == fields.end() ? std::nullopt : std::optional(found->second);
}

bool is_capital(char32_t c) { return c >= U'A' && c <= U'Z'; }
// Letters outside ASCII are not fields and are copied to the output as they are.
bool is_letter(char32_t c) { return is_capital(c) || (c >= U'a' && c <= U'z'); }

// Takes the largest numeral that still fits, again and again. As the table descends and has the
// pairs such as CM and IV, 1994 becomes MCMXCIV. Zero would give an empty text.
std::u32string sysfn_dt_roman(std::int64_t number) {
    constexpr std::pair<int, std::u32string_view> numerals[] = {
        {1000, U"M"}, {900, U"CM"}, {500, U"D"}, {400, U"CD"}, {100, U"C"}, {90, U"XC"}, {50, U"L"},
        {40, U"XL"},  {10, U"X"},   {9, U"IX"},  {5, U"V"},    {4, U"IV"},  {1, U"I"}};
    std::u32string text;
    for (const auto& [value, letters] : numerals)
        for (; number >= value; number -= value) text += letters;
    return text;
}

// A pattern being read, token by token.
class pattern_reader {
    // A view, so the pattern must outlive its reader.
    std::u32string_view text_;
    std::size_t start_ = 0, at_ = 0;

  public:
    explicit pattern_reader(std::u32string_view text) : text_(text) {}

    bool at_end() const { return at_ == text_.size(); }
    // Marks where the token starts; whatever is taken afterwards extends it. Must not be called at
    // the end of the text.
    char32_t begin_token() { return text_[start_ = at_++]; }
    std::u32string_view token() const { return text_.substr(start_, at_ - start_); }

    // The increment is part of the condition and can't yield 0, so it doesn't change the answer.
    bool skip(char32_t c) { return !at_end() && text_[at_] == c && ++at_; }
    std::u32string_view take(std::size_t count, std::uint32_t message) { // the error is for a pattern that ends first
        const std::u32string_view taken = text_.substr(at_, count);
        // Moves on before the error, so that the message shows the pattern up to its end.
        at_ += taken.size();
        if (taken.size() < count) sysfn_dt_format_error(message);
        return taken;
    }
    std::u32string_view take_through(char32_t end, std::uint32_t message) { // answers what stands before it
        // If the end character is missing, this asks for one character more than there is, and
        // take signals the error.
        const std::u32string_view taken = take(std::min(text_.find(end, at_), text_.size()) - at_ + 1, message);
        return taken.substr(0, taken.size() - 1);
    }

    [[noreturn]] void sysfn_dt_format_error(std::uint32_t message) const {
        constexpr std::size_t longest = 16;
        constexpr std::u32string_view more = U"...";
        // One character more than is shown, to find out whether something must be cut. A token of
        // 20 characters appears as its first 13 and three dots, 16 in total.
        std::u32string shown(token().substr(0, longest + 1));
        if (shown.size() > longest) shown.replace(longest - more.size(), shown.npos, more);
        err_signal(err::domain, message, utf16_from_utf32(shown));
    }
};

class formatter {
  public:
    formatter() { read_options(); }

    // The answer is a view of out_ and holds until the next call. Whether to round a float to the
    // second depends on the pattern, which is known only after it has been read. If the first pass
    // meets a field finer than milliseconds, the text is made again from the exact moment. The
    // flag goes from false to true and not back, so this happens at most once in a formatter's
    // life.
    std::u32string_view sysfn_dt_format(std::u32string_view pattern, const dt_record& when) {
        const bool is_fine = shows_microseconds_;
        // An error kept in the record is signalled here.
        when_ = sysfn_dt_day_to_fields(is_fine ? when.checked() : when.checked_to_milliseconds());
        out_.clear();
        // The text before may have ended in another language through a declaration in the pattern.
        dictionary_.choose(first_locale_);
        write_pattern(pattern, false);
        return shows_microseconds_ == is_fine ? out_ : sysfn_dt_format(pattern, when);
    }

  private:
    enum class option { dictionary = 1, language };

    void read_options() {
        constexpr option_keyword_row<option> options[] = {{option::dictionary, U"Dictionary"},
                                                          {option::language, U"Language"}};
        // The two options are stored separately, so their order doesn't matter. Whether the
        // language exists is found out when a word or pattern is wanted.
        op_variant_options_each(options, principal_option::none, [&](option which, slot& value) {
            if (which == option::language) return read_language_option(value);
            if (!ns_is_space(value.value)) err_signal(err::domain, why::dictionary_option_value_is_not_namespace);
            dictionary_.use(value);
        });
    }

    void read_language_option(const slot& value) {
        constexpr auto wrong = why::language_option_value_is_invalid;
        constexpr std::u32string_view plain = U"en", regional = U"en_GB";
        if (!value.is_pocket() || !value->is_character()) err_signal(err::domain, wrong);
        if (value->rank() != 1) err_signal(err::rank, wrong);
        if (value->item_count() != plain.size() && value->item_count() != regional.size())
            err_signal(err::length, wrong);
        const std::u32string text = pock_to_u32(value.get());
        // For a text of two characters the minimum makes the region start at its end and so be
        // empty; starting at 3 would be out of range.
        first_locale_ = {text.substr(0, plain.size()), text.substr(std::min(text.size(), plain.size() + 1))};
        if (!first_locale_.is_well_formed()) err_signal(err::domain, wrong);
    }

    // A pattern from the dictionary can't refer to another, which rules out endless recursion. A
    // language declared within it stays in force after it, as both write through the same
    // dictionary_.
    void write_pattern(std::u32string_view pattern, bool predefined) {
        for (pattern_reader in(pattern); !in.at_end();) {
            const char32_t c = in.begin_token();
            // Two underscores have to be tried before one: the first pair opens a language
            // declaration, a single one starts a field.
            if (c == U'"' || c == U'\'')
                write_quoted(in, c);
            else if (c == U'%' && predefined)
                err_signal(err::domain, why::nested_pattern_declarations);
            else if (c == U'%')
                write_pattern(sysfn_dt_pattern_ref(in), true);
            else if (c == U'$')
                in.sysfn_dt_format_error(why::invalid_character_in_format_string);
            else if (c == U'_' && in.skip(U'_'))
                sysfn_dt_language_decl(in);
            else if (c == U'_' || is_letter(c))
                sysfn_dt_format_field(in, c);
            else
                out_ += c;
            ws_work_on();
            // Tested after each token, so a long pattern is stopped while the text grows. A text
            // with more characters than the workspace has bytes couldn't be stored there.
            if (out_.size() > most_characters_) err_signal(err::ws_full);
        }
    }

    void write_quoted(pattern_reader& in, char32_t quote) {
        // A doubled quote stands for itself: "a""b" gives a"b. The other kind of quote has no
        // meaning inside.
        out_ += in.take_through(quote, why::unterminated_string_in_format_string);
        while (in.skip(quote)) (out_ += quote) += in.take_through(quote, why::unterminated_string_in_format_string);
    }

    std::u32string sysfn_dt_pattern_ref(pattern_reader& in) {
        constexpr auto wrong = why::invalid_pattern_declaration_in_format_string;
        constexpr std::size_t longest_name = 255;
        // The opening percent sign has been read, so the name is what stands before the next one.
        const std::u32string_view name = in.take_through(U'%', wrong);
        if (name.size() > longest_name) in.sysfn_dt_format_error(wrong);
        return dictionary_.pattern(name);
    }

    void sysfn_dt_language_decl(pattern_reader& in) { // __ll__ or __ll_RR__; blanks for RR: no region
        constexpr auto wrong = why::invalid_language_in_format_string;
        dt_locale locale{std::u32string(in.take(2, wrong)), {}};
        if (in.take(1, wrong) != U"_") in.sysfn_dt_format_error(wrong);
        // A second underscore at this point closes the form without a region.
        if (!in.skip(U'_')) {
            locale.region = in.take(2, wrong);
            if (locale.region[0] == U' ') locale.region.clear();
            if (in.take(2, wrong) != U"__") in.sysfn_dt_format_error(wrong);
        }
        if (!locale.is_well_formed()) in.sysfn_dt_format_error(wrong);
        dictionary_.choose(locale);
        // Loaded now, so that an unknown language is refused at its declaration even if no word
        // follows.
        dictionary_.sysfn_dt_load_language();
    }

    void sysfn_dt_format_field(pattern_reader& in, char32_t first) {
        constexpr auto wrong = why::invalid_substitution_in_format_string;
        const char32_t letter = first == U'_' ? in.take(1, wrong)[0] : first;
        // Takes the letter in both cases, as Mmmm is one field. MMmm is therefore one run too,
        // with no such spelling, and is refused; an empty quoted string between MM and mm keeps
        // them apart.
        while (is_letter(letter) && (in.skip(case_lower(letter)) || in.skip(case_upper(letter)))) {
        }
        const std::optional<field> what = field_spelled(in.token());
        if (!what) in.sysfn_dt_format_error(wrong);
        write_field(*what, in.token());
    }

    void write_field(field what, std::u32string_view run) {
        constexpr int century = 100, half_day = hours_in_day / 2, millisecond_digits = 3, nanosecond_digits = 9;
        const auto number = [&](std::int64_t n) { write_number(n, run.size(), run[0] == U'_'); };
        const auto name = [&](dt_list list, std::int64_t index) {
            const std::u32string text = dictionary_.word(list, unsigned(index));
            // A run of one character asks for the initial of the word.
            write_in_case(run.size() == 1 ? text.substr(0, 1) : text, run);
        };
        switch (what) {
        case field::day: return number(when_.day);
        case field::weekday: return number(sysfn_iso_weekday(when_));
        case field::day_of_year: // yy and _y are three wide
            return write_number(sysfn_day_of_year(when_), run.size() == 1 ? 1 : run.size() + 1, run[0] == U'_');
        case field::week: return number(sysfn_iso_week(when_));
        case field::month: return number(when_.month);
        case field::year: return number(when_.year);
        case field::short_year: return number(when_.year % century);
        case field::week_year: return number(sysfn_iso_week_year(when_));
        case field::short_week_year: return number(sysfn_iso_week_year(when_) % century);
        case field::hour: return number(when_.hour);
        // Hours 0 and 12 both give 12, and 13 gives 1: (13 + 11) % 12 + 1.
        case field::hour_of_twelve: return number((when_.hour + half_day - 1) % half_day + 1);
        case field::minute: return number(when_.minute);
        case field::second: return number(when_.second);
        case field::fraction:
            // Noted for sysfn_dt_format, which then repeats the text without rounding. Four digits
            // are enough to cause it.
            shows_microseconds_ |= run.size() > millisecond_digits;
            write_number(when_.nanosecond, nanosecond_digits, false);
            // All nine digits are written and the surplus cut, not rounded: 5,000,000 nanoseconds
            // are 005000000, and fff keeps 005.
            return out_.resize(out_.size() - nanosecond_digits + run.size());
        // The remainder makes Sunday 0, so the lists of weekdays begin with Sunday.
        case field::weekday_name: return name(dt_list::weekdays, sysfn_iso_weekday(when_) % days_in_week);
        case field::short_weekday_name: return name(dt_list::short_weekdays, sysfn_iso_weekday(when_) % days_in_week);
        case field::month_name: return name(dt_list::months, when_.month - 1);
        case field::short_month_name: return name(dt_list::short_months, when_.month - 1);
        case field::ordinal: return name(dt_list::ordinals, when_.day - 1);
        case field::half_of_day: return name(dt_list::halves_of_day, when_.hour < half_day);
        case field::roman_day: return write_in_case(sysfn_dt_roman(when_.day), run);
        case field::roman_month: return write_in_case(sysfn_dt_roman(when_.month), run);
        case field::roman_year: return write_in_case(sysfn_dt_roman(when_.year), run);
        }
    }

    // The width is a minimum: 5 is 05 for DD and a blank and 5 for _D, but 15 is still written in
    // full for D.
    void write_number(std::int64_t number, std::size_t width, bool blank_filled) {
        const std::string digits = std::to_string(number);
        if (digits.size() < width) out_.append(width - digits.size(), blank_filled ? U' ' : U'0');
        for (const char digit : digits) out_ += char32_t(digit);
    }

    // The initial of each word follows the first character of the run, the other letters follow its last.
    void write_in_case(std::u32string_view text, std::u32string_view run) {
        char32_t before = U' ';
        for (const char32_t c : text) {
            // For Dddd the model is D at the start of a word and d elsewhere, so MONDAY becomes
            // Monday. With _ddd the initial stays as the dictionary has it.
            const char32_t model = std::exchange(before, c) == U' ' ? run.front() : run.back();
            if (model == U'_')
                out_ += c;
            else
                out_ += is_capital(model) ? case_upper(c) : case_lower(c);
        }
    }

    dt_dictionary dictionary_;
    // The language each text starts in, unless the option names another.
    dt_locale first_locale_{U"en", {}};
    dt_fields when_;
    bool shows_microseconds_ = false; // the pattern, as its first text has told
    std::u32string out_;
    const word most_characters_ = ws_usable_bytes();
};

} // namespace

action sysfn_format_date_time() {
    // Made before the arguments are looked at, so errors in the options are reported first.
    formatter format;
    // dt_input_number relies on this test, which also keeps out nested arrays.
    if (!reg.right.is_pocket() || !reg.right->is_numeric()) err_signal(err::domain, why::invalid_date_time_number);
    if (!reg.left.is_pocket() || !reg.left->is_character()) err_signal(err::domain, why::invalid_format_string);
    if (reg.left->rank() > 1) err_signal(err::rank, why::invalid_format_string);
    const std::u32string pattern = pock_to_u32(reg.left.get());
    const dt_code_row& day_numbers = sysfn_dt_lookup_code(dt_code::day_number);
    temp_entry texts;
    const word count = pock_new_like(texts, element_type::nested, reg.right)->item_count();
    // An empty result still has one item, an empty text, to show what its items would be. As
    // nothing is formatted then, mistakes in the pattern go unreported.
    if (count == 0) *texts->items() = pock_empty_text();
    for (word i = 0; i < count; ++i) {
        temp_entry number{pock_item_at(reg.right, i)};
        // A number that isn't a date ends the whole operation here. The view has to be copied into
        // an item before the next round overwrites it.
        const std::u32string_view text = format.sysfn_dt_format(pattern, dt_input_number(number, day_numbers));
        const word length = text.size();
        const held item = rt_shaped_text(text, 1, &length);
        texts->items()[i] = item;
    }
    return give(texts.give());
}

} // namespace zalvor
