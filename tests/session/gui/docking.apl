⍝ With its caption hidden a window is dragged by its inside, which ⎕NQ can do. Points here are on the screen.
      '.'⎕WS'Coord' 'Pixel' ⋄ at←{↑{∊⍵.(Posn Size)}¨⍵}
      corner←{⍵≡#:0 0 ⋄ ⍵.Type≡'Form':⍵.Posn ⋄ ⍵.Posn+∇ ⍵.##}
      mouse←{o e←⍺ ⋄ 1:_←1 ⎕NQ o e,((2↑⍵)-corner o),1,2↓3↑⍵}
      grasp←{_←⍺'MouseDown'mouse 5+corner ⍺ ⋄ 1:_←⍺'MouseMove'mouse ⍵}
      drag←{_←⍺ grasp ⍵ ⋄ _←⍺'MouseUp'mouse ⍵ ⋄ _←⎕NQ main 1001 ⋄ 1:_←⎕DQ #}
      {}⎕FX'see m' '⎕←m'
      events←'DockStart' 'DockMove' 'DockRequest' 'DockAccept' 'DockEnd' 'DockCancel'
      'main'⎕WC'Form' 'Main'(100 100)(300 400)('DockChildren' 'TOOLS' 'log')('Event' 1001 1)('Event'events'see')
      'main.text'⎕WC'Edit' ''(0 0)(300 400)('Style' 'Multi')
      'tools'⎕WC'Form' 'Tools'(100 600)(100 200)('Dockable' 'always')('DockShowCaption' 0)('Event'events'see')
      'tools.font'⎕WC'Font' 'Arial' 20
      'tools.name'⎕WC'Edit' 'kept'(10 10)(20 100)('FontObj' 'tools.font')
      t←tools
      t.(Type Dockable Docked UndocksToRoot)
 Form  Always  0 1
      at,t
100 600 100 200
⍝ Near an edge of a form that names it, it becomes a SubForm of that. Its name and all names of its parts move along.
      t drag 250 110
 tools  DockStart 
 main  DockMove  tools  Left  150 10  0 0 300 103 
 main  DockMove  tools  Left  150 10  0 0 300 103 
 tools  DockRequest  main  Left  150 10  0 0 300 103 
 main  DockAccept  tools  Left  150 10  0 0 300 103 
 main.tools  DockEnd  main  .  1
      t
#.main.tools
      ⎕NC'tools'
0
      t.(Type Docked)
 SubForm  1
      t.name.Text
kept
      'main.tools.name'⎕WG'FontObj'
main.tools.font
      at t main.text
0   0 300 103
0 107 300 293
      main.Size←400 600 ⋄ at t main.text
0   0 400 103
0 107 400 493
⍝ Away from the edges, or with Ctrl, it floats, in the size that it had. The form's contents get their room back.
      t drag 250 400
 main.tools  DockStart 
 main  DockMove  main.tools  None  150 300  145 295 127 208 
 main  DockMove  main.tools  None  150 300  145 295 127 208 
 main.tools  DockRequest  .    250 400  245 395 127 208 
 tools  DockEnd  .  main  0
      t
#.tools
      t.(Type Docked)
 Form  0
      at t main.text
268 399 100 200
  0   0 400 600
      t drag 250 110 2
 tools  DockStart 
 tools  DockEnd  .  .  0
      t.Type ⋄ at,t
Form
245 105 100 200
⍝ Callbacks refuse it, or send it to another edge or place.
      {}('main' 'tools')⎕WS¨⊂'Event'events 0
      {}⎕FX'r←no m' 'r←0'
      {}⎕FX'm←change m' 'm[which]←⊂what'
      {t.Posn←100 800 ⋄ _←(⊃⍵)⎕WS'Event'(2⊃⍵)'no' ⋄ _←t drag 250 110 ⋄ _←(⊃⍵)⎕WS'Event'(2⊃⍵)0 ⋄ t.(Docked,Posn)}¨(t'DockStart')(main'DockMove')(t'DockRequest')(main'DockAccept')
 0 100 800  0 245 105  0 100 800  0 100 800 
      main.onDockAccept←'change'
      which what←4 'None'
      t drag 250 110
      t.Docked
0
      which what←4 'Bottom'
      t drag 250 110
      at,t
297 0 103 600
      t drag 700 900
      which what←7(0 0 400 50)
      t drag 250 110
      at,t
0 0 400 50
      main.onDockAccept←0
⍝ A second one divides a pane. Size and State move the bar beside a docked one; its caption takes room.
      'log'⎕WC'Form' 'Log'(100 800)(100 200)('Dockable' 'Always')('DockShowCaption' 0)('UndocksToRoot' 0)
      l←log
      'log.bar'⎕WC'CoolBar'
      'log.all'⎕WC'Static'(0 0)(100 200)('Attach' 'Top' 'Left' 'Bottom' 'Right')
      'log.b'⎕WC'Button' ''(50 100)(50 100)
      l drag 495 400
      l.DockShowCaption←1
      t.Size←⍬ 120
      at t main.text l
  0   0 400 120
  0 124 293 476
316 124  84 476
      l.State←2
      l.State
2
      at main.text l
 0 124   0 476
23 124 377 476
      l.State←0
      all←at t main.text l l.b l.all
      l.State←1
      l.State
1
      at main.text l
  0 124 377 476
400 124   0 476
⍝ The layout comes back in a copy and from a file, with what only a Form may own.
      {_←'copy'⎕WC ⍵ ⋄ copy.log.State←0 ⋄ copy.log.(Docked,⎕NC'bar'),all≡at copy.(tools text log log.b log.all)}¨main(0(220⌶)1(220⌶)main)
 1 9 1  1 9 1 
      ⎕EX'copy'
      {}0 ⎕SAVE'docked'
      ⎕EX'l' 'main.log'
      at t main.text
0   0 400 120
0 124 400 476
      ⎕LOAD'docked'
      l.(Type Docked State bar.Type)
 SubForm  1 1  CoolBar 
      l.State←0
      all≡at t main.text l l.b l.all
1
⍝ One that is hidden lends its room, in a copy too.
      t.Visible←0
      at main.text l
  0 0 293 600
316 0  84 600
      'copy'⎕WC main
      (at main.text l)≡at copy.(text log)
1
      ⎕EX'copy'
      t.Visible←1 ⋄ all≡at t main.text l l.b l.all
1
      t.Visible←0
      {}t.Animate 1 0
      all≡at t main.text l l.b l.all
1
⍝ A Splitter doesn't take the room of a docked window.
      'copy'⎕WC main
      'copy.a'⎕WC'List'
      'copy.s'⎕WC'Splitter' 'copy.text' 'copy.a'(10 10)('Style' 'Horz')
      at copy.(tools s)
 0   0 400 120
10 124   3 476
      ⎕EX'copy'
      t drag 700 900
      t
#.tools
      t.Size
100 200
⍝ Without UndocksToRoot it floats as a child of its host.
      l.DockShowCaption←0
      l.onDockRequest←'#.see'
      l drag 700 900
 #.main.log  DockRequest  #.main  None  600 800  595 795 127 208 
      l
#.main.log
      l.Type
Form
⍝ It stays out where it is not named, where its name is taken, or when it is Disabled; and in, when its name is taken outside.
      try←{t.Posn←100 800 ⋄ _←t drag 250 110 ⋄ t.Docked}
      main.DockChildren←'log'
      try 0
0
      main.DockChildren←'tools'
      main.tools←'mine'
      try 0
0
      ⎕EX'main.tools'
      t.Dockable←'Disabled'
      try 0
0
      t.Dockable←'Always'
      try 0
1
      tools←'mine'
      t drag 700 900
      t.Docked
1
      ⎕EX'tools'
⍝ In a CoolBar it is a CoolBand.
      'main.bar'⎕WC'CoolBar'('DockChildren' 'tools')
      'main.bar.one'⎕WC'CoolBand' 'One'
      at t main.text
40   0 360 153
40 157 360 443
      t drag 110 300
      t
#.main.bar.tools
      t.(Type Index)
 CoolBand  1
      at t t.name main.text
  0  0  72 600
  0 44  72 556
112  0 288 600
⍝ A SubForm floats as a Form. A ToolControl tells of the drag, but stays.
      'main.sub'⎕WC'SubForm' ''(200 200)(50 150)('Dockable' 'Always')('DockShowCaption' 0)
      main.sub drag 700 900
      main.sub.(Type Size Moveable)
 Form  50 150  1
      'main.sub'⎕WC'ToolControl'('Dockable' 'Always')('Event'events'see')
      main.sub drag 700 900
 main.sub  DockStart 
 main.sub  DockRequest  main  None  600 800  595 795 30 600 
      main.sub.Type
ToolControl
      ⎕EX'main.sub'
⍝ A callback may destroy either of the two.
      {}⎕FX'drop m' '{}2 ⎕NQ victim''Detach'''
      new←{'tools'⎕WC'Form' ''(0 800)(99 99)('Dockable' 'Always')('DockShowCaption' 0)}
      ⎕EX't' 'main.bar'
      {_←new 0 ⋄ #.victim←tools ⋄ _←(⊃⍵)⎕WS'Event'(2⊃⍵)'#.drop' ⋄ _←{6::0 ⋄ tools drag 250 110}0 ⋄ ⎕WN'main'}¨('tools' 'DockStart')('tools' 'DockRequest')('main' 'DockMove')
  main.text  main.log    main.text  main.log    main.text  main.log  
      {}new 0
      main.onDockMove←0
      main.onDockAccept←'drop'
      victim←main
      tools grasp 250 110
      tools'MouseUp'mouse 250 110
      tools.Type
Form
⍝ The parent of a new object may go while the old one makes way.
      'main'⎕WC'Form' ''(100 100)(300 400)('DockChildren' 'tools')('Event' 1001 1)
      'main.text'⎕WC'Static'(0 0)(300 400)
      {}new 0
      tools drag 250 110
      main.text.onConfigure←'#.drop'
      victim←main
      {6::⎕EN ⋄ 'main.tools'⎕WC'Form'}0
6
