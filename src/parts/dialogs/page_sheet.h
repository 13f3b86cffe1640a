// A dialog with pages behind tabs, and the buttons OK, Cancel, Apply and Help, for windows without objects.
//
//     sheet_open({.title = U"Options", .owner = frame, .page_size = {420, 300},
//                 .pages = {{.title = U"&Editor", .create = make_editor_page, .apply = keep_editor_page}, …}});
//
// A page is a plain window, made when it is first turned to. Its keys are guided (guided_keys.h).
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

struct sheet_page {
    std::u32string title;                             // & marks its letter
    std::function<window_id(window_id sheet)> create; // a child of the sheet, which places it
    std::function<bool()> apply = {}; // what was changed on it takes effect. False: it can't; the sheet turns to it
    std::function<void()> help = {};
};

struct page_sheet_plan {
    std::u32string title;
    window_id owner = window_id::none;
    extent page_size; // that the largest page needs
    std::vector<sheet_page> pages;
    int first = 0; // the page that shows at first
    bool has_apply = true;
    std::u32string ok_text = {};         // empty: the usual one
    std::function<void()> accepted = {}; // by OK, when all pages have been applied
    std::function<void()> closed = {};
};

window_id sheet_open(page_sheet_plan plan); // returns at once. It is closed by destroying it
void sheet_turn_to(window_id sheet, int page);
int sheet_current_page(window_id sheet);
window_id sheet_page_window(window_id sheet, int page); // none: it has not been made yet
void sheet_note_change(window_id in_page);              // the user has changed something there: Apply and OK keep it

} // namespace zalvor
