// APL classes become types. What their members do is APL's (Hosted.cs); whoever uses them sees ordinary types.
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Reflection;
using System.Reflection.Emit;

namespace Zalvor {

[AttributeUsage(AttributeTargets.Class)]
public sealed class AplClassAttribute : Attribute {  // marks what was made here
    public readonly string Name;
    public AplClassAttribute(string name) { Name = name; }
}

// The interpreter numbers them alike, and flags too: see class_types.cpp.
enum PlannedKind { Method, Constructor, Property, Event }
[Flags] enum PlannedFlags { None = 0, Static = 1, Protected = 2, Overrides = 4, Reads = 8, Writes = 16 }

sealed class PlannedMember {
    public readonly PlannedKind Kind;
    public readonly string Name, AplName;
    public readonly PlannedFlags Flags;
    public readonly Given Result;       // a type; null: none was named
    public readonly string[] Names;     // of its parameters
    public readonly Given[] Parameters; // null: it has no signature

    public PlannedMember(Given[] from) {
        int at = 0;
        Kind = (PlannedKind)Convert.ToInt32(from[at++].Value);
        Name = (string)from[at++].Value;
        AplName = (string)from[at++].Value;
        Flags = (PlannedFlags)Convert.ToInt32(from[at++].Value);
        Result = from[at++];
        Names = from[at++].List.Select(n => (string)n.Value).ToArray();
        Parameters = from[at].Kind == Zalvor.Kind.Nothing ? null : from[at].List;
    }
    public bool Has(PlannedFlags flag) { return (Flags & flag) != 0; }
}

sealed class PlannedClass {
    public readonly string Name;
    public readonly Given Parent;
    public readonly Given[] Interfaces;
    public readonly PlannedMember[] Members;
    public TypeBuilder Type;
    public readonly List<Type[]> Constructors = new List<Type[]>();
    public readonly HashSet<string> Defined = new HashSet<string>();  // methods, as Builder.Described has them

    public PlannedClass(Given[] from) {
        int at = 0;
        Name = (string)from[at++].Value;
        Parent = from[at++];
        Interfaces = from[at++].List;
        Members = from[at].List.Select(m => new PlannedMember(m.List)).ToArray();
    }
}

// One assembly. The classes come with each base before what derives from it.
sealed class Builder {
    const BindingFlags inherited = BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Instance;
    const string baseCall = "base.";  // before the name of a method that APL has overridden

    static readonly MethodInfo typeOf = typeof(Type).GetMethod("GetTypeFromHandle");
    static readonly MethodInfo run = typeof(Hosted).GetMethod("Run"), require = typeof(Hosted).GetMethod("Require");
    static readonly ConstructorInfo mark = typeof(AplClassAttribute).GetConstructors()[0];

    readonly Dictionary<string, PlannedClass> classes = new Dictionary<string, PlannedClass>();
    readonly AssemblyBuilder assembly;
    readonly ModuleBuilder module;
    readonly string file;

    // Without a path it lives in memory alone. The attributes are pairs, such as AssemblyTitleAttribute and its text.
    public Builder(string name, string path, string[] attributes) {
        file = string.IsNullOrEmpty(path) ? null : Path.GetFileName(path);
        AssemblyBuilderAccess access = file == null ? AssemblyBuilderAccess.Run : AssemblyBuilderAccess.Save;
        var full = new AssemblyName(name);
        Version version;
        int at = Array.IndexOf(attributes, "AssemblyVersionAttribute");
        if (at >= 0 && Version.TryParse(attributes[at + 1], out version)) full.Version = version;
        assembly = AppDomain.CurrentDomain.DefineDynamicAssembly(full, access, file == null ? null : Path.GetDirectoryName(path));
        for (int i = 0; i + 1 < attributes.Length; i += 2)
            if (i != at) Describe(attributes[i], attributes[i + 1]);
        module = file == null ? assembly.DefineDynamicModule(name) : assembly.DefineDynamicModule(name, file);
    }

