// The user's interrupt ends whatever the interpreter's thread does here. Another thread asks for that.
using System.Threading;

namespace Zalvor {

static class Interrupts {
    public const int Outside = 0, Inside = 1, Ending = 2;  // outside: in APL too, which meets them itself
    static int state;
    static Thread interpreter;

    public static void WatchThisThread() { interpreter = Thread.CurrentThread; }
    static bool IsWatched { get { return Thread.CurrentThread == interpreter; } }

    // From now on the thread may be ended, or no longer. What was before.
    public static int Open() { return IsWatched ? Interlocked.Exchange(ref state, Inside) : Outside; }
    public static int Close() {
        if (!IsWatched) return Outside;
        int before = Interlocked.CompareExchange(ref state, Outside, Inside);
        if (before == Ending) Thread.Sleep(Timeout.Infinite);  // the exception is on its way, and must not come any later
        return before;
    }
    public static void Restore(int before) { if (IsWatched) Interlocked.Exchange(ref state, before); }

    public static void EndCall() {
        if (Interlocked.CompareExchange(ref state, Ending, Inside) == Inside) interpreter.Abort();
    }
}

}
