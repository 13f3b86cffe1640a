/*
 * Gathers the exchange formats in one constant table and finds a row by its name, so that a caller
 * gets the reader and the writer of a format together. The first format is put together here:
 * write_own sends a transfer header, a partner header made for the measured value and then the
 * value, and read_own checks for the transfer header and hands the rest to the partner reader. The
 * other rows point to functions of the sheet, text and XML modules.
 */
#include "data/exchange/formats.h"

#include "codes/err.h"
#include "data/exchange/sheets.h"
#include "data/exchange/text_tables.h"
#include "data/exchange/xml_spreadsheet.h"
#include "data/serial/partner.h"
#include "data/serial/transfer.h"

#include <algorithm>

namespace zalvor {

namespace {

// The serialised form behind a transfer header that tells no length.
void write_own(slot& value, text_buffer& out) {
    const auto append = [&](const void* bytes, word count) { out.put({static_cast<const char*>(bytes), count}); };
    std::uint8_t head[transfer_header::bytes];
    transfer_header{0}.write(head);
    append(head, sizeof head);
    const std::vector<std::uint8_t> prefix = wsfile_partner_header_for(wsfile_partner_measure_value(value));
    append(prefix.data(), prefix.size());
    wsfile_partner_write_value(value, append);
}

held read_own(std::string_view bytes) {
    partner_memory source({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
    std::uint8_t head[transfer_header::bytes];
    if (source.read(head, sizeof head) != sizeof head) err_signal(err::domain);
    temp_entry value;
    // The bytes may come from another architecture, so the writer named in the head decides how
    // the rest is read.
    wsfile_partner_read_value(value, source, {.from = rt_arch_byte_options(transfer_header::read(head).writer)});
    if (value.empty()) err_signal(err::domain);
    return value.give();
}

// sv_own_format() takes the first row, so write_own's format has to stay in front.
constexpr clipboard_format_row rows[] = {
    {"Zalvor2011", read_own, write_own},
    {"Wk3", sv_read_wk3, sv_write_wk3},
    {"XlTable", sv_read_xltable, sv_write_xltable},
    {"Xml Spreadsheet", xml_spreadsheet_clipboard_read, nullptr},
    {"UnicodeText", sv_read_unicode_text, sv_write_unicode_text},
    {"Text", sv_read_text, sv_write_text},
};

} // namespace

std::span<const clipboard_format_row> sv_formats() { return rows; }

const clipboard_format_row* sv_format_named(std::string_view name) {
    const auto row = std::ranges::find(rows, name, &clipboard_format_row::name);
    return row == std::end(rows) ? nullptr : row;
}

} // namespace zalvor
