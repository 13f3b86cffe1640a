/*
 * Stores the codes that function keys type and plays them back one at a time. sysfn_pfkey fills or
 * reads `definitions`; ed_pfkey_play puts a number on the stack `playing`, and repeated calls of
 * ed_pfkey_next take codes from its top until the stack is empty. The two must agree: a number on
 * the stack has to have a definition.
 */
#include "session/keys/function_keys.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "runtime/settings/cmdline.h"
#include "session/io.h"
#include "session/keys/key_names.h"

#include <algorithm>
#include <map>

namespace zalvor {

namespace {

std::map<int, std::vector<key_code>> definitions;

// The keys that are playing: each was among those that the one before it types.
struct playing_key {
    int number;
    std::size_t next = 0;
};
std::vector<playing_key> playing;

int key_number() {
    constexpr int most = 255;
    pock_require_array(reg.right);
    if (reg.right->is_nested()) err_signal(err::domain);
    if (reg.right->item_count() != 1) err_signal(err::length);
    return int(pock_require_numeric_singleton(reg.right.value, 0, most, 0));
}

// `count` starts with the new codes and takes in the other definitions, but not the one about to
// be replaced. 10,240 bytes hold 2560 codes of four bytes, and filling them exactly is still
// allowed.
void check_room_for(std::size_t count, int number) {
    constexpr std::size_t least = 10'240; // bytes
    static const std::size_t most = rt_startup_size(least, least, "PFKEY_SIZE") / sizeof(key_code);
    for (const auto& [other, codes] : definitions) count += other == number ? 0 : codes.size();
    if (count > most) err_signal(err::limit, why::buffer_too_small, err_arguments({u"PFKEY", u"PFKEY_SIZE"}));
}

// All names are converted and the room is checked before anything changes, so an error leaves the
// old definition in force.
void define(int number) {
    pock_require_array(reg.left);
    if (reg.left->rank() > 1) err_signal(err::rank);
    std::vector<key_code> codes;
    for (word i = 0; i < reg.left->item_count(); ++i) {
        const temp_entry name{pock_item_at(reg.left, i)};
        codes.push_back(io_keycode_from_text(name.value));
    }
    check_room_for(codes.size(), number);
    // Positions in the old codes would mean nothing in the new ones, so the whole stack is
    // dropped, with any other keys on it.
    if (std::ranges::find(playing, number, &playing_key::number) != playing.end()) playing.clear();
    if (codes.empty())
        definitions.erase(number);
    else
        definitions[number] = std::move(codes);
}

held definition(int number) {
    const auto found = definitions.find(number);
    if (found == definitions.end()) return pock_empty_text();
    const std::vector<key_code>& codes = found->second;
    temp_entry names{pock_new(element_type::nested, 1, codes.size())};
    for (std::size_t i = 0; i < codes.size(); ++i) {
        const held name = io_keycode_to_text(codes[i]); // may move the vector
        names->items()[i] = name;
    }
    pock_simplify(names);
    return names.give();
}

} // namespace

action sysfn_pfkey() {
    if (!io_lines_are_edited()) return give(pock_empty_text());
    const int number = key_number();
    if (!reg.left) return give(definition(number));
    define(number);
    reg.result.share(reg.left.value);
    return action::act_none;
}

bool ed_pfkey_is_defined(key_code function_key) { return definitions.contains(keycmd::function_key_0 - function_key); }

// A number is on the stack at most once: if F1 types F2 and F2 types F1, the second F1 is refused,
// and they can't go on for ever.
bool ed_pfkey_play(key_code function_key) {
    const int number = keycmd::function_key_0 - function_key;
    const bool plays = std::ranges::find(playing, number, &playing_key::number) != playing.end();
    if (plays || !definitions.contains(number)) return false;
    playing.push_back({number});
    return true;
}

std::optional<key_code> ed_pfkey_next() {
    while (!playing.empty()) {
        playing_key& latest = playing.back();
        const std::vector<key_code>& codes = definitions[latest.number];
        // The position moves on before the code is handed out, so a nested key can play first and
        // this one goes on behind it. An entry stays until the call after its last code, so a key
        // that ends with itself is still refused.
        if (latest.next < codes.size()) return codes[latest.next++];
        playing.pop_back();
    }
    return {};
}

void ed_pfkey_stop() { playing.clear(); }

} // namespace zalvor
