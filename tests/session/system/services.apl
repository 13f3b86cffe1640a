⍝ Services of ⌶ that are seldom needed, each with arguments that suit it.
      ⎕PW←150
⍝ The clock's ticks in a second; a program that was being bound; two that this system has no use for; the session's title.
      {⍵⌶⍬}¨211 2099 2106 3322 ⋄ 2022⌶⍬
10000000 0 0 0
⍝ What was set before comes back: whether typed keys are dropped, the look of a Grid's titles, component files' extensions.
      {⍵⌶1}¨2328 2328 2033 ⋄ {⍵⌶0}¨2328 2033 2033
0 1 1
1 1 0
      '.one' '.two' (3602⌶) 0 ⋄ 3602⌶0
 .zcf   
 .one  .two 
      0<≢¨4070⌶⍬
1 1
⍝ The class whose code runs.
      ⎕FIX ':Class C' '∇r←Mine' ':Access Public' 'r←2456⌶⍬' '∇' ':EndClass' ⋄ ⎕FIX ':Class D : C' ':EndClass' ⋄ (⎕NEW D).Mine ⋄ 2456⌶⍬
#.C
[Null]
⍝ Options of component files: the only span, and two without effect.
      ⊢3003⌶64 ⋄ ⊢3008⌶1 ⋄ ⍴3009⌶1
64
¯1
0
⍝ A remote editor, while there is none: a page for it, whether it is there, the place to meet it, its user.
      (3500⌶'<p>') ('Title' (3500⌶) '<p>') (3501⌶⍬) (3502⌶'here') (3502⌶0) (3504⌶'token')
¯1 ¯1 0 0 0 0
⍝ Its messages are taken apart, put together and answered.
      (2⊃3550⌶'["Execute",{"text":"1+1","trace":0}]').(text trace)
 1+1  0
      all←2⊃3550⌶'["Name",{"n":5,"list":[1,2],"text":"abc","o":{"n":7}}]' ⋄ {⍵ (3551⌶) all}¨((,'n') 1) ('list' 2) ('text' 5) ((,'o') 12) ('text' 1) ('none' 1)
5  1 2  abc  7 ¯5 ¯3
      3552⌶'Name' ⋄ (,'a') 1 5 (,'b') 5 'text' (3552⌶) 'Name'
["Name",{}]
["Name",{"a":5,"b":"text"}]
      3553⌶'["CanSessionAcceptInput",{}]' ⋄ 3554⌶2
 ["CanAcceptInput",{"canAcceptInput":0}] 
["test",{"n1":{"n":-1},"n2":1.2}]
