// For dotnet_test.py: a program that knows nothing of APL but the types in an assembly.
using System;
using System.Collections;
using System.ComponentModel;
using System.Linq;
using System.Reflection;
using System.Threading;
using System.Threading.Tasks;

class Program {
    sealed class Loud : Shop.Till {  // derives from a class of APL's
        public Loud() : base("loud") { }
        public override string Label() { return base.Label().ToUpper(); }
    }

    static void UseBag() {  // no class, but a NetType
        Bag bag = new Bag("ann"), other = new Bag("bob");
        Console.WriteLine(bag.Name + " " + bag.Count + " " + bag.Size);
        other.Size = 7;
        Console.WriteLine(other.Name + " " + bag.Name);
        double rest;
        Console.WriteLine(Bag.Cut(4.25, out rest) + " " + rest);
        var numbers = new ArrayList { 3, 1, 2 };
        numbers.Sort(bag);
        Console.WriteLine(string.Join(" ", numbers.ToArray()));
    }

    static void ThrowThrough(Shop.Till till) {  // from APL's view, all of these come at the same time
        int own = 0;
        Parallel.For(0, 300, i => {
            try { till.Ask(() => { throw new Exception("no " + i); }); } catch (Exception error) { if (error.Message == "no " + i) Interlocked.Increment(ref own); }
        });
        Console.WriteLine(own + " errors of their own");
    }

    static void Main() {
        var till = new Shop.Till("till");
        ThrowThrough(till);
        new Thread(() => till.Rest(600)) { IsBackground = true }.Start();  // nobody waits for it
        till.Sold += what => Console.WriteLine("sold " + what);
        till.Add(2.5);
        till.Add("tea");
        Console.WriteLine(till.Count + " " + till.Total + " " + till.Label() + " " + till.Owner);
        till.Owner = "Ann";
        Console.WriteLine(till.Owner + " " + Shop.Till.Mean(new[] { 1.0, 2, 6 }) + " " + new Loud().Label());
        try { Shop.Till.Mean(null); } catch (Exception error) { Console.WriteLine(error.Message); }
        var other = new Thread(() => Console.WriteLine(till.Label()));
        other.Start();
        other.Join();
        Shop.Priced priced = till;
        Console.WriteLine(priced.Price(3) + " " + till.Price(3) + " " + priced.Vat);
        int part = 7;
        Console.WriteLine(till.Split(4.5, ref part) + " " + part);
        Console.WriteLine(new Shop.Till.Drawer().Key + " " + till.Open().Key + " " + ((Shop.Till.Locked)till.Open()).Opens("brass"));
        Console.Write(till["pen"] + " ");
        try { Console.Write(till["gold"]); } catch (ArgumentException error) { Console.WriteLine(error.Message); }
        Console.WriteLine(typeof(Shop.Till).GetCustomAttribute<DescriptionAttribute>().Description + " " + typeof(Shop.Till).GetCustomAttribute<Shop.Checked>().By);
        UseBag();
        Console.WriteLine(till.Ask(() => Task.Run(() => till.Price(2)).Result));  // what it waits for is APL's
        byte[] bytes = Enumerable.Range(0, 3000000).Select(i => (byte)i).ToArray();
        Console.WriteLine(Shop.Till.Flip(bytes).SequenceEqual(bytes.Reverse()));
        try { Shop.Till.Typed(); } catch (Exception error) { Console.WriteLine(error.Message); }  // nobody types here
        Environment.ExitCode = 7;
    }
}
