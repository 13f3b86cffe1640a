// Object Properties of an OLEServer: what is chosen and typed there is what other programs see.
#include "core/doors/callin.h"
#include "ide/dialogs/dialog_table.h"
#include "ide/properties/member_pages.h"
#include "ide/properties/net_member_pages.h"
#include "memory/values/pockutil.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/input.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "spaces/wsinit.h"

#include <gtest/gtest.h>

using namespace zalvor;

namespace {

// Those without a number count on from the one before, so candidates is 410 and exported 411. The
// type field belongs to the editor window inside the page, not to the page itself.
enum item_id : int {
    add_export = 408,
    remove_export,
    candidates,
    exported,
    help_text = 451,
    signature = 24,
    type_field = 102
};

std::string shown(const char* expression) {
    const temp_entry value{exec_execute_c_string(expression)};
    return pock_to_utf8(value.get());
}

// The message goes to the page as if the button had sent it, and what it set off is finished
// before the test looks at the result.
void press(window_id page, int button) {
    os_send(page, msg::clicked{dlg_item(page, button)});
    os_dispatch_until_idle();
}

// Setting the text is followed by the message that tells the editor of a change, as after typing.
void type(window_id editor, std::u32string_view name_of_type) {
    dlg_set_text(editor, type_field, name_of_type);
    os_send(editor, msg::text_changed{dlg_item(editor, type_field)});
}

TEST(member_pages, change_what_other_programs_see) {
    ws_clear_workspace();
    exec_execute_c_string("'S'⎕WC'OLEServer'");
    exec_execute_c_string("S.⎕FX¨('r←Add n' 'r←n')('r←Two' 'r←2')");
    // A plain window takes the part of the property sheet here, as the parent of the page.
    const window_id sheet = os_create_window({.kind = window_kind::plain, .visible = true}, {});
    const window_id page = props_functions_page(sheet, {.name = u"#.S"});
    const window_id editor = dlg_item(page, signature);
    // Add is the chosen function without any click, so the help text and the type below are meant
    // for it.
    EXPECT_EQ(dlg_text(page, exported), U"Add");

    dlg_set_text(page, help_text, U"Adds up");
    type(editor, U"VT_R8");
    EXPECT_TRUE(props_apply_member(page));
    // ∊ runs the parts together: the help text, the type of the result, then name and type of the
    // argument. Param1 and VT_VARIANT are there though nothing was typed for the argument.
    EXPECT_EQ(shown("∊S.GetMethodInfo'Add'"), "Adds upVT_R8Param1VT_VARIANT");

    type(editor, U"VT_NOTHING"); // it can't be saved, and stays as it was
    EXPECT_FALSE(props_apply_member(page));
    // A type that can be saved is put back, so that the refused one isn't in the field any more
    // when the buttons are pressed.
    type(editor, U"VT_I4");

    press(page, remove_export);
    EXPECT_EQ(shown("∊S.ExportedFns"), "Two");
    EXPECT_EQ(dlg_text(page, candidates), U"Add");
    press(page, add_export);
    // Add has come back behind Two, so the list doesn't keep its former order.
    EXPECT_EQ(shown("∊S.ExportedFns"), "TwoAdd");
    os_destroy_window(sheet);
}

TEST(member_pages, change_what_dotnet_sees) {
    // Hides the outer item_id only as a type name; candidates, add_export and signature still come
    // from there.
    enum item_id : int { is_getter = 455, property_name = 458, is_exported = 459 };
    ws_clear_workspace();
    // No value comes back where the object can't be made, and then there is nothing to test.
    if (!temp_entry{exec_execute_c_string("'T'⎕WC'NetType'")}) GTEST_SKIP() << "without .NET";
    exec_execute_c_string("T.⎕FX¨('r←Size' 'r←2')('Run' '')");
    const window_id sheet = os_create_window({.kind = window_kind::plain, .visible = true}, {});
    const window_id page = props_net_functions_page(sheet, {.name = u"#.T"});
    dlg_set_text(page, candidates, U"Size");
    press(page, add_export);
    type(dlg_item(page, signature), U"System.Int32");
    dlg_check(page, is_getter, true);
    dlg_set_text(page, property_name, U"Length");
    EXPECT_TRUE(props_apply_member(page));
    // Again run together: Virtual, Public, the type of the result, PropGet from the checked box,
    // and the name of the property.
    EXPECT_EQ(shown("∊T.GetMethodInfo'Size'"), "VirtualPublicSystem.Int32PropGetLength");

    // The page of the single function is opened after the other one has applied its changes, so
    // its box must show Size as exported already.
    const window_id own = props_own_net_member_page(sheet, {.name = u"#.T.Size"});
    EXPECT_TRUE(dlg_checked(own, is_exported));
    press(own, is_exported);
    EXPECT_TRUE(props_apply_member(own));
    // Only Public has gone; type, getter and property name outlast the withdrawn export.
    EXPECT_EQ(shown("∊T.GetMethodInfo'Size'"), "VirtualSystem.Int32PropGetLength");
    os_destroy_window(sheet);
}

} // namespace
