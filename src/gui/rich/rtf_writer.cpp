/*
 * Writes a rich_document as RTF in plain ASCII. The constructor of rtf_writer walks the paragraphs
 * and builds the body, numbering each face and colour when it first meets it; bytes() then sets
 * the tables before the body, as they are complete only after the walk. A paragraph look is
 * written when it differs from the one before, while each run gets a group of its own, so that no
 * effect has to be turned off again.
 */
#include "gui/rich/rtf_format.h"
#include "gui/rich/rtf_words.h"
#include "memory/heap/memory1.h"
#include "runtime/text/utf.h"

#include <map>

namespace zalvor {

namespace {

std::string written_word(std::string_view name) { return '\\' + std::string(name); }
std::string written_word(std::string_view name, int number) { return written_word(name) + std::to_string(number); }

void append_as_numbers(std::string& bytes, char32_t character) {
    for (const char16_t unit : utf16_from_utf32({&character, 1})) bytes += written_word("u", std::int16_t(unit)) + '?';
}

// The space after \tab and \line ends the word; without it a following letter would become part of
// its name. The font table has semicolons escaped too, because a bare one ends the entry.
void append_text(std::string& bytes, std::u32string_view text, std::u32string_view also_escaped = {}) {
    for (const char32_t character : text)
        if (character == U'\t' || character == rich_run::line_break)
            bytes += character == U'\t' ? "\\tab " : "\\line ";
        else if (character == U'\\' || character == U'{' || character == U'}')
            bytes += {'\\', char(character)};
        else if (character < U' ' || character > U'~' || also_escaped.find(character) != also_escaped.npos)
            append_as_numbers(bytes, character);
        else
            bytes += char(character);
}

// Rounds to the nearest half point, 245 twips to 25, and expects a length that is not negative.
int half_points(int length) { return (length + rtf::half_point / 2) / rtf::half_point; }

class rtf_writer {
  public:
    explicit rtf_writer(const rich_document& document) {
        for (const rich_paragraph& paragraph : document.paragraphs) write(paragraph);
    }

    std::string bytes() const { return "{\\rtf1\\ansi\\ansicpg1252\\uc1" + font_table() + colour_table() + body + '}'; }

  private:
    std::string body;
    std::map<std::u32string, int> faces;
    // The table holds no numbers, so a colour's place in this list is its number. It must grow in
    // step with colour_numbers.
    std::vector<std::uint32_t> colours;
    std::map<std::uint32_t, int> colour_numbers; // from 1
    // Points into the document, which must outlive the constructor's walk.
    const paragraph_look* look_before = nullptr;

    std::string font_table() const {
        std::string table = "{\\fonttbl";
        for (const auto& [face, number] : faces) {
            table += '{' + written_word("f", number) + "\\fnil ";
            append_text(table, face, U";");
            table += ";}";
        }
        return table + "}\r\n";
    }

    std::string colour_table() const {
        // The leading semicolon is entry 0, the automatic colour, which is why numbers start from
        // 1.
        std::string table = "{\\colortbl;";
        for (const std::uint32_t entry : colours) {
            const colour parts = colour::hex(entry);
            table += written_word("red", parts.red) + written_word("green", parts.green) +
                     written_word("blue", parts.blue) + ';';
        }
        return colours.empty() ? "" : table + "}\r\n";
    }

    int number_of(std::uint32_t entry) {
        const auto [found, is_new] = colour_numbers.try_emplace(entry, colours.size() + 1);
        if (is_new) colours.push_back(entry);
        return found->second;
    }

    void begin_group(const text_look& look) {
        body += '{';
        if (!look.face.empty()) body += written_word("f", faces.try_emplace(look.face, faces.size()).first->second);
        // Written even for size 0, since rtf_read would otherwise take 12 points. A tiny size is
        // raised to 1 so that rounding does not turn it into 0.
        body += written_word("fs", look.size > 0 ? std::max(1, half_points(look.size)) : 0);
        for (const auto& [name, effect] : rtf::effects)
            if (look.*effect) body += written_word(name);
        if (look.level != script::normal) body += written_word(rtf::scripts[int(look.level)].name);
        if (look.rise != 0) body += written_word(look.rise > 0 ? "up" : "dn", half_points(std::abs(look.rise)));
        if (look.ink) body += written_word("cf", number_of(*look.ink));
        if (look.ground) body += written_word("highlight", number_of(*look.ground));
        // Ends the last word, so that a space or digit at the start of the text is not taken as
        // part of it.
        body += ' ';
    }

    void write(const paragraph_look& look) {
        // Sets everything back to the defaults, so just what differs from them follows.
        body += written_word("pard");
        if (look.marked != numbering::none)
            body += "{\\*\\pn" + (look.marked == numbering::bullets ? "" : written_word("pnlvlbody") + "\\pnstart1") +
                    written_word(rtf::numberings[int(look.marked)].name) +
                    (look.marked == numbering::bullets ? "{\\pntxtb\\bullet}}" : "{\\pntxta.}}");
        if (look.across != paragraph_alignment::left) body += written_word(rtf::alignments[int(look.across)].name);
        if (look.hanging != 0) body += written_word("fi", -look.hanging);
        // The left indent is the sum: a first indent of 360 with a hanging of 360 gives
        // \fi-360\li720.
        if (const int left = look.first_indent + look.hanging) body += written_word("li", left);
        for (const auto& [name, space] : rtf::spaces)
            if (look.*space != 0) body += written_word(name, look.*space);
        for (const int stop : look.tab_stops) body += written_word("tx", stop);
        if (look.on_a_new_page) body += written_word("pagebb");
    }

    void write(const rich_paragraph& paragraph) {
        ws_meet_interrupt();
        if (!look_before || *look_before != paragraph.look) write(paragraph.look);
        look_before = &paragraph.look;
        // An empty paragraph needs a group as well, both to give its \par a look and to match the
        // brace that closes below.
        if (paragraph.runs.empty()) begin_group(paragraph.bare_look);
        for (const rich_run& run : paragraph.runs) {
            if (&run != &paragraph.runs.front()) body += '}';
            begin_group(run.look);
            append_text(body, run.text);
        }
        // The group of the last run is still open, so \par takes that run's look.
        body += "\\par}\r\n";
    }
};

} // namespace

std::string rtf_write(const rich_document& document) { return rtf_writer(document).bytes(); }

// The text is RTF already, so braces and backslashes stay as they are.
std::string rtf_bytes_of(std::u32string_view rtf) {
    std::string bytes;
    for (const char32_t character : rtf)
        if (character <= UINT8_MAX)
            bytes += char(character);
        else
            append_as_numbers(bytes, character);
    return bytes;
}

} // namespace zalvor
