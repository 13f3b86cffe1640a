/*
 * Gives the application its look: a style on top of Fusion, a palette made of the system colours,
 * and a painter for single parts of controls. set_look() installs style and palette. From then on
 * Qt calls the style for widgets, and draw_look_part() calls it for many of the parts that are
 * drawn without a widget, with options that part_painter fills in. Menus, their actions and fields
 * carry wishes as properties, which the style reads as it draws. Light and dark colours have a
 * palette each, and palette_now() picks one at every call.
 */
#include "platform/qt/drawing/qt_look.h"

#include "platform/qt/drawing/message_icons.h"
#include "platform/qt/drawing/qt_font.h"

#include <QApplication>
#include <QDialog>
#include <QLineEdit>
#include <QMenu>
#include <QPainter>
#include <QProxyStyle>
#include <QScreen>
#include <QStyleOption>
#include <qdrawutil.h>

namespace zalvor::qt {

namespace {

bool is_dark(const QPalette& palette) {
    constexpr int half = 128;
    return palette.color(QPalette::Window).lightness() < half;
}

// Each override handles its own cases and leaves the rest to Fusion through QProxyStyle. Measuring
// and drawing belong together: a change to the room that sizeFromContents() gives an item needs a
// look at drawControl() and drawItemText(), which fill it.
class our_style final : public QProxyStyle {
  public:
    our_style() : QProxyStyle("Fusion") {}

    using QProxyStyle::polish;
    // A dialog has the shade of the window that it belongs to, also when that one changes while it is open.
    void polish(QWidget* widget) override {
        QProxyStyle::polish(widget);
        if (qobject_cast<QDialog*>(widget)) widget->setAttribute(Qt::WA_WindowPropagation);
    }

    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* data) const override {
        if (hint == SH_ComboBox_Popup || hint == SH_DialogButtonBox_ButtonsHaveIcons) return false;
        if (hint == SH_EtchDisabledText) return false; // it looks blurred
        if (hint == SH_DrawMenuBarSeparator) return true;
        // A menu that may not scroll is laid out by Qt in several columns when it is too high for
        // the screen.
        if (hint == SH_Menu_Scrollable) return !widget || !widget->property(columns_property).toBool();
        // Zero, which is also what an unset property gives, leaves the choice to Fusion.
        if (hint == SH_LineEdit_PasswordCharacter && widget)
            if (const int chosen = widget->property(password_property).toInt()) return chosen;
        return QProxyStyle::styleHint(hint, option, widget, data);
    }

    // Fusion's outlines are darker than the ground, and in dark colours nobody sees them.
    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override {
        QProxyStyle::drawPrimitive(element, option, painter, widget);
        constexpr qreal half = 0.5, radius = 2;
        const bool is_round = element == PE_IndicatorRadioButton, is_field = element == PE_FrameLineEdit;
        const bool is_menu = element == PE_PanelMenu;
        const bool has_outline = is_round || element == PE_IndicatorCheckBox || is_field || is_menu;
        if (!has_outline || !is_dark(option->palette) || (is_field && option->state & State_HasFocus)) return;
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setPen(option->palette.color(QPalette::Mid));
        painter->setBrush(Qt::NoBrush);
        // Half a pixel inwards, a line one pixel wide has its centre on the centres of pixels and
        // stays sharp in spite of the antialiasing. A width of 20 gives a path from 0.5 to 19.5,
        // which covers the first and the last pixel whole.
        const QRectF edge = QRectF(option->rect).adjusted(half, half, -half, -half);
        if (is_round)
            painter->drawEllipse(edge);
        else
            painter->drawRoundedRect(edge, is_menu ? 0 : radius, is_menu ? 0 : radius);
        painter->restore();
    }

    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override {
        if (metric == PM_MessageBoxIconSize) return message_icon_size();
        return metric == PM_ScrollBarExtent ? scroll_bar_width() : QProxyStyle::pixelMetric(metric, option, widget);
    }

