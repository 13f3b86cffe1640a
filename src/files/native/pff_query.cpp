// ⎕NINFO, ⎕NEXISTS and ⎕NPARTS.
#include "codes/messages/file_messages.h"
#include "codes/messages/general_messages.h"
#include "files/file_results.h"
#include "files/native/pff.h"
#include "memory/heap/long_work.h"
#include "operators/variant.h"
#include "platform/process.h"

namespace zalvor {

namespace {

// The values are the numbers that the left argument of ⎕NINFO asks for, counted from name as 0 to
// writable as 12. A new one must go at the end, or the numbers that programs use would shift.
enum class property : std::int64_t {
    name,
    type,
    size,
    written,
    owner,
    owner_name,
    hidden,
    link_target,
    position,
    accessed,
    created,
    readable,
    writable,
};
// These are results too: property_value hands out the number, so not_found has to stay 0 and the
// order fixed.
enum class file_type { not_found, folder, regular, device, link, other };
// An unscoped enum, so that readable_folders can serve as the upper limit of the option's value,
// 2. It has to remain the last.
enum recursion : int { this_folder, all_folders, readable_folders };
constexpr int cannot_tell = -1;

struct info_options {
    bool wildcards = false;
    links last_step = links::follow;
    recursion recurse = this_folder;

