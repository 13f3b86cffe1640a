⍝ Singular values keep the shape of their argument.
      8415⌶¯5
 1  ¯5  1  1
      2⊃8415⌶3 4
5 0
      m←2 2⍴1.5 2 3 4 ⋄ 2⊃8415⌶m ⋄ m
5.590169944 0
0           0
1.5 2
3   4
      ⍴¨8415⌶0 0⍴0
 0 0  0 0  0 0   
      {0::⎕EN ⋄ 8415⌶⍵}¨(3 0⍴0)(2 2 2⍴1)'ab'(1(2 3))(2 2⍴1.5E308J1.5E308)
11 4 11 11 11
      {⎕FR←1287 ⋄ 0::⎕DMX.Message ⋄ 8415⌶⍵}1 2
DECF not currently supported
⍝ Eigenvalues. One that is repeated may have a single vector.
      8417⌶5
 5  1  1
      8417⌶2 2⍴1 1 0 1
 1 1  1 1  1
»      0 0   
      ⊃8417⌶2 2⍴0 ¯1 1 0
0J1 0J¯1
      (⍴¨8417⌶0 0⍴0)(⍴¨8417⌶⍬)
  0  0 0      0  0 0  
      {0::⎕EN ⋄ 8417⌶⍵}¨(1 2)(2 3⍴0)(2 2 2⍴1)(2 2⍴'a')
11 11 4 11
⍝ Samples have the shape that is asked for, and follow ⎕RL.
      draw←16808⌶ ⋄ ⍴¨0 1∘draw¨('Normal' 5)('Normal' ⍬)('Normal'(2 0))
 5    2 0 
      ≡/{⎕RL←⍵ 1 ⋄ 2 5 draw'Beta' 3}¨42 42
1
      (7 0 draw'Normal' 2),(0 draw'Poisson' 1),0 1 draw'Gamma' 1
7 7 0 0
      ⎕PW←120 ⋄ why←{0::⎕DMX.(EM,': ',Message) ⋄ ⍺ draw ⍵}
      ↑(⊂0 1)why¨'Normal'('normal' 1)(1 2⍴'Normal' 5)('' 1)((,1)1)('Normal'(16⍴1))('Normal' 2.5)('Wishart' 1)
LENGTH ERROR: Right argument must be a name and a shape. Example: 'Beta' (3 15)
DOMAIN ERROR: Supplied name is not a supported distribution                    
RANK ERROR: Right argument must be a name and a shape. Example: 'Beta' (3 15)  
DOMAIN ERROR: Right argument must be a name and a shape. Example: 'Beta' (3 15)
DOMAIN ERROR: Distribution name must be a character vector                     
LIMIT ERROR: Rank of resultant array would exceed maximum permitted            
DOMAIN ERROR:                                                                  
NONCE ERROR: Distribution is not yet implemented                               
      ↑(2 1)(1 2 3)(2.5 0.5)(¯1 0.5)(5 6)1J1 0 why¨{⍵ 3}¨'Uniform' 'Beta' 'Binomial' 'Binomial' 'Poisson' 'Poisson' 'Exponential'
DOMAIN ERROR: Left argument must be numeric interval. Example: 1.0  7.6                                  
LENGTH ERROR: Left argument for the Beta distribution must be two numbers                                
DOMAIN ERROR:                                                                                            
DOMAIN ERROR: Left argument for the Binomial distribution is the number of trials and a probability value
LENGTH ERROR:                                                                                            
DOMAIN ERROR:                                                                                            
DOMAIN ERROR:                                                                                            
      ⎕RL←1 0 ⋄ ≢0 1 draw'Uniform' 3 ⋄ 0 1 why'Normal' 3
3
DOMAIN ERROR: The selected random number generator does not produce a sufficient range of values
