"""A remote editor drives a session: without any window, and beside one."""
import os
import subprocess
import unittest

from desktop import DesktopTest
from harness import PATIENCE, PROGRAM, ProgramTest, until
from remote_editor import RemoteEditor


class Link(ProgramTest):
    def spawn(self, *arguments, **settings):
        self.path = self.folder / "link"
        environment = {**os.environ, "HOME": str(self.folder), "VIMO_INIT": str(self.path), **settings}
        session = subprocess.Popen([PROGRAM, *arguments], cwd=self.folder, env=environment, stdin=subprocess.DEVNULL,
                                   stdout=subprocess.PIPE, stderr=subprocess.STDOUT)
        self.addCleanup(session.__exit__, None, None, None)
        self.addCleanup(session.kill)
        return session

    def live_a_day(self, editor):
        self.assertEqual(editor.run("2+3"), "5\n")
        window = editor.edit("mean")
        self.assertFalse(editor.save(window, ["r←mean x y z", "r←(+/x)÷≢y"]))
        self.assertEqual(len(editor.questions), 1)
        self.assertTrue(editor.save(window, ["r←mean x", "r←(+/x)÷≢y"]))
        self.assertIn("VALUE ERROR", editor.run("mean 1 2 6"))
        self.assertTrue(editor.save(window, ["r←mean x", "r←(+/x)÷≢x", "r←⌊r"], stop=[2]))
        editor.run("→")
        self.assertIn("mean[2]", editor.run("mean 1 2 7"))
        self.assertEqual(editor.step(0, "Continue"), "3\n")
        editor.close(window)

        offer = editor.ask("GetAutocomplete", line="mea", pos=3, win=0, token=9)
        self.assertEqual((offer["token"], offer["skip"], offer["options"]), (9, 3, ["mean"]))
        script = editor.edit("Shop")
        editor.save(script, [":Namespace Shop", "medal←3", "∇ r←meter x;mesh", "∇", ":EndNamespace"])
        offer = editor.ask("GetAutocomplete", line="me", pos=2, win=script, token=9)
        self.assertEqual(offer["options"], ["medal", "meter", "mean"])  # its own come first
        editor.close(script)
        editor.run(")ERASE Shop")
        editor.run("table←2 2⍴⍳4 ⋄ endless←{⍵ ⍵}⍣60⊢1")
        editor.send("GetValueTip", line="endless", pos=2, win=0, token=0)  # takes too long, and is given up
        self.assertEqual(editor.ask("GetValueTip", "ValueTip", line="table", pos=2, win=0, token=1)["tip"], ["1 2", "3 4"])
        editor.run(")ERASE endless")
        root = editor.ask("TreeList", nodeId=0)["nodeIds"][0]
        names = editor.ask("TreeList", nodeId=root)
        self.assertEqual(dict(zip(names["names"], names["classes"])), {"mean": 3.1, "table": 2.1})

        editor.send("Execute", text=":While 1 ⋄ :EndWhile\n")
        editor.wait("EchoInput")
        state = editor.ask("GetEngineState", ClientToken="now")  # while it computes
        self.assertEqual((state["ClientToken"], len(state["Threads"])), ("now", 1))
        editor.send("StrongInterrupt")
        self.assertIn("INTERRUPT", editor.output())

    def test_a_day_without_a_window(self):
        session = self.spawn(VIMO_SPAWNED="1", DISPLAY="", QT_QPA_PLATFORM="")
        editor = RemoteEditor(self.path)
        self.assertEqual(self.path.stat().st_mode & 0o077, 0)
        self.live_a_day(editor)
        editor.send_bytes(b"\0\0\1\0[")  # he hangs up in mid-sentence,
        editor.link.close()
        again = RemoteEditor(self.path)  # and comes back
        self.assertIn("2+3", "".join(again.ask("GetLog")["result"]))
        again.run("⍬ ⎕STOP 'mean'")
        self.assertEqual(again.run("mean 4 6"), "5\n")
        again.send("Exit", code=5)
        self.assertEqual(session.wait(PATIENCE), 5)
        self.assertFalse(self.path.exists())

    def test_a_day_beside_the_window(self):
        self.spawn("+s")
        self.live_a_day(RemoteEditor(self.path))

    def test_a_new_caller_takes_the_place_of_the_old_one(self):
        self.spawn(VIMO_SPAWNED="1")
        editor = RemoteEditor(self.path)
        self.spawn(VIMO_SPAWNED="1").wait(PATIENCE)  # looks whether somebody listens there: that is no call
        window = editor.edit("f")
        editor.send("SaveChanges", win=window, text=["r←f x y z"])
        editor.receive_until(b"OptionsDialog")  # which nobody answers
        again = RemoteEditor(self.path)
        self.assertEqual(again.run("2+2"), "4\n")
        again.run("⎕FX'deep n' ':If n=0' 'stop' ':EndIf' 'deep n-1' ⋄ deep 100000")
        self.assertEqual(len(again.ask("GetSIStack")["stack"]), 1000)

    def test_who_comes_back_can_interrupt(self):
        self.spawn(VIMO_SPAWNED="1")
        editor = RemoteEditor(self.path)
        editor.send("Execute", text=":While 1 ⋄ :EndWhile\n")
        editor.wait("EchoInput")
        editor.link.close()
        again = RemoteEditor(self.path)
        again.send("StrongInterrupt")
        self.assertIn("INTERRUPT", again.output())

    def test_lines_that_are_sent_right_after_an_interrupt_all_run(self):
        self.spawn(VIMO_SPAWNED="1")
        editor = RemoteEditor(self.path)
        for _ in range(30):  # now and then both arrive together
            editor.send("StrongInterrupt")
            editor.send("Execute", text="'one'\n'two'\n")
            editor.wait("AppendSessionOutput", until=lambda said: "two" in said["result"])

    def test_a_save_is_answered_once_however_long_the_text_is(self):
        self.spawn(VIMO_SPAWNED="1")
        editor = RemoteEditor(self.path)
        window = editor.edit("f")
        lines = ["r←f x"] + ["r←x  ⍝ " + "long " * 20] * 4000
        editor.send("SaveChanges", win=window, text=lines, stop=[2], trace=[5, 7])
        names = []
        while names[-1:] != ["ReplySaveChanges"]:
            names.append(editor.next()[0])
        self.assertLessEqual(names.count("UpdateWindow"), 1)  # without the blanks at the ends of its lines
        self.assertEqual(editor.run("(⎕STOP'f')(⎕TRACE'f')"), " 2  5 7 \n")
        editor.send("ClearTraceStopMonitor", token=4)
        self.assertEqual(editor.wait("ReplyClearTraceStopMonitor"), {"traces": 2, "stops": 1, "monitors": 0, "token": 4})

    def test_what_is_saved_while_a_line_runs_outlives_its_window(self):
        self.spawn(VIMO_SPAWNED="1")
        editor = RemoteEditor(self.path)
        window = editor.edit("f")
        editor.send("Execute", text="{⎕NEXISTS ⍵:⍬ ⋄ ∇ ⍵}'go'\n")
        editor.wait("EchoInput")
        for by in 1, 2:
            editor.send("SaveChanges", win=window, text=["r←f x", f"r←x+{by}"])
        editor.send("CloseWindow", win=window)
        (self.folder / "go").touch()
        editor.wait("CloseWindow")
        self.assertEqual(editor.run("f 40"), "42\n")

    def test_questions_can_be_answered_for_good(self):
        """The editor remembers them by their keys."""
        self.spawn(VIMO_SPAWNED="1")
        editor = RemoteEditor(self.path)
        source = self.folder / "half.aplf"
        source.write_text("r←half x\nr←x÷2\n")
        editor.run(f"2⎕FIX'file://{source}'")
        window = editor.edit("half")
        self.assertTrue(editor.save(window, ["r←half x", "r←x×0.5"]))
        name, asked = editor.questions[-1]
        self.assertEqual((name, asked["text"], asked["questionkey"]),
                         ("TaskDialog", "Save file content:", "SaveFileOptionsExtension:.aplf"))
        self.assertEqual((asked["options"], asked["buttonText"][0].split("\n")[0], asked["buttonText"][-1]),
                         (["Cancel"], "Fix as code in the workspace", "Discard changes"))
        self.assertIn("0.5", source.read_text())
        with source.open("a", encoding="utf-8") as file:  # somebody else; the checksum that programs see is the same
            file.write("⍝x⍝x")
        self.assertTrue(editor.save(window, ["r←half x", "r←x÷4"]))
        changed, overwrite = editor.questions[-2:]
        self.assertEqual((changed[1]["questionkey"], changed[1]["subtext"]),
                         ("", f'The file "{source}" has changed since it was read'))
        self.assertEqual((overwrite[0], overwrite[1]["options"], overwrite[1]["questionkey"]),
                         ("OptionsDialog", ["Yes", "No"], "OverwriteChangedFile"))

    def test_what_it_says_of_the_language(self):
        self.spawn(VIMO_SPAWNED="1")
        editor = RemoteEditor(self.path)
        words = editor.ask("GetSyntaxInformation")
        self.assertEqual((len(words["keywords"]), words["keywords"][0], words["keywords"][-1]), (54, ":If", "::"))
        self.assertFalse([word for group in words.values() for word in group if word in ("", [])])
        self.assertEqual(editor.ask("GetLanguageBar")["entries"][0]["avchar"], "←")
        self.assertIn("#", editor.ask("GetHelpInformation", line="x←⍳5", pos=3)["url"])
        for value, old, rc in (("1", "0", 0), ("2", "1", 2), ("0", "1", 0)):
            option = {"name": "AUTO_PAUSE_THREADS", "value": value}
            self.assertEqual(editor.ask("SetConfiguration", configurations=[option])["configurations"],
                             [{**option, "rc": rc, "old": old}])

    def test_the_state_is_told_while_a_long_result_is_written(self):
        self.spawn(VIMO_SPAWNED="1")
        editor = RemoteEditor(self.path)
        editor.send("Execute", text="5000000 2⍴1\n")
        editor.wait("AppendSessionOutput")
        for token in "first", "second":
            editor.send("GetEngineState", ClientToken=token)
        answers = []
        while len(answers) < 2:
            name, fields = editor.next()
            self.assertNotEqual((name, fields.get("type")), ("SetPromptType", 1))
            if name == "ReplyGetEngineState":
                answers.append(fields["ClientToken"])
        self.assertEqual(answers, ["first", "second"])
        editor.send("StrongInterrupt")
        self.assertIn("INTERRUPT", editor.output())

    def test_texts_of_c_may_end_with_a_zero_and_have_zeros(self):
        self.spawn(VIMO_SPAWNED="1")
        editor = RemoteEditor(self.path)
        editor.send_text(b'["Nothing",{}]\0')
        editor.wait("UnknownCommand")
        editor.send_text(b'["Execute",{"text":"\'a\xc0\x80b\'=\'b\'\\n"}]')
        editor.wait("EchoInput")
        self.assertEqual(editor.output(), "0 0 1\n")

    def test_a_text_may_end_before_the_line_that_failed(self):
        self.spawn(VIMO_SPAWNED="1")
        editor = RemoteEditor(self.path)
        editor.run("_←⎕FX'f' 'a←1' 'b←2' '÷0' ⋄ f")
        window = editor.edit("      ")  # what has stopped
        self.assertEqual(editor.ask("FormatCode", win=window, text=["f"])["text"], [" f"])

    def test_a_definition_may_have_several_lines(self):
        """As in the session's window."""
        self.spawn(VIMO_SPAWNED="1")
        editor = RemoteEditor(self.path)
        editor.send("Execute", text="half←{\n")
        editor.wait("SetPromptType", until=lambda f: f["type"] not in (0, 1))
        editor.send("Execute", text="⍵÷2\n}\n")
        editor.output()
        self.assertEqual(editor.run("half 5"), "2.5\n")

    def test_a_weak_interrupt_lets_the_line_end(self):
        self.spawn(VIMO_SPAWNED="1")
        editor = RemoteEditor(self.path)
        editor.run("a←b←0 ⋄ ⎕FX'f' ':While 1' 'a←b←0' 'a←1 ⋄ a←2 ⋄ b←1' ':EndWhile'")
        editor.send("Execute", text="f\n")
        editor.wait("EchoInput")
        editor.send("WeakInterrupt")
        self.assertIn("f[", editor.output())
        self.assertIn(editor.run("a b"), ("2 1\n", "0 0\n"))

    def test_a_function_is_mended_where_it_stands(self):
        self.spawn(VIMO_SPAWNED="1")
        editor = RemoteEditor(self.path)
        editor.run("_←⎕FX¨('f←{' 'g←{' '÷0×⍵' '}' '1+g ⍵' '}')('h' '÷0')")
        editor.run("f 5")
        window = editor.edit("f")
        editor.save(window, ["f←{", "g←{", "÷⍵", "}", "1+g ⍵", "}"])
        self.assertIn('Call "f" anew', editor.questions[-1][1]["text"])  # g belongs to the call of the old one
        self.assertEqual(editor.run("f 2"), "1.5\n")
        editor.run("h")
        editor.send("Edit", win=0, pos=0, text="      ")  # what has stopped
        self.assertEqual(editor.wait("OpenWindow")["name"], "h")
        editor.run("⎕EX'h'")
        editor.send("Edit", win=0, pos=0, text="      ")
        editor.wait("OptionsDialog", until=lambda f: f["text"] == "Can't Edit: The value of the name has changed")

    def test_a_tracer_closes_while_the_program_goes_on(self):
        self.spawn(VIMO_SPAWNED="1")
        editor = RemoteEditor(self.path)
        editor.run("_←⎕FX'f' '⍬' '⎕DL 600' '⍬'")
        editor.send("Execute", text="f\n", trace=1)
        window = editor.wait("OpenWindow")["token"]
        editor.send("Continue", win=window)
        editor.wait("CloseWindow")
        editor.send("StrongInterrupt")
        self.assertEqual(editor.wait("OpenWindow")["debugger"], 1)  # as before, since it has stopped

    def test_a_line_outlasts_a_step_that_fails(self):
        self.spawn(VIMO_SPAWNED="1")
        editor = RemoteEditor(self.path)
        editor.run("_←⎕FX'f' '{⎕NEXISTS⍵:÷0 ⋄ ∇⍵⊣⎕DL 0.01}''go''⊣''''⎕NPUT''runs'''")
        editor.send("Execute", text="f\n", trace=1)
        editor.send("RunCurrentLine", win=editor.wait("OpenWindow")["token"])
        until((self.folder / "runs").exists, "the step")
        editor.send("Execute", text="⌽'tnes'\n")
        editor.ask("GetEngineState", ClientToken="")  # while it runs
        (self.folder / "go").touch()
        editor.wait("AppendSessionOutput", until=lambda f: "sent" in f["result"])

    def test_a_call_behind_its_last_line_is_marked_at_its_header_and_left(self):
        self.spawn(VIMO_SPAWNED="1")
        editor = RemoteEditor(self.path)

        def marked():
            return editor.wait("SetHighlightLine", until=lambda fields: fields["line"] >= 0)["line"]
        editor.run("log←⍬ ⋄ _←⎕FX'f' 'log,←1' '÷0' ⋄ f")
        editor.send("Execute", text="\n", trace=1)
        window = editor.wait("OpenWindow")["token"]
        self.assertEqual(marked(), 2)
        editor.send("Execute", text="_←⎕FX'f' 'log,←1'\n")
        self.assertEqual(marked(), 0)
        for how, line in ("TraceBackward", 1), ("TraceBackward", 0), ("TraceForward", 1), ("TraceBackward", 0):
            editor.send(how, win=window)
            self.assertEqual(marked(), line)
        editor.send("RunCurrentLine", win=window)
        editor.wait("CloseWindow")
        self.assertEqual(editor.run("log,≢⎕LC"), "1 0\n")

    def test_an_interrupt_ends_a_question(self):
        self.spawn(VIMO_SPAWNED="1")
        editor = RemoteEditor(self.path)
        window = editor.edit("f")
        editor.send("SaveChanges", win=window, text=["r←f x y z"])
        editor.receive_until(b"OptionsDialog")
        editor.send("StrongInterrupt")
        editor.receive_until(b"ReplySaveChanges")
        editor.wait("SetPromptType", until=lambda f: f["type"] == 0)
        editor.output()  # a new prompt, as after any interrupt
        self.assertEqual(editor.run("2+2"), "4\n")

    def test_what_comes_during_a_question_keeps_its_order(self):
        self.spawn(VIMO_SPAWNED="1")
        editor = RemoteEditor(self.path)
        window = editor.edit("f")
        editor.send("SaveChanges", win=window, text=["r←f x y z"])
        editor.receive_until(b"OptionsDialog")
        for number in range(20):
            if number == 10:
                editor.next()  # the question, which it answers
            editor.send("GetEngineState", ClientToken=str(number))
        self.assertEqual([editor.wait("ReplyGetEngineState")["ClientToken"] for _ in range(20)],
                         [str(number) for number in range(20)])

    def test_a_line_is_answered_though_the_save_before_it_fails(self):
        self.spawn(VIMO_SPAWNED="1")
        editor = RemoteEditor(self.path)
        editor.send("SaveChanges", win=editor.edit("f"), text=["r←f x y z"])
        self.assertEqual(editor.run("2+3"), "5\n")

    def test_a_long_text_is_typed_at_once(self):
        self.spawn(VIMO_SPAWNED="1")
        editor = RemoteEditor(self.path)
        editor.link.settimeout(PATIENCE)
        self.assertEqual(editor.run(f"≢'{'x' * 1_000_000}'"), "1000000\n")  # key by key it would take minutes
        editor.send("Execute", text="1+1\r\n÷0\x85'rest'")
        self.assertIn("DOMAIN", editor.output() + editor.output())
        self.assertEqual(editor.run(",'and more'"), "and more\n")  # the line begins anew

    def test_the_thread_at_the_prompt_is_told(self):
        self.spawn(VIMO_SPAWNED="1")
        editor = RemoteEditor(self.path)
        editor.send("Execute", text="⎕FX'f x' '÷x' ⋄ f&¨0 0 0\n")
        editor.wait("FocusThread", until=lambda f: f["tid"] == 1)  # the last to show its error
        editor.send("SetThread", tid=2)
        editor.wait("FocusThread", until=lambda f: f["tid"] == 2)

    def test_nonsense_ends_at_most_the_call(self):
        self.spawn(VIMO_SPAWNED="1")
        RemoteEditor(self.path).send_bytes(b"\xff\xff\xff\xff")
        editor = RemoteEditor(self.path)
        for text in (b"", b"[", b'["Execute"]', b'["Execute",5]', b'[5,{}]', b"[" * 100000, b'["Nothing",{}]', b"\xff\xfe"):
            editor.send_text(text)
            editor.wait("InvalidSyntax", "UnknownCommand")
        values = (None, -1, 1e300, "x", [], [{}], {"tid": -5}, [[1]])
        rows = ("Execute Edit FixAndClose FixFunction GetLog SetPW GetAutocomplete TraceForward ClearTraceStopMonitor "
                "SaveChanges FormatCode CloseWindow SetThread SetLineAttributes GetValueTip TreeList GetEngineState "
                "GetConfiguration SetConfiguration SetThreadAttributes GetThreadAttributes PauseAllThreads Subscribe").split()
        keys = "text win pos line token Text Name nodeId tid tids threads names configurations pause status pw stop ClientToken".split()
        for row in rows:
            for value in values:
                editor.send(row, **dict.fromkeys(keys, value))
        editor.ask("CanSessionAcceptInput", "CanAcceptInput")
        self.assertEqual(editor.ask("GetConfiguration", names=["AUTO_PAUSE_THREADS", "MAXWS", "x"])["configurations"],
                         [{"name": "AUTO_PAUSE_THREADS", "rc": 0, "value": "0"}, {"name": "MAXWS", "rc": 3, "value": ""},
                          {"name": "x", "rc": 1, "value": ""}])


