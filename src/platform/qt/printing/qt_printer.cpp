/*
 * Describes printers, measures their pages and runs print jobs. facts_of and measure_page answer
 * what a page can be before a job begins; pdf_job then draws pages through one QPainter into a
 * temporary file, and finish passes that on to spool or replace_file. An address with an empty
 * file name means a queue, and the two kinds part at that test throughout. set_up and settings_of
 * carry the settings into the print dialog's QPrinter and back.
 */
#include "platform/qt/printing/qt_printer.h"

#include "platform/qt/drawing/qt_canvas.h"
#include "platform/qt/printing/spooler.h"
#include "platform/qt/qt_written_file.h"

#include <QFileInfo>
#include <QPainter>
#include <QPrinter>
#include <QPrinterInfo>
#include <QTemporaryFile>

namespace zalvor::qt {

namespace {

constexpr double tenths = 10, millimetres_in_an_inch = 25.4, screen_dpi = 96;
constexpr int usual_dpi = 600, least_dpi = 150;

// The position here is the value of `sides`, in both directions, so the order has to be the same
// as there.
constexpr QPrinter::DuplexMode duplex_modes[] = {QPrinter::DuplexNone, QPrinter::DuplexLongSide,
                                                 QPrinter::DuplexShortSide};
sides sides_of(QPrinter::DuplexMode mode) {
    const auto found = std::ranges::find(duplex_modes, mode);
    // A mode that isn't in the list, such as DuplexAuto, counts as one side.
    return found == std::end(duplex_modes) ? sides::one : sides(found - duplex_modes);
}

paper paper_of(const QPageSize& page) {
    // Sizes are whole tenths of a millimetre: A4 is 2100 by 2970.
    const QSize size = (page.size(QPageSize::Millimeter) * tenths).toSize();
    // A name that Qt made up for an odd size is dropped; a custom page with another key keeps it.
    return {page.id() == QPageSize::Custom && page.key().startsWith("Custom") ? U"" : from_qt(page.key()),
            from_qt(size)};
}

QPageSize to_page_size(const paper& sheet) {
    // Only the size counts here, so a paper without a name works as well.
    return QPageSize(QSizeF(to_qt(sheet.size)) / tenths, QPageSize::Millimeter);
}

bool is_queue(const printer_address& printer) { return printer.file.empty(); }
QPrinterInfo queue_of(const printer_address& printer) { return QPrinterInfo::printerInfo(to_qt(printer.name)); }

printer_facts pdf_facts() {
    using P = QPageSize;
    printer_facts facts;
    for (const auto id : {P::A0, P::A1, P::A2, P::A3, P::A4, P::A5, P::A6, P::A7, P::A8, P::A9, P::A10, P::JisB4,
                          P::JisB5, P::Letter, P::Legal, P::ExecutiveStandard, P::Tabloid})
        facts.papers.push_back(paper_of(P(id)));
    facts.usual.sheet = paper_of(P(P::A4));
    // This gives 150, 300, 600 and 1200.
    for (int dpi = least_dpi; dpi <= 2 * usual_dpi; dpi *= 2) facts.resolutions.push_back({dpi, dpi});
    return facts;
}

printer_facts queue_facts(const QPrinterInfo& queue) {
    if (queue.supportedPageSizes().isEmpty()) return pdf_facts(); // it has no driver, and tells nothing
    printer_facts facts;
    for (const QPageSize& page : queue.supportedPageSizes()) facts.papers.push_back(paper_of(page));
    for (const QString& tray : trays_of(queue.printerName())) facts.trays.push_back(from_qt(tray));
    for (const int dpi : queue.supportedResolutions())
        if (dpi >= least_dpi) facts.resolutions.push_back({dpi, dpi}); // Qt makes up 72 for one that names none
    // facts_of counts on this order when two are equally near to the usual one.
    std::ranges::sort(facts.resolutions, {}, &extent::width);
    facts.usual.sheet =
        paper_of(queue.defaultPageSize().isValid() ? queue.defaultPageSize() : QPageSize(QPageSize::A4));
    facts.usual.in_colour = queue.defaultColorMode() == QPrinter::Color;
    facts.usual.duplex = sides_of(queue.defaultDuplexMode());
    return facts;
}

QPageLayout layout_of(const print_settings& settings) {
    QPageLayout layout(to_page_size(settings.sheet),
                       settings.landscape ? QPageLayout::Landscape : QPageLayout::Portrait, {});
    // A file has no margins, for nothing keeps a PDF from being drawn up to its edge.
    if (!is_queue(settings.printer)) return layout;
    // Only a QPrinter for the queue knows how near to the edge it can print, and that depends on
    // the paper and on how it lies, so both are set before the margins are read.
    QPrinter queue(queue_of(settings.printer));
    queue.setPageSize(layout.pageSize());
    queue.setPageOrientation(layout.orientation());
    QPageLayout its_own = queue.pageLayout();
    // Margins are bare numbers in the units of their layout; without this they could be taken for
    // other lengths.
    its_own.setUnits(layout.units());
    layout.setMargins(its_own.minimumMargins());
    return layout;
}

std::optional<QString> replace_file(const QString& path, QFile& contents) {
    const std::unique_ptr<QFileDevice> file = file_to_replace(path);
    const QByteArray bytes = contents.readAll();
    // A short write or a failed commit counts as a fault just as a failed open does; nothing
    // returned means that all went well.
    if (file->open(QIODevice::WriteOnly) && file->write(bytes) == bytes.size() && commit(*file)) return {};
    return path + ": " + file->errorString();
}

// page() begins a page when it is first asked for one and gives the same canvas until end_page;
// the next call begins another. Without finish nothing leaves the draft, which goes with the job.
class pdf_job final : public print_job {
  public:
    pdf_job(const print_settings& settings, const QString& title)
        : settings(settings), path(QFileInfo(to_qt(settings.printer.file)).absoluteFilePath()) {
        printer.setOutputFormat(QPrinter::PdfFormat);
        // The temporary file has a name only once it is open. If that fails, is_sound says so and
        // start_print_job gives no job.
        if (draft.open()) printer.setOutputFileName(draft.fileName());
        printer.setDocName(title);
        printer.setResolution(settings.dpi.width);
    }
    bool is_sound() const { return draft.isOpen(); }

