// Rich text as plain data, and the control that edits it. Lengths are in twips.
#pragma once

#include "platform/windows/controls/lines_control.h"

#include <compare>

namespace zalvor {

namespace twips {
constexpr int in_a_point = 20, in_an_inch = 1440;
constexpr int between_tabs = in_an_inch / 2, for_a_marker = in_an_inch / 4, most = INT16_MAX;
constexpr int to_pixels(int length, int dpi) { return int(std::int64_t(length) * dpi / in_an_inch); }
} // namespace twips

enum class script { normal, raised, lowered }; // the last two are smaller

struct text_look {
    static constexpr std::size_t longest_face = 63;
    auto operator<=>(const text_look&) const = default;

    std::u32string face = {}; // empty: that of the window
    int size = 0;             // of the em square; 0: that of the window
    int rise = 0;
    std::optional<std::uint32_t> ink = {}, ground = {}; // as colour::hex gives them
    bool bold = false, italic = false, underline = false, struck_out = false;
    bool locked = false; // the user cannot change it
    script level = script::normal;
};

enum class paragraph_alignment { left, right, centre, justified };
// The numbers are those of the property ParaFormat.
enum class numbering { none, bullets, digits, small_letters, capitals, small_roman, capital_roman };

struct paragraph_look {
    static constexpr std::size_t most_tab_stops = 32;
    auto operator<=>(const paragraph_look&) const = default;

    paragraph_alignment across = paragraph_alignment::left;
    int first_indent = 0, right_indent = 0;
    int hanging = 0; // of the other lines, from the first
    int space_before = 0, space_after = 0;
    numbering marked = numbering::none;
    std::vector<int> tab_stops = {}; // from the edge of the page
    bool on_a_new_page = false;

    // Where the text begins: in the first line that is behind the marker.
    int other_lines_at() const {
        return std::max(0,
                        first_indent + (marked == numbering::none ? hanging : std::max(hanging, twips::for_a_marker)));
    }
    int first_line_at() const { return marked == numbering::none ? std::max(0, first_indent) : other_lines_at(); }
};

struct rich_run {
    static constexpr char32_t line_break = U'\u2028'; // within a paragraph
    std::u32string text;                              // not empty
    text_look look;
};

struct rich_paragraph {
    paragraph_look look = {};
    std::vector<rich_run> runs = {};
    text_look bare_look = {}; // while it has no runs

    const text_look& first_look() const { return runs.empty() ? bare_look : runs.front().look; }
    void append(std::u32string_view text, const text_look& in) {
        if (text.empty()) return;
        if (runs.empty() || runs.back().look != in) runs.push_back({{}, in});
        runs.back().text += text;
    }
};

struct rich_document {
    std::vector<rich_paragraph> paragraphs{1}; // never none

    bool empty() const { return paragraphs.size() == 1 && paragraphs.front().runs.empty(); }
};

// What stands before the nth paragraph of a list, counted from 1.
inline std::u32string list_marker(numbering kind, int nth) {
    using enum numbering;
    // clang-format off
    constexpr std::pair<int, std::string_view> numerals[] = {
        {1000, "M"}, {900, "CM"}, {500, "D"}, {400, "CD"}, {100, "C"}, {90, "XC"}, {50, "L"}, {40, "XL"},
        {10, "X"}, {9, "IX"}, {5, "V"}, {4, "IV"}, {1, "I"}};
    // clang-format on
    constexpr int letters = 'Z' - 'A' + 1;
    if (kind == none || kind == bullets) return kind == none ? U"" : U"•";
    std::string number = kind == digits ? std::to_string(nth) : "";
    if (kind == small_letters || kind == capitals)
        for (; nth > 0; nth = (nth - 1) / letters) number.insert(0, 1, 'A' + (nth - 1) % letters);
    if (kind == small_roman || kind == capital_roman)
        for (const auto& [value, numeral] : numerals)
            for (; nth >= value; nth -= value) number += numeral;
    if (kind == small_letters || kind == small_roman)
        for (char& letter : number) letter += 'a' - 'A';
    return std::u32string(number.begin(), number.end()) + U'.';
}

// `words`: the selection, widened to whole words. An empty part stands for what will be typed there.
enum class text_part { all, selection, words };

// rich_edit. A new plain text has no looks.
class rich_control : public lines_control {
  public:
    virtual rich_document document(text_part part = text_part::all) const = 0;
    virtual void set_document(const rich_document& document) = 0;
    virtual void change_text_look(text_part part, const std::function<void(text_look&)>& change) = 0;
    virtual void change_paragraph_look(text_part part, const std::function<void(paragraph_look&)>& change) = 0;
    virtual void set_page_width(int width) = 0; // lines wrap there; 0: at the edge of the window
};

inline const std::string rtf_media_type = "text/rtf";

// Sent to the control itself.
// clang-format off
namespace msg {
struct locked_text_touched {}; // the user has tried to change it
struct rtf_wanted { const rich_document& of; std::string rtf = {}; }; // for the clipboard
struct rtf_offered { std::string_view rtf; std::optional<rich_document> read = {}; }; // from there
} // namespace msg
// clang-format on

} // namespace zalvor
