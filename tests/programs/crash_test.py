"""What a broken process leaves: a core file with a report, and on request a dump that can be turned into one."""
import signal

from desktop import DesktopTest, until
from harness import PATIENCE, ProgramTest


class Crash(ProgramTest):
    def test_a_dump_of_the_process_holds_the_same_core(self):
        session = self.start("zalvor_core_file=dump", "MAXWS=8M")
        session.stdin.write("⎕WSID←'work' ⋄ kept←⌽'erom on dna' ⋄ ⊢'ready'\n")
        session.stdin.flush()
        self.assertIn("ready", session.stdout.readline())
        session.send_signal(signal.SIGSEGV)
        self.assertEqual(session.wait(timeout=PATIENCE), 3)
        image, _, report = (self.folder / "dizoduv").read_bytes().partition(b"\n\n========================== Interesting")
        for line in [rb"!opts: !MAXWS=8M!", rb"!ExceptionCode: +0xb", rb"!Rip: +0x0*[1-9a-f]", rb"!WSFileName: work.zws",
                     rb"!WSID: work\n"]:
            self.assertRegex(report, line)

        dump = (self.folder / "dump").read_bytes()
        (self.folder / "cut").write_bytes(dump[:100000])
        output = self.run_script("'dump'(685⌶)'core'\n⎕←{0::⎕EN ⋄ ⍵(685⌶)'no'}¨'cut' 'dizoduv' 'missing' ''")
        self.assertEqual(output.split(), ["11", "11", "102", "11"])
        core = (self.folder / "core0000").read_bytes()
        self.assertIn(b"and no more", core)
        self.assertTrue(core[:32] == image[:32] and core[64:] == image[64:len(core)])  # it has no sections behind the heap
        self.assertEqual([path.name for path in self.folder.glob("*000?")], ["core0000"])

    def test_the_core_lies_at_home_where_the_folder_takes_nothing(self):
        session = self.start("zalvor_core_file=", cwd="/proc", env={"HOME": str(self.folder), "XDG_DATA_HOME": ""})
        session.stdin.write("kept←42 ⋄ 'n'⎕NS'' ⋄ 'n.t'⎕WC'Timer' ⋄ n.found←n.t.Interval ⋄ ⊢'ready'\n")
        session.stdin.flush()
        self.assertIn("ready", session.stdout.readline())
        session.send_signal(signal.SIGSEGV)
        self.assertEqual(session.wait(timeout=PATIENCE), 3)
        self.assertEqual(self.run_script("⎕CY'.local/share/zalvor/dizoduv' ⋄ kept n.found").strip(), "42 1000")

    def test_native_functions_that_break_the_session_leave_the_workspace(self):
        # Within the line n is mostly another than m.
        line = "n+←1 ⋄ x←n+⍳1000000 ⋄ m←n"
        for call, work in (("memset=U1[] I4 P", "busy"), ("memset& P I4 P", "busy"),
                           ("memset& P I4 P", f"{line}\n" * 50000)):
            with self.subTest(call, work=work[:4]):
                session = self.start("zalvor_core_file=")
                session.communicate(f"""n←m←0 ⋄ ⎕NA'libc.so.6|{call}'
⎕FX 'busy' ':While 1' '{line}' ':EndWhile'
{{}}{"memset(100⍴1)255 100000" if "=" in call else "memset&8 0 100"}
{work}
""", timeout=PATIENCE)
                self.assertEqual(session.returncode, 3)
                self.assertEqual(self.run_script("⎕CY'dizoduv' ⋄ n=m").strip(), "1")


class CrashInWindow(DesktopTest):
    def open(self):
        session = self.start("+s", "zalvor_core_file=", r"Captions\SYSERROR=Broken {WSID}",
                             env={**self.desktop.env, "HOME": str(self.folder), "XDG_DATA_HOME": "", "XDG_CONFIG_HOME": ""})
        self.desktop.window("CLEAR WS - Zalvor Tembor-64")
        self.desktop.run("setxkbmap", "us,apl", "-option", "grp:switch")
        return session

    def enter(self, line):
        self.desktop.do("type", "--delay", 12, line)
        self.desktop.keys("Return")

    def copied(self):
        self.desktop.keys("ctrl+a", "ctrl+c")
        return self.desktop.run("xclip", "-selection", "clipboard", "-o")

    def test_its_user_may_leave_the_exception_to_the_system(self):
        session = self.open()
        session.send_signal(signal.SIGSEGV)
        self.desktop.window("Broken CLEAR WS")
        self.desktop.keys("alt+e", "alt+d", "Return")  # passed on, and no core file
        self.assertEqual(session.wait(timeout=PATIENCE), -signal.SIGSEGV)
        self.assertFalse((self.folder / "dizoduv").exists())

    def test_what_was_typed_into_an_editor_is_kept(self):
        session = self.open()
        self.enter(")ed f")
        self.enter("←{⍵+1}")
        until(lambda: "←{⍵+1}" in self.copied(), "the text")
        session.send_signal(signal.SIGSEGV)
        self.desktop.window("Broken CLEAR WS")
        self.desktop.keys("Return")
        self.assertEqual(session.wait(timeout=PATIENCE), 3)
        self.assertIn("\nf←{⍵+1}\n", (self.folder / "dizoduv.texts").read_text())

    def test_or_go_on_where_a_native_function_has_broken_it(self):
        self.open()
        self.enter("⎕NA'P libc.so.6|strlen P' ⋄ kept←42 ⋄ strlen 8")
        self.desktop.window("Broken CLEAR WS")
        self.desktop.keys("alt+t", "Return")
        self.desktop.window("CLEAR WS - Zalvor Tembor-64")
        self.enter("(⍕kept ⎕EN)⎕NPUT'goes_on'")
        self.assertEqual(self.written("goes_on"), "42 91\n")
