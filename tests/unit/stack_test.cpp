// What no typed line reaches: the exchange of local and outer values, and frames that somebody else still holds.
#include "core/exec.h"
#include "memory/heap/memory1.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"
#include "spaces/wsinit.h"

#include <gtest/gtest.h>

using namespace zalvor;

namespace {

// Drives the stack of frames by direct calls instead of by running APL code. A name gets an outer
// value, a frame with a fixed number of places is pushed, names are localised into it one by one,
// and the visible value is read after each swap or pop. The names live in one symbol table that is
// set up once for the suite, so the tests use different ones.
class localise : public testing::Test {
  protected:
    static void SetUpTestSuite() { ws_init_workspace(); }
};

symtab_entry* name(const char16_t* text) { return sym_lookup(text, insert::yes); }

void assign(const char16_t* text, int n) {
    temp_entry value{pock_from_int(n)};
    std::swap(name(text)->value, value.value);
    name(text)->classify(name_class::variable);
}
int value_of(const char16_t* text) { return pock_item_int(name(text)->value.get(), 0, -1); }

void localise_as(const char16_t* text, int n) {
    temp_entry names;
    pocket* list = ws_alloc(4);
    list->count = 1;
    list->type = word(pocket_class::list) | 1 << 4;
    names.set(list);
    static_cast<pocket_list*>(names.get())->begin()[0] = pock_share(held(name(text)));
    si_localise_name(0, pock_from_int(n), name_class::variable, static_cast<pocket_list*>(names.get()));
}

} // namespace

TEST_F(localise, outer_values_come_out_and_go_back) {
    assign(u"a", 1);
    // Three places: two for a and one for ⎕IO.
    si_push_local_frame(3);
    localise_as(u"a", 2);
    localise_as(u"a", 3); // a result and an argument of one name
    shadow_localise_sysvar(sysvar::io);
    reg.right.set(pock_bool_zero());
    sysfn_sysvar_assign(sysvar::io);
    reg.right.release();
    si_push_local_frame(1);
    localise_as(u"a", 4);

    // The swap reaches through both frames at once: a goes from 4 past 3 and 2 to 1, and ⎕IO from
    // 0 to 1.
    si_swap_local_global();
    EXPECT_EQ(value_of(u"a"), 1);
    EXPECT_EQ(quad_io(), 1);
    si_swap_locals_back();
    EXPECT_EQ(value_of(u"a"), 4);
    EXPECT_EQ(quad_io(), 0);
    si_pop_localisation_frame();
    EXPECT_EQ(value_of(u"a"), 3);
    // This frame holds a twice, so its places must be undone from the last to the first: 3, 2, 1.
    // The other order would leave 2.
    si_pop_localisation_frame();
    EXPECT_EQ(value_of(u"a"), 1);
    EXPECT_EQ(quad_io(), 1);
}

TEST_F(localise, a_full_workspace_brings_back_the_names_done_so_far) {
    assign(u"b", 1);
    si_push_local_frame(3);
    localise_as(u"b", 2); // and there it ends: two places stay empty
    si_pop_localisation_frame();
    EXPECT_EQ(value_of(u"b"), 1);
}

TEST_F(localise, a_frame_that_is_still_held_outlives_its_pop) {
    temp_entry seven{pock_from_int(7)}, first{pock_share(seven.value)}, second;
    pock_push_hold(first);
    temp_entry held_frame{pock_share(held(si_top()))};
    pock_push_hold(second);
    si_drop_top();
    si_drop_top();
    // Both drops are done, so the one reference left is held_frame's own.
    EXPECT_EQ(held_frame->count, 1u);
    EXPECT_EQ(static_cast<holding_frame*>(held_frame.get())->value, seven.value);
}
