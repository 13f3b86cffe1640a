/*
 * Turns the text of a definition into a function object or, for a direct definition, a dfn frame,
 * and leaves it in reg.result. A builder scans the lines to tokens, analyses the header, copies
 * the tokens behind a table of lines in one code pocket and matches the control keywords there;
 * then it wraps the code. A faulty line comes back as its index, a broken limit as a signalled
 * error. Names collect in reg.name_table, which the new object takes over, so the entry point sets
 * the caller's table aside first. The functions at the end read or change the name and code of
 * finished functions.
 */
#include "core/functions/function.h"

#include "classes/statements/fix_statements.h"
#include "codes/err.h"
#include "codes/messages/class_messages.h"
#include "codes/messages/text_messages.h"
#include "core/doors/external.h"
#include "core/functions/dfn.h"
#include "memory/heap/memory1.h"
#include "spaces/space.h"
#include "syntax/ctrl_match.h"
#include "syntax/keywords.h"
#include "syntax/scan.h"

#include <algorithm>
#include <cstring>

namespace zalvor {

namespace {

// Both limits come from packed fields. The type word holds the count of lines from bit 4 up, and
// 4095 fills twelve bits; a line's entry holds an offset in its upper 16 bits.
constexpr unsigned most_lines = 4095, most_code_bytes = 0xFFFF;

class builder {
  public:
    int build(const std::vector<std::u32string>& source);

  private:
    std::vector<scanned_line> lines_;
    std::vector<bool> names_only_; // lines that go on with the header's local names
    header_analysis header_{};
    std::vector<unsigned> keywords_; // of the whole function, as offsets in its code

    bool is_direct() const { return header_.flags & header::direct; }

