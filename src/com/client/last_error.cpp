/*
 * Builds the LastError value, keeps it with an object and with the Root, and reads such a value
 * back when APL code reports an error of its own. Going out, a status and a fault become a list of
 * seven items and a shortened text for the user. Coming in, the same items in the same order fill
 * a fault. Both ways must keep to that one order.
 */
#include "com/client/last_error.h"

#include "codes/err.h"
#include "com/values/status_names.h"
#include "com/values/to_value.h"
#include "core/errors/status_output.h"
#include "gui/classes/codes/foreign_codes.h"
#include "memory/values/items.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

held text_value(const char* text) {
    const std::u16string wide = com_wide_text(text);
    return wide.empty() ? pock_empty_text() : pock_from_wstr(wide);
}

// The status goes out as its name, such as E_FAIL, but scode and wcode go out as numbers. The
// order here is that of the enum in ocx_exception_to_excepinfo, so a change to one needs the same
// change to the other.
held ocx_last_error_value(std::int32_t status, const zalvor_fault& fault) {
    return pock_strand([&] { return pock_from_wstr(com_hresult_name(status)); },
                       [&] { return text_value(fault.description); }, [&] { return text_value(fault.help_file); },
                       [&] { return pock_from_int(std::int32_t(fault.help_context)); },
                       [&] { return pock_from_int(fault.status); }, [&] { return pock_from_int(fault.code); },
                       [&] { return text_value(fault.source); });
}

bool is_described(const zalvor_fault& fault) { return fault.description && *fault.description; }

// A plain failure gives "Error: E_FAIL." and nothing more. With a fault whose source is "Books"
// and whose description is "no such page", the text is the status name, the fault's own status in
// brackets if it is not 0, and then ": Books: no such page".
std::u16string failure_text(std::int32_t status, const zalvor_fault& fault) {
    constexpr std::size_t longest = 252;
    if (status != ZALVOR_EXCEPTION && !is_described(fault)) return u"Error: " + com_hresult_name(status) + u".";
    std::u16string text = com_hresult_name(status);
    if (fault.status) text += u" (" + com_hresult_name(fault.status) + u")";
    for (const char* const part : {fault.source, fault.description})
        if (part && *part) text += u": " + com_wide_text(part);
    // Keeps 252 UTF-16 units and adds three dots, so that no more than 255 come out.
    if (text.size() >= longest) text.replace(longest, text.npos, u"...");
    return text;
}

// Takes over the caller's reference, which is why the callers pass one that they have shared.
void store(object_number object, held owned) {
    temp_entry value{owned};
    gui_store(object, prop::last_error, value);
}

} // namespace

std::u16string ocx_record_last_error(object_number object, std::int32_t status, const zalvor_fault& fault) {
    const zalvor_fault nothing{};
    // Fields of a fault count only if the status says that there is one or if it has a
    // description. Otherwise a blank fault stands in, and whatever else the fields held reaches
    // neither LastError nor the text.
    const zalvor_fault& told = status == ZALVOR_EXCEPTION || is_described(fault) ? fault : nothing;
    const temp_entry value{ocx_last_error_value(status, told)};
    // The object may be gone by now, and then the Root alone keeps the error.
    if (gui_is_live(object)) store(object, pock_share(value.value));
    store(root_object, pock_share(value.value));
    return failure_text(status, told);
}

std::u16string ocx_record_failure(std::int32_t status) {
    const std::u16string text = ocx_record_last_error(root_object, status, {});
    ide_status_printf(u"%ls", text);
    return text;
}

void ocx_record_wrong_types(object_number object, std::u16string_view fault) {
    constexpr auto invalid_data = std::int32_t(0x80028018); // TYPE_E_INVDATAREAD
    com_fault told;
    // The status passed on below is ZALVOR_EXCEPTION, so this code appears as the scode item and,
    // in the text, in brackets. The two texts belong to `told`, which clears them when the
    // function ends, after they have been copied into the value.
    told.status = invalid_data;
    told.description = com_new_text(utf8_from_utf16(fault));
    told.source = com_new_text("types");
    ocx_record_last_error(object, ZALVOR_EXCEPTION, told);
}

// Before any error the answer has the same seven items, with the name of ZALVOR_S_OK, empty texts
// and zeros.
held ocx_last_error_property(object_number object) {
    const held kept = gui_stored(object, prop::last_error);
    return kept ? pock_share(kept) : ocx_last_error_value(ZALVOR_S_OK, {});
}

std::int32_t ocx_hresult_from_array(slot& value) {
    if (value->is_array() && value->rank() > 1) err_signal(err::rank);
    if (!value->is_array() || value->is_nested()) err_signal(err::domain);
    if (value->is_character()) {
        const std::optional<std::int32_t> status = com_hresult_from_name(pock_to_u16(value.get()));
        return status ? *status : (err_signal(err::domain), 0);
    }
    if (value->item_count() != 1) err_signal(err::length);
    const double number = pock_first_to_float(value);
    // Both signed and unsigned spellings are taken, from -2147483648 to 4294967295. The test is
    // written as a negation so that a NaN, which fails every comparison, is refused too.
    if (!(number >= INT32_MIN && number <= UINT32_MAX)) err_signal(err::domain);
    // 2147500037, which is 0x80004005, becomes -2147467259, and -2147467259 stays as it is. The
    // step through int64 is needed because converting a negative double straight to an unsigned
    // type is undefined.
    return std::int32_t(std::uint32_t(std::int64_t(number)));
}

std::int32_t ocx_exception_to_excepinfo(slot& value, zalvor_fault& into) {
    enum item : word { status, description, help_file, help_context, scode, wcode, source, items };
    // Only a nested array is a list of items. A simple one, such as 'E_FAIL' or a single number,
    // is the status alone; a list may stop early, and the items left out stay null or 0. An empty
    // list answers ZALVOR_E_FAIL.
    const bool is_list = value->is_array() && value->is_nested();
    const word count = is_list ? value->item_count() : 1;
    if (count > items) err_signal(err::length);
    std::int32_t answer = ZALVOR_E_FAIL;
    com_fault read;
    for (word i = 0; i < count; ++i) {
        temp_entry part{is_list ? pock_item_at(value, i) : pock_share(value.value)};
        if (part->is_array() && part->rank() > 1) err_signal(err::rank);
        const auto text = [&] {
            if (!part->is_array() || !part->is_character()) err_signal(err::domain);
            return com_new_text_of(part);
        };
        const auto number = [&] {
            if (!part->is_array() || part->item_count() != 1) err_signal(err::length);
            return pock_item_int(part.get(), 0, 0);
        };
        switch (item(i)) {
        case status: answer = ocx_hresult_from_array(part); break;
        case description: read.description = text(); break;
        case help_file: read.help_file = text(); break;
        case help_context: read.help_context = std::uint32_t(number()); break;
        case scode: read.status = number(); break;
        case wcode: read.code = number(); break;
        case source: read.source = text(); break;
        case items: break;
        }
    }
    // A fault carries its code in one of the two fields, so giving both as nonzero is a DOMAIN
    // ERROR.
    if (read.status && read.code) err_signal(err::domain);
    // Swaps just the zalvor_fault part. What `into` held before is cleared by the destructor of
    // `read`, and an error signalled earlier leaves `into` untouched and frees the texts read so
    // far.
    std::swap<zalvor_fault>(into, read);
    return answer;
}

} // namespace zalvor
