// What the server's handlers do to the shop's open bills. Whatever is told to the tills is on the disk first.
#pragma once

#include "data/bill/BillNumbers.h"
#include "net/server/Handlers.h"
#include "print/devices/Hotel.h"

inline BillKey KeyOf(const TrackHeader& bill) { return {bill.Kind, bill.Number}; }

// Number 0 is the waiter's sale at the counter of that till.
inline BillKey OrCounterSale(BillKey bill, uint16_t waiter, const _CPosPeer& at) {
    return {bill.Kind, bill.Number ? bill.Number : WaitingSaleOf(waiter, at.Terminal)};
}

bool MayWrite(const _CPosServer&, const _CPosPeer&, BillKey); // no other till has it, and it isn't being closed
bool IsLocked(const _CPosServer&, BillKey);
constexpr uint32_t KitchenWaitMs = 3000; // who asks for a table right after his order shall not find it in use
// What another till took for it is not on the bill any more. False: that could not be stored, so the bill must stay.
bool Deposits_GiveBack(_CPosServer&, const TrackRecord& before, const TrackRecord& now, uint8_t giver);
bool Deposits_Follow(_CPosServer&, const _CPosPeer& from, BillKey, const TrackRecord* now); // null: the bill goes
bool Track_SaveAndLock(_CPosServer&, const _CPosPeer&, const Holder&, BillKey, TrackRecord&);
// While a refund is printed, the sale that it takes back is stored with what its guest gets, for which nobody has paid.
void Refund_MarkMoney(TrackRecord&);
void Refund_GiveUp(TrackRecord&); // the sale is as it was
void Track_Release(_CPosServer&, Audience, BillKey, const TrackRecord* stored = nullptr);
void Track_Forget(_CPosServer&, Audience, BillKey, Net::News = Net::News::Gone); // its file is gone

// The kitchen
bool Kitchen_IsDue(const TrackRecord&);
bool Kitchen_PrintOrder(TrackRecord&); // on the print worker
void Kitchen_NotePaid(TrackRecord);    // what waits for its course: before it is paid, or the power takes it
void Kitchen_MakePaid(_CPosServer&, TrackRecord, bool isPaid); // false: it is open as before
bool Kitchen_Print(TrackRecord&);                              // of a stored bill, with the copy of the order
bool Dispenser_Pour(_CPosServer&, TrackRecord&);               // wherever it is, and marks the rows; false: none is due
void Dispenser_TellClient(_CPosServer&, const TrackRecord&, bool takesBack); // if it is at one
bool Track_WasToClose(const TrackHeader&);                                   // it still names its document
void Track_CompleteOrder(_CPosServer&, TrackRecord&, uint8_t savedBy);
// A part came back while its till was away, which sends it, or the whole table, without what was made meanwhile.
void Kitchen_TakeMade(_CPosServer&, const _CPosPeer& from, TrackRecord&);

// Stock
bool Stock_CheckTrack(BillKey, TrackRecord&); // marks the rows of which there isn't enough
bool Stock_CheckTrack(const _CPosPeer&, BillKey, TrackRecord&);
void Stock_Book(_CPosServer&, TrackRecord&);             // the bill holds it
void Stock_PushLevels(_CPosServer&, const TrackRecord*); // of what runs short and the bill's items; none: of all
void Stock_Release(_CPosServer&, BillKey);               // the bill is gone
void StockDocument_WriteForTrack(const TrackRecord&);

// Hotel rooms, on their worker
HotelResult HotelPlugin_ChargeTrack(TrackRecord&, bool takesBack); // and signs it
HotelResult HotelPlugin_PostTrack(TrackRecord&);
uint32_t HotelPlugin_LastOrder(const TrackHeader&); // its number, 0: the last one of its till was for another bill
bool HotelPlugin_FinishTrack(TrackRecord&);         // at the start: the power went while the hotel was asked
bool HotelPlugin_TakeBackAsked();                   // what it may have although the bill is open again

// Closed bills
bool Document_SignOnServer(TrackRecord&);
// The queue has it before it is signed: whenever the power goes, the next start finds it there. False: it is open.
bool Document_QueueSigned(ClosedBill&, const std::function<void()>& whenQueued = {});
// Two tills may have read the same balance. False: the cards and points pay only what other bills leave of them.
bool Cards_Cover(const _CPosServer&, TrackRecord&);
void PaidAlone_Compare(const TrackRecord& closed); // a till that was away may have been paid for it, too
void Document_RegisterClosed(_CPosServer&, ClosedBill&, uint8_t closedBy, uint8_t askedBy);
uint8_t DocRoute_FindTerminal(uint16_t document, BillKey); // 0: the document has no ranges, or none holds it
void Journal_NoteTakenBack(const TrackRecord& sold, const TrackRecord& cancelling); // its till hears it at each log-on
void Audit_PrinterFailed(uint16_t waiter, uint8_t printer, uint8_t terminal);
