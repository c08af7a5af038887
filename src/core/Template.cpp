#include "core/Template.h"

#include "core/Hooks.h"
#include "core/Letters.h"

#include "core/Stringx.h"

#include <charconv>

namespace {

constexpr uint32_t MostDecimals = 7;

std::atomic<NumberForm> CommonStyle;
thread_local std::optional<NumberForm> ThreadStyle;

enum class Side { Left, Right, Centre };
enum class Unsized { Nothing, Whole }; // what a directive without a width prints

struct DateForm {
    bool StoredDayFirst; // ddmmyy in place of yymmdd
    bool YearFirst;
    uint8_t YearDigits;
    char Between;
};
constexpr DateForm DateForms[] = {
    {true, false, 2, '/'}, {false, false, 2, '/'}, {false, true, 4, '-'}, {false, true, 2, '-'}, {false, false, 2, '-'},
};

// What one expansion has written. More than the room is dropped.
class Output {
public:
    explicit Output(std::span<char> room) : Room(room.first(std::min(room.size(), TemplateRoom) - 1)) {}

    void Put(std::string_view text) {
        text = text.substr(0, Room.size() - At);
        std::copy(text.begin(), text.end(), Room.begin() + At);
        At += text.size();
    }
    void Fill(size_t count, char letter) {
        count = std::min(count, Room.size() - At);
        std::fill_n(Room.begin() + At, count, letter);
        At += count;
    }
    void PutEscaped(std::string_view text) { At += Xml_EscapeText(Room.subspan(At), text); }
    void GoTo(size_t column) {
        if (column > At) Fill(column - At, ' ');
        At = std::min(At, column);
    }
    uint16_t End() {
        Room.data()[At] = '\0';
        return static_cast<uint16_t>(At);
    }

private:
    std::span<char> Room; // behind it there is one byte more, for the NUL
    size_t At = 0;
};

// A number as text.
class Digits {
public:
    template<class V> explicit Digits(V value) : Length(std::to_chars(Text, std::end(Text), value).ptr - Text) {}
    operator std::string_view() const { return {Text, Length}; }

private:
    char Text[20];
    size_t Length;
};

// Western letters have the numbers of their bytes, but for the euro sign.
uint16_t UnicodeOf(char letter) {
    const auto byte = static_cast<uint8_t>(letter);
    if (byte < 0x80) return byte;
    const uint16_t number = UnicodeOfLetter(letter);
    return number ? number : byte == 0x80 ? 0x20AC : byte;
}

std::string_view TrimRight(std::string_view text) { return text.substr(0, text.find_last_not_of(' ') + 1); }

std::string_view Trim(std::string_view text) {
    text = TrimRight(text);
    return text.substr(std::min(text.find_first_not_of(' '), text.size()));
}

std::string_view Tail(std::string_view text, size_t count) {
    return text.substr(text.size() - std::min(count, text.size()));
}

class Expansion {
public:
    Expansion(std::span<char> room, Args args)
        : Out(room), Arguments(args), Numbers(ThreadStyle.value_or(CommonStyle.load())) {}

    uint16_t Run(std::string_view form) {
        while (!form.empty()) {
            const size_t bar = std::min(form.find('|'), form.size());
            Out.Put(form.substr(0, bar));
            form.remove_prefix(bar);
            if (!form.empty()) form = Directive(form.substr(1));
        }
        return Out.End();
    }

private:
    Output Out;
    std::span<const Arg> Arguments;
    const NumberForm Numbers;
    bool Signed = false; // once set, it holds for the rest of the template

    // Of the directive in work:
    uint16_t Width = 0;
    size_t Commas = 0;
    std::array<uint32_t, 5> Parameters;

    // Performs the directive that the template goes on with; gives what follows it.
    std::string_view Directive(std::string_view form) {
        Width = 0;
        Commas = 0;
        Parameters.fill(0);
        while (!form.empty()) {
            const char letter = form.front();
            form.remove_prefix(1);
            if (letter == 'Q') return Skip(form);
            if (PrintText(letter) || PrintNumber(letter) || PrintAmount(letter) || PrintLayout(letter)) break;
            Modify(letter);
        }
        return form;
    }

    void Modify(char letter) {
        if (letter == ',') {
            Commas++;
        } else if (letter == '-') {
            Signed = true;
        } else if (Commas == 0) {
            Width = static_cast<uint16_t>(Changed(Width, letter));
        } else {
            uint32_t& parameter = Parameters[std::min(Commas, Parameters.size()) - 1];
            parameter = Changed(parameter, letter);
        }
    }

    // An unknown letter counts as a digit.
    uint32_t Changed(uint32_t number, char letter) {
        return letter == '?' ? static_cast<uint32_t>(Number()) : number * 10 + static_cast<uint8_t>(letter) - '0';
    }

    // An operand that only takes its argument away.
    std::string_view Skip(std::string_view form) {
        if (form.empty()) return form;
        if (std::string_view("ELSTlst").find(form.front()) != std::string_view::npos) Next();
        return form.substr(1);
    }

