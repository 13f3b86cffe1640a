⍝ stress every 100
⍝ The order of the major cells, up and down. Equal ones keep theirs.
      ⍋3 1 3 1
2 4 1 3
      ⍒3 1 3 1
1 3 2 4
      ⍋⍬

      ⍋5
RANK ERROR
»      ⍋5
»      ∧
      ⍋5 0⍴0
1 2 3 4 5
      ⍋2 2 0⍴0
1 2
      ⍋1 0 1 0
2 4 1 3
      ⍒1 0 1 0
1 3 2 4
      ⍋¯1 0 1 ¯128 127
4 1 2 3 5
      ⍋1.5 ¯2.5 1E300 0 1.5
2 4 1 5 3
      ⍋0 ¯1E¯300 0 1E¯300
2 1 3 4
      ⍋1J2 1J1 0J5
3 2 1
      ⍋'hello world'
6 11 2 1 3 4 10 5 8 9 7
      ⍋4 3⍴'bcaabcabdabc'
2 4 3 1
      ⍒4 3⍴'bcaabcabdabc'
1 3 2 4
      ⍋4 3⍴1 0 0 0 0 1 0 1 1 0 0 1
2 4 3 1
      ⍋3 2⍴1.5 2 1.5 1 0 9
3 2 1
      ⍋3 2⍴1J1 2 1J1 1 0 9
3 2 1
      ⍋2 3 2⍴2 1 0 0 0 0 1 9 9
2 1
      ⎕IO←0
      ⍋'cab'
1 2 0
      ⎕IO←1
⍝ Nested arrays: numbers come before text, shorter before longer.
      ⍋'abc' 'ab' 'b' '' 'abd'
4 2 1 5 3
      ⍒'abc' 'ab' 'b' '' 'abd'
3 5 1 2 4
      ⍋3 (1 2) 'a' ⍬ '' (,3) 2
4 5 2 7 1 6 3
      ⍋(2 3⍴⍳6)(2 5⍴⍳10)
1 2
      ⍋1J3 1 1J¯1 1J2
3 2 4 1
      ⍋(⊂'')(⊂⍬)
2 1
      ⍋⍬(0 0⍴0)(2 0⍴0)(0 2⍴0)
2 1 3 4
      ⍋3 2⍴'ab' 2 'ab' 1 'aa' 3
3 2 1
      ⍋('a'(1 2))('a'(1 1))('a'1)
3 2 1
⍝ Every way of sorting gives what the definition asks for: all indices, ascending items, equal ones in order.
      r←{m←2147483647 ⋄ (⍺|⌊(m|48271×m|1234567×⍳⍵))-⌊⍺÷2}
      up←{g←⍋⍵ ⋄ p←(≢⍵)⍴0 ⋄ p[g]←1 ⋄ y←⍵[g] ⋄ ∧/p,((¯1↓y)<1↓y)∨((¯1↓y)=1↓y)∧(¯1↓g)<1↓g}
      down←{g←⍒⍵ ⋄ p←(≢⍵)⍴0 ⋄ p[g]←1 ⋄ y←⍵[g] ⋄ ∧/p,((¯1↓y)>1↓y)∨((¯1↓y)=1↓y)∧(¯1↓g)<1↓g}
      ⎕CT←0
      s←2 10 200 60000 2000000000
      (s∘.{up ⍺ r ⍵}2 24 25 200 40000),(s∘.{down ⍺ r ⍵}2 24 25 200 40000)
1 1 1 1 1 1 1 1 1 1
1 1 1 1 1 1 1 1 1 1
1 1 1 1 1 1 1 1 1 1
1 1 1 1 1 1 1 1 1 1
1 1 1 1 1 1 1 1 1 1
      (s∘.{up ÷0.5+⍺ r ⍵}2 25 200 40000),(s∘.{down 1E9×⍺ r ⍵}2 25 200 40000)
