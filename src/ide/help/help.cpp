/*
 * Turns a word or a page's name into an address and gives it to the desktop to open. A word is
 * sought among the topics first; if it has none, a user command goes to its own setting, another
 * word to the web address that the user has set, and what remains to the start page. These ways
 * meet in open(), which warns if nothing can be shown; the mail to support goes past it.
 */
#include "ide/help/help.h"

#include "ide/help/help_topics.h"
#include "ide/session/current_text.h"
#include "ide/session/session_window.h"
#include "ide/source/links.h"
#include "parts/dialogs/message_boxes.h"
#include "runtime/exits.h"
#include "runtime/files/temporary_file.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/session_options.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"

namespace zalvor {

namespace {

// Desktops drop the heading from the address of a file, so the browser gets a page that leads to the right one.
std::optional<temporary_file> leading_page;

void forget_leading_page() { leading_page.reset(); }

std::string page_leading_to(const std::string& location) {
    if (!location.starts_with("file://") || location.find('#') == location.npos) return location;
    rt_on_exit(forget_leading_page);
    // The browser reads the page after this call has ended, so the file is kept until the next
    // such page replaces it or the program exits.
    leading_page.emplace("zalvor_help", ".html");
    const std::string page =
        "<!DOCTYPE html>\n<html>\n<meta charset=utf-8>\n<meta http-equiv=Refresh content=\"0; url=" + location +
        "\">\n<body>\n</body>\n</html>\n";
    const bool is_written = *leading_page && os_write_at(leading_page->file(), page.data(), page.size(), 0);
    return is_written ? "file://" + leading_page->path() : location;
}

void open(const std::string& location) {
    const auto tell = [location] {
        dlg_message_box(swin_session_frame(),
                        {.caption = product_title,
                         .text = location.empty() ? U"The help pages are missing."
                                                  : U"No program opens " + utf32_from_utf8(location),
                         .icon = box_icon::warning});
    };
    // An empty location means that there are no pages: then no program is asked, and the message
    // says so.
    if (location.empty() || !ide_open_link(utf32_from_utf8(page_leading_to(location)), tell)) tell();
}

// %s stands for the word.
void win_external_help(const std::u32string& word) {
    std::string address = cfg_get_text("ExternalHelpURL");
    if (const std::size_t at = address.find("%s"); at != address.npos)
        address.replace(at, 2, ide_percent_encoded(word));
    open(address);
}

void win_user_command_help(const std::u32string& command) {
    const std::string place = cfg_get_text("UserCommands\\" + utf8_from_utf32(command) + "\\Help");
    // Without a slash the setting is neither a path nor an address; that covers a command that has
    // no setting.
    if (place.find('/') == place.npos) return;
    open(place.find("://") == place.npos ? "file://" + place : place);
}

} // namespace

void win_show_help_for(const std::u32string& word) {
    if (const help_topic* const topic = win_help_topic(word)) return open(win_help_location(topic->page));
    if (word.starts_with(U']')) return win_user_command_help(word.substr(1));
    // The test against 0x80 must come first: isalpha is undefined for values beyond an unsigned
    // char, which APL symbols have.
    const bool is_word = !word.empty() && word[0] < 0x80 && std::isalpha(int(word[0]));
    const bool asks_elsewhere = is_word && cfg_options.use_external_help && !cfg_get_text("ExternalHelpURL").empty();
    asks_elsewhere ? win_external_help(word) : win_show_help_page(help_start_page);
}

void win_show_help_page(std::string_view page) { open(win_help_location(page)); }

std::u32string swin_word_at_cursor() {
    const edited_text& text = swin_current_text();
    return win_help_word(text.lines.text(text.cursor.line), std::size_t(text.cursor.column));
}

void win_help_at_cursor() { win_show_help_for(swin_word_at_cursor()); }

bool swin_has_address(std::string_view setting) { return !cfg_get_text(setting).empty(); }

void swin_open_web_site(std::string_view setting) { open("http://" + cfg_get_text(setting)); }

void swin_write_to_support() { ide_open_link(U"mailto:" + utf32_from_utf8(cfg_get_text("ZalvorEmailAddress"))); }

} // namespace zalvor
