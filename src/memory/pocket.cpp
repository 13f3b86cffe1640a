#include "memory/pocket.h"
