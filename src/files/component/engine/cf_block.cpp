/*
 * Moves component values between the workspace and blocks of the file. A block holds a component
 * header, perhaps a compression record, the value and, where it is summed, a trailer with number
 * and checksum. Writing measures the value first, because header and space both need the size,
 * then streams it through block_writer, which holds the first bytes back for the commit. Reading
 * streams through block_reader, which sums what passes; the sum is compared after the value is
 * decoded but before it is handed out. The rest works out sizes from the blocks themselves, to
 * copy, release or check them.
 */
#include "files/component/engine/cf_block.h"

#include "codes/messages/component_messages.h"
#include "codes/messages/exchange_messages.h"
#include "data/serial/partner.h"
#include "data/zip.h"
#include "files/component/engine/cf_checksum.h"
#include "files/component/engine/cf_space.h"
#include "memory/heap/long_work.h"
#include "memory/values/pockutil.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr std::size_t piece = 256 * 1024; // of a transfer: it is summed while it is still in the processor's cache

// Follows the header record that says that the value is not in the usual form.
struct compression_record {
    // Its size also tells the byte order: 16 with its bytes swapped is a huge number that can't be
    // meant.
    std::uint64_t length = sizeof(compression_record);
    std::uint32_t flags = compressed, more_flags = 0;

    static constexpr std::uint32_t compressed = 1;
};

constexpr std::uint64_t whole_words(std::uint64_t bytes) { return bytes - bytes % cf_offset_unit; }

// Passes the bytes of a block to the file, and sums them. The first ones wait for the commit: see pending_starts in
// cf_file.h.
class block_writer {
  public:
    block_writer(cf_tie_record& f, file_offset block, std::uint64_t size, bool summed)
        : f(f), block(block), summed(summed) {
        gathered.reserve(std::min<std::uint64_t>(size, piece));
    }

    // Sends go out from here in pieces of exactly 256 KiB. With nothing gathered, 300 KiB from the
    // caller become one piece sent straight from its memory and 44 KiB copied to wait for more.
    void write(const void* from, std::uint64_t count) {
        auto bytes = static_cast<const std::uint8_t*>(from);
        while (count != 0) {
            const std::size_t part = std::min<std::uint64_t>(count, piece - gathered.size());
            if (part == piece) {
                send({bytes, part}, part);
            } else {
                gathered.insert(gathered.end(), bytes, bytes + part);
                if (gathered.size() == piece) {
                    send(gathered, piece);
                    gathered.clear();
                }
            }
            bytes += part;
            count -= part;
        }
    }
    void write(const byte_run& bytes) { write(bytes.data(), bytes.size()); }

    void finish(std::uint32_t number) {
        // Nothing has gone out yet, so send hasn't kept the start, which the trailer repeats. The
        // padding makes sure that there are enough bytes to keep.
        if (sent == 0) {
            gathered.resize(std::max<std::size_t>(gathered.size(), f.layout.node()));
            keep_start(gathered);
        }
        if (summed) add_trailer(number);
        send(gathered, 0);
        f.pending_starts.emplace_back(block, start);
    }

  private:
    void keep_start(std::span<const std::uint8_t> bytes) { std::copy_n(bytes.begin(), f.layout.node(), start.begin()); }

    void add_trailer(std::uint32_t number) {
        cf_trailer trailer{start, number, 0, f.header.sequence++};
        const std::size_t place = gathered.size();
        gathered.resize(place + f.layout.full_trailer());
        // Encoded twice: first so that number and sequence are in the sum, then with the checksum,
        // which stays out of it. As the gathered bytes are summed here, finish sends them with
        // nothing left to sum.
        cf_trailer_encode(trailer, &gathered[place], f.layout);
        sum.add(gathered.data(), gathered.size() - cf_trailer::unsummed(f.layout));
        trailer.checksum = sum.stored();
        cf_trailer_encode(trailer, &gathered[place], f.layout);
    }

    void send(std::span<const std::uint8_t> bytes, std::size_t to_sum) {
        ws_work_on();
        if (summed) sum.add(bytes.data(), to_sum);
        // The first send leaves out the start, but `sent` counts it, so that later pieces land in
        // the right place.
        const std::size_t kept = sent == 0 ? f.layout.node() : 0;
        if (kept != 0) keep_start(bytes);
        if (bytes.size() > kept) cf_file_write(f, block + sent + kept, bytes.data() + kept, bytes.size() - kept);
        sent += bytes.size();
    }

    cf_tie_record& f;
    const file_offset block;
    const bool summed;
    cf_checksum sum{cf_checksum::of_block};
    byte_run gathered;
    cf_block_start start{};
    std::uint64_t sent = 0;
};

