/* Objects that programs give to each other: APL, C, C++ and Python use the same eight functions.
 *
 * A component is a shared library that exports zalvor_component. In C++ the template at the end does the rest:
 *
 *     struct counter : zalvor::component<counter> {
 *         static constexpr const char* class_name = "acme.Counter";
 *         double total = 0;
 *         double add(double n) { return total += n; }
 *         static constexpr auto members =
 *             std::tuple{zalvor::member("Add", &counter::add, "by"), zalvor::member("Total", &counter::total)};
 *     };
 *     ZALVOR_COMPONENT(counter)
 *
 * Rules for whoever calls, and for whoever is called:
 *   - Objects that a program gets from here may be called on any thread. Its own ones are called on the thread that
 * gave them, while that waits for an answer or serves, else on another one that does. A program that has the
 * interpreter in it is called on the interpreter's thread, and so are components. They may raise events on any thread.
 *   - While a call waits for its answer, other calls may come in.
 *   - Hold an object while you call it. Whoever is given one keeps it only by holding it, and releases it once.
 *   - Arguments stay the caller's. A result belongs to the caller, who clears it.
 *   - No function lets a C++ exception out.
 * Answers are HRESULTs: negative ones are failures. */
#ifndef ZALVOR_COMPONENT_H
#define ZALVOR_COMPONENT_H

#include <stddef.h>
#include <stdint.h>
#include <stdlib.h>
#include <string.h>

