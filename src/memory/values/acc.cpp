/*
 * Reads and writes the items of arrays one by one, converting between the element type of the
 * array and the type the caller wants. Two tables, built at compile time, hold a step function for
 * each pair of types. pock_acc_attach takes down the array's description, pock_acc_open picks a
 * reader and pock_acc_new_result a storer, and each next then runs that step. The slot points to
 * its accessor, so the heap's upkeep can adjust the addresses in it when pockets move. Values read
 * as items are borrowed and have to be shared by whoever keeps them.
 */
#include "codes/messages/object_messages.h"
#include "memory/constants.h"
#include "memory/heap/mapped.h"
#include "memory/heap/memory1.h"
#include "memory/values/convert.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"

#include <algorithm>
#include <cmath>

namespace zalvor {

static_acc acc_left, acc_right, acc_result, acc_work;

namespace {

constexpr double tolerance = 1e-14;
constexpr decimal_value dec_tolerance = dec_make(1, -14);
// Both powers are exact as doubles, while INT64_MAX is not and would round up to 2^63. So the
// upper limits are compared as excluded bounds.
constexpr double two_63 = 9223372036854775808.0, two_64 = 18446744073709551616.0;

// The distance may be small in itself or in relation to x: 1000000.000000001 is off by about 1e-9,
// which is within 1e6 * 1e-14 = 1e-8. NaN and infinities fail both tests, because their distance
// is NaN.
bool nearly_whole(double x, double nearest) {
    const double distance = std::fabs(x - nearest);
    return distance <= tolerance || distance <= std::fabs(x) * tolerance;
}

// Around zero a relative tolerance has nothing to relate to, so the plain distance decides there.
bool nearly_whole(decimal_value x, decimal_value nearest) {
    return dec_is_zero(nearest) ? dec_abs(x) < dec_tolerance : dec_tolerant_equal(x, nearest, dec_tolerance);
}

// The caller chooses the error, as a bad index and a bad value are reported differently.
decimal_value whole_decimal(decimal_value x, std::uint32_t error, const pock_acc* acc) {
    const decimal_value r = dec_round(x);
    if (!nearly_whole(x, r)) acc_signal(error, acc);
    return r;
}

bool nearly_real(complex_value z) {
    const double im = std::fabs(z.im);
    return im <= tolerance || im <= std::fabs(z.re) * tolerance;
}

} // namespace

// The accessor's message is used only while code is running; otherwise the error goes out with
// message 0.
void acc_signal(std::uint32_t error, const pock_acc* acc) {
    const bool running_code = !reg.code.empty();
    err_signal(error, acc && running_code ? acc->message : 0);
}

// The half beyond each int32 limit leaves room for the scaling: 2147483647 made larger is about
// 2147483647.00002 and is still cut off to itself. The negated range test turns NaN away as well,
// before the cast.
std::int32_t acc_float_to_int32(double x, const pock_acc* acc) {
    const auto truncated = [acc](double a) {
        if (!(a >= -2147483648.5 && a <= 2147483647.5)) acc_signal(err::domain, acc);
        return std::int64_t(a);
    };
    // 3 is whole: made a little larger and a little smaller it is cut off to 3 and 2. 3.5 gives 3 both times.
    const std::int64_t above = truncated(x * (1 + tolerance));
    // Near zero both cuts give 0, which would look like a fraction, so this case is settled first.
    // 0.5 also cuts to 0 but is not within the tolerance, and fails below.
    if (above == 0 && std::fabs(x) <= tolerance) return 0;
    if (truncated(x * (1 - tolerance)) == above) acc_signal(err::domain, acc);
    return std::int32_t(above);
}

std::int64_t acc_float_to_int64(double x, const pock_acc* acc) {
    const double r = std::nearbyint(x);
    if (!nearly_whole(x, r) || r < -two_63 || r >= two_63) acc_signal(err::domain, acc);
    return std::int64_t(r);
}

// Returns the error instead of raising it, and writes out only on success: 2.5 gives a domain
// error, -1 an index error.
std::uint32_t acc_float_to_uint64(double x, word& out) {
    const double r = std::nearbyint(x);
    if (!nearly_whole(x, r)) return err::domain;
    if (r < 0 || r >= two_64) return err::index;
    out = word(r);
    return 0;
}

std::int64_t acc_float_to_int64_abs(double x, const pock_acc* acc) {
    word magnitude = 0;
    if (!(x >= -two_63 && x < two_63) || acc_float_to_uint64(std::fabs(x), magnitude)) acc_signal(err::domain, acc);
    // The sign is put back in unsigned arithmetic, so -2^63 works too: its magnitude 2^63 fits a
    // word, and 0 minus it wraps to the bits of INT64_MIN.
    return std::int64_t(x < 0 ? 0 - magnitude : magnitude);
}

std::int64_t acc_dec_to_int64(decimal_value x, const pock_acc* acc) {
    const decimal_value r = whole_decimal(x, err::domain, acc);
    if (r > dec_from_int64(INT64_MAX) || r < dec_from_int64(INT64_MIN)) acc_signal(err::domain, acc);
    return dec_to_int64(r);
}

// One error serves both a fraction and a number out of range.
word acc_dec_to_uint64(decimal_value x, std::uint32_t error, const pock_acc* acc) {
    const decimal_value r = whole_decimal(x, error, acc);
    if (r < dec_zero || r > dec_from_u64(UINT64_MAX)) acc_signal(error, acc);
    return dec_to_u64(r);
}

namespace convert {

// Only the fraction is judged, not the size: 1e300 is whole although no integer type holds it.
bool is_whole(element_type type, const void* item) {
    const auto whole = [](double x) { return nearly_whole(x, std::nearbyint(x)); };
    switch (type) {
    case element_type::float64: return whole(*static_cast<const double*>(item));
    case element_type::cmpx: {
        const auto z = *static_cast<const complex_value*>(item);
        return nearly_real(z) && whole(z.re);
    }
    case element_type::decf_bid: {
        const auto x = *static_cast<const decimal_value*>(item);
        return nearly_whole(x, dec_round(x));
    }
    default: return true;
    }
}

double real_part(complex_value z, const pock_acc* acc) {
    if (!nearly_real(z)) acc_signal(err::domain, acc);
    return z.re;
}

// Accepts only 0 and 1, each within the tolerance. NaN passes neither test and ends in the error.
bool float_to_bool(double x, const pock_acc* acc) {
    if (x >= -tolerance && x <= tolerance) return false;
    if (!(x >= 1 - tolerance && x <= 1 + tolerance)) acc_signal(err::domain, acc);
    return true;
}

// The type may change on the way: 3.0 becomes an integer scalar, 3.5 stays a float.
held scalar_from_float(double x) { return is_int32(x) ? pock_from_int(std::int32_t(x)) : pock_from_float(x); }

} // namespace convert

namespace {

using namespace convert;
using enum element_type;

void domain_error(pock_acc* acc) { acc_signal(err::domain, acc); }
void nonce_error(pock_acc*) { err_signal(err::nonce); }

// The scalar that stands for an item read as a pocket; characters keep their type.
template <element_type E> held scalar_of(item_of<E> x) {
    if constexpr (E == boolean)
        return pock_bool(x);
    else if constexpr (E == float64)
        return scalar_from_float(x);
    else if constexpr (E == cmpx)
        return x.im == 0 && is_int32(x.re) ? pock_from_int(std::int32_t(x.re)) : new_scalar<E>(x);
    else if constexpr (E == decf_bid || E == decf_dpd) {
        // Compared exactly, without tolerance, so 3.00000000000000001 stays a decimal. The range
        // is tested before the conversion to an integer.
        const bool whole = x == dec_round(x) && x >= dec_from_int64(INT32_MIN) && x <= dec_from_int64(INT32_MAX);
        return whole ? pock_from_int(std::int32_t(dec_to_int64(x))) : new_scalar<decf_bid>(x);
    } else if constexpr (is_numeric(E))
        return pock_from_int64(x);
    else
        return new_scalar<E>(x);
}

template <element_type E, value_type V> void read(pock_acc* acc) {
    acc->value<value_of<V>>() = checked<V>(fetch<E>(*acc), acc);
}

// Lets a simple array be read as if it were nested, with a pocket made for each item. The item
// holds only until the next step; store_item shares it when it is to stay.
template <element_type E> void read_as_scalar(pock_acc* acc) {
    const auto x = fetch<E>(*acc);
    acc->item = 0; // the one before may be freed by what follows
    const held item = scalar_of<E>(x);
    --item->count; // borrowed: whoever stores it counts it. If nobody does, the next compaction frees it
    acc->item = item.bits;
}

void read_item(pock_acc* acc) { acc->item = fetch<nested>(*acc).bits; }

// The value of an item that is a simple scalar.
template <value_type V> void read_value_of_item(pock_acc* acc) {
    pocket* const item = fetch<nested>(*acc).get();
    if (!item->is_simple_scalar()) domain_error(acc);
    // The cursor is turned to the item's own data for one read and then put back to the next outer
    // item. element changes with it, as the inner reader goes by the item's type. The inner reader
    // can't land here again, because a simple scalar is not nested.
    std::uint8_t* const next = std::exchange(acc->cursor, item->data());
    acc->bit_mask = 0x80;
    acc->element = item->element();
    acc_reader_table[unsigned(item->element())][unsigned(V)](acc);
    acc->element = nested;
    acc->cursor = next;
}

// Chooses the step for an array of E read as V; the order of the tests matters, since the later
// ones count on nested and rats being dealt with. float64 read as signed64 converts, wchar16 read
// as signed64 is a domain error, char8 read as wchar8 a nonce error, and int8 read as nested makes
// scalars.
template <element_type E, value_type V> constexpr acc_step reader() {
    constexpr bool to_character = V < value_type::unsigned64 && is_character(element_type(V));
    if constexpr (E == nested && V == value_type::nested)
        return read_item;
    else if constexpr (E == nested)
        return V == value_type::rats ? nonce_error : read_value_of_item<V>;
    else if constexpr (E == rats)
        return to_character ? domain_error : nonce_error;
    else if constexpr (V == value_type::rats)
        return is_character(E) ? domain_error : nonce_error;
    else if constexpr (V == value_type::nested)
        return read_as_scalar<E>;
    else if constexpr (to_character != is_character(E))
        return domain_error;
    else if constexpr (to_character && (E == char8) != (V == value_type::char8))
        return nonce_error;
    else
        return read<E, V>;
}

template <element_type E, element_type V> void store(pock_acc* acc) {
    place<E>(*acc, cast_item<item_of<E>>(acc->value<item_of<V>>()));
}

template <element_type V> void store_new_scalar(pock_acc* acc) {
    // The scalar is made before place uses the cursor, because allocating may move the result. Its
    // first count passes to the array.
    const held item = new_scalar<V>(acc->value<item_of<V>>());
    place<nested>(*acc, item);
}

// The item in the accessor is only borrowed, so the array needs a count of its own.
void store_item(pock_acc* acc) { place<nested>(*acc, pock_share(acc->item_held())); }

template <element_type E> void store_value_of_item(pock_acc* acc) {
    // The item is noted here and put back at the end, because its value is copied over the start
    // of the accessor for the inner storer.
    const held item = acc->item_held();
    const element_type type = item->element();
    // Booleans are packed as bits, so the value is the first bit and not the first byte.
    if (type == boolean)
        acc->boolean = bit_at(item->data(), 0);
    else
        std::memcpy(static_cast<void*>(acc), item->data(), info_of(type).bytes); // acc begins with its value
    acc_store_table[unsigned(E)][unsigned(type)](acc);
    acc->item = item.bits;
}

// Chooses the step that stores a V into an array of E. Small integers may go into character arrays
// as codes, except into char8: int16 into wchar16 stores the code, wchar8 into int32 is a domain
// error, and float64 into int64 a nonce error.
template <element_type E, element_type V> constexpr acc_step storer() {
    constexpr bool character_code = E != char8 && is_character(E) && (V == int8 || V == int16 || V == int32);
    if constexpr (E == nested && V == nested)
        return store_item;
    else if constexpr (V == nested)
        return E == rats ? nonce_error : store_value_of_item<E>;
    else if constexpr (E == rats || V == rats)
        return is_character(E) || is_character(V) ? domain_error : nonce_error;
    else if constexpr (E == nested)
        return store_new_scalar<V>;
    else if constexpr (is_character(E) != is_character(V) && !character_code)
        return domain_error;
    else if constexpr (is_character(V) && (E == char8) != (V == char8))
        return nonce_error;
    else if constexpr (E == int64 && info_of(V).floating)
        return nonce_error;
    else
        return store<E, V>;
}

} // namespace

// In both tables the row is the array's element type and the column the type of the value in the
// accessor.
constinit const type_table<acc_step, value_type_count> acc_reader_table = make_table<acc_step, value_type_count>(
    []<std::size_t E, std::size_t V>() { return reader<element_type(E), value_type(V)>(); });
constinit const type_table<acc_step, element_type_count> acc_store_table = make_table<acc_step, element_type_count>(
    []<std::size_t E, std::size_t V>() { return storer<element_type(E), element_type(V)>(); });

void rt_nop(pock_acc*) {}

// The slot must hold an array already. The cursor is not set here; pock_acc_open does that.
void pock_acc_attach(pock_acc& acc, slot& s) {
    pocket* const p = s.get();
    s.accessor = &acc;
    acc.item = 0;
    acc.element = p->element();
    acc.rank = p->rank();
    std::copy_n(p->shape(), acc.rank, acc.shape);
    acc.count = p->item_count();
    acc.start = p->data();
}

namespace {

// An empty source yields its prototype, or a zero or blank of the wanted type.
void set_fill(pock_acc& acc) {
    if (acc.wanted == value_type::nested) {
        if (acc.element == nested)
            read_item(&acc);
        else {
            const held fill = is_character(acc.element) ? ws_constant(constant::blank) : pock_bool_zero();
            // ws_constant and pock_bool_zero hand out a count, which is given back because
            // accessor items are borrowed. The pocket lives on through the shares kept elsewhere.
            --fill->count;
            acc.item = fill.bits;
        }
        return;
    }
    acc.decf_bid = {};
    // One byte is enough for wider characters too: the value has just been cleared, and with
    // little-endian storage the low byte comes first.
    if (acc.wanted < value_type::unsigned64 && is_character(element_type(acc.wanted))) acc.wchar8 = ' ';
}

} // namespace

void pock_acc_open(pock_acc& acc, slot& s, value_type wanted, std::uint32_t message) {
    acc.bit_mask = 0x80;
    acc.wanted = wanted;
    acc.message = message;
    acc.cursor = acc.start;
    acc.step = acc_reader_table[unsigned(acc.element)][unsigned(wanted)];
    // With two or more items, the first call of next reads the first one. A single item or a fill
    // is loaded right here, and next then does nothing, so one value can be paired with each item
    // of a longer array.
    if (acc.count > 1) return;
    if (acc.count == 0)
        set_fill(acc);
    else if (wanted == value_type::nested && acc.element != nested && acc.rank == 0)
        acc.item = s.value.bits; // a simple scalar is its own item
    else
        acc.next();
    acc.step = rt_nop;
}

void pock_acc_open_array(pock_acc& acc, slot& s, value_type wanted, std::uint32_t message) {
    // Resolving a cell may put another pocket into the slot, so this comes before the description
    // is taken.
    pock_require_array(s, message);
    pock_acc_attach(acc, s);
    pock_acc_open(acc, s, wanted, message);
}

// The caller sets element, rank, count, shape and wanted beforehand. The slot's value is
// overwritten without a release, so the slot must not own one any more.
std::uint8_t* pock_acc_new_result(pock_acc& acc, slot& s) {
    pocket* const p = pock_new(acc.element, acc.rank, acc.count);
    std::copy_n(acc.shape, acc.rank, p->shape());
    // wanted serves as an element type here, so it must be a value type that has the number of
    // one.
    acc.step = acc_store_table[unsigned(acc.element)][unsigned(acc.wanted)];
    acc.message = 0;
    acc.item = 0;
    acc.bit_mask = 0x80;
    s.value = p;
    s.companion = nullptr;
    s.accessor = &acc;
    return acc.cursor = acc.start = p->data();
}

namespace {

constexpr word indexed_property = 0x12; // a cell that only has values at indices

// Afterwards the slot either holds no cell or an error has been raised, which is what lets the
// loops of the callers end.
void resolve_cell(slot& s, std::uint32_t message) {
    exec_resolve_cell(s);
    if (!s.is_pocket() || s->kind() != pocket_class::cell) return;
    if (s->subtype() == indexed_property) err_signal(err::domain, why::property_needs_indexers);
    err_signal(err::internal, message);
}

bool holds_cell(const slot& s) { return s.is(pocket_class::cell); }

// Gives a counted item. What is no array, or is a simple scalar, stands for itself at each
// position.
held item_at(const slot& s, word position) {
    if (s.empty()) return {};
    const pocket* const p = s.get();
    if (!s.is_pocket() || !p->is_array() || (p->rank() == 0 && !p->is_nested())) return pock_share(s.value);
    const element_type type = p->element();
    const word count = p->item_count();
    if (count == 0) {
        // An empty nested array still has one item, its prototype.
        if (type == nested) return pock_share(*p->data<held>());
        return is_character(type) ? ws_constant(constant::blank) : pock_bool_zero();
    }
    // A single item serves all positions. In longer arrays the position is not checked, so the
    // caller has to keep it below the count.
    if (count == 1) position = 0;
    switch (type) {
    case boolean: return pock_bool(bit_at(p->data(), position));
    case int8: return pock_from_int(p->data<std::int8_t>()[position]);
    case int16: return pock_from_int(p->data<std::int16_t>()[position]);
    case int32: return pock_from_int(p->data<std::int32_t>()[position]);
    case int64: return pock_from_int64(p->data<std::int64_t>()[position]);
    case float64: return scalar_from_float(p->data<double>()[position]);
    case cmpx: return new_scalar<cmpx>(p->data<complex_value>()[position]);
    case decf_dpd:
    case decf_bid: return new_scalar<decf_bid>(p->data<decimal_value>()[position]);
    case nested: return pock_share(p->data<held>()[position]);
    case char8: return new_scalar<char8>(p->data()[position]);
    case wchar8: return pock_char(p->data()[position]);
    case wchar16: return pock_char(p->data<char16_t>()[position]);
    case wchar32: return pock_char(p->data<char32_t>()[position]);
    case rats: break;
    }
    err_signal(err::nonce);
}

} // namespace

void pock_require_array(slot& s, std::uint32_t message) {
    // Tests again after each cell, because its value may turn out to be no array at all.
    while (!(s.is_pocket() && s->is_array())) {
        if (!holds_cell(s)) err_signal(err::domain, message);
        resolve_cell(s, message);
    }
}

void pock_require_nested(slot& s) {
    while (holds_cell(s)) resolve_cell(s, 0);
    if (s.is_pocket() && s->is_array()) return;
    // The pocket is allocated while the slot still owns the value; only then does the value move
    // into it.
    pocket* const p = pock_new(nested, 0, 1);
    p->items()[0] = s.give();
    s.value = p;
}

held pock_item_at(const slot& s, word position) {
    const held item = item_at(s, position);
    if (rt_attention.interrupt) [[unlikely]] {
        // An error may leave map_meet_lost_page, and the temporary then still owns the item. If
        // none does, give hands it back to be returned.
        temp_entry made{item};
        map_meet_lost_page();
        made.give();
    }
    return item;
}

std::vector<std::int64_t> pock_ints(slot& s, std::uint32_t message) {
    local_acc in(s, value_type::signed64, message);
    std::vector<std::int64_t> values;
    values.reserve(in.count);
    for (word left = in.count; left != 0; --left) {
        ws_meet_interrupt();
        // For a single item this does nothing, as opening has read it already; an empty array
        // never gets here and yields an empty vector.
        in.next();
        values.push_back(in.int64);
    }
    return values;
}

// Takes a scalar or a vector of length 1; a 1 by 1 matrix is a rank error. With exactly one item,
// opening the accessor has already read it, so no next is needed.
std::int64_t pock_int(slot& s, std::uint32_t message) {
    pock_require_array(s, message);
    if (s->rank() > 1) err_signal(err::rank, message);
    if (s->item_count() != 1) err_signal(err::length, message);
    return local_acc(s, value_type::signed64, message).int64;
}

} // namespace zalvor
