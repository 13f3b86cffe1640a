// ⎕VFI: which fields of a text are numbers, and which ones.
#include "codes/err.h"
#include "memory/heap/long_work.h"
#include "memory/values/chars.h"
#include "memory/values/pockutil.h"
#include "spaces/sysvars/quadvar.h"
#include "syntax/numeric.h"
#include "system/sysfns.h"

#include <algorithm>
#include <cerrno>
#include <optional>
#include <span>
#include <vector>

namespace zalvor {

namespace {

// Without separators of its own a text has blanks between its fields.
using separator_set = std::optional<std::u32string>;

// Gives the fields of a text one after another as spans into that text, copying nothing. Both the
// text and the separator_set are held by pointer or reference, so they must outlive the reader.
template <class Char> class field_reader {
    const Char *at_, *const end_;
    const separator_set& separators_;
    bool one_follows_ = false; // an empty one: in ','⎕VFI'1,' the second

    const Char* skip_blanks(const Char* from) const {
        return std::find_if(from, end_, [](Char c) { return c != ' '; });
    }

    // Where the field that begins here ends. If blanks are separators among others, only the last of several blanks
    // separates, and none does that stands before another separator: ' ,'⎕VFI'1  2 , 3' finds three fields.
    const Char* field_end() const {
        // Separators that are given but empty take the other way: nothing is found, so the whole
        // text is one field, blanks included.
        if (!separators_) return std::find(at_, end_, ' ');
        const Char* const end = std::find_first_of(at_, end_, separators_->begin(), separators_->end());
        if (end == end_ || *end != ' ' || separators_->size() < 2) return end;
        const Char* const after = skip_blanks(end);
        // With ' ,' and '1  2 , 3' the first field ends at the second blank and is '1 ', the next
        // ends at the comma and is '2 '. Fields can thus carry blanks at their end, which
        // conversion::add accepts.
        return after != end_ && separators_->find(*after) != separators_->npos ? after : after - 1;
    }

  public:
    field_reader(const Char* text, word count, const separator_set& separators)
        : at_(text), end_(text + count), separators_(separators) {
        at_ = skip_blanks(at_);
    }

    std::optional<std::span<const Char>> next() {
        // The flag is cleared as it is read, so the empty field after a final separator is given
        // once and the next call ends the reading.
        if (at_ == end_ && !std::exchange(one_follows_, false)) return {};
        const std::span<const Char> field(at_, field_end());
        const Char* const behind = field.data() + field.size();
        if (behind != end_) {
            at_ = skip_blanks(behind + 1);
            // Only a separator other than a blank promises another field: '1,' has two with ',' as
            // separator, but '1 ' has one with ' '.
            one_follows_ = at_ == end_ && *behind != ' ';
        } else {
            at_ = end_;
        }
        return field;
    }
};

// Collects a validity flag and a number for each field, all numbers in one common type. Reading
// starts in the type that the current arithmetic suggests. When a field does not fit, the type is
// changed and the whole text is read again, since the numbers stored so far are in the wrong form.
class conversion {
    const separator_set& separators_;
    element_type type_ = decimal_arithmetic() ? element_type::decf_bid : element_type::float64;
    num_mode mode_ = num_mode(quad_fr());
    bool widened_ = false; // by a complex number: then all fields are read again, as floats
    std::vector<std::int8_t> valid_;
    std::vector<double> floats_; // two for a complex number
    std::vector<decimal_value> decimals_;

    // False: the result needs a wider type, and all begins again.
    template <class Char> bool add(std::span<const Char> field) {
        const auto blanks_follow = [&](std::size_t from) {
            return std::all_of(field.begin() + std::ptrdiff_t(from), field.end(), [](Char c) { return c == ' '; });
        };
        num_record number{.decimal = dec_zero};
        // An empty field counts as valid and has the value 0.
        bool valid = field.empty();
        if (!field.empty()) {
            const num_record read = io_scan_number(num_syntax_apl, field.data(), field.size(), mode_);
            if (read.error == ENOMEM) err_signal(err::limit);
            // The scanner may stop early. What it leaves must be blanks, and these are allowed
            // only with given separators; without them a field holds no blanks.
            valid = read.error == 0 && (read.consumed == field.size() || (separators_ && blanks_follow(read.consumed)));
            const bool fits = read.type == type_ || (type_ == element_type::cmpx && read.type == element_type::float64);
            if (valid && !fits) {
                if (type_ == element_type::decf_bid && read.type == element_type::float64) err_signal(err::nonce);
                // The type changes at most once. After that a field that does not fit is marked
                // invalid with value 0, so a complex number met after the change to decimals does
                // not start a third reading.
                if (!widened_) {
                    const bool to_decimal = type_ == element_type::float64 && read.type == element_type::decf_bid;
                    type_ = to_decimal ? element_type::decf_bid : element_type::cmpx;
                    mode_ = to_decimal ? num_mode::decimal : num_mode::float64;
                    return !(widened_ = true);
                }
                valid = false;
            }
            if (valid) number = read;
        }
        // An invalid field still adds a value, so flags and numbers stay in step.
        valid_.push_back(valid);
        if (type_ == element_type::decf_bid)
            decimals_.push_back(number.decimal);
        else
            floats_.push_back(number.re);
        // A complex item takes two places, real part first: 1J2 is stored as 1 2.
        if (type_ == element_type::cmpx) floats_.push_back(number.im);
        return true;
    }

    // Empties the vectors first, as a reading that was broken off has left some fields in them.
    template <class Char> bool add_all(const Char* text, word count) {
        valid_.clear();
        floats_.clear();
        decimals_.clear();
        field_reader<Char> fields(text, count, separators_);
        while (const auto field = fields.next()) {
            ws_work_on();
            if (!add(*field)) return false;
        }
        return true;
    }

    held numbers() const {
        // The count comes from valid_, because floats_ is twice as long when the type is complex.
        pocket* const p = pock_new(type_, 1, valid_.size());
        if (type_ == element_type::decf_bid)
            std::ranges::copy(decimals_, p->data<decimal_value>());
        else
            std::ranges::copy(floats_, p->data<double>());
        return p;
    }

  public:
    conversion(const pocket* text, const separator_set& separators) : separators_(separators) {
        with_chars(text, [this](const auto* from, word count) {
            // '1 2 3' has five characters and reserves room for 3 fields. This is no limit, as the
            // vectors can still grow.
            const word most_fields = count / 2 + 1; // growing would copy all again and again
            valid_.reserve(most_fields);
            if (type_ == element_type::float64) floats_.reserve(most_fields);
            while (!add_all(from, count)) {
            }
        });
    }

    held result() const {
        // Each part is finished in a statement of its own before items() is asked for, so no
        // address inside the pair is kept across an allocation.
        temp_entry both{pock_new(element_type::nested, 1, 2)};
        held part = pock_from_vector(element_type::int8, valid_.data(), valid_.size()); // may move the pair
        both->items()[0] = part;
        part = numbers();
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
    separator_set separators;
    // No left argument leaves the optional unset, and blanks part the fields. An empty left
    // argument sets it to an empty string, which means no separators at all.
    if (!reg.left.empty()) {
        check_text(reg.left);
        separators = pock_to_u32(reg.left.get());
    }
    reg.result.set(conversion(reg.right.get(), separators).result());
    return action::act_none;
}

} // namespace zalvor
