// Controls of Windows Forms in windows of the interpreter. Nothing but this file and ControlInput.cs names their types, and
// none of both is loaded before the first control: Windows Forms need not be there.
using System;
using System.Collections.Generic;
using System.ComponentModel;
using System.Drawing;
using System.IO;
using System.Linq;
using System.Reflection;
using System.Runtime.InteropServices;
using System.Text;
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

    public void TakeFocus(bool backwards) {  // in its first part, or in its last one; but a click has chosen one
        if (control.ContainsFocus) return;
        if (SelectNextControl(null, !backwards, true, true, false)) FocusChosen();
        else control.Focus();
    }
    void FocusChosen() {  // a form would do it
        Control chosen = ActiveControl;
        while (chosen is ContainerControl && ((ContainerControl)chosen).ActiveControl != null) chosen = ((ContainerControl)chosen).ActiveControl;
        if (chosen != null) chosen.Focus();  // a handler may have closed it
    }
    public void LetGo() {
        if (ContainsFocus) rest.Focus();
        else ActiveControl = rest;  // a click has given the focus to another one
    }

    public bool Answers(char letter) {
        Control before = ActiveControl;
        bool answers = ProcessMnemonic(letter);
        if (ActiveControl != before) FocusChosen();
        return answers;
    }

    protected override bool ProcessTabKey(bool forward) {
        bool moves = base.ProcessTabKey(forward);
        if (moves) FocusChosen();
        return moves;
    }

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

// Mono measures texts for the dots to the inch that the desktop names, but draws them for 96. It looks once, when it first
// draws or measures, and that may be in the constructor of the first control.
static class ScreenDots {
    const string variable = "XENVIRONMENT";  // a file that goes before the desktop's word

    public static void MeasureAsDrawn() {
        string before = Environment.GetEnvironmentVariable(variable), file = Path.GetTempFileName();
        try {
            File.WriteAllText(file, "Xft.dpi: 96\n");
            Environment.SetEnvironmentVariable(variable, file);
            using (var picture = new Bitmap(1, 1)) Graphics.FromImage(picture).Dispose();
        } finally {
            Environment.SetEnvironmentVariable(variable, before);
            File.Delete(file);
        }
    }
}

// Mono takes the address of a text for a truth value, and complains when that ends in zeros.
sealed class ErrorsButOne : TextWriter {
    const string unfounded = "Could not set X locale modifiers";
    readonly TextWriter all;
    public ErrorsButOne(TextWriter all) { this.all = all; }
    public override Encoding Encoding { get { return all.Encoding; } }
    public override void Write(char one) { all.Write(one); }
    public override void Write(string text) { all.Write(text); }
    public override void WriteLine(string text) { if (text != unfounded) all.WriteLine(text); }
}

static class Controls {
    [DllImport("libX11.so.6")] static extern int XConnectionNumber(IntPtr display);
    [DllImport("libX11.so.6")] static extern int XSync(IntPtr display, bool discards);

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
        if (named == null || named.Name == null) return "Text";
        return named.Name == "CheckState" ? "Checked" : named.Name;  // a number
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
    public static int Connection() { return XConnectionNumber(MonoForms.Display); }

    public static void Size(object control, int width, int height) {
        PlaceOf(control).SetBounds(0, 0, width, height);
        ((Control)control).SetBounds(0, 0, width, height);
    }

    public static void Dress(object control, string face, float pixels, FontStyle style, Color ink, Color ground) {
        ControlPlace place = PlaceOf(control);
        Font before = place.Font;
        place.Font = FontFor(face, pixels, style);
        if (control is DataGridView) DressCells((DataGridView)control, before, place.Font);
        place.ForeColor = ink;
        place.BackColor = ground;
    }

    // In Mono they keep the font that the grid was made with.
    static void DressCells(DataGridView grid, Font before, Font now) {
        foreach (DataGridViewCellStyle style in new[] { grid.DefaultCellStyle, grid.ColumnHeadersDefaultCellStyle, grid.RowHeadersDefaultCellStyle })
            if (style.Font == null || style.Font.Equals(before)) style.Font = now;
        int taller = now.Height - before.Height;
        grid.RowTemplate.Height += taller;
        grid.ColumnHeadersHeight += taller;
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

    public static void Focus(object control, bool backwards) { During(false, delegate { PlaceOf(control).TakeFocus(backwards); }); }
    public static bool Answers(object control, char letter) {
        bool answers = false;
        During(true, delegate { answers = PlaceOf(control).Answers(letter); });
        return answers;
    }
    public static void LetGo(object control) { During(false, PlaceOf(control).LetGo); }

    public static void Close(object control) { PlaceOf(control).Dispose(); }

    static void During(bool service, Action action) {
        bool before = AreServed;
        AreServed = service;
        try { action(); } finally { AreServed = before; }
    }

    static readonly Clicks clicks = new Clicks();
    public static int FirstClick { get { return clicks.First; } }

    public static KeyValuePair<Control, ControlNote>[] Serve(bool withClick) {
        During(true, delegate {
            if (withClick) {
                XSync(MonoForms.Display, false);  // the interpreter may have heard of it sooner
                Application.DoEvents();
                clicks.ReleaseFirst();
            }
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
        case Operation.FocusControl: Controls.Focus(from.Target(), Number(ref from) != 0); return true;
        case Operation.LeaveControl: Controls.LetGo(from.Target()); return true;
        case Operation.CloseControl: Controls.Close(from.Target()); return true;
        case Operation.OfferKey: to.Value(ControlKeys.Offer(from.Target(), (Keys)Number(ref from), from.Text())); return true;
        case Operation.PressKey: ControlKeys.Press(from.Target(), (Keys)Number(ref from), from.Text()); return true;
        case Operation.ReleaseKey: ControlKeys.Release(from.Target(), (Keys)Number(ref from)); return true;
        case Operation.OfferLetter: to.Value(Controls.Answers(from.Target(), from.Text()[0])); return true;
        case Operation.ServeControls: {
            var notes = Controls.Serve(Number(ref from) != 0);
            to.Value(notes.Length);
            foreach (var each in notes) { to.Object(each.Key); to.Value((int)each.Value); }
            to.Value(Controls.FirstClick);
            return true;
        }
        default: return false;
        }
    }
}

}
