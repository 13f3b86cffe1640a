#include "com/link/object_link.h"

#include "codes/err.h"
#include "com/home_thread.h"
#include "com/link/program_threads.h"
#include "com/link/serving.h"
#include "memory/heap/memory1.h"
#include "memory/regs.h"
#include "parts/event_pump.h"
#include "platform/folders.h"
#include "platform/programs/conversation.h"
#include "platform/windows/pump.h"
#include "runtime/clocks.h"

#include <algorithm>
#include <cstring>
#include <set>

namespace zalvor {

namespace {

using length_word = std::uint32_t;
constexpr length_word longest_frame = 1u << 30;
constexpr std::uint32_t most_objects = 1 << 20;

bool interpreter_runs() { return !reg.root_space.empty(); }

com_variant object_value(zalvor_object* object) {
    com_variant value;
    value.object = com_object::held(object).give();
    value.type = ZALVOR_VT_DISPATCH;
    return value;
}

} // namespace

bool link_await(const std::function<bool()>& done, double seconds) {
    constexpr double milliseconds = 1000;
    const double end = rt_elapsed_ms() + seconds * milliseconds;
    const auto left = [&] { return seconds < 0 ? -1 : std::max(end - rt_elapsed_ms(), 0.0) / milliseconds; };
    if (!interpreter_runs()) {
        program_await(done, left);
        return true;
    }
    try {
        while (!done() && left() != 0) {
            if (ws_interrupt_pending && ws_interrupts_armed) return false;
            evt_process_next_message(left());
        }
        return true;
    } catch (const apl_error& error) {
        if (error.number != err::interrupt) throw;
        ws_interrupt_pending = ws_interrupts_armed = true;
        return false;
    }
}

// An object that the other side has.
struct object_link::remote_object : zalvor_object {
    const std::shared_ptr<object_link> link;
    const std::uint32_t number;
    std::uint32_t given = 0; // how often it has come
    com_references references{0};
    std::set<std::string> descriptions; // all that have been asked for: these are good as long as the object

    remote_object(std::shared_ptr<object_link> link, std::uint32_t number)
        : zalvor_object{&methods}, link(std::move(link)), number(number) {}

    static remote_object& own(zalvor_object* object) { return *static_cast<remote_object*>(object); }

    // No exception leaves a function of the interface.
    template <class Fill> std::int32_t ask(link_operation operation, link_frame& answer, Fill fill) noexcept {
        try {
            link_frame question{.operation = operation, .object = number};
            fill(question);
            return link->request(question, answer);
        } catch (...) {
            return ZALVOR_E_FAIL;
        }
    }

    static std::uint32_t hold(zalvor_object* object) { return own(object).references.hold(); }
    static std::uint32_t release(zalvor_object* object) {
        return own(object).references.release([object] { give_back(own(object)); });
    }
    static void give_back(remote_object& self) {
        const std::shared_ptr<object_link> link = self.link;
        link->remote_.erase(self.number);
        link_frame news{.operation = link_operation::release, .object = self.number, .how = self.given};
        delete &self;
        try {
            link->tell(news);
        } catch (...) {
            link->end();
        }
    }

    static std::int32_t query(zalvor_object* object, const char* id, void** found) {
        link_frame answer;
        *found = nullptr;
        const std::int32_t status = own(object).ask(link_operation::query, answer, [&](link_frame& question) {
            question.values.push_back(com_text_value(id));
        });
        if (status < 0 || answer.values.empty() || answer.values[0].type != ZALVOR_VT_DISPATCH) return status;
        *found = answer.values[0].give().object;
        return status;
    }

    static const char* types(zalvor_object* object) {
        remote_object& self = own(object);
        link_frame answer;
        if (self.ask(link_operation::types, answer, [](link_frame&) {}) < 0 || !answer.has_text(0)) return nullptr;
        return self.descriptions.insert(answer.text_at(0)).first->c_str();
    }

    static std::int32_t find(zalvor_object* object, const char* name, std::int32_t* number) {
        link_frame answer;
        const std::int32_t status = own(object).ask(link_operation::find, answer, [&](link_frame& question) {
            question.values.push_back(com_text_value(name));
        });
        *number = answer.values.empty() ? 0 : answer.values[0].i4;
        return status;
    }

