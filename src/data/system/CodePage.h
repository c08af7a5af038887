// The till's own texts have one byte a letter. Which letters, the country tells.
#pragma once

const char* Shop_CodePage(); // as converters name it
