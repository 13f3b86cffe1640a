/*
 * Keeps the table of tied component files, and opens or creates the files that go into it. cf_open
 * and cf_create hand the caller a record that is not in the table yet; cf_tie_enter puts it there,
 * under a number that cf_tie_slot_claim has passed. The record owns the open file, so an error
 * thrown halfway closes it and gives up its locks. A created file stays unfinished until
 * cf_finish_creation writes its variant and sees that it has its name.
 */
#include "files/component/cf_ties.h"

#include "codes/messages/component_messages.h"
#include "data/serial/swap.h"
#include "files/component/cf_access.h"
#include "files/component/engine/cf_journal.h"
#include "files/component/engine/cf_lock.h"
#include "files/component/engine/cf_space.h"
#include "files/component/engine/cf_xa.h"
#include "platform/folders.h"
#include "runtime/files/native_ties.h"

#include <algorithm>

namespace zalvor {

namespace {

// The records lie outside the vector, so references to them stay good when it grows.
std::vector<cf_tie> table; // an empty place is free

std::uint32_t cf_errno_error() {
    switch (os_error()) {
    case os_err::missing:
    case os_err::not_a_folder:
    case os_err::is_a_folder:
    case os_err::name_too_long:
    case os_err::link_loop: return err::file_name;
    case os_err::denied:
    case os_err::not_permitted:
    case os_err::read_only_volume: return err::file_access;
    case os_err::system_files_used_up:
    case os_err::process_files_used_up: return err::file_tie_quota_used_up;
    default: return err::file_system;
    }
}

std::int32_t cf_tie_number_free() {
    std::int32_t number = 1;
    while (cf_tie_find(number)) ++number;
    return number;
}

cf_tie new_record(const std::u32string& name) {
    auto f = std::make_unique<cf_tie_record>();
    f->name = name;
    f->path = cf_path_of(name);
    return f;
}

// To open a pipe would be to wait for its writer.
cf_tie first_existing(const std::vector<std::u32string>& names) {
    for (const std::u32string& name : names) {
        cf_tie f = new_record(name);
        const auto status = os_status(f->path);
        if (status && status->kind == file_kind::regular) return f;
        // Gives the final error a cause, as the status call itself succeeded.
        if (status) os_set_error(status->kind == file_kind::folder ? os_err::is_a_folder : os_err::invalid);
    }
    // `names` must not be empty. The failure of the last name decides between access and name,
    // while the message shows the first.
    nf_signal(os_error() == os_err::denied ? err::file_access : err::file_name, why::component_file_not_opened,
              names.front());
}

void cf_open_existing(cf_tie_record& f) {
    // A concurrent tie doesn't try for writing; any other falls back to reading, which is then
    // refused to an exclusive tie.
    if (!f.concurrent) f.file.reset(os_open(f.path, open_for::both));
    f.writable = bool(f.file);
    if (!f.writable) f.file.reset(os_open(f.path, open_for::reading));
    if (!f.file) cf_system_error(f, cf_errno_error(), why::component_file_not_opened);
    if (!f.writable && !f.shared && !f.concurrent)
        cf_error(f, err::file_access, why::write_access_required_for_exclusive_tie);
    if (!f.writable || f.frozen) f.refusal = cf_read_only::opened_so;
}

// Only the span is needed to find the lock bytes; the rest of the header may be changing until we have them.
void take_tie_lock(cf_tie_record& f) {
    std::uint8_t start[offsetof(cf_header, variant) + 1] = {};
    if (os_read_at(f.file, start, sizeof start, 0) < 0)
        cf_system_error(f, err::file_name, why::unable_to_read_file_header);
    const std::uint8_t variant = start[offsetof(cf_header, variant)];
    f.layout.large = variant == cf_variant_nascent || cf_variant_decode(variant).value_or(cf_properties{}).large;
    if (f.concurrent) return;
    if (!cf_lock_byte(f, cf_lock_role::tie, f.shared ? range_lock::shared : range_lock::exclusive))
        cf_error(f, err::file_tied, why::component_file_already_tied);
    if (f.shared) cf_lock_byte(f, cf_lock_role::share_marker, range_lock::shared);
    // Asked once the lock is held: before that, another process could still erase the file between
    // the question and the lock.
    if (!nf_still_named(f.file, f.path))
        cf_system_error(f, err::file_name, why::component_file_not_opened); // erased meanwhile
}

// Without a name nothing of it stays after a kill. Not every file system has such files: there it is marked as nascent.
int open_new(const std::string& path) {
    if (os_describe(path, links::keep)) {
        os_set_error(os_err::exists);
        return -1;
    }
    // The folder is what comes before the last slash: /a/b gives /a/. and b alone gives a dot,
    // since npos + 1 is 0.
    const int unnamed = os_open_unnamed(path.substr(0, path.rfind('/') + 1) + '.', usual_permissions);
    return unnamed >= 0 ? unnamed : os_open(path, open_for::new_file);
}

[[noreturn]] void not_created(const cf_tie_record& f) {
    if (os_error() == os_err::exists) cf_error(f, err::file_name, why::component_file_exists);
    cf_system_error(f, cf_errno_error(), why::component_file_not_created);
}

} // namespace

std::string cf_path_of(std::u32string_view name) {
    std::string path = nf_system_path(name);
    if (path.ends_with('.') && !os_describe(path, links::keep)) path.pop_back(); // the dot only says: no extension
    return path;
}

// The visitor may untie what it is given, which leaves an empty place, but must not enter a tie:
// the table could grow and move under the loop.
void cf_for_each_tie(const std::function<void(cf_tie_record&)>& visit) {
    for (const cf_tie& tie : table)
        if (tie) visit(*tie);
}

cf_tie_record* cf_tie_find(std::int64_t number) {
    const auto found = std::ranges::find_if(table, [&](const cf_tie& tie) { return tie && tie->number == number; });
    // Ties of external variables share the number -1, so numbers below 1 find nothing.
    return number < 1 || found == table.end() ? nullptr : found->get();
}

cf_tie_record& cf_tie_lookup(std::int64_t number) {
    cf_tie_record* const f = cf_tie_find(number);
    if (!f) err_signal(err::file_tie, why::component_tie_number_not_in_use);
    return *f;
}

// Nothing is reserved here; the place is taken by cf_tie_enter. Numbers below 1 are never found in
// use, so -1 can be claimed again and again.
std::int32_t cf_tie_slot_claim(std::int32_t number) {
    if (table.size() == cf_tie_slots && std::ranges::count(table, cf_tie()) == 0)
        err_signal(err::file_tie_quota_used_up, why::component_files_all_tied);
    if (cf_tie_find(number)) err_signal(err::file_tie, why::component_tie_number_in_use);
    return number != 0 ? number : cf_tie_number_free();
}

void cf_require_name_room(std::size_t characters) {
    constexpr std::size_t for_all_names = 24256;
    // Each name in the table counts one more than its length: names of 10 and 20 characters and a
    // new one of 30 make 11 + 21 + 30 = 62.
    for (const cf_tie& tie : table) characters += tie ? tie->name.size() + 1 : 0;
    if (characters >= for_all_names) err_signal(err::file_name_quota_used_up, why::file_name_buffer_overflow);
}

cf_tie_record& cf_tie_enter(cf_tie tie, std::int32_t number) {
    tie->number = number;
    const auto free = std::ranges::find(table, cf_tie());
    return *(free == table.end() ? table.emplace_back(std::move(tie)) : *free = std::move(tie));
}

cf_tie cf_untie(cf_tie_record& f) { return std::move(*std::ranges::find(table, &f, &cf_tie::get)); }

cf_tie cf_open(const std::vector<std::u32string>& names, cf_tie_options options, cf_contents contents) {
    cf_tie tie = first_existing(names);
    cf_tie_record& f = *tie;
    // Before the file is opened, because the way of opening and the tie lock depend on them.
    static_cast<cf_tie_options&>(f) = options;
    cf_require_name_room(f.name.size());
    cf_open_existing(f);
    take_tie_lock(f);

    const cf_lock lock(f, cf_lock_mode::look);
    if (contents != cf_contents::either && cf_is_external(f) != (contents == cf_contents::external_variable))
        cf_error(f, err::file_name, why::not_component_file_bad_magic_number);
    if (f.layout.transactions && f.header.transaction_type > 1)
        cf_error(f, err::file_access, why::unsupported_transaction_type);
    // Either reason replaces opened_so. External variables of small span are refused here only
    // when swapped.
    if (!f.layout.large && f.layout.swapped)
        f.refusal = cf_read_only::by_architecture;
    else if (!f.layout.large && !cf_is_external(f))
        f.refusal = cf_read_only::small_span;
    return tie;
}

cf_tie cf_create(const std::u32string& name, const cf_new_file& wanted) {
    cf_tie tie = new_record(name);
    cf_tie_record& f = *tie;
    cf_require_name_room(name.size());
    f.file.reset(open_new(f.path));
    if (!f.file) not_created(f);
    f.writable = f.being_created = f.header_known = true;

    const bool needs_extension = wanted.properties.journal != 0 || wanted.properties.checksums;
    f.layout = {wanted.properties, false, wanted.extended || needs_extension};
    if (!cf_lock_byte(f, cf_lock_role::tie, range_lock::exclusive))
        cf_error(f, err::file_system, why::component_file_not_locked);
    cf_header& h = f.header;
    h.variant = wanted.external_variable ? cf_variant_external : cf_variant_encode(wanted.properties);
    h.extension = wanted.extended && !needs_extension ? cf_header::extended_by_choice : 0;
    h.length = f.layout.header();
    h.size_limit = wanted.size_limit;
    h.record_owner(cf_user_number());
    if (!wanted.unicode) h.architecture &= ~architecture::unicode;
    if (f.layout.extended) {
        h.created = h.updated = cf_time_now();
        h.transaction_type = wanted.properties.transactions;
        h.flags = wanted.compressed ? cf_header::compressed : 0;
    }
    cf_free_space_init(f, h.length);
    // The variant has been encoded already, so clearing the journal touches this first commit and
    // not the properties of the file.
    const unsigned journal = std::exchange(f.layout.journal, 0); // until now nobody can see the file
    cf_commit(f);
    f.layout.journal = journal;
    return tie;
}

// The order matters. Where updates are synced, the contents reach the disk before the variant that
// makes them count, and the variant before the name, so that a crash in between leaves nothing
// that could be taken for a finished file.
void cf_finish_creation(cf_tie_record& f) {
    const bool synced = f.layout.syncs_updates();
    if (synced) cf_file_sync(f);
    cf_file_write(f, offsetof(cf_header, variant), &f.header.variant, sizeof f.header.variant);
    if (synced) cf_file_sync(f);
    // A file opened without a name gets it now; by this time somebody else may have taken it.
    if (!nf_still_named(f.file, f.path) && !os_name_file(f.file, f.path)) not_created(f);
    // The name is an entry of the folder, which syncing the file does not save.
    if (synced && !os_flush_folder_of(f.path)) cf_system_error(f, err::file_system, why::component_file_not_created);
    f.being_created = false;
    f.header_known = false;
}

} // namespace zalvor
