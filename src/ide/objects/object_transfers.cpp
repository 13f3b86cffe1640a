/*
 * Checks, transfers, erases and creates workspace objects by name, with the work on names done
 * inside expl_in_workspace, which gives back an error number. The check and the transfer both run
 * find_places, so they refuse the same things. A value then reaches its new name in one of three
 * ways: the namespace gets another parent, a second reference is made, or the value is copied. A
 * copied namespace gets its windows after that, outside the workspace call, and only then is the
 * original of a move erased. Until the value has arrived, replaced_value can restore what the
 * destination held.
 */
#include "ide/objects/object_transfers.h"

#include "core/quadsym.h"
#include "gui/making/object_life.h"
#include "gui/making/saved/object_rebuild.h"
#include "gui/objects/object_tree.h"
#include "gui/properties/prop_list.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "spaces/doors/object_doors.h"
#include "spaces/levels.h"
#include "spaces/records/class_records.h"
#include "system/names/quad_ns.h"
#include "system/names/space_copies.h"

namespace zalvor {

namespace {

// The slot must hold a symbol entry, not the value that the entry names.
symtab_entry* entry_in(const slot& name) { return name.value.as<symtab_entry>(); }

// A namespace lives under one name; others only refer to it.
bool is_home_of_space(symtab_entry* entry) {
    // Both name and owner must match. For the namespace #.a, an entry #.b that refers to it fails
    // on the name, and an entry #.c.a on the owner.
    const space_record* const space = entry->classified() == name_class::space ? ns_deref_space(entry->value) : nullptr;
    return space && ns_own_name(space) == entry->text() && ns_deref_space(space->parent) == ns_owner_space(entry);
}

bool is_object_oriented(const symtab_entry* entry) {
    if (entry->type & (entry_mark::member | entry_mark::included)) return true;
    // The class is tested first because the flag can be read only from a namespace.
    return entry->classified() == name_class::space && ns_has_flag(entry->value, space_flag::object_oriented);
}

bool is_in(object_number object, const space_record* space) {
    // An object without a namespace of its own is in none. This also settles the question for a
    // missing parent.
    const held own = gui_object_space(object);
    return own && ns_is_within(ns_deref_space(own), space);
}

// The outermost ones in a namespace, which may be an object itself.
std::vector<object_number> gui_objects_in(const space_record* space) {
    // Drops the objects outside and those whose parent is inside too: of a form and its button
    // only the form is left.
    std::vector<object_number> inside = gui_all_objects();
    std::erase_if(
        inside, [&](object_number object) { return !is_in(object, space) || is_in(gui_parent_handle(object), space); });
    return inside;
}

bool expl_check_gui_parent(held space, object_number parent) {
    // Asks for the outermost objects only, since those below them keep their parents. A namespace
    // without objects passes.
    return std::ranges::all_of(gui_objects_in(ns_deref_space(space)), [&](object_number object) {
        return gui_may_own(parent, pock_object_record(object).class_code);
    });
}

struct found_places {
    temp_entry source, into; // the name, and the namespace that it goes to
    std::u16string own;      // the name that it gets there
};

// Must run inside expl_in_workspace, because it switches the current namespace to the
// destination's parent. An empty refusal means that `found` is complete; after a refusal it may be
// filled in part.
refusal find_places(const object_transfer& wanted, found_places& found) {
    constexpr std::u32string_view caption = U"Copy Error";
    const auto refuse = [&](std::u32string reason) { return refusal{std::u32string(caption), std::move(reason)}; };
    const std::u32string source = utf32_from_utf16(wanted.source), destination = utf32_from_utf16(wanted.destination);
    const split_name to = expl_split_last_segment(wanted.destination);

    symtab_entry* const entry = expl_existing_name(wanted.source);
    if (!entry) return {U"Navigate Error", U"The object " + source + U" does not exist."};
    // Held before the switch of namespace below.
    found.source.share(held(entry));
    found.own = to.own;
    if (!ns_is_name(to.own)) return {U"Navigate Error", utf32_from_utf16(to.own) + U" is not a valid symbol name"};
    if (!expl_switch_to_path(to.parent))
        return {U"Get Namespace",
                U"The object " + utf32_from_utf16(to.parent) + U" either does not exist or is not a namespace"};
    found.into.share(reg.current_space);

    // Looks without inserting, since a mere check must not leave a new name behind.
    const symtab_entry* const existing = sym_lookup(to.own, insert::no);
    if (existing == entry_in(found.source)) return refuse(U"Cannot copy object to itself");
    if (is_object_oriented(entry_in(found.source)) || (existing && is_object_oriented(existing)))
        return {U"Rename Error", U"Cannot rename object. OO objects cannot be renamed."};
    // Variables and functions leave here as well. The tests below concern only a namespace under
    // its own name.
    if (!is_home_of_space(entry_in(found.source))) return {}; // a reference may go anywhere
    const held space = entry_in(found.source)->value;
    // #.a can't go to #.a.b.a, for #.a.b is part of what would be carried.
    if (ns_is_within(found.into.value.as<space_record>(), ns_deref_space(space)))
        return refuse(U"Cannot copy object. Destination is within source");
    if (!expl_check_gui_parent(space, pock_space_object_handle(found.into.value)))
        return refuse(U"Cannot copy/move " + source + U" into " + destination +
                      U".\n\nAn object of this type cannot be placed into this parent");
    return {};
}

// What a name stood for, until all has gone well.
class replaced_value {
  public:
    // Keeps the entry, its value and its class, and then clears the name. The class must be noted
    // before the expunge, for put_back needs it. If put_back isn't called, the old value is let go
    // with this object.
    explicit replaced_value(symtab_entry* entry)
        : name_{pock_share(held(entry))}, value_{pock_share(entry->value)}, was_(entry->classified()) {
        sysfn_expunge_symbol(entry);
    }
    void put_back() {
        // Clears away whatever a failed transfer has left under the name before the old value
        // returns.
        sysfn_expunge_symbol(entry_in(name_));
        // The swap hands the kept value over instead of sharing it once more.
        std::swap(entry_in(name_)->value, value_.value);
        entry_in(name_)->classify(was_);
    }

