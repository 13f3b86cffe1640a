/*
 * Keeps a list view in step with an object_list, and passes clicks, keys and drags on to the list
 * or to the parent window. A pane's state holds the list, and row numbers of the control are
 * indexes into its rows. A new list enters through objlist_show, also after a sort: what was
 * selected and in view is noted by full name, the rows are replaced, and the same objects are
 * found again. Names and pictures are set at once; the slower column texts follow with
 * other_items_in_view. Settings are read on creation and written when the window is destroyed.
 */
#include "ide/workspace_view/object_pane.h"

#include "parts/scaling.h"
#include "parts/views/kept_columns.h"
#include "parts/views/label_editing.h"
#include "parts/views/view_input.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/settings.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <numeric>
#include <unordered_set>

namespace zalvor {

namespace {

struct column_row {
    std::u32string_view title;
    // A width of 0 means that the column is hidden, as Message is until the user turns it on.
    int width; // at first
    alignment across = alignment::start;
};
// In the order of object_column.
constexpr column_row columns[] = {
    {U"Name", 120},        {U"Message", 0},       {U"Location", 120},
    {U"Type", 100},        {U"Description", 120}, {U"Size", 75, alignment::end},
    {U"Modified on", 150}, {U"Modified by", 100},
};
constexpr int column_count = int(std::size(columns)), usual_width = 120;

// The texts are what the settings hold, so a changed text would no longer match a layout that was
// kept before. objlist_keep_settings relies on finding a row here for the layout in use.
constexpr std::pair<list_layout, std::string_view> layout_names[] = {{list_layout::icons, "LargeIcons"},
                                                                     {list_layout::small_icons, "SmallIcons"},
                                                                     {list_layout::list, "ListView"},
                                                                     {list_layout::report, "ReportView"}};

struct pane_state {
    object_list list;
    // Runs parallel to list.rows and must be resized with it. False means that the texts behind
    // the name have still to be made.
    std::vector<bool> has_details; // for each row
    list_layout layout = list_layout::report;
    bool is_arranged = true;
    // Empty unless a single press on a label or picture could still become a drag.
    std::optional<msg::mouse_down> on_item; // the mouse is still down there
    point resting;                          // or rests here
    // Empty when nothing is awaited. The next change of rows uses it up, whether or not the object
    // has come.
    std::u16string awaited;                 // the full name of an object that is to be selected when it comes
    std::string kept_as;
};

pane_state& state_of(window_id pane) { return os_data<pane_state>(pane); }
list_view_control& control_of(window_id pane) { return *os_control<list_view_control>(pane); }

std::string mode_setting(const pane_state& pane) { return pane.kept_as + "\\ListMode"; }

void restore_settings(window_id pane) {
    pane_state& state = state_of(pane);
    const std::u16string mode = utf16_from_utf8(cfg_get_text(mode_setting(state).c_str()));
    // The comparison ignores case. A missing or unknown text matches no row and leaves the report
    // layout that pane_state starts with.
    for (const auto& [layout, name] : layout_names)
        if (rt_wcsicmp(mode, utf16_from_utf8(name)) == 0) state.layout = layout;
    std::vector<int> widths;
    for (const column_row& column : columns) widths.push_back(column.width);
    view_restore_columns(pane, state.kept_as, widths);
}

void objlist_keep_settings(window_id pane) {
    const pane_state& state = state_of(pane);
    view_keep_columns(pane, state.kept_as);
    const auto mode = std::ranges::find(layout_names, state.layout, [](const auto& row) { return row.first; });
    cfg_set_string(mode_setting(state), mode->second);
}

void mark_sorted_column(window_id pane) {
    const object_order order = state_of(pane).list.order;
    std::vector<view_column> titles;
    for (const column_row& column : columns) titles.push_back({std::u32string(column.title), column.across});
    // The column's number is its index in the titles, which is why the table above must follow
    // object_column. The titles are made anew, so the arrow of the column that was sorted before
    // goes away.
    titles[int(order.by)].sorted = order.descending ? view_column::arrow::down : view_column::arrow::up;
    control_of(pane).set_columns(titles);
}

// Options are built from the state as a whole, so a change of layout keeps the arrangement and the
// other way round. Callers change the state first.
void apply_layout(window_id pane) {
    list_view_options options;
    options.layout = state_of(pane).layout;
    options.full_row = options.columns_move = true;
    options.arranged = state_of(pane).is_arranged;
    control_of(pane).set_options(options);
}

// Texts that take time are made for the rows that the user sees.
void show_details(window_id pane) {
    pane_state& state = state_of(pane);
    // Other layouts have no columns to fill. The marks stay false, so the texts are made once the
    // pane turns to the report.
    if (state.layout != list_layout::report) return;
    std::vector<int> rows = control_of(pane).items_in_view();
    // Rows that have their texts are left out, so scrolling back costs no second lookup. If rows 3
    // to 6 are in view and 3 and 4 are done, texts are made for 5 and 6, and texts[0] belongs to
    // row 5.
    std::erase_if(rows, [&](int row) { return state.has_details[row]; });
    std::vector<std::vector<std::u32string>> texts = objlist_display_texts(state.list, rows);
    for (std::size_t i = 0; i < texts.size(); ++i) {
        state.has_details[rows[i]] = true;
        control_of(pane).set_item_details(rows[i], std::move(texts[i]));
    }
}

// Labels and pictures are built in the order of list.rows, which is what lets the control's item
// numbers serve as row numbers. Details are not touched here.
void show_rows(window_id pane) {
    pane_state& state = state_of(pane);
    std::vector<std::u32string> labels;
    std::vector<int> pictures;
    labels.reserve(state.list.rows.size());
    pictures.reserve(state.list.rows.size());
    for (const listed_object& row : state.list.rows) {
        labels.push_back(utf32_from_utf16(row.name));
        pictures.push_back(row.picture);
    }
    control_of(pane).set_items(std::move(labels));
    control_of(pane).set_item_pictures(std::move(pictures), {});
}

void click_title(window_id pane, int column) {
    const object_order now = state_of(pane).list.order;
    // A second click on the same title turns the order round, while another title takes over the
    // direction in use: from name descending, a click on Size gives size descending.
    const bool is_again = int(now.by) == column;
    objlist_sort(pane, {object_column(column), is_again ? !now.descending : now.descending});
}

// True: the move belongs to a drag, or may become one.
bool follow_drag(window_id pane, const msg::mouse_move& to) {
    std::optional<msg::mouse_down>& pressed = state_of(pane).on_item;
    if (!pressed || to.held == 0) return false;
    const point way = to.at - pressed->at;
    // The larger of the two distances counts, so with a limit of 4 a move by (3, 3) is still no
    // drag. It is swallowed all the same, since it may become one.
    if (std::max(std::abs(way.x), std::abs(way.y)) < os_metric(metric::drag_distance)) return true;
    // The press is cleared before the parent hears of it, so one press starts one drag, even if
    // more moves arrive while the parent is busy with it.
    const button held = std::exchange(pressed, {})->which;
    os_send(os_parent(pane), objlist_msg::drag_begins{pane, held});
    return true;
}

// Who has changed a function, while the mouse rests on it.
constexpr int tip_timer = 3;

// Each move without a button hides the tip and sets the timer again, so the tip comes when the
// mouse has stayed in one place for the whole delay.
void await_tip(window_id pane, point at) {
    constexpr double delay = 0.5;
    os_show_tip({}, {});
    state_of(pane).resting = at;
    os_set_timer(pane, tip_timer, delay);
}

void show_tip(window_id pane) {
    // The timer would go on ticking; killing it makes this a single shot for each rest of the
    // mouse.
    os_kill_timer(pane, tip_timer);
    const point at = state_of(pane).resting;
    const int row = control_of(pane).hit(at).item;
    const std::u32string tip = row == no_item ? std::u32string() : objlist_tip(objlist_of(pane), row);
    if (!tip.empty()) os_show_tip(os_to_screen(pane, at), tip);
}

// Sees messages before the common handling in view_serve. Returning true ends a message here; a
// press on an item, a button that is released and the destruction are noted and then go on to
// view_serve.
reply objlist_procedure(message& m) {
    if (const auto* const to = m.as<msg::mouse_move>(); to && to->held == 0) await_tip(m.to, to->at);
    if (m.is<msg::mouse_left>() || m.is<msg::mouse_down>()) os_kill_timer(m.to, tip_timer), os_show_tip({}, {});
    if (const auto* const tick = m.as<msg::timer>(); tick && tick->id == tip_timer) {
        show_tip(m.to);
        return true;
    }
    if (const auto* const it = m.as<view_msg::item_pressed>()) {
        // A press beside the label and picture starts no drag, and neither does the second press
        // of a double click.
        const bool is_on_item = it->hit.part == view_part::label || it->hit.part == view_part::picture;
        state_of(m.to).on_item = is_on_item && !it->press.twice ? std::optional(it->press) : std::nullopt;
    }
    if (const auto* const to = m.as<msg::mouse_move>(); to && follow_drag(m.to, *to)) return true;
    if (m.is<msg::mouse_up>()) state_of(m.to).on_item.reset();
    if (m.is<msg::other_items_in_view>()) {
        show_details(m.to);
        return true;
    }
    if (const auto* const title = m.as<view_msg::title_clicked>()) {
        if (title->press.which == button::left) click_title(m.to, title->column);
        return true;
    }
    // Must happen while the control still exists, since the column widths are read from it.
    if (m.is<msg::destroying>()) objlist_keep_settings(m.to);
    // The parent gets keys first and may serve them; what it answers with zero goes on to the list
    // view.
    if (const auto* const press = m.as<msg::key_down>();
        press && os_send(os_parent(m.to), objlist_msg::key_pressed{m.to, *press}))
        return true;
    return view_serve(m, {.edits_labels = true, .tells_selection = true});
}

// What stays the same when rows come, go and move.
class kept_view {
  public:
    // Must be made before the list is replaced, because rows are turned into full names with the
    // old list. After that restore finds the names in the new one.
    explicit kept_view(window_id pane) : pane_(pane), current_row_(control_of(pane).current()) {
        for (const int row : control_of(pane).selected()) selected_.insert(objlist_of(pane).full_name(row));
        awaited_ = std::exchange(state_of(pane).awaited, {});
        const std::vector<int> in_view = control_of(pane).items_in_view();
        // Noted just when the view has been scrolled down. A view that begins at row 0 is left at
        // the top.
        if (!in_view.empty() && in_view.front() != 0) last_in_view_ = objlist_of(pane).full_name(in_view.back());
        if (current_row_ != no_item) current_ = objlist_of(pane).full_name(current_row_);
    }
    void restore() const {
        const int arrived = row_of(awaited_), last = row_of(last_in_view_);
        // An awaited object that has arrived takes the place of the old selection. If it is not
        // there, the former objects are selected again, as far as they still exist.
        control_of(pane_).select(arrived == no_item ? selected() : std::vector{arrived});
        if (const int next = arrived == no_item ? current() : arrived; next != no_item)
            control_of(pane_).set_current(next);
        if (last != no_item) control_of(pane_).reveal(last);
        // Comes after the other reveal, so that the new object is the one surely in view.
        if (arrived != no_item) control_of(pane_).reveal(arrived);
    }