#ifdef __cplusplus
extern "C" {
#endif

enum zalvor_vartype { /* as APL names them, and with the same numbers */
                      ZALVOR_VT_EMPTY = 0,
                      ZALVOR_VT_NULL = 1,
                      ZALVOR_VT_I2 = 2,
                      ZALVOR_VT_I4 = 3,
                      ZALVOR_VT_R4 = 4,
                      ZALVOR_VT_R8 = 5,
                      ZALVOR_VT_CY = 6,       /* an amount times 10000, in i8 */
                      ZALVOR_VT_DATE = 7,     /* days since 30 December 1899 in r8; the fraction always counts upward */
                      ZALVOR_VT_BSTR = 8,     /* a text in UTF-8, made by zalvor_new_text; null is the empty one */
                      ZALVOR_VT_DISPATCH = 9, /* an object, or null */
                      ZALVOR_VT_ERROR = 10,   /* in an argument: left out */
                      ZALVOR_VT_BOOL = 11,    /* 0 or -1, in i2 */
                      ZALVOR_VT_VARIANT = 12, /* only of items, places and in descriptions: whatever it is */
                      ZALVOR_VT_UNKNOWN = 13, /* as an object */
                      ZALVOR_VT_DECIMAL = 14, /* see zalvor_value */
                      ZALVOR_VT_I1 = 16,
                      ZALVOR_VT_UI1 = 17,
                      ZALVOR_VT_UI2 = 18,
                      ZALVOR_VT_UI4 = 19,
                      ZALVOR_VT_I8 = 20,
                      ZALVOR_VT_UI8 = 21,
                      ZALVOR_VT_INT = 22,
                      ZALVOR_VT_UINT = 23,
                      ZALVOR_VT_VOID = 24, /* in descriptions: no result */
                      ZALVOR_VT_ARRAY = 0x2000,
                      ZALVOR_VT_BYREF = 0x4000
};

#define ZALVOR_S_OK ((int32_t)0)
#define ZALVOR_S_FALSE ((int32_t)1) /* an enumerator has no more items */
#define ZALVOR_E_NOTIMPL ((int32_t)0x80004001u)
#define ZALVOR_E_NOINTERFACE ((int32_t)0x80004002u)
#define ZALVOR_E_FAIL ((int32_t)0x80004005u)
#define ZALVOR_E_OUTOFMEMORY ((int32_t)0x8007000Eu)
#define ZALVOR_E_INVALIDARG ((int32_t)0x80070057u)
#define ZALVOR_CLASS_UNKNOWN ((int32_t)0x80040154u) /* zalvor_component has no such class */
#define ZALVOR_MEMBER_NOT_FOUND ((int32_t)0x80020003u)
#define ZALVOR_PARAMETER_NOT_FOUND ((int32_t)0x80020004u) /* in i4 of a VT_ERROR: the argument is left out */
#define ZALVOR_TYPE_MISMATCH ((int32_t)0x80020005u)
#define ZALVOR_UNKNOWN_NAME ((int32_t)0x80020006u)
#define ZALVOR_EXCEPTION ((int32_t)0x80020009u) /* the fault of the call tells more */
#define ZALVOR_BAD_COUNT ((int32_t)0x8002000Eu)
#define ZALVOR_INTERRUPTED ((int32_t)0x80010002u) /* a user has stopped the call, here or there */
#define ZALVOR_SERVER_DIED ((int32_t)0x80010007u) /* the object's program has gone: ask for a new object */

typedef struct zalvor_object zalvor_object;

typedef struct zalvor_value {
    uint16_t type, unused[3];
    union {
        int8_t i1;
        uint8_t ui1;
        int16_t i2;
        uint16_t ui2;
        int32_t i4;
        uint32_t ui4;
        int64_t i8;
        uint64_t ui8;
        float r4;
        double r8;
        char* text;
        zalvor_object* object;
        struct zalvor_items* items; /* with ZALVOR_VT_ARRAY */
        struct zalvor_value* place; /* with ZALVOR_VT_BYREF: the caller's value, which may be replaced */
        uint64_t words[2]; /* decimal: digits behind the point << 16 | negative << 31 | high 32 bits << 32; low */
    };
} zalvor_value;

typedef struct zalvor_items { /* an array; the last axis moves fastest */
    uint64_t count;           /* the product of the shape */
    uint16_t type, rank;      /* of the items, which are no arrays or places */
    uint32_t unused;
    uint64_t* shape;
    void* first; /* each as zalvor_value has it, in its own size; VT_VARIANT: whole values */
} zalvor_items;

typedef struct zalvor_fault { /* what went wrong; the texts are cleared by the caller */
    int32_t status;           /* an HRESULT of the component's own, or 0 */
    int32_t code;             /* or a number of its own */
    uint32_t help_context, unused;
    char *source, *description, *help_file;
} zalvor_fault;

enum zalvor_how { ZALVOR_CALL = 1, ZALVOR_GET = 2, ZALVOR_PUT = 4, ZALVOR_PUT_OBJECT = 8 };

typedef struct zalvor_call {
    int32_t member;          /* 0: the default one; -4: gives an enumerator, whose member 0 is its next item */
    uint32_t how, count;     /* how: a zalvor_how; a property without arguments may be asked with CALL | GET */
    zalvor_value* arguments; /* in order; one that is left out is a VT_ERROR; a new value comes last */
    zalvor_value* result;    /* empty at first; null: not wanted */
    zalvor_fault* fault;     /* all 0 at first; null: not wanted */
} zalvor_call;

/* What `types` answers: the members in JSON, or in JSON5, where names need no quotes. A member has a name, an id (the
 * `member` of a call), its parameters and the type of its result; brackets say that a parameter may be left out. `how`
 * is "get", "put" or "put object" for a row of a property, "call" is the usual. Arguments come in the types that are
 * said.
 *
 *     { interfaces: [{ name: 'Counter', members: [
 *         { name: 'Add', id: 1, result: 'VT_R8', parameters: [['by', 'VT_R8'], ['[note]', 'VT_BSTR']], help: 'Adds' },
 *         { name: 'Total', id: 2, property: 'VT_R8' },
 *         { name: 'Item', id: 0, how: 'get', result: 'VT_BSTR', parameters: [['at', 'VT_I4']] },
 *         { name: 'Item', id: 0, how: 'put', parameters: [['at', 'VT_I4'], ['to', 'VT_BSTR']] }] }],
 *       events: [{ name: 'CounterEvents', members: [
 *         { name: 'Changed', id: 1, parameters: [['total', 'VT_R8']] }] }],
 *       enums: [{ name: 'Size', constants: [['small', 1], ['large', 2]] }] }
 *
 * Members that are described wrongly are found by `find`, and LastError of an OLEClient says what is wrong. */
typedef struct zalvor_methods { /* the first three begin every interface */
    int32_t (*query)(zalvor_object*, const char* interface_id, void** found); /* "{...}"; what is found is held */
    uint32_t (*hold)(zalvor_object*);                                         /* these answer how many hold it */
    uint32_t (*release)(zalvor_object*);
    const char* (*types)(zalvor_object*); /* as described above, good as long as the object; null: nothing */
    int32_t (*find)(zalvor_object*, const char* member, int32_t* number);
    int32_t (*invoke)(zalvor_object*, zalvor_call*);
    /* Events are calls of the sink. An empty id: the first interface of events. */
    int32_t (*connect)(zalvor_object*, const char* events_id, zalvor_object* sink, uint32_t* cookie);
    int32_t (*disconnect)(zalvor_object*, uint32_t cookie);
} zalvor_methods;

struct zalvor_object {
    const zalvor_methods* methods;
};

#define ZALVOR_ID_UNKNOWN "{00000000-0000-0000-C000-000000000046}" /* every object answers to these two with itself */
#define ZALVOR_ID_DISPATCH "{00020400-0000-0000-C000-000000000046}"

/* What a component exports. The object comes with one reference. */
__attribute__((visibility("default"))) int32_t zalvor_component(const char* class_name, zalvor_object** made);

/* For programs that use objects of others, from libzalvor.so. An object comes with one reference: from a program that
 * serves its class now, or else from a component. Serving means that others' events and calls are heard meanwhile. */
int32_t Zalvor_CreateObject(const char* class_name, zalvor_object** made);
int32_t Zalvor_ServeObjects(double seconds);

/* Texts have their length in front, so they may hold any character. */
static inline char* zalvor_new_text(const char* characters, size_t length) { /* null: no memory */
    uint64_t* const block = (uint64_t*)malloc(sizeof(uint64_t) + length + 1);
    if (!block) return NULL;
    *block = length;
    if (length) memcpy(block + 1, characters, length);
    ((char*)(block + 1))[length] = 0;
    return (char*)(block + 1);
}
static inline size_t zalvor_text_length(const char* text) {
    return text ? (size_t)((const uint64_t*)(const void*)text)[-1] : 0;
}
static inline void zalvor_free_text(char* text) {
    if (text) free((uint64_t*)(void*)text - 1);
}

static inline size_t zalvor_item_size(uint16_t type) { /* 0: there are no arrays of it */
    switch (type) {
    case ZALVOR_VT_I1:
    case ZALVOR_VT_UI1: return 1;
    case ZALVOR_VT_I2:
    case ZALVOR_VT_UI2:
    case ZALVOR_VT_BOOL: return 2;
    case ZALVOR_VT_I4:
    case ZALVOR_VT_UI4:
    case ZALVOR_VT_INT:
    case ZALVOR_VT_UINT:
    case ZALVOR_VT_ERROR:
    case ZALVOR_VT_R4: return 4;
    case ZALVOR_VT_R8:
    case ZALVOR_VT_CY:
    case ZALVOR_VT_DATE:
    case ZALVOR_VT_I8:
    case ZALVOR_VT_UI8:
    case ZALVOR_VT_BSTR:
    case ZALVOR_VT_DISPATCH:
    case ZALVOR_VT_UNKNOWN: return 8;
    case ZALVOR_VT_DECIMAL: return 16;
    case ZALVOR_VT_VARIANT: return sizeof(zalvor_value);
    default: return 0;
    }
}

/* All items are 0. Null: no memory, or no such array. */
static inline zalvor_items* zalvor_new_items(uint16_t type, uint16_t rank, const uint64_t* shape) {
    const size_t size = zalvor_item_size(type);
    uint64_t count = 1, bytes;
    for (uint16_t i = 0; i < rank; ++i)
        if (__builtin_mul_overflow(count, shape[i], &count)) return NULL;
    if (size == 0 || __builtin_mul_overflow(count, size, &bytes)) return NULL;
    const size_t head = sizeof(zalvor_items) + rank * sizeof(uint64_t);
    if (__builtin_add_overflow(bytes, head, &bytes)) return NULL;
    zalvor_items* const made = (zalvor_items*)calloc(1, bytes);
    if (!made) return NULL;
    made->count = count;
    made->type = type;
    made->rank = rank;
    made->shape = (uint64_t*)(made + 1);
    made->first = made->shape + rank;
    if (rank) memcpy(made->shape, shape, rank * sizeof(uint64_t));
    return made;
}

/* Gives back what the value owns, and empties it. What a place holds is its owner's. */
static inline void zalvor_clear(zalvor_value* value) {
    if (value->type & ZALVOR_VT_BYREF) {
        /* not ours */
    } else if (value->type & ZALVOR_VT_ARRAY) {
        zalvor_items* const items = value->items;
        const size_t size = items ? zalvor_item_size(items->type) : 0;
        const int owning = items && (items->type == ZALVOR_VT_BSTR || items->type == ZALVOR_VT_DISPATCH ||
                                     items->type == ZALVOR_VT_UNKNOWN || items->type == ZALVOR_VT_VARIANT);
        for (uint64_t i = 0; owning && i < items->count; ++i) {
            char* const at = (char*)items->first + i * size;
            zalvor_value item = {items->type, {0, 0, 0}, {0}};
            memcpy(items->type == ZALVOR_VT_VARIANT ? (void*)&item : (void*)&item.words, at, size);
            zalvor_clear(&item);
        }
        free(items);
    } else if (value->type == ZALVOR_VT_BSTR) {
        zalvor_free_text(value->text);
    } else if ((value->type == ZALVOR_VT_DISPATCH || value->type == ZALVOR_VT_UNKNOWN) && value->object) {
        value->object->methods->release(value->object);
    }
    memset(value, 0, sizeof *value);
}

static inline void zalvor_clear_fault(zalvor_fault* fault) {
    zalvor_free_text(fault->source);
    zalvor_free_text(fault->description);
    zalvor_free_text(fault->help_file);
    memset(fault, 0, sizeof *fault);
}

#ifdef __cplusplus
}
#endif