    bool PrintText(char letter) {
        switch (letter) {
        case 's': Out.Put(Cut(Text())); break;
        case 't': Out.Put(Trim(Cut(Text()))); break;
        case 'a': Pad(Text(), Side::Left, Unsized::Nothing); break;
        case 'S': Pad(Text(), Side::Right, Unsized::Whole); break;
        case 'A': Pad(Text(), Side::Right, Unsized::Nothing); break;
        case 'T': Pad(Tail(TrimRight(Text()), Width), Side::Right, Unsized::Nothing); break;
        case 'J':
            Pad(Text(), Side::Centre, Unsized::Nothing, Commas == 1 ? static_cast<char>(Parameters[0]) : ' ');
            break;
        case 'U': PutCased(Text(), AsCapital); break;
        case 'u': PutCased(Text(), AsSmallLetter); break;
        case 'm': PutName(Text()); break;
        case 'X': PutUtf8(Cut(Text())); break;
        case '@': Out.PutEscaped(Text()); break;
        default: return false;
        }
        return true;
    }

    bool PrintNumber(char letter) {
        switch (letter) {
        case 'i': Pad(Digits(static_cast<uint16_t>(Number())), Side::Left, Unsized::Whole); break;
        case 'I': Pad(Integer<int16_t>(), Side::Right, Unsized::Whole); break;
        case 'l': Pad(Integer<int32_t>(), Side::Left, Unsized::Whole); break;
        case 'L': Pad(Integer<int32_t>(), Side::Right, Unsized::Nothing); break;
        case 'w': Pad(Integer<int64_t>(), Side::Left, Unsized::Whole); break;
        case 'j': Pad(Digits(static_cast<uint32_t>(Number())), Side::Centre, Unsized::Nothing); break;
        case '#': PutLastDigits(static_cast<uint32_t>(Number()), Width); break;
        case 'h': PutHex(Number(), 1); break;
        case 'H': PutHex(Number(), Width ? std::min<int>(Width, 4) : 4); break;
        default: return false;
        }
        return true;
    }

    bool PrintAmount(char letter) {
        switch (letter) {
        case 'E': PutAmount(Amount(), Numbers.Point); break;
        case 'e': PutAmount(static_cast<int64_t>(Number()), Numbers.Point); break;
        case '\xA3': PutAmount(Amount(), '.'); break; // £
        case 'F': PutThousandths(static_cast<int32_t>(Number()), ','); break;
        case 'f': PutThousandths(static_cast<int32_t>(Number()), '.'); break;
        case 'd': PutGroups('-', {Number(), Number(), Number()}); break;
        case 'D': PutDate(static_cast<uint32_t>(Number())); break;
        case 'O': PutTime(static_cast<uint32_t>(Number())); break;
        default: return false;
        }
        return true;
    }

    bool PrintLayout(char letter) {
        const size_t count = std::max<size_t>(Width, 1);
        switch (letter) {
        case 'n':
            for (size_t i = 0; i < count; i++) Out.Put("\r\n");
            break;
        case 'N': Out.Fill(count, '\n'); break;
        case 'B': Out.Fill(Width, ' '); break;
        case '_': Out.GoTo(Width); break;
        case 'C': Out.Fill(count, static_cast<char>(Number())); break;
        case '.': Out.Fill(count, '\0'); break;
        case '|': Out.Put("|"); break;
        default: return false;
        }
        return true;
    }

    // Arguments: what is missing or of another kind is an empty text or 0.
    const Arg* Next() {
        if (Arguments.empty()) return nullptr;
        const Arg* next = &Arguments.front();
        Arguments = Arguments.subspan(1);
        return next;
    }
    std::string_view Text() {
        const Arg* next = Next();
        return next && next->Is == Arg::Text ? std::string_view(next->T, next->N) : std::string_view();
    }
    uint64_t Number() {
        const Arg* next = Next();
        return next && next->Is != Arg::Text ? next->N : 0;
    }
    int64_t Amount() { // a 64-bit amount is never cut to 32 bits
        const bool wide = !Arguments.empty() && Arguments.front().Is == Arg::Wide;
        const uint64_t number = Number();
        return wide ? static_cast<int64_t>(number) : static_cast<int32_t>(number);
    }
    template<class V> Digits Integer() {
        const auto number = static_cast<V>(Number());
        return Signed ? Digits(number) : Digits(static_cast<std::make_unsigned_t<V>>(number));
    }

    std::string_view Cut(std::string_view text) const { return Width ? text.substr(0, Width) : text; }

    void Pad(std::string_view text, Side side, Unsized unsized, char fill = ' ') {
        if (Width == 0 && unsized == Unsized::Nothing) return;
        text = Cut(text);
        const size_t gap = Width > text.size() ? Width - text.size() : 0;
        const size_t before = side == Side::Left ? 0 : side == Side::Right ? gap : gap / 2;
        Out.Fill(before, fill);
        Out.Put(text);
        Out.Fill(gap - before, fill);
    }

