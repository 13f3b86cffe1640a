// The arguments and options that the component-file functions have in common.
#pragma once

#include "files/component/cf_access.h"
#include "files/component/cf_ties.h"
#include "memory/regs.h"

namespace zalvor {

constexpr std::int32_t large_span = 64; // the only size of addresses that files are made with

// The numbers of the right argument: one for each role, of which the last may be left out. `form` is the message for a
// wrong count, and each role is the message for an item there that is no number.
std::vector<std::int64_t> cf_numbers_argument(std::uint32_t form, std::initializer_list<std::uint32_t> roles);
std::int32_t cf_checked_tie_number(std::int64_t number, std::int64_t lowest = 1);
std::int32_t cf_checked_passnumber(std::int64_t number);

cf_request cf_tie_argument();       // tie [passnumber]
cf_request cf_component_argument(); // tie component [passnumber]
cf_request cf_count_argument();     // tie count [passnumber]
std::vector<std::int32_t> cf_tie_numbers_argument();

std::u32string cf_name_argument(slot& name);
std::u32string cf_full_name_argument(slot& name); // with the default extension

cf_properties cf_default_properties();
void cf_check_property_rules(const cf_new_file& file, bool compression_set);
void cf_set_property(cf_new_file& file, char32_t letter, std::int64_t value);

// The options of ⎕FCREATE, or with `copy` those of ⎕FCOPY, over what `file` has.
struct cf_copy_options {
    std::int64_t timeout = 0; // milliseconds
    bool raw = false;
};
void cf_read_file_options(cf_new_file& file, cf_copy_options* copy = nullptr);

void cf_refuse_in_transaction(const cf_tie_record& f);
held cf_sixtieths(const cf_stamp& stamp); // of a second, since 1970

} // namespace zalvor
