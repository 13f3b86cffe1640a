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

// A page that the view's file no longer has, since it was cut or its disk is full, would end the program when it is
// used. Instead `replaces` runs, as a signal handler, and answers how many bytes from that page on are to become zeros.
// 0: it doesn't know the page, and the program ends.
void os_catch_lost_pages(std::size_t (*replaces)(const void* page));
bool os_map_lost_pages(std::uint8_t* at, std::size_t bytes); // makes such pages: the next use is caught like that

// Where a file was cut within a page, the rest of that page reads as zeros and nothing is caught. So `changed` runs as
// a signal handler, in the thread that has called this, at once when somebody writes to the file or cuts it. All files
// share one `changed`. False: the system has no watch to give.
bool os_watch_file(int file, void (*changed)());
void os_stop_watching(); // all of them

// For each page of a private view, whether it has become this process's own copy.
std::optional<std::vector<bool>> os_copied_pages(const std::uint8_t* at, std::size_t pages);

} // namespace zalvor
