⍝ 2020⌶ completes the word at the end of a text: how many characters are replaced, and by what.
      2020⌶'⎕ws' ⋄ 2020⌶'x+⎕TR' ⋄ 2020⌶'⎕wsid'
      alpha←1 ⋄ alps←⎕NS'' ⋄ alps.peak←2 ⋄ alps.pass←⎕NS'' ⋄ alps.pass.road←3
      2020⌶'1+al' ⋄ 2020⌶'(3,alps.p' ⋄ 2020⌶'alps.pass.##.pe' ⋄ 2020⌶'#.alps.'
⍝ Nothing completes text, a comment, a word that goes on, or the member of a value that nobody has worked out yet.
      2020⌶¨'''al' '⍝ al'(1 257 'alpha')'(f 1).al' 'none.al'
      2020⌶1 33 '(alps.pass).r' ⋄ 2020⌶0 33 '(alps.pass).r'
⍝ Commands and keywords.
      2020⌶')lo' ⋄ 2020⌶')XL' ⋄ 2020⌶0 513 ':endw' ⋄ 2020⌶':endw'
      2350⌶'tools.calc' 'tools.print' 'time' ⋄ 2020⌶']t' ⋄ 2020⌶']tools.' ⋄ ≢2350⌶0⍴⊂''
⍝ Files, for commands that take one.
      'x'⎕NPUT'work.zws' ⋄ 'x'⎕NPUT'words.txt' ⋄ _←⎕MKDIR'wood'
      2020⌶')load wo' ⋄ 2020⌶')lib w' ⋄ 2020⌶')ed ./wor' ⋄ 2020⌶')load wo ⍝ wo'
⍝ The steps one by one: the word, what completes a word, both.
      1(2020⌶)'a+#.alps.pe' ⋄ 2(2020⌶)'alp' ⋄ 3(2020⌶)'b+alp'
⍝ Members of classes: all from within, public ones from outside.
      )ERASE alpha
      ⎕FIX':Class A' ':Field Public pub←1' ':Field Private priv←2' '∇r←own' ':Access Public' 'r←2020⌶,''p''' '∇' ':EndClass'
      a←⎕NEW A ⋄ 2020⌶'a.' ⋄ a.own
      {0::⎕EN ⋄ 2020⌶⍵}¨1(2 2⍴'a')('ab' 'cd')(5 1 'ab')(¯1 1 'ab')(1 1 2) ⋄ {0::⎕EN ⋄ ⍵(2020⌶)'a'}¨0 4 'a'(1 2)
