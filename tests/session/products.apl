⍝ stress every 2000
⍝ f.g: f between what g gives for a row and a column.
      1 2 3+.×4 5 6
32
      (2 3⍴⍳6)+.×3 2⍴⍳6
22 28
49 64
      (2 3⍴⍳6)+.×1 2 3
14 32
      1 2+.×2 3⍴⍳6
9 12 15
      1 2 3-.×4 5 6
12
      ⍴(2 3 4⍴⍳24)+.×4 5⍴⍳20
2 3 5
      1.5 2+.×2 1.5
6
      1J1 2+.×3 4J1
11J5
      (2 2⍴1E200)+.×2 2⍴1E200
DOMAIN ERROR
»      (2 2⍴1E200)+.×2 2⍴1E200
»                   ∧
      46341 46341+.×46341 46341
4294976562
      2 ¯1+.×2 2⍴2147483647
2147483647 2147483647
⍝ One item goes with any length, a column does not.
      5+.×1 2 3
30
      (1 1⍴5)+.×1 2 3
30
      1 2 3+.×5
30
      1 2 3+.×1 1⍴5
30
      (3 1⍴5)+.×1 2 3 4
LENGTH ERROR: Mismatched left and right argument lengths
»      (3 1⍴5)+.×1 2 3 4
»               ∧
      1 2+.×1 2 3
LENGTH ERROR: Mismatched left and right argument lengths
»      1 2+.×1 2 3
»           ∧
      +.×1 2
SYNTAX ERROR: The function requires a left argument
»      +.×1 2
»        ∧
      (8⍴1)+.×[1]1 2
SYNTAX ERROR
»      (8⍴1)+.×[1]1 2
»             ∧
⍝ Nothing in between: the identity.
      (2 0⍴0)+.×0 3⍴0
0 0 0
0 0 0
      (2 0⍴0)∧.=0 3⍴0
1 1 1
1 1 1
      ⍬⌈.+⍬
¯1.797693135E308
      ⍴(0 2⍴0)+.×2 3⍴0
0 3
⍝ Texts and comparisons.
      (3 2⍴'abcdab')∧.='ab'
1 0 1
      (3 2⍴'abcdab')∨.≠2 2⍴'abba'
0 1
1 1
0 1
      'ab'∧.=1 2
0
      'ab'∨.≠1 2
1
      'ab'∧.<'cd'
DOMAIN ERROR
»      'ab'∧.<'cd'
»            ∧
      1 2 3∧.<2 3 4
1
      1 2 3+.=1 5 3
2
      (2 3⍴1 0 1 1 1 0)∨.∧3 2⍴0 1 1 0 0 0
0 1
1 1
      1 0 1≠.∧1 1 1
0
⍝ Functions of one's own, and nested arrays.
      1 2 3+.{⍺×⍵}4 5 6
32
      (2 2⍴⍳4),.{⊂⍺ ⍵}2 2⍴⍳4
  1 1  2 3    1 2  2 4  
  3 1  4 3    3 2  4 4  
      f←{⍺+⍵} ⋄ g←{⍺×⍵}
      1 2 3 f.g 4 5 6
32
      1 2 3 f.×4 5 6
32
      1 2 3{⍺+⍵}.{⍺×⍵}4 5 6
32
      (⊂2 2⍴⍳4)f.{⍺×⍵}¨⊂2 2⍴⍳4
  7 10 
 15 22 
      n←⎕NS'' ⋄ n.f←f ⋄ n.g←{⍺-⍵}
      1 2 n.f.g 3 4
¯4
      (1 2)(3 4)+.×10 100
 310 420 
      'abc'≡.≡'abc'
1
      (1 2)'ab'∧.≡(1 2)'ab'
1
⍝ However a product is computed, it is what the definition gives.
      check←{p q←⍵ ⋄ ⍎'(a',p,'.',q,'b)≡a',p,'⍨⍨.{⍺',q,'⍵}b'}
      a←2 3⍴0 0 1 1 0 ⋄ b←3 33⍴1 0 0 1 1 1 0 1 0 0 0 0 1
      ∧/∊check¨'∧∨<≤=≥>≠⍱⍲'∘.,'∧∨<≤=≥>≠⍱⍲'
