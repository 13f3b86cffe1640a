// The table of functions that native libraries get (include/zalvor_native.h), with all its blocks but that for arrays:
// decimal numbers, primitives and text, the clipboard, settings, the engine.
#include "codes/handlers.h"
#include "core/errors/qem.h"
#include "core/threads/scheduler.h"
#include "core/threads/sync.h"
#include "data/exchange/clipboard_values.h"
#include "memory/values/convert.h"
#include "native/iface/iface_entry.h"
#include "numeric/digits.h"
#include "numeric/fphelp.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"
#include "spaces/sysvars/quadavu.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <cstdio>

namespace zalvor {

namespace {

decimal_value ours(const zalvor_decimal* x) { return {x->low, x->high}; }
zalvor_decimal theirs(decimal_value x) { return {x.low, x.high}; }

char* iface_dec_to_text(const zalvor_decimal* x, char* buffer, std::size_t size) {
    constexpr int all_digits = 34;
    if (!dec_is_finite(ours(x))) {
        std::snprintf(buffer, size, "%s", dec_to_text(ours(x)).c_str());
        return buffer;
    }
    const digit_string d = dec_digits(ours(x), all_digits);
    std::snprintf(buffer, size, "%c%c.%.*sE%d", d.negative ? '-' : '+', d.digits[0], d.count - 1, d.digits + 1,
                  d.is_zero() ? 0 : d.exponent - 1);
    return buffer;
}

void iface_dec_from_text(zalvor_decimal* x, const char* text) { *x = theirs(dec_from_text(text)); }
std::int64_t iface_dec_to_int64(const zalvor_decimal* x) { return dec_to_int64(ours(x)); }
void iface_dec_from_int64(zalvor_decimal* x, std::int64_t n) { *x = theirs(dec_from_int64(n)); }
void iface_dec_from_int32(zalvor_decimal* x, std::int32_t n) { iface_dec_from_int64(x, n); }
int iface_dec_is_nan(const zalvor_decimal* x) { return dec_is_nan(ours(x)); }

std::int32_t iface_dec_to_int32(const zalvor_decimal* x) {
    const std::int64_t n = iface_dec_to_int64(x);
    return std::in_range<std::int32_t>(n) ? std::int32_t(n) : INT32_MIN;
}

unsigned iface_take_fp_flags() {
    constexpr unsigned binary = 1, decimal = 256;
    return (scal_take_fp_exceptions() ? binary : 0) | (dec_take_errors() ? decimal : 0);
}

class migration_level { // until the end of the scope
  public:
    explicit migration_level(int level) {
        other_.set(convert::new_scalar<element_type::int32>(level < 0 ? quad_ml() : level));
        other_->type |= type_flag::keep_type;
        exchange();
    }
    ~migration_level() { exchange(); }

