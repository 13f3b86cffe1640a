// ⎕VFI: which fields of a text are numbers, and which ones.
#include "codes/err.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "spaces/sysvars/quadvar.h"
#include "syntax/numeric.h"
#include "system/sysfns.h"

#include <algorithm>
#include <cerrno>
#include <vector>

namespace zalvor {

namespace {

using text_view = std::u32string_view;

std::size_t skip_blanks(text_view text, std::size_t from) {
    return std::min(text.find_first_not_of(U' ', from), text.size());
}

std::vector<text_view> blank_separated(text_view text) {
    std::vector<text_view> fields;
    for (std::size_t at = skip_blanks(text, 0); at < text.size();) {
        ws_meet_interrupt();
        const std::size_t end = std::min(text.find(U' ', at), text.size());
        fields.push_back(text.substr(at, end - at));
        at = skip_blanks(text, end);
    }
    return fields;
}

// Where the field that begins here ends. Blanks before another separator belong to the field.
std::size_t field_end(text_view text, std::size_t from, text_view separators) {
    const std::size_t end = std::min(text.find_first_of(separators, from), text.size());
    if (end == text.size() || text[end] != U' ' || separators.size() < 2) return end;
    const std::size_t after = skip_blanks(text, end);
    return after < text.size() && separators.find(text[after]) != separators.npos ? after : after - 1;
}

std::vector<text_view> separated_by(text_view separators, text_view text) {
    std::vector<text_view> fields;
    for (std::size_t at = skip_blanks(text, 0); at < text.size();) {
        ws_meet_interrupt();
        const std::size_t end = field_end(text, at, separators);
        fields.push_back(text.substr(at, end - at));
        at = skip_blanks(text, end + 1);
        if (at == text.size() && end < text.size() && text[end] != U' ') fields.emplace_back();
    }
    return fields;
}

class conversion {
    const std::vector<text_view>& fields_;
    bool blanks_may_follow_;
    element_type type_ = decimal_arithmetic() ? element_type::decf_bid : element_type::float64;
    num_mode mode_ = num_mode(quad_fr());
    bool widened_ = false;
    std::vector<std::int8_t> valid_;
    std::vector<complex_value> numbers_; // or these, by the type
    std::vector<decimal_value> decimals_;

    // False: the result needs a wider type, and all begins again.
    bool add(text_view field) {
        ws_meet_interrupt();
        complex_value number{};
        decimal_value decimal = dec_zero;
        bool valid = field.empty();
        if (!field.empty()) {
            const num_record read = io_scan_number(num_syntax_apl, field, mode_);
            if (read.error == ENOMEM) err_signal(err::limit);
            valid = read.error == 0 &&
                    (blanks_may_follow_ ? skip_blanks(field, read.consumed) : read.consumed) == field.size();
            const bool fits = read.type == type_ || (type_ == element_type::cmpx && read.type == element_type::float64);
            if (valid && !fits) {
                if (type_ == element_type::decf_bid && read.type == element_type::float64) err_signal(err::nonce);
                if (!widened_) {
                    const bool to_decimal = type_ == element_type::float64 && read.type == element_type::decf_bid;
                    type_ = to_decimal ? element_type::decf_bid : element_type::cmpx;
                    mode_ = to_decimal ? num_mode::decimal : num_mode::float64;
                    return !(widened_ = true);
                }
                valid = false;
            }
            if (valid) {
                number = {read.re, read.im};
                decimal = read.decimal;
            }
        }
        valid_.push_back(valid);
        type_ == element_type::decf_bid ? decimals_.push_back(decimal) : numbers_.push_back(number);
        return true;
    }

    held values() const {
        pocket* const p = pock_new(type_, 1, valid_.size());
        switch (type_) {
        case element_type::float64: std::ranges::transform(numbers_, p->data<double>(), &complex_value::re); break;
        case element_type::cmpx: std::ranges::copy(numbers_, p->data<complex_value>()); break;
        default: std::ranges::copy(decimals_, p->data<decimal_value>());
        }
        return p;
    }

  public:
    conversion(const std::vector<text_view>& fields, bool blanks_may_follow)
        : fields_(fields), blanks_may_follow_(blanks_may_follow) {
        valid_.reserve(fields.size());
        type_ == element_type::decf_bid ? decimals_.reserve(fields.size()) : numbers_.reserve(fields.size());
        while (!std::all_of(fields_.begin(), fields_.end(), [this](text_view field) { return add(field); })) {
            valid_.clear();
            numbers_.clear();
            decimals_.clear();
        }
    }

    held result() const {
        temp_entry both{pock_new(element_type::nested, 1, 2)};
        held part = pock_from_vector(element_type::int8, valid_.data(), valid_.size()); // may move the pair
        both->items()[0] = part;
        part = values();
        both->items()[1] = part;
        return both.give();
    }
};

void check_text(const slot& s) {
    if (!s->is_character()) err_signal(err::domain);
    if (s->rank() > 1) err_signal(err::rank);
}

} // namespace

action sysfn_vfi() {
    check_text(reg.right);
    const std::u32string text = pock_to_u32(reg.right.get());
    const bool given = !reg.left.empty();
    if (given) check_text(reg.left);
    const std::u32string separators = given ? pock_to_u32(reg.left.get()) : std::u32string();
    const std::vector<text_view> fields = given ? separated_by(separators, text) : blank_separated(text);
    reg.result.set(conversion(fields, given).result());
    return action::act_none;
}

} // namespace zalvor
