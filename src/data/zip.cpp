/*
 * Compresses bytes or whole arrays with LZ4 or zlib, and expands them again. An array that isn't a
 * byte vector is serialised first, and a flag in the header tells zip_expand to rebuild it. Output
 * gathers in a text_buffer, and the result slot is set as the last step, so an earlier error
 * leaves it alone. When a header is read, its library and size replace the caller's.
 * ibeam_zip_bytes derives direction and library from the sign and magnitude of its left argument,
 * while zip_with_trap works on blocks and returns an error number.
 */
#include "data/zip.h"

#include "codes/messages/exchange_messages.h"
#include "data/serial/partner.h"
#include "data/text/converting.h"
#include "data/text/text_buffer.h"
#include "memory/heap/long_work.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"

#define ZLIB_CONST
#include <lz4.h>
#include <zlib.h>

namespace zalvor {

namespace {

using enum zip_library;

// These eight bytes are stored just as they lie in memory, so the order and width of the fields
// are the format of existing blocks.
struct block_header {
    static constexpr std::uint8_t block_mark = 201, shortest = 4;

    std::uint8_t length = sizeof(block_header), mark = block_mark;
    std::uint8_t library = 0;
    std::uint8_t is_array = false;
    std::uint32_t big_endian_size = 0; // before compression
};

// Lengths up to this limit fit the int parameters of LZ4 and the 32 bits of the header.
constexpr std::size_t longest_data = INT32_MAX, zlib_step = 1 << 20;
constexpr int highest_level = 9;

[[noreturn]] void library_failed(int code = Z_STREAM_ERROR) {
    if (code == Z_MEM_ERROR) err_signal(err::ws_full, why::compression_library_out_of_memory);
    err_signal(err::internal, why::compression_library_failed);
}
[[noreturn]] void too_long() { err_signal(err::limit, why::data_too_long_for_selected_compressor); }

// Asks how the vector is stored, not what it holds: small integers kept in another type don't
// count. zip_compress would serialise those, unless make_bytes has converted them first.
bool is_bytes(held value) { return value->is_plain() && value->element() == element_type::int8 && value->rank() == 1; }
std::string_view bytes_in(held vector) { return {vector->data<char>(), vector->shape()[0]}; } // until it moves
std::string_view bytes_in(const block_header& header) {
    return {reinterpret_cast<const char*>(&header), sizeof header};
}

held byte_vector(std::string_view bytes) {
    pocket* const vector = pock_new(element_type::int8, 1, bytes.size());
    bytes.copy(vector->data<char>(), bytes.size());
    return vector;
}

// However a vector of small integers is stored, afterwards it is bytes.
void make_bytes(slot& value, std::uint32_t message) {
    if (!value->is_array()) err_signal(err::domain, message);
    if (value->rank() != 1) err_signal(err::rank, message);
    if (is_bytes(value.value)) return;
    if (!value->is_numeric()) err_signal(err::domain, message);
    // The narrowest type is found from the values themselves. So 1 0 1 passes however it is
    // stored, while a vector with 200 is refused, as int8 ends at 127.
    const element_type type = pock_narrowest_type(value->element(), value->data(), value->item_count());
    if (!pock_holds(element_type::int8, type)) err_signal(err::domain, message);
    pock_convert_checked(value, element_type::int8);
}

// Two plain numbers are refused, because the pair must be nested. The items are shared into the
// caller's slots and converted there.
void take_two_items(const slot& pair, slot& header, slot& data, std::uint32_t message) {
    if (!pair->is_nested()) err_signal(err::domain, message);
    if (pair->rank() != 1) err_signal(err::rank, message);
    if (pair->item_count() != 2) err_signal(err::length, message);
    header.share(pair->items()[0]);
    data.share(pair->items()[1]);
    make_bytes(header, message);
    make_bytes(data, message);
}

// The first byte names the architecture, and deserialise needs it before the rest to know how the
// bytes are ordered. Measuring first lets the buffer be made large enough at once.
void serialise(slot& value, text_buffer& to) {
    const partner_totals totals = wsfile_partner_measure_value(value);
    const auto put = [&](const void* bytes, word count) { to.put({static_cast<const char*>(bytes), count}); };
    const std::vector<std::uint8_t> header = wsfile_partner_header_for(totals);
    to.room(1 + header.size() + totals.bytes);
    to.put(char(architecture::ours));
    put(header.data(), header.size());
    wsfile_partner_write_value(value, put);
}

bool deserialise(partner_source& source, slot& value) {
    std::uint8_t written_on;
    if (source.read(&written_on, 1) != 1) err_signal(err::domain, why::incoming_array_is_invalid);
    return wsfile_partner_read_value(value, source, {rt_arch_byte_options(written_on)}) == partner_status::value;
}

// One pass of zlib over some bytes, in steps between which an interrupt is met.
class zlib_pass : public z_stream {
  public:
    // The zeroed z_stream makes zlib use its own allocator. The input must be set before
    // deflateInit2 or inflateInit2 runs, and finish must be the End function that belongs to that
    // Init.
    zlib_pass(std::string_view bytes, int (*finish)(z_stream*)) : z_stream{}, finish_(finish) {
        next_in = reinterpret_cast<const Bytef*>(bytes.data());
        waiting_ = bytes.size();
    }
    ~zlib_pass() { finish_(this); }

