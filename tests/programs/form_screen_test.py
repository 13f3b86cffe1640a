"""Forms of characters, filled in by somebody at a terminal."""
import os
import signal
import subprocess
import time
import unittest

from desktop import DesktopTest
from harness import PATIENCE, PROGRAM, ProgramTest

FORM = """
 person←{x←'Name:' 2 2 0 0 1 0(10⍴' ')2 10 0 0 1 0 'Weight:' 4 2 0 0 1 0 0 4 10 1 9 62 ⍵ ⋄ 5 7⍴x,'Born:' 6 2 0 0 1 0}
""".strip()

# Says "reads" when the ⎕SR behind it waits for keys: those typed earlier into a window are for the next prompt.
TELL = "_←{⎕←'re','ads'⊣⎕DL 1}&0 ⋄ "


class Terminal:
    """tmux is the terminal: it has a screen to look at."""

    def __init__(self, test):
        self.test = test
        self.socket = str(test.folder / "tmux")
        environment = {**os.environ, "HOME": str(test.folder), "LANG": "C.UTF-8", "TERM": "xterm-256color"}
        subprocess.run(["tmux", "-f", "/dev/null", "-S", self.socket, "new-session", "-d", "-x", "90", "-y", "30",
                        "exec bash --norc --noprofile"], env=environment, check=True)
        test.addCleanup(self.tmux, "kill-server")
        self.line(f"{PROGRAM} -q")

    def tmux(self, *command):
        return subprocess.run(["tmux", "-S", self.socket, *command], capture_output=True, encoding="utf-8").stdout

    def keys(self, *names):
        self.tmux("send-keys", *names)

    def type(self, text):
        self.tmux("send-keys", "-l", "--", text)

    def line(self, text):
        self.type(text)
        self.keys("Enter")

    def screen(self):
        return self.tmux("capture-pane", "-p")

    def cursor(self):
        return tuple(map(int, self.tmux("display", "-p", "#{cursor_y} #{cursor_x}").split()))

    def resize(self, columns, rows):
        """tmux tells the session's terminal a little later."""
        self.tmux("resize-window", "-x", str(columns), "-y", str(rows))
        with open(self.tmux("display", "-p", "#{pane_tty}").strip(), "rb") as terminal:
            self.wait(lambda: os.get_terminal_size(terminal.fileno()) == (columns, rows), "the size")

    def form_shows(self):
        return self.tmux("display", "-p", "#{alternate_on}").strip() == "1"

    def wait(self, done, what=""):
        end = time.monotonic() + PATIENCE
        while not done():
            self.test.assertLess(time.monotonic(), end, f"{what}\n{self.screen()}")
            time.sleep(.02)

    def wait_for(self, text):
        self.wait(lambda: text in self.screen(), text)


