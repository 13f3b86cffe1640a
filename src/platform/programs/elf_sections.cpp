/*
 * Reads the section table of a 64-bit little-endian ELF file, and adds sections by writing behind
 * the file's end. read_table loads header, entries and names into a section_table, from which both
 * listing and adding start. os_add_program_sections changes that table in memory, while an
 * appender writes contents, names and entries. The header at the start is overwritten last, so the
 * old table stays in force until the new one is complete. Replaced contents remain in the file as
 * unused bytes.
 */
#include "platform/programs/elf_sections.h"

#include "platform/folders.h"
#include "platform/process.h"

#include <algorithm>
#include <cstring>
#include <elf.h>

namespace zalvor {

namespace {

constexpr std::uint64_t page = 4096; // sections begin at one, so that they can be mapped

template <class Record> bool read_records(int file, std::uint64_t at, std::vector<Record>& into) {
    const std::size_t bytes = into.size() * sizeof(Record);
    return os_read_at(file, into.data(), bytes, at) == std::int64_t(bytes);
}

struct section_table {
    Elf64_Ehdr header{};
    std::vector<Elf64_Shdr> sections;
    std::string names;

    std::string_view name_of(const Elf64_Shdr& section) const {
        // An offset beyond the names gives an empty name. c_str() adds a zero of its own, so a
        // last name that lacks one still ends there.
        return section.sh_name < names.size() ? names.c_str() + section.sh_name : "";
    }
    Elf64_Shdr* find(std::string_view name) {
        const auto found = std::ranges::find(sections, name, [this](const auto& s) { return name_of(s); });
        return found == sections.end() ? nullptr : &*found;
    }
};

// Nothing is believed: a damaged file has no sections.
bool read_table(int file, section_table& table) {
    constexpr unsigned char wanted[] = {ELFMAG0, ELFMAG1, ELFMAG2, ELFMAG3, ELFCLASS64, ELFDATA2LSB};
    Elf64_Ehdr& header = table.header;
    const auto status = os_status(file);
    if (!status || os_read_at(file, &header, sizeof header, 0) != sizeof header) return false;
    if (std::memcmp(header.e_ident, wanted, sizeof wanted) != 0 || header.e_shentsize != sizeof(Elf64_Shdr))
        return false;
    table.sections.resize(header.e_shnum);
    // An index below the count also rules out a table without entries, so the names' entry can be
    // taken from `sections` further down.
    if (header.e_shstrndx >= header.e_shnum || !read_records(file, header.e_shoff, table.sections)) return false;
    const std::uint64_t file_size = status->size;
    const auto lies_outside = [file_size](const Elf64_Shdr& section) {
        // Subtracting avoids a sum that wraps: in a file of 10000 bytes, offset 9000 and size 2^64
        // - 1 would add up to 8999, but the size exceeds the 1000 bytes left. SHT_NOBITS sections
        // take no bytes in the file.
        return section.sh_type != SHT_NOBITS &&
               (section.sh_offset > file_size || section.sh_size > file_size - section.sh_offset);
    };
    if (std::ranges::any_of(table.sections, lies_outside)) return false;
    const Elf64_Shdr& names = table.sections[header.e_shstrndx];
    table.names.resize(names.sh_size);
    return os_read_at(file, table.names.data(), names.sh_size, names.sh_offset) == std::int64_t(names.sh_size);
}

// Writes one thing behind the other at the end of a file.
class appender {
  public:
    explicit appender(int file) : file_(file), end_(os_status(file).value_or(file_status{}).size) {}

    // Rounds the end up and moves it there: from 10000 with a boundary of 4096, 14095 / 4096 is 3
    // and the answer 12288. A boundary of 1 just tells the end.
    std::uint64_t next(std::uint64_t boundary) { return end_ = (end_ + boundary - 1) / boundary * boundary; }
    bool append(const void* from, std::size_t bytes) {
        return os_write_at(file_, from, bytes, std::exchange(end_, end_ + bytes));
    }
    bool append_file(int from) {
        const auto status = os_status(from);
        return status && os_copy_contents(from, file_, std::exchange(end_, end_ + status->size));
    }

  private:
    int file_;
    std::uint64_t end_;
};

// The reference holds only until the next entry is added, which may move them all. A new name
// starts where the names ended so far.
Elf64_Shdr& entry_for(section_table& table, const std::string& name) {
    if (Elf64_Shdr* const old = table.find(name)) return *old;
    const auto name_at = Elf64_Word(table.names.size());
    table.names.append(name).push_back('\0');
    Elf64_Shdr& made = table.sections.emplace_back();
    made.sh_name = name_at;
    made.sh_type = SHT_PROGBITS;
    made.sh_addralign = page;
    return made;
}

} // namespace

open_file os_open_own_program() {
    open_file itself(os_open("/proc/self/exe", open_for::reading));
    if (itself || os_error() != os_err::missing) return itself;
    return open_file(os_open(os_program_path(), open_for::reading)); // there is no /proc
}

std::vector<program_section> os_program_sections(int file) {
    section_table table;
    std::vector<program_section> sections;
    if (!read_table(file, table)) return sections;
    for (const Elf64_Shdr& section : table.sections)
        if (section.sh_type != SHT_NOBITS)
            sections.push_back({std::string(table.name_of(section)), section.sh_offset, section.sh_size});
    return sections;
}

std::string os_read_program_section(int file, std::string_view name) {
    const std::vector<program_section> sections = os_program_sections(file);
    const auto found = std::ranges::find(sections, name, &program_section::name);
    if (found == sections.end()) return {};
    std::string contents(found->size, '\0');
    // A negative count becomes an empty text, and a short read leaves just what was read.
    contents.resize(std::max<std::int64_t>(0, os_read_at(file, contents.data(), contents.size(), found->at)));
    return contents;
}

bool os_add_program_sections(int file, std::span<const section_to_add> added) {
    section_table table;
    // Section counts from SHN_LORESERVE (0xff00) on don't fit the plain e_shnum field. Replaced
    // sections are counted here as if they were new.
    if (!read_table(file, table) || table.sections.size() + added.size() >= SHN_LORESERVE) {
        os_set_error(os_err::invalid);
        return false;
    }
    appender end(file);
    for (const section_to_add& section : added) {
        Elf64_Shdr& entry = entry_for(table, section.name);
        entry.sh_offset = end.next(page);
        const bool written = section.file < 0 ? end.append(section.contents.data(), section.contents.size())
                                              : end.append_file(section.file);
        if (!written) return false;
        entry.sh_size = end.next(1) - entry.sh_offset;
    }
    // Looked up only now, because the loop may have moved the entries. The names are written anew
    // as a whole, since they may have grown.
    Elf64_Shdr& names = table.sections[table.header.e_shstrndx];
    names.sh_offset = end.next(page);
    names.sh_size = table.names.size();
    if (!end.append(table.names.data(), table.names.size())) return false;
    table.header.e_shoff = end.next(alignof(Elf64_Shdr));
    table.header.e_shnum = Elf64_Half(table.sections.size());
    return end.append(table.sections.data(), table.sections.size() * sizeof(Elf64_Shdr)) &&
           os_write_at(file, &table.header, sizeof table.header, 0);
}

} // namespace zalvor
