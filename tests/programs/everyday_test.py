"""Small everyday forms, used at a usual pace: each must have in the end what its user meant."""
import re
import time

from desktop import DesktopTest, SessionDesktopTest
from harness import seconds_used, until

# Of each control a name, its class and properties; it stands in the row before ⍺. All tell in the end what they have.
FORM = """'f'⎕WC'Form' 'Home'('Coord' 'Pixel')('Posn' 50 50)('Size' 300 400)
make←{0⊣('f.',⊃⍵)⎕WC(1↓⍵),('Posn'((¯20+30×⍺)10))('Size' 24 200)}
page←{⍺←1 ⋄ _←('f.',⍵)⎕WC'SubForm'('Posn' 0 0)('Size' 100 400)('Visible'⍺) ⋄ 0⊣('f.',⍵,'.text')⎕WC'Edit' ''(10 10)(24 200)}
tell←{0⊣⎕←'told ',1↓∊' ',¨⍵} ⋄ chosen←{∊⍵.(SelItems/Items)}
"""

# What the user does: a number is the row that he clicks, … a moment in which he looks, ?Title a window that he waits for,
# and a name with a capital or a + a key, as is ␣. All else he types.
USES = {
    "a seat is chosen in a list": ("""1 make'where' 'Combo'('stall' 'circle' 'box')
2 make'name' 'Edit' ''
3 make'book' 'Button' 'Book'('Default' 1)('Event' 'Select' 'book') ⋄ book←{tell(chosen f.where)f.name.Text}
4 make'quit' 'Button' 'Quit'('Cancel' 1)('Event' 'Select' 'quit') ⋄ quit←{⎕←'told nothing'}""", {
        "1 … Down Down Return Tab ann Return": "circle ann",
        "1 … Down Down Tab bob Return": "circle bob",
        "1 … Home Down Return Tab ann Return": "circle ann",
        "1 … Tab bob Return": " bob",
        "1 … Escape … Down Tab bob Return": "stall bob"}),

    "a seat is chosen while the program sorts": ("""1 make'where' 'Combo'('stall' 'circle' 'box')('Event' 'DropDown' 'soon') ⋄ soon←{f.t.Active←1}
'f.t'⎕WC'Timer' 300('Active' 0)('Event' 'Timer' 'sort') ⋄ 'work'⎕NA'libc.so.6|usleep U4' ⋄ sort←{f.t.Active←0 ⋄ _←work 1E6 ⋄ 0}
2 make'first' 'Edit' ''
4 make'name' 'Edit' ''
5 make'book' 'Button' 'Book'('Default' 1)('Event' 'Select' 'book') ⋄ book←{tell(chosen f.where)(f.first.Text,f.name.Text)}""", {
        "1 … … 4 bob 2 ann … … 5": " annbob",
        "1 … … Down Down Tab ann … … 5": "circle ann",
        "1 … … 2 4 bob … … 5": "circle bob",
        "1 … … 4 1 … … … … Down Return 5": "stall"}),

    "a town may be typed, and the list helps": ("""1 make'name' 'Edit' ''
2 make'town' 'Combo'('bern' 'oslo' 'rome')('Style' 'DropEdit')
3 make'note' 'Edit' ''
4 make'book' 'Button' 'Book'('Default' 1)('Event' 'Select' 'book') ⋄ book←{tell f.(name town note).Text}""", {
        "2 … Down Tab two Return": " bern two",
        "1 Tab bern alt+Down … Down Tab two Return": " oslo two",
        "1 Tab paris alt+Down … 1 otto Return": "otto paris",
        "1 Tab paris alt+Down … Return Tab two Return": " paris two",
        "1 Tab paris alt+Down … Tab two Return": " paris two"}),

    "trains are looked up when their list opens": ("""1 make'train' 'Combo'(0⍴⊂'')('Event' 'DropDown' 'look')
look←{_←⎕DL 0.3 ⋄ 0⊣f.train.Items←'early' 'noon' 'late'}
5 make'name' 'Edit' ''('Event' 'GotFocus' 'late') ⋄ late←{0∊⍴f.late.Items:1⊣f.late.Items←'x' 'y' ⋄ 1}
3 make'buy' 'Button' 'Buy'('Default' 1)('Event' 'Select' 'buy') ⋄ buy←{tell f.(train name).Text}
4 make'late' 'Combo'(0⍴⊂'')""", {
        "1 … … Down Return 5 ann Return": "early ann",
        "1 Down Down Tab ann Return": "noon ann",
        "1 5 ann … Return": " ann",
        "4 … 5 ann Return": " ann"}),

    "a sample's weight is entered behind its code": ("""1 make'code' 'Edit' ''
2 make'weight' 'Edit' ''('Active' 0)
3 make'next' 'Button' 'Next'('Default' 1)('Event' 'Select' 'next')
next←{f.weight.Active:tell f.(code weight).Text ⋄ f.(code weight).Active←0 1}""", {
        "1 k17 Return 25 Return": "k17 25"}),

    "a quiz shows one page behind the other": ("""page'a' ⋄ 0 page'b'
5 make'next' 'Button' 'Next'('Default' 1)('Event' 'Select' 'next')
next←{f.b.Visible:tell f.(a b).text.Text ⋄ f.(a b).Visible←0 1}""", {
        "paris Return rome Return": "paris rome"}),

    "a tab's page is filled while he writes a remark below": ("""'f.t'⎕WC'TabControl'('Posn' 0 0)('Size' 90 400)('TabSize' 40 150)
{0⊣('f.t.',⍵)⎕WC'TabButton'⍵('Event' 'Select' 'fill')}¨'ab' ⋄ fill←{1⊣⎕DL 0.9} ⋄ {0⊣('f.t.p',⍵)⎕WC'SubForm'('TabObj'('f.t.',⍵))}¨'ab'
'f.t.pb.street'⎕WC'Edit' 'elm'(10 10)(24 200)
4 make'note' 'Edit' ''
5 make'done' 'Button' 'Done'('Event' 'Select' 'done') ⋄ done←{tell f.t.pb.street.Text f.note.Text}""", {
        "1 4 moved 5": "elm moved"}),

    "a payment has the holder's name between, which is only shown": ("""1 make'account' 'Edit' ''
2 make'holder' 'Edit' ''('ReadOnly' 1)
3 make'sum' 'Edit' ''('Active' 0)
4 make'pay' 'Button' 'Pay'('Default' 1)('Event' 'Select' 'pay')
pay←{f.sum.Active:tell f.(account holder sum).Text ⋄ f.holder.Text←'ann' ⋄ f.(account sum).Active←0 1}""", {
        "1 77 Return 50 Return": "77 ann 50"}),

    "a button turns the tabs": ("""'f.t'⎕WC'TabControl'(0 0)(100 400) ⋄ 'f.t.a'⎕WC'TabButton' 'Who' ⋄ 'f.t.b'⎕WC'TabButton' 'Where'
page←{_←('f.t.p',⍵)⎕WC'SubForm'('TabObj'('f.t.',⍵)) ⋄ 0⊣('f.t.p',⍵,'.text')⎕WC'Edit' ''(10 10)(24 200)} ⋄ page¨'ab'
5 make'next' 'Button' 'Next'('Default' 1)('Event' 'Select' 'next')
next←{f.t.b.State:tell f.t.(pa pb).text.Text ⋄ f.t.b.State←1}""", {
        "2 ann Return rome Return": "ann rome"}),

    "an address is locked until it is to be changed": ("""1 make'street' 'Edit' ''('Active' 0)
2 make'town' 'Edit' ''('Active' 0)
3 make'change' 'Button' '&Change'('Event' 'Select' 'change') ⋄ change←{f.change.Active←0 ⋄ f.(street town).Active←1}
4 make'save' 'Button' 'Save'('Default' 1)('Event' 'Select' 'save') ⋄ save←{tell f.(street town).Text}""", {
        "3 elm Tab york Return": "elm york",
        "alt+c oak Tab leeds Return": "oak leeds"}),

    "a copy is made in a thread while he notes something": ("""1 make'note' 'Edit' ''
2 make'copy' 'Button' 'Copy'('Event' 'Select' 'copy') ⋄ copy←{f.copy.Active←0 ⋄ work&0} ⋄ work←{_←⎕DL 1 ⋄ f.copy.Active←1}
3 make'save' 'Button' 'Save'('Default' 1)('Event' 'Select' 'save') ⋄ save←{tell⊂f.note.Text}""", {
        "2 monday Return": "monday"}),

    "a name in a list is changed in a field that shows for that alone": ("""1 make'names' 'List'('ann' 'bob' 'cid')('SelItems'(1 0 0))('Event' 'KeyPress' 'change')
change←{'F2'≢3⊃⍵:1 ⋄ f.new.Visible←1 ⋄ 0⊣⎕NQ f.new'GotFocus'} ⋄ f.names.Size←84 200
4 make'new' 'Edit' ''('Visible' 0)('Event' 'KeyPress' 'ends')
ends←{'ER'≢3⊃⍵:1 ⋄ f.names.Items←(⊂f.new.Text)@(f.names.SelItems⍳1)⊢f.names.Items ⋄ f.new.(Text Visible)←'' 0 ⋄ 0}
5 make'done' 'Button' 'Done'('Event' 'Select' 'done') ⋄ done←{tell f.names.Items}""", {
        "1 F2 eve Return Down F2 max Return 5": "eve max cid"}),

    "a timer asks the next question": ("""page'a' ⋄ 0 page'b'
5 make'ok' 'Button' 'OK'('Default' 1)('Event' 'Select' 'ok') ⋄ ok←{tell f.(a b).text.Text}
'f.t'⎕WC'Timer' 1500('Event' 'Timer' 'turn') ⋄ turn←{f.t.Active←0 ⋄ f.(a b).Visible←0 1 ⋄ f.Caption←'Second'}""", {
        "red ?Second … … … blue Return": "red blue"}),

    "a private customer has no firm": ("""1 make'kind' 'Edit' ''('Event' 'Change' 'look') ⋄ look←{f.firm.Active←'p'≠⊃f.kind.Text}
2 make'firm' 'Edit' ''
3 make'name' 'Edit' ''
4 make'save' 'Button' 'Save'('Default' 1)('Event' 'Select' 'save') ⋄ save←{tell f.(kind firm name).Text}""", {
        "1 p Tab ann Return": "p  ann",
        "1 f Tab acme Tab bob Return": "f acme bob"}),

    "a small country has no states": ("""1 make'state' 'Edit' ''
2 make'country' 'Edit' ''('Event' 'Change' 'look') ⋄ look←{f.state.Active←0}
3 make'save' 'Button' 'Save'('Default' 1)('Event' 'Select' 'save') ⋄ save←{tell f.(country state).Text}""", {
        "2 malta shift+Tab gozo Return": "malta"}),

    "a question comes while he types": ("""1 make'text' 'Edit' ''
'f.t'⎕WC'Timer' 700('Event' 'Timer' 'ask')
ask←{f.t.Active←0 ⋄ _←'q'⎕WC'MsgBox' 'Sure' 'Delete it?' 'Query'('Btns' 'Yes' 'No')('Event'('MsgBtn1' 'MsgBtn2')1) ⋄ tell⊂2⊃⎕DQ'q'}""", {
        "many words ?Sure are n n … … n": "MsgBtn2",
        "many words ?Sure are Return … … Escape": "MsgBtn2"}),

    "orders are entered in a dialog": ("""1 make'new' 'Button' '&New'('Event' 'Select' 'new') ⋄ orders←⍬
new←{_←'d'⎕WC'Form' 'Order'('Coord' 'Pixel')('Posn' 300 500)('Size' 150 300) ⋄ _←'d.what'⎕WC'Edit' ''(10 10)(24 200) ⋄ dialog⍬}
dialog←{_←'d.ok'⎕WC'Button' 'OK'(50 10)(24 80)('Default' 1)('Event' 'Select' 1) ⋄ _←⎕DQ'd' ⋄ orders,←⊂d.what.Text ⋄ 0⊣⎕EX'd'}
2 make'done' 'Button' '&Done'('Event' 'Select' 'done') ⋄ done←{tell orders}""", {
        "1 tea Return alt+n milk Return alt+d": "tea milk"}),

    "each code is saved in a thread, and the only field is off meanwhile": ("""1 make'code' 'Edit' '' ⋄ codes←⍬
2 make'save' 'Button' 'Save'('Default' 1)('Event' 'Select' 'save') ⋄ save←{f.code.Active←0 ⋄ keep&f.code.Text}
keep←{codes,←⊂⍵ ⋄ _←⎕DL 0.5 ⋄ f.code.(Text Active)←'' 1 ⋄ 1=≢codes:0 ⋄ tell codes}""", {
        "k17 Return k18 Return": "k17 k18"}),

    "records are turned over by a button that is off at the last one": ("""1 make'name' 'Edit' 'ann'
2 make'next' 'Button' '&Next'('Event' 'Select' 'next') ⋄ next←{f.name.Text←'bob' ⋄ f.next.Active←0}
3 make'done' 'Button' '&Done'('Event' 'Select' 'done') ⋄ done←{tell⊂f.name.Text}""", {
        "1 Tab ␣ ␣ alt+d": "bob",
        "1 Tab n n alt+d": "bob"}),

    "a note is written on after it was saved": ("""1 make'name' 'Edit' 'ann'
2 make'note' 'Edit' ''('Event' 'KeyPress' 'key') ⋄ key←{1⊣f.save.Active←1}
3 make'save' 'Button' 'Save'('Event' 'Select' 'save') ⋄ save←{f.save.Active←0}
4 make'where' 'Combo'('stall' 'box')('SelItems'(1 0))
5 make'done' 'Button' 'Done'('Event' 'Select' 'done') ⋄ done←{tell f.(name note where).Text}""", {
        "2 tea 3 … … bread 5": "ann teabread stall",
        "2 tea 3 End Down 5": "ann tea stall"}),

    "a customer is saved, and he types on": ("""1 make'who' 'List'('ann' 'bob')('SelItems'(1 0))
2 make'note' 'Edit' 'tea'
3 make'save' 'Button' 'Save'('Event' 'Select' 'save') ⋄ save←{f.save.Active←0}
4 make'done' 'Button' 'Done'('Event' 'Select' 'done') ⋄ done←{tell(chosen f.who)f.note.Text}""", {
        "3 bread 4": "ann tea"}),

    "a line is sent by a button that empties its field, and goes off": ("""1 make'name' 'Edit' 'ann' ⋄ lines←⍬
2 make'line' 'Edit' ''('Event' 'KeyPress' 'key') ⋄ key←{1⊣f.send.Active←1}
3 make'send' 'Button' 'Send'('Event' 'Select' 'send') ⋄ send←{lines,←⊂f.line.Text ⋄ f.line.Text←'' ⋄ f.send.Active←0}
4 make'done' 'Button' 'Done'('Event' 'Select' 'done') ⋄ done←{tell(⊂f.name.Text),lines}""", {
        "2 hello 3 … … bye 3 4": "ann hello bye"}),

    "sums are booked by a row that is made anew, and their total stands above": ("""1 make'total' 'Edit' '0'
row←{_←⎕EX⍣⍵⊢'f.p' ⋄ _←'f.p'⎕WC'SubForm'('Posn' 32 0)('Size' 60 400) ⋄ _←'f.p.book'⎕WC'Button' 'Book'(5 220)(24 80)('Event' 'Select' 'book') ⋄ 0⊣'f.p.sum'⎕WC'Edit' ''(5 10)(24 200)}
book←{f.total.Text←⍕(⍎f.total.Text)+⍎f.p.sum.Text ⋄ row 1} ⋄ _←row 0
4 make'done' 'Button' 'Done'('Event' 'Select' 'done') ⋄ done←{tell⊂f.total.Text}""", {
        "2 25 shift+Tab ␣ … 17 shift+Tab ␣ … 4": "42"}),

    "a button asks something that is only shown": ("""1 make'name' 'Edit' ''
2 make'start' 'Button' 'Start'('Event' 'Select' 'start') ⋄ start←{f.sum.Text←'7+8' ⋄ f.start.Active←0}
3 make'sum' 'Edit' ''('ReadOnly' 1)
4 make'answer' 'Edit' ''
5 make'done' 'Button' 'Done'('Event' 'Select' 'done') ⋄ done←{tell f.(name answer).Text}""", {
        "1 ann 2 … 15 5": "ann 15"}),

    "a button fills a field": ("""1 make'day' 'Edit' ''
2 make'today' 'Button' 'Today'('Event' 'Select' 'today') ⋄ today←{f.day.Text←'monday' ⋄ f.today.Active←0}
3 make'note' 'Edit' ''
4 make'done' 'Button' 'Done'('Event' 'Select' 'done') ⋄ done←{tell f.(day note).Text}""", {
        "2 … rain 4": "monday rain"}),

    "times are noted, and the program leads back to the first part, but a timer only keeps him there": ("""times←⍬
1 make'time' 'DateTimePicker'('FieldType' 'Custom')('CustomFormat' 'HH:mm')('DateTime'(46027 8 0 0))
2 make'note' 'Button' 'Note'('Default' 1)('Event' 'Select' 'note') ⋄ note←{times,←⊂⍕2↑1↓f.time.DateTime ⋄ lead⍬}
lead←{0⊣⎕NQ f.time'GotFocus'} ⋄ 'f.t'⎕WC'Timer' 100('Event' 'Timer' 'lead')
3 make'done' 'Button' 'Done'('Event' 'Select' 'done') ⋄ done←{tell times}""", {
        "1 Up … Up Return 09 Return Right Up Return 07 Return 3": "8 2 9 2 9 3 7 3"}),

    "a survey's page is made anew with its button": ("""said←⍬ ⋄ next←{said,←⊂f.p.text.Text ⋄ lay 1}
lay←{_←⎕EX⍣⍵⊢'f.p' ⋄ _←'f.p'⎕WC'SubForm'('Posn' 0 0)('Size' 60 400) ⋄ _←'f.p.text'⎕WC'Edit' ''(5 10)(24 200) ⋄ 0⊣'f.p.next'⎕WC'Button' '&Next'(5 220)(24 80)('Event' 'Select' 'next')}
4 make'ready' 'Button' '&Ready'('Event' 'Select' 'ready') ⋄ ready←{tell said} ⋄ _←lay 0""", {
        "1 ann Tab ␣ … rome Tab ␣ … 4": "ann rome"}),

    "rows go by buttons that are made anew with them, and by their letters": ("""1 make'find' 'Edit' '' ⋄ rows←'tea' 'milk' 'bread'
lay←{_←⎕EX⍣⍵⊢'f.p' ⋄ _←'f.p'⎕WC'SubForm'('Posn' 32 0)('Size' 60 400) ⋄ _←'f.p.last'⎕WC'Button' '&Last'(5 220)(24 80)('Event' 'Select' 'last') ⋄ 0⊣'f.p.first'⎕WC'Button' '&First'(5 10)(24 200)('Event' 'Select' 'first')}
first←{rows↓⍨←1 ⋄ lay 1} ⋄ last←{rows↓⍨←¯1 ⋄ lay 1} ⋄ _←lay 0
4 make'done' 'Button' 'Done'('Event' 'Select' 'done') ⋄ done←{tell rows,⊂'found',f.find.Text}""", {
        "2 … l … 4": "milk found"}),

    "a button opens a window beside its form, and goes off": ("""1 make'name' 'Edit' 'ann'
2 make'more' 'Button' 'More'('Event' 'Select' 'more') ⋄ more←{_←'f.w'⎕WC'Form' 'Notes'('Coord' 'Pixel')('Posn' 400 50)('Size' 90 400) ⋄ _←'f.w.text'⎕WC'Edit' ''(10 10)(24 200) ⋄ f.more.Active←0}
4 make'done' 'Button' 'Done'('Event' 'Select' 'done') ⋄ done←{tell f.name.Text('noted',f.w.text.Text)}""", {
        "1 End 2 ?Notes … 3 bob 4": "annbob noted"}),

    "a card is locked until it is to be changed": ("""1 make'find' 'Edit' ''
2 make'change' 'Button' 'Change'('Event' 'Select' 'change') ⋄ change←{f.name.ReadOnly←0 ⋄ f.town.Active←1 ⋄ f.change.Active←0}
3 make'name' 'Edit' 'ann'('ReadOnly' 1)
4 make'town' 'Edit' 'Rome'('Active' 0)
5 make'save' 'Button' 'Save'('Event' 'Select' 'save') ⋄ save←{tell f.(find name town).Text}""", {
        "1 an 2 bob Tab oslo 5": "an bob oslo"}),

    "an order's lines are made anew when one is added": ("""1 make'name' 'Edit' 'ann'
lines←{_←⎕EX⍣⍵⊢'f.p' ⋄ _←'f.p'⎕WC'SubForm'('Posn' 32 0)('Size' 60 400) ⋄ 0⊣'f.p.what'⎕WC'Edit' ''(5 10)(24 200)} ⋄ _←lines 0
4 make'more' 'Button' 'More'('Default' 1)('Event' 'Select' 'more') ⋄ more←{lines 1}
5 make'again' 'Button' '&Again'('Event' 'Select' 'again') ⋄ again←{lines 0}
6 make'done' 'Button' 'Done'('Event' 'Select' 'done') ⋄ done←{tell f.name.Text f.p.what.Text}""", {
        "2 tea Return milk 6": "ann milk",
        "2 tea alt+a milk 6": "ann milk"}),

    "a line is read anew by the button beside it, or in a thread": ("""1 make'name' 'Edit' 'ann'
lay←{_←⎕EX⍣⍵⊢'f.p' ⋄ _←'f.p'⎕WC'SubForm'('Posn' 32 0)('Size' 60 400) ⋄ _←⎕DL 0.3×⍵ ⋄ _←'f.p.what'⎕WC'Edit' ''(5 10)(24 200) ⋄ 0⊣'f.p.read'⎕WC'Button' 'Read'(5 220)(24 80)('Event' 'Select' 'read')}
read←{f.name.Text,←'+' ⋄ lay 1} ⋄ _←lay 0
4 make'later' 'Button' '&Later'('Event' 'Select' 'later') ⋄ later←{0⊣lay&1}
5 make'done' 'Button' 'Done'('Event' 'Select' 'done') ⋄ done←{tell f.name.Text f.p.what.Text}""", {
        "2 tea Tab ␣ … … ␣ … … 5": "ann++",
        "2 tea alt+l milk … … 5": "ann milk"}),

    "a note is written on when the panel of its buttons is off": ("""1 make'name' 'Edit' 'ann'
2 make'note' 'Edit' ''
'f.p'⎕WC'SubForm'('Posn' 62 0)('Size' 30 400) ⋄ 'f.p.save'⎕WC'Button' 'Save'(2 10)(24 80)('Event' 'Select' 'save') ⋄ save←{f.p.Active←0}
5 make'done' 'Button' 'Done'('Event' 'Select' 'done') ⋄ done←{tell f.(name note).Text}""", {
        "2 tea Tab ␣ … milk 5": "ann teamilk"}),

    "a form's next page is made in place of the first": ("""1 make'name' 'Edit' 'ann'
lay←{_←'f.p'⎕WC'SubForm'('Posn' 32 0)('Size' 60 400) ⋄ 0⊣('f.p.',⍵)⎕WC'Edit' 'old'(5 10)(24 200)} ⋄ _←lay'land'
4 make'next' 'Button' '&Next'('Default' 1)('Event' 'Select' 'next') ⋄ next←{_←⎕EX'f.p' ⋄ lay'town'}
5 make'done' 'Button' 'Done'('Event' 'Select' 'done') ⋄ done←{tell f.name.Text f.p.town.Text}""", {
        "2 x Return rome 5": "ann rome"}),

    "a table is read anew": ("""1 make'name' 'Edit' 'ann'
read←{_←⎕EX'f.t' ⋄ _←'f.t'⎕WC'Grid'(1 1⍴⊂'')(32 10)(60 300)('TitleHeight' 0)('TitleWidth' 0)('CellWidths' 290) ⋄ _←'f.t.e'⎕WC'Edit' ⋄ 0⊣f.t.Input←'f.t.e'} ⋄ _←read 0
5 make'read' 'Button' '&Read'('Event' 'Select' 'read')
6 make'done' 'Button' '&Done'('Event' 'Select' 'done') ⋄ done←{tell f.name.Text(⊃f.t.Values)}""", {
        "2 tea alt+r … milk alt+d": "ann milk"}),

    "F4 or Tab completes a number in a table, also to the one that was there": (
        """'f.t'⎕WC'Grid'(1 1⍴4711)(2 10)(60 300)('TitleHeight' 0)('TitleWidth' 0)('CellWidths' 290)
'f.t.e'⎕WC'Edit' ⋄ f.t.Input←'f.t.e' ⋄ f.t.onGridKeyPress←'key' ⋄ key←{(⊂3⊃⍵)∊'F4' 'HT':0⊣f.t.RowChange 1 4711 ⋄ 1}
5 make'done' 'Button' '&Done'('Event' 'Select' 'done') ⋄ done←{tell⊂⍕⊃f.t.Values}""", {
        "1 47 F4 alt+d": "4711",
        "1 47 Tab alt+d": "4711"}),

    "a table is refreshed at each key": (
        """'f.t'⎕WC'Grid'(1 1⍴4711)(2 10)(60 300)('TitleHeight' 0)('TitleWidth' 0)('CellWidths' 290)
'f.t.e'⎕WC'Edit' ⋄ f.t.Input←'f.t.e' ⋄ f.t.onGridKeyPress←'key' ⋄ key←{1⊣f.t.RowChange 1 4711}
5 make'done' 'Button' '&Done'('Event' 'Select' 'done') ⋄ done←{tell⊂⍕⊃f.t.Values}""", {
        "1 47 Home alt+d": "47"}),

    "a file is renamed, and its folder read anew": ("""1 make'files' 'ListView'('aa' 'bb' 'cc' 'dd')('View' 'Report')('Header' 0)('EditLabels' 1)('Event' 'EndEditLabel' 'named')
named←{f.files.Items←(⊂∘⍋⌷⊢)⍵[4]@(3⊃⍵)⊢f.files.Items}
3 make'done' 'Button' 'Done'('Event' 'Select' 'done') ⋄ done←{tell f.files.Items}""", {
        "1 Down F2 zz Return 3": "aa cc dd zz"}),

    "a record is to be kept after all": ("""1 make'names' 'List'('ann' 'bob')('SelItems'(1 0))('Event' 'KeyPress' 'key')
key←{'DI'≢3⊃⍵:1 ⋄ _←'q'⎕WC'MsgBox' 'Sure' 'Delete it?' 'Query'('Btns' 'Yes' 'No')('Event'('MsgBtn1' 'MsgBtn2')1) ⋄ 0⊣tell⊂2⊃⎕DQ'q'}""", {
        "1 Delete ?Sure Right Return … Return": "MsgBtn2",
        "1 Delete ?Sure Tab ␣ … ␣ … … Escape": "MsgBtn2"}),

    "notes are saved in a new file by a box that doesn't say what for": ("""1 make'save' 'Button' 'Save'('Event' 'Select' 'save')
save←{_←'b'⎕WC'FileBox' 'Notes'('Event'('FileBoxOK' 'FileBoxCancel')1) ⋄ 0⊣tell⊂2⊃⎕NPARTS 3⊃⎕DQ'b'}""", {
        "1 ?Notes new.txt Return": "new"}),

    "a table is saved in another folder": ("""1 make'save' 'Button' 'Save'('Event' 'Select' 'save')
save←{_←'b'⎕WC'FileBox' 'Table'('File' 'new.csv')('FileMode' 'Write')('Event'('FileBoxOK' 'FileBoxCancel')1) ⋄ 0⊣tell⊂2⊃⎕NPARTS 3⊃⎕DQ'b'}""", {
        "1 ?Table .. Return … Return": "new",
        "1 ?Table .. Return … shift+Tab cake.csv Return": "cake"}),

    "an x ends a code, and he types on before he has seen that": ("""1 make'code' 'Edit' ''('Event' 'KeyPress' 'key')
key←{'x'≢⊃3⊃⍵:1 ⋄ f.code.Active←0 ⋄ 1}
2 make'name' 'Edit' ''
3 make'done' 'Button' 'Done'('Event' 'Select' 'done') ⋄ done←{tell f.(name code).Text}""", {
        "1 abxcd 3": " ab"}),

    "a cashier scans codes": ("""1 make'code' 'Edit' ''('Event' 'KeyPress' 'key') ⋄ codes←⍬
key←{'ER'≢3⊃⍵:1 ⋄ codes,←⊂f.code.Text ⋄ 0⊣f.code.Text←''}
2 make'done' 'Button' 'Done'('Event' 'Select' 'done') ⋄ done←{tell codes}""", {
        "1 4006381 Return 7610400 Return 2": "4006381 7610400"}),
}


