#include "ide/explorer/metadata_nodes.h"

#include "dotnet/bridge/net_call.h"
#include "memory/values/items.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

constexpr int first_kind = 512, last_kind = 767, picture = 8;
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

} // namespace

node_provider expl_metadata_provider() {
    return {.first_kind = first_kind,
            .last_kind = last_kind,
            .separator = separator,
            .roots =
                [] {
                    return std::vector<tree_node>{{U"MetaData", first_kind, picture, true}};
                },
            .children = nodes_below};
}

} // namespace zalvor
