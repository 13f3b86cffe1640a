⍝ Making objects, and reading and setting their properties.
      ⊢'T'⎕WC'Timer'
#.T
      'T'⎕WG'Type'
Timer
      'T'⎕WG'Interval' 'Active'
1000 1
      ⍴'T'⎕WG⊂'Data'
1
      'T'⎕WS'Interval' 5000
      ⊢'T'⎕WS'Interval' 7000
5000
      ⊢T ⎕WS('Data' 'abc')('Active' 0)
   1
      T ⎕WG'Data' 'Active' 'Interval'
 abc  0 7000
      ⎕NC⊂,'T'
9.2
      '.'⎕WG'Type'
Root
      ⎕PW←200 ⋄ error←{0::⎕DMX.(EM,(×≢Message)/': ',Message) ⋄ ⍎⍵}
⍝ A bad value anywhere changes nothing, and replaces nothing.
      error'''T''⎕WS(''Interval'' 1)(''Active'' ''bad'')'
LENGTH ERROR: There was an error processing the property at position 1 of the right argument
      error'''T''⎕WS(''Interval'' 1)(''Type'' ''Timer'')'
NONCE ERROR: This property cannot be set on this type of object
      error'''T''⎕WC''Timer'' ¯1'
DOMAIN ERROR: There was an error processing the property at position 1 of the right argument
      'T'⎕WG'Interval' 'Data'
7000  abc 
⍝ What has been replaced lives on for those who refer to it.
      'P'⎕WC'Timer' 11 ⋄ p←P ⋄ P.me←P ⋄ 'P'⎕WC'Timer' 12 ⋄ p.Interval P.Interval(≢⎕WN #) ⋄ p←0 ⋄ ≢⎕WN # ⋄ ⎕EX'P'
11 12 3
2
      v←1 ⋄ 'plain'⎕NS''
      make←{0::⎕DMX.(EM,(×≢Message)/': ',Message) ⋄ ⍺ ⎕WC ⍵}
      ↑'' '.x' 'v' 'none.x' 'plain.' '#' 5(1 1⍴'a')(32769⍴'a')make¨⊂'Timer'
DOMAIN ERROR                             
DOMAIN ERROR                             
DOMAIN ERROR: v is a variable            
VALUE ERROR: Undefined name: none        
DOMAIN ERROR                             
VALUE ERROR                              
DOMAIN ERROR: Character value required   
RANK ERROR                               
DOMAIN ERROR: The object name is too long
      ↑(⊂'x')make¨'Button'(1 1⍴⊂'Timer')⍬ #
A Root cannot own a Button
DOMAIN ERROR                                                                                
RANK ERROR                                                                                  
DOMAIN ERROR: There was an error processing the property at position 0 of the right argument
DOMAIN ERROR                                                                                
      get←{0::⎕DMX.(EM,(×≢Message)/': ',Message) ⋄ ⍺ ⎕WG ⍵}
      ↑'T' 'T' 'T' 'T' 'none' 'v' 'plain'get¨'Foo' 'Caption' 5(⊂'Data' 1)'Type' 'Type' 'Data'
DOMAIN ERROR: Invalid property name: Foo
DOMAIN ERROR                            
DOMAIN ERROR                            
DOMAIN ERROR                            
VALUE ERROR: Undefined name: none       
DOMAIN ERROR: v is a variable           
DOMAIN ERROR                            
      'plain'⎕WG'Type' 'PropList'
 Namespace   Type  ChildList  EventList  PropList  
      error'''plain''⎕WS''Data'' 1'
VALUE ERROR
⍝ The same name again is another object.
      old←T ⋄ T.v←1 ⋄ 'T'⎕WC'Timer'
      (T.⎕NC'v'),(old ⎕WG'Type')('T'⎕WG'Interval')
0  Timer  1000
⍝ Children, by name and by reference.
      'T.a'⎕WC'Timer' ⋄ ⊢'T.'⎕WC'Timer' ⋄ 'T.b'⎕WC'Timer'
#.T
      ⎕WN'T'
 T.a  T.b 
      T.⎕WN''
 a  b 
      ⎕WN T
 #.T.a  #.T.[Timer]  #.T.b 
      ⎕WN'.'
 T  T 
      (≢'timer'⎕WN'T'),(≢'Form'⎕WN'T'),≢⎕WN T.a
2 0 0
      error'''Foo''⎕WN''T'''
DOMAIN ERROR: Invalid object type: Foo
      error'⎕WN''none'''
DOMAIN ERROR: Undefined name: none
⍝ A namespace becomes an object, keeps its names and adopts its objects.
      plain.v←42 ⋄ 'plain.in'⎕WC'Timer' ⋄ plain.⎕WC'Timer' 3000
      plain.(v Interval KeepOnClose)
42 3000 1
      ⎕WN'plain'
 plain.in 
      plain.⎕WC'Timer'
      plain.(v Interval),⊂plain.in ⎕WG'Type'
42 1000  Namespace 
⍝ An object goes with its namespace.
      ⎕EX'T' 'plain' 'old' ⋄ ≢⎕WN #
0
      {}⎕FX'local;L' '''L''⎕WC''Timer'' ⋄ L.onTimer←''⍎1'' ⋄ L.Data←L' '≢⎕WN #'
      local ⋄ ≢⎕WN #
1
0
      'a'⎕WC'Timer' ⋄ 'b'⎕WC'Timer' ⋄ a.Data←b ⋄ b.Data←a ⋄ ⎕EX⍪'ab' ⋄ {}⎕WA ⋄ ≢⎕WN #
0
      'a'⎕WC'Timer' ⋄ 'b'⎕WC'Timer'('KeepOnClose' 1) ⋄ '.'⎕WS'Data' 1 ⋄ ⎕EX'.'
      (⎕NC⍪'ab'),(≢⎕WN #),≢'.'⎕WG'Data'
0 9 0 0
      'a'⎕WC'Timer' ⋄ small←⎕SIZE'a' ⋄ a.Data←1E4⍴0.5 ⋄ 8E4<(⎕SIZE'a')-small
1
⍝ Whoever sets one property learns what is wrong with it.
      'T'⎕WC'Timer'
      T.Interval←'often'
LENGTH ERROR: Invalid Interval value: often
»      T.Interval←'often'
»                ∧
      T.Active←⍬
LENGTH ERROR: Invalid Active value
»      T.Active←⍬
»              ∧
      T.PropList←''
DOMAIN ERROR: PropList is a read only property.
»      T.PropList←''
»                ∧
      'T'⎕WS'PropList' 'x'
PropList is a read only property.
DOMAIN ERROR: There was an error processing the property at position 0 of the right argument
»      'T'⎕WS'PropList' 'x'
»         ∧
