/*
 * Words the outcome while it is constructed; making an OpResult is by itself enough to replace the
 * remembered code.
 */
#include "sale/screen/OpResult.h"

#include "data/system/Dictionary.h"

OpResult::OpResult(int32_t code) : Code(code), Message("") {
    Last = code;
    if (code == Success) Message.Format("|t", {Dict_Text({Diz_Msg, "|t terminated_with successfully"})});
    if (code == Failure) Message.Format("|t", {Dict_Text({Diz_Msg, "|t_failure"})});
}
