#include "core/net/Json.h"

#include <algorithm>

#define JSMN_STATIC
#define JSMN_PARENT_LINKS // without them deeply nested text takes for ever
#include <jsmn.h>

namespace {

using Tokens = std::vector<jsmntok_t>;

// The tokens of a text in its order; none: it is cut short, or no JSON.
Tokens TokensOf(std::string_view text) {
    Tokens tokens(100);
    jsmn_parser parser;
    jsmn_init(&parser);
    int count = JSMN_ERROR_NOMEM;
    while (count == JSMN_ERROR_NOMEM) { // it goes on where it stopped
        tokens.resize(2 * tokens.size());
        count = jsmn_parse(&parser, text.data(), text.size(), tokens.data(), static_cast<unsigned>(tokens.size()));
    }
    tokens.resize(std::max(count, 0));
    return tokens;
}

class TreeMaker {
public:
    TreeMaker(std::string_view text, const Tokens& tokens) : Text(text), Next(tokens.begin()) {}

    bool Make(JsonNode& node, int depth = 0) {
        constexpr int deepest = 100;
        const jsmntok_t& token = *Next++;
        node.Type = static_cast<JsonNode::Types>(token.type);
        if (node.Type == JsonNode::String || node.Type == JsonNode::Primitive) {
            node.ValueText = TextOf(token);
            return true;
        }
        for (int i = 0; i < token.size; i++) {
            JsonNode& child = node.Children.emplace_back();
            if (node.Type == JsonNode::Object) {
                if (Next->size != 1) return false; // a key without its value
                child.Key = TextOf(*Next++);
            }
            if (depth == deepest || !Make(child, depth + 1)) return false;
        }
        return true;
    }

private:
    std::string TextOf(const jsmntok_t& token) const {
        return std::string(Text.substr(token.start, token.end - token.start));
    }

    const std::string_view Text;
    Tokens::const_iterator Next;
};

char LetterOfCode(unsigned long code) {
    if (code == 0x20AC) return '\x80';
    return code < 0x80 || (code >= 0xA0 && code <= 0xFF) ? static_cast<char>(code) : '#';
}

} // namespace

std::optional<JsonNode> JsonNode::Read(std::string_view text) {
    const Tokens tokens = TokensOf(text);
    JsonNode root;
    if (tokens.empty() || !TreeMaker(text, tokens).Make(root)) return {};
    return root.Type == Object || root.Type == Array ? root : JsonNode();
}

const JsonNode& JsonNode::Child(std::string_view key) const {
    static const JsonNode missing;
    const auto found = std::ranges::find(Children, key, &JsonNode::Key);
    return Type == Object && found != Children.end() ? *found : missing;
}

long JsonNode::AsInt() const { return ValueText == "true" ? 1 : strtol(ValueText.c_str(), nullptr, 10); }

std::string JsonNode::GetString() const {
    constexpr std::string_view written = "bfnrt", meant = "\b\f\n\r\t";
    std::string text;
    for (size_t i = 0; Type == String && i < ValueText.size(); i++) {
        if (ValueText[i] != '\\') {
            text += ValueText[i];
        } else if (ValueText[++i] == 'u') {
            text += LetterOfCode(strtoul(ValueText.substr(i + 1, 4).c_str(), nullptr, 16));
            i += 4;
        } else {
            const size_t place = written.find(ValueText[i]);
            text += place == written.npos ? ValueText[i] : meant[place];
        }
    }
    return text;
}
