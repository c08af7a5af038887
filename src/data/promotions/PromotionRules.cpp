/*
 * Turns the lines of the rule file into rules and back, holds the list in force, and answers
 * whether a rule concerns an item and whether a promotion runs now. Loading cuts the text into
 * lines, lines into fields and fields into groups, then swaps the new list in as a whole. Saving
 * writes the file first and swaps only after that has worked. Readers share the list by pointer
 * under a short lock, so one who still holds the old list can finish with it.
 */
#include "data/promotions/PromotionRules.h"

#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"

namespace {

using View = std::string_view;

bool IsIn(View letters, char letter) { return letters.find(letter) != View::npos; }
bool HasGroups(char kind) { return kind == 'L' || kind == 'X'; }

// What a separator follows; the rest is left in the text.
std::vector<View> CutAt(View& text, char separator) {
    // "a;b;c" cut at ';' gives "a" and "b" and leaves "c" in the text. Empty pieces count, too.
    // The pieces point into the caller's text, which must outlive them.
    std::vector<View> pieces;
    for (size_t end; (end = text.find(separator)) != View::npos; text.remove_prefix(end + 1))
        pieces.push_back(text.substr(0, end));
    return pieces;
}

std::optional<PromotionGroup> WithCondition(PromotionGroup group, View condition) {
    if (condition.size() < 2 || !IsIn("!&<=>[]", condition[1])) return std::nullopt;
    group.Kind = condition[0];
    group.Operator = condition[1];
    group.Threshold = 0;
    // Only digits may follow the operator, so a negative number rejects the group; ParseField
    // relies on this when there are more fixed pieces than the quantity allows.
    for (const char digit : condition.substr(2)) {
        if (digit < '0' || digit > '9') return std::nullopt;
        group.Threshold = group.Threshold * 10 + (digit - '0');
    }
    return group;
}

// Digits gather in To, and ':' moves them to From. "D5:7-P12Q=2" thus gives departments 5 to 7
// counting, item 12 not counting, and two pieces as the condition.
std::optional<PromotionGroup> PromotionGroup_Parse(View text) {
    PromotionGroup group;
    PromotionTerm term{text.empty() ? '\0' : text[0], '+', 0, 0};
    const auto addTerm = [&] {
        group.Terms.push_back({term.Kind, term.Sign, term.From ? term.From : term.To, term.To});
        term.From = term.To = 0;
    };
    for (size_t at = 1; at < text.size(); at++) {
        const char letter = text[at];
        if (letter >= '0' && letter <= '9') {
            term.To = static_cast<uint16_t>(term.To * 10 + (letter - '0'));
        } else if (letter == ':' && term.To != 0) {
            term.From = std::exchange(term.To, 0);
        } else if (IsIn("+-DGP", letter)) {
            if (term.To != 0) addTerm();
            (IsIn("+-", letter) ? term.Sign : term.Kind) = letter;
        } else if (IsIn("AQ", letter)) {
            // Added even without a number: "DQ=2" becomes a term from 0 to 0, which means any.
            addTerm();
            return WithCondition(group, text.substr(at));
        } else if (letter == '_') {
            // A fixed piece keeps the group's default condition, a quantity of exactly one.
            group.Terms.push_back({term.Kind, '+', term.To, term.To});
            group.Fixed = true;
            return group;
        } else {
            break;
        }
    }
    return std::nullopt;
}

enum class Field { Rejected, Taken, Last };

// "P11_P12_D3Q=3": the quantity at the end counts the fixed pieces, too.
Field ParseField(View tail, std::vector<PromotionGroup>& groups) {
    const auto add = [&](const std::string& text) {
        const auto group = PromotionGroup_Parse(text);
        if (group) groups.push_back(*group);
        return group ? Field::Taken : Field::Rejected;
    };
    // In "P11_P12_D3Q=3" two pieces are fixed and "D3Q=3" is left in the tail. Each fixed piece
    // becomes a group of its own, so the last group must ask for 3 - 2 = 1 more.
    const std::vector<View> fixed = CutAt(tail, '_');
    std::string joined;
    for (const View piece : fixed) {
        if (add(std::string(piece) + '_') == Field::Rejected) return Field::Rejected;
        joined += piece;
    }
    const size_t q = tail.find('Q');
    // Amounts have no pieces to subtract. Their group takes the terms of the fixed pieces as well:
    // "P11_A>500" adds P11 and then "P11A>500".
    if (fixed.empty() || q == View::npos) return add(joined + std::string(tail));
    const View head = tail.substr(0, q + 2);
    const int64_t more = Stringx(tail.substr(head.size())).ToLong() - static_cast<int64_t>(fixed.size());
    // "P11_P12_Q=2" leaves nothing to ask for, so no group is added and the rule's reading of
    // groups ends here. A negative rest fails in WithCondition.
    return more == 0 ? Field::Last : add(std::string(head) + std::to_string(more));
}

std::string FormatTerms(const PromotionGroup& group) {
    std::string text;
    for (const PromotionTerm& term : group.Terms) {
        // The first term goes without its sign, as the parser starts with '+'.
        if (!text.empty()) text += term.Sign;
        text += term.Kind + std::to_string(term.From);
        if (term.From != term.To) text += ':' + std::to_string(term.To);
    }
    return text;
}

// The list behind the pointer is never changed, only replaced. Both the swap and the copying of
// the pointer need the guard.
struct {
    Lock Guard;
    std::shared_ptr<const PromotionRuleList> Rules = std::make_shared<PromotionRuleList>();
} InForce;

void Use(PromotionRuleList rules) {
    const Held held(InForce.Guard);
    InForce.Rules = std::make_shared<PromotionRuleList>(std::move(rules));
}

std::string WithoutBlanks(View line) {
    std::string text(line);
    // Takes out the '\r' of a line end, too, so files with either kind of line end read alike.
    std::erase_if(text, [](uint8_t letter) { return letter <= ' ' || letter > 128; });
    return text;
}

} // namespace

