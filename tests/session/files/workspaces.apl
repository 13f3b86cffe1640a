⍝ ⎕SAVE, ⎕LOAD and ⎕CY. The commands, which tell times, are in tests/programs/workspace_test.py.
⍝ stress every 5
⍝ (not compiled)
      ⎕SE.all←(1 0 1) (⍳200) (1E5×⍳3) 1.5 1J2 'abc' '⍳⍴' (⎕UCS 70000) (2 0 3⍴'') (0⍴⊂1 'a') (⊂⊂1 2) ⎕NULL (9E4⍴1 0 0)
      all←⎕SE.all ⋄ ⎕FR←1287 ⋄ d←÷3 7 ⋄ ⎕FR←645
      'a.b'⎕NS'' ⋄ a.(v ⎕IO)←(1 2) 0 ⋄ a.self←a ⋄ a.b.up←a ⋄ a.top←# ⋄ refs←a.b (⎕NS'') a ⋄ none←0⍴a
      _←a.⎕FX'r←t n;i' 'r←0' ':For i :In ⍳n' 'L:r+←i×≢v' ':EndFor'
      sum←{⍵<2:⍵ ⋄ ⍵+∇ ⍵-1} ⋄ mean←+/÷≢ ⋄ twice←{⍺⍺ ⍺⍺ ⍵} ⋄ find←(⍳100)∘⍳ ⋄ there←a.t
      _←⎕FX'r←check' 'r←(all≡⎕SE.all),(⎕DR d),(refs[1 3]=a.b a),(a.b.(##=up)),(a.top=#),a.⎕IO,≢none' 'r,←(sum 4),(mean 1 2),(-twice 1),(find 7),there 4'
      check
1 1287 1 1 1 1 0 0 10 1.5 1 7 12
      ⎕PP←5 ⋄ ⎕LX←'''latent'''
      'saved',⎕SAVE'full'
saved 1
      +0 ⎕SAVE'names'
1
      ⎕WSID
CLEAR WS
      ⎕CLEAR
      (≢⎕NL⍳9),⎕PP,≢⎕SE.all
0 10 13
      ⎕LOAD'full'
saved 0
      check ⋄ ⎕PP ⎕WSID
1 1287 1 1 1 1 0 0 10 1.5 1 7 12
5  ./full 
      ⎕LOAD'names'
latent
      check ⋄ ⎕PP ⎕WSID
1 1287 1 1 1 1 0 0 10 1.5 1 7 12
5  ./names 
      a.b
#.a.b
      _←⎕FX'r←run n;i;⎕IO' '⎕IO←0 ⋄ r←⍬' ':Trap 11' ':For i :In ⍳n' 'r,←⊂{⍵=1:100×⎕SAVE''in'' ⋄ ⍵}¨i+⍳2' 'r,←÷1-i' ':EndFor' ':Else' 'r,←⊂''caught''' ':EndTrap'
      i←'global' ⋄ run 1
 0 100  1
      run 3
 0 100  1  100 2  caught 
      i←0 ⋄ ⎕LOAD'in'
 0 100  1  0 2  caught 
      i ⎕IO
 global  1
      _←⎕FX'inner;i;⎕IO' 'i←⎕IO←0' '0 ⎕SAVE''globals''' ⋄ inner ⋄ ⎕LOAD'globals'
latent
      i ⎕IO (≢⎕SI)
 global  1 0
      {v←⍳⍵ ⋄ #.made←⎕NS'' ⋄ #.made.f←{⍵+1} ⋄ 0 ⎕SAVE'within'}3
      ⎕LOAD'within'
latent
      made.f 1 ⋄ ≢⎕SI
2
0
      ⎕CLEAR
      'refs' 'a.v' '⎕PP' ⎕CY'full' ⋄ ⎕NL ¯2 ¯9 ⋄ ⎕PP
 refs  v 
5
      refs[3].(self=⎕THIS) ⋄ refs[1].##=refs[3] ⋄ refs[3].top=#
1
1
1
      'n'⎕NS'' ⋄ n.⎕CY'full' ⋄ n.a ⋄ n.check
#.n.a
1 1287 1 1 1 1 0 0 10 1.5 1 7 12
      'a.⎕IO'⎕CY'full' ⋄ ⎕IO ⋄ ⎕IO←1
0
      why←{0::⎕DMX.(EM,': ',Message) ⋄ ⍎⍵}
      why'''nothing''⎕CY''full'''
DOMAIN ERROR: Name not found
      why'''⎕SE''⎕CY''full'''
DOMAIN ERROR: Name not found
      why'1 2 ⎕CY''full'''
DOMAIN ERROR: 
      why'⎕CY''missing'''
DOMAIN ERROR: Workspace not found
      why'⎕LOAD''missing'''
DOMAIN ERROR: Load failed
      _←⎕FX'label' 'sum:''sum''⎕CY''full''' ⋄ why'label'
DOMAIN ERROR: Name not copied
      why¨'2 ⎕SAVE''x''' '1 1 ⎕SAVE''x'''
 DOMAIN ERROR:   LENGTH ERROR:  
      why'⎕SAVE 4092⍴''x'''
LIMIT ERROR: File name is too long
      why'⎕SAVE''no/such/folder'''
DOMAIN ERROR: File could not be created
      _←'text'⎕NPUT'text.zws'
      why'0 ⎕SAVE''text'''
DOMAIN ERROR: File exists
      why'⎕SAVE''text'''
DOMAIN ERROR: File exists and is not a workspace or session file
      why'⎕LOAD''text'''
DOMAIN ERROR: Not a workspace
      ⎕CLEAR
      _←⎕SE.⎕FX'r←own x' 'r←x,k,#.here' ⋄ ⎕SE.k←5 ⋄ ⎕SE.⎕IO←0 ⋄ ⎕PW←60 ⋄ _←⎕FX'r←use' 'r←⎕SE.own ⎕SE.k' ⋄ here←7
      use ⋄ ⎕SAVE'uses'
5 5 7
      ⎕SE.k←6
      ⎕LOAD'uses'
      use,⎕SE.⎕IO,⎕PW
6 6 7 0 60
      ⎕PW←76 ⋄ '⎕SE.tools'⎕NS'' ⋄ ⎕SE.tools.r←1 (⎕NS'')
      )CLEAR
