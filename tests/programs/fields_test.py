"""What is typed into fields on desktops of several countries: each value is the one that was meant, or a BadValue."""
import subprocess

from desktop import DesktopTest

TYPED = """
field        keys            de_DE    fr_FR    pl_PL    en_IN    ja_JP    en_US
Numeric      3.5             3.5      3.5      3.5      3.5      3.5      3.5
Numeric      3,5             3.5      3.5      3.5      bad      bad      bad
Numeric      1.234           1234     1.234    1.234    1.234    1.234    1.234
Numeric      1,234           1.234    1.234    1.234    1234     1234     1234
Numeric      0.125           0.125    0.125    0.125    0.125    0.125    0.125
Numeric      1.234.5         bad      bad      bad      bad      bad      bad
Numeric      1_234,5         1234.5   1234.5   1234.5   bad      bad      bad
Numeric      (1E-2)          -0.01    -0.01    -0.01    -0.01    -0.01    -0.01
Numeric      5-              -5       -5       -5       -5       -5       -5
Numeric      5._-            bad      bad      bad      bad      bad      bad
Numeric      -Rs.500         bad      bad      bad      bad      bad      bad
LongNumeric  12,34,567.5     bad      bad      bad      1234567.5  bad    bad
LongNumeric  1.234.567,5     1234567.5  bad    bad      bad      bad      bad
LongNumeric  12345678901234567890  bad  bad    bad      bad      bad      bad
Currency     3.5             3.5      3.5      3.5      3.5      bad      3.5
Currency     12,345          bad      bad      bad      12345    12345    12345
Currency     $5              bad      bad      bad      bad      bad      5
Currency     ¥5              bad      bad      bad      bad      5        bad
Currency     zł.500          bad      bad      bad      bad      bad      bad
Spinner      3.5             bad      bad      bad      bad      bad      bad
Spinner      1200.00         1200     1200     1200     1200     1200     1200
Spinner      1.234           1234     bad      bad      bad      bad      bad
Date         1-mar-2025      bad      45716    45716    45716    bad      bad
Date         1.3.2025        45716    45716    45716    45716    bad      45659
Date         31/12/2025      46021    46021    46021    46021    bad      bad
Time         10:30:00_pm     bad      bad      bad      81000    bad      81000
Time         9:05            32700    32700    32700    32700    32700    32700
Time         25:00:00        bad      bad      bad      bad      bad      bad
"""
# What is shown says the same when it is read again.
TYPE = """
'f'⎕WC'Form'('Event' 999 1) ⋄ 'f.b'⎕WC'Button' ⋄ _←⎕FX'Bad m' 'is_bad←1' ⋄ ⎕PP←17
To←{_←1 ⎕NQ ⍵'GotFocus' ⋄ _←⎕NQ'f' 999 ⋄ ⎕DQ'f'}
New←{⍵≡'Spinner':'f.e'⎕WC'Spinner' ''('Limits' 0 9999) ⋄ 'f.e'⎕WC'Edit'('FieldType'⍵)}
∇ type Typed keys;is_bad;value
  is_bad←0 ⋄ New type ⋄ f.e.onBadValue←'Bad'
  {}To f.e ⋄ {}{1 ⎕NQ f.e 22 ⍵}¨keys,⊂'DI' ⋄ {}To f.b
  value←f.e.Value ⋄ f.e.Text←f.e.Text
  ⎕←(is_bad+⎕IO)⊃('¯'⎕R'-'⍕value(value≡f.e.Value))'bad'
∇
"""

# What a German desktop saves, and the texts that others show for the same value.
SAVED = """
class    field        value    en_US         en_IE
Edit     Numeric      1.234    1.234         1.234
Label    LongNumeric  1234.5   1,234.5       1,234.5
Edit     Date         45322    02/01/2024    01.02.2024
Edit     Currency     1234.5   1234,50_€     €1234.50
"""

FORM = """
∇ Open
  'f'⎕WC'Form' 'Fields'(500 500)(200 300)('Coord' 'Pixel')
  'f.e'⎕WC'Edit' ''(0 0)(30 300)('FieldType' 'Numeric')
  'f.g'⎕WC'Grid'(1 1⍴0)(50 0)(150 300)('TitleWidth' 0)('TitleHeight' 0)('CellHeights' 30)
  'f.g.e'⎕WC'Edit' ⋄ f.g.Input←f.g.e
  'f.b'⎕WC'Button'('Posn' 30 0)('Size' 9 9)('Accelerator' 123 0)('Event' 'Select' 'Tell')
∇
∇ Tell message
  (⊂⍕f.e.Value f.g.Values)⎕NPUT'told'
∇
"""


