⍝ ⎕ asks for an expression, ⍞ for text. What ⍞← leaves on the line begins the answer to ⍞.
      1+⎕
⎕:
      
⎕:
      (2 3
SYNTAX ERROR: Unpaired parenthesis
»      (2 3
»      ∧
⎕:
      )wsid
is CLEAR WS
⎕:
      2×3
7
      name←{⍞←'Name: ' ⋄ (≢'Name: ')↓⍞}
      ⍴⎕←name 0
Name: ¦  Ann 
  Ann 
6
      ⍴⍞
¦
0
      who←⍞⊣⍞←'Name: ' ⋄ who
Name: ¦Ann
Name: Ann
      ⍞,5 6   ⍝ what stands to its right waits
¦x
x 5 6
      ⍞
¦)wsid
)wsid
      x←⎕ ⋄ 'not reached'
⎕:
      1÷0
DOMAIN ERROR: Divide by zero
»      1÷0
»       ∧
⎕:
      →
      ⍞←'ab' ⋄ ⍞←1 2 ⋄ ⎕←3 ⋄ ⍞
ab1 2
3
¦x
x
      ⍞←'ab' ⋄ t←88⌶')NOTHING' ⋄ ⍞   ⍝ what is caught leaves the line alone
ab¦c
abc
      ⍞←'a line feed',(⎕UCS 10),'goes down' ⋄ ⍞
a line feed
           goes down¦.
»           goes down.
      ⍞←'one that stands in a longer text than fits into a line',(⎕UCS 10),'begins a new one, as others do' ⋄ ⍞
one that stands in a longer text than fits into a line
begins a new one, as others do¦.
begins a new one, as others do.
      ⍞←'a return',(⎕UCS 13),'goes back' ⋄ ⍞
a return
goes back¦.
goes back.
      ⍞←2 2⍴⍳4 ⋄ ⍞
1 2
3 4¦5
3 45
      ⎕←1+⍞←7
7
8
⍝ Backspaces go back into what ⍞← has written, and the answer is typed over it.
      ⍞←'abc',⎕UCS 8 8 ⋄ x←⍞
abc¦Z
      x
aZc
      ⍞←'abc',⎕UCS 8 ⋄ x←⍞
abc¦YZ
      x
abYZ
