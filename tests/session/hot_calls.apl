⍝ Hot code calls into other spaces without frames; an error finds them all the same, and the call goes on after a repair.
      z←⎕FIX ':Class C' ':Field Public d←1' '∇r←Over x;k' ':Access Public' 'k←x' 'r←k÷d' '∇' ':Property P' ':Access Public' '∇r←get' 'r←÷d' '∇' ':EndProperty' ':EndClass'
      z←⎕FX 'r←sum x;i' 'r←0' ':For i :In ⍳200' 'x.d←i≠150' ':Select 2|i' ':Case 0' 'r+←x.Over i' ':EndSelect' ':EndFor'
      z←⎕FX 'r←gets x;i' 'r←0' ':For i :In ⍳200' 'x.d←i≠150' 'r←r+x.P' ':EndFor'
⍝ (not compiled)
      sum ⎕NEW C
DOMAIN ERROR: Divide by zero
Over[3] r←k÷d
»           ∧
      ⎕SI ⋄ ⎕THIS ⋄ k
 Over  sum 
#.[C]
150
      d←1 ⋄ →⎕LC
10100
      gets ⎕NEW C
DOMAIN ERROR: Divide by zero
get_P[1] r←÷d
»           ∧
      d←1 ⋄ →⎕LC
200
⍝ The function that fails is marked, not the dotted name to its left; a niladic function strands like a variable.
      e←⎕NS'' ⋄ e.f←{⍵}
      e.f 1÷0
DOMAIN ERROR: Divide by zero
»      e.f 1÷0
»           ∧
      z←⎕FX 'r←nil' 'r←7' ⋄ v←4 5
      nil v[1]
7
⍝ Error guards of hot functions catch with the names that they found, also below calls that look like tail calls.
      a←'outer' ⋄ ∪{⍵=3:∇ 2 ⋄ 11::⍵ a ⋄ a←⍵ ⋄ ⍵=0:÷0 ⋄ ∇ ⍵-1}¨200⍴3
 0  outer  
⍝ A train that fails in its last part begins again with its arguments.
      +/{0::⎕EN ⋄ (+/÷≢-3⍨)⍵↑1 2}¨200⍴2 3 ⋄ +/{0::⎕EN ⋄ (+/÷-/)⍵,1}¨200⍴1 2
800
1400
⍝ (not compiled)
⍝ So are direct operators called. Their operands see their own names, and never the operator's.
      z←⎕FX 'outer←{' 'a←⍵' 'inner←{' 'b←a+⍵' 'b÷⍵' '}' 'r←inner twice ⍵' 'r+{a×⍵}twice 1' '}'
      z←⎕FX 'twice←{' 'a←100' 'b←⍺⍺ ⍵' '⍺⍺ b-b×⍵=77' '}' ⋄ +/outer¨⍳76
150765
      +/outer¨⍳80
DOMAIN ERROR: Divide by zero
outer[4] b÷⍵
»          ∧
      ⎕SI ⋄ a b ⍵
 outer  twice  outer 
77 77 0
      )RESET
      z←1 ⋄ free←{⍵+z} ⋄ hiding←{z←1000 ⋄ ⍺⍺ ⍵} ⋄ ∪{z←7 ⋄ free hiding 0}¨⍳100 ⋄ {z←9 ⋄ _←⍎'1' ⋄ ∪{free hiding 0}¨⍳100}0
1
1
