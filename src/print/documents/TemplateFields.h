// The fields of document templates.
#pragma once

#include "print/documents/PrintModel.h"

enum class TemplateField : uint8_t {
    Nothing,
    RowsPerPage,
    LineEnds,
    BodyBegins,
    BodyEnds,
    RowText,
    HeadLine,
    FootLine,
    CustomerName,
    City,
    Address,
    ZipCode,
    Province,
    TaxCode,
    VatNumber,
    Email,
    Telephone1,
    Telephone2,
    Operator,
    Page,
    RowQuantity,
    RowSum,
    Date,
    Time,
    PaymentName,
    Suffix,
    CutAtEnd,
    TableNumber,
    Terminal,
    Covers,
    Number,
    Total,
    Rest,
    CoverAmount,
    OnAccount,
    PaymentAmount,
    Paid,
    Cut,
    Given,
    VatTax,
    VatNet,
    VatRate,
    Logo,
    SecondHeadLine,
    SecondFootLine,
    UsedPaymentName,
    UsedPaymentAmount,
    Track,
    Document,
    Employee,
    RowUnitPrice,
    Day,
    Month,
    Year,
    VatLetter,
    RowVatLetter,
};

struct TemplateFieldRow {
    TemplateField Field;
    int Number; // of several, from 1
};
uint8_t TemplateField_Find(std::string_view name); // by its three letters; 0: there is none
TemplateFieldRow TemplateField_Of(uint8_t code);   // Nothing for an unknown one

struct FieldValue {
    enum { None, Text, Number, Amount } Is = None; // None: the field is something else than a value
    bool IsThere = false;
    Stringx Words{};
    int64_t Count = 0;
};
FieldValue TemplateField_Value(const PrintModel&, TemplateFieldRow);
FieldValue TemplateField_RowValue(const PrintedRow&, TemplateField);
