// ∘.g: every item of the left argument meets every item of the right one.
#include "arrays/mixed.h"
#include "core/parse.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "operators/op.h"
#include "operators/reduce/bits.h"
#include "scalar/scal.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace zalvor {

namespace {

struct outer_frame : op_frame {
    word left_index, right_index; // 9, 10
    word left_items, right_items; // 11, 12
};
outer_frame* frame() { return si_top<outer_frame>(); }

action outer_loop(bool operand_done) {
    for (;; operand_done = false) {
        if (!operand_done) {
            reg.left.share(frame()->left);
            reg.left.set(pock_item_at(reg.left, frame()->left_index));
            reg.right.share(frame()->right);
            reg.right.set(pock_item_at(reg.right, frame()->right_index));
            reg.function = pock_share(frame()->cell.as<code_cell>()->right);
            PASS_ON(exec_apply_function(false));
        }
        outer_frame* f = frame();
        f->result->items()[f->left_index * f->right_items + f->right_index] = reg.result.give();
        if (++f->right_index < f->right_items) continue;
        f->right_index = 0;
        if (++f->left_index >= f->left_items) return op_finish_collect();
    }
}

// Every item of the left argument, as often as there are items on the right.
template <class T> void repeat_items(const pocket* from, pocket* to, word times) {
    const T* item = from->data<T>();
    T* out = to->data<T>();
    for (word i = 0, n = from->item_count(); i < n; ++i) out = std::fill_n(out, times, item[i]);
}

// Booleans: a row of the result is one of two, as the item on the left is 0 or 1.
void combine_bits(unsigned truth, unsigned rank, const word* shape) {
    const word columns = reg.right->item_count(), words = (columns + 63) / 64;
    std::vector<word> row(2 * words);
    const std::uint8_t* const right = reg.right->data();
    for (const unsigned left : {0u, 1u})
        for (word i = 0; i < words; ++i) {
            word bits = 0;
            std::memcpy(&bits, right + 8 * i, std::min<word>(8, (columns + 7) / 8 - 8 * i));
            const unsigned on_zero = truth >> (3 - 2 * left) & 1, on_one = truth >> (2 - 2 * left) & 1;
            row[left * words + i] = (on_one ? bits : 0) | (on_zero ? ~bits : 0);
        }
    pock_new_shaped(reg.result, element_type::boolean, rank, shape);
    for (word i = 0, n = reg.left->item_count(); i < n; ++i) {
        const word* const from = &row[bit_at(reg.left->data(), i) ? words : 0];
        pock_copy_bits(reg.result->data(), i * columns, reinterpret_cast<const std::uint8_t*>(from), 0, columns);
    }
}

// A scalar function runs once, on both arguments stretched to the shape of the result.
action scalar_product(unsigned function, unsigned rank, const word* shape) {
    if (reg.left->element() == element_type::boolean && reg.right->element() == element_type::boolean &&
        op_truth_table(function) != 0 && rank != 0) {
        combine_bits(op_truth_table(function), rank, shape);
        return action::act_none;
    }
    op_repeat_items(reg.left, reg.right->item_count(), rank, shape);
    prim_reshape_to(rank, shape);
    reg.right.take(reg.result);
    return scal_dyadic(function);
}

action outer_product() {
    if (reg.left.empty()) err_signal(err::syntax, msg::function_requires_left_argument);
    pock_require_nested(reg.left);
    pock_require_nested(reg.right);
    const unsigned left_rank = reg.left->rank(), rank = left_rank + reg.right->rank();
    if (rank > max_rank) err_signal(err::limit, msg::rank_resultant_array_would_exceed_maximum);
    const word left_items = reg.left->item_count(), right_items = reg.right->item_count();
    const word count = pock_mul_count(left_items, right_items);
    word shape[max_rank];
    std::copy_n(reg.right->shape(), rank - left_rank, std::copy_n(reg.left->shape(), left_rank, shape));

    const held operand = exec_unwrapped(reg.function.as<code_cell>()->right);
    if (operand.is_immediate() && scal_is_dyadic(unsigned(operand.bits)) && count != 0 && reg.left->is_plain() &&
        reg.right->is_plain())
        return scalar_product(unsigned(operand.bits), rank, shape);

    pocket* result = pock_new(element_type::nested, rank, count);
    std::copy_n(shape, rank, result->shape());
    reg.result.set(result);
    op_push_frame<outer_frame>(token::product_dot);
    // Of empty arguments the prototypes meet once: what comes of it is the result's prototype.
    frame()->left_items = count == 0 ? 1 : left_items;
    frame()->right_items = count == 0 ? 1 : right_items;
    return outer_loop(false);
}

} // namespace

void op_repeat_items(slot& s, word times, unsigned rank, const word* shape) {
    if (s->element() == element_type::boolean) pock_coerce_slot(s, element_type::int8);
    const element_type type = s->element();
    temp_entry stretched;
    pock_new_shaped(stretched, type, rank, shape);
    switch (info_of(type).bytes) {
    case 1: repeat_items<std::uint8_t>(s.get(), stretched.get(), times); break;
    case 2: repeat_items<std::uint16_t>(s.get(), stretched.get(), times); break;
    case 4: repeat_items<std::uint32_t>(s.get(), stretched.get(), times); break;
    case 8: repeat_items<std::uint64_t>(s.get(), stretched.get(), times); break;
    default: repeat_items<complex_value>(s.get(), stretched.get(), times); break;
    }
    s.take(stretched);
}

action op_product_start() {
    const code_cell* cell = reg.function.as<code_cell>();
    if (cell->left == held::immediate(token::jot)) return outer_product();
    return op_inner_product();
}

action op_outer_resume() { return outer_loop(true); }

} // namespace zalvor
