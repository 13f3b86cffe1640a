// Why a token cannot stand where it was reached: the error names the first culprit to its left.
#include "codes/messages/general_messages.h"
#include "codes/sysname.h"
#include "core/parse.h"
#include "memory/values/pockutil.h"
#include "syntax/keywords.h"
#include "syntax/scan.h"

namespace zalvor {

namespace {

[[noreturn]] void unpaired(const char16_t* what) { err_signal(err::syntax, why::unpaired_token, what); }

// A token that exists by now gets the message that the function may need refixing; any other is
// called invalid.
[[noreturn]] void invalid(const std::u16string& what, const std::u16string& text, bool exists) {
    err_signal(err::syntax, exists ? why::invalid_token_may_need_refixing : why::invalid_token_of_kind,
               err_arguments({what, text}));
}

// Returns if it finds nothing to blame, and then the caller goes on to the next token. An empty
// text ends so: it is judged as a blank and fails the test for one character.
void judge_text(const std::u16string& text) {
    const char16_t first = text.empty() ? u' ' : text[0];
    const std::u16string rest = text.substr(text.empty() ? 0 : 1);
    switch (first) {
    case u'\'': unpaired(u"quote");
    case u'(': // stands for ()
    case u'¯':
    case u'0' ... u'9': err_signal(err::syntax);
    case u':': {
        // The two guards have rows in the keyword table, but count here as keywords that don't
        // exist.
        const keyword_row* const row = tok_keyword_by_text(std::u32string(rest.begin(), rest.end()));
        invalid(u"Keyword", text, row && row->code != control::guard && row->code != control::error_guard);
    }
    case u'⎕': invalid(u"System Name", text, sysfn_find_name(rest, true));
    }
    if (text.size() == 1) {
        const bool is_glyph = tok_char_token(first) != char_class::unknown;
        invalid(is_glyph ? u"Primitive" : u"token", text, is_glyph);
    }
}

void exec_diagnose_token(const std::uint8_t* token) {
    // This is set before the token is judged, so that an error raised below points at this token
    // and not at the one where execution stopped.
    exec.statement_offset = token - code_start();
    switch (*token) {
    case token::control:
        if (token[-1] == control::open_brace || token[-1] == control::close_brace) unpaired(u"brace");
        break;
    case token::open_parenthesis: unpaired(u"parenthesis");
    case token::open_bracket: unpaired(u"bracket");
    case token::unrecognised: {
        // The operand lies below the token's own byte, with its high byte farther away: 1 at
        // token[-2] and 4 at token[-1] make index 260.
        const held constant = (*reg.name_table.as<pocket_list>())[unsigned(token[-2]) << 8 | token[-1]];
        judge_text(pock_to_u16(constant.as<symtab_entry>()->value.get()));
    }
    }
}

} // namespace

void exec_syntax_error_here() {
    // From here the walk goes left, token by token, to the start of the line. The first token that
    // can be blamed raises the error and ends it.
    const std::uint8_t* const culprit = token_pointer() + 1;
    for (const std::uint8_t* token = culprit; *token != token::line_start; token -= tok_token_bytes(token))
        exec_diagnose_token(token);
    // No token was to blame, but the walk has moved the offset, so it is set back to where
    // execution stopped.
    exec.statement_offset = culprit - code_start();
    err_signal(err::syntax);
}

} // namespace zalvor
