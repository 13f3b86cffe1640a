⍝ f⍤k applies f to cells: the arrays made by the last k axes.
      (2 3⍴⍳6)+⍤1⊢10 20 30
11 22 33
14 25 36
      10 20+⍤0 1⊢2 3⍴0
10 10 10
20 20 20
      {⊂⌽⍵}⍤1⊢2 3⍴⍳6
 3 2 1  6 5 4 
      (⊂⍤⌽)⍤1⊢2 3⍴⍳6
 3 2 1  6 5 4 
      {⍵[⍋⍵]}⍤1⊢2 3⍴3 1 2 6 5 4
1 2 3
4 5 6
      {⍵/⍳⍵}⍤0⊢3 1 2
1 1 1 2 2 2 3 3 3
1 0 0 0 0 0 0 0 0
1 1 2 2 0 0 0 0 0
      +/⍤2⊢2 2 3⍴⍳12
 6 15
24 33
      +⌿⍤2⊢2 2 3⍴⍳12
 5  7  9
17 19 21
      1 2,⍤0⊢3 4
1 3
2 4
      1 2,⍤0 1⊢2 2⍴0
1 0 0
2 0 0
      'ab',⍤1⊢2 3⍴'xyzuvw'
abxyz
abuvw
      'ab'{⍺⍵}⍤0⊢'cd'
ac
bd
      ⍴,⍤2⊢2 3 4⍴⍳24
2 12
      ⍴⍉⍤2⊢2 3 4⍴⍳24
2 4 3
      2↑⍤1⊢3 5⍴⍳15
 1  2
 6  7
11 12
      2 1⌷⍤0 1⊢2 3⍴⍳6
2 4
      (2 3⍴'abcdef')⍳⍤1 0⊢'cd'
3 1
      (2 3⍴'abcabd')≡⍤1⊢2 3⍴'abcabc'
1 0
      9 11○⍤1 0⊢1J2 3J4
1 2
3 4
⍝ Three numbers: for one argument, for the left, for the right. Negative ones count from the other side.
      {⊂⍵}⍤0 1 2⊢1 2
1 2
      1 2{⊂⍺ ⍵}⍤2 0 1⊢2 2⍴⍳4
 1  1 2   2  3 4  
      {⊂⍵}⍤¯1⊢2 3⍴⍳6
 1 2 3  4 5 6 
      {⊂⍵}⍤¯5⊢1 2
1 2
      -⍤3⊢1 2
¯1 ¯2
⍝ Frames must agree, or one of them is empty.
      (2 3⍴0)+⍤1⊢3 3⍴0
LENGTH ERROR: It must be that either the left and right frames match or one of them has length 0
»      (2 3⍴0)+⍤1⊢3 3⍴0
»              ∧
      (2 3⍴0)+⍤1⊢2 2 3⍴0
RANK ERROR
»      (2 3⍴0)+⍤1⊢2 2 3⍴0
»              ∧
      (2 3⍴0)+⍤1⊢2 4⍴0
LENGTH ERROR: Mismatched left and right argument shapes
»      (2 3⍴0)+⍤1⊢2 4⍴0
»              ∧
      -⍤2.5⊢1
DOMAIN ERROR
»      -⍤2.5⊢1
»       ∧
      -⍤1 2 3 4⊢1
LENGTH ERROR
»      -⍤1 2 3 4⊢1
»       ∧
      -⍤⍬⊢1
LENGTH ERROR
»      -⍤⍬⊢1
»       ∧
      -⍤'a'⊢1
DOMAIN ERROR
»      -⍤'a'⊢1
»       ∧
      -⍤(1 1⍴0)⊢1
RANK ERROR
»      -⍤(1 1⍴0)⊢1
»       ∧
⍝ Functions that reach all cells at once give what they give for each.
      x←2 3 4⍴⍳24
      ref←{f←⍺⍺ ⋄ k←⍵⍵ ⋄ (f⍤k⊢⍵)≡{f ⍵}⍤k⊢⍵}
      ((⌽ref 1)x)((⌽ref 0)x)((⊖ref 2)x)((-ref 1)x)((+/ref 1)x)((+⌿ref 1)x)((+⌿ref 2)x)((+\ref 2)x)((+⍀ref 2)x)((+⌿ref 0)x)
1 1 1 1 1 1 1 1 1 1
      ref←{k a b←⍵ ⋄ (a+⍤k⊢b)≡a{⍺+⍵}⍤k⊢b}
      (ref 0 x 5)(ref 1(⍳4)x)(ref 2(3 4⍴⍳12)x)(ref(0 2)(1 2)x)(ref(1 0)(1 2 3)(4 5))(ref(1 0)(2 3⍴⍳6)(4 5))
1 1 1 1 1 1
      (ref(1 0)(2 3 1⍴⍳6)(2 3⍴7))(ref(1 2)(2 1⍴⍳2)(2 3 1⍴⍳6))(ref(0 1)(2 3⍴⍳6)x)(ref(1 0)x(2 3⍴⍳6))(ref ¯1 x x)
1 1 1 1 1
⍝ Without cells the function sees the prototype.
      ⍴{⍵,1}⍤1⊢0 2⍴0
0 3
      {}⍤1⊢2 2⍴0
      x←{}⍤1⊢2 2⍴0
VALUE ERROR: No result was provided when the context expected one
»      x←{}⍤1⊢2 2⍴0
»          ∧
⍝ An error leaves the operand suspended; mended, the operator finishes.
⍝ (not compiled)
      ⎕FX 'r←inv x' 'r←÷x'
      inv⍤0⊢1 0 4
DOMAIN ERROR: Divide by zero
inv[1] r←÷x
»         ∧
      x←2
      →1
1 0.5 0.25
