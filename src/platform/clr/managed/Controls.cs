// Controls of Windows Forms in windows of the interpreter. The assembly is known by reflection alone: it need not be
// there.
using System;
using System.ComponentModel;
using System.Reflection;
using System.Runtime.InteropServices;

namespace Zalvor {

static class Controls {
    [DllImport("libX11.so.6")] static extern int XConnectionNumber(IntPtr display);

    static Action serve;

    // What holds its value, for whoever gives it one: a Text, or whatever the control names.
    public static string ValueProperty(object control) {
        var named = (DefaultBindingPropertyAttribute)Attribute.GetCustomAttribute(control.GetType(), typeof(DefaultBindingPropertyAttribute));
        return named == null || named.Name == null ? "Text" : named.Name;
    }

    // Its window, and the connection on which its input comes.
    public static void Open(object control, out int window, out int connection) {
        Assembly forms = FormsOf(control.GetType());
        if (forms == null) throw new AplError(AplError.Domain);
        window = ((IntPtr)Ask(control, "Handle")).ToInt32();
        Type driver = forms.GetType("System.Windows.Forms.XplatUIX11");
        FieldInfo display = driver.GetField("DisplayHandle", BindingFlags.Static | BindingFlags.NonPublic);
        connection = XConnectionNumber((IntPtr)display.GetValue(null));
        serve = (Action)Delegate.CreateDelegate(typeof(Action), forms.GetType("System.Windows.Forms.Application").GetMethod("DoEvents"));
        control.GetType().GetMethod("Show", Type.EmptyTypes).Invoke(control, null);
    }

    static Assembly FormsOf(Type type) {  // null: it is no control
        while (type != null && type.FullName != "System.Windows.Forms.Control") type = type.BaseType;
        return type == null ? null : type.Assembly;
    }

    static object Ask(object control, string property) { return control.GetType().GetProperty(property).GetValue(control, null); }

    public static void Place(object control, int width, int height) {
        control.GetType().GetMethod("SetBounds", new[] { typeof(int), typeof(int), typeof(int), typeof(int) })
            .Invoke(control, new object[] { 0, 0, width, height });
    }

    public static void Focus(object control) { control.GetType().GetMethod("Focus").Invoke(control, null); }

    public static void Serve() { if (serve != null) serve(); }
}

}
