"""Sessions that a test talks to line by line, while they talk to others."""
import pathlib
import shutil
import signal
import tempfile
import time

from harness import ProgramTest

MARK = "-answered-"


class Talk:
    def __init__(self, process):
        self.process = process

    def type(self, line):
        """Does not wait for the answer."""
        self.process.stdin.write(f"{line}\n'{MARK}'\n")
        self.process.stdin.flush()

    def line(self):
        text = self.process.stdout.readline()
        assert text, "the session has ended"
        return text.strip()

    def answer(self):
        return "\n".join(filter(None, iter(self.line, MARK)))

    def __call__(self, line):
        self.type(line)
        return self.answer()

    def begin(self, line):
        """Returns when the line is running and has to wait."""
        self.type(f"⎕←'begun' ⋄ {line}")
        assert self.line() == "begun"
        while pathlib.Path(f"/proc/{self.process.pid}/stat").read_text().rpartition(")")[2].split()[0] != "S":
            time.sleep(0.001)

    def interrupt(self):
        self.process.send_signal(signal.SIGINT)
        return self.answer()


class TalkingTest(ProgramTest):
    def setUp(self):
        super().setUp()
        signal.signal(signal.SIGALRM, self.give_up)
        signal.alarm(300)  # a wait that never ends must not hold up all tests
        self.addCleanup(signal.alarm, 0)
        self.addCleanup(self.keep_dumps)

    def give_up(self, *_):
        raise TimeoutError("A session doesn't answer")

    def keep_dumps(self):
        """No session is meant to break here. What one leaves outlives its folder, for gdb."""
        for dump in self.folder.glob("broken-*"):
            kept = shutil.move(dump, tempfile.mkdtemp(prefix="zalvor-broken-"))
            print(f"{self.id()}: a session broke and left {kept}")

    def talk(self, *arguments, env=None):
        self.talks = getattr(self, "talks", 0) + 1
        return Talk(self.start("DEFAULT_PW=32767", f"zalvor_core_file={self.folder}/broken-{self.talks}", *arguments,
                               env={"XDG_RUNTIME_DIR": str(self.folder), **(env or {})}))

    def expect(self, session, *rows):
        for line, answer in rows:
            self.assertEqual(session(line), answer, line)

    def expect_error(self, answer, error):
        self.assertRegex(answer, f"(?m)^{error}")
