⍝ The forms of Event: one item, several events, several items; actions and arguments.
      Bind←{_←'t'⎕WC'Timer'('Active' 0)('Event'⍵) ⋄ 't'⎕WG'Event'}
      Show←{⎕JSON ⍵}
      Show Bind'Timer' 'f'
[["Timer","f"]]
      Show Bind'onclose' 'f&' (1 2)
[["onClose","f&",[1,2]]]
      Show Bind('Timer' 'Close')'⍎x←1'
[["Close","⍎x←1"],["Timer","⍎x←1"]]
      Show Bind(140 7000)¯1
[[140,-1],[7000,-1]]
      Show Bind(140 1)(33 0)
[[33,0],[140,1]]
      Show Bind('Timer' 'f')('Close' '[wssave]')(140 '#.n.g' 'left')
[["Close","[WSSave]"],[140,"n.g","left"]]
      Show Bind('Timer' 'f')('All' 1)('Close' 'g')
[["All",1],["Close","g"]]
      Show Bind('Timer' 'f')(0 0)
[0,0]
      Show Bind'22' 1
[[22,1]]
      Error←{0::⎕EN ⋄ 0⊣⍺⍺ ⍵}
      Bind Error¨('Timer' 2)('Timer' 'f' 1 2)('NoSuch' 1)(¯1 1)('Timer' '1f')('Timer' '[None]')('Timer'('fn' 'gn'))'ab'(,1)(2 2⍴1)
11 5 11 11 11 11 11 5 5 4
      _←Bind'Timer' 'f'
      {'t'⎕WS ⍵}Error('Event'('Timer' 1)('Close' 'g'))('Interval' ¯1)
11
      Show't'⎕WG'Event'
[["Timer","f"]]
      't'⎕WC'Timer' 50 0 ⋄ t.(Interval Active)
50 0
      't'⎕WC'Timer'('Active' 0)(140 1)'kept' 1 2 ⋄ t.(Interval Data KeepOnClose FireOnce)
1000  kept  1 2
      't'⎕WC('Type' 'timer')('active' 0)('Data' 1 2 3) ⋄ t.Data
1 2 3
      't'⎕WC'Timer' 50 0(140 1)'kept' 1 2 3
LENGTH ERROR: There was an error processing the property at position 7 of the right argument
»      't'⎕WC'Timer' 50 0(140 1)'kept' 1 2 3
»         ∧
      't'⎕WC'Timer'(,⊂'Active')
LENGTH ERROR: There was an error processing the property at position 1 of the right argument
»      't'⎕WC'Timer'(,⊂'Active')
»         ∧
      't'⎕WC'Timer' 50('Activ' 0)
LENGTH ERROR: There was an error processing the property at position 2 of the right argument
»      't'⎕WC'Timer' 50('Activ' 0)
»         ∧
      {'t'⎕WC ⍵}Error¨'Timr' 'Session'(⊂'Active' 0)('Timer' 5E9)('Timer' ¯1)('Timer'(1 2))('Timer' 1 2)('Timer'('FireOnce' 3))
11 11 11 16 11 5 11 11
      '.'⎕WS('Coord' 'PIXEL')('3D' 'groove') ⋄ '.'⎕WG'Coord' 'EdgeStyle'
 Pixel  Groove 
      '.'⎕WS'Coord' 'Pix'
DOMAIN ERROR: There was an error processing the property at position 0 of the right argument
»      '.'⎕WS'Coord' 'Pix'
»         ∧
      {'.'⎕WS ⍵}Error¨('Coord' 'Cell')('Translate' '')('Caption'(2 2⍴'a'))('Caption' 1)('Cursor' 1 2)('Font' 1)('Font',⍳9)
11 11 4 11 5 11 11
      )CS t
#.t
      )PROPS
Active  ChildList       Data    Event   EventList       FireOnce        
Interval        KeepOnClose     MethodList      PropList        Type    
      )METHODS
Detach  Wait    
      )EVENTS
Close   Create  Timer   
      
