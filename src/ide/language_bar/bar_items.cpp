/*
 * Loads the items of the language bar from the user's settings, or from the built-in table if
 * there are none, and writes them back as a whole. Each item has a key whose number gives its
 * place, and the values below that key hold its parts. The same items supply the texts of the tips
 * and a JSON reply for remote clients, which reads the settings afresh on each call.
 */
#include "ide/language_bar/bar_items.h"

#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/text/utf.h"
#include "session/keys/keyboard_layout.h"

#include <algorithm>
#include <charconv>

namespace zalvor {

namespace {

const std::string group = "LanguageBar", elements = group + "\\Elements";
constexpr std::u32string_view separator_name = U"<blank>";

} // namespace

// Has neither symbol nor display; the empty display is what is_blank() goes by.
langbar_item sess_langbar_separator() { return {std::u32string(separator_name), 0, {}, {}}; }

namespace {

// The included table is expanded through the two macros, so they must be defined just before it
// and removed after it. The second argument of ITEM serves as both name and description.
langbar_items built_in_items() {
    const auto item = [](std::u32string_view symbol, std::u32string description, std::u32string help) {
        return langbar_item{description, symbol[0], std::u32string(symbol), description, {}, std::move(help)};
    };
    return {
#define ITEM(symbol, names, help) item(symbol, names, help),
#define SEPARATOR() sess_langbar_separator(),
#include "ide/language_bar/bar_items.inc"
#undef SEPARATOR
#undef ITEM
    };
}

std::string read(const std::string& key, const char* value) {
    return cfg_read_store(settings_store::user, elements + '\\' + key + '\\' + value);
}

// 002:Left Arrow. The number gives the place; items without one come last.
struct numbered_key {
    int number = INT32_MAX;
    std::string key, name;
};

// "002:Left Arrow" gives number 2 and the name Left Arrow. Where the text before the colon isn't
// wholly a number, or there is no colon, the whole key is the name and the number stays INT32_MAX.
// The full key is kept in any case, because the values are read under it.
numbered_key parse_key(const std::string& key) {
    numbered_key parsed{INT32_MAX, key, key};
    const std::size_t colon = key.find(':');
    int number = 0;
    if (colon == key.npos || std::from_chars(key.data(), key.data() + colon, number).ptr != key.data() + colon)
        return parsed;
    return {number, key, key.substr(colon + 1)};
}

langbar_item read_item(const numbered_key& at) {
    langbar_item item;
    item.name = utf32_from_utf8(at.name);
    const std::u32string symbol = utf32_from_utf8(read(at.key, "av char"));
    item.symbol = symbol.empty() ? 0 : symbol[0];
    // A separator must leave before the display is filled in, or it would become a button.
    if (at.name == utf8_from_utf32(separator_name)) return item;
    item.display = utf32_from_utf8(read(at.key, "display"));
    // Parts that the settings leave out are derived from the symbol and the name, so an entry with
    // "av char" alone still makes a button.
    if (item.display.empty()) item.display = symbol;
    item.description = utf32_from_utf8(read(at.key, "description"));
    if (item.description.empty()) item.description = item.name + U" (" + symbol + U')';
    item.topic = utf32_from_utf8(read(at.key, "help topic"));
    item.help = utf32_from_utf8(read(at.key, "help text"));
    return item;
}

// Fills the number up to three digits: 4 becomes "004:", while 1000 stays as it is.
std::string numbered_name(int number, const langbar_item& item) {
    constexpr std::size_t digits = 3;
    const std::string place = std::to_string(number);
    return std::string(digits - std::min(digits, place.size()), '0') + place + ':' + utf8_from_utf32(item.name);
}

} // namespace

langbar_items sess_langbar_read() {
    std::vector<numbered_key> keys;
    for (const std::string& key : cfg_names_in(elements)) keys.push_back(parse_key(key));
    // A group without entries counts as no settings at all, which is how lb_reset_from_machine
    // brings the built-in items back.
    if (keys.empty()) return built_in_items();
    std::ranges::stable_sort(keys, [](const numbered_key& a, const numbered_key& b) {
        // Items without a number are ordered by name among themselves; items with the same number
        // keep the order in which the settings list them, thanks to the stable sort.
        return a.number != b.number ? a.number < b.number : a.number == INT32_MAX && a.name < b.name;
    });
    langbar_items items;
    for (const numbered_key& key : keys) items.push_back(read_item(key));
    return items;
}

void sess_langbar_write(const langbar_items& items) {
    std::vector<named_value> settings;
    int number = 0; // in steps of 2: others can be put between them in the file
    for (const langbar_item& item : items) {
        const std::string key = numbered_name(number += 2, item) + '\\';
        const auto write = [&](const char* name, const std::u32string& text) {
            if (!text.empty()) settings.push_back({key + name, utf8_from_utf32(text)});
        };
        // Written even when it is empty: a separator has no other value, and would otherwise leave
        // no trace of its place.
        settings.push_back({key + "av char", item.symbol ? utf8_from_utf32(std::u32string(1, item.symbol)) : ""});
        write("display", item.display);
        write("description", item.description);
        write("help topic", item.topic);
        write("help text", item.help);
    }
    // Replaces the group as a whole, since the numbers are given anew and old keys would otherwise
    // remain as extra items.
    cfg_replace_subkey(elements, settings);
}

void lb_reset_from_machine() { cfg_delete_subkey(elements); }

std::u32string sess_langbar_tip_text(const langbar_item& item) {
    const std::u32string key = sess_key_for_char(item.symbol);
    return U"Keyboard: " + (key.empty() ? U"Not available on this layout" : key) + U"\n\n" + item.help;
}

// ---- for remote clients

namespace {

// Works on the UTF-8 bytes: tab, line end, return, quote and backslash get their escapes, and
// other bytes below a space are dropped. The cast keeps bytes from 0x80 up, which would be
// negative where char is signed.
std::string json_text(std::u32string_view text) {
    std::string escaped = "\"";
    for (const char c : utf8_from_utf32(text)) {
        constexpr std::string_view marks = "\t\n\r\"\\", letters = "tnr\"\\";
        const std::size_t mark = marks.find(c);
        if (mark != marks.npos)
            escaped += {'\\', letters[mark]};
        else if (std::uint8_t(c) >= ' ')
            escaped += c;
    }
    return escaped + '"';
}

// Each line of the text becomes a JSON string on its own, without its line end, which turns into
// the comma before the next string.
std::string json_lines(std::u32string_view text) {
    std::string all;
    for (std::size_t end; !text.empty(); text.remove_prefix(std::min(end + 1, text.size()))) {
        end = std::min(text.find(U'\n'), text.size());
        all += "\t\t" + json_text(text.substr(0, end)) + (end < text.size() ? ",\n" : "\n");
    }
    return all;
}

} // namespace

std::string sess_langbar_json() {
    std::string reply = "[\"ReplyGetLanguageBar\",{ \"entries\":[\n";
    const langbar_items items = sess_langbar_read();
    for (const langbar_item& item : items) {
        const std::u32string symbol = item.symbol ? std::u32string(1, item.symbol) : U"";
        // The last item is known by its address, so the loop must go over references, not copies.
        reply += "\t{\n\t\"name\":" + json_text(item.name) + ",\n\t\"avchar\":" + json_text(symbol) +
                 ",\n\t\"helptext\":\n\t\t[\n" + json_lines(item.help) + "\t\t]\n\t}" +
                 (&item == &items.back() ? "\n" : ",\n");
    }
    return reply + "\t]}]";
}

action sess_langbar_json_ibeam() {
    const std::string reply = sess_langbar_json();
    pocket* const bytes = pock_new(element_type::int16, 1, reply.size());
    // Through uint8_t the byte 0xC3 becomes 195; a signed char would give -61.
    std::ranges::transform(reply, bytes->data<std::int16_t>(), [](char c) { return std::int16_t(std::uint8_t(c)); });
    return give(bytes);
}

} // namespace zalvor
