/*
 * Computes what f must be given to yield the value at hand. op_inverse takes f from reg.function,
 * and invert peels operators off it in a loop, rearranging reg.left and reg.right, until a
 * primitive or a form with its own routine remains. That routine applies another primitive through
 * apply, or runs an APL source through run; many sources check their candidate by applying f to
 * it. Several use ⍣¯1 themselves, so the parts of a composed function come back here. As apply and
 * run replace reg.function, operands lying in its cell have to be shared before that.
 */
#include "operators/inverse.h"

#include "codes/messages/general_messages.h"
#include "core/parse.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "operators/op.h"
#include "operators/operands/operand_body.h"
#include "operators/operands/whole_arrays.h"
#include "spaces/sysvars/quadvar.h"

#include <cmath>
#include <vector>

namespace zalvor {

namespace {

// What is sought: x in f x, in ⍺ f x, or in x f ⍵. The value that comes out is the right argument; for x f ⍵ it is the
// left one.
enum class unknown { monadic, right, left };

// Hands back one of its own arguments by reference, so these must outlive the call, as the
// constexpr sources and the parameters of invert_pair do.
template <class T> const T& source_for(unknown x, const T& monadic, const T& right, const T& left) {
    if (x == unknown::monadic) return monadic;
    return x == unknown::right ? right : left;
}

// Sources in APL. Functions of the user's may run inside: names of ours that they could meet begin with ⍙.
struct source {
    unsigned id; // an apl_source: the finished function is kept under this number, so no other source may have it
    const char* text;
};

// ⍺ is what must come out of the function.
#define MAPS_BACK "{⍺≡⍺⍺ ⍵:⍵ ⋄ ⎕SIGNAL 11}"
// In all three the value that must come out is the left argument of MAPS_BACK, and x is an
// expression for the candidate. A known argument is first bound to f with ∘, so that one check
// serves all cases. For ×⍣¯1⊢5 the candidate is ×5, or 1; as ×1 isn't 5, error 11 follows, a
// DOMAIN ERROR.
#define CHECKED_MONADIC(x) "{⍵(⍺⍺" MAPS_BACK ")" x "}"
#define CHECKED_RIGHT(x) "{⍵(⍺∘⍺⍺" MAPS_BACK ")" x "}"
#define CHECKED_LEFT(x) "{⍺(⍺⍺∘⍵" MAPS_BACK ")" x "}"

// Newton's method. ⍵: steps that may still follow, and the estimate.
#define SOLVE "{(⍙n ⍙x)←⍵ ⋄ ⍺≡⍙y←⍺⍺ ⍙x:⍙x ⋄ ⍙n=0:⎕SIGNAL 11 ⋄ ⍺ ∇(⍙n-1)(⍙x-(⍙y-⍺)×1E¯7÷(⍺⍺ ⍙x+1E¯7)-⍙y)}"
// Step count and first estimate for SOLVE, which measures the slope between x and x+1E¯7. For ⊢+⊢
// and the value 10 the estimate of about 1 gives 2 at a slope of 2, so the next one is 1-(2-10)÷2,
// or 5, and that fits. When the steps run out without a match, error 11 is signalled.
#define FROM_NEARLY_ONE "1000 1.00000000000001"

// Tries each candidate as the left argument of function and keeps the first whose result matches
// ⍺; when none does, error 11 is signalled. ⍙c is set at the right end because APL evaluates from
// right to left.
#define FIRST_FOUND(candidates, function) "~∨/⍙m←(⊂⍺)≡¨⍙c" function "¨⊂⍵⊣⍙c←" candidates ":⎕SIGNAL 11 ⋄ ⎕IO⊃⍙m/⍙c"
// All ways to put signs on amounts, the all-positive one first: for 2 3 these are 2 3, 2 ¯3, ¯2 3
// and ¯2 ¯3.
#define EVERY_SIGN(amounts, rank) ",(⊂" amounts ")×¯1+2×⎕IO=⍳" rank "⍴2"

// ⍺⍺ is the whole train. A known argument is bound to it, so that SOLVE still sees a function of
// one argument.
constexpr source solve_fork{500, "{⍵(⍺⍺" SOLVE ")" FROM_NEARLY_ONE "}"},
    solve_fork_right{501, "{⍵(⍺∘⍺⍺" SOLVE ")" FROM_NEARLY_ONE "}"},
    solve_fork_left{502, "{⍺(⍺⍺∘⍵" SOLVE ")" FROM_NEARLY_ONE "}"};

// 170 is the largest whole number whose factorial fits a 64-bit float. x!⍵ rises until x is half
// of ⍵ and falls after that, so ⍵÷4 starts the search in the rising half.
constexpr source factorial{503, "{⍵(!" SOLVE ")1000 170}"}, binomial_right{504, "{⍵(⍺∘!" SOLVE ")1000(⍺+⍺)}"},
    binomial_left{505, "{⍺(!∘⍵" SOLVE ")1000(⍵÷4)}"};

// Here the candidate is f of the value, the value itself, or the known argument. 1 2 3~x giving 1
// 3 tries 1 2 3~1 3, which is 2, and that fits. 3|x giving 5 tries 5, but 3|5 is 2, so it fails.
constexpr source same_function{506, CHECKED_MONADIC("⍺⍺ ⍵")}, same_function_right{507, CHECKED_RIGHT("⍺ ⍺⍺ ⍵")},
    same_value{508, CHECKED_MONADIC("⍵")}, same_value_right{509, CHECKED_RIGHT("⍵")},
    known_left{510, CHECKED_RIGHT("⍺")}, known_right{511, CHECKED_LEFT("⍵")};

// The sources test ⎕ML because ↑ and ⊃ change roles at level 2. ⍋⌽⍵ undoes ⍒: 3 1 2 leads to 2 1
// 3, and ⍒2 1 3 is 3 1 2. The source for ⍸ turns 1 3 into 1 0 1 under ⎕IO 1; it refuses indexes
// below ⎕IO, fractions and lists that aren't ascending.
constexpr source shape{512, CHECKED_MONADIC("⍴⍵")}, mix{513, CHECKED_MONADIC("{⎕ML<2:↑⍵ ⋄ ⊃⍵}⍵")},
    first{514, CHECKED_MONADIC("{⎕ML<2:⊃⍵ ⋄ ↑⍵}⍵")}, grade_down{515, CHECKED_MONADIC("⍋⌽⍵")},
    format{516, CHECKED_MONADIC("⍕⍵")}, execute{517, CHECKED_MONADIC("⍎⍵")}, pi_times{518, "{⍵÷○1}"},
    nest{519, "{⎕ML←1 ⋄ ⊃⍣(2 ⍬≡(≡⍵)(⍴⍵))⊢⍵}"},
    where{520, "{⎕ML←1 ⋄ ⎕IO>⌊/∊⍵:⎕SIGNAL 11 ⋄ ≢∘⌊⍨⍵:⎕SIGNAL 11 ⋄ (⍳∘≢≢⍋)⍵:⎕SIGNAL 11 ⋄ "
               "t←0⍴⍨(~⎕IO)+⊃⌈/⍵ ⋄ t[⍵]+←1 ⋄ t}"};

// ⎕DIV←0 makes 5÷0 an error; under ⎕DIV 1 it would be 0, though 0×x can't give 5. drop_right puts
// fills where items were dropped: when 2↓x has given three items it takes ¯5↑⍵, which is two fills
// and then the three.
constexpr source times_right{521, "{⎕DIV←0 ⋄ ⍵÷⍺}"}, times_left{522, "{⎕DIV←0 ⋄ ⍺÷⍵}"},
    opposite_left{523, "{(-⍺)⍺⍺ ⍵}"}, index_of{524, CHECKED_RIGHT("(⊂⍵)⌷⍺")},
    drop_right{525, "{⍵↑⍨-⍺+(¯1*⍺<0)×(≢⍺)↑⍴⍵}"}, transpose_right{526, CHECKED_RIGHT("(⍋⍺)⍉⍵")},
    digits{527, "{0=m←⌈/,|⍵:⍬⊤⍵ ⋄ ((1+⌊⍺⍟m)/⍺)⊤⍵}"}, expand_right{528, CHECKED_RIGHT("⍺/⍵")},
    expand_first_right{529, CHECKED_RIGHT("⍺⌿⍵")};

// The shapes tell how much x took or dropped but not from which end, so both signs are tried on
// each axis. Rotations are tried for each row from 0 upwards, so the smallest that fits is the
// answer.
constexpr source divide_left{530, CHECKED_LEFT("⍺×⍵")}, power_left{531, "{⍺*÷⍵}"}, log_left{532, "{⍵*÷⍺}"},
    take_left{533, "{" FIRST_FOUND(EVERY_SIGN("⍴⍺", "(≢⍴⍺)"), "↑") "}"},
    drop_left{534, "{" FIRST_FOUND(EVERY_SIGN("(⍴⍵)-⍴⍺", "(≢⍴⍺)"), "↓") "}"},
    rotate_left{535, "{⍺{" FIRST_FOUND("(⍳1⌈≢⍵)-⎕IO", "⌽") "}⍤1⊢⍵}"},
    rotate_first_left{536, "{⍉(⍉⍺){" FIRST_FOUND("(⍳1⌈≢⍵)-⎕IO", "⌽") "}⍤1⍉⍵}"}, matrix_left{537, "{⍵+.×⍺}"},
    pick_left{538, CHECKED_LEFT("⍵⍳⊂⍺")};

// ⍵⍵: whether the axis goes, how many items to drop, and where.
#define WITHOUT_KNOWN "⍵⍵{(u d a)←⍺ ⋄ u:⊢/[a]d↓[a]⍵ ⋄ d↓[a]⍵}"
// The check also covers the part taken off: if 1 2,x is to give 1 9 3, dropping two items leaves
// 3, but 1 2,3 isn't 1 9 3.
constexpr source catenate_right{540, CHECKED_RIGHT(WITHOUT_KNOWN "⍵")},
    catenate_left{541, CHECKED_LEFT(WITHOUT_KNOWN "⍺")};

// The last item of the pair is the candidate for ⍵, the first one for ⍺. A longer value fails the
// check, as the function makes two items.
constexpr source pair_right{542, CHECKED_RIGHT("{⎕ML<2:⊃⍵ ⋄ ↑⍵}⌽⍵")}, pair_left{543, CHECKED_LEFT("{⎕ML<2:⊃⍵ ⋄ ↑⍵}⍺")};

// What was applied last is undone first: in f∘g that is f, which comes as ⍺⍺. A left argument goes
// to f in f∘g but to g in f⍤g, hence separate sources for the two. Outer products work from the
// first item of the known argument and the cells made with it: 10 20∘.+x with 11 12 13 as its
// first row gives 1 2 3.
constexpr source compose{545, "{⍵⍵⍣¯1⊢⍺⍺⍣¯1⊢⍵}"}, compose_right{546, "{⍵⍵⍣¯1⊢⍺ ⍺⍺⍣¯1⊢⍵}"},
    compose_left{547, "{(⍵⍵ ⍵)(⍺⍺⍨⍣¯1)⍺}"}, atop_right{548, "{⍺ ⍵⍵⍣¯1⊢⍺⍺⍣¯1⊢⍵}"}, atop_left{549, "{⍵(⍵⍵⍨⍣¯1)⍺⍺⍣¯1⊢⍺}"},
    each{550, "{⍺⍺⍣¯1¨⍵}"}, each_right{551, "{⍺ ⍺⍺⍣¯1¨⍵}"}, repeat{552, "{⍺⍺⍣(-⍵⍵)⊢⍵}"},
    repeat_right{553, "{⍺ ⍺⍺⍣(-⍵⍵)⊢⍵}"}, halve{554, "{⍵×0.5}"}, root{555, "{⍵*0.5}"},
    constant{556, "{⍵≡⍺⍺:⍵ ⋄ ⎕SIGNAL 11}"}, product_right{557, "{⍵⌹⍺}"}, product_left{558, "{⍉(⍉⍺)⌹⍉⍵}"},
    outer_right{559, "{(≢⍴⍺)>≢⍴⍵:⎕SIGNAL 4 ⋄ 0∊(≢⍴⍺)↑⍴⍵:⎕SIGNAL 11 ⋄ (⊂⎕IO⊃,⍺)⍺⍺⍣¯1¨((≢⍴⍺)↓⍴⍵)⍴⍵}"},
    outer_left{560, "{(≢⍴⍵)>≢⍴⍺:⎕SIGNAL 4 ⋄ 0∊(-≢⍴⍵)↑⍴⍺:⎕SIGNAL 11 ⋄ "
                    "(⊂⎕IO⊃,⍵)(⍺⍺⍨⍣¯1)¨⍉((≢⍴⍵)↓⌽⍴⍺)⍴⍉⍺}"};

// ⍵⍵: the axis.
constexpr source spread_known{565, "{(⍺+[⍵⍵]0×⍵)⍺⍺⍣¯1⊢⍵}"}, spread_value{566, "{⍺ ⍺⍺⍣¯1⊢⍵+[⍵⍵]0×⍺}"},
    axis_last{567, "{(⍋⍵⍵=⍳≢⍴⍵)⍉⍺⍺⍣¯1⊢(⍋⍋⍵⍵=⍳≢⍴⍵)⍉⍵}"}, axis_last_right{568, "{(⍋⍵⍵=⍳≢⍴⍵)⍉⍺ ⍺⍺⍣¯1⊢(⍋⍋⍵⍵=⍳≢⍴⍵)⍉⍵}"},
    axis_last_left{569, "{((⍋⍋⍵⍵=⍳≢⍴⍵)⍉⍵)(⍺⍺⍨⍣¯1)(⍋⍋⍵⍵=⍳≢⍴⍺)⍉⍺}"};

// Each item meets the one before it.
#define FIRST_COLUMN "(((¯1↓⍴⍵),1)↑⍵)"
#define STEPS(function) FIRST_COLUMN ",¯2" function "/⍵"
#define ALTERNATING "(¯1*(⍳¯1↑⍴⍵)-⎕IO)"
// The source scan finds the items of a row from left to right: each item of the value is freed of
// the first x, then of the second, until the one sought is left, so every item takes one inversion
// more than the one before. scan_first transposes and uses f\⍣¯1, which arrives at invert_scan
// again.
constexpr source sums{570, "{" STEPS("-") "}"}, products{571, "{" STEPS("÷") "}"}, equals{572, "{" STEPS("=") "}"},
    alternating_sums{574, "{" ALTERNATING "×⍤1⊢" STEPS("-") "}"},
    alternating_products{575, "{(" STEPS("÷") ")*⍤1⊢" ALTERNATING "}"},
    scan{576, "{(⍺⍺{⎕IO⊃,(⍺⍺{⍵,⍺⍺⍣¯1/(⌽⍵),⊂⍺})/(⌽1↓⍵),⊂1↑⍵})⍤1⊢⍵}"}, scan_first{577, "{⍉⍺⍺\\⍣¯1⍉⍵}"},
    differences{578, "{" STEPS("≠") "}"};

// Takes over function and releases the cell that reg.function held. A pointer into that cell may
// be dead afterwards, so callers return straight away.
action apply(held function) {
    std::swap(reg.function, function);
    pock_release(function);
    return exec_apply_function(false);
}
action apply(token::code function) { return apply(held::immediate(function)); }
// With the known argument on the left and the value on the right, 3+x giving 5 has to become 5-3,
// not 3-5.
action apply_swapped(token::code function) {
    std::swap(reg.left.value, reg.right.value);
    return apply(function);
}
action give(slot& s) {
    reg.result.take(s);
    return action::act_none;
}

held new_cell(held code, held left, held right) { // takes over all three
    // The operands stay in temp entries while the cell is allocated and are given away once there
    // is a cell to hold them.
    temp_entry keep_left{left}, keep_right{right};
    code_cell* const cell = op_new_code_cell(code);
    cell->type |= code_cell::complete;
    cell->left = keep_left.give();
    cell->right = keep_right.give();
    return cell;
}
held new_cell(token::code code, held left, held right = {}) { return new_cell(held::immediate(code), left, right); }

// / and \ would look for an operand of their own where they are named, and so would cells not known to be complete.
void make_operand(slot& function) {
    if (exec_is_hybrid(function.value)) function.set(exec_function_cell(function.give()));
    if (function.is(pocket_class::code_cell)) function->type |= code_cell::complete;
}

// Operands often lie in the cell that reg.function holds, so they are shared before it is
// released. The source finds them as ⍺⍺ and ⍵⍵ in a cell without code; with no operands
// reg.function is left empty.
action run(source s, held left = {}, held right = {}) { // shares the operands
    temp_entry first{pock_share(left)}, second{pock_share(right)};
    make_operand(first);
    make_operand(second);
    held carrier;
    if (first || second) carrier = new_cell(held{}, first.give(), second.give());
    std::swap(reg.function, carrier);
    pock_release(carrier);
    return exec_run_apl_source(apl_source(s.id), s.text);
}

// = and ≠ undo themselves on 0 and 1, not on numbers at large: 0=x giving 1 leads to 0=1, which is
// 0, and 0=0 is 1.
void require_booleans() {
    pock_coerce_slot(reg.left, element_type::boolean);
    pock_coerce_slot(reg.right, element_type::boolean);
}

action invert_monadic(unsigned function) {
    using namespace token;
    const held f = held::immediate(function);
    // Below ⎕ML 2, ↑ mixes and ⊃ takes the first item; from 2 on it is the other way round, and
    // the inverses ↓ and ⊂ change places with them.
    const bool old_level = quad_ml() < 2;
    switch (function) {
    case plus:
    case minus:
    case divide:
    case tilde:
    case transpose:
    case reverse:
    case reverse_first:
    case domino:
    case right_tack:
    case left_tack: return apply(token::code(function));
    // Applying these again gives just a candidate: |x giving ¯3 tries 3, and |3 isn't ¯3. For a
    // permutation, ⍋ gives the one that undoes it.
    case times:
    case stile:
    case grade_up: return run(same_function, f);
    case power: return apply(log);
    case log: return apply(power);
    case token::factorial: return run(zalvor::factorial);
    case circle: return run(pi_times);
    case iota: return run(shape, f);
    case up: return apply(old_level ? down : enclose);
    case down: return run(mix, f);
    case enclose: return run(first, f);
    case disclose: return apply(old_level ? enclose : down);
    case token::grade_down: return run(zalvor::grade_down, f);
    case token::execute: return run(zalvor::format, f);
    case token::format: return run(zalvor::execute, f);
    case token::nest: return run(zalvor::nest);
    case token::where:
        if (reg.right->rank() != 1 || reg.right->is_character()) err_signal(err::domain);
        // The source takes the length of its answer from the largest index, and an empty list has
        // none.
        return reg.right->item_count() == 0 ? give(reg.right) : run(zalvor::where);
    default: err_signal(err::domain);
    }
}

// Inverses of , and ⍪ take the known part off. `axis` counts from 0; halfway between two it laminates.
action uncatenate(held f, unknown x, double axis) {
    const pocket* const known = (x == unknown::right ? reg.left : reg.right).get();
    const pocket* const whole = (x == unknown::right ? reg.right : reg.left).get();
    if (whole->rank() == 0 || known->rank() > whole->rank()) err_signal(err::rank);
    // An axis between two others made a new one, which rounding up finds: 0.5 is axis 1 of the
    // whole. The test is written with a negation so that it refuses a NaN too.
    const double at = std::ceil(axis);
    if (!(at >= 0 && at < whole->rank())) err_signal(err::rank, why::invalid_axis);
    const auto a = unsigned(at);
    const bool same_rank = known->rank() == whole->rank(), laminates = at != axis;
    // At equal ranks the known part fills as many places along the axis as it is long; one of
    // lower rank fills a single place.
    const word gone = same_rank ? known->shape()[a] : 1;
    const bool one_left = gone + 1 == whole->shape()[a];
    // 1 2 3 without 1 2 is the scalar 3. But a matrix without a vector stays a matrix: two vectors make no matrix.
    const bool axis_goes = one_left && (laminates || same_rank || whole->rank() == 1);
    // The known part is dropped from the front if it stood on the left, and by a negative count
    // from the back if on the right. For 1 2,x giving 1 2 3 under ⎕IO 1 this is 1 2 1.
    const double how[] = {double(axis_goes), x == unknown::right ? double(gone) : -double(gone), at + quad_io()};
    temp_entry keep{pock_share(f)}, operand{pock_from_vector(element_type::float64, how, 3)};
    return run(x == unknown::right ? catenate_right : catenate_left, keep.value, operand.value);
}

// Without brackets, comma works along the last axis and ⍪ along the first. The rank goes through
// int so that two scalars make -1 instead of a huge unsigned number; they end in a RANK ERROR.
action uncatenate(unsigned function, unknown x) {
    const unsigned rank = std::max(reg.left->rank(), reg.right->rank());
    return uncatenate(held::immediate(function), x, function == token::comma ? int(rank) - 1 : 0);
}

// For ⊤ the base 10 becomes 10 10 10 when the largest number on the right is 255. False, with nothing changed:
// the numbers aren't whole, there are none, or the base is below 2.
bool repeat_base() {
    const auto is_whole = [](const slot& s) { return s->is_numeric() && s->element() <= element_type::int32; };
    if (!is_whole(reg.left) || !is_whole(reg.right) || reg.right->item_count() == 0) return false;
    const std::int32_t base = pock_item_int(reg.left.get(), 0, 0);
    // Dividing by 1 would never bring rest down to 0, and dividing by 0 is undefined.
    if (base < 2) return false;
    word digits = 0;
    // Whole division avoids the rounding of a logarithm: 255, 25, 2 and then 0 make three digits.
    // If the largest magnitude is 0 there are no digits, and the left argument becomes empty.
    for (word rest = word(op_largest_magnitude(reg.right.get())); rest != 0; rest /= word(base)) ++digits;
    op_reshape(reg.left, 1, &digits);
    return true;
}

action invert_right(unsigned function) {
    using namespace token;
    const held f = held::immediate(function);
    switch (function) {
    case plus: return apply_swapped(minus);
    case minus:
    case right_tack: return apply(token::code(function));
    case times: return run(times_right);
    case divide:
    case tilde: return run(same_function_right, f);
    case power: return apply(log);
    case log: return apply(power);
    case stile:
    case up: return run(same_value_right, f);
    case token::factorial: return run(binomial_right);
    // A negated left argument names the opposite function: ¯1○ is the arcsine to the sine 1○, and
    // ¯2⌽ turns back what 2⌽ turned.
    case circle:
    case reverse:
    case reverse_first: return run(opposite_left, f);
    case equal:
    case not_equal: require_booleans(); return apply(token::code(function));
    case token::depth:
    case tally: return run(known_left, f);
    case comma:
    case table: return uncatenate(function, unknown::right);
    case iota:
        if (reg.left->rank() == 0) err_signal(err::domain);
        return run(index_of, f);
    case down:
        // An empty left argument drops nothing, so the value is x already.
        if (reg.left->rank() == 1 && reg.left->item_count() == 0) return give(reg.right);
        if (reg.right->rank() == 0) err_signal(err::domain);
        return run(drop_right);
    case transpose: return run(transpose_right, f);
    case decode:
        if (reg.left->rank() > 1) err_signal(err::nonce);
        if (reg.left->rank() == 1) return apply(encode);
        if (!reg.left->is_plain() || !reg.right->is_plain()) err_signal(err::domain);
        // A vector of bases fixes the number of digits, but a single base leaves it open. For
        // whole numbers repeat_base counts the digits exactly; the source gets them from a
        // logarithm.
        return repeat_base() ? apply(encode) : run(digits);
    case encode: return apply(decode);
    case slash:
    case slash_first:
        pock_coerce_slot(reg.left, element_type::boolean);
        return apply(function == slash ? backslash : backslash_first);
    case backslash:
    case backslash_first:
        pock_coerce_slot(reg.left, element_type::boolean);
        return run(function == backslash ? expand_right : expand_first_right, f);
    default: err_signal(err::domain);
    }
}

// invert comes here once f∘B or ⍨ has put the sought argument on the left, so plain cases such as
// x+⍵ can subtract without a swap.
action invert_left(unsigned function) {
    using namespace token;
    const held f = held::immediate(function);
    switch (function) {
    case plus: return apply(minus);
    case minus: return apply(plus);
    case times: return run(times_left);
    case divide: return run(divide_left, f);
    case power: return run(power_left);
    case log: return run(log_left);
    case token::factorial: return run(binomial_left);
    case equal:
    case not_equal: require_booleans(); return apply(token::code(function));
    case token::depth:
    case tally: return run(known_right, f);
    case comma:
    case table: return uncatenate(function, unknown::left);
    case up: return run(take_left);
    case down: return run(drop_left);
    case reverse: return run(rotate_left);
    case reverse_first: return run(rotate_first_left);
    case domino: return run(matrix_left);
    case disclose: return run(pick_left, f);
    case left_tack: return apply(left_tack);
    case transpose:
    case slash:
    case slash_first:
    case backslash:
    case backslash_first: err_signal(err::nonce);
    default: err_signal(err::domain);
    }
}

// Relies on the order of the token codes: one added between plus and not_equal counts as a scalar
// function unless it is excluded here, as comment is.
bool is_scalar_function(held f) {
    return f.bits >= token::plus && f.bits <= token::not_equal && f.bits != token::comment;
}

// Nothing but primitives and arrays: such a function may be tried out on estimates.
bool all_primitive(held function) {
    std::vector<held> parts{function};
    while (!parts.empty()) {
        const held part = parts.back();
        parts.pop_back();
        if (!part.is_pocket()) {
            if (part.bits >= first_system_function) return false;
        } else if (part->kind() == pocket_class::code_cell) {
            const auto cell = part.as<code_cell>();
            parts.insert(parts.end(), {cell->left, cell->right});
            // In a train the code is itself one of the functions, and a cell in that place may
            // contain some. Otherwise it is the token of the operator and needs no look.
            if (cell->code.is_pocket() || cell->type & code_cell::train) parts.push_back(cell->code);
        } else if (!part->is_array()) {
            return false;
        }
    }
    return true;
}

action invert(slot& f, unknown x);

// Seeks x in x f ⍵ as ⍵ f⍨ x.
void turn_round(slot& f, unknown& x) {
    if (x != unknown::left) return;
    // The value has to end up on the right, where a search for the right argument expects it.
    std::swap(reg.left.value, reg.right.value);
    make_operand(f);
    f.set(new_cell(token::commute, f.give()));
    x = unknown::right;
}

action invert_scan(held f, bool first_axis) {
    using enum token::code;
    if (!reg.left.empty()) err_signal(err::syntax);
    const pocket* const p = reg.right.get();
    if (first_axis) return run(scan_first, f);
    // A row with fewer than two items is its own scan.
    if (p->rank() == 0 || p->shape()[p->rank() - 1] < 2) return give(reg.right);
    switch (exec_unwrapped(f).bits) {
    case plus: return run(sums);
    case times: return run(products);
    case minus: return run(alternating_sums);
    case divide: return run(alternating_products);
    case equal:
    case not_equal: {
        const bool same = exec_unwrapped(f).bits == equal;
        pock_coerce_slot(reg.right, element_type::boolean);
        return run(same ? equals : differences);
    }
    default: return run(scan, f);
    }
}

// An outer product can be undone for whatever function has an inverse; of the inner products just
// +.× is handled, by matrix division.
action invert_product(const code_cell* cell, unknown x) {
    if (x == unknown::monadic) err_signal(err::syntax);
    const held first = exec_unwrapped(cell->left), second = exec_unwrapped(cell->right);
    if (first.bits == token::jot) return run(x == unknown::right ? outer_right : outer_left, cell->right);
    if (first.bits != token::plus || second.bits != token::times) err_signal(err::nonce);
    return run(x == unknown::right ? product_right : product_left);
}

action invert_with_axis(slot& f, unknown x) {
    const held axis = f.value.as<code_cell>()->right;
    temp_entry inner{pock_share(exec_unwrapped(f.value.as<code_cell>()->left))};
    if (is_scalar_function(inner.value)) {
        if (x == unknown::monadic) err_signal(err::syntax);
        turn_round(inner, x);
        // With equal ranks there is nothing to spread, so the axis no longer matters.
        if (reg.left->rank() == reg.right->rank()) return invert(inner, x);
        // Adding zeros of the other's shape along the axis stretches the argument of lower rank; f
        // is then inverted without an axis.
        return run(reg.left->rank() < reg.right->rank() ? spread_known : spread_value, inner.value,
                   f.value.as<code_cell>()->right);
    }
    if (!axis.is_pocket() || !axis->is_numeric() || axis->item_count() != 1) err_signal(err::domain);
    temp_entry number{pock_share(axis)};
    const double at = pock_first_to_float(number) - quad_io();
    token::code along_last{};
    switch (inner.value.bits) {
    case token::comma:
    case token::table:
        if (x == unknown::monadic) err_signal(err::domain);
        return uncatenate(f.value, x, at);
    // Once an axis is named, ⌽ and ⊖ do the same, and so do the two forms of / and of \. Each pair
    // becomes the form that works along the last axis.
    case token::reverse:
    case token::reverse_first: along_last = token::reverse; break;
    case token::slash:
    case token::slash_first: along_last = token::slash; break;
    case token::backslash:
    case token::backslash_first: along_last = token::backslash; break;
    default: {
        if (!inner.is_pocket() || inner->kind() != pocket_class::code_cell) err_signal(err::domain);
        const held code = inner.value.as<code_cell>()->code;
        if (code.bits != token::backslash && code.bits != token::backslash_first) err_signal(err::domain);
        inner.set(new_cell(token::backslash, pock_share(inner.value.as<code_cell>()->left)));
    }
    }
    if (along_last != token::none) inner.set(held::immediate(along_last));
    // Lamination, which returned above, is what an axis between two others is for.
    if (at != std::floor(at)) err_signal(err::domain);
    const slot& value = x == unknown::left ? reg.left : reg.right;
    if (!(at >= 0 && at < value->rank())) err_signal(err::rank);
    temp_entry scalar{pock_from_int(std::int32_t(at) + quad_io())};
    // The source moves the axis to the end, inverts there and moves it back: for the first of
    // three axes ⍉ gets 3 1 2 on the way in and 2 3 1 on the way out.
    return run(source_for(x, axis_last, axis_last_right, axis_last_left), inner.value, scalar.value);
}

// f∘g, f⍤g and trains of two.
action invert_pair(unknown x, source monadic, source right, source left, held f, held g) {
    return run(source_for(x, monadic, right, left), f, g);
}

action invert_train(held f, unknown x) {
    const auto cell = f.as<code_cell>();
    // The train f g applies f to the result of g, just as f⍤g does, so it shares those sources.
    if (cell->right.empty()) return invert_pair(x, compose, atop_right, atop_left, cell->left, cell->code);
    if (!exec_is_function(cell->left)) { // A g h
        temp_entry last{pock_share(cell->right)}, middle{pock_share(cell->code)};
        make_operand(middle);
        // A g h applies A∘g to the result of h, so binding A makes it a pair as well.
        temp_entry bound{new_cell(token::jot, pock_share(f.as<code_cell>()->left), middle.give())};
        return invert_pair(x, compose, atop_right, atop_left, bound.value, last.value);
    }
    if (x == unknown::monadic && !all_primitive(f)) err_signal(err::domain);
    // In a fork x reaches two functions at once, so the parts can't be undone one after the other;
    // the answer is approached by steps.
    return run(source_for(x, solve_fork, solve_fork_right, solve_fork_left), f);
}

action invert_repetition(const code_cell* cell, held f, unknown x) {
    if (exec_is_function(cell->right)) { // until something holds: only what stays as it is can have come out
        if (x == unknown::left) err_signal(err::domain);
        return run(x == unknown::monadic ? same_value : same_value_right, f);
    }
    if (x == unknown::left) {
        temp_entry count{pock_share(cell->right)}, once{pock_share(cell->left)};
        // Each repetition feeds its result in as the next right argument, so a left argument can
        // be sought just for a single application.
        if (pock_int(count) != 1) err_signal(err::domain);
        return invert(once, x);
    }
    // Negating the count turns f⍣3 into f⍣¯3, which undoes three applications.
    return run(x == unknown::monadic ? repeat : repeat_right, cell->left, cell->right);
}

action invert_monadic_commute(held operand, held f) {
    // A⍨ gives A for whatever argument, so only A itself can have come out.
    if (!exec_is_function(operand)) return run(constant, operand);
    const held inner = exec_unwrapped(operand);
    // f⍨x is x f x: x+x is undone by halving, x×x by the square root, and other primitives by the
    // solver.
    if (inner.bits == token::plus) return run(halve);
    if (inner.bits == token::times) return run(root);
    if (!all_primitive(f)) err_signal(err::domain);
    return run(solve_fork, f);
}

// A function bound to a space, or applied at a selection: its inverse takes its place there.
action invert_operand(const code_cell* cell, unknown x) {
    const held code = cell->code;
    temp_entry f{pock_share(cell->left)}, place{pock_share(cell->right)};
    turn_round(f, x);
    make_operand(f);
    const held once_back = pock_from_int(-1);
    // Rebuilds the operator around f⍣¯1: f@2 becomes f⍣¯1@2, so the inverse works on the same
    // selection or in the same space as f did.
    f.set(new_cell(token::power_operator, f.give(), once_back));
    return apply(new_cell(code, f.give(), place.give()));
}

action invert_direct_function(held f, unknown x) {
    const std::optional<idiom> which = op_argument_idiom(f);
    // A function that returns the argument sought has the value itself as its answer; a pair of
    // both arguments has to be taken apart.
    if (which == idiom::right && x != unknown::left) return give(reg.right);
    if (which == idiom::left && x == unknown::left) return give(reg.left);
    if (which != idiom::pair || x == unknown::monadic) err_signal(err::domain);
    return run(x == unknown::right ? pair_right : pair_left, f);
}

action invert_each(const code_cell* cell, unknown x) {
    temp_entry f{pock_share(cell->left)};
    turn_round(f, x);
    return run(x == unknown::monadic ? each : each_right, f.value);
}

// Where all that is left to do is to invert a part of f, the loop goes on with that part: for 3∘+ with + and 3 as its
// left argument. Everything else has a routine of its own.
action invert(slot& f, unknown x) {
    for (;;) {
        f.share(exec_unwrapped(f.value));
        if (!f.is_pocket()) {
            const auto function = unsigned(f.value.bits);
            if (x == unknown::monadic) return invert_monadic(function);
            return x == unknown::right ? invert_right(function) : invert_left(function);
        }
        if (f->kind() != pocket_class::code_cell) return invert_direct_function(f.value, x);
        if (f->type & code_cell::train) return invert_train(f.value, x);
        const auto cell = f.value.as<code_cell>();
        switch (cell->code.bits) {
        case cell_code::operand: f.share(cell->left); continue;
        case token::jot:
            if (exec_is_function(cell->left) && exec_is_function(cell->right))
                return invert_pair(x, compose, compose_right, compose_left, cell->left, cell->right);
            if (x != unknown::monadic) err_signal(err::syntax, why::function_does_not_take_left_argument);
            if (exec_is_function(cell->left)) {
                // The value moves left before B takes its place on the right. f changes last,
                // because cell is read through it.
                reg.left.take(reg.right);
                reg.right.share(cell->right);
                f.share(cell->left);
                x = unknown::left;
            } else {
                // For 3∘+ and the value 5 this leaves 3 and 5 as arguments and + as f;
                // invert_right then computes 5-3, or 2.
                reg.left.share(cell->left);
                f.share(cell->right);
                x = unknown::right;
            }
            continue;
        case token::commute:
            if (x == unknown::monadic || !exec_is_function(cell->left))
                return invert_monadic_commute(cell->left, f.value);
            // ⍺ f⍨ x is x f ⍺, so the value goes to the left, the known argument to the right, and
            // the sought side changes too.
            std::swap(reg.left.value, reg.right.value);
            f.share(cell->left);
            x = x == unknown::right ? unknown::left : unknown::right;
            continue;
        case token::backslash:
        case token::backslash_first: return invert_scan(cell->left, cell->code.bits == token::backslash_first);
        case token::product_dot: return invert_product(cell, x);
        case cell_code::in_space: return invert_operand(cell, x);
        case token::at:
            if (x == unknown::left || !exec_is_function(cell->left)) err_signal(err::domain);
            return invert_operand(cell, x);
        case token::each: return invert_each(cell, x);
        case token::power_operator: return invert_repetition(cell, f.value, x);
        case token::rank_operator:
            // f⍤g with a function on the right composes; with an array there it would apply f to
            // cells of some rank, which isn't inverted.
            if (!exec_is_function(cell->right)) err_signal(err::domain);
            return invert_pair(x, compose, atop_right, atop_left, cell->left, cell->right);
        case token::open_bracket: return invert_with_axis(f, x);
        default: err_signal(err::domain);
        }
    }
}

} // namespace

action op_inverse() {
    pock_require_array(reg.right);
    if (!reg.left.empty()) pock_require_array(reg.left);
    // The loop in invert changes this share of f, while the cell in reg.function stays whole until
    // apply or run replaces it.
    temp_entry f{pock_share(reg.function.as<code_cell>()->left)};
    return invert(f, reg.left.empty() ? unknown::monadic : unknown::right);
}

} // namespace zalvor
