⍝ run with: TIMESLICE=1000000 -DW
⍝ An error suspends its own thread, which takes the session.
⍝ (not compiled)
      z←⎕FX 'r←f n;v' 'v←n×10' 'r←÷n' 'r+←v'
      z←⎕FX 'r←g n' 'r←⎕TSYNC f&n'
      ÷&0
1:DOMAIN ERROR: Divide by zero
»      ÷&0
»       ∧
      g 0
2:DOMAIN ERROR: Divide by zero
f[2] r←÷n
»       ∧
      )TID
is 2
      ⎕TID v ⎕SI
2 0   f  g  
      )SINL
·   #.f[2]*     n       r       v
&2
#.g[1]  n       r
      )SI -tid=0
#.g[1]
      )SI -tid=2
·   #.f[2]*
&2
#.g[1]
      )SI ¯1
#.g[1]
      )SI -tid=9
invalid tid specified
      )RESET 2
partial )RESET cannot cross threads
      n←4 ⋄ →⎕LC
0.25
      ⎕TID ⎕TNUMS
0  0 
      f&¨0 0
4:DOMAIN ERROR: Divide by zero
f[2] r←÷n
»       ∧
3:DOMAIN ERROR: Divide by zero
f[2] r←÷n
»       ∧
      )SI
·   #.f[2]*
&4
·   #.f[2]*
&3
      )TID 0
was 3
      ⎕TID,⎕NC 'v'
0 0
      )TID 4
was 0
      ⎕TID v
4 0
      →
      ⎕TID ⎕TNUMS
3  3 0 
      )TID 3
was 3
      )RESET 1
      ⎕TID ⎕TNUMS
0  0 
      )TID 12
Can't switch, this thread is 0
⍝ A thread that waits is interrupted when the session turns to it.
⍝ (not compiled)
      z←⎕FX 'r←wait n' 'r←⎕TGET n'
      t←wait&1
      )TID 5
was 0
5:INTERRUPT
wait[1] r←⎕TGET n
»          ∧
      ⎕TREQ t

      ⎕TPUT 1 ⋄ →⎕LC
1
      f&0
6:DOMAIN ERROR: Divide by zero
f[2] r←÷n
»       ∧
      )RESET
      ⎕TID ⎕TNUMS
0  0 
      )SI
