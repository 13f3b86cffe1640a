// Values on their way to other programs' objects and back, type by type.
#include "com/types/type_names.h"
#include "com/types/type_reader.h"
#include "com/values/from_value.h"
#include "com/values/status_names.h"
#include "com/values/to_value.h"
#include "core/doors/callin.h"
#include "core/errors/status_output.h"
#include "memory/values/pockutil.h"
#include "spaces/wsinit.h"

#include <gtest/gtest.h>

using namespace zalvor;

namespace {

class com_values : public testing::Test {
    void SetUp() override {
        ws_clear_workspace();
        ide_status_capture_hook = [](std::u16string_view, std::uint32_t) {};
    }
    void TearDown() override { ide_status_capture_hook = nullptr; }
};

// What comes back, or the number of the error.
std::string there_and_back(const std::string& expression, const std::u16string& type) {
    temp_entry value{exec_execute_c_string(expression)}, back, text;
    const std::uint32_t error = err_guard([&] {
        const tlib_type wanted = com_parse_type_string(type, {}).value();
        back.set(com_variant_to_array(com_array_to_variant(value, wanted), &wanted));
    });
    if (error) return "error " + std::to_string(error);
    EXPECT_EQ(exec_call_text_function("{⍵≡⎕NULL:'null' ⋄ 1(⎕JSON⍠'HighRank' 'Split')⍵}", {.quiet = true}, nullptr,
                                      &back, &text),
              0u);
    return text ? pock_to_utf8(text.get()) : "";
}

TEST_F(com_values, each_type_there_and_back) {
    constexpr struct {
        const char* value;
        const char16_t* type;
        const char* back;
    } rows[] = {
        {"¯128", u"VT_I1", "-128"},
        {"128", u"VT_I1", "error 11"},
        {"'A'", u"VT_I4", "65"},
        {"¯2.9", u"VT_I4", "-2"},
        {"3E9", u"VT_I4", "error 11"},
        {"1 2 3", u"VT_I4", "error 5"},
        {"255", u"VT_BYTE", "255"},
        {"¯1", u"VT_UI2", "error 11"},
        {"65535", u"VT_UI2", "65535"},
        {"¯1", u"VT_UI4", "4294967295"},
        {"3E9", u"VT_UINT", "3000000000"},
        {"¯1", u"VT_UI8", "1.8446744073709552E19"},
        {"2*64", u"VT_UI8", "error 11"},
        {"2", u"VT_BOOL", "error 11"},
        {"1", u"VT_BOOL", "1"},
        {"0.1", u"VT_R8", "0.1"},
        {"2J1", u"VT_R8", "error 11"},
        {"2*40", u"VT_I8", "1099511627776"},
        {"1.5", u"VT_CY", "1.5"},
        {"0 15000", u"VT_CY", "1.5"},
        {"¯12.25", u"VT_DECIMAL", "-12.25"},
        {"1E30", u"VT_DECIMAL", "error 11"},
        {"2000 1 1 23 59 59 999", u"VT_DATE", "[2000,1,1,23,59,59,0]"},
        {"1899 12 29 6 0 0 0", u"VT_DATE", "[1899,12,29,6,0,0,0]"},
        {"2000 13 1 0 0 0 0", u"VT_DATE", "error 11"},
        {"2000 1 1 0 0 0", u"VT_DATE", "error 5"},
        {"'naïve ⍋𝄞'", u"VT_BSTR", "\"naïve ⍋𝄞\""},
        {"2 2⍴'abcd'", u"VT_BSTR", "error 4"},
        {"65 8364", u"VT_ISTR", "[65,8364]"},
        {"255 128 0", u"VT_COLOR", "[255,128,0]"},
        {"(⊂'Serif'),16 0 1 0 700 0 0", u"VT_FONT", "[\"Serif\",16,0,1,0,700,0,1]"},
        {"⎕NULL", u"VT_DISPATCH", "0"},
        {"7", u"VT_DISPATCH", "error 11"},
        {"⎕NULL", u"VT_VARIANT", "null"},
        {"'abc'", u"VT_VARIANT", "\"abc\""},
        {"'abc' (1 2.5)(2 2⍴⍳4)", u"VT_VARIANT", "[\"abc\",[1,2.5],[[1,2],[3,4]]]"},
        {"2 3⍴⍳6", u"VT_ARRAY of VT_I4", "[[1,2,3],[4,5,6]]"},
        {"0 65535", u"VT_ARRAY of VT_UI2", "[0,65535]"},
        {"0 3E9", u"VT_ARRAY of VT_UI4", "[0,3000000000]"},
        {"0,2*53", u"VT_ARRAY of VT_UI8", "[0,9007199254740992]"},
        {"1 0 1", u"VT_ARRAY of VT_BOOL", "[1,0,1]"},
        {"1 2.5", u"VT_ARRAY of VT_I2", "error 11"},
        {"0.1 0.2", u"VT_ARRAY of VT_R4", "error 11"},
        {"'ab' 'c'", u"VT_ARRAY of VT_BSTR", "[\"ab\",\"c\"]"},
        {"'abc'", u"VT_ARRAY of VT_UI1", "\"abc\""},
        {"1.25 3", u"VT_ARRAY of VT_CY", "[1.25,3]"},
        {"⍬", u"VT_ARRAY of VT_R8", "[]"},
    };
    for (const auto& row : rows)
        EXPECT_EQ(there_and_back(row.value, row.type), row.back)
            << row.value << " as " << std::string(row.type, row.type + std::char_traits<char16_t>::length(row.type));
}

TEST_F(com_values, names_of_types_and_statuses) {
    EXPECT_EQ(com_vartype_name(0x6003), u"VT_PTR to VT_ARRAY of VT_I4");
    EXPECT_EQ(com_vartype_name(0x000F), u"VT_UNSUPPORTED");
    EXPECT_EQ(com_parse_type_string(u"vt_ptr to VT_ARRAY of VT_VARIANT", {})->code, 0x600C);
    EXPECT_FALSE(com_parse_type_string(u"VT_NOTHING", {}));
    EXPECT_EQ(com_type_name_list(vartype_class::usual | vartype_class::array).size(), 21u);
    EXPECT_EQ(com_hresult_name(std::int32_t(0x80070057)), u"E_INVALIDARG");
    EXPECT_EQ(com_hresult_name(0x1234AB), u"1234AB");
    EXPECT_EQ(com_hresult_from_name(u"e_fail"), std::int32_t(0x80004005));
}

} // namespace
