/*
 * Reads images from a file or another source, and writes them to files. Reading goes strictly
 * forward: the header settles format, word size and byte order, then come the rest of the roots,
 * the heap and any further segments. The image is brought to this machine's word size and byte
 * order before its pointers are checked, and upgraded last. Writing goes to a replacement file,
 * heap first and header last, and the replacement takes the old file's place only at the end. Both
 * directions move data in limited pieces so that long work can be interrupted.
 */
#include "files/workspace/image/image_file.h"

#include "codes/messages/workspace_messages.h"
#include "core/errors/status_output.h"
#include "files/workspace/image/image_check.h"
#include "files/workspace/image/stored_format.h"
#include "files/workspace/image/wsfix.h"
#include "files/workspace/refusal.h"
#include "memory/heap/long_work.h"
#include "memory/heap/region.h"
#include "runtime/files/replacement.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr word transfer_bytes = 64 << 20; // between two looks for an interrupt

[[noreturn]] void not_an_image() { ws_refuse(why::file_is_no_workspace); }

// A path where nothing exists passes under every rule. `workspaces` and `our_own` are treated
// alike here: both refuse a file that is no image, and also external workspaces and core files.
void check_target(const std::string& path, overwriting allowed) {
    const auto status = os_status(path);
    if (!status || allowed == overwriting::anything) return;
    if (allowed == overwriting::nothing) ws_refuse(why::external_workspace_already_exists);
    const auto kind = wsfile_kind_of(path);
    if (!kind) ws_refuse(why::workspace_file_exists);
    if (kind != file_kind_byte::workspace && kind != file_kind_byte::old_workspace && kind != file_kind_byte::session)
        ws_refuse(why::file_exists_and_is_no_workspace);
}

class image_output {
    int file_;

  public:
    // Where the next piece goes. put moves it on, and the writer sets it to leave room for the
    // header and to come back to it.
    word at = 0;

    explicit image_output(int file) : file_(file) {}
    void put(const void* bytes, word count) {
        // 150 MiB go out as pieces of 64, 64 and 22 MiB. A count of 0 writes nothing.
        for (word done = 0; done < count; done += transfer_bytes) {
            ws_work_on();
            const word piece = std::min(transfer_bytes, count - done);
            if (!os_write_at(file_, static_cast<const std::uint8_t*>(bytes) + done, piece, at))
                ws_refuse_for_system(why::workspace_write_failed);
            at += piece;
        }
    }
};

// The header's numbers, whichever of its forms the file has.
struct image_sizes {
    word base, heap_bytes, root_bytes, segments = 1;
    // Counted from the start of the header. The root block may begin inside ws_file_header, so
    // that reading the header has already fetched its first bytes.
    word root_offset;
};

class image_reader {
  public:
    image_reader(partner_source& source, image_use use) : source_(source), use_(use) {}

