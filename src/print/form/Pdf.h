// A text for receipt printers as a PDF, to be sent by mail: a framed strip of paper on each page.
#pragma once

#include "core/Stringx.h"

// Of the printer's commands only the print modes count. False: there is no file.
bool Pdf_WriteText(const Path&, std::string_view text);
