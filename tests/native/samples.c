/* A library for the transcripts of ⎕NA, written as a user would write one. */
#include "zalvor_native.h"

#include <complex.h>
#include <pthread.h>
#include <stdlib.h>
#include <string.h>

/* Offers small C functions that take and return numbers, structures, raw blocks, arrays in slots
   and callbacks. Those that work on slots go through the table that ZalvorGetInterpreterFunctions
   stores here, so it has to run before them; the plain ones do without it. Two counters and one
   remembered callback outlive the calls, so that a later call can ask for them or use them. */
static const zalvor_functions* apl;
static int freed, aborted;

/* Compares the size that each table states for itself with the one expected at the same place in
   known, such as 240 for arrays. One difference, or a null library, gives 99 instead of 0; the
   table is stored in either case. */
int ZalvorGetInterpreterFunctions(const zalvor_functions* table, void* library) {
    const size_t sizes[] = {table->size,            table->arrays->size,   table->decimals->size, table->apl->size,
                            table->clipboard->size, table->settings->size, table->engine->size};
    const size_t known[] = {56, 240, 72, 72, 32, 24, 24};
    apl = table;
    return library && memcmp(sizes, known, sizeof known) == 0 ? 0 : 99;
}

/* Uses free, so the block must come from malloc, as in own_copy. */
void FreeUsedZalvorResult(void* result) {
    free(result);
    ++freed;
}

/* Numbers and structures. */

#define SAME(name, type)                                                                                               \
    type name(type x) { return x; }
SAME(i1, int8_t)
SAME(u1, uint8_t)
SAME(i2, int16_t)
SAME(u2, uint16_t)
SAME(u4, uint32_t)
SAME(i8, int64_t)
SAME(u8, uint64_t)
SAME(f4, float)

int32_t unsigned_was_widened(int32_t x) { return x; }
int32_t greetW(void) { return 7; }
/* 3 + 4i gives 34; swapped parts would give 43. */
double parts(double complex z) { return creal(z) * 10 + cimag(z); }

/* Each argument has its own weight, so two that change places change the sum. On x86-64 Linux six
   integers fit in registers, and i, the seventh, goes by the stack. */
double many(int a, double b, int c, float d, int e, int f, int g, int h, int i, double j) {
    return a + 2 * b + 3 * c + 4 * d + 5 * e + 6 * f + 7 * g + 8 * h + 9 * i + 10 * j;
}

/* At 24 bytes this is too large for registers on x86-64 Linux and is passed in memory. */
struct mixed {
    int32_t n;
    float x;
    double y[2];
};
double by_value(struct mixed m, int k) { return k * (m.n + m.x + m.y[0] + m.y[1]); }

struct pair {
    int64_t n;
    double x;
};
/* x and the five integers leave just one integer register for last.n, while last.x goes in a
   floating-point one. With x = 2, 1 to 5, and last = {6, 0.5} the result is 42.5. */
double in_last_register(double x, int a, int b, int c, int d, int e, struct pair last) {
    return x * (a + b + c + d + e + last.n) + last.x;
}

/* The register belongs to the calling thread, so the setting stays in force after the return until
   another is loaded. */
int round_upwards(void) {
    const unsigned upwards = 0x5F80;
    __builtin_ia32_ldmxcsr(upwards);
    return 1;
}

/* Serialised arrays. */

void own_copy(char** z) {
    /* The block begins with its own length, high byte first: 00 00 00 20 is 32 bytes, these four
       included. */
    const size_t length = __builtin_bswap32(*(uint32_t*)*z);
    *z = memcpy(malloc(length), *z, length);
}
/* With 1, the overwritten bytes include the length that own_copy reads; other values of how than 0
   and 1 change nothing. */
void forge(char** a, int how) {
    if (how == 0) *a = NULL;
    if (how == 1) memset(*a, 0x7F, 16);
}
int32_t counters(int32_t* out) { return *out = aborted, freed; }

/* Arrays where they lie. */

void twice(zalvor_slot* from, zalvor_slot* to) {
    zalvor_accessor in, out = {.value_type = ZALVOR_FLOAT64, .element_type = ZALVOR_FLOAT64};
    apl->arrays->open_reader(&in, from, ZALVOR_FLOAT64);
    out.rank = ZALVOR_RANK(from->array);
    /* Rank and shape have to stand before the writer is opened; count is not set here but comes
       from opening it. */
    memcpy(out.shape, ZALVOR_SHAPE(from->array), out.rank * sizeof *out.shape);
    apl->arrays->open_writer(&out, to);
    for (uint64_t i = 0; i < out.count; ++i) {
        /* A reader steps before its value is read, a writer after its value is set. Between the
           two no raw item pointer is held, only the accessors, while free_workspace runs. */
        in.step(&in);
        apl->arrays->free_workspace(1);
        out.value.float64 = 2 * in.value.float64;
        out.step(&out);
    }
}