Cannot perform operation when # is referenced by session namespace.
Reached via:
⎕SE.tools
      )LOAD uses
Cannot perform operation when # is referenced by session namespace.
Reached via:
⎕SE.tools
      ⎕CLEAR
DOMAIN ERROR: # is referenced by session namespace
»      ⎕CLEAR
»      ∧
      ⎕EX'⎕SE.tools' ⋄ ⎕CLEAR
      'p.q'⎕NS'' ⋄ p.q.s←⎕SE
      )SAVE refused
Cannot perform operation when session namespace is referenced by #.
Reached via:
#.p.q
      )ERASE p
      ⎕SE.⎕SAVE'refused'
DOMAIN ERROR: In session namespace
»      ⎕SE.⎕SAVE'refused'
»      ∧
      t←⎕DL&100
      )SAVE refused
Cannot perform operation with threads running.
      +0 ⎕SAVE'threads' ⋄ ⎕LOAD'threads'
1
      ⎕TNUMS
0
      88⌶')CLEAR'
Can't )CLEAR when the interpreter has called back into APL code

      )WSID x
was ./threads.zws
      )WSID
is x.zws
      ⎕WSID (3600⌶0)
 x  x.zws 
      ('.a' '.zws')(3601⌶)0
 .zws   
      ⎕SAVE'other' ⋄ ⎕NEXISTS'other.a' ⋄ ⎕LOAD'names'
1
latent
      )LIB .
full.zws        globals.zws     in.zws  names.zws       other.a threads.zws
uses.zws        within.zws      
      )SAVE full.zws
Not saved, this ws is ./names.zws. Use -force to overwrite
      ⎕CLEAR
      big←⍳1E5 ⋄ mixed←big 'abc' ⋄ f←{⍵+1} ⋄ _←⎕FX'r←g' 'r←≢big' ⋄ 'n'⎕NS'f' 'big' ⋄ 8667⌶3 'shelf'
      'big' (,'f')(8669⌶)1 'part'
      8667⌶3 'shelf'
DOMAIN ERROR: External workspace already exists
»      8667⌶3 'shelf'
»          ∧
      ⎕CLEAR
      f←'mine' ⋄ +8666⌶'shelf'
3  shelf.zwx 
      f g (n.f 1) (+/big) ⋄ 3(8659⌶)¯2
 mine  100000 2 5000050000
 _  big  mixed 
      ⎕SE.kept←big ⋄ mine←⊂big ⋄ copy←big ⋄ copy[1]←0 ⋄ ⊃big
1
      (3(8659⌶)'M')[;1]
 Pagesize  Dirty pages  Clean pages 
      )SAVE refused
Cannot perform operation with external workspace.
      8666⌶'shelf' 'shelf'
INDEX ERROR: External workspace failed to load: unsuitable address
»      8666⌶'shelf' 'shelf'
»          ∧
      +2(8668⌶)'part'
1  part.zwx 
      ⎕NL ¯2 ¯3 ¯9 ⋄ +/¨mine
 big  copy  f  mine  mixed  n 
5000050000
      8666⌶⎕NULL ⋄ ⍴8659⌶⍬ ⋄ +/big
0 2
5000050000
      8666⌶'full.zws'
NONCE ERROR: External workspace unusable
»      8666⌶'full.zws'
»          ∧
      8666⌶'part' ⋄ ⎕SE.kept←big ⋄ ⎕CLEAR
      +/⎕SE.kept ⋄ ⍴8659⌶⍬
5000050000
0 2
      ⎕CLEAR
      _←⎕FX'watch a' ':Implements Trigger *' ⋄ 0 ⎕SAVE'watched' ⋄ ⎕CLEAR
      ⎕CY'watched' ⋄ ⎕NL ¯3
 watch 
⍝ A save from a trigger within a method goes on there. What destructors do to ⎕SE at a load stays.
      ⎕FIX':Class C' ':Field v' '∇t' ':Implements Trigger v' '⎕←⎕SAVE''inside''' '∇' '∇r←m' ':Access Public' 'v←5' 'r←v' '∇' '∇end' ':Implements Destructor' '⎕SE.ended+←1' '∇' ':EndClass'
      ⎕SE.ended←0 ⋄ i←⎕NEW C ⋄ 1+i.m
1
6
      ⎕LOAD 'inside'
0
6
      ⎕SE.ended
1
⍝ A variable with a trigger is copied with its value, and with the trigger if its function comes along.
      )CLEAR
clear ws
      _←⎕FX'watch a' ':Implements Trigger v' '⎕←a.(Name NewValue)' ⋄ v←5 ⋄ _←0 ⎕SAVE'heard' ⋄ ⎕CLEAR
 v  5
      'v'⎕CY'heard' ⋄ v ⋄ v←6 ⋄ 'watch'⎕CY'heard' ⋄ v←7
5
 v  7
      )VARS
v       
      ⎕CLEAR
      ⎕CY'heard' ⋄ v ⋄ v←8
5
 v  8
