// ⎕NDELETE, ⎕MKDIR, ⎕NCOPY and ⎕NMOVE. A failure stops the call where it happened; what was done before stays done.
#include "codes/messages/file_messages.h"
#include "codes/messages/general_messages.h"
#include "files/file_results.h"
#include "files/native/pff.h"
#include "memory/heap/long_work.h"
#include "operators/variant.h"
#include "runtime/files/file_io.h"
#include "runtime/files/replacement.h"

namespace zalvor {

namespace {

// The left argument of ⎕NDELETE and ⎕MKDIR.
struct change_flags {
    bool lenient;   // it is no error when there is nothing to do
    bool whole_way; // with all that is inside, or with all folders on the way
};

// No left argument means neither flag. The two bits add up, so 3 sets both, while 4 or a negative
// number has a bit outside the mask and is a DOMAIN ERROR.
change_flags flags_argument() {
    constexpr auto wrong = why::native_invalid_left_argument;
    constexpr std::int64_t lenient = 1, whole_way = 2;
    if (reg.left.empty()) return {};
    pock_require_array(reg.left, wrong);
    if (reg.left->rank() != 0) err_signal(err::rank, wrong);
    const std::int64_t flags = pock_int(reg.left, wrong);
    if (flags & ~(lenient | whole_way)) err_signal(err::domain, wrong);
    return {bool(flags & lenient), bool(flags & whole_way)};
}

bool is_dots(std::string_view leaf) { return leaf == "." || leaf == ".."; }
bool is_root(std::string_view path) { return path == "/"; }

// Answers whether there was something. A link goes as a link, also when its name is given with a final /.
bool pff_delete_path(const std::string& given, change_flags flags) {
    ws_work_on();
    const std::string path = pff_without_separator(given);
    // The name as given must exist, final / included, but what is described and deleted is the
    // path without it, so that a link is seen as a link and not as the folder it leads to.
    const auto status = pff_path_exists(given, links::keep) ? os_describe(path, links::keep) : std::nullopt;
    if (!status) {
        // Lenient forgives only what counts as a FILE NAME ERROR. Other failures still stop the
        // call. os_error() has to be read before another system call can change it.
        if (flags.lenient && nf_errno_error(os_error(), nf_group::name) == err::file_name) return false;
        pff_signal(nf_group::name, why::invalid_file_or_directory, given);
    }
    // Links were described with links::keep, so a link to a folder is handled here and the
    // recursion below doesn't enter what it leads to.
    if (status->kind != file_kind::folder) {
        const auto failure =
            status->kind == file_kind::link ? why::invalid_file_or_directory : why::native_file_not_deleted;
        if (!os_delete_file(path)) pff_signal(nf_group::name, failure, given);
        return true;
    }
    // What cannot be removed isn't emptied either: that would only harm.
    if (flags.whole_way && !is_root(path) && !is_dots(pff_leaf(path)))
        expl_scan_directory(path, {},
                            [&](const std::string& inner, std::string_view) { pff_delete_path(inner, flags); });
    // The folder comes last, after the recursion has dealt with its entries under the same flags.
    // Without whole_way nothing inside has been touched.
    if (!os_remove_folder(path)) pff_signal(nf_group::name, why::unable_to_delete_directory, given);
    return true;
}

void make_folder_if_missing(const std::string& path) {
    if (pff_path_exists(path, links::follow) || os_make_folder(path)) return;
    // The error is saved because pff_is_folder asks the system again and may change it. pff_signal
    // needs the one that belongs to os_make_folder.
    const int error = os_error();
    if (pff_is_folder(path)) return; // somebody else was quicker
    os_set_error(error);
    pff_signal(nf_group::name, why::unable_to_create_directory, path);
}

// Answers true only when this call made the last folder. With whole_way the search for / starts at
// 1, which passes over the root: /a/b/c makes /a and /a/b in the loop and leaves /a/b/c to the
// call after it.
bool make_folder(const std::string& given, change_flags flags) {
    const std::string path = pff_without_separator(given);
    if (flags.whole_way)
        for (std::size_t end = path.find('/', 1); end != path.npos; end = path.find('/', end + 1))
            make_folder_if_missing(path.substr(0, end));
    if (os_make_folder(path)) return true;
    const int error = os_error();
    // The creation is tried first and the reason looked for afterwards. If a folder is there, the
    // failure means that it exists already, which lenient turns into the answer false; anything
    // else is reported with the saved error.
    if (!pff_is_folder(path)) {
        os_set_error(error);
        pff_signal(nf_group::name, why::unable_to_create_directory, given);
    }
    if (!flags.lenient) pff_refuse(why::already_exists, given);
    return false;
}

// Copying and moving.

enum class existing { error, skip, replace, replace_if_newer };

// The order of the fields matters: read_copy_options fills only the first one by position, and
// pff_move_by_copy names its fields in this order.
struct copy_request {
    bool move = false;
    bool wildcards = false;
    existing rule = existing::error;
    // The default is read from move, which must therefore be declared before it.
    // copy_request{true} preserves and copy_request{false} doesn't.
    bool preserve = move; // times and permissions
    // When the target is on another volume, signal an error and don't fall back to copying and
    // deleting.
    bool rename_only = false;
    bool remote = false; // never rename
};

copy_request read_copy_options(bool move) {
    enum class option { wildcard, if_exists, preserve, rename_only, remote }; // the first is the principal one
    using row = option_keyword_row<option>;
    static constexpr row of_copy[] = {
        {option::wildcard, U"Wildcard"}, {option::if_exists, U"IfExists"}, {option::preserve, U"PreserveAttributes"}};
    // PreserveAttributes is missing here, so a move keeps the default of copy_request and does
    // preserve them.
    static constexpr row of_move[] = {{option::wildcard, U"Wildcard"},
                                      {option::if_exists, U"IfExists"},
                                      {option::rename_only, U"RenameOnly"},
                                      {option::remote, U"Remote"}};
    static constexpr option_keyword_row<existing> rules[] = {{existing::error, U"Error"},
                                                             {existing::skip, U"Skip"},
                                                             {existing::replace, U"Replace"},
                                                             {existing::replace_if_newer, U"ReplaceIfNewer"}};
    copy_request request{move};
    const std::span<const row> options = move ? std::span<const row>(of_move) : of_copy;
    op_variant_options_each(options, principal_option::allowed, [&](option which, slot& value) {
        if (which == option::wildcard) request.wildcards = op_variant_boolean(value);
        if (which == option::if_exists) request.rule = op_variant_match_keyword(rules, value);
        if (which == option::preserve) request.preserve = op_variant_boolean(value);
        if (which == option::rename_only) request.rename_only = op_variant_boolean(value);
        if (which == option::remote) request.remote = op_variant_boolean(value);
    });
    // This comparison relies on the order of the enumerators: Error and Skip are allowed for a
    // move, and both kinds of Replace come after them.
    if (move && request.rule > existing::skip) err_signal(err::domain, why::invalid_use_of_variant_bad_option_value);
    return request;
}

// A piece shorter than the buffer marks the end. With pieces of 1 MiB, a file of 2.5 MiB takes
// three reads, and one of exactly 2 MiB also takes three, the last of them with a count of 0. This
// needs nf_read_all to fill the buffer as long as there is data.
void copy_bytes(int from, const std::string& source, int to, const std::string& target) {
    constexpr std::size_t piece = 1 << 20;
    const auto buffer = std::make_unique_for_overwrite<char[]>(piece);
    for (std::int64_t count = piece; count == piece;) {
        ws_work_on();
        count = nf_read_all(from, buffer.get(), piece);
        if (count < 0) pff_signal(nf_group::transfer, why::native_file_read_error, source);
        if (nf_write_all(to, buffer.get(), std::size_t(count)) != count)
            pff_signal(nf_group::transfer, why::unable_to_write_to_file, target);
    }
}

// Where an old file goes, the source or the target, the new one is safely on the disk before. No part of a copy stays.
void pff_copy_file(const copy_request& request, const std::string& source, const file_details& details,
                   const std::string& target, bool target_exists) {
    const open_file from(os_open(source, open_for::reading));
    if (!from) pff_signal(nf_group::name, why::native_file_not_opened, source);
    const auto fill = [&](int to) {
        // Permissions are set before the first byte. The times have to wait until after the last
        // one, because writing changes the modification time.
        if (request.preserve) os_copy_permissions(to, details);
        copy_bytes(from, source, to, target);
        if (request.preserve) os_copy_times(to, details);
    };
    // A move comes this way even when the target is new, because pff_copy_item deletes the source
    // as soon as this returns. The target was absent when it was looked up, so if_exists::fail is
    // passed in that case.
    if (target_exists || request.move) {
        file_replacement made;
        if (!made.begin(target, target_exists ? if_exists::replace : if_exists::fail))
            pff_signal(nf_group::name, why::native_file_not_created, target);
        fill(made.file());
        if (!made.commit()) pff_signal(nf_group::transfer, why::unable_to_write_to_file, target);
        return;
    }
    // Opened before the try, so that the handler deletes the target only if this call has created
    // it.
    open_file made(os_open(target, open_for::new_file));
    if (!made) pff_signal(nf_group::name, why::native_file_not_created, target);
    try {
        fill(made);
        // The file is closed by hand because an error in writing may show only then. release()
        // takes the descriptor from its owner, so that it isn't closed twice.
        if (!os_close(made.release())) pff_signal(nf_group::transfer, why::unable_to_write_to_file, target);
    } catch (...) {
        os_delete_file(target);
        throw;
    }
}

// Whether the path, which need not exist, is the folder or lies in it, whatever links lead there.
bool lies_inside(const std::string& path, const file_status& folder) {
    // A path that doesn't exist yet is judged by the folder it would be in: /a/b/new starts at
    // /a/b/. and a bare new starts at the current folder, as rfind gives npos and adding 1 makes
    // it 0.
    std::string up = pff_is_folder(path) ? path : path.substr(0, pff_without_separator(path).rfind('/') + 1) + ".";
    // Each step adds /.. and leaves it to the system to find the real parent, so links in the path
    // can't mislead the comparison, which is by file and not by name. The root is its own parent,
    // and so two equal steps end the climb. If a step can't be read, the answer is false.
    for (std::optional<file_status> below, here; (here = os_status(up)); below = here, up += "/..") {
        if (here->same_file(folder)) return true;
        if (below && below->same_file(*here)) break; // the root
    }
    return false;
}

// Decides about a target that exists: true to go on, false to leave this item out. Two folders are
// merged under every rule, and a folder against something else is refused under every rule, even
// Skip.
bool goes_ahead(const copy_request& request, const file_details& source, const file_details& old,
                const std::string& target) {
    const bool folder = source.kind == file_kind::folder;
    if (folder != (old.kind == file_kind::folder)) pff_refuse(why::already_exists, target);
    if (folder) return true;
    // Equal times count as not newer, so the old file stays.
    if (request.rule == existing::skip || (request.rule == existing::replace_if_newer && source.written <= old.written))
        return false;
    // Under Replace the target may turn out to be the source itself by another path, and then it
    // is refused like any target that exists.
    if (request.rule == existing::error || source.same_file(old)) pff_refuse(why::already_exists, target);
    return true;
}

// Answers false in just one case, when the target is on another volume and RenameOnly is off. The
// caller then copies and deletes. Other failures are signalled here.
bool pff_move_by_rename(const copy_request& request, const std::string& source, const std::string& target) {
    if (os_rename(source, target, if_exists::fail)) return true;
    if (os_error() != os_err::other_volume || request.rename_only)
        nf_signal(err::file_access, why::unable_to_move, nf_apl_name(source));
    return false;
}

bool pff_copy_item(const copy_request& request, const std::string& source, const std::string& target,
                   const ancestors& outer);

bool copy_folder(const copy_request& request, const std::string& source, const file_details& details,
                 const std::string& target, const ancestors& outer) {
    const bool created = !pff_is_folder(target);
    if (created && !os_make_folder(target)) pff_signal(nf_group::name, why::unable_to_create_directory, target);
    // The target is added beside the source, so a link inside the source that leads to either of
    // them is skipped and the walk can't run into its own copy.
    const ancestors inside(ancestors(outer, details), os_status(target).value_or(details));
    // A merge into a folder that was already there counts only when something inside it was done.
    bool done = created;
    try {
        expl_scan_directory(source, {}, [&](const std::string& path, std::string_view name) {
            // The call is on the right of |=, which doesn't short-circuit, so the entries after
            // the first success are copied too.
            done |= pff_copy_item(request, path, expl_with_separator(target).append(name), inside);
        });
    } catch (...) {
        if (created) os_remove_folder(target); // if nothing has come into it
        throw;
    }
    // The attributes come after the contents, as each new entry changes the folder's time, and
    // copied permissions might forbid adding entries.
    if (created && request.preserve) {
        const open_file folder(os_open(target, open_for::reading));
        os_copy_permissions(folder, details);
        os_copy_times(folder, details);
    }
    return done;
}

// A copy is of what a link leads to; a move takes the link itself. Answers whether anything was done.
bool pff_copy_item(const copy_request& request, const std::string& source, const std::string& target,
                   const ancestors& outer) {
    ws_work_on();
    if (nf_is_too_long(target)) err_signal(err::limit, why::native_name_is_too_long);
    const links last_step = request.move ? links::keep : links::follow;
    const auto details = os_describe(source, last_step);
    // Only a copy gets here, since it follows links. Inside a folder such a link is left out
    // without an error; at the top copy_source has already signalled it.
    if (!details && pff_path_exists(source, links::keep)) return false; // a link that leads nowhere
    if (!details) pff_signal(nf_group::transfer, why::invalid_file_or_directory, source);
    // Must come before the target is looked at or made, or a link back to an outer folder would
    // start the copy again one level deeper.
    if (outer.hold(*details)) return false;
    const auto old = os_describe(target);
    if (old && !goes_ahead(request, *details, *old, target)) return false;
    // After a rename the source is gone from its old place, so the deletion at the end must not be
    // reached.
    if (request.move && !request.remote && pff_move_by_rename(request, source, target)) return true;

    bool done = true;
    switch (details->kind) {
    case file_kind::folder: done = copy_folder(request, source, *details, target, outer); break;
    case file_kind::regular: pff_copy_file(request, source, *details, target, bool(old)); break;
    case file_kind::link:
        // Only a move meets a link here. The new link gets the same text as the old one.
        if (!os_make_link(target, os_read_link(source).value_or("")))
            pff_signal(nf_group::transfer, why::unable_to_create_link, target);
        break;
    default: return false; // a device or a pipe is not copied, and so it stays
    }
    // No flags are given, so a folder isn't emptied first: entries that were skipped or not copied
    // are not deleted along with it.
    if (request.move) pff_delete_path(source, {});
    return done;
}

bool copy_source(const copy_request& request, const std::string& given, const std::string& destination) {
    const std::string source = pff_without_separator(given);
    // The final / is a demand for a folder, and it has to be tested before it's lost with the
    // stripped path.
    if (given.ends_with('/') && !pff_is_folder(source)) pff_refuse(why::invalid_directory, source);
    const auto details = os_describe(source, request.move ? links::keep : links::follow);
    if (!details) pff_signal(nf_group::transfer, why::invalid_file_or_directory, source);
    // Into an existing folder the item keeps its own leaf: /a/x.txt to /b becomes /b/x.txt.
    // Otherwise the destination is itself the new name. The leaf is taken from the stripped
    // source, since a final / would leave none.
    const std::string target =
        pff_is_folder(destination) ? expl_with_separator(destination).append(pff_leaf(source)) : destination;
    // Has to be known before anything is made, because the target folder would otherwise become
    // part of the source being scanned.
    if (details->kind == file_kind::folder && lies_inside(target, *details))
        pff_refuse(why::cannot_copy_directory_into_itself, source);
    return pff_copy_item(request, source, target, {});
}

action pff_copy_or_move(bool move) {
    constexpr name_rules sources{why::invalid_source_file_or_directory_name};
    const copy_request request = read_copy_options(move);
    const std::string destination = pff_path_argument(reg.left, {why::invalid_destination_file_or_directory_name});
    const bool into_folder = pff_is_folder(destination);
    // Only a single name without a pattern may go to a destination that isn't a folder yet. An
    // empty list of names counts 0 and so needs the folder too.
    if ((pff_names_count(sources) != 1 || request.wildcards) && !into_folder)
        pff_refuse(why::not_existing_directory, destination);
    return give_shy(pff_for_each_name(sources, [&](slot& name) {
        const std::string source = pff_path_argument(name, sources);
        // The leaf is appended to a destination folder, so copying .. into /b would lead to /b/..,
        // outside it. A copy to a new name doesn't use the leaf and is allowed.
        if ((move || into_folder) && is_dots(pff_leaf(pff_without_separator(source))))
            err_signal(err::file_name,
                       move ? why::dot_directories_cannot_be_moved : why::dot_directories_cannot_be_copied);
        // Counts the items named or matched for which something was done. A folder is 1, however
        // much it holds, and a skipped item adds 0.
        word count = 0;
        const auto copy = [&](const std::string& path) { count += copy_source(request, path, destination); };
        if (request.wildcards)
            pff_for_each_match(pff_split_pattern(source, true, folder_check::must_exist), copy);
        else
            copy(source);
        return pock_from_u64(count);
    }));
}

} // namespace

// Setting remote avoids the rename. The other fields keep their defaults, so attributes are
// preserved and an existing file as target is refused.
void pff_move_by_copy(const std::string& source, const std::string& target) {
    pff_copy_item({.move = true, .remote = true}, source, target, {});
}

action sysfn_ndelete() {
    const bool wildcards = pff_wildcard_option();
    const change_flags flags = flags_argument();
    // With lenient a pattern's folder isn't checked beforehand, as its absence would be just
    // another case of nothing to do.
    const folder_check check = flags.lenient ? folder_check::none : folder_check::must_exist;
    return give_shy(pff_for_each_name({}, [&](slot& name) {
        const std::string given = pff_path_argument(name);
        word count = 0;
        const auto remove = [&](const std::string& path) { count += pff_delete_path(path, flags); };
        if (wildcards)
            pff_for_each_match(pff_split_pattern(given, true, check), remove);
        else
            remove(given);
        return pock_from_u64(count);
    }));
}

action sysfn_mkdir() {
    constexpr name_rules folders{why::invalid_directory_name};
    const change_flags flags = flags_argument();
    return give_shy(pff_for_each_name(
        folders, [&](slot& name) { return pock_bool(make_folder(pff_path_argument(name, folders), flags)); }));
}

action sysfn_ncopy() { return pff_copy_or_move(false); }
action sysfn_nmove() { return pff_copy_or_move(true); }

action pff_make_link() {
    const std::string link = pff_path_argument(reg.left), target = pff_path_argument(reg.right);
    // The link is the left argument and what it leads to the right one. Whether the target exists
    // isn't asked here.
    if (!os_make_link(link, target)) pff_signal(nf_group::transfer, why::unable_to_create_link, link);
    return give_shy(pock_empty_numeric());
}

} // namespace zalvor
