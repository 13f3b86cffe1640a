⍝ A hashed array is an ordinary value whose searches keep their table.
      x←100×⍳40 ⋄ h←1500⌶x
      1(1500⌶)¨x h
0 1
      (h≡x),(h⍳300 7),1(1500⌶)h
1 3 41 1
      1(1500⌶)¨(1500⌶h)(2(1500⌶)h)(2(1500⌶)x)
2 0 0
      3(1500⌶)h
DOMAIN ERROR: Invalid left argument
»      3(1500⌶)h
»       ∧
⍝ The table follows what is appended and chopped; other holders keep what they have.
      h,←7 ⋄ (1(1500⌶)h),h⍳7 300
2 41 3
      h↓⍨←¯2 ⋄ (1(1500⌶)h),h⍳7 4000 3900
2 40 40 39
      g←h ⋄ h,←0.5 ⋄ (g⍳0.5 100),(h⍳0.5 9),1(1500⌶)¨g h
40 1 40 41 2 1
      g[1]←5 ⋄ (g⍳5 100),1(1500⌶)g
1 40 0
      e←1500⌶'' ⋄ e,←⊂'one' ⋄ e,←⊂'two' ⋄ (e⍳'two' 'six'),('one' 'x'∊e),1(1500⌶)e
2 3 1 0 1
      {⍵⍳⊂'one'}e
1
⍝ The mark keeps nothing alive.
      w←⎕WA ⋄ big←1500⌶⍳1E5 ⋄ {}big⍳5 ⋄ big←0 ⋄ 1E4>w-⎕WA
1
⍝ While a loop searches a local list and lengthens it, that keeps a table, too. Nobody can tell.
      z←⎕FX 'r←index n;i;k;o' 'k←⍕¨⍳600 ⋄ r←0' ':For i :In ⍳n' 'r+←(k⍳⊂⍕5×i)+(⊂⍕7×i)∊k' ':If i>50 ⋄ k,←⊂⍕5×i ⋄ :End' ':EndFor' 'o←k ⋄ o[3]←⊂⍕5×n ⋄ r←r(≢k)(1(1500⌶)k)(k⍳⊂⍕5×n)(o⍳⍕¨3(5×n))'
      index 300
173275 850 0 850  851 3 
      z←⎕FIX ':Class D' ':Field n' '∇make x' ':Access Public' ':Implements Constructor' 'n←x' (,'∇') '∇gone' ':Implements Destructor' '#.gone,←n' (,'∇') ':EndClass' ⋄ z←⎕FX 'r←new x' 'r←⎕NEW D x'
      z←⎕FX 'r←leave n;i;k' 'gone←⍬ ⋄ k←⍕¨⍳600' ':For i :In ⍳n' 'r←k⍳⊂⍕i ⋄ k,←⊂⍕i' ':If i=n-5 ⋄ k,←⊂i(new i) ⋄ :End' ':EndFor' 'k←0 ⋄ r←gone'
      leave 300
295
      z←⎕FX 'r←pairs n;i;k;o' 'r←0 ⋄ k←⍬' ':For i :In ⍳n' 'r+←k⍳⊂i(9×i) ⋄ k,←⊂i(9×i) ⋄ :If i=n-5 ⋄ o←k ⋄ :End' ':EndFor' 'r←r(≢k)(≢o)(k⍳(995 8955)(n(9×n)))(o⍳(995 8955)(n(9×n)))'
      pairs 1000
500500 1000 995  995 1000  995 996 
⍝ Tuning changes no answer.
      8468⌶⍬ ⋄ ⊢8468⌶3 ⋄ 8468⌶⍬ ⋄ 8469⌶65536 ⋄ 8469⌶⍬
0
0
3
65536
      +/(1000×⍳30)⍳500×⍳40
830
      +/(1E6×⍳30)⍳5E5×⍳40
830
      8468⌶4
DOMAIN ERROR: Invalid right argument
»      8468⌶4
»          ∧
      8469⌶16777217
DOMAIN ERROR: Invalid right argument
»      8469⌶16777217
»          ∧
      (9630⌶3 1 3 2),9632⌶3 1 3 2
3 1 2 3 1 2
      9606⌶1 ⋄ {≢⍵}⌸1 2 1 ⋄ 9606⌶⍬ ⋄ 9606⌶0
0
2 1
1
1
      9609⌶128
DOMAIN ERROR
»      9609⌶128
»          ∧
      9609⌶,1
LENGTH ERROR
»      9609⌶,1
»          ∧
      9000⌶0
DOMAIN ERROR
»      9000⌶0
»          ∧
      9630⌶#
DOMAIN ERROR
»      9630⌶#
»          ∧
⍝ A saved workspace keeps the mark, not the table.
      k←1500⌶'one' 'two' ⋄ {}k⍳⊂'two' ⋄ {}0 ⎕SAVE'marked'
      ⎕LOAD'marked'
      1(1500⌶)k ⋄ k⍳⊂'two' ⋄ 1(1500⌶)k
1
2
2
⍝ So does a list that belongs to the caller, or to all.
      z←⎕FX 'r←place x' 'r←known⍳⊂x' ':If r>≢known ⋄ known,←⊂x ⋄ :End' ⋄ known←⍕¨⍳600 ⋄ old←known
      +/place¨⍕¨5×⍳300
160590
      known[3]←⊂'new' ⋄ (≢known)(≢old)(1(1500⌶)known)(place'new')(place⍕3)(old⍳⊂'new')
781 600 0 3 781 601
