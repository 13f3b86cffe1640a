"""What surrounds a session cannot harm it, nor it them: little memory, full disks, planted files, other users' locks."""
import contextlib
import ctypes
import errno
import fcntl
import itertools
import os
import pathlib
import resource
import signal
import struct
import subprocess
import sys
import tempfile

from harness import PATIENCE, ProgramTest


class MemoryGroup:
    """A control group whose processes together may have so much memory."""

    def __init__(self, bytes):
        old, new = pathlib.Path("/sys/fs/cgroup/memory"), pathlib.Path("/sys/fs/cgroup")
        self.path, limit = (old, "memory.limit_in_bytes") if old.exists() else (new, "memory.max")
        self.path /= f"zalvor-test-{os.getpid()}"
        self.path.mkdir()
        (self.path / limit).write_text(str(bytes))

    def join(self):
        (self.path / "cgroup.procs").write_text(str(os.getpid()))


class Memory(ProgramTest):
    def group(self, bytes):
        try:
            group = MemoryGroup(bytes)
        except OSError as refused:
            self.skipTest(f"no control group can be made here: {refused}")
        self.addCleanup(group.path.rmdir)
        return group

    def test_a_session_keeps_within_the_memory_that_is_free(self):
        group = self.group(500 << 20)  # in a smaller one it may still be killed: it is granted too many small pieces
        session = self.start(preexec_fn=group.join)
        output, _ = session.communicate("""⊢5E8>⎕WA
            f←{1+∇⍵}\nf 1\n)RESET
            ⎕FX'r←g x' 'r←1+g x' ⋄ g 1\n)RESET
            x←⍳9\n:While 1 ⋄ x,←x ⋄ :EndWhile\n)RESET
            x←⍬ ⋄ {}⎕VFI(8E7⍴'a b c ')
            {}⎕FIX 300⍴⊂'⍝',1E6⍴'many pieces that are small'
            )ERASE x\n⊢'alive'""", timeout=600)
        self.assertEqual(session.returncode, 0)
        self.assertEqual(output.count("WS FULL"), 5, output)
        self.assertEqual([output.split()[0], output.split()[-1]], ["1", "alive"])

    def test_what_the_system_keeps_of_files_is_free(self):
        session = self.start(preexec_fn=self.group(400 << 20).join)
        with tempfile.NamedTemporaryFile(dir="/var/tmp") as log:  # on a disk: other folders may lie in memory
            output, _ = session.communicate(f"""{{}}⎕SH'head -c 250M /dev/zero >{log.name}; cat {log.name} {log.name}|wc'
                ⍴120E6⍴'a'""", timeout=PATIENCE)
        self.assertEqual(output.split(), ["120000000"])

    def test_a_mapped_file_leaves_the_memory_to_arrays(self):
        session = self.start(preexec_fn=self.group(256 << 20).join)
        with tempfile.NamedTemporaryFile(dir="/var/tmp") as data:
            data.truncate(250 << 20)
            output, _ = session.communicate(f"⌈/bytes←83 ¯1⎕MAP'{data.name}'\n⍴120E6⍴'a'", timeout=PATIENCE)
        self.assertEqual(output.split(), ["0", "120000000"])

    def test_a_text_that_does_not_fit_is_refused(self):
        session = self.start(preexec_fn=self.group(256 << 20).join)
        output, _ = session.communicate("x←15E6⍴÷3\n{}⍕x\n{}⎕JSON x\n⊢'alive'", timeout=PATIENCE)
        self.assertEqual([output.count("WS FULL"), output.split()[-1:]], [2, ["alive"]])

    def test_a_text_that_becomes_shorter_needs_little_room(self):
        session = self.start(preexec_fn=self.group(256 << 20).join)
        output, _ = session.communicate("""≢'.+'⎕R''⊢120E6⍴'line 1234',⎕UCS 10
            ≢1(219⌶)83⎕DR 100E6⍴'a'""", timeout=PATIENCE)
        self.assertEqual(output.split(), ["12000000", "2"])

    def test_a_small_session_works_on_while_others_have_the_memory(self):
        group = self.group(1 << 30)
        other = subprocess.Popen([sys.executable, "-c", "taken = b'1' * (900 << 20); print(); input()"],
                                 stdin=subprocess.PIPE, stdout=subprocess.PIPE, preexec_fn=group.join)
        self.addCleanup(other.communicate, b"\n")
        other.stdout.readline()
        session = self.start(preexec_fn=group.join, env={"QT_QPA_PLATFORM": "offscreen"})
        work = "≢{≢⎕JSON⎕JSON⍳50000}¨⍳50"
        output, _ = session.communicate(f"{work}\n'F'⎕WC'Form'\n{work}\n", timeout=PATIENCE)
        self.assertEqual(output.split(), ["50", "50"])


