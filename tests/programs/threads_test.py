"""What transcripts can't show of threads: the prompt while they run, and what many of them cost."""
import fcntl
import os
import pty
import random
import resource
import select
import struct
import subprocess
import termios

from harness import PATIENCE, PROGRAM, ProgramTest, until
from signal_test import Session


def switches(process):
    """How often the threads of the process have slept."""
    total = 0
    for task in os.listdir(f"/proc/{process.pid}/task"):
        with open(f"/proc/{process.pid}/task/{task}/status") as status:
            total += sum(int(line.split()[1]) for line in status if line.startswith("voluntary_ctxt"))
    return total


def comes_to_rest(process):
    """Whether there is half a second in which hardly a thread wakes. On a busy machine it comes late, with polling never."""
    for _ in range(PATIENCE):
        before = switches(process)
        select.select([], [], [], 0.5)
        if switches(process) - before < 10:
            return True
    return False


def waiting_in(pipe):
    return struct.unpack("i", fcntl.ioctl(pipe, termios.FIONREAD, bytes(4)))[0]


class Terminal:
    """A session on a terminal of its own."""
    RAW_MODE = "\x1b[?2004h"  # it comes with each prompt

    def __init__(self, test, *settings):
        self.test = test
        self.ours, theirs = pty.openpty()
        test.addCleanup(os.close, self.ours)
        self.process = subprocess.Popen([PROGRAM, *settings], stdin=theirs, stdout=theirs, stderr=theirs, cwd=test.folder,
                                        env={**os.environ, "TERM": "xterm"}, start_new_session=True)
        os.close(theirs)
        test.addCleanup(self.process.wait)
        test.addCleanup(self.process.kill)

    def type(self, keys):
        os.write(self.ours, keys.encode())

    def wait_for(self, *texts):
        seen = b""
        for text in map(str.encode, texts):
            while text not in seen:
                self.test.assertTrue(select.select([self.ours], [], [], PATIENCE)[0], seen)
                seen += os.read(self.ours, 4096)
            seen = seen.split(text, 1)[1]

    def check_that_a_half_typed_line_outlasts(self, output):
        """The session writes the output as soon as there is a file named go."""
        self.type("1234+")
        self.wait_for("1234+")
        (self.test.folder / "go").touch()
        self.wait_for(output, "1234+")
        self.type("1111\r")
        self.wait_for("2345")


