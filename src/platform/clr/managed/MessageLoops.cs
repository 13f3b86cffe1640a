// A call may wait in a message loop of Windows Forms: for a dialog, in Application.Run. Mono forgets what a handler throws
// there, or leaves the loop behind. So a failure ends the loop properly, and comes out of the call that waited.
using System;
using System.Collections.Generic;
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
        public object[] Dialogs = new object[0];  // that waited then
    }
    [ThreadStatic] static State now;

    static Func<object> findLatest;  // of the running thread; null: Windows Forms isn't loaded
    static Action endLatest;
    static Func<Thread, Action, bool> runWithin;  // the loop of a thread, if one runs there
    static Func<object[]> findDialogs;  // that wait on the running thread
    static Action<object, object[]> goBack;  // to a loop and its dialogs, from those that an abort has left behind

    public static void Watch(Func<object> find, Action end, Func<Thread, Action, bool> run, Func<object[]> dialogs, Action<object, object[]> back) {
        findLatest = find;
        endLatest = end;
        runWithin = run;
        findDialogs = dialogs;
        goBack = back;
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

    // After an abort: it may have come while a dialog opened, too early to end it properly.
    public static void Recover() {
        State here = now ?? new State();
        here.Failure = null;
        if (goBack != null) goBack(here.Outer, here.Dialogs);
    }

    // Calls of APL may wait in loops of their own. What was before.
    public static object EnterApl() {
        State before = now;
        if (findLatest == null) return before;
        now = new State { Outer = findLatest() };
        if (now.Outer != null) now.Dialogs = findDialogs();
        return before;
    }
    public static void LeaveApl(object before) { now = (State)before; }
}

static class FormLoops {
    const BindingFlags hidden = BindingFlags.Static | BindingFlags.NonPublic;
    static readonly MethodInfo quit = typeof(Form).Assembly.GetType("System.Windows.Forms.XplatUI").GetMethod("PostQuitMessage", hidden | BindingFlags.Public);
    static readonly Type threadType = typeof(Application).GetNestedType("MWFThread", BindingFlags.NonPublic);
    static readonly PropertyInfo currentThread = threadType.GetProperty("Current"), latestOfThread = threadType.GetProperty("Context");
    static readonly Func<ApplicationContext> latest =
        Expression.Lambda<Func<ApplicationContext>>(Expression.Property(Expression.Property(null, currentThread), latestOfThread)).Compile();

    const BindingFlags ofForm = BindingFlags.Instance | BindingFlags.NonPublic;
    static readonly FieldInfo closing = typeof(Form).GetField("closing", ofForm), closeRaised = typeof(Form).GetField("close_raised", ofForm),
        isModal = typeof(Form).GetField("is_modal", ofForm);
    static readonly MethodInfo raiseClosed = typeof(Form).GetMethod("FireClosedEvents", ofForm);

    public static void Watch() {
        MessageLoops.Watch(latest, End, RunWithin, () => Dialogs().ToArray(), GoBack);
        Application.ThreadException += delegate(object sender, ThreadExceptionEventArgs thrown) {
            if (!MessageLoops.End(thrown.Exception)) ExceptionDispatchInfo.Capture(thrown.Exception).Throw();
        };
    }

    static readonly FieldInfo context = typeof(Form).GetField("context", ofForm), creator = typeof(Control).GetField("creator_thread", ofForm);

    // A form that is opening just now will soon run its loop.
    static bool RunWithin(Thread thread, Action work) {
        Form[] open;
        try { open = Application.OpenForms.Cast<Form>().ToArray(); } catch (InvalidOperationException) { return true; }  // it changes just now
        Form main = open.FirstOrDefault(form => (form.Visible || form.Modal) && context.GetValue(form) != null && creator.GetValue(form) == thread);
        if (main != null && main.IsHandleCreated) main.BeginInvoke(work);
        return main != null;
    }

    static void End() {
        Form main = latest().MainForm;
        if (main != null && main.Modal) EndDialog(main);
        else if (main != null || Application.MessageLoop) quit.Invoke(null, new object[] { 0 });
    }

    static IEnumerable<Form> Dialogs() {  // one that opens just now isn't among the open forms yet
        Form newest = latest() == null ? null : latest().MainForm;
        return Application.OpenForms.Cast<Form>().Where(form => creator.GetValue(form) == Thread.CurrentThread)
            .Concat(new[] { newest }).Where(form => form != null && form.Modal).Distinct();
    }

    static void GoBack(object loop, object[] dialogs) {
        foreach (Form left in Dialogs().Except(dialogs.Cast<Form>()).ToArray()) {
            EndDialog(left);
            isModal.SetValue(left, false);
            left.Hide();
        }
        latestOfThread.SetValue(currentThread.GetValue(null), loop);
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
