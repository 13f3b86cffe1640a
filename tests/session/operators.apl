⍝ Each meets items one by one; a single item goes with all of the others.
      {⍵ ⍵}¨1 2 3
 1 1  2 2  3 3 
      1 2{⍺ ⍵}¨3 4
 1 3  2 4 
      1 {⍺ ⍵}¨3 4
 1 3  1 4 
      (1 2)(3 4){⍺+⍵}¨10
 11 12  13 14 
      1 2+¨3 4 5
LENGTH ERROR: Mismatched left and right argument shapes
»      1 2+¨3 4 5
»          ∧
      -¨1(2 3)
¯1  ¯2 ¯3 
      5⍨¨1 2 3
5 5 5
      +/¨(1 2 3)(4 5)
6 9
      {⍵}¨¨(1 2)(3 4)
 1 2  3 4 
      {⍵+1}¨⍬

      x←{}¨1 2 3
VALUE ERROR: No result was provided when the context expected one
»      x←{}¨1 2 3
»          ∧
⍝ Where only some items have an answer there is none, which matters to who needs it.
      {⍵=2:⍵}¨1 2 3 ⋄ 'next'
next
      {⍵=2:⍵}¨¨(1 2)(2 3) ⋄ {⍵=2:⍵}⍤0¨(1 2)(2 3) ⋄ 'next'
next
      x←{⍵=2:⍵}¨1 2 3
VALUE ERROR: No result was provided when the context expected one
»      x←{⍵=2:⍵}¨1 2 3
»               ∧
⍝ Reduction goes from the right.
      +/1 2 3
6
      -/10 5 2
7
      ÷/1 2 4
2
      +/5
5
      +/⍬
0
      ×/⍬
1
      ⌊/⍬
1.797693135E308
      {⍺ ⍵}/1 2 3
 1  2 3  
      {⍺-⍵}/10 5 2
7
      ⌈/3 1.5 4
4
      +/1.5 2.5
4
      +/(1 2)(3 4)
 4 6 
      ∧/1 1 0
0
      ∨/0 0 1
1
      =/1 0 0
1
      +/2147483647 1
2147483648
      +/1E308 1E308
DOMAIN ERROR
»      +/1E308 1E308
»       ∧
      ⍟/⍬
DOMAIN ERROR
»      ⍟/⍬
»       ∧
      f←+/ ⋄ f 1 2 3
6
⍝ Along an axis; without items the identity stands for them, in the structure of the prototype.
      +⌿2 3⍴⍳6
5 7 9
      -/2 3⍴⍳6
2 5
      -⌿3 2⍴⍳6
3 4
      +/[2]2 2 2⍴⍳8
 4  6
12 14
      +/2 3⍴1E16 ¯1E16 1
0 0
      +/1E16 ¯1E16 1
1
      +⌿2 9⍴1 1 0 1 0 0 1 1 1
2 2 0 2 0 0 2 2 2
      +/300⍴¯128
¯38400
      {⍺+⍵}/3 1⍴1 2 3
1 2 3
      5⍨/3 1⍴1 2 3
5 5 5
      +/[3]1 2 3
RANK ERROR: Invalid axis
»      +/[3]1 2 3
»       ∧
      ≢+/0 3⍴0
0
      +/3 0⍴0
0 0 0
      ×/0⍴⊂(0 0)(0 'a' 0)
  1 1  1 1 1  
      {⍺+⍵}/⍬
DOMAIN ERROR
»      {⍺+⍵}/⍬
»           ∧
      ⊃{⍵ ⍵}¨0⍴⊂1 2
 0 0  0 0 
⍝ Outer product, composition, commute, over, atop and trains.
      1 2∘.+10 20 30
11 21 31
12 22 32
      1 2∘.{⍺ ⍵}3 4
 1 3  1 4 
 2 3  2 4 
      ∘.×⍨1 2 3
1 2 3
2 4 6
3 6 9
      'abc'∘.='cab'
0 1 0
0 0 1
1 0 0
      ⍴(0⍴⊂1 2)∘.{⍺,⍵}1 2
0 2
      1 2∘.(5⍨)3 4
