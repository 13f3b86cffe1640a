/*
 * Checks and rebuilds a value on its way to become ⎕TRAP, and swaps the current one out and back
 * while a block localises it. trap_validate_spec judges by depth whether it was given one entry or
 * a list, has checked_entry build a fresh copy of each entry, and fills reg.work as its last step,
 * so an error halfway leaves that register as it was. trap_save_for_block and trap_restore_saved
 * belong together: the second takes apart the pair that the first has made.
 */
#include "spaces/trap.h"

#include "codes/err.h"
#include "memory/constants.h"
#include "memory/heap/region.h"
#include "memory/values/acc.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "spaces/records/variable_slots.h"
#include "spaces/stack.h"
#include "spaces/thread.h"

#include <algorithm>

namespace zalvor {

namespace {

// Depth as ≡ shows it, negative when items differ; what lies deeper than a trap can be is not looked at.
int signed_depth(const pocket* p, int limit = 4) {
    // A plain scalar counts 0, a plain array 1. In 11 'C' '→0' the items have depths 0, 0 and 1:
    // the third differs from the others, so the result is -2.
    if (p->is_plain()) return p->rank() != 0;
    if (!p->is_nested() || limit == 0) return 0;
    const held* items = p->items();
    // An empty nested array still has a prototype in its first place, and takes its depth from
    // that.
    const word count = std::max<word>(p->item_count(), 1);
    int deepest = 0;
    bool even = true;
    for (word i = 0; i < count; ++i) {
        const int depth = signed_depth(items[i].get(), limit - 1);
        if (depth < 0 || (i != 0 && std::abs(depth) != deepest)) even = false;
        deepest = std::max(deepest, std::abs(depth));
    }
    return even ? deepest + 1 : -(deepest + 1);
}

held enclosed(held item) { // a one-item vector; takes over the reference
    // The reference has an owner while pock_new runs, which may signal an error.
    temp_entry kept{item};
    pocket* p = pock_new(element_type::nested, 1, 1);
    *p->items() = kept.give();
    return p;
}

void require_vector(slot& s) { // a scalar becomes one
    if (s->rank() > 1) err_signal(err::rank);
    if (s->rank() == 1) return;
    // The scalar's item goes into the vector, not the scalar itself, which would add a level of
    // depth.
    if (s->is_nested()) return s.set(enclosed(pock_share(*s->items())));
    temp_entry item{pock_share(s.value)};
    pocket* vector = pock_new(item->element(), 1, 1);
    // An element type whose size is given as 0 bytes still has one byte to copy.
    const unsigned bytes = std::max<unsigned>(info_of(vector->element()).bytes, 1);
    std::copy_n(item->data(), bytes, vector->data());
    s.set(vector);
}

// A scalar 11 becomes a one-item vector. Numbers are read as 16-bit integers, but stored as int32
// with keep_type set.
held error_numbers(held given) {
    temp_entry numbers{pock_share(given)};
    if (!numbers->is_numeric()) err_signal(err::domain);
    if (numbers->rank() > 1) err_signal(err::rank);
    const word count = numbers->item_count();
    temp_entry list{pock_new(element_type::int32, 1, count)};
    list->type |= type_flag::keep_type;
    local_acc reader(numbers, value_type::int16);
    for (word i = 0; i < count; ++i) {
        reader.next();
        if (reader.int16 < 0) err_signal(err::domain);
        list->data<std::int32_t>()[i] = reader.int16;
    }
    return list.give();
}

// Rank is checked before type: 'CE' is a rank error, while a scalar 'X' or a lower-case 'c' is a
// domain error.
char32_t action_code(held given) {
    if (!given->is_array() || given->rank() != 0) err_signal(err::rank);
    if (!given->is_character()) err_signal(err::domain);
    const char32_t c = pock_to_u32(given.get())[0];
    if (std::u32string_view(U":CENS").find(c) == std::u32string_view::npos) err_signal(err::domain);
    return c;
}

bool is_block_record(held h) { // where a :Trap goes on
    return h.is_pocket() && h->is_plain() && h->element() == element_type::int32 && h->type & type_flag::keep_type;
}

held expression_text(held given) {
    temp_entry text{pock_share(given)};
    // A plain empty array passes whatever its type, so ⍬ serves as an empty expression too.
    if (!text->is_character() && !(text->is_plain() && text->item_count() == 0)) err_signal(err::domain);
    require_vector(text);
    return text.give();
}

held checked_entry(held given) {
    temp_entry entry{pock_share(given)};
    if (!entry->is_array() || entry->rank() != 1) err_signal(err::rank);
    const word count = entry->item_count();
    if (count < 2 || count > 3) err_signal(err::length);
    // An entry such as 11 'N' may be simple, and its items are addressed one by one below.
    pock_to_nested(entry);
    temp_entry made{pock_new(element_type::nested, 1, count)};
    // Each place holds a null until it is filled, so made can be released when a check below
    // fails.
    std::fill_n(made->items(), count, held{});

    held part = error_numbers(entry->items()[0]);
    made->items()[0] = part;
    const char32_t code = action_code(entry->items()[1]);
    made->items()[1] = pock_share(entry->items()[1]);
    if (code == U':') {
        if (count != 3 || !is_block_record(entry->items()[2])) err_signal(err::domain);
        made->items()[2] = pock_share(entry->items()[2]);
        return made.give();
    }
    const bool has_expression = code == U'C' || code == U'E';
    // C and E need three items, N and S two. Both 11 'C' (true against false) and 11 'N' 'x'
    // (false against true) are length errors.
    if (has_expression != (count == 3)) err_signal(err::length);
    if (has_expression) {
        part = expression_text(entry->items()[2]);
        made->items()[2] = part;
    }
    return made.give();
}

} // namespace

void trap_validate_spec() {
    if (!reg.right.is_pocket() || !reg.right->is_array()) err_signal(err::domain);
    temp_entry spec{pock_share(reg.right.value)};
    const int depth = signed_depth(spec.get());
    // One entry by itself: 11 'N' has depth 1, 11 'C' '→0' has -2. Lists of such entries have 2 or
    // -3.
    if (depth == 1 || depth == -2)
        spec.set(enclosed(pock_share(spec.value)));
    else if (depth != 2 && depth != -3)
        err_signal(err::domain);
    require_vector(spec);
    const word count = spec->item_count();
    // The loop replaces items in place, and reg.right still refers to the same pocket.
    if (count != 0) pock_unshare(spec);
    for (word i = 0; i < count; ++i) {
        held entry = checked_entry(spec->items()[i]);
        // After the swap, entry holds the unchecked item, which is the one to release.
        std::swap(spec->items()[i], entry);
        pock_release(entry);
    }
    reg.work.take(spec);
}

held trap_default_value() {
    temp_entry prototype{pock_new(element_type::nested, 1, 3)};
    held* items = prototype->items();
    items[0] = ws_constant(constant::empty_numeric);
    items[1] = ws_constant(constant::blank);
    items[2] = ws_constant(constant::empty_text);
    pocket* none = pock_new(element_type::nested, 1, 0);
    *none->items() = prototype.give();
    return none;
}

void trap_save_for_block() {
    // Allocated before anything changes: if this fails, ⎕TRAP is still in its slot.
    pocket* pair = pock_new_matrix(element_type::nested, 2, 1);
    held& current = *sysfn_sysvar_slot(sysvar::trap);
    // The slot's own reference moves into the pair, so it is not counted again; the diagnostics
    // stay in use and are shared.
    pair->items()[0] = current;
    pair->items()[1] = pock_share(thr_running()->diagnostics);
    current = pair;
}

// The pair must not be the slot of ⎕TRAP itself: the first swap would replace it before the second
// reads from it.
void trap_restore_saved(held& pair) {
    std::swap(*sysfn_sysvar_slot(sysvar::trap), pair->items()[0]);
    std::swap(thr_running()->diagnostics, pair->items()[1]);
    pock_release(pair);
}

void evt_set_trap_room(bool given) { ws_lend_room_to_code(given); }

} // namespace zalvor
