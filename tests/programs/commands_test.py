"""Each command of the session is chosen once, from a menu and where it makes sense. It does what it promises, as far as
that is quickly seen, and the session goes on."""
import re

from desktop import DesktopTest, until
from harness import PATIENCE, TOP

TABLE = (TOP / "src/gui/properties/session_commands.inc").read_text()
COMMANDS = {name for name, rule in re.findall(r'"\[(\w+)\]", \w+, .*, ([\w:<>]+), "', TABLE) if rule != "never"}

SESSION, ASKS = "./w.zws - Zalvor Tembor-64", "./w.zws asks"
PRINT, COLOURS, BIND = "Zalvor Tembor-64 Print", "Zalvor Tembor-64 Colour Schemes", "Create bound file"

# What is typed before, and what comes: the title of a window, [a text] in the log, {a text} there once the session answers
# again, or PAGE in the browser. None: nothing that is quickly seen. Then the keys that are pressed before, if any.
PAGE = object()
LINK = 90, 136  # the third line of the log, where the mouse is
LOG = 350, 136  # between the stack, which docks on the left, and an editor
IN_LOG = {
    "OpenLink": ("⍝ http://example.org\n", PAGE),
    "CopyLink": ("", None),
    "WSClear": ("", ASKS),
    "WSLoad": ("", "Load Workspace"),
    "WSXLoad": ("", "XLoad Workspace"),
    "WSSave": ("", {" saved "}),
    "WSSaveAs": ("", "Save Workspace"),
    "WSCopy": ("", "Copy Workspace"),
    "WSDrop": ("", "Drop Workspace"),
    "Exit": ("", "Zalvor Tembor-64"),
    "SELoad": ("", "Load Session"),
    "SESave": ("", None),
    "SESaveAs": ("", "Save Session"),
    "NewLog": ("", ASKS),
    "OpenLog": ("", "Load Log"),
    "SaveLog": ("", None),
    "SaveLogAs": ("", "Save Log"),
    "UndoTyping": ("typed", None),
    "RedoTyping": ("typed", None, "ctrl+z"),
    "Undo": ("", ["next\n      next"]),
    "Redo": ("", None, "ctrl+Up"),
    "Cut": ("cut", None, "shift+Home"),
    "Paste": ("pasted", ["pasted"], "shift+Home", "ctrl+x"),
    "PasteUnicode": ("once more", ["once more"], "shift+Home", "ctrl+x"),
    "PasteAnsi": ("again", ["again"], "shift+Home", "ctrl+x"),
    "Copy": ("copied", None, "shift+Home"),
    "SelectAll": ("", None),
    "Move": ("", None),
    "Delete": ("", None),
    "Find": ("", "Find"),
    "Replace": ("", "Find / Replace"),
    "EditTextFile": ("", "Open source file"),
    "AlignComments": ("", None),
    "NextOutline": ("", None),
    "Execute": ("⌽'desserts'", {"\nstressed\n"}),
    "Trace": ("f", None),
    "Debugger": ("", None),
    "Reset": ("", {")RESET"}),
    "Resume": ("stops\n", {"\nresumed\n"}),
    "Interrupt": ("⎕DL 600\n", {"\nINTERRUPT\n"}),
    "ObjStop": ("f", None),
    "ClearTSM": ("", ASKS),
    "DisableTraps": ("", None),
    "DisableTrapsAtSuspension": ("", None),
    "ThreadsPauseAll": ("", None),
    "ThreadsResumeAll": ("", None),
    "ThreadsRestartAll": ("", None),
    "ThreadsAutoRefresh": ("", None),
    "ThreadsPauseOnError": ("", None),
    "ObjProps": ("f", "#.f - Properties"),
    "ObjCopy": ("v", None),
    "ObjPaste": ("v", None),
    "ObjDelete": ("v", ASKS),
    "ObjPrint": ("f", PRINT),
    "PrintFnsInNS": ("", PRINT),
    "MakeExe": ("", BIND),
    "MakeAssembly": ("", BIND),
    "ReExport": ("", BIND),
    "MakeMemoryAssembly": ("", {"2100⌶0\n1\n"}),
    "CloseAppDomain": ("", {"2101⌶0\n1\n"}),
    "Explorer": ("", "./w.zws Exploring [# (Global Scope)]"),
    "WSSearch": ("", "Find Objects"),
    "Status": ("", None),
    "AutoStatus": ("", None),
    "LanguageBar": ("", None),
    "Threads": ("", "Threads"),
    "TokenPool": ("", "Token Pool"),
    "EventViewer": ("", "Spy (Events as They Are Raised)"),
    "FindWindow": ("", "Find Object"),
    "ResetDocking": ("", {"next"}),
    "Ontop": ("", None),
    "ExposeSession": ("", None),
    "ExposeRoot": ("", None),
    "ExposeGui": ("", None),
    "Configure": ("", "Zalvor Tembor-64 Configuration"),
    "ChooseColours": ("", COLOURS),
    "ChooseColors": ("", COLOURS),
    "PrintLog": ("", PRINT),
    "PrintSetup": ("", "Zalvor Tembor-64 Print Configuration"),
    "About": ("", "About Zalvor Tembor-64"),
    **{name: ("⎕IO", PAGE) for name in (
        "Help", "ObjHelp", "DocCenter", "WelcomeHelp", "LangHelp", "SeshHelp", "GUIHelp", "RelNotes", "ReadMe",
        "ZalvorWeb", "GettingStarted", "ZalvorEmail")},
    "Stack": ("", None),
}
# Likewise the keys that are pressed before in an editor, where the cursor is at the start of a class.
IN_EDITOR = {
    "LineNumbers": (None,),
    "FunctionLineNumbers": (None,),
    "Reformat": (None,),
    "Open": (None,),
    "AddAsField": (None, "ctrl+End", "Up"),
    "AddAsProperty": (None, "ctrl+End", "Up"),
    "AddAsMethod": (None, "ctrl+End", "Up"),
    "MoveToClass": (None, "ctrl+End", "Up"),
    "ChangeEditorType": ("Zalvor Tembor-64",),
    "Edit": (None,),
    "Editor": (None,),
    "Abort": (ASKS,),
    "CloseAll": (ASKS,),
}
ENDS = {"Off", "Continue"}
HAS_NO_PAGE = {"LicenceHelp"}  # unless somebody adds one

