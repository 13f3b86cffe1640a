// See meanwhile.h.
#pragma once

namespace zalvor {

bool os_nobody_is_served(); // then a window that is sized leaves the workspace alone

} // namespace zalvor
