⍝ Source text comes back from the tokens: blanks where they are needed, control structures indented.
      ⎕FX 'r←{a}h x;y' '⍝ a note' ':If x' 'r←1 ⍝ yes' 'L:y←''it''''s'' ''b'' 1' ':Else' '  ⍝ inner' ':EndIf' 'a.b.c←+.×/x[1;2]' '→(x>3)/L ⋄ ⎕←⎕IO,⎕TS'
      h
     ∇ r←{a}h x;y
[1]    ⍝ a note
[2]    :If x
[3]        r←1 ⍝ yes
[4]    L:  y←'it''s' 'b' 1
[5]    :Else
[6]        ⍝ inner
[7]    :EndIf
[8]    a.b.c←+.×/x[1;2]
[9]    →(x>3)/L ⋄ ⎕←⎕IO,⎕TS
     ∇
      ⎕FX 'r←h x' ':For i :In x' 'r←{' '⍺←2 ⋄ ⍵=0:1' '⍵+1' '}3' ':EndFor' ':Select x' ':Case 1' 'x' ':CaseList 2 3' ':Else' ':EndSelect'
      h
     ∇ r←h x
[1]    :For i :In x
[2]        r←{
[3]            ⍺←2 ⋄ ⍵=0:1
[4]            ⍵+1
[5]        }3
[6]    :EndFor
[7]    :Select x
[8]    :Case 1
[9]        x
[10]   :CaseList 2 3
[11]   :Else
[12]   :EndSelect
     ∇
      h¨
 ∇h ¨
      f←{⍺←2 ⋄ ⍵=0:1 ⋄ ⍺×⍵-1}
      f
     ∇f←{⍺←2 ⋄ ⍵=0:1 ⋄ ⍺×⍵-1}
     ∇
      f¨
 {⍺←2 ⋄ ⍵=0:1 ⋄ ⍺×⍵-1} ¨
      ⎕FX 'h x' '12000000000000000000000000000000000000 1E3 ¯.5 1J2 #.a ##.b'
      h∘h
 ∇h ∘ ∇h 
