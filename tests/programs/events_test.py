"""What transcripts can't show of events: interrupts, the terminal's prompt, and the cost of waiting."""
import signal

from desktop import DesktopTest, until
from harness import PATIENCE, ProgramTest
from signal_test import Session
from threads_test import Terminal, comes_to_rest

TIMER = "'t'⎕WC'Timer' 0('Event'(1000 'again')(1001 1))"


class Events(ProgramTest):
    def test_an_interrupt_ends_the_wait_and_frees_the_other_objects(self):
        for name, line in [("asleep", "⎕DQ't'"), ("busy", "again←⎕NQ ⋄ ⎕NQ't' 1000 ⋄ ⎕DQ't'"),
                           ("idle", "'.'⎕WS'Event' 'Idle' '⍎' ⋄ ⎕DQ't'")]:
            with self.subTest(name):
                session = Session(self)
                session.type(TIMER + " ⋄ 'u'⎕WC'Timer' 0('Event' 1001 1)")
                session.begin(line)
                session.process.send_signal(signal.SIGINT)
                session.wait_for("INTERRUPT")
                session.type("⎕NQ'u' 1001 ⋄ 'levels:',⍕(≢⎕SI),2⊃⎕DQ'u'")
                session.wait_for("levels:0 1001")

    def test_waiting_costs_nothing(self):
        session = Session(self)
        session.begin(TIMER + " ⋄ 'off'⎕WC'Timer' 1 0 ⋄ ⎕DQ't'")
        self.assertTrue(comes_to_rest(session.process))

    def test_a_busy_wait_lets_other_threads_run(self):
        output = self.run_script(f"{TIMER}\nagain←⎕NQ\n⎕NQ't' 1000\n_←{{_←⎕DL 0.01 ⋄ _←⎕NQ't' 1001}}&0\n⎕←2⊃⎕DQ't'")
        self.assertEqual(output.strip(), "1001")

    def test_the_prompt_of_a_terminal_runs_callbacks(self):
        terminal = Terminal(self)
        terminal.type("tick←{⎕NEXISTS'go':⎕←'se','en',0⍴⎕EX't'} ⋄ 't'⎕WC'Timer' 10('Event' 'Timer' 'tick')\r")
        terminal.wait_for(Terminal.RAW_MODE, Terminal.RAW_MODE)
        terminal.check_that_a_half_typed_line_outlasts("seen")

        terminal.type("by←0 ⋄ {}⎕FX'fail' '⎕←3000÷by' '⎕EX''t''' ⋄ 't'⎕WC'Timer' 10('Event' 'Timer' 'fail')\r")
        terminal.wait_for("DOMAIN ERROR", Terminal.RAW_MODE)
        terminal.type("by←2 ⋄ →⎕LC\r")
        terminal.wait_for("1500", Terminal.RAW_MODE)
        terminal.type("'levels:',⍕≢⎕SI\r")
        terminal.wait_for("levels:0")

    def test_so_does_that_of_a_pipe_that_says_nothing(self):
        session = Session(self)
        session.begin("tick←{⎕←'se','en',0⍴⎕EX't'} ⋄ 't'⎕WC'Timer' 10('Event' 'Timer' 'tick')")
        session.wait_for("seen")

    def test_a_callback_that_is_missing_is_told_of_once(self):
        session = Session(self)
        session.type("n←0 ⋄ count←{n+←1 ⋄ n=9:⎕←'ni','ne'}")
        session.begin("'t'⎕WC'Timer' 10('Event' 'Timer' 'tick') ⋄ 'u'⎕WC'Timer' 10('Event' 'Timer' 'count')")
        said = "".join(iter(lambda: session.lines.get(timeout=PATIENCE).strip(), "nine"))
        self.assertEqual(said.count("not a defined function"), 1)
        session.type("tick←{⎕←'se','en',0⍴⎕EX't'}")
        session.wait_for("seen")

    def test_waits_nest_as_deep_as_the_workspace_allows(self):
        nest = "again←{0=3⊃⍵:⎕NQ't' 1001 ⋄ _←⎕NQ⍵[1 2],⍵[3]-1 ⋄ _←⎕DQ't' ⋄ ⎕NQ't' 1001}"
        self.assertEqual(self.run_script(f"{TIMER}\n{nest}\n⎕NQ't' 1000 30000\n⎕←2⊃⎕DQ't'").strip(), "1001")

    def test_exit_windows_ends_the_process(self):
        session = self.start()
        session.communicate("2 ⎕NQ'.' 'ExitWindows'\n⎕OFF 1\n", timeout=PATIENCE)
        self.assertEqual(session.returncode, 7)


