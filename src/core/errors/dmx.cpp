/*
 * Keeps a record of the latest error for the running thread and turns it into the namespace that
 * ⎕DMX gives. dmx_record_error fills the record while the error is being handled, and dmx_value
 * builds the namespace only when it is asked for, then keeps it in the record. Its members are
 * cells that hold a property number and a copy of the record, and dmx_cell_value computes each at
 * its first reading. A namespace signalled by the user comes from dmx_space_from_pairs with
 * finished values and is kept as it is. Allocation can move objects, so record pointers are
 * fetched again after it.
 */
#include "core/errors/dmx.h"

#include "arrays/nest.h"
#include "codes/messages/general_messages.h"
#include "codes/messages/object_messages.h"
#include "core/errors/qem.h"
#include "core/errors/status_output.h"
#include "memory/constants.h"
#include "memory/heap/memory1.h"
#include "memory/values/fsup.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "platform/files.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"
#include "session/io.h"
#include "spaces/doors/frame_doors.h"
#include "spaces/space.h"
#include "spaces/symtab.h"
#include "spaces/thread.h"

#include <algorithm>
#include <cctype>
#include <cstring>

namespace zalvor {

namespace {

constexpr std::int64_t record_words = words_in<dmx_record>;
constexpr word value_slots = 7;
constexpr word diagnostic_space = 0x800; // space flag

// Serves both ways: diagnostic_space_of walks the rows to create the members, and
// signalled_property looks up in them the names that a user gives.
struct property_row {
    const char16_t* name;
    dmx_property which;
};
constexpr property_row properties[] = {
    // the namespace defines them in this order
    {u"Message", dmx_property::message},
    {u"EN", dmx_property::en},
    {u"EM", dmx_property::em},
    {u"ENX", dmx_property::enx},
    {u"InternalLocation", dmx_property::internal_location},
    {u"HelpURL", dmx_property::help_url},
    {u"OSError", dmx_property::os_error},
    {u"DM", dmx_property::dm},
    {u"Category", dmx_property::category},
    {u"Vendor", dmx_property::vendor},
};

dmx_record* running_record() { return thr_running()->diagnostics.as<dmx_record>(); }

held new_dmx() {
    // The number of slots is set at once, before anything else can allocate, since the record
    // carries it in its own words.
    const auto record = static_cast<dmx_record*>(ws_new_record(record_words, dmx_record::type_word));
    record->slots = value_slots;
    return record;
}

// A full workspace must still report its errors: without room the old record, or none, has to do.
void install_fresh_record() {
    temp_entry fresh;
    // If there is no room, the guard swallows the error and the thread's record stays untouched.
    // Otherwise the old record moves into the temporary, which gives up its reference on return.
    if (err_guard([&] { fresh.set(new_dmx()); }) != 0) return;
    std::swap(thr_running()->diagnostics, fresh.value);
}

// A message that is present wins even when it has no characters. Only a record without one gets
// its text from category and index, which saves an allocation at the time of the error.
std::u16string message_text(const dmx_record* r) {
    if (r->message) return pock_to_u16(r->message.get());
    return dmx_message_text(message_place{std::uint32_t(r->category), std::uint32_t(r->index)});
}

// The name between the last slash and the first dot after it: "src/core/regs.cpp" gives "regs".
// The view points into the characters of `file`, so it must not outlive them.
std::string_view module_name(const char* file) {
    const char* const name = std::strrchr(file, '/');
    const std::string_view whole = name ? name + 1 : file;
    return whole.substr(0, whole.find('.'));
}

std::u16string os_error_text(const dmx_record* r) {
    return r->os_error ? utf16_from_utf8(zalvor::os_error_text(int(r->os_error))) : std::u16string();
}

// Letters and digits as they are, no blanks, the rest as % and the code.
std::string escaped(std::u16string_view text) {
    std::string out;
    for (const char16_t c : text) {
        // The range test comes first because isalnum is only defined for values that fit an
        // unsigned char. Other characters go to the branch below.
        if (c < 128 && std::isalnum(c)) {
            out += char(c);
        } else if (c != u' ') {
            // A char16_t has at most four hexadecimal digits, so the sign, the digits and the
            // final NUL take six bytes at most. A hyphen becomes %2d and U+20AC becomes %20ac.
            char code[8];
            std::snprintf(code, sizeof code, "%%%2x", unsigned(c));
            out += code;
        }
    }
    return out;
}

// The base must end with a slash, for none is put behind it here. A category called "A B" with
// index 7 adds 1.0/AB/7 to it.
std::string help_link(const dmx_record* r) {
    const std::string base = cfg_get_setting("DMXHELPURL").value_or("https://help.invalid/dmx/");
    return base + "1.0/" + escaped(dmx_category_name(std::uint32_t(r->category))) + "/" + std::to_string(r->index);
}

held nested_vector(std::initializer_list<held*> items) { // takes over the items
    // The vector is allocated while the callers' entries still own the items, so nothing is lost
    // if that fails. Each item is then exchanged for an empty one, and the callers release nothing
    // afterwards.
    temp_entry vector{pock_new(element_type::nested, 1, items.size())};
    held* to = vector->items();
    for (held* item : items) *to++ = std::exchange(*item, held{});
    return vector.give();
}

// Records outlive the error in what was made from them: they must not change when later errors fill the thread's one.
held copy_of_running_record() {
    temp_entry copy{new_dmx()};
    // Fetched only now, because making the copy may have moved the running record.
    const dmx_record* const from = running_record();
    auto to = static_cast<dmx_record*>(copy.get());
    constexpr word first = words_in<pocket> + 2; // behind the link and the number of slots
    // The words are copied raw, without counting the references among them; the loop below counts
    // those from signalled_text to location. These fields must therefore stay next to each other
    // and hold nothing but references.
    std::copy(from->words() + first, from->words() + record_words, to->words() + first);
    // The copy gets no namespace: its cells will own this copy, and a reference back would make a
    // cycle that counting never frees.
    to->space = {};
    for (held* value = &to->signalled_text; value <= &to->location; ++value) pock_share(*value);
    return copy.give();
}

// Nothing is computed here. The cell notes which property it stands for and shares the record; the
// record comes as a slot so that its address is read after the cell has been allocated.
held cell_of_property(dmx_property which, const slot& record) {
    const auto cell = exec_new_cell<value_cell>(indirect::diagnostic);
    cell->own = word(which);
    cell->owner = pock_share(record.value);
    return cell;
}

// A namespace with the ten members. value_of makes their values, one after another.
template <class ValueOf> held diagnostic_space_of(ValueOf value_of) {
    const space_guard back;
    // Names are inserted into the current space, so the new one has to be current while its
    // members are defined. Creation itself happens from the root, whatever space the program is
    // in.
    ns_switch_to_space(reg.root_space);
    temp_entry space{ns_create_space(nullptr)};
    ns_switch_to_space(space.value);
    for (const property_row& row : properties) {
        // The value is made before the name is looked up: value_of allocates, and a symbol entry
        // found earlier could have moved by then.
        temp_entry value{value_of(row.which)};
        symtab_entry* entry = sym_lookup(row.name, insert::yes);
        entry->value = value.give();
        entry->classify(name_class::variable);
    }
    // dmx_is_diagnostic_space recognises these namespaces by this flag alone, not by their members
    // or name.
    static_cast<space_record*>(space.get())->flags |= diagnostic_space;
    symtab_entry* name = sym_lookup(u"[⎕DMX]", insert::yes);
    static_cast<space_record*>(space.get())->own_name = pock_share(name);
    return space.give();
}

held space_of_running_record() {
    const temp_entry record{copy_of_running_record()};
    return diagnostic_space_of([&](dmx_property which) { return cell_of_property(which, record); });
}

symtab_entry* member(held space, std::u16string_view name) {
    return sym_lookup_in_table(ns_deref_space(space)->table.as<symtab_entry>(), name, true);
}

// A text that a signalled namespace gives; not counted.
held text_member(held space, std::u16string_view name) {
    // A member that isn't text counts as not given, so a cell or a number under EM or Message is
    // ignored.
    const held value = member(space, name)->value;
    return value.is_pocket() && value->is_character() ? value : held{};
}

// What stands for the error's name: signalled text, or the name itself.
std::u16string error_text(held signalled, std::uint32_t number) {
    return signalled.empty() ? sysfn_error_message(number) : pock_to_u16(signalled.get());
}
std::u16string error_text(const dmx_record* r) { return error_text(r->signalled_text, std::uint32_t(r->number)); }

// When a trap ends, ⎕DMX is again what it was before, but ⎕DM and ⎕EN go on telling of the latest error. So the record
// of that error's place keeps its text and number too, in words that it doesn't need otherwise.
held& latest_signalled_text() { return reg.error_location.as<context_frame>()->pending_function; }
// Like the text above, this may be used only while reg.error_location is set. Zero means that no
// number has been noted, and dmx_latest_error_number then takes the record's.
word& latest_number() { return reg.error_location.as<context_frame>()->in_named_space; }

// An error of APL code that .NET has called, as .NET passes it on. Its text has two parts or three, with a NUL between
// them: the message, the error's name or what was signalled in its place, and an empty one if the session has shown the
// message already.
struct passed_on_error {
    std::u16string name;
    bool was_told = false;

