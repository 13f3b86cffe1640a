⍝ Direct functions: arguments, guards, default left arguments, operators
      {⍵+1}3
4
      3{⍺-⍵}4
¯1
      {⍺←10 ⋄ ⍺+⍵}1
11
      5{⍺←10 ⋄ ⍺+⍵}1
6
      {⍺←⊢ ⋄ ⍺ ⍵}3
3
      1{⍺←⊢ ⋄ ⍺ ⍵}3
1 3
      {⍵=0:'zero' ⋄ ⍵<0:'less' ⋄ 'more'}¨0 ¯1 1
 zero  less  more 
      {0:2}1
      {x←⍵}1
      {x←⍵ ⋄ x}1
1
      {x←⍵}1 ⋄ 2+{x←⍵}1
3
      {1 2:3}1
LENGTH ERROR: Boolean singleton value required
»      {1 2:3}1
»       ∧
      {'a':3}1
DOMAIN ERROR: Boolean singleton value required
»      {'a':3}1
»       ∧
      -{⍺⍺ ⍵}3
¯3
      2+{⍺⍺/⍵}1 2 3
6
      +{⍺ ⍺⍺ ⍵⍵ ⍵}-/1 2 3
2
      twice←{⍺⍺ ⍺⍺ ⍵} ⋄ {⍵×2}twice 5
20
⍝ (not compiled)
      1{⍺ ⍺⍺ ⍺⍺ ⍵}2
VALUE ERROR: The function requires a left argument
»      1{⍺ ⍺⍺ ⍺⍺ ⍵}2
»        ∧
⍝ Names are lexical within braces
      x←5 ⋄ get←{x} ⋄ {x←1 ⋄ get 0}0
1
      {x←1 ⋄ {x}0}0
1
      {x←1 ⋄ _←{x←2}0 ⋄ x}0
1
      {x←⍵ ⋄ f←{x+⍵} ⋄ x←10 ⋄ f 1}0
11
      {x←⍵ ⋄ {⍵=0:x ⋄ x←⍵ ⋄ ∇ ⍵-1}3}7
7
      {(a b)←⍵ ⋄ a c d←1 2 3 ⋄ a b c d}8 9
1 9 2 3
      {⎕IO←0 ⋄ ⍳3}0
0 1 2
      ⍳3
1 2 3
      x
5
⍝ ∘← means an outer name. What ⍎ assigns is no local name either.
      {seen∘←⍵}7 ⋄ seen ⋄ {seen∘←⍵}¨⍳40 ⋄ seen
7
40
      {n←⍵ ⋄ _←{n∘←n+⍵}1 ⋄ n}3 ⋄ {⎕∘←⍵}3 ⋄ seen←1 2 3 ⋄ {seen[2]∘←⍵}0 ⋄ seen ⋄ {twin∘←{⍵,⍵}}0 ⋄ twin 1
4
3
1 0 3
1 1
      {⍎'made←',⍕⍵}5 ⋄ made ⋄ {made←⍵ ⋄ _←⍎'made←9' ⋄ made}5 ⋄ made
5
9
5
      s←⎕NS'' ⋄ 'p' 'q's.{⍎⍺,'←⍵'}¨3 4 ⋄ s.(p q)
3 4
⍝ Error guards
      {0::'caught' ⋄ ÷0}0
caught
      {11::'domain' ⋄ 6::'value' ⋄ nothing}0
value
      {0::x ⋄ x←⍵ ⋄ ÷0}0
5
      {0::⍵ ⋄ {÷⍵}0}'outer'
outer
      {11::÷0 ⋄ ÷0}0
DOMAIN ERROR: Divide by zero
»      {11::÷0 ⋄ ÷0}0
»           ∧
⍝ Errors point at their place; the line is gone afterwards
      f←{1+⍵÷0}
      f 3
DOMAIN ERROR: Divide by zero
f[0] f←{1+⍵÷0}
»           ∧
      )SI
