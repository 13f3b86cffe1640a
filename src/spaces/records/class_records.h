// Classes, interfaces and instances as the heap knows them. All three are namespaces. A class keeps its members in a
// level of its own; an instance has a level for each class of its chain. Their plain tables, which a dot enters, hold
// only what was assigned from outside. Saved workspaces hold these layouts.
#pragma once

#include "memory/layouts.h"
#include "memory/values/fsup.h"

namespace zalvor {

namespace space_flag { // beside those of space_record
enum : word {
    is_class = space_record::is_class,
    is_interface = 0x10000,
    is_instance = 0x20000,
    cast_view = 0x40000, // an instance seen as one of its classes or interfaces: see cast_record
    nested_definition = 0x80000,
    fixed_with_errors = 0x400000,
    private_class = 0x10000000,
    included = 0x20000000,
    unbound = 0x40000000, // by 0 ⎕FIX, which gives the definition back without assigning it to its name

    class_or_interface = is_class | is_interface,
    has_members = is_class | is_instance,
    object_oriented = is_class | is_interface | is_instance,
};
}

namespace member_flag { // what :Access, :Implements and :Property say of a member
enum : word {
    is_public = 0x1,
    constructor = 0x2,
    property_set = 0x8,
    property_get = 0x10,
    instance = 0x20,
    shared = 0x40,
    is_protected = 0x80,
    web_method = 0x100,
    class_constructor = 0x200,
    final = 0x400,
    indexer = 0x800,
    override = 0x1000,
    is_private = 0x2000,
    read_only = 0x4000,
    overridable = 0x8000,
    of_class = 0x10000, // the cell of an instance member in its class, from which instances get theirs
    destructor = 0x20000,
    validator = 0x40000,
    trigger = 0x80000,
    property_shape = 0x100000,
    method = 0x200000,
    property_init = 0x400000,
    property = 0x800000,
    keyed = 0x1000000,
    numbered = 0x2000000,
    simple = 0x4000000,
    is_default = 0x8000000,
    class_name = 0x10000000, // a field through which one definition of a script knows another
    dependency = 0x20000000,
    property_coerce = 0x40000000,
    property_changed = 0x80000000,

    accessor = property_get | property_set | property_shape,
    never_called_by_name = accessor | constructor | destructor,
};
}

namespace entry_mark { // in the type word of a name
enum : word {
    is_public = symtab_entry::is_public,
    shared = symtab_entry::access_flag,
    field = 1 << 16,    // an instance keeps an ordinary field as a variable, so that every short way serves it
    member = 1 << 17,   // an instance has it from its class
    included = 1 << 18, // a class has it from a namespace

    all = is_public | shared | field | member | included,
};
}

namespace entry { // what a frame that calls a constructor or an accessor waits for; see those of memory/layouts.h
enum : unsigned {
    constructor = 0x93,
    keyed_get = 0x94,
    base_constructor = 0x98,
    element_get = 0x9A,
    property_shape = 0x9C,
    elements_get = 0x9D,
    property_staging = 0xA3,
    element_set = 0xA8,
};
}

struct class_info : pocket { // a nested vector; scripted namespaces have one too
    word items;
    held of_class;    // 0   of an instance
    held base;        // 1   a class, or its name until that is resolved
    held source;      // 2   source_reference
    held siblings;    // 3   names and references of the definitions in one source, shared by all of them
    held free_4;      //
    held cast;        // 5   cast_record
    held levels;      // 6   the most derived first
    held interfaces;  // 7   class_links, the last declared first
    held attributes;  // 8   attribute_records
    held implements;  // 9   implements_records
    held source_file; // 10  as a line pragma names it

    static constexpr word slots = 11;
};

struct class_level : record_head {
    held space;     // the class's reference object
    held table;     // its owner is a level_ref
    held variables; // system variables
    held includes;  // class_links

    static constexpr word type_word = 0x5A55, held_words = 4;
    class_level* next() const { return link.as<class_level>(); }
    held place() const { return table.as<symtab_entry>()->owner; }
};

// Each level has a reference object of its own. So the owner of a name tells its level, and a function that is bound to
// such a place runs there.
struct level_ref : space_ref {
    held of_class; // reference object
};

struct class_link : record_head { // to an interface or an included namespace
    held target;                  // a space, or its name until that is resolved

    static constexpr word type_word = 0x5AB5, held_words = 1;
};

struct cast_record : record_head {
    held viewed_as, instance;

    static constexpr word type_word = 0x5A45, held_words = 2;
};

struct implements_record : record_head {
    held interface;
    held member, implementation; // their names

