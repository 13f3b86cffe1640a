/*
 * Creates class instances, runs their constructors and destructors, and clears out groups of
 * instances. Creation checks the class, builds the instance, picks a constructor by the argument
 * in reg.right and pushes two frames, a space frame with a constructor frame on it. The function
 * then runs in the executor, and oo_finish_construction takes the instance from the frame and
 * drops both. Base constructors and destructors run inside a detour instead, whose own[0]
 * remembers between steps how far the sequence has come.
 */
#include "classes/oo_ctors.h"

#include "classes/oo_core.h"
#include "classes/oo_instance.h"
#include "classes/oo_lookup.h"
#include "codes/function_codes.h"
#include "codes/messages/class_messages.h"
#include "codes/messages/object_messages.h"
#include "core/doors/callin.h"
#include "core/doors/detour.h"
#include "core/exec.h"
#include "core/threads/lifetime.h"
#include "memory/values/pockutil.h"
#include "operators/variant.h"
#include "spaces/doors/net_doors.h"
#include "spaces/doors/object_doors.h"
#include "spaces/shadow.h"
#include "spaces/space_parts.h"

namespace zalvor {

namespace {

// Keeps the instance alive while its constructor runs, along with the modes that were in force
// before the call.
struct constructor_frame : slots_frame { // a space frame lies below it
    held instance;
    exec_modes modes;

