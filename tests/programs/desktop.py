"""A real display for tests that type and click: Xvfb with a window manager, one for each class of tests.

    class FormTest(DesktopTest):
        def test_click(self):
            session = self.start(env=self.desktop.env)
            session.stdin.write("...⎕DQ'f' ⋄ 'done'\\n"); session.stdin.flush()
            self.desktop.click(self.desktop.window("Hello"), 20, 30)
            self.expect(session, "done")

Nothing here sleeps for a fixed time: wait for what the program prints, or with `until`.
"""
import contextlib
import ctypes
import os
import pathlib
import signal
import subprocess

from harness import PATIENCE, TOP, ProgramTest, stack_of, stutter, until

RULES = TOP / "tests/programs/openbox.xml"
TITLE = "CLEAR WS - Zalvor Tembor-64"  # of the session's window


class Desktop:
    def __init__(self, screen="1280x900"):
        quiet = {"stdin": subprocess.DEVNULL, "stderr": subprocess.DEVNULL}
        self.server = subprocess.Popen(["Xvfb", "-displayfd", "1", "-screen", "0", f"{screen}x24", "-dpi", "96",
                                        "-nolisten", "tcp", "-noreset", "-r"], stdout=subprocess.PIPE, text=True, **quiet)
        self.env = {"DISPLAY": ":" + self.server.stdout.readline().strip(), "QT_QPA_PLATFORM": "", "LC_ALL": "C.UTF-8",
                    "IgnoreKeyboardWarning": "1", "ShowReadMe": "0"}
        # It runs the command when it is ready to manage windows.
        self.manager = subprocess.Popen(["openbox", "--sm-disable", "--config-file", RULES, "--startup", "echo ready"],
                                        env={**os.environ, **self.env}, stdout=subprocess.PIPE, text=True, **quiet)
        while self.manager.stdout.readline() not in ("ready\n", ""):
            pass
        stutter(self.manager)

    def close(self):
        self.manager.kill()
        self.server.terminate()
        for process in (self.manager, self.server):
            process.wait()
            process.stdout.close()

    def run(self, *command):
        return subprocess.run([str(word) for word in command], env={**os.environ, **self.env}, capture_output=True,
                              text=True, timeout=PATIENCE).stdout.strip()

    def do(self, *words):
        """A command of xdotool."""
        return self.run("xdotool", *words)

    def window(self, title):
        """The window with this title, once it shows and is the active one."""
        until(lambda: self.do("getactivewindow", "getwindowname") == title, f"the window {title}")
        until(lambda: self.do("getwindowfocus", "getwindowname") == title, f"the focus in {title}")  # it may come later
        return self.do("getactivewindow")

    def size(self, window):
        facts = dict(line.split("=") for line in self.do("getwindowgeometry", "--shell", window).splitlines())
        return int(facts["WIDTH"]), int(facts["HEIGHT"])

    def point_at(self, window, x, y):
        """From the window's corner, below its title bar and above its menu bar."""
        self.do("mousemove", "--window", window, x, y)

    def click(self, window, x, y, button=1):
        self.point_at(window, x, y)
        self.do("click", button)

    def drag(self, window, start, end):
        self.point_at(window, *start)
        self.do("mousedown", 1)
        self.point_at(window, *end)
        self.do("mouseup", 1)

    def type(self, text):
        self.do("type", "--delay", 1, text)

    def keys(self, *names):
        """By their names: "Return", "alt+f"."""
        self.do("key", *names)

    def repeat_held_keys(self):
        """From now on the server does so, after 0.2 seconds."""
        x = ctypes.CDLL("libX11.so.6")
        x.XOpenDisplay.restype = ctypes.c_void_p
        display = ctypes.c_void_p(x.XOpenDisplay(self.env["DISPLAY"].encode()))
        core_keyboard, first_ms, next_ms = 0x100, 200, 25
        x.XAutoRepeatOn(display)
        x.XkbSetAutoRepeatRate(display, core_keyboard, first_ms, next_ms)
        x.XCloseDisplay(display)

    def wait_for(self, session):
        """Until it has answered all that was done to it: it, the server and the window manager sleep at the same time."""
        def sleepers():
            tasks = {}
            for process in session, self.manager, self.server:
                for task in pathlib.Path(f"/proc/{process.pid}/task").iterdir():
                    with contextlib.suppress(FileNotFoundError, ProcessLookupError):  # it has ended meanwhile
                        facts = dict(line.split(":\t", 1) for line in (task / "status").read_text().splitlines())
                        if not facts["State"].startswith("S"):
                            return None
                        tasks[task] = facts["voluntary_ctxt_switches"]
            return tasks
        until(lambda: (asleep := sleepers()) and sleepers() == asleep, "its answer")

    def count_windows(self):
        return len(self.do("search", "--onlyvisible", "--maxdepth", 1, "--name", "").split())

    def open_menu(self, opening):
        """A menu, or a list of offers, has no title to wait for: it is one more window."""
        closed = self.count_windows()
        opening()
        until(lambda: self.count_windows() > closed, "the menu")
        return closed

    def with_menu_open(self, opening, choice):
        """The choice is a key, or a function."""
        closed = self.open_menu(opening)
        choice() if callable(choice) else self.keys(choice)
        until(lambda: self.count_windows() == closed, "its end")

    def screenshot(self, path, window="root"):
        self.run("import", "-window", window, path)

    def pixels(self, place, window="root"):
        """Three bytes each, of a place as in 40x14+10+10."""
        words = "import", "-silent", "-window", str(window), "-crop", place, "-depth", "8", "rgb:-"
        return subprocess.run(words, env={**os.environ, **self.env}, capture_output=True, timeout=PATIENCE).stdout

    def pixel(self, x, y, window="root"):
        """Its colour, as in FF0000 for red."""
        return self.pixels(f"1x1+{x}+{y}", window).hex().upper()


