// Controls of Windows Forms in windows of the interpreter. Nothing but this file names their types, and none of it is
// loaded before the first control: Windows Forms need not be there.
using System;
using System.Collections.Generic;
using System.ComponentModel;
using System.Drawing;
using System.Linq;
using System.Reflection;
using System.Runtime.InteropServices;
using System.Windows.Forms;

namespace Zalvor {

enum ControlNote { GotFocus, CanTakeFocus, CannotTakeFocus }  // the interpreter numbers them alike

// To a control it is what a form would be: its look, its focus, and a context for its data.
sealed class ControlPlace : ContainerControl {
    public static readonly List<KeyValuePair<Control, ControlNote>> Notes = new List<KeyValuePair<Control, ControlNote>>();

    readonly Control control;
    readonly Control rest = new Control { TabStop = false, Size = Size.Empty };  // has the focus when the control hasn't

    public ControlPlace(Control control) {
        this.control = control;
        Controls.Add(control);
        Controls.Add(rest);
        control.Enter += delegate { if (Zalvor.Controls.AreServed) Note(ControlNote.GotFocus); };  // else the interpreter knows
        control.EnabledChanged += delegate { NoteWhetherItCan(); };
        control.VisibleChanged += delegate { NoteWhetherItCan(); };
    }

    void Note(ControlNote what) { Notes.Add(new KeyValuePair<Control, ControlNote>(control, what)); }
    void NoteWhetherItCan() { Note(control.Enabled && control.Visible ? ControlNote.CanTakeFocus : ControlNote.CannotTakeFocus); }

    public void LetGo() { rest.Focus(); }

    protected override bool ProcessDialogKey(Keys pressed) {  // those that it leaves alone are the interpreter's
        var button = ActiveControl as IButtonControl;
        if (pressed == Keys.Enter && button != null) {
            button.PerformClick();
            return true;
        }
        Keys key = pressed & Keys.KeyCode;
        return (key < Keys.Left || key > Keys.Down) && base.ProcessDialogKey(pressed);
    }
}

// The interpreter gets all keys, and hands over those for a control.
static class ControlKeys {
    enum Message { KeyDown = 0x100, KeyUp, Character }
    delegate void Procedure(ref System.Windows.Forms.Message message);

    static System.Windows.Forms.Message Make(Control to, Message what, int code) {
        return System.Windows.Forms.Message.Create(to.Handle, (int)what, (IntPtr)code, (IntPtr)1);
    }
    public static void Send(Control to, System.Windows.Forms.Message message) {
        ((Procedure)Delegate.CreateDelegate(typeof(Procedure), to, "WndProc"))(ref message);
    }
    static void Send(Control to, Message what, int code) { Send(to, Make(to, what, code)); }

    // Who has the focus in .NET: a part of the control, or what has dropped from it.
    static readonly Func<IntPtr> focus = (Func<IntPtr>)Delegate.CreateDelegate(typeof(Func<IntPtr>), Hidden("XplatUI").GetMethod("GetFocus", hidden));

    // Mono's own record, by which everybody asks for Shift, Ctrl and Alt.
    static readonly byte[] held = FindHeldKeys();
    static byte[] FindHeldKeys() {
        object keyboard = Hidden("XplatUIX11").GetField("Keyboard", hidden).GetValue(null);
        return (byte[])keyboard.GetType().GetField("key_state_table", hidden).GetValue(keyboard);
    }

    const BindingFlags hidden = BindingFlags.Instance | BindingFlags.Static | BindingFlags.NonPublic;
    static Type Hidden(string name) { return typeof(Control).Assembly.GetType("System.Windows.Forms." + name); }

    static void Hold(Keys key, bool pressed) { held[(int)key] = (byte)(pressed ? 0x80 : 0); }
    static Control Receiver(object control, Keys pressed) {
        Hold(Keys.ShiftKey, (pressed & Keys.Shift) != 0);
        Hold(Keys.ControlKey, (pressed & Keys.Control) != 0);
        Hold(Keys.Menu, (pressed & Keys.Alt) != 0);
        return Control.FromHandle(focus()) ?? (Control)control;
    }

    // Before the form looks at it. True: it was meant for the control.
    public static bool Offer(object control, Keys pressed, string text) {
        Control receiver = Receiver(control, pressed);
        System.Windows.Forms.Message message = Make(receiver, Message.KeyDown, (int)(pressed & Keys.KeyCode));
        PreProcessControlState state = receiver.PreProcessControlMessage(ref message);
        if (state == PreProcessControlState.MessageNeeded) Press(control, pressed, text);
        return state != PreProcessControlState.MessageNotNeeded;
    }

