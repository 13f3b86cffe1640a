// What each kind of pocket points to. Release, compaction, traversal and saving all rely on these walkers. Of layouts
// that only higher floors know, frame_words.h and cell_words.h tell the places.
#include "memory/accessor.h"
#include "memory/cell_words.h"
#include "memory/frame_words.h"
#include "memory/heap/release.h"
#include "memory/heap/resources.h"
#include "memory/layouts.h"
#include "runtime/syserror.h"

#include <algorithm>

namespace zalvor {

namespace {

// The visitor gets a reference to the word itself, so what it writes there stays in the pocket. It
// must cope with empty words: all and run pass on whatever they find.
struct words_of { // one pocket under a visitor, its words by number
    slot_visitor visit;
    held* w;
    bool include_immediates;

    words_of(slot_visitor v, pocket* p, bool include)
        : visit(v), w(reinterpret_cast<held*>(p)), include_immediates(include) {}
    template <class... N> void all(N... n) const { (visit(w[n]), ...); }
    // For words that may hold an immediate, such as a token, instead of a pocket. Without
    // include_immediates the visitor doesn't see those, nor empty words.
    void if_pocket(word n) const {
        if (include_immediates || w[n].is_pocket()) visit(w[n]);
    }
    void run(word first, word count) const {
        for (word i = 0; i < count; ++i) visit(w[first + i]);
    }
};

void walk_nothing(slot_visitor, pocket*, bool) {}

template <class... Held> void each(slot_visitor visit, Held&... held) { (visit(held), ...); }

// The owner counts as a reference only under its flag. The right word is visited even in a
// sentinel, where it is empty.
void walk_name(slot_visitor visit, pocket* p, bool) {
    auto& name = *static_cast<symtab_entry*>(p);
    each(visit, name.left, name.right, name.value);
    if (name.type & symtab_entry::has_owner) visit(name.owner);
}

void walk_list(slot_visitor visit, pocket* p, bool include) { words_of(visit, p, include).run(3, p->subtype()); }

// Words 3 to 11 but for word 7, header_number, which is a plain number and must not reach a
// visitor.
void walk_function(slot_visitor visit, pocket* p, bool) {
    auto& f = *static_cast<function_object*>(p);
    each(visit, f.names, f.code, f.monitor, f.space, f.attached, f.locals, f.compiled, f.stamp);
}

void walk_proxy(slot_visitor visit, pocket* p, bool include) {
    using namespace proxy_word;
    words_of(visit, p, include).run(first, count);
}

// Names that a call localised. Frames of older layouts lack one space, or both.
void walk_locals(const words_of& of, word type) {
    using namespace local_word;
    // The top four bits of the type word tell how many spaces are there, at most as many as fit
    // before first_entry. The entries follow the last space directly: with 1 in those bits, one
    // space is visited and the first entry is at space + 1.
    const word spaces = std::min<word>(type >> 28 & 15, first_entry - space);
    of.run(space, spaces);
    for (word i = 0, at = space + spaces; i < of.w[entries].bits; ++i, at += entry_size) of.all(at, at + 1);
}

// The entry type decides which words hold references. A running or suspended function has both
// structures and source, an executed or session line only structures, and a called function or
// operator only source. For other kinds these two words are left alone, whatever is in them.
void walk_context_frame(const words_of& of, unsigned kind) {
    using namespace context_word;
    of.all(names, code, function, parked, space);
    of.if_pocket(pending_function);
    of.all(previous_space);
    const bool runs = kind == entry::suspended || kind == entry::running;
    if (runs || kind == entry::execute || kind == entry::session_line) of.all(structures);
    if (runs || kind == entry::called_function || kind == entry::called_operator) of.all(source);
}

// The link comes first for every record; a class without a case here has nothing else visited.
void walk_record(slot_visitor visit, pocket* p, bool include) {
    const words_of of(visit, p, include);
    visit(static_cast<record_head*>(p)->link); // a frame's: the one below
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
        // The record tells its own number of values, and they are visited from the last to the
        // first. A space_record, type word 0x58D5, is of class 5 and has 8 in word 4: words 12
        // down to 5 are visited, and the flags in word 13 are not.
        for (word i = of.w[slots_word::count].bits; i-- > 0;) of.if_pocket(slots_word::first + i);
        break;
    case frame_kind::index_item: of.all(index_word::item); break;
    case frame_kind::links: of.all(4, 5, 6, 8, 9, 10, 12, 13); break; // in files only: no more is known of them
    }
}

void walk_external(slot_visitor visit, pocket* p, bool include) {
    auto& f = *static_cast<external_function*>(p);
    each(visit, f.name, f.owner);
    // This is 5: three header words, then name and owner. What stands from there on depends on the
    // kind, and a processor has no references there.
    constexpr word first = words_in<external_function>; // of the kind's own
    const bool has_callbacks = (p->type >> 24 & 15) == 1;
    const words_of of(visit, p, include);
    switch (f.selector()) {
    case external_kind::processor: break;
    case external_kind::gui_method:
    case external_kind::unknown_5: of.all(first); break;
    case external_kind::com:
    case external_kind::dotnet: of.all(first, first + 1); break;
    case external_kind::native:
        of.all(first, first + 1);
        // The number of callbacks is read only when bits 24-27 of the type word are 1.
        if (has_callbacks) of.run(native_word::first_callback, of.w[native_word::callbacks].bits);
    }
}

void walk_nested(slot_visitor visit, pocket* p, bool) {
    const word count = p->item_count();
    held* items = p->items();
    // An empty array still holds one item, its prototype, so with a count of 0 one item is
    // visited.
    for (word i = 0, n = count ? count : 1; i < n; ++i) visit(items[i]);
}

void walk_resource(slot_visitor visit, pocket* p, bool) {
    auto& resource = *static_cast<resource_record*>(p);
    visit(resource.next);
    const resource_kind kind = resource.kind_of();
    // The comparison relies on the order of the enumerators: a kind that is put before
    // keyed_by_value has its description visited, too. The key is a reference for keyed_by_value
    // alone, and for other kinds it is kept from the visitor.
    if (kind <= resource_kind::keyed_by_value) visit(resource.description);
    if (kind == resource_kind::keyed_by_value) visit(reinterpret_cast<held&>(resource.key));
}

void walk_code_cell(slot_visitor visit, pocket* p, bool include) {
    const words_of of(visit, p, include);
    // Words 3 to 5. The code may be an operator's token, which is an immediate, so each word is
    // tested.
    for (word n = header_words; n < code_cell::words_long; ++n) of.if_pocket(n);
}

// Each cell has its value visited; the subtype tells which other words are references. A subtype
// without a case, such as stored_error, has the value alone, so a new kind with more references
// needs a case here.
void walk_cell(slot_visitor visit, pocket* p, bool include) {
    using namespace cell_word;
    using namespace indirect;
    const unsigned layout = p->type >> 16 & 0xFF; // the oldest properties end with their name
    const words_of of(visit, p, include);
    of.all(value);
    // clang-format off
    switch (p->subtype()) { // some kinds come from files only: see memory/layouts.h
    case shared_variable: case net_member: case net_keyed: case external_item: case element: case isolate_variable:
    case unknown_11: case unknown_15: of.all(second, third, fourth); break;
    case com_property: case com_constant: case com_enum: case com_keyed: case gui_property: case gui_event:
    case event: case hashed_array: of.all(second, third); break;
    case no_namespace: case received_message: case kept_outside: of.all(second); break;
    case external_variable: case diagnostic: of.all(owner); break;
    case field: of.all(second, third, fourth, field_word::last); break;
    case property:
        of.all(second, third, fourth, property_word::name);
        if (layout != 0) of.run(property_word::first_of_dependency, property_word::dependency_words);
        break;
    case future:
        of.all(future_word::first_free, future_word::last_free, future_word::error_text, future_word::error_location);
        break;
    case bound_variable: of.run(bound_word::first, bound_word::count); break;
    case unknown_25: of.all(4, 7); break;
    case unknown_29: of.all(6, 7); break;
    }
    // clang-format on
}

// Files alone have the next two: what a session kept of its windows.

void walk_pair_table(slot_visitor visit, pocket* p, bool include) {
    constexpr word count = header_words, uncounted_rows = 2, first_row = 5, row_words = 2;
    // The type word tells for the whole table whether the first words of its rows are pockets. If
    // they aren't, nothing is visited.
    if ((p->type >> 8 & 0xFF) != word(element_type::nested)) return;
    const words_of of(visit, p, include);
    // The count leaves out two rows. With a count of 1 there are three, and words 5, 7 and 9 are
    // visited; the second word of each row is passed over.
    for (word i = 0, rows = of.w[count].bits + uncounted_rows; i < rows; ++i) of.all(first_row + i * row_words);
}

// Each row begins with its own type; the type word knows how many have a value that is a pocket.
void walk_typed_table(slot_visitor visit, pocket* p, bool include) {
    constexpr word count = header_words;
    const words_of of(visit, p, include);
    const unsigned layout = p->type >> 12 & 15;
    const word first_row = layout == 0 ? 7 : 8, row_words = layout == 0 || layout == 3 ? 5 : 6;
    word pockets = p->type >> 16 & 0xFFFF;
    // From the last row back, until as many pockets are found as the type word promises. In layout
    // 1 with two rows, the types are in words 14 and 8 and the values in 15 and 9; if only one
    // pocket is promised and word 15 has it, the first row isn't looked at.
    for (word row = of.w[count].bits & 0xFFFF; row-- > 0 && pockets > 0;) {
        const word type = first_row + row * row_words, value = type + 1;
        if ((of.w[type].bits & 15) != word(element_type::nested)) continue;
        of.all(value);
        --pockets;
    }
}

// The item of an accessor is a reference only when nested values are wanted; otherwise its bits
// must not be taken for an address.
void walk_accessor(slot_visitor visit, const slot& s) {
    if (s.accessor && s.accessor->wanted == value_type::nested) visit(reinterpret_cast<held&>(s.accessor->item));
}

} // namespace

