// A method or constructor with its parameters, which cost much to ask for. Those in frequent use get compiled calls.
using System;
using System.Collections.Generic;
using System.Linq;
using System.Linq.Expressions;
using System.Reflection;

namespace Zalvor {

sealed class Callable {
    const int CallsBeforeCompiling = 100;

    public readonly MethodBase Method;
    public readonly ParameterInfo[] Parameters;
    public readonly bool TakesMore;  // the last parameter gathers what is left
    public readonly int Outs;        // parameters that the caller need not give
    public readonly bool WantsStack; // where only compiled code can put an argument: a Span, for instance
    readonly bool changesArguments;
    readonly bool compilable;
    int calls;
    Func<object, object[], object> compiled;

    Callable(MethodBase method) {
        Method = method;
        Parameters = method.GetParameters();
        TakesMore = Gathers(method) || method is MethodInfo && method.IsVirtual && Gathers(((MethodInfo)method).GetBaseDefinition());
        Outs = Parameters.Count(IsOut);
        WantsStack = Parameters.Any(p => TypeOf(p).IsByRefLike);
        changesArguments = Parameters.Any(p => p.ParameterType.IsByRef);
        compilable = !method.ContainsGenericParameters && Parameters.All(p => !p.ParameterType.IsPointer) &&
                     !(method is MethodInfo && ((MethodInfo)method).ReturnType.IsPointer);
    }

    static bool Gathers(MethodBase method) {
        ParameterInfo last = method.GetParameters().LastOrDefault();
        return last != null && last.IsDefined(typeof(ParamArrayAttribute), false);
    }

    static readonly Dictionary<MethodBase, Callable> known = new Dictionary<MethodBase, Callable>();
    public static Callable Of(MethodBase method) {
        lock (known) {
            Callable found;
            return known.TryGetValue(method, out found) ? found : known[method] = new Callable(method);
        }
    }

    public static bool IsOut(ParameterInfo parameter) { return parameter.IsOut && parameter.ParameterType.IsByRef; }
    public static Type TypeOf(ParameterInfo parameter) {
        return parameter.ParameterType.IsByRef ? parameter.ParameterType.GetElementType() : parameter.ParameterType;
    }

    // What the interpreter gets: the result, and behind it the new values of parameters by reference.
    public object Answer(object instance, object[] arguments) {
        object result = Call(instance, arguments);
        if (!changesArguments) return IsVoid ? Bridge.NoResult : result;
        object[] changed = arguments.Where((a, i) => Parameters[i].ParameterType.IsByRef).ToArray();
        object[] all = IsVoid ? changed : new[] { result }.Concat(changed).ToArray();
        return all.Length == 1 ? all[0] : all;
    }

    public bool IsVoid { get { return Method is MethodInfo && ((MethodInfo)Method).ReturnType == typeof(void); } }

    public object Call(object instance, object[] arguments) {
        if (compiled != null) return compiled(instance, arguments);
        if (compilable && ++calls > CallsBeforeCompiling) compiled = Compile();
        var constructor = Method as ConstructorInfo;
        return constructor != null ? constructor.Invoke(arguments) : Method.Invoke(Method.IsStatic ? null : instance, arguments);
    }

    Func<object, object[], object> Compile() {
        ParameterExpression instance = Expression.Parameter(typeof(object)), given = Expression.Parameter(typeof(object[]));
        var changed = new Dictionary<ParameterExpression, Expression>();  // variables, and the place in `given` of each
        var steps = new List<Expression>();
        Expression[] arguments = Parameters.Select((p, i) => {
            Expression place = Expression.ArrayAccess(given, Expression.Constant(i));
            if (!p.ParameterType.IsByRef) return Expression.Convert(place, p.ParameterType);
            ParameterExpression variable = Expression.Variable(TypeOf(p));
            changed[variable] = place;
            if (!IsOut(p)) steps.Add(Expression.Assign(variable, Expression.Convert(place, variable.Type)));
            return (Expression)variable;
        }).ToArray();
        Expression call;
        if (Method is ConstructorInfo) call = Expression.New((ConstructorInfo)Method, arguments);
        else if (Method.IsStatic) call = Expression.Call((MethodInfo)Method, arguments);
        else {
            Type type = Method.DeclaringType;  // a struct is changed where it is
            Expression self = type.IsValueType ? Expression.Unbox(instance, type) : Expression.Convert(instance, type);
            call = Expression.Call(self, (MethodInfo)Method, arguments);
        }
        call = IsVoid ? Expression.Block(call, Expression.Constant(null)) : (Expression)Expression.Convert(call, typeof(object));
        if (changed.Count != 0) {
            ParameterExpression result = Expression.Variable(typeof(object));
            steps.Add(Expression.Assign(result, call));
            steps.AddRange(changed.Select(each => Expression.Assign(each.Value, Expression.Convert(each.Key, typeof(object)))));
            steps.Add(result);
            call = Expression.Block(changed.Keys.Concat(new[] { result }), steps);
        }
        return Expression.Lambda<Func<object, object[], object>>(call, instance, given).Compile();
    }
}

}
