// Types and namespaces by their names, in the assemblies that were asked for. mscorlib always is.
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Reflection;

namespace Zalvor {

static class Types {
    static readonly Dictionary<string, Assembly> loaded = new Dictionary<string, Assembly>();

    // An absolute path; else an installed one, one beside the program, one in the current folder. A file lying about
    // never takes the place of an installed assembly.
    public static Assembly Load(string name) {
        if (name.Length == 0) return null;
        lock (loaded) {
            Assembly found;
            if (loaded.TryGetValue(name, out found)) return found;
            return loaded[name] = Path.IsPathRooted(name) ? FromFile(name) : Installed(name) ?? FromFile(Path.Combine(Path.GetDirectoryName(typeof(Types).Assembly.Location), name)) ?? FromFile(Path.GetFullPath(name));
        }
    }

    public static Assembly[] Loaded() {
        lock (loaded) return new[] { typeof(object).Assembly }.Concat(loaded.Values.Where(a => a != null)).Distinct().ToArray();
    }

    static Assembly FromFile(string path) {
        try { return File.Exists(path) ? Assembly.LoadFrom(path) : null; } catch (Exception) { return null; }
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

    public static bool IsNamespace(string name, string[] assemblies) {
        return Named(assemblies).Any(a => NamespacesOf(a).Contains(name));
    }
}

}
