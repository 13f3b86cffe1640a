/*
 * Holds the one set of fonts that all panes draw with, and the size of a character cell measured
 * from them. The set is made on first use from the settings, and replaced as a whole when a font
 * is chosen or zoomed. Observers are called after that, so they find the new fonts through
 * swin_fonts.
 */
#include "ide/panes/pane_fonts.h"

#include "parts/scaling.h"
#include "runtime/exits.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <vector>

namespace zalvor {

namespace {

constexpr int usual_line_height = 16;
constexpr std::u32string_view usual_face = U"DejaVu Sans Mono"; // has all of APL in one pitch

// Never destroyed, so the fonts can still be used while the program exits. New fonts are assigned
// in place, which keeps references from swin_fonts valid.
pane_fonts& fonts() {
    static pane_fonts& all = *new pane_fonts;
    return all;
}

std::vector<void (*)()>& observers() {
    static std::vector<void (*)()>& all = *new std::vector<void (*)()>;
    return all;
}

const std::string height_setting = "SessionFontHeight"; // as on a screen with 96 dots to the inch

// Read from the settings once and scaled to the screen; keep_height takes the scaling out again
// before it stores the height.
int& line_height() { // that was asked for last; fonts come in few heights
    static int height = win_dpi_scale_always(std::max(1, cfg_get_int(height_setting, usual_line_height)));
    return height;
}

void keep_height() { cfg_set_int(height_setting, win_dpi_unscale_always(line_height())); }

font usual_font() {
    // The file is added before the face is looked up, as the chosen face may come from it.
    if (const std::string file = cfg_get_text("LoadFontFrom"); !file.empty()) os_add_font_file(utf32_from_utf8(file));
    const std::u32string chosen = utf32_from_utf8(cfg_get_text("apl_font"));
    return os_make_font(
        {.face = chosen.empty() ? std::u32string(usual_face) : chosen, .height = line_height(), .fixed = true});
}

// As wide as the widest of the common characters, whatever the pitch.
extent measure_cell(const typeface& face) {
    constexpr char32_t first = 32, last_plain = 126, first_accented = 160, last = 255;
    int width = 1;
    for (char32_t c = first; c <= last; ++c)
        if ((c <= last_plain || c >= first_accented) && face.has(c))
            width = std::max(width, face.width(std::u32string_view(&c, 1)));
    constexpr int below_the_line = 1; // in some sizes an underscore lies there
    // A height of 15 without a line gap gives cells 16 high.
    return {width, face.metrics().height + face.metrics().line_gap + below_the_line};
}

font variant(font_plan plan, int weight, bool italic) {
    plan.weight = weight;
    plan.italic = italic;
    return os_make_font(plan);
}

// The styles differ from the base only in weight and slant, but the cell is measured from the base
// alone.
void make_from(const font& base) {
    const font_plan plan = base->plan();
    fonts() = {.regular = base,
               .italic = variant(plan, font_plan::normal, true),
               .bold = variant(plan, font_plan::bold, false),
               .bold_italic = variant(plan, font_plan::bold, true),
               .cell = measure_cell(*base)};
}

} // namespace

font pane_fonts::styled(std::uint32_t attributes) const {
    const bool is_italic = attributes & text_attribute::italic;
    if (attributes & text_attribute::bold) return is_italic ? bold_italic : bold;
    return is_italic ? italic : regular;
}

// If no font could be made, `regular` is empty and the next call tries again; callers must allow
// for that.
const pane_fonts& swin_fonts() {
    if (!fonts().regular)
        if (const font usual = usual_font()) make_from(usual);
    return fonts();
}

// An empty font means the usual one. If that can't be made either, the old fonts stay and no
// observer is called.
void swin_set_session_font(const font& chosen) {
    const font base = chosen ? chosen : usual_font();
    if (!base) return;
    make_from(base);
    for (void (*const changed)() : observers()) changed();
}

void swin_zoom_font(text_size wanted) {
    constexpr int least = 6, most = 200;
    // Registered here, so a height that was never zoomed is not written to the settings.
    rt_on_exit(keep_height);
    if (!swin_fonts().regular) return;
    font_plan plan = swin_fonts().regular->plan();
    const int change = wanted == text_size::larger ? 1 : -1;
    // Steps from the height last asked for, not from that of the font received. Otherwise a font
    // that comes in few heights could return the same one each time and zooming would stick. At
    // 200, larger stays at 200.
    line_height() = plan.height = wanted == text_size::usual ? win_dpi_scale_always(usual_line_height)
                                                             : std::clamp(line_height() + change, least, most);
    swin_set_session_font(os_make_font(plan));
}

// There is no way to unregister, so the function must stay callable. It isn't called for the fonts
// already in use.
void swin_observe_fonts(void (*changed)()) { observers().push_back(changed); }

} // namespace zalvor
