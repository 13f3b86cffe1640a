/*
 * Reserves the address range of the workspace and commits as much of its lower end as the heap
 * asks for. `workspace` describes the range in use, and ws_reserve_workspace must have filled it
 * before ws_region_commit can grow it. In stress mode the heap goes round a ring of ranges:
 * ws_region_open_next switches to the next one, and ws_region_hide_previous empties the one just
 * left, so the contents must be copied between the two calls.
 */
#include "memory/heap/region.h"

#include "platform/memory/memory.h"
#include "runtime/exits.h"
#include "runtime/settings/cmdline.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"

#include <algorithm>
#include <cstdio>

namespace zalvor {

std::uint64_t ws_size = 0;
std::uint64_t ws_preferred_base = 0;

namespace {

constexpr std::uint64_t smallest_workspace = 512 * 1024;

struct address_range {
    std::uint8_t* base = nullptr;
    std::uint64_t reserved = 0, committed = 0;
};

address_range workspace;

// Ranges that stress mode moves through. An address kept over a few moves must not become right again by chance.
constexpr unsigned stress_ranges = 13;
address_range stress_range[stress_ranges];
unsigned stress_current = 0;

std::uint64_t whole_pages(std::uint64_t bytes) {
    const std::uint64_t page = os_page_size();
    return (bytes + page - 1) / page * page;
}

bool reserve(address_range& range, std::uint64_t bytes, std::uint64_t preferred) {
    bytes = whole_pages(bytes);
    range = {os_reserve(bytes, preferred), bytes, 0};
    return range.base != nullptr;
}

// Sets the committed part to exactly these pages, up or down; on failure the range stays as it
// was. Going from 8 pages to 3 gives back the upper 5.
bool commit(address_range& range, std::uint64_t bytes) {
    bytes = whole_pages(bytes);
    if (bytes > range.reserved) return false;
    if (bytes > range.committed) {
        if (!os_commit(range.base + range.committed, bytes - range.committed)) return false;
    } else {
        os_decommit(range.base + bytes, range.committed - bytes);
    }
    range.committed = bytes;
    return true;
}

} // namespace

std::uint8_t* ws_reserve_workspace() {
    const bool size_asked = ws_size != 0;
    const std::uint64_t wanted = size_asked ? ws_size : std::max(os_most_memory(), smallest_workspace);
    ws_size = wanted;
    // Each failure takes off a sixteenth, as in 1024 MiB, 960, 900, until a range fits or the size
    // falls below the smallest.
    while (!reserve(workspace, ws_size, ws_preferred_base)) {
        ws_size -= ws_size / 16;
        if (ws_size < smallest_workspace) return nullptr;
    }
    os_prefer_large_pages(workspace.base, workspace.reserved);
    ws_preferred_base = 0;
    if (ws_size == wanted) return workspace.base;

    // The process may not have more, and it needs some for itself.
    os_release(workspace.base, workspace.reserved);
    // If 900 MiB could be had of 1024, the workspace takes 787.5 and leaves the rest to the
    // process.
    ws_size -= ws_size / 8;
    if (size_asked)
        std::fprintf(stderr,
                     "There is insufficient free contiguous memory to obtain a %s workspace.\n"
                     "%s can obtain a %s workspace.\n",
                     rt_format_size(wanted).c_str(), utf8_from_utf32(product_title).c_str(),
                     rt_format_size(ws_size).c_str());
    return reserve(workspace, ws_size, 0) ? workspace.base : nullptr;
}

void ws_reserve_failed() {
    std::fprintf(stderr, "There is insufficient free contiguous memory to obtain a %s workspace.\n",
                 rt_format_size(ws_size).c_str());
    rt_exit(1);
}

bool ws_region_commit(std::uint64_t bytes, region_growth kind) {
    const bool asks = kind == region_growth::considerate && bytes > workspace.committed && bytes > os_small_memory;
    if (asks && bytes - workspace.committed > os_spare_memory()) return false;
    return commit(workspace, bytes);
}

std::uint8_t* ws_region_open_next() {
    // The first call enters the ordinary workspace as range 0 of the ring.
    if (stress_range[stress_current].base == nullptr) stress_range[stress_current] = workspace;
    const unsigned next = (stress_current + 1) % stress_ranges;
    if (stress_range[next].base == nullptr && !reserve(stress_range[next], workspace.reserved, 0)) return nullptr;
    if (!commit(stress_range[next], workspace.committed)) return nullptr;
    // ws_region_commit changes only `workspace`, so its slot is brought up to date before the
    // switch. What can fail comes earlier: on null the old range is still in use.
    stress_range[stress_current] = workspace;
    stress_current = next;
    workspace = stress_range[next];
    return workspace.base;
}

// Adding stress_ranges before taking off 1 keeps the index from passing below 0: from range 0 it
// gives 12.
void ws_region_hide_previous() { commit(stress_range[(stress_current + stress_ranges - 1) % stress_ranges], 0); }

} // namespace zalvor