class FormScreens(ProgramTest):
    def begin(self, fields="2 4", behaviour=0):
        terminal = Terminal(self)
        terminal.line(FORM)
        terminal.line(f"⎕SM←person {behaviour}")
        terminal.line(f"r←⎕SR {fields}")
        terminal.wait(terminal.form_shows)
        terminal.wait_for("Weight:")
        return terminal

    def test_a_person_fills_in_a_form(self):
        terminal = self.begin()
        terminal.wait(lambda: terminal.cursor() == (1, 9))
        terminal.type("Annna")
        terminal.keys("BSpace", "BSpace")
        terminal.type("a")
        terminal.wait_for("Anna")
        terminal.keys("Tab", "End")
        terminal.wait(lambda: terminal.cursor() == (3, 17))
        terminal.keys("BTab", "Tab", "Home")
        terminal.type("1,234.5x")  # a letter is no part of a number
        terminal.wait_for("1,234.5")
        terminal.keys("Enter")
        terminal.wait(lambda: not terminal.form_shows())
        terminal.line("3↓r ⋄ ⎕SM[2 4;1]")
        terminal.wait_for(" ER  0  1 1")
        terminal.wait_for("Anna        1234.5")

    def test_what_is_typed_shows_in_its_field(self):
        terminal = Terminal(self)
        terminal.line("⎕SM←2 7⍴'first' 1 1 0 0 1 0 'second' 5 3 0 0 1 2048 ⋄ r←⎕SR 1 2")
        terminal.wait(terminal.form_shows)
        terminal.type("xy")
        terminal.wait_for("xyrst")
        terminal.keys("Tab")
        terminal.type("X")  # no cursor shows there
        terminal.wait_for("  Xecond")

    def test_nonsense_keeps_the_cursor(self):
        terminal = self.begin()
        terminal.keys("Tab", "Home")
        terminal.type("--")
        terminal.keys("Enter", "Up")
        terminal.wait(lambda: terminal.cursor() == (3, 11))
        terminal.keys("Home", "DC", "DC", "Enter")
        terminal.wait(lambda: not terminal.form_shows())

    def test_the_form_comes_back_when_a_thread_has_written(self):
        terminal = Terminal(self)
        terminal.line("⎕SM←2 3⍴'日本語   |' 2 2 'plain' 4 2")
        terminal.line(f"w←{{_←⎕DL .3 ⋄ ⎕←'from a thread' ⋄ 'x'⎕NPUT ⍵}} ⋄ _←w&'{self.folder}/written' ⋄ r←⎕SR 1")
        terminal.wait((self.folder / "written").exists)
        terminal.wait(terminal.form_shows)
        terminal.wait_for(" 日本語|")  # each character fills two columns
        terminal.keys("Enter")
        terminal.wait_for("from a thread")

    def test_dates_are_typed_with_or_without_their_marks(self):
        terminal = Terminal(self)
        terminal.line("⎕SM←2 6⍴45000 2 2 0 0 90 45000 4 2 0 0 90 ⋄ r←⎕SR 1 2")
        terminal.wait(terminal.form_shows)
        terminal.type("31/12/1999")
        terminal.keys("Tab")
        terminal.type("31121999")
        terminal.keys("Enter")
        terminal.wait(lambda: not terminal.form_shows())
        terminal.line("⎕SM[;1]")
        terminal.wait_for("36524 36524")

    def test_a_small_terminal_shows_what_fits(self):
        terminal = Terminal(self)
        terminal.resize(80, 24)
        terminal.line("⎕SM←2 3⍴'row 24' 24 2 'row 25' 25 2")
        terminal.wait_for("FIELD POSITION ERROR")
        terminal.resize(80, 25)
        terminal.line("⎕SM←2 3⍴'row 24' 24 2 'row 25' 25 2 ⋄ r←⎕SR 1")
        terminal.wait(terminal.form_shows)
        terminal.resize(80, 24)
        terminal.wait(lambda: terminal.screen().splitlines()[23:] == [" row 24"])
        terminal.resize(90, 30)
        terminal.wait_for("row 25")

    def test_the_hot_key_gives_the_screen_back_for_a_while(self):
        terminal = Terminal(self)
        terminal.line("⎕SM←1 7⍴(5⍴' ') 2 2 0 0 1 0 ⋄ " + TELL + "r←(,⊂'ER')(1 1 1 'HK')⎕SR 1")
        terminal.wait_for("reads")
        self.assertFalse(terminal.form_shows())
        terminal.type("a")
        terminal.wait(terminal.form_shows)
        terminal.keys("Enter")
        terminal.wait(lambda: not terminal.form_shows())
        terminal.line("'typed ',⊃⎕SM")
        terminal.wait_for("typed a")

    def test_whoever_reads_next_gets_what_comes_together(self):
        terminal = Terminal(self)
        terminal.line("⎕SM←1 7⍴(3⍴' ') 2 2 0 0 1 0 ⋄ ⍞←'Name: ' ⋄ ⍞ ⋄ r←⎕SR 1 ⋄ ⍞,⊃⎕SM")
        terminal.wait_for("Name: ")
        terminal.tmux("set-buffer", "Jo\nAnn\nBob\n")
        terminal.tmux("paste-buffer")
        terminal.wait_for("BobAnn")

    def test_the_terminal_is_as_it_was(self):
        terminal = self.begin()
        terminal.keys("C-z")  # the shell's turn
        terminal.wait(lambda: not terminal.form_shows())
        terminal.line("fg")
        terminal.wait(terminal.form_shows)
        terminal.keys("C-c")  # an interrupt
        terminal.wait(lambda: not terminal.form_shows())
        terminal.line("⎕SR 9")  # an error
        terminal.wait_for("INDEX ERROR")
        self.assertFalse(terminal.form_shows())
        terminal.line("⎕SR 2")
        terminal.wait(terminal.form_shows)
        subprocess.run(["pkill", "-TERM", "-P", terminal.tmux("display", "-p", "#{pane_pid}").strip()], check=True)
        terminal.wait(lambda: not terminal.form_shows())
        terminal.line("clear; stty -a")
        terminal.wait_for(" echo ")


