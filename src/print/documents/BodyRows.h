// The rows of a bill as its document shows them.
#pragma once

#include "print/documents/PaperText.h"
#include "print/documents/PrintModel.h"

int BodyRows_Print(PaperText&, const PrintModel&); // gives the number of lines
