// APL variables and namespaces as data sources of .NET's components. Each source has a copy of the value. What the
// interpreter assigns is put into it, and what a component changes is told to the interpreter.
using System;
using System.Collections.Generic;
using System.ComponentModel;
using System.Data;
using System.Linq;

namespace Zalvor {

// The interpreter and this file number them alike.
enum BoundChange { Item, Added, Removed, Cleared }

abstract class Source {
    static readonly List<Source> all = new List<Source> { null };  // by their numbers
    int number;
    bool updating;

    public static long Add(Source made) {
        lock (all) {
            made.number = all.Count;
            all.Add(made);
            return Objects.Domain + made.number;
        }
    }
    public static Source Find(long number) { lock (all) return all[(int)number]; }
    public static void Forget(long number) { lock (all) all[(int)number] = null; }

    public abstract object Component { get; }

    // All rows, or these, with their cells. What lies behind the last one is new.
    protected abstract void Take(int count, int[] rows, object[] cells);

    public void Update(int count, Given rows, Given cells) {
        updating = true;
        try { Take(count, rows.Kind == Kind.Nothing ? null : rows.List.Select(r => Convert.ToInt32(r.Value)).ToArray(), Items(cells)); } finally { updating = false; }
    }

    // A row, or an item of a vector; the column of the one that changed.
    protected void Tell(BoundChange what, int row, int column, object value) {
        if (updating || Find(number) != this) return;
        Callbacks.Ask(Callback.BoundDataChanged, to => {
            to.Value(Objects.Domain + number);
            to.Value((int)what);
            to.Value(row);
            to.Value(column);
            to.Value(value == DBNull.Value ? null : value);
        });
    }

    protected static object[] Items(Given value) {
        if (!value.IsArray) return new[] { Conversions.ConvertedIfPossible(value, typeof(object)) };
        if (value.List == null) return value.Items.Cast<object>().ToArray();
        var items = new object[value.List.Length];
        for (int i = 0; i < items.Length; ++i) {
            Given each = value.List[i];
            items[i] = each.IsArray ? Conversions.ConvertedIfPossible(each, typeof(object)) : each.Value;
        }
        return items;
    }
}

sealed class ListSource : Source {  // a vector
    readonly BindingList<object> items;
    readonly Type type = typeof(object);

    public ListSource(Given value, Given wanted) {
        if (wanted.Kind != Kind.Nothing) type = Bridge.TypeIn(wanted.Value);
        items = new BindingList<object>(Items(value).Select(Typed).ToList());
        items.ListChanged += (sender, change) => {
            int at = change.NewIndex;
            if (change.ListChangedType == ListChangedType.ItemDeleted) Tell(BoundChange.Removed, at, 0, null);
            if (change.ListChangedType == ListChangedType.ItemAdded) Tell(BoundChange.Added, at, 0, items[at]);
            if (change.ListChangedType == ListChangedType.ItemChanged) Tell(BoundChange.Item, at, 0, items[at]);
            if (change.ListChangedType == ListChangedType.Reset && items.Count == 0) Tell(BoundChange.Cleared, 0, 0, null);
        };
    }

    public override object Component { get { return items; } }

    object Typed(object item) { return item == null || type.IsInstanceOfType(item) ? item : Conversions.Changed(item, type); }

    protected override void Take(int count, int[] rows, object[] given) {
        object[] fresh = given.Select(Typed).ToArray();
        if (rows == null && count != items.Count) {
            items.RaiseListChangedEvents = false;
            items.Clear();
            foreach (object item in fresh) items.Add(item);
            items.RaiseListChangedEvents = true;
            items.ResetBindings();
            return;
        }
        for (int i = 0; i < fresh.Length; ++i) {
            int at = rows == null ? i : rows[i];
            if (at == items.Count) items.Add(fresh[i]);
            else if (!Equals(items[at], fresh[i])) items[at] = fresh[i];
        }
    }
}

sealed class TableSource : Source {  // rows of a matrix, or namespaces; a namespace or a value alone is one row
    readonly DataTable table = new DataTable();
    readonly Type[] types;
    readonly bool single;

    public TableSource(string name, string[] columns, Type[] wanted, Given value, bool single) {
        this.single = single;
        object[] cells = Items(value);
        types = columns.Select((c, i) => wanted != null && wanted[i] != null ? wanted[i] : i < cells.Length && cells[i] is IBindingList ? typeof(IBindingList) : typeof(object)).ToArray();
        table.TableName = name;
        for (int i = 0; i < columns.Length; ++i) table.Columns.Add(columns[i], types[i]);
        table.BeginLoadData();
        Fill(cells);
        if (single && table.Rows.Count == 0) table.Rows.Add(table.NewRow());
        table.EndLoadData();
        table.AcceptChanges();
        table.DefaultView.AllowNew = table.DefaultView.AllowDelete = !single;
        table.ColumnChanging += KeepNumber;
        table.ColumnChanged += (sender, change) => {
            if (change.Row.RowState != DataRowState.Detached) Tell(BoundChange.Item, table.Rows.IndexOf(change.Row), change.Column.Ordinal, change.ProposedValue);
        };
        table.RowChanged += (sender, change) => {
            if (change.Action == DataRowAction.Add) Tell(BoundChange.Added, table.Rows.IndexOf(change.Row), 0, change.Row.ItemArray.Select(c => c == DBNull.Value ? null : c).ToArray());
        };
        table.RowDeleted += (sender, change) => change.Row.AcceptChanges();
        if (single) return;
        table.RowDeleting += (sender, change) => Tell(BoundChange.Removed, table.Rows.IndexOf(change.Row), 0, null);
        table.TableCleared += (sender, change) => Tell(BoundChange.Cleared, 0, 0, null);
    }

    public override object Component { get { return single ? (object)table.DefaultView[0] : table.DefaultView; } }

    // Components give what was typed as text, if the column may have anything.
    static void KeepNumber(object sender, DataColumnChangeEventArgs change) {
        object before = change.Column.DataType == typeof(object) ? change.Row[change.Column] : null;
        double typed;
        bool isNumber = before is double || before is int || before is bool;
        if (isNumber && change.ProposedValue is string && double.TryParse((string)change.ProposedValue, out typed)) change.ProposedValue = typed;
    }

    void Fill(object[] cells) {
        for (int at = 0; at < cells.Length; at += types.Length) table.Rows.Add(RowAt(cells, at));
    }

    protected override void Take(int count, int[] rows, object[] cells) {
        if (rows == null) {
            while (table.Rows.Count > count) table.Rows.RemoveAt(table.Rows.Count - 1);
            rows = Enumerable.Range(0, count).ToArray();
        }
        int next = 0;
        foreach (int row in rows) {
            if (row == table.Rows.Count) table.Rows.Add(RowAt(cells, next));
            else Change(table.Rows[row], cells, next);
            table.Rows[row].AcceptChanges();
            next += types.Length;
        }
    }

    object[] RowAt(object[] cells, int at) {
        var row = new object[types.Length];
        for (int i = 0; i < row.Length; ++i) row[i] = Cell(cells[at + i], types[i]);
        return row;
    }

    void Change(DataRow row, object[] cells, int at) {
        row.EndEdit();  // else its view shows what was typed last
        for (int i = 0; i < types.Length; ++i) {
            object cell = Cell(cells[at + i], types[i]);
            if (!Equals(row[i], cell)) row[i] = cell;
        }
    }

    static object Cell(object value, Type type) {
        if (value == null || type == typeof(IBindingList) && !(value is IBindingList)) return DBNull.Value;
        return type.IsInstanceOfType(value) ? value : Conversions.Changed(value, type);
    }
}

}
