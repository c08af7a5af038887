// Print templates: the language of every receipt, report, file name and message.
// "|" begins a directive, a letter ends it: "|15a |8E" is a text in 15 columns and an amount in 8.
#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <span>
#include <string_view>
#include <type_traits>

class Stringx;

template<class V>
concept Argument = std::integral<V> || std::is_enum_v<V> || std::same_as<V, const char*> || std::same_as<V, char*>;

// An argument knows its kind: where a text is expected, a number prints nothing and cannot crash.
struct Arg {
    enum { Text, Number, Wide } Is;
    const char* T = nullptr; // not ended by a NUL: it may be a field of a record
    uint64_t N = 0;          // the number, or the length of the text

    Arg(const Stringx& text);
    Arg(std::string_view text) : Is(Text), T(text.data()), N(text.size()) {}
    template<size_t K> Arg(const char (&field)[K]) : Arg(std::string_view(field, Length(field, K))) {}
    template<class V>
    requires Argument<V> Arg(V value) : Is(Number) {
        if constexpr (std::is_pointer_v<V>) {
            *this = Arg(value ? std::string_view(value) : std::string_view());
        } else {
            Is = sizeof(V) > 4 ? Wide : Number;
            N = static_cast<uint64_t>(static_cast<int64_t>(value));
        }
    }

private:
    static size_t Length(const char* field, size_t room) {
        const size_t end = std::string_view(field, room).find('\0');
        return end == std::string_view::npos ? room : end;
    }
};

struct Args : std::span<const Arg> {
    Args(std::initializer_list<Arg> list = {}) : span(list.begin(), list.size()) {}
    Args(std::span<const Arg> list) : span(list) {}
};

constexpr size_t TemplateRoom = 5120; // the longest expansion, with its NUL

// Writes the expansion and a NUL; gives its length. What does not fit is cut.
uint16_t Template_Expand(std::span<char> out, const char* form, Args args);

// Writes text escaped for XML; gives the number of bytes written.
uint16_t Xml_EscapeText(std::span<char> out, std::string_view text);

struct NumberForm {
    char Point = ',';
    uint8_t Decimals = 2;
};

// How amounts are printed in the whole program: point other than 0 gives "." in place of ",".
void Template_SetNumberStyle(uint8_t point, uint8_t decimals);

// Another number style for this thread, while the object lives.
class NumberStyle {
public:
    NumberStyle(char point, int decimals);
    ~NumberStyle();
    NumberStyle(const NumberStyle&) = delete;
    NumberStyle& operator=(const NumberStyle&) = delete;

private:
    std::optional<NumberForm> Outer;
};