    QRect subElementRect(SubElement element, const QStyleOption* option, const QWidget* widget) const override {
        const QRect usual = QProxyStyle::subElementRect(element, option, widget);
        const auto* const field = element == SE_LineEditContents ? qobject_cast<const QLineEdit*>(widget) : nullptr;
        if (!field) return usual;
        constexpr int beyond = 2; // pixels by which a field's line may be higher than its font
        // The spare pixels are taken off before asking whether the line fits, and put back
        // afterwards. A field 20 high is tested as 18: if 18 will do, it stays at 20, and if the
        // line needs 22, it becomes 24.
        const QRect rest = usual.adjusted(0, 0, 0, -beyond);
        return area_with_dots(rest, field->fontMetrics(), Qt::AlignVCenter, field->text()).adjusted(0, 0, 0, beyond);
    }

    QIcon standardIcon(StandardPixmap which, const QStyleOption* option, const QWidget* widget) const override {
        const QIcon own = message_icon(which);
        return own.isNull() ? QProxyStyle::standardIcon(which, option, widget) : own;
    }

    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                           const QWidget* widget) const override {
        const auto* const item = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
        // A filler's text is its mark and then a number, the height in pixels. drawControl()
        // leaves that space blank.
        if (type == CT_MenuItem && item && item->text.startsWith(filler_mark)) return {1, item->text.mid(1).toInt()};
        if (type == CT_MenuBarItem && item &&
            !item->icon.isNull()) // no higher than a text, or the bar has no room for it
            return QProxyStyle::sizeFromContents(type, option, {size.width(), item->fontMetrics.height()}, widget);
        const QSize usual = QProxyStyle::sizeFromContents(type, option, size, widget);
        return type == CT_ItemViewItem ? usual + QSize(0, 2 * accent_overhang) : usual; // a row shows nothing beyond it
    }

    void drawItemText(QPainter* painter, const QRect& area, int flags, const QPalette& palette, bool enabled,
                      const QString& text, QPalette::ColorRole role) const override {
        const QRect whole = area_with_dots(area, painter->fontMetrics(), flags, text);
        QProxyStyle::drawItemText(painter, whole, flags, palette, enabled, text, role);
    }

    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override {
        const auto* const item =
            element == CE_MenuItem ? qstyleoption_cast<const QStyleOptionMenuItem*>(option) : nullptr;
        if (item && item->text.startsWith(filler_mark)) return;
        if (item && item->menuItemType == QStyleOptionMenuItem::Separator && is_dark(item->palette)) {
            const QRect line(item->rect.left(), item->rect.center().y(), item->rect.width(), 1);
            return painter->fillRect(line, item->palette.mid());
        }
        // The option does not say which action it stands for, so the menu is asked what lies at
        // the item's centre. Without an answer Fusion draws the item as usual.
        const auto* const list = item ? qobject_cast<const QMenu*>(widget) : nullptr;
        const QAction* const action = list ? list->actionAt(item->rect.center()) : nullptr;
        if (!action) return QProxyStyle::drawControl(element, option, painter, widget);
        QStyleOptionMenuItem coloured = *item;
        if (const QVariant ground = action->property(ground_property); ground.isValid())
            painter->fillRect(item->rect, ground.value<QColor>());
        if (action->property(raised_property).toBool()) {
            // A ground of its own has just been painted, and the empty brush keeps the panel from
            // covering it. A selected item shows as a sunken panel; its state is then cleared, or
            // Fusion would lay the highlight over the panel.
            const QBrush face = action->property(ground_property).isValid() ? QBrush() : item->palette.button();
            qDrawShadePanel(painter, item->rect, QApplication::palette(), item->state & State_Selected, 1, &face);
            coloured.state &= ~State_Selected;
        }
        // Only an enabled item takes the ink, so a disabled one still looks disabled.
        if (const QVariant ink = action->property(ink_property); ink.isValid() && action->isEnabled())
            coloured.palette.setColor(QPalette::Text, ink.value<QColor>());
        QProxyStyle::drawControl(element, &coloured, painter, widget);
    }