    public static void Press(object control, Keys pressed, string text) {
        Control receiver = Receiver(control, pressed);
        bool types = true;
        KeyEventHandler last = (sender, press) => types = !press.SuppressKeyPress;
        receiver.KeyDown += last;
        Send(receiver, Message.KeyDown, (int)(pressed & Keys.KeyCode));
        receiver.KeyDown -= last;
        if (types) foreach (char typed in text) Send(receiver, Message.Character, typed);
    }

    public static void Release(object control, Keys released) {
        Send(Receiver(control, released), Message.KeyUp, (int)(released & Keys.KeyCode));
    }
}

// A click must not overtake the keys that were typed before it: it waits until the interpreter has looked for these.
sealed class Clicks : IMessageFilter {
    const int firstOfMouse = 0x200, lastOfMouse = 0x20D;
    static readonly int[] presses = { 0x201, 0x203, 0x204, 0x206, 0x207, 0x209, 0x20B, 0x20D };  // of each button, once or twice

    readonly List<System.Windows.Forms.Message> held = new List<System.Windows.Forms.Message>();
    public bool AreHeld { get { return held.Count != 0; } }

    public bool PreFilterMessage(ref System.Windows.Forms.Message message) {
        bool isOfMouse = message.Msg >= firstOfMouse && message.Msg <= lastOfMouse;
        bool waits = Controls.AreServed && isOfMouse && (AreHeld || presses.Contains(message.Msg));
        if (waits) held.Add(message);
        return waits;
    }

    public void Release() {
        System.Windows.Forms.Message[] all = held.ToArray();
        held.Clear();
        foreach (System.Windows.Forms.Message each in all) {
            Control receiver = Control.FromHandle(each.HWnd);  // it may have gone
            if (receiver != null) ControlKeys.Send(receiver, each);
        }
    }
}

static class Controls {
    [DllImport("libX11.so.6")] static extern int XConnectionNumber(IntPtr display);

    public static bool AreServed;

    // In the order in which the interpreter numbers them.
    static readonly KnownColor[] systemColours = {
        KnownColor.ScrollBar, KnownColor.Desktop, KnownColor.ActiveCaption, KnownColor.InactiveCaption, KnownColor.Menu, KnownColor.Window,
        KnownColor.WindowFrame, KnownColor.MenuText, KnownColor.WindowText, KnownColor.ActiveCaptionText, KnownColor.ActiveBorder,
        KnownColor.InactiveBorder, KnownColor.AppWorkspace, KnownColor.Highlight, KnownColor.HighlightText, KnownColor.Control,
        KnownColor.ControlDark, KnownColor.GrayText, KnownColor.ControlText, KnownColor.InactiveCaptionText, KnownColor.ControlLightLight,
        KnownColor.ControlDarkDark, KnownColor.ControlLight, KnownColor.InfoText, KnownColor.Info };

    // With the colours of all other windows. Mono has no door for that; without its table they stay as they are.
    static bool isReady;
    public static void GetReady(int[] colours) {
        if (isReady) return;
        isReady = true;
        Application.AddMessageFilter(clicks);
        Color now = SystemColors.Control;  // the table is there from then on
        Type known = typeof(Color).Assembly.GetType("System.Drawing.KnownColorTable");
        FieldInfo field = known == null ? null : known.GetField("s_colorTable", BindingFlags.Static | BindingFlags.NonPublic);
        var table = field == null ? null : field.GetValue(null) as int[];
        for (int i = 0; now.ToArgb() != 0 && table != null && i < systemColours.Length; ++i) table[(int)systemColours[i]] = colours[i];
    }

    // What holds its value, for whoever gives it one: a Text, or whatever the control names.
    public static string ValueProperty(object control) {
        var named = (DefaultBindingPropertyAttribute)Attribute.GetCustomAttribute(control.GetType(), typeof(DefaultBindingPropertyAttribute));
        return named == null || named.Name == null ? "Text" : named.Name;
    }

    // Its window. Controls of one form that show the same data stand at the same row.
    public static int Open(object given, object neighbour) {
        var control = given as Control;
        if (control == null) throw new AplError(AplError.Domain);
        var place = new ControlPlace(control);
        if (neighbour != null) place.BindingContext = PlaceOf(neighbour).BindingContext;
        place.Show();
        place.LetGo();
        return place.Handle.ToInt32();
    }

