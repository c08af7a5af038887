/*
 * Adds customers to the table and changes them, with the editor's window or without. The two pages
 * fill a draft, run the editor on it and pass a confirmed one to Customer_Add or Customer_Change.
 * Several tills share the table, so a number or a record is looked at again just before it is
 * stored. A number may also still carry an account whose customer is gone, and such a number goes
 * only to somebody of the same name.
 */
#include "customers/CustomerPages.h"
#include "customers/CustomerEditor.h"
#include "customers/CustomerMessages.h"
#include "customers/accounts/AccountDesk.h"
#include "data/accounts/AccountFile.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "data/table/NewRecord.h"

namespace {

bool Save(uint16_t number, const CustomerRecord& record) {
    // The box lives only inside this function, so it is gone before a failure is told.
    const auto store = [&] {
        const WaitBox box(CustomerSays::Wait);
        return MasterEdit<CustomerRecord>::Store(number, record);
    };
    if (store()) return true;
    Tell(CustomerSays::Failure, {record.FullName});
    return false;
}

// After a backup was restored, or all customers were erased, there may be accounts without a customer. Only he himself
// gets his again.
bool HasAccount(const CustomerRecord& customer, const AccountFile& account) {
    return Text(account.Head.Customer.FullName) == Text(customer.FullName);
}

bool IsFreeFor(const CustomerRecord& customer, uint16_t number) {
    if (CCustomerCursor().Read(number)) return false;
    // A client cannot compare names, so any balance bars the number, even if the account was his
    // own.
    if (Till_IsClient()) return !CustomerAccount_Balance(number); // whose it is only the server knows
    const AccountFile account = AccountFile_Read(number);
    return account.Entries.empty() || HasAccount(customer, account);
}

} // namespace

OldAccounts OldAccounts_Read() {
    OldAccounts old;
    // A client leaves the list empty; Customer_FreeNumber then simply avoids every number that has
    // a balance.
    if (Till_IsClient()) return old;
    CCustomerCursor customer;
    for (const auto& [number, balance] : CustomerAccount_ListBalances())
        if (!customer.Read(number)) old.emplace(Text(AccountFile_Read(number).Head.Customer.FullName), number);
    return old;
}

uint16_t Customer_FreeNumber(const CustomerRecord& customer, const OldAccounts& old, uint16_t from) {
    CCustomerCursor free;
    // His own old account comes first, and there may be several under one name. It is passed over
    // if its number has been given to a customer since.
    const auto [first, last] = old.equal_range(Text(customer.FullName));
    for (const auto& [name, number] : std::ranges::subrange(first, last))
        if (!free.Read(number)) return number;
    // A free number with a balance belongs to somebody else's account: if 7 has one, the search
    // goes on from 8. 0 says that no number is left.
    for (; free.FindFree(from); from = free.Number + 1)
        if (!CustomerAccount_Balance(free.Number) && !CCustomerCursor().Read(free.Number)) return free.Number;
    return 0;
}

// The number is chosen only now: another till may have added a customer while this one was typed.
NewCustomer Customer_Add(const CustomerRecord& record, uint16_t number) {
    if (Text(record.FullName).IsEmpty()) return {NewCustomer::Nameless};
    // A number that was asked for is only a wish: if it is taken, another one is chosen without a
    // question.
    if (number == 0 || !IsFreeFor(record, number)) number = Customer_FreeNumber(record, OldAccounts_Read());
    if (number == 0) return {NewCustomer::TableFull};
    if (!Save(number, record)) return {};
    // Another till may have stored its customer under the same number in the meantime. If this
    // record does not stand there, it is added once more with a new number.
    return Master_HasNumber(number, record) ? NewCustomer{NewCustomer::Saved, number} : Customer_Add(record, 0);
}

bool Customer_Change(uint16_t number, const CustomerRecord& record) {
    CCustomerCursor before;
    // Has to be read before Save, which overwrites the old name. The account's head must follow a
    // new name, because old accounts are found again by the name in it.
    before.Read(number);
    if (!Save(number, record)) return false;
    if (Text(before.Record.FullName) != Text(record.FullName)) AccountFileHead_TakeCustomer(number);
    return true;
}

NewCustomer Customer_NewPage(const CWaiterCursor& by, const Stringx& email) {
    if (!CCustomerCursor().FindFree()) return {NewCustomer::TableFull};
    // An e-mail address lets the editor confirm without a name, but Customer_Add stores nobody
    // nameless: the caller then gets Nameless.
    CustomerDraft draft{.IsNew = true, .MayBeNameless = !email.IsEmpty(), .By = by};
    email.CopyTo(draft.Record.Email, '\0');
    draft.Record.TaxIndex = CustomerRecord::NoTax;
    Stringx(Setup().Country == Region::France ? "FR" : "IT").CopyTo(draft.Record.Country, '\0');
    const EditorEnd end = CustomerEditor_Run(draft);
    // Looked at before the confirmation, as this end is never confirmed. Nothing is stored, and
    // the caller learns whose number it is.
    if (end.CodeHolder) return {NewCustomer::CodeTaken, end.CodeHolder};
    return end.IsConfirmed ? Customer_Add(draft.Record, draft.Number) : NewCustomer{};
}

// Another till may have changed him since the list was made, or does so while his data are open here.
bool Customer_EditPage(CCustomerCursor& customer, const CWaiterCursor& by) {
    // Brings the caller's record up to date. The draft starts from it, and it is also the measure
    // for the comparison after the editor.
    if (!customer.Read(customer.Number)) return false;
    CustomerDraft draft{.Number = customer.Number, .Record = customer.Record, .By = by};
    if (Text(draft.Record.Country).IsEmpty()) Stringx("IT").CopyTo(draft.Record.Country, '\0');
    const EditorEnd end = CustomerEditor_Run(draft);
    if (CCustomerCursor holder; holder.Read(end.CodeHolder)) Tell(CustomerSays::CodeTaken, {holder.Name});
    if (!end.IsConfirmed) return false;
    CCustomerCursor now;
    now.Read(customer.Number);
    // Compared with the record as it was on opening, not with the draft, which differs by what was
    // typed. If another till was faster, its data stay and the draft is dropped.
    if (!std::ranges::equal(BytesOf(now.Record), BytesOf(customer.Record)))
        return Tell(CustomerSays::NotNow, {Word("another till has changed it")}), true;
    if (!Customer_Change(customer.Number, draft.Record)) return false;
    // The caller's cursor takes over the new data, so that its list can show them without another
    // reading.
    customer.Record = draft.Record;
    customer.Name = Text(draft.Record.FullName);
    return true;
}
