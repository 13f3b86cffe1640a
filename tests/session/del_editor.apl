⍝ ∇ and a header open a definition, ∇ alone fixes it
      ∇r←f x;y
[1]  ¦y ← x+1
[2]  ¦:If y>3
[3]  ¦r←y ⍝ large
[4]  ¦:Else
[5]  ¦r←0
[6]  ¦:EndIf
[7]  ¦∇
      f¨1 5
0 6
⍝ A listing, then lines by number: replaced, put between others, taken away
      ∇f
[0]   r←f x;y
[1]   y←x+1
[2]   :If y>3
[3]       r←y ⍝ large
[4]   :Else
[5]       r←0
[6]   :EndIf
[7]  ¦[3]r←-y
[4]  ¦[1.5]y←y×2
[1.6]¦[1.55] ⍝ twice
[1.56]      ¦[4∆2]
[6]  ¦[⎕1.5]
[1.5] y←y×2
[1.55]       ⍝ twice
[2]   :If y>3
[3]       r←-y
[6]   :EndIf
[7]  ¦[1⎕]
[1]   y←x+1
[1]  ¦∇
      f¨1 5
¯4 ¯12
      ∇f[1]y←x∇
      ∇f[⎕]∇
[0]   r←f x;y
[1]   y←x
[2]   y←y×2
[3]   ⍝ twice
[4]   :If y>3
[5]       r←-y
[6]   :EndIf
⍝ A call that has stopped goes on where it stood, whatever number its line has now, or at what has come directly above
⍝ (not compiled)
      ∇r←stops x
[1]  ¦r←x÷0
[2]  ¦r←r+1
[3]  ¦∇
      stops 5
DOMAIN ERROR: Divide by zero
stops[1] r←x÷0
»            ∧
      ∇stops[.5]⎕←'new'∇
warning pendent operation
      ∇stops[2]r←x÷2∇
warning pendent operation
      →⎕LC
new
3.5
⍝ Who types on behind a line that was put between others replaces none of them
      ∇lines
[1]  ¦⍝a
[2]  ¦⍝b
[3]  ¦⍝c
[4]  ¦[1.8]⍝1
[1.9]¦⍝2
[1.9001]    ¦⍝3
[1.9002]    ¦[1.9009]⍝4
[1.901]     ¦⍝5
[1.9011]    ¦[2]⍝B
[3]  ¦⍝C
[4]  ¦∇
      ∊1↓⎕NR'lines'
 ⍝a ⍝1 ⍝2 ⍝3 ⍝4 ⍝5 ⍝B ⍝C
⍝ A function may hold one that was commented out
      ∇r←kept x
[1]  ¦⍝ ∇r←older x
[2]  ¦⍝ ∇
[3]  ¦r←2×x ⍝ doubled ∇
      kept 3
6
⍝ Misspelt numbers are passed over, the header cannot be deleted
      ∇f[12345]
[7]  ¦[1.23456]
[7]  ¦[1⎕256]
[7]  ¦[0∆]
[0]  ¦[1.23450]
[1.2345]    ¦[⎕0007]
[7]  ¦∇
⍝ Marks below a line: room, deletion, insertion
      ∇f[1⎕0]
[1]   y←x¦×3
[2]  ¦[1⎕11]
[1]   y←x×3
          ¦2
[1]   y←x×  3¦4-
[2]  ¦[1⎕7]
[1]   y←x×4-3
      /,z
[1]   z←x×4-3
      .
[2]  ¦[1⎕]∇
[1]   z←x×4-3
⍝ What cannot be edited
      ∇r←f x
defn error
∇r←f x
      ∇r←g x y z
defn error
∇r←g x y z
      v←1
      ∇v
defn error
∇v
      d←{⍵}
      ∇d
defn error
∇d
      ∇d∇
     ∇d←{⍵}
     ∇
      ∇
defn error
∇
⍝ Lines that are doubtful are kept
      ∇r←g x;x
warning duplicate name
[1]  ¦;a;a
warning duplicate name
[2]  ¦r←(x
warning unmatched parentheses
[3]  ¦r←x[1
warning unmatched brackets
[4]  ¦x:r←1
[5]  ¦L:
[6]  ¦L:
[7]  ¦∇
warning label name present in line 0
warning duplicate label
      ⎕CR 'g'
 r←g x;x
 ;a;a   
 r←(x   
 r←x[1  
 x:r←1  
 L:     
 L:     
⍝ Lines at fault keep a definition from being fixed
      ∇r←h x
[1]  ¦;a;b+
defn error
[1]  ;a;b+
[2]  ¦∇
defn error
∇r←h x
      h 1
VALUE ERROR: Undefined name: h
»      h 1
»      ∧
      ∇h
[1]  ¦[0]v
[1]  ¦∇
defn error
∇v
      v
1
⍝ A suspended function goes on with its new lines
⍝ (not compiled)
      ∇s x
[1]  ¦x←x+1
[2]  ¦x+'a'
[3]  ¦'end'
[4]  ¦∇
      ∇t
[1]  ¦s 1
[2]  ¦'back'
[3]  ¦∇
      t
DOMAIN ERROR
s[2] x+'a'
»      ∧
      ∇
warning pendent operation
[0]   s x
[1]   x←x+1
[2]   x+'a'
[3]   'end'
[4]  ¦[2]x+10∇
      ∇t[2]'home'∇
warning pendent operation
warning pendent operation
      →⎕LC
12
end
back
      )SI
⍝ Stops and traces stay with their lines
      {}⎕FX'r←marked x' 'a' 'b' 'c' 'd' ⋄ 2 4⎕STOP'marked' ⋄ 4⎕TRACE'marked'
      ∇marked[2.5]new
[2.6]¦[2]changed
[3]  ¦[1∆]∇
      (⎕STOP'marked')(⎕TRACE'marked')
 1 4  4 
      ∇marked[∆4]
[5]  ¦[4]other
[5]  ¦∇
      (⎕STOP'marked')(⎕TRACE'marked')
 1   
⍝ Lines may come in before and behind that, and a structure around it.
      _←⎕FX'm x' 'x←x+1' 'x÷zero' '''end''' ⋄ zero←0 ⋄ m 1
DOMAIN ERROR: Divide by zero
m[2] x÷zero
»      ∧
      ∇m[1.1]x←100
warning pendent operation
[1.2]¦:If 1
[1.3]¦[2.1]'behind'
[2.2]¦:EndIf
[2.3]¦∇
      zero←1 ⋄ →⎕LC
100
behind
end
⍝ Direct functions of several lines, and an operator
      ∇fact←{
[1]  ¦⍵≤1:1
[2]  ¦⍵×∇ ⍵-1
[3]  ¦}
[4]  ¦∇
      fact 5
120
      ∇fact[1.5]⍝ recursion
[1.6]¦∇
      ⎕NR 'fact'
 fact←{       ⍵≤1:1       ⍝ recursion       ⍵×∇ ⍵-1   } 
⍝ In a suspended direct function ∇ is that function
⍝ (not compiled)
      fact 'a'
DOMAIN ERROR
fact[1] ⍵≤1:1
»        ∧
      ∇ 3
6
      )RESET
      ∇r←(g twice)x
[1]  ¦r←g g x∇
      -twice 3
3
      )OPS
twice   