    void PutCased(std::string_view text, char (*change)(char)) {
        const std::string_view changed = Cut(text);
        for (const char letter : changed) Out.Fill(1, change(letter));
        Out.Put(text.substr(changed.size()));
    }

    void PutName(std::string_view text) {
        for (size_t i = 0; i < text.size(); i++) Out.Fill(1, i ? AsSmallLetter(text[i]) : AsCapital(text[i]));
    }

    void PutUtf8(std::string_view text) {
        const auto put = [&](int byte) { Out.Fill(1, static_cast<char>(byte)); };
        for (const char letter : text) {
            const uint16_t number = UnicodeOf(letter);
            if (number >= 0x800) {
                put(0xE0 | number >> 12);
                put(0x80 | (number >> 6 & 0x3F));
            } else if (number >= 0x80) {
                put(0xC0 | number >> 6);
            }
            put(number < 0x80 ? number : 0x80 | (number & 0x3F));
        }
    }

    void PutLastDigits(uint32_t number, size_t count) {
        const Digits digits(number);
        const std::string_view last = Tail(digits, count);
        Out.Fill(count - last.size(), '0');
        Out.Put(last);
    }

    void PutHex(uint64_t number, int bytes) {
        for (int shift = bytes * 8 - 4; shift >= 0; shift -= 4) Out.Fill(1, "0123456789ABCDEF"[number >> shift & 15]);
    }

    void PutAmount(int64_t amount, char point) {
        const uint32_t decimals = std::min(Commas ? Parameters[0] : Numbers.Decimals, MostDecimals);
        char digits[MostDecimals + 20];
        std::fill_n(digits, MostDecimals, '0');
        const uint64_t size = amount < 0 ? 0 - static_cast<uint64_t>(amount) : amount;
        const char* end = std::to_chars(digits + MostDecimals, std::end(digits), size).ptr;
        const char* begin = std::min<const char*>(digits + MostDecimals, end - decimals - 1);

        const size_t length = (end - begin) + (amount < 0) + (decimals > 0);
        Out.Fill(Width > length ? Width - length : 0, ' ');
        if (amount < 0) Out.Put("-");
        Out.Put({begin, end - decimals});
        if (decimals) Out.Fill(1, point);
        Out.Put({end - decimals, end});
    }

    void PutThousandths(int64_t number, char point) {
        if (number < 0) Out.Put("-");
        const auto size = static_cast<uint32_t>(std::abs(number));
        Out.Put(Digits(size / 1000));
        Out.Fill(1, point);
        PutLastDigits(size % 1000, 3);
    }

    // Two digits each
    void PutGroups(char between, std::initializer_list<uint64_t> numbers) {
        for (const uint64_t& number : numbers) {
            if (&number != numbers.begin()) Out.Fill(1, between);
            PutLastDigits(static_cast<uint32_t>(number), 2);
        }
    }

    void PutDate(uint32_t date) {
        if (Width >= std::size(DateForms)) return;
        const DateForm& form = DateForms[Width];
        uint32_t year = date / 10000 % (form.YearDigits == 4 ? 10000 : 100), month = date / 100 % 100, day = date % 100;
        if (form.StoredDayFirst) std::swap(year, day);
        if (day == 0 || day > 31 || month == 0 || month > 12) year = month = day = 0;

        if (form.YearFirst) std::swap(year, day);
        PutLastDigits(day, form.YearFirst ? form.YearDigits : 2);
        Out.Fill(1, form.Between);
        PutGroups(form.Between, {month, year});
    }

    // Times above 10000 have seconds; earlier ones only when the width says so.
    void PutTime(uint32_t time) {
        if (time > 10000 || Width == 2)
            PutGroups(':', {time / 10000, time / 100, time});
        else
            PutGroups(':', {time / 100, time});
    }
};

} // namespace

uint16_t Template_Expand(std::span<char> out, const char* form, Args args) { return Expansion(out, args).Run(form); }

uint16_t Xml_EscapeText(std::span<char> out, std::string_view text) {
    size_t written = 0;
    for (const char letter : text) {
        const auto byte = static_cast<uint8_t>(letter);
        if (byte >= 1 && byte < 32) continue;
        char piece[sizeof "&#65535;"] = {letter};
        size_t length = 1;
        if (byte >= 0x80 || std::string_view("\"&'<>").find(letter) != std::string_view::npos)
            length = snprintf(piece, sizeof piece, "&#%u;", UnicodeOf(letter));
        if (length > out.size() - written) break;
        std::copy_n(piece, length, out.begin() + written);
        written += length;
    }
    return static_cast<uint16_t>(written);
}

void Template_SetNumberStyle(uint8_t point, uint8_t decimals) { CommonStyle = NumberForm{point ? '.' : ',', decimals}; }

NumberStyle::NumberStyle(char point, int decimals) : Outer(ThreadStyle) {
    ThreadStyle = NumberForm{point, static_cast<uint8_t>(decimals)};
}

NumberStyle::~NumberStyle() { ThreadStyle = Outer; }
