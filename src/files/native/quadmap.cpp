/*
 * Gives arrays whose items lie outside the workspace: in a mapped file, in memory reserved for
 * them, or as copies of the simple arrays in a value. Both ways to map a file end in map_view;
 * map_typed_file takes type and shape from the left argument, map_whole_file from a header in the
 * file's first page. A mapping_record describes each mapping and goes through a fixed order:
 * map_reserve gets it a range of addresses, map_place_array sets up arrays in that range, and
 * map_enter takes the record over at the end. map_ws_event later flushes or unmaps what has been
 * entered.
 */
#include "files/native/quadmap.h"

#include "codes/messages/file_messages.h"
#include "codes/messages/general_messages.h"
#include "codes/messages/workspace_messages.h"
#include "data/serial/swap.h"
#include "files/file_results.h"
#include "memory/heap/long_work.h"
#include "memory/heap/mapped.h"
#include "memory/layouts.h"
#include "memory/values/squeeze.h"
#include "platform/memory/mapping.h"
#include "platform/memory/memory.h"
#include "runtime/files/native_ties.h"
#include "system/datarep.h"

#include <algorithm>
#include <cstring>
#include <unordered_map>
#include <unordered_set>

namespace zalvor {

namespace {

struct array_form {
    element_type type;
    std::vector<word> shape;
    // The index into `shape` of the length given as -1. That place holds 1 until map_typed_file
    // works out the real length.
    std::optional<unsigned> open_axis{}; // as long as the file allows

