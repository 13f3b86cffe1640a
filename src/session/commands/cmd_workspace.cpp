// Commands about whole workspaces. This system keeps no workspace files yet: there is none to find, and none can be
// written.
#include "codes/err.h"
#include "core/threads/sync.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "session/commands/command.h"
#include "session/io.h"
#include "spaces/sysvars/quadvar.h"
#include "spaces/wsinit.h"

namespace zalvor {

namespace {

constexpr std::u32string_view clear_name = U"CLEAR WS";

std::u32string workspace_name() {
    temp_entry name{sysfn_sysvar_value(sysvar::wsid)};
    return pock_to_u32(name.get());
}

after_command not_found(std::u32string_view text) {
    std::u32string name;
    if (cmd_get_argument_name(text, name)) io_write(U"ws not found\n");
    return after_command::next_line;
}

} // namespace

after_command cmd_clear(std::u32string_view) {
    if (sync_cant_messages(")CLEAR")) return after_command::next_line;
    ws_clear_workspace();
    io_write(U"clear ws\n");
    return after_command::session_loop;
}

after_command cmd_wsid(std::u32string_view text) {
    std::u32string name;
    if (!cmd_get_argument_name(text, name)) return after_command::next_line;
    if (name.empty()) {
        io_write(U"is " + workspace_name() + U"\n");
        return after_command::next_line;
    }
    const std::u32string old = workspace_name();
    reg.right.set(pock_from_u32str(name));
    const std::uint32_t failure = err_guard([] { sysfn_sysvar_assign(sysvar::wsid); });
    reg.right.release();
    io_write(failure ? std::u32string(U"name too long\n") : U"was " + old + U"\n");
    return after_command::next_line;
}

after_command cmd_save(std::u32string_view arguments) {
    std::u32string text(arguments), name;
    cmd_option force{"force", cmd_option::flag}, with_session{"andse", cmd_option::flag},
        only_session{"onlyse", cmd_option::flag};
    if (!cmd_parse_options(text, {&force, &with_session, &only_session})) return after_command::next_line;
    if (with_session.seen && only_session.seen) {
        io_write(U"invalid options\n");
        return after_command::next_line;
    }
    if (!cmd_get_argument_name(text, name)) return after_command::next_line;
    if (name.empty()) name = workspace_name();
    io_write((name == clear_name ? U"Not saved, this ws is " : U"Can't create ") + name + U"\n");
    return after_command::next_line;
}

after_command cmd_continue(std::u32string_view) { return cmd_save(U"CONTINUE"); }
after_command cmd_load(std::u32string_view text) { return not_found(text); }
after_command cmd_copy(std::u32string_view text) {
    return not_found(text.substr(0, text.find(U' ', text.find_first_not_of(U' '))));
}
after_command cmd_drop(std::u32string_view text) { return not_found(text); }
after_command cmd_lib(std::u32string_view) { return after_command::next_line; }

} // namespace zalvor