    void Describe(string attribute, string value) {
        Type type = typeof(AssemblyTitleAttribute).Assembly.GetType("System.Reflection." + attribute);
        ConstructorInfo made = type == null ? null : type.GetConstructor(new[] { typeof(string) });
        if (made == null) throw new AplError(AplError.Domain);
        assembly.SetCustomAttribute(new CustomAttributeBuilder(made, new object[] { value }));
    }

    public Type[] Build(Given[] plans) {
        PlannedClass[] all = plans.Select(p => new PlannedClass(p.List)).ToArray();
        foreach (PlannedClass each in all) Declare(each);
        foreach (PlannedClass each in all) Define(each);
        return all.Select(each => each.Type.CreateType()).ToArray();
    }

    public void AddResource(string name, Stream contents) { module.DefineManifestResource(name, contents, ResourceAttributes.Public); }
    public void Save() { assembly.Save(file); }

    // A type of .NET comes as an object, one of this assembly by its name.
    Type Resolve(Given type) {
        if (type.Kind == Kind.Object) return type.Value is TypeHandle ? ((TypeHandle)type.Value).Type : (Type)type.Value;
        var name = type.Value as string;
        if (string.IsNullOrEmpty(name)) return typeof(object);
        int end = name.IndexOf('[');
        PlannedClass planned;
        if (!classes.TryGetValue(end < 0 ? name : name.Substring(0, end), out planned)) throw new TypeLoadException(name);
        return end < 0 ? (Type)planned.Type : planned.Type.MakeArrayType();
    }

    void Declare(PlannedClass made) {
        const TypeAttributes attributes = TypeAttributes.Public | TypeAttributes.Class;
        made.Type = module.DefineType(made.Name, attributes, Resolve(made.Parent), made.Interfaces.Select(Resolve).ToArray());
        made.Type.SetCustomAttribute(new CustomAttributeBuilder(mark, new object[] { made.Name }));
        classes[made.Name] = made;
        if (file != null) RequireWorkspace(made.Type);
    }

    // Before anything else of the type: the interpreter runs, and has the classes of the assembly.
    static void RequireWorkspace(TypeBuilder type) {
        ILGenerator body = type.DefineTypeInitializer().GetILGenerator();
        body.Emit(OpCodes.Ldtoken, type);
        body.Emit(OpCodes.Call, require);
        body.Emit(OpCodes.Ret);
    }

    void Define(PlannedClass made) {
        foreach (PlannedMember member in made.Members) {
            switch (member.Kind) {
            case PlannedKind.Method: DefineMethod(made, member); break;
            case PlannedKind.Constructor: DefineConstructor(made, (member.Parameters ?? Untyped(member)).Select(Resolve).ToArray(), member.Names); break;
            case PlannedKind.Property: DefineProperty(made, member); break;
            case PlannedKind.Event: DefineEvent(made, member); break;
            }
        }
        if (made.Constructors.Count == 0) InheritConstructors(made);
        FillGaps(made);
    }

    static string Described(string name, IEnumerable<Type> parameters) { return name + "(" + string.Join(",", parameters.Select(p => p.ToString())) + ")"; }
    static Type[] TypesOf(MethodInfo method) { return method.GetParameters().Select(p => p.ParameterType).ToArray(); }

    // What a base or an interface asks for and APL doesn't have: only its call is an error.
    void FillGaps(PlannedClass made) {
        Type above = ForeignBase(made);
        IEnumerable<Type> interfaces = made.Interfaces.Select(Resolve).SelectMany(i => i.GetInterfaces().Concat(new[] { i })).Where(i => !i.IsAssignableFrom(above));
        IEnumerable<MethodInfo> wanted = above.GetMethods(inherited).Where(m => m.IsAbstract).Concat(interfaces.SelectMany(i => i.GetMethods()));
        foreach (MethodInfo each in wanted) {
            Type[] parameters = TypesOf(each);
            string described = Described(each.Name, parameters);
            if (made.Defined.Contains(described) || PlannedBases(made).Any(b => b.Defined.Contains(described))) continue;
            made.Defined.Add(described);
            MethodBuilder method = made.Type.DefineMethod(each.Name, PlannedAccess(each) | MethodAttributes.Virtual | MethodAttributes.HideBySig, each.ReturnType, parameters);
            ILGenerator body = method.GetILGenerator();
            body.Emit(OpCodes.Ldstr, made.Name + "." + each.Name);
            body.Emit(OpCodes.Newobj, typeof(NotImplementedException).GetConstructor(new[] { typeof(string) }));
            body.Emit(OpCodes.Throw);
        }
    }

