// The description of an object that is about to be made or changed. Property values are parsed into it, and nothing
// else changes until all have been found good. Only ever a local variable.
#pragma once

#include "gui/classes/class_tables.h"
#include "gui/objects/gui_settings.h"
#include "memory/values/heldlist.h"

#include <bitset>
#include <vector>

namespace zalvor {

class gui_desc : public gui_settings {
  public:
    // `object` is 0 for one that is yet to be made; its class is then Root until Type has been set.
    gui_desc(gui_class of, std::int32_t parent, std::int32_t object = 0);

    const std::int32_t parent, object;
    temp_entry bindings; // Event adds to them: share an existing object's list first

    record_kind kind() const { return gui_kind_of(class_code); }
    bool has(prop::code code) const { return gui_class_has(class_code, code); }

    // An older synonym counts as its modern code.
    bool given(prop::code code) const { return given_codes[code]; }
    void mark_given(prop::code code) { given_codes[code] = true; }

    // Properties that are arrays. One that was given and has no value is to be cleared.
    held value(prop::code code) const;      // borrowed; empty when there is none
    void keep(prop::code code, slot& from); // takes it out of the slot
    const std::vector<prop::code>& kept_codes() const { return codes; }

    friend void gui_desc_reset(gui_desc& desc, gui_class of); // forgets all that was given

  private:
    std::bitset<prop::code_limit> given_codes;
    std::vector<prop::code> codes; // of the values
    held_list values;
};

} // namespace zalvor
