// Web pages. The engine lies in a shared object of its own, platform/web/, which need not be there. A window of the
// kind `browser` is a place for a page, and gets the page's messages; they are all posted. Texts are UTF-8.
#pragma once

#include "platform/windows/controls/controls.h"
#include "platform/windows/pump.h"

#include <array>

namespace zalvor {

// Where a page given as HTML lies. It is on no network: whatever else is asked of this site is intercepted.
constexpr std::string_view browser_home = "http://zalvor/";

struct url_rule {
    std::string pattern; // with * and ?
    bool intercepted;    // or else left to the network
};

struct http_response {
    int status = 0;
    std::string status_text = {}, media_type = {}, headers = {}, body = {};
};

struct certificate {
    struct principal {
        std::string common_name, display_name, country_name;
    };
    principal subject, issuer;
    std::string serial_number, encoded; // bytes
};

// The page waits for the answer. Only the first counts; a question that is dropped without one is refused.
template <class Answer> class browser_question {
  public:
    virtual ~browser_question() = default;
    virtual void answer(const Answer& given) = 0;
};
using request_question = browser_question<http_response>;
using upgrade_question = browser_question<std::string>; // accepts, with these headers
using certificate_question = browser_question<int>;     // its position; one that is not there is none

enum class socket_data { text = 1, binary = 2 };

// clang-format off
namespace msg {
struct page_request { std::string url, method, headers, body; std::shared_ptr<request_question> question; };
struct page_socket_asked { std::string socket, url, headers, protocols; std::shared_ptr<upgrade_question> question; };
struct page_socket_data { std::string socket, data; socket_data is; };
struct page_socket_closed { std::string socket; int code; std::string reason; };
struct page_socket_failed { std::string socket, reason; };
struct page_certificate_asked {
    std::string host; int port; std::vector<certificate> choice; std::shared_ptr<certificate_question> question;
};
struct page_popup_asked { std::string url; std::optional<rect> place; bool by_user, as_dialog; };
struct page_titled { std::string title; };
struct page_close_asked {};

// Keys and the mouse go straight to the page, unless earlier input still waits: then they wait behind it, like those of
// any other control. The window is told of each key and press first, and may keep a key from the page.
struct earlier_input_waits {}; // other than 0: some does
struct page_key { key code; shift_state shift; }; // other than 0: the page doesn't get it
struct page_pressed {};
struct page_tabbed_out { bool forward; }; // other than 0: the focus has gone elsewhere
} // namespace msg
// clang-format on

struct pdf_settings {
    enum class margin_kind { usual, none, least, given };
    int width = 0, height = 0;          // of the paper, in micrometres; without both it is A4
    std::array<double, 4> margins = {}; // top, right, bottom, left, in millimetres
    margin_kind margins_are = margin_kind::usual;
    bool landscape = false, backgrounds = true;
};

// Scripts and printing wait until what was last asked for has been loaded. A page stays as it is until it has been
// printed: other pages, and scripts, wait for that.
class browser_page {
  public:
    virtual ~browser_page() = default;
    virtual void window_seturl(const std::string& url) = 0;
    virtual void window_sethtml(const std::string& bytes) = 0;
    virtual void set_intercept_maps(const std::vector<url_rule>& rules) = 0; // the first that matches decides
    virtual void allowcontextmenu(bool allowed) = 0;
    virtual void setzoomlevel(double level) = 0; // each step is a fifth larger
    virtual double getzoomlevel() const = 0;
    virtual void executejavascript(const std::string& script) = 0;
    virtual void showdevtools(bool shown) = 0;
    virtual bool PrintToPdf(const std::string& path, const pdf_settings& settings) = 0; // it appears when it is whole
    virtual bool prints_before_it_goes() = 0; // from now on nobody answers what it asks

    // Nothing for a socket that is not there.
    virtual void websocket_send(const std::string& socket, const std::string& data, socket_data is,
                                bool is_last_part) = 0;
    virtual void websocket_close(const std::string& socket, int code, const std::string& reason) = 0;
};

// The control of a `browser` window, as the engine needs it.
class browser_site : public stock_control {
  public:
    virtual void* toolkit_widget() = 0;
    virtual std::function<void(queued_message)> mailer() = 0; // posts to its window, also when that has gone
};

class browser_engine {
  public:
    virtual std::unique_ptr<browser_page> connect_to_page(browser_site& site) = 0; // null: it could not be made
    virtual std::array<int, 6> get_version() = 0; // two numbers of the engine's own, and four of its renderer

  protected:
    ~browser_engine() = default;
};

struct engine_start {
    browser_engine* engine = nullptr;
    std::string_view hindrance = {}; // why there is none
};

// Once it has been tried, the answer stands. Call it only where windows can be made.
engine_start html_engine_start(const std::vector<std::string>& switches);

// The one function that libzalvor-web.so exports.
extern "C" void zalvor_open_browser(const std::vector<std::string>& switches, engine_start& outcome);

} // namespace zalvor
