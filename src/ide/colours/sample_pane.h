// Sample texts behind four tabs, in the colours that the colour dialog is changing. It is a plain window; it tells its
// parent of another page and of the element that was clicked or is pointed at.
#pragma once

#include "ide/colours/scheme_elements.h"
#include "platform/windows/message.h"

namespace zalvor {

window_id ide_make_sample_pane(window_id parent, int id);
void ide_show_samples(window_id pane, const colour_set& colours);
void ide_turn_samples(window_id window, int by); // after the last page comes the first
scheme_page ide_sample_page(window_id pane);

namespace msg {
struct sample_page_turned {};
struct sample_clicked {
    colour_class of;
};
struct sample_pointed_at {
    std::optional<colour_class> at;
};
} // namespace msg

} // namespace zalvor
