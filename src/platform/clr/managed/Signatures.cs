// Members as :Signature writes them, for whoever looks them up.
using System;
using System.Linq;
using System.Reflection;

namespace Zalvor {

static class Signatures {
    // Int32, Double[], List[Int32]; an ampersand behind what is passed by reference.
    public static string TypeName(Type type) {
        if (type.IsByRef) return TypeName(type.GetElementType()) + "&";
        if (type.IsArray) return TypeName(type.GetElementType()) + "[" + new string(',', type.GetArrayRank() - 1) + "]";
        if (!type.IsGenericType) return type.Name;
        return type.Name.Split('`')[0] + "[" + string.Join(",", type.GetGenericArguments().Select(TypeName)) + "]";
    }

    static string Of(ParameterInfo[] parameters) {
        return string.Join(",", parameters.Select(p => (TypeName(p.ParameterType) + " " + p.Name).TrimEnd()));
    }

    static string Of(MethodInfo method) {
        string result = method.ReturnType == typeof(void) ? "" : TypeName(method.ReturnType) + "←";
        return (result + method.Name + " " + Of(method.GetParameters())).TrimEnd();
    }

    static string Of(MemberInfo member) {
        var property = member as PropertyInfo;
        if (property != null) return (TypeName(property.PropertyType) + "←" + property.Name + " " + Of(property.GetIndexParameters())).TrimEnd();
        if (member is MethodInfo) return Of((MethodInfo)member);
        if (member is ConstructorInfo) return (TypeName(member.DeclaringType) + " " + Of(((ConstructorInfo)member).GetParameters())).TrimEnd();
        if (member is FieldInfo) return TypeName(((FieldInfo)member).FieldType) + "←" + member.Name;
        return member is EventInfo ? member.Name + " " + TypeName(((EventInfo)member).EventHandlerType) : FullName((Type)member);
    }

    static bool IsShared(MemberInfo member) {
        if (member is PropertyInfo) return ((PropertyInfo)member).GetAccessors().Any(IsShared);
        if (member is EventInfo) return IsShared(((EventInfo)member).GetAddMethod());
        return member is MethodInfo ? ((MethodInfo)member).IsStatic : member is FieldInfo && ((FieldInfo)member).IsStatic;
    }

    // What it is, and its signature.
    public static string[] OfMember(MemberInfo member, string kind) { return new[] { IsShared(member) ? "Shared " + kind : kind, Of(member) }; }

    public static string FullName(Type type) { return type.Namespace == null ? TypeName(type) : type.Namespace + "." + TypeName(type); }

    // For whoever gave it other arguments.
    public static string WhatItTakes(string name, Callable[] methods, Given[] given) {
        const int most = 2;
        Callable[] alike = methods.Where(m => m.Parameters.Length == given.Length).ToArray();
        Given nobody = given.Where((g, i) => g.Kind == Kind.Text && g.Function == null && alike.All(m => Callbacks.IsDelegate(m.Parameters[i].ParameterType))).FirstOrDefault();
        if (alike.Length != 0 && nobody != null) return name + " takes a function, and \"" + nobody.Value + "\" is none";
        if (alike.Length == 0) alike = methods;
        string forms = string.Join(" or ", alike.Take(most).Select(m => "(" + Of(m.Parameters) + ")"));
        int others = methods.Length - Math.Min(most, alike.Length);
        return name + " takes " + forms + (others == 0 ? "" : ", among others");
    }

    // One for each overload.
    public static string[] OfMethod(object target, string name) {
        const BindingFlags all = BindingFlags.Public | BindingFlags.Static | BindingFlags.Instance | BindingFlags.FlattenHierarchy;
        return Members.TypeOf(target).GetMember(name, MemberTypes.Method, all).Cast<MethodInfo>().Select(Of).ToArray();
    }

    // The names of an enumeration, each with its value behind it; nothing for other types.
    public static string[] OfEnumeration(Type type) {
        if (!type.IsEnum) return new string[0];
        return type.GetEnumNames().SelectMany(n => new[] { n, Convert.ToString(Convert.ChangeType(Enum.Parse(type, n), Enum.GetUnderlyingType(type))) }).ToArray();
    }
}

}
