// Whether an error opens trace windows, with what the user has to say about many of them.
#pragma once

namespace zalvor {

bool trace_depth_check(); // for the stack as it is

} // namespace zalvor
