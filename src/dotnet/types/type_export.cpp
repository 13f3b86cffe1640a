/*
 * Turns the classes of the workspace into .NET types, either saved as an assembly file or built
 * for the running session. Both ways first collect the classes that can be reached by name, have a
 * resolved base and can be planned, and then put them in order. After that they send the whole
 * list to .NET, which may name one class it can't accept; that one is dropped and the request is
 * made afresh until the answer names none. For a file, the assembly is built in a temporary folder
 * and copied to its target at the end.
 */
#include "dotnet/types/type_export.h"

#include "classes/oo_core.h"
#include "codes/err.h"
#include "core/errors/status_output.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/objects/net_objects.h"
#include "dotnet/types/class_order.h"
#include "dotnet/types/class_types.h"
#include "dotnet/types/hosted_types.h"
#include "files/bound/bound_start.h"
#include "files/bound/bound_writer.h"
#include "memory/values/pockutil.h"
#include "runtime/files/file_names.h"
#include "runtime/files/replacement.h"
#include "runtime/text/utf.h"

#include <filesystem>

namespace zalvor {

namespace {

space_record* space_at(const held_list& list, word i) { return ns_deref_space(list[i]); }

// By the names that lead to it from the root. What a class keeps to itself isn't.
bool is_reachable(const space_record* of_class) {
    if (!of_class->own_name || of_class->flags & (word(space_flag::private_class) | space_record::type_path))
        return false;
    const space_guard back;
    ns_switch_to_space(reg.root_space);
    // The full name has to lead back to this very space. If it now means something else or
    // nothing, the class doesn't count as reachable.
    return oo_class_of_entry(ns_lookup_dotted(ns_full_name(of_class))) == of_class;
}

// Walks up the chain of bases. It succeeds at the first class without class information or without
// a base, and fails as soon as a class states a base for which no space is found.
bool has_resolved_base(const space_record* of_class) {
    for (; of_class->class_info && oo_info(of_class)->base; of_class = oo_base_class(of_class))
        if (!oo_base_class(of_class)) return false;
    return true;
}

void leave_out(held_list& classes, word unfit) {
    ide_status_printf(u"Class \"%ls\" will not be exported", ns_own_name(space_at(classes, unfit)));
    held_list others;
    // The list is rebuilt without the unfit one, and the rest keep their order: A B C without
    // index 1 becomes A C. `others` holds shares of its own, so emptying `classes` doesn't lose
    // them.
    for (word i = 0; i < classes.size(); ++i)
        if (i != unfit) others.push_shared(classes[i]);
    while (!classes.empty()) temp_entry{classes.pop()};
    for (word i = 0; i < others.size(); ++i) classes.push_shared(others[i]);
}

// Each class is judged against the list as it stands, so leaving one out can make another unfit
// that passed before.
std::optional<word> first_unfit(const held_list& classes) { // nothing: all can be types, as far as this side knows
    for (word i = 0; i < classes.size(); ++i)
        if (!net_can_be_planned(temp_entry{pock_share(classes[i])}, classes)) return i;
    return {};
}

void net_collect_classes(held_list& classes) {
    oo_sweep_unreachable();
    held_list all;
    oo_gather_spaces(all, [](const space_record* space) {
        return space->flags & space_flag::class_or_interface || net_is_type_template(space);
    });
    for (word i = 0; i < all.size(); ++i) {
        // Classes that fail this test or the next are passed over without a message; only an
        // unresolved base is reported.
        if (net_is_of_assembly(space_at(all, i))) continue;
        if (!is_reachable(space_at(all, i)) || net_derives_from_object_type(space_at(all, i))) continue;
        if (has_resolved_base(space_at(all, i)))
            classes.push_shared(all[i]);
        else
            ide_status_printf(u"Class \"%ls\" will not be exported, it's base class was not resolved at fix time",
                              ns_own_name(space_at(all, i)));
    }
    while (const std::optional<word> unfit = first_unfit(classes)) leave_out(classes, *unfit);
    // Ordering waits until the loop above has found nothing more to leave out, so it sees the
    // final list.
    net_put_in_order(classes);
}

// `build` asks .NET, whose answer begins with the name of a class that can't be a type. Then it is done without that
// one.
template <class Build> void build_without_unfit(held_list& classes, Build build) {
    // Every round that goes on has removed one class, so the loop ends.
    for (;;) {
        const std::u16string unfit = build();
        if (unfit.empty()) return;
        word at = 0;
        while (at < classes.size() && net_class_name(space_at(classes, at)) != unfit) ++at;
        // A name that matches no class in the list can't be left out, and repeating the same
        // request would never end.
        if (at == classes.size()) err_signal(err::domain);
        leave_out(classes, at);
    }
}

class temporary_folder {
  public:
    temporary_folder() {
        // mkdtemp replaces the six X in place, so `name` is the real path afterwards. On failure
        // path_ stays empty and the destructor removes nothing.
        std::string name = std::filesystem::temp_directory_path() / "emtzalvor_XXXXXX";
        if (mkdtemp(name.data())) path_ = name;
    }
    // A copy would remove the same folder a second time, perhaps while the other is still using
    // it.
    temporary_folder(const temporary_folder&) = delete;
    ~temporary_folder() {
        std::error_code nobody_cares;
        if (!path_.empty()) std::filesystem::remove_all(path_, nobody_cares);
    }
    const std::filesystem::path& path() const { return path_; }

