⍝ Phrases with a routine of their own. Whole and half turns are exact.
      *○0J1 0J0.5 0J1.5
¯1 0J1 0J¯1
      (*1)*○0J1
¯1
      e←*1 ⋄ 11○e*○0J1 (0J2 0J3)
0  0 0 
      (2*○0J1)=2*⊢○0J1
1
      *○'a'
DOMAIN ERROR
»      *○'a'
»       ∧
      'a'*○0J1
DOMAIN ERROR
»      'a'*○0J1
»         ∧
      {(≢⍵),⍵[1 49]}2031⌶1
53  ⍴⍴  ⌊0.5+ 
⍝ A constant at the phrase's beginning joins what stands to its left.
      x←7 ⋄ (x 0=⍴7 0⍴1),10=⍴⍬
1 1 0
⍝ What stands to the left of a slash may turn out to be its operand.
      (1 0 1/⍳3),((+)/⍳3),(2/⍳2),-∘-⍣1/⍳3
1 3 6 1 1 2 2 6
      1 0/⍳3
LENGTH ERROR: Mismatched left and right argument lengths
»      1 0/⍳3
»         ∧
⍝ A phrase under a name is the function that was written.
      sort←{⍵[⍋⍵]} ⋄ (sort 3 1 2),⎕NC⊂'sort'
1 2 3 3.2
      ⎕CR'sort'
sort←{⍵[⍋⍵]}
      sort 2 2⍴1
RANK ERROR
sort[0] sort←{⍵[⍋⍵]} ⋄ (sort 3 1 2),⎕NC⊂'sort'
»               ∧
      )RESET
      m←2 5⍴' a b  cd  ' ⋄ (~∘' '¨↓m)({(+/∨\' '≠⌽⍵)↑¨↓⍵}m)(+/^\' '=m)
  ab  cd     a b   cd   1 1 
⍝ The monitor of primitives counts each phrase as one function: those with a routine, those without, and those whose
⍝ routine declines, like the rounding of whole numbers. Errors are the phrase's own.
⍝ (not compiled)
      x←3 1 2 ⋄ b←1 1 0 ⋄ m←3 2⍴⍳6 ⋄ n←(1 2)(3 4) ⋄ sort←{⍵[⍋⍵]} ⋄ {}2 ⎕NQ'.' 'Aplmon' 'times'
      (⍴⍴x)(≢⍴x)(+/∧\b)(sort x)({⍵[⍋⍵;]}m)(⌊0.5+x)(*○0)(⊃⌽x)(↑⌽x)(↓⍉↑n)
 1  1 2  1 2 3  1 2  3 1 2  1 2  2 1 3   1 3  2 4  
»                3 4                                
»                5 6                                
      (1{⍺}x)({⍵}x)(1{⍺⍵}2)({0}x)({0}¨x)(,/n)(⊣/x)(⊢⌿x)(b/⍳3)(2 1⊃¨⊂n)
1  3 1 2  1 2  0  0 0 0   1 2 3 4   3 2  1 2   3 4  1 2  
      {}x ⋄ x,←4 5 ⋄ x↓⍨←¯1 ⋄ m⍪←7 ⋄ x
3 1 2 4
      {}2 ⎕NQ'.' 'Aplmon' '' ⋄ times←⎕CSV'times' ⋄ ⍪times[⍸'idiom'∘≡¨5↑¨times[;1];1]
 idiom: rank                  
 idiom: slash iota            
 idiom: pick each encl        
 idiom: sink {}               
 idiom: sink {}               
 idiom: lev {a}               
 idiom: dex {w}               
 idiom: pair {a w}            
 idiom: zero {0}              
 idiom: zero each             
 idiom: join (comma slash)    
 idiom: upper right (ml< 2)   
 idiom: upper right (ml>=2)   
 idiom: split trans mix       
 idiom: leading ones          
 idiom: append (comma assign) 
 idiom: sort up vector        
 idiom: sort up matrix        
 idiom: comma bar assign      
 idiom: Euler                 
 idiom: left slash            
 idiom: right slash bar       
 idiom: round to nearest      
 idiom: rank                  
 idiom: chop                  
      ∪times[⍸~'idiom'∘≡¨5↑¨times[;1];1]
 token  stranding  aplmon measurement time  aplmon unmeasured time  aplmon t
»      otal 
      {}2 ⎕NQ'.' 'Aplmon' 'times'
      {⍺}x
VALUE ERROR: The function requires a left argument
»      {⍺}x
»       ∧
      r←{}x
VALUE ERROR: No result was provided when the context expected one
»      r←{}x
»        ∧
      ⌊0.5+'a'
DOMAIN ERROR
»      ⌊0.5+'a'
»          ∧
      {}2 ⎕NQ'.' 'Aplmon' ''
