"""Text files, JSON, CSV, XML, regular expressions and compression: Python reads what we write, and we what it writes."""
import codecs
import csv
import gzip
import io
import json
import random
import re
import resource
import zlib
from xml.etree import ElementTree

import lz4.block

from harness import PATIENCE, ProgramTest

# Values travel as JSON in files, which test_json holds against Python first.
PRELUDE = """get←{⊃'UTF-8' ⎕NGET ⍵} ⋄ load←{⎕JSON get ⍵} ⋄ save←{(1(⎕JSON⍠'HighRank' 'Split')⍵)⎕NPUT ⍺ 1}
bytes←{n←⍵ ⎕NTIE 0 ⋄ b←⎕NREAD n 83,⎕NSIZE n ⋄ _←⎕NUNTIE n ⋄ b} ⋄ store←{n←⍺ ⎕NCREATE 0 ⋄ _←⍵ ⎕NAPPEND n ⋄ _←⎕NUNTIE n}
"""
LETTERS = "abc XY09,;\"'\\<>&]/é€⍴😀"


class Peers(ProgramTest):
    def setUp(self):
        super().setUp()
        random.seed(1)

    def run_apl(self, lines, given=None):
        """What the lines save as 'out'; they find the given value in x."""
        (self.folder / "in").write_text(json.dumps(given))
        self.assertEqual(self.run_script(PRELUDE + "x←load 'in'\n" + lines, "MAXWS=1G"), "")
        return json.loads((self.folder / "out").read_text())

    def text(self, letters=LETTERS, longest=40):
        return "".join(random.choices(letters, k=random.randrange(longest)))

    def number(self):
        digits = random.randrange(-10**15, 10**15) // 10**random.randrange(15)
        return float(f"{digits}e{random.choice([0, -2, -6, -7, random.randrange(-300, 290)])}")

    def value(self, depth=0):
        kind = random.randrange(6 if depth < 5 else 4)
        if kind >= 4:
            items = [self.value(depth + 1) for _ in range(random.randrange(6))]
            return items if kind == 4 else {self.text("ab1 ∆_é", 4): item for item in items}
        return [self.number(), self.text(LETTERS + "\0\t\n\x7f\x85\u2028"), random.choice([True, False, None]),
                [self.number() for _ in range(3)]][kind]

    def test_json(self):
        values = [self.value() for _ in range(2000)]
        self.assertEqual(self.run_apl("'out' save x", values), values)
        for options in "'Compact' 0", "'M'", "('Dialect' 'JSON5')('Compact' 0)", "('Null' ⎕NULL)('Hierarchy' 0)":
            with self.subTest(options):
                self.assertEqual(self.run_apl(f"j←⎕JSON⍠{options} ⋄ t←1 j 0 j get 'in'\n"
                                              "'out' save(⎕JSON⍠'Dialect' 'JSON5')t", values), values)

    def test_json_object_with_many_members_in_order(self):
        """Each order makes the table of names grow on one side only."""
        names = [f"k{i:06}" for i in range(100000)]
        inward = [name for pair in zip(names[:50000], names[::-1]) for name in pair]
        objects = [{name: int(name[1:]) for name in order} for order in (names, names[::-1], inward)]
        self.assertEqual([list(read.items()) for read in self.run_apl("'out' save x", objects)],
                         [list(objects[0].items())] * 3)

    def test_json_is_refused_where_python_refuses(self):
        def python_takes(text):
            try:
                json.loads(text)
                return 1
            except ValueError:
                return 0
        pieces = ['[', ']', '{', '}', ',', ':', '"a"', '"', '\\', '0', '1', '-', '.', 'e', '+', ' ', 'true', 'null', '\t', '\f']
        texts = ["".join(random.choices(pieces, k=random.randrange(7))) for _ in range(30000)]
        texts = [text for text in texts if not re.search(r"e[-+]?\d{3}", text)]
        taken = self.run_apl("'out' save{11::0 ⋄ 1⊣0 ⎕JSON ⍵}¨x", texts)
        self.assertEqual([text for text, ours in zip(texts, taken) if ours != python_takes(text)], [])

    def test_encodings(self):
        forms = {"UTF-8": ("utf-8", b""), "UTF-8-BOM": ("utf-8", codecs.BOM_UTF8), "Windows-1252": ("cp1252", b""),
                 "UTF-16LE": ("utf-16-le", codecs.BOM_UTF16_LE), "UTF-16BE-NOBOM": ("utf-16-be", b""),
                 "UTF-32BE": ("utf-32-be", codecs.BOM_UTF32_BE), "UTF-32LE-NOBOM": ("utf-32-le", b"")}
        western = bytes(range(0x20, 0x100)).decode("cp1252", "ignore").replace("\x7f", "")
        for name, (codec, mark) in forms.items():
            with self.subTest(name):
                lines = [self.text(western if codec == "cp1252" else LETTERS) for _ in range(5000)]
                theirs = mark + "".join(line + "\r\n" for line in lines).encode(codec)
                (self.folder / "theirs").write_bytes(theirs)
                read = self.run_apl(f"""x '{name}' ⎕NPUT 'ours' 1 ⋄ n←'theirs' ⎕NTIE 0
                    'out' save(⊃⎕NGET 'theirs' 1)(('^.*' ⎕S '&'⍠'InEnc' '{name}')n)""", lines)
                self.assertEqual((self.folder / "ours").read_bytes(), theirs)
                self.assertEqual(read, [lines, lines])

    def test_csv(self):
        rows = [[self.text(LETTERS + "\n"), self.number(), self.text()] for _ in range(5000)]
        with open(self.folder / "theirs", "w", newline="") as file:
            csv.writer(file).writerows([a, repr(b).replace("+", ""), c] for a, b, c in rows)
        whole, in_portions = self.run_apl("""c←⎕CSV⍠'Trim' 0 ⋄ (↑x)c 'ours' ⋄ n←'theirs' ⎕NTIE 0
            'out' save(c 'theirs' ⍬ (1 2 1))(⊃⍪/{(c⍠'Records' ⍵)n ⍬ (1 2 1)}¨(⍳70),0)""", rows)
        self.assertEqual(whole, rows)
        self.assertEqual(in_portions, rows)
        ours = csv.reader(io.StringIO((self.folder / "ours").read_text()))
        self.assertEqual([[a, float(b), c] for a, b, c in ours], rows)

    def element(self, depth=0):
        made = ElementTree.Element(random.choice(["a", "b-c", "é.1"]), {name: self.text() for name in "xy"[:depth]})
        made.text = self.text()
        for _ in range(random.randrange(5) if 0 < depth < 4 else 100 * (depth == 0)):
            made.append(self.element(depth + 1))
            made[-1].tail = self.text()
        return made

    def test_xml(self):
        root = self.element()
        theirs = ElementTree.tostring(root, encoding="unicode").replace("€", "&#8364;")
        rows, ours, inverted = self.run_apl("""p←⎕XML⍠'Whitespace' 'Preserve' ⋄ i←p⍠'Format' 'I'
            'out' save(p x)(p p x)(i i x)""", theirs)
        self.assertEqual([(row[1], dict(row[3])) for row in rows if row[1]], [(e.tag, e.attrib) for e in root.iter()])
        self.assertEqual("".join(row[2] for row in rows), "".join(root.itertext()))
        self.assertEqual(ElementTree.canonicalize(ours), ElementTree.canonicalize(theirs))
        self.assertEqual(inverted, ours)

    def test_regular_expressions(self):
        atoms = ["a", "é", "⍴", ".", "[aé]", "a*", "é+", "b?", "(a|é⍴)", "^", "$", "(?=a)", "b|", ".*?b"]
        cases = [["".join(random.choices(atoms, k=random.randint(1, 3))), self.text("abé⍴", 12)] for _ in range(3000)]
        cases += [[pattern, self.text("abé⍴", 12) * 400] for pattern, _ in cases[:50]]
        answers = self.run_apl("'out' save{p t←⍵ ⋄ ((p ⎕R '<&>')t)((p ⎕R {'<',⍵.Match,'>'})t)((p ⎕S 0 1)t)}¨x", cases)
        for (pattern, text), answer in zip(cases, answers):
            replaced = re.sub(pattern, r"<\g<0>>", text)
            places = [[match.start(), len(match[0])] for match in re.finditer(pattern, text)]
            self.assertEqual(answer, [replaced, replaced, places], (pattern, text[:12]))

    def test_literal_search_answers_as_the_library_does(self):
        cases = [[[self.text("abé", 3) + "a" for _ in range(random.randint(1, 3))], self.text("aabé⍴\r\n\x85")]
                 for _ in range(3000)]
        differing = self.run_apl("""roads←{p t←⍵ ⋄ o←⍺ ⋄ (((p ⎕R (⌽p))⍠o)t)((p ⎕S 0 1 2 3⍠o)t)((p ⎕S 'z'⍠o)t)}
            'out' save x/⍨{c←⍵ ⋄ ∨/{(('Optimise' 0)⍵ roads c)≢('Optimise' 2)⍵ roads c}¨('Mode' 'L')('Mode' 'D')}¨x""", cases)
        self.assertEqual(differing, [])

    def test_compression(self):
        data = "".join(self.text() for _ in range(100000)).encode()
        peers = [(lambda b: lz4.block.compress(b, store_size=False), lambda b: lz4.block.decompress(b, len(data))),
                 (zlib.compress, zlib.decompress), (lambda b: gzip.compress(b, 1), gzip.decompress)]
        (self.folder / "plain").write_bytes(data)
        for library, (compress, expand) in enumerate(peers, 1):
            (self.folder / "theirs").write_bytes(compress(data))
            self.assertEqual(1, self.run_apl(f"""b←bytes 'plain' ⋄ 'ours{library}' store 2⊃{library}(219⌶)b
                'out' save b≡¯{library}(219⌶)bytes 'theirs'"""))
            self.assertEqual(expand((self.folder / f"ours{library}").read_bytes()), data)

    def test_depth_costs_no_machine_stack(self):
        self.assertEqual([1] * 4, self.run_apl("""n←100000 ⋄ a←(n⍴'['),n⍴']' ⋄ o←(∊n⍴⊂'{"a":'),'1',n⍴'}'
            m←⎕JSON⍠'M' ⋄ p←⎕XML⍠'Whitespace' 'Preserve' ⋄ e←∊n/'<a>' '</a>'
            'out' save(a≡⎕JSON ⎕JSON a)(o≡m m o)(o≡⎕JSON(⎕JSON⍠'Hierarchy' 0)o)(e≡p p e)"""))

    def test_input_cut_anywhere_is_an_error(self):
        self.assertEqual([0, 0, 0], self.run_apl("""taken←{+/⍺⍺{11::0 ⋄ 1⊣⍺⍺ ⍵}¨1↓(⌽⍳≢⍵)↑¨⊂⍵}
            j←'{"a":[1.5e3,true,"\\ud83d\\ude00é"]}' ⋄ e←'<a b="&lt;"><!--c--><![CDATA[d]]><?p?>&#65;</a>'
            'out' save(⎕JSON taken j)(⎕XML taken e)(¯3∘(219⌶)taken 2⊃3(219⌶)⍳100)"""))

    def test_a_search_that_waits_for_its_function_is_saved_and_goes_on(self):
        self.start().communicate("""⎕FX 'r←mark m' 'r←m.Match,missing'
            ⎕JSON('\\d' '(?<x>é)' ⎕R mark⍠('ML' 3)('IC' 1))'a1Éb2c3' 'd4'
            )SAVE ./waiting\n""", timeout=PATIENCE)
        output, _ = self.start().communicate(")LOAD ./waiting\nmissing←'!'\n→⎕LC\n", timeout=PATIENCE)
        self.assertIn('["a1!É!b2!c3","d4!"]', output)

    def test_text_without_end_fills_the_workspace_and_not_the_machine(self):
        lines = ["(,⊂1E12 0⍴'')⎕CSV '' 'N'", "(t ⎕S 0)'a'", "⎕JSON⊂2(⍉⍪t)", "⎕NGET '/dev/zero'"]
        session = self.start("MAXWS=16M")
        output, _ = session.communicate("t←100000⍴⊂100000⍴'a'\n" + "\n".join(lines) + "\n", timeout=PATIENCE)
        self.assertEqual(output.count("WS FULL"), len(lines), output)

    def test_a_write_that_fails_is_an_error(self):
        session = self.start(preexec_fn=lambda: resource.setrlimit(resource.RLIMIT_FSIZE, (1000, 1000)))
        lines = ["t ⎕NPUT 'a'", "(⍪t)⎕CSV 'b'", "(⍪t)⎕CSV 'c' ⎕NCREATE 0", "('d' ⎕NCREATE 0)('x' ⎕R 'y')t"]
        output, _ = session.communicate("t←2000⍴'x'\n" + "\n".join(lines) + "\n", timeout=PATIENCE)
        self.assertEqual(output.count("FILE FULL"), len(lines), output)
