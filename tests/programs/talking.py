"""Sessions that a test talks to line by line, while they talk to others."""
import pathlib
import signal
import time

from harness import PATIENCE, ProgramTest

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
        signal.alarm(PATIENCE)  # a wait that never ends must not hold up all tests
        self.addCleanup(signal.alarm, 0)

    def give_up(self, *_):
        raise TimeoutError("A session doesn't answer")

    def talk(self, *arguments, env=None):
        return Talk(self.start("DEFAULT_PW=32767", *arguments, env={"XDG_RUNTIME_DIR": str(self.folder), **(env or {})}))

    def expect(self, session, *rows):
        for line, answer in rows:
            self.assertEqual(session(line), answer, line)

    def expect_error(self, answer, error):
        self.assertRegex(answer, f"(?m)^{error}")
