/*
 * Carries out the methods called on an HTMLRenderer, and passes what callbacks answer to the
 * page's waiting questions. html_method picks the handler by the number of the call. The handlers
 * read their parameters through arguments, which moves on by one item with each read, so the order
 * of the reads is the order of the message. Some then call the page directly; the answers go to
 * the question that html_question_of finds behind the event's items.
 */
#include "gui/web/html_methods.h"

#include "gui/classes/codes/net_codes.h"
#include "gui/events/activation.h"
#include "gui/properties/values/html_values.h"
#include "gui/properties/values/value_readers.h"
#include "gui/web/html_events.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"

namespace zalvor {

namespace {

// What follows the object and the event in a message, read from left to right.
class arguments {
  public:
    // The object and the event are not counted: a message of 10 items has 8 arguments. A wrong
    // count is a LENGTH ERROR before anything is read or done.
    explicit arguments(const method_call& call, word fewest = 0, word most = INT32_MAX) : call_(call) {
        const word count = evt_message_length(call) - taken_;
        gui_require(count >= fewest && count <= most, err::length);
    }

    bool any_left() const { return taken_ < evt_message_length(call_); }
    // Speaks of the item read last, so it has to be asked before the next read replaces that item.
    bool was_text() const { return item_->is_character(); }

    std::string bytes() { return take_text() ? html_text_bytes(item_.value) : ""; }
    std::string utf8() { return take_text() ? pock_to_utf8(item_.get()) : ""; }
    std::string data() { return take_vector() ? html_data_bytes(item_) : ""; }
    std::string content() { return take_vector() ? html_content_bytes(item_) : ""; }

    // A missing argument gives `otherwise`, which is not checked against the range. Thus
    // choose_certificate and others can tell a default from what was given.
    int whole(int low, int high, int otherwise = 0) {
        return take_number() ? pock_require_numeric_singleton(item_.value, low, high, 0) : otherwise;
    }
    bool flag(bool otherwise) { return whole(false, true, otherwise); }
    // A missing number counts as the lowest one allowed.
    double number(double low, double high) {
        const double given = take_number() ? pock_first_to_float(item_) : low;
        gui_require(given >= low && given <= high);
        return given;
    }

  private:
    const method_call& call_;
    word taken_ = 2;
    temp_entry item_;

