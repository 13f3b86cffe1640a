/*
 * Lets the user of a session that has broken decide what to keep, by means of two processes. The
 * broken one starts the same program again, hands it the report's path, a title and the cause in
 * environment variables, and waits for its exit code. The new one finds the variables, shows the
 * dialog and ends with the chosen fatal_option bits as that code. A child that does not start, a
 * code with foreign bits, or a dialog left without Continue leads to usual_options.
 */
#include "ide/frame/broken_process.h"

#include "ide/dialogs/apl_field.h"
#include "ide/dialogs/dialog_table.h"
#include "ide/help/help.h"
#include "ide/session/captions.h"
#include "ide/source/links.h"
#include "parts/dialogs/message_boxes.h"
#include "platform/environment.h"
#include "platform/files.h"
#include "platform/process.h"
#include "platform/programs/children.h"
#include "platform/windows/controls/controls.h"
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

// What the new process is told.
constexpr const char *report_variable = "ZALVOR_BROKEN_REPORT", *cause_variable = "ZALVOR_BROKEN_BY",
                     *title_variable = "ZALVOR_BROKEN_TITLE";

// To users a core file is a dizoduv, after its usual name.
constexpr const char *core_setting = "CreateDizoduvOnSyserror", *pass_setting = "PassExceptionsToOpSys";

enum : int { copy = 10, mail, report_text, stack_text, error_box, core_box, pass_box, dump_box };

bool may_keep_core() { return cfg_get_int("MaxDizoduvs", 1) != 0; }
// The answer when nobody has chosen. It looks at MaxDizoduvs alone and not at the stored state of
// the check boxes: 16 as long as core files are allowed, else 0.
int usual_options() { return may_keep_core() ? fatal_option::core_file : 0; }

std::u32string read(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return utf32_from_utf8(std::string(std::istreambuf_iterator<char>(file), {}));
}

std::string told(const char* variable) { return os_environment(variable).value_or(""); }

// The window is made when the dialog calls make, and make holds shown by reference, so the string
// must outlive the dialog. In ask both texts are locals that live past dlg_run.
dialog_item text_to_read(int number, const std::u32string& shown) {
    constexpr int characters = 80, lines = 11;
    const auto make = [&shown](window_id parent, int id) {
        const window_id text = os_create_window(
            {.kind = window_kind::text_edit, .parent = parent, .id = id, .text = shown, .visible = true}, {});
        os_control<edit_control>(text)->set_options({.read_only = true,
                                                     .wrap = false,
                                                     .horizontal_bar = bar_policy::when_needed,
                                                     .vertical_bar = bar_policy::when_needed});
        os_set_font(text, ide_dialog_apl_font());
        return text;
    };
    return {.kind = item_kind::window, .id = number, .wide = characters, .high = lines, .grows = true, .make = make};
}

void write_mail(const std::u32string& report) {
    constexpr std::size_t longest = 2000; // as mail programs take it
    constexpr std::u32string_view request = U"\n=====PLEASE ATTACH THE FILES THAT THE REPORT NAMES=====";
    const std::string version =
        std::to_string(version_major) + "." + std::to_string(version_minor) + "." + std::to_string(version_revision);
    std::u32string subject(product_title), body = report;
    subject.append(U" ").append(utf32_from_utf8(version));
    body.append(request);
    std::string address = "mailto:" + cfg_get_text("ZalvorEmailAddress") + "?subject=" + ide_percent_encoded(subject) +
                          "&body=" + ide_percent_encoded(body);
    // The cut falls just before the last percent sign at or before position 2000, so no escape
    // such as %0A is left halved. The rest of the body is dropped.
    if (address.size() > longest) address.resize(address.rfind('%', longest));
    ide_open_link(utf32_from_utf8(address));
}

