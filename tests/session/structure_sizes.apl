⍝ stress every 2000
⍝ The structural functions on every width and type: same applies a function to booleans of the given shapes, to other
⍝ numbers in the same places and to nested arrays, and compares.
      same←{f←⍺⍺ ⋄ b←⍵⍴¨⊂1 0 0 1 1 1 0 ⋄ r←f¨b ⋄ t←{r≡(f¨b×⍵)÷⍵}¨3 300 70000 0.5 0J1 ⋄ t,(f¨b×⊂⊂1 2)≡r×⊂⊂1 2}
      {3↓⍵}same⍳130
1 1 1 1 1 1
      {¯3↓⍵}same⍳130
1 1 1 1 1 1
      {¯130↑⍵}same⍳130
1 1 1 1 1 1
      {3 4↑⍵}same,⍳9 9
1 1 1 1 1 1
      {¯9 ¯9↑⍵}same,⍳9 9
1 1 1 1 1 1
      {¯1 1↓⍵}same,⍳9 20
1 1 1 1 1 1
      {1 4 ¯3↑⍵}same,⍳3 5 4
1 1 1 1 1 1
      ⌽same⍳130
1 1 1 1 1 1
      {5⌽⍵}same⍳130
1 1 1 1 1 1
      {¯70⌽⍵}same⍳130
1 1 1 1 1 1
      ⌽same,⍳9 20
1 1 1 1 1 1
      ⊖same,⍳9 20
1 1 1 1 1 1
      {3⌽⍵}same,⍳9 20
1 1 1 1 1 1
      {(⍳≢⍵)⌽⍵}same,⍳9 9
1 1 1 1 1 1
      {(⍳≢⍉⍵)⊖⍵}same,⍳9 9
1 1 1 1 1 1
      ⍉same,⍳20 20
1 1 1 1 1 1
      ⍉same(60 70)(70 60)(1 100)(100 1)(16 64)(17 65)
1 1 1 1 1 1
      ⍉same,⍳3 4 9
1 1 1 1 1 1
      {2 1 3⍉⍵}same,⍳3 4 9
1 1 1 1 1 1
      {3 1 2⍉⍵}same,⍳3 4 9
1 1 1 1 1 1
      {1 1⍉⍵}same,⍳9 9
1 1 1 1 1 1
      {1 2 1⍉⍵}same,⍳3 4 9
1 1 1 1 1 1
      {((≢⍵)⍴1 0 1 1 0)/⍵}same⍳130
1 1 1 1 1 1
      {((≢⍵)⍴2 0 1 ¯1 3)/⍵}same⍳130
1 1 1 1 1 1
      {((≢⍉⍵)⍴1 0 1 1 0)/⍵}same,⍳9 20
1 1 1 1 1 1
      {((≢⍵)⍴1 0 1 1 0)⌿⍵}same,⍳20 9
1 1 1 1 1 1
      {((≢⍵)⍴1 0 2 1 ¯3)⌿⍵}same,⍳9 9
1 1 1 1 1 1
      {(((≢⍵)⍴1),0 0 0)\⍵}same⍳130
1 1 1 1 1 1
      {((2×≢⍵)⍴1 0)\⍵}same⍳130
1 1 1 1 1 1
      {(0,(≢⍵)⍴1)⍀⍵}same,⍳9 9
1 1 1 1 1 1
      {3/⍵}same⍳130
1 1 1 1 1 1
      {⍵,⍵}same⍳130
1 1 1 1 1 1
      {⍵,1↑⍵}same⍳130
1 1 1 1 1 1
      {⍵,⍵}same,⍳9 20
1 1 1 1 1 1
      {(⊣/⍵),⍵}same,⍳9 20
1 1 1 1 1 1
      {⍵⍪⍵}same,⍳9 20
1 1 1 1 1 1
      {⍵,[1.5]⌽⍵}same⍳130
1 1 1 1 1 1
⍝ Picking from short vectors.
      pick←{t←⍵⍴⍺ ⋄ i←1003⍴⍳⍵ ⋄ (t[i]≡1003⍴t)∧t[i]≡(200↑t)[i]}
      'abcdefg'∘pick¨3 15 16 17
1 1 1 1
      300 400 500∘pick¨2 7 8 9
1 1 1 1
      1 0 0 1 1 0 1∘pick¨9 127 128 129
1 1 1 1
⍝ Nesting as deep as the workspace allows.
      deep←{⊂⍵ 1}⍣20000⊢5
      copy←{⊂⍵ 1}⍣20000⊢5
      deep≡copy
1
      ≡deep
¯40000
      ≢∊deep
20001
