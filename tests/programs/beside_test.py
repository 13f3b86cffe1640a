"""The editor goes on beside a running program: real keys, while a form waits, a line computes, or both in turn."""
import itertools
import os
import re
import subprocess
import time
import unittest

from desktop import TITLE, SessionDesktopTest, until
from harness import TOP
from random_lives import lives

SAVE = "Zalvor Tembor-64 Overwrite file"  # the question what becomes of a text and its file
TELL = "Zalvor APL"


def tutorial(name):
    """The latest state of a file that the tutorial writes."""
    return re.findall(rf"```apl {name}\n(.*?)```", (TOP / "docs/reference/tutorial.md").read_text(), re.S)[-1]


class BesideTest(SessionDesktopTest):
    def edit(self, name, *lines):
        """Opens it beside the log, where the keyboard stays, and types these lines over its text."""
        self.enter(f")ed {name}")
        until(lambda: name in (text := self.text()) and ")ed" not in text, "the editor")  # not a copy of an earlier one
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

    def test_a_wait_ends_when_it_should_and_the_line_goes_on_with_what_was_saved(self):
        self.window = self.open()
        self.edit("f", "f←{1}")
        self.desktop.keys("ctrl+End")
        self.enter("stop←0 ⋄ {}{stop:⍬ ⋄ ∇ ⍵}&0")  # a thread that computes
        for number, wait in enumerate(("⎕DL 6", "6 ⎕TGET 7", "⎕TSYNC{⎕DL 6}&0", "⎕SH'sleep 6'"), 2):
            with self.subTest(wait):
                self.enter(f"start←⎕AI[3] ⋄ _←{wait} ⋄ 'f gives',(f 0),'after',⌊0.2+1E¯3×⎕AI[3]-start")
                self.to_editor()
                self.desktop.keys("End", "BackSpace", "BackSpace")
                self.desktop.type(f"{number}}}")
                self.desktop.keys("ctrl+s")
                self.to_log()
                self.sees(f"\nf gives {number} after 6\n")

    def test_who_leaves_straight_behind_a_save_has_it_done_and_is_asked_about_the_rest(self):
        script = self.folder / "n.apln"
        for line in "", "⎕DL 600", "{}{∇⍵}&0 ⋄ ⎕DL 600":
            with self.subTest(line):
                script.write_text(":Namespace n\nx←+/{⍵}¨⍳100000\n:EndNamespace\n")  # a fix runs code
                self.window = self.open()
                self.enter("⎕FIX'file://n.apln'")
                self.edit("n")
                self.enter(line)
                self.to_editor()
                self.desktop.keys("ctrl+Home", "End")
                for words in " ⍝ one", " two":
                    self.desktop.do("type", "--delay", 12, words)
                    self.desktop.keys("ctrl+s" if words == " ⍝ one" else "alt+F4")
                for text in ":Namespace n ⍝ one\n", ":Namespace n ⍝ one two\n":
                    self.desktop.window("Zalvor Tembor-64")
                    self.desktop.keys("alt+y")
                    self.desktop.window(SAVE)
                    self.desktop.keys("Return")
                    until(lambda: text in script.read_text(), text)
                until(lambda: self.session.poll() is not None, "the end of the session")

    def test_a_text_that_a_dialog_opens_has_the_keys_of_who_has_clicked_behind_that(self):
        self.window = self.open()
        for line in ("'f'⎕WC'Form' 'Mine'('Coord' 'Pixel')('Posn' 50 50)('Size' 100 300)('Event' 'KeyPress' 'ask')",
                     "ask←{_←'g'⎕WC'Form' 'Asks'('Coord' 'Pixel')('Posn' 50 600)('Event' 'KeyPress' 'write') ⋄ ⎕DQ'g'}",
                     "write←{_←'1'⎕NPUT'begun' ⋄ _←⎕DL 0.5 ⋄ 0⊣⎕ED'zz'}", "⎕DQ'f'"):
            self.enter(line)
        form = self.desktop.window("Mine")
        self.desktop.keys("a")
        self.desktop.window("Asks")
        self.desktop.keys("a")
        self.written("begun")
        self.desktop.click(form, 100, 50)
        self.desktop.window(TITLE)
        self.desktop.wait_for(self.session)
        self.desktop.type("top")
        self.sees("\nzztop\n")

    def test_a_script_that_was_saved_while_it_waited_is_mended_where_it_stops(self):
        script = self.folder / "n.apln"
        script.write_text(":Namespace n\n∇ Run\n'f'⎕WC'Form' 'Mine' ⋄ ⎕DQ'f'\n⎕←⌽liart\n∇\n:EndNamespace\n")
        self.window = self.open()
        self.enter("⎕FIX'file://n.apln'")
        self.edit("n")
        self.enter("n.Run")
        form = self.desktop.window("Mine")
        for line, more in (0, " ⍝ now"), (3, "←'liart'"):
            self.to_editor()
            self.desktop.keys("ctrl+Home", *["Down"] * line, "End")
            self.desktop.type(more)
            self.desktop.keys("ctrl+s")
            self.desktop.window(SAVE)
            self.desktop.keys("Return")
            until(lambda: more in script.read_text(), "the file")
            if line == 0:
                self.desktop.do("windowactivate", form)
                self.desktop.window("Mine")
                self.desktop.keys("alt+F4")
                self.desktop.window("CLEAR WS (n)- Zalvor Tembor-64")
                self.to_log()
                self.sees("VALUE ERROR")
        self.to_log()
        self.enter("→⎕LC")
        self.sees("\ntrail\n")


