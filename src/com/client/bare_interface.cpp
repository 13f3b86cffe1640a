#include "com/client/bare_interface.h"

#include <cmath>

namespace zalvor {

namespace {

struct bare_interface : zalvor_object {
    zalvor_object* inside; // only its first three functions are what zalvor_methods says
    std::uint32_t references = 1;

    explicit bare_interface(void* given) : zalvor_object{&table}, inside(static_cast<zalvor_object*>(given)) {}
    static bare_interface& own(zalvor_object* object) { return *static_cast<bare_interface*>(object); }

  private:
    static std::int32_t query(zalvor_object* object, const char* id, void** found) {
        return own(object).inside->methods->query(own(object).inside, id, found);
    }
    static std::uint32_t hold(zalvor_object* object) { return ++own(object).references; }
    static std::uint32_t release(zalvor_object* object) {
        const std::uint32_t left = --own(object).references;
        if (left != 0) return left;
        own(object).inside->methods->release(own(object).inside);
        delete &own(object);
        return 0;
    }
    static const char* types(zalvor_object*) { return nullptr; }
    static std::int32_t find(zalvor_object*, const char*, std::int32_t*) { return ZALVOR_E_NOTIMPL; }
    static std::int32_t invoke(zalvor_object*, zalvor_call*) { return ZALVOR_E_NOTIMPL; }
    static std::int32_t connect(zalvor_object*, const char*, zalvor_object*, std::uint32_t*) {
        return ZALVOR_E_NOTIMPL;
    }
    static std::int32_t disconnect(zalvor_object*, std::uint32_t) { return ZALVOR_E_NOTIMPL; }

  public:
    static constexpr zalvor_methods table{query, hold, release, types, find, invoke, connect, disconnect};
};

bool is_floating(std::uint16_t type) { return type == ZALVOR_VT_R8 || type == ZALVOR_VT_R4 || type == ZALVOR_VT_DATE; }

} // namespace

com_object com_new_bare_interface(void* interface) { return com_object(new bare_interface(interface)); }

std::int32_t com_call_vtable(const com_object& object, const tlib_member* member, zalvor_call& call) {
    constexpr std::uint32_t most_arguments = 3;
    if (object.get()->methods != &bare_interface::table || !member || member->place < 0) return ZALVOR_E_NOTIMPL;
    if (call.count > most_arguments) return ZALVOR_E_FAIL;
    std::uint64_t passed[most_arguments] = {}; // in registers for whole numbers and addresses
    for (std::uint32_t i = 0; i < call.count; ++i) {
        const zalvor_value& argument = call.arguments[i];
        if (is_floating(argument.type)) return ZALVOR_E_FAIL;
        const bool is_place = argument.type & ZALVOR_VT_BYREF && argument.place;
        passed[i] = is_place ? reinterpret_cast<std::uint64_t>(&argument.place->words) : argument.ui8;
    }
    zalvor_object* const interface = bare_interface::own(object.get()).inside;
    const void* const function = reinterpret_cast<const void* const*>(interface->methods)[member->place];
    const auto run = [&]<class Result>(Result (*)()) {
        using shape = Result (*)(void*, std::uint64_t, std::uint64_t, std::uint64_t);
        return reinterpret_cast<shape>(const_cast<void*>(function))(interface, passed[0], passed[1], passed[2]);
    };
    zalvor_value result{};
    if (member->result && member->result->code == ZALVOR_VT_R8) {
        result.type = ZALVOR_VT_R8;
        result.r8 = run(static_cast<double (*)()>(nullptr));
        if (!std::isfinite(result.r8)) return ZALVOR_E_FAIL;
    } else {
        result.type = ZALVOR_VT_I4;
        result.i4 = run(static_cast<std::int32_t (*)()>(nullptr));
    }
    if (call.result && member->result) *call.result = result;
    return ZALVOR_S_OK;
}

} // namespace zalvor
