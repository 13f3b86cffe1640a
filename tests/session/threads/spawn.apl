⍝ run with: TIMESLICE=1000000
⍝ Threads begin, give their results and end.
      ⎕TID ⎕TNUMS
0  0 
      {⍵+1}&1
2
      2+&3
5
      ⎕TSYNC {⎕TID ⍵}&¨'abc'
 3 a  4 b  5 c 
      ⎕TSYNC 2 2⍴{⍵×⍵}&¨⍳4
1  4
9 16
      ⎕TSYNC +/&⍳10
55
      ⊢⎕TSYNC {x←⍵}&7
7
      1+⎕TSYNC {}&7
VALUE ERROR: No result was provided when the context expected one
»      1+⎕TSYNC{}&7
»        ∧
      ⎕TSYNC 99
      ⎕TSYNC ⎕TID
DEADLOCK
»      ⎕TSYNC ⎕TID
»      ∧
      ⎕TSYNC {1000::⎕EN ⋄ ⎕TSYNC 0}&0
1008
      1&2
SYNTAX ERROR
»      1&2
»       ∧
      ⎕TSYNC {⎕TSYNC {⍵×2}&⍵+1}&3
8
      ⎕TSYNC {⎕TNAME←'worker' ⋄ 2505⌶0}&0
Tid:16 (worker)
      ⎕TNAME (2505⌶0)
   Tid:0 
      n←⎕NS'' ⋄ n.v←5 ⋄ ⎕TSYNC n.{v ⎕THIS}&0
5  #.[Namespace] 
      0<⎕TSYNC ⎕DL&0.001
1
⍝ A shy result is there for whoever asks while the thread runs.
      t←{x←⍵+⎕TGET 1}&10
      ⎕TPUT 1 ⋄ ⊢⎕TSYNC t
11
      t←{{⎕TGET ⍵}⍵}&1
      5 ⎕TPUT 1 ⋄ ⊢⎕TSYNC t
5
      1+⎕
⎕:
      ⎕TSYNC {⍵}&4
5
⍝ Families.
      )RESET
      a←{⎕TGET 9⊣{⎕TGET 9}&¨1 2}&0
      ⎕TNUMS (⎕TCNUMS 0) (⎕TCNUMS a)
 0 1 3 2  1  2 3 
      2500⌶0
0 15 16
1 29  0
3 29  0
2 29  0
      ⊢0 ⎕TKILL a,0 77
1
      ⎕TNUMS (⎕TCNUMS 0)
 0 3 2  2 3 
      a←{⎕TGET 9⊣{⎕TGET 9}&¨1 2}&0
      ⊢⎕TKILL a
4 6 5
      {0::⎕EN ⋄ 1+⎕TSYNC 2 3}&0
      ⊢⎕TKILL 2 3
3 2
6
      {_←⎕TKILL ⎕TID ⋄ 'not reached'}&0
      ⎕TNUMS
0
      {6::'no result' ⋄ 1+⎕TSYNC {⎕TKILL ⎕TID}&0}0
no result
      1 0 ⎕TKILL 1
LENGTH ERROR
»      1 0 ⎕TKILL 1
»          ∧
⍝ A thread that is told to park stays until it is ended.
      {2501⌶1}&0
0
      (2500⌶0)(2502⌶0)
 0 15 16  1
      2501⌶1
DOMAIN ERROR
»      2501⌶1
»          ∧
      2506⌶255
0
      ⎕TSYNC {1}&0
DOMAIN ERROR: Cannot TSYNC within a high priority callback
»      ⎕TSYNC{1}&0
»      ∧
      2506⌶0
255
1
      2506⌶1
DOMAIN ERROR
»      2506⌶1
»          ∧
      {⎕TGET 5}&0
      )CLEAR
clear ws
      ⎕TNUMS,⎕TSYNC {⎕TID}&0
0 1
      {⎕CLEAR}&0
      ⎕TNUMS
0
⍝ What begins with an error shows in the line that has begun it.
      ⎕FX'begins' 't←1' 't←÷&0' '⎕TSYNC t' ⋄ begins
1:DOMAIN ERROR: Divide by zero
»      t←÷&0
»         ∧
