// APL functions that native code calls. Each has an entry of its own, the same in every call that it is passed to, and
// can be reached through it while such a call lasts. A library that keeps the entry and uses it later runs nothing: the
// call that it is in then fails, and elsewhere the standard error output tells of it.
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

    // Errors end in the callback, and the native function goes on. An interrupt also ends all later callbacks of the
    // call, and is raised here, afterwards; so is an error for entries that had been kept from an earlier call.
    void raise_failures() const;

    static std::int64_t enter(void* entry, std::span<const std::int64_t> arguments) noexcept; // from native code

  private:
    struct binding {
        const na_kept_entry* entry;
        const na_spec* form;
    };

    std::int64_t run(std::size_t position, std::span<const std::int64_t> arguments) noexcept;
    std::int64_t na_callback_entry(const slot& function, std::span<const std::int64_t> numbers);
    void na_array_callback_entry(const slot& function, const slot* argument, slot* result);
    bool run_apl_from_native(const slot& function, const slot* argument, slot& result);

    held_list functions_;
    std::vector<binding> bindings_;
    const na_kept_entry* outlived_ = nullptr; // was called though its own call is over
    bool interrupted_ = false;
    na_callbacks* const outer_;
};

} // namespace zalvor