std::optional<PromotionRule> PromotionRule_Parse(View line) {
    const std::string text = WithoutBlanks(line);
    View rest = text;
    const std::vector<View> fields = CutAt(rest, ';');
    // Number, kind, at least one field for groups, and the action, each closed by ';'. What stands
    // behind the last ';' is not read.
    if (fields.size() < 4) return std::nullopt;
    const View action = fields.back();
    if (action.size() < 2 || !IsIn("$%CDFLOPZ", action[0]) || !IsIn("*@Mm", action[1])) return std::nullopt;
    PromotionRule rule{
        .Number = static_cast<uint16_t>(Stringx(fields[0]).ToLong()),
        .Kind = fields[1].empty() ? ' ' : fields[1][0],
        .Action = {PromotionGift{action[0]}, PromotionOn{action[1]}, Stringx(action.substr(2)).ToLong()}};
    if (rule.Action.Gift == PromotionGift::PercentOff) rule.Action.Value = std::clamp(rule.Action.Value, 0, 100);
    // Fields between the kind and the action are groups. Rules of other kinds are kept without
    // them, and so match no item.
    for (size_t i = 2; HasGroups(rule.Kind) && i + 1 < fields.size(); i++) {
        const Field field = ParseField(fields[i], rule.Groups);
        if (field == Field::Rejected) return std::nullopt;
        if (field == Field::Last) break;
    }
    return rule;
}

Stringx PromotionRule_Format(const PromotionRule& rule) {
    std::string text{rule.Kind, ';'};
    uint32_t fixed = 0; // pieces in the field that is being written
    for (const PromotionGroup& group : rule.Groups) {
        text += FormatTerms(group);
        if (group.Fixed) {
            text += '_';
            fixed++;
            continue;
        }
        // Gives back what ParseField took off: after two fixed pieces a quantity of 1 is written
        // as 3. Amounts are written as they are.
        const uint32_t threshold = group.Threshold + (group.Kind == 'Q' ? fixed : 0);
        text += std::string{group.Kind, group.Operator} + std::to_string(threshold) + ';';
        fixed = 0;
    }
    // With nothing but fixed pieces, their count closes the field: "P11_P12_Q=2;".
    if (fixed != 0) text += "Q=" + std::to_string(fixed) + ';';
    // The empty field keeps the line at the four fields that the parser demands.
    if (rule.Groups.empty()) text += ';';
    const auto [gift, on, value] = rule.Action;
    return text + static_cast<char>(gift) + static_cast<char>(on) + std::to_string(value) + ';';
}

