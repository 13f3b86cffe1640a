#include "gui/properties/session_actions.h"

#include "gui/objects/object_set.h"
#include "gui/objects/object_tree.h"
#include "gui/properties/bindings.h"
#include "memory/values/pockutil.h"
#include "runtime/text/text.h"
#include "session/keys/desktop_keys.h"
#include "session/keys/key_names.h"

#include <algorithm>

namespace zalvor {

namespace {

// The numbers are known outside, and two names may share one.
constexpr session_action actions[] = {
    {61464, u"[About]"},
    {61456, u"[SELoad]"},
    {61457, u"[SESave]"},
    {61458, u"[SESaveAs]"},
    {61444, u"[WSClear]"},
    {61445, u"[WSLoad]"},
    {61459, u"[WSXLoad]"},
    {61446, u"[WSSave]"},
    {61447, u"[WSSaveAs]"},
    {61448, u"[WSCopy]"},
    {61449, u"[WSDrop]"},
    {61450, u"[Continue]"},
    {61451, u"[Off]"},
    {61452, u"[Edit]", U"ED"},
    {61453, u"[Off]"},
    {61454, u"[Abort]", U"QT"},
    {61460, u"[ObjDelete]"},
    {61465, u"[Help]"},
    {61467, u"[Undo]", U"BK"},
    {61468, u"[Redo]", U"FD"},
    {61469, u"[Cut]", U"CT"},
    {61470, u"[Paste]", U"PT"},
    {61481, u"[PasteUnicode]"},
    {61480, u"[PasteAnsi]"},
    {61471, u"[Copy]", U"CP"},
    {61472, u"[Move]", U"MV"},
    {61473, u"[Delete]", U"DK"},
    {61474, u"[Open]", U"OP"},
    {61478, u"[Find]", U"SC"},
    {61479, u"[Replace]", U"RP"},
    {61482, u"[Edit]", U"ED"},
    {61483, u"[Trace]", U"TC"},
    {61484, u"[Execute]", U"ER"},
    {61476, u"[Reformat]", U"RD"},
    {61485, u"[Interrupt]"},
    {61486, u"[ObjCopy]"},
    {61487, u"[ObjPaste]"},
    {61488, u"[ToolsShow]"},
    {61489, u"[ToolsAuto]"},
    {61490, u"[LineNumbers]", U"LN"},
    {61530, u"[FunctionLineNumbers]", U"LN"},
    {61491, u"[Configure]"},
    {61493, u"[Ontop]"},
    {61495, u"[Explorer]"},
    {61529, u"[LanguageBar]"},
    {61496, u"[ObjProps]"},
    {61497, u"[WSSearch]"},
    {61498, u"[ClearTSM]"},
    {61499, u"[CloseAll]"},
    {61500, u"[Status]"},
    {61512, u"[EventViewer]"},
    {61574, u"[Threads]"},
    {61572, u"[Debugger]"},
    {61575, u"[TokenPool]"},
    {61573, u"[Stack]"},
    {61522, u"[DisableTraps]"},
    {61543, u"[DisableTrapsAtSuspension]"},
    {61513, u"[ZalvorWeb]"},
    {61515, u"[ZalvorEmail]"},
    {61501, u"[AutoStatus]"},
    {61502, u"[ChooseColors]"},
    {61502, u"[ChooseColours]"},
    {61506, u"[MakeOCX]"},
    {61507, u"[AutoMakeOCX]"},
    {61509, u"[MakeAssembly]"},
    {61514, u"[MakeMemoryAssembly]"},
    {61511, u"[MakeExe]"},
    {61552, u"[LangHelp]"},
    {61553, u"[SeshHelp]"},
    {61557, u"[LicenceHelp]"},
    {61554, u"[GUIHelp]"},
    {61555, u"[RelNotes]"},
    {61556, u"[DocCenter]"},
    {61558, u"[ReadMe]"},
    {61560, u"[NewLog]"},
    {61562, u"[OpenLog]"},
    {61563, u"[SaveLog]"},
    {61564, u"[SaveLogAs]"},
    {61565, u"[PrintLog]"},
    {61566, u"[PrintSetup]"},
    {61567, u"[PrintFnsInNS]"},
    {61568, u"[ObjPrint]"},
    {61570, u"[Reset]"},
    {61571, u"[Editor]"},
    {61572, u"[Debugger]"},
    {61631, u"[ExposeSession]"},
    {61632, u"[ExposeRoot]"},
    {61634, u"[ExposeGui]"},
    {61510, u"[ResetDocking]"},
    {61625, u"[ThreadsPauseOnError]"},
    {61622, u"[ThreadsResumeAll]"},
    {61621, u"[ThreadsPauseAll]"},
    {61627, u"[ThreadsRestartAll]"},
    {61624, u"[ThreadsAutoRefresh]"},
    {61595, u"[DataBreakpoint]"},
    {61524, u"[ChangeEditorType]", U"CH"},
    {61525, u"[CloseAppDomain]"},
    {61526, u"[ReExport]"},
    {61527, u"[ObjStop]"},
    {61528, u"[ObjHelp]"},
    {61601, u"[AddAsField]"},
    {61602, u"[AddAsProperty]"},
    {61603, u"[AddAsMethod]"},
    {61604, u"[MoveToClass]"},
    {61614, u"[OpenLink]"},
    {61615, u"[CopyLink]"},
    {61617, u"[AlignComments]", U"AC"},
    {61523, u"[SelectAll]", U"SA"},
    {61546, u"[EditTextFile]", U"OF"},
    {61635, u"[NextOutline]", U"MO"},
    {61640, u"[FindWindow]"},
    {61641, u"[GettingStarted]"},
    {61642, u"[WelcomeHelp]"},
    {61643, u"[Resume]", U"RM"},
    {61644, u"[UndoTyping]", U"BK"},
    {61645, u"[RedoTyping]", U"FD"},
};

} // namespace

int sess_action_index_by_name(std::u16string_view name) {
    const auto row =
        std::ranges::find_if(actions, [=](const session_action& a) { return rt_wcsicmp(a.name, name) == 0; });
    return row == std::end(actions) ? -1 : int(row - actions);
}

std::optional<std::u16string_view> sess_action_by_name(std::u16string_view name) {
    const int row = sess_action_index_by_name(name);
    return row < 0 ? std::nullopt : std::optional(actions[row].name);
}

const session_action* gui_object_action(object_number object) {
    const temp_entry bindings{pock_share(gui_bindings(object))};
    for (word i = 0; i < gui_binding_count(bindings.value); ++i) {
        const gui_binding binding = gui_binding_at(bindings.value, i);
        if (binding.action != event_action::system_operation) continue;
        const int row = sess_action_index_by_name(pock_to_u16(binding.callback.get()));
        return row < 0 ? nullptr : &actions[row];
    }
    return nullptr;
}

std::u32string sess_action_key_text(object_number object) {
    const session_action* const bound = gui_object_action(object);
    const keycmd_row* const command = bound ? sess_keycmd_row_by_name(bound->command) : nullptr;
    return command ? sess_menu_key_text(command->code) : U"";
}

void sess_append_action_key_text(object_number object, std::u32string& caption) {
    if (const std::u32string key = sess_action_key_text(object); !key.empty()) caption += U'\t' + key;
}

void sess_set_object_action_check(object_number object, bool checked) {
    const gui_record& record = pock_object_record(object);
    const bool shows_state = record.class_code == gui_class::button || record.class_code == gui_class::tool_button;
    if (!shows_state && record.class_code != gui_class::menu_item) return;
    if (shows_state && record.settings.style_code == gui_style::push) return;
    temp_entry value{pock_from_int(checked)};
    gui_set_one_property(object, shows_state ? prop::state : prop::checked, value);
}

void sess_set_action_check(std::uint16_t identifier, bool checked) {
    for (const object_number object : gui_tree_of(root_object)) {
        const session_action* const bound = gui_is_live(object) ? gui_object_action(object) : nullptr;
        if (bound && bound->identifier == identifier) sess_set_object_action_check(object, checked);
    }
}

} // namespace zalvor
