// What only the tools of the development environment reach: descriptions of names, paths as text, shared handles, and
// the monitor of primitives.
#include "core/doors/callin.h"
#include "core/watch/aplmon.h"
#include "memory/heap/weak_references.h"
#include "memory/values/pockutil.h"
#include "spaces/space.h"
#include "spaces/space_paths.h"
#include "spaces/wsinit.h"
#include "system/names/descriptions.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <unistd.h>

using namespace zalvor;

namespace {

// The added 0 gives the line a value, so an empty entry means that it failed. ASSERT_TRUE leaves
// only this function; the test goes on.
void run(const std::string& line) { ASSERT_TRUE(temp_entry{exec_execute_c_string(line + " ⋄ 0")}) << line; }
// Inserting lets even a name that nothing defines, such as none, have an entry to describe.
symtab_entry* named(std::u16string_view name) { return sym_lookup(name, insert::yes); }

// Each test starts from a cleared workspace, so names made by one are not found by the next.
class tools : public testing::Test {
    void SetUp() override { ws_clear_workspace(); }
};

TEST_F(tools, names_are_described) {
    run("s←7 ⋄ v←'twelve chars' ⋄ m←3 4⍴0 1 ⋄ a←2 3 4⍴0.5 ⋄ n←⎕NS'' ⋄ sum←+/ ⋄ d←{⍵[1;]} ⋄ "
        "_←⎕FX,⊂'r←x f y;a;b ⍝ note' ⋄ _←⎕FX,⊂'secret' ⋄ ⎕LOCK'secret' ⋄ rep←⎕OR'f' ⋄ _←'DDE:Sheet|Book'⎕SVO'cell "
        "R1C1'");
    const std::u16string_view cases[][3] = {
        {u"s", u"Variable", u"Scalar: int"},       {u"v", u"Variable", u"Vector: 12 char"},
        {u"m", u"Variable", u"Matrix: 3x4 bool"},  {u"a", u"Variable", u"Array: 2x3x4 double"},
        {u"rep", u"Variable", u"Object rep of f"}, {u"cell", u"Variable", u"Sheet|Book!R1C1"},
        {u"n", u"Namespace", u"Namespace"},        {u"f", u"Function", u"r←x f y"},
        {u"secret", u"Function", u"Locked"},       {u"sum", u"Function", u"+/"},
        {u"d", u"Function", u"{⍵[1;]}"},           {u"none", u"Undefined", u""},
    };
    for (const auto& [name, class_word, description] : cases) {
        EXPECT_EQ(std::u16string(sym_class_word(named(name))), std::u16string(class_word));
        EXPECT_EQ(sym_describe_value(named(name)), std::u16string(description));
    }
    // The array a holds 2×3×4 = 24 doubles of 8 bytes; what is more than 192 is the cost of the
    // array itself.
    EXPECT_GT(sym_value_size(temp_entry{pock_share(named(u"a"))}), 24 * 8);
    EXPECT_EQ(sym_value_size(temp_entry{pock_share(named(u"none"))}), 0);
}

TEST_F(tools, paths_are_made_plain_and_short) {
    // A ## cancels the name before it, and # or ⎕SE discards all that stands before. In a.#.##.b
    // the root has no parent, so ## vanishes there; in a.##.##.b the second ## has nothing left to
    // cancel and stays.
    const std::u16string cases[][2] = {
        {u"#.a.##.b", u"#.b"}, {u"a.#.##.b", u"#.b"}, {u"a.⎕se.b", u"⎕SE.b"}, {u"a.##.##.b", u"##.b"}};
    for (const auto& [given, plain] : cases) EXPECT_EQ(ns_normalise_path(given), plain);
    // The name is shortened in place. Only one below # can be made relative, so the caller must
    // look at the result.
    std::u16string inside = u"#.a.b", outside = u"⎕SE.a";
    EXPECT_TRUE(ns_make_name_relative(inside));
    EXPECT_EQ(inside, u"a.b");
    EXPECT_FALSE(ns_make_name_relative(outside));
}

TEST_F(tools, shared_handles_are_reused_and_go_together) {
    run("n←⎕NS''");
    space_record* const space = ns_deref_space(named(u"n")->value);
    const weak_handle own = weak_ref_new(space), shared = weak_ref_shared(space);
    EXPECT_NE(own, shared);
    EXPECT_EQ(weak_ref_shared(space), shared);
    // Dropping the shared handles empties them but leaves a handle made by weak_ref_new pointing
    // at its space.
    weak_ref_drop_shared();
    EXPECT_TRUE(weak_ref_target(shared).empty());
    EXPECT_EQ(weak_ref_target(own), held(space));
}

TEST_F(tools, the_monitor_reports_the_innermost_primitives) {
    const std::string path = testing::TempDir() + "monitor" + std::to_string(getpid()) + ".csv";
    run("_←⎕FX'work;i;x' ':For i :In 300⍴1' 'x←1.5+⍳5' ':End' 'x←-⍬' 'x←+/1 2' 'x←abs ¯1' 'x←i x' '(1↑x)←x[2]' "
        "'x←x[⊂,1]' ⋄ _←⎕NA'I4 libc.so.6|abs "
        "I4'");
    EXPECT_EQ(sysfn_aplmon_set_file(path), "");
    // The path runs through a plain file as if it were a directory, so it cannot be opened. The
    // next change still returns the first path: a failed one leaves the monitor as it was.
    EXPECT_THROW(sysfn_aplmon_set_file(path + "/no/file"), apl_error);
    run("work");
    // An empty name switches the monitor off and returns the file used so far. The report is read
    // only after this.
    EXPECT_EQ(sysfn_aplmon_set_file(""), path);
    EXPECT_FALSE(aplmon_active);
    std::ifstream file(path);
    const std::string report(std::istreambuf_iterator<char>(file), {});
    std::filesystem::remove(path);
    // The loop in work adds 1.5 to a vector of five 300 times, hence a float64 of rank 0, an int8
    // of rank 1 and 300 hits. The comparison stops before the time, which differs from run to run.
    EXPECT_TRUE(report.starts_with("token,lfn,rfn,ltype,rtype,lrank,rrank,lbound,rbound,hitcount,time\n"
                                   "plus,,,float64,int8,0,1,1<1,5<9,300,"))
        << report;
    // These are searched for one by one, because their order is not part of the promise.
    for (const char* line :
         {"\nminus,,,,int8,,1,,0<0,1,", "\nslash,plus,,,int8,,1,,2<4,1,", "\nquadNA call,,,,int8,,0,,1<1,1,",
          "\nsimple indexing,,,", "\nreach indexing,,,", "\nstranding,,,", "\nselassi pre-scan,,,,,,,,,1,",
          "\ntradfn init,,,,,,,,,1,", "\ncontrol structures,,,,,,,,,", "\naplmon total,,,,,,,,,,"})
        EXPECT_NE(report.find(line), report.npos) << line << report;
}

} // namespace
