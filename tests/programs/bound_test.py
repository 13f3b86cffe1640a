"""Programs made from workspaces: they run elsewhere, by themselves, and a failed attempt harms no older one."""
import os
import shutil
import socket
import subprocess
import time

from desktop import Desktop
from harness import PATIENCE, ProgramTest

ELSEWHERE = {"PATH": "/usr/bin:/bin", "HOME": "/nonexistent", "QT_QPA_PLATFORM": "offscreen"}

DEMO = r"""
∇ run;args;line
 args←2↓2 ⎕NQ'.' 'GetCommandLineArgs'
 ⎕←args
 line←⍞
 ⎕←⌽line
 ⎕←2 ⎕NQ'.' 'GetBuildID'
 'f'⎕WC'Form' 'Hello' ⋄ ⎕←f.Caption
 ⎕OFF 7
∇
"""


class BoundPrograms(ProgramTest):
    def bind(self, name, kind="NativeExe", latent="run", more="", functions=DEMO):
        return self.run_script(f"{functions}\n⎕LX←'{latent}'\n⎕←2 ⎕NQ'.' 800 '{name}' '{kind}' {more}")

    def run_demo(self, program, *arguments, text="", **environment):
        environment = {**ELSEWHERE, "XDG_CACHE_HOME": str(self.folder), **environment}  # where fonts are noted down
        done = subprocess.run([program, *arguments], cwd="/", env=environment, input=text, encoding="utf-8",
                              stdout=subprocess.PIPE, stderr=subprocess.PIPE, timeout=PATIENCE)
        return done.returncode, done.stdout, done.stderr

    def test_both_kinds_run_elsewhere_and_see_their_arguments_and_streams(self):
        build = self.run_script("⎕←2 ⎕NQ'.' 'GetBuildID'")
        for kind in "NativeExe", "standalonenativeexe":
            self.bind("demo", kind)
            self.assertEqual((self.folder / "libzalvor-qt.so").exists(), kind != "NativeExe")
            moved = self.folder / "elsewhere"
            moved.mkdir(exist_ok=True)
            shutil.move(self.folder / "demo", moved / "demo")
            code, output, errors = self.run_demo(moved / "demo", "one", "a=b", "-x", "other.zws", text="abc\n")
            self.assertEqual((code, output, errors), (7, " one  a=b  -x  other.zws \ncba\n" + build + "Hello\n", ""), kind)

    def test_it_ends_when_all_is_done_or_something_failed(self):
        unfolded = " ".join("1" * 20000) + "\n"
        for latent, flags, expected in (("⎕←1", 0, (0, "1\n")), ("⎕←20000⍴1", 0, (0, unfolded)), ("→", 8, (0, "")), ("⎕←÷0", 8, (4, ""))):
            self.bind("demo", latent=latent, more=flags, functions="")
            code, output, errors = self.run_demo(self.folder / "demo", text="⎕←'typed'\n")
            self.assertEqual((code, output.partition("DOMAIN")[0]), expected, errors)

    def test_where_nobody_sees_what_it_writes_a_box_shows_an_error(self):
        desktop = Desktop()
        self.addCleanup(desktop.close)
        self.bind("demo", "StandaloneNativeExe", latent="÷0", functions="big←?2000000⍴1E9")
        desktops_log, _ = map(self.enterContext, socket.socketpair())
        for arguments, errors, has_box, code in (((), desktops_log, True, 4), (("MAXWS=5M",), subprocess.DEVNULL, True, 1),
                                                 (("MAXWS=abc",), subprocess.DEVNULL, True, 1), ((), subprocess.PIPE, False, 4)):
            with self.subTest(arguments, code=code, has_box=has_box):
                program = subprocess.Popen([self.folder / "demo", *arguments], env={**os.environ, **desktop.env},
                                           stdin=subprocess.DEVNULL, stdout=subprocess.DEVNULL, stderr=errors)
                self.enterContext(program)
                self.addCleanup(program.kill)
                if has_box:
                    desktop.window("demo")
                    self.assertIsNone(program.poll())
                    time.sleep(0.5)  # he reads what nobody has asked for
                    desktop.keys("Return")
                self.assertEqual(program.wait(timeout=PATIENCE), code)

    def test_a_command_line_of_its_own_replaces_the_users_for_the_interpreter(self):
        self.bind("demo", latent="⎕←(2 ⎕NQ''.'' ''GetEnvironment'' ''WORD'')(3⊃2 ⎕NQ''.'' ''GetCommandLineArgs'')",
                  more="0 '' '' 'WORD=\"of mine\"'", functions="")
        self.assertEqual(self.run_demo(self.folder / "demo", "WORD=yours")[1], " of mine  WORD=yours \n")

    def test_the_size_of_its_workspace_can_be_set_by_its_name(self):
        self.bind("demo", latent="⎕←(⌊⎕WA÷2*20)(2 ⎕NQ''.'' ''GetEnvironment'' ''MAXWS'')", functions="")
        settings = self.folder / "config/zalvor/settings"
        settings.parent.mkdir(parents=True)
        settings.write_text("Embedded\\demo\\MAXWS=20M\nMAXWS=30M\n")
        for arguments, size in ((), "20M"), (("MAXWS=10M",), "10M"):
            _, output, _ = self.run_demo(self.folder / "demo", *arguments, XDG_CONFIG_HOME=str(self.folder / "config"))
            self.assertIn(size, output)
            self.assertLess(int(output.split()[0]), int(size[:-1]))

    def test_a_program_that_cannot_be_read_is_no_session(self):
        self.folder.chmod(0o755)
        nobody = {"user": 65534} if os.geteuid() == 0 else {}  # who may read everything needs no permission
        for kind in "NativeExe", "StandaloneNativeExe":
            self.bind("demo", kind, latent="⎕←1", functions="")
            (self.folder / "demo").chmod(0o711 if nobody else 0o111)  # runs, but isn't read
            done = subprocess.run([self.folder / "demo"], cwd="/", env=ELSEWHERE, input="⎕←'typed'\n", encoding="utf-8",
                                  capture_output=True, timeout=PATIENCE, **nobody)
            self.assertEqual((done.returncode, done.stdout), (1, ""), kind)
            self.assertIn("Permission denied", done.stderr)

    def test_a_workspace_that_does_not_fit_is_no_session(self):
        self.bind("demo", latent="⎕←1", functions="big←?2000000⍴1E9")
        code, output, errors = self.run_demo(self.folder / "demo", "MAXWS=5M")
        self.assertEqual((code, output), (1, ""))
        self.assertIn("ws too large.\n", errors + "\n")

    def test_what_cannot_be_made_leaves_the_older_program(self):
        self.bind("demo", latent="⎕←1", functions="")
        before = (self.folder / "demo").read_bytes()
        passing = self.folder / "passing"
        passing.mkdir()
        for latent, more in ("", "0"), ("⎕←2", "0 '' 'no_such_icon.ico'"):
            answer = self.run_script(f"⎕LX←'{latent}'\n:Trap 11\n2 ⎕NQ'.' 800 'demo' 'NativeExe' {more}\n:Else\n"
                                     "⎕←'refused' ⎕DMX.Message\n:EndTrap", env={"TMPDIR": str(passing)})
            self.assertIn("refused", answer)
            self.assertEqual((self.folder / "demo").read_bytes(), before)
        self.assertEqual([p.name for p in passing.glob("emtzalvor_*")], [])
        self.assertIn("refused", self.run_script("⎕LX←'1'\n:Trap 11\n2 ⎕NQ'.' 800 '/no/such/folder/demo' 'NativeExe'\n"
                                                 ":Else\n⎕←'refused'\n:EndTrap"))

    def test_wrong_parameters(self):
        for more, error in (("'NoSuchKind'", 11), ("'Library'", 90), ("''", 90), ("'NativeExe' 0 '' '' '' (2 3⍴⊂'ab')", 5),
                            ("'NativeExe' 0 '' '' '' 'text'", 11), ("'NativeExe' 0 '' '' '' (2 2⍴⊂'ab') 4", 11)):
            script = f"⎕LX←'1'\n:Trap 0\n2 ⎕NQ'.' 800 'demo' {more}\n:Else\n⎕←⎕EN\n:EndTrap"
            self.assertEqual(self.run_script(script), f"{error}\n", more)

    def test_the_usual_tools_read_it_and_leave_it_whole(self):
        self.bind("demo", latent="⎕←⎕WSID", functions="", more="0 '' '' '' (1 2⍴'FileVersion' '2.10.7')")
        program = self.folder / "demo"
        subprocess.run(["strip", program], check=True)
        told = subprocess.run(["readelf", "-p", ".zalvor.version", program], stdout=subprocess.PIPE, encoding="utf-8")
        self.assertIn("FileVersion=2.10.7", told.stdout)
        self.assertEqual(self.run_demo(program)[:2], (0, "CLEAR WS\n"))
