// The interpreter on a terminal: starts the library as a console host and hands it the thread.
#include "zalvor.h"

int main(int argc, char** argv) {
    if (!Zalvor_Initialize(argc, argv, ZALVOR_CONSOLE)) return 1;
    Zalvor_RunLX();
}
