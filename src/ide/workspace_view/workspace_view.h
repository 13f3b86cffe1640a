// How tools look at the workspace and change it, at a moment when a window has its turn and functions may be suspended.
// A tool keeps names, never pockets: what has gone by the next look is simply not there any more.
//
//     const std::uint32_t error = expl_in_workspace(name_scope::global, [&] { … ns_lookup_dotted(name) … });
//
// No message may be served in there: names would have other values for whoever ran.
#pragma once

#include "core/doors/callin.h"
#include "memory/heap/memory1.h"
#include "platform/windows/message.h"
#include "spaces/space.h"

#include <optional>

namespace zalvor {

enum class name_scope : bool { local, global }; // the values that suspended functions see, or those below them

class workspace_view {
  public:
    explicit workspace_view(name_scope scope) {
        if (scope == name_scope::global) globals_.emplace();
    }

  private:
    const exec_context aside_;
    const ws_uninterrupted whole_;
    std::optional<global_view> globals_;
};

// 0, or the number of the error that ended the work.
template <class Work> std::uint32_t expl_in_workspace(name_scope scope, Work&& work) {
    return err_guard([&] {
        const workspace_view view(scope);
        work();
    });
}

// Full names begin with # or ⎕SE.
struct split_name {
    std::u16string parent, own; // no parent: the name has no dot
};
split_name expl_split_last_segment(std::u16string_view name);
bool expl_switch_to_path(std::u16string_view path);          // inside a view. False: it leads to no namespace
symtab_entry* expl_existing_name(std::u16string_view name);  // null: it has no value
symtab_entry* expl_name_or_member(std::u16string_view name); // likewise; also members that no code has used yet
bool expl_is_space(std::u16string_view path);
std::u16string expl_current_space(); // its full name

// What the user is told. The `verb` is what cannot be done now, such as U"drop objects".
bool expl_is_busy();                                                   // code runs that the user waits for
bool expl_refuse_when_busy(std::u32string_view verb, window_id owner); // true: nothing may be done
void expl_navigate_error_box(window_id owner, std::u32string_view text);
void expl_operation_error_box(window_id owner, std::uint32_t error);
bool expl_valid_symbol_name(window_id owner, std::u32string_view text); // or he has been told that it is none

} // namespace zalvor
