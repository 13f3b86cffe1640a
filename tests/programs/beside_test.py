"""The editor goes on beside a running program: real keys, while a form waits, a line computes, or both in turn."""
import re
import time
import unittest

from desktop import TITLE, SessionDesktopTest, until
from harness import TOP

SAVE = "Zalvor Tembor-64 Overwrite file"  # the question what becomes of a text and its file
TELL = "Zalvor APL"


def tutorial(name):
    """The latest state of a file that the tutorial writes."""
    return re.findall(rf"```apl {name}\n(.*?)```", (TOP / "docs/reference/tutorial.md").read_text(), re.S)[-1]


class BesideTest(SessionDesktopTest):
    def edit(self, name, *lines):
        """Opens it beside the log, where the keyboard stays, and types these lines over its text."""
        self.enter(f")ed {name}")
        until(lambda: ")ed" not in self.text(), "the editor")
        if lines:
            self.desktop.keys("ctrl+a")
            self.type_lines(*lines)
        self.to_log()

    def type_lines(self, *lines):
        for number, line in enumerate(lines):
            if number:
                self.desktop.keys("Return", "Home")
            self.desktop.do("type", "--delay", 12, line)

    def to_log(self):
        self.desktop.click(self.window, 100, 450)
        self.desktop.keys("ctrl+End")

    def to_editor(self):
        width, _ = self.desktop.size(self.window)
        self.desktop.click(self.window, width - 100, 300)


class WhileAFormWaits(BesideTest):
    def test_the_tutorials_chart_gets_new_bars_without_closing(self):
        for name in "rain.csv", "rain.apln":
            (self.folder / name).write_text(tutorial(name))
        self.window = self.open()
        self.enter("⎕FIX'file://rain.apln'")
        self.edit("Rain")
        self.enter("Rain.Run'rain.csv'")
        form = self.desktop.window("Rain")
        bar = 150, 170, form  # in the first one, below its top
        until(lambda: self.desktop.pixel(*bar) == "5082D2", "the bars")
        self.to_editor()
        before = tutorial("rain.apln").splitlines()
        line = next(number for number, text in enumerate(before) if "(month mm)" in text)
        self.desktop.keys("ctrl+Home", *["Down"] * line, "End", "Return")
        self.type_lines("mm←5+0×mm")
        self.desktop.keys("ctrl+s")
        self.desktop.window(SAVE)
        self.desktop.keys("Return")
        until(lambda: "mm←5+0×mm" in (self.folder / "rain.apln").read_text(), "the file")
        self.desktop.do("windowactivate", form)
        self.desktop.window("Rain")
        self.desktop.click(form, 40, 32)  # the other town
        until(lambda: self.desktop.pixel(*bar) == "FFFFFF", "the new bars")
        self.assertEqual(self.desktop.window("Rain"), form)

    def test_what_was_typed_into_a_form_stays_when_its_script_is_saved(self):
        (self.folder / "money.apln").write_text(tutorial("money.apln"))
        self.window = self.open()
        self.enter("⎕FIX'file://money.apln'")
        self.edit("Money")
        self.enter("Money.Open'money.csv' ⋄ ⎕NQ Money.f.what'GotFocus' ⋄ ⎕DQ'Money.f'")
        form = self.desktop.window("Money")
        self.desktop.type("tea")
        self.to_editor()
        line = next(number for number, text in enumerate(tutorial("money.apln").splitlines()) if "'Total: '" in text)
        self.desktop.keys("ctrl+Home", *["Down"] * line, "End", "Return")
        self.type_lines("f.total.Caption ⎕NPUT'total'")
        self.desktop.keys("ctrl+s")
        self.desktop.window(SAVE)
        self.desktop.keys("Return")
        until(lambda: "⎕NPUT" in (self.folder / "money.apln").read_text(), "the file")
        self.desktop.do("windowactivate", form)
        self.desktop.window("Money")
        self.desktop.keys("Tab")
        self.desktop.type("3.5")
        self.desktop.keys("Return")
        self.assertEqual(self.written("total"), "Total: 3.5\n")

    def test_a_wait_ends_when_it_should_whatever_is_saved_meanwhile(self):
        self.window = self.open()
        self.edit("f", "f←1")
        self.enter("start←⎕AI[3] ⋄ stop←0 ⋄ {}{stop:⍬ ⋄ ∇ ⍵}&0")  # a thread that computes
        for number, wait in enumerate(("⎕DL 5", "5 ⎕TGET 7", "⎕TSYNC{⎕DL 5}&0", "⎕SH'sleep 5'"), 2):
            with self.subTest(wait):
                self.enter(f"start←⎕AI[3] ⋄ _←{wait} ⋄ 'waited',⌊0.5+1E¯3×⎕AI[3]-start")
                self.to_editor()
                self.desktop.keys("End", "BackSpace")
                self.desktop.type(str(number))
                self.desktop.keys("ctrl+s")
                self.to_log()
                self.sees("\nwaited 5\n")