// The content of a block, and whether its checksum is right. A small block takes one read of the file.
class block_reader final : public partner_source {
  public:
    block_reader(const cf_tie_record& f, file_offset block, bool summed, const cf_block_start* given = nullptr)
        : f(f), summed(summed), next(block) {
        const std::int64_t count =
            cf_is_block_offset(f, block) ? os_read_at(f.file, first.data(), first.size(), block) : 0;
        if (count < 0) cf_system_error(f, err::file_damaged, why::unable_to_read_file);
        if (count < f.layout.node()) cf_error(f, err::file_damaged, why::unable_to_read_file);
        // The caller's start stands in for the one in the file, for the header and the sum alike.
        if (given) std::copy_n(given->begin(), f.layout.node(), first.begin());
        header = cf_component_header_decode(first.data(), f.layout, f.header.architecture);
        // The length is compared first, because a damaged one near 2^64 would wrap size() round to
        // something small.
        const auto ends_within = [&](std::uint64_t bytes) { return header.length < bytes && size() <= bytes; };
        if (!ends_within(std::uint64_t(count)) && !ends_within(cf_file_size(f) - block))
            cf_error(f, err::file_damaged, why::unable_to_read_file);
        // Checked before the trailer is taken off below, which needs a length that has room for
        // it.
        if (summed && (size() % cf_offset_unit != 0 || size() < f.layout.node() + f.layout.full_trailer())) mismatch();

        end = block + size();
        content_left = header.length - (summed ? f.layout.full_trailer() : 0);
        // Bytes past the last whole unit are dropped and read again later, so that the sum goes on
        // in whole units.
        waiting = std::span(first).first(std::min<std::uint64_t>(size(), whole_words(std::uint64_t(count))));
        took(waiting);
        waiting = waiting.subspan(f.layout.component_header());
    }

    cf_component_header header;
    std::uint64_t size() const { return f.layout.component_header() + header.length; }

    word left() const override { return content_left; }
    word read(void* into, word wanted) override {
        // Stops in front of the trailer, so the decoder can't take it for part of the value; a
        // short answer means the end.
        wanted = std::min(wanted, content_left);
        content_left -= wanted;
        fetch(static_cast<std::uint8_t*>(into), wanted);
        return wanted;
    }

    cf_trailer verify(std::optional<std::uint32_t> number = {}) {
        // What the decoder left unread must go through the sum too. After this no content is left,
        // so verify comes last.
        fetch(nullptr, std::exchange(content_left, 0));
        std::uint8_t bytes[cf_largest_trailer];
        fetch(bytes, f.layout.full_trailer());
        const auto trailer = cf_trailer_decode(bytes, f.layout);
        // Without a number the trailer is compared with itself. The start is compared as well,
        // since it is written apart from the rest: an old start with a new trailer shows up here.
        if (!trailer || trailer->checksum != sum.stored() || number.value_or(trailer->number) != trailer->number ||
            !std::equal(first.begin(), first.begin() + f.layout.node(), trailer->start.begin()))
            mismatch();
        return *trailer;
    }

  private:
    [[noreturn]] void mismatch() const { cf_error(f, err::file_component_damaged, why::component_checksum_mismatch); }

    void took(std::span<const std::uint8_t> bytes) {
        const file_offset summed_end = end - cf_trailer::unsummed(f.layout);
        if (summed && next < summed_end)
            sum.add(bytes.data(), std::min<std::uint64_t>(bytes.size(), summed_end - next));
        next += bytes.size();
    }

    std::span<std::uint8_t> read_piece(std::uint8_t* to) {
        ws_work_on();
        const std::span bytes(to, std::min<std::uint64_t>(end - next, piece));
        cf_file_read(f, next, to, bytes.size());
        took(bytes);
        return bytes;
    }

    void fetch(std::uint8_t* to, std::uint64_t count) { // to nowhere: only to be summed
        while (count != 0) {
            std::size_t part = piece;
            // With nothing waiting, a whole piece goes straight to its destination, which saves a
            // copy. Content never runs past `end`, so that many bytes are there to be read.
            if (waiting.empty() && to && count >= piece) {
                read_piece(to);
            } else {
                if (waiting.empty()) {
                    // Resized only when nothing is waiting, because `waiting` may point into the
                    // buffer.
                    buffer.resize(std::min<std::uint64_t>(end - next, piece));
                    waiting = read_piece(buffer.data());
                }
                part = std::min<std::uint64_t>(count, waiting.size());
                if (to) std::memcpy(to, waiting.data(), part);
                waiting = waiting.subspan(part);
            }
            if (to) to += part;
            count -= part;
        }
    }

