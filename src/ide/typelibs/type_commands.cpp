#include "ide/typelibs/type_commands.h"

#include "com/types/loaded_libraries.h"
#include "ide/objects/object_operations.h"
#include "ide/typelibs/type_places.h"
#include "parts/dialogs/message_boxes.h"
#include "platform/windows/window.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

enum command : int { load = 256, unload };

bool is_confirmed(window_id owner, std::u32string text) {
    return dlg_message_box(owner, {.caption = U"Explorer",
                                   .text = std::move(text),
                                   .buttons = box_buttons::yes_no,
                                   .icon = box_icon::question}) == box_result::yes;
}

// "the Acme Type Library", whether or not its name says that it is one.
std::u32string name_of(const tlib_library& library) {
    constexpr std::u16string_view ending = u"Type Library";
    std::u16string name = library.name;
    const std::size_t rest = name.size() - std::min(name.size(), ending.size());
    if (rt_wcsicmp(name.substr(rest), ending) != 0) name.append(u" ").append(ending);
    return U"the " + utf32_from_utf16(name);
}

void tlib_unload_by_libid(window_id owner, const std::string& id) {
    const tlib_library_ref library = tlib_find_loaded(utf16_from_utf8(id));
    if (!library || !is_confirmed(owner, U"Do you want to unload " + name_of(*library) + U"?")) return;
    if (tlib_is_in_use(library) &&
        !is_confirmed(owner, U"This Type Library is in use. Do you want to unload it anyway?"))
        return;
    tlib_unload(library);
}

} // namespace

node_menu tlib_commands_for(std::u16string_view path, int kind) {
    const bool is_registered = kind == type_node::registered_library;
    const tlib_library_ref library = is_registered ? tlib_registered_by_text(path) : tlib_place_of(path).library;
    if (!library || (!is_registered && kind != type_node::library)) return {};
    const bool is_loaded = bool(tlib_find_loaded(utf16_from_utf8(library->id)));
    return {{{.id = load, .text = U"&Load", .enabled = !is_loaded},
             {.id = unload, .text = U"&Unload", .enabled = is_loaded}},
            [library](window_id tree, int command) {
                const window_id owner = os_top_level(tree);
                if (command == unload)
                    tlib_unload_by_libid(owner, library->id);
                else if (is_confirmed(owner, U"Do you want to load " + name_of(*library) + U"?"))
                    tlib_find_or_load(library);
                expl_refresh_all();
            }};
}

} // namespace zalvor