int ask(std::u32string title, const std::u32string& report, broken_by cause) {
    bool keeps_core = may_keep_core() && cfg_get_int(core_setting, 1) != 0, keeps_dump = false, goes_on = false;
    bool passes = cfg_get_int(pass_setting, 0) != 0;
    // A failure in a native function counts as an exception too, so it can be passed on to the
    // system as well as made trappable; an own check allows neither.
    const bool is_exception = cause != broken_by::own_check, is_native = cause == broken_by::native_function;
    // Without a form feed the whole report is the text and the stack stays empty. With abc, a form
    // feed and def, end is 3, the text gets abc and the stack starts at 4 with def.
    const std::size_t end = std::min(report.find(U'\f'), report.size());
    const std::u32string text =
        (is_native ? U"An exception has occurred in an external DLL.\n\n"
                   : U"A fatal error has occurred. " + std::u32string(product_name) + U" cannot continue.\n\n") +
        report.substr(0, end);
    const std::u32string stack = report.substr(std::min(end + 1, report.size()));
    item::items buttons{item::button(copy, U"&Copy to clipboard"), item::ok(U"C&ontinue")};
    if (swin_has_address("ZalvorEmailAddress"))
        buttons.insert(buttons.begin(), item::button(mail, U"&Write to support"));
    const auto box = [](int id, std::u32string caption, bool& chosen) {
        return item::of(item_kind::check_box, id, std::move(caption)).bound(chosen);
    };
    const dialog_table table{
        .title = std::move(title),
        .contents =
            item::column({text_to_read(report_text, text), text_to_read(stack_text, stack),
                          box(error_box, U"Create &trappable error", goes_on).disabled(!is_native),
                          box(core_box, U"Create an &dizoduv file", keeps_core).disabled(!may_keep_core()),
                          box(pass_box, U"Pass &exception on to operating system", passes).disabled(!is_exception),
                          box(dump_box, U"Create a process d&ump file", keeps_dump), item::buttons(buttons)}),
        .first_focus = dialog_button::ok};
    const int pressed = dlg_run(window_id::none, table, [&](message& m) {
        if (const auto* const click = m.as<msg::clicked>(); click && os_window_number(click->from) == copy)
            os_set_clipboard({.text = text + U'\n' + stack});
        if (const auto* const click = m.as<msg::clicked>(); click && os_window_number(click->from) == mail)
            write_mail(text);
        return m.pass();
    });
    if (pressed != dialog_button::ok) return usual_options();
    cfg_set_int(core_setting, keeps_core);
    cfg_set_int(pass_setting, passes);
    // A disabled box can still hold a stored yes, as passes may after an own check, so the cause
    // is asked again here. A core file and a process dump together give 16 + 128 = 144.
    return (keeps_core ? fatal_option::core_file : 0) | (keeps_dump ? fatal_option::process_dump : 0) |
           (passes && is_exception ? fatal_option::pass_exception : 0) |
           (goes_on && is_native ? fatal_option::trappable_error : 0);
}

} // namespace

int fatal_choose_options(const std::string& report, broken_by cause) {
    if (rt_no_gui || win_popups_suppressed()) return usual_options();
    // The title is made here and not in the child, because the PID in it must be that of the
    // broken process.
    const std::u32string title = swin_caption(
        "SYSERROR", U"{PRODUCT} (PID:{PID}) Version - {VER_A}.{VER_B}.{VER_C}/{BITS}/{CHARS} ", U"Syserror");
    const int process = os_start_child({os_program_path(), "+s"}, {},
                                       {{report_variable, report},
                                        {title_variable, utf8_from_utf32(title)},
                                        {cause_variable, std::to_string(int(cause))}});
    const int answer = process < 0 ? -1 : os_wait_process(process);
    // The four bits add up to 240. An exit code such as 1 has a bit outside them and is not taken
    // for a choice, whereas 0 is a valid one: keep nothing and pass nothing on.
    constexpr int known = fatal_option::core_file | fatal_option::pass_exception | fatal_option::trappable_error |
                          fatal_option::process_dump;
    return answer < 0 || answer & ~known ? usual_options() : answer;
}

void fatal_show_report() {
    const std::string path = told(report_variable);
    if (path.empty()) return;
    const std::u32string title = utf32_from_utf8(told(title_variable));
    // The number is the enumerator's place in broken_by; both processes run the same program, so
    // they agree on it. A missing variable reads as 0, which is own_check.
    const broken_by cause = broken_by(std::atoi(told(cause_variable).c_str()));
    os_change_environment({{report_variable, {}}, {title_variable, {}}, {cause_variable, {}}}); // it may break as well
    os_end_process(ask(title, read(path), cause));
}

} // namespace zalvor
