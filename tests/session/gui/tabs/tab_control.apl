⍝ A TabControl's first button is chosen, and TabObj leads from the control to it and on to its page.
      'f'⎕WC'Form'('Coord' 'Pixel')('Size' 300 400)
      'f.t'⎕WC'TabControl'('TabSize' 20 100)
      ⍴f.t.TabObj
0
      'f.t.a'⎕WC'TabButton' '&One' ⋄ 'f.t.b'⎕WC'TabButton' '&Two' ⋄ 'f.t.c'⎕WC'TabButton' 'Bare'
      'f.t.pa'⎕WC'SubForm'('TabObj' 'f.t.a') ⋄ 'f.t.pb'⎕WC'SubForm'('TabObj' 'f.t.b')
      'f.t.pa.e'⎕WC'Edit' ⋄ 'f.t.pb.e'⎕WC'Edit' ⋄ 'f.ok'⎕WC'Button' 'OK'
      f.t.TabObj,f.t.a.TabObj,≢f.t.c.TabObj
 #.f.t.a  #.f.t.pa  0
      f.t.(a b c).State
1 0 0
      'f.t.x'⎕WC'SubForm'('TabObj' 'f.ok')
DOMAIN ERROR
»      'f.t.x'⎕WC'SubForm'('TabObj' 'f.ok')
»             ∧
⍝ Pages fill what the tabs leave, whatever the side and the size.
      f.t.b.(Posn Size),f.t.pb.(Posn Size)
 2 100  20 100  24 2  274 396 
      f.t.Align←'Right' ⋄ f.t.b.(Posn Size),f.t.pb.(Posn Size)
 100 378  100 20  2 2  296 374 
      f.t.Align←'Top' ⋄ f.Size←200 250 ⋄ f.t.pb.(Posn Size)
 24 2  174 246 
⍝ Of several rows, that of the chosen tab touches the page; or the others go to the opposite side.
      f.t.MultiLine←1 ⋄ f.t.(a c).Posn,f.t.pa.(Posn Size)
 22 0  2 0  44 2  154 246 
      f.t.ScrollOpposite←1 ⋄ f.t.(a c).Posn,f.t.pa.(Posn Size)
 2 0  178 0  24 2  152 246 
      f.t.(MultiLine ScrollOpposite)←0
⍝ In one row the chosen tab is scrolled into view. One without a page can be chosen too.
      1 ⎕NQ f.t.c'Select' ⋄ f.t.TabObj,f.t.(a c).Posn
 #.f.t.c  2 ¯100  2 100 
      f.t.TabSize←¯1 30 ⋄ f.t.TabSize,f.t.a.Posn
¯1 30 2 0
⍝ Select gives the focus to the page, and Tab never reaches a page that is covered.
      1 ⎕NQ f.t.b'Select' ⋄ f.GetFocus
#.f.t.pb.e
      2030⌶f.t 0 1
 #.f.t  #.f.t.pb.e  #.f.ok 
⍝ Ctrl+Tab and a mnemonic raise Select, which a callback may refuse.
      f.t.(a b c).onSelect←⊂'#.tell'
      _←⎕FX'r←tell m' '⎕←⊃m ⋄ r←allowed' ⋄ f.Event←1001 1
      key←{_←1 ⎕NQ f.GetFocus'KeyPress',⍵ ⋄ _←⎕DQ f⊣⎕NQ f 1001 ⋄ f.t.TabObj f.GetFocus}
      allowed←0 ⋄ key'' 0 9 3
#.f.t.a
 #.f.t.b  #.f.t.pb.e 
      allowed←1 ⋄ key'' 0 9 3
#.f.t.a
 #.f.t.a  #.f.t.pa.e 
      key't' 116 84 4
#.f.t.b
 #.f.t.b  #.f.t.pb.e 
⍝ A page in front stays there when it gets another tab.
      f.t.pb.TabObj←'f.t.c' ⋄ f.t.TabObj
#.f.t.c
⍝ State chooses a button, or adds it to those that are down.
      f.t.a.State←1 ⋄ f.t.TabObj,f.t.(a b c).State
 #.f.t.a  1 0 0
      f.t.(Style MultiSelect)←'Buttons' 1 ⋄ f.t.(b c).State←1 ⋄ f.t.TabObj,f.t.(a b c).State
 #.f.t.a  1 1 1
⍝ The choice is saved.
      1 ⎕NQ f.t.c'Select' ⋄ f.t.a.State←1 ⋄ _←0 ⎕SAVE'tabs'
#.f.t.c
      ⎕LOAD'tabs'
      f.t.TabObj,f.t.(a b c).State
 #.f.t.c  1 0 1
      2030⌶f.t 0 1
 #.f.t  #.f.t.pb.e  #.f.ok 
⍝ When the chosen button goes, the first takes over. A callback may destroy all.
      ⎕EX'f.t.c' ⋄ f.t.TabObj
#.f.t.a
      f.t.pa.onConfigure←'end' ⋄ end←{_←⎕EX'f.t'}
      f.t.Align←'Left' ⋄ ⎕WN'f'
 f.ok 
