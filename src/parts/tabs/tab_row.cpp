/*
 * Lays out, paints and scrolls tabs or buttons around a pane. `arrange` measures the tabs, breaks
 * them into rows, stretches and stacks these, then settles which tab is shown first; painting and
 * hit testing work out places from those results at each call. Positions are reckoned as if the
 * row lay at the top, and `along_side` turns them to the real side. `tab_at` and `tab_for_key`
 * only name a tab: a choice takes effect when the owner calls `arrange` with it.
 */
#include "parts/tabs/tab_row.h"

#include "parts/mnemonics.h"
#include "parts/scaling.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"

#include <utility>

namespace zalvor {

namespace {

using enum system_colour;

constexpr int rise = 2; // the chosen tab stands out by so much
constexpr int page_margin = 2, arrow_count = 2;

int padding_along() { return win_dpi_scale_always(10); }
int padding_across() { return win_dpi_scale_always(4); }
int picture_gap() { return win_dpi_scale_always(4); }
int shortest_tab() { return win_dpi_scale_always(42); }
int button_gap() { return win_dpi_scale_always(3); } // between buttons, and between them and the page
int arrow_length() { return win_dpi_scale_always(18); }

// Measured along the row. A picture is not turned with the text, so in an upright row its height
// counts.
int picture_length(const image& picture, box_side side) {
    if (!picture) return 0;
    return side_is_upright(side) ? picture->size().height : picture->size().width;
}

// At the left a text reads upwards, at the right downwards.
void draw_turned_text(canvas& on, rect area, box_side side, const std::u32string& caption, text_style style) {
    constexpr int upwards = 900, downwards = 2700;
    // Centres the line across the tab. Text that runs upwards begins at the bottom with its top
    // edge to the left, text that runs downwards at the top with that edge to the right; hence the
    // two corners.
    const int spare = (area.width() - style.face->metrics().height) / 2;
    font_plan turned = style.face->plan();
    turned.rotation = side == box_side::left ? upwards : downwards;
    style.face = os_make_font(turned);
    on.text(side == box_side::left ? point{area.left + spare, area.bottom} : point{area.right - spare, area.top},
            swin_without_mnemonic(caption), style);
}

} // namespace

// Where they lie.

void tab_row::arrange(const tab_row_plan& plan, std::vector<tab_face> faces, int now_chosen) {
    const tab_row_plan before = std::exchange(plan_, plan);
    // Arranging again with the same choice and bounds, as for a new caption, must not undo the
    // user's scrolling.
    const bool choice_may_be_hidden = std::exchange(chosen, now_chosen) != now_chosen || before.bounds != plan.bounds;
    measure(std::move(faces), before.face == plan.face);
    const int rows = break_into_rows();
    if (rows > 1 && plan.fills_rows && !plan.tab_size) fill_rows();
    stack_rows(rows);
    // With fewer or shorter tabs the old value may lie too far on, and `place_of` reads
    // tabs[first_shown] without a check.
    first_shown = std::min(first_shown, last_first_shown());
    if (choice_may_be_hidden && scrolls()) scroll_into_view(index_of(chosen));
}

void tab_row::measure(std::vector<tab_face> faces, bool same_font) {
    // Old tabs stay at their indices, so their text widths serve again unless the font or the
    // caption at that index has changed. A tab just added starts with an empty caption and width
    // 0.
    tabs.resize(faces.size());
    thickness = plan_.face->metrics().height;
    for (std::size_t i = 0; i < tabs.size(); ++i) {
        if (!same_font || tabs[i].caption != faces[i].caption)
            tabs[i].text_width = plan_.face->width(swin_without_mnemonic(faces[i].caption));
        if (const image& picture = faces[i].picture)
            thickness =
                std::max(thickness, side_is_upright(plan_.side) ? picture->size().width : picture->size().height);
        // Replaces only the face and keeps `text_width`. It comes last, as it empties the
        // `faces[i]` that is read above.
        static_cast<tab_face&>(tabs[i]) = std::move(faces[i]);
    }
    thickness = plan_.tab_size ? plan_.tab_size->height : thickness + 2 * padding_across();
}

int tab_row::break_into_rows() {
    const int gap = plan_.has_buttons() ? button_gap() : 0;
    int row = 0, next = 0;
    for (tab& one : tabs) {
        const int label = one.text_width + (one.picture ? picture_length(one.picture, plan_.side) + picture_gap() : 0);
        const int wanted =
            plan_.tab_size ? plan_.tab_size->width : std::max(shortest_tab(), label + 2 * padding_along());
        // `next > 0` keeps a tab longer than the whole row from leaving an empty row before it.
        // With length 100 and tabs of 42, two end at 84; the third would end at 126 and so starts
        // row 1.
        if (plan_.several_rows && next > 0 && next + wanted > length()) ++row, next = 0;
        one.row = row, one.start = next, one.end = next + wanted;
        next = one.end + gap;
    }
    return row + 1;
}

void tab_row::fill_rows() {
    for (auto first = tabs.begin(); first != tabs.end();) {
        const auto after = std::find_if(first, tabs.end(), [&](const tab& one) { return one.row != first->row; });
        const int count = int(after - first), spare = std::max(0, length() - after[-1].end);
        for (int i = 0; first != after; ++first, ++i) {
            // Running fractions lose no pixel to rounding and keep the gaps as they were. With 10
            // to spare among 3 tabs, the starts move by 0, 3 and 6, the ends by 3, 6 and 10.
            first->start += spare * i / count;
            first->end += spare * (i + 1) / count;
        }
    }
}

// The row of the chosen tab touches the pane. Buttons stay where they are.
void tab_row::stack_rows(int rows) {
    const int index = plan_.has_buttons() ? -1 : index_of(chosen);
    const int front = index < 0 ? rows - 1 : tabs[index].row;
    near_rows = plan_.opposite ? front + 1 : rows;
    far_rows = rows - near_rows;
    for (tab& one : tabs) {
        const bool is_far = one.row >= near_rows;
        one.side = is_far ? side_opposite(plan_.side) : plan_.side;
        // The highest near level touches the pane. With 3 rows and row 0 in front, rows 0, 1 and 2
        // get levels 2, 0 and 1. With `opposite`, row 0 stays near alone, and rows 1 and 2 get far
        // levels 1 and 0.
        one.level = is_far ? rows - 1 - one.row : (one.row + near_rows - 1 - front) % near_rows;
    }
}

int tab_row::index_of(int id) const {
    const auto found = std::ranges::find(tabs, id, &tab::id);
    return found == tabs.end() ? -1 : int(found - tabs.begin());
}

int tab_row::length() const { return side_is_upright(plan_.side) ? plan_.bounds.height() : plan_.bounds.width(); }
int tab_row::room() const { return length() - (scrolls() ? arrow_count * arrow_length() : 0); }
// Compares with length() and not with room(), since room() calls this to learn whether the arrows
// take their share.
bool tab_row::scrolls() const { return !plan_.several_rows && tabs.size() > 1 && tabs.back().end > length(); }

int tab_row::last_first_shown() const {
    // Goes back from the last tab while the rest still fits. With room 100 and four tabs of 50 it
    // stops at index 2, as from index 1 the rest would take 150.
    int first = scrolls() ? int(tabs.size()) - 1 : 0;
    while (first > 0 && tabs.back().end - tabs[first - 1].start <= room()) --first;
    return first;
}

void tab_row::scroll_into_view(int index) {
    if (index < 0) return;
    // Goes back if the tab lies before the first shown, else on until its end fits. A tab longer
    // than the room shows its beginning.
    first_shown = std::min(first_shown, index);
    while (first_shown < index && tabs[index].end - tabs[first_shown].start > room()) ++first_shown;
}

// `flat` is given as if that side were the top.
rect tab_row::along_side(box_side side, rect flat) const {
    const rect whole = plan_.bounds;
    const int depth = side_is_upright(side) ? whole.width() : whole.height();
    // Mirrors the depth: of 100, a strip from 0 to 20 becomes 80 to 100. The corner is added last,
    // because `flat` counts from the corner of the bounds.
    if (side == box_side::bottom || side == box_side::right)
        flat = {flat.left, depth - flat.bottom, flat.right, depth - flat.top};
    return (side_is_upright(side) ? flat.transposed() : flat).moved(whole.corner());
}

rect tab_row::place_of(const tab& one) const {
    // Tabs leave `rise` free at the outer edge, where the chosen one grows when painted. Scrolling
    // can put a place outside the bounds.
    const int top = plan_.has_buttons() ? one.level * (thickness + button_gap()) : rise + one.level * thickness;
    const int scrolled = tabs[first_shown].start;
    return along_side(one.side, {one.start - scrolled, top, one.end - scrolled, top + thickness});
}

rect tab_row::place_of(int id) const {
    const int index = index_of(id);
    return index < 0 ? rect{} : place_of(tabs[index]);
}

rect tab_row::pane() const {
    // Has to agree with `place_of`: two rows of tabs with thickness 20 take 2 + 40 = 42.
    const auto depth = [&](int rows) {
        return plan_.has_buttons() || rows == 0 ? rows * (thickness + button_gap()) : rise + rows * thickness;
    };
    return plan_.bounds.shrunk(side_margin(plan_.side, depth(near_rows)) +
                               side_margin(side_opposite(plan_.side), depth(far_rows)));
}

rect tab_row::page_area() const { return pane().shrunk(plan_.has_buttons() ? 0 : page_margin); }

std::vector<arrow_buttons::arrow> tab_row::arrows() const {
    if (!scrolls()) return {};
    const rect back = rect::at({room(), 0}, {arrow_length(), thickness}), on = back.moved({arrow_length(), 0});
    const bool upright = side_is_upright(plan_.side);
    return {{along_side(plan_.side, back), upright ? look_part::arrow_up : look_part::arrow_left},
            {along_side(plan_.side, on), upright ? look_part::arrow_down : look_part::arrow_right}};
}

int tab_row::tab_at(point at) const {
    const point inside = at - plan_.bounds.corner();
    // A scrolled tab may reach under the arrows, but there it is not hit, so pressing an arrow
    // names no tab.
    if (!plan_.bounds.contains(at) || (side_is_upright(plan_.side) ? inside.y : inside.x) >= room()) return 0;
    const auto found = std::ranges::find_if(tabs, [&](const tab& one) { return place_of(one).contains(at); });
    return found == tabs.end() ? 0 : found->id;
}

int tab_row::tab_for_key(key code) const {
    const int count = int(tabs.size());
    // This is -1 if nothing is chosen: a step on then leads to the first tab, a step back to none.
    // The keys don't wrap round at the ends.
    int wanted = index_of(chosen);
    switch (code) {
    case key::left:
    case key::up: --wanted; break;
    case key::right:
    case key::down: ++wanted; break;
    case key::home: wanted = 0; break;
    case key::end: wanted = count - 1; break;
    default: return 0;
    }
    return wanted >= 0 && wanted < count ? tabs[wanted].id : 0;
}

// How they look.

void tab_row::paint_ground(canvas& on, const tab& one) const {
    const bool is_chosen = one.id == chosen, is_hot = one.id == hot;
    const box_side towards_pane = side_opposite(one.side),
                   ending = side_is_upright(one.side) ? box_side::bottom : box_side::right;
    const rect place = place_of(one);
    const colour line = os_system_colour(window_frame);
    if (plan_.has_buttons()) {
        const bool is_flat = plan_.look == tab_look::flat_buttons;
        on.draw_part(is_flat ? look_part::tool_button : look_part::push_button, place,
                     {.pressed = one.pressed, .hot = is_hot});
        // With a gap of 3 the line falls on its middle pixel: the place grows by 2, and the last
        // of these is filled.
        if (is_flat && plan_.separators)
            on.fill(side_strip(place.grown(side_margin(ending, button_gap() - 1)), ending, 1), line);
    } else if (plan_.look == tab_look::flat_tabs) {
        if (is_chosen) on.fill(side_strip(place, towards_pane, rise), os_system_colour(highlight));
    } else { // its last lines are the first of its neighbour and of the pane
        const rect box = place.grown(side_margin(towards_pane, 1) + side_margin(ending, 1) +
                                     side_margin(one.side, is_chosen * rise)) &
                         plan_.bounds;
        on.outline(box, line);
        // For the chosen tab the fill goes one pixel further and covers the line shared with the
        // pane, which must therefore be painted already.
        on.fill(box.shrunk(1).grown(side_margin(towards_pane, is_chosen)),
                os_system_colour(is_chosen || is_hot ? button_face : light));
        if (is_chosen) on.fill(side_strip(box, one.side, rise), os_system_colour(highlight));
    }
}

void tab_row::paint_label(canvas& on, const tab& one, colour ink) const {
    const rect place = place_of(one);
    const int whole = one.end - one.start, picture = picture_length(one.picture, one.side);
    const int before_text = one.picture && one.text_width > 0 ? picture + picture_gap() : picture;
    // A label that is too long starts at the gap and is clipped. With length 100, picture 16, gap
    // 4 and text 40, `centred` is 20: the picture starts at 20 and the text at 40. For `at_edge`
    // they start at 4 and 24, for `picture_at_edge` at 4 and 40.
    const int centred = std::max(picture_gap(), (whole - before_text - one.text_width) / 2);
    const tab_label label = plan_.tab_size ? plan_.label : tab_label::centred;
    const int picture_at = label == tab_label::centred ? centred : picture_gap();
    const int text_at = before_text + (label == tab_label::at_edge ? picture_gap() : centred);
    box_side beginning = side_is_upright(one.side) ? box_side::top : box_side::left;
    if (one.side == box_side::left) beginning = box_side::bottom; // its text runs upwards
    const auto from = [&](int start) { return place.shrunk(side_margin(beginning, start)); };

    on.save();
    on.clip(place.shrunk(1));
    if (one.picture)
        on.picture(side_strip(from(picture_at), beginning, picture).centre() - rect::of(one.picture->size()).centre(),
                   one.picture);
    if (side_is_upright(one.side))
        draw_turned_text(on, from(text_at), one.side, one.caption, {plan_.face, ink});
    else
        on.text(from(text_at), one.caption, {plan_.face, ink},
                {.down = alignment::centre, .one_line = true, .mnemonics = true});
    on.restore();
}

void tab_row::paint(canvas& on, window_id window) const {
    if (plan_.bounds.empty()) return;
    if (!plan_.has_buttons()) on.rectangle(pane(), {os_system_colour(window_frame)}, {os_system_colour(button_face)});
    const auto paint_tab = [&](const tab& one) {
        if ((place_of(one) & plan_.bounds).empty()) return;
        paint_ground(on, one);
        paint_label(on, one, os_system_colour(one.id == hot && plan_.hot_track ? link : button_text));
    };
    on.save();
    on.clip(plan_.bounds.shrunk(
        side_margin(side_is_upright(plan_.side) ? box_side::bottom : box_side::right, length() - room())));
    for (const tab& one : tabs)
        if (one.id != chosen) paint_tab(one);
    // Painted last, since it grows over its neighbours and the edge of the pane.
    if (const int index = index_of(chosen); index >= 0) paint_tab(tabs[index]);
    if (os_focus() == window)
        on.draw_part(look_part::focus_frame, place_of(chosen).shrunk(page_margin), {.focused = true});
    on.restore();
    for (int which = 0; const arrow_buttons::arrow& arrow : arrows()) {
        const bool at_its_end = first_shown == (which == 0 ? 0 : last_first_shown());
        arrow_buttons::draw(on, arrow, {.disabled = at_its_end, .pressed = scrollers.is_down(which++)});
    }
}

// What the mouse does.

void tab_row::heat(window_id window, int now) {
    if (!plan_.hot_track) now = 0;
    if (std::exchange(hot, now) != now) os_invalidate(window);
}

void tab_row::scroll(window_id window, std::optional<int> arrow) {
    if (!arrow) return;
    first_shown = std::clamp(first_shown + (*arrow == 0 ? -1 : 1), 0, last_first_shown());
    os_invalidate(window);
}

// Only painting ends here. A press returns false even if it has scrolled the row, so that the
// window can still act on it.
bool tab_row::serve(message& m) {
    if (const auto* const wanted = m.as<msg::paint>()) {
        paint(wanted->on, m.to);
        return true;
    }
    if (m.is<msg::focus_gained>() || m.is<msg::focus_lost>()) os_invalidate(m.to);
    if (const auto* const move = m.as<msg::mouse_move>()) heat(m.to, tab_at(move->at));
    if (m.is<msg::mouse_left>()) heat(m.to, 0);
    if (m.is<msg::mouse_up>()) scrollers.release(m.to);
    if (const auto* const press = m.as<msg::mouse_down>(); press && press->which == button::left)
        scroll(m.to, scrollers.press(m.to, arrows(), press->at));
    if (const auto* const timer = m.as<msg::timer>(); timer && arrow_buttons::is_its_timer(*timer))
        scroll(m.to, scrollers.tick(m.to, arrows()));
    return false;
}

} // namespace zalvor