  private:
    static int message_icon_size() { return on_this_screen(32); }
    static int scroll_bar_width() { return on_this_screen(14); } // as metric::scroll_bar_width
};

QPalette our_palette() {
    using enum system_colour;
    QPalette palette(qt_colour(button_face));
    // clang-format off
    constexpr std::pair<QPalette::ColorRole, system_colour> roles[] = {
        {QPalette::Window, button_face}, {QPalette::Button, button_face}, {QPalette::Base, window},
        {QPalette::WindowText, window_text}, {QPalette::Text, window_text}, {QPalette::ButtonText, button_text},
        {QPalette::Highlight, highlight}, {QPalette::HighlightedText, highlight_text}, {QPalette::Link, link},
        {QPalette::Light, button_highlight}, {QPalette::Midlight, light}, {QPalette::Mid, window_frame},
        {QPalette::Dark, button_shadow}, {QPalette::Shadow, dark_shadow}, {QPalette::PlaceholderText, grey_text},
        {QPalette::ToolTipBase, tip}, {QPalette::ToolTipText, tip_text}};
    // clang-format on
    for (const auto& [role, which] : roles) palette.setColor(role, qt_colour(which));
    // Setting a role without a group sets it for all groups, so the disabled colours must come
    // after the table, which would overwrite them.
    for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText})
        palette.setColor(QPalette::Disabled, role, qt_colour(grey_text));
    palette.setColor(QPalette::Disabled, QPalette::Base, qt_colour(button_face));
    palette.setColor(QPalette::Disabled, QPalette::Highlight, qt_colour(button_shadow));
    return palette;
}

// Good for one part: draw() may shrink the area and leaves pen and render hints changed, so
// whoever calls must save the painter and use a new object each time.
class part_painter {
  public:
    part_painter(QPainter& painter, QRect area, look_state state) : painter(painter), area(area), state(state) {}

    void draw(look_part which) {
        using enum look_part;
        switch (which) {
        case push_button: return button();
        case tool_button: return tool();
        case check_box: return primitive<QStyleOptionButton>(QStyle::PE_IndicatorCheckBox);
        case radio_button: return primitive<QStyleOptionButton>(QStyle::PE_IndicatorRadioButton);
        // The arrow comes last because it narrows the area to its own square.
        case combo_button: button(); return arrow(QStyle::PE_IndicatorArrowDown);
        case edit_frame: return primitive<QStyleOptionFrame>(QStyle::PE_FrameLineEdit);
        case group_frame: return rounded_frame();
        case header: return element<QStyleOptionHeader>(QStyle::CE_HeaderSection);
        case tab: return element<QStyleOptionTab>(QStyle::CE_TabBarTabShape);
        case tab_pane: return primitive<QStyleOptionTabWidgetFrame>(QStyle::PE_FrameTabWidget);
        case arrow_up: return arrow(QStyle::PE_IndicatorArrowUp);
        case arrow_down: return arrow(QStyle::PE_IndicatorArrowDown);
        case arrow_left: return arrow(QStyle::PE_IndicatorArrowLeft);
        case arrow_right: return arrow(QStyle::PE_IndicatorArrowRight);
        case close_mark:
        case minimise_mark:
        case maximise_mark:
        case restore_mark: return title_mark(which);
        case size_grip: return element<QStyleOptionSizeGrip>(QStyle::CE_SizeGrip);
        case gripper: return primitive<QStyleOption>(QStyle::PE_IndicatorToolBarHandle);
        case focus_frame: return primitive<QStyleOptionFocusRect>(QStyle::PE_FrameFocusRect);
        case selection: return painter.fillRect(area, palette.highlight());
        case line_frame: return qDrawPlainRect(&painter, area, qt_colour(system_colour::window_frame));
        case sunken_frame:
        case raised_frame: return qDrawWinPanel(&painter, area, palette, which == sunken_frame);
        case information_icon: return icon(QStyle::SP_MessageBoxInformation);
        case warning_icon: return icon(QStyle::SP_MessageBoxWarning);
        case error_icon: return icon(QStyle::SP_MessageBoxCritical);
        case question_icon: return icon(QStyle::SP_MessageBoxQuestion);
        case etched_frame: return qDrawShadeRect(&painter, area, palette, true);
        }
    }