5 5
5 5
⍝ It may be an operand as a whole.
      {(2∘∘.×)⍵}1 2 3
2 4 6
      2+∘÷4
2.25
      -∘÷4
¯0.25
      (2∘×)5
10
      (×∘2)5
10
      1(2∘×)5
SYNTAX ERROR: The function does not take a left argument
»      1(2∘×)5
»       ∧
      3-⍨10
7
      -⍨5
0
      7⍨'anything'
7
      2(+⍥|)¯3
5
      2(-⍤+)3
¯5
      (+/÷≢)1 2 3 4
2.5
      (-,+)3
¯3 3
      (2×+/)1 2 3
12
      (- - -)5
0
      10(+ × -)3
91
⍝ The right tine runs first.
      ({⎕←'f' ⋄ ⍵}{⎕←'g' ⋄ ⍺+⍵}{⎕←'h' ⋄ ⍵})1
h
f
g
2
⍝ Power repeats, with a number or until a condition holds.
      {⍵÷2}⍣3⊢64
8
      3(+⍣2)10
16
      {⍵+1}⍣0⊢5
5
      {1+⍵÷2}⍣=1
2
      {⍵+1}⍣{⍺>10}1
11
      {⍵}⍣2.5⊢1
DOMAIN ERROR
»      {⍵}⍣2.5⊢1
»         ∧
      {⍵}⍣'a'⊢1
DOMAIN ERROR
»      {⍵}⍣'a'⊢1
»         ∧
      {1 1}⍣{1 1}5
LENGTH ERROR
»      {1 1}⍣{1 1}5
»            ∧
⍝ Operators of one's own take functions and arrays.
      twice←{⍺⍺ ⍺⍺ ⍵} ⋄ {⍵×2}twice 5
20
      then←{⍵⍵ ⍺⍺ ⍵} ⋄ {⍵+1}then{⍵×10}5
60
      -twice 5
5
      3{⍵+⍺⍺}5
8
⍝ (not compiled)
      2{⍺⍺ ⍵}{⍺ ⍵}5
VALUE ERROR: The function requires a left argument
»      2{⍺⍺ ⍵}{⍺ ⍵}5
»              ∧
      +twice twice 5
5
      ⎕FX 'r←(f avg g)x' 'r←(f x)÷g x'
      +/avg≢1 2 3
2
⍝ An error leaves the operand suspended; when it is mended, the operator finishes.
⍝ (not compiled)
      ⎕FX 'r←inv x' 'r←÷x'
      inv¨1 0 4
DOMAIN ERROR: Divide by zero
inv[1] r←÷x
»         ∧
      x←2
      →1
1 0.5 0.25
      inv/1 2
SYNTAX ERROR: The function does not take a left argument
»      inv/1 2
»         ∧
      →
⍝ In code that has run often ¨ and ⍣ call without frames, and collect numbers as such. A call that needs a frame after
⍝ all goes on where the others stopped.
      {}⎕FX 'r←sum(a b)' 'n+←1' 'r←a+b'
      {}⎕FX 'often;i;n;r' ':For i :In ⍳40' 'n←0' 'r←sum¨(1 2)(3 4)(5 6)' ':EndFor' 'r n' 'n←0' ':Trap 5' 'r←sum¨(1 2)(3 4)(5 6 7)' ':Else' 'n' ':EndTrap'
      often
 3 7 11  3
2
      {}⎕FX 'mixed;i;r' ':For i :In ⍳40' 'r←{⍵>3:''a'' ⋄ ⍵÷2}¨⍳6' ':EndFor' 'r' '{⍵>3:⍵ ⋄ ⍵÷2}¨2 3⍴⍳6' '{⍵>4:⍵ 1 ⋄ 1}¨⍳6' '⎕DR{⍵=2}¨⍳3'
      mixed