    static Given[] Untyped(PlannedMember member) { return member.Names.Select(n => new Given { Kind = Kind.Null }).ToArray(); }

    // The nearest ancestor that isn't made here, and what is.
    IEnumerable<PlannedClass> PlannedBases(PlannedClass of) {
        PlannedClass parent;
        for (var at = of; at.Parent.Kind == Kind.Text && classes.TryGetValue((string)at.Parent.Value, out parent); at = parent) yield return parent;
    }
    Type ForeignBase(PlannedClass of) { return Foreign(Resolve((PlannedBases(of).LastOrDefault() ?? of).Parent)); }
    public static Type Foreign(Type type) {  // above all that were made here
        Type found = type;
        for (Type at = type; at != null; at = at.BaseType)
            if (at.IsDefined(typeof(AplClassAttribute), false)) found = at.BaseType;
        return found;
    }


    // Methods of the bases that one of that name stands for: all that it says it overrides, and what has no body yet.
    MethodInfo[] Replaced(PlannedClass made, PlannedMember member) {
        IEnumerable<MethodInfo> found = ForeignBase(made).GetMethods(inherited).Where(m => m.IsVirtual && !m.IsFinal && !m.IsPrivate && !m.IsAssembly);
        found = found.Where(m => m.IsAbstract || member.Has(PlannedFlags.Overrides));
        IEnumerable<Type> interfaces = made.Interfaces.Select(Resolve);
        found = found.Concat(interfaces.SelectMany(i => i.GetInterfaces().Concat(new[] { i })).SelectMany(i => i.GetMethods()));
        return found.Where(m => m.Name == member.Name).ToArray();
    }

    void DefineMethod(PlannedClass made, PlannedMember member) {
        if (member.Parameters == null && !member.Has(PlannedFlags.Static)) {
            MethodInfo[] replaced = Replaced(made, member);
            var done = new HashSet<string>();
            foreach (MethodInfo each in replaced) {
                Type[] parameters = TypesOf(each);
                if (!done.Add(Described(each.Name, parameters))) continue;
                DefineMethod(made, member, member.Name, PlannedAccess(each), each.ReturnType, parameters);
                if (!each.IsAbstract) DefineBaseCall(made, each, parameters);
            }
            if (replaced.Length != 0) return;
        }
        Type result = member.Result.Kind == Kind.Nothing ? typeof(void) : Resolve(member.Result);
        Type[] types = (member.Parameters ?? Untyped(member)).Select(Resolve).ToArray();
        MethodAttributes access = member.Has(PlannedFlags.Protected) ? MethodAttributes.Family : MethodAttributes.Public;
        DefineMethod(made, member, member.Name, access, result, types);
        MethodInfo same = member.Has(PlannedFlags.Static) ? null : ForeignBase(made).GetMethod(member.Name, inherited, null, types, null);
        if (same != null && same.IsVirtual && !same.IsAbstract && !same.IsFinal) DefineBaseCall(made, same, types);
    }

    static MethodAttributes PlannedAccess(MethodInfo replaced) {
        return replaced.IsPublic ? MethodAttributes.Public : MethodAttributes.Family;
    }

