/*
 * Asks CUPS for the trays of a queue and sends it finished PDF files. Both functions first load
 * the library and give up if it can't be had; only then do they look up its functions, one by one,
 * with the macro CUPS. options_of turns our settings into the texts that the spooler understands.
 */
#include "platform/qt/printing/spooler.h"

#include <QLibrary>
#include <cups/cups.h>

namespace zalvor::qt {

namespace {

QLibrary& library() {
    constexpr int version = 2;
    // It is never destroyed, so no order of destruction at the end of the process matters.
    static auto& cups = *new QLibrary("cups", version);
    return cups;
}
// The header gives the type and the loaded library the address, so the program itself isn't linked
// with CUPS.
#define CUPS(function) reinterpret_cast<decltype(&function)>(library().resolve(#function))

QStringList texts_of(ipp_attribute_t* attribute) {
    QStringList all;
    for (int i = 0; i < CUPS(ippGetCount)(attribute); ++i) all += CUPS(ippGetString)(attribute, i, nullptr);
    return all;
}

std::vector<std::pair<QByteArray, QByteArray>> options_of(const print_settings& settings) {
    constexpr const char* sides_names[] = {CUPS_SIDES_ONE_SIDED, CUPS_SIDES_TWO_SIDED_PORTRAIT,
                                           CUPS_SIDES_TWO_SIDED_LANDSCAPE};
    constexpr double tenths = 10;
    const extent size = settings.sheet.size;
    // Both halves of the name hold the size: 2100 by 2970 gives custom_210x297mm_210x297mm. A tray
    // follows after a comma.
    QString media = QString("custom_%1x%2mm_%1x%2mm").arg(size.width / tenths).arg(size.height / tenths);
    if (!settings.tray.empty()) media += ',' + to_qt(settings.tray);
    return {
        {CUPS_COPIES, QByteArray::number(settings.copies)},
        {"Collate", settings.collate ? "True" : "False"},
        {CUPS_SIDES, sides_names[int(settings.duplex)]},
        {CUPS_PRINT_COLOR_MODE, settings.in_colour ? CUPS_PRINT_COLOR_MODE_COLOR : CUPS_PRINT_COLOR_MODE_MONOCHROME},
        {"printer-resolution", QString("%1x%2dpi").arg(settings.dpi.width).arg(settings.dpi.height).toUtf8()},
        {CUPS_MEDIA, media.toUtf8()}};
}

} // namespace

QStringList trays_of(const QString& queue) {
    if (!library().load()) return {};
    cups_dest_t* const printer = CUPS(cupsGetNamedDest)(CUPS_HTTP_DEFAULT, queue.toUtf8(), nullptr);
    if (!printer) return {};
    cups_dinfo_t* const facts = CUPS(cupsCopyDestInfo)(CUPS_HTTP_DEFAULT, printer);
    // The attribute belongs to `facts`, so its texts are copied before that is freed.
    const QStringList trays =
        texts_of(CUPS(cupsFindDestSupported)(CUPS_HTTP_DEFAULT, printer, facts, CUPS_MEDIA_SOURCE));
    CUPS(cupsFreeDestInfo)(facts);
    CUPS(cupsFreeDests)(1, printer);
    return trays;
}

std::optional<QString> spool(const QString& pdf_file, const QString& title, const print_settings& settings) {
    if (!library().load()) return library().errorString();
    // The options only point into these texts, which have to stay until the file is sent.
    auto texts = options_of(settings);
    std::vector<cups_option_t> options;
    for (auto& [name, value] : texts) options.push_back({name.data(), value.data()});
    const int job = CUPS(cupsPrintFile)(to_qt(settings.printer.name).toUtf8(), pdf_file.toLocal8Bit(), title.toUtf8(),
                                        int(options.size()), options.data());
    // CUPS numbers its jobs from 1; 0 means that it took none.
    return job != 0 ? std::nullopt : std::optional<QString>(CUPS(cupsLastErrorString)());
}

} // namespace zalvor::qt
