"""The user's reference, docs/reference/: every example gives the answers that it shows, and no name lacks an entry.

A block fenced with `apl` is a session of its own, in an empty folder. A block fenced with `apl NAME` is a file that
the page's later examples find there, and so is one fenced with `c NAME` or `cpp NAME`. A block fenced with `sh` has
commands of the shell behind `$ `.
`reference_test.py --record [PAGE...]` fills in the answers: read them afterwards.
"""
import concurrent.futures
import html
import json
import os
import pathlib
import re
import shutil
import subprocess
import sys
import tempfile
import unittest

import reference_tables
from harness import DOTNET, PATIENCE, PROGRAM, TOP, ProgramTest

REFERENCE = TOP / "docs/reference"
PAGES = sorted(REFERENCE.rglob("*.md"))
BLOCK = re.compile(r"^```(?P<kind>apl|sh|c(?:pp)?(?= )) ?(?P<file>\S*)\n(?P<text>.*?)^```$", re.MULTILINE | re.DOTALL)
PROMPT = " " * 6
INPUT_MARK = "¦"

# As much of a page as the search field needs.
SEARCH_PAGE = """
const made = () => ({ children: [], handlers: {}, append() {}, appendChild(one) { return this.children.push(one), one },
    replaceChildren() { this.children = [] }, addEventListener(event, action) { this.handlers[event] = action } });
const parts = { search: made(), found: made() };
const document = { getElementById: name => parts[name], createElement: made, addEventListener() {} };
function answers_to(question) {
    parts.search.value = question;
    parts.search.handlers.input();
    return parts.found.children.slice(0, 3).map(link => link.href);
}
"""


def typed_lines(example):
    """For each line that is typed: its prompt, the mark behind that if there is one, and the text."""
    defining = False
    for line in example.splitlines():
        if INPUT_MARK in line:
            prompt, typed = line.split(INPUT_MARK)
            yield prompt, INPUT_MARK, typed
        elif prompt := re.match(r"\[\d+\] {1,2}" if defining else PROMPT, line):
            typed = line[prompt.end():]
            defining ^= typed.startswith("∇")
            yield prompt[0], "", typed


def spoken(command, folder, **options):
    """What a program writes, in a neutral place."""
    nobody = {f"GIT_{role}_{fact}": "nobody" for role in ("AUTHOR", "COMMITTER") for fact in ("NAME", "EMAIL")}
    neutral = {**os.environ, **nobody, "XDG_CONFIG_HOME": folder, "HOME": folder, "LC_ALL": "C.UTF-8",
               "XDG_RUNTIME_DIR": folder,  # where sessions find each other's objects
               "PATH": f"{pathlib.Path(PROGRAM).parent}:{os.environ['PATH']}"}
    return subprocess.run(command, cwd=folder, env=neutral, encoding="utf-8", timeout=PATIENCE, stdout=subprocess.PIPE,
                          stderr=subprocess.STDOUT, **options).stdout


def replay(example, folder):
    """The session as it goes today, without blanks at the ends of lines."""
    lines = list(typed_lines(example))
    output = spoken([PROGRAM, "-q"], folder, input="".join(typed + "\n" for _, _, typed in lines))
    shown = ""
    for prompt, mark, typed in lines:
        answer, output = (re.split("^" + re.escape(prompt), output, maxsplit=1, flags=re.MULTILINE) + [""])[:2]
        shown += answer + prompt + mark + typed + "\n"
    shown += re.sub(f"^{PROMPT}\n?\\Z", "", output, flags=re.MULTILINE)
    return "".join(line.rstrip() + "\n" for line in shown.splitlines())


def replay_shell(example, folder):
    commands = [line for line in example.splitlines() if line.startswith("$ ")]
    return "".join(f"{line}\n{spoken(['bash', '-c', line[2:]], folder)}" for line in commands)


def replayed(page):
    files = {}

    def block(found):
        if found["file"]:
            files[found["file"]] = found["text"]
            return found[0]
        if "⎕USING" in found["text"] and not DOTNET.exists():
            return found[0]
        with tempfile.TemporaryDirectory(prefix="zalvor-") as folder:
            for name, text in files.items():
                pathlib.Path(folder, name).write_text(text, encoding="utf-8")
            answer = (replay if found["kind"] == "apl" else replay_shell)(found["text"], folder)
        return f"```{found['kind']}\n{answer}```"
    return BLOCK.sub(block, page.read_text(encoding="utf-8"))