#if defined __cplusplus && !defined ZALVOR_WITHOUT_TEMPLATES
#include <array>
#include <atomic>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <functional>
#include <iterator>
#include <limits>
#include <mutex>
#include <optional>
#include <string>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

namespace zalvor {

struct failure : std::exception { // thrown by a component: the caller sees its text. Thrown by calls of `object` too
    std::int32_t status;
    std::string text;
    explicit failure(std::int32_t status, std::string text = {}) : status(status), text(std::move(text)) {}
    explicit failure(std::string text) : failure(ZALVOR_EXCEPTION, std::move(text)) {}
    const char* what() const noexcept override { return text.c_str(); }
};

class object { // holds one
  public:
    object() = default;
    explicit object(zalvor_object* held) : held_(held) {} // takes over the reference
    object(const object& other) : held_(other.held_) {
        if (held_) held_->methods->hold(held_);
    }
    object(object&& other) noexcept : held_(std::exchange(other.held_, nullptr)) {}
    object& operator=(object other) noexcept { return std::swap(held_, other.held_), *this; }
    ~object() {
        if (held_) held_->methods->release(held_);
    }
    zalvor_object* get() const { return held_; }
    explicit operator bool() const { return held_; }

    template <class Result = void, class... Argument> Result call(const char* member, const Argument&... arguments) {
        return invoke<Result>(member, ZALVOR_CALL, arguments...);
    }
    template <class Result> Result get(const char* member) { return invoke<Result>(member, ZALVOR_GET); }
    template <class Value> void put(const char* member, const Value& value) { invoke<void>(member, ZALVOR_PUT, value); }

