      'f'⎕WC'Form'('Coord' 'Pixel')('Size' 300 400) ⋄ place←{↑⍵.(Posn,Size)}
      'f.t'⎕WC'ToolControl'('ShowCaptions' 0) ⋄ 'f.old'⎕WC'ToolBar' ⋄ 'f.side'⎕WC'ToolBar'('Align' 'Left') ⋄ 'f.m'⎕WC'MDIClient'
      f.t.(Style Divider MultiLine ShowDropDown Transparent ButtonsAcceptFocus)
 FlatButtons  1 0 1 0 0
      place f.(t old side m) ⍝ without buttons it keeps its size
 0  0  30 400
30  0  30 400
60  0 240  30
60 30 240 370
      'f.i'⎕WC'ImageList'('Size' 32 32) ⋄ 'f.i.'⎕WC'Bitmap'('CBits'(32 64⍴255)) ⋄ f.t.ImageListObj←'f.i'
      'f.t.a'⎕WC'ToolButton' '&Open'('ImageIndex' 2) ⋄ 'f.t.s'⎕WC'ToolButton'('Style' 'Separator')
      'f.t.d'⎕WC'ToolButton'('Style' 'DropDown') ⋄ 'f.t.e'⎕WC'Edit'('Size' 20 100) ⋄ 'f.t.z'⎕WC'ToolButton'
      place f.(t old side m),f.t.(a s d e z) ⍝ the bars behind it, and the MDIClient, have given way
 0   0  46 400
46   0  30 400
76   0 224  30
76  30 224 370
 3   1  42  42
 3  43  42   8
 3  51  42  56
14 109  20 100
 3 211  42  42
      f.t.e.Size←60 50 ⋄ f.t.s.Visible←0 ⋄ f.t.z.Posn←9 9 ⋄ place f.t.(s e z)
0   0  0  0
3 101 42 50
3 153 42 42
      f.t.MultiLine←1 ⋄ f.Size←300 160 ⋄ place f.(t old t.z)
 0 0 88 160
88 0 30 160
45 1 42  42
      ⎕EX'f.t.e' ⋄ place f.(t old t.z)
 0  0 46 160
46  0 30 160
 3 99 42  42
      f.Size←300 400 ⋄ f.t.ShowCaptions←1 ⋄ ×f.t.a.Size-42 ⋄ f.t.Style←'List' ⋄ ×f.t.a.Size-42
1 1
0 1
      ⎕EX'f.i' ⋄ f.t.ShowCaptions←0 ⋄ 'f.t.z.b'⎕WC'Bitmap'('CBits'(20 20⍴0)) ⋄ f.t.z.Size ⍝ a picture of its own
30 30
      'f.old.a'⎕WC'Button'('Size' 22 40) ⋄ 'f.old.b'⎕WC'Button'('Size' 22 40) ⋄ place f.old.(a b)
2  2 22 40
2 41 22 40
      'g'⎕WC'Form'('Coord' 'Pixel')('Size' 300 400) ⋄ 'g.t'⎕WC'ToolControl'('ShowCaptions' 0)('ButtonsAcceptFocus' 1)
      'abcdep'{('g.t.',⍺)⎕WC'ToolButton'('&',⍺)('Style'⍵)}¨'Radio' 'Radio' 'Check' 'Radio' 'Radio' 'Push'
      states←{g.t.(a b c d e p).State}
      g.t.(a b d).State←1 ⋄ states 0 ⍝ a run of radio buttons ends at another style
0 1 0 1 0 0
      mouse←{_←1 ⎕NQ g.t ⍺,(5+⍵.Posn),1 0}
      click←{_←'MouseDown'mouse ⍵ ⋄ _←'MouseUp'mouse ⍵ ⋄ states 0}
      ↑click¨g.t.(a c e p c)
1 0 0 1 0 0
1 0 1 1 0 0
1 0 1 0 1 0
1 0 1 0 1 0
1 0 0 0 1 0
      g.t.b.Active←0 ⋄ click g.t.b
1 0 0 0 1 0
      'MouseDown'mouse g.t.c ⋄ 'MouseUp'mouse g.t.p ⋄ states 0 ⍝ released elsewhere
