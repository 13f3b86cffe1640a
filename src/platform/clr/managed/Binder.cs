// Which of several methods fits the arguments best, and the arguments as it wants them.
using System;
using System.Collections.Generic;
using System.Linq;
using System.Reflection;
using static Zalvor.Conversions;

namespace Zalvor {

static class Binder {
    // The arguments seen as other types, if there are any.
    public static Given[] Cast(Given[] given, Given types) {
        if (types.Kind == Kind.Nothing) return given;
        if (types.List.Length != given.Length) throw new AplError(AplError.Domain);
        return given.Select((each, i) => Casts.Argument(each, Bridge.TypeIn(types.List[i].Value))).ToArray();
    }

    // `out` parameters may be left out; what stands in their place doesn't count. Null: the method fills it in.
    static Given[] WithoutOuts(Callable to, Given[] given) {
        int count = to.Parameters.Length;
        if (to.Outs == 0 || given.Length != count && given.Length != count - to.Outs) return given;
        int next = 0;
        return to.Parameters.Select((p, i) => Callable.IsOut(p) ? null : given.Length == count ? given[i] : given[next++]).ToArray();
    }

    static bool HasTypes(Callable method, Type[] wanted) {  // those of `out` parameters need not be there
        return wanted.SequenceEqual(method.Parameters.Select(Callable.TypeOf)) ||
               method.Outs != 0 && wanted.SequenceEqual(method.Parameters.Where(p => !Callable.IsOut(p)).Select(Callable.TypeOf));
    }

    static int CostOfCall(Callable to, Given[] given, bool gathers) {
        bool wastesSome = to.Outs != 0 && given.Length == to.Parameters.Length;  // queue.TryTake 5000 is no TryTake(out item)
        given = WithoutOuts(to, given);
        int fixedOnes = gathers ? to.Parameters.Length - 1 : to.Parameters.Length;
        if (given.Length > fixedOnes && !gathers) return Impossible;
        int total = gathers || wastesSome ? Near : Exact;
        for (int i = 0; i < Math.Max(given.Length, fixedOnes); ++i) {
            if (i >= given.Length) {
                if (!to.Parameters[i].IsOptional) return Impossible;
                total += Near;
                continue;
            }
            Type wanted = i < fixedOnes ? to.Parameters[i].ParameterType : to.Parameters[fixedOnes].ParameterType.GetElementType();
            int cost = Cost(given[i], wanted);
            if (cost == Impossible) return Impossible;
            total += cost;
        }
        return total;
    }

    static void NamesToTypes(Given[] given) {  // as typeof has it
        foreach (Given each in given) {
            if (each.Value is TypeHandle) each.Value = ((TypeHandle)each.Value).Type;
            if (each.Texts == null && each.List != null) NamesToTypes(each.List);
        }
    }

    // The method and its arguments; null: none fits.
    public static Callable Choose(IEnumerable<Callable> methods, Given[] given, Type[] overload, out object[] arguments, int below = Impossible) {
        Callable best = null;
        NamesToTypes(given);
        bool gathers = false;
        int least = below;
        foreach (Callable open in methods) {
            if (least == Exact) break;
            if (open.WantsStack) continue;
            Callable each = open.Method.IsGenericMethodDefinition ? Generics.Closed((MethodInfo)open.Method, given, overload) : open;
            if (each == null || overload != null && !HasTypes(each, overload)) continue;
            for (int way = 0; way <= (each.TakesMore ? 1 : 0); ++way) {
                int cost = CostOfCall(each, given, way == 1);
                if (cost >= least) continue;
                least = cost; best = each; gathers = way == 1;
            }
        }
        arguments = best == null ? null : Arguments(best, given, gathers);
        return best;
    }

    // Math.Max 3 4 has two arguments, but Enumerable.Sum 3 4 a single one: if nothing else will do, and it isn't taken for
    // just any object. The other way round, text.Replace'a' 'b' has one text, and two arguments.
    public static Callable ChooseForList(IEnumerable<Callable> methods, Given[] given, Type[] overload, out object[] arguments) {
        Callable found = Choose(methods, given, overload, out arguments);
        if (found == null && overload != null) found = Choose(Generics.WithTypes(methods, overload), given, null, out arguments);
        if (found != null || overload != null) return found;
        if (given.Length == 1 && !given[0].IsOnlyItem) {
            bool characters = given[0].Kind == Kind.Text && ((string)given[0].Value).Length > 1;
            return characters ? Choose(methods, given[0].Parts, null, out arguments) : null;
        }
        return Choose(methods, new[] { Given.Gathered(given) }, null, out arguments, AnyObject);
    }

    static object[] Arguments(Callable to, Given[] given, bool gathers) {
        given = WithoutOuts(to, given);
        var arguments = new object[to.Parameters.Length];
        int fixedOnes = gathers ? arguments.Length - 1 : arguments.Length;
        for (int i = 0; i < fixedOnes; ++i)
            arguments[i] = i < given.Length ? Converted(given[i], to.Parameters[i].ParameterType) : to.Parameters[i].DefaultValue;
        if (!gathers) return arguments;
        Type item = to.Parameters[fixedOnes].ParameterType.GetElementType();
        Array rest = Array.CreateInstance(item, Math.Max(0, given.Length - fixedOnes));
        for (int i = 0; i < rest.Length; ++i) rest.SetValue(Converted(given[fixedOnes + i], item), i);
        arguments[fixedOnes] = rest;
        return arguments;
    }
}

}
