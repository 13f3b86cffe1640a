⍝ run with: MAXWS=4M
⍝ stress every 20000
⍝ A full workspace can say how full it is, and takes the commands that clear it up.
      fill←⍬ ⋄ fill←(⎕WA-100)⍴'a'
      1000>⎕WA
1
      ⍳1000
WS FULL
»      ⍳1000
»      ∧
      )ERASE fill
      ≢⍳1000
1000
⍝ Calls that fill the workspace: when they are given up, every name is as it was.
      x←'outer'
      z←⎕FX 'r←endless x;a;b' 'a←x' 'r←endless x+1'
      :Trap 1 ⋄ endless 1 ⋄ :Else ⋄ 'full' ⋄ :EndTrap
full
      x
outer
      {1::'full' ⋄ {x←⍵ ⋄ 1+∇ ⍵+1}⍵}1
full
      x
outer
      z←⎕FX 'r←large n' 'r←n⍴2.5'
      {1::'full' ⋄ large ⍵}1000000
full
      large 3
2.5 2.5 2.5
