⍝ Destructors run when the last reference goes, from the class to its bases.
      a←':Class A' ':Field Public n' ':Field Public other' '∇Make x' ':Access Public' ':Implements Constructor' 'n←x' '∇'
      ⎕FIX a,'∇End' ':Implements Destructor' '⎕←''A ends'' n' '∇' ':EndClass'
      ⎕FIX':Class B:A' '∇Make x' ':Access Public' ':Implements Constructor :Base x' '∇' '∇End' ':Implements Destructor' '⎕←''B ends''' '∇' ':EndClass'
      x←y←⎕NEW B 1
      x←0
      y←0
B ends
 A ends  1
      (⎕NEW A 2).n
 A ends  2
2
      {z←⎕NEW A ⍵ ⋄ 0}3
 A ends  3
0
      x←⎕NEW A 3
      )ERASE x
 A ends  3
⍝ One that holds itself goes at once, two that hold each other when the workspace is swept.
      x←⎕NEW A 4 ⋄ x.other←x
      ⎕EX'x'
 A ends  4
      x←⎕NEW A 5 ⋄ y←⎕NEW A 5 ⋄ x.other←y ⋄ y.other←x
      x←y←0 ⋄ z←⎕WA
 A ends  5
 A ends  5
⍝ One in a namespace without a name goes when nothing outside leads there any more, however long others were at work there.
      x←⎕NS'' ⋄ x.all←x.⎕NS¨200⍴⊂'' ⋄ x.a←⎕NEW A 6 ⋄ y←x.all ⋄ x←⊃y
      {}{≢⍵.⎕NL 2}¨¨50⍴⊂y ⋄ x.all←y
      y←0 ⋄ x←0
 A ends  6
⍝ Nor do those that were linked meanwhile keep it.
      a←'f n;x;y;o;last' 'y←x.all←(x←⎕NS⍬).⎕NS¨400⍴⊂⍬' 'x←last←0' ':For o :In y' 'o.last←last ⋄ last←o' ':EndFor'
      {}⎕FX a,⊂'o.a←⎕NEW A n' ⋄ f 7 ⋄ f 8 ⋄ f 9
 A ends  7
 A ends  8
 A ends  9
⍝ What was never constructed is not destroyed; what is left goes with the workspace.
      ⎕NEW A
LENGTH ERROR: No matching constructor
»      ⎕NEW A
»      ∧
      x←⎕NEW A 6
      )clear
 A ends  6
clear ws
⍝ A destructor runs before the next token is read: in conditions, operands and calls as well as behind statements.
      _←⎕FIX':Class Lock' '∇make' ':Access Public' ':Implements Constructor' '#.locked←1' '∇' '∇gone' ':Implements Destructor' '#.locked←0' '∇' ':EndClass'
      _←⎕FX't n;i;l' ':For i :In ⍳n' 'l←⎕NEW Lock' ':If 1⊣l←0' 'r,←locked' ':EndIf' 'l←⎕NEW Lock' ':While 0∧l←0' ':EndWhile' 'r,←locked' 'l←⎕NEW Lock' 'r,←locked,l←0' ':EndFor'
      _←⎕FX'z←f;l' 'l←⎕NEW Lock' 'z←0' ⋄ g←{l←⎕NEW Lock ⋄ ⍵}
      r←⍬ ⋄ t 50 ⋄ +/r
0
      +/∊{(locked,f),(locked,g 0),{l←⎕NEW Lock ⋄ 0=l←0:locked}0}¨⍳50
0
⍝ The end of the session is the end of all instances.
      ⎕SE.⎕FIX':Class S' '∇End' ':Implements Destructor' '⎕←''S ends''' '∇' ':EndClass'
      ⎕SE.(s←⎕NEW S)
⎕SE.[S]
      )off
S ends
