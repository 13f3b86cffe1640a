⍝ The code of an array's narrowest representation, however it came about
      ⎕DR¨1(,1)⍬(3>2)(1 0 1)(1 2 3)1000 100000 1.5 1J1
83 83 83 83 11 83 163 323 645 1289
      ⎕DR¨'a' 'abc' '⍳⍴' (⎕UCS 128512) ''
80 80 160 320 80
      ⎕DR¨(⊂1 2)(1 2 3÷1 2 3)('a' 1)
326 11 326
      ⎕DR ⎕NS''
326
      ⎕FR←1287
      ⎕DR 0.1
1287
      ⎕FR←645
⍝ The same bits as another type
      323 ⎕DR 1 2 3 4
67305985
      11 ⎕DR'A'
0 1 0 0 0 0 0 1
      ⎕DR 11 ⎕DR 'A'
11
      83 ⎕DR 1.5
0 0 0 0 0 0 ¯8 63
      645 ⎕DR 83 ⎕DR 1.5
1.5
      80 ⎕DR 2 2⍴16961 17475
ABCD
ABCD
      82 ⎕DR ⎕UCS 65 134 135
A↑↓
      163 ⎕DR 0 2⍴1
      323 ⎕DR 1 2 3
LENGTH ERROR: The total number of bits in the right argument is not an exact multiple of the number of bits in the type given in the left argument
»      323 ⎕DR 1 2 3
»          ∧
      645 ⎕DR 8⍴¯1
DOMAIN ERROR
»      645 ⎕DR 8⍴¯1
»          ∧
      1289 ⎕DR 16⍴¯1
DOMAIN ERROR
»      1289 ⎕DR 16⍴¯1
»           ∧
⍝ Converted values, and which of them fit
      163 83 ⎕DR 1000 ¯5 200
 0 ¯5 0  0 1 0 
      0 80 ⎕DR 65 300
 A   1 0 
      0 323 ⎕DR 'A⍳'
 65 9075  1 1 
      0 645 ⎕DR 'A⍳'
 65 9075  1 1 
      0 83 ⎕DR 1 2.5 300 4
 1 0 0 4  1 0 0 1 
      0 645 ⎕DR 1 2J1 2.5
 1 0 2.5  1 0 1 
      0 1289 ⎕DR 1.5 2
 1.5 2  1 1 
      0 1287 ⎕DR 1.5 2
 1.5 2  1 1 
      0 11 ⎕DR 0 1 2 1
 0 1 0 1  1 1 0 1 
      163 323 ⎕DR 65 0
 65  1 
      ⎕DR¨0 323 ⎕DR 1 2
323 11
      v←1 2 3 ⋄ r←0 83 ⎕DR v ⋄ v[1]←100000 ⋄ r
 1 2 3  1 1 1 
⍝ Arguments that don't fit
      326 ⎕DR 1
DOMAIN ERROR: Invalid conversion code
»      326 ⎕DR 1
»          ∧
      643 ⎕DR 8⍴1
DOMAIN ERROR: Invalid conversion code
»      643 ⎕DR 8⍴1
»          ∧
      1 2 3 ⎕DR 1
DOMAIN ERROR: Invalid left argument: three elements only allowed with Vurevav Edition
»      1 2 3 ⎕DR 1
»            ∧
      1 2 3 4 ⎕DR 1
LENGTH ERROR: Invalid left argument
»      1 2 3 4 ⎕DR 1
»              ∧
      (1 1⍴83) ⎕DR 1
RANK ERROR: Invalid left argument
»      (1 1⍴83)⎕DR 1
»              ∧
      'a' ⎕DR 1
DOMAIN ERROR: Invalid left argument
»      'a'⎕DR 1
»         ∧
      83 ⎕DR ⊂1 2
DOMAIN ERROR: Invalid right argument
»      83 ⎕DR⊂1 2
»         ∧
