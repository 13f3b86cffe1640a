// Somebody mends a function that has stopped, and adds lines above the one where it stands.
#pragma once

namespace zalvor {

// While one of these lives, a suspended call whose function is fixed goes on at the line where it stood, whatever
// number that has now, or at what has been put in directly above it. A line that is gone or was changed stays as far
// from the nearest one that is still there.
class calls_keep_their_lines {
  public:
    calls_keep_their_lines();
    ~calls_keep_their_lines();
    calls_keep_their_lines(const calls_keep_their_lines&) = delete;
    calls_keep_their_lines& operator=(const calls_keep_their_lines&) = delete;
};

} // namespace zalvor
