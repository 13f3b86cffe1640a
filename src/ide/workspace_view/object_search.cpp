/*
 * Searches namespaces breadth first for objects that meet the criteria, a slice of time at once.
 * The constructor compiles the patterns and queues the starting places in waiting_; srch_step then
 * takes the front place, has enter list its names, and has examine test them one by one and queue
 * nested spaces at the back. Paths and names are all that waiting_ keeps of the workspace, so they
 * are looked up again in each step. A caller should read complaint() before the first step.
 */
#include "ide/workspace_view/object_search.h"

#include "core/errors/qem.h"
#include "core/functions/function.h"
#include "core/quadsym.h"
#include "data/source/script_source.h"
#include "data/source/source_links.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "runtime/clocks.h"
#include "runtime/text/utf.h"
#include "session/display/source_text.h"
#include "session/text/text_search.h"
#include "spaces/symtab.h"
#include "system/names/linemarks.h"

namespace zalvor {

namespace {

bool has_match(const rx_search& search, std::u32string_view text) {
    ws_meet_interrupt();
    return !rx_search_text(search, text, 0, 1).empty();
}

bool any_has_match(const rx_search& search, const std::vector<std::u32string>& lines) {
    return std::ranges::any_of(lines, [&](const std::u32string& line) { return has_match(search, line); });
}

// Searches row by row along the last axis, so no match runs across two rows: a 2 by 3 matrix of
// "abcdef" is searched as "abc" and "def", and "cd" is not found. A scalar counts as one column.
// An axis of length 0 gives a step of 0, but then there is no text and the loop isn't entered.
bool srch_text_matches(const rx_search& search, const pocket* characters) {
    const std::u32string all = pock_to_u32(characters);
    const std::size_t columns = characters->rank() == 0 ? 1 : characters->shape()[characters->rank() - 1];
    for (std::size_t from = 0; from < all.size(); from += columns)
        if (has_match(search, std::u32string_view(all).substr(from, columns))) return true;
    return false;
}

// The text in an array, wherever it is nested. Namespaces in it are objects by themselves.
bool srch_value_matches(const rx_search& search, held value) {
    // A list of its own instead of recursion, so deep nesting doesn't use up the call stack. The
    // order of visits doesn't matter for a yes or no.
    std::vector<held> waiting{value};
    while (!waiting.empty()) {
        const held next = waiting.back();
        waiting.pop_back();
        if (!next.is_pocket() || !next->is_array()) continue;
        if (next->is_character() && srch_text_matches(search, next.get())) return true;
        if (next->is_nested()) waiting.insert(waiting.end(), next->items(), next->items() + next->item_count());
    }
    return false;
}

// Without a range, any value will do.
bool is_within(std::int64_t value, const std::optional<std::pair<std::int64_t, std::int64_t>>& range) {
    return !range || (value >= range->first && value <= range->second);
}

rx_search compile(std::u32string_view pattern, unsigned flags, std::u32string& complaint) {
    rx_search search = rx_compile(pattern, flags);
    // The first complaint stays: if the name and the content are both bad patterns, the user reads
    // about the name.
    if (!search.pattern && complaint.empty()) complaint = utf32_from_utf16(search.error_text);
    return search;
}

symtab_entry* entry_in(const slot& name) { return name.value.as<symtab_entry>(); }

// The full name of the current space takes the place of the path, if it leads here, too.
void take_own_path(std::u16string& path) {
    // A space reached through a reference is thus listed under its real name. The own name is
    // tried out and compared with the space held here, since it might lead elsewhere; the guard
    // then brings back the space that was current.
    const held here = reg.current_space;
    const std::u16string own = expl_current_space();
    const space_guard back;
    if (expl_switch_to_path(own) && reg.current_space == here) path = own;
}

std::u16string path_to(std::u16string_view space, std::u16string_view name) {
    return (std::u16string(space) + u'.').append(name);
}

} // namespace

object_search::object_search(search_criteria wanted, name_scope scope) : wanted_(std::move(wanted)), scope_(scope) {
    // Names and users are matched as regular expressions on whole words, whatever the flags say.
    // The choice of case applies to names and content, but not to users.
    constexpr unsigned in_words = search_flag::regular_expression | search_flag::whole_words;
    if (!wanted_.named.empty())
        name_ = compile(wanted_.named, in_words | (wanted_.flags & search_flag::match_case), complaint_);
    if (!wanted_.containing.empty()) content_ = compile(wanted_.containing, wanted_.flags, complaint_);
    if (!wanted_.modified_by.empty()) user_ = compile(wanted_.modified_by, in_words, complaint_);
    for (auto* const range : {&wanted_.sized_between, &wanted_.saved_between})
        if (*range && (*range)->first > (*range)->second) std::swap((*range)->first, (*range)->second);

    const std::u16string from = utf16_from_utf32(wanted_.look_in);
    if (from.empty() || from == u"#") {
        if (wanted_.with_session) waiting_.push_back({u"⎕SE"});
        waiting_.push_back({u"#"});
        return;
    }
    bool is_there = false;
    expl_in_workspace(scope_, [&] {
        is_there = expl_switch_to_path(from);
        // The full name of the space that was reached is queued, in place of the path as the user
        // typed it.
        if (is_there) waiting_.push_back({expl_current_space()});
    });
    if (!is_there && complaint_.empty()) complaint_ = U"Initial path does not exist";
}

bool object_search::srch_step(double seconds, object_list& found) {
    const double end = rt_elapsed_ms() + seconds * 1000;
    // Tested after an object has been examined, so even a step of 0 seconds gets through one
    // object and the search moves on.
    const auto may_go_on = [&] { return !waiting_.empty() && rt_elapsed_ms() < end; };
    while (!waiting_.empty()) {
        const std::uint32_t error = expl_in_workspace(scope_, [&] {
            // The reference stays good while examine adds places at the back of the deque, but not
            // once the front is removed. That is why removal comes last.
            place& here = waiting_.front();
            if (!expl_switch_to_path(here.path)) return waiting_.pop_front(); // it has gone
            if (!here.entered) enter(here, found);
            while (!here.names.empty()) {
                const std::u16string name = std::move(here.names.back());
                here.names.pop_back();
                examine(here, name, found);
                if (!may_go_on()) break;
            }
            if (here.names.empty()) waiting_.pop_front();
        });
        // A place that failed is dropped with the names it had left; otherwise the next round
        // would run into the same error again.
        if (error != 0 && !waiting_.empty()) waiting_.pop_front();
        if (!may_go_on()) break;
    }
    return !waiting_.empty();
}

// A script belongs to the namespace that it has made.
void object_search::enter(place& next, object_list& found) {
    next.entered = true;
    take_own_path(next.path);
    const auto here = reg.current_space.as<space_record>();
    const weak_handle handle = weak_ref_shared(here);
    if (next.outermost == 0) next.outermost = handle;
    // A space outside the starting one is left with no names and soon dropped. It isn't marked as
    // searched: a reference from ⎕SE to # is not followed, yet # is still searched when its own
    // turn comes.
    if (!ns_is_within(here, ns_deref_space(weak_ref_target(next.outermost)))) return;
    // Ends cycles: a space that contains a reference to itself is entered once.
    if (!searched_.insert(handle).second) return;
    if (const source_reference* const source = src_reference_of(reg.current_space);
        source && content_.pattern && !wanted_.by_names_used) {
        const temp_entry script{fix_source_lines(source)};
        const split_name own = expl_split_last_segment(next.path);
        // The hit is listed in the parent, under the space's own name. A root has no parent to be
        // listed in and is passed over.
        if (!own.parent.empty() && srch_value_matches(content_, script.value))
            found.rows.push_back({own.own, found.add_place(own.parent), object_picture::scripted});
    }
    for (symtab_entry* entry = sym_next_entry(nullptr); entry; entry = sym_next_entry(entry))
        if (entry->classified() != name_class::undefined) next.names.emplace_back(entry->text());
    // Names are taken from the back, which is cheap in a vector; A, B, C are stored as C, B, A so
    // that A comes first.
    std::ranges::reverse(next.names);
}

void object_search::examine(const place& in, const std::u16string& name, object_list& found) {
    symtab_entry* const entry = expl_existing_name(name);
    // The name was noted in an earlier step perhaps, and its object may have been erased or
    // changed its class since.
    if (!entry || !(mask_of(entry->classified()) & all_objects)) return;
    // Holds the entry while the patterns run. Later lines read it through keep and not through the
    // plain pointer.
    const temp_entry keep{pock_share(held(entry))};
    const int picture = expl_object_image(entry);
    bool is_hit = false;
    const std::uint32_t error = err_guard([&] {
        const interruptible_search search; // an interrupt ends the search of this object alone
        is_hit = matches(keep);
    });
    // An object that could not be examined is listed too, with the error as its message, so the
    // user learns that it was not ruled out.
    if (error != 0 || is_hit)
        found.rows.push_back({.name = name,
                              .place = found.add_place(in.path),
                              .picture = picture,
                              .message = error != 0 ? utf32_from_utf16(sysfn_error_message(error)) : std::u32string()});
    // Does not depend on a hit: a space whose own name doesn't match may contain objects that do.
    // The starting space is handed down as the limit for references.
    if (wanted_.in_nested_spaces && entry_in(keep)->classified() == name_class::space)
        waiting_.push_back({.path = path_to(in.path, name), .outermost = in.outermost});
}

// The criteria must all hold. Class and name are tested first and content last, since reading
// through values and functions takes longest.
bool object_search::matches(const slot& entry) const {
    const symtab_entry* const name = entry_in(entry);
    const bool is_function = mask_of(name->classified()) & (functions | operators);
    if (!(mask_of(name->classified()) & wanted_.classes)) return false;
    if (!wanted_.named.empty() && !has_match(name_, utf32_from_utf16(name->text()))) return false;
    // Time and user are looked up for functions and operators; once either is asked for, variables
    // and spaces can't match.
    if (wanted_.saved_between && !(is_function && is_within(expl_saved_time(name), wanted_.saved_between)))
        return false;
    if (user_.pattern && !(is_function && has_match(user_, expl_saved_by(name)))) return false;
    if (wanted_.sized_between && !is_within(expl_value_size(entry_in(entry)), wanted_.sized_between)) return false;
    return !content_.pattern || content_matches(entry);
}

bool object_search::content_matches(const slot& entry) const {
    switch (entry_in(entry)->classified()) {
    case name_class::variable: return !wanted_.by_names_used && srch_value_matches(content_, entry_in(entry)->value);
    case name_class::function:
    case name_class::op: return srch_function_matches(entry);
    default: return false; // see enter
    }
}

bool object_search::srch_function_matches(const slot& entry) const {
    const held function = sysfn_function_of_name(entry_in(entry)->value); // what follows allocates nothing
    // Either the lines or the names used are searched, never both. A function without lines to
    // show has no text and doesn't match.
    if (!wanted_.by_names_used)
        return disp_has_lines(function) && any_has_match(content_, disp_function_lines(function));
    return std::ranges::any_of(sysfn_names_used(function), [this](const std::u16string& name) {
        return has_match(content_, utf32_from_utf16(name));
    });
}

} // namespace zalvor
