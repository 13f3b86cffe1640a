// Whether an error opens trace windows. Each call on the stack may get one, so when it is deep the user is asked first.
#pragma once

namespace zalvor {

bool trace_depth_check(); // true: windows are to open for the stack as it is

} // namespace zalvor
