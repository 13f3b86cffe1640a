/*
 * Turns error numbers into names and message numbers into texts. Names come from a sorted table,
 * apart from failed forks and file errors, whose names are made when asked for. The texts come
 * from an included list that is unrolled once, at the first request, into a vector in which a
 * message's number is its position. Each row there also has a category and an index, so a search
 * by number is direct and one by place goes through the rows.
 */
#include "core/errors/qem.h"

#include "codes/err.h"
#include "codes/messages/class_messages.h"
#include "codes/messages/component_messages.h"
#include "codes/messages/exchange_messages.h"
#include "codes/messages/file_messages.h"
#include "codes/messages/general_messages.h"
#include "codes/messages/object_messages.h"
#include "codes/messages/text_messages.h"
#include "codes/messages/tool_messages.h"
#include "codes/messages/workspace_messages.h"
#include "memory/values/pockutil.h"
#include "platform/files.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <iterator>
#include <vector>

namespace zalvor {

namespace {

struct error_name {
    std::uint32_t number;
    const char16_t* name;
};
// In the order of their numbers, for a binary search.
constexpr error_name error_names[] = {
    {1, u"WS FULL"},
    {2, u"SYNTAX ERROR"},
    {3, u"INDEX ERROR"},
    {4, u"RANK ERROR"},
    {5, u"LENGTH ERROR"},
    {6, u"VALUE ERROR"},
    {7, u"FORMAT ERROR"},
    {10, u"LIMIT ERROR"},
    {11, u"DOMAIN ERROR"},
    {12, u"HOLD ERROR"},
    {13, u"OPTION ERROR"},
    {15, u"LST FULL"},
    {16, u"NONCE ERROR"},
    {17, u"ACCESS ERROR"},
    {18, u"FILE TIE ERROR"},
    {19, u"FILE ACCESS ERROR"},
    {20, u"FILE INDEX ERROR"},
    {21, u"FILE FULL"},
    {22, u"FILE NAME ERROR"},
    {23, u"FILE DAMAGED"},
    {24, u"FILE TIED"},
    {25, u"FILE TIED REMOTELY"},
    {26, u"FILE SYSTEM ERROR"},
    {28, u"FILE SYSTEM NOT AVAILABLE"},
    {30, u"FILE SYSTEM TIES USED UP"},
    {31, u"FILE TIE QUOTA USED UP"},
    {32, u"FILE NAME QUOTA USED UP"},
    {34, u"FILE SYSTEM NO SPACE"},
    {35, u"FILE ACCESS ERROR - CONVERTING FILE"},
    {36, u"INCOMPATIBLE ARRAY"},
    {38, u"FILE COMPONENT DAMAGED"},
    {52, u"FIELD CONTENTS RANK ERROR"},
    {53, u"FIELD CONTENTS TOO MANY COLUMNS"},
    {54, u"FIELD POSITION ERROR"},
    {55, u"FIELD SIZE ERROR"},
    {56, u"FIELD CONTENTS/TYPE MISMATCH"},
    {57, u"FIELD TYPE/BEHAVIOUR UNRECOGNISED"},
    {58, u"FIELD ATTRIBUTES RANK ERROR"},
    {59, u"FIELD ATTRIBUTES LENGTH ERROR"},
    {60, u"FULL-SCREEN ERROR"},
    {61, u"KEY CODE UNRECOGNISED"},
    {62, u"KEY CODE RANK ERROR"},
    {63, u"KEY CODE TYPE ERROR"},
    {70, u"FORMAT FILE ACCESS ERROR"},
    {71, u"FORMAT FILE ERROR"},
    {72, u"NO PIPES"},
    {73, u"LOST SLAVE"},
    {84, u"TRAP ERROR"},
    {86, u"FUTURE ERROR"},
    {90, u"EXCEPTION"},
    {91, u"EXTERNAL DLL EXCEPTION"},
    {92, u"TRANSLATION ERROR"},
    {93, u"UNACCEPTABLE CHARACTER"},
    {94, u"CHARACTER NOT REPRESENTABLE IN VUREVAV"},
    {98, u"AFFIRM ERROR"},
    {99, u"INTERNAL ERROR"},
    {1001, u""},
    {1002, u""},
    {1003, u"INTERRUPT"},
    {1004, u"INPUT INTERRUPT"},
    {1005, u"EOF INTERRUPT"},
    {1006, u"TIMEOUT"},
    {1007, u"RESIZE"},
    {1008, u"DEADLOCK"},
    {err::step_stop, u""},
    {err::thread_cut, u"DEBUG CUTSTACK"},
    {err::thread_reset, u"DEBUG RESET"},
};

// These numbers have no row in error_names, since their names depend on errno or on the number
// itself; sysfn_error_message picks them out before it searches the table.
constexpr std::uint32_t fork_failed = 76, first_file_error = 101, last_file_error = 199;

// The name follows errno as it is now, so it must be asked for before another system call changes
// errno.
const char16_t* fork_failure() {
    switch (errno) {
    case EAGAIN: return u"PROCESSOR TABLE FULL";
    case ENOMEM: return u"INSUFFICIENT SWAP SPACE";
    default: return u"UNABLE TO FORK PROCESS";
    }
}

// The rows of the list: a category opens, a message has its text, or some numbers are skipped.
struct listed_row {
    enum { category, message, withdrawn } kind;
    std::uint32_t number; // of the category or message, or how many
    const char16_t* text;
};
// The order of the rows counts: message numbers and the indexes within categories both follow from
// it. A message that is dropped therefore leaves a WITHDRAWN row behind.
constexpr listed_row listed[] = {
#define CATEGORY(number, name) {listed_row::category, number, u##name},
#define TEXT(name, text) {listed_row::message, why::name, u##text},
#define WITHDRAWN(count) {listed_row::withdrawn, count, u""},
#include "core/errors/message_texts.inc"
#undef CATEGORY
#undef TEXT
#undef WITHDRAWN
};

// A category uses up no number, a message one, and a withdrawn row as many as it says. After
// message 7 and WITHDRAWN(2), the next message must have number 10.
constexpr bool each_message_has_its_text() {
    std::uint32_t next = why::none + 1;
    for (const listed_row& row : listed) {
        if (row.kind == listed_row::message && row.number != next) return false;
        if (row.kind == listed_row::message) ++next;
        if (row.kind == listed_row::withdrawn) next += row.number;
    }
    return true;
}
// message_at goes by position and never compares numbers, so a gap or a swap in the list would
// show the text of another message. This stops the build instead.
static_assert(each_message_has_its_text(), "A message has the number that follows that of the row before it");

struct message_row {
    std::uint32_t category, index;
    const char16_t* text;
};

// It is the length of both arrays that the constructor indexes by category number without a check,
// so it must grow along with those numbers.
constexpr std::size_t category_limit = 34; // above every number of a CATEGORY in message_texts.inc

struct catalogue {
    const char16_t* categories[category_limit] = {};
    std::vector<message_row> messages{{0, 0, u"%ls"}}; // message 0 shows the text it is given

