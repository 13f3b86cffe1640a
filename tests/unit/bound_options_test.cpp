// What a workspace keeps of the latest program that was made from it. Its file may be anybody's.
#include "files/bound/bound_options.h"

#include "spaces/sysvars/quadvar.h"
#include "spaces/wsinit.h"

#include <gtest/gtest.h>

using namespace zalvor;

TEST(bound_options, come_back_unless_they_make_no_sense) {
    ws_clear_workspace();
    sysfn_set_wsid_text(U"/apps/demo.zws");
    EXPECT_FALSE(bind_latest_options());
    EXPECT_EQ(bind_options_get().target, U"/apps/demo");

    bound_options wanted{.target = U"/tmp/x", .kind = bound_kind::standalone_exe, .flags = 0, .icon = U"a.ico"};
    wanted.key_file = U"my.snk";
    wanted.version = {{U"FileVersion", U"2.10"}, {U"Motto", U""}};
    bind_keep_options(wanted);
    const auto kept = bind_latest_options();
    ASSERT_TRUE(kept);
    EXPECT_EQ(kept->target, wanted.target);
    EXPECT_EQ(kept->kind, wanted.kind);
    EXPECT_EQ(kept->icon, wanted.icon);
    EXPECT_EQ(kept->key_file, wanted.key_file);
    EXPECT_EQ(kept->version, wanted.version);

    wanted.kind = bound_kind(77);
    bind_keep_options(wanted);
    EXPECT_FALSE(bind_latest_options());
    bind_release();
    EXPECT_FALSE(bind_latest_options());
}
