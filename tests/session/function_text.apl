⍝ A function as text can be fixed again and is the same function.
      ⎕FX 'r←{a}h x;y' '⍝ a note' ':If x' 'L:y←''it''''s'' 1' 'r←{⍺←1 ⋄ ⍵>3:⍺' '  ⍵+1}x ⍝ b' ':Else' '→L' ':EndIf'
      n←⎕NR 'h'
      ↑n
 r←{a}h x;y        
 ⍝ a note          
 :If x             
 L:  y←'it''s' 1   
     r←{⍺←1 ⋄ ⍵>3:⍺
»         ⍵+1}x ⍝ b 
 :Else             
     →L            
 :EndIf            
      n≡⎕NR ⎕FX n
1
      n≡⎕NR ⎕FX ⎕CR 'h'
1
      n≡⎕NR ⎕FX ⎕VR 'h'
1
      ⎕VR 'h'
     ∇ r←{a}h x;y
[1]    ⍝ a note
[2]    :If x
[3]    L:  y←'it''s' 1
[4]        r←{⍺←1 ⋄ ⍵>3:⍺
[5]            ⍵+1}x ⍝ b
[6]    :Else
[7]        →L
[8]    :EndIf
     ∇
      ⎕FX 'f←{' '⍺+⍵   ⍝ sum' '}'
      ⎕CR 'f'
f←{             
     ⍺+⍵   ⍝ sum
 }              
      ⎕FX ⎕NR 'f'
      3 f 4
7
⍝ What is no function has no lines.
      v←1
      ⍴¨(⎕NR 'v')(⎕CR 'v')(⎕VR 'zz')
 0  0 0  0 
      s←+/
      ⎕CR 's'
+/
      o←{⍺⍺ ⍵ ⋄ 2}
      ⎕VR 'o'
     ∇o←{⍺⍺ ⍵ ⋄ 2}
     ∇
      ⎕NR 1
DOMAIN ERROR: Character value required
»      ⎕NR 1
»      ∧
      ⎕NR 2 2⍴'h'
RANK ERROR
»      ⎕NR 2 2⍴'h'
»      ∧
      n←⎕NR ⎕FX 'k' ':Section a' '1 ⍝ one' ':EndSection'
      n≡⎕NR ⎕FX ⎕CR 'k'
1
