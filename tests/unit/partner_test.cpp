// What no typed line reaches: the forms of a stream for other machines, headers, peers' errors, and session files.
#include "core/doors/callin.h"
#include "data/serial/partner.h"
#include "files/workspace/wsload.h"
#include "files/workspace/wssave.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "spaces/wsinit.h"

#include <gtest/gtest.h>

using namespace zalvor;

namespace {

// Starts a test with a clear workspace, so that names left by another one can't answer for it.
class partner : public testing::Test {
    void SetUp() override { ws_clear_workspace(); }
};

// Calls the function with the value as its argument and expects no error; without a result the
// text is empty.
std::string shown(const char* function, slot& argument) {
    temp_entry text;
    EXPECT_EQ(exec_call_text_function(function, {.quiet = true}, nullptr, &argument, &text), 0u);
    return text ? pock_to_utf8(text.get()) : "";
}

// The source only looks at the bytes of the words, which live until the error has been returned. 0
// means that the value was read.
std::uint32_t error_of_reading(std::vector<word> words, partner_read_options options = {}) {
    partner_memory source({reinterpret_cast<const std::uint8_t*>(words.data()), words.size() * sizeof(word)});
    temp_entry value;
    return err_guard([&] { wsfile_partner_read_value(value, source, options); });
}

TEST_F(partner, functions_run_after_the_journey_in_each_form) {
    // One space with a recursive function in braces, an array of text and number, and a function
    // with a control structure that uses both.
    temp_entry space{exec_execute_c_string("{⍵.d←{⍵<2:⍵ ⋄ ⍵+∇ ⍵-1} ⋄ ⍵.v←'⍳a' 1E5 ⋄ "
                                           "⍵⊣⍵.⎕FX'r←f n' ':If n>0' 'r←v,d n' ':EndIf'}⎕NS''")};
    ASSERT_TRUE(space);
    // The reader has to be told which architecture the bytes come from, so a form is paired with
    // the one it is written for.
    for (const auto& [form, architecture] :
         {std::pair(partner_form::plain, 0xA4), {partner_form::translated, 0xA0}, {partner_form::narrow, 0x80}}) {
        const std::vector<std::uint8_t> bytes = wsfile_partner_bytes(space, {.form = form});
        partner_memory source(bytes);
        temp_entry copy;
        wsfile_partner_read_value(copy, source, {.from = rt_arch_byte_options(architecture)});
        // Nothing may be left over, or the next value in a stream would be read from the wrong
        // place.
        EXPECT_EQ(source.left(), 0u);
        // d adds up 4 + 3 + 2 + 1 = 10, so the copied functions really run and find each other.
        EXPECT_EQ(shown("{⍕⍵.f 4}", copy), " ⍳a  100000 10");
    }
}

TEST_F(partner, headers_and_errors_of_peers) {
    const std::vector<std::uint8_t> raw = wsfile_partner_raw_header();
    partner_memory source(raw);
    temp_entry value;
    // A header without a value is not an error but has a status of its own, so a caller can go on
    // reading.
    EXPECT_EQ(wsfile_partner_read_value(value, source), partner_status::header_only);

    constexpr word later = 0x12221202, arrays = 0x8080, functions = 0x8008, scalar = 0x20F;
    // This stream and the next differ in a single word; the one that announces functions is
    // refused with a domain error.
    EXPECT_EQ(error_of_reading({8, 0, 4, later, arrays, 0, 0, 4, scalar, 7}), 0u);
    EXPECT_EQ(error_of_reading({8, 0, 4, later, functions, 0, 0, 4, scalar, 7}), err::domain);
    EXPECT_EQ(error_of_reading({word(-5)}, {.arrays_only = true}), err::length);
    // The same words are read when anything may come, and refused when only arrays are allowed.
    EXPECT_EQ(error_of_reading({5, null_type_word, 0}), 0u);
    EXPECT_EQ(error_of_reading({5, null_type_word, 0}, {.arrays_only = true}), err::domain);
}

TEST_F(partner, a_session_file_replaces_the_session_and_nothing_else) {
    // The process id keeps runs side by side from writing to the same file.
    const std::string path = testing::TempDir() + "partner-" + std::to_string(getpid());
    temp_entry any{exec_execute_c_string("⊢⎕SE.a←x←1")};
    wsfile_save_session(utf32_from_utf8(path));
    // The file has a as 1 and no b. After loading, a is 1 again and b is gone, but x lies outside
    // of ⎕SE and stays 2.
    any.set(exec_execute_c_string("⊢⎕SE.a←⎕SE.b←x←2"));
    wsfile_load_session(path + ".zse");
    EXPECT_EQ(shown("{⍕⎕SE.a,x,⎕SE.⎕NC'b'}", any), "1 2 0");
    os_delete_file(path + ".zse");
}

} // namespace
