#include "codes/err.h"

#include <utility>

namespace zalvor {

void err_signal(std::uint32_t number, std::uint32_t message, std::u16string text, std::uint64_t extra,
                source_place where) {
    throw apl_error{number, message, extra, where.file, where.line, std::move(text)};
}

} // namespace zalvor
