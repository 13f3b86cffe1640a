"""Every property of every class that can be made is given values of wrong types, ranks and lengths. Whatever is
refused must be refused with an ordinary error and leave the object as it was. New classes join by themselves."""
from harness import ProgramTest

# What a class needs before it can be made.
NEEDS = {
    "Poly": "(2 2⍴10 10 20 20)", "Marker": "(10 10)", "Image": "(10 10)", "Text": "'a'(10 10)",
    "Circle": "(10 10)5", "Ellipse": "(10 10)(5 5)", "Rect": "(10 10)(5 5)",
    "Printer": "'PDF,out.pdf'", "Bitmap": "''(16 16⍴0 1)", "TCPSocket": "'127.0.0.1' 0",
    "OCXClass": "'zalvor.Own'",
}

# These take nonsense: any array is a value of theirs, or it is ignored, or it is judged when it is used.
TAKE_ANYTHING = "Data Value Array ConstructorArgs LastError TabObj MDIMenu MDIActive MDIActiveObject PageActive " \
                "PageActiveObject PaperSizes PaperSources Resolutions Docked AutoBrowse CEFVersion"

SWEEP = """
names classes access←2031⌶5
nonsense←(2 2 2⍴0J1)(2 1 2⍴'ab'(⊂⍳2))(99⍴⊂2 2⍴0.5 'x')
odd←⍬ ''(0⍴⊂'')(0 0⍴0)(0 3⍴'')(0⍴#)¯1 0.5 1 70000 1E300 ¯1E300 0J1 'x' 'no such word'(,2)(1 2)(¯1 1E10)(⍳3)(⍳4)(⍳9)
odd,←(2 2⍴1)(2 2⍴'a')(⊂1 2)(⊂'ab')(⊂⊂'ab')('ab' 'cd')('ab' 1)('a' 1)(⍬ ⍬)(1(2 3))(4⍴⊂'')⎕NULL(⎕NS'')(2⍴⎕NULL)

Try←{0::⎕EN ⋄ 0⊣⍺ ⍺⍺ ⍵}
Set←{⍎'⍺ ⎕WS ⍵ ⋄ 0'}
Make←{⍺ ⎕WC ⍵}
Recipe←{(⊂⍵),(needs,⊂⍬)⊃⍨needy⍳⊂⍵}

∇ fault Say about
  ⎕←fault,': ',,⍕about
∇

∇ Sweep(object class);allowed;readable;before;name;value;error;Was
  allowed←access[;classes⍳⊂class]
  readable←{⍵/⍨0=object∘(⎕WG Try)¨⍵}(2≤4|allowed)/names
  readable~←⊂'FireOnce' ⍝ a tick changes it
  Was←{(⊂⍵),object ⎕WG readable}
  :For name :In (0<allowed)/names
      :For value :In nonsense,odd
          before←Was ⍎object
          error←object Set Try⊂name value
          :If (error=0)∧(⊂value)∊nonsense
              :If ~(⊂name)∊free ⋄ 'taken'Say class name(⍴value) ⋄ :EndIf
          :ElseIf ~error∊0 4 5 10 11 16
              'error'Say class name error(⍴value)
          :ElseIf error≠0
              :If before≢Was ⍎object ⋄ 'changed'Say class name(⍴value) ⋄ :EndIf
          :EndIf
      :EndFor
      :If ∨/8≤16|allowed/⍨names≡¨⊂name
      :AndIf ~(⊂name)∊free
          before←Was ⍎object
          :If ∨/0=object∘(Make Try)¨{(Recipe class),⊂name ⍵}¨nonsense ⋄ 'made'Say class name
          :ElseIf before≢Was ⍎object ⋄ 'replaced'Say class name ⋄ :EndIf
      :EndIf
  :EndFor
∇

∇ Below parent;class;object;error
  :For class :In (parent ⎕WG'ChildList')~'Session' 'OCXControl' 'OLEClient' ⍝ the last two need classes of other programs
      :If (⊂class)∊seen ⋄ :Continue ⋄ :EndIf
      object←parent,'.',class,'1'
      error←object Make Try Recipe class
      :If error∊10 16 ⋄ :Continue ⋄ :EndIf ⍝ it is not to be had here
      seen,←⊂class
      :If error≠0 ⋄ 'needs more'Say class ⋄ :Continue ⋄ :EndIf
      Below object
      Sweep object class
      ⎕EX object
  :EndFor
∇

seen←⍬
'own'⎕WC'Form' ⋄ 'own.Own'⎕WC'ActiveXControl'
Below'#'
Sweep'#' 'Root'
⎕←'swept',seen
"""


class Sweep(ProgramTest):
    maxDiff = None

    def test_wrong_values_change_nothing(self):
        tables = [
            "needy←" + " ".join(f"'{name}'" for name in NEEDS),
            "needs←" + "".join(f"(1↓0 {items})" for items in NEEDS.values()),
            f"free←' '(≠⊆⊢)'{TAKE_ANYTHING}'",
        ]
        output = self.run_script("\n".join(tables) + SWEEP, "StatusFlags=0", env={"QT_QPA_PLATFORM": "offscreen"})
        *faults, swept = output.splitlines()
        self.assertEqual(faults, [])
        self.assertIn("Timer", swept.split())
