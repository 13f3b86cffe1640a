⍝ stress every 10
⍝ Item i is the reduction of the first i items.
      +\1 2 3
1 3 6
      ×\1 2 3 4
1 2 6 24
      -\1 2 3 4
1 ¯1 2 ¯2
      -\1.5 2 3 4
1.5 ¯0.5 2.5 ¯1.5
      ÷\1 2 4
1 0.5 2
      {⍺+⍵}\1 2 3
1 3 6
      {⍺-⍵}\2 3⍴⍳6
1 ¯1 2
4 ¯1 5
      {⍺ ⍵}\'abc'
a ab  a bc  
      +\(1 2)(3 4)5
 1 2  4 6  9 11 
⍝ Along any axis; one item stands for itself.
      +⍀3 2⍴⍳6
1  2
4  6
9 12
      +\[2]2 2 2⍴⍳8
 1  2
 4  6
     
 5  6
12 14
      ⌈\3 1 4 1 5
3 3 4 4 5
      ⌊⍀3 2⍴3 1 4 1 5 0
3 1
3 1
3 0
      {⍺-⍵}⍀3 2⍴⍳6
 1  2
¯2 ¯2
 3  4
      {÷0}\5
5
      {÷0}\3 1⍴⍳3
1
2
3
      +\⍬

      ⍴+\0 3⍴0
0 3
⍝ What doesn't fit a type takes a wider one.
      +\2147483647 1 ¯1
2147483647 2147483648 2147483647
      ⊢/+\100⍴¯128
¯12800
      ×\1E200 1E200
DOMAIN ERROR
»      ×\1E200 1E200
»       ∧
      -\¯128 127 ¯128
¯128 ¯255 ¯383
⍝ Booleans, beside the definition.
      ∨\0 0 1 0 1
0 0 1 1 1
      ∧\1 1 0 1
1 1 0 0
      {n←⍵ ⋄ ∧/{((∧\⍵≠⍳n)≡⍵>⍳n)∧(∨\⍵=⍳n)≡⍵≤⍳n}¨⍳n}¨2 9 63 64 65
1 1 1 1 1
      <\0 1 1
0 1 0
      ≤\1 0 0
1 0 1
      >\1 1 1 0 1
1 0 1 1 1
      ≥\0 0 0
0 1 0
      ≠\1 0 1 1
1 1 0 1
      +\1 0 1 1
1 1 2 3
      -\1 0 1 1
1 1 2 1
⍝ Rows of bits of any length and along any axis give what the definition gives.
      bits←{3 ⍵⍴0 0 0 1 1 1 1 0 1 1 0 0 1 0 0 0 0 0}
      widths←(⍳17),31 32 33 40 63 64 65 130
      rows←{f←⍺⍺ ⋄ ∧/{(f\⍵)≡{⍺ f ⍵}\⍵}∘bits¨widths}
      columns←{f←⍺⍺ ⋄ ∧/{(f⍀⍵)≡{⍺ f ⍵}⍀⍵}∘⍉∘bits¨widths}
      (∧rows 0)(∨rows 0)(<rows 0)(≤rows 0)(=rows 0)(≥rows 0)(>rows 0)(≠rows 0)(⍱rows 0)(⍲rows 0)(+rows 0)(-rows 0)
1 1 1 1 1 1 1 1 1 1 1 1
      (∧columns 0)(∨columns 0)(<columns 0)(=columns 0)(>columns 0)(≠columns 0)(⍱columns 0)(+columns 0)(-columns 0)
1 1 1 1 1 1 1 1 1
      ends←{f←⍺⍺ ⋄ ∧/{(f/⍵)≡{⍺ f ⍵}/⍵}∘bits¨widths}
      (∧ends 0)(∨ends 0)(<ends 0)(≤ends 0)(=ends 0)(≥ends 0)(>ends 0)(≠ends 0)(⍱ends 0)(⍲ends 0)(+ends 0)(-ends 0)
1 1 1 1 1 1 1 1 1 1 1 1
⍝ So do functions whose results depend on the order.
      x←3 5⍴1.5 2 ¯3.25 4 0.5 1 7
      both←{f←⍺⍺ ⋄ ((f\⍵)≡{⍺ f ⍵}\⍵),(f⍀⍵)≡{⍺ f ⍵}⍀⍵}
      (-both x)(÷both x)(|both x)(*both 3 3⍴2 1.5 1.25 0.5)(!both 3 3⍴⍳9)(|both 3 5⍴⍳15)(÷both 3 5⍴⍳15)(=both 3 5⍴⍳4)
 1 1  1 1  1 1  1 1  1 1  1 1  1 1  1 1 
      (-both x÷3)(-both 2 2⍴0.5 1E308 1E308 0.25)(-both 1E15×x)
 1 1  1 1  1 1 
      {(-\⍵)≡+\⍵×(≢⍵)⍴1 ¯1}5000000⍴40000 3 70000
