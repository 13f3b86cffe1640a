/*
 * Turns the right argument of a file function into calls for single names, and gathers their
 * answers into one array. pff_for_each_name and pff_names_count take the names from reg.right
 * themselves, so a caller passes only its rules and callbacks. Patterns go another way:
 * pff_split_pattern cuts a path into folder and leaf, and pff_for_each_match scans that folder and
 * visits the entries whose leaf fits. The remaining functions take names apart or ask about paths,
 * and keep no state.
 */
#include "files/native/pff.h"

#include "codes/messages/file_messages.h"
#include "files/file_results.h"
#include "memory/heap/long_work.h"
#include "operators/variant.h"

#include <algorithm>

namespace zalvor {

namespace {

// With may_be_tie a numeric vector is a list of ties, not one name: 3 5 gives two calls, while a
// plain character vector gives one.
bool is_one_name(name_rules rules) {
    pock_require_array(reg.right, rules.message);
    if (reg.right->rank() > 1) err_signal(err::rank, rules.message);
    return reg.right->is_plain() && !(rules.may_be_tie && reg.right->is_numeric() && reg.right->rank() == 1);
}

bool is_drive(std::u32string_view name) {
    // The comparison with z comes before std::isalpha, which is undefined for values beyond an
    // unsigned char.
    return name.size() >= 2 && name[1] == U':' && name[0] <= U'z' && std::isalpha(int(name[0]));
}

} // namespace

std::u32string pff_name_argument(slot& value, name_rules rules) {
    pock_require_array(value, rules.message);
    if (!value->is_character()) err_signal(err::domain, rules.message);
    if (value->rank() > 1) err_signal(err::rank, rules.message);
    if (value->item_count() == 0 && !rules.may_be_empty) err_signal(err::domain, rules.message);
    // A name of exactly file_name_limit items is already refused.
    if (value->item_count() >= file_name_limit) err_signal(err::limit, why::native_name_is_too_long);
    return pock_to_u32(value.get());
}

word pff_names_count(name_rules rules) { return is_one_name(rules) ? 1 : reg.right->item_count(); }

held pff_for_each_name(name_rules rules, const std::function<held(slot&)>& answer,
                       const std::function<held()>& prototype) {
    if (is_one_name(rules)) return answer(reg.right);
    if (reg.right->item_count() == 0) {
        // With no names, the answer's form comes from the prototype: a simple scalar gives an
        // empty numeric vector, anything else an empty vector made with that item.
        temp_entry item{prototype()};
        if (item->is_simple_scalar()) return pock_empty_numeric();
        return vector_of_items(0, [&](word) { return item.give(); });
    }
    temp_entry answers;
    pock_new_like(answers, element_type::nested, reg.right);
    return fill_items(answers, [&](word i) {
        ws_work_on();
        temp_entry name{pock_item_at(reg.right, i)};
        return answer(name);
    });
}

bool pff_wildcard_option() {
    static constexpr option_keyword_row<> options[] = {{1, U"Wildcard"}};
    bool wildcards = false;
    op_variant_options_each(options, principal_option::allowed,
                            [&](int, slot& value) { wildcards = op_variant_boolean(value); });
    return wildcards;
}

folder_pattern pff_split_pattern(const std::string& path, bool wildcards, folder_check check) {
    const std::string_view leaf = pff_leaf(path);
    // The folder keeps its final separator: /tmp/a* becomes /tmp/ and a*. It is empty when the
    // path has no folder part, and then nothing is checked.
    const std::string folder = path.substr(0, path.size() - leaf.size());
    if (check == folder_check::must_exist && !folder.empty()) {
        const auto status = os_status(pff_without_separator(folder));
        if (!status) pff_signal(nf_group::name, why::unable_to_read_directory_status, folder);
        if (status->kind != file_kind::folder) pff_refuse(why::invalid_directory, folder);
    }
    return {folder, glob_compile(leaf, wildcards)};
}

void pff_for_each_match(const folder_pattern& pattern, const std::function<void(const std::string&)>& visit) {
    if (pattern.leaf.text.empty()) return;
    expl_scan_directory(pattern.folder, {}, [&](const std::string& path, std::string_view name) {
        ws_work_on();
        if (pff_match_leaf(pattern.leaf, name)) visit(path);
    });
}

bool ancestors::hold(const file_status& folder) const {
    return std::ranges::any_of(folders, [&](const file_status& outer) { return outer.same_file(folder); });
}

name_parts pff_name_parts(std::u32string_view name) {
    // Without a separator find_last_of gives npos, and adding 1 wraps to 0. So C:x.txt starts at
    // 2, after the drive. The parts are views into name, which must outlive them.
    const std::size_t start = std::max<std::size_t>(name.find_last_of(U"/\\") + 1, is_drive(name) ? 2 : 0);
    const std::u32string_view leaf = name.substr(start);
    std::size_t dot = leaf.rfind(U'.');
    // A dot in front starts no extension: .profile is all base. The last dot of .. is at 1, so
    // that needs its own test.
    if (dot == leaf.npos || dot == 0 || leaf == U"..") dot = leaf.size();
    return {name.substr(0, start), leaf.substr(0, dot), leaf.substr(dot)};
}

bool pff_is_folder(const std::string& path) {
    const auto status = os_status(path);
    return status && status->kind == file_kind::folder;
}

std::string pff_without_separator(std::string path) {
    while (path.size() > 1 && path.ends_with('/')) path.pop_back();
    return path;
}

} // namespace zalvor