void table_of(int n, zalvor_slot* result) { /* rows of a number and its half, without the last one */
    zalvor_slot rows;
    apl->arrays->push_slot(&rows);
    apl->arrays->new_array(ZALVOR_NESTED, 2, (uint64_t[]){n, 2}, &rows);
    for (int i = 0; i < 2 * n; ++i) {
        /* The first division is whole and gives the row, the second is not: i = 5 is row 2 and
           makes 1.0. The item exists before the address of the items is taken, so that address is
           fresh after the allocation. */
        zalvor_array* item = i % 2 ? apl->arrays->float_scalar(i / 2 / 2.0) : apl->arrays->int_scalar(i / 2);
        ((zalvor_array**)ZALVOR_ITEMS(rows.array))[i] = item;
    }
    apl->arrays->shorten_matrix(rows.array, n - 1);
    apl->arrays->simplify(&rows);
    /* Read from the slot only now, as simplify is given the slot and may put another array there.
       The result holds it before the slot is popped. */
    result->array = rows.array;
    apl->arrays->pop_slot(&rows);
    apl->arrays->check_workspace(1);
}

void shout(zalvor_slot* text) {
    /* The characters are changed in place, so the array must not be shared, and its address is
       taken only afterwards. */
    apl->arrays->unshare(text);
    char* c = ZALVOR_ITEMS(text->array);
    for (uint64_t i = apl->arrays->item_count(text->array); i-- > 0;) c[i] &= ~0x20;
}

static void note_abort(void) { ++aborted; }

/* Raises its errors while a slot with an array is still pushed and the hook is set, so aborted
   tells whether the hook ran. */
void fail(int number) {
    zalvor_slot kept;
    apl->arrays->push_slot(&kept);
    apl->arrays->new_array(ZALVOR_INT8, 1, (uint64_t[]){100}, &kept);
    *apl->arrays->abort_hook() = note_abort;
    /* 500 goes straight to signal_dmx, which also carries a vendor and a message. */
    if (number != 500) apl->arrays->signal(number);
    apl->arrays->signal_dmx(&(zalvor_error){ZALVOR_HAS_MESSAGE | ZALVOR_HAS_VENDOR, 500, 3, u"Samples", u"No luck", 0});
}

int primitive(int code, int level, int guarded, zalvor_slot* left, zalvor_slot* right) {
    /* An empty left argument stands for none. There is no separate slot for a result, so right is
       passed on twice. */
    zalvor_slot* given = apl->arrays->item_count(left->array) ? left : NULL;
    return apl->apl->apply_primitive(code, level, given, right, NULL, right, guarded);
}

void copy(zalvor_slot* value) { apl->clipboard->put(value); }
int paste(zalvor_slot* into) { return apl->clipboard->get(into); }
int can_paste(void) { return apl->clipboard->has(); }

void json(int way, zalvor_slot* value) { apl->arrays->json(value, way); }

void through_z(zalvor_slot* value) {
    void* block = NULL;
    uint64_t size;
    apl->arrays->write_z(value, &block, &size);
    /* The value is dropped before it is read back, so what the caller gets comes from the block
       alone. */
    apl->arrays->release(value);
    apl->arrays->read_z(value, block);
    apl->arrays->free_z(block);
}

void decimal_text(const zalvor_decimal* x, char* text) { apl->decimals->to_text(x, text, 60); }
size_t setting(const char16_t* name, char16_t* value) { return apl->settings->get_setting(name, u"none", value, 6); }
size_t error_name(int number, char16_t* text) { return apl->apl->error_text(number, text, 40); }
size_t places(const char16_t* text, uint8_t* to, size_t count) { return apl->apl->text_to_av(to, text, count); }

void careless(int how, zalvor_slot* result) { /* an item is missing; a number is none; a prototype is missing; not simple */
    /* The length is how != 2, thus 0 for 2 and 1 otherwise. For 0 and 2 nothing is stored
       afterwards. */
    apl->arrays->new_array(how == 1 ? ZALVOR_FLOAT64 : ZALVOR_NESTED, 1, (uint64_t[]){how != 2}, result);
    if (how == 1) *(double*)ZALVOR_ITEMS(result->array) = __builtin_inf();
    if (how == 3) *(zalvor_array**)ZALVOR_ITEMS(result->array) = apl->arrays->shared_constant(1);
}

