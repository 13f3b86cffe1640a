// APL classes become types. What their members do is APL's (Hosted.cs); whoever uses them sees ordinary types.
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Reflection;
using System.Reflection.Emit;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Zalvor {

[AttributeUsage(AttributeTargets.Class)]
public sealed class AplClassAttribute : Attribute {  // marks what was made here
    public readonly string Name;
    public AplClassAttribute(string name) { Name = name; }
}

// One assembly. Interfaces come first, each class behind the one that it derives from or lies in.
sealed class Builder {
    const BindingFlags inherited = BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Instance;
    const string baseCall = "base.";  // before the name of a method that APL has overridden
    const MethodAttributes abstractOne = MethodAttributes.Public | MethodAttributes.Virtual | MethodAttributes.NewSlot | MethodAttributes.HideBySig | MethodAttributes.Abstract;
    const MethodAttributes explicitOne = MethodAttributes.Private | MethodAttributes.Virtual | MethodAttributes.Final | MethodAttributes.NewSlot | MethodAttributes.HideBySig;

    static readonly ConstructorInfo mark = typeof(AplClassAttribute).GetConstructors()[0];
    static readonly ConstructorInfo defaultMember = typeof(DefaultMemberAttribute).GetConstructors()[0];  // what C#'s brackets mean

    readonly Dictionary<string, PlannedClass> classes = new Dictionary<string, PlannedClass>();
    readonly AssemblyBuilder assembly;
    readonly ModuleBuilder module;
    readonly string file;

    // Without a path it lives in memory alone. The attributes are pairs, such as AssemblyTitleAttribute and its text.
    public Builder(string name, string path, string[] attributes, string keyFile) {
        file = string.IsNullOrEmpty(path) ? null : Path.GetFileName(path);
        AssemblyBuilderAccess access = file == null ? AssemblyBuilderAccess.Run : AssemblyBuilderAccess.Save;
        var full = new AssemblyName(name);
        Version version;
        int at = Array.IndexOf(attributes, "AssemblyVersionAttribute");
        if (at >= 0 && Version.TryParse(attributes[at + 1], out version)) full.Version = version;
        if (keyFile.Length != 0) full.KeyPair = KeyIn(keyFile);
        assembly = AppDomain.CurrentDomain.DefineDynamicAssembly(full, access, file == null ? null : Path.GetDirectoryName(path));
        for (int i = 0; i + 1 < attributes.Length; i += 2)
            if (i != at) Describe(attributes[i], attributes[i + 1]);
        module = file == null ? assembly.DefineDynamicModule(name) : assembly.DefineDynamicModule(name, file);
    }

    static StrongNameKeyPair KeyIn(string file) {
        byte[] contents = File.ReadAllBytes(file);
        if (file.EndsWith(".pfx", StringComparison.OrdinalIgnoreCase))  // a certificate has it
            contents = ((RSACryptoServiceProvider)new X509Certificate2(contents, "", X509KeyStorageFlags.Exportable).PrivateKey).ExportCspBlob(true);
        var pair = new StrongNameKeyPair(contents);
        try { if (pair.PublicKey.Length != 0) return pair; } catch (ArgumentException) { }
        throw new CryptographicException("The key file holds no pair of keys");
    }

    void Describe(string attribute, string value) {
        Type type = typeof(AssemblyTitleAttribute).Assembly.GetType("System.Reflection." + attribute);
        ConstructorInfo made = type == null ? null : type.GetConstructor(new[] { typeof(string) });
        if (made == null) throw new AplError(AplError.Domain);
        assembly.SetCustomAttribute(new CustomAttributeBuilder(made, new object[] { value }));
    }

    public Type[] Build(Given[] plans) {
        PlannedClass[] all = plans.Select(p => new PlannedClass(p.List)).ToArray();
        Each(all, Declare);
        DefineInterfaces(all);
        PlannedClass[] late = all.Where(c => !c.IsInterface && !complete.Contains(c)).ToArray();
        Each(late, DefineConstructors);
        foreach (Action each in waiting) each();
        Each(late, DefineClass);
        Each(late.Where(IsAttribute), Complete);  // before who has them
        Each(all, Complete);
        return all.Select(each => each.Type.CreateType()).ToArray();
    }

    readonly HashSet<PlannedClass> complete = new HashSet<PlannedClass>();

    // Interfaces are complete before classes are.
    void DefineInterfaces(PlannedClass[] all) {
        PlannedClass[] interfaces = all.Where(c => c.IsInterface).ToArray();
        if (file == null) DefineWithAttributes(interfaces, all.Where(c => c.Type.DeclaringType == null && IsAttribute(c)).ToArray());
        Each(interfaces.Where(c => !complete.Contains(c)), DefineInterface);
    }

    // In memory the attributes of ours that interfaces have come earlier still, and these may have interfaces themselves.
    void DefineWithAttributes(PlannedClass[] interfaces, PlannedClass[] attributes) {
        for (int before = -1; before != complete.Count;) {
            before = complete.Count;
            PlannedClass[] ready = ReadyAmong(attributes);
            Each(ready, DefineConstructors);
            Each(ready, DefineClass);
            Each(ready, Complete);
            Each(ReadyAmong(interfaces), DefineInterface);
        }
    }

    // Those that want nothing but each other and what is complete.
    PlannedClass[] ReadyAmong(PlannedClass[] open) {
        PlannedClass[] ready = open.Where(c => !complete.Contains(c) && Planned(c.Interfaces).All(complete.Contains)).ToArray();
        for (int before = -1; before != ready.Length;) {
            before = ready.Length;
            ready = ready.Where(c => PlannedBases(c).Concat(AttributesOf(c)).All(n => complete.Contains(n) || ready.Contains(n))).ToArray();
        }
        return ready;
    }
    IEnumerable<PlannedClass> AttributesOf(PlannedClass made) { return Planned(made.Attributes.Concat(made.Members.SelectMany(m => m.Attributes)).Select(a => a.Type)); }
    IEnumerable<PlannedClass> Planned(IEnumerable<Given> types) { return types.Where(t => t.Kind == Kind.Text && classes.ContainsKey((string)t.Value)).Select(t => classes[(string)t.Value]); }

    // Whose turn it is; when building fails, it is to blame.
    public string AtWork { get; private set; }
    void Each(IEnumerable<PlannedClass> those, Action<PlannedClass> step) {
        foreach (PlannedClass each in those) {
            AtWork = each.Name;
            step(each);
        }
        AtWork = null;
    }
    void Complete(PlannedClass made) {
        made.Type.CreateType();
        complete.Add(made);
    }

    bool IsAttribute(PlannedClass made) { return !made.IsInterface && typeof(Attribute).IsAssignableFrom(ForeignBase(made)); }

    public void AddResource(string name, Stream contents) { module.DefineManifestResource(name, contents, ResourceAttributes.Public); }
    public void Save() { assembly.Save(file); }

    // A type of .NET comes as an object, one of this assembly by its name. What is put together of both comes in parts: the
    // type of an array's items and its rank, or a generic type and its arguments.
    Type Resolve(Given type) {
        if (type.Kind == Kind.Object) return Bridge.TypeIn(type.Value);
        if (type.List != null) {
            Type of = Resolve(type.List[0]);
            if (type.List[1].Kind != Kind.Int32) return of.MakeGenericType(type.List.Skip(1).Select(Resolve).ToArray());
            var rank = (int)type.List[1].Value;
            return rank == 1 ? of.MakeArrayType() : of.MakeArrayType(rank);
        }
        var name = type.Value as string;
        return string.IsNullOrEmpty(name) ? typeof(object) : PlannedOf(name).Type;
    }

    PlannedClass PlannedOf(string name) {
        PlannedClass planned;
        if (!classes.TryGetValue(name, out planned)) throw new TypeLoadException(name);
        return planned;
    }

    Type Resolve(PlannedParameter parameter) { return parameter.IsByRef ? Resolve(parameter.Type).MakeByRefType() : Resolve(parameter.Type); }
    Type[] TypesOf(PlannedMember member) { return member.Parameters.Select(Resolve).ToArray(); }
    static bool[] OnlyWritten(PlannedMember member) { return member.Parameters.Select(p => p.IsOnlyWritten).ToArray(); }
    Type ResultOf(PlannedMember member) { return member.HasResult ? Resolve(member.Result) : typeof(void); }

    void Declare(PlannedClass made) {
        TypeAttributes kind = made.IsInterface ? TypeAttributes.Interface | TypeAttributes.Abstract : TypeAttributes.Class;
        Type parent = made.IsInterface ? null : Resolve(made.Parent);
        Type[] interfaces = made.Interfaces.Select(Resolve).ToArray();
        int within = made.Name.LastIndexOf('+');
        PlannedClass around = null;  // the one that it lies in may have been made before, or be no type
        if (within >= 0) classes.TryGetValue(made.Name.Substring(0, within), out around);
        made.Type = around == null ? module.DefineType(made.Name.Replace('+', '.'), kind | TypeAttributes.Public, parent, interfaces)
                                   : around.Type.DefineNestedType(made.Name.Substring(within + 1), kind | TypeAttributes.NestedPublic, parent, interfaces);
        classes[made.Name] = made;
        if (made.IsInterface) return;
        made.Type.SetCustomAttribute(new CustomAttributeBuilder(mark, new object[] { made.Name }));
    }

    void DefineConstructors(PlannedClass made) {
        if (file != null) AplCode.RequireWorkspace(made.Type);
        foreach (PlannedMember member in made.Members.Where(m => m.Kind == PlannedKind.Constructor)) DefineConstructor(made, TypesOf(member), member);
        if (made.Constructors.Count == 0) InheritConstructors(made);
    }

    readonly List<Action> waiting = new List<Action>();  // for the constructors of attributes

    // Its methods can be tied to those that stand for them only when it is complete. A saved assembly numbers all methods
    // by their classes, so these come first, or their ties would go to others.
    void DefineInterface(PlannedClass made) {
        DefineMembers(made);
        Complete(made);
        MethodInfo[] methods = made.Type.CreateType().GetMethods();  // in the order of their definitions
        made.Slots = made.Slots.Select((s, i) => new Slot(methods[i], s.Result, s.Parameters, s.OnlyWritten)).ToArray();
    }

    void DefineClass(PlannedClass made) {
        foreach (PlannedConstructor each in made.Constructors)
            if (each.Member != null) Decorate(each.Member, each.Builder.SetCustomAttribute, each.Builder.DefineParameter);
        DefineMembers(made);
        foreach (EventInfo each in WantedEvents(made).Where(e => !made.Events.Contains(e.Name))) DefineEvent(made, each.Name, each.EventHandlerType);
        FillGaps(made);
    }

    void DefineMembers(PlannedClass made) {
        Decorate(made.Attributes, made.Type.SetCustomAttribute, null);
        foreach (PlannedMember member in made.Members) {
            switch (member.Kind) {
            case PlannedKind.Method: DefineMethod(made, member); break;
            case PlannedKind.Property: DefineProperty(made, member); break;
            case PlannedKind.Event: DefineEvent(made, member); break;
            }
        }
        foreach (var accessors in made.Members.Where(m => m.Kind == PlannedKind.Getter || m.Kind == PlannedKind.Setter).GroupBy(m => m.Name)) DefineAccessors(made, accessors);
    }

    // Attributes go where they stand, or to what their target names.
    void Decorate(PlannedAttribute[] all, Action<CustomAttributeBuilder> self, Func<string, Action<CustomAttributeBuilder>> find) {
        foreach (PlannedAttribute each in all) {
            Action<CustomAttributeBuilder> target = each.Target.Length == 0 ? self : each.Target == "assembly" ? assembly.SetCustomAttribute : find == null ? null : find(each.Target);
            if (target == null) throw new AplError(AplError.Domain);
            PlannedClass ours = each.Type.Kind == Kind.Text ? PlannedOf((string)each.Type.Value) : null;
            if (ours == null) target(AttributeOfDotnet(each));
            else if (ours.Constructors.Count != 0) target(AttributeOfOurs(each, ours));
            else if (file == null) throw new AplError(AplError.Nonce);  // the interface will soon be complete, and have no more
            else waiting.Add(() => target(AttributeOfOurs(each, ours)));
        }
    }

    CustomAttributeBuilder AttributeOfDotnet(PlannedAttribute attribute) {
        object[] arguments;
        Callable constructor = Binder.Choose(Resolve(attribute.Type).GetConstructors().Select(Callable.Of), attribute.Arguments, null, out arguments);
        if (constructor == null) throw new AplError(AplError.Domain);
        return new CustomAttributeBuilder((ConstructorInfo)constructor.Method, arguments);
    }

    static CustomAttributeBuilder AttributeOfOurs(PlannedAttribute attribute, PlannedClass type) {  // its constructors can't be asked for their parameters yet
        Given[] given = attribute.Arguments;
        PlannedConstructor found = type.Constructors.FirstOrDefault(
            c => c.Parameters.Length == given.Length && given.Zip(c.Parameters, Conversions.Suits).All(suits => suits));
        if (found == null) throw new AplError(AplError.Domain);
        return new CustomAttributeBuilder(found.Builder, given.Zip(found.Parameters, Conversions.ConvertedIfPossible).ToArray());
    }

    void Decorate(PlannedMember member, Action<CustomAttributeBuilder> self, Func<int, ParameterAttributes, string, ParameterBuilder> define) {
        var parameters = new Dictionary<string, ParameterBuilder>();
        for (int i = 0; i < member.Parameters.Length; ++i) {
            PlannedParameter each = member.Parameters[i];
            var how = (each.Passing & Passing.Out) != 0 ? ParameterAttributes.Out : (each.Passing & Passing.Optional) != 0 ? ParameterAttributes.Optional | ParameterAttributes.HasDefault : ParameterAttributes.None;
            if (each.Name.Length == 0 && how == ParameterAttributes.None) continue;
            ParameterBuilder made = parameters[each.Name] = define(i + 1, how, each.Name);
            if ((how & ParameterAttributes.HasDefault) != 0) made.SetConstant(UsualValue(Resolve(each.Type)));
        }
        Decorate(member.Attributes, self, name => {
            if (name == "return") return define(0, ParameterAttributes.None, null).SetCustomAttribute;
            ParameterBuilder found;
            return parameters.TryGetValue(name, out found) ? found.SetCustomAttribute : (Action<CustomAttributeBuilder>)null;
        });
    }

    static object UsualValue(Type type) { return type.IsPrimitive ? Activator.CreateInstance(type) : null; }

    // What a base or an interface asks for and APL doesn't have: only its call is an error.
    void FillGaps(PlannedClass made) {
        IEnumerable<Slot> wanted = ForeignBase(made).GetMethods(inherited).Where(m => m.IsAbstract).Select(m => new Slot(m)).Concat(InterfaceSlots(made));
        PlannedClass[] family = new[] { made }.Concat(PlannedBases(made)).ToArray();
        foreach (Slot each in wanted) {
            if (family.Any(c => c.Implemented.Contains(each.Method))) continue;
            MethodBuilder own = family.Select(c => c.Find(each)).FirstOrDefault(m => m != null);
            if (own != null) {  // IEnumerable<T> and IEnumerable want GetEnumerator, but not the same one
                if (own.ReturnType != each.Result) AplCode.CallOther(DefineExplicit(made, each).GetILGenerator(), own, each);
                continue;
            }
            MethodBuilder method = made.Type.DefineMethod(each.Method.Name, AccessOf(each.Method) | MethodAttributes.Virtual | MethodAttributes.HideBySig, each.Result, each.Parameters);
            made.Defined[each.Described] = method;
            AplCode.Refuse(method.GetILGenerator(), made.Name + "." + each.Method.Name);
        }
    }

    // Of the interfaces that the base doesn't have.
    IEnumerable<Slot> InterfaceSlots(PlannedClass made) {
        Type above = ForeignBase(made);
        return made.Interfaces.SelectMany(SlotsOf).Where(s => !s.Method.DeclaringType.IsAssignableFrom(above));
    }
    IEnumerable<Slot> SlotsOf(Given anInterface) {
        if (anInterface.Kind != Kind.Object) return PlannedOf((string)anInterface.Value).Slots;
        Type type = Resolve(anInterface);
        return new[] { type }.Concat(type.GetInterfaces()).SelectMany(i => i.GetMethods()).Select(m => new Slot(m));
    }

    // The nearest ancestor that isn't made here, and what is.
    IEnumerable<PlannedClass> PlannedBases(PlannedClass of) {
        PlannedClass parent;
        for (var at = of; at.Parent.Kind == Kind.Text && classes.TryGetValue((string)at.Parent.Value, out parent); at = parent) yield return parent;
    }
    Type CompleteBase(PlannedClass of) { return Resolve((PlannedBases(of).LastOrDefault() ?? of).Parent); }  // perhaps made of a class in another assembly
    Type ForeignBase(PlannedClass of) { return Foreign(CompleteBase(of)); }
    public static Type Foreign(Type type) {  // above all that were made here
        Type found = type;
        for (Type at = type; at != null; at = at.BaseType)
            if (at.IsDefined(typeof(AplClassAttribute), false)) found = at.BaseType;
        return found;
    }

    // Methods of the bases that one of that name stands for: all that it says it overrides, and what has no body yet.
    IEnumerable<Slot> Replaced(PlannedClass made, PlannedMember member) {
        IEnumerable<MethodInfo> found = CompleteBase(made).GetMethods(inherited).Where(m => m.IsVirtual && !m.IsFinal && !m.IsPrivate && !m.IsAssembly);
        found = found.Where(m => m.IsAbstract || member.Has(PlannedFlags.Overrides));
        return found.Select(m => new Slot(m)).Concat(InterfaceSlots(made)).Where(s => s.Method.Name == member.Name);
    }

    void DefineMethod(PlannedClass made, PlannedMember member) {
        if (made.IsInterface) {
            DefineAbstract(made, member, member.Name, ResultOf(member), TypesOf(member));
            return;
        }
        if (member.IsExplicit) {
            foreach (Slot each in SlotsOf(made.Interfaces[member.Interface]).Where(s => s.Method.Name == member.Name)) Implement(made, member, each, HostedCall.Method);
            return;
        }
        if (!member.Has(PlannedFlags.HasSignature) && !member.Has(PlannedFlags.Static)) {
            var done = new HashSet<string>();
            foreach (Slot each in Replaced(made, member).ToArray()) {
                if (!done.Add(each.Described)) continue;
                DefineMethod(made, member, member.Name, AccessOf(each.Method), each.Result, each.Parameters, each.OnlyWritten);
                if (!each.Method.IsAbstract) DefineBaseCall(made, each);
            }
            if (done.Count != 0) return;
        }
        Type[] types = TypesOf(member);
        DefineMethod(made, member, member.Name, AccessOf(member), ResultOf(member), types, OnlyWritten(member));
        MethodInfo same = member.Has(PlannedFlags.Static) ? null : ForeignBase(made).GetMethod(member.Name, inherited, null, types, null);
        if (same != null && same.IsVirtual && !same.IsAbstract && !same.IsFinal) DefineBaseCall(made, new Slot(same));
    }

    static MethodAttributes AccessOf(MethodInfo replaced) { return replaced.IsPublic ? MethodAttributes.Public : MethodAttributes.Family; }
    static MethodAttributes AccessOf(PlannedMember member) { return member.Has(PlannedFlags.Protected) ? MethodAttributes.Family : MethodAttributes.Public; }

    string PlaceOf(PlannedClass made) { return file == null ? made.Name : assembly.GetName().Name + "/" + made.Name; }

    MethodBuilder DefineMethod(PlannedClass made, PlannedMember member, string name, MethodAttributes access, Type result, Type[] parameters, bool[] onlyWritten = null, HostedCall how = HostedCall.Method) {
        MethodAttributes reach = member.Has(PlannedFlags.Static) ? MethodAttributes.Static : MethodAttributes.Virtual;
        MethodBuilder method = made.Type.DefineMethod(name, access | reach | MethodAttributes.HideBySig, result, parameters);
        if (how == HostedCall.Method && parameters.Length == member.Parameters.Length) Decorate(member, method.SetCustomAttribute, method.DefineParameter);
        made.Defined[Slot.Describe(name, parameters)] = method;
        AplCode.Call(method.GetILGenerator(), how, PlaceOf(made), member.AplName, member.Has(PlannedFlags.Static), parameters, onlyWritten, result);
        return method;
    }

    MethodBuilder DefineAbstract(PlannedClass made, PlannedMember member, string name, Type result, Type[] parameters) {
        MethodBuilder method = made.Type.DefineMethod(name, abstractOne, result, parameters);
        if (member.Kind == PlannedKind.Method) Decorate(member, method.SetCustomAttribute, method.DefineParameter);
        made.Slots = made.Slots.Concat(new[] { new Slot(method, result, parameters, member.Kind == PlannedKind.Method ? OnlyWritten(member) : null) }).ToArray();
        return method;
    }

    void Implement(PlannedClass made, PlannedMember member, Slot wanted, HostedCall how) {
        if (file != null && wanted.Method.DeclaringType.IsNested && wanted.Method.DeclaringType.Assembly == assembly) {  // it has another number in the file
            if (made.Defined.ContainsKey(wanted.Described)) throw new AplError(AplError.Nonce);
            DefineMethod(made, member, wanted.Method.Name, MethodAttributes.Public, wanted.Result, wanted.Parameters, wanted.OnlyWritten, how);
            return;
        }
        AplCode.Call(DefineExplicit(made, wanted).GetILGenerator(), how, PlaceOf(made), member.AplName, false, wanted.Parameters, wanted.OnlyWritten, wanted.Result);
    }

    // Only whoever sees the object as the interface reaches it.
    static MethodBuilder DefineExplicit(PlannedClass made, Slot wanted) {
        if (!made.Implemented.Add(wanted.Method)) throw new AplError(AplError.Domain);
        MethodBuilder method = made.Type.DefineMethod(wanted.Method.DeclaringType.FullName + "." + wanted.Method.Name, explicitOne, wanted.Result, wanted.Parameters);
        made.Type.DefineMethodOverride(method, wanted.Method);
        return method;
    }

    // The way to the method that was there before, for ⎕BASE.
    static MethodBuilder DefineBaseCall(PlannedClass made, Slot overridden) {
        MethodBuilder method = made.Type.DefineMethod(baseCall + overridden.Method.Name, MethodAttributes.Public | MethodAttributes.SpecialName, overridden.Result, overridden.Parameters);
        AplCode.CallOverridden(method.GetILGenerator(), overridden);
        return method;
    }

    // APL's constructor runs the one of the base when it comes to that: the object is there already.
    void DefineConstructor(PlannedClass made, Type[] parameters, PlannedMember member) {
        ConstructorBuilder constructor = made.Type.DefineConstructor(MethodAttributes.Public, CallingConventions.Standard, parameters);
        AplCode.Call(constructor.GetILGenerator(), HostedCall.Constructor, PlaceOf(made), member == null ? "" : member.AplName, false, parameters, null, typeof(void));
        made.Constructors.Add(new PlannedConstructor(constructor, parameters, member));
    }

    void InheritConstructors(PlannedClass made) {
        PlannedClass parent = PlannedBases(made).FirstOrDefault();
        IEnumerable<Type[]> all = parent != null ? parent.Constructors.Select(c => c.Parameters)
            : Resolve(made.Parent).GetConstructors(inherited).Where(c => c.IsPublic || c.IsFamily || c.IsFamilyOrAssembly)
                  .Select(c => c.GetParameters().Select(p => p.ParameterType).ToArray());
        foreach (Type[] parameters in all.Where(p => !p.Any(t => t.IsByRef || t.IsPointer)).ToArray()) DefineConstructor(made, parameters, null);
    }

    void DefineProperty(PlannedClass made, PlannedMember member) {
        if (member.IsExplicit) {
            foreach (Slot each in SlotsOf(made.Interfaces[member.Interface])) {
                if (each.Method.Name == "get_" + member.Name) Implement(made, member, each, HostedCall.Get);
                if (each.Method.Name == "set_" + member.Name) Implement(made, member, each, HostedCall.Set);
            }
            return;
        }
        PropertyInfo replaced = member.Has(PlannedFlags.Static) || made.IsInterface ? null : ReplacedProperty(made, member.Name);
        Type type = member.HasResult ? Resolve(member.Result) : replaced != null ? replaced.PropertyType : TypeInInterface(made, member.Name);
        Type[] index = TypesOf(member), withValue = index.Concat(new[] { type }).ToArray();
        MethodAttributes access = MethodAttributes.SpecialName | AccessOf(member);
        PropertyBuilder property = made.Type.DefineProperty(member.Name, PropertyAttributes.None, type, index);
        if (member.Has(PlannedFlags.Default)) made.Type.SetCustomAttribute(new CustomAttributeBuilder(defaultMember, new object[] { member.Name }));
        Decorate(member.Attributes, property.SetCustomAttribute, null);
        if (member.Has(PlannedFlags.Reads))
            property.SetGetMethod(DefineAccessor(made, member, "get_" + member.Name, access, type, index, HostedCall.Get));
        if (member.Has(PlannedFlags.Writes))
            property.SetSetMethod(DefineAccessor(made, member, "set_" + member.Name, access, typeof(void), withValue, HostedCall.Set));
        if (replaced == null || replaced.PropertyType != type) return;
        PropertyBuilder before = made.Type.DefineProperty(baseCall + member.Name, PropertyAttributes.None, type, index);
        MethodInfo get = replaced.GetGetMethod(true), set = replaced.GetSetMethod(true);
        if (get != null && !get.IsAbstract) before.SetGetMethod(DefineBaseCall(made, new Slot(get)));
        if (set != null && !set.IsAbstract) before.SetSetMethod(DefineBaseCall(made, new Slot(set)));
    }

    MethodBuilder DefineAccessor(PlannedClass made, PlannedMember member, string name, MethodAttributes access, Type result, Type[] parameters, HostedCall how) {
        return made.IsInterface ? DefineAbstract(made, member, name, result, parameters) : DefineMethod(made, member, name, access, result, parameters, null, how);
    }

    // Functions that read and set a property; each says of itself which one.
    void DefineAccessors(PlannedClass made, IEnumerable<PlannedMember> accessors) {
        PlannedMember get = accessors.LastOrDefault(m => m.Kind == PlannedKind.Getter), set = accessors.LastOrDefault(m => m.Kind == PlannedKind.Setter);
        Type[] withValue = set == null ? null : TypesOf(set);
        if (get == null && withValue.Length == 0) throw new AplError(AplError.Domain);
        Type type = get != null ? ResultOf(get) : withValue.Last();
        Type[] index = get != null ? TypesOf(get) : withValue.Take(withValue.Length - 1).ToArray();
        PropertyBuilder property = made.Type.DefineProperty((get ?? set).Name, PropertyAttributes.None, type, index);
        if (get != null) property.SetGetMethod(DefineMethod(made, get, "get_" + get.Name, MethodAttributes.SpecialName | AccessOf(get), type, index));
        if (set != null) property.SetSetMethod(DefineMethod(made, set, "set_" + set.Name, MethodAttributes.SpecialName | AccessOf(set), typeof(void), index.Concat(new[] { type }).ToArray()));
    }

    Type TypeInInterface(PlannedClass made, string property) {  // of one of ours; else any object will do
        Slot found = made.IsInterface ? null : InterfaceSlots(made).FirstOrDefault(s => s.Method.Name == "get_" + property);
        return found == null ? typeof(object) : found.Result;
    }

    PropertyInfo ReplacedProperty(PlannedClass made, string name) {
        IEnumerable<Type> above = new[] { ForeignBase(made) }.Concat(made.Interfaces.Where(i => i.Kind == Kind.Object).Select(Resolve));
        return above.SelectMany(t => t.GetProperties(inherited)).FirstOrDefault(p => p.Name == name);
    }

    static readonly Type[] handlers = { typeof(Action), typeof(Action<>), typeof(Action<,>), typeof(Action<,,>), typeof(Action<,,,>),
                                        typeof(Action<,,,,>), typeof(Action<,,,,,>), typeof(Action<,,,,,,>), typeof(Action<,,,,,,,>) };

    // Of bases and interfaces that leave them to the class, such as INotifyPropertyChanged. They have types of their own.
    IEnumerable<EventInfo> WantedEvents(PlannedClass made) {
        Type above = ForeignBase(made);
        IEnumerable<Type> interfaces = made.Interfaces.Where(i => i.Kind == Kind.Object).Select(Resolve).SelectMany(i => i.GetInterfaces().Concat(new[] { i }));
        return above.GetEvents(inherited).Where(e => e.GetAddMethod(true).IsAbstract).Concat(interfaces.Where(i => !i.IsAssignableFrom(above)).SelectMany(i => i.GetEvents()));
    }

    void DefineEvent(PlannedClass made, PlannedMember member) {
        Type[] parameters = TypesOf(member);
        if (parameters.Length >= handlers.Length) throw new AplError(AplError.Limit);
        Type handler = parameters.Length == 0 ? handlers[0] : handlers[parameters.Length].MakeGenericType(parameters);
        EventInfo wanted = made.IsInterface ? null : WantedEvents(made).FirstOrDefault(e => e.Name == member.Name);
        DefineEvent(made, member.Name, wanted == null ? handler : wanted.EventHandlerType);
    }

    static void DefineEvent(PlannedClass made, string name, Type handler) {
        made.Events.Add(name);
        EventBuilder raised = made.Type.DefineEvent(name, EventAttributes.None, handler);
        raised.SetAddOnMethod(DefineHandlerChange(made, "add_" + name, "AddHandler", name, handler));
        raised.SetRemoveOnMethod(DefineHandlerChange(made, "remove_" + name, "RemoveHandler", name, handler));
    }

    static MethodBuilder DefineHandlerChange(PlannedClass made, string name, string does, string raised, Type handler) {
        const MethodAttributes attributes = MethodAttributes.Public | MethodAttributes.Virtual | MethodAttributes.SpecialName | MethodAttributes.HideBySig;
        var parameters = new[] { handler };
        MethodBuilder changer = made.Type.DefineMethod(name, attributes, typeof(void), parameters);
        AplCode.ChangeHandlers(changer.GetILGenerator(), does, raised);
        return made.Defined[Slot.Describe(name, parameters)] = changer;
    }
}

}