class TypedAhead(DesktopTest):
    def test_keys_stay_in_the_form_that_they_were_typed_into(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("'f'⎕WC'Form' 'First'('Coord' 'Pixel')('Posn' 50 100)('Size' 150 300)",
                 "'f.a'⎕WC'Edit'('Posn' 20 20)('Size' 30 200) ⋄ 'f.b'⎕WC'Edit'('Posn' 60 20)('Size' 30 200)",
                 "compute←{⎕←'computes' ⋄ +/⍋?1E7⍴0} ⋄ 'f.c'⎕WC'Button' 'Compute'('Posn' 110 20)('Event' 'Select' 'compute')",
                 "tell←{⎕←'told ',f.a.Text,' ',f.b.Text,' ',heard,⍕⎕NC'g'} ⋄ 'f.t'⎕WC'Button' 'Tell'('Posn' 110 150)('Event' 'Select' 'tell')",
                 "'g'⎕WC'Form' 'Other'('Coord' 'Pixel')('Posn' 50 600)('Size' 90 300)",
                 "heard←'' ⋄ hear←{heard,←3⊃⍵ ⋄ ⎕←'heard ',3⊃⍵} ⋄ 'g.a'⎕WC'Edit'('Posn' 20 20)('Size' 30 200)('Event' 'KeyPress' 'hear')")
        form = self.served_form("First", "⎕DQ'.'")
        other = self.desktop.do("search", "--name", "^Other$").split()[0]
        self.desktop.click(form, 40, 120)
        self.expect(self.session, "computes")
        self.desktop.click(form, 100, 35)
        self.desktop.type("ab")
        self.desktop.keys("Tab")
        self.desktop.type("cd")
        self.desktop.click(other, 100, 35)
        self.desktop.window("Other")
        self.desktop.type("ef")
        self.expect(self.session, "heard f")
        self.desktop.keys("alt+F4")
        self.desktop.click(form, 170, 120)
        self.assertEqual(self.expect(self.session, "told"), "told ab cd ef0")

    TYPED = "typed←{⎕NEXISTS'typed':0 ⋄ _←⎕DL 0.05 ⋄ ∇0}"  # the program computes until the test has typed

    def test_what_is_typed_while_a_program_prepares_its_form_is_there_whole(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say(self.TYPED, "tell←{⎕←'told ',f.a.Text}", "'f'⎕WC'Form' 'Only'('Coord' 'Pixel')('Size' 150 300)",
                 "'f.a'⎕WC'Edit'('Posn' 20 20)('Size' 30 200) ⋄ 'f.b'⎕WC'Button' 'OK'(100 20)('Default' 1)('Event' 'Select' 'tell')",
                 "_←typed 0 ⋄ ⎕DQ'f'")
        self.desktop.do("windowactivate", until(lambda: self.desktop.do("search", "--onlyvisible", "--name", "^Only$"), "the form"))
        self.desktop.window("Only")
        self.desktop.type("1250")
        self.desktop.keys("Return")
        (self.folder / "typed").touch()
        self.assertEqual(self.expect(self.session, "told"), "told 1250")

    def test_what_is_typed_into_a_form_that_goes_is_nobodys(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say(self.TYPED, "'f'⎕WC'Form' 'Goes'('Coord' 'Pixel')('Posn' 50 100)('Size' 90 300) ⋄ 'g'⎕WC'Form' 'Stays'('Coord' 'Pixel')('Posn' 50 600)('Size' 90 300)",
                 "'f.a' 'g.a'⎕WC¨⊂'Edit'('Posn' 20 20)('Size' 30 200) ⋄ g.onClose←'⍎⎕←''told '',g.a.Text'",
                 "end←{⎕←'computes' ⋄ _←typed 0 ⋄ ⎕EX'f'} ⋄ f.a.onMouseUp←'end'")
        form = self.served_form("Goes", "⎕DQ'.'")
        other = self.desktop.do("search", "--name", "^Stays$").split()[0]
        self.desktop.click(form, 100, 35)
        self.expect(self.session, "computes")
        self.desktop.type("secret")
        self.desktop.click(other, 100, 35)
        self.desktop.window("Stays")
        self.desktop.type("xyz")
        self.desktop.keys("alt+F4")
        (self.folder / "typed").touch()
        self.assertEqual(self.expect(self.session, "told"), "told xyz")

    def test_the_user_goes_on_in_the_form_that_he_has_opened(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("'f'⎕WC'Form' 'First'('Coord' 'Pixel')('Size' 150 300) ⋄ 'f.a'⎕WC'Edit'('Posn' 20 20)('Size' 30 200)",
                 "open←{_←'e'⎕WC'Form' 'Behind'('Coord' 'Pixel')('Posn' 320 320)('Size' 150 300) ⋄ _←'g'⎕WC'Form' 'Second'('Coord' 'Pixel')('Posn' 300 300)('Size' 150 300)('Event' 'Close' 'tell') ⋄ _←'h'⎕WC'Form'('Visible' 0) ⋄ 1⊣'g.a'⎕WC'Edit'('Posn' 20 20)('Size' 30 200)}",
                 "tell←{⎕←'told ',g.a.Text,' ',f.a.Text}", "'f.b'⎕WC'Button' 'Open'(100 20)('Event' 'Select' 'open')")
        form = self.served_form("First", "⎕DQ'.'")
        self.desktop.click(form, 100, 35)
        self.desktop.type("ab")
        self.desktop.click(form, 40, 110)
        self.desktop.window("Second")
        self.desktop.type("cd")
        self.desktop.keys("alt+F4")
        self.assertEqual(self.expect(self.session, "told"), "told cd ab")

    def test_so_does_he_after_a_message_box(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("'f'⎕WC'Form' 'First'('Size' 20 20) ⋄ 'f.b'⎕WC'Button' '&Ask'('Event' 'Select' 'ask')",
                 "ask←{_←'m'⎕WC'MsgBox' 'Sure' ⋄ _←⎕DQ'm' ⋄ _←'g'⎕WC'Form' 'Second'('Size' 20 20)('Event' 'Close' 'tell') ⋄ 1⊣'g.a'⎕WC'Edit'}",
                 "tell←{⎕←'told ',g.a.Text}")
        self.served_form("First", "⎕DQ'.'")
        self.desktop.keys("alt+a")
        self.desktop.window("Sure")
        self.desktop.keys("Return")
        self.desktop.window("Second")
        self.desktop.type("ab")
        self.desktop.keys("alt+F4")
        self.assertEqual(self.expect(self.session, "told"), "told ab")

    def test_a_form_takes_no_keys_from_another_program_where_he_went_after_a_message_box(self):
        other = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("'f'⎕WC'Form' 'First'('Size' 20 20) ⋄ 'f.b'⎕WC'Button' '&Ask'('Event' 'Select' 'ask')",
                 "await←{⍵=×≢2 ⎕NQ'.' 'GetFocus':0 ⋄ _←⎕DL 0.01 ⋄ ∇⍵}  ⍝ whether it has the keyboard",
                 "ask←{_←'m'⎕WC'MsgBox' 'Sure' ⋄ _←⎕DQ'm' ⋄ _←await 1 ⋄ ⎕←'back' ⋄ _←await 0 ⋄ 1⊣'g'⎕WC'Form' 'Second'('Size' 20 20)}")
        self.served_form("First", "⎕DQ'.'")
        self.desktop.keys("alt+a")
        self.desktop.window("Sure")
        self.desktop.keys("Return")
        self.expect(self.session, "back")
        self.session = other
        self.say("'e'⎕WC'Form' 'Elsewhere'('Event' 'Close' 'tell') ⋄ 'e.a'⎕WC'Edit' ⋄ tell←{⎕←'told ',e.a.Text}", "⎕DQ'.'")
        find = lambda title: until(lambda: self.desktop.do("search", "--onlyvisible", "--name", f"^{title}$"), title)
        self.desktop.do("windowactivate", find("Elsewhere"))
        find("Second")
        self.desktop.window("Elsewhere")
        self.desktop.type("ab")
        self.desktop.keys("alt+F4")
        self.assertEqual(self.expect(self.session, "told"), "told ab")

    def test_a_form_that_is_hidden_before_it_has_come_takes_no_keys(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("'f'⎕WC'Form' 'First'('Event' 'Close' 'tell') ⋄ 'f.a'⎕WC'Edit'('Event' 'KeyPress' 'flash')",
                 "flash←{_←'g'⎕WC'Form' 'Flash' ⋄ _←⎕DL 0.001 ⋄ g.Visible←0 ⋄ ⎕←'hidden' ⋄ 1} ⋄ tell←{⎕←'told ',f.a.Text}")
        self.served_form("First", "⎕DQ'.'")
        for letter in "abc":
            self.desktop.type(letter)
            self.expect(self.session, "hidden")
        self.desktop.window("First")
        self.desktop.keys("alt+F4")
        self.assertEqual(self.expect(self.session, "told"), "told abc")

    def test_a_program_may_open_a_form_and_leave_the_keyboard_where_it_is(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("'f'⎕WC'Form' 'First'('Event' 'Close' 'tell') ⋄ 'f.a'⎕WC'Edit' ⋄ 'f.b'⎕WC'Button' '&Open'(50 0)('Event' 'Select' 'open')",
                 "tell←{⎕←'told ',f.a.Text} ⋄ open←{_←'g'⎕WC'Form' 'Palette' ⋄ ⎕NQ'f.a' 'GotFocus'}")
        self.served_form("First", "⎕DQ'.'")
        self.desktop.keys("alt+o")
        until(lambda: self.desktop.do("search", "--onlyvisible", "--name", "^Palette$"), "the form")
        self.desktop.window("First")
        self.desktop.type("ab")
        self.desktop.keys("alt+F4")
        self.assertEqual(self.expect(self.session, "told"), "told ab")

    def test_what_is_typed_ahead_of_a_dialog_is_there_whole(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say(self.TYPED, "tell←{⎕←'told ',g.a.Text} ⋄ 'f'⎕WC'Form' 'First'('Size' 20 20) ⋄ 'f.a'⎕WC'Edit'('Event' 'KeyPress' 'ask')",
                 "ask←{⎕←'computes' ⋄ _←typed 0 ⋄ _←⎕NDELETE'typed' ⋄ _←'g'⎕WC'Form' 'Second'('Size' 20 20)('Event' 'Close' 'tell')"
                 " ⋄ _←'g.a'⎕WC'Edit' ⋄ _←typed 0 ⋄ 1⊣⎕DQ'g'}")
        self.served_form("First", "⎕DQ'.'")
        self.desktop.type("x")
        self.expect(self.session, "computes")
        self.desktop.type("Ber")
        (self.folder / "typed").touch()
        self.desktop.window("Second")
        self.desktop.type("lin")
        self.desktop.keys("alt+F4")
        (self.folder / "typed").touch()
        self.assertEqual(self.expect(self.session, "told"), "told Berlin")

    def test_a_form_that_opens_late_leaves_the_user_where_he_has_gone(self):
        for way in "by a click", "by the desktop":
            with self.subTest(way):
                self.leave_before_a_form_opens(way)
                self.session.kill()

    def leave_before_a_form_opens(self, way):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say(self.TYPED, "'f'⎕WC'Form' 'First'('Coord' 'Pixel')('Posn' 50 100)('Size' 90 300)('Event' 'MouseUp' 'open')",
                 "'o'⎕WC'Form' 'Other'('Coord' 'Pixel')('Posn' 50 600)('Size' 90 300)('Event' 'Close' 'tell') ⋄ 'o.a'⎕WC'Edit'('Posn' 20 20)('Size' 30 200)",
                 "tell←{⎕←'told ',o.a.Text} ⋄ open←{⎕←'computes' ⋄ _←typed 0 ⋄ _←'g'⎕WC'Form' 'Late'(60 60)(20 20) ⋄ 1⊣'g.a'⎕WC'Edit'}")
        form = self.served_form("First", "⎕DQ'.'")
        self.desktop.click(form, 100, 35)
        self.expect(self.session, "computes")
        other = self.desktop.do("search", "--name", "^Other$").split()[0]
        self.desktop.click(other, 100, 35) if way == "by a click" else self.desktop.do("windowactivate", "--sync", other)
        self.desktop.window("Other")
        self.desktop.type("ab")
        (self.folder / "typed").touch()
        until(lambda: self.desktop.do("search", "--onlyvisible", "--name", "^Late$"), "the form")
        self.desktop.wait_for(self.session)
        self.desktop.type("cd")
        self.desktop.keys("alt+F4")
        self.assertEqual(self.expect(self.session, "told"), "told abcd")

    def test_a_list_that_opens_late_gets_the_keys_behind(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("'f'⎕WC'Form' 'Late'('Coord' 'Pixel')('Size' 150 300) ⋄ 'f.c'⎕WC'Combo'('red' 'green' 'blue')('Posn' 20 20)('Size' 24 200)",
                 "'f.a'⎕WC'Edit'('Posn' 60 20)('Size' 30 200)('Event' 'KeyPress' '⍎⎕←''chose '',f.c.Text')",
                 "compute←{⎕←'computes' ⋄ +/⍋?1E7⍴0} ⋄ 'f.k'⎕WC'Button' 'Compute'('Posn' 110 20)('Event' 'Select' 'compute')",
                 "'f.b'⎕WC'Button' 'OK'('Posn' 110 150)('Default' 1)('Event' 'Select' '⍎f.c.Text←''none''')")
        form = self.served_form("Late", "⎕DQ'f'")
        self.desktop.click(form, 40, 120)
        self.expect(self.session, "computes")
        self.desktop.click(form, 60, 75)
        self.desktop.keys("shift+Tab", "F4", "Down", "Down", "Return", "Tab", "a")
        self.assertEqual([self.expect(self.session, "chose") for _ in range(2)], ["chose", "chose green"])

    def test_a_form_closes_when_all_that_was_typed_before_has_been_served(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("'f'⎕WC'Form' 'Last'('Coord' 'Pixel')('Size' 150 300) ⋄ heard←'' ⋄ hear←{heard,←3⊃⍵}",
                 "'f.a'⎕WC'Edit'('Posn' 20 20)('Size' 30 200)('Event' 'KeyPress' 'hear')",
                 "compute←{⎕←'computes' ⋄ +/⍋?1E7⍴0} ⋄ 'f.c'⎕WC'Button' 'Compute'('Posn' 110 20)('Event' 'Select' 'compute')")
        form = self.served_form("Last", "⎕DQ'f' ⋄ 'over ',heard")
        self.desktop.click(form, 40, 120)
        self.expect(self.session, "computes")
        self.desktop.click(form, 100, 35)
        self.desktop.type("abc")
        self.desktop.keys("alt+F4")
        self.assertEqual(self.expect(self.session, "over"), "over abc")

    def test_a_program_that_has_stopped_keeps_no_click_waiting(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("'f'⎕WC'Form' 'Stops'('Coord' 'Pixel')('Size' 150 300) ⋄ 'f.c'⎕WC'Button' 'Check'(60 20)('Style' 'Check')",
                 "by←0 ⋄ _←⎕FX'hear m' '⎕←''heard'',(3⊃m),f.a.Text ⋄ ⎕←÷by' ⋄ 'f.a'⎕WC'Edit'('Posn' 20 20)('Size' 30 200)('Event' 'KeyPress' 'hear')")
        form = self.served_form("Stops", "⎕DQ'f'")
        self.desktop.click(form, 100, 35)
        self.desktop.type("xyz")
        self.expect(self.session, "DOMAIN ERROR")
        self.desktop.click(form, 30, 70)
        self.say(":While f.c.State=0 ⋄ _←⎕DL 0.01 ⋄ :EndWhile ⋄ by←1 ⋄ →⎕LC")
        self.expect(self.session, "heardzxy")

    def test_each_click_that_waits_is_a_whole_one(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("'f'⎕WC'Form' 'Clicks'('Coord' 'Pixel')('Size' 150 300) ⋄ told←{⎕←'told',⍕¨f.(c d).State}",
                 "'f.c' 'f.d'⎕WC¨('Button' 'One'(60 20)('Style' 'Check'))('Button' 'Two'(60 100)('Style' 'Check'))",
                 "slow←{⎕←'busy' ⋄ 1⊣⎕DL 1} ⋄ 'f.a'⎕WC'Edit'('Posn' 20 20)('Size' 30 200)('Event' 'KeyPress' 'slow')",
                 "'f.t'⎕WC'Button' 'Tell'(100 20)('Event' 'Select' 'told')")
        form = self.served_form("Clicks", "⎕DQ'f'")
        self.desktop.click(form, 100, 35)
        self.desktop.type("ab")
        self.expect(self.session, "busy")
        for x in 30, 110, 50, 30, 110, 30:  # never twice at one place
            self.desktop.click(form, x, 70)
        self.desktop.click(form, 40, 110)
        self.assertEqual(self.expect(self.session, "told").split(), ["told", "0", "0"])

    def test_who_goes_to_another_form_and_back_types_into_both(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("'f'⎕WC'Form' 'Here'('Coord' 'Pixel')('Posn' 50 100)('Size' 150 300) ⋄ 'g'⎕WC'Form' 'There'('Coord' 'Pixel')('Posn' 50 600)('Size' 90 300)",
                 "'f.a' 'g.a'⎕WC¨⊂'Edit'('Posn' 20 20)('Size' 30 200)",
                 "compute←{⎕←'computes' ⋄ +/⍋?1E7⍴0} ⋄ 'f.c'⎕WC'Button' 'Compute'('Posn' 110 20)('Event' 'Select' 'compute')",
                 "tell←{⎕←'told ',f.a.Text,' ',g.a.Text} ⋄ 'f.t'⎕WC'Button' 'Tell'('Posn' 110 150)('Event' 'Select' 'tell')")
        here = self.served_form("Here", "⎕DQ'.'")
        there = self.desktop.do("search", "--name", "^There$").split()[0]
        self.desktop.click(here, 40, 120)
        self.expect(self.session, "computes")
        self.desktop.click(here, 100, 35)
        self.desktop.type("ab")
        self.desktop.click(there, 100, 35)
        self.desktop.window("There")
        self.desktop.type("cd")
        self.desktop.do("windowactivate", here)
        self.desktop.window("Here")
        self.desktop.type("ef")
        self.desktop.click(here, 170, 120)
        self.assertEqual(self.expect(self.session, "told"), "told abef cd")
