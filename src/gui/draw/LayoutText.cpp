#include "gui/draw/LayoutText.h"

namespace {

// Cuts the next line off the front of the text.
std::string_view TakeWords(std::string_view& text, const Font& font, int width) {
    const size_t feed = text.find('\n');
    const std::string_view line = text.substr(0, feed);
    const size_t room = font.Fit(line, width);
    size_t length = line.size(), next = feed == std::string_view::npos ? text.size() : feed + 1;
    if (room < line.size()) {
        const size_t gap = line[room] == ' ' ? room : line.find_last_of(". -", room ? room - 1 : 0);
        if (gap == std::string_view::npos) {
            length = next = std::max<size_t>(room, 1); // a word wider than the box, but never an empty line
        } else {
            length = line[gap] == ' ' ? gap : gap + 1;
            next = gap + 1;
        }
    }
    text.remove_prefix(next);
    return line.substr(0, length);
}

std::string_view TakeUntil(std::string_view& text, char separator) {
    const size_t end = std::min(text.find(separator), text.size());
    const std::string_view line = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    return line;
}

std::vector<std::string_view> SplitLines(std::string_view text, const Font& font, int width, Breaks breaks) {
    std::vector<std::string_view> lines;
    const auto add = [&](std::string_view line) { lines.push_back(line.substr(0, font.Fit(line, width))); };
    if (breaks == Breaks::FirstBlank && font.Fit(text, width) < text.size()) add(TakeUntil(text, ' '));
    while (!text.empty() && breaks == Breaks::Words) lines.push_back(TakeWords(text, font, width));
    while (!text.empty() && breaks == Breaks::Underscore) add(TakeUntil(text, '_'));
    if (!text.empty()) add(text);
    return lines;
}

} // namespace

std::vector<PlacedLine> LayoutText(std::string_view text, const TextStyle& style, Rect box, Breaks breaks,
                                   int mostLines) {
    const Font font(style.Font);
    const std::vector<std::string_view> lines = SplitLines(text, font, box.Width(), breaks);
    const int room = std::max(box.Height() / font.Height(), 1); // a line higher than its box is cut, not left out
    const int count = std::min({static_cast<int>(lines.size()), room, mostLines});
    const int free = box.Height() - count * font.Height();
    int y = box.Y0 + (style.V == 'C' ? free / 2 : style.V == 'B' ? free : 0);
    std::vector<PlacedLine> placed;
    for (int i = 0; i < count; i++, y += font.Height()) {
        const int width = font.Width(WithoutFill(lines[i])), beside = box.Width() - width;
        const int x = box.X0 + (style.H == 'C' ? beside / 2 : style.H == 'R' ? beside : 0);
        placed.push_back({std::string(lines[i]), {x, y}, width});
    }
    return placed;
}

int FitSize(std::string_view text, Face face, int weight, int width, int height, int most) {
    int size = most;
    for (; size > SmallestSize; size--) {
        const Font font(FontSpec(face, size, weight));
        if (font.Height() <= height && font.Width(text) <= width) break;
    }
    return size;
}