WORKSPACE = r"""
⎕FX'next' 'at←at+1' '⎕SE.mb.q.x.onSelect←at⊃names' '(⍕at)⎕NPUT''answer'' 1'
⎕FX'begin' 'names←⊃⎕NGET''names'' 1' 'at←0' '''⎕SE.mb.q''⎕WC''Menu'' ''&Q''' '''⎕SE.mb.q.x''⎕WC''MenuItem'' ''X''' 'keys←(''next'',⊂''ER'')⎕PFKEY 8'
⎕FX'stops' '⍬' '⎕←''resumed'''
{}2 ⎕STOP'stops'
⎕FX'f' '⍬'
v←⍳3
⎕FIX ':Class C' ':Field a←1' '∇ r←m x' ':Access Public' 'r←x' '∇' ':EndClass'
⎕LX←'begin'
{}0 ⎕SAVE'w'
"""


class CommandsTest(DesktopTest):
    promised = set()

    def open(self):
        self.chosen = []
        self.addCleanup(lambda: self.session.returncode == 0 or print("chosen last:", *self.chosen[-2:]))
        browser = self.folder / "xdg-open"
        browser.write_text(f"#!/bin/sh\ntouch {self.folder}/page\n")
        browser.chmod(0o755)
        self.run_script(WORKSPACE)
        (self.folder / "names").write_text("\n".join(f"[{name}]" for name in [*IN_LOG, *IN_EDITOR, "Off"]) + "\n")
        self.session = self.start(
            "+s", "w.zws", "ShowStatusOnError=0", r"Captions\MESSAGEBOX={WSID} asks", "ZalvorWebSite=example.org",
            "ZalvorGettingStartedURL=example.org", "ZalvorEmailAddress=ann@example.org",
            env={**self.desktop.env, "HOME": str(self.folder), "XDG_DATA_HOME": "", "XDG_CONFIG_HOME": "",
                 "PATH": f"{self.folder}:/usr/bin:/bin"})
        self.window = self.desktop.window(SESSION)
        self.desktop.run("setxkbmap", "us,apl", "-option", "grp:switch")

    def begin(self, name, count):
        """The first that fails ends the test: the later ones would only wait in vain."""
        self.chosen.append(name)
        self.next(count)

    def next(self, count):
        """The session answers, and the menu's entry stands for the next command."""
        self.desktop.do("windowactivate", "--sync", self.window)
        self.desktop.click(self.window, *LOG)
        self.desktop.keys("ctrl+End", "shift+Home", "Delete", "F8")
        self.wait_for("answer", f"{count}\n")
        for words in self.promised:
            until(lambda: words in self.text(), words)  # the clipboard may still hold an earlier text
        self.promised = set()

    def wait_for(self, name, contents):
        file = self.folder / name
        until(lambda: file.exists() and file.read_text() == contents, f"{contents.strip()} in the file {name}")
        file.unlink()

    def text(self):
        """Only while nothing runs, or it might come late."""
        self.desktop.keys("ctrl+a", "ctrl+c", "ctrl+End")
        return self.desktop.run("xclip", "-selection", "clipboard", "-o") + "\n"

    def choose(self):
        closed = self.desktop.open_menu(lambda: self.desktop.keys("alt+q"))
        self.desktop.keys("Return")
        return closed

    def sees(self, expected, closed):
        if expected is None:
            until(lambda: self.desktop.count_windows() == closed, "the menu's end")
        elif expected is PAGE:
            self.wait_for("page", "")
        elif isinstance(expected, str):
            self.desktop.window(expected)
            self.desktop.keys("Escape")  # what is typed before it has gone would be for nobody
            until(lambda: self.desktop.do("getactivewindow", "getwindowname") != expected, f"the end of {expected}")
        elif isinstance(expected, list):
            until(lambda: expected[0] in self.text(), expected[0])
        else:
            self.promised = expected

    def test_each_command_does_what_it_promises(self):
        self.assertEqual(COMMANDS, {*IN_LOG, *IN_EDITOR, *ENDS, *HAS_NO_PAGE})
        self.open()
        for count, (name, (typed, expected, *keys)) in enumerate(IN_LOG.items(), 1):
            self.begin(name, count)
            self.desktop.do("type", "--delay", 12, typed.rstrip("\n"))
            self.desktop.keys(*["Return"] * typed.endswith("\n"), *keys)
            self.desktop.point_at(self.window, LINK[0] + 8, LINK[1])
            self.sees(expected, self.choose())
        for count, (name, (expected, *keys)) in enumerate(IN_EDITOR.items(), len(IN_LOG) + 1):
            self.begin(name, count)
            self.desktop.do("type", "--delay", 12, "⎕ED'C' ⋄ 'C'⎕NPUT'opened' 1")
            self.desktop.keys("Return")
            self.wait_for("opened", "C\n")
            self.desktop.keys("ctrl+Home", *keys)
            self.sees(expected, self.choose())
        self.next(len(IN_LOG) + len(IN_EDITOR) + 1)
        self.choose()
        self.desktop.window(ASKS)  # whether the changed class is to be saved
        self.desktop.keys("alt+n")
        self.assertEqual(self.session.wait(timeout=PATIENCE), 0)

    def test_a_session_can_be_continued(self):
        self.open()
        self.desktop.open_menu(lambda: self.desktop.keys("alt+f"))
        self.desktop.keys("t")
        self.assertEqual(self.session.wait(timeout=PATIENCE), 0)
        self.assertTrue((self.folder / "CONTINUE.zws").exists())