    static std::int32_t invoke(zalvor_object* object, zalvor_call* call) {
        const com_object held_meanwhile = com_object::held(object);
        link_frame answer;
        const std::int32_t status = own(object).ask(link_operation::invoke, answer, [&](link_frame& question) {
            question.member = call->member;
            question.how = call->how;
            question.lent = {call->arguments, call->count};
        });
        take_answer(answer, *call);
        return status;
    }

    // The result, three texts and three numbers about a fault, and what stands in the places now.
    static void take_answer(link_frame& answer, zalvor_call& call) {
        constexpr std::size_t places = 7;
        if (answer.values.size() < places) return;
        if (call.result) *call.result = answer.values[0].give();
        if (call.fault) {
            const auto text = [&](std::size_t i) {
                return answer.has_text(i) ? answer.values[i].give().text : nullptr;
            };
            call.fault->source = text(1);
            call.fault->description = text(2);
            call.fault->help_file = text(3);
            call.fault->status = answer.values[4].i4;
            call.fault->code = answer.values[5].i4;
            call.fault->help_context = answer.values[6].ui4;
        }
        std::size_t next = places;
        for (std::uint32_t i = 0; i < call.count && next < answer.values.size(); ++i)
            if (call.arguments[i].type & ZALVOR_VT_BYREF) {
                zalvor_value now = answer.values[next++].give();
                std::swap(*call.arguments[i].place, now);
                zalvor_clear(&now);
            }
    }

    static std::int32_t connect(zalvor_object* object, const char* id, zalvor_object* sink, std::uint32_t* cookie) {
        link_frame answer;
        const std::int32_t status = own(object).ask(link_operation::connect, answer, [&](link_frame& question) {
            question.values.push_back(com_text_value(id));
            question.values.push_back(object_value(sink));
        });
        *cookie = answer.values.empty() ? 0 : answer.values[0].ui4;
        return status;
    }
    static std::int32_t disconnect(zalvor_object* object, std::uint32_t cookie) {
        link_frame answer;
        return own(object).ask(link_operation::disconnect, answer,
                               [&](link_frame& question) { question.how = cookie; });
    }

