#include "com/link/link_frames.h"

#include "com/values/array_values.h"
#include "platform/folders.h"
#include "platform/programs/conversation.h"

#include <cstring>

namespace zalvor {

namespace {

constexpr unsigned deepest = 100, most_axes = 15; // of arrays within arrays
constexpr std::uint16_t lies_in_file = 0x8000;    // goes with the rank

bool holds_object(std::uint16_t type) { return type == ZALVOR_VT_DISPATCH || type == ZALVOR_VT_UNKNOWN; }
bool is_plain_block(std::uint16_t type) {
    return zalvor_item_size(type) && type != ZALVOR_VT_BSTR && type != ZALVOR_VT_VARIANT && !holds_object(type);
}

class frame_writer {
  public:
    frame_writer(outgoing_frame& message, object_exchange& objects)
        : message_(message), to_(message.written), objects_(objects) {}

    template <class Number> void number(Number value) {
        to_.append(reinterpret_cast<const char*>(&value), sizeof value);
    }
    void text(const char* text) {
        number(std::uint64_t(zalvor_text_length(text)));
        to_ += com_text(text);
    }
    void value(const zalvor_value& value) {
        number(value.type);
        if (value.type & ZALVOR_VT_BYREF)
            this->value(*value.place);
        else if (value.type & ZALVOR_VT_ARRAY)
            items(value.items);
        else
            content(value);
    }

  private:
    outgoing_frame& message_;
    std::string& to_;
    object_exchange& objects_;

    void content(const zalvor_value& value) {
        if (value.type == ZALVOR_VT_BSTR) return text(value.text);
        if (!holds_object(value.type)) {
            to_.append(reinterpret_cast<const char*>(value.words), sizeof value.words);
            return;
        }
        const object_on_wire object = objects_.leaving(value.object);
        number(std::uint8_t(object.where));
        number(object.number);
    }

    bool is_put_into_file(std::string_view block) {
        constexpr std::size_t worth_a_file = 1 << 20;
        if (block.size() < worth_a_file) return false;
        if (!message_.file) message_.file = os_memory_file();
        if (!message_.file || !os_write_at(message_.file, block.data(), block.size(), message_.bytes_in_file))
            return false; // it goes with the others
        message_.bytes_in_file += block.size();
        return true;
    }

    void items(const zalvor_items* items) {
        const std::uint64_t nothing = 0;
        const zalvor_items none{0, ZALVOR_VT_I4, 1, 0, const_cast<std::uint64_t*>(&nothing), nullptr};
        const zalvor_items& all = items ? *items : none;
        const std::size_t size = zalvor_item_size(all.type);
        const auto first = static_cast<const char*>(all.first);
        const std::string_view block(first ? first : "", is_plain_block(all.type) ? all.count * size : 0);
        const bool in_file = is_put_into_file(block);
        number(all.type);
        number(std::uint16_t(all.rank | (in_file ? lies_in_file : 0)));
        for (unsigned axis = 0; axis < all.rank; ++axis) number(all.shape[axis]);
        if (in_file) return;
        if (is_plain_block(all.type)) {
            constexpr std::size_t worth_lending = 1 << 14;
            block.size() < worth_lending ? void(to_ += block) : message_.lent.push_back({to_.size(), block});
            return;
        }
        for (std::uint64_t i = 0; i < all.count; ++i) {
            zalvor_value item{};
            item.type = all.type;
            const bool whole = all.type == ZALVOR_VT_VARIANT;
            std::memcpy(whole ? static_cast<void*>(&item) : item.words, first + i * size, size);
            whole ? value(item) : content(item);
        }
    }
};

class frame_reader {
  public:
    frame_reader(std::string_view bytes, incoming_file& file, object_exchange& objects)
        : left_(bytes), file_(file), objects_(objects) {}

    bool finished() const { return left_.empty(); }

    template <class Number> bool number(Number& value) {
        if (left_.size() < sizeof value) return false;
        std::memcpy(&value, left_.data(), sizeof value);
        left_.remove_prefix(sizeof value);
        return true;
    }

    bool value(com_variant& into, std::deque<com_variant>* places, unsigned depth = 0) {
        std::uint16_t type;
        if (depth > deepest || !number(type)) return false;
        if (type & ZALVOR_VT_BYREF) {
            if (!places) return false;
            com_variant& place = places->emplace_back();
            if (!value(place, nullptr, depth + 1)) return false;
            if (std::uint16_t(ZALVOR_VT_BYREF | place.type) != type && type != (ZALVOR_VT_BYREF | ZALVOR_VT_VARIANT))
                return false;
            into.place = &place;
            into.type = type;
            return true;
        }
        if (type & ZALVOR_VT_ARRAY) return items(into, type, depth);
        return content(into, type);
    }