class Threads(ProgramTest):
    def test_threads_run_while_the_prompt_waits(self):
        session = Session(self)
        session.type("stop←0 ⋄ {stop:'stop','ped' ⋄ ∇ ⍵}&0 ⋄ {'wo','ken'⊣⎕DL ⍵}&0.05")
        session.wait_for("woken")
        session.type("stop←1")
        session.wait_for("stopped")

    def test_sleeping_threads_cost_nothing(self):
        session = Session(self, "MAXWS=16M")
        session.type("t←{⎕DL 1000}&¨⍳5000 ⋄ u←{⎕TGET ⍵}&¨⍳5000")
        session.type("'threads:',⍕≢⎕TNUMS")
        session.wait_for("threads:10001")
        self.assertTrue(comes_to_rest(session.process))
        session.type("⎕TKILL t ⋄ ⎕TPUT ⍳5000 ⋄ 'sum:',⍕+/⎕TSYNC u")
        session.wait_for("sum:12502500")

    def test_the_prompt_returns_when_threads_fill_the_workspace(self):
        session = Session(self, "MAXWS=32M")
        session.type("t←{⎕TGET 1}&¨⍳5E4 ⋄ x←(⎕WA-1E4)⍴'a'\n)RESET\n'threads:',⍕≢⎕TNUMS")
        session.wait_for("threads:1$", patience=5 * PATIENCE)  # it is much work

    def test_a_half_typed_line_outlasts_what_threads_write(self):
        terminal = Terminal(self)
        terminal.type("{⎕NEXISTS ⍵:'se','en' ⋄ ∇ ⍵⊣⎕DL 0.01}&'go'\r")
        terminal.wait_for(Terminal.RAW_MODE, Terminal.RAW_MODE)
        terminal.check_that_a_half_typed_line_outlasts("seen")

    def test_a_half_typed_line_outlasts_what_threads_write_beside_an_older_one(self):
        terminal = Terminal(self)
        terminal.type("{⎕NEXISTS ⍵:'se','en' ⋄ ∇ ⍵⊣⎕DL 0.01}&'go'\r")
        terminal.wait_for(Terminal.RAW_MODE, Terminal.RAW_MODE)
        terminal.type("1234+\x1b[A")  # Up
        terminal.wait_for("NEXISTS")
        (self.folder / "go").touch()
        terminal.wait_for("seen", "NEXISTS")
        terminal.type("\x1b[B1111\r")
        terminal.wait_for("2345")

    def test_a_half_typed_line_outlasts_the_question_of_a_thread_that_is_answered_by_an_older_one(self):
        terminal = Terminal(self)
        terminal.type("{⎕NEXISTS ⍵:⍞⊣⍞←'se','en' ⋄ ∇ ⍵⊣⎕DL 0.01}&'go'\r")
        terminal.wait_for(Terminal.RAW_MODE, Terminal.RAW_MODE)
        terminal.type("1234+")
        terminal.wait_for("1234+")
        (self.folder / "go").touch()
        terminal.wait_for("seen")
        terminal.type("\x1b[A\r")  # Up
        terminal.wait_for("1234+")
        terminal.type("\x1b[B1111\r")  # there is no newer one
        terminal.wait_for("2345")

    def test_generated_threads_keep_their_names_apart(self):
        """Every function has its own x and ⎕IO, and says so when they have changed under it."""
        steps = [
            "_←{}&d-1", "_←⎕TSYNC {}&¨2⍴d-1", "_←{} d-1", "_←{} through d-1",
            "_←{} through&d-1", "_←⎕DL 1E¯4", "_←⎕TPUT ?2", "_←1E¯3 ⎕TGET 1", "_←(?2)⌷⎕TCNUMS 2⍴⎕TID",
            "_←(⎕IO=?2)⎕TKILL (⎕IO=?⍴t)/t←⎕TCNUMS ⎕TID", "_←0 ⎕TKILL (⎕IO=?9)/⎕TID", "_←÷⎕IO≠?4", "_←locked ?2",
            "_←n.{{#.{} ⍵}}&d-1",
        ]
        for seed in range(6):
            choose = random.Random(seed).choice
            names = ["f", "g", "h", "k"]
            script = [f"⎕RL←{seed + 1} 1 ⋄ x←'global' ⋄ n←⎕NS'' ⋄ inside←0 0 0 ⋄ wrong←checks←0", "through←{x←0 ⋄ ⍺⍺ ⍵}",
                      "z←⎕FX 'r←locked i' ':Hold ⍕i' 'r←inside[i+⎕IO]←⎕TID' '⎕DL 1E¯4' 'wrong+←r≠inside[i+⎕IO]' ':End'"]
            check = "#.wrong+←~x ⎕IO≡d (2|d) ⋄ #.checks+←1"
            for name in names:
                body = [line for _ in range(4) for line in (choose(steps).format(choose(names)), check)]
                if name in "fg":
                    lines = [f"r←{name} d;x;_;t;⎕IO", "r←x←d ⋄ ⎕IO←2|d", "→0/⍨d≤0", ":Trap 0", *body, ":End", check]
                else:
                    lines = [f"{name}←{{", "⍵≤0:0", "x←d←⍵ ⋄ ⎕IO←2|d", "0::0", *body, "0}"]
                script.append("z←⎕FX " + " ".join("'" + line.replace("'", "''") + " '" for line in lines))
            script += ["z←⎕FX 'all' 'f&5 ⋄ g&5 ⋄ h&5 ⋄ k&5' ':While 1<≢⎕TNUMS' '⎕DL 1E¯3' ':End'", "all",
                       "'end' wrong x ⎕IO (checks>0)"]
            with self.subTest(seed):
                session = self.start("TIMESLICE=0", env={"ZALVOR_STRESS": "50"})
                output, _ = session.communicate("\n".join(script) + "\n)RESET\n", timeout=600)
                self.assertIn("end  0  global  1 1", output, output[-2000:])

    def test_threads_go_on_while_the_line_waits_for_another_program(self):
        """For one that a thread has yet to serve."""
        os.mkfifo(self.folder / "pipe")
        session = Session(self)
        session.type("z←{_←⎕DL 0.1 ⋄ 'x'⎕NPUT'made'}&0\n)SH until test -e made; do sleep 0.01; done; expr 2 + 5")
        session.wait_for("7")
        for read, answer in (("≢⊃⎕NGET'pipe'", "1000001"), ("≢⎕NREAD('pipe'⎕NTIE 0 0)83 1E6", "1000000"),
                             ("⍴⎕CSV'pipe'", "1 1"), ("⍴⎕CSV'pipe'⎕NTIE 0 0", "1 1"),
                             ("≢⎕NREAD('pipe'⎕NTIE 0 0)163 2E6", "500001")):
            session.type(f"z←{{_←⎕DL 0.1 ⋄ (1E6⍴'a')⎕NPUT'pipe'1}}&0 ⋄ 'read',{read} ⋄ ⎕NUNTIE⎕NNUMS")
            session.wait_for(f"read  *{answer}")
        for line in ("(1E6⍴'a')⎕NPUT'pipe'1", "(1E6⍴'a')⎕NAPPEND'pipe'⎕NTIE 0 1", "(1E6⍴'a')⎕NAPPEND'pipe'⎕NTIE 0",
                     "(250000 1⍴⊂'ab')⎕CSV⊃⎕NNUMS", "(250000 1⍴⊂'ab')(⎕CSV⍠'Overwrite'1)'pipe'"):
            session.type(f"t←{{_←⎕DL 0.1 ⋄ ⊃⎕SH'head -c 1000000 pipe | wc -c'}}&0 ⋄ z←{line} ⋄ 'written',⎕TSYNC t")
            session.wait_for("written.*1000000")

    def test_threads_that_write_to_one_pipe_take_turns(self):
        """One that ends while it writes, or waits for its turn, keeps nobody."""
        os.mkfifo(self.folder / "pipe")
        pipe = os.open(self.folder / "pipe", os.O_RDONLY | os.O_NONBLOCK)
        session = self.start()
        begin = "t←'pipe'⎕NTIE 0 1 ⋄ put←{((1E5⍴⍵),⎕UCS 10)⎕NAPPEND t}"
        session.stdin.write(f"""{begin} ⋄ z←put&'a' ⋄ z←⎕DL 0.1
            )CLEAR
            {begin} ⋄ a b c←put&¨'abc' ⋄ z←⎕DL 0.1 ⋄ ⎕TKILL b a ⋄ ⎕←'killed' ⋄ z←⎕TSYNC c,{{put¨10⍴⍵}}&¨'def'\n""")
        session.stdin.close()
        while session.stdout.readline().strip() != "killed":
            self.assertIsNone(session.poll())
        os.set_blocking(pipe, True)
        with open(pipe, encoding="ascii") as reader:
            first, *lines = reader.read().splitlines()
        self.assertEqual(first.lstrip("a"), "c" * 100000)
        self.assertEqual(sorted(lines), [letter * 100000 for letter in "def" for _ in range(10)])

    def test_so_does_the_session(self):
        session = self.start()
        session.stdin.write("""t←{(⊂1E5⍴⍵)⎕NPUT'/dev/stdout' 1}&¨'abc' ⋄ ⎕←9⍴'d' ⋄ z←⎕TSYNC t\n""")
        session.stdin.close()
        until(lambda: waiting_in(session.stdout) > 1 << 15, "a pipe that is nearly full")
        self.assertEqual(sorted(session.stdout.read().split()), ["a" * 100000, "b" * 100000, "c" * 100000, "d" * 9])


class Room(ProgramTest):
    def test_no_room_beside_the_workspace_is_an_error(self):
        limit = 3 * 10**9
        session = self.start(preexec_fn=lambda: resource.setrlimit(resource.RLIMIT_AS, (limit, limit)))
        lines = ["1⍕0 4E18⍴0", "(3E8⍴'a')⎕SIGNAL 11", "{0::⍴⎕DM ⋄ (3E8⍴'a')⎕SIGNAL 11}0", "+/⍳100"]
        output, _ = session.communicate("\n".join(lines) + "\n", timeout=PATIENCE)
        self.assertIn("WS FULL", output[:400])
        self.assertIn("5050", output[-200:])