0.5 1 1.5 aaa
0.5 1 1.5
4   5 6  
1 1 1 1  5 1  6 1 
11
      {}⎕FX 'again;i;r' ':For i :In ⍳40' 'r←{⍵+1}⍣5⊢i' ':EndFor' 'r' '2{⍺×⍵}⍣10⊢1' '{⍵,⍵}⍣(i-38)⊢i' '{⍵+1}⍣(i=0)⊢i' '{{⍵+1}⍣3⊢⍵}i' 'c←0' ':Trap 11' '{c+←1 ⋄ ⍵>3:÷0 ⋄ ⍵+1}⍣9⊢0' ':Else' 'c' ':EndTrap'
      again
45
1024
40 40 40 40
40
43
5
⍝ Short vectors of every type, and what stands in the last word behind their items.
      {}⎕FX 'short;i;x;y;b;r' 'x←¯128 127 5 ⋄ y←1 1 ¯5 ⋄ b←1 0 1' ':For i :In ⍳40' 'r←(x+y)(x-y)(x×y)(x⌈y)(-x)(x-1)(1-x)(x+1)(128+x)(x=y)(x<5)(5<x)' ':EndFor' '⍪r' '(b∧~b)(b+b)(b-1)(2×b)(b=0)(b<0.5)(b⌈3)(b,x)(x,b)(b/x)(x,300)(1,b)(¯2↑x)(1↓b)(¯1⌽x)(⌽b)' '(''a''=''banana'')(''banana''≠''a'')(''banana'',''a'')(⌽''abc'')' '(x+0.5)(0.5×x)(x÷4)(x÷x)(x×1E300)' 'r←3⍴100 ⋄ :For i :In ⍳50 ⋄ r←r-1 ⋄ r←r+1 ⋄ :EndFor ⋄ r'
      short
 ¯127 128 0   
 ¯129 126 10  
 ¯128 127 ¯25 
 1 127 5      
 128 ¯127 ¯5  
 ¯129 126 4   
 129 ¯126 ¯4  
 ¯127 128 6   
 0 255 133    
 0 0 0        
 1 0 0        
 0 1 0        
 0 0 0  2 0 2  0 ¯1 0  2 0 2  0 1 0  0 1 0  3 3 3  1 0 1 ¯128 127 5  ¯128 12
»      7 5 1 0 1  ¯128 5  ¯128 127 5 300  1 1 0 1  127 5  0 1  5 ¯128 127  1 
»      0 1 
 0 1 0 1 0 1  1 0 1 0 1 0  bananaa  cba 
 ¯127.5 127.5 5.5  ¯64 63.5 2.5  ¯32 31.75 1.25  1 1 1  ¯1.28E302 1.27E302 5
»      E300 
100 100 100
⍝ An allocation may give items a narrower type while an operator reads them.
      rows←{↓0 2↓40 6⍴1000 1000,⍳4} ⋄ (∪⊃,/{⌽¨rows ⍵}¨⍳30)(∪⊃,/{(rows ⍵),¨1000}¨⍳30)(∪⊃,/{2↑¨rows ⍵}¨⍳30)
  4 3 2 1    1 2 3 4 1000    1 2  
      bits←{↓0 2↓40 6⍴5 5 1 1 0 1} ⋄ (∪⊃,/{⌽¨bits ⍵}¨⍳30)(∪⊃,/{¯1↓¨bits ⍵}¨⍳30)(∪⊃,/{(bits ⍵)⍳¨0}¨⍳30)(∪⊃,/{5∊¨bits ⍵}¨⍳30)
  1 0 1 1    1 1 0   3  0 
⍝ Negative numbers are sought as such, and a single item counts as a scalar, whatever its rank.
      (¯1∊¨(3 ¯1)(4 5))((3 ¯1)(4 5)⍳¨¯1)((3 ¯1)(4 5)~¨¯1)(¯1(∊⍤0 1)2 2⍴3 ¯1 4 5)
 1 0  2 3   3  4 5   1 0 
      ((1 1⍴2)↑¨(1 0 1)(1 1 1))((1 1⍴2)↓¨(1 0 1)(1 1 1))
  1 0  1 1    1  1  
⍝ What may fail on the way does so in the function, though all that is left of it is a comparison.
      f←{1=1÷⍵} ⋄ f¨0 1 2
DOMAIN ERROR: Divide by zero
f[0] f←{1=1÷⍵} ⋄ f¨0 1 2
»           ∧
      →
