// Files, locks, commands and waits.
#include "platform/files.h"
#include "platform/stream.h"
#include "runtime/files/file_io.h"
#include "runtime/waitwork.h"

#include <filesystem>
#include <gtest/gtest.h>

using namespace zalvor;

TEST(nfhelp, files_and_locks) {
    // The process number keeps test runs at the same time from sharing a file.
    const std::string path = std::filesystem::temp_directory_path() / ("file" + std::to_string(getpid()));
    const int file = os_open(path, open_for::new_file), again = os_open(path, open_for::both);
    ASSERT_TRUE(file >= 0 && again >= 0);
    // new_file refuses a path that exists, with error 17, EEXIST.
    EXPECT_EQ(os_open(path, open_for::new_file), -1);
    EXPECT_EQ(os_error(), 17);

    char buffer[10];
    EXPECT_EQ(nf_write_all(file, "abcdef", 6), 6);
    // Cutting the file to 4 bytes leaves the position at 6, and the other descriptor sees the new
    // size at once. Reading 10 bytes then gives the 4 that there are.
    EXPECT_TRUE(nf_set_end(file, 4));
    EXPECT_EQ(os_seek(file, 0, seek_from::here), 6);
    EXPECT_EQ(nf_size(again), 4);
    EXPECT_EQ(nf_read_all(again, buffer, sizeof buffer), 4);
    EXPECT_EQ(nf_read_all(-1, buffer, 1), -1);
    EXPECT_EQ(nf_size(-1), -1);

    // Ranges are start and length, so this locks bytes 0 to 9. The next request meets it at byte
    // 9, and the one from byte 10 does not. Locks count for each opening of the file: two
    // descriptors of one process shut each other out.
    EXPECT_EQ(os_lock_range(file, range_lock::exclusive, 0, 10), lock_answer::granted);
    EXPECT_EQ(os_lock_range(again, range_lock::shared, 9, 10), lock_answer::held_by_another);
    EXPECT_EQ(os_lock_range(again, range_lock::exclusive, 10, 10), lock_answer::granted);
    EXPECT_EQ(os_lock_range(file, range_lock::release, 0, 10), lock_answer::granted);
    EXPECT_EQ(os_lock_range(again, range_lock::shared, 0, 10), lock_answer::granted);
    EXPECT_EQ(os_lock_range(file, range_lock::shared, 0, 10), lock_answer::granted);
    os_close(file), os_close(again);
    EXPECT_TRUE(os_delete_file(path));
    // The name has a zero byte inside. It must be refused and not cut off there, which would make
    // the file just deleted anew.
    EXPECT_EQ(os_open(path + std::string("\0x", 2), open_for::replacing), -1);
}

TEST(nfhelp, commands_write_into_a_pipe) {
    const int output = nf_spawn_with_output("echo written; exit 3");
    char buffer[100];
    ASSERT_GE(output, 0);
    EXPECT_EQ(std::string(buffer, buffer + nf_read_all(output, buffer, sizeof buffer)), "written\n");
    // The child is known by its output descriptor, and its exit code can be fetched once; a second
    // wait gives -1.
    EXPECT_EQ(nf_wait_child(output), 3);
    EXPECT_EQ(nf_wait_child(output), -1);
    os_close(output);

    // The shell ends itself with signal 15, which is reported as 128 + 15, as shells do.
    const int killed = nf_spawn_with_output("kill -TERM $$");
    EXPECT_EQ(nf_wait_child(killed), 128 + 15);
    os_close(killed);
}

TEST(waitwork, whatever_comes_first_ends_the_wait) {
    int read_end, write_end;
    ASSERT_TRUE(rt_sem_create() && os_pipe(read_end, write_end));
    const int blocked[] = {read_end};
    rt_sem_release_request();
    EXPECT_EQ(rt_wait_for_work(blocked, -1), woken_otherwise);
    // A window message also ends the wait as woken_otherwise, so this waits again until there is
    // another cause.
    const auto wait_past_messages = [&] { // of windows that other tests have had
        int cause = woken_otherwise;
        while (cause == woken_otherwise) cause = rt_wait_for_work(blocked, -1);
        return cause;
    };
    rt_sem_release_interrupt();
    EXPECT_EQ(wait_past_messages(), woken_by_signal);
    os_write(write_end, "x", 1);
    // The answer for a descriptor is its index in blocked.
    EXPECT_EQ(wait_past_messages(), 0);
    os_close(read_end), os_close(write_end);

    volatile bool stop = false;
    rt_sem_release_interrupt(); // of no concern while nobody asks to stop
    EXPECT_GE(rt_delay_seconds(0.01, stop), 0.01);
    stop = true;
    // With stop set, even a wait of 1e300 seconds must end soon.
    EXPECT_LT(rt_delay_seconds(1e300, stop), 10);
}

TEST(stream, an_interrupt_ends_a_write_that_is_long_or_would_wait) {
    int read_end, write_end;
    ASSERT_TRUE(rt_sem_create() && os_pipe(read_end, write_end));
    const std::string all(1 << 20, 'a');
    rt_sem_release_interrupt();
    // 100 bytes fit into the empty pipe, so they are written although an interrupt is pending. The
    // megabyte after them meets the same interrupt and ends.
    EXPECT_EQ(os_write_stream(write_end, all.data(), 100).status, stream_status::data);
    EXPECT_EQ(os_write_stream(write_end, all.data(), all.size()).status, stream_status::interrupted);
    // Nobody reads, so this fills the pipe until a write brings no more data status. Then even 100
    // bytes would have to wait, and the interrupt ends them.
    while (os_write_stream(write_end, all.data(), all.size(), 0).status == stream_status::data) {
    }
    rt_sem_release_interrupt();
    EXPECT_EQ(os_write_stream(write_end, all.data(), 100).status, stream_status::interrupted);
    os_close(read_end), os_close(write_end);
}