    static constexpr zalvor_methods methods =
        com_methods_at_home<query, hold, release, types, find, invoke, connect, disconnect>;
};

std::shared_ptr<object_link> object_link::over(open_file stream) {
    const std::shared_ptr<object_link> link(new object_link(std::move(stream)));
    link->watcher_ = os_create_window({}, [weak = std::weak_ptr(link)](message& m) {
        return m.handle([&](msg::descriptor_ready& now) {
            const auto alive = weak.lock();
            if (alive && now.writable) alive->send_waiting();
            if (alive && now.readable) alive->serve();
        });
    });
    os_watch_descriptor(link->watcher_, link->stream_, {.readable = true});
    return link;
}

object_link::~object_link() {
    end();
    link_forget_caller(caller_);
}

void object_link::end() {
    if (!stream_) return;
    os_watch_descriptor(watcher_, stream_, {});
    os_destroy_window(watcher_);
    stream_.reset();
    waiting_.clear();
    if (caller_) link_caller_has_gone(caller_); // his calls may be under way
    if (link_has_ended) link_has_ended();
    std::vector<exported> gone = std::exchange(exported_, {});
    const outside_turn their_release; // may come back here
    gone.clear();
}

bool object_link::has_given(bool (*wanted)(const zalvor_object*)) const {
    return std::ranges::any_of(exported_, [&](const exported& one) { return one.object && wanted(one.object.get()); });
}

object_on_wire object_link::leaving(zalvor_object* object) {
    if (!object) return {};
    if (object->methods == &remote_object::methods && remote_object::own(object).link.get() == this)
        return {object_on_wire::receiver_has_it, remote_object::own(object).number};
    const auto same = [&](const exported& one) { return one.object.get() == object; };
    auto place = std::ranges::find_if(exported_, same);
    if (place == exported_.end()) {
        place = std::ranges::find_if(exported_, [](const exported& one) { return !one.object; });
        if (place == exported_.end()) place = exported_.insert(place, exported{});
        place->object = com_object::held(object);
        place->giver = std::this_thread::get_id();
    }
    ++place->given;
    return {object_on_wire::sender_has_it, std::uint32_t(place - exported_.begin())};
}

bool object_link::arrived(object_on_wire object, com_object& into) {
    if (object.where == object_on_wire::null) return true;
    if (object.where == object_on_wire::receiver_has_it) {
        if (object.number >= exported_.size() || !exported_[object.number].object) return false;
        into = exported_[object.number].object;
        return true;
    }
    if (object.number >= most_objects) return false;
    remote_object*& known = remote_[object.number];
    if (!known) known = new remote_object(shared_from_this(), object.number);
    ++known->given;
    into = com_object::held(known);
    return true;
}

void object_link::send(const link_frame& frame) {
    outgoing_frame message = link_encode(frame, *this, std::string_view("\0\0\0\0", sizeof(length_word)));
    const std::size_t bytes = message.size() - sizeof(length_word);
    if (bytes > longest_frame) err_signal(err::limit);
    const auto length = length_word(bytes);
    std::memcpy(message.written.data(), &length, sizeof length);
    if (others_end_ && !message.file) std::swap(others_end_, message.file);
    if (others_end_) { // files go with different bytes, or only one of them would arrive
        send_piece(std::string_view(message.written).substr(0, 1), others_end_);
        message.written.erase(0, 1);
        for (outgoing_frame::lent_bytes& one : message.lent) --one.at;
    }
    message.each_piece([&](std::string_view piece) { send_piece(piece, message.file); });
}

// False: the other side takes no more for now, or the link has ended.
bool object_link::send_what_fits(std::string_view& left, open_file& with) {
    while (!left.empty() && stream_) {
        const std::ptrdiff_t sent = with ? os_local_send_with(stream_, left, with) : os_local_send(stream_, left);
        if (sent == stream_ended) end();
        if (sent <= 0) return false;
        with.reset();
        left.remove_prefix(std::size_t(sent));
    }
    return left.empty();
}

// Who reads takes all of it now. Who doesn't gets the rest later: nobody here waits for him without a look at windows
// and interrupts.
void object_link::send_piece(std::string_view left, open_file& with) {
    // Seconds, without a byte on its way. None where other threads wait for their turn.
    const double patience = interpreter_runs() ? 0.02 : 0;
    if (waiting_.empty())
        while (!send_what_fits(left, with) && stream_ && os_local_await(stream_, stream_side::sending, patience)) {
        }
    if (left.empty() || !stream_) return;
    try {
        waiting_.push_back({std::string(left), std::move(with)});
        os_watch_descriptor(watcher_, stream_, {.readable = true, .writable = true});
    } catch (const std::bad_alloc&) { // half a frame makes no sense
        end();
    }
}

void object_link::send_waiting() {
    while (!waiting_.empty()) {
        waiting_piece& first = waiting_.front();
        std::string_view left = std::string_view(first.bytes).substr(first.sent);
        if (!send_what_fits(left, first.with)) {
            if (stream_) first.sent = first.bytes.size() - left.size();
            return;
        }
        waiting_.pop_front();
    }
    if (stream_) os_watch_descriptor(watcher_, stream_, {.readable = true});
}

char* received_bytes::room_for(std::size_t more) {
    if (start_ != 0 && start_ + size_ + more > room_) {
        std::memmove(block_.get(), block_.get() + start_, size_);
        start_ = 0;
    }
    if (start_ + size_ + more > room_) {
        const std::size_t wanted = std::max(start_ + size_ + more, 2 * room_);
        char* const larger = static_cast<char*>(std::realloc(block_.get(), wanted));
        if (!larger) throw std::bad_alloc();
        static_cast<void>(block_.release());
        block_.reset(larger);
        room_ = wanted;
    }
    return block_.get() + start_ + size_;
}

void received_bytes::drop(std::size_t count) {
    size_ -= count;
    start_ = size_ == 0 ? 0 : start_ + count;
}

std::size_t object_link::awaited_bytes() const {
    const std::string_view here = incoming_.view();
    length_word length;
    if (here.size() < sizeof length) return 0;
    std::memcpy(&length, here.data(), sizeof length);
    const std::size_t whole = sizeof length + length;
    return whole > here.size() ? whole - here.size() : 0;
}

bool object_link::receive() {
    constexpr std::size_t usual = 1 << 16, most = 1 << 22;
    if (!stream_) return false;
    const std::size_t awaited = awaited_bytes(), room = awaited ? std::min(awaited, most) : usual;
    open_file file;
    const std::ptrdiff_t count = os_local_receive_with(stream_, incoming_.room_for(room), room, file);
    if (file) take_file(std::move(file));
    if (count == stream_ended) {
        end();
        return false;
    }
    incoming_.add(std::size_t(count));
    return count != 0;
}

// The stream by which the caller stops his requests, or what a frame has in memory.
void object_link::take_file(open_file file) {
    constexpr std::size_t most_waiting = 1000;
    const std::optional<file_details> about = os_describe(int(file));
    if (!about || about->kind != file_kind::regular) {
        if (interpreter_runs()) link_hear_stops(caller_ ? caller_ : watch_caller(), std::move(file));
    } else if (files_.size() < most_waiting) {
        files_.push_back(std::move(file));
    }
}

bool object_link::take_frame(received_bytes& frame) {
    const std::string_view here = incoming_.view();
    length_word length;
    if (here.size() < sizeof length) return false;
    std::memcpy(&length, here.data(), sizeof length);
    if (length > longest_frame) {
        end();
        return false;
    }
    const std::size_t whole = sizeof length + length;
    if (here.size() < whole) return false;
    frame = {};
    if (here.size() == whole) {
        std::swap(frame, incoming_);
    } else {
        std::memcpy(frame.room_for(whole), here.data(), whole);
        frame.add(whole);
        incoming_.drop(whole);
    }
    frame.drop(sizeof length);
    return true;
}

void object_link::serve() {
    const std::shared_ptr<object_link> alive = shared_from_this();
    constexpr int stretches = 16; // at a time, so that nobody can keep us here
    for (int i = 0; i < stretches && receive() && awaited_bytes() != 0; ++i) {
    }
    for (received_bytes frame; take_frame(frame);) handle(frame.view());
}

void object_link::handle(std::string_view bytes) {
    link_frame frame;
    try {
        incoming_file file{files_.empty() ? -1 : int(files_.front())};
        if (!link_decode(bytes, file, frame, *this)) return end();
        if (file.taken != 0) files_.pop_front();
    } catch (...) { // no memory
        return end();
    }
    if (frame.operation != link_operation::answer) return pass_to_giver(std::move(frame));
    const auto waiting = awaited_.find(frame.number);
    if (waiting == awaited_.end()) return; // whoever asked was interrupted
    *waiting->second = std::move(frame);
    awaited_.erase(waiting);
}

// Of a program's threads the one that has given the object is to answer, if it waits.
void object_link::pass_to_giver(link_frame question) {
    const bool wants_answer = question.operation != link_operation::release;
    const bool is_known = question.object < exported_.size() && exported_[question.object].object;
    if (!wants_answer || !is_known) return answer_request(question);
    const std::uint32_t object = question.object;
    const auto asked = std::make_shared<link_frame>(std::move(question));
    const auto answer = [link = shared_from_this(), asked] {
        link->answer_request(*asked);
        link->take_back(asked->object, 1);
    };
    ++exported_[object].given; // the other side may release it before its turn comes
    if (!program_gives_work(exported_[object].giver, answer)) answer();
}

void object_link::take_back(std::uint32_t number, std::uint32_t count) {
    if (number >= exported_.size() || exported_[number].given < count) return end();
    exported& one = exported_[number];
    one.given -= count;
    if (one.given != 0) return;
    com_object dropped = std::exchange(one.object, {});
    const outside_turn its_release;
    dropped = {};
}

void object_link::answer_request(link_frame& question) {
    if (question.operation == link_operation::release) return take_back(question.object, question.how);
    link_frame answer{.number = question.number};
    try {
        {
            const bool is_part_of_ours = !awaited_.empty();
            const served_for caller({caller_, question.number}, !is_part_of_ours && interpreter_runs());
            const bool armed = ws_interrupts_armed;
            answer.member = carry_out(question, answer);
            ws_interrupts_armed = armed; // an interrupt that it met outside of APL is still to be met by us
        }
        send(answer);
    } catch (...) {
        end();
    }
}

std::int32_t object_link::carry_out(link_frame& question, link_frame& answer) {
    if (question.operation == link_operation::create) {
        if (question.how > std::uint32_t(gui_instance_mode::new_one)) return ZALVOR_E_INVALIDARG;
        const com_found found = link_create_for_caller(question.text_at(0), gui_instance_mode(question.how));
        answer.values.push_back(object_value(found.object.get()));
        for (const std::string& text : {found.class_id, found.report}) answer.values.push_back(com_text_value(text));
        if (found.object) return ZALVOR_S_OK;
        return found.status < 0 ? found.status : ZALVOR_CLASS_UNKNOWN;
    }
    if (question.object >= exported_.size() || !exported_[question.object].object) {
        end();
        return ZALVOR_SERVER_DIED;
    }
    const com_object object = exported_[question.object].object;
    const outside_turn its_code;
    switch (question.operation) {
    case link_operation::invoke: {
        com_variant result;
        zalvor_fault fault{};
        zalvor_call call{question.member,        question.how, std::uint32_t(question.values.size()),
                         question.values.data(), &result,      &fault};
        const std::int32_t status = object->invoke(object.get(), &call);
        answer.values.push_back(std::move(result));
        for (char* const text : {fault.source, fault.description, fault.help_file})
            answer.values.push_back(com_text_value(com_text(text)));
        for (const std::int32_t number : {fault.status, fault.code, std::int32_t(fault.help_context)})
            answer.values.push_back(com_number_value(number));
        zalvor_clear_fault(&fault);
        for (com_variant& place : question.places) answer.values.push_back(std::move(place));
        return status;
    }
    case link_operation::find: {
        std::int32_t number = 0;
        const std::int32_t status = object->find(object.get(), question.text_at(0).c_str(), &number);
        answer.values.push_back(com_number_value(number));
        return status;
    }
    case link_operation::types: {
        const char* const description = object->types(object.get());
        if (!description) return ZALVOR_E_NOTIMPL;
        answer.values.push_back(com_text_value(description));
        return ZALVOR_S_OK;
    }
    case link_operation::query: { // only what is an object itself can go over a link
        void* found = nullptr;
        const std::int32_t status = object->query(object.get(), question.text_at(0).c_str(), &found);
        const com_object view(static_cast<zalvor_object*>(found));
        if (view.get() != object.get()) return ZALVOR_E_NOINTERFACE;
        answer.values.push_back(object_value(view.get()));
        return status;
    }
    case link_operation::connect: {
        const bool has_sink = question.values.size() == 2 && question.values[1].type == ZALVOR_VT_DISPATCH;
        if (!has_sink || !question.values[1].object) return ZALVOR_E_INVALIDARG;
        std::uint32_t cookie = 0;
        const std::int32_t status =
            object->connect(object.get(), question.text_at(0).c_str(), question.values[1].object, &cookie);
        answer.values.push_back(com_number_value(std::int32_t(cookie)));
        return status;
    }
    case link_operation::disconnect: return object->disconnect(object.get(), question.how);
    default: return ZALVOR_E_NOTIMPL;
    }
}

void object_link::tell(link_frame& news) {
    if (stream_) send(news);
}

void object_link::offer_stop_line() { // once, and only where a user can interrupt
    if (stop_line_ || !interpreter_runs()) return;
    stream_pair line = os_stream_pair();
    stop_line_ = std::move(line.own);
    others_end_ = std::move(line.others);
}

std::int32_t object_link::request(link_frame& question, link_frame& answer, double seconds) {
    const std::shared_ptr<object_link> alive = shared_from_this();
    if (!stream_) return ZALVOR_SERVER_DIED;
    question.number = ++latest_request_;
    offer_stop_line();
    const struct awaited_answer {
        std::map<std::uint32_t, link_frame*>& all;
        const std::uint32_t number;
        ~awaited_answer() { all.erase(number); }
    } expected{awaited_, question.number};
    awaited_[question.number] = &answer;
    asked_request asked(stop_line_, question.number);
    send(question);
    const auto is_answered = [&] { return !stream_ || !awaited_.contains(question.number); };
    if (!link_await(is_answered, seconds)) {
        asked.stop();
        return ZALVOR_INTERRUPTED;
    }
    if (answer.member < 0) link_look_for_stops(); // the caller may have been interrupted, and so this call of his
    if (!awaited_.contains(question.number)) return answer.member;
    return stream_ ? link_is_late : ZALVOR_SERVER_DIED;
}

} // namespace zalvor
