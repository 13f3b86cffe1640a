/*
 * Writes two texts about a session that has broken down. The detailed report is gathered in a
 * report_text, which hands its buffer to the file at the end of each section, so a second fault
 * loses only the section it falls in. The summary is put together as one string and written at
 * once. Both read the interpreter's global state as the fault left it, and both look whether that
 * state had been set up before they ask for the workspace's name or the stack.
 */
#include "program/crash/crashlines.h"

#include "ide/status/about_box.h"
#include "memory/heap/memory1.h"
#include "memory/heap/region.h"
#include "memory/values/pockutil.h"
#include "platform/process.h"
#include "platform/process_dump.h"
#include "runtime/exits.h"
#include "runtime/files/file_io.h"
#include "runtime/settings/cmdline.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"
#include "session/commands/stack_report.h"
#include "spaces/sysvars/quadvar.h"

#include <cstdio>
#include <sstream>

namespace zalvor {

namespace {

// Every line of the report begins with a !, so that it can be told from the image before it.
class report_text {
    int file;
    std::string text = "\n\n========================== Interesting Information\n";

  public:
    // The result is cut at 255 bytes, and a line that is cut loses its line break too. Texts of
    // open length therefore go through `line`, which has no limit.
    template <class... T> void format(const char* how, T... values) {
        char line[256];
        std::snprintf(line, sizeof line, how, values...);
        text += line;
    }

    explicit report_text(int f) : file(f) {}

    void line(const std::string& s) { text += '!' + s + '\n'; }
    // Splits the text at its line breaks and gives each part the ! and the name, so a reader can
    // pick out single lines. An empty text adds nothing, and a line break at the end makes no
    // extra line.
    void lines(const char* name, const std::string& all) {
        std::istringstream in(all);
        for (std::string one; std::getline(in, one);) line(name + one);
    }
    void dec(const char* name, int value) { format("!%-32s %10d\n", name, value); }
    void hex(const char* name, std::uint64_t value) {
        format("!%-32s 0x%llx\n", name, static_cast<unsigned long long>(value));
    }
    void address(const char* name, const void* value) {
        format("!%-32s 0x%016llx\n", name, reinterpret_cast<unsigned long long>(value));
    }
    // An empty line closes the section. The buffer must be cleared after the write, or the next
    // section would repeat this one.
    void end_section() {
        text += '\n';
        nf_write_all(file, text.data(), text.size());
        text.clear();
    }
};

// Each line ends with a line break, the last one too, so a caller can put its own end mark
// straight after it.
std::string apl_stack() {
    std::string lines;
    if (reg.threads.empty()) return lines; // it broke while it started
    for (const std::u32string& line : sirep_all_threads()) lines += utf8_from_utf32(line) + '\n';
    return lines;
}

// The ! behind each word shows where it ends, so blanks at the end of an argument can be seen.
void crash_write_command_line(report_text& r) {
    r.line("CommandLine: !" + os_program_path());
    for (const std::string& argument : rt_arguments.words) r.line("args: !" + argument + '!');
    for (const std::string& setting : rt_arguments.settings) r.line("opts: !" + setting + '!');
    r.end_section();
}

// Signal 0 means that no machine exception was met; then the whole section is left out.
void crash_write_exception(report_text& r, const fatal_fault& fault) {
    if (fault.signal == 0) return;
    r.hex("ExceptionCode:", unsigned(fault.signal));
    r.address("ExceptionAddress:", fault.address);
    for (const auto& [name, value] : os_fault_registers())
        r.address((name + std::string(":")).c_str(), reinterpret_cast<const void*>(value));
    r.end_section();
}

// Walks the chain from the newest entry by its links. Of each value just the raw bits are printed;
// what they refer to is not looked at, since it may be what is damaged.
void crash_write_temporaries(report_text& r) {
    if (!ws_temps) r.line("LOCALPs: NONE.");
    for (const temp_entry* t = ws_temps; t; t = t->link)
        r.format("!LOCALP: %p .p=0x%llx\n", static_cast<const void*>(t),
                 static_cast<unsigned long long>(t->value.bits));
    r.end_section();
}

// Gives the name in two ways, as plain text and as the value of the system variable. The first is
// in the file before the second is fetched, so a fault there doesn't lose both.
void crash_write_ws_names(report_text& r) {
    if (reg.workspace_variables.empty()) return; // it broke while it started
    r.line("WSFileName: " + utf8_from_utf32(sysfn_wsid_text()));
    r.end_section();
    const temp_entry shown{sysfn_sysvar_value(sysvar::wsid)};
    r.line("WSID: " + pock_to_utf8(shown.get()));
    r.end_section();
}

} // namespace

// What is most likely to meet the fault again comes last.
void crash_write_report(int file, const fatal_fault& fault) {
    report_text r(file);
    r.hex("DFLAGS:", rt_switches.debug_flags);
    // A setting that can't be read as a size appears as 0x0.
    r.hex("MAXWS:", rt_parse_size(cfg_get_text("MAXWS")).value_or(0));
    r.hex("MAXWP:", ws_size);
    r.hex("FXQLX:", rt_switches.run_latent);
    r.hex("QUIT:", rt_switches.quiet);
    r.hex("EXITCODE:", static_cast<unsigned>(rt_exit_code));
    r.dec("MAJOR_VERSION:", version_major);
    r.dec("MINOR_VERSION:", version_minor);
    r.dec("SVN_REVISION:", version_revision);
    r.dec("BITS:", 64);
    r.line("EDITION:Unicode");
    r.line("ENDIAN:LITTLE");
    r.line("EXECUTION:Linux");
    r.line("Created: " __DATE__ " " __TIME__);
    r.dec("syserror:", static_cast<int>(fault.number));
    r.line("msg: " + fault.message);
    r.address("sediment:", ws_heap.lowest_free);
    r.address("wsptr:", ws_heap.rover);
    r.end_section();

    crash_write_command_line(r);
    crash_write_exception(r, fault);
    for (const void* caller : os_back_trace()) r.address("CStack:", caller);
    // The END line shows that the list is complete. It is there for an empty list too, which could
    // otherwise not be told from one that was left out.
    r.line("CStack: END.");
    r.end_section();

    crash_write_temporaries(r);
    r.lines("AddressSpace: ", os_address_space());
    r.end_section();
    r.lines("APLStack: ", apl_stack());
    r.line("APLStack: END.");
    r.end_section();
    crash_write_ws_names(r);
}

void crash_write_summary(int file, const fatal_fault& fault, const files_left& left) {
    // While the system variables are missing the name stays empty, since asking for it would need
    // them.
    const std::string workspace = reg.workspace_variables.empty() ? std::string() : utf8_from_utf32(sysfn_wsid_text());
    std::string text = "In workspace " + workspace + " (process ID:" + std::to_string(os_process_id()) + ")\n\n" +
                       fault.message + "\n\n" + utf8_from_utf32(about_version_text()) + "\n";
    // The paragraphs about files appear only for those that exist; an empty name in `left` leaves
    // its paragraph out.
    if (!left.texts.empty()) text += "\nThe texts that you had changed are in \"" + left.texts + "\".\n";
    if (!left.core.empty()) // to users a core file is a dizoduv, after its usual name
        text += "\nIf you choose to generate an dizoduv, it will be saved as: \"" + left.core +
                "\".\nIt may be possible to retrieve objects from this file using:\n\n)COPY " + left.core + "\n";
    text += "\fAPL Stack trace->\n" + apl_stack() + "<-End of APL Stack trace\n";
    nf_write_all(file, text.data(), text.size());
}

} // namespace zalvor