    const cf_tie_record& f;
    const bool summed;
    cf_checksum sum{cf_checksum::of_block};
    std::array<std::uint8_t, 512> first;
    byte_run buffer;
    std::span<const std::uint8_t> waiting; // read, and not yet asked for
    file_offset next, end = 0;
    std::uint64_t content_left = 0;
};

// Answers whether what follows is compressed. The record is in the byte order of the component or of the file.
bool read_compression_record(block_reader& in) {
    compression_record record;
    if (in.read(&record, sizeof record) != sizeof record) err_signal(err::domain, why::incoming_array_is_invalid);
    // The other byte order. more_flags isn't swapped, as it is only compared with 0.
    if (record.length == __builtin_bswap64(sizeof record))
        record = {sizeof record, __builtin_bswap32(record.flags), record.more_flags};
    if (record.length != sizeof record || record.flags & ~record.compressed || record.more_flags != 0)
        err_signal(err::domain, why::array_is_of_later_version);
    return record.flags != 0;
}

// Answers whether the value has still to be expanded.
bool decode(block_reader& in, slot& value) {
    const partner_read_options options{rt_arch_byte_options(in.header.architecture)};
    bool compressed = false;
    // A header without a value announces a compression record, and the value's own header comes
    // after it.
    while (wsfile_partner_read_value(value, in, options) == partner_status::header_only)
        compressed = read_compression_record(in);
    return compressed;
}

// What is wrong with the value is wrong with the component.
[[noreturn]] void signal_as_damage(const apl_error& error) {
    // An error of another kind says nothing about the stored value and goes on unchanged, as does
    // a value from a later version.
    if (error.number != err::domain || error.message == why::array_is_of_later_version) throw error;
    err_signal(err::file_component_damaged, error.message, error.text);
}

partner_options form_of(const cf_tie_record& f) {
    if (!f.layout.large) return {partner_form::narrow};
    return {f.header.architecture & architecture::unicode ? partner_form::plain : partner_form::translated};
}

// Puts the compressed value in its place and answers what goes in front of it; or leaves it, and answers nothing.
byte_run compress(slot& value) {
    temp_entry packed;
    // Failure to compress, a full workspace included, isn't an error: the value is stored as it
    // is, and the empty prefix leaves no record. An interrupt does stop the work.
    const std::uint32_t error = zip_with_trap(value, packed, zip_library::lz4);
    if (error == err::interrupt) err_signal(error);
    if (error != 0) return {};
    value.take(packed);
    byte_run prefix = wsfile_partner_raw_header();
    const auto record = std::bit_cast<std::array<std::uint8_t, sizeof(compression_record)>>(compression_record{});
    prefix.insert(prefix.end(), record.begin(), record.end());
    return prefix;
}

// The old value is gone once the first byte is written.
class interrupts_held_back {
  public:
    // If interrupts were already off, `disarmed` is false and the destructor leaves them off, so
    // these can be nested.
    explicit interrupts_held_back(bool hold) : disarmed(hold && std::exchange(ws_interrupts_armed, false)) {}
    ~interrupts_held_back() { ws_interrupts_armed |= disarmed; }

  private:
    const bool disarmed;
};

} // namespace

cf_component_header cf_component_information(const cf_tie_record& f, file_offset block) {
    cf_block_start start;
    cf_file_read(f, block, start.data(), f.layout.component_header());
    return cf_component_header_decode(start.data(), f.layout, f.header.architecture);
}

void cf_component_read(const cf_tie_record& f, file_offset block, slot& value, std::optional<std::uint32_t> number) {
    const bool verified = cf_verify_on_read && f.layout.checksums;
    block_reader in(f, block, verified);
    // A placeholder has an empty stamp; its value must not pass for what was lost.
    if (in.header.stamp.seconds == 0) err_signal(err::file_component_damaged, why::fchk_could_not_recover_component);
    // Decoded into a place of its own, so the caller's value isn't touched until the checksum is
    // found right.
    temp_entry stored;
    bool compressed = false;
    try {
        compressed = decode(in, stored);
    } catch (const apl_error& error) {
        if (error.number != err::domain) throw;
        if (verified) in.verify(); // which tells the cause better
        signal_as_damage(error);
    }
    if (verified) in.verify(number);
    if (!compressed) return value.take(stored);
    const std::uint32_t error = zip_with_trap(stored, value, zip_library::from_header);
    if (error == err::ws_full || error == err::interrupt) err_signal(error);
    if (error != 0) err_signal(err::file_component_damaged, why::incoming_array_is_invalid);
}

