#include "core/net/Json.h"

#include <algorithm>

namespace {

class JsonReader {
public:
    explicit JsonReader(std::string_view text) : Rest(text) {}
    bool Value(JsonNode&, int depth);

private:
    bool Take(char sign);
    bool Quoted(std::string&); // behind its first quote

    std::string_view Rest;
};

bool JsonReader::Take(char sign) {
    Rest.remove_prefix(std::min(Rest.find_first_not_of(" \t\r\n"), Rest.size()));
    if (!Rest.starts_with(sign)) return false;
    Rest.remove_prefix(1);
    return true;
}

bool JsonReader::Quoted(std::string& text) {
    size_t end = 0;
    while (end < Rest.size() && Rest[end] != '"') end += Rest[end] == '\\' ? 2 : 1;
    if (end >= Rest.size()) return false;
    text = Rest.substr(0, end);
    Rest.remove_prefix(end + 1);
    return true;
}

bool JsonReader::Value(JsonNode& node, int depth) {
    constexpr int deepest = 100;
    node.Type = Take('{')   ? JsonNode::Object
                : Take('[') ? JsonNode::Array
                : Take('"') ? JsonNode::String
                            : JsonNode::Primitive;
    if (node.Type == JsonNode::String) return Quoted(node.ValueText);
    if (node.Type == JsonNode::Primitive) {
        node.ValueText = Rest.substr(0, Rest.find_first_of(" \t\r\n,]}"));
        Rest.remove_prefix(node.ValueText.size());
        return !node.ValueText.empty();
    }
    const char end = node.Type == JsonNode::Object ? '}' : ']';
    if (Take(end)) return true;
    do {
        JsonNode& child = node.Children.emplace_back();
        if (node.Type == JsonNode::Object && !(Take('"') && Quoted(child.Key) && Take(':'))) return false;
        if (depth == deepest || !Value(child, depth + 1)) return false;
    } while (Take(','));
    return Take(end);
}

char LetterOfCode(unsigned long code) {
    if (code == 0x20AC) return '\x80';
    return code < 0x80 || (code >= 0xA0 && code <= 0xFF) ? static_cast<char>(code) : '#';
}

} // namespace

std::optional<JsonNode> JsonNode::Read(std::string_view text) {
    JsonNode root;
    if (!JsonReader(text).Value(root, 0)) return {};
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
