/*
 * Collects the candidates that extend a typed word. A candidate_search serves one call: it splits
 * off the prefix, enters the space named before the last dot, and then lets each source add to one
 * list, as far as the context flags and the settings allow. Most sources pass through offer, which
 * compares with the prefix, and all end in take, which drops duplicates. The space that was
 * entered is not left again here, so callers have to restore it.
 */
#include "session/completion/candidate_search.h"

#include "codes/sysname.h"
#include "core/doors/callin.h"
#include "memory/values/pockutil.h"
#include "platform/files.h"
#include "runtime/files/dirscan.h"
#include "runtime/files/file_names.h"
#include "runtime/settings/evext.h"
#include "runtime/settings/remembered.h"
#include "runtime/settings/session_options.h"
#include "runtime/text/utf.h"
#include "session/commands/command.h"
#include "session/text/input_history.h"
#include "spaces/doors/net_doors.h"
#include "spaces/levels.h"
#include "spaces/space.h"
#include "syntax/keywords.h"
#include "syntax/source/source_scan.h"

#include <algorithm>
#include <ranges>

namespace zalvor {

namespace {

using namespace completing;

enum class letters { exact, any_case };

bool is_lower_case(char32_t c) { return c >= U'a' && c <= U'z'; }

// Only the letters A to Z change, so the ⎕ or ) in front of a name stays as it is.
template <class TEXT> TEXT in_case(TEXT text, bool lower) {
    for (auto& c : text)
        if (lower && c >= 'A' && c <= 'Z')
            c += 'a' - 'A';
        else if (!lower && is_lower_case(c))
            c -= 'a' - 'A';
    return text;
}

// Runs the expression, with whatever effects it has. Anything but a space as its result counts as
// a failure, and the current space is then not switched here.
bool enter_value(std::u32string_view expression) {
    const temp_entry text{pock_from_u32str(expression)};
    temp_entry value;
    if (exec_execute_text(text, value) != 0 || !ns_is_space(value.value)) return false;
    ns_switch_to_space(value.value);
    return true;
}

class candidate_search {
    std::uint32_t context_;
    std::u32string prefix_;
    std::span<const std::u32string> own_names_;
    // Set once the prefix stands behind a dot that has something before it.
    bool qualified_ = false;
    completion_result found_;

  public:
    candidate_search(std::uint32_t context, std::span<const std::u32string> own_names)
        : context_(context), own_names_(own_names) {}

    completion_result run(std::u32string_view word) {
        const bool leads_somewhere = choose_prefix(word);
        // If the path leads nowhere, the names from the text can still be matched, but no other
        // source is asked: the current space would be the wrong one.
        if (!leads_somewhere && own_names_.empty()) return {};
        const bool is_long_enough = prefix_.size() >= std::size_t(cfg_options.complete_prefix);
        // A prefix below the configured length offers nothing, except behind a dot when completion
        // was asked for by key. The result still tells how much was typed.
        if (!is_long_enough && !(qualified_ && context_ & by_key)) return std::move(found_);
        if (context_ & names)
            for (const std::u32string& name : own_names_) offer(utf16_from_utf32(name));
        // Marks where the text's own names end, so it has to be set before any other source adds a
        // candidate. sess_ac_query sorts the two parts separately.
        found_.own = found_.candidates.size();
        if (!leads_somewhere) return std::move(found_);
        offer_system_names();
        offer_keywords();
        // Has to run before the recent workspaces are asked for, as it may switch on their flag in
        // context_.
        offer_commands();
        if (context_ & names) offer_names();
        if (context_ & recent_workspaces) offer_recent_workspaces();
        if (context_ & user_commands) offer_user_commands();
        if (context_ & (files | folders) && cfg_options.complete_files) offer_files();
        if (cfg_options.complete_input)
            for (const std::u32string& line : sess_history().lines() | std::views::reverse) offer(trimmed(line));
        return std::move(found_);
    }

  private:
    static std::u16string trimmed(std::u32string_view line) {
        const std::size_t start = line.find_first_not_of(U' ');
        if (start == line.npos) return {};
        return utf16_from_utf32(line.substr(start, line.find_last_not_of(U' ') + 1 - start));
    }

