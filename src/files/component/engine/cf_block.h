// Components between the workspace and their blocks: a header, the serialised value, perhaps compressed, and in a
// checksummed file a trailer. Large arrays go straight from and to their pockets.
#pragma once

#include "files/component/engine/cf_file.h"
#include "memory/regs.h"

namespace zalvor {

inline bool cf_verify_on_read = true;

cf_component_header cf_component_information(const cf_tie_record& f, file_offset block);
// A damaged header or index may lead to the block of another component, which a checksummed one tells by its number.
void cf_component_read(const cf_tie_record& f, file_offset block, slot& value,
                       std::optional<std::uint32_t> number = {});

// Into new space. Without a journal, a value of the same length may go over the block that it is `replacing`.
struct cf_new_component {
    std::uint32_t number;
    cf_stamp stamp;
    file_offset replacing = 0;
    bool force_trailer = false; // the file is about to get checksums
};
file_offset cf_component_write_new(cf_tie_record& f, slot& value, const cf_new_component& component);
file_offset cf_component_write_placeholder(cf_tie_record& f, std::uint32_t number); // reads as lost

// Its bytes as they are, into space that has been taken for them.
void cf_block_copy(const cf_tie_record& from, file_offset source, cf_tie_record& to, file_offset target,
                   std::uint64_t size);

// Nothing when the length in its header is not to be believed.
std::optional<std::uint64_t> cf_component_size(const cf_tie_record& f, file_offset block);
void cf_component_release(cf_tie_record& f, file_offset block);

// The trailer of a block whose checksum is right. Its first bytes may be given, in place of those in the file.
struct cf_verified_block : cf_trailer {
    std::uint64_t size;
};
std::optional<cf_verified_block> cf_block_verify(const cf_tie_record& f, file_offset block,
                                                 const cf_block_start* start = nullptr);

} // namespace zalvor
