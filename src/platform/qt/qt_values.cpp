/*
 * Converts text, pictures and alignments between our form and Qt's. Text changes width on the way:
 * ours has one char32_t for a character, Qt's has one or two units of 16 bits, so offsets into it
 * are converted by walking the string from its start. Pictures going to Qt can share our memory,
 * those coming back are copied.
 */
#include "platform/qt/qt_values.h"

#include <algorithm>
#include <cstring>

namespace zalvor::qt {

namespace {

bool pair_starts_at(const QString& text, qsizetype i) {
    return text[i].isHighSurrogate() && i + 1 < text.size() && text[i + 1].isLowSurrogate();
}

} // namespace

// Qt's own conversions drop a byte order mark.
QString to_qt(std::u32string_view text) {
    // One place more for each character above U+FFFF: an a and U+1F600 need 2 + 1 = 3 units. The
    // string is not initialised, so the loop must fill exactly that many.
    const auto is_pair = [](char32_t c) { return QChar::requiresSurrogates(c) && c <= QChar::LastValidCodePoint; };
    QString converted(text.size() + std::ranges::count_if(text, is_pair), Qt::Uninitialized);
    QChar* to = converted.data();
    for (const char32_t c : text) {
        if (!is_pair(c)) {
            *to++ = c > QChar::LastValidCodePoint ? QChar(QChar::ReplacementCharacter) : QChar(char16_t(c));
            continue;
        }
        *to++ = QChar(QChar::highSurrogate(c));
        *to++ = QChar(QChar::lowSurrogate(c));
    }
    return converted;
}

std::u32string from_qt(const QString& text) {
    std::u32string converted(text.size(), U'\0');
    std::size_t length = 0;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const bool pair = pair_starts_at(text, i);
        converted[length++] = pair ? QChar::surrogateToUcs4(text[i], text[i + 1]) : text[i].unicode();
        i += pair;
    }
    converted.resize(length);
    return converted;
}

int units_before(const QString& text, int position) {
    int units = 0;
    for (; position > 0 && units < text.size(); --position) units += 1 + pair_starts_at(text, units);
    return units;
}

// An offset inside a pair counts the whole pair: with U+1F600 at the start, units 1 and 2 both
// give position 1.
int position_of(const QString& text, int units) {
    int position = 0;
    for (int i = 0; i < units && i < text.size(); ++position) i += 1 + pair_starts_at(text, i);
    return position;
}

// Copies nothing, so the pixels must live longer than the picture that is returned.
QImage view_of(const image& pixels) {
    if (!pixels) return {};
    const auto with_opacity = pixels->premultiplied ? QImage::Format_ARGB32_Premultiplied : QImage::Format_ARGB32;
    return {reinterpret_cast<uchar*>(&pixels->at({})), pixels->size().width, pixels->size().height,
            pixels->translucent ? with_opacity : QImage::Format_RGB32};
}

image from_qt(const QImage& picture) {
    const bool translucent = picture.hasAlphaChannel();
    const QImage plain = picture.convertToFormat(translucent ? QImage::Format_ARGB32 : QImage::Format_RGB32);
    if (plain.isNull()) return nullptr;
    const image pixels = std::make_shared<pixel_grid>(from_qt(plain.size()), colour{}, translucent);
    for (int y = 0; y < plain.height(); ++y)
        std::memcpy(static_cast<void*>(pixels->row(y).data()), plain.scanLine(y), pixels->row(y).size_bytes());
    return pixels;
}

Qt::Alignment to_qt(alignment across) {
    if (across == alignment::start) return Qt::AlignLeft;
    return across == alignment::end ? Qt::AlignRight : Qt::AlignHCenter;
}

} // namespace zalvor::qt
