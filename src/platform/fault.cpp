/*
 * Reads one setting at start-up and weighs each disk step reported to os_fault_at against it. A
 * single static count is shared by all kinds of step, so the number to put in the setting depends
 * on the order in which the program touches its files.
 */
#include "platform/fault.h"

#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <string>

namespace zalvor {

namespace {

struct fault_plan {
    std::string kind;
    long step = 0; // 0: none
};

fault_plan read_plan() {
    const char* setting = std::getenv("ZALVOR_FAULT");
    const std::string text = setting ? setting : "";
    const std::size_t colon = text.find(':');
    if (colon == text.npos) return {};
    return {text.substr(0, colon), std::atol(text.c_str() + colon + 1)};
}

const fault_plan plan = read_plan();

} // namespace

bool os_faults_wanted() { return plan.step != 0; }

fault os_fault_at(disk_step step) {
    static long steps = 0;
    if (!os_faults_wanted() || ++steps < plan.step) return fault::none;
    const bool watched = plan.kind == "watch";
    if (steps > plan.step && plan.kind != "full" && !watched) return fault::none;
    constexpr const char* names[] = {"write", "resize", "sync", "rename"};
    if (steps == plan.step || watched) std::fprintf(stderr, "ZALVOR_FAULT %s\n", names[static_cast<int>(step)]);
    if (watched) {
        std::raise(SIGSTOP);
        return fault::none;
    }
    if (plan.kind == "tear" && step == disk_step::write) return fault::tear;
    // A tear at a step other than a write has no bytes to halve, so it kills at once.
    if (plan.kind == "tear" || plan.kind == "stop") os_fault_stop();
    errno = ENOSPC;
    return fault::fail;
}

void os_fault_stop() {
    std::raise(SIGKILL);
    std::abort();
}

} // namespace zalvor
