/*
 * Writes APL values into messages for .NET and reads its answers back as values. A message is a
 * row of 8-byte words: an item has a head with its kind and rank, then a length for each axis,
 * then its data, filled up to whole words, and the items of a list follow in the same form.
 * Writers return the message, so that a request can be chained. Readers go forward from a kept
 * position, so an answer must be read in the order in which it was written. Some kinds go one way
 * only: texts and function out, int64, type_name and no_texts in.
 */
#include "dotnet/net_messages.h"

#include "codes/err.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/bridge/net_places.h"
#include "dotnet/net_callbacks.h"
#include "dotnet/objects/kept_instances.h"
#include "dotnet/objects/net_objects.h"
#include "dotnet/types/type_instances.h"
#include "memory/constants.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "platform/clr/clr_numbers.h"
#include "runtime/text/code_points.h"
#include "runtime/text/utf.h"
#include "spaces/doors/net_doors.h"
#include "spaces/levels.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <cstring>

namespace zalvor {

namespace {

// The position in this list is the number that stands in the head of an item, so a kind put in the
// middle would renumber those after it for both sides. It must fit in the byte that kind_mask
// covers.
enum class net_kind : std::uint8_t {
    nothing,
    null,
    object,
    text,
    character,
    boolean,
    int32,
    int64,
    float64,
    complex,
    list,
    function,
    type_name,
    decimal,
    space,
    no_texts, // an empty array of them
    int8,     // arrays only
    int16,
    texts // a list of texts and characters alone: the length of each, and its letters
};
// A scalar and a vector of one letter both hold one item; this impossible length tells the reader
// which of them it was.
constexpr word single_character = ~word(0); // in place of the length

constexpr word longest_name = 4096; // of a function, with the way to it

constexpr unsigned rank_position = 8, vector_position = 16; // the latter: arguments that were a vector
constexpr word kind_mask = 0xFF;
// A text, of kind 3 and rank 1, has the head 0x103.
constexpr word head_of(net_kind kind, unsigned rank) { return word(kind) | word(rank) << rank_position; }
// Rounds up to a multiple of 8: 5 gives 8, 8 stays 8, and 0 stays 0. append and take both use it,
// which keeps writer and reader in step.
constexpr word filled_up(word bytes) { return (bytes + sizeof(word) - 1) & ~(sizeof(word) - 1); }

// Scalars of one or two bytes go as int32, since the small kinds are for arrays only;
// copy_integers then widens them. What is neither named here nor a character goes as float64.
net_kind kind_of_items(const pocket* array) {
    switch (array->element()) {
    case element_type::boolean: return net_kind::boolean;
    case element_type::int8: return array->rank() == 0 ? net_kind::int32 : net_kind::int8;
    case element_type::int16: return array->rank() == 0 ? net_kind::int32 : net_kind::int16;
    case element_type::int32: return net_kind::int32;
    case element_type::cmpx: return net_kind::complex;
    case element_type::decf_dpd:
    case element_type::decf_bid: return net_kind::decimal;
    default: return array->is_character() ? net_kind::character : net_kind::float64;
    }
}

// A pair of surrogates becomes one APL character, so the result can be shorter than the text:
// three UTF-16 units with one pair in them give two items.
held text_of(std::u16string_view text) {
    return std::ranges::any_of(text, is_high_surrogate) ? pock_from_u32str(utf32_from_utf16(text))
                                                        : pock_from_wstr(text);
}

net_kind kind_of_array(const pocket* array) {
    if (array->is_nested()) return net_kind::list;
    return array->is_character() && array->rank() == 1 ? net_kind::text : kind_of_items(array);
}

template <class From, class To> void copy_widened(const slot& array, std::byte* to, word count) {
    const From* const from = array->data<From>();
    std::copy_n(from, count, reinterpret_cast<To*>(to));
}
template <class Item> void copy_as_they_are(const slot& array, std::byte* to, word count) {
    std::memcpy(to, array->data(), count * sizeof(Item));
}

// Takes letters of two bytes, or of one byte that it widens. Characters of the wchar32 kind must
// not come here; is_only_text and has_halves keep them away.
void copy_letters(const slot& array, std::byte* to, word count) {
    if (array->element() == element_type::wchar16) return copy_as_they_are<char16_t>(array, to, count);
    clr_copy_numbers(array->data(), clr_number::uint8, to, clr_number::uint16, std::int64_t(count));
}

// What the accessor of a value type gives, as .NET has it.
template <class Item, value_type as, auto member> void copy_items(slot& array, std::byte* to) {
    // The accessor says how many items there are, so the caller's append must have made room for
    // all of them.
    const auto items = reinterpret_cast<Item*>(to);
    local_acc in(array, as);
    for (word i = 0; i < in.count; ++i) {
        in.next();
        items[i] = Item(in.*member);
    }
}

// .NET has a byte for each truth value. Eight at a time: the first one is the highest bit, and the lowest byte.
constexpr word bits_in_byte = 8, ones = 0x0101'0101'0101'0101;
// Gives 1 for each byte that is not zero. Adding 0x7F to the low seven bits carries into the high
// bit unless they are all zero, and cannot reach the next byte, as 0x7F + 0x7F is 0xFE. The byte
// itself is joined in for its own high bit. So 0x02 becomes 0x81 and gives 1, 0x80 gives 1, and
// 0x00 stops at 0x7F and gives 0.
constexpr word ones_where_any(word bytes) { return (((bytes & ones * 0x7F) + ones * 0x7F) | bytes) >> 7 & ones; }

void copy_truths(const slot& array, std::byte* to, word count) {
    // Multiplying by ones repeats the byte of bits in all eight bytes, and this mask leaves a
    // different bit in each, the highest one in the lowest byte. 0xA0 thus gives the bytes 1 0 1 0
    // 0 0 0 0.
    constexpr word own_bits = 0x0102'0408'1020'4080;
    const auto bits = array->data<std::uint8_t>();
    // The last step writes a whole word as well: 9 items write 16 bytes, which is what append(9)
    // has set aside.
    for (word i = 0; i < count; i += bits_in_byte) { // messages have room for whole words
        const word eight = ones_where_any(bits[i / bits_in_byte] * ones & own_bits);
        std::memcpy(to + i, &eight, sizeof eight);
    }
}

void copy_integers(slot& array, std::byte* to, word count) {
    switch (array->element()) {
    case element_type::int8: return copy_widened<std::int8_t, std::int32_t>(array, to, count);
    case element_type::int16: return copy_widened<std::int16_t, std::int32_t>(array, to, count);
    default: return copy_widened<std::int32_t, std::int32_t>(array, to, count);
    }
}

void copy_floats(slot& array, std::byte* to, word count) {
    if (array->element() == element_type::float64) return copy_as_they_are<double>(array, to, count);
    copy_items<double, value_type::float64, &pock_acc::float64>(array, to);
}

template <class Item> held array_of(element_type type, unsigned rank, const word* shape, const std::byte* from) {
    temp_entry array;
    pock_new_shaped(array, type, rank, shape);
    std::memcpy(array->data(), from, array->item_count() * sizeof(Item));
    return array.give();
}

// Numbers with more digits than a double has keep them where the arithmetic is decimal.
template <class Item>
held array_of_long(unsigned rank, const word* shape, const std::byte* from, decimal_value (*whole)(Item),
                   double (*rounded)(Item)) {
    // As doubles, 9007199254740993 would turn into 9007199254740992; the decimal form keeps the
    // last digit.
    const bool decimal = decimal_arithmetic();
    temp_entry array;
    pock_new_shaped(array, decimal ? element_type::decf_bid : element_type::float64, rank, shape);
    const auto items = reinterpret_cast<const Item*>(from);
    const word count = array->item_count();
    // The casts to void give both branches one type, as the two calls return different iterators.
    decimal ? void(std::transform(items, items + count, array->data<decimal_value>(), whole))
            : void(std::transform(items, items + count, array->data<double>(), rounded));
    return array.give();
}

held bits_of(unsigned rank, const word* shape, const std::byte* from) {
    temp_entry array;
    pock_new_shaped(array, element_type::boolean, rank, shape);
    // The reverse of ones_where_any with own_bits: the product brings byte i, now 0 or 1, to bit
    // 63 - i, so the top byte holds all eight, with the first item highest. No two partial
    // products meet in one bit, so nothing carries. The bytes 1 0 1 0 0 0 0 0 give 0xA0.
    constexpr word gather = 0x8040'2010'0804'0201;
    constexpr unsigned last_byte = 56;
    // With 11 items, whole is 8: one pass of the fast loop, and the last three bits are set one by
    // one.
    const word count = array->item_count(), whole = count - count % bits_in_byte;
    for (word i = 0; i < whole; i += bits_in_byte) {
        word eight;
        std::memcpy(&eight, from + i, sizeof eight);
        array->data<std::uint8_t>()[i / bits_in_byte] = std::uint8_t(ones_where_any(eight) * gather >> last_byte);
    }
    for (word i = whole; i < count; ++i) set_bit_at(array->data(), i, from[i] != std::byte{});
    return array.give();
}

// Names of functions are more than texts, and so are those that .NET has as two halves.
bool is_only_text(const held& item) {
    if (!item->is_character() || item->rank() > 1 || item->element() == element_type::wchar32) return false;
    // The length is asked first, so that a long text is not converted merely to be looked up.
    return item->item_count() > longest_name || !net_function_named(pock_to_u16(item.get()));
}

// An empty list does not count, and so goes out as an ordinary list.
bool are_only_texts(const slot& list) {
    const word count = list->item_count();
    for (word i = 0; i < count; ++i)
        if (!is_only_text(list->items()[i])) return false;
    return count != 0;
}

} // namespace

// The pointer returned is good until the next append, which may grow the message and move its
// bytes. With a size of 16, append(5) returns offset 16 and leaves a size of 24.
std::byte* net_message::append(word more) {
    const std::int64_t end = size + std::int64_t(filled_up(more));
    if (end > room) clr_grow(this, end);
    return bytes + std::exchange(size, end);
}

const std::byte* net_message::take(word taken) { return bytes + std::exchange(read_, read_ + filled_up(taken)); }

void net_message::put(word value) { std::memcpy(append(sizeof value), &value, sizeof value); }

word net_message::next_word() {
    word value;
    std::memcpy(&value, take(sizeof value), sizeof value);
    return value;
}

net_message& net_message::nothing() {
    put(head_of(net_kind::nothing, 0));
    return *this;
}

net_message& net_message::in_domain(clr_domain number) {
    domain_ = number;
    return *this;
}

// Unless the message has a domain already, the first object that is not null decides where the
// call goes. The number is also noted in objects_, beside the bytes.
net_message& net_message::object(word number) {
    if (number != 0 && !domain_) domain_ = clr_domain_of(number);
    put(head_of(net_kind::object, 0));
    put(number);
    objects_.push_back(number);
    return *this;
}

net_message& net_message::number(std::int32_t number) {
    put(head_of(net_kind::int32, 0));
    // The way through uint32 keeps the upper half of the word zero: -1 is written as 0xFFFFFFFF,
    // not as 64 ones.
    put(word(std::uint32_t(number)));
    return *this;
}

net_message& net_message::text(std::u16string_view text) {
    put(head_of(net_kind::text, 1));
    put(text.size());
    std::memcpy(append(text.size() * sizeof(char16_t)), text.data(), text.size() * sizeof(char16_t));
    return *this;
}

net_message& net_message::texts(const std::vector<std::u16string>& texts) {
    begin_list(texts.size());
    for (const std::u16string& each : texts) text(each);
    return *this;
}

// The reader must take these in the same order: the name as written, the name of the function, its
// place, and the two flags. A name given as a scalar goes as a character, so that .NET can tell it
// from a vector of one letter.
net_message& net_message::function(const net_function& named, bool is_letter) {
    put(head_of(net_kind::function, 0));
    if (is_letter) {
        put(head_of(net_kind::character, 0));
        put(named.written[0]);
    } else {
        text(named.written);
    }
    text(named.name);
    put(named.place);
    put(named.takes_argument);
    put(named.gives_result);
    return *this;
}

// Writes the head and the length only; the caller must put exactly that many items after it.
net_message& net_message::begin_list(word count) {
    put(head_of(net_kind::list, 1));
    put(count);
    return *this;
}

namespace {

// A namespace of APL, but for names that lead to types, and objects that .NET has lost.
bool is_thing_to_keep(const slot& value) {
    return ns_is_space(value.value) && !net_place_of(value.value) && !net_is_class(pock_object_handle_of(value.value));
}

} // namespace

net_message& net_message::value(slot& value) {
    if (!value.is_pocket()) err_signal(err::nonce); // an elided key
    if (value->whole_type() == null_type_word) {
        put(head_of(net_kind::null, 0));
        return *this;
    }
    if (!value->is_array()) {
        const bool is_instance = ns_has_flag(value.value, space_flag::is_instance);
        word number = net_handle_of_value(value.value);
        // An instance without a .NET object gets its number from net_object_for_instance. Whether
        // it had one before or not, net_keep_instance is told of it.
        if (!number && is_instance) number = net_object_for_instance(value);
        if (is_instance) net_keep_instance(value);
        if (clr_is_awaited(number)) may_wait_ = true;
        if (number) return object(number);
        if (!is_thing_to_keep(value)) err_signal(err::domain);
        put(head_of(net_kind::space, 0));
        put(net_place_space(value));
        return *this;
    }
    const bool has_halves = value->element() == element_type::wchar32; // one character may be two of .NET's
    // Up to the longest name, a text may be the name of a function and is looked up. One with wide
    // characters is converted whatever its length, since its count differs from the number of
    // UTF-16 units.
    if (value->is_character() && value->rank() <= 1 && (has_halves || value->item_count() <= longest_name)) {
        const std::u16string text = pock_to_u16(value.get());
        if (const net_function named = net_function_named(text))
            return function(named, value->rank() == 0 && text.size() == 1);
        // A scalar of two units goes as a text of length 2. A scalar of one unit goes on to be
        // written as a character.
        if (value->rank() == 1 || text.size() > 1) return this->text(text); // two halves are no Char
    }

    const bool nested = value->is_nested();
    if (nested && value->rank() == 0) {
        // An enclosed scalar is sent as what it holds, without a list around it.
        temp_entry within{pock_item_at(value, 0)};
        return this->value(within);
    }
    const net_kind kind = nested && are_only_texts(value) ? net_kind::texts : kind_of_array(value.get());
    put(head_of(kind, value->rank()));
    for (unsigned i = 0; i < value->rank(); ++i) put(value->shape()[i]);
    const word count = value->item_count();
    if (kind == net_kind::texts) {
        for (word i = 0; i < count; ++i) {
            const slot item{value->items()[i]};
            // For the list 'ab' 'c', with 'c' a scalar, the words after the shape are: 2, the
            // letters ab, the mark single_character, and the letter c.
            put(item->rank() == 0 ? single_character : item->item_count());
            copy_letters(item, append(item->item_count() * sizeof(char16_t)), item->item_count());
        }
        return *this;
    }
    if (nested) {
        for (word i = 0; i < count; ++i) {
            temp_entry item{pock_item_at(value, i)};
            this->value(item);
        }
        return *this;
    }
    switch (kind) {
    case net_kind::boolean: copy_truths(value, append(count), count); break;
    case net_kind::int8: copy_as_they_are<std::int8_t>(value, append(count), count); break;
    case net_kind::int16: copy_as_they_are<std::int16_t>(value, append(count * sizeof(std::int16_t)), count); break;
    case net_kind::int32: copy_integers(value, append(count * sizeof(std::int32_t)), count); break;
    case net_kind::complex:
        copy_items<complex_value, value_type::cmpx, &pock_acc::cmpx>(value, append(count * sizeof(complex_value)));
        break;
    case net_kind::decimal:
        copy_items<decimal_value, value_type::decf_bid, &pock_acc::decf_bid>(value,
                                                                             append(count * sizeof(decimal_value)));
        break;
    case net_kind::text:
    case net_kind::character: {
        if (!has_halves) {
            copy_letters(value, append(count * sizeof(char16_t)), count);
            break;
        }
        const std::u16string text = pock_to_u16(value.get());
        // An array in .NET has one unit for each item. A 2 by 2 matrix with one character of two
        // halves makes 5 units for 4 items, and is refused.
        if (text.size() != count) err_signal(err::domain);
        std::memcpy(append(count * sizeof(char16_t)), text.data(), count * sizeof(char16_t));
        break;
    }
    default: copy_floats(value, append(count * sizeof(double)), count);
    }
    return *this;
}

namespace {

// Only a vector that is not text is a list of arguments: 1 2 3 is three, while 'abc' and a matrix
// are one each.
bool is_one_argument(const slot& given) { return !given->is_array() || given->is_character() || given->rank() != 1; }

} // namespace

word net_argument_count(const slot& given) {
    if (!given) return 0;
    return is_one_argument(given) ? 1 : given->item_count();
}

net_message& net_message::arguments(slot& given) {
    const word count = net_argument_count(given);
    const bool one = !given || is_one_argument(given);
    // The extra bit lets .NET tell a vector of one item from a single argument; without it both
    // would be lists of length 1.
    put(head_of(net_kind::list, 1) | word(!one) << vector_position);
    put(count);
    if (count == 0) return *this;
    for (word i = 0; i < count; ++i) {
        // count is 0 when nothing is given, so given can be used here. A single argument goes as
        // itself, unless it is an enclosed scalar, whose content goes instead.
        const bool itself = one && !(given->is_array() && given->is_nested() && given->rank() == 0);
        temp_entry argument{itself ? pock_share(given.value) : pock_item_at(given, i)};
        value(argument);
    }
    return *this;
}

// If the next item is no object, the read position goes back to its head and the answer is 0. The
// caller can then read the same item as something else, as look_up does with next_flag.
word net_message::next_object() {
    const std::int64_t here = read_;
    if (net_kind(next_word() & kind_mask) == net_kind::object) {
        const word number = next_word();
        net_count_handle(number);
        return number;
    }
    read_ = here;
    return 0;
}

// An item of another kind counts as false, and then only its head has been read.
bool net_message::next_flag() { return next_word() == head_of(net_kind::boolean, 0) && next_word() != 0; }

word net_message::next_number() {
    next_word();
    return next_word();
}

std::u16string net_message::next_text() {
    next_word();
    const word count = next_word();
    return {reinterpret_cast<const char16_t*>(take(count * sizeof(char16_t))), count};
}

std::vector<std::u16string> net_message::next_texts() {
    next_word();
    std::vector<std::u16string> texts(next_word());
    for (std::u16string& text : texts) text = next_text();
    return texts;
}

held net_message::next_value() {
    const word head = next_word();
    const unsigned rank = unsigned(head >> rank_position & kind_mask);
    // Asked before the lengths are read, because shape has room for max_rank of them.
    if (rank > max_rank) err_signal(err::rank);
    std::array<word, max_rank> shape{};
    for (unsigned i = 0; i < rank; ++i) shape[i] = next_word();
    const word count = pock_shape_count(rank, shape.data());

    const auto items = [&](word bytes) { return take(count * bytes); };
    switch (net_kind(head & kind_mask)) {
    case net_kind::nothing: return {};
    case net_kind::null: return ws_constant(constant::empty_reference);
    case net_kind::object: {
        const word number = next_word();
        net_count_handle(number);
        return net_wrap_handle(number);
    }
    case net_kind::space: {
        const word holder = next_word(), place = next_word(); // .NET holds it until we have it
        net_count_handle(holder);
        const held space = net_placed(place);
        // The space is shared before the holder is released, as the holder is what keeps it until
        // then.
        const held answer = space ? pock_share(space) : ws_constant(constant::empty_reference);
        net_release_handle(holder);
        return answer;
    }
    case net_kind::type_name: {
        // Read into a variable first, since the number stands before the name in the message.
        const word type = next_word();
        return net_type_space({next_text(), type});
    }
    case net_kind::text:
    case net_kind::character: {
        const std::byte* const from = items(sizeof(char16_t));
        // Only vectors have their halves joined; an array of another rank keeps one unit for each
        // item, as its shape demands.
        if (rank == 1) return text_of({reinterpret_cast<const char16_t*>(from), count});
        return array_of<char16_t>(element_type::wchar16, rank, shape.data(), from);
    }
    case net_kind::boolean: return bits_of(rank, shape.data(), items(1));
    case net_kind::int8: return array_of<std::int8_t>(element_type::int8, rank, shape.data(), items(1));
    case net_kind::int16:
        return array_of<std::int16_t>(element_type::int16, rank, shape.data(), items(sizeof(std::int16_t)));
    case net_kind::int32:
        return array_of<std::int32_t>(element_type::int32, rank, shape.data(), items(sizeof(std::int32_t)));
    case net_kind::int64:
        return array_of_long<std::int64_t>(rank, shape.data(), items(sizeof(std::int64_t)), dec_from_int64,
                                           [](std::int64_t x) { return double(x); });
    case net_kind::decimal:
        return array_of_long<decimal_value>(
            rank, shape.data(), items(sizeof(decimal_value)), [](decimal_value x) { return x; }, dec_to_double);
    case net_kind::float64: return array_of<double>(element_type::float64, rank, shape.data(), items(sizeof(double)));
    case net_kind::complex:
        return array_of<complex_value>(element_type::cmpx, rank, shape.data(), items(sizeof(complex_value)));
    case net_kind::list:
    case net_kind::no_texts: break;
    case net_kind::texts:
    case net_kind::function: err_signal(err::domain); // these go the other way only
    }
    temp_entry list;
    pock_new_shaped(list, element_type::nested, rank, shape.data());
    if (net_kind(head & kind_mask) == net_kind::no_texts) {
        // Even an empty nested array has a first item, which shows what its items would be; here
        // that is an empty text.
        list->items()[0] = pock_empty_text();
        return list.give();
    }
    // The list gets valid items before next_value is called, which may create other values while
    // the list is half filled. An empty list still needs its one item, hence the maximum.
    for (word i = 0; i < std::max<word>(count, 1); ++i) list->items()[i] = pock_bool_zero();
    for (word i = 0; i < count; ++i) {
        const held item = next_value(); // may move the list
        held filler = std::exchange(list->items()[i], item);
        pock_release(filler);
    }
    pock_simplify(list);
    return list.give();
}

} // namespace zalvor
