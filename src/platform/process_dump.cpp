#include "platform/process_dump.h"

#include "platform/process.h"

#include <algorithm>
#include <cstring>
#include <elf.h>
#include <fstream>
#include <sstream>
#include <sys/procfs.h>
#include <ucontext.h>
#include <unistd.h>

namespace zalvor {

namespace {

constexpr std::uint64_t page = 4096;

const ucontext_t* fault_context = nullptr;

struct register_row {
    const char* name;
    int in_context;
    unsigned long long user_regs_struct::* in_dump;
};
constexpr register_row registers[] = {
    {"Rax", REG_RAX, &user_regs_struct::rax}, {"Rbx", REG_RBX, &user_regs_struct::rbx},
    {"Rcx", REG_RCX, &user_regs_struct::rcx}, {"Rdx", REG_RDX, &user_regs_struct::rdx},
    {"Rsp", REG_RSP, &user_regs_struct::rsp}, {"Rbp", REG_RBP, &user_regs_struct::rbp},
    {"Rsi", REG_RSI, &user_regs_struct::rsi}, {"Rdi", REG_RDI, &user_regs_struct::rdi},
    {"R8", REG_R8, &user_regs_struct::r8},    {"R9", REG_R9, &user_regs_struct::r9},
    {"R10", REG_R10, &user_regs_struct::r10}, {"R11", REG_R11, &user_regs_struct::r11},
    {"R12", REG_R12, &user_regs_struct::r12}, {"R13", REG_R13, &user_regs_struct::r13},
    {"R14", REG_R14, &user_regs_struct::r14}, {"R15", REG_R15, &user_regs_struct::r15},
    {"Rip", REG_RIP, &user_regs_struct::rip}, {"EFlags", REG_EFL, &user_regs_struct::eflags},
};

template <class T> std::string_view bytes_of(const T& value) {
    return {reinterpret_cast<const char*>(&value), sizeof value};
}

std::string note(Elf64_Word type, std::string_view content) { // the content is whole words
    constexpr char owner[8] = "CORE";
    const Elf64_Nhdr head{Elf64_Word(std::strlen(owner) + 1), Elf64_Word(content.size()), type};
    return std::string(bytes_of(head)).append(bytes_of(owner)).append(content);
}

std::string notes_of(const ucontext_t& context) {
    user_regs_struct state = {};
    for (const register_row& row : registers) state.*row.in_dump = context.uc_mcontext.gregs[row.in_context];
    elf_prstatus status = {};
    status.pr_pid = getpid();
    std::memcpy(&status.pr_reg, &state, sizeof state);
    std::ifstream start_values("/proc/self/auxv"); // they tell where the program was loaded
    return note(NT_PRSTATUS, bytes_of(status)) +
           note(NT_AUXV, std::string(std::istreambuf_iterator<char>(start_values), {}));
}

// What is shared is in its file already, and a range beyond any memory is only some tool's bookkeeping.
std::vector<Elf64_Phdr> readable_ranges() {
    constexpr std::uint64_t beyond_any_memory = std::uint64_t(1) << 42;
    std::vector<Elf64_Phdr> ranges;
    std::istringstream lines(os_address_space());
    for (std::string line; std::getline(lines, line);) {
        std::uint64_t start = 0, end = 0;
        char dash;
        std::string rights;
        std::istringstream(line) >> std::hex >> start >> dash >> end >> rights;
        if (!rights.starts_with('r') || !rights.ends_with('p') || end - start > beyond_any_memory) continue;
        const Elf64_Word flags = PF_R | (rights[1] == 'w' ? PF_W : 0) | (rights[2] == 'x' ? PF_X : 0);
        ranges.push_back({PT_LOAD, flags, 0, start, 0, end - start, end - start, page});
    }
    return ranges;
}

Elf64_Ehdr dump_header(std::size_t parts) {
    Elf64_Ehdr header = {};
    const unsigned char identity[] = {ELFMAG0, ELFMAG1, ELFMAG2, ELFMAG3, ELFCLASS64, ELFDATA2LSB, EV_CURRENT};
    std::ranges::copy(identity, header.e_ident);
    header.e_type = ET_CORE;
    header.e_machine = EM_X86_64;
    header.e_version = EV_CURRENT;
    header.e_phoff = header.e_ehsize = sizeof header;
    header.e_phentsize = sizeof(Elf64_Phdr);
    header.e_phnum = Elf64_Half(parts);
    return header;
}

} // namespace

void os_note_fault_context(const void* context) { fault_context = static_cast<const ucontext_t*>(context); }

std::vector<std::pair<const char*, std::uint64_t>> os_fault_registers() {
    std::vector<std::pair<const char*, std::uint64_t>> all;
    if (fault_context)
        for (const register_row& row : registers)
            all.emplace_back(row.name, fault_context->uc_mcontext.gregs[row.in_context]);
    return all;
}

bool os_write_process_dump(const std::string& path) {
    open_file file(os_open_private(path));
    if (!file) return false;
    ucontext_t present = {};
    getcontext(&present);
    const std::string notes = notes_of(fault_context ? *fault_context : present);
    std::vector<Elf64_Phdr> ranges = readable_ranges();

    std::string front(bytes_of(dump_header(ranges.size() + 1)));
    const std::uint64_t notes_at = front.size() + (ranges.size() + 1) * sizeof(Elf64_Phdr);
    front += bytes_of(Elf64_Phdr{PT_NOTE, 0, notes_at, 0, 0, notes.size(), 0, sizeof(Elf64_Word)});
    std::uint64_t end = (notes_at + notes.size() + page - 1) / page * page;
    for (Elf64_Phdr& range : ranges) {
        range.p_offset = std::exchange(end, end + range.p_filesz);
        front += bytes_of(range);
        // A range that cannot be read after all stays a hole.
        if (!os_write_at(file, reinterpret_cast<void*>(range.p_vaddr), range.p_filesz, range.p_offset) &&
            errno != EFAULT)
            return false;
    }
    front += notes;
    return os_write_at(file, front.data(), front.size(), 0) && os_set_file_size(file, std::int64_t(end)) &&
           os_close(file.release());
}

std::vector<dumped_range> os_dumped_ranges(int file) {
    const auto status = os_status(file);
    Elf64_Ehdr header;
    if (!status || os_read_at(file, &header, sizeof header, 0) != sizeof header) return {};
    if (std::memcmp(header.e_ident, ELFMAG, SELFMAG) != 0 || header.e_type != ET_CORE) return {};
    const auto size = std::uint64_t(status->size);
    std::vector<dumped_range> ranges;
    for (unsigned i = 0; i < header.e_phnum && header.e_phoff < size; ++i) {
        Elf64_Phdr part;
        if (os_read_at(file, &part, sizeof part, header.e_phoff + i * sizeof part) != sizeof part) return {};
        if (part.p_type == PT_LOAD && part.p_offset < size)
            ranges.push_back({part.p_vaddr, std::min(part.p_filesz, size - part.p_offset), part.p_offset});
    }
    return ranges;
}

} // namespace zalvor