1
      compared←{∧/∊(<both ⍵)(≤both ⍵)(=both ⍵)(≥both ⍵)(>both ⍵)(≠both ⍵)}
      compared¨(7 11⍴¯1 0 1 2 1 0 0 2 1 1)(3 3 4⍴0 1 0.5 1 1 0 2)(3 7⍴0 1 2 1,1+1E¯15)
1 1 1
      (=\'abba')(≠\1J1 0 1 0)
 a 0 0 0  1J1 1 1 1 
      <\1J1 2 3
DOMAIN ERROR
»      <\1J1 2 3
»       ∧
      ⍟\2 ¯1
2 0J4.532360142
      (*⍀x)≡{⍺*⍵}⍀x←2 3⍴¯1 ¯0.5 0 0.5 ¯0.5 2
1
      ⍱\,5
5
      ÷\1 0 2
DOMAIN ERROR: Divide by zero
»      ÷\1 0 2
»       ∧
⍝ Errors.
      +\'abc'
DOMAIN ERROR
»      +\'abc'
»       ∧
      ⍱\0 2
DOMAIN ERROR
»      ⍱\0 2
»       ∧
      1+\2 3
SYNTAX ERROR: The function does not take a left argument
»      1+\2 3
»        ∧
      +\[3]1 2
RANK ERROR: Invalid axis
»      +\[3]1 2
»       ∧
      x←{}\1 2
VALUE ERROR: No result was provided when the context expected one
»      x←{}\1 2
»          ∧
⍝ n f/ reduces every window of n.
      2+/1 2 3 4
3 5 7
      2-/1 2 4
¯1 ¯2
      ¯2-/1 2 4
1 2
      3{⍺ ⍵}/⍳5
 1  2 3   2  3 4   3  4 5  
      ¯3{⍺ ⍵}/⍳5
 3  2 1   4  3 2   5  4 3  
      1+/⍳3
1 2 3
      0+/⍳3
0 0 0 0
      0×⌿2 2⍴⍳4
1 1
1 1
1 1
      4+/⍳3

      5+/⍳3
LENGTH ERROR
»      5+/⍳3
»        ∧
      2+⌿3 2⍴⍳6
4  6
8 10
      2,/'abc'
 ab  bc 
      ¯2,/'abc'
 ba  cb 
      2=/1 1 2
1 0
      3⌈/3 1 4 1 5
4 4 5
      2+/[1]2 2 2⍴⍳8
 6  8
10 12
⍝ Windows have their own roads, with the same results.
      ref←{f←⍺⍺ ⋄ n k←⍺ ⋄ (n f/[k]⍵)≡n{⍺ f ⍵}/[k]⍵}
      x←3 12 2⍴¯100+⍳77
      {(⍵ 2)(+ref)x}¨3 4 11 12 ¯3
1 1 1 1 1
      {(⍵ 2)(⌈ref)x}¨2 3 5 7 12 ¯5
1 1 1 1 1 1
      {(⍵ 3)(⌊ref)x×0.5}¨1 2
1 1
      {(⍵ 1)(+ref)0=5|x}¨2 3
1 1
      {(⍵ 2)(∧ref)0≠5|x}¨2 3 5 12
1 1 1 1
      {(⍵ 2)(-ref)x}¨2 ¯2 3 ¯3
1 1 1 1
      100+/100⍴2147483647
2.147483647E11
      2+/5
RANK ERROR
»      2+/5
»        ∧
      1 2+/⍳3
LENGTH ERROR
»      1 2+/⍳3
»          ∧
      1.5+/⍳3
DOMAIN ERROR
»      1.5+/⍳3
»          ∧
      2{⍺,⍵}/0⍴0
LENGTH ERROR
»      2{⍺,⍵}/0⍴0
»            ∧
⍝ Decimals and complex numbers follow the definition to the last digit, whether anything is rounded or not.
      ⎕FR←1287 ⋄ ⎕DCT←0 ⋄ minus←{⍺-⍵} ⋄ over←{⍺÷⍵} ⋄ x←0.1×1+1000|×⍨⍳200
      {(-\⍵)≡minus\⍵}¨x(x÷7)(x,1E30 1E¯30)(10 20⍴x÷3)(0.5 0 ¯0.5)
1 1 1 1 1
      (÷\x)≡over\x
1
      -\9E6144 ¯9E6144 0.5
DOMAIN ERROR
»      -\9E6144 ¯9E6144 0.5
»       ∧
      ⎕FR←645 ⋄ ⎕CT←0 ⋄ c←(x×0J1)+⌽x ⋄ (-\c)≡minus\c
1
