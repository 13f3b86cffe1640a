// Sections that are added to programs, and programs that are none.
#include "platform/programs/elf_sections.h"

#include "platform/folders.h"
#include "platform/process.h"

#include <gtest/gtest.h>

using namespace zalvor;

namespace {

struct copied_program {
    std::string path = os_temporary_folder() + "/zalvor-sections-" + std::to_string(os_process_id());
    open_file file{os_open(path, open_for::replacing)};

    copied_program() {
        const open_file program(os_open("/bin/true", open_for::reading));
        EXPECT_TRUE(os_copy_contents(program, file));
    }
    ~copied_program() { os_delete_file(path); }
};

TEST(program_sections, come_back_and_replace_their_namesakes) {
    const copied_program copy;
    const std::size_t before = os_program_sections(copy.file).size();
    const section_to_add first[] = {{".one", "a text"}, {".two", std::string(5000, 'x')}},
                         second[] = {{".one", "another"}};
    ASSERT_TRUE(os_add_program_sections(copy.file, first));
    ASSERT_TRUE(os_add_program_sections(copy.file, second));
    EXPECT_EQ(os_read_program_section(copy.file, ".one"), "another");
    EXPECT_EQ(os_read_program_section(copy.file, ".two"), std::string(5000, 'x'));
    EXPECT_EQ(os_program_sections(copy.file).size(), before + 2);
}

// Whatever stands in its tables, nothing is read outside the file.
TEST(program_sections, damaged_tables_are_no_tables) {
    const copied_program copy;
    const section_to_add added[] = {{".one", "a text"}};
    ASSERT_TRUE(os_add_program_sections(copy.file, added));
    const std::int64_t size = os_status(copy.file)->size, tables = 4096;
    for (std::int64_t at = 0; at < 2 * tables; at += 3) {
        const std::int64_t place = at < 64 ? at : size - 1 - (at - 64) % tables;
        std::uint8_t kept;
        os_read_at(copy.file, &kept, 1, place);
        for (const std::uint8_t wrong : {0x00, 0x7F, 0xFF}) {
            os_write_at(copy.file, &wrong, 1, place);
            EXPECT_LE(os_read_program_section(copy.file, ".one").size(), std::size_t(size));
        }
        os_write_at(copy.file, &kept, 1, place);
    }
    EXPECT_EQ(os_read_program_section(copy.file, ".one"), "a text");
    os_set_file_size(copy.file, 40);
    EXPECT_TRUE(os_program_sections(copy.file).empty());
    EXPECT_FALSE(os_add_program_sections(copy.file, added));
}

} // namespace
