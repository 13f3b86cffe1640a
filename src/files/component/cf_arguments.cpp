/*
 * Turns what APL code passes to the component-file functions into checked values, and signals an
 * error where it won't do. Numbers go from cf_numbers_argument, which settles shape and item
 * types, to request_of, which settles ranges and looks the tie up; whether the other item fits the
 * file is left to the caller, once it has the lock. Options are laid over the properties that a
 * new file already has, and the rules between them are checked once at the end.
 */
#include "files/component/cf_arguments.h"

#include "codes/messages/component_messages.h"
#include "memory/values/pockutil.h"
#include "operators/variant.h"
#include "runtime/files/file_names.h"
#include "runtime/settings/choices.h"
#include "runtime/settings/evext.h"

namespace zalvor {

namespace {

constexpr std::int64_t highest_journal = 3;

// `required` is the number of items before the passnumber, so a longer list has one. With 2
// required, 5 7 99 gives tie 5, item 7 and passnumber 99, and 5 7 gives passnumber 0. The tie is
// looked up last, so that a malformed passnumber is reported first.
cf_request request_of(const std::vector<std::int64_t>& numbers, std::size_t required) {
    const std::int32_t tie = cf_checked_tie_number(numbers[0]);
    const std::int32_t passnumber = numbers.size() > required ? cf_checked_passnumber(numbers.back()) : 0;
    return {cf_tie_lookup(tie), passnumber, numbers[required - 1]};
}

std::int64_t up_to(std::int64_t highest, std::int64_t value, std::uint32_t message) {
    if (value < 0 || value > highest) err_signal(err::domain, message);
    return value;
}

} // namespace

std::vector<std::int64_t> cf_numbers_argument(std::uint32_t form, std::initializer_list<std::uint32_t> roles) {
    pock_require_array(reg.right, form);
    if (reg.right->rank() > 1) err_signal(err::rank, form);
    const word count = reg.right->item_count();
    // With three roles, two or three items pass; with two roles, one or two. The callers here name
    // at least two, so request_of finds a first number.
    if (count != roles.size() && count + 1 != roles.size()) err_signal(err::length, form);
    std::vector<std::int64_t> numbers(count);
    for (word i = 0; i < count; ++i) {
        temp_entry item{pock_item_at(reg.right, i)};
        if (!item->is_simple_scalar()) err_signal(err::domain, roles.begin()[i]);
        numbers[i] = pock_int(item, roles.begin()[i]);
    }
    return numbers;
}

std::int32_t cf_checked_tie_number(std::int64_t number, std::int64_t lowest) {
    if (number < lowest || number > INT32_MAX) err_signal(err::domain, why::component_tie_number_invalid);
    return std::int32_t(number);
}

std::int32_t cf_checked_passnumber(std::int64_t number) {
    // The cast changes a number that doesn't fit: 4294967301 becomes 5 and is refused. Negative
    // passnumbers pass.
    if (number != std::int32_t(number)) err_signal(err::domain, why::invalid_passnumber);
    return std::int32_t(number);
}

cf_request cf_tie_argument() {
    using namespace why;
    return request_of(
        cf_numbers_argument(tie_number_and_passnumber_expected, {component_tie_number_invalid, invalid_passnumber}), 1);
}

cf_request cf_component_argument() {
    using namespace why;
    return request_of(cf_numbers_argument(tie_and_component_number_expected,
                                          {component_tie_number_invalid, invalid_component_number, invalid_passnumber}),
                      2);
}

cf_request cf_count_argument() {
    using namespace why;
    return request_of(cf_numbers_argument(tie_number_and_component_count_expected,
                                          {component_tie_number_invalid, invalid_component_count, invalid_passnumber}),
                      2);
}

std::vector<std::int32_t> cf_tie_numbers_argument() {
    std::vector<std::int32_t> numbers;
    for (const std::int64_t number : pock_ints(reg.right, why::component_tie_number_invalid))
        numbers.push_back(cf_checked_tie_number(number, INT32_MIN));
    if (reg.right->rank() > 1) err_signal(err::rank, why::component_tie_number_invalid);
    return numbers;
}

std::u32string cf_name_argument(slot& value) {
    if (!value.is_pocket() || !value->is_character()) err_signal(err::file_name, why::component_invalid_file_name);
    if (value->rank() > 1) err_signal(err::rank, why::component_invalid_file_name);
    // Blanks go before the length is tested, so a name of nothing but blanks counts as empty, and
    // padding doesn't use up the limit.
    const std::u32string name = nf_without_trailing_blanks(pock_to_u32(value.get()));
    if (name.empty() || name.size() > file_name_limit) err_signal(err::file_name, why::component_invalid_file_name);
    return nf_apl_name(nf_system_path(name));
}

std::u32string cf_full_name_argument(slot& value) {
    const std::u32string name = sysfn_with_default_extension(sysfn_cf_extensions(), cf_name_argument(value));
    // The extension can lengthen the name, so the limit is tested again, and more strictly: a name
    // of exactly file_name_limit characters passes cf_name_argument but not here.
    if (name.size() >= file_name_limit) err_signal(err::file_name, why::component_invalid_file_name);
    return name;
}

cf_properties cf_default_properties() {
    return {unsigned(exec_environment.file_journal), exec_environment.file_checksums != 0, true};
}

// Looks at the properties as a whole, so call it when the last one is set. Journal 1 without
// checksums may be compressed but can't have transactions; journal 2 without checksums fails at
// once. `compression_set` only picks the message.
void cf_check_property_rules(const cf_new_file& file, bool compression_set) {
    const cf_properties& p = file.properties;
    if (p.journal > 1 && !p.checksums) err_signal(err::domain, why::journaling_level_requires_checksums);
    if (file.compressed && p.journal == 0 && !p.checksums)
        err_signal(err::domain,
                   compression_set ? why::file_type_allows_no_compression : why::file_type_invalid_for_compression);
    if (p.transactions && (p.journal == 0 || !p.checksums))
        err_signal(err::domain, why::transactions_need_journaled_file);
}

void cf_set_property(cf_new_file& file, char32_t letter, std::int64_t value) {
    switch (letter) {
    case U'J': file.properties.journal = unsigned(up_to(highest_journal, value, why::invalid_journaling_level)); break;
    case U'C': file.properties.checksums = up_to(1, value, why::invalid_checksumming_level); break;
    case U'B': file.properties.transactions = up_to(1, value, why::invalid_transaction_level); break;
    case U'U': file.unicode = up_to(1, value, why::invalid_property_value); break;
    case U'Z': file.compressed = up_to(1, value, why::component_invalid_compression_level); break;
    default: err_signal(err::domain, why::component_invalid_property_name);
    }
}

void cf_read_file_options(cf_new_file& file, cf_copy_options* copy) {
    constexpr char32_t principal = 0, span = U'S', timeout = U't', raw = U'r';
    static constexpr option_keyword_row<char32_t> options[] = {{timeout, U"Timeout"}, {raw, U"RawMode"}, {U'J', U"J"},
                                                               {U'C', U"C"},          {U'Z', U"Z"},      {span, U"S"},
                                                               {U'U', U"U"},          {U'B', U"B"}};
    // The first two rows belong to copying. Without `copy` they are cut off, which keeps the
    // branches that write through the pointer from being reached with null.
    constexpr std::size_t only_of_copy = 2;
    const bool was_compressed = file.compressed;
    const auto known = std::span(options).subspan(copy ? 0 : only_of_copy);
    op_variant_options_each(known, principal_option::allowed, [&](char32_t option, slot& value) {
        if (option == principal) {
            file.properties.journal = unsigned(op_variant_integer(value, 0, highest_journal));
            // A level given by itself brings the checksums that it may need, but level 0 leaves
            // them as they were.
            file.properties.checksums |= file.properties.journal != 0;
        } else if (option == timeout) {
            copy->timeout = op_variant_integer(value, 0, INT32_MAX);
        } else if (option == raw) {
            copy->raw = op_variant_boolean(value);
        } else if (option != span) {
            cf_set_property(file, option, op_variant_integer(value, INT32_MIN, INT32_MAX));
        } else if (op_variant_integer(value, INT32_MIN, INT32_MAX) != large_span) {
            err_signal(err::domain, why::invalid_span_size);
        }
    });
    // Not sooner, because options can come in any order: J 2 before C 1 would fail if it were
    // checked on its own.
    cf_check_property_rules(file, file.compressed != was_compressed);
}

void cf_refuse_in_transaction(const cf_tie_record& f) {
    if (cf_in_transaction(f)) cf_error(f, err::file_access, why::operation_not_allowed_during_transaction);
}

held cf_sixtieths(const cf_stamp& stamp) {
    constexpr word per_second = 60, microseconds_per_second = 1'000'000;
    // Multiplied before it is divided, or the fraction would be lost: 10 seconds and 500,000
    // microseconds give 600 + 30 = 630. It rounds down, so 999,999 microseconds add 59.
    return pock_from_u64(stamp.seconds * per_second + stamp.microseconds * per_second / microseconds_per_second);
}

} // namespace zalvor
