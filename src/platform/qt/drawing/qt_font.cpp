/*
 * Finds a Qt font for a font_plan and measures text with it. choose() turns the plan into a QFont,
 * and the constructor reads back from that font what was really found, so plan() may differ from
 * what was asked. The flags and the rectangle at the end serve callers that let Qt lay out the
 * text.
 */
#include "platform/qt/drawing/qt_font.h"

#include <QFontDatabase>
#include <QFontInfo>
#include <QFontMetrics>
#include <QGuiApplication>
#include <algorithm>

namespace zalvor::qt {

namespace {

constexpr int tallest = 8000, heaviest = 1000;

// The size stays set on the face, and fit_lines() relies on that.
int height_at(QFont& face, int pixel_size) {
    face.setPixelSize(pixel_size);
    return QFontMetrics(face).height();
}

// The largest whose lines are not higher.
void fit_lines(QFont& face, int height) {
    // Heights are roughly proportional to sizes: if size 20 has lines of 27, the search for 20
    // starts at 400 / 27 = 14. The last loop measures the size it ends with, so the face is left
    // at that size, which is 1 if nothing fits.
    int size = std::max(1, height * height / std::max(1, height_at(face, height)));
    while (size < 2 * height && height_at(face, size + 1) <= height) ++size;
    while (height_at(face, size) > height && size > 1) --size;
}

QFont choose(const font_plan& asked) {
    QFont face = QGuiApplication::font();
    const int usual_size = QFontInfo(face).pixelSize();
    if (!asked.face.empty() || asked.fixed) {
        face.setFamilies({asked.face.empty() ? "monospace" : to_qt(asked.face)});
        face.setStyleHint(asked.fixed ? QFont::Monospace : QFont::SansSerif);
    }
    face.setWeight(QFont::Weight(asked.weight <= 0 ? font_plan::normal : std::min(asked.weight, heaviest)));
    face.setItalic(asked.italic);
    face.setUnderline(asked.underline);
    face.setStrikeOut(asked.struck_out);
    // Above zero this is the height of a line, below zero the size itself, so -16 means 16 pixels.
    // Zero keeps the size of the application's font.
    const int height = std::clamp(asked.height, -tallest, tallest);
    if (height > 0)
        fit_lines(face, height);
    else
        face.setPixelSize(height < 0 ? -height : usual_size);
    return face;
}

} // namespace

qt_typeface::qt_typeface(const font_plan& asked) : face(choose(asked)), realised(plan_of(face)) {
    const QFontMetrics measured(face);
    realised.rotation = asked.rotation;
    realised.height = std::max(realised.height, std::min(asked.height, tallest)); // not every height has a size
    // Missing pixels go above the letters: 20 asked, 19 found and a descent of 4 make a height of
    // 20 and an ascent of 16.
    sizes = {.height = realised.height,
             .ascent = realised.height - measured.descent(),
             .descent = measured.descent(),
             .em = face.pixelSize(),
             .line_gap = std::max(0, measured.leading()),
             .average_width = measured.horizontalAdvance(u'x'),
             .greatest_width = realised.fixed ? measured.horizontalAdvance(u'x') : measured.maxWidth()};
}

int qt_typeface::width(std::u32string_view line) const { return QFontMetrics(face).horizontalAdvance(to_qt(line)); }

extent qt_typeface::measure(std::u32string_view text, text_layout layout, int wrap_width) const {
    layout.wrap &= wrap_width > 0;
    const QSize size =
        QFontMetrics(face).boundingRect(QRect(0, 0, wrap_width, 0), text_flags(layout), to_qt(text)).size();
    return {size.width(), std::max(size.height(), sizes.height)};
}

bool qt_typeface::has(char32_t character) const { return glyphs().supportsCharacter(uint(character)); }

const QRawFont& qt_typeface::glyphs() const {
    if (!raw) raw = QRawFont::fromFont(face);
    return *raw;
}

const qt_typeface& typeface_of(const font& given) {
    if (given) return static_cast<const qt_typeface&>(*given);
    // It is never deleted, so references to it stay good to the end of the program. The first call
    // needs the application object, whose font choose() reads.
    static const auto& usual = *new qt_typeface({});
    return usual;
}

font_plan plan_of(const QFont& face) {
    const QFontInfo chosen(face);
    return {.face = from_qt(chosen.family()),
            .height = QFontMetrics(face).height(),
            .weight = face.weight(),
            .italic = face.italic(),
            .underline = face.underline(),
            .struck_out = face.strikeOut(),
            .fixed = chosen.fixedPitch()};
}

std::vector<font_plan> font_faces() {
    const int height = typeface_of(nullptr).metrics().height;
    std::vector<font_plan> faces;
    for (const QString& family : QFontDatabase::families())
        faces.push_back({.face = from_qt(family), .height = height, .fixed = QFontDatabase::isFixedPitch(family)});
    return faces;
}

int text_flags(text_layout layout) {
    Qt::Alignment down = Qt::AlignVCenter;
    if (layout.down == alignment::start) down = Qt::AlignTop;
    if (layout.down == alignment::end) down = Qt::AlignBottom;
    return int(to_qt(layout.across) | down) | Qt::TextExpandTabs | (layout.wrap ? Qt::TextWordWrap : 0) |
           (layout.one_line ? Qt::TextSingleLine : 0) | (layout.mnemonics ? Qt::TextShowMnemonic : 0);
}

// The top stays and the area grows downwards. Centred in 10 pixels, a line of 14 starts 2 above
// the top; in the taller area it starts accent_overhang below it. Plain ASCII, several lines and
// other alignments come back unchanged.
QRect area_with_dots(QRect area, const QFontMetrics& metrics, int flags, const QString& text) {
    const bool may_have_dots = std::ranges::any_of(text, [](QChar c) { return c > u'~'; });
    if (may_have_dots && flags & Qt::AlignVCenter && !text.contains(u'\n'))
        area.setHeight(std::max(area.height(), metrics.height() + 2 * accent_overhang));
    return area;
}

} // namespace zalvor::qt
