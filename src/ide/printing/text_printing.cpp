/*
 * Prints texts on paper, from the user's choice of options to the last page. Each entry function
 * hands a reader to print_after_asking, which shows the options, runs the reader, gets the
 * printer's settings and calls print. There the sheet is measured in character cells, the texts
 * are laid out into pages, and a page_painter draws one page after another. The options are looked
 * up again after their sheet has closed, so a reader that depends on them must run after it.
 */
#include "ide/printing/text_printing.h"

#include "codes/err.h"
#include "gui/events/box_waiting.h"
#include "ide/colours/schemes.h"
#include "ide/dialogs/dialog_table.h"
#include "ide/options/option_sheet.h"
#include "ide/options/printer_choice.h"
#include "ide/printing/page_layout.h"
#include "ide/session/current_text.h"
#include "ide/session/session_window.h"
#include "ide/workspace_view/name_facts.h"
#include "ide/workspace_view/workspace_view.h"
#include "platform/windows/window.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"
#include "session/colouring/colour_codes.h"
#include "session/log/session_log.h"
#include "spaces/sysvars/quadvar.h"

#include <ctime>

namespace zalvor {

namespace {

const std::u32string error_caption = std::u32string(product_name) + U" Printing Error";
// True while print runs. The progress window pumps messages, so a second print command can arrive
// in the middle of a job. It is cleared after err_guard has returned, so an error does not leave
// it set.
bool is_printing = false;

// ---- the options, as they are when a job begins

bool is_on(std::string_view option) { return cfg_get_int("Printing\\" + std::string(option), 0) != 0; }
std::u32string text_of(std::string_view option) {
    return utf32_from_utf8(cfg_get_text("Printing\\" + std::string(option)));
}

// In inches. Printers leave a margin themselves; a file that stands for paper has none.
double margin(std::string_view side, const print_settings& settings) {
    // With MarginCM on, 5.08 is 5.08 / 2.54 = 2 inches. A text that does not begin with a number
    // counts as 0, which is what atof gives, and a negative margin is raised to 0.
    constexpr double centimetres_to_the_inch = 2.54, usual_in_files = 0.6;
    if (!is_on("UseMargins")) return settings.printer.file.empty() ? 0 : usual_in_files;
    const double given = std::atof(utf8_from_utf32(text_of("Margin" + std::string(side))).c_str());
    return std::max(0.0, is_on("MarginCM") ? given / centimetres_to_the_inch : given);
}

std::u32string heading(std::string_view box, std::string_view text) { return is_on(box) ? text_of(text) : U""; }

// The text goes before the number of blanks. The clamp keeps a negative number from turning into a
// huge size_t.
std::u32string lead_of_continuations() {
    if (is_on("WrapWithText")) return text_of("WrapLeadText");
    return std::u32string(std::size_t(std::clamp(cfg_get_int("Printing\\WrapLeadSpaces", 0), 0, 1000)), U' ');
}

// The selection goes before the session when both are on.
printed_part chosen_part() {
    if (is_on("PrintSelText")) return printed_part::selection;
    return is_on("PrintThisLog") ? printed_part::this_session : printed_part::whole;
}

std::u32string separator_before(const printed_text& text) {
    switch (text.kind) {
    case printed_kind::function: return heading("DoSepFn", "SepFnText");
    case printed_kind::variable: return heading("DoSepVar", "SepVarText");
    default: return heading("DoSepOther", "SepOtherText");
    }
}

// ---- a sheet of paper, measured in its dots

struct sheet {
    rect area; // between the margins
    extent cell;
    font face;

