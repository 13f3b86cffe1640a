// The assemblies of .NET in the explorer.
#include "dotnet/net_domains.h"
#include "ide/explorer/metadata_nodes.h"
#include "platform/windows/controls/view_controls.h"
#include "platform/windows/window.h"
#include "runtime/text/utf.h"
#include "spaces/wsinit.h"

#include <gtest/gtest.h>

using namespace zalvor;

namespace {

// Goes down depth first, with one more space of indent for a level. The path grows by the text of
// the node, and the node's own kind goes along with it, because the provider needs both to find
// the children. A node that may open but has no children leaves just its own line.
std::string outline(const node_provider& of, const std::u16string& path, int kind, const std::string& indent = "") {
    std::string text;
    for (const tree_node& node : of.children(path, kind)) {
        text += indent + utf8_from_utf32(node.text) + "\n";
        if (node.may_open)
            text += outline(of, wstree_path_below(path, char16_t(of.separator), node.text), node.kind, indent + " ");
    }
    return text;
}

TEST(metadata_nodes, show_a_class_with_its_members) {
    ws_init_workspace();
    if (!net_load_bridge_library()) GTEST_SKIP() << "without .NET";
    // The provider is asked with a path and one of these kinds; a path alone doesn't tell it what
    // to list.
    constexpr int a_class = 518, an_enum = 522, method = 524;
    const std::u16string spaces = u"MetaData/Loaded Metadata/mscorlib/Modules/mscorlib.dll/Namespaces/";
    const node_provider provider = expl_metadata_provider();
    EXPECT_EQ(
        outline(provider, spaces + u"System.Collections/Classes/DictionaryBase", a_class),
        "Methods\n Clear\n CopyTo\n GetEnumerator\nProperties\n Count\nBase Class\n Object\n  Constructors\n   Object\n"
        "  Methods\n   Equals\n   GetHashCode\n   GetType\n   ReferenceEquals\n   ToString\n"); // Equals is there twice
    // The names are sorted by letter, not by value, or Sunday, which is 0, would come first.
    EXPECT_TRUE(outline(provider, spaces + u"System/Enums/DayOfWeek", an_enum).starts_with("Fields\n Friday\n"));

    const window_id pane = os_create_window({.kind = window_kind::plain}, {});
    // The outline shows Equals once, while the list made for that node has a row for both of its
    // forms, the one with one argument and the static one with two.
    const window_id list = provider.show(
        pane, spaces + u"System.Collections/Classes/DictionaryBase/Base Class/Object/Methods/Equals", method);
    ASSERT_TRUE(os_is_window(list));
    EXPECT_EQ(os_control<list_view_control>(list)->count(), 2);
    // For this kind there is no list to show, and the caller gets no window.
    EXPECT_EQ(provider.show(pane, spaces + u"System.Collections", a_class), window_id::none);
    os_destroy_window(pane);
}

} // namespace
