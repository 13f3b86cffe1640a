// Fonts by the height of their lines, which Qt does not know as a size.
#pragma once

#include "platform/qt/qt_values.h"

#include <QRawFont>

namespace zalvor::qt {

class qt_typeface final : public typeface {
  public:
    explicit qt_typeface(const font_plan& asked);

    const font_plan& plan() const override { return realised; }
    const font_metrics& metrics() const override { return sizes; }
    int width(std::u32string_view line) const override;
    extent measure(std::u32string_view text, text_layout layout, int wrap_width) const override;
    bool has(char32_t character) const override;

    const QFont face;
    const QRawFont& glyphs() const;

  private:
    font_plan realised;
    font_metrics sizes;
    mutable std::optional<QRawFont> raw;
};

const qt_typeface& typeface_of(const font& given); // the usual one for null
font_plan plan_of(const QFont& face);
std::vector<font_plan> font_faces();
int text_flags(text_layout layout);

// Where there is no room for both, the dots of Ü say more than the tail of a g. So a line may reach beyond its area.
QRect area_with_dots(QRect area, const QFontMetrics& metrics, int flags, const QString& text);

} // namespace zalvor::qt
