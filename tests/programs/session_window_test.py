"""The session in a window, as its user sees it: real keys, and what the clipboard gets."""
import glob
import os
import pathlib
import resource
import signal
import subprocess
import sys
import time
import unittest

from desktop import TITLE, Desktop, SessionDesktopTest, until
from harness import PATIENCE, PROGRAM, seconds_used


class SessionWindowTest(SessionDesktopTest):
    def colour_at(self, window, x, y):
        return self.desktop.run("import", "-window", window, "-crop", f"1x1+{x}+{y}", "txt:-")

    def test_lines_are_answered_and_an_old_one_is_corrected(self):
        self.open()
        self.enter("2+3")
        self.sees("2+3\n5")
        self.desktop.keys("Up", "Up", "End", "BackSpace")  # over the answer to the line that was typed
        self.enter("4")
        self.sees("2+4\n6")
        self.desktop.keys("ctrl+Up", "ctrl+Up", "ctrl+Up")
        self.desktop.window("Zalvor APL")  # there is no line before the first
        self.desktop.keys("Return")
        self.desktop.window(TITLE)
        self.enter("+1")
        self.sees("2+3+1\n6")
        self.enter(":If 1")
        self.enter("⌽'one'x")
        self.desktop.keys("Up", "End", "BackSpace", "Return")  # a line of what isn't complete takes the other's place
        self.enter(":EndIf")
        self.sees(":If 1\n      ⌽'one'\n      :EndIf\neno\n")

    def test_what_was_typed_in_windows_that_end_together_is_remembered(self):
        history = self.folder / ".local/share/zalvor/default.zlf.history"
        history.parent.mkdir(parents=True)
        history.write_text("".join(f"old←{i}\n" for i in range(50000)))  # it takes a while
        typed, sessions = {f"line{i}" for i in range(9)}, []
        for line in typed:
            self.open()
            self.enter(line)
            self.sees("VALUE ERROR")
            sessions.append(self.session)
        for session in sessions:
            session.terminate()
        for session in sessions:
            session.wait(PATIENCE)
        self.assertLessEqual(typed, set(history.read_text().splitlines()))

    def test_a_session_with_an_icon_in_the_panel_ends(self):
        self.open_panel()
        self.open("InterruptThread=1")
        self.enter(")OFF")
        self.assertEqual(self.session.wait(PATIENCE), 0)

    def test_a_slip_into_an_old_line_runs_nothing(self):
        self.open()
        self.enter("n←1")
        self.enter("n←n+1")
        self.desktop.keys("Up", "End", "x", "BackSpace", "ctrl+End")
        self.enter("100+n")
        self.sees("\n102\n")

    def test_what_a_timer_prints_beside_an_old_line_leaves_the_next_one_to_the_prompt(self):
        self.open()
        self.enter("⎕FX'say m' '→(~⎕NEXISTS''typed'')/0' '⎕←''said'' ⋄ ''''⎕NPUT''said''' '→(~⎕NEXISTS''more'')/⎕LC' '⎕EX''t'''")
        self.enter("2+3")
        self.enter("'t'⎕WC'Timer' 50('Event' 'Timer' 'say')")
        self.desktop.keys("Up", "Up", "Up", "End")
        self.desktop.type("+1")
        (self.folder / "typed").touch()
        until((self.folder / "said").exists, "what it says")
        self.enter("0")
        self.enter("4+4")
        (self.folder / "more").touch()
        self.sees("\nsaid\n      2+3+10\n15\n      4+4\n8\n")

    def test_a_name_is_offered_and_taken(self):
        self.open()
        self.enter("long_name←42 ⋄ long_list←⍳3")
        self.desktop.with_menu_open(lambda: self.desktop.do("type", "--delay", 12, "long_"),
                                    lambda: self.desktop.do("key", "--delay", 0, "n", "Tab"))  # as fast as can be
        self.desktop.keys("Return")
        self.sees("\n42\n")

    def test_escape_leaves_the_editor_while_names_are_offered_unasked(self):
        self.open()
        self.enter("rate←3 ⋄ rates←4 ⋄ ⎕FX'f' '⎕←rat' ⋄ f")
        self.sees("VALUE ERROR")
        self.enter(")ed f")
        self.desktop.keys("ctrl+End")
        self.desktop.with_menu_open(lambda: self.desktop.type("e"), "Escape")
        self.enter("→⎕LC")
        self.sees("\n3\n")
        self.enter(")ed f")
        self.desktop.keys("ctrl+End")
        for asks in "Down", "ctrl+space":  # then it closes what is offered, and leaves him where he types
            self.desktop.with_menu_open(lambda: self.desktop.keys("BackSpace"), lambda: self.desktop.keys(asks, "Escape"))
        self.desktop.type("tes")
        self.desktop.keys("Escape")
        self.enter("f")
        self.sees("\n4\n")

    def test_names_are_offered_where_they_are_typed_and_not_where_the_cursor_has_gone(self):
        self.open()
        self.enter("total←totals←1")
        self.enter("total")
        closed = self.desktop.count_windows()
        self.desktop.do("key", "--delay", 0, *"total", "Up", "Up")  # to the end of the same word
        time.sleep(0.6)  # they would show by now
        self.assertEqual(self.desktop.count_windows(), closed)

    def test_a_stop_is_set_on_the_line_that_the_log_names(self):
        self.open()
        self.enter("⎕FX'f' '⍬' '÷0' ⋄ f")
        self.sees("f[2] ÷0")
        self.desktop.keys("Up", "Up", "Home")
        self.desktop.with_menu_open(lambda: self.desktop.keys("alt+a"), "s")
        self.desktop.keys("ctrl+End")
        self.enter("⎕STOP'f'")
        self.sees("⎕STOP'f'\n2\n")

    def test_a_namespace_that_refers_to_the_session_is_copied(self):
        self.open()
        self.enter("'a'⎕NS'' ⋄ a.s←⎕SE ⋄ (⎕NS a).s")
        self.sees("\n⎕SE\n")

    def test_another_workspace_keeps_the_window_and_its_menus(self):
        window = self.open()
        self.enter(")clear")
        self.sees("clear ws")
        self.assertEqual(self.desktop.window(TITLE), window)
        self.desktop.with_menu_open(lambda: self.desktop.keys("alt+f"), "Escape")
        self.enter("2+3")  # the keyboard is back in the text
        self.sees("\n5\n")

    def test_a_workspace_that_is_given_has_its_tools_and_is_saved_by_a_key(self):
        self.run_script("kept←1 ⋄ ⎕SAVE'work'")
        self.open("work.zws", title="./work.zws - Zalvor Tembor-64")
        self.enter("⎕←'shown',⍕⎕SE.(tools status).Visible ⋄ kept←2")
        self.sees("shown1 1")
        self.desktop.keys("ctrl+s")
        self.sees(")SAVE\n./work.zws saved")
        self.assertEqual(self.run_script("'kept'⎕CY'work' ⋄ ⎕←kept"), "2\n")

    def test_ctrl_c_ends_what_runs(self):
        window = self.open()
        self.enter("⎕←'runs' ⋄ ⎕DL 600")
        self.sees("\nruns\n")  # one can copy meanwhile
        self.desktop.keys("ctrl+a")
        self.desktop.click(window, 400, 300)
        self.desktop.keys("ctrl+c")  # with nothing selected any more
        self.sees("INTERRUPT")
        self.enter("⍋?5E7⍴1E9⊣⎕SH'touch sorts'")
        until((self.folder / "sorts").exists, "the long line")
        self.enter("⌽'erofeb'")
        self.desktop.do("keydown", "ctrl", "keydown", "c", "sleep", 0.2, "keyup", "c", "keyup", "ctrl")
        self.enter("⌽'retfa'")
        self.sees("\nafter\n")
        self.assertIn("INTERRUPT\n      ⍋", self.text())
        self.assertNotIn("erofeb", self.text())
        os.mkfifo(self.folder / "pipe")
        self.enter("⎕NGET'pipe'⊣⎕SH'touch opens'")  # to which nobody writes
        until((self.folder / "opens").exists, "the last line")
        time.sleep(0.5)
        self.desktop.keys("ctrl+c")
        self.enter("⌽'evila'")
        self.sees("\nalive\n")

    def test_ctrl_c_interrupts_in_a_debugger_that_the_session_may_cover(self):
        session = self.open("VurevavMode=1", "SessionOnTop=1")
        self.enter("⎕FX'f' '⍋?5E7⍴1E9⊣⎕SH''touch sorts'''")
        self.desktop.type("f")
        self.desktop.keys("F11")
        self.desktop.window("f")
        self.desktop.keys("F10")
        until((self.folder / "sorts").exists, "the long line")
        self.desktop.keys("ctrl+c")
        self.desktop.wait_for(self.session)
        self.desktop.do("windowactivate", session)
        self.desktop.window(TITLE)
        self.sees("INTERRUPT")

    def test_ctrl_c_in_a_form_copies_though_a_callback_serves_no_window_meanwhile(self):
        self.open()
        self.enter("'run'⎕NA'libc.so.6|system <0C' ⋄ ⎕FX'look m' 'run⊂''touch runs; until [ -e go ]; do sleep 0.1; done'''")
        self.enter("'f'⎕WC'Form' 'Orders' ⋄ 'f.e'⎕WC'Edit' 'Wonderland'('SelText' 1 7)")
        self.enter("'f.b'⎕WC'Button' 'Look'(0 0)('Accelerator' 116 0)('Event' 'Select' 'look') ⋄ ⎕NQ'f.e' 'GotFocus' ⋄ ⎕DQ'f'")
        self.desktop.window("Orders")
        self.desktop.keys("F5")
        until((self.folder / "runs").exists, "the callback")
        self.desktop.keys("ctrl+c")
        time.sleep(0.5)  # in the session's window it would interrupt by then
        (self.folder / "go").touch()
        until(lambda: self.desktop.run("xclip", "-selection", "clipboard", "-o") == "Wonder", "the copied text")

    def test_ctrl_c_ends_a_search_while_the_last_match_is_selected(self):
        settings = self.folder / ".config/zalvor/settings"
        settings.parent.mkdir(parents=True)
        settings.write_text("Search\\Flags=4\n")  # for a regular expression
        self.open()
        self.enter("v←(,'b'),9999⍴⊂(60⍴'a'),'b'")  # half an hour
        self.enter(")ed v")
        self.desktop.wait_for(self.session)
        self.desktop.keys("ctrl+f")
        self.desktop.type("^b|(a+)+$")
        self.desktop.keys("Return")
        self.desktop.wait_for(self.session)
        before = seconds_used(self.session)
        self.desktop.keys("Return")
        until(lambda: seconds_used(self.session) > before + 1, "the search")
        self.desktop.keys("ctrl+c")
        self.desktop.wait_for(self.session)

    def test_the_whole_log_is_copied_while_a_line_runs_and_another_waits(self):
        self.open()
        for word, run in (("ended", "{⎕NEXISTS ⍵:⍬ ⋄ ∇ ⍵⊣⎕DL 0.01}'go'"), ("gone", "⎕SH'until [ -e go ]; do sleep 0.1; done'")):
            self.enter(run)
            self.enter(f"⌽'{word}'")
            for _ in range(3):
                self.text()
            time.sleep(0.5)  # what serves no window is interrupted a little later
            (self.folder / "go").touch()
            self.sees(f"\n{word[::-1]}\n")
            (self.folder / "go").unlink()

    def test_what_is_typed_after_an_interrupt_is_for_the_prompt(self):
        window = self.open()
        self.enter("'t'⎕WC'Timer' 1E6 ⋄ ⎕FX'f' '⎕←''runs'' ⋄ ⎕DQ t'")
        self.desktop.do("type", "--delay", 12, "f")
        self.desktop.keys("F11", "F5")
        self.sees("\nruns\n")  # the debugger has closed and left the keys to the log
        self.desktop.click(window, 400, 100)  # on an old line
        self.desktop.keys("ctrl+c")
        until(lambda: self.desktop.pixel(600, 247, window) != "FFFFFF", "the debugger")
        self.enter("2+3")
        self.sees("\n5\n")
        self.desktop.click(window, 400, 380)
        self.desktop.keys("F10")  # the debugger stays
        self.desktop.click(window, 400, 100)
        until(lambda: self.text().count("\nruns\n") == 2, "the second run")
        self.desktop.keys("ctrl+c")
        until(lambda: self.text().count("\nINTERRUPT\n") == 2, "the log, which has the keys")

    def test_a_call_that_never_ends_is_interrupted_in_the_debugger(self):
        self.open()
        self.enter("⎕FX'f' '''''⎕NPUT''runs''' ':Repeat' ':Until 0' ⋄ ⎕FX'g' 'f'")
        self.desktop.do("type", "--delay", 12, "g")
        self.desktop.keys("F11", "F10")
        until((self.folder / "runs").exists, "the loop")
        self.desktop.keys("ctrl+c")
        self.sees("\n :Repeat\n")

    def test_a_call_that_goes_on_from_the_log_leaves_the_keys_there(self):
        window = self.open()
        self.enter("⎕FX'f' '÷z' '⎕DL 1' '÷0' ⋄ f")
        self.sees("f[1]")
        self.desktop.keys("F11")
        until(lambda: self.desktop.pixel(600, 247, window) != "FFFFFF", "the debugger")
        self.desktop.click(window, 400, 380)  # a look there
        self.desktop.click(window, 400, 100)
        self.desktop.keys("ctrl+End")
        self.enter("z←1 ⋄ →⎕LC")  # for so long that the debugger closes meanwhile
        self.sees("Divide by zero")

    def test_the_log_is_scrolled_while_a_command_or_one_primitive_takes_long(self):
        window = self.open()
        self.enter("⍪⍳99")
        self.sees("\n99\n")

        def picture():
            self.desktop.screenshot(self.folder / "now.ppm", window)
            return (self.folder / "now.ppm").read_bytes()

        def scrolls():
            before = picture()
            self.desktop.click(window, 200, 300, 4)
            until(lambda: picture() != before, "another picture")

        self.enter("⎕SH'touch runs; until [ -e go ]; do sleep 0.1; done; echo gone'")
        until((self.folder / "runs").exists, "the command")
        scrolls()
        (self.folder / "go").touch()
        self.sees("gone")
        self.enter("{⊃⌹⍵}¨(99⍴⊂?4000 4000⍴0)⊣⎕SH'touch solves'")  # one would end too early on a quick machine
        until((self.folder / "solves").exists, "the primitive")
        scrolls()
        width, height = self.desktop.size(window)
        ground = self.colour_at(window, width - 5, 2)  # of the menu bar
        self.desktop.do("windowsize", window, width + 200, height + 100)
        for at in (width + 195, 2), (width + 195, 45), (width + 150, height + 95):  # the bars reach the new edges at once
            until(lambda: self.colour_at(window, *at) == ground, f"a bar at {at}")
        self.desktop.keys("ctrl+c")
        self.sees("\nINTERRUPT\n")

    def nobody_is_served(self, act, line="⍪⍳9⊣{}"):
        """He acts while this line waits in native code for a writer into a pipe."""
        self.enter("'wait'⎕NA'I4 libc.so.6|open <0T1 I4'")
        self.enter(line.format("wait'pipe' 0⊣⎕SH'mkfifo pipe'"))
        until((self.folder / "pipe").exists, "the line")
        act()
        (self.folder / "pipe").write_text("")
        (self.folder / "pipe").unlink()

    def test_a_click_while_a_line_runs_means_the_line_that_he_saw(self):
        window = self.open()

        def mark():
            self.desktop.drag(window, (8, 200), (60, 200))

        def marked():
            return self.desktop.run("xclip", "-selection", "primary", "-o")

        def mark_and_paste():
            mark()
            self.desktop.click(window, 200, 300, 4)  # the wheel turns the log back
            self.desktop.click(window, 200, 300, 2)

        self.nobody_is_served(lambda: self.desktop.click(window, 56, 450))  # below the text: on the line where he types
        self.enter("⍪1000+⍳99")
        self.sees("\n9\n      ⍪1000+⍳99\n1001\n")
        mark()
        until(lambda: marked().isdigit(), "a number")
        number = int(marked()) + 2  # two lines are typed
        self.nobody_is_served(mark_and_paste)
        self.sees(f"\n9\n      {number}\n")

    def test_the_wheel_takes_a_selection_along_while_the_button_is_held(self):
        window = self.open()
        self.enter("⍪1000+⍳99")
        self.sees("\n1099\n")
        self.desktop.point_at(window, 8, 200)
        self.desktop.do("mousedown", 1, "click", 4, "mouseup", 1)
        until(lambda: len(self.desktop.run("xclip", "-selection", "primary", "-o").split()) == 3, "three lines")

    def marked_while_a_thread_prints(self, rows, printed):
        window = self.open()
        self.enter(rows)
        self.enter(f"{{⎕NEXISTS ⍵:''⎕NPUT'said'⊣⎕←{printed} ⋄ ∇ ⍵⊣⎕DL 0.01}}&'go'")
        self.desktop.point_at(window, 8, 200)
        self.desktop.do("mousedown", 1)
        self.desktop.point_at(window, 60, 200)
        (self.folder / "go").touch()
        until((self.folder / "said").exists, "what it says")
        self.desktop.wait_for(self.session)
        self.desktop.do("mouseup", 1)
        return until(lambda: self.desktop.run("xclip", "-selection", "primary", "-o"), "the number")

    def test_what_a_thread_prints_while_the_button_is_held_leaves_the_selection(self):
        self.assertRegex(self.marked_while_a_thread_prints("⍪1000+⍳99", "1"), r"^\d+$")

    def test_a_full_log_that_loses_lines_while_the_button_is_held_leaves_the_selection(self):
        self.assertRegex(self.marked_while_a_thread_prints("⍪100000+⍳60000", "⍪⍳3000"), r"^159\d+$")

    def test_a_line_behind_find_is_for_the_log(self):
        self.open()
        self.enter("2+3")

        def find_and_go_on():
            self.desktop.keys("ctrl+f")
            self.desktop.type("5")
            self.desktop.keys("Return", "Escape")
            self.enter("4+5")  # over what was found
        self.nobody_is_served(find_and_go_on, "{{{}}}&⍬")
        self.sees("\n4+5\n9\n")

    def test_a_box_that_is_closed_by_its_title_bar_is_read_or_declined(self):
        self.open()
        self.enter("'m'⎕WC'MsgBox' 'Sure?' '' 'Query'('Event' 'All' 1) ⋄ ⎕←2⊃⎕DQ'm'")
        self.desktop.window("Sure?")
        self.desktop.keys("alt+F4")
        self.sees("\nMsgBtn2\n")
        self.enter(")ed ○C")
        self.desktop.keys("Home")
        self.enter("∇")
        self.desktop.keys("ctrl+s")
        self.desktop.window("Zalvor APL")  # it can't be fixed
        self.desktop.keys("alt+F4")
        self.desktop.window(TITLE)
        self.desktop.keys("ctrl+z", "ctrl+z", "Escape")
        self.enter("⎕←'done'")
        self.sees("\ndone\n")
        self.assertNotIn("Can't Fix", self.text())
        file = self.folder / "kept.apln"
        file.write_text(":Namespace Kept\n:EndNamespace\n")
        self.enter("⎕FIX'file://kept.apln'")
        self.enter(")ed Kept")
        self.desktop.keys("ctrl+Home", "End", "Return", "Escape")
        self.desktop.window("Zalvor Tembor-64 Overwrite file")
        self.desktop.keys("alt+F4")
        self.desktop.window(TITLE)
        self.assertEqual(file.read_text(), ":Namespace Kept\n:EndNamespace\n")
        self.desktop.keys("Escape")  # the text is still there, and changed
        self.desktop.window("Zalvor Tembor-64 Overwrite file")

    def test_a_click_behind_a_dialog_leads_back_to_it(self):
        window = self.open()
        self.enter(")ed f")
        self.desktop.keys("ctrl+g")
        self.desktop.window("Go to Line")
        self.desktop.click(window, 300, 400)
        self.desktop.window("Go to Line")
        self.desktop.keys("Escape")
        self.desktop.window(TITLE)

    def test_escape_leads_from_a_tool_back_to_the_session(self):
        self.open()
        self.desktop.keys("alt+t", "t")
        self.desktop.window("Threads")
        self.desktop.keys("Escape")
        self.desktop.window(TITLE)
        self.enter("2+4")
        self.sees("\n6")

    def test_the_window_menu_leads_to_a_docked_tool(self):
        self.open()
        self.desktop.keys("alt+t", "a")
        self.desktop.keys("Escape")
        self.desktop.with_menu_open(lambda: self.desktop.keys("alt+w"), lambda: self.desktop.keys("Up", "Return"))
        self.desktop.keys("9", "Escape")  # the tool has no use for the digit
        self.enter("2+4")
        self.sees("\n6")

    def test_a_function_is_written_in_the_editor_and_called(self):
        window = self.open()
        self.enter(")ed f")
        self.desktop.keys("End")
        self.enter("←{⍵+1}")
        width, _ = self.desktop.size(window)
        self.desktop.drag(window, (width - 60, 250), (width // 2 + 25, 10))  # to above the text and its margin
        self.desktop.keys("Escape")
        self.enter("f 41")
        self.sees("\n42")
        self.enter(")ed g")
        self.desktop.keys("End")
        self.desktop.do("type", "--delay", 12, "←{⍵+1}")
        self.desktop.keys("ctrl+s", "ctrl+Tab")  # it is defined, and still open
        self.enter(")ed g")
        self.desktop.keys("End", "BackSpace", "BackSpace", "2", "braceright", "Escape")
        self.enter("g 41")  # nothing but the session is left to type in
        self.sees("\n43")

    def test_lines_behind_a_text_that_cannot_be_fixed_wait_for_their_user(self):
        self.open()
        self.enter("Half←{⍵÷2}")
        self.enter(")ed Half")
        self.sees("\nHalf←{⍵÷2}\n")
        self.desktop.keys("End", "BackSpace", "BackSpace", "4", "Escape")
        self.enter("Half 100")
        self.enter("Half 200")
        self.desktop.window("Zalvor APL")
        self.desktop.keys("Return")
        self.desktop.window(TITLE)
        self.desktop.keys("End", "braceright", "Escape", "Return")
        self.sees("\n      Half 100\n25\n      Half 200\n50\n")

    def test_who_mends_what_a_message_names_comes_back_to_the_prompt(self):
        window = self.open("LanguageBar\\Shown=0")
        self.enter("_←⎕FX'r←bad x' 'r←÷x' ⋄ bad 0")
        self.sees("\nbad[1]")
        self.desktop.point_at(window, 20, 65 + 2 * 17)
        self.desktop.do("click", "--repeat", 2, "--delay", 1, 1)
        self.sees("\n r←÷x\n")
        self.desktop.keys("plus", "4", "Escape")
        self.enter("→⎕LC")
        self.sees("\n      →⎕LC\n0.25\n")

    def test_keys_typed_ahead_are_for_the_editor_that_they_open(self):
        self.open()
        self.session.send_signal(signal.SIGSTOP)
        self.enter(")ed f")
        self.desktop.do("type", " x")
        self.session.send_signal(signal.SIGCONT)
        self.sees("\nf x\n")

    def test_an_open_text_holds_up_no_program_that_changes_it_again_and_again(self):
        def work_of(changes):
            before = seconds_used(self.session)
            self.enter(f"_←{{log,←⊂'more' ⋄ ⎕DL 0.001}}¨⍳{changes} ⋄ 'done',{changes}")
            self.sees(f"\ndone {changes}\n")
            return seconds_used(self.session) - before
        self.open()
        self.enter("log←200000⍴⊂'a line'")
        self.enter(")ed log")
        self.desktop.keys("ctrl+Tab")
        work_of(1)  # the text is open
        few = work_of(2)
        self.assertLess(work_of(100), 10 * few)

    def test_the_other_places_of_the_name_at_the_cursor_are_marked(self):
        window = self.open()

        def grounds():
            lines = self.desktop.run("import", "-window", window, "-format", "%c", "histogram:info:-").splitlines()
            return {line.split()[-1] for line in lines if int(line.split(":")[0]) > 100}

        self.enter(")ed f")
        self.desktop.keys("End", "Return")
        self.enter("name←3")
        self.enter("names←name+name")  # the cursor is below them now
        unmarked = grounds()
        self.desktop.keys("Up", "Up", "End", "Left", "Left", "Left")
        until(lambda: grounds() - unmarked, "marks")
        self.desktop.keys("Down", "Down")
        until(lambda: not grounds() - unmarked, "their end")

    def test_function_keys_type_where_the_cursor_is(self):
        self.open()
        self.enter("keys←'ED' 'RL',(⊂¨'←{⍵+1}'),⊂'EP' ⋄ keys←keys ⎕PFKEY 6 ⋄ keys←(2↓keys)⎕PFKEY 7")
        self.desktop.do("type", "--delay", 12, "f")
        self.desktop.keys("F6", "BackSpace")  # from the log into the editor that it opens, and back
        self.enter(")ed g")
        self.desktop.keys("End", "F7")
        self.enter("f g 40")
        self.sees("\n42\n")
        self.enter("⎕FX'h' '5×2' '5×4' '5×6' ⋄ keys←((,'h'),'TC' 'ER' 'ER' 'ER' 'ER')⎕PFKEY 8")
        self.desktop.keys("F8")  # the debugger takes one step for each
        self.sees("\n10\n20\n30\n")

    def test_the_menu_of_an_editor_tells_how_often_its_lines_ran(self):
        self.open()
        self.enter("⎕FX'f' '⍬' ⋄ {}1 ⎕MONITOR'f' ⋄ f ⋄ f")
        self.enter(")ed f")
        self.desktop.open_menu(lambda: self.desktop.keys("alt+m"))
        self.desktop.keys("v", "i")
        self.desktop.window("#.f - Properties")
        self.desktop.keys("Escape")
        self.desktop.window(TITLE)
        self.desktop.with_menu_open(lambda: self.desktop.keys("alt+m"), lambda: self.desktop.keys("v", "n"))
        self.desktop.keys("Escape")
        self.enter("2⌷,⎕MONITOR'f'")
        self.sees("\n0\n")

    def test_a_call_is_stepped_through_mended_and_goes_on(self):
        self.open()
        self.enter("⎕FX'r←f x' 'r←g x' 'r←r÷0'")
        self.enter("⎕FX'r←g y' 'r←y×2'")
        self.desktop.do("type", "--delay", 12, "f 5")
        self.desktop.keys("F11", "F11", "F10", "F10", "F10")  # into g, to its end, back in f, where a line fails
        self.desktop.keys("F12", "End", "BackSpace", "4", "Escape")  # the editor has the line that failed
        self.desktop.keys("F5")
        self.sees("\n2.5\n")

    def test_a_key_gives_up_all_calls_but_the_first_of_the_line(self):
        self.open()
        self.enter("{}(⊂'CA')⎕PFKEY 8 ⋄ _←⎕FX¨('a' 'b')('b' 'c')('c' '÷0')")
        for _ in "12":
            self.enter("a")
        self.desktop.keys("F8")
        self.enter(")si")
        self.sees("\n#.a[1]*\n#.c[1]*\n#.b[1]\n#.a[1]\n")

    def test_a_function_that_is_open_in_the_editor_is_mended_there(self):
        self.open()
        self.enter("_←⎕FX'r←f x' 'r←x+z'")
        self.enter(")ed f")
        self.sees("\n r←x+z\n")
        self.desktop.keys("plus", "1", "ctrl+Tab")
        self.sees(")ed f\n")
        self.desktop.do("type", "--delay", 12, "f 5")
        self.desktop.keys("F11")
        self.sees("\n r←x+z\n")
        self.desktop.keys("F12")
        self.sees("\n r←x+z+1\n")
        self.desktop.keys("BackSpace", "BackSpace", "BackSpace", "9", "Escape")
        self.sees("\n r←x+9\n")  # in the tracer, which has the keys again
        self.desktop.keys("F5")
        self.sees("\n14\n")

    def test_a_text_that_closes_gives_the_keyboard_back_and_all_that_close_together_ask(self):
        window = self.open()
        self.enter("A←'aa' 'bb' ⋄ B←'ccc'")
        self.enter(")ed A")
        self.sees("\naa\nbb\n")
        self.desktop.keys("ctrl+Home", "shift+Down", "shift+Down", "Tab")  # which moves them
        self.sees("    bb")
        self.desktop.click(window, 100, 400)
        self.enter(")ed B")
        self.sees("\nccc\n")
        self.desktop.keys("Escape")
        self.enter("⌽'nepo'")
        self.sees("\nopen\n")
        self.enter(")ed B")
        self.sees("\nccc\n")
        self.desktop.keys("d")
        self.desktop.click(window, 392, 102)  # the cross of the dock
        box = None
        for _ in "AB":  # one asks when the other has gone
            box = until(lambda: (shown := self.desktop.window("Zalvor Tembor-64")) != box and shown, "the next box")
            self.desktop.keys("alt+n")
        self.desktop.window(TITLE)
        self.enter("⍴¨A B")
        self.sees("3")

    def test_who_edits_in_a_minimised_editor_sees_it(self):
        window = self.open()
        self.enter(")ed new")
        self.desktop.open_menu(lambda: self.desktop.keys("alt+equal"))
        self.desktop.keys("n")
        self.enter(")ed new")
        self.desktop.click(window, self.desktop.size(window)[0] - 100, 200)
        self.sees("\nnew\n")

    def test_a_saved_session_has_its_docks_and_the_status_bar_at_the_bottom(self):
        window = self.open()
        bottom = "⊃'above' 'lowest'[1+(⊃'⎕SE'⎕WG'Size')=+/⊃¨'⎕SE.status'⎕WG'Posn' 'Size']"
        self.desktop.keys("alt+F10")
        until(lambda: self.desktop.size(window)[0] > 1200, "the whole screen")
        for _ in range(2):
            self.enter(bottom)
            self.sees("\nlowest\n")
            self.desktop.with_menu_open(lambda: self.desktop.keys("alt+o"), "s")
            self.enter(")clear")
            self.sees("clear ws")
            self.leave()
            self.open()
        self.enter(bottom)
        self.sees("\nlowest\n")

    def test_a_text_takes_the_place_of_a_newer_function_only_if_its_user_agrees(self):
        self.open()
        self.enter("f←{1}")
        self.enter(")ed f")
        self.sees("\nf←{1}\n")
        self.desktop.keys("Left", "2", "ctrl+Tab")
        self.sees(")ed f\n")
        self.enter("f←{3}")
        for answer, result in ("Return", 3), ("alt+y", 12):  # the first is no
            self.desktop.keys("ctrl+Tab")
            self.sees("\nf←{12}\n")
            self.desktop.keys("Escape")
            self.desktop.window("Zalvor Tembor-64")
            self.desktop.keys(answer)
            self.desktop.window(TITLE)
            if result == 3:
                self.desktop.keys("ctrl+Tab")
            self.enter("f 0")
            self.sees(f"\n{result}\n")

    def test_a_form_whose_callback_fails_leaves_the_keys_to_the_session_until_it_goes_on(self):
        self.open()
        self.enter("⎕FX'bad m' 'n←0×÷n' ⋄ n←0 ⋄ 'f'⎕WC'Form' 'Failing'('Event' 'KeyPress' 'bad') ⋄ ⎕DQ'f'")
        self.desktop.window("Failing")
        for next_time in "'bad'", "'bad&'", "0":  # again, in a thread of its own, and no more
            self.desktop.keys("a")
            self.desktop.window(TITLE)
            self.enter(f"f.onKeyPress←{next_time} ⋄ n←1 ⋄ →⎕LC")
            self.desktop.window("Failing")

    def test_an_error_is_in_front_of_the_form_that_was_being_made(self):
        window = self.open()
        self.enter("⎕FX'bad' '''f''⎕WC''Form'' ''Half''(0 0)(100 100)' '÷0'")
        for failing in "bad", "'g'⎕WC'Form' 'Whole'('Event' 'KeyPress' 'bad') ⋄ ⎕DQ'g'":
            self.enter(failing)
            if failing != "bad":
                self.desktop.window("Whole")
                self.desktop.keys("a")
            until(lambda: self.desktop.do("search", "--onlyvisible", "--name", "^Half$"), "the form")
            self.desktop.window(TITLE)
            until(lambda: self.desktop.pixel(600, 400, window) == "FFFFFF", "the log in front")
            self.enter("→")
            self.enter("⎕EX'f'")

    @unittest.skipUnless(glob.glob("/usr/lib/mono/gac/System.Windows.Forms"), "without Windows Forms")
    def test_the_prompt_comes_back_when_a_handler_of_dotnet_has_waited(self):
        window = self.open()
        self.enter("⎕USING←'System.Windows.Forms,System.Windows.Forms.dll' ⋄ slow←{s←⎕DL 0.2 ⋄ ⎕←'waited' ⋄ f.Caption←'Done'}")
        self.enter("'f'⎕WC'Form' '' ⋄ 'f.b'⎕WC'NetControl' 'Button'('Posn' 0 0) ⋄ f.b.onClick←'slow' ⋄ f.Caption←'Slow'")
        form = until(lambda: self.desktop.do("search", "--onlyvisible", "--name", "^Slow$"), "the form")
        self.desktop.click(form, 20, 20)
        self.desktop.window("Done")
        self.desktop.do("windowactivate", "--sync", window)
        self.sees("\nwaited\n")
        self.enter("2+3")
        self.sees("\n5\n")

    def test_threads_that_fail_are_mended_in_one_place_and_go_on(self):
        self.open()
        self.enter("_←⎕FX'r←f x' 'r←x÷0'")
        self.enter("f&4 ⋄ f&6 ⋄ f&8")
        self.sees("\n1:DOMAIN ERROR: Divide by zero")
        self.desktop.keys("F11", "F12", "End", "BackSpace", "2", "Escape")  # on a blank line
        self.desktop.keys("F5")  # for one of them, and then for the others
        self.desktop.with_menu_open(lambda: self.desktop.keys("alt+a"), "o")
        for answer in (2, 3, 4):
            self.sees(f"\n{answer}\n")

    def test_a_screen_reader_speaks_answers_and_reads_all_texts(self):
        env = self.read_aloud()
        listener = self.reader(env, "listen")
        self.expect(listener, "ready")
        self.open(**env)
        self.enter("2+3")
        self.expect(listener, "5")
        self.enter(")ed f")
        self.desktop.do("type", "--delay", 12, " x")
        self.desktop.keys("Return", "a", "Left")
        self.reads(env, "terminal ", "      2+3", "text f", "f x", "|a")

    def test_a_text_that_shows_again_has_the_value_that_came_meanwhile(self):
        env = self.read_aloud()
        window = self.open(**env)
        self.enter("one←,'1' ⋄ two←,'2' ⋄ after←{⎕NEXISTS ⍵:'newer' ⋄ ∇ ⍵⊣⎕DL 0.01}")
        self.enter(")ed one two")
        self.reads(env, "|1", "|2")
        self.desktop.keys("ctrl+Tab", "ctrl+Tab")
        self.enter("one←'new' ⋄ two←after'minimised' ⋄ 'done'⎕NPUT'done'")  # the one lies behind the other
        self.desktop.do("windowminimize", window)
        (self.folder / "minimised").touch()
        self.written("done")
        self.desktop.do("windowactivate", window)
        self.reads(env, "|1", "|newer")
        self.desktop.keys("ctrl+Tab")
        self.reads(env, "|new", "|newer")

    def test_the_next_session_has_place_and_log_of_this_one(self):
        window = self.open()
        self.enter("1+41")
        self.sees("\n42")
        self.desktop.do("windowsize", window, 700, 500)
        until(lambda: self.desktop.size(window) == (700, 500), "the new size")
        self.leave()
        self.assertEqual(self.desktop.size(self.open()), (700, 500))
        self.sees("\n42")

    def test_no_line_is_lost_to_another_session_or_to_a_kill(self):
        def active():
            return self.desktop.do("getactivewindow")
        window = self.open()
        self.enter("'from the','first'")
        self.sees("\nfrom thefirst")
        first = self.session
        self.session = self.start("+s", env=self.home())
        until(lambda: active() not in (window, ""), "the second window")
        self.desktop.window(TITLE)
        self.enter("'from the','second'")
        self.sees("\nfrom thesecond")
        first.kill()
        self.leave()
        self.open()
        self.sees("\nfrom thefirst")
        self.sees("\nfrom thesecond")

    def open_empty_log(self):
        file = self.folder / "empty.zlf"
        file.touch()
        self.desktop.open_menu(lambda: self.desktop.keys("alt+f"))
        self.desktop.keys("o")
        self.desktop.window("Load Log")
        self.desktop.do("type", "--delay", 12, file)
        self.desktop.keys("Return")

    def test_who_looks_into_another_log_keeps_his_own(self):
        self.open()
        self.enter("'in his','own'")
        self.sees("\nin hisown")
        self.open_empty_log()
        self.desktop.window(TITLE)
        until(lambda: "own" not in self.text(), "the other log")
        self.enter("'and','more'")
        self.sees("\nandmore")
        self.leave()
        self.open()
        self.sees("\nin hisown")
        self.sees("\nandmore")

    def test_what_a_full_disk_refused_is_kept_when_it_has_room_again(self):
        self.open()
        resource.prlimit(self.session.pid, resource.RLIMIT_FSIZE, (0, resource.RLIM_INFINITY))
        self.enter("'in the','log'")
        self.sees("\nin thelog")
        self.open_empty_log()
        self.desktop.window("Zalvor APL")
        self.desktop.keys("Return")
        self.desktop.window(TITLE)
        self.sees("\nin thelog")  # which can't be saved, and stays
        self.enter(")ed f")
        until(lambda: self.text().strip() == "f", "the editor")
        self.desktop.do("type", "--delay", 12, " written")
        time.sleep(3)  # it has tried
        until(lambda: not list(self.folder.glob("**/*.texts")), "the end of what it began")
        resource.prlimit(self.session.pid, resource.RLIMIT_FSIZE, (resource.RLIM_INFINITY,) * 2)
        until(lambda: any(" written" in file.read_text() for file in self.folder.glob("**/*.texts")), "the text")
        self.desktop.keys("Escape")
        self.enter("'one','more'")
        self.sees("\nonemore")
        self.session.kill()
        nothing = resource.RLIMIT_FSIZE, (0, resource.RLIM_INFINITY)
        full = self.start("+s", env=self.home(), preexec_fn=lambda: resource.setrlimit(*nothing))
        self.desktop.window("Zalvor APL")  # it can't add the lines to the log
        self.desktop.keys("Return")
        self.desktop.window(TITLE)
        self.enter("'in no','file'")
        self.sees("\nin nofile")
        self.open_empty_log()
        self.desktop.window("Zalvor APL")
        self.desktop.keys("Return")
        self.desktop.window(TITLE)
        until(lambda: "nofile" not in self.text(), "the other log")  # its user has known from the start
        full.kill()
        self.open()
        self.sees("\nin thelog")

    def test_changes_are_taken_back(self):
        self.open()
        self.desktop.do("type", "--delay", 12, "12")
        self.desktop.keys("shift+Left", "ctrl+x", "ctrl+v", "ctrl+v")
        self.sees("122")
        self.desktop.keys("ctrl+z", "ctrl+z")
        self.sees("\n1\n")
        self.desktop.keys("ctrl+shift+z", "Return")
        self.sees("\n12\n")

    def test_a_function_waits_in_the_editor_for_its_user(self):
        self.open()
        self.enter("_←⎕FX'ask' '⎕←''fixed'',⎕ED''f''' ⋄ ask")
        until(lambda: self.text().strip() == "f", "the editor")
        self.desktop.do("type", "--delay", 12, "←{⍵×2}")
        self.desktop.keys("Escape")
        self.sees("fixedf")
        self.enter("f 21")
        self.sees("\n42")

    def test_who_comes_to_the_editor_from_a_form_goes_back_to_it(self):
        self.open()
        self.enter("'f'⎕WC'Form' 'Home'('Posn' 1 60)('Event' 'KeyPress' 'ask') ⋄ _←⎕FX'ask m' '⎕ED''one'' ''two'''")
        self.desktop.click(self.desktop.do("search", "--name", "^Home$"), 20, 20)
        for closed_first in "one", "two":
            with self.subTest(closed_first):
                self.desktop.window("Home")
                self.desktop.keys("a")
                self.desktop.window(TITLE)
                until(lambda: self.text().strip() == "one", "the editor")
                if closed_first == "two":
                    self.desktop.keys("ctrl+Tab")
                    self.desktop.click(self.desktop.window(TITLE), 500, 250)  # into its text
                self.desktop.keys("Escape", "Escape")
        self.desktop.window("Home")

    def test_the_language_bar_types_a_symbol_at_the_cursor(self):
        window = self.open()
        self.desktop.click(window, 140, 62)  # !
        self.enter("3")
        self.sees("!3\n6")
        self.desktop.click(window, 1, 62)  # beside the symbols: the bar must not keep the mouse
        self.desktop.click(window, 25, 36)
        self.desktop.window("Load Workspace")

    def test_the_log_keeps_room_beside_huge_symbols(self):
        window = self.open()
        self.desktop.do("key", "--delay", 3, *["ctrl+plus"] * 70)
        self.enter("2+3")
        self.sees("\n5\n")
        width, height = self.desktop.size(window)
        until(lambda: self.desktop.pixel(width // 2, height - 50, window) == "FFFFFF", "the log")

    def test_text_is_copied_by_a_button(self):
        window = self.open()
        self.enter("'⎕SE.tools.c'⎕WC'ToolButton' 'Copy'('ImageIndex' 3)('Event' 'Select' '[Copy]')")
        self.desktop.do("type", "--delay", 12, "dragged")
        self.desktop.keys("shift+Home")
        self.desktop.drag(window, (90, 121), (112, 38))
        until(lambda: self.desktop.run("xclip", "-selection", "clipboard", "-o") == "dragged", "the copied word")
        self.desktop.keys("End")
        self.desktop.click(window, 112, 38)  # with nothing selected it does nothing: Ctrl+C would drop the line
        self.enter("←5 ⋄ dragged+1")
        self.sees("\n6\n")

    def test_the_explorer_erases_what_is_selected(self):
        def erase_all():
            self.desktop.keys("e")
            explorer = "CLEAR WS Exploring [# (Global Scope)]"
            self.desktop.window(explorer)
            self.desktop.keys("Tab", "ctrl+a", "Delete")
            self.desktop.window("Delete Items")
            self.desktop.keys("Return")
            self.desktop.window(explorer)
            self.desktop.keys("Escape")
        self.open()
        self.enter("first←1 ⋄ second←2 ⋄ 'Third'⎕NS''")
        self.desktop.with_menu_open(lambda: self.desktop.keys("alt+t"), erase_all)
        self.desktop.window(TITLE)
        self.enter("'left:',≢⎕NL 2 9")
        self.sees("left: 0")

    def test_a_function_in_the_tree_of_the_explorer_has_a_menu(self):
        self.open()
        self.enter("{}⎕FX'Mine' '3'")
        self.desktop.open_menu(lambda: self.desktop.keys("alt+t"))
        self.desktop.keys("e")
        explorer = "CLEAR WS Exploring [# (Global Scope)]"
        self.desktop.window(explorer)
        self.desktop.keys("Down", "Right", "Down")
        self.desktop.window("CLEAR WS Exploring [#.Mine]")
        self.desktop.open_menu(lambda: self.desktop.keys("Menu"))
        self.desktop.keys("d")
        self.desktop.window("Delete Items")
        self.desktop.keys("Return")
        self.desktop.window(explorer)  # with what is left

    def test_the_mouse_shows_a_value_and_opens_a_file_that_is_named(self):
        notes = self.folder / "notes.txt"
        notes.write_text("remember\n")
        window = self.open("LanguageBar\\Shown=0")
        self.enter("name←'value'")
        self.enter(f"'file://{notes}'")
        self.sees(f"\nfile://{notes}")
        name, link = (60, 65), (60, 65 + 2 * 17)
        self.desktop.point_at(window, 400, 300)
        self.desktop.with_menu_open(lambda: self.desktop.point_at(window, *name), "Left")
        self.desktop.point_at(window, *link)
        self.desktop.do("keydown", "ctrl", "click", 1, "keyup", "ctrl")
        self.sees("\nremember")

    def test_a_file_that_is_not_there_is_made_if_its_user_agrees(self):
        notes = self.folder / "notes.txt"
        window = self.open()
        self.enter("A←'aa' 'bb'")
        self.enter(")ed A")
        self.sees("\naa\nbb\n")
        self.desktop.click(window, 100, 400)
        for answer in "alt+n", "alt+y":
            self.enter(f')ed "{notes}')
            until(lambda: self.desktop.do("getactivewindow") not in (window, ""), "the question")
            self.assertFalse(notes.exists())
            self.desktop.keys(answer)
            self.desktop.window(TITLE)
        until(notes.exists, "the file")
        self.desktop.keys("x")
        self.sees("\nx")
        self.desktop.keys("ctrl+z", "Escape")  # back to the session, and not to the other text
        self.enter("⌽'nepo'")
        self.sees("\nopen\n")

    def test_one_dialog_replaces_in_the_log_and_in_the_editor(self):
        self.open()
        self.enter("⎕←'one one'")
        self.enter(")ed f")
        self.desktop.keys("End")
        self.enter("")
        self.desktop.do("type", "--delay", 12, "'one one' ⍝ one")
        self.desktop.keys("ctrl+h")
        self.desktop.window("Find / Replace")
        self.desktop.do("type", "--delay", 12, "one")
        self.desktop.keys("Tab")
        self.desktop.do("type", "--delay", 12, "three")
        self.desktop.keys("alt+a", "alt+a")
        self.desktop.window("Zalvor APL")  # the second time there is nothing left to replace
        self.desktop.keys("Return")
        self.desktop.window("Find / Replace")
        self.desktop.keys("Escape")
        self.desktop.window(TITLE)
        self.desktop.keys("Escape")
        self.enter("f")
        self.sees("\nthree three")
        self.enter("'a'")
        self.desktop.keys("Up", "Up", "ctrl+h")  # to the line that was typed
        self.desktop.window("Find / Replace")
        self.desktop.do("type", "--delay", 12, "a")  # in place of what was sought before
        self.desktop.keys("Return", "alt+f", "alt+r", "Escape")
        self.desktop.window(TITLE)
        self.desktop.keys("Return")
        self.sees("'three'\nthree")

    def test_what_the_dialog_has_replaced_can_be_taken_back_there(self):
        self.open()
        self.enter("a←'one'")
        self.enter(")ed a")
        self.desktop.keys("ctrl+h")
        dialog = self.desktop.window("Find / Replace")
        self.desktop.type("one")
        self.desktop.keys("Tab", "x", "alt+a")
        caption = "-crop", "40x12+316+161", "-colorspace", "Gray", "-format", "%[fx:minima]", "info:"
        until(lambda: float(self.desktop.run("import", "-window", dialog, *caption)) < 0.3, "Undo in black, not grey")
        self.desktop.keys("alt+o", "Escape")
        self.desktop.window(TITLE)
        self.sees("\none\n")

    def test_a_program_shows_results_and_traced_lines_itself(self):
        self.open()
        self.enter("show←{⎕←⍺'by'(3⊃⍵,0)}")
        self.enter("'⎕SE'⎕WS'Event'('SessionPrint' 'SessionTrace')'show'")
        self.enter("1+1")
        self.sees("\n2  by  0")  # what the function shows itself needs no other
        self.enter("1 ⎕TRACE⎕FX'f' 'x←7'")
        self.enter("f")
        self.sees("\n7  by  f[1]")

    def test_f1_opens_the_page_on_the_symbol_at_the_cursor(self):
        opened = self.folder / "opened"
        browser = self.folder / "xdg-open"
        browser.write_text(f'#!/bin/sh\ncat "${{1#file://}}" > {opened}.new && mv {opened}.new {opened}\n')
        browser.chmod(0o755)
        self.open()
        self.desktop.do("type", "--delay", 12, "⌽2 3")
        self.desktop.keys("Home", "F1")
        until(opened.exists, "the browser")
        self.assertRegex(opened.read_text(), r"url=file:///.*/help/functions\.html#reverse-rotate")

    def test_who_has_no_browser_is_told_where_the_page_is(self):
        browser = self.folder / "xdg-open"
        browser.write_text("#!/bin/sh\nexit 3\n")
        browser.chmod(0o755)
        self.open()
        self.desktop.keys("F1")
        until(lambda: self.desktop.do("getactivewindow", "getwindowname") == "Zalvor Tembor-64", "the box")

    def test_the_page_that_opens_at_the_first_start_leaves_the_keys_to_the_session(self):
        browser = self.folder / "xdg-open"
        (self.folder / "page.apl").write_text("'page'⎕WC'Form' 'Welcome' ⋄ ⎕DQ'page'\n")
        browser.write_text(f"#!/bin/sh\nexec timeout 300 {PROGRAM} -script {self.folder}/page.apl\n")
        browser.chmod(0o755)
        self.open(ShowReadMe="")
        until(lambda: self.desktop.do("search", "--onlyvisible", "--name", "Welcome"), "the page")

        def answers():  # the page has the keys for a moment
            self.enter("⌽'ereh'")
            return "\nhere" in self.text()
        until(answers, "the session's answer")
        self.desktop.do("search", "--name", "Welcome", "windowkill")

    def test_what_cannot_be_read_at_the_start_is_told_and_kept(self):
        folder = self.folder / ".local/share/zalvor"
        folder.mkdir(parents=True)
        saved = folder / "def.zse"
        saved.write_text("damaged")
        self.session = self.start("+s", "HISTORY_SIZE=abc", env=self.home())
        for _ in "session file", "setting":
            self.desktop.window("Zalvor APL")
            self.desktop.keys("Return")
        self.desktop.window(TITLE)
        self.desktop.with_menu_open(lambda: self.desktop.keys("alt+o"), lambda: self.desktop.keys("Up", "Up", "Return"))
        until(saved.exists, "the new session file")
        self.assertEqual((folder / "def.zse.damaged").read_text(), "damaged")
        self.leave()

    def test_the_pause_key_holds_everything(self):
        self.open()
        self.enter("i←0")
        self.enter(":While 1 ⋄ i←i+1 ⋄ :If i=1 ⋄ 'it','runs' ⋄ :End ⋄ :End")
        self.sees("\nitruns")
        self.desktop.keys("Pause")
        self.desktop.do("type", "--delay", 12, "lost")
        self.desktop.keys("Pause", "ctrl+c")
        self.sees("INTERRUPT")
        self.assertNotIn("lost", self.text())

    def test_a_key_leads_through_all_texts_and_back_to_the_session(self):
        self.open()
        self.enter("one←,'1' ⋄ two←,'2'")
        self.enter(")ed one two")
        self.sees("\n1\n")
        for shown in "\n2\n", ")ed one two", "\n1\n":
            self.desktop.keys("ctrl+Tab")
            self.sees(shown)

    def test_the_status_bar_tells_what_has_become_of_a_file(self):
        (self.folder / "notes.txt").write_text("one\n")
        self.desktop.do("mousemove", 0, 0)  # where it shows no other hint
        self.open()
        for keys, told in ((), "Read content from "), (("x", "ctrl+s"), "Wrote text to "):
            self.enter(')ed "notes.txt')
            self.sees("one\n")
            self.desktop.keys(*keys, "Escape")
            self.enter("⎕SE.status.Message.Text")
            self.sees(told)
        self.enter(")save ws")
        for number, command in enumerate([")load ws", ")copy ws"]):  # what is being read is told only meanwhile
            self.enter(command)
            self.enter(f"{number}'told',⍴⎕SE.status.Message.Text")
            self.sees(f"{number}  told  0")

    def test_a_text_may_have_a_window_of_its_own(self):
        self.open("VurevavMode=1", "edit_cols=500")
        self.enter(")ed f")
        self.assertLessEqual(self.desktop.size(self.desktop.window("f"))[0], 1280)  # the screen's width
        for other in TITLE, "f":
            self.desktop.keys("ctrl+Tab")
            self.desktop.window(other)
        self.desktop.do("type", "--delay", 12, "←{⍵+1}")
        self.desktop.window("● f")
        self.desktop.keys("Escape")
        self.enter("f 41")
        self.sees("\n42")

    def test_the_mouse_follows_the_keys_into_a_text_and_back_if_its_user_wants_that(self):
        def height():
            return int(self.desktop.do("getmouselocation", "--shell").split()[1].removeprefix("Y="))
        self.open(ZalvorWarpMouse="1")
        self.desktop.do("mousemove", 0, 0)
        self.enter(")ed f")
        until(height, "the mouse in the editor")
        self.desktop.do("mousemove", 0, 0)
        self.desktop.keys("Escape")
        until(height, "the mouse in the log")

    def test_the_log_keeps_its_share_of_a_window_that_gets_narrower(self):
        session = self.open()
        self.enter(")ed f")
        self.desktop.do("windowsize", "--sync", session, 500, 500)
        until(lambda: self.desktop.pixel(200, 150, session) == "FFFFFF", "the log where the editor's tools were")

    def test_the_session_takes_keys_again_after_its_editor_was_torn_off(self):
        session = self.open()
        self.enter(")ed f")

        def is_torn_off():
            self.desktop.do("mousemove", 607, 500, "mousedown", 1, "mousemove", 700, 780, "mouseup", 1)  # by its caption
            return self.desktop.do("search", "--onlyvisible", "--name", "^Editor$")
        until(is_torn_off, "the editor's window")
        self.desktop.do("windowactivate", session)
        self.desktop.window(TITLE)
        self.enter("2+3")
        self.sees("2+3\n5")

    def test_each_call_may_have_a_window_and_keys_follow_the_steps(self):
        def place(call):
            return self.desktop.do("search", "--name", f"^{call}$", "getwindowgeometry").splitlines()[1:2]
        self.open("VurevavMode=1", "Trace_on_error=1")
        self.enter("_←⎕FX¨('r←f x' 'r←g x' 'r←r+1')('r←g x' 'r←x×2')")
        self.desktop.do("type", "--delay", 12, "f 5")
        for key, call in ("F11", "f"), ("F11", "g"), ("Escape", "f"), ("F11", "g"), ("F10", "g"), ("F10", "f"):
            self.desktop.keys(key)
            self.desktop.window(call)
        self.desktop.keys("F5")
        self.desktop.window(TITLE)
        self.sees("\n11\n")
        self.enter("_←⎕FX'r←g x' '÷0' ⋄ f 5")  # both windows open at once
        until(lambda: place("f") and place("g"), "the calls")
        self.assertNotEqual(place("f"), place("g"))

    def test_the_text_of_a_call_that_has_ended_closes_while_the_program_waits(self):
        self.open("VurevavMode=1")
        self.enter("_←⎕FX¨('f' 'g' '⎕DQ w')('g' '⎕←7') ⋄ w←⎕NEW'Form'(,⊂'Visible' 0)")
        self.desktop.do("type", "--delay", 12, "f")
        for call in "f", "g":
            self.desktop.keys("F11")
            self.desktop.window(call)
        self.desktop.keys("F5")
        until(lambda: not self.desktop.do("search", "--onlyvisible", "--name", "^[fg]$"), "their end")

    def test_a_callback_sees_what_is_to_be_fixed_and_may_refuse(self):
        self.open()
        self.enter("'⎕SE.watch'⎕WC'SessionEditor'('Event' 'Fix' 'asked')")
        self.enter("⎕FX'r←asked m' '⎕←5 3⊃¨⊂m' 'r←''f''∊5⊃m'")
        self.enter(")ed f g")
        self.desktop.do("type", "--delay", 12, "←{⍵+1}")
        self.desktop.keys("Escape")
        self.desktop.do("type", "--delay", 12, "←{⍵+2}")
        self.desktop.keys("Escape", "shift+Escape")  # it is refused, and given up
        self.desktop.window("Zalvor Tembor-64")
        self.desktop.keys("alt+n")
        self.desktop.window(TITLE)
        self.enter("f 1 ⋄ ⎕NC'g'")
        self.sees("\n2\n0\n")
        self.sees("g←{⍵+2}")

    def test_programs_use_the_status_window_and_hear_of_faults_in_scripts(self):
        self.open()
        self.enter("s←'⎕SE'⎕WG'StatusWindow' ⋄ s.AddLine'Half' ⋄ s.AddText'way' 1 ⋄ s.Text")
        self.sees("\n Half  way")
        self.enter("s.Clear ⍬ ⋄ ⍴s.Text ⋄ s≡'⎕SE'⎕WG'StatusWindow'")
        self.sees("\n0\n1\n")
        self.enter("'⎕SE.c'⎕WC'SessionScriptCompiler'('Event' 'ScriptCompilerError' 'note')")
        self.enter("⎕FX'note m' '⎕←2↓m' ⋄ {0::'refused' ⋄ ⎕FIX ⍵}':Class c' ':Field' ':EndClass'")
        self.sees("\n1 6 44  :Field  a field must have a name \nrefused\n")

    def test_messages_of_errors_are_shown_in_the_status_window(self):
        self.open("DMXOutputInStatus=1")
        self.enter("÷0")
        self.enter("('⎕SE'⎕WG'StatusWindow').Text")
        self.sees("\n Divide by zero")

    def test_the_faults_of_a_script_go_with_it_once_it_is_mended(self):
        self.open()
        self.enter("lines←{⊢2 ⎕NQ('⎕SE'⎕WG'StatusWindow')'AddLine'} ⋄ lines ⍬")
        self.sees("\n¯1\n")  # it is closed
        self.enter(")ed ○c")
        self.desktop.keys("ctrl+a", "Delete")
        self.enter(":Class c")
        self.enter(":Field")
        self.desktop.do("type", "--delay", 12, ":EndClass")
        self.desktop.keys("Escape")
        self.desktop.window("Zalvor Tembor-64")  # whether it is kept all the same
        self.desktop.keys("Return")
        self.desktop.window(TITLE)
        self.desktop.keys("ctrl+Tab")
        self.enter("lines ⍬")
        self.sees("\n4\n")
        self.enter(")ed c")  # back to the line that is at fault
        self.desktop.keys("End")
        self.desktop.do("type", "--delay", 12, " n")
        self.desktop.keys("Escape")
        self.enter("lines ⍬ ⋄ ⎕NC'c'")
        self.sees("\n¯1\n9\n")

    def test_programs_know_what_the_session_shows(self):
        self.open()
        self.enter("⎕FX'tell m' '⎕←''⎕SE''⎕WG''CurObj'' ''CurSpace'' ''Input''' '⎕←⊃''⎕SE''⎕WG''Log'''")
        self.enter("'⎕SE.mb.help.tell'⎕WC'MenuItem' '&Zebra'('Event' 'Select' '#.tell') ⋄ 'n'⎕NS''")
        self.enter(")cs n")
        self.desktop.do("type", "--delay", 12, "2+#.tell")
        self.desktop.with_menu_open(lambda: self.desktop.keys("alt+h"), "z")
        self.sees("\n #.tell  n  2+#.tell \n")

    def test_buttons_and_menu_entries_say_which_tools_are_open(self):
        window = self.open()
        self.enter("'⎕SE.tools.a'⎕WC'ToolButton' 'A'('Style' 'Check')('Event' 'Select' '[AutoStatus]')")
        self.enter("tell←{⍵,('⎕SE.tools.a'⎕WG'State'),'⎕SE.mb.tools.explorer'⎕WG'Checked'} ⋄ tell 7")
        self.sees("\n7 1 0\n")
        for _ in "it opens", "it comes to the front, and what is typed right after leaving it is no longer for it":
            self.desktop.keys("alt+t", "e")
            self.desktop.window("CLEAR WS Exploring [# (Global Scope)]")
            self.desktop.do("windowactivate", window)
            self.desktop.window(TITLE)
        self.enter("'⎕SE.mb.help.a'⎕WC'MenuItem' '&Zebra'('Event' 'Select' '[AutoStatus]')")
        self.desktop.with_menu_open(lambda: self.desktop.keys("alt+h"), "z")
        self.enter("tell 8")
        self.sees("\n8 0 1\n")

    def test_a_program_asks_for_a_file(self):
        (self.folder / "kept").touch()
        self.open()
        for key, outcome in ("Return", 1), ("Escape", 0):
            self.enter(f"10001⌶'{self.folder}/kept'")
            self.desktop.window("Open")
            self.desktop.keys(key)
            self.sees(f"\n{outcome}  {self.folder}/kept\n")

    def test_the_log_is_printed(self):
        printed = self.folder / "log.pdf"
        self.open("Printing\\DoHeader=1", "Printing\\HeaderText={WSNAME}{RJ}{CP}/{TP}")
        self.enter("⌽'stressed'")
        self.desktop.keys("alt+f", "p")
        self.desktop.window("Zalvor Tembor-64 Print")
        self.desktop.keys("Return")
        self.desktop.window("Print to a PDF File")
        self.desktop.do("type", "--delay", 12, printed)
        self.desktop.keys("Return")
        self.desktop.window(TITLE)
        text = until(lambda: self.desktop.run("pdftotext", "-layout", printed, "-"), "the printed text")
        self.assertRegex(text, r"CLEAR WS +1/1\n +⌽'stressed'\ndesserts")

    def test_typing_in_an_editor_leaves_a_program_to_its_wait(self):
        window = self.open()
        self.enter(")ed f")
        self.desktop.click(window, 200, 300)
        self.enter("{_←⎕DL 3 ⋄ 'came'⎕TPUT 5}&0 ⋄ (⎕TGET 5)⎕NPUT'token'")
        width, _ = self.desktop.size(window)
        self.desktop.click(window, width - 100, 250)
        self.desktop.do("type", "--delay", 12, "x")
        self.assertEqual(self.written("token"), "came\n")

    def test_a_text_that_is_kept_by_whoever_leaves_is_there_next_time(self):
        def edit_and(leave, name, saves):
            self.enter(f")ed {name}")
            self.desktop.keys("End")
            self.desktop.do("type", "--delay", 12, "←{⍵+1}")
            self.sees(f"{name}←{{⍵+1}}")  # whoever is told to end reads no more keys
            leave()
            self.desktop.window("Zalvor Tembor-64")
            self.desktop.keys("Escape")  # all is as it was
            self.desktop.window(title)
            leave()
            self.desktop.window("Zalvor Tembor-64")
            self.desktop.keys("alt+y")
            saves()
            until(lambda: self.session.poll() is not None, "the end of the session")

        def give_name():
            self.desktop.window("Save Workspace")
            self.desktop.do("type", "--delay", 12, self.folder / "kept")
            self.desktop.keys("Return")

        def run(line):
            self.desktop.click(window, 200, 300)
            self.desktop.keys("ctrl+End")  # the log of earlier sessions stands there
            self.enter(line)

        title = TITLE
        window = self.open()
        edit_and(lambda: run(")off"), "f", give_name)
        title = f"{self.folder}/kept.zws - Zalvor Tembor-64"
        for name, leave in ("g", lambda: run("⎕OFF")), ("h", lambda: self.session.terminate()):
            window = self.open(self.folder / "kept", title=title)
            edit_and(leave, name, lambda: None)
        window = self.open(self.folder / "kept", title=title)
        self.enter(")ed k")
        self.desktop.keys("End")
        self.desktop.do("type", "--delay", 12, "←{⍵+1}")
        run(")load kept")
        self.desktop.window("Zalvor Tembor-64")
        self.desktop.keys("alt+y")
        until(lambda: self.desktop.do("getactivewindow", "getwindowname").endswith("kept.zws - Zalvor Tembor-64"), "it")
        self.enter("f g h k 1")
        self.sees("\n5\n")

    def test_a_script_that_is_kept_by_whoever_leaves_goes_into_its_file_alone(self):
        file = self.folder / "kept.apln"
        file.write_text(":Namespace Kept\n:EndNamespace\n")
        self.open()
        self.enter("⎕FIX'file://kept.apln'")
        self.enter(")ed Kept")
        self.desktop.keys("ctrl+Home", "End", "Return")
        self.desktop.do("type", "--delay", 12, "v←1")
        self.sees("v←1")
        self.desktop.keys("ctrl+Tab")
        self.enter(")off")
        self.desktop.window("Zalvor Tembor-64")
        self.desktop.keys("alt+y")
        self.desktop.window("Zalvor Tembor-64 Overwrite file")
        self.desktop.keys("Return")
        until(lambda: self.session.poll() is not None, "the end of the session")
        self.assertIn("v←1", file.read_text())

    def test_the_debugger_shows_the_caller_that_is_chosen_in_the_stack(self):
        window = self.open()
        self.enter("⎕FX'Outer' 'Inner' '1' ⋄ ⎕FX'Inner' '2' '÷0' ⋄ Outer")
        self.sees("DOMAIN ERROR")
        self.desktop.with_menu_open(lambda: self.desktop.keys("alt+t"), "a")
        until(lambda: self.desktop.pixel(10, 150, window) != "FFFFFF", "the stack")
        self.desktop.click(window, 60, 116)
        self.sees("\nOuter\n Inner\n 1\n")

    def test_the_debugger_leaves_a_call_that_is_given_up(self):
        self.open("VurevavMode=1", "Trace_on_error=1")
        for name in "Outer", "Other":
            self.enter(f"⎕FX'{name}' '÷0' ⋄ {name}")
            until(lambda: self.desktop.do("search", "--onlyvisible", "--name", f"^{name}$"), f"the window of {name}")
            self.desktop.window(TITLE)
        self.enter("→")
        until(lambda: self.desktop.do("search", "--onlyvisible", "--name", "^Outer$"), "the call before")

    def test_an_error_leaves_the_debugger_closed_unless_the_options_say_otherwise(self):
        def calls():
            return self.desktop.do("search", "--onlyvisible", "--name", "^f ")
        session = self.open("VurevavMode=1")
        self.enter("_←⎕FX'f x' '÷x' '⎕TGET 1' ⋄ f&0")
        self.sees("DOMAIN ERROR")
        self.assertFalse(calls())
        self.desktop.keys("F11")  # on a blank line
        self.desktop.window("f (Tid:1)")
        self.desktop.do("windowactivate", session)
        self.desktop.window(TITLE)
        self.enter("→2")
        until(lambda: not calls(), "the end of the text, since the thread waits")
        self.enter(")reset")
        self.enter("f&0")  # another thread with the same number
        until(lambda: self.text().count("DOMAIN ERROR") == 2, "its error")
        self.assertFalse(calls())

    def test_no_workspace_is_replaced_without_a_question(self):
        self.run_script(f")SAVE {self.folder}/kept")
        self.open()
        self.desktop.open_menu(lambda: self.desktop.keys("alt+f"))
        self.desktop.keys("a")
        self.desktop.window("Save Workspace")
        self.desktop.do("type", "--delay", 12, self.folder / "kept")  # its extension is added
        self.desktop.keys("Return")
        until(lambda: len(self.desktop.do("search", "--onlyvisible", "--name", "Save Workspace").split()) == 2, "a question")

    def test_no_workspace_is_deleted_without_a_question(self):
        self.run_script(f")SAVE {self.folder}/kept")
        file = self.folder / "kept.zws"
        (self.folder / "kept").touch()  # a program of the same name stays
        env = self.read_aloud()
        self.open(**env)
        for answer in "Return", "alt+y":  # No is the usual one
            self.assertTrue(file.exists())
            self.desktop.open_menu(lambda: self.desktop.keys("alt+f"))
            self.desktop.keys("d")
            self.desktop.window("Drop Workspace")
            self.desktop.do("type", "--delay", 12, self.folder / "kept")
            self.desktop.keys("Return")
            self.desktop.window("Zalvor Tembor-64")
            self.reads(env, f"label Delete {file} for good?")
            self.desktop.keys(answer)
            self.desktop.window(TITLE)
            self.enter("'answered'")
            self.sees("\nanswered\n")
        self.assertFalse(file.exists())

    def test_a_key_keeps_a_workspace_from_running_its_first_line(self):
        self.run_script(f"⎕LX←'⎕←6×7'\n)SAVE {self.folder}/kept")
        self.open()
        self.desktop.open_menu(lambda: self.desktop.keys("alt+f"))
        self.desktop.keys("l")
        self.desktop.window("Load Workspace")
        self.desktop.do("type", "--delay", 12, self.folder / "kept.zws")
        self.desktop.keys("alt+r", "Return")
        self.desktop.window(f"{self.folder}/kept.zws - Zalvor Tembor-64")
        self.enter("'loaded'")
        self.sees("\nloaded\n")
        self.assertNotIn("\n42\n", self.text())

    def open_under_a_session_manager(self):
        manager = self.enterContext(subprocess.Popen(
            [sys.executable, pathlib.Path(__file__).with_name("session_manager.py")], env={**os.environ, **self.desktop.env},
            stdin=subprocess.PIPE, stdout=subprocess.PIPE, text=True, bufsize=1))
        self.addCleanup(manager.kill)
        self.open(SESSION_MANAGER=manager.stdout.readline().strip())
        return manager

    def test_who_logs_out_while_code_runs_is_asked_about_changed_texts(self):
        manager = self.open_under_a_session_manager()
        self.enter(")ed f")
        self.desktop.keys("End")
        self.desktop.do("type", "--delay", 12, "←{⍵+1}")
        self.desktop.keys("ctrl+Tab")
        self.enter("'it','runs' ⋄ ⎕DL 600")
        self.sees("\nitruns")
        manager.stdin.write("log out\n")
        may_end = self.desktop.window("Zalvor Tembor-64")
        self.desktop.keys("alt+y")
        until(lambda: self.desktop.window("Zalvor Tembor-64") != may_end, "the question about the text")
        self.desktop.keys("Escape")
        self.desktop.window(TITLE)

    def test_it_lives_on_a_display_that_hides_the_keyboard_from_far_programs(self):
        cookies = self.folder / "cookies"
        self.desktop.run("xauth", "-f", cookies, "generate", self.desktop.env["DISPLAY"], ".", "untrusted")
        self.assertTrue(cookies.exists())
        (self.folder / "f.aplf").write_text("f\n⎕DL 1\n'alive'⎕NPUT'told'\n⎕OFF\n")
        self.start("+s", "LOAD=f.aplf", env={**self.home(), "XAUTHORITY": str(cookies)}).wait(PATIENCE)
        self.assertTrue((self.folder / "told").exists())

    def test_the_end_of_the_desktops_session_can_be_held_up(self):
        manager = self.open_under_a_session_manager()
        self.enter("⎕FX'r←hear m' 'r←0' ⋄ '.'⎕WS'Event' 'ExitWindows' 'hear' ⋄ 'it is','set'")
        self.sees("\nit isset")
        manager.stdin.write("log out\n")
        self.expect(manager, "stays")
        self.enter("'.'⎕WS'Event' 'ExitWindows' 0 ⋄ 'now','free'")
        self.sees("\nnowfree")
        for key, answer in ("alt+n", "stays"), ("alt+y", "ended"):
            self.desktop.window(TITLE)  # an earlier question has gone
            manager.stdin.write("log out\n")
            self.desktop.window("Zalvor Tembor-64")
            self.desktop.keys(key)
            self.expect(manager, answer)

    def test_a_box_that_is_due_at_the_end_does_not_hold_it_up(self):
        self.start().communicate("⎕LX←'z←⍋?5E6⍴0 ⋄ z←⍋?3E7⍴0'\n)SAVE busy\n", timeout=PATIENCE)
        self.desktop.run("setxkbmap", "us")
        session = self.start("+s", "busy", env={**self.home(), "IgnoreKeyboardWarning": "0"})
        time.sleep(1.5)  # the box about the keyboard waits for a second
        session.terminate()
        self.assertEqual(session.wait(PATIENCE), 2)

    def test_the_window_outlasts_the_terminal_where_it_was_started(self):
        self.open()
        self.enter("kept←42")
        self.session.send_signal(signal.SIGHUP)
        self.enter("kept+1")
        self.sees("\n43")

    def test_the_next_session_tells_where_the_texts_are_that_a_lost_display_left(self):
        own = Desktop()
        self.addCleanup(own.close)
        session = self.start("+s", env={**self.home(), **own.env}, cwd="/proc")  # where nothing can be written
        own.window(TITLE)
        own.type(")ed f")
        own.keys("Return")
        own.type("kept")
        until(lambda: own.keys("ctrl+a", "ctrl+c") or own.run("xclip", "-selection", "clipboard", "-o") == "fkept", "the text")
        own.server.terminate()
        self.assertEqual(session.wait(timeout=PATIENCE), 2)
        self.open()
        kept = f"are in{self.folder}/.local/share/zalvor/dizoduv.texts"  # the log was narrow, beside the editor
        until(lambda: kept in self.text().replace("\n", ""), kept)

    def test_what_is_typed_while_a_line_runs_is_kept_and_the_next_session_tells_where(self):
        window = self.open()
        self.enter(")ed f")
        self.desktop.click(window, 30, 200)
        self.enter("⎕←'runs' ⋄ ⎕DL 600")
        self.sees("\nruns\n")
        self.desktop.click(window, 600, 200)
        self.desktop.keys("End")
        self.desktop.type("precious")
        files = self.folder / ".local/share/zalvor"
        until(lambda: any("fprecious" in noted.read_text() for noted in files.glob("*.texts")), "the text in a file")
        self.session.kill()
        self.session.wait()
        self.open()
        self.sees(f"are in\n{files}/dizoduv.texts")
        self.assertIn("fprecious", (files / "dizoduv.texts").read_text())

    def test_whoever_leaves_is_asked_about_changed_texts(self):
        window = self.open()
        self.enter(")ed f")
        self.desktop.keys("End")
        self.desktop.do("type", "--delay", 12, "←{⍵+1}")
        self.desktop.keys("ctrl+Tab")
        ask = "Zalvor Tembor-64"
        for leave in (lambda: self.enter("2 ⎕NQ'.' 'ExitWindows'"), lambda: self.desktop.keys("alt+F4"), self.session.terminate):
            leave()
            self.desktop.window(ask)
            self.desktop.keys("Escape")  # all is as it was
            self.assertEqual(self.desktop.window(TITLE), window)
        self.desktop.keys("ctrl+Tab", "Escape")
        self.enter("f 41")
        self.sees("\n42")
        self.desktop.keys("alt+F4")
        self.desktop.window(ask)
        self.desktop.keys("Right", "Return")  # No
        self.assertEqual(self.desktop.window(TITLE), window)
        self.enter(":While 1 ⋄ :End")
        self.desktop.keys("alt+F4")  # though this never ends
        self.desktop.window(ask)
        self.desktop.keys("Return")
        until(lambda: self.session.poll() is not None, "the end of the session")

    def test_keys_typed_before_a_question_shows_are_no_answer_to_it(self):
        self.open()
        self.enter("'run'⎕NA'I libc.so.6|system <0C' ⋄ {}run⊂'touch runs; until [ -e go ]; do sleep 0.1; done'")
        until((self.folder / "runs").exists, "the call, which serves no window")
        self.desktop.keys("alt+F4")
        self.enter("6×7")
        (self.folder / "go").touch()
        self.desktop.window("Zalvor Tembor-64")
        self.desktop.keys("Escape")
        self.desktop.window(TITLE)
        self.sees("\n42")  # and nothing typed is lost
