// A host that feeds the session through its hooks throws this to have its own turn again. It is the one exception that
// does not become an APL error: it passes out of the executor's loop.
#pragma once

namespace zalvor {

struct host_exit {};

} // namespace zalvor
