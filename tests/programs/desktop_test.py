"""The window layer on a real display, and without one."""
import os
import pathlib
import shutil
import subprocess

from desktop import Desktop, DesktopTest, until
from harness import PROGRAM

GALLERY = pathlib.Path(PROGRAM).with_name("window_gallery")
NO_QT, NO_DISPLAY = 0, 1


class LayerTest(DesktopTest):
    def gallery(self, env, program=GALLERY):
        running = subprocess.Popen([program], cwd=self.folder, env={**os.environ, **env}, encoding="utf-8",
                                   stdout=subprocess.PIPE, stderr=subprocess.STDOUT)
        self.addCleanup(running.__exit__, None, None, None)
        self.addCleanup(running.kill)
        return running

    def open(self, desktop=None):
        desktop = desktop or self.desktop
        self.program = self.gallery(desktop.env)
        self.menu_height = int(self.sees("client").split()[2]) - 100
        self.form = desktop.window("Gallery")

    def sees(self, start):
        return self.expect(self.program, start)

    def click(self, x, y, button=1):
        self.desktop.click(self.form, x, y + self.menu_height, button)

    def drag(self, *points):
        self.desktop.drag(self.form, *((x, y + self.menu_height) for x, y in points))

    def test_keys_and_clicks(self):
        self.desktop.run("setxkbmap", "de")  # it has dead keys
        self.addCleanup(self.desktop.run, "setxkbmap", "us")
        self.open()
        self.desktop.keys("shift+1")
        self.sees("key 49 1")
        self.click(50, 20)
        self.sees("clicked 1")
        self.click(150, 20)
        self.desktop.type("Hi!")
        self.desktop.keys("BackSpace", "dead_acute", "e")
        self.sees("text 2 Hi<233>")
        self.drag((112, 68), (112, 140))  # the list's own scroll bar
        self.click(40, 52)
        self.assertGreater(int(self.sees("selected 3").split()[2]), 10)
        self.click(200, 58)
        self.desktop.keys("End", "Return")
        self.sees("selected 4 25")
        self.drag((150, 117), (245, 117))
        self.sees("scrolled 6 0 100")
        self.click(5, 5, button=5)  # the wheel
        self.sees("scrolled 0 1 3")

    def test_menus_and_dialogs(self):
        self.open()
        self.desktop.keys("alt+f")
        self.desktop.keys("a")
        self.sees("chosen 2")
        self.sees("menu closed")
        self.desktop.window("Ask")
        self.desktop.keys("alt+n")
        self.sees("answer 1")
        self.desktop.window("Gallery")
        self.click(5, 5, button=3)
        self.desktop.keys("o")
        self.desktop.window("Open")
        self.desktop.type("new.txt")
        self.desktop.keys("Return")
        self.sees(f"file {self.folder.resolve()}/new.txt")

    def test_what_the_desktop_does(self):
        self.open()
        self.desktop.do("windowsize", self.form, 600, 400)
        self.sees("placed 100 100 600 400")
        self.desktop.do("windowsize", self.form, 200, 400)
        self.sees("refused")
        until(lambda: self.desktop.size(self.form) == (600, 400), "the old size")
        self.desktop.keys("alt+F10")
        self.sees("state 2")
        self.desktop.keys("alt+F10")
        self.sees("state 0")
        self.desktop.do("windowminimize", self.form)
        self.sees("state 1")
        self.desktop.do("windowactivate", self.form)
        self.sees("state 0")
        self.desktop.window("Gallery")
        self.desktop.keys("alt+F4")
        self.sees("gone")
        self.assertEqual(self.program.wait(), 0)

    def test_lost_display(self):
        own = Desktop()
        self.addCleanup(own.close)
        self.open(own)
        own.close()
        self.sees(f"gone {NO_DISPLAY}")
        self.assertEqual(self.program.wait(), 0)

    def test_no_display_and_no_qt(self):
        for display in ("", ":9999"):
            self.expect(self.gallery({"DISPLAY": display, "QT_QPA_PLATFORM": ""}), f"no window {NO_DISPLAY}")
        self.expect(self.gallery(self.desktop.env, shutil.copy(GALLERY, self.folder)), f"no window {NO_QT}")
