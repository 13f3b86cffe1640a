// A row of tabs, and the pane that they stand on: where they lie, how they look, and the two arrows that scroll them
// when they don't fit. It belongs to a plain window, which hands it its messages, and which chooses the tab.
#pragma once

#include "parts/sides.h"
#include "parts/strips/arrow_buttons.h"

namespace zalvor {

struct tab_face {
    int id; // for its owner to know it by; not 0
    std::u32string caption;
    image picture = {};
    bool pressed = false; // of a button
};

enum class tab_look { tabs, flat_tabs, buttons, flat_buttons };
enum class tab_label { centred, picture_at_edge, at_edge };

struct tab_row_plan {
    rect bounds; // of tabs and pane together
    font face;
    box_side side = box_side::top;
    tab_look look = tab_look::tabs;
    tab_label label = tab_label::centred;
    std::optional<extent> tab_size = {}; // along the row, and across it
    bool several_rows = false, fills_rows = true;
    bool opposite = false; // the rows after that of the chosen tab lie on the other side of the pane
    bool hot_track = false, separators = false;

    bool has_buttons() const { return look == tab_look::buttons || look == tab_look::flat_buttons; }
};

class tab_row {
  public:
    void arrange(const tab_row_plan& plan, std::vector<tab_face> faces, int chosen);

    const tab_row_plan& plan() const { return plan_; }
    rect page_area() const;
    rect place_of(int id) const;
    int tab_at(point at) const;      // 0: none
    int tab_for_key(key code) const; // an arrow, Home or End; 0: it leads to none

    // Paints, and follows the focus and the pointer. True: the message needs nothing more.
    bool serve(message& m);

  private:
    struct tab : tab_face {
        int text_width = 0;
        int row = 0, start = 0, end = 0; // before scrolling
        box_side side = box_side::top;
        int level = 0; // its row's distance from that side, in rows
    };

    tab_row_plan plan_;
    std::vector<tab> tabs;
    int chosen = 0, hot = 0;
    int thickness = 0, near_rows = 0, far_rows = 0;
    int first_shown = 0;
    arrow_buttons scrollers;

    int index_of(int id) const; // -1: none
    int length() const;
    int room() const; // what the arrows leave of it
    bool scrolls() const;
    int last_first_shown() const;

    void measure(std::vector<tab_face> faces, bool same_font);
    int break_into_rows();
    void fill_rows();
    void stack_rows(int rows);
    void scroll_into_view(int index);
    void scroll(window_id window, std::optional<int> arrow);

    rect along_side(box_side side, rect flat) const;
    rect place_of(const tab& one) const;
    rect pane() const;
    std::vector<arrow_buttons::arrow> arrows() const;

    void paint(canvas& on, window_id window) const;
    void paint_ground(canvas& on, const tab& one) const;
    void paint_label(canvas& on, const tab& one, colour ink) const;
    void heat(window_id window, int now);
};

} // namespace zalvor
