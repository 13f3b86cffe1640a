// Built-in functions written in APL: each source becomes a direct function the first time it is needed.
#include "core/functions/dfn.h"
#include "core/parse.h"
#include "memory/heap/memory1.h"
#include "runtime/text/utf.h"
#include "spaces/space.h"
#include "syntax/ctrl_match.h"
#include "syntax/scan.h"

#include <algorithm>

namespace zalvor {

namespace {

// The functions made so far, then the numbers of their sources. They are dropped before the workspace is saved.
struct source_cache : pocket {
    held link;
    word slots;
    held functions[];

    static constexpr word type_word = 0x5D15;
    word* ids() { return reinterpret_cast<word*>(functions + slots); }
};
source_cache* cache() { return reg.builtin_sources.as<source_cache>(); }

held find_function(unsigned id) {
    if (reg.builtin_sources.empty()) return {};
    const word* ids = cache()->ids();
    const word at = std::find(ids, ids + cache()->slots, id) - ids;
    return at == cache()->slots ? held{} : cache()->functions[at];
}

void remember(unsigned id, held function) {
    temp_entry keep{pock_share(function)};
    const word n = reg.builtin_sources.empty() ? 0 : cache()->slots;
    auto larger = static_cast<source_cache*>(ws_alloc(std::int64_t(5 + 2 * (n + 1)))); // 5: its head
    larger->count = 1;
    larger->type = source_cache::type_word;
    larger->link = {};
    larger->slots = n + 1;
    for (word i = 0; i < n; ++i) {
        larger->functions[i] = pock_share(cache()->functions[i]);
        larger->ids()[i] = cache()->ids()[i];
    }
    larger->functions[n] = keep.give();
    larger->ids()[n] = id;
    held old = std::exchange(reg.builtin_sources, held(larger));
    pock_release(old);
}

// The direct function that a line of source is, read in the root space.
held define(const char* source) {
    const space_guard back;
    ns_switch_to_space(reg.root_space);
    temp_entry line, names;
    line.take(reg.code);
    names.set(std::exchange(reg.name_table, held{}));
    tok_scan_line(utf32_from_utf8(source));
    ctrl_match(code_start(), ctrl_keywords(code_start(), reg.code->data<line_header>()->control_chain));
    temp_entry made{dfn_new_frame()};
    auto closure = made.value.as<dfn_frame>();
    const std::uint8_t* closing = reg.code->data() + reg.code->item_count() - 2; // its keyword, left of the token
    const word opening = ctrl_link(closing);
    closure->body = ctrl_link(code_start() + opening);
    closure->depth = closing[-3]; // of the braces: it stands before their link, which has two bytes
    closure->flags = dfn_kind_of_brace(*closing) | dfn_frame::builtin;
    closure->code = reg.code.give();
    closure->names = std::exchange(reg.name_table, names.give());
    reg.code.take(line);
    return made.give();
}

} // namespace

action exec_run_apl_source(apl_source which, const char* source) {
    const auto id = unsigned(which);
    temp_entry function{pock_share(find_function(id))};
    if (function.empty()) {
        const std::uint8_t* token = token_pointer();
        const word offset = token ? token - code_start() : 0;
        function.set(define(source));
        if (token) token_pointer() = code_start() + offset;
        remember(id, function.value);
    }
    if (reg.function.is(pocket_class::code_cell)) {
        reg.left_operand.share(reg.function.as<code_cell>()->left);
        reg.right_operand.share(reg.function.as<code_cell>()->right);
    }
    // Errors in the built-in function itself show below this frame, in the line that called it.
    pock_push_frame<slots_frame>(entry::builtin_boundary);
    pock_release(reg.function);
    reg.function = function.give();
    return dfn_call_operator();
}

} // namespace zalvor
