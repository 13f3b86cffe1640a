// The table of tied component files, and how files get into it and out of it. Ties belong to the process: they outlive
// clear and load. Names are as APL code sees them, with their extension.
#pragma once

#include "files/component/engine/cf_file.h"

#include <functional>
#include <memory>

namespace zalvor {

using cf_tie = std::unique_ptr<cf_tie_record>; // the file is closed, and its locks go, with the record

constexpr std::int32_t cf_internal_tie = -1; // of an external variable
constexpr std::size_t cf_tie_slots = 512;

void cf_for_each_tie(const std::function<void(cf_tie_record&)>& visit); // in the order of the table
cf_tie_record* cf_tie_find(std::int64_t number);
cf_tie_record& cf_tie_lookup(std::int64_t number); // FILE TIE ERROR when it is not in use

// Answers the number for a new tie: the given one, or for 0 the lowest that is free. An error if it is in use, or the
// table is full.
std::int32_t cf_tie_slot_claim(std::int32_t number);
void cf_require_name_room(std::size_t characters); // for one more name: an error if those of all ties get too long
cf_tie_record& cf_tie_enter(cf_tie tie, std::int32_t number);
cf_tie cf_untie(cf_tie_record& f); // takes it out of the table; the file is closed when the caller drops the answer

enum class cf_contents { components, external_variable, either };
cf_tie cf_open(const std::vector<std::u32string>& names, cf_tie_options options,
               cf_contents contents); // the first found

// Until its creation is finished a file is no component file to anybody else, and goes when its tie does.
struct cf_new_file {
    cf_properties properties;
    bool unicode = true, compressed = false;
    bool extended = false; // even where the properties don't need it
    bool external_variable = false;
    std::uint64_t size_limit = 0;
};
cf_tie cf_create(const std::u32string& name, const cf_new_file& wanted);
void cf_finish_creation(cf_tie_record& f);

std::string cf_path_of(std::u32string_view name);

} // namespace zalvor
