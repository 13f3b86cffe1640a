⍝ Services that look into the interpreter, or tune it.
⍝ run with: MAXWS=16M
      why←{0::⎕DMX.(EM,((×≢Message)/': '),Message) ⋄ ⍎⍵}
      stat←2000⌶
      (+/stat 0 1),stat 16 15 20 7
16777216 16777216 0 ¯1 ¯1
      before←stat 1 ⋄ big←1E6⍴'a' ⋄ ⌊1E¯5×(stat 1)-before
10
      ⍴0 stat 2 19 5
0
      1E6≤(2002⌶1E6)-stat 1
1
      stat 19
1
      (stat 14)≥stat 13
1
      {}4E6 stat 16
      why'≢4E6⍴''a'''
WS FULL
      {}0 stat 16
      ≢4E6⍴'a'
4000000
      ↑why¨'5 stat 1' '1 stat 2' '8 stat 16' '1E9 stat 15' '0 0 stat 2 3 19' 'stat 1 1⍴1' '2002⌶¯1' '2002⌶1 2' '2003⌶2'
DOMAIN ERROR                        
DOMAIN ERROR                        
DOMAIN ERROR                        
DOMAIN ERROR                        
LENGTH ERROR                        
RANK ERROR                          
DOMAIN ERROR: Invalid option value  
LENGTH ERROR: Invalid option value  
DOMAIN ERROR: Invalid right argument
      (2003⌶0),(+/∊⍳¨⍳100),2003⌶1
1 171700 0
      ¯16↑⊃16⌶'abcdefgh'
6867666564636261
      ≢¨(0(16⌶)(1 2)(3 4))(1(16⌶)(1 2)((3 4)(5 6)))(1(16⌶)#,#)
1 5 3
      ↑why¨'5(16⌶)1 #' '8(16⌶)0' '1 2(16⌶)0'
NONCE ERROR 
DOMAIN ERROR
LENGTH ERROR
      ⎕FX'r←constant' 'r←3 1 4 1 5 9'
      (⊂3 1 4 1 5 9)∊11005⌶0
1
      181⌶323(182⌶)1 2 3
323
      ↑why¨'83(182⌶)1 1000' '80(182⌶)1 2' '7(182⌶)1' '1 2(182⌶)1' '7639⌶0' '1301⌶1'
DOMAIN ERROR                                   
DOMAIN ERROR                                   
DOMAIN ERROR: Invalid conversion code          
RANK ERROR                                     
DOMAIN ERROR: Invalid I-Beam function selection
INTERNAL ERROR: STACK OVERFLOW: at depth 0     
      1+3749⌶2 3
3 4
      1 2 3(12000⌶⍠(⊂0 1 0))10 20 30
11 22 33
      ↑why¨'100 2(12000⌶⍠(⊂0 1 0))100 2' '1 2(12000⌶⍠(⊂0 1 0))1 2 3' '1 2(12000⌶⍠(⊂9 1 0))1 2' '1 2(12000⌶⍠(⊂0 1 0))1 2.5'
DOMAIN ERROR                        
LENGTH ERROR                        
DOMAIN ERROR                        
DOMAIN ERROR: Invalid right argument
      10 20 30{(⍺⍸⍵)≡⍺(5200⌶)⍋⍺,⍵}25 5 30 10
1
      why'1 2(5200⌶)1 2 4'
INDEX ERROR
      report←4074⌶3
      report.BuiltFor.(Bits Generic Endian Hardware.Genre)
64  Linux  Little  x86-64 
      report.RunningOn.(Pid Executable Null)≡(⍕4014⌶⍬)(2104⌶0)'/dev/null'
1
      {(4074⌶⍵).⎕NL ¯9}¨1 2 4
  BuiltFor    RunningOn    
      ↑why¨'4074⌶1 2' '4074⌶¯1'
LENGTH ERROR: Argument must be single  
DOMAIN ERROR: Argument must be positive
      4↑2031⌶3
 :If  :AndIf  :OrIf  :ElseIf 
      {(≢⍵)(⊃⌽⍵)(∨/0=≢¨⍵)}2031⌶3
54  ::  0
      ↑why¨'⎕ED 1' '1 ⎕ED''f''' '''∇-''⎕ED''f''' '⎕ED''f'''
DOMAIN ERROR: Invalid right argument                      
DOMAIN ERROR: Invalid left argument                       
LENGTH ERROR: Mismatched left and right argument lengths  
DOMAIN ERROR: The editor can only be used within a Session
      ↑2031⌶4
 ⎕PW  ⎕SE   ⎕PATH                                                          
 ⎕LX  ⎕SM   ⎕TRAP  ⎕WSID  ⎕TNAME  ⎕DMX                                     
 ⎕CT  ⎕DIV  ⎕IO    ⎕ML    ⎕PP     ⎕RL   ⎕RTL  ⎕WX  ⎕USING  ⎕AVU  ⎕DCT  ⎕FR 
      (2036⌶1),2036⌶0
0 1
      ⎕NULL≡1401⌶0
1
      ⎕FX'lines' '⍝' '1' '⍝' '' '2' '⍝'
      49374⌶⎕OR'lines'
0 1 2 5 6
      ⎕FX'outer←{ ⍝ first' 'in←{' '''"⍝\'',⍵' '}' '⍝ alone' 'in ⍵ ⍝ é' '}'
      49374⌶⎕OR'outer'
0 1 5 6
      ↑(⎕UCS 13)(≠⊆⊢)666⌶'outer'
MAGIC(                  
    "{" // first        
    "     in←{"         
    "         '\"⍝\\',⍵"
    "     }⋄"           
    "" // alone         
    "     in ⍵" // é    
    " } "               
);                      
      'outer.c'(666⌶)'outer'
140 bytes written
      why'''outer.c''(666⌶)''outer'''
File Exists
      (⎕UCS 10)~⍨1052⌶'∇r←twice x' 'r←x+(x' '[1]r←x+x' '∇'
»       warning unmatched parentheses       line number changed       
      twice 4
8
      {(⎕UCS 10)~⍨1052⌶⍵}'∇twice[⎕]∇' ''
»      ∇ r←twice x        r←x+xline number changed
      a←1052⌶'half←{' '⍵÷2' '}' ⋄ (⎕UCS 10)~⍨1052⌶':If 8=half 16' '''eight''' ':EndIf'
eight
      600⌶1
2
      ⎕TRAP←0 'E' '''trapped''' ⋄ ÷0
DOMAIN ERROR: Divide by zero
»      ⎕TRAP←0 'E' '''trapped''' ⋄ ÷0
»                                  ∧
      600⌶2
1
      ÷0
trapped
      ⎕TRAP←0⍴⎕TRAP
      ⎕SE.root←# ⋄ why'⎕CLEAR'
DOMAIN ERROR: # is referenced by session namespace
      ⎕EX'⎕SE.root' ⋄ ⎕CLEAR
      ⎕NC'why'
0
