// The window in which a customer's data are typed.
#pragma once

#include "customers/CustomerDraft.h"

struct EditorEnd {
    bool IsConfirmed = false;
    uint16_t CodeHolder = 0; // the VAT number that was typed is this customer's
};
EditorEnd CustomerEditor_Run(CustomerDraft&);
