// Every byte of a component file. After the header come blocks: components, nodes of the index that finds them, and
// free blocks, which carry the nodes of two trees. Blocks have no tags; offset 0 stands for none.
//
// Files of the small span (32-bit offsets) and of the other byte order have the same records in other widths. In memory
// all are as a large-span file of this machine has them.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace zalvor {

using file_offset = std::uint64_t;
using byte_run = std::vector<std::uint8_t>;

constexpr std::uint8_t cf_magic = 0xAA, cf_our_architecture = 0xA4;
constexpr std::uint8_t cf_variant_nascent = 21;                                 // not yet wholly created
constexpr std::uint8_t cf_variant_external = 2, cf_variant_external_shared = 6; // hold an external variable
constexpr std::uint32_t cf_last_component = 0xFFFFFFFD;
constexpr std::uint32_t cf_external_leaf = 0xFFFFFFFE, cf_access_matrix = 0xFFFFFFFF; // in place of a number

// What the variant byte says.
struct cf_properties {
    unsigned journal = 0; // 1 survives a kill; 2 also syncs each update; 3 survives a power cut
    bool checksums = false;
    bool large = false;
    bool transactions = false;
    bool syncs_updates() const { return journal >= 2; }
    bool operator==(const cf_properties&) const = default;
};
std::optional<cf_properties> cf_variant_decode(std::uint8_t variant);
std::uint8_t cf_variant_encode(cf_properties properties); // 0: there is no such file

struct cf_stamp {
    std::uint64_t user = 0, seconds = 0, microseconds = 0;
    bool operator==(const cf_stamp&) const = default;
};

struct cf_header {
    std::uint8_t magic = cf_magic, variant = 0;
    std::uint8_t major_version = 18, minor_version = 2;
    std::uint8_t old_depth = 0; // in the small span the depth begins here, in four bytes; it is read into `depth`
    std::uint8_t extension = 0;
    std::uint8_t architecture = cf_our_architecture;
    std::uint8_t depth = 0;       // of the index
    std::uint32_t index_base = 1; // key of the first component
    std::uint32_t first = 1, next = 1;
    std::uint32_t access_version = 0;
    file_offset index_root = 0, access_matrix = 0, free_by_offset = 0, free_by_size = 0;
    std::uint64_t size_limit = 0;
    std::uint32_t lock_bytes = ~0u;
    std::uint32_t owner_word = 0;
    // The short header ends here.
    file_offset journal = 0, tail = 0;
    std::uint64_t length = 0;           // of this header in the file
    std::uint32_t journal_checksum = 0; // most significant byte first; not 0 once the file was updated
    std::uint32_t unused_100 = 0;
    std::uint64_t sequence = 0; // of the next checksummed block
    cf_stamp created;
    std::uint64_t unused_136 = 0, transaction_type = 0, unused_152 = 0;
    cf_stamp updated;
    file_offset transaction_copy = 0; // where the live header is while this one tells the state before a transaction
    std::uint64_t transaction = 0;
    std::uint32_t flags = 0;
    std::array<std::uint8_t, 52> unused_204{};

    static constexpr std::uint8_t extended_by_choice = 1; // in `extension`
    static constexpr std::uint32_t compressed = 1;        // in `flags`
    bool operator==(const cf_header&) const = default;
    std::uint32_t count() const { return next - first; }
    std::uint64_t cf_component_key(std::uint32_t number) const { return std::uint64_t(number) - first + index_base; }
    std::uint32_t recorded_owner() const;
    void record_owner(std::uint32_t user);
};
static_assert(sizeof(cf_header) == 256);
using cf_header_bytes = std::array<std::uint8_t, sizeof(cf_header)>;

enum class cf_lock_role { tie, update, hold, share_marker }; // of the four lock bytes

// The sizes that follow from the first bytes of the header.
struct cf_layout : cf_properties {
    bool swapped = false;  // the file's byte order is not ours
    bool extended = false; // its header is the long one

