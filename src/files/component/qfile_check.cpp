// ⎕FCHK: what is wrong with a component file, and its repair.
#include "codes/messages/component_messages.h"
#include "files/component/cf_arguments.h"
#include "files/component/engine/cf_check.h"
#include "files/component/engine/cf_journal.h"
#include "files/component/qfile.h"
#include "files/file_results.h"
#include "memory/heap/memory1.h"
#include "operators/variant.h"
#include "runtime/settings/evext.h"

#include <algorithm>

namespace zalvor {

namespace {

enum check_flag : unsigned { force = 1, repair = 2, rebuild = 4, map = 8, concurrent = 16, tell_flags = 32 };

// Folds the variant options into flag bits. Task stands for both task bits at once, so choosing
// one task first clears the other.
unsigned variant_flags() {
    constexpr unsigned principal = 0, task = rebuild | map;
    static constexpr option_keyword_row<unsigned> options[] = {{task, U"Task"},
                                                               {repair, U"Repair"},
                                                               {force, U"Force"},
                                                               {concurrent, U"Concurrent"},
                                                               {tell_flags, U"DebugOpt"}};
    static constexpr option_keyword_row<unsigned> tasks[] = {{0, U"Scan"}, {rebuild, U"Rebuild"}, {map, U"Map"}};
    unsigned flags = 0;
    op_variant_options_each(options, principal_option::allowed, [&](unsigned option, slot& value) {
        // A value given without a name counts as Repair.
        if (option == principal) option = repair;
        // Clearing first lets a later setting replace an earlier one: Force 1 and then Force 0
        // leaves it off.
        flags &= ~option;
        if (option == task)
            flags |= op_variant_match_keyword(tasks, value);
        else if (op_variant_boolean(value))
            flags |= option;
    });
    // A task drops Repair and implies Force: Map with Repair is 8 + 2 = 10 and becomes 8 + 1 = 9.
    // Without Force a file known to be sound would skip the scan that the map is made from.
    return flags & task ? (flags & ~repair) | force : flags;
}

unsigned flags_of_word(slot& text) {
    static constexpr option_keyword_row<unsigned> words[] = {{force, U"FORCE"},
                                                             {repair, U"REPAIR"},
                                                             {rebuild | force, U"REBUILD"},
                                                             {map | force, U"_MAP"},
                                                             {concurrent, U"CONCURRENT"}};
    if (!text.is_pocket() || !text->is_character()) err_signal(err::domain, why::invalid_option);
    if (text->rank() > 1) err_signal(err::rank, why::invalid_option);
    if (text->item_count() == 0) err_signal(err::length, why::invalid_option);
    std::u32string capitals = pock_to_u32(text.get());
    for (char32_t& c : capitals)
        if (c >= U'a' && c <= U'z') c -= U'a' - U'A';
    const auto row = std::ranges::find(words, capitals, &option_keyword_row<unsigned>::name);
    if (row == std::end(words)) err_signal(err::domain, why::invalid_option);
    return row->number;
}

// A nested left argument gives the union of its words: 'force' 'repair' is 1 | 2 = 3.
unsigned left_argument_flags() {
    if (reg.left.empty()) return 0;
    pock_require_array(reg.left, why::invalid_option);
    if (reg.left->rank() > 1) err_signal(err::rank, why::invalid_option);
    // An empty text here means no options, but an empty item within a nested argument is a LENGTH
    // ERROR.
    if (!reg.left->is_nested())
        return reg.left->is_character() && reg.left->item_count() == 0 ? 0 : flags_of_word(reg.left);
    unsigned flags = 0;
    for (word i = 0; i < reg.left->item_count(); ++i) {
        temp_entry item{pock_item_at(reg.left, i)};
        flags |= flags_of_word(item);
    }
    return flags;
}

// Its journal has covered every update, or there has been none.
bool known_to_be_sound(const cf_tie_record& f) {
    constexpr unsigned survives_power_cut = 3;
    // At level 3 the journal is enough by itself. Levels 1 and 2 count only while journal_checksum
    // in the header is 0, and level 0 never passes.
    return f.layout.journal == survives_power_cut || (f.layout.journal != 0 && f.header.journal_checksum == 0);
}

cf_findings check_file(cf_tie_record& f) {
    const cf_lock lock(f, cf_lock_mode::look);
    return cf_check(f, cf_check_depth::contents);
}

cf_findings rebuild_file(cf_tie_record& f) {
    const std::vector<std::uint32_t> unclear = cf_rebuild(f);
    const ws_uninterrupted until_they_are_told; // another repair would find nothing wrong
    cf_file_sync(f);
    // The second check runs on the rebuilt file, so the answer tells what is still wrong and not
    // what was wrong before. The components that cf_rebuild returned are added to it.
    cf_findings found = check_file(f);
    found.damaged.insert(found.damaged.end(), unclear.begin(), unclear.end());
    return found;
}

// Without columns the result is a vector. With them the numbers must fill whole rows: 8 numbers in
// 4 columns make a 2 by 4 matrix.
held numbers_array(const std::vector<double>& numbers, word columns = 0) {
    pocket* const array = columns ? pock_new_matrix(element_type::float64, numbers.size() / columns, columns)
                                  : pock_new(element_type::float64, 1, numbers.size());
    std::ranges::copy(numbers, array->data<double>());
    return array;
}

double number_told(std::uint32_t component) { return component == cf_access_matrix ? 0 : component; }

// Problems come first, as negative numbers that no component can have: problem 0 is told as ¯1,
// problem 2 as ¯3. With no findings the vector is empty.
held list_of(const cf_findings& found) {
    std::vector<double> numbers;
    for (unsigned problem = 0; problem < found.problems.size(); ++problem)
        if (found.problems[problem]) numbers.push_back(-1.0 - problem);
    for (const std::uint32_t component : found.damaged) numbers.push_back(number_told(component));
    return numbers_array(numbers);
}

double kind_told(const cf_extent& extent) {
    enum { header = -1, index_node = -2, free_block = -3 };
    switch (extent.kind) {
    case cf_extent::header:
    case cf_extent::old_header: return header;
    case cf_extent::index_node:
    case cf_extent::old_index_node: return index_node;
    case cf_extent::component:
    case cf_extent::old_component: return number_told(extent.number);
    default: return free_block;
    }
}

held map_of(const cf_tie_record& f, const cf_findings& found) {
    constexpr word columns = 4;
    std::vector<double> numbers;
    for (const cf_extent& e : found.extents) {
        // An extent that runs to the end of the address space is cut at the real end of the file:
        // from 9000 in a file of 10000 bytes its size is 1000.
        const file_offset end = e.end == f.layout.end_of_space() ? cf_file_size(f) : e.end;
        numbers.insert(numbers.end(), {double(e.start), double(end - e.start), kind_told(e), double(e.of_snapshot())});
    }
    return numbers_array(numbers, columns);
}

} // namespace

action sysfn_fchk() {
    // The initializers run in order, so a wrong variant option is reported before a wrong left
    // argument. The operands of a single | would have no fixed order.
    const unsigned by_variant = variant_flags(), flags = by_variant | left_argument_flags();
    const auto is_set = [flags](unsigned which) { return std::int32_t((flags & which) != 0); };
    if (is_set(concurrent) && is_set(repair | rebuild | map))
        err_signal(err::domain, why::concurrent_option_is_only_for_validation);
    if (is_set(tell_flags))
        return give(vector_of_int32(
            std::array{is_set(force), is_set(repair), is_set(rebuild), is_set(map), is_set(concurrent)}));

    const cf_tie tie = cf_open(sysfn_try_extensions(sysfn_cf_extensions(), cf_name_argument(reg.right)),
                               {.concurrent = bool(flags & concurrent)}, cf_contents::either);
    cf_tie_record& f = *tie;
    if (is_set(repair | rebuild) && !f.layout.large)
        err_signal(err::file_access, why::option_invalid_with_small_span_files);
    if (is_set(repair | rebuild) && !f.layout.checksums) cf_error(f, err::domain, why::file_not_checksummed);
    cf_findings found;
    // Rebuilding brings its own check, so this one is left out for it. Without Force a file known
    // to be sound is not scanned, and found stays as it was constructed.
    if (!is_set(rebuild) && (is_set(force) || !known_to_be_sound(f))) found = check_file(f);
    if (is_set(rebuild) || (is_set(repair) && !found.sound())) found = rebuild_file(f);
    // A scan without Repair reaches this too. A file that refuses writing is passed over.
    if (!found.sound() && f.refusal == cf_read_only::no) cf_update_mark(f);
    return give(is_set(map) ? map_of(f, found) : list_of(found));
}

} // namespace zalvor
