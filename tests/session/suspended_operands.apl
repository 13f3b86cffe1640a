⍝ A function that fails under an operator is suspended. Once its cause is mended, the whole operator finishes.
      ⎕FX 'r←a share x' 'r←a+x÷d' ⋄ ⎕FX 'r←part x' 'r←x÷d'
      d←0
      part¨1 2 3
DOMAIN ERROR: Divide by zero
part[1] r←x÷d
»           ∧
      )SI
#.part[1]*
¨
      d←2
      →⎕LC
0.5 1 1.5
      d←0
      share/1 2 3
DOMAIN ERROR: Divide by zero
share[1] r←a+x÷d
»              ∧
      d←1
      →⎕LC
6
      d←0
      share\1 2 3
DOMAIN ERROR: Divide by zero
share[1] r←a+x÷d
»              ∧
      d←1
      →⎕LC
1 3 6
      d←0
      1 2∘.share 3 4
DOMAIN ERROR: Divide by zero
share[1] r←a+x÷d
»              ∧
      d←1
      →⎕LC
4 5
5 6
      d←0
      1 2 3 share.share 1 2 3
DOMAIN ERROR: Divide by zero
share[1] r←a+x÷d
»              ∧
      d←1
      →⎕LC
12
      d←0
      part⍤0⊢2 2⍴⍳4
DOMAIN ERROR: Divide by zero
part[1] r←x÷d
»           ∧
      d←1
      →⎕LC
1 2
3 4
      d←0
      part⍣3⊢8
DOMAIN ERROR: Divide by zero
part[1] r←x÷d
»           ∧
      d←2
      →⎕LC
1
      d←0
      x←1 2 3 ⋄ x share←5
DOMAIN ERROR: Divide by zero
share[1] r←a+x÷d
»              ∧
      d←1
      →⎕LC
      x
6 7 8
      d←0
      (part,part)5
DOMAIN ERROR: Divide by zero
part[1] r←x÷d
»           ∧
      d←1
      →⎕LC
5 5
      d←0
      3 share/⍳5
DOMAIN ERROR: Divide by zero
share[1] r←a+x÷d
»              ∧
      d←1
      →⎕LC
6 9 12
      )SI
      
⍝ A function that is fixed again serves the items that are left, too.
⍝ (not compiled)
      ⎕FX 'r←a plus b' 'r←a+b÷0'
      1 plus¨1 2
DOMAIN ERROR: Divide by zero
plus[1] r←a+b÷0
»             ∧
      ⎕FX 'r←a plus b' 'r←a+b'
      →⎕LC
2 3
⍝ An operator whose calls had no frames until then finishes just so.
      z←⎕FX 'r←a sum b' 'calls+←1' 'r←a+b÷calls≠end' ⋄ end←0
      f←{sum\⍵ 2(3 4)} ⋄ calls←0 ⋄ r←f¨⍳60 ⋄ calls end←0 110 ⋄ z←f¨⍳60
DOMAIN ERROR: Divide by zero
sum[2] r←a+b÷calls≠end
»            ∧
      end←0 ⋄ →⎕LC
      calls(z≡r)
180 1
      f←{2 sum/⍵ 2(3 4)} ⋄ calls←0 ⋄ r←f¨⍳60 ⋄ calls end←0 80 ⋄ z←f¨⍳60
DOMAIN ERROR: Divide by zero
sum[2] r←a+b÷calls≠end
»            ∧
      end←0 ⋄ →⎕LC
      calls(z≡r)
120 1
      f←{¯2 sum/⍵ 2(3 4)} ⋄ calls←0 ⋄ r←f¨⍳60 ⋄ calls end←0 81 ⋄ z←f¨⍳60
DOMAIN ERROR: Divide by zero
sum[2] r←a+b÷calls≠end
»            ∧
      end←0 ⋄ →⎕LC
      calls(z≡r)
120 1
      f←{1 ⍵ 3 sum.sum ⍵ 5(6 7)} ⋄ calls←0 ⋄ r←f¨⍳60 ⋄ calls end←0 217 ⋄ z←f¨⍳60
DOMAIN ERROR: Divide by zero
sum[2] r←a+b÷calls≠end
»            ∧
      end←0 ⋄ →⎕LC
      calls(z≡r)
300 1
      f←{1 ⍵ 3 sum.sum ⍵ 5(6 7)} ⋄ calls←0 ⋄ r←f¨⍳60 ⋄ calls end←0 219 ⋄ z←f¨⍳60
DOMAIN ERROR: Divide by zero
sum[2] r←a+b÷calls≠end
»            ∧
      end←0 ⋄ →⎕LC
      calls(z≡r)
300 1
      f←{sum/¨(1 2)(3 ⍵ 5)} ⋄ calls←0 ⋄ r←f¨⍳60 ⋄ calls end←0 110 ⋄ z←f¨⍳60
DOMAIN ERROR: Divide by zero
sum[2] r←a+b÷calls≠end
»            ∧
      end←0 ⋄ →⎕LC
      calls(z≡r)
180 1