    // Inches become whole dots: 0.5 at 600 dots to the inch is 300. Across and down each use their
    // own resolution, as the two may differ. Without a font, cell keeps its initial value.
    explicit sheet(const print_settings& settings) {
        const page_metrics page = os_page_metrics(settings);
        const auto across = [&](std::string_view side) { return int(margin(side, settings) * page.dpi.width); };
        const auto down = [&](std::string_view side) { return int(margin(side, settings) * page.dpi.height); };
        area = {across("Left"), down("Top"), page.dots.width - across("Right"), page.dots.height - down("Bottom")};
        face = sprn_font(page.dpi.height);
        if (face) cell = {face->width(U"0"), face->metrics().height};
    }
    // Counts whole cells: 4810 dots with cells of 60 make 80 columns, and 10 dots stay empty. The
    // divisor is at least 1, so a cell without width does not divide by zero.
    int columns() const { return area.width() / std::max(1, cell.width); }
    int rows() const { return area.height() / std::max(1, cell.height); }
    point corner(int row, int column) const { return {area.left + column * cell.width, area.top + row * cell.height}; }
};

struct headings {
    std::u32string top, bottom;
    print_facts facts;
    int top_rows() const { return top.empty() ? 0 : int(sprn_expand_text(top, facts).size()); }
    int bottom_rows() const { return bottom.empty() ? 0 : int(sprn_expand_text(bottom, facts).size()); }
};

// Fills in what depends on the text and the clock, but leaves page and pages to print. It runs
// again for each page, so the print time is that of the page, not of the job's start.
void know(print_facts& facts, const printed_text& of) {
    constexpr date_shape date_only{.has_time = false};
    // The time is what follows the date in the full text: if the date takes 10 characters, one
    // more divides them and the time starts at index 11. If nothing follows, the time is empty.
    const auto time_part = [&](std::int64_t moment) {
        const std::size_t date = objlist_date_text(moment, date_only).size();
        const std::u32string all = objlist_date_text(moment);
        return date + 1 < all.size() ? all.substr(date + 1) : U"";
    };
    const std::int64_t now = std::time(nullptr);
    facts.workspace = sysfn_wsid_text();
    facts.object = of.name;
    facts.space = of.space.empty() ? U"#" : of.space;
    facts.author = of.author;
    facts.print_date = objlist_date_text(now, date_only);
    facts.print_time = time_part(now);
    facts.fix_date = objlist_date_text(of.fixed_at, date_only);
    facts.fix_time = time_part(of.fixed_at);
}

// ---- drawing

class page_painter {
    canvas& on_;
    const sheet& on_sheet_;
    const page_plan& plan_;
    const std::u32string& lead_;
    const colour_set* const colours_; // null: black on white

    // Each character gets a cell of the same width, so that columns line up. The ground is filled
    // first, or it would cover the characters; white needs no filling on paper.
    void draw(int row, int column, std::u32string_view text, const class_colours& look = {}) const {
        const point corner = on_sheet_.corner(row, column);
        const extent size{int(text.size()) * on_sheet_.cell.width, on_sheet_.cell.height};
        if (look.ground != colours::white) on_.fill(rect::at(corner, size), look.ground);
        on_.cells(corner, text, on_sheet_.cell.width, {on_sheet_.face, look.ink});
    }

    void draw_coloured(int row, int column, const page_row& shown) const {
        const printed_line& line = shown.of->lines[std::size_t(shown.line)];
        const std::size_t first = std::size_t(shown.part.from), count = std::size_t(shown.part.to) - first;
        const std::u32string_view text = std::u32string_view(line.text).substr(first, count);
        if (!colours_) return draw(row, column, text);
        // One class for each character of the piece. Neighbours of one class are drawn together:
        // classes A A B give the runs 0 to 2 and 2 to 3. Each run has at least one character, so
        // the loop moves on.
        std::vector<colour_class> classes(count, shown.of->rest);
        if (!line.codes.empty()) classes = sess_colour_map_line(line.codes, first, count, shown.of->rest);
        for (std::size_t start = 0, end; start < count; start = end) {
            for (end = start + 1; end < count && classes[end] == classes[start];) ++end;
            draw(row, column + int(start), text.substr(start, end - start), (*colours_)[classes[start]]);
        }
    }

  public:
    page_painter(canvas& on, const sheet& sheet, const page_plan& plan, const std::u32string& lead,
                 const colour_set* colours)
        : on_(on), on_sheet_(sheet), plan_(plan), lead_(lead), colours_(colours) {}

