// Names that no file has yet, and the folder for temporary files.
#include "codes/messages/file_messages.h"
#include "files/native/pff.h"
#include "memory/heap/long_work.h"
#include "memory/values/pockutil.h"
#include "runtime/settings/settings.h"
#include "spaces/sysvars/random.h"

namespace zalvor {

namespace {

// The position of a character in this list is its digit, so a digit runs from 0 to 51.
constexpr std::u32string_view alphabet = U"bcdfghjklmnpqrstvwxyzBCDFGHJKLMNPQRSTVWXYZ0123456789"; // spells no words
constexpr std::size_t generated_length = 6;
using name_digits = std::array<std::size_t, generated_length>;

name_digits random_digits() {
    name_digits digits;
    random_draws draws;
    for (std::size_t& digit : digits) digit = draws.below(alphabet.size());
    draws.keep();
    return digits;
}

// Counts like an odometer, last digit first. {0, 0, 0, 0, 3, 51} becomes {0, 0, 0, 0, 4, 0}, and
// six times 51 wraps to six times 0, so that repeated calls pass through every combination and
// come back to the first.
void count_up(name_digits& digits) {
    for (std::size_t i = digits.size(); i-- > 0 && ++digits[i] == alphabet.size();) digits[i] = 0;
}

enum selector : std::int64_t { temporary_folder, name_alphabet, name_length };

action pff_temp_name_info(selector last) {
    constexpr auto wrong = why::native_invalid_right_argument;
    const std::vector<std::int64_t> items = pock_ints(reg.right, wrong);
    if (items.size() != 1 || items[0] < 0 || items[0] > last) err_signal(err::domain, wrong);
    if (items[0] == name_length) return give(pock_from_int(generated_length));
    return give(pock_from_u32str(items[0] == name_alphabet ? alphabet : pff_temp_directory()));
}

} // namespace

const std::u32string& pff_temp_directory() {
    constexpr std::size_t longest = 1023;
    // Worked out at the first call only, so a later change of the setting has no effect. The test
    // below runs at every call.
    static const std::u32string folder =
        nf_apl_name(pff_without_separator(cfg_get_setting("TEMP").value_or(os_temporary_folder())));
    if (folder.empty() || folder.size() > longest) err_signal(err::domain, why::unable_to_identify_temporary_directory);
    return folder;
}

open_file pff_create_unique(std::u32string& name) {
    // Set in advance, because the length test below returns an empty file without a system call
    // that could leave a reason.
    os_set_error(os_err::name_too_long);
    if (name.size() + generated_length >= file_name_limit) return open_file();
    const std::size_t place = name.size() - pff_name_parts(name).extension.size();
    name.insert(place, generated_length, U' ');
    const name_digits first = random_digits();
    for (name_digits digits = first;;) {
        for (std::size_t i = 0; i < generated_length; ++i) name[place + i] = alphabet[digits[i]];
        open_file file(os_open(nf_system_path(name), open_for::new_file));
        count_up(digits);
        // Only a name that exists already is worth another try. The digits have moved on before
        // this test, so meeting `first` again means that each combination has had its turn.
        if (file || os_error() != os_err::exists || digits == first) return file;
        ws_work_on();
    }
}

action ibeam_temporary_folder() { return pff_temp_name_info(temporary_folder); }
action ibeam_temporary_names() { return pff_temp_name_info(name_length); }

} // namespace zalvor
