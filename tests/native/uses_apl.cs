// For dotnet_test.py: a program that knows nothing of APL but the types in an assembly.
using System;
using System.Threading;

class Program {
    sealed class Loud : Shop.Till {  // derives from a class of APL's
        public Loud() : base("loud") { }
        public override string Label() { return base.Label().ToUpper(); }
    }

    static void Main() {
        var till = new Shop.Till("till");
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
        Environment.ExitCode = 7;
    }
}