class LinkBesideAWindow(DesktopTest):
    def enter(self, line, caller, answer):
        self.desktop.type(line)
        self.desktop.keys("Return")
        caller.wait("AppendSessionOutput", until=lambda f: f["result"] == answer + "\n")

    def test_an_editor_stays_in_the_window_when_callers_come_and_go(self):
        path = self.folder / "link"
        self.start("+s", env={**self.desktop.env, "HOME": str(self.folder), "VIMO_INIT": str(path)})
        session = self.desktop.window("CLEAR WS - Zalvor Tembor-64")
        caller = RemoteEditor(path)
        caller.edit("f")
        for _ in range(2):  # the first one leaves it behind
            caller.link.close()
            caller = RemoteEditor(path)
        self.enter("5+5", caller, "10")  # the keyboard is still the session's
        width, height = self.desktop.size(session)
        self.desktop.click(session, width * 9 // 10, height // 2)
        self.desktop.keys("Escape")
        self.enter("6+6", caller, "12")

    def test_no_box_about_the_keyboard_keeps_a_caller_waiting(self):
        path = self.folder / "link"
        self.start("+s", env={**self.desktop.env, "HOME": str(self.folder), "VIMO_INIT": str(path), "IgnoreKeyboardWarning": "0"})
        self.desktop.window("CLEAR WS - Zalvor Tembor-64")
        caller = RemoteEditor(path)
        for line, answer in ("⎕←'waits' ⋄ ⎕DL 1", "waits"), ("1+1", "2"):  # the box would come during the first
            caller.send("Execute", text=line + "\n", trace=0)
            caller.wait("AppendSessionOutput", until=lambda f: f["result"] == answer + "\n")


if __name__ == "__main__":
    unittest.main()
