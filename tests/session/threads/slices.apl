⍝ run with: TIMESLICE=0
⍝ Threads that only count starve nobody, whatever their loop looks like, and a line is never cut in two.
      stop←0 ⋄ n←0
      z←⎕FX 'lines x' ':While ~stop' ':End'
      z←⎕FX 'line x' ':Repeat ⋄ :Until stop'
      t←(lines&0),(line&0),({stop:_←0 ⋄ ∇ ⍵}&0),{_←{⍵}⍣{stop}⍵}&0
      ⎕TSYNC {+/{⍵}¨⍳⍵}&20
210
      ≢⎕TNUMS
5
      stop←1 ⋄ ⎕TSYNC t
      z←⎕FX 'r←count k' ':For r :In ⍳k' 'n←n+1 ⋄ n+←1' ':End'
      ⎕TSYNC count&¨3⍴20
20 20 20
      n
120
      z←⎕FX 'r←guarded k;old' ':For r :In ⍳k' ':Hold ''n''' 'old←n' 'n←old+1' ':EndHold' ':End'
      n←0 ⋄ ⎕TSYNC guarded&¨4⍴10
10 10 10 10
      n
40
      fib←{⍵<2:⍵ ⋄ a←∇ ⍵-1 ⋄ a+∇ ⍵-2}
      ⎕TSYNC fib&¨⍳8
1 1 2 3 5 8 13 21
      ⎕TSYNC {{⍺+⍵}/[⍵]2 3⍴⍳6}&¨1 2
 5 7 9  6 15 
⍝ Nor does a power of a primitive, which passes no line.
      t←(-⍣2E9&1),-⍣=&1
      ⎕TSYNC {+/{⍵}¨⍳⍵}&20
210
      ⎕TKILL t