@contextlib.contextmanager
def patience(what):
    def give_up(*_):
        raise TimeoutError(what())
    before = signal.signal(signal.SIGALRM, give_up)
    signal.alarm(PATIENCE)
    try:
        yield
    finally:
        signal.alarm(0)
        signal.signal(signal.SIGALRM, before)


class DesktopTest(ProgramTest):
    @classmethod
    def setUpClass(cls):
        cls.desktop = Desktop()
        cls.addClassCleanup(cls.desktop.close)

    def say(self, *lines):
        """Types them into `self.session`."""
        self.session.stdin.write("\n".join(lines) + "\n")
        self.session.stdin.flush()

    def served_form(self, title, wait="⎕DQ'f'"):
        """The form with this title, when all that was said is done and the session waits; without a `wait`, for a line."""
        self.say("⎕←'complete'" + (wait and f" ⋄ {wait}"))
        self.expect(self.session, "complete")
        return self.desktop.window(title)

    def open_panel(self):
        """It takes icons, in the upper left corner."""
        panel = subprocess.Popen(["trayer", "--edge", "top", "--align", "left", "--widthtype", "pixel", "--width", "40",
                                  "--height", "30"], env={**os.environ, **self.desktop.env}, stderr=subprocess.DEVNULL)
        self.addCleanup(panel.wait)
        self.addCleanup(panel.kill)
        until(lambda: self.desktop.do("search", "--onlyvisible", "--name", "^panel$"), "the panel")

    def read_aloud(self):
        """The settings of a session whose user has a screen reader."""
        if not os.path.exists("/usr/share/dbus-1/services/org.a11y.Bus.service"):
            self.skipTest("without at-spi2-core")
        daemon = subprocess.Popen(["dbus-daemon", "--session", "--nofork", "--print-address"], text=True,
                                  stdout=subprocess.PIPE, stderr=subprocess.DEVNULL, env={**os.environ, **self.desktop.env})
        self.addCleanup(daemon.__exit__, None, None, None)
        self.addCleanup(daemon.terminate)
        return {"DBUS_SESSION_BUS_ADDRESS": daemon.stdout.readline().strip(), "QT_LINUX_ACCESSIBILITY_ALWAYS_ON": "1"}

    def reader(self, env, *arguments):
        program = subprocess.Popen(["/usr/bin/python3", TOP / "tests/programs/spoken.py", *arguments],
                                   env={**os.environ, **env}, stdout=subprocess.PIPE, stderr=subprocess.DEVNULL, text=True)
        self.addCleanup(program.__exit__, None, None, None)
        self.addCleanup(program.terminate)
        return program

    def reads(self, env, *wanted):
        """Until the reader finds these lines, see spoken.py."""
        until(lambda: set(wanted) <= set(self.reader(env).communicate()[0].splitlines()), wanted)

    def written(self, name):
        """What a session writes into a file of that name. For a moment it is there, and empty."""
        file = self.folder / name
        return until(lambda: file.exists() and file.read_text(), f"what is written into {name}")

    def expect(self, program, start):
        """Reads the program's lines up to one that starts so, and gives that one."""
        seen = []
        with patience(lambda: f"No line starts with {start!r}: {seen}\n{stack_of(program.pid)}"):
            for line in program.stdout:
                seen.append(line.strip())
                if seen[-1].startswith(start):
                    return seen[-1]
        self.fail(f"It ended, and no line starts with {start!r}: {seen}")


class SessionDesktopTest(DesktopTest):
    """The session in its window, as `self.session`."""
    def home(self):
        return {**self.desktop.env, "HOME": str(self.folder), "XDG_DATA_HOME": "", "XDG_CONFIG_HOME": "",
                "PATH": f"{self.folder}:{os.environ['PATH']}"}

    def open(self, *arguments, title=TITLE, **env):
        self.session = self.start("+s", *arguments, env={**self.home(), **env})
        window = self.desktop.window(title)
        self.desktop.run("setxkbmap", "us,apl", "-option", "grp:switch")  # to type characters of APL
        self.desktop.wait_for(self.session)  # the window manager lets go of its own keys for a moment
        return window

    def enter(self, line):
        self.desktop.do("type", "--delay", 12, line)
        self.desktop.keys("Return")

    def text(self):
        self.desktop.keys("ctrl+a", "ctrl+c", "ctrl+End")
        return "\n" + self.desktop.run("xclip", "-selection", "clipboard", "-o") + "\n"

    def sees(self, words):
        until(lambda: words in self.text() + "\n", words)  # copied text comes without its last line end

    def leave(self):
        self.enter(")off")
        until(lambda: self.session.poll() is not None, "the end of the session")
