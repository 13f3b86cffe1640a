⍝ What a session and a remote editor write to each other, tried out without an editor
      ((,'x')3 1E20 (,'y')3(÷3))(3552⌶),'T'
["T",{"x":1e+20,"y":0.3333333333333333}]
      ((,'x')4(1E20 0.1)(,'y')2(1 2)(,'z')5(⎕UCS 9 34 1))(3552⌶)'Many'
["Many",{"x":[1e+20,0.1],"y":[1,2],"z":"\t\"\u0001"}]
      3552⌶'Foo'
["Foo",{}]
      (3550⌶'["Foo",{"n":5}]')(3550⌶'[5,{}]')
  Foo  #.[JSON object]   ¯2
      'a[1].n'1(3551⌶)⎕JSON'{"a":[{"n":1},{"n":2}]}'
2
      3553⌶'["GetConfiguration",{"names":["auto_pause_threads","MAXWS"]}]'
 ["ReplyGetConfiguration",{"configurations":[{"name":"auto_pause_threads","r
»      c":0,"value":"0"},{"name":"MAXWS","rc":3,"value":""}]}] 
      3501⌶⍬
0
⍝ Every number reads back as itself: some need a digit more.
      n←(0.1+0.2),(÷3),¯1E¯300 123456789012345678 ⋄ n≡(2⊃⎕JSON⎕←'all'4 n(3552⌶)'Numbers').all
["Numbers",{"all":[0.30000000000000004,0.3333333333333333,-1e-300,1.23456789
»      01234568e+17]}]
1
⍝ What a field can't be, and texts that are no messages.
      o←⎕JSON'{"int":3,"real":[1,2.5],"one":{"n":4},"two":[{"n":1},{"n":2}]}' ⋄ get←{⍵(3551⌶)o}
      get¨('int' 3)('real' 2)('real' 4)('one' 12)('two' 13)('int' 12)('two[1].n' 1)('two[2].n' 1)('two[1]' 12)('int' 9)('none' 1)
3 ¯5  1 2.5  4 3 ¯5 2 ¯3 ¯3 ¯4 ¯3
      o.one≡get'one' 8
1
      3550⌶¨'["Foo"]' '["Foo",' ⋄ 1⊃3550⌶'["Foo",{}]',⎕UCS 0 65
¯2 11
Foo
      'matrix' 8(2 2⍴⍳4)(3552⌶)'Name'
11
