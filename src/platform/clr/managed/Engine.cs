// The interpreter within a program of .NET: it starts when the program first uses a type that was made from an APL class.
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Reflection;
using System.Runtime.InteropServices;
using System.Threading;

namespace Zalvor {

static class Engine {
    // What an exported assembly has beside its types.
    public const string WorkspaceResource = "workspace", FolderResource = "engine", ArgumentsResource = "arguments";

    const string library = "libzalvor.so";
    const int now = 2;  // RTLD_NOW

    [DllImport("libc.so.6")] static extern IntPtr dlopen(string file, int flags);
    [DllImport("libc.so.6")] static extern IntPtr dlsym(IntPtr library, string name);

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)] delegate void Ready(IntPtr services);
    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    delegate void Runner(IntPtr entry, [MarshalAs(UnmanagedType.LPStr)] string workspace, [MarshalAs(UnmanagedType.LPStr)] string arguments, Ready ready);

    static readonly HashSet<Assembly> ready = new HashSet<Assembly>();
    static readonly Dictionary<string, Assembly> forgotten = new Dictionary<string, Assembly>();  // by their names

    // The interpreter has another workspace now: those of the assemblies come again when they are needed. It must not
    // wait here, for whoever has the lock may be waiting for it.
    static volatile bool hasAnother;
    public static void Forget() { hasAnother = true; }

    public static void BringBack(string ofClass) {  // Assembly/Class
        if (!hasAnother && forgotten.Count == 0) return;
        Assembly assembly = null;
        lock (ready) {
            if (hasAnother) {
                hasAnother = false;
                foreach (Assembly each in ready) forgotten[each.GetName().Name] = each;
                ready.Clear();
            }
            int slash = ofClass.IndexOf('/');
            if (slash < 0 || !forgotten.TryGetValue(ofClass.Substring(0, slash), out assembly)) return;
            forgotten.Remove(ofClass.Substring(0, slash));
        }
        Require(assembly);
    }

    // The assembly's workspace is there afterwards.
    public static void Require(Assembly assembly) {
        lock (ready) {
            if (ready.Contains(assembly)) return;
            known = known.Union(new[] { assembly }).ToArray();
            string workspace = Path.GetTempFileName();
            try {
                using (Stream from = assembly.GetManifestResourceStream(WorkspaceResource), to = File.Create(workspace)) from.CopyTo(to);
                if (Bridge.IsConnected) Callbacks.Ask(Callback.BringWorkspace, to => {
                    to.Text(AppDomain.CurrentDomain.FriendlyName);
                    to.Text(assembly.GetName().Name);
                    to.Text(workspace);
                });
                else Start(FolderOf(assembly), workspace, TextIn(assembly, ArgumentsResource));
            } finally { File.Delete(workspace); }
            ready.Add(assembly);
        }
    }

    // Without an assembly, any will do. The interpreter asks, and whoever has the lock may be waiting for it.
    static volatile Assembly[] known = new Assembly[0];
    public static Type FindType(string assembly, string name) {
        return known.Where(a => assembly.Length == 0 || a.GetName().Name == assembly).Select(a => a.GetType(name)).FirstOrDefault(t => t != null);
    }

    // Of a type that an assembly has made of a class: Assembly/Class, and its workspace is there. Empty: it is none.
    public static string PlaceInApl(Type type) {
        if (type.Assembly.IsDynamic || !type.IsDefined(typeof(AplClassAttribute), false)) return "";
        Require(type.Assembly);
        return type.Assembly.GetName().Name + "/" + type.FullName;
    }

    // Beside our own library, or where it was when the assembly was made.
    static string FolderOf(Assembly assembly) {
        string own = Path.GetDirectoryName(typeof(Engine).Assembly.Location);
        if (File.Exists(Path.Combine(own, library))) return own;
        return TextIn(assembly, FolderResource);
    }
    static string TextIn(Assembly assembly, string resource) {
        using (var text = new StreamReader(assembly.GetManifestResourceStream(resource))) return text.ReadToEnd();
    }

    const int stackBytes = 48 << 20;

    // It has a thread of its own, which ends with the program.
    static void Start(string folder, string workspace, string arguments) {
        IntPtr opened = dlopen(Path.Combine(folder, library), now);
        IntPtr address = opened == IntPtr.Zero ? IntPtr.Zero : dlsym(opened, "Zalvor_RunForDotnet");
        if (address == IntPtr.Zero) throw new DllNotFoundException(Path.Combine(folder, library));
        var run = Marshal.GetDelegateForFunctionPointer<Runner>(address);
        bool runs = false;
        using (var told = new ManualResetEvent(false)) {
            Ready ready = services => {
                runs = services != IntPtr.Zero && Bridge.Start(services) != IntPtr.Zero;
                told.Set();
            };
            new Thread(() => run(Bridge.Entry, workspace, arguments, ready), stackBytes) { IsBackground = true }.Start();
            told.WaitOne();
        }
        if (!runs) throw new InvalidOperationException("The interpreter could not start, or serves another AppDomain of this program");
    }
}

}