    // When this is true the number of files isn't known beforehand, and each property becomes a
    // list, even for one file.
    bool scans() const { return wildcards || recurse != this_folder; }
};

struct pff_file_info {
    std::string path;
    std::optional<file_details> details; // none: not found
    std::int64_t position = 0;
};

info_options read_info_options() {
    enum class option { wildcard, follow, recurse }; // the first is the principal one
    static constexpr option_keyword_row<option> options[] = {
        {option::wildcard, U"Wildcard"}, {option::follow, U"Follow"}, {option::recurse, U"Recurse"}};
    info_options chosen;
    op_variant_options_each(options, principal_option::allowed, [&](option which, slot& value) {
        if (which == option::wildcard) chosen.wildcards = op_variant_boolean(value);
        // The option is a Boolean, but it decides only about the last step of a path: 0 describes
        // the link itself.
        if (which == option::follow) chosen.last_step = op_variant_boolean(value) ? links::follow : links::keep;
        if (which == option::recurse) chosen.recurse = recursion(op_variant_integer(value, 0, readable_folders));
    });
    return chosen;
}

file_type pff_info_type(const pff_file_info& file) {
    if (!file.details) return file_type::not_found;
    switch (file.details->kind) {
    case file_kind::folder: return file_type::folder;
    case file_kind::regular: return file_type::regular;
    case file_kind::character_device:
    case file_kind::block_device: return file_type::device;
    case file_kind::link: return file_type::link;
    default: return file_type::other;
    }
}

held time_vector(const local_time& t) {
    return vector_of_int32(std::array{t.year, t.month, t.day, t.hour, t.minute, t.second, t.millisecond});
}

held path_text(std::string_view path) { return pock_from_u32str(nf_apl_name(path)); }

// Also called with an empty pff_file_info, to get a prototype, so each property must have a value
// for a file that isn't found: owners are empty texts and hidden is cannot_tell.
held property_value(property which, const pff_file_info& file) {
    const file_type type = pff_info_type(file);
    const bool found = type != file_type::not_found, link = type == file_type::link;
    const file_details details = file.details.value_or(file_details{});
    // A time of 0 stands for unknown and becomes a default local_time instead of being converted
    // to a date.
    const auto time = [](std::int64_t when) { return time_vector(when ? os_local_time(when) : local_time{}); };
    switch (which) {
    case property::name: return path_text(file.path);
    case property::type: return pock_from_int(int(type));
    case property::size: return pock_from_i64_as_float(details.size);
    case property::written: return time(details.written);
    case property::accessed: return time(details.accessed);
    case property::created: return time(details.created);
    case property::owner: return pock_from_utf8(found ? std::to_string(details.owner) : "");
    case property::owner_name: return pock_from_utf8(found ? os_owner_name(details.owner) : "");
    case property::hidden:
        return pock_from_int(found ? expl_is_hidden(pff_leaf(pff_without_separator(file.path))) : cannot_tell);
    case property::link_target: return path_text(link ? os_read_link(file.path).value_or("") : "");
    case property::position: return pock_from_i64_as_float(file.position);
    case property::readable: return pock_from_int(link ? cannot_tell : os_may_read(file.path));
    // Links and folders aren't tested for writing and give ¯1, whereas reading is tested for
    // folders as well.
    case property::writable:
        return pock_from_int(link || type == file_type::folder ? cannot_tell : os_may_write(file.path));
    }
    return pock_empty_numeric(); // no property has the number that was asked for
}

held property_values(property which, const std::vector<pff_file_info>& files) {
    if (!files.empty()) return vector_of_items(files.size(), [&](word i) { return property_value(which, files[i]); });
    // With no files the list still shows its kind of item: numbers give an empty numeric vector,
    // while texts and times give an empty vector made with such an item.
    temp_entry prototype{property_value(which, {})};
    if (prototype->rank() == 0) return pock_empty_numeric();
    return vector_of_items(0, [&](word) { return prototype.give(); });
}

// Adds the matches of one folder to found, then those of the folders below it. The leaf stays the
// same at every depth, so recursion looks for the same name or pattern everywhere.
void collect(const folder_pattern& pattern, const info_options& options, const ancestors& outer,
             std::vector<pff_file_info>& found) {
    const auto folder = os_status(pattern.folder.empty() ? "." : pattern.folder);
    // Recursion below calls this for each entry without asking what it is; files return here. So
    // does a folder the walk is already inside of, which ends loops made by links.
    if (!folder || folder->kind != file_kind::folder || outer.hold(*folder)) return;
    const ancestors inside(outer, *folder);
    const scan_rules rules{.quiet = options.recurse == readable_folders};
    expl_scan_directory(pattern.folder, rules, [&](const std::string& path, std::string_view name) {
        ws_work_on();
        // An entry is listed before its contents, and is entered whether it matches or not. A link
        // that leads nowhere has no details when links are followed, and so is reported as not
        // found.
        if (pff_match_leaf(pattern.leaf, name)) found.push_back({path, os_describe(path, options.last_step)});
        if (options.recurse != this_folder) collect({path, pattern.leaf}, options, inside, found);
    });
}

std::vector<pff_file_info> describe(slot& name, const info_options& options) {
    // A numeric scalar is a tie number. It is described through the open file rather than by its
    // name, and only here is the position filled in.
    if (name.is_pocket() && name->is_numeric() && name->rank() == 0) {
        const nf_tie_record& tie = nf_find_slot(pock_int(name, why::native_tie_number_invalid));
        return {{nf_system_path(tie.name), os_describe(tie.file), tie.position}};
    }
    const std::string path = pff_path_argument(name);
    std::vector<pff_file_info> found;
    if (options.scans()) {
        const folder_pattern pattern = pff_split_pattern(path, options.wildcards, folder_check::must_exist);
        // While scanning, no match is no error: the list just stays empty. Without scanning, a
        // missing name is signalled below.
        if (!pattern.leaf.text.empty()) collect(pattern, options, {}, found);
    } else if (const auto details = os_describe(path, options.last_step)) {
        found.push_back({path, details});
    } else {
        pff_signal(nf_group::name, why::invalid_file_or_directory, path);
    }
    return found;
}

std::u32string normalised(std::u32string_view name) {
    const auto full = os_full_path(nf_system_path(name));
    // The system has succeeded here, so the error for a result that is too long has to be set by
    // hand before nf_signal.
    if (full && nf_is_too_long(*full)) os_set_error(os_err::name_too_long);
    if (!full || nf_is_too_long(*full)) nf_signal(err::domain, why::unable_to_normalise_file_or_directory_name, {});
    return nf_apl_name(*full);
}

// The parts are views into name, and are copied into strings of their own for the result.
held parts_vector(std::u32string_view name) {
    const name_parts parts = pff_name_parts(name);
    return pock_from_texts(
        std::array{std::u32string(parts.folder), std::u32string(parts.base), std::u32string(parts.extension)});
}

} // namespace

action sysfn_ninfo() {
    const info_options options = read_info_options();
    // Without a left argument the property is 0, the name. It is stored in the register because
    // the shape of the result is taken from there.
    if (reg.left.empty()) reg.left.set(pock_bool_zero());
    const std::vector<std::int64_t> wanted = pock_ints(reg.left, why::native_invalid_left_argument);
    const auto report = [&](const std::vector<pff_file_info>& files) {
        temp_entry values;
        // When no properties are asked for, the empty left argument is itself the answer.
        if (wanted.empty()) return pock_share(reg.left.value);
        pock_new_like(values, element_type::nested, reg.left);
        return fill_items(values, [&](word i) {
            const auto which = property(wanted[i]);
            // Without scanning, describe returns exactly one file or signals, so files[0] exists.
            // An empty list therefore comes from a scan or from the prototype call, and both need
            // property_values.
            return options.scans() || files.empty() ? property_values(which, files) : property_value(which, files[0]);
        });
    };
    return give(pff_for_each_name(
        {.may_be_tie = true}, [&](slot& name) { return report(describe(name, options)); }, [&] { return report({}); }));
}

action sysfn_nexists() {
    const bool wildcards = pff_wildcard_option();
    return give(pff_for_each_name({}, [&](slot& name) {
        const std::string path = pff_path_argument(name, {.may_be_empty = true});
        // Links are kept, so a link that leads nowhere still exists.
        if (!wildcards) return pock_bool(pff_path_exists(path, links::keep));
        word count = 0;
        // With a pattern the answer is the number of matches, not a Boolean, and the folder isn't
        // checked first.
        pff_for_each_match(pff_split_pattern(path, true, folder_check::none), [&](const std::string&) { ++count; });
        return pock_from_u64(count);
    }));
}

action sysfn_nparts() {
    const std::int64_t normalise = reg.left ? pock_int(reg.left, why::invalid_left_argument) : 0;
    if (normalise != 0 && normalise != 1) err_signal(err::domain, why::invalid_left_argument);
    const auto split = [&](slot& value) {
        const std::u32string name = pff_name_argument(value, {.may_be_empty = true});
        return parts_vector(normalise ? normalised(name) : name);
    };
    // For an empty list of names the prototype is three empty texts. It is never normalised.
    return give(pff_for_each_name({}, split, [] { return parts_vector({}); }));
}

} // namespace zalvor
