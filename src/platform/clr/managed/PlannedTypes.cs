// What the interpreter says of its classes before they are types: dotnet/types/class_plans.h has the other half.
using System;
using System.Collections.Generic;
using System.Linq;
using System.Reflection;
using System.Reflection.Emit;

namespace Zalvor {

enum PlannedKind { Method, Constructor, Property, Event, Getter, Setter }
[Flags] enum PlannedFlags { None = 0, Static = 1, Protected = 2, Overrides = 4, Reads = 8, Writes = 16, HasSignature = 32, Default = 64 }
[Flags] enum Passing { In = 1, Out = 2, Modify = 4, Optional = 8 }  // Modify is C#'s ref

sealed class PlannedParameter {
    public readonly string Name;  // may be missing
    public readonly Given Type;   // likewise: then it takes any object
    public readonly Passing Passing;

    public PlannedParameter(Given[] from) {
        int at = 0;
        Name = (string)from[at++].Value;
        Type = from[at++];
        Passing = (Passing)Convert.ToInt32(from[at].Value);
    }
    public bool IsByRef { get { return (Passing & (Passing.Out | Passing.Modify)) != 0; } }
    public bool IsOnlyWritten { get { return (Passing & (Passing.Out | Passing.Modify)) == Passing.Out; } }
}

sealed class PlannedAttribute {
    public readonly Given Type;
    public readonly Given[] Arguments;
    public readonly string Target;  // "return", "assembly" or a parameter's name; empty: what it stands with

    public PlannedAttribute(Given[] from) {
        int at = 0;
        Type = from[at++];
        Arguments = from[at++].List;
        Target = (string)from[at].Value;
    }
}

sealed class PlannedMember {
    public readonly PlannedKind Kind;
    public readonly string Name, AplName;
    public readonly PlannedFlags Flags;
    public readonly Given Result;     // a type; nothing: it has none
    public readonly int Interface;    // whose member of that name it is; -1: it is the class's own
    public readonly PlannedParameter[] Parameters;
    public readonly PlannedAttribute[] Attributes;

    public PlannedMember(Given[] from) {
        int at = 0;
        Kind = (PlannedKind)Convert.ToInt32(from[at++].Value);
        Name = (string)from[at++].Value;
        AplName = (string)from[at++].Value;
        Flags = (PlannedFlags)Convert.ToInt32(from[at++].Value);
        Result = from[at++];
        Interface = (int)from[at++].Value;
        Parameters = from[at++].List.Select(p => new PlannedParameter(p.List)).ToArray();
        Attributes = from[at].List.Select(a => new PlannedAttribute(a.List)).ToArray();
    }
    public bool Has(PlannedFlags flag) { return (Flags & flag) != 0; }
    public bool HasResult { get { return Result.Kind != Zalvor.Kind.Nothing; } }
    public bool IsExplicit { get { return Interface >= 0; } }
}

// A method that a base or an interface has. One of ours can't be asked for its types before these are complete.
sealed class Slot {
    public readonly MethodInfo Method;
    public readonly Type Result;
    public readonly Type[] Parameters;
    public readonly bool[] OnlyWritten;
    public Slot(MethodInfo method, Type result, Type[] parameters, bool[] onlyWritten) { Method = method; Result = result; Parameters = parameters; OnlyWritten = onlyWritten; }
    public Slot(MethodInfo method) : this(method, method.ReturnType, method.GetParameters().Select(p => p.ParameterType).ToArray(), method.GetParameters().Select(p => p.IsOut && !p.IsIn).ToArray()) { }

    public string Described { get { return Describe(Method.Name, Parameters); } }
    public static string Describe(string name, IEnumerable<Type> parameters) { return name + "(" + string.Join(",", parameters.Select(p => p.ToString())) + ")"; }
}

sealed class PlannedConstructor {
    public readonly ConstructorBuilder Builder;
    public readonly Type[] Parameters;
    public readonly PlannedMember Member;  // null: the base has it
    public PlannedConstructor(ConstructorBuilder builder, Type[] parameters, PlannedMember member) { Builder = builder; Parameters = parameters; Member = member; }
}

sealed class PlannedClass {
    public readonly string Name;  // Outer+Inner, where one lies in another
    public readonly bool IsInterface;
    public readonly Given Parent;
    public readonly Given[] Interfaces;
    public readonly PlannedAttribute[] Attributes;
    public readonly PlannedMember[] Members;

    public TypeBuilder Type;
    public readonly List<PlannedConstructor> Constructors = new List<PlannedConstructor>();
    public Slot[] Slots = new Slot[0];                                            // of an interface
    public readonly Dictionary<string, MethodBuilder> Defined = new Dictionary<string, MethodBuilder>();  // as Slot.Describe has them
    public readonly HashSet<string> Events = new HashSet<string>();
    public readonly HashSet<MethodInfo> Implemented = new HashSet<MethodInfo>();                          // those of interfaces, under other names

    public MethodBuilder Find(Slot wanted) {
        MethodBuilder found;
        return Defined.TryGetValue(wanted.Described, out found) ? found : null;
    }

    public PlannedClass(Given[] from) {
        int at = 0;
        Name = (string)from[at++].Value;
        IsInterface = (int)from[at++].Value != 0;
        Parent = from[at++];
        Interfaces = from[at++].List;
        Attributes = from[at++].List.Select(a => new PlannedAttribute(a.List)).ToArray();
        Members = from[at].List.Select(m => new PlannedMember(m.List)).ToArray();
    }
}

}