    static ControlPlace PlaceOf(object control) { return (ControlPlace)((Control)control).Parent; }

    // On which the input of all controls comes.
    public static int Connection() {
        Type driver = typeof(Control).Assembly.GetType("System.Windows.Forms.XplatUIX11");
        FieldInfo display = driver.GetField("DisplayHandle", BindingFlags.Static | BindingFlags.NonPublic);
        return XConnectionNumber((IntPtr)display.GetValue(null));
    }

    public static void Size(object control, int width, int height) {
        PlaceOf(control).SetBounds(0, 0, width, height);
        ((Control)control).SetBounds(0, 0, width, height);
    }

    public static void Dress(object control, string face, float pixels, FontStyle style, Color ink, Color ground) {
        ControlPlace place = PlaceOf(control);
        place.Font = FontFor(face, pixels, style);
        place.ForeColor = ink;
        place.BackColor = ground;
    }

    // Mono leaves out texts, such as the days of a calendar, in fonts whose lines are higher than they say.
    static Font FontFor(string face, float pixels, FontStyle style) {
        const float step = 0.25f, most = 2;
        using (var picture = new Bitmap(1, 1))
        using (Graphics graphics = Graphics.FromImage(picture))
            for (float size = pixels; size <= pixels + most; size += step) {
                var font = new Font(face, size, style, GraphicsUnit.Pixel);
                if (graphics.MeasureString("0", font).Height <= font.Height) return font;
            }
        return new Font(face, pixels, style, GraphicsUnit.Pixel);
    }

    public static void Focus(object control) { During(false, delegate { ((Control)control).Focus(); }); }
    public static void LetGo(object control) { During(false, PlaceOf(control).LetGo); }

    public static void Close(object control) { PlaceOf(control).Dispose(); }

    static void During(bool service, Action action) {
        bool before = AreServed;
        AreServed = service;
        try { action(); } finally { AreServed = before; }
    }

    static readonly Clicks clicks = new Clicks();
    public static bool AreWaiting { get { return clicks.AreHeld; } }

    public static KeyValuePair<Control, ControlNote>[] Serve(bool withHeldClicks) {
        During(true, delegate {
            if (withHeldClicks) clicks.Release();
            Application.DoEvents();
        });
        var notes = ControlPlace.Notes.ToArray();
        ControlPlace.Notes.Clear();
        return notes;
    }
}

// How the interpreter asks for all that.
static class ControlOperations {
    static int Number(ref Reader from) { return Convert.ToInt32(from.Value().Value); }

    public static bool Run(Operation operation, ref Reader from, ref Writer to) {
        switch (operation) {
        case Operation.OpenControl: {  // the control, another one of its form or nothing, the system's colours
            object control = from.Target();
            Given neighbour = from.Value();
            Controls.GetReady(from.Values().Select(c => Convert.ToInt32(c.Value)).ToArray());
            to.Value(Controls.Open(control, neighbour.Value));
            to.Value(Controls.Connection());
            to.Text(Controls.ValueProperty(control));
            return true;
        }
        case Operation.SizeControl: Controls.Size(from.Target(), Number(ref from), Number(ref from)); return true;
        case Operation.DressControl:
            Controls.Dress(from.Target(), from.Text(), Number(ref from), (FontStyle)Number(ref from), Color.FromArgb(Number(ref from)), Color.FromArgb(Number(ref from)));
            return true;
        case Operation.FocusControl: Controls.Focus(from.Target()); return true;
        case Operation.LeaveControl: Controls.LetGo(from.Target()); return true;
        case Operation.CloseControl: Controls.Close(from.Target()); return true;
        case Operation.OfferKey: to.Value(ControlKeys.Offer(from.Target(), (Keys)Number(ref from), from.Text())); return true;
        case Operation.PressKey: ControlKeys.Press(from.Target(), (Keys)Number(ref from), from.Text()); return true;
        case Operation.ReleaseKey: ControlKeys.Release(from.Target(), (Keys)Number(ref from)); return true;
        case Operation.ServeControls: {
            var notes = Controls.Serve(Number(ref from) != 0);
            to.Value(notes.Length);
            foreach (var each in notes) { to.Object(each.Key); to.Value((int)each.Value); }
            to.Value(Controls.AreWaiting);
            return true;
        }
        default: return false;
        }
    }
}

}
