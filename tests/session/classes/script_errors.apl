⍝ needs libzalvor-dotnet.so
⍝ Each fault with its message; the first one is the error's.
      ⎕PW←200
      fix←{0::⎕DMX.Message ⋄ ⍕(⎕FIX⍠'Quiet' 1)'|'(≠⊆⊢)⍵}
      body←{fix':Class C|',⍵,'|:EndClass'}
      fix':Class C|:EndNamespace'
cannot terminate this definition with :EndNamespace
      ↑fix¨'x←1|:Class C|:EndClass' ':Class C|:EndClass|x←1' ':Class C' ':Class C x|:EndClass' ':Class C:''Farm''|:EndClass' ':Class C|:EndClass C' '⍝|⍝' ':Interface I|x←1|:EndInterface' ':Interface I|∇f|1|∇|:EndInterface' ':Namespace|:Field a|:EndNamespace' ':Namespace|:Include a|:EndNamespace'
statement not expected at this location             
statements are not permitted outside of a definition
namespace, class, or interface not terminated       
invalid base class or interface declaration         
invalid GUI base class specified                    
further statements not permitted                    
There were errors processing the script             
statement not permitted in an interface             
implementation in an interface is not allowed       
statement not expected at this location             
:Include can only be used in a class definition     
      ↑body¨'∇' '∇f' 'x←''a' ':Field a←1⋄2' ':Field' ':Field a←' ':Field a←÷0' ':Field a b c' ':Foo' ':End' ':EndSection' ':Field a|:Access Public' ':Access Public|:Access Public' ':Require file://a' ':Class|:EndClass' ':Include' ':Include #.fix.x[' ':Using .a' ':Pragma x' ':Pragma Line 1 a'
mismatched dels in definition                                                  
function not terminated                                                        
unbalanced quotes detected                                                     
diamonds are not permitted in this expression                                  
a field must have a name                                                       
an empty field initializer was encountered                                     
error initializing field                                                       
only initializer available after field name                                    
unrecognised keyword encountered                                               
cannot terminate this definition with :End                                     
cannot terminate this definition with :EndSection                              
:Using or :Access must appear before all other statements in a class definition
duplicate access statements not permitted                                      
:Require not permitted at this location                                        
a nested class cannot be unnamed                                               
no include target specified                                                    
further statements not permitted                                               
Invalid :Using expression                                                      
unrecognised pragma                                                            
filename must be enclosed in double quotes                                     
      ↑body¨{'∇',⍵,'|∇'}¨'1 2' 'f←{⍵}' 'f|:Access Open' 'f|:Access Shared Shared' 'f|:Implements Nothing' 'f|:Foo' 'f|:Implements Constructor' 'r←f|:Access Public|:Implements Constructor' 'f|:Implements Constructor Base' 'f x|:Implements Destructor' '(g f)x|:Access Public' 'f|:Access Override' 'f|:Implements Method I.f' 'f|:Signature f a b c'
could not fix function                                                                                      
a dfn cannot be declared within dels                                                                        
bad access type                                                                                             
:Access types can only be specified once                                                                    
bad implements type                                                                                         
unrecognised keyword encountered                                                                            
a constructor cannot be private                                                                             
this function cannot return a result                                                                        
: base expected                                                                                             
this function cannot take an argument                                                                       
public operators are not permitted                                                                          
no acceptable method to override. Either the method does not exist or the function syntax is incompatible   
declared interface member not found. Either the member does not exist or the function syntax is incompatible
invalid character                                                                                           
      ↑body¨{':Property ',⍵,'|:EndProperty'}¨'P' 'Keyed Simple P' 'Odd P' 'P|∇Put|∇' 'Num P|∇r←Get a|∇' 'Keyed P|∇r←Get|∇' 'P|∇r←Shape|∇' 'Default P,Q|∇r←Get|∇' 'I.P|∇r←Get|∇'
invalid or empty property declaration                     
contradictory property type specified                     
unrecognized property type                                
invalid property function header                          
this property type must implement a "shape" function      
this function needs to take an argument                   
this property type should not implement a "shape" function
a default property can only implement one named property  
specified interface is not implemented                    
      body':Event Public Click Int32 x|:Section a|:Attribute Note 1 2|:Field Int32[,] m|:EndSection'
#.C
⍝ Messages name the line and the column.
      ⎕FIX':Class D' ' 1÷0' ' :Field a' ' :Field a' '∇f' ':Access Public Private' '∇' ':EndClass'
line(1,1) : error AC0008: error (DOMAIN ERROR) executing line " 1÷0"
»                                                                ∧
line(3,1) : error AC0039: name "a" already has a value " :Field a"
»                                                         ∧
line(5,22) : error AC0021: conflicting attributes given, cannot specify Public with Private ":Access Public Private"
»                                                                                                                   ∧
line(5,22) : error AC0021: conflicting attributes given, cannot specify Private with Public ":Access Public Private"
»                                                                                                                   ∧
Complete: 4 errors.
DOMAIN ERROR: There were errors processing the script
»      ⎕FIX':Class D' ' 1÷0' ' :Field a' ' :Field a' '∇f' ':Access Public Private' '∇' ':EndClass'
»      ∧
      ⎕NC'D'
0
      ⎕FIX':Interface I' '∇f' '∇' ':EndInterface' ⋄ ⎕FIX':Class E:I' ':EndClass'
