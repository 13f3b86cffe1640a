⍝ stress every 20000
⍝ An error that is passed up through many traps takes no longer at each than at the first.
      z←⎕FX 'f n' ':Trap 0' ':If n=0 ⋄ ÷0 ⋄ :End' 'f n-1' ':Else' 'up+←1' '⎕SIGNAL 11' ':End'
      up←0 ⋄ {11::up ⋄ f ⍵}20000
20001
⍝ The same above a locked function, whose call is blamed each time, and among error guards.
      z←⎕FX 'l n' 'f n' ⋄ z←⎕LOCK 'l' ⋄ z←⎕FX 'r←m n' 'up←0' ':Trap 11' 'l n' ':End' 'r←up,2⊃⎕DM'
      m 20000
20001 m[3] l n
      seen←⍬ ⋄ z←⎕FX 'd←{' '0::÷⊃0,seen∪←⊂2⊃⎕DM' '⍵=0:⍟0' '1+∇ ⍵-1}' ⋄ {11::⍪seen ⋄ d ⍵}20000
 d[2] ⍵=0:⍟0              
 d[1] 0::÷⊃0,seen∪←⊂2⊃⎕DM 
⍝ What one error found out doesn't hold for the next, elsewhere.
      z←⎕FX 'l n' ':Trap 11' 'k n' ':End' 'seen,←⊂2⊃⎕DM' ⋄ z←⎕FX 'k n' ':Trap 5' '÷n' ':End' ⋄ z←⎕LOCK 'l'
      z←⎕FX 'two' 'l 0' 'l 0+0' ':Trap 0 ⋄ k 0 ⋄ :End' 'seen,←⊂2⊃⎕DM' ⋄ seen←⍬ ⋄ two ⋄ ⍪seen
 two[1] l 0   
 two[2] l 0+0 
 k[2] ÷n      
⍝ Nor does an operator take longer at the end of a long chain.
      ⍎'-',(20000⍴'¨⍨'),'1'
0
      ⍎(602⍴'-∘'),'⊢1'
¯1
