// Copying: names from the root of a saved workspace come into the current space.
#pragma once

#include "files/workspace/wsmove.h"

#include <functional>
#include <optional>

namespace zalvor {

enum class protection { special_names, all_names }; // of the current space: )COPY, )PCOPY

// Is told of each name that is not found or not copied. It may signal an error; what has come by then stays.
using copy_complaint = std::function<void(why::number reason, std::u16string_view name)>;

struct copy_report {
    bool bytecode_discarded;
    std::vector<std::u16string> unnamed_copies; // "namespace #.a"
};

// Names may be dotted, and may be those of system variables. Without a list, all names come.
copy_report wsfile_copy(const heap_image& source, const std::optional<std::vector<std::u16string>>& names,
                        protection protect, const copy_complaint& complain);

} // namespace zalvor
