// The doors between native code and APL, under heap stress: calls in, values that APL code fetches, assignments that
// others hear of. Cells of unused subtypes stand in for properties and for calls of other libraries.
#include "core/cells/resolve.h"
#include "core/doors/callin.h"
#include "core/doors/detour.h"
#include "memory/heap/memory1.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "runtime/attention.h"
#include "spaces/space.h"
#include "spaces/wsinit.h"

#include <gtest/gtest.h>

using namespace zalvor;

namespace {

enum : unsigned { native_cell = 3, property_cell = 30, future_cell = 29 };

held value_of(const char16_t* name) { return sym_lookup(name, insert::yes)->value; }

void assign(const char16_t* name, held owned) {
    temp_entry value{owned};
    symtab_entry* entry = sym_lookup(name, insert::yes);
    std::swap(entry->value, value.value);
    entry->classify(name_class::variable);
}

held cell(unsigned subtype, word own = 0) {
    constexpr std::int64_t words_of_future = 11;
    const auto made = static_cast<short_cell*>(exec_new_cell(words_of_future, subtype));
    made->own = own;
    return made;
}

// The line's value as ⍕ shows it, or its error.
std::string run(const std::string& line) {
    temp_entry text{pock_from_utf8(line)}, value;
    std::uint32_t error = exec_call_text_function("⍎", {.quiet = true}, nullptr, &text, &value);
    if (error == 0) error = exec_call_text_function("{,⍕⍵}", {}, nullptr, &value, &value);
    return error != 0 ? "error " + std::to_string(error) : pock_to_utf8(value.get());
}

action call_named(const char16_t* function) {
    reg.left.release();
    reg.function = pock_share(value_of(function));
    return exec_call_value();
}

class doors : public testing::Test {
    void SetUp() override {
        ws_clear_workspace();
        ws_set_stress(1);
    }
    void TearDown() override {
        ws_set_stress(0);
        EXPECT_EQ(si_top()->frame_class(), frame_kind::bottom);
        for (const unsigned subtype : {native_cell, property_cell, future_cell}) cell_table[subtype] = {};
        exec_deep_resolution = false;
    }
};

// Calls `inner` with the cell's number; an error comes back as its negated number.
held call_in(slot& from) {
    temp_entry argument{pock_from_int(int(from.value.as<short_cell>()->own))}, function{pock_share(value_of(u"inner"))};
    temp_entry answer;
    const std::uint32_t error = exec_call_from_outside({.quiet = true}, nullptr, &argument, function, &answer);
    return error != 0 ? pock_from_int(-int(error)) : answer ? answer.give() : pock_empty_text();
}

} // namespace

TEST_F(doors, calls_nest_and_keep_traps_out) {
    cell_table[native_cell] = {.value = call_in};
    for (const auto& [name, number] : {std::pair{u"n1", 1}, {u"n2", 2}, {u"n3", 3}})
        assign(name, cell(native_cell, number));
    const std::pair<const char*, const char*> cases[] = {
        {"⍵×7", "1 10 21 20 2"},          {"÷0", "1 10 ¯11 20 2"},       {"⎕SIGNAL 500", "1 10 ¯500 20 2"},
        {"{11::5 ⋄ ÷⍵}0", "1 10 5 20 2"}, {"{÷⍵}¨1 0", "1 10 ¯11 20 2"}, {"⍎''''", "1 10 ¯2 20 2"},
        {"⎕CLEAR", "1 10 ¯11 20 2"},
    };
    for (const auto& [innermost, expected] : cases) {
        run(std::string("inner←{⍵=1:{0::'outer' ⋄ 10,n2,20}0 ⋄ ⍵=2:n3 ⋄ ") + innermost + "} ⋄ 0");
        EXPECT_EQ(run("{0::'outermost' ⋄ 1,n1,⍵}2"), expected) << innermost;
        EXPECT_EQ(run("_←n1 ⋄ ⎕EN"), "0") << innermost;
    }
    run("inner←{n1} ⋄ 0");
    EXPECT_EQ(run("n1"), "¯10");
}

TEST_F(doors, a_call_leaves_registers_and_accessors_as_they_were) {
    reg.right.set(exec_execute_c_string("1000+⍳5"));
    pock_acc_open_array(acc_right, reg.right, value_type::int32);
    acc_right.next();
    EXPECT_EQ(run("⎕DL 0 ⋄ ÷0"), "error 11");
    acc_right.next();
    EXPECT_EQ(acc_right.int32, 1002);
    EXPECT_EQ(reg.right.accessor, &acc_right);
    reg.right.release();

    temp_entry nothing{pock_from_int(1)};
    EXPECT_EQ(exec_call_text_function("{}", {}, nullptr, &nothing, &nothing), 0u);
    EXPECT_TRUE(nothing.empty());
}

TEST_F(doors, apl_code_fetches_and_stores_values) {
    cell_table[property_cell] = {.fetch = [] { return call_named(u"get"); },
                                 .store = [] { return call_named(u"set"); }};
    assign(u"p", cell(property_cell));
    run("v←1 2 ⋄ _←⎕FX 'r←get' 'r←v' ⋄ _←⎕FX 'set x' 'v←2×x' ⋄ n←⎕NS'' ⋄ 0");
    EXPECT_EQ(run("(p+p),p[2],⊃¨p p"), "2 4 2 1 1");
    EXPECT_EQ(run("v,p←3"), "6 3");
    EXPECT_EQ(run("p+←1 ⋄ v"), "14");
    EXPECT_EQ(run("(a p b)←1 2 3 ⋄ a,v,b"), "1 4 3");
    EXPECT_EQ(run("(⎕THIS=#),n.(#.p),n.(#.p←5)"), "1 10 5");
    run("_←⎕FX 'r←get' 'r←÷0' ⋄ 0");
    EXPECT_EQ(run("{11::⍵ ⋄ 1+p}9"), "9");
}

TEST_F(doors, a_weak_interrupt_stops_before_the_next_line) {
    run("⎕FX'r←f' 'r←1' 'r←2'");
    temp_entry call{pock_from_utf8("f")}, value;
    rt_attention.line_stop = true;
    EXPECT_EQ(exec_execute_text(call, value), err::interrupt_at_line);
    EXPECT_EQ(run("f"), "2");
}

TEST_F(doors, futures_are_fetched_only_where_they_are_looked_at) {
    cell_table[future_cell] = {.fetch = [] { return call_named(u"get"); }, .is_future = true};
    exec_deep_resolution = true;
    assign(u"f", cell(future_cell));
    run("asked←0 ⋄ _←⎕FX 'r←get' 'asked+←1' 'r←1' ⋄ 0");
    EXPECT_EQ(run("g←f ⋄ deep←2 (3 (f 4)) f ⋄ (⍴deep),asked"), "3 0");
    EXPECT_EQ(run("(∊deep+g),asked"), "3 4 2 5 2 0");
    EXPECT_EQ(run("asked"), "3");
    EXPECT_EQ(run("asked←0 ⋄ _←∊deep ⋄ asked"), "2"); // it still holds its futures
    EXPECT_EQ(run("{f:7 8[f] ⋄ 0}0"), "7");
    EXPECT_EQ(run(":If f ⋄ a←5 ⋄ :End ⋄ a"), "5");
}