    unsigned word() const { return large ? 8 : 4; }
    unsigned component_header() const { return 3 * word(); }
    unsigned node() const { return 6 * word(); } // of a free block; no block is smaller
    unsigned index_node() const { return 16 * word(); }
    unsigned full_trailer() const { return large ? 80 : 44; }
    unsigned trailer() const { return checksums ? full_trailer() : 0; }
    unsigned short_header() const { return large ? 72 : 52; }
    unsigned long_header() const { return large ? 256 : 144; }
    unsigned header() const { return extended ? long_header() : short_header(); }
    unsigned least_header() const { return short_header() + (extended ? 3 * word() : 0); } // the fields up to `length`
    file_offset lock_byte(cf_lock_role role) const { return (large ? 64 : 44) + unsigned(role); }
    file_offset end_of_space() const { return large ? UINT64_MAX : UINT32_MAX; }
};
constexpr unsigned cf_largest_node = 48, cf_largest_trailer = 80, cf_offset_unit = 4;

std::optional<cf_layout> cf_layout_set(const cf_header_bytes& bytes); // nothing: the byte order cannot be told
cf_header cf_header_decode(const cf_header_bytes& bytes, const cf_layout& layout);
cf_header_bytes cf_header_encode(const cf_header& header, const cf_layout& layout);

// Numbers in a file's byte order, one after the other.
class field_reader {
  public:
    field_reader(const std::uint8_t* bytes, bool swapped) : at(bytes), swapped(swapped) {}
    std::uint64_t take(unsigned width);
    const std::uint8_t* skip(std::size_t count) { return (at += count) - count; }

  private:
    const std::uint8_t* at;
    bool swapped;
};
class field_writer {
  public:
    field_writer(std::uint8_t* bytes, bool swapped) : at(bytes), swapped(swapped) {}
    void put(std::uint64_t value, unsigned width);
    void put(std::span<const std::uint8_t> bytes);

  private:
    std::uint8_t* at;
    bool swapped;
};

using cf_index_node = std::array<file_offset, 16>;

// A free block's place in one of the two AVL trees.
struct cf_tree_links {
    enum side : unsigned { left, right, even }; // as a balance: the deeper side
    std::array<file_offset, 2> child{};
    unsigned balance = even;
    bool operator==(const cf_tree_links&) const = default;
};
struct cf_free_node {
    std::uint64_t size = 0;
    cf_tree_links by_offset;
    cf_tree_links by_size; // one block of each size is in this tree; the others use the links as previous and next
    file_offset chain = 0; // to the first of those others

    static constexpr file_offset chained = UINT64_MAX; // the `chain` of each of them
    bool operator==(const cf_free_node&) const = default;
};

void cf_node_decode(cf_index_node& node, const std::uint8_t* bytes, const cf_layout& layout);
void cf_node_decode(cf_free_node& node, const std::uint8_t* bytes, const cf_layout& layout);
unsigned cf_node_encode(const cf_index_node& node, std::uint8_t* bytes, const cf_layout& layout); // answers the length
unsigned cf_node_encode(const cf_free_node& node, std::uint8_t* bytes, const cf_layout& layout);

struct cf_component_header {
    std::uint64_t length = 0; // of all that follows in the block
    std::uint8_t architecture = cf_our_architecture;
    cf_stamp stamp; // 0 seconds: the component was lost
};
cf_component_header cf_component_header_decode(const std::uint8_t* bytes, const cf_layout& layout,
                                               std::uint8_t file_architecture);
void cf_component_header_encode(const cf_component_header& header, std::uint8_t* bytes, const cf_layout& layout);

using cf_block_start = std::array<std::uint8_t, cf_largest_node>; // as many bytes as a free node covers

// Ends a checksummed block, and tells enough of it to rebuild the file from such blocks alone.
struct cf_trailer {
    static constexpr std::uint64_t marker = 0xCCCCCCCCCCCCCCCC;
    cf_block_start start{};
    std::uint32_t number = 0;
    std::uint32_t checksum = 0; // of the block up to here
    std::uint64_t sequence = 0;

    static unsigned unsummed(const cf_layout& layout) { return sizeof checksum + layout.word(); }
};
std::optional<cf_trailer> cf_trailer_decode(const std::uint8_t* bytes, const cf_layout& layout);
void cf_trailer_encode(const cf_trailer& trailer, std::uint8_t* bytes, const cf_layout& layout);

} // namespace zalvor
