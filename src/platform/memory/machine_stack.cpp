/*
 * Asks the thread library for the bounds of the calling thread's stack, then tests an address
 * against them or copies words out. When the bounds can't be had, whole_stack is empty: no address
 * lies on it and nothing is copied.
 */
#include "platform/memory/machine_stack.h"

#include <algorithm>
#include <pthread.h>

namespace zalvor {

namespace {

using stack_words = std::span<const std::uint64_t>;

stack_words whole_stack() {
    pthread_attr_t attributes;
    void* lowest = nullptr;
    std::size_t bytes = 0;
    if (pthread_getattr_np(pthread_self(), &attributes) != 0) return {};
    pthread_attr_getstack(&attributes, &lowest, &bytes);
    pthread_attr_destroy(&attributes);
    return {static_cast<const std::uint64_t*>(lowest), bytes / sizeof(std::uint64_t)};
}

bool contains(stack_words stack, const void* address) {
    return address >= stack.data() && address < stack.data() + stack.size();
}

} // namespace

bool os_is_on_stack(const void* address) {
    static thread_local const stack_words stack = whole_stack();
    return contains(stack, address);
}

[[gnu::no_sanitize_address]] std::size_t os_copy_stack(std::span<std::uint64_t> into) {
    const stack_words stack = whole_stack();
    const auto frame = static_cast<const std::uint64_t*>(__builtin_frame_address(0));
    // In a stack of 1000 words with the frame at word 900 and room for 64, words 900 to 963 are
    // copied. When the frame lies elsewhere, it is words 936 to 999.
    const stack_words used =
        contains(stack, frame) ? stack.subspan(frame - stack.data()) : stack.last(std::min(stack.size(), into.size()));
    const volatile std::uint64_t* const from = used.data(); // no library routine: a sanitizer would object
    const std::size_t count = std::min(used.size(), into.size());
    for (std::size_t i = 0; i < count; ++i) into[i] = from[i];
    return count;
}

} // namespace zalvor
