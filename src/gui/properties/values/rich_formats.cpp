/*
 * Converts the character and paragraph formats of rich text between arrays and structs. Both
 * parsers hand their value to read_items with one reader for each position, and a reader fills its
 * field of the struct. A field whose item is missing or empty stays unset, which tells a later
 * user of the struct to leave that part of the text alone. The two functions at the end go the
 * other way and put a default in place of what is unset.
 */
#include "gui/properties/values/rich_formats.h"

#include "gui/properties/values/colour_values.h"
#include "gui/properties/values/keyword_lists.h"
#include "gui/properties/values/text_values.h"
#include "gui/properties/values/value_makers.h"
#include "gui/properties/values/value_readers.h"

#include <algorithm>

namespace zalvor {
namespace {

const keyword_list effect_words{u"",
                                {{u"AutoColour", char_effect::auto_colour},
                                 {u"Bold", char_effect::bold},
                                 {u"Italic", char_effect::italic},
                                 {u"Strikeout", char_effect::strikeout},
                                 {u"Underline", char_effect::underline},
                                 {u"Protected", char_effect::protect}}};

const keyword_list alignment_words{u"Invalid align type: ",
                                   {{u"Left", gui_justify::left},
                                    {u"Right", gui_justify::right},
                                    {u"Centre", gui_justify::centre},
                                    {u"Center", gui_justify::centre}}};

// Gives each item that isn't empty to the reader of its place. A simple text is the first item.
void read_items(const slot& value, auto... read) {
    gui_require_rank(value.value, 0, 1);
    // A character value counts as one item whatever its length, so 'Bold' goes whole to the first
    // reader and not letter by letter.
    const word count = value->is_character() ? 1 : gui_count_of(value.value);
    word next = 0;
    const auto read_next = [&](auto reader) {
        // Once the items run out, the remaining readers aren't called and their fields stay unset.
        if (next == count) return;
        const temp_entry item{value->is_character() ? pock_share(value.value) : pock_item_at(value, next)};
        // Moves on before the test for emptiness, so that an empty item still takes up its place:
        // in ('' 'Arial') the second item is the face.
        ++next;
        if (!gui_is_empty(item.value)) reader(item);
    };
    (read_next(read), ...);
}

// The reader keeps a reference to the field, so the struct must outlive the call of read_items
// that uses it.
auto number_into(std::optional<std::int32_t>& field) {
    return [&field](const slot& item) { field = gui_read_int16(item); };
}

// effects_given marks the bits that the value mentions, and effects holds their state. Turning
// Bold off gives a 1 in the first and a 0 in the second, which differs from not mentioning Bold at
// all.
void set_effect(char_format& format, std::uint32_t effect, bool on) {
    format.effects_given |= effect;
    format.effects = on ? format.effects | effect : format.effects & ~effect;
}

void gui_parse_char_effect(held item, char_format& format) { // each ~ before the word turns it round
    gui_require(item->is_character());
    const std::u16string text = pock_to_u16(item.get());
    const std::size_t start = text.find_first_not_of(u" ~");
    // A text of nothing but blanks and tildes names no effect and changes nothing.
    if (start == text.npos) return;
    const auto effect = effect_words.find(text.substr(start));
    gui_require(effect.has_value());
    // An even number of tildes switches the effect on, an odd number off: '~Bold' clears it and
    // '~~Bold' sets it.
    set_effect(format, *effect, std::count(text.begin(), text.begin() + start, u'~') % 2 == 0);
}

} // namespace

char_format gui_parse_char_format(const slot& value) {
    char_format format;
    const auto effects = [&](const slot& words) {
        // A simple text is one effect, and a nested value has an effect in each item. They apply
        // in order, so for an effect named twice the last one counts.
        if (!words->is_nested()) return gui_parse_char_effect(words.value, format);
        gui_each_item(words, [&](const slot& one) { gui_parse_char_effect(one.value, format); });
    };
    const auto face = [&](const slot& name) {
        text_check_text_value(name.value, text_shape::one_row);
        format.face = pock_to_u32(name.get());
    };
    const auto colour = [&](const slot& item) {
        const colour_spec given = gui_parse_colour(item);
        // An automatic colour is kept as the effect bit alone, with the colour field left unset. A
        // real colour clears that bit. As the colour is read after the effects, it overrules an
        // AutoColour among them.
        const bool automatic = given == colour_spec::of_system(0) || given.mode == colour_spec::not_set;
        set_effect(format, char_effect::auto_colour, automatic);
        if (!automatic) format.colour = given;
    };
    read_items(value, effects, face, number_into(format.height), colour, number_into(format.offset));
    return format;
}

para_format gui_parse_para_format(const slot& value) {
    constexpr word most_tab_stops = 32;
    para_format format;
    const auto alignment = [&](const slot& name) { format.alignment = gui_justify(alignment_words.parse(name.value)); };
    const auto tab_stops = [&](const slot& stops) {
        // Tested before the vector is made, so a list of 33 stops fails with a limit error and
        // none of them is read.
        gui_require(gui_count_of(stops.value) <= most_tab_stops, err::limit);
        format.tab_stops.emplace();
        gui_each_item(stops, [&](const slot& stop) { format.tab_stops->push_back(gui_read_int16(stop)); });
    };
    read_items(value, alignment, number_into(format.start_indent), number_into(format.offset),
               number_into(format.right_indent), number_into(format.numbering), tab_stops);
    return format;
}

held gui_char_format_value(const char_format& format) {
    std::vector<std::u16string> effects;
    for (const gui_keyword& effect : effect_words.words)
        if (format.effects & effect.code) effects.emplace_back(effect.name);
    // With no effect set the list gets one empty text, so that pock_from_texts is never given an
    // empty list.
    if (effects.empty()) effects.emplace_back();
    const colour_spec colour =
        format.effects & char_effect::auto_colour ? colour_spec{} : format.colour.value_or(colour_spec{});
    return pock_strand(
        [&] { return pock_from_texts(effects); }, [&] { return pock_from_u32str(format.face.value_or(U"")); },
        [&] { return pock_from_int(format.height.value_or(0)); }, [&] { return gui_colour_value(colour); },
        [&] { return pock_from_int(format.offset.value_or(0)); });
}

held gui_para_format_value(const para_format& format) {
    const auto number = [](std::optional<std::int32_t> field) {
        return [=] { return pock_from_int(field.value_or(0)); };
    };
    // A local copy, because the lambda below reads its data while the strand is being built.
    const auto stops = format.tab_stops.value_or(std::vector<std::int32_t>{});
    // The items stand in the order in which gui_parse_para_format reads them, so the two must
    // change together. Center shows as Centre, the first of the two words for that code.
    return pock_strand(
        [&] { return pock_from_wstr(alignment_words.name_of(int(format.alignment.value_or(gui_justify::left)))); },
        number(format.start_indent), number(format.offset), number(format.right_indent), number(format.numbering),
        [&] { return pock_from_vector(element_type::int32, stops.data(), stops.size()); });
}

} // namespace zalvor
