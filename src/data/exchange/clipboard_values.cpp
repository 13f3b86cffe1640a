/*
 * Carries arrays to and from the desktop's clipboard. Copying renders the value in the formats of
 * the table that can hold it, and separately as text; reading takes the first format of the table
 * that is present and falls back to text. Formats whose names mark them as text are passed over in
 * both directions, because text has its own way through the platform's functions. Rendering and
 * guarded reading turn errors into a missing format or an error number.
 */
#include "data/exchange/clipboard_values.h"

#include "codes/err.h"
#include "data/exchange/formats.h"
#include "data/exchange/text_tables.h"
#include "memory/values/pockutil.h"

#include <algorithm>

namespace zalvor {

namespace {

bool is_text(const clipboard_format_row& format) { return format.name.ends_with("Text"); }

// Not every value has a form in every format.
template <class Render> void render_if_possible(Render render) {
    // Any other error just leaves this form out. A full workspace says nothing about the value, so
    // it is passed on.
    if (const std::uint32_t error = err_guard(render); error == err::ws_full) err_signal(err::ws_full);
}

std::string sv_render_format(const clipboard_format_row& format, const slot& value) {
    // The format's writer works on a slot of its own, so the caller's slot is left as it is.
    temp_entry copy{pock_share(value.value)};
    text_buffer bytes;
    format.write(copy, bytes);
    return std::string(bytes.view());
}

// The desktop's lines end in a line feed.
std::u32string with_plain_ends(std::u32string_view text) {
    // CR LF and a lone CR both become one LF: in "a\r\nb" the pair at index 1 gives LF, and i
    // skips to the b at index 3.
    std::u32string plain;
    for (word i = 0; i < text.size(); ++i) {
        const bool is_pair = text.substr(i).starts_with(U"\r\n");
        plain += text[i] == U'\r' ? U'\n' : text[i];
        i += is_pair;
    }
    return plain;
}

} // namespace

clipboard_contents sv_render_formats(slot& value) {
    clipboard_contents contents;
    for (const clipboard_format_row& format : sv_formats()) {
        const auto render = [&] { contents.others.emplace(format.name, sv_render_format(format, value)); };
        // Our own format isn't guarded: if it fails, so does the whole copy.
        if (&format == sv_own_format())
            render();
        else if (format.write && !is_text(format))
            render_if_possible(render);
    }
    contents.text = sv_render_text(value);
    return contents;
}

std::optional<std::u32string> sv_render_text(slot& value) {
    std::optional<std::u32string> text;
    render_if_possible([&] { text = with_plain_ends(sv_text_from_value(value)); });
    return text;
}

void sv_clipboard_set_value(slot& value) {
    temp_entry copy{pock_share(value.value)};
    os_set_clipboard(sv_render_formats(copy));
}

bool sv_clipboard_has_known_format() {
    return std::ranges::any_of(os_clipboard_types(), [](const std::string& type) {
        // Compared by its beginning, as the type may carry parameters, such as a charset.
        return type.starts_with("text/plain") || sv_format_named(type);
    });
}

// The order of the table decides. Once a format's bytes are found, an error in reading them is
// final; the text isn't tried instead. An empty text counts as nothing.
held sv_clipboard_read_value() {
    for (const clipboard_format_row& format : sv_formats())
        if (const auto bytes = is_text(format) ? std::nullopt : os_clipboard_bytes(std::string(format.name)))
            return format.read(*bytes);
    const std::optional<std::u32string> text = os_clipboard_text();
    return text && !text->empty() ? sv_value_from_text(*text, sv_clipboard_numbers()) : held{};
}

const num_syntax& sv_clipboard_numbers() {
    // Text that was copied in an APL session may have ¯1.5 in it, and also -1,234.50 from a report. Its decimal sign is
    // the point, even if the user's other programs write 1.234,50.
    static const num_syntax own = [] {
        num_syntax both = num_syntax_of_user();
        both.minus = U"¯-", both.point = num_syntax_apl.point;
        // Where the user groups digits with a point, the point would now have two meanings, so
        // grouping is given up.
        if (both.group == both.point) both.group = {};
        return both;
    }();
    return std::ranges::count(os_clipboard_types(), apl_text_type) ? own : num_syntax_of_user();
}

// A known format that isn't text is enough to give nothing, even if there is text beside it.
std::optional<std::u32string> sv_clipboard_bare_text() {
    const auto is_array = [](const std::string& type) {
        const clipboard_format_row* const format = sv_format_named(type);
        return format && !is_text(*format);
    };
    return std::ranges::any_of(os_clipboard_types(), is_array) ? std::nullopt : os_clipboard_text();
}

held sv_clipboard_value() {
    temp_entry value;
    const std::uint32_t error = sv_clipboard_read_guarded(value);
    // The NONCE ERROR for an empty clipboard becomes a DOMAIN ERROR here, as does damaged data;
    // only a full workspace keeps its number.
    if (error != 0) err_signal(error == err::ws_full ? err::ws_full : err::domain);
    return value.give();
}

// The slot is set last, so after an error it still holds what it held before.
std::uint32_t sv_clipboard_read_guarded(slot& into) {
    return err_guard([&] {
        const held value = sv_clipboard_read_value();
        if (!value) err_signal(err::nonce);
        into.set(value);
    });
}

action clip_ibeam() { return give(sv_clipboard_value()); }

} // namespace zalvor
