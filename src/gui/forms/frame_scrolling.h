// The scroll bars that a Form or SubForm has of its own. They move nothing but their thumbs: what the Form shows
// is moved by callbacks.
#pragma once

#include "gui/objects/class_routines.h"
#include "platform/windows/controls/controls.h"

namespace zalvor {

extern const class_routines frame_scrolling_routines;

void win_sync_scroll_ranges(object_number frame); // they show what Range, Thumb, PageSize and Step say
void swin_scroll_message(object_number frame, const msg::scrolled& asked); // the user has used one: raises its event

} // namespace zalvor
