// What the tokens of a phrase mean, as far as that can be told before it runs: names are taken for what they are now.
// Tokens are known by the offset of their last byte, and are read from the right.
//
// In {⍺ f⍤g¨⍵} the translation meets ¨ when it has read ⍵, and asks for the function that ends there, with all that
// belongs to it:
//
//     token     ⍺    f    ⍤    g    ¨    ⍵
//     offset    55   56   57   58   59   61
//
//     read_operand(59)   ¨ is a monadic operator, and takes the function that ends at 58
//     read_operand(58)   g stands behind a dyadic operator, and that takes the function that ends at 56
//     read_operand(56)   f stands behind a value, and is all
//
// The answer is the tree of (f⍤g)¨: a form derived by ¨ from one that is derived by ⍤ from f and g. Its `end` is 55,
// where the phrase goes on. Its `first_read` is 58, the token before the ¨.
#pragma once

#include "core/bytecode/translation/bc_form_kinds.h"
#include "core/bytecode/translation/bc_translate.h"
#include "core/parse.h"
#include "syntax/ctrl_match.h"

namespace zalvor {

enum class token_is { value, function, other };

// Its names, braces and arrays are still to be fetched; meanwhile their `code` is their token.
struct written_function {
    bc_form form;
    word end; // the token before it
    // The token before its rightmost part, which is the / of +/[1], and the g of f⍤g. That part makes the token
    // executor apply the function on its right.
    word first_read;
};

// Whether it is a function or an operator is for the token on its left to decide.
inline bool bc_has_open_slash(const bc_form& f) {
    return f.leftmost().is == bc_form::kind::code && bc_is_slash(f.leftmost().code);
}

class bc_token_reader {
    word latest_literal = 0; // while it is all that has been read

  public:
    bc_translation& t;

    explicit bc_token_reader(bc_translation& translation) : t(translation) {}

    void note_literal(word offset) { latest_literal = offset; }

    unsigned code(word offset) const { return t.code[offset]; }
    word before(word offset) const { return t.before(offset); }
    static symtab_entry* entry(unsigned index) { return (*reg.name_table.as<pocket_list>())[index].as<symtab_entry>(); }

    std::optional<unsigned> name_at(word offset) const { return t.name_at(offset); }
    bool is_named(word offset) const { return name_at(offset) || code(offset) == token::reference_end; }
    bool is_literal(word offset) const {
        return code(offset) == token::constant || code(offset) == token::numeric_vector;
    }
    bool is_special(word offset, special k) const {
        return code(offset) == token::special_name && special(code(offset - 1)) == k;
    }
    bool is_operand(word offset) const {
        return is_special(offset, special::alpha_alpha) || is_special(offset, special::omega_omega);
    }
    bool is_closing_brace(word offset) const {
        return code(offset) == token::control && code(offset - 1) == control::close_brace;
    }
    bool is_closing_group(word offset) const {
        return code(offset) == token::close_parenthesis || code(offset) == token::close_bracket;
    }
    bool is_monadic_operator(word offset) const; // no slash
    bool is_dyadic_operator(word offset) const;
    bool ends_phrase(word offset) const;
    bool is_keyword(word offset) const { return code(offset) == token::control && !t.direct(); } // it may take a value

    // a.b.c, ⍵.b, #.b, ##.b, (i⊃a).b, (⊃a).b, (⊃⌽a).b, a[i].b; `token` goes to what stands before it. Nothing: it is
    // another kind of reference.
    std::optional<bc_path> read_path(word& token) const;
    std::vector<bc_path> read_paths(word& token) const; // also a.(b c): one for each of these names, from the right
    bc_role role_of(const bc_path& path) const;
    bc_role role_at(word offset) const; // of a name or a dotted reference

    bool skip_reverse(word& token) const; // the ⌽ of ⊃⌽x; false: there is none

    // What ends with this token. A parenthesis in doubt is taken for a value; where it is none, its translation gives
    // up.
    token_is what_is(word offset, unsigned nesting = 0) const;
    bool cannot_join_strand(word offset) const; // so long as a name there stays a function

    std::optional<written_function> read_array(word token) const; // one token that runs no code
    // The function that ends with this token, with all its operands; nothing: it has no translation.
    std::optional<written_function> read_function(word token) const;
    // The same from its dyadic operator on, when the right operand has been evaluated.
    std::optional<written_function> read_with_operand(word token, const bc_list_item& right) const;

  private:
    token_is operand_is(word offset) const;
    std::u16string latest_text() const; // empty unless that literal is one
    bool asks_for_alpha(unsigned function) const;
    bool is_pure_system_function(word offset) const;

    std::optional<written_function> read_strand(word token) const;
    bool read_way(word& token, bc_path& path) const; // to the segment at this token
    word first_of_pick(word token) const; // the first token of (i⊃x) or its kin, where that ends; 0: it is none
    std::optional<written_function> read_product(word token) const;
    std::optional<written_function> read_simple(word token, unsigned nesting) const;
    std::optional<written_function> read_train(word token, unsigned nesting) const;
    std::optional<written_function> read_axis(word token, unsigned nesting) const;
    std::optional<written_function> read_derived(word token, bc_form right, unsigned nesting) const;
    std::optional<written_function> read_operand(word token, unsigned nesting) const;
};

} // namespace zalvor
