// A test that ends a process starts the program anew for it. A mere copy of a process with threads can wait for ever
// for a lock that one of them held.
#include <gtest/gtest.h>

namespace {

class starts_anew : public testing::Environment {
    void SetUp() override { testing::FLAGS_gtest_death_test_style = "threadsafe"; }
};

const testing::Environment* const death_tests = testing::AddGlobalTestEnvironment(new starts_anew); // which deletes it

} // namespace
