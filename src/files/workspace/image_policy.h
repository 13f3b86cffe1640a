// How far an image is believed whose values come into the workspace. One that is as this program wrote it is trusted.
// Any other is vetted: what doesn't prove sound is refused, and the rest comes as plain data and functions.
#pragma once

#include "files/workspace/image/image.h"
#include "spaces/sysvars/quadavu.h"

#include <memory>
#include <string_view>

namespace zalvor {

class image_policy {
  public:
    const avu_tables characters; // of narrow names, which are kept as places in ⎕AV

    virtual ~image_policy() = default;

    // These refuse what isn't sound, before anything of it is used.
    virtual void check(const pocket* p) const = 0;
    virtual void check_name(std::u16string_view name, const symtab_entry* entry) const = 0; // with its value

    // What a copy has of its original.
    virtual bool brings_name(const symtab_entry* name) const = 0;               // in a namespace
    virtual bool brings(const pocket* original, const held& pointer) const = 0; // what that pointer in it leads to
    virtual bool brings_class(const space_record* original) const = 0;          // its levels, with their members
    virtual word marks(word of_original) const = 0;                             // on a name or a namespace
    virtual word nested_type(const pocket* original) const = 0;                 // a type word
    virtual void adopt_items(slot& copy, const pocket* original) const = 0; // once those of a simple array are there

    // System variables; those that go by namespace are set in the current one.
    virtual void set_variables(const slot& block) const = 0;
    virtual void set_variable(unsigned code, slot& value) const = 0;

  protected:
    explicit image_policy(const avu_tables& c) : characters(c) {}
};

std::unique_ptr<const image_policy> image_policy_for(const heap_image& image);

} // namespace zalvor
