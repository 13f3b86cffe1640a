⍝ 201⌶ names the codes of colours: group, code, name, class in a colour scheme. 200⌶ gives one for each character.
      t←201⌶0 ⋄ ⍴t ⋄ (⊂34 54 71+1)⌷t ⋄ ¯1↑t
208 4
 Local token         34  MINI_NAME      134
 Custom              54  SCOL_DFN_NAME  142
 Control structure  119  :If            138
 Generic Error  255  SCOL_ERR  129
      c←{⍺←1 ⋄ ↑{⊃,/'.',¨⍕¨(1,2≠/⍵)/⍵}¨200⌶⍵ ⍺}
⍝ Names in the header are local, and so are those on lines behind it, and labels.
      c 'r←a f b;⎕IO;x' ' ;y' 'L:x←⎕io+y⊣z ⍝ why' '→L ⋄ ''open'
.34.19.34.3.21.3.34.19.41.19.34
.3.19.34                       
.6.34.19.41.19.34.19.7.3.65.1  
.19.6.3.25.3.2                 
⍝ A keyword without its partner, and with it.
      c 'f' ':If a' ':For i :In b' ':EndFor' ⋄ c 'f' ':If a' ':EndIf'
.21               
.187.3.7          
.198.3.7.3.199.3.7
.200              
.21     
.119.3.7
.124    
⍝ Direct functions and operators, brackets on several lines, idioms.
      c 'g←{' 'a:({⍵' '}5)' '}' ⋄ c 'f' 'o←{⍺⍺ ⍵⍵ ⍵}' 'x←{⍵}3' '⊃⌽,(a['
.54.19.146      
.7.147.19.146.10
.149.5.19       
.149            
.21                        
.62.19.146.10.3.10.3.10.149
.7.19.23.5                 
.23.255.7.255              
⍝ A fault in one function of a script leaves the others alone.
      512 c ':Class A: B,C' ':Field Public Shared N←1' '∇r←f x' ':Implements Method m' ':If x' 'r←x' '∇' '∇g' ':If 1' ':EndIf' '∇' ':EndClass'
.169.3.61.60.3.7.60.7   
.179.3.60.3.60.3.61.19.5
.180.34.19.21.3.34      
.163.3.60.3.60          
.187.3.34               
.34.19.34               
.180                    
.180.21                 
.119.3.5                
.124                    
.180                    
.170                    
      256 c ':Namespace' ':Using System, "a b"' ':Require file://x ⍝ y' ':Require x' ':Section any text'
.241            
.250.3.66       
.232.3.66.3.65.1
.232.3.20       
.251.1          
⍝ Lines of the session: commands, and names that are local now.
      ⎕FX 'r←h x' 'r←2048 c ''x←y+⎕io'' '')load x ⍝ y'' '']a b''' ⋄ h 1
.34.19.7.19.14
.58.65.1      
.59           
      {0::⎕EN ⋄ 200⌶⍵}¨(1 2)'abc'(2 2⍴⊂'a')(⊂2 2⍴'a')('a' 1)
11 11 11 4 11
