⍝ Complex results can be switched off: real roots stand in where there are some.
      ¯8*÷3
1J1.732050808
      2050⌶1
      ¯8*÷3
¯2
      ¯8*(2÷3),0 3
4 1 ¯512
      ¯2 ¯32*0.2
¯1.148698355 ¯2
      ¯8*0.25
DOMAIN ERROR
»      ¯8*0.25
»        ∧
      ¯8*2.5
DOMAIN ERROR
»      ¯8*2.5
»        ∧
      2⍟¯8
DOMAIN ERROR
»      2⍟¯8
»       ∧
      ⍟¯1
DOMAIN ERROR
»      ⍟¯1
»      ∧
      0○2
DOMAIN ERROR
»      0○2
»       ∧
      ¯1○0.5J0 0.5
0.5235987756 0.5235987756
      ¯4○¯2 ¯1E11
1.732050808 1E11
      ⎕FR←1287
      ¯8*(1 2)÷3
¯2 4
      ¯8*0.25
DOMAIN ERROR
»      ¯8*0.25
»        ∧
      ¯4○¯2
1.732050808
      ⎕FR←645
      2050⌶1 0
LENGTH ERROR
»      2050⌶1 0
»          ∧
      2050⌶2
DOMAIN ERROR
»      2050⌶2
»          ∧
      2050⌶0
      ¯4○¯2
¯1.732050808
      ⍟¯1
0J3.141592654
⍝ Decimal angles are measured by the decimal π.
      ⎕FR←1287
      1 2 3∘.○○0 0.25 1 ¯2 ¯0.75
0 0.7071067812  0 0 ¯0.7071067812
1 0.7071067812 ¯1 1 ¯0.7071067812
0 1             0 0  1           
      2○○0.5 1.5
0 0
      3○○0.5
DOMAIN ERROR
»      3○○0.5
»       ∧
      6○3E12
DOMAIN ERROR
»      6○3000000000000
»       ∧
      1.35E102 0.5*¯1252332931 1E12
0 0
      1.00000000000001○1
0.8414709848
      1.0000000000001○1
DOMAIN ERROR
»      1.0000000000001○1
»                     ∧
      1≥|1○1E6000 3.141592653589793238462643383279504
1 1
      ⎕PP←33 ⋄ 1 2○1 ⋄ ⎕PP←10
0.841470984807896506652502321630299 0.540302305868139717400936607442976
      ⎕FR←645
⍝ Residues whose quotient or product is out of range.
      |\1E¯300 1E308
1E¯300 0
      ¯1E308|1.7976931348623157E308
¯2.023068651E307
      ¯1E308|2⍴1.7976931348623157E308
¯2.023068651E307 ¯2.023068651E307
⍝ The threads of scalar functions.
      1111⌶4
1
      1111⌶1
4
      1≤1111⌶⍬
1
      1111⌶0
DOMAIN ERROR
»      1111⌶0
»          ∧
      1112⌶1000
32768
      1112⌶32768
1000
      1112⌶0.5
DOMAIN ERROR
»      1112⌶0.5
»          ∧
⍝ A number that is not real is refused before one that is out of range.
      ⎕FR←1287 ⋄ a←1E400 ⋄ ⎕FR←645
      a⌈3J1
DOMAIN ERROR
»      a⌈3J1
»       ∧
