/*
 * Fixes a source file into the workspace, reports in the session what it defined or why it failed,
 * and works out the expression that starts it. One table of extensions decides both what counts as
 * a source file and what is run.
 */
#include "data/source/source_load.h"

#include "core/errors/qem.h"
#include "data/source/script_source.h"
#include "data/source/source_kind.h"
#include "platform/paths.h"
#include "runtime/text/utf.h"
#include "session/io.h"
#include "spaces/stack.h"

namespace zalvor {

namespace {

// Foo.aplf is started by Foo, Foo.aplc by Foo.Run.
constexpr struct source_extension {
    std::u32string_view text;
    const char32_t* started_by; // what follows the file's name; null: nothing starts it
} extensions[] = {{U".APLF", U""}, {U".APLN", U".Run"}, {U".APLC", U".Run"}, {U".APLO", nullptr}, {U".APLI", nullptr}};

const source_extension* extension_of(std::u32string_view path) {
    // Without a dot rfind gives npos, which substr would refuse with an exception; the size gives
    // an empty text instead.
    const std::u32string_view written = path.substr(std::min(path.rfind(U'.'), path.size()));
    const auto found =
        std::ranges::find_if(extensions, [&](const auto& row) { return oo_fix_same_word(written, row.text); });
    return found == std::end(extensions) ? nullptr : found;
}

std::u32string quoted(std::u32string_view path) { return U'"' + std::u32string(path) + U'"'; }

std::u32string starting_expression(std::u32string_view path, const source_extension& extension) {
    const std::u32string_view file = os_leaf_of(path);
    const std::u32string name = std::u32string(file.substr(0, file.rfind(U'.'))) + extension.started_by;
    const symtab_entry* const entry = ns_lookup_dotted(utf16_from_utf32(name));
    if (!entry || entry->classified() != name_class::function) {
        io_write(quoted(path) + U" does not define the function " + name + U'\n');
        return {};
    }
    // A traditional function without a right argument runs by its name alone; any other gets an
    // empty vector of texts, as in Foo.Run 0⍴⊂''.
    const bool niladic = is_tfn(entry->value) && !(entry->value.as<function_object>()->header_flags() & header::right);
    return niladic ? name : name + U" 0⍴⊂''";
}

} // namespace

bool io_is_source_file(std::u32string_view path) { return extension_of(path); }

// No value means that the fix failed; an empty text means that the file is loaded but there is
// nothing to run, also when the expected function is missing.
std::optional<std::u32string> io_load_source_file(std::u32string_view path, bool run) {
    temp_entry names;
    if (const std::uint32_t error = err_guard([&] { names.set(src_fix_script_file(path, {.collect = true})); })) {
        io_write(U"Unable to load " + quoted(path) + U":\n" + utf32_from_utf16(sysfn_error_message(error)) + U'\n');
        return std::nullopt;
    }
    std::u32string defined;
    for (const std::u32string& name : src_lines_of(names.get())) defined += U"#." + name + U' ';
    io_write(U"Loaded: " + defined + (defined.empty() ? U"" : U"from ") + quoted(path) + U'\n');
    const source_extension* const extension = extension_of(path);
    return run && extension && extension->started_by ? starting_expression(path, *extension) : std::u32string();
}

} // namespace zalvor
