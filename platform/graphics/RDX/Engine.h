#pragma once

#include "platform/graphics/QOB/Host.h"

// The 2-D graphics manager: keeps drawings as trees and answers questions about them. It paints nothing.

// 1: started; 0: without a lookup, or while it runs. The three numbers are reserved.
int RDXInitialize(QOBLookup lookup, int, int, int);

// A later call throws at the client. Objects that are still held can be released.
void RDXTerminate();
