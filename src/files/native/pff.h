// Files and folders by name, without a tie: ⎕NINFO, ⎕NCOPY and their kin, and what they have in common. A `name` is as
// APL code spells it, a `path` as the system does.
#pragma once

#include "codes/messages/file_messages.h"
#include "files/native/glob.h"
#include "memory/regs.h"
#include "platform/folders.h"
#include "platform/paths.h"
#include "runtime/files/dirscan.h"
#include "runtime/files/native_ties.h"

#include <functional>

namespace zalvor {

action sysfn_ninfo(), sysfn_nexists(), sysfn_nparts();
action sysfn_ndelete(), sysfn_mkdir(), sysfn_ncopy(), sysfn_nmove();
action ibeam_temporary_folder(), ibeam_temporary_names();
action pff_make_link(); // ⍺ to ⍵

struct name_rules {
    std::uint32_t message = why::invalid_file_or_directory_name;
    bool may_be_empty = false;
    bool may_be_tie = false;
};
std::u32string pff_name_argument(slot& value, name_rules rules = {});
inline std::string pff_path_argument(slot& value, name_rules rules = {}) {
    return nf_system_path(pff_name_argument(value, rules));
}

// The answer for the one name in the right argument, or an array of the answers for its several names. That of no names
// at all has the prototype given.
word pff_names_count(name_rules rules);
held pff_for_each_name(name_rules rules, const std::function<held(slot& name)>& answer,
                       const std::function<held()>& prototype = pock_bool_zero);

bool pff_wildcard_option(); // of a function that has no other

// A name whose last part is a pattern. One that ends in / matches nothing.
struct folder_pattern {
    std::string folder;
    glob_pattern leaf;
};
enum class folder_check { none, must_exist };
folder_pattern pff_split_pattern(const std::string& path, bool wildcards, folder_check check);
void pff_for_each_match(const folder_pattern& pattern, const std::function<void(const std::string& path)>& visit);

// The folders that a walk is inside of: a link back to one of them is not followed again.
class ancestors {
  public:
    ancestors() = default;
    ancestors(const ancestors& outer, const file_status& folder) : folders(outer.folders) { folders.push_back(folder); }
    bool hold(const file_status& folder) const;

  private:
    std::vector<file_status> folders;
};

struct name_parts {
    std::u32string_view folder, base, extension;
};
name_parts pff_name_parts(std::u32string_view name);

inline bool pff_path_exists(const std::string& path, links last_step) { return bool(os_describe(path, last_step)); }
bool pff_is_folder(const std::string& path); // links are followed
inline std::string_view pff_leaf(std::string_view path) { return os_leaf_of(path); }
std::string pff_without_separator(std::string path);

const std::u32string& pff_temp_directory();
open_file pff_create_unique(std::u32string& name); // the template becomes the name; no file when it fails
void pff_move_by_copy(const std::string& source, const std::string& target);

// After a call to the system that has failed: os_error() decides which APL error it is.
[[noreturn]] inline void pff_signal(nf_group group, std::uint32_t message, const std::string& path,
                                    source_place where = source_place::here()) {
    nf_signal(group, message, nf_apl_name(path), where);
}
// A FILE NAME ERROR where no call has failed: because of why::already_exists, for example.
[[noreturn]] inline void pff_refuse(std::uint32_t message, const std::string& path,
                                    source_place where = source_place::here()) {
    err_signal(err::file_name, message, nf_name_text(nf_apl_name(path)), 0, where);
}

} // namespace zalvor
