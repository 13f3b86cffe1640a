#include "platform/programs/library.h"

#include "platform/paths.h"
#include "platform/process.h"
#include "platform/programs/foreign.h"

#include <dlfcn.h>
#include <unistd.h>

namespace zalvor {

namespace {

std::string located(const std::string& file) {
    if (file.find('/') != std::string::npos) return file;
    const std::string program = os_program_path(), beside = os_folder_of(program) + file;
    return access(beside.c_str(), F_OK) == 0 ? beside : file;
}

} // namespace

os_library::os_library(const std::string& file) {
    const os_kept_rounding ours; // a library's constructors may change it
    handle_ = dlopen(located(file).c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!handle_) failure_ = dlerror();
}

os_library::~os_library() {
    const os_kept_rounding ours;
    if (handle_) dlclose(handle_);
}

void* os_library::address_of(const char* name) const { return dlsym(handle_, name); }

} // namespace zalvor
