// What a session says of failures, apart from the data that a script writes.
#pragma once

namespace zalvor {

// While it lives, what the session writes tells of a failure: it begins on a line of its own, and goes to the standard
// error when a script runs, or a program made from a workspace.
class error_output {
    bool is_apart_ = false, leaves_line_open_ = false;

  public:
    error_output();
    ~error_output();
    error_output(const error_output&) = delete;
};

} // namespace zalvor
