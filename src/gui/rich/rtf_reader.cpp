/*
 * Turns the bytes of RTF into a rich_document in one pass. rtf_scanner cuts the bytes into tokens,
 * and rtf_reader takes them one at a time, changing the state of the group it is in; an opening
 * brace saves that state and a closing one brings it back. Text gathers as undecoded bytes or
 * UTF-16 units and is put into the last paragraph before any brace or other control word takes
 * effect, so that it gets the look and code page it was written under. Damaged input gives up the
 * whole document.
 */
#include "gui/rich/rtf_format.h"
#include "gui/rich/rtf_words.h"
#include "memory/heap/memory1.h"
#include "platform/code_pages.h"
#include "runtime/text/utf.h"

#include <charconv>
#include <map>

namespace zalvor {

namespace {

using rtf::control_word;

// Each open group keeps a copy of group_state, so the limit also bounds the memory that nested
// braces can take.
constexpr std::size_t deepest_group = 1000;
constexpr int western_page = 1252, usual_half_points = 24;

// Where the text and words of a group go. Groups inside it inherit the destination, so all that is
// nested in a group passed over is passed over too.
enum class destination { text, nowhere, font_table, colour_table, list_form };

// clang-format off
constexpr control_word<destination> destinations[] = {
    {"fonttbl", destination::font_table}, {"colortbl", destination::colour_table}, {"pn", destination::list_form}};

constexpr std::string_view passed_over[] = {
    "stylesheet", "info", "pict", "objdata", "fldinst", "footnote", "pntext", "listtable", "nonshppict", "xe", "tc",
    "header", "headerl", "headerr", "headerf", "footer", "footerl", "footerr", "footerf"};

// These have no look of their own here and become a plain underline.
constexpr std::string_view other_underlines[] = {"uld", "uldash", "uldashd", "uldashdd", "uldb", "ulth", "ulw", "ulwave"};

constexpr control_word<char32_t> characters[] = {
    {"\\", U'\\'}, {"{", U'{'}, {"}", U'}'}, {"~", U'\u00A0'}, {"-", U'\u00AD'}, {"_", U'\u2011'},
    {"tab", U'\t'}, {"line", rich_run::line_break}, {"bullet", U'•'},
    {"emdash", U'—'}, {"endash", U'–'}, {"emspace", U'\u2003'}, {"enspace", U'\u2002'},
    {"lquote", U'‘'}, {"rquote", U'’'}, {"ldblquote", U'“'}, {"rdblquote", U'”'}};

constexpr control_word<int> named_pages[] = {{"pc", 437}, {"pca", 850}};
// Windows character sets and their code pages, as 204 with 1251. A font whose set is not listed
// keeps page 0 and is read in the document's page.
constexpr std::pair<int, int> pages_of_charsets[] = {
    {128, 932}, {129, 949}, {134, 936}, {136, 950}, {161, 1253}, {162, 1254}, {163, 1258}, {177, 1255}, {178, 1256},
    {186, 1257}, {204, 1251}, {222, 874}, {238, 1250}};

constexpr control_word<std::uint8_t colour::*> colour_parts[] = {
    {"red", &colour::red}, {"green", &colour::green}, {"blue", &colour::blue}};
// clang-format on

struct token {
    // A token made from {} is damaged. The scanner answers it at the end of the bytes too, so a
    // text cut before its last brace is refused.
    enum { damaged, open, close, byte, word } is = damaged;
    std::string_view name = {};
    std::optional<int> number = {}; // or the byte

    // An absent number differs from 0, so \b and \b1 turn bold on and \b0 turns it off.
    bool is_on() const { return number != 0; }
    int length() const { return std::clamp(number.value_or(0), -twips::most, twips::most); }
    // The number is clamped before it is multiplied, so the product cannot overflow. \fs24 becomes
    // 240 twips, which is 12 points.
    int half_points(int otherwise) const {
        return std::clamp(number.value_or(otherwise), 0, twips::most / rtf::half_point) * rtf::half_point;
    }
    bool is_among(std::span<const std::string_view> names) const { return std::ranges::count(names, name); }

    template <class Meaning, std::size_t n> std::optional<Meaning> in(const control_word<Meaning> (&words)[n]) const {
        const auto found = std::ranges::find(words, name, &control_word<Meaning>::name);
        return found == std::end(words) ? std::nullopt : std::optional(found->meaning);
    }
};

class rtf_scanner {
  public:
    explicit rtf_scanner(std::string_view bytes) : rest(bytes) {}