file_offset cf_component_write_new(cf_tie_record& f, slot& given, const cf_new_component& component) {
    // Shared, so that compressing can swap in the packed value while the caller keeps its own.
    temp_entry value{pock_share(given.value)};
    const bool compressed = f.header.flags & cf_header::compressed && component.number != cf_access_matrix;
    const byte_run prefix = compressed && f.layout.large ? compress(value) : byte_run();
    const partner_totals totals = wsfile_partner_measure_value(value, form_of(f));
    const byte_run description = wsfile_partner_header_for(totals);
    if (component.number == cf_external_leaf && totals.feature_flags != 0)
        err_signal(err::domain, why::external_variable_cannot_hold_namespace);

    const bool summed = f.layout.checksums || component.force_trailer;
    std::uint64_t size = f.layout.component_header() + prefix.size() + description.size() + totals.bytes;
    // Rounded up before the trailer is added, since cf_component_size looks for the trailer at the
    // end of the block.
    if (summed) size = cf_block_size(f, size) + f.layout.full_trailer();
    if (size > f.layout.end_of_space()) err_signal(err::limit, why::component_too_big_for_small_span_file);
    cf_block_start header;
    cf_component_header_encode({size - f.layout.component_header(), cf_our_architecture, component.stamp},
                               header.data(), f.layout);

    // Overwriting needs a file without a journal and a block of the same size. Otherwise a fresh
    // block is taken, and the old one stays whole for the caller to release. An old block whose
    // size can't be told never matches.
    const bool in_place = component.replacing != 0 && f.layout.journal == 0 &&
                          cf_component_size(f, component.replacing) == cf_block_size(f, size);
    const file_offset block = in_place ? component.replacing : cf_space_alloc(f, size);
    const interrupts_held_back whole(in_place);
    block_writer out(f, block, size, summed);
    out.write(header.data(), f.layout.component_header());
    out.write(prefix);
    out.write(description);
    wsfile_partner_write_value(value, [&out](const void* bytes, word count) { out.write(bytes, count); }, form_of(f));
    out.finish(component.number);
    return block;
}

file_offset cf_component_write_placeholder(cf_tie_record& f, std::uint32_t number) {
    constexpr std::int32_t nobody[3] = {};
    // The access matrix becomes three zeros, any other component an empty vector. The empty stamp
    // marks both, and cf_component_read refuses them by it.
    temp_entry value{pock_from_vector(element_type::int32, nobody, number == cf_access_matrix ? std::size(nobody) : 0)};
    return cf_component_write_new(f, value, {number, {}});
}

void cf_block_copy(const cf_tie_record& from, file_offset source, cf_tie_record& to, file_offset target,
                   std::uint64_t size) {
    // Held back like the start of a new block, until the target commits. `size` must be at least
    // this much.
    const unsigned kept = to.layout.node();
    cf_block_start start{};
    cf_file_read(from, source, start.data(), kept);
    cf_file_copy(from, source + kept, to, target + kept, size - kept);
    to.pending_starts.emplace_back(target, start);
}

// Looks at the ends of the block and not at what lies between, so it is cheap but proves less than
// cf_block_verify. Without checksums the header is all there is to go by.
std::optional<std::uint64_t> cf_component_size(const cf_tie_record& f, file_offset block) {
    cf_block_start start{};
    if (!cf_file_try_read(f, block, start.data(), f.layout.node())) return {};
    const std::uint64_t length = cf_component_header_decode(start.data(), f.layout, f.header.architecture).length;
    if (length > INT64_MAX || length % cf_offset_unit != 0) return {};
    const std::uint64_t size = cf_block_size(f, f.layout.component_header() + length);
    if (!f.layout.checksums) return size;
    std::uint8_t bytes[cf_largest_trailer];
    if (length < f.layout.trailer() ||
        !cf_file_try_read(f, block + size - f.layout.trailer(), bytes, f.layout.trailer()))
        return {};
    const auto trailer = cf_trailer_decode(bytes, f.layout);
    // A trailer in the right place repeats the start; if it doesn't, the length can't be relied
    // on.
    return trailer && trailer->start == start ? std::optional(size) : std::nullopt;
}

// A block of unknown length stays where it is, for ⎕FCHK to find: to free too much would ruin its neighbours.
void cf_component_release(cf_tie_record& f, file_offset block) {
    if (const auto size = cf_component_size(f, block)) cf_space_release(f, block, *size);
}

std::optional<cf_verified_block> cf_block_verify(const cf_tie_record& f, file_offset block,
                                                 const cf_block_start* start) {
    try {
        // Summed even in a file without checksums, because a block there may have a forced
        // trailer.
        block_reader in(f, block, true, start);
        return cf_verified_block{in.verify(), in.size()};
    } catch (const apl_error& error) {
        if (error.number != err::file_damaged && error.number != err::file_component_damaged) throw;
        return {};
    }
}

} // namespace zalvor