Path PromotionRules_File() { return DataFolder(DataFolders::Database) + "\\Promotion.dat"; }

std::shared_ptr<const PromotionRuleList> PromotionRules() {
    const Held held(InForce.Guard);
    return InForce.Rules;
}

bool PromotionRules_Load() {
    const auto bytes = File_Read(PromotionRules_File());
    if (!bytes) return false;
    // CutAt returns only what a separator follows; without this '\n' a last line that has no line
    // end would be lost.
    const std::string text = std::string(bytes->begin(), bytes->end()) + '\n';
    View rest = text;
    PromotionRuleList rules;
    bool isWhole = true;
    for (const View line : CutAt(rest, '\n')) {
        if (auto rule = PromotionRule_Parse(line))
            rules.push_back(std::move(*rule));
        else if (!WithoutBlanks(line).empty())
            isWhole = false;
    }
    // A damaged file must not take the records with it.
    if (isWhole && !rules.empty()) {
        for (const auto& promotion : Table<PromotionRecord>())
            if (!std::ranges::count(rules, promotion.Number, &PromotionRule::Number))
                CPromotionCursor().Delete(promotion.Number);
    }
    // The rules that could be read come into force even if other lines were damaged; only the
    // deleting of records needs a whole file with at least one rule.
    Use(std::move(rules));
    return true;
}

bool PromotionRules_Save(PromotionRuleList rules) {
    std::string text;
    for (const PromotionRule& rule : rules)
        text += std::to_string(rule.Number) + ';' + PromotionRule_Format(rule).CStr() + "\r\n";
    // The file comes first: if it can't be replaced, the list in force is still the one on disk
    // that was loaded or saved last.
    if (!File_Replace(PromotionRules_File(), Buffer(text.begin(), text.end()))) return false;
    Use(std::move(rules));
    return true;
}

bool PromotionGroup_HasItem(const PromotionGroup& wanted, uint16_t item, uint16_t department, uint16_t group) {
    bool matches = false;
    for (const PromotionTerm& term : wanted.Terms) {
        if (term.Kind != 'D' && term.Kind != 'G' && term.Kind != 'P') continue;
        const uint16_t value = term.Kind == 'D' ? department : term.Kind == 'G' ? group : item;
        const bool isInside = term.From != 0 && value >= term.From && value <= term.To;
        // An exclusion wins wherever it stands, so a match must not end the loop early. With
        // "D5-P12", item 12 of department 5 matches the first term and is still refused by the
        // second.
        if (term.Sign == '-' && isInside) return false;
        if (term.Sign == '+') matches |= isInside || term.From == 0;
    }
    return matches;
}

bool PromotionRule_HasItem(const PromotionRule& rule, uint16_t item, uint16_t department, uint16_t group) {
    return std::ranges::any_of(rule.Groups, [=](const PromotionGroup& wanted) {
        return PromotionGroup_HasItem(wanted, item, department, group);
    });
}

// Hours over midnight are of the day on which they begin, and days may go on in the next year.
bool Promotion_IsValidNow(const PromotionRecord& promotion) {
    const auto isWithin = [](uint32_t first, uint32_t last, uint32_t value) {
        // When first lies after last, the span wraps: from 1220 to 105, both 1231 and 102 are
        // inside. Both ends belong to it.
        return first <= last ? value >= first && value <= last : value >= first || value <= last;
    };
    const DateTime7 now = Time_GetSystem();
    const uint32_t time = now.Hour * 100u + now.Minute;
    // With hours from 2200 to 200, 01:30 is 130 and still belongs to yesterday, so weekday and
    // date are tested for the day before. At 23:00 today's count.
    const bool sinceYesterday = promotion.StartTime > promotion.EndTime && time <= promotion.EndTime;
    uint8_t day = 0, month = 0, year = 0;
    Date_AddDays(now.Day, now.Month, now.Year, sinceYesterday ? -1 : 0, &day, &month, &year);
    return promotion.Active && promotion.Automatic && promotion.Weekdays >> Date_WeekDay(day, month, year) & 1 &&
           isWithin(promotion.FirstDay, promotion.LastDay, month * 100u + day) &&
           isWithin(promotion.StartTime, promotion.EndTime, time);
}
