"""Text files, JSON, CSV, XML and regular expressions on about 50 MB, beside Python. The aim is half its time.

Each row also tells how the time grows from a quarter of the input to all of it; 4 is in proportion.
"""
import csv
import gc
import io
import json
import pathlib
import random
import re
import tempfile
from xml.etree import ElementTree

import measure

AIM = 0.5
random.seed(1)
WORDS = ["".join(random.choices("abcdefghijklmnopqrstuvwxyz", k=random.randint(2, 9))) for _ in range(5000)]


def words(count):
    return " ".join(random.choices(WORDS, k=count))


def prose():
    return f"{words(4)} {random.randrange(10000)} {words(3)}\n"


def record():
    return {"id": random.randrange(10**6), "name": words(2), "price": random.randrange(10**6) / 100, "active": True,
            "tags": words(3).split()}


def numbers_and_words():
    return [[random.randrange(10**6) / 100 for _ in range(8)], words(6).split()]


def csv_line():
    return f'{random.randrange(10**6)},{random.choice(WORDS)},{random.randrange(10**6) / 100},"{words(2)}, {words(1)}"\n'


def element():
    return f'<item id="{random.randrange(10**6)}"><name>{words(2)}</name><note>{words(6)} &amp; more</note></item>\n'


def many(make, count):
    """So many items, of which only some thousands differ: they are quicker to make."""
    return random.choices([make() for _ in range(20000)], k=count)


# Each input as a function of its share of the full size.
INPUTS = {
    "prose": lambda share: "".join(many(prose, int(1_000_000 * share))),
    "arrays": lambda share: json.dumps(many(numbers_and_words, int(380_000 * share))),
    "objects": lambda share: json.dumps(many(record, int(100_000 * share))),
    "index": lambda share: json.dumps({f"key{i:07}": i for i in range(int(400_000 * share))}),
    "table": lambda share: "".join(many(csv_line, int(1_150_000 * share))),
    "document": lambda share: "<all>" + "".join(many(element, int(460_000 * share))) + "</all>",
}


def read_table(path):
    with open(path, newline="") as file:
        return [(int(a), b, float(c), d) for a, b, c, d in csv.reader(file)]


def write_table(rows):
    text = io.StringIO()
    csv.writer(text).writerows(rows)
    return text.getvalue()


def text_of(path):
    return path.read_text()


# The line of APL, its input, and the same in Python; then how each gets its x from the file f.
TEXT = "⊃⎕NGET f", text_of
FILE = "f", lambda path: path
JSON = "⎕JSON⊃⎕NGET f", lambda path: json.loads(path.read_text())
ROWS = [
    ("⎕NGET x 1", "prose", lambda x: x.read_text().splitlines(), FILE),
    ("0 ⎕JSON x", "arrays", json.loads, TEXT),
    ("1 ⎕JSON x", "arrays", json.dumps, JSON),
    ("0 ⎕JSON x", "objects", json.loads, TEXT),
    ("1 ⎕JSON x", "objects", json.dumps, JSON),
    ("0 ⎕JSON x", "index", json.loads, TEXT),
    ("⎕CSV x ⍬ (2 1 2 1)", "table", read_table, FILE),
    ("x ⎕CSV ''", "table", write_table, ("⎕CSV f ⍬ (2 1 2 1)", read_table)),
    ("⎕XML x", "document", ElementTree.fromstring, TEXT),
    ("⎕XML⊢x", "document", ElementTree.tostring, ("⎕XML⊃⎕NGET f", lambda path: ElementTree.parse(path).getroot())),
    (r"('\d+' ⎕S '&')x", "prose", re.compile(r"\d+").findall, TEXT),
    (r"('\d+' ⎕S '&'⍠'Mode' 'D')x", "prose", re.compile(r"\d+").findall, TEXT),
    (r"('(\w+) (\d+)' ⎕R '\2 \1')x", "prose", lambda x: re.sub(r"(\w+) (\d+)", r"\2 \1", x), TEXT),
    ("('ab' ⎕R 'xyz')x", "prose", lambda x: re.sub("ab", "xyz", x), TEXT),
]

gc.disable()  # it would only count against Python
with tempfile.TemporaryDirectory(prefix="zalvor-") as folder:
    for line, name, call, (apl_input, python_input) in measure.chosen(ROWS):
        times = []
        for share in 0.25, 1:
            path = pathlib.Path(folder, f"{name}{share}.txt")
            if not path.exists():
                path.write_text(INPUTS[name](share))
            times += measure.apl(f"f←'{path}' ⋄ x←{apl_input}", [line])
        x = python_input(path)
        measure.show(f"{line}  {name}", times[1], measure.python(lambda: call(x)),
                     f"Python, grows {times[1] / times[0]:.1f} ×", AIM)
