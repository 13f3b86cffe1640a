// Code and names as pockets: tokenised lines, defined functions, direct functions, derived functions, symbols.
// Saved workspaces hold these layouts.
#pragma once

#include "codes/token_codes.h"
#include "memory/regs.h"

#include <string>
#include <string_view>

namespace zalvor {

template <class Layout> constexpr std::int64_t words_in = sizeof(Layout) / sizeof(word);

// The first 16 data bytes of a tokenised line (a wchar8 vector); the tokens follow.
struct line_header {
    std::uint16_t label;         // name-table index, or no_label
    std::uint16_t control_chain; // offset of the last control token's keyword, 0 for none
    std::uint32_t leading_blanks;
    std::uint32_t brace_depth; // braces still open at the end of the line
    // Nobody reads these, and in all that is tokenised here they are 0.
    std::uint8_t open_clause, check_keywords, header_line, spare;

    static constexpr std::uint16_t no_label = 0xFFFF;
};
static_assert(sizeof(line_header) == 16);
constexpr unsigned first_token_offset = 48; // from the start of a tokenised line's pocket

// Name tables and other lists of counted pointers: their number stands in type-word bits 4-15.
struct pocket_list : pocket {
    unsigned size() const { return type >> 4 & 0xFFF; }
    void set_size(unsigned n) { type = (type & ~word(0xFFF0)) | word(n) << 4; }
    held* begin() { return reinterpret_cast<held*>(this + 1); }
    held* end() { return begin() + size(); }
    held& operator[](unsigned i) { return begin()[i]; }
};

enum class name_class : std::uint8_t {
    undefined,
    label,
    variable,
    function,
    op,
    method = 7,
    property,
    space,
    type_path_space,
    alias = 13,
    trigger,
    system,
};

struct symtab_entry : pocket {
    held left;  // smaller name
    held right; // greater name, or the next entry in order when `threaded`
    held value;
    held owner; // reference object of the space whose table this is
    char16_t name[];

    // Bits of the type word. entry_mark has others, for the members of classes; its `shared` is the access_flag.
    static constexpr word may_trigger = 1 << 10, threaded = 1 << 11, wide_name = 1 << 27, access_flag = 1 << 28;
    static constexpr word localised = 1u << 29, is_public = 1u << 30, has_owner = 1u << 31;
    static constexpr word class_shift = 12, class_bits = 15 << class_shift;
    name_class classified() const { return name_class((type & class_bits) >> class_shift); }
    void classify(name_class c) { type = (type & ~class_bits) | word(c) << class_shift; }
    bool is_sentinel() const { return right.empty(); }
    std::u16string_view text() const { return name; }
    unsigned system_slot() const { return type >> 4 & 63; } // of a system variable
};

// Lines of a defined function: a table of line descriptors, then the tokens.
struct code_pocket : pocket {
    struct line {
        std::uint32_t bits;
        static constexpr std::uint32_t stop = 1, trace = 2, monitor = 4, no_statement = 8;
        unsigned offset() const { return bits >> 16; }                               // of the line's last token
        unsigned label() const { return (bits >> 4 & 15) << 8 | (bits >> 8 & 255); } // 0: none

        // A label is its name's place in the name table, moved up as in a token. What is then too large for the 12 bits
        // counts from the end.
        static constexpr unsigned largest_label = 0xFFF;
        unsigned name_index() const {
            return label() >= token::first_name ? label() - token::first_name : largest_label - label();
        }
        void set_label(unsigned name_index) {
            const unsigned moved = name_index + token::first_name;
            const unsigned code = moved <= largest_label ? moved : largest_label - name_index;
            bits |= (code >> 8) << 4 | (code & 0xFF) << 8;
        }
    };
    unsigned line_count() const { return type >> 4 & 0xFFF; } // the header is line 0
    line* lines() { return reinterpret_cast<line*>(this + 1); }
    std::uint8_t* at(word offset) { return reinterpret_cast<std::uint8_t*>(this) + offset; }
};

// Header flags, as sym_analyse_header answers them; function objects keep them shifted left by 4 in the type word.
namespace header {
enum flag : std::uint32_t {
    valid = 1 << 0,
    locals_out_of_order = 1 << 1,
    right = 1 << 2,
    left = 1 << 3,
    left_optional = 1 << 4,
    result = 1 << 5,
    shy = 1 << 6,
    left_operand = 1 << 7,
    right_operand = 1 << 8,
    direct = 1 << 9,
    always = 1 << 10,        // set in every header
    right_strand = 1 << 11,  // f(a b)
    result_strand = 1 << 12, // (a b)←f
    idiom = 1 << 13,         // a direct function that is one, such as {⍵[⍋⍵]}
};
} // namespace header

struct function_object : pocket { // traditional functions and operators
    held names;                   // 3
    held code;                    // 4  code_pocket
    held monitor;                 // 5
    held space;                   // 6
    word header_number;           // 7  only kept for files: nobody uses it
    held attached;                // 8  member_attributes: what :Access and the like say
    held locals;                  // 9  localisation template
    held compiled;                // 10
    held stamp;                   // 11 who fixed it and when: see core/functions/fnattr.h

