/*
 * Works out what has changed on the accounts since a known state, and books such changes on
 * another till. A state is a balance and an end offset: entries from that offset on are news, and
 * whatever of the difference in balance they don't explain follows as one carried-forward amount.
 * Booking adds the movement, numbers it if it is money, and saves it together with the balance.
 */
#include "data/accounts/AccountNews.h"

#include "core/file/FileSystem.h"
#include "data/accounts/AccountStore.h"
#include "data/system/Dictionary.h"

#include <set>

namespace {

bool IsMoney(const AccountMovement& movement) {
    return !movement.Cancelled && (movement.Kind == MovementKind::Deposit || movement.Kind == MovementKind::Payment);
}

// Numbers of payments and statements mean something else at the server. So bills and money come there open, to be
// settled with each other.
AccountMovement OpenAgain(AccountMovement movement) {
    if (IsMoney(movement)) movement.Kind = MovementKind::Deposit;
    movement.Settled = movement.StatementMonth = movement.UsedAtOnce = movement.PartlyUsed = 0;
    movement.PaymentNumber = movement.StatementNumber = 0;
    movement.UsedAmount = 0;
    return movement;
}

void AddNews(std::vector<AccountNews>& news, const AccountState& before) {
    const AccountFile file = AccountFile_Read(before.Customer);
    // Starts as the whole difference and shrinks with each new movement. Known -1000, now -1800
    // and a new charge of -500 leave -300 to carry forward.
    int32_t rest = file.Balance() - before.Balance;
    std::multiset<int32_t> givenBack; // of the money that is among the news
    for (const auto& [movement, text, id] : file.Entries) {
        if (id < before.End || movement.Kind == MovementKind::Statement) continue;
        news.push_back({before.Customer, OpenAgain(movement), text});
        rest -= movement.Amount;
        // A cancelled payment of 2000 is matched by its cancellation of -2000. Each match uses up
        // one amount, so two equal payments need two cancellations. If the payment stands before
        // the known end, no match is found and the kind changes.
        if (movement.Cancelled) givenBack.insert(movement.Amount);
        // What a payment had settled that the server has stays so there: the customer owes its amount anew.
        if (movement.Kind == MovementKind::PaymentCancelled && !givenBack.extract(-movement.Amount))
            news.back().Movement.Kind = MovementKind::CarriedForward;
    }
    if (rest != 0) // older movements have changed, or were summed up
        news.push_back({before.Customer, AccountMovement_Build(MovementKind::CarriedForward, rest),
                        std::string(Stringx("|42a|n", {Word("Customer Account Summary")}).View())});
}

} // namespace

std::vector<AccountState> AccountStates() {
    std::vector<AccountState> states;
    for (const FolderEntry& entry : Folder_Entries(AccountFolder() + "\\*_Customer.bin", Look::Files)) {
        const auto customer = static_cast<uint16_t>(entry.Name.ToLong());
        const AccountFile file = AccountFile_Read(customer);
        // One past the last id, so that this last entry itself already counts as known.
        if (customer && !file.Entries.empty()) states.push_back({customer, file.Balance(), file.Entries.back().Id + 1});
    }
    return states;
}

std::vector<AccountNews> AccountNews_Since(const std::vector<AccountState>& known) {
    std::map<uint16_t, AccountState> before;
    for (const AccountState& state : known) before[state.Customer] = state;
    // Customers missing from the known states start at balance 0 and offset 0: all their movements
    // are news. Those already there keep their state, also when their file is gone, which then
    // leaves the opposite of their old balance as the rest.
    for (const AccountState& now : AccountStates()) before.try_emplace(now.Customer, AccountState{now.Customer, 0, 0});
    std::vector<AccountNews> news;
    for (const auto& [customer, state] : before) AddNews(news, state);
    return news;
}

bool AccountNews_Book(const AccountNews& news) {
    AccountChange account(news.Customer);
    AccountFile& file = account.Movements();
    // The mark has to be set by then: with 0, an entry without a mark would be taken for this one
    // and nothing would be booked.
    const auto isIt = [&](const AccountEntry& entry) { return entry.Movement.Mark == news.Movement.Mark; };
    if (std::ranges::any_of(file.Entries, isIt)) return true;
    AccountMovement& movement = file.Add(news.Movement, news.Text);
    // The number continues this till's own count, and head and movement are saved together.
    if (IsMoney(movement)) movement.PaymentNumber = ++file.Head.LastPayment;
    return account.Save(movement.Amount);
}
