#include "native/na_convert.h"

#include "arrays/enlist.h"
#include "memory/values/chars.h"
#include "memory/values/convert.h"
#include "memory/values/items.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "runtime/text/code_points.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <utility>

namespace zalvor {

namespace {

using enum element_type;
using byte = std::uint8_t;

constexpr double tolerance = 1e-14;
constexpr word highest_count = INT32_MAX;
constexpr char32_t highest_character = INT32_MAX;
// Bytes for each character of a text: 5 in UTF-8, since ⎕NA's type C4 may have given characters beyond Unicode.
constexpr unsigned utf8_room = 5, utf16_room = 4;

void require(bool fits) {
    if (!fits) err_signal(err::domain);
}

template <class T> T load(const byte* from) {
    T x;
    std::memcpy(&x, from, sizeof x);
    return x;
}
template <class T> byte* store(byte* to, T x) {
    std::memcpy(to, &x, sizeof x);
    return to + sizeof x;
}

// To native code.

// Calls visit for each item of a run, read as the type asks with the usual tolerance.
template <value_type As, class Visit> void each_item(pock_acc& from, word count, Visit visit) {
    const acc_step read = acc_reader_table[unsigned(from.element)][unsigned(As)];
    for (from.wanted = As; count > 0; --count) {
        read(&from);
        visit(from.value<convert::value_of<As>>());
    }
}

bool is_integer(element_type type) { return type >= boolean && type <= int32; }

// For native items that are those of an array.
template <element_type E> void put_items(byte* to, pock_acc& from, word count) {
    const bool same_kind = is_character(E) ? is_character(from.element) : is_integer(from.element);
    if (from.element == E) return void(std::memcpy(to, from.cursor, count * info_of(E).bytes));
    if (same_kind && E <= wchar32) {
        cursor_acc target(E, to);
        return acc_bulk_checked_table[unsigned(from.element)][unsigned(E)](target, from, count);
    }
    each_item<value_type_of(E)>(from, count, [&](auto x) { to = store(to, x); });
}

__int128 whole_number(double x) {
    const double rounded = std::round(x);
    require(std::abs(x) <= 0x1p64 && std::abs(x - rounded) <= tolerance * std::max(1.0, std::abs(x)));
    return __int128(rounded);
}

__int128 whole_number(decimal_value x) {
    const decimal_value size = dec_abs(x), rounded = dec_floor(size + dec_make(5, -1));
    require(rounded <= dec_from_u64(UINT64_MAX));
    require(dec_abs(size - rounded) <= dec_make(1, -14) * std::max(dec_one, size));
    return dec_is_negative(x) ? -__int128(dec_to_u64(rounded)) : dec_to_u64(rounded);
}

template <class Native, class Item> void put_integers(byte* __restrict to, const Item* __restrict from, word count) {
    bool outside = false;
    for (word i = 0; i < count; ++i) {
        outside |= !std::in_range<Native>(from[i]);
        store(to + i * sizeof(Native), Native(from[i]));
    }
    require(!outside);
}

// For whole numbers of a type that no array has.
template <class Native> void put_whole(byte* to, pock_acc& from, word count) {
    const auto put = [&](auto x) {
        const __int128 n = whole_number(x);
        require(n >= std::numeric_limits<Native>::min() && n <= std::numeric_limits<Native>::max());
        to = store(to, Native(n));
    };
    switch (from.element) {
    case int8: return put_integers<Native>(to, reinterpret_cast<const std::int8_t*>(from.cursor), count);
    case int16: return put_integers<Native>(to, reinterpret_cast<const std::int16_t*>(from.cursor), count);
    case int32: return put_integers<Native>(to, reinterpret_cast<const std::int32_t*>(from.cursor), count);
    case decf_bid: return each_item<value_type::decf_bid>(from, count, put);
    default: return each_item<value_type::float64>(from, count, put);
    }
}

void put_float32(byte* to, pock_acc& from, word count) {
    each_item<value_type::float64>(from, count, [&](double x) {
        require(std::isfinite(float(x)));
        to = store(to, float(x));
    });
}

// From native code.

bool is_item(double x) { return std::isfinite(x); }
bool is_item(complex_value z) { return is_item(z.re) && is_item(z.im); }
bool is_item(decimal_value x) { return dec_is_finite(x); }
bool is_item(char32_t c) { return c <= highest_character; }
bool is_item(auto) { return true; }

template <class Native, element_type E> void get_items(byte* __restrict to, const byte* __restrict from, word count) {
    using item = convert::item_of<E>;
    bool refused = false;
    for (word i = 0; i < count; ++i) {
        const Native native = load<Native>(from + i * sizeof(Native));
        item x;
        if constexpr (std::is_same_v<Native, std::int64_t>)
            x = dec_from_int64(native);
        else if constexpr (std::is_same_v<Native, std::uint64_t>)
            x = dec_from_u64(native);
        else
            x = native;
        refused |= !is_item(x);
        store(to + i * sizeof x, x);
    }
    require(!refused);
}

template <class Native> word items_before_zero(const byte* from, word count) {
    word i = 0;
    for (; i < count; ++i) {
        const Native x = load<Native>(from + i * sizeof(Native));
        if constexpr (convert::is_complex<Native>) {
            if (x.re == 0 && x.im == 0) break;
        } else if constexpr (convert::is_decimal<Native>) {
            if (dec_is_zero(x)) break;
        } else if (x == 0) {
            break;
        }
    }
    return i;
}

struct na_conv_record {
    element_type element; // of what comes back
    void (*to_native)(byte* to, pock_acc& from, word count);
    void (*from_native)(byte* to, const byte* from, word count);
    word (*na_find_terminator)(const byte* from, word count);
};

template <class Native, element_type E> constexpr na_conv_record record(decltype(na_conv_record::to_native) to_native) {
    return {E, to_native, get_items<Native, E>, items_before_zero<Native>};
}
template <element_type E> constexpr na_conv_record as_in_arrays = record<convert::item_of<E>, E>(put_items<E>);
template <class Native, element_type E> constexpr na_conv_record whole = record<Native, E>(put_whole<Native>);

const na_conv_record& conversion_of(const na_spec& spec) {
    static constexpr na_conv_record characters[] = {as_in_arrays<wchar8>, as_in_arrays<wchar16>, as_in_arrays<wchar32>},
                                    integers[] = {as_in_arrays<int8>, as_in_arrays<int16>, as_in_arrays<int32>,
                                                  whole<std::int64_t, decf_bid>},
                                    naturals[] = {whole<std::uint8_t, int16>, whole<std::uint16_t, int32>,
                                                  whole<std::uint32_t, float64>, whole<std::uint64_t, decf_bid>},
                                    float32 = record<float, float64>(put_float32);
    switch (spec.type) {
    case na_type::character: return characters[std::countr_zero(spec.width)];
    case na_type::integer: return integers[std::countr_zero(spec.width)];
    case na_type::floating: return spec.width == sizeof(float) ? float32 : as_in_arrays<float64>;
    case na_type::decimal: return as_in_arrays<decf_bid>;
    case na_type::complex: return as_in_arrays<cmpx>;
    default: return naturals[std::countr_zero(spec.width)];
    }
}

// The simple items of an argument, in the order in which ∊ has them.
class item_source {
  public:
    explicit item_source(held argument) {
        if (argument.is_pocket() && argument->is_plain()) {
            current_ = argument.get();
            return;
        }
        prim_dfs_leaves(argument, [this](held leaf) {
            require(leaf.is_pocket() && leaf->is_plain());
            if (leaf->item_count() != 0) later_.push_back(leaf.get());
            if (later_.size() > highest_count) err_signal(err::limit);
            return true;
        });
        std::ranges::reverse(later_);
    }

