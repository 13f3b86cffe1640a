⍝ stress every 20000
⍝ An error that is passed up through many traps takes no longer at each than at the first.
      z←⎕FX 'f n' ':Trap 0' ':If n=0 ⋄ ÷0 ⋄ :End' 'f n-1' ':Else' 'up+←1' '⎕SIGNAL 11' ':End'
      up←0 ⋄ {11::up ⋄ f ⍵}20000
20001
⍝ Nor does an operator take longer at the end of a long chain.
      ⍎'-',(20000⍴'¨⍨'),'1'
0
      ⍎(602⍴'-∘'),'⊢1'
¯1
