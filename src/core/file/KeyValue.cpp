#include "core/file/KeyValue.h"

#include "core/file/File.h"
#include "platform/TakeLine.h"

namespace {

std::string Plain(Stringx key) {
    key.Trim(true);
    key.MakeUpper();
    return std::string(key.View());
}

} // namespace

void KeyValue_Put(KeyValueList& list, const Stringx& key, const Stringx& value) { list[Plain(key)] = value; }

std::optional<Stringx> KeyValueList_Get(const KeyValueList& list, const Stringx& key) {
    const auto found = list.find(Plain(key));
    return found == list.end() ? std::nullopt : std::optional(found->second);
}

std::optional<KeyValueList> File_ReadKeyValues(const Path& path) {
    const auto bytes = File_Read(path);
    if (!bytes) return {};
    KeyValueList list;
    std::string_view text(reinterpret_cast<const char*>(bytes->data()), bytes->size());
    while (!text.empty()) {
        const std::string_view line = TakeLine(text);
        const size_t sign = line.find('=');
        if (sign != std::string_view::npos) KeyValue_Put(list, line.substr(0, sign), line.substr(sign + 1));
    }
    return list;
}
