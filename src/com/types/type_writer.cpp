/*
 * Writes a library as JSON text with the field names that tlib_read_text knows. text_writer
 * appends to one string and sets the commas, and the write functions nest their calls of group()
 * and field() just as the text is nested. What points to another part is written as its name: a
 * class lists the names of its interfaces, and a type names its interface.
 */
#include "com/types/type_writer.h"

#include "com/component.h"
#include "com/types/tlib_texts.h"
#include "runtime/text/utf.h"

#include <cstdio>

namespace zalvor {

namespace {

// JSON text with commas between the fields of an object and the items of a list.
class text_writer {
  public:
    std::string text;

    template <class Fill> void group(char open, Fill fill) { // its fields or items
        separate();
        text += open;
        // One flag serves all depths: nothing stands before the first item of a group, and once
        // closed, the group is itself an item before whatever follows.
        first_ = true;
        fill();
        text += open == '{' ? '}' : ']';
        first_ = false;
    }
    void item(std::string_view utf8) {
        separate();
        text += '"';
        for (const char c : utf8) put(c);
        text += '"';
    }
    void item(std::u16string_view wide) { item(utf8_from_utf16(wide)); }
    void item(double value) {
        // With 17 digits a finite double reads back as the same number: 0.1 becomes
        // 0.10000000000000001, while 1 stays 1. The longest, such as -1.7976931348623157e+308,
        // take 24 characters and fit.
        constexpr int digits = 17;
        char shown[32];
        separate();
        text.append(shown, std::size_t(std::snprintf(shown, sizeof shown, "%.*g", digits, value)));
    }

    template <class Fill> void field(const char* name, char open, Fill fill) { begin_field(name), group(open, fill); }
    void field(const char* name, double value) { begin_field(name), item(value); }
    void field(const char* name, std::string_view value) { // nothing for an empty text
        if (!value.empty()) begin_field(name), item(value);
    }
    void field(const char* name, std::u16string_view value) {
        if (!value.empty()) begin_field(name), item(value);
    }

  private:
    bool first_ = true;

    void separate() {
        if (!first_) text += ',';
        first_ = false;
    }
    void begin_field(const char* name) {
        item(std::string_view(name));
        text += ':';
        // The value behind the colon gets no comma. In {"name":"a","id":1} only the second name
        // finds first_ false and puts one.
        first_ = true;
    }
    void put(char c) {
        if (c == '"' || c == '\\') text += '\\';
        // Compared as unsigned, since bytes of UTF-8 from 0x80 up may be negative as char. They
        // pass unchanged.
        if (std::uint8_t(c) >= ' ') {
            text += c;
            return;
        }
        char escape[sizeof "\\u0000"];
        std::snprintf(escape, sizeof escape, "\\u%04x", unsigned(c));
        text += escape;
    }
};

std::u16string type_of(const tlib_type& type) {
    // com_parse_type_string looks a bare name up among the enumerations, so an interface needs
    // VT_DISPATCH in front to be found again.
    const bool has_interface = (type.code & vt::base) == ZALVOR_VT_DISPATCH && !type.name.empty();
    return has_interface ? u"VT_DISPATCH " + type.name : tlib_type_text(type);
}

void write_members(text_writer& to, const std::vector<tlib_member>& table, std::string_view how) {
    for (const tlib_member& member : table)
        to.group('{', [&] {
            to.field("name", member.name);
            to.field("id", member.id);
            to.field("how", how);
            // Places count from 0, so 0 is written as well; a negative number means that there is
            // none.
            if (member.place >= 0) to.field("place", member.place);
            if (member.result) to.field("result", type_of(*member.result));
            to.field("help", member.help);
            if (member.help_context) to.field("context", member.help_context);
            to.field("parameters", '[', [&] {
                for (const tlib_parameter& one : member.parameters)
                    to.group('[', [&] {
                        // item() writes empty texts too, unlike field(). That is needed here, as
                        // read_parameter tells name and type apart by their position; it also
                        // takes the brackets off again.
                        to.item(one.optional ? u"[" + one.name + u"]" : one.name);
                        to.item(type_of(one.type));
                    });
            });
        });
}

void write_properties(text_writer& to, const std::vector<tlib_member>& table) {
    for (const tlib_member& property : table)
        to.group('{', [&] {
            to.field("name", property.name);
            to.field("id", property.id);
            // Relies on a result in every entry of this table. read_member sets one before it
            // chooses the table.
            to.field("property", type_of(*property.result));
        });
}

void write_interfaces(text_writer& to, const char* field, const std::deque<tlib_interface>& all) {
    to.field(field, '[', [&] {
        for (const tlib_interface& one : all)
            to.group('{', [&] {
                to.field("name", one.name);
                to.field("id", one.id);
                to.field("members", '[', [&] {
                    // The empty text leaves `how` out, which the reader takes for a method. The
                    // next three values must match the words that read_member compares.
                    write_members(to, one.methods, "");
                    write_members(to, one.gets, "get");
                    write_members(to, one.puts, "put");
                    write_members(to, one.object_puts, "put object");
                    write_properties(to, one.properties);
                });
            });
    });
}

void write_enum(text_writer& to, const tlib_enum& one) {
    to.group('{', [&] {
        to.field("name", one.name);
        to.field("constants", '[', [&] {
            for (const tlib_constant& constant : one.constants)
                to.group('[', [&] {
                    to.item(constant.name);
                    to.item(constant.value);
                    // Written even when empty, so a constant has three items here, though
                    // read_constant also accepts two.
                    to.item(constant.help);
                });
        });
    });
}

void write_class(text_writer& to, const tlib_coclass& one) {
    // The pointers must not be null. The reader looks each name up among the library's interfaces
    // or events and takes the first match, so two of one name would both lead to the first.
    const auto names = [&](const char* field, const std::vector<const tlib_interface*>& interfaces) {
        to.field(field, '[', [&] {
            for (const tlib_interface* const i : interfaces) to.item(i->name);
        });
    };
    to.group('{', [&] {
        to.field("name", one.name);
        to.field("id", one.id);
        to.field("help", one.help);
        names("interfaces", one.interfaces);
        names("events", one.events);
    });
}

} // namespace

std::string tlib_write_text(const tlib_library& library) {
    text_writer to;
    to.group('{', [&] {
        to.field("name", library.name);
        to.field("id", library.id);
        to.field("help", library.help_file);
        to.field("library", library.program.library);
        to.field("command", '[', [&] {
            for (const std::string& word : library.program.command) to.item(word);
        });
        write_interfaces(to, "interfaces", library.interfaces);
        write_interfaces(to, "events", library.events);
        to.field("enums", '[', [&] {
            for (const tlib_enum& one : library.enums) write_enum(to, one);
        });
        to.field("classes", '[', [&] {
            for (const tlib_coclass& one : library.classes) write_class(to, one);
        });
    });
    return to.text;
}

} // namespace zalvor
