#include "operators/stencil/stencil_operand.h"

#include "memory/values/pockutil.h"
#include "operators/operands/operand_body.h"
#include "operators/operands/whole_arrays.h"
#include "operators/stencil/stencil_sums.h"
#include "scalar/scal.h"

namespace zalvor {

namespace {

struct known_operand {
    enum { unknown, gathers, reduces, weighs } does = unknown;
    window_form form = window_form::whole;
    unsigned function = token::none; // that reduces, or that compares the threshold with a weighted sum
    temp_entry weights, threshold;
    unsigned weights_rank = 2;

    // {⍵} {⊢⍵} {,⍵} {⊂⍵} gather, {+/,⍵} and for a vector {+/⍵} reduce. {+/,w×⍵} weighs, and so does {+/⍪w×⍤2⊢⍵} with
    // several planes of weights. The reader takes the last token first.
    void read(body_reader body) {
        using namespace token;
        if (!body.take(special::omega)) return;
        const unsigned last = body.take_any({right_tack, comma, enclose, slash, times});
        if (body.at_start() && last != slash && last != times) {
            does = gathers;
            if (last == comma) form = window_form::ravelled;
            if (last == enclose) form = window_form::enclosed;
        } else if (last == comma ? body.take({slash}) : last == slash && reg.right->rank() == 1) {
            read_reduction(body);
        } else if (last == times) {
            stencil_match_weighted(body, comma);
        } else if (last == right_tack && op_is_number(body.take_constant(), 2) && body.take({times, rank_operator})) {
            weights_rank = 3;
            stencil_match_weighted(body, table);
        }
    }

  private:
    void read_reduction(body_reader& body) {
        using namespace token;
        const bool bits = reg.right->element() == element_type::boolean;
        function = bits ? body.take_any({plus, or_, and_, equal, not_equal}) : body.take_any({plus});
        if (function != none && body.at_start()) does = reduces;
    }

    // What stands before the ×: +/,w or +/⍪w, and before that perhaps a threshold with its comparison.
    void stencil_match_weighted(body_reader& body, token::code flatten) {
        using namespace token;
        weights.share(body.take_variable());
        if (weights.empty() || weights->rank() == 0 || !body.take({plus, slash, flatten})) return;
        function = body.take_any({less, less_equal, equal, greater_equal, greater, not_equal});
        if (function != none) {
            threshold.share(body.take_constant());
            if (threshold.empty()) threshold.share(body.take_variable());
            if (threshold.empty()) return;
        }
        if (body.at_start()) does = weighs;
    }
};

// A window that is longer than an axis of a matrix is left to the general road.
bool windows_fit(const stencil_geometry& g) {
    return g.axes != 2 || (g.axis[0].size <= g.axis[0].length && g.axis[1].size <= g.axis[1].length);
}

void apply_to_result(held left, unsigned function) { // takes over the reference
    reg.left.set(left);
    reg.right.take(reg.result);
    static_cast<void>(scal_dyadic(function)); // plain data: no APL code runs
}

bool gather(const known_operand& f, stencil_geometry& g) {
    if (reg.right->is_nested() || g.windows() == 0 || !windows_fit(g)) return false;
    stencil_pad(g);
    stencil_copy(g, f.form);
    return true;
}

// What the logical functions make of a window follows from the number of its ones.
bool reduce(const known_operand& f, stencil_geometry& g) {
    if (!op_has_real_items(reg.right.get()) || g.windows() == 0 || !windows_fit(g) || !stencil_sum(g)) return false;
    switch (f.function) {
    case token::or_: apply_to_result(pock_bool_zero(), token::less); break;
    case token::and_: apply_to_result(pock_from_u64(g.window_size()), token::equal); break;
    case token::equal:
    case token::not_equal:
        apply_to_result(pock_from_int(2), token::stile);
        apply_to_result(pock_bool(f.function == token::not_equal || g.window_size() % 2), token::equal);
    }
    return true;
}

// Whatever doesn't suit is no error yet: × extends a single weight, for example.
bool stencil_weighted_setup(const known_operand& f, const stencil_geometry& g) {
    const pocket* const weights = f.weights.get();
    if (weights->rank() != f.weights_rank || weights->item_count() == 0 || !windows_fit(g)) return false;
    const word* const plane = weights->shape() + f.weights_rank - 2;
    if (plane[0] != g.axis[0].size || plane[1] != g.axis[1].size) return false;
    if (!op_has_real_items(weights) || !op_has_real_items(reg.right.get())) return false;
    return f.threshold.empty() || (f.threshold->rank() == 0 && op_has_real_items(f.threshold.get()));
}

bool weigh(known_operand& f, stencil_geometry& g) {
    if (g.axes != 2 || !stencil_weighted_setup(f, g) || !stencil_weighted_sum(g, f.weights)) return false;
    if (f.threshold) apply_to_result(f.threshold.give(), f.function);
    return true;
}

} // namespace

bool stencil_apply_known(held operand, stencil_geometry& g) {
    known_operand f;
    f.read(body_reader(operand));
    switch (f.does) {
    case known_operand::gathers: return gather(f, g);
    case known_operand::reduces: return reduce(f, g);
    case known_operand::weighs: return weigh(f, g);
    default: return false;
    }
}

} // namespace zalvor
