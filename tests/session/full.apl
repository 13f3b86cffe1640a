⍝ run with: MAXWS=4M
⍝ stress every 20000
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
