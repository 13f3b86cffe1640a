"""Auxiliary processors, with sample_processor.py at the other end."""
import os
import pathlib
import time

from talking import TalkingTest

HERE = pathlib.Path(__file__).resolve().parent
START = "'sample_processor.py'⎕SH "


class Processors(TalkingTest):
    def setUp(self):
        super().setUp()
        self.apl = self.talk(env={"PATH": f"{HERE}:{os.environ['PATH']}"})

    def await_end(self, process):
        while os.path.exists(f"/proc/{process}"):  # a zombie would stay
            time.sleep(0.01)

    def test_functions_are_served(self):
        self.expect(
            self.apl, (f"{START}'wide' 'a b;$x' ''", ""), ("2 add 3.5 4", "9.5"), ("add 7", "7"), ("∊10 add¨2 3", "12 13"),
            ("arguments", "wide|a b;$x|"), ("quiet 5", ""), ("⊢quiet 5", "5"), ("⎕NC'∆echo'", "3"),
            ("{⍵≡∆echo ⍵}¨(2 3⍴'a⍳')⍬(?3E5⍴0)", "1 1 1"))

    def test_an_error_of_the_processor_leaves_it_ready(self):
        self.apl(f"{START}''")
        self.expect_error(self.apl("fail 5"), "LENGTH ERROR")
        self.expect_error(self.apl("echo ⎕NS''"), "DOMAIN ERROR")
        self.expect(self.apl, ("echo 3", "3"))

    def test_a_broken_call_ends_the_link(self):
        for line, error in [("babble 3", "DOMAIN ERROR"), ("die 3", "Communication with AP lost\nDOMAIN ERROR"),
                            ("fail 32769", "DOMAIN ERROR"), ("hang 3", "INTERRUPT")]:
            process = self.apl(f"⊢{START}''")
            self.apl.type(line)
            self.expect_error(self.apl.line() and self.apl.interrupt() if "hang" in line else self.apl.answer(), error)
            self.expect_error(self.apl("echo 3"), "VALUE ERROR: External function no longer exists")
            self.await_end(process)

    def test_what_cannot_be_started_defines_nothing(self):
        for line, error in [("'no such thing'⎕SH''", "FILE ERROR 2"), ("'true'⎕SH''", "DOMAIN ERROR"),
                            (f"{START}'name'", "DOMAIN ERROR"), (f"{START}'flags'", "DOMAIN ERROR"),
                            (f"{START}2 1⍴⊂'a'", "RANK ERROR"), (f"{START}1 2", "DOMAIN ERROR")]:
            self.expect_error(self.apl(line), error)
        self.apl.type(f"{START}'silent'")
        self.apl.line()
        self.expect_error(self.apl.interrupt(), "INTERRUPT")
        self.expect(self.apl, ("≢⎕NL 3", "0"))

    def test_a_processor_lives_as_long_as_its_functions(self):
        process = self.apl(f"⊢{START}''")
        self.apl("kept←echo ⋄ ⎕EX(⎕NL ¯3)~⊂'kept'")
        self.apl(")SAVE with")
        self.apl(")COPY with")
        self.expect(self.apl, ("kept 2", "2"))
        self.apl("⎕EX'kept'")
        self.await_end(process)
        process = self.apl(f"⊢{START}''")
        self.apl(")CLEAR")
        self.await_end(process)
        self.apl(")LOAD with")
        self.expect_error(self.apl("kept 2"), "VALUE ERROR: External function no longer exists")

    def test_withdrawal_erases_hidden_names_too(self):
        self.expect(self.apl, (f"{START}'' ⋄ other←echo", ""), ("_←⎕FX'f;add' 'withdraw'", ""), ("f", ""), ("⎕NL 3", "f"))