    word bytes() const {
        // Items may be smaller than a byte, so the count is in bits and rounded up: 3 by 3 items
        // of one bit are 9 bits, which take 2 bytes. Adding the remainder test to the quotient
        // avoids bits + 7, which could wrap.
        const word bits = pock_mul_count(pock_shape_count(unsigned(shape.size()), shape.data()), item_bits());
        return bits / 8 + (bits % 8 != 0);
    }
    word item_bits() const { return word(1) << info_of(type).log2_bits; }
};

struct map_request {
    std::u32string name;
    bool writes = false;
    word offset = 0;
};

array_form map_parse_left_arg() {
    constexpr std::int64_t open = -1;
    const std::vector<std::int64_t> items = pock_ints(reg.left);
    if (items.empty() || items.size() > 1 + max_rank)
        err_signal(err::length, why::left_argument_must_have_1_to_16_elements);
    // The first item is the type and the rest are the lengths, so a type alone gives a scalar.
    array_form form{nf_dr_required_eltype(items[0]), {}};
    for (const std::int64_t length : std::span(items).subspan(1)) {
        // One length may be -1. Any other must be at least 1, which also keeps the divisions in
        // map_typed_file clear of zero.
        if (length == open ? form.open_axis.has_value() : length < 1)
            err_signal(err::domain, why::only_one_shape_element_may_be_undefined);
        if (length == open) form.open_axis = form.shape.size();
        form.shape.push_back(length == open ? 1 : word(length));
    }
    return form;
}

std::u32string name_of(slot& value) {
    if (!value.is_pocket() || !value->is_character()) err_signal(err::domain, why::file_name_must_be_character_vector);
    if (value->rank() > 1) err_signal(err::rank, why::file_name_must_be_character_vector);
    if (value->item_count() > file_name_limit) err_signal(err::domain, why::file_name_is_too_long);
    return nf_without_trailing_blanks(pock_to_u32(value.get()));
}

void require_single(slot& value, std::uint32_t message) {
    pock_require_array(value, message);
    if (value->rank() > 1) err_signal(err::rank, message);
    if (value->item_count() != 1) err_signal(err::length, message);
}

bool mode_writes(slot& value) {
    require_single(value, why::access_code_must_be_r_or_w);
    // A number becomes code 0, which the search does not find, so it ends in the same error as a
    // wrong letter.
    const char32_t code = value->is_character() ? pock_to_u32(value.get())[0] : 0;
    if (std::u32string_view(U"RrWw").find(code) == std::u32string_view::npos)
        err_signal(err::domain, why::access_code_must_be_r_or_w);
    return code == U'W' || code == U'w';
}

// Tests only the sign. Whether the offset suits the items is for map_typed_file to say, which
// knows their type.
word offset_of(slot& value) {
    require_single(value, why::offset_must_be_multiple_of_page_size);
    const std::int64_t offset = pock_int(value, why::offset_must_be_multiple_of_page_size);
    if (offset < 0) err_signal(err::domain, why::offset_must_be_multiple_of_page_size);
    return word(offset);
}

map_request map_parse_right_arg(word most_items) {
    if (!reg.right.is_pocket() || !reg.right->is_nested()) return {name_of(reg.right)};
    if (reg.right->rank() > 1) err_signal(err::rank, why::right_argument_must_be_vector);
    const word count = reg.right->item_count();
    if (count == 0 || count > most_items) err_signal(err::length, why::right_argument_has_too_many_elements);
    temp_entry item{pock_item_at(reg.right, 0)};
    map_request request{name_of(item)};
    // Each call replaces the item fetched before, so a reference from `next` is good only until
    // the next call. The name has been copied out by then.
    const auto next = [&](word position) -> slot& {
        item.set(pock_item_at(reg.right, position));
        return item;
    };
    if (count > 1) request.writes = mode_writes(next(1));
    if (count > 2) request.offset = offset_of(next(2));
    // map_view relies on this. With an offset inside a page it copies the first page, and what is
    // written to a copy would not reach the file.
    if (request.offset != 0 && request.writes) err_signal(err::nonce, why::offset_with_w_not_supported);
    return request;
}

// To open a pipe would be to wait for its writer.
open_file map_open_file(const map_request& request) {
    const std::string path = nf_system_path(request.name);
    const auto status = os_status(path);
    // Gives a reason for refusing a folder, pipe or device, where no system call has failed. If
    // there is no status, the error of os_status stands, and a missing file is reported as such.
    if (status) os_set_error(os_err::no_such_device);
    open_file file(status && status->kind == file_kind::regular
                       ? os_open(path, request.writes ? open_for::both : open_for::reading)
                       : -1);
    if (!file) nf_signal(os_error() == os_err::missing ? err::file_name : err::file_access, why::cannot_map_file, {});
    return file;
}

word map_file_tail_size(int file, word offset) {
    const auto status = os_status(file);
    if (!status) nf_signal(err::domain, why::getfilesizeex_failed, {});
    // An offset equal to the size passes and leaves 0 bytes.
    if (word(status->size) < offset) err_signal(err::length, why::mapped_file_too_small);
    return word(status->size) - offset;
}

// The array's header lies in the page before the view, or else in the view's own first page. That one is then a copy:
// it must not go when the file is cut.
held map_view(const map_request& request, open_file file, const array_form& form) {
    // Files are mapped from page boundaries, so the view starts `lead` bytes early. With pages of
    // 4096, offset 4104 gives lead 8 and start 4096.
    const word page = os_page_size(), lead = request.offset % page, length = lead + form.bytes();
    using enum mapping_record::kind;
    mapping_record record{request.writes ? shared_view : private_view, request.name};
    if (!map_reserve(record, page + length)) nf_signal(err::limit, why::cannot_map_pages, {});
    // The spare page in front has room for the header when lead is 0.
    record.view = {record.range.get() + page, length};
    const view_changes changes = request.writes ? view_changes::reach_the_file : view_changes::stay_private;
    // With a lead, the header reaches into the view's first page, so up to a page is read into
    // memory and the mapping starts after it. In the example above, the mapped part begins at 8192
    // in the file. Writing requests come here with lead 0: their offset is 0, or one page from
    // map_whole_file.
    const word start = request.offset - lead, copied = lead == 0 ? 0 : std::min(page, length);
    std::uint8_t* const data = record.view.data();
    // What is left starts on a page boundary or is empty. If the copy held everything, nothing is
    // mapped and the record does not keep the file.
    record.view = record.view.subspan(copied);
    if ((copied != 0 && (!os_commit(data, page) || os_read_at(file, data, copied, start) != std::int64_t(copied))) ||
        (!record.view.empty() && !os_map_file(record.view.data(), record.view.size(), file, start + copied, changes)))
        nf_signal(err::file_access, why::cannot_map_file, {});
    temp_entry array{map_place_array(record, data + lead, form.type, form.shape)};
    record.file_end = start + length;
    if (!record.view.empty()) record.file = std::move(file);
    map_enter(std::move(record));
    nf_dr_require_finite(form.type, array->data(), array->item_count()); // the primitives rely on it
    return array.give();
}

held map_typed_file() {
    array_form form = map_parse_left_arg();
    const map_request request = map_parse_right_arg(3);
    if (request.offset % (sizeof(word) * info_of(form.type).alignment) != 0)
        err_signal(err::domain, why::offset_must_be_multiple_of_word_size);
    open_file file = map_open_file(request);
    const word bytes = map_file_tail_size(file, request.offset);
    // Keeps bytes * 8 below from wrapping.
    if (bytes > UINT64_MAX / 8) err_signal(err::limit, why::too_many_boolean_elements);
    if (form.open_axis) {
        // The whole items that fit are divided by the other lengths, and remainders are dropped.
        // For 100 bytes, items of 32 bits and shape -1 3, 800 / 32 is 25 and 25 / 3 is 8, so 8
        // rows use 96 bytes. A file with less than one row gives length 0.
        word length = bytes * 8 / form.item_bits();
        for (const word other : form.shape) length /= other;
        form.shape[*form.open_axis] = length;
    }
    if (form.bytes() > bytes) err_signal(err::length, why::mapped_file_too_small);
    return map_view(request, std::move(file), form);
}

// The first page ends with the header of the array whose items follow. It is read once and not believed.
array_form form_in_first_page(int file) {
    struct preamble {
        std::uint8_t magic[2];
        std::uint16_t header_place;
        std::uint8_t architecture;
    };
    constexpr std::uint8_t magic[] = {0xAA, 0x0A};
    // The checks work on this copy, so a file that changes meanwhile cannot alter a header that
    // has passed.
    std::vector<std::uint8_t> page(os_page_size());
    // A file shorter than one page is refused here.
    const bool whole = os_read_at(file, page.data(), page.size(), 0) == std::ssize(page);
    const auto start = reinterpret_cast<const preamble*>(page.data());
    // Our architecture or the magic bytes: either will do. What the header says of the array is checked below.
    if (!whole || (start->architecture != architecture::ours && !std::ranges::equal(start->magic, magic)) ||
        start->header_place % sizeof(word) != 0 || start->header_place + sizeof(pocket) > page.size())
        err_signal(err::nonce);
    const auto header = reinterpret_cast<const pocket*>(&page[start->header_place]);
    // The items must begin exactly where the page ends, because map_whole_file takes the second
    // page as their offset. The type must also survive the way to its code and back.
    if (header->length >= 0 || !header->is_plain() || header->data() != page.data() + page.size() ||
        unsigned(header->element()) >= element_type_count || nf_dr_eltype(nf_dr_code_of(header)) != header->element())
        err_signal(err::nonce);
    // The shape is copied out, since the page goes when this returns.
    return {header->element(), {header->shape(), header->shape() + header->rank()}};
}

held map_whole_file() {
    // At most a name and an access code: the offset is not the caller's to choose and is set
    // below.
    map_request request = map_parse_right_arg(2);
    open_file file = map_open_file(request);
    const array_form form = form_in_first_page(file);
    request.offset = os_page_size();
    const auto too_long = [](word length) { return length > INT64_MAX; };
    // The lengths come from the file, so they are tested before bytes() multiplies them.
    if (std::ranges::any_of(form.shape, too_long) || form.bytes() > map_file_tail_size(file, request.offset))
        err_signal(err::file_damaged, why::mapped_file_too_small);
    return map_view(request, std::move(file), form);
}

// Externalised values. Nested arrays stay in the workspace, so that the heap never has to look outside for pointers.

// The words that lead to the simple arrays worth moving, each once. Nothing is allocated while they are in use.
std::vector<held*> simple_arrays_in(held& value) {
    std::vector<held*> found, waiting{&value};
    std::unordered_set<const pocket*> seen;
    while (!waiting.empty()) {
        ws_work_on();
        held* const place = waiting.back();
        waiting.pop_back();
        const held p = *place;
        if (p.is_pocket() && p->whole_type() == null_type_word) continue;
        if (!p.is_pocket() || !p->is_array()) err_signal(err::domain, why::refs_are_not_allowed);
        // Arrays of one item or none stay, and so do those outside the heap already. An array that
        // is held in two places is found twice, because both words have to be redirected.
        if (p->is_plain() && p->item_count() > 1 && ws_in_heap(p.get())) found.push_back(place);
        // `seen` keeps a shared nested array from being entered again, so each of its words is
        // listed once.
        if (p->is_nested() && seen.insert(p.get()).second)
            for (word i = 0; i < p->item_count(); ++i) waiting.push_back(p->items() + i);
    }
    return found;
}

array_form form_of(const pocket* p) { return {p->element(), {p->shape(), p->shape() + p->rank()}}; }

// Where the data of the next array can begin, after the end of the last.
word next_data_place(word end, const pocket* p) {
    constexpr word alignment = 2 * sizeof(word);
    const word first = end + sizeof(pocket) + p->rank() * sizeof(word);
    // Rounds up to a multiple of two words, 16 bytes for words of 8: 72 becomes (72 + 15) / 16 *
    // 16 = 80.
    return (first + alignment - 1) / alignment * alignment;
}

} // namespace

action map_sysfn() { return give(reg.left ? map_typed_file() : map_whole_file()); }

action map_anonymous() {
    if (!reg.right.is_pocket() || reg.right->whole_type() != null_type_word) err_signal(err::domain);
    const array_form form = map_parse_left_arg();
    if (form.open_axis) err_signal(err::domain, why::shape_needs_to_be_fully_specified);
    mapping_record record{mapping_record::kind::anonymous};
    // The extra page in front is for the header; the items start on the page after it.
    if (!map_reserve(record, os_page_size() + form.bytes())) nf_signal(err::limit, why::cannot_map_file, {});
    pocket* const array = map_place_array(record, record.range.get() + os_page_size(), form.type, form.shape);
    // Items of this type are set to dec_zero one by one. The other types take the reserved memory
    // as it is.
    if (form.type == element_type::decf_bid) std::fill_n(array->data<decimal_value>(), array->item_count(), dec_zero);
    map_enter(std::move(record));
    return give(array);
}

action map_list_names() {
    if (!reg.right.is_pocket() || !reg.right->is_plain() || reg.right->rank() != 1 || reg.right->item_count() != 0)
        err_signal(err::domain);
    std::vector<std::u32string> names;
    for (const mapping_record* record : map_records())
        if (record->use != mapping_record::kind::externalised) names.push_back(record->name);
    return give(vector_of_items(1, [&](word) { return pock_from_texts(names); }));
}

// Others who hold a nested array of the value find the same items in it afterwards, only elsewhere.
action pock_externalise() {
    // Two passes: the first gives each array its place and finds the total size, the second
    // copies. The range can thus be reserved once, before any word of the value changes.
    const std::vector<held*> places = simple_arrays_in(reg.right.value);
    std::unordered_map<const pocket*, word> data_places;
    word end = 0;
    for (const held* place : places) {
        // Comes before the size is taken, since squeezing can change the type and with it the
        // bytes needed.
        pock_squeeze(place->get());
        const word data = next_data_place(end, place->get());
        // Only the first meeting with an array uses up room; `end` stays put for later ones.
        if (data_places.try_emplace(place->get(), data).second) end = data + form_of(place->get()).bytes();
    }
    mapping_record record{mapping_record::kind::externalised};
    if (!map_reserve(record, end)) err_signal(err::limit);

    std::unordered_map<const pocket*, held> copies;
    for (held* place : places) {
        // Empty at the first place that holds this array, which makes the copy. Each further place
        // shares that copy and adds its own reference.
        held& copy = copies[place->get()];
        if (copy) {
            pock_share(copy);
        } else {
            const array_form form = form_of(place->get());
            copy = map_place_array(record, record.range.get() + data_places[place->get()], form.type, form.shape);
            copy->type = (*place)->type | type_flag::mapped;
            std::memcpy(copy->data(), (*place)->data(), form.bytes());
        }
        // The place points to the copy before the old array loses its reference, so the value is
        // whole at each step.
        held old = std::exchange(*place, copy);
        pock_release(old);
    }
    // If there was nothing to move, the record has no arrays and is not entered.
    if (record.arrays != 0) map_enter(std::move(record));
    return give(reg.right.give());
}

void map_ws_event(ws_event event) {
    if (event == ws_event::idle || event == ws_event::teardown) map_flush_all();
    if (event == ws_event::cleared) map_unmap_all(); // the workspace that held them has gone
}

} // namespace zalvor
