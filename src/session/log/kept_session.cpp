#include "session/log/kept_session.h"

#include "platform/folders.h"
#include "platform/paths.h"
#include "runtime/core_names.h"
#include "runtime/files/file_io.h"
#include "runtime/files/native_ties.h"
#include "runtime/files/replacement.h"
#include "runtime/settings/cmdline.h"
#include "runtime/text/utf.h"
#include "session/log/line_reader.h"
#include "session/log/log_file.h"
#include "session/text/input_history.h"
#include "session/text/input_line.h"

namespace zalvor {

namespace {

std::string log_path; // empty: nothing is kept
std::optional<file_status> log_as_we_know_it;
bool is_shared = false;     // the file has lines of other sessions that ours lacks
bool shows_another = false; // the user has opened a log of another file
int fault = 0;              // why it cannot be written, as os_error() has it
bool was_told = false;
bool was_told_at_start = false; // the user knows that the lines of this session stay in no file

open_file notebook; // locked while its session lives
std::string notebook_path;

std::string history_path() { return log_path + ".history"; }

std::u32string contents_of(int file) {
    std::string all(std::size_t(std::max<std::int64_t>(0, nf_size(file))), '\0');
    all.resize(std::size_t(std::max<std::int64_t>(0, nf_read_all(file, all.data(), all.size()))));
    return utf32_from_utf8(all);
}

void read_history(input_history& into) {
    const open_file file(os_open(history_path(), open_for::reading));
    if (!file) return;
    for (const auto& line : lines_from_text(contents_of(file))) into.sess_history_add(line->text);
}

// The file may have got lines of other sessions since we read it.
void add_to_history(const std::vector<std::u32string>& typed) {
    input_history history(sess_history().most_bytes());
    read_history(history);
    for (const std::u32string& line : typed) history.sess_history_add(line);
    std::string all;
    for (const std::u32string& line : history.lines()) all += utf8_from_utf32(line) + '\n';
    sess_write_private_file(history_path(), all);
}

void write_log(const log_lines& lines) { fault = sess_write_log_file(lines, log_path) ? 0 : os_error(); }

void tell_of_fault() {
    if (fault == 0 || std::exchange(was_told, true)) return;
    os_set_error(fault);
    sess_log_file_is_lost(log_path);
}

bool add_to_log(const log_lines& lines) {
    std::size_t bytes = 0;
    for (const older_line& line : lines) bytes += sess_size_of(line.text);
    const std::size_t most = sess_log_limit();
    log_lines all = log_file_reader(log_path).next_lines(INT32_MAX, most - std::min(most, bytes));
    all.insert(all.end(), lines.begin(), lines.end());
    write_log(all);
    return fault == 0;
}

// ---- the notebook: a line of text for each of the log, and in front of it a mark

constexpr char32_t typed_mark = U'>', further_mark = U'+', answer_mark = U' '; // the second: typed, and in a group

std::string texts_beside(const std::string& notebook_path) { return notebook_path + ".texts"; }

void tell_of_noted_texts(const std::string& path) {
    if (!os_status(texts_beside(path))) return;
    const std::string kept = fatal_keep_texts(texts_beside(path), os_folder_of(log_path));
    if (!kept.empty()) add_to_log({{U"The texts that you had changed are in"}, {utf32_from_utf8(kept)}});
}

bool add_noted_lines(int file, const std::string& path) { // false: the log can't be written
    log_lines lines;
    std::vector<std::u32string> typed;
    const std::u32string all = contents_of(file);
    for (const auto& line : lines_from_text(std::u32string_view(all).substr(0, all.rfind(U'\n') + 1))) {
        if (line->text.empty()) continue; // behind the last line end
        const char32_t mark = line->text[0];
        lines.push_back({line->text.substr(1), mark != answer_mark, mark == further_mark});
        const std::size_t prompt = lines.back().text.find_first_not_of(U' ');
        if (lines.back().was_typed && prompt != std::u32string::npos) typed.push_back(lines.back().text.substr(prompt));
    }
    if (!lines.empty() && !add_to_log(lines)) return false;
    if (!typed.empty()) add_to_history(typed);
    tell_of_noted_texts(path);
    return true;
}

// Nobody holds a lock on what a killed session has left.
int find_notebooks() {
    constexpr int most = 64;
    int others = 0;
    for (int number = 1; number <= most; ++number) {
        const std::string path = log_path + ".session" + std::to_string(number);
        open_file file(os_open(path, open_for::both));
        const bool exists = bool(file);
        if (!exists && notebook) continue;
        if (!exists) file.reset(os_open(path, open_for::new_file, owner_only));
        if (!file) fault = os_error();
        if (!file) return others;
        if (os_lock_file(file, range_lock::exclusive) != lock_answer::granted) {
            ++others;
            continue;
        }
        if (exists && !add_noted_lines(file, path)) continue; // it waits for the next session
        if (notebook) {
            os_delete_file(path);
            continue;
        }
        os_set_file_size(file, 0);
        notebook = std::move(file);
        notebook_path = path;
    }
    return others;
}

bool is_noted(const text_line& line) { return line.marks & log_mark::noted; }

// Where others have written, or another log shows, those of our lines are added that the file doesn't have yet.
void save(session_log& log) {
    sess_read_whole_log();
    const open_file turn = lock_folder_of(log_path);
    is_shared = is_shared || os_status(log_path) != log_as_we_know_it;
    int first = log.head();
    const int oldest = first - sess_lines_since_start(log);
    while (first > oldest && !(log.text.lines[first - 1].marks & log_mark::saved)) --first;
    if (is_shared || shows_another)
        add_to_log(sess_lines_to_keep(log, first));
    else
        write_log(sess_lines_to_keep(log)); // also what the user took out of old lines
    if (fault != 0) return;
    for (int line = first; line < log.head(); ++line)
        log.text.lines.set_marks(line, log.text.lines[line].marks | log_mark::saved);
    log_as_we_know_it = os_status(log_path);
}

void save_now(session_log& log) {
    save(log);
    was_told = false;
    tell_of_fault();
    if (fault == 0) sess_forget_noted_lines();
}

} // namespace

int sess_begin_to_keep() {
    log_path = sess_log_file_name();
    if (log_path.empty()) return 0;
    const open_file turn = lock_folder_of(log_path);
    const int others = find_notebooks();
    if (fault == 0 && os_status(log_path) && !os_may_write(log_path)) fault = os_error();
    was_told_at_start = fault != 0;
    log_as_we_know_it = os_status(log_path);
    read_history(sess_history());
    sess_history().begin_session();
    return others;
}

void sess_note_lines(session_log& log) {
    tell_of_fault();
    int end = log.head(); // this line is still being written, or typed with others below it
    while (end > 0 && log.text.lines[end].marks & log_mark::inserted) --end;
    if (!notebook || end == 0 || is_noted(log.text.lines[end - 1])) return;
    const std::int64_t longest = 4 * std::int64_t(log.most_bytes); // most of it has left the log long ago
    const bool begins_again = os_seek(notebook, 0, seek_from::end) > longest && os_set_file_size(notebook, 0);
    const int oldest = log.head() - sess_lines_since_start(log);
    int first = end;
    while (first > oldest && (begins_again || !is_noted(log.text.lines[first - 1]))) --first;
    std::string noted;
    for (int line = first; line < end; ++line) {
        const text_line& one = log.text.lines[line];
        const auto old = log.old_texts.find(&one);
        const char32_t typed = sess_goes_on_group(log, line) ? further_mark : typed_mark;
        const char32_t mark = one.marks & log_mark::typed ? typed : answer_mark;
        noted += utf8_from_utf32(mark + (old == log.old_texts.end() ? one.text : old->second) + U'\n');
    }
    const std::int64_t before = os_seek(notebook, 0, seek_from::end);
    if (nf_write_all(notebook, noted.data(), noted.size()) != std::int64_t(noted.size())) {
        os_set_file_size(notebook, before); // the disk may have room again when the next lines come
        return;
    }
    for (int line = first; line < end; ++line)
        log.text.lines.set_marks(line, log.text.lines[line].marks | log_mark::noted);
}

void sess_forget_noted_lines() {
    if (notebook) os_set_file_size(notebook, 0);
}

bool sess_has_notebook() { return bool(notebook); }

bool sess_note_texts(const std::string& texts) {
    if (!notebook) return true;
    if (!texts.empty()) return sess_write_private_file(texts_beside(notebook_path), texts);
    os_delete_file(texts_beside(notebook_path));
    return true;
}

bool sess_save_log_now(const std::string& path) {
    if (path != log_path || !sess_log()) return false;
    if (std::exchange(shows_another, false)) { // which is to take the place of the old one
        is_shared = false;
        log_as_we_know_it = os_status(log_path);
    }
    save_now(*sess_log());
    return true;
}

bool sess_leave_log() {
    if (!sess_log() || log_path.empty()) return true;
    save_now(*sess_log());
    return fault == 0 || was_told_at_start; // where none can be kept, others can still be read
}

void sess_has_opened_log(const std::string& path) { shows_another = path != log_path; }

void sess_save_log_at_end() {
    session_log* const log = sess_log();
    if (!log || log_path.empty()) return;
    sess_note_texts({});
    if (sess_saves_log) {
        sess_keep_unfinished_lines(*log);
        save(*log);
        {
            const open_file turn = lock_folder_of(log_path); // other sessions may end at the same time
            add_to_history(sess_history().lines_of_session());
        }
        tell_of_fault();
    }
    if (notebook && (fault == 0 || !sess_saves_log)) os_delete_file(notebook_path);
    notebook.reset();
}

} // namespace zalvor
