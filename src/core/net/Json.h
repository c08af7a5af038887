// The JSON text of a web server's answer as a tree.
#pragma once

#include <optional>
#include <string>
#include <vector>

struct JsonNode {
    enum Types { Object = 1, Array, String, Primitive, None } Type = None;
    std::string Key = {}, ValueText = {}; // as they were written, without quotes
    std::vector<JsonNode> Children = {};

    static std::optional<JsonNode> Read(std::string_view); // nothing: it is cut short, or no JSON

    const JsonNode& Child(std::string_view key) const; // one of the type None when there is none
    long AsInt() const;                                // true is 1
    std::string GetString() const;                     // "#" for a letter that the till doesn't have
};