  private:
    QPainter& painter;
    QRect area;
    look_state state;
    QStyle& style = *QApplication::style();
    QPalette palette = palette_now();

    template <class Option> Option option() const {
        Option made;
        made.rect = area;
        made.palette = palette;
        made.palette.setCurrentColorGroup(state.disabled ? QPalette::Disabled : QPalette::Active);
        // Fusion draws a focus frame only for a focus that came by the keyboard, hence the second
        // flag.
        made.state = QStyle::State_Active | QStyle::State_KeyboardFocusChange;
        // Styles look at different flags, a check box at State_On and a tab at State_Selected, so
        // a checked part has both.
        made.state |= state.checked ? QStyle::State_On | QStyle::State_Selected : QStyle::State(QStyle::State_Off);
        made.state |= state.pressed ? QStyle::State_Sunken : QStyle::State_Raised;
        made.state.setFlag(QStyle::State_Enabled, !state.disabled);
        made.state.setFlag(QStyle::State_MouseOver, state.hot);
        made.state.setFlag(QStyle::State_HasFocus, state.focused);
        made.state.setFlag(QStyle::State_Horizontal, area.height() > area.width()); // of the bar that a gripper is in
        if constexpr (std::is_same_v<Option, QStyleOptionSizeGrip>) made.corner = Qt::BottomRightCorner;
        return made;
    }
    template <class Option> void primitive(QStyle::PrimitiveElement what) {
        const Option chosen = option<Option>();
        style.drawPrimitive(what, &chosen, &painter);
    }
    template <class Option> void element(QStyle::ControlElement what) {
        const Option chosen = option<Option>();
        style.drawControl(what, &chosen, &painter);
    }

    void icon(QStyle::StandardPixmap which) { style.standardIcon(which).paint(&painter, area); }
    void button() {
        auto chosen = option<QStyleOptionButton>();
        chosen.features.setFlag(QStyleOptionButton::DefaultButton, state.is_default);
        style.drawPrimitive(QStyle::PE_PanelButtonCommand, &chosen, &painter);
    }
    void tool() {
        if (state.hot || state.pressed || state.checked) button();
    }
    void arrow(QStyle::PrimitiveElement what) {
        // At 96 dots per inch the side is at most 10: an area of 30 by 20 gives a square of 10,
        // moved in by 10 and 5.
        const int largest = on_this_screen(10);
        area = square(std::min({largest, area.width(), area.height()}));
        primitive<QStyleOption>(what);
    }
    QRect square(int side) const {
        return {area.x() + (area.width() - side) / 2, area.y() + (area.height() - side) / 2, side, side};
    }
    void rounded_frame() {
        constexpr qreal radius = 2, half = 0.5;
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(qt_colour(system_colour::window_frame));
        painter.drawRoundedRect(QRectF(area).adjusted(half, half, -half, -half), radius, radius);
    }

