      'f'⎕WC'Form'('Coord' 'Pixel')('Size' 200 300)
      'f.s'⎕WC'Scroll'('Range' 50)('Step' 2 20)('Thumb' 10)
      scroll←{_←1 ⎕NQ ⍺'Scroll'⍵ 33 ⋄ ⍺.Thumb}
      f.s scroll¨1 2 2 ¯1 ¯2 ¯3 ¯1 3 0
12 32 50 48 28 1 1 50 33
      f.s.Limits←40 45 ⋄ f.s.(Thumb Range)
40 45
      f.s.Range←8 ⋄ f.s.(Thumb Limits)
8  1 8 
      f.s.Thumb←9
DOMAIN ERROR
»      f.s.Thumb←9
»               ∧
      f.s.PageSize←9
DOMAIN ERROR
»      f.s.PageSize←9
»                  ∧
      f.s.Range←0
DOMAIN ERROR
»      f.s.Range←0
»               ∧
      'f.s'⎕WS('Thumb' 70)('Range' 80) ⋄ f.s.Thumb
70
      'f.t'⎕WC'TrackBar'('Size' 30 200)('Limits' ¯5 5)('Thumb' ¯5) ⋄ at←f.t.ThumbRect
      f.t scroll 3 ⋄ ×f.t.ThumbRect-at
5
0 1 0 0
      'f'⎕WS'Event' 999 1 ⋄ f.t.Thumb←0 ⋄ {_←1 ⎕NQ f.t'KeyPress'⍵ ⋄ _←⎕NQ f 999 ⋄ _←⎕DQ'f' ⋄ f.t.Thumb}¨'DC' 'RC' 'UC'
1 2 1
      {_←1 ⎕NQ f.s'KeyPress'⍵ ⋄ _←⎕NQ f 999 ⋄ _←⎕DQ'f' ⋄ f.s.Thumb}¨'RC' 'RC' 'LC'
72 74 72
      'f.p'⎕WC'ProgressBar'('Limits' 1 10)('Step' 4)
      {_←f.p.ProgressStep ⋄ f.p.Thumb}¨⍳3 ⍝ it wraps
5 9 3
      f.p.Thumb←12 ⋄ f.p.Thumb ⋄ f.p.Wrap←0 ⋄ f.p.Thumb←12 ⋄ f.p.Thumb ⋄ f.p.Thumb←¯1 ⋄ f.p.Thumb
2
10
1
      2030⌶f.t 0 1 ⍝ Tab passes it by
 #.f.t  #.f.s 
      'f.u'⎕WC'UpDown'('Size' 40 20)('Limits' 1 10)('Thumb' 20) ⋄ f.u.Thumb
10
      click←{_←1 ⎕NQ f.u'MouseDown'⍵ 5 1 0 ⋄ _←1 ⎕NQ f.u'MouseUp'⍵ 5 1 0 ⋄ f.u.Thumb}
      click¨5 35 35 5
1 10 9 10
      f.u.Wrap←0 ⋄ click 5
10
      f.u.onSpin←1 ⋄ click 35 ⋄ ⊢⎕DQ'f'
10
 #.f.u  Spin  9 ¯1
      'f.b'⎕WC'StatusBar' ⋄ 'f.b.x'⎕WC'StatusField' ⋄ 'f.b.y'⎕WC'StatusField'('Style' 'IO')
      ↑f.(b b.x b.y).(Posn,Size)
176   0 24 300
  3   3 18 100
  3 110 18 100
      f.b.y.(Text FCol) ⍝ the interpreter's state, red when it is not the usual one
 1  0
      ⎕IO←0
      f.b.y.(Text FCol)
 0  255 0 0 
      ⎕IO←1 ⋄ f.b.y.Style←'Trap' ⋄ f.b.y.FCol ⋄ ⎕TRAP←0 'C' '→'
0
      f.b.y.FCol ⋄ ⎕TRAP←0⍴⎕TRAP
255 0 0
      'f.w'⎕WC'StatusBar'('HScroll' ¯2)('Coord' 'Prop')
      'f.w.a'⎕WC'StatusField'('Coord' 'Pixel')('Size' 18 100) ⋄ width←{f.w.a.Coord←'Prop' ⋄ w←2⊃f.w.a.Size ⋄ f.w.a.Coord←'Pixel' ⋄ ⌊0.5+1E4÷w}
      width 0 ⍝ the strip of scroll buttons takes room only while the fields do not fit
300
      'f.w.z'⎕WC'StatusField'('Coord' 'Pixel')('Size' 18 250) ⋄ width 0
235
      ⎕EX'f.w.z' ⋄ width 0
300
      