    MethodBuilder DefineMethod(PlannedClass made, PlannedMember member, string name, MethodAttributes access, Type result, Type[] parameters,
                               HostedCall how = HostedCall.Method) {
        MethodAttributes reach = member.Has(PlannedFlags.Static) ? MethodAttributes.Static : MethodAttributes.Virtual;
        MethodBuilder method = made.Type.DefineMethod(name, access | reach | MethodAttributes.HideBySig, result, parameters);
        for (int i = 0; i < parameters.Length && i < member.Names.Length; ++i)
            if (member.Names[i].Length != 0) method.DefineParameter(i + 1, ParameterAttributes.None, member.Names[i]);
        made.Defined.Add(Described(name, parameters));
        ILGenerator body = method.GetILGenerator();
        CallApl(body, made, how, member.AplName, member.Has(PlannedFlags.Static), parameters, result);
        if (result == typeof(void)) body.Emit(OpCodes.Pop);
        else body.Emit(OpCodes.Unbox_Any, result);
        body.Emit(OpCodes.Ret);
        return method;
    }

    // The way to the method that was there before, for ⎕BASE.
    static MethodBuilder DefineBaseCall(PlannedClass made, MethodInfo replaced, Type[] parameters) {
        MethodBuilder method = made.Type.DefineMethod(baseCall + replaced.Name, MethodAttributes.Public | MethodAttributes.SpecialName, replaced.ReturnType, parameters);
        ILGenerator body = method.GetILGenerator();
        for (int i = 0; i <= parameters.Length; ++i) body.Emit(OpCodes.Ldarg, (short)i);
        body.Emit(OpCodes.Call, replaced);
        body.Emit(OpCodes.Ret);
        return method;
    }

    void CallApl(ILGenerator body, PlannedClass made, HostedCall how, string member, bool isStatic, Type[] parameters, Type result) {
        if (parameters.Any(p => p.IsByRef)) throw new AplError(AplError.Nonce);
        body.Emit(OpCodes.Ldc_I4, (int)how);
        body.Emit(isStatic ? OpCodes.Ldnull : OpCodes.Ldarg_0);
        body.Emit(OpCodes.Ldstr, file == null ? made.Name : assembly.GetName().Name + "/" + made.Name);
        body.Emit(OpCodes.Ldstr, member);
        body.Emit(OpCodes.Ldc_I4, parameters.Length);
        body.Emit(OpCodes.Newarr, typeof(object));
        for (int i = 0; i < parameters.Length; ++i) {
            body.Emit(OpCodes.Dup);
            body.Emit(OpCodes.Ldc_I4, i);
            body.Emit(OpCodes.Ldarg, (short)(isStatic ? i : i + 1));
            body.Emit(OpCodes.Box, parameters[i]);
            body.Emit(OpCodes.Stelem_Ref);
        }
        body.Emit(OpCodes.Ldtoken, result);
        body.Emit(OpCodes.Call, typeOf);
        body.Emit(OpCodes.Call, run);
    }

    // APL's constructor runs the one of the base when it comes to that: the object is there already.
    void DefineConstructor(PlannedClass made, Type[] parameters, string[] names) {
        ConstructorBuilder constructor = made.Type.DefineConstructor(MethodAttributes.Public, CallingConventions.Standard, parameters);
        for (int i = 0; i < names.Length && i < parameters.Length; ++i)
            if (names[i].Length != 0) constructor.DefineParameter(i + 1, ParameterAttributes.None, names[i]);
        ILGenerator body = constructor.GetILGenerator();
        CallApl(body, made, HostedCall.Constructor, "", false, parameters, typeof(void));
        body.Emit(OpCodes.Pop);
        body.Emit(OpCodes.Ret);
        made.Constructors.Add(parameters);
    }

    void InheritConstructors(PlannedClass made) {
        PlannedClass parent = PlannedBases(made).FirstOrDefault();
        IEnumerable<Type[]> all = parent != null ? parent.Constructors
            : Resolve(made.Parent).GetConstructors(inherited).Where(c => c.IsPublic || c.IsFamily || c.IsFamilyOrAssembly)
                  .Select(c => c.GetParameters().Select(p => p.ParameterType).ToArray());
        foreach (Type[] parameters in all.Where(p => !p.Any(t => t.IsByRef || t.IsPointer)).ToArray()) DefineConstructor(made, parameters, new string[0]);
    }

