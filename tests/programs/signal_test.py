"""Ctrl+C ends whatever runs and leaves a working session; the system's request to end is obeyed in good order."""
import contextlib
import os
import queue
import re
import signal
import threading
import time

from harness import PATIENCE, ProgramTest, seconds_used, stutter

# Lines that would run for ever, or nearly. Add one for every new loop or wait.
ENDLESS = [
    "fib←{⍵<2:⍵ ⋄ (∇ ⍵-1)+∇ ⍵-2} ⋄ fib 60",
    "{∇ ⍵}0",
    "{1-⍵}⍣2000000000⊢0",
    "-⍣2000000000⊢1",
    "⊢⍣2000000000⊢1",
    "-⍣=1",
    "{0::0 ⋄ -⍣(2000000000×⍵>50)⊢⍵}¨⍳99",
    ":While 1 ⋄ :EndWhile",
    "⍎':Repeat ⋄ :Until 0'",
    "z←⎕FX 'f ' ':While 1 ⋄ :EndWhile' ⋄ f",
    "z←⎕FX 'f ' ':While 1' ':EndWhile' ⋄ f",
    "z←⎕FX 'f ' '→1' ⋄ f",
    "{11::∇ ⍵ ⋄ ÷⍵}0",
    "z←⎕FX 'f ' ':While 1' ':Trap 0' 'z←÷0' ':EndTrap' ':EndWhile' ⋄ f",
    "∊{⍵ ⍵}⍣60⊢1 2",
    "({⍵ ⍵}⍣60⊢1 2)≡{⍵ ⍵}⍣60⊢1 2",
    "⍋({⍵ ⍵}⍣60⊢1 2)({⍵ ⍵}⍣60⊢1 2)",
    "({⍵ ⍵}⍣60⊢1 2)⍳{⍵ ⍵}⍣60⊢1 2",
    "w←1001 1001⍴1 ⋄ {+/,w×⍵}⌺1001 1001⊢2000 2000⍴2",
    "-\\400000⍴0.1 0.3",
    "+/100000⍴⊂0.5+⍳1000000",
    "+/¨100000⍴⊂0.5+⍳1000000",
    "⍋100000⍴⊂1000000⍴'a'",
    "⎕DL 1000",
    "('a*[bc]' ⎕S 0)3000000⍴'a'",
    "('^(?:a(?=a*+$))*[xy]' ⎕S 0)3000000⍴'a'",
    "(3000000⍴'a')(4455⌶)'a*[bc]' 4",
    "⎕NGET '/dev/stdin'",
    "⎕TGET 1",
    "⎕TSYNC ⎕DL&1000",
    "⎕TSYNC {∇ ⍵}&0",
    "t←{_←2503⌶1 ⋄ ∇ ⍵}&0 ⋄ ⎕TGET 1",
    "z←⎕FX 'f x' ':Hold ''a''' '⎕TPUT 2' '⎕TGET 1' ':End' ⋄ f&0 ⋄ ⎕TGET 2 ⋄ :Hold 'a' ⋄ :End",
]

# Loops over data: an array, and what is done with it. Each takes a few tenths of a second or more.
LONG = [
    ("x←4E7⍴'1.5 '", "⎕VFI x"),
    ("x←1E8⍴'A'", "'UTF-16'⎕UCS x"),
    ("x←4E6⍴0.5 1.25", "10 3⍕x"),
    ("x←4E6⍴0.5 1.25", "'F10.3'⎕FMT x"),
    ("x←?1E7⍴0", "⍋x"),
    ("x←5E7⍴6", "?x"),
    ("n←2E7", "?⍨n"),
    ("x←⍕2E6⍴3 1 4", "⍎x"),
    ("x←5E7⍴'abcd'", "⎕FMT x"),
    ("x←5E7⍴'abcd' ⋄ y←?3E7⍴5E7", "x[y]"),
    ("⎕FR←1287 ⋄ x←1E7⍴0.1", "+/x"),
    ("⎕FR←1287 ⋄ x←2E7⍴÷3 ⋄ ⎕FR←645", "+/x"),
]