    static constexpr std::int64_t words_long = 12;
    static constexpr word locked = 1 << 20;
    static constexpr word exported = 1 << 22;     // other spaces find it through ⎕PATH
    static constexpr unsigned lock_position = 24; // of the lock code, whose bits are stored inverted
    static constexpr word has_space = 1 << 21, has_attached = 1 << 26; // older layouts may lack these words
    static constexpr unsigned layout_position = 28, newest_layout = 4;
    unsigned layout() const { return type >> layout_position & 15; }
    void take_newest_layout() {
        type =
            (type & ((1 << layout_position) - 1)) | word(newest_layout) << layout_position | has_space | has_attached;
    }
    enum lock_code : unsigned { hidden = 1, never_suspended = 2 };
    unsigned lock() const { return type & locked ? ~unsigned(type >> lock_position) & 3 : 0; }
    std::uint32_t header_flags() const { return type >> 4 & 0xFFFF; }
    code_pocket* lines() const { return code.as<code_pocket>(); }
};
static_assert(sizeof(function_object) == 12 * 8);

// Derived functions and every other function value that is neither a primitive nor defined.
struct code_cell : pocket {
    held left;  // 3  left or only operand
    held code;  // 4  an operator's token, or a defined operator
    held right; // 5

    static constexpr std::int64_t words_long = 6;
    static constexpr unsigned parts = 3;
    // complete: an operator to its left takes it whole, and not just its leftmost function. Nothing here sets
    // not_applicable.
    static constexpr word train = 0x40, complete = 0x80, not_applicable = 0x20;
    static constexpr word with_search_table = 0x100; // a function without code of its own: right is what it keeps
};
static_assert(sizeof(code_cell) == 6 * 8);

enum class external_kind : unsigned { processor, native, com, gui_method, dotnet, unknown_5 }; // the last: in files

struct external_function : pocket { // made outside APL; each kind has words of its own behind these
    held name;                      // 3  entry under which it was made, or empty
    held owner;                     // 4  a resource_record: its processor or library

    static constexpr unsigned kind_position = 20, layout_position = 28, newest_layout = 1;
    static constexpr std::uint32_t right_optional = 1 << 14; // beside the flags of other headers: alone it runs, too
    static constexpr word type_word(external_kind kind, std::uint32_t header_flags) {
        return word(newest_layout) << layout_position | word(kind) << kind_position | word(header_flags) << 4 |
               word(pocket_class::external);
    }
    external_kind selector() const { return external_kind(type >> kind_position & 15); }
    std::uint32_t header_flags() const { return type >> 4 & 0xFFFF; }
    std::u16string own_name() const { return name ? name.as<symtab_entry>()->name : u""; }
};

// Of code cells that no operator makes. `wrapped`: the value of f after f←+ is a cell with + in `left`, and an empty
// `code`.
namespace cell_code {
enum : unsigned { wrapped = 0, right_before_left = 45, in_space = 69, function_array = 82, alias = 140, operand = 211 };
}

namespace indirect { // of the cells that stand for a value kept elsewhere: see memory/values/fsup.h
enum : unsigned {
    external_variable = 0,
    shared_variable = 2,
    com_property = 4,
    gui_property = 5,
    gui_event = 6,
    com_constant = 7,
    com_enum = 8,
    net_member = 9,
    external_item = 10,
    property = 12, // this and the next two: of APL classes
    event = 13,
    element = 14,
    no_namespace = 16, // stands for a reference in a prototype
    field = 17,
    com_keyed = 18,
    net_keyed = 19,
    stored_error = 21,
    diagnostic = 22, // a member of ⎕DMX
    isolate_variable = 23,
    future = 24,
    hashed_array = 28,

