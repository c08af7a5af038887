/*
 * Checks how key messages become the characters that the till reads. Key_Translate turns an SDL
 * key into a WindowKey, the queue carries it as pressed or released, and KeyReader takes messages
 * out and follows Shift, Alt and Caps Lock on the way.
 */
#include "gui/input/KeyReader.h"

#include <gtest/gtest.h>

#include <SDL_keyboard.h>

namespace {

// What the reader gives for keys that are pressed and released, with one of them held meanwhile.
std::string Typed(std::initializer_list<int> codes, std::initializer_list<int> held = {}) {
    KeyQueue keys;
    KeyReader reader(keys);
    // The scan code is unknown, so the key code alone decides.
    const auto post = [&](int code, bool up) { keys.Post({Key_Translate({SDL_SCANCODE_UNKNOWN, code, 0, 0}), up}); };
    for (const int code : held) post(code, false);
    for (const int code : codes) {
        post(code, false);
        post(code, true);
    }
    // Released after the typing, since a number typed with Alt is complete only then. All messages
    // are queued before the first is read, so the state of the held keys must come from their
    // order.
    for (const int code : held) post(code, true);
    std::string all;
    while (keys.HasEvents()) {
        uint8_t character;
        // Read returns false for messages that give no character, and character then holds nothing
        // of use.
        if (reader.Read(character)) all += static_cast<char>(character);
    }
    return all;
}

} // namespace

TEST(KeyReader, KeysGiveTheirCharacters) {
    EXPECT_EQ(Typed({'a', '3', SDLK_KP_5, SDLK_KP_MULTIPLY, '.'}), "A35*.");
    EXPECT_EQ(Typed({'3', '0', 'a'}, {SDLK_LSHIFT}), "£=A");
    EXPECT_EQ(Typed({'3', SDLK_F12}), "3\x10");
    // With Alt held the digits form a decimal character code: 6 and 5 give 65, an A. Any other key
    // in between spoils it.
    EXPECT_EQ(Typed({'6', '5'}, {SDLK_LALT}), "A");
    EXPECT_EQ(Typed({'6', 'x'}, {SDLK_LALT}), "");
    EXPECT_EQ(Typed({SDLK_CAPSLOCK, '3'}), "\x10£");
    // Shift undoes Caps Lock. The text is in two pieces because \x103 would be read as one
    // character.
    EXPECT_EQ(Typed({SDLK_CAPSLOCK, '3'}, {SDLK_LSHIFT}), "\x10"
                                                          "3");
    EXPECT_EQ(Typed({SDLK_CAPSLOCK, SDLK_CAPSLOCK, '3'}), "\x10\x10"
                                                          "3");
    EXPECT_EQ(Key_Translate({SDL_SCANCODE_RETURN, SDLK_RETURN, 0, 0}).Letter, 13);
    EXPECT_EQ(Key_Translate({SDL_SCANCODE_RETURN, SDLK_RETURN, KMOD_LSHIFT, 0}).Letter, 10);
    // The digit row goes by the place of the key, whatever is printed on it without Shift.
    EXPECT_EQ(Key_Translate({SDL_SCANCODE_1, '&', 0, 0}).Letter, '1') << "on a French keyboard";
    EXPECT_EQ(Key_Translate({SDL_SCANCODE_0, 0xE0, 0, 0}).Letter, '0');
}

TEST(KeyReader, TellsWhichSpecialKeyItWas) {
    KeyQueue keys;
    KeyReader reader(keys);
    uint8_t character = 0;
    // A release without a press before it is enough for Escape to be reported.
    keys.Post({{WindowKey::Escape}, true});
    EXPECT_TRUE(reader.Read(character));
    EXPECT_EQ(character, KeyReader::SpecialKey);
    EXPECT_EQ(reader.Special(), WindowKey::Escape);
    EXPECT_EQ(reader.History().size(), 1u);
    reader.Flush();
    EXPECT_TRUE(reader.History().empty());
    // Flush has emptied the history, and with nothing queued Read returns at once.
    EXPECT_FALSE(reader.Read(character));
    keys.Post({{WindowKey::Character, 'A'}, false});
    EXPECT_TRUE(reader.Read(character));
    // An ordinary character must replace the special key from before.
    EXPECT_EQ(reader.Special(), WindowKey::Character);
}
