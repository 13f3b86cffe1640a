      z←⎕FX 'r←kind x' ':If x<0' 'r←''negative''' ':ElseIf x=0' 'r←''zero''' ':Else' 'r←''positive''' ':EndIf'
      kind¨¯1 0 1
 negative  zero  positive 
      z←⎕FX 'r←both x' ':If x>0' ':AndIf x<10' 'r←''in''' ':Else' 'r←''out''' ':EndIf'
      both¨¯1 5 20
 out  in  out 
      z←⎕FX 'r←any x' 'r←''no''' ':If x=1' ':OrIf x=2' ':OrIf x=3' 'r←''yes''' ':EndIf'
      any¨1 3 4
 yes  yes  no 
      z←⎕FX 'r←loops n' 'r←⍬' ':While n>0' 'n←n-1' ':If n=3' ':Continue' ':EndIf' ':If n=1' ':Leave' ':EndIf' 'r←r,n' ':EndWhile'
      loops 6
5 4 2
      z←⎕FX 'r←until n' 'r←0' ':Repeat' 'r←r+1' ':Until r≥n' ':OrIf r=3'
      until¨2 5
2 3
      z←⎕FX 'r←until n' 'r←0' ':Repeat' 'r←r+1' ':Until r≥n' ':AndIf 0=2|r'
      until¨2 5
2 6
      z←⎕FX 'r←forever n' 'r←0' ':Repeat' 'r←r+1' ':If r=n' ':Leave' ':EndIf' ':EndRepeat'
      forever 7
7
      z←⎕FX 'r←grid x;i;j' 'r←⍬' ':For i :In x' ':For j :In x' ':If i=j ⋄ :Continue ⋄ :EndIf' 'r←r,⊂i j' ':EndFor' ':EndFor'
      grid 1 2 3
 1 2  1 3  2 1  2 3  3 1  3 2 
      z←⎕FX 'r←pairs x;a;b' 'r←⍬' ':For a b :In x' 'r←r,a-b' ':EndFor'
      pairs (5 1)(7 2)
4 5
      z←⎕FX 'r←each x;a;b' 'r←⍬' ':For a b :InEach x' 'r←r,a×b' ':EndFor'
      each (1 2 3)(4 5 6)
4 10 18
      each (1 2 3)(4 5)
LENGTH ERROR
each[2] :For a b :InEach x
»                 ∧
      →
⍝ A jump into a loop of the other kind goes on with the items of the one that had begun, if these will do.
      z←⎕FX 'f;a;b' ':For a b :InEach (1 2)(3 4)' 'L:a' ':EndFor' ':For a :In ''ab''' '→L' ':EndFor' ⋄ f
1
2
a
INDEX ERROR
f[1] :For a b :InEach (1 2)(3 4)
     ∧
      →
      z←⎕FX 'f;a;b' ':For a b :In (1 2)(3 4)' 'L:a' ':EndFor' ':For a b :InEach (5 6 7)(8 9 0)' '→L' ':EndFor' ⋄ f
1
3
5
INDEX ERROR
f[1] :For a b :In (1 2)(3 4)
     ∧
      →
      z←⎕FX 'r←pick x' 'r←0' ':Select x' ':Case ''a''' 'r←1' ':Case 1 2' 'r←2' ':Case 3' ':Else' 'r←4' ':EndSelect'
      pick¨'a' (1 2) 3 'b'
1 2 0 4
      z←⎕FX 'r←find x;i;j' 'r←0' ':For i :In ⍳5' ':For j :In ⍳5' ':If x=i×j' 'r←i j' ':Return' ':EndIf' ':EndFor' ':EndFor'
      find 12
3 4
      find 7
0
      z←⎕FX 'r←list x' ':Select x' ':CaseList 1 2' 'r←''few''' ':CaseList ''ab'' 5' 'r←''ab''' ':CaseList ''xyz''' 'r←''letter''' ':Else' 'r←''no''' ':EndSelect'
      list¨1 2 3 'ab' 'a' 5 'y' 'xyz'
 few  few  no  ab  no  ab  letter  no 