1 0 0 0 1 0
      g.t.p.onSelect←1 ⋄ _←click g.t.p ⋄ ⊢⎕DQ g
 #.g.t.p  Select 
      _←1 ⎕NQ g.t.c'MouseDown',(5+g.t.c.Posn),1 0 ⋄ 'MouseUp'mouse g.t.c ⋄ states 0
1 0 1 0 1 0
      'g.e'⎕WC'Edit' ⋄ 2030⌶g.e 0 1 ⍝ each button that can be pressed has its turn
 #.g.e  #.g.t.a  #.g.t.c  #.g.t.d  #.g.t.e  #.g.t.p 
      _←1 ⎕NQ g.e'KeyPress' 'd' 100 68 4 ⋄ states 0 ⍝ with Alt
1 0 1 1 0 0
      g.t.ButtonsAcceptFocus←0 ⋄ 2030⌶g.e 0 1
 #.g.e 
      g.t.p.onSelect←'⍎⎕EX''g.t''' ⋄ g.Event←1001 1 ⋄ _←click g.t.p ⋄ ⎕NQ g 1001 ⋄ ⎕DQ g ⋄ ⎕WN'g'
 g.e 
      'g.t'⎕WC'ToolControl' ⋄ 'g.t.m'⎕WC'MenuBar' ⋄ 'g.t.z'⎕WC'ToolButton' ⋄ at←g.t.z.Posn
      'g.t.m.file'⎕WC'Menu' '&File' ⋄ 'g.t.m.go'⎕WC'MenuItem' '&Go'('Event' 'Select' 1) ⋄ ×g.t.z.Posn-at
0 1
      _←1 ⎕NQ g.e'KeyPress' 'g' 103 71 4 ⋄ ⊢⎕DQ g
 g.t.m.go  Select 
      g.t.m.Visible←0 ⋄ g.t.z.Posn-at
0 0
      'h'⎕WC'Form'('Coord' 'Pixel')('Size' 300 400) ⋄ 'h.c'⎕WC'CoolBar' ⋄ 'h.below'⎕WC'ToolBar'
      'h.c.a'⎕WC'CoolBand'('Size' 50 100) ⋄ 'h.c.b'⎕WC'CoolBand'('NewLine' 0)('Index' 9) ⋄ 'h.c.c'⎕WC'CoolBand'
      h.c.(VariableHeight BandBorders FixedOrder),h.c.a.(NewLine GripperMode ChildEdge)
1 0 0 1  Always  0
      place h.(c below),h.c.(a b c)
 0   0 90 400
90   0 30 400
 0   0 50 100
 0 100 50 300
50   0 40 400
      'h.c.a.t'⎕WC'ToolControl'('Divider' 0) ⋄ 'h.c.a.t.x'⎕WC'ToolButton'('Style' 'Check') ⋄ 'h.c.a.t.x.b'⎕WC'Bitmap'('CBits'(20 20⍴0))
      'h.c.b.e'⎕WC'Edit'('Size' 20 80) ⋄ 'h.c.c.e'⎕WC'Edit'('Size' 24 80) ⋄ h.c.a.t.x.State←1
      place h.(c below),h.c.(a a.t b b.e c c.e)
 0   0 56 400
56   0 30 400
 0   0 32 100
 0  10 32  90
 0 100 32 300
 6  10 20 290
32   0 24 400
 0  10 24 390
      h.c.(VariableHeight BandBorders)←0 1 ⋄ h.c.c.(ChildEdge GripperMode)←1 'Never' ⋄ h.Size←300 500 ⋄ place h.c.(b c c.e)
 0 102 32 398
34   0 32 500
 4   0 24 498
      h.c.c.Visible←0 ⋄ h.c.c.e.Visible ⋄ place h.(c below)
0
 0 0 32 500
32 0 30 500
      h.c.c.Index←¯5 ⋄ h.c.(a b c).Index ⋄ h.c.c.(Visible e.Visible) ⋄ ⎕WN'h.c' ⍝ a band that is moved shows
2 3 1
1 1
 h.c.c  h.c.a  h.c.b 
      h.c.b.e.Visible←0 ⋄ h.c.b.Visible ⋄ h.c.b.Visible←1
0
      h.c.a.Size←10 10
DOMAIN ERROR
»      h.c.a.Size←10 10
»                ∧
      'h.c.a.t.e'⎕WC'Edit'('Size' 20 30) ⋄ was←place h.(c below),h.c.(a a.t a.t.x a.t.e b b.e c c.e)
      h.Coord←'Prop' ⋄ _←0 ⎕SAVE'bars'
      )CLEAR
