// The sales screen's records without the screen: keys are pressed by their command.
#pragma once

#include "sale/order/OrderShop.h"

#include "data/bill/TrackRecord.h"
#include "data/keys/KeypadLayout.h"
#include "gui/screen/EventRecord.h"
#include "gui/screen/Messages.h"
#include "sale/screen/SaleCommands.h"

#include <gtest/gtest.h>

enum DeskWaiter : uint16_t { Anna = 1, Ben = 2 }; // Anna may do everything

class SaleDesk : public testing::Test {
protected:
    SaleDesk() {
        Shop.Put<WaiterRecord>(Anna, "Anna", [](auto& waiter) { waiter.Manager = 1; });
        Shop.Put<WaiterRecord>(Ben, "Ben");
        Page.Kind = PageKind::Sales;
        Page.VisibleRows = 11;
        Event.KeyLayerPanel = &Page;
        Event.Running = true;
        AnswerMessage = [this](const Msg& message, const Stringx&) {
            Said = message.Text;
            return true;
        };
        PriceList_SetActive(0);
        Begin(Anna);
    }
    ~SaleDesk() override { AnswerMessage = nullptr; }

    void Begin(uint16_t waiter) {
        Bill.CurrentOperator = waiter;
        Track_New(Bill, Entry);
    }

    // With digits in front of the key. What it refused is in Said or in Event.RefusalCode.
    CommandResult Press(Command command, uint16_t keyId = 0, uint32_t typed = 0) {
        Said.clear();
        Event.RefusalCode = 0;
        Event.PendingCode = 0;
        if (typed) {
            Entry.Number = typed;
            Entry.DigitsTyped = 1;
        }
        Event.Code = static_cast<uint8_t>(command);
        Event.KeyId = keyId;
        Event.Value = keyId;
        return SaleCommand_Run(TheSale);
    }

    OrderShop Shop;
    KeypadLayoutRecord Page{};
    EventRecord Event;
    TrackRecord Bill{};
    RegEntry Entry{};
    Sale TheSale{Event, Bill, Entry};
    std::string Said;
};