    void heading_lines(const std::vector<heading_line>& lines, int row) const {
        const int columns = on_sheet_.columns();
        for (const heading_line& line : lines) {
            draw(row, 0, std::u32string_view(line.left).substr(0, std::size_t(columns)));
            // The right text ends at the last column: with 80 columns, 12 characters start at
            // column 68. A longer one than the page keeps its beginning.
            const int width = std::min(columns, int(line.right.size()));
            draw(row, columns - width, std::u32string_view(line.right).substr(0, std::size_t(width)));
            const int middle = on_sheet_.corner(row, 0).y + on_sheet_.cell.height / 2;
            if (line.is_ruled)
                on_.line({on_sheet_.area.left, middle}, {on_sheet_.area.right, middle}, {colours::black});
            ++row;
        }
    }

    void body_row(const page_row& shown, int row) const {
        if (shown.line == page_row::of_separator) return heading_lines({shown.separator}, row);
        int column = 0;
        if (sprn_has_numbers(plan_, *shown.of)) {
            // A continuation gets no number, but its column still moves by number_width, so that
            // it stays in line with the row above. With first_number 0 the third line is [2].
            const int number = shown.of->first_number + shown.line;
            if (!shown.goes_on()) draw(row, 0, U"[" + utf32_digits(number) + U"]");
            column += number_width;
        }
        if (shown.goes_on()) {
            draw(row, column, lead_);
            column += int(lead_.size());
        }
        draw_coloured(row, column, shown);
    }
};

// ---- a job

class progress_window {
    enum : int { text = 10 };
    window_id window_;

  public:
    progress_window() {
        constexpr int characters = 40, lines = 2;
        window_ = dlg_open(swin_session_frame(),
                           {.title = U"Printing",
                            .contents = item::column({item::of(item_kind::label, text, U"\n").sized(characters, lines),
                                                      item::buttons({item::cancel()})})});
    }
    ~progress_window() { os_destroy_window(window_); }
    progress_window(const progress_window&) = delete;

