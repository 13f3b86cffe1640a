// What each kind of pocket points to. Release, compaction, traversal and saving all rely on these walkers. Where a
// layout is known only higher up, they name its words by number, as its comments do.
#include "memory/accessor.h"
#include "memory/frame_words.h"
#include "memory/heap/release.h"
#include "memory/layouts.h"
#include "runtime/syserror.h"

#include <algorithm>

namespace zalvor {

namespace {

struct words_of { // one pocket under a visitor, its words by number
    slot_visitor visit;
    held* w;
    bool include_immediates;

    words_of(slot_visitor v, pocket* p, bool include)
        : visit(v), w(reinterpret_cast<held*>(p)), include_immediates(include) {}
    template <class... N> void all(N... n) const { (visit(w[n]), ...); }
    void if_pocket(word n) const {
        if (include_immediates || w[n].is_pocket()) visit(w[n]);
    }
    void run(word first, word count) const {
        for (word i = 0; i < count; ++i) visit(w[first + i]);
    }
};

void walk_nothing(slot_visitor, pocket*, bool) {}

template <class... Held> void each(slot_visitor visit, Held&... held) { (visit(held), ...); }

void walk_name(slot_visitor visit, pocket* p, bool) {
    auto& name = *static_cast<symtab_entry*>(p);
    each(visit, name.left, name.right, name.value);
    if (name.type & symtab_entry::has_owner) visit(name.owner);
}

void walk_list(slot_visitor visit, pocket* p, bool include) { words_of(visit, p, include).run(3, p->subtype()); }

void walk_function(slot_visitor visit, pocket* p, bool) {
    auto& f = *static_cast<function_object*>(p);
    each(visit, f.names, f.code, f.monitor, f.space, f.attached, f.locals, f.compiled, f.stamp);
}

void walk_context(slot_visitor visit, pocket* p, bool include) { words_of(visit, p, include).all(3, 4, 5, 6); }

// Names that a call localised. Frames of older layouts lack one space, or both.
void walk_locals(const words_of& of, word type) {
    using namespace local_word;
    const word spaces = std::min<word>(type >> 28 & 15, first_entry - space);
    of.run(space, spaces);
    for (word i = 0, at = space + spaces; i < of.w[entries].bits; ++i, at += entry_size) of.all(at, at + 1);
}

void walk_context_frame(const words_of& of, unsigned kind) {
    using namespace context_word;
    of.all(names, code, function, parked, space);
    of.if_pocket(pending_function);
    of.all(previous_space);
    const bool runs = kind == entry::suspended || kind == entry::running;
    if (runs || kind == entry::execute || kind == entry::session_line) of.all(structures);
    if (runs || kind == entry::called_function || kind == entry::called_operator) of.all(source);
}

void walk_record(slot_visitor visit, pocket* p, bool include) {
    const words_of of(visit, p, include);
    of.all(3); // the frame below
    switch (record_class(p)) {
    case frame_kind::arguments:
        of.all(argument_word::left, argument_word::right);
        of.if_pocket(argument_word::function);
        break;
    case frame_kind::context: walk_context_frame(of, record_entry(p)); break;
    case frame_kind::locals: walk_locals(of, p->type); break;
    case frame_kind::other:
    case frame_kind::structure:
    case frame_kind::bare:
        for (word i = of.w[slots_word::count].bits; i-- > 0;) of.if_pocket(slots_word::first + i);
        break;
    case frame_kind::index_item: of.all(4); break;
    case frame_kind::links: of.all(4, 5, 6, 8, 9, 10, 12, 13); break;
    }
}

void walk_external(slot_visitor visit, pocket* p, bool include) {
    const words_of of(visit, p, include);
    of.all(3, 4);
    switch (p->type >> 20 & 15) {
    case 1:
        of.all(5, 6);
        if ((p->type >> 24 & 15) == 1) of.run(9, of.w[8].bits);
        break;
    case 2:
    case 4: of.all(5, 6); break;
    case 3:
    case 5: of.all(5); break;
    }
}

void walk_nested(slot_visitor visit, pocket* p, bool) {
    const word count = p->item_count();
    held* items = p->items();
    for (word i = 0, n = count ? count : 1; i < n; ++i) visit(items[i]);
}

void walk_native_call(slot_visitor visit, pocket* p, bool include) {
    const words_of of(visit, p, include);
    of.all(3);
    const unsigned kind = p->type >> 4 & 15;
    if (kind < 3) of.all(4);
    if (kind == 2) of.all(5);
}

void walk_code_cell(slot_visitor visit, pocket* p, bool include) {
    const words_of of(visit, p, include);
    for (word n = 3; n < 6; ++n) of.if_pocket(n);
}

void walk_cell(slot_visitor visit, pocket* p, bool include) {
    const words_of of(visit, p, include);
    of.all(3);
    using namespace indirect;
    // clang-format off
    switch (p->subtype()) {
    case shared_variable: case net_member: case net_keyed: case external_item: case element: case isolate_variable:
    case unknown_11: case unknown_15: of.all(4, 5, 6); break;
    case com_property: case com_constant: case com_enum: case com_keyed:
    case gui_property: case gui_event: of.all(5, 4); break;
    case property:
        of.all(5, 4, 6, 8);
        if (p->type >> 16 & 0xFF) of.all(9, 10, 11, 12);
        break;
    case event: case hashed_array: of.all(4, 5); break;
    case no_namespace: case received_message: case kept_outside: of.all(4); break;
    case field: of.all(8, 4, 5, 6); break;
    case external_variable: case diagnostic: of.all(5); break;
    case future: of.all(6, 7, 9, 10); break;
    case unknown_25: of.all(4, 7); break;
    case bound_variable: of.all(8, 9, 10, 11, 12); break;
    case unknown_29: of.all(6, 7); break;
    }
    // clang-format on
}

void walk_pair_table(slot_visitor visit, pocket* p, bool include) {
    const words_of of(visit, p, include);
    if ((p->type >> 8 & 0xFF) != 6) return;
    for (word i = 0, rows = of.w[3].bits + 2; i < rows; ++i) of.all(5 + 2 * i);
}

// Rows whose own type says whether their value is a pocket; the type word knows how many are.
void walk_typed_table(slot_visitor visit, pocket* p, bool include) {
    const words_of of(visit, p, include);
    const unsigned layout = p->type >> 12 & 15;
    const word first = layout == 0 ? 7 : 8, width = layout == 0 || layout == 3 ? 5 : 6;
    word pointers = p->type >> 16 & 0xFFFF;
    for (word row = of.w[3].bits & 0xFFFF; row-- > 0 && pointers > 0;) {
        const word at = first + row * width;
        if ((of.w[at].bits & 15) != word(element_type::nested)) continue;
        of.all(at + 1);
        --pointers;
    }
}

void walk_accessor(slot_visitor visit, const slot& s) {
    if (s.accessor && s.accessor->wanted == value_type::nested) visit(reinterpret_cast<held&>(s.accessor->item));
}

} // namespace

walker ws_walk_table[16] = {
    ws_walk_roots,   walk_name,        walk_list,        walk_function,  walk_context, walk_record,
    walk_external,   walk_nested,      walk_native_call, walk_code_cell, walk_cell,    walk_nothing,
    walk_pair_table, walk_typed_table, walk_nothing,     walk_nothing,
};

void (*ws_walk_outside)(slot_visitor visit) = nullptr;

void ws_walk_registers(slot_visitor visit) {
    for (unsigned i = register_count; i-- > 0;) {
        slot& s = register_at(i);
        if (s.empty()) continue;
        visit(s.value);
        walk_accessor(visit, s);
    }
    visit(reg.error_value);
    visit(reg.layout);
}

static void walk_globals(slot_visitor visit, pocket* roots, bool include) {
    const words_of of(visit, roots, include);
    const auto from_to = [&of](word first, word last) { of.run(first, last - first + 1); };
    from_to(36, 40);
    of.all(43, 44);
    of.if_pocket(46);
    of.if_pocket(47);
    from_to(48, 59);
    of.all(62, 61, 60);
    for (word n = 70; n >= 63; --n) of.all(n);
    of.all(72, 71);
    from_to(73, 76);
    from_to(78, 81);
    from_to(84, 97);
    from_to(99, 127);
}

void ws_walk_roots(slot_visitor visit, pocket* roots, bool include) {
    if (roots != &reg) fatal_syserror(syserror::wrong_roots);
    ws_walk_registers(visit);
    for (temp_entry* t = ws_temps; t; t = t->link) {
        if (t->is_pocket()) visit(t->value);
        walk_accessor(visit, *t);
    }
    if (ws_walk_outside) ws_walk_outside(visit);
    walk_globals(visit, roots, include);
}

void ws_walk_root_block(slot_visitor visit, register_block& roots) {
    for (slot* s = &roots.code; s != &roots.code + register_count; ++s) visit(s->value);
    visit(roots.error_value);
    visit(roots.layout);
    walk_globals(visit, &roots, false);
}

} // namespace zalvor
