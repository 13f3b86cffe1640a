⍝ Loops on single numbers take a road of their own; what they compute must not tell.
⍝ stress every 2000
      ⎕FX 'r←share n;a;b' 'a←1000' 'b←a' ':While a<n' 'a←a+1' ':EndWhile' 'r←a b'
      share 1003
1003 1000
      ⎕FX 'r←double n;i' 'r←1' 'i←0' ':While i<n' 'r←r×2' 'i←i+1' ':EndWhile'
      double¨30 31 32 64
1073741824 2147483648 4294967296 1.844674407E19
      ⎕FX 'r←half n' 'r←n' ':Repeat' 'r←r÷2' ':Until r≤1'
      half 64
1
      half 100
0.78125
      ⎕FX 'r←collatz n' 'r←0' ':While n≠1' ':If 0=2|n' 'n←n÷2' ':Else' 'n←1+3×n' ':End' 'r←r+1' ':EndWhile'
      collatz 27
111
      ⎕FX 'r←total v;i' 'r←0' ':For i :In v' 'r←r+i' ':EndFor' 'r←r i'
      total 1.5 2 3
6.5 3
      total 1(2 3)4
 7 8  4
      total 1 0 1 1
3 1
⍝ An error names the line; the repaired function goes on from there.
⍝ (not compiled)
      ⎕FX 'r←down n' 'r←0' ':While n>¯2' 'n←n-1' 'r←r+6÷n' ':EndWhile'
      down 3
DOMAIN ERROR: Divide by zero
down[4] r←r+6÷n
»             ∧
      n←¯5
      →⎕LC
7.8
      ⎕FX 'r←inc x' 'r←x+1'
      ⎕FX 'r←call n' 'r←0' ':While r<n' 'r←inc r' ':EndWhile'
      call 1000
1000
      inc←{⍵+1}
      )ERASE inc
      inc←{⍵+2} ⋄ call 1000
1000
      inc←{⍵÷0} ⋄ call 5
DOMAIN ERROR: Divide by zero
inc[0] inc←{⍵÷0} ⋄ call 5
»             ∧
      →
⍝ Direct functions on numbers: recursion, tail calls, names that mean something else further out.
⍝ (not compiled)
      fib←{⍵<2:⍵ ⋄ (∇ ⍵-1)+∇ ⍵-2} ⋄ fib 20
6765
      {⍵=0:'done' ⋄ ∇ ⍵-1}100000
done
      {⍵=0:0 ⋄ 1+∇ ⍵-1}5000
5000
      x←5 ⋄ addx←{⍵+x} ⋄ {x←100 ⋄ addx ⍵}1
101
      {x←100 ⋄ {⍵+x}⍵}1
101
      {⍵+x}{x←100 ⋄ ⍺⍺ ⍵}1
6
      {x←100 ⋄ {⍵+x}{x←7 ⋄ ⍺⍺ ⍵}⍵}1
101
      {⍺+⍵}5
VALUE ERROR: The function requires a left argument
»      {⍺+⍵}5
»       ∧
      2{⍺<⍵:⍺ ⋄ ⍵}1
1
      ⎕CT←0 ⋄ {1=⍵}1+1E¯15 ⋄ ⎕CT←1E¯14 ⋄ {1=⍵}1+1E¯15
0
1
      {⍵÷0}0
1
      {⍵×10}1E308
DOMAIN ERROR
»      {⍵×10}1E308
»        ∧
⍝ A step takes no longer where there are many objects, and the one around them has no name: this would not end otherwise.
      items←(⎕JSON'{"items":[',(39999⍴'{"a":1},'),']}').items ⋄ +/{+/{⍵.a}¨items}¨⍳50
250000
