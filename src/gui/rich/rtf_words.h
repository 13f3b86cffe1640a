// The control words of RTF that the reader and the writer both know.
#pragma once

#include "platform/windows/controls/rich_text.h"

namespace zalvor::rtf {

template <class Meaning> struct control_word {
    std::string_view name;
    Meaning meaning;
};

constexpr int half_point = twips::in_a_point / 2; // the unit of sizes and rises

// clang-format off
constexpr control_word<bool text_look::*> effects[] = {
    {"b", &text_look::bold}, {"i", &text_look::italic}, {"ul", &text_look::underline},
    {"strike", &text_look::struck_out}, {"protect", &text_look::locked}};

// The writer finds the words for scripts, alignments and numberings by position: their order is that of the enum.
constexpr control_word<script> scripts[] = {
    {"nosupersub", script::normal}, {"super", script::raised}, {"sub", script::lowered}};

constexpr control_word<paragraph_alignment> alignments[] = {
    {"ql", paragraph_alignment::left}, {"qr", paragraph_alignment::right},
    {"qc", paragraph_alignment::centre}, {"qj", paragraph_alignment::justified}};

constexpr control_word<numbering> numberings[] = {
    {"pnlvlcont", numbering::none}, {"pnlvlblt", numbering::bullets}, {"pndec", numbering::digits},
    {"pnlcltr", numbering::small_letters}, {"pnucltr", numbering::capitals},
    {"pnlcrm", numbering::small_roman}, {"pnucrm", numbering::capital_roman}};

constexpr control_word<int paragraph_look::*> spaces[] = {
    {"ri", &paragraph_look::right_indent}, {"sb", &paragraph_look::space_before}, {"sa", &paragraph_look::space_after}};
// clang-format on

} // namespace zalvor::rtf
