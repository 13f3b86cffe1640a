/*
 * Turns what a page tells and asks into events of its HTMLRenderer, and finds the question again
 * when an answer comes. html_raise_event shields raise from errors; raise picks the event by the
 * type of the message, builds its items and hands them to signal, which raises the event at once
 * or queues it. A question goes in as the last item, wrapped as a resource, and html_question_of
 * looks for it in that same place. The renderer also keeps a weak pointer to its latest
 * certificate question, so that a method call without the event can still answer it.
 */
#include "gui/web/html_events.h"

#include "gui/classes/codes/net_codes.h"
#include "gui/events/activation.h"
#include "gui/events/signalling.h"
#include "memory/heap/resources.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "spaces/space.h"
#include "spaces/symtab.h"

#include <any>

namespace zalvor {

namespace {

using latest_certificate_question = std::weak_ptr<const msg::page_certificate_asked>;

// Makers of a message's items.
auto text(std::string_view bytes) {
    // The lambda copies the view and not the bytes, so it has to run while the message or string
    // behind them still exists.
    return [=] { return pock_from_bytes(bytes); };
}
auto decoded(std::string_view utf8) {
    return [=] { return pock_from_utf8(utf8); };
}
auto whole(int value) {
    return [=] { return pock_from_int(value); };
}
// The bytes are taken as signed numbers: 255 in a serial number reaches APL as ¯1.
auto integers(std::string_view bytes) {
    return [=] { return pock_from_vector(element_type::int8, bytes.data(), bytes.size()); };
}
// The std::any holds exactly a shared_ptr<const M>. html_question_of casts back to that type, so
// the two must change together.
template <class M> auto question(std::shared_ptr<const M> asked) {
    return [=] {
        temp_entry no_description;
        return rt_res_new(resource_kind::page_question, no_description, std::make_shared<std::any>(asked));
    };
}
// The message is copied when this is called, not when the maker runs: what was taken out of it
// before is missing from the copy.
template <class M> auto question(const M& asked) { return question(std::make_shared<const M>(asked)); }

using member = std::pair<std::u16string_view, std::function<held()>>;

// Makes an unnamed namespace, goes into it and gives each member a name and a value there. The
// guard is set up before the switch, so the caller's space comes back on every way out, errors
// included.
held space_of(std::u16string_view shown_as, std::initializer_list<member> members) {
    temp_entry own_name;
    own_name.share(sym_lookup(shown_as, insert::yes));
    temp_entry space{ns_create_space(nullptr)};
    space.value.as<space_record>()->own_name = own_name.give();
    const space_guard back;
    ns_switch_to_space(space.value);
    for (const auto& [name, make] : members) {
        // A maker may call space_of itself, as Subject does within a certificate. It runs before
        // the name is looked up, so the inner call has already gone back to this space.
        temp_entry value{make()};
        symtab_entry* const entry = sym_lookup(name, insert::yes);
        entry->value = value.give();
        // The class of the name follows from the value, so the value has to be in the entry first.
        entry->classify(ns_value_class(entry->value));
    }
    return space.give();
}

auto principal(const certificate::principal& who) {
    return [&] {
        return space_of(u"[CertificatePrincipal]", {{u"CommonName", decoded(who.common_name)},
                                                    {u"DisplayName", decoded(who.display_name)},
                                                    {u"CountryName", decoded(who.country_name)}});
    };
}

held certificate_space(const certificate& one) {
    return space_of(u"[Certificate]", {{u"serialNumber", integers(one.serial_number)},
                                       {u"DER", integers(one.encoded)},
                                       {u"Subject", principal(one.subject)},
                                       {u"Issuer", principal(one.issuer)}});
}

// The zeros and empty texts before the address are for the answer: a callback that gives one puts 1, the status, its
// text and the media type there.
held pane_html_request_args(msg::page_request& asked) {
    // The body leaves the message before question() copies it, so the record behind the event does
    // not hold a large body a second time. The local string lives until the items are built.
    const std::string body = std::exchange(asked.body, {});
    return pock_strand(text("Request"), whole(0), whole(0), text(""), text(""), text(asked.url), text(asked.headers),
                       text(body), text(asked.method), question(asked));
}

held pane_html_certificate_args(object_number renderer, const msg::page_certificate_asked& asked) {
    constexpr int is_proxy = 0;
    // One copy serves both the event and the renderer. The renderer's pointer is weak, so it does
    // not keep the question open once the events are gone, and a newer question takes its place.
    const auto kept = std::make_shared<const msg::page_certificate_asked>(asked);
    gui_native<latest_certificate_question>(renderer) = kept;
    const auto choice = [&] {
        // The namespaces keep the order of the page's list, since the answer is an index into it,
        // counted from 0.
        return pock_vector_of(asked.choice.size(), [&](word i) { return certificate_space(asked.choice[i]); });
    };
    return pock_strand(whole(0), text(asked.host), whole(asked.port), whole(is_proxy), choice, question(kept));
}

held pane_html_popup_args(object_number renderer, const msg::page_popup_asked& asked) {
    // Without a place an empty rectangle is converted just to have a value; pair then ignores it
    // and gives two empty numeric vectors.
    const unit_rect place = evt_pixels_to_units(renderer, asked.place.value_or(rect{}), measured::in_parent);
    const auto pair = [&](double y, double x) {
        // y and x are parameters of pair and gone when the maker runs, so they are copied into an
        // array. The vertical number comes first, as in other positions in APL.
        return [&asked, both = std::array{y, x}] {
            if (!asked.place) return pock_strand(pock_empty_numeric, pock_empty_numeric);
            return pock_from_vector(element_type::float64, both.data(), both.size());
        };
    };
    const auto features = [&] {
        return pock_strand(pair(place.y, place.x), pair(place.height, place.width), whole(asked.by_user),
                           whole(asked.as_dialog), whole(0), whole(0), whole(0));
    };
    return pock_strand(text(asked.url), features, text(""));
}

held received_args(const msg::page_socket_data& got) {
    constexpr int is_whole = 1;
    // Text arrives as characters decoded from UTF-8, binary data as signed integers. The last item
    // of the event tells the two apart.
    const auto data = [&] { return got.is == socket_data::text ? decoded(got.data)() : integers(got.data)(); };
    return pock_strand(text(got.socket), data, whole(is_whole), whole(int(got.is)));
}

// As evt_signal_event, but what comes while a ⎕DQ waits for other objects is held back, and not lost.
bool signal(object_number renderer, gui_event::number event, held items) {
    const temp_entry extra{items};
    const raised_event raised{event, renderer, {}, 0, &extra};
    // An item is held back only if the renderer is outside the current wait and its event has an
    // action that needs the queue. Otherwise evt_signal_event decides, and its result tells
    // whether anything took the event.
    if (gui_takes_part(renderer) || !evt_is_queued_for(pock_event_action(renderer, event)))
        return evt_signal_event(raised);
    const temp_entry item{pock_new_event_item(raised)};
    // The item waits in the queue unrunnable. True is returned because the event is on its way: a
    // caller must not answer its question as if nothing were bound.
    evt_item(item)->runnable = false;
    pock_queue_event_item(renderer, item);
    return true;
}

bool raise(object_number renderer, message& m) {
    using namespace gui_event;
    if (auto* const asked = m.as<msg::page_request>()) {
        // The result is not needed: if no event takes the record, the question goes with it and is
        // refused. Sockets and certificates below have another default, so they look at the
        // result.
        signal(renderer, http_request, pane_html_request_args(*asked));
    } else if (const auto* const asked = m.as<msg::page_socket_asked>()) {
        if (!signal(renderer, web_socket_upgrade,
                    pock_strand(text(asked->socket), text(asked->url), text(asked->headers), text(asked->protocols),
                                question(*asked))))
            asked->question->answer({}); // nothing is bound to the event: the socket is accepted
    } else if (const auto* const got = m.as<msg::page_socket_data>()) {
        signal(renderer, web_socket_receive, received_args(*got));
    } else if (const auto* const end = m.as<msg::page_socket_closed>()) {
        signal(renderer, web_socket_close, pock_strand(text(end->socket), whole(end->code), decoded(end->reason)));
    } else if (const auto* const failure = m.as<msg::page_socket_failed>()) {
        signal(renderer, web_socket_error, pock_strand(text(failure->socket), decoded(failure->reason)));
    } else if (const auto* const asked = m.as<msg::page_popup_asked>()) {
        signal(renderer, do_popup, pane_html_popup_args(renderer, *asked));
    } else if (const auto* const asked = m.as<msg::page_certificate_asked>()) {
        if (!signal(renderer, select_certificate, pane_html_certificate_args(renderer, *asked)))
            asked->question->answer(0); // nothing is bound: the first certificate is sent
    } else {
        return false;
    }
    return true;
}

} // namespace

// A message that is too large for the workspace is lost, and a question in it refused.
bool html_raise_event(object_number renderer, message& m) {
    const ws_uninterrupted meanwhile;
    // Stays true if raise ends in an error, since the assignment is then never reached. The
    // message was still a page's event, and site_procedure must not treat it as something else.
    bool is_event = true;
    err_guard([&] { is_event = raise(renderer, m); });
    return is_event;
}

template <class M> std::shared_ptr<const M> html_question_of(const method_call& call) {
    const held items = call.extra();
    if (items.empty() || !items->is_nested() || items->item_count() == 0) return nullptr;
    const auto any = rt_res_payload<std::any>(items->items()[items->item_count() - 1], resource_kind::page_question);
    // The pointer form of any_cast gives null for another type instead of throwing, so a
    // certificate's question found in a request's event counts as no question.
    const auto* const asked = std::any_cast<std::shared_ptr<const M>>(any.get());
    return asked ? *asked : nullptr;
}
// The template is defined in this source file, so other files can link to it just for the types
// named here. A new kind of question needs its own line.
template std::shared_ptr<const msg::page_request> html_question_of(const method_call&);
template std::shared_ptr<const msg::page_socket_asked> html_question_of(const method_call&);
template std::shared_ptr<const msg::page_certificate_asked> html_question_of(const method_call&);

std::shared_ptr<const msg::page_certificate_asked> html_open_certificate_question(object_number renderer) {
    return gui_native<latest_certificate_question>(renderer).lock();
}

} // namespace zalvor
