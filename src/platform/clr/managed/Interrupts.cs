// An interrupt ends whatever a thread does here: the interpreter's own, or one that works for a thread of APL. Another
// thread asks for that.
using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;
using System.Threading;

namespace Zalvor {

sealed class Endable {
    const int outside = 0, inside = 1, ending = 2;  // outside: in APL too, which meets interrupts itself
    int state;
    volatile int ended;  // the call that the latest exception was sent to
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
        if (before == ending) AwaitEnd();
        return before;
    }

    // The exception is on its way, and must not come any later. None comes where somebody within the call has taken it.
    void AwaitEnd() {
        const int moment = 100;
        while (ended != call) Thread.Sleep(1);
        Thread.Sleep(moment);
        throw new AplError(AplError.Interrupt);
    }
    public static void Forget() {
        try { Thread.ResetAbort(); } catch (ThreadStateException) { }  // it has been taken
    }
    public void Restore(int before) { Interlocked.Exchange(ref state, before); }

    const int wakingSignal = 23;  // SIGURG, which mono_host.cpp catches
    readonly IntPtr native = Self();
    [DllImport("libc.so.6", EntryPoint = "pthread_self")] static extern IntPtr Self();
    [DllImport("libc.so.6", EntryPoint = "pthread_kill")] static extern int Wake(IntPtr thread, int signal);

    // A message loop would be left behind with its dialog. It gets some time to end by itself.
    const int mostRequests = 10;
    int asked, call;

    public void End() {
        int wanted = call;
        if (Thread.VolatileRead(ref state) == inside && asked < mostRequests && (MessageLoops.Interrupt(thread, () => call == wanted) || asked != 0)) {
            ++asked;
            return;
        }
        int before = Interlocked.CompareExchange(ref state, ending, inside);
        if (before == ending) Wake(native, wakingSignal);  // Mono's own may have come just before it fell asleep in the system
        if (before != inside) return;
        int last = call;  // maybe no longer the wanted one; it can't end before the exception has come
        thread.Abort();
        ended = last;
    }

    // What takes no time is not to blame: on a busy machine the interpreter may be about to meet the interrupt itself.
    int seen;
    public void EndIfStillThere() {
        if (Interlocked.Exchange(ref seen, call) == call) End();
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
        insists?.Dispose();
    }

    // While the thread is in APL no exception may come: native code would be left in the middle. Then it comes later, unless
    // the call has ended by itself.
    const int patience = 200;
    Timer insists;
    public void End() {
        ended = true;
        EndThread();
        insists = insists ?? new Timer(unused => Interrupts.EndIfStillThere(this), null, patience, patience);
    }
    public void EndThread() { if (number != 0) thread.End(); }

    // That of the running thread; asked once the thread may be ended, so that no wish to do so is lost.
    public static bool HasEnded { get { return current.Value.ended; } }
    public void LookWhetherUnwanted() { ended |= Bridge.IsUnwanted(number); }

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
        begun.LookWhetherUnwanted();  // since before it stood there
        return own;
    }
    public static void Finish(int job) {
        if (job == 0) return;
        lock (jobs) {
            jobs[job].Finish();
            jobs.Remove(job);
        }
    }

    public static Endable Own { get { return own; } }
    public static bool IsInterpreter { get { return own != null && own == interpreter; } }

    public static void EndIfStillThere(Job one) { lock (jobs) one.EndThread(); }  // it can't finish meanwhile

    public static void End(int job) {  // 0: what the interpreter's thread does
        Job found;
        if (job == 0) interpreter.EndIfStillThere();
        else lock (jobs) if (jobs.TryGetValue(job, out found)) found.End();
    }
}

}