class AtThePrompt(BesideTest):
    def test_a_text_is_saved_while_a_program_asks_for_a_line(self):
        (self.folder / "n.apln").write_text(":Namespace n\n⎕←'fixed'\n:EndNamespace\n")
        self.window = self.open()
        self.enter("⎕FIX'file://n.apln'")
        self.edit("n")
        self.enter("⍞←'Name: ' ⋄ answer←⍞ ⋄ '<',answer,'>'")
        self.desktop.type("Mil")
        self.to_editor()
        self.desktop.keys("ctrl+Home", "End", "space", "ctrl+s")
        self.desktop.window(SAVE)
        self.desktop.keys("Return")
        self.desktop.window(TITLE)
        self.to_log()
        self.desktop.type("ler")
        self.desktop.keys("Return")
        self.sees("'>'\nfixed\nName: Miller\n<Name: Miller>\n")

    def test_who_types_straight_on_behind_a_save_answers_no_question(self):
        (self.folder / "n.apln").write_text(":Namespace n\n:EndNamespace\n")
        self.window = self.open()
        self.enter("⎕FIX'file://n.apln'")
        self.edit("n")
        self.to_editor()
        self.desktop.keys("ctrl+Home", "End")
        typed = " ⍝ changed"
        self.desktop.type(typed)
        for delay in 5, 30, 120:
            with self.subTest(delay=delay):
                self.desktop.do("key", "ctrl+s", "sleep", delay / 1000, "type", "--delay", delay, f" and added {delay}")
                self.desktop.window(SAVE)
                self.desktop.keys("Return")
                self.desktop.window(TITLE)
                until(lambda: f"n{typed}\n" in (self.folder / "n.apln").read_text(), "the text as it stood")
                typed += f" and added {delay}"
                self.sees(f"n{typed}\n")
                self.desktop.keys("ctrl+Home", "End")

    def test_who_types_on_as_a_question_comes_does_not_answer_it(self):
        self.open()
        self.enter("'q'⎕WC'MsgBox' 'Sure' ''('Btns' 'Yes' 'No')('Event'(61 62)1)")
        self.enter("z←⎕DL 0.5 ⋄ 'button',2⊃⎕DQ'q'")
        self.desktop.do("type", "--args", 1, "--delay", 60, 12 * "no ", "key", "Down", "Return")
        time.sleep(0.6)
        self.desktop.window("Sure")
        self.desktop.keys("y")
        self.sees("\nbutton 61\n")

    def test_enter_straight_behind_the_command_answers_the_question_and_a_letter_alone_never_does(self):
        script = self.folder / "n.apln"
        script.write_text(":Namespace n\n:EndNamespace\n")
        self.window = self.open()
        self.enter("⎕FIX'file://n.apln'")
        for number, (command, delay) in enumerate((("ctrl+s", 30), ("Escape", 30), ("Escape", 200), ("Escape", None)), 1):
            with self.subTest(command, delay=delay):
                self.to_log()
                self.edit("n")
                self.to_editor()
                self.desktop.keys("ctrl+Home", "End")
                self.desktop.type("⍝")
                if delay:
                    self.desktop.do("key", command, "sleep", delay / 1000, "key", "Return")
                else:
                    self.desktop.keys(command)
                    self.desktop.window(SAVE)
                    time.sleep(0.5)  # until letters count
                    self.desktop.type("d")  # as in Discard
                    self.desktop.wait_for(self.session)
                    self.desktop.window(SAVE)
                    self.desktop.keys("alt+o")  # Only save
                self.desktop.window(TITLE)
                until(lambda: script.read_text() == f":Namespace n{'⍝' * number}\n:EndNamespace\n", "the file")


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
        self.enter(")save w")
        self.end()
        self.sees("\n42\n")
        self.enter("'v'⎕NS⍬ ⋄ 'f'v.⎕CY'w' ⋄ v.f 49")
        self.sees("\n50\n")
        self.to_editor()
        self.sees("\nf←{⍵+1} ⋄ (half\n")
        self.desktop.keys("ctrl+z", "Escape")
        self.enter("f 42")
        self.sees("\n43\n")

    def test_what_waits_to_be_saved_outlives_a_kill(self):
        self.edit("f", "f←{⍵+1}")
        self.begin()
        self.to_editor()
        self.desktop.keys("End")
        self.desktop.do("type", "--delay", 12, " ⍝ saved")
        self.desktop.keys("ctrl+s")
        self.sees("⍝ saved\n")
        self.session.kill()
        self.assertIn("⍝ saved\n", "".join(file.read_text() for file in self.folder.rglob("*.texts")))

    def test_nothing_is_lost_that_is_typed_while_a_callback_looks_at_the_text(self):
        self.enter("'⎕SE.editor'⎕WC'SessionEditor'('Event' 'Fix' 'check') ⋄ ⎕FX'r←check m' '⎕DL 2 ⋄ r←1'")
        self.edit("f", "f←{⍵+1}")
        self.to_editor()
        selection = "xclip", "-selection", "primary"
        subprocess.run(selection, env={**os.environ, **self.desktop.env}, input=" ⍝ pasted", text=True, check=True)
        self.desktop.keys("End", "ctrl+s")
        self.desktop.do("click", 2)
        self.desktop.do("type", "--delay", 30, ", ac")
        self.desktop.keys("Left")
        self.desktop.do("type", "--delay", 30, "b")
        self.sees(" ⍝ pasted, abc\n")
        self.to_log()
        self.enter("'length',≢⊃⎕NR'f'")  # as it was saved
        self.sees("\nlength 7\n")

    def test_a_click_comes_behind_the_letters_that_wait_for_a_callback(self):
        self.enter("'⎕SE.editor'⎕WC'SessionEditor'('Event' 'Fix' 'check') ⋄ ⎕FX'r←check m' '⎕DL 2 ⋄ r←1'")
        self.edit("f", "∇f", "⍝", "∇")
        self.to_editor()
        self.desktop.keys("ctrl+Home", "End", "ctrl+s", "Return")
        self.desktop.do("type", "--delay", 12, "⍝ab")
        self.desktop.click(self.window, self.desktop.size(self.window)[0] - 100, 197)  # on what is still the second line
        self.desktop.keys("End")
        self.desktop.do("type", "--delay", 12, "cd")
        self.sees("f\n⍝ab\n⍝cd")

    def test_an_interrupt_of_a_callback_takes_no_line_that_is_typed_later(self):
        self.enter("'⎕SE.editor'⎕WC'SessionEditor'('Event' 'Fix' 'check') ⋄ ⎕FX'r←check m' '⎕←''looks'' ⋄ ⎕DL 600'")
        self.edit("f", "f←{⍵+1}")
        self.enter("⎕DL 0.1 ⋄ {⎕NEXISTS ⍵:⍬ ⋄ ∇ ⍵⊣⎕DL 0.1}'go'")
        self.to_editor()
        self.desktop.keys("ctrl+s")
        self.to_log()
        self.sees("\nlooks\n")
        self.desktop.keys("ctrl+c")
        self.sees("\nINTERRUPT\n")
        self.enter("⌽'retal'")
        self.end()
        self.sees("\nlater\n")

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

    def test_a_line_that_was_typed_before_a_save_runs_though_that_fails(self):
        self.edit("f", "f←{⍵+1")
        self.enter("{⎕NEXISTS ⍵:⍬ ⋄ ∇ ⍵⊣⎕DL 0.1}'go'")
        self.enter("⌽'txen'")
        self.to_editor()
        self.desktop.keys("ctrl+s")
        self.desktop.window(TELL)
        self.desktop.keys("Return")
        self.desktop.window(TITLE)
        self.end()
        self.to_log()
        self.sees("\nnext\n")

    def test_what_is_typed_for_the_prompt_goes_there_whatever_is_clicked(self):
        self.enter("⌽'first'")
        self.sees("\ntsrif\n")
        self.begin()
        self.enter("{⎕NEXISTS ⍵:⍬ ⋄ ∇ ⍵}'gone' ⋄ ⎕←'second'")
        self.enter("2+2")
        for busy in "go", "gone":
            self.desktop.click(self.window, 120, 110)  # an old line
            (self.folder / busy).touch()
            time.sleep(0.5)
        self.sees("\nsecond\n      2+2\n4\n")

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