class EverydayForms(DesktopTest):
    def use(self, home, what):
        """At 20 keys a second."""
        for word in what.split():
            if word == "…":
                time.sleep(0.3)
            elif word.startswith("?"):
                self.desktop.window(word[1:])
            elif re.fullmatch(r"\d", word):
                self.desktop.click(home, 190, 22 + 30 * (int(word) - 1))
            elif re.match(r"[A-Z␣]|\w+\+", word):
                self.desktop.do("key", word.replace("␣", "space"), "sleep", 0.05)
            else:
                self.desktop.do("type", "--delay", 50, word)

    def test_each_has_in_the_end_what_its_user_meant(self):
        for program, (lines, uses) in USES.items():
            for what, meant in uses.items():
                with self.subTest(program, what=what):
                    self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
                    self.say(FORM, lines)
                    self.use(self.served_form("Home"), what)
                    self.assertEqual(self.expect(self.session, "told"), f"told {meant}")
                    self.session.kill()


class EverydaySession(SessionDesktopTest):
    def test_its_red_button_ends_a_callback_that_computes_for_ever(self):
        window = self.open()
        self.enter("'f'⎕WC'Form' 'Home'(70 70)(20 20) ⋄ 'f.a'⎕WC'Button' '&Go'('Event' 'Select' 'go') ⋄ ⎕FX'go m' ':While 1' ':EndWhile' ⋄ ⎕DQ'f'")
        self.desktop.window("Home")
        before = seconds_used(self.session)
        self.desktop.keys("alt+g")
        until(lambda: seconds_used(self.session) > before + 0.5, "the callback")
        self.desktop.keys("x")
        self.desktop.click(window, 92, 35)
        self.sees("\ngo[")
