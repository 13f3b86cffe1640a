⍝ Dragging, the Locator, the TipField and the SysTrayItem, as far as they need no user.
      'f'⎕WC'Form' 'F'(50 50)(200 400)('Coord' 'Pixel')
      'f.r'⎕WC'Rect'(10 10)(20 30)('Dragable' 1)('FStyle' 0)
      'f.b'⎕WC'Button' 'B'(100 20)(30 80)('Dragable' 2)('Sizeable' 1)
      f.b.(Dragable Sizeable)
2 1
      z←⎕FX'r←tell m' '⎕←m ⋄ r←allowed'
      z←⎕FX'shape drag way;from;to' 'from to←way' '⎕NQ shape''MouseDown'',from,1 0 ⋄ ⎕NQ''f'' ''MouseMove'',to,1 0 ⋄ ⎕NQ''f'' ''MouseUp'',to,1 2 ⋄ serve ⋄ serve'
      z←⎕FX'serve;z' '''f''⎕WS''Event'' 1001 1 ⋄ ⎕NQ''f'' 1001 ⋄ z←⎕DQ''f'''
      'f.r'drag(15 15)(45 115) ⋄ f.r.Points
40 110
⍝ The callback may refuse. A release where the press was raises nothing; nor does one outside all forms.
      'f'⎕WS'Event' 'DragDrop' 'tell' ⋄ allowed←0
      'f.r'drag(45 115)(55 215) ⋄ f.r.Points
 f  DragDrop  f.r  50 210 20 30 2
40 110
      allowed←1 ⋄ 'f.r'drag(45 115)(45 115) ⋄ 'f.r'drag(45 115)(900 900) ⋄ f.r.Points
40 110
      f.Coord←'Prop' ⋄ f.r.Coord←'Pixel' ⋄ 'f.r'drag(45 115)(27.5 53.75) ⋄ f.r.Points ⋄ f.Coord←'Pixel'
 f  DragDrop  f.r  25 52.5 10 7.5 2
50 210
⍝ Dropped on another object, it stays where it is.
      'f.b'⎕WS'Event' 'DragDrop' 'tell' ⋄ 'f.r'drag(55 215)(110 30) ⋄ f.r.Points
 f.b  DragDrop  f.r  5 5 20 30 2
50 210
      'f.c'⎕WC'Circle'(150 300)20('FStyle' 0)('Event' 'DragDrop' 'tell') ⋄ 'f.r'drag(55 215)(150 300)
 f.c  DragDrop  f.r  0 0 0 0 2
      f.r.Dragable←0 ⋄ 'f.r'drag(55 215)(20 20) ⋄ f.r.Points
50 210
⍝ A drag ends with its object.
      f.r.Dragable←1 ⋄ 1 ⎕NQ'f.r' 'MouseDown' 55 215 1 0 ⋄ z←⎕EX'f.r' ⋄ 'f.c'drag(1 1)(20 20)
      1 ⎕NQ'f' 'DragDrop' 'f.b' 5 6 40 90 0 ⋄ f.b.(Posn Size)
 f  DragDrop  f.b  5 6 40 90 0
 5 6  40 90 
      1 ⎕NQ'f.b' 'DragDrop' 'f.c' 5 6 40 90 0 ⋄ f.c.Points
 f.b  DragDrop  f.c  5 6 40 90 0
150 300
⍝ A Locator takes a key or a release that waits already; with nobody there it ends at once.
      'f.l'⎕WC'Locator'(10 20)(30 40)('Event' 'Locator' 1) ⋄ f.l.(Style LStyle Step Sizeable)
 Rect  0  1 1  1
      ⊢⎕DQ'f.l'
 f.l  Locator  10 20 30 40 0    0
      ⎕NQ'f' 'KeyPress' 'RC' ⋄ ⎕NQ'f' 'KeyPress' 'a' 97 65 1 ⋄ ⊢f.l.Wait
 #.f.l  Locator  10 20 30 40 0 a 1
      z←⎕FX'r←sweep to' '1 ⎕NQ''f'' ''MouseMove'',to,0 0 ⋄ ⎕NQ''f'' ''MouseUp'',to,2 4 ⋄ r←2↓⎕DQ''f.l'''
      sweep 54 75
10 20 44 55 2    4
      f.l.Step←10 10 ⋄ ↑sweep¨(54 75)(5 16)
10 20  40 60 2    4
10 20 ¯10  0 2    4
      f.l.Step←10 0 ⋄ sweep 54 75
10 20 40 40 2    4
      f.l.(Style Step)←'Point'(1 1) ⋄ sweep 54 75
54 75 0 0 2    4
      'f.l'⎕WC'Locator'('Size' 10 10)('Style' 'Line')('Coord' 'Prop')('Sizeable' 0)('Event' 'Locator' 1) ⋄ sweep 50 100
25 25 10 10 2    4
      f.l.LStyle←7
DOMAIN ERROR: Invalid LStyle value
»      f.l.LStyle←7
»                ∧
      'f.l'⎕WS'Event' 'Locator' '⍎⎕EX''f.l''' ⋄ ⎕DQ'f.l'
⍝ Tips and the panel.
      'f.t'⎕WC'TipField'('BCol' 255 0 0) ⋄ f.TipObj←f.t ⋄ f.b.Tip←'tip' ⋄ f.t.BCol
255 0 0
      's'⎕WC'SysTrayItem'('Tip' 'Hello')('Event' 'BalloonUserClick' 1) ⋄ s.Tip
Hello
      ⊢s.ShowBalloonTip'Title' 'Text' 1 0
0
      s.ShowBalloonTip'Title' 'Text' 'icon'
DOMAIN ERROR: Invalid argument passed at position 3: numeric value or ICON object expected
»      s.ShowBalloonTip'Title' 'Text' 'icon'
»      ∧
      s.ShowBalloonTip'Title' 2
DOMAIN ERROR: Invalid argument passed at position 2: character array expected
»      s.ShowBalloonTip'Title' 2
»      ∧
      s.ShowBalloonTip'Title' 'Text' 1 0 0
LENGTH ERROR
»      s.ShowBalloonTip'Title' 'Text' 1 0 0
»      ∧
      ⎕NQ's' 'BalloonUserClick' ⋄ ⊢⎕DQ's'
 s  BalloonUserClick 
      'f.l'⎕WC'Locator'(10 20)(30 40)('Style' 'Ellipse')('Event' 'Locator' 1)
      z←0 ⎕SAVE'drags' ⋄ z←⎕EX¨'fs' ⋄ ⎕CY'drags' ⋄ (⎕WN'f')f.l.Style f.b.Dragable f.t.BCol s.Tip
  f.b  f.c  f.t  f.l   Ellipse  2  255 0 0  Hello 
      ⊢⎕DQ'f.l'
 f.l  Locator  10 20 30 40 0    0