    heap_image read() {
        read_bytes(&header_, sizeof header_);
        // Tests the signature and kind too, so it comes before any other field of the header is
        // believed.
        const std::uint16_t format = accepted_format();
        // word_bytes depends on this, and so do both ways of finding the sizes.
        from_ = rt_arch_byte_options(header_.architecture);
        const image_sizes sizes = format < first_fixed_header ? old_sizes() : decoded_sizes(format);
        // Tested before room is made for the heap, so a false size in the header cannot ask for
        // more than the source holds.
        if (sizes.heap_bytes > source_.left() || sizes.heap_bytes % word_bytes() != 0) not_an_image();
        // A copy is exempt from the limit that the workspace's size sets.
        if (use_ != image_use::copy && sizes.heap_bytes > ws_size - load_margin) ws_refuse(why::workspace_too_large);

        // The sizes of further segments are known only when they are reached, so the room is then
        // all that the source has left.
        heap_image image(sizes.segments > 1 ? source_.left() : sizes.heap_bytes);
        read_roots(image, sizes);
        append_segment(image, sizes.base, sizes.heap_bytes);
        // A zero word closes the heap. decoded_sizes has taken it off the heap's bytes, so it has
        // to be consumed here, or a further segment would be read from the wrong place.
        if (format >= first_fixed_header && read_number(word_bytes()) != 0) not_an_image();
        for (word i = 1; i < sizes.segments; ++i) wsfile_read_segment(image);
        // Widening is also given the byte order, so the image must not be swapped a second time
        // afterwards.
        if (from_.narrow)
            image = wsfile_widen_image(image, sizes.heap_bytes, from_.swap, segments_);
        else if (from_.swap)
            wsfile_swap_image(image);

        image.format = format;
        image.kind = header_.kind;
        // The saved checksum was taken over the bytes as they lay in the file. After a conversion
        // it could not match, so it is cleared and the image counts as claiming none.
        const bool converted = format < workspace_format || from_.any() || sizes.segments > 1;
        // The registers in a core file may still hold the checksum of the file that was loaded last.
        if (converted || image.kind == file_kind_byte::core) image.roots.checksum = 0;
        const bool claims_checksum = image.roots.checksum != 0;
        wsfile_check_image(image, segments_, counting::recount);
        // An image that claims no checksum is accepted even if it is not intact. With a claim,
        // unsound contents count as damage just as a wrong sum does.
        if (claims_checksum && !image.intact) {
            if (use_ != image_use::copy) not_an_image();
            ide_status_printf(u"The file is damaged. What is copied may not be what was saved.");
        }
        // An image is current only if it is intact and also has this version's layouts.
        image.current = image.intact && header_.layouts == layout_number;
        wsfix_upgrade(image);
        return image;
    }

  private:
    static constexpr word load_margin = 22528; // bytes of the workspace that an image must leave
    static constexpr word longest_root_block = 2080;
    static constexpr std::uint16_t oldest_format = 0x0B00, first_fixed_header = 0x0F02, first_long_header = 0x1200;

    partner_source& source_;
    const image_use use_;
    ws_file_header header_;
    arch_difference from_;
    std::vector<image_segment> segments_;

    word word_bytes() const { return from_.narrow ? sizeof(std::uint32_t) : sizeof(word); }

    // A source that ends early is refused here, so callers can rely on having the full count.
    void read_bytes(void* into, word count) {
        if (source_.read(into, count) != count) not_an_image();
    }
    word read_number(word bytes) { // least significant first
        word number = 0;
        for (word i = 0; i < bytes; ++i) {
            std::uint8_t byte;
            read_bytes(&byte, 1);
            // Bytes beyond the eighth do not fit and must be 0. The bytes 0x34, 0x12 give 0x1234,
            // and a width of 0 reads nothing and gives 0.
            if (i >= sizeof number && byte != 0) not_an_image();
            if (i < sizeof number) number |= word(byte) << 8 * i;
        }
        return number;
    }

    // A plain load takes workspaces only, load_session takes session files only, and a copy takes
    // both as well as core files. Other kinds are refused for every use.
    bool suits_its_use() const {
        using enum file_kind_byte;
        if (header_.kind == workspace) return use_ != image_use::load_session;
        if (header_.kind == session) return use_ != image_use::load;
        return header_.kind == core && use_ == image_use::copy;
    }

    std::uint16_t accepted_format() const {
        if (header_.signature != image_signature || !suits_its_use()) not_an_image();
        // The limits apply to the format as wsfix_format_meant gives it, not to the number in the
        // header. A format within the limits can still be unknown, which has its own refusal.
        const std::uint16_t format = wsfix_format_meant(header_.format());
        if (format < oldest_format) ws_refuse(why::workspace_predates_version_11_0);
        if (format > newest_format) ws_refuse(why::workspace_is_of_later_version);
        if (!wsfix_format_is_known(format)) ws_refuse(why::workspace_load_failed);
        return format;
    }

    image_sizes decoded_sizes(std::uint16_t format) const {
        const bool extended = format >= first_long_header;
        // The bytes include the closing zero word. Fewer than one word would make the subtraction
        // below wrap round to a huge heap.
        if (!ws_decode_header(header_, extended) || header_.bytes < word_bytes() || header_.images == 0) not_an_image();
        const word offset = extended ? offsetof(ws_file_header, revision) + header_.further_words * sizeof(word)
                                     : offsetof(ws_file_header, further_words);
        return {header_.start, header_.bytes - word_bytes(), header_.register_bytes, header_.images, offset};
    }

