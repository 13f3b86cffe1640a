// What the search field of the pages looks through: a section for each heading, and one for each row that has a place
// of its own.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

struct section {
    std::string place, heading, page, text; // the page's title; how the text goes on behind the heading
    std::string everyday;                   // words that lead here, though the text may not have them
};

class search_index {
    std::vector<section> sections_;

  public:
    void add(const std::string& html, const std::string& page); // of a whole page, whose headings have their places
    section* find(const std::string& page, const std::string& beginning); // of its heading; null: there is none
    void write(const std::filesystem::path& to) const;
};
