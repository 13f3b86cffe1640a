"""A Grid under a long run of random methods, keys and clicks with odd arguments: it never crashes, its arrays keep
agreeing, and Undo brings back what a method has changed."""
from harness import ProgramTest

TOOLS = """∇Make
'f'⎕WC'Form'('Coord' 'Pixel')('Size' 300 500)('Event' 999 1) ⋄ 'f.g'⎕WC'Grid'(4 3⍴⍳12)(0 0)(120 300) ⋄ g←f.g
'f.g.e'⎕WC'Edit' ⋄ 'f.g.n'⎕WC'Edit'('FieldType' 'Numeric') ⋄ 'f.g.b'⎕WC'Button'('Style' 'Check') ⋄ 'f.g.c'⎕WC'Combo'('aa' 'bb')
'f.e'⎕WC'Edit' ⋄ g.Input←g.(e n b c),f.e ⋄ 1 ⎕NQ g'GotFocus'
∇
⎕RL←SEED 1 ⋄ Make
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
Whole←{,¨g.⎕WG'Values' 'CellSet' 'RowTreeDepth' 'CellHeights' 'ResizeCols' 'RowLineTypes' 'ColTitleDepth'}
Undone←{was←Whole 0 ⋄ 0∊⍴⊃was:1 ⋄ _←2 ⎕NQ g,Any(154,?5)(155,?5)(152,?5)(153,?5)(,193)(177 1,?5) ⋄ _←g.Undo 1 ⋄ was≡Whole 0}
Sound←{shape←⍴g.Values ⋄ (shape≡⍴g.CellSet)∧(shape≡≢¨g.(CellHeights CellWidths))∧∧/∊g.(CurCell Index)≤⊂1⌈shape}
Placed←{ ⍝ a row that is found at a pixel is found again at its own top
    0∊⍴g.Values:1
    row←⊃g.CellFromPoint(?120),0 ⋄ row<0:1
    place←g.GetCellRect row 1 ⋄ 0=⊃⊃⌽place:1
    row=⊃g.CellFromPoint(⊃⊃place),0
}
"""

RUN = TOOLS + """
Step←{_←(Method 0)(Method 0)(Method 0)(Set 0)(Key 0)(Key 0)(Click 0)(Paint 0) ⋄ (Sound 0)∧(Placed 0)∧Undone 0}
⎕←+/~Step¨⍳STEPS
"""

# Every event of the Grid and of its inputs may destroy or reshape them, also those that run in the midst of its work.
HARM = TOOLS + """
harms←'⎕EX''f.g''' '⎕EX''f''' '⎕EX''f.g.'',Any''enbc''' '⎕EX''f.e''' 'g.Values←(¯1+?4 4)⍴5' 'g.Size←?200 300' 'Method 0' 'Set 0'
Harm←{busy∨1≠?8:1≠?8 ⋄ #.busy←1 ⋄ _←{0::0 ⋄ ⍎'0⊣',⍵}Any harms ⋄ #.busy←0 ⋄ 1} ⋄ busy←0
Arm←{⍎'Make ⋄ (g,f.e,g.(e n b c)).Event←⊂''All'' ''#.Harm'' ⋄ 0'}
Try←{0::0 ⋄ ⍺⍺ 0} ⋄ Pump←{_←⎕NQ f 999 ⋄ ⎕DQ f}
Step←{_←{(9≠⎕NC'f.g')∨1=?20:Arm 0 ⋄ 0}Try 0 ⋄ _←(Method 0)(Set 0)(Key 0)(Key 0)(Click Try 0)(Paint Try 0)(Pump Try 0) ⋄ 9≠⎕NC'f.g':1 ⋄ Sound 0}
_←Arm 0 ⋄ ⎕←+/~Step¨⍳STEPS
"""


class GridSweep(ProgramTest):
    def sweep(self, script, steps, stressed_steps):
        for seed, count, env in (1, steps, {}), (3, stressed_steps, {"ZALVOR_STRESS": "1"}):
            with self.subTest(seed):
                text = script.replace("SEED", str(seed)).replace("STEPS", str(count))
                self.assertEqual(self.run_script(text, env=env).strip(), "0")

    def test_random_work(self):
        self.sweep(RUN, 5000, 20)

    def test_callbacks_that_do_harm(self):
        self.sweep(HARM, 1000, 6)
