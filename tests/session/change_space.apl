⍝ In the session ⎕CS changes the space for good, and tells the one that was left.
      _←'a.b'⎕NS'' ⋄ x←'root' ⋄ a.x←'in a'
      ⎕←⎕CS'a.b' ⋄ ⎕THIS ⋄ ⎕←⎕CS'' ⋄ ⎕CS ## ⋄ x
#
#.a.b
#.a.b
in a
      ⍎'⎕CS''b''' ⋄ ⎕THIS ⋄ #.⎕CS'a' ⋄ ⎕THIS ⋄ ⎕CS'#'
#.a.b
#.a
      {0::⎕EN ⋄ ⎕CS ⍵}¨'nowhere' 'x' 1 ⎕NULL a
6 6 11 11 16
      'x'⎕CS'a'
DOMAIN ERROR
»      'x'⎕CS'a'
»         ∧
⍝ In a function it lasts until the function ends. Local names, labels and system variables go along.
      _←⎕FX'r←f y;x;⎕IO' 'x←y ⋄ ⎕IO←0 ⋄ ⎕SHADOW''x'' ⋄ x←y+1' '⎕CS''a''' '→on' 'on:made←1' 'r←⎕THIS x #.x(⍳2)(#.⍳2)'
      f 5
 #.a  6  root  0 1  1 2 
      ⎕THIS x a.x a.made a.⎕IO(⎕NC'made')(a.⎕NC↑'y' 'on')
 #  root  in a  1 1  0  0 0 
      _←⎕FX'r←nil' '⎕CS a' '⎕CS''b''' 'r←⎕THIS'
      _←⎕FX'r←(g op)y' '⎕CS a' 'r←x,g y'
      nil ⎕THIS ⋄ (⊃f)¨1 2 ⋄ a.(#.nil ⎕THIS) ⋄ ⌽op'!:' ⋄ ⎕THIS
 #.a.b  # 
 #.a  #.a 
 #.a.b  #.a 
in a:!
#
⍝ The names on the left keep their meaning, until the next change.
      _←⎕FX'keep' '''x'' ''where''⎕CS''a''' 'x where(at 0)' 'x,←''!''' '''x''⎕CS''b''' 'x ⎕THIS(##.x)' '⎕CS #.a' 'x'
      _←⎕FX'r←where' 'r←⎕THIS' ⋄ a.at←{⎕THIS}
      keep ⋄ x a.x(a.b.⎕NC'x')
 root  #  #.a 
 root!  #.a.b  in a 
in a
 root!  in a  0 
⍝ Traps and errors undo it; a suspended function goes on where it was.
      _←⎕FX'r←fail;x' 'x←1' ':Trap 2' '''nil''⎕CS''a''' ':EndTrap' '÷0' 'r←x ⎕THIS'
      {11::⎕THIS x a.x ⋄ fail}0
 #  root!  in a 
      fail
DOMAIN ERROR: Divide by zero
fail[5] ÷0
»        ∧
      ⎕THIS x
 #.a  1
      →6
1  #.a 
      fail
DOMAIN ERROR: Divide by zero
fail[5] ÷0
»        ∧
      →
      ⎕THIS x a.x
 #  root!  in a 
