// How keys and clicks reach controls of Windows Forms.
using System;
using System.Collections.Generic;
using System.Drawing;
using System.Linq;
using System.Reflection;
using System.Windows.Forms;

namespace Zalvor {

// What Mono knows of the display, and keeps to itself.
static class MonoForms {
    const BindingFlags hidden = BindingFlags.Instance | BindingFlags.Static | BindingFlags.NonPublic;
    static Type Find(string name) { return typeof(Control).Assembly.GetType("System.Windows.Forms." + name); }
    static readonly Type general = Find("XplatUI"), driver = Find("XplatUIX11");

    delegate void Grab(out IntPtr holder, out bool isConfined, out Rectangle area);
    static readonly Grab grab = (Grab)Delegate.CreateDelegate(typeof(Grab), general.GetMethod("GrabInfo", hidden));
    static readonly Func<IntPtr> focus = (Func<IntPtr>)Delegate.CreateDelegate(typeof(Func<IntPtr>), general.GetMethod("GetFocus", hidden));

    public static Control HolderOfMouse {  // null: clicks are for what lies under them
        get {
            IntPtr holder;
            bool isConfined;
            Rectangle area;
            grab(out holder, out isConfined, out area);
            return Control.FromHandle(holder);
        }
    }
    public static Control HolderOfFocus { get { return Control.FromHandle(focus()); } }  // a part of a control, or what has dropped from it

    public static readonly byte[] HeldKeys = FindHeldKeys();  // by which everybody asks for Shift, Ctrl and Alt
    static byte[] FindHeldKeys() {
        object keyboard = driver.GetField("Keyboard", hidden).GetValue(null);
        return (byte[])keyboard.GetType().GetField("key_state_table", hidden).GetValue(keyboard);
    }

    public static IntPtr Display { get { return (IntPtr)driver.GetField("DisplayHandle", hidden).GetValue(null); } }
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

    static void Hold(Keys key, bool pressed) { MonoForms.HeldKeys[(int)key] = (byte)(pressed ? 0x80 : 0); }
    static Control Receiver(object control, Keys pressed) {
        Hold(Keys.ShiftKey, (pressed & Keys.Shift) != 0);
        Hold(Keys.ControlKey, (pressed & Keys.Control) != 0);
        Hold(Keys.Menu, (pressed & Keys.Alt) != 0);
        return MonoForms.HolderOfFocus ?? (Control)control;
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
    static readonly int[] presses = { 0x201, 0x203, 0x204, 0x206, 0x207, 0x209, 0x20A, 0x20B, 0x20D };  // of each button, once or twice; the wheel

    readonly List<System.Windows.Forms.Message> held = new List<System.Windows.Forms.Message>();
    bool AreHeld { get { return held.Count != 0; } }
    int released;
    public int First { get { return AreHeld ? released + 1 : 0; } }  // its number, by which the interpreter asks whether it is still there

    // To Mono two presses at the same place in two controls are a double click, by which the second gets no focus.
    static readonly int[] secondPresses = { 0x203, 0x206, 0x209 };
    const int toFirst = -2;
    IntPtr pressedLast;
    void TellDoubleClick(ref System.Windows.Forms.Message message) {
        if (!presses.Contains(message.Msg)) return;
        if (secondPresses.Contains(message.Msg) && message.HWnd != pressedLast) message.Msg += toFirst;
        pressedLast = message.HWnd;
    }

    public bool PreFilterMessage(ref System.Windows.Forms.Message message) {
        TellDoubleClick(ref message);
        bool isOfMouse = message.Msg >= firstOfMouse && message.Msg <= lastOfMouse;
        bool waits = Controls.AreServed && isOfMouse && (AreHeld || presses.Contains(message.Msg));
        if (waits) held.Add(message);
        return waits;
    }

    public void ReleaseFirst() {  // with what the mouse did until the next
        int count = held.Count == 0 ? 0 : 1 + held.Skip(1).TakeWhile(m => !presses.Contains(m.Msg)).Count();
        List<System.Windows.Forms.Message> first = held.GetRange(0, count);
        held.RemoveRange(0, count);
        if (count != 0) ++released;
        foreach (System.Windows.Forms.Message each in first) {
            Control under = Control.FromHandle(each.HWnd);  // it may have gone
            if (under != null) Send(under, each);
        }
    }

    // What an earlier one has opened may hold the mouse by now.
    static void Send(Control under, System.Windows.Forms.Message message) {
        Control receiver = MonoForms.HolderOfMouse ?? under;
        if (receiver != under) {
            int place = message.LParam.ToInt32();
            Point at = receiver.PointToClient(under.PointToScreen(new Point((short)place, place >> 16)));
            message.HWnd = receiver.Handle;
            message.LParam = (IntPtr)(at.Y << 16 | at.X & 0xFFFF);
        }
        ControlKeys.Send(receiver, message);
    }
}

}
