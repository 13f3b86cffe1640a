// Keeps what Qt needs of the process, and what it does to it, from APL.
#pragma once

#include <QByteArray>
#include <cfenv>
#include <cstdlib>

namespace zalvor::qt {

// Qt leaves flags that would pass for an overflow in APL's arithmetic.
struct keep_floating_flags {
    std::fexcept_t flags;
    keep_floating_flags() { std::fegetexceptflag(&flags, FE_ALL_EXCEPT); }
    ~keep_floating_flags() { std::fesetexceptflag(&flags, FE_ALL_EXCEPT); }
};

// A setting for Qt alone: programs that APL starts are not to see it.
class passing_variable {
  public:
    passing_variable(const char* name, const char* value) : name(name), before(qgetenv(name)) { set(value); }
    ~passing_variable() { set(before.isNull() ? nullptr : before.constData()); }

  private:
    void set(const char* value) { value ? setenv(name, value, true) : unsetenv(name); }
    const char* name;
    QByteArray before;
};

} // namespace zalvor::qt
