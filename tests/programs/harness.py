"""What the tests in this folder share: they drive the real program from outside."""
import itertools
import os
import pathlib
import random
import shutil
import signal
import subprocess
import tempfile
import threading
import time
import unittest

TOP = pathlib.Path(__file__).resolve().parents[2]
PROGRAM = os.path.abspath(os.environ.get("ZALVOR", TOP / "build/release/zalvor"))
DOTNET = pathlib.Path(PROGRAM).with_name("libzalvor-dotnet.so")  # this and the next may be left out
ENGINE = DOTNET.with_name("libzalvor-web.so")
PATIENCE = 300  # seconds, for whatever a busy machine may keep waiting: only what never comes takes them
os.environ["QT_QPA_PLATFORM"] = "offscreen"  # windows work, and nobody sees them; desktop.py has a real display
# The browser engine has no sandbox for root. Nothing listens at its proxy, so pages reach only the loopback interface.
os.environ["QTWEBENGINE_CHROMIUM_FLAGS"] = "--no-sandbox --proxy-server=127.0.0.1:9"
# A session goes on ignoring what its starter ignores. A shell's background job does, and so would all that it tests.
for ignored in signal.SIGHUP, signal.SIGINT, signal.SIGQUIT:
    if signal.getsignal(ignored) == signal.SIG_IGN:
        signal.signal(ignored, signal.SIG_DFL)


DUMP_SETTING = "zalvor_core_file="


def stack_of(what):
    """Where a session stands, or stood: given its process number or its dump. Empty where there is no debugger."""
    if not shutil.which("gdb"):
        return ""
    told = subprocess.run(["gdb", "-batch", "-nx", "-ex", "set debuginfod enabled off", "-ex", "bt 40", PROGRAM, str(what)],
                          stdin=subprocess.DEVNULL, capture_output=True, encoding="utf-8", errors="replace").stdout
    return "\n".join(line for line in told.splitlines() if line.startswith("#"))


def until(condition, what):
    """The first true answer of the condition."""
    end = time.monotonic() + PATIENCE
    while not (answer := condition()):
        if time.monotonic() > end:
            raise TimeoutError(f"Waited in vain for {what}")
        time.sleep(0.02)
    return answer


def seconds_used(process):
    """The processor's time that it has taken so far: that passes alike on a busy machine."""
    fields = pathlib.Path(f"/proc/{process.pid}/stat").read_text().rpartition(")")[2].split()
    return (int(fields[11]) + int(fields[12])) / os.sysconf("SC_CLK_TCK")


def stutter(process, pause=float(os.environ.get("ZALVOR_STUTTER", 0))):
    """Stops the process again and again, for up to so many seconds, as a busy machine does at the worst moments."""
    def go():
        while process.poll() is None:
            for what in signal.SIGSTOP, signal.SIGCONT:
                process.send_signal(what)
                time.sleep(random.uniform(0, pause))
    if pause:
        threading.Thread(target=go, daemon=True).start()


class ProgramTest(unittest.TestCase):
    """Each test has an empty folder of its own, in which its sessions run."""
    dump_numbers = itertools.count(1)

    def setUp(self):
        # A process that is about to end may still write here.
        folder = tempfile.TemporaryDirectory(prefix="zalvor-", ignore_cleanup_errors=True)
        self.addCleanup(folder.cleanup)
        self.folder = pathlib.Path(folder.name)

    def fail_if_broken(self, dump):
        if dump.exists():
            self.fail(f"A session broke here:\n{stack_of(dump)}")

    def start(self, *arguments, env=None, **options):
        """A session that reads typed lines from a pipe and goes on after errors.

        None is meant to break. A test that breaks one says itself what is to become of the dump, if only by its setting
        without a name."""
        if not any(str(word).startswith(DUMP_SETTING) for word in arguments):
            dump = self.folder / f"broken-{next(self.dump_numbers)}"
            self.addCleanup(self.fail_if_broken, dump)
            arguments = (f"{DUMP_SETTING}{dump}", *arguments)
        session = subprocess.Popen(
            [PROGRAM, "-q", *arguments], env={**os.environ, **(env or {})}, encoding="utf-8", stdin=subprocess.PIPE,
            stdout=subprocess.PIPE, stderr=subprocess.STDOUT, **{"cwd": self.folder, **options})
        self.addCleanup(session.__exit__, None, None, None)
        self.addCleanup(session.kill)
        if "ZALVOR_FAULT" not in (env or {}):  # that one stops by itself
            stutter(session)
        return session

    def watch(self, lines):
        """Each line that a session says. Where one has ZALVOR_FAULT, a file is about to change, and the session waits."""
        session = self.start(env={"ZALVOR_FAULT": "watch:1"})
        session.stdin.write(lines + "\n")
        session.stdin.close()
        for said in session.stdout:
            if "ZALVOR_FAULT" in said:
                os.waitpid(session.pid, os.WUNTRACED)
            yield said
            session.send_signal(signal.SIGCONT)

    def run_script(self, text, *settings, env=None, timeout=900):
        """What a script prints; it must end with exit code 0."""
        script = self.folder / "script.apl"
        script.write_text(text + "\n", encoding="utf-8")
        session = self.start("ZALVOR_LINEEDITOR_MODE=1", "DEFAULT_PW=32767", *settings, "-script", script, env=env)
        output, _ = session.communicate(timeout=timeout)
        self.assertEqual(session.returncode, 0, output[-2000:])
        return output
