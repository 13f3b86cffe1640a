// What two programs say to each other about their objects: requests, and answers with the same number. Bytes from the
// other side are checked one by one before they are believed.
#pragma once

#include "com/component.h"
#include "platform/files.h"

#include <deque>
#include <span>
#include <vector>

namespace zalvor {

enum class link_operation : std::uint8_t { answer, create, invoke, find, types, query, connect, disconnect, release };

struct link_frame {
    link_operation operation = link_operation::answer;
    std::uint32_t number = 0; // of the request
    std::uint32_t object = 0; // by its number at the side that has it
    std::int32_t member = 0;  // of `invoke`; in an answer the status
    // `invoke`: a zalvor_how; `create`: a gui_instance_mode; `disconnect`: the cookie that `connect` gave; `release`:
    // how many references are given back.
    std::uint32_t how = 0;
    std::span<const zalvor_value> lent = {}; // values that the sender doesn't own; they go before his own
    std::vector<com_variant> values = {};
    std::deque<com_variant> places = {}; // in a received request: what its VT_BYREF values point to

    bool has_text(std::size_t i) const { return i < values.size() && values[i].type == ZALVOR_VT_BSTR; }
    std::string text_at(std::size_t i) const { return std::string(has_text(i) ? com_text(values[i].text) : ""); }
};

// An object is a number at the side that has it.
struct object_on_wire {
    enum : std::uint8_t { null, sender_has_it, receiver_has_it } where = null;
    std::uint32_t number = 0;
};
class object_exchange {
  public:
    virtual object_on_wire leaving(zalvor_object* object) = 0;         // which the other side holds from now on
    virtual bool arrived(object_on_wire object, com_object& into) = 0; // false: there is no such object
  protected:
    ~object_exchange() = default;
};

// Large arrays are sent from where they lie, between the bytes that were written; very large ones lie in a file.
struct outgoing_frame {
    struct lent_bytes {
        std::size_t at; // in `written`: they go before what follows there
        std::string_view bytes;
    };
    std::string written;
    std::vector<lent_bytes> lent = {};
    open_file file = open_file(); // none: there are no such arrays
    std::uint64_t bytes_in_file = 0;

    std::size_t size() const;
    // In the order in which they go.
    template <class Send> void each_piece(Send send) const {
        std::size_t sent = 0;
        for (const lent_bytes& one : lent) {
            send(std::string_view(written).substr(sent, one.at - sent));
            send(one.bytes);
            sent = one.at;
        }
        send(std::string_view(written).substr(sent));
    }
};

// The frame's bytes, with `first` before them. They are good as long as the frame's values are.
outgoing_frame link_encode(const link_frame& frame, object_exchange& objects, std::string_view first);

struct incoming_file {
    int descriptor = -1;
    std::uint64_t taken = 0; // bytes; 0: the frame had no need of it
};
// False: it is no such frame.
bool link_decode(std::string_view bytes, incoming_file& file, link_frame& frame, object_exchange& objects);

} // namespace zalvor
