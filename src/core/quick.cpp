/*
 * Runs plain numeric statements and calls without the ordinary loop, reading tokens from right to
 * left and keeping numbers in C++ values instead of pockets. exec_quick_lines goes from line to
 * line through run_line, and exec_quick_call tries one call; both come down to evaluate, which
 * calls operand for arguments and call for functions, with a scope that says what names mean.
 * Whatever is not plain, errors included, is refused, and the ordinary road then does the work
 * from its beginning. So a variable or loop may change only as the last step of a statement, when
 * nothing can be refused any more.
 */
#include "core/quick.h"

#include "core/functions/ctrl.h"
#include "core/functions/dfn.h"
#include "core/parse.h"
#include "memory/heap/memory1.h"
#include "scalar/results.h"
#include "syntax/ctrl_match.h"
#include "syntax/keywords.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdlib>

namespace zalvor {

namespace {

using byte = std::uint8_t;

// The debug setting that makes operands come back through the loop wants the ordinary road everywhere.
const bool switched_off = std::getenv("ZALVOR_RESUME") != nullptr;

// A call from this depth is refused, which refuses the whole attempt from the outermost call on.
// Tail calls of ∇ do not count, since they start the same function again.
constexpr unsigned deepest_call = 120; // calls nest on the machine stack here

// Whole numbers are those of 32 bits; what leaves their range is real.
struct number {
    enum kind : word { refused, whole, real, absent };
    union {
        std::int64_t i;
        double d;
    };
    kind k;