⍝ A jump into a loop or a selection that hasn't begun finds nothing of it, and nothing of another kind that was left
      z←⎕FX'r←t y;i' 'r←0' ':Select 1' ':Case 1' '→y⌽into,next,case' ':EndSelect' ':For i :In ⍳3' 'r←5' 'into:r+←1' ':EndFor' 'r+←10' '→0' ':For i :In 4 5' 'next::Continue' ':EndFor' 'r+←20' ':For i :In ⍳3 ⋄ →case ⋄ :End' ':Select 7' 'case::Case 7' 'r←30' ':Case 8' 'r←40' ':EndSelect' 'r+←50' ⋄ t¨0 1 2
11 70 50
      z←⎕FX'r←t y' 'r←0' ':With # ⋄ →y/of,case ⋄ :EndWith' ':Disposable ⍬' 'of:r+←1' ':EndDisposable' ':Select 7' 'case::CaseList 7 8' 'r+←10' ':EndSelect' ⋄ t¨(1 0)(0 1)
11 0
⍝ Left by a branch, by an error and by :Return, everything is as it was.
      'ns'⎕NS'' ⋄ out←'global'
      z←⎕FX 'r←within x;i;out' ':For i :In 1 2' ':With ns' ':Trap 6' '→(#.way=1)/done' 'r←nowhere' ':Else' 'r←i' ':If #.way=2 ⋄ :Return ⋄ :EndIf' ':EndTrap' ':EndWith' ':EndFor' '→0' 'done:r←''branched'''
      way←1 ⋄ within 1
branched
      way←2 ⋄ within 1
1
      way←3 ⋄ within 1
2
      way out ⎕TRAP
3  global   
⍝ On one line, and in the session.
      :For i :In ⍳3 ⋄ i×i ⋄ :EndFor
1
4
9
      :For i :In ⍳3 ⋄ :For j :In ⍳i ⋄ i j ⋄ :EndFor ⋄ :EndFor
1 1
2 1
2 2
3 1
3 2
3 3
      :While i>1 ⋄ i←i-1 ⋄ i ⋄ :EndWhile
2
1
      :If 0 ⋄ 1 ⋄ :ElseIf 0 ⋄ 2 ⋄ :ElseIf 1 ⋄ 3 ⋄ :Else ⋄ 4 ⋄ :EndIf
3
      :Select 3 ⋄ :Case 2 ⋄ 'two' ⋄ :Case 3 ⋄ 'three' ⋄ :EndSelect ⋄ 'end'
three
end
      :Trap 0 ⋄ ÷0 ⋄ 'no' ⋄ :EndTrap ⋄ 'after'
after
      ⍎':For i :In ⍳2 ⋄ i ⋄ :EndFor'
1
2
⍝ Conditions, and keywords that don't belong together
      :If 1 2 ⋄ 5 ⋄ :EndIf
LENGTH ERROR: Boolean singleton value required
»      :If 1 2 ⋄ 5 ⋄ :EndIf
»      ∧
      :If 'a' ⋄ 5 ⋄ :EndIf
DOMAIN ERROR: Boolean singleton value required
»      :If 'a' ⋄ 5 ⋄ :EndIf
»      ∧
      :If 2 ⋄ 5 ⋄ :EndIf
DOMAIN ERROR: Boolean singleton value required
»      :If 2 ⋄ 5 ⋄ :EndIf
»      ∧
      :If ,1 ⋄ 5 ⋄ :EndIf
5
      :If
SYNTAX ERROR: Unmatched control structure
»      :If
»      ∧
      :For i :In 5
SYNTAX ERROR: Unmatched control structure
»      :For i :In 5
»             ∧
      z←⎕FX 'open' ':If 1' '''x'''
      open
SYNTAX ERROR: Unmatched control structure
open[1] :If 1
»        ∧
⍝ Too many within each other are refused, with the reason.
      nest←{(⊂'deep'),(⍵⍴⊂':For i :In 1'),(⊂'i'),⍵⍴⊂':End'} ⋄ ⎕FX nest 256 ⋄ deep
1
      ⎕FX nest 257
LIMIT ERROR: Too many levels of nesting
»      ⎕FX nest 257
»      ∧
      z←⎕FX 'go' '''a''' ':GoTo L' '''b''' 'L:''c'''
      go
a
c
⍝ An item that doesn't suit the names is the fault of the line that begins the loop.
      ⎕FX'pairs' ':For a b :In (1 2)(3 4 5)' 'a b' ':EndFor'
      pairs
1 2
LENGTH ERROR
pairs[1] :For a b :In (1 2)(3 4 5)
»         ∧
      →
