"""./run as a user calls it."""
import os
import subprocess
import unittest

from harness import TOP, ProgramTest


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
