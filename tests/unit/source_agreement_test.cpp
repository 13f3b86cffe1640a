// What is shown while somebody types must be what runs: the scanner of colours and completion is compared with the
// tokeniser on every line of APL in tests/ and examples/.
#include "codes/token_codes.h"
#include "memory/tables/pool.h"
#include "runtime/text/utf.h"
#include "session/completion/completion_prefix.h"
#include "spaces/wsinit.h"
#include "syntax/keywords.h"
#include "syntax/scan.h"
#include "syntax/source/source_scan.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <set>
#include <string>
#include <vector>

using namespace zalvor;

namespace {

struct seen_line {
    std::vector<unsigned> keywords;
    std::set<std::u16string> names;
    bool has_fault = false, has_label = false;
    unsigned braces = 0;
    bool operator==(const seen_line&) const = default;
};

seen_line as_tokenised(std::u32string_view text, scan_carry& carry) {
    sym_new_line_table();
    scanned_line line;
    EXPECT_EQ(tok_scan(text, carry, line), scan_result::done);
    seen_line seen;
    seen.has_label = line.header.label != line_header::no_label;
    seen.braces = carry.brace_depth;
    for (const std::uint8_t* at = &line.tokens.back(); at > line.tokens.data(); at -= tok_token_bytes(at)) {
        seen.has_fault |= *at == token::unrecognised;
        if (*at != token::control) continue;
        const unsigned code = at[-1];
        if (code == control::close_monadic_operator || code == control::close_dyadic_operator)
            seen.keywords.push_back(control::close_brace);
        else if (code != control::diamond && code != control::default_left && code != control::line_end &&
                 code != control::clause_end)
            seen.keywords.push_back(code);
    }
    std::ranges::reverse(seen.keywords);
    for (const held in_table : *reg.name_table.as<pocket_list>())
        if (in_table.is_pocket() && in_table->kind() == pocket_class::name && !pool_is_node(in_table.get()))
            seen.names.emplace(in_table.as<symtab_entry>()->text());
    return seen;
}

// Whoever has typed so far is offered names that go on this one, unless a value would have to be worked out for it.
void expect_completion(std::u32string_view line, const scan_token& name) {
    constexpr std::u32string_view values = U")]}⍺⍵";
    std::size_t chain = name.start; // of segments with dots between them
    while (chain > 0 && (line[chain - 1] == U'.' || line[chain - 1] == U'#' ||
                         tok_char_token(line[chain - 1]) == char_class::letter))
        --chain;
    if (chain > 0 && line[chain] == U'.' && values.find(line[chain - 1]) != values.npos) return;
    const completion_word typed = ed_completion_prefix(line.substr(0, name.end()), name.end(), completing::names);
    const std::u32string_view segment = line.substr(name.start, name.end() - name.start);
    EXPECT_TRUE(typed.text && typed.text->ends_with(segment)) << utf8_from_utf32(line) << " at " << name.start;
}

seen_line as_shown(std::u32string_view line, unsigned braces) {
    using enum scan_token_kind;
    seen_line seen;
    scan_state state(line);
    state.braces = std::uint16_t(braces);
    bool in_statement_text = false; // the tokeniser doesn't look at what stands behind :Class and its kind
    scan_line(state, [&](const scan_token& token, scan_state&) {
        if (in_statement_text) return;
        if (token.kind == label) seen.has_label = true;
        if (token.kind == label || token.kind == name) {
            seen.names.insert(utf16_from_utf32(line.substr(token.start, token.end() - token.start)));
            expect_completion(line, token);
        }
        seen.has_fault |= token.kind == error || token.kind == unclosed_text || token.kind == bad_keyword ||
                          token.kind == bad_system_name;
        if (token.kind != keyword || token.value == control::definition) return;
        seen.keywords.push_back(token.value);
        in_statement_text = token.value >= control::access && token.value <= control::end_section;
    });
    seen.braces = state.braces;
    return seen;
}

void PrintTo(const seen_line& line, std::ostream* out) {
    *out << "names";
    for (const std::u16string& name : line.names) *out << ' ' << utf8_from_utf32(utf32_from_utf16(name));
    *out << " keywords " << testing::PrintToString(line.keywords) << (line.has_fault ? " fault" : "")
         << (line.has_label ? " label" : "") << " braces " << line.braces;
}

std::vector<std::filesystem::path> sources() {
    const auto root = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "../.."; // of build/release
    std::vector<std::filesystem::path> files;
    for (const char* const folder : {"tests/session", "examples"})
        for (const auto& entry : std::filesystem::recursive_directory_iterator(root / folder))
            if (entry.path().extension().string().starts_with(".apl")) files.push_back(entry.path());
    return files;
}

} // namespace

TEST(source_agreement, shows_what_the_tokeniser_makes_of_a_line) {
    ws_init_workspace();
    // A dot at the end is shown as a fault before the line has run, and so are names that only old programs use.
    const std::string told_otherwise[] = {"⎕OLDDMX", "()", "+.", ".", "1 ⎕VARIANT 1⊢2", "f←{⍵))←5} ⋄ f 1"};
    unsigned lines = 0;
    for (const auto& file : sources()) {
        const bool is_transcript = file.extension() == ".apl";
        std::ifstream in(file);
        scan_carry carry;
        for (std::string line; std::getline(in, line);) {
            constexpr std::string_view prompt = "      ";
            if (is_transcript) {
                if (!line.starts_with(prompt) || line.starts_with("      )")) continue;
                line.erase(0, prompt.size());
                if (std::ranges::count(told_otherwise, line) > 0) continue;
                carry = {};
            }
            const std::u32string text = utf32_from_utf8(line);
            const unsigned braces = carry.brace_depth;
            const seen_line wanted = as_tokenised(text, carry);
            EXPECT_EQ(as_shown(text, braces), wanted) << file.filename() << ": " << line;
            ++lines;
        }
    }
    EXPECT_GT(lines, 1000u);
}
