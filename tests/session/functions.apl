⍝ stress every 30
⍝ A definition is fixed from a matrix, a vector of lines, or as it is displayed
      ⎕FX 'r←f x' 'r←x+1'
f
      f 2
3
      ⎕FX 2 7⍴'r←a g b r←a-b '
g
      5 g 3
2
      ⎕FX '∇r←f x' 'r←x+2' '∇'
f
      f 2
4
⍝ The answer is the number of the line at fault
      ⎕FX 'r←f x y z' 'r←x'
1
      ⎕FX 'r←f x' 'r←x∇' '∇'
f
      ⎕FX '∇r←f x' 'r←x∇' 'r←1' '∇'
2
      ⎕FX 'r←f x' ';a' ';b+'
3
      v←1 ⋄ ⎕FX 'v' '1'
1
      v
1
      ⎕FX 3
DOMAIN ERROR
»      ⎕FX 3
»      ∧
      ⎕FX 'f ⎕SE' 'r←1'
1
⍝ Headers
      ⎕FX '{r}←{a}f w;x;y' 'x←w' 'r←w×2'
f
      f 1
      2+f 1
4
      ⎕←2 f 1
2
      ⎕FX 'r←f(a b c)' 'r←c b a'
f
      f 1 2 3
3 2 1
⍝ (not compiled)
      f 1 2
LENGTH ERROR: Right argument must be a vector of correct length
»      f 1 2
»      ∧
      ⎕FX '(a b)←f' 'a←1 ⋄ b←2'
f
      f
1 2
      ⎕FX 'r←a(f op g)b' 'r←f a g b'
op
      1-op+2
¯3
      ⎕FX 'r←f w' ';x' '⍝ note' ';y' 'x←y←w' 'r←x+y'
f
      f 3
6
      x
VALUE ERROR: Undefined name: x
»      x
»      ∧
      ⎕FX 'f w' '⎕←w'
f
      f 3
3
      1+f 3
3
VALUE ERROR: No result was provided when the context expected one
»      1+f 3
»        ∧
      1 f 3
SYNTAX ERROR: The function does not take a left argument
»      1 f 3
»        ∧
      g 3
SYNTAX ERROR: The function requires a left argument
»      g 3
»      ∧
⍝ Names are local to the call and seen by those that it makes
      ⎕FX 'r←outer;n' 'n←1' 'r←inner' ⋄ ⎕FX 'r←inner' 'r←n'
outer
inner
      outer
1
      inner
VALUE ERROR: Undefined name: n
inner[1] r←n
»           ∧
      n
VALUE ERROR: Undefined name: n
»      n
»      ∧
⍝ A suspended function is repaired and goes on where it stopped
      ⎕FX 'r←f w;a' 'a←w' 'r←a+later' 'r←r×2'
f
      f 1
VALUE ERROR: Undefined name: later
f[2] r←a+later
»         ∧
      ⎕FX 'r←f w;a;later' 'a←w' 'later←10' 'r←a+later' 'L:r←r×L'
f
      →⎕LC
44
      f 1
44
      later
VALUE ERROR: Undefined name: later
»      later
»      ∧
⍝ A thousand names and constants
      ⎕FX (⊂'r←f'),{'n',(⍕⍵),'←',⍕⍵+0.5}¨⍳300
f
      f ⋄ n1 n300
1.5 300.5
      ⎕FX (⊂'r←f'),4095⍴⊂'r←1'
1
      ⎕FX (⊂'r←f'),4094⍴⊂'r←1'
f
⍝ Places beyond the first 500 bytes of a line
      {0::'caught' ⋄ ⍎(500⍴'+'),')'}0
caught
