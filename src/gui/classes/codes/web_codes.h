// What an HTMLRenderer has, does and reports.
#pragma once

#include "gui/classes/gui_codes.h"

namespace zalvor {

namespace prop {
// These names are also in net_codes.h, in the same namespace, so a source file includes either
// that header or this one. The numbers in both must stay equal.
constexpr code html{7};
constexpr code url{22};
constexpr code as_child{446};
constexpr code intercepted_urls{447};
constexpr code cef_version{448};
constexpr code html_caption{449};
constexpr code allow_context_menu{452};
} // namespace prop

namespace gui_event {
constexpr number set_zoom_level{837};
constexpr number get_zoom_level{838};
constexpr number execute_javascript{839};
constexpr number http_request{840};
constexpr number web_socket_upgrade{841};
constexpr number web_socket_receive{842};
constexpr number web_socket_close{843};
constexpr number web_socket_error{844};
constexpr number print_to_pdf{845};
constexpr number do_popup{846};
// 847 rather than 845, which print_to_pdf holds; the other web socket events are 841 to 844.
constexpr number web_socket_send{847};
constexpr number select_certificate{848};
constexpr number show_dev_tools{849};
} // namespace gui_event

} // namespace zalvor
