// The serialised form: the one run of bytes in which a value leaves the workspace and comes back, for component files,
// compression and peers. It is the value's pockets, depth first, without their counts and addresses (docs/formats.md).
// Whoever keeps or sends a stream keeps the architecture byte beside it.
#pragma once

#include "data/serial/swap.h"
#include "memory/regs.h"

#include <cstring>
#include <functional>
#include <span>
#include <vector>

namespace zalvor {

enum class partner_form {
    plain,      // 64-bit words
    translated, // the same with characters as their places in ⎕AVU
    narrow,     // 32-bit words, translated
};

struct partner_options {
    partner_form form = partner_form::plain;
    bool arrays_only = false; // no namespaces or functions
    bool external = false;    // for a processor or a native call: APL_EXTERN_DECF counts
};

struct partner_totals {
    word bytes = 0;
    std::uint32_t class_mask = 0, feature_flags = 0, kind_mask = 0; // what the header says of the value
    bool narrow = false;
};

// Takes the bytes in order, small records gathered. It may signal an error, but must not allocate in the workspace.
using partner_sink = std::function<void(const void* bytes, word count)>;

// First measure, then write: both count the same bytes. Measuring may allocate, as it reads the cells within the value
// (⎕DMX, external variables). Writing allocates only if the slot itself holds a cell. Arrays in the value may be
// squeezed.
partner_totals wsfile_partner_measure_value(slot& value, partner_options options = {});
void wsfile_partner_write_value(slot& value, const partner_sink& sink, partner_options options = {});

// The record that containers put in front of the value; arrays need none.
std::vector<std::uint8_t> wsfile_partner_header_for(const partner_totals& totals);
std::vector<std::uint8_t> wsfile_partner_raw_header(); // says that data in another form follow

std::vector<std::uint8_t> wsfile_partner_bytes(slot& value, partner_options options = {}); // header and value

// Where a stream comes from. Reads are small and many; they must not allocate in the workspace.
class partner_source {
  public:
    virtual word read(void* into, word count) = 0; // fewer than asked: the stream has ended
    virtual word left() const { return ~word(0); } // no more bytes than these can come

  protected:
    ~partner_source() = default;
};

class partner_memory final : public partner_source { // outside the workspace
    std::span<const std::uint8_t> rest_;

  public:
    explicit partner_memory(std::span<const std::uint8_t> bytes) : rest_(bytes) {}
    word left() const override { return rest_.size(); }
    word read(void* into, word count) override {
        count = std::min(count, left());
        if (count != 0) std::memcpy(into, rest_.data(), count);
        rest_ = rest_.subspan(count);
        return count;
    }
};

class partner_vector final : public partner_source { // a vector of bytes in the workspace
    const slot& bytes_;
    word at_;

  public:
    partner_vector(const slot& bytes, word first) : bytes_(bytes), at_(first) {}
    word left() const override { return bytes_->shape()[0] - at_; }
    word read(void* into, word count) override {
        count = std::min(count, left());
        std::memcpy(into, bytes_->data() + std::exchange(at_, at_ + count), count);
        return count;
    }
};

struct partner_read_options {
    arch_difference from{};   // see rt_arch_byte_options
    bool arrays_only = false; // and a peer's error record is signalled
};

enum class partner_status { value, header_only };

// Reads a header, if there is one, and the value. Nothing is believed: what is wrong is a DOMAIN ERROR, and leaves the
// slot empty. Names that functions mention are those of the current namespace.
partner_status wsfile_partner_read_value(slot& value, partner_source& source, partner_read_options options = {});

} // namespace zalvor
