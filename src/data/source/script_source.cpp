#include "data/source/script_source.h"

#include "classes/oo_core.h"
#include "classes/script/fix_script.h"
#include "codes/messages/class_messages.h"
#include "codes/messages/exchange_messages.h"
#include "core/exec.h"
#include "data/source/source_kind.h"
#include "data/source/source_links.h"
#include "data/source/source_parts.h"
#include "data/zip.h"
#include "memory/values/acc.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "operators/variant.h"
#include "runtime/files/file_names.h"
#include "runtime/text/text.h"
#include "system/names/script_copies.h"

namespace zalvor {

namespace {

constexpr std::u32string_view file_prefix = U"file://";

enum class fix_option { principal, quiet, late_binding, with_errors, link };
constexpr option_keyword_row<fix_option> fix_options[] = {
    {fix_option::quiet, U"Quiet"},
    {fix_option::late_binding, U"AllowLateBinding"},
    {fix_option::with_errors, U"FixWithErrors"},
    {fix_option::link, U"Link"},
};

void oo_fix_variant_option(fix_flags& flags, fix_option option, slot& value) {
    enum : std::int32_t { refuse, keep, ask_the_user };
    switch (option) {
    case fix_option::principal:
    case fix_option::quiet: flags.quiet = op_variant_boolean(value); break;
    case fix_option::late_binding: flags.late_binding = op_variant_boolean(value); break;
    case fix_option::with_errors: {
        const std::int32_t wanted = op_variant_integer(value, refuse, ask_the_user);
        flags.with_errors = wanted == keep;
        if (wanted == ask_the_user)
            flags.asks_to_keep_errors = [] {
                return hook_keep_errors(oo_latest_fix_fault ? oo_latest_fix_fault->message : std::string());
            };
        break;
    }
    case fix_option::link: flags.link = op_variant_boolean(value); break;
    }
}

fix_flags read_flags() {
    fix_flags flags;
    op_variant_options_each(fix_options, principal_option::allowed,
                            [&](fix_option option, slot& value) { oo_fix_variant_option(flags, option, value); });
    if (reg.left.empty()) return flags;
    enum : std::int32_t { leave_unbound = 0, several_objects = 2 };
    if (reg.left->rank() != 0) err_signal(err::rank);
    const std::int32_t mode = pock_require_numeric_singleton(reg.left.value, INT32_MIN, INT32_MAX, why::none);
    flags.unbound = mode == leave_unbound;
    flags.collect = mode == several_objects;
    return flags;
}

held oo_script_compress(const script_lines& lines) {
    temp_entry array{pock_from_texts(lines)}, compressed;
    zip_compress(array, compressed, zip_library::zlib, zip_form::block);
    compressed->type |= type_flag::keep_type;
    return compressed.give();
}

script_lines oo_script_expand(slot& compressed) {
    temp_entry lines;
    if (const std::uint32_t error = zip_with_trap(compressed, lines, zip_library::from_header))
        err_signal(error, why::source_of_scripted_object_is_damaged);
    return src_lines_of(lines.get());
}

// `link` is empty unless the lines come from a file.
held fix_lines(script_lines lines, source_kind kind, const slot& link, const fix_flags& flags) {
    const bool linked = link && flags.link;
    const temp_entry no_link;
    script_source source;
    source.lines = std::move(lines);
    source.is_function = kind == source_kind::function;
    source.record.set(src_new_script(source.lines, linked ? link : no_link));
    source.require = [&](std::u32string_view file) {
        fix_flags inner = flags;
        inner.collect = inner.required_file = true;
        inner.unbound = false;
        const temp_entry names{src_fix_script_file(src_prefix_link_dir(link, file), inner)};
    };
    source.function_fixed = [&](const slot& function, word first_line, word line_count) {
        if (linked) src_attach_source_reference(function, source.record, first_line, line_count);
    };
    return oo_fix_script(source, flags);
}

// Files that require each other are fixed once.
class file_being_fixed {
    static inline std::vector<std::string> paths;

