/*
 * Keeps the table of elements that a colour scheme consists of, and uses it both for the grounds
 * of a page and for the stored form. Writing goes through the table in order and makes records of
 * five bytes behind a count. Reading doesn't consult the table: each record names its own class
 * and says whether it is an ink or a ground. So a record can be applied by itself, and a later one
 * for the same class and kind wins.
 */
#include "ide/colours/scheme_elements.h"

#include <bit>
#include <cstring>

namespace zalvor {

namespace {

using enum scheme_page;
using c = colour_class;

// For entries that only keep a place. Their record is still written, with the ink that the set
// holds under number 0.
constexpr colour_class no_class{0};

// The order here is the order of the records in stored schemes, so moving, adding or removing an
// entry changes the bytes written. An entry gives a record for its ink and one for its ground, or
// a single old_ink record if it has neither. The 43 entries give 75 records, which is 4 + 75 * 5 =
// 379 bytes. On the status page the texts have only an ink; their common ground is the entry
// "Background", kept under the information class.
constexpr scheme_element elements[] = {
    {syntax, U"", c::plain, false, false},
    {syntax, U"Error", c::error},
    {syntax, U"Primitive", c::primitive},
    {syntax, U"System Function", c::system_function},
    {syntax, U"Local System Variable", c::local_system_variable},
    {syntax, U"Global System Variable", c::global_system_variable},
    {syntax, U"Label", c::label},
    {syntax, U"Local Name", c::local_name},
    {syntax, U"Global Name", c::global_name},
    {syntax, U"Numeric Constant", c::number},
    {syntax, U"Character Constant", c::text},
    {syntax, U"Comment", c::comment},
    {syntax, U"Control Structure", c::keyword},
    {syntax, U"Line Numbers", c::line_number},
    {syntax, U"Dfn name", c::direct_function},
    {syntax, U"Dop (dyadic)", c::dyadic_operator},
    {syntax, U"Dop (monadic)", c::monadic_operator},
    {syntax, U"Global GUI Property", c::gui_property},
    {syntax, U"Local GUI Property", c::local_gui_property},
    {syntax, U"Idiom", c::idiom},
    {syntax, U"Searched Text", c::searched},
    {syntax, U"", c::plain, false, false},
    {syntax, U"Background", c::background, false, true},
    {variables, U"", no_class, false, false},
    {variables, U"Read Only Characters", c::read_only_text},
    {variables, U"QuadORs", c::object_representation},
    {variables, U"Character Matrices", c::text_matrix},
    {variables, U"Numeric Arrays", c::numeric_array},
    {variables, U"Mixed Arrays", c::mixed_array},
    {variables, U"Character Vec-Vec", c::vector_of_texts},
    {variables, U"Character Vector", c::text_vector},
    {session, U"", no_class, false, false},
    {session, U"Session ", c::session},
    {session, U"Session Input Line", c::session_input},
    {session, U"Pendent Function", c::pendent_function},
    {session, U"Suspended Function", c::suspended_function},
    {session, U"Traced Line", c::traced_line},
    {status, U"", no_class, false, false},
    {status, U"Error Messages", c::error_message, true, false},
    {status, U"Information Messages", c::information, true, false},
    {status, U"Warning Messages", c::warning, true, false},
    {status, U"", c::plain, false, false},
    {status, U"Background", c::information, false, true},
};

// Stored are the number of records, and for each its class, its kind with the style, and red, green and blue.
enum record_kind : std::uint8_t { old_ink = 0, old_ground = 1, ink = 0x20, ground = 0x40, styles = 0x18 };
constexpr std::size_t record_size = 5;

// The class and the kind must each fit in one byte, as the conversion to char drops anything
// above.
void put_record(std::string& bytes, colour_class of, int kind, colour is) {
    for (const int byte : {int(of), kind, int(is.red), int(is.green), int(is.blue)}) bytes += char(byte);
}

// Elements without a ground are left out, so on the status page only "Background" counts.
bool shares_ground(const scheme_element& e, scheme_page page) {
    return e.page == page && e.has_ground && e.of != c::searched;
}

} // namespace

std::span<const scheme_element> ide_scheme_elements() { return elements; }

std::optional<colour> ide_single_ground(const colour_set& colours, scheme_page page) {
    std::optional<colour> shared;
    for (const scheme_element& e : elements) {
        if (!shares_ground(e, page)) continue;
        // One ground that differs settles it: the page has no single ground, and the result is
        // empty.
        if (shared && *shared != colours[e.of].ground) return {};
        shared = colours[e.of].ground;
    }
    return shared;
}

void ide_set_single_ground(colour_set& colours, scheme_page page, colour ground) {
    for (const scheme_element& e : elements)
        if (shares_ground(e, page)) colours[e.of].ground = ground;
}

std::string ide_scheme_bytes(const colour_set& colours) {
    std::string records;
    for (const scheme_element& e : elements) {
        const class_colours& is = colours[e.of];
        // The style shares the kind's byte: ink with style bit 0x08 is stored as 0x28. Style bits
        // outside 0x18 are not kept.
        if (e.has_ink) put_record(records, e.of, ink | int(is.style & styles), is.ink);
        if (e.has_ground) put_record(records, e.of, ground, is.ground);
        if (!e.has_ink && !e.has_ground) put_record(records, e.of, old_ink, is.ink);
    }
    const std::uint32_t count = records.size() / record_size;
    // The count is written as it lies in memory, and ide_read_scheme copies it back the same way.
    return std::string(reinterpret_cast<const char*>(&count), sizeof count) + records;
}

bool ide_read_scheme(std::string_view bytes, colour_set& into) {
    std::uint32_t count = 0;
    if (bytes.size() < sizeof count) return false;
    std::memcpy(&count, bytes.data(), sizeof count);
    // Worked out before the loop, which uses up both the count and the bytes. A count of 2 needs
    // 14 bytes; with 12 the first record is applied and the result is false. Under 4 bytes nothing
    // is changed at all.
    const bool is_whole = bytes.size() == sizeof count + std::size_t(count) * record_size;
    bytes.remove_prefix(sizeof count);
    for (; count > 0 && bytes.size() >= record_size; --count, bytes.remove_prefix(record_size)) {
        // Through uint8_t, as char may be signed: a stored 200 would otherwise come back as -56.
        const auto byte = [&](int i) { return std::uint8_t(bytes[i]); };
        class_colours& is = into[colour_class(byte(0))];
        const colour stored = colour::rgb(byte(2), byte(3), byte(4));
        // Both forms of record are read: a kind of 1 or one with bit 0x40 is a ground, and
        // anything else is an ink with its style.
        if (byte(1) == old_ground || byte(1) & ground)
            is.ground = stored;
        else
            is.ink = stored, is.style = byte(1) & styles;
    }
    // No element in the table stands for the lamp class, so its ink and ground follow those of
    // comments after each read, even a damaged one that had its count.
    const class_colours& comment = into[c::comment];
    into[c::lamp].ink = comment.ink, into[c::lamp].ground = comment.ground;
    return is_whole;
}

} // namespace zalvor