    // After the base come the first two words of the root block: all words, negated, and its own.
    image_sizes old_sizes() const {
        // Reads the word of that number, in the file's own width, from `start` on. With narrow
        // swapped words, the bytes 00 00 01 00 are loaded as 0x10000; the swap moves them to the
        // upper half, and the shift by 32 leaves 0x100.
        const auto field = [this](word number) {
            word w = 0;
            std::memcpy(&w, reinterpret_cast<const std::uint8_t*>(&header_.start) + number * word_bytes(),
                        word_bytes());
            return from_.swap ? __builtin_bswap64(w) >> (64 - 8 * word_bytes()) : w;
        };
        // Narrow words are negated within 32 bits: 0xFFFFFF00 means 256 words. `all` includes the
        // root block, so with 1000 words in all and 100 for the roots, 900 are heap.
        const word all = from_.narrow ? std::uint32_t(-field(1)) : -field(1), root_words = field(2);
        if (root_words > all || all > source_.left()) not_an_image();
        return {.base = field(0),
                .heap_bytes = (all - root_words) * word_bytes(),
                .root_bytes = root_words * word_bytes(),
                .root_offset = offsetof(ws_file_header, start) + word_bytes()};
    }

    void read_roots(heap_image& image, const image_sizes& sizes) {
        // Zeroed because an older root block may be shorter than ours; the registers it lacks then
        // start as 0.
        std::uint8_t bytes[longest_root_block] = {};
        // The part of the root block that came with the header. Only the remainder is read from
        // the source, so a block shorter than this part is refused.
        const word in_header = sizeof header_ - sizes.root_offset;
        if (sizes.root_bytes > sizeof bytes || sizes.root_bytes < in_header) not_an_image();
        std::memcpy(bytes, reinterpret_cast<const std::uint8_t*>(&header_) + sizes.root_offset, in_header);
        read_bytes(bytes + in_header, sizes.root_bytes - in_header);
        std::memcpy(static_cast<void*>(&image.roots), bytes, sizeof image.roots);
    }

    void append_segment(heap_image& image, word base, word bytes) {
        const word offset = image.bytes();
        read_bytes(image.top, bytes);
        segments_.push_back({base, bytes, offset});
        // Rounds up to whole words, as a narrow heap may end in the middle of one: for 12 bytes,
        // -12 % 8 is 4, and the image ends at 16.
        image.end_at(offset + bytes + -bytes % sizeof(word));
    }

    void wsfile_read_segment(heap_image& image) {
        struct {
            std::uint8_t identity, memory_kind, size, reserved;
        } widths;
        read_bytes(&widths, sizeof widths);
        const word identity = read_number(widths.identity);
        // Not used, but it must be read to reach the numbers after it. The order of these reads is
        // the order in the file.
        read_number(widths.memory_kind);
        const word reserved = read_number(widths.reserved), root_bytes = read_number(widths.size);
        const word bytes = read_number(widths.size), base = read_number(widths.size);
        if (from_.narrow || from_.edition || identity > INT32_MAX || reserved != 0 || root_bytes > longest_root_block ||
            bytes > source_.left() || bytes == 0 || bytes % sizeof(word) != 0)
            not_an_image();
        // Read only to get past them: the image keeps the registers of its first segment.
        std::uint8_t own_roots[longest_root_block];
        read_bytes(own_roots, root_bytes);
        append_segment(image, base, bytes);
        word& last = image.top->words()[-1]; // ended its heap; here it becomes a free block
        // follow_chain refuses a length of 0, whereas 1 is a free block of one word. In a swapped
        // file it is stored swapped, because the whole image is swapped later.
        if (last == 0) last = from_.swap ? __builtin_bswap64(1) : 1;
    }
};

} // namespace

