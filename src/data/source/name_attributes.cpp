#include "data/source/name_attributes.h"

#include "arrays/prototypes.h"
#include "codes/messages/general_messages.h"
#include "core/functions/fnattr.h"
#include "core/quadsym.h"
#include "data/source/script_source.h"
#include "data/source/source_links.h"
#include "data/text/encodings.h"
#include "memory/heap/long_work.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "session/display/source_text.h"
#include "spaces/space.h"
#include "system/dates/quadts.h"
#include "system/names/textforms.h"

namespace zalvor {

namespace {

constexpr int subclasses = 10; // a refined class is the class times this, plus its kind

struct named { // only ever a local variable
    explicit named(const slot& given) : name(given) {
        if (!given.is_pocket() || !given->is_character()) err_signal(err::domain);
        if (given->rank() > 1) err_signal(err::rank);
        const std::u16string text = pock_to_u16(given.get());
        refined_class = sysfn_name_class(text);
        if (refined_class > 0) value.share(sysfn_name_value(text));
        if (is_function()) function.share(sysfn_function_of_name(value.value));
    }

    name_class basic_class() const { return name_class(refined_class / subclasses); }
    bool is_function() const { return basic_class() == name_class::function || basic_class() == name_class::op; }
    held code() const { return is_function() ? function.value : value.value; } // what may have a source
    const file_link* link() const { return src_link_of(code()); }

    const slot& name;
    int refined_class;
    temp_entry value, function;
};

held no_lines() { return pock_from_texts(std::span<const std::u32string>()); }

template <unsigned which> held calling_form(const named& n) {
    return pock_from_int(n.function ? io_function_calling_form(n.function.value)[which] : 0);
}

held saved_time(const named& n) {
    const std::optional<std::int64_t> seconds = io_function_saved_time(n.function.value);
    return seconds ? sysfn_day_number_of_time(*seconds) : pock_from_int(-1);
}

// Whether it may be shown, suspended, interrupted. What is made of other functions has no lines for any of that.
template <unsigned lock> held is_allowed(const named& n) {
    if (!n.is_function()) return pock_from_int(n.basic_class() == name_class::space ? 1 : -1);
    if (!is_tfn(n.code())) return pock_bool(is_dfn(n.code()));
    return pock_bool(!(n.code().as<function_object>()->lock() & lock));
}

template <word source_reference::* number> held place_in_file(const named& n) {
    return pock_from_u64(n.link() ? src_reference_of(n.code())->*number : 0);
}

held source_lines(const named& n) { // empty when there are none
    temp_entry lines;
    const source_reference* const reference = src_reference_of(n.code());
    const bool hidden = is_tfn(n.code()) && n.code().as<function_object>()->lock() & function_object::hidden;
    if (reference && !hidden && err_guard([&] { lines.set(fix_source_lines(reference)); }) == err::ws_full)
        err_signal(err::ws_full);
    return lines.give();
}

held representation(const named& n) { return n.function ? io_function_representation(n.function.value) : no_lines(); }

template <held (*otherwise)(const named&)> held source_or(const named& n) {
    const held lines = source_lines(n);
    return lines ? lines : otherwise(n);
}

using attribute = held (*)(const named&); // one reference for the caller
constexpr std::pair<std::int64_t, attribute> attributes[] = {
    {0, [](const named& n) { return pock_share(n.name.value); }},
    {10, calling_form<0>},
    {11, calling_form<1>},
    {12, calling_form<2>},
    {20, [](const named& n) { return io_function_saved_by(n.function.value); }},
    {21, saved_time},
    {22, [](const named& n) { return n.function ? io_function_time_stamp(n.function.value) : pock_empty_numeric(); }},
    {23, [](const named& n) { return pock_from_u64(word(sysfn_value_size(n.value.value))); }},
    {30, is_allowed<function_object::hidden>},
    {31, is_allowed<function_object::never_suspended>},
    {32, is_allowed<0>}, // no lock keeps interrupts away
    {40, [](const named& n) { return pock_from_int(n.refined_class / subclasses); }},
    {41, [](const named& n) { return pock_from_int(n.refined_class % subclasses); }},
    {42, [](const named& n) { return pock_from_float(double(n.refined_class) / subclasses); }},
    {50, [](const named& n) { return n.link() ? pock_share(n.link()->name) : pock_empty_text(); }},
    {51, [](const named& n) { return n.link() ? pock_share(n.link()->encoding) : pock_empty_text(); }},
    {52, [](const named& n) { return n.link() ? src_checksum_text(n.link()) : pock_empty_text(); }},
    {53, [](const named& n) { return src_line_ending(n.link()); }},
    {54, place_in_file<&source_reference::first_line>},
    {55, place_in_file<&source_reference::line_count>},
    {60, source_or<[](const named&) { return no_lines(); }>},
    {61, representation},
    {62, source_or<representation>},
};

// Of item(0), item(1)..., simple where it can be. An empty one is of the type of item(0).
template <class Item> held vector_of(word count, Item item) {
    temp_entry vector{pock_vector_of(std::max<word>(count, 1), item)};
    if (count == 0) {
        temp_entry prototype{prim_prototype(vector)};
        std::swap(*vector->items(), prototype.value);
        *vector->shape() = 0;
    }
    pock_simplify(vector);
    return vector.give();
}

held values_of(std::int64_t number) { // a vector for a vector of names, else the one value
    const auto row = std::ranges::find_if(attributes, [=](const auto& r) { return r.first == number; });
    if (row == std::end(attributes)) err_signal(err::domain, why::invalid_left_argument);
    if (!reg.right->is_nested()) return row->second(named(reg.right));
    const auto value_at = [&](word i) {
        ws_work_on();
        const temp_entry name{pock_share(reg.right->items()[i])};
        return row->second(named(name));
    };
    return reg.right->rank() == 0 ? value_at(0) : vector_of(reg.right->item_count(), value_at);
}

} // namespace

action sysfn_atx() {
    if (!reg.right->is_nested() && reg.right->rank() > 1) err_signal(err::rank);
    if (reg.right->rank() > 1) err_signal(err::rank, why::invalid_right_argument);
    if (!reg.left->is_numeric()) err_signal(err::domain, why::invalid_left_argument);
    if (reg.left->rank() > 1) err_signal(err::rank, why::invalid_left_argument);
    const std::vector<std::int64_t> numbers = pock_ints(reg.left, why::invalid_left_argument);
    const auto values_at = [&](word i) { return values_of(numbers.empty() ? 0 : numbers[i]); };
    temp_entry all{reg.left->rank() == 0 ? values_at(0) : vector_of(numbers.size(), values_at)};
    // An enclosed name has an enclosed answer: for a variable x, 40 41⎕ATX⊂'x' is ⊂2 1.
    if (!reg.right->is_nested() || reg.right->rank() != 0 || all->is_simple_scalar()) return give(all.give());
    pocket* const enclosed = pock_new(element_type::nested, 0, 1);
    *enclosed->items() = all.give();
    return give(enclosed);
}

} // namespace zalvor
