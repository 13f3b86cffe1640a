⍝ What only refers to itself goes with its name, whatever the references lie in.
      gone←{0∊⍴⎕WN'#'} ⋄ new←{_←⍵ ⎕WC¨'Form' 'Button'}
      new'f' 'f.b' ⋄ f.b.onSelect←'foo'(f f.b) ⋄ ⎕EX'f' ⋄ gone⍬
1
      new'f' 'f.b' ⋄ f.Data←1 f ⋄ f.all←f f.b ⋄ ⎕EX'f' ⋄ gone⍬
1
      new'f' 'f.b' ⋄ f.all←f f.b
      )ERASE f
      gone⍬
1
⍝ Two that refer to each other go with the second.
      new'f' 'f.b' ⋄ new'g' 'g.b' ⋄ f.b.other←g ⋄ g.other←0 f ⋄ ⎕EX'f' ⋄ ⎕WN'#'
 f  g 
      ⎕EX'g' ⋄ gone⍬
1
⍝ Somebody outside keeps it.
      new'f' 'f.b' ⋄ f.all←f f.b ⋄ keep←2 f.b ⋄ ⎕EX'f' ⋄ ⎕WN'#'
 f 
      keep←0 ⋄ gone⍬
1
⍝ Local names that end, values that are replaced, and objects without a name.
      make←{f←⎕NEW⊂'Form' ⋄ f.all←f 1 ⋄ ⍵:f ⋄ ⍬}
      {}make 0 ⋄ ≢⎕WN#
0
      f←make 1 ⋄ f.Caption←'a' ⋄ ≢⎕WN#
1
      f←make 1 ⋄ ≢⎕WN#
1
      f←0 ⋄ ≢⎕WN#
0
      ∇Build;f
[1]  ¦  'f'⎕WC'Form' ⋄ f.onClose←'foo'f
[2]  ¦∇
      Build ⋄ gone⍬
1
⍝ A copy refers to itself, and not to what it was copied from.
      ⎕EX'f' ⋄ new'f' 'f.b' ⋄ f.Data←f.b 1 f ⋄ f.onClose←'foo'(f.b #) ⋄ copy←⎕OR'f' ⋄ ⎕EX'f' ⋄ gone⍬
1
      'g'⎕WC copy ⋄ g.Data g.onClose
  #.g.b  1  #.g    foo   #.g.b  #   
      ⎕EX'g' ⋄ gone⍬
1
⍝ Destructors run before the next statement, and take along what the instance held.
      ⎕FIX ':Class Owner' ':Field Public all' ':Field Public name←''it''' '∇ End' ':Implements Destructor' '⎕←''ended'' name' '∇' ':EndClass'
      a←⎕NEW Owner ⋄ a.all←a 1 ⋄ a.form←⎕NEW⊂'Form' ⋄ ⎕EX'a' ⋄ ⎕←'next' ⋄ ≢⎕WN#
 ended  it 
next
0
      a b←⎕NEW¨2⍴Owner ⋄ a.all←b ⋄ b.all←⊂a 1 ⋄ ⎕EX'a' ⋄ ⎕←'next' ⋄ ⎕EX'b'
next
 ended  it 
 ended  it 
      all←⎕NEW¨3⍴Owner ⋄ all.name←'first' 'second' 'third' ⋄ all.all←⊂all ⋄ ⎕EX'all'
 ended  third 
 ended  second 
 ended  first 
      n←⎕NS'' ⋄ n.a←⎕NEW Owner ⋄ n.all←n 1 ⋄ keep←n ⋄ ⎕EX'n' ⋄ ⎕←'next' ⋄ ⎕EX'keep'
next
 ended  it 
⍝ So does what lies in a namespace without a name. An array that holds itself many times over takes no time.
      n←⎕NS'' ⋄ 'n.f'⎕WC'Form' ⋄ n.f.all←n.f 1 ⋄ n←0 ⋄ ≢⎕WN#
0
      x←{⍵ ⍵}⍣60⊂⎕NS¨1 2⍴⊂'' ⋄ ⎕EX'x'
⍝ An event that waits keeps nobody: a timer that fails again and again is got rid of.
⍝ (not compiled)
      lines←':Class Clock' ':Field Public t' '∇Make' ':Access Public' ':Implements Constructor' 't←⎕NEW''Timer''((''Interval''1)(''Event''(''Timer'' ''Tick'')))'
      ⎕FIX lines,'∇' '∇Tick m' '∘' '∇' '∇Gone' ':Implements Destructor' '⎕←''gone''' '∇' ':EndClass'
      {c←⎕NEW Clock ⋄ ⎕DQ c.t}⍬
SYNTAX ERROR
Tick[1] ∘
»        ∧
      ⎕DL 0.05
      )RESET
gone
      ≢⎕INSTANCES Clock
0
