/*
 * Checks that writing a text, reading it back from its file and reading the same bytes from memory
 * give one checksum.
 */
#include "data/text/textfile.h"
#include "memory/constants.h"
#include "memory/values/pockutil.h"

#include <gtest/gtest.h>

using namespace zalvor;

TEST(textfile, reader_and_writer_agree_on_the_checksum) {
    ws_init_heap_constants();
    const std::string path = testing::TempDir() + "checksum" + std::to_string(getpid());
    const std::u32string name = utf32_from_utf8(path);
    temp_entry content{pock_from_bytes("abcdefgh")};
    const text_written written = tf_write_text(name, content.value, write_mode::overwrite, {});
    // The bytes are taken four at a time, lowest first, and combined by exclusive or: abcd is
    // 0x64636261. The line end added on writing counts as 0x0A0D.
    EXPECT_EQ(written.checksum.shown, 0x64636261u ^ 0x68676665u ^ 0x0A0Du);
    EXPECT_TRUE(tf_read_text(name, text_content::lines, {}, content).checksum.is_same(written.checksum));
    EXPECT_TRUE(tf_read_text("abcdefgh\r\n", text_content::lines, {}, content).checksum.is_same(written.checksum));
    std::remove(path.c_str());
}
