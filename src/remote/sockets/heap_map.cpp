#include "remote/sockets/heap_map.h"

#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "platform/programs/sockets.h"

#include <sstream>

namespace zalvor {

namespace {

enum tag : std::uint8_t { rover = 1, rover_again, used_block, free_block, start };

std::vector<std::uint8_t> map_of_heap() {
    std::vector<std::uint8_t> bytes;
    const auto record = [&bytes](tag kind, std::initializer_list<std::int64_t> places) {
        bytes.insert(bytes.end(), {kind, std::uint8_t(places.size())});
        for (const std::int64_t place : places)
            for (int shift = 56; shift >= 0; shift -= 8) bytes.push_back(std::uint8_t(place >> shift));
    };
    const auto place_of = [](const pocket* block) { return block ? ws_distance(ws_heap.start, block) : 0; };
    record(start, {});
    // The rover is where the heap looks for room next. The format of the map has it twice.
    record(rover, {place_of(ws_heap.rover)});
    record(rover_again, {place_of(ws_heap.rover)});
    for (pocket* b = ws_heap.start; b->length != 0; b = ws_after(b, b->block_words()))
        record(b->length < 0 ? used_block : free_block, {place_of(b), place_of(b) + b->block_words() - 1});
    return bytes;
}

} // namespace

action ibeam_heap_map() {
    constexpr word longest = 254;
    pock_require_array(reg.right);
    pock_squeeze_slot(reg.right);
    if (reg.right->element() != element_type::wchar8 || reg.right->rank() > 1 || reg.right->item_count() > longest)
        err_signal(err::domain);
    std::istringstream text(pock_to_utf8(reg.right.get()));
    std::string host, port;
    for (std::string* const part : {&host, &port})
        while (part->empty() && std::getline(text, *part, ':')) {
        }
    const auto number = std::uint16_t(std::strtoul(port.c_str(), nullptr, 10));
    const std::optional<std::uint32_t> address = number ? os_find_host(host) : std::nullopt;
    return give(pock_bool(address && os_socket_deliver({*address, number}, map_of_heap())));
}

} // namespace zalvor
