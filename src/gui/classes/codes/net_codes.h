// What sockets and an HTMLRenderer have, do and report.
#pragma once

#include "gui/classes/gui_codes.h"

namespace zalvor {

namespace prop {
// web_codes.h declares this name and others below again in the same namespace. A source file can
// include one of the two headers but not both, and a number changed here must be changed there
// too.
constexpr code html{7};
constexpr code url{22};
constexpr code port{57};
constexpr code local_addr{73};
constexpr code local_port{74};
constexpr code remote_addr{75};
constexpr code remote_port{76};
constexpr code socket_style{77};
// The four names follow the order of the four properties from local_addr on, each seven higher:
// local_addr is 73 and its name 80, remote_port is 76 and its name 83.
constexpr code local_addr_name{80};
constexpr code local_port_name{81};
constexpr code remote_addr_name{82};
constexpr code remote_port_name{83};
constexpr code socket_type{315};
constexpr code socket_number{316};
constexpr code current_state{317};
constexpr code target_state{318};
constexpr code encoding{436};
constexpr code as_child{446};
constexpr code intercepted_urls{447};
constexpr code cef_version{448};
constexpr code html_caption{449};
// Not 450, which follows html_caption, because fire_once in session_codes.h has that number and
// corner_title_b_col in grid_codes.h has 451.
constexpr code allow_context_menu{452};
} // namespace prop

namespace gui_event {
constexpr number tcp_error{370};
constexpr number tcp_accept{371};
constexpr number tcp_connect{372};
constexpr number tcp_recv{373};
constexpr number tcp_close{374};
constexpr number tcp_send{375};
constexpr number tcp_get_host_id{376};
constexpr number tcp_got_addr{377};
constexpr number tcp_got_port{378};
constexpr number tcp_ready{379};
constexpr number tcp_send_picture{380};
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
// Sending stands apart from the other web socket events, 841 to 844, because 845 and 846 are
// print_to_pdf and do_popup.
constexpr number web_socket_send{847};
constexpr number select_certificate{848};
constexpr number show_dev_tools{849};
} // namespace gui_event

} // namespace zalvor
