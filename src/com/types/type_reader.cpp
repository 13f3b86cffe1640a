/*
 * Reads a JSON text into a library of interfaces, events, enumerations and classes. read_library
 * serves both entry points: it reads the fields first, keeping types and the interfaces of classes
 * as plain names, and looks these up when the whole text is in, so a text may use a name before it
 * describes it. type_scanner carries the faults, and the part being read, through the read
 * functions. tlib_read_text gives up at the first wrong field; tlib_library_of_description passes
 * over wrong ones, tells them, and shares one library among equal texts.
 */
#include "com/types/type_reader.h"

#include "codes/messages/text_messages.h"
#include "com/types/component_files.h"
#include "com/types/loaded_libraries.h"
#include "com/types/tlib_lookup.h"
#include "com/types/type_faults.h"
#include "com/types/type_names.h"
#include "core/errors/qem.h"
#include "data/json/json_scanner.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"

#include <cmath>
#include <unordered_map>

namespace zalvor {

namespace {

constexpr auto malformed = why::json_import_invalid_character;

enum class wrong_fields : bool { end_it, are_told };

// A text that somebody wrote by hand, so what makes no sense in it is told.
class type_scanner : public json_scanner {
  public:
    type_scanner(std::string_view json, wrong_fields treatment) : json_scanner(json, true), treatment_(treatment) {}

    std::u16string part;   // being read: the culprit, if the text is no JSON
    std::u16string reason; // why the latest field is wrong

    template <class Read> bool field(Read read) { // false: it is wrong, and was passed over
        const char* const start = here();
        try {
            read();
            return true;
        } catch (const apl_error& error) {
            if (treatment_ == wrong_fields::end_it) throw;
            err_is_caught(error);
            reason = dmx_message_text(error.message, error.text);
        }
        // The failed read may have stopped anywhere in the value, so the scanner returns to its
        // start and walks over it whole. This stands outside the try: a value that can't even be
        // skipped throws again, to the field around it.
        go_back(start);
        skip_value();
        return false;
    }
    void skip_value();

    void tell(const std::u16string& fault) { faults_ += faults_.empty() ? fault : u"; " + fault; }
    const std::u16string& faults() const { return faults_; }