    void DefineProperty(PlannedClass made, PlannedMember member) {
        PropertyInfo replaced = member.Has(PlannedFlags.Static) ? null : ReplacedProperty(made, member.Name);
        Type type = member.Result.Kind == Kind.Nothing && replaced != null ? replaced.PropertyType : Resolve(member.Result);
        Type[] index = (member.Parameters ?? new Given[0]).Select(Resolve).ToArray();
        MethodAttributes access = MethodAttributes.SpecialName | (member.Has(PlannedFlags.Protected) ? MethodAttributes.Family : MethodAttributes.Public);
        PropertyBuilder property = made.Type.DefineProperty(member.Name, PropertyAttributes.None, type, index);
        if (member.Has(PlannedFlags.Reads))
            property.SetGetMethod(DefineMethod(made, member, "get_" + member.Name, access, type, index, HostedCall.Get));
        if (member.Has(PlannedFlags.Writes))
            property.SetSetMethod(DefineMethod(made, member, "set_" + member.Name, access, typeof(void), index.Concat(new[] { type }).ToArray(), HostedCall.Set));
        if (replaced == null || replaced.PropertyType != type) return;
        PropertyBuilder before = made.Type.DefineProperty(baseCall + member.Name, PropertyAttributes.None, type, index);
        MethodInfo get = replaced.GetGetMethod(true), set = replaced.GetSetMethod(true);
        if (get != null && !get.IsAbstract) before.SetGetMethod(DefineBaseCall(made, get, index));
        if (set != null && !set.IsAbstract) before.SetSetMethod(DefineBaseCall(made, set, index.Concat(new[] { type }).ToArray()));
    }

    PropertyInfo ReplacedProperty(PlannedClass made, string name) {
        IEnumerable<Type> above = new[] { ForeignBase(made) }.Concat(made.Interfaces.Select(Resolve));
        return above.SelectMany(t => t.GetProperties(inherited)).FirstOrDefault(p => p.Name == name);
    }

    static readonly Type[] handlers = { typeof(Action), typeof(Action<>), typeof(Action<,>), typeof(Action<,,>), typeof(Action<,,,>),
                                        typeof(Action<,,,,>), typeof(Action<,,,,,>), typeof(Action<,,,,,,>), typeof(Action<,,,,,,,>) };

    void DefineEvent(PlannedClass made, PlannedMember member) {
        Type[] parameters = (member.Parameters ?? new Given[0]).Select(Resolve).ToArray();
        if (parameters.Length >= handlers.Length) throw new AplError(AplError.Limit);
        Type handler = parameters.Length == 0 ? handlers[0] : handlers[parameters.Length].MakeGenericType(parameters);
        EventBuilder raised = made.Type.DefineEvent(member.Name, EventAttributes.None, handler);
        raised.SetAddOnMethod(DefineAccessor(made, "add_" + member.Name, "AddHandler", member.Name, handler));
        raised.SetRemoveOnMethod(DefineAccessor(made, "remove_" + member.Name, "RemoveHandler", member.Name, handler));
    }

    static MethodBuilder DefineAccessor(PlannedClass made, string name, string does, string raised, Type handler) {
        const MethodAttributes attributes = MethodAttributes.Public | MethodAttributes.SpecialName | MethodAttributes.HideBySig;
        MethodBuilder accessor = made.Type.DefineMethod(name, attributes, typeof(void), new[] { handler });
        ILGenerator body = accessor.GetILGenerator();
        body.Emit(OpCodes.Ldarg_0);
        body.Emit(OpCodes.Ldstr, raised);
        body.Emit(OpCodes.Ldarg_1);
        body.Emit(OpCodes.Call, typeof(Hosted).GetMethod(does));
        body.Emit(OpCodes.Ret);
        return accessor;
    }
}

}
