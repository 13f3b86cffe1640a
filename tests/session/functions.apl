⍝ A definition is fixed from a matrix, a vector of lines, or as it is displayed
      ⎕FX 'r←f x' 'r←x+1'
      f 2
      ⎕FX 2 6⍴'r←a g br←a-b '
      5 g 3
      ⎕FX '∇r←f x' 'r←x+2' '∇'
      f 2
      ⎕FX '    ∇ r←f x',(⎕UCS 13),'[1]   r←x+3',(⎕UCS 13),'    ∇'
      f 2

⍝ The answer is the number of the line at fault
      ⎕FX 'r←f x y z' 'r←x'
      ⎕FX 'r←f x' 'r←x∇' '∇'
      ⎕FX '∇r←f x' 'r←x∇' 'r←1' '∇'
      ⎕FX 'r←f x' ';a' ';b+'
      v←1 ⋄ ⎕FX 'v' '1'
      v
      ⎕FX 3
      ⎕FX 'f ⎕SE' 'r←1'

⍝ Headers
      ⎕FX '{r}←{a}f w;x;y' 'x←w' 'r←⎕NC''a'''
      f 1
      2+f 1
      ⎕←2 f 1
      ⎕FX 'r←f(a b c)' 'r←c b a'
      f 1 2 3
      f 1 2
      ⎕FX '(a b)←f' 'a←1 ⋄ b←2'
      f
      ⎕FX 'r←a(f op g)b' 'r←f a g b'
      1-op+2
      ⎕FX 'r←f w' ';x' '⍝ note' ';y' 'x←y←w' 'r←x+y'
      f 3
      x
      ⎕FX 'f w' '⎕←w'
      f 3
      1+f 3
      1 f 3
      g 3

⍝ Names are local to the call and seen by those that it makes
      ⎕FX 'r←outer;n' 'n←1' 'r←inner' ⋄ ⎕FX 'r←inner' 'r←n'
      outer
      inner
      n

⍝ A suspended function is repaired and goes on where it stopped
      ⎕FX 'r←f w;a' 'a←w' 'r←a+later' 'r←r×2'
      f 1
      ⎕FX 'r←f w;a;later' 'a←w' 'later←10' 'r←a+later' 'L:r←r×L'
      →⎕LC
      f 1
      later

⍝ A thousand names and constants
      ⎕FX (⊂'r←f'),{'n',(⍕⍵),'←',⍕⍵+0.5}¨⍳300
      f
      n1 n300
      ⎕FX (⊂'r←f'),4095⍴⊂'r←1'
      ⎕FX (⊂'r←f'),4094⍴⊂'r←1'
      ≢⎕CR 'f'
