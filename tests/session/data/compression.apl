⍝ 219⌶ compresses bytes into a header and data, and expands them.
      ⎕PW←120 ⋄ why←{0::⎕DMX.EM,': ',⎕DMX.Message ⋄ _←⍎⍵ ⋄ 'no error'}
      zip←219⌶ ⋄ b←300⍴5 ¯128 127
      ↑{⊃⍵ zip b}¨1 2 3 (2 9) (3 0)
8 ¯55 1 0 0 0 1 44
8 ¯55 2 0 0 0 1 44
8 ¯55 3 0 0 0 1 44
8 ¯55 2 0 0 0 1 44
8 ¯55 3 0 0 0 1 44
      1 2 3∘.{⍵≡0 zip ⍺ zip ⍵}b ⍬ (0 1 1) (0.5×2 4) (100000⍴0)
1 1 1 1 1
1 1 1 1 1
1 1 1 1 1
⍝ Without the header: the library, and perhaps the size.
      1 2 3∘.{⍵≡(-⍺)zip 2⊃⍺ zip ⍵}b ⍬ (100000⍴0)
1 1 1
1 1 1
1 1 1
      {b≡((-⍵),300)zip 2⊃⍵ zip b}¨1 2 3
1 1 1
      ↑{why'(',(⍕⍵),')zip 2⊃(|⊃',(⍕⍵),')zip b'}¨(¯1 299)(¯1 301)(¯2 299)(¯3 301)
DOMAIN ERROR: Invalid compressed data and/or mismatched left argument
DOMAIN ERROR: Invalid compressed data and/or mismatched left argument
DOMAIN ERROR: Invalid compressed data and/or mismatched left argument
DOMAIN ERROR: Invalid compressed data and/or mismatched left argument
      ↑{why'(',(⍕⍵),')zip b'}¨4 ¯4 (2 10) (1 5) (0 1) (2 1 1) ¯1 ¯2 0
DOMAIN ERROR: Invalid compression library                                       
DOMAIN ERROR: Invalid compression library                                       
DOMAIN ERROR: Invalid compression level                                         
LENGTH ERROR: Compression level cannot be specified for this compression library
LENGTH ERROR: Invalid left argument                                             
LENGTH ERROR: Invalid left argument                                             
DOMAIN ERROR: Invalid compressed data and/or mismatched left argument           
DOMAIN ERROR: Invalid compressed data and/or mismatched left argument           
DOMAIN ERROR: Invalid right argument                                            
      ↑why¨'2 zip 128 0' '2 zip ''ab''' '2 zip 5'
DOMAIN ERROR: Invalid right argument
DOMAIN ERROR: Invalid right argument
RANK ERROR: Invalid right argument  
⍝ A gzip file may have several members, and padding behind them.
      gz←{2⊃3 zip ⍵} ⋄ b≡¯3 zip⊃,/gz¨(200↑b)⍬(200↓b) ⋄ {b≡¯3 zip(gz b),⍵}¨⍬ (5⍴0) (0 31 ¯117 8) (31 7)
1
1 1 1 1
      why'¯3 zip(gz b),31 ¯117'
DOMAIN ERROR: Invalid compressed data and/or mismatched left argument
⍝ Forged blocks.
      h d←1 zip b ⋄ forged←{why'0 zip(',(⍕⍵),')d'}
      ↑forged¨(0@2⊢h)(3@1⊢h)(9@1⊢h)(4@3⊢h)(2@4⊢h)(7↑h)(127@5⊢h)(1@4⊢h)
DOMAIN ERROR: Invalid compressed data  
DOMAIN ERROR: Invalid compressed data  
DOMAIN ERROR: Invalid right argument   
DOMAIN ERROR: Invalid compressed data  
DOMAIN ERROR: Invalid compressed data  
DOMAIN ERROR: Invalid compressed data  
DOMAIN ERROR: Invalid compressed data  
DOMAIN ERROR: Incoming array is invalid
⍝ A block may say that it holds an array.
      h d←2 zip 1↓1(220⌶)'ab' (2 2⍴⍳4) ⋄ 0 zip(1@4⊢h)d
 ab  1 2 
     3 4 
