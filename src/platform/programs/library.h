// Shared libraries that are opened while the program runs.
#pragma once

#include <string>

namespace zalvor {

class os_library {
  public:
    explicit os_library(const std::string& file); // without a slash: beside the program, or where the system looks
    ~os_library();
    os_library(const os_library&) = delete;

    explicit operator bool() const { return handle_; }
    const std::string& failure() const { return failure_; } // in the system's words

    template <class Function = void()> Function* find(const char* name) const { // null: it has none
        return reinterpret_cast<Function*>(address_of(name));
    }

  private:
    void* address_of(const char* name) const;

    void* handle_;
    std::string failure_;
};

} // namespace zalvor
