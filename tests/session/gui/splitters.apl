⍝ A Splitter halves its parent between two objects, which no longer follow the parent by themselves.
      '.'⎕WS'Coord' 'Pixel' ⋄ at←{↑{∊⍵.(Posn Size)}¨⍵}
      'f'⎕WC'Form' ''(0 0)(200 400) ⋄ {}{('f.',⍵)⎕WC'SubForm'}¨'abcd'
      'f.s'⎕WC'Splitter' 'f.a' 'f.b' ⋄ at f.(a s b) ⋄ f.(a.AutoConf,s.(SplitObj1 Style))
0   0 200 200
0 200 200   3
0 203 200 197
2  #.f.a  Vert 
      f.s.(Posn Size)←(⍬ 100)(⍬ 8) ⋄ at f.(a s b)
0   0 200 100
0 100 200   8
0 108 200 292
      f.Size←300 800 ⋄ at f.(a s b)
0   0 300 200
0 200 300   8
0 208 300 592
      f.s.Coord←'Prop' ⋄ f.s.(Posn Size) ⋄ f.s.Coord←'Inherit'
 0 25  100 1 
      2 ⎕NQ f.s'Splitting' 0 100 32765 32765 ⋄ at f.(a s b)
0   0 300 100
0 100 300   8
0 108 300 692
⍝ A later one divides the room of one of its objects. With Align it keeps its distance from that edge.
      'f.t'⎕WC'Splitter' 'f.b' 'f.c'(⍬ 600)('Align' 'Right') ⋄ 'f.u'⎕WC'Splitter' 'f.a' 'f.d'('Style' 'Horz')('Align' 'Top')
      f.Size←200 400 ⋄ at f.(a u d s b t c)
  0   0 150  50
150   0   3  50
153   0  47  50
  0  50 200   8
  0  58 200 142
  0 200 200   3
  0 203 200 197
⍝ Bars push each other. One that only gave way to a smaller parent comes back.
      f.s.Posn←0 300 ⋄ at f.(s t c)
0 300 200  8
0 308 200  3
0 311 200 89
      f.t.Posn←0 100 ⋄ at f.(s t c)
0  92 200   8
0 100 200   3
0 103 200 297
      f.Size←100 200 ⋄ f.Size←200 400 ⋄ at f.(s t c)
0  92 200   8
0 100 200   3
0 103 200 297
      f.s.Posn←0 30000 ⋄ at f.(s t c) ⋄ f.s.Posn←0 50 ⋄ f.t.Posn←0 300
0 389 200 8
0 397 200 3
0 400 200 0
⍝ Bars at the edges keep their room, and panes hear of their new places.
      'f.bar'⎕WC'StatusBar'('Size' 20 ⍬) ⋄ f.c.Size
180 97
      {}⎕FX'see m' '⎕←1↓m' ⋄ f.c.onConfigure←'see' ⋄ ⎕EX'f.bar' ⋄ f.c.onConfigure←0
 Configure  0 303 200 97
⍝ All comes back in a copy and from a file, also an object that was given later.
      'f.e'⎕WC'Edit' ⋄ f.t.SplitObj2←'f.e' ⋄ all←at f.(a u d s b t e) ⋄ ⊢/all
50 50 50 8 242 3 97
      'g'⎕WC f ⋄ all≡at g.(a u d s b t e) ⋄ g.t.SplitObj2
1
g.e
      {}0 ⎕SAVE'split' ⋄ f.s.Posn←0 9
      ⎕LOAD'split'
      all≡at f.(a u d s b t e) ⋄ f.Size←300 800 ⋄ at f.(u s t)
1
150   0   3 100
  0 100 300   8
  0 700 300   3
⍝ When a Splitter goes, the others go on. So do they when an object goes, by whoever's hand.
      ⎕EX'f.u' ⋄ f.s.Posn←0 20 ⋄ at f.(a b)
0  0 150 100
0 28 300 672
      ⎕EX'f.s' ⋄ at f.(b t e)
0   0 300 700
0 700 300   3
0 703 300  97
      f.e.onConfigure←'drop' ⋄ {}⎕FX'drop m' '⎕EX''f.t'' ''f.b''' ⋄ f.t.Posn←0 100 ⋄ ⎕WN'f'
 f.a  f.c  f.d  f.e 
      g.e.onConfigure←'dropAll' ⋄ {}⎕FX'dropAll m' '⎕EX''g''' ⋄ 'g.t'⎕WS'Posn' 0 200 ⋄ ⎕NC'g'
0
⍝ Its objects are windows beside it.
      'f.clock'⎕WC'Timer' ⋄ 'f.a.inner'⎕WC'Edit' ⋄ 'f.own'⎕WC'Form'
      {11::⎕EN ⋄ 'f.s'⎕WC'Splitter' 'f.c' ⍵}¨'f.clock' 'f.a.inner' 'f.own' 'f' 'f.none'
11 11 11 11 11
      'f.s'⎕WC'Splitter' ⋄ f.s.SplitObj1←'f.clock'
DOMAIN ERROR
»      'f.s'⎕WC'Splitter' ⋄ f.s.SplitObj1←'f.clock'
»                                        ∧
