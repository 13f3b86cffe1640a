"""The program as an editor of one file, as an explorer of a workspace, and where the system allows it little."""
import os
import resource
import subprocess
import sys
import time
import unittest

from desktop import Desktop, DesktopTest, until
from harness import PATIENCE

TAKES_ALL_THREADS = """
import sys, threading
threading.stack_size(65536)
try:
    while True:
        threading.Thread(target=threading.Event().wait, daemon=True).start()
except RuntimeError:
    print("none is left", flush=True)
sys.stdin.read()
"""


class LoneWindowsTest(DesktopTest):
    def open(self, *arguments):
        self.session = self.start(*arguments, env={**self.desktop.env, "HOME": str(self.folder), "XDG_DATA_HOME": "",
                                                   "XDG_CONFIG_HOME": ""})

    def test_a_file_is_edited_without_a_session(self):
        file = self.folder / "notes.apln"
        file.write_text(":Namespace x\nno code yet (\n")
        self.open("-EDITONLY", "notes.apln")
        window = self.desktop.window("x in notes.apln")
        self.assertGreater(min(self.desktop.size(window)), 400)
        self.desktop.keys("ctrl+End")
        self.desktop.type("a")
        self.desktop.keys("ctrl+s")  # it is written, and nothing is fixed
        until(lambda: file.read_text() == ":Namespace x\nno code yet (a\n", "the file")
        self.desktop.type("b")
        self.desktop.keys("Escape")
        self.desktop.window("Zalvor Editor")
        self.desktop.keys("Escape")  # whoever is not sure goes on
        self.assertEqual(self.desktop.window("● x in notes.apln"), window)
        self.desktop.keys("Escape")
        self.desktop.window("Zalvor Editor")
        self.desktop.keys("alt+y")
        self.assertEqual(self.session.wait(timeout=PATIENCE), 0)
        self.assertEqual(file.read_text(), ":Namespace x\nno code yet (ab\n")

    def test_what_is_written_closes_unasked(self):
        file = self.folder / "notes.txt"
        file.write_text("")
        self.open("-EDITONLY", "notes.txt")
        self.desktop.window("notes.txt")
        self.desktop.type("a")
        self.desktop.keys("ctrl+s")
        until(lambda: file.read_text() == "a\n", "the file")
        self.desktop.keys("Escape")
        self.assertEqual(self.session.wait(timeout=PATIENCE), 0)

    def test_no_file_is_no_start(self):
        for arguments in [], [self.folder]:  # a folder can't be edited
            self.open("-EDITONLY", *arguments)
            self.desktop.window("Zalvor APL Editor")
            time.sleep(0.5)  # he reads what nobody has asked for
            self.desktop.keys("Return")
            self.assertEqual(self.session.wait(timeout=PATIENCE), 1)

    def test_the_explorer_says_that_there_is_no_such_workspace(self):
        self.open("-Navigate", "none.zws")
        self.desktop.window("Navigate Error")
        self.desktop.keys("Return")
        self.desktop.window("CLEAR WS Exploring [# (Global Scope)]")

    def test_a_request_to_end_also_ends_what_has_only_a_box(self):
        self.open("-Navigate", "none.zws")
        self.desktop.window("Navigate Error")
        self.session.terminate()
        self.assertEqual(self.session.wait(timeout=PATIENCE), 2)

    def test_changed_texts_outlast_the_display(self):
        (self.folder / "notes.txt").write_text("")
        (self.folder / "dizoduv.texts").write_text("of an earlier session")
        own = Desktop()
        self.addCleanup(own.close)
        session = self.start("-EDITONLY", "notes.txt", env={**own.env, "HOME": str(self.folder)})
        own.window("notes.txt")
        own.type("kept")
        own.window("● notes.txt")
        own.server.terminate()
        self.assertEqual(session.wait(timeout=PATIENCE), 2)
        self.assertIn("kept", (self.folder / "dizoduv-2.texts").read_text())
        self.assertEqual((self.folder / "dizoduv.texts").read_text(), "of an earlier session")

    def test_the_explorer_shows_a_workspace_in_place_of_the_session(self):
        self.run_script("⎕LX←'⎕OFF' ⋄ {}0 ⎕SAVE'work'")
        self.open("-Navigate", "work.zws")
        self.desktop.window("./work.zws Exploring [# (Global Scope)]")
        self.desktop.keys("alt+F4")
        self.desktop.window("Zalvor Tembor-64")  # whether that is meant
        self.desktop.keys("alt+y")
        self.assertEqual(self.session.wait(timeout=PATIENCE), 0)

    @unittest.skipIf(os.getuid(), "Only root can start it for a user who has no other processes")
    def test_a_window_makes_do_with_few_threads_or_says_why_it_cannot(self):
        self.folder.chmod(0o777)

        def start(threads):
            return self.start("+s", env={**self.desktop.env, "HOME": str(self.folder)}, user=50000 + os.getpid() % 10000,
                              preexec_fn=lambda: resource.setrlimit(resource.RLIMIT_NPROC, (threads, threads)))
        self.assertIn("more threads", start(2).communicate(timeout=PATIENCE)[0])
        start(5)
        self.desktop.window("CLEAR WS - Zalvor Tembor-64")

    @unittest.skipIf(os.getuid(), "Only root can start it for a user who has no other processes")
    def test_threads_that_the_system_refuses_later_are_done_without(self):
        self.folder.chmod(0o777)
        most = 100
        its_user = {"user": 60000 + os.getpid() % 5000,
                    "preexec_fn": lambda: resource.setrlimit(resource.RLIMIT_NPROC, (most, most))}
        self.session = self.start(env={**self.desktop.env, "HOME": str(self.folder)}, **its_user)
        self.say("'f'⎕WC'Form' 'Plain'('Coord' 'Pixel')('Size' 900 900) ⋄ ⎕←'made'")
        self.expect(self.session, "made")
        with subprocess.Popen([sys.executable, "-c", TAKES_ALL_THREADS], stdin=subprocess.PIPE, stdout=subprocess.PIPE,
                              **its_user) as other:
            other.stdout.readline()
            self.say("'f.b'⎕WC'Bitmap'('CBits'(900 900⍴255)) ⋄ f.Picture←'f.b' 1 ⋄ ⎕DL 0.1 ⋄ ⎕←'painted'")
            self.expect(self.session, "painted")
            self.say("⎕USING←'System' ⋄ DateTime.Now")
            self.expect(self.session, "Could not load bridge interface library")
            self.say("'f.h'⎕WC'HTMLRenderer'")
            self.expect(self.session, "LIMIT ERROR: The browser engine")
            self.say("⎕←'alive'")
            self.expect(self.session, "alive")
            other.stdin.close()
