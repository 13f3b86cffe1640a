/* A program that embeds the interpreter: it starts it on a workspace, and calls functions there, and on several threads
   an object. */
#include "zalvor_component.h"
#include "zalvor_native.h"

#include <pthread.h>
#include <stdio.h>

/* Starts the interpreter inside this process and reaches it by two roads: main sends requests
   through the function table, with callbacks that carry an int in and a count out, and four
   threads each create, use and release an object of their own. The pointer below has to be set
   before the first request, as the callbacks read it too. */
static const zalvor_functions* apl;

static void give(void* number, zalvor_slot* into) { into->array = apl->arrays->int_scalar(*(int*)number); }
static void count(void* number, zalvor_slot* result) { *(int*)number = apl->arrays->item_count(result->array); }

static int call(const char16_t* name, int* number) {
    return apl->engine->thread_request(&(zalvor_request){name, give, count, number}, NULL);
}

static void* ask_object(void* right) {
    zalvor_object* made;
    int32_t twice;
    if (Zalvor_CreateObject("zalvor.S", &made)) return NULL;
    made->methods->find(made, "Twice", &twice);
    for (int i = 0; i < 100; ++i) {
        /* Quarters and their doubles are exact in binary, so == will do: i = 3 sends 3.25 and
           expects 6.5. */
        zalvor_value n = {.type = ZALVOR_VT_R8, .r8 = i + 0.25}, result = {0};
        const int status = made->methods->invoke(made, &(zalvor_call){twice, ZALVOR_CALL, 1, &n, &result, NULL});
        *(int*)right += status == 0 && result.type == ZALVOR_VT_R8 && result.r8 == 2 * n.r8;
    }
    made->methods->release(made);
    return NULL;
}

int main(int argc, char** argv) {
    zalvor_start_block start = {.flags = ZALVOR_CONSOLE | ZALVOR_LOAD_WORKSPACE, .path = argv[argc - 1]};
    apl = Zalvor_GetInterpreterFunctions();
    if (!apl->engine->start_engine(&start)) return 1;
    int number = 7;
    const int known = call(u"Count", &number), unknown = call(u"Nothing", &number);
    enum { threads = 4 };
    pthread_t all[threads];
    int right[threads] = {0}, sum = 0;
    /* Each thread counts in its own element, which is read only after its join, so no lock is
       needed. */
    for (int i = 0; i < threads; ++i) pthread_create(&all[i], NULL, ask_object, &right[i]);
    for (int i = 0; i < threads; ++i) pthread_join(all[i], NULL), sum += right[i];
    printf("answers: %d %d %d %d %d\n", known, number, unknown, apl->engine->start_engine(&start), sum);
}
