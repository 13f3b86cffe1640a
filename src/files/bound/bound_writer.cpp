/*
 * Builds a program in steps that each need the one before. bind_build has temporary_workspace save
 * the active workspace to a temporary file, and program_writer copies a ready-made program and
 * adds that file and the options as sections. The result takes the target's name only at the
 * commit, so a failure before that leaves an older program alone. Most failures are reported in
 * the Status window and end in false, while unsuitable requests signal an APL error.
 */
#include "files/bound/bound_writer.h"

#include "codes/err.h"
#include "core/errors/status_output.h"
#include "files/bound/bound_sections.h"
#include "files/bound/bound_start.h"
#include "files/workspace/refusal.h"
#include "files/workspace/wssave.h"
#include "platform/folders.h"
#include "platform/paths.h"
#include "platform/process.h"
#include "platform/programs/elf_sections.h"
#include "platform/windows/companions.h"
#include "runtime/build_id.h"
#include "runtime/files/file_names.h"
#include "runtime/files/replacement.h"
#include "runtime/files/temporary_file.h"
#include "runtime/text/utf.h"
#include "spaces/sysvars/quadvar.h"
#include "zalvor.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr char stub_program[] = "zalvor-bound", whole_program[] = "zalvor-standalone"; // they lie beside the library

void require_latent_expression() {
    const temp_entry expression{sysfn_sysvar_value(sysvar::lx)};
    // Only an empty array is refused. A value that is not an array passes, as does any array with
    // items.
    if (!expression->is_array() || expression->item_count() != 0) return;
    err_signal(err::domain, why::none, u"A latent expression is required to build a .exe file");
}

// The workspace as the program will find it: without a name of its own, for it comes from no file.
class temporary_workspace {
  public:
    bool save() {
        if (!file_) return report(utf16_from_utf8(os_error_text(os_error())));
        temp_entry own_name{pock_share(*sysfn_sysvar_slot(sysvar::wsid))};
        // Puts the name back on every way out, also when an error is thrown on. It is declared
        // after own_name and so destroyed before it, while the saved name still exists.
        const struct putting_back {
            held& name;
            ~putting_back() { std::swap(*sysfn_sysvar_slot(sysvar::wsid), name); }
        } at_the_end{own_name.value};
        sysfn_set_wsid_text(clear_workspace_name);
        try {
            // The temporary file exists already, hence the leave to overwrite.
            wsfile_save_request(saving::names, path(), overwriting::anything);
            return true;
        } catch (const apl_error& refusal) {
            // Only a refusal to save becomes a report and false; any other APL error goes on to
            // the caller.
            if (!ws_is_refusal(refusal)) throw;
            return report(wsfile_message_text(refusal));
        }
    }
    const std::string& path() const { return file_.path(); }

  private:
    static bool report(const std::u16string& why) {
        ide_status_printf(u"Could not save workspace to temporary file: %ls", why);
        return false;
    }

    temporary_file file_{"emtzalvor", ".tmp"};
};

std::string version_lines(const std::vector<version_row>& version) {
    std::string lines;
    for (const version_row& row : version) {
        std::string line = utf8_from_utf32(row.name) + '=' + utf8_from_utf32(row.value);
        // A line feed ends an entry, so one inside a name or value becomes a blank: a FileVersion
        // of 1.0, a line feed and beta is written as FileVersion=1.0 beta.
        std::ranges::replace(line, '\n', ' ');
        lines += line + '\n';
    }
    return lines;
}

std::string companion_beside(const std::string& program) { return os_folder_of(program) + qt_companion; }

class program_writer {
  public:
    // Keeps a reference to the options, which must therefore outlive the writer.
    explicit program_writer(const bound_options& options)
        : options_(options), target_(nf_system_path(options.target)), folder_(bind_engine_folder()),
          source_(folder_ + (options.kind == bound_kind::standalone_exe ? whole_program : stub_program)) {}

    bool write(const std::string& workspace) {
        const open_file program(os_open(source_, open_for::reading));
        if (!program) {
            ide_status_printf(u"Could not copy stub exe (%ls)", utf16_from_utf8(source_));
            return false;
        }
        const char* const failed = first_failure(program, workspace);
        if (failed) {
            // The error is fetched before anything is printed, since printing may make system
            // calls that replace it.
            const std::u16string reason = utf16_from_utf8(os_error_text(os_error()));
            ide_status_printf(u"Could not create bound executable (Error: failed to %ls).", utf16_from_utf8(failed));
            ide_status_printf(u"%ls: %ls", utf16_from_utf8(target_), reason);
        }
        // The program is complete by now, so trouble with the companion file is reported but does
        // not make the build fail.
        if (!failed && options_.kind == bound_kind::standalone_exe) accompany();
        return !failed;
    }