    // Items are counted from 1 and two are passed over, so the first read takes item 3. The count
    // moves on even when there is no such item.
    bool take() { return evt_message_item(call_, ++taken_, item_); }
    bool take_vector() {
        if (!take()) return false;
        gui_require_rank(item_.value, 0, 1);
        return true;
    }
    bool take_text() {
        if (!take_vector()) return false;
        gui_require(item_->is_character());
        return true;
    }
    bool take_number() {
        if (!take()) return false;
        gui_require(item_->is_numeric() && item_->rank() == 0);
        return true;
    }
};

// Headers that a callback has left as they came are the request's, and no part of the answer.
std::string unless_same(const std::string& given, const std::string& asked) { return given == asked ? "" : given; }

void respond_to_request(const method_call& call) {
    // The kind, the handled mark, the status, its text, the media type, the address, the headers
    // and the body make 8. The method and the question behind them are not read here.
    constexpr word up_to_the_body = 8;
    arguments given(call, up_to_the_body);
    given.bytes(); // the kind of request
    const bool is_handled = given.whole(0, INT32_MAX) != 0;
    // Initialisers in braces run from left to right, so the three reads follow the message. As
    // arguments of a call their order would be open.
    http_response response{
        .status = given.whole(0, INT32_MAX), .status_text = given.bytes(), .media_type = given.bytes()};
    given.bytes(); // the address
    const std::string headers = given.bytes();
    response.body = given.content();
    const auto asked = html_question_of<msg::page_request>(call);
    // Every argument has been read and checked by now, even if the callback did not handle the
    // request. An unhandled question is left open here and is refused when its last event goes.
    if (!asked || !is_handled) return;
    response.headers = unless_same(headers, asked->headers);
    asked->question->answer(response);
}

void accept_socket(const method_call& call) {
    constexpr word up_to_the_headers = 3;
    arguments given(call, up_to_the_headers);
    given.bytes(); // the socket
    given.bytes(); // the address
    const std::string headers = given.bytes();
    // Unchanged headers give an empty answer, the same one that raise gives when nothing is bound
    // to the event.
    if (const auto asked = html_question_of<msg::page_socket_asked>(call))
        asked->question->answer(unless_same(headers, asked->headers));
}

void choose_certificate(const method_call& call) {
    constexpr int none = -1;
    // A call without a number answers ¯1; any other whole number is passed on as it is.
    const int chosen = arguments(call).whole(INT32_MIN, INT32_MAX, none);
    auto asked = html_question_of<msg::page_certificate_asked>(call);
    // The event's own question comes first. A direct call of the method carries none, and then the
    // renderer's latest open question is answered.
    if (!asked) asked = html_open_certificate_question(call.object);
    if (asked) asked->question->answer(chosen);
}

void html_respond(const method_call& call) {
    call.number == gui_event::http_request ? respond_to_request(call) : accept_socket(call);
}

void html_websocket_send(const method_call& call, browser_page& page) {
    using enum socket_data;
    arguments given(call, 2);
    const std::string socket = given.bytes(), data = given.data();
    // Must come straight after data(), as was_text looks at the item read last. Characters are
    // sent as text and numbers as binary, unless a fourth argument says otherwise.
    const socket_data by_its_type = given.was_text() ? text : binary;
    // Read before the call below, because this argument stands before the type in the message.
    const bool is_last_part = given.flag(true);
    page.websocket_send(socket, data, socket_data(given.whole(int(text), int(binary), int(by_its_type))), is_last_part);
}

void html_websocket_close(const method_call& call, browser_page& page) {
    constexpr int highest_code = 134217727;
    arguments given(call, 1);
    const std::string socket = given.bytes();
    const int code = given.whole(0, highest_code);
    page.websocket_close(socket, code, given.data());
}

bool html_print_to_pdf(const method_call& call, browser_page& page) {
    // The path, header, footer, width, height, kind of margins and three flags are nine; the four
    // margins make 13.
    constexpr word most_arguments = 13;
    using kind = pdf_settings::margin_kind;
    arguments given(call, 1, most_arguments);
    const std::string path = given.utf8();
    gui_require(path.find('\0') == path.npos);
    given.utf8(); // a header and a footer, which the engine cannot print
    given.utf8();
    pdf_settings settings{.width = given.whole(0, INT32_MAX), .height = given.whole(0, INT32_MAX)};
    for (double& margin : settings.margins) margin = given.number(0, UINT32_MAX);
    settings.margins_are = kind(given.whole(int(kind::usual), int(kind::given)));
    settings.landscape = given.flag(false);
    settings.backgrounds = given.flag(true);
    // Signalled before the page is asked to print, so no file is begun.
    if (given.flag(false)) err_signal(err::nonce); // only the selection
    return page.PrintToPdf(path, settings);
}

void html_execute_javascript(const method_call& call, browser_page& page) {
    // A call without a script does nothing.
    if (arguments given(call); given.any_left()) page.executejavascript(given.utf8());
}

void html_show_devtools(const method_call& call, browser_page& page) {
    // Without an argument the tools are shown; 0 hides them, and any other number shows them.
    const bool shown = arguments(call).whole(INT32_MIN, INT32_MAX, true) != 0;
    page.showdevtools(shown);
    ide_flush_pending_gui_updates(); // the form of the page may still wait to be shown
}

held html_get_zoom(const browser_page& page) { return pock_from_float(page.getzoomlevel()); }

} // namespace

bool html_method(method_call& call, browser_page& page) {
    using namespace gui_event;
    constexpr word level_item = 3;
    switch (call.number) {
    // These numbers belong to events: the call brings the message as the callback left it, and
    // carrying it out means answering the page.
    case http_request:
    case web_socket_upgrade: html_respond(call); return true;
    case select_certificate: choose_certificate(call); return true;
    case web_socket_send: html_websocket_send(call, page); return call.answer(pock_from_int(0));
    case web_socket_close:
        // The same number is the event that tells of a closed socket. Only a call made by ⎕NQ asks
        // for closing; for the event itself there is nothing left to close.
        if (call.made_by_nq) html_websocket_close(call, page);
        return call.answer(pock_from_int(0));
    case print_to_pdf: return call.answer(pock_from_int(html_print_to_pdf(call, page)));
    case execute_javascript: html_execute_javascript(call, page); return true;
    case show_dev_tools: html_show_devtools(call, page); return true;
    case set_zoom_level: page.setzoomlevel(evt_message_float(call, level_item, 0)); return true;
    case get_zoom_level: return call.answer(html_get_zoom(page));
    default: return false;
    }
}

} // namespace zalvor
