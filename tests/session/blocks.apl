⍝ run with: ZALVOR_LINEEDITOR_MODE=1
⍝ An open brace or control structure asks for more lines, which run as one
⍝ (not compiled)
      f←{
       ¦⍺←1 ⋄ ⍵>3:{
       ¦⍵}⍵
       ¦⍺+⍵}
      f¨1 5
2 5
      f
     ∇f←{
[1]        ⍺←1 ⋄ ⍵>3:{
[2]            ⍵}⍵
[3]        ⍺+⍵}
     ∇
      :For i :In 1 2 ⋄ :If i=2
       ¦i
       ¦:EndIf
       ¦:EndFor
2
      :If 1
       ¦'a'
       ¦÷0
       ¦:EndIf
a
DOMAIN ERROR: Divide by zero
__session_input__[3] ÷0
»                     ∧
      )SI
#.__session_input__[3]*
      )RESET
      )FNS
f       
⍝ Definitions have no numbers here
      ∇r←h x
       ¦r←x+1
       ¦∇
      ∇h
»      ∇ r←h x
»        r←x+1
line number changed
       ¦[1]
line number changed
       ¦r←x+2
       ¦∇
      h 1
3
⍝ A script goes on until its outermost definition ends, and is fixed
      :Namespace N
       ¦:Class C
       ¦  ∇r←f
       ¦  :Access Public Shared
       ¦  :If 1
       ¦  r←'{'
       ¦  :EndIf
       ¦  ∇
       ¦:EndClass
       ¦:EndNamespace
      N.C.f
{
      ↑2↑⎕SRC N.C
:Class C
  ∇r←f  
⍝ Lines of direct functions count from their first one, also when they were typed or made within another function
      )CLEAR
clear ws
      f←{
       ¦a←⍵
       ¦a÷0}
      _←⎕FX'make' 'inner←{' 'b←⍵' 'b÷0' '}' ⋄ make
      {0::⎕DM ⋄ ⍎⍵,' 1'}¨'f' 'inner'
  DOMAIN ERROR  f[2] a÷0}        ∧    DOMAIN ERROR  inner[2] b÷0            
»      ∧  
      1 2 ⎕STOP'f' ⋄ ⎕STOP'f'
1 2
      f 5

f[1]
      ⎕LC ⋄ ⍬ ⎕STOP'f'
1
      →2
VALUE ERROR: Undefined name: a
f[2] a÷0}
     ∧
      →
      0≠⊃¨2⊃¨⎕AT¨'f' 'inner'
1 0
⍝ A keyword that fits nothing before it ends the block: no further line could make it good
      :If 1 ⋄ 5 ⋄ :EndWhile
SYNTAX ERROR: Unmatched control structure: ":EndWhile"
      :For i :In 2
       ¦i
       ¦:Else
SYNTAX ERROR: Unmatched control structure: ":Else"
      :Class C
       ¦:EndNamespace
SYNTAX ERROR: Unmatched control structure: ":EndNamespace"
      :Else
SYNTAX ERROR: Unmatched control structure: ":Else"
⍝ A script is whole when its definitions are, whatever its functions hold
      :Namespace M
       ¦∇f
       ¦:If 1
       ¦∇
       ¦:EndNamespace
      M.⎕NL ¯3
 f 
