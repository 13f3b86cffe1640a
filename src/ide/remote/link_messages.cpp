/*
 * Reads and writes the JSON messages of the link, each a list of a name and an object of
 * arguments. vimo_parse_message builds a tree of json_value through the recursive read functions
 * and gives nothing for malformed input, and json_value::member then finds values by path. In the
 * other direction link_message appends one pair after another to its text, with
 * vimo_append_json_string quoting names and texts.
 */
#include "ide/remote/link_messages.h"

#include "codes/err.h"
#include "data/json/json_scanner.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace zalvor {

namespace {

// The outermost value has depth 0 and read_value refuses depth 64, so a hostile or broken text
// cannot exhaust the stack by nesting.
constexpr int deepest = 64; // lists within lists
// In bytes, and itself too long: 1023 is the most that passes.
constexpr std::size_t longest_name = 1024;

std::optional<json_value> read_value(json_scanner& from, int depth);

// The opening bracket has already been taken by read_value. An empty list ends at once; otherwise
// each comma demands another value.
std::optional<json_value> read_list(json_scanner& from, int depth) {
    json_value::list items;
    if (!from.take_after_space(']')) do {
            auto item = read_value(from, depth);
            if (!item) return {};
            items.push_back(std::move(*item));
        } while (from.take_after_space(','));
    else
        return json_value{std::move(items)};
    return from.take_after_space(']') ? std::optional(json_value{std::move(items)}) : std::nullopt;
}

// Members keep their order, and a name that occurs twice is kept twice; json_value::member finds
// the first.
std::optional<json_value> read_object(json_scanner& from, int depth) {
    json_value::object members;
    if (from.take_after_space('}')) return json_value{std::move(members)};
    do {
        if (from.peek_after_space() != '"') return {};
        std::string name(from.string());
        if (!from.take_after_space(':')) return {};
        auto value = read_value(from, depth);
        if (!value) return {};
        members.push_back({std::move(name), std::move(*value)});
    } while (from.take_after_space(','));
    return from.take_after_space('}') ? std::optional(json_value{std::move(members)}) : std::nullopt;
}

// There is no separate type for truth values: true becomes 1 and false 0, so integer() reads them
// like numbers. The depth grows only on entering a list or an object.
std::optional<json_value> read_value(json_scanner& from, int depth) {
    if (depth == deepest) return {};
    switch (from.peek_after_space()) {
    case '"': return json_value{std::string(from.string())};
    case '[': from.take('['); return read_list(from, depth + 1);
    case '{': from.take('{'); return read_object(from, depth + 1);
    case 't': from.literal("true"); return json_value{1.0};
    case 'f': from.literal("false"); return json_value{0.0};
    case 'n': from.literal("null"); return json_value{};
    default: return json_value{std::get<double>(from.number())};
    }
}

std::string number_text(double number) {
    // JSON has no way to write infinity or NaN.
    if (!std::isfinite(number)) return "null";
    constexpr int usual = 16, enough_for_all = 17; // digits
    char text[32];
    const auto write = [&](int digits) {
        return std::to_chars(text, std::end(text), number, std::chars_format::general, digits).ptr;
    };
    // Sixteen digits keep most numbers short, and 17 are used only if reading back gives another
    // number. 0.1 stays 0.1, while the sum of 0.1 and 0.2 would read back as 0.3 and is therefore
    // written as 0.30000000000000004.
    const char* end = write(usual);
    double read = 0;
    std::from_chars(text, end, read);
    if (read != number) end = write(enough_for_all);
    return std::string(static_cast<const char*>(text), end);
}

// Texts of C end with a zero byte, and have a zero within them in two bytes.
std::string without_zeros(std::string_view text) {
    constexpr std::string_view two_bytes = "\xC0\x80";
    // What follows the first zero byte does not belong to the text.
    std::string plain(text.substr(0, text.find('\0')));
    // The two bytes become the six characters of a JSON escape, so the scanner can read a zero
    // there as part of a string.
    for (std::size_t at = 0; (at = plain.find(two_bytes, at)) != plain.npos;)
        plain.replace(at, two_bytes.size(), "\\u0000");
    return plain;
}

// One unfit item rejects the whole list: [1, 2.5] read as integers gives nothing, while [] gives
// an empty vector.
template <class Item, class Read> std::optional<std::vector<Item>> each_of(const json_value& value, Read read) {
    const auto* const list = std::get_if<json_value::list>(&value.is);
    if (!list) return {};
    std::vector<Item> items;
    for (const json_value& each : *list) {
        auto item = read(each);
        if (!item) return {};
        items.push_back(std::move(*item));
    }
    return items;
}

} // namespace