class FieldsTest(DesktopTest):
    def locale(self, name):
        """It is made here; its charset is the part behind the dot."""
        country, charset = name.split(".")
        subprocess.run(["localedef", "-i", country, "-f", charset, self.folder / name], check=True)
        return {"LOCPATH": str(self.folder), "LC_ALL": name}

    def test_what_is_typed_is_the_value_or_bad(self):
        heading, *rows = (line.split() for line in TYPED.strip().splitlines())
        lines = "".join(f"'{field}'Typed'{keys.replace('_', ' ')}'\n" for field, keys, *_ in rows)
        for place, name in enumerate(heading[2:], 2):
            said = self.run_script(TYPE + lines, env=self.locale(f"{name}.UTF-8")).splitlines()
            for row, answer in zip(rows, said, strict=True):
                wanted = row[place] if row[place] == "bad" else f"{row[place]} 1"
                self.assertEqual(" ".join(answer.split()), wanted, (name, *row[:2]))

    def test_a_saved_value_is_the_same_elsewhere(self):
        heading, *rows = (line.split() for line in SAVED.strip().splitlines())
        fields = "".join(f"'f.{field}'⎕WC'{kind}'('FieldType' '{field}')('Value' {value}) ⋄ "
                         for kind, field, value, *_ in rows)
        self.run_script(f"'f'⎕WC'Form' ⋄ {fields}⎕SAVE'w'", env=self.locale("de_DE.UTF-8"))
        shown = "".join(f"⎕←f.{field}.Value,⊂f.{field}.{'Caption' if kind == 'Label' else 'Text'}\n"
                        for kind, field, *_ in rows)
        for place, name in enumerate(heading[3:], 3):
            said = self.run_script(f"⎕PP←17 ⋄ ⎕CY'w'\n{shown}", env=self.locale(f"{name}.UTF-8"))
            wanted = [[row[2], row[place].replace("_", " ")] for row in rows]
            self.assertEqual([line.split(maxsplit=1) for line in said.replace(" \n", "\n").splitlines()], wanted, name)

    def test_what_a_program_writes_is_no_other_number(self):
        said = self.run_script(TYPE + "New'Numeric' ⋄ f.e.Text←'3.5' ⋄ ⎕←f.e.Value≡⍬", env=self.locale("de_DE.UTF-8"))
        self.assertEqual(said, "1\n")

    def test_pasted_numbers_have_the_marks_of_the_locale(self):
        for name, text in ("en_IN", "12,34,567.5"), ("fr_FR", "1\u00A0234\u202F567,5"), ("de_CH", "1''234''567.5"):
            said = self.run_script(f"⎕PP←17 ⋄ 'c'⎕WC'Clipboard'('Text' '{text}') ⋄ ⎕←2200⌶0",
                                   env=self.locale(f"{name}.UTF-8"))
            self.assertEqual(said, "1234567.5\n", name)

    def test_each_category_of_the_locale_counts_by_itself(self):
        as_from_elsewhere = {**self.locale("de_DE.UTF-8"), "LC_ALL": "", "LANG": "de_DE.UTF-8", "LC_CTYPE": "UTF-8"}
        self.assertEqual(self.run_script(TYPE + "'Numeric'Typed'3,5'", env=as_from_elsewhere).splitlines()[-1], "3.5 1")

    def test_months_have_their_names(self):
        for name, typed, shown in (("tr_TR.ISO-8859-9", "31 Aralık 2025", "Çarşamba 31 Aralık 2025"),
                                   ("pl_PL.UTF-8", "31 grudzień 2025", "środa 31 grudnia 2025")):
            said = self.run_script(f"{TYPE}'LongDate'Typed'{typed}' ⋄ f.e.Value←46021 ⋄ f.e.Text", env=self.locale(name))
            self.assertEqual(said, f"46021 1\n{shown}\n")

    def told_of(self, copied, locale):
        """The Values of a field and a Grid into which a text of the log has been pasted."""
        (self.folder / "form").write_text(FORM)
        self.session = self.start("+s", env={**self.desktop.env, **self.locale(locale), "HOME": str(self.folder)})
        log = self.desktop.window("CLEAR WS - Zalvor Tembor-64")
        subprocess.run(["xclip", "-selection", "clipboard"], input="_←2 ⎕FIX'file://form' ⋄ Open", text=True, env=self.desktop.env)
        self.desktop.keys("ctrl+v", "Return")
        fields = self.desktop.do("search", "--sync", "--onlyvisible", "--name", "^Fields$")
        self.desktop.do("windowactivate", log)
        self.desktop.window("CLEAR WS - Zalvor Tembor-64")
        self.desktop.type(copied)
        self.desktop.keys(*["shift+Left"] * len(copied), "ctrl+c")
        self.desktop.do("windowactivate", fields)
        self.desktop.window("Fields")
        self.desktop.click(fields, 40, 10)
        self.desktop.keys("ctrl+v")
        self.desktop.click(fields, 20, 60)
        self.desktop.keys("ctrl+v", "F12")
        return self.written("told").split()

    def test_a_number_of_the_log_is_the_same_in_a_field(self):
        self.assertEqual(self.told_of("1.234", "de_DE.UTF-8"), ["1.234", "1.234"])

    def test_a_formatted_number_of_the_log_is_one_where_it_looks_so(self):
        self.assertEqual(self.told_of("1,234.5", "en_US.UTF-8"), ["1234.5", "1234.5"])
