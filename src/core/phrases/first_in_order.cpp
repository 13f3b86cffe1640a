// ⊃⍋x and ⊃⍒x: nobody needs the order of the other items.
//
// When ⊃ is read, ⍋ waits in reg.function, and x is in reg.right. The answer in reg.result stands for the value of ⍋x:
// ⊃ is then applied to that scalar, and changes nothing.
#include "arrays/search/grade.h"
#include "codes/idiom_rows.h"
#include "core/parse.h"
#include "memory/heap/mapped.h"
#include "memory/values/pockutil.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

bool exec_find_first_in_order() {
    const word grade = reg.function.bits;
    if ((grade != token::grade_up && grade != token::grade_down) || reg.left || !reg.right.is_pocket()) return false;
    if (!reg.right->is_array() || quad_ml() > 1 || !exec_takes_shortcuts()) return false;
    if (tok_phrase_neighbour(token_pointer()) != phrase_neighbour::no_argument) return false; // it might be n⊃⍋x
    const auto direction = grade == token::grade_up ? grade_direction::up : grade_direction::down;
    const std::optional<word> place = grade_first(direction, reg.right.get());
    map_meet_lost_page();
    if (!place) return false;
    reg.result.set(pock_from_int64(std::int64_t(*place) + quad_io()));
    pock_release(reg.function);
    reg.right.release();
    return true;
}

} // namespace zalvor
