/* For shared libraries that work on APL arrays themselves: through PP arguments of ⎕NA, and callbacks ∇(<PP >PP).
 *
 * Such a library exports ZalvorGetInterpreterFunctions, and is given the table below when it is loaded. Its entries may
 * be called on the interpreter's thread only, while a function of the library runs.
 *
 * Arrays move whenever an entry may allocate. Keep each in a slot that the interpreter knows (a PP argument, or one of
 * your own after push_slot), and read its address again after every entry.
 *
 * An entry that fails does not return: the call ends with the APL error. No destructor runs on the way out; the abort
 * hook does. Blocks of the table only grow at their ends, and their sizes tell how many entries there are. */
#ifndef ZALVOR_NATIVE_H
#define ZALVOR_NATIVE_H

#include "zalvor.h"

#include <stddef.h>
#include <stdint.h>
#include <uchar.h>

#ifdef __cplusplus
extern "C" {
#endif

enum zalvor_type {
    ZALVOR_BOOLEAN = 1, /* bits, the first the most significant of its byte */
    ZALVOR_INT8 = 2,
    ZALVOR_INT16 = 3,
    ZALVOR_INT32 = 4,
    ZALVOR_FLOAT64 = 5,
    ZALVOR_NESTED = 6, /* addresses of arrays, each one counted; an empty array has its prototype there */
    ZALVOR_CHAR8 = 7,
    ZALVOR_CHAR16 = 8,
    ZALVOR_CHAR32 = 9,
    ZALVOR_COMPLEX = 10,
    ZALVOR_DECIMAL = 14
};

typedef struct zalvor_array { /* followed by a word for each axis, then by the items */
    int64_t length;
    uint64_t references;
    uint64_t type_word;
} zalvor_array;

#define ZALVOR_IS_ARRAY(a) (((a)->type_word & 7) == 7) /* an item may also be a namespace */
#define ZALVOR_RANK(a) ((unsigned)((a)->type_word >> 4 & 15))
#define ZALVOR_TYPE(a) ((unsigned)((a)->type_word >> 8 & 15))
#define ZALVOR_SHAPE(a) ((uint64_t*)((a) + 1))
#define ZALVOR_ITEMS(a) ((void*)(ZALVOR_SHAPE(a) + ZALVOR_RANK(a)))

typedef struct zalvor_slot {
    zalvor_array* array;
    void* reserved[7];
} zalvor_slot;

typedef struct zalvor_decimal { /* decimal128 with a binary significand */
    uint64_t low, high;
} zalvor_decimal;

/* Reads or writes the array in a slot item by item, in a type of your choice, wherever it moves. Each step reads the
 * next item into `value`, or writes it from there. Open a null accessor on the slot before this one goes. */
typedef struct zalvor_accessor {
    union {
        uint8_t boolean, char8;
        int8_t int8;
        int16_t int16;
        int32_t int32;
        double float64, complex_parts[2];
        char16_t char16;
        char32_t char32;
        zalvor_decimal decimal;
        zalvor_array* item;
    } value;
    void* position[2];
    void (*step)(struct zalvor_accessor*);
    uint32_t value_type; /* a writer sets this, the element type, the rank and the shape before it is opened */
    uint8_t element_type;
    uint32_t rank, reserved_message;
    uint64_t count;
    uint8_t reserved_bit;
    uint64_t shape[15];
    void* reserved_step;
} zalvor_accessor;

enum { ZALVOR_HAS_VENDOR = 1, ZALVOR_HAS_MESSAGE = 2, ZALVOR_HAS_CATEGORY = 4 };
typedef struct zalvor_error { /* for ⎕DMX */
    uint32_t flags;
    int32_t en, enx;
    const char16_t *vendor, *message, *category;
} zalvor_error;

typedef void (*zalvor_hook)(void);

typedef struct zalvor_array_functions {
    size_t size;
    zalvor_array* (*new_array)(unsigned type, unsigned rank, const uint64_t* shape, zalvor_slot* into);
    int (*push_slot)(zalvor_slot*); /* empties it; slots are popped in the opposite order */
    void (*pop_slot)(zalvor_slot*); /* its array is yours: release it first */
    void (*release_slot)(zalvor_slot*);
    void (*pop_slots_to)(zalvor_slot*); /* releases and pops all newer ones */
    uint64_t (*free_workspace)(int compact);
    void (*signal)(int error);
    zalvor_hook* (*abort_hook)(void); /* what is stored there runs once, before an error ends the call */
    void (*open_reader)(zalvor_accessor*, zalvor_slot*, unsigned value_type);
    void (*open_writer)(zalvor_accessor*, zalvor_slot*);
    void (*check_workspace)(int fully);
    void (*unshare)(zalvor_slot*); /* before its array is changed */
    zalvor_array* (*int_scalar)(int32_t);
    void (*release)(zalvor_slot*);
    void (*squeeze)(zalvor_array*);
    uint32_t (*set_debug_flags)(uint32_t);
    void (*simplify)(zalvor_slot*);
    void (*signal_dmx)(const zalvor_error*);
    void (*shorten_vector)(zalvor_array*, uint64_t items);
    void (*shorten_matrix)(zalvor_array*, uint64_t rows);
    zalvor_array* (*shared_constant)(unsigned); /* 0, 1, ⍬, '' and others, up to 14 */
    void (*make_nested)(zalvor_slot*);
    zalvor_array* (*float_scalar)(double);
    void (*convert_items)(const void* from, unsigned to_type, void* to, unsigned from_type, uint64_t count);
    void (*json)(zalvor_slot*, int left_argument);
    uint64_t (*item_count)(const zalvor_array*);
    void (*read_z)(zalvor_slot*, void* block);
    void (*write_z)(zalvor_slot*, void** block, uint64_t* size); /* a null block: a new one, for free_z */
    void (*free_z)(void* block);
} zalvor_array_functions;

typedef struct zalvor_decimal_functions {
    size_t size;
    char* (*to_text)(const zalvor_decimal*, char* buffer, size_t size);
    void (*from_text)(zalvor_decimal*, const char* text);
    int32_t (*to_int32)(const zalvor_decimal*);
    void (*from_int32)(zalvor_decimal*, int32_t);
    int (*is_nan)(const zalvor_decimal*);
    unsigned (*take_fp_flags)(void); /* 1: a binary operation has failed; 256: a decimal one */
    int64_t (*to_int64)(const zalvor_decimal*);
    void (*from_int64)(zalvor_decimal*, int64_t);
} zalvor_decimal_functions;

enum zalvor_primitive {
    ZALVOR_COMMA = 33,
    ZALVOR_IOTA = 35,
    ZALVOR_UP_ARROW = 36,
    ZALVOR_DOWN_ARROW = 37,
    ZALVOR_GRADE_DOWN = 39,
    ZALVOR_GRADE_UP = 40,
    ZALVOR_TRANSPOSE = 41,
    ZALVOR_REVERSE = 42,
    ZALVOR_REVERSE_FIRST = 43,
    ZALVOR_EPSILON = 44,
    ZALVOR_FORMAT = 48,
    ZALVOR_ENCLOSE = 50,
    ZALVOR_DISCLOSE = 51,
    ZALVOR_VFI = 145
};

typedef struct zalvor_apl_functions {
    size_t size;
    /* A negative level is the current ⎕ML. Guarded, an error is the answer and does not end the call. */
    int (*apply_primitive)(int primitive, int migration_level, zalvor_slot* left, zalvor_slot* right, zalvor_slot* axis,
                           zalvor_slot* result, int guarded);
    int (*io_pp)(int32_t* index_origin, int32_t* print_precision);
    size_t (*error_text)(int error, char16_t* buffer, size_t size);
    int (*ap_active)(void);
    zalvor_hook unused[2];
    size_t (*av_to_text)(char16_t* to, const uint8_t* from, size_t count);
    size_t (*text_to_av)(uint8_t* to, const char16_t* from, size_t count); /* stops at a character not in ⎕AVU */
} zalvor_apl_functions;

typedef struct zalvor_clipboard_functions {
    size_t size;
    void (*put)(zalvor_slot*);
    int (*get)(zalvor_slot*); /* 0, or an error number */
    int (*has)(void);
} zalvor_clipboard_functions;

typedef struct zalvor_version {
    uint64_t size; /* of this record, set by the caller */
    int32_t major, minor, revision, patch, bits, unicode;
} zalvor_version;

typedef struct zalvor_setting_functions {
    size_t size;
    /* The length of the value. The buffer gets the default if there is no value, or no room for it. */
    size_t (*get_setting)(const char16_t* name, const char16_t* otherwise, char16_t* buffer, size_t size);
    uint64_t (*version)(zalvor_version*);
} zalvor_setting_functions;

typedef struct zalvor_request { /* to call an APL function; both routines run on the interpreter's thread */
    const char16_t* function;
    void (*make_argument)(void* context, zalvor_slot* into); /* null for a niladic function */
    void (*take_result)(void* context, zalvor_slot* result); /* may be null */
    void* context;
} zalvor_request;

#define ZALVOR_LOAD_WORKSPACE                                                                                          \
    0x100u /* at the path; without one, what the arguments or the settings name, if anything */

typedef struct zalvor_start_block { /* for a host that starts the interpreter on a thread of its own */
    uint32_t flags;                 /* ZALVOR_LOAD_WORKSPACE, and the option bits of zalvor.h */
    int32_t status;                 /* afterwards: 1 started, 0 failed */
    const char *path, *reserved_text;
    uint64_t reserved;
    int32_t result; /* afterwards: 0, or the number of the error of the load */
    int32_t argument_count;
    const char* arguments[256];
} zalvor_start_block;

typedef struct zalvor_engine_functions { /* from any thread */
    size_t size;
    int (*start_engine)(void* start_block);                        /* a zalvor_start_block; answers its status */
    int (*thread_request)(const zalvor_request*, int32_t* answer); /* 0, an error number, or negative: not called */
} zalvor_engine_functions;

typedef struct zalvor_functions {
    size_t size;
    const zalvor_array_functions* arrays;
    const zalvor_decimal_functions* decimals;
    const zalvor_apl_functions* apl;
    const zalvor_clipboard_functions* clipboard;
    const zalvor_setting_functions* settings;
    const zalvor_engine_functions* engine;
} zalvor_functions;

ZALVOR_EXPORT const zalvor_functions* Zalvor_GetInterpreterFunctions(void); /* for a host */

/* What a library may export. The first answers 0, or an error number for ⎕NA. The second takes back the memory of an A
 * or Z result that the library has allocated itself. */
ZALVOR_EXPORT int ZalvorGetInterpreterFunctions(const zalvor_functions* table, void* library);
ZALVOR_EXPORT void FreeUsedZalvorResult(void* result);

#ifdef __cplusplus
}
#endif
#endif