class RandomUsers(BesideTest):
    """The same keys once slowly and once without a pause, while lines and callbacks compute."""
    functions = (
        "look←{t←∊⎕NR⍵,run ⋄ =/+/'xy'∘.=t}",  # is it defined by whole words?
        "busy←{end←⎕AI[3]+⍵×haste ⋄ {end≤⎕AI[3]:⍬ ⋄ ∇ ⍵}⍬}",
        "go←{_←busy 100×⌊⍵÷10 ⋄ ⎕←⍵,look'ab'[1+2|⍵]}",
        "tick←{busy 200}",
    )

    def begin(self, number, haste):
        self.run = str(number)
        self.enter(f"run←'{number}' ⋄ haste←{haste}")
        for name in "ab":
            self.edit(f"{name}{number}", f"{name}{number}", " ⍝")
            self.to_editor()
            self.desktop.keys("ctrl+s")
            self.to_log()
        self.enter(f"⍝ begins {number}")
        self.sees(f"⍝ begins {number}\n")

    def log(self):
        """Of this run only: earlier ones have said the same."""
        return self.text().partition(f"⍝ begins {self.run}\n")[2]

    def steps(self, chance):
        """What a user does, and the words for xdotool."""
        width, _ = self.desktop.size(self.window)
        click = lambda x, y: ["mousemove", "--window", self.window, x, y, "click", 1, "key", "ctrl+End"]
        typed = lambda text: ["type", "--args", 1, "--delay", 5, text]
        steps, place, texts = [], "log", 2
        at_last = ["runs", "goes back", "types", "saves", "types"]
        for number in range(100, 116):
            what = chance.choice(["runs", "runs", "goes back"] if place == "log" else
                                 ["types"] * 4 + ["saves"] * 3 + ["runs"] * 2 + ["closes"] * (texts > 1))
            if number >= 116 - len(at_last):
                what = at_last[number - 116]
            aside = 20 + number % 5 * 20  # two clicks at one place would be a double one, also with that of to_log
            if what == "runs":
                words = [*click(100 + aside, 450), *typed(f"go {chance.randint(1, 4)}{chance.randint(0, 1)}"), "key", "Return"]
            elif what == "goes back":
                words = click(width - 100 - aside, 300)
            else:
                words = typed(f" x{number}y") if what == "types" else ["key", "ctrl+s" if what == "saves" else "Escape"]
            texts -= what == "closes"
            place = "log" if what in ("runs", "closes") else "editor"
            steps.append((what, [str(word) for word in words]))
        return steps

    def left(self, steps, number, slowly):
        """What they leave: the log, and the functions before and after the open text is saved once more."""
        self.begin(number, haste=0 if slowly else 1)
        if slowly:
            for _, words in steps:
                self.desktop.do(*words)
                time.sleep(0.15)
        else:
            self.desktop.do(*(word for _, words in steps for word in words))
        self.to_log()
        for shown in "once", "twice":  # before anything is saved again, which would come before a line that waits
            self.enter(f"⎕←⎕NR¨'ab',¨⊂run ⋄ ⎕←'{shown}'")
            until(lambda: f"\n{shown}\n" in self.log(), shown)
            self.to_editor()
            self.desktop.keys("ctrl+s")
            self.to_log()
        self.enter("haste←0 ⋄ ⎕←'ends'")
        until(lambda: "\nends\n" in self.log(), "the end")
        log = self.log()
        for _ in "ab":
            self.to_editor()
            self.desktop.keys("Escape")
        self.to_log()
        return re.sub(rf"\b([ab]){number}\b", r"\1", log)

    def test_their_keys_do_the_same_however_fast_they_come(self):
        self.window = self.open()
        for line in self.functions:
            self.enter(line)
        self.enter("'t'⎕WC'Timer' 700('Event' 'Timer' 'tick')")
        numbers = itertools.count(1000)  # all are as long, so the log folds their lines alike
        for number, chance in lives():
            steps = self.steps(chance)
            slow, fast = (self.left(steps, next(numbers), slowly) for slowly in (True, False))
            self.assertEqual(slow, fast, f"life {number}: {[what for what, _ in steps]}\n{slow}\n----{fast}")


if __name__ == "__main__":
    unittest.main()
