// What the explorer shows of the loaded assemblies. A path names each node on the way from the top.
using System;
using System.Collections.Generic;
using System.Linq;
using System.Reflection;

namespace Zalvor {

sealed class MetadataNode {
    public readonly string Text;
    public readonly int Kind;  // the explorer's number for it
    public readonly bool Opens;
    public MetadataNode(string text, int kind, bool opens) { Text = text; Kind = kind; Opens = opens; }
}

static class Metadata {
    const string loaded = "Loaded Metadata", baseClass = "Base Class";
    const BindingFlags own = BindingFlags.Public | BindingFlags.Instance | BindingFlags.Static | BindingFlags.DeclaredOnly;

    static readonly Dictionary<string, int> groupsOfClass = new Dictionary<string, int> {
        { "Constructors", 525 }, { "Methods", 523 }, { "Fields", 529 }, { "Properties", 531 }, { "Events", 533 }, { baseClass, 535 } };

    // .NET keeps an assembly for good; the user may be done with it.
    static readonly HashSet<string> unloaded = new HashSet<string>();
    static IEnumerable<Assembly> Loaded() { return Types.Loaded().Where(a => !unloaded.Contains(a.GetName().Name)); }
    public static void Unload(string name) { unloaded.Add(name); }

    public static string Load(string path) {  // empty, or why it can't be
        try {
            Assembly found = Types.Load(path) ?? Assembly.LoadFrom(path);  // the second tells why
            unloaded.Remove(found.GetName().Name);
            return "";
        } catch (Exception why) { return why.Message; }
    }

    public static IEnumerable<MetadataNode> Below(string path) {
        string[] way = path.Split('/');
        const int assemblyAt = 2, moduleAt = 4, namespaceAt = 6, typeAt = 8;
        if (way.Length == 1) return Group(loaded, 513, Loaded().ToArray());
        if (way.Length == assemblyAt) return Nodes(Loaded().Select(a => a.GetName().Name), 514, true);
        Assembly assembly = Loaded().First(a => a.GetName().Name == way[assemblyAt]);
        if (way.Length == assemblyAt + 1) return Group("Modules", 515, assembly.GetModules());
        if (way.Length == moduleAt) return Nodes(assembly.GetModules().Select(m => m.Name), 516, true);
        Type[] types = assembly.GetExportedTypes().Where(t => t.Module.Name == way[moduleAt]).ToArray();
        if (way.Length == moduleAt + 1) return Group("Namespaces", 519, types);
        if (way.Length == namespaceAt) return Nodes(types.Select(t => t.Namespace ?? "[Unnamed]"), 520, true);
        types = types.Where(t => (t.Namespace ?? "[Unnamed]") == way[namespaceAt]).ToArray();
        Type[] enums = types.Where(t => t.IsEnum).ToArray(), classes = types.Except(enums).ToArray();
        if (way.Length == namespaceAt + 1) return Group("Classes", 517, classes).Concat(Group("Enums", 521, enums));
        if (way.Length == typeAt) return way[typeAt - 1] == "Enums" ? Nodes(enums.Select(NameOf), 522, true) : Nodes(classes.Select(NameOf), 518, true);
        Type type = types.First(t => NameOf(t) == way[typeAt]);
        int at = typeAt + 1;
        for (; at + 1 < way.Length && way[at] == baseClass; at += 2) type = type.BaseType;
        return at == way.Length ? GroupsOf(type) : MembersOf(type, way[at]);
    }

    static string NameOf(Type type) { return type.DeclaringType == null ? type.Name : NameOf(type.DeclaringType) + "." + type.Name; }

    static IEnumerable<MetadataNode> Group<T>(string name, int kind, ICollection<T> items) {
        return items.Count == 0 ? new MetadataNode[0] : new[] { new MetadataNode(name, kind, true) };
    }

    static IEnumerable<MetadataNode> Nodes(IEnumerable<string> names, int kind, bool open) {  // overloads count once
        return names.Distinct().OrderBy(n => n, StringComparer.Ordinal).Select(n => new MetadataNode(n, kind, open));
    }

    static IEnumerable<MetadataNode> GroupsOf(Type type) {
        if (type.IsEnum) return Group("Fields", 527, type.GetEnumNames());
        return groupsOfClass.Where(g => MembersOf(type, g.Key).Any()).Select(g => new MetadataNode(g.Key, g.Value, true));
    }

    static IEnumerable<MetadataNode> MembersOf(Type type, string group) {
        if (type.IsEnum) return Nodes(type.GetEnumNames(), 528, false);
        switch (group) {
        case "Constructors": return Nodes(type.GetConstructors().Select(c => type.Name), 526, false);
        case "Methods": return Nodes(type.GetMethods(own).Where(m => !m.IsSpecialName).Select(m => m.Name), 524, false);
        case "Fields": return Nodes(type.GetFields(own).Select(f => f.Name), 530, false);
        case "Properties": return Nodes(type.GetProperties(own).Select(p => p.Name), 532, false);
        case "Events": return Nodes(type.GetEvents(own).Select(e => e.Name), 534, false);
        default: return type.BaseType == null ? new MetadataNode[0] : new[] { new MetadataNode(NameOf(type.BaseType), 518, true) };
        }
    }
}

}
