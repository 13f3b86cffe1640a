// The screen as its cells, whoever shows it.
#pragma once

#include "gui/screens/form/form_fields.h"

namespace zalvor {

struct screen_cell {
    char32_t character = U' ';
    video colours = 0;
    bool operator==(const screen_cell&) const = default;
};

class screen_picture {
    extent size_;
    std::vector<screen_cell> cells_;

  public:
    explicit screen_picture(extent size = {})
        : size_(size), cells_(std::size_t(size.width) * std::size_t(size.height)) {}
    extent size() const { return size_; }
    screen_cell& at(point place) {
        return cells_[std::size_t(place.y) * std::size_t(size_.width) + std::size_t(place.x)];
    }
    const screen_cell& at(point place) const { return const_cast<screen_picture*>(this)->at(place); }
    bool operator==(const screen_picture&) const = default;
};

struct lit_field { // it shows its highlight
    const form_field* field;
    int row; // on the screen: the only one, if the field is handled by rows
};

// Fields that stand later in the form cover those before them.
void scr_draw_region(screen_picture& on, const screen_form& form, const std::vector<lit_field>& lit);

// What a row of numbers or of a date shows, as wide as the field.
std::u32string scr_item_as_text(const form_field& field, std::size_t row);

} // namespace zalvor
