// The words in pictures. Sources say them in English; flash/captions holds a file for each other language.
#pragma once

#include "pages/Source.h"

#include <map>

class Captions {
public:
    Captions(const std::filesystem::path& flash, const std::string& language);

    const std::vector<std::string>& Languages() const { return Names; }
    const std::string& Chosen() const { return Language; }
    const std::string& In(const std::string& language, const std::string& english, const Origin&) const;

private:
    std::string Language;
    std::vector<std::string> Names;
    std::map<std::string, std::map<std::string, std::string>> Words; // by language and English word
};