    // zlib takes 15 for its own wrapper, and 15 + 16 = 31 for that of gzip.
    static int window_bits(zip_library library) {
        constexpr int gzip_wrapper = 16;
        return MAX_WBITS + (library == gzip ? gzip_wrapper : 0);
    }

    int step(int (*work)(z_stream*, int), int at_end, text_buffer& to) {
        ws_work_on();
        // zlib moves next_in along the bytes, so just the count is refilled: 2.5 MiB go in as 1, 1
        // and 0.5. waiting_ reaches 0 with the last piece, and from then on at_end is passed, as
        // deflate requires until the stream ends.
        if (avail_in == 0) waiting_ -= avail_in = uInt(std::min(waiting_, zlib_step));
        avail_out = zlib_step / 16;
        // The buffer may move when it grows, so the place for output is asked for anew in each
        // step. end_at then drops the part of the 64 KiB that zlib left unused.
        next_out = reinterpret_cast<Bytef*>(to.room(avail_out));
        const int code = work(this, waiting_ == 0 ? at_end : Z_NO_FLUSH);
        to.end_at(reinterpret_cast<char*>(next_out));
        return code;
    }

    // What zlib has been handed but not read, and what it hasn't been handed, lie side by side in
    // the source.
    std::string_view rest() const { return {reinterpret_cast<const char*>(next_in), avail_in + waiting_}; }

