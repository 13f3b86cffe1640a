"""Options, colours and the latest workspaces, as a user of the session's window changes and finds them, by keys alone."""
import os
import subprocess

from desktop import DesktopTest, until
from harness import TOP

TITLE = "CLEAR WS - Zalvor Tembor-64"


class OptionsTest(DesktopTest):
    def open(self, **more):
        env = {**self.desktop.env, **more, "HOME": str(self.folder), "XDG_DATA_HOME": "", "XDG_CONFIG_HOME": ""}
        self.session = self.start("+s", env=env)
        self.desktop.window(TITLE)

    def settings(self):
        path = self.folder / ".config/zalvor/settings"
        lines = path.read_text().splitlines() if path.exists() else []
        return dict(line.split("=", 1) for line in lines if "=" in line)

    def choose(self, menu, item):
        self.desktop.open_menu(lambda: self.desktop.keys(menu))
        self.desktop.keys(item)

    def choose_too_wide_tab_stops(self):
        """Gives the message box that refuses them."""
        self.choose("alt+o", "c")
        self.desktop.window("Zalvor Tembor-64 Configuration")
        self.desktop.keys(*["ctrl+Tab"] * 8, "alt+b")  # to the tab stops, on the page of tracer and editor
        self.desktop.type("99")
        self.desktop.keys("Return")
        return self.desktop.window("Zalvor APL Configuration")

    def test_an_option_is_refused_changed_and_there_again(self):
        self.open()
        self.choose_too_wide_tab_stops()
        self.desktop.keys("Return")
        self.desktop.window("Zalvor Tembor-64 Configuration")
        self.desktop.keys("ctrl+a")
        self.desktop.type("8")
        self.desktop.keys("Return")
        self.desktop.window(TITLE)
        until(lambda: self.settings().get("TabStops") == "8", "the option")

    def test_a_folder_that_is_chosen_is_searched_after_the_current_one(self):
        self.open()
        self.choose("alt+o", "c")
        sheet = "Zalvor Tembor-64 Configuration"
        self.desktop.window(sheet)
        self.desktop.keys(*["ctrl+Tab"] * 4, "alt+b")
        self.desktop.window("Select Directory")
        self.desktop.type(self.folder)
        self.desktop.keys("Return")
        self.desktop.window(sheet)
        self.desktop.keys("alt+g", "Return")  # no longer on the button
        until(lambda: self.settings().get("wspath") == f".;{self.folder};", "the folders")

    def test_the_print_width_follows_the_window_as_soon_as_that_is_wanted(self):
        self.open()
        self.desktop.run("setxkbmap", "us,apl", "-option", "grp:switch")  # to type characters of APL
        self.choose("alt+o", "c")
        self.desktop.window("Zalvor Tembor-64 Configuration")
        self.desktop.keys(*["ctrl+Tab"] * 7, "alt+p", "Return")
        self.desktop.window(TITLE)
        self.desktop.do("type", "--delay", 12, "(⍕76<⎕PW)⎕NPUT'is_wider'")
        self.desktop.keys("Return")
        self.assertEqual(self.written("is_wider"), "1\n")

    def test_a_colour_scheme_is_made_chosen_and_deleted(self):
        self.open()
        dialog = "Zalvor Tembor-64 Colour Schemes"
        self.choose("alt+o", "o")
        self.desktop.window(dialog)
        self.desktop.keys("alt+o", "alt+a")  # bold; save as
        until(lambda: len(self.desktop.do("search", "--onlyvisible", "--name", dialog).split()) == 2, "the question")
        self.desktop.type("Mine")
        self.desktop.keys("Return")
        until(lambda: "Colours\\Schemes\\Mine\\Data:hex" in self.settings(), "the scheme")
        self.desktop.keys("alt+p")
        until(lambda: self.settings().get("Colours\\SchemeName") == "Mine", "the choice")
        self.desktop.keys("alt+d")
        self.desktop.window("Zalvor Tembor-64 Colours")
        self.desktop.keys("alt+y")
        until(lambda: "Colours\\Schemes\\Mine\\Data:hex" not in self.settings(), "its end")

    def test_a_desktop_that_turns_dark_is_followed(self):
        def helper(*command, **env):
            started = subprocess.Popen(command, env={**os.environ, **env}, text=True, stdin=subprocess.PIPE,
                                       stdout=subprocess.PIPE, stderr=subprocess.DEVNULL)
            self.addCleanup(started.__exit__, None, None, None)
            self.addCleanup(started.terminate)
            return started, started.stdout.readline().strip()

        def lightness(window):
            pixel = self.desktop.run("import", "-window", window, "-colorspace", "Gray", "-resize", "1x1!", "txt:-")
            return int(pixel.rsplit("#")[-1][:2], 16)

        _, bus = helper("dbus-daemon", "--session", "--nofork", "--print-address")
        settings, _ = helper("/usr/bin/python3", TOP / "tests/programs/desktop_settings.py", DBUS_SESSION_BUS_ADDRESS=bus)
        self.open(DBUS_SESSION_BUS_ADDRESS=bus)
        windows = self.desktop.window(TITLE), self.choose_too_wide_tab_stops()
        for shade, follows in ("dark", lambda window: lightness(window) < 80), ("light", lambda window: lightness(window) > 180):
            settings.stdin.write(shade + "\n")
            settings.stdin.flush()
            until(lambda: all(map(follows, windows)), shade)

    def test_the_latest_workspaces_end_the_menu_that_loads_one(self):
        self.open()
        for name in "one", "two":
            self.desktop.type(f")save {self.folder}/{name}")
            self.desktop.keys("Return")
            self.desktop.window(f"{self.folder}/{name}.zws - Zalvor Tembor-64")
        self.choose("alt+f", "2")
        self.desktop.window(f"{self.folder}/one.zws - Zalvor Tembor-64")

    def test_a_program_is_made_of_the_workspace(self):
        self.run_script(f"⎕LX←'⎕←6×7'\n)SAVE {self.folder}/demo")
        self.open()
        self.desktop.type(f")xload {self.folder}/demo")
        self.desktop.keys("Return")
        self.desktop.window(f"{self.folder}/demo.zws - Zalvor Tembor-64")
        self.choose("alt+f", "m")
        dialog = self.desktop.window("Create bound file")
        self.desktop.keys("ctrl+a", "Delete", "Return")
        until(lambda: self.desktop.window("Create bound file") != dialog, "the news that its name is missing")
        self.desktop.keys("Return")
        until(lambda: self.desktop.window("Create bound file") == dialog, "the dialog")
        self.desktop.type(f"{self.folder}/demo")
        self.desktop.keys("Return")
        until(lambda: self.desktop.window("Create bound file") != dialog, "the news that it is ready")
        self.assertEqual(subprocess.check_output([self.folder / "demo"], text=True), "42\n")
