#include "history/DocumentPaper.h"

#include "data/system/SetupRecord.h"
#include "fiscal/paper/DuplicatePaper.h"
#include "print/PrintMessages.h"

// A cancelled sale stands beside its cancellation, so that the sum is what was sold.
bool JournalBrowser_PrintList(std::span<ListedDocument* const> documents, ListForm form) {
    if (documents.empty() || !ReportPrinter_TakesText()) return false;
    DocumentList list(form, Setup().ReportPrinter);
    for (const ListedDocument* document : documents) {
        const bool isShare = document->Event == JournalEvent::SettledBill; // of guests who paid one by one
        const bool counts =
            document->IsSale() || isShare || document->TakesBack() || document->Event == JournalEvent::CancelledBill;
        if (counts && !list.Add(document->Bill, document->TakesBack())) break;
    }
    return Print_Tell(list.Finish());
}
