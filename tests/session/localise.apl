⍝ Names of the header are as before after the call, whatever way it ends.
      x←'outer' ⋄ y←'y'
      z←⎕FX 'r←f x;y;⎕IO' '⎕IO←0' 'y←⍳x' 'r←g' 'x←y←0'
      z←⎕FX 'r←g' 'r←x,y,⎕IO'
      f 3
3 0 1 2 0
      x y ⎕IO
 outer y 1
      z←⎕FX 'r←f x;y;⎕IO' '⎕IO←0' 'y←⍳x' 'r←h' 'x←y←0'
      f 3
VALUE ERROR: Undefined name: h
f[3] r←h
»       ∧
      x y ⎕IO
3  0 1 2  0
      →
      x y ⎕IO
 outer y 1
⍝ A localised system variable keeps its value until it is assigned, in the space where the function runs.
      z←⎕FX 'r←show;⎕IO;⎕CT' 'r←⎕IO' '⎕IO←1-⎕IO' 'r←r,⎕IO'
      'ns'⎕NS'' ⋄ ns.⎕IO←0
      show
1 0
      z←ns.⎕FX 'r←show;⎕IO;⎕CT' 'r←⎕IO' '⎕IO←1-⎕IO' 'r←r,⎕IO'
      ns.show
0 1
      ⎕IO ns.⎕IO
1 0
⍝ An argument wins over a result of the same name; labels are constants.
      z←⎕FX 'x←same x' 'x←x+1'
      same 1
2
      x
outer
      z←⎕FX 'r←label' 'here:r←here' 'there:r←r,there'
      label
1 2
      here
VALUE ERROR: Undefined name: here
»      here
»      ∧
⍝ Local names may stand on lines of their own.
      z←⎕FX 'r←lines x' ';a;b' ';c' 'a←b←c←x' 'r←a+b+c'
      lines 2
6
      a
VALUE ERROR: Undefined name: a
»      a
»      ∧
⍝ A direct function defined on its own sees the names of who calls it.
      x←5 ⋄ g←{x} ⋄ {x←1 ⋄ g 0}0
1
      z←⎕FX 'r←trad;x' 'x←6' 'r←g 0'
      trad
6
      {x←1 ⋄ {x}0}0
1
      x
5
