⍝ run with: AutoFormat=0
⍝ Code stays where it was typed. Only RD indents it by its structure.
      put←{(3 ⍺)(2024⌶)⍵} ⋄ key←{(4 ⍺)(2024⌶)⍵}
      ('r←f x' ':If x' '  r←1' '    r←2' 'L: r←3' '  ⍝ so' ':EndIf')put'f' ⋄ 'EP'key'f'
      ↑3(2024⌶)'f'
r←f x  
:If x  
  r←1  
    r←2
L: r←3 
  ⍝ so 
:EndIf 
      'RD'key'f' ⋄ ↑3(2024⌶)'f'
 r←f x   
 :If x   
     r←1 
     r←2 
 L:  r←3 
     ⍝ so
 :EndIf  
      'BK'key'f' ⋄ 'QT'key'f' ⋄ ('g←{' '   ⍵>3:1' '2' '}')put'g' ⋄ 'EP'key'g' ⋄ ↑⎕NR'g'
g←{     
   ⍵>3:1
2       
}       
⍝ And after a compaction.
      {}⎕WA ⋄ ↑⎕NR'g'
g←{     
   ⍵>3:1
2       
}       
⍝ And from a workspace.
      ⎕SAVE'w' ⋄ ⎕EX'g' ⋄ 'g'⎕CY'w' ⋄ ↑⎕NR'g'
g←{     
   ⍵>3:1
2       
}       
