⍝ Types that a session reads from files, or declares itself.
      {}3⎕MKDIR'zalvor/components'
      (⊂'{name:''Acme'',library:''libcounter.so'',classes:[{name:''acme.Counter''}]}')⎕NPUT'zalvor/components/acme.tlb'
      #.⎕WG'OLEServers' 'OLEControls'
   acme.Counter  {1AED712B-AE26-86A5-8145-3F6B208BE660}     
      ⊢2 ⎕NQ'.' 'Browse' '' 'acme.tlb' ⋄ ⊢2 ⎕NQ'.' 'Browse' '' 'nobody.tlb' ⋄ ⊢2 ⎕NQ'.' 'ListTypeLibs'
1
0
  Acme  {84D1D48B-0B85-8DEF-8710-B52FDEDDB67A}    Unknown Types  {2FC63BCB-E
»      45E-4C5F-88FB-151EC1EAB457}  
      ⊢2 ⎕NQ'.' 'DeleteTypeLib' 'Acme' ⋄ ⊢2 ⎕NQ'.' 'DeleteTypeLib' 'Acme'
1
¯1
      'c'⎕WC'OLEClient'('ClassName' 'acme.Counter') ⋄ ⊃¨2 ⎕NQ'.' 'ListTypeLibs' ⋄ ⊢2 ⎕NQ'.' 'DeleteTypeLib' 'acme.Counter'
 acme.Counter  Unknown Types 
0
⍝ What is declared goes before what the object says.
      c.SetMethodInfo'Add'(('Adds up' 'VT_I4')('n' 'VT_I4')('[note]' 'VT_BSTR')) ⋄ c.GetMethodInfo'Add' ⋄ c.Add⊂'n' 2
  Adds up  VT_I4    n  VT_I4    [note]  VT_BSTR  
DOMAIN ERROR: Argument n can't be a VT_I4
»      c.SetMethodInfo'Add'(('Adds up' 'VT_I4')('n' 'VT_I4')('[note]' 'VT_BST
»      R')) ⋄ c.GetMethodInfo'Add' ⋄ c.Add⊂'n' 2
»                                    ∧
      c.SetPropertyInfo'Total' 'VT_I4' ⋄ c.GetPropertyInfo'Total' ⋄ c.Total←7.5 ⋄ c.Total
 VT_I4   
7
      c.SetMethodInfo'Add' 'VT_NOTHING'
DOMAIN ERROR
»      c.SetMethodInfo'Add' 'VT_NOTHING'
»      ∧
      c.SetMethodInfo'Add' 'VT_I4' ¯1 3
DOMAIN ERROR
»      c.SetMethodInfo'Add' 'VT_I4' ¯1 3
»      ∧
⍝ A file describes the object for an OLEClient that asks for it.
      t←'{name:''Sizes'',interfaces:[{name:''ISize'',members:[{name:''Add'',id:1,result:''VT_R8'',parameters:[[''by'',''Size'']]}]}],'
      t,←'enums:[{name:''Size'',constants:[[''small'',1],[''large'',2,''the larger one'']]}],classes:[{name:''acme.Counter''}]}'
      (⊂t)⎕NPUT'sizes.tlb' ⋄ 'd'⎕WC'OLEClient'('ClassName' 'acme.Counter') ⋄ d.Browse'' 'sizes.tlb' ⋄ d.Add⊂'large'
1
2
      d.TypeList ⋄ d.GetTypeInfo'Size' ⋄ d.GetMethodInfo'Add'
 Size 
  small  1      large  2  the larger one  
    VT_R8    by  Size  
⍝ An object that tells nothing of itself has the members that a file promises.
      t←'{interfaces:[{name:''IMaker'',members:[{name:''Silent'',id:11,result:''VT_DISPATCH ISilent''}]},'
      t,←'{name:''ISilent'',members:[{name:''Total'',id:2,property:''VT_R8''}]}],classes:[{name:''acme.Counter''}]}'
      (⊂t)⎕NPUT'silent.tlb' ⋄ (c.Silent).Add 4 ⋄ d.Browse'' 'silent.tlb' ⋄ (d.Silent).Total
4
1
0
⍝ A copy of the namespace has the same object.
      e←⎕NS c ⋄ c.Total←3 ⋄ e.Total ⋄ e.Same c ⋄ 'f'⎕NS c ⋄ f.Same c ⋄ e.GetMethodInfo'Add'
3
1
1
  Adds up  VT_I4    n  VT_I4    [note]  VT_BSTR  
⍝ An interface that is a bare table of functions.
      g←c.OLEQueryInterface'{5A0C63B4-0000-4000-8000-000000000001}'
      g.SetMethodInfo'Read' 'VT_I4' ¯1 1 3 ⋄ g.SetMethodInfo'Half' 'VT_R8' ¯1 1 5
      g.SetMethodInfo'Set'(('' 'VT_I4')('to' 'VT_I4')('before' 'VT_PTR to VT_I4'))¯1 1 4
      g.Read ⋄ g.Set 8 0 ⋄ g.Half
5
8 5
4
      g.SetMethodInfo'Set'(('' 'VT_I4')('to' 'VT_R8'))¯1 1 4 ⋄ g.Set 1.5
DOMAIN ERROR: Error: E_FAIL.
»      g.SetMethodInfo'Set'(('' 'VT_I4')('to' 'VT_R8'))¯1 1 4 ⋄ g.Set 1.5
»                                                               ∧
⍝ Pictures as arguments.
      'S'⎕WC'OLEServer'('RunMode' 'RunningObject') ⋄ {}S.⎕FX'r←Look p' 'r←p.(Type Width Height)'
      's'⎕WC'OLEClient'('ClassName' 'zalvor.S') ⋄ s.SetMethodInfo'Look'(('' 'VT_VARIANT')('p' 'VT_PICTURE'))
      'b'⎕WC'Bitmap'('Bits'(2 3⍴0))('CMap'(2 3⍴0 0 0 255 255 255)) ⋄ s.Look b ⋄ s.Look 5
1 3 2
Cannot convert argument to type: VT_PICTURE
DOMAIN ERROR: Argument p can't be a VT_PICTURE
»      'b'⎕WC'Bitmap'('Bits'(2 3⍴0))('CMap'(2 3⍴0 0 0 255 255 255)) ⋄ s.Look 
»      b ⋄ s.Look 5
»          ∧
⍝ Help needs a file: there is none, and then it is missing.
      c.ShowHelp''
DOMAIN ERROR
»      c.ShowHelp''
»      ∧
      (⊂'{name:''Acme'',help:''acme.html'',library:''libcounter.so'',classes:[{name:''acme.Counter''}]}')⎕NPUT'zalvor/components/acme.tlb'1
      ¯9↑c.HelpFile ⋄ c.ShowHelp'Add'
acme.html
0
⍝ What a server has declared is told and forgotten.
      S.SetFnInfo'Look'(('Looks at it' 'VT_VARIANT')('p' 'VT_DISPATCH')) ⋄ S.GetMethodInfo'Look' ⋄ S.DeleteMethodInfo'Look' ⋄ S.GetMethodInfo'Look'
  Looks at it  VT_VARIANT    p  VT_DISPATCH  
 VT_UNDEFINED   