1
      a←3 4⍴0 0 1 1 0 ⋄ b←4 2⍴1 0 0 1 1
      ∧/∊check¨'∧∨<≤=≥>≠+-'∘.,'∧∨<≤=≥>≠⍱⍲×'
1
      a←2 1 3⍴¯5+⍳24 ⋄ b←3 2⍴3-⍳20
      ∧/∊check¨'+-×⌈⌊|'∘.,'+-×⌈⌊|=<'
1
      a←3 4⍴'abcab' ⋄ b←4 2⍴'abca'
      ∧/∊check¨'∧∨+-'∘.,'=≠'
1
      a←11 300⍴0.5×⍳100 ⋄ b←300 14⍴0.25×⌽⍳37
      (a+.×b)≡a{+/⍺×⍵}⍤1⍤1 2⊢⍉b
1
      (a+.×b[;1])≡+/a×⍤1⊢b[;1]
1
      outer←{f←⍵ ⋄ a←1 0 0 1 1 ⋄ ∧/{b←⍵⍴0 1 1 ⋄ ⍎'(a∘.',f,'b)≡a∘.{⍺',f,'⍵}b'}¨2 8 63 64 70}
      outer¨'∧∨<≤=≥>≠⍱⍲+-×⌈'
1 1 1 1 1 1 1 1 1 1 1 1 1 1
      1 0∘.÷1 0
DOMAIN ERROR: Divide by zero
»      1 0∘.÷1 0
»           ∧
⍝ Many bits meet numbers in parts, and need no more room than that.
      a←⎕IO-⍨?3 500⍴30000 ⋄ b←0=3|?500 9000⍴9 ⋄ c←a+.×b ⋄ ((+/c)≡a+.×+/b)(c[;17 9000]≡a+.×b[;17 9000]) ⋄ (⍉c)≡(⍉b)+.×⍉a
1 1
1
⍝ Short vectors take a way of their own once the code is hot, unless a result doesn't fit.
      z←⎕FX 'r←a meet b;i' ':For i :In ⍳3' 'r←(a∘.+b)(a∘.-b)(a∘.×b)(2-/a)(2+/b)(2×/a)(a+.×⌽a)(b+.×b)' ':EndFor'
      plainly←{a b←⍵ ⋄ (a∘.{⍺+⍵}b)(a∘.{⍺-⍵}b)(a∘.{⍺×⍵}b)((¯1↓a)-1↓a)((¯1↓b)+1↓b)((¯1↓a)×1↓a)(+/a×⌽a)(+/b×b)}
      {(meet/⍵)≡⊂plainly ⍵}¨((1 2 3)(4 5 6 7))((¯128 127 1)(127 ¯1))((300 2 ¯7)(⍳20))((181 182 30000)(3 4))((46341 ¯2147483648)(1 2))((0.5 ¯7 1E9)(1 0 2.5))((1 0 1)(5 6))
1 1 1 1 1 1 1
      {0::⎕EN ⋄ ⊃⌽{2-/¯1E308 1E308 ¯1E308}⍣3⊢⍵}0
11
⍝ So do tables of truth values.
      ∧/{a←⍵?300 ⋄ b←⌽a ⋄ ∧/(a∘.<b)(a∘.≤b)(a∘.=b)(a∘.≠b)≡¨(a∘.{⍺<⍵}b)(a∘.{⍺≤⍵}b)(a∘.{⍺=⍵}b)(a∘.{⍺≠⍵}b)}¨200⍴2 9 17 70
1
      ∧/{t←⍵⍴'banana⍳s' ⋄ ((t∘.=⌽t)≡t∘.{⍺=⍵}⌽t)∧(t∘.≠'ab')≡t∘.{⍺≠⍵}'ab'}¨200⍴2 5 9 17 ⋄ 1 2∘.='ab'
1
0 0
0 0
⍝ An error in an operand shows where it happened, beside a scalar, too.
      less←{⍺-⍵}
      3 less.less'abc'
DOMAIN ERROR
less[0] less←{⍺-⍵}
»               ∧
      'abc'less.less 3
DOMAIN ERROR
less[0] less←{⍺-⍵}
»               ∧