    // Withdrawn numbers get rows too, with an empty text, so that later messages keep their
    // position and index. A message, WITHDRAWN(2) and another message in a fresh category have the
    // indexes 1, 2 and 3, and 4. The sizes are kept by category, so one that is opened again goes
    // on counting.
    catalogue() {
        std::uint32_t category = 0, sizes[category_limit] = {};
        for (const listed_row& row : listed) {
            if (row.kind == listed_row::category) {
                category = row.number;
                categories[category] = row.text;
                continue;
            }
            const std::uint32_t count = row.kind == listed_row::withdrawn ? row.number : 1;
            for (std::uint32_t i = 0; i < count; ++i) messages.push_back({category, ++sizes[category], row.text});
        }
    }
};
// The catalogue is built at the first call and lives until the program ends, so references and
// views into it may be kept.
const catalogue& all_messages() {
    static const catalogue c;
    return c;
}
// A number beyond the list falls back to row 0, whose format shows the arguments themselves.
const message_row& message_at(std::uint32_t message) {
    const auto& messages = all_messages().messages;
    return messages[message < messages.size() ? message : 0];
}

} // namespace

std::u16string sysfn_error_message(std::uint32_t number) {
    // Numbers from 2^31 up are negative when signed; they have no name, not even the general one
    // below.
    if (std::int32_t(number) < 0) return {};
    if (number == fork_failed) return fork_failure();
    if (number >= first_file_error && number <= last_file_error) {
        // Number 102, for example, is the system's error 2: "FILE ERROR 2 " and then the system's
        // own text for 2.
        const std::uint32_t os_error = number - 100;
        return u"FILE ERROR " + utf16_digits(os_error) + u" " + utf16_from_utf8(os_error_text(int(os_error)));
    }
    // This finds the first row that is not below the number, which need not be the number's own: 8
    // leads to the row of 10. Hence the comparison after it, and 8 becomes "ERROR 8".
    const auto at = std::lower_bound(std::begin(error_names), std::end(error_names), number,
                                     [](const error_name& row, std::uint32_t n) { return row.number < n; });
    if (at != std::end(error_names) && at->number == number) return at->name;
    return u"ERROR " + utf16_digits(number);
}

message_place dmx_message_place(std::uint32_t message) {
    const message_row& row = message_at(message);
    return {row.category, row.index};
}

std::u16string_view dmx_category_name(std::uint32_t category) {
    const auto& categories = all_messages().categories;
    // A number without a category gives an empty name, be it too high or one that the list leaves
    // out.
    return category < std::size(categories) && categories[category] ? categories[category] : u"";
}

// The arguments come in one string with a zero character between them. Two zeros in a row give an
// empty argument, while a zero at the very end adds none.
std::u16string dmx_message_text(std::uint32_t message, std::u16string_view arguments) {
    std::vector<text_arg> list;
    while (!arguments.empty()) {
        const std::size_t end = std::min(arguments.find(u'\0'), arguments.size());
        list.emplace_back(arguments.substr(0, end));
        // The last argument may have no zero after it. Then end + 1 lies beyond the string, and
        // remove_prefix must not be given more than there is.
        arguments.remove_prefix(std::min(end + 1, arguments.size()));
    }
    return rt_vqprintf(message_at(message).text, list);
}

std::u16string dmx_message_text(message_place place) {
    const std::vector<message_row>& messages = all_messages().messages;
    const auto is_it = [=](const message_row& row) {
        return row.category == place.category && row.index == place.index;
    };
    const auto found = std::ranges::find_if(messages, is_it);
    // Row 0 is a mere placeholder for a given text, so its place yields nothing.
    return found == messages.begin() ? std::u16string() : dmx_message_text(std::uint32_t(found - messages.begin()), {});
}

held dmx_catalogue_listing() {
    const std::vector<message_row>& messages = all_messages().messages;
    temp_entry list{pock_new(element_type::nested, 1, messages.size())};
    for (std::size_t i = 0; i < messages.size(); ++i) {
        temp_entry row{pock_new(element_type::nested, 1, 4)};
        // The value is made before row's items are asked for, so no pointer into row is held while
        // something is allocated.
        const auto put = [&](unsigned column, held made) { row->items()[column] = made; };
        put(0, pock_from_int(messages[i].category));
        put(1, pock_from_wstr(dmx_category_name(messages[i].category)));
        put(2, pock_from_int(messages[i].index));
        put(3, pock_from_wstr(messages[i].text));
        list->items()[i] = row.give();
    }
    return list.give();
}

action sysfn_quad_em() {
    const std::vector<std::int64_t> numbers = pock_ints(reg.right);
    const unsigned rank = reg.right->rank();
    if (rank > 1) err_signal(err::rank);
    std::vector<std::u16string> names;
    for (const std::int64_t number : numbers) {
        // The limit of 32767 also makes the conversion to an unsigned number below exact.
        if (number < 0 || number > INT16_MAX) err_signal(err::domain);
        names.push_back(sysfn_error_message(std::uint32_t(number)));
    }
    // A scalar has one item, so names[0] exists, and the result is a plain text. A vector gives a
    // list of texts, even if it has one item.
    reg.result.set(rank == 0 ? pock_from_wstr(names[0]) : pock_from_texts(names));
    return action::act_none;
}

} // namespace zalvor
