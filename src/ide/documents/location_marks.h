// Places to come back to: where the cursor was before it followed a name. They move with their lines.
#pragma once

#include "session/text/text_edit.h"

namespace zalvor {

struct document;

class location_marks : public text_watcher { // those of one document
    struct mark {
        std::uint64_t order; // the latest of all documents is the first to come back to
        text_place place;
    };
    std::vector<mark> marks_;

  public:
    void push(text_place place);
    std::uint64_t latest() const { return marks_.empty() ? 0 : marks_.back().order; }
    text_place pop();

    void lines_changed(line_range was, int now) override;
};

void ed_mark_push(document& left);
bool ed_mark_pop(); // false: there is none

} // namespace zalvor
