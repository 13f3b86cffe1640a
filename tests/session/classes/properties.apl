      try←{0::⎕DMX.(EM,': ',Message) ⋄ ⍎⍵}
      c←':Class C' ':Field d←10 20 30' ':Field keys←''ab''' ':Field vals←1 2'
      c,←':Property S,T' ':Access Public' '∇r←Get a' '⎕←''get'' a.Name' 'r←d' '∇' '∇Set a' '⎕←''set'' a.NewValue' 'd←a.NewValue' '∇' ':EndProperty'
      c,←':Property Numbered Default N' ':Access Public' '∇r←Shape' 'r←⍴d' '∇' '∇r←Get a' '⎕←''get'' a.Indexers' 'r←d[a.Indexers]' '∇'
      c,←'∇Set a' '⎕←''set'' a.Indexers a.NewValue' 'd[a.Indexers]←a.NewValue' '∇' ':EndProperty'
      c,←':Property Keyed K' ':Access Public' '∇r←Get a' 'r←vals[keys⍳⊃a.Indexers]' '∇' '∇Set a' 'vals[keys⍳⊃a.Indexers]←a.NewValue' '∇' ':EndProperty'
      c,←':Property Keyed Show' ':Access Public' '∇r←Get a' '⎕←a.(Indexers IndexersSpecified)' 'r←1 2⍴0' '∇' ':EndProperty'
      c,←':Property Half' ':Access Public Shared' '∇r←Get' 'r←0.5' '∇' '∇Set a' ':Access Private' '∇' ':EndProperty'
      c,←':Property Inverse' ':Access Public' '∇r←Get' 'r←÷⊃d' '∇' ':EndProperty'
      c,←'∇r←Inside' ':Access Public' 'K[''a'']+←N[1] ⋄ r←K[''ab'']' '∇' ':EndClass'
      ⎕FIX c ⋄ x←⎕NEW C
⍝ Simple: the whole value comes and goes.
      1+x.T
 get  T 
11 21 31
      x.S←1 2 3
 set  1 2 3 
      x.S[2]←7
 get  S 
 set  1 7 3 
      x.S+←1
 get  S 
 set  2 8 4 
      (2↑x.S)←0
 get  S 
 set  0 0 4 
      (⊃⌽x.S)←4
 get  S 
 set  0 0 4 
      x.S[3]+←1
 get  S 
 set  0 0 5 
⍝ Numbered: only the items in use.
      x.N[3]
 get  3
5
      ⍴x.N
3
      2↑x.N
 get  1
 get  2
0 0
      ¯4↑x.N
 get  1
 get  2
 get  3
0 0 0 5
      x.N[1 3]←4 6
 set  1 4
 set  3 6
      x.N[2]+←5
 get  2
 set  2 5
      x.N←7 8 9
 set  1 7
 set  2 8
 set  3 9
      (1↑x.N)←⊂'ab'
 set  1   ab  
      x.N
 get  1
 get  2
 get  3
 ab  8 9
      try'x.N←1 2'
LENGTH ERROR: 
⍝ The default one stands for the instance.
      x[1]←3
 set  1 3
      x[1 2]
 get  1
 get  2
3 8
      2⌷x
 get  2
8
      ⌷x
 get  1
 get  2
 get  3
3 8 9
⍝ Keyed.
      x.K['ba']
2 1
      x.K['b']←5 ⋄ x.K['ab']×←2 ⋄ x.K['ab']
2 10
      x.Inside
 get  1
5 10
      x.Show[;7 8]
  [Null]  7 8   0 1 
0 0
      ↑try¨'x.K' 'x.K←1' 'x.K[''ab'']←1 2 3' 'x.Show[1;2 3]' 'x.Show[1]←1' 'x.Half←1' 'C.S' 'x.get_S 0'
 1  2 3   1 1 
NONCE ERROR:                                                        
NONCE ERROR:                                                        
LENGTH ERROR:                                                       
RANK ERROR:                                                         
SYNTAX ERROR:                                                       
VALUE ERROR: Access error: Cannot access a private property accessor
VALUE ERROR:                                                        
VALUE ERROR: Undefined name: get_S                                  
      try':For x.S :In 1 2 ⋄ :EndFor'
NONCE ERROR: 
      C.Half x.Half
0.5 0.5
      ⎕NC⊂'x.S'
2.3
⍝ An accessor suspends like any function, and may be repaired.
      x[1]←0
 set  1 0
      1 2,x.Inverse
DOMAIN ERROR: Divide by zero
get_Inverse[1] r←÷⊃d
»                 ∧
      ⎕FX'r←get_Inverse' 'r←¯1'
      →⎕LC
1 2 ¯1
⍝ Accessors and private functions show their text under the names that ⎕PROFILE gives.
      ⎕FIX':Class K' ':Property p' ':Access Public' '∇r←Get' 'r←1' '∇' ':EndProperty' '∇r←P' 'r←2' '∇' ':EndClass' ⋄ 'A'⎕NS'K'
      ⎕CR'#.K.P' ⋄ ⎕NR'A.K.P' ⋄ 180⌶'#.K.get_p' ⋄ ⍴⎕CR'K.none' ⋄ ⎕NC⊂'K.P'
 r←P
 r←2
  r←P   r←2 
 r←get_p
 r←1    
0 0
0
⍝ Triggers.
      ⎕FIX':Class T' ':Field Public a←1' '∇Seen t' ':Implements Trigger a' '⎕←t.(Name OldValue NewValue)' '∇' ':EndClass'
      y←⎕NEW T ⋄ y.a←2 3
 a  1  2 3 
      y.a[1]←0
 a  2 3  0 3 
      y.a,←4
 a  0 3  0 3 4 
⍝ A trigger for all names sees every kind of field, from its first value on.
      ⎕FIX':Class W' ':Field Public new' ':Field Public Shared all←0' '∇seen x' ':Implements Trigger *' '⎕←x.Name' (,'∇') ':Field Public late←0' ':EndClass'
      w←⎕NEW W ⋄ w.new←1 ⋄ w.new←2 ⋄ w.all←3 ⋄ w.late←4 ⋄ w.other←5
new
new
all
late
