⍝ run with: MAXWS=64M
⍝ Arguments at the edges of what an array can be.
      Try←{0::⎕EN ⋄ ⍎⍵}
⍝ A selection of nothing but fills stores nothing.
      a←⍬ ⋄ (2↑a)←'a' ⋄ ⊃a
0
      (2⍴a)←⊂1 2 ⋄ a≡∊a
1
⍝ A shared constant keeps its type when a function wants another.
      a←1⍴1 ⋄ z←a⍱0 1 ⋄ 181⌶a
83
⍝ Long axes without items cost neither time nor room.
      Try'⍴1⍕0 1E18⍴0'
0 4E18
      x←4E18 0⍴0 ⋄ ⍴x⍷x
4E18 0
      ⍴1⊂1E15 0⍴0
0
      ⍴¨(,1)⊂1E15 0⍴0
 1E15 0 
      ⍴1⊆0 1E15⍴0
0 1
      ⍴,⍤1⊢1E15 0⍴0
1E15 0
      Try'⍳2147483648 2147483648'
1
⍝ Control numbers are whole within an absolute 1E¯14; ranks may be of any size.
      Try¨'⌽[¯9223372036854775808]1 2' '⌽[1E300]1 2' '⌽[2.000000000000015]2 2⍴⍳4' '⍴⌽[2.000000000000005]2 2⍴⍳4'
11 4 11  2 2 
      Try¨'(+/⍤1E19)1 2' '(+/⍤¯1E300)1 2' '(+/⍤100.000000000001)1 2'
3  1 2  11
⍝ A namespace has no axis.
      n←⎕NS''
      Try¨'+/[9]n' '+\[1]n' '⍴⌽,⌽[9]n'
4 4 4
⍝ ⎕NULL is a scalar like any other reference, and its own prototype.
      +¨1 ⎕NULL
1  [Null] 
      +⍤0⊢1 ⎕NULL
1  [Null] 
      ⎕NULL,1
 [Null]  1
      ⎕NULL=1 ⎕NULL
0 1
      (⍴,⎕NULL),(⎕NULL≡⊂⎕NULL),⎕NULL≡⌽⍉+/⎕NULL
1 1 1
      3↑⎕NULL 1
 [Null]  1  [Null] 
      2⍴0⍴⎕NULL
 [Null]  [Null] 
      ⊃0⍴⎕NULL
[Null]
