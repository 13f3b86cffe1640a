// What the session's tools show of assemblies and types. In the explorer a path names each node on the way from the top.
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

// The types that an assembly shows, found once: there may be thousands, and each node that opens asks for some.
sealed class TypeIndex {
    static readonly Dictionary<Assembly, TypeIndex> made = new Dictionary<Assembly, TypeIndex>();
    public static TypeIndex Of(Assembly assembly) {
        lock (made) {
            TypeIndex found;
            return made.TryGetValue(assembly, out found) ? found : made[assembly] = new TypeIndex(assembly);
        }
    }

    public readonly ILookup<string, Type> BySpace;  // "mscorlib.dll/System"
    readonly Dictionary<string, Type> byPath = new Dictionary<string, Type>();

    TypeIndex(Assembly assembly) {
        Type[] types;
        try { types = assembly.GetTypes(); } catch (ReflectionTypeLoadException partly) { types = partly.Types; }
        BySpace = types.Where(t => t != null && t.IsVisible).ToLookup(SpaceOf);
        foreach (var space in BySpace) foreach (Type type in space) byPath[space.Key + "/" + NameOf(type)] = type;
    }

    public const string Unnamed = "[Unnamed]";
    static string SpaceOf(Type type) { return type.Module.Name + "/" + (string.IsNullOrEmpty(type.Namespace) ? Unnamed : type.Namespace); }
    public static string NameOf(Type type) { return type.DeclaringType == null ? type.Name : NameOf(type.DeclaringType) + "." + type.Name; }
    public Type Find(string space, string name) { return byPath[space + "/" + name]; }
}

static class Metadata {
    const string loaded = "Loaded Metadata", baseClass = "Base Class", enums = "Enums";
    const BindingFlags all = BindingFlags.Public | BindingFlags.Instance | BindingFlags.Static | BindingFlags.FlattenHierarchy,
                       own = BindingFlags.Public | BindingFlags.Instance | BindingFlags.Static | BindingFlags.DeclaredOnly;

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

    // The way down: MetaData, loaded, assembly, "Modules", module, "Namespaces", namespace, "Classes", class, group, member
    const int assemblyAt = 2, moduleAt = 4, spaceAt = 6, typeAt = 8, groupAt = 9;

    public static IEnumerable<MetadataNode> Below(string path) {
        string[] way = path.Split('/');
        if (way.Length == 1) return Group(loaded, 513, Loaded().Any());
        if (way.Length == assemblyAt) return Nodes(Loaded().Select(a => a.GetName().Name), 514, true);
        Assembly assembly = Loaded().First(a => a.GetName().Name == way[assemblyAt]);
        if (way.Length == assemblyAt + 1) return Group("Modules", 515, true);
        if (way.Length == moduleAt) return Nodes(assembly.GetModules().Select(m => m.Name), 516, true);
        ILookup<string, Type> spaces = TypeIndex.Of(assembly).BySpace;
        string ofModule = way[moduleAt] + "/";
        if (way.Length == moduleAt + 1) return Group("Namespaces", 519, spaces.Any(s => s.Key.StartsWith(ofModule)));
        if (way.Length == spaceAt) return Nodes(spaces.Where(s => s.Key.StartsWith(ofModule)).Select(s => s.Key.Substring(ofModule.Length)), 520, true);
        IEnumerable<Type> types = spaces[ofModule + way[spaceAt]];
        if (way.Length == spaceAt + 1) return Group("Classes", 517, types.Any(t => !t.IsEnum)).Concat(Group(enums, 521, types.Any(t => t.IsEnum)));
        bool wantsEnums = way[typeAt - 1] == enums;
        if (way.Length == typeAt) return Nodes(types.Where(t => t.IsEnum == wantsEnums).Select(TypeIndex.NameOf), wantsEnums ? 522 : 518, true);
        int at;
        Type type = TypeAt(assembly, way, out at);
        return at == way.Length ? GroupsOf(type) : NodesOf(type, way[at]);
    }

    static Type TypeAt(Assembly assembly, string[] way, out int at) {  // "Base Class" leads to others
        Type type = TypeIndex.Of(assembly).Find(way[moduleAt] + "/" + way[spaceAt], way[typeAt]);
        for (at = groupAt; at + 1 < way.Length && way[at] == baseClass; at += 2) type = type.BaseType;
        return type;
    }

    static IEnumerable<MetadataNode> Group(string name, int kind, bool hasItems) {
        return hasItems ? new[] { new MetadataNode(name, kind, true) } : new MetadataNode[0];
    }

