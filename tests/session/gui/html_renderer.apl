⍝ What is refused before the browser engine is asked. tests/programs/browser_test.py runs the engine.
      Try←{0::⎕EN ⋄ 0⊣'h'⎕WC'HTMLRenderer'⍵}
      Rules←{Try'InterceptedURLs'⍵}
      Rules¨(1 2⍴'*/a' 3)(1 2⍴'*/a' 0.5)(1 2⍴(⍳2)1)(2 2⍴1)('*/a' 1)(1 3⍴'*/a' 1 1)
11 11 11 11 4 5
      Try¨('HTML'(60 256))('HTML'(2 2⍴'<p>'))('URL' 'http://a/⍳')('AsChild' 1)
11 4 11 11
      ⎕NC'h'
0
