// Conversations between the partners of shared variables: finding a server, and frames in both directions, which arrive
// in the one wait. A conversation is a connection; docs/formats.md has its bytes and its rules.
#pragma once

#include "platform/files.h"

#include <memory>
#include <string>

namespace zalvor {

enum class dde_message : std::uint8_t {
    none,
    initiate,
    ack,
    advise,
    unadvise,
    request,
    data,
    poke,
    execute,
    access, // these three tell what only a partner like ourselves knows
    state,
    retract,
};

namespace dde_flag {
enum : std::uint16_t {
    positive = 0x0001,     // of an acknowledgement, which otherwise repeats the flags of what it answers
    response = 0x1000,     // data that were requested
    notice_only = 0x4000,  // a link that only tells of changes; data without bytes on such a link
    ack_required = 0x8000, // of data
};
}

struct dde_frame {
    dde_message message;
    std::u16string item = {};
    std::uint16_t flags = 0;
    std::uint8_t detail = 0; // access control, a state, or the message that is acknowledged
    std::string format = {}, bytes = {};
};

struct dde_address { // compared without regard to case, like items
    std::u16string application, topic;
    bool operator==(const dde_address& other) const;
};

struct dde_conversation {
    open_file stream;
    dde_address server; // empty: we are the server
    bool is_established = false;
    std::string incoming = {}, outgoing = {};
    std::size_t taken = 0, sent = 0; // of these two

    bool is_client() const { return !server.application.empty(); }
    bool has_sent_all() const { return outgoing.empty(); }
};
using dde_partner = std::shared_ptr<dde_conversation>;

struct dde_handlers {
    void (*received)(const dde_partner& from, dde_frame& frame); // an APL error ends the conversation
    void (*ended)(const dde_partner& gone);
};
void dde_listen(dde_handlers handlers); // before all else. LIMIT ERROR when it can't be
void dde_stop();                        // ends all conversations without a word to the handlers

bool dde_is_ourselves(const dde_address& address);
dde_partner dde_start_conversation(const dde_address& with); // waits; null: nobody serves that
void dde_catch_up();                                         // takes what has arrived, without waiting

// These neither wait nor touch the workspace.
void dde_send(const dde_partner& to, const dde_frame& frame);
void dde_acknowledge(const dde_partner& to, const dde_frame& answered, bool positive);
void dde_terminate(const dde_partner& with);

} // namespace zalvor
