#include "ide/remote/link_start.h"

#include "codes/err.h"
#include "codes/ide_notices.h"
#include "core/errors/error_shown.h"
#include "core/errors/status_output.h"
#include "core/threads/focus.h"
#include "ide/remote/link_commands.h"
#include "ide/remote/link_documents.h"
#include "ide/remote/link_questions.h"
#include "ide/remote/link_session.h"
#include "ide/remote/link_status.h"
#include "ide/remote/link_transport.h"
#include "memory/heap/weak_references.h"
#include "memory/values/pockutil.h"
#include "runtime/settings/remote_start.h"
#include "runtime/settings/session_options.h"
#include "runtime/text/utf.h"
#include "session/io.h"
#include "session/log/line_reader.h"
#include "spaces/sysvars/quadvar.h"

#include <cstdio>
#include <optional>

namespace zalvor {

namespace {

constexpr int no_such_problem = 0, cannot_listen = 64, no_log = 256; // 3502⌶ answers them

std::u32string own_path; // that APL code has set
std::u32string socket_path() { return own_path.empty() ? utf32_from_utf8(cfg_get_text("VIMO_INIT")) : own_path; }

bool (*shown_before)(std::u16string_view text, std::uint32_t category) = nullptr;
bool send_status(std::u16string_view text, std::uint32_t category) {
    const bool elsewhere = shown_before && shown_before(text, category);
    if (!vimo_is_connected()) return elsewhere;
    vimo_send(link_message("StatusOutput").with("text", text).with("flags", int(category)));
    return true;
}

void receive(std::string_view message) {
    vimo_show_documents_there(true);
    vimo_dispatch_message(message);
}

void hang_up() {
    vimo_forget_subscriptions();
    vimo_show_documents_there(false);
    weak_ref_drop_shared();
}

void tell_focus(unsigned) {
    if (vimo_is_connected()) vimo_send(link_message("FocusThread").with("tid", int(thr_focus_thread().number)));
}
std::optional<notice_listener> focus_listener; // while somebody can call

std::u32string vimo_link_start() { // empty, or why there is none
    const std::u32string complaint = vimo_listen(socket_path(), {vimo_take_reply, receive, hang_up});
    if (!complaint.empty()) return complaint;
    vimo_send_hook = vimo_transport_send;
    sess_add_face(vimo_session_face());
    err_shown_hook = vimo_send_had_error;
    focus_listener.emplace(notice::focus, tell_focus);
    shown_before = std::exchange(ide_status_shown_hook, send_status);
    vimo_serves_editors = true;
    cfg_load_trace_options();
    return {};
}

void vimo_link_end() {
    if (!vimo_is_listening()) return;
    if (vimo_is_connected()) vimo_send(link_message("Disconnect").with("message", "Zalvor Session has ended"));
    vimo_stop_listening();
    vimo_serves_editors = false;
    focus_listener.reset();
    sess_remove_face(vimo_session_face());
    ide_status_shown_hook = shown_before;
}

void report(const std::u32string& complaint) {
    std::fprintf(stderr, "No editor can call at \"%s\": %s\n", utf8_from_utf32(socket_path()).c_str(),
                 utf8_from_utf32(complaint).c_str());
}

} // namespace

bool vimo_start_spawned() {
    sess_create_log();
    const std::u32string complaint = socket_path().empty() ? U"VIMO_INIT names no socket" : vimo_link_start();
    if (!complaint.empty()) report(complaint);
    return complaint.empty();
}

void vimo_start_beside_window() {
    const std::u32string complaint = socket_path().empty() ? std::u32string() : vimo_link_start();
    if (!complaint.empty()) report(complaint);
}

void vimo_on_ws_event(ws_event event) {
    static std::u16string latest_name;
    switch (event) {
    case ws_event::idle:
        if (!vimo_is_connected()) break;
        vimo_heartbeat();
        if (const std::u32string name = sysfn_wsid_text(); latest_name != utf16_from_utf32(name)) {
            latest_name = utf16_from_utf32(name);
            vimo_update_display_name();
        }
        break;
    case ws_event::quitting: vimo_link_end(); break;
    default: break;
    }
}

void vimo_send_sys_error(const std::string& text) {
    if (!vimo_is_connected()) return;
    vimo_send(link_message("SysError").with("text", std::string_view(text)).with("stack", ""));
    vimo_stop_listening();
}

action vimo_ibeam_connected() { return give(pock_bool(vimo_is_connected())); }

action vimo_ibeam_link() {
    constexpr word longest_path = 255;
    constexpr double is_listening = -2, was_started = -1;
    const auto answer = [](double number) { return give(pock_from_float(number)); };
    if (!reg.right->is_array() || reg.right->is_nested()) err_signal(err::domain);
    if (reg.right->is_character()) {
        if (reg.right->rank() > 1) err_signal(err::rank);
        if (reg.right->item_count() > longest_path) err_signal(err::domain);
        if (vimo_is_listening()) return answer(is_listening);
        own_path = pock_to_u32(reg.right.get());
        return answer(0);
    }
    if (reg.right->item_count() > 1) err_signal(err::domain);
    const std::int64_t wanted = reg.right->item_count() == 0 ? 1 : pock_int(reg.right);
    if (wanted != 0 && wanted != 1) err_signal(err::domain);
    if (wanted == 0) {
        vimo_link_end();
        return answer(0);
    }
    if (vimo_is_listening()) return answer(was_started);
    if (!sess_log()) return answer(no_log);
    if (socket_path().empty()) return answer(0);
    const std::u32string complaint = vimo_link_start();
    if (complaint.empty()) return answer(no_such_problem);
    report(complaint);
    return answer(cannot_listen);
}

} // namespace zalvor