// Cuts the first step off the path: "a[2].b" gives the name a with index 2 and leaves "b". An
// index is recognised only before a dot, so a last step "a[2]" is a plain name with brackets in
// it. On a malformed index nothing is returned and the path stays as it was.
std::optional<path_step> vimo_take_step(std::string_view& path) {
    const std::size_t dot = path.find('.');
    path_step step{path.substr(0, dot)};
    if (dot != path.npos && step.name.ends_with(']')) {
        // If there is no opening bracket, find gives npos and the minimum makes this the closing
        // one. Then first lies beyond last and the step is refused, as it is for an empty index.
        const std::size_t bracket = std::min(step.name.find('['), step.name.size() - 1);
        std::size_t index = 0;
        const char *const first = step.name.data() + bracket + 1, *const last = &step.name.back();
        if (first >= last || std::from_chars(first, last, index).ptr != last) return {};
        step = {step.name.substr(0, bracket), index};
    }
    path = dot == path.npos ? "" : path.substr(dot + 1);
    return step;
}

// Follows the path step by step, calling itself for the rest. Null means that a name is missing,
// an index is out of range or a value is not of the kind the path needs. The pointer leads into
// this value and is good only as long as it is.
const json_value* json_value::member(std::string_view path) const {
    const std::optional<path_step> step = vimo_take_step(path);
    const auto* const members = std::get_if<object>(&is);
    if (!step || !members) return nullptr;
    const auto found = std::ranges::find(*members, step->name, &json_member::name);
    if (found == members->end()) return nullptr;
    const json_value* at = &found->value;
    if (step->index) {
        const auto* const items = std::get_if<list>(&at->is);
        if (!items || *step->index >= items->size()) return nullptr;
        at = &(*items)[*step->index];
    }
    return path.empty() ? at : at->member(path);
}

std::optional<double> json_value::number() const {
    const double* const found = std::get_if<double>(&is);
    return found ? std::optional(*found) : std::nullopt;
}

std::optional<int> json_value::integer() const {
    const std::optional<double> found = number();
    // 3.0 passes and 2.5 does not. The bound applies to both signs, so -2147483648 is refused as
    // well; NaN fails the first comparison.
    const bool fits = found && *found == std::floor(*found) && std::abs(*found) <= INT32_MAX;
    return fits ? std::optional(int(*found)) : std::nullopt;
}

std::optional<std::u32string> json_value::text() const {
    const std::string* const found = std::get_if<std::string>(&is);
    return found ? std::optional(utf32_from_utf8(*found)) : std::nullopt;
}

std::optional<std::vector<int>> json_value::integers() const {
    return each_of<int>(*this, [](const json_value& item) { return item.integer(); });
}

std::optional<std::vector<std::u32string>> json_value::texts() const {
    return each_of<std::u32string>(*this, [](const json_value& item) { return item.text(); });
}

std::optional<received_message> vimo_parse_message(std::string_view text) {
    std::optional<json_value> whole;
    const std::string plain = without_zeros(text);
    // Errors of the scanner end here as a number, so the caller sees malformed text as an empty
    // result.
    const std::uint32_t error = err_guard([&] {
        json_scanner from(plain, false);
        whole = read_value(from, 0);
        from.finish();
    });
    // whole is already set when finish fails, so the error has to be tested too.
    const auto* const items = whole && error == 0 ? std::get_if<json_value::list>(&whole->is) : nullptr;
    if (!items || items->size() != 2) return {};
    const std::string* const name = std::get_if<std::string>(&(*items)[0].is);
    const bool has_arguments = std::holds_alternative<json_value::object>((*items)[1].is);
    if (!name || name->size() >= longest_name || !has_arguments) return {};
    return received_message{*name, (*items)[1]};
}

