// A call may wait in a message loop of Windows Forms: for a dialog, in Application.Run. Mono forgets what a handler throws
// there, or leaves the loop behind. So a failure ends the loop properly, and comes out of the call that waited.
using System;
using System.Diagnostics;
using System.Linq;
using System.Linq.Expressions;
using System.Reflection;
using System.Runtime.ExceptionServices;
using System.Threading;
using System.Windows.Forms;

namespace Zalvor {

static class MessageLoops {  // names no type of Windows Forms, which need not be installed
    sealed class State {
        public Exception Failure;
        public object Outer;  // the loop in which APL made its latest call
    }
    [ThreadStatic] static State now;

    static Func<object> findLatest;  // of the running thread; null: Windows Forms isn't loaded
    static Action endLatest;
    static Func<Thread, Action, bool> runWithin;  // the loop of a thread, if one runs there

    public static void Watch(Func<object> find, Action end, Func<Thread, Action, bool> run) {
        findLatest = find;
        endLatest = end;
        runWithin = run;
    }

    // For any thread. False: that one doesn't wait in any.
    public static bool Interrupt(Thread thread, Func<bool> isStillWanted) {
        return runWithin != null && runWithin(thread, () => { if (isStillWanted()) End(new AplError(AplError.Interrupt)); });
    }

    // Whether the loop itself runs the latest delegate, as somebody has asked with BeginInvoke: he won't look for an error.
    // A call of APL on another thread that still runs has used Invoke, and waits for it.
    public static bool IsPosted() {
        StackFrame caller = new StackTrace().GetFrames().FirstOrDefault(frame => {
            Type type = frame.GetMethod().DeclaringType;
            return type != null && type.Assembly != typeof(object).Assembly && type.Assembly != typeof(MessageLoops).Assembly;
        });
        return caller != null && caller.GetMethod().Name == "ExecutionCallback" && !Job.IsAwaitedElsewhere();
    }

    // False: the call doesn't wait in any.
    public static bool End(Exception because) {
        object latest = findLatest == null ? null : findLatest();
        if (latest == null || now != null && now.Outer == latest) return false;
        now = now ?? new State();
        if (now.Failure != null) return true;  // it is about to end
        now.Failure = because;
        endLatest();
        return true;
    }

    public static void ThrowFailure() {
        if (now == null || now.Failure == null) return;
        Exception thrown = now.Failure;
        now.Failure = null;
        ExceptionDispatchInfo.Capture(thrown).Throw();
    }

    public static void ForgetFailure() { if (now != null) now.Failure = null; }

    // Calls of APL may wait in loops of their own. What was before.
    public static object EnterApl() {
        State before = now;
        if (findLatest != null) now = new State { Outer = findLatest() };
        return before;
    }
    public static void LeaveApl(object before) { now = (State)before; }
}

static class FormLoops {
    const BindingFlags hidden = BindingFlags.Static | BindingFlags.NonPublic;
    static readonly MethodInfo quit = typeof(Form).Assembly.GetType("System.Windows.Forms.XplatUI").GetMethod("PostQuitMessage", hidden | BindingFlags.Public);
    static readonly Func<ApplicationContext> latest = Expression.Lambda<Func<ApplicationContext>>(Expression.Property(
        Expression.Property(null, typeof(Application).GetNestedType("MWFThread", BindingFlags.NonPublic), "Current"), "Context")).Compile();

    const BindingFlags ofForm = BindingFlags.Instance | BindingFlags.NonPublic;
    static readonly FieldInfo closing = typeof(Form).GetField("closing", ofForm), closeRaised = typeof(Form).GetField("close_raised", ofForm);
    static readonly MethodInfo raiseClosed = typeof(Form).GetMethod("FireClosedEvents", ofForm);

    public static void Watch() {
        MessageLoops.Watch(latest, End, RunWithin);
        Application.ThreadException += delegate(object sender, ThreadExceptionEventArgs thrown) {
            if (!MessageLoops.End(thrown.Exception)) ExceptionDispatchInfo.Capture(thrown.Exception).Throw();
        };
    }

    static readonly FieldInfo context = typeof(Form).GetField("context", ofForm), creator = typeof(Control).GetField("creator_thread", ofForm);

    static bool RunWithin(Thread thread, Action work) {
        Form[] open;
        try { open = Application.OpenForms.Cast<Form>().ToArray(); } catch (InvalidOperationException) { return false; }  // it changes just now
        Form main = open.FirstOrDefault(form => form.IsHandleCreated && form.Visible && context.GetValue(form) != null && creator.GetValue(form) == thread);
        if (main != null) main.BeginInvoke(work);
        return main != null;
    }

    static void End() {
        Form main = latest().MainForm;
        if (main != null && main.Modal) EndDialog(main);
        else if (main != null || Application.MessageLoop) quit.Invoke(null, new object[] { 0 });
    }

    static void EndDialog(Form dialog) {
        dialog.DialogResult = DialogResult.Cancel;
        if ((bool)closing.GetValue(dialog)) return;
        closeRaised.SetValue(dialog, true);  // its handler of FormClosing has refused
        raiseClosed.Invoke(dialog, new object[] { CloseReason.None });  // which also gives the other forms back to the user
        closing.SetValue(dialog, true);
    }
}

}
