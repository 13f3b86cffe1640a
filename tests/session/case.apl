⍝ ⎕C folds, 1 gives upper and ¯1 lower case; what isn't text stays.
      ⎕C'Straße'
straße
      1⎕C'straße'
STRAßE
      1⎕C'ÿжaǆ'
ŸЖAǄ
      ¯1⎕C'ÀБC'
àбc
      ⎕C'µ'
μ
      ¯1⎕C'µ'
µ
      ⎕C'AB'1('CD' 'EF')
 ab  1   cd  ef  
      ¯3⎕C'X'
x
      ⊃⎕C 0⍴⊂'Abc'
   
      x←'ABC' ⋄ ⎕C x ⋄ x
abc
ABC
      2⎕C'X'
DOMAIN ERROR: Invalid left argument
»      2 ⎕C'X'
»        ∧
      'ab'⎕C'x'
DOMAIN ERROR: Invalid left argument
»      'ab'⎕C'x'
»          ∧
      1(819⌶)'abc' 'de'
 ABC  DE 
      819⌶'Ab'1
DOMAIN ERROR: Invalid right argument
»      819⌶'Ab' 1
»         ∧
⍝ Long texts, of ASCII and with other characters in between.
      t←⎕UCS ¯1+⍳128 ⋄ (1⎕C t)≡⎕UCS{⍵-32×⍵∊96+⍳26}¯1+⍳128 ⋄ (¯1⎕C t)≡⎕C t ⋄ 1⎕C'ein langer Text über Größe, dann nur noch ASCII und ÿ' ⋄ ¯1⎕C'EIN LANGER TEXT ÜBER GRÖSSE, DANN NUR NOCH ASCII'
1
1
EIN LANGER TEXT ÜBER GRÖßE, DANN NUR NOCH ASCII UND Ÿ
ein langer text über grösse, dann nur noch ascii
⍝ Each item is reached without ¨ too.
      ⎕C¨'ABC' 'De'(1 2)('X'(⊂'YZ')) ⋄ 1 ¯1 ⎕C¨'ABC' 'DE'
 abc  de  1 2  x  yz   
 ABC  de 
