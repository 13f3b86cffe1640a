"""What transcripts can't show of threads: the prompt while they run, and what many of them cost."""
import os
import pty
import resource
import select
import subprocess

from harness import PROGRAM, ProgramTest
from signal_test import PATIENCE, Session


def switches(process):
    """How often the threads of the process have slept."""
    total = 0
    for task in os.listdir(f"/proc/{process.pid}/task"):
        with open(f"/proc/{process.pid}/task/{task}/status") as status:
            total += sum(int(line.split()[1]) for line in status if line.startswith("voluntary_ctxt"))
    return total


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
        select.select([], [], [], 0.2)
        before = switches(session.process)
        select.select([], [], [], 0.5)
        self.assertLess(switches(session.process) - before, 10)
        session.type("⎕TKILL t ⋄ ⎕TPUT ⍳5000 ⋄ 'sum:',⍕+/⎕TSYNC u")
        session.wait_for("sum:12502500")

    def test_a_half_typed_line_outlasts_what_threads_write(self):
        ours, theirs = pty.openpty()
        self.addCleanup(os.close, ours)
        process = subprocess.Popen([PROGRAM], stdin=theirs, stdout=theirs, stderr=theirs, cwd=self.folder,
                                   env={**os.environ, "TERM": "xterm"}, start_new_session=True)
        os.close(theirs)
        self.addCleanup(process.wait)
        self.addCleanup(process.kill)

        def wait_for(*texts):
            seen = b""
            for text in texts:
                while text not in seen:
                    self.assertTrue(select.select([ours], [], [], PATIENCE)[0], seen)
                    seen += os.read(ours, 4096)
                seen = seen.split(text, 1)[1]

        os.write(ours, "{⎕NEXISTS ⍵:'se','en' ⋄ ∇ ⍵⊣⎕DL 0.01}&'go'\r".encode())
        raw_mode = b"\x1b[?2004h"
        wait_for(raw_mode, raw_mode)
        os.write(ours, b"1234+")
        wait_for(b"1234+")
        (self.folder / "go").touch()
        wait_for(b"seen", b"1234+")
        os.write(ours, b"1111\r")
        wait_for(b"2345")


class Room(ProgramTest):
    def test_no_room_beside_the_workspace_is_an_error(self):
        limit = 3 * 10**9
        session = self.start(preexec_fn=lambda: resource.setrlimit(resource.RLIMIT_AS, (limit, limit)))
        lines = ["(3E8⍴'a')⎕SIGNAL 11", "{0::⍴⎕DM ⋄ (3E8⍴'a')⎕SIGNAL 11}0", "+/⍳100"]
        output, _ = session.communicate("\n".join(lines) + "\n", timeout=300)
        self.assertIn("WS FULL", output[:200])
        self.assertIn("5050", output[-200:])
