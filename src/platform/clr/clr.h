// .NET in our process: opened at its first need, and then one call. What goes across are flat messages; see
// managed/Messages.cs for their form. Any thread may call.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

namespace zalvor {

struct clr_message {
    std::byte* bytes = nullptr;
    std::int64_t size = 0, room = 0;
};

enum class clr_operation : std::int32_t {
    find_name = 1,
    find_member,
    get,
    set,
    invoke,
    create,
    text_of,
    release,
    member_names,
    indexer,
    items,
    dyadic_operator,
    type_of,
    type_object,
    make_exception,
    dispose,
};

void clr_grow(clr_message* message, std::int64_t room) noexcept; // at least; what it holds stays

constexpr std::int32_t clr_exception = 90; // the answer is the exception's object

// Empty: it runs. Otherwise why it can't, for the user.
const std::string& clr_start();

// 0, `clr_exception`, or the number of an APL error. Only after a start that went well.
std::int32_t clr_call(clr_operation operation, const clr_message& request, clr_message& answer);

} // namespace zalvor