  private:
    temp_entry name_, value_;
    const name_class was_;
};

// `copied`: a namespace was copied, and the objects in the copy still have to get their windows. If it was to be moved,
// the original is erased after that. `itself`: anything else, even the copy of a variable.
enum class carried { itself, copied };

// It stays the same namespace, so whoever refers to it goes on doing so, and its objects keep their windows.
carried move_space(const slot& source, const slot& destination, held into) {
    // Holds the namespace while its parent and its name change.
    const temp_entry space{pock_share(held(ns_deref_space(entry_in(source)->value)))};
    const auto record = [&] { return space.value.as<space_record>(); };
    // Must be read before the parent changes: the properties are searched for the old full name
    // afterwards.
    const std::u16string former = ns_full_name(record());
    // Fails before the new name is bound. The error then makes expl_transfer put the destination
    // back.
    if (!ns_set_parent(record(), into.as<space_record>())) err_signal(err::limit);
    ns_bind_name(record(), entry_in(destination), true);
    gui_rename_in_properties(former, ns_full_name(record()));
    return carried::itself;
}

carried refer_to_same_space(const slot& source, const slot& destination) {
    // Both names now lead to one namespace, so a change made through either shows through the
    // other. The class has to be set besides the value.
    pock_install(entry_in(destination)->value, entry_in(source)->value);
    entry_in(destination)->classify(name_class::space);
    return carried::itself;
}

// Objects that come into another window are made anew there.
bool stays_among_its_objects(held space, held into) {
    const object_number parent = pock_space_object_handle(into);
    // True if the outermost objects already have the parent that the destination would give them,
    // and also if there are none.
    return std::ranges::all_of(gui_objects_in(ns_deref_space(space)),
                               [=](object_number object) { return gui_parent_handle(object) == parent; });
}

carried carry_over(const object_transfer& wanted, const found_places& found, const slot& destination) {
    symtab_entry* const source = entry_in(found.source);
    const bool is_space = source->classified() == name_class::space;
    // Comes first, so that moving or copying a reference doesn't duplicate the namespace behind
    // it.
    if (is_space && !is_home_of_space(source)) return refer_to_same_space(found.source, destination);
    if (is_space && wanted.moves && stays_among_its_objects(source->value, found.into.value))
        return move_space(found.source, destination, found.into.value);
    // Left for this are plain values, namespaces to be copied, and those to be moved whose objects
    // need another parent.
    ns_copy_value(found.source, destination);
    return is_space ? carried::copied : carried::itself;
}

// Somebody may still refer to the namespace: its objects would stay on the screen beside their copies.
void erase_original(std::u16string_view name) {
    // Looked up afresh, because this runs in a second workspace call, after the windows of the
    // copy were made.
    symtab_entry* const entry = expl_existing_name(name);
    if (!entry) return;
    // Keeps the entry until the expunge, while its objects are being destroyed.
    const temp_entry kept{pock_share(held(entry))};
    for (const object_number object : gui_objects_in(ns_deref_space(entry->value))) gui_destroy_object_tree(object);
    sysfn_expunge_symbol(entry_in(kept));
}

} // namespace

refusal expl_check_transfer(const object_transfer& wanted) {
    refusal why_not;
    // Two kinds of failure: a refusal comes back through `why_not`, an error raised on the way as
    // a number, which gets a general text.
    const std::uint32_t error = expl_in_workspace(wanted.scope, [&] {
        found_places found;
        why_not = find_places(wanted, found);
    });
    if (error != 0) return {U"Navigate Error", U"An unexpected error occurred during this operation."};
    return why_not;
}

std::uint32_t expl_transfer(const object_transfer& wanted) {
    temp_entry copied; // objects get their windows when names are again what running code sees
    std::uint32_t error = expl_in_workspace(wanted.scope, [&] {
        found_places found;
        // The workspace may have changed since the caller's check. Only a number can be returned
        // here, so a refusal becomes a domain error.
        if (find_places(wanted, found)) err_signal(err::domain);
        // The new name must be made in the destination namespace, and sym_lookup searches the
        // current one.
        ns_switch_to_space(found.into.value);
        const temp_entry destination{pock_share(held(sym_lookup(found.own, insert::yes)))};
        // From here the destination is empty, so whatever fails in carry_over has to pass through
        // the catch below.
        replaced_value before(entry_in(destination));
        try {
            if (carry_over(wanted, found, destination) == carried::copied)
                copied.share(entry_in(destination)->value);
            else if (wanted.moves)
                sysfn_expunge_symbol(entry_in(found.source));
        } catch (...) {
            // Restored first and thrown on, so that expl_in_workspace still reports the error.
            before.put_back();
            throw;
        }
    });
    if (error != 0 || !copied) return error;
    error = err_guard([&] { gui_settle_copy(copied); });
    // If the windows of the copy can't be made, the original of a move stays where it is.
    if (error != 0 || !wanted.moves) return error;
    return expl_in_workspace(wanted.scope, [&] { erase_original(wanted.source); });
}

std::uint32_t expl_erase(const std::vector<std::u16string>& names, name_scope scope) {
    return expl_in_workspace(scope, [&] {
        // The names go as one text matrix into the right argument, so a single call erases them
        // all.
        reg.right.set(pock_text_matrix(names));
        if (sysfn_ex() != action::act_none) err_signal(err::nonce);
    });
}

std::uint32_t expl_make_space(std::u16string_view path, name_scope scope) {
    return expl_in_workspace(scope, [&] {
        const std::vector<std::u16string> segments = ns_split_path(path);
        if (!ns_enter_path(segments.data(), segments.data() + segments.size(), true)) err_signal(err::domain);
    });
}

} // namespace zalvor