class Session:
    """Types lines, and reads the answers as they come."""

    def __init__(self, test, *arguments):
        self.process = test.start("MAXWS=1G", *arguments)
        self.lines = queue.Queue()
        threading.Thread(target=self.listen, daemon=True).start()

    def listen(self):
        with contextlib.suppress(ValueError):  # the test is over, and has closed the pipe
            for line in self.process.stdout:
                self.lines.put(line)

    def type(self, line):
        self.process.stdin.write(line + "\n")
        self.process.stdin.flush()

    def wait_for(self, pattern, patience=PATIENCE):
        end = time.monotonic() + patience  # other lines may come for ever
        while not re.search(pattern, self.lines.get(timeout=max(end - time.monotonic(), 0))):
            pass

    def begin(self, line):
        """The delay makes the word come out; the signal may still come before the line's long part."""
        self.type("'be','gun' ⋄ z←⎕DL 0.001 ⋄ " + line)
        self.wait_for("begun")
        threading.Event().wait(0.1)


class Signals(ProgramTest):
    def test_interrupt_of_a_write_that_nobody_reads(self):
        os.mkfifo(self.folder / "pipe")
        self.addCleanup(os.close, os.open(self.folder / "pipe", os.O_RDONLY | os.O_NONBLOCK))
        for line in "t ⎕NPUT 'pipe' 1", "t ⎕NAPPEND 'pipe' ⎕NTIE 0 1":
            session = Session(self)
            session.begin("t←1000000⍴'a' ⋄ " + line)
            session.process.send_signal(signal.SIGINT)
            session.wait_for("INTERRUPT")

    def test_interrupt(self):
        for line in ENDLESS:
            with self.subTest(line):
                session = Session(self)
                session.begin(line)
                session.process.send_signal(signal.SIGINT)
                session.wait_for(r"INTERRUPT|f\[\d\]")
                session.type(")RESET\n+/⍳100")
                session.wait_for("5050")

    def test_an_interrupt_is_heard_whatever_is_served_meanwhile(self):
        """Nearly all of the time goes into a cell's text, and the Grid goes on without one that fails."""
        session = Session(self)
        session.type("'f'⎕WC'Form' ⋄ 'f.g'⎕WC'Grid' ⋄ long←1 1⍴⊂⍳300000")
        for _ in range(5):
            session.begin(":While 1 ⋄ f.g.Values←long ⋄ z←⎕DL 0 ⋄ :EndWhile")
            session.process.send_signal(signal.SIGINT)
            session.wait_for("INTERRUPT")

    def test_an_interrupt_that_a_guard_catches_ends_the_line_before_its_next_line(self):
        """The clipboard goes without each form of a value that can't be made."""
        session = Session(self)
        session.type("'c'⎕WC'Clipboard' ⋄ long←⍕¨⍳500000")
        for tenths in range(10):
            session.begin("c.Array←long ⋄ ⍋1E5⍴⊂1E6⍴'a'")
            threading.Event().wait(tenths / 20)
            session.process.send_signal(signal.SIGINT)
            session.wait_for("INTERRUPT")

    def insist(self, session):
        ended = threading.Event()

        def send():
            while not ended.wait(0.3):
                session.process.send_signal(signal.SIGINT)
        threading.Thread(target=send).start()
        self.addCleanup(ended.set)

    def test_who_insists_ends_a_line_that_starts_thread_after_thread(self):
        session = Session(self)
        session.type("z←⎕FX'small n' '{}+/⍳n'")
        session.begin(":While 1 ⋄ z←small&30000 ⋄ :EndWhile")
        self.insist(session)
        session.wait_for("^ *INTERRUPT")  # a thread's number stands before its own
        session.type("'the ','prompt'")
        session.wait_for("the prompt")

    def test_who_insists_ends_a_line_whatever_its_threads_wait_for(self):
        session = Session(self)
        session.type("'u'⎕NA'I4 libc.so.6|usleep U4'")
        session.begin("z←{u 1E9}&¨⍳2000 ⋄ ⎕DL 1000")
        self.insist(session)
        session.wait_for("^ *INTERRUPT")

    def test_an_interrupt_at_the_prompt_of_a_shielded_thread_leaves_the_prompt(self):
        session = Session(self)
        session.type("z←⎕FX'serve' '_←2503⌶1' '÷0' ⋄ {serve}&0")
        session.wait_for("DOMAIN ERROR")
        threading.Event().wait(0.1)  # the prompt stands
        session.process.send_signal(signal.SIGINT)
        session.type("'the ','prompt'")
        session.wait_for("the prompt")

    def test_interrupt_of_a_typed_loop_is_named(self):
        session = Session(self)
        session.begin(":While 1 ⋄ :EndWhile")
        session.process.send_signal(signal.SIGINT)
        session.wait_for("INTERRUPT")

    def test_interrupt_of_a_line_that_a_trap_begins_shows_it(self):
        session = Session(self)
        session.type("z←⎕FX'f' '⎕TRAP←6 ''C'' ''→c''' 'c:there_is_none'")
        for _ in range(20):  # now and then it comes before the line
            session.begin("f")
            session.process.send_signal(signal.SIGINT)
            session.type("'ne','xt'\n)RESET")
            session.wait_for("INTERRUPT")
            self.assertNotIn("next", session.lines.get(timeout=PATIENCE))

    def test_interrupt_while_a_trap_takes_an_error_does_not_show_that(self):
        session = Session(self)
        session.type("z←⎕FX'f' ':While 1' ':Trap 11' '⍎''÷0''' ':Else' 'z←1' ':EndTrap' ':EndWhile'")
        for _ in range(20):  # now and then it comes between the two
            session.begin("f")
            session.process.send_signal(signal.SIGINT)
            self.assertNotIn("ERROR", session.lines.get(timeout=PATIENCE))
            session.type("'ne','xt'\n)RESET")
            session.wait_for("next")

    def test_who_goes_on_after_an_interrupt_misses_no_item_and_writes_none_twice(self):
        session = Session(self)
        for begin, count, body, result in (
                ("r←,⊂''", 3000000, "r,←c", "1↓r"),
                ("'a'⎕FCREATE 1", 10000, "c ⎕FAPPEND 1", "{⎕FREAD 1 ⍵}¨⍳¯1+2⊃⎕FSIZE 1"),
                ("t←'b'⎕NCREATE 0", 50000, "c ⎕NAPPEND t", "⎕NREAD t 80 ¯1 0")):
            session.type(f"{begin} ⋄ text←{count}⍴⎕A ⋄ z←⎕FX'f;c' '''be'',''gun''' ':For c :In text' '{body}' ':EndFor' ⋄ f")
            session.wait_for("begun")
            for _ in range(40):
                time.sleep(0.005)
                session.process.send_signal(signal.SIGINT)
                session.type("→⎕LC")
            session.type(f"→⎕LC\n'all ',⍕text≡{result}")
            session.wait_for("all 1")

    def test_interrupt_of_evaluated_input_is_an_error_of_the_line_that_asks(self):
        session = Session(self)
        session.begin("{1004::'no ','answer' ⋄ 1+⎕}0")
        session.wait_for("⎕:")
        session.process.send_signal(signal.SIGINT)
        session.wait_for("no answer")

    def test_what_is_typed_right_after_an_interrupt_is_for_the_session(self):
        session = Session(self)
        stutter(session.process, 0.002)
        for _ in range(200):  # now and then both arrive together
            session.type("'as','ks' ⋄ z←⍞")
            session.wait_for("asks")
            session.process.send_signal(signal.SIGINT)
            session.type("'next',' line'")
            session.wait_for("next line")

    def test_request_to_end(self):
        for line in ENDLESS + ["'at the prompt'", "{∇ ⍵}&0", "⎕DL&1000"]:
            with self.subTest(line):
                session = Session(self)
                session.begin(line)
                session.process.send_signal(signal.SIGTERM)
                self.assertEqual(session.process.wait(PATIENCE), 2)

    def test_signals_while_the_window_is_made(self):
        for step in range(24):
            session = self.start("+s", env={"HOME": str(self.folder)})
            time.sleep(step * 0.02)  # it takes some 0.4 seconds
            session.send_signal((signal.SIGINT, signal.SIGTERM)[step % 2])
            time.sleep(0.1)
            session.terminate()
            session.wait(PATIENCE)

    def test_no_trap_outlasts_a_request_to_end(self):
        for line in "{1000::∇ ⍵ ⋄ ⎕DL 1000}0", ":While 1 ⋄ :Trap 0 1000 ⋄ ⎕DL 1000 ⋄ :EndTrap ⋄ :EndWhile":
            with self.subTest(line):
                session = Session(self)
                session.begin(line)
                session.process.send_signal(signal.SIGHUP)
                self.assertEqual(session.process.wait(PATIENCE), 2)

    def test_programs_hear_of_a_request_to_end_and_have_no_say(self):
        for line in "⎕DL 1000", "'at the prompt'":
            with self.subTest(line):
                session = Session(self)
                session.type("_←⎕FX'r←hear m' '⎕←''heard'',2⊃m' 'r←0' ⋄ '.'⎕WS'Event' 'ExitWindows' 'hear'")
                session.begin(line)  # the callback stands
                session.process.send_signal(signal.SIGTERM)
                session.wait_for("heardExitWindows")
                self.assertEqual(session.process.wait(PATIENCE), 2)

    def test_interrupt_can_be_trapped_again_and_again(self):
        session = Session(self)
        session.type("{⍵=3:'enough' ⋄ 1000::∇ ⍵+1 ⋄ ⎕←'round' ⍵ ⋄ ⎕DL 1000}0")
        session.wait_for("round  0")  # the guard stands
        for text in "round  1", "round  2", "enough":
            session.process.send_signal(signal.SIGINT)
            session.wait_for(text)

    def test_a_long_loop_hears_it_early(self):
        """The processor's time from the signal to the answer is compared with that of the whole statement."""
        for array, line in LONG:
            session = self.start("MAXWS=4G")

            def used():
                return seconds_used(session)

            def ask(typed):
                print(typed, "⊢'done'", sep="\n", file=session.stdin, flush=True)

            def await_answer():  # whether it was interrupted
                heard = False
                for said in session.stdout:
                    heard |= "INTERRUPT" in said
                    if "done" in said:
                        return heard
                self.fail(f"It ended with {line}")

            ask(array)
            await_answer()
            times = []
            for _ in "once for the system to find the memory", "and again":
                ask("s←0 ⋄ s←" + line)
                await_answer()
                times.append(used())
            start, middle = times
            whole = middle - start
            rest, tries = whole, 5
            while rest >= 0.6 * whole and tries:  # on a busy machine it may be told late, or have ended before we look
                before = used()
                ask("s←0 ⋄ s←" + line)
                late = time.monotonic() + PATIENCE
                while used() - before < whole / 4:
                    time.sleep(0.01)
                    if time.monotonic() > late:  # the machine was short of memory before: it has ended with less
                        whole = used() - before
                session.send_signal(signal.SIGSTOP)  # so that no time passes unseen before it hears of the interrupt
                sent = used()
                session.send_signal(signal.SIGINT)
                session.send_signal(signal.SIGCONT)
                if await_answer():
                    rest = used() - sent
                    tries -= 1
            with self.subTest(line=line):
                self.assertLess(rest, 0.6 * whole)
