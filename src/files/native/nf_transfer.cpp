// Between arrays and the bytes of native files; locks on ranges of them.
#include "codes/messages/file_messages.h"
#include "core/threads/scheduler.h"
#include "core/threads/streams.h"
#include "files/file_results.h"
#include "files/native/qnfiles.h"
#include "memory/heap/long_work.h"
#include "memory/heap/mapped.h"
#include "memory/values/chars.h"
#include "memory/values/movs.h"
#include "memory/values/squeeze.h"
#include "platform/process.h"
#include "platform/stream.h"
#include "runtime/clocks.h"
#include "runtime/files/native_ties.h"
#include "spaces/sysvars/quadavu.h"
#include "system/datarep.h"

#include <algorithm>
#include <functional>

namespace zalvor {

namespace {

using enum element_type;

constexpr std::int64_t at_the_position = -1, to_the_end = -1;

std::optional<std::int64_t> item_if_given(const std::vector<std::int64_t>& items, std::size_t i) {
    return i < items.size() ? std::optional(items[i]) : std::nullopt;
}

std::int64_t start_of(const nf_tie_record& tie, std::int64_t given) {
    if (given < at_the_position) err_signal(err::domain, why::invalid_file_offset);
    return given == at_the_position ? tie.position : given;
}

element_type stored_type(std::int64_t code) {
    return code == dr_translated_text ? wchar8 : nf_dr_required_eltype(code);
}

element_type unit_of(element_type type) { return type == boolean ? int8 : type; } // booleans count by the byte

word nf_bytes_for_items(word count, element_type type) {
    if (type == boolean) return (count + 7) / 8;
    if (count > word(INT64_MAX) / info_of(type).bytes) err_signal(err::domain, why::array_too_large);
    return count * info_of(type).bytes;
}

// A large request takes no more room than the file can fill. The system's own files claim to be empty.
word bytes_to_ask(const nf_tie_record& tie, std::int64_t count, element_type unit) {
    constexpr word small_request = 1 << 16;
    const word bytes = count == to_the_end ? 0 : nf_bytes_for_items(word(count), unit);
    if (count != to_the_end && (bytes <= small_request || !tie.seekable)) return bytes;
    const std::int64_t size = thr_tied_size(tie);
    const word left = word(tie.seekable ? size - std::min(size, tie.position) : size);
    if (count == to_the_end) return left - left % info_of(unit).bytes;
    return size == 0 ? bytes : std::min(bytes, std::max(left, small_request));
}

// Piece by piece, so that each is looked at while it is in the processor's cache. Answers the bytes that came.
word read_items(nf_tie_record& tie, element_type type, std::uint8_t* to, word bytes) {
    constexpr word piece = 1 << 18;
    for (word done = 0;;) {
        ws_work_on();
        const word count = nf_read(tie, to + done, std::min(piece, bytes - done), ws_work_on);
        nf_dr_require_finite(type, to + done, count / info_of(type).bytes);
        done += count;
        if (count < piece) return done;
    }
}

void nf_unicode_to_av(slot& text, const nf_translation& translation) {
    if (!text->is_character()) err_signal(err::domain, why::left_argument_should_be_character_array);
    const avu_tables characters;
    temp_entry bytes{pock_new(wchar8, 1, text->item_count())};
    with_chars(text.get(), [&](const auto* from, word count) {
        for (word i = 0; i < count; ++i) bytes->data()[i] = translation.write[characters.place_of(from[i])];
    });
    text.take(bytes);
}

void convert_for_file(slot& data, element_type target) {
    if (!pock_holds(target, data->element())) pock_squeeze(data.get());
    if (data->element() == target) return;
    if (target == boolean && data->is_numeric() && data->item_count() <= 1) return pock_convert_checked(data, boolean);
    if (!pock_holds(target, data->element()) || is_character(target) != data->is_character())
        err_signal(err::domain, why::left_argument_does_not_convert_to_type);
    temp_entry made{pock_new(target, 1, data->item_count())};
    pock_copy_items(made, 0, data, 0, data->item_count());
    data.take(made);
}

// Afterwards the data of the left argument are the bytes to be written.
void nf_prepare_write_data(const nf_tie_record& tie, std::optional<std::int64_t> code) {
    const element_type target = code ? stored_type(*code) : nested;
    pock_require_array(reg.left, why::native_invalid_left_argument);
    if (!reg.left->is_plain()) err_signal(err::domain, why::native_invalid_left_argument);
    if (code == dr_translated_text) {
        nf_unicode_to_av(reg.left, tie.translation);
    } else if (code) {
        convert_for_file(reg.left, target);
    } else {
        nf_dr_squeeze(reg.left);
        if (reg.left->element() == wchar16 || reg.left->element() == wchar32)
            err_signal(err::domain, why::left_argument_does_not_convert_to_type);
    }
    if (const word count = reg.left->item_count(); reg.left->element() == boolean && count % 8 != 0) {
        pock_unshare(reg.left);
        pock_fill_bits(reg.left->data(), count, false, 8 - count % 8);
    }
}

// A view of the file would change while it is read.
void take_out_of(const nf_tie_record& tie) {
    const mapping_record* const view = map_is_mapped(reg.left.get()) ? map_record_of(reg.left.get()) : nullptr;
    if (!view || !view->file) return;
    const auto source = os_status(view->file), target = os_status(tie.file);
    if (source && target && source->same_file(*target)) pock_unshare(reg.left);
}

action write_left_argument(nf_tie_record& tie, decltype(nf_write) write) {
    const word bytes = nf_bytes_for_items(reg.left->item_count(), reg.left->element());
    const auto give_position = [](const nf_tie_record& written) {
        const ws_uninterrupted whole; // else who goes on after an interrupt writes it twice
        return give_shy(pock_from_float(double(written.position)));
    };
    if (tie.seekable) {
        write(tie, reg.left->data(), bytes, ws_work_on);
        return give_position(tie);
    }
    return thr_write_tied_stream(tie, {reg.left->data<char>(), bytes}, give_position);
}

// What was asked for, of which `read` puts the first bytes into their place, and says how many.
action give_items(std::int64_t code, word asked, const nf_translation& translation,
                  const std::function<word(std::uint8_t* to)>& read) {
    const element_type type = stored_type(code);
    const word unit_bytes = info_of(unit_of(type)).bytes, items_per_unit = type == boolean ? 8 : 1;
    reg.result.set(pock_new(type, 1, pock_mul_count((asked + unit_bytes - 1) / unit_bytes, items_per_unit)));
    const word count = read(reg.result->data());
    if (const word whole = count / unit_bytes * items_per_unit; whole < reg.result->item_count())
        pock_shrink_vector(reg.result.get(), whole);
    if (code == dr_translated_text) nf_av_to_unicode(reg.result, translation);
    return action::act_none;
}

// Locks.

using byte_range = std::pair<std::uint64_t, std::uint64_t>;
enum lock_kind : int { unlock, shared, exclusive };

bool try_lock(const nf_tie_record& tie, lock_kind kind, byte_range range) {
    constexpr range_lock kinds[] = {range_lock::release, range_lock::shared, range_lock::exclusive};
    if (range.first >= range.second) return true;
    const lock_answer answer = os_lock_range(tie.file, kinds[kind], range.first, range.second - range.first);
    if (answer == lock_answer::failed) nf_signal(err::domain, why::native_file_not_locked, {});
    return answer == lock_answer::granted;
}

// The system has merged the locks that overlap: what another of them covers stays locked.
void release_lock(nf_tie_record& tie, byte_range range) {
    if (std::erase(tie.locks, range) == 0) err_signal(err::domain, why::native_file_not_locked);
    std::ranges::sort(tie.locks);
    for (const auto& [start, end] : tie.locks) {
        try_lock(tie, unlock, {range.first, std::min(start, range.second)});
        range.first = std::max(range.first, end);
    }
    try_lock(tie, unlock, range);
}

byte_range range_argument(const std::vector<std::int64_t>& items) {
    const std::int64_t offset = item_if_given(items, 1).value_or(0);
    if (offset < 0) err_signal(err::domain, why::invalid_file_offset);
    const std::int64_t length = item_if_given(items, 2).value_or(INT64_MAX);
    if (length < 0) err_signal(err::domain, why::length_is_invalid);
    const std::int64_t behind = std::max<std::int64_t>(os_claims_place - offset, 0);
    return {offset, offset + std::min(length, behind)};
}

// Other threads run between the tries. Meanwhile this is the left argument.
struct lock_request {
    std::uint64_t tie;
    double deadline;
    lock_kind kind;
};

void keep_request(const lock_request& request) {
    reg.left.set(pock_new(int32, 1, sizeof(lock_request) / sizeof(std::int32_t)));
    reg.left->type |= type_flag::keep_type;
    *reg.left->data<lock_request>() = request;
}

action nf_lock_retry() {
    constexpr double pause = 0.01;
    const byte_range range = range_argument(nf_tie_argument(1, 3));
    const lock_request request = *reg.left->data<lock_request>();
    nf_tie_record& tie = nf_same_tie(request.tie);
    if (try_lock(tie, request.kind, range)) {
        if (std::ranges::count(tie.locks, range) == 0) tie.locks.push_back(range);
        return give_shy(pock_share(reg.right.value));
    }
    if (rt_elapsed_ms() >= request.deadline) err_signal(err::timeout, why::native_file_not_locked);
    return thr_wait(thread_state::delay, nf_lock_retry, {.seconds = pause});
}

byte_table translation_argument() {
    pock_require_array(reg.left, why::native_invalid_left_argument);
    if (!reg.left->is_plain()) err_signal(err::domain, why::native_invalid_left_argument);
    if (reg.left->rank() != 1) err_signal(err::rank, why::native_invalid_left_argument);
    byte_table table;
    if (reg.left->item_count() != table.size()) err_signal(err::length, why::translate_vector_should_have_256_elements);
    const std::vector<std::int64_t> items = pock_ints(reg.left, why::translate_vector_element_out_of_range);
    for (std::size_t i = 0; i < table.size(); ++i) {
        if (items[i] < 0 || items[i] > UINT8_MAX) err_signal(err::domain, why::translate_vector_element_out_of_range);
        table[i] = std::uint8_t(items[i]);
    }
    return table;
}

} // namespace

action sysfn_nread() {
    const auto items = nf_tie_argument(3, 4);
    nf_tie_record& tie = nf_find_slot(items[0]);
    const std::int64_t code = items[1], count = items[2];
    const element_type unit = unit_of(stored_type(code));
    if (count < to_the_end) err_signal(err::domain, why::invalid_element_count);
    const std::int64_t start = start_of(tie, item_if_given(items, 3).value_or(at_the_position));
    if (tie.seekable || start != 0) nf_seek(tie, start);

    const word asked = bytes_to_ask(tie, count, unit);
    if (tie.seekable || asked == 0)
        return give_items(code, asked, tie.translation,
                          [&](std::uint8_t* to) { return read_items(tie, unit, to, asked); });
    return thr_read_tied_stream(tie, asked, [=, translation = tie.translation](std::string_view bytes) {
        return give_items(code, bytes.size(), translation, [&](std::uint8_t* to) {
            std::ranges::copy(bytes, to);
            nf_dr_require_finite(unit, to, bytes.size() / info_of(unit).bytes);
            return bytes.size();
        });
    });
}

action sysfn_nappend() {
    const auto items = nf_tie_argument(1, 2);
    nf_tie_record& tie = nf_find_slot(items[0]);
    nf_prepare_write_data(tie, item_if_given(items, 1));
    return write_left_argument(tie, nf_append);
}

action sysfn_nreplace() {
    const auto items = nf_tie_argument(2, 3);
    nf_tie_record& tie = nf_find_slot(items[0]);
    const std::int64_t start = start_of(tie, items[1]);
    nf_prepare_write_data(tie, item_if_given(items, 2));
    take_out_of(tie);
    nf_seek(tie, start);
    return write_left_argument(tie, nf_write);
}

action sysfn_nlock() {
    const auto items = nf_tie_argument(1, 3);
    nf_tie_record& tie = nf_find_slot(items[0]);
    const byte_range range = range_argument(items);
    const auto request = pock_ints(reg.left, why::native_invalid_left_argument);
    if (reg.left->rank() > 1) err_signal(err::rank, why::native_invalid_left_argument);
    if (request.empty() || request.size() > 2) err_signal(err::length, why::native_invalid_left_argument);
    if (request[0] < unlock || request[0] > exclusive) err_signal(err::domain, why::invalid_lock_type);
    const std::int64_t timeout = item_if_given(request, 1).value_or(INT32_MAX);
    if (timeout < 0 || timeout > UINT32_MAX) err_signal(err::domain, why::invalid_timeout);
    if (request[0] != unlock) {
        keep_request({tie.identity, rt_elapsed_ms() + 1000 * double(timeout), lock_kind(request[0])});
        return nf_lock_retry();
    }
    release_lock(tie, range);
    return give_shy(pock_share(reg.right.value));
}

action sysfn_nxlate() {
    const std::int64_t number = nf_tie_argument(1, 1, zero_tie::allowed)[0];
    nf_translation& translation = (number == 0 ? nf_tie_table[0] : nf_find_slot(number)).translation;
    const std::vector<std::int16_t> before(translation.write.begin(), translation.write.end());
    if (reg.left) translation = nf_translation(translation_argument());
    const held table = pock_from_vector(int16, before.data(), before.size());
    return reg.left ? give_shy(table) : give(table);
}

} // namespace zalvor
