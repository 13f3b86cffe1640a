// Changes of the environment, by whichever of our libraries needs one. The C library's own routines move or free the
// list that a getenv on another thread is walking along. Here each change makes a new list, and all are kept.
#pragma once

#include <algorithm>
#include <atomic>
#include <clocale>
#include <cstdlib>
#include <deque>
#include <optional>
#include <string>
#include <unistd.h>
#include <vector>

namespace zalvor {

struct environment_variable {
    std::string name;
    std::optional<std::string> value; // none: there is no such variable
};
using environment_variables = std::vector<environment_variable>;

// The environment as it is, but for these variables.
class changed_environment {
  public:
    explicit changed_environment(const environment_variables& changes) {
        const auto sets = [](const char* entry, const std::string& name) {
            return std::string_view(entry).starts_with(name + "=");
        };
        for (char** entry = environ; entry && *entry; ++entry)
            if (std::ranges::none_of(changes, [&](const auto& one) { return sets(*entry, one.name); }))
                entries_.push_back(*entry);
        for (const environment_variable& one : changes)
            if (one.value) entries_.push_back(texts_.emplace_back(one.name + "=" + *one.value).data());
        entries_.push_back(nullptr);
    }
    changed_environment(const changed_environment&) = delete;
    char** entries() { return entries_.data(); }

  private:
    std::deque<std::string> texts_;
    std::vector<char*> entries_;
};

inline void os_change_environment(const environment_variables& changes) {
    static auto& all = *new std::deque<changed_environment>;
    std::atomic_ref<char**>(environ).store(all.emplace_back(changes).entries());
}

// Variables that tell a library something while it starts. Afterwards the environment is as before: programs that APL
// starts are not to see them.
class passing_variables {
  public:
    explicit passing_variables(const environment_variables& meanwhile) {
        for (const environment_variable& one : meanwhile) {
            const char* const value = std::getenv(one.name.c_str());
            before_.push_back({one.name, value ? std::optional<std::string>(value) : std::nullopt});
        }
        os_change_environment(meanwhile);
    }
    ~passing_variables() { os_change_environment(before_); }
    passing_variables(const passing_variables&) = delete;

  private:
    environment_variables before_;
};

// The process stays in its locale, whatever a library chooses meanwhile: how programs write numbers mustn't depend on
// what has been loaded.
class kept_locale {
  public:
    kept_locale() = default;
    kept_locale(const kept_locale&) = delete;
    ~kept_locale() {
        if (before_ != std::setlocale(LC_ALL, nullptr)) std::setlocale(LC_ALL, before_.c_str());
    }

  private:
    const std::string before_ = std::setlocale(LC_ALL, nullptr);
};

} // namespace zalvor
