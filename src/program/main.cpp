// The interpreter on a terminal: starts the library as a console host and hands it the thread. A program that was made
// from a workspace may have all of the interpreter in it; then this is its beginning, too.
#include "program/keep_buffers.h"
#include "zalvor.h"

int main(int argc, char** argv) {
    zalvor::keep_buffers(); // large ones stay for the next call, and don't go back to the system
    if (!Zalvor_Initialize(argc, argv, ZALVOR_CONSOLE)) return 1;
    Zalvor_RunLX();
}
