⍝ A direct function defined on its own hides nothing when it is called by name
      h←{a+←⍵} ⋄ {a←1 ⋄ _←h 2 ⋄ a}0
3
      ⎕IO←0 ⋄ v←5 6 ⋄ g←{v[⍵]} ⋄ ({⎕IO←1 ⋄ 0+g ⍵}1),{⎕IO←1 ⋄ 0+g ⍵},1 ⋄ ⎕IO←1
5 5
      x←1 ⋄ get←{x} ⋄ {x←5 ⋄ get¨1 2}0
5 5
⍝ An operand sees none of the operator's names, however often it is handed on
      inner←{x←3 ⋄ ⍺⍺¨⍵} ⋄ outer←{x←2 ⋄ ⍺⍺ inner ⍵}
      (get outer 0),({x}outer 0),{x←9 ⋄ {x}outer 0}0
1 1 9
⍝ nor does a function see those of its earlier calls
      {⍵=0:x ⋄ x←10×⍵ ⋄ 0+∇ ⍵-1}2
1
⍝ Names stay visible when a defined function calls back
      z←⎕FX'r←via y' 'r←back y' ⋄ {x←7 ⋄ back←{x+⍵} ⋄ (x,via 1),x}0
7 8 7
⍝ The arguments of a defined function are visible to what it calls
      rate←100 ⋄ z←⎕FX'r←scale y' 'r←rate×y' ⋄ z←⎕FX'r←rate use x' 'r←scale x'
      (+/2 use¨100⍴5),2 use,5
1000 10
⍝ A tail call to another function keeps its caller
      h←{÷⍵} ⋄ z←⎕FX'k←{' 't←⍵' 'h t' '}'
      k 0
DOMAIN ERROR: Divide by zero
h[0] h←{÷⍵} ⋄ z←⎕FX'k←{' 't←⍵' 'h t' '}'
»        ∧
      )SI
#.k[2]*
      t
0
      →
      p←{⎕SI} ⋄ q←{p ⍵} ⋄ q 0
 p  q 
      h←{⎕SIGNAL 11} ⋄ k 0
DOMAIN ERROR
k[2] h t
     ∧
      →
⍝ Within one function tail calls need no room
⍝ run with: MAXWS=4M
⍝ stress every 1000
      {⍵=0:0 ⋄ g←{⍵-1} ⋄ ∇ g ⍵}100000
0
      {⍵=0:0 ⋄ ⊢∇ ⍵-1}100000
0
      {even←{⍵=0:1 ⋄ odd ⍵-1} ⋄ odd←{⍵=0:0 ⋄ even ⍵-1} ⋄ even ⍵}100001
0
      down←{⍵=0:'done' ⋄ n←⍵-1 ⋄ {down n}0} ⋄ down 100000
done
⍝ (not compiled)
      {⍵=0:s←5 ⋄ ⊢∇ ⍵-1}2
5
      p←{{⎕SI}⍵} ⋄ p 0
 p 
      {⍵}{⍵=0:⍺⍺ 0 ⋄ n←⍵ ⋄ f←⍺⍺ ⋄ {n+f ⍵}∇∇ ⍵-1}3
6
⍝ Operands run in the space where they were written
      'a'⎕NS'' ⋄ a.⎕IO←0 ⋄ a.o←{⍺⍺ ⍵} ⋄ a.d←{⍺⍺ ⍵⍵ ⍵} ⋄ w←1 ⋄ a.w←2 ⋄ z←a.⎕FX'r←(f t g)y' 'r←(f y),g y'
      (⍳a.o 2),(⍎a.o'w'),(⎕NC a.o⊂'rate'),(⊢a.d⍳2),(⍳a.t⍳2),(⍳{a.(⍺⍺ ⍵)}2),+/∘⍳a.o 3
1 2 1 2.1 1 2 1 2 1 2 1 2 6
      ⎕PATH←'#.a' ⋄ (⍳o 2),⊢d⍳2 ⋄ ⎕PATH←''
1 2 1 2
⍝ and a function that leaves a space goes on running there
      z←a.⎕FX'r←mk x' 'r←{w}' ⋄ m←a.mk 0 ⋄ m 0
2
⍝ What is executed in a named space is assigned there
      n←⎕NS'' ⋄ _←{n⍎'w←4'}0 ⋄ _←{⎕THIS⍎'u←6'}0 ⋄ n.w u
4 6
      n.(a b)←1 2 ⋄ n.(a b)+←10 ⋄ n.(a b),←0 ⋄ n.(a b)
 11 0  12 0 
⍝ A strand forms before brackets apply
      'no' 'yes'[2]≡⊂'yes'
1
      i←10 ⋄ j←20 30 ⋄ (1+i j(i+1)[3 1]),(-/)j[2 1]
12 11 10
      (,[0.5]j[1 2]),{⍺ ⍵[1]}/1 2
20 30 1
      i j[1]+1
11
      j[1] 5
20 5
⍝ An axis on the left operand of an inner product
      {0::⎕DMX.Message ⋄ 1 2+[1].×3 4}0
Invalid axis
      f←,[0.5].× ⋄ ⎕NC'f'
3
⍝ Small things
      y←7 ⋄ z←⎕FX'r←st;y' 'r←4⊃⎕STATE''y''' ⋄ (st≡,7),⎕DR st
1 83
      {0::⎕EN ⋄ 160⌶⍵}¨(1024⍴'a')''(2 2⍴'a')
5 5 4
      :Trap ¯1 ⋄ 1 ⋄ :EndTrap
DOMAIN ERROR
»      :Trap ¯1 ⋄ 1 ⋄ :EndTrap
»      ∧
      a←
SYNTAX ERROR: Missing right argument
»      a←
»       ∧
⍝ Behind a dot, what a direct function assigns belongs to that space.
      n←⎕NS'' ⋄ {⍵.(a b←1 2)}n ⋄ {x←5 ⋄ _←⍵.(x←c←3) ⋄ x}n ⋄ n.(a b c x) ⋄ ⎕NC'abcx',¨' '
1 2
5
1 2 3 3
9.1 0 0 2.1
      {a b←⍵ ⋄ (q←n).z←a ⋄ n.({d←⍵ ⋄ d}b)}8 9 ⋄ n.z ⋄ n.⎕NL 2
2
8
a
b
c
x
z
