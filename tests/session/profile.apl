⍝ stress every 20
⍝ ⎕PROFILE counts calls and lines. With the timer 'none' every time is 0.
⍝ (not compiled)
      ⎕PROFILE'state' ⋄ ⍴⎕PROFILE'data' ⋄ ⍴⎕PROFILE'tree'
 inactive    0 0
0 7
0 8
      _←⎕FX'r←fac n' ':If n≤1' 'r←1' ':Else' 'r←n×fac n-1' ':End'
      _←⎕FX'sum←{' 'a←{⍺+⍵}/⍵' 'a+0' '}'
      _←⎕FX'main;i' '_←fac 2' ':For i :In ⍳200' '_←sum 1 2 3' ':End' '_←fac 1'
      ⎕PROFILE'start' 'none' ⋄ main ⋄ 2↑⎕PROFILE'stop'
 inactive  none 
      ⎕PROFILE'data'
 #.sum      200 0 0 2000 2000
 #.sum   0  200 0 0  200  200
 #.sum   1  600 0 0 1000 1400
 #.sum   2  200 0 0  200  200
 #.fac        3 0 0   13   13
 #.fac   1    3 0 0    3    3
 #.fac   2    2 0 0    2    2
 #.fac   3    2 0 0    2    2
 #.fac   4    1 0 0    2    6
 #.fac   5    1 0 0    1    1
 #.main       1 0 0  606 2619
 #.main  1    1 0 0    2   11
 #.main  2    1 0 0    1    1
 #.main  3  200 0 0  400 2400
 #.main  4  200 0 0  200  200
 #.main  5    1 0 0    2    6
      (⎕PROFILE'tree')[;⍳4]
0  #.main       1
1  #.main  1    1
2  #.fac        1
3  #.fac   1    1
3  #.fac   4    1
4  #.fac        1
5  #.fac   1    1
5  #.fac   2    1
5  #.fac   3    1
3  #.fac   5    1
1  #.main  2    1
1  #.main  3  200
2  #.sum      200
3  #.sum   0  200
3  #.sum   1  200
4  #.sum      400
5  #.sum   1  400
3  #.sum   2  200
1  #.main  4  200
1  #.main  5    1
2  #.fac        1
3  #.fac   1    1
3  #.fac   2    1
3  #.fac   3    1
      2 ⎕PROFILE'data' ⋄ ⍴¨1 3 3 ⎕PROFILE'tree' ⋄ ⍬≡⍬ ⎕PROFILE'data'
 ¯1 0 1 2 ¯1 1 2 3 4 5 ¯1 1 2 3 4 5 
 24  24  24 
1
⍝ The timer stays until the data are cleared.
⍝ (not compiled)
      ⎕PROFILE'start'
DOMAIN ERROR: Cannot change timer without first clearing collected data
»      ⎕PROFILE'start'
»      ∧
      ⎕PROFILE'START' 'None' ⋄ _←fac 1 ⋄ ⎕PROFILE'stop' ⋄ _←fac 1 ⋄ {(⍵[;1]∊⊂'#.fac')/⍵[;3]}⎕PROFILE'data'
4 4 3 3 1 1
      ⎕←⎕PROFILE'clear'
 inactive    0 0
      ⎕PROFILE'calibrate'
DOMAIN ERROR: No timer in use
»      ⎕PROFILE'calibrate'
»      ∧
      {0::⎕EN ⋄ ⎕PROFILE ⍵}¨'go' 1(0⍴⊂'')(1 1⍴⊂'data')('stop' 'CPU')('start' 'sun')('start' 1)
11 11 11 4 11 11 11
      {0::⎕EN ⋄ ⊃⎕PROFILE/⍵}¨(1 'stop')(8 'data')(0 'tree')((1 1⍴1)'tree')
2 11 11 4
⍝ Coverage lists the lines that ran.
⍝ (not compiled)
      ⎕PROFILE'start' 'coverage' ⋄ _←fac 1 ⋄ ⎕PROFILE'data' ⋄ ⎕PROFILE'clear'
 #.fac     1 0 0 0 0
 #.fac  1  1 0 0 0 0
 #.fac  2  1 0 0 0 0
 #.fac  3  1 0 0 0 0
⍝ Started within a function; calls that end by an error; threads, whose functions stand at the top level.
⍝ (not compiled)
      _←⎕FX'bad' '÷0'
      _←⎕FX'inside' '⎕PROFILE''start'' ''none''' ':Trap 0 ⋄ bad ⋄ :End' '_←⎕TSYNC fac&1' '_←{⍵}0'
      inside ⋄ _←fac 1 ⋄ (⎕PROFILE'tree')[;⍳4] ⋄ ⎕PROFILE'clear'
0  #.fac        2
1  #.fac     1  2
1  #.fac     2  2
1  #.fac     3  2
0  #.inside     0
1  #.inside  1  0
1  #.inside  2  1
2  #.bad        1
3  #.bad     1  1
1  #.inside  3  1
1  #.inside  4  1
2  #.inside     1
3  #.inside  4  1
⍝ A caller's time includes that of what it calls, and a recursion counts once.
      _←⎕FX'deep n' ':If n=0 ⋄ ⎕DL 0.02 ⋄ :Else ⋄ deep n-1 ⋄ :End'
      ⎕PROFILE'start' 'elapsed' ⋄ deep 5 ⋄ ⎕PROFILE'stop'
      own all←⊃¨4 5 ⎕PROFILE'data' ⋄ own≥19 ⋄ 1E¯3>|own-all
1
1
      own all←5 6 ⎕PROFILE'tree' ⋄ ∧/all≥19 ⋄ ∧/own≥0 ⋄ 0<3⊃⎕PROFILE'state'
1
1
1
⍝ The cross reference of the heap.
      words refs←20⌶¯3 ¯1 ⋄ ∪⍴¨words ⋄ refs
 1 64 
[Null]
      words refs←20⌶¯2 1 ⋄ ∪⍴¨words ⋄ (≢words)=≢refs ⋄ ∧/(∊refs)∊⍳¯1+≢refs ⋄ ⎕EX'words' 'refs'
 3 64 
1
1
      words refs←20⌶⍬ ⋄ (⍴refs)≡2⍴≢words ⋄ ⍴⊃words ⋄ ∧/1↓∨⌿refs
1
129 64
1
      {0::⎕EN ⋄ 20⌶⍵}¨0(0 0 0)(1 2)(0 2)
4 5 11 11
