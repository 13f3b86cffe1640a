// What a session says of failures, apart from the data that a script writes.
#pragma once

namespace zalvor {

// While it lives, what the session writes tells of a failure. It begins a line, and that of a script, or
// of a program made from a workspace, goes to the standard error.
class error_output {
    bool is_apart_ = false, leaves_line_open_ = false;

  public:
    error_output();
    ~error_output();
    error_output(const error_output&) = delete;
};

} // namespace zalvor
