"""What the tests in this folder share: they drive the real program from outside."""
import os
import pathlib
import subprocess
import tempfile
import unittest

TOP = pathlib.Path(__file__).resolve().parents[2]
PROGRAM = os.path.abspath(os.environ.get("ZALVOR", TOP / "build/release/zalvor"))
os.environ["QT_QPA_PLATFORM"] = "offscreen"  # windows work, and nobody sees them; desktop.py has a real display
# The browser engine has no sandbox for root. Nothing listens at its proxy, so pages reach only the loopback interface.
os.environ["QTWEBENGINE_CHROMIUM_FLAGS"] = "--no-sandbox --proxy-server=127.0.0.1:9"


class ProgramTest(unittest.TestCase):
    """Each test has an empty folder of its own, in which its sessions run."""

    def setUp(self):
        # A process that is about to end may still write here.
        folder = tempfile.TemporaryDirectory(prefix="zalvor-", ignore_cleanup_errors=True)
        self.addCleanup(folder.cleanup)
        self.folder = pathlib.Path(folder.name)

    def start(self, *arguments, env=None, **options):
        """A session that reads typed lines from a pipe and goes on after errors."""
        session = subprocess.Popen(
            [PROGRAM, "-q", *arguments], env={**os.environ, **(env or {})}, encoding="utf-8", stdin=subprocess.PIPE,
            stdout=subprocess.PIPE, stderr=subprocess.STDOUT, **{"cwd": self.folder, **options})
        self.addCleanup(session.__exit__, None, None, None)
        self.addCleanup(session.kill)
        return session

    def run_script(self, text, *settings, env=None, timeout=300):
        """What a script prints; it must end with exit code 0."""
        script = self.folder / "script.apl"
        script.write_text(text + "\n", encoding="utf-8")
        session = self.start("ZALVOR_LINEEDITOR_MODE=1", "DEFAULT_PW=32767", *settings, "-script", script, env=env)
        output, _ = session.communicate(timeout=timeout)
        self.assertEqual(session.returncode, 0, output[-2000:])
        return output