class WhileALineComputes(BesideTest):
    def setUp(self):
        super().setUp()
        self.window = self.open()

    def begin(self):
        self.enter("⎕←'runs' ⋄ {⎕NEXISTS ⍵:⍬ ⋄ ∇ ⍵}'go'")
        self.sees("\nruns\n")

    def end(self):
        (self.folder / "go").touch()

    def test_what_is_saved_is_the_text_as_it_stood(self):
        self.edit("f", "f←{⍵+1}")
        self.begin()
        self.to_editor()
        self.desktop.keys("End", "ctrl+s")
        self.desktop.do("type", "--delay", 12, " ⋄ (half")
        self.sees("\nf←{⍵+1} ⋄ (half\n")  # at once
        self.to_log()
        self.enter("f 41")
        self.end()
        self.sees("\n42\n")
        self.to_editor()
        self.sees("\nf←{⍵+1} ⋄ (half\n")
        self.desktop.keys("ctrl+z", "Escape")
        self.enter("f 42")
        self.sees("\n43\n")

    def test_lines_behind_an_escape_stand_in_the_log_and_come_after_it(self):
        self.edit("g", "g←{⍵}")
        self.edit("f", "f←{⍵+1}")
        self.begin()
        self.to_editor()
        self.desktop.keys("Escape")
        self.enter("f 41")
        self.enter("⎕NC'g'")
        self.end()
        self.sees("\n42\n")
        self.sees("\n0\n")  # g is still being written

    def test_who_types_into_a_text_again_takes_its_closing_back(self):
        self.edit("f", "f←{⍵+1}")
        self.begin()
        self.to_editor()
        self.desktop.keys("Escape")
        self.to_editor()
        self.desktop.keys("End")
        self.desktop.do("type", "--delay", 12, " ⍝ more")
        self.end()
        self.to_log()
        self.enter("f 41")
        self.sees("\n42\n")
        self.to_editor()
        self.sees("f←{⍵+1} ⍝ more")

    def test_a_question_comes_when_nobody_types_and_takes_no_letter(self):
        self.edit("f", "f←{⍵+1")
        self.begin()
        self.to_editor()
        self.desktop.keys("Escape")
        self.desktop.do("type", "--delay", 50, "⌽'a few words; ")
        self.end()
        self.desktop.do("type", "--delay", 150, "they are done'")
        self.desktop.window(TELL)
        self.desktop.keys("Return")
        self.desktop.window(TITLE)
        self.desktop.keys("End")
        self.desktop.do("type", "--delay", 12, "}")  # the keyboard is where the fault is
        self.desktop.keys("Escape", "Return")
        self.sees("\nenod era yeht ;sdrow wef a\n")
        self.enter("f 41")
        self.sees("\n42\n")

    def test_what_is_typed_for_the_prompt_goes_there_whatever_is_clicked(self):
        self.enter("⌽'first'")
        self.sees("\ntsrif\n")
        self.begin()
        self.enter("2+2")
        self.desktop.click(self.window, 120, 110)  # an old line
        self.end()
        self.sees("\n      2+2\n4\n")

    def test_who_leaves_keeps_what_was_typed_behind_a_save(self):
        (self.folder / "n.apln").write_text(":Namespace n\n:EndNamespace\n")
        self.enter("⎕FIX'file://n.apln'")
        self.edit("n")
        self.begin()
        self.to_editor()
        self.desktop.keys("ctrl+Home", "End", "Return")
        self.type_lines("one←1")
        self.desktop.keys("ctrl+s", "Return")
        self.type_lines("two←2")
        self.desktop.keys("alt+F4")
        self.desktop.window("Zalvor Tembor-64")
        self.desktop.keys("alt+y")
        until(lambda: self.desktop.do("getactivewindow", "getwindowname") == "Zalvor Tembor-64", "the next question")
        self.desktop.keys("alt+y")
        self.desktop.window(SAVE)
        self.desktop.keys("Return")
        until(lambda: self.session.poll() is not None, "the end of the session")
        self.assertIn("one←1\ntwo←2\n", re.sub(" ", "", (self.folder / "n.apln").read_text()))


if __name__ == "__main__":
    unittest.main()