    canvas& page() override {
        if (!open_page) begin_page();
        return *open_page;
    }
    void end_page() override { open_page.reset(); }

    void change_settings(const print_settings& to) override {
        end_page();
        // A queue gets one set of options for the whole job, so copies, colour and the like stay
        // as they were at its start. A file has no such options, and each page may have settings
        // of its own.
        if (!is_queue(settings.printer)) settings = to;
        std::tie(settings.sheet, settings.tray, settings.landscape) = std::tie(to.sheet, to.tray, to.landscape);
    }

    std::optional<std::u32string> finish() override {
        end_page();
        // No page was ever begun, so there is nothing to send, and that is no fault.
        if (!painter.isActive()) return {};
        // Only this writes the end of the PDF, for which is_whole looks.
        painter.end();
        const std::optional<QString> fault = hand_over();
        return fault ? std::optional(from_qt(*fault)) : std::nullopt;
    }

  private:
    std::optional<QString> hand_over() {
        if (!is_whole()) return "The pages could not be written";
        if (is_queue(settings.printer)) return spool(draft.fileName(), printer.docName(), settings);
        return replace_file(path, draft);
    }

    print_settings settings;
    QString path; // the current folder may change
    QTemporaryFile draft;
    QPrinter printer;
    QPainter painter;
    // Members go in reverse order: the canvas before its painter, the painter before its printer,
    // and the draft after them all.
    std::unique_ptr<canvas> open_page;

    void begin_page() {
        // The layout has to be there before the page is begun, as it holds from the next page on.
        printer.setPageLayout(layout_of(settings));
        printer.setColorMode(settings.in_colour ? QPrinter::Color : QPrinter::GrayScale);
        // The first page starts the painter; later ones go on in the same document.
        painter.isActive() ? printer.newPage() : painter.begin(&printer);
        painter.setRenderHints(QPainter::LosslessImageRendering | QPainter::NonCosmeticBrushPatterns);
        const double dpi = printer.resolution(); // of the whole document
        // The drawing counts in dots of the settings, which may have changed since the document
        // began. At 600 dpi in the document and 300 in the settings the scale is 2.
        painter.setTransform(QTransform::fromScale(dpi / settings.dpi.width, dpi / settings.dpi.height));
        // How many dots make one of the screen's: 600 dpi give 6.25.
        open_page = draw_on_paper(painter, settings.dpi.width / screen_dpi);
    }

