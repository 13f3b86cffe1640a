/*
 * Starts an outside program, turns the functions it announces into functions of the workspace, and
 * carries calls to them. ap_start_processor takes the command from the argument registers, reads
 * the announcement off a new task_link and binds each name to an ap_function. These functions
 * share one resource record, which holds the link. ap_call_processor finds the link through that
 * record, sends index and arguments, and reads back one value; once the record is given back, the
 * functions that are left can't be called.
 */
#include "remote/processors/ap.h"

#include "codes/messages/general_messages.h"
#include "core/doors/external.h"
#include "memory/tables/pool.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "platform/programs/children.h"
#include "remote/processors/task_link.h"
#include "runtime/files/native_ties.h"
#include "session/io.h"
#include "spaces/modes.h"
#include "spaces/space.h"

namespace zalvor {

namespace {

constexpr partner_options for_processor = {.arrays_only = true, .external = true};

// Starting.

std::u32string text_of(held value) {
    if (!value->is_array()) err_signal(err::domain);
    if (value->rank() > 1) err_signal(err::rank);
    // Tested ahead of the type, so an empty numeric vector counts as an empty text too.
    if (value->item_count() == 0) return {};
    if (!value->is_character()) err_signal(err::domain);
    return pock_to_u32(value.get());
}

std::string cmd_find_executable(std::u32string_view name) {
    const std::optional<std::string> path = os_find_program(nf_system_path(name));
    if (!path) err_signal(err::of_system(os_error()), 0, {}, nf_os_error_extra());
    return *path;
}

// A text is one argument, whatever it holds.
std::vector<std::string> command_words() {
    pock_require_array(reg.left);
    pock_require_array(reg.right);
    std::vector<std::string> words{cmd_find_executable(nf_without_trailing_blanks(text_of(reg.left.value)))};
    if (reg.right->rank() > 1) err_signal(err::rank);
    // A nested argument gives one word per item, a simple one a single word: 'ab' 'cd' gives two,
    // 'ab cd' one with its blank. An empty simple one adds none, but an empty item still adds an
    // empty word.
    if (reg.right->is_nested())
        for (const held item : pock_span<held>(reg.right.get())) words.push_back(nf_system_text(text_of(item)));
    else if (reg.right->item_count() != 0)
        words.push_back(nf_system_text(text_of(reg.right.value)));
    return words;
}

struct announced_function {
    std::u16string name;
    std::uint16_t flags;
    word index;
};

template <class T = word> T read_one(task_link& link) {
    T value;
    link.read(&value, sizeof value);
    return value;
}

announced_function read_function(task_link& link, bool has_wide_name) {
    constexpr word longest_name = UINT16_MAX;
    const word length = read_one(link);
    if (length > longest_name) err_signal(err::domain);
    std::u16string name(length, 0);
    for (char16_t& c : name) c = has_wide_name ? read_one<char16_t>(link) : read_one<std::uint8_t>(link);
    // Braces evaluate from left to right, so the flags are read ahead of the index; the arguments
    // of a function call would promise no order.
    const announced_function function{name, std::uint16_t(read_one(link)), read_one(link)};
    if (!ns_is_name(name) || !ap_is_function_header(function.flags)) err_signal(err::domain);
    return function;
}

std::vector<announced_function> read_announcement(task_link& link) {
    constexpr word wide_names_follow = ~word(0);
    // A first word of 3 means three names in bytes; all bits set, then 3, means three names in
    // 16-bit units. The whole list is read before a name is defined, so a bad entry leaves the
    // workspace's names alone.
    const word first = read_one(link), count = first == wide_names_follow ? read_one(link) : first;
    std::vector<announced_function> functions;
    while (functions.size() < count) functions.push_back(read_function(link, first == wide_names_follow));
    return functions;
}

void fixap_define_ap_functions(const std::vector<announced_function>& functions, const slot& processor) {
    for (const announced_function& announced : functions) {
        const temp_entry entry{pock_share(sym_lookup(announced.name, insert::yes))};
        const auto function =
            pock_new_object<ap_function>(external_function::type_word(external_kind::processor, announced.flags));
        function->name = pock_share(entry.value);
        function->owner = pock_share(processor.value);
        function->index = announced.index;
        const auto named = entry.value.as<symtab_entry>();
        named->classify(name_class::function);
        const temp_entry before{std::exchange(named->value, function)};
    }
}

// Calling.

ap_function* called() { return reg.function.as<ap_function>(); }

// Gives pointers to the registers, left before right. It runs outside the try block of
// ap_call_processor, so a value refused here costs neither the link nor a message to the
// processor.
std::vector<slot*> arguments_to_send() {
    std::vector<slot*> arguments;
    if (called()->header_flags() & header::left) arguments.push_back(&reg.left);
    if (called()->header_flags() & header::right) arguments.push_back(&reg.right);
    for (slot* argument : arguments) {
        if (argument->empty()) argument->set(pock_empty_numeric()); // an optional one
        wsfile_partner_measure_value(*argument, for_processor);     // refuses before a byte has gone
    }
    return arguments;
}

void exchange(task_link& link, const std::vector<slot*>& arguments) {
    if (link.has_unread()) err_signal(err::domain);
    link.write(&called()->index, sizeof(word));
    const partner_sink sink = [&](const void* bytes, word count) { link.write(bytes, count); };
    for (slot* argument : arguments) wsfile_partner_write_value(*argument, sink, for_processor);
    link.flush();
    temp_entry result;
    // An answer is read even for a function without a result, and then dropped. Bytes behind it
    // are an error, as the next call would meet them.
    if (wsfile_partner_read_value(result, link, {.arrays_only = true}) != partner_status::value || link.has_unread())
        err_signal(err::domain);
    if (called()->header_flags() & header::result) reg.result.take(result);
}

pocket* erase_if_withdrawn(pocket* block) {
    const auto entry = static_cast<symtab_entry*>(block);
    if (block->kind() == pocket_class::name && !pool_is_node(block) &&
        exec_is_external(entry->value, external_kind::processor) &&
        entry->value.as<ap_function>()->owner == called()->owner) {
        entry->classify(name_class::undefined);
        pock_release(entry->value);
    }
    return ws_after(block, block->block_words());
}

// Walks twice: once over the values that names have now, once with the global view in force, for
// functions that a local of the same name hides.
void erase_withdrawn_functions() {
    ws_for_each_block(erase_if_withdrawn);
    const global_view hidden_by_locals;
    ws_for_each_block(erase_if_withdrawn);
}

void close_link() { rt_res_give_back(called()->owner.as<resource_record>()); }

} // namespace

action ap_start_processor() {
    const std::vector<std::string> words = command_words();
    temp_entry description{pock_strand([&] { return pock_from_u32str(nf_apl_name(words[0])); },
                                       [] { return pock_share(reg.right.value); })};
    ws_meet_interrupt();
    io_flush(); // it writes where we do
    // Until the record takes its share, this is the link's only owner: an error in the
    // announcement destroys it, and its destructor asks the processor to end.
    const auto link = std::make_shared<task_link>(words);
    // Has to precede the reading, which waits without a time limit.
    link->await_first_word();
    const std::vector<announced_function> functions = read_announcement(*link);
    const temp_entry processor{rt_res_new(resource_kind::processor, description, link)};
    fixap_define_ap_functions(functions, processor);
    return exec.modes.result_expected ? give(pock_from_int(link->process())) : action::act_none;
}

// After any error but the processor's own, nobody knows where in the stream the next answer would begin. The processor
// is told of every call that ends in an error, even in its own: see docs/formats.md.
action ap_call_processor() {
    const std::vector<slot*> arguments = arguments_to_send();
    const auto link = rt_res_payload<task_link>(called()->owner, resource_kind::processor);
    if (!link) err_signal(err::value, why::external_function_no_longer_exists);
    ws_meet_interrupt();
    io_flush();
    try {
        exchange(*link, arguments);
    } catch (const apl_error& error) {
        // The processor's own error 11: it is told, the link stays, the error goes on. Its own 77:
        // no message, the link closes, its names are erased, and the call ends without an error.
        // An interrupt: the link closes and the error goes on. take_own_error clears its flag, so
        // it is asked just once.
        const bool is_own = link->take_own_error(), withdraws = is_own && error.number == task_code::withdrawal;
        if (!withdraws) link->task_send_error(task_code::call_abandoned);
        if (!is_own || withdraws) close_link();
        if (!withdraws) throw;
        erase_withdrawn_functions();
    }
    return action::act_none;
}

} // namespace zalvor
