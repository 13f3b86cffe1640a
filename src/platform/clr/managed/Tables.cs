// A DataTable and a matrix, row by row.
using System;
using System.Collections.Generic;
using System.Data;
using System.Linq;

namespace Zalvor {

static class Tables {
    // Appends the rows. A cell that has its column's null value is one without a value there.
    public static void Append(object table, Given cells, Given isNull) {
        var to = (DataTable)table;
        int columns = cells.Shape[1];
        if (columns != to.Columns.Count) throw new AplError(AplError.Length);
        DataColumn[] all = to.Columns.Cast<DataColumn>().ToArray();
        var rows = new object[cells.Shape[0]][];
        for (int row = 0; row < rows.Length; ++row) {
            rows[row] = new object[columns];
            for (int column = 0; column < columns; ++column) {
                int place = row * columns + column;
                bool empty = isNull.Kind != Kind.Nothing && ((bool[])isNull.Items)[place];
                rows[row][column] = empty ? DBNull.Value : Cell(cells, place, all[column]);
            }
        }
        int before = to.Rows.Count;
        to.BeginLoadData();
        try {
            foreach (object[] row in rows) to.Rows.Add(row);
            to.EndLoadData();
        } catch {  // all rows, or none
            while (to.Rows.Count > before) to.Rows.RemoveAt(to.Rows.Count - 1);
            to.EndLoadData();
            throw;
        }
    }

    // The table has conversions of its own, and says what it can't have.
    static object Cell(Given cells, int place, DataColumn column) {
        Given cell = cells.List != null ? cells.List[place] : new Given { Kind = cells.Kind, Shape = new int[0], Value = cells.Items.GetValue(place) };
        if (cell.Kind == Kind.Null) return DBNull.Value;
        if (cell.Value != null && cell.Value.GetType() == column.DataType) return cell.Value;
        if (Conversions.Suits(cell, column.DataType)) return Conversions.ConvertedIfPossible(cell, column.DataType);
        if (cell.IsArray) throw Refusal(column);
        if (cell.Kind == Kind.Character) return cell.Value.ToString();  // or its code would be the number
        object value = Conversions.ConvertedIfPossible(cell, typeof(object));
        if (value is double && !Conversions.FitsNearly((double)value, column.DataType)) throw Refusal(column);  // it would be rounded
        return value;
    }
    static AplError Refusal(DataColumn column) { return new AplError(AplError.Domain, column.ColumnName + " takes " + column.DataType.Name); }

    // A table gives a computed column the type of its first value, and turns the others into that. A reader has them as
    // they are.
    static List<object[]> RowsOf(object source, out int columns) {
        var table = source as DataTable;
        if (table != null) {
            columns = table.Columns.Count;
            return table.Rows.Cast<DataRow>().Select(row => row.ItemArray).ToList();
        }
        using (var reader = (IDataReader)source) {
            columns = reader.FieldCount;
            var rows = new List<object[]>();
            while (reader.Read()) {
                rows.Add(new object[columns]);
                reader.GetValues(rows[rows.Count - 1]);
            }
            return rows;
        }
    }

    // All cells, or a vector of columns. Where there is no value stands the column's null value.
    public static object Read(object source, Given nulls, bool asColumns) {
        int columns;
        List<object[]> from = RowsOf(source, out columns);
        int rows = from.Count;
        bool given = nulls.Kind != Kind.Nothing;
        if (given && nulls.Count != columns) throw new AplError(AplError.Length);
        object[] instead = given ? (object[])Conversions.ConvertedIfPossible(nulls, typeof(object[])) : new object[columns];
        Func<int, int, object> cell = (row, column) => {
            object value = from[row][column];
            return value != DBNull.Value ? value : instead[column];
        };
        if (asColumns)
            return Enumerable.Range(0, columns).Select(column => (object)Enumerable.Range(0, rows).Select(row => cell(row, column)).ToArray()).ToArray();
        var all = new object[rows, columns];
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < columns; ++column) all[row, column] = cell(row, column);
        return all;
    }
}

}