    // The word is never offered as it stands.
    bool extends(std::u16string_view candidate, std::u32string_view typed, letters compare = letters::exact) const {
        const std::u16string wanted = utf16_from_utf32(typed);
        // Strictly longer, so a word that is already complete does not offer itself, not even in
        // another case.
        return candidate.size() > wanted.size() &&
               std::equal(wanted.begin(), wanted.end(), candidate.begin(), [compare](char16_t t, char16_t c) {
                   return t == c || (compare == letters::any_case && scan_upper_case(t) == scan_upper_case(c));
               });
    }
    void take(completion_candidate candidate) {
        if (std::ranges::find(found_.candidates, candidate) == found_.candidates.end())
            found_.candidates.push_back(std::move(candidate));
    }
    void offer(std::u16string candidate, letters compare = letters::exact) {
        if (extends(candidate, prefix_, compare)) take({std::move(candidate)});
    }

    bool choose_prefix(std::u32string_view word);
    void offer_system_names();
    void offer_keywords();
    void offer_commands();
    void offer_names();
    void offer_recent_workspaces();
    void offer_user_commands();
    void offer_files();
};

// What stands behind the last dot, in the space that the rest leads to.
bool candidate_search::choose_prefix(std::u32string_view word) {
    const std::size_t dot = word.rfind(U'.');
    const bool is_path = word.starts_with(U')') || word.starts_with(U']') || context_ & (files | folders);
    // For "#.a.fo" the prefix is "fo" and "#.a" is the path to enter. Commands and file names may
    // contain dots of their own and stay whole.
    prefix_ = is_path || dot == word.npos ? word : word.substr(dot + 1);
    found_.replaced = prefix_.size();
    // A dot at the very start has nothing before it to enter, so ".fo" searches for "fo" in the
    // current space.
    if (is_path || dot == word.npos || dot == 0) return true;
    qualified_ = true;
    // Only with the evaluation flag is the part before the dot executed; otherwise its segments
    // are entered one by one, and the first that fails ends the search there.
    if (context_ & evaluation) return enter_value(word.substr(0, dot));
    for (const std::u16string& segment : ns_split_path(utf16_from_utf32(word.substr(0, dot))))
        if (!sess_enter_segment(segment)) return false;
    return true;
}

void candidate_search::offer_system_names() {
    if (!prefix_.starts_with(U'⎕')) return;
    constexpr unsigned is_offered = 0x200; // a bit of the codes in system_names.inc
    // The first letter behind the ⎕ decides the case of the offers: "⎕i" gets small letters, "⎕I"
    // and a bare ⎕ get capitals.
    const bool lower = prefix_.size() > 1 && is_lower_case(prefix_[1]);
    for (const sysname_row& row : sysfn_all_names())
        if (row.code & is_offered) offer(in_case(u'⎕' + std::u16string(row.name), lower), letters::any_case);
}

void candidate_search::offer_keywords() {
    if (!prefix_.starts_with(U':') || !(context_ & keywords)) return;
    for (unsigned code = 0; code < control::count; ++code)
        if (const keyword_row* const row = tok_keyword_row(code); row && !row->text.empty())
            offer(std::u16string(row->display), letters::any_case);
}

void candidate_search::offer_commands() {
    if (!prefix_.starts_with(U')') || !(context_ & system_commands)) return;
    const bool lower = prefix_.size() > 1 && is_lower_case(prefix_[1]);
    const temp_entry commands{cmd_name_list()};
    for (word i = 0; i < commands->item_count(); ++i) {
        const std::u16string command = pock_to_u16(commands->items()[i].get());
        if (!extends(command, prefix_, letters::any_case)) continue;
        // A beginning such as ")l" fits )LOAD, so the workspaces are offered along with the
        // command. The complete ")LOAD" does not come this far, since extends wants something
        // longer than the prefix.
        if (command == u")LOAD" || command == u")XLOAD") context_ |= recent_workspaces;
        offer(in_case(command, lower), letters::any_case);
    }
}

void candidate_search::offer_names() {
    // Behind a dot an object shows only its public members, not the other names in its table.
    // Without a dot the search stands inside the object and offers both.
    const bool is_outside_object = qualified_ && ns_has_flag(reg.current_space, space_flag::object_oriented);
    if (!is_outside_object)
        sym_each_defined(reg.current_table, [this](const symtab_entry* entry) {
            if (!entry->text().starts_with(u' ')) offer(std::u16string(entry->text())); // else it is the system's own
        });
    if (ns_has_flag(reg.current_space, space_flag::object_oriented)) {
        held_list members;
        oo_list_public_members(members);
        for (word i = 0; i < members.size(); ++i) offer(std::u16string(members[i].as<symtab_entry>()->text()));
    }
    // The sources get the prefix, but their answers are still compared with it in offer.
    for (const name_source source : completion_name_sources)
        for (std::u16string& name : source(utf16_from_utf32(prefix_))) offer(std::move(name));
}

void candidate_search::offer_recent_workspaces() {
    // An X behind the parenthesis selects )XLOAD; any other letter, or none, selects )LOAD.
    const bool hides = scan_upper_case(prefix_.size() > 1 ? prefix_[1] : U'L') == U'X';
    const bool lower = prefix_.size() > 1 && is_lower_case(prefix_[1]);
    const std::u16string command = in_case(std::u16string(hides ? u")XLOAD " : u")LOAD "), lower);
    for (int i = 0; i < cfg_file_stack_size(); ++i) {
        const std::string path = cfg_read_files_value("last_ws" + std::to_string(i));
        // The stored paths are numbered from 0 without gaps, so the first empty one ends the list.
        if (path.empty()) return;
        // Goes to take directly, without a comparison with the prefix. The path is also stored by
        // itself, because sess_ac_insert has to put quotes around it.
        take({command + utf16_from_utf8(path), path});
    }
}

void candidate_search::offer_user_commands() {
    for (const std::u16string& command : sess_ac_user_commands()) {
        const std::u16string typed = u']' + command;
        if (!extends(typed, prefix_, letters::any_case)) continue;
        // For the command tool.run, "]to" offers "]tool" and "]tool." offers "]tool.run". With
        // "]tool" the dot stands right at the end of the prefix and nothing is offered. Several
        // commands of one group give the same text, which take keeps once.
        const std::size_t dot = typed.find(u'.', prefix_.size()); // one group after the other
        if (dot != prefix_.size()) take({typed.substr(0, dot)});
    }
}

void candidate_search::offer_files() {
    const std::string typed = nf_system_path(prefix_);
    const std::size_t slash = typed.rfind('/');
    const std::string folder = slash == typed.npos ? "" : typed.substr(0, slash + 1),
                      start = typed.substr(folder.size());
    // Only the part behind the last slash is replaced, as the candidates are bare names without
    // their folder. It is counted in characters, not in bytes: an é takes two bytes in UTF-8 but
    // counts as one.
    found_.replaced = utf32_from_utf8(start).size();
    const auto is_wanted = [this](std::u32string_view name) {
        if (context_ & any_file) return true;
        const std::size_t dot = name.rfind(U'.');
        const extension_list& extensions = sysfn_ws_extensions();
        // A name without a dot is wanted only if the first of the configured extensions is empty.
        // The others are compared including their dot.
        if (dot == name.npos) return extensions[0].empty();
        return std::ranges::find(extensions, name.substr(dot)) != extensions.end();
    };
    const auto visit = [&](const std::string& path, std::string_view entry) {
        if (!entry.starts_with(start) || entry == start) return;
        const std::u32string name = utf32_from_utf8(entry);
        const auto status = os_status(path);
        if (status && status->kind == file_kind::folder) {
            // The slash lets the next completion go on inside the folder.
            if (context_ & folders) take({utf16_from_utf32(name) + u'/'});
        } else if (context_ & files && is_wanted(name)) {
            take({utf16_from_utf32(name)});
        }
    };
    // Hidden entries are looked at only if the typed name itself begins with a dot.
    expl_scan_directory(folder, {.include_hidden = start.starts_with('.'), .quiet = true}, visit);
}

} // namespace

// Tries the cheapest way first. ⎕DMX and ⎕EXCEPTION, in either case, are entered by executing
// them. Any other valid name is resolved through net_resolve_name_via_using, and only if that
// succeeds is entering it tried a second time.
bool sess_enter_segment(const std::u16string& segment) {
    if (ns_enter_segment(segment)) return true;
    if (const std::u16string name = in_case(segment, false); name == u"⎕DMX" || name == u"⎕EXCEPTION")
        return enter_value(utf32_from_utf16(name));
    if (!ns_is_name(segment)) return false;
    // The lookup creates the symbol if there is none yet, so even a name that resolves to nothing
    // gets an entry.
    temp_entry name{pock_share(held(sym_lookup(segment, insert::yes)))};
    return net_resolve_name_via_using(name) && ns_enter_segment(segment);
}

completion_result sess_ac_find_candidates(std::u32string_view word, std::uint32_t context,
                                          std::span<const std::u32string> own_names) {
    return candidate_search(context, own_names).run(word);
}

// Hands out the list itself, not a copy: sess_ac_ibeam_set_user_commands swaps a new one into it,
// and the next search sees that.
std::vector<std::u16string>& sess_ac_user_commands() {
    static std::vector<std::u16string> commands;
    return commands;
}

} // namespace zalvor
