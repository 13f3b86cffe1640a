// AppDomains beside the first one, which makes them all. Each has a bridge of its own.
using System;
using System.Collections.Generic;
using System.IO;

namespace Zalvor {

static class Domains {
    sealed class Made {
        public AppDomain Domain;
        public DomainStarter Starter;
    }
    static readonly Dictionary<int, Made> all = new Dictionary<int, Made>();

    public static IntPtr Make(int number, string name) {  // its entry
        string bridge = typeof(Domains).Assembly.Location;
        var setup = new AppDomainSetup { ApplicationBase = Path.GetDirectoryName(bridge) };
        AppDomain made = AppDomain.CreateDomain(name, null, setup);
        var starter = (DomainStarter)made.CreateInstanceFromAndUnwrap(bridge, typeof(DomainStarter).FullName);
        all[number] = new Made { Domain = made, Starter = starter };
        return starter.Start(Bridge.Services, number);
    }

    public static bool Unload(int number) {  // false: somebody is in it
        Made made = all[number];
        if (!made.Starter.Close()) return false;
        AppDomain.Unload(made.Domain);
        all.Remove(number);
        return true;
    }
}

// What the first AppDomain holds of another.
public sealed class DomainStarter : MarshalByRefObject {
    public override object InitializeLifetimeService() { return null; }  // as long as its AppDomain
    public IntPtr Start(IntPtr services, int number) {
        Objects.Domain = (long)number << 32;
        return Bridge.Start(services);
    }
    public bool Close() { return Bridge.Close(); }
}

}
