// Objects of the workspace are copied, moved, renamed and erased by name. Whatever can't be done is refused before
// anything changes; and what fails half-way is put back.
#pragma once

#include "ide/workspace_view/workspace_view.h"

#include <string>
#include <vector>

namespace zalvor {

struct object_transfer {
    std::u16string source, destination; // whole names
    bool moves = false;
    name_scope scope = name_scope::global;
};

struct refusal {
    std::u32string caption = {}, reason = {}; // empty: it can be done
    explicit operator bool() const { return !reason.empty(); }
};
refusal expl_check_transfer(const object_transfer& wanted);

std::uint32_t expl_transfer(const object_transfer& wanted); // 0, or the error that has prevented it
std::uint32_t expl_erase(const std::vector<std::u16string>& names, name_scope scope);
std::uint32_t expl_make_space(std::u16string_view path, name_scope scope); // with those on the way there

} // namespace zalvor
