/*
 * Keeps the three sets of colours in force, and reads, writes and lists schemes in the user's
 * settings store. The sets are read when first asked for and then kept until ide_colours_apply
 * reads them again, so saving or deleting a scheme does not by itself change what is shown. A
 * preview is laid over editor and session, but not printing, without touching the sets below it.
 * Applying and previewing both end by calling the observers.
 */
#include "ide/colours/schemes.h"

#include "ide/colours/built_in_schemes.h"
#include "ide/colours/scheme_elements.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

namespace {

const std::string schemes = "Colours\\Schemes\\", data = "\\Data";

struct colours_in_force {
    colour_set editor, session, printing;
    std::int32_t settings = -1;
};

std::optional<colour_set> preview;
std::vector<std::function<void()>> observers;

std::u32string setting_text(const char* name) { return utf32_from_utf8(cfg_read_store(settings_store::user, name)); }

std::string place_of(const std::u32string& name) { return schemes + utf8_from_utf32(name) + data; }

const colour_set* built_in(const std::u32string& name) {
    if (name == following_scheme) return &ide_built_in_colours(ide_desktop_is_dark());
    if (name == light_scheme) return &ide_built_in_colours(false);
    return name == dark_scheme ? &ide_built_in_colours(true) : nullptr;
}

// What a stored scheme lacks comes from the built-in one that suits its ground.
std::optional<colour_set> read_stored(const std::string& bytes) {
    // The bytes are read twice. The first pass, over the light scheme, only finds out the
    // background's ground; if that is dark, the second pass starts from the dark scheme, so
    // classes that the bytes leave out do not get light-scheme inks on a dark ground.
    colour_set colours = ide_built_in_colours(false);
    if (!ide_read_scheme(bytes, colours)) return {};
    const bool dark = ide_is_dark(colours[colour_class::background].ground);
    colours = ide_built_in_colours(dark);
    ide_read_scheme(bytes, colours);
    return colours;
}

// A scheme that has gone leaves readable texts: the one that follows the desktop takes its place.
colours_in_force read_settings() {
    colours_in_force read;
    // value_or evaluates its argument in any case; built_in answers following_scheme with a set,
    // never null, so it can be dereferenced here.
    read.editor =
        ide_scheme_load(setting_text("Colours\\SchemeName")).value_or(*built_in(std::u32string(following_scheme)));
    // Needs read.editor filled first: a session without a scheme of its own looks like the editor.
    read.session = ide_scheme_load(setting_text("Colours\\SessionSchemeName")).value_or(read.editor);
    read.printing = ide_scheme_load(setting_text("Printing\\SchemeName")).value_or(ide_built_in_colours(false));
    read.settings = cfg_get_int("Colours\\Settings", -1, cfg::user_store);
    return read;
}

colours_in_force& in_force() {
    static colours_in_force all = read_settings();
    return all;
}

void tell_observers() {
    // A copy is walked, since a callback that adds an observer could move the vector's elements.
    // The new one is first called in the next round.
    const auto told = observers;
    for (const auto& changed : told) changed();
}

} // namespace

const colour_set& ide_colours(colours_for use) {
    const colours_in_force& all = in_force();
    if (use == colours_for::printing) return all.printing;
    if (preview) return *preview;
    return use == colours_for::editor ? all.editor : all.session;
}

std::int32_t ide_colour_settings() { return in_force().settings; }

void ide_colours_apply() {
    in_force() = read_settings();
    tell_observers();
}

void ide_observe_colours(std::function<void()> changed) { observers.push_back(std::move(changed)); }

std::optional<colour_set> ide_scheme_load(const std::u32string& name) {
    if (name.empty()) return {};
    // A stored scheme wins over a built-in one of the same name; bytes that cannot be read fall
    // through to the built-in one, if there is one.
    if (const std::string bytes = cfg_read_store(settings_store::user, place_of(name)); !bytes.empty())
        if (const auto stored = read_stored(bytes)) return stored;
    const colour_set* const found = built_in(name);
    return found ? std::optional(*found) : std::nullopt;
}

bool ide_scheme_save(const std::u32string& name, const colour_set& colours) {
    return cfg_set_string(place_of(name), ide_scheme_bytes(colours));
}

bool ide_scheme_delete(const std::u32string& name) { return cfg_delete_subkey(schemes + utf8_from_utf32(name)); }

bool ide_scheme_is_own(const std::u32string& name) {
    return !cfg_read_store(settings_store::user, place_of(name)).empty();
}

// Those that begin with _ are for programs.
std::vector<std::u32string> ide_scheme_names() {
    std::vector<std::u32string> names{std::u32string(following_scheme), std::u32string(dark_scheme),
                                      std::u32string(light_scheme)};
    // A stored scheme with a built-in name is left out here, as the list has that name already.
    for (const std::string& own : cfg_names_in("Colours\\Schemes"))
        if (const std::u32string name = utf32_from_utf8(own);
            !name.starts_with(U'_') && !built_in(name) && ide_scheme_is_own(name))
            names.push_back(name);
    std::ranges::sort(names);
    return names;
}

void ide_preview_scheme(const std::optional<colour_set>& shown) {
    preview = shown;
    tell_observers();
}

} // namespace zalvor
