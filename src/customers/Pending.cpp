#include "customers/CustomerChooser.h"
#include "customers/DocumentMail.h"
#include "gui/screen/Messages.h"

CustomerChoice Customer_Screen(bool, bool) {
    Tell(NotEnabled);
    return {};
}
void Customer_SendDocByEmail(const TrackRecord&) { Tell(NotEnabled); }