    static constexpr word type_word = 0x5A75, held_words = 3;
};

struct signature_record : record_head { // types and names are texts, and may be missing
    held result_type;
    held parameters; // a matrix with a row for each: name, type
    held name;

    static constexpr word type_word = 0x5405, held_words = 3;
};

struct attribute_record : record_head {
    held type_name, arguments, target, free_8;

    static constexpr word type_word = 0x5A65, held_words = 4;
};

struct member_attributes : record_head { // attached to a defined function
    held base_text;                      // the argument of the base constructor
    held signatures;                     // in their order
    held attributes;                     // the last first
    held implemented;                    // Interface.Member, or a list of names
    word flags;

    static constexpr word type_word = 0x5BC5, held_words = 4;
};

struct line_pragma_record : record_head { // lines of a script that another file is the source of
    held file;
    word script_line, end_line, source_line, line_count;

    static constexpr word type_word = 0x5955, held_words = 1, not_ended = ~word(0);
};

struct script_record : record_head { // shared by all that one fix has made
    held source;                     // its compressed lines, a file_link, or a copy's source_reference to the original
    held outline;                    // the editor's
    held line_pragmas;               // by their source lines
    held kept_lines;                 // of a file, compressed, for when that can't be read

    static constexpr word type_word = 0x5585, held_words = 4;
    bool has_kept_lines() const { return slots == held_words && kept_lines; } // older workspaces lack the word
};

struct source_reference : record_head {
    held script;
    word first_line, line_count; // no count: the whole script

    static constexpr word type_word = 0x5575, held_words = 1;
};

struct field_cell : pocket {
    held value;
    held type_name; // as it was declared, in its class
    held free_5;
    held trigger; // name of the function
    word flags;
    held free_8;

    static constexpr unsigned cell_subtype = indirect::field;
};
static_assert(offsetof(field_cell, trigger) == cell_word::fourth * sizeof(word));
static_assert(offsetof(field_cell, flags) == cell_word::number * sizeof(word));
static_assert(offsetof(field_cell, free_8) == field_word::last * sizeof(word));

struct property_cell : pocket {
    held place; // the level in which the accessors run
    held set, get, shape;
    word flags;
    held name;
    held coerce, changed, validate, init; // of a dependency property, for hosts that bind to it

    static constexpr unsigned cell_subtype = indirect::property;
};
static_assert(offsetof(property_cell, shape) == cell_word::fourth * sizeof(word));
static_assert(offsetof(property_cell, flags) == cell_word::number * sizeof(word));
static_assert(offsetof(property_cell, name) == property_word::name * sizeof(word));
static_assert(offsetof(property_cell, coerce) == property_word::first_of_dependency * sizeof(word));
static_assert(sizeof(property_cell) ==
              (property_word::first_of_dependency + property_word::dependency_words) * sizeof(word));

struct event_cell : pocket {
    held free_3;
    held value;
    held signature;
    held free_6;

    static constexpr unsigned cell_subtype = indirect::event;
};
static_assert(offsetof(event_cell, signature) == cell_word::third * sizeof(word));

struct element_cell : pocket { // a part of a property
    enum class role : word {
        numbered,  // one item
        keyed,     // what a list of keys selects
        staged,    // its whole value, fetched so that a selection from it can be assigned
        prototype, // of one item
        selected,  // the items that a list of positions along each axis selects
    };
    held value; // when staged; when selected, the index origin
    held property;
    held index;
    held specified; // which keys or lists were not elided
    role stands_for;

    static constexpr unsigned cell_subtype = indirect::element;
};
static_assert(offsetof(element_cell, specified) == cell_word::fourth * sizeof(word));

struct prototype_cell : pocket { // of subtype indirect::no_namespace
    held free_3;
    held of_class; // empty unless it stands for an instance
};

template <class Cell> Cell* oo_cell(held value) { // null when it is something else
    return exec_is_cell(value) && value->subtype() == Cell::cell_subtype ? value.as<Cell>() : nullptr;
}

inline class_info* oo_info(const space_record* space) { return space->class_info.as<class_info>(); }
inline source_reference* oo_source_of(const space_record* space) { // null: no script has made it
    return space && space->class_info ? oo_info(space)->source.as<source_reference>() : nullptr;
}

inline member_attributes* oo_attributes(held function) {
    if (!function.is_pocket() || function->kind() != pocket_class::function) return nullptr;
    const held attached = function.as<function_object>()->attached;
    return attached && attached->whole_type() == member_attributes::type_word ? attached.as<member_attributes>()
                                                                              : nullptr;
}
inline word oo_function_flags(held function) {
    const member_attributes* const attributes = oo_attributes(function);
    return attributes ? attributes->flags : 0;
}

} // namespace zalvor
