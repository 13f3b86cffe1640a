"""What docs/reference/installing.md tells is enough on a machine without the sources, and harms nobody who is at work."""
import functools
import os
import pathlib
import re
import subprocess

from harness import DOTNET, ENGINE, PATIENCE, PROGRAM, TOP, ProgramTest

BUILD = pathlib.Path(PROGRAM).parent
PAGE = (TOP / "docs/reference/installing.md").read_text(encoding="utf-8")
EVERYWHERE = {"libc6", "libgcc-s1", "libstdc++6"}  # even the system's own package manager needs them


def told_by(*command):
    return subprocess.run(command, capture_output=True, encoding="utf-8", env={**os.environ, "LC_ALL": "C.UTF-8"}).stdout


@functools.cache
def with_dependencies(package):
    """What comes along, as far as this machine has it."""
    found, new = set(), {package}
    while new:
        found |= new
        fields = told_by("dpkg-query", "-W", "-f=${Depends}, ${Pre-Depends}, ", *new)
        new = set(re.findall(r"(?:^|[,|]) *([\w.+-]+)", fields)) - found
    return found


def packages_of_needed_libraries(file):
    names = re.findall(r"\(NEEDED\).*\[(.*)\]", told_by("readelf", "-d", BUILD / file))
    owners = told_by("dpkg", "-S", *(f"*/x86_64-linux-gnu/{name}" for name in names))
    return {line.split(":")[0] for line in owners.splitlines()}


class Installing(ProgramTest):
    def test_the_page_names_every_package(self):
        lines = [line.split() for line in re.findall("^sudo apt install (.*)", PAGE, re.MULTILINE)]
        come = set(EVERYWHERE)
        for line, file in zip(lines, ("libzalvor.so", "libzalvor-qt.so", "libzalvor-web.so", "libzalvor-dotnet.so"), strict=True):
            come.update(*map(with_dependencies, line))
            if not (BUILD / file).exists() and file in (DOTNET.name, ENGINE.name):
                with self.subTest(file):
                    self.skipTest(f"built without {file}")
                continue
            needed = packages_of_needed_libraries(file)
            self.assertTrue(needed, file)
            self.assertEqual(needed - come, set(), file)

    def test_an_upgrade_leaves_running_sessions_alone(self):
        steps = re.search(r"^cd build/release\n(.*?)^```", PAGE, re.MULTILINE | re.DOTALL)[1]
        steps = steps.replace("sudo ", "").replace("/opt", str(self.folder)).replace("/usr/local", str(self.folder))
        (self.folder / "bin").mkdir()
        subprocess.run(["sh", "-ec", steps], cwd=BUILD, check=True)
        sessions = [subprocess.Popen([self.folder / "bin/zalvor", "-q"], cwd=self.folder, encoding="utf-8", stdin=subprocess.PIPE,
                                     stdout=subprocess.PIPE, stderr=subprocess.STDOUT) for _ in range(2)]
        has_window, has_none = sessions
        for session in sessions:
            self.addCleanup(session.kill)
            session.stdin.write("work←⍳5\n" + ("'f'⎕WC'Form'\n" if session is has_window else "") + "'re','ady'\n")
            session.stdin.flush()
            while "ready" not in session.stdout.readline():
                pass
        subprocess.run(["sh", "-ec", steps], cwd=BUILD, check=True)
        for session in sessions:
            output, _ = session.communicate("'g'⎕WC'Form' 'title'\n'sum',(+/work),⌹2\n⎕←⌽g.Caption\n", timeout=PATIENCE)
            self.assertEqual(session.returncode, 0)
            self.assertIn("sum 15 0.5", output)
            self.assertEqual("eltit" in output, session is has_window)
            self.assertEqual("program was upgraded" in output, session is has_none)