void convert(const void* from, int from_type, void* to, int to_type, size_t count) {
    /* The table wants the target's type before the target and the source's type after it, unlike
       the parameters above. */
    apl->arrays->convert_items(from, to_type, to, from_type, count);
}

void first_of(int count, zalvor_slot* vector) { /* by way of nested items, and among slots that are dropped together */
    zalvor_slot mark, others[2];
    apl->arrays->push_slot(&mark);
    for (int i = 0; i < 2; ++i) {
        apl->arrays->push_slot(others + i);
        apl->arrays->new_array(ZALVOR_INT32, 1, (uint64_t[]){1000}, others + i);
    }
    /* Shortening and squeezing work on the array itself, not on the slot, so it is unshared first
       and read from the slot again after make_nested. A negative count only chooses the nested
       way: -3 keeps three items, as 3 does. */
    apl->arrays->unshare(vector);
    if (count < 0) apl->arrays->make_nested(vector);
    apl->arrays->shorten_vector(vector->array, abs(count));
    apl->arrays->squeeze(vector->array);
    /* Drops both others at once; mark itself stays and needs its own pop. */
    apl->arrays->pop_slots_to(&mark);
    apl->arrays->pop_slot(&mark);
    apl->arrays->check_workspace(1);
}

void decimals(const char* text, int64_t found[6]) {
    zalvor_decimal x;
    /* Taken and thrown away, so that found[3] tells of the conversions below and not of earlier
       work. */
    apl->decimals->take_fp_flags();
    apl->decimals->from_text(&x, text);
    found[0] = apl->decimals->is_nan(&x);
    found[1] = apl->decimals->to_int32(&x);
    found[2] = apl->decimals->to_int64(&x);
    found[3] = apl->decimals->take_fp_flags();
    apl->decimals->from_int32(&x, INT32_MIN);
    found[4] = apl->decimals->to_int64(&x);
    apl->decimals->from_int64(&x, 7);
    found[5] = apl->decimals->to_int32(&x);
}

void about(int32_t found[5], char16_t* iota) {
    /* The stated size ends just before unicode, so a 9 in found[4] shows that this field was left
       alone. */
    zalvor_version version = {.size = offsetof(zalvor_version, unicode), .unicode = 9}; /* as an older library */
    apl->settings->version(&version);
    apl->apl->io_pp(found, found + 1);
    found[2] = apl->apl->ap_active();
    found[3] = version.bits;
    found[4] = version.unicode;
    uint8_t place;
    apl->apl->text_to_av(&place, u"⍳", 1);
    apl->apl->av_to_text(iota, &place, 1);
}

/* Callbacks. */

typedef int64_t (*of_eight)(int64_t, int64_t, int64_t, int64_t, int64_t, int64_t, int64_t, int64_t);
typedef int64_t (*of_one)(int64_t);
/* Null until call_both has run, which must therefore come before call_kept. */
static of_one kept;

/* The last two arguments go by the stack on x86-64 Linux, and INT64_MIN needs all 64 bits to
   arrive. */
int64_t call_eight(of_eight f) { return f(1, 2, 3, 4, 5, 6, 7, INT64_MIN); }
/* Keeps f before calling it. Answers of 2 and 3 make 203, which tells the callbacks apart. */
int64_t call_both(of_one f, of_one g, int64_t x) { return kept = f, 100 * f(x) + g(x); }
int64_t call_kept(int64_t x) { return kept(x); }
/* The other callback is only compared with null, never called. */
int64_t call_kept_with(int64_t x, of_one other) { return other ? kept(x) : 0; }
/* The answer travels in the thread's return pointer, which is wide enough for 64 bits here. */
static void* call_it(void* f) { return (void*)((of_one)f)(1); }
int64_t call_on_thread(of_one f) {
    pthread_t thread;
    void* answer;
    pthread_create(&thread, NULL, call_it, (void*)f);
    pthread_join(thread, &answer);
    return (int64_t)answer;
}
void call_with_array(void (*f)(zalvor_slot*, zalvor_slot*), zalvor_slot* from, zalvor_slot* to) { f(from, to); }

static void seven(void* context, zalvor_slot* into) { into->array = apl->arrays->int_scalar(*(int*)context); }
static void* ask(void* context) {
    /* No function takes the result, so only the call itself matters. */
    apl->engine->thread_request(&(zalvor_request){u"Asked", seven, NULL, context}, NULL);
    return NULL;
}
void ask_from_another_thread(void) {
    static int number = 7;
    pthread_t thread;
    pthread_create(&thread, NULL, ask, &number);
    pthread_join(thread, NULL);
}
