⍝ A form takes half of the screen, in its middle, unless it is told otherwise.
      'f'⎕WC'Form' 'Hello' ⋄ f.(Caption Posn Size Coord State Visible)
 Hello  25 25  50 50  Inherit  0 1
      place←{_←'g'⎕WC'Form' ''('Coord' 'Pixel'),⍵ ⋄ ∊g.(Posn Size)}
      ↑place¨(,⊂'Size' 100 200)(,⊂'Posn' 0 0)(('Posn' 900 ⍬)('Size' ⍬ 20))(('Posn' 1.5 ¯2.5)('Size' 7 8))
490 860 100 200
  0   0 540 960
900 950 180  20
  2  ¯3   7   8
⍝ The title bar and the menus of a large one are on the screen, too.
      large←⊂'Size' 1060 2000 ⋄ bare←{⍵ 0}¨'Moveable' 'SysMenu' 'MaxButton' 'MinButton'
      ↑place¨(,large)(large,⊂'Posn' 0 ⍬)(large,bare)
38   0 1060 2000
 0   0 1060 2000
10 ¯80 1060 2000
      '.'⎕WG'Size' ⋄ '.'⎕WS'Coord' 'Pixel' ⋄ '.'⎕WG'Size' ⋄ f.Size ⋄ ⊃'.'⎕WG'DevCaps'
100 100
1080 1920
540 960
1080 1920
⍝ The same place in every system of coordinates; children that inherit follow.
      'f'⎕WC'Form' ''(10 20)(200 400) ⋄ 'f.s'⎕WC'SubForm' ''(50 100)(100 40)
      f.s.Coord←'Prop' ⋄ f.s.(Posn Size)
 25 25  50 10 
      f.s.Coord←'Inherit' ⋄ f.(YRange XRange)←(0 10)(¯1 1) ⋄ f.Coord←'User' ⋄ f.s.(Coord Posn Size)
 Inherit  2.5 ¯0.5  5 0.200000003 
      f.s.Posn←5 ⍬ ⋄ f.Coord←'Pixel' ⋄ f.s.(Posn Size)
 100 100  100 40 
      f.s.Coord←'User' ⋄ f.XRange←¯0.5 0.5 ⋄ f.s.Posn ⋄ f.s.Coord←'Pixel' ⋄ f.s.(Posn Size)
5 ¯0.5
 100 0  100 80 
      f.YRange←100 0 ⋄ 'f.u'⎕WC'SubForm' ''(100 0)(10 0.25)'User' ⋄ f.u.Coord←'Pixel' ⋄ f.u.(Posn Size)
 0 200  20 100 
      2034⌶150
100
      'f.d'⎕WC'SubForm' ''(10 1)(20 1)'ScaledPixel' ⋄ f.d.Size ⋄ f.d.Coord←'RealPixel' ⋄ f.d.(Posn Size) ⋄ 2034⌶100
20 1
 15 2  30 2 
150
⍝ Children keep their proportions without drifting, or their distance from the edges that they are attached to.
      'f'⎕WC'Form' ''(10 20)(200 400)
      pane←{('f.',⍺)⎕WC'SubForm' ''(20 40)(50 100),⍵}
      'a'pane⍬ ⋄ 'b'pane⊂'Attach' 'Top' 'Left' 'Bottom' 'Right' ⋄ 'c'pane⊂'Attach' 'Bottom' 'Right' 'Bottom' 'Right'
      'd'pane⊂'AutoConf' 2 ⋄ 'f.b.in'⎕WC'SubForm' ''(10 10)(10 10)
      all←{↑∊¨f.(a b c d b.in).(Posn Size)}
      f.Size←400 600 ⋄ all 0
 40  60 100 150
 20  40 250 300
220 240  50 100
 20  40  50 100
 50  30  50  30
      f.Size←7 13 ⋄ f.Size←0 0 ⋄ f.Size←200 400 ⋄ all 0
20 40 50 100
20 40 50 100
20 40 50 100
20 40 50 100
10 10 10  10
      f.AutoConf←1 ⋄ f.Size←300 500 ⋄ f.c.Posn ⋄ f.AutoConf←3 ⋄ f.Size←310 500 ⋄ f.c.Posn