  public:
    static bool is(const std::string& path) { return std::ranges::find(paths, path) != paths.end(); }
    explicit file_being_fixed(const std::string& path) {
        constexpr std::size_t deepest = 100; // each takes machine stack
        if (paths.size() == deepest) err_signal(err::limit);
        paths.push_back(path);
    }
    ~file_being_fixed() { paths.pop_back(); }
};

held fix_argument(const slot& argument, const fix_flags& flags) {
    if (argument->is_character() && argument->rank() == 1) {
        const std::u32string text = pock_to_u32(argument.get());
        if (!text.starts_with(file_prefix)) err_signal(err::domain, why::file_prefix_expected);
        return src_fix_script_file(text.substr(file_prefix.size()), flags);
    }
    if (argument->is_nested() && argument->rank() != 1) err_signal(err::rank);
    return src_fix_lines(src_lines_of(argument.get()), {}, flags);
}

} // namespace

bool src_is_about_file(const apl_error& error) {
    return error.number != err::ws_full && error.number < err::stop_at_line; // those and above are interrupts
}

held src_new_script(const script_lines& lines, const slot& link) {
    temp_entry kept{oo_script_compress(lines)};
    const auto record = oo_new_record<script_record>();
    (link ? record->kept_lines : record->source) = kept.give();
    if (link) record->source = pock_share(link.value);
    return record;
}

script_lines src_fixed_lines(const slot& script) {
    const auto record = script.value.as<script_record>();
    if (record->source->whole_type() == source_reference::type_word) { // of a copy: those of the original
        const auto part = record->source.as<source_reference>();
        const word first = part->first_line, count = part->line_count;
        const script_lines lines = src_fixed_lines(temp_entry{pock_share(part->script)});
        if (lines.size() < first + count) return {};
        return {lines.begin() + first, lines.begin() + first + count};
    }
    const bool linked = record->source->whole_type() == file_link::type_word;
    if (linked && !record->has_kept_lines()) return {};
    temp_entry lines{pock_share(linked ? record->kept_lines : record->source)};
    return oo_script_expand(lines);
}

bool ns_scripts_agree(const slot& script, const slot& other) {
    if (script.value.as<script_record>()->source == other.value.as<script_record>()->source) return true;
    const auto header = [](const script_lines& lines) {
        const auto at = std::ranges::find_if(
            lines, [](std::u32string_view line) { return rt_trim_blanks(line, U" \t").starts_with(U':'); });
        return at == lines.end() ? std::u32string() : std::u32string(rt_trim_blanks(*at, U" \t"));
    };
    return header(src_fixed_lines(script)) == header(src_fixed_lines(other));
}

namespace {

struct present_text {
    script_lines lines;
    bool is_newer = false; // than what was fixed
};

present_text present_text_of(const slot& script) {
    const temp_entry source{pock_share(script.value.as<script_record>()->source)};
    if (source->whole_type() != file_link::type_word) return {src_fixed_lines(script)};
    const auto link = [&] { return source.value.as<file_link>(); };
    try {
        temp_entry now;
        present_text text{src_read_file(pock_to_u32(link()->name.get()), now)};
        text.is_newer = !now.value.as<file_link>()->checksum.is_same(link()->checksum);
        return text;
    } catch (const apl_error& error) {
        script_lines fixed = src_is_about_file(error) ? src_fixed_lines(script) : script_lines();
        if (fixed.empty()) throw;
        return {std::move(fixed)};
    }
}

} // namespace

script_lines src_script_lines(const slot& script) { return present_text_of(script).lines; }

held src_fix_lines(script_lines lines, const slot& file_link, const fix_flags& flags) {
    const source_kind kind = src_classify_lines(lines).kind;
    return fix_lines(std::move(lines), kind, file_link, flags);
}

held src_fix_script_file(std::u32string_view name, const fix_flags& flags) {
    const std::string path = src_full_path(name);
    if (flags.required_file && file_being_fixed::is(path)) return {};
    const file_being_fixed noted(path);
    temp_entry link;
    script_lines lines = src_read_file(name, link);
    const source_verdict verdict = src_classify_lines(lines);
    const bool is_code = verdict.is == code_class::code && verdict.kind != source_kind::executable;
    if (verdict.found ? !is_code : !flags.collect)
        err_signal(err::domain, why::type_of_code_not_inferred, nf_name_text(name));
    return fix_lines(std::move(lines), verdict.kind, link, flags);
}

action sysfn_fix() {
    const fix_flags flags = read_flags();
    const temp_entry argument{reg.right.give()};
    reg.left.release();
    temp_entry made{fix_argument(argument, flags)};
    if (exec.modes.result_expected) reg.result.take(made);
    return action::act_none;
}

action sysfn_src() {
    if (!ns_is_space(reg.right.value)) err_signal(err::domain);
    const class_info* const info = oo_info(ns_deref_space(reg.right.value));
    if (!info || !info->source) err_signal(err::nonce);
    return give(fix_source_lines(info->source.as<source_reference>()));
}

held fix_source_lines(const source_reference* reference) {
    word first = reference->first_line, count = reference->line_count;
    const temp_entry script{pock_share(reference->script)};
    present_text text = present_text_of(script);
    if (count != 0 && text.is_newer)
        if (script_lines fixed = src_fixed_lines(script); !fixed.empty()) {
            if (const auto now = src_find_part(fixed, first, text.lines))
                first = now->first_line, count = now->line_count;
            else
                text.lines = std::move(fixed);
        }
    std::span<const std::u32string> own(text.lines);
    if (count != 0) { // an older workspace doesn't know what its file held, and that may have shrunk
        own = own.subspan(std::min<word>(first, own.size()));
        own = own.first(std::min<word>(count, own.size()));
    }
    return pock_from_texts(own);
}

} // namespace zalvor
