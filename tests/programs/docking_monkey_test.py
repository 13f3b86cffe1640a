"""Forms are docked, floated, split, copied and destroyed at random, also by the callbacks of all that."""
from harness import PATIENCE, ProgramTest

MONKEY = """
'.'⎕WS'Coord' 'Pixel'
names←'aa' 'bb' 'cc' 'dd' 'ee'
pick←{(?≢⍵)⊃⍵}
corner←{⍵≡#:0 0 ⋄ ⍵.Type≡'Form':⍵.Posn ⋄ ⍵.Posn+∇ ⍵.##}
mouse←{o e←⍺ ⋄ 1:_←(pick 1 1 1 0)⎕NQ o e,((2↑⍵)-corner o),1,2↓3↑⍵}
∇ all←Tree o;c
 all←⍬
 :For c :In ⎕WN o ⋄ all,←c,Tree c ⋄ :EndFor
∇
∇ r←Of t
 r←Tree # ⋄ →(0=≢r)/0 ⋄ r←({(⊂⍵.Type)∊t}¨r)/r
∇
∇ r←Spot;o
 o←pick Of'Form' 'SubForm' 'CoolBar'
 r←(corner o)+⌊o.Size×pick(.5 .03)(.5 .97)(.03 .5)(.97 .5)(.5 .5)(3 3)
∇
∇ r←Meddle m
 r←m
 :If m[2]≡⊂'DockEnd' ⋄ ends+←1 ⋄ :EndIf
 →(depth>2)/0
 depth+←1
 :Trap 0
 :Select ?rate
 :Case 1 ⋄ r←0
 :Case 2 ⋄ r[?≢r]←⊂pick ⍬ '' # (1E300 ¯1E300 5 5)(0 0 0 0)(4⍴1J2)'Top' 'Left' 3 12 (⊂⊂1 2) ⎕NULL(4⍴2E9)(¯2E9 ¯2E9 4E9 4E9)
 :CaseList 3 4 5 ⋄ Act
 :Case 6 ⋄ Kill{9=⎕NC'⍵':⍵ ⋄ ⍎⍵}⊃m
 :EndSelect
 :EndTrap
 depth-←1
∇
∇ Kill o
 →(o.Type≡'Timer')/0
 :Select ?3
 :Case 1 ⋄ {}2 ⎕NQ o'Close'
 :Case 2 ⋄ {}⎕EX⍕o
 :Case 3 ⋄ (⍕o)⎕WC'Form'
 :EndSelect
∇
events←'Event'('DockStart' 'DockMove' 'DockRequest' 'DockAccept' 'DockEnd' 'DockCancel' 'Configure' 'Create' 'Close' 'GotFocus' 'LostFocus' 'StateChange')'#.Meddle'
∇ New n
 n ⎕WC'Form'n(?600 900)(100+?300 300)('Dockable' 'Always')('DockShowCaption' 0)('DockChildren'names)('UndocksToRoot'(3>?3))events
 (n,'.e')⎕WC'Edit'('Event'('Configure' 'LostFocus' 'GotFocus')'#.Meddle')
 :Select ?6
 :Case 1 ⋄ (n,'.bar')⎕WC'CoolBar'('DockChildren'names)('Align'(pick'Top' 'Left'))('Event'('DockMove' 'DockAccept' 'Configure')'#.Meddle')
 :Case 2 ⋄ (n,'.',pick names)⎕WC'SubForm'('Dockable' 'Always')('DockShowCaption' 0)events
 :Case 3 ⋄ (n,'.m')⎕WC'MDIClient' ⋄ (n,'.m.',pick names)⎕WC'SubForm'('Dockable' 'Always')('DockShowCaption' 0)events
 :Case 4 ⋄ (n,'.mb')⎕WC'MenuBar' ⋄ (n,'.mb.i')⎕WC'Menu' 'x' ⋄ (n,'.sb')⎕WC'StatusBar'
 :EndSelect
∇
∇ Act;o;p;k
 :Trap 0
 k←?24
 :If (k≤2)∨3>≢Of'Form' 'SubForm' ⋄ New pick names ⋄ →0 ⋄ :EndIf
 o←pick Of'Form' 'SubForm' 'CoolBand'
 :Select k
 :Case 3 ⋄ Kill pick Tree #
 :Case 4 ⋄ o.State←¯1+?3
 :Case 5 ⋄ o.Size←?500 500
 :Case 6 ⋄ o.Dockable←pick'Always' 'Never' 'Disabled' 'Always'
 :Case 7 ⋄ o.Visible←3>?3
 :Case 8 ⋄ ((⍕o),'.s',⍕?3)⎕WC'Splitter'(pick ⎕WN o)(pick ⎕WN o)('Style'(pick'Horz' 'Vert'))('Event' 'All' '#.Meddle')
 :Case 9 ⋄ (pick Of,⊂'Splitter').Posn←?300 300
 :Case 10 ⋄ :If 40>≢Tree # ⋄ (pick names)⎕WC o ⋄ :EndIf
 :Case 11 ⋄ :If 40>≢Tree # ⋄ (pick names)⎕WC 0(220⌶)1(220⌶)o ⋄ :EndIf
 :Case 12 ⋄ {}1 ⎕NQ o'KeyPress' 'EP'
 :Case 13 ⋄ {}2 ⎕NQ o.e'GotFocus'
 :Else
  p←Spot ⋄ o'MouseDown'mouse 5+corner o ⋄ o'MouseMove'mouse p ⋄ o'MouseUp'mouse p
 :EndSelect
 :EndTrap
∇
∇ Run n;i
 depth←ends←0
 :For i :In ⍳n
  Act
  :Trap 0 ⋄ 'stop'⎕WC'Timer' 1000000('Event' 1001 1) ⋄ ⎕NQ'stop' 1001 ⋄ {}⎕DQ # ⋄ :EndTrap
  {}⎕EX'stop' ⋄ depth←0
 :EndFor
 'dragged',⍕10<ends
∇
"""


class DockingMonkeyTest(ProgramTest):
    def test_nothing_crashes_or_hangs(self):
        for seed, rate in (227, 50), (229, 30), (102, 10):  # a callback meddles 6 times in `rate`
            with self.subTest(seed=seed):
                output = self.run_script(f"{MONKEY}⎕RL←{seed} 1 ⋄ rate←{rate} ⋄ Run 600", timeout=PATIENCE)
                self.assertEqual(output.split()[-1], "dragged1")