    // With NUL written as |, "M|N" gives the name N, not yet told; "M|N|" gives N and was_told;
    // "M" leaves both at their defaults. In the first case `end` is npos, and substr cuts the too
    // large count at the end of the text.
    explicit passed_on_error(const apl_error& error) {
        const std::size_t message = error.text.find(u'\0');
        if (error.message != why::text_alone || message == error.text.npos) return;
        const std::size_t end = error.text.find(u'\0', message + 1);
        name = error.text.substr(message + 1, end - message - 1);
        was_told = end != error.text.npos;
    }
};

[[noreturn]] void refuse_value(std::uint32_t error) { err_signal(error, why::unexpected_value_in_signalled_dmx); }

void check_text(held value) {
    if (!value->is_character()) refuse_value(err::domain);
    if (value->rank() > 1) refuse_value(err::rank);
}
void check_number(held value) {
    if (!value->is_numeric()) refuse_value(err::domain);
    if (value->rank() != 0) refuse_value(err::rank);
}

void check_signalled(dmx_property which, held value) {
    switch (which) {
    // EN has its own checks in sysfn_signal_error_number, which also converts it.
    case dmx_property::en: return;
    case dmx_property::enx: return check_number(value);
    case dmx_property::os_error:
        if (!value->is_nested()) refuse_value(err::domain);
        if (value->rank() != 1) refuse_value(err::rank);
        // The same three items that dmx_property_value gives: kind, number and text.
        if (value->item_count() != 3) refuse_value(err::length);
        check_number(value->items()[0]);
        check_number(value->items()[1]);
        return check_text(value->items()[2]);
    default: return check_text(value);
    }
}

// Names must match exactly, case included. InternalLocation and DM are refused like unknown names,
// as they tell where an error happened and the record supplies that.
dmx_property signalled_property(held name) {
    if (name->is_character() && name->rank() <= 1) {
        const std::u16string text = pock_to_u16(name.get());
        for (const property_row& row : properties)
            if (text == row.name && row.which != dmx_property::internal_location && row.which != dmx_property::dm)
                return row.which;
    }
    err_signal(err::domain, why::unexpected_name_in_signalled_dmx);
}

// The pairs in the right argument as a matrix of names and values.
void pairs_to_matrix() {
    constexpr auto wrong = why::incorrect_dmx_format;
    if (reg.right->rank() == 0) {
        temp_entry vector{pock_new(element_type::nested, 1, 1)};
        *vector->items() = pock_share(*reg.right->items());
        reg.right.take(vector);
    }
    if (reg.right->rank() == 1) {
        prim_mix();
        reg.right.take(reg.result);
    }
    if (reg.right->rank() != 2) err_signal(err::rank, wrong);
    if (reg.right->shape()[1] != 2) err_signal(err::length, wrong);
    if (!reg.right->is_nested()) err_signal(err::domain, wrong);
}

} // namespace

void dmx_record_error(const apl_error& error) {
    // The register is emptied at once, so the value belongs to this call and can't be taken for
    // that of a later error.
    temp_entry value{std::exchange(reg.error_value, held{})};
    const passed_on_error passed(error);
    // The passed-on name takes the place of the value and is then stored like signalled text. If
    // there is no room for it, the error is recorded without it.
    if (!passed.name.empty()) err_guard([&] { value.set(pock_from_wstr(passed.name)); });
    if (!running_record() || running_record()->count > 1) install_fresh_record(); // a trap will put the old one back
    dmx_record* r = running_record();
    if (!r) return;

    const std::uint32_t message =
        error.number == err::exception && error.message == 0 ? why::net_exception_occurred : error.message;
    const message_place place = dmx_message_place(message);
    r->number = error.number;
    r->index = place.index;
    r->category = place.category;
    r->line = error.line;
    r->was_told = passed.was_told;
    r->os_error_kind = std::uint32_t(error.extra);
    // The low half of `extra` is the kind and the high half the system's error number:
    // 0x0000000200000001 gives kind 1 and number 2.
    r->os_error = error.extra >> 32;
    // The record may be the one that served the previous error, so whatever that left must go
    // first. An empty message or space has a meaning of its own to the readers.
    pock_release(r->space);
    pock_release(r->signalled_text);
    pock_release(r->message);
    pock_release(r->location);
    pock_release(r->context);
    r->context = pock_share(reg.error_location);

    std::optional<std::u16string> text; // none: the record's numbers tell it
    if (value.is_pocket() && ns_is_space(value.value)) {
        r->space = pock_share(value.value);
        r->signalled_text = pock_share(text_member(value.value, u"EM"));
        r->message = pock_share(text_member(value.value, u"Message"));
        // Without this, message_text would see no message and make one from the category and
        // index, though the user's namespace gave none.
        if (r->message.empty()) r->message = pock_empty_text();
    } else {
        if (value.is_pocket() && value->is_character()) r->signalled_text = pock_share(value.value);
        const bool tells_place = error.number == err::affirm;
        if (!error.text.empty() || tells_place) text = dmx_message_text(message, error.text);
        if (tells_place && !text->empty())
            *text += u" at " + utf16_from_utf8(module_name(error.file)) + u":" + utf16_digits(error.line);
    }
    if (reg.error_location) {
        pock_release(latest_signalled_text());
        latest_signalled_text() = pock_share(r->signalled_text);
        latest_number() = err_number();
    }
    // Everything that allocates for the record comes last and under a guard: if the workspace is
    // full, the numbers and shared values above are already in place. `r` must not be used from
    // here on, since the record may move.
    err_guard([&] {
        temp_entry fresh;
        if (text) {
            fresh.set(pock_from_wstr(*text));
            std::swap(running_record()->message, fresh.value);
        }
        fresh.set(pock_from_bytes(module_name(error.file)));
        std::swap(running_record()->location, fresh.value);
        if (running_record()->space.empty()) return;
        // Copied only after message and location have been stored, since the copy keeps them as
        // they are at this moment. The new DM cell reads from this copy, so later errors don't
        // change it.
        const temp_entry record{copy_of_running_record()}; // DM tells where this error happened
        fresh.set(cell_of_property(dmx_property::dm, record));
        std::swap(member(running_record()->space, u"DM")->value, fresh.value);
    });
}

// A negative number leaves the thread without any record. Zero or more gives a fresh one that
// knows only this number.
void dmx_reset(std::int32_t number) {
    pock_release(thr_running()->diagnostics);
    if (number < 0) return;
    install_fresh_record();
    if (running_record()) running_record()->number = word(number);
}

held dmx_value() {
    if (!running_record()) install_fresh_record();
    // install_fresh_record fails silently, so only this second look tells whether there is a
    // record.
    if (!running_record()) err_signal(err::ws_full);
    if (running_record()->space.empty()) {
        // Built once and kept, so that repeated requests for the same error give the same
        // namespace. It is finished before the record is touched again, because building it may
        // move the record.
        temp_entry space{space_of_running_record()};
        std::swap(running_record()->space, space.value);
    }
    return pock_share(running_record()->space);
}

bool dmx_space_from_pairs(slot& space, std::int32_t& number) {
    // The array below is indexed by the property's enum value, not by its row in the table. Each
    // value must therefore stay below the number of rows plus one.
    constexpr std::size_t members = std::size(properties) + 1;
    temp_entry given[members];
    const auto value_of = [&](dmx_property which) -> slot& { return given[unsigned(which)]; };
    pairs_to_matrix();
    // Row 1, for example, has its name in item 2 and its value in item 3.
    for (word row = 0; row < reg.right->shape()[0]; ++row) {
        const dmx_property which = signalled_property(reg.right->items()[2 * row]);
        const held value = reg.right->items()[2 * row + 1];
        check_signalled(which, value);
        if (value_of(which)) err_signal(err::domain, why::duplicate_name_in_signalled_dmx);
        value_of(which).share(value);
        if (which != dmx_property::en) continue;
        const std::optional<std::int32_t> wanted = sysfn_signal_error_number(value_of(which));
        // An empty EN means that nothing is to be signalled. Both output arguments are then as the
        // caller left them, and the remaining rows aren't looked at.
        if (!wanted) return false;
        number = *wanted;
        // The converted number replaces what was given, so EN in the namespace is a simple scalar
        // even when the user wrote a vector: 11 12 becomes 11.
        value_of(which).set(pock_from_int(number));
    }
    if (value_of(dmx_property::en).empty()) number = 0;
    // Given values are shared into the namespace as they are; the switch only fills the gaps. EM
    // falls back to the name of the error number, so it needs `number` to be settled first.
    space.set(diagnostic_space_of([&](dmx_property which) {
        if (value_of(which)) return pock_share(value_of(which).value);
        switch (which) {
        case dmx_property::enx: return pock_from_int(0);
        case dmx_property::em: return pock_from_wstr(sysfn_error_message(std::uint32_t(number)));
        case dmx_property::dm: // the record of the error will tell
        case dmx_property::internal_location: return pock_empty_numeric();
        default: return pock_empty_text();
        }
    }));
    return true;
}

bool dmx_is_diagnostic_space(held value) {
    return ns_is_space(value) && ns_deref_space(value)->flags & diagnostic_space;
}

held dmx_display(held value) {
    const temp_entry space{pock_share(held(ns_deref_space(value)))};
    // Members may still be cells here, and resolving them computes the value now. A name that is
    // gone, or has no value, shows as empty text.
    const auto shown = [&](std::u16string_view name) {
        temp_entry text;
        if (const symtab_entry* entry = member(space.value, name)) text.share(entry->value);
        exec_resolve_cell(text);
        return text.empty() ? pock_empty_text() : text.give();
    };
    temp_entry number{shown(u"EN")};
    if (pock_item_int(number.get(), 0, 0) == 0) return pock_new_matrix(element_type::wchar8, 0, 0);
    temp_entry system_error{shown(u"OSError")};
    // A signalled namespace without OSError has empty text there, so the item may be read only
    // after the test for a nested array.
    const bool with_system_error =
        system_error->is_nested() && pock_item_int(system_error->items()[1].get(), 0, 0) != 0;
    // OSError has to stay last: the matrix simply gets two rows instead of three when there is no
    // system error to show.
    const std::u16string_view rows[] = {u"EM", u"Message", u"OSError"};
    temp_entry matrix{pock_new_matrix(element_type::nested, with_system_error ? 3 : 2, 2)};
    for (word row = 0; row < matrix->shape()[0]; ++row) {
        held cell = pock_from_wstr(rows[row]); // may move the matrix, like the next one
        matrix->items()[2 * row] = cell;
        cell = shown(rows[row]);
        matrix->items()[2 * row + 1] = cell;
    }
    return matrix.give();
}

std::u16string dmx_reason() { return running_record() ? message_text(running_record()) : std::u16string(); }

std::u16string dmx_error_text() { return running_record() ? error_text(running_record()) : std::u16string(); }

std::uint32_t dmx_latest_error_number() {
    // After a trap has put an older record back, the error's place still knows the latest number,
    // so it is asked first.
    if (reg.error_location && latest_number() != 0) return std::uint32_t(latest_number());
    return running_record() ? std::uint32_t(running_record()->number) : 0;
}

std::u16string dmx_latest_error_text() {
    return error_text(reg.error_location ? latest_signalled_text() : held{}, err_number()); // none may have been noted
}

held dmx_property_value(dmx_record* record, dmx_property which) {
    // The record is held for the whole call and reached through r(), which reads its address anew:
    // each value made below may move it.
    temp_entry keep{pock_share(record)};
    const auto r = [&] { return static_cast<dmx_record*>(keep.get()); };
    switch (which) {
    case dmx_property::message: return pock_from_wstr(message_text(r()));
    case dmx_property::en: return pock_from_int(std::int32_t(r()->number));
    case dmx_property::enx: return pock_from_int(std::int32_t(r()->index));
    case dmx_property::internal_location: {
        if (r()->location.empty()) return pock_empty_numeric();
        temp_entry module{pock_from_wstr(pock_to_u16(r()->location.get()))},
            line{pock_from_int(std::int32_t(r()->line))};
        return nested_vector({&module.value, &line.value});
    }
    // Index 0 has no page of its own, so the link is empty text.
    case dmx_property::help_url: return r()->index == 0 ? pock_empty_text() : pock_from_utf8(help_link(r()));
    case dmx_property::os_error: {
        temp_entry kind{pock_from_int(std::int32_t(r()->os_error_kind))},
            number{pock_from_int(std::int32_t(r()->os_error))}, text{pock_from_wstr(os_error_text(r()))};
        return nested_vector({&kind.value, &number.value, &text.value});
    }
    case dmx_property::dm: {
        if (r()->context.empty()) return pock_empty_numeric();
        temp_entry lines;
        // Making the lines can itself fail. Reading DM then gives an empty vector instead of
        // raising another error.
        if (err_guard([&] { lines.set(io_error_record_text(r()->context, error_text(r()))); }) != 0)
            return pock_empty_numeric();
        return lines.give();
    }
    case dmx_property::category: return pock_from_wstr(dmx_category_name(std::uint32_t(r()->category)));
    case dmx_property::vendor: return ws_constant(constant::product);
    case dmx_property::em:
        // Signalled text comes first. Otherwise the number's name is used, and a record with
        // number 0, as after a reset, gives empty text.
        if (!r()->signalled_text.empty()) return pock_share(r()->signalled_text);
        return pock_from_wstr(r()->number ? sysfn_error_message(std::uint32_t(r()->number)) : std::u16string());
    }
    err_signal(err::domain);
}

held dmx_cell_value(slot& cell) {
    if (const auto known = cell.value.as<value_cell>(); known->value.empty()) {
        const held value = dmx_property_value(known->owner.as<dmx_record>(), dmx_property(known->own));
        // The cell is reached through its slot again, because `known` may be stale after the value
        // has been made. Once stored, the value is never computed again.
        cell.value.as<value_cell>()->value = value;
    }
    return exec_cell_value_or_fail(cell);
}

void dmx_output_on_error() {
    constexpr std::int32_t in_status = 1, in_session = 2;
    // The settings are read at the first call only, so later changes have no effect. The two bits
    // combine: with the session as the default and status output switched on, `where` is 3 and
    // both get the text.
    static const std::int32_t where =
        cfg_get_int("DMXOUTPUTONERROR", in_session) | (cfg_get_int("DMXOutputInStatus", 0) != 0 ? in_status : 0);
    const dmx_record* r = running_record();
    // An error that has come through .NET may have been shown by the session already; was_told
    // keeps it from appearing twice.
    if (where == 0 || !r || r->was_told) return;
    std::u16string text = message_text(r);
    if (text.empty()) return;
    if (r->os_error) text += u" (\"" + os_error_text(r) + u"\")";
    if (where & in_status && ide_status_shown_hook) ide_status_printf(u"%ls", text);
    if (where & in_session) io_write(u": " + text);
}

// Only the first item counts, read as a 16-bit integer, so 11 12 gives 11. An empty array gives no
// number, which callers must tell apart from 0; a matrix is a rank error.
std::optional<std::int32_t> sysfn_signal_error_number(slot& value) {
    pock_require_array(value, why::invalid_error_number_for_signal);
    if (value->rank() > 1) err_signal(err::rank, why::invalid_error_number_for_signal);
    if (value->item_count() == 0) return {};
    local_acc first(value, value_type::int16);
    first.next();
    return first.int16;
}

} // namespace zalvor