20 40
30 40
⍝ A child's Configure callback sees its new place first, and may refuse it, change it or destroy things.
      ⎕FX'r←how fit m' '⎕←r←m' ':If how≡''no'' ⋄ r←0' ':ElseIf how≡''narrow'' ⋄ r[6]←5' ':Else ⋄ ⎕EX''f''' ':EndIf'
      'f'⎕WC'Form' ''(0 0)(100 200) ⋄ 'a'pane⊂'Event' 31 'fit' 'no' ⋄ 'b'pane⊂'Event' 'Configure' 'fit' 'narrow'
      f.Size←200 400 ⋄ f.(a b).(Posn Size)
 f.a  31 40 80 100 200
 f.b  Configure  40 80 100 200
  20 40  50 100    40 80  100 5  
      f.a.onConfigure←'fit' 'end' ⋄ 'f'⎕WS'Size' 50 50 ⋄ ⎕NC'f'
 #.f.a  Configure  10 10 25 25
 f.b  Configure  10 10 25 25
0
⍝ State: a maximised form fills the screen, and remembers where it was.
      'f'⎕WC'Form' ''(10 20)(270 480) ⋄ 'a'pane⍬
      f.State←2 ⋄ f.(Size a.Size) ⋄ f.Posn←1 2 ⋄ f.State←1 ⋄ f.State←0 ⋄ f.(Posn Size a.Size)
 1080 1920  200 400 
 1 2  270 480  50 100 
      ⎕FX'r←no m' '⎕←m ⋄ r←0' ⋄ ⎕FX'see m' '⎕←m'
      f.onStateChange←'no' ⋄ 1 ⎕NQ'f' 'StateChange' 2 ⋄ f.State
 #.f  StateChange  2
0
      f.(onStateChange onConfigure)←⊂'see' ⋄ 1 ⎕NQ'f' 'StateChange' 2 ⋄ f.State
 #.f  StateChange  2
 #.f  Configure  0 0 1080 1920
2
⍝ Events in the order in which they arose; Close can be refused.
      'f'⎕WC'Form' ''(10 20)(100 100)('Event'('Create' 'Configure' 'MouseDown')'see')('Event' 'Close' 'no')('Event' 999 1)
      ⎕NQ'f' 'Configure' 1 2 30 40 ⋄ ⎕NQ'f' 'MouseDown' 3 4 1 0 ⋄ ⎕NQ'f' 'Close' ⋄ ⎕NQ'f' 999 ⋄ ⊢⎕DQ'f'
 f  Create  1
 f  Configure  1 2 30 40
 f  MouseDown  3 4 1 0
 f  Close 
 f  999
      f.(Posn Size) ⋄ f.onClose←0 ⋄ ⎕NQ'f' 'Close' ⋄ ≢⎕DQ'f' ⋄ ⎕NC'f'
 1 2  30 40 
0
0
      'f'⎕WC'Form' ''(0 0)(100 200)('Event' 'Expose' 1) ⋄ f.Coord←'Prop' ⋄ ⊢⎕DQ'f'
 f  Expose  0 0 100 100
      {}f.Animate⍬ ⋄ f.Visible
0
⍝ Scroll bars lie outside Size, and their thumbs stay within Range.
      'f'⎕WC'Form' ''(0 0)(100 200)('VScroll' ¯1)('HScroll' ¯1)('Range' 50 20)('Step' 2 10 1 5) ⋄ f.(Size Thumb)
 100 200  1 1 
      {f.Thumb⊣2 ⎕NQ'f',⍥⊆⍵}¨('VScroll' 1 0)('VScroll' 2 0)('HScroll' 3 0)('VScroll' 0 99)('HScroll' ¯2 0)
 3 1  13 1  13 20  50 20  50 15 
      f.Range←10 10 ⋄ f.Thumb
10 10
      f.Thumb←11 1
DOMAIN ERROR
»      f.Thumb←11 1
»             ∧
      f.Range←0 10
DOMAIN ERROR
»      f.Range←0 10
»             ∧
      f.Sizeable←0
NONCE ERROR
»      f.Sizeable←0
»                ∧
      f.OnTop←2
DOMAIN ERROR
»      f.OnTop←2
»             ∧
⍝ A frame lies outside Size too, and inside the parent when the SubForm fills that.
      'f'⎕WC'Form' ''(0 0)(300 400) ⋄ 'f.s'⎕WC'SubForm'('Border' 1)('EdgeStyle' 'Groove') ⋄ f.s.(Posn Size)
 3 3  294 394 
      f.s.EdgeStyle←'None' ⋄ f.s.(Posn Size)
 3 3  294 394 
