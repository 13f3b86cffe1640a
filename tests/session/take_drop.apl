⍝ Take and drop.
      3↑5
5 0 0
      2 3↑5
5 0 0
0 0 0
      ¯2↑1 2 3
2 3
      ¯5↑1 2 3
0 0 1 2 3
      5↓1 2 3

      1↓'abc'
bc
      ¯1↓'abc'
ab
      (⍬↑'ab')(0↓'ab')
 ab  ab 
      3 ¯5↑2 3⍴⍳6
0 0 1 2 3
0 0 4 5 6
0 0 0 0 0
      ¯1 1↓3 3⍴⍳9
2 3
5 6
      2↑[2]3 4⍴⍳12
1  2
5  6
9 10
      1↓[1]3 4⍴⍳12
5  6  7  8
9 10 11 12
      ¯1 4 2↑2 3 2⍴⍳12
 7  8
 9 10
11 12
 0  0
      5↑'abc'
abc  
      ¯5↑'abc'
  abc
      3↑⍬
0 0 0
      2↑0⍴⊂1 2
 0 0  0 0 
      3↑(1 2)'ab'
 1 2  ab  0 0 
      ¯3↑'ab'(1 2)
     ab  1 2 
      2 3↑(1 2)'ab'
RANK ERROR
»      2 3↑(1 2)'ab'
»         ∧
⍝ What is left simple becomes simple.
      ≡1↓(1 2)3
1
      x←⍳5
      y←7↑x
      y←¯7↑x
      x
1 2 3 4 5
      2 3↑1 2 3
RANK ERROR
»      2 3↑1 2 3
»         ∧
      2 2↑[1 1]2 2⍴0
DOMAIN ERROR: Repeated axis
»      2 2↑[1 1]2 2⍴0
»         ∧
      2↑[3]2 2⍴0
RANK ERROR
»      2↑[3]2 2⍴0
»       ∧
      2 2↑[1]2 2⍴0
LENGTH ERROR
»      2 2↑[1]2 2⍴0
»         ∧
      (16⍴1)↑5
LIMIT ERROR: Rank of resultant array would exceed maximum permitted
»      (16⍴1)↑5
»            ∧
      1.5↑1 2
DOMAIN ERROR
»      1.5↑1 2
»         ∧
      'a'↑1 2
DOMAIN ERROR
»      'a'↑1 2
»         ∧
      (1 1⍴2)↑1 2
RANK ERROR
»      (1 1⍴2)↑1 2
»             ∧
⍝ Long rows of every type, cut at either end.
      cut←{k←⍺ ⋄ n←2⊃⍴⍵ ⋄ ((k↑[2]⍵)≡⍵[;⍳k;])∧((-k)↑[2]⍵)≡⍵[;(n-k)+⍳k;]}
      1 19∘.cut(⊂41 70 1)⍴¨(0=3|⍳11)(⍳11)(÷⍳11)('ab' 1(2 3))
1 1 1 1
1 1 1 1
