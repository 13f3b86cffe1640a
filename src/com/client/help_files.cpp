/*
 * Answers ShowHelp for an OLEClient: it finds the name of a help file and starts the desktop's
 * program for it. The call first checks the member name that it may carry, then reads the client's
 * help_file property, whose value is the name in the client's own type library or else the one in
 * the library that registers its class. The name is followed to a real path and must pass
 * is_document before xdg-open gets it.
 */
#include "com/client/help_files.h"

#include "codes/err.h"
#include "com/client/ole_client_class.h"
#include "com/types/component_files.h"
#include "com/types/tlib_lookup.h"
#include "gui/classes/codes/foreign_codes.h"
#include "gui/making/object_get.h"
#include "memory/values/pockutil.h"
#include "parts/dialogs/message_boxes.h"
#include "platform/folders.h"
#include "platform/programs/children.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

// The name comes from another program, and desktops also start programs that they are to open.
bool is_document(const std::string& path) {
    // Octal: the execute bits of owner, group and others. A file of mode 0644 passes, while one of
    // 0755 or 0700 is refused, as is a directory.
    constexpr unsigned anybody_runs = 0111;
    const std::optional<file_details> about = os_describe(path);
    return about && about->kind == file_kind::regular && !(about->permissions & anybody_runs) &&
           !path.ends_with(".desktop");
}

// Either an ordinary member or an event will do. A client without types can match by its interface
// alone.
bool has_member(const ole_client& client, std::u16string_view name) {
    if (client.interface && tlib_lookup_member(*client.interface, name)) return true;
    const auto has_event = [&](const tlib_interface& events) { return bool(tlib_lookup_member(events, name)); };
    return client.types && std::ranges::any_of(client.types->events, has_event);
}

bool ocx_show_help(method_call& call) {
    constexpr word member_item = 3;
    const ole_client& client = gui_native<ole_client>(call.object);
    temp_entry member;
    // An empty item counts as no member at all, whatever its type, so the type, rank and name are
    // checked only when there is something in it.
    if (evt_message_item(call, member_item, member) && member->item_count() != 0) {
        if (!member->is_array() || !member->is_character()) err_signal(err::domain);
        if (member->rank() > 1) err_signal(err::rank);
        if (!has_member(client, pock_to_u16(member.get()))) err_signal(err::domain);
    }
    const temp_entry file{gui_get_property(call.object, prop::help_file)};
    if (!file || !file->is_character() || file->item_count() == 0) err_signal(err::domain);
    return ocx_open_help_file(pock_to_u16(file.get()));
}

} // namespace

std::u16string ocx_help_file_property(object_number client) {
    const tlib_library_ref types = gui_native<ole_client>(client).types;
    if (types && !types->help_file.empty()) return types->help_file;
    // The class is looked up only if a ClassID is stored as text. Otherwise the answer is an empty
    // text, which ocx_show_help turns into a DOMAIN ERROR.
    const held id = gui_stored(client, prop::class_id);
    const auto registered = id && id->is_character() ? reg_find_class(pock_to_utf8(id.get())) : std::nullopt;
    return registered ? registered->library->help_file : std::u16string();
}

bool ocx_open_help_file(const std::u16string& file) {
    const std::optional<std::string> path = os_follow_links(utf8_from_utf16(file));
    // Links are followed first, so that the check sees the file itself: a link x.pdf that leads to
    // y.desktop is refused by its target's name. The path that was checked is also the one that is
    // started.
    if (path && is_document(*path)) return os_start_detached({"xdg-open", *path}) > 0;
    dlg_message_box({}, {.caption = U"Help",
                         .text = U"The file " + utf32_from_utf16(file) + U" could not be found.",
                         .icon = box_icon::error});
    return false;
}

bool ocx_help_method(method_call& call) {
    return call.number == gui_event::show_help && call.answer(pock_bool(ocx_show_help(call)));
}

} // namespace zalvor
