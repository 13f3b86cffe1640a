/*
 * Holds one table that describes keywords and structure marks, and finds a row in it either by the
 * word that was typed or by the code in a tokenised line. Both searches go from the top and take
 * the first row that fits, and both give null when none does. The table is constant, so the
 * pointers they return stay valid and callers must not free them.
 */
#include "syntax/keywords.h"

#include <algorithm>

namespace zalvor {

namespace {

// Codes must agree with control::keyword, but the order of the rows is free, except that the first
// fitting one wins. Codes 20, 46, 58 and 59 have no row. The indents work in pairs: :If is 0 and
// 1, so its body moves in by one; :Else is -1 and 1, so it stands level with :If and its own body
// moves in again; :EndIf is -1 and 0 and returns to where :If stood. The :OrIf and :AndIf with the
// codes 22 and 21 have no text, so a typed word always finds 2 and 1 instead.
constexpr keyword_row rows[] = {
    {u"IF", u":If", 0, true, false, 0, 1},
    {u"ANDIF", u":AndIf", 1, true, false, -1, 1},
    {u"ORIF", u":OrIf", 2, true, false, -1, 1},
    {u"ELSEIF", u":ElseIf", 3, true, false, -1, 1},
    {u"ELSE", u":Else", 4, true, true, -1, 1},
    {u"ENDIF", u":EndIf", 5, true, true, -1, 0},
    {u"WHILE", u":While", 6, true, false, 0, 1},
    {u"ENDWHILE", u":EndWhile", 7, true, true, -1, 0},
    {u"REPEAT", u":Repeat", 8, true, true, 0, 1},
    {u"UNTIL", u":Until", 9, true, false, -1, 0},
    {u"ENDREPEAT", u":EndRepeat", 10, true, true, -1, 0},
    {u"FOR", u":For", 11, true, false, 0, 1},
    {u"IN", u":In", 12, false, false, 0, 0},
    {u"INEACH", u":InEach", 42, false, false, 0, 0},
    {u"ENDFOR", u":EndFor", 13, true, true, -1, 0},
    {u"SELECT", u":Select", 14, true, false, 0, 1},
    {u"CASE", u":Case", 15, true, false, -1, 1},
    {u"CASELIST", u":CaseList", 16, true, false, -1, 1},
    {u"ENDSELECT", u":EndSelect", 18, true, true, -1, 0},
    {u"HOLD", u":Hold", 38, true, false, 0, 1},
    {u"ENDHOLD", u":EndHold", 39, true, true, -1, 0},
    {u"WITH", u":With", 40, true, false, 0, 1},
    {u"ENDWITH", u":EndWith", 41, true, true, -1, 0},
    {u"DISPOSABLE", u":Disposable", 66, true, false, 0, 1},
    {u"ENDDISPOSABLE", u":EndDisposable", 67, true, true, -1, 0},
    {u"END", u":End", 19, true, true, -1, 0},
    {u"", u"", 17, false, false, 0, 0},
    {u"", u":OrIf", 22, true, false, 0, 0},
    {u"", u":AndIf", 21, true, false, 0, 0},
    {u"GOTO", u":GoTo", 23, true, false, 0, 0},
    {u"CONTINUE", u":Continue", 25, true, true, 0, 0},
    {u"LEAVE", u":Leave", 26, true, true, 0, 0},
    {u"RETURN", u":Return", 24, true, true, 0, 0},
    {u"TRAP", u":Trap", 36, true, false, 0, 1},
    {u"ENDTRAP", u":EndTrap", 37, true, true, -1, 0},
    {u"ACCESS", u":Access", 43, true, false, 0, 0},
    {u"IMPLEMENTS", u":Implements", 44, true, false, 0, 0},
    {u"REQUIRE", u":Require", 45, true, false, 0, 0},
    {u"SIGNATURE", u":Signature", 48, true, false, 0, 0},
    {u"ATTRIBUTE", u":Attribute", 49, true, false, 0, 0},
    {u"FIELD", u":Field", 60, true, false, 0, 0},
    {u"CLASS", u":Class", 50, true, false, 0, 1},
    {u"ENDCLASS", u":EndClass", 51, true, true, -1, 0},
    {u"SECTION", u":Section", 64, true, false, 0, 1},
    {u"ENDSECTION", u":EndSection", 65, true, false, -1, 0}, // its name may follow
    {u"INTERFACE", u":Interface", 52, true, false, 0, 1},
    {u"ENDINTERFACE", u":EndInterface", 53, true, true, -1, 0},
    {u"NAMESPACE", u":Namespace", 54, true, false, 0, 1},
    {u"ENDNAMESPACE", u":EndNamespace", 55, true, true, -1, 0},
    {u"PROPERTY", u":Property", 56, true, false, 0, 1},
    {u"ENDPROPERTY", u":EndProperty", 57, true, true, -1, 0},
    {u"", u"∇", 61, true, false, 0, 0},
    {u"PRAGMA", u"", 47, true, false, 0, 0},
    {u"INCLUDE", u":Include", 62, true, false, 0, 0},
    {u"USING", u":Using", 63, true, false, 0, 0},
    // The marks inside direct functions, by their codes in codes/token_codes.h. A } may end a function, or an operator
    // with one operand or with two.
    {u"", u"{", 27, false, false, 0, 1},
    {u"", u"}", 30, false, false, -1, 0},
    {u"", u"}", 31, false, false, -1, 0},
    {u"", u"}", 32, false, false, -1, 0},
    {u"", u":", 28, false, false, 0, 0},
    {u":", u"::", 34, false, false, 0, 0},
    {u"", u"⋄", 29, false, false, 0, 0},
    {u"", u"⍺←", 33, false, false, 0, 0},
    {u"", u"", 35, false, false, 0, 0},
};

// Compares lengths as well, so END doesn't fit ENDIF. Only the typed word is folded, as in i, 105
// - 32 = 73, which is I; a table text with small letters would therefore never be found. Letters
// outside a-z have to match as they are.
bool same_word(std::u16string_view text, std::u32string_view word) {
    return std::equal(text.begin(), text.end(), word.begin(), word.end(),
                      [](char16_t t, char32_t w) { return t == (w >= U'a' && w <= U'z' ? w - 32 : w); });
}

} // namespace

const keyword_row* tok_keyword_by_text(std::u32string_view word) {
    // Without this test an empty word would fit the first row with an empty text, the one with
    // code 17.
    if (word.empty()) return nullptr;
    const auto row =
        std::find_if(std::begin(rows), std::end(rows), [=](const keyword_row& r) { return same_word(r.text, word); });
    return row == std::end(rows) ? nullptr : row;
}

// Code 0 is a real one, :If, so callers have to test the pointer and not the code. A number
// outside the table gives null.
const keyword_row* tok_keyword_row(unsigned code) {
    const auto row =
        std::find_if(std::begin(rows), std::end(rows), [=](const keyword_row& r) { return r.code == code; });
    return row == std::end(rows) ? nullptr : row;
}

} // namespace zalvor
