// The name under the log's cursor: what help, menus and the object commands are about.
#pragma once

#include <string>

namespace zalvor {

std::u32string sess_name_at_caret(); // empty: there is none
void sess_delete_object();           // [ObjDelete]: asks, and erases it

} // namespace zalvor
