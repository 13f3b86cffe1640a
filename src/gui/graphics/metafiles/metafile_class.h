// The Metafile: it keeps what is drawn in it as records outside the workspace, and shows them at any size.
#pragma once

#include "gui/objects/class_routines.h"
#include "platform/windows/drawing/canvas.h"

#include <functional>

namespace zalvor {

extern const class_routines metafile_routines;

constexpr extent metafile_natural_size{100, 100}; // where nothing says how large it is to be shown

using metafile_records = std::shared_ptr<const std::string>; // they grow as more is drawn
// What has been drawn in a Metafile, for an object that shows it. Such objects are refreshed when more is drawn. Null:
// it is no Metafile, or a dying one.
metafile_records pane_close_metafile(object_number object);
metafile_records gui_metafile_of(held name_or_reference);

void pane_draw_in_metafile(object_number metafile, rect bounds, const std::function<void(canvas&)>& draw);
extent pane_metafile_size(object_number metafile);       // in the pixels that shapes are drawn in
std::string pane_metafile_bytes(object_number metafile); // as in its file

image pane_metafile_picture(const metafile_records& records, extent size); // clear where nothing is drawn

} // namespace zalvor
