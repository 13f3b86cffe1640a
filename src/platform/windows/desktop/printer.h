// Printers: the queues of the system's spooler, and one of our own that writes PDF files. They need Qt, but no display.
#pragma once

#include "platform/windows/desktop/dialog.h"
#include "platform/windows/drawing/canvas.h"

namespace zalvor {

constexpr std::u32string_view pdf_printer = U"PDF", usual_pdf_file = U"print.pdf";

struct printer_address {
    std::u32string name = {};
    std::u32string file = {}; // that pdf_printer writes; empty for a queue
    bool operator==(const printer_address&) const = default;
};

struct paper {
    std::u32string name = {}; // empty: it is known by its size alone
    extent size = {};         // upright, in tenths of a millimetre
    bool operator==(const paper&) const = default;
};

enum class sides { one, turned_on_long_edge, turned_on_short_edge };

struct print_settings {
    printer_address printer = {};
    paper sheet = {};
    std::u32string tray = {}; // empty: as the queue chooses
    bool landscape = false, collate = false, in_colour = true;
    int copies = 1;
    sides duplex = sides::one;
    extent dpi = {}; // a page's canvas counts in these dots
};

struct printer_facts {
    print_settings usual;
    std::vector<paper> papers;
    std::vector<std::u32string> trays;
    std::vector<extent> resolutions;
};

std::vector<std::u32string> os_printers(); // the queues; the default one is the first
printer_address os_printer_to_offer();     // the default one; without queues, that of PDF files
std::optional<printer_facts> os_printer_facts(const printer_address& printer); // nothing: there is no such printer

struct page_metrics { // of the part that can be printed on
    extent dots, millimetres, dpi;
};
page_metrics os_page_metrics(const print_settings& settings);

// Nothing reaches the printer before `finish`: a job that is dropped was never there. On paper, whatever is drawn
// covers what lies below it, whatever the raster operation.
class print_job {
  public:
    virtual ~print_job() = default;
    virtual canvas& page() = 0; // begins one if need be; good until it ends
    virtual void end_page() = 0;
    virtual void change_settings(const print_settings& to) = 0; // of the next pages. A queue heeds the paper alone
    virtual std::optional<std::u32string> finish() = 0;         // what went wrong. Without a page nothing is sent
};
std::unique_ptr<print_job> os_start_print_job(const print_settings& settings, std::u32string_view title); // or null

enum class print_span { all, selection, pages };

struct print_choice {
    print_settings settings;
    print_span span = print_span::all;
    int first_page = 1, last_page = 1;
    int highest_page = 0; // 0: the box offers no pages and no selection
};
dialog<print_choice> os_print_box(window_id owner, const print_choice& first);

} // namespace zalvor
