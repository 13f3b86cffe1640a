⍝ Items meet items, a single one meets all of them.
      1 2 3+10 20 30
11 22 33
      (1 2)(3 (4 5))+1 10
 2 3  13  14 15  
      1 2 3+1 2
LENGTH ERROR: Mismatched left and right argument shapes
»      1 2 3+1 2
»           ∧
      (1 2 3)(4 5)+(1 2)(3 4)
LENGTH ERROR: Mismatched left and right argument shapes
»      (1 2 3)(4 5)+(1 2)(3 4)
»                  ∧
      1 2 3+[1]4 5 6
5 7 9
      1+[⍬]2
3
      1+[1]2
LENGTH ERROR: Invalid axis
»      1+[1]2
»       ∧
      1+[0]2
RANK ERROR: Invalid axis
»      1+[0]2
»       ∧
⍝ Whole numbers widen when they must.
      100+100 100
200 200
      ¯128-1 2
¯129 ¯130
      2147483647 1+1 1
2147483648 2
      2147483647×2147483647
4.611686014E18
      -¯128 5
128 ¯5
      |¯2147483648 1
2147483648 1
      1 0 1+1 1 0
2 1 1
      0 1-1 1
¯1 0
      6 7÷3 2
2 3.5
      200⌈1 2 3
200 200 200
      ¯200⌈1 2 3
1 2 3
      2.5⌈1 2 3
2.5 2.5 3
⍝ Residue takes the sign of its left argument.
      3 ¯3 0 1|¯7 7 5 ¯5
2 ¯2 5 0
      2.5 ¯2.5|¯1 1
1.5 ¯1.5
      12 ¯12 0∨18 18 0
6 6 0
      12 ¯4 0∧18 6 5
36 ¯12 0
      0.2∨0.3
0.1
      10J11∨11J11
1
⍝ Comparisons are tolerant where a fraction takes part, and nothing but 0 equals 0.
      1=1+1E¯15 1E¯13
1 0
      0=1E¯300
0
      0.1|0.3
0
      ⌊2.9999999999999996 5.5
3 5
      ⎕CT←0
      1=1+1E¯15 1E¯13
0 0
      0=0.1|0.3
0
      ⌊2.9999999999999996 5.5
2 5
⍝ Neighbours change no answer: a real number among complex ones, large whole numbers beside each other.
      ⊃¨(⌊¯6.5E¯232 0J1)(⌈6.5E¯232 0J1)
¯1 1
      (¯19|2⍴9007199254740992),7⊤2⍴¯9007199254740992
¯9 ¯9 3 3
      ⎕CT←1E¯14
      'abc'='axc'
1 0 1
      'abc'=1 2 3
0 0 0
      'a'<1
DOMAIN ERROR
»      'a'<1
»         ∧
      1 0 1='a'
0 0 0
⍝ Division by zero.
      0 0÷0
1 1
      5 6÷0 1
DOMAIN ERROR: Divide by zero
»      5 6÷0 1
»         ∧
      1.5÷0
DOMAIN ERROR: Divide by zero
»      1.5÷0
»         ∧
      ÷0
DOMAIN ERROR: Divide by zero
»      ÷0
»      ∧
      1E300÷1E¯10
DOMAIN ERROR
»      1E300÷1E¯10
»           ∧
      ⎕DIV←1
      5 0 3÷0 0 2
0 0 1.5
      ÷0 2
0 0.5
      3J4÷0
0
      ⎕DIV←0
⍝ Complex numbers.
      3J4×1J1 2
¯1J7 6J8
      |3J4 ¯5
5 5
      ×3J4
0.6J0.8
      ¯8*÷3
1J1.732050808
      0J1*2
¯1
      ⍟¯1
0J3.141592654
      ¯1○2
1.570796327J¯1.316957897
      ⌊0.5J0.5
0J1
      3J4<5
DOMAIN ERROR
»      3J4<5
»         ∧
      3J1E¯15<5
1
⍝ Powers, factorials, circle functions.
      2*10 ¯1 0.5
1024 0.5 1.414213562
      10*¯400
0
      0*0
1
      0*¯1
DOMAIN ERROR
»      0*¯1
»       ∧
      2⍟8
3
      1⍟2
DOMAIN ERROR
»      1⍟2
»       ∧
      !0 5 0.5
1 120 0.8862269255
      !171
DOMAIN ERROR
»      !171
»      ∧
      2 3 ¯5 2.5!5 ¯2 ¯3 5
