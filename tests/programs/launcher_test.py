"""./run as a user calls it."""
import os
import subprocess

from harness import TOP, ProgramTest


class Launcher(ProgramTest):
    def launch(self, *settings, **environment):
        script = self.folder / "job.apl"
        script.write_text("f←{\n  ⍵+1\n}\n:If 1\n  f 2\n:EndIf\n", encoding="utf-8")
        return subprocess.run([TOP / "run", *settings, script], env={**os.environ, **environment},
                              capture_output=True, encoding="utf-8")

    def test_blocks_of_a_script_go_over_several_lines(self):
        self.assertEqual(self.launch().stdout, "3\n")

    def test_the_users_own_setting_holds(self):
        self.assertEqual(self.launch("ZALVOR_LINEEDITOR_MODE=0").returncode, 4)
