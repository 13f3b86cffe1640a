// AppDomains beside the first one, which makes them all. Each has a bridge of its own.
using System;
using System.Collections;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Reflection;
using System.Threading;

namespace Zalvor {

static class Domains {
    sealed class Made {
        public AppDomain Domain;
        public DomainStarter Starter;
        public int ThreadsBefore;
    }
    static readonly Dictionary<int, Made> all = new Dictionary<int, Made>();

    public static IntPtr Make(int number, string name) {  // its entry
        string bridge = typeof(Domains).Assembly.Location;
        var setup = new AppDomainSetup { ApplicationBase = Path.GetDirectoryName(bridge) };
        int threads = CountThreads();
        AppDomain made = AppDomain.CreateDomain(name, null, setup);
        var starter = (DomainStarter)made.CreateInstanceFromAndUnwrap(bridge, typeof(DomainStarter).FullName);
        all[number] = new Made { Domain = made, Starter = starter, ThreadsBefore = threads };
        starter.NoteStale(Types.Stale);
        return starter.Start(Bridge.Services, number);
    }

    public static bool Close(int number) { return all[number].Starter.Close(); }  // false: somebody is in it

    // Mono breaks now and then, and the session with it, as it unloads an AppDomain in which other threads have run. Such
    // a one stays, closed and quiet.
    public static void Unload(int number, bool isShared) {
        Made closed = all[number];
        all.Remove(number);
        if (isShared || CountThreads() != closed.ThreadsBefore || closed.Starter.HasUsedPool()) Keep(closed.Starter);
        else UnloadSoon(closed.Domain);
    }

    // .NET waits for all finalizers then, and one of another AppDomain may wait for APL, which runs on this thread.
    static void UnloadSoon(AppDomain closed) {
        const int patience = 2000;  // milliseconds
        var unloads = new Thread(() => { try { AppDomain.Unload(closed); } catch (CannotUnloadAppDomainException) {} }) { IsBackground = true };
        unloads.Start();
        unloads.Join(patience);
    }

    static void Keep(DomainStarter closed) {
        Dictionary<string, DateTime> files = closed.Files;
        Types.NoteStale(files);
        foreach (Made other in all.Values) other.Starter.NoteStale(files);
        closed.Quiet();
    }

    // That this process has ever had, in whatever AppDomain: .NET numbers them in turn. Those that only ask don't count.
    static int questions;
    static int CountThreads() { return new Thread(() => {}).ManagedThreadId - ++questions; }
}

// What the first AppDomain holds of another.
public sealed class DomainStarter : MarshalByRefObject {
    public override object InitializeLifetimeService() { return null; }  // as long as its AppDomain
    public IntPtr Start(IntPtr services, int number) {
        Objects.Domain = (long)number << 32;
        return Bridge.Start(services);
    }
    public bool Close() { return Bridge.Close(); }
    public Dictionary<string, DateTime> Files { get { return Types.Files; } }
    public void NoteStale(Dictionary<string, DateTime> files) { Types.NoteStale(files); }

    const BindingFlags hidden = BindingFlags.Static | BindingFlags.Instance | BindingFlags.NonPublic | BindingFlags.Public;

    public bool HasUsedPool() {  // whose threads may be older than the AppDomain
        FieldInfo isReady = typeof(object).Assembly.GetType("System.Threading.ThreadPoolGlobals")?.GetField("vmTpInitialized", hidden);
        return isReady == null || (bool)isReady.GetValue(null);
    }

    // What an unloading would do, as far as it is safe. The handlers of others may take their time.
    public void Quiet() {
        Bridge.Empty();
        ThreadPool.QueueUserWorkItem(unused => {
            StopTimers();
            try { typeof(AppDomain).GetMethod("DoDomainUnload", hidden)?.Invoke(AppDomain.CurrentDomain, null); } catch (TargetInvocationException) {}
            GC.Collect();
        });
    }

    static void StopTimers() {
        Type type = typeof(Timer).GetNestedType("Scheduler", hidden);
        FieldInfo list = type?.GetField("list", hidden), signal = type?.GetField("changed", hidden);
        object scheduler = type?.GetProperty("Instance", hidden)?.GetValue(null);
        var timers = list?.GetValue(scheduler) as IEnumerable;
        var awaited = signal?.GetValue(scheduler) as ManualResetEvent;
        if (timers == null || awaited == null) return;
        Timer[] running;
        lock (scheduler) running = timers.Cast<Timer>().ToArray();
        foreach (Timer each in running) each.Dispose();
        var broken = new ManualResetEvent(false);  // ends the thread that waits for the next one's time
        broken.Dispose();
        signal.SetValue(scheduler, broken);
        awaited.Set();
    }
}

}
