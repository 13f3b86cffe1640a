/*
 * Hands out an argument's items in the wanted type, straight from its data or through a small
 * buffer that a forward-moving cursor refills; the whole-array conversion is built on the same
 * source.
 */
#include "scalar/scalsource.h"

#include "codes/messages/general_messages.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"

#include <algorithm>
#include <cstring>

namespace zalvor {

using enum element_type;

scal_source::scal_source(const slot& array, element_type wanted, word first)
    : from(array->element(), array->data()), wanted(wanted), single(array->item_count() == 1),
      direct(array->element() == wanted) {
    if (!single) from.seek(first);
    // A single item is converted once, here; later calls of `items` return the buffer whatever
    // position they ask for.
    if (single && !direct) convert(1);
}

const void* scal_source::items(word start, word count) {
    if (direct) return from.start + (single ? 0 : start * info_of(wanted).bytes);
    // `start` isn't used when converting: the cursor stands where the last stretch ended.
    if (!single) convert(count);
    return buffer;
}

void scal_source::convert(word count) {
    // What may not fit is checked item by item: complex numbers as real ones, decimals as floats. Floats have the same
    // `order` as decimals, but always fit.
    const bool narrows = info_of(from.element).order >= info_of(wanted).order && from.element != float64;
    if (!narrows) {
        cursor_acc to(wanted, buffer);
        return pock_convert_run(to, from, count);
    }
    if (from.element == decf_bid) from.message = why::beyond_range_of_binary_floats;
    const acc_step read = acc_reader_table[unsigned(from.element)][unsigned(wanted)];
    const unsigned bytes = info_of(wanted).bytes;
    for (word i = 0; i < count; ++i) {
        read(&from);
        std::memcpy(buffer + i * bytes, &from.value<std::uint8_t>(), bytes);
    }
}

void scal_convert_argument(slot& s, element_type wanted) {
    if (s->element() == wanted) return;
    temp_entry made;
    // Allocated before the source exists, since the source keeps a plain pointer into the data of
    // `s`.
    pock_new_like(made, wanted, s);
    scal_source source(s, wanted);
    const unsigned bytes = info_of(wanted).bytes;
    for (word start = 0, n = made->item_count(); start < n; start += scal_source::stretch) {
        ws_meet_interrupt();
        const word count = std::min(scal_source::stretch, n - start);
        std::memcpy(made->data() + start * bytes, source.items(start, count), count * bytes);
    }
    // Only now does `s` change, so an interrupt in the loop leaves the argument as it was.
    s.take(made);
}

} // namespace zalvor
