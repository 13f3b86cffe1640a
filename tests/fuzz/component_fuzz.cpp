// Takes the bytes as a component file and works on it; then as the file of an external variable.
// Whatever they are, the answer is a value or an APL error.
//
//     build/fuzz/component_fuzz -max_len=9000 -timeout=20 corpus        (put some real files into the corpus)
#include "typing.h"

#include <filesystem>
#include <fstream>

namespace {

// In memory, where syncing costs nothing. The fuzzer's own paths must stay as they are between the runs.
class in_own_folder {
    const std::filesystem::path before = std::filesystem::current_path();
    const std::filesystem::path folder = "/dev/shm/zalvor-fuzz-" + std::to_string(getpid());

  public:
    in_own_folder() {
        create_directory(folder);
        current_path(folder);
    }
    ~in_own_folder() {
        current_path(before);
        remove_all(folder);
    }
};

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const in_own_folder here;
    std::ofstream("f", std::ios::binary).write(reinterpret_cast<const char*>(data), std::streamsize(size));
    // A header that tells of millions of lost components is rightly answered with as many: that would only take time.
    return zalvor::fuzz::type_lines(UR"apl(
⎕FUNTIE ⎕FNUMS ⋄ {}3002⌶0 ⋄ few←0
'f.' ⎕FSTIE 1 ⋄ few←1000>|-/2↑⎕FSIZE 1 ⋄ ⎕FUNTIE 1
{}'force' ⎕FCHK⍣few⊢'f.'
'f.' ⎕FTIE 1
{}{0::0 ⋄ ⍕⎕FREAD 1 ⍵}¨⍳4
{}(⎕FHIST 1)(⎕FRDAC 1)
(⍳50) ⎕FAPPEND 1
'x' ⎕FREPLACE 1,⊃⎕FSIZE 1
⎕FDROP 1 2
{}⎕FRESIZE⍣few⊢1
⎕FUNTIE 1
{}'rebuild' ⎕FCHK⍣few⊢'f.'
'f.' ⎕XT 'v' ⋄ {}⍴v ⋄ v←⍳9
)apl");
}
