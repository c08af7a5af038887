/*
 * Reads a table of field descriptions, then prints, checks and writes the fields of one small
 * record. A field without a place of its own follows the one before it, so the order of the lines
 * decides where the bytes are found.
 */
#include "net/exchange/FieldCodec.h"

#include <gtest/gtest.h>

namespace {

TEST(CsvProfile, LaysItsFieldsOneBehindTheOther) {
    const SheetFields fields =
        Csv_ReadDescriptor({"LOW;B8;3;0;0;;0;;0", "HIGH;B8;5;0;0;;0;>0|[9;0;", "SHORT;B;1;0;0;;0;[99;",
                            "-;B;2;;1;;0;;0", "odd;b;1;0;0;;0;;0", "N;I;2;0;0;;0;1|2|5;0", "BESIDE;L;1;7;0;;0;;1",
                            "NAME;C;4;;0;;0;;0", "BEYOND;L;1;;0;;0;;0", "-;B;1;;0;;0;;0"});
    ASSERT_EQ(fields.size(), 8u);
    // 0x2B is 00101 011 in bits: HIGH is 5 and LOW is 3. The bytes 1, 1 give N1 = 257. BESIDE
    // takes its 7 from the description, and BEYOND starts behind the last byte.
    Buffer record{0x2B, 0, 0, 1, 1, 5, 0, 'a', ';', 'b', 0};
    std::string line;
    for (const CsvField& field : fields) line += Stringx("|s=|s,", {field.Name, CsvField_Text(field, record)}).View();
    EXPECT_TRUE(line.starts_with("LOW=3,HIGH=5,N1=257,N2=5,BESIDE=7,NAME=a b,BEYOND=")) << line;
    EXPECT_TRUE(line.ends_with(",-=0,")) << line;

    EXPECT_TRUE(CsvField_Accepts(fields[0], "7") && CsvField_Accepts(fields[1], "9") &&
                CsvField_Accepts(fields[3], "5"));
    // Three bits end at 7, HIGH must be above 0, and N takes 1, 2 or 5.
    EXPECT_FALSE(CsvField_Accepts(fields[0], "8") || CsvField_Accepts(fields[1], "0") ||
                 CsvField_Accepts(fields[3], "3"));
    const CsvField price{.Kind = CsvField::Amount, .Bits = 32};
    for (const char* sound : {"4.50", "-4,5",
                              "1\xA0"
                              "234,50",
                              "4,50 \x80", "-", ""})
        EXPECT_TRUE(CsvField_Accepts(price, sound)) << sound;
    for (const char* other : {"1 234,50", "1.234,50", "#N/A", "12/04/2026", "1E3", "EUR 4,50", "free", "4:50"})
        EXPECT_FALSE(CsvField_Accepts(price, other)) << other;
    CsvField_Put(fields[1], "1", record);
    CsvField_Put(fields[5], "CAFETERIA", record);
    CsvField_Put(fields[6], "1", record);
    // HIGH becomes 1 and LOW keeps its 3: 1 * 8 + 3 = 0x0B. The name is cut to its four bytes, and
    // the write to BEYOND neither changes nor lengthens the record.
    EXPECT_EQ(record, (Buffer{0x0B, 0, 0, 1, 1, 5, 0, 'C', 'A', 'F', 'E'}));
}

} // namespace