    // `checked`: on the caption of the active frame.
    void title_mark(look_part which) {
        // The mark takes half of the shorter side: in 20 by 20 it is 10 by 10 at (5, 5), with an
        // offset of 2. Qt's outline reaches one pixel beyond the rectangle it is given, so the
        // frames are made one smaller and end on the same pixels as the lines.
        const QRect box = square(std::min(area.width(), area.height()) / 2);
        const QRect within = box.adjusted(0, 0, -1, -1);
        const int offset = box.width() / 4;
        system_colour ink = state.checked ? system_colour::caption_text : system_colour::button_text;
        if (state.disabled) ink = system_colour::grey_text;
        painter.setPen(qt_colour(ink));
        if (which == look_part::close_mark) {
            painter.drawLine(box.topLeft(), box.bottomRight());
            painter.drawLine(box.bottomLeft(), box.topRight());
        } else if (which == look_part::minimise_mark) {
            painter.drawLine(box.bottomLeft(), box.bottomRight());
        } else if (which == look_part::maximise_mark) {
            painter.drawRect(within);
        } else {
            // Two frames, one behind the other. In the example above, the front one goes from (5,
            // 7) to (12, 14). Of the other only the top shows, from (7, 5) to (14, 5), and the
            // right side down to (14, 12).
            painter.drawRect(within.adjusted(0, offset, -offset, 0));
            painter.drawLine(box.topLeft() + QPoint(offset, 0), box.topRight());
            painter.drawLine(box.topRight(), box.bottomRight() - QPoint(0, offset));
        }
    }
};

} // namespace

const QPalette& palette_now() {
    constexpr int half = 128;
    static std::optional<QPalette> light, dark;
    // Each palette is made when its shade is first needed and then kept, so references to it stay
    // good. The lightness of the window colour, from 0 to 255, is asked at every call, so a change
    // between light and dark shows at the next one.
    std::optional<QPalette>& chosen = qt_colour(system_colour::window).lightness() < half ? dark : light;
    if (!chosen) chosen = our_palette();
    return *chosen;
}

// Sizes are given for 96 dots per inch: 10 stays 10 there and becomes 15 at 144. The application
// and a screen must exist.
int on_this_screen(int pixels) {
    constexpr double usual_dpi = 96;
    return qRound(pixels * QGuiApplication::primaryScreen()->logicalDotsPerInch() / usual_dpi);
}

void set_look() {
    // Qt takes ownership of the style. The palette follows it, since a new style may bring its own
    // colours.
    QApplication::setStyle(new our_style);
    QApplication::setPalette(palette_now());
}

void draw_look_part(QPainter& painter, look_part which, QRect area, look_state state) {
    part_painter(painter, area, state).draw(which);
}

void set_colours(QWidget& control, std::optional<colour> ink, std::optional<colour> ground) {
    // Roles that are not set come from the parent or the application, so a call without colours
    // takes earlier ones back. The disabled group is left out below, so a disabled control keeps
    // its usual ink.
    QPalette palette;
    if (ink)
        for (const auto group : {QPalette::Active, QPalette::Inactive})
            for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText})
                palette.setColor(group, role, to_qt(*ink));
    // What lies inside a check box keeps its colour; what lies round it shows its parent unless it is given one.
    const bool has_mark = control.inherits("QCheckBox") || control.inherits("QRadioButton");
    const bool shows_parent = has_mark || control.inherits("QSlider");
    if (ground && shows_parent) palette.setColor(QPalette::Window, to_qt(*ground));
    // Some controls paint their ground with Base and others with Button, so both are set.
    if (ground && !shows_parent)
        for (const auto role : {QPalette::Base, QPalette::Button}) palette.setColor(role, to_qt(*ground));
    // Fusion fills the finished part of the bar with this role.
    if (ink && control.inherits("QProgressBar")) palette.setColor(QPalette::Highlight, to_qt(*ink));
    control.setPalette(palette);
    control.setBackgroundRole(shows_parent ? QPalette::Window : control.backgroundRole());
    // A control that shows its parent paints no ground by itself, so Qt must fill it with the
    // Window role before the control is drawn. A call without a ground turns this off again.
    control.setAutoFillBackground(ground && shows_parent);
}

} // namespace zalvor::qt
