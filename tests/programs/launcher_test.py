"""./run as a user calls it."""
import os
import shutil
import subprocess
import unittest

from harness import TOP, ProgramTest

PROJECT = """cmake_minimum_required(VERSION 3.25)
project(small NONE)
configure_file(source built COPYONLY)
"""


class Launcher(ProgramTest):
    def launch(self, *settings, **options):
        script = self.folder / "job.apl"
        script.write_text("f←{\n  ⍵+1\n}\n:If 1\n  f 2\n:EndIf\n", encoding="utf-8")
        return subprocess.run([TOP / "run", *settings, script], capture_output=True, encoding="utf-8", **options)

    def test_blocks_of_a_script_go_over_several_lines(self):
        self.assertEqual(self.launch().stdout, "3\n")

    def test_the_users_own_setting_holds(self):
        self.assertEqual(self.launch("ZALVOR_LINEEDITOR_MODE=0").returncode, 4)

    @unittest.skipIf(os.geteuid() != 0, "only root can be somebody else")
    def test_another_user_starts_what_is_built(self):
        self.folder.chmod(0o755)
        self.assertEqual(self.launch().stdout, "3\n")  # it builds what has changed
        theirs = self.launch(user=65534, cwd="/")
        self.assertEqual((theirs.stdout, theirs.stderr), ("3\n", ""))

    def test_a_clone_that_was_moved_or_copied_is_built_from_its_own_sources(self):
        def build(clone, source):
            (clone / "source").write_text(source)
            subprocess.run(["bash", "-c", '. "$0/cmake/setup.sh"; build release', clone], check=True)
            return (clone / "build/release/built").read_text()

        first, moved, copy, link = (self.folder / name for name in ("first", "moved", "a copy", "link"))
        shutil.copytree(TOP / "cmake", first / "cmake")
        shutil.copy(TOP / "CMakePresets.json", first)
        (first / "CMakeLists.txt").write_text(PROJECT)
        self.assertEqual(build(first, "1"), "1")
        first.rename(moved)
        self.assertEqual(build(moved, "2"), "2")
        shutil.copytree(moved, copy)
        self.assertEqual(build(copy, "3"), "3")
        kept = copy / "build/release/CMakeFiles/kept"
        kept.touch()
        link.symlink_to(copy)
        self.assertEqual(build(link, "4"), "4")
        self.assertTrue(kept.exists(), "the same clone was configured once more")
