// What is being typed at the cursor: a name, a command, the name of a file. Only the text is looked at.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace zalvor {

// Who asks, and what the text allows. Programs see these numbers.
namespace completing {
enum context : std::uint32_t {
    names = 0x1,
    files = 0x2,
    folders = 0x4,
    recent_workspaces = 0x8,
    plain_colons = 0x10, // they start no keyword
    evaluation = 0x20,   // the value to the left of the last dot is wanted
    system_commands = 0x40,
    keywords = 0x80,
    in_session = 0x100,
    in_function = 0x200,
    in_array = 0x400,
    in_other = 0x800,
    user_commands = 0x1000,
    any_file = 0x2000, // not just workspaces
    by_key = 0x10000,  // somebody wants to know: behind a dot all names are offered
};
}

// What the end of a line can be completed to, told by the bits above: `names`, or `files` behind )LOAD, for example.
// The context that is asked with says where the line stands, such as in_session.
struct classified_line {
    std::uint32_t context;
    std::size_t argument_at = 0; // where the file's name begins, behind a command that takes one
};
classified_line ed_classify_line(std::u32string_view line, std::uint32_t context);

// The word before the cursor. Its context is the given one and what the line allows.
struct completion_word {
    std::uint32_t context;
    std::optional<std::u32string> text = {}; // none: there is nothing to complete
};
completion_word ed_completion_prefix(std::u32string_view line, std::size_t cursor, std::uint32_t context);

// The dotted expression that the cursor is in or behind, with whatever stands in brackets kept whole: of
// a+ns.(x y).su it is ns.(x y).su. None within text and comments, and when a bracket doesn't match.
std::optional<std::u32string> cc_completion_context(std::u32string_view line, std::size_t cursor);

// The length of the dotted name at the start of the text. With an option, a ) ] or : before the name counts, too; with
// `undotted` the name ends at its first dot.
namespace name_start {
enum option : unsigned { system_command = 1, user_command = 2, keyword = 4, undotted = 8 };
}
std::size_t sess_name_token_length(std::u32string_view text, unsigned options = 0);

} // namespace zalvor