  private:
    std::string_view left_;
    incoming_file& file_;
    object_exchange& objects_;

    std::uint64_t bytes_left_in_file() const {
        const std::optional<file_details> about = os_describe(file_.descriptor);
        return about && std::uint64_t(about->size) > file_.taken ? std::uint64_t(about->size) - file_.taken : 0;
    }
    bool take_from_file(void* to, std::uint64_t bytes) {
        const bool is_whole = os_read_at(file_.descriptor, to, bytes, file_.taken) == std::int64_t(bytes);
        file_.taken += bytes;
        return is_whole;
    }

    bool content(zalvor_value& into, std::uint16_t type) { // which has nothing yet
        if (type == ZALVOR_VT_BSTR) {
            std::uint64_t length;
            if (!number(length) || length > left_.size()) return false;
            into.text = com_new_text(left_.substr(0, length));
            left_.remove_prefix(length);
        } else if (holds_object(type)) {
            object_on_wire object;
            std::uint8_t where;
            com_object found;
            if (!number(where) || where > object_on_wire::receiver_has_it || !number(object.number)) return false;
            object.where = decltype(object.where)(where);
            if (!objects_.arrived(object, found)) return false;
            into.object = found.give();
        } else {
            const bool known = type <= ZALVOR_VT_VOID && type != ZALVOR_VT_VARIANT;
            if (!known || !number(into.words)) return false;
        }
        into.type = type;
        return true;
    }

    bool items(com_variant& into, std::uint16_t type, unsigned depth) {
        std::uint16_t of, rank;
        if (!number(of) || !number(rank)) return false;
        const bool in_file = rank & lies_in_file;
        rank &= ~lies_in_file;
        if (rank > most_axes || type != (ZALVOR_VT_ARRAY | of)) return false;
        std::uint64_t shape[most_axes], count = 1;
        for (unsigned axis = 0; axis < rank; ++axis)
            if (!number(shape[axis]) || __builtin_mul_overflow(count, shape[axis], &count)) return false;
        const std::size_t size = zalvor_item_size(of), least = is_plain_block(of) ? size : 1; // bytes for each here
        const std::uint64_t there = in_file ? bytes_left_in_file() : left_.size();
        if (size == 0 || count > there / least || (in_file && !is_plain_block(of))) return false;
        into.items = com_new_items(of, rank, shape);
        if (!into.items) return false;
        into.type = type;
        const auto first = static_cast<char*>(into.items->first);
        if (in_file) return take_from_file(first, count * size);
        if (is_plain_block(of)) {
            if (count) std::memcpy(first, left_.data(), count * size);
            left_.remove_prefix(count * size);
            return true;
        }
        for (std::uint64_t i = 0; i < count; ++i) {
            com_variant item;
            const bool whole = of == ZALVOR_VT_VARIANT;
            if (!(whole ? value(item, nullptr, depth + 1) : content(item, of))) return false;
            const zalvor_value given = item.give();
            std::memcpy(first + i * size, whole ? static_cast<const void*>(&given) : given.words, size);
        }
        return true;
    }
};

} // namespace

std::size_t outgoing_frame::size() const {
    std::size_t bytes = written.size();
    for (const lent_bytes& one : lent) bytes += one.bytes.size();
    return bytes;
}

outgoing_frame link_encode(const link_frame& frame, object_exchange& objects, std::string_view first) {
    outgoing_frame message{std::string(first)};
    frame_writer to(message, objects);
    to.number(frame.operation);
    to.number(frame.number);
    to.number(frame.object);
    to.number(frame.member);
    to.number(frame.how);
    to.number(std::uint32_t(frame.lent.size() + frame.values.size()));
    for (const zalvor_value& value : frame.lent) to.value(value);
    for (const com_variant& value : frame.values) to.value(value);
    return message;
}

bool link_decode(std::string_view bytes, incoming_file& file, link_frame& frame, object_exchange& objects) {
    frame_reader from(bytes, file, objects);
    std::uint8_t operation;
    std::uint32_t count;
    if (!from.number(operation) || operation > std::uint8_t(link_operation::release)) return false;
    frame.operation = link_operation(operation);
    if (!from.number(frame.number) || !from.number(frame.object) || !from.number(frame.member) ||
        !from.number(frame.how) || !from.number(count) || count > bytes.size())
        return false;
    // What an answer gives outlives its frame, and so must lead to no place in it.
    std::deque<com_variant>* const places = frame.operation == link_operation::answer ? nullptr : &frame.places;
    for (std::uint32_t i = 0; i < count; ++i)
        if (!from.value(frame.values.emplace_back(), places)) return false;
    return from.finished();
}

} // namespace zalvor
