#include "core/file/Csv.h"

#include <algorithm>

CsvLine& CsvLine::Add(const char* form, Arg field) {
    if (field.Is != Arg::Text) {
        Text += Stringx(form, {field}).View();
    } else {
        std::string text(field.T ? field.T : "", field.N);
        std::replace_if(
            text.begin(), text.end(), [](char c) { return c == ';' || c == '\r' || c == '\n'; }, ' ');
        Text += Stringx(form, {Arg(std::string_view(text))}).View();
    }
    Text.AppendChar(';');
    return *this;
}

std::vector<Stringx> Csv_Fields(const Stringx& line) {
    std::vector<Stringx> fields;
    std::string_view rest = line.View();
    while (!rest.empty()) {
        const size_t end = std::min(rest.find(';'), rest.size());
        fields.push_back(Stringx(rest.substr(0, end)));
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return fields;
}
