// The arguments of one call. They belong to the caller until it is over; those that may be written back have places.
#pragma once

#include "com/component.h"
#include "com/types/tlib_model.h"
#include "memory/values/heldlist.h"

#include <memory>
#include <span>
#include <vector>

namespace zalvor {

class com_arguments {
  public:
    // LENGTH ERROR: the member takes fewer, or needs more. An empty item, or a gap before a named argument, is left
    // out.
    void com_build_typed_args(const slot& given, std::span<const tlib_parameter> parameters);
    void com_build_late_args(const slot& given); // of a member that nobody has described

    zalvor_value* first() { return passed_.data(); }
    std::uint32_t count() const { return std::uint32_t(passed_.size()); }
    bool has_places() const { return !places_.empty(); }
    void collect_places(held_list& into, std::span<const tlib_parameter> parameters) const; // what they hold now

  private:
    void put(std::size_t position, slot& value, const tlib_parameter& as);
    static_assert(sizeof(com_variant) == sizeof(zalvor_value)); // they are passed as an array of these

    std::vector<com_variant> passed_;
    std::vector<std::unique_ptr<com_variant>> places_; // that some of them lead to
};

} // namespace zalvor
