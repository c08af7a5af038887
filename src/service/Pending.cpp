// Called, but not built yet.
#include "service/ServiceMessages.h"
#include "service/support/SupportJobs.h"

bool JournalXml_Resend(bool) {
    Tell(ServiceSays::NotNow, {" "});
    return false;
}
