// The fields of document templates.
#pragma once

#include "print/documents/PrintModel.h"

enum class TemplateField : uint8_t {
    Nothing,
    RowsPerPage,
    LineEnds,
    BodyBegins,
    BodyEnds,
    Page,
    Cut,
    CutAtEnd,
    Logo,
    Date,
    Value // of the bill or of a row
};

struct FieldValue {
    enum { None, Text, Number, Amount } Is = None; // None: the field is something else than a value
    bool IsThere = false;
    Stringx Words{};
    int64_t Count = 0;
};

struct TemplateFieldRow {
    TemplateField Field = TemplateField::Nothing;
    int Number = 0; // of several, from 1
    FieldValue (*OfBill)(const PrintModel&, int number) = nullptr;
    FieldValue (*OfRow)(const PrintedRow&) = nullptr;

    FieldValue Of(const PrintModel&) const;
    FieldValue Of(const PrintedRow&) const;
};
uint8_t TemplateField_Find(std::string_view name); // by its three letters; 0: there is none
TemplateFieldRow TemplateField_Of(uint8_t code);   // Nothing for an unknown one
