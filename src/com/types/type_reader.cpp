#include "com/types/type_reader.h"

#include "codes/messages/text_messages.h"
#include "com/types/component_files.h"
#include "com/types/loaded_libraries.h"
#include "com/values/type_names.h"
#include "core/errors/qem.h"
#include "data/json/json_scanner.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"

#include <unordered_map>

namespace zalvor {

namespace {

constexpr auto malformed = why::json_import_invalid_character;
constexpr std::int32_t no_id = INT32_MIN;

std::u16string latest_member; // that was being read: the culprit, if the text is no description

// Walks over the parts of a list or an object; the visitor reads or skips each.
template <class Visit> void each_item(json_scanner& in, Visit visit) {
    if (!in.take_after_space('[')) in.fail(malformed);
    if (in.take_after_space(']')) return;
    do {
        if (in.peek_after_space() == ']') break; // behind a last comma
        visit();
    } while (in.take_after_space(','));
    if (!in.take_after_space(']')) in.fail(malformed);
}
template <class Visit> void each_field(json_scanner& in, Visit visit) {
    if (!in.take_after_space('{')) in.fail(malformed);
    if (in.take_after_space('}')) return;
    do {
        if (in.peek_after_space() == '}') break;
        const std::string name(in.name());
        if (!in.take_after_space(':')) in.fail(malformed);
        in.peek_after_space();
        visit(name);
    } while (in.take_after_space(','));
    if (!in.take_after_space('}')) in.fail(malformed);
}

void skip_value(json_scanner& in) { // of a field that is of no interest here
    unsigned open = 0;
    do {
        const int next = in.peek_after_space();
        if (in.take('[') || in.take('{'))
            ++open;
        else if (in.take(']') || in.take('}')) {
            if (open == 0) in.fail_behind(malformed);
            --open;
        } else if (open && (in.take(',') || in.take(':')))
            continue;
        else if (next == '"' || next == '\'')
            in.string();
        else if (next == 't' || next == 'f')
            in.literal(next == 't' ? "true" : "false");
        else if (next == 'n')
            in.literal("null");
        else if (open && ((next >= 'a' && next <= 'z') || (next >= 'A' && next <= 'Z') || next == '_'))
            in.name();
        else
            in.number();
    } while (open);
}

std::u16string wide(json_scanner& in) { return utf16_from_utf8(in.string()); }
double number(json_scanner& in) {
    const auto value = in.number();
    if (const double* const finite = std::get_if<double>(&value)) return *finite;
    in.fail(why::json_import_invalid_number);
}
std::int32_t whole(json_scanner& in) {
    const double value = number(in);
    if (!(value >= INT32_MIN && value <= INT32_MAX)) in.fail(why::json_import_number_out_of_range);
    return std::int32_t(value);
}

// Types are names until the whole library is known.
tlib_type unresolved(json_scanner& in) { return {.name = wide(in)}; }

tlib_parameter read_parameter(json_scanner& in) {
    tlib_parameter one;
    if (in.peek_after_space() != '[') {
        one.type = unresolved(in);
        return one;
    }
    int position = 0;
    each_item(in, [&] {
        switch (position++) {
        case 0: one.name = wide(in); break;
        case 1: one.type = unresolved(in); break;
        default: in.fail(malformed);
        }
    });
    if (one.name.size() > 1 && one.name.front() == u'[' && one.name.back() == u']') {
        one.name = one.name.substr(1, one.name.size() - 2);
        one.optional = true;
    }
    return one;
}

void read_member(json_scanner& in, tlib_interface& of) {
    tlib_member member{.id = no_id};
    latest_member = u"a member";
    std::vector<tlib_member>* table = &of.methods;
    each_field(in, [&](std::string_view field) {
        if (field == "name")
            latest_member = member.name = wide(in);
        else if (field == "id")
            member.id = whole(in);
        else if (field == "place")
            member.place = whole(in);
        else if (field == "help")
            member.help = wide(in);
        else if (field == "context")
            member.help_context = std::uint32_t(whole(in));
        else if (field == "result")
            member.result = unresolved(in);
        else if (field == "parameters")
            each_item(in, [&] { member.parameters.push_back(read_parameter(in)); });
        else if (field == "property") {
            member.result = unresolved(in);
            table = &of.properties;
        } else if (field == "how") {
            const std::string how(in.string());
            if (how == "get")
                table = &of.gets;
            else if (how == "put")
                table = &of.puts;
            else if (how == "put object")
                table = &of.object_puts;
            else if (how != "call")
                in.fail_behind(malformed);
        } else
            skip_value(in);
    });
    table->push_back(std::move(member));
    latest_member.clear();
}

void read_interface(json_scanner& in, tlib_interface& into) {
    each_field(in, [&](std::string_view field) {
        if (field == "name")
            into.name = wide(in);
        else if (field == "id")
            into.id = in.string();
        else if (field == "members")
            each_item(in, [&] { read_member(in, into); });
        else
            skip_value(in);
    });
}

tlib_constant read_constant(json_scanner& in) {
    tlib_constant one;
    int position = 0;
    each_item(in, [&] {
        switch (position++) {
        case 0: one.name = wide(in); break;
        case 1: one.value = number(in); break;
        case 2: one.help = wide(in); break;
        default: in.fail(malformed);
        }
    });
    return one;
}

void read_enum(json_scanner& in, tlib_enum& into) {
    each_field(in, [&](std::string_view field) {
        if (field == "name")
            into.name = wide(in);
        else if (field == "constants")
            each_item(in, [&] { into.constants.push_back(read_constant(in)); });
        else
            skip_value(in);
    });
}

struct class_text {
    tlib_coclass one;
    std::vector<std::u16string> interfaces, events;
};
class_text read_class(json_scanner& in) {
    class_text found;
    each_field(in, [&](std::string_view field) {
        if (field == "name")
            found.one.name = wide(in);
        else if (field == "id")
            found.one.id = in.string();
        else if (field == "help")
            found.one.help = wide(in);
        else if (field == "interfaces")
            each_item(in, [&] { found.interfaces.push_back(wide(in)); });
        else if (field == "events")
            each_item(in, [&] { found.events.push_back(wide(in)); });
        else
            skip_value(in);
    });
    return found;
}

template <class List> auto named(const List& all, std::u16string_view name) -> decltype(&all.front()) {
    for (const auto& one : all)
        if (one.name == name) return &one;
    return nullptr;
}

std::vector<const tlib_interface*> those_of_class(const std::vector<std::u16string>& names,
                                                  const std::deque<tlib_interface>& all) {
    std::vector<const tlib_interface*> found;
    for (const std::u16string& name : names)
        if (const tlib_interface* const one = named(all, name)) found.push_back(one);
    if (found.empty() && !all.empty()) found.push_back(&all.front());
    return found;
}

void resolve_type(tlib_type& type, const tlib_library& names) {
    if (const std::optional<tlib_type> found = com_parse_type_string(type.name, names))
        type = *found;
    else
        type.code = vt::unsupported;
}

template <class Visit> void each_table(std::deque<tlib_interface>& interfaces, Visit visit) {
    for (tlib_interface& one : interfaces)
        for (std::vector<tlib_member>* const table :
             {&one.methods, &one.properties, &one.gets, &one.puts, &one.object_puts})
            visit(*table);
}

void resolve_types(std::deque<tlib_interface>& interfaces, const tlib_library& names) {
    each_table(interfaces, [&](std::vector<tlib_member>& table) {
        for (tlib_member& member : table) {
            if (member.result) resolve_type(*member.result, names);
            for (tlib_parameter& parameter : member.parameters) resolve_type(parameter.type, names);
        }
    });
}

std::u16string fault_of(const tlib_member& member) { // empty: it has none
    if (member.name.empty()) return u"a member has no name";
    if (member.id == no_id) return member.name + u" has no id";
    const auto is_unknown = [](const tlib_type& type) { return type.code == vt::unsupported && !type.name.empty(); };
    if (member.result && is_unknown(*member.result)) return member.name + u": no such type: " + member.result->name;
    for (const tlib_parameter& one : member.parameters)
        if (is_unknown(one.type)) return member.name + u": no such type: " + one.type.name;
    return {};
}

std::u16string take_out_faulty(std::deque<tlib_interface>& interfaces) { // the first fault
    std::u16string first;
    each_table(interfaces, [&](std::vector<tlib_member>& table) {
        std::erase_if(table, [&](const tlib_member& member) {
            const std::u16string fault = fault_of(member);
            if (first.empty()) first = fault;
            return !fault.empty();
        });
    });
    return first;
}

void number_the_unnumbered(std::deque<tlib_interface>& interfaces) { // files may leave out what the default member has
    each_table(interfaces, [](std::vector<tlib_member>& table) {
        for (tlib_member& member : table)
            if (member.id == no_id) member.id = 0;
    });
}

// A library can be found and unloaded by its name and id.
void give_names(tlib_library& library) {
    if (library.name.empty() && !library.interfaces.empty()) library.name = library.interfaces.front().name;
    if (library.id.empty()) library.id = com_id_of_name(library.name);
    for (tlib_coclass& one : library.classes)
        if (one.id.empty()) one.id = com_id_of_name(one.name);
}

std::shared_ptr<tlib_library> read_library(std::string_view json) {
    latest_member.clear();
    const auto library = std::make_shared<tlib_library>();
    std::vector<class_text> classes;
    json_scanner in(json, true);
    each_field(in, [&](std::string_view field) {
        if (field == "name")
            library->name = wide(in);
        else if (field == "id")
            library->id = in.string();
        else if (field == "help")
            library->help_file = wide(in);
        else if (field == "library")
            library->program.library = in.string();
        else if (field == "command")
            each_item(in, [&] { library->program.command.emplace_back(in.string()); });
        else if (field == "interfaces")
            each_item(in, [&] { read_interface(in, library->interfaces.emplace_back()); });
        else if (field == "events")
            each_item(in, [&] { read_interface(in, library->events.emplace_back()); });
        else if (field == "enums")
            each_item(in, [&] { read_enum(in, library->enums.emplace_back()); });
        else if (field == "classes")
            each_item(in, [&] { classes.push_back(read_class(in)); });
        else
            skip_value(in);
    });
    in.finish();
    resolve_types(library->interfaces, *library);
    resolve_types(library->events, *library);
    for (class_text& one : classes) {
        one.one.interfaces = those_of_class(one.interfaces, library->interfaces);
        one.one.events = those_of_class(one.events, library->events);
        library->classes.push_back(std::move(one.one));
    }
    give_names(*library);
    return library;
}

} // namespace

std::shared_ptr<tlib_library> tlib_read_text(std::string_view json) {
    std::shared_ptr<tlib_library> library = read_library(json);
    number_the_unnumbered(library->interfaces);
    number_the_unnumbered(library->events);
    return library;
}

told_types tlib_library_of_description(std::string_view json) {
    struct known_types {
        std::weak_ptr<const tlib_library> library;
        std::u16string fault;
    };
    static auto& known = *new std::unordered_map<std::string, known_types>;
    if (const auto found = known.find(std::string(json)); found != known.end())
        if (tlib_library_ref library = found->second.library.lock()) return {library, found->second.fault};
    std::erase_if(known, [](const auto& one) { return one.second.library.expired(); });
    try {
        const std::shared_ptr<tlib_library> library = read_library(json);
        std::u16string fault = take_out_faulty(library->interfaces);
        if (const std::u16string of_event = take_out_faulty(library->events); fault.empty()) fault = of_event;
        known[std::string(json)] = {library, fault};
        tlib_load_latest(library);
        return {library, fault};
    } catch (const apl_error& error) {
        if (error.is_request()) throw;
        const std::u16string reason = dmx_message_text(error.message, error.text);
        return {{}, latest_member.empty() ? reason : latest_member + u": " + reason};
    }
}

std::optional<tlib_type> com_parse_type_string(std::u16string_view text, const tlib_library& names) {
    tlib_type type;
    for (std::size_t at = 0; (at = text.find_first_not_of(u' ', at)) != text.npos;) {
        const std::size_t end = std::min(text.find(u' ', at), text.size());
        const std::u16string_view word = text.substr(at, end - at);
        at = end;
        if (const std::optional<std::uint16_t> code = com_vartype_from_name(word)) {
            type.code |= *code;
            continue;
        }
        type.name = word;
        if ((type.code & vt::base) == ZALVOR_VT_DISPATCH) {
            type.of_object = named(names.interfaces, word);
        } else {
            type.constants = named(names.enums, word);
            if (!type.constants) return {};
            type.code |= vt::user_defined;
        }
    }
    return type;
}

} // namespace zalvor
