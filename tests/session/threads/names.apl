⍝ run with: TIMESLICE=1000000
⍝ Local names are each thread's own; those of the functions that started it are shared while these run.
      x←'global' ⋄ look←{_←⎕TGET ⍵ ⋄ x ⎕IO}
      z←⎕FX 'r←own n;x;⎕IO' 'x←n ⋄ ⎕IO←2|n' '⎕TPUT n+1' '⎕TGET n+10' 'r←x ⎕IO'
      t←own&¨1 2
      x ⎕IO (⎕TGET 2 3)
 global  1  2 3 
      ⎕TPUT 11 12 ⋄ ⎕TSYNC t
 1 1  2 0 
      z←⎕FX 'r←parent;x;⎕IO' 'x←''local'' ⋄ ⎕IO←0' 'r←⎕TSYNC look&1⊣⎕TPUT 1' 't←look&2'
      z←⎕FX 'r←other;x' 'x←''other''' '⎕TPUT 2 ⋄ r←⎕TSYNC t'
      parent
 local  0
      other
 global  1
      z←⎕FX 'r←later' 't←look&2' '⎕SHADOW ''x'' ⋄ x←''later''' '⎕TPUT 2 ⋄ r←x,⎕TSYNC t'
      later
later global  1
      z←⎕FX 'r←sum;x' 'x←0' 'z←⎕TSYNC {x+←⍵}&¨⍳10' 'r←x'
      sum x
55  global 
      {a←⍵ ⋄ ⎕TSYNC {b←⍵ ⋄ ⎕TSYNC {a b ⍵ (≢⎕SI)}&3}&2}1
1 2 3 3
⍝ An operand's scope is left and entered by each thread for itself.
      op←{x←'operator' ⋄ t←⍺⍺&⍵ ⋄ _←⎕TGET 3 ⋄ x,⎕TSYNC t⊣⎕TPUT 4}
      {x←'caller' ⋄ {_←⎕TPUT 3 ⋄ _←⎕TGET 4 ⋄ x}op 0}0
operatorcaller
      x
global
⍝ ⎕DMX is each thread's own.
      {11::⎕DMX.EN,(⎕TSYNC {5::⎕DMX.EN ⋄ 1 2+⍳3}&0),⎕DMX.EN ⋄ ÷0}0
11 5 11
⍝ A trap of the parent takes the error, ends the thread and goes on in the parent; one set later doesn't.
      z←⎕FX 'r←guard;x' 'x←1' ':Trap 11' 'r←⎕TSYNC {÷⍵}&0' ':Else' 'r←''caught'' ⎕TID ⎕DMX.EN x ⎕TNUMS' ':End'
      guard
 caught  0 11 1  0 
      {11::'guarded' ⎕TID ⋄ ⎕TSYNC {⎕TSYNC ÷&⍵}&0}0
 guarded  0
      :Trap 11 ⋄ ⎕TSYNC {⎕SIGNAL 11}&0 ⋄ :Else ⋄ 'in the line' ⋄ :End
in the line
      {t←{÷⍵}&0 ⋄ 11::'too late' ⋄ 6::'no result' ⋄ 1+⎕TSYNC t}0
24:DOMAIN ERROR: Divide by zero
»      {t←{÷⍵}&0 ⋄ 11::'too late' ⋄ 6::'no result' ⋄ 1+⎕TSYNC t}0
»          ∧
no result
      ⎕TNUMS x
 0  global 
