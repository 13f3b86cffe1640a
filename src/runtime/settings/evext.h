// The extensions that are tried for a workspace or a component file whose name has none: the settings WSEXT and CFEXT.
// An empty one stands for the name as it is. The first is the one that a new file gets.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace zalvor {

using extension_list = std::vector<std::u32string>; // never empty

extension_list& sysfn_ws_extensions(); // APL code may replace them for the rest of the session
extension_list& sysfn_cf_extensions();

std::u32string sysfn_with_default_extension(const extension_list& list, std::u32string_view name);
std::vector<std::u32string> sysfn_try_extensions(const extension_list& list, std::u32string_view name); // in order

} // namespace zalvor