def reserve_no_room():
    """What a new process does to find each disk as drives of other machines may be: fallocate() isn't supported."""
    load_call, jump_unless_equal, answer = 0x20, 0x15, 0x06
    fallocate, allowed, refused = 285, 0x7FFF0000, 0x00050000 | errno.EOPNOTSUPP
    rules = b"".join(struct.pack("HBBI", *rule) for rule in (
        (load_call, 0, 0, 0), (jump_unless_equal, 0, 1, fallocate), (answer, 0, 0, refused), (answer, 0, 0, allowed)))
    set_filter, by_rules, give_up_privileges = 22, 2, 38
    control = ctypes.CDLL(None).prctl
    program = struct.pack("HxxxxxxP", len(rules) // 8, ctypes.cast(rules, ctypes.c_void_p).value)
    if control(give_up_privileges, 1, 0, 0, 0) or control(set_filter, by_rules, program):
        raise OSError("This process can't be kept from fallocate()")


class Files(ProgramTest):
    def put_text(self, fault, **options):
        """Puts a new text in place of an old one that has a link; answers what was said and what the file holds."""
        output, _ = self.start(env={"ZALVOR_FAULT": fault}, **options).communicate("'new'⎕NPUT'link'1", timeout=PATIENCE)
        return output, (self.folder / "text").read_text()

    def test_a_text_is_replaced_whole_or_not_at_all(self):
        text, link = self.folder / "text", self.folder / "link"
        link.symlink_to("text")
        for fault in "full", "stop":
            for step in itertools.count(1):
                text.unlink(missing_ok=True)
                text.write_text("old")
                text.chmod(0o640)
                with contextlib.suppress(OSError):  # not every file system has such notes
                    os.setxattr(text, "user.note", b"")
                notes = os.listxattr(text)
                output, found = self.put_text(f"{fault}:{step}")
                if "ZALVOR_FAULT" not in output:
                    break
                self.assertIn(found, ("old", "new\n"), (fault, step))
                self.assertEqual("No space left on device" in output, fault == "full")
            self.assertGreater(step, 3)
            self.assertEqual([found, text.stat().st_mode & 0o777, link.is_symlink(), os.listxattr(text)],
                             ["new\n", 0o640, True, notes])

    def test_a_text_with_two_names_keeps_them(self):
        text, twin = self.folder / "text", self.folder / "twin"
        text.write_text("old")
        twin.hardlink_to(text)
        (self.folder / "link").symlink_to("text")
        for step in 1, 2:  # the new text, and then room for it in place of the old one
            output, found = self.put_text(f"full:{step}")
            self.assertIn("No space left on device", output)
            self.assertEqual(found, "old")
        for fault, old, disk in itertools.product(("stop", "fail"), ("old", "older"), (None, reserve_no_room)):
            for step in itertools.count(1):
                text.write_text(old)
                output, found = self.put_text(f"{fault}:{step}", preexec_fn=disk)
                rescued = list(self.folder.glob("*.rescued"))
                if "ZALVOR_FAULT" not in output:
                    break
                self.assertIn("new\n", ["new\n" if found == old else found, *(file.read_text() for file in rescued)],
                              (fault, old, disk, step))
                for file in rescued:
                    file.unlink()
            self.assertGreater(step, 8)
            self.assertEqual([found, twin.read_text(), rescued], ["new\n", "new\n", []])

    def test_what_does_not_fit_is_not_appended_by_half(self):
        def small_disk():
            signal.signal(signal.SIGXFSZ, signal.SIG_IGN)
            resource.setrlimit(resource.RLIMIT_FSIZE, (10000, 10000))

        session = self.start(preexec_fn=small_disk)
        output, _ = session.communicate("""t←'file'⎕NCREATE 0
            ⊢(9000⍴'a')⎕NAPPEND t
            ⊢(9000⍴'b')⎕NAPPEND t
            ⊢(500⍴'c')⎕NAPPEND t""", timeout=PATIENCE)
        self.assertIn("FILE FULL", output)
        self.assertEqual((self.folder / "file").read_text(), 9000 * "a" + 500 * "c")

    def test_what_others_append_at_the_same_moment_stays(self):
        log = self.folder / "log"
        for line in "'mine'⎕NAPPEND t", "'mine'⎕NPUT'log'2", "(1 1⍴⊂'mine')⎕CSV t":
            log.write_text("")
            for said in self.watch(f"t←'log'⎕NTIE 0 66 ⋄ {line}"):
                if "ZALVOR_FAULT write" in said:
                    with log.open("a") as file:
                        file.write("theirs")
            self.assertEqual(log.read_text().split(), ["theirsmine"], line)

    def test_what_never_reached_the_disk_is_told(self):
        """The session writes files out while it waits for the user; a full disk or a network may be in the way then."""
        for create, write, wait, after in (("NCREATE", "NAPPEND", "NUNTIE ⍬", "NUNTIE t"),
                                           ("FCREATE", "FAPPEND", "FUNTIE ⍬", "FUNTIE t")):
            told = 0
            for step in itertools.count(1):
                output, _ = self.start(env={"ZALVOR_FAULT": f"fail:{step}"}).communicate(
                    f"t←'f{step}'⎕{create} 0\n'text'⎕{write} t\n⎕{wait}\n⎕{after}", timeout=PATIENCE)
                if "ZALVOR_FAULT" not in output:
                    break
                self.assertIn("No space left on device", output, (write, step))
                told += "ZALVOR_FAULT sync" in output
            self.assertGreater(told, 0, write)

    def test_core_files_are_for_their_owner_alone(self):
        precious, planted = self.folder / "precious", self.folder / "planted"
        precious.write_text("mine")
        for plant in (lambda path: path.symlink_to(precious), lambda path: path.write_text("") or path.chmod(0o666)):
            for settings in (("DIZODUVNAME=planted", "zalvor_core_file="), ("zalvor_core_file=planted",)):
                plant(planted)
                self.start(*settings, "MAXWS=8M").communicate("secret←'word'\n1300⌶1", timeout=PATIENCE)
                self.assertEqual(precious.read_text(), "mine")
                self.assertFalse(planted.is_symlink())
                self.assertEqual(planted.stat().st_mode & 0o777, 0o600)
                self.assertTrue("secret".encode("utf-16-le") in planted.read_bytes())
                for path in planted, self.folder / "dizoduv":
                    path.unlink(missing_ok=True)

    def test_only_who_may_open_a_file_can_keep_others_from_it(self):
        (self.folder / "private").write_text("")
        everybodys = os.open("/", os.O_RDONLY)
        self.addCleanup(os.close, everybodys)
        fcntl.lockf(everybodys, fcntl.LOCK_SH)
        alone, shared = "⎕←'private'⎕NTIE 0 16\n", "⎕←{0::⎕EN ⋄ 'private'⎕NTIE 0 66}0\n"
        first = self.start()
        first.stdin.write(alone)
        first.stdin.flush()
        self.assertEqual(first.stdout.readline().strip(), "¯1")
        self.assertEqual(self.start().communicate(shared, timeout=PATIENCE)[0].strip(), "19")
        first.communicate("", timeout=PATIENCE)
        self.assertEqual(self.start().communicate(shared, timeout=PATIENCE)[0].strip(), "¯1")
