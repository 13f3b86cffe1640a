⍝ stress every 20000
⍝ Recursion: calls in tail position need no room, others none of the machine stack
      {⍵=0:'done' ⋄ ∇ ⍵-1}100000
done
      {0=⊃⍵:⍵ ⋄ ∇ ⍵-1 0}30000 7
0 7
      even←{⍵=0:1 ⋄ odd ⍵-1} ⋄ odd←{⍵=0:0 ⋄ even ⍵-1} ⋄ even 100001
0
      sum←{⍵=0:0 ⋄ ⍵+∇ ⍵-1} ⋄ sum 20000
200010000
      sum2←{0=⊃⍵:⍵ ⋄ ⍵+∇ ⍵-1 0} ⋄ sum2 20000 1
200010000 20001
      fib←{⍵<2:⍵ ⋄ (∇ ⍵-1)+∇ ⍵-2} ⋄ fib 15
610
      +{⍵=0:0 ⋄ ⍵ ⍺⍺ ∇ ⍵-1}4
10
