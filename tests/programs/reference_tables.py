"""The tables of the reference that are made of the program's own.

Those of the pages on GUI classes, docs/reference/gui/: who has what is asked of the program, what it means stands in
properties.txt and events.txt beside the pages. And that of the settings: they are the options of the session.
What stands above the tables is written by hand.

    reference_tables.py        writes the tables anew, and pages for classes that have none
"""
import itertools
import json
import pathlib
import re
import subprocess
import tempfile

from gui_sweep_test import NEEDS
from harness import PATIENCE, PROGRAM, TOP

FOLDER = TOP / "docs/reference/gui"
SETTINGS_PAGE = FOLDER.parent / "configuration.md"
OPTIONS = TOP / "src/runtime/settings/option_rows.cpp"
TABLES = "<!-- The rest is made by tests/programs/reference_tables.py. -->\n"
COMMON = "common"
MANY, POSITIONAL = 25, 4

# These depend on the moment, the machine or what a class needs: they have no usual value.
VARIES = {"LocalAddr", "LocalPort", "SocketNumber", "CurrentState", "TargetState", "DateTime", "Today", "SelDate",
          "Points", "Size", "Radius", "PName", "Resolution", "TrackRect", "ThumbRect"}

# Every class that can be made here, in the first parent that takes it, with one line for each member.
QUESTIONS = """
Say←{⎕←⎕JSON,¨⍵}
Short←{ ⍝ a value as one would type it, or nothing
    (1<≡⍵)∨(1<≢⍴⍵)∨12<≢,⍵:''
    0=≢⍵:''
    ' '=⊃0⍴⍵:'''',⍵,''''
    4<≢,⍵:''
    ⍕⍵
}
Usual←{0::'' ⋄ Short ⍺ ⎕WG ⍵}

∇ Tell(object class parent);name
  Say'class'class parent
  :For name :In object ⎕WG'PropList'
      Say'property'name(object Usual name)
  :EndFor
  {Say'event'⍵''}¨object ⎕WG'EventList'
  {Say'method'⍵''}¨object ⎕WG'MethodList'
  {Say'child'⍵''}¨object ⎕WG'ChildList'
∇

∇ Below(parent class);kind;object
  :For kind :In (parent ⎕WG'ChildList')~seen
      object←parent,'.',kind,'1'
      :Trap 0
          object ⎕WC(⊂kind),(needs,⊂⍬)⊃⍨needy⍳⊂kind
      :Else
          :Continue
      :EndTrap
      seen,←⊂kind
      Tell object kind class
      next,←⊂object kind
  :EndFor
∇

seen←⊂'NameSpace' ⋄ next←⊂'#' 'Root'
Tell'#' 'Root' ''
:While 0<≢next ⋄ now←⊃next ⋄ next←1↓next ⋄ Below now ⋄ :EndWhile
"""


def ask():
    """For each class its name, parent, properties with usual values, events, methods and children."""
    script = "\n".join(["needy←" + " ".join(f"'{name}'" for name in NEEDS),
                        "needs←" + "".join(f"(1↓0 {items})" for items in NEEDS.values()), QUESTIONS])
    with tempfile.TemporaryDirectory(prefix="zalvor-") as folder:
        path = pathlib.Path(folder, "ask.apl")
        path.write_text(script, encoding="utf-8")
        answer = subprocess.run([PROGRAM, "ZALVOR_LINEEDITOR_MODE=1", "DEFAULT_PW=32767", "-script", path], cwd=folder,
                                stdout=subprocess.PIPE, encoding="utf-8", timeout=PATIENCE).stdout
    classes = {}
    for line in answer.splitlines():
        kind, name, value = json.loads(line)
        if kind == "class":
            members = classes[name] = {"property": {}, "event": {}, "method": {}, "child": {}}
        elif name:
            members[kind][name] = "" if name in VARIES else value
    return classes


class Row:
    """What a line of properties.txt or events.txt says."""

    def __init__(self, line, is_common):
        head, self.value, self.meaning = (part.strip() for part in line.split(" | "))
        self.name, _, classes = head.partition(" ")
        self.is_common, self.is_used = is_common, False
        self.classes = set(classes.strip("()").split())

    def fits(self, name, of):
        return name == self.name and (not self.classes or of in self.classes)

    def cells(self):
        return [code(self.name), self.value, self.meaning]


def rows_of(file):
    is_common, rows = True, []
    for line in (FOLDER / file).read_text(encoding="utf-8").splitlines():
        is_common &= line != "====="
        if " | " in line and not line.startswith("#"):
            rows.append(Row(line, is_common))
    return rows


def table(title, heads, rows):
    """A section with a table, or nothing without rows."""
    rows = list(rows)
    lines = [heads, ["---"] * len(heads), *rows]
    text = "".join(f"| {' | '.join(line).strip()} |\n" for line in lines)
    return f"## {title}\n\n{text}\n" if rows else ""


def code(text):
    return text and f"`{text}`"


