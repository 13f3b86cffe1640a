// Texts and the source files that they are linked to: read, written back in the same encoding, never over a file that
// has changed meanwhile unless the user wants that.
#pragma once

#include "codes/err.h"
#include "data/text/textfile.h"
#include "ide/documents/document.h"

#include <functional>

namespace zalvor {

// Makes the file the document's and answers its lines.
std::vector<std::u32string> src_link_file(document& shown, std::u32string_view name);
std::u32string src_file_of(const document& shown); // empty: none
bool src_is_text_of_file(const document& shown);   // and of nothing in the workspace
// False: the file holds another text, and that is the one that we last read or wrote. True also when others have
// written to the file or deleted it.
bool src_is_in_file(const document& shown);

// The text goes into its file, or into another one that it is linked to from then on. False: it did not, and the user
// knows.
bool src_save_window_file(document& shown, std::u32string_view new_name = {});
bool src_window_save_as(document& shown);
bool src_save_window(document& shown); // as the user asks: not over what others have written, unless that is meant
std::u32string src_choose_file(const document& shown); // to read; empty: none

// Writes a text into its file before anybody knows whether the text can be fixed. If it can't, put_back gives the file
// its old contents again, or deletes it if it is new. The destructor does that, too, unless `stays` was called.
class file_on_trial {
    const int id_;
    std::u32string name_;               // empty: nothing has been written
    std::optional<std::string> before_; // none: there was no file
    text_checksum tried_;
    // What the document knew of its file before, and knows again when the file has been put back.
    temp_entry link_;
    std::optional<std::uint64_t> in_file_;
    std::uint64_t unchanged_ = 0;

  public:
    explicit file_on_trial(const document& shown) : id_(shown.id) {}
    ~file_on_trial() {
        err_guard([this] { put_back(); });
    }
    bool write(document& shown);       // as src_save_window_file does
    bool write_again(document& shown); // after put_back; asks if others have written meanwhile
    void stays() { name_.clear(); }
    bool put_back(); // false: it had nothing to take back
};

// Asks what becomes of a changed text, and writes it if that is the answer and is meant. One of save_choice; `cancels`
// also when writing failed.
int src_save_check(document& shown, file_on_trial& file, const std::function<bool(int choice)>& is_meant);

} // namespace zalvor
