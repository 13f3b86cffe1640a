// The name that a text gives to what it defines, read from its first line. Nothing is looked up or entered.
#pragma once

#include "codes/source_kinds.h"

#include <optional>
#include <string>
#include <string_view>

namespace zalvor {

std::u32string ed_header_name(std::u32string_view header);        // of a function or operator; empty: it is no header
bool ed_is_direct_function(std::u32string_view header);           // name←{
std::u32string ed_script_header_name(std::u32string_view header); // of a namespace, class or interface
std::optional<source_kind> ed_script_header_kind(std::u32string_view header); // none: it opens no definition
bool ed_may_precede_definition(std::u32string_view line);                     // a comment, :Require, :Section, or blank

// Why a line is no header of a function, and where. None: it looks like one.
struct header_fault {
    std::size_t column;
    std::u32string message;
};
std::optional<header_fault> ed_header_fault(std::u32string_view header);

} // namespace zalvor
