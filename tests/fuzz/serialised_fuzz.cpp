// Any bytes are a value or an APL error, and a value can be written again. The corpus holds what 1(220⌶) gives.
//
//     build/fuzz/serialised_fuzz -max_len=8000 corpus
#include "data/serial/partner.h"
#include "memory/compact.h"
#include "memory/heapcheck.h"
#include "typing.h"

using namespace zalvor;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    [[maybe_unused]] static const bool started = (fuzz::start(), true);
    if (size < 2) return 0;
    err_guard([&] {
        partner_memory source({data + 2, size - 2});
        temp_entry value;
        wsfile_partner_read_value(value, source, {.from = rt_arch_byte_options(data[1])});
        if (value) wsfile_partner_bytes(value);
    });
    ws_check_heaps();
    ws_compact();
    return 0;
}
