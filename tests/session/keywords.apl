⍝ A structure that doesn't match fails when it is reached
      ⎕FX 'r←f x' 'r←1' ':If x' 'r←2' ':EndWhile' 'r←3'
      f 0
SYNTAX ERROR: Unmatched control structure
f[2] :If x
     ∧
      →
⍝ Direct functions in conditions and selections
      ⎕FX 'r←f x' 'r←0' ':Repeat' 'r←r+1' ':Until {⍵>3}r' ':AndIf r>5' 'r←r,9'
      f 0
6 9
      ⎕FX 'r←f x' ':Select x' ':Case {⍵}1' 'r←''one''' ':CaseList 2 3' 'r←''few''' ':Else' 'r←''many''' ':EndSelect'
      f¨1 3 4
 one  few  many 
⍝ Keywords in any case; what is no keyword
      :if 0 ⋄ 1 ⋄ :elseif 1 ⋄ 2 ⋄ :end
2
      :Foo
SYNTAX ERROR: Invalid Keyword: ":Foo"
»      :Foo
»      ∧
      ⎕FX 'r←f x' 'r←1' ':Section a' 'r←2' ':EndSection'
      f 1
2
