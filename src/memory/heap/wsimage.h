// The header of every file that holds an image of a heap, and the core file, which users know as dizoduv: the image,
// sections for the machine stack, the temporaries and the mapped files, and a readable report.
#pragma once

#include "memory/regs.h"
#include "runtime/version.h"

#include <string>

namespace zalvor {

enum class file_kind_byte : std::uint8_t { core = 0, workspace = 3, old_workspace = 4, session = 7, external = 25 };

constexpr std::uint8_t image_signature = 0xAA;
constexpr std::uint16_t workspace_format = 0x1221; // of files without what has come later: see stored_format.h

// Raise it whenever a frame, a record or bytecode changes its layout. A workspace that was saved with another number
// loads without its compiled bytecode. If functions were suspended in it, it doesn't load, but )COPY still works.
constexpr word layout_number = 2;

constexpr word saved_heap_base = 512;        // the address that pointers in a file count from
constexpr word external_heap_offset = 4096;  // in the file of an external workspace
constexpr word pinned_count = word(1) << 61; // added to the reference counts there: none falls to 0

struct ws_file_header {
    std::uint8_t signature = image_signature;
    file_kind_byte kind = file_kind_byte::core;
    std::uint8_t format_major = workspace_format >> 8, format_minor = workspace_format & 0xFF;
    std::uint8_t interpreter[2] = {version_major, version_minor};
    std::uint8_t writer_mark = 0xC7;  // which nobody reads
    std::uint8_t architecture = 0xA4; // architecture::ours in data/serial/swap.h
    word start = 0, bytes = 0;        // of the heap, with the word that ends it
    word register_bytes = sizeof(register_block);
    std::uint32_t images = 1, sections = 0;
    word further_words = 2, revision = version_revision, layouts = layout_number; // further_words counts the others

    std::uint16_t format() const { return std::uint16_t(format_major << 8 | format_minor); }
    void set_format(std::uint16_t format) {
        format_major = std::uint8_t(format >> 8);
        format_minor = std::uint8_t(format);
    }
};
static_assert(sizeof(ws_file_header) == 64);

// False: sizes in the header are impossible. `with_further_words` is false for files of old formats, whose headers end
// before that member.
bool ws_decode_header(const ws_file_header& header, bool with_further_words);

// Writes the workspace into a core file, and answers its descriptor: the caller adds the rest and closes it. -1: the
// file could not be written. This takes no memory if the name is short.
int ws_write_dizoduv(const std::string& name);
// Adds the sections, which may hang on broken memory. `code` says why there is a core: the number of the fault, say.
void ws_describe_dizoduv(int file, word code);

} // namespace zalvor
