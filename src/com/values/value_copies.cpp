#include "com/values/value_copies.h"

#include <cstring>
#include <new>

namespace zalvor {

namespace {

bool is_object(std::uint16_t type) { return type == ZALVOR_VT_DISPATCH || type == ZALVOR_VT_UNKNOWN; }

zalvor_items* copy_of_items(const zalvor_items& items) {
    zalvor_value whole{};
    whole.type = ZALVOR_VT_ARRAY;
    whole.items = zalvor_new_items(items.type, items.rank, items.shape);
    if (!whole.items) throw std::bad_alloc();
    com_variant copy(whole); // gives back what has been copied, if there is no memory for the rest
    const std::size_t size = zalvor_item_size(items.type);
    if (items.type != ZALVOR_VT_VARIANT && items.type != ZALVOR_VT_BSTR && !is_object(items.type)) {
        std::memcpy(whole.items->first, items.first, items.count * size);
        return copy.give().items;
    }
    for (std::uint64_t i = 0; i < items.count; ++i) {
        zalvor_value item{};
        item.type = items.type;
        const bool is_whole = items.type == ZALVOR_VT_VARIANT;
        std::memcpy(is_whole ? static_cast<void*>(&item) : item.words, static_cast<char*>(items.first) + i * size,
                    size);
        const zalvor_value own = com_copy_of(item).give();
        std::memcpy(static_cast<char*>(whole.items->first) + i * size,
                    is_whole ? static_cast<const void*>(&own) : own.words, size);
    }
    return copy.give().items;
}

} // namespace

com_variant com_copy_of(const zalvor_value& value) {
    zalvor_value copy = value;
    if (value.type & ZALVOR_VT_BYREF) return com_variant(copy);
    if (value.type & ZALVOR_VT_ARRAY)
        copy.items = value.items ? copy_of_items(*value.items) : nullptr;
    else if (value.type == ZALVOR_VT_BSTR && value.text)
        copy.text = zalvor_new_text(value.text, zalvor_text_length(value.text));
    else if (is_object(value.type))
        copy.object = com_object::held(value.object).give();
    if (value.type == ZALVOR_VT_BSTR && value.text && !copy.text) throw std::bad_alloc();
    return com_variant(copy);
}

} // namespace zalvor
