      'f'⎕WC'Form'('Coord' 'Pixel')('Posn' 100 100)('Size' 200 300)
      'f.bar'⎕WC'MenuBar' ⋄ 'f.bar.m'⎕WC'Menu' '&File' ⋄ m←f.bar.m
      f.(Posn Size) ⍝ the client area stays where it was
 100 100  200 300 
      order←{{(⍎'m.',⍵).Posn}¨⍵}
      'm.a'⎕WC'MenuItem' 'A' ⋄ 'm.t'⎕WC'Timer' ⋄ 'm.b'⎕WC'MenuItem' 'B' 99 ⋄ 'm.s'⎕WC'Separator' 2 ⋄ 'm.c'⎕WC'Menu' 'C' 0
      order'casb' ⍝ a position beyond the ends is an end; other children don't count
1 2 3 4
      m.c.Posn←3 ⋄ order'ascb'
1 2 3 4
      m.b.Posn←1 ⋄ order'basc'
1 2 3 4
      ⎕EX'm.a' ⋄ order'bsc'
1 2 3
      ⎕EX'm.'∘,¨'bsc'
      radio←{('m.',⍵)⎕WC'MenuItem'('Style' 'Radio')('Checked' 1)}
      _←radio¨'pq' ⋄ 'm.s'⎕WC'Separator' ⋄ _←radio¨'rt' ⋄ m.(p q r t).Checked ⍝ one in each run
0 1 0 1
      m.p.Checked←1 ⋄ m.(p q r t).Checked
1 0 0 1
      m.p.FontObj←'DejaVu Sans'
NONCE ERROR
»      m.p.FontObj←'DejaVu Sans'
»                 ∧
      m.q.onSelect←1 ⋄ ⎕NQ m.q'Select' ⋄ ⊢⎕DQ'f'
 #.f.bar.m.q  Select 
      'f.pop'⎕WC'Menu' ⋄ f.pop.Posn≡⍬ ⍬
1
      f.pop.Posn←50 150 ⋄ f.pop.Coord←'Prop' ⋄ f.pop.Posn
25 50
      ⍴⎕DQ'f.pop' ⍝ nobody is there to choose
0
      f.bar.Visible←0 ⋄ f.Size ⋄ f.bar.Visible←1 ⋄ ⎕EX'f.bar' ⋄ f.(Posn Size)
200 300
 100 100  200 300 
      
      'f.bar'⎕WC'MenuBar' ⋄ 'f.bar.z'⎕WC'Menu' ⋄ 'f.bar.y'⎕WC'Menu' 'Y' 1 ⋄ 'f.bar.x'⎕WC'MenuItem' 'X' 1 ⋄ f.bar.x.Posn←3
      ⎕EX'm' ⋄ {}0 ⎕SAVE'menus' ⍝ the order outlasts saving
      ⎕LOAD'menus'
      f.bar.(y z x).Posn,f.Size
1 2 3 200 300
