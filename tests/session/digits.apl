⍝ Digits to numbers: the last axis of the radices meets the first one of the digits.
      2⊥1 0 1
5
      24 60 60⊥1 2 3
3723
      1⊥1 2 3
6
      0⊥1 2 3
3
      10⊥3 3⍴⍳9
147 258 369
      (2 3⍴10 10 10 2 2 2)⊥3 2⍴⍳6
135 246
 15  22
      1 2 3⊥5
50
      1 1 0 1 1⊥1 1 0 1 1
2
      1.5⊥1 2 3
8.25
      0J1⊥1 2 3
2J2
      10⊥1 2 3 4 5 6 7 8 9 1 2
1.234567891E10
      (40⍴2)⊥40⍴1
1.099511628E12
      ⍬⊥⍬
0
      (2 0⍴0)⊥⍳0
0 0
      ''⊥''
0
      2 3⊥1 2 3
LENGTH ERROR: Mismatched left and right argument lengths
»      2 3⊥1 2 3
»         ∧
      1⊥'a'
DOMAIN ERROR
»      1⊥'a'
»       ∧
      2⊥1E200 1E308 1
DOMAIN ERROR
»      2⊥1E200 1E308 1
»       ∧
⍝ Numbers to digits, which have the sign of the radix.
      24 60 60⊤3723
1 2 3
      10 10 10⊤123 456
1 4
2 5
3 6
      0 2⊤7
3 1
      2 0 3⊤17
0 5 2
      2 2 2⊤¯1
1 1 1
      (40⍴2)⊤¯2
1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1
»      1 0
      ¯2 ¯2 ¯2⊤5
¯1 ¯1 ¯1
      2 2⊤¯1.5
1 0.5
      24 60 60⊤3723.5
1 2 3.5
      0 1 1⊤5
5 0 0
      1⊤1.25 2.5
0.25 0.5
      (2 2⍴10 2)⊤1 0 13
0 0 1
0 0 0
     
1 0 3
1 0 1
      ¯1 2⊤¯2147483648
0 0
      ¯1 ¯1⊤¯128
0 0
      1J1 0⊤5J6
0 5J6
      ⍬⊤5

      ⍴(0 3⍴0)⊤⍳4
0 3 4
      2 2⊤'a'
DOMAIN ERROR
»      2 2⊤'a'
»         ∧
      x≡2⊥(16⍴2)⊤x←⍳1000
1
⍝ Where a number lies among sorted ones.
      1 3 5⍸0 1 2 3 6
0 1 1 2 3
      1.5 2.5⍸2 2⍴1 2 3 4
0 1
2 2
      1000 1001 1002⍸0 1001 5000000
0 2 3
      0 1000000⍸5 ¯3 2000000
1 0 2
      'ace'⍸'bd'
1 2
      'ant' 'bee' 'cat'⍸'bat' 'dog'
1 3
      (3 2⍴1 1 2 2 3 3)⍸2 2⍴2 1 3 3
1 3
      1 2 3⍸'a'
3
      ⍬⍸1 2 3
0 0 0
      (,5)⍸5
1
      3 1 2⍸5
DOMAIN ERROR: Left argument must be sorted ascending
»      3 1 2⍸5
»           ∧
      'b' 'a'⍸5
DOMAIN ERROR: Left argument must be sorted ascending
»      'b' 'a'⍸5
»             ∧
      5⍸3
RANK ERROR
»      5⍸3
»       ∧
      (3 2⍴0)⍸1 2 3
LENGTH ERROR
»      (3 2⍴0)⍸1 2 3
»             ∧
      ⎕IO←0 ⋄ 1 3 5⍸0 1 2 3 6 ⋄ ⎕IO←1
¯1 0 0 1 2
