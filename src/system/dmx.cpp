/*
 * Keeps a record of the latest error for the running thread and presents it as text, as single
 * values and as a namespace. dmx_record_error fills the record, and dmx_value builds the namespace
 * from it on first demand and keeps it there until the next error drops it. The namespace's
 * variables share a copy of the record, each with a property number, the pair that
 * dmx_property_value takes to work out a value. Allocation can fail while an error is being
 * recorded, so a missing record or text is a normal state.
 */
#include "system/dmx.h"

#include "core/fsup.h"
#include "core/symtab.h"
#include "memory/memory1.h"
#include "memory/pockutil.h"
#include "memory/unshare.h"
#include "memory/wsinit.h"
#include "runtime/settings.h"
#include "runtime/utf.h"
#include "session/io.h"
#include "spaces/space.h"
#include "spaces/thread.h"
#include "system/qem.h"

#include <algorithm>
#include <cctype>
#include <cstring>

namespace zalvor {

namespace {

constexpr std::int64_t record_words = 19;
constexpr word value_slots = 7;
constexpr word diagnostic_space = 0x800;   // space flag
constexpr word windows_error = 1;          // kinds of system errors; anything else is the C library's

struct property_row { const char16_t* name; dmx_property which; };
constexpr property_row properties[] = {   // in the order in which the namespace defines them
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

// Null when the thread has no record, as after dmx_reset with a negative number or when there was
// no room for one.
dmx_record* running_record() { return thr_running()->diagnostics.as<dmx_record>(); }

held new_record() {
    pocket* p = ws_alloc(record_words);
    p->count = 1;
    p->type = dmx_record::type_word;
    // The held fields must start empty, as space_of copies over them and dmx_record_error releases
    // them.
    std::fill_n(p->words() + 3, record_words - 3, 0);
    p->words()[4] = value_slots;
    return p;
}

// A full workspace must still report its errors: without room the old record, or none, has to do.
void install_fresh_record() {
    temp_entry fresh;
    if (err_guard([&] { fresh.set(new_record()); }) != 0) return;
    std::swap(thr_running()->diagnostics, fresh.value);
}

std::u16string message_text(const dmx_record* r) {
    return r->message.empty() ? std::u16string() : pock_to_u16(r->message.get());
}

std::u16string module_name(const char* file) {
    const char* name = std::strrchr(file, '/');
    std::string stem = name ? name + 1 : file;
    // Cut at the first dot: src/scalar/scal.x.cpp gives scal. Without a dot, find returns npos and
    // the whole name stays.
    stem.resize(std::min(stem.find('.'), stem.size()));
    return utf16_from_utf8(stem);
}

std::u16string os_error_text(const dmx_record* r) {
    return r->os_error ? utf16_from_utf8(std::strerror(int(r->os_error))) : std::u16string();
}

// Letters and digits as they are, no blanks, the rest as % and the code.
std::string escaped(std::u16string_view text) {
    std::string out;
    for (const char16_t c : text) {
        if (c < 128 && std::isalnum(c)) {
            out += char(c);
        } else if (c != u' ') {
            // Room for the percent sign, up to four hex digits of a char16_t and the final zero. A
            // slash becomes %2f.
            char code[8];
            std::snprintf(code, sizeof code, "%%%2x", unsigned(c));
            out += code;
        }
    }
    return out;
}

std::string help_link(const dmx_record* r) {
    const std::string base = cfg_get_setting("DMXHELPURL").value_or("https://help.invalid/dmx/");
    // Nothing is put between the base and 1.0/, so a configured DMXHELPURL must bring its own
    // final slash.
    return base + "1.0/" + escaped(dmx_category_name(std::uint32_t(r->category))) + "/" + std::to_string(r->index);
}

held nested_vector(std::initializer_list<held*> items) {   // takes over the items
    temp_entry vector{pock_new(element_type::nested, 1, items.size())};
    held* to = vector->items();
    // Each item moves out and leaves its owner empty, so it is not released twice. The vector is
    // allocated first: if that fails, the owners still hold everything.
    for (held* item : items) *to++ = std::exchange(*item, held{});
    return vector.give();
}

held space_of(dmx_record* of) {
    temp_entry source{pock_share(of)};
    const space_guard back;
    ns_switch_to_space(reg.root_space);
    temp_entry space{ns_create_space(nullptr)};
    ns_switch_to_space(space.value);

    // The namespace keeps describing this error when later ones replace the thread's record.
    temp_entry copy{new_record()};
    const auto from = static_cast<dmx_record*>(source.get());
    auto to = static_cast<dmx_record*>(copy.get());
    // The words are copied raw, without counting references. The copy's space is therefore
    // emptied, and the loop gives the held fields their references by address, so a new held field
    // must lie between signalled_text and location.
    std::copy(from->words() + 5, from->words() + record_words, to->words() + 5);
    to->space = {};
    for (held* value = &to->signalled_text; value <= &to->location; ++value) pock_share(*value);

    for (const property_row& row : properties) {
        temp_entry cell{exec_new_cell(6, dmx_cell_subtype)};
        cell->words()[4] = word(row.which);
        // All the cells share one copy; only the property number differs.
        reinterpret_cast<held*>(cell->words())[5] = pock_share(copy.value);
        symtab_entry* entry = sym_lookup(row.name, insert::yes);
        entry->value = cell.give();
        entry->classify(name_class::variable);
    }
    auto record = static_cast<space_record*>(space.get());
    record->flags |= diagnostic_space;
    symtab_entry* name = sym_lookup(u"[⎕DMX]", insert::yes);
    static_cast<space_record*>(space.get())->own_name = pock_share(name);
    return space.give();
}

} // namespace

void dmx_record_error(const apl_error& error, held signalled) {
    // This reference keeps the text alive even if it is the one the record releases below.
    temp_entry value{pock_share(signalled)};
    // A record marked hold is replaced, not overwritten, unless there is no room for a fresh one.
    if (!running_record() || running_record()->hold) install_fresh_record();
    dmx_record* r = running_record();
    if (!r) return;

    const std::uint32_t message = error.number == err::exception && error.message == 0 ? 149 : error.message;
    const message_place place = dmx_message_place(message);
    r->number = error.number;
    r->index = place.index;
    r->category = place.category;
    r->line = error.line;
    // The lower half of extra is the kind, the upper half the number: 0x200000000 gives kind 0 and
    // number 2.
    r->os_error_kind = std::uint32_t(error.extra);
    r->os_error = error.extra >> 32;
    // Dropping the old namespace makes dmx_value build a new one for this error.
    pock_release(r->space);
    pock_release(r->signalled_text);
    pock_release(r->message);
    pock_release(r->location);
    pock_release(r->context);
    r->context = pock_share(reg.error_location);

    std::u16string text;
    if (value.is_pocket() && value->is_character()) {
        r->signalled_text = pock_share(value.value);
    } else if (message != 0 || !error.text.empty()) {
        text = dmx_message_text(message, error.text);
        if (error.number == err::affirm)
            text += u" at " + module_name(error.file) + u":" + utf16_from_utf8(std::to_string(error.line));
    }
    // The numbers are already stored, so running out of room here costs only the message and the
    // location.
    err_guard([&] {
        temp_entry fresh{pock_from_wstr(text)};
        std::swap(running_record()->message, fresh.value);
        fresh.set(pock_from_wstr(module_name(error.file)));
        std::swap(running_record()->location, fresh.value);
        running_record()->vendor = {};
    });
}

// A negative number leaves the thread without a record; any other gives a fresh one, if there is
// room, with only the number set.
void dmx_reset(std::int32_t number) {
    pock_release(thr_running()->diagnostics);
    if (number < 0) return;
    install_fresh_record();
    if (running_record()) running_record()->number = word(number);
}

held dmx_value() {
    if (!running_record()) install_fresh_record();
    if (!running_record()) err_signal(err::ws_full);
    if (running_record()->space.empty()) {
        temp_entry space{space_of(running_record())};
        std::swap(running_record()->space, space.value);
    }
    return pock_share(running_record()->space);
}

std::u16string dmx_error_text() {
    const dmx_record* r = running_record();
    if (!r) return {};
    return r->signalled_text.empty() ? sysfn_error_message(std::uint32_t(r->number)) : pock_to_u16(r->signalled_text.get());
}

held dmx_property_value(dmx_record* record, dmx_property which) {
    temp_entry keep{pock_share(record)};
    const auto r = [&] { return static_cast<dmx_record*>(keep.get()); };
    switch (which) {
    case dmx_property::message: return pock_from_wstr(message_text(r()));
    case dmx_property::en: return pock_from_int(std::int32_t(r()->number));
    case dmx_property::enx: return pock_from_int(std::int32_t(r()->index));
    case dmx_property::internal_location: {
        if (r()->location.empty()) return pock_empty_numeric();
        temp_entry module{pock_share(r()->location)}, line{pock_from_int(std::int32_t(r()->line))};
        return nested_vector({&module.value, &line.value});
    }
    // Without a message index there is no page to link to.
    case dmx_property::help_url: return r()->index == 0 ? pock_empty_text() : pock_from_utf8(help_link(r()));
    case dmx_property::os_error: {
        temp_entry kind{pock_from_int(std::int32_t(r()->os_error_kind))}, number{pock_from_int(std::int32_t(r()->os_error))},
            text{pock_from_wstr(os_error_text(r()))};
        return nested_vector({&kind.value, &number.value, &text.value});
    }
    case dmx_property::dm: {
        if (r()->context.empty()) return pock_empty_numeric();
        temp_entry lines;
        // If the lines cannot be made, the property is empty rather than a second error.
        if (err_guard([&] { lines.set(io_error_record_text(r()->context, std::uint32_t(r()->number))); }) != 0)
            return pock_empty_numeric();
        return lines.give();
    }
    case dmx_property::category: return pock_from_wstr(dmx_category_name(std::uint32_t(r()->category)));
    case dmx_property::vendor: return ws_constant(constant::product);
    case dmx_property::em:
        // Text given with the signal goes before the standard text of the number.
        if (!r()->signalled_text.empty()) return pock_share(r()->signalled_text);
        return pock_from_wstr(r()->number ? sysfn_error_message(std::uint32_t(r()->number)) : std::u16string());
    }
    err_signal(err::domain);
}

void dmx_output_on_error() {
    // Read once per process, so later changes of the setting have no effect. Only bit 2 counts
    // here: 2 and 3 write, 1 does not.
    static const std::int32_t where = cfg_get_int("DMXOUTPUTONERROR", 2);
    const dmx_record* r = running_record();
    if (!(where & 2) || !r) return;
    const std::u16string text = message_text(r);
    if (text.empty()) return;
    io_write(u": " + text);
    if (r->os_error) io_write(u" (\"" + os_error_text(r) + u"\")");
}

} // namespace zalvor
