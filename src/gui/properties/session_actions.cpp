#include "gui/properties/session_actions.h"

#include "runtime/text/text.h"

namespace zalvor {
namespace {

// clang-format off
constexpr std::u16string_view action_names[] = {
    u"[About]", u"[SELoad]", u"[SESave]", u"[SESaveAs]", u"[WSClear]", u"[WSLoad]", u"[WSXLoad]", u"[WSSave]",
    u"[WSSaveAs]", u"[WSCopy]", u"[WSDrop]", u"[Continue]", u"[Off]", u"[Edit]", u"[Abort]", u"[ObjDelete]", u"[Help]",
    u"[Undo]", u"[Redo]", u"[Cut]", u"[Paste]", u"[PasteUnicode]", u"[PasteAnsi]", u"[Copy]", u"[Move]", u"[Delete]",
    u"[Open]", u"[Find]", u"[Replace]", u"[Trace]", u"[Execute]", u"[Reformat]", u"[Interrupt]", u"[ObjCopy]",
    u"[ObjPaste]", u"[ToolsShow]", u"[ToolsAuto]", u"[LineNumbers]", u"[FunctionLineNumbers]", u"[Configure]",
    u"[Ontop]", u"[Explorer]", u"[LanguageBar]", u"[ObjProps]", u"[WSSearch]", u"[ClearTSM]", u"[CloseAll]",
    u"[Status]", u"[EventViewer]", u"[Threads]", u"[Debugger]", u"[TokenPool]", u"[Stack]", u"[DisableTraps]",
    u"[DisableTrapsAtSuspension]", u"[ZalvorWeb]", u"[ZalvorEmail]", u"[AutoStatus]", u"[ChooseColors]",
    u"[ChooseColours]", u"[MakeOCX]", u"[AutoMakeOCX]", u"[MakeAssembly]", u"[MakeMemoryAssembly]", u"[MakeExe]",
    u"[LangHelp]", u"[SeshHelp]", u"[LicenceHelp]", u"[GUIHelp]", u"[RelNotes]", u"[DocCenter]", u"[ReadMe]",
    u"[NewLog]", u"[OpenLog]", u"[SaveLog]", u"[SaveLogAs]", u"[PrintLog]", u"[PrintSetup]", u"[PrintFnsInNS]",
    u"[ObjPrint]", u"[Reset]", u"[Editor]", u"[ExposeSession]", u"[ExposeRoot]", u"[ExposeGui]", u"[ResetDocking]",
    u"[ThreadsPauseOnError]", u"[ThreadsResumeAll]", u"[ThreadsPauseAll]", u"[ThreadsRestartAll]",
    u"[ThreadsAutoRefresh]", u"[DataBreakpoint]", u"[ChangeEditorType]", u"[CloseAppDomain]", u"[ReExport]",
    u"[ObjStop]", u"[ObjHelp]", u"[AddAsField]", u"[AddAsProperty]", u"[AddAsMethod]", u"[MoveToClass]", u"[OpenLink]",
    u"[CopyLink]", u"[AlignComments]", u"[SelectAll]", u"[EditTextFile]", u"[NextOutline]", u"[FindWindow]",
    u"[GettingStarted]", u"[WelcomeHelp]",
};
// clang-format on

} // namespace

std::optional<std::u16string_view> sess_action_by_name(std::u16string_view name) {
    for (const std::u16string_view known : action_names)
        if (rt_wcsicmp(known, name) == 0) return known;
    return {};
}

} // namespace zalvor
