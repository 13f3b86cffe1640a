"""A Grid under a long run of random methods, keys and clicks with odd arguments: it never crashes, its arrays keep
agreeing, and Undo brings back what a method has changed."""
from harness import ProgramTest

RUN = """⎕RL←SEED 1
'f'⎕WC'Form'('Coord' 'Pixel')('Size' 300 500)('Event' 999 1) ⋄ 'f.g'⎕WC'Grid'(4 3⍴⍳12)(0 0)(120 300) ⋄ g←f.g
'f.g.e'⎕WC'Edit' ⋄ 'f.g.n'⎕WC'Edit'('FieldType' 'Numeric') ⋄ 'f.g.b'⎕WC'Button'('Style' 'Check') ⋄ 'f.g.c'⎕WC'Combo'('aa' 'bb')
'f.e'⎕WC'Edit' ⋄ g.Input←g.(e n b c),f.e ⋄ 1 ⎕NQ g'GotFocus'
Any←{⊃⍵[?≢⍵]}
odd←(⊂¨12⍴⍳4),0 ¯1 ¯2 ¯3 40 1E9 2147483647 ¯2147483648 0.5 ⍬ '' 'text'(1 1)(2 2)(3 1)(2 2⍴1 2)(2 2⍴'ab' 1)(⍳3)((2 2⍴5)1)⎕NULL
methods←150 151 152 153 154 155 156 158 159 161 163 165 170 171 173 174 175 176 177 178 190 191 192 193 195 200 201
methods,←220 221 222 223 224 225 226 227 302 304
keys←'LC' 'RC' 'UC' 'DC' 'HT' 'TH' 'ER' 'EP' 'US' 'DS' 'UL' 'DL' 'LL' 'RL' 'Rc' 'Dc' 'CP' 'CT' 'PT' 'DI' 'x' '7' ' '
names←'Values' 'CellTypes' 'CellSet' 'CellHeights' 'CellWidths' 'RowTitles' 'ColTitles' 'RowTreeDepth' 'ColTitleDepth'
names,←'RowTitleDepth' 'SelItems' 'CurCell' 'Index' 'ShowInput' 'AutoExpand' 'AlignChar' 'RowTitleFCol' 'ResizeCols' 'RowLineTypes'
values←odd,(0 0⍴0)(0 2⍴⊂'')(9 6⍴⍳5)(5 4⍴'abc')(6 3⍴1 'two'(2 2⍴3))(0 1 2 1 0 1)('a' 'bc' 'd')((1 1)(3 2))'.'
Method←{0::0 ⋄ _←2 ⎕NQ g(Any methods),Any¨(?6)⍴⊂odd ⋄ 0}
Set←{0::0 ⋄ _←g.⎕WS(Any names)(Any values) ⋄ 0}
Key←{0::0 ⋄ _←1 ⎕NQ(2 ⎕NQ'.' 'GetFocus')'KeyPress'(Any keys) ⋄ 0}
Click←{_←{1 ⎕NQ g ⍵,(?120 300),1,¯1+?4}¨'CellDown'(Any'CellUp' 'CellDblClick') ⋄ 0}
Paint←{_←2 ⎕NQ g'Expose' 0 0 120 300 ⋄ 0}
Undone←{was←g.(Values CellSet) ⋄ 0∊⍴⊃was:1 ⋄ _←2 ⎕NQ g,Any(154,?5)(155,?5)(152,?5)(153,?5)(,193)(177 1,?5) ⋄ _←g.Undo 1 ⋄ was≡g.(Values CellSet)}
Sound←{shape←⍴g.Values ⋄ (shape≡⍴g.CellSet)∧(shape≡≢¨g.(CellHeights CellWidths))∧∧/∊g.(CurCell Index)≤⊂1⌈shape}
Step←{_←(Method 0)(Method 0)(Method 0)(Set 0)(Key 0)(Key 0)(Click 0)(Paint 0) ⋄ (Sound 0)∧Undone 0}
⎕←+/~Step¨⍳STEPS
"""


class GridSweep(ProgramTest):
    def test_random_work(self):
        for seed, steps, env in (1, 2000, {}), (3, 25, {"ZALVOR_STRESS": "1"}):
            with self.subTest(seed):
                script = RUN.replace("SEED", str(seed)).replace("STEPS", str(steps))
                self.assertEqual(self.run_script(script, env=env).strip(), "0")
