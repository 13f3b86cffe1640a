⍝ What ⎕SM may hold, and what becomes of it.
      ⎕SM ⋄ ⍴⎕SM
0 13
      ⎕SM←'name' 2 3 0 0 3 ⋄ ⎕SM
 NAME  2 3 0 0 3
      ⎕SM←3 5⍴'a' 1 1 0 0(2 3⍴'abcdef')2 1 0 0 12.5 5 1 0 0 ⋄ ⍴⎕SM
3 5
      ⎕SM←'ab'
LENGTH ERROR
»      ⎕SM←'ab'
»         ∧
      ⎕SM←'abcd'
DOMAIN ERROR
»      ⎕SM←'abcd'
»         ∧
      ⎕SM←'ab' 0 1
LIMIT ERROR
»      ⎕SM←'ab' 0 1
»         ∧
      ⎕SM←'ab' 26 1
FIELD POSITION ERROR
»      ⎕SM←'ab' 26 1
»         ∧
      ⎕SM←'ab' 1 1 ¯1
DOMAIN ERROR
»      ⎕SM←'ab' 1 1 ¯1
»         ∧
      ⎕SM←'ab' 1 1 0 0 25
FIELD TYPE/BEHAVIOUR UNRECOGNISED
»      ⎕SM←'ab' 1 1 0 0 25
»         ∧
      ⎕SM←5 1 1 0 0 1
FIELD CONTENTS/TYPE MISMATCH
»      ⎕SM←5 1 1 0 0 1
»         ∧
      ⎕SM←(3 2⍴⍳6)1 1 0 0 92
FIELD CONTENTS TOO MANY COLUMNS
»      ⎕SM←(3 2⍴⍳6)1 1 0 0 92
»         ∧
      ⎕SM←'ab' 1 1 0 0 0 0(1 2 3)
FIELD ATTRIBUTES LENGTH ERROR
»      ⎕SM←'ab' 1 1 0 0 0 0(1 2 3)
»         ∧
      ⎕SM←'' 1 1
NONCE ERROR
»      ⎕SM←'' 1 1
»         ∧
      ⎕SM←(1 1 1⍴'a')1 1
FIELD CONTENTS RANK ERROR
»      ⎕SM←(1 1 1⍴'a')1 1
»         ∧
      ⎕SM←12.345 1 1 0 3 52 8192
FIELD SIZE ERROR
»      ⎕SM←12.345 1 1 0 3 52 8192
»         ∧
      ⍴⎕SM ⍝ a refused form changes nothing
3 5
      ⎕SM←1 3⍴(⊂2 3⍴'a' 1 1 'b' 2 2),2 2 ⋄ ≡⎕SM
¯2
      ⎕FX'f;⎕SM' '⎕SM←''local'' 1 1 ⋄ ⍴⎕SM' ⋄ f ⋄ ≡⎕SM
1 3
¯2
      ⎕KL'ER' ⋄ ⎕KL'UL' 'LL' 'zz'
Enter
 Control+Home  Home  zz 
      ⎕KL 2 2⍴'ERUL'
RANK ERROR
»      ⎕KL 2 2⍴'ERUL'
»      ∧
      ⎕KL 5
DOMAIN ERROR
»      ⎕KL 5
»      ∧
      ⎕RTL←1 ⋄ ⎕SM←2 7⍴'one' 1 1 0 5 1 0 7.25 2 1 0 6 5 4
      ('QT' 'ER')(1 1 2 'x')⎕SR 1 2 ⋄ 1⊃⎕SM[1;]
1 1 3    32  1 0 
oxe
      ⎕SM←1 7⍴'several words' 1 1 0 0 1 65536 ⋄ {}('QT' 'ER')(1 1 3 'x')⎕SR 1 ⋄ ⎕SM[1;1] ⍝ the first character clears the rest
 sex           
      ⎕SM←2 7⍴'one' 1 1 0 5 1 0 7.25 2 1 0 6 5 4
      ('QT' 'ER')(2 1 1 '-')⎕SR 1 2 ⋄ ⎕SM[2;1]
2 1 2    36  0 1 
  - 7.25  
      ('QT' 'ER')(1 1 1 'DB')⎕SR 2 1
1 1 1    32  0 0 
      ⎕SR 3
INDEX ERROR
»      ⎕SR 3
»      ∧
      ⎕SR ⍬
LENGTH ERROR
»      ⎕SR ⍬
»      ∧
      'abc'⎕SR 1
LENGTH ERROR
»      'abc'⎕SR 1
»           ∧
      ('Q?' 'ER')1 ⎕SR 1
KEY CODE UNRECOGNISED
»      ('Q?' 'ER')1 ⎕SR 1
»                   ∧
⍝ Numbers beyond all sense.
      ⎕SM←1 7⍴45000 4 10 1 100000000 90 0
LIMIT ERROR
»      ⎕SM←1 7⍴45000 4 10 1 100000000 90 0
»         ∧
      ⎕SM←1 3⍴'a' 1 1 ⋄ ⎕SR 4294967297
INDEX ERROR
»      ⎕SM←1 3⍴'a' 1 1 ⋄ ⎕SR 4294967297
»                        ∧
⍝ A number that was cut is one for every field. What time cut short goes on, and too many digits are cut.
      ⎕SM←2 7⍴1234.5 1 1 0 9 6 0 0 2 1 0 9 5 0 ⋄ {}('QT' 'ER')(1 1 1 'CT')⎕SR 1 2
      {}('QT' 'ER')(2 1 1 'PT')⎕SR 1 2 ⋄ 2⊃⎕SM[;1]
 1,234.5   
      ⎕SM←1 7⍴0 1 1 0 9 52 8192 ⋄ r←('QT' 'ER')(1 1 1 '1')⎕SR 1 ⋄ {}('QT' 'ER')(1(2⊃r)(3⊃r)'2'(5⊃r))⎕SR 1 ⋄ ⎕SM[;1]
12
      ⎕PP←4 ⋄ ⎕SM←1 7⍴(,⊂'12345678')1 1 0 9 5 0 ⋄ {}('QT' 'ER')(1 1 1 'TB')⎕SR 1 ⋄ ⎕SM[;1]
  1234      
      ⎕SM←2 7⍴'a' 1 1 0 0 0 0 'b' 2 1 0 0 0 16 ⋄ ('QT' 'ER')(1 1 1 'TB')⎕SR 1 2 ⍝ the second one ends the read
2 1 1    16  0 0 
      ⎕SM←1 5⍴(0 13⍴⊂0)3 3 0 0
LIMIT ERROR
»      ⎕SM←1 5⍴(0 13⍴⊂0)3 3 0 0
»         ∧
⍝ In a window of another size the form has another place: that ends the read.
      ⎕RTL←0 ⋄ ⎕SM←1 3⍴'abc' 1 1 ⋄ 'F'⎕WC'Form' ⋄ 'F.S'⎕WC'SM'(0 0)(50 50) ⋄ over←0 ⋄ {over:_←⍬ ⋄ _←⎕DL .1 ⋄ F.S.Size←⍵ 90 ⋄ ∇ 135-⍵}&60 ⋄ ⎕←(,⊂'F1' 'F2')⎕SR 1 ⋄ over←1
1 1 1    0 0
