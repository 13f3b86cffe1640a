⍝ A control made of others, shown twice in a form. Each has values of its own; their names are the control's members.
      'F'⎕WC'Form'('Size' 300 400)('Coord' 'Pixel')
      'F.C'⎕WC'ActiveXControl'('Posn' 10 10)('Size' 60 150)('Visible' 0)
      'F.C.b'⎕WC'Button' 'Press'(10 10)(30 100) ⋄ F.C.b.onSelect←'#.F.C.clicked'
      F.C.(count hidden)←0 1
      {}F.C.⎕FX'r←Add n' 'r←count←count+n' '{}4 ⎕NQ '''' ''Pressed'' count' ⋄ {}F.C.⎕FX'clicked m' '{}Add 1'
      F.C.SetFnInfo'Add'(('' 'VT_I4')('n' 'VT_I4')) ⋄ F.C.SetVarInfo'count' 'VT_I4'
      F.C.SetEventInfo'Pressed'(('' 'VT_VOID')('count' 'VT_I4'))
      'K'⎕WC'OCXClass'('ClassName' 'zalvor.C') ⋄ K.(ClassName ClassID)≡F.C.('zalvor.C' ClassID)
1
      'G'⎕WC'Form'('Size' 300 400)('Coord' 'Pixel')
      'G.a'⎕WC'K'('Posn' 10 10) ⋄ 'G.b'⎕WC'K'('Posn' 100 10)('Size' 120 200)
      G.a.(Type Size) G.b.Size
  OCXControl  60 150   120 200 
      G.a.Add 3 ⋄ G.b.count←7 ⋄ G.b.Add 1 ⋄ (G.a G.b F.C).count
3
8
3 8 0
      G.a.hidden
VALUE ERROR: Undefined name: hidden
»      G.a.hidden
»          ∧
⍝ Events. A press of the button reaches the form that shows it.
      G.a.onPressed←1 ⋄ {}⎕NQ G.a.⍙Control.b'Select' ⋄ ⊢⎕DQ'G'
 #.G.a  Pressed  4
⍝ Copies and saved workspaces have them as they were.
      'H'⎕WC G ⋄ H.a.count H.b.count ⋄ H.a.Add 10 ⋄ G.a.count
4 8
14
4
      {}0 ⎕SAVE'controls'
      )CLEAR
clear ws
      'G'⎕CY'controls'
      G.a.count ⋄ {}⎕NQ G.a.⍙Control.b'Select' ⋄ ⊢⎕DQ'G'
4
 #.G.a  Pressed  5
      'G.c'⎕WC'K'
DOMAIN ERROR: There was an error processing the property at position 0 of the right argument
»      'G.c'⎕WC'K'
»           ∧
      'F'⎕CY'controls' ⋄ 'K'⎕CY'controls'
      'G.c'⎕WC'K' ⋄ G.c.count
0
⍝ None can be within itself, and an unknown one is refused.
      'F.C.x'⎕WC'K'
LIMIT ERROR: The object could not be created
»      'F.C.x'⎕WC'K'
»             ∧
      'L'⎕WC'OCXClass'('ClassName' 'acme.Nothing')
DOMAIN ERROR: Cannot resolve name to a CLSID
»      'L'⎕WC'OCXClass'('ClassName' 'acme.Nothing')
»         ∧
      'G.d'⎕WC'OCXControl'
DOMAIN ERROR: There was an error processing the property at position 0 of the right argument
»      'G.d'⎕WC'OCXControl'
»           ∧
⍝ It has the colours and the font of what it lies on, hears of changes, and may refuse them.
      )CLEAR
clear ws
      'F'⎕WC'Form'('Visible' 0) ⋄ 'F.C'⎕WC'ActiveXControl' ⋄ 'K'⎕WC'OCXClass'('ClassName' 'zalvor.C')
      {}F.C.⎕FX'seen m' '⎕←m,⊂Container.(Type FCol BCol)' ⋄ F.C.onAmbientChanged←'#.F.C.seen'
      F.C.SetVarInfo'level' 'VT_I4' ⋄ F.C.level←3 ⋄ K.GetPropertyInfo'level' ⋄ K.TypeList
 VT_I4   
      'G'⎕WC'Form'('BCol' 0 0 255)('Event' 1001 1) ⋄ 'G.a'⎕WC'K' ⋄ G.a.⍙Control.Container.BCol ⋄ 3↑G.a.PropList
0 0 255
 Type  level  ClassName 
      'G.f'⎕WC'Font' 'Arial' 30 ⋄ G.(BCol FontObj)←(255 255 0)'G.f' ⋄ {}⎕NQ G 1001 ⋄ ⊢⎕DQ'G'
 #.G.a.⍙Control  AmbientChanged  ¯701  DISPID_AMBIENT_BACKCOLOR   ActiveXCon
»      tainer  0 0 0  255 255 0  
 #.G.a.⍙Control  AmbientChanged  ¯703  DISPID_AMBIENT_FONT   ActiveXContaine
»      r  0 0 0  255 255 0  
 G  1001
      G.a.⍙Control.Container.FontObj
G.f
      G.a.⍙Control.Container.FontObj←'G.f'
DOMAIN ERROR
»      G.a.⍙Control.Container.FontObj←'G.f'
»                                    ∧
⍝ What is declared of the class goes before what its control says, and help needs the control's file.
      K.SetMethodInfo'Add'(('Adds up' 'VT_I4')('n' 'VT_I4')) ⋄ K.SetPropertyInfo'level' 'VT_R8' ⋄ K.GetMethodInfo'Add' ⋄ K.GetPropertyInfo'level'
  Adds up  VT_I4    n  VT_I4  
 VT_R8   
      G.a.GetPropertyInfo'level' ⋄ G.a.SetPropertyInfo'level' 'VT_R8' ⋄ G.a.GetPropertyInfo'level'
 VT_I4   
 VT_R8   
      K.SetMethodInfo'Add' 'VT_NOTHING'
DOMAIN ERROR
»      K.SetMethodInfo'Add' 'VT_NOTHING'
»      ∧
      K.ShowHelp''
DOMAIN ERROR
»      K.ShowHelp''
»      ∧
      F.C.HelpFile←'level.html' ⋄ K.HelpFile ⋄ K.ShowHelp'level' ⋄ K.Browse'' 'nobody.tlb'
level.html
0
0
      'G.h'⎕WC'K' ⋄ G.h.ShowHelp'level' ⋄ ⊢2 ⎕NQ'G.h' 'ShowProperties' ⋄ ⎕EX'G.h'
0
1
      K.OLEListEventSinks
NONCE ERROR
»      K.OLEListEventSinks
»        ∧
⍝ Every control has some properties under numbers of their own.
      G.a.SetPropertyInfo¨('enabled' 'VT_I4' 2 ¯1 ¯514)('back' 'VT_I4' 2 ¯1 ¯501)('tab' 'VT_I4' 2 ¯1 ¯516)
      G.a.⍙Control.(Active BCol)←0(1 2 3) ⋄ G.a.(enabled back) ⋄ G.a.tab
0 197121
DOMAIN ERROR: Error: DISP_E_MEMBERNOTFOUND.
»      G.a.⍙Control.(Active BCol)←0(1 2 3) ⋄ G.a.(enabled back) ⋄ G.a.tab
»                                                                     ∧
⍝ One that closes its own form, within a call.
      {}F.C.⎕FX'r←Leave' 'r←⎕EX''#.G''' ⋄ F.C.SetFnInfo'Leave' 'VT_I4' ⋄ 'G.b'⎕WC'K' ⋄ G.b.Leave ⋄ ⎕NC'G'
1
0
⍝ Forms that are erased are gone, with what others still have of them.
      'G'⎕WC'Form' ⋄ 'G.a'⎕WC'K' ⋄ G.a.level ⋄ d←G.a.OLEQueryInterface'IDispatch' ⋄ d.level ⋄ ⎕EX'G' ⋄ ⎕WN'#'
3
3
 F  K 
      d.level
DOMAIN ERROR: Error: RPC_E_DISCONNECTED.
»      d.level
»        ∧
⍝ Its members can be given at once.
      'G'⎕WC'Form' ⋄ 'G.a'⎕WC'K'('Posn' 10 10)('level' 5) ⋄ 'G.b'⎕WC'K' ⋄ (G.a G.b F.C).level
5 3 3
      'G.c'⎕WC'K'('width' 5)
DOMAIN ERROR: Undefined name: width
»      'G.c'⎕WC'K'('width' 5)
»           ∧
      'G.c'⎕WC'K'('level' 'large')
DOMAIN ERROR: The value can't be a VT_I4
»      'G.c'⎕WC'K'('level' 'large')
»           ∧
      'G.a.x'⎕WC'ActiveXControl'
DOMAIN ERROR
»      'G.a.x'⎕WC'ActiveXControl'
»             ∧
