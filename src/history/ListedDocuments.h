// The newest documents of the shop, and those of them that somebody wants to see.
#pragma once

#include "journal/reader/Lookup.h"

struct ListedDocument : JournalDocEntry {
    bool IsMarked = false; // to be cancelled
    bool IsRemote = false; // only in the server's journal
    bool HasRows = true;

    bool IsSale() const { return Event == JournalEvent::Bill; }
    bool TakesBack() const { return Event == JournalEvent::Cancellation || Event == JournalEvent::FollowUp; }
    DocumentId Id() const { return DocumentId_Of(Bill); }
    char State() const; // see BillCard
};

enum class DocumentKinds : uint8_t { All, Paid, NotPaid, Tables, Counter, Cash, SelfOffered, Offered, Number, Table };

struct DocumentFilter {
    bool Passes(const ListedDocument&) const;
    bool HasDates() const { return From != 0; }
    void ForgetDates() {
        From = 0;
        To = UINT32_MAX;
    }

    DocumentKinds Kinds = DocumentKinds::All;
    uint32_t Number = 0; // of the document, or of the table
    uint16_t Waiter = 0; // 0: anybody
    uint32_t From = 0, To = UINT32_MAX;
};

std::vector<ListedDocument> JournalDocList_Load(Journal); // the newest first
void ListedDocument_FetchRows(ListedDocument&);           // of a remote one; it may stay without
// A sale or its part, a refund or what was offered, cancelled or not.
std::optional<TrackRecord> Document_AtServer(DocumentId);
std::optional<bool> Document_StandsAtServer(DocumentId); // it is not cancelled; nothing: no answer
