/*
 * Checks and reads arguments for the converters and builds small results for them. The require
 * functions signal an error, while the item readers answer an empty optional and leave the error
 * to their caller; whole_scalar rests on whole_item, and that on real_item.
 */
#include "data/text/converting.h"

#include "codes/messages/general_messages.h"
#include "data/text/text_buffer.h"
#include "memory/compact.h"
#include "memory/heap/long_work.h"
#include "memory/values/chars.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "numeric/digits.h"
#include "spaces/sysvars/quadavu.h"

#include <cmath>

namespace zalvor {

void require_text_vector(held value, std::uint32_t message, source_place where) {
    if (!value->is_character()) err_signal(err::domain, message, where);
    if (value->rank() > 1) err_signal(err::rank, message, where);
}

void require_numeric_vector(held value, std::uint32_t message, source_place where) {
    if (!value->is_numeric()) err_signal(err::domain, message, where);
    if (value->rank() > 1) err_signal(err::rank, message, where);
}

std::vector<std::string> utf8_texts(std::span<const held> texts, std::uint32_t message) {
    std::vector<std::string> each;
    // One buffer takes all the texts and is not emptied between them, so its size is that of the
    // whole answer, with repeated texts counted each time.
    text_buffer all;
    for (const held text : texts) {
        ws_work_on();
        require_text_vector(text, message);
        const std::size_t start = all.size();
        all.put_chars(text.get());
        each.emplace_back(all.view().substr(start));
    }
    return each;
}

std::optional<double> real_item(const pocket* numbers, word index) {
    // 3J0 passes as 3, and 3J1 is refused. HUGE_VAL is infinite, so an item that comes back as
    // this fails the test below.
    if (numbers->element() == element_type::cmpx && numbers->data<complex_value>()[index].im != 0) return {};
    const double x = pock_item_float(numbers, index, HUGE_VAL);
    return std::isfinite(x) ? std::optional(x) : std::nullopt;
}

std::optional<std::int32_t> whole_item(const pocket* numbers, word index) {
    const auto x = real_item(numbers, index);
    if (!x) return {};
    if (is_small_integer(*x)) return std::int32_t(*x);
    // Stays empty when the conversion signals an error, which err_guard keeps from the caller.
    std::optional<std::int32_t> nearly;
    err_guard([&] { nearly = acc_float_to_int32(*x); });
    return nearly;
}

std::optional<std::int32_t> whole_scalar(held value) {
    return is_number_scalar(value) ? whole_item(value.get(), 0) : std::nullopt;
}

char32_t option_letter(held value, std::u32string_view letters) {
    constexpr auto wrong = why::invalid_use_of_variant_bad_option_value;
    if (!value->is_character()) err_signal(err::domain, wrong);
    // A scalar has exactly one item, so place 0 can be read below.
    if (value->rank() != 0) err_signal(err::rank, wrong);
    const char32_t letter = rt_char_at(value.get(), 0);
    if (letters.find(letter) == letters.npos) err_signal(err::domain, wrong);
    return letter;
}

char32_t line_end_char() {
    constexpr std::uint8_t place = 3;
    return avu_tables()[place];
}

held narrowest_number(double x) {
    if (is_small_integer(x)) return pock_from_int(std::int32_t(x));
    const held number = pock_from_float(x);
    number->type |= type_flag::squeezed;
    return number;
}

held empty_nested(held prototype) {
    // Holds the prototype while pock_new allocates. The vector has no items, but its first slot is
    // filled all the same: an empty nested array keeps its prototype there.
    temp_entry kept{prototype};
    pocket* const vector = pock_new(element_type::nested, 1, 0);
    *vector->items() = kept.give();
    return vector;
}

void expect_pockets(std::size_t bytes) {
    const auto words = std::int64_t(bytes / sizeof(word));
    if (words > ws_distance(ws_heap.start, ws_heap.top)) ws_compact(0, words);
}

} // namespace zalvor
