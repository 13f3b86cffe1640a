#include "ide/dialogs/dialog_layout.h"

#include "parts/scaling.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"

#include <numeric>
#include <utility>

namespace zalvor {

namespace {

using enum item_kind;

// In pixels of a screen with 96 dots to the inch.
constexpr int margin = 12, gap = 8, group_indent = 14, group_gap = 14, explained_gap = 2, narrowest_button = 84,
              separator_height = 2;
constexpr int usual_field = 24, usual_lines = 6, usual_list = 28; // characters, lines, characters

int scaled(int pixels) { return win_dpi_scale_always(pixels); }

bool holds_others(item_kind kind) { return kind == column || kind == row || kind == grid || kind == group; }
bool is_tall(item_kind kind) {
    return kind == text_area || kind == list || kind == folder_list || kind == list_view || kind == tree_view;
}
bool is_wide(item_kind kind) {
    return is_tall(kind) || kind == space || kind == separator || kind == field || kind == apl_field ||
           kind == drop_edit;
}

std::vector<laid_item*> shown_in(laid_item& item) {
    std::vector<laid_item*> shown;
    for (laid_item& one : item.inside)
        if (one.shows) shown.push_back(&one);
    return shown;
}

extent size_in_text(const laid_item& item, int characters, int lines) {
    const font_metrics& of = os_text_style(item.window).face->metrics();
    return {characters * of.average_width, lines * of.height};
}

// One with a width of its own wraps there, and keeps it whatever its text.
extent size_of_label(const laid_item& item) {
    const extent wanted = size_in_text(item, item.plan.wide, 1);
    const extent text =
        os_text_style(item.window)
            .face->measure(os_text(item.window), {.wrap = wanted.width != 0, .mnemonics = true}, wanted.width);
    return {std::max(text.width, wanted.width), std::max(text.height, wanted.height) + 2 * accent_overhang};
}

// A list that drops down is as wide as its longest text.
int width_of_choices(const laid_item& item, const list_control& choices) {
    constexpr int arrow_and_edges = 44;
    const font face = os_text_style(item.window).face;
    int longest = 0;
    for (int i = 0; i < choices.count(); ++i) longest = std::max(longest, face->width(choices.item(i)));
    return longest + scaled(arrow_and_edges);
}

bool is_drawn_field(item_kind kind) { return kind == hot_key || kind == colour_button; }

extent size_of_control(const laid_item& item) {
    const item_kind kind = item.plan.kind;
    if (kind == label) return size_of_label(item);
    if (kind == separator) return {0, scaled(separator_height)};
    const stock_control* const control = os_stock_control(item.window);
    extent size = control ? control->preferred_size() : item.made;
    if (kind == field || kind == apl_field) size.width = size_in_text(item, usual_field, 0).width;
    if (kind == number_field || item.plan.keeps_width) size.width = 0;
    if (kind == drop_list) size.width = width_of_choices(item, *os_control<list_control>(item.window));
    if (kind == button) size.width = std::max(size.width, scaled(narrowest_button));
    if (is_tall(kind) && kind != folder_list) size = size_in_text(item, usual_list, usual_lines);
    const extent wanted = size_in_text(item, item.plan.wide, item.plan.high);
    const int frame = control ? 2 * scaled(gap) : 0; // an edit's edges, or a combo's arrow
    if (is_drawn_field(kind)) size.height = size_in_text(item, 0, 1).height + scaled(gap);
    if (wanted.width != 0 && kind != button) size.width = std::max(size.width, wanted.width + frame);
    return {size.width, std::max(size.height, wanted.height)};
}

int gap_above(const laid_item& item) {
    if (item.plan.explains) return scaled(explained_gap);
    return scaled(item.plan.kind == group ? group_gap : gap);
}

// Rows whose items are aligned; whatever else stands among them goes right across.
std::vector<laid_item*> aligned_rows(laid_item& item) {
    std::vector<laid_item*> rows = shown_in(item);
    std::erase_if(rows, [](const laid_item* one) { return one->plan.kind != row; });
    return rows;
}

struct grid_columns {
    std::vector<int> widths;
    std::vector<bool> grow;
};
grid_columns columns_of(laid_item& item) {
    grid_columns columns;
    for (laid_item* line : aligned_rows(item)) {
        const std::vector<laid_item*> cells = shown_in(*line);
        columns.widths.resize(std::max(columns.widths.size(), cells.size()));
        columns.grow.resize(columns.widths.size());
        for (std::size_t i = 0; i < cells.size(); ++i) {
            columns.widths[i] = std::max(columns.widths[i], cells[i]->least.width);
            if (cells[i]->grows_across) columns.grow[i] = true;
        }
    }
    return columns;
}

int width_of(const grid_columns& columns) {
    const int gaps = std::max(0, int(columns.widths.size()) - 1) * scaled(gap);
    return std::accumulate(columns.widths.begin(), columns.widths.end(), gaps);
}

void measure_across(laid_item& item) {
    bool is_first = true;
    for (const laid_item* one : shown_in(item)) {
        item.least.width += one->least.width + (std::exchange(is_first, false) ? 0 : scaled(gap));
        item.least.height = std::max(item.least.height, one->least.height);
        item.grows_across |= one->grows_across;
        item.grows_down |= one->grows_down;
    }
}

void measure_down(laid_item& item) {
    bool is_first = true;
    for (const laid_item* one : shown_in(item)) {
        item.least.width = std::max(item.least.width, one->least.width);
        item.least.height += one->least.height + (std::exchange(is_first, false) ? 0 : gap_above(*one));
        item.grows_across |= one->grows_across;
        item.grows_down |= one->grows_down;
    }
    if (item.plan.kind == grid) item.least.width = std::max(item.least.width, width_of(columns_of(item)));
    if (item.plan.kind != group) return;
    const extent caption = size_of_label(item);
    item.least = {std::max(item.least.width + scaled(group_indent), caption.width),
                  item.least.height + caption.height + scaled(gap)};
}

// What is left over is shared evenly by those that grow.
class sharing {
  public:
    sharing(int left_over, int sharers) : left_over(std::max(0, left_over)), sharers(sharers) {}
    int next(bool grows) {
        if (!grows || sharers == 0) return 0;
        const int share = left_over / sharers--;
        left_over -= share;
        return share;
    }