    token next() {
        // Bare line ends mean nothing in RTF. One after a backslash is not lost here: it is taken
        // below as a word of one character, which ends a paragraph.
        take_while([](char c) { return c == '\r' || c == '\n' || c == 0; });
        if (rest.empty()) return {};
        const char first = take(1).front();
        if (first == '{' || first == '}') return {first == '{' ? token::open : token::close};
        if (first != '\\') return {token::byte, {}, std::uint8_t(first)};
        if (rest.starts_with('\'')) return hex_byte();
        const std::string_view name =
            take_while([](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); });
        return name.empty() ? token{token::word, take(1)} : word_with_number(name);
    }

  private:
    std::string_view rest;

    // Takes fewer than count if the bytes run out, so callers that need them all must check the
    // size.
    std::string_view take(std::size_t count) {
        const std::string_view taken = rest.substr(0, count);
        rest.remove_prefix(taken.size());
        return taken;
    }
    std::string_view take_while(auto test) { return take(std::ranges::find_if_not(rest, test) - rest.begin()); }

    // Both digits must be there: \'e9 gives 233, while \'e followed by a space is damaged.
    token hex_byte() {
        constexpr int hexadecimal = 16, digits = 2;
        const std::string_view text = take(1 + digits).substr(1);
        std::uint8_t value = 0;
        if (std::from_chars(text.begin(), text.end(), value, hexadecimal).ptr - text.begin() != digits) return {};
        return {token::byte, {}, value};
    }

    token word_with_number(std::string_view name) {
        token found{token::word, name};
        int number = 0;
        const auto [end, failure] = std::from_chars(rest.begin(), rest.end(), number);
        // from_chars leaves the number unchanged when it is out of range but still passes all its
        // digits, so the limit is set by hand and no digits are left over as text.
        if (failure == std::errc::result_out_of_range) number = rest.starts_with('-') ? -INT32_MAX : INT32_MAX;
        if (!take(end - rest.begin()).empty()) found.number = number;
        // One space belongs to the word as its end; a second one is text.
        if (rest.starts_with(' ')) take(1);
        // The data of \bin is raw and may hold braces or backslashes, so it is skipped unread. A
        // negative number becomes a huge unsigned one, which the size cannot match, and so counts
        // as damage.
        if (name == "bin" && take(unsigned(number)).size() != unsigned(number)) return {};
        return found;
    }
};

struct font_entry {
    std::u32string face;
    int page = 0; // 0: the document's
};

// What ends with a group.
struct group_state {
    destination to = destination::text;
    text_look look = {};
    paragraph_look paragraph = {};
    int left_indent = 0, first_line_indent = 0; // the second counts from the first
    int page = 0;
    int stand_ins = 1; // so many characters follow each \u, for readers that don't know it
    bool hidden = false, in_table = false;
};

class rtf_reader {
  public:
    // The bytes must begin with an opening brace, as rtf_read makes sure. The loop then stops as
    // soon as the outermost group closes, so close_group finds a saved state each time, and bytes
    // after that group are ignored.
    std::optional<rich_document> read(std::string_view bytes) {
        rtf_scanner scanner(bytes);
        do {
            ws_meet_interrupt();
            const token next = scanner.next();
            if (next.is == token::damaged || outer.size() > deepest_group) return {};
            take(next);
        } while (!outer.empty());
        // Each \par has already begun the next paragraph, so a text that ends in one leaves an
        // empty paragraph over. A sole paragraph stays, even if empty.
        if (document.paragraphs.size() > 1 && current().runs.empty()) document.paragraphs.pop_back();
        return std::move(document);
    }

  private:
    rich_document document;
    group_state now;
    std::vector<group_state> outer;

    std::map<int, font_entry> fonts;
    int font_in_table = 0;
    std::optional<int> usual_font;
    bool has_font_table = false; // without one, the text is in the window's font
    // By their position in the table. An entry without a value is the automatic colour.
    std::vector<std::optional<std::uint32_t>> colours;
    std::optional<colour> colour_in_table;
    int page = western_page;

    std::string undecoded;
    std::u16string units; // from \u
    int stand_ins_left = 0;
    bool may_be_unknown = false; // after \*

    std::vector<int> cell_edges; // of the row
    std::u32string cell_gap;     // it is put only if more text follows in the row

    rich_paragraph& current() { return document.paragraphs.back(); }

    void take(const token& next) {
        const bool is_brace = next.is == token::open || next.is == token::close;
        stand_ins_left = is_brace ? 0 : stand_ins_left;
        if (stand_ins_left > 0) {
            --stand_ins_left;
        } else if (next.is == token::byte) {
            take_byte(char(*next.number));
        } else if (next.name == "u") {
            put_bytes();
            // Numbers above 32767 are written as negative ones, and the conversion wraps them
            // back: -3913 becomes 0xF0B7.
            units += char16_t(next.number.value_or(0));
            stand_ins_left = now.stand_ins;
        } else {
            put_text();
            if (next.is == token::open) outer.push_back(now);
            if (next.is == token::close) close_group();
            if (next.is == token::word && now.to != destination::nowhere) take_word(next);
        }
    }