class FormWindows(DesktopTest):
    def test_a_window_that_gets_another_size(self):
        """Whatever runs is told by an error, and a read by its end."""
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("⎕SM←1 3⍴'here' 1 1 ⋄ 'shown'")
        window = self.desktop.do("search", "--sync", "--name", "Zalvor QuadSM")
        self.desktop.do("windowsize", window, "800", "500")  # at the prompt
        self.expect(self.session, "RESIZE")
        self.say("{1007::'another size' ⋄ ⎕←'waits' ⋄ ⎕DL 60}0")
        self.expect(self.session, "waits")
        self.desktop.do("windowsize", window, "900", "600")
        self.expect(self.session, "another size")
        self.say("⎕SM←1 3⍴'there' 28 1 ⋄ 'begins' ⋄ r←⎕SR 1 ⋄ 'ended',r[4 5]")
        self.expect(self.session, "begins")
        self.desktop.do("windowsize", window, "700", "300")
        self.assertEqual(self.expect(self.session, "ended").split(), ["ended", "0"])
        self.say("{54::'no room' ⋄ ⎕SR 1}0")
        self.expect(self.session, "no room")

    def test_windows_are_filled_in_and_closed(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("⎕SM←2 7⍴'Name:' 2 2 0 0 1 0 (10⍴' ') 2 10 0 0 1 0 ⋄ " + TELL + "r←⎕SR 2")
        self.desktop.window("Zalvor QuadSM")
        self.expect(self.session, "reads")
        self.desktop.type("Anna")
        self.desktop.keys("ctrl+c")
        self.expect(self.session, "INTERRUPT")
        self.say(TELL + "r←⎕SR 2 ⋄ 'torn',r[4 5]")
        self.expect(self.session, "reads")
        self.desktop.do("windowclose", self.desktop.window("Zalvor QuadSM"))  # another program destroys it
        self.assertEqual(self.expect(self.session, "torn").split(), ["torn", "EP", "0"])
        self.say("'F'⎕WC'Form' 'Host' ⋄ 'F.S'⎕WC'SM'(0 0)(100 100)", "r←⎕SR 2 'F' ⋄ 'closed',⎕SM[2;1],r[5]")
        self.desktop.window("Host")  # the other one has gone
        self.desktop.keys("alt+F4")
        self.assertEqual(self.expect(self.session, "closed").split(), ["closed", "Anna", "0"])

    def test_what_is_typed_between_two_forms_is_for_the_next_one(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("⎕SM←1 7⍴(3⍴' ') 2 2 0 0 1 0 ⋄ 'typed',{_←⎕SR 1 ⋄ ⎕←'be','tween' ⋄ _←⎕DL 1 ⋄ ⊃⎕SM}¨1 2")
        self.desktop.window("Zalvor QuadSM")
        self.desktop.keys("a", "Return")
        self.expect(self.session, "between")
        self.desktop.keys("b", "Return")
        self.assertEqual(self.expect(self.session, "typed").split(), ["typed", "a", "b"])

    def test_what_an_interrupt_overtakes_is_for_the_next_form(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("⎕SM←1 7⍴(4⍴' ') 2 2 0 0 1 0 ⋄ " + TELL + "r←⎕SR 1")
        self.desktop.window("Zalvor QuadSM")
        self.expect(self.session, "reads")
        self.session.send_signal(signal.SIGSTOP)
        self.desktop.type("Anna")
        self.desktop.keys("ctrl+c")
        self.session.send_signal(signal.SIGCONT)
        self.expect(self.session, "INTERRUPT")
        self.say(TELL + "r←⎕SR 1 ⋄ 'typed',⊃⎕SM")
        self.expect(self.session, "reads")
        self.desktop.keys("Return")
        self.assertEqual(self.expect(self.session, "typed"), "typedAnna")

    def test_behind_a_callback_that_read_a_form_keys_are_for_the_dialog(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("_←⎕FX'Ask m' '_←⎕SR 1' ⋄ _←⎕FX'Hear m' '⎕←''heard'',3⊃m' ⋄ ⎕SM←1 7⍴(3⍴' ') 2 2 0 0 1 0",
                 "'F'⎕WC'Form' 'Host'('Event' 1001 'Ask') ⋄ 'F.E'⎕WC'Edit'('Event' 'KeyPress' 'Hear') ⋄ ⎕NQ'F' 1001 ⋄ ⎕DQ'F'")
        self.desktop.window("Zalvor QuadSM")
        self.desktop.keys("Return")
        self.desktop.window("Host")
        self.desktop.wait_for(self.session)
        self.desktop.keys("x")
        self.expect(self.session, "heardx")


if __name__ == "__main__":
    unittest.main()
