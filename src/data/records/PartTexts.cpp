/*
 * Reads the stored texts, or makes a single row from the dictionary.
 */
#include "data/records/PartTexts.h"
#include "data/system/Dictionary.h"

TextRowsRecord PartTexts_Of(uint16_t number, uint8_t store) {
    TextRowsRecord texts{};
    if (Table_Read(number, texts, store) && !Text(texts.Lines[0]).IsEmpty()) return texts;
    // Drops whatever later rows the read record held.
    texts = {};
    Word("Complete Menu'").CopyToBuffer(texts.Lines[0], sizeof texts.Lines[0] - 1, '\0');
    return texts;
}
