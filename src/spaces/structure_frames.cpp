#include "spaces/structure_frames.h"

#include "memory/heap/memory1.h"
#include "spaces/doors/net_doors.h"

#include <algorithm>

namespace zalvor {

structure_frame* ctrl_new_structure(unsigned depth, structure_size size) {
    const auto s = static_cast<structure_frame*>(ws_alloc(words_in<slots_frame> + size.words));
    std::fill_n(s->begin(), size.words, held{});
    s->count = 1;
    s->type = frame_type(structure_frame::frame_class, depth);
    s->link = {};
    s->slots = size.slots;
    return s;
}

bool ctrl_acts_when_left(const structure_frame* s) {
    // One that has ended does nothing more. But bytecode would use its frame for a loop, and a :With's is too short.
    return s->is_with() || s->type & (structure_frame::holds_tokens | structure_frame::disposes |
                                      structure_frame::fetches | structure_frame::has_ended);
}

void ctrl_dispose_of_contents(structure_frame* s) {
    if (s->type & structure_frame::disposes) net_dispose_when_left((*s)[0]);
    if (s->type & structure_frame::fetches) net_dispose_when_left(static_cast<loop_frame*>(s)->array);
}

void ctrl_abandon_structures(context_frame* f) {
    for (structure_frame* s = f->structures.as<structure_frame>(); s; s = s->link.as<structure_frame>())
        ctrl_dispose_of_contents(s);
}

} // namespace zalvor