⍝ What Posn and Size leave open follows from the contents, and gives way to the parent's edges.
      'f'⎕WC'Form' ''(0 0)(300 400) ⋄ 'f.p'⎕WC'Button' 'Go' ⋄ 'f.c'⎕WC'Button' 'Go'('Style' 'Check')
      (f.p.Size-f.p.GetTextSize'Go')(f.c.Size-f.p.Size)(f.p.Posn≡⌊0.5×f.Size-f.p.Size)
 10 10  0 13  1
      'f.s'⎕WC'Static'(250 ⍬)(⍬ 500) ⋄ f.s.(Posn Size)
 250 ¯100  50 500 
      'f.d'⎕WC'Combo'('Size' 200 80) ⋄ was←f.d.Size ⋄ f.Size×←2 ⋄ (f.d.Size÷was),50>⊃was
1 2 1
⍝ Documents.
      'f'⎕WC'Form' ''(0 0)(300 400)('Event' 999 1) ⋄ 'f.m'⎕WC'MDIClient' ⋄ f.m.(Posn Size MDIActive)
 0 0  300 400   
      {('f.m.',⍵)⎕WC'SubForm'(,⍵)('Event'('MDIActivate' 'MDIDeactivate')'#.see')}¨'ab'
      run←{_←⎕NQ'f' 999 ⋄ _←⎕DQ'f'}
      run 0 ⋄ f.m.MDIActive
 f.m.a  MDIActivate   
 f.m.a  MDIDeactivate  f.m.b 
 f.m.b  MDIActivate  f.m.a 
#.f.m.b
      f.m.MDIActive←'#.f.m.a' ⋄ f.m.MDIActiveObject ⋄ run 0
#.f.m.a
 f.m.b  MDIDeactivate  f.m.a 
 f.m.a  MDIActivate  f.m.b 
      f.m.MDITile 0 ⋄ f.m.(a b).(Posn Size)
  23 4  273 192    23 204  273 192  
      f.m.MDITile 1 ⋄ f.m.(a b).(Posn Size)
  23 4  123 392    173 4  123 392  
      f.m.MDICascade ⋄ f.m.(a b).Posn
 49 30  23 4 
      f.m.a.State←2 ⋄ f.Size←600 800 ⋄ f.m.a.Size ⋄ f.m.b.Size
573 792
195 314
      ⎕EX'f.m.a' ⋄ f.m.(MDIActive b.State) ⋄ run 0
 #.f.m.b  2
 f.m.b  MDIActivate   
⍝ The scroll bars that a far document brings change no size.
      f.m.b.State←0 ⋄ was←f.m.b.Size ⋄ f.m.b.Posn←2000 2000 ⋄ was≡f.m.b.Size ⋄ f.m.b.State←2 ⋄ f.m.b.Size
1
573 792
      f.m.MDIActive←'#.f'
DOMAIN ERROR
»      f.m.MDIActive←'#.f'
»                   ∧
      'f.n'⎕WC'MDIClient'
NONCE ERROR
»      'f.n'⎕WC'MDIClient'
»           ∧
⍝ Forms come back from a file as they were.
      'f'⎕WC'Form' 'Saved'(10 20)(200 400)('BCol' 1 2 3)('VScroll' ¯1)('Thumb' 7 1) ⋄ 'f.o'⎕WC'Form'('Visible' 0)
      'a'pane⊂'Attach' 'Bottom' 'Right' 'Bottom' 'Right' ⋄ 'f.m'⎕WC'MDIClient'('Size' 100 100) ⋄ 'f.m.d'⎕WC'SubForm'('State' 1)
      f.Size←300 500 ⋄ f.State←2 ⋄ {}0 ⎕SAVE'forms'
      )CLEAR
clear ws
      ⎕LOAD'forms'
      f.(Caption State BCol Thumb o.Visible m.d.State) ⋄ f.State←0 ⋄ f.(Posn Size a.Posn a.Size)
 Saved  2  1 2 3  7 1  0 1
 10 20  300 500  120 140  50 100 
      g←⎕NEW'Form'(,⊂'Size'(30 40)) ⋄ s←g.⎕NEW'SubForm'⍬ ⋄ s.Size
30 40
⍝ A colour as a single number is a byte: 200 is the system's colour 55.
      'h'⎕WC'Form' ⋄ h.BCol←200 ⋄ h.BCol ⋄ {0::⎕EN ⋄ h.BCol←⍵}¨100 128(,200)
¯56
11 11 11
