// The remote editor as a face of the session: it is told what is written, typed and asked for, and its lines go into
// the queue of keys like anybody's.
#pragma once

#include "session/session_face.h"

#include <cstdint>
#include <string_view>

namespace zalvor {

session_face& vimo_session_face();

void vimo_send_log(int newest); // -1: all of it; then what the session waits for
void vimo_send_had_error(std::uint32_t error);

} // namespace zalvor
