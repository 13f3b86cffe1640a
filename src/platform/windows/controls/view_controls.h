// The stock controls that show items with pictures: a tree, and a list in several layouts. Items count from 0, those
// of a tree from top to bottom as if all were expanded, and the caller sees to it that they exist. By themselves these
// controls select, tick and scroll. They tell nobody anything: whoever passes them the input asks `hit` what it meant,
// and expands, edits and drags.
#pragma once

#include "platform/windows/controls/controls.h"

#include <array>

namespace zalvor {

constexpr int no_item = -1, no_picture = -1;

// `beyond` is behind the label. Columns have a `title` and a `divider` at its end, groups a `heading`.
enum class view_part { nothing, indent, button, check_box, picture, label, beyond, title, divider, heading };

struct view_hit {
    view_part part = view_part::nothing;
    int item = no_item, column = 0, group = 0;
};

struct item_state {
    bool focused = false, selected = false, cut = false, highlighted = false, checked = false;
    bool bold = false, expanded = false, was_expanded = false; // only in a tree
};

struct view_options {
    bool check_boxes = false, full_row = false, always_show_selection = true;
};

class view_control : public stock_control {
  public:
    virtual int count() const = 0;
    virtual const std::u32string& label(int item) const = 0;
    virtual void set_label(int item, std::u32string_view text) = 0;

    virtual item_state state(int item) const = 0;
    virtual void set_state(int item, item_state to) = 0;
    virtual std::vector<int> selected() const = 0;
    virtual void select(const std::vector<int>& ascending) = 0; // where only one can be, the last

    virtual view_hit hit(point at) const = 0;
    virtual rect label_rect(int item) const = 0;
    virtual void reveal(int item) = 0;
};

struct tree_item {
    std::u32string text;
    int depth = 0, picture = 0, selected_picture = 0;
    bool may_open = false; // it has a button, though nothing lies below it yet
};

struct tree_options : view_options {
    bool lines = true, lines_at_root = true, buttons = true;
};

class tree_control : public view_control {
  public:
    static constexpr int deepest = 1000; // Qt goes through a tree by recursion

    virtual void set_options(const tree_options& options) = 0;
    virtual void set_pictures(const std::vector<image>& pictures) = 0;
    virtual void set_item_pictures(int item, int usual, int selected) = 0;
    virtual void set_may_open(int item, bool may) = 0;

    virtual const tree_item& item(int index) const = 0;
    virtual int handle(int item) const = 0; // stays while others come and go
    virtual int parent(int item) const = 0;
    virtual int after(int item) const = 0; // the first that is not below it
    virtual int current() const = 0;

    // New items below `parent`, or at the top for no_item. Those of depth 0 become its children. The first one gets the
    // number `at`: that of the child before which they go. To go behind all others they need after(parent), or count()
    // at the top.
    virtual void insert(int parent, int at, const std::vector<tree_item>& items) = 0;
    virtual void remove(int first, int end) = 0; // siblings with all below them

    virtual int top_item() const = 0;
    virtual void set_top_item(int item) = 0;
};

enum class list_layout { icons, small_icons, list, report, tiles };

struct list_view_options : view_options {
    list_layout layout = list_layout::icons;
    bool several = true, grid_lines = false, titles = true, titles_are_buttons = true;
    bool columns_move = false;                                 // when the user drags a title; the first column stays
    bool wrap = true, arranged = false, from_the_left = false; // of icons
};

struct view_column {
    enum class arrow { none, up, down };
    std::u32string title;
    alignment across = alignment::start;
    image picture = {};
    arrow sorted = arrow::none;
};

template <class T> struct view_cells { // row after row
    int columns = 0;
    std::vector<T> all = {};

    T at(int row, int column, T otherwise = {}) const {
        const std::size_t place = std::size_t(row) * columns + column;
        return column < columns && place < all.size() ? all[place] : otherwise;
    }
};

struct item_group {
    std::u32string header, footer;
    std::vector<int> items; // ascending, and in no other group
    alignment header_across = alignment::start, footer_across = alignment::start;
    bool collapsed = false, hidden = false, has_header = true;
};

struct group_look {
    std::array<std::optional<colour>, 2> texts;   // header, footer
    std::array<int, 4> border_widths = {};        // left, top, right, bottom
    std::array<std::optional<colour>, 4> borders; // left, top, right, bottom
};

class list_view_control : public view_control {
  public:
    static constexpr int usual_width = 100;

    virtual void set_options(const list_view_options& options) = 0;
    virtual void set_items(std::vector<std::u32string> labels) = 0;
    virtual void set_details(view_cells<std::u32string> texts) = 0; // from the second column on

    // A long list may get the details of the rows that show, each time that it tells of others in view.
    virtual void set_item_details(int item, std::vector<std::u32string> texts) = 0;
    virtual std::vector<int> items_in_view() const = 0;
    virtual int current() const = 0;        // from which the keys go on; no_item: none
    virtual void set_current(int item) = 0; // without scrolling
    virtual void set_cell_colours(view_cells<std::optional<colour>> colours) = 0;
    virtual void set_pictures(const std::vector<image>& large, const std::vector<image>& small) = 0;
    virtual void set_state_pictures(const std::vector<image>& pictures) = 0; // for an empty and a ticked check box
    virtual void set_item_pictures(std::vector<int> of_items, view_cells<int> of_cells) = 0; // the latter go first

    virtual void set_columns(std::vector<view_column> columns) = 0; // those that stay keep their widths
    virtual int column_count() const = 0;
    virtual int column_width(int column) const = 0;
    virtual void set_column_width(int column, int width) = 0;
    virtual void fit_column(int column, bool with_title) = 0;
    virtual std::vector<int> column_order() const = 0; // as they stand from the left
    virtual void set_column_order(const std::vector<int>& columns) = 0;

    // While there are groups, items outside them don't show. The layout `list` has none, and set_items removes them.
    virtual void set_groups(std::vector<item_group> groups) = 0;
    virtual void set_group_look(const group_look& look) = 0;

    virtual rect item_rect(int item) const = 0;
    virtual void move_item(int item, point corner) = 0; // only icons that are not arranged move
    virtual image likeness(int item) const = 0;
};

// clang-format off
namespace msg {
struct other_items_in_view { window_id from; }; // queued, to the list view itself
} // namespace msg
// clang-format on

} // namespace zalvor