line(1,9) : warning AC0110: interface method "I.f" has not been implemented ":EndClass"
»                                                                                      ∧
      (⎕FIX⍠('FixWithErrors' 1)('Quiet' 1))':Class D' '1÷0' ':EndClass'
      ⎕NEW D
DOMAIN ERROR: Class was not successfully fixed
»      ⎕NEW D
»      ∧
      (⎕FIX⍠'AllowLateBinding' 0)':Class F:Unknown' ':EndClass'
line(0,9) : error AC0028: cannot find type ":Class F:Unknown"
»                                                     ∧
Complete: 1 error.
DOMAIN ERROR: cannot find type
»      (⎕FIX⍠'AllowLateBinding' 0)':Class F:Unknown' ':EndClass'
»      ∧
⍝ The left argument.
      +0 ⎕FIX':Class Loose' ':EndClass'
#.Loose
      ⎕NC'Loose'
0
      +2 ⎕FIX'r←f x' 'r←x'
 f 
      +2 ⎕FIX':Namespace M' ':EndNamespace' 'g←{⍵}' '∇h' '∇'
 h  g  M 
      ⍴2 ⎕FIX,⊂'⍝ nothing'
0
⍝ They know each other by name, however many there are.
      Big←{⊃,/{(':Namespace n',⍕⍵)('v←',⍕⍵)'∇r←f' ('r←n',(⍕1+⍵),'.v') '∇' ':EndNamespace'}¨⍳⍵}
      w←⎕WA ⋄ x←2 ⎕FIX Big 60 ⋄ 2E5>w-⎕WA
1
      n5.f n5.n9.v (n5.⎕NC¨'n5' 'n6' 'n7') (≢n5.⎕NL 9)
6 9   0  9  9   59
      n5.n7←0
SYNTAX ERROR: The field is read-only
»      n5.n7←0
»           ∧
      n5.⎕EX'n7' ⋄ n5.⎕NC'n7' ⋄ n8.n7.v ⋄ copy←⎕NS n8 ⋄ ⎕EX x ⋄ copy.n9.f copy.n7.v
0
7
10 7
      v←'data' ⋄ 'n'⎕NS'v' ⋄ 2 ⎕FIX'∇r←v' 'r←1' '∇' '∇n' '∇' '∇r←after' 'r←2' '∇'
line(0,0) : error AC0040: could not fix function "∇r←v"
»                                                  ∧
line(3,0) : error AC0040: could not fix function "∇n"
»                                                  ∧
Complete: 2 errors.
DOMAIN ERROR: could not fix function
»      v←'data' ⋄ 'n'⎕NS'v' ⋄ 2 ⎕FIX'∇r←v' 'r←1' '∇' '∇n' '∇' '∇r←after' 'r←2' '∇'
»                               ∧
      v n.v after
 data  data  2
      g←{'kept'} ⋄ w←'' ⋄ m←⎕NS'' ⋄ +2 ⎕FIX':Class v' ':EndClass' ':Namespace g' ':EndNamespace' ':Namespace m' 'x←1' ':EndNamespace' ':Class w' ':EndClass'
line(0,0) : error AC0040: could not fix function ":Class v"
»                                                  ∧
line(2,0) : error AC0040: could not fix function ":Namespace g"
»                                                  ∧
Complete: 2 errors.
DOMAIN ERROR: could not fix function
»      g←{'kept'} ⋄ w←'' ⋄ m←⎕NS'' ⋄ +2 ⎕FIX':Class v' ':EndClass' ':Namespace g' ':EndNamespace' ':Namespace m' 'x←1' ':EndNamespace' ':Class w' ':EndClass'
»                                       ∧
      v(g 0)m.x(⎕NC'w')
 data  kept  1  9 
⍝ What was put into a namespace by hand is data too; a script takes the place of another one.
      'Plain'⎕NS'v' ⋄ Own←⎕NS'v' ⋄ ⎕FIX':Class Shape' ':EndClass' ⋄ shape←⎕NEW Shape ⋄ 'Clock'⎕WC'Timer'
      {0::⎕DMX.Message ⋄ (⎕FIX⍠'Quiet' 1)(':Class ',⍵)':EndClass'}¨'Plain' 'Own' 'shape' 'Clock'
 could not fix function  could not fix function  could not fix function  could not fix function 
      {0::⎕DMX.Message ⋄ (⎕FIX⍠'Quiet' 1)(':Interface ',⍵)':EndInterface'}'Plain'
could not fix function
      {0::⎕DMX.Message ⋄ (⎕FIX⍠'Quiet' 1)(':Namespace ',⍵)':EndNamespace'}¨'shape' 'Clock'
 could not fix function  could not fix function 
      Plain.v Own.v shape('Clock'⎕WG'Type')
 data  data  #.[Shape]  Timer 
      'Empty'⎕NS'' ⋄ Unset←⎕NS'' ⋄ ⎕FIX':Namespace Script' 'v←1' ':EndNamespace' ⋄ Script.w←2
      {(⎕FIX⍠'Quiet' 1)(':Class ',⍵)':EndClass'}¨'Empty' 'Unset' 'Script' ⋄ ⎕NC'Empty' 'Unset' 'Script'
9.4 9.4 9.4
      ⎕FIX'r←f x' 'r←x'
DOMAIN ERROR: Functions need 2 ⎕FIX
»      ⎕FIX'r←f x' 'r←x'
»      ∧
      ⎕FIX'File://x'
DOMAIN ERROR: The prefix "file://" was expected
»      ⎕FIX'File://x'
»      ∧
