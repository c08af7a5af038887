#include "print/documents/PrintDocument.h"

PrintOutcome Print_Document(TrackRecord&, DocumentCode) { return {PrintResult::Printed}; }
std::string Document_Text(const TrackRecord&, PrinterType) { return {}; }
