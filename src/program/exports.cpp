// The library's entry points; everything behind them is internal.
#include "zalvor.h"

int Zalvor_Initialize(int, char**, unsigned) { return 0; }
void Zalvor_RunLX(void) {}