workspace_content wsfile_content_of(int file) {
    std::string start(sizeof(ws_file_header) + sizeof(register_block), '\0');
    // A file shorter than this leaves a shorter string, and a failed read an empty one.
    start.resize(std::max<std::int64_t>(0, os_read_at(file, start.data(), start.size(), 0)));
    const auto status = os_status(file);
    return {std::move(start), status ? status->written : 0};
}

workspace_content wsfile_write_image(const std::string& path, image_plan& plan, file_kind_byte kind,
                                     overwriting allowed, word base, const std::function<void()>& last_look) {
    check_target(path, allowed);
    const bool external = kind == file_kind_byte::external;
    ws_file_header header{.kind = kind, .start = base};
    // The added word is the zero that closes the heap, which decoded_sizes takes off again.
    header.bytes = plan.lay_out(external ? image_plan::use::shared : image_plan::use::loaded) + sizeof(word);
    header.set_format(wsfile_format_needed(plan.pockets()));

    file_replacement replacement;
    if (!replacement.begin(path, allowed == overwriting::nothing ? if_exists::fail : if_exists::replace))
        ws_refuse_for_system(os_error() == os_err::process_files_used_up ? why::open_file_limit_has_been_reached
                                                                         : why::workspace_file_not_created);
    image_output out(replacement.file());
    // Leaves a gap for the header and roots, which are written after the heap. An external
    // workspace has its heap at a fixed offset instead.
    out.at = external ? external_heap_offset : sizeof header + sizeof(register_block);
    // The roots are returned only once the heap has gone out, so they could not be written first.
    const register_block roots = plan.emit(base, [&out](const void* bytes, word count) { out.put(bytes, count); });
    const word end_of_heap = 0;
    out.put(&end_of_heap, sizeof end_of_heap);
    // Rounds up to the next multiple, even from an exact one: an end at three times the offset
    // gives a size of four times the offset.
    const word whole_pages = (out.at / external_heap_offset + 1) * external_heap_offset;
    if (external && !os_set_file_size(replacement.file(), whole_pages))
        ws_refuse_for_system(why::workspace_write_failed);

    // The header comes last: what a kill leaves behind is never taken for a workspace.
    out.at = sizeof header;
    out.put(&roots, sizeof roots);
    out.at = 0;
    out.put(&header, sizeof header);
    // Read back before the commit, through the file just written, so another session's later save
    // cannot get into the answer.
    workspace_content written = wsfile_content_of(replacement.file());
    // Held until the function returns, so that nothing can come between the last look and the
    // commit among sessions that take the same lock.
    const open_file turn = last_look ? lock_folder_of(path) : open_file();
    if (last_look) last_look();
    if (!replacement.commit()) ws_refuse_for_system(why::workspace_write_failed);
    return written;
}

wsfile_source::wsfile_source(int file) : file_(file) {
    const auto status = os_status(file);
    if (!status) ws_refuse(why::workspace_load_failed);
    size_ = status->size;
}

word wsfile_source::read(void* into, word count) {
    word done = 0;
    // Asks for no more than is left and goes on after partial reads. The answer is smaller than
    // `count` if the source ends first.
    for (count = std::min(count, left()); done < count;) {
        ws_work_on();
        const std::int64_t got =
            os_read_at(file_, static_cast<std::uint8_t*>(into) + done, std::min(transfer_bytes, count - done), at_);
        if (got < 0) ws_refuse(why::workspace_load_failed);
        // The file ended before the size noted for it, for instance because it was cut short
        // meanwhile.
        if (got == 0) break;
        done += got;
        at_ += got;
    }
    return done;
}

heap_image wsfile_read_image(partner_source& source, image_use use) { return image_reader(source, use).read(); }

std::optional<file_kind_byte> wsfile_kind_of(const std::string& path) {
    const auto status = os_status(path);
    if (!status || status->kind != file_kind::regular) return {};
    const open_file file(os_open(path, open_for::reading));
    ws_file_header header;
    // Only the fields before `interpreter` are read, so a file too short for a full header can
    // still tell its kind.
    constexpr std::int64_t telling = offsetof(ws_file_header, interpreter);
    if (!file || os_read_at(file, &header, telling, 0) != telling || header.signature != image_signature) return {};
    return header.kind;
}

} // namespace zalvor
