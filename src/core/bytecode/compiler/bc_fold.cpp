// What the compiler can work out by itself: small constants, ranks, operators that only rearrange their arguments, and
// the shapes of idioms.
#include "codes/function_codes.h"
#include "codes/idiom_rows.h"
#include "core/bytecode/compiler/bc_nodes.h"
#include "core/doors/callin.h"
#include "core/parse.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "scalar/scal.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <optional>

namespace zalvor {

namespace {

using kind = bc_node::kind;
using phrase = zalvor::idiom; // a token has that name too
// As a rank it means "can't be told", which is a correct answer everywhere; a wrong number
// wouldn't be, as folds rely on it.
constexpr int unknown = bc_node::unknown;
constexpr word most_items = 1000; // of a constant that is made here

// Idioms have codes of their own from first_idiom on, so they can stand in function nodes and be
// asked for with is_code like a primitive.
constexpr unsigned code_of(idiom which) { return first_idiom + unsigned(which); }

bc_node* part(const bc_node* node, unsigned which) { return node->operands[which]; }
// In a derived node the operator has the place of the function: +/ has + on its left and / in the
// middle.
bool is_derived(const bc_node* f, unsigned operation) {
    return f && f->is == kind::derived && part(f, bc_node::function)->is_code(operation);
}
bool is_monadic(const bc_node* node, unsigned function) {
    return node && node->is == kind::application && !node->selects && !part(node, bc_node::left) &&
           part(node, bc_node::function)->is_code(function);
}

// False also where that cannot be told.
bool is_function(const bc_node* node) {
    return node->is == kind::code || node->is == kind::derived || node->is == kind::nested ||
           (node->is_outer_name() && node->of == bc_kind::function);
}
// Values, outer variables, and nodes that by their kind give a result. For a local name or an
// operand both this and is_function say false, so the folds below leave it alone.
bool is_array(const bc_compilation& c, const bc_node* node) {
    return c.value_of(node) ||
           (node->is_outer_name() ? node->of == bc_kind::variable
                                  : node->is != kind::name && node->is != kind::operand && !is_function(node));
}

// Ranks.

int item_estimate(const bc_compilation& c, const bc_node* node) {
    // For functions that make the number of items into a rank: 2 3⍴y has rank 2 as its left side
    // has two items. The cap keeps large counts within an int; bc_new_apply turns ranks beyond
    // max_rank into unknown.
    if (const held value = c.value_of(node))
        return value->rank() <= 1 ? int(std::min(value->item_count(), most_items)) : unknown;
    if (node->is == kind::strand) return int(node->count);
    return node->rank == 0 ? 1 : unknown;
}

// Scalars extend to the other side: 0 and 2 give 2. Ranks 1 and 2 give unknown, since that hangs
// on the lengths; two unknowns stay unknown by the first line.
int scalar_rank(int a, int b) {
    if (a == b || a == 0) return b;
    return b == 0 ? a : unknown;
}

// A reduction drops one axis, so 2 becomes 1, but a scalar stays one: max(0, 1) - 1 is 0. With a
// left argument the axis stays.
int reduced_rank(const bc_node* left, int b) {
    if (left) return b == 0 ? unknown : b; // windows of several items
    return b == unknown ? unknown : std::max(b, 1) - 1;
}

// The first range holds the scalar functions, which keep the rank, with ≠ as an exception: alone
// it marks first occurrences, one for each major cell, in a vector.
int monadic_rank(const bc_compilation& c, unsigned function, const bc_node* right) {
    using namespace token;
    const int b = right->rank;
    switch (function) {
    case plus ... not_equal:
    case roll:
    case transpose:
    case reverse:
    case reverse_first:
    case domino: return function == not_equal ? 1 : b;
    case depth:
    case tally:
    case enclose: return 0;
    case rho:
    case comma:
    case grade_up:
    case grade_down: return 1;
    case table: return 2;
    // ⍳2 3 is a matrix: one axis for each item on the right.
    case iota: return item_estimate(c, right);
    case down: return b == unknown ? unknown : std::max(b, 1) - 1;
    // A formatted scalar may come out as a scalar or a vector, so 0 tells nothing.
    case format: return b != 0 ? b : unknown;
    default: return unknown;
    }
}

int dyadic_rank(const bc_compilation& c, unsigned function, const bc_node* left, const bc_node* right) {
    using namespace token;
    const int a = left->rank, b = right->rank;
    const bool known = a != unknown && b != unknown;
    // Has to come first: the switch below gives meanings to the remaining functions only.
    if (scal_is_dyadic(function)) return scalar_rank(a, b);
    switch (function) {
    case tilde:
    case roll:
    case grade_up:
    case grade_down:
    case unique:
    case intersection: return 1;
    case reverse:
    case reverse_first:
    case find: return b;
    case depth:
    case tally: return 0;
    case rho: return item_estimate(c, left);
    // The higher rank counts, and two scalars make a vector, hence the 1.
    case comma:
    case table: return known ? std::max({a, b, 1}) : unknown;
    // The cells looked up have one axis fewer than the left side: a matrix on the left (2) and a
    // vector on the right (1) give 1-2+1, a scalar.
    case iota: return known && a >= 1 && b >= a - 1 ? b - a + 1 : unknown;
    // A scalar on the right takes as many axes as the left side has items: 2 3↑5 is a matrix.
    case up:
    case down: return b != 0 ? b : item_estimate(c, left);
    case epsilon: return a;
    case encode: return known ? a + b : unknown;
    case format: return b == unknown ? unknown : std::max(b, 1);
    default: return unknown;
    }
}

// Reductions, scans and ¨ are told from the arguments, with ¨ extending scalars as scalar
// functions do. Other derived functions, and functions that are only known by name, give unknown.
int rank_estimate(const bc_compilation& c, const bc_node* left, const bc_node* f, const bc_node* right) {
    const int b = right->rank;
    if (f->is == kind::code) return left ? dyadic_rank(c, f->number, left, right) : monadic_rank(c, f->number, right);
    if (is_derived(f, token::slash) || is_derived(f, token::slash_first)) return reduced_rank(left, b);
    if (is_derived(f, token::backslash) || is_derived(f, token::backslash_first)) return b;
    if (!is_derived(f, token::each)) return unknown;
    return left ? scalar_rank(left->rank, b) : b;
}

// Constants.

// Whatever fails is left to fail when it runs.
template <class Work> bc_node* constant_from(bc_compilation& c, Work work) {
    temp_entry value;
    {
        // The work runs in a context of its own with fresh modes, so trying it out doesn't disturb
        // what is being executed. The value is declared outside this block to outlive it.
        const exec_context outside;
        exec.modes = {};
        exec.modes.result_expected = 1;
        if (err_guard(work) == 0) value.take(reg.result);
    }
    // Null tells the caller to keep the node, and with it the error at run time.
    return value.is_pocket() && value->is_array() ? c.new_constant(value) : nullptr;
}

// Applies a primitive to constants through the registers, just as the interpreter would. If an
// origin is given, ⎕IO has that value meanwhile.
bc_node* bc_eval_constant(bc_compilation& c, unsigned function, const bc_node* right, const bc_node* left,
                          std::optional<bool> origin = {}) {
    temp_entry other_origin{origin ? pock_bool(*origin) : held{}};
    const auto exchange_origin = [&] {
        if (origin) std::swap(*sysfn_sysvar_slot(sysvar::io), other_origin.value);
    };
    exchange_origin();
    bc_node* const constant = constant_from(c, [&] {
        reg.right.share(c.value_of(right));
        if (left) reg.left.share(c.value_of(left));
        reg.function = held::immediate(function);
        // Anything but act_none means that the application isn't finished here, so it counts as a
        // failure and nothing is folded.
        if (exec_apply_from_loop() != action::act_none) err_signal(err::nonce);
    });
    // Reached after a failure too, as constant_from catches errors, so the caller's ⎕IO comes back
    // in any case.
    exchange_origin();
    return constant;
}

// Whether an array of this shape is small enough to make now. 20 50 gives 1000 items and passes,
// 20 51 gives 1020 and doesn't. An empty shape passes with one item.
bool is_small_shape(held shape) {
    if (!shape->is_numeric() || info_of(shape->element()).floating || shape->rank() > 1 ||
        shape->item_count() > max_rank)
        return false;
    // A double, since a product of several large lengths would overflow an integer.
    double product = 1;
    for (word i = 0; i < shape->item_count(); ++i) {
        const std::int32_t length = pock_item_int(shape.get(), i, -1);
        if (length < 0) return false;
        product *= length;
    }
    return product <= most_items;
}

// An answer only for one single number that is exactly 0 or 1. Null is allowed and gives none, as
// when the origin is not known.
std::optional<bool> truth_of(const bc_compilation& c, const bc_node* node) {
    const held value = node ? c.value_of(node) : held{};
    if (!value || !value->is_numeric() || value->item_count() != 1) return {};
    const double number = pock_item_float(value.get(), 0, -1);
    return number == 0 || number == 1 ? std::optional(number == 1) : std::nullopt;
}

// Needs constants on all sides, and folds functions that only arrange or count items. They don't
// depend on system variables, apart from ⍳, which needs a known ⎕IO.
bc_node* fold_constants(bc_compilation& c, const bc_node* left, unsigned function, const bc_node* right) {
    const held a = left ? c.value_of(left) : held{}, b = c.value_of(right);
    if (!b || (left && !a)) return nullptr;
    bool folds = false;
    switch (function) {
    case token::rho: folds = !a || is_small_shape(a); break;
    case token::comma:
    case token::table: folds = b->item_count() <= most_items && (!a || a->item_count() <= most_items); break;
    case token::enclose:
    case token::tally:
    // Monadic uses only; with a left argument they are other functions.
    case token::transpose: folds = !a; break;
    case token::reverse:
    case token::reverse_first: folds = true; break;
    case token::iota:
        // unit.origin is the value last given to ⎕IO on this road, or null. With 0, ⍳3 becomes 0 1
        // 2; if it isn't known, the switch ends without a fold.
        if (const auto origin = truth_of(c, c.unit->origin); origin && !a && is_small_shape(b))
            return bc_eval_constant(c, function, right, nullptr, origin);
    }
    return folds ? bc_eval_constant(c, function, right, left) : nullptr;
}

// a∘g¨y is (⊂a)g¨y, and f∘a¨y is y f¨⊂a.
bc_node* fold_bound_each(bc_compilation& c, const bc_node* bound, bc_node* each, bc_node* right, word offset) {
    bc_node *const f = part(bound, bc_node::left), *const g = part(bound, bc_node::right);
    const auto on_each = [&](bc_node* function) { return bc_new_derived(c, function, each, nullptr); };
    // Enclosed, the array is a scalar, so ¨ hands the whole of it to each call instead of going
    // through its items.
    const auto enclosed = [&](bc_node* array) {
        return bc_new_apply(c, nullptr, c.function_code(token::enclose), array, 0);
    };
    if (is_function(f) && is_array(c, g)) return bc_new_apply(c, right, on_each(f), enclosed(g), offset);
    return is_array(c, f) && is_function(g) ? bc_new_apply(c, enclosed(f), on_each(g), right, offset) : nullptr;
}

// Applied at once, these need no operator: x f⍨y is y f x, f⍨y is y f y, x f∘g y is x f g y, a∘g y is a g y, and f∘a y
// is y f a. But ~∘a, ∊∘a and ∩∘a stay as they are, since ∘ makes a search table for a.
bc_node* fold_derived(bc_compilation& c, bc_node* left, const bc_node* derived, bc_node* right, word offset) {
    bc_node *const f = part(derived, bc_node::left), *const g = part(derived, bc_node::right);
    // Without a left argument the same node serves on both sides, so it is evaluated once.
    if (is_derived(derived, token::commute) && is_function(f))
        return bc_new_apply(c, right, f, left ? left : right, offset);
    if (!left && is_derived(derived, token::each) && is_derived(f, token::jot))
        return fold_bound_each(c, f, part(derived, bc_node::function), right, offset);
    if (!is_derived(derived, token::jot)) return nullptr;
    // g takes the right argument alone, and f gets x, if there is one, and the result.
    if (is_function(f) && is_function(g))
        return bc_new_apply(c, left, f, bc_new_apply(c, nullptr, g, right, offset), offset);
    // A bound array already fills one side of the function, so there is no plain form with a left
    // argument as well.
    if (left) return nullptr;
    const bool keeps_table = f->is_code(token::tilde) || f->is_code(token::epsilon) || f->is_code(token::intersection);
    if (is_function(f) && is_array(c, g) && !keeps_table) return bc_new_apply(c, right, f, g, offset);
    return is_array(c, f) && is_function(g) ? bc_new_apply(c, f, g, right, offset) : nullptr;
}

// The value or simpler node that an application comes to, or null if it must stay. Used while
// parsing and once more by bc_fold_unit, when more is known.
bc_node* bc_fold_apply(bc_compilation& c, bc_node* left, const bc_node* f, bc_node* right, word offset) {
    if (f->is == kind::derived) return fold_derived(c, left, f, right, offset);
    if (f->is != kind::code) return nullptr;
    // x⊣y is x; x⊢y, ⊢y and ⊣y are y.
    if (f->number == token::left_tack || f->number == token::right_tack)
        return left && f->number == token::left_tack ? left : right;
    // Both leave a simple scalar as it is, and both undo an enclose, so ⊃⊂x is x.
    if (!left && (f->number == token::disclose || f->number == token::up)) {
        if (const held value = c.value_of(right); value && value->is_simple_scalar()) return right;
        return is_monadic(right, token::enclose) ? part(right, bc_node::right) : nullptr;
    }
    return fold_constants(c, left, f->number, right);
}

// Gives a function with a code of its own for known pairs, such as ,/ or ≢∘⍴. The last form starts
// from an idiom code, so its left side must have been matched before.
bc_node* bc_fold_operator(bc_compilation& c, bc_node* left, bc_node* operation, bc_node* right) {
    using namespace token;
    constexpr struct {
        unsigned left, operation, right;
        phrase is;
    } forms[] = {
        {rho, jot, rho, phrase::rank_of_shape},
        {tally, jot, rho, phrase::rank_tally},
        {comma, slash, none, phrase::join},
        {table, slash, none, phrase::join_first},
        {left_tack, slash, none, phrase::left_slash},
        {right_tack, slash, none, phrase::right_slash},
        {left_tack, slash_first, none, phrase::left_slash_bar},
        {right_tack, slash_first, none, phrase::right_slash_bar},
        {code_of(phrase::zero), each, none, phrase::zero_each},
    };
    for (const auto& form : forms)
        if (left->is_code(form.left) && operation->is_code(form.operation) &&
            (right ? right->is_code(form.right) : form.right == none))
            return c.function_code(code_of(form.is));
    if (!operation->is_code(each) || left->is != kind::derived) return nullptr;

    bc_node *const f = part(left, bc_node::left), *const inner = part(left, bc_node::function),
                   *const g = part(left, bc_node::right);
    if (inner->is_code(commute) && is_function(f)) // f⍨¨ is f¨⍨, which fold_derived can do without ⍨
        return bc_new_derived(c, bc_new_derived(c, f, operation, nullptr), inner, nullptr);
    // ↑∘⍴¨ and ⊃∘⍴¨, for which there are idioms as well.
    if (inner->is_code(jot) && g->is_code(rho) && (f->is_code(disclose) || f->is_code(up)))
        return c.function_code(code_of(f->is_code(up) ? phrase::rows_take : phrase::rows_pick));
    return nullptr;
}

// The item that one of `count` names gets. A strand of as many single items hands over the node
// itself, so no array is built and taken apart again; this works for items that aren't constants
// too.
bc_node* fold_item(bc_compilation& c, bc_node* value, unsigned index, unsigned count) {
    if (value->is == kind::strand && value->operands.size() == count &&
        std::ranges::all_of(value->singles, std::identity()))
        return value->operands[index];
    temp_entry array{pock_share(c.value_of(value))};
    // The lengths must agree, but one lone item may serve all names, as in (a b)←5. Whatever else
    // comes is left to the run.
    if (!array || (array->item_count() != 1 && (array->rank() != 1 || array->item_count() != count))) return nullptr;
    temp_entry item{pock_item_at(array, index)};
    return item->is_array() ? c.new_constant(item) : nullptr;
}

// Idioms.

enum class left_is { none, any, zero, one, half, blank };
// One function application in a phrase. Operation 0 means a plain function; {no, plus, slash}
// stands for +/ without a left argument.
struct shape_step {
    left_is left = left_is::none;
    unsigned function = 0, operation = 0;
};
// The steps of a phrase from the left. Inner ones have been matched before, so a step may be an idiom.
struct idiom_shape {
    idiom is;
    // Shorter phrases leave the rest at function 0, where match_shape stops.
    shape_step steps[3];
};

// The first one that fits wins, so a longer phrase stands above its own beginning: x/⍳⍴y above x/⍳y.
constexpr auto idiom_shapes = [] {
    using namespace token;
    using enum left_is;
    constexpr left_is no = left_is::none;
    // An example of a step that is an idiom: in 0=⍴⍴y the ⍴⍴y has become rank_of_shape by the time
    // the = is looked at, so zero_rank asks for that code and not for two ⍴.
    return std::to_array<idiom_shape>({
        {phrase::rank_of_shape, {{no, rho}, {no, rho}}},
        {phrase::rank_tally, {{no, tally}, {no, rho}}},
        {phrase::slash_iota_rho, {{any, slash}, {no, iota}, {no, rho}}},
        {phrase::slash_iota, {{any, slash}, {no, iota}}},
        {phrase::pick_each_enclose, {{any, disclose, each}, {no, enclose}}},
        {phrase::lower_right_pick, {{no, disclose}, {no, reverse}, {no, comma}}},
        {phrase::lower_right_take, {{no, up}, {no, reverse}, {no, comma}}},
        {phrase::upper_right_pick, {{no, disclose}, {no, reverse}}},
        {phrase::upper_right_take, {{no, up}, {no, reverse}}},
        {phrase::zero_shape, {{zero, equal}, {no, rho}}},
        {phrase::zero_rank, {{zero, equal}, {no, code_of(phrase::rank_of_shape)}}},
        {phrase::zero_depth, {{zero, equal}, {no, depth}}},
        {phrase::split_trans_mix, {{no, down}, {no, transpose}, {no, up}}},
        {phrase::split_trans_first, {{no, down}, {no, transpose}, {no, disclose}}},
        {phrase::leading_ones, {{no, plus, slash}, {no, and_, backslash}}},
        {phrase::leading_blanks, {{no, plus, slash}, {no, code_of(phrase::mask_leading_blanks)}}},
        {phrase::mask_leading_blanks, {{no, and_, backslash}, {blank, equal}}},
        {phrase::depth_zero_or_one, {{one, equal}, {no, depth}, {no, comma}}},
        {phrase::depth_one, {{one, equal}, {no, depth}}},
        {phrase::null, {{zero, epsilon}, {no, rho}}},
        {phrase::non_null, {{no, tilde}, {no, code_of(phrase::null)}}},
        {phrase::euler, {{no, power}, {no, circle}}},
        {phrase::first_axis_empty, {{zero, equal}, {no, disclose}, {no, rho}}},
        {phrase::first_axis_not_empty, {{zero, not_equal}, {no, disclose}, {no, rho}}},
        {phrase::round, {{no, token::floor}, {half, plus}}},
    });
}();

// Only constants pass. For a blank the text must be a single space; for numbers the comparison at
// the end gives 0.5 for half, 1 for one and 0 for zero.
bool is_scalar(const bc_compilation& c, const bc_node* node, left_is what) {
    const held value = node ? c.value_of(node) : held{};
    if (!value || !value->is_simple_scalar()) return false;
    if (what == left_is::blank) return value->is_character() && pock_to_u32(value.get()) == U" ";
    return value->is_numeric() && value->element() != element_type::cmpx &&
           pock_item_float(value.get(), 0, -1) == (what == left_is::half ? 0.5 : what == left_is::one);
}

// Whether a node is this step, its left side included: `none` asks for no left argument, `any` for
// some, the others for a constant of that value.
bool is_step(const bc_compilation& c, const bc_node* node, shape_step step) {
    if (!node || node->is != kind::application || node->selects) return false;
    const bc_node *const left = part(node, bc_node::left), *const f = part(node, bc_node::function);
    if (step.operation ? !is_derived(f, step.operation) || !part(f, bc_node::left)->is_code(step.function)
                       : !f->is_code(step.function))
        return false;
    if (step.left == left_is::none) return !left;
    return step.left == left_is::any ? left != nullptr : is_scalar(c, left, step.left);
}

// Changes the node in place, so those who use its value need no change. Its rank and offset stay.
void become(bc_compilation& c, bc_node* node, idiom which, bc_node* left, bc_node* right,
            std::vector<bc_node*> absorbed) {
    // Only nodes whose value nobody else takes may be given here, as that value is no longer made.
    for (bc_node* const inner : absorbed) *inner = {.is = kind::constant}; // makes no code
    node->is = kind::application;
    node->operands = {left, c.function_code(code_of(which)), right};
}

// Goes down the right-hand sides, one step each, and changes nothing until all have matched. For
// x/⍳⍴y it passes /, ⍳ and ⍴, absorbs the last two and ends at y; the node then applies
// slash_iota_rho to x and y.
bool match_shape(bc_compilation& c, bc_node* node, const idiom_shape& shape) {
    std::vector<bc_node*> absorbed;
    bc_node* inner = node;
    for (const shape_step& step : shape.steps) {
        if (step.function == 0) break;
        // An inner value with a second user must still be made, so it can't be absorbed. The outer
        // node itself may have many.
        if (!is_step(c, inner, step) || (inner != node && inner->uses != 1)) return false;
        if (inner != node) absorbed.push_back(inner);
        inner = part(inner, bc_node::right);
    }
    // A left side stays an argument only if it may be anything; a fixed one like the 0 in 0=⍴y is
    // part of the idiom's meaning.
    become(c, node, shape.is, shape.steps[0].left == left_is::any ? part(node, bc_node::left) : nullptr, inner,
           absorbed);
    return true;
}

// Used once, so the node can vanish into an idiom.
bool is_sole(const bc_node* node, unsigned function) { return is_monadic(node, function) && node->uses == 1; }

// 0=⎕NC'x', where x is the left argument.
void match_argument_test(bc_compilation& c, bc_node* node) {
    // With = the question is whether the argument is missing, with ≠ whether it is there; the flag
    // keeps which.
    const bool equal = is_step(c, node, {left_is::zero, token::equal});
    bc_node* const asking = part(node, bc_node::right);
    // unit.left has to be there before the name is compared below, since unit.alpha may otherwise
    // be no variable at all.
    if ((!equal && !is_step(c, node, {left_is::zero, token::not_equal})) ||
        !is_sole(asking, sysfn_function_code(u"NC")) || !c.unit->left)
        return;
    const held name = c.value_of(part(asking, bc_node::right));
    if (!name || !name->is_character() || name->rank() > 1) return;
    if (pock_to_u16(name.get()) != (c.unit->direct() ? u"⍺" : c.entry(c.unit->alpha)->text())) return;
    *asking = {.is = kind::name, .number = c.unit->alpha};
    *node = {.is = kind::argument_test, .operands = {asking}, .flag = equal};
}

// Looks at a node after those that it takes its values from, so inner phrases are idioms already.
void bc_match_idioms(bc_compilation& c, bc_node* node) {
    if (node->is == kind::index && node->operands.size() == 2 && !node->selects) {
        bc_node *const array = node->operands[0], *const grade = node->operands[1];
        const bool up = is_sole(grade, token::grade_up);
        // x[⍋x] becomes a sort. Both sides have to be the same node, which makes sure that it is
        // the same value and not just the same name.
        if ((up || is_sole(grade, token::grade_down)) && part(grade, bc_node::right) == array)
            become(c, node, up ? phrase::sort_up_vector : phrase::sort_down_vector, nullptr, array, {grade});
        return;
    }
    // any_of stops at the first shape that fits, which is what gives the order of the table its
    // meaning.
    if (node->is != kind::application ||
        std::ranges::any_of(idiom_shapes, [&](const idiom_shape& s) { return match_shape(c, node, s); }))
        return;
    bc_node *const left = part(node, bc_node::left), *const right = part(node, bc_node::right);
    // Two phrases with a split on the left, which the table can't describe as it follows
    // right-hand sides only: (↓x)⍳↓y, and (↓x)~¨' '.
    if (is_step(c, node, {left_is::any, token::iota}) && is_sole(left, token::down) && is_sole(right, token::down))
        become(c, node, phrase::matrix_iota, part(left, bc_node::right), part(right, bc_node::right), {left, right});
    else if (is_step(c, node, {left_is::any, token::tilde, token::each}) && is_sole(left, token::down) &&
             is_scalar(c, right, left_is::blank))
        become(c, node, phrase::no_blank_split, nullptr, part(left, bc_node::right), {left});
    else
        match_argument_test(c, node);
}

// Tries the folds again on a finished node. Null means that it stays.
bc_node* fold_node(bc_compilation& c, bc_node* node) {
    if (node->selects) return nullptr;
    switch (node->is) {
    case kind::application:
        if (!part(node, bc_node::right)) return nullptr;
        return bc_fold_apply(c, part(node, bc_node::left), part(node, bc_node::function), part(node, bc_node::right),
                             node->offset);
    case kind::item_of: return fold_item(c, node->operands[0], node->number, node->count);
    case kind::derived:
        // The flag is set where bc_new_derived was told not to fold, and that holds here as well.
        return node->flag ? nullptr
                          : bc_fold_operator(c, part(node, bc_node::left), part(node, bc_node::function),
                                             part(node, bc_node::right));
    default: return nullptr;
    }
}

} // namespace

// May give back a node that exists already, such as y for ⊢y, so a caller must not take the result
// for a fresh application.
bc_node* bc_new_apply(bc_compilation& c, bc_node* left, bc_node* function, bc_node* right, word offset) {
    if (bc_node* const folded = bc_fold_apply(c, left, function, right, offset)) return folded;
    const int rank = rank_estimate(c, left, function, right);
    return c.add({.is = kind::application,
                  .operands = {left, function, right},
                  .rank = rank > int(max_rank) ? unknown : rank,
                  .offset = offset});
}

// What was asked for with `fold` is kept in the flag, so that bc_fold_unit doesn't undo it later.
bc_node* bc_new_derived(bc_compilation& c, bc_node* left, bc_node* operation, bc_node* right, bool fold) {
    if (bc_node* const folded = fold ? bc_fold_operator(c, left, operation, right) : nullptr) return folded;
    return c.add({.is = kind::derived, .operands = {left, operation, right}, .flag = !fold});
}

// Makes one constant if all items are constants, else a strand node. `singles` tells which items
// count as one; the others are vectors whose items join in.
bc_node* bc_fold_strand(bc_compilation& c, std::vector<bc_node*> items, std::vector<bool> singles) {
    if (items.size() > 1 && std::ranges::all_of(items, [&](const bc_node* item) { return bool(c.value_of(item)); })) {
        bc_node* const constant = constant_from(c, [&] {
            reg.result.share(c.value_of(items.back()));
            // From the right, as the interpreter forms strands. For a b c the result starts as c,
            // then b is put in front of it, then a.
            for (std::size_t i = items.size() - 1; i-- != 0;) {
                reg.left.take(reg.result);
                reg.result.share(c.value_of(items[i]));
                // The flag of the last item matters in the first round only; after that the right
                // part is a strand already.
                if (exec_form_strand(singles[i], i + 2 == items.size() && singles.back(), false) != action::act_none)
                    err_signal(err::nonce);
            }
        });
        if (constant) return constant;
    }
    std::uint32_t count = 0;
    // An item that isn't single must be a constant, because its length is needed here: the
    // constant 1 2 3 and a single x make 4.
    for (std::size_t i = 0; i < items.size(); ++i)
        count += singles[i] ? 1 : std::uint32_t(c.value_of(items[i])->item_count());
    return c.add(
        {.is = kind::strand, .operands = std::move(items), .count = count, .rank = 1, .singles = std::move(singles)});
}

bc_node* bc_new_item(bc_compilation& c, bc_node* value, unsigned index, unsigned count, word offset) {
    if (bc_node* const folded = fold_item(c, value, index, count)) return folded;
    // A scalar gives its one item to every name, so the index doesn't matter.
    if (value->rank == 0) return bc_new_apply(c, nullptr, c.function_code(token::disclose), value, offset);
    return c.add({.is = kind::item_of, .operands = {value}, .number = index, .count = count, .offset = offset});
}

// Jumps if the condition equals `truth`. A known condition needs no test: for :While 1, which
// jumps on false, nothing is added at all, while :While 0 becomes a plain jump.
void bc_jump_when(bc_compilation& c, bc_node* condition, bool truth, bc_node* label, word offset) {
    const std::optional<bool> known = truth_of(c, condition);
    if (!known)
        c.add({.is = kind::conditional_jump, .operands = {condition}, .flag = truth, .offset = offset, .other = label});
    else if (*known == truth)
        c.add({.is = kind::jump, .other = label});
}

// The index of the list that has the name is its rank; names in none of them, or codes without a
// name, give unknown.
int bc_system_rank(unsigned code, sysname_kind of) {
    // The names whose values are scalars, vectors and matrices. A blank ends each name, also the last.
    constexpr std::u16string_view by_rank[] = {
        u"⎕EN ⎕OFF ⎕WA ⎕FAVAIL ⎕TID ⎕EXCEPTION ⎕NULL ⎕THIS ⎕CT ⎕DIV ⎕IO ⎕PP ⎕PW ⎕RTL ⎕SE ⎕ML ⎕WX ⎕FR ⎕DCT ",
        u"⎕A ⎕AI ⎕AV ⎕D ⎕LC ⎕TC ⎕TS ⎕Á ⎕AN ⎕FNUMS ⎕DM ⎕SI ⎕SD ⎕NSI ⎕NNUMS ⎕XSI ⎕TNUMS ⎕RSI ⎕TRAP ⎕WSID ⎕PATH ⎕USING "
        u"⎕AVU ",
        u"⎕FNAMES ⎕STACK ⎕NNAMES ⎕SM ",
    };
    const std::u16string name = sysfn_name_by_code(std::uint8_t(code), of);
    for (int rank = 0; !name.empty() && rank < std::ssize(by_rank); ++rank)
        if (by_rank[rank].find(name + u' ') != std::u16string_view::npos) return rank;
    return unknown;
}

// What a fold makes takes the place of the node that it stands for.
void bc_fold_unit(bc_compilation& c) {
    bc_unit& unit = *c.unit;
    unit.origin = nullptr; // what ⎕IO is at the end of the code says nothing about its beginning
    // The list is emptied first and filled again in order. A fold adds its new nodes to it while
    // it works, so they land where the old node stood, after their operands and before their
    // users.
    for (bc_node* const node : std::exchange(unit.nodes, {})) {
        // Operands come earlier in the list, so they have been folded by now, and one that was
        // replaced is exchanged for its replacement. This may make a fold possible that wasn't
        // before.
        for (bc_node*& operand : node->operands) operand = bc_resolved(operand);
        if (bc_node* const folded = fold_node(c, node)) {
            node->replaced = true;
            node->other = folded;
        } else {
            unit.nodes.push_back(node);
        }
    }
    // Only now, as folding changes who uses what and the idioms rely on the counts.
    bc_count_uses(unit);
    for (bc_node* const node : unit.nodes) bc_match_idioms(c, node);
}

} // namespace zalvor
