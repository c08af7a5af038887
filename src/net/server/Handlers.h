// One function for each request that the server knows. It gets the request as its row describes it, already checked.
#pragma once

#include "customers/cash/MoneyRequest.h"
#include "net/server/PosServer.h"

template<class C> struct Call : Net::Request<C> {
    Asker Back() const { return From.AskerOf(this->Head); }
    MoneyRequest Money() const { return {From.Terminal, this->Head.Request, {Net::Accepted}}; }
    void Reply(const typename C::Answer& answer = {}, const typename C::AnswerData& data = {}) const {
        Server.Answer(Back(), Net::AnswerOf<C>({answer, data}));
    }
    void Accept(bool accepted = true) const { Reply(Net::Verdict::Of(accepted)); }
    void Refuse() const { // with a frame of its own, which names the request
        Server.Answer(Back(), {{.Command = Net::Refused, .Param1 = this->Head.Param1}, {}});
    }

    BillKey Key() const { return {static_cast<uint8_t>(this->Question.Kind), this->Question.Number}; }
    Holder As(uint16_t waiter, char letter = 'G') const { return {letter, this->Head.Node, From.Terminal, waiter}; }

    void NoteOrder() const { Server.Orders.Note(this->Head.Node, this->Head.Subcode); } // it is on the disk

    // True: the bill is at the printers, and the request comes again when they are done, or after so long.
    bool WaitsFor(BillKey bill, uint32_t ms = UINT32_MAX) const {
        if (!Server.HasWork(bill) || Waited >= ms) return false;
        From.Parked = Frame;
        return true;
    }

    _CPosServer& Server;
    _CPosPeer& From;
    const LinkFrame& Frame;
    uint32_t Waited; // ms
};

struct Handler {
    uint16_t Code;
    bool (*Serve)(_CPosServer&, _CPosPeer&, const LinkFrame&, uint32_t waited); // false: it doesn't fit its row
    uint16_t RefusedBy;                                                         // the answer then, and its first number
    uint32_t Refusal;
};

template<class C> C RowOf(void (*)(Call<C>&));

// An unreadable request gets its usual answer with this number.
template<auto Function> constexpr Handler On(uint32_t unreadable = Net::Refused) {
    using C = decltype(RowOf(Function));
    const auto serve = [](_CPosServer& server, _CPosPeer& from, const LinkFrame& frame, uint32_t waited) {
        const auto request = Net::RequestOf<C>(frame);
        if (!request) return false;
        Call<C> call{*request, server, from, frame, waited};
        Function(call);
        return true;
    };
    return {C::Code, serve, C::AnswerCode, unreadable};
}

// An unreadable request gets a refusal that names it.
template<auto Function> constexpr Handler OnOrRefuse() {
    Handler handler = On<Function>();
    handler.RefusedBy = Net::Refused;
    return handler;
}

using Handlers = std::span<const Handler>;
Handlers SessionHandlers();
Handlers LockHandlers();
Handlers OrderHandlers();
Handlers MoveHandlers();
Handlers ClosingHandlers();
Handlers RelayHandlers();
Handlers SharedDataHandlers();
Handlers FileHandlers();
Handlers JournalHandlers();
Handlers MasterDataHandlers();
Handlers BookHandlers();
Handlers HotelHandlers();

// What they do when the server starts, when a till has come or gone, and as time goes by.
void PosServer_LoadSharedData(_CPosServer&);
void PosServer_PushReservations(_CPosServer&, const _CPosPeer& to);
void PosServer_PushUnfetched(_CPosServer&, _CPosPeer& to); // master data that a till doesn't fetch with the others
void PosServer_KeepPrinters(_CPosPeer&);                   // it has them
void PosServer_PushCorrections(_CPosServer&, const _CPosPeer& to); // of its sales, today
void PosServer_PushDeposits(_CPosServer&, uint8_t till);           // that lie in its drawer
void Session_End(_CPosServer&, const PeerState&);
void Locks_End(_CPosServer&, uint8_t terminal);
void Closings_Watch(_CPosServer&);
void Relays_Watch(_CPosServer&);
void Hotel_Watch(_CPosServer&);
void Stock_Watch(_CPosServer&);
void Deposits_Watch(_CPosServer&);
