⍝ The error appears in the line that called the function.
      ⎕FX 'f e' '''oops'' ⎕SIGNAL e'
      ⎕FX 'g e' 'f e'
      g 500
oops
g[1] f e
     ∧
      ⎕DM
 oops  g[1] f e       ∧ 
      ⎕EN
500
      ⎕DMX.(EN EM Message)
500  oops   
      )RESET
      {'in a dfn' ⎕SIGNAL ⍵}11
in a dfn
»      {'in a dfn'⎕SIGNAL ⍵}11
»      ∧
      {{⎕SIGNAL ⍵}⍵}11
DOMAIN ERROR
»      {{⎕SIGNAL ⍵}⍵}11
»       ∧
      {11::⎕DMX.(EN EM) ⋄ {'in a dfn' ⎕SIGNAL ⍵}⍵}11
11  in a dfn 
      ⎕SIGNAL ⍬
      ⎕SIGNAL 1000
DOMAIN ERROR: Invalid error number for signal
»      ⎕SIGNAL 1000
»      ∧
      ⎕SIGNAL ¯1
DOMAIN ERROR: Invalid error number for signal
»      ⎕SIGNAL ¯1
»      ∧
      ⎕SIGNAL 2 2⍴11
RANK ERROR: Invalid error number for signal
»      ⎕SIGNAL 2 2⍴11
»      ∧
      5 ⎕SIGNAL 11
DOMAIN ERROR: A signalled message must be a character vector or scalar
»      5 ⎕SIGNAL 11
»        ∧
      (2 2⍴'a') ⎕SIGNAL 11
RANK ERROR: A signalled message must be a character vector or scalar
»      (2 2⍴'a')⎕SIGNAL 11
»               ∧
⍝ No error any more.
      'x' ⎕SIGNAL 0
DOMAIN ERROR: Cannot provide a left argument with the given right argument
»      'x'⎕SIGNAL 0
»         ∧
      ⎕SIGNAL 0
      ⎕EN
0
      ⎕DMX
      ⎕DMX.EM

⍝ An error described whole.
      ⎕SIGNAL ⊂('EN' 200)('Message' 'hello')('Vendor' 'me')
ERROR 200: hello
»      ⎕SIGNAL⊂('EN' 200)('Message' 'hello')('Vendor' 'me')
»      ∧
      ⎕DMX.(EN EM Message Vendor ENX Category)
200  ERROR 200  hello  me  0   
      ⎕DMX.DM
 ERROR 200        ⎕SIGNAL⊂('EN' 200)('Message' 'hello')('Vendor' 'me')      
»        ∧ 
      ⎕DMX
 EM       ERROR 200 
 Message  hello     
      ⎕SIGNAL ⊂('EN' 200)('Foo' 1)
DOMAIN ERROR: Unexpected name in signalled ⎕DMX specification
»      ⎕SIGNAL⊂('EN' 200)('Foo' 1)
»      ∧
      ⎕SIGNAL ⊂('EN' 200)('EN' 1)
DOMAIN ERROR: Duplicate name in signalled ⎕DMX specification
»      ⎕SIGNAL⊂('EN' 200)('EN' 1)
»      ∧
      ⎕SIGNAL ⊂('EN' 200)('DM' 1)
DOMAIN ERROR: Unexpected name in signalled ⎕DMX specification
»      ⎕SIGNAL⊂('EN' 200)('DM' 1)
»      ∧
      ⎕SIGNAL ⊂('EN' 200)('Message' 5)
DOMAIN ERROR: Unexpected value in signalled ⎕DMX specification
»      ⎕SIGNAL⊂('EN' 200)('Message' 5)
»      ∧
      ⎕SIGNAL ⊂('EN' 'x')('Message' 5)
DOMAIN ERROR
»      ⎕SIGNAL⊂('EN' 'x')('Message' 5)
»      ∧
      ⎕SIGNAL ⊂('Message' 'a')('Vendor' 'b')
DOMAIN ERROR: Invalid error number for signal
»      ⎕SIGNAL⊂('Message' 'a')('Vendor' 'b')
»      ∧
⍝ ⎕DMX keeps describing its error.
      1÷0
DOMAIN ERROR: Divide by zero
»      1÷0
»       ∧
      d←⎕DMX
      ⎕DMX.(EN EM Message Category ENX Vendor)
11  DOMAIN ERROR  Divide by zero  General  1  Zalvor 
      1 2+3 4 5
LENGTH ERROR: Mismatched left and right argument shapes
»      1 2+3 4 5
»         ∧
      d.(EN Message)
11  Divide by zero 
      ⎕DMX.EN
5
      ⎕DMX≡⎕DMX
1
⍝ Each record keeps the text of its own error.
      'first' ⎕SIGNAL 500
first
»      'first'⎕SIGNAL 500
»             ∧
      d←⎕DMX
      ⎕SIGNAL ⊂('EN' 200)('EM' 'second')
second
»      ⎕SIGNAL⊂('EN' 200)('EM' 'second')
»      ∧
      ⎕DM
 second        ⎕SIGNAL⊂('EN' 200)('EM' 'second')        ∧ 
      ⎕DMX.(DM EM)
  second        ⎕SIGNAL⊂('EN' 200)('EM' 'second')        ∧   second 
      d.(DM EM)
  first        'first'⎕SIGNAL 500               ∧   first 
⍝ Inside ⍎ the line is that of the text.
      ⍎'1÷0'
⍎DOMAIN ERROR: Divide by zero
»      1÷0
»       ∧
      ⎕DM
 ⍎DOMAIN ERROR        1÷0         ∧ 
⍝ A signalled text goes with its own error, also when a trap took that.
      z←⎕FX 'r←q x' '''custom'' ⎕SIGNAL 501'
      {501::⎕DMX.EM ⋄ q ⍵}1 ⋄ ÷0
custom
DOMAIN ERROR: Divide by zero
»      {501::⎕DMX.EM ⋄ q ⍵}1 ⋄ ÷0
»                              ∧
