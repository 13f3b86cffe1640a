/*
 * Looks up names of months, weekdays and the like, and named patterns, from the most specific
 * place to the most general: region, language, then the shared or built-in ones. choose merely
 * notes a locale; the first word or pattern wanted makes sysfn_dt_load_language collect the
 * namespaces, which are kept until the locale changes. A missing entry sends the search on, but
 * one that is present and malformed ends it with an error.
 */
#include "system/dates/dtdictionary.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "spaces/space.h"

#include <algorithm>

namespace zalvor {

namespace {

// Indexed by dt_list, so the order must be the same as there.
constexpr std::u32string_view list_names[unsigned(dt_list::count)] = {
    U"MonthNames", U"ShortMonthNames", U"WeekdayNames", U"ShortWeekdayNames", U"MorningAfternoon", U"Ordinals"};

[[noreturn]] void refuse(std::uint32_t error, std::uint32_t message, std::u32string_view name) {
    err_signal(error, message, utf16_from_utf32(name));
}

// False, and the slot is empty, when there is no space or the name has no value in it.
bool look_up(const slot& space, std::u32string_view name, slot& value) {
    // Callers reuse one slot for several spaces, so an earlier value must go first.
    value.release();
    const std::u16string spelling = utf16_from_utf32(name);
    // A pattern name comes from the user's text and can be anything, so it is tested before it is
    // looked up.
    if (space.empty() || !ns_is_name(spelling)) return false;
    const space_guard guard;
    ns_switch_to_space(space.value);
    if (symtab_entry* const entry = ns_lookup_dotted(spelling)) value.share(ns_resolve_alias(entry)->value);
    exec_resolve_cell(value);
    return !value.empty();
}

// An absent space is no error and leaves the slot empty. The parent may be empty too, so this
// works without a dictionary.
void find_space(const slot& parent, std::u32string_view name, slot& space) {
    if (look_up(parent, name, space) && !ns_is_space(space.value))
        refuse(err::domain, why::dictionary_entry_is_not_namespace, name);
}

std::u32string text_in(held value, std::u32string_view name) {
    if (!value.is_pocket() || !value->is_character()) refuse(err::domain, why::dictionary_entry_is_malformed, name);
    if (value->rank() > 1) refuse(err::rank, why::dictionary_entry_is_malformed, name);
    return pock_to_u32(value.get());
}

std::u32string sysfn_dt_dict_item(held words, dt_list list, unsigned index) {
    const std::u32string_view name = list_names[unsigned(list)];
    if (!words.is_pocket() || !words->is_nested()) {
        if (list != dt_list::ordinals) refuse(err::domain, why::dictionary_entry_is_malformed, name);
        return text_in(words, name); // one suffix for every day
    }
    if (words->rank() != 1) refuse(err::rank, why::dictionary_entry_is_malformed, name);
    // Just the item wanted has to exist: a list of three months fails first in April, where the
    // index is 3.
    if (words->item_count() <= index) refuse(err::length, why::dictionary_entry_is_malformed, name);
    return text_in(words->items()[index], name);
}

bool is_pair_within(std::u32string_view text, char32_t first, char32_t last) {
    return text.size() == 2 && std::ranges::all_of(text, [=](char32_t c) { return c >= first && c <= last; });
}

} // namespace

bool dt_locale::is_well_formed() const {
    return is_pair_within(language, U'a', U'z') && (region.empty() || is_pair_within(region, U'A', U'Z'));
}

void dt_dictionary::choose(const dt_locale& locale) {
    // The formatter comes here for every date; keeping what is loaded saves looking it all up
    // again.
    if (locale == locale_) return;
    locale_ = locale;
    loaded_ = false;
}

void dt_dictionary::sysfn_dt_load_language() {
    if (loaded_) return;
    const std::u32string regional = locale_.region.empty() ? U"" : locale_.language + U'_' + locale_.region;
    built_in_ = dt_find_language(locale_.language);
    find_space(dictionary_, locale_.language, word_spaces_[1]);
    find_space(dictionary_, regional, word_spaces_[0]);
    temp_entry patterns;
    find_space(dictionary_, U"Patterns", patterns);
    find_space(patterns, U"Global", pattern_spaces_[2]);
    find_space(patterns, locale_.language, pattern_spaces_[1]);
    find_space(patterns, regional, pattern_spaces_[0]);
    // Patterns alone don't make a language known: it needs words, built in or from the dictionary.
    if (!built_in_ && word_spaces_[0].empty() && word_spaces_[1].empty())
        refuse(err::domain, why::unknown_date_language, regional.empty() ? locale_.language : regional);
    // Set last, so that after a refusal the language still counts as not loaded.
    loaded_ = true;
}

// The first space with the list decides. If that list is too short the word is not sought
// elsewhere.
std::u32string dt_dictionary::word(dt_list list, unsigned index) {
    sysfn_dt_load_language();
    const std::u32string_view name = list_names[unsigned(list)];
    temp_entry words;
    for (const slot& space : word_spaces_)
        if (look_up(space, name, words)) return sysfn_dt_dict_item(words.value, list, index);
    if (!built_in_) refuse(err::value, why::missing_from_dictionary, name);
    return std::u32string(built_in_->word(list, index));
}

std::u32string dt_dictionary::pattern(std::u32string_view name) {
    sysfn_dt_load_language();
    temp_entry text;
    for (const slot& space : pattern_spaces_)
        if (look_up(space, name, text)) return text_in(text.value, name);
    // Reached after the dictionary has been searched, so a user can redefine ISO.
    if (name != U"ISO") refuse(err::value, why::missing_from_dictionary, name);
    return U"YYYY-MM-DD\"T\"hh:mm:ss";
}

} // namespace zalvor
