// Types and namespaces by their names, in the assemblies that were asked for. mscorlib always is.
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Reflection;

namespace Zalvor {

static class Types {
    static readonly Dictionary<string, Assembly> loaded = new Dictionary<string, Assembly>();
    static readonly Dictionary<string, DateTime> missing = new Dictionary<string, DateTime>();  // since when; it may come
    static readonly TimeSpan patience = TimeSpan.FromSeconds(1);

    // An absolute path; else an installed one, one beside the program, one in the current folder. A file lying about
    // never takes the place of an installed assembly.
    public static Assembly Load(string name) {
        if (name.Length == 0) return null;
        lock (loaded) {
            Assembly found;
            if (loaded.TryGetValue(name, out found)) return found;
            DateTime since;
            if (missing.TryGetValue(name, out since) && DateTime.UtcNow - since < patience) return null;
            found = Path.IsPathRooted(name) ? FromFile(name) : Installed(name) ?? FromFile(Path.Combine(Path.GetDirectoryName(typeof(Types).Assembly.Location), name)) ?? FromFile(Path.GetFullPath(name));
            if (found != null) loaded[name] = found;
            else missing[name] = DateTime.UtcNow;
            if (found != null) Bridge.Prepare(found);
            return found;
        }
    }

    public static Assembly[] Loaded() {
        lock (loaded) return new[] { typeof(object).Assembly }.Concat(loaded.Values.Where(a => a != null)).Distinct().ToArray();
    }

    static Assembly FromFile(string path) {
        try { return File.Exists(path) ? AsItIsNow(path) : null; } catch (Exception) { return null; }
    }

    // For a path Mono answers what it has from there in any AppDomain, though the file may have changed since.
    static Assembly AsItIsNow(string path) {
        DateTime written = File.GetLastWriteTimeUtc(path), before;
        if (stale.TryGetValue(path, out before) && before != written) return Assembly.Load(File.ReadAllBytes(path));
        files[path] = written;
        return Assembly.LoadFrom(path);
    }
    static readonly Dictionary<string, DateTime> files = new Dictionary<string, DateTime>(),  // from here, when they were written
        stale = new Dictionary<string, DateTime>();  // the same of AppDomains that are closed, but stay

    public static Dictionary<string, DateTime> Files { get { lock (loaded) return new Dictionary<string, DateTime>(files); } }
    public static Dictionary<string, DateTime> Stale { get { lock (loaded) return new Dictionary<string, DateTime>(stale); } }
    public static void NoteStale(Dictionary<string, DateTime> ofClosed) {
        lock (loaded) foreach (var each in ofClosed) if (!stale.ContainsKey(each.Key)) stale[each.Key] = each.Value;
    }

    static Assembly Installed(string file) {
        string name = file.EndsWith(".dll", StringComparison.OrdinalIgnoreCase) ? file.Substring(0, file.Length - 4) : file;
#pragma warning disable 618 // by part of its name: whoever writes ⎕USING knows no version
        try { return Assembly.LoadWithPartialName(name); } catch (Exception) { return null; }
#pragma warning restore 618
    }

    static IEnumerable<Assembly> Named(string[] assemblies) {
        return new[] { typeof(object).Assembly }.Concat(assemblies.Select(Load).Where(a => a != null));
    }

    public static Type Find(string name, string[] assemblies) {
        if (name.Length == 0) return null;
        return Named(assemblies).Select(a => a.GetType(name, false)).FirstOrDefault(t => t != null && t.IsVisible);
    }

    static readonly Dictionary<Assembly, HashSet<string>> namespaces = new Dictionary<Assembly, HashSet<string>>();

    static HashSet<string> NamespacesOf(Assembly assembly) {
        lock (namespaces) {
            HashSet<string> found;
            if (namespaces.TryGetValue(assembly, out found)) return found;
            found = new HashSet<string>();
            foreach (Type type in assembly.GetExportedTypes())
                for (string name = type.Namespace; !string.IsNullOrEmpty(name) && found.Add(name);)
                    name = name.Contains(".") ? name.Substring(0, name.LastIndexOf('.')) : null;
            return namespaces[assembly] = found;
        }
    }

    static readonly Dictionary<Assembly, ILookup<string, string>> names = new Dictionary<Assembly, ILookup<string, string>>();

    // The types in each namespace, without generic ones: their names can't be written.
    static ILookup<string, string> NamesIn(Assembly assembly) {
        lock (names) {
            ILookup<string, string> found;
            if (names.TryGetValue(assembly, out found)) return found;
            return names[assembly] = assembly.GetExportedTypes().Where(t => !t.IsNested && !t.IsGenericType).ToLookup(t => t.Namespace ?? "", t => t.Name);
        }
    }

    // What a name that begins so may become: types and namespaces in these places.
    public static string[] Complete(string[] places, string[] assemblies, string beginning) {
        var found = new SortedSet<string>(StringComparer.Ordinal);
        foreach (Assembly assembly in Named(assemblies))
            foreach (string place in places) {
                string within = place.Length == 0 ? "" : place + ".";
                found.UnionWith(NamesIn(assembly)[place]);
                found.UnionWith(NamespacesOf(assembly).Where(n => n.StartsWith(within, StringComparison.Ordinal)).Select(n => n.Substring(within.Length).Split('.')[0]));
            }
        return found.Where(n => n.StartsWith(beginning, StringComparison.Ordinal)).ToArray();
    }

    public static bool IsNamespace(string name, string[] assemblies) {
        return Named(assemblies).Any(a => NamespacesOf(a).Contains(name));
    }
}

}