  private:
    // The file that its windows need goes with it. One that lies there already may be another program's.
    void accompany() const {
        const std::string wanted = companion_beside(target_);
        // Whatever lies there is left as it is, even if it is of another build; bind_windows_half
        // tells the caller which case it is.
        if (os_status(wanted)) return;
        const open_file source(os_open(folder_ + qt_companion, open_for::reading));
        file_replacement made;
        if (!source || !made.begin(wanted) || !os_copy_contents(source, made.file()) || !made.commit())
            ide_status_printf(u"%ls: %ls", utf16_from_utf8(wanted), utf16_from_utf8(os_error_text(os_error())));
    }

    // In the words of the report; null: all has been done. What was written until then goes without a trace.
    const char* first_failure(int program, const std::string& workspace) {
        // These bits are set in every program made here, whatever flags the options have.
        constexpr std::uint32_t always = ZALVOR_SHOW_OUTPUT | ZALVOR_ENDS_WHEN_DONE | ZALVOR_OFF_ENDS_SESSION;
        const open_file image(os_open(workspace, open_for::reading));
        // No icon asked for gives -1 without an attempt to open one, so the test below can tell
        // that from an icon that cannot be opened.
        const open_file icon(options_.icon.empty() ? -1 : os_open(nf_system_path(options_.icon), open_for::reading));
        if (!image) return "insert workspace";
        if (!icon && !options_.icon.empty()) return "insert icon";
        // The workspace and the icon are passed as open files rather than text, so both must stay
        // open until the sections have been added.
        std::vector<section_to_add> sections{
            {bound_section::workspace, {}, image},
            {bound_section::options, std::to_string(options_.flags | always)},
            {bound_section::command_line, utf8_from_utf32(options_.command_line)},
            {bound_section::engine, folder_},
            {bound_section::windows, std::to_string(rt_build_id(folder_ + qt_companion))},
            {bound_section::version, version_lines(options_.version)},
            {bound_section::build, std::to_string(rt_build_id())},
        };
        if (icon) sections.push_back({bound_section::icon, {}, icon});

        file_replacement made;
        if (!made.begin(target_) || !os_copy_contents(program, made.file())) return "Initialize file";
        if (!os_add_program_sections(made.file(), sections)) return "insert workspace";
        // The file is made executable while it is still the replacement, so the target never
        // appears under its name without that right. The commit has to be last.
        return os_let_run(made.file()) && made.commit() ? nullptr : "write file";
    }

    const bound_options& options_;
    // Members are initialised in the order of their declaration, and source_ is put together from
    // folder_, so folder_ must stay before it.
    const std::string target_, folder_, source_;
};

} // namespace

windows_half bind_windows_half(const bound_options& program) {
    const std::string beside = companion_beside(nf_system_path(program.target));
    if (!os_status(beside)) return windows_half::missing;
    // Compares with the file in the interpreter's folder, the same one whose build id
    // first_failure writes into the windows section.
    return rt_build_id(beside) == rt_build_id(bind_engine_folder() + qt_companion) ? windows_half::fits
                                                                                   : windows_half::of_another_build;
}

bool bind_build(const bound_options& options) {
    if (!bind_can_build(options.kind)) err_signal(err::nonce);
    const bool is_library = options.kind == bound_kind::library;
    const bool serves = bind_serves_objects(options.kind);
    // Libraries and servers are exempt, because other programs call them and they have work
    // without a latent expression.
    if (!is_library && !serves) require_latent_expression();
    // Must live until the program is written, for both ways of building read the workspace by its
    // path.
    temporary_workspace workspace;
    if (!workspace.save()) return false;
    const bool written =
        is_library ? net_export_bound_file(options, workspace.path()) : program_writer(options).write(workspace.path());
    // A server is registered only once its file is there. If either step fails, the choices of the
    // build before remain the latest ones.
    if (!written || (serves && !ole_register_out_of_process(nf_system_path(options.target)))) return false;
    bind_keep_options(options);
    return true;
}

} // namespace zalvor
