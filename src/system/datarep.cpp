/*
 * Names element types by number codes and turns arrays into other types. Without a left argument
 * the result is the code of the squeezed right one. One code takes the same bits as items of that
 * type; two codes do so for the first, where it differs from the present type, and then convert
 * the values to the second. That result is a pair: the converted array, and a boolean array that
 * tells which items were kept. Most helpers replace the array in its slot by a new one, and
 * arguments and results pass through `reg`.
 */
#include "system/datarep.h"

#include "codes/err.h"
#include "codes/messages/file_messages.h"
#include "codes/sysname.h"
#include "memory/heap/long_work.h"
#include "memory/values/convert.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "runtime/files/native_ties.h"
#include "spaces/doors/net_doors.h"
#include "spaces/sysvars/quadavu.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>

namespace zalvor {

namespace {

using enum element_type;

struct representation {
    element_type type;
    int code;
    double lowest = 0, highest = 0; // of whole numbers and characters
};
constexpr representation representations[] = {
    {boolean, 11, 0, 1},
    {int8, 83, INT8_MIN, INT8_MAX},
    {int16, 163, INT16_MIN, INT16_MAX},
    {int32, 323, INT32_MIN, INT32_MAX},
    {float64, binary_floats},
    {cmpx, 1289},
    {decf_bid, decimal_floats},
    {wchar8, 80, 0, UINT8_MAX},
    {wchar16, 160, 0, UINT16_MAX},
    {wchar32, 320, 0, UINT32_MAX},
};
const representation& representation_of(element_type type) {
    // The search stops at the last row, so a type that has no row would be answered with that of
    // wchar32. nf_dr_code_of sorts such types out first.
    return *std::find_if(std::begin(representations), std::end(representations) - 1,
                         [type](const representation& r) { return r.type == type; });
}

word bits_of(element_type type) { return word(1) << info_of(type).log2_bits; }

// Only an exponent of all ones carries into the sign bit. Runs of a fixed length are done side by side.
bool are_finite(const word* floats, word count) {
    // The mask drops sign and fraction. An exponent of 0x7FF, as infinities and NaNs have it,
    // becomes 0x800 and so sets bit 63; 0x7FE becomes 0x7FF and does not. The sums are gathered
    // with OR and tested once at the end.
    constexpr word exponent = 0x7FFull << 52, one = 1ull << 52, run = 16;
    word carries = 0;
    for (; count >= run; count -= run, floats += run)
        for (word i = 0; i < run; ++i) carries |= (floats[i] & exponent) + one;
    for (word i = 0; i < count; ++i) carries |= (floats[i] & exponent) + one;
    return std::int64_t(carries) >= 0;
}

// The same bits as items of another type. The last axis has as many as they make.
void nf_dr_reinterpret(slot& s, element_type type) {
    const element_type source = s->element();
    word shape[max_rank];
    // A scalar is treated as a vector of one item, since the result needs a last axis to stretch
    // or shrink.
    const unsigned rank = std::max(s->rank(), 1u);
    if (s->rank() == 0)
        shape[0] = 1;
    else
        std::copy_n(s->shape(), rank, shape);
    // Four int8 items in a row have 32 bits, which make two int16 items or 32 booleans. Three have
    // 24, which leave 8 over for int16, so that is a LENGTH ERROR.
    const word bits = pock_mul_count(shape[rank - 1], bits_of(source));
    if (bits % bits_of(type) != 0) err_signal(err::length, why::bits_are_no_multiple_of_type);
    // Rounded up because booleans may fill a byte only in part: 3 bits still need 1 byte.
    const word bytes = (s->item_count() * bits_of(source) + 7) / 8;
    shape[rank - 1] = bits / bits_of(type);

    temp_entry made;
    pock_new_shaped(made, type, rank, shape);
    std::memcpy(made->data(), s->data(), bytes);
    // Any bits can come in, also those of infinities and NaNs. They are checked before the slot
    // takes the new array, so a failure leaves the old one in place.
    nf_dr_require_finite(type, made->data(), made->item_count());
    // The type was asked for, so nf_dr_squeeze does not widen a lone boolean with this flag.
    made->type |= type_flag::keep_type;
    s.take(made);
}

void reinterpret_as_code(slot& s, std::int64_t code) {
    // Translated text has no element type of its own: its bits are first taken as bytes, which are
    // then looked up as characters.
    nf_dr_reinterpret(s, code == dr_translated_text ? wchar8 : nf_dr_required_eltype(code));
    if (code == dr_translated_text) nf_av_to_unicode(s, nf_tie_table[0].translation);
}

// Codes of characters as floats, whose range holds them all.
void characters_to_floats(slot& s) {
    temp_entry made;
    pock_new_like(made, float64, s);
    {
        local_acc from(s);
        for (word i = 0; i < from.count; ++i) {
            acc_reader_table[unsigned(from.element)][unsigned(wchar32)](&from);
            made->data<double>()[i] = from.wchar32;
        }
    }
    s.take(made);
}

// The same values, or character codes, as another type. Items that do not fit become 0 or blanks, and 0 in `valid`.
void convert_items(slot& s, element_type target, slot& valid) {
    const representation& bounds = representation_of(target);
    const bool text = is_character(s->element()), floating = info_of(target).floating;
    // Floating targets are read directly in their own type. For the others, numbers are read as
    // int64 and characters as their codes, so that one comparison with the bounds serves them all.
    value_type wanted = floating ? value_type_of(target) : value_type::signed64;
    if (text) wanted = value_type::wchar32;
    const std::int64_t fill = is_character(target) ? U' ' : 0;
    const unsigned bytes = info_of(target).bytes, source_bytes = info_of(s->element()).bytes;

    temp_entry made;
    pock_new_like(made, target, s);
    {
        local_acc from(s);
        const acc_step read = acc_reader_table[unsigned(from.element)][unsigned(wanted)];
        for (word i = 0; i < from.count; ++i) {
            ws_work_on();
            from.seek(i);
            // For whole targets 2.5 fails here before it is read. The guard catches what the
            // reader signals, so one bad item costs only its own bit and not the whole conversion.
            bool fits =
                floating || convert::is_whole(from.element, s->data() + i * source_bytes); // sooner told than caught
            fits = fits && err_guard([&] { read(&from); }) == 0;
            if (!floating) {
                const std::int64_t x = text ? from.wchar32 : from.int64;
                // For 300 as int8 the highest is 127, so 0 is stored and the item's bit in `valid`
                // is cleared.
                fits = fits && x >= bounds.lowest && x <= bounds.highest;
                from.int64 = fits ? x : fill;
            } else if (!fits) {
                // One store serves all floating targets, since only the first `bytes` bytes are
                // copied from it below.
                from.decf_bid = target == decf_bid ? dec_zero : decimal_value{};
            }
            // Booleans are packed as bits and cannot be copied as bytes.
            if (target == boolean)
                set_bit_at(made->data(), i, from.int64 != 0);
            else
                std::memcpy(made->data() + i * bytes, &from.value<std::uint8_t>(), bytes);
            if (!fits) set_bit_at(valid->data(), i, false);
        }
    }
    s.take(made);
}

void convert(slot& s, element_type target, slot& valid) {
    // Characters go by way of float64. For that target the work is then done; for the other
    // floating ones the conversion goes on from there.
    if (is_character(s->element()) && info_of(target).floating) characters_to_floats(s);
    if (s->element() == target) return;
    // On this path `valid` is not touched and stays all ones.
    if (pock_holds(target, s->element()))
        pock_convert_checked(s, target);
    else
        convert_items(s, target, valid);
}

// The array as another type, and which of its items could be kept.
void convert_with_validity(std::int64_t from, std::int64_t to) {
    const element_type target = to == dr_translated_text ? wchar8 : nf_dr_required_eltype(to);
    // A first code of 0 means the array as it is. The present code needs no work either, for the
    // bits are already those of that type.
    if (from != 0 && from != nf_dr_code_of(reg.right.value)) reinterpret_as_code(reg.right, from);
    // Made only now, because reinterpreting can change the length of the last axis. All bits start
    // as 1, and convert_items clears those of lost items.
    temp_entry valid;
    pock_new_like(valid, boolean, reg.right);
    pock_fill_bits(valid->data(), 0, true, valid->item_count());
    convert(reg.right, target, valid);
    // The flag below is written into the array itself, so without a copy of its own it would show
    // for other holders too.
    if (reg.right->count > 1) pock_unshare(reg.right);
    reg.right->type |= type_flag::keep_type;
    reg.result.set(pock_new(nested, 1, 2));
    reg.result->items()[0] = reg.right.give();
    reg.result->items()[1] = valid.give();
}

} // namespace

int nf_dr_code_of(held value) {
    constexpr int other = 326;
    if (!value.is_pocket() || !value->is_plain()) return other;
    // These three types have no row in the table. As nf_dr_eltype searches only the table, 643 can
    // be an answer but is refused as a conversion code.
    switch (value->element()) {
    case int64: return 643;
    case decf_dpd: return decimal_floats;
    case char8: return dr_translated_text;
    default: return representation_of(value->element()).code;
    }
}

std::optional<element_type> nf_dr_eltype(std::int64_t code) {
    for (const representation& r : representations)
        if (r.code == code) return r.type;
    return {};
}

element_type nf_dr_required_eltype(std::int64_t code) {
    const std::optional<element_type> type = nf_dr_eltype(code);
    if (!type) err_signal(err::domain, why::invalid_conversion_code);
    return *type;
}

void nf_dr_squeeze(slot& s) {
    if (!s.is_pocket() || !s->is_plain()) return;
    pock_squeeze(s.get());
    // An empty boolean array is widened as well, not just a lone item.
    if (s->element() == boolean && s->item_count() <= 1 && !(s->type & type_flag::keep_type))
        pock_convert_checked(s, int8);
}

void nf_dr_require_finite(element_type type, const void* items, word count) {
    // Long arrays are checked in pieces of 65536 items, with ws_work_on called before each. For
    // other than floating types the loop does not run at all.
    constexpr word piece = 1 << 16;
    for (word first = 0; info_of(type).floating && first < count; first += piece) {
        ws_work_on();
        // A complex item counts as two words, so both of its parts are checked.
        const word part = std::min(piece, count - first), words = info_of(type).bytes / sizeof(word);
        // Moved on only for decimals: in steps of their size the pointer would leave an array of
        // smaller items.
        const auto decimals = static_cast<const decimal_value*>(items) + (type == decf_bid ? first : 0);
        const bool finite = type == decf_bid
                                ? std::all_of(decimals, decimals + part, [](auto x) { return dec_is_finite(x); })
                                : are_finite(static_cast<const word*>(items) + first * words, part * words);
        if (!finite) err_signal(err::domain);
    }
}

void nf_av_to_unicode(slot& bytes, const nf_translation& translation) {
    const avu_tables characters;
    temp_entry made;
    pock_new_like(made, wchar32, bytes);
    const std::uint8_t* const from = bytes->data();
    // Two lookups: the translation turns a byte into a place, and the table turns that place into
    // a character.
    for (word i = 0, n = bytes->item_count(); i < n; ++i)
        made->data<char32_t>()[i] = characters[translation.read[from[i]]];
    bytes.take(made);
}

// Nothing is squeezed here: a 1 held as int32 answers 323, where ⎕DR would say 83.
action ibeam_stored_representation() { return give(pock_from_int(nf_dr_code_of(reg.right.value))); }

action sysfn_data_representation() {
    if (reg.left.empty()) {
        nf_dr_squeeze(reg.right);
        reg.result.set(pock_from_int(nf_dr_code_of(reg.right.value)));
        return action::act_none;
    }
    // Tried before the left argument is read as whole numbers, which a type such as Int32 is not.
    if (net_cast()) return action::act_none; // for .NET, as in Int32 ⎕DR 4.7
    const std::vector<std::int64_t> codes = pock_ints(reg.left, why::native_invalid_left_argument);
    if (reg.left->rank() > 1) err_signal(err::rank, why::native_invalid_left_argument);
    if (!reg.right.is_pocket() || !reg.right->is_plain()) err_signal(err::domain, why::native_invalid_right_argument);
    // The bits taken depend on how the items are stored, so the smallest type is settled first: 1
    // 0 held as int32 gives 2 bits and not 64.
    nf_dr_squeeze(reg.right);
    switch (codes.size()) {
    case 1:
        reinterpret_as_code(reg.right, codes[0]);
        reg.result.take(reg.right);
        break;
    case 2: convert_with_validity(codes[0], codes[1]); break;
    case 3: err_signal(err::domain, why::three_elements_need_vurevav_edition); // an edition without Unicode
    default: err_signal(err::length, why::native_invalid_left_argument);
    }
    return action::act_none;
}

} // namespace zalvor
