// Files as memory. A view takes the place of a part of a range from os_reserve, and goes with its os_release.
// Addresses and offsets are multiples of the page size.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

namespace zalvor {

enum class view_changes { stay_private, reach_the_file };
bool os_map_file(std::uint8_t* at, std::size_t bytes, int file, std::uint64_t offset, view_changes changes);
bool os_flush_view(std::uint8_t* at, std::size_t bytes);

// Where a view's file has no page to give, the program would end. The handler, which runs as a signal handler, answers
// how many bytes from that page on zeros are to take the place of; 0: the page is not its own.
void os_catch_lost_pages(std::size_t (*replaces)(const void* page));
bool os_map_lost_pages(std::uint8_t* at, std::size_t bytes); // such as no file has

// What is left of a page behind the end of its file reads as zeros, without a fault. So `changed` runs in the calling
// thread, as a signal handler, before anybody can see the new state of a file. False: the system has no watch to give.
bool os_watch_file(int file, void (*changed)());
void os_stop_watching(); // all of them

// For each page of a private view, whether it has become this process's own copy.
std::optional<std::vector<bool>> os_copied_pages(const std::uint8_t* at, std::size_t pages);

} // namespace zalvor
