⍝ The tabs of a TabBar overlap, and their pages fill the rest of the form. The first is chosen.
      'f'⎕WC'Form'('Coord' 'Pixel')('Size' 200 200) ⋄ f.Event←1001 1
      'f.t'⎕WC'TabBar'('HScroll' ¯2)
      _←{_←('f.t.',⍵)⎕WC'TabBtn'('&',⍵) ⋄ ('f.',⍵)⎕WC'SubForm'('TabObj'('f.t.',⍵))}¨'abcd'
      f.t.(a b).(Posn Size Align)
  3 0  22 80  Bottom    3 56  22 80  Bottom  
      f.t.TabObj,f.t.b.TabObj,f.b.(Posn Size)
 #.f.t.a  #.f.b  25 0  175 200 
⍝ A click where two overlap means the one nearer to the chosen tab. The page gets the focus.
      click←{_←1 ⎕NQ f.t'MouseDown' 12 ⍵ 1 0 ⋄ f.t.TabObj}
      click¨70 130 70 10
 #.f.t.a  #.f.t.b  #.f.t.b  #.f.t.a 
      f.GetFocus
#.f.a
⍝ A tab that is hidden or inactive, or whose page is inactive, is passed over.
      key←{_←1 ⎕NQ f.GetFocus'KeyPress',⍵ ⋄ f.t.TabObj}
      f.b.Active←0 ⋄ f.t.c.Visible←0 ⋄ click 90
#.f.t.a
      key'b' 98 66 4
#.f.t.a
      key'' 0 9 2
#.f.t.d
⍝ That one has been scrolled into view. The arrow keys go round too.
      f.t.(a d).Posn
 3 ¯113  3 55 
      key'' 0 39 0
#.f.t.a
      key'' 0 37 0
#.f.t.d
⍝ The end of a wait doesn't give the focus back to a page that has been covered meanwhile.
      ⎕NQ f.t.a'Select' ⋄ ⎕NQ f 1001 ⋄ ⎕DQ f ⋄ 2 ⎕NQ'.' 'Flush' ⋄ f.t.TabObj
#.f.t.a
      key'' 0 37 0
#.f.t.d
⍝ The choice is saved, and the first tab can still be reached.
      _←0 ⎕SAVE'bar'
      ⎕LOAD'bar'
      f.t.TabObj,f.t.a.Posn
 #.f.t.d  3 0
⍝ A page that gets the focus has its tab chosen.
      1 ⎕NQ f.a'GotFocus' ⋄ f.t.TabObj
#.f.t.a
      f.t.d.onSelect←'end' ⋄ end←{_←⎕EX'f.t.d'}
      1 ⎕NQ f.t.d'Select' ⋄ f.t.TabObj
#.f.t.a
      ⎕EX¨'f.t.a' 'f.t.b' 'f.t.c' ⋄ ⍴f.t.TabObj
0