class Pages:
    """What the pages of all classes should say."""

    def __init__(self):
        self.classes = ask()
        self.properties, self.events = rows_of("properties.txt"), rows_of("events.txt")
        self.missing = []

    def row(self, rows, name, of):
        """Of that name; one that names the class goes before one for all."""
        for row in sorted(rows, key=lambda row: not row.classes):
            if row.fits(name, of):
                row.is_used = True
                return row
        self.missing.append(f"{name} ({of})")
        return Row(f"{name} |  | ?", False)

    def tables(self, of):
        members = self.classes[of]
        usual = members["property"]
        own, common = {}, []
        for kind, plural in (("property", "properties"), ("event", "events"), ("method", "methods")):
            known = self.properties if kind == "property" else self.events
            rows = [self.row(known, name, of) for name in members[kind]]
            own[kind] = [row for row in rows if not row.is_common]
            if names := [code(row.name) for row in rows if row.is_common]:
                common.append(f"the {plural} {' '.join(names)}")
        first = [code(name) for name in usual if name != "Type"][:POSITIONAL]
        return "".join([
            f"Without their names, `⎕WC` takes first {' '.join(first)}.\n\n" if of != "Root" else "",
            table("Properties", ["", "value", "usually", ""],
                  ([code(row.name), row.value, code(usual[row.name]), row.meaning] for row in own["property"])),
            table("Events", ["", "behind object and event", ""], map(Row.cells, own["event"])),
            table("Methods", ["", "takes", ""], map(Row.cells, own["method"])),
            f"## Besides\n\n[What most objects have](common.md), too: {'; '.join(common)}.\n\n",
            *self.kin(of)])

    def kin(self, of):
        links = lambda names: " ".join(f"[{name}]({name}.md)" if name in self.classes else name for name in names)
        parents = [name for name, members in self.classes.items() if of in members["child"]]
        if len(parents) > MANY:
            yield "Nearly any object may hold it.\n\n"
        elif parents:
            yield f"It lies in {links(parents)}.\n\n"
        if children := self.classes[of]["child"]:
            yield f"It may hold {links(children)}.\n"

    def common(self):
        """The tables of the page that tells what most objects have."""
        methods = {name for members in self.classes.values() for name in members["method"]}
        of_kind = {"Properties": self.properties, "Events": [row for row in self.events if row.name not in methods],
                   "Methods": [row for row in self.events if row.name in methods]}
        heads = {"Properties": "value", "Events": "behind object and event", "Methods": "takes"}
        return "".join(table(kind, ["", heads[kind], ""], (row.cells() for row in rows if row.is_common))
                       for kind, rows in of_kind.items())

    def unused(self):
        return [row.name for row in self.properties + self.events if not row.is_used]

    def text(self, of):
        """The whole page: its beginning as it is, and the tables as they should be."""
        path = self.path(of)
        beginning = path.read_text(encoding="utf-8").split(TABLES)[0] if path.exists() else f"# `{of}`\n\n"
        return f"{beginning}{TABLES}\n{(self.common() if of == COMMON else self.tables(of)).rstrip()}\n"

    def path(self, of):
        return FOLDER / f"{of}.md"

    def __iter__(self):
        return iter([*self.classes, COMMON])


def setting_lines():
    """For each option its heading, and a row: its name, what it can be, and what the sheet says of it."""
    source = OPTIONS.read_text(encoding="utf-8")
    constants = dict(re.findall(r"(\w+) = (\d+)[,;]", source)) | {"on": "1", "off": "0"}
    text = source.split("constexpr row rows[]")[1].split("on_page(page::none)")[0]  # no sheet shows the others
    row = r'(\w+)\((?:option_kind::(\w+), )?U"([^"]*)"(?:, "([^"]*)"([^)]*))?\)'
    values = {"number": "{0} to {1}", "room": "a size", "length": "a length", "hot": "a key's number"}
    for kind, kept, caption, name, rest in re.findall(row, " ".join(text.split())):
        if kind == "heading":
            heading = caption
            continue
        meaning = caption or meaning  # a field without a caption belongs to the one before it
        numbers = [constants.get(word, word) for word in rest.split(", ") if re.fullmatch(r"-?\w+", word)]
        usual = numbers[-1] if numbers and kind != "choice" else ""
        if kind == "room" and int(usual) % 1024 == 0:
            usual = f"{int(usual) // 1024}M"
        name = (name.upper() if name.islower() else name).replace("\\\\", "\\")
        value = values.get(kind, kept.replace("_", " ") or "0 or 1").format(*numbers)
        yield heading, [code(name), value, usual, meaning]


def with_settings(text):
    """The page with the options that its other tables don't explain."""
    beginning = text.split(TABLES)[0]
    heads = re.findall(r"^\| (`.*?) \|", beginning, re.MULTILINE)
    known = {name.lower() for head in heads for name in re.findall("`(.+?)`", head)}
    others = [line for line in setting_lines() if line[1][0].strip("`").lower() not in known]
    rows = []
    for heading, lines in itertools.groupby(others, lambda line: line[0]):
        rows += [[f"**{heading}**", "", "", ""], *(row for _, row in lines)]
    options = table("Options of the session", ["", "value", "usually", ""], rows)
    return f"{beginning}{TABLES}\n{options.rstrip()}\n"


if __name__ == "__main__":
    pages = Pages()
    for of in pages:
        pages.path(of).write_text(pages.text(of), encoding="utf-8")
    SETTINGS_PAGE.write_text(with_settings(SETTINGS_PAGE.read_text(encoding="utf-8")), encoding="utf-8")
    print(*pages.missing, sep="\n")
