// APL variables and namespaces as data sources of .NET's components. Each source has a copy of the value. What the
// interpreter assigns is put into it, and what a component changes is told to the interpreter.
using System;
using System.Collections.Generic;
using System.ComponentModel;
using System.Data;
using System.Linq;

namespace Zalvor {

// The interpreter and this file number them alike.
enum BoundChange { Item, Added, Removed }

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
    protected abstract void Take(Given value);

    public void Update(Given value) {
        updating = true;
        try { Take(value); } finally { updating = false; }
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
        if (!value.IsArray) return new[] { Binder.ConvertedIfPossible(value, typeof(object)) };
        if (value.List == null) return value.Items.Cast<object>().ToArray();
        return value.List.Select(each => Binder.ConvertedIfPossible(each, typeof(object))).ToArray();
    }
}

sealed class ListSource : Source {  // a vector
    readonly BindingList<object> items = new BindingList<object>();

    public ListSource(Given value) {
        Update(value);
        items.ListChanged += (sender, change) => {
            int at = change.NewIndex;
            if (change.ListChangedType == ListChangedType.ItemDeleted) Tell(BoundChange.Removed, at, 0, null);
            if (change.ListChangedType == ListChangedType.ItemAdded) Tell(BoundChange.Added, at, 0, items[at]);
            if (change.ListChangedType == ListChangedType.ItemChanged) Tell(BoundChange.Item, at, 0, items[at]);
        };
    }

    public override object Component { get { return items; } }

    protected override void Take(Given value) {
        object[] fresh = Items(value);
        if (fresh.Length == items.Count) {
            for (int i = 0; i < fresh.Length; ++i)
                if (!Equals(items[i], fresh[i])) items[i] = fresh[i];
            return;
        }
        items.RaiseListChangedEvents = false;
        items.Clear();
        foreach (object item in fresh) items.Add(item);
        items.RaiseListChangedEvents = true;
        items.ResetBindings();
    }
}

sealed class TableSource : Source {  // a matrix; a namespace, or a value alone, is one row
    readonly DataTable table = new DataTable();
    readonly bool single;

    public TableSource(string name, string[] columns, Type[] types, Given value, bool single) {
        this.single = single;
        table.TableName = name;
        for (int i = 0; i < columns.Length; ++i) table.Columns.Add(columns[i], types == null ? typeof(object) : types[i]);
        Update(value);
        table.DefaultView.AllowNew = table.DefaultView.AllowDelete = !single;
        table.ColumnChanged += (sender, change) => {
            if (change.Row.RowState != DataRowState.Detached) Tell(BoundChange.Item, table.Rows.IndexOf(change.Row), change.Column.Ordinal, change.ProposedValue);
        };
        table.RowChanged += (sender, change) => {
            if (change.Action == DataRowAction.Add) Tell(BoundChange.Added, table.Rows.IndexOf(change.Row), 0, change.Row.ItemArray);
        };
        table.RowDeleting += (sender, change) => Tell(BoundChange.Removed, table.Rows.IndexOf(change.Row), 0, null);
        table.RowDeleted += (sender, change) => change.Row.AcceptChanges();
    }

    public override object Component { get { return single ? (object)table.DefaultView[0] : table.DefaultView; } }

    protected override void Take(Given value) {
        object[] fresh = Items(value);
        int columns = table.Columns.Count, rows = columns == 0 ? 0 : fresh.Length / columns;
        while (table.Rows.Count > rows) table.Rows.RemoveAt(table.Rows.Count - 1);
        foreach (DataRow row in table.Rows) row.EndEdit();  // else its view shows what was typed last
        for (int row = 0; row < rows; ++row) {
            object[] cells = fresh.Skip(row * columns).Take(columns).Select((cell, i) => Cell(cell, table.Columns[i].DataType)).ToArray();
            if (row == table.Rows.Count) table.Rows.Add(cells);
            else if (!table.Rows[row].ItemArray.SequenceEqual(cells)) table.Rows[row].ItemArray = cells;
        }
        table.AcceptChanges();
    }

    static object Cell(object value, Type type) {
        if (value == null) return DBNull.Value;
        return type.IsInstanceOfType(value) ? value : Convert.ChangeType(value, type);
    }
}

}
