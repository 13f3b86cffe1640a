// Libraries of types in the explorer: all that a library has, each thing once, and what is said of it.
#include "com/types/loaded_libraries.h"
#include "com/types/type_reader.h"
#include "ide/typelibs/type_lists.h"
#include "ide/typelibs/type_nodes.h"
#include "runtime/text/utf.h"

#include <gtest/gtest.h>

using namespace zalvor;

namespace {

// Names may contain what stands between them in a path.
constexpr char description[] = R"({name: 'Acme/Sizes', id: '{1}',
  interfaces: [{name: 'ISize', members: [
    {name: 'Grow', id: 1, result: 'VT_R8', parameters: [['by', 'VT_PTR to VT_I4'], ['[note]', 'VT_BSTR']], help: 'Grows'},
    {name: 'Item', id: 0, how: 'get', result: 'Unit', parameters: [['at', 'VT_I4']]},
    {name: 'Item', id: 0, how: 'put', parameters: [['at', 'VT_I4'], ['to', 'Unit']]},
    {name: 'area', id: 3, property: 'VT_R8'}]}],
  events: [{name: 'SizeEvents', members: [{name: 'Grown', id: 1}]}],
  enums: [{name: 'Unit', constants: [['metre', 1], ['below', -2, 'deep']]}],
  classes: [{name: 'acme.Size'}]})";

// Lists the nodes depth first, with one more space for each level and a star behind a bold one.
// The kind of a node goes along with its path, since the children are asked for by both.
std::string outline(const node_provider& of, const std::u16string& path, int kind, const std::string& indent) {
    std::string text;
    for (const tree_node& node : of.children(path, kind)) {
        text += indent + utf8_from_utf32(node.text) + (node.is_bold ? "*\n" : "\n");
        if (node.may_open)
            text += outline(of, wstree_path_below(path, char16_t(of.separator), node.text), node.kind, indent + " ");
    }
    return text;
}

// Puts | behind each cell, empty ones too, so that a missing value can be told from a missing
// cell.
std::string shown(const std::u16string& path, int kind) {
    std::string text;
    for (const std::vector<std::u32string>& row : tlib_table_of(path, kind).rows) {
        for (const std::u32string& cell : row) text += utf8_from_utf32(cell) + "|";
        text += "\n";
    }
    return text;
}

TEST(type_nodes, show_each_thing_in_a_library_once) {
    std::u16string fault;
    tlib_find_or_load(tlib_read_text(description, fault));
    const node_provider provider = expl_typelib_provider();
    // The kinds that the tree gives to its nodes; the tables are asked for directly here, without
    // walking down to them.
    constexpr int library = 311, one_enum = 317, method = 326, properties = 327;
    // The slash inside Acme/Sizes is written like the separators around it, so the lookup must
    // find the library's name across it.
    const std::u16string path = u"TypeLibs/Loaded Libraries/Acme/Sizes";
    // Item is declared twice, for get and put, but shows once, and bold as the member with id 0.
    // The small area stands before Item, which plain order of characters would not give. The class
    // declares nothing but its name, yet the interface and the event set appear below it.
    EXPECT_EQ(outline(provider, path, library, ""), R"(Object CoClasses
 acme.Size
  Event Sets
   SizeEvents
    Events
     Grown
  Interfaces
   ISize
    Methods
     Grow
    Properties
     area
     Item*
Objects
 ISize
  Methods
   Grow
  Properties
   area
   Item*
Enums
 Unit
Event Sets
 SizeEvents
  Events
   Grown
)");
    EXPECT_EQ(shown(path + u"/Enums/Unit", one_enum), "metre|1||\nbelow|-2|deep|\n");
    // The table keeps what the tree has merged: Item has a row for each way of access. The number
    // counts the parameters, so Put has 2, and an empty cell shows that it has no result.
    EXPECT_EQ(shown(path + u"/Objects/ISize/Properties", properties),
              "area|Property|0|VT_R8|\nItem|Get|1|Unit|\nItem|Put|2||\n");
    // A pointer is reported as going both in and out. The brackets around note mark it as optional
    // and are not part of its name.
    EXPECT_TRUE(shown(path + u"/Objects/ISize/Methods/Grow", method)
                    .ends_with("Arguments:|\nby|VT_PTR to VT_I4|[in],[out]|\nnote|VT_BSTR|[Optional],[in]|\n"));
    // The library is found by its id. Once it is unloaded the same path has no children, and later
    // tests do not see it.
    tlib_unload(tlib_find_loaded(u"{1}"));
    EXPECT_EQ(outline(provider, path, library, ""), "");
}

} // namespace
