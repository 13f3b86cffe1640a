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
⍝ So are triggers that set each other's variable.
      up←down←0
      z←⎕FX 'tall a' ':Implements Trigger up' 'down←up+1'
      z←⎕FX 'deep a' ':Implements Trigger down' 'up←down+1'
      {1::'full' ⋄ #.up←⍵ ⋄ 'not reached'}1
full
⍝ An operator whose function finds no room for its answer leaves nothing behind.
      x←50 50⍴99 ⋄ fill←⍬ ⋄ fill←(⎕WA-40000)⍴'a'
      y←{1::'full' ⋄ {⍺+⍵}\x}⍬
      )ERASE fill
      y ⋄ y←{⍵}7 ⋄ y
full
7
⍝ The expression of a trap finds a little room, in which it can make some.
      z←⎕FX 'r←traps;⎕TRAP' '⎕TRAP←1 ''C'' ''fill←0 ⋄ →L''' 'fill←(⎕WA-100)⍴''a''' 'r←⍳1000' '→0' 'L:r←''made room'''
      traps
made room
⍝ A clause that has no room to begin leaves what traps that as it is.
      z←⎕FX 'r←begins;fill' 'fill←(⎕WA-1000)⍴''a''' ':Trap 1' ':If 0' (':ElseIf 1',1200⍴' ⋄ +0') ':EndIf' 'r←⍬' ':Else' 'r←''no room''' ':EndTrap'
      begins
no room
⍝ An assignment that finds no room leaves the old value.
      x←⍳1000 ⋄ fill←(⎕WA-9000)⍴'a'
      x[⍳900]←900⍴'ab'
WS FULL
»      x[⍳900]←900⍴'ab'
»       ∧
      x≡⍳1000
1
      )ERASE fill
      x←(⍳1000)(⍳1000) ⋄ fill←(⎕WA-13000)⍴'a'
      (∊x)←⊂'ab'
WS FULL
»      (∊x)←⊂'ab'
»       ∧
      x≡(⍳1000)(⍳1000)
1
      )ERASE fill
⍝ A short line that only erases or empties names has room of its own.
      _←⎕FX'fill_up' 'hog←(⎕WA-2000)⍴'' ''' 'more←⍬' 'L:more←more,⊂⍳3' '→L'
      fill_up
WS FULL
fill_up[3] L:more←more,⊂⍳3
»                      ∧
      ⎕EX 'hog' 'more' ⍝ both
      2≤⎕WA÷1e6 ⋄ ⎕NC'hog' 'more'
1
0 0
      fill_up
WS FULL
fill_up[3] L:more←more,⊂⍳3
»                      ∧
      hog←more←⍬ ⋄ tiny←0 1
      2≤⎕WA÷1e6
1
      )RESET
      fill_up
WS FULL
fill_up[3] L:more←more,⊂⍳3
»                      ∧
      hog more←⍬ ⍬
      2≤⎕WA÷1e6
1
      )RESET
      fill_up
WS FULL
fill_up[3] L:more←more,⊂⍳3
»                      ∧
      #.⎕EX'more' ⋄ #.hog←0
      2≤⎕WA÷1e6
1
      )RESET
      fill_up
WS FULL
fill_up[3] L:more←more,⊂⍳3
»                      ∧
      ⎕EX¨'hog' 'more'
      2≤⎕WA÷1e6
1
      )RESET
⍝ What such a line starts, or a trap's expression calls, leaves room for its error.
      _←⎕FX'go a' 'go a' ⋄ _←⎕FX'hear a' ':Implements Trigger p' 'go 1'
      p←1
WS FULL
go[1] go a
»      ∧
      )RESET
      _←⎕FIX':Class Endless' '∇end' ':Implements Destructor' '#.go 1' '∇' ':EndClass' ⋄ x←⎕NEW Endless
      ⎕EX'x'
WS FULL
go[1] go a
»      ∧
      )RESET
      _←⎕FX'fails' '÷0' ⋄ ⎕TRAP←11 'E' 'go 1'
      fails
WS FULL
go[1] go a
»      ∧
      ⎕TRAP←0⍴⎕TRAP
WS FULL
»      ⎕TRAP←0⍴⎕TRAP
»             ∧
      )RESET
      2≤⎕WA÷1e6
1
⍝ What has become too large for the text that is open is told of once. The text follows the next value.
      v←⍳3 ⋄ {}3(2024⌶)'v'
      v←(⌊⎕WA÷12)⍴÷3
WS FULL
      v←4 5
      3(2024⌶)1
 4 5 
