// Editors and tracers that a remote editor shows in place of windows here.
#pragma once

namespace zalvor {

void vimo_show_documents_there(bool on); // false: he has left, and documents open in windows again, if there are any

} // namespace zalvor
