      'f'⎕WC'Form'('Coord' 'Pixel')('Size' 200 300)
      'f.s'⎕WC'Scroll'('Range' 50)('Step' 2 20)('Thumb' 10)
      scroll←{_←1 ⎕NQ ⍺'Scroll'⍵ 33 ⋄ ⍺.Thumb}
      f.s scroll¨1 2 2 ¯1 ¯2 ¯3 ¯1 3 0
      f.s.Limits←40 45 ⋄ f.s.(Thumb Range)
      f.s.Range←8 ⋄ f.s.(Thumb Limits)
      f.s.Thumb←9
      f.s.PageSize←9
      f.s.Range←0
      'f.s'⎕WS('Thumb' 70)('Range' 80) ⋄ f.s.Thumb
      'f.t'⎕WC'TrackBar'('Size' 30 200)('Limits' ¯5 5)('Thumb' ¯5) ⋄ at←f.t.ThumbRect
      f.t scroll 3 ⋄ ×f.t.ThumbRect-at
      'f.p'⎕WC'ProgressBar'('Limits' 1 10)('Step' 4)
      {_←f.p.ProgressStep ⋄ f.p.Thumb}¨⍳3 ⍝ it wraps
      f.p.Thumb←12 ⋄ f.p.Thumb ⋄ f.p.Wrap←0 ⋄ f.p.Thumb←12 ⋄ f.p.Thumb ⋄ f.p.Thumb←¯1 ⋄ f.p.Thumb
      'f.u'⎕WC'UpDown'('Size' 40 20)('Limits' 1 10)('Thumb' 20) ⋄ f.u.Thumb
      click←{_←1 ⎕NQ f.u'MouseDown'⍵ 5 1 0 ⋄ _←1 ⎕NQ f.u'MouseUp'⍵ 5 1 0 ⋄ f.u.Thumb}
      click¨5 35 35 5
      f.u.Wrap←0 ⋄ click 5
      f.u.onSpin←1 ⋄ click 35 ⋄ ⎕DQ'f'
      'f.b'⎕WC'StatusBar' ⋄ 'f.b.x'⎕WC'StatusField' ⋄ 'f.b.y'⎕WC'StatusField'('Style' 'IO')
      ↑f.(b b.x b.y).(Posn,Size)
      f.b.y.(Text FCol) ⍝ the interpreter's state, red when it is not the usual one
      ⎕IO←0
      f.b.y.(Text FCol)
      ⎕IO←1 ⋄ f.b.y.Style←'Trap' ⋄ f.b.y.FCol ⋄ ⎕TRAP←0 'C' '→'
      f.b.y.FCol ⋄ ⎕TRAP←0⍴⎕TRAP
      'f.w'⎕WC'StatusBar'('HScroll' ¯2)('Coord' 'Prop')
      'f.w.a'⎕WC'StatusField'('Coord' 'Pixel')('Size' 18 100) ⋄ width←{f.w.a.Coord←'Prop' ⋄ w←2⊃f.w.a.Size ⋄ f.w.a.Coord←'Pixel' ⋄ ⌊0.5+1E4÷w}
      width 0 ⍝ the strip of scroll buttons takes room only while the fields do not fit
      'f.w.z'⎕WC'StatusField'('Coord' 'Pixel')('Size' 18 250) ⋄ width 0
      ⎕EX'f.w.z' ⋄ width 0
