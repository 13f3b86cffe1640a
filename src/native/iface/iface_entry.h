// Native libraries call the interpreter through a table (include/zalvor_native.h). Each of its entries is an ordinary
// routine that may throw, wrapped here so that nothing is thrown through the library's frames.
#pragma once

#include "native/iface/na_iface.h"

#include <exception>

namespace zalvor {

// Ends the ⎕NA call that is under way, with that error. Returns if there is none: a program that hosts the interpreter
// has called the entry.
void iface_fail(std::exception_ptr& error);

template <auto Routine> struct guarded;
template <class Result, class... Argument, Result (*Routine)(Argument...)> struct guarded<Routine> {
    static Result entry(Argument... arguments) noexcept {
        std::exception_ptr error;
        try {
            return Routine(arguments...);
        } catch (...) {
            error = std::current_exception();
        }
        iface_fail(error);
        return Result();
    }
};
template <auto Routine> constexpr auto iface_entry = guarded<Routine>::entry;

inline slot& ours(zalvor_slot* s) { return *reinterpret_cast<slot*>(s); }
inline pocket* ours(zalvor_array* array) { return reinterpret_cast<pocket*>(array); }
inline zalvor_array* theirs(held value) { return value.as<zalvor_array>(); }

void iface_pop_slots_to(zalvor_slot* s); // drops all temporary slots that are newer than this one

extern const zalvor_array_functions iface_arrays; // the part of the table that is about arrays

} // namespace zalvor
