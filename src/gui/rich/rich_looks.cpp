/*
 * Translates between the looks in a document and the formats that properties are given and read
 * back as. Reading sums up a piece of text in one format, while applying changes only what a
 * format gives and leaves the rest of the look alone. The table of effects serves both directions,
 * so an effect added to it is both read and applied.
 */
#include "gui/rich/rich_looks.h"

#include "gui/properties/values/colour_values.h"

namespace zalvor {

namespace {

constexpr std::pair<std::uint32_t, bool text_look::*> effect_fields[] = {
    {char_effect::bold, &text_look::bold},
    {char_effect::italic, &text_look::italic},
    {char_effect::underline, &text_look::underline},
    {char_effect::strikeout, &text_look::struck_out},
    {char_effect::protect, &text_look::locked}};

std::uint32_t effects_of(const text_look& look) {
    // A look without ink of its own has the automatic colour, which is an effect and not a field
    // of the table.
    std::uint32_t effects = look.ink ? 0 : std::uint32_t(char_effect::auto_colour);
    for (const auto& [effect, field] : effect_fields) effects |= look.*field ? effect : 0;
    return effects;
}

} // namespace

char_format rich_char_format_of(const rich_document& text) {
    // The first paragraph with text decides. If there is none the first paragraph's look is used,
    // so the document must have at least one paragraph.
    const auto written = std::ranges::find_if(text.paragraphs, [](const rich_paragraph& p) { return !p.runs.empty(); });
    const text_look& first = (written == text.paragraphs.end() ? text.paragraphs.front() : *written).first_look();
    char_format format{
        .effects = effects_of(first), .face = first.face, .height = first.size, .offset = first.rise, .colour = {}};
    if (first.ink) {
        const colour ink = colour::hex(*first.ink);
        format.colour = {colour_spec::rgb, ink.red, ink.green, ink.blue};
    }
    for (const rich_paragraph& paragraph : text.paragraphs)
        for (const rich_run& run : paragraph.runs) {
            // An effect remains only if all runs have it: bold beside bold italic gives bold.
            // Different faces give no face, but size, offset and colour stay those of the first
            // look.
            format.effects &= effects_of(run.look);
            if (run.look.face != first.face) format.face.reset();
        }
    return format;
}

para_format rich_para_format_of(const paragraph_look& look) {
    // Justified paragraphs read back as left.
    gui_justify alignment = gui_justify::left;
    if (look.across == paragraph_alignment::right) alignment = gui_justify::right;
    if (look.across == paragraph_alignment::centre) alignment = gui_justify::centre;
    return {alignment, look.first_indent, look.hanging, look.right_indent, int(look.marked), look.tab_stops};
}

void rich_apply_format(const char_format& format, text_look& to) {
    for (const auto& [effect, field] : effect_fields)
        if (format.effects_given & effect) to.*field = format.effects & effect;
    if (format.face) to.face = format.face->substr(0, text_look::longest_face);
    // A negative height becomes 0, which means that the look has no size of its own.
    to.size = std::max(0, format.height.value_or(to.size));
    to.rise = format.offset.value_or(to.rise);
    if (format.colour) to.ink = gui_colour_of_spec(*format.colour).value_or(colours::black).hex();
    // This follows the colour, so automatic wins when both are given. Switching it off keeps the
    // present ink, or takes black, as a look without ink would still be automatic.
    if (format.effects_given & char_effect::auto_colour)
        to.ink = format.effects & char_effect::auto_colour ? std::nullopt
                                                           : std::optional(to.ink.value_or(colours::black.hex()));
}

paragraph_alignment alignment_of(gui_justify justify) {
    using enum paragraph_alignment;
    if (justify == gui_justify::right) return right;
    return justify == gui_justify::left ? left : centre;
}

void rich_apply_format(const para_format& format, paragraph_look& to) {
    if (format.alignment) to.across = alignment_of(*format.alignment);
    to.first_indent = format.start_indent.value_or(to.first_indent);
    to.hanging = format.offset.value_or(to.hanging);
    to.right_indent = format.right_indent.value_or(to.right_indent);
    if (const auto kind = format.numbering)
        to.marked = unsigned(*kind) <= unsigned(numbering::capital_roman) ? numbering(*kind) : numbering::bullets;
    to.tab_stops = format.tab_stops.value_or(to.tab_stops);
}

} // namespace zalvor