    void close_group() {
        const group_state closed = std::exchange(now, std::move(outer.back()));
        outer.pop_back();
        // The list form stands in a group of its own but is meant for the paragraph around it, so
        // this much outlives the group.
        if (closed.to == destination::list_form) now.paragraph.marked = closed.paragraph.marked;
        // \deff comes before the font table, so the face it names can be looked up only once the
        // table is read.
        if (closed.to == destination::font_table && now.to == destination::text) reset_look();
    }

    // Text.

    void take_byte(char byte) {
        if (now.to == destination::nowhere) return;
        put_units();
        if (byte != ';' || (now.to != destination::font_table && now.to != destination::colour_table)) {
            undecoded += byte;
            return;
        }
        put_bytes();
        // In \colortbl;\red255\green0\blue0; the first semicolon pushes an entry without a value
        // and the second pushes red, so \cf1 is red.
        if (now.to == destination::colour_table)
            colours.push_back(colour_in_table ? std::optional(colour_in_table->hex()) : std::nullopt);
        colour_in_table.reset();
        // Text before the next \f then goes to entry -1 instead of lengthening the face just
        // finished.
        font_in_table = -1;
    }

    void put_bytes() {
        if (!undecoded.empty()) put(os_decode_code_page(now.page ? now.page : page, std::exchange(undecoded, {})));
    }
    void put_units() {
        if (!units.empty()) put(utf32_from_utf16(std::exchange(units, {})));
    }
    void put_text() { put_bytes(), put_units(); }

    void put(std::u32string text) {
        if (now.to == destination::font_table) {
            std::u32string& face = fonts[font_in_table].face;
            face = (face + text).substr(0, text_look::longest_face);
        }
        if (now.to != destination::text || now.hidden) return;
        std::ranges::replace_if(text, [](char32_t c) { return c == U'\n' || c == U'\r'; }, rich_run::line_break);
        current().append(std::exchange(cell_gap, {}) + text, now.look);
        shape_paragraph();
    }

    void shape_paragraph() {
        // \page marks the paragraph itself, not now.paragraph, so the mark would be lost in the
        // assignment below.
        const bool follows_a_page = current().look.on_a_new_page;
        paragraph_look& look = current().look = now.paragraph;
        // \li720\fi-360 gives a first indent of 360 and a hanging of 360. The writer turns these
        // back into the same two words.
        look.first_indent = now.left_indent + now.first_line_indent;
        look.hanging = -now.first_line_indent;
        look.on_a_new_page |= follows_a_page;
    }

    // Shaped again, since words such as \qc may follow the last text, or there may be no text.
    // bare_look keeps the look for a paragraph without runs.
    void end_paragraph() {
        shape_paragraph();
        current().bare_look = now.look;
        document.paragraphs.emplace_back();
    }

    // A row of a table becomes one paragraph, with a tab stop for each cell.
    void end_row() {
        cell_gap.clear();
        current().look = {.tab_stops = cell_edges, .on_a_new_page = current().look.on_a_new_page};
        current().bare_look = now.look;
        document.paragraphs.emplace_back();
    }

    // Control words.

    void take_word(const token& word) {
        // The flag holds for just one word after \*. Known destinations are tried first, so {\*\pn
        // is read although it is marked as one that may be unknown.
        const bool is_optional = std::exchange(may_be_unknown, word.name == "*");
        if (const auto to = word.in(destinations))
            now.to = *to;
        else if (is_optional || word.is_among(passed_over))
            now.to = destination::nowhere;
        has_font_table |= now.to == destination::font_table;
        if (const auto character = word.in(characters)) put({*character});
        if (word.name == "uc") now.stand_ins = std::max(0, word.number.value_or(1));
        switch (now.to) {
        case destination::text:
            document_word(word);
            character_word(word);
            paragraph_word(word);
            return table_word(word);
        case destination::font_table: return font_word(word);
        case destination::colour_table:
            if (const auto part = word.in(colour_parts))
                colour_in_table.emplace(colour_in_table.value_or(colour{})).*(*part) = word.number.value_or(0);
            return;
        case destination::list_form: now.paragraph.marked = word.in(rtf::numberings).value_or(now.paragraph.marked);
        case destination::nowhere: return;
        }
    }