class Reference(ProgramTest):
    def test_examples_give_their_answers(self):
        self.maxDiff = None
        with concurrent.futures.ThreadPoolExecutor(4) as pool:
            for page, today in zip(PAGES, pool.map(replayed, PAGES)):
                with self.subTest(page.name):
                    self.assertEqual(page.read_text(encoding="utf-8"), today)
        if not DOTNET.exists():
            self.skipTest("the examples of .NET, built without it")

    def test_every_name_has_an_entry(self):
        names = self.run_script("∊' ',¨(⊃,/2031⌶¨3 7 8 9 10),(⊃,/2031⌶4),⎕UCS∊2031⌶6").split()
        self.assertGreater(len(names), 300)
        text = "".join(page.read_text(encoding="utf-8") for page in PAGES)
        heads = re.findall(r"^### .*|^\| [^|]*", text, re.MULTILINE)  # of entries, and of the rows of tables
        entries = {word for head in heads for code in re.findall("`(.+?)`", head) for word in code.split()}
        self.assertEqual([name for name in names if name not in entries], [])

    def test_every_error_has_its_causes(self):
        names = {name.strip() for name in self.run_script("⎕←↑⎕EM¨(⍳99),1002+⍳6").splitlines()}
        names = {name for name in names if not name.startswith("ERROR ")}
        page = (REFERENCE / "errors.md").read_text(encoding="utf-8")
        self.assertGreater(len(names), 60)
        self.assertEqual([name for name in names if name not in page], [])

    def test_every_link_leads_somewhere(self):
        def anchors(page):
            heads = re.findall("^#+ (.*)", page.read_text(encoding="utf-8"), re.MULTILINE)
            return {re.sub(r"[^\w -]|`", "", head).strip().lower().replace(" ", "-") for head in heads}
        for page in [TOP / "README.md", *PAGES]:
            for link in re.findall(r"\]\(([^)\s]+)\)", BLOCK.sub("", page.read_text(encoding="utf-8"))):
                file, _, anchor = link.partition("#")
                target = page.parent / file if file else page
                with self.subTest(page=page.name, link=link):
                    self.assertTrue("://" in link or target.exists())
                    self.assertTrue(not anchor or anchor in anchors(target))

    def test_everyday_words_lead_to_a_section(self):
        index = html.unescape(pathlib.Path(PROGRAM).with_name("help").joinpath("a-z.html").read_text(encoding="utf-8"))
        lines = (TOP / "docs/help/everyday_words.txt").read_text(encoding="utf-8").splitlines()
        self.assertEqual([line for line in lines for word in line.split(" | ")[0].split(", ")
                          if f"<p>{word} <a" not in index], [])

    def test_a_chapter_of_tasks_begins_with_its_questions(self):
        page = pathlib.Path(PROGRAM).with_name("help").joinpath("tasks.html").read_text(encoding="utf-8")
        for chapter in page.split("<h2 ")[1:]:
            questions = re.findall('<h3 id="(.+?)">(.+?)</h3>', chapter)
            self.assertNotEqual(questions, [])
            self.assertEqual(re.findall('<a href="#(.+?)">(.+?)</a>', chapter.partition("<h3 ")[0]), questions)

    @unittest.skipUnless(shutil.which("node"), "without an engine for JavaScript")
    def test_a_question_finds_its_section(self):
        """Among the first three, in the search field of the pages."""
        questions = {
            "fill down a formula": "tasks.html#how-do-i-use-one-formula-for-a-whole-column",
            "How do I center a window?": "tasks.html#how-do-i-put-a-window-in-the-middle-of-the-screen",
            "while loop": "syntax.html#while-endwhile", "why 3-1-1 gives 3": "syntax.html#order-from-right-to-left",
            "and or not": "functions.html#comparison-and-logic", "little circle": "operators.html#beside-bind",
            "status bar": "StatusBar.html#statusbar", "what does ¨ do": "operators.html#each", "⎕dt": "data.html#dt-convert-dates", "regualr expresion": "tasks.html#how-do-i-replace-a-word-in-a-text",
            "VALUE ERROR: Undefined name: x": "errors.html#VALUE-ERROR", "sorting by two columns":
            "tasks.html#how-do-i-sort-a-table-by-two-columns-one-of-them-downwards", "(⎕FHOLD)": "files.html#fhold",
            "higher precision": "settings.html#fr-kind-of-fractions", "two users at the same time": "files.html#fhold",
            "which files does it write": "keeping.html#files-that-a-session-writes-by-itself",
            "why does -3+2 give ¯5": "syntax.html#order-from-right-to-left",
            "what does :: mean": "syntax.html#guard-error-guard", "remove the third element":
            "tasks.html#how-do-i-add-change-and-remove-items-of-a-list",
            "multiline string": "tasks.html#how-do-i-put-a-new-line-a-tab-or-a-quote-into-a-text",
            "today's date": "tasks.html#which-day-is-it-today-and-in-a-week", "use a dotnet class": "dotnet.html#using-using",
            "nth root": "functions.html#exponential-power", "run code when the window closes": "Form.html#form",
            'my_text.split(f("a"), 2)': "tasks.html#how-do-i-split-a-text"}
        pages = pathlib.Path(PROGRAM).with_name("help")
        code = SEARCH_PAGE + "".join(pages.joinpath(name).read_text(encoding="utf-8") for name in ("search_index.js", "search.js"))
        code += f"console.log(JSON.stringify({json.dumps(list(questions))}.map(answers_to)))"
        found = json.loads(subprocess.run(["node"], input=code, encoding="utf-8", stdout=subprocess.PIPE, check=True).stdout)
        self.assertEqual([(question, first) for (question, place), first in zip(questions.items(), found) if place not in first], [])

    def test_an_index_leads_to_every_page(self):
        for index in (REFERENCE / "README.md", REFERENCE / "gui.md"):
            with self.subTest(index.name):
                folder = REFERENCE if index.stem == "README" else REFERENCE / index.stem
                links = {(index.parent / link).name for link in re.findall(r"\]\(([\w/]+\.md)\)", index.read_text())
                         if (index.parent / link).parent == folder}
                self.assertEqual(links, {page.name for page in folder.glob("*.md")} - {"README.md"})

    def test_reference_tables_say_what_the_program_has(self):
        pages = reference_tables.Pages()
        old = [of for of in pages if pages.text(of) != pages.path(of).read_text(encoding="utf-8")]
        self.assertEqual(pages.missing, [], "properties.txt or events.txt lacks them")
        self.assertEqual(pages.unused(), [], "nothing has them any more")
        self.assertEqual(old, [], "run tests/programs/reference_tables.py")

    def test_every_setting_has_its_row(self):
        page = reference_tables.SETTINGS_PAGE.read_text(encoding="utf-8")
        self.assertEqual(reference_tables.with_settings(page), page, "run tests/programs/reference_tables.py")


if __name__ == "__main__" and sys.argv[1:2] == ["--record"]:
    for page in map(pathlib.Path, sys.argv[2:] or PAGES):
        page.write_text(replayed(page), encoding="utf-8")
