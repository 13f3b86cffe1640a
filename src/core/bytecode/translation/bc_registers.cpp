/*
 * Keeps track of what waits while a phrase is read from right to left, with outer levels set aside
 * in the program and found again by index. join gathers values and form_strand makes one of them,
 * which has to happen before apply, as that takes nothing but left[0]. open and back_to_outer
 * change level and depth together, so calls to them must balance.
 */
#include "core/bytecode/translation/bc_registers.h"

#include "core/bytecode/translation/bc_application.h"

namespace zalvor {

void bc_registers::join(const bc_list_item& value) {
    constexpr unsigned most_parts = 64; // of a strand: more are joined now, and their cells are free again
    level.left.push_back(value);
    assigned = false;
    if (level.left.size() <= most_parts) return;
    mark();
    form_strand();
}

void bc_registers::form_strand() {
    if (level.left.size() < 2) return;
    // Values were pushed from right to left, so the reverse iterators give the written order: for
    // a b c, left holds c, b, a.
    level.left = {w.emit_strand({level.left.rbegin(), level.left.rend()}, false)};
    w.mark(level, w.here().token); // not `at`, which may have passed the marker of an idiom
}

bc_list_item bc_registers::take_left() {
    const bc_list_item value = level.left.empty() ? bc_list_item{} : level.left[0];
    level.left.clear();
    return value;
}

void bc_registers::apply(bc_wanted wanted) {
    if (!level.right.operand.present()) throw bc_gives_up{};
    const bc_list_item x = level.left.empty() ? bc_list_item{} : level.left[0];
    const bc_list_item value = bc_write_application(w, level.function, x, level.right, wanted);
    level.function = {};
    level.right = {};
    level.left = {value};
    level.left[0].single = true;
}

void bc_registers::finish_pending(bc_wanted wanted) {
    form_strand();
    if (!level.function) return;
    apply(wanted);
    mark();
}

void bc_registers::open(opening by) {
    constexpr unsigned deepest_nesting = 32;
    if (++depth > deepest_nesting) throw bc_gives_up{};
    const std::uint16_t offset = level.statement_offset;
    level = {by, w.keep_level(level), std::uint16_t(at), offset};
    --at;
}

void bc_registers::back_to_outer() {
    level = w.program.levels[level.outer];
    --depth;
}

bool bc_registers::is_target() const {
    const bc_level* l = &level;
    while (l->by == opening::semicolon) l = &w.program.levels[l->outer];
    return w.program.levels[l->outer].target;
}

// Semicolons nest: in x[i;j] the level of i lies within that of j. `first` is i, one step outwards
// finds j, and the last step leaves the bracket.
std::vector<bc_list_item> bc_registers::take_indices(const bc_list_item& first) {
    std::vector<bc_list_item> indices{first};
    while (level.by == opening::semicolon) {
        back_to_outer();
        indices.push_back(take_left());
    }
    back_to_outer();
    return indices;
}

} // namespace zalvor