    void font_word(const token& word) {
        // The page is cleared too, so that a font without \fcharset does not inherit the page of
        // the one before it in the same group.
        if (word.name == "f") fonts[font_in_table = word.number.value_or(0)] = {}, now.page = 0;
        if (word.name != "fcharset") return;
        // The page is set twice: in the state to decode the name of the face, and in the entry for
        // text in that font.
        for (const auto& [charset, its_page] : pages_of_charsets)
            if (word.number == charset) now.page = fonts[font_in_table].page = its_page;
    }

    void document_word(const token& word) {
        if (word.name == "deff") usual_font = word.number;
        if (word.name == "ansicpg") page = word.number.value_or(western_page);
        page = word.in(named_pages).value_or(page);
    }

    // Changes the code page along with the face. An unknown number gives no face and the
    // document's page.
    void choose_font(std::optional<int> number) {
        const auto found = number ? fonts.find(*number) : fonts.end();
        const font_entry chosen = found == fonts.end() ? font_entry{} : found->second;
        now.look.face = chosen.face;
        now.page = chosen.page;
    }

    // \plain also ends hidden text. Size 0 leaves the size to the window's font.
    void reset_look() {
        now.look = {.size = has_font_table ? usual_half_points * rtf::half_point : 0};
        now.hidden = false;
        choose_font(usual_font);
    }

    // A negative number becomes a huge unsigned one and so finds no colour.
    std::optional<std::uint32_t> colour_named(const token& word) const {
        const std::size_t number = word.number.value_or(0);
        return number < colours.size() ? colours[number] : std::nullopt;
    }

    void character_word(const token& word) {
        constexpr int usual_rise = 6;
        text_look& look = now.look;
        if (const auto effect = word.in(rtf::effects)) look.*(*effect) = word.is_on();
        look.level = word.in(rtf::scripts).value_or(look.level);
        if (word.is_among(other_underlines)) look.underline = word.is_on();
        if (word.name == "ulnone") look.underline = false;
        if (word.name == "plain") reset_look();
        if (word.name == "v") now.hidden = word.is_on();
        if (word.name == "f") choose_font(word.number);
        if (word.name == "fs") look.size = word.half_points(usual_half_points);
        if (word.name == "up") look.rise = word.half_points(usual_rise);
        if (word.name == "dn") look.rise = -word.half_points(usual_rise);
        if (word.name == "cf") look.ink = colour_named(word);
        // 0 takes the ground away whatever the first entry of the table holds, whereas \cf0 looks
        // that entry up.
        if (word.name == "highlight" || word.name == "cb")
            look.ground = word.length() ? colour_named(word) : std::nullopt;
    }

    void paragraph_word(const token& word) {
        constexpr std::string_view ends[] = {"par", "sect", "\r", "\n"};
        paragraph_look& look = now.paragraph;
        if (word.name == "pard") look = {}, now.left_indent = now.first_line_indent = 0;
        look.across = word.in(rtf::alignments).value_or(look.across);
        if (const auto space = word.in(rtf::spaces)) look.*(*space) = std::max(0, word.length());
        if (word.name == "li") now.left_indent = word.length();
        if (word.name == "fi") now.first_line_indent = word.length();
        if (word.name == "tx" && look.tab_stops.size() < look.most_tab_stops) look.tab_stops.push_back(word.length());
        if (word.name == "pagebb") look.on_a_new_page = word.is_on();
        // A row is one paragraph, so a paragraph end within a cell becomes a single space, and
        // none if a gap is already waiting.
        if (word.is_among(ends) && now.in_table) return void(cell_gap += cell_gap.empty() ? U" " : U"");
        // \page at the start of an empty paragraph just marks it, so that no blank paragraph is
        // left before the new page.
        if (word.is_among(ends) || (word.name == "page" && !current().runs.empty())) end_paragraph();
        if (word.name == "page") current().look.on_a_new_page = true;
    }

    void table_word(const token& word) {
        if (word.name == "intbl" || word.name == "pard") now.in_table = word.name == "intbl";
        if (word.name == "trowd") cell_edges.clear();
        if (word.name == "cellx" && cell_edges.size() < paragraph_look::most_tab_stops)
            cell_edges.push_back(word.length());
        // A waiting space gives way to the tab. From A\cell B\cell\row comes A, a tab and B: the
        // second tab is still waiting when end_row clears the gap.
        if (word.name == "cell") cell_gap == U" " ? cell_gap = U"\t" : cell_gap += U'\t';
        if (word.name == "row") end_row(), now.in_table = false;
    }
};

} // namespace

std::optional<rich_document> rtf_read(std::string_view bytes) {
    return bytes.starts_with("{\\rtf") ? rtf_reader().read(bytes) : std::nullopt;
}

} // namespace zalvor