    static IEnumerable<MetadataNode> Nodes(IEnumerable<string> names, int kind, bool open) {  // overloads count once
        return names.Distinct().OrderBy(n => n, StringComparer.Ordinal).Select(n => new MetadataNode(n, kind, open));
    }

    sealed class MemberGroup {
        public readonly string Name, One;
        public readonly int Kind, MemberKind;
        public readonly Func<Type, BindingFlags, IEnumerable<MemberInfo>> Members;
        public MemberGroup(string name, string one, int kind, int memberKind, Func<Type, BindingFlags, IEnumerable<MemberInfo>> members) {
            Name = name; One = one; Kind = kind; MemberKind = memberKind; Members = members;
        }
    }
    static readonly MemberGroup[] groups = {
        new MemberGroup("Constructors", "Constructor", 525, 526, (t, which) => t.GetConstructors()),
        new MemberGroup("Methods", "Method", 523, 524, (t, which) => t.GetMethods(which).Where(m => !m.IsSpecialName)),
        new MemberGroup("Fields", "Field", 529, 530, (t, which) => t.GetFields(which)),
        new MemberGroup("Properties", "Property", 531, 532, (t, which) => t.GetProperties(which)),
        new MemberGroup("Events", "Event", 533, 534, (t, which) => t.GetEvents(which)) };

    static string NameOf(MemberInfo member) { return member is ConstructorInfo ? member.DeclaringType.Name : member.Name; }

    static IEnumerable<MetadataNode> GroupsOf(Type type) {
        if (type.IsEnum) return Group("Fields", 527, type.GetEnumNames().Length != 0);
        return groups.SelectMany(g => Group(g.Name, g.Kind, g.Members(type, own).Any())).Concat(Group(baseClass, 535, type.BaseType != null));
    }

    static IEnumerable<MetadataNode> NodesOf(Type type, string group) {
        if (type.IsEnum) return Nodes(type.GetEnumNames(), 528, false);
        if (group == baseClass) return Nodes(new[] { TypeIndex.NameOf(type.BaseType) }, 518, true);
        MemberGroup found = groups.First(g => g.Name == group);
        return Nodes(found.Members(type, own).Select(NameOf), found.MemberKind, false);
    }

    // Of a class, or of the chosen group or member: what each member is, and its signature. Of an enumeration, names and
    // values. Nothing above these.
    public static string[] Describe(string path) {
        string[] way = path.Split('/');
        if (way.Length <= typeAt) return new string[0];
        int at;
        Type type = TypeAt(Loaded().First(a => a.GetName().Name == way[assemblyAt]), way, out at);
        if (type.IsEnum) return Signatures.OfEnumeration(type);
        string group = at < way.Length ? way[at] : null, name = at + 1 < way.Length ? way[at + 1] : null;
        if (group == baseClass) return Signatures.OfMember(type.BaseType, "Class");
        return groups.Where(g => group == null || g.Name == group).SelectMany(g => Describe(g, type, own, name)).ToArray();
    }

    static IEnumerable<string> Describe(MemberGroup group, Type type, BindingFlags which, string name) {  // null: all names
        IEnumerable<MemberInfo> members = group.Members(type, which).Where(m => name == null || NameOf(m) == name);
        return members.OrderBy(NameOf, StringComparer.Ordinal).SelectMany(m => Signatures.OfMember(m, group.One));
    }

    public static string[] Describe(Type type) { return groups.SelectMany(g => Describe(g, type, all, null)).ToArray(); }
}

// How the interpreter asks for that.
static class MetadataOperations {
    public static bool Run(Operation operation, ref Reader from, ref Writer to) {
        switch (operation) {
        case Operation.Browse: {
            MetadataNode[] nodes = Metadata.Below(from.Text()).ToArray();
            to.Value(nodes.Length);
            foreach (MetadataNode each in nodes) { to.Text(each.Text); to.Value(each.Kind); to.Value(each.Opens); }
            return true;
        }
        case Operation.DescribeNode: to.Value(Metadata.Describe(from.Text())); return true;
        case Operation.LoadToBrowse: to.Text(Metadata.Load(from.Text())); return true;
        case Operation.UnloadFromBrowser: Metadata.Unload(from.Text()); return true;
        case Operation.Signatures: to.Value(Signatures.OfMethod(from.Target(), from.Text())); return true;
        case Operation.Enumeration: to.Value(Signatures.OfEnumeration(Members.TypeOf(from.Target()))); return true;
        case Operation.DescribeMembers: to.Value(Metadata.Describe(Members.TypeOf(from.Target()))); return true;
        case Operation.TypeName: to.Text(Signatures.FullName(Members.TypeOf(from.Target()))); return true;
        default: return false;
        }
    }
}

}