1 1 1 1 1 1 1 1
1 1 1 1 1 1 1 1
1 1 1 1 1 1 1 1
1 1 1 1 1 1 1 1
1 1 1 1 1 1 1 1
⍝ The grade of a permutation is its inverse.
      p←⍋2000000000 r 30000
      p[⍋p]≡⍳30000
1
      ⍒⍒3 1 2
2 3 1
⍝ Rows are compared item by item.
      x←20000 3⍴3 r 60000
      (⍋x)≡⍋+/x×(⍴x)⍴9 3 1
1
      x←20000 3⍴100000 r 60000
      (⍋x)≡⍋+/x×(⍴x)⍴1E12 1E6 1
1
      (⍒x)≡⍒+/x×(⍴x)⍴1E12 1E6 1
1
      x←500 70⍴0=5 r 35000
      (⍋x)≡⍋0.5×x
1
      (⍋x)≡⍋↓x
1
      x[;⍳69]←0
      (⍋x)≡⍋x[;70]
1
⍝ Characters may come in an order of their own: columns of the left argument count before its rows.
      ⎕CT←1E¯14
      'abc'⍋'cxba'
4 3 1 2
      'abc'⍒'cxba'
2 1 3 4
      ''⍋'cab'
1 2 3
      a←2 26⍴'abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ'
      w←6 4⍴'bee Ant BEE ant cat antS'
      w[a⍋w;]
antS
ant 
Ant 
bee 
BEE 
cat 
      w[a⍒w;]
cat 
BEE 
bee 
Ant 
ant 
antS
      (2 3⍴'abcbxa')⍋'cbxa'
2 4 3 1
      a⍋0 4⍴''

      1 2⍋'ab'
DOMAIN ERROR
»      1 2⍋'ab'
»         ∧
      'ab'⍋1 2
DOMAIN ERROR
»      'ab'⍋1 2
»          ∧
      'a'⍋'ab'
RANK ERROR
»      'a'⍋'ab'
»         ∧
      'ab'⍋'a'
RANK ERROR
»      'ab'⍋'a'
»          ∧
      'ab'⍋'a' 'bc'
DOMAIN ERROR
»      'ab'⍋'a' 'bc'
»          ∧
⍝ The first item that differs decides, however far apart its characters are.
      {⊃⍋(⍵ 'aa')('ab' 'zz')}¨'bb' 'cb' 'db'
2 2 2
⍝ Empty arrays, nested and simple, are ordered by their prototypes.
      ⍋(0⍴⊂'ab')''(0⍴⊂1 2)⍬
4 3 2 1
⍝ Only the first of the order is looked for in hot code, with the same answer, or the same error.
      n←1000 ⋄ x←'' ''(⎕UCS 256 300 9 9)(⎕UCS 70000 5 5)'cab'(,'c')⍬(1 0 1)(1 1 1)(0 0)(3 ¯1 ¯1 3)(300 5 300)(70000 2 2)(⊂'b' 1 'a')
      x,←(0.5 0 ¯2.5 ¯2.5 0.5)(0 ¯0 0)(2*31+⍳3)(2*40-⍳3)(1J2 1J¯2 1)('ab' 'aa')(3 2⍴6 5 4 3 2 1)(n⍴1 0 1)(n⍴7 9 9 7)(n⍴0.1×⍳9)(n⍴'qxa')(⎕DR¨1 'a')
      x,←⊂1287 645{⎕FR←⍺ ⋄ ⍵÷3}¨⊂3 1 1
      first←{0::'error' ⋄ up←⊃⍋⍵ ⋄ down←⊃⍒⍵ ⋄ up down}
      slow←{0::'error' ⋄ up←⍋⍵ ⋄ down←⍒⍵ ⋄ (⊃up)(⊃down)}
      {⎕IO←⍵ ⋄ ∧/(first¨x)≡¨slow¨x}¨0 1
1 1
      ∧/{(first¨x)≡slow¨x}¨⍳30
1
      {⎕ML←3 ⋄ ⊃∪{⊃⍋⍵}¨30⍴⊂3 1 2}⍬
2 3 1
