⍝ needs libzalvor-dotnet.so
⍝ A DataTable and a matrix.
      ⎕USING←'System' 'System.Data,System.Data.dll'
      t←⎕NEW DataTable ⋄ {}t.Columns.Add'Name'String ⋄ {}t.Columns.Add'Age'Int32
      2010⌶t(3 2⍴'Ann' 30 'Bob' 25 '' 0)(''0) ⍝ with what stands for no value in each column
      2011⌶t ⋄ 2011⌶t('nobody' ¯1) ⋄ (2011⌶⍠'Invert'1)t
 Ann         30 
 Bob         25 
 [Null]  [Null] 
 Ann     30
 Bob     25
 nobody  ¯1
  Ann  Bob  [Null]   30 25  [Null]  
      (2010⌶⍠'Invert'1)t((2011⌶⍠'Invert'1)t) ⋄ t.Rows.Count ⋄ (2010⌶⍠'Invert'1)t(('Cy' 'Di')(,7)) ⍝ and back
6
LENGTH ERROR
»      (2010⌶⍠'Invert' 1)t((2011⌶⍠'Invert' 1)t) ⋄ t.Rows.Count ⋄ (2010⌶⍠'Inve
»      rt' 1)t(('Cy' 'Di')(,7)) ⍝ and back
»                                                                ∧
      2010⌶t(1 3⍴1)
LENGTH ERROR
»      2010⌶t(1 3⍴1)
»          ∧
      1 2 3(2010⌶)t(1 2⍴1)
LENGTH ERROR
»      1 2 3(2010⌶)t(1 2⍴1)
»           ∧
      t←⎕NEW DataTable ⋄ {}t.Columns.Add'Day'DateTime ⋄ t.PrimaryKey←,t.Columns[0] ⋄ 2010⌶t(2 1⍴'2024-02-29' '2024-03-01') ⋄ t.Rows[1]['Day'].Month
3
      2010⌶t(2 1⍴'2025-01-01' '2024-02-29')
EXCEPTION: Failed to enable constraints. One or more rows contain values violating non-null, unique, or foreign-key constraints.
»      2010⌶t(2 1⍴'2025-01-01' '2024-02-29')
»          ∧
      t.Rows.Count ⋄ 2010⌶t(1 1⍴⊂1 2) ⍝ all rows, or none
2
DOMAIN ERROR: Day takes DateTime
»      t.Rows.Count ⋄ 2010⌶t(1 1⍴⊂1 2) ⍝ all rows, or none
»                         ∧
      t←⎕NEW DataTable ⋄ {}t.Columns.Add'Age'Int32 ⋄ {}t.Columns.Add'Card'Decimal ⍝ a letter is a text, and 100×19.99 nearly whole
      2010⌶t(2 2⍴'7' 4111111111111111(100×19.99)5) ⋄ (,2011⌶t)-7 4111111111111111 1999 5
0 0 0 0
      m←⎕NEW DataTable ⋄ {}m.Columns.Add'At'Int64 ⋄ 2010⌶m(1 1⍴1710751417000.0005) ⋄ (2011⌶m)-1710751417000 ⍝ so is a calculated time
0
      2010⌶t(1 2⍴2.5 5)
DOMAIN ERROR: Age takes Int32
»      2010⌶t(1 2⍴2.5 5)
»          ∧
      2011⌶⎕NS''
DOMAIN ERROR
»      2011⌶⎕NS''
»          ∧
⍝ Variables as data sources: changes go both ways.
      v←1 2 3 ⋄ s←2015⌶'v' ⋄ s[1]←20 ⋄ v ⋄ s.Add⊂'new' ⋄ s.RemoveAt 0 ⋄ v ⋄ v[1]←5 ⋄ s[0] ⋄ v,←7 ⋄ s.Count
1 20 3
20 3  new 
5
4
      s≡2015⌶'v'
1
      m←2 2⍴'Ann' 30 'Bob' 25 ⋄ s←('Name' 'Age',⍪String Int32)(2015⌶)'m' ⋄ s.Table.Columns[1].ColumnName
Age
      row←s[0] ⋄ row['Age']←31 ⋄ m ⋄ m[2;2]←26 ⋄ s[1]['Age'] ⋄ m⍪←'Zoe' 7 ⋄ s.Count ⋄ row.Delete ⋄ m
 Ann  31
 Bob  25
26
3
 Bob  26
 Zoe   7
      m←3
DOMAIN ERROR: Cannot change rank of a databound array
»      m←3
»       ∧
      m←2 3⍴0
DOMAIN ERROR: Cannot change the number of columns in a databound matrix
»      m←2 3⍴0
»       ∧
      String(2015⌶)'m'
DOMAIN ERROR: Binding types cannot be redefined
»      String(2015⌶)'m'
»            ∧
      p←⎕NS'' ⋄ p.(name age)←'Ann' 30 ⋄ s←2015⌶'p' ⋄ s['age']←31 ⋄ p.age ⋄ p.name←'Eve' ⋄ s['name']
31
Eve
      ≢2012⌶0 ⋄ 2014⌶'v' ⋄ ≢2012⌶0 ⋄ 2014⌶0 ⋄ ≢2012⌶0
3
1
2
1
0
⍝ A list of namespaces has their variables as columns; lists and namespaces within have sources of their own.
      c←⎕NS¨3⍴⊂'' ⋄ c.Name←'Ann' 'Bob' 'Carl' ⋄ c.Sold←(1 2 3)(4 5)⍬ ⋄ s←2015⌶'c' ⋄ s[1].Item['Name']←'Eve' ⋄ c.Name ⋄ (2⊃c).Name←'Bea' ⋄ s[1]['Name']
 Ann  Eve  Carl 
Bea
      r←s.AddNew ⋄ r['Name']←'New' ⋄ r.EndEdit ⋄ (⊃⌽c).Name ⋄ c↓⍨←1 ⋄ s.Count ⋄ c,←⎕NS⊃c ⋄ (⊃⌽c).Name←'Zoe' ⋄ s[3]['Name']
New
3
Zoe
      o←s[0]['Sold'] ⋄ o.Add 6 ⋄ (⊃c).Sold ⋄ (⊃c).Sold,←7 ⋄ o.Count
4 5 6
4
      p←⎕NS'' ⋄ p.Boss←⎕NS'' ⋄ p.Boss.(Name Shop)←'Kim'p ⋄ s←2015⌶'p' ⋄ b←s['Boss'] ⋄ b['Name']←'Lee' ⋄ p.Boss.Name ⋄ b['Shop']
Lee
System.Data.DataRowView
      m←2 2⍴⍳4 ⋄ s←2015⌶'m' ⋄ m[2;]←7 8 ⋄ m⍪←9 10 ⋄ m←⌽m ⋄ s[1]['m_1'] ⋄ s[2]['m_2'] ⋄ ≢2012⌶0 ⋄ 2014⌶0
8
9
3
1
      m←2 2⍴'Ann'(2 2⍴'pen' 1 'ink' 2)'Bob'(1 2⍴'cap' 9) ⋄ s←('Name' 'Sold',⍪String('What' 'Count',⍪String Int32))(2015⌶)'m' ⍝ tables in a table
      o←s[0]['Sold'] ⋄ o[1].Item['Count']←7 ⋄ o[0].Delete ⋄ m ⋄ (2⊃,m)[1;2]←8 ⋄ o[0]['Count'] ⋄ m[1;2]←⊂2 2⍴'hat' 5 ⋄ o.Count
 Ann   ink  7 
 Bob   cap  9 
8
2
      o←s[1]['Sold'] ⋄ s[0].Delete ⋄ o[0].Item['Count']←3 ⋄ m ⋄ m[1;2]←5 ⋄ DBNull.Value≡s[0]['Sold'] ⋄ 2014⌶0
 Bob   cap  3 
1
1
      w←'2024-02-29' '2025-01-01' ⋄ s←DateTime(2015⌶)'w' ⋄ w,←⊂'2026-03-01' ⋄ s[2].Month
3
      v←1 2 3 ⋄ s←2015⌶'v' ⋄ s←0 ⋄ s←2015⌶'v' ⋄ s.Clear ⋄ s.Add 4 ⋄ v ⍝ the source stays for as long as v is bound
4
      {}⎕FX'r←local v;s' 's←Object(2015⌶)''v'' ⋄ s.Add 7 ⋄ v,←8 ⋄ t.Add 9 ⋄ r←v s.Count' ⋄ t←2015⌶'v' ⋄ local 1 2 ⋄ local,3 ⋄ v ⍝ each of a name's variables has its own
 1 2 7 8  4
 3 7 8  3
4 9 9
      s←2015⌶'c' ⋄ s.Table.Clear ⋄ ≢c ⋄ r←s.AddNew ⋄ r['Name']←'New' ⋄ r.EndEdit ⋄ c.Name
0
 New 
      x←2 2 2⍴0 ⋄ 2015⌶'x'
DOMAIN ERROR: Cannot databind to an array with rank greater than two
»      x←2 2 2⍴0 ⋄ 2015⌶'x'
»                      ∧
      2015⌶'nobody'
DOMAIN ERROR
»      2015⌶'nobody'
»          ∧
