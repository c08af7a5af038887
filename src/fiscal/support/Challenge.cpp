/*
 * Creates a challenge, works out its answer and checks an answer that was typed in. The check
 * repeats the calculation with the till's own secret and compares the whole text.
 */
#include "fiscal/support/Challenge.h"

#include "core/Checksum.h"
#include "fiscal/support/SupportKeys.h"
#include "platform/Secrets.h"

#include <random>

Stringx SupportChallenge_Create() {
    std::random_device random;
    Stringx challenge("");
    while (challenge.Length() < 12) challenge.AppendChar("0123456789abcdef"[random() % 16]);
    return challenge;
}

Stringx SupportChallenge_Answer(const Stringx& technician, const Stringx& challenge, std::string_view secret) {
    constexpr size_t takenDigits[] = {31, 4, 22, 9, 17};
    std::string text = std::string(technician.View()).append(challenge.View()).append(secret);
    // Capitals make the digest independent of how the letters were typed.
    std::ranges::transform(text, text.begin(), [](unsigned char letter) { return static_cast<char>(toupper(letter)); });
    Sha1 hash;
    hash.Update(TextBytes(text));
    const std::string digest = hash.HexDigest();
    Stringx answer = technician;
    // Positions count from 0, and a SHA-1 digest has 40 hexadecimal digits, so 31 is within it.
    for (const size_t at : takenDigits) answer.AppendChar(digest[at]);
    return answer;
}

std::optional<Stringx> SupportChallenge_Check(const Stringx& answer, const Stringx& challenge) {
    const Stringx technician = answer.Mid(0, 5), key = "###########" + std::string(technician.View());
    const auto secret = Secret_Read("support");
    // Without a stored secret, or with a key that the list refuses, no answer is accepted.
    if (!secret || !SupportKey_IsValid(key)) return {};
    return answer == SupportChallenge_Answer(technician, challenge, *secret) ? std::optional(key) : std::nullopt;
}
