⍝ The tables of classes: names of properties, names of classes, and what each class allows.
      names classes access←2031⌶5
      (⍴access)≡(≢names),≢classes
1
      names⍳'Type' 'PropList' ⍝ programs know the numbers
1 457
      {⍵[⍋⍵]}∪,access
0 2 9 11 14 15 18 25 27
      classes/⍨~∨⌿access>0
 Clip  Class  DragList  VBXControl  Interface  ColorPicker 
      names/⍨0<access[;classes⍳⊂'Timer']
 Type  Interval  Active  Event  Data  KeepOnClose  FireOnce  MethodList  Chi
»      ldList  EventList  PropList 
      ∧/{∧/≠⎕C(⍵>0)/names}¨↓⍉access
1
      (0 2 22 996∊⊃¨2031⌶0),2↑2031⌶0
1 1 1 1  0  All   1  MouseDown  
      )PROPS
APLVersion      Caption ChildList       Coord   CursorObj       Data    
DevCaps EdgeStyle       Event   EventList       FontList        FontObj 
HintObj IconObj KeepOnClose     LastError       MethodList      OLEControls
OLEServers      Posn    PrintList       PropList        RadiusMode      Size
TextSize        TipObj  Translate       Type    XRange  YRange  Yield   
      )METHODS S
SetInputEncoding        SetOutputEncoding       SetServiceState 
SetUnicodeTable ShowSIP TCPGetHostID    Wait    
      )EVENTS E
ExitApp ExitWindows     FontCancel      FontOK  Idle    ServiceNotification
SysColorChange  WinIniChange    
      
