/* A program that embeds the interpreter: it starts it on a workspace, and calls functions there. */
#include "zalvor_native.h"

#include <stdio.h>

static const zalvor_functions* apl;

static void give(void* number, zalvor_slot* into) { into->array = apl->arrays->int_scalar(*(int*)number); }
static void count(void* number, zalvor_slot* result) { *(int*)number = apl->arrays->item_count(result->array); }

static int call(const char16_t* name, int* number) {
    return apl->engine->thread_request(&(zalvor_request){name, give, count, number}, NULL);
}

int main(int argc, char** argv) {
    zalvor_start_block start = {.flags = ZALVOR_CONSOLE | ZALVOR_LOAD_WORKSPACE, .path = argv[argc - 1]};
    apl = Zalvor_GetInterpreterFunctions();
    if (!apl->engine->start_engine(&start)) return 1;
    int number = 7;
    const int known = call(u"Count", &number), unknown = call(u"Nothing", &number);
    printf("answers: %d %d %d %d\n", known, number, unknown, apl->engine->start_engine(&start));
}
