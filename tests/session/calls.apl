⍝ stress every 20000
⍝ Recursion: calls in tail position need no room, others none of the machine stack
      {⍵=0:'done' ⋄ ∇ ⍵-1}100000
done
      {0=⊃⍵:⍵ ⋄ ∇ ⍵-1 0}30000 7
0 7
      even←{⍵=0:1 ⋄ odd ⍵-1} ⋄ odd←{⍵=0:0 ⋄ even ⍵-1} ⋄ even 100001
0
      sum←{⍵=0:0 ⋄ ⍵+∇ ⍵-1} ⋄ sum 20000
200010000
      sum2←{0=⊃⍵:⍵ ⋄ ⍵+∇ ⍵-1 0} ⋄ sum2 20000 1
200010000 20001
      fib←{⍵<2:⍵ ⋄ (∇ ⍵-1)+∇ ⍵-2} ⋄ fib 15
610
      +{⍵=0:0 ⋄ ⍵ ⍺⍺ ∇ ⍵-1}4
10
⍝ A call that has nothing left to do ends before the next begins: so the destructors that it leaves behind run first, however often the code has run.
      z←⎕FIX ':Class Tally' '∇gone' ':Implements Destructor' '#.n+←1' (,'∇') ':EndClass'
      since←{#.n←0 ⋄ ⍺⍺ ⍵} ⋄ down←{⍵=0:n ⋄ y←⎕NEW Tally ⋄ ∇ ⍵-1} ⋄ ∪down since¨60⍴3
3
      pass←{⍵≡0:n ⋄ y←⍵ ⋄ ∇ 0} ⋄ ∪{#.n←0 ⋄ pass ⎕NEW Tally}¨⍳60
1
      pair←{even←{⍵=0:n ⋄ y←⎕NEW Tally ⋄ odd ⍵-1} ⋄ odd←{⍵=0:n ⋄ y←⎕NEW Tally ⋄ even ⍵-1} ⋄ even ⍵} ⋄ ∪pair since¨60⍴4
4
      around←{⍵=0:n ⋄ y←⎕NEW Tally ⋄ m←⍵-1 ⋄ {around m}0} ⋄ ∪around since¨60⍴3
3
      given←{⍵≡0:n ⋄ {given 0}0} ⋄ ∪{#.n←0 ⋄ given ⎕NEW Tally}¨⍳60
1
⍝ One that others wait for, and any other caller, stays.
      ∪{⍵=0:n ⋄ y←⎕NEW Tally ⋄ {y≡0:0 ⋄ n}0}since¨60⍴1 ⋄ other←{n} ⋄ ∪{y←⎕NEW Tally ⋄ other 0}since¨60⍴1
0
0
⍝ What a call has made local goes in the reverse order, and the last one to go is destroyed first.
⍝ (not compiled)
      z←⎕FIX ':Class Log' ':Field n' '∇make x' ':Access Public' ':Implements Constructor' 'n←x' (,'∇') '∇gone' ':Implements Destructor' '#.log,←n' (,'∇') ':EndClass'
      ends←{#.log←⍬ ⋄ z←⍺⍺ ⎕NEW¨Log,¨⍳3 ⋄ log} ⋄ ∪{b←2⊃⍵ ⋄ a←1⊃⍵ ⋄ c←3⊃⍵ ⋄ 0}ends¨⍳60
 2 1 3 
      ∪{⍵≡0:0 ⋄ (b a c)←⍵ ⋄ ∇ 0}ends¨⍳60 ⋄ ∪{s←1 ⋄ b←2⊃⍵ ⋄ s,←3⊃⍵ ⋄ a←1⊃⍵ ⋄ 0}ends¨⍳60
 3 2 1 
 3 2 1 
      z←⎕FX 'r←lists w;a;b;c' 'b←2⊃w ⋄ a←1⊃w ⋄ c←3⊃w' 'r←w←0' ⋄ ∪lists ends¨⍳60
 3 2 1 
⍝ Who begins again finds its settings as they were outside, compiled or not.
      h←{⍵=0:2⊃7 8 9 ⋄ ⎕IO←0 ⋄ ∇ ⍵-1} ⋄ h 1 ⋄ z←2(400⌶)'h' ⋄ h¨1 2
8
8 8
⍝ A function sees the names of the callers that are still there.
      y←77 ⋄ f←{⍵=0:y ⋄ y←⍵ ⋄ ⌈/{f ⍵}¨2/⍵-1} ⋄ ∪f¨60⍴3 ⋄ {y←9 ⋄ ∪f¨60⍴3 0}0
77
9
      g←{⍵=0:y ⋄ y←⍵ ⋄ {0+g ⍵}⍵-1} ⋄ ∪g¨60⍴3 ⋄ q←{⍵=0:≢⎕SI ⋄ ⌈/{q ⍵}¨2/⍵-1} ⋄ ∪q¨60⍴3
1
4
