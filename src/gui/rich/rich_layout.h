// Sets rich text on any canvas, one area after the other: the pages of a printer, the window of a comment.
#pragma once

#include "platform/windows/controls/rich_text.h"
#include "platform/windows/drawing/canvas.h"

#include <map>

namespace zalvor {

class typesetter {
  public:
    typesetter(const rich_document& document, int dpi) : document(document), dpi(dpi) {}

    bool at_end() const { return next.paragraph == document.paragraphs.size(); }
    void set_page(rect area, canvas* on); // the lines that fit, and at least one. Without a canvas they are skipped

  private:
    struct place {
        std::size_t paragraph = 0, run = 0, offset = 0;
        int nth_in_list = 1;
    };
    struct piece { // of one run: a word, a blank or a tab
        std::u32string_view text;
        const text_look* look;
        int left, width;
    };
    struct line {
        std::vector<piece> pieces = {};
        std::u32string marker = {};
        int left = 0, right = 0; // where its marker stands, and how far it has come
        int ascent = 0, descent = 0;
        bool is_first = false, is_full = false;
    };

    const rich_document& document;
    const int dpi;
    place next;
    std::map<text_look, font> fonts;

    int pixels(int length) const { return twips::to_pixels(length, dpi); }
    const font& font_of(const text_look& look);
    int rise_of(const text_look& look);
    int tab_after(int x, const paragraph_look& look) const;
    piece piece_at(const place& at, int left);
    void cut_to_fit(piece& word, int room);
    line break_line(place& at, int width);
    void measure_height(line& set, const rich_paragraph& of);
    void align(line& set, paragraph_alignment across, int width) const;
    void draw(canvas& on, const piece& one, point baseline);
    void draw(canvas& on, const line& set, point baseline);
};

void rtf_render_rect(canvas& on, const rich_document& document, rect area); // on the screen, as much as fits

} // namespace zalvor
