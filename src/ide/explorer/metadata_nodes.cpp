#include "ide/explorer/metadata_nodes.h"

#include "codes/err.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/net_domains.h"
#include "ide/dialogs/text_table.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "parts/dialogs/message_boxes.h"
#include "parts/dialogs/stock_boxes.h"
#include "platform/windows/window.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

// The explorer's tree tells by a node's kind whose it is: 512 to 767 are ours. Metadata.cs gives them to the nodes.
constexpr int first_kind = 512, last_kind = 767, picture = 8; // that of a class
constexpr char32_t separator = U'/';

// Metadata.cs knows what lies where; it answers a text, a kind and whether there is more for each node.
std::vector<tree_node> nodes_below(std::u16string_view path, int) {
    if (!net_load_bridge_library()) return {};
    net_message request, answer;
    net_call(clr_operation::browse, request.text(path), answer);
    std::vector<tree_node> nodes;
    const temp_entry count{answer.next_value()};
    for (std::int64_t left = pock_item_int(count.get(), 0, 0); left > 0; --left) {
        std::u32string text = utf32_from_utf16(answer.next_text());
        const temp_entry kind{answer.next_value()};
        nodes.push_back({std::move(text), int(pock_item_int(kind.get(), 0, 0)), picture, answer.next_flag()});
    }
    return nodes;
}

enum : int { top_kind = first_kind, loaded_kind, assembly_kind };

// The members of a class with their signatures; nothing for what lies above classes.
window_id show_members(window_id pane, std::u16string_view path, int) {
    if (!net_load_bridge_library()) return window_id::none;
    net_message request, answer;
    net_call(clr_operation::describe_node, request.text(path), answer);
    const temp_entry given{answer.next_value()};
    std::vector<std::u32string> cells;
    for (word i = 0; given->is_nested() && i < given->item_count(); ++i)
        cells.push_back(pock_to_u32(given->items()[i].get()));
    if (cells.empty()) return window_id::none;
    constexpr int list_id = 405, kind_width = 150, signature_width = 600;
    const window_id list = os_create_window({.kind = window_kind::list_view, .parent = pane, .id = list_id}, {});
    if (list != window_id::none)
        show_text_table(list, {{U"Member", kind_width}, {U"Signature", signature_width}}, cells);
    return list;
}
enum : int { load_assembly = 256, unload_assembly };

std::u32string load(const std::u32string& file) { // empty, or why it can't be loaded
    net_message request, answer;
    net_call(clr_operation::load_to_browse, request.text(utf16_from_utf32(file)), answer);
    return utf32_from_utf16(answer.next_text());
}

void net_browse_assembly(window_id owner) {
    const auto chosen = dlg_answer_of(os_file_box(owner, {.purpose = file_purpose::open,
                                                          .title = U"Browse .NET Assembly",
                                                          .filters = {{U".NET Assemblies (*.dll)", U"*.dll"}},
                                                          .must_exist = true}));
    if (!chosen || chosen->paths.empty()) return;
    std::u32string why;
    const std::uint32_t error = err_guard([&] { why = load(chosen->paths.front()); });
    if (error == 0 && why.empty()) return;
    dlg_message_box(owner, {.caption = U"Browse .NET Assembly",
                            .text = U"The assembly could not be loaded. The error reported was: \"" + why + U'"',
                            .icon = box_icon::error});
}

void unload(std::u16string_view name) {
    net_message request, nothing;
    request.text(name);
    err_guard([&] { net_call(clr_operation::unload_from_browser, request, nothing); });
}

node_menu commands_for(std::u16string_view path, int kind) {
    if (kind == top_kind)
        return {.items = {{.id = load_assembly, .text = U"&Load Assembly..."}},
                .run = [](window_id tree, int) { net_browse_assembly(os_top_level(tree)); }};
    if (kind != assembly_kind) return {};
    const std::u16string name(path.substr(path.rfind(separator) + 1));
    return {.items = {{.id = unload_assembly, .text = U"&Unload"}}, .run = [name](window_id, int) { unload(name); }};
}

} // namespace

node_provider expl_metadata_provider() {
    return {.first_kind = first_kind,
            .last_kind = last_kind,
            .separator = separator,
            .roots = [] { return std::vector<tree_node>{{U"MetaData", first_kind, picture, true}}; },
            .children = nodes_below,
            .stays = [](int kind) { return kind > loaded_kind; },
            .show = show_members,
            .commands = commands_for};
}

} // namespace zalvor
