// Tables for terminals: what each line means, and what is said of faulty ones.
#include "session/streams/translate_table.h"

#include <gtest/gtest.h>

namespace zalvor {

namespace {

std::map<std::string, std::string> files;
// Stands in for the disk. A name that is not in the map gets an empty entry and reads as an empty
// file.
std::string read(const std::string& name) { return files[name]; }

TEST(TranslateTable, KnowsSequencesAndColours) {
    // Later lines replace earlier ones: the second RESET wins, giving 27 98. MOD takes in base
    // before the rest of mine, wherever it stands, so M1 is 14 and not 15, while B 7 survives from
    // base. The entry for clearing joins M1 and CC: 14, then 27 74.
    files = {{"mine", "+ of my terminal\nMOD: base + before all others\nUTF: 8\nRESET: 27 99\nRESET: 27 98 + holds\n"
                      "C 7: 0x10 32 48\n65: 1 , 2\nCC: , 27 74\nM1: 14\n"},
             {"base", "C7: 1 2 3\nB 7: 4 5 6\nM1: 15\n"}};
    EXPECT_EQ(trans_compile_translate("mine", read), (translate_table{{table_end, "\x1b\x62"},
                                                                      {table_text_colour - 7, "\x10 0"},
                                                                      {table_ground_colour - 7, "\x04\x05\x06"},
                                                                      {table_clear, "\x0e\x1bJ"}}));
}

TEST(TranslateTable, SaysWhatIsWrong) {
    // The table that names itself in MOD would be read without end; the limit on size is what
    // stops it.
    constexpr std::pair<const char*, std::string_view> faulty[] = {
        {"0x: 65\n", "digit expected"},  {"C 300: 1\n", "number exceeds 255"},
        {"X: 1\n", "invalid syntax"},    {"RESET: 1", "file not ASCII / not terminated by newline"},
        {"CC 1\n", "colon expected"},    {"UTF: 7\n", "invalid utf code"},
        {"MOD: mine\n", "file too big"}, {"V1: 1 2 x\n", "invalid syntax"},
    };
    for (const auto& [text, expected] : faulty) {
        files = {{"mine", text}};
        try {
            trans_compile_translate("mine", read);
            // Reached only if nothing was thrown. A fault of another type is not caught here and
            // fails the test by itself.
            ADD_FAILURE() << text;
        } catch (const table_fault& fault) {
            EXPECT_EQ(trans_message_text(fault.message), expected) << text;
        }
    }
}

} // namespace

} // namespace zalvor
