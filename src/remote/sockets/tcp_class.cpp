#include "remote/sockets/tcp_class.h"

#include "gui/classes/codes/net_codes.h"
#include "gui/events/methods.h"
#include "gui/graphics/images/image_classes.h"
#include "gui/making/object_life.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/pockutil.h"
#include "remote/sockets/tcp_socket.h"

namespace zalvor {

namespace {

// The settings that a socket would have after these changes.
tcp_settings changed(const tcp_socket& socket, const gui_desc& changes) {
    tcp_settings wanted = socket.settings;
    std::bitset<prop::code_limit> codes;
    for (const prop::code code : tcp_properties) {
        codes[code] = changes.given(code);
        if (codes[code]) tcp_set_property(wanted, code, changes.value(code));
    }
    if (codes[prop::socket_number]) {
        if (!tcp_socket::holder_of(wanted.listener)) tcp_refuse(u"Invalid SocketNumber.");
        if (socket.state() == tcp_state::null) return wanted;
    }
    if (codes.none() && socket.state() != tcp_state::null) return wanted;
    tcp_validate_changes(wanted, codes, socket.settings, socket.state());
    tcp_socket trial;
    trial.settings = wanted;
    if (codes[prop::target_state] && !(socket.state() == tcp_state::null ? trial : socket).can_reach(wanted.target))
        tcp_refuse(u"TCPSocket - illegal change of state.");
    return wanted;
}

void realised(const creation& made) {
    const std::shared_ptr<tcp_socket> socket = tcp_socket::of(made.object);
    bool& keep_on_close = pock_object_record(made.object).settings.keep_on_close;
    const bool wanted = keep_on_close;
    if (made.given) {
        socket->settings = changed(*socket, *made.given);
        keep_on_close = true; // a socket that fails at once leaves the namespace to ⎕WC
    } else {
        for (const prop::code code : tcp_properties)
            if (const held value = gui_stored(made.object, code); value && code != prop::socket_number)
                tcp_set_property(socket->settings, code, value);
        tcp_validate_changes(socket->settings, {}, {}, tcp_state::null);
    }
    socket->tcp_create(made.object, !made.given);
    if (!gui_is_live(made.object)) gui_creation_failed(socket->latest_failure());
    if (made.given) keep_on_close = wanted;
}

// After a load a listener listens again and a client calls again, but a connection that was accepted is over.
void store(object_number object) {
    const std::shared_ptr<tcp_socket> socket = tcp_socket::of(object);
    const auto keep = [object](prop::code code, held owned) {
        temp_entry value{owned};
        gui_store(object, code, value);
    };
    if (socket->settings.given[prop::socket_number])
        for (const prop::code code : {prop::local_addr, prop::local_port, prop::socket_style, prop::encoding})
            keep(code, tcp_setting_value(socket->settings, code));
    if (socket->state() >= tcp_state::connected && socket->settings.target != tcp_state::client)
        keep(prop::target_state, tcp_state_name(tcp_state::closed));
}

void finish(object_number object, const gui_desc& changes) {
    const std::shared_ptr<tcp_socket> socket = tcp_socket::of(object);
    socket->settings = changed(*socket, changes);
    if (changes.given(prop::target_state)) socket->tcp_advance();
}

held tcp_get_property(const property_request& request) {
    const tcp_socket& socket = *tcp_socket::of(request.object);
    if (request.code == prop::current_state) return tcp_state_name(socket.state());
    if (request.code == prop::socket_number) return pock_from_int(socket.number());
    tcp_settings now = socket.settings;
    if (socket.state() > tcp_state::open || now.datagrams)
        static_cast<endpoint&>(now.local) = os_socket_local(socket.number()).value_or(now.local);
    return tcp_setting_value(now, request.code);
}

void tcp_send_method(tcp_socket& socket, const method_call& call) {
    enum : word { data_item = 3, address_item, port_item };
    const word length = evt_message_length(call);
    if (length != data_item && length != port_item) err_signal(err::length);
    temp_entry item;
    if (length == port_item && socket.settings.datagrams) {
        tcp_settings to;
        evt_message_item(call, address_item, item), tcp_set_property(to, prop::remote_addr, item.value);
        evt_message_item(call, port_item, item), tcp_set_property(to, prop::remote_port, item.value);
        static_cast<endpoint&>(socket.settings.remote) = to.remote;
    }
    evt_message_item(call, data_item, item);
    std::vector<std::uint8_t> made;
    socket.tcp_queue_bytes(tcp_encode(socket.settings, item, made));
}

held tcp_send_picture(tcp_socket& socket, const method_call& call) {
    enum : word { bitmap_item = 3, format_item };
    const object_number bitmap = evt_message_item_object(call, bitmap_item);
    gui_require(gui_is(bitmap, gui_class::bitmap));
    std::u32string format = U"GIF";
    if (temp_entry item; evt_message_item(call, format_item, item)) {
        gui_require(item->is_character());
        gui_require_rank(item.value, 0, 1);
        format = pock_to_u32(item.get());
    }
    gui_require(format == U"GIF" || format == U"PNG");
    if (socket.settings.style != tcp_style::raw) tcp_refuse(u"Illegal socket style.", err::nonce);
    const std::string bytes =
        img_encode_bitmap(bitmap, format == U"PNG" ? picture_encoding::png : picture_encoding::gif);
    socket.tcp_queue_bytes({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
    return pock_from_u64(bytes.size());
}

held tcp_get_host_id(const tcp_socket& socket) {
    const std::optional<endpoint> own =
        socket.state() == tcp_state::connected ? os_socket_local(socket.number()) : std::nullopt;
    return pock_from_bytes(os_dotted_address(own ? own->address : os_own_address()));
}

bool method(method_call& call) {
    const std::shared_ptr<tcp_socket> socket = tcp_socket::of(call.object);
    switch (call.number) {
    case gui_event::tcp_send: tcp_send_method(*socket, call); return true;
    case gui_event::tcp_send_picture: return call.answer(tcp_send_picture(*socket, call));
    case gui_event::tcp_get_host_id: return call.answer(tcp_get_host_id(*socket));
    case gui_event::tcp_close: pock_close_object(call.object); return true;
    case gui_event::tcp_accept:
        if (!call.made_by_nq) socket->drop_listener();
        return true;
    case gui_event::tcp_error:
        if (!call.made_by_nq && !socket->holds_listener()) socket->end_object();
        return true;
    default: return false;
    }
}

} // namespace

const class_routines tcp_routines{
    .judge =
        [](prop::code code, held value) {
            tcp_settings alone;
            tcp_set_property(alone, code, value);
        },
    .prepare = [](gui_desc& given) { changed({}, given); },
    .realised = realised,
    .check = [](const property_change& change) { changed(*tcp_socket::of(change.object), change.given); },
    .finish = finish,
    .store = store,
    .tick_taken = [](object_number object) { tcp_socket::of(object)->resume_receiving(); },
    .tick_lost = [](object_number object) { tcp_socket::of(object)->renew_received(); },
    .destroy = [](object_number object) { tcp_socket::of(object)->tcp_destroy(); },
    .get = tcp_get_property,
    .method = method,
};

} // namespace zalvor
