// Hashed arrays keep their hash table from one search to the next. What programs do with them: mark them by 1500⌶, ask
// about them, and change their length without losing the table.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

namespace zalvor {

action hash_array_ibeam(); // ⍺ 0 or none: the array, marked; 1: 0 unmarked, 1 marked, 2 with a table; 2: unmarked

// While one lives, the array in the slot may grow or shrink at its end. Items to be added must be in reg.right from the
// start. If the array is a hashed one, whatever stands in the slot afterwards is so too, and its table goes on serving.
// Others who hold the array keep theirs.
class hashed_array_upkeep {
  public:
    explicit hashed_array_upkeep(slot& array);
    ~hashed_array_upkeep();
    hashed_array_upkeep(const hashed_array_upkeep&) = delete;

    bool is_hashed() const { return !cell_.empty(); }
    void will_shrink_to(word cells); // 0: all items are replaced, and the next search makes a new table

  private:
    slot& array_;
    temp_entry cell_;
};

} // namespace zalvor
