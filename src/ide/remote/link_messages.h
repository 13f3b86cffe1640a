// What the session and a remote editor say to each other: ["Name",{"key":value,...}], in UTF-8. Nothing of it touches
// the workspace.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace zalvor {

// A step of a path like "threads[0].tid". The last step has no index.
struct path_step {
    std::string_view name;
    std::optional<std::size_t> index = {};
};
// Takes the first step off the path, which is empty after the last one. Nothing: its index is no number.
std::optional<path_step> vimo_take_step(std::string_view& path);

struct json_member;
struct json_value {
    using list = std::vector<json_value>;
    using object = std::vector<json_member>;
    std::variant<std::monostate, double, std::string, list, object> is;

    const json_value* member(std::string_view path) const; // null: there is none. As in "threads[0].tid"
    std::optional<double> number() const;
    std::optional<int> integer() const; // whole, and within 32 bits
    std::optional<std::u32string> text() const;
    std::optional<std::vector<int>> integers() const;
    std::optional<std::vector<std::u32string>> texts() const;
};
struct json_member {
    std::string name;
    json_value value;
};

struct received_message {
    std::string name;
    json_value arguments; // an object
};
std::optional<received_message> vimo_parse_message(std::string_view text);

// A message that is being written.
class link_message {
    std::string text_;
    bool named_, empty_ = true;

    void key(std::string_view name);

  public:
    explicit link_message(std::string_view name); // empty: a bare object

    link_message& with(std::string_view key, std::int64_t number);
    link_message& with(std::string_view key, int number) { return with(key, std::int64_t(number)); }
    link_message& with(std::string_view key, double number);
    link_message& with(std::string_view key, std::u32string_view text);
    link_message& with(std::string_view key, std::u16string_view text);
    link_message& with(std::string_view key, std::string_view utf8);
    link_message& with(std::string_view key, const char* utf8) { return with(key, std::string_view(utf8)); }
    link_message& with(std::string_view key, std::span<const int> numbers);
    link_message& with(std::string_view key, std::span<const std::u32string> texts);
    link_message& with_json(std::string_view key, std::string_view json); // as it stands
    std::string text() const { return text_ + (named_ ? "}]" : "}"); }
};

std::string vimo_json_text(const json_value& value);                  // as it would be sent
void vimo_append_json_string(std::string& to, std::string_view utf8); // with its quotes
template <class Items, class Write> std::string vimo_json_list(const Items& items, Write write) {
    std::string list = "[";
    for (const auto& item : items) list += (list.size() > 1 ? "," : "") + write(item);
    return list + "]";
}

// Where messages go: to the remote editor. APL code that has given a command by ⌶ gets those of the command first.
inline void (*vimo_send_hook)(std::string_view text) = nullptr;
inline void vimo_send(const link_message& message) {
    if (vimo_send_hook) vimo_send_hook(message.text());
}

} // namespace zalvor