    bool tells(const std::u32string& now) { // false: the user has had enough
        // If the window could not be opened, printing goes on without it. Otherwise the pumped
        // messages let Cancel be heard, and a window that has gone by then ends the job.
        if (window_ == window_id::none) return true;
        dlg_set_text(window_, text, now);
        evt_pump_pending_messages();
        return os_is_window(window_);
    }
};

void complain(std::u32string_view caption, std::u32string_view text) {
    dlg_message_box(swin_session_frame(),
                    {.caption = std::u32string(caption), .text = std::u32string(text), .icon = box_icon::warning});
}

// The layout comes before the job: texts that give no pages start none, and the number of pages is
// known when the first heading is drawn. The separated texts point into texts, which must stay
// unchanged until the end.
void print(const std::vector<printed_text>& texts, const print_settings& settings) {
    const sheet paper(settings);
    const std::u32string lead = lead_of_continuations();
    headings around{heading("DoHeader", "HeaderText"), heading("DoFooter", "FooterText"), {}};
    // The body gets what the headings leave: 60 rows with 2 above and 1 below leave 57. A lead as
    // wide as the page leaves no room for continuations.
    const page_plan plan{.columns = paper.columns(),
                         .rows = paper.rows() - around.top_rows() - around.bottom_rows(),
                         .lead = int(std::min(lead.size(), std::size_t(paper.columns()))),
                         .numbers_functions = is_on("LineNumsFns"),
                         .numbers_others = is_on("LineNumsVars")};
    std::vector<separated_text> separated;
    for (const printed_text& text : texts) {
        know(around.facts, text);
        const std::u32string separator = texts.size() > 1 ? separator_before(text) : U"";
        separated.push_back(
            {separator.empty() ? std::vector<heading_line>{} : sprn_expand_text(separator, around.facts), &text});
    }
    const std::vector<printed_page> pages = sprn_layout(separated, plan);
    if (pages.empty()) return complain(error_caption, U"Unable to print using the current print settings.");

    const std::unique_ptr<print_job> job = os_start_print_job(settings, texts.front().name);
    if (!job) return complain(U"Printer Error", U"Cannot print object.");
    const colour_set* const colours = is_on("InColour") ? &ide_colours(colours_for::printing) : nullptr;
    progress_window progress;
    around.facts.pages = int(pages.size());
    for (std::size_t i = 0; i < pages.size(); ++i) {
        // The headings tell of the text in the page's first row, even if another begins further
        // down. A page without rows takes the first text instead, as it has no front row to ask.
        const printed_text& shown = pages[i].empty() ? texts.front() : *pages[i].front().of;
        // Returning drops the job, and nothing is printed.
        if (!progress.tells(U"Printing " + shown.name + U"\nPage " + utf32_digits(i + 1) + U" of " +
                            utf32_digits(pages.size())))
            return;
        know(around.facts, shown);
        around.facts.page = int(i) + 1;
        const page_painter painter(job->page(), paper, plan, lead, colours);
        const int top = around.top_rows();
        if (top > 0) painter.heading_lines(sprn_expand_text(around.top, around.facts), 0);
        for (std::size_t row = 0; row < pages[i].size(); ++row) painter.body_row(pages[i][row], top + int(row));
        // The footer sits on the last rows, not right under the text: with 60 rows and 2 of footer
        // it starts at row 58.
        if (const int bottom = around.bottom_rows(); bottom > 0)
            painter.heading_lines(sprn_expand_text(around.bottom, around.facts), paper.rows() - bottom);
        job->end_page();
    }
    if (const std::optional<std::u32string> fault = job->finish()) complain(U"Printer Error", *fault);
}

// The texts are read once the user has said what he wants of them.
template <class Read> void print_after_asking(sheet_mode how, bool has_selection, Read read) {
    if (is_printing) return complain(product_title, std::u32string(product_name) + U" is already printing");
    if (!cfg_sheet_show(how, swin_session_frame(), has_selection)) return;
    // err_guard turns an error in reading or printing into its number, so the flag is cleared
    // below before the user is told. An interrupt passes without a message.
    const std::uint32_t error = err_guard([&] {
        const std::vector<printed_text> texts = read();
        if (texts.empty()) return;
        const std::optional<print_settings> settings = sprn_chosen_printer(texts.front().name);
        if (!settings) return;
        is_printing = true;
        print(texts, *settings);
    });
    is_printing = false;
    if (error == err::ws_full)
        complain(error_caption, U"There is not enough free workspace to complete this operation.\nPlease free some "
                                U"workspace and retry");
    else if (error != 0 && error != err::interrupt)
        complain(error_caption, U"An unexpected error occurred during this operation.");
}

void sprn_print_log() {
    const bool has_selection = !sess_log()->text.selection.empty();
    // The reader calls chosen_part once the sheet has closed, so it sees what the user has just
    // ticked.
    print_after_asking(sheet_mode::print_session, has_selection,
                       [] { return std::vector{sprn_log_text(chosen_part())}; });
}

} // namespace

void sprn_print_window() {
    document* const shown = swin_current_document();
    if (!shown) return sprn_print_log();
    // The id is kept rather than the pointer, because the document may be closed while the sheet
    // is open. If the id then finds nothing, the reader returns no texts and nothing is printed.
    print_after_asking(sheet_mode::print_one, !shown->text.selection.empty(), [id = shown->id] {
        document* const still = ed_window_by_id(id);
        return still ? std::vector{sprn_document_text(*still, chosen_part())} : std::vector<printed_text>{};
    });
}

void sprn_print_object_at_cursor() {
    const std::u32string name = swin_name_at_cursor();
    if (name.empty()) return complain(product_title, U"Cursor does not select an object");
    print_after_asking(sheet_mode::print_one, false, [&] {
        std::vector<printed_text> texts;
        if (auto text = sprn_object_text(utf16_from_utf32(name)))
            texts.push_back(std::move(*text));
        else
            complain(U"Invalid object", U"Cannot print object " + name + U".");
        return texts;
    });
}

void sprn_print_objects(std::span<const std::u16string> names) {
    print_after_asking(sheet_mode::print_objects, false, [&] {
        std::vector<printed_text> texts;
        for (const std::u16string& name : names) {
            std::optional<printed_text> text = sprn_object_text(name);
            // An object that cannot be printed does not stop the others: a line in its place says
            // so. Its kind stays other, which decides its separator.
            if (!text) text = printed_text{.name = utf32_from_utf16(name), .lines = {{U"  (Cannot print object.)  "}}};
            texts.push_back(std::move(*text));
        }
        return texts;
    });
}

} // namespace zalvor
