// What the interpreter asks about types that it makes from its classes.
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Reflection;
using System.Runtime.Serialization;
using System.Text;

namespace Zalvor {

static class HostedOperations {
    [Flags] enum Trait { Interface = 1, Sealed = 2 }  // as hosted_types.cpp has them

    // The answer begins with the class that is to blame, or an empty text.
    static bool Succeeds(Builder builder, Action build, ref Writer to) {
        try {
            build();
        } catch (Exception) when (builder.AtWork != null) {
            to.Text(builder.AtWork);
            return false;
        }
        to.Text("");
        return true;
    }

    // False: it is none of these.
    public static bool Run(Operation operation, ref Reader from, ref Writer to) {
        switch (operation) {
        case Operation.DescribeType: {
            Type type = TypeOf(from.Value());
            to.Text(type.FullName);
            to.Value((int)((type.IsInterface ? Trait.Interface : 0) | (type.IsSealed ? Trait.Sealed : 0)));
            to.Text(Engine.PlaceInApl(type));
            return true;
        }
        case Operation.BuildTypes: {  // name of the assembly, its classes, and whether to say which one can't be a type
            var builder = new Builder(from.Text(), null, new string[0], "");
            Given[] plans = from.Value().List;
            Type[] made = null;
            if ((int)from.Value().Value == 0) made = builder.Build(plans);
            else if (!Succeeds(builder, () => made = builder.Build(plans), ref to)) return true;
            foreach (Type each in made) to.Object(TypeHandle.Of(each));
            return true;
        }
        case Operation.SaveAssembly: {  // name, path, pairs of an attribute and its text, the key's file, classes, the workspace's file, our folder and arguments
            string name = from.Text(), path = from.Text();
            var builder = new Builder(name, path, from.Texts(), from.Text());
            Given[] plans = from.Value().List;
            using (Stream workspace = File.OpenRead(from.Text())) {
                builder.AddResource(Engine.WorkspaceResource, workspace);
                foreach (string resource in new[] { Engine.FolderResource, Engine.ArgumentsResource })
                    builder.AddResource(resource, new MemoryStream(Encoding.UTF8.GetBytes(from.Text())));
                if (Succeeds(builder, () => builder.Build(plans), ref to)) builder.Save();
            }
            return true;
        }
        case Operation.Allocate: to.Object(FormatterServices.GetUninitializedObject(TypeOf(from.Value()))); return true;
        case Operation.ConstructBase: ConstructBase(from.Value().Value, from.Value().List); return true;
        case Operation.RaiseEvent: Hosted.Raise(from.Value().Value, from.Text(), from.Value().List); return true;
        case Operation.FindAbandoned: {  // for each number, whether nobody but the interpreter held its object
            long[] numbers = from.Value().List.Select(n => Convert.ToInt64(n.Value)).ToArray();
            foreach (bool abandoned in Objects.Abandon(numbers)) to.Value(abandoned);
            return true;
        }
        case Operation.HasMember: {
            Type type = TypeOf(from.Value());
            string name = from.Text();
            to.Value(type.GetInterfaces().Concat(new[] { type }).Any(t => t.GetMember(name).Length != 0));
            return true;
        }
        case Operation.HostedType: {  // of a class, by its assembly and name: its place there, and the type; nothing: there is none
            Type type = Engine.FindType(from.Text(), from.Text());
            if (type == null) { to.Nothing(); return true; }
            to.Text(type.Assembly.GetName().Name + "/" + type.FullName);
            to.Object(TypeHandle.Of(type));
            return true;
        }
        default: return false;
        }
    }

    static Type TypeOf(Given handle) { return ((TypeHandle)handle.Value).Type; }

    // The object is there already; what the constructor of its nearest ancestor outside APL does is still to be done.
    // Without arguments to choose by: the one that takes none, if there is such a one.
    static void ConstructBase(object made, Given[] arguments) {
        IEnumerable<ConstructorInfo> all = Builder.Foreign(made.GetType()).GetConstructors(BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Instance);
        object[] converted;
        Callable chosen = Binder.Choose(all.Where(c => !c.IsPrivate && !c.IsAssembly).Select(Callable.Of), arguments ?? new Given[0], null, out converted);
        if (chosen == null && arguments == null) return;
        if (chosen == null) throw new AplError(AplError.Domain);
        chosen.Method.Invoke(made, converted);
    }
}

}