10 ¯4 6 10.86497745
      0 1 2○0
1 0 1
      z←1J0 0J¯1 ¯3J4 ¯1 ¯1J¯1E¯300 ⋄ (9○z)(10○z)(11○z)(12○z)≡↓⍉↑(⊂9 10 11 12)○¨z
1
      ⍴1○4 4⍴(16⍴0),300
4 4
      13○1
DOMAIN ERROR: Invalid function selection
»      13○1
»        ∧
⍝ Logic knows 0 and 1 only.
      0 0 1 1∧0 1 0 1
0 0 0 1
      0 0 1 1⍲0 1 0 1
1 1 1 0
      0 0 1 1≤0 1 0 1
1 1 0 1
      ~1 0 1
0 1 0
      ~2
DOMAIN ERROR
»      ~2
»      ∧
      2⍱1
DOMAIN ERROR
»      2⍱1
»       ∧
⍝ Empty arguments: no item, no error.
      -''

      ''+1

⍝ Decimal arithmetic.
      ⎕FR←1287 ⋄ ⎕PP←34
      1÷3
0.3333333333333333333333333333333333
      0.1+0.2
0.3
      2*0.5
1.414213562373095048801688724209698
      2147483647+1
2147483648
      1E400×2
2E400
      ÷3 4
0.3333333333333333333333333333333333 0.25
      ⌈/⍬
¯9.999999999999999999999999999999999E6144
      ⎕FR←645 ⋄ ⎕PP←10
      1E308×10
DOMAIN ERROR
»      1E308×10
»           ∧
⍝ A lower argument lies along the axes that are named.
      (2 3⍴⍳6)+[1]10 20
11 12 13
24 25 26
      (2 3 4⍴⍳24)×[1 3]2 4⍴1 2 3 4 0 0 0 1
1  4  9 16
5 12 21 32
9 20 33 48
»          
0  0  0 16
0  0  0 20
0  0  0 24
      (2 3⍴⍳6)+[1 1]2 2⍴1
DOMAIN ERROR: Repeated axis
»      (2 3⍴⍳6)+[1 1]2 2⍴1
»              ∧
      (2 3⍴⍳6)+[1]10 20 30
LENGTH ERROR
»      (2 3⍴⍳6)+[1]10 20 30
»              ∧
      (2 2⍴1)+1 2 3 4
RANK ERROR: Mismatched left and right argument ranks
»      (2 2⍴1)+1 2 3 4
»             ∧
      ⍴(,5)+1 1⍴3
1 1
⍝ An empty nested argument leaves its prototype.
      ≡(0⍴⊂1 2)+0⍴⊂3 4
2
      ⊃(0⍴⊂1 2)+0⍴⊂3 4
0 0
      1 'a'=1 'b'
1 0
⍝ Variables stay as they were.
      A←2.5 3.5 ⋄ B←A+1 ⋄ C←-A ⋄ A
2.5 3.5
      A←1 0 1 ⋄ B←A∧0 1 1 ⋄ C←~A ⋄ A
1 0 1
⍝ Namespaces are equal to themselves only.
      n←⎕NS ''
      n=n n 3
1 1 0
      n+1
DOMAIN ERROR
»      n+1
»       ∧
⍝ Whole numbers have an exact remainder as long as all their digits are there, and powers of numbers on an axis turn by quarters.
      (3|2*50)(10|123456789012341)(7|2*46+⍳5)(¯7|2*46+⍳5)(7|-2*46+⍳5)(3|2*53)(0.1|0.3 1)
1 1  4 1 2 4 1  ¯3 ¯6 ¯5 ¯3 ¯6  3 6 5 3 6  2  0 0 
      (¯1*2*40)(¯1*1+2*40)(0J1*3+2*40)(¯5○0J¯1E7)
1 ¯1 0J¯1 ¯16.81124283J¯1.570796327
⍝ The tangent has an answer where sine and cosine have none, and roots keep their digits beside their zeros.
      (3○0J1000)(4○0J1.00000001)(0○1J1E¯9)
0J1 0J0.0001414213562 0.00003162277661J¯0.00003162277659
      ⎕FR←1287 ⋄ (3|2*100)(¯3|10*33)(1○1E40 1E100 123456.789)(1 2○○1E10)(1=×1○1E6000) ⋄ ⎕FR←645
1 ¯2  ¯0.569633401 ¯0.3723761237 ¯0.9986640823  0 1  0