  private:
    zalvor_object* held_ = nullptr;
    template <class Result, class... Argument>
    Result invoke(const char* member, std::uint32_t how, const Argument&... arguments);
};

// How C++ types travel: numbers, bool, std::string, object, vectors of these, std::optional for what may be left out.
namespace travel {

template <class T> struct is_vector : std::false_type {};
template <class T> struct is_vector<std::vector<T>> : std::true_type {};
template <class T> struct is_optional : std::false_type {};
template <class T> struct is_optional<std::optional<T>> : std::true_type {};

template <class T> constexpr std::uint16_t type_of() {
    if constexpr (std::is_same_v<T, bool>)
        return ZALVOR_VT_BOOL;
    else if constexpr (std::is_same_v<T, float>)
        return ZALVOR_VT_R4;
    else if constexpr (std::is_floating_point_v<T>)
        return ZALVOR_VT_R8;
    else if constexpr (std::is_integral_v<T>) {
        constexpr std::uint16_t types[] = {ZALVOR_VT_I1,  ZALVOR_VT_I2,  ZALVOR_VT_I4,  ZALVOR_VT_I8,
                                           ZALVOR_VT_UI1, ZALVOR_VT_UI2, ZALVOR_VT_UI4, ZALVOR_VT_UI8};
        constexpr int size = sizeof(T) == 1 ? 0 : sizeof(T) == 2 ? 1 : sizeof(T) == 4 ? 2 : 3;
        return types[size + (std::is_signed_v<T> ? 0 : 4)];
    } else if constexpr (std::is_same_v<T, object>)
        return ZALVOR_VT_DISPATCH;
    else if constexpr (is_optional<T>::value)
        return type_of<typename T::value_type>();
    else if constexpr (is_vector<T>::value)
        return ZALVOR_VT_ARRAY | type_of<typename T::value_type>();
    else
        return ZALVOR_VT_BSTR;
}

inline std::string name_of(std::uint16_t type) {
    constexpr const char* names[] = {"EMPTY", "NULL",     "I2",    "I4",   "R4",      "R8",      "CY",      "DATE",
                                     "BSTR",  "DISPATCH", "ERROR", "BOOL", "VARIANT", "UNKNOWN", "DECIMAL", "",
                                     "I1",    "UI1",      "UI2",   "UI4",  "I8",      "UI8",     "INT",     "UINT"};
    if (type & ZALVOR_VT_ARRAY) return "VT_ARRAY of " + name_of(type & ~ZALVOR_VT_ARRAY);
    return type < std::size(names) ? std::string("VT_") + names[type] : "VT_" + std::to_string(type);
}

template <class T> std::string type_name() {
    if constexpr (std::is_void_v<T>)
        return "VT_VOID";
    else if constexpr (std::is_lvalue_reference_v<T> && !std::is_const_v<std::remove_reference_t<T>>)
        return "VT_PTR to " + type_name<std::decay_t<T>>();
    else if constexpr (!std::is_same_v<T, std::decay_t<T>>)
        return type_name<std::decay_t<T>>();
    else if constexpr (is_vector<T>::value)
        return "VT_ARRAY of " + type_name<typename T::value_type>();
    else
        return name_of(type_of<T>());
}

template <class T> T from_decimal(const zalvor_value& given) { // the nearest number, by way of "-470e-2"
    std::uint32_t parts[] = {static_cast<std::uint32_t>(given.words[0] >> 32),
                             static_cast<std::uint32_t>(given.words[1] >> 32),
                             static_cast<std::uint32_t>(given.words[1])};
    std::string text = "e-" + std::to_string(given.words[0] >> 16 & 0xFF);
    do {
        std::uint64_t rest = 0;
        for (std::uint32_t& part : parts) {
            rest = rest << 32 | part;
            part = static_cast<std::uint32_t>(rest / 10);
            rest %= 10;
        }
        text.insert(text.begin(), static_cast<char>('0' + rest));
    } while (parts[0] | parts[1] | parts[2]);
    if (given.words[0] >> 31 & 1) text.insert(text.begin(), '-');
    if constexpr (std::is_same_v<T, float>)
        return std::strtof(text.c_str(), nullptr);
    else if constexpr (std::is_same_v<T, double>)
        return std::strtod(text.c_str(), nullptr);
    else
        return std::strtold(text.c_str(), nullptr);
}

inline long double number(const zalvor_value& given) { // long double holds every one exactly, save long decimals
    switch (given.type) {
    case ZALVOR_VT_I1: return given.i1;
    case ZALVOR_VT_UI1: return given.ui1;
    case ZALVOR_VT_I2:
    case ZALVOR_VT_BOOL: return given.i2;
    case ZALVOR_VT_UI2: return given.ui2;
    case ZALVOR_VT_I4:
    case ZALVOR_VT_INT: return given.i4;
    case ZALVOR_VT_UI4:
    case ZALVOR_VT_UINT: return given.ui4;
    case ZALVOR_VT_I8: return static_cast<long double>(given.i8);
    case ZALVOR_VT_UI8: return static_cast<long double>(given.ui8);
    case ZALVOR_VT_R4: return given.r4;
    case ZALVOR_VT_R8:
    case ZALVOR_VT_DATE: return given.r8;
    case ZALVOR_VT_CY: return static_cast<long double>(given.i8) / 10000;
    case ZALVOR_VT_DECIMAL: return from_decimal<long double>(given);
    default: throw failure(ZALVOR_TYPE_MISMATCH);
    }
}

template <class T> T from(const zalvor_value& given) {
    if (given.type & ZALVOR_VT_BYREF) return from<T>(*given.place);
    if constexpr (is_optional<T>::value) {
        if (given.type == ZALVOR_VT_ERROR || given.type == ZALVOR_VT_EMPTY) return std::nullopt;
        return from<typename T::value_type>(given);
    } else if constexpr (std::is_same_v<T, bool>) {
        return number(given) != 0;
    } else if constexpr (std::is_floating_point_v<T>) {
        return given.type == ZALVOR_VT_DECIMAL ? from_decimal<T>(given) : static_cast<T>(number(given));
    } else if constexpr (std::is_integral_v<T>) {
        const long double x = number(given);
        const bool fits = x >= static_cast<long double>(std::numeric_limits<T>::min()) &&
                          x <= static_cast<long double>(std::numeric_limits<T>::max());
        if (!fits || static_cast<long double>(static_cast<T>(x)) != x) throw failure(ZALVOR_TYPE_MISMATCH);
        return static_cast<T>(x);
    } else if constexpr (std::is_same_v<T, object>) {
        if (given.type != ZALVOR_VT_DISPATCH && given.type != ZALVOR_VT_UNKNOWN) throw failure(ZALVOR_TYPE_MISMATCH);
        if (given.object) given.object->methods->hold(given.object);
        return object(given.object);
    } else if constexpr (is_vector<T>::value) {
        if (!(given.type & ZALVOR_VT_ARRAY) || !given.items) throw failure(ZALVOR_TYPE_MISMATCH);
        const std::size_t size = zalvor_item_size(given.items->type);
        T all;
        for (std::uint64_t i = 0; i < given.items->count; ++i) {
            zalvor_value item{};
            item.type = given.items->type;
            const char* const at = static_cast<const char*>(given.items->first) + i * size;
            memcpy(item.type == ZALVOR_VT_VARIANT ? static_cast<void*>(&item) : item.words, at, size);
            all.push_back(from<typename T::value_type>(item));
        }
        return all;
    } else {
        if (given.type != ZALVOR_VT_BSTR) throw failure(ZALVOR_TYPE_MISMATCH);
        return given.text ? T(given.text, zalvor_text_length(given.text)) : T();
    }
}

template <class T> zalvor_value to(const T& given) { // the caller clears it
    zalvor_value value{};
    value.type = type_of<T>();
    if constexpr (is_optional<T>::value) {
        if (given) return to(*given);
        value.type = ZALVOR_VT_ERROR;
        value.i4 = ZALVOR_PARAMETER_NOT_FOUND;
    } else if constexpr (std::is_same_v<T, bool>) {
        value.i2 = given ? -1 : 0;
    } else if constexpr (std::is_arithmetic_v<T>) {
        if constexpr (std::is_same_v<T, long double>)
            value.r8 = static_cast<double>(given);
        else
            memcpy(value.words, &given, sizeof given);
    } else if constexpr (std::is_same_v<T, object>) {
        if (given) given.get()->methods->hold(given.get());
        value.object = given.get();
    } else if constexpr (is_vector<T>::value) {
        const std::uint64_t length = given.size();
        value.items = zalvor_new_items(type_of<typename T::value_type>(), 1, &length);
        if (!value.items) throw failure(ZALVOR_E_OUTOFMEMORY);
        const std::size_t size = zalvor_item_size(value.items->type);
        for (std::uint64_t i = 0; i < length; ++i) {
            const zalvor_value item = to<typename T::value_type>(given[i]);
            memcpy(static_cast<char*>(value.items->first) + i * size, item.words, size);
        }
    } else {
        const std::string_view text(given);
        value.text = zalvor_new_text(text.data(), text.size());
        if (!value.text) throw failure(ZALVOR_E_OUTOFMEMORY);
    }
    return value;
}

template <class T> auto plain(const T& argument) { // a literal is a text too
    if constexpr (std::is_convertible_v<const T&, std::string>)
        return std::string(argument);
    else
        return argument;
}
template <class T> const T& plain(const std::reference_wrapper<T>& argument) { return argument.get(); }
template <class T> zalvor_value passed(const T&) { return {}; } // for std::ref with the type of a place
template <class T> zalvor_value passed(const std::reference_wrapper<T>&) {
    zalvor_value place{};
    place.type = ZALVOR_VT_BYREF;
    return place;
}
template <class T> void take_back(const T&, const zalvor_value&) {}
template <class T> void take_back(const std::reference_wrapper<T>& argument, const zalvor_value& value) {
    argument.get() = from<T>(value);
}

struct owned { // a value, to the end of its scope
    zalvor_value value{};
    owned() = default;
    explicit owned(zalvor_value made) : value(made) {}
    owned(const owned&) = delete;
    ~owned() { zalvor_clear(&value); }
};

template <class Result, class... Parameter> struct signature {
    using result = Result;
    using arguments = std::tuple<std::decay_t<Parameter>...>;
    static constexpr std::size_t count = sizeof...(Parameter);
    static constexpr std::array<bool, count + 1> changes = {
        (std::is_lvalue_reference_v<Parameter> && !std::is_const_v<std::remove_reference_t<Parameter>>)..., false};
    static std::array<std::string, count> types() { return {type_name<Parameter>()...}; }
};
template <class C, class R, class... P> signature<R, P...> signature_of(R (C::*)(P...));
template <class C, class R, class... P> signature<R, P...> signature_of(R (C::*)(P...) const);

inline std::string quoted(const std::string& text) { return '"' + text + '"'; } // names and types need no escapes

template <class Signature> std::string parameters_text(const char* const* names, std::size_t named) {
    const auto types = Signature::types();
    const auto optional = []<class... T>(std::tuple<T...>*) {
        return std::array<bool, sizeof...(T) + 1>{is_optional<T>::value..., false};
    }(static_cast<typename Signature::arguments*>(nullptr));
    std::string text = "\"parameters\":[";
    for (std::size_t i = 0; i < types.size(); ++i) {
        const std::string name = i < named ? names[i] : "p" + std::to_string(i + 1);
        text += (i ? ",[" : "[") + quoted(optional[i] ? "[" + name + "]" : name) + "," + quoted(types[i]) + "]";
    }
    return text + "]";
}

} // namespace travel

template <class Pointer, std::size_t Names> struct member_entry {
    const char* name;
    Pointer pointer;
    std::array<const char*, Names + 1> parameters;
};
// A method, with the names of its parameters, or a variable. The first member of a class has number 1.
template <class Pointer, class... Name> constexpr auto member(const char* name, Pointer pointer, Name... parameters) {
    return member_entry<Pointer, sizeof...(Name)>{name, pointer, {parameters..., nullptr}};
}

template <class Get, class Set, std::size_t Names> struct property_entry {
    const char* name;
    Get get;
    Set set; // its last parameter is the new value; nullptr: it can't be set
    std::array<const char*, Names + 1> parameters;
    bool is_default;
};
// A property that functions read and set, with the names of the keys that it takes.
template <class Get, class Set, class... Name>
constexpr auto property(const char* name, Get get, Set set, Name... keys) {
    return property_entry<Get, Set, sizeof...(Name)>{name, get, set, {keys..., nullptr}, false};
}
// The one that brackets behind the object itself mean.
template <class Get, class Set, class... Name>
constexpr auto default_property(const char* name, Get get, Set set, Name... keys) {
    return property_entry<Get, Set, sizeof...(Name)>{name, get, set, {keys..., nullptr}, true};
}

template <std::size_t Names, class... Parameter> struct event_entry {
    const char* name;
    std::array<const char*, Names + 1> parameters;
};
// The first event of a class has number 1.
template <class... Parameter, class... Name> constexpr auto event(const char* name, Name... parameters) {
    return event_entry<sizeof...(Name), Parameter...>{name, {parameters..., nullptr}};
}

// What every object needs; the others of the eight functions answer that there is no such thing.
template <class Derived> class counted : public zalvor_object {
  public:
    counted(const counted&) = delete;

  protected:
    explicit counted(const zalvor_methods* methods) : zalvor_object{methods} {}
    ~counted() = default;

    static Derived& self(zalvor_object* of) { return *static_cast<Derived*>(static_cast<counted*>(of)); }
    object held_self() {
        hold(this);
        return object(this);
    }

    static std::int32_t query(zalvor_object* of, const char* id, void** found) {
        const std::string_view wanted(id);
        const bool known = wanted == ZALVOR_ID_UNKNOWN || wanted == ZALVOR_ID_DISPATCH;
        *found = known ? of : nullptr;
        if (known) hold(of);
        return known ? ZALVOR_S_OK : ZALVOR_E_NOINTERFACE;
    }
    static std::uint32_t hold(zalvor_object* of) { return ++static_cast<counted*>(of)->references_; }
    static std::uint32_t release(zalvor_object* of) {
        const std::uint32_t left = --static_cast<counted*>(of)->references_;
        if (left == 0) delete &self(of);
        return left;
    }
    static const char* no_types(zalvor_object*) { return nullptr; }
    static std::int32_t find_nothing(zalvor_object*, const char*, std::int32_t*) { return ZALVOR_UNKNOWN_NAME; }
    static std::int32_t no_events(zalvor_object*, const char*, zalvor_object*, std::uint32_t*) {
        return ZALVOR_E_NOTIMPL;
    }
    static std::int32_t no_event(zalvor_object*, std::uint32_t) { return ZALVOR_E_NOTIMPL; }

  private:
    std::atomic<std::uint32_t> references_ = 1;
};

// Gives one item after the other.
template <class Item> class enumerator : public counted<enumerator<Item>> {
    using base = counted<enumerator>;
    friend base;
    std::vector<Item> items_;
    std::size_t next_ = 0;

    static std::int32_t invoke(zalvor_object* of, zalvor_call* call) noexcept {
        enumerator& all = base::self(of);
        if (all.next_ == all.items_.size()) return ZALVOR_S_FALSE;
        try {
            if (call->result) *call->result = travel::to<Item>(all.items_[all.next_++]);
            return ZALVOR_S_OK;
        } catch (...) {
            return ZALVOR_E_OUTOFMEMORY;
        }
    }
    static constexpr zalvor_methods table{base::query,        base::hold, base::release,   base::no_types,
                                          base::find_nothing, invoke,     base::no_events, base::no_event};

  public:
    explicit enumerator(std::vector<Item> items) : base(&table), items_(std::move(items)) {}
};

// A class that has `std::vector<...> items()` is a collection.
template <class Derived> class component : public counted<Derived> {
    using base = counted<Derived>;
    friend base;
    using base::self;

  public:
    component() : base(&table) {}
    static constexpr std::tuple<> events{};

  protected:
    ~component() {
        for (const listener& one : listeners_) one.sink->methods->release(one.sink);
    }

    // An argument in std::ref may come back with another value. Any thread may raise events, also one that the
    // destructor waits for: so the object isn't held here. But who raises one with std::ref waits for the interpreter,
    // and so must not be waited for there.
    template <class... Argument> void raise(std::int32_t event, const Argument&... arguments) {
        std::vector<object> sinks; // a callback may connect others
        {
            const std::lock_guard<std::mutex> turn(listeners_lock_); // events may be raised on any thread
            for (const listener& one : listeners_) {
                one.sink->methods->hold(one.sink);
                sinks.emplace_back(one.sink);
            }
        }
        for (const object& sink : sinks) {
            travel::owned values[] = {travel::owned(travel::to(travel::plain(arguments)))..., {}};
            zalvor_value given[sizeof...(Argument) + 1] = {travel::passed(arguments)..., {}};
            for (std::size_t i = 0; i < sizeof...(Argument); ++i)
                if (given[i].type) {
                    given[i].type = static_cast<std::uint16_t>(ZALVOR_VT_BYREF | values[i].value.type);
                    given[i].place = &values[i].value;
                } else {
                    given[i] = values[i].value;
                }
            zalvor_call call{event, ZALVOR_CALL, sizeof...(Argument), given, nullptr, nullptr};
            sink.get()->methods->invoke(sink.get(), &call);
            [[maybe_unused]] std::size_t next = 0;
            (travel::take_back(arguments, values[next++].value), ...);
        }
    }

  private:
    struct listener {
        std::uint32_t cookie;
        zalvor_object* sink;
    };
    std::uint32_t latest_cookie_ = 0;
    std::vector<listener> listeners_;
    std::mutex listeners_lock_;

    static component& own(zalvor_object* of) { return self(of); }

    template <class Visit> static void each_member(Visit&& visit) { // visit(number, member)
        std::apply(
            [&](const auto&... one) {
                std::int32_t number = 0;
                (visit(number_of(one, ++number), one), ...);
            },
            Derived::members);
    }
    template <class Pointer, std::size_t N>
    static std::int32_t number_of(const member_entry<Pointer, N>&, std::int32_t place) {
        return place;
    }
    template <class Get, class Set, std::size_t N>
    static std::int32_t number_of(const property_entry<Get, Set, N>& one, std::int32_t place) {
        return one.is_default ? 0 : place;
    }

    static std::string row(const char* name, std::int32_t number) {
        return "{\"name\":" + travel::quoted(name) + ",\"id\":" + std::to_string(number) + ",";
    }
    template <class Pointer, std::size_t N>
    static std::string described(std::int32_t number, const member_entry<Pointer, N>& one) {
        if constexpr (std::is_member_function_pointer_v<Pointer>) {
            using signature = decltype(travel::signature_of(Pointer()));
            return row(one.name, number) +
                   "\"result\":" + travel::quoted(travel::type_name<typename signature::result>()) + "," +
                   travel::parameters_text<signature>(one.parameters.data(), N) + "}";
        } else {
            using variable = std::decay_t<decltype(std::declval<Derived&>().*one.pointer)>;
            return row(one.name, number) + "\"property\":" + travel::quoted(travel::type_name<variable>()) + "}";
        }
    }
    template <class Get, class Set, std::size_t N>
    static std::string described(std::int32_t number, const property_entry<Get, Set, N>& one) {
        using signature = decltype(travel::signature_of(Get()));
        std::string text = row(one.name, number) + "\"how\":\"get\",\"result\":" +
                           travel::quoted(travel::type_name<typename signature::result>()) + "," +
                           travel::parameters_text<signature>(one.parameters.data(), N) + "}";
        if constexpr (!std::is_null_pointer_v<Set>)
            text += "," + row(one.name, number) + "\"how\":\"put\"," +
                    travel::parameters_text<decltype(travel::signature_of(Set()))>(one.parameters.data(), N) + "}";
        return text;
    }
    template <std::size_t N, class... Parameter>
    static std::string described(std::int32_t number, const event_entry<N, Parameter...>& one) {
        return row(one.name, number) +
               travel::parameters_text<travel::signature<void, Parameter...>>(one.parameters.data(), N) + "}";
    }

    static const char* types(zalvor_object*) {
        static const std::string text = [] {
            std::string members, events;
            const auto add = [](std::string& list, const std::string& one) { list += (list.empty() ? "" : ",") + one; };
            each_member([&](std::int32_t number, const auto& one) { add(members, described(number, one)); });
            std::apply(
                [&](const auto&... one) {
                    std::int32_t number = 0;
                    (add(events, described(++number, one)), ...);
                },
                Derived::events);
            const std::string name = Derived::class_name;
            return "{\"interfaces\":[{\"name\":" + travel::quoted(name) + ",\"members\":[" + members +
                   "]}],\"events\":[{\"name\":" + travel::quoted(name + "Events") + ",\"members\":[" + events + "]}]}";
        }();
        return text.c_str();
    }

    static std::int32_t find(zalvor_object*, const char* name, std::int32_t* number) {
        bool known = false;
        each_member([&](std::int32_t at, const auto& one) {
            if (std::string_view(one.name) != name) return;
            *number = at;
            known = true;
        });
        return known ? ZALVOR_S_OK : ZALVOR_UNKNOWN_NAME;
    }

    template <class Pointer> static void call_method(Derived& on, Pointer method, zalvor_call& call) {
        using signature = decltype(travel::signature_of(method));
        typename signature::arguments arguments;
        [&]<std::size_t... I>(std::index_sequence<I...>) {
            [[maybe_unused]] const auto take = [&]<std::size_t At>(auto& into) {
                using type = std::decay_t<decltype(into)>;
                if (At < call.count)
                    into = travel::from<type>(call.arguments[At]);
                else if (!travel::is_optional<type>::value)
                    throw failure(ZALVOR_BAD_COUNT);
            };
            if (call.count > signature::count) throw failure(ZALVOR_BAD_COUNT);
            (take.template operator()<I>(std::get<I>(arguments)), ...);
            using result = typename signature::result;
            if constexpr (std::is_void_v<result>) {
                (on.*method)(std::get<I>(arguments)...);
            } else {
                const result answer = (on.*method)(std::get<I>(arguments)...);
                if (call.result) *call.result = travel::to<std::decay_t<result>>(answer);
            }
            [[maybe_unused]] const auto give_back = [&]<std::size_t At>(const auto& from) {
                if constexpr (signature::changes[At]) {
                    if (At >= call.count || !(call.arguments[At].type & ZALVOR_VT_BYREF)) return;
                    const zalvor_value changed = travel::to<std::decay_t<decltype(from)>>(from);
                    zalvor_clear(call.arguments[At].place);
                    *call.arguments[At].place = changed;
                }
            };
            (give_back.template operator()<I>(std::get<I>(arguments)), ...);
        }(std::make_index_sequence<signature::count>());
    }

    static constexpr std::int32_t enumerate = -4;
    static constexpr std::uint32_t puts = ZALVOR_PUT | ZALVOR_PUT_OBJECT;

    template <class Pointer, std::size_t N>
    static bool carry_out(Derived& on, const member_entry<Pointer, N>& one, zalvor_call& call) {
        if constexpr (std::is_member_function_pointer_v<Pointer>) {
            if (!(call.how & ZALVOR_CALL)) return false;
            call_method(on, one.pointer, call);
        } else {
            auto& variable = on.*one.pointer;
            using type = std::decay_t<decltype(variable)>;
            if (call.count != (call.how & puts ? 1 : 0)) throw failure(ZALVOR_BAD_COUNT);
            if (call.how & puts)
                variable = travel::from<type>(call.arguments[0]);
            else if (call.result)
                *call.result = travel::to<type>(variable);
        }
        return true;
    }
    template <class Get, class Set, std::size_t N>
    static bool carry_out(Derived& on, const property_entry<Get, Set, N>& one, zalvor_call& call) {
        if (!(call.how & puts)) return call_method(on, one.get, call), true;
        if constexpr (!std::is_null_pointer_v<Set>) return call_method(on, one.set, call), true;
        return false;
    }

    static std::int32_t give_enumerator(Derived& of, zalvor_call& call) {
        if constexpr (requires { of.items(); }) {
            using item = typename decltype(of.items())::value_type;
            if (call.result) *call.result = travel::to(object(new enumerator<item>(of.items())));
            return ZALVOR_S_OK;
        }
        return ZALVOR_MEMBER_NOT_FOUND;
    }

    static std::int32_t invoke(zalvor_object* of, zalvor_call* call) noexcept {
        try {
            const object held = own(of).held_self(); // the call may drop it
            if (call->member == enumerate) return give_enumerator(self(of), *call);
            bool known = false;
            each_member([&](std::int32_t number, const auto& one) {
                if (number == call->member && carry_out(self(of), one, *call)) known = true;
            });
            return known ? ZALVOR_S_OK : ZALVOR_MEMBER_NOT_FOUND;
        } catch (const failure& fault) {
            return report(call->fault, fault.status, fault.text);
        } catch (const std::exception& fault) {
            return report(call->fault, ZALVOR_EXCEPTION, fault.what());
        } catch (...) {
            return ZALVOR_E_FAIL;
        }
    }
    static std::int32_t report(zalvor_fault* fault, std::int32_t status, std::string_view text) {
        if (!fault || text.empty()) return status;
        const std::string_view source(Derived::class_name);
        fault->description = zalvor_new_text(text.data(), text.size());
        fault->source = zalvor_new_text(source.data(), source.size());
        return status;
    }

    static std::int32_t connect(zalvor_object* of, const char*, zalvor_object* sink, std::uint32_t* cookie) noexcept {
        const std::lock_guard<std::mutex> turn(own(of).listeners_lock_);
        try {
            own(of).listeners_.push_back({++own(of).latest_cookie_, sink});
        } catch (...) {
            return ZALVOR_E_OUTOFMEMORY;
        }
        sink->methods->hold(sink);
        *cookie = own(of).latest_cookie_;
        return ZALVOR_S_OK;
    }
    static std::int32_t disconnect(zalvor_object* of, std::uint32_t cookie) {
        std::vector<listener>& all = own(of).listeners_;
        std::unique_lock<std::mutex> turn(own(of).listeners_lock_);
        for (std::size_t i = 0; i < all.size(); ++i) {
            if (all[i].cookie != cookie) continue;
            zalvor_object* const sink = all[i].sink;
            all.erase(all.begin() + static_cast<std::ptrdiff_t>(i));
            turn.unlock(); // the release may come back here
            sink->methods->release(sink);
            return ZALVOR_S_OK;
        }
        return ZALVOR_E_INVALIDARG;
    }

    static constexpr zalvor_methods table{base::query, base::hold, base::release, types,
                                          find,        invoke,     connect,       disconnect};
};

template <class... Class> std::int32_t make_one_of(const char* name, zalvor_object** made) noexcept {
    *made = nullptr;
    try {
        const bool known = ((name == std::string_view(Class::class_name) && (*made = new Class, true)) || ...);
        return known ? ZALVOR_S_OK : ZALVOR_CLASS_UNKNOWN;
    } catch (...) {
        return ZALVOR_E_FAIL;
    }
}

inline std::string status_text(std::int32_t status) { // where nobody has told more
    if (status == ZALVOR_INTERRUPTED) return "interrupted";
    if (status == ZALVOR_SERVER_DIED) return "the object's program has gone";
    char text[sizeof "error 80004005"];
    std::snprintf(text, sizeof text, "error %08X", static_cast<unsigned>(status));
    return text;
}

template <class Result, class... Argument>
Result object::invoke(const char* member, std::uint32_t how, const Argument&... arguments) {
    zalvor_call call{0, how, sizeof...(Argument), nullptr, nullptr, nullptr};
    if (const std::int32_t status = held_->methods->find(held_, member, &call.member); status < 0)
        throw failure(status, status == ZALVOR_UNKNOWN_NAME ? std::string("no member ") + member : status_text(status));
    travel::owned values[] = {travel::owned(travel::to(travel::plain(arguments)))..., {}}, result;
    zalvor_value given[sizeof...(Argument) + 1];
    for (std::size_t i = 0; i <= sizeof...(Argument); ++i) given[i] = values[i].value;
    zalvor_fault fault{};
    call.arguments = given;
    call.fault = &fault;
    if (!std::is_void_v<Result>) call.result = &result.value;
    const std::int32_t status = held_->methods->invoke(held_, &call);
    const std::string text = fault.description ? fault.description : "";
    zalvor_clear_fault(&fault);
    if (status < 0) throw failure(status, text.empty() ? status_text(status) : text);
    if constexpr (!std::is_void_v<Result>) {
        try {
            return travel::from<Result>(result.value);
        } catch (const failure& other) {
            throw failure(other.status, std::string(member) + " gives a " + travel::name_of(result.value.type) +
                                            " that is no " + travel::type_name<Result>());
        }
    }
}

} // namespace zalvor

/* Of a component with these classes. */
#define ZALVOR_COMPONENT(...)                                                                                          \
    extern "C" std::int32_t zalvor_component(const char* class_name, zalvor_object** made) {                           \
        return zalvor::make_one_of<__VA_ARGS__>(class_name, made);                                                     \
    }
#endif
#endif