  private:
    void exchange() { std::swap(*sysfn_sysvar_slot(sysvar::ml), other_.value); }
    temp_entry other_;
};

bool is_offered(int primitive) {
    constexpr int offered[] = {ZALVOR_COMMA,         ZALVOR_IOTA,     ZALVOR_UP_ARROW,  ZALVOR_DOWN_ARROW,
                               ZALVOR_GRADE_DOWN,    ZALVOR_GRADE_UP, ZALVOR_TRANSPOSE, ZALVOR_REVERSE,
                               ZALVOR_REVERSE_FIRST, ZALVOR_EPSILON,  ZALVOR_FORMAT,    ZALVOR_ENCLOSE,
                               ZALVOR_DISCLOSE,      ZALVOR_VFI};
    return std::ranges::count(offered, primitive);
}

int iface_apply_primitive(int primitive, int level, zalvor_slot* left, zalvor_slot* right, zalvor_slot* axis,
                          zalvor_slot* result, int guarded) {
    const auto apply = [&] {
        if (!is_offered(primitive)) err_signal(err::nonce);
        if (!right || !right->array) err_signal(err::value);
        const exec_context outside;
        const migration_level meanwhile(level);
        exec.modes.result_expected = true;
        for (const auto& [to, from] : {std::pair{&reg.left, left}, {&reg.right, right}, {&reg.axis, axis}}) {
            if (!from || !from->array) continue;
            to->share(zalvor::ours(from).value);
            pock_require_array(*to);
        }
        reg.function = held::immediate(primitive);
        const handler_pair& row = handler_table[primitive];
        if ((reg.left ? row.dyadic() : row.monadic()) != action::act_none) err_signal(err::nonce);
        zalvor::ours(result).take(reg.result);
    };
    return guarded ? int(err_guard(apply)) : (apply(), 0);
}

int iface_io_pp(std::int32_t* index_origin, std::int32_t* print_precision) {
    if (index_origin) *index_origin = quad_io();
    if (print_precision) *print_precision = quad_pp();
    return 0;
}

void copy_text(std::u16string_view text, char16_t* buffer, std::size_t size) { // as much as fits, and a zero
    if (buffer && size != 0) buffer[text.copy(buffer, size - 1)] = 0;
}

std::size_t iface_error_text(int error, char16_t* buffer, std::size_t size) {
    const std::u16string text = sysfn_error_message(error);
    copy_text(text, buffer, size);
    return text.size();
}

int iface_ap_active() { return thr_self().state() == thread_state::called_processor; }

std::size_t iface_av_to_text(char16_t* to, const std::uint8_t* from, std::size_t count) {
    const avu_tables characters;
    std::transform(from, from + count, to, [&](std::uint8_t place) { return char16_t(characters[place]); });
    return count;
}

std::size_t iface_text_to_av(std::uint8_t* to, const char16_t* from, std::size_t count) {
    const avu_tables characters;
    std::size_t done = 0;
    err_guard([&] {
        for (; done < count; ++done) to[done] = characters.place_of(from[done]);
    });
    return done;
}

void iface_clipboard_put(zalvor_slot* value) {
    if (zalvor::ours(value).empty()) err_signal(err::value);
    sv_clipboard_set_value(zalvor::ours(value));
}
int iface_clipboard_get(zalvor_slot* into) { return sv_clipboard_read_guarded(zalvor::ours(into)); }
int iface_clipboard_has() { return sv_clipboard_has_known_format(); }

std::size_t iface_get_setting(const char16_t* name, const char16_t* otherwise, char16_t* buffer, std::size_t size) {
    const std::optional<std::string> setting = cfg_get_setting(utf8_from_utf16(name));
    const std::u16string value = utf16_from_utf8(setting.value_or(""));
    if (!otherwise) otherwise = u"";
    copy_text(setting && value.size() < size ? value.c_str() : otherwise, buffer, size);
    return value.size();
}

word iface_version(zalvor_version* record) {
    const zalvor_version all = {record->size, version_major, version_minor, version_revision, 0, 64, true};
    std::memcpy(record, &all, std::min<word>(record->size & -sizeof all.major, sizeof all));
    return record->size;
}

int iface_start_engine(void* start_block) { return iface_engine_starter ? iface_engine_starter(start_block) : 0; }

int iface_thread_request(const zalvor_request* request, std::int32_t* answer) {
    callback_request call{.name = request->function, .argument = {}, .result = {}};
    const auto lend = [request](auto routine, held owned) {
        foreign_slots slots;
        slot& lent = slots.push(owned);
        const native_stretch stretch;
        routine(request->context, reinterpret_cast<zalvor_slot*>(&lent));
        return lent.give();
    };
    if (request->make_argument) call.argument = [=] { return lend(request->make_argument, {}); };
    if (request->take_result)
        call.result = [=](slot& result) { result.set(lend(request->take_result, result.give())); };
    const std::int32_t outcome = sync_native_callback(call);
    if (answer) *answer = outcome;
    return outcome;
}

constexpr zalvor_decimal_functions decimals = {sizeof decimals,     iface_dec_to_text,    iface_dec_from_text,
                                               iface_dec_to_int32,  iface_dec_from_int32, iface_dec_is_nan,
                                               iface_take_fp_flags, iface_dec_to_int64,   iface_dec_from_int64};

constexpr zalvor_apl_functions apl = {
    .size = sizeof apl,
    .apply_primitive = iface_entry<iface_apply_primitive>,
    .io_pp = iface_io_pp,
    .error_text = iface_entry<iface_error_text>,
    .ap_active = iface_ap_active,
    .unused = {[] {}, [] {}},
    .av_to_text = iface_entry<iface_av_to_text>,
    .text_to_av = iface_entry<iface_text_to_av>,
};

constexpr zalvor_clipboard_functions clipboard = {sizeof clipboard, iface_entry<iface_clipboard_put>,
                                                  iface_entry<iface_clipboard_get>, iface_entry<iface_clipboard_has>};
constexpr zalvor_setting_functions settings = {sizeof settings, iface_entry<iface_get_setting>, iface_version};
constexpr zalvor_engine_functions engine = {sizeof engine, iface_start_engine, iface_entry<iface_thread_request>};

} // namespace

const zalvor_functions interp_functions_table = {
    sizeof interp_functions_table, &iface_arrays, &decimals, &apl, &clipboard, &settings, &engine};
int (*iface_engine_starter)(void* start_block) = nullptr;

} // namespace zalvor
