// Copying: names from the root of a saved workspace come into the current space.
#pragma once

#include "files/workspace/wsmove.h"

#include <functional>
#include <optional>

namespace zalvor {

// Which names of the current space a copy doesn't replace. )COPY: labels, properties and their like. )PCOPY: all that
// are in use.
enum class protection { special_names, all_names };

// Is told of each name that is not found or not copied. It may signal an error; what has come by then stays.
using copy_complaint = std::function<void(why::number reason, std::u16string_view name)>;

struct copy_report {
    bool bytecode_discarded;
    std::vector<std::u16string> unnamed_copies; // such as "namespace #.a": it had a name there, and has none here
};

// Names may be dotted, and may be those of system variables. Without a list, all names come.
copy_report wsfile_copy(const heap_image& source, const std::optional<std::vector<std::u16string>>& names,
                        protection protect, const copy_complaint& complain);

} // namespace zalvor
