/*
 * Builds a Page from its source: the first statement becomes the head, later ones become elements,
 * one for each cell of a grid. Page_Read starts AddLines, which hands a plain line to AddElements
 * and, at a "use", reads the part, puts the values in and calls itself on the result. Elements
 * thus stand in reading order, those of a part where its "use" stood, and the numbers of the zones
 * hang on that order.
 */
#include "Page.h"

#include <algorithm>

static std::optional<std::vector<int>> NumbersIn(std::string_view text, char separator) {
    std::vector<int> numbers;
    // Empty text splits into one empty part, which is no number, so a result that exists has at
    // least one number and front() may be asked of it.
    for (const std::string& part : Split(text, separator)) {
        const auto number = NumberIn(part);
        if (!number) return {};
        numbers.push_back(*number);
    }
    return numbers;
}

std::optional<Places> Places_In(std::string_view text) {
    const size_t plus = text.find('+');
    const auto corner = Split(text.substr(0, plus), ',');
    if (corner.size() != 2 && (corner.size() != 4 || plus != std::string_view::npos)) return {};
    const auto xs = NumbersIn(corner[0], '/'), ys = NumbersIn(corner[1], '/');
    if (!xs || !ys) return {};

    std::vector<int> size{0, 0};
    if (plus != std::string_view::npos) {
        const auto given = NumbersIn(text.substr(plus + 1), 'x');
        if (!given || given->size() != 2) return {};
        size = *given;
    } else if (corner.size() == 4) {
        const auto x1 = NumberIn(corner[2]), y1 = NumberIn(corner[3]);
        if (!x1 || !y1) return {};
        // Both corners belong to the place, hence the 1: "8,33,321,408" is 321 - 8 + 1 = 314 wide
        // and 376 high.
        size = {*x1 - xs->front() + 1, *y1 - ys->front() + 1};
    }
    Places places{.All = {}, .HaveSize = size[0] > 0 && size[1] > 0};
    // Corners the wrong way round are refused, but a lone corner passes with HaveSize false.
    if (!places.HaveSize && corner.size() == 4) return {};
    // Rows outside and columns inside give the reading order: in "8/88/168,487/557+74x63" the
    // fourth place is 8,557,81,619.
    for (const int y : *ys) {
        for (const int x : *xs) places.All.push_back({x, y, x + size[0] - 1, y + size[1] - 1});
    }
    return places;
}

static bool IsName(const std::string& word) { return !word.empty() && word[0] >= 'A' && word[0] <= 'Z'; }

// A setting with as many parts as the grid has cells gives each cell its own.
static void AddElements(Page& page, const Statement& line) {
    Element element;
    static_cast<Statement&>(element) = line;
    element.Settings.clear();
    if (!element.Words.empty() && IsName(element.Words[0])) {
        element.Name = element.Words[0];
        // Name and place are taken off, so that Words ends up with the bare words behind them,
        // such as "off".
        element.Words.erase(element.Words.begin());
    }
    if (element.Words.empty()) return Complain(line.At, "has no place");
    const auto places = Places_In(element.Words[0]);
    if (!places) return Complain(line.At, element.Words[0] + " is no place");
    element.Words.erase(element.Words.begin());
    element.HasSize = places->HaveSize;
    element.Cells = static_cast<int>(places->All.size());

    // The counter is a field of the element, so each copy carries its own cell number.
    for (element.Cell = 0; element.Cell < element.Cells; element.Cell++) {
        Element& cell = page.Elements.emplace_back(element);
        cell.Place = places->All[element.Cell];
        for (const auto& [name, value] : line.Settings) {
            const auto parts = Split(value, '|');
            if (parts.size() == 1) {
                cell.Settings.emplace_back(name, parts[0]);
            } else if (parts.size() == places->All.size()) {
                cell.Settings.emplace_back(name, parts[element.Cell]);
            } else if (element.Cell == 0) {
                // Told at the first cell only, or a grid would repeat it for each cell.
                Complain(line.At, name + " has " + std::to_string(parts.size()) + " parts for " +
                                      std::to_string(places->All.size()) + " places");
            }
        }
    }
}

static void PutIn(std::string& text, const Statement& use) {
    for (size_t at = text.find('$'); at != std::string::npos; at = text.find('$', at)) {
        const size_t end = std::min(text.find_first_not_of("abcdefghijklmnopqrstuvwxyz", at + 1), text.size());
        const std::string name = text.substr(at + 1, end - at - 1);
        const std::string* value = use.Find(name);
        if (!value) Complain(use.At, "needs " + name + "=");
        text.replace(at, end - at, value ? *value : "");
        // Goes on behind the value, so a "$" inside it is not replaced in turn.
        at += value ? value->size() : 0;
    }
}

static void PutIn(std::vector<Statement>& lines, const Statement& use) {
    for (Statement& line : lines) {
        for (std::string& word : line.Words) PutIn(word, use);
        for (auto& [name, value] : line.Settings) PutIn(value, use);
    }
}

static void AddLines(Page& page, const std::vector<Statement>& lines, const std::filesystem::path& parts) {
    for (const Statement& line : lines) {
        if (line.Kind != "use") {
            AddElements(page, line);
            continue;
        }
        auto part = Source_Read(parts / (line.Word(0) + ".txt"));
        // Comes before the lines are added, so that a "use" inside the part has its own values
        // filled in first.
        PutIn(part, line);
        AddLines(page, part, parts);
    }
}

Page Page_Read(const std::filesystem::path& source, const std::filesystem::path& parts, const Statement* use) {
    Page page;
    auto lines = Source_Read(source);
    if (lines.empty()) {
        Complain({source.string(), 1}, "is empty");
        return page;
    }
    // Comes before the head is taken off, so that the head can hold "$" too.
    if (use) PutIn(lines, *use);
    page.Head = lines.front();
    lines.erase(lines.begin());
    const std::string area = page.Head.Get("area", "0,0+1024x768");
    if (const auto places = Places_In(area); places && places->HaveSize && places->All.size() == 1) {
        page.Area = places->All.front();
    } else {
        Complain(page.Head.At, area + " is no area");
    }
    AddLines(page, lines, parts);
    for (Element& element : page.Elements) { // the key that leads here shows where we are
        if (element.Get("code") != "Leave" || element.Get("value") != page.Name()) continue;
        // Find returns the first match, so standing in front this beats a "face" from the source.
        // The word "off" then keeps the key from taking touches.
        element.Settings.insert(element.Settings.begin(), {"face", "selected"});
        element.Words.push_back("off");
    }
    return page;
}