    int scan(const std::vector<std::u32string>& source);
    void mark_optional_groups();
    std::size_t lay_out();
    held new_code();
    bool is_one_direct_function(code_pocket* code) const;
};

// A blank line gives 0, which is neither ; nor ⍝, so it ends the part of the text where local
// names may go on.
char32_t first_character(std::u32string_view line) {
    const std::size_t at = line.find_first_not_of(U" \t");
    return at == line.npos ? 0 : line[at];
}

int builder::scan(const std::vector<std::u32string>& source) {
    scan_carry carry;
    lines_.resize(source.size());
    names_only_.resize(source.size());
    bool in_header = true;
    for (std::size_t i = 0; i < source.size(); ++i) {
        const char32_t first = first_character(source[i]);
        if (i > 0) in_header &= carry.brace_depth == 0 && (first == U';' || first == U'⍝');
        names_only_[i] = in_header && i > 0 && first == U';';
        if (tok_scan(source[i], carry, lines_[i]) != scan_result::done) return int(i);
        if (names_only_[i] && sym_check_local_line(lines_[i].tokens) == local_line::no) return int(i);
    }
    header_ = sym_analyse_header(lines_[0].tokens);
    return header_.flags == 0 ? 0 : definition_built;
}

// The braces around optional parts of a header are no direct functions: one byte stands for each. Scanned, a brace is a
// control token of five bytes: its depth, two for a link, the keyword, and token::control.
void builder::mark_optional_groups() {
    std::vector<std::uint8_t>& tokens = lines_[0].tokens;
    for (const unsigned keyword : ctrl_keywords(tokens.data() - first_token_offset, lines_[0].header.control_chain)) {
        // The keyword is the fourth of the five bytes. Found at index 8 of the tokens, it belongs
        // to a brace that begins at 5 and ends at 9.
        const std::size_t start = keyword - first_token_offset - 3;
        const std::uint8_t marker =
            tokens[start + 3] == control::open_brace ? token::optional_open : token::optional_close;
        std::fill_n(tokens.begin() + start, control_token_size, marker);
    }
    // Shrinks a run of equal markers to one byte. Equal neighbours of other kinds must stay, since
    // they may be parts of longer tokens.
    const auto repeated = [](std::uint8_t a, std::uint8_t b) {
        return a == b && (a == token::optional_open || a == token::optional_close);
    };
    tokens.erase(std::unique(tokens.begin(), tokens.end(), repeated), tokens.end());
    // The chain led through the braces that have just been overwritten; lay_out would follow it
    // into other bytes.
    lines_[0].header.control_chain = 0;
}

// Finds the offsets of all keywords; the answer is the size of the code.
std::size_t builder::lay_out() {
    // The tokens begin behind the pocket's head and the table of lines. new_code computes the same
    // start, and the two must agree, or the offsets in keywords_ point to wrong bytes.
    std::size_t offset = sizeof(pocket) + lines_.size() * sizeof(code_pocket::line);
    for (const scanned_line& line : lines_) {
        for (const unsigned keyword : ctrl_keywords(line.tokens.data() - first_token_offset, line.header.control_chain))
            keywords_.push_back(offset + keyword - first_token_offset);
        offset += line.tokens.size();
    }
    return offset;
}

held builder::new_code() {
    const std::size_t size = lay_out();
    if (size > most_code_bytes) err_signal(err::limit, why::function_is_too_long);
    // The size is counted in words of 8 bytes, rounded up: 41 bytes take 6 words.
    auto code = static_cast<code_pocket*>(ws_alloc(std::int64_t(size + 7) / 8));
    code->count = 1;
    code->type = word(pocket_class::code) | lines_.size() << 4 | 3 << 17; // the 3 is saved, but nothing looks at it
    temp_entry made{held(code)};
    std::size_t offset = sizeof(pocket) + lines_.size() * sizeof(code_pocket::line);
    for (std::size_t i = 0; i < lines_.size(); ++i) {
        const std::vector<std::uint8_t>& tokens = lines_[i].tokens;
        std::memcpy(code->at(offset), tokens.data(), tokens.size());
        offset += tokens.size();
        code_pocket::line& entry = code->lines()[i];
        // The offset has already moved past the line, so the entry points to its last byte: 10
        // bytes from 40 on give 49. Lines are read from there backwards.
        entry.bits = std::uint32_t(offset - 1) << 16 | (names_only_[i] ? code_pocket::line::no_statement : 0);
        if (i > 0 && lines_[i].header.label != line_header::no_label) entry.set_label(lines_[i].header.label);
    }
    code->lines()[0].set_label(is_direct() ? 0 : header_.name_token - token::first_name);
    std::vector<unsigned> ends;
    for (const code_pocket::line line : std::span(code->lines(), lines_.size())) ends.push_back(line.offset());
    ctrl_link_open_lines(code->at(0), ends);
    if (!ctrl_match(code->at(0), keywords_)) err_signal(err::limit, why::xml_too_many_levels_of_nesting, u"");
    return made.give();
}

// name←{...} and nothing after it but comments.
bool builder::is_one_direct_function(code_pocket* code) const {
    // In f←{...}+{...} the last brace links to the second opener, not to the first, and the
    // definition is refused.
    const unsigned opener = keywords_.front(), closer = keywords_.back();
    if (ctrl_link(code->at(closer)) != opener) return false;
    // Steps back from the last byte over comments and line starts. The closing brace's token ends
    // one byte behind its keyword, so arriving exactly there proves that nothing else follows.
    const std::uint8_t* at = code->at(code->lines()[lines_.size() - 1].offset());
    while (at > code->at(closer + 1) && (*at == token::comment || *at == token::comment_blanks ||
                                         *at == token::line_start || *at == token::extension))
        at -= tok_token_bytes(at);
    return at == code->at(closer + 1);
}

int builder::build(const std::vector<std::u32string>& source) {
    if (source.empty()) return 0;
    if (source.size() > most_lines) err_signal(err::limit, why::function_has_too_many_lines);
    if (const int failed = scan(source); failed != definition_built) return failed;
    if (!is_direct()) mark_optional_groups();
    sym_trim_line_table();

    temp_entry code(new_code());
    if (is_direct()) {
        // Fetches the address anew at each use, so that none is kept across dfn_new_frame.
        const auto pocket = [&] { return code.value.as<code_pocket>(); };
        if (!is_one_direct_function(pocket())) return 0;
        dfn_frame* const dfn = dfn_new_frame();
        const std::uint8_t* const opener = pocket()->at(keywords_.front());
        dfn->body = ctrl_link(opener);
        // The depth is the first byte of the brace's token, three before the keyword.
        dfn->depth = opener[-3];
        dfn->flags |= dfn_kind_of_brace(*pocket()->at(keywords_.back())) | dfn_frame::path_default;
        // The name is shared before the next line empties reg.name_table.
        dfn->name = pock_share((*reg.name_table.as<pocket_list>())[0]);
        dfn->names = std::exchange(reg.name_table, held{});
        dfn->code = code.give();
        reg.result.set(dfn);
        return definition_built;
    }
    const word type = word(pocket_class::function) | word(header_.flags & 0xFFFF) << 4 | function_object::exported;
    auto function = static_cast<function_object*>(ws_new_record(function_object::words_long, type));
    function->take_newest_layout();
    function->names = std::exchange(reg.name_table, held{});
    function->code = code.give();
    function->space = pock_share(reg.current_space.as<space_record>()->reference);
    reg.result.set(function);
    // Comes last, because it works on the function that now stands in reg.result.
    oo_read_attributes(reg.result, source);
    return definition_built;
}

} // namespace

int tfn_build_from_lines(const std::vector<std::u32string>& lines) {
    // The line that calls goes on with its own names afterwards.
    temp_entry names(std::exchange(reg.name_table, held{}));
    // Serves success, a faulty line and a thrown error alike. After success the table is empty, as
    // the new object has it; otherwise what was begun is released here.
    const auto put_back = [&] {
        pock_release(reg.name_table);
        reg.name_table = names.give();
    };
    int failed;
    try {
        failed = builder().build(lines);
    } catch (...) {
        put_back();
        throw;
    }
    put_back();
    return failed;
}

namespace {

// Gives a reference to the entry in the list, so that tfn_rename can replace it there.
held& name_in_header(held function) {
    const auto f = function.as<function_object>();
    return (*f->names.as<pocket_list>())[f->lines()->lines()[0].name_index()];
}

} // namespace

held tfn_code(held value) {
    if (is_tfn(value)) return value.as<function_object>()->code;
    return is_dfn(value) ? value.as<dfn_frame>()->code : held{};
}

symtab_entry* tfn_own_name(held function) {
    if (!function.is_pocket()) return nullptr;
    if (is_dfn(function)) return function.as<dfn_frame>()->name.as<symtab_entry>();
    if (const external_function* external = exec_external_function(function)) return external->name.as<symtab_entry>();
    if (function->kind() != pocket_class::function) return nullptr;
    return name_in_header(function).as<symtab_entry>();
}

// For a function object this changes its name table, which the frames of running calls share.
// Other values are left alone without an error.
void tfn_rename(held function, symtab_entry* name) {
    if (is_dfn(function))
        pock_install(function.as<dfn_frame>()->name, name);
    else if (function->kind() == pocket_class::function)
        pock_install(name_in_header(function), name);
}

} // namespace zalvor
