// Why a workspace cannot be saved, loaded, copied or cleared. A refusal is a DOMAIN ERROR with one of these messages:
// system functions let it pass, commands show its text in their own words.
#pragma once

#include "codes/err.h"
#include "codes/messages/workspace_messages.h"

namespace zalvor {

[[noreturn]] inline void ws_refuse(why::number reason, std::u16string detail = {},
                                   source_place where = source_place::here()) {
    err_signal(reason == why::insufficient_resources ? err::limit : err::domain, reason, std::move(detail), 0, where);
}
inline void ws_require(bool sound, source_place where = source_place::here()) {
    if (!sound) ws_refuse(why::file_is_no_workspace, {}, where);
}
[[noreturn]] void ws_refuse_for_system(why::number reason,
                                       source_place where = source_place::here()); // os_error() told
bool ws_is_refusal(const apl_error& error);
std::u16string wsfile_message_text(const apl_error& refusal); // with the way to a forbidden reference, if there is one

} // namespace zalvor