clear ws
      ⎕LOAD'bars'
      h.Coord←'Pixel' ⋄ was≡place h.(c below),h.c.(a a.t a.t.x a.t.e b b.e c c.e) ⋄ h.c.(a b c).Index ⋄ h.c.a.t.x.State
1
2 3 1
1
      _←⎕FX'die m' '⎕EX''h.c''' ⋄ h.below.onConfigure←'die' ⋄ ⎕EX'h.c.c' ⋄ ⎕WN'h'
 h.below 
      'h.v'⎕WC'CoolBar'('Align' 'Right') ⋄ 'h.v.a'⎕WC'CoolBand' ⋄ 'h.v.a.t'⎕WC'ToolControl'('Divider' 0)
      'h.v.a.t.x'⎕WC'ToolButton' ⋄ 'h.v.a.t.x.b'⎕WC'Bitmap'('CBits'(20 20⍴0)) ⋄ 'h.v.a.t.y'⎕WC'ToolButton' ⋄ place h.v,h.v.a.(t t.x t.y)
62 468 238 32
10   0 228 32
 1   1  30 30
31   1  30 30
      {_←'b'⎕WC'Bitmap'(''⍵) ⋄ b.Size÷16}¨'TB_HOT' 'bm_trace' 'Explorer' 'CLASSES' ⍝ the system's own pictures
 1 26  1 27  1 14  1 13 
      'i'⎕WC'ImageList'('Size' 24 24) ⋄ 'i.'⎕WC'Bitmap'('' 'BM_TRACE') ⋄ i.ImageCount
27
      'c'⎕WC'Cursor'('' 'NOENTRY') ⋄ c.HotSpot ⋄ 'c'⎕WC'Icon'('' 'aplIcon') ⋄ c.Size ⋄ 256 256 256⊤c.CBits[4;4]
16 16
32 32
63 134 216
      'b'⎕WC'Bitmap'('' 'NONE')
DOMAIN ERROR: Unable to open file
»      'b'⎕WC'Bitmap'('' 'NONE')
»         ∧
⍝ A bar that is hidden or destroyed leaves no gap.
      'f'⎕WC'Form'('Coord' 'Pixel')('Size' 300 400) ⋄ 'f.a'⎕WC'ToolControl' ⋄ 'f.b'⎕WC'ToolBar' ⋄ 'f.s'⎕WC'StatusBar'
      'f.v'⎕WC'ToolBar'('Align' 'Left') ⋄ 'f.m'⎕WC'MDIClient' ⋄ was←place f.(b v m)
      f.(a s).Visible←0 ⋄ place f.(b v m)
 0  0  30 400
30  0 270  30
30 30 270 370
      f.(a s).Visible←1 ⋄ was≡place f.(b v m)
1
      ⎕EX'f.a' ⋄ place f.(b v m)
 0  0  30 400
30  0 246  30
30 30 246 370
      f.v.onConfigure←'die' ⋄ _←⎕FX'die m' '⎕EX''f''' ⋄ f.b.Visible←0 ⋄ ⎕NC'f'
0
⍝ Buttons that were added one by one lie where a new layout puts them.
      ⎕RL←17 ⋄ pick←{(?≢⍵)⊃⍵} ⋄ 'i'⎕WC'ImageList'('Size' 24 24) ⋄ 'i.'⎕WC'Bitmap'('CBits'(24 24⍴0))
      add←{⍎('f.t.b',⍕⍵)⎕WC'ToolButton'((?9)⍴'W')('Style'(pick'Push' 'Separator' 'DropDown'))('ImageIndex'(1=?4))('Visible'(1≠?5))}
      bar←{'f.t'⎕WC'ToolControl'('Align'(pick'Top' 'Left'))('Style'(pick'List' 'Buttons'))('MultiLine'(pick 0 1))('ImageListObj' 'i')}
      same←{_←bar 0 ⋄ all←f.t,add¨⍳?12 ⋄ was←place all ⋄ f.t.ShowCaptions←1 ⋄ was≡place all}
      'f'⎕WC'Form'('Coord' 'Pixel')('Size' 300 400) ⋄ ∧/same¨⍳12
1
