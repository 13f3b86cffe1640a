// The colours of a document, whatever it holds. Whoever shows it keeps one of these.
#pragma once

#include "ide/documents/document.h"
#include "ide/source/markup.h"

#include <map>

namespace zalvor {

class document_colours final : public document_face {
    document& shown_;
    markup_codes markup_;
    bool markup_holds_ = false, is_open_ = true;
    std::map<std::u32string, colour_code, std::less<>> members_; // of the object that the source belongs to

  public:
    explicit document_colours(document& shown);
    ~document_colours() override;
    document_colours(const document_colours&) = delete;

    const std::vector<colour_code>* codes(int line); // null: the text has one colour

    // For when nobody types: takes the look at the whole text that some colours need. True: some have changed.
    bool settle();

    void lines_changed(line_range was, int now) override;
    void kind_changed() override;
    void closed() override { is_open_ = false; }

  private:
    void read_markup();
};

// The first character in a line of code that is coloured as an error, and what is wrong.
struct line_fault {
    int column;
    std::u32string_view message;
};
std::optional<line_fault> ed_fault_in(document& shown, int line);

} // namespace zalvor
