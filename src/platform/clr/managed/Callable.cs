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
    readonly bool compilable;
    int calls;
    Func<object, object[], object> compiled;

    Callable(MethodBase method) {
        Method = method;
        Parameters = method.GetParameters();
        TakesMore = Parameters.Length != 0 && Parameters[Parameters.Length - 1].IsDefined(typeof(ParamArrayAttribute), false);
        compilable = !method.ContainsGenericParameters && Parameters.All(p => !p.ParameterType.IsByRef && !p.ParameterType.IsPointer) &&
                     !(method is MethodInfo && ((MethodInfo)method).ReturnType.IsPointer);
    }

    static readonly Dictionary<MethodBase, Callable> known = new Dictionary<MethodBase, Callable>();
    public static Callable Of(MethodBase method) {
        lock (known) {
            Callable found;
            return known.TryGetValue(method, out found) ? found : known[method] = new Callable(method);
        }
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
        Expression[] arguments = Parameters.Select(
            (p, i) => (Expression)Expression.Convert(Expression.ArrayIndex(given, Expression.Constant(i)), p.ParameterType)).ToArray();
        Expression call;
        if (Method is ConstructorInfo) call = Expression.New((ConstructorInfo)Method, arguments);
        else if (Method.IsStatic) call = Expression.Call((MethodInfo)Method, arguments);
        else {
            Type type = Method.DeclaringType;  // a struct is changed where it is
            Expression self = type.IsValueType ? Expression.Unbox(instance, type) : Expression.Convert(instance, type);
            call = Expression.Call(self, (MethodInfo)Method, arguments);
        }
        call = IsVoid ? Expression.Block(call, Expression.Constant(null)) : (Expression)Expression.Convert(call, typeof(object));
        return Expression.Lambda<Func<object, object[], object>>(call, instance, given).Compile();
    }
}

}
