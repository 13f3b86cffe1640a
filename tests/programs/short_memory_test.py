"""Memory that runs out beside the workspace: each allocation of many statements fails once, and then all of them."""
import itertools
import os
import resource
import signal
import unittest

from harness import PATIENCE, PROGRAM, ProgramTest

FAILING = os.path.join(os.path.dirname(PROGRAM), "libfailing_memory.so")
SET_UP = """{}⎕NA'libfailing_memory|fail_allocations I8 I8' ⋄ {}⎕NA'I8 libfailing_memory|failed_allocations'
{}⎕NA'I8 libc.so.6|labs I8'
{}⎕FX'r←hold x' ':Hold x' 'r←x' ':EndHold'
{}⎕FIX':Class Point' ':Field Public X' '∇make x' ':Access Public' ':Implements Constructor' 'X←x' '∇' ':EndClass'
{}'small' 'tiny'⎕NPUT¨'f' 'g'"""

# Each answers 1, and leaves everything as it was.
STATEMENTS = """5≡⎕TSYNC{⍵}&5
7≡⎕TGET 7⊣⎕TPUT 7
'a'≡hold'a'
3≡labs ¯3
5=hypot 3 4⊣⎕NA'F8 libm.so.6|hypot F8 F8'
'[1,2]'≡⎕JSON 1 2
1 2≡⎕JSON'[1,2]'
'xbx'≡'a'⎕R'x'⊢'aba'
2=≢'a'⎕S{⍵.Offsets}⊢'aba'
'hold' 'labs'≡'hold' 'labs'
(⍋x)≡⍋x←⌽⍳2000
2 3≡⍴⎕CSV('a,b,c',(⎕UCS 10),'1,2,3')'S'
3=⊃⍴⎕XML'<a><b/><c/></a>'
3≡(⎕NEW Point 3).X
3≡n.x⊣(n←⎕NS'').x←3
(⍳9)≡0(220⌶)1(220⌶)⍳9
'DOMAIN ERROR'≡{11::'DOMAIN ERROR' ⋄ ÷0}0
9≡⍎'4+5'
'   1.50'≡,'F7.2'⎕FMT 1.5
1=⎕EX⎕FX'r←made x' 'r←x'
'1 2 3'≡⍕1 2 3
6≡+/{⍵}¨1 2 3
(⊂3 3)≡⍴¨⊂⌹3 3⍴2 0 0 0 2 0 0 0 2
2≡(+/÷≢)1 2 3
'end'≡⊃⎕SH'echo end'""".splitlines()


def most_memory(session):
    """The most that it has taken so far, in bytes."""
    with open(f"/proc/{session.pid}/status", encoding="utf-8") as status:
        return int(next(line for line in status if line.startswith("VmHWM")).split()[1]) * 1024


