/*
 * Checks which peers may act as a till and which as a service tool, first by the defaults and then
 * by lists in the registry.
 */
#include "link/protocol/Admission.h"

#include "TestRoot.h"
#include "platform/Registry.h"

#include <gtest/gtest.h>

namespace {

TEST(Admission, TheShopsNetworkUnlessTheRegistryNamesOthers) {
    struct Case {
        const char* Named;
        NetAddress Peer;
        bool IsTill, IsTool;
    };
    constexpr Case cases[] = {
        {nullptr, {{192, 168, 1, 7}, 0}, true, false}, // nobody but those who are named gives orders to a till
        {nullptr, {{172, 31, 0, 1}, 0}, true, false},
        {nullptr, {{8, 8, 8, 8}, 0}, false, false},
        {"192.168.1.7; 8.8.0.0/16", {{8, 8, 8, 8}, 0}, true, true},
        {"192.168.1.7; 8.8.0.0/16", {{192, 168, 1, 7}, 0}, true, true},
        {"192.168.1.7; 8.8.0.0/16", {{192, 168, 1, 6}, 0}, false, false},
        {"nobody", {{127, 0, 0, 1}, 0}, true, false}, // the server's own till always gets in
        {"10.0.0.0/x; 10.0; 10.0.0.256/8", {{10, 0, 0, 0}, 0}, false, false},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(&one - cases);
        const TestRoot root;
        // Both settings get the same text; a null one leaves them unwritten, so the defaults
        // apply.
        for (const char* setting : {"Tills", "ServicePeers"})
            if (one.Named) Registry_Write("Comm\\PosLink", setting, one.Named);
        EXPECT_EQ(PosLink_AdmitsTill(one.Peer), one.IsTill);
        EXPECT_EQ(PosLink_AdmitsTool(one.Peer), one.IsTool);
    }
}

} // namespace
