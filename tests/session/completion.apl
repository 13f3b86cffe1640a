⍝ 2020⌶ completes the word at the end of a text: how many characters are replaced, and by what.
      2020⌶'⎕ws' ⋄ 2020⌶'x+⎕TR' ⋄ 2020⌶'⎕wsid'
3   ⎕wsid  
3   ⎕TREQ  ⎕TRACE  ⎕TRAP  
5   
      alpha←1 ⋄ alps←⎕NS'' ⋄ alps.peak←2 ⋄ alps.pass←⎕NS'' ⋄ alps.pass.road←3
      2020⌶'1 2∘.al' ⋄ 2020⌶'1+al' ⋄ 2020⌶'(3,alps.p' ⋄ 2020⌶'alps.pass.##.pe' ⋄ 2020⌶'#.alps.'
2   alpha  alps  
2   alpha  alps  
1   pass  peak  
2   peak  
0   
      2020⌶'⎕DMX.E' ⋄ 2020⌶'x←⎕dmx.Mes' ⋄ 2020⌶'⎕EXCEPTION.'
1   EM  EN  ENX  
3   Message  
0   
⍝ Nothing completes text, a comment, a word that goes on, or the member of a value that nobody has worked out yet.
      2020⌶¨'''al' '⍝ al'(1 257 'alpha')'(f 1).al' 'none.al'
 0     0     0     0     0    
      2020⌶1 33 '(alps.pass).r' ⋄ 2020⌶0 33 '(alps.pass).r'
0   
1   road  
⍝ Commands and keywords.
      2020⌶')lo' ⋄ 2020⌶')XL' ⋄ 2020⌶0 513 ':endw' ⋄ 2020⌶':endw'
3   )load  
3   )XLOAD  
5   :EndWhile  :EndWith  
5   
      2350⌶'tools.calc' 'tools.print' 'time' ⋄ 2020⌶']t' ⋄ 2020⌶']tools.' ⋄ ≢2350⌶0⍴⊂''
2   ]tools  ]time  
7   ]tools.calc  ]tools.print  
3
⍝ Files, for commands that take one.
      'x'⎕NPUT'work.zws' ⋄ 'x'⎕NPUT'words.txt' ⋄ _←⎕MKDIR'wood'
      2020⌶')load wo' ⋄ 2020⌶')lib w' ⋄ 2020⌶')ed ./wor' ⋄ 2020⌶')load wo ⍝ wo'
2   wood/  work.zws  
1   wood/  
3   words.txt  work.zws  
0   
⍝ The steps one by one: the word, what completes a word, both.
      1(2020⌶)'a+#.alps.pe' ⋄ 2(2020⌶)'alp' ⋄ 3(2020⌶)'b+alp'
#.alps.pe
3   alpha  alps  
3   alpha  alps  
⍝ Members of classes: all from within, public ones from outside.
      )ERASE alpha
      ⎕FIX':Class A' ':Field Public pub←1' ':Field Private priv←2' '∇r←own' ':Access Public' 'r←2020⌶,''p''' '∇' ':EndClass'
      a←⎕NEW A ⋄ 2020⌶'a.p' ⋄ a.own
1   pub  
1   priv  pub  
⍝ Nobody's code runs for it.
      ran←0 ⋄ ⎕FX'r←niladic' 'r←alps ⋄ ran←1' ⋄ ⎕FIX':Class B' ':Property P' ':Access Public' '∇r←Get' 'r←#.niladic' '∇' ':EndProperty' ':EndClass'
      b←⎕NEW B ⋄ 2020⌶¨'b.P.p' 'niladic.p' ⋄ ran
 0     0    
0
      {0::⎕EN ⋄ 2020⌶⍵}¨1(2 2⍴'a')('ab' 'cd')(5 1 'ab')(¯1 1 'ab')(1 1 2) ⋄ {0::⎕EN ⋄ ⍵(2020⌶)'a'}¨0 4 'a'(1 2)
4 4 5 11 11 11
11 11 11 4
⍝ 2410⌶ tells remote clients what is in the language bar.
      bar←⎕JSON'UTF-8'⎕UCS 2410⌶0 ⋄ ⊃bar ⋄ rho←⊃e/⍨'⍴'=⊃¨(e←(2⊃bar).entries).avchar,¨' ' ⋄ rho.name ⋄ ↑rho.helptext
ReplyGetLanguageBar
Shape, reshape
⍴Y lists the lengths of the axes. X⍴Y fills the shape X with the items of Y,
»      m←2 3⍴1 2 3 4                                                         
»      m                                                                     
1 2 3                                                                       
4 1 2                                                                       

»       over and over.
»                     
»                     
»                     
»                     