  private:
    std::filesystem::path path_;
};

bool copy_to(const std::string& target, const std::string& from) {
    const open_file source(os_open(from, open_for::reading));
    file_replacement made;
    // commit is reached only when the source was opened and copied in full.
    if (source && made.begin(target) && os_copy_contents(source, made.file()) && made.commit()) return true;
    ide_status_printf(u"%ls: %ls", utf16_from_utf8(target), utf16_from_utf8(os_error_text(os_error())));
    return false;
}

} // namespace

bool net_export_bound_file(const bound_options& options, const std::string& workspace) {
    constexpr char bridge[] = "Zalvor.Bridge.dll";
    const std::filesystem::path target = nf_system_path(options.target);
    const temporary_folder folder;
    held_list classes;
    net_collect_classes(classes);
    // The file already bears its final name while it is in the temporary folder. A target My.dll
    // is built as My.dll there, and the stem My is sent as the name.
    const std::string made = folder.path() / target.filename();
    const bool is_signed = options.flags & bound_flag::has_key_file;
    if (is_signed && options.key_file.empty()) err_signal(err::domain);
    build_without_unfit(classes, [&] {
        net_message request, answer;
        request.text(target.stem().u16string()).text(utf16_from_utf8(made));
        // The length counts texts, not rows: three version rows announce 6.
        request.begin_list(2 * options.version.size());
        for (const version_row& row : options.version)
            request.text(utf16_from_utf32(row.name)).text(utf16_from_utf32(row.value));
        // Without a key file an empty text is still sent, so that what follows keeps its place in
        // the message.
        request.text(is_signed ? utf16_from_utf8(nf_system_path(options.key_file)) : u"");
        net_put_classes(request, classes);
        for (const std::string& text : {workspace, bind_engine_folder(), utf8_from_utf32(options.command_line)})
            request.text(utf16_from_utf8(text));
        net_call(clr_operation::save_assembly, request, answer);
        return answer.next_text();
    });
    const std::string beside = target.parent_path() / bridge; // the assembly needs it there
    // The bridge goes first, and if that copy fails the target isn't written.
    return copy_to(beside, bind_engine_folder() + bridge) && copy_to(target, made);
}

action net_export_active_workspace() {
    held_list classes;
    net_collect_classes(classes);
    build_without_unfit(classes, [&] {
        net_message request, answer;
        net_put_classes(request.text(u"ZalvorActiveWorkspace"), classes);
        net_call(clr_operation::build_types, request.number(1), answer); // 1: the answer names an unfit class
        std::u16string unfit = answer.next_text();
        // Runs only in the round that was accepted. The name has to be read before this, because
        // it comes first in the answer.
        if (unfit.empty()) net_record_types(classes, answer);
        return unfit;
    });
    return give(pock_bool_one());
}

} // namespace zalvor