    bool is_whole() { // Qt doesn't tell of a full disk
        constexpr QByteArrayView last_line = "%%EOF";
        // The mark has 5 bytes and may have a line end after it, so the last 10 are read; a
        // shorter file is read from its start.
        draft.seek(std::max<qint64>(0, draft.size() - 2 * last_line.size()));
        // Going back to the start is part of the test, since replace_file reads from where this
        // leaves off.
        return draft.readAll().contains(last_line) && draft.seek(0);
    }
};

} // namespace

std::vector<std::u32string> printers() {
    QStringList names = QPrinterInfo::availablePrinterNames();
    // At 0 it is first already, and -1 means that there is no usual printer among them.
    if (const qsizetype usual = names.indexOf(QPrinterInfo::defaultPrinterName()); usual > 0) names.move(usual, 0);
    std::vector<std::u32string> all;
    for (const QString& name : names) all.push_back(from_qt(name));
    return all;
}

std::optional<printer_facts> facts_of(const printer_address& printer) {
    const QPrinterInfo queue = is_queue(printer) ? queue_of(printer) : QPrinterInfo();
    // No queue has this name any more, or none ever had.
    if (is_queue(printer) && queue.isNull()) return {};
    printer_facts facts = is_queue(printer) ? queue_facts(queue) : pdf_facts();
    if (facts.resolutions.empty()) facts.resolutions.push_back({usual_dpi, usual_dpi});
    facts.usual.printer = printer;
    // The nearest to 600, and the lower of two as near: of 300 and 900 it takes 300.
    facts.usual.dpi =
        std::ranges::min(facts.resolutions, {}, [](extent dpi) { return std::abs(dpi.width - usual_dpi); });
    return facts;
}

page_metrics measure_page(const print_settings& settings) {
    // What remains within the margins. A4 as a file at 600 dpi has 4961 by 7016 dots.
    const QSizeF size = layout_of(settings).paintRect(QPageLayout::Millimeter).size();
    const auto dots = [](double length, int dpi) { return qRound(length * dpi / millimetres_in_an_inch); };
    return {{dots(size.width(), settings.dpi.width), dots(size.height(), settings.dpi.height)},
            from_qt(size.toSize()),
            settings.dpi};
}

std::unique_ptr<print_job> start_print_job(const print_settings& settings, std::u32string_view title) {
    auto job = std::make_unique<pdf_job>(settings, to_qt(title));
    return job->is_sound() ? std::move(job) : nullptr;
}

void set_up(QPrinter& printer, const print_settings& as) {
    // settings_of tells a file from a queue by whether there is an output file name, so only one
    // of the two is set here.
    if (is_queue(as.printer))
        printer.setPrinterName(to_qt(as.printer.name));
    else
        printer.setOutputFileName(QFileInfo(to_qt(as.printer.file)).absoluteFilePath());
    printer.setPageSize(to_page_size(as.sheet));
    printer.setPageOrientation(as.landscape ? QPageLayout::Landscape : QPageLayout::Portrait);
    printer.setCopyCount(as.copies);
    printer.setCollateCopies(as.collate);
    printer.setColorMode(as.in_colour ? QPrinter::Color : QPrinter::GrayScale);
    printer.setDuplex(duplex_modes[int(as.duplex)]);
}

print_settings settings_of(const QPrinter& printer, const print_settings& before) {
    const printer_address chosen =
        printer.outputFileName().isEmpty()
            ? printer_address{from_qt(printer.printerName())}
            : printer_address{std::u32string(pdf_printer), from_qt(printer.outputFileName())};
    // The tray belongs to one printer and is dropped when another was chosen. The resolution isn't
    // read from the QPrinter but stays as it was.
    return {.printer = chosen,
            .sheet = paper_of(printer.pageLayout().pageSize()),
            .tray = chosen == before.printer ? before.tray : U"",
            .landscape = printer.pageLayout().orientation() == QPageLayout::Landscape,
            .collate = printer.collateCopies(),
            .in_colour = printer.colorMode() == QPrinter::Color,
            .copies = printer.copyCount(),
            .duplex = sides_of(printer.duplex()),
            .dpi = before.dpi};
}

} // namespace zalvor::qt