  private:
    const window_id pane_;
    const int current_row_;
    std::unordered_set<std::u16string> selected_;
    std::u16string last_in_view_, awaited_, current_;

    int row_of(const std::u16string& name) const {
        if (name.empty()) return no_item;
        const object_list& list = objlist_of(pane_);
        for (int row = 0; row < int(list.rows.size()); ++row)
            if (name.ends_with(list.rows[row].name) && list.full_name(row) == name) return row;
        return no_item;
    }
    std::vector<int> selected() const {
        std::vector<int> rows;
        if (selected_.empty()) return rows;
        for (int row = 0; row < int(objlist_of(pane_).rows.size()); ++row)
            if (selected_.contains(objlist_of(pane_).full_name(row))) rows.push_back(row);
        return rows;
    }
    int current() const { // when its object has gone, the one that is there now
        const int row = row_of(current_), rows = int(objlist_of(pane_).rows.size());
        const bool shows_same_space =
            rows != 0 && expl_split_last_segment(current_).parent == objlist_of(pane_).places.front();
        // If row 4 of 5 was current and its object has gone, four rows remain and min(4, 3) makes
        // row 3 current; had it been row 2, the object that moved up to row 2 is taken. In another
        // namespace the old position means nothing, so no row becomes current.
        return row == no_item && shows_same_space ? std::min(current_row_, rows - 1) : row;
    }
};

template <class Test> void select_where(window_id pane, Test test) {
    std::vector<int> rows(objlist_of(pane).rows.size());
    std::iota(rows.begin(), rows.end(), 0);
    std::erase_if(rows, [&](int row) { return !test(row); });
    control_of(pane).select(rows);
    // The pane sends itself the message, so a selection made by code takes the same path through
    // objlist_procedure as other messages about it.
    os_send(pane, view_msg::selection_moved{pane});
}

} // namespace

window_id objlist_create(window_id parent, int id, std::string_view kept_as) {
    const window_id pane = os_create_window(
        {.kind = window_kind::list_view, .parent = parent, .id = id, .visible = true}, objlist_procedure);
    if (pane == window_id::none) return pane;
    // The name comes first since restore_settings builds its keys from it. The columns are set
    // before their widths are restored, and the layout is read before apply_layout uses it.
    state_of(pane).kept_as = kept_as;
    control_of(pane).set_pictures(expl_object_images(true), expl_object_images(false));
    mark_sorted_column(pane);
    restore_settings(pane);
    apply_layout(pane);
    return pane;
}

const object_list& objlist_of(window_id pane) { return state_of(pane).list; }

void objlist_show(window_id pane, object_list next) {
    pane_state& state = state_of(pane);
    // Reset even if the rows are equal: size, date or description may differ though the names do
    // not, and show_details then makes the texts in view anew.
    state.has_details.assign(next.rows.size(), false);
    if (next.rows == state.list.rows && next.places == state.list.places) {
        state.list = std::move(next);
        return show_details(pane); // values may have changed
    }
    view_abandon_editing(pane); // a name that is being typed would go to another object
    const kept_view kept(pane);
    state.list = std::move(next);
    show_rows(pane);
    kept.restore();
    // Posted, so the texts are made after this call has returned and the names show first.
    os_post(pane, msg::other_items_in_view{pane});
}

void objlist_await(window_id pane, std::u16string_view name) { state_of(pane).awaited = name; }

std::vector<int> objlist_selected(window_id pane) { return control_of(pane).selected(); }

std::vector<std::u16string> objlist_selected_names(window_id pane) {
    std::vector<std::u16string> names;
    for (const int row : control_of(pane).selected()) names.push_back(objlist_of(pane).full_name(row));
    return names;
}

void objlist_select_by_class(window_id pane, class_mask classes) {
    const object_list& list = objlist_of(pane);
    // Rows start as false and stay so if their objects have gone, so such rows are not selected.
    std::vector<bool> wanted(list.rows.size());
    expl_in_workspace(list.scope, [&] {
        objlist_for_each_item(
            list, [&](int row, symtab_entry* entry) { wanted[row] = classes & mask_of(entry->classified()); });
    });
    select_where(pane, [&](int row) { return wanted[row]; });
}

void objlist_invert_selection(window_id pane) {
    std::vector<bool> was(objlist_of(pane).rows.size());
    for (const int row : control_of(pane).selected()) was[row] = true;
    select_where(pane, [&](int row) { return !was[row]; });
}

void objlist_sort(window_id pane, object_order by) {
    // Sorting works on a copy, because objlist_show needs the old order to compare with and to
    // turn selected rows into names.
    object_list sorted = objlist_of(pane);
    sorted.order = by;
    sorted.sort();
    objlist_show(pane, std::move(sorted));
    mark_sorted_column(pane);
}

list_layout objlist_view(window_id pane) { return state_of(pane).layout; }

void objlist_set_view(window_id pane, list_layout to) {
    state_of(pane).layout = to;
    apply_layout(pane);
    // Rows that were passed over in another layout may need their texts when the report appears.
    os_post(pane, msg::other_items_in_view{pane});
}

bool objlist_is_arranged(window_id pane) { return state_of(pane).is_arranged; }

void objlist_arrange(window_id pane, bool on) {
    state_of(pane).is_arranged = on;
    apply_layout(pane);
}

void objlist_move_icon(window_id pane, point on_screen) {
    const std::vector<int> selected = objlist_selected(pane);
    const bool has_icons =
        state_of(pane).layout == list_layout::icons || state_of(pane).layout == list_layout::small_icons;
    if (selected.empty() || objlist_is_arranged(pane) || !has_icons) return;
    // The centre of a rectangle of the item's size, measured from its own corner. Subtracting it
    // puts the icon's middle at the given point: an item of 80 by 60 dropped at (200, 100) gets
    // its corner at (160, 70).
    const point middle = rect::of(control_of(pane).item_rect(selected.front()).size()).centre();
    control_of(pane).move_item(selected.front(), os_from_screen(pane, on_screen) - middle);
}

void objlist_fill_column_menu(window_id pane, menu_items& shown, int first_id) {
    shown.items.clear();
    if (pane == window_id::none || objlist_view(pane) != list_layout::report) {
        shown.items.push_back({.id = first_id, .text = U"(none)", .enabled = false});
        return;
    }
    for (int column = 0; column < column_count; ++column)
        shown.items.push_back({.id = first_id + column,
                               .text = std::u32string(columns[column].title),
                               .enabled = column != int(object_column::name),
                               .checked = control_of(pane).column_width(column) != 0});
}

void objlist_toggle_column(window_id pane, int column) {
    const bool shows = control_of(pane).column_width(column) != 0;
    // The width before hiding is not remembered. A column comes back at the usual width, so Size,
    // at first 75, returns with 120 before scaling.
    control_of(pane).set_column_width(column, shows ? 0 : win_dpi_scale_always(usual_width));
}

void objlist_show_column(window_id pane, object_column which, bool shown) {
    if (shown != (control_of(pane).column_width(int(which)) != 0)) objlist_toggle_column(pane, int(which));
}

} // namespace zalvor