    // The subtraction is unsigned: whole and real become 0 and 1, absent becomes 2, and refused
    // wraps round to the largest word. Both kinds of missing number are therefore false.
    explicit operator bool() const { return k - 1 < 2; }
    // For whole and real numbers; the other two kinds have nothing to read here.
    double value() const { return k == whole ? double(i) : d; }
};
// Both are false, so code that must tell a missing left operand from a failure has to look at the
// kind.
constexpr number refuse{{0}, number::refused}, nothing{{0}, number::absent}; // not here; no operand at all
number truth(bool b) { return {{b}, number::whole}; }
number from_real(double d) {
    number n;
    n.d = d + 0.0; // ¯0 is 0
    // Infinity and NaN are refused, so an overflow is left to the ordinary road. A real that
    // happens to be integral stays real: 0.5+0.5 will not do as a condition.
    n.k = std::isfinite(d) ? number::real : number::refused;
    return n;
}
number from_whole(std::int64_t i) {
    // 2147483647+1 arrives here as 2147483648, which does not survive the cast to 32 bits and goes
    // on as a real.
    if (i != std::int32_t(i)) [[unlikely]]
        return from_real(double(i));
    return {{i}, number::whole};
}

inline number number_in(held h) { // of a pocket
    const word type = h->type & 0xFFF;
    const std::int64_t data = std::int64_t(h->words()[3]);
    constexpr auto scalar = [](element_type t) { return array_type_word(t, 0); };
    if (type - scalar(element_type::int8) <= scalar(element_type::int32) - scalar(element_type::int8) &&
        (type & 0xFF) == 0x0F) {
        // For an int8 2 << 2 is 8, so 56 bits are pushed out at the top and the shift back extends
        // the sign: a byte of 0xFF gives ¯1. Scalars of other types, booleans among them, are
        // refused unless they are float64.
        const unsigned unused = 64 - (2 << (type >> 8)); // bits of the word beyond an int8, int16 or int32
        return {{std::int64_t(word(data) << unused) >> unused}, number::whole};
    }
    return type == scalar(element_type::float64) ? from_real(std::bit_cast<double>(data)) : refuse;
}

// Operands are within 32 bits, so sums and products cannot overflow the 64 bits used here;
// from_whole then decides whether the result stays whole. Maximum, minimum and residue cannot
// leave the range and skip that check.
inline number whole_dyadic(unsigned function, std::int64_t x, std::int64_t y) {
    switch (function) {
    case token::plus: return from_whole(x + y);
    case token::minus: return from_whole(x - y);
    case token::times: return from_whole(x * y);
    case token::divide:
        if (y == 0) return refuse;
        // 6÷3 stays whole as 2, 6÷4 becomes the real 1.5.
        return x % y == 0 ? from_whole(x / y) : from_real(double(x) / double(y));
    case token::ceiling: return {{std::max(x, y)}, number::whole};
    case token::floor: return {{std::min(x, y)}, number::whole};
    case token::stile: {
        if (x == 0) return {{y}, number::whole};
        const std::int64_t r = y % x;
        // The residue takes the sign of x, where C++ gives it the sign of y. For ¯3|7 the
        // remainder is 1, its sign differs from that of ¯3, and 1-3 gives ¯2.
        return {{r != 0 && (r < 0) != (x < 0) ? r + x : r}, number::whole};
    }
    case token::less: return truth(x < y);
    case token::less_equal: return truth(x <= y);
    case token::equal: return truth(x == y);
    case token::greater_equal: return truth(x >= y);
    case token::greater: return truth(x > y);
    case token::not_equal: return truth(x != y);
    // A bit above the lowest in either operand means that they are not both 0 or 1, and then these
    // functions are GCD and LCM, which are not done here.
    case token::or_: return (x | y) & ~1 ? refuse : truth(x | y);
    case token::and_: return (x | y) & ~1 ? refuse : truth(x & y);
    default: return refuse;
    }
}

// Also takes a whole number with a real one. Residue, or and and have no case here and end in a
// refusal.
number real_dyadic(unsigned function, double x, double y) {
    constexpr double surely_apart = 1e-9; // more than any comparison tolerance
    switch (function) {
    case token::plus: return from_real(x + y);
    case token::minus: return from_real(x - y);
    case token::times: return from_real(x * y);
    case token::divide: return y == 0 ? refuse : from_real(x / y);
    case token::ceiling: return from_real(std::max(x, y));
    case token::floor: return from_real(std::min(x, y));
    default: break;
    }
    const bool same = x == y;
    // Numbers that differ by so little might be equal under the comparison tolerance, so they are
    // refused. 0.1+0.2 against 0.3 is such a case; 1 against 1.5 is far enough apart to be
    // decided.
    if (!same && std::abs(x - y) <= surely_apart * std::max(std::abs(x), std::abs(y))) return refuse;
    switch (function) {
    case token::less: return truth(x < y);
    case token::less_equal: return truth(x <= y);
    case token::equal: return truth(same);
    case token::greater_equal: return truth(x >= y);
    case token::greater: return truth(x > y);
    case token::not_equal: return truth(!same);
    default: return refuse;
    }
}

inline number dyadic(unsigned function, number x, number y) {
    if (x.k == number::whole && y.k == number::whole) [[likely]]
        return whole_dyadic(function, x.i, y.i);
    return real_dyadic(function, x.value(), y.value());
}

// Rounding a real depends on the comparison tolerance and is refused. Negating ¯2147483648 leaves
// the 32 bits, which from_whole turns into a real.
number monadic(unsigned function, number y) {
    const bool whole = y.k == number::whole;
    switch (function) {
    case token::plus: return y;
    case token::minus: return whole ? from_whole(-y.i) : from_real(-y.d);
    case token::stile: return whole ? from_whole(std::abs(y.i)) : from_real(std::abs(y.d));
    case token::times: return {{y.value() > 0 ? 1 : y.value() < 0 ? -1 : 0}, number::whole};
    case token::ceiling:
    case token::floor: return whole ? y : refuse;
    case token::tilde: return whole && (y.i & ~1) == 0 ? truth(!y.i) : refuse;
    default: return refuse;
    }
}

// What names mean where an expression stands.
struct scope {
    // Offsets of delimiters and links count from here.
    const byte* code;
    const held* names;
    held owner;               // of the current space's names
    const dfn_frame* closure; // of the direct function that runs; null in defined ones
    const dfn_frame* running; // whose names are in force
    // Where a function was called without a left argument alpha is `refuse`, not `nothing`:
    // reading it then ends the attempt instead of making the function beside it monadic.
    number omega, alpha;
    byte right_name, left_name, result_name; // of a defined function, as tokens; 0 elsewhere
    word variable_bits;                      // what the type word of a usable variable is masked with
    bool tail_allowed;                       // ∇ may start the function again instead of calling it
    // Set by evaluate once it has put the new arguments into omega and alpha; run_direct clears it
    // and begins again.
    bool restarted;
    bool moved; // the pockets, since the addresses here were taken
    unsigned depth;
    const byte* end; // the token after what was read last
};
constexpr word class_bits = word(15) << 12;
// Names that somebody localised may mean something else in a direct function.
constexpr word dynamic_names = class_bits, lexical_names = class_bits | symtab_entry::localised;
constexpr word class_of(name_class c) { return word(c) << 12; }

// Where an expression stands.
enum class place { line, direct_function, defined_function };

// Both start at the token given and leave the place where they ended in the scope.
template <place Where> number evaluate(scope& s, const byte* p);

template <place Where> number group(scope& s, const byte* p) {
    // The value in parentheses is still needed by what stands to the left, so a ∇ in there must be
    // a real call.
    const bool tail_allowed = std::exchange(s.tail_allowed, false);
    const number value = evaluate<Where>(s, p - 1);
    s.tail_allowed = tail_allowed;
    // The expression must have stopped at the opening parenthesis; the decrement then leaves the
    // end on the token before it.
    return value && *s.end-- == token::open_parenthesis ? value : refuse;
}

// The index counts from 0 and is not checked here, so callers must have compared it with the
// length.
number item_of(const pocket* array, word index) {
    if (!array->is_plain()) return refuse;
    switch (array->element()) {
    case element_type::boolean: return truth(bit_at(array->data(), index));
    case element_type::int8: return {{array->data<std::int8_t>()[index]}, number::whole};
    case element_type::int16: return {{array->data<std::int16_t>()[index]}, number::whole};
    case element_type::int32: return {{array->data<std::int32_t>()[index]}, number::whole};
    case element_type::float64: return from_real(array->data<double>()[index]);
    default: return refuse;
    }
}

// x[i] or x[i;j]
struct item_place {
    pocket* array = nullptr;
    word index = 0;
    explicit operator bool() const { return array; }
    number value() const { return item_of(array, index); }
};

// The token given is the closing bracket; the place where the expression ended is in the scope.
template <place Where> [[gnu::noinline]] item_place indexed(scope& s, const byte* p) {
    constexpr unsigned most_axes = 3;
    std::int64_t index[most_axes];
    unsigned axes = 0;
    const bool tail_allowed = std::exchange(s.tail_allowed, false);
    do {
        // Subscripts are read from the right, so index[0] belongs to the last axis. An omitted
        // one, as in x[;1], has no number and is refused.
        const number i = evaluate<Where>(s, p - 1);
        p = s.end;
        if (i.k != number::whole || axes == most_axes) return {};
        index[axes++] = i.i;
    } while (*p == token::semicolon);
    s.tail_allowed = tail_allowed;
    const byte code = p[-1];
    if (*p != token::open_bracket || code < token::first_name) return {};
    // The arguments and the result of a defined function live in the scope and not in the symbol
    // table, whose entry would hold somebody else's value.
    if (Where == place::defined_function && (code == s.right_name || code == s.left_name || code == s.result_name))
        return {};
    const auto entry = s.names[code - token::first_name].as<symtab_entry>();
    const word looked_at = (Where == place::line ? dynamic_names : s.variable_bits) | symtab_entry::may_trigger;
    if (entry->owner != s.owner || (entry->type & looked_at) != class_of(name_class::variable)) return {};
    pocket* const array = entry->value.get();
    if (!array->is_plain() || array->rank() != axes) return {};
    word at = 0;
    for (unsigned axis = 0; axis < axes; ++axis) {
        // The cast makes an index below the origin a huge number, so one comparison catches both
        // ends. With shape 2 3 and origin 1, x[2;3] gives 1 for the first axis and then 1×3+2,
        // which is 5.
        const word length = array->shape()[axis], i = word(index[axes - 1 - axis] - quad_io());
        if (i >= length) return {};
        at = at * length + i;
    }
    s.end = p - 2;
    return {array, at};
}

// The operand whose last token this is: `nothing` when a function or the end of the expression stands there.
template <place Where> [[gnu::always_inline]] inline number operand(scope& s, const byte*& at) {
    // When the answer is `nothing` the position is left where it was, so the caller can look at
    // the same token as a function or as the end.
    const byte code = *at;
    if (code >= token::first_name) {
        if (Where == place::defined_function &&
            (code == s.right_name || code == s.left_name || code == s.result_name)) {
            --at;
            return code == s.right_name ? s.omega : code == s.left_name ? s.alpha : refuse;
        }
        const auto entry = s.names[code - token::first_name].as<symtab_entry>();
        if (entry->owner != s.owner) return refuse;
        const word bits = entry->type & (Where == place::line ? dynamic_names : s.variable_bits);
        if (bits == class_of(name_class::variable)) [[likely]] {
            --at;
            return number_in(entry->value);
        }
        return bits == class_of(name_class::function) ? nothing : refuse;
    }
    if (code == token::constant) {
        const held entry = s.names[at[-1]];
        at -= 2;
        return number_in(entry.as<symtab_entry>()->value);
    }
    if (code == token::special_name) {
        const special k = special(at[-1]);
        if (k == special::del) return nothing;
        at -= 2;
        return Where != place::direct_function ? refuse
               : k == special::omega           ? s.omega
               : k == special::alpha           ? s.alpha
                                               : refuse;
    }
    if (code == token::close_bracket) {
        const item_place item = indexed<Where>(s, at);
        at = s.end;
        return item ? item.value() : refuse;
    }
    if (code != token::close_parenthesis) return nothing;
    const number value = group<Where>(s, at);
    at = s.end;
    return value;
}

number run_direct(scope& s);
number call(const scope& caller, held function, number alpha, number omega);

// Reads to the left until a token that is no part of plain arithmetic; that one is for the caller to judge.
template <place Where> number evaluate(scope& s, const byte* p) {
    // Works as APL reads: in 10-4-3 the 3 comes first, then 4-3 gives 1, then 10-1 gives 9.
    // Without an operand on its left a function is monadic.
    number value = operand<Where>(s, p);
    while (value) {
        const byte code = *p;
        const byte* left = p - 1;
        if (code - token::plus <= token::not_equal - token::plus) {
            const number x = operand<Where>(s, left);
            if (x.k == number::absent)
                value = monadic(code, value);
            else
                value = x ? dyadic(code, x, value) : refuse;
            p = left;
            continue;
        }
        held function;
        if (code >= token::first_name) {
            const auto entry = s.names[code - token::first_name].as<symtab_entry>();
            // The name must be a function of the current space; a variable next to a value would
            // be a strand, which is refused.
            if (entry->owner != s.owner || (entry->type & s.variable_bits) != class_of(name_class::function))
                return refuse;
            function = entry->value;
        } else if (code == token::special_name && *left == unsigned(special::del) && Where == place::direct_function) {
            function = s.closure;
            --left;
        } else {
            s.end = p;
            return value;
        }
        const number alpha = operand<Where>(s, left);
        if (alpha.k == number::refused) return refuse;
        // The call is the whole rest of the statement, so its value would be the function's own.
        // Storing the arguments and returning lets run_direct loop, and in {⍵=0:1 ⋄ ∇⍵-1} the
        // machine stack does not grow. The value returned here only says that nothing was refused.
        if (Where == place::direct_function && s.tail_allowed && *left == token::control &&
            function == held(s.closure)) {
            s.omega = value;
            s.alpha = alpha ? alpha : refuse;
            s.restarted = true;
            s.end = left;
            return value;
        }
        value = call(s, function, alpha, value);
        p = left;
    }
    return refuse;
}

// The delimiter is the offset of the keyword byte, the last but one of the five bytes of a control
// token, so the token before it ends four bytes lower. A line end takes two bytes more.
const byte* statement_before(const scope& s, word delimiter) {
    return s.code + delimiter - (s.code[delimiter] == control::line_end ? 6 : 4);
}
bool closes(unsigned keyword) { return keyword >= control::close_brace && keyword <= control::close_dyadic_operator; }

word steps = 0; // statements that ran here

// The statements of a direct function: guards, then one that gives the value.
number run_direct(scope& s) {
    word delimiter = s.closure->body;
    for (;;) {
        ++steps;
        const unsigned ended_by = s.code[delimiter];
        const bool guarded = ended_by == control::guard;
        if (!guarded && ended_by != control::diamond && !closes(ended_by)) return refuse;
        // A guard's own value is tested, so a ∇ in it must be a real call; an unguarded statement
        // gives the result and may start the function again.
        s.tail_allowed = !guarded;
        const number value = evaluate<place::direct_function>(s, statement_before(s, delimiter));
        if (!value || *s.end != token::control) return refuse;
        // Reading must have reached the very start of the statement; anything else there is
        // something that evaluate could not take.
        if (s.end[-1] != control::open_brace && s.end[-1] != control::diamond) return refuse;
        if (!guarded) {
            if (!s.restarted) return value;
        } else {
            // The link of a guard leads to the delimiter that ends the guarded statement. When the
            // guard is 0, the link of that delimiter leads to the end of the next one.
            const word end = ctrl_link(s.code + delimiter);
            if (s.code[end] == control::guard || s.code[end] == control::error_guard) return refuse;
            if (value.k != number::whole || value.i & ~1) return refuse;
            if (value.i == 0) {
                // No guard held and no statement is left, so there is no value to give.
                if (closes(s.code[end])) return refuse;
                delimiter = ctrl_link(s.code + end);
                continue;
            }
            s.tail_allowed = true;
            const number result = evaluate<place::direct_function>(s, statement_before(s, end));
            if (!result || *s.end != token::control || s.end[-1] != control::guard) return refuse;
            if (!s.restarted) return result;
        }
        // A function that keeps restarting never gets back to the line loop, so an interrupt has
        // to be noticed here.
        if (rt_attention.raised()) return refuse;
        s.restarted = false;
        delimiter = s.closure->body;
    }
}

// Functions that refused are left alone for a while: one count for each place in the code, by its address. What a long
// attempt did in vain is paid for by a longer pause, so that it stays a small part of the whole.
struct refusal {
    byte count;
    word pause;
};
refusal refusals[1024];
constexpr byte patience = 4;

refusal& refusals_at(const void* place) {
    // Different places can share a slot. That only changes whether an attempt is made, not what it
    // gives.
    const word address = reinterpret_cast<word>(place);
    return refusals[(address >> 3 ^ address >> 13) % std::size(refusals)];
}
bool worth_trying(const void* place) {
    refusal& r = refusals_at(place);
    if (r.pause > 0) {
        --r.pause;
        return false;
    }
    // After four refusals the count goes up with each question until the byte wraps: from 4 the
    // 252nd question brings it to 0, and the place is tried afresh.
    return r.count < patience || ++r.count == 0;
}
void note_refusal(const void* place, word steps_taken = 0) {
    refusal& r = refusals_at(place);
    if (r.count < patience) ++r.count;
    // An attempt that ran 100 statements in vain makes the next 400 questions answer no.
    r.pause = 4 * steps_taken;
}

number call_direct(const scope& caller, const dfn_frame* closure, number alpha, number omega) {
    if (closure->closure) closure = closure->closure.as<dfn_frame>();
    if (closure->kind_of() != dfn_frame::function || closure->flags & dfn_frame::has_stops) return refuse;
    // A function defined inside another one sees the names of that one, so it is taken only when
    // that one is running.
    if (!closure->parent.empty() && closure->parent != held(caller.running)) return refuse; // it has other names
    scope s;
    s.code = closure->code.as<byte>();
    s.names = closure->names.as<pocket_list>()->begin();
    s.owner = caller.owner;
    s.closure = closure;
    // No frame is made and nothing is localised for the call, so the names in force remain those
    // of the caller.
    s.running = caller.running;
    s.omega = omega;
    s.alpha = alpha ? alpha : refuse;
    s.variable_bits = lexical_names;
    s.restarted = false;
    s.depth = caller.depth + 1;
    // The count goes on through nested calls, so the difference is the work of the whole attempt.
    const word before = steps;
    const number value = run_direct(s);
    if (!value) note_refusal(closure, steps - before);
    return value;
}

// r←f x and r←a f x with one line, r←...
number call_defined(const scope& caller, const function_object* f, number alpha, number omega) {
    constexpr std::uint32_t shape = header::right | header::left | header::result | header::left_operand |
                                    header::right_strand | header::result_strand;
    const std::uint32_t wanted = header::right | header::result | (alpha ? std::uint32_t(header::left) : 0);
    code_pocket* code = f->lines();
    // The header must have a right argument, a result and, if there is a left argument, a place
    // for it, with no other of the masked parts. Two lines are the header and one statement.
    if ((f->header_flags() & shape) != wanted || code->line_count() != 2) return refuse;
    const code_pocket::line *header_line = code->lines(), *line = header_line + 1;
    constexpr std::uint32_t special_line = code_pocket::line::stop | code_pocket::line::trace |
                                           code_pocket::line::monitor | code_pocket::line::no_statement;
    if ((header_line->bits | line->bits) & special_line) return refuse;

    scope s;
    // The header is read from its right end: in r←a f x that is x, f, a, ← and r. With local names
    // a semicolon stands where the function's name is expected, and the header is refused.
    const byte* h = code->at(header_line->offset());
    s.right_name = *h--;
    if (*h-- < token::first_name) return refuse;
    s.left_name = alpha ? *h-- : 0;
    if (*h != token::assign || s.right_name < token::first_name || h[-2] != token::line_start) return refuse;
    s.result_name = h[-1];
    s.code = reinterpret_cast<const byte*>(code);
    s.names = f->names.as<pocket_list>()->begin();
    s.owner = caller.owner;
    s.closure = nullptr;
    s.running = caller.running;
    s.omega = omega;
    s.alpha = alpha ? alpha : refuse;
    s.variable_bits = caller.variable_bits;
    s.tail_allowed = s.restarted = false;
    s.depth = caller.depth + 1;
    const number value = evaluate<place::defined_function>(s, code->at(line->offset()));
    // The line must be the result's name, ← and the expression, with nothing further to the left.
    if (value && *s.end == token::assign && s.end[-1] == s.result_name && s.end[-2] == token::line_start) return value;
    note_refusal(f);
    return refuse;
}

number call(const scope& caller, held function, number alpha, number omega) {
    // Depth is tested before worth_trying, so a call that is merely too deep does not use up a
    // question.
    if (caller.depth >= deepest_call || !function.is_pocket() || !worth_trying(function.get())) return refuse;
    if (is_dfn(function)) return call_direct(caller, function.as<dfn_frame>(), alpha, omega);
    if (function->kind() == pocket_class::function)
        return call_defined(caller, function.as<function_object>(), alpha, omega);
    return refuse;
}

void store_in_result(number n) {
    if (n.k == number::whole)
        scal_narrow_int32(std::int32_t(n.i));
    else
        scal_narrow_double(n.d);
}

// A variable that nobody shares takes the number in place. False: a new pocket was needed, everything may have moved.
inline bool assign(symtab_entry* entry, number n) {
    pocket* p = entry->value.get();
    constexpr word scalar = 0x0F, in_place = 0xFF | type_flag::mapped;
    constexpr auto type_word = [](element_type t) { return array_type_word(t, 0) | type_flag::squeezed; };
    // The pocket is overwritten where it lies, so no other reference may see it and it must not be
    // mapped.
    if (p->count == 1 && (p->type & in_place) == scalar && p->length == -4) [[likely]] {
        std::int64_t i = n.i;
        if (n.k == number::real) {
            // Integral reals are stored as integers. Out of range 0 stands in, because the cast
            // would be undefined; it differs from the value, so 3e9 stays float64.
            i = n.d >= -2147483648.0 && n.d <= 2147483647.0 ? std::int64_t(n.d) : 0;
            if (double(i) != n.d) {
                p->type = type_word(element_type::float64);
                scalar_item<double>(p) = n.d;
                return true;
            }
        }
        // The smallest type that holds the number: 100 becomes an int8, 300 an int16.
        p->type = type_word(i == std::int8_t(i)    ? element_type::int8
                            : i == std::int16_t(i) ? element_type::int16
                                                   : element_type::int32);
        scalar_item<std::int64_t>(p) = i;
        return true;
    }
    // Making the new pocket may move the entry, so it is reached through the holder afterwards.
    // The swap puts the old value into reg.result, where it is released.
    const temp_entry keep{pock_share(held(entry))};
    store_in_result(n);
    std::swap(keep.value.as<symtab_entry>()->value, reg.result.value);
    reg.result.release();
    return false;
}

// An item takes the number in place, if the array is nobody else's and has room for it.
bool assign(item_place item, number n) {
    pocket* const p = item.array;
    if (p->count != 1 || p->type & type_flag::mapped || !n) return false;
    const auto put = [=]<class T>(T) {
        // The number must survive the round trip: 200 as an int8 comes back as ¯56 and is not
        // stored. Reals are not put into integer arrays, not even 2.0.
        if (n.k != number::whole || T(n.i) != n.i) return false;
        p->data<T>()[item.index] = T(n.i);
        return true;
    };
    // With another item the array might fit a smaller type, so the mark must go.
    p->type &= ~type_flag::squeezed;
    switch (p->element()) {
    case element_type::int8: return put(std::int8_t());
    case element_type::int16: return put(std::int16_t());
    case element_type::int32: return put(std::int32_t());
    case element_type::float64: p->data<double>()[item.index] = n.value(); return true;
    case element_type::boolean:
        if (n.k != number::whole || n.i & ~1) return false;
        set_bit_at(p->data(), item.index, n.i);
        return true;
    default: return false;
    }
}

// Lines.

constexpr std::uint32_t needs_attention =
    code_pocket::line::stop | code_pocket::line::trace | code_pocket::line::monitor | code_pocket::line::no_statement;

// The line that holds a place in the code; the guess of last time is right when the place lies in it.
inline unsigned line_of(code_pocket* code, word place) {
    static unsigned guesses[16];
    unsigned& guess = guesses[place % std::size(guesses)];
    const code_pocket::line* lines = code->lines();
    // A line's offset is that of its last token, so a place belongs to the first line whose offset
    // is not below it. A guess left by other code fails this test or is right by it; 0 is excluded
    // because the line before is read too.
    const bool right =
        guess != 0 && guess < code->line_count() && lines[guess].offset() >= place && lines[guess - 1].offset() < place;
    return right ? guess : guess = exec_line_of_offset(code, place);
}

constexpr unsigned nowhere = ~0u;

// The line after a keyword, or that of the keyword itself. Lines of several statements are for the ordinary road.
inline unsigned line_at(code_pocket* code, word keyword, bool past) {
    const unsigned line = line_of(code, keyword);
    const byte* last = code->at(code->lines()[line].offset());
    if (*last == token::separator || (*last == token::control && last[-1] == control::line_end)) return nowhere;
    return line + past;
}

// A name that takes a number as it is.
inline symtab_entry* number_variable(const scope& s, held name) {
    // The lowest bits are compared as well, so that something other than a single name, such as a
    // list of them, is refused.
    constexpr word looked_at = 15 | class_bits | symtab_entry::may_trigger;
    const auto entry = name.as<symtab_entry>();
    const bool plain = (entry->type & looked_at) == (word(pocket_class::name) | class_of(name_class::variable));
    return plain && entry->owner == s.owner ? entry : nullptr;
}

// :EndFor: the next item, unless there is none or it is no plain number.
bool advance_loop(scope& s, context_frame* f, unsigned depth) {
    const auto loop = f->structures.as<structure_frame>();
    if (!loop || loop->depth() != depth) return false;
    structure_frame& l = *loop;
    // A finished loop is refused, which leaves its ending to the ordinary road.
    if (l[structure_frame::for_index].bits >= l[structure_frame::for_count].bits) return false;
    symtab_entry* name = number_variable(s, l[structure_frame::for_names]);
    const number item = item_of(l[structure_frame::for_array].get(), l[structure_frame::for_index].bits);
    if (!name || !item) return false;
    // The index must go up before the assignment, which may move pockets and make the reference to
    // the loop stale. It must not go up earlier, or a refused item would be skipped.
    ++l[structure_frame::for_index].bits;
    s.moved = !assign(name, item);
    return true;
}

// Where a keyword leads when the value to its right is the condition; without one it is refused.
[[gnu::always_inline]] inline unsigned after_keyword(scope& s, code_pocket* code, context_frame* f, const byte* keyword,
                                                     number condition) {
    using namespace control;
    // The link leads to the matching keyword, and only the pairs listed below are followed; an :If
    // whose link leads elsewhere is refused.
    const word link = ctrl_link(keyword);
    if (link == 0) return nowhere;
    const unsigned to = s.code[link], here = unsigned(f->line);
    if (condition) {
        if (condition.k != number::whole || condition.i & ~1) return nowhere;
        const bool holds = condition.i;
        switch (*keyword) {
        case if_:
            if (to != else_ && to != end_if && to != end) return nowhere;
            return holds ? here + 1 : line_at(code, link, true);
        case while_:
            if (to != end_while && to != end) return nowhere;
            return holds ? here + 1 : line_at(code, link, true);
        case until:
            if (to != repeat) return nowhere;
            // When the condition of :Until fails, control goes to the line after :Repeat; :If and
            // :While go past the keyword that ends them.
            return holds ? here + 1 : line_at(code, link, true);
        default: return nowhere;
        }
    }
    switch (*keyword) {
    // Goes to the line of :While itself, since the condition must be worked out again. :Else is
    // met after the branch above it has run, so it leads past :EndIf.
    case end_while: return to == while_ ? line_at(code, link, false) : nowhere;
    case else_: return to == end_if ? line_at(code, link, true) : nowhere;
    case end_if: return here + 1;
    case repeat: return here + 1;
    case end:
        if (to == if_) return here + 1;
        return to == while_ ? line_at(code, link, false) : nowhere;
    case end_for: {
        if (to != in) return nowhere;
        const unsigned body = line_at(code, ctrl_link(s.code + link), true);
        // The loop is advanced last, when the line to go to is known; otherwise a refusal here
        // would lose an item.
        return body != nowhere && advance_loop(s, f, keyword[-3]) ? body : nowhere;
    }
    default: return nowhere;
    }
}

// Runs one statement; the line that follows, or nowhere when nothing was done.
inline unsigned run_line(scope& s, code_pocket* code, context_frame* f, const byte* last) {
    constexpr unsigned control_size = 5;
    if (*last == token::control)
        return last[-int(control_size)] == token::line_start ? after_keyword(s, code, f, last - 1, refuse) : nowhere;
    const number value = evaluate<place::line>(s, last);
    const byte* p = s.end;
    if (!value) return nowhere;
    if (*p == token::control && p[-int(control_size)] == token::line_start)
        return after_keyword(s, code, f, p - 1, value);
    if (*p != token::assign) return nowhere;
    const unsigned next = unsigned(f->line) + 1;
    const unsigned function = *--p - token::plus <= token::not_equal - token::plus ? *p-- : 0; // x+←1
    const auto modified = [=](number old) {
        // For x-←3 with 10 in x this gives 10-3, which is 7. A plain assignment does not look at
        // the old value.
        return function == 0 ? value : old ? dyadic(function, old, value) : refuse;
    };
    if (*p == token::close_bracket) {
        const item_place item = indexed<place::line>(s, p);
        // The assignment stands last in the chain, so a line with more to the left of the name is
        // refused with the array's items unchanged.
        return item && *s.end == token::line_start && assign(item, modified(item.value())) ? next : nowhere;
    }
    if (*p < token::first_name || p[-1] != token::line_start) return nowhere;
    symtab_entry* name = number_variable(s, s.names[*p - token::first_name]);
    const number result = name ? modified(function ? number_in(name->value) : nothing) : refuse;
    if (!result) return nowhere;
    s.moved = !assign(name, result);
    return next;
}

} // namespace

action exec_quick_lines() {
    const bool watched = exec.modes.traced || si_top<context_frame>()->monitor[1] != 0; // the first of the lines
    // Numbers here are binary doubles, so decimal arithmetic is left to the ordinary road, as are
    // traced and monitored lines.
    if (switched_off || watched || decimal_arithmetic()) return action::act_none;
    scope s{};
    s.variable_bits = dynamic_names;
    s.moved = true;
    code_pocket* code = nullptr;
    context_frame* f = nullptr;
    const code_pocket::line* lines = nullptr;
    unsigned count = 0;
    const byte* loop_end = nullptr; // the :EndWhile that was met last, and the line to which it leads
    unsigned loop_start = 0;
    for (const byte* last = token_pointer();;) {
        // A new pocket may have moved the code, the names and the frame, so every address is taken
        // again, and the remembered loop end is dropped with them.
        if (s.moved) {
            s.owner = reg.current_table.as<symtab_entry>()->owner;
            s.names = reg.name_table.as<pocket_list>()->begin();
            s.code = code_start();
            code = reg.code.value.as<code_pocket>();
            lines = code->lines();
            count = code->line_count();
            f = si_top<context_frame>();
            loop_end = nullptr;
            s.moved = false;
        }
        unsigned next = loop_start;
        // At the :EndWhile met last the next line is already known and run_line is skipped.
        if (last != loop_end) {
            next = worth_trying(last) ? run_line(s, code, f, last) : nowhere;
            if (next == nowhere) {
                note_refusal(last);
                // The ordinary road takes up the refused line at its last token; f->line already
                // names that line, because the lines before it are done.
                token_pointer() = const_cast<byte*>(last);
                return action::act_none;
            }
            if (s.moved) {
                // Choosing the next line below needs these addresses at once; the others are
                // renewed at the top of the loop, as moved is still set.
                code = reg.code.value.as<code_pocket>();
                lines = code->lines();
                f = si_top<context_frame>();
            } else if (*last == token::control && last[-1] == control::end_while) {
                loop_end = last;
                loop_start = next;
            }
        }
        for (;; ++next) {
            // The line is stored before the tests, so whoever takes over continues at the right
            // one. Empty lines are passed over, and the test for an interrupt at each line lets
            // endless loops be stopped.
            f->line = next;
            if (next >= count || lines[next].bits & needs_attention || rt_attention.raised())
                return action::act_run_line;
            last = code->at(lines[next].offset());
            if (*last != token::line_start) break;
        }
    }
}

bool exec_quick_call() {
    const held function = reg.function;
    if (switched_off || !worth_trying(function.get()) || decimal_arithmetic()) return false;
    if (!reg.right.is_pocket() || (!reg.left.empty() && !reg.left.is_pocket())) return false;
    const number omega = number_in(reg.right.value);
    if (!omega) return false;
    const number alpha = reg.left.empty() ? nothing : number_in(reg.left.value);
    if (alpha.k == number::refused) return false;
    // Only the owner, the running function, the mask and a depth of 0 are read from this scope;
    // the function called gets its own code and names.
    scope here{};
    here.owner = reg.current_table.as<symtab_entry>()->owner;
    here.running = exec_running_dfn();
    here.variable_bits = here.running ? lexical_names : dynamic_names;
    const number value = call(here, function, alpha, omega);
    if (!value) return false;
    // The registers have not been changed up to here, so a refusal above leaves the ordinary call
    // everything it needs.
    store_in_result(value);
    return true;
}

} // namespace zalvor
