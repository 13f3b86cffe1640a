⍝ Direct functions: arguments, guards, default left arguments, operators
      {⍵+1}3
      3{⍺-⍵}4
      {⍺←10 ⋄ ⍺+⍵}1
      5{⍺←10 ⋄ ⍺+⍵}1
      {⍺←⊢ ⋄ ⍺ ⍵}3
      1{⍺←⊢ ⋄ ⍺ ⍵}3
      {⍵=0:'zero' ⋄ ⍵<0:'less' ⋄ 'more'}¨0 ¯1 1
      {0:2}1
      {x←⍵}1
      {x←⍵ ⋄ x}1
      {x←⍵}1 ⋄ 2+{x←⍵}1
      {1 2:3}1
      {'a':3}1
      {⍵}
      -{⍺⍺ ⍵}3
      2+{⍺⍺/⍵}1 2 3
      +{⍺ ⍺⍺ ⍵⍵ ⍵}-/1 2 3
      twice←{⍺⍺ ⍺⍺ ⍵} ⋄ {⍵×2}twice 5
      1{⍺ ⍺⍺ ⍺⍺ ⍵}2

⍝ Recursion: calls in tail position need no room, others none of the machine stack
      {⍵=0:'done' ⋄ ∇ ⍵-1}100000
      even←{⍵=0:1 ⋄ odd ⍵-1} ⋄ odd←{⍵=0:0 ⋄ even ⍵-1} ⋄ even 100001
      sum←{⍵=0:0 ⋄ ⍵+∇ ⍵-1} ⋄ sum 20000
      fib←{⍵<2:⍵ ⋄ (∇ ⍵-1)+∇ ⍵-2} ⋄ fib 15
      +{⍵=0:0 ⋄ ⍵ ⍺⍺ ∇ ⍵-1}4

⍝ Names are lexical
      x←5 ⋄ get←{x} ⋄ {x←1 ⋄ get 0}0
      {x←1 ⋄ {x}0}0
      {x←1 ⋄ _←{x←2}0 ⋄ x}0
      {x←⍵ ⋄ f←{x+⍵} ⋄ x←10 ⋄ f 1}0
      {x←⍵ ⋄ {⍵=0:x ⋄ x←⍵ ⋄ ∇ ⍵-1}3}7
      {(a b)←⍵ ⋄ a c d←1 2 3 ⋄ a b c d}8 9
      {v←⍳5 ⋄ v[2]←0 ⋄ (2↓v)←7 ⋄ v+←1 ⋄ v}0
      {⎕IO←0 ⋄ ⍳3}0
      ⍳3
      x
      {⍎'x←3' ⋄ x}0 ⋄ x

⍝ Error guards
      {0::'caught' ⋄ ÷0}0
      {11::'domain' ⋄ 6::'value' ⋄ nothing}0
      {0::x ⋄ x←⍵ ⋄ ÷0}0
      {0::⍵ ⋄ {÷⍵}0}'outer'
      {11::÷0 ⋄ ÷0}0

⍝ Errors point at their place; the line is gone afterwards
      f←{1+⍵÷0}
      f 3
      )SI
      {⍵⍺}3
      {1:}3
      {:}3
      {(⍵}3
      ⍵
      1 {⍵
      }

⍝ Several lines
      ⎕FX 'g←{' '  ⍺←1   ⍝ note' '  ⍵<0:''less''' '  y←{' '     z←⍵' '     z×2' '  }⍵' '  ⍺+y' '}'
      g 4
      3 g 4
      g ¯1
      ⎕FX 'h←{' '⍵÷0' '}'
      h 1
      )SI
      →
      ⎕FX 'r←t;s' 's←{' '⍵×2' '}¨1 2 ⋄ r←s' 'r←r,9'
      t
      ⎕FX 'h←{' '⍵'
      ⎕FX 'h←{' '⍵' '}3'