  private:
    int left_over, sharers;
};

void place_row(laid_item& item, rect to, const grid_columns* aligned) {
    const std::vector<laid_item*> cells = shown_in(item);
    const grid_columns own = aligned ? grid_columns{} : [&] {
        grid_columns columns;
        for (const laid_item* one : cells)
            columns.widths.push_back(one->least.width), columns.grow.push_back(one->grows_across);
        return columns;
    }();
    const grid_columns& columns = aligned ? *aligned : own;
    sharing rest(to.width() - width_of(columns), int(std::ranges::count(columns.grow, true)));
    int left = to.left;
    for (std::size_t i = 0; i < cells.size(); ++i) {
        const int width = columns.widths[i] + rest.next(columns.grow[i]);
        const laid_item& one = *cells[i];
        const bool is_full_height = one.grows_down || (holds_others(one.plan.kind) && one.plan.kind != row);
        const int height = is_full_height ? to.height() : one.least.height;
        const int own_width = one.grows_across || holds_others(one.plan.kind) ? width : one.least.width;
        dlg_place(*cells[i], rect::at({left, to.top + (to.height() - height) / 2}, {own_width, height}));
        left += width + scaled(gap);
    }
}

void place_column(laid_item& item, rect to) {
    if (item.plan.kind == group) {
        const int caption = size_of_label(item).height;
        os_place_window(item.window, rect::at(to.corner(), {to.width(), caption}));
        to = to.shrunk({.left = scaled(group_indent), .top = caption + scaled(gap)});
    }
    const grid_columns columns = item.plan.kind == grid ? columns_of(item) : grid_columns{};
    const std::vector<laid_item*> lines = shown_in(item);
    int needed = 0;
    for (const laid_item* one : lines) needed += one->least.height + (one == lines.front() ? 0 : gap_above(*one));
    sharing rest(to.height() - needed, int(std::ranges::count(lines, true, &laid_item::grows_down)));
    int top = to.top;
    for (laid_item* one : lines) {
        if (one != lines.front()) top += gap_above(*one);
        const int height = one->least.height + rest.next(one->grows_down);
        const rect place = rect::at({to.left, top}, {to.width(), height});
        if (one->plan.kind == row && item.plan.kind == grid)
            place_row(*one, place, &columns);
        else
            dlg_place(*one, place);
        top += height;
    }
}

} // namespace

int dlg_margin() { return scaled(margin); }

void dlg_measure(laid_item& item) {
    for (laid_item& one : item.inside) dlg_measure(one);
    item.least = {};
    item.grows_across = item.plan.grows || is_wide(item.plan.kind);
    item.grows_down = item.plan.grows || is_tall(item.plan.kind);
    if (!holds_others(item.plan.kind)) {
        if (item.plan.kind != space) item.least = size_of_control(item);
    } else if (item.plan.kind == row) {
        measure_across(item);
    } else {
        measure_down(item);
    }
}

void dlg_place(laid_item& item, rect to) {
    if (item.plan.kind == row) return place_row(item, to, nullptr);
    if (holds_others(item.plan.kind)) return place_column(item, to);
    const bool keeps_width = item.plan.keeps_width || item.plan.kind == number_field || item.plan.kind == drop_list ||
                             item.plan.kind == colour_button || item.plan.kind == hot_key;
    os_place_window(item.window,
                    keeps_width ? rect::at(to.corner(), {std::min(to.width(), item.least.width), to.height()}) : to);
}

} // namespace zalvor
