// Arrays as bytes on the wire, in the three styles of a TCPSocket, and back.
#pragma once

#include "data/serial/transfer.h"
#include "remote/sockets/tcp_settings.h"

#include <functional>
#include <vector>

namespace zalvor {

using tcp_bytes = std::span<const std::uint8_t>;

// They lie in `made`, or in the array itself: then they are good until the next allocation.
tcp_bytes tcp_encode(const tcp_settings& how, slot& data, std::vector<std::uint8_t>& made);

// Makes a value of the bytes that it holds, as often as it is asked to. One that cannot be made is a cell that signals
// its error when it is used. Functions in it get the names of that namespace.
using tcp_received = std::function<held(held space)>;

// Gathers what arrives into values.
class tcp_decoder {
  public:
    word wanted(const tcp_settings& how) const; // no more bytes than these belong to the next value

    tcp_received take(const tcp_settings& how, tcp_bytes bytes); // empty: there is no whole value yet
    tcp_received at_the_end();                                   // the error of half a character, if there is one

    bool is_hopeless() const; // it waits for more than a workspace can hold

  private:
    tcp_received text_from(tcp_bytes bytes);
    tcp_received array_from(tcp_bytes bytes);

    std::string utf8_carry_;
    std::optional<transfer_header> header_; // whose length is that of the body alone
    std::vector<std::uint8_t> part_;        // of the header, and then of the body
};

} // namespace zalvor
