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
⍝ An array of spaces: what follows the dot is evaluated in each of them
      a←⎕NS'' ⋄ b←⎕NS'' ⋄ r←a b
      r.x←1 2 ⋄ r.(y z)←⊂3 4 ⋄ r.(x+y)
4 5
      (2 2⍴r).x
1 2
1 2
      r.x+←10 ⋄ r.x ⋄ r.nope
11 12
VALUE ERROR: Undefined name: nope
»      r.x+←10 ⋄ r.x ⋄ r.nope
»                        ∧
      a.f←{⍵+x} ⋄ b.f←{⍵-x} ⋄ r.f 1 ⋄ 100×r.f 1 2
12 ¯11
1200 ¯1000
      r.f 1 2 3
LENGTH ERROR: Mismatched left and right argument shapes
»      r.f 1 2 3
»      ∧
      r.{⍺←0 ⋄ ⍺+x×⍵}1 2 ⋄ 5 r.{⍺+x×⍵}0
11 24
5 5
      (r a).x ⋄ r.sub←r ⋄ r.sub.x ⋄ r.sub.{x}0
 11 12  11
11 12
11 12
      both←r.f ⋄ +/both 0
¯1
      a.g←{⍵} ⋄ b.g←1 ⋄ r.g
SYNTAX ERROR
»      a.g←{⍵} ⋄ b.g←1 ⋄ r.g
»                          ∧
      a.⎕FX 'r←q y' 'r←y÷x-11' ⋄ b.⎕FX 'r←q y' 'r←y' ⋄ 2×r.q 1 3
DOMAIN ERROR: Divide by zero
q[1] r←y÷x-11
»        ∧
      x←12 ⋄ →⎕LC
2 6
      r.x←1 2 ⋄ (a a b).x+←1 10 100 ⋄ r.x
12 102
      (1 a).x
SYNTAX ERROR: What stands before the dot is no namespace
»      (1 a).x
»          ∧
      f←{⍵} ⋄ {2::'refused' ⋄ ⍵.{x}5}¨(⎕OR'f')(1 a)(a ⎕NULL)
 refused  refused  refused 
⍝ ⎕PATH tells where else functions and operators are looked for; they run where they are found.
      'up.deep'⎕NS'' ⋄ v←'root' ⋄ up.deep.v←'deep' ⋄ double←{v(2×⍵)} ⋄ both←{v(⍺⍺ ⍵)}
      z←⎕FX 'r←util x' 'r←v x' ⋄ z←⎕FX 'r←nil' 'r←v' ⋄ z←⎕FX 'r←(f top)x' 'r←v(f x)'
      up.deep.(util 5)
VALUE ERROR: Undefined name: util
»      up.deep.(util 5)
»               ∧
      ⎕PATH←'↑'
      up.deep.(util 5) ⋄ up.deep.(nil,1) ⋄ up.deep.(double 6) ⋄ up.deep.(-both 7) ⋄ up.deep.(-top 8)
 root  5
root 1
 root  12
 root  ¯7
 root  ¯8
      ⎕PATH←'nowhere up.deep' ⋄ up.deep.three←{⍵×3} ⋄ three 4
12
      ⎕PATH←''
⍝ A function that is given to another space runs where it was.
      ⎕FIX':Namespace inner' 'secret←42' 'w←{secret}' 'v←{⍵+secret}' '##.out←⎕THIS.w' '##.(out2 _)←⎕THIS.v 1 2' ':EndNamespace' ⋄ out 1 ⋄ secret←0 ⋄ out 1 ⋄ {out ⍵}¨⍳3
42
42
42 42 42
⍝ A copy has spaces of its own, those without a name too, with what they show and their triggers. Others stay the same.
      cfg←⎕JSON'{"db":{"port":1},"list":[{"a":1},{"a":2}]}' ⋄ other←⎕NS'' ⋄ cfg.(out all)←other(other cfg cfg.db) ⋄ _←cfg.db.(⎕DF'database')
      d←⎕NS cfg ⋄ d.db.port←2 ⋄ d.list[1].a←9 ⋄ cfg.(db.port list.a) ⋄ d.(db out all≡¨db ##.other(##.other ⎕THIS db)) ⋄ d.db.##≡d
1  1 2 
1 1 1
1
      'sub'⎕NS'' ⋄ 'sub'⎕NS cfg ⋄ sub.all≡other sub sub.db
1
      'w.i'⎕NS'' ⋄ w.i.x←w.y←0 ⋄ _←w.⎕FX'watch a' ':Implements Trigger *' '⎕←''any'' a.Name' ⋄ _←w.i.⎕FX'watch a' ':Implements Trigger x' '⎕←a.(Name NewValue)'
      d←⎕NS w ⋄ d.i.x←5 ⋄ d.y←2 ⋄ w.(y i.x)
 x  5
 any  y 
0 0
      d←0(220⌶)1(220⌶)w ⋄ d.i.x←6 ⋄ d.y←3 ⋄ w.(y i.x)
 x  6
 any  y 
0 0