    // Nobody makes these here, but files may have them.
    index_of_name = 1, // while a line was scanned
    conversation = 3,  // of shared variables
    received_message = 20,
    bound_variable = 26,
    kept_outside = 27,
    unknown_11 = 11, // of these only the places of what they hold are known
    unknown_15 = 15,
    unknown_25 = 25,
    unknown_29 = 29,
};
}

// Frames of the stack and other records: class and entry type stand in the type word.
constexpr word frame_type(unsigned frame_class, unsigned entry) {
    return frame_class << 12 | entry << 4 | word(pocket_class::record);
}

namespace frame_kind { // frame classes
enum : unsigned {
    bottom = 0,
    arguments = 2,
    context = 3,
    locals = 4,
    other = 5,
    statements = 6,
    index_item = 7,
    links = 8,
    structure = 9, // of a control structure
    bare = 10,     // values that no walk over values enters
};
}
namespace entry { // entry types; of contexts first, then of class-5 frames
enum : unsigned {
    none = 0,
    evaluated_input = 3,
    execute = 4,
    called_function = 5, // this and the next keep a name table like a running function
    called_operator = 6,
    native_call = 7,
    suspended = 8,
    running = 9,
    builtin_source = 10,
    session_line = 11,
    dq = 6,
    nq = 9,
    space_reference = 0x0F,
    marker = 0x12,
    call_in = 0x13,
    dfn = 0x14,
    resource_pair = 0x25,
    dotted = 0x46,
    thread_base = 0x49,
    spread = 0x51,
    hold = 0x89,
    space = 0x8A,
    linked_record = 0x8B,
    space_record = 0x8D,
    strand_assignment = 0x91,
    destructor = 0x99,
    trigger = 0x9B,
    reentry = 0xBF,
    compiled = 0xCB,
    builtin_boundary = 0xD1,
    detour = 0xE7,
};
}

inline unsigned record_class(const pocket* p) { return p->type >> 12 & 15; }
inline unsigned record_entry(const pocket* p) { return p->type >> 4 & 0xFF; }

struct record_head : pocket { // the head of most of them
    held link;                // 3
    word slots;               // 4  counted values that follow
};

struct space_record : pocket { // whole type word 0x58D5, 14 words
    held parent;               // 3   reference object of the enclosing space
    word slots;                // 4   8
    held table;                // 5   sentinel
    held variables;            // 6   per-space system variables, shared until one assigns
    held own_name;             // 7
    held reference;            // 8   space_ref
    held interface_info;       // 9
    held class_info;           // 10
    held display_form;         // 11
    held pinned_link;          // 12  also links the queue of destructors
    word flags;                // 13

    static constexpr word type_word = 0x58D5, held_words = 8;
    enum flag : word { hidden = 1, root = 2, top_level = 4, is_class = 8, type_path = 16 };
    static constexpr word has_destructor = 0x100000, destructor_queued = 0x200000; // flags too
};
static_assert(sizeof(space_record) == 14 * 8);

// An instance that has become garbage lives on in the queue until its destructor has run. True when it was queued now.
bool oo_queue_for_destruction(space_record* space);

struct space_ref : pocket { // whole type word 0x50F5
    held record;
    word slots;
    static constexpr word type_word = 0x50F5;
};

constexpr word null_type_word = 0xA005; // ⎕NULL, a reference to nothing

inline bool ns_is_space(held value) {
    if (!value.is_pocket() || value->kind() != pocket_class::record) return false;
    if (value->whole_type() == space_ref::type_word) return true;
    return value->whole_type() == space_record::type_word && !(value.as<space_record>()->flags & space_record::hidden);
}

// What stands in an array as a simple scalar without being one: a namespace or ⎕NULL.
inline bool ns_is_reference(held value) {
    return ns_is_space(value) || (value.is_pocket() && value->whole_type() == null_type_word);
}

} // namespace zalvor