  private:
    int (*finish_)(z_stream*);
    std::size_t waiting_;
};

void zlib_compress(std::string_view bytes, zip_library library, int level, text_buffer& to) {
    constexpr int usual_memory_level = 8;
    zlib_pass pass(bytes, deflateEnd);
    int code =
        deflateInit2(&pass, level, Z_DEFLATED, pass.window_bits(library), usual_memory_level, Z_DEFAULT_STRATEGY);
    while (code == Z_OK) code = pass.step(deflate, Z_FINISH, to);
    if (code != Z_STREAM_END) library_failed(code);
}

// A gzip file is one member after another, as when it is appended to. What follows them, such as zeros, is padding.
bool zlib_expand(std::string_view bytes, zip_library library, std::optional<word> size, text_buffer& to) {
    constexpr std::string_view member_begins = "\x1F\x8B";
    // An optional without a value compares as less than a number, so this passes when no size is
    // given.
    if (size > UINT32_MAX) err_signal(err::limit);
    zlib_pass pass(bytes, inflateEnd);
    int code = inflateInit2(&pass, pass.window_bits(library));
    // Equality must let the loop go on: with size 65536 the first step may fill its output
    // exactly, and a second is needed to meet the end of the stream. Beyond the size it stops, so
    // wrongly declared data can't grow without limit.
    while (code == Z_OK && to.size() <= size.value_or(longest_data)) {
        code = pass.step(inflate, Z_NO_FLUSH, to);
        const bool ended = code == Z_STREAM_END;
        // inflateReset keeps the input position and returns Z_OK, so the next member is expanded
        // behind the last one in the same buffer.
        if (ended && library == gzip && pass.rest().starts_with(member_begins)) code = inflateReset(&pass);
    }
    // These codes concern the library or its memory. Others, such as Z_BUF_ERROR for data cut
    // short, lead to false, and the caller reports bad data.
    if (code == Z_MEM_ERROR || code == Z_STREAM_ERROR || code == Z_VERSION_ERROR) library_failed(code);
    return code == Z_STREAM_END;
}

void lz4_compress(std::string_view bytes, text_buffer& to) {
    // LZ4's own limit is somewhat below longest_data, so it needs this separate test.
    if (bytes.size() > LZ4_MAX_INPUT_SIZE) too_long();
    const int most = LZ4_compressBound(int(bytes.size()));
    // With the room that LZ4_compressBound asks for, compression can't fail for lack of space, so
    // a count of 0 or less is an internal error.
    char* const start = to.room_at_most(most);
    const int count = LZ4_compress_default(bytes.data(), start, int(bytes.size()), most);
    if (count <= 0) library_failed();
    to.end_at(start + count);
}

// The library does not tell damaged data from too little room; but no data grow more than 255 times.
bool lz4_expand(std::string_view bytes, std::optional<word> size, text_buffer& to) {
    constexpr std::size_t greatest_ratio = 255;
    if (size > longest_data) too_long();
    const std::size_t most = std::min(greatest_ratio * bytes.size(), longest_data);
    if (size > most) return false;
    // With a size there is one attempt. Without one, 100 bytes are tried with room for 200, 400
    // and so on to 12800, then 25500, which is 255 times 100. Failing there too means damaged
    // data.
    for (std::size_t room = size.value_or(std::min(2 * bytes.size(), most));; room = std::min(2 * room, most)) {
        char* const start = to.room(room);
        const int count = LZ4_decompress_safe(bytes.data(), start, int(bytes.size()), int(room));
        if (count >= 0) {
            to.end_at(start + count);
            return true;
        }
        // Tests whether a size was given, not whether it is zero. A count below the size is left
        // for zip_expand to notice.
        if (size || room == most) return false;
    }
}

block_header read_header(std::string_view bytes) {
    block_header header;
    if (bytes.size() < sizeof header) err_signal(err::domain, why::invalid_compressed_data);
    std::memcpy(&header, bytes.data(), sizeof header);
    // Library 0 must be refused here, since from_header can't name a library to expand with. A
    // header that passes but has another length than ours gets a different message.
    if (header.length < header.shortest || header.mark != header.block_mark || header.is_array > 1 ||
        header.library < int(lz4) || header.library > int(gzip))
        err_signal(err::domain, why::invalid_compressed_data);
    if (header.length != sizeof header) err_signal(err::domain, why::compression_invalid_right_argument);
    return header;
}

} // namespace

void zip_compress(slot& source, slot& into, zip_library library, zip_form form, std::optional<int> level) {
    if (library < lz4 || library > gzip) err_signal(err::domain, why::invalid_compression_library);
    if (level && library == lz4) err_signal(err::domain, why::compression_library_takes_no_level);
    if (level && (*level < 0 || *level > highest_level)) err_signal(err::domain, why::compression_invalid_level);
    const bool is_array = !is_bytes(source.value);
    // Bare output has no header to say that the bytes are a serialised array, so nothing could
    // turn them back.
    if (is_array && form == zip_form::bare) err_signal(err::domain, why::compression_invalid_right_argument);
    text_buffer serialised, packed;
    if (is_array) serialise(source, serialised);
    const std::string_view bytes = is_array ? serialised.view() : bytes_in(source.value);
    if (bytes.size() > longest_data) too_long();

    // The size is that of the serialised form if there is one. A size of 5 is stored as the bytes
    // 0 0 0 5; zip_expand swaps it back.
    const block_header header{
        .library = std::uint8_t(library), .is_array = is_array, .big_endian_size = __builtin_bswap32(bytes.size())};
    // The header goes in first, as both compressors append to the buffer.
    if (form == zip_form::block) packed.put(bytes_in(header));
    if (library == lz4)
        lz4_compress(bytes, packed);
    else
        zlib_compress(bytes, library, level.value_or(Z_DEFAULT_COMPRESSION), packed);
    if (form != zip_form::two_items) return into.set(byte_vector(packed.view()));
    held_list pair;
    pair.push(byte_vector(bytes_in(header)));
    pair.push(byte_vector(packed.view()));
    into.set(pair.finish());
}

void zip_expand(slot& source, slot& into, zip_library library, zip_form form, std::optional<word> size) {
    // The source is shared into a slot of this function's own, so that make_bytes converts that
    // slot rather than the caller's.
    temp_entry front, data{pock_share(source.value)};
    if (form == zip_form::two_items)
        take_two_items(source, front, data, why::invalid_compressed_data);
    else
        make_bytes(data, why::invalid_compressed_data);
    // Taken after the conversions, which may put the bytes elsewhere.
    std::string_view bytes = bytes_in(data.value);
    // Chosen now because library is overwritten below: a block with a bad body is invalid data,
    // but without a header the caller may have named the wrong library.
    const auto wrong =
        library == from_header ? why::invalid_compressed_data : why::compressed_data_do_not_match_library;
    block_header header;
    if (library == from_header) {
        header = read_header(front ? bytes_in(front.value) : bytes);
        // In a block the header stands before the data and must be skipped; as an item of its own
        // it doesn't.
        if (!front) bytes.remove_prefix(sizeof header);
        library = zip_library(header.library);
        size = __builtin_bswap32(header.big_endian_size);
    }
    if (library < lz4 || library > gzip) err_signal(err::domain, why::invalid_compression_library);
    if (bytes.size() > longest_data) too_long();

    text_buffer expanded;
    const bool whole = library == lz4 ? lz4_expand(bytes, size, expanded) : zlib_expand(bytes, library, size, expanded);
    // Expanding without an error isn't enough: a stream that ends early or late against the given
    // size is refused too.
    if (!whole || (size && size != expanded.size())) err_signal(err::domain, wrong);
    // Without a header the flag keeps its default, false, and the result is bytes.
    if (!header.is_array) return into.set(byte_vector(expanded.view()));
    partner_memory payload({reinterpret_cast<const std::uint8_t*>(expanded.data()), expanded.size()});
    temp_entry value;
    if (!deserialise(payload, value)) err_signal(err::domain, why::invalid_compressed_data);
    into.take(value);
}

std::uint32_t zip_with_trap(slot& source, slot& into, zip_library library) {
    return err_guard([&] {
        if (library == from_header)
            zip_expand(source, into, library, zip_form::block);
        else
            zip_compress(source, into, library, zip_form::block);
    });
}

action ibeam_zip_bytes() {
    if (!reg.left->is_array()) err_signal(err::domain, why::invalid_compression_library);
    if (reg.left->rank() > 1) err_signal(err::rank, why::compression_invalid_left_argument);
    const word count = reg.left->item_count();
    if (count != 1 && count != 2) err_signal(err::length, why::compression_invalid_left_argument);
    // The sign gives the direction: 2 compresses with zlib, -2 expands with it, and 0 reads the
    // library from a header.
    const auto chosen = reg.left->is_numeric() ? whole_item(reg.left.get(), 0) : std::nullopt;
    if (!chosen || *chosen < -int(gzip) || *chosen > int(gzip))
        err_signal(err::domain, why::invalid_compression_library);
    const auto library = zip_library(std::abs(*chosen));

    std::optional<word> amount; // the level, or the size
    if (count == 2) {
        if (library == from_header) err_signal(err::length, why::compression_invalid_left_argument);
        // Compares the signed number, so 1 with a level is refused while -1 with a size is
        // accepted.
        if (chosen == int(lz4)) err_signal(err::length, why::compression_library_takes_no_level);
        const std::int64_t given = pock_ints(reg.left, why::compression_invalid_level)[1];
        // The second number is a level from 0 to 9 when compressing. When expanding it is the
        // size, which has no such upper bound here: 2 9 and -2 500 both pass.
        if (given < 0 || (*chosen > 0 && given > highest_level))
            err_signal(err::domain, why::compression_invalid_level);
        amount = given;
    }

    if (library == from_header) {
        temp_entry header, data; // only checked here: zip_expand would call a wrong ⍵ invalid data
        take_two_items(reg.right, header, data, why::compression_invalid_right_argument);
        zip_expand(reg.right, reg.result, library, zip_form::two_items);
        return action::act_none;
    }
    // Converting first also ensures that zip_compress sees bytes and doesn't serialise.
    make_bytes(reg.right, why::compression_invalid_right_argument);
    if (*chosen > 0)
        zip_compress(reg.right, reg.result, library, zip_form::two_items, amount);
    else
        zip_expand(reg.right, reg.result, library, zip_form::bare, amount);
    return action::act_none;
}

} // namespace zalvor
