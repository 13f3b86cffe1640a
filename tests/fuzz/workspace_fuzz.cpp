// Any bytes are a workspace or a refusal, for a copy as for a load. The corpus holds saved workspaces; those whose
// checksum word is 0 get furthest.
//
//     build/fuzz/workspace_fuzz -max_len=30000 corpus
#include "files/workspace/wscopy.h"
#include "files/workspace/wsload.h"
#include "memory/compact.h"
#include "memory/heapcheck.h"
#include "spaces/wsinit.h"
#include "typing.h"

using namespace zalvor;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    [[maybe_unused]] static const bool started = (fuzz::start(), true);
    err_guard([&] {
        partner_memory source({data, size});
        heap_image image = wsfile_read_image(source, image_use::copy);
        image.show_global_values();
        wsfile_copy(image, {}, protection::special_names, [](why::number, std::u16string_view) {});
    });
    ws_check_heaps();
    err_guard([&] {
        partner_memory source({data, size});
        wsfile_load(source, after_load::stay_quiet);
    });
    ws_check_heaps();
    ws_compact();
    ws_clear_workspace();
    return 0;
}