    // Counts instance alone. The modes are no held, so they must stay out of this number.
    static constexpr unsigned held_words = 1;
};

// Both references are borrowed, so whoever needs them beyond the next step must share them. An
// empty function with class_has_some set means that there are constructors but none fits; with it
// clear, that none was found.
struct chosen_constructor {
    held function, place;
    bool class_has_some = false;
};

// A value that is no array counts as one item, and an empty vector as none.
word item_count_of_argument() { return reg.right->is_array() ? reg.right->item_count() : 1; }

// The constructor for the argument, or for none. A class that has constructors of its own uses one of these. A class
// that has none takes that of its base, but only when there is no argument.
chosen_constructor oo_choose_constructor(const class_level* level, held argument) {
    // With an argument the loop ends at the first level, fitting or not. Take a class without
    // constructors whose base has one that needs no argument: without an argument the second level
    // is chosen, with the base's place; with the argument 5 the function stays empty and
    // class_has_some false.
    for (; level; level = level->next()) {
        constructor_choice choice(argument);
        sym_each_defined(level->table, [&](const symtab_entry* member) {
            if (oo_function_flags(member->value) & member_flag::constructor)
                choice.consider(member->value.as<function_object>());
        });
        if (choice.had_any() || argument) return {choice.function(), level->place(), choice.had_any()};
    }
    // Also the answer for a null level, which call_base_constructor passes when there is no
    // further base.
    return {};
}

// The frame may be read as a context_frame only once is_dfn has ruled out a dfn.
held running_function() { // empty unless it is a defined one
    si_frame* const call = si_nearest_function_level(si_top());
    return call && !is_dfn(call) ? static_cast<context_frame*>(call)->function : held{};
}

// The caller has pushed a frame that brings the current space back.
void prepare_call(held function, held place) {
    pock_install(reg.function, function);
    ns_enter_place(place);
    // The function is called for its effect. This overwrites the caller's setting, which is why
    // oo_begin_construction saves the modes first.
    exec.modes.result_expected = 0;
}

action call_in_place(held function, held place) {
    prepare_call(function, place);
    return exec_call_value();
}

// It and its bases know all that they name, and none is foreign.
bool is_complete_and_plain(const space_record* of_class) {
    if (of_class->flags & space_flag::fixed_with_errors) return false;
    for (const space_record* at = of_class; !oo_is_foreign(at);) {
        // A link whose target is no space still holds the name of a namespace to be looked up
        // later, so the class is not complete.
        for (auto link = oo_first_level(at)->includes.as<class_link>(); link; link = link->link.as<class_link>())
            if (!ns_is_space(link->target)) return false;
        // The end of the chain without anything foreign on the way is the one successful exit.
        if (!oo_info(at)->base) return true;
        // A base is recorded but cannot be reached, so the answer is false.
        if (!(at = oo_base_class(at))) break;
    }
    return false;
}

bool is_of_dotnet(held of_class) { // a type by its name, or as an object
    return ns_has_flag(of_class, space_record::type_path) || net_is_object(of_class);
}

// Leaves the constructor's argument, or nothing, in reg.right.
void oo_new_check_class(slot& of_class) {
    // Taking empties reg.right, so a class given alone, or as a one-item array, leaves no argument
    // behind.
    of_class.take(reg.right);
    if (of_class->is_nested()) {
        if (of_class->rank() > 1) err_signal(err::rank);
        const word count = of_class->item_count();
        if (count == 0 || count > 2) err_signal(err::length);
        // The argument must be shared before the next line, since replacing of_class may release
        // the array that holds both items. For the pair (C 5), reg.right becomes 5 and of_class
        // becomes C.
        if (count == 2) reg.right.share(of_class->items()[1]);
        of_class.share(of_class->items()[0]);
    }
    if (of_class->is_character() && of_class->rank() == 1) {
        // A separate copy, because set replaces the value and the error message still needs the
        // text.
        std::u16string type = pock_to_u16(of_class.get());
        of_class.set(oo_fix_gui_base_class(type));
        if (!of_class)
            err_signal(err::domain, why::gui_text_in_two_parts, err_arguments({u"Invalid object type: ", type}));
    }
    // Leaves before the class flags are tested, as net_new_dotnet_object takes over from here.
    if (is_of_dotnet(of_class.value)) return;
    if (!ns_has_flag(of_class.value, space_flag::is_class))
        err_signal(err::domain, why::none, u"Only a class has instances");
    if (ns_has_flag(of_class.value, space_flag::fixed_with_errors))
        err_signal(err::domain, why::class_was_not_successfully_fixed);
}

// Searches from the most derived level towards the bases and gives a borrowed reference to the
// first foreign one.
held foreign_base_of(const space_record* instance) { // empty: it has none
    for (const class_level* level = oo_first_level(instance); level; level = level->next())
        if (oo_is_foreign(ns_deref_space(level->space))) return level->space;
    return {};
}

// False when the argument, in reg.right, is left over.
bool oo_construct_without_constructor(slot& instance) {
    // Two cases count as nothing to create: no foreign base, and an instance whose interface_info
    // is set already.
    const temp_entry base{pock_share(foreign_base_of(instance.value.as<space_record>()))};
    if (!base || instance.value.as<space_record>()->interface_info) return false;
    if (ns_has_flag(base.value, space_record::type_path))
        net_create_instance_object(instance, reg.right);
    else
        gui_create_instance_object(instance, base, reg.right);
    return true;
}

// The argument is in reg.right. own[0] of the detour is set as soon as the constructor is called: what ends next is
// then that call, and not the text from which its argument was evaluated.
action call_base_constructor() {
    // The search starts one level beyond the one whose constructor is running, otherwise that
    // constructor would be found again.
    const chosen_constructor choice =
        oo_choose_constructor(oo_find_class_level(ns_current_space(), reg.previous_space)->next(), reg.right.value);
    if (!choice.function) {
        temp_entry instance{pock_share(reg.current_space)};
        // An argument that nobody takes is an error only if it has items: an empty vector counts 0
        // and passes, a number counts 1 and signals. Once a foreign object has been created, the
        // count is not looked at.
        if (!oo_construct_without_constructor(instance) && reg.right && item_count_of_argument() != 0)
            err_signal(err::domain);
        // No function was started whose end could close the detour, so it is closed here.
        return exec_end_detour();
    }
    si_top<detour_frame>()->own[0] = pock_bool_one();
    return call_in_place(choice.function, choice.place);
}

// Queued destructors run before the first token of any line, hence the line `0`. One that fails leaves the others
// waiting.
template <class Test> bool destroy_instances(Test goes) {
    held_list instances;
    const ws_reserve even_in_a_full_workspace;
    err_guard([&] {
        for (apl_thread* thread : thr_all()) thr_take_over_pending(*thread);
        oo_gather_spaces(instances, [&](const space_record* space) {
            return space->flags & space_record::has_destructor && space->flags & space_flag::is_instance && goes(space);
        });
        for (word i = instances.size(); i-- > 0;) oo_queue_for_destruction(instances[i].as<space_record>());
        // The number of rounds is fixed beforehand. With three instances gathered, at most three
        // lines run, even if the destructors themselves queue further instances.
        for (word attempts = instances.size(); reg.pending_destructors && attempts > 0; --attempts) {
            rt_attention.deferred = true;
            const temp_entry nothing{exec_execute_c_string("0")};
        }
    });
    // Tells that there were such instances, not that their destructors succeeded.
    return !instances.empty();
}

} // namespace

action oo_sysfn_new() { return oo_new_under_name({}); }

action oo_new_under_name(const slot& name) {
    temp_entry of_class;
    oo_new_check_class(of_class);
    if (is_of_dotnet(of_class.value)) return net_new_dotnet_object(of_class);
    op_variant_reject_options();
    // Comes before the instance is built, because its levels are copied from the tables of the
    // class.
    oo_complete_class(of_class);
    temp_entry instance{oo_create_instance(of_class)};
    // The name is bound before the constructor runs, so that code called from there already finds
    // the instance under it.
    if (name) {
        ns_set_parent(instance.value.as<space_record>(), ns_owner_space(name.value.as<symtab_entry>()));
        ns_bind_name(instance.value.as<space_record>(), name.value.as<symtab_entry>(), true);
    }
    const chosen_constructor choice =
        oo_choose_constructor(oo_first_level(instance.value.as<space_record>()), reg.right.value);
    if (!choice.function) {
        // As if its destructor had run: none is for an instance that never came to be.
        instance.value.as<space_record>()->flags |= space_record::destructor_queued;
        // Three outcomes: constructors that do not fit are an error at once, without creating a
        // foreign object; a foreign base may use the argument; and without either, only a missing
        // argument will do. A class with nothing but an argumentless constructor thus refuses the
        // argument 5.
        if (choice.class_has_some || !(oo_construct_without_constructor(instance) || reg.right.empty()))
            err_signal(err::length, why::no_matching_constructor);
        // Reached on success only. After an error the mark stays on the instance as it is
        // released.
        instance.value.as<space_record>()->flags &= ~space_record::destructor_queued;
        // An instance with a name of its own gives no result unless one is wanted, the same rule
        // as in oo_finish_construction.
        return give(name && !exec.modes.result_expected ? held{} : instance.give());
    }
    // The choice only borrows from the instance's tables, so both are shared for as long as the
    // call is being set up.
    const temp_entry function{pock_share(choice.function)}, place{pock_share(choice.place)};
    oo_begin_construction(instance, function, place);
    return exec_call_value();
}

std::optional<plain_construction> oo_plain_construction(held of_class, held argument) {
    if (!ns_has_flag(of_class, space_flag::is_class)) return {};
    const space_record* const space = ns_deref_space(of_class);
    // The class bears the destructor flag once note_destructor has seen an instance of it. For a
    // first instance the plan below finds the destructor instead.
    if (space->flags & space_record::has_destructor || !is_complete_and_plain(space) || !ns_has_room_for_child())
        return {};
    constructor_choice choice(argument);
    const instance_plan plan = oo_plan_instance(space, &choice);
    if (plan.members_are_hidden || plan.has(member_flag::destructor)) return {};
    const held constructor = choice.function();
    // The choice saw the class's own constructors, while the plan has the flags of the bases too.
    // If only a base has a constructor, the choice is empty but the plan reports one, and the
    // answer is nothing.
    if (!constructor && (argument || plan.has(member_flag::constructor))) return {};
    return plain_construction{plan, constructor};
}

// The space frame goes first, to lie below the constructor frame; oo_finish_construction removes
// them in the opposite order. The modes must be copied before prepare_call, which clears
// result_expected.
void oo_begin_construction(const slot& instance, const slot& constructor, const slot& place) {
    ns_push_space_frame();
    const auto frame = pock_push_frame<constructor_frame>(entry::constructor);
    frame->instance = pock_share(instance.value);
    frame->modes = exec.modes;
    prepare_call(constructor.value, place.value);
}

action oo_finish_construction() {
    // Taken rather than shared: the frame gives up its reference, and dropping it below cannot
    // release the instance.
    reg.result.take(si_top<constructor_frame>()->instance);
    // Must precede the test of result_expected, which prepare_call set to 0 for the constructor.
    // Only the restored value tells what the caller of ⎕NEW wants.
    exec_restore_modes(si_top<constructor_frame>()->modes);
    if (reg.result.value.as<space_record>()->own_name && !exec.modes.result_expected)
        reg.result.release(); // ⎕WC is shy
    si_drop_top();
    ns_pop_space_frame();
    return action::act_none;
}

// Points into the frame itself, so the pointer is good only until that frame is dropped.
exec_modes* oo_modes_kept_in(si_frame* frame) {
    return frame->is(entry::constructor) ? &static_cast<constructor_frame*>(frame)->modes : nullptr;
}

// A defined function must be running, and one of three things must hold: it runs in a class level,
// the current table may trigger, or the function is itself marked as a trigger or accessor.
bool oo_may_implement() {
    const held function = running_function();
    const bool is_trigger = reg.current_table->type & symtab_entry::may_trigger;
    return function && (reg.previous_space || is_trigger ||
                        oo_function_flags(function) & (member_flag::trigger | member_flag::accessor));
}

// A foreign base counts even without a constructor function, because its object has to be created.
// A missing next level means that there is nothing to do.
bool oo_base_needs_construction() {
    const class_level* const base = oo_find_class_level(ns_current_space(), reg.previous_space)->next();
    return base && (oo_choose_constructor(base, {}).function || foreign_base_of(ns_current_space()));
}

action oo_call_base_constructor() {
    const held function = running_function();
    const bool in_instance = ns_current_space()->flags & space_flag::is_instance && reg.previous_space;
    // In a function that is no constructor of an instance the line has no effect, and execution
    // simply goes on.
    if (!in_instance || !(oo_function_flags(function) & member_flag::constructor)) return action::act_none;
    temp_entry text{pock_share(oo_attributes(function)->base_text)};
    if (!text && !oo_base_needs_construction()) return action::act_none;
    exec_begin_detour(entry::base_constructor, action::act_next_token);
    if (!text) return call_base_constructor();
    // The text is executed for its result, which becomes the base's argument. If it is `x+1` and x
    // is 4, oo_base_constructor_step receives 5 in reg.result and moves it to reg.right.
    reg.right.take(text);
    reg.function = held::immediate(token::execute);
    exec.modes.result_expected = 1;
    return exec_call_value();
}

action oo_base_constructor_step() {
    // With an argument text this step comes twice: first own[0] is empty and the base constructor
    // is called, then it is set and the detour ends. Without a text only the second kind occurs.
    if (si_top<detour_frame>()->own[0]) return exec_end_detour();
    reg.right.take(reg.result);
    return call_base_constructor();
}

// Goes from the most derived class to its bases, one destructor a call. If C derives from B and B
// from A, and B has none, the first call starts C's, the second passes over B and starts A's, and
// the third answers act_none.
action oo_run_destructor(bool first) {
    const held finished = si_top<detour_frame>()->own[0]; // the class whose destructor has just ended
    const class_level* level =
        first ? oo_first_level(ns_current_space()) : oo_find_class_level(ns_current_space(), finished);
    if (level && !first) level = level->next();
    for (; level; level = level->next()) {
        held destructor;
        sym_each_defined(level->table, [&](const symtab_entry* member) {
            // Only the first destructor found in a level is used.
            if (!destructor && oo_function_flags(member->value) & member_flag::destructor) destructor = member->value;
        });
        if (!destructor) continue;
        // Recorded before the call, since the next step finds its way from here once this
        // destructor has ended.
        pock_install(si_top<detour_frame>()->own[0], level->space);
        return call_in_place(destructor, level->place());
    }
    return action::act_none;
}

void oo_destroy_all_instances() {
    destroy_instances([](const space_record*) { return true; });
}

bool oo_destroy_workspace_instances() {
    return destroy_instances(
        [](const space_record* space) { return ns_is_within(space, reg.root_space.as<space_record>()); });
}

held oo_instance_prototype(held of_class) {
    const temp_entry argument{pock_share(of_class)};
    temp_entry instance;
    // Goes through ⎕NEW itself, with the class as the sole argument, so the same checks apply and
    // a constructor that needs an argument does not fit. An error comes back as a number and is
    // signalled anew here.
    const slot quad_new{held::immediate(sysfn_function_code(u"NEW"))};
    if (const std::uint32_t error = exec_call_from_outside({.quiet = true}, nullptr, &argument, quad_new, &instance))
        err_signal(error);
    return instance.give();
}

} // namespace zalvor
