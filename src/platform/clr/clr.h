// .NET in our process: opened at its first need, and then one call. What goes across are flat messages; see
// managed/Messages.cs for their form. Any thread may call.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

namespace zalvor {

struct clr_message {
    std::byte* bytes = nullptr;
    std::int64_t size = 0, room = 0;
};

enum class clr_operation : std::int32_t { // numbered as `Operation` in managed/Bridge.cs
    none,
    find_name = 1,
    find_member,
    get,
    set,
    invoke,
    create,
    text_of,
    release,
    member_names,
    indexer,
    items,
    dyadic_operator,
    classes,
    type_object,
    make_exception,
    dispose,
    monadic_operator,
    grade,
    cast,
    make_generic,
    load_assembly,
    forget_functions,
    base_object,
    fill_table,
    read_table,
    bind_list,
    bind_table,
    binding_changed,
    unbind,
    event_handler,
    make_value,
    count_objects,
    may_wait, // objects of a type, and who makes them
    make_array,
    next_item,
    complete_name,     // places, assemblies, how it begins
    dispose_when_left, // no APL code can run now; the answer is whether it must

    // Of AppDomains.
    make_domain,
    this_domain,
    close_domain,  // false: it is being called, and stays
    unload_domain, // a closed one, and whether other threads have called it
    empty_domain,

    hold, // an object, once more: whoever is told its number gives that back

    // Of types that are made from APL classes: HostedOperations.cs.
    describe_type = 100,
    build_types,
    save_assembly,
    allocate,
    construct_base,
    raise_event,
    find_abandoned,
    has_member,
    hosted_type,

    // Of controls: Controls.cs.
    open_control = 200,
    size_control,
    dress_control,
    focus_control,
    leave_control,
    close_control,
    serve_controls,
    offer_key,
    press_key,
    release_key,
    offer_letter,

    browse = 300, // the loaded assemblies: Metadata.cs
    describe_node,
    load_to_browse,
    unload_from_browser,
    signatures, // of a method: Signatures.cs
    enumeration,
    describe_members,
    type_name,

    end_call = 400,
};

void clr_grow(clr_message* message, std::int64_t room) noexcept; // at least; what it holds stays
void clr_free(clr_message* message) noexcept;

// What .NET asks the interpreter to do, on any thread; numbered as `Callback` in managed/Callbacks.cs. The answer takes
// the place of the question.
enum class clr_callback : std::int64_t {
    call_function = 1,  // its full name, and its argument; the answer is its result or nothing
    bound_data_changed, // which binding, what happened, the row, the column, the value
    use_member,         // of a type made from a class: see Hosted.cs
    bring_workspace,    // the name of an assembly, and the file with the workspace of its classes
    show_space,         // the number of a namespace; the answer is its text
    is_unwanted,        // the job itself: not 0 if it has been ended, maybe before .NET knew of it. Without a message
};
using clr_job = std::uint16_t; // a call that another thread may have to end; 0: any other
using clr_callback_routine = std::int32_t (*)(clr_callback what, std::int32_t job, clr_message* message) noexcept;

constexpr std::int32_t clr_exception = 90; // the answer is the exception's object

// Empty: it runs. Otherwise why it can't, for the user. `run_apl` answers like `clr_call`.
const std::string& clr_start(clr_callback_routine run_apl, const char* domain_name);

// A program of .NET starts the interpreter: it hands over its entry, and gets what `Bridge.Start` wants. Signals stay
// the program's own.
const void* clr_be_hosted(void* its_entry, clr_callback_routine run_apl);
bool clr_is_hosted();
constexpr double clr_patience = 0.2; // seconds
void clr_look_in(); // .NET ends our thread there when the program ends, and waits for that: so no wait may be longer

// An AppDomain. The upper half of an object's number tells whose it is.
using clr_domain = std::int32_t; // 0: the first one
constexpr clr_domain clr_domain_of(std::uint64_t object) { return clr_domain(object >> 32); }
// An object such as a Task: a member that gets it as an argument may wait for other threads.
constexpr bool clr_is_awaited(std::uint64_t object) { return object >> 30 & 1; }
void clr_add_domain(clr_domain number, std::uint64_t entry); // as .NET has made it
bool clr_remove_domain(clr_domain number); // whether other threads than the one that added it have called it

// 0, `clr_exception`, or the number of an APL error. Only after a start that went well.
constexpr std::int32_t clr_has_gone = 6; // VALUE ERROR: there is no such AppDomain any more
std::int32_t clr_call(clr_domain to, clr_operation operation, const clr_message& request, clr_message& answer,
                      clr_job job = 0);
// From any thread: if the call still runs, its answer is the number of an interrupt. 0: what the interpreter's thread
// does.
void clr_end(clr_job job);

} // namespace zalvor
