⍝ stress every 30
⍝ A definition is fixed from a matrix, a vector of lines, or as it is displayed
      ⎕FX 'r←f x' 'r←x+1'
      f 2
3
      ⎕FX 2 7⍴'r←a g b r←a-b '
      5 g 3
2
      ⎕FX '∇r←f x' 'r←x+2' '∇'
      f 2
4
⍝ The answer is the number of the line at fault
      ⎕FX 'r←f x y z' 'r←x'
1
      ⎕FX 'r←f x' 'r←x∇' '∇'
      ⎕FX '∇r←f x' 'r←x∇' 'r←1' '∇'
2
      ⎕FX 'r←f x' ';a' ';b+'
3
      v←1 ⋄ ⎕FX 'v' '1'
1
      v
1
      ⎕FX 2000⍴(⊂'f'),⊂∊50⍴⊂'a+'
LIMIT ERROR: The function is too long
»      ⎕FX 2000⍴(⊂'f'),⊂∊50⍴⊂'a+'
»      ∧
      ⎕FIX ':Namespace x' '∇f',(4095⍴⊂'1'),'∇' ':EndNamespace'
line(1,0) : error AC0001: A function has at most 4095 lines "∇f"
»                                                             ∧
Complete: 1 error.
DOMAIN ERROR: A function has at most 4095 lines
»      ⎕FIX':Namespace x' '∇f',(4095⍴⊂'1'),'∇' ':EndNamespace'
»      ∧
      ⎕FX 3
DOMAIN ERROR
»      ⎕FX 3
»      ∧
      ⎕FX 'f ⎕SE' 'r←1'
1
⍝ Headers
      ⎕FX '{r}←{a}f w;x;y' 'x←w' 'r←w×2'
      f 1
      2+f 1
4
      ⎕←2 f 1
2
      ⎕FX 'r←f(a b c)' 'r←c b a'
      f 1 2 3
3 2 1
⍝ (not compiled)
      f 1 2
LENGTH ERROR: Right argument must be a vector of correct length
»      f 1 2
»      ∧
      ⎕FX '(a b)←f' 'a←1 ⋄ b←2'
      f
1 2
      ⎕FX 'r←a(f op g)b' 'r←f a g b'
      1-op+2
¯3
      ⎕FX 'r←f w' ';x' '⍝ note' ';y' 'x←y←w' 'r←x+y'
      f 3
6
      x
VALUE ERROR: Undefined name: x
»      x
»      ∧
      ⎕FX 'f w' '⎕←w'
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
      f 1
VALUE ERROR: Undefined name: later
f[2] r←a+later
»         ∧
      ⎕FX 'r←f w;a;later' 'a←w' 'later←10' 'r←a+later' 'L:r←r×L'
      →⎕LC
44
      f 1
44
      later
VALUE ERROR: Undefined name: later
»      later
»      ∧
⍝ Also when it was fixed before the call stopped. A local namesake is another function.
      ⎕FX 'r←f w' '{}⎕FX''r←f w'' ''r←0''' 'r←w+later'
      f 1
VALUE ERROR: Undefined name: later
f[2] r←w+later
»         ∧
      ⎕FX 'h;f' '{}⎕FX''f'' ''÷0''' '{}⎕FX''f'' ''⍬'' ''⍬'''
      h ⋄ →⎕LC
VALUE ERROR: Undefined name: later
f[2] r←w+later
»         ∧
      ⎕FX 'r←f w' 'w←0' 'r←w+5'
      →⎕LC
6
⍝ Or when the whole script was. After g←f the old function is g, and stays what it is.
      {}⎕FIX':Namespace n9' '∇r←f w' '⍝ saved meanwhile' '{}#.again ⍬' 'r←w+later' '∇' ':EndNamespace' ⋄ again←{#.⎕FIX':Namespace n9' '∇r←f w' '⍝' '∇' ':EndNamespace'} ⋄ n9.f 1
VALUE ERROR: Undefined name: later
f[3] r←w+later
»         ∧
      {}#.n9.⎕FX'r←f w' '⍝' 'r←⍬' 'r←w+7' ⋄ →⎕LC
8
      {}⎕FX'r←f w' 'r←w+later' 'r←''g''' ⋄ g9←f ⋄ {}⎕FX'r←f w' 'r←w' ⋄ g9 1
VALUE ERROR: Undefined name: later
f[1] r←w+later
»         ∧
      {}⎕FX'r←f w' 'r←w' 'r←''f''' ⋄ →⎕LC+1
g
⍝ The name is for whoever asks. Braces in a header or behind the first arrow make no direct function.
      ⎕←⎕FX'{(a b)}←k9 y' 'a b←y 2' ⋄ k9 3 ⋄ ⎕←k9 3 ⋄ ⎕FX'r←{x}f9 y' 'r←(' ⋄ 2 ⎕FIX'r←{x}f9 y' 'r←{⍵}y' ⋄ f9 3 ⋄ 2 f9 4
k9
3 2
3
4
⍝ What ⎕OR gives serves a defined operator as its function.
      o9←⎕OR'f9' ⋄ o9{⍺⍺ ⍵}3 ⋄ 1+{⍺ ⍺⍺ ⍵⍵ ⍵}o9⊢5 ⋄ ⎕FX'r←(g9 op9)y' 'r←g9 y' ⋄ o9 op9 6 ⋄ {o9{⍺⍺ ⍵}⍵}¨⍳30
3
6
6
1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 17 18 19 20 21 22 23 24 25 26 27 28
»      29 30
⍝ Whether there is a left argument.
      ⎕FX'r←{x}alone y' 'r←900⌶⍬' ⋄ (alone 1)(2 alone 1) ⋄ {900⌶⍵}¨⍳2 ⋄ 1{⍺←2 ⋄ 900⌶⍵}0 ⋄ {⍺←2 ⋄ 900⌶⍵}0 ⋄ {alone ⍵}¨⍳30
1 0
1 1
0
1
1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1
⍝ A thousand names and constants
      ⎕FX (⊂'r←f'),{'n',(⍕⍵),'←',⍕⍵+0.5}¨⍳300
      f ⋄ n1 n300
1.5 300.5
      ⎕FX (⊂'r←f'),4095⍴⊂'r←1'
LIMIT ERROR: A function has at most 4095 lines
»      ⎕FX(⊂'r←f'),4095⍴⊂'r←1'
»      ∧
      ⎕FX (⊂'r←f'),4094⍴⊂'r←1'
⍝ Places beyond the first 500 bytes of a line
      {0::'caught' ⋄ ⍎(500⍴'+'),')'}0
caught
