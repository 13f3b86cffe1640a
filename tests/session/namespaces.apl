      'a.b'⎕NS''
      ⎕←'a.b'⎕NS''
#.a.b
      a.b.x←3
      a.b.(x×2)
6
      a.##.a.b.x
3
      #.a.b.x
3
⍝ Names are copied, spaces cloned with what they refer to.
      x←7
      z←'c'⎕NS 'x'
      c.x
7
      z←'c'⎕NS 'x' 'nowhere'
VALUE ERROR: Undefined name: nowhere
»      z←'c'⎕NS'x' 'nowhere'
»           ∧
      z←'c'⎕NS 'not a name'
DOMAIN ERROR
»      z←'c'⎕NS'not a name'
»           ∧
      q←⎕NS a
      q.b.x←9
      a.b.x
3
      z←'copy'⎕NS a
      copy.b.x
3
      a.b.me←a.b
      a.b.list←a.b(1 a.b)
      w←⎕NS a
      w.b.me.x←11
      a.b.x
3
      w.b.x
11
      ⎕NS #
DOMAIN ERROR
»      ⎕NS #
»      ∧
      'x'⎕NS a
DOMAIN ERROR
»      'x'⎕NS a
»         ∧
      '1x'⎕NS ''
DOMAIN ERROR
»      '1x'⎕NS''
»          ∧
⍝ Functions run where they are called, with the names and the ⎕IO of that place.
      a.x←1
      a.⎕IO←0
      z←a.⎕FX 'r←get' 'r←x,⎕IO'
      a.get
1 0
      x ⎕IO
7 1
      z←'c'⎕NS 'a.get'
      c.x←'c'
      c.get
c 1
      a⍎'x'
1
      'a.b'⍎'x'
3
      'a.x'⍎'x'
VALUE ERROR
»      'a.x'⍎'x'
»           ∧
      'a'⍎'y←5 ⋄ x+y'
6
      a.y
5
⍝ What refers to itself goes with the last reference from outside.
      s←⎕NS'' ⋄ s.me←s ⋄ s.deep←⎕NS'' ⋄ s.deep.up←s
      s←0
      t←⎕NS'' ⋄ 't.in'⎕NS'' ⋄ i←t.in ⋄ t←0
      i.##.in.x←4
      i.x
4