@unittest.skipIf("ZALVOR_STUTTER" in os.environ, "with a pause for each of its thousands of lines it takes hours")
class ShortMemory(ProgramTest):
    def session(self):
        session = self.start("-Dw", "MAXWS=32M", env={"LD_PRELOAD": FAILING})
        self.ask(session, SET_UP)
        return session

    def ask(self, session, lines):
        """Types them, and answers what came before a line of our own."""
        print(lines, "⊢'ans','wered'", sep="\n", file=session.stdin, flush=True)
        answers = []
        for line in session.stdout:
            if line.strip() == "answered":
                return answers
            answers.append(line.strip())
        self.fail(f"the session ended with {session.wait()}: {answers}")

    def test_each_allocation_may_fail(self):
        session = self.session()
        for statement in STATEMENTS:
            self.assertEqual(self.ask(session, statement)[-1:], ["1"], statement)
            for n in itertools.count():
                self.ask(session, f"fail_allocations {n} 1 ⋄ {{}}{statement} ⋄ {{}}failed_allocations ⍬")
                if self.ask(session, "failed_allocations ⍬") == ["0"]:
                    break
            with self.subTest(statement=statement, allocations=n):
                self.assertEqual(self.ask(session, statement)[-1:], ["1"])
                self.assertEqual(self.ask(session, "2000⌶4"), ["0"])  # pockets that nobody reaches

    def test_all_allocations_may_fail(self):
        for statement in STATEMENTS:
            session = self.session()
            print(f"⊢'begun'\nfail_allocations 0 1E9 ⋄ {statement}\n" * 3, file=session.stdin, flush=True)
            while "begun" not in session.stdout.readline():
                pass
            session.send_signal(signal.SIGTERM)
            with self.subTest(statement=statement):
                self.assertIn(session.wait(timeout=PATIENCE), (0, 2))

    def test_endless_recursion_ends_before_it_has_taken_all_memory(self):
        session = self.start("MAXWS=16G")
        self.ask(session, "f←{1+∇⍵} ⋄ z←⎕FX'r←g x' 'r←1+g x'")
        for line in "f 1", "g 1":
            answers = self.ask(session, line)
            self.assertIn("WS FULL: Too many calls inside each other", answers)
        self.assertEqual(self.ask(session, "(2E6<≢⎕LC),6E9<⎕WA"), ["1 1"])
        self.assertEqual(self.ask(session, ")RESET\n{⍵=0:0 ⋄ 1+∇ ⍵-1}300000"), ["300000"])

    def test_when_memory_is_short_only_who_still_grows_is_refused(self):
        session = self.start("MAXWS=64M", env={"LD_PRELOAD": FAILING})
        self.ask(session, """{}⎕NA'libfailing_memory|leave_memory I8' ⋄ {}⎕NA'P libc.so.6|malloc P'
formats←{∧/{0::0 ⋄ 1⊣⎕FMT 20000 2⍴'a remark' 'another'}¨⍳100} ⋄ shows←{0::0 ⋄ 1⊣⎕←⍵ 2⍴⊂25000⍴'town '}
photos←malloc 400E6 ⋄ leave_memory 100""")
        for line, answer in (("shows 200", "1"), ("shows 600", "0"), ("more←malloc 100E6 ⋄ formats⍬", "1")):
            with self.subTest(line):
                self.assertEqual(self.ask(session, line)[-1:], [answer])

    def test_a_long_text_shows_line_by_line(self):
        lines = [f"{number} lines of a log that is read whole" for number in range(12_000)]
        (self.folder / "server.log").write_text("\n".join(lines) + "\n")
        session = self.start(preexec_fn=lambda: resource.setrlimit(resource.RLIMIT_DATA, (1 << 30, 1 << 30)))
        self.ask(session, "text←⊃⎕NGET'server.log'")
        self.assertEqual(self.ask(session, "text"), [*lines, ""])
        self.assertEqual(self.ask(session, "⍞←text"), lines)
        self.assertEqual(self.ask(session, "2 2⍴'log'text'end' 1"), [f"log  {lines[0]}", *lines[1:], "", "end", "1"])
        self.assertEqual(self.ask(session, "{}⎕FMT text")[0], "WS FULL")

    def test_a_long_result_is_written_while_it_is_made(self):
        session = self.start("MAXWS=64M")
        numbers = 20_000_000
        self.ask(session, f"x←{numbers}⍴1 0 0")
        before = most_memory(session)
        shown = "".join(line + " " for line in self.ask(session, "x"))
        self.assertEqual(shown.split(), (["1", "0", "0"] * (numbers // 3 + 1))[:numbers])
        self.assertLess(most_memory(session) - before, numbers)  # its text is twice as long

    def test_a_wide_table_is_kept_once_while_it_shows(self):
        session = self.start("MAXWS=64M")
        rows = 17_000  # a little more than 64 MB of text
        self.ask(session, f"table←{rows} 2⍴⊂500⍴'town '")
        before = most_memory(session)
        self.assertGreater(len(self.ask(session, "table")), rows)
        self.assertLess(most_memory(session) - before, 1.5 * 4000 * rows)
