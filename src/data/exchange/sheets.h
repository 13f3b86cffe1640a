// The binary formats in which spreadsheets exchange tables with other programs: "XlTable", runs of typed cells in row
// order, and "Wk3", cells with their addresses. Both are little-endian records, each a type, a length and that many
// bytes. Their texts have 8 bits.
#pragma once

#include "data/text/text_buffer.h"
#include "memory/regs.h"

namespace zalvor {

held sv_read_xltable(std::string_view bytes);
void sv_write_xltable(slot& value, text_buffer& out);

held sv_read_wk3(std::string_view bytes);
void sv_write_wk3(slot& value, text_buffer& out);

} // namespace zalvor
