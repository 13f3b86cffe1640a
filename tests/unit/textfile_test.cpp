#include "data/text/textfile.h"
#include "memory/constants.h"
#include "memory/values/pockutil.h"

#include <gtest/gtest.h>

#include <fstream>

using namespace zalvor;

TEST(textfile, reader_and_writer_agree_on_the_checksum) {
    ws_init_heap_constants();
    const std::string path = testing::TempDir() + "checksum" + std::to_string(getpid());
    const std::u32string name = utf32_from_utf8(path);
    temp_entry content{pock_from_bytes("abcdefgh")};
    const text_written written = tf_write_text(name, content.value, write_mode::overwrite, {});
    EXPECT_EQ(written.checksum.shown, 0x64636261u ^ 0x68676665u ^ 0x0A0Du);
    EXPECT_TRUE(tf_read_text(name, text_content::lines, {}, content).checksum.is_same(written.checksum));
    EXPECT_TRUE(tf_read_text("abcdefgh\r\n", text_content::lines, {}, content).checksum.is_same(written.checksum));
    std::remove(path.c_str());
}

TEST(textfile, lines_keep_their_own_ends) {
    ws_init_heap_constants();
    const std::string path = testing::TempDir() + "ends" + std::to_string(getpid());
    std::ofstream(path) << "Name,Address\r\nAnn,\"1 High St\nYork\"\r\nBob,\"2 Low St\nYork\"\r\nCy,\f\n";
    const std::vector<std::u32string> lines = {
        U"Name,Address", U"Ann,\"1 High Street", U"York\"", U"Di,", U"Bob,\"2 Low St", U"Leeds\"", U"Cy,", U""};
    tf_replace_lines(utf32_from_utf8(path), lines.size(),
                     [&](std::size_t i) -> std::u32string_view { return lines[i]; }, {.ending = line_ending::crlf});
    EXPECT_EQ(tf_file_bytes(utf32_from_utf8(path)),
              "Name,Address\r\nAnn,\"1 High Street\nYork\"\r\nDi,\r\nBob,\"2 Low St\nLeeds\"\r\nCy,\f\n");
    std::remove(path.c_str());
}
