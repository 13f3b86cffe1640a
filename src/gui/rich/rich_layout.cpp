/*
 * Breaks a document into lines and sets them in one area after the other. For each line set_page
 * calls break_line, measure_height and align, and draws it if there is a canvas and it still fits.
 * The member `next` is where the following line starts; it moves on only when a line has been
 * accepted, so a line that does not fit opens the next area. Pieces are views into the document,
 * which must outlive the typesetter and stay unchanged.
 */
#include "gui/rich/rich_layout.h"

#include "platform/windows/screen.h"

namespace zalvor {

namespace {

constexpr char32_t gap_characters[] = {U' ', U'\t', rich_run::line_break};
constexpr std::u32string_view gaps(gap_characters, std::size(gap_characters));
// A longer word comes as several pieces. No gap is noted between them, so the line still breaks in
// front of the whole word.
constexpr std::size_t longest_piece = 64;
constexpr int script_percent = 66, whole = 100;

bool is_gap(std::u32string_view text) { return gaps.find(text.front()) != gaps.npos; }

} // namespace

const font& typesetter::font_of(const text_look& look) {
    // Fonts are made once for each look. References into a std::map stay valid when entries are
    // added, so callers may hold on to the result.
    font& made = fonts[look];
    if (made) return made;
    // A look without a size takes the usual screen font, scaled to this device: an em of 16 at 96
    // dpi becomes 100 at 600 dpi.
    const int size = look.size > 0 ? pixels(look.size) : os_usual_font()->metrics().em * dpi / os_screen_dpi();
    return made = os_make_font(
               {.face = look.face,
                .height = -std::max(1, look.level == script::normal ? size : size * script_percent / whole),
                .weight = look.bold ? font_plan::bold : font_plan::normal,
                .italic = look.italic,
                .underline = look.underline,
                .struck_out = look.struck_out});
}

// Pixels above the baseline, negative below it. The metrics are those of the font already made
// smaller for raised or lowered text.
int typesetter::rise_of(const text_look& look) {
    const font_metrics& sizes = font_of(look)->metrics();
    int rise = pixels(look.rise);
    if (look.level == script::raised) rise += sizes.em / 2;
    if (look.level == script::lowered) rise -= sizes.descent;
    return rise;
}

int typesetter::tab_after(int x, const paragraph_look& look) const {
    const int usual = std::max(1, pixels(twips::between_tabs));
    // Where the paragraph's other lines start counts as a tab stop too, so a tab can lead to a
    // hanging indent.
    int nearest = pixels(look.other_lines_at()) > x ? pixels(look.other_lines_at()) : INT32_MAX;
    for (const int stop : look.tab_stops)
        if (pixels(stop) > x) nearest = std::min(nearest, pixels(stop));
    // Past the last stop the regular ones apply. With 48 pixels between them, both 100 and 96 go
    // on to 144, so a tab has some width even when it starts on a stop.
    return nearest < INT32_MAX ? nearest : (x / usual + 1) * usual;
}

typesetter::piece typesetter::piece_at(const place& at, int left) {
    const rich_paragraph& paragraph = document.paragraphs[at.paragraph];
    const rich_run& run = paragraph.runs[at.run];
    std::u32string_view text = std::u32string_view(run.text).substr(at.offset, longest_piece);
    // A gap is a piece by itself, one character long, and a word ends before the next gap. The
    // offset must be inside the run, as front() needs a character.
    text = text.substr(0, is_gap(text) ? 1 : text.find_first_of(gaps));
    int width = 0;
    if (text.front() == U'\t')
        width = tab_after(left, paragraph.look) - left;
    else if (text.front() != rich_run::line_break)
        width = font_of(run.look)->width(text);
    return {text, &run.look, left, width};
}

void typesetter::cut_to_fit(piece& word, int room) {
    // One character always remains, however narrow the room, or the text would never advance.
    while (word.width > room && word.text.size() > 1) {
        word.text.remove_suffix(1);
        word.width = font_of(*word.look)->width(word.text);
    }
}

// A line ends behind a gap. A word is cut only if it is too long for a line of its own.
typesetter::line typesetter::break_line(place& at, int width) {
    const rich_paragraph& paragraph = document.paragraphs[at.paragraph];
    line set{.is_first = at.run == 0 && at.offset == 0};
    set.left = pixels(std::max(0, paragraph.look.first_indent));
    set.right = pixels(set.is_first ? paragraph.look.first_line_at() : paragraph.look.other_lines_at());
    if (set.is_first && paragraph.look.marked != numbering::none) {
        set.marker = list_marker(paragraph.look.marked, at.nth_in_list);
        // The text starts behind the marker and a blank, if the indent alone leaves too little
        // room for a wide one such as "viii.".
        set.right = std::max(set.right, set.left + font_of(paragraph.first_look())->width(set.marker + U' '));
    }
    std::optional<std::pair<place, std::size_t>> last_gap;
    while (at.run < paragraph.runs.size() && !set.is_full) {
        piece one = piece_at(at, set.right);
        // A blank never fills a line: at the right edge it is taken in, and line 'right' is held
        // at the width.
        set.is_full = one.text != U" " && one.left + one.width > width;
        if (set.is_full && last_gap) {
            // Goes back behind the last gap and drops the pieces set since then. If "foo" is plain
            // and a bold "bar" right after it does not fit, both move to the next line.
            at = last_gap->first;
            set.pieces.resize(last_gap->second);
            break;
        }
        if (set.is_full) cut_to_fit(one, width - one.left);
        // Not even one character fits behind what is already set, so it is left for the next line.
        // On an empty line it is set all the same, so that `at` moves on.
        if (one.left + one.width > width && set.is_full && !set.pieces.empty()) break;
        set.pieces.push_back(one);
        set.right = std::min(one.left + one.width, width);
        if ((at.offset += one.text.size()) == paragraph.runs[at.run].text.size()) ++at.run, at.offset = 0;
        if (is_gap(one.text)) last_gap = {at, set.pieces.size()};
        if (one.text.front() == rich_run::line_break) break;
    }
    while (!set.pieces.empty() && is_gap(set.pieces.back().text)) set.pieces.pop_back();
    // Gaps at the end are gone by now, and the line ends with its last word. Otherwise text set to
    // the right or centred would be shifted too little.
    if (!set.pieces.empty()) set.right = set.pieces.back().left + set.pieces.back().width;
    return set;
}

void typesetter::measure_height(line& set, const rich_paragraph& of) {
    const auto hold = [&](const text_look& look) {
        const font_metrics& sizes = font_of(look)->metrics();
        // Raised text needs more room above the baseline and less below, and lowered text the
        // reverse.
        set.ascent = std::max(set.ascent, sizes.ascent + rise_of(look));
        set.descent = std::max(set.descent, sizes.descent + sizes.line_gap - rise_of(look));
    };
    if (set.pieces.empty()) hold(of.first_look());
    for (const piece& one : set.pieces) hold(*one.look);
}

void typesetter::align(line& set, paragraph_alignment across, int width) const {
    using enum paragraph_alignment;
    int spare = std::max(0, width - set.right), shift = 0;
    if (across == right) shift = spare;
    if (across == centre) shift = spare / 2;
    set.left += shift;
    // A line that ended with its paragraph or at a line break is not full and is not stretched.
    auto blanks = across == justified && set.is_full ? std::ranges::count(set.pieces, U" ", &piece::text) : 0;
    for (piece& one : set.pieces) {
        one.left += shift;
        if (blanks == 0 || one.text != U" ") continue;
        // Dividing what is left by the blanks that are left loses no pixel: 10 over three blanks
        // gives 3, 3 and 4.
        const int more = spare / int(blanks--);
        one.width += more;
        shift += more;
        spare -= more;
    }
}

void typesetter::draw(canvas& on, const piece& one, point baseline) {
    const text_look& look = *one.look;
    const font_metrics& sizes = font_of(look)->metrics();
    const point corner = baseline + point{one.left, -sizes.ascent - rise_of(look)};
    if (look.ground) on.fill(rect::at(corner, {one.width, sizes.height}), colour::hex(*look.ground));
    const text_style style{font_of(look), look.ink ? colour::hex(*look.ink) : colours::black};
    if (!is_gap(one.text)) return on.text(corner, one.text, style);
    if (!look.underline && !look.struck_out) return;
    const int blank = std::max(1, style.face->width(U" ")); // a gap may be wider than one
    // Lines under or through a gap come from drawing blanks side by side. The last is moved back
    // to end with the gap: for a width of 10 and blanks of 4 they stand at 0, 4 and 6.
    for (int x = 0; x < one.width; x += blank) on.text(corner + point{std::min(x, one.width - blank), 0}, U" ", style);
}

void typesetter::draw(canvas& on, const line& set, point baseline) {
    if (!set.marker.empty()) {
        // The marker takes its look from the paragraph at `next`, so a line must be drawn before
        // `next` moves on.
        text_look unlined = document.paragraphs[next.paragraph].first_look();
        unlined.underline = unlined.struck_out = false;
        draw(on, piece{set.marker, &unlined, set.left, 0}, baseline);
    }
    for (const piece& one : set.pieces) draw(on, one, baseline);
}

void typesetter::set_page(rect area, canvas* on) {
    bool is_blank = true;
    for (int y = area.top; !at_end(); is_blank = false) {
        const rich_paragraph& paragraph = document.paragraphs[next.paragraph];
        const paragraph_look& look = paragraph.look;
        const int width = area.width() - pixels(std::max(0, look.right_indent));
        place after = next;
        line set = break_line(after, width);
        measure_height(set, paragraph);
        align(set, look.across, width);
        y += set.ascent + (set.is_first && !is_blank ? pixels(look.space_before) : 0);
        // The first line of an area is accepted whatever its height and even if it asks for a new
        // page; otherwise set_page would return without progress each time.
        if (!is_blank && (y + set.descent > area.bottom || (set.is_first && look.on_a_new_page))) return;
        if (on) draw(*on, set, {area.left, y});
        y += set.descent;
        next = after;
        if (next.run < paragraph.runs.size()) continue;
        y += pixels(look.space_after);
        // The number in the list starts again at 1, unless the following paragraph has the same
        // kind of marker.
        next = {next.paragraph + 1};
        if (!at_end() && document.paragraphs[next.paragraph].look.marked == look.marked)
            next.nth_in_list = after.nth_in_list + 1;
    }
}

void rtf_render_rect(canvas& on, const rich_document& document, rect area) {
    on.save();
    // The first line is drawn even if it is too high for the area, so the clip has to hold it in.
    on.clip(area);
    typesetter(document, os_screen_dpi()).set_page(area, &on);
    on.restore();
}

} // namespace zalvor
