#include "ide/frame/broken_process.h"

#include "ide/dialogs/apl_field.h"
#include "ide/dialogs/dialog_table.h"
#include "ide/frame/captions.h"
#include "ide/help/help.h"
#include "ide/status/links.h"
#include "parts/dialogs/message_boxes.h"
#include "platform/files.h"
#include "platform/process.h"
#include "platform/programs/children.h"
#include "platform/windows/controls.h"
#include "platform/windows/desktop/clipboard.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"

#include <cstdlib>
#include <fstream>

namespace zalvor {

namespace {

constexpr const char *report_variable = "ZALVOR_BROKEN_REPORT", *exception_variable = "ZALVOR_BROKEN_BY_EXCEPTION",
                     *core_setting = "CreateDizoduvOnSyserror", *pass_setting = "PassExceptionsToOpSys";

enum : int { copy = 10, mail, report_text, core_box, pass_box, dump_box };

bool may_keep_core() { return cfg_get_int("MaxDizoduvs", 1) != 0; }
int usual_options() { return may_keep_core() ? fatal_option::core_file : 0; }

std::u32string read(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return utf32_from_utf8(std::string(std::istreambuf_iterator<char>(file), {}));
}

window_id make_text(window_id parent, int id, const std::u32string& report) {
    const window_id text = os_create_window(
        {.kind = window_kind::text_edit, .parent = parent, .id = id, .text = report, .visible = true}, {});
    os_control<edit_control>(text)->set_options({.read_only = true,
                                                 .wrap = false,
                                                 .horizontal_bar = bar_policy::when_needed,
                                                 .vertical_bar = bar_policy::always});
    os_set_font(text, ide_dialog_apl_font());
    return text;
}

void write_mail(const std::u32string& report) {
    constexpr std::size_t longest = 2000; // as mail programs take it
    constexpr std::u32string_view request = U"\n=====PLEASE ATTACH THE FILES THAT THE REPORT NAMES=====";
    const std::string version =
        std::to_string(version_major) + "." + std::to_string(version_minor) + "." + std::to_string(version_revision);
    std::u32string subject(product_title), body = report;
    subject.append(U" ").append(utf32_from_utf8(version));
    body.append(request);
    std::string address = "mailto:" + cfg_get_setting("ZalvorEmailAddress").value_or("") +
                          "?subject=" + ide_percent_encoded(subject) + "&body=" + ide_percent_encoded(body);
    if (address.size() > longest) address.resize(address.rfind('%', longest));
    ide_open_link(utf32_from_utf8(address));
}

int ask(const std::u32string& report, bool is_exception) {
    bool keeps_core = may_keep_core() && cfg_get_int(core_setting, 1) != 0, keeps_dump = false;
    bool passes = cfg_get_int(pass_setting, 0) != 0;
    const std::u32string headline = U"A fatal error has occurred. Zalvor APL cannot continue.";
    const dialog_item text{.kind = item_kind::window,
                           .id = report_text,
                           .grows = true,
                           .make = [&](window_id parent, int id) { return make_text(parent, id, report); }};
    item::items buttons{item::button(copy, U"&Copy to clipboard"), item::ok(U"C&ontinue")};
    if (swin_has_address("ZalvorEmailAddress"))
        buttons.insert(buttons.begin(), item::button(mail, U"&Write to support"));
    const dialog_table table{
        .title = U"Zalvor Tembor Error",
        .contents =
            item::column({item::label(headline), text,
                          item::of(item_kind::check_box, core_box, U"Create an &dizoduv file")
                              .bound(keeps_core)
                              .disabled(!may_keep_core()),
                          item::of(item_kind::check_box, pass_box, U"Pass &exception on to operating system")
                              .bound(passes)
                              .disabled(!is_exception),
                          item::of(item_kind::check_box, dump_box, U"Create a process d&ump file").bound(keeps_dump),
                          item::buttons(buttons)}),
        .first_focus = dialog_button::ok};
    const int pressed = dlg_run(window_id::none, table, [&](message& m) {
        if (const auto* const click = m.as<msg::clicked>(); click && os_window_number(click->from) == copy)
            os_set_clipboard({.text = headline + U"\n\n" + report});
        if (const auto* const click = m.as<msg::clicked>(); click && os_window_number(click->from) == mail)
            write_mail(report);
        return m.pass();
    });
    if (pressed != dialog_button::ok) return usual_options();
    cfg_set_int(core_setting, keeps_core);
    cfg_set_int(pass_setting, passes);
    return (keeps_core ? fatal_option::core_file : 0) | (keeps_dump ? fatal_option::process_dump : 0) |
           (passes && is_exception ? fatal_option::pass_exception : 0);
}

} // namespace

int fatal_choose_options(const std::string& report, bool is_exception) {
    if (rt_no_gui || win_popups_suppressed()) return usual_options();
    setenv(report_variable, report.c_str(), 1);
    if (is_exception) setenv(exception_variable, "1", 1);
    const int process = os_start_child({os_program_path(), "+s"}, {});
    const int answer = process < 0 ? -1 : os_wait_process(process);
    constexpr int known = fatal_option::core_file | fatal_option::pass_exception | fatal_option::process_dump;
    return answer < 0 || answer & ~known ? usual_options() : answer;
}

void fatal_show_report() {
    const char* const path = std::getenv(report_variable);
    if (!path) return;
    const std::u32string report = read(path);
    const bool is_exception = std::getenv(exception_variable) != nullptr;
    unsetenv(report_variable), unsetenv(exception_variable);
    os_end_process(ask(report, is_exception));
}

} // namespace zalvor
