// Metafiles as bytes, in files and on the clipboard. They may be cut or forged, so reading checks them.
#pragma once

#include "platform/windows/geometry.h"

#include <optional>
#include <string>

namespace zalvor {

struct wmf_contents {
    std::string records;                  // they leave no setting and no object behind, so that more may follow
    std::optional<extent> real_size = {}; // in hundredths of a millimetre; nothing: the file has no placeable header
};
std::optional<wmf_contents> wmf_from_file(std::string_view bytes); // nothing: it is cut or forged
std::string wmf_to_file(std::string_view records, extent real_size);

std::string wmf_window(rect units); // the records that say which part of the plane is the picture

} // namespace zalvor
