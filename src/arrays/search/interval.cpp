/*
 * Finds, for each cell of the right argument, how many cells of the sorted left argument are not
 * greater, and adds the index origin less one. prim_interval_index squeezes both arguments and
 * chooses the way: non-empty real numbers against a vector go to find_numbers, which reads the
 * answers from a table or bisects, and everything else goes to find_cells, which grades both
 * arguments together. A left argument out of order ends in a domain error.
 */
#include "arrays/search/interval.h"

#include "arrays/cat.h"
#include "arrays/mixed.h"
#include "arrays/search/grade.h"
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/heap/stretches.h"
#include "memory/values/acc.h"
#include "memory/values/number_types.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <vector>

namespace zalvor {

namespace {

using enum element_type;

[[noreturn]] void not_sorted() { err_signal(err::domain, why::left_argument_must_be_sorted_ascending); }

// Calls body(out) with the result's items, in the narrowest type that holds the highest answer.
template <class Body> void with_result(unsigned rank, const word* shape, word highest, Body body) {
    const element_type type = type_for_numbers_up_to(double(std::int64_t(highest))); // it may be -1
    // This replaces the result register, so a caller must first move out anything it still needs
    // from there.
    pocket* const result = pock_new_shaped(reg.result, type, rank, shape);
    switch (type) {
    case int8: return body(result->data<std::int8_t>());
    case int16: return body(result->data<std::int16_t>());
    case int32: return body(result->data<std::int32_t>());
    default: return body(result->data<double>());
    }
}

// Whole numbers close together: what a table says for each number between the first and the last.
template <class Out>
void look_up(Out* out, const std::int32_t* sorted, word n, const std::int32_t* x, word count, word below) {
    // Needs a sorted list that is not empty. For 3 5 5 9 and below = 0 the table is 1 1 3 3 3 3 4:
    // 6 finds 3, 100 is held down to 9 and finds 4, and 2 lies before the table and gets 0.
    // Differences are taken in 64 bits, as those of two int32 can overflow.
    const std::int64_t first = sorted[0], last = sorted[n - 1];
    std::vector<Out> table(word(last - first + 1));
    for (word i = 0, at = 0; at < table.size(); ++at) {
        while (i < n && sorted[i] - first <= std::int64_t(at)) ++i;
        table[at] = Out(std::int64_t(below + i));
    }
    ws_in_stretches(count, [=, found = table.data()](word start, word end) {
        for (word i = start; i < end; ++i)
            out[i] = x[i] < first ? Out(std::int64_t(below)) : found[std::min<std::int64_t>(x[i], last) - first];
    });
}

// Several numbers go through the halvings side by side, so that none waits for the memory or for a guess of the branch.
template <class Out, class T> void bisect(Out* out, const T* sorted, word n, const T* x, word count, word below) {
    constexpr word together = 16;
    for (word first = 0; first < count; first += together) {
        ws_work_on();
        const word m = std::min(together, count - first);
        word passed[together] = {}; // so many items are not greater
        // The answer stays between passed and passed + rest, so the index never leaves the list.
        // With 1 3 5 7 9 and x = 7 the halves are 3, 1 and 1, and passed goes 3, 4, 4. The
        // comparison becomes a mask of all ones or zeros, and equal items count as passed.
        for (word rest = n; rest != 0; rest /= 2) {
            const word half = (rest + 1) / 2;
            for (word i = 0; i < m; ++i) passed[i] += half & -word(sorted[passed[i] + half - 1] <= x[first + i]);
        }
        for (word i = 0; i < m; ++i) out[first + i] = Out(std::int64_t(below + passed[i]));
    }
}

template <class T> void find_numbers(element_type type, word below) {
    for (slot* const s : {&reg.left, &reg.right})
        if (s->get()->element() != type) pock_coerce_slot(*s, type);
    const word n = reg.left->item_count(), count = reg.right->item_count();
    // Equal neighbours are allowed. This comes before the choice below, which takes the last item
    // less the first as the span of the list.
    if (!std::is_sorted(reg.left->data<T>(), reg.left->data<T>() + n)) not_sorted();
    with_result(reg.right->rank(), reg.right->shape(), below + n, [=](auto* out) {
        const T *const sorted = reg.left->data<T>(), *const x = reg.right->data<T>();
        // The table has to pay for itself: a list from 0 to 999 gets one for 500 numbers to be
        // found, but not for 400, where bisecting is used.
        if constexpr (sizeof(T) == 4)
            if (word(std::int64_t(sorted[n - 1]) - sorted[0]) < std::max<word>(256, 2 * count))
                return look_up(out, sorted, n, x, count, below);
        bisect(out, sorted, n, x, count, below);
    });
}

// Any cells: sorted together, each one comes after those that are not greater.
void find_cells(word below) {
    // The last cell_rank axes of the right argument form one cell, and the axes before them shape
    // the result. If there are none of those, the whole argument is one cell and count is 1.
    const unsigned cell_rank = reg.left->rank() - 1, rank = reg.right->rank() - cell_rank;
    const word n = reg.left->shape()[0];
    word shape[max_rank], list[max_rank];
    std::copy_n(reg.right->shape(), reg.right->rank(), shape);
    const word count = list[0] = pock_shape_count(rank, shape);
    std::copy_n(shape + rank, cell_rank, list + 1);
    prim_reshape_keep_items(cell_rank + 1, list);
    reg.right.take(reg.result);
    prim_catenate_axis(0, false);
    reg.right.take(reg.result);
    grade_monadic(grade_direction::up, 0);
    temp_entry grade;
    grade.take(reg.result);
    with_result(rank, shape, below + n, [&](auto* out) {
        // Grading keeps equal cells in order, and the left ones were put first. For 'ac' and 'bca'
        // the grade of 'acbca' is 0 4 2 1 3, which gives 1 2 1 when below is 0. Indices under n
        // must turn up as 0, 1, 2 and so on, or the left argument was not sorted.
        local_acc next(grade, value_type::unsigned64);
        for (word i = 0, seen = 0; i < n + count; ++i) {
            next.next();
            if (next.unsigned64 >= n)
                out[next.unsigned64 - n] = std::remove_pointer_t<decltype(out)>(std::int64_t(below + seen));
            else if (next.unsigned64 != seen++)
                not_sorted();
        }
    });
}

} // namespace

action prim_interval_index() {
    prim_enclose_ref_in_slot(reg.left);
    prim_enclose_ref_in_slot(reg.right);
    if (reg.left->rank() == 0 || reg.left->rank() > reg.right->rank() + 1) err_signal(err::rank);
    pock_squeeze_slot(reg.left);
    pock_squeeze_slot(reg.right);
    // The answer for a cell that comes before the whole list. With origin 0 it wraps around as a
    // word, and so the results are cast through int64 to become -1.
    const word below = word(quad_io() - 1);
    const auto has_numbers = [](const slot& s) {
        return s->is_numeric() && s->element() <= float64 && s->item_count() != 0;
    };
    // Empty arguments must go to find_cells, since find_numbers reads the first and last items of
    // the list.
    if (reg.left->rank() != 1 || !has_numbers(reg.left) || !has_numbers(reg.right))
        find_cells(below);
    else if (reg.left->element() == float64 || reg.right->element() == float64)
        find_numbers<double>(float64, below);
    else
        find_numbers<std::int32_t>(int32, below);
    return action::act_none;
}

} // namespace zalvor