⍝ (not compiled)
      {⍵⍺}3
VALUE ERROR: The function requires a left argument
»      {⍵ ⍺}3
»         ∧
⍝ A body without a value, or that is none
      {1:}3
      {:}3
SYNTAX ERROR
»      {:}3
»       ∧
      {(⍵}3
SYNTAX ERROR: Unpaired parenthesis
»      {(⍵}3
»       ∧
      ⍵
SYNTAX ERROR
»      ⍵
»      ∧
      1 {⍵
SYNTAX ERROR: Unpaired brace
»      1{⍵
»       ∧
      }
SYNTAX ERROR: Unpaired brace
»      }
»      ∧
⍝ Several lines
⍝ (not compiled)
      ⎕FX 'g←{' '  ⍺←1   ⍝ note' '  ⍵<0:''less''' '  y←{' '     z←⍵' '     z×2' '  }⍵' '  ⍺+y' '}'
      g 4
9
      3 g 4
11
      g ¯1
less
      ⎕FX 'h←{' '⍵÷0' '}'
      h 1
DOMAIN ERROR: Divide by zero
h[1] ⍵÷0
»      ∧
      )SI
#.h[1]*
      →
      ⎕FX 'r←t;s' 's←{' '⍵×2' '}¨1 2 ⋄ r←s' 'r←r,9'
      t
2 4 9
      ⎕FX 'h←{' '⍵'
1
      ⎕FX 'h←{' '⍵' '}3'
1
⍝ A direct function of several lines is suspended, repaired and resumed like others
      ⎕FX 'h←{' 'y←⍵' 'w←÷zz' 'y+w' '}'
      1+h 5
VALUE ERROR: Undefined name: zz
h[2] w←÷zz
»        ∧
      )SI
#.h[2]*
      ⎕LC
2
      y ⋄ other
5
VALUE ERROR: Undefined name: other
»      y ⋄ other
»          ∧
      zz←2
      →⎕LC
6.5
      ⎕FX 'r←t x' 'r←h x' 'r←r×2'
      z←⎕EX 'zz' ⋄ t 3
VALUE ERROR: Undefined name: zz
h[2] w←÷zz
»        ∧
      )SI
#.h[2]*
#.t[1]
      zz←4
      →⎕LC
6.5
      z←⎕FX 'h←{w←÷zz' 'w+⍵}' ⋄ zz←0 ⋄ t 3
DOMAIN ERROR: Divide by zero
h[0] h←{w←÷zz
»          ∧
      zz←1 ⋄ →⎕LC
8
      z←⎕FX 'u;⎕TRAP' '⎕TRAP←0 ''E'' ''→0''' 'z←h 3' ⋄ zz←0 ⋄ u ⋄ 'left'
left
      ⎕FX 'k←{' '⍵=0:''zero''' '{' '  ⍵=1:''one''' '  z←⍵+1' '  z×2' '}⍵' '}'
      k 0
zero
      k 1
one
      k 2
6
      ⎕FX 'k←{ ⍝ comment' '  ⍝ more' '' '  a←⍵ ⋄ b←a+1 ⍝ two' '  b=2:''two''' '  b=3: {⍵+1' '  }b' '  0::''err''' '  ÷0' '}'
      k 1
two
      k 2
4
      k 3
err
      ⎕FX 'r←m x' 'r←{⍵+1 ⋄' '}x ⋄ r←r+100' 'r←r×2'
      m 1
204
      ⎕FX 'r←m x' 'r←1 ⋄ r←r+{⍵+1' '}x ⋄ r←r+100' 'r←r×2'
      m 1
206
      ⎕FX 'r←m x' ':If x=1' 'r←{⍵' '  }7' ':ElseIf x=2' 'r←8' ':Else' 'r←{' '⍵}9' ':EndIf'
      m 1
7
      m 2
8
      m 3
9
