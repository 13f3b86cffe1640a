/*
 * Reads whole files into memory as UTF-8 text or a vector of lines, and writes such content back.
 * On the way in, read_bytes fetches, decode takes off the mark and converts, and the line breaks
 * are then unified or cut away. On the way out, the content first becomes UTF-8 with its line
 * endings, then bytes in the file's encoding, and the target is opened after that. sysfn_nget and
 * sysfn_nput take their arguments from reg and send streams through the thr_ calls, with a
 * callback that gives the result.
 */
#include "data/text/textfile.h"

#include "codes/messages/file_messages.h"
#include "core/threads/streams.h"
#include "data/text/converting.h"
#include "data/text/kept_endings.h"
#include "memory/heap/long_work.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "operators/variant.h"
#include "platform/stream.h"
#include "runtime/files/file_io.h"
#include "runtime/files/native_ties.h"
#include "runtime/files/replacement.h"
#include "session/io.h"

#include <bit>

namespace zalvor {

namespace {

constexpr std::size_t largest_transfer = 16 << 20; // between two looks at the interrupt

// sum is the exclusive or of 8-byte words, and folding its halves together gives that of the
// 32-bit words. mixed starts from the length and is multiplied and turned after each word, so that
// the order of the words counts too.
text_checksum checksum_of(std::string_view bytes) {
    constexpr std::uint64_t odd_factor = 0x9E3779B97F4A7C15;
    constexpr int turn = 29;
    std::uint64_t sum = 0, mixed = bytes.size(), next;
    const auto add = [&] {
        sum ^= next;
        mixed = std::rotl((mixed ^ next) * odd_factor, turn);
    };
    for (; bytes.size() >= sizeof next; bytes.remove_prefix(sizeof next)) {
        std::memcpy(&next, bytes.data(), sizeof next);
        add();
    }
    // The 0 to 7 bytes left over are padded with zeros and added even when there are none: 12
    // bytes make one whole word and one with 4 bytes of data.
    next = 0;
    bytes.copy(reinterpret_cast<char*>(&next), sizeof next);
    add();
    // The bit that is set keeps mixed from being 0, which is_same takes as not known.
    return {.shown = std::uint32_t(sum ^ sum >> 32), .mixed = std::uint32_t(mixed >> 32 | 1)};
}

// The transfers of ties wait for pipes and terminals in a way that Ctrl+C ends.
nf_tie_record untied(int file, std::u32string_view name, bool seekable) {
    nf_tie_record record;
    record.file = file;
    record.name = name;
    record.seekable = seekable;
    return record;
}

// The buffer has to come in empty, since its size counts as what has been read so far.
file_status read_bytes(std::u32string_view name, text_buffer& bytes) {
    const open_file file(os_open(nf_system_path(name), open_for::reading));
    if (!file) nf_signal(nf_group::name, why::named_file_not_opened, name);
    const auto status = os_status(file);
    if (!status) nf_signal(nf_group::name, why::native_file_status_not_read, name);
    if (status->kind == file_kind::folder) {
        // Some systems open a folder for reading without complaint, so the error is set by hand
        // before the signal.
        os_set_error(os_err::is_a_folder);
        nf_signal(err::file_access, why::named_file_not_opened, name);
    }
    constexpr std::size_t stream_transfer = 64 << 10;
    // Size 0 is also what pipes report, so there the loop goes on in portions of 64 KiB until one
    // comes back short.
    const bool sized = status->size > 0;
    nf_tie_record source = untied(file, name, sized);
    bytes.room(status->size);
    for (;;) {
        ws_work_on();
        // A file of 16 MiB and 1 byte takes three rounds: 16 MiB, 1 byte and 0, and the last one
        // ends the loop. What is added to the file meanwhile is left out.
        const std::size_t wanted = sized ? std::min(status->size - bytes.size(), largest_transfer) : stream_transfer;
        char* const to = bytes.room(wanted);
        const std::size_t count = nf_read(source, to, wanted, ws_work_on);
        bytes.end_at(to + count);
        if (count < wanted || wanted == 0) return *status;
    }
}

std::int64_t milliseconds_of(std::int64_t system_time) {
    constexpr std::int64_t ticks_in_a_millisecond = 10'000;
    // The rest is cut off: 25000 ticks give 2.
    return system_time / ticks_in_a_millisecond;
}

// The bytes become the text, in UTF-8.
text_facts decode(text_buffer& buffer, const text_encoding& asked) {
    text_facts facts{asked};
    std::string_view bytes = buffer.view();
    // Taken over the raw bytes, mark included, before anything changes them. The writers take
    // theirs over the encoded bytes, so the two can be compared.
    facts.checksum = checksum_of(bytes);
    tf_take_mark(bytes, facts.encoding);
    if (facts.encoding.code == encoding_code::implied) facts.encoding.code = tf_detect_encoding(bytes);
    if (facts.encoding.code == encoding_code::utf8) {
        if (utf8_wide_prefix(bytes) != bytes.size()) err_signal(err::translation, why::unable_to_decode_file);
        // UTF-8 needs no second buffer: once it is checked, the text moves to the front over the
        // mark, whose length is the difference of the two sizes.
        buffer.drop_front(buffer.size() - bytes.size());
    } else {
        // bytes is a view of buffer, so the result is built apart and swapped in when it is
        // complete. A conversion that stops early is an error, not a shorter text.
        text_buffer text;
        if (tf_decode_span(bytes, facts.encoding, text) != bytes.size())
            err_signal(err::translation, why::unable_to_decode_file);
        buffer.swap(text);
    }
    return facts;
}

// The first one that is met stays. The comparison relies on the order of line_ending: what comes
// behind nel there is passed over.
void note_ending(line_ending& first, line_ending met) {
    if (first == line_ending::none && met <= line_ending::nel) first = met;
}

// Works in place: an ending has at least one byte, so the LF for it does not overtake what is
// still to be read. A last line without an ending needs one byte more: a LF b grows from 3 bytes
// to 4. That room is asked for first, because it may move the block that the pointers below lead
// into. Empty text stays empty.
void end_lines_with_lf(text_buffer& text, line_ending& first_ending) {
    text.room(1); // for the last line's
    char* to = text.data();
    for (std::string_view rest = text.view(); !rest.empty();) {
        const ended_line line = take_line(rest);
        note_ending(first_ending, line.ending);
        if (to != line.text.data()) std::memmove(to, line.text.data(), line.text.size());
        to += line.text.size();
        *to++ = '\n';
    }
    text.end_at(to);
}

// An ending closes a line and does not open another, so a LF gives one line, and a LF LF gives
// two, the second of them empty. Empty text gives no lines.
held lines_of(std::string_view text, line_ending& first_ending) {
    expect_pockets(2 * text.size());
    held_list lines;
    while (!text.empty()) {
        const ended_line line = take_line(text);
        note_ending(first_ending, line.ending);
        lines.push(rx_chars_from_text(line.text));
    }
    return lines.finish();
}

// decode must come first, as both forms look for line breaks in UTF-8. They fill in first_ending
// on the way, which decode leaves at none.
text_facts make_content(text_buffer& bytes, text_content form, const text_encoding& asked, slot& content) {
    text_facts facts = decode(bytes, asked);
    if (form == text_content::lines) {
        content.set(lines_of(bytes.view(), facts.first_ending));
    } else {
        end_lines_with_lf(bytes, facts.first_ending);
        content.set(rx_chars_from_text(bytes.view()));
    }
    return facts;
}

// The text is cut into lines as UTF-8 and put together again, each ending kept or replaced. CR LF
// counts as one ending: with line_feeds and CR as the new ending, a CR LF b LF keeps its CR LF,
// and the last LF becomes CR.
void put_translated(const pocket* text, translated_breaks breaks, line_ending ending, text_buffer& to) {
    // LF for LF changes nothing, so the cutting is spared.
    const bool stays = breaks == translated_breaks::line_feeds && ending == line_ending::lf;
    if (breaks == translated_breaks::none || stays) return to.put_chars(text);
    text_buffer given;
    given.put_chars(text);
    for (std::string_view rest = given.view(); !rest.empty();) {
        const ended_line line = take_line(rest);
        const bool translated =
            breaks == translated_breaks::all ? line.ending != line_ending::none : line.ending == line_ending::lf;
        to.put(line.text);
        to.put(line_ending_text(translated ? ending : line.ending));
    }
}

// The result is a view of either text or encoded, so both have to outlive it. Unmarked UTF-8
// passes through without a copy.
std::string_view encode_for_file(std::string_view text, const text_encoding& encoding, text_buffer& encoded) {
    if (encoding.code == encoding_code::utf8 && !encoding.marked) return text;
    encoded.put(encoding.mark());
    tf_encode_span(text, encoding, encoded, why::unable_to_encode_file);
    return encoded.view();
}

// Called before the content is converted, so a style that cannot work fails even if the content
// has no line to end.
void require_ending(const file_style& style) {
    if (style.ending == line_ending::nel && !style.encoding.is_unicode())
        err_signal(err::domain, why::file_encoding_has_no_nel);
}

// What this leaves in the buffer is still UTF-8, with the line endings in place; the encoding of
// the file follows in encode_for_file.
void tf_encode_content(held content, const file_style& style, text_buffer& text) {
    const std::string_view ending = line_ending_text(style.ending);
    if (!content->is_nested()) {
        require_text_vector(content, why::invalid_text_array);
        put_translated(content.get(), style.breaks, style.ending, text);
        // A last line without a break gets one. Empty text gets none, as that would turn no lines
        // into one.
        if (!text.empty() && !is_line_break(utf8_last(text.view()))) text.put(ending);
        return;
    }
    if (content->rank() != 1) err_signal(err::rank, why::invalid_text_array);
    // In a vector the items make the lines. An LF inside an item is therefore left alone under
    // line_feeds, and replaced only under all.
    const auto breaks = style.breaks == translated_breaks::all ? style.breaks : translated_breaks::none;
    for (const held line : std::span(content->items(), content->item_count())) {
        ws_work_on();
        require_text_vector(line, why::invalid_text_array);
        put_translated(line.get(), breaks, style.ending, text);
        text.put(ending);
    }
}

void write_bytes(int file, std::string_view bytes, std::u32string_view name) {
    const std::int64_t count = nf_write_all(file, bytes.data(), bytes.size(), ws_work_on);
    // A negative count is a failure of the system; one that falls short is reported as a lack of
    // space.
    if (count < 0) nf_signal(nf_group::transfer, why::unable_to_write_to_file, name);
    if (std::size_t(count) < bytes.size()) nf_signal(err::file_system_no_space, why::unable_to_write_to_file, name);
}

// A write that fails leaves everything as it was.

void replace_file(std::u32string_view name, std::string_view bytes) {
    file_replacement replacement;
    if (!replacement.begin(nf_system_path(name))) nf_signal(nf_group::name, why::native_file_not_created, name);
    write_bytes(replacement.file(), bytes, name);
    // Reached when all bytes are written, since write_bytes leaves by a signal otherwise. The old
    // file is thus not exchanged for half of a new one.
    if (!replacement.commit()) nf_signal(nf_group::transfer, why::unable_to_write_to_file, name);
}

void write_new_file(std::u32string_view name, std::string_view bytes) {
    const std::string path = nf_system_path(name);
    // Opened outside the try: if the name is taken already, the file there is not ours, and the
    // handler must not delete it.
    open_file file(os_open(path, open_for::new_file));
    if (!file) nf_signal(nf_group::name, why::native_file_not_created, name);
    try {
        write_bytes(file, bytes, name);
        // Closing can bring up a write error that was held back, so its result counts. release()
        // keeps the destructor from closing a second time.
        if (!os_close(file.release())) nf_signal(nf_group::transfer, why::unable_to_write_to_file, name);
    } catch (...) {
        os_delete_file(path);
        throw;
    }
}

// bytes must begin with the mark_bytes of the mark. A file that has something in it gets no second
// mark: of 13 bytes with a mark of 3, 10 are written and returned. An empty file and a pipe get
// all 13.
std::size_t append_to_file(std::u32string_view name, std::string_view bytes, std::size_t mark_bytes) {
    open_file file(os_open(nf_system_path(name), open_for::appending));
    if (!file) nf_signal(nf_group::name, why::native_file_not_created, name);
    const std::int64_t old_size = os_seek(file, 0, seek_from::end);
    if (old_size > 0) bytes.remove_prefix(mark_bytes);
    if (old_size < 0)
        write_bytes(file, bytes, name); // a pipe
    else if (!os_append(file, bytes.data(), bytes.size()))
        nf_signal(nf_group::transfer, why::unable_to_write_to_file, name);
    if (!os_close(file.release())) nf_signal(nf_group::transfer, why::unable_to_write_to_file, name);
    return bytes.size();
}

struct name_and_flags {
    std::u32string name;
    std::int32_t flags = 0;
};

// The right argument is a name alone, or a vector of a name and perhaps flags, which are 0 if left
// out. They may be any 32-bit integer here; the callers look at the bits they know.
name_and_flags nfile_name_and_flags() {
    constexpr auto wrong = why::file_name_and_flags_expected;
    if (reg.right->is_character()) return {tf_file_name(reg.right.value)};
    if (!reg.right->is_nested()) err_signal(err::domain, wrong);
    if (reg.right->rank() != 1) err_signal(err::rank, wrong);
    const word count = reg.right->item_count();
    if (count != 1 && count != 2) err_signal(err::length, wrong);
    const auto flags =
        count == 1 ? 0 : pock_require_numeric_singleton(reg.right->items()[1], INT32_MIN, INT32_MAX, wrong);
    return {tf_file_name(reg.right->items()[0]), flags};
}

enum class text_option { principal, neol, content_type };
constexpr option_keyword_row<text_option> nget_options[] = {{text_option::content_type, U"ContentType"}};
constexpr option_keyword_row<text_option> nput_options[] = {{text_option::neol, U"NEOL"}, nget_options[0]};
constexpr option_keyword_row<> content_types[] = {{0, U"Plain"}, {1, U"APLCode"}}; // they are read and written alike

// What the left argument leaves out keeps the value that style came in with: one item sets
// nothing, two set the encoding, three the line ending too. A nested scalar passes as one item.
held content_and_style(file_style& style) {
    constexpr auto wrong = why::content_encoding_and_line_ending_expected;
    if (reg.left->is_character()) return reg.left.value;
    if (!reg.left->is_nested()) err_signal(err::domain, wrong);
    if (reg.left->rank() > 1) err_signal(err::rank, wrong);
    const word count = reg.left->item_count();
    if (count < 1 || count > 3) err_signal(err::length, wrong);
    if (count > 1) style.encoding = tf_parse_encoding(reg.left->items()[1]);
    if (count > 2) style.ending = tf_parse_line_ending(reg.left->items()[2]);
    return reg.left->items()[0];
}

} // namespace

// The names are compared as they are written, so another path to the same descriptor gives
// nothing.
std::optional<int> tf_standard_stream(std::u32string_view name) {
    const auto is_one_of = [name](auto... names) { return ((name == names) || ...); };
    if (is_one_of(U"/dev/stdout", U"/dev/fd/1", U"/proc/self/fd/1")) return standard_output;
    if (is_one_of(U"/dev/stderr", U"/dev/fd/2", U"/proc/self/fd/2")) return standard_error;
    return {};
}

std::u32string tf_file_name(held value) {
    require_text_vector(value, why::native_invalid_file_name);
    if (value->item_count() == 0) err_signal(err::domain, why::native_invalid_file_name);
    // The limit itself is too long already: the longest name has file_name_limit - 1 characters.
    if (value->item_count() >= file_name_limit) err_signal(err::limit, why::native_name_is_too_long);
    return pock_to_u32(value.get());
}

text_facts tf_read_text(std::u32string_view name, text_content form, const text_encoding& asked, slot& content) {
    text_buffer bytes;
    const file_status status = read_bytes(name, bytes);
    text_facts facts = make_content(bytes, form, asked, content);
    // The status was taken before the bytes were read, so a change during the reading leaves the
    // older time here.
    facts.written = milliseconds_of(status.written);
    return facts;
}

// decode and end_lines_with_lf change the buffer in place, so the caller's bytes are copied first.
// No file is involved, and written stays 0.
text_facts tf_read_text(std::string_view bytes, text_content form, const text_encoding& asked, slot& content) {
    text_buffer copy;
    copy.put(bytes);
    return make_content(copy, form, asked, content);
}

text_facts tf_read_utf8(std::u32string_view name, const text_encoding& asked, text_buffer& text) {
    const file_status status = read_bytes(name, text);
    text_facts facts = decode(text, asked);
    end_lines_with_lf(text, facts.first_ending);
    facts.written = milliseconds_of(status.written);
    return facts;
}

// What text held before would be decoded together with the bytes, so it has to come in empty.
text_facts tf_read_utf8(std::string_view bytes, const text_encoding& asked, text_buffer& text) {
    text.put(bytes);
    text_facts facts = decode(text, asked);
    end_lines_with_lf(text, facts.first_ending);
    return facts;
}

namespace {

// The lines are views into text, which must stay as it is for as long as they are used.
std::vector<ended_line> lines_in_file(std::u32string_view name, text_buffer& text) { // none if it can't be read
    // err_guard turns an error into an empty result, and an interrupt among them would pass for a
    // file that can't be read.
    const ws_uninterrupted whole;
    std::vector<ended_line> lines;
    if (err_guard([&] { read_bytes(name, text), decode(text, {}); }) != 0) return lines;
    for (std::string_view rest = text.view(); !rest.empty();) lines.push_back(take_line(rest));
    return lines;
}

} // namespace

text_written tf_replace_lines(std::u32string_view name, std::size_t count,
                              const std::function<std::u32string_view(std::size_t)>& line, const file_style& style) {
    require_ending(style);
    text_buffer old_text, text;
    const std::vector<ended_line> old = lines_in_file(name, old_text);
    // If the old file is a LF b, without a last ending, the new lines a and c become a LF c. With
    // an empty last line, a LF would read back as one line, so that line gets its ending after
    // all.
    const bool ended_all = old.empty() || old.back().ending != line_ending::none;
    const bool ends_all = ended_all || line(count - 1).empty(); // an empty last line is lost without an end
    // The ending of the style holds for all lines, unless the old ones end in several ways; then
    // tf_keep_endings gets the old and the new lines to adjust the entries.
    std::vector<line_ending> endings(count, style.ending);
    if (style.breaks != translated_breaks::all && tf_end_in_several_ways(old)) {
        std::vector<std::string> lines;
        for (std::size_t i = 0; i < count; ++i) lines.push_back(utf8_from_utf32(line(i)));
        tf_keep_endings(old, lines, endings);
    }
    for (std::size_t i = 0; i < count; ++i) {
        ws_work_on();
        text.put(utf8_from_utf32(line(i)));
        if (ends_all || i + 1 < count) text.put(line_ending_text(endings[i]));
    }
    return tf_write_utf8(name, text.view(), write_mode::overwrite, style.encoding);
}

text_written tf_write_text(std::u32string_view name, held content, write_mode mode, const file_style& style) {
    require_ending(style);
    text_buffer text;
    tf_encode_content(content, style, text);
    return tf_write_utf8(name, text.view(), mode, style.encoding);
}

text_written tf_write_utf8(std::u32string_view name, std::string_view text, write_mode mode,
                           const text_encoding& encoding) {
    text_buffer encoded;
    std::string_view bytes = encode_for_file(text, encoding, encoded);
    // A standard stream is written through the descriptor that is open already, and mode has no
    // say there.
    if (const auto stream = tf_standard_stream(name)) {
        io_flush(); // what was written before comes first
        write_bytes(*stream, bytes, name);
        return {bytes.size(), checksum_of(bytes)};
    }
    switch (mode) {
    case write_mode::create: write_new_file(name, bytes); break;
    case write_mode::overwrite: replace_file(name, bytes); break;
    case write_mode::append:
        // append_to_file leaves out the mark where the file has text already. Cutting as much
        // here, 13 - 10 = 3 bytes, makes the count and the checksum fit what was written.
        bytes.remove_prefix(bytes.size() - append_to_file(name, bytes, encoding.mark().size()));
        break;
    }
    return {bytes.size(), checksum_of(bytes)};
}

// Taken over the raw bytes, as in text_facts and text_written, so it can be compared with those.
std::optional<text_checksum> tf_file_checksum(std::u32string_view name) {
    text_buffer bytes;
    if (err_guard([&] { read_bytes(name, bytes); }) != 0) return {};
    return checksum_of(bytes.view());
}

std::optional<std::string> tf_file_bytes(std::u32string_view name) {
    text_buffer bytes;
    if (err_guard([&] { read_bytes(name, bytes); }) != 0) return {};
    return std::string(bytes.view());
}

namespace {

action give_text(const text_facts& facts, slot& content) {
    held_list answer;
    answer.push(content);
    answer.push(tf_encoding_name(facts.encoding));
    answer.push(tf_line_ending_vector(facts.first_ending));
    return give(answer.finish());
}

} // namespace

action tf_give_bytes_written(std::uint64_t bytes) {
    return exec.modes.result_expected ? give(pock_from_u64(bytes)) : action::act_none;
}

action tf_write_into_stream(std::u32string_view name, std::string_view text, const text_encoding& encoding) {
    text_buffer encoded;
    // encode_for_file may return a view of the caller's text, so the bytes get a string of their
    // own.
    const std::string bytes(encode_for_file(text, encoding, encoded));
    io_flush(); // what was written before comes first
    const auto own = tf_standard_stream(name);
    // A standard stream goes along as a shared descriptor, another one as an empty open_file
    // beside its name. The callback holds the count by value and so leans on nothing of this call.
    return thr_write_stream(name, own ? os_share_for_writing(*own) : open_file(), bytes,
                            [count = bytes.size()] { return tf_give_bytes_written(count); });
}

action sysfn_nget() {
    const auto [name, flags] = nfile_name_and_flags();
    const text_encoding asked = reg.left ? tf_parse_encoding(reg.left.value) : text_encoding{};
    op_variant_options_each(nget_options, principal_option::none,
                            [](text_option, slot& value) { op_variant_match_keyword(content_types, value); });
    // The lowest bit asks for lines; the other flags are not looked at.
    const auto form = flags & 1 ? text_content::lines : text_content::one_text;
    // The callback takes form and asked by value and has its own entry for the content, so it too
    // needs nothing of this call when the bytes are there.
    if (thr_leads_to_stream(name))
        return thr_read_stream(name, [=](std::string_view bytes) {
            temp_entry content;
            const text_facts facts = tf_read_text(bytes, form, asked, content);
            return give_text(facts, content);
        });
    temp_entry content;
    const text_facts facts = tf_read_text(name, form, asked, content);
    return give_text(facts, content);
}

action sysfn_nput() {
    const auto [name, flags] = nfile_name_and_flags();
    file_style style;
    const temp_entry content{pock_share(content_and_style(style))};
    op_variant_options_each(nput_options, principal_option::none, [&](text_option option, slot& value) {
        if (option == text_option::content_type) return void(op_variant_match_keyword(content_types, value));
        // The number is the place in translated_breaks: 0 for none, 1 for line feeds, 2 for all.
        // The order of that enumeration must therefore stay.
        style.breaks = translated_breaks(op_variant_integer(value, 0, int(translated_breaks::all)));
    });
    constexpr int mode_bits = 3;
    if ((flags & mode_bits) == mode_bits) err_signal(err::domain, why::overwrite_and_append_options_are_both_set);
    // The two bits are the place in write_mode: 0 creates, 1 overwrites, 2 appends, and 3 has been
    // refused above.
    const auto mode = write_mode(flags & mode_bits);
    // create wants a name that is still free, so it is not asked whether the name leads to a
    // stream, and write_new_file decides. The standard streams exist already and are let through
    // in each mode.
    const bool may_exist = mode != write_mode::create || tf_standard_stream(name);
    if (!may_exist || !thr_leads_to_stream(name))
        return tf_give_bytes_written(tf_write_text(name, content.value, mode, style).bytes);
    // The same steps as in tf_write_text, which serves files: here too the text is complete before
    // the stream is touched.
    require_ending(style);
    text_buffer text;
    tf_encode_content(content.value, style, text);
    return tf_write_into_stream(name, text.view(), style.encoding);
}

} // namespace zalvor