// The place is the pocket class, the low four bits of a type word: 0x58D5 is a record, whose
// walker is in place 5. The order must follow pocket_class. A reference that a walker leaves out
// would keep its old address when pockets move.
walker ws_walk_table[16] = {
    ws_walk_roots,   walk_name,        walk_list,     walk_function,  walk_proxy, walk_record,
    walk_external,   walk_nested,      walk_resource, walk_code_cell, walk_cell,  walk_nothing,
    walk_pair_table, walk_typed_table, walk_nothing,  walk_nothing,
};

// Called by ws_walk_roots, for references that are kept neither in the registers nor in the
// temporaries. Null: there are none.
void (*ws_walk_outside)(slot_visitor visit) = nullptr;

void ws_walk_registers(slot_visitor visit) {
    for (unsigned i = register_count; i-- > 0;) {
        slot& s = register_at(i);
        // An empty register is passed over together with its accessor.
        if (s.empty()) continue;
        visit(s.value);
        walk_accessor(visit, s);
    }
    visit(reg.error_value);
    visit(reg.layout);
}

// All words behind the slots, but numbers and what ws_walk_registers visits.
static void walk_globals(slot_visitor visit, register_block& roots, bool include_immediates) {
    const words_of of(visit, &roots, include_immediates);
    // Both ends are included, and every word between them goes to the visitor. So the members of
    // register_block in such a range must stay adjacent and be references: a number put among them
    // would be visited as one.
    const auto from_to = [&of](const held& first, const held& last) { of.run(&first - of.w, &last - &first + 1); };
    from_to(roots.name_table, roots.empty_numeric);
    each(visit, roots.error_location, roots.small_integers);
    // These two may hold immediates, and are therefore kept out of the ranges.
    of.if_pocket(&roots.function - of.w);
    of.if_pocket(&roots.pending_function - of.w);
    from_to(roots.current_table, roots.free_76);
    from_to(roots.free_78[0], roots.free_78[3]);
    from_to(roots.free_84[0], roots.free_97);
    from_to(roots.root_name, roots.hashed_arrays);
}

void ws_walk_roots(slot_visitor visit, pocket* roots, bool include) {
    // The registers and temporaries visited below belong to reg, so no other block may be walked
    // here; ws_walk_root_block is for those.
    if (roots != &reg) fatal_syserror(syserror::wrong_roots);
    ws_walk_registers(visit);
    for (temp_entry* t = ws_temps; t; t = t->link) {
        // The accessor is looked at even if the value is no pocket.
        if (t->is_pocket()) visit(t->value);
        walk_accessor(visit, *t);
    }
    if (ws_walk_outside) ws_walk_outside(visit);
    walk_globals(visit, reg, include);
}

// For a block other than the live one: only its own words are visited, without accessors,
// temporaries or ws_walk_outside. Empty registers are visited, too, and the registers must follow
// each other from code on.
void ws_walk_root_block(slot_visitor visit, register_block& roots) {
    for (slot* s = &roots.code; s != &roots.code + register_count; ++s) visit(s->value);
    visit(roots.error_value);
    visit(roots.layout);
    walk_globals(visit, roots, false);
}

} // namespace zalvor