// Writes a value back as JSON. What was read as true comes out as 1, since the tree holds only the
// number.
std::string vimo_json_text(const json_value& value) {
    if (const double* const number = std::get_if<double>(&value.is)) return number_text(*number);
    if (const auto* const items = std::get_if<json_value::list>(&value.is))
        return vimo_json_list(*items, vimo_json_text);
    std::string text;
    if (const std::string* const own = std::get_if<std::string>(&value.is)) {
        vimo_append_json_string(text, *own);
    } else if (const auto* const members = std::get_if<json_value::object>(&value.is)) {
        // The empty name gives a bare object, without the list around it that a message has.
        link_message object("");
        for (const json_member& each : *members) object.with_json(each.name, vimo_json_text(each.value));
        text = object.text();
    } else {
        text = "null";
    }
    return text;
}

void vimo_append_json_string(std::string& to, std::string_view utf8) {
    constexpr std::string_view digits = "0123456789ABCDEF";
    constexpr std::pair<char, char> escapes[] = {{'\b', 'b'}, {'\t', 't'}, {'\n', 'n'}, {'\f', 'f'},
                                                 {'\r', 'r'}, {'"', '"'},  {'\\', '\\'}};
    to += '"';
    for (const char c : utf8) {
        const auto escape = std::ranges::find(escapes, c, [](const auto& row) { return row.first; });
        if (escape != std::end(escapes))
            (to += '\\') += escape->second;
        else if (c >= 0 && c < ' ')
            ((to += "\\u00") += digits[std::size_t(c >> 4)]) += digits[std::size_t(c & 15)];
        else
            to += c;
    }
    to += '"';
}

// With the name Edit the text starts as ["Edit",{ and with an empty name as { alone.
link_message::link_message(std::string_view name) : named_(!name.empty()) {
    if (named_) {
        text_ += '[';
        vimo_append_json_string(text_, name);
        text_ += ',';
    }
    text_ += '{';
}

void link_message::key(std::string_view name) {
    // The first pair gets no comma before it, each later one does.
    if (!std::exchange(empty_, false)) text_ += ',';
    vimo_append_json_string(text_, name);
    text_ += ':';
}

// The text goes in as it is, so it has to be complete, valid JSON.
link_message& link_message::with_json(std::string_view name, std::string_view json) {
    key(name);
    text_ += json;
    return *this;
}

link_message& link_message::with(std::string_view name, std::int64_t number) {
    return with_json(name, std::to_string(number));
}

link_message& link_message::with(std::string_view name, double number) { return with_json(name, number_text(number)); }

link_message& link_message::with(std::string_view name, std::string_view utf8) {
    key(name);
    vimo_append_json_string(text_, utf8);
    return *this;
}

link_message& link_message::with(std::string_view name, std::u32string_view text) {
    // The converted string lives until the call is over, and by then its bytes have been copied
    // into text_.
    return with(name, std::string_view(utf8_from_utf32(text)));
}

link_message& link_message::with(std::string_view name, std::u16string_view text) {
    return with(name, std::string_view(utf8_from_utf16(text)));
}

link_message& link_message::with(std::string_view name, std::span<const int> numbers) {
    return with_json(name, vimo_json_list(numbers, [](int number) { return std::to_string(number); }));
}

link_message& link_message::with(std::string_view name, std::span<const std::u32string> texts) {
    return with_json(name, vimo_json_list(texts, [](const std::u32string& text) {
                         std::string quoted;
                         vimo_append_json_string(quoted, utf8_from_utf32(text));
                         return quoted;
                     }));
}

} // namespace zalvor
