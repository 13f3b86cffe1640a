// The code of members that belong to APL: each hands its arguments over, and takes back what the interpreter answers.
using System;
using System.Linq;
using System.Reflection;
using System.Reflection.Emit;

namespace Zalvor {

static class AplCode {
    static readonly MethodInfo typeOf = typeof(Type).GetMethod("GetTypeFromHandle");
    static readonly MethodInfo run = typeof(Hosted).GetMethod("Run"), require = typeof(Hosted).GetMethod("Require");

    // Of the type's initialiser: before all else the interpreter runs, and has the classes of the assembly.
    public static void RequireWorkspace(TypeBuilder type) {
        ILGenerator body = type.DefineTypeInitializer().GetILGenerator();
        body.Emit(OpCodes.Ldtoken, type);
        body.Emit(OpCodes.Call, require);
        body.Emit(OpCodes.Ret);
    }

    static void Put(ILGenerator body, LocalBuilder array, int at, Action item) {
        body.Emit(OpCodes.Ldloc, array);
        body.Emit(OpCodes.Ldc_I4, at);
        item();
        body.Emit(OpCodes.Stelem_Ref);
    }

    static LocalBuilder NewArray(ILGenerator body, Type of, int count) {
        LocalBuilder made = body.DeclareLocal(of.MakeArrayType());
        body.Emit(OpCodes.Ldc_I4, count);
        body.Emit(OpCodes.Newarr, of);
        body.Emit(OpCodes.Stloc, made);
        return made;
    }

    static void TypeOf(ILGenerator body, Type type) {
        body.Emit(OpCodes.Ldtoken, type);
        body.Emit(OpCodes.Call, typeOf);
    }

    // `ofClass` is how the interpreter finds it. APL sees no parameters that are only written, and answers all that are.
    public static void Call(ILGenerator body, HostedCall how, string ofClass, string member, bool isStatic, Type[] parameters, bool[] onlyWritten, Type result) {
        int first = isStatic ? 0 : 1;
        int[] all = Enumerable.Range(0, parameters.Length).ToArray(), given = all.Where(i => onlyWritten == null || !onlyWritten[i]).ToArray();
        int[] written = all.Where(i => parameters[i].IsByRef).ToArray();
        LocalBuilder arguments = NewArray(body, typeof(object), given.Length), types = null, values = null;
        for (int i = 0; i < given.Length; ++i) Put(body, arguments, i, () => {
            Type type = parameters[given[i]];
            body.Emit(OpCodes.Ldarg, (short)(first + given[i]));
            if (type.IsByRef) body.Emit(OpCodes.Ldobj, type = type.GetElementType());
            body.Emit(OpCodes.Box, type);
        });
        if (written.Length != 0) {
            types = NewArray(body, typeof(Type), written.Length);
            values = NewArray(body, typeof(object), written.Length);
            for (int i = 0; i < written.Length; ++i) Put(body, types, i, () => TypeOf(body, parameters[written[i]].GetElementType()));
        }
        body.Emit(OpCodes.Ldc_I4, (int)how);
        body.Emit(isStatic ? OpCodes.Ldnull : OpCodes.Ldarg_0);
        body.Emit(OpCodes.Ldstr, ofClass);
        body.Emit(OpCodes.Ldstr, member);
        body.Emit(OpCodes.Ldloc, arguments);
        TypeOf(body, result);
        foreach (LocalBuilder each in new[] { types, values }) {
            if (each == null) body.Emit(OpCodes.Ldnull);
            else body.Emit(OpCodes.Ldloc, each);
        }
        body.Emit(OpCodes.Call, run);
        for (int i = 0; i < written.Length; ++i) {
            Type type = parameters[written[i]].GetElementType();
            body.Emit(OpCodes.Ldarg, (short)(first + written[i]));
            body.Emit(OpCodes.Ldloc, values);
            body.Emit(OpCodes.Ldc_I4, i);
            body.Emit(OpCodes.Ldelem_Ref);
            body.Emit(OpCodes.Unbox_Any, type);
            body.Emit(OpCodes.Stobj, type);
        }
        if (result == typeof(void)) body.Emit(OpCodes.Pop);
        else body.Emit(OpCodes.Unbox_Any, result);
        body.Emit(OpCodes.Ret);
    }

    public static void CallOverridden(ILGenerator body, Slot overridden) {
        for (int i = 0; i <= overridden.Parameters.Length; ++i) body.Emit(OpCodes.Ldarg, (short)i);
        body.Emit(OpCodes.Call, overridden.Method);
        body.Emit(OpCodes.Ret);
    }

    // Of the same name, but with another result.
    public static void CallOther(ILGenerator body, MethodInfo other, Slot wanted) {
        for (int i = 0; i <= wanted.Parameters.Length; ++i) body.Emit(OpCodes.Ldarg, (short)i);
        body.Emit(OpCodes.Callvirt, other);
        body.Emit(OpCodes.Box, other.ReturnType);
        body.Emit(OpCodes.Unbox_Any, wanted.Result);
        body.Emit(OpCodes.Ret);
    }

    public static void Refuse(ILGenerator body, string member) {
        body.Emit(OpCodes.Ldstr, member);
        body.Emit(OpCodes.Newobj, typeof(NotImplementedException).GetConstructor(new[] { typeof(string) }));
        body.Emit(OpCodes.Throw);
    }

    public static void ChangeHandlers(ILGenerator body, string does, string raised) {
        body.Emit(OpCodes.Ldarg_0);
        body.Emit(OpCodes.Ldstr, raised);
        body.Emit(OpCodes.Ldarg_1);
        body.Emit(OpCodes.Call, typeof(Hosted).GetMethod(does));
        body.Emit(OpCodes.Ret);
    }
}

}
