// APL functions that native code calls. Each has an entry of its own, the same in every call that it is passed to, and
// can be reached through it while such a call lasts. A library that keeps the entry and uses it later runs nothing: the
// call that it is in then fails, and elsewhere the standard error output tells of it. Nor does a call on another
// thread: APL waits for the library then, whose call fails when it returns.
#pragma once

#include "memory/values/heldlist.h"
#include "native/na_decl.h"
#include "platform/programs/foreign.h"

#include <string>

namespace zalvor {

struct na_kept_entry;

class na_callbacks { // of one call
  public:
    na_callbacks();
    ~na_callbacks();
    na_callbacks(const na_callbacks&) = delete;

    foreign_function na_bind_callback(const na_spec& spec, held argument);

    // The native function goes on after an error in a callback, but all later ones of the call do nothing; the error
    // comes out here, afterwards. So does one for entries that had been kept from an earlier call.
    void raise_failures();

    static std::int64_t enter(void* entry, std::span<const std::int64_t> arguments) noexcept; // from native code

  private:
    struct binding {
        na_kept_entry* entry;
        const na_spec* form;
    };

    std::int64_t run(std::size_t position, std::span<const std::int64_t> arguments) noexcept;
    std::int64_t na_callback_entry(const slot& function, std::span<const std::int64_t> numbers);
    void na_array_callback_entry(const slot& function, const slot* argument, slot* result);
    void note_error(std::uint32_t error);
    bool run_apl_from_native(const slot& function, const slot* argument, slot& result);

    held_list functions_;
    std::vector<binding> bindings_;
    const na_kept_entry* outlived_ = nullptr; // was called though its own call is over
    std::uint32_t error_ = 0;                 // the first one of a callback
    std::u16string error_message_;
    temp_entry error_name_; // that was signalled with it
    na_callbacks* const outer_;
};

} // namespace zalvor
