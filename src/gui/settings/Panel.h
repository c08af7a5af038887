// The rows of a settings screen and the four keys beside them: up, an action, a second one, down. The panels of a
// screen take turns in them.
#pragma once

#include "core/Stringx.h"
#include "gui/lists/Pages.h"
#include "gui/screen/EventRecord.h"
#include <optional>
#include <set>

struct PanelPlace {
    int X = 130, Y = 140, Width = 370, RowHeight = 22, Rows = 15;
    int KeysX = 539; // of the picture of the four keys
};

// Codes that the keys send to the screen
namespace PanelCode {
enum : uint8_t { None = 0, Open = 212, Pick = 213, Back = 214, Save = 219, Erase = 228 };
enum : uint8_t { EditValue = 251, TakeOption = 252, CancelOption = 253 }; // CFieldPanel answers these
} // namespace PanelCode

// What the two middle keys do, and the picture that shows it.
struct PanelKeys {
    uint16_t Icon = 3;
    uint8_t Action = PanelCode::None, Second = PanelCode::None;
};
namespace Keys {
inline constexpr PanelKeys None{3}, OpenOrErase{2, PanelCode::Open, PanelCode::Erase}, Open{231, PanelCode::Open},
    EditOrErase{232, PanelCode::Open, PanelCode::Erase}, SaveOrBack{5, PanelCode::Save, PanelCode::Back},
    Back{230, PanelCode::None, PanelCode::Back}, Change{6, PanelCode::EditValue},
    ChangeOrBack{4, PanelCode::EditValue, PanelCode::Back}, ChangeOrErase{233, PanelCode::EditValue, PanelCode::Erase},
    PickOrOpen{234, PanelCode::Pick, PanelCode::Open}, PickOrBack{37, PanelCode::Pick, PanelCode::Back};
} // namespace Keys

class Panel;

struct PanelArea {
    PanelPlace Place;
    Panel* Current = nullptr;
    uint8_t FirstZone = 0;

    void CreateZones(); // in the layout that was just loaded
};

class Panel {
public:
    explicit Panel(PanelArea& area) : Area(area) {}
    virtual ~Panel() = default;
    Panel(const Panel&) = delete;
    Panel& operator=(const Panel&) = delete;

    Stringx Title;
    PanelKeys Idle, WithRow; // while no row is selected, and while one is
    bool IsActive = true;    // else it can only be read and paged
    bool HasNumbers = true;

    // With a set any rows can be selected together, on all pages.
    static constexpr size_t MostMarked = 255;
    std::optional<std::set<uint32_t>> Marked;

    void Show(); // takes the rows over
    void Draw(); // does nothing while another panel has them
    bool IsCurrent() const { return Area.Current == this; }
    bool HasSelection() const { return Selected != 0 || (Marked && !Marked->empty()); }
    void EndEdit() { Selected = 0; }
    void ResetPaging() { Top = 0; }
    void BringIntoView(uint32_t key);
    virtual void HandleEvent(const EventRecord&); // with the code ZoneCode::Panel

protected:
    static constexpr Colour Ink = 0xCCDEFF, Ground = 0x22427B;
    static constexpr int RowFont = 13;

    virtual std::vector<uint32_t> RowKeys() = 0; // what each row stands for; never 0
    virtual void DrawRow(uint32_t key, int y) = 0;
    virtual bool IsTouchable(uint32_t) const { return true; }
    void Write(int x, int y, const Stringx&, Colour, int right = 0) const; // cut at right, or at the row's end
    void WriteColourName(int x, int y, const Stringx&, uint32_t colour) const;

    PanelArea& Area;
    uint32_t Selected = 0;

private:
    void Toggle(uint32_t key);
    void DrawTitle() const;
    void DrawKeys(const Pages&) const;

    uint32_t Top = 0;
    bool RowGetsInverted = false; // the one being drawn: a colour's sample must come out true
};

struct ListRow {
    uint32_t Number = 0; // what the row stands for: a record, from 1
    Stringx Text{};
    Stringx Value{};     // a second column
    uint32_t Colour = 0; // of the till's palette
    uint32_t Shown = 0;  // in the number column; 0: Number
};

class ListPanel : public Panel {
public:
    using Panel::Panel;

    std::vector<ListRow> Rows;
    bool ShowsMarkedOnly = false;
    int ValueX = 0; // of the second column; 0: it ends with the row

    uint16_t SelectedNumber() const { return static_cast<uint16_t>(Selected); } // 0: none
    void Select(uint32_t number);                                               // and turns to its page

private:
    std::vector<uint32_t> RowKeys() override;
    void DrawRow(uint32_t key, int y) override;
};

void Icon_Draw(int icon, int x, int y); // "nnn_Icona.bmp", from the corner of the layout
