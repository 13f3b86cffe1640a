/*
 * Raises APL errors as C++ exceptions, and turns what a catch (...) has met back into an
 * apl_error.
 */
#include "codes/err.h"

#include "codes/host_exit.h"

#include <stdexcept>
#include <utility>

namespace zalvor {

void err_signal(std::uint32_t number, std::uint32_t message, source_place where) {
    throw apl_error{number, message, 0, where.file, where.line, {}};
}

void err_signal(std::uint32_t number, std::uint32_t message, std::u16string text, std::uint64_t extra,
                source_place where) {
    throw apl_error{number, message, extra, where.file, where.line, std::move(text)};
}

// Rethrows the exception in flight to learn its type, so call it only while one is being handled:
// elsewhere the bare throw ends the program.
apl_error err_from_exception() {
    const auto plain = [](std::uint32_t number) { return apl_error{number, why::none, 0, __FILE__, __LINE__, {}}; };
    try {
        throw;
    } catch (apl_error& error) {
        return std::move(error);
    } catch (const std::bad_alloc&) { // no room beside the workspace
        return plain(err::ws_full);
    } catch (const std::length_error&) {
        return plain(err::limit);
    } catch (const host_exit&) {
        // Leaves this function as an exception too, so the caller's catch block is cut short.
        throw;
    } catch (...) {
        return plain(err::internal);
    }
}

} // namespace zalvor
