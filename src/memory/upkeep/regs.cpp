// What the heap's upkeep needs of registers and temporaries: whether they still hold a pocket that nobody counts, and
// their addresses within pockets, which change when the pockets move.
#include "memory/regs.h"

#include "memory/heap/release.h"
#include "memory/values/acc.h"

namespace zalvor {

register_block reg;
temp_entry* ws_temps = nullptr;

namespace {

bool serves_items(const slot& s) { return s.accessor && s.accessor->wanted == value_type::nested; }

void shift_slot(slot& s, void (*f)(std::uint8_t*& interior, const pocket* of)) {
    if (!s.is_pocket()) return;
    const pocket* p = s.get();
    if (s.companion) f(s.companion, p);
    if (!s.accessor) return;
    if (s.accessor->cursor) f(s.accessor->cursor, p);
    if (s.accessor->start) f(s.accessor->start, p);
}

} // namespace

word ws_register_refs(const pocket* p) {
    // error_value and layout count as registers here, as they do in ws_walk_registers.
    word refs = (reg.error_value == held(p)) + (reg.layout == held(p));
    for (unsigned i = 0; i < register_count; ++i) {
        const slot& s = register_at(i);
        refs += s.value == held(p);
        if (!s.empty() && serves_items(s)) refs += s.accessor->item_held() == held(p);
    }
    for (const temp_entry* t = ws_temps; t; t = t->link)
        if (serves_items(*t)) refs += t->accessor->item_held() == held(p);
    return refs;
}

void ws_clear_registers() {
    for (unsigned i = 1; i < register_count; ++i) register_at(i).release();
}

void ws_shift_slot_pointers(void (*f)(std::uint8_t*& interior, const pocket* of)) {
    for (unsigned i = 0; i < register_count; ++i) shift_slot(register_at(i), f);
    for (temp_entry* t = ws_temps; t; t = t->link) shift_slot(*t, f);
}

} // namespace zalvor
