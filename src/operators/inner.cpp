// f.g: f between what g gives for the items of a row on the left and a column on the right.
#include "arrays/mixed.h"
#include "core/reduce.h"
#include "memory/pockutil.h"
#include "memory/squeeze.h"
#include "operators/fold.h"
#include "scalar/scal.h"

#include <algorithm>
#include <cmath>

namespace zalvor {

namespace {

using enum element_type;

struct product_layout {
    word rows = 1, columns = 1, left_length = 1, right_length = 1, length;
    unsigned rank = 0;
    word shape[2 * max_rank];

    product_layout() {
        const pocket *left = reg.left.get(), *right = reg.right.get();
        const unsigned left_axes = left->rank() == 0 ? 0 : left->rank() - 1;
        if (left->rank() != 0) left_length = left->shape()[left_axes];
        if (right->rank() != 0) right_length = right->shape()[0];
        for (unsigned i = 0; i < left_axes; ++i) rows = pock_mul_count(rows, shape[rank++] = left->shape()[i]);
        for (unsigned i = 1; i < right->rank(); ++i) columns = pock_mul_count(columns, shape[rank++] = right->shape()[i]);
        if (rank > max_rank) err_signal(err::limit, msg::rank_resultant_array_would_exceed_maximum);
        if (left_length == right_length || left->item_count() == 1)
            length = right_length;
        else if (right->item_count() == 1)
            length = left_length;
        else
            err_signal(err::length);
    }
};

// The general case, in terms of other operators.
action run_model(const product_layout& p) {
    if (reg.right->rank() == 0) return exec_run_apl_source(620, "{⍺⍺/ ⍺ ⍵⍵¨ ⍵}");
    if (reg.left->rank() == 0) return exec_run_apl_source(621, "{⍺⍺⌿ ⍺ ⍵⍵¨ ⍵}");
    if (p.left_length == p.right_length) return exec_run_apl_source(622, "{⍺ (⍺⍺⌿ (⍵⍵¨)⍤¯1)⍤1 255 ⊢ ⍵}");
    if (p.right_length == 1) return exec_run_apl_source(623, "{((¯1↓⍴⍺),1↓⍴⍵)⍴ ⍺ (⍺⍺⌿ (⍵⍵¨)⍤¯1)⍤1 255 ⊢⍬⍴⍵}");
    return exec_run_apl_source(624, "{((¯1↓⍴⍺),1↓⍴⍵)⍴(⍬⍴⍺) (⍺⍺⌿ (⍵⍵¨)⍤¯1)⍤1 255 ⊢ ⍵}");
}

} // namespace

action op_inner_product() {
    if (reg.left.empty()) err_signal(err::syntax, msg::function_requires_left_argument);
    pock_require_nested(reg.left);
    pock_require_nested(reg.right);
    pock_squeeze_slot(reg.left);
    pock_squeeze_slot(reg.right);
    const product_layout p;
    return run_model(p);
}

} // namespace zalvor