    // Calls use(from, n) for runs of one element type, until there were that many.
    template <class Use> void take(word count, Use use) {
        while (count > 0) {
            if (left_in_current() == 0) next_leaf();
            const word n = std::min(count, left_in_current());
            cursor_acc from(current_->element(), current_->data(), std::exchange(used_, used_ + n));
            use(from, n);
            count -= n;
        }
    }

    bool exhausted() const { return left_in_current() == 0 && later_.empty(); }

  private:
    word left_in_current() const { return current_ ? current_->item_count() - used_ : 0; }
    void next_leaf() {
        if (later_.empty()) err_signal(err::length);
        current_ = later_.back();
        later_.pop_back();
        used_ = 0;
    }

    const pocket* current_ = nullptr;
    word used_ = 0;
    std::vector<const pocket*> later_; // the next one last
};

byte* na_utf8_encode(byte* to, char32_t c) {
    char bytes[6];
    const unsigned length = rt_utf8_encode(c, bytes);
    require(length != 0 && length <= utf8_room);
    return std::copy_n(bytes, length, to);
}

byte* na_utf16_encode(byte* to, char32_t c) {
    require(c <= last_unicode);
    std::u16string units;
    utf16_append(units, c);
    for (const char16_t unit : units) to = store(to, unit);
    return to;
}

void put_text(const na_spec& spec, word count, item_source& source, byte* to) {
    const auto encode = spec.width == 8 ? na_utf8_encode : na_utf16_encode;
    source.take(count, [&](pock_acc& from, word n) {
        each_item<value_type::wchar32>(from, n, [&](char32_t c) { to = encode(to, c); });
    });
}

byte* put(const na_spec& spec, word count, item_source& source, byte* to) {
    if (spec.type == na_type::structure) {
        for (; count > 0; --count)
            for (const na_spec& member : spec.members) to = put(member, member.member_items(), source, to);
        return to;
    }
    source.take(count, [&, to_native = conversion_of(spec).to_native](pock_acc& from, word n) {
        to_native(std::exchange(to, to + n * spec.width), from, n);
    });
    return to;
}

// The item that counts the others is a number even among characters. Structures have none.
na_spec count_item_of(const na_spec& spec) {
    na_spec item;
    const bool characters = spec.type == na_type::character || spec.type == na_type::text;
    item.type = characters ? na_type::unsigned_integer : spec.type;
    item.width = spec.type == na_type::text ? sizeof(char32_t) : spec.width;
    return item;
}
bool has_count_item(const na_spec& spec) {
    return spec.marker == na_marker::counted && spec.type != na_type::structure;
}

byte* na_store_count(const na_spec& spec, word count, byte* to) {
    const na_spec item = count_item_of(spec);
    if (count >> (8 * std::min(item.width, 4u)) != 0) err_signal(err::length);
    if (count > highest_count) err_signal(err::limit);
    const auto number = std::int32_t(count);
    cursor_acc from(int32, &number);
    conversion_of(item).to_native(to, from, 1);
    return to + item.width;
}

held get_simple(const na_spec& spec, word count, const byte* from) {
    const na_conv_record& conversion = conversion_of(spec);
    if (count == 1 && conversion.element == int32 && spec.type == na_type::integer)
        return pock_from_int(load<std::int32_t>(from));
    temp_entry items{pock_new(conversion.element, count != 1, count)};
    conversion.from_native(items->data(), from, count);
    return items.give();
}

held get(const na_spec& spec, word count, const byte*& from);

// An array of that many items, as simple as they allow: ⍬ of none, a scalar of one.
template <class Next> held node_of(word count, Next next) {
    if (count == 0) return pock_empty_numeric();
    temp_entry node{pock_new(nested, count != 1, count)};
    for (word i = 0; i < count; ++i) {
        const held item = next(i);
        node->items()[i] = item;
    }
    pock_simplify(node);
    return node.give();
}

held get_structure(const na_spec& spec, const byte*& from) {
    return node_of(spec.members.size(),
                   [&](word i) { return get(spec.members[i], spec.members[i].member_items(), from); });
}

held get(const na_spec& spec, word count, const byte*& from) {
    if (spec.type != na_type::structure) return get_simple(spec, count, std::exchange(from, from + count * spec.width));
    return spec.is_array ? node_of(count, [&](word) { return get_structure(spec, from); }) : get_structure(spec, from);
}

held get_text(const na_spec& spec, word count, const byte* from, const byte* end) {
    std::u32string text = spec.width == 8
                              ? utf32_from_utf8({reinterpret_cast<const char*>(from), word(end - from)})
                              : utf32_from_utf16({reinterpret_cast<const char16_t*>(from), word(end - from) / 2});
    text.resize(std::min({count, text.size(), spec.marker == na_marker::terminated ? text.find(U'\0') : count}));
    const word length = text.size();
    return rt_shaped_text(text, length != 1, &length);
}

word na_read_count(const na_spec& spec, word most, const byte*& from) {
    const na_spec item = count_item_of(spec);
    temp_entry number{get(item, 1, from)};
    const bool is_real = item.type != na_type::complex || number->data<complex_value>()->im == 0;
    const double count = is_real ? pock_first_to_float(number) : -1;
    if (count < 0) err_signal(err::limit);
    return count < double(most) ? word(count) : most;
}

word count_given_by(held argument) {
    require(argument.is_pocket() && argument->is_numeric() && argument->item_count() != 0);
    cursor_acc first(argument->element(), argument->data());
    __int128 count = 0;
    each_item<value_type::float64>(first, 1, [&](double x) { count = x < 0 ? -1 : whole_number(x); });
    require(count >= 0);
    return word(std::min<__int128>(count, INT64_MAX));
}

} // namespace

word na_item_count(const na_spec& spec, held argument) {
    const bool is_array = argument.is_pocket() && argument->is_array();
    if (is_array && argument->rank() > 1) err_signal(err::rank);
    if (!spec.is_array && (spec.marker == na_marker::none || spec.type == na_type::structure)) return 1;
    if (spec.count != 0) return spec.count;
    if (!spec.is_input()) return count_given_by(argument);
    return is_array ? argument->item_count() : 1;
}

word na_buffer_size(const na_spec& spec, word count) {
    word width = spec.width;
    if (spec.type == na_type::text) width = spec.width == 8 ? utf8_room : utf16_room;
    return pock_mul_count(count + (spec.marker != na_marker::none), width);
}

void na_convert_in(const na_spec& spec, word count, held argument, na_bytes buffer) {
    item_source source(argument);
    byte* const to = has_count_item(spec) ? na_store_count(spec, count, buffer.data()) : buffer.data();
    if (spec.type == na_type::text)
        put_text(spec, count, source, to);
    else
        put(spec, count, source, to);
    if (!source.exhausted()) err_signal(err::length);
}

held na_convert_out(const na_spec& spec, word count, na_bytes buffer) {
    const byte* from = buffer.data();
    if (has_count_item(spec)) count = na_read_count(spec, count, from);
    if (spec.marker == na_marker::terminated && spec.type != na_type::structure)
        count = spec.type == na_type::text ? count + 1 : conversion_of(spec).na_find_terminator(from, count + 1);
    if (spec.type == na_type::text) return get_text(spec, count, from, buffer.data() + buffer.size());
    return get(spec, count, from);
}

} // namespace zalvor