  private:
    const wrong_fields treatment_;
    std::u16string faults_;
};

// Walks over the parts of a list or an object; the visitor reads or skips each.
template <class Visit> void each_item(type_scanner& in, Visit visit) {
    if (!in.take_after_space('[')) in.fail(malformed);
    if (in.take_after_space(']')) return;
    do {
        if (in.peek_after_space() == ']') break; // behind a last comma
        // The visitor must take exactly one item, since a comma or the closing bracket is expected
        // behind it.
        visit();
    } while (in.take_after_space(','));
    if (!in.take_after_space(']')) in.fail(malformed);
}
template <class Visit>
bool each_field(type_scanner& in, const std::u16string& of, Visit visit) { // false: some are wrong
    std::u16string wrong;
    if (!in.take_after_space('{')) in.fail(malformed);
    if (in.take_after_space('}')) return true;
    do {
        if (in.peek_after_space() == '}') break;
        const std::string name(in.name());
        if (!in.take_after_space(':')) in.fail(malformed);
        // Called only to move over the space, so that field() notes the start of the value itself.
        in.peek_after_space();
        if (!in.field([&] { visit(name); })) wrong += u' ' + utf16_from_utf8(name);
    } while (in.take_after_space(','));
    if (!in.take_after_space('}')) in.fail(malformed);
    // `of` is a reference, and the visitor may have changed it by now: read_member passes in.part,
    // which begins as `a member` and becomes the name, so the text reads `Add: wrong id help`.
    if (!wrong.empty()) in.tell((of.empty() ? u"wrong" : of + u": wrong") + wrong);
    return wrong.empty();
}

void type_scanner::skip_value() { // of a field that is of no interest here
    // Brackets are counted, not recursed into, so deep nesting costs no stack. For `{a: [1]}` the
    // count goes 1, 2, 1, 0 and the loop ends behind the last brace; a plain text or number ends
    // it after one round.
    unsigned open = 0;
    do {
        const int next = peek_after_space();
        if (take('[') || take('{'))
            ++open;
        else if (take(']') || take('}')) {
            if (open == 0) fail_behind(malformed);
            --open;
        } else if (open && (take(',') || take(':')))
            continue;
        else if (next == '"' || next == '\'')
            string();
        else if ((next >= 'a' && next <= 'z') || (next >= 'A' && next <= 'Z') || next == '_')
            name(); // of a field, or true, false and null
        else
            number();
    } while (open);
}

std::u16string wide(json_scanner& in) { return utf16_from_utf8(in.string()); }
double finite_number(json_scanner& in) {
    const auto value = in.number();
    if (const double* const finite = std::get_if<double>(&value)) return *finite;
    in.fail(why::json_import_invalid_number);
}
std::int32_t whole(json_scanner& in) {
    const double value = finite_number(in);
    // The negated form would refuse a NaN as well. 3.0 passes and 3.5 does not. The range is
    // tested before the conversion, which is undefined beyond it.
    if (!(value >= INT32_MIN && value <= INT32_MAX && value == std::trunc(value)))
        in.fail(why::json_import_number_out_of_range);
    return std::int32_t(value);
}

// Types are names until the whole library is known.
tlib_type unresolved(json_scanner& in) { return {.name = wide(in)}; }

tlib_parameter read_parameter(type_scanner& in) {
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
    // The size is asked first because front() and back() need a text that is not empty. `[note]`
    // has six characters, of which the four from index 1 stay.
    if (one.name.size() > 1 && one.name.front() == u'[' && one.name.back() == u']') {
        one.name = one.name.substr(1, one.name.size() - 2);
        one.optional = true;
    }
    return one;
}

void read_member(type_scanner& in, tlib_interface& of) {
    // Not 0, which is an id in its own right: fault_of and number_the_unnumbered must be able to
    // tell that none was given.
    tlib_member member{.id = tlib_no_id};
    // Names the culprit until the member is done. An exception passes by the clear() at the end,
    // so whoever catches it finds the part still named.
    in.part = u"a member";
    // Methods are the default. `property` and `how` choose another table, and the later of them
    // decides; `how: 'call'` leaves the choice as it is.
    std::vector<tlib_member>* table = &of.methods;
    const bool is_right = each_field(in, in.part, [&](std::string_view field) {
        if (field == "name")
            in.part = member.name = wide(in);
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
            in.skip_value();
    });
    // One wrong field keeps the whole member out; each_field has told which.
    if (is_right) table->push_back(std::move(member));
    in.part.clear();
}

void read_interface(type_scanner& in, tlib_interface& into) {
    each_field(in, into.name, [&](std::string_view field) {
        if (field == "name")
            into.name = wide(in);
        else if (field == "id")
            into.id = in.string();
        else if (field == "members")
            each_item(in, [&] {
                // Catches what each_field can't pass over by itself, such as a member that is no
                // object. The other members of the list are still read.
                if (!in.field([&] { read_member(in, into); })) in.tell(in.part + u": " + in.reason);
            });
        else
            in.skip_value();
    });
}

tlib_constant read_constant(type_scanner& in) {
    tlib_constant one;
    int position = 0;
    each_item(in, [&] {
        // The list may end early: `['small', 1]` has no help, while a fourth item fails.
        switch (position++) {
        case 0: one.name = wide(in); break;
        case 1: one.value = finite_number(in); break;
        case 2: one.help = wide(in); break;
        default: in.fail(malformed);
        }
    });
    return one;
}

void read_enum(type_scanner& in, tlib_enum& into) {
    each_field(in, into.name, [&](std::string_view field) {
        if (field == "name")
            into.name = wide(in);
        else if (field == "constants")
            each_item(in, [&] { into.constants.push_back(read_constant(in)); });
        else
            in.skip_value();
    });
}

// A class whose interfaces are still names; read_library turns them into pointers when all are
// known.
struct class_text {
    tlib_coclass one;
    std::vector<std::u16string> interfaces, events;
};
class_text read_class(type_scanner& in) {
    class_text found;
    each_field(in, found.one.name, [&](std::string_view field) {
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
            in.skip_value();
    });
    return found;
}

// The pointer leads into the list itself, which must outlive it and keep its elements in place.
// Null if nothing has the name.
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
    // Also when names were given but none of them is known.
    if (found.empty() && !all.empty()) found.push_back(&all.front());
    return found;
}

void resolve_type(tlib_type& type, const tlib_library& names) {
    // On failure the name stays beside the code vt::unsupported, and by this pair fault_of knows
    // the type and can tell its name.
    if (const std::optional<tlib_type> found = com_parse_type_string(type.name, names))
        type = *found;
    else
        type.code = vt::unsupported;
}

template <class Visit> void each_member(std::deque<tlib_interface>& interfaces, Visit visit) {
    for (tlib_interface& one : interfaces)
        for (std::vector<tlib_member>* const table : tlib_tables(one)) std::ranges::for_each(*table, visit);
}

void resolve_types(std::deque<tlib_interface>& interfaces, const tlib_library& names) {
    each_member(interfaces, [&](tlib_member& member) {
        if (member.result) resolve_type(*member.result, names);
        for (tlib_parameter& parameter : member.parameters) resolve_type(parameter.type, names);
    });
}

void number_the_unnumbered(std::deque<tlib_interface>& interfaces) { // files may leave out what the default member has
    each_member(interfaces, [](tlib_member& member) {
        if (member.id == tlib_no_id) member.id = 0;
    });
}

// A library can be found and unloaded by its name and id.
void give_names(tlib_library& library) {
    // The order counts: a library with neither name nor id takes the name of its first interface,
    // and its id is then made from that.
    if (library.name.empty() && !library.interfaces.empty()) library.name = library.interfaces.front().name;
    if (library.id.empty()) library.id = com_id_of_name(library.name);
    for (tlib_coclass& one : library.classes)
        if (one.id.empty()) one.id = com_id_of_name(one.name);
}

void read_fields(type_scanner& in, tlib_library& into, std::vector<class_text>& classes) {
    each_field(in, into.name, [&](std::string_view field) {
        if (field == "name")
            into.name = wide(in);
        else if (field == "id")
            into.id = in.string();
        else if (field == "help")
            into.help_file = wide(in);
        else if (field == "library")
            into.program.library = in.string();
        else if (field == "command")
            each_item(in, [&] { into.program.command.emplace_back(in.string()); });
        else if (field == "interfaces")
            each_item(in, [&] { read_interface(in, into.interfaces.emplace_back()); });
        else if (field == "events")
            each_item(in, [&] { read_interface(in, into.events.emplace_back()); });
        else if (field == "enums")
            each_item(in, [&] { read_enum(in, into.enums.emplace_back()); });
        else if (field == "classes")
            each_item(in, [&] { classes.push_back(read_class(in)); });
        else
            in.skip_value();
    });
    in.finish();
}

std::shared_ptr<tlib_library> read_library(type_scanner& in) {
    const auto library = std::make_shared<tlib_library>();
    std::vector<class_text> classes;
    try {
        read_fields(in, *library, classes);
    } catch (const apl_error& error) {
        // What was read up to here is kept, and each entry point decides by the faults what to do
        // with it.
        err_is_caught(error);
        const std::u16string reason = dmx_message_text(error.message, error.text);
        in.tell(in.part.empty() ? reason : in.part + u": " + reason);
    }
    // Not before all fields are read: types and classes now get pointers to the interfaces and
    // enumerations, so none of these may be added or removed afterwards.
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

std::shared_ptr<tlib_library> tlib_read_text(std::string_view json, std::u16string& fault) {
    type_scanner in(json, wrong_fields::end_it);
    std::shared_ptr<tlib_library> library = read_library(in);
    fault = in.faults();
    if (!fault.empty()) return {};
    // Not done for an object's own description, where a missing id is a fault that takes the
    // member out.
    number_the_unnumbered(library->interfaces);
    number_the_unnumbered(library->events);
    return library;
}

told_types tlib_library_of_description(std::string_view json) {
    // Never deleted, so it is still there while other statics are destroyed at exit. The libraries
    // are held weakly: this map keeps none of them alive.
    static auto& known =
        *new std::unordered_map<std::string, std::pair<std::weak_ptr<const tlib_library>, std::u16string>>;
    if (const auto found = known.find(std::string(json)); found != known.end())
        if (tlib_library_ref library = found->second.first.lock()) return {library, found->second.second};
    // Entries whose library is gone make room first, among them one for this same text, so the map
    // doesn't grow with every description ever seen.
    std::erase_if(known, [](const auto& one) { return one.second.first.expired(); });
    type_scanner in(json, wrong_fields::are_told);
    const std::shared_ptr<tlib_library> library = read_library(in);
    // Must follow the resolving of types, since fault_of judges by the resolved codes. Only
    // members go, so the pointers from classes to interfaces stay valid.
    for (std::deque<tlib_interface>* const all : {&library->interfaces, &library->events})
        for (tlib_interface& one : *all)
            for (const std::u16string& fault : tlib_take_out_faulty(one)) in.tell(fault);
    // Classes alone don't count as a description. Nothing is remembered in this case, so the same
    // text is read anew the next time.
    if (library->interfaces.empty() && library->events.empty() && library->enums.empty()) return {{}, in.faults()};
    known[std::string(json)] = {library, in.faults()};
    tlib_load_latest(library);
    return {library, in.faults()};
}

std::optional<tlib_type> com_parse_type_string(std::u16string_view text, const tlib_library& names) {
    tlib_type type;
    for (std::size_t at = 0; (at = text.find_first_not_of(u' ', at)) != text.npos;) {
        const std::size_t end = std::min(text.find(u' ', at), text.size());
        const std::u16string_view word = text.substr(at, end - at);
        at = end;
        if (const std::optional<std::uint16_t> code = com_vartype_from_name(word)) {
            // `VT_PTR to VT_ARRAY of VT_I4` combines three codes, to which `to` and `of` add 0.
            type.code |= *code;
            continue;
        }
        type.name = word;
        // The words before decide what a name means. Behind VT_DISPATCH it is an interface, and an
        // unknown one leaves of_object null without failing. Elsewhere it must be an enumeration:
        // `VT_PTR to Size` becomes ZALVOR_VT_BYREF | vt::user_defined.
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
