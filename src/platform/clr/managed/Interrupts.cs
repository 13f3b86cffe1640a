// An interrupt ends whatever a thread does here: the interpreter's own, or one that works for a thread of APL. Another
// thread asks for that.
using System;
using System.Collections.Generic;
using System.Threading;

namespace Zalvor {

sealed class Endable {
    const int outside = 0, inside = 1, ending = 2;  // outside: in APL too, which meets interrupts itself
    int state;
    readonly Thread thread = Thread.CurrentThread;
    public bool IsCurrent { get { return thread == Thread.CurrentThread; } }

    // From now on the thread may be ended, or no longer. What was before.
    public int Open() {
        asked = 0;
        ++call;
        return Interlocked.Exchange(ref state, inside);
    }
    public int Close() {
        int before = Interlocked.CompareExchange(ref state, outside, inside);
        if (before == ending) Thread.Sleep(Timeout.Infinite);  // the exception is on its way, and must not come any later
        return before;
    }
    public void Restore(int before) { Interlocked.Exchange(ref state, before); }

    // A message loop would be left behind with its dialog. It gets some time to end by itself.
    const int mostRequests = 10;
    int asked, call;

    public void End() {
        int ended = call;
        if (Thread.VolatileRead(ref state) == inside && asked < mostRequests && (MessageLoops.Interrupt(thread, () => call == ended) || asked != 0)) {
            ++asked;
            return;
        }
        if (Interlocked.CompareExchange(ref state, ending, inside) == inside) thread.Abort();
    }
}

// A call that a worker makes, with what it sets going on other threads.
sealed class Job {
    static readonly AsyncLocal<Job> current = new AsyncLocal<Job>();

    readonly Job outer = current.Value;
    readonly Endable thread;
    volatile int number;
    volatile bool ended;

    public Job(int number, Endable thread) {
        this.number = number;
        this.thread = thread;
        current.Value = this;
    }
    public void Finish() {  // threads that go on do so for themselves
        number = 0;
        current.Value = outer;
    }
    public void End() {
        ended = true;
        thread.End();
    }

    public static bool IsAwaitedElsewhere() {
        Job now = current.Value;
        return now != null && now.number != 0 && !now.thread.IsCurrent;
    }

    // What the running thread works for, as it asks for APL code; 0: for itself.
    public static int NumberForApl() {
        Job now = current.Value;
        if (now == null) return 0;
        if (now.ended) throw new AplError(AplError.Interrupt);
        return now.number;
    }
}

static class Interrupts {
    static Endable interpreter;
    static readonly Dictionary<int, Job> jobs = new Dictionary<int, Job>();  // by their numbers
    [ThreadStatic] static Endable own;  // null: nobody ends this thread

    public static void WatchThisThread() { own = interpreter = new Endable(); }

    // The running thread, in this job. Null: nobody ends it.
    public static Endable Begin(int job) {
        if (job == 0) return own;
        own = own ?? new Endable();
        var begun = new Job(job, own);
        lock (jobs) jobs[job] = begun;
        return own;
    }
    public static void Finish(int job) {
        if (job == 0) return;
        lock (jobs) {
            jobs[job].Finish();
            jobs.Remove(job);
        }
    }

    // The running thread, if it is the interpreter's.
    public static Endable Interpreter { get { return own == interpreter ? own : null; } }

    public static void End(int job) {  // 0: what the interpreter's thread does
        Job found;
        if (job == 0) interpreter.End();
        else lock (jobs) if (jobs.TryGetValue(job, out found)) found.End();
    }
}

}
