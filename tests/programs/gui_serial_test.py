"""GUI objects in the serialised form: they come back as a plain copy does, and forged bytes do no harm."""
from gui_sweep_test import NEEDS
from harness import TOP, ProgramTest

COMPARE = """
Try←{0::⎕EN ⋄ 0⊣⍺ ⍺⍺ ⍵}
Make←{⍺ ⎕WC ⍵}
∇ all←Tree object;child
  all←,object
  :For child :In ⎕WN object ⋄ all,←Tree child ⋄ :EndFor
∇
∇ values←Shown object;name
  values←⍬
  :For name :In (object ⎕WG'PropList')~'Handle' 'FireOnce' 'SocketNumber' 'LocalPort' 'TextSize'
      :Trap 0 ⋄ values,←⊂(object ⎕WG'Type')name(,⍕object ⎕WG name) ⋄ :EndTrap
  :EndFor
∇
∇ Compare name;kept;expected;found
  kept←⎕OR name ⋄ ⎕EX name
  name ⎕WC kept ⋄ expected←⊃,/Shown¨Tree⍎name ⋄ ⎕EX name
  name ⎕WC 0(220⌶)1(220⌶)kept ⋄ found←⊃,/Shown¨Tree⍎name ⋄ ⎕EX name
  :If found≢expected ⋄ ⎕←'differs'(≢expected)(≢found)(3↑expected~found)(3↑found~expected) ⋄ :EndIf
  compared+←≢expected
∇
compared←0
"""

EVERY_CLASS = """
∇ Fill parent;class;object
  :For class :In (parent ⎕WG'ChildList')~'OCXControl' 'NameSpace' 'Printer'
      object←parent,'.',class,'1'
      :If ~(⊂class)∊seen
      :AndIf 0=object Make Try(⊂class),(needs,⊂⍬)⊃⍨needy⍳⊂class
          seen,←⊂class ⋄ Fill object
      :EndIf
  :EndFor
∇
seen←⍬ ⋄ 'f'⎕WC'Form' ⋄ Fill'f'
"""

FORGE = """
'f'⎕WC'Form'('Event' 'Close' '⍎1')('Event' 'Select' 'go' 7) ⋄ 'f.'⎕WC'Timer' ⋄ 'f.b'⎕WC'Bitmap'('CBits'(2 2⍴⍳4))
'f.l'⎕WC'List'('ab' 'cd')('SelItems' 0 1) ⋄ 'f.m'⎕WC'MenuBar' ⋄ 'f.m.i'⎕WC'MenuItem' 'x'('BtnPix' 'f.b')
'f.g'⎕WC'Grid'(2 2⍴⍳4)('CurCell' 2 2) ⋄ f.g.AddComment 1 1 'a' ⋄ {}f.g.LockRows 1 ⋄ bytes←1(220⌶)f ⋄ ⎕EX'f'
∇ made←Forge count;forged
  made←0 ⋄ ⎕RL←1
  :While 0≤count←count-1
      forged←bytes ⋄ forged[8×?2⍴⌊(¯1+≢bytes)÷8]←0 ⋄ forged[3+8×?⌊(¯3+≢bytes)÷8]←¯3+?40
      :Trap 0 ⋄ 'f'⎕WC 0(220⌶)forged ⋄ made+←1 ⋄ :EndTrap
      ⎕EX'f'
  :EndWhile
∇
'made',⍕0<Forge 1500"""


class SerialisedObjectsTest(ProgramTest):
    maxDiff = None

    def assert_alike(self, lines):
        output = self.run_script(COMPARE + lines + "\n'compared',⍕500<compared", env={"QTWEBENGINE_DISABLE_SANDBOX": "1"})
        self.assertEqual(output.strip(), "compared1")

    def test_every_class(self):
        needy, needs = " ".join(f"'{name}'" for name in NEEDS), "".join(f"(1↓0 {recipe})" for recipe in NEEDS.values())
        self.assert_alike(f"needy←{needy} ⋄ needs←{needs}" + EVERY_CLASS + "Compare'f'")

    def test_the_pages_of_the_gallery(self):
        self.assert_alike("".join(f"""
            'f'⎕WC'Form'('Coord' 'Pixel') ⋄ 'f.p'⎕WC'SubForm'('Size' 400 600)
            page←⍎⊃2 ⎕FIX'file://{page}' ⋄ page.Build f.p ⋄ Compare'f'"""
                                  for page in sorted((TOP / "examples/gallery").glob("*.apln"))))

    def test_forged_bytes(self):
        self.assertEqual(self.run_script(FORGE).split()[-1], "made1")
